/*
 * Spreads amounts over the months in which they are paid, in percent. Im scales fixed monthly
 * shares to the months a fiscal year has. Ueberlagert lays payment shares over the months in which
 * an opening balance arose, and GanzeProzente rounds the outcome without losing the sum.
 */
#include "zahlungsweise.h"

#include "utilbox/rounding.h"

#include <algorithm>
#include <numeric>
#include <utility>

inline namespace zerna {
namespace liquidity {

namespace {

double Summe(const Monatsanteile& anteile) {
    return std::accumulate(anteile.begin(), anteile.end(), 0.0);
}

} // namespace

Zahlungsweise::Jahresanteile Zahlungsweise::Im(const Zeitraum& jahr) const {
    if (jahr.Monate() == std::ssize(spaeter)) return {sofort, 1};
    const double alle = Summe(spaeter);
    double imJahr = 0;
    jahr.JeMonat([&](TMonatJahr monat) { imJahr += spaeter[Kalendermonat(monat)]; });
    // With 40 at once and 5 in each calendar month, a year of six months has 30 of the 60: the
    // factor 2 lets each month pay 10, and 40 + 6 * 10 is 100 again.
    return IsNull(imJahr) ? Jahresanteile{sofort + alle, 0} : Jahresanteile{sofort, alle / imJahr};
}

Monatsanteile Ueberlagert(const Monatsanteile& anteile, const Monatsanteile& gewichte, bool forderung) {
    Monatsanteile offen{};
    for (std::size_t alter = 0; alter < gewichte.size(); ++alter)
        for (std::size_t monat = 0; alter + monat < anteile.size(); ++monat)
            offen[monat] += gewichte[alter] * anteile[alter + monat];
    const double gezahlt = 100 - std::max(100 - Summe(anteile), 0.0); // the rest never is
    const double summe = Summe(offen);
    // Equal weights are the last try. The second call returns zeros instead of calling itself
    // again, and summe never divides as 0.
    if (IsNull(summe))
        return gewichte == gleicheGewichte ? Monatsanteile{}
                                           : Ueberlagert(anteile, gleicheGewichte, forderung);
    for (double& prozent : offen) prozent *= gezahlt / summe;
    return GanzeProzente(offen, gezahlt, forderung);
}

Monatsanteile GanzeProzente(Monatsanteile anteile, double summe, bool forderung) {
    for (double& anteil : anteile) anteil = Runde0NK(anteil);
    double rest = summe - Summe(anteile);
    // 33.4, 33.3 and 33.3 round to 99, so of 100 the rest is 1: receipts make the last share 34,
    // payments the first.
    const bool vonHinten = forderung == (rest > 0);
    for (std::size_t i = 0; i < anteile.size() && !IsNull(rest); ++i) {
        double& anteil = anteile[vonHinten ? anteile.size() - 1 - i : i];
        // A month without a share gets none from rounding.
        if (IsNull(anteil)) continue;
        const double bisher = std::exchange(anteil, std::max(anteil + rest, 0.0));
        rest -= anteil - bisher;
    }
    return anteile;
}

} // namespace liquidity
} // namespace zerna
