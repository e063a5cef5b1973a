// What the steps of a consolidation share: a unit of a member, the rows and cost centres of it that take
// part, and how its months lie in a fiscal year of the group.
#pragma once

#include "consolidation/konsolidierung.h"
#include "postings/herkunftstext.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "values/elementwerte.h"
#include "values/wertfrage.h"

#include <optional>
#include <span>

inline namespace zerna {
namespace consolidation {

using postings::Tochterkreis;

// A row whose figures go to the one with the same number.
struct Zeilenpaar {
    std::uint32_t nummer = 0;
    bool statistik = false;
    bool umkehren = false; // only one of the two rows reverses its sign
    bool plan = true;      // its plan can be taken over, too
};

struct Stellenpaar {
    std::uint32_t von = 0;  // of the member
    std::uint32_t nach = 0; // of the group
    bool vortrag = false;   // the member's carries its values forward
};

// Both years end with the same month. One of them may begin later, because it is the first.
struct Jahrespaar {
    Ref<TKostWJ> von;         // of the member
    TKostWJ& nach;            // of the group
    std::int32_t versatz = 0; // months by which the member's begins later than the group's; negative: earlier
    bool erstes = false;      // the group's first: nothing brings its openings forward

    // The member's months and carry-forward as months of the group. What lies before these counts as brought
    // forward in the group's first year, if the cost centre carries its values forward, and else doesn't
    // count.
    TKostElementWerte::Block InGruppe(const TKostElementWerte::Block& werte, bool vortrag) const;
    // What a row of the member shows at each of some cost centres, as the group has to: in whole cents, with
    // its sign. None where there are no values.
    Status Lies(std::vector<std::optional<TKostElementWerte::Block>>& out, const Zeilenpaar& zeile,
                std::span<const Stellenpaar> stellen, const Wertfrage& frage) const;
};

// The months of a fiscal year that a run is for, from 0; the last one is left out.
struct Monatsspanne {
    Monatsspanne(const Konsolidierungsauftrag& auftrag, const TKostWJ& wj);

    std::int32_t von, bis;
};

// "KOST 2 von Mandant 4711"
PtString Kreisname(const Tochterkreis& kreis);

// A unit of a member, with what of it takes part in a fiscal year. Its client stays open as long.
struct Mitglied {
    const TKostKonsMandant& einstellungen;
    std::int32_t kreisNr; // 0 or 1
    TKostKreis& kreis;
    std::vector<Zeilenpaar> zeilen = {};
    std::vector<Stellenpaar> stellen = {};

    std::uint32_t Mandant() const { return einstellungen.GetNummer(); }
    Tochterkreis Herkunft() const { return {Mandant(), kreisNr}; }
    // What it counts with in an alternative: its plan where it has none of that number.
    std::int32_t Alternative(std::int32_t id) const {
        Alternativplan plan;
        return kreis.GetProject()->GetSimulationProp(plan, id) == id ? id : 0;
    }
};

} // namespace consolidation
} // namespace zerna
