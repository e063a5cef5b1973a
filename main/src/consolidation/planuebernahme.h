// What members have without vouchers, as values of the group: their plan, the quantities of statistics rows,
// and what the group's first year opens with. It is added up first and written together: a cell that members
// fill gets their sum in place of what it had, one that only an earlier run filled is emptied, and all others
// stay.
#pragma once

#include "consolidation/beitraege.h"
#include "mitglied.h"
#include "planning/detailplanmngr.h"
#include "postings/buchungslauf.h"

#include <map>
#include <set>

inline namespace zerna {
namespace consolidation {

// That of a fiscal year. Actual quantities are those of the months that the run is for, a plan has all
// months.
class Planuebernahme {
public:
    // Both outlive it. Alternatives that take no plan values get none.
    Planuebernahme(TKostWJ& wj, const Konsolidierungsauftrag& auftrag);

    // What this run replaces of what earlier ones brought.
    Beitraege Ersetzte() const;
    // Adds what a unit has. Fails where it can't be read.
    Status Sammle(const Mitglied& mitglied, const Jahrespaar& jahre);
    // Behind the vouchers. Fails where the year has to stay as it was.
    Status Schreibe(Buchungslauf& lauf);
    // Closed months kept what they had, though members have something else in them. The log names them.
    bool HatAusgelassen() const { return !m_bleibende.empty(); }
    // Names each quantity and each opening that is another one, and answers Failed where there is one.
    Status Pruefe();

private:
    struct Zelle {
        std::uint32_t kst;
        std::uint32_t zeile;
        std::int32_t index; // see Wertindex; the plan comes before the alternatives that inherit it
        auto operator<=>(const Zelle&) const = default;
    };
    using Block = TKostElementWerte::Block;

    Status SammleIst(const Mitglied& mitglied, const Jahrespaar& jahre, const Zeilenpaar& zeile);
    Status SammlePlan(const Mitglied& mitglied, const Jahrespaar& jahre, const Zeilenpaar& zeile);
    bool IsGefragt(std::int32_t index) const;
    // An alternative that shows the plan where it has nothing else.
    bool IsAbhaengig(std::int32_t index) const;
    bool IsErsetzt(std::int32_t index, bool statistik, std::size_t periode) const;
    bool HatErsetzte(const KostZeileWert& wert) const;
    bool IsGeschlossen(std::int32_t index, std::size_t periode) const;
    Perioden ErsetztePerioden(std::int32_t index) const;
    bool IsVonEhemaligen(std::int32_t index, std::size_t periode) const;
    void Merke(const Mitglied& mitglied, std::int32_t index, const Block& werte);
    Status MerkeAlle() const;
    PtString Monatstext(std::size_t monat) const;
    Status FindeFruehere();
    Block Ersetze(const Zelle& zelle, bool statistik, const Block& bisher, const Block& ziel);
    Status Schreibe(TKostWerteKSt& werte, const Zelle& zelle, const TKostElementWerte& summe);
    Block Summe(const TKostElementWerte& summe, const TKostZeile& zeile) const;
    Status Lies(const Zelle& zelle, Block& out) const;
    Status Vergleiche(const Zelle& zelle, const TKostElementWerte& summe, const Block& bisher) const;
    Status VergleicheBleibenden(const Zelle& zelle, const TKostElementWerte& summe) const;
    PtString Abweichung(const Zelle& zelle, std::size_t periode, const Block& ihre,
                        const Block& bisher) const;
    Block Geleert(const TKostWerteKSt& werte, const Zelle& zelle) const;

    TKostWJ& m_wj;
    const Konsolidierungsauftrag& m_auftrag;
    Monatsspanne m_monate;
    std::set<std::int32_t> m_alternativen; // that are asked for, 0 the plan
    // Without values those that an earlier run filled.
    std::map<Zelle, TKostElementWerte> m_summen;
    Beitraege m_beitraege; // who has a part in them
    std::set<Tochterkreis> m_teilnehmer;
    std::map<std::int32_t, Perioden> m_ehemalige; // what others brought earlier, by index
    std::set<std::size_t> m_bleibende;            // closed months that would change
    std::map<std::int32_t, TKostDetailPlanMngr::Geplante> m_detailplaene; // of the group, by index
    TKostDetailPlanMngr::Geplante m_verdeckte;
};

} // namespace consolidation
} // namespace zerna
