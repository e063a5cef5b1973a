// How the data cube codes what a report's column names: kinds of values, amounts and periods. Each table is
// read both ways; what has no line can't be asked of the cube.
#pragma once

#include "fwcore/wertedefinition.h"
#include "reportdefs/spaltenworte.h"
#include "rows/wertart.h"

#include <algorithm>
#include <iterator>
#include <optional>

inline namespace zerna {
namespace hostitems {

struct Wuerfelcode {
    std::int32_t wuerfel;
    std::int32_t spalte;
};
// The first line with a code counts.
inline constexpr Wuerfelcode wuerfelwertarten[] = {
    {static_cast<std::int32_t>(AddWertart::Ist), Wertart::Ist},
    {static_cast<std::int32_t>(AddWertart::Plan), Wertart::Plan},
    {static_cast<std::int32_t>(AddWertart::NegativePrognose), Wertart::NegativePrognose},
    {static_cast<std::int32_t>(AddWertart::PositivePrognose), Wertart::PositivePrognose},
    {static_cast<std::int32_t>(AddWertart::Trend), Wertart::LinearerTrend},
    {static_cast<std::int32_t>(AddWertart::Soll), Wertart::Soll},
    {static_cast<std::int32_t>(AddWertart::Planfortschreibung), Wertart::Fortschreibung},
    {static_cast<std::int32_t>(AddWertart::NegativePrognoseIsoliert),
     Wertart::NegativePrognose | Wertart::EigeneReiheKennzahl},
    {static_cast<std::int32_t>(AddWertart::PositivePrognoseIsoliert),
     Wertart::PositivePrognose | Wertart::EigeneReiheKennzahl},
};
inline constexpr Wuerfelcode wuerfelbetraege[] = {
    {1, BetragGesamt}, {2, BetragVariabel}, {3, BetragFix}, {4, BetragMenge}};

// Of a column's code.
template<std::size_t N>
constexpr std::optional<std::int32_t> WuerfelcodeOf(const Wuerfelcode (&codes)[N], std::int32_t spalte) {
    const auto* const found = std::ranges::find(codes, spalte, &Wuerfelcode::spalte);
    return found == std::end(codes) ? std::nullopt : std::optional(found->wuerfel);
}
// Of a code of the cube, which takes any other one as the first.
template<std::size_t N>
constexpr std::int32_t SpaltencodeOf(const Wuerfelcode (&codes)[N], std::int32_t wuerfel) {
    const auto* const found = std::ranges::find(codes, wuerfel, &Wuerfelcode::wuerfel);
    return (found == std::end(codes) ? codes[0] : *found).spalte;
}

// Columns of a whole year are running years that end with its last month.
struct Wuerfelperiode {
    std::int32_t modus;
    std::int32_t unterModus;
    std::uint16_t zeitraum;
};
inline constexpr Wuerfelperiode wuerfelperioden[] = {
    {0, 4, ZeitMonat},  {0, 0, ZeitMonat},         {1, 0, ZeitQuartal},
    {2, 0, ZeitGesamt}, {2, 4, ZeitLaufendesJahr}, {2, 1, ZeitMittelwert},
};
// As periodenModus and unterModus, the month of the liquidity preview.
inline constexpr std::int32_t liquidmodus = 0, liquidUnterModus = 6;

} // namespace hostitems
} // namespace zerna
