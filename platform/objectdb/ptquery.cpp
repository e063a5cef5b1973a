/*
 * Turns conditions on members into one SQLite SELECT and runs it. Conditions gather as text with ?
 * marks, their values beside them in the same order, and the two must stay in step. Ask adds
 * class, list, order and limit and binds the values; Select makes references of the numbers found,
 * while ScanRows reads columns into one reused row.
 */
#include "objectdb/ptquery.h"

inline namespace zerna {

void QueryText::Add(const std::string& condition, const std::vector<SqlValue>& values) {
    if (!m_condition.empty()) m_condition += m_joint;
    m_condition += condition;
    m_values.insert(m_values.end(), values.begin(), values.end());
}

void QueryText::Compare(const std::string& column, Op op, const SqlValue& value) {
    // Indexed by Op, which starts at 1. IS and IS NOT also compare NULL, where = and <> would
    // match nothing.
    static constexpr const char* operators[] = {"", " IS ?", " < ?", " <= ?", " > ?", " >= ?", " IS NOT ?"};
    Add(column + operators[static_cast<int>(op)], {value});
    if (op == Op::Equal) m_fixed.emplace_back(column, value);
}

void QueryText::Contain(const std::string& before, const QueryText& inner, const std::string& behind) {
    // An empty inner question becomes 1, which is true for every row, so the WHERE before it stays
    // complete.
    Add(before + (inner.IsEmpty() ? "1" : inner.m_condition) + behind, inner.m_values);
}

// An interval of texts, so that an index serves it: up to the beginning with its last byte raised.
void QueryText::Begin(const std::string& column, const PtString& beginning) {
    std::string behind = beginning.Utf8();
    // An empty beginning has no last byte to raise and adds no condition.
    if (behind.empty()) return;
    ++behind.back(); // UTF-8 has no byte 0xFF
    SqlValue from, to;
    from.Put(std::string_view(beginning.Utf8()));
    to.PutBytes(behind);
    Add(column + " >= ? AND " + column + " < ?", {from, to});
}

std::string QueryText::OfClass(const ClassInfo& info) {
    // A class without super takes the whole table; for a derived one, its own derived classes
    // count too.
    if (!info.super) return {};
    std::string names;
    for (const ClassInfo* candidate : info.table->classes) {
        if (candidate->Is(info)) names += (names.empty() ? "'" : ", '") + candidate->name + "'";
    }
    return "class IN (" + names + ")";
}

Status QueryText::Collect(PtBase& base, const ClassInfo& info, ReferenceList& out) const {
    return Select(base, info, out, {}, {});
}

Status QueryText::CollectWithin(const ReferenceList& list, const ClassInfo& info, ReferenceList& out) const {
    SqlValue value;
    if (list.m_owner) {
        value.Put(std::int64_t{list.m_owner->Id().id});
        const ListInfo& stored = list.Info();
        // Children carry the owner in their own row; other lists go through a table of owner and
        // member.
        return Select(list.m_owner->Base(), info, out,
                      stored.kind == ListInfo::Kind::Children
                          ? "owner = ?"
                          : "id IN (SELECT member FROM " + stored.table + " WHERE owner = ?)",
                      value);
    }
    std::string ids = "[";
    std::int32_t file = 0;
    for (std::int32_t i = 0; i < list.Count(); ++i) {
        const PtObjectId id = list.At(i).Id();
        ids += (i ? "," : "") + std::to_string(id.id);
        // The last record decides which database is asked, so all have to come from one file.
        file = id.base;
    }
    PtBase* base = PtBase::ByNumber(file);
    if (!base) {
        out.Clear();
        return Status::Done;
    }
    value.Put(std::string_view(ids + "]"));
    return Select(*base, info, out, "id IN (SELECT value FROM json_each(?))", value);
}

SqlStatement QueryText::Ask(PtBase& base, const ClassInfo& info, const std::string& columns,
                            const std::string& within, const SqlValue& value) const {
    std::string text = "SELECT " + columns + " FROM " + info.table->name +
                       (m_withoutIndex ? " NOT INDEXED" : "") + " WHERE 1";
    // The brackets keep an OR inside one condition from reaching across the AND. The mark of
    // `within` stands before those of m_condition, so its value is bound first.
    for (const std::string& condition : {OfClass(info), within, m_condition}) {
        if (!condition.empty()) text += " AND (" + condition + ")";
    }
    // Each key in m_order ends with a comma, so id can follow and settle ties.
    text += " ORDER BY " + m_order + "id";
    if (m_first >= 0) text += " LIMIT " + std::to_string(m_first);

    SqlStatement rows = base.m_sql.Prepare(text);
    int parameter = 1;
    if (!within.empty()) rows.Bind(parameter++, value);
    for (const SqlValue& bound : m_values) rows.Bind(parameter++, bound);
    return rows;
}

Status QueryText::ScanRows(PtBase& base, const ClassInfo& info, const std::vector<const Column*>& columns,
                           PtObject& row, const std::function<void()>& each) const {
    std::string names = "id";
    for (const Column* const column : columns) names += ", " + column->name;
    SqlStatement rows = Ask(base, info, names);
    // Each row overwrites the one before, so `each` must copy what it wants to keep. Column 0 is
    // the number; the named columns count from 1.
    while (rows.Step()) {
        row.m_id = rows.Number(0);
        int i = 0;
        for (const Column* const column : columns)
            column->ops->read(reinterpret_cast<char*>(&row) + column->offset,
                              RowPlace{rows, ++i, base.Number()});
        each();
    }
    return rows.Result();
}

Status QueryText::Select(PtBase& base, const ClassInfo& info, ReferenceList& out, const std::string& within,
                         const SqlValue& value) const {
    SqlStatement rows = Ask(base, info, "id", within, value);
    std::vector<ReferenceList::Element> found;
    while (rows.Step()) {
        const PtObjectId id{rows.Number(0), base.Number()};
        if (id.id == 0) return Status::Storage;
        found.push_back({PtReference(id), 0, true, {}});
    }
    // The loop's end alone does not tell success from failure. `out` is replaced only after a
    // success, so a failed question leaves it as it was.
    if (!rows.Result().Ok()) return rows.Result();
    out.Clear();
    out.m_elements = std::move(found);
    return Status::Done;
}

} // namespace zerna
