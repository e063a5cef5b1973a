// Records between memory and tables. A record keeps an image of its fields as the database holds them: what
// differs from it is unsaved, what another process wrote meanwhile is taken over where it does not.

#include "objectdb/ptbase.h"
#include "objectdb/recordimage.h"
#include "utilbox/clock.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

inline namespace zerna {

namespace {

// What a statement does for a table or class, as a key in the connection's store of statements.
enum Purpose { LoadRow, InsertRow, UpdateRow, DeleteRow };

// Sets today's date in the creation columns that are still empty; a date given beforehand stays.
void StampCreation(PtObject& record) {
    for (const Column& column : record.Class().columns) {
        if (!column.created) continue;
        auto& date = *reinterpret_cast<PtDate*>(At(record, column.offset));
        if (date.IsEmpty()) date = PtDate::Today();
    }
}

// The numbering here must match the order in which WriteRow binds: ?1 is the id, then owner and
// position where the table has children, then the columns. With children and two columns these are
// ?4 and ?5. The class name stands in the text itself, and a new row starts at version 1.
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
        // A null position puts the row at the end: behind the positions 1 to 3 it gets 4. Without
        // rows of that owner max is null, and so is the sum, which leaves the final 1.
        add("position", "coalesce(" + position + ", (SELECT max(position) + 1 FROM " + info.table->name +
                            " WHERE owner = " + owner + "), 1)");
    }
    for (const Column& column : info.columns) add(column.name, next());
    return "INSERT INTO " + info.table->name + " (" + columns + ") VALUES (" + values + ")";
}

// Takes the id as ?1 and the new version as ?2, so columns begin at ?3. Owner and position are not
// written here.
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
    // ReadRow, ClassOfRow and Materialise read by number and rely on this order: id is 0, version
    // 1, and the class, if there is one, 2.
    std::string text = "id, version";
    if (table.IsMixed()) text += ", class";
    if (table.children) text += ", owner, position";
    for (const Column& column : table.columns) text += ", " + column.name;
    return text;
}

int PtBase::RowWidth(const TableInfo& table) {
    // Must agree with RowColumns: a mixed table with children and five columns has 2 + 1 + 2 + 5 =
    // 10.
    return 2 + table.IsMixed() + 2 * table.children + static_cast<int>(table.columns.size());
}

void PtBase::SetKey(PtObject& record, const std::string& name, const SqlValue& value) {
    if (name == "owner") {
        record.m_owner = static_cast<std::int32_t>(value.Int());
        // Not a number stands for no position yet; WriteRow binds it as null, and the insert then
        // appends the record to its owner's rows.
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
    RowPlace from{row, 0, m_number};
    for (const Column& column : info.columns) {
        // The place counts among the columns of the table, which a class need not have all of.
        // With the class, owner and position in front, first is 5, and place 3 is column 8 of the
        // row.
        from.column = first + column.place;
        column.ops->read(At(record, column.offset), from);
    }
    // Made from the members just read, so the record counts as unchanged until somebody sets a
    // field.
    record.m_image = ImageOf(record);
    record.m_rowVersion = row.Int(1);
}

// Takes over what the row holds, but for the members and lists with unsaved changes.
void PtBase::MergeRow(PtObject& record, const SqlStatement& row) {
    // Three states meet here: the fields as they are, the image they started from, and the row. If
    // A and B were 1 and 2, A was set to 5 here and the row now has 1 and 9, the record ends with
    // 5 and 9. Its image holds 1 and 9, so A is still unsaved.
    const std::string current = ImageOf(record);
    const std::string before = std::exchange(record.m_image, {});
    // Kept aside because ReadRow overwrites them. They stand in the order of the class's
    // references, by which the loop below finds them again.
    const std::vector<PtReference> references = ReferencesOf(record);
    ReadRow(record, row);
    if (current != before) RestoreFields(record, current, before);
    for (std::size_t i = 0; i < references.size(); ++i) {
        // A target that is not stored yet exists only in memory, so the reference itself is put
        // back, not its content.
        if (references[i].New()) ReferenceOf(record, record.Class().references[i]) = references[i];
    }
    for (const ListInfo& list : record.Class().lists) ListOf(record, list).Reread();
    Changed(record);
}

// Rows that are older than the derived classes have none.
static const ClassInfo* ClassOfRow(const SqlStatement& row, const TableInfo& table) {
    // Column 2 is the class in the order of RowColumns. The first class of the table serves for
    // rows that name none.
    if (!table.IsMixed() || row.IsNull(2)) return table.classes.front();
    const std::string_view name = row.Text(2);
    const auto found = std::ranges::find(table.classes, name, &ClassInfo::name);
    if (found != table.classes.end()) return *found;
    // The null that follows makes Materialise return nothing, which Load reports as Storage and
    // not as Gone.
    row.Refuse("In " + PtString(table.name) + " gibt es keine Klasse \"" + PtString(name) + "\".");
    return nullptr;
}

Ref<PtObject> PtBase::Materialise(const SqlStatement& row, const TableInfo& table) {
    // Number has reported an impossible id already and gives 0 for it.
    const std::int32_t id = row.Number(0);
    if (id == 0) return nullptr;
    if (PtObject* loaded = FindLoaded(id)) {
        // A record in the middle of being written is left alone: its row may already have version
        // 5 while m_rowVersion stays 4 until MarkWritten. That difference is its own change, not
        // one of another process.
        if (loaded->m_rowVersion != row.Int(1) && !loaded->m_writing) MergeRow(*loaded, row);
        return Ref<PtObject>::Hold(loaded);
    }
    const ClassInfo* const info = ClassOfRow(row, table);
    if (!info) return nullptr;
    m_loading = true;
    const auto record = Ref<PtObject>::Take(info->make(*this));
    m_loading = false;
    record->m_class = info;
    record->m_id = id;
    record->m_state = PtObject::State::Stored;
    record->m_version = ++m_lastVersion;
    ReadRow(*record, row);
    m_records.Add(*record);
    if (m_tablesWritten[table.number]) Touch(*record); // an abort may take back what was just read
    return record;
}

SqlStatement PtBase::RowOf(std::int32_t id, const TableInfo& table) {
    // Kept by table, because the text is the same for all its classes; the texts for inserting and
    // updating are kept by class.
    SqlStatement row = m_sql.Prepare(&table, LoadRow, [&] {
        return "SELECT " + RowColumns(table) + " FROM " + table.name + " WHERE id = ?1";
    });
    row.Bind(1, std::int64_t{id});
    return row;
}

Status PtBase::Load(std::int32_t id, const ClassInfo* expected, Ref<PtObject>& out) {
    // What is in memory is returned as it is, without asking the database for a newer version.
    if (PtObject* loaded = FindLoaded(id)) {
        out = Ref<PtObject>::Hold(loaded);
        return Status::Done;
    }
    for (const auto& table : ClassInfo::Tables()) {
        // An expected class narrows the search to its table, not to the class itself: a record of
        // another class in the same table is found too.
        if (expected && table.get() != expected->table) continue;
        SqlStatement row = RowOf(id, *table);
        if (row.Step()) {
            out = Materialise(row, *table);
            return out ? Status::Done : Status::Storage;
        }
        // No row can also mean that the read failed. That must not pass for Gone, so the search
        // ends with the failure.
        if (!row.Result().Ok()) return row.Result();
    }
    return Status::Gone;
}

void PtBase::ChainNew(PtObject& record) {
    // Puts the record in front of the chain. It must not be in the chain already, or its old
    // neighbours would keep pointing to it.
    record.m_newBehind = m_firstNew;
    if (m_firstNew) m_firstNew->m_newBefore = &record;
    m_firstNew = &record;
}

void PtBase::UnchainNew(PtObject& record) {
    // Without a predecessor the record is either the first one or not in the chain at all; in the
    // latter case nothing changes.
    if (record.m_newBefore)
        record.m_newBefore->m_newBehind = record.m_newBehind;
    else if (m_firstNew == &record)
        m_firstNew = record.m_newBehind;
    if (record.m_newBehind) record.m_newBehind->m_newBefore = record.m_newBefore;
    record.m_newBefore = record.m_newBehind = nullptr;
}

void PtBase::Unload(PtObject& record) {
    // A deleted record takes the second way too. MarkDeleted has removed it from m_records, and
    // its links are empty since it was stored, so nothing is left to undo.
    if (record.m_state == PtObject::State::Stored)
        m_records.Remove(record);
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
    if (const Status blocked = Blocked(); !blocked.Ok()) {
        Touch(record); // an abort gives back its fields also when it was stored in vain
        return blocked;
    }
    // A stored record without changes needs no transaction.
    if (record.m_state == PtObject::State::Stored && !IsUnsaved(record)) return Status::Done;
    return Transact(HasParts(record), [&] { return Write(record); });
}

// One change that happens as a whole: in a transaction of its own, or as a part of the open unit.
template<class F> Status PtBase::Transact(bool severalSteps, F write) {
    // Outside a unit the change gets a transaction of its own, which is committed or rolled back
    // here. Inside one the commit is left to the unit, and a savepoint is set when several steps
    // could fail halfway; a single statement needs none.
    const bool alone = !InUnit();
    const bool savepoint = !alone && severalSteps;
    Status result = BeginTransaction();
    if (result.Ok() && savepoint) result = m_sql.RunLater("SAVEPOINT write");
    if (!result.Ok()) return NoteFailure(result);
    result = write();
    // Memory follows the file: only after a successful commit does MarkWritten take over images
    // and versions. A failed commit goes the way of a failed write.
    if (result.Ok() && alone) result = EndTransaction();
    if (result.Ok()) {
        if (savepoint) (void)m_sql.RunLater("RELEASE write");
        MarkWritten();
        return result;
    }
    // Within a unit only this change is undone, and what the unit wrote before stays. Where SQLite
    // has already ended the whole transaction by itself, there is no savepoint to go back to.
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
    // Records can lead back to each other through references and lists. One that is already being
    // written counts as done, which ends the circle.
    if (record.m_writing) return Status::Done;
    if (record.m_state == PtObject::State::Deleted) return Status::Gone;
    const bool isNew = record.m_state == PtObject::State::New;
    if (!isNew && m_locks->IsForeign(record.m_id)) return Status::Locked;

    const ClassInfo& info = record.Class();
    record.m_writing = true;
    // Kept as an index, because the nested writes below append to m_written and may move its
    // elements.
    const std::size_t place = m_written.size();
    // Holds the record until MarkWritten or ForgetWritten has dealt with it.
    m_written.push_back({Ref<PtObject>::Hold(&record), {}, false});
    Touch(record);
    if (isNew) {
        // Copied while the record is still new and before its parts are written, for the level of
        // the unit that stores it first.
        if (!m_levels.empty() && HasParts(record))
            m_levels.back().firstStored.emplace(&record, CopyParts(record));
        // The number is given before the parts are written. If the change fails, ForgetWritten
        // sets it back to 0.
        record.m_id = m_nextId++;
        StampCreation(record);
    }
    for (const ReferenceInfo& reference : info.references) {
        const Ref<PtObject> target = ReferenceOf(record, reference).New();
        // New records that this one merely refers to are not written along; stored targets yield
        // nothing here.
        if (!target || reference.owned != Owned::Yes) continue;
        if (const Status written = Write(*target); !written.Ok()) return written;
    }

    // Made only now, when the new records it owns have been written and have their numbers.
    std::string image = ImageOf(record);
    // A changed list counts as well, even when the fields are equal: the row then gets a higher
    // version, by which Materialise in another process notices it and has the lists reread.
    const bool changed = isNew || HasChangedLists(record) || image != record.m_image;
    if (changed) {
        if (const Status written = WriteRow(record, isNew); !written.Ok()) return written;
        m_tablesWritten[info.table->number] = true;
        if (!m_levels.empty()) m_levels.back().wrote = true;
    }
    // The image waits here, because a later step may still fail; the record would then pass for
    // saved.
    m_written[place].image = std::move(image);
    m_written[place].changed = changed;
    // Lists come last, when the record has its number and its own row has been handed over.
    for (const ListInfo& list : info.lists) {
        if (const Status written = ListOf(record, list).Write(); !written.Ok()) return written;
    }
    return Status::Done;
}

Status PtBase::WriteRow(PtObject& record, bool isNew) {
    const ClassInfo& info = record.Class();
    const auto text = [&] { return isNew ? InsertText(info) : UpdateText(info); };
    const int purpose = isNew ? InsertRow : UpdateRow;
    // Within a unit of work only records with unique keys can be refused.
    const bool later = InUnit() && !info.table->unique;
    SqlStatement row = later ? m_sql.PrepareLater(&info, purpose, text) : m_sql.Prepare(&info, purpose, text);
    // From here on the binding follows the numbering of InsertText or UpdateText; a change in one
    // needs the same change in the other.
    int parameter = 1;
    row.Bind(parameter++, std::int64_t{record.m_id});
    if (!isNew) {
        // The record's own version stays as it is, say 4 while 5 is written, until MarkWritten
        // raises it.
        row.Bind(parameter++, record.m_rowVersion + 1);
    } else if (info.table->children) {
        // No owner becomes null, and so does a missing position, which the insert replaces by the
        // next free one.
        record.m_owner ? row.Bind(parameter++, std::int64_t{record.m_owner}) : row.BindNull(parameter++);
        std::isnan(record.m_position) ? row.BindNull(parameter++) : row.Bind(parameter++, record.m_position);
    }
    for (const Column& column : info.columns)
        column.ops->write(At(record, column.offset), ParameterPlace{row, parameter++, m_number});
    // A statement that may only have been collected has no count of changed rows to ask for.
    // Otherwise an update that hits no row means that the record is gone.
    if (const Status written = row.Run(); !written.Ok() || later) return written;
    return m_sql.Changed() ? Status::Done : Status::Gone;
}

void PtBase::MarkWritten() {
    // Taken out first, so that a write begun during the loop starts with an empty list.
    std::vector<Written> all = std::exchange(m_written, {});
    for (Written& written : all) {
        PtObject& record = *written.record;
        record.m_writing = false;
        if (!written.changed) continue;
        record.m_image = std::move(written.image);
        // Keeps step with the version that WriteRow bound.
        ++record.m_rowVersion;
        if (record.m_state == PtObject::State::New) {
            UnchainNew(record);
            record.m_state = PtObject::State::Stored;
            m_records.Add(record);
            ++m_memberChanges[record.Class().table->number];
            // Locks asked for while the record had no number were merely counted. Now each is
            // taken for real: a count of 2 calls Lock twice.
            for (std::uint32_t i = 0; i < record.m_locks; ++i)
                (void)m_locks->Lock(record.m_id, LockMode::Write);
        }
        for (const ListInfo& list : record.Class().lists) ListOf(record, list).MarkStored();
        Changed(record);
    }
    // A reference to a stored record is a number: two that lead to each other hold nothing in memory.
    for (const Written& written : all) {
        // Id is called for its effect, not its result. This needs a second pass, because only
        // after the first one are all written records marked as stored.
        for (const ReferenceInfo& reference : written.record->Class().references)
            (void)ReferenceOf(*written.record, reference).Id();
    }
}

void PtBase::ForgetWritten() {
    // Images and versions were not touched yet, so the changes still count as unsaved. New records
    // lose the number that Write gave them.
    for (const Written& written : std::exchange(m_written, {})) {
        written.record->m_writing = false;
        if (written.record->m_state == PtObject::State::New) written.record->m_id = 0;
    }
}

// --- deleting

Status PtBase::Delete(PtObject& record) {
    Touch(record);
    if (const Status blocked = Blocked(); !blocked.Ok()) return blocked;
    // Keeps the record alive while deleting lets go of it elsewhere.
    const auto self = Ref<PtObject>::Hold(&record);
    // Outside a unit it opens one and calls itself once more; the second call finds the unit open
    // and goes on below.
    if (!InUnit()) {
        UnitOfWork unit(*this);
        const Status deleted = unit.Begun().Ok() ? Delete(record) : unit.Begun();
        return deleted.Ok() ? unit.Commit() : deleted;
    }
    if (const Status begun = BeginTransaction(); !begun.Ok()) return NoteFailure(begun);
    if (!record.IsStored()) return NoteFailure(Status::Gone);
    if (m_locks->IsForeign(record.m_id)) return NoteFailure(Status::Locked);
    const TableInfo& table = *record.Class().table;
    SqlStatement row =
        m_sql.Prepare(&table, DeleteRow, [&] { return "DELETE FROM " + table.name + " WHERE id = ?1"; });
    row.Bind(1, std::int64_t{record.m_id});
    // The record's state isn't set here: that happens in RowDeleted, which also covers rows that
    // go along with this one.
    return NoteFailure(row.Run());
}

// Hears of every deleted row, also of those that a record takes along.
void PtBase::RowDeleted(const TableInfo& table, std::int32_t id) {
    m_tablesWritten[table.number] = true;
    MembersChanged(table);
    if (!m_levels.empty()) m_levels.back().wrote = true;
    // Rows whose records are not in memory need no marking.
    if (PtObject* loaded = FindLoaded(id)) MarkDeleted(*loaded);
}

void PtBase::MarkDeleted(PtObject& record) {
    // Comes first, while the record still has the state that an abort would have to give back.
    Touch(record);
    m_records.Remove(record);
    record.m_state = PtObject::State::Deleted;
    Changed(record);
}

Status PtBase::DeletePartition(std::uint32_t topf) {
    // Both passes share this unit, so either all tables lose the partition or none does. Tables
    // marked WithData come before those marked WithPartition.
    UnitOfWork unit(*this);
    Status deleted = unit.Begun();
    if (deleted.Ok()) deleted = DeletePartition(topf, Deleted::WithData);
    if (deleted.Ok()) deleted = DeletePartition(topf, Deleted::WithPartition);
    return deleted.Ok() ? unit.Commit() : deleted;
}

Status PtBase::DeletePartition(std::uint32_t topf, Deleted with) {
    UnitOfWork unit(*this);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status result;
    for (const auto& table : ClassInfo::Tables()) {
        const ClassInfo& info = *table->classes.front();
        // The first class of a table speaks for the whole table. One without a partition column is
        // left out, and after a failure the remaining tables are skipped.
        if (info.partition.empty() || info.deleted != with || !result.Ok()) continue;
        SqlStatement rows =
            m_sql.Prepare("DELETE FROM " + table->name + " WHERE " + info.partition + " = ?1");
        rows.Bind(1, std::int64_t{topf});
        result = NoteFailure(rows.Run());
    }
    return result.Ok() ? unit.Commit() : result;
}

} // namespace zerna
