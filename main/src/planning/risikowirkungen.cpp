/*
 * Gathers the monthly effects of the risks chosen in a stored simulation and puts them on planned
 * cost values. The constructor reads all of it once into m_wirkungen, sorted by cost centre and
 * then by line, and the const methods look things up there without further reading. WendeAn
 * depends on the order in which effects were put in, because it applies them one after the other.
 */
#include "fwcore/monatjahr.h"
#include "planning/risiken.h"
#include "planning/risikosimulation.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostzeile.h"
#include "utilbox/rounding.h"
#include "values/fixanteil.h"

#include <set>
#include <tuple>

inline namespace zerna {

// What is stored counts, and not what somebody is just editing.
Risikowirkungen::Risikowirkungen(const TKostWJ& wj, std::int32_t nummer) {
    const TKostWJ* const gemeinsames = wj.GetGemeinsamesWJ();
    Ref<TKostRisikoSimulation> simulation;
    // Without a shared year or a stored simulation of this number the map stays empty, so WendeAn
    // changes nothing.
    if (!gemeinsames ||
        !TKostRisikoSimulationen(*wj.GetKreis()->GetProject()).Get(simulation.Out(), nummer).Ok())
        return;

    // By risk, by occurrence or measures; percentages come before amounts.
    using Gruppe = std::tuple<std::uint32_t, std::uint32_t, bool>;
    std::map<Gruppe, std::vector<std::pair<Ort, Wirkung>>> alle;
    const auto add = [&](const Risikoauswirkung& auswirkung) {
        const bool prozentual = auswirkung.m_nBetragsArt == 1;
        // False sorts before true, so the negated flag puts percentages in front.
        auto& gruppe = alle[{auswirkung.m_ulRisiko, auswirkung.m_ulTyp, !prozentual}];
        for (std::int32_t monat = 0; monat < wj.GetAnzahlPerioden(); ++monat) {
            const PtDate datum = TMonatJahr::Verschoben(wj.GetBeginn(), monat);
            // An effect of 500 that falls twice in a month counts 1000 there; 5 percent twice
            // counts as 10 percent of one base.
            const double wert = TKostRisikoAuswirkung::MaleIn(auswirkung, datum) * auswirkung.m_dWert;
            if (!IsNull(wert))
                gruppe.push_back({{auswirkung.m_ulKSt, auswirkung.m_ulZeile},
                                  {static_cast<std::size_t>(monat), prozentual, wert}});
        }
    };
    // Sorting by number keeps the order within a group fixed, which matters because WendeAn rounds
    // after each effect.
    PtBase& base = gemeinsames->GetRecord()->Base();
    (void)PtQuery<Risikoauswirkung>()
        .Set(&Risikoauswirkung::m_ulTopfWj, gemeinsames->TopfId())
        .Set(&Risikoauswirkung::m_nKostKreis, wj.GetKreis()->GetKostKreisNr())
        .SortBy(&Risikoauswirkung::m_ulNummer)
        .Scan(base, add, &Risikoauswirkung::m_ulRisiko, &Risikoauswirkung::m_ulTyp,
              &Risikoauswirkung::m_ulZeile, &Risikoauswirkung::m_ulKSt, &Risikoauswirkung::m_nBetragsArt,
              &Risikoauswirkung::m_dWert, &Risikoauswirkung::m_strPeriodizitaet,
              &Risikoauswirkung::m_dateErstmals, &Risikoauswirkung::m_nAnzahl);
    // Other tools may have deleted a risk alone.
    std::set<std::uint32_t> vorhandene;
    (void)PtQuery<Risiko>()
        .Set(&Risiko::m_ulTopfWj, gemeinsames->TopfId())
        .Scan(
            base, [&](const Risiko& risiko) { vorhandene.insert(risiko.m_ulNummer); }, &Risiko::m_ulNummer);

    // Percentages precede amounts only within one risk and type. The percentage of a later choice
    // works on what the earlier ones left.
    for (const Risikowahl& wahl : simulation->GetSimulationsItems(wj)) {
        if (!vorhandene.contains(wahl.risiko)) continue;
        const auto zaehle = [&](TKostRisikoAuswirkungContainer::Typ typ) {
            for (const bool betrag : {false, true})
                for (const auto& [ort, wirkung] : alle[{wahl.risiko, typ, betrag}])
                    m_wirkungen[ort].push_back(wirkung);
        };
        if (wahl.eintritt) zaehle(TKostRisikoAuswirkungContainer::Eintritt);
        if (wahl.massnahmen) zaehle(TKostRisikoAuswirkungContainer::Massnahmen);
    }
}

bool Risikowirkungen::HasStelle(std::uint32_t kst) const {
    // The smallest possible key of this cost centre; what is found may already belong to the next
    // one.
    const auto erste = m_wirkungen.lower_bound({kst, 0});
    return erste != m_wirkungen.end() && erste->first.first == kst;
}

std::vector<std::uint32_t> Risikowirkungen::Zeilen(std::uint32_t kst, std::uint32_t von,
                                                   std::uint32_t bis) const {
    std::vector<std::uint32_t> zeilen;
    // Both limits are included. von must not be above bis, as the loop ends only on meeting ende.
    const auto ende = m_wirkungen.upper_bound({kst, bis});
    for (auto naechste = m_wirkungen.lower_bound({kst, von}); naechste != ende; ++naechste)
        zeilen.push_back(naechste->first.second);
    return zeilen;
}

void Risikowirkungen::WendeAn(const TKostZeile& zeile, std::uint32_t kst,
                              TKostElementWerte::Block& plan) const {
    const auto wirkungen = m_wirkungen.find({kst, zeile.GetNummer()});
    if (wirkungen == m_wirkungen.end()) return;
    const Fixanteil fixanteil = Fixanteil::Of(zeile);
    for (const auto& [monat, prozentual, wert] : wirkungen->second) {
        // Read anew for each effect, since the one before has changed plan. 1000 with 10 percent
        // and then -50 gives 1100 and 1050; the other way round it would be 1045.
        const double betrag =
            plan[TKostElementWerte::ZeileFix][monat] + plan[TKostElementWerte::ZeileVariabel][monat];
        // A percentage follows the sign of the present amount, so only absolute amounts are turned
        // round for lines with reversed sign.
        const double aenderung = prozentual ? betrag * wert / 100 : zeile.GetVorzUmkehr() ? -wert : wert;
        fixanteil.Teile(ErgebnisGerundetAuf(betrag + aenderung, 2), plan, monat);
    }
}

} // namespace zerna
