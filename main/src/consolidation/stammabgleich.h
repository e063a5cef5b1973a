// Which rows and cost centres of a member's unit go where in a fiscal year of the group. All that stays out
// is named.
#pragma once

#include "gruppenstamm.h"

#include <span>

inline namespace zerna {
namespace consolidation {

class Stammabgleich {
public:
    // All outlive it.
    Stammabgleich(Gruppenstamm& gruppe, Mitglied& mitglied, const Jahrespaar& jahre);

    // Fills in the rows and cost centres of the member.
    void Ordne();

private:
    struct Ziel {
        Ref<TKostStelle> stelle;
        std::uint32_t nummer; // in the group
    };

    void OrdneZeile(const TKostZeile& zeile);
    Ref<TKostZeile> FindeOderLegeAn(const TKostZeile& zeile);
    bool PruefePlan(const TKostZeile& zeile, const TKostZeile& ziel);
    void MeldeZeilen();

    std::vector<Ziel> FindeZiele();
    bool OrdneStelle(const Ziel& ziel);
    bool LegeAn(const Ziel& ziel);
    PtString Ursprung(const Ziel& ziel) const;
    void MeldeStellen();

    std::vector<std::uint32_t> MitWerten(std::span<const std::uint32_t> zeilen,
                                         std::span<const std::uint32_t> stellen, bool nurPlan = false) const;
    bool HatWerte(std::uint32_t zeile, bool nurPlan = false) const;

    Gruppenstamm& m_gruppe;
    Mitglied& m_mitglied;
    const Jahrespaar& m_jahre;
    const PtString m_herkunft; // "aus KOST 1 von Mandant 4711"

    std::vector<std::uint32_t> m_zugeordnete;                 // cost centres that have a place in the group
    std::vector<std::uint32_t> m_fehlendeZeilen, m_andereArt; // rows
    std::vector<std::uint32_t> m_ohneZiel, m_gesperrte, m_benannte, m_ausgelassene; // cost centres
};

} // namespace consolidation
} // namespace zerna
