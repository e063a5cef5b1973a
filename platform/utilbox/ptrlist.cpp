/*
 * Links entries into a ring closed by m_ends, so that work at either end needs no special case.
 * Beside it, m_numbered either lists every entry in ring order or is empty, and each change has to
 * keep that true. TPtrSortList adds a set of positions in the same order as the ring, to find
 * places by search.
 */
#include "utilbox/ptrlist.h"

inline namespace zerna {

TPtrList::Position TPtrList::Insert(void* value, Entry* next) {
    Entry* entry = new Entry{value, next->prev, next};
    // Judges by the old neighbours, so it has to run before the links change.
    if (!m_numbered.empty()) {
        if (next == &m_ends)
            m_numbered.push_back(entry);
        else if (next->prev == &m_ends)
            m_numbered.push_front(entry);
        else
            m_numbered.clear();
    }
    next->prev->next = entry;
    next->prev = entry;
    ++m_count;
    return entry;
}

void* TPtrList::RemoveAt(Position position) {
    if (!position) return nullptr;
    if (!m_numbered.empty()) {
        if (position == m_numbered.back())
            m_numbered.pop_back();
        else if (position == m_numbered.front())
            m_numbered.pop_front();
        else
            m_numbered.clear();
    }
    position->prev->next = position->next;
    position->next->prev = position->prev;
    --m_count;
    void* value = position->value;
    delete position;
    return value;
}

void TPtrList::RemoveAll() {
    while (!IsEmpty()) RemoveTail();
}

TPtrList::Position TPtrList::FindIndex(std::int32_t index) const {
    if (index < 0 || index >= m_count) return nullptr;
    // Empty means not made yet: the first lookup walks the ring once, later ones index directly.
    if (m_numbered.empty())
        for (Entry* entry = m_ends.next; entry != &m_ends; entry = entry->next) m_numbered.push_back(entry);
    return m_numbered[static_cast<std::size_t>(index)];
}

TPtrList::Position TPtrList::Find(const void* value) const {
    for (Entry* entry = m_ends.next; entry != &m_ends; entry = entry->next)
        if (entry->value == value) return entry;
    return nullptr;
}

TPtrSortList::Position TPtrSortList::AddSorted(TSortableItem* item) {
    Entry probe{item};
    // Passes over equal items: among items ranking 1, 2, 2, 3 a new 2 goes before the 3.
    const auto behind = m_places.upper_bound(&probe);
    const Position position = behind == m_places.end() ? AddTail(item) : InsertBefore(*behind, item);
    m_places.insert(behind, position);
    return position;
}

void TPtrSortList::RemoveAll() {
    // Goes first, as the set holds positions that RemoveTail deletes.
    m_places.clear();
    while (!IsEmpty()) delete static_cast<TSortableItem*>(RemoveTail());
}

} // namespace zerna
