// Which rows and cost centres a unit has, and what can be posted on them.
#pragma once

#include "objectdb/ptobject.h"

#include <unordered_map>

inline namespace zerna {

class TKostKreis;

namespace reconciliation {

class Stammnummern {
public:
    enum class Art {
        Bebuchbar,     // cost types and cost centres
        ManuelleZeile, // allocation rows that people post on
        Umlage,        // ... and those that runs write. They may have been manual before
        Andere,        // exists, but takes no postings: key figures, texts, statistics rows, areas
    };

    // Fails where not all of them can be read.
    Status Lies(TKostKreis& kreis);

    // Null for a number that nobody has.
    const Art* Zeile(std::uint32_t nummer) const { return Find(m_zeilen, nummer); }
    const Art* Stelle(std::uint32_t nummer) const { return Find(m_stellen, nummer); }

private:
    using Nummern = std::unordered_map<std::uint32_t, Art>;
    static const Art* Find(const Nummern& alle, std::uint32_t nummer) {
        const auto found = alle.find(nummer);
        return found == alle.end() ? nullptr : &found->second;
    }

    Nummern m_zeilen, m_stellen;
};

} // namespace reconciliation
} // namespace zerna
