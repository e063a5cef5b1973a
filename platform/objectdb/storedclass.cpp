/*
 * Keeps a registry of the stored classes and turns their declarations into the ClassInfo and
 * TableInfo that others ask for. Enter only notes a class and its build function. The first call
 * of Of, ByName or Tables runs BuildAll, which builds each class after its super class, so the
 * order of entering does not matter for that. A derived class starts with a copy of what its super
 * class declares and adds its own. Classes entered later are built at the next question, while
 * those already built are skipped.
 */
#include "objectdb/storedclass.h"

#include "objectdb/ptbase.h"

#include <cassert>
#include <map>

inline namespace zerna {

namespace {

struct Entry {
    std::unique_ptr<ClassInfo> info;
    // PtObject for a class at the top, which gets a table of its own.
    std::type_index super;
    ClassInfo::Build build;
    bool built = false;
};

struct Registry {
    std::map<std::type_index, Entry> classes;
    std::vector<std::type_index> order; // as they were entered
    std::vector<std::unique_ptr<TableInfo>> tables;
    // Nothing was entered since the last BuildAll; true at the start, while there is nothing to
    // build.
    bool complete = true;
};

// Made on first use, because classes enter themselves while libraries are loaded.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

void AddToTable(ClassInfo& info, std::size_t inherited) {
    Registry& registry = TheRegistry();
    if (info.super) {
        info.table = info.super->table;
    } else {
        // The table lies behind a pointer, so the address kept in info.table holds while the
        // vector grows.
        info.table = registry.tables.emplace_back(std::make_unique<TableInfo>()).get();
        info.table->name = info.name;
        info.table->number = registry.tables.size() - 1;
    }
    TableInfo& table = *info.table;
    table.classes.push_back(&info);
    for (const IndexInfo& index : info.indexes) table.unique |= index.unique != Unique::No;
    // A place counts in the shared table, not in the class. If the base has 3 columns and one
    // derived class adds 2, they get places 3 and 4; the first column of the next derived class
    // gets 5, though it is at index 3 in its own list.
    for (std::size_t i = inherited; i < info.columns.size(); ++i) {
        info.columns[i].place = static_cast<int>(table.columns.size());
        table.columns.push_back(info.columns[i]);
    }
}

// Joins plain members that follow each other without a gap. Two of 4 bytes at offsets 16 and 20
// become one part of 8 bytes. A 1-byte member at 24 still joins them, but the next one at 28
// starts a new part, as 16 + 9 is 25; so padding stays out of the image. A member of size 0 has a
// part to itself, with its operations.
std::vector<ImagePart> ImageOf(const std::vector<Column>& columns) {
    std::vector<ImagePart> parts;
    for (const Column& column : columns) {
        const std::size_t size = column.ops->size;
        const bool joins =
            size && !parts.empty() && !parts.back().ops &&
            parts.back().offset + static_cast<std::ptrdiff_t>(parts.back().size) == column.offset;
        if (joins)
            parts.back().size += size;
        else
            parts.push_back({column.offset, size, size ? nullptr : column.ops});
    }
    return parts;
}

void Build(Entry& entry) {
    if (entry.built) return;
    entry.built = true;
    ClassInfo& info = *entry.info;
    if (entry.super != typeid(PtObject)) {
        Entry& super = TheRegistry().classes.at(entry.super);
        // The super class must have been entered by now, or at throws.
        Build(super);
        info.super = super.info.get();
        info.columns = info.super->columns;
        info.references = info.super->references;
        info.lists = info.super->lists;
        info.indexes = info.super->indexes;
        info.partition = info.super->partition;
        info.ownPartition = info.super->ownPartition;
        info.deleted = info.super->deleted;
    }
    // What lies before these counts is inherited and has its place or table name already.
    const std::size_t inheritedColumns = info.columns.size();
    const std::size_t inheritedLists = info.lists.size();
    entry.build(info);
    AddToTable(info, inheritedColumns);
    info.image = ImageOf(info.columns);
    for (std::size_t i = inheritedLists; i < info.lists.size(); ++i) {
        // Children lie in the table of their own class, which may not be built yet, so BuildAll
        // names it afterwards.
        if (info.lists[i].kind != ListInfo::Kind::Children)
            info.lists[i].table = info.name + "_" + info.lists[i].name;
    }
}

} // namespace

// A type entered twice keeps its first entry; Build skips the second mention in the order.
void ClassInfo::Enter(const char* name, std::type_index type, std::type_index super, ClassInfo::Build build) {
    Registry& registry = TheRegistry();
    auto info = std::make_unique<ClassInfo>();
    info->name = name;
    registry.classes.emplace(type, Entry{std::move(info), super, build});
    registry.order.push_back(type);
    registry.complete = false;
}

void ClassInfo::BuildAll() {
    Registry& registry = TheRegistry();
    if (registry.complete) return;
    // Set before the work, because list.member() below comes back here through Of and must return
    // at once.
    registry.complete = true;
    // Goes by the order of entering, which the table numbers follow, and not by that of the map.
    // The :: is needed because Build alone is the function type of ClassInfo here.
    for (const std::type_index type : registry.order) ::Build(registry.classes.at(type));
    for (auto& [type, entry] : registry.classes) {
        // Derived classes hold copies of inherited lists, so the table is filled in for each class
        // separately.
        for (ListInfo& list : entry.info->lists) {
            if (list.kind != ListInfo::Kind::Children) continue;
            TableInfo& children = *list.member().table;
            children.children = true;
            list.table = children.name;
        }
    }
}

const ClassInfo& ClassInfo::Of(std::type_index type) {
    BuildAll();
    const auto found = TheRegistry().classes.find(type);
    assert(found != TheRegistry().classes.end() && "a stored class was not entered");
    return *found->second.info;
}

const ClassInfo* ClassInfo::ByName(std::string_view name) {
    BuildAll();
    for (const auto& [type, entry] : TheRegistry().classes) {
        if (entry.info->name == name) return entry.info.get();
    }
    return nullptr;
}

const std::vector<std::unique_ptr<TableInfo>>& ClassInfo::Tables() {
    BuildAll();
    return TheRegistry().tables;
}

bool ClassInfo::Is(const ClassInfo& other) const {
    // Each type has a single ClassInfo, so comparing addresses is enough. A class also counts as
    // itself.
    for (const ClassInfo* info = this; info; info = info->super) {
        if (info == &other) return true;
    }
    return false;
}

// Offsets count from the PtObject part of the prototype. Index and Partition look up their members
// here while the class is still being declared, so a member must be declared before they name it.
const Column& ClassInfo::ColumnAt(std::ptrdiff_t offset) const {
    for (const Column& column : columns) {
        if (column.offset == offset) return column;
    }
    assert(!"the member is not declared");
    return columns.front();
}

const ListInfo& ClassInfo::ListAt(std::ptrdiff_t offset) const {
    for (const ListInfo& list : lists) {
        if (list.offset == offset) return list;
    }
    assert(!"the list is not declared");
    return lists.front();
}

// Inherited indexes stand first, so of two with the same name the super class's is found.
const IndexInfo* ClassInfo::FindIndex(std::string_view index) const {
    for (const IndexInfo& candidate : indexes) {
        if (candidate.name == index) return &candidate;
    }
    return nullptr;
}

PtBase& ClassInfo::PrototypeBase() {
    static PtBase* base = new PtBase; // never opened; outlives every object
    return *base;
}

} // namespace zerna
