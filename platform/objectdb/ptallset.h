// All records of a class in one database, walked with a cursor and searched by a named index. The cursor is a
// place in the order, not a row: records may be changed, made and deleted while one walks.
#pragma once

#include "objectdb/ptquery.h"

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

inline namespace zerna {

class PLATFORM_API RecordCursor {
public:
    // By the keys of a named index; before it by the age of the records.
    Status SortByIndex(const char* index, Order order = Order::Ascending);
    // Before the first record.
    void Reset();
    // Counts without loading.
    std::int32_t GetNum() const;

protected:
    RecordCursor(PtBase& base, const ClassInfo& info)
        : m_base(&base)
        , m_class(&info) {}

    void Restrict(const QueryText& filter);
    Status Move(Ref<PtObject>& out, std::int32_t offset, Seek from);
    Status SearchKeys(Ref<PtObject>& out, const std::vector<SqlValue>& keys);
    Status SearchOrMake(Ref<PtObject>& out, const std::vector<SqlValue>& keys);
    // A member of an embedded value.
    struct FieldSpan {
        std::ptrdiff_t offset;
        std::size_t size;
    };
    // Calls `each` for every embedded value of a list. A stored one is read into `value`.
    Status ScanValues(const ListInfo& list, const std::vector<FieldSpan>& fields, void* value,
                      const std::function<void(const PtObject& owner, const void* value)>& each);

    PtBase* m_base;
    const ClassInfo* m_class;

private:
    // A record with the keys of the index, as they were when it was read.
    struct Place {
        Ref<PtObject> record;
        std::vector<SqlValue> keys;
    };

    // Which rows a statement asks for, told by the shape of its condition: the text follows from it and the
    // index.
    enum class Shape { All, Here, Behind, Before, Equal };

    std::vector<std::string> Keys() const;
    std::string KeyList(const char* direction, std::size_t from = 0) const;
    std::size_t FixedKeys() const;
    std::string Condition() const;
    std::string ShapeText(Shape shape, std::size_t keyCount) const;
    Status Fetch(std::deque<Place>& out, Shape shape, const std::vector<SqlValue>& values, bool backward,
                 std::int64_t skip, int count) const;
    Status Step(std::int64_t offset, Ref<PtObject>& out);
    void Settle(const Place& place, std::int64_t position);

    const IndexInfo* m_index = nullptr;
    bool m_descending = false;
    QueryText m_filter;

    std::vector<SqlValue> m_at;   // where the cursor stands; empty before the first record
    std::int64_t m_position = -1; // the same as a number, as long as nothing has changed
    std::deque<Place> m_ahead;    // read already
    int m_block = 1;
    std::uint64_t m_changes = 0;
};

template<class T> class PtAllSet : public RecordCursor {
public:
    explicit PtAllSet(PtBase& base)
        : RecordCursor(base, ClassOf<T>()) {}

    // By class name; null for an unknown class.
    static std::unique_ptr<PtAllSet> Make(PtBase& base, const PtString& className) {
        const ClassInfo* info = ClassInfo::ByName(className.Utf8());
        return info ? std::unique_ptr<PtAllSet>(new PtAllSet(base, *info)) : nullptr;
    }

    Status SetFilter(const PtQuery<T>& query) {
        Restrict(query);
        return Status::Done;
    }

    // A failed move leaves the cursor.
    Status Get(T*& out, std::int32_t offset, Seek from) {
        Ref<PtObject> record;
        const Status found = Move(record, offset, from);
        return HandOut(found, record, out);
    }
    // All keys of the index are equal. A hit moves the cursor.
    template<class... K> Status Search(T*& out, const K&... keys) {
        Ref<PtObject> record;
        const Status found = SearchKeys(record, {KeyValue(keys)...});
        return HandOut(found, record, out);
    }
    // A missing record is made with these keys and stored, or read when another login was faster.
    template<class... K> Status SearchOrCreate(T*& out, const K&... keys) {
        Ref<PtObject> record;
        const Status found = SearchOrMake(record, {KeyValue(keys)...});
        return HandOut(found, record, out);
    }

    // A result that stays as it is while its records are changed or deleted.
    Status Query(const PtQuery<T>& query, PtOnDemandSet<T>& out) const { return query.Run(*m_base, out); }

    // Calls `each(owner, value)` for every embedded value of the filtered records, in index order, without
    // making records: only the owner's index keys and the named fields are filled. Unsaved changes are
    // included.
    template<class C, class E, class F, class... M>
    Status Scan(PtValues<E> C::*list, F each, M E::*... fields) {
        E value{};
        const ClassInfo& info = *m_class;
        const StoredList& place = static_cast<const T&>(*info.prototype).*list;
        const ListInfo& stored = info.ListAt(reinterpret_cast<const char*>(&place) -
                                             reinterpret_cast<const char*>(info.prototype.Get()));
        const auto span = [&](const auto& field) {
            return FieldSpan{reinterpret_cast<const char*>(&field) - reinterpret_cast<const char*>(&value),
                             sizeof field};
        };
        return ScanValues(stored, {span(value.*fields)...}, &value,
                          [&](const PtObject& owner, const void* read) {
                              each(static_cast<const T&>(owner), *static_cast<const E*>(read));
                          });
    }

    // `for (Ref<T> record : set)` walks from the first record with a cursor of its own.
    class Iterator {
    public:
        explicit Iterator(const PtAllSet& set)
            : m_set(set) {
            m_set.Reset();
            ++*this;
        }
        const Ref<T>& operator*() const { return m_record; }
        Iterator& operator++() {
            if (!m_set.Get(m_record.Out(), 1, Seek::Current).Ok()) m_record.Clear();
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return static_cast<bool>(m_record); }

    private:
        PtAllSet m_set;
        Ref<T> m_record;
    };
    Iterator begin() const { return Iterator(*this); }
    std::nullptr_t end() const { return nullptr; }

private:
    PtAllSet(PtBase& base, const ClassInfo& info)
        : RecordCursor(base, info) {}

    template<class K> static SqlValue KeyValue(const K& key) {
        SqlValue value;
        if constexpr (std::is_base_of_v<PtObject, K>)
            value.Put(std::int64_t{key.Id().id});
        else if constexpr (std::is_convertible_v<K, const char*>)
            value.Put(std::string_view(key));
        else
            ColumnType<K>::Write(value, key);
        return value;
    }
};

} // namespace zerna
