// Who uses a number: a query for each field that is declared to hold one of that kind.
//     ?1 partition, ?2 number, ?3 unit
#include "objectdb/ptbase.h"
#include "objectdb/recordimage.h"

#include <functional>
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

// A column that holds such numbers, or a list of the records with columns that do.
struct Holder {
    std::string records; // the condition for those of the table that hold the number
    Role role;
    const Column* column = nullptr; // null for a list with a table of its own
    std::string elements = {};      // the condition for those of the column's list, empty without
};

// The list of a column as a table.
std::string ElementsOf(const Column& column) {
    std::string fields = "value";
    for (const Column& field : column.fields)
        fields += ", json_extract(value, '$." + field.name + "') AS " + field.name;
    return "(SELECT " + fields + " FROM json_each(" + column.name + "))";
}

// Calls `each` for the holders of a table.
void ForEachHolder(const TableInfo& table, const NumberQuestion& question,
                   const std::function<void(const Holder& holder)>& each) {
    const auto within = [&](const std::vector<Column>& columns, const auto& tell) {
        for (const Column& column : columns) {
            for (const NamedRecord& named : column.names) {
                const std::string holds = Holds(column.name, named, question);
                if (!holds.empty()) tell(column, named.role, holds);
            }
        }
    };
    within(table.columns, [&](const Column& column, Role role, const std::string& holds) {
        each({holds, role, &column});
    });
    for (const Column& list : table.columns) {
        within(list.fields, [&](const Column&, Role role, const std::string& holds) {
            each({"EXISTS (SELECT 1 FROM " + ElementsOf(list) + " WHERE " + holds + ")", role, &list, holds});
        });
    }
    std::set<std::string> lists; // which derived classes have, too
    for (const ClassInfo* const info : table.classes) {
        for (const ListInfo& list : info->lists) {
            if (!lists.insert(list.table).second) continue;
            within(list.columns, [&](const Column&, Role role, const std::string& holds) {
                each({"EXISTS (SELECT 1 FROM " + list.table + " WHERE owner = " + table.name + ".id AND " +
                          holds + ")",
                      role});
            });
        }
    }
}

void Bind(SqlStatement& statement, const std::string& text, const NumberQuestion& question) {
    statement.Bind(1, std::int64_t{question.partition});
    statement.Bind(2, std::int64_t{question.number});
    if (text.find("?3") != std::string::npos) statement.Bind(3, std::int64_t{question.unit});
}

// Nobody else is editing the record, or what it is a part of.
class Editing {
public:
    explicit Editing(Ref<PtObject> record) {
        while (const Ref<PtObject> owner = record->Owner()) record = owner;
        m_result = record->LockToEdit();
        if (m_result.Ok()) m_locked = record;
    }
    ~Editing() {
        if (m_locked) (void)m_locked->UnLockToEdit();
    }
    Editing(const Editing&) = delete;
    Editing& operator=(const Editing&) = delete;

    Status Result() const { return m_result; }

private:
    Ref<PtObject> m_locked;
    Status m_result;
};

} // namespace

Status PtBase::RecordsWith(const TableInfo& table, const std::string& condition,
                           const NumberQuestion& question, std::vector<PtObjectId>& out) {
    const std::string text =
        "SELECT id FROM " + table.name + " WHERE " + InPartition(table) + " AND " + condition;
    SqlStatement rows = m_sql.Prepare(text);
    Bind(rows, text, question);
    while (rows.Step()) out.push_back({rows.Number(0), m_number});
    return rows.Result();
}

Status PtBase::FindUses(const NumberQuestion& question, std::vector<NumberUse>& out) {
    Status result;
    for (const auto& table : ClassInfo::Tables()) {
        ForEachHolder(*table, question, [&](const Holder& holder) {
            std::vector<PtObjectId> records;
            const char* const order = holder.role == Role::Owner ? " LIMIT 1" : " ORDER BY id";
            if (result.Ok()) result = RecordsWith(*table, holder.records + order, question, records);
            for (const PtObjectId record : records) out.push_back({record, holder.role});
        });
    }
    return result;
}

Status PtBase::ReleaseNumber(const NumberQuestion& question) {
    UnitOfWork unit(*this);
    Status released = unit.Begun();
    for (const auto& table : ClassInfo::Tables()) {
        ForEachHolder(*table, question, [&](const Holder& holder) {
            if (holder.role == Role::Basis || !holder.column) return;
            const bool goes = holder.elements.empty() && (holder.role == Role::Owner || table->children);
            std::vector<PtObjectId> records;
            if (released.Ok()) released = RecordsWith(*table, holder.records, question, records);
            for (const PtObjectId id : records) {
                Ref<PtObject> record;
                if (released.Ok()) released = PtObject::Find(id, record.Out());
                if (!released.Ok()) return;
                const Editing editing(record);
                released = editing.Result();
                if (released.Ok() && !goes)
                    released = SetFree(*record, *holder.column, holder.elements, question);
                if (released.Ok()) released = goes ? record->Delete() : record->Store();
            }
        });
    }
    return released.Ok() ? unit.Commit() : released;
}

// A list keeps its other elements, a single number becomes 0.
Status PtBase::SetFree(PtObject& record, const Column& column, const std::string& elements,
                       const NumberQuestion& question) {
    void* const member = At(record, column.offset);
    if (elements.empty()) {
        SqlValue none;
        none.Put(std::int64_t{0});
        column.ops->assign(member, none);
        return Status::Done;
    }
    const std::string text = "SELECT (SELECT json_group_array(json(value)) FROM " + ElementsOf(column) +
                             " WHERE NOT (" + elements + ")) FROM " + record.Class().table->name +
                             " WHERE id = ?1";
    SqlStatement rest = m_sql.Prepare(text);
    rest.Bind(1, std::int64_t{record.Id().id});
    rest.Bind(2, std::int64_t{question.number});
    if (text.find("?3") != std::string::npos) rest.Bind(3, std::int64_t{question.unit});
    if (rest.Step()) column.ops->read(member, RowPlace{rest, 0, m_number});
    return rest.Result();
}

} // namespace zerna
