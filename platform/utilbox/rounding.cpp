/*
 * Rounds a decimal text instead of the binary value, and shares an amount by weights. Sharing
 * first rounds each part by itself and then spreads the remaining difference from the last part
 * backwards, rounding after every step so that no binary residue keeps the loop going.
 */
#include "utilbox/rounding.h"

#include <algorithm>
#include <cassert>
#include <charconv>
#include <numeric>

inline namespace zerna {

std::int64_t GerundetNachText(double betrag, std::int32_t decimals) {
    // "1.23456789012345e+03": one digit, point, 14 digits, exponent.
    constexpr int digits = 15;
    char text[32];
    const char* end =
        std::to_chars(text, text + sizeof text, betrag, std::chars_format::scientific, digits - 1).ptr;
    // Moves the point to the front, so that the 15 digits stand together. The amount must not be
    // negative, as a sign would shift them. For 1.005 and 2 decimals the value is 100500000000000
    // and the unit 1e12; adding half a unit and dividing gives 101.
    std::swap(text[0], text[1]);
    std::int64_t value = 0;
    std::from_chars(text + 1, text + 1 + digits, value);
    int exponent = 0;
    const char* sign = text + digits + 2;
    std::from_chars(*sign == '+' ? sign + 1 : sign, end, exponent);

    std::int64_t unit = 1;
    for (int cut = digits - 1 - exponent - decimals; cut > 0; --cut) unit *= 10;
    return (value + unit / 2) / unit;
}

std::vector<double> Verteilt(double betrag, std::span<const double> gewichte, double einheit) {
    std::vector<double> teile(gewichte.size());
    const double summe = std::accumulate(gewichte.begin(), gewichte.end(), 0.0);
    // Leaves every part at 0 rather than divide by almost nothing.
    if (IsNull(summe)) return teile;
    double rest = betrag;
    for (std::size_t i = 0; i < teile.size(); ++i)
        rest -= teile[i] = GerundetAufEinheit(betrag * gewichte[i] / summe, einheit);
    Runde(rest);
    bool inEinem = true;
    for (std::size_t i = teile.size(); i-- > 0 && rest != 0;) {
        if (gewichte[i] == 0) continue;
        // Once the rest is larger than a part, this stays false and single units are given out.
        // 100 by three equal weights leaves 0.01 for the last part; 1 by 300 equal weights leaves
        // 1.00, and the last hundred parts get 0.01 each.
        inEinem = inEinem && std::abs(rest) <= std::abs(teile[i]);
        const double schritt = inEinem ? rest : std::copysign(std::min(einheit, std::abs(rest)), rest);
        // A part that was rounded to nothing must not turn its sign.
        if (teile[i] == 0 && schritt * betrag * gewichte[i] * summe < 0) continue;
        teile[i] = Gerundet(teile[i] + schritt);
        rest = Gerundet(rest - schritt);
    }
    return teile;
}

} // namespace zerna
