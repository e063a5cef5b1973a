/*
 * Moves embedded values between memory and the rows of their list's table, knowing them only as
 * raw memory with the column offsets of ListInfo. The SQL text depends on that description alone;
 * owner and fields are bound for each call. Parameter 1 is the owner's number throughout, so the
 * owner needs its number first.
 */
#include "objectdb/ptvalues.h"

#include "objectdb/ptbase.h"

inline namespace zerna {

namespace {

enum Purpose { ReadValues = 200, WriteValue, DeleteValue };

char* At(void* value, std::ptrdiff_t offset) {
    return static_cast<char*>(value) + offset;
}
const char* At(const void* value, std::ptrdiff_t offset) {
    return static_cast<const char*>(value) + offset;
}

} // namespace

// Sorts by the leading keyCount columns, because PtValues searches its values by binary search.
// The pointer from `place` is used only until the next call, so a growing vector may move its
// elements between rows.
Status ValueList::ReadRows(const std::function<void*()>& place) const {
    const ListInfo& info = Info();
    PtBase& base = m_owner->Base();
    SqlStatement rows = base.m_sql.Prepare(&info, ReadValues, [&] {
        std::string columns, keys;
        for (std::size_t i = 0; i < info.columns.size(); ++i) {
            columns += (i ? ", " : "") + info.columns[i].name;
            if (i < info.keyCount) keys += (i ? ", " : "") + info.columns[i].name;
        }
        return "SELECT " + columns + " FROM " + info.table + " WHERE owner = ?1 ORDER BY " + keys;
    });
    rows.Bind(1, std::int64_t{m_owner->Id().id});
    while (rows.Step()) {
        void* value = place();
        int i = 0;
        for (const Column& column : info.columns)
            column.ops->read(At(value, column.offset), RowPlace{rows, i++, base.Number()});
    }
    return rows.Result();
}

Status ValueList::WriteRow(const void* value) {
    const ListInfo& info = Info();
    PtBase& base = m_owner->Base();
    SqlStatement row = base.m_sql.PrepareLater(&info, WriteValue, [&] {
        std::string parameters = "?1";
        // The owner takes ?1, so column i takes ?i+2: two columns give ?1, ?2, ?3. No column names
        // are given, so the table must have the owner first and then the columns in this order.
        for (std::size_t i = 0; i < info.columns.size(); ++i) parameters += ", ?" + std::to_string(i + 2);
        return "INSERT OR REPLACE INTO " + info.table + " VALUES (" + parameters + ")";
    });
    int parameter = 1;
    row.Bind(parameter++, std::int64_t{m_owner->Id().id});
    for (const Column& column : info.columns)
        column.ops->write(At(value, column.offset), ParameterPlace{row, parameter++, base.Number()});
    return row.Run();
}

// Only the key fields of the value matter. PtValues deletes before it writes, so a key removed and
// put again keeps its new row.
Status ValueList::DeleteRow(const void* value) {
    const ListInfo& info = Info();
    PtBase& base = m_owner->Base();
    SqlStatement row = base.m_sql.Prepare(&info, DeleteValue, [&] {
        std::string text = "DELETE FROM " + info.table + " WHERE owner = ?1";
        for (std::size_t i = 0; i < info.keyCount; ++i)
            text += " AND " + info.columns[i].name + " = ?" + std::to_string(i + 2);
        return text;
    });
    row.Bind(1, std::int64_t{m_owner->Id().id});
    for (std::size_t i = 0; i < info.keyCount; ++i) {
        const Column& key = info.columns[i];
        key.ops->write(At(value, key.offset), ParameterPlace{row, static_cast<int>(i) + 2, base.Number()});
    }
    return row.Run();
}

} // namespace zerna
