// Lists of pointers for interfaces that hand lists over; inside, code uses the standard containers.
// A position stays valid until its own entry goes, and an entry is also found by its number without walking.
#pragma once

#include "utilbox/export.h"

#include <cstdint>
#include <deque>
#include <set>
#include <utility>

inline namespace zerna {

// Owns nothing. An entry comes back as the type that it was added as.
class PLATFORM_API TPtrList {
protected:
    struct Entry;

public:
    // Null is no position: the end of a walk.
    using Position = Entry*;

    TPtrList() = default;
    ~TPtrList() { RemoveAll(); }
    TPtrList(const TPtrList&) = delete;
    TPtrList& operator=(const TPtrList&) = delete;

    Position AddHead(void* value) { return Insert(value, m_ends.next); }
    Position AddTail(void* value) { return Insert(value, &m_ends); }
    Position InsertBefore(Position position, void* value) { return Insert(value, position); }
    Position InsertAfter(Position position, void* value) { return Insert(value, position->next); }

    // Answer the entry that goes; null from an empty list.
    void* RemoveHead() { return RemoveAt(GetHeadPosition()); }
    void* RemoveTail() { return RemoveAt(GetTailPosition()); }
    void* RemoveAt(Position position);
    void RemoveAll();

    Position GetHeadPosition() const { return Known(m_ends.next); }
    Position GetTailPosition() const { return Known(m_ends.prev); }
    // Answer the entry at the position and move on to its neighbour.
    void* GetNext(Position& position) const { return std::exchange(position, Known(position->next))->value; }
    void* GetPrev(Position& position) const { return std::exchange(position, Known(position->prev))->value; }

    void* GetAt(Position position) const { return position->value; }
    void SetAt(Position position, void* value) { position->value = value; }
    // Null past either end.
    Position FindIndex(std::int32_t index) const;
    Position Find(const void* value) const;

    std::int32_t GetCount() const { return m_count; }
    bool IsEmpty() const { return m_count == 0; }

    // Numbers travel as entries.
    Position AddNumber(std::uint32_t number) {
        return AddTail(reinterpret_cast<void*>(std::uintptr_t{number}));
    }
    std::uint32_t NumberAt(Position position) const {
        return static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(position->value));
    }

    // for (TKostStelle* stelle : list.As<TKostStelle>())
    template<class T> auto As() const { return Range<T, T>{*this}; }

protected:
    struct Entry {
        void* value = nullptr;
        Entry* prev = this;
        Entry* next = this;
    };

    // The entries as T, each of them added as an Added.
    template<class T, class Added> struct Range {
        struct Iterator {
            const Entry* entry;
            T* operator*() const { return static_cast<T*>(static_cast<Added*>(entry->value)); }
            void operator++() { entry = entry->next; }
            bool operator==(const Iterator&) const = default;
        };
        const TPtrList& list;
        Iterator begin() const { return {list.m_ends.next}; }
        Iterator end() const { return {&list.m_ends}; }
    };

private:
    Position Known(Entry* entry) const { return entry == &m_ends ? nullptr : entry; }
    Position Insert(void* value, Entry* next);

    Entry m_ends; // closes the ring: its neighbours are the first and the last entry
    std::int32_t m_count = 0;
    // Entries by number, made when first asked for; a change in the middle drops it.
    mutable std::deque<Entry*> m_numbered;
};

class PLATFORM_API TSortableItem {
public:
    virtual ~TSortableItem() = default;
    // -1, 0 or 1: this item stands before, equal to or behind the other. 0 without another.
    virtual int Compare(const TSortableItem* other, std::int32_t key) const = 0;
};

// Keeps its items in the order that their Compare gives for the list's key, equal ones in the order of their
// arrival. Owns them.
class PLATFORM_API TPtrSortList : private TPtrList {
public:
    explicit TPtrSortList(std::int32_t key)
        : m_places(Before{key}) {}
    ~TPtrSortList() { RemoveAll(); }

    Position AddSorted(TSortableItem* item);
    void RemoveAll();

    using TPtrList::FindIndex;
    using TPtrList::GetCount;
    using TPtrList::GetHeadPosition;
    using TPtrList::GetTailPosition;
    using TPtrList::IsEmpty;
    using TPtrList::Position;
    TSortableItem* GetAt(Position position) const { return Item(position); }
    TSortableItem* GetNext(Position& position) const {
        return static_cast<TSortableItem*>(TPtrList::GetNext(position));
    }
    TSortableItem* GetPrev(Position& position) const {
        return static_cast<TSortableItem*>(TPtrList::GetPrev(position));
    }
    template<class T> auto As() const { return Range<T, TSortableItem>{*this}; }

private:
    struct Before {
        std::int32_t key;
        bool operator()(Position a, Position b) const { return Item(a)->Compare(Item(b), key) < 0; }
    };
    static TSortableItem* Item(Position position) { return static_cast<TSortableItem*>(position->value); }

    std::multiset<Position, Before> m_places;
};

} // namespace zerna
