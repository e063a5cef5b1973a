/*
 * Keeps an ordered list of record references in memory and carries its changes to the database
 * when the owner is written. While a list is unread, m_elements holds just what was appended and
 * m_removed the stored rows to delete; Read() puts the stored elements in front, and then
 * m_elements is the whole list. Write() places new elements, deletes removed rows and then
 * inserts; MarkStored() has to follow to settle the changes. Children carry owner and position in
 * their own rows while other lists use a link table, hence the branches on OwnsChildren().
 */
#include "objectdb/ptlist.h"

#include "objectdb/ptbase.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

inline namespace zerna {

namespace {

// Place of an element that has none in the table yet. Zero would not do, because FindPlaces()
// hands it out: one element put before position 1 gets ceil(1) - 2 + 1 = 0.
constexpr double NoPlace = std::numeric_limits<double>::quiet_NaN();
// A list that grows past this size is read again rather than kept after it was stored.
constexpr std::size_t LongestKept = 4096;

enum Purpose {
    ReadList = 100,
    CountList,
    FindInList,
    InsertLink,
    AppendLinks,
    DeleteLink,
    DeleteChild,
    MoveChild
};

} // namespace

// Finds the list's description by its byte offset inside the owner, so the list must be a member
// of the record object itself and m_owner must not be null. The answer is kept in m_info.
const ListInfo& StoredList::Info() const {
    if (!m_info) {
        const auto* start = reinterpret_cast<const char*>(m_owner);
        m_info = &m_owner->Class().ListAt(reinterpret_cast<const char*>(this) - start);
    }
    return *m_info;
}

void StoredList::Touch() {
    if (m_owner) m_owner->Base().Changed(*m_owner);
}

static const char* MemberColumn(const ListInfo& info) {
    return info.kind == ListInfo::Kind::Children ? "id" : "member";
}

bool ReferenceList::OwnsChildren() const {
    return m_owner && Info().kind == ListInfo::Kind::Children;
}

// Parameter 1 is bound to the owner's id here, so callers bind their own values from 2 on. Values
// belong in parameters, not in the text, which depends on Info() and the purpose alone.
SqlStatement ReferenceList::Statement(int purpose, const std::string& text) const {
    SqlStatement statement = m_owner->Base().m_sql.Prepare(&Info(), purpose, [&] { return text; });
    statement.Bind(1, std::int64_t{m_owner->Id().id});
    return statement;
}

// Uses the number of the owner's base, as Encoded() does. FindStored() and DeleteElement() compare
// encoded values with the column, so the two have to agree.
PtReference ReferenceList::Decoded(std::int64_t stored) const {
    return PtReference(RowPlace::DecodeReference(stored, m_owner->Base().Number()));
}

std::int64_t ReferenceList::Encoded(const PtReference& reference) const {
    return RowPlace::EncodeReference(reference.Id(), m_owner->Base().Number());
}

// --- reading

bool ReferenceList::IsRead() const {
    if (!m_owner || !m_owner->IsStored()) return true; // there is nothing to read
    // A changed deletion count means that children may be gone, so the list is read again before
    // it answers. Any call that gets here can therefore replace m_elements, and iterators or
    // positions taken earlier may no longer fit.
    if (m_read && OwnsChildren() && m_deletions != m_owner->Base().m_deletions[Info().member().table->number])
        const_cast<ReferenceList*>(this)->Reread();
    return m_read;
}

std::vector<ReferenceList::Element> ReferenceList::StoredElements() const {
    const ListInfo& info = Info();
    // Elements that share a position are ordered by the second column, the record, so that the
    // order stays the same from one reading to the next.
    SqlStatement rows = Statement(ReadList, std::string("SELECT position, ") + MemberColumn(info) + " FROM " +
                                                info.table + " WHERE owner = ?1 ORDER BY position, 2");
    std::vector<Element> elements;
    while (rows.Step()) {
        Element element{Decoded(rows.Int(1)), rows.Real(0), true, {}};
        // A removed row stays in the table until Write(), so it has to be passed over here or it
        // would come back.
        if (!IsRemoved(element)) elements.push_back(std::move(element));
    }
    // A failure leaves the elements cut short. It is kept in m_fault, which stops Write() from
    // storing changes worked out on part of a list.
    m_fault |= rows.Result();
    if (OwnsChildren()) m_deletions = m_owner->Base().m_deletions[info.member().table->number];
    return elements;
}

bool ReferenceList::IsRemoved(const Element& element) const {
    return m_removed.contains({element.position, element.reference.Id()});
}

// An element that was never stored has no row to delete, so dropping it from memory is enough.
// This also keeps the NaN of unplaced elements out of the set, whose ordering it would break. The
// position is part of the key because a record can be in a list more than once.
void ReferenceList::NoteRemoved(const Element& element) {
    if (m_owner && element.stored) m_removed.insert({element.position, element.reference.Id()});
}

void ReferenceList::Read() const {
    if (IsRead()) return;
    // What an unread list holds was appended, so it goes behind the stored elements.
    std::vector<Element> elements = StoredElements();
    std::move(m_elements.begin(), m_elements.end(), std::back_inserter(elements));
    m_elements = std::move(elements);
    m_read = true;
}

std::int32_t ReferenceList::Count() const {
    if (IsRead()) return static_cast<std::int32_t>(m_elements.size());
    SqlStatement row = Statement(CountList, "SELECT count(*) FROM " + Info().table + " WHERE owner = ?1");
    const std::int64_t stored = row.Step() ? row.Int(0) : 0;
    m_fault |= row.Result();
    // Counts without reading the list: 1000 rows with 3 appended and 2 noted as removed give 1001.
    return static_cast<std::int32_t>(stored + static_cast<std::int64_t>(m_elements.size()) -
                                     static_cast<std::int64_t>(m_removed.size()));
}

PtReference ReferenceList::At(std::int32_t position) const {
    Read();
    if (position < 0 || static_cast<std::size_t>(position) >= m_elements.size()) return {};
    return m_elements[static_cast<std::size_t>(position)].reference;
}

Status ReferenceList::LoadAt(std::int32_t position, Ref<PtObject>& out) const {
    Read();
    // Comes before the check of the position, since a list that a failed reading cut short would
    // otherwise look as if it had ended.
    if (!m_fault.Ok()) return m_fault;
    if (position < 0 || static_cast<std::size_t>(position) >= m_elements.size()) return Status::EndOfSet;
    Element& element = m_elements[static_cast<std::size_t>(position)];
    const Status loaded = element.reference.Load(out, &(m_owner ? Info().member() : m_member()));
    // A child that was handed out may be changed: it stays until its owner is stored.
    if (loaded.Ok() && OwnsChildren()) element.child = out;
    return loaded;
}

Status ReferenceList::Move(Ref<PtObject>& out, std::int32_t offset, Seek from) {
    const std::int32_t start = from == Seek::Start ? 0 : from == Seek::Current ? m_cursor : Count() - 1;
    const Status loaded = LoadAt(start + offset, out);
    // Only EndOfSet leaves the cursor. An element whose record is gone moves it, so the next step
    // from Seek::Current gets past that element. The cursor starts at -1, so an offset of 1 then
    // reaches position 0.
    if (loaded != Status::EndOfSet) m_cursor = start + offset;
    return loaded;
}

// Looks up the first stored place of a record without reading the list. A record without a number
// has no row yet, so the answer is empty.
std::optional<ReferenceList::Element> ReferenceList::FindStored(const PtReference& reference) const {
    if (reference.Id().id == 0) return {};
    const ListInfo& info = Info();
    const std::string member = MemberColumn(info);
    SqlStatement rows = Statement(FindInList, "SELECT position FROM " + info.table + " WHERE " + member +
                                                  " = ?2 AND owner = ?1 ORDER BY position");
    rows.Bind(2, Encoded(reference));
    while (rows.Step()) {
        Element element{reference, rows.Real(0), true, {}};
        // Passes over places already noted as removed: with a record at 2 and 5 and its place 2
        // removed, the answer is 5.
        if (!IsRemoved(element)) return element;
    }
    m_fault |= rows.Result();
    return {};
}

std::int32_t ReferenceList::FindReference(const PtReference& reference) const {
    Read();
    return FindInMemory(reference);
}

std::int32_t ReferenceList::FindInMemory(const PtReference& reference) const {
    const auto found = std::find_if(m_elements.begin(), m_elements.end(),
                                    [&](const Element& element) { return element.reference == reference; });
    return found == m_elements.end() ? -1 : static_cast<std::int32_t>(found - m_elements.begin());
}

bool ReferenceList::ContainsReference(const PtReference& reference) const {
    // Memory is searched first because it needs no statement. The table is asked only while the
    // list is unread, since after that m_elements holds everything.
    return FindInMemory(reference) >= 0 || (!IsRead() && FindStored(reference));
}

// Works on the table alone, so unsaved changes are not seen. The same `row` is filled again for
// each element: `each` must copy what it wants to keep, and columns that were not asked for hold
// whatever they held before.
Status ReferenceList::ScanRows(const std::vector<const Column*>& columns, PtObject& row,
                               const std::function<Status()>& each) const {
    const ListInfo& info = Info();
    const std::string& table = info.member().table->name;
    std::string names = table + ".id";
    for (const Column* const column : columns) names += ", " + column->name;
    // Children have owner and position in their own table, so no join is needed. For links, CROSS
    // JOIN makes SQLite walk the link table first and look up each record by id.
    const std::string from =
        OwnsChildren() ? table : info.table + " CROSS JOIN " + table + " ON " + table + ".id = member";
    SqlStatement rows =
        m_owner->Base().m_sql.Prepare("SELECT " + names + " FROM " + from + " WHERE " + info.table +
                                      ".owner = ?1 ORDER BY " + info.table + ".position DESC");
    rows.Bind(1, std::int64_t{m_owner->Id().id});
    while (rows.Step()) {
        row.m_id = rows.Number(0);
        int i = 0;
        for (const Column* const column : columns)
            column->ops->read(reinterpret_cast<char*>(&row) + column->offset,
                              RowPlace{rows, ++i, m_owner->Base().Number()});
        if (const Status done = each(); !done.Ok()) return done;
    }
    return rows.Result();
}

// --- changing

void ReferenceList::Insert(std::int32_t position, const PtReference& reference) {
    Read();
    // A position out of range goes to the nearer end: in a list of three, -1 becomes 0 and 99
    // becomes 3.
    const auto place = std::clamp<std::ptrdiff_t>(position, 0, std::ssize(m_elements));
    m_elements.insert(m_elements.begin() + place, NewElement(reference));
    Touch();
}

void ReferenceList::AppendReference(const PtReference& reference) {
    // A child may be changed behind the list's back, so the list keeps hold of its children.
    if (OwnsChildren()) Read();
    m_elements.push_back(NewElement(reference));
    Touch();
}

// For an owned list the child is loaded and told its new owner at once. The m_moving mark makes
// DeleteElement() spare its row when it was taken out of this or another list before.
ReferenceList::Element ReferenceList::NewElement(const PtReference& reference) {
    Element element{reference, NoPlace, false, {}};
    if (OwnsChildren() && reference.Load(element.child).Ok()) {
        element.child->m_owner = m_owner->Id().id;
        element.child->m_position = NoPlace;
        element.child->m_moving = true;
    }
    return element;
}

void ReferenceList::RemoveAt(std::int32_t position) {
    Read();
    if (position < 0 || static_cast<std::size_t>(position) >= m_elements.size()) return;
    const auto place = m_elements.begin() + position;
    // Has to come before the erase, which ends the element that `place` points to.
    NoteRemoved(*place);
    m_elements.erase(place);
    Touch();
}

bool ReferenceList::RemoveReference(const PtReference& reference) {
    if (!IsRead()) {
        // Stored elements stand before appended ones, so the record's first place is looked for in
        // the table, and removing it does not need the whole list.
        if (const std::optional<Element> stored = FindStored(reference)) {
            NoteRemoved(*stored);
            Touch();
            return true;
        }
    }
    const std::int32_t position = FindInMemory(reference);
    if (position < 0) return false;
    RemoveAt(position);
    return true;
}

void ReferenceList::Clear() {
    // The whole list is read because each stored element has to be noted for deletion.
    Read();
    for (const Element& element : m_elements) NoteRemoved(element);
    m_elements.clear();
    m_cursor = -1;
    Touch();
}

std::int32_t ReferenceList::DropGone() {
    std::int32_t dropped = 0;
    // Goes from the last element to the first, so that a removal does not shift those still to be
    // visited.
    for (std::int32_t i = Count() - 1; i >= 0; --i) {
        Ref<PtObject> record;
        if (!LoadAt(i, record).IsGone()) continue;
        RemoveAt(i);
        ++dropped;
    }
    return dropped;
}

// --- storing

void ReferenceList::ForEachChild(const std::function<void(PtObject&)>& each) const {
    for (const Element& element : m_elements) {
        // The child is tested first: a list without an owner has none, and Info() would fail on
        // it.
        if (element.child && Info().stored == Stored::WithOwner) each(*element.child);
    }
}

bool ReferenceList::IsChanged() const {
    if (!m_owner) return false;
    bool changed = !m_removed.empty();
    for (const Element& element : m_elements) changed |= !element.stored;
    // The children are asked last, when the list itself has no change; an edited child makes its
    // owner's list count as changed.
    if (!changed) ForEachChild([&](PtObject& child) { changed |= PtBase::IsUnsaved(child); });
    return changed;
}

Status ReferenceList::Write() {
    if (!m_fault.Ok()) return m_fault;
    // A list whose owner is not stored yet counts as read although m_read may be false. Noting it
    // here makes Write() and MarkStored() treat its elements as the complete list.
    m_read = IsRead();
    // Must run before the deletions, because Renumber() may add the old places of links to
    // m_removed.
    if (m_read) FindPlaces();
    for (const auto& [position, record] : m_removed) {
        if (const Status removed = DeleteElement(position, record); !removed.Ok()) return removed;
    }
    if (!m_read) return m_elements.empty() ? Status() : AppendElements();
    for (Element& element : m_elements) {
        const Status written = element.stored ? WriteChild(element) : InsertElement(element);
        if (!written.Ok()) return written;
    }
    return Status::Done;
}

// What was appended to an unread list stands behind its last element. All of it takes one statement, because
// it is many where it matters.
Status ReferenceList::AppendElements() {
    std::string members;
    for (const Element& element : m_elements) {
        // A new record gets its number by being written, so this has to come before Encoded()
        // takes the number.
        if (const Status written = WriteNew(element.reference); !written.Ok()) return written;
        members += (members.empty() ? "[" : ",") + std::to_string(Encoded(element.reference));
    }
    members += "]";
    const std::string& table = Info().table;
    // The key of json_each counts from 0. With a last position of 7, the members [5,9] get 7 + 1 +
    // 0 = 8 and 7 + 1 + 1 = 9; in an empty list they get 1 and 2.
    SqlStatement links = m_owner->Base().m_sql.PrepareLater(&Info(), AppendLinks, [&] {
        return "INSERT INTO " + table + " SELECT ?1, coalesce((SELECT max(position) FROM " + table +
               " WHERE owner = ?1), 0) + 1 + key, value FROM json_each(?2)";
    });
    links.Bind(1, std::int64_t{m_owner->Id().id});
    links.BindLasting(2, members);
    return links.Run();
}

// Gives each new element a place between its neighbours.
void ReferenceList::FindPlaces() {
    double before = 0;
    for (auto element = m_elements.begin(); element != m_elements.end(); ++element) {
        if (element->stored) {
            before = element->position;
            continue;
        }
        // Places are fractions, so neighbours need not be rewritten. Two elements between 2 and 3
        // get 2 + 1/3 and then 2.33 + 0.67/2, about 2.67. Two at the head before 5 get 5 - 3 + 1 =
        // 3 and then 4. Behind a last place of 2.5 comes 3.
        const auto behind =
            std::find_if(element, m_elements.end(), [](const Element& next) { return next.stored; });
        if (behind == m_elements.end()) {
            element->position = std::floor(before) + 1;
        } else {
            const auto gap = static_cast<double>(behind - element) + 1;
            element->position = element == m_elements.begin() ? std::ceil(behind->position) - gap + 1
                                                              : before + (behind->position - before) / gap;
            // Halving again and again uses up the precision of a double. Renumber() then places
            // all elements, so the loop has nothing left to do.
            if (element->position <= before && element != m_elements.begin()) return Renumber();
        }
        before = element->position;
    }
}

// The places between two neighbours are used up.
void ReferenceList::Renumber() {
    double position = 0;
    for (std::int32_t i = 0; i < Count(); ++i) {
        Element& element = m_elements[static_cast<std::size_t>(i)];
        // A child's row is moved by an UPDATE, which needs the record in memory. A link is deleted
        // and inserted again instead, so its old place is noted while `stored` and `position`
        // still describe the old row.
        if (Ref<PtObject> child; OwnsChildren())
            (void)LoadAt(i, child);
        else
            NoteRemoved(element);
        element.stored = false;
        element.position = ++position;
    }
}

Status ReferenceList::InsertElement(Element& element) {
    PtBase& base = m_owner->Base();
    if (OwnsChildren()) {
        PtObject& child = *element.child;
        // Set again, because the owner may have had no number yet when NewElement() ran.
        child.m_owner = m_owner->Id().id;
        child.m_position = element.position;
        if (!child.IsStored()) return base.Write(child);
        // A stored child already has a row, so that row is given the new owner and place before
        // the child's own changes are written. An unplaced element binds null and goes behind the
        // last one: after 3 comes 4, and in an empty list 1.
        SqlStatement move = Statement(
            MoveChild, "UPDATE " + Info().table +
                           " SET owner = ?1, position = coalesce(?2, (SELECT max(position) + 1 FROM " +
                           Info().table + " WHERE owner = ?1), 1) WHERE id = ?3");
        std::isnan(element.position) ? move.BindNull(2) : move.Bind(2, element.position);
        move.Bind(3, std::int64_t{child.Id().id});
        const Status moved = move.Run();
        return moved.Ok() ? base.Write(child) : moved;
    }
    if (const Status written = WriteNew(element.reference); !written.Ok()) return written;
    SqlStatement link = Statement(InsertLink, "INSERT INTO " + Info().table + " VALUES (?1, ?2, ?3)");
    link.Bind(2, element.position);
    link.Bind(3, Encoded(element.reference));
    return link.Run();
}

// A record that is stored with the list that it was put in.
Status ReferenceList::WriteNew(const PtReference& reference) {
    const Ref<PtObject> record = reference.New();
    if (!record) return Status::Done;
    // A new record is written along only if the list owns its records or if it already has a
    // number, as one has while it is being written. Otherwise the caller has to store it first,
    // and the write fails.
    return Info().owned == Owned::Yes || record->Id().id ? m_owner->Base().Write(*record) : Status::Failed;
}

Status ReferenceList::WriteChild(const Element& element) {
    // A child that was never handed out cannot have been changed through this list, so there is
    // nothing to write.
    if (!element.child || Info().stored == Stored::Apart || !element.child->IsStored()) return Status::Done;
    return PtBase::IsUnsaved(*element.child) ? m_owner->Base().Write(*element.child) : Status();
}

Status ReferenceList::DeleteElement(double position, PtObjectId record) {
    const ListInfo& info = Info();
    if (OwnsChildren()) {
        const PtObject* child = m_owner->Base().FindLoaded(record.id);
        // The child was put into a list again, so its row must stay.
        if (child && child->m_moving) return Status::Done;
        // Asking for the owner as well spares a row that has already passed to another owner.
        SqlStatement row =
            Statement(DeleteChild, "DELETE FROM " + info.table + " WHERE id = ?2 AND owner = ?1");
        row.Bind(2, std::int64_t{record.id});
        return row.Run();
    }
    SqlStatement row = Statement(DeleteLink, "DELETE FROM " + info.table +
                                                 " WHERE owner = ?1 AND position = ?2 AND member = ?3");
    row.Bind(2, position);
    row.Bind(3, Encoded(PtReference(record)));
    return row.Run();
}

void ReferenceList::MarkStored() {
    m_removed.clear();
    for (Element& element : m_elements) {
        if (!element.stored && element.child) element.child->m_moving = false;
        element.stored = true;
    }
    // Takes over the present count, so that deletions made up to now do not cause another reading.
    // An unread list of links is forgotten, because its appended elements are in the table now and
    // would be counted twice.
    if (OwnsChildren())
        m_deletions = m_owner->Base().m_deletions[Info().member().table->number];
    else if (!m_read || m_elements.size() > LongestKept)
        Forget();
}

void ReferenceList::Forget() {
    m_elements.clear();
    m_removed.clear();
    m_read = false;
    // Clearing the fault lets the next use try the reading again.
    m_fault = Status::Done;
}

void ReferenceList::Drop() {
    // Has to come before Forget(), which lets go of the children.
    ForEachChild([this](PtObject& child) { m_owner->Base().DropUnsaved(child); });
    Forget();
}

// Merges fresh rows with the changes in memory. If A, X, B stood here with X unsaved and the table
// now gives A, C, B, then X goes behind A: A, X, C, B. Stored elements that are no longer in the
// table drop out.
void ReferenceList::Reread() {
    if (!m_read) return;
    std::vector<Element> before = std::exchange(m_elements, StoredElements());
    std::ptrdiff_t place = 0; // behind the element that stood before
    for (Element& element : before) {
        if (!element.stored) {
            m_elements.insert(m_elements.begin() + place++, std::move(element));
            continue;
        }
        const auto same = [&](const Element& fresh) { return fresh.reference == element.reference; };
        // Searching on from the last match pairs repeated references with their own places. The
        // search from the start is for rows whose order has changed.
        auto found = std::find_if(m_elements.begin() + place, m_elements.end(), same);
        if (found == m_elements.end()) found = std::find_if(m_elements.begin(), m_elements.end(), same);
        if (found == m_elements.end()) continue;
        // Keeps the record that was handed out, along with its unsaved changes.
        found->child = std::move(element.child);
        place = found - m_elements.begin() + 1;
    }
}

void ReferenceList::CopyFrom(const StoredList& other) {
    const auto& from = static_cast<const ReferenceList&>(other);
    Clear();
    for (std::int32_t i = 0; i < from.Count(); ++i) {
        Ref<PtObject> record;
        // Owned records are copied, because two owners must not share them, and one that cannot be
        // loaded is left out. Other lists take over the bare reference.
        const bool owned = OwnsChildren() || Info().owned == Owned::Yes;
        if (!owned)
            AppendReference(from.At(i));
        else if (from.LoadAt(i, record).Ok())
            AppendReference(PtReference(m_owner->Base().CopyOf(*record).Get()));
    }
}

// An unchanged list gives null, as there is nothing to bring back. The copy shares the child
// records with this list, so it preserves the list's own state but not the fields of the children.
std::unique_ptr<StoredList> ReferenceList::Copy() const {
    return IsChanged() ? std::unique_ptr<StoredList>(new ReferenceList(*this)) : nullptr;
}

// Overwrites m_owner as well, so the copy must have been made from this same list.
void ReferenceList::Restore(const StoredList& copy) {
    *this = static_cast<const ReferenceList&>(copy);
}

} // namespace zerna
