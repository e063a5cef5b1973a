// How a return on investment comes about: the return on sales times the turnover of the capital, and what
// they are made of. Whatever rests on a figure that is missing is missing, too.
#pragma once

#include "project/export.h"

#include <array>
#include <cstdint>
#include <optional>

inline namespace zerna {

// The nodes of the tree, as report files number them.
struct ROIKnoten {
    enum : std::int32_t {
        ROI,           // in percent
        Umsatzrendite, // in percent
        Kapitalumschlag,
        Ergebnis,
        Umsatz,
        Gesamtkapital,
        Deckungsbeitrag,
        Fixkosten,
        Gesamtleistung,
        VariableKosten,
        Anlagevermoegen,
        Umlaufvermoegen,
        Eigenkapital,
        Fremdkapital,
        Anzahl
    };
};

using ROIWert = std::optional<double>;
using ROIWerte = std::array<ROIWert, ROIKnoten::Anzahl>;

// Computes all else from what the accounting has: result, sales, costs, total capital, fixed assets and
// equity. The return is that on `kapital`. Sales of so many months are brought to a year; 12 takes them as
// they are.
ZERNA_API void RechneROI(ROIWerte& werte, const ROIWert& kapital, std::int32_t monate);

ZERNA_API ROIWerte ROIAbweichung(const ROIWerte& ist, const ROIWerte& plan);

} // namespace zerna
