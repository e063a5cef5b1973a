// Ordered lists of references to records. A list belongs to a record (write `PtOnDemandSet<KostBeleg>
// m_set{*this};`) or stands free, as the result of a query. What a member list changes is in memory until its
// owner is stored. An unread list notes what is appended and removed, so that neither costs more in a list of
// a million.
#pragma once

#include "objectdb/ptobject.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

inline namespace zerna {

class SqlStatement;
struct Column;
struct ListInfo;
template<class T> class PtQuery;
template<class T> const ClassInfo& ClassOf();

enum class Seek { Start = 0, Current = 1, End = 2 };

// A member of a record that lies in a table of its own.
class PLATFORM_API StoredList {
public:
    virtual ~StoredList() = default;

    virtual bool IsChanged() const = 0;

protected:
    friend class PtBase;
    friend class QueryText;

    explicit StoredList(PtObject* owner)
        : m_owner(owner) {}

    // The children in memory that are stored with their owner.
    virtual void ForEachChild(const std::function<void(PtObject&)>&) const {}
    // Writes the changes; they count as stored once all of the owner was written.
    virtual Status Write() = 0;
    virtual void MarkStored() = 0;
    // Forgets all that was read and changed.
    virtual void Drop() = 0;
    // Forgets what was read but keeps the changes, because other processes have written.
    virtual void Reread() = 0;
    // Takes over what another record's list holds; what the owner owns is copied.
    virtual void CopyFrom(const StoredList& other) = 0;
    // The unsaved changes, and their return after an abort.
    virtual std::unique_ptr<StoredList> Copy() const = 0;
    virtual void Restore(const StoredList& copy) = 0;

    // Where the list is stored. Only for a list with an owner.
    const ListInfo& Info() const;
    // Tells the owner that its content changed.
    void Touch();

    PtObject* m_owner;
    mutable Status m_fault; // of a reading that failed: then nothing is written

private:
    mutable const ListInfo* m_info = nullptr;
};

class PLATFORM_API ReferenceList : public StoredList {
public:
    // Elements whose record is gone count too.
    std::int32_t Count() const;
    // Need not count where something was appended.
    bool IsEmpty() const { return (IsRead() || m_elements.empty()) && Count() == 0; }
    void Clear();
    void RemoveAt(std::int32_t position);
    // Takes out references to deleted records and answers how many.
    std::int32_t DropGone();

    bool IsChanged() const override;

    // The element at a position, without loading it.
    PtReference At(std::int32_t position) const;

protected:
    struct Element {
        PtReference reference;
        double position; // its place in the table
        bool stored;
        Ref<PtObject> child; // of an owned list, once it was handed out
    };

    // `member` is the class of the elements, which a list with an owner knows by itself.
    explicit ReferenceList(PtObject* owner, const ClassInfo& (*member)() = nullptr)
        : StoredList(owner)
        , m_member(member) {}

    Status Move(Ref<PtObject>& out, std::int32_t offset, Seek from);
    Status LoadAt(std::int32_t position, Ref<PtObject>& out) const;
    void Insert(std::int32_t position, const PtReference& reference);
    void AppendReference(const PtReference& reference);
    bool RemoveReference(const PtReference& reference);
    std::int32_t FindReference(const PtReference& reference) const;
    bool ContainsReference(const PtReference& reference) const;
    // Reads the number and some columns of each stored element into `row`.
    Status ScanRows(const std::vector<const Column*>& columns, PtObject& row,
                    const std::function<Status()>& each) const;

private:
    friend class QueryText;

    bool OwnsChildren() const;
    SqlStatement Statement(int purpose, const std::string& text) const;
    PtReference Decoded(std::int64_t stored) const;
    std::int64_t Encoded(const PtReference& reference) const;

    bool IsRead() const;
    void Read() const;
    std::vector<Element> StoredElements() const;
    std::optional<Element> FindStored(const PtReference& reference) const;
    std::int32_t FindInMemory(const PtReference& reference) const;
    Element NewElement(const PtReference& reference);
    bool IsRemoved(const Element& element) const;
    void NoteRemoved(const Element& element);

    void ForEachChild(const std::function<void(PtObject&)>& each) const override;
    Status Write() override;
    void FindPlaces();
    void Renumber();
    Status AppendElements();
    Status InsertElement(Element& element);
    Status WriteNew(const PtReference& reference);
    Status WriteChild(const Element& element);
    Status DeleteElement(double position, PtObjectId record);
    void MarkStored() override;
    void Forget();
    void Drop() override;
    void Reread() override;
    void CopyFrom(const StoredList& other) override;
    std::unique_ptr<StoredList> Copy() const override;
    void Restore(const StoredList& copy) override;

    const ClassInfo& (*m_member)();
    // All elements once the list was read, else those appended since.
    mutable std::vector<Element> m_elements;
    std::set<std::pair<double, PtObjectId>> m_removed;
    mutable bool m_read = false;
    mutable std::uint64_t m_deletions = 0; // of the children's table when the list was read
    std::int32_t m_cursor = -1;
};

template<class T> class PtOnDemandSet : public ReferenceList {
public:
    PtOnDemandSet()
        : ReferenceList(nullptr, &ClassOf<T>) {}
    explicit PtOnDemandSet(PtObject& owner)
        : ReferenceList(&owner) {}
    PtOnDemandSet(const PtOnDemandSet&) = delete;
    PtOnDemandSet& operator=(const PtOnDemandSet&) = delete;

    // Gone for an element whose record was deleted: the walk can go on. A failed move leaves the cursor.
    Status Get(T*& out, std::int32_t offset, Seek from = Seek::Start) {
        Ref<PtObject> record;
        const Status found = Move(record, offset, from);
        return HandOut(found, record, out);
    }

    void Append(const T& record) { AppendReference(PtReference(&record)); }
    void Append(const PtReference& reference) { AppendReference(reference); }
    void Append(const PtOnDemandSet& other) {
        for (std::int32_t i = 0; i < other.Count(); ++i) AppendReference(other.At(i));
    }
    void AddHead(const T& record) { Insert(0, PtReference(&record)); }
    void InsertBefore(std::int32_t position, const T& record) { Insert(position, PtReference(&record)); }
    // Takes out the record's first place.
    bool Remove(const T& record) { return RemoveReference(PtReference(&record)); }
    // The record's first position, or -1.
    std::int32_t Find(const T& record) const { return FindReference(PtReference(&record)); }
    bool Contains(const T& record) const { return ContainsReference(PtReference(&record)); }

    // The elements of the stored list, or of a result, that match.
    Status Query(const PtQuery<T>& query, PtOnDemandSet& out) const;
    // Calls `each(row)` for every element of the stored list, from the last one on and up to its first
    // failure, without making records: only the number and the named members are filled, as they are stored.
    template<class F, class... M, class... C> Status ScanBackward(const F& each, M C::*... members) const;

    // `for (Ref<T> record : list)` passes over elements whose record is gone.
    class Iterator {
    public:
        explicit Iterator(const PtOnDemandSet* list)
            : m_list(list) {
            Load();
        }
        const Ref<T>& operator*() const { return m_record; }
        Iterator& operator++() {
            ++m_position;
            Load();
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return static_cast<bool>(m_record); }

    private:
        void Load() {
            m_record.Clear();
            for (; !m_record && m_position < m_list->Count(); ++m_position) {
                Ref<PtObject> record;
                const Status found = m_list->LoadAt(m_position, record);
                if (HandOut(found, record, m_record.Out()).Ok()) return;
            }
        }

        const PtOnDemandSet* m_list;
        std::int32_t m_position = 0;
        Ref<T> m_record;
    };
    Iterator begin() const { return Iterator(this); }
    std::nullptr_t end() const { return nullptr; }
};

// Child records that live and die with their owner. One that is taken out is deleted, unless it was put in
// again.
template<class T> class PtOwnedSet : public PtOnDemandSet<T> {
public:
    using PtOnDemandSet<T>::PtOnDemandSet;
};

} // namespace zerna
