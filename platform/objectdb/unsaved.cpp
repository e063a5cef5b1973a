// Unsaved changes of records: what they are, how a unit of work keeps them, and how an abort gives them back.

#include "objectdb/ptbase.h"
#include "objectdb/recordimage.h"

#include <algorithm>

// Tells whether a record differs from what is stored, by its state, its lists, its references and
// a comparison of its current image with m_image, and puts such differences aside and back.
// RememberUnsaved collects copies of a record and its children in a Level, and GiveBack applies
// one copy again. Reload reads a record's row anew after an abort and hands a record whose row is
// gone to BecomeNew. CopyFields and CopyOf carry contents from one record to another.
inline namespace zerna {

bool PtBase::HasChangedLists(PtObject& record) {
    const auto& lists = record.Class().lists;
    return std::any_of(lists.begin(), lists.end(),
                       [&](const ListInfo& list) { return ListOf(record, list).IsChanged(); });
}

// A Store of the record writes more than its own row.
bool PtBase::HasParts(PtObject& record) {
    const auto& references = record.Class().references;
    return HasChangedLists(record) ||
           std::any_of(references.begin(), references.end(), [&](const ReferenceInfo& info) {
               return static_cast<bool>(ReferenceOf(record, info).New());
           });
}

bool PtBase::IsUnsaved(PtObject& record) {
    return record.m_state == PtObject::State::New || HasParts(record) || ImageOf(record) != record.m_image;
}

bool PtObject::IsUnsaved() const {
    return PtBase::IsUnsaved(const_cast<PtObject&>(*this));
}

void PtObject::CountChange() {
    m_base->Changed(*this);
}

// Takes the last stored state from m_image, so unsaved edits of this record do not reach the other
// one.
void PtObject::CopyStoredFields(PtObject& to) const {
    RestoreFields(to, m_image);
}

void PtBase::DropUnsaved(PtObject& record) {
    // A new record is left alone, since it has no stored image to go back to.
    if (record.m_state != PtObject::State::Stored || !IsUnsaved(record)) return;
    RestoreFields(record, record.m_image);
    for (const ListInfo& list : record.Class().lists) ListOf(record, list).Drop();
    Changed(record);
}

PtBase::Unsaved PtBase::CopyUnsaved(PtObject& record) {
    Unsaved copy{Ref<PtObject>::Hold(&record), IsUnsaved(record), {}, {}};
    // Fields and parts stay empty for an unchanged record; GiveBack sees the flag and returns it
    // to its stored state without reading them.
    if (!copy.changed) return copy;
    copy.fields = ImageOf(record);
    copy.parts = CopyParts(record);
    return copy;
}

PtBase::Parts PtBase::CopyParts(PtObject& record) {
    Parts parts{ReferencesOf(record), {}};
    for (const ListInfo& info : record.Class().lists) parts.lists.push_back(ListOf(record, info).Copy());
    return parts;
}

// Walks references and lists in the order in which CopyParts filled them, so the parts must come
// from a record of the same class. A list without a copy is dropped.
void PtBase::GiveBackParts(PtObject& record, Parts& parts) {
    std::size_t i = 0;
    for (const ReferenceInfo& info : record.Class().references)
        ReferenceOf(record, info) = parts.references[i++];
    i = 0;
    for (const ListInfo& info : record.Class().lists) {
        if (const auto& list = parts.lists[i++])
            ListOf(record, info).Restore(*list);
        else
            ListOf(record, info).Drop();
    }
}

// With the children that it holds: they are not locked themselves.
void PtBase::RememberUnsaved(Level& level, PtObject& record) {
    level.unsaved.push_back(CopyUnsaved(record));
    for (const ListInfo& list : record.Class().lists)
        ListOf(record, list).ForEachChild([&](PtObject& child) { RememberUnsaved(level, child); });
}

void PtBase::GiveBack(Unsaved& copy) {
    PtObject& record = *copy.record;
    if (!copy.changed) return DropUnsaved(record);
    RestoreFields(record, copy.fields);
    GiveBackParts(record, copy.parts);
    Changed(record);
}

// After an abort: what the database holds now.
void PtBase::Reload(PtObject& record, Level& level) {
    if (record.m_id) {
        const TableInfo& table = *record.Class().table;
        SqlStatement row = RowOf(record.m_id, table);
        // A row that is found makes the record stored again, whatever its state was. No row and no
        // error means that the row is gone; after a failed read the record keeps its contents.
        if (row.Step()) {
            if (record.m_state != PtObject::State::Stored) {
                record.m_state = PtObject::State::Stored;
                m_records.Add(record);
            }
            ReadRow(record, row);
            for (const ListInfo& list : record.Class().lists) ListOf(record, list).Drop();
        } else if (record.IsStored() && row.Result().Ok()) {
            BecomeNew(record, level);
        }
    }
    Changed(record);
}

// With what it owned when it was first stored: that has become new with it.
void PtBase::BecomeNew(PtObject& record, Level& level) {
    // The lock table goes by the id, so its locks are released before the id is cleared. The count
    // in m_locks stays, and UnLock later passes over the lock table because the record is new.
    for (std::uint32_t i = 0; i < record.m_locks; ++i) (void)m_locks->UnLock(record.m_id, LockMode::Write);
    m_records.Remove(record);
    record.m_id = 0;
    record.m_rowVersion = 0;
    record.m_image.clear();
    record.m_state = PtObject::State::New;
    ChainNew(record);
    if (const auto parts = level.firstStored.find(&record); parts != level.firstStored.end())
        return GiveBackParts(record, parts->second);
    for (const ListInfo& list : record.Class().lists) ListOf(record, list).Drop();
    for (const ReferenceInfo& info : record.Class().references) {
        PtReference& reference = ReferenceOf(record, info);
        // With firstId 500, a reference to 512 in this base is cleared, while one to 499, or to
        // any id of another base, stays.
        if (reference.Id().base == m_number && reference.Id().id >= level.firstId) reference.Clear();
    }
}

// What tells a record from its copies: the keys that are unique, and the stamps.
static bool IsOwnField(const ClassInfo& info, const std::string& name) {
    if (name == "m_dateCreateDate" || name == "m_dateChangeDate" || name == "m_strChangeUser") return true;
    // One shared unique index is enough: if it spans two columns, both count as own.
    return std::any_of(info.indexes.begin(), info.indexes.end(), [&](const IndexInfo& index) {
        return index.unique != Unique::No &&
               std::find(index.keys.begin(), index.keys.end(), name) != index.keys.end();
    });
}

void PtBase::CopyFields(PtObject& from, PtObject& to) {
    const ClassInfo& info = from.Class().Is(to.Class()) ? to.Class() : from.Class();
    const std::string image = ImageOf(from);
    std::string_view rest = image;
    for (const Column& column : info.columns) {
        // Contents lie one after another in the image, so each column's is taken even when it is
        // not restored. Skipping one would shift all that follow.
        const std::string_view content = TakeContent(rest, *column.ops);
        if (!IsOwnField(info, column.name)) column.ops->restore(At(to, column.offset), content);
    }
    for (const ReferenceInfo& reference : info.references) {
        Ref<PtObject> target;
        if (reference.owned != Owned::Yes || !ReferenceOf(from, reference).Load(target).Ok()) continue;
        ReferenceOf(to, reference) = PtReference(CopyOf(*target).Get());
    }
    for (const ListInfo& list : info.lists) ListOf(to, list).CopyFrom(ListOf(from, list));
    Changed(to);
}

// A new record here with all that another one holds.
Ref<PtObject> PtBase::CopyOf(PtObject& record) {
    const auto copy = Ref<PtObject>::Take(record.Class().make(*this));
    // The whole image goes over first, with the unique keys and stamps that CopyFields leaves out.
    // CopyFields then adds lists and owned targets, and comes back here for each such target.
    RestoreFields(*copy, ImageOf(record));
    CopyFields(record, *copy);
    return copy;
}

void PtBase::Touch(PtObject& record) {
    if (m_levels.empty()) return;
    m_levels.back().touched.insert(&record);
    record.m_touched = true;
}

void PtBase::Changed(PtObject& record) {
    record.m_version = ++m_lastVersion;
    Changed(*record.Class().table);
}

} // namespace zerna
