// Compares the vouchers, batches and values of a fiscal year in one pass over them, and changes nothing.
#pragma once

#include "befund.h"
#include "objectdb/ptobject.h"

#include <unordered_map>

inline namespace zerna {

class TKostKreis;
class TKostWJ;

namespace reconciliation {

// Which rows and cost centres a unit has, and what can be posted on them.
class Stammdaten {
public:
    enum class Art {
        Bebuchbar,
        Umlage, // takes postings where it is manual only, which counts as Bebuchbar
        Andere, // exists, but takes no postings: key figures, texts, statistics rows, areas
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

// Adds what it finds. Months are compared with what their vouchers give once these and their batches are
// mended, so that one fault is one finding. With `zahlen` it also looks for values that are no numbers.
Status PruefeJahr(TKostWJ& wj, const Stammdaten& stammdaten, bool zahlen, Befunde& out);

} // namespace reconciliation
} // namespace zerna
