/*
 * Reads monthly values of a row across fiscal years, though each year holds its own. The
 * constructor notes the years and the forecast date. For each month OrtOf then finds the year, the
 * kind of values and the place in its block, and both Addiere and JeStelle read there. Months
 * outside the fiscal years add nothing.
 */
#include "werteleser.h"

#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

using Block = TKostElementWerte::Block;

// An amount is the fixed and the variable part together; quantities have a single row.
double Lies(const Block& werte, bool mengen, std::int32_t monat) {
    const auto platz = static_cast<std::size_t>(monat);
    return mengen
               ? werte[TKostElementWerte::ZeileMenge][platz]
               : werte[TKostElementWerte::ZeileFix][platz] + werte[TKostElementWerte::ZeileVariabel][platz];
}

} // namespace

Werteleser::Werteleser(TKostKreis& kreis) {
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ())
        m_jahre.push_back({wj, {TMonatJahr(wj->GetBeginn()), TMonatJahr(wj->GetEnde())}});
    PtDate prognose(0);
    (void)kreis.GetProject()->GetPrognoseDatum(prognose);
    m_prognose = TMonatJahr(prognose);
}

Zeitraum Werteleser::Jahre() const {
    // Rests on the years being in order of time.
    return m_jahre.empty() ? Zeitraum() : Zeitraum{m_jahre.front().monate.von, m_jahre.back().monate.bis};
}

const Werteleser::Jahr* Werteleser::Find(TMonatJahr monat) const {
    const auto jahr = std::ranges::find_if(m_jahre, [&](const Jahr& each) { return each.monate.Hat(monat); });
    return jahr == m_jahre.end() ? nullptr : &*jahr;
}

Zeitraum Werteleser::JahrOf(TMonatJahr monat) const {
    const Jahr* const jahr = Find(monat);
    return jahr ? jahr->monate : Zeitraum();
}

// Rolling forecasts lie in the year of the forecast date, whichever year their months are in. Behind them
// there is the plan.
Werteleser::Ort Werteleser::OrtOf(std::int32_t wertart, TMonatJahr monat) const {
    if (wertart & Wertart::NaechsteMonate) {
        // With a forecast date in March, April has place 0 and the next March place 11. March
        // itself gives -1 and is read as actual; the April after next March gives 12 and is read
        // as plan.
        const std::int32_t dahinter = monat - m_prognose - 1;
        const Jahr* const jahr = Find(m_prognose);
        if (jahr && dahinter >= 0 && dahinter < TKostElementWerte::Monate) return {jahr, wertart, dahinter};
        wertart = dahinter < 0 ? Wertart::Ist : Wertart::Plan;
    }
    const Jahr* const jahr = Find(monat);
    return {jahr, wertart, jahr ? monat - jahr->monate.von : 0};
}

void Werteleser::Addiere(Monatsreihe& out, const Frage& frage, const Zeitraum& zeitraum, double mal) const {
    Ort letzter;
    Ref<TKostErgebnis> ergebnis;
    zeitraum.JeMonat([&](TMonatJahr monat) {
        const Ort ort = OrtOf(frage.wertart, monat);
        if (!ort.jahr) return;
        // Values are fetched once for as long as year and kind stay the same. `letzter` begins
        // without a year, so the first month found is fetched.
        if (ort.jahr != letzter.jahr || ort.wertart != letzter.wertart) {
            (void)ort.jahr->wj->GetWerteContent()->GetErgebnisWerte(
                ergebnis.Out(), frage.zeile, frage.kst,
                {.alternative = frage.alternative, .wertart = ort.wertart});
            letzter = ort;
        }
        if (ergebnis && ergebnis->HasWerte())
            out.Addiere(monat, mal * Lies(*ergebnis->Werte(), frage.mengen, ort.platz));
    });
}

std::vector<double> Werteleser::JeStelle(const Frage& frage, std::span<const std::uint32_t> stellen,
                                         TMonatJahr monat) const {
    std::vector<double> betraege(stellen.size());
    const Ort ort = OrtOf(frage.wertart, monat);
    if (!ort.jahr) return betraege;
    std::vector<const Block*> werte(stellen.size());
    ort.jahr->wj->GetWerteContent()->GetErgebnisWerte(
        frage.zeile, stellen, {.alternative = frage.alternative, .wertart = ort.wertart}, werte);
    // The amounts keep the order of `stellen`. A cost centre without values stays at 0.
    for (std::size_t i = 0; i < werte.size(); ++i)
        if (werte[i]) betraege[i] = Lies(*werte[i], frage.mengen, ort.platz);
    return betraege;
}

} // namespace liquidity
} // namespace zerna
