// Pointers by number, for interfaces that hand such a map over. Owns nothing.
#pragma once

#include "utilbox/export.h"

#include <cstdint>
#include <unordered_map>

inline namespace zerna {

class PLATFORM_API TMapLong {
public:
    void Set(std::uint32_t key, void* value) { m_entries[key] = value; }
    // Null for an unknown key.
    void* Find(std::uint32_t key) const {
        const auto entry = m_entries.find(key);
        return entry == m_entries.end() ? nullptr : entry->second;
    }
    bool Remove(std::uint32_t key) { return m_entries.erase(key) > 0; }
    void Clear() { m_entries.clear(); }
    std::int32_t GetCount() const { return static_cast<std::int32_t>(m_entries.size()); }

    // for (auto [key, value] : map)
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

private:
    std::unordered_map<std::uint32_t, void*> m_entries;
};

} // namespace zerna
