// What the database knows of a stored class, from one declaration. A class names its members in
//     template<class V> static void Fields(V& v)
// and is entered once with  const StoredClass<Kostenart, KostZeile> kostenart("Kostenart");
// Tables, columns, loading, storing, comparing, queries and sort keys follow from it. A class and those
// derived from it share a table.
#pragma once

#include "objectdb/columntype.h"
#include "objectdb/ptlist.h"
#include "objectdb/ptobject.h"
#include "objectdb/pttexte.h"
#include "objectdb/ptvalues.h"
#include "objectdb/recordnumber.h"
#include "objectdb/sql.h"

#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <tuple>
#include <typeindex>
#include <vector>

inline namespace zerna {

// `Yes`: the record that a reference leads to is stored with this one when it is new, and deleted with it.
enum class Owned { No, Yes };
// `Apart`: children are locked and stored by themselves; the owner writes which belong to it, and their
// order.
enum class Stored { WithOwner, Apart };
enum class Unique { No, Yes, AboveZero };
// What a partition's records are deleted with: the data of the year or unit whose partition it is, that year
// or unit itself, because the client's other unit uses them, too, or all of the client.
enum class Deleted { WithData, WithPartition, WithClient };

// A column of the current row, or a parameter of a statement, of a database with the given number.
struct RowPlace {
    const SqlStatement& row;
    int column;
    std::int32_t file;

    bool IsNull() const { return row.IsNull(column); }
    std::int64_t Int() const { return row.Int(column); }
    double Real() const { return row.Real(column); }
    std::string_view Text() const { return row.Text(column); }
    std::string_view Bytes() const { return row.Text(column); }
    PtObjectId Reference() const { return DecodeReference(row.Int(column), file); }
    void Refuse() const { row.Refuse("Ein gespeicherter Text ist nicht lesbar."); }

    // A record of another file of the installation has that file's number in the upper half.
    static PtObjectId DecodeReference(std::int64_t stored, std::int32_t file) {
        const auto other = static_cast<std::int16_t>(stored >> 32);
        return stored == 0
                   ? PtObjectId()
                   : PtObjectId{static_cast<std::int32_t>(stored), other ? (file & ~0xFFFF) + other : file};
    }
    static std::int64_t EncodeReference(PtObjectId id, std::int32_t file) {
        return id.base == file ? id.id : std::int64_t{id.File()} << 32 | static_cast<std::uint32_t>(id.id);
    }
};

struct ParameterPlace {
    SqlStatement& statement;
    int parameter;
    std::int32_t file;

    void PutNull() const { statement.BindNull(parameter); }
    void Put(std::int64_t value) const { statement.Bind(parameter, value); }
    void Put(double value) const { statement.Bind(parameter, value); }
    void Put(std::string_view text) const { statement.Bind(parameter, text); }
    void PutBytes(std::string_view bytes) const { statement.BindBytes(parameter, bytes); }
    void PutReference(PtObjectId id) const { id.id ? Put(RowPlace::EncodeReference(id, file)) : PutNull(); }
};

// The bytes of a member in the image that a record keeps of its stored fields.
struct ImageWriter {
    std::string& image;

    template<class N> void Raw(const N& value) const {
        image.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void PutNull() const { Put(std::string_view()); }
    void Put(std::int64_t value) const {
        Put(std::string_view(reinterpret_cast<const char*>(&value), sizeof value));
    }
    void Put(std::string_view text) const {
        Raw(static_cast<std::uint32_t>(text.size()));
        image.append(text);
    }
    void PutBytes(std::string_view bytes) const { Put(bytes); }
    void PutReference(PtObjectId id) const {
        Put(std::int64_t{id.base} << 32 | static_cast<std::uint32_t>(id.id));
    }
};

struct ImageReader {
    std::string_view content;

    bool IsNull() const { return content.empty(); }
    std::int64_t Int() const {
        std::int64_t value = 0;
        content.copy(reinterpret_cast<char*>(&value), sizeof value);
        return value;
    }
    std::string_view Text() const { return content; }
    std::string_view Bytes() const { return content; }
    PtObjectId Reference() const {
        return {static_cast<std::int32_t>(Int()), static_cast<std::int32_t>(Int() >> 32)};
    }
};

// How a member of some type is written, read and kept in an image.
struct ColumnOps {
    const char* sql;
    void (*write)(const void* member, const ParameterPlace& to);
    void (*read)(void* member, const RowPlace& from);
    void (*save)(const void* member, std::string& image);
    void (*restore)(void* member, std::string_view content);
    void (*assign)(void* member, const SqlValue& value);
    std::size_t size; // in an image; 0 for a member whose length stands before it
};

template<class M> const ColumnOps& OpsOf() {
    static constexpr bool plain = std::is_trivially_copyable_v<M>;
    static constexpr ColumnOps ops{
        ColumnType<M>::Sql,
        [](const void* member, const ParameterPlace& to) {
            // The member outlives the statement, so its text need not be copied.
            if constexpr (std::is_same_v<M, PtString>)
                to.statement.BindLasting(to.parameter, static_cast<const M*>(member)->Utf8());
            else
                ColumnType<M>::Write(to, *static_cast<const M*>(member));
        },
        [](void* member, const RowPlace& from) { ColumnType<M>::Read(from, *static_cast<M*>(member)); },
        [](const void* member, std::string& image) {
            if constexpr (plain)
                ImageWriter{image}.Raw(*static_cast<const M*>(member));
            else
                ColumnType<M>::Write(ImageWriter{image}, *static_cast<const M*>(member));
        },
        [](void* member, std::string_view content) {
            if constexpr (plain)
                std::memcpy(member, content.data(), sizeof(M));
            else
                ColumnType<M>::Read(ImageReader{content}, *static_cast<M*>(member));
        },
        [](void* member, const SqlValue& value) { ColumnType<M>::Read(value, *static_cast<M*>(member)); },
        plain ? sizeof(M) : 0,
    };
    return ops;
}

struct Column {
    std::string name;
    std::ptrdiff_t offset;
    const ColumnOps* ops;
    std::vector<NamedRecord> names{}; // whose number it holds; several where another column tells which
    bool created = false;             // the first store puts today into an empty date
    int place = 0;                    // among the columns of the table
    std::vector<Column> fields{};     // of the values in a small list
};

// Members side by side whose bytes go into an image at once; with operations a single member that needs them.
struct ImagePart {
    std::ptrdiff_t offset;
    std::size_t size;
    const ColumnOps* ops;
};

struct IndexInfo {
    std::string name;
    Unique unique;
    std::vector<std::string> keys;
};

struct ListInfo {
    enum class Kind { References, Children, Values };

    std::string name;
    std::ptrdiff_t offset = 0;
    Kind kind = Kind::References;
    Owned owned = Owned::No;
    Stored stored = Stored::WithOwner;
    const ClassInfo& (*member)() = nullptr; // of references and children
    std::string table;                      // where the elements lie
    // Of embedded values:
    std::vector<Column> columns;
    std::size_t keyCount = 0;
};

struct ReferenceInfo {
    std::string name;
    std::ptrdiff_t offset;
    Owned owned;
    const ClassInfo& (*member)();
};

// The table of a class and of all that derive from it.
struct TableInfo {
    std::string name;
    std::vector<const ClassInfo*> classes; // the first is the base of the others
    std::vector<Column> columns;
    bool children = false; // its records can be owned
    bool unique = false;   // a record can be refused because of another one
    std::size_t number = 0;

    bool IsMixed() const { return classes.size() > 1; }
};

class PLATFORM_API ClassInfo {
public:
    using Build = void (*)(ClassInfo& info);

    // Enters a class; what it declares is read when it is first needed.
    static void Enter(const char* name, std::type_index type, std::type_index super, Build build);
    static const ClassInfo& Of(std::type_index type);
    // Null when unknown.
    static const ClassInfo* ByName(std::string_view name);
    static const std::vector<std::unique_ptr<TableInfo>>& Tables();

    bool Is(const ClassInfo& other) const;
    const Column& ColumnAt(std::ptrdiff_t offset) const;
    const ListInfo& ListAt(std::ptrdiff_t offset) const;
    // Null when the class has no such index.
    const IndexInfo* FindIndex(std::string_view index) const;

    std::string name;
    const ClassInfo* super = nullptr;
    TableInfo* table = nullptr;
    std::vector<Column> columns;  // inherited ones first, like all that follow
    std::vector<ImagePart> image; // the same, as an image holds them
    std::vector<ReferenceInfo> references;
    std::vector<ListInfo> lists;
    std::vector<IndexInfo> indexes;
    std::string partition;    // column of the partition, empty without one
    std::string ownPartition; // ... of the one that the record itself owns
    Deleted deleted = Deleted::WithData;
    PtObject* (*make)(PtBase& base) = nullptr;
    Ref<PtObject> prototype; // an object of the class, to find its members in

private:
    static void BuildAll();
    static PtBase& PrototypeBase();
    template<class T, class Super> friend class StoredClass;
};

template<class T> const ClassInfo& ClassOf() {
    static const ClassInfo& info = ClassInfo::Of(typeid(T));
    return info;
}

// The column of a member, or one for each element of an array.
template<class M>
void AddColumns(std::vector<Column>& columns, const void* object, const std::string& name, const M& member,
                const std::vector<NamedRecord>& names) {
    if constexpr (std::is_array_v<M>) {
        for (std::size_t i = 0; i < std::extent_v<M>; ++i)
            AddColumns(columns, object, name + "_" + std::to_string(i), member[i],
                       i < names.size() ? std::vector{names[i]} : std::vector<NamedRecord>());
    } else {
        const auto offset = reinterpret_cast<const char*>(&member) - static_cast<const char*>(object);
        columns.push_back({name, offset, &OpsOf<M>(), names});
    }
}

// Reads the declaration of a class from an object of it.
template<class T> class Declaration {
public:
    Declaration(ClassInfo& info, const T& prototype)
        : m_info(info)
        , m_prototype(prototype) {}

    template<class M, class C> void Field(const char* name, M C::*member, const auto&... named) {
        AddColumns(m_info.columns, static_cast<const PtObject*>(&m_prototype), name, m_prototype.*member,
                   {named...});
    }
    template<class C> void Created(const char* name, PtDate C::*member) {
        Field(name, member);
        m_info.columns.back().created = true;
    }
    template<class U, class C> void Ref(const char* name, PtOnDemand<U> C::*member, Owned owned = Owned::No) {
        Field(name, member);
        const PtReference& reference = m_prototype.*member;
        m_info.references.push_back({name, Offset(&reference), owned, &ClassOf<U>});
    }
    template<class U, class C>
    void Refs(const char* name, PtOnDemandSet<U> C::*member, Owned owned = Owned::No) {
        AddList<U>(name, m_prototype.*member, ListInfo::Kind::References).owned = owned;
    }
    template<class U, class C>
    void Owns(const char* name, PtOwnedSet<U> C::*member, Stored stored = Stored::WithOwner) {
        AddList<U>(name, m_prototype.*member, ListInfo::Kind::Children).stored = stored;
    }
    template<class E, class C> void Values(const char* name, std::vector<E> C::*member);
    template<class E, class C> void Values(const char* name, PtValues<E> C::*member);
    template<class Map, class C> void Texts(const char* name, Map C::*member) { Field(name, member); }

    template<class... Keys> void Index(const char* name, Unique unique, Keys... keys) {
        m_info.indexes.push_back({name, unique, {KeyName(keys)...}});
    }
    // Stands for the owner of a child record among the keys of an index.
    struct OwnerKey {};
    OwnerKey Owner() const { return {}; }

    // The partition that a record of the class lies in.
    template<class C> void Partition(std::uint32_t C::*member, Deleted deleted = Deleted::WithData) {
        m_info.partition = KeyName(member);
        m_info.deleted = deleted;
    }
    // The partition that a record is made with, and whose settings it holds.
    template<class U, class C> void Partition(PtOnDemand<U> C::*own) { m_info.ownPartition = KeyName(own); }

private:
    template<class U> ListInfo& AddList(const char* name, const StoredList& list, ListInfo::Kind kind) {
        ListInfo info;
        info.name = name;
        info.offset = Offset(&list);
        info.kind = kind;
        info.member = &ClassOf<U>;
        return m_info.lists.emplace_back(std::move(info));
    }
    std::ptrdiff_t Offset(const void* place) const {
        const PtObject* start = &m_prototype;
        return static_cast<const char*>(place) - reinterpret_cast<const char*>(start);
    }
    template<class M, class C> std::string KeyName(M C::*member) const {
        return m_info.ColumnAt(Offset(&(m_prototype.*member))).name;
    }
    std::string KeyName(OwnerKey) const { return "owner"; }

    ClassInfo& m_info;
    const T& m_prototype;
};

// Collects the fields of an embedded value, the keys of its list first.
template<class E> struct ValueDeclaration {
    const E& prototype;
    std::vector<Column>& columns;

    template<class M, class C> void Field(const char* name, M C::*member, const auto&... named) {
        AddColumns(columns, &prototype, name, prototype.*member, {named...});
    }
};

template<class T>
template<class E, class C>
void Declaration<T>::Values(const char* name, std::vector<E> C::*member) {
    Field(name, member);
    if constexpr (Embedded<E>) {
        const E prototype{};
        ValueDeclaration<E> declaration{prototype, m_info.columns.back().fields};
        E::Fields(declaration);
    }
}

template<class T>
template<class E, class C>
void Declaration<T>::Values(const char* name, PtValues<E> C::*member) {
    ListInfo& info = AddList<T>(name, m_prototype.*member, ListInfo::Kind::Values);
    info.member = nullptr;

    const E prototype{};
    ValueDeclaration<E> declaration{prototype, info.columns};
    E::Fields(declaration);
    const auto moveToKeys = [&](const auto& key) {
        const auto place = reinterpret_cast<const char*>(&key) - reinterpret_cast<const char*>(&prototype);
        const auto column = std::find_if(info.columns.begin(), info.columns.end(),
                                         [&](const Column& each) { return each.offset == place; });
        std::rotate(info.columns.begin() + static_cast<std::ptrdiff_t>(info.keyCount++), column, column + 1);
    };
    std::apply([&](const auto&... keys) { (moveToKeys(keys), ...); }, E::Keys(prototype));
}

// Enters T, derived from the stored class Super, under its name.
template<class T, class Super = PtObject> class StoredClass {
public:
    explicit StoredClass(const char* name) {
        ClassInfo::Enter(name, typeid(T), typeid(Super), [](ClassInfo& info) {
            const ::Ref<T> prototype = MakeRef<T>(ClassInfo::PrototypeBase());
            Declaration<T> declaration(info, *prototype);
            T::Fields(declaration);
            info.make = [](PtBase& base) -> PtObject* { return new T(base); };
            info.prototype = prototype;
        });
    }
};

} // namespace zerna
