// Commercial rounding, half away from zero, of the decimal value that a person sees (1.005 gives 1.01), what
// becomes of the rest when an amount is shared, and the tolerances within which amounts count as equal.
#pragma once

#include "utilbox/export.h"

#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

inline namespace zerna {

// Rounds by the text of 15 significant digits. Only values next to a half need it.
PLATFORM_API std::int64_t GerundetNachText(double betrag, std::int32_t decimals);

// To 0 to 15 decimals. What has no digit left to round within its 15 stays as it is, so do infinity and NaN.
inline double GerundetAuf(double wert, std::int32_t decimals) {
    static constexpr double zehnHoch[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                          1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    const double faktor = zehnHoch[decimals];
    const double stellen = std::abs(wert) * faktor;
    if (!(stellen < 1e15)) return wert;
    auto ganze = static_cast<std::int64_t>(stellen);
    const double ueberHalb = stellen - static_cast<double>(ganze) - 0.5;
    if (std::abs(ueberHalb) <= stellen * 1e-14)
        ganze = GerundetNachText(std::abs(wert), decimals);
    else
        ganze += ueberHalb > 0;
    const double gerundet = std::copysign(static_cast<double>(ganze), ganze ? wert : 0);
    return decimals == 0 ? gerundet : gerundet / faktor;
}

// Of what was computed from decimal amounts: 1025.12 - 1022.62 is 2.5, whatever is left of it in a double.
inline double ErgebnisGerundetAuf(double wert, std::int32_t decimals) {
    constexpr std::int32_t mehrAlsBetraegeHaben = 8;
    return GerundetAuf(GerundetAuf(wert, mehrAlsBetraegeHaben), decimals);
}

// Two decimals; unchanged from 1e13 on. Never gives -0.
inline double Gerundet(double wert) {
    return GerundetAuf(wert, 2);
}
inline void Runde(double& wert) {
    wert = Gerundet(wert);
}
inline double Runde0NK(double wert) {
    return GerundetAuf(wert, 0);
}

// Added to an amount of this size others lose their cents, also after it is taken back.
inline bool IsZuGross(double betrag) {
    return !(std::abs(betrag) < 1e12);
}

// To a unit of 0.01, 1, 10 and so on.
inline double GerundetAufEinheit(double wert, double einheit) {
    return einheit < 1 ? Gerundet(wert) : GerundetAuf(wert / einheit, 0) * einheit;
}

// An amount in whole cents by weights, which may be negative, in parts that are rounded to a unit. They add
// up to it: the last one that has a weight takes the rounding rest. Where that is more than its part, as
// among hundreds, the last ones take a unit each. Weights that add up to nothing share nothing.
PLATFORM_API std::vector<double> Verteilt(double betrag, std::span<const double> gewichte,
                                          double einheit = 0.01);

inline bool IsGleich(double a, double b) {
    return std::abs(a - b) < 0.001;
}
inline bool IsGroesser(double a, double b) {
    return a > b && !IsGleich(a, b);
}
inline bool IsKleiner(double a, double b) {
    return IsGroesser(b, a);
}
inline bool IsGroesserGleich(double a, double b) {
    return a > b || IsGleich(a, b);
}
inline bool IsKleinerGleich(double a, double b) {
    return IsGroesserGleich(b, a);
}
inline bool IsNull(double a) {
    return std::abs(a) < 0.00001;
}

} // namespace zerna
