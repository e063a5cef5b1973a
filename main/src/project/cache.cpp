/*
 * Holds counted references to objects by key, up to m_capacity of them, or without limit if that
 * is 0 or less. m_usage runs from the least to the most recently used entry and m_places points
 * into it, so both must change together.
 */
#include "project/cache.h"

inline namespace zerna {

void TCache::CacheObj(std::int32_t key, TObject* object) {
    // A known key keeps its old object; the call only counts as a use.
    if (Use(key)) return;
    if (m_capacity > 0 && std::ssize(m_places) == m_capacity) DelObj(FindObjToRemove().key);
    m_places[key] = m_usage.insert(m_usage.end(), {key, Ref<TObject>::Hold(object)});
}

bool TCache::GetObj(std::int32_t key, TObject*& out) {
    const TCacheObj* entry = Use(key);
    // The copy adds a reference that the caller has to give back.
    if (entry) out = Ref(entry->object).Release();
    return entry != nullptr;
}

void TCache::DelObj(std::int32_t key) {
    const auto place = m_places.find(key);
    if (place == m_places.end()) return;
    m_usage.erase(place->second);
    m_places.erase(place);
}

void TCache::Clear() {
    m_places.clear();
    m_usage.clear();
}

TCache::TCacheObj* TCache::Use(std::int32_t key) {
    const auto place = m_places.find(key);
    if (place == m_places.end()) return nullptr;
    const auto entry = place->second;
    // Splicing moves the node without invalidating the iterator in m_places.
    m_usage.splice(m_usage.end(), m_usage, entry);
    ++entry->hits;
    return &*entry;
}

// Looks at the older quarter only, and no further than to the first that nobody ever asked for.
const TCache::TCacheObj& TCache::FindObjToRemove() const {
    auto chosen = m_usage.begin();
    auto entry = chosen;
    // With 8 entries the two oldest are compared; below 4 the oldest goes.
    for (std::size_t left = m_usage.size() / 4; left > 0 && chosen->hits > 0; --left, ++entry)
        if (entry->hits < chosen->hits) chosen = entry;
    return *chosen;
}

} // namespace zerna
