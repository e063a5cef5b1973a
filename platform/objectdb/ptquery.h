// Questions to a database that name members:
//     PtQuery<KostZeile> q; q.Set(&KostZeile::m_ulNummer, 100,
//     Op::GreaterEqual).SortBy(&KostZeile::m_ulNummer);
// Conditions join with "and"; brackets join theirs as they say. Texts compare exactly; patterns have their
// own Match.
#pragma once

#include "objectdb/ptbase.h"
#include "objectdb/storedclass.h"

#include <functional>
#include <string>
#include <vector>

inline namespace zerna {

enum class Op { Equal = 1, Less = 2, LessEqual = 3, Greater = 4, GreaterEqual = 5, NotEqual = 6 };
enum class Order { Ascending = 0, Descending = 1 };

// The text of a question and the values that belong to it.
class PLATFORM_API QueryText {
public:
    bool IsEmpty() const { return m_condition.empty(); }

protected:
    friend class RecordCursor;
    friend class ReferenceList;

    explicit QueryText(const char* joint = " AND ")
        : m_joint(joint) {}

    void Add(const std::string& condition, const std::vector<SqlValue>& values);
    void Compare(const std::string& column, Op op, const SqlValue& value);
    void Enclose(const QueryText& bracket) { Add("(" + bracket.m_condition + ")", bracket.m_values); }
    void Contain(const std::string& before, const QueryText& inner, const std::string& behind);
    void Begin(const std::string& column, const PtString& beginning);

    // Puts the matching records into a list that stands free.
    Status Collect(PtBase& base, const ClassInfo& info, ReferenceList& out) const;
    Status CollectWithin(const ReferenceList& list, const ClassInfo& info, ReferenceList& out) const;
    // Reads the number and some columns of the matching records into `row` and calls `each` behind each of
    // them.
    Status ScanRows(PtBase& base, const ClassInfo& info, const std::vector<const Column*>& columns,
                    PtObject& row, const std::function<void()>& each) const;
    // The condition for a derived class in its common table.
    static std::string OfClass(const ClassInfo& info);

private:
    Status Select(PtBase& base, const ClassInfo& info, ReferenceList& out, const std::string& within,
                  const SqlValue& value) const;
    SqlStatement Ask(PtBase& base, const ClassInfo& info, const std::string& columns,
                     const std::string& within = {}, const SqlValue& value = {}) const;

protected:
    std::string m_joint;
    std::string m_condition;
    std::vector<SqlValue> m_values;
    std::vector<std::pair<std::string, SqlValue>> m_fixed; // columns that have one value in every match
    std::string m_order;
    std::int32_t m_first = -1;
    bool m_withoutIndex = false;
};

// The names of the members of a stored class, or of the values embedded in one.
template<class T> struct MemberNames {
    template<class M, class C> static std::string Of(M C::*member) {
        if constexpr (std::is_base_of_v<PtObject, T>) {
            const ClassInfo& info = ClassOf<T>();
            const T& prototype = static_cast<const T&>(*info.prototype);
            return info
                .ColumnAt(reinterpret_cast<const char*>(&(prototype.*member)) -
                          reinterpret_cast<const char*>(info.prototype.Get()))
                .name;
        } else {
            static const T prototype{};
            Search search{prototype, &(prototype.*member), {}};
            T::Fields(search);
            return search.name;
        }
    }

private:
    struct Search {
        const T& prototype;
        const void* place;
        std::string name;

        template<class M, class C> void Field(const char* candidate, M C::*member, const auto&...) {
            if (&(prototype.*member) == place) name = candidate;
        }
    };
};

// The fields of an embedded value as columns of its JSON text.
template<class E> struct ElementColumns {
    static std::string Text() {
        ElementColumns columns;
        E::Fields(columns);
        return columns.text;
    }
    template<class M, class C> void Field(const char* name, M C::*, const auto&...) {
        text += (text.empty() ? "json_extract(value, '$." : ", json_extract(value, '$.") + std::string(name) +
                "') AS " + name;
    }
    std::string text;
};

// What a scan reads into.
template<class T> struct ScannedRow {
    explicit ScannedRow(PtBase& base)
        : record(Ref<PtObject>::Take(ClassOf<T>().make(base))) {}

    const T& Get() const { return static_cast<const T&>(*record); }
    template<class M, class C> const Column* ColumnOf(M C::*member) const {
        return &ClassOf<T>().ColumnAt(reinterpret_cast<const char*>(&(Get().*member)) -
                                      reinterpret_cast<const char*>(record.Get()));
    }

    Ref<PtObject> record;
};

template<class T> class PtQuery : public QueryText {
public:
    PtQuery() = default;

    template<class M, class C, class V> PtQuery& Set(M C::*field, const V& value, Op op = Op::Equal) {
        SqlValue stored;
        ColumnType<M>::Write(stored, static_cast<M>(value));
        Compare(MemberNames<T>::Of(field), op, stored);
        return *this;
    }
    // One of these numbers, however many there are.
    template<class C> PtQuery& Among(std::uint32_t C::*field, const std::vector<std::uint32_t>& numbers) {
        Add(MemberNames<T>::Of(field) + among, {List(numbers)});
        return *this;
    }
    // In a list of one of these records. It is looked for there, so other conditions should leave few.
    template<class O, class C> PtQuery& In(PtOnDemandSet<T> C::*list, const std::vector<Ref<O>>& owners) {
        std::vector<std::int32_t> numbers;
        for (const Ref<O>& owner : owners) numbers.push_back(owner->Id().id);
        Add("EXISTS (SELECT 1 FROM " + PtQuery<O>::List(list).table +
                " WHERE member = " + ClassOf<T>().table->name + ".id AND owner" + among + ")",
            {List(numbers)});
        return *this;
    }
    // "*" stands for any run of characters and "?" for one; case is ignored.
    template<class C> PtQuery& Match(PtString C::*field, const PtString& pattern) {
        SqlValue stored;
        stored.Put(std::string_view(pattern.Utf8()));
        Add("matches(" + MemberNames<T>::Of(field) + ", ?)", {stored});
        return *this;
    }
    // The exact beginning.
    template<class C> PtQuery& Begins(PtString C::*field, const PtString& beginning) {
        Begin(MemberNames<T>::Of(field), beginning);
        return *this;
    }

    PtQuery& AnyOf(const std::function<void(PtQuery&)>& conditions) { return Bracket(" OR ", conditions); }
    PtQuery& AllOf(const std::function<void(PtQuery&)>& conditions) { return Bracket(" AND ", conditions); }

    // The reference leads to a match, or the list holds at least one.
    template<class U, class C> PtQuery& Has(PtOnDemand<U> C::*reference, const PtQuery<U>& inner) {
        Contain(MemberNames<T>::Of(reference) + " IN (SELECT id FROM " + ClassOf<U>().table->name + " WHERE ",
                inner, ")");
        return *this;
    }
    template<class U, class C> PtQuery& Has(PtOnDemandSet<U> C::*list, const PtQuery<U>& inner) {
        const std::string& members = ClassOf<U>().table->name;
        if (inner.IsEmpty()) // the first record that still exists will do
            Add(AmongOwn(list) + "EXISTS (SELECT 1 FROM " + members + " WHERE id = member))", {});
        else
            Contain("id IN (SELECT owner FROM " + List(list).table + " WHERE member IN (SELECT id FROM " +
                        members + " WHERE ",
                    inner, "))");
        return *this;
    }
    template<class U, class C> PtQuery& Has(PtOwnedSet<U> C::*list, const PtQuery<U>& inner) {
        Contain(AmongOwn(list), inner, ")");
        return *this;
    }
    template<class E, class C> PtQuery& Has(PtValues<E> C::*list, const PtQuery<E>& inner) {
        Contain(AmongOwn(list), inner, ")");
        return *this;
    }
    template<class E, class C> PtQuery& Has(std::vector<E> C::*list, const PtQuery<E>& inner) {
        Contain("EXISTS (SELECT 1 FROM (SELECT " + ElementColumns<E>::Text() + " FROM json_each(" +
                    MemberNames<T>::Of(list) + ")) WHERE ",
                inner, ")");
        return *this;
    }
    template<class C> PtQuery& Has(std::vector<PtString> C::*list, const PtString& text) {
        SqlValue value;
        value.Put(std::string_view(text.Utf8()));
        Add("? IN (SELECT value FROM json_each(" + MemberNames<T>::Of(list) + "))", {value});
        return *this;
    }
    template<class U, class C> PtQuery& Has(PtOnDemand<U> C::*reference, PtObjectId record) {
        Compare(MemberNames<T>::Of(reference), Op::Equal, Number(record));
        return *this;
    }
    template<class U, class C> PtQuery& Has(PtOnDemandSet<U> C::*list, PtObjectId record) {
        Add("id IN (SELECT owner FROM " + List(list).table + " WHERE member = ?)", {Number(record)});
        return *this;
    }

    // Keys rank in call order; texts in German order. Ties and unsorted results go by the age of the record.
    template<class M, class C> PtQuery& SortBy(M C::*field, Order order = Order::Ascending) {
        m_order += MemberNames<T>::Of(field) + (std::is_same_v<M, PtString> ? " COLLATE GERMAN" : "") +
                   (order == Order::Descending ? " DESC, " : ", ");
        return *this;
    }
    PtQuery& First(std::int32_t count) {
        m_first = count;
        return *this;
    }
    // Reads all records in their order, which is quicker where an index would find most of them.
    PtQuery& WithoutIndex() {
        m_withoutIndex = true;
        return *this;
    }

    // Replaces what `out` held; a success also without a hit.
    template<class B> Status Run(PtBase& base, PtOnDemandSet<B>& out) const {
        static_assert(std::is_base_of_v<B, T>);
        return Collect(base, ClassOf<T>(), out);
    }
    // Calls `each(row)` for every match without making records: only the number and the named members are
    // filled, as they are stored.
    template<class F, class... M, class... C>
    Status Scan(PtBase& base, const F& each, M C::*... members) const {
        const ScannedRow<T> row(base);
        return ScanRows(base, ClassOf<T>(), {row.ColumnOf(members)...}, *row.record,
                        [&] { each(row.Get()); });
    }

private:
    template<class U> friend class PtOnDemandSet;
    template<class U> friend class PtQuery;
    explicit PtQuery(const char* joint)
        : QueryText(joint) {}

    static constexpr const char* among = " IN (SELECT value FROM json_each(?))";
    template<class N> static SqlValue List(const std::vector<N>& numbers) {
        std::string list = "[";
        for (const N number : numbers) list += (list.size() > 1 ? "," : "") + std::to_string(number);
        SqlValue stored;
        stored.Put(std::string_view(list + "]"));
        return stored;
    }

    PtQuery& Bracket(const char* joint, const std::function<void(PtQuery&)>& conditions) {
        PtQuery bracket(joint);
        conditions(bracket);
        if (!bracket.IsEmpty()) Enclose(bracket);
        return *this;
    }
    // Looks through each record's own elements, not through those of all.
    template<class L, class C> static std::string AmongOwn(L C::*list) {
        return "EXISTS (SELECT 1 FROM " + List(list).table + " WHERE owner = " + ClassOf<T>().table->name +
               ".id AND ";
    }
    template<class L, class C> static const ListInfo& List(L C::*list) {
        const ClassInfo& info = ClassOf<T>();
        const StoredList& place = static_cast<const T&>(*info.prototype).*list;
        return info.ListAt(reinterpret_cast<const char*>(&place) -
                           reinterpret_cast<const char*>(info.prototype.Get()));
    }
    static SqlValue Number(PtObjectId record) {
        SqlValue value;
        value.Put(std::int64_t{record.id});
        return value;
    }
};

template<class T> Status PtOnDemandSet<T>::Query(const PtQuery<T>& query, PtOnDemandSet& out) const {
    return query.CollectWithin(*this, ClassOf<T>(), out);
}

template<class T>
template<class F, class... M, class... C>
Status PtOnDemandSet<T>::ScanBackward(const F& each, M C::*... members) const {
    if (!m_owner) return Status::Failed;
    const ScannedRow<T> row(m_owner->Base());
    return ScanRows({row.ColumnOf(members)...}, *row.record, [&] { return each(row.Get()); });
}

} // namespace zerna
