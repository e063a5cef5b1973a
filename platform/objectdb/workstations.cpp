// Locks of records, what other processes write meanwhile, and how records are read again.

#include "objectdb/ptbase.h"
#include "objectdb/recordimage.h"

#include <algorithm>
#include <utility>

// Keeps loaded records in step with what other processes write, and guards edits with counted
// locks. The first lock of a stored record refreshes it, and the last unlock drops what was not
// saved. Refresh relies on NoticeForeignWrites, which compares version numbers and lets
// RereadLoaded read only records of changed tables. While IsExclusive holds, LockToEdit counts in
// m_waived instead of taking a lock.
inline namespace zerna {

Status PtBase::Refresh(PtObject& record) {
    // This comes first because it can mark this very record as deleted, which the next check then
    // reports as Gone.
    if (const Status noticed = NoticeForeignWrites(); !noticed.Ok()) return noticed;
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (!IsHeld(record) && !record.m_touched) DropUnsaved(record);
    return Status::Done;
}

Status PtBase::Lock(PtObject& record, LockMode mode) {
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (record.IsStored()) {
        // The lock is taken before the refresh, so that no other holder of a write lock can change
        // the row between reading and locking. If the refresh fails, the lock is given back and
        // the count stays as it was.
        if (const Status locked = m_locks->Lock(record.m_id, mode); !locked.Ok()) return locked;
        if (!record.m_locks) {
            if (const Status refreshed = Refresh(record); !refreshed.Ok()) {
                (void)m_locks->UnLock(record.m_id, mode);
                return refreshed;
            }
        }
    }
    // A locked record stays in memory.
    if (!record.m_locks++) {
        record.Remember();
        m_locked.insert(&record);
    }
    Touch(record);
    return Status::Done;
}

Status PtBase::UnLock(PtObject& record, LockMode mode) {
    if (!record.m_locks) return Status::Failed;
    if (record.m_state != PtObject::State::New) {
        // A failure here leaves the count untouched, so the record still counts as locked.
        if (const Status unlocked = m_locks->UnLock(record.m_id, mode); !unlocked.Ok()) return unlocked;
    }
    if (--record.m_locks) return Status::Done;
    // What was only counted ends with the lock that allowed it.
    if (!m_waived.empty() && !IsExclusive()) {
        // The map is emptied before the walk. Each entry gets one Forget whatever its count, since
        // LockToEdit calls Remember only for the first; a record with locks of its own keeps its
        // changes.
        for (const auto& [waived, count] : std::exchange(m_waived, {})) {
            if (!waived->m_locks) DropUnsaved(*waived);
            waived->Forget();
        }
    }
    DropUnsaved(record);
    m_locked.erase(&record);
    // Forget comes last: it ends the hold that kept the record in memory.
    record.Forget();
    return Status::Done;
}

Status PtBase::LockToEdit(PtObject& record) {
    if (!IsExclusive()) return Lock(record, LockMode::Write);
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (!IsHeld(record)) {
        if (const Status refreshed = Refresh(record); !refreshed.Ok()) return refreshed;
    }
    // A missing entry starts at 0, so only the first call remembers the record; a second one just
    // raises the count to 2.
    if (!m_waived[&record]++) record.Remember();
    return Status::Done;
}

Status PtBase::UnLockToEdit(PtObject& record) {
    const auto waived = m_waived.find(&record);
    if (waived == m_waived.end()) {
        const Status unlocked = UnLock(record, LockMode::Write);
        return IsExclusive() ? Status() : unlocked;
    }
    if (--waived->second) return Status::Done;
    m_waived.erase(waived);
    if (!record.m_locks) DropUnsaved(record);
    record.Forget();
    return Status::Done;
}

Status PtBase::NoticeForeignWrites() {
    SqlStatement pragma = m_sql.Prepare("PRAGMA data_version");
    if (!pragma.Step()) return pragma.Result();
    const std::int64_t version = pragma.Int(0);
    pragma.Reset();
    // SQLite changes this number when another connection has written, not for writes of this one.
    // An equal number therefore ends the work here.
    if (std::exchange(m_dataVersion, version) == version) return Status::Done;

    std::vector<bool> changed(m_changes.size());
    SqlStatement tables = m_sql.Prepare("SELECT name, version FROM table_versions");
    while (tables.Step()) {
        const TableInfo* table = FindTable(tables.Text(0));
        // The exchange stores the new version and yields the old: with 7 remembered and 8 read,
        // the table is marked as changed and 8 is kept.
        if (!table || std::exchange(m_tableVersions[table->number], tables.Int(1)) == tables.Int(1)) continue;
        changed[table->number] = true;
        MembersChanged(*table);
    }
    if (!tables.Result().Ok()) return tables.Result();
    SqlStatement next = m_sql.Prepare("SELECT value FROM file_info WHERE name = 'next_id'");
    if (!next.Step()) return next.Result().Ok() ? Status(Status::Storage) : next.Result();
    // The counter only rises, so an id already used up here is not given out again when the file
    // holds a lower one.
    m_nextId = std::max(m_nextId, static_cast<std::int32_t>(next.Int(0)));
    return RereadLoaded(changed);
}

Status PtBase::RereadLoaded(const std::vector<bool>& tables) {
    // Lists that are read again let go of children whose turn is still to come.
    std::vector<Ref<PtObject>> records;
    m_records.ForEach([&](PtObject& record) {
        if (tables[record.Class().table->number]) records.push_back(Ref<PtObject>::Hold(&record));
    });
    for (const Ref<PtObject>& record : records) {
        SqlStatement row = RowOf(record->m_id, *record->Class().table);
        // No row without an error means that the record was deleted elsewhere; an error ends the
        // whole pass instead.
        if (!row.Step()) {
            if (!row.Result().Ok()) return row.Result();
            MarkDeleted(*record);
        } else if (row.Int(1) != record->m_rowVersion) {
            MergeRow(*record, row);
        }
    }
    return Status::Done;
}

// Whoever keeps results of what was read asks for everything again.
void PtBase::ForgetRead() {
    if (InUnit()) m_doomed = true;
    m_sql.ForgetPages();
    // Resetting both kinds of versions makes the next NoticeForeignWrites take the tables as
    // changed and read their loaded records again.
    m_dataVersion = -1;
    std::fill(m_tableVersions.begin(), m_tableVersions.end(), -1);
    for (const auto& table : ClassInfo::Tables()) MembersChanged(*table);
    m_records.ForEach([&](PtObject& record) {
        for (const ListInfo& info : record.Class().lists) {
            StoredList& list = ListOf(record, info);
            if (!list.m_fault.Ok() && !IsHeld(record)) list.Drop();
        }
        Changed(record);
    });
}

} // namespace zerna
