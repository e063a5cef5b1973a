// How an alternative that depends on the plan keeps its values: only what differs. Each row of twelve zeros
// shows the plan's months. With any entry of its own it also has its own carry-forward.
#pragma once

#include "utilbox/rounding.h"
#include "values/elementwerte.h"

#include <algorithm>
#include <optional>

inline namespace zerna {

namespace planerbe {

using Block = TKostElementWerte::Block;
using Reihe = TKostElementWerte::Reihe;

// An entered zero, which twelve zeros would turn into the plan's values.
constexpr double Marke = 0.002;

inline bool HasGleicheMonate(const Reihe& a, const Reihe& b) {
    return std::equal(a.begin(), a.begin() + TKostElementWerte::Monate, b.begin(),
                      [](double x, double y) { return IsNull(x - y); });
}
inline bool HasGleichenVortrag(const Block& a, const Block& b) {
    return std::ranges::equal(a, b, [](const Reihe& x, const Reihe& y) {
        return IsNull(x[TKostElementWerte::Vortrag] - y[TKostElementWerte::Vortrag]);
    });
}
inline bool IsGleich(const Block& a, const Block& b) {
    return std::ranges::equal(a, b, HasGleicheMonate) && HasGleichenVortrag(a, b);
}

// What it shows. One that stands alone has no plan to inherit from, which is the same as zeros.
inline Block Gezeigt(const Block& eigene, const Block& plan) {
    Block werte = plan;
    for (std::size_t i = 0; i < werte.size(); ++i) {
        const Reihe& reihe = eigene[i];
        const auto ende = reihe.begin() + TKostElementWerte::Monate;
        if (!std::all_of(reihe.begin(), ende, IsNull))
            std::replace_copy_if(
                reihe.begin(), ende, werte[i].begin(), [](double wert) { return IsNull(wert - Marke); }, 0.0);
        werte[i][TKostElementWerte::Vortrag] = reihe[TKostElementWerte::Vortrag];
    }
    return werte;
}

// What must be stored so that it shows these values. Months that show the same as before stay as they are
// stored: an entered value doesn't follow the plan because that has come to equal it. An amount is one value:
// its fixed part doesn't follow the plan alone. What doesn't depend on the plan is stored as it is.
inline Block Eigene(const Block& werte, bool abhaengig, const Block& plan,
                    const std::optional<Block>& bisher) {
    if (!abhaengig) return werte;
    Block eigene = werte;
    const Block gezeigt = Gezeigt(bisher.value_or(Block{}), plan);
    const auto stelle = [&](std::size_t von, std::size_t bis) {
        const auto istGleich = [&](const Block& andere) {
            return std::equal(werte.begin() + von, werte.begin() + bis, andere.begin() + von,
                              HasGleicheMonate);
        };
        const bool unveraendert = bisher && istGleich(gezeigt), wiePlan = istGleich(plan);
        for (std::size_t i = von; i < bis; ++i) {
            const auto beginn = eigene[i].begin(), ende = beginn + TKostElementWerte::Monate;
            if (unveraendert)
                std::copy_n((*bisher)[i].begin(), TKostElementWerte::Monate, beginn);
            else if (wiePlan)
                std::fill(beginn, ende, 0.0);
            else if (std::all_of(beginn, ende, IsNull))
                *beginn = Marke;
        }
    };
    stelle(TKostElementWerte::ZeileFix, TKostElementWerte::ZeileMenge);
    stelle(TKostElementWerte::ZeileMenge, TKostElementWerte::Zeilen);
    return eigene;
}

} // namespace planerbe

} // namespace zerna
