// The plan values of members, and the quantities of their statistics rows, as values of the group. They are
// added up first and written together: a cell that members fill gets their sum in place of what it had, one
// that only an earlier run filled is emptied, and all others stay.
#pragma once

#include "mitglied.h"
#include "postings/buchungslauf.h"

#include <map>

inline namespace zerna {
namespace consolidation {

class Planuebernahme {
public:
    // Both outlive it.
    Planuebernahme(TKostWJ& wj, const Konsolidierungsauftrag& auftrag)
        : m_wj(wj)
        , m_auftrag(auftrag) {}

    // Adds what a unit has. Fails where it can't be read.
    Status Sammle(const Mitglied& mitglied, const Jahrespaar& jahre);
    // Closed months keep what they have, and are named.
    Status Schreibe(Buchungslauf& lauf);

private:
    struct Zelle {
        std::uint32_t kst;
        std::uint32_t zeile;
        std::int32_t index; // see Wertindex
        auto operator<=>(const Zelle&) const = default;
    };

    TKostWJ& m_wj;
    const Konsolidierungsauftrag& m_auftrag;
    std::map<Zelle, TKostElementWerte::Block> m_summen;
};

} // namespace consolidation
} // namespace zerna
