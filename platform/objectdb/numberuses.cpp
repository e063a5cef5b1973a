// Who uses a number: a query for each field that is declared to hold one of that kind.
//     ?1 partition, ?2 number, ?3 unit
#include "objectdb/ptbase.h"

#include <set>

inline namespace zerna {

namespace {

// The condition that a row lies in the partition, be it through its owner.
std::string InPartition(const TableInfo& table) {
    const ClassInfo& info = *table.classes.front();
    const std::string& column = info.partition.empty() ? info.ownPartition : info.partition;
    if (!column.empty()) return column + " = ?1";
    std::string owners;
    for (const auto& owner : ClassInfo::Tables()) {
        const auto owns = [&](const ListInfo& list) {
            return list.kind == ListInfo::Kind::Children && list.table == table.name;
        };
        if (std::ranges::any_of(owner->classes, [&](const ClassInfo* each) {
                return std::ranges::any_of(each->lists, owns);
            }))
            owners += (owners.empty() ? "" : " UNION ALL ") + ("SELECT id FROM " + owner->name + " WHERE ") +
                      InPartition(*owner);
    }
    return owners.empty() ? "0" : "owner IN (" + owners + ")";
}

// The condition that a column holds the number; empty where it holds no such number.
std::string Holds(const std::string& column, const NamedRecord& named, const NumberQuestion& question) {
    if (question.of != named.of || (!question.isOwn && !named.unit)) return {};
    std::string condition = column + " = ?2";
    if (named.last) condition += std::string(" AND ") + named.last + " IN (0, ?2)";
    if (named.where) condition += std::string(" AND (") + named.where + ")";
    if (named.unit) condition += std::string(" AND ") + named.unit + " = ?3";
    return condition;
}

// Calls `each(condition, role)` for the columns of a table that hold such numbers, also within its lists.
void ForEachHolder(const TableInfo& table, const NumberQuestion& question, const auto& each) {
    const auto within = [&](const std::vector<Column>& columns, const std::string& source) {
        for (const Column& column : columns) {
            for (const NamedRecord& named : column.names) {
                const std::string holds = Holds(column.name, named, question);
                if (!holds.empty())
                    each(source.empty() ? holds : "EXISTS (SELECT 1 FROM " + source + holds + ")",
                         named.role);
            }
        }
    };
    within(table.columns, {});
    for (const Column& column : table.columns) {
        std::string fields;
        for (const Column& field : column.fields)
            fields += (fields.empty() ? "" : ", ") + ("json_extract(value, '$." + field.name + "') AS ") +
                      field.name;
        within(column.fields, "(SELECT " + fields + " FROM json_each(" + column.name + ")) WHERE ");
    }
    std::set<std::string> lists; // which derived classes have, too
    for (const ClassInfo* const info : table.classes) {
        for (const ListInfo& list : info->lists)
            if (lists.insert(list.table).second)
                within(list.columns, list.table + " WHERE owner = " + table.name + ".id AND ");
    }
}

} // namespace

Status PtBase::FindUses(const NumberQuestion& question, std::vector<NumberUse>& out) {
    Status result;
    for (const auto& table : ClassInfo::Tables()) {
        ForEachHolder(*table, question, [&](const std::string& holds, Role role) {
            if (!result.Ok()) return;
            SqlStatement rows =
                m_sql.Prepare("SELECT id FROM " + table->name + " WHERE " + InPartition(*table) + " AND " +
                              holds + (role == Role::Owner ? " LIMIT 1" : " ORDER BY id"));
            rows.Bind(1, std::int64_t{question.partition});
            rows.Bind(2, std::int64_t{question.number});
            if (holds.find("?3") != std::string::npos) rows.Bind(3, std::int64_t{question.unit});
            while (rows.Step()) out.push_back({{rows.Number(0), m_number}, role});
            result = rows.Result();
        });
    }
    return result;
}

} // namespace zerna
