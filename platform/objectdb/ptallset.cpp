/*
 * Walks the records of a class in index order by turning moves into SQL statements that compare
 * keys. A move takes a row read ahead, or has Fetch read rows past the current place; Settle then
 * notes the keys and id of the row it lands on. The place in `m_at`, its number in `m_position`
 * and the rows in `m_ahead` belong together, so a new index or filter resets all three. Searches
 * use Fetch and Settle too and so move the cursor, while counting and scanning run statements of
 * their own and leave it alone.
 */
#include "objectdb/ptallset.h"

#include <algorithm>

inline namespace zerna {

namespace {

// A walk reads ahead, at first little and then more, so that a single move stays cheap.
constexpr int LongestBlock = 1024;

SqlValue ValueOf(const SqlStatement& row, int column) {
    SqlValue value;
    switch (row.Kind(column)) {
    case SqlStatement::Type::Null:
        break;
    case SqlStatement::Type::Int:
        value.Put(row.Int(column));
        break;
    case SqlStatement::Type::Real:
        value.Put(row.Real(column));
        break;
    case SqlStatement::Type::Text:
        value.Put(row.Text(column));
        break;
    }
    return value;
}

std::string Parameters(std::size_t count) {
    std::string text;
    for (std::size_t i = 0; i < count; ++i) text += i ? ", ?" : "?";
    return text;
}

} // namespace

// An unknown name fails before anything is changed. The reset is needed because `m_at` holds
// values for the keys of the old index, which would be compared with the wrong columns.
Status RecordCursor::SortByIndex(const char* index, Order order) {
    const IndexInfo* found = m_class->FindIndex(index);
    if (!found) return Status::Failed;
    m_index = found;
    m_descending = order == Order::Descending;
    Reset();
    return Status::Done;
}

void RecordCursor::Restrict(const QueryText& filter) {
    m_filter = filter;
    Reset();
}

// The -1 is also what makes the numbers come out right: a step by 1 from before the first record
// arrives at position 0.
void RecordCursor::Reset() {
    m_at.clear();
    m_position = -1;
    m_ahead.clear();
    m_block = 1;
}

// The id comes last and makes the order unique. Without it a walk could skip or repeat records
// whose index keys are equal.
std::vector<std::string> RecordCursor::Keys() const {
    std::vector<std::string> keys = m_index ? m_index->keys : std::vector<std::string>();
    keys.push_back("id");
    return keys;
}

std::string RecordCursor::KeyList(const char* direction, std::size_t from) const {
    const std::vector<std::string> keys = Keys();
    std::string text;
    for (std::size_t i = from; i < keys.size(); ++i) text += (i == from ? "" : ", ") + keys[i] + direction;
    return text;
}

// How many leading keys the filter holds at the values where the cursor stands. The database finds a place by
// the others alone; given all of them, it would look through the records from the first one on.
std::size_t RecordCursor::FixedKeys() const {
    // `isFixed` sees `count` by reference, so each round tests the next key. Counting stops at the
    // first key that is not fixed, since ShapeText can leave out leading keys only.
    std::size_t count = 0;
    const auto isFixed = [&](const auto& fixed) {
        return fixed.first == m_index->keys[count] && fixed.second.Content() == m_at[count].Content();
    };
    while (m_index && count < m_index->keys.size() && std::ranges::any_of(m_filter.m_fixed, isFixed)) ++count;
    return count;
}

// The filter, and the class where it shares its table.
std::string RecordCursor::Condition() const {
    // The "1" lets each part be added with AND, and the parentheses keep an OR inside the filter
    // from reaching over the class condition.
    std::string text = "1";
    for (const std::string& condition : {QueryText::OfClass(*m_class), m_filter.m_condition}) {
        if (!condition.empty()) text += " AND (" + condition + ")";
    }
    return text;
}

// A statement that yields no row, also because it failed, counts as 0.
std::int32_t RecordCursor::GetNum() const {
    SqlStatement row =
        m_base->m_sql.Prepare("SELECT count(*) FROM " + m_class->table->name + " WHERE " + Condition());
    int parameter = 1;
    for (const SqlValue& value : m_filter.m_values) row.Bind(parameter++, value);
    return row.Step() ? static_cast<std::int32_t>(row.Int(0)) : 0;
}

std::string RecordCursor::ShapeText(Shape shape, std::size_t keyCount) const {
    // Compares the last `keyCount` keys as one row value, from left to right. With index keys a
    // and b and two values, Behind gives " AND (b, id) > (?, ?)".
    const auto place = [&](const char* comparison) {
        return " AND (" + KeyList("", Keys().size() - keyCount) + ")" + comparison + "(" +
               Parameters(keyCount) + ")";
    };
    switch (shape) {
    case Shape::All:
        return {};
    case Shape::Here:
        return place(" = ");
    case Shape::Behind:
        return place(" > ");
    case Shape::Before:
        return place(" < ");
    case Shape::Equal: {
        // The id is left out here, so several records can match.
        std::string text;
        for (std::size_t i = 0; i < keyCount; ++i) text += " AND " + m_index->keys[i] + " = ?";
        return text;
    }
    }
    return {};
}

Status RecordCursor::Fetch(std::deque<Place>& out, Shape shape, const std::vector<SqlValue>& values,
                           bool backward, std::int64_t skip, int count) const {
    const TableInfo& table = *m_class->table;
    // Going backward through a descending order is ascending again, so the two flags cancel each
    // other out.
    const bool descending = backward != m_descending;
    const auto text = [&] {
        std::string keys;
        for (const std::string& key : m_index ? m_index->keys : std::vector<std::string>())
            keys += ", " + key;
        return "SELECT " + PtBase::RowColumns(table) + keys + " FROM " + table.name + " WHERE " +
               Condition() + ShapeText(shape, values.size()) + " ORDER BY " +
               KeyList(descending ? " DESC" : "") + " LIMIT ? OFFSET ?";
    };
    // Names the statement by all that shapes its text besides owner and filter: Behind, ascending,
    // with two values gives 1000 + (2 * 2 + 0) * 16 + 2 = 1066. The numbers stay distinct only for
    // fewer than 16 values. A filter is not part of the number, so a filtered statement is
    // prepared by its text.
    const int purpose =
        1000 + (static_cast<int>(shape) * 2 + descending) * 16 + static_cast<int>(values.size());
    const void* owner = m_index ? static_cast<const void*>(m_index) : m_class;
    SqlStatement rows =
        m_filter.IsEmpty() ? m_base->m_sql.Prepare(owner, purpose, text) : m_base->m_sql.Prepare(text());
    // The order of binding must follow the question marks in the text: filter, place, LIMIT,
    // OFFSET.
    int parameter = 1;
    for (const SqlValue& value : m_filter.m_values) rows.Bind(parameter++, value);
    for (const SqlValue& value : values) rows.Bind(parameter++, value);
    rows.Bind(parameter++, std::int64_t{count});
    rows.Bind(parameter++, skip);
    const int firstKey = PtBase::RowWidth(table);
    const int keyCount = m_index ? static_cast<int>(m_index->keys.size()) : 0;
    while (rows.Step()) {
        Place place{m_base->Materialise(rows, table), {}};
        if (!place.record) return Status::Storage;
        // The keys come from the row and not from the record, so that the place agrees with what
        // the database sorts by.
        for (int i = 0; i < keyCount; ++i) place.keys.push_back(ValueOf(rows, firstKey + i));
        out.push_back(std::move(place));
    }
    return rows.Result();
}

void RecordCursor::Settle(const Place& place, std::int64_t position) {
    m_at.assign(place.keys.begin(), place.keys.end());
    m_at.emplace_back().Put(std::int64_t{place.record->Id().id});
    m_position = position;
}

Status RecordCursor::Move(Ref<PtObject>& out, std::int32_t offset, Seek from) {
    const std::uint64_t changes = m_base->ChangesOf(*m_class->table);
    if (changes != m_changes) {
        m_changes = changes;
        m_ahead.clear();
        m_block = 1;
        if (!m_at.empty()) m_position = -1; // the place stays, its number may not
    }
    if (from == Seek::Current) return Step(offset, out);

    // A position near the last one is reached from there.
    if (from == Seek::Start && !m_at.empty() && m_position >= 0) {
        // From position 100, offset 60 is 40 steps back and is reached by stepping, while offset
        // 30 would be 70 back and is read from the start.
        const std::int64_t distance = offset - m_position;
        if (distance >= 0 || -distance < offset) return Step(distance, out);
    }
    // From the end the order is turned round and the offset negated: 0 is the last record, and -2
    // skips two rows to the third from the end. An offset that points outside the set gives a
    // negative skip.
    const std::int64_t skip = from == Seek::Start ? offset : -std::int64_t{offset};
    if (skip < 0) return Status::EndOfSet;
    std::deque<Place> found;
    if (const Status read = Fetch(found, Shape::All, {}, from == Seek::End, skip, 1); !read.Ok()) return read;
    if (found.empty()) return Status::EndOfSet;
    out = found.front().record;
    // Rows read ahead follow the old place and would be handed out wrongly after a jump.
    m_ahead.clear();
    Settle(found.front(), from == Seek::Start ? offset : -1);
    return Status::Done;
}

// Moves from where the cursor stands.
Status RecordCursor::Step(std::int64_t offset, Ref<PtObject>& out) {
    if (m_at.empty() && offset <= 0) return Status::EndOfSet;
    // With three rows ahead and an offset of 2, one row is dropped and the wanted one stands in
    // front.
    if (offset > 0 && static_cast<std::size_t>(offset) <= m_ahead.size()) {
        m_ahead.erase(m_ahead.begin(), m_ahead.begin() + (offset - 1));
    } else {
        m_ahead.clear();
        // Tells whether the target has greater keys. One step forward in a descending order gives
        // false, hence Before.
        const bool up = (offset < 0) == m_descending;
        const Shape shape = m_at.empty()  ? Shape::All
                            : offset == 0 ? Shape::Here
                            : up          ? Shape::Behind
                                          : Shape::Before;
        // The comparison already leaves out the current record, so a move by 3 skips only two
        // rows.
        const std::int64_t skip = offset == 0 ? 0 : std::abs(offset) - 1;
        const int count = offset > 0 ? m_block : 1;
        // Keys that the filter fixes are cut off in front. The id is never among them, so at least
        // one value remains to compare.
        const std::vector<SqlValue> place(m_at.begin() + (m_at.empty() ? 0 : FixedKeys()), m_at.end());
        if (const Status read = Fetch(m_ahead, shape, place, offset < 0, skip, count); !read.Ok())
            return read;
        // Only forward reads let the block grow: 1, 2, 4 and so on up to the limit.
        if (offset > 0) m_block = std::min(2 * m_block, LongestBlock);
    }
    // An offset of 0 asks for the same keys and id again, so a record whose index keys have
    // changed in the database also counts as gone.
    if (m_ahead.empty()) return offset == 0 ? Status::Gone : Status::EndOfSet;
    out = m_ahead.front().record;
    // After a change or a search the number is unknown and stays so while stepping; only a start
    // from before the first record may count from -1.
    const bool counted = m_position >= 0 || m_at.empty();
    Settle(m_ahead.front(), counted ? m_position + offset : -1);
    m_ahead.pop_front();
    return Status::Done;
}

// Needs a value for each key of the index. Of several matches it takes the first in walking order,
// and the number of that place is not known.
Status RecordCursor::SearchKeys(Ref<PtObject>& out, const std::vector<SqlValue>& keys) {
    if (!m_index || keys.size() != m_index->keys.size()) return Status::Failed;
    std::deque<Place> found;
    if (const Status read = Fetch(found, Shape::Equal, keys, false, 0, 1); !read.Ok()) return read;
    if (found.empty()) return Status::NotFound;
    out = found.front().record;
    m_ahead.clear();
    m_block = 1;
    Settle(found.front(), -1);
    return Status::Done;
}

Status RecordCursor::SearchOrMake(Ref<PtObject>& out, const std::vector<SqlValue>& keys) {
    const Status found = SearchKeys(out, keys);
    // Going on only after NotFound also ensures that there is an index and that `keys` fits it,
    // which the loop below relies on.
    if (found != Status::NotFound) return found;
    const auto record = Ref<PtObject>::Take(m_class->make(*m_base));
    for (std::size_t i = 0; i < keys.size(); ++i) m_base->SetKey(*record, m_index->keys[i], keys[i]);
    const Status stored = record->Store();
    // Duplicate means that such a record has come into being since the first search, so the second
    // one reads it.
    if (stored != Status::Duplicate && !stored.Ok()) return stored;
    return SearchKeys(out, keys);
}

// `each` gets the same `value` and mostly the same owner object again and again, so it must copy
// what it wants to keep. Fields that were not asked for keep what `value` held before.
Status RecordCursor::ScanValues(const ListInfo& list, const std::vector<FieldSpan>& fields, void* value,
                                const std::function<void(const PtObject&, const void*)>& each) {
    const auto isWanted = [&](const Column& column) {
        return fields.empty() || std::any_of(fields.begin(), fields.end(), [&](const FieldSpan& field) {
                   // A field may span several columns: one at offset 8 with size 8 takes those at
                   // 8 and 12, but not at 16. With no fields named, all columns are read.
                   return column.offset >= field.offset &&
                          column.offset < field.offset + static_cast<std::ptrdiff_t>(field.size);
               });
    };
    std::vector<const Column*> columns;
    std::string names, keys;
    for (std::size_t i = 0; i < list.columns.size(); ++i) {
        const Column& column = list.columns[i];
        // The key columns set the order of the elements even where they are not read.
        if (i < list.keyCount) keys += (i ? ", " : "") + column.name;
        if (!isWanted(column)) continue;
        names += (columns.empty() ? "" : ", ") + column.name;
        columns.push_back(&column);
    }
    SqlStatement owners =
        m_base->m_sql.Prepare("SELECT " + KeyList("") + " FROM " + m_class->table->name + " WHERE " +
                              Condition() + " ORDER BY " + KeyList(m_descending ? " DESC" : ""));
    int parameter = 1;
    for (const SqlValue& bound : m_filter.m_values) owners.Bind(parameter++, bound);
    SqlStatement values = m_base->m_sql.Prepare("SELECT " + names + " FROM " + list.table +
                                                " WHERE owner = ? ORDER BY " + keys);

    const auto scratch = Ref<PtObject>::Take(m_class->make(*m_base));
    const int idColumn = m_index ? static_cast<int>(m_index->keys.size()) : 0;
    while (owners.Step()) {
        const std::int32_t id = owners.Number(idColumn);
        if (id == 0) return Status::Storage;
        // If the list of a loaded record has unsaved changes, its elements are taken from memory
        // and the stored ones skipped. The owner still comes at the place of its stored keys.
        if (PtObject* loaded = m_base->FindLoaded(id)) {
            const auto& changed =
                *reinterpret_cast<const ValueList*>(reinterpret_cast<const char*>(loaded) + list.offset);
            if (changed.IsChanged()) {
                changed.ForEach([&](const void* unsaved) { each(*loaded, unsaved); });
                continue;
            }
        }
        // The scratch record gets the index keys only; the id is used for the query below and not
        // put into it.
        for (int i = 0; i < idColumn; ++i)
            PtBase::SetKey(*scratch, m_index->keys[static_cast<std::size_t>(i)], ValueOf(owners, i));
        values.Bind(1, std::int64_t{id});
        while (values.Step()) {
            int i = 0;
            for (const Column* column : columns)
                column->ops->read(static_cast<char*>(value) + column->offset,
                                  RowPlace{values, i++, m_base->Number()});
            each(*scratch, value);
        }
        if (!values.Result().Ok()) return values.Result();
        // One statement serves all owners and must be reset before the next id is bound.
        values.Reset();
    }
    return owners.Result();
}

} // namespace zerna
