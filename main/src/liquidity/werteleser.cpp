#include "werteleser.h"

#include "project/kostkreis.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

using Block = TKostElementWerte::Block;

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
}

Zeitraum Werteleser::Jahre() const {
    return m_jahre.empty() ? Zeitraum() : Zeitraum{m_jahre.front().monate.von, m_jahre.back().monate.bis};
}

Zeitraum Werteleser::JahrOf(TMonatJahr monat) const {
    const auto jahr = std::ranges::find_if(m_jahre, [&](const Jahr& each) { return each.monate.Hat(monat); });
    return jahr == m_jahre.end() ? Zeitraum() : jahr->monate;
}

void Werteleser::Addiere(Monatsreihe& out, const Frage& frage, const Zeitraum& zeitraum, double mal) const {
    for (const Jahr& jahr : m_jahre) {
        const Zeitraum monate{std::max(jahr.monate.von, zeitraum.von),
                              std::min(jahr.monate.bis, zeitraum.bis)};
        if (monate.Monate() == 0) continue;
        Ref<TKostErgebnis> ergebnis;
        (void)jahr.wj->GetWerteContent()->GetErgebnisWerte(
            ergebnis.Out(), frage.zeile, frage.kst,
            {.alternative = frage.alternative, .wertart = frage.wertart});
        if (!ergebnis || !ergebnis->HasWerte()) continue;
        monate.JeMonat([&](TMonatJahr monat) {
            out.Addiere(monat, mal * Lies(*ergebnis->Werte(), frage.mengen, monat - jahr.monate.von));
        });
    }
}

std::vector<double> Werteleser::JeStelle(const Frage& frage, std::span<const std::uint32_t> stellen,
                                         TMonatJahr monat) const {
    std::vector<double> betraege(stellen.size());
    std::vector<const Block*> werte(stellen.size());
    for (const Jahr& jahr : m_jahre) {
        if (!jahr.monate.Hat(monat)) continue;
        jahr.wj->GetWerteContent()->GetErgebnisWerte(
            frage.zeile, stellen, {.alternative = frage.alternative, .wertart = frage.wertart}, werte);
        for (std::size_t i = 0; i < werte.size(); ++i)
            if (werte[i]) betraege[i] = Lies(*werte[i], frage.mengen, monat - jahr.monate.von);
    }
    return betraege;
}

} // namespace liquidity
} // namespace zerna
