/*
 * Splits an amount into a fixed and a variable part, either by percentage or by filling the fixed
 * part up to a limit. Of picks the rule from the row, Von computes the fixed part, and Teile
 * writes both parts for one period.
 */
#include "values/fixanteil.h"

#include "rows/kostart.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

double BerechneFixWert(double betrag, double variabel, double fix, double grenze) {
    const double beide = betrag + variabel;
    if (betrag < 0) {
        if (variabel < 0) return fix < 0 ? 0 : -betrag > fix ? -fix : betrag;
        if (-betrag <= variabel || fix < 0) return 0;
        // A reduction uses up the variable part first: -50 against variable 30 and fixed 100 takes
        // 20 from the fixed part, and never more than that holds.
        return -beide > fix ? -fix : beide;
    }
    if (grenze <= fix) return 0;
    const double rest = grenze - fix;
    // With 60 fixed and a limit of 80, an amount of 100 adds 20.
    if (variabel >= 0) return std::min(betrag, rest);
    if (rest - betrag <= variabel) return fix < 0 || -betrag > variabel ? rest : std::min(rest, beide);
    if (fix >= 0) return -betrag > variabel ? 0 : rest - variabel > betrag ? beide : rest;
    if (beide <= fix) return -betrag > variabel ? betrag : beide;
    return -betrag > fix ? betrag : -betrag - fix > variabel ? -fix : beide;
}

Fixanteil Fixanteil::Of(const TKostZeile& zeile) {
    const auto* const art = zeile.IsKostenart() ? dynamic_cast<const TKostArt*>(&zeile) : nullptr;
    if (!art) return {};
    // A percentage of -1 tells Von to use the limit.
    return art->IsFixPercent() ? Fixanteil{art->GetFixProzent(), 0} : Fixanteil{-1, art->GetFix()};
}

double Fixanteil::Von(double betrag, double variabel, double fix) const {
    return Gerundet(prozent >= 0 ? betrag * prozent / 100 : BerechneFixWert(betrag, variabel, fix, grenze));
}

void Fixanteil::Teile(double betrag, TKostElementWerte::Block& werte, std::size_t periode) const {
    const double fix = Von(betrag);
    werte[TKostElementWerte::ZeileFix][periode] = fix;
    werte[TKostElementWerte::ZeileVariabel][periode] = Gerundet(betrag - fix);
}

} // namespace zerna
