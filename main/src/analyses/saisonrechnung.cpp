/*
 * Works out how a year's amount spreads over its months. Series of past values give percentages,
 * which a weighted mix turns into one curve, while a curve set by hand splits each entered
 * percentage down to single months. Month indices count from 0, and a span ends before its upper
 * bound.
 */
#include "analyses/saisonrechnung.h"

#include "utilbox/rounding.h"

#include <algorithm>
#include <numeric>

inline namespace zerna {

double Summe(const Saisonmonate& monate, Jahresteil teil) {
    const auto von = monate.begin() + static_cast<std::ptrdiff_t>(teil.von);
    return GerundetAuf(std::accumulate(von, von + static_cast<std::ptrdiff_t>(teil.Laenge()), 0.0), 8);
}

// --- past values

double Saisonreihe::Anteil(Jahresteil teil) const {
    // A year that sums to zero has no shares, so 0 is answered instead of dividing.
    const double alle = Summe(werte);
    return IsNull(alle) ? 0 : Summe(werte, teil) / alle * 100;
}

bool Saisonreihe::NulleFremde() {
    // The total is taken before anything is cleared, so the sign that counts stays the same: 10,
    // -4 and 20 sum to 26, and -4 goes. At a total of zero no value is left.
    const double alle = Summe(werte);
    bool found = false;
    for (double& wert : werte) {
        if (wert == 0 || (!IsNull(alle) && wert * alle > 0)) continue;
        wert = 0;
        found = true;
    }
    return found;
}

Status Saisonreihe::Setze(std::size_t monat, double wert) {
    // Compared with the other months alone, so the only value of a year may change its sign.
    const double andere = Summe(werte) - werte[monat];
    if (!std::isfinite(wert) || (!IsNull(andere) && wert * andere < 0)) return Status::Failed;
    werte[monat] = wert;
    return Status::Done;
}

// --- the curve

Saisonmonate Mischkurve(std::span<const Saisonreihe> reihen) {
    Saisonmonate gewichte{}, kurve{};
    for (const Saisonreihe& reihe : reihen)
        for (std::size_t monat = 0; monat < gewichte.size(); ++monat)
            gewichte[monat] += reihe.Anteil({monat, monat + 1}) * reihe.gewicht;
    std::ranges::copy(Verteilt(100, gewichte), kurve.begin());
    return kurve;
}

bool IsSaisonkurve(const Saisonmonate& monate) {
    constexpr double ungefaehr = 1;
    return std::ranges::min(monate) >= 0 && std::abs(Summe(monate) - 100) < ungefaehr;
}

double Handkurve::Rest() const {
    return Gerundet(100 - Summe(m_monate));
}

Status Handkurve::Setze(Jahresteil teil, double prozent) {
    Runde(prozent);
    // Written this way round, the test also turns NaN away.
    if (!(prozent >= 0 && prozent <= 100)) return Status::Failed;
    // Tried on a copy, so a refusal leaves the curve as it was.
    Handkurve neue = *this;
    neue.Verteile(teil, prozent);
    bool passt = IsGleich(Summe(neue.m_monate, teil), prozent);
    if (teil.Laenge() == Jahresteil::JeHalbjahr) {
        // The halves start at 0 and JeHalbjahr, so this gives the other one; 60 here leaves 40
        // there.
        const std::size_t anderes = Jahresteil::JeHalbjahr - teil.von;
        neue.Verteile({anderes, anderes + Jahresteil::JeHalbjahr}, Gerundet(100 - prozent));
        passt = passt && neue.Rest() == 0;
    }
    if (!passt) return Status::Failed;
    m_monate = neue.m_monate;
    return Status::Done;
}

// A half-year among its quarters, and these among their months.
void Handkurve::Verteile(Jahresteil teil, double prozent) {
    if (teil.Laenge() == 1) {
        m_monate[teil.von] = teil.von < m_imJahr ? prozent : 0;
        return;
    }
    const std::size_t schritt = teil.Laenge() > Jahresteil::JeQuartal ? Jahresteil::JeQuartal : 1;
    std::vector<double> bisherige, gleiche;
    for (std::size_t von = teil.von; von < teil.bis; von += schritt) {
        bisherige.push_back(Summe(m_monate, {von, von + schritt}));
        gleiche.push_back(von < m_imJahr);
    }
    // Filled parts keep their proportions: 10, 20 and 30 set to 30 become 5, 10 and 15. An empty
    // span is shared equally among the parts that begin within the year.
    const bool isLeer = IsGleich(Summe(m_monate, teil), 0);
    const std::vector<double> teile = Verteilt(prozent, isLeer ? gleiche : bisherige);
    for (std::size_t i = 0; i < teile.size(); ++i)
        Verteile({teil.von + i * schritt, teil.von + (i + 1) * schritt}, teile[i]);
}

} // namespace zerna
