// Records between memory and tables. A record keeps an image of its fields as the database holds them: what
// differs from it is unsaved, what another process wrote meanwhile is taken over where it does not.

#include "objectdb/ptbase.h"

#include "utilbox/clock.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

namespace {

// What a statement does for a table or class, as a key in the connection's store of statements.
enum Purpose { LoadRow, InsertRow, UpdateRow, DeleteRow };

char* At(PtObject& record, std::ptrdiff_t offset) {
    return reinterpret_cast<char*>(&record) + offset;
}
const char* At(const PtObject& record, std::ptrdiff_t offset) {
    return reinterpret_cast<const char*>(&record) + offset;
}
StoredList& ListOf(PtObject& record, const ListInfo& info) {
    return *reinterpret_cast<StoredList*>(At(record, info.offset));
}
PtReference& ReferenceOf(PtObject& record, const ReferenceInfo& info) {
    return *reinterpret_cast<PtReference*>(At(record, info.offset));
}

std::string ImageOf(const PtObject& record) {
    std::string image;
    image.reserve(256);
    for (const ImagePart& part : record.Class().image) {
        if (part.ops)
            part.ops->save(At(record, part.offset), image);
        else
            image.append(At(record, part.offset), part.size);
    }
    return image;
}

// Takes the next member's content off an image.
std::string_view TakeContent(std::string_view& image, const ColumnOps& ops) {
    std::uint32_t size = static_cast<std::uint32_t>(ops.size);
    if (!size) {
        image.copy(reinterpret_cast<char*>(&size), sizeof size);
        image.remove_prefix(sizeof size);
    }
    const std::string_view content = image.substr(0, size);
    image.remove_prefix(size);
    return content;
}

// Puts an image's members back into the record; of two images only those in which they differ.
void RestoreFields(PtObject& record, std::string_view image, std::optional<std::string_view> unlike = {}) {
    for (const Column& column : record.Class().columns) {
        const std::string_view content = TakeContent(image, *column.ops);
        if (unlike && content == TakeContent(*unlike, *column.ops)) continue;
        column.ops->restore(At(record, column.offset), content);
    }
}

std::vector<PtReference> ReferencesOf(PtObject& record) {
    std::vector<PtReference> references;
    for (const ReferenceInfo& info : record.Class().references)
        references.push_back(ReferenceOf(record, info));
    return references;
}

void StampCreation(PtObject& record) {
    for (const Column& column : record.Class().columns) {
        if (!column.created) continue;
        auto& date = *reinterpret_cast<PtDate*>(At(record, column.offset));
        if (date.IsEmpty()) date = PtDate::Today();
    }
}

std::string InsertText(const ClassInfo& info) {
    std::string columns = "id, version", values = "?1, 1";
    int parameter = 1;
    const auto add = [&](const std::string& name, const std::string& value) {
        columns += ", " + name;
        values += ", " + value;
    };
    const auto next = [&] { return "?" + std::to_string(++parameter); };
    if (info.table->IsMixed()) add("class", "'" + info.name + "'");
    if (info.table->children) {
        const std::string owner = next(), position = next();
        add("owner", owner);
        add("position", "coalesce(" + position + ", (SELECT max(position) + 1 FROM " + info.table->name +
                            " WHERE owner = " + owner + "), 1)");
    }
    for (const Column& column : info.columns) add(column.name, next());
    return "INSERT INTO " + info.table->name + " (" + columns + ") VALUES (" + values + ")";
}

std::string UpdateText(const ClassInfo& info) {
    std::string text = "UPDATE " + info.table->name + " SET version = ?2";
    int parameter = 2;
    for (const Column& column : info.columns)
        text += ", " + column.name + " = ?" + std::to_string(++parameter);
    return text + " WHERE id = ?1";
}

} // namespace

// --- loading

std::string PtBase::RowColumns(const TableInfo& table) {
    std::string text = "id, version";
    if (table.IsMixed()) text += ", class";
    if (table.children) text += ", owner, position";
    for (const Column& column : table.columns) text += ", " + column.name;
    return text;
}

int PtBase::RowWidth(const TableInfo& table) {
    return 2 + table.IsMixed() + 2 * table.children + static_cast<int>(table.columns.size());
}

void PtBase::SetKey(PtObject& record, const std::string& name, const SqlValue& value) {
    if (name == "owner") {
        record.m_owner = static_cast<std::int32_t>(value.Int());
        record.m_position = std::numeric_limits<double>::quiet_NaN();
        return;
    }
    for (const Column& column : record.Class().columns) {
        if (column.name == name) column.ops->assign(At(record, column.offset), value);
    }
}

void PtBase::ReadRow(PtObject& record, const SqlStatement& row) {
    const ClassInfo& info = record.Class();
    int first = 2 + info.table->IsMixed();
    if (info.table->children) {
        record.m_owner = static_cast<std::int32_t>(row.Int(first++));
        record.m_position = row.Real(first++);
    }
    for (const Column& column : info.columns)
        column.ops->read(At(record, column.offset), RowPlace{row, first + column.place, m_number});
    record.m_image = ImageOf(record);
    record.m_rowVersion = row.Int(1);
}

// Takes over what the row holds, but for the members and lists with unsaved changes.
void PtBase::MergeRow(PtObject& record, const SqlStatement& row) {
    const std::string current = ImageOf(record);
    const std::string before = std::exchange(record.m_image, {});
    const std::vector<PtReference> references = ReferencesOf(record);
    ReadRow(record, row);
    if (current != before) RestoreFields(record, current, before);
    for (std::size_t i = 0; i < references.size(); ++i) {
        if (references[i].New()) ReferenceOf(record, record.Class().references[i]) = references[i];
    }
    for (const ListInfo& list : record.Class().lists) ListOf(record, list).Reread();
    Changed(record);
}

Ref<PtObject> PtBase::Materialise(const SqlStatement& row, const TableInfo& table) {
    const auto id = static_cast<std::int32_t>(row.Int(0));
    if (PtObject* loaded = FindLoaded(id)) {
        if (loaded->m_rowVersion != row.Int(1) && !loaded->m_writing) MergeRow(*loaded, row);
        return Ref<PtObject>::Hold(loaded);
    }
    const ClassInfo* info = table.classes.front();
    if (table.IsMixed()) {
        const std::string_view name = row.Text(2);
        for (const ClassInfo* candidate : table.classes) {
            if (candidate->name == name) info = candidate;
        }
    }
    m_loading = true;
    const auto record = Ref<PtObject>::Take(info->make(*this));
    m_loading = false;
    record->m_class = info;
    record->m_id = id;
    record->m_state = PtObject::State::Stored;
    record->m_version = ++m_lastVersion;
    ReadRow(*record, row);
    m_records.emplace(id, record.Get());
    return record;
}

SqlStatement PtBase::RowOf(std::int32_t id, const TableInfo& table) {
    SqlStatement row = m_sql.Prepare(&table, LoadRow, [&] {
        return "SELECT " + RowColumns(table) + " FROM " + table.name + " WHERE id = ?1";
    });
    row.Bind(1, std::int64_t{id});
    return row;
}

Status PtBase::Load(std::int32_t id, const ClassInfo* expected, Ref<PtObject>& out) {
    if (PtObject* loaded = FindLoaded(id)) {
        out = Ref<PtObject>::Hold(loaded);
        return Status::Done;
    }
    for (const auto& table : ClassInfo::Tables()) {
        if (expected && table.get() != expected->table) continue;
        SqlStatement row = RowOf(id, *table);
        if (row.Step()) {
            out = Materialise(row, *table);
            return Status::Done;
        }
        if (!row.Result().Ok()) return row.Result();
    }
    return Status::Gone;
}

void PtBase::ChainNew(PtObject& record) {
    record.m_newBehind = m_firstNew;
    if (m_firstNew) m_firstNew->m_newBefore = &record;
    m_firstNew = &record;
}

void PtBase::UnchainNew(PtObject& record) {
    if (record.m_newBefore)
        record.m_newBefore->m_newBehind = record.m_newBehind;
    else if (m_firstNew == &record)
        m_firstNew = record.m_newBehind;
    if (record.m_newBehind) record.m_newBehind->m_newBefore = record.m_newBefore;
    record.m_newBefore = record.m_newBehind = nullptr;
}

void PtBase::Unload(PtObject& record) {
    if (record.m_state == PtObject::State::Stored)
        m_records.erase(record.m_id);
    else
        UnchainNew(record);
    if (!record.m_touched) return;
    for (Level& level : m_levels) {
        level.touched.erase(&record);
        level.firstStored.extract(&record); // which may unload others, once the map is whole again
    }
}

// --- writing

Status PtBase::Store(PtObject& record) {
    if (const Status blocked = Blocked(); !blocked.Ok()) return blocked;
    if (record.m_state == PtObject::State::Stored && !IsUnsaved(record)) return Status::Done;
    return Transact(HasParts(record), [&] { return Write(record); });
}

// One change that happens as a whole: in a transaction of its own, or as a part of the open unit.
template<class F> Status PtBase::Transact(bool severalSteps, F write) {
    const bool alone = !m_sql.InTransaction();
    const bool savepoint = !alone && severalSteps;
    Status result = alone ? BeginTransaction() : savepoint ? m_sql.Run("SAVEPOINT write") : Status();
    if (!result.Ok()) return NoteFailure(result);
    result = write();
    if (result.Ok() && alone) result = EndTransaction();
    if (result.Ok()) {
        if (savepoint) (void)m_sql.Run("RELEASE write");
        MarkWritten();
        return result;
    }
    if (alone) {
        Rollback();
    } else if (savepoint && m_sql.InTransaction()) {
        (void)m_sql.Run("ROLLBACK TO write");
        (void)m_sql.Run("RELEASE write");
    }
    ForgetWritten();
    return NoteFailure(result);
}

// The record, the new records that it owns, and its lists.
Status PtBase::Write(PtObject& record) {
    if (record.m_writing) return Status::Done;
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    const bool isNew = record.m_state == PtObject::State::New;
    if (!isNew && m_locks->IsForeign(record.m_id)) return Status::Locked;

    const ClassInfo& info = record.Class();
    record.m_writing = true;
    const std::size_t place = m_written.size();
    m_written.push_back({Ref<PtObject>::Hold(&record), {}, false});
    Touch(record);
    if (isNew) {
        if (!m_levels.empty() && HasParts(record))
            m_levels.back().firstStored.emplace(&record, CopyParts(record));
        record.m_id = m_nextId++;
        StampCreation(record);
    }
    for (const ReferenceInfo& reference : info.references) {
        const Ref<PtObject> target = ReferenceOf(record, reference).New();
        if (!target || reference.owned != Owned::Yes) continue;
        if (const Status written = Write(*target); !written.Ok()) return written;
    }

    std::string image = ImageOf(record);
    const bool changed = isNew || HasChangedLists(record) || image != record.m_image;
    if (changed) {
        if (const Status written = WriteRow(record, isNew); !written.Ok()) return written;
        m_tablesWritten[info.table->number] = true;
        if (!m_levels.empty()) m_levels.back().wrote = true;
    }
    m_written[place].image = std::move(image);
    m_written[place].changed = changed;
    for (const ListInfo& list : info.lists) {
        if (const Status written = ListOf(record, list).Write(); !written.Ok()) return written;
    }
    return Status::Done;
}

Status PtBase::WriteRow(PtObject& record, bool isNew) {
    const ClassInfo& info = record.Class();
    SqlStatement row = m_sql.Prepare(&info, isNew ? InsertRow : UpdateRow,
                                     [&] { return isNew ? InsertText(info) : UpdateText(info); });
    int parameter = 1;
    row.Bind(parameter++, std::int64_t{record.m_id});
    if (!isNew) {
        row.Bind(parameter++, record.m_rowVersion + 1);
    } else if (info.table->children) {
        record.m_owner ? row.Bind(parameter++, std::int64_t{record.m_owner}) : row.BindNull(parameter++);
        std::isnan(record.m_position) ? row.BindNull(parameter++) : row.Bind(parameter++, record.m_position);
    }
    for (const Column& column : info.columns)
        column.ops->write(At(record, column.offset), ParameterPlace{row, parameter++, m_number});
    if (const Status written = row.Run(); !written.Ok()) return written;
    return m_sql.Changed() ? Status::Done : Status::Gone;
}

void PtBase::MarkWritten() {
    std::vector<Written> all = std::exchange(m_written, {});
    for (Written& written : all) {
        PtObject& record = *written.record;
        record.m_writing = false;
        if (!written.changed) continue;
        record.m_image = std::move(written.image);
        ++record.m_rowVersion;
        if (record.m_state == PtObject::State::New) {
            UnchainNew(record);
            record.m_state = PtObject::State::Stored;
            m_records.emplace(record.m_id, &record);
            for (std::uint32_t i = 0; i < record.m_locks; ++i)
                (void)m_locks->Lock(record.m_id, LockMode::Write);
        }
        for (const ListInfo& list : record.Class().lists) ListOf(record, list).MarkStored();
        Changed(record);
    }
    // A reference to a stored record is a number: two that lead to each other hold nothing in memory.
    for (const Written& written : all) {
        for (const ReferenceInfo& reference : written.record->Class().references)
            (void)ReferenceOf(*written.record, reference).Id();
    }
}

void PtBase::ForgetWritten() {
    for (const Written& written : std::exchange(m_written, {})) {
        written.record->m_writing = false;
        if (written.record->m_state == PtObject::State::New) written.record->m_id = 0;
    }
}

// --- deleting

Status PtBase::Delete(PtObject& record) {
    if (const Status blocked = Blocked(); !blocked.Ok()) return blocked;
    const auto self = Ref<PtObject>::Hold(&record);
    if (!InUnit()) {
        UnitOfWork unit(*this);
        const Status deleted = unit.Begun().Ok() ? Delete(record) : unit.Begun();
        return deleted.Ok() ? unit.Commit() : deleted;
    }
    if (!record.IsStored()) return NoteFailure(Status::Gone);
    if (m_locks->IsForeign(record.m_id)) return NoteFailure(Status::Locked);
    const TableInfo& table = *record.Class().table;
    SqlStatement row =
        m_sql.Prepare(&table, DeleteRow, [&] { return "DELETE FROM " + table.name + " WHERE id = ?1"; });
    row.Bind(1, std::int64_t{record.m_id});
    return NoteFailure(row.Run());
}

// Hears of every deleted row, also of those that a record takes along.
void PtBase::RowDeleted(const TableInfo& table, std::int32_t id) {
    m_tablesWritten[table.number] = true;
    ++m_changes[table.number];
    ++m_deletions[table.number];
    if (!m_levels.empty()) m_levels.back().wrote = true;
    if (PtObject* loaded = FindLoaded(id)) MarkDeleted(*loaded);
}

void PtBase::MarkDeleted(PtObject& record) {
    Touch(record);
    m_records.erase(record.m_id);
    record.m_state = PtObject::State::Deleted;
    Changed(record);
}

// The records of a table that lie in partition ?1, be it through their owners.
static std::string InPartition(const TableInfo& table) {
    const std::string ids = "SELECT id FROM " + table.name + " WHERE ";
    if (const std::string& partition = table.classes.front()->partition; !partition.empty())
        return ids + partition + " = ?1";
    for (const auto& owners : ClassInfo::Tables()) {
        for (const ClassInfo* info : owners->classes) {
            for (const ListInfo& list : info->lists) {
                if (list.kind == ListInfo::Kind::Children && list.table == table.name)
                    return ids + "owner IN (" + InPartition(*owners) + ")";
            }
        }
    }
    return ids + "0";
}

Status PtBase::DeletePartition(std::uint32_t topf, Deleted deleted) {
    UnitOfWork unit(*this);
    if (!unit.Begun().Ok()) return unit.Begun();
    const auto remove = [&](const TableInfo& table, const std::string& ids) {
        SqlStatement rows = m_sql.Prepare("DELETE FROM " + table.name + " WHERE id IN (" + ids + ")");
        rows.Bind(1, std::int64_t{topf});
        return NoteFailure(rows.Run());
    };
    Status result;
    // What belongs to the partition only through a list goes first, while the list can still be read.
    for (const auto& table : ClassInfo::Tables()) {
        for (const ListInfo& list : table->classes.front()->lists) {
            if (list.owned != Owned::WithPartition || !result.Ok()) continue;
            result = remove(*list.member().table, "SELECT member FROM " + list.table + " WHERE owner IN (" +
                                                      InPartition(*table) + ")");
        }
    }
    for (const auto& table : ClassInfo::Tables()) {
        const ClassInfo& info = *table->classes.front();
        if (!info.partition.empty() && info.deleted == deleted && result.Ok())
            result = remove(*table, InPartition(*table));
    }
    return result.Ok() ? unit.Commit() : result;
}

// --- unsaved changes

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

void PtBase::DropUnsaved(PtObject& record) {
    if (record.m_state != PtObject::State::Stored || !IsUnsaved(record)) return;
    RestoreFields(record, record.m_image);
    for (const ListInfo& list : record.Class().lists) ListOf(record, list).Drop();
    Changed(record);
}

PtBase::Unsaved PtBase::CopyUnsaved(PtObject& record) {
    Unsaved copy{Ref<PtObject>::Hold(&record), IsUnsaved(record), {}, {}};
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
        if (row.Step()) {
            if (record.m_state != PtObject::State::Stored) {
                record.m_state = PtObject::State::Stored;
                m_records.emplace(record.m_id, &record);
            }
            ReadRow(record, row);
            for (const ListInfo& list : record.Class().lists) ListOf(record, list).Drop();
        } else if (record.IsStored()) {
            BecomeNew(record, level);
        }
    }
    Changed(record);
}

// With what it owned when it was first stored: that has become new with it.
void PtBase::BecomeNew(PtObject& record, Level& level) {
    for (std::uint32_t i = 0; i < record.m_locks; ++i) (void)m_locks->UnLock(record.m_id, LockMode::Write);
    m_records.erase(record.m_id);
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
        if (reference.Id().base == m_number && reference.Id().id >= level.firstId) reference.Clear();
    }
}

// What tells a record from its copies: the keys that are unique, and the stamps.
static bool IsOwnField(const ClassInfo& info, const std::string& name) {
    if (name == "m_dateCreateDate" || name == "m_dateChangeDate" || name == "m_strChangeUser") return true;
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
    ++m_changes[record.Class().table->number];
}

// --- locks and other processes

Status PtBase::Refresh(PtObject& record) {
    if (const Status noticed = NoticeForeignWrites(); !noticed.Ok()) return noticed;
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (!IsHeld(record) && !record.m_touched) DropUnsaved(record);
    return Status::Done;
}

Status PtBase::Lock(PtObject& record, LockMode mode) {
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (record.IsStored()) {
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
        if (const Status unlocked = m_locks->UnLock(record.m_id, mode); !unlocked.Ok()) return unlocked;
    }
    if (--record.m_locks) return Status::Done;
    // What was only counted ends with the lock that allowed it.
    if (!m_waived.empty() && !IsExclusive()) {
        for (const auto& [waived, count] : std::exchange(m_waived, {})) waived->Forget();
    }
    DropUnsaved(record);
    m_locked.erase(&record);
    record.Forget();
    return Status::Done;
}

Status PtBase::LockToEdit(PtObject& record) {
    if (!IsExclusive()) return Lock(record, LockMode::Write);
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    if (!IsHeld(record)) {
        if (const Status refreshed = Refresh(record); !refreshed.Ok()) return refreshed;
    }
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
    if (std::exchange(m_dataVersion, version) == version) return Status::Done;

    std::vector<bool> changed(m_changes.size());
    SqlStatement tables = m_sql.Prepare("SELECT name, version FROM table_versions");
    while (tables.Step()) {
        const TableInfo* table = FindTable(tables.Text(0));
        if (!table || std::exchange(m_tableVersions[table->number], tables.Int(1)) == tables.Int(1)) continue;
        changed[table->number] = true;
        ++m_changes[table->number];
        ++m_deletions[table->number];
    }
    if (!tables.Result().Ok()) return tables.Result();
    SqlStatement next = m_sql.Prepare("SELECT value FROM file_info WHERE name = 'next_id'");
    if (!next.Step()) return next.Result().Ok() ? Status(Status::Storage) : next.Result();
    m_nextId = std::max(m_nextId, static_cast<std::int32_t>(next.Int(0)));
    return RereadLoaded(changed);
}

Status PtBase::RereadLoaded(const std::vector<bool>& tables) {
    std::vector<PtObject*> records;
    for (const auto& [id, record] : m_records) {
        if (tables[record->Class().table->number]) records.push_back(record);
    }
    for (PtObject* record : records) {
        SqlStatement row = RowOf(record->m_id, *record->Class().table);
        if (!row.Step()) {
            if (!row.Result().Ok()) return row.Result();
            MarkDeleted(*record);
        } else if (row.Int(1) != record->m_rowVersion) {
            MergeRow(*record, row);
        }
    }
    return Status::Done;
}
