/*
 * Amounts and quantities of a block go separate ways here. Fixed and variable amounts are joined
 * per month, raised by the surcharge and, unless they go month by month, summed to a year that is
 * spread anew; only then are they split into fixed and variable again. Quantities skip the
 * surcharge and are either taken over or averaged. The month counts must be set before any call,
 * and vormonate must not be zero, since averages and lengths divide by it.
 */
#include "hochrechnung.h"

#include "project/kostwj.h"

#include <algorithm>
#include <numeric>

inline namespace zerna {

using namespace planning;

namespace {

constexpr std::size_t fix = TKostElementWerte::ZeileFix, variabel = TKostElementWerte::ZeileVariabel,
                      menge = TKostElementWerte::ZeileMenge;

double Durchschnitt(const TKostElementWerte::Reihe& werte, std::size_t monate) {
    return std::accumulate(werte.begin(), werte.begin() + monate, 0.0) / static_cast<double>(monate);
}

} // namespace

Hochrechnung::Block Hochrechnung::Plane(const Block& vorjahr, double zuschlag, const Monatswerte& anteile,
                                        const Monatswerte& vorjahresanteile) const {
    Monatswerte betraege{};
    for (std::size_t monat = 0; monat < vormonate; ++monat)
        betraege[monat] = vorjahr[fix][monat] + vorjahr[variabel][monat];
    betraege = PlaneBetraege(betraege, zuschlag, anteile, Laenge(vorjahresanteile));

    Block plan{};
    const double durchschnitt = Gerundet(Durchschnitt(vorjahr[menge], vormonate)); // of 0.4 employees, too
    for (std::size_t monat = 0; monat < monate; ++monat) {
        fixanteil.Teile(betraege[monat], plan, monat);
        plan[menge][monat] = verteilung == Verteilung::Geglaettet ? durchschnitt : vorjahr[menge][monat];
    }
    return plan;
}

double Hochrechnung::Laenge(const Monatswerte& vorjahresanteile) const {
    const auto bis = [&](std::size_t monat) {
        return std::accumulate(vorjahresanteile.begin(), vorjahresanteile.begin() + monat, 0.0);
    };
    // Without shares in the old months the month counts decide: 12 after 6 gives 2. This also
    // keeps the division below from a zero divisor.
    return IsNull(bis(vormonate)) ? static_cast<double>(monate) / static_cast<double>(vormonate)
                                  : bis(monate) / bis(vormonate);
}

Monatswerte Hochrechnung::PlaneBetraege(const Monatswerte& vorjahr, double zuschlag,
                                        const Monatswerte& anteile, double jahre) const {
    Monatswerte plan{};
    const double faktor = 1 + zuschlag / 100;
    if (verteilung == Verteilung::Monatlich) {
        std::ranges::transform(vorjahr, plan.begin(), [&](double betrag) {
            return GerundetAufEinheit(OhneRest(betrag * faktor), einheit);
        });
        return plan;
    }
    // Six months of 100 with 5 % and a length of 2 make 600 * 1.05 * 2 = 1260. The year is rounded
    // before it is spread, so the months share out a rounded total.
    const double jahr = std::accumulate(vorjahr.begin(), vorjahr.end(), 0.0) * faktor * jahre;
    std::vector<double> gewichte(anteile.begin(), anteile.begin() + monate);
    if (verteilung == Verteilung::Geglaettet ||
        IsNull(std::accumulate(gewichte.begin(), gewichte.end(), 0.0)))
        std::ranges::fill(gewichte, 1);
    std::ranges::copy(Verteilt(GerundetAufEinheit(OhneRest(jahr), einheit), gewichte, einheit), plan.begin());
    return plan;
}

Hochrechnung::Block Hochrechnung::Kopiere(const Block& vorjahr) const {
    // A full year is returned unrounded, month by month, even if the new year is shorter.
    if (vormonate == TKostElementWerte::Monate) return vorjahr;
    Block plan{};
    for (std::size_t art = 0; art < plan.size(); ++art)
        std::fill_n(plan[art].begin(), monate, OhneRest(Durchschnitt(vorjahr[art], vormonate)));
    return plan;
}

} // namespace zerna
