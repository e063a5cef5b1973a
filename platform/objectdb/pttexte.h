// Numbered texts of a record: names in other languages, settings, properties.
#pragma once

#include "objectdb/columntype.h"

#include <map>

inline namespace zerna {

class PtTexte : public std::map<std::uint32_t, PtString> {
public:
    // Empty when missing.
    PtString Text(std::uint32_t id) const {
        const auto found = find(id);
        return found == end() ? PtString() : found->second;
    }
    bool Has(std::uint32_t id) const { return contains(id); }

    // Both answer whether something changed.
    bool Set(std::uint32_t id, const PtString& text) {
        const auto [entry, made] = try_emplace(id, text);
        if (made) return true;
        if (entry->second == text) return false;
        entry->second = text;
        return true;
    }
    bool Remove(std::uint32_t id) { return erase(id) > 0; }
};

template<> struct ColumnType<PtTexte> : ColumnType<std::map<std::uint32_t, PtString>> {};

} // namespace zerna
