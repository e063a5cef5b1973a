/*
 * Computes one figure of a plan row for a month, for a year up to a month or for everything up to
 * it, also from the months a year earlier. Zeitpunkt::Of turns a period into an end month and a
 * range. Figurwert then adds up one TKostSpaltenCalc result for each span of months and sets the
 * sign.
 */
#include "planfigur.h"

#include "fwcore/monatjahr.h"
#include "planeingabe.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

inline namespace zerna {

using namespace planning;

namespace {

// Up to the last month, from the first on or, without that, from the begin of the fiscal year.
using Monatsspanne = std::pair<PtDate, PtDate>;

// The same months of the year before. They may lie in several fiscal years, which had other months then.
std::vector<Monatsspanne> Vorjahr(TKostKreis& kreis, const TKostWJ& wj, const Zeitpunkt& zeit) {
    constexpr std::int32_t ganzesJahr = TKostElementWerte::Monate;
    const PtDate ab = TMonatJahr::Verschoben(wj.GetBeginn().Monat(), -ganzesJahr),
                 bis = TMonatJahr::Verschoben(zeit.bis, -ganzesJahr);
    if (zeit.zeitraum != ZeitLaufendesJahr) return {{PtDate(0), bis}};
    std::vector<Monatsspanne> teile;
    for (const Ref<TKostWJ>& jahr : kreis.AlleWJ()) {
        const PtDate beginn = jahr->GetBeginn().Monat(), ende = jahr->GetEnde().Monat();
        // After a change from fiscal years beginning in July to ones beginning in January, the
        // same months span two years: the first is entered at ab, the second counts from its own
        // beginning, marked by date 0.
        if (beginn <= bis && ende >= ab)
            teile.emplace_back(beginn < ab ? ab : PtDate(0), std::min(ende, bis));
    }
    return teile;
}

} // namespace

Zeitpunkt Zeitpunkt::Of(const TKostWJ& wj, std::int32_t periode) {
    if (periode == Planzelle::Jahr) return {wj.GetEnde().Monat(), ZeitLaufendesJahr};
    if (periode == Planzelle::Gesamt) return {wj.GetEnde().Monat(), ZeitGesamt};
    return {TMonatJahr::Verschoben(wj.GetBeginn().Monat(), periode), ZeitMonat};
}

Status planning::Figurwert(double& wert, TKostKreis& kreis, const TKostWJ& wj, const Figur& figur,
                           const Planzelle& zelle, Zeitpunkt zeit) {
    const std::vector<Monatsspanne> teile =
        figur.vorjahr ? Vorjahr(kreis, wj, zeit) : std::vector<Monatsspanne>{{PtDate(0), zeit.bis}};
    // The plan itself is alternative 0.
    const std::int32_t alternative = figur.original ? 0 : zelle.alternative;
    const TKostSpaltenCalc::Operand op{figur.wertart, alternative, figur.betrag, zeit.zeitraum};
    // Stays 0 if no earlier year overlaps.
    wert = 0;
    Status computed;
    for (const auto& [ab, bis] : teile) {
        TKostSpaltenCalc calc(kreis, bis);
        PtDate von(0), ende(0);
        (void)calc.CalcDateMinMaxAw({}, von, ende);
        double teil = 0;
        computed |= calc.CalcBasicVal(teil, zelle.zeile, zelle.kst, calc.Bereite(op, bis, alternative, ab));
        wert += teil;
    }
    // The sign is turned for amounts only, never for quantities.
    if (figur.betrag != BetragMenge && Planreihe(kreis, zelle).umkehr) wert = -wert;
    return computed;
}

} // namespace zerna
