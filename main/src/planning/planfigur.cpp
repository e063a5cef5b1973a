#include "planfigur.h"

#include "fwcore/monatjahr.h"
#include "planeingabe.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

using namespace planning;

namespace {

// A year of other months is compared by the calendar, from the month that is answered on.
PtDate GeheInsVorjahr(TKostKreis& kreis, const TKostWJ& wj, Zeitpunkt& zeit) {
    constexpr std::int32_t ganzesJahr = TKostElementWerte::Monate;
    zeit.bis = TMonatJahr::Verschoben(zeit.bis, -ganzesJahr);
    Ref<TKostWJ> vorjahr;
    const bool andereMonate = zeit.zeitraum == ZeitLaufendesJahr &&
                              kreis.GetKostWJAt(zeit.bis, vorjahr.Out()).Ok() &&
                              vorjahr->GetBeginn().m_bMonat != wj.GetBeginn().m_bMonat;
    return andereMonate ? TMonatJahr::Verschoben(wj.GetBeginn().Monat(), -ganzesJahr) : PtDate(0);
}

} // namespace

Zeitpunkt Zeitpunkt::Of(const TKostWJ& wj, std::int32_t periode) {
    if (periode == Planzelle::Jahr) return {wj.GetEnde().Monat(), ZeitLaufendesJahr};
    if (periode == Planzelle::Gesamt) return {wj.GetEnde().Monat(), ZeitGesamt};
    return {TMonatJahr::Verschoben(wj.GetBeginn().Monat(), periode), ZeitMonat};
}

Status planning::Figurwert(double& wert, TKostKreis& kreis, const TKostWJ& wj, const Figur& figur,
                           const Planzelle& zelle, Zeitpunkt zeit) {
    const PtDate ab = figur.vorjahr ? GeheInsVorjahr(kreis, wj, zeit) : PtDate(0);
    TKostSpaltenCalc calc(kreis, zeit.bis);
    PtDate von(0), bis(0);
    (void)calc.CalcDateMinMaxAw({}, von, bis);
    const std::int32_t alternative = figur.original ? 0 : zelle.alternative;
    const TKostSpaltenCalc::Operand op{figur.wertart, alternative, figur.betrag, zeit.zeitraum};
    const Status computed =
        calc.CalcBasicVal(wert, zelle.zeile, zelle.kst, calc.Bereite(op, zeit.bis, alternative, ab));
    wert = GerundetAuf(wert, 6); // what adding up leaves in a double is no part of it
    if (figur.betrag != BetragMenge && Planreihe(kreis, zelle).umkehr) wert = -wert;
    return computed;
}
