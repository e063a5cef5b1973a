/*
 * Judges a figure against its comparison and its limits. Beurteile turns the difference into
 * percent, with the sign turned so that more means worse, VerhaeltnisOf places that on a scale
 * from 0 to 3, and ZustandOf picks the colour from it. CalculateStatus maps the same scale to
 * steps from 9, the best, down to 1, with 0 for what wasn't judged.
 */
#include "analyses/bewertung.h"

#include "analyses/balancedscorecard.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <cmath>

inline namespace zerna {

namespace {

constexpr double unbeurteilt = -1;

bool IsGesetzt(double grenze) {
    return !IsGleich(grenze, 0);
}

// Below the first limit the result is 0 to 1, between the limits 1 to 2, from the second on 2 to 3
// at most. With limits 5 and 10, 4 gives 0.8, 8 gives 1.6 and 12 gives 2.4. A single limit counts
// as both, so the middle range is skipped.
double VerhaeltnisOf(double zuSchlecht, const Rechnungswesen::Grenzen& grenzen) {
    double erste = std::abs(grenzen.grenze1), zweite = std::abs(grenzen.grenze2);
    if (!IsGesetzt(erste)) erste = zweite;
    if (!IsGesetzt(zweite)) zweite = erste;
    if (!IsGesetzt(erste)) return unbeurteilt;
    if (erste > zweite) std::swap(erste, zweite);
    if (zuSchlecht < erste) return std::max(zuSchlecht, 0.0) / erste;
    const double breite = zweite - erste;
    if (zuSchlecht < zweite) return 1 + (zuSchlecht - erste) / breite;
    return std::min(2 + (zuSchlecht - zweite) / (IsGesetzt(breite) ? breite : zweite), 3.0);
}

std::int32_t ZustandOf(double verhaeltnis) {
    return verhaeltnis < 1 ? Urteil::Gut : verhaeltnis < 2 ? Urteil::Gelb : Urteil::Rot;
}

} // namespace

Urteil Beurteile(double wert, const std::optional<double>& vergleich,
                 const Rechnungswesen::Grenzen& grenzen) {
    Urteil urteil;
    const double schlecht = grenzen.kleinerIstBesser ? 1 : -1, betrag = grenzen.geringfuegig;
    const auto istSchlechterAls = [&](double grenze) {
        return IsGroesser(schlecht * wert, schlecht * grenze);
    };
    if (!vergleich) {
        // Without a comparison the small amount is itself the limit, with its sign.
        if (IsGesetzt(betrag) && istSchlechterAls(betrag)) urteil.zustand = Urteil::Rot;
        return urteil;
    }
    const double abstand = wert - *vergleich;
    if (IsGesetzt(*vergleich)) {
        // Dividing by the absolute value keeps the direction: -90 against -100 is +10 percent.
        urteil.abweichung = ErgebnisGerundetAuf(abstand / std::abs(*vergleich) * 100, 2);
        urteil.verhaeltnis = VerhaeltnisOf(schlecht * *urteil.abweichung, grenzen);
        urteil.zustand = ZustandOf(urteil.verhaeltnis);
    } else if (grenzen.HasGrenzen() && istSchlechterAls(0)) {
        urteil.zustand = Urteil::Rot;
    }
    urteil.geringfuegig = IsGesetzt(betrag) && IsKleinerGleich(std::abs(abstand), std::abs(betrag));
    if (urteil.geringfuegig) urteil.zustand = Urteil::Gut;
    return urteil;
}

std::int32_t TKostBalancedScoreCard::CalculateStatus(double verhaeltnis, bool geringfuegig) {
    if (IsGleich(verhaeltnis, unbeurteilt)) return 0;
    if (geringfuegig) return 9;
    constexpr double stufen[] = {0.34, 0.67, 1, 1.34, 1.67, 2, 2.34, 2.67};
    // A ratio of 1.6 has passed four steps and gives 5.
    const auto ueberschritten =
        std::ranges::count_if(stufen, [&](double s) { return !IsKleiner(verhaeltnis, s); });
    return 9 - static_cast<std::int32_t>(ueberschritten);
}

} // namespace zerna
