/*
 * Defines, in the order of display, the lines of the forecast report and of the rolling forecast.
 * Of picks the list for a kind of report, and the reports ask each entry for its period and role
 * to decide on cells, emphasis and chart.
 */
#include "prognoselinien.h"

#include "reportdefs/berichtsarten.h"

inline namespace zerna {

namespace reports {

std::span<const Prognoselinie> Prognoselinie::Of(std::int32_t berichtsart) {
    constexpr std::uint32_t fett = TKostLayoutSchema::Fett, kursiv = TKostLayoutSchema::Kursiv,
                            grau = TKostLayoutSchema::Hintergrund;
    constexpr auto lfd = ZeitLaufendesJahr;
    // The table is static because the returned span points into it. Moving or adding a value line
    // here changes which chart colour belongs to it, as Serien of the report lists colours by
    // position.
    static constexpr Prognoselinie prognose[] = {
        {.wertart = Wertart::Ist},
        {.wertart = Wertart::Plan},
        {.wertart = Wertart::NegativePrognose, .format = fett},
        {.wertart = Wertart::PositivePrognose, .format = fett},
        {.wertart = Wertart::LinearerTrend, .format = kursiv},
        {.art = ArtSubtraktion, .format = fett | grau},
        {.art = ArtAbweichung, .format = fett | grau},
        {.wertart = Wertart::Ist, .zeitraum = lfd, .vorsatz = "lfd."},
        {.wertart = Wertart::Plan, .zeitraum = lfd, .vorsatz = "lfd."},
        {.wertart = Wertart::NegativePrognose, .zeitraum = lfd, .format = fett, .vorsatz = "lfd."},
        {.wertart = Wertart::PositivePrognose, .zeitraum = lfd, .format = fett, .vorsatz = "lfd."},
        {.wertart = Wertart::Fortschreibung, .zeitraum = lfd},
        {.wertart = Wertart::LinearerTrend, .zeitraum = lfd, .format = kursiv, .vorsatz = "lfd."},
        {.art = ArtSubtraktion, .zeitraum = lfd, .format = fett | grau, .vorsatz = "lfd."},
        {.art = ArtAbweichung, .zeitraum = lfd, .format = fett | grau, .vorsatz = "lfd."},
    };
    // Title lines separate monthly from cumulative values, so the latter need no prefix. Actual
    // values and comparisons appear only as cumulative lines, because the months shown lie after
    // the forecast date.
    static constexpr Prognoselinie rollierend[] = {
        {.art = ArtLeer, .format = fett | kursiv | grau, .titel = "Monatswerte"},
        {.wertart = Wertart::Plan},
        {.wertart = Wertart::RollierendNegativ},
        {.wertart = Wertart::RollierenderTrend},
        {.art = ArtLeer, .format = fett | kursiv | grau, .titel = "lfd. Werte"},
        {.wertart = Wertart::Ist, .zeitraum = lfd},
        {.wertart = Wertart::Plan, .zeitraum = lfd},
        {.wertart = Wertart::RollierendNegativ, .zeitraum = lfd},
        {.wertart = Wertart::RollierenderTrend, .zeitraum = lfd},
        {.art = ArtSubtraktion, .zeitraum = lfd, .format = fett},
        {.art = ArtAbweichung, .zeitraum = lfd, .format = fett},
    };
    // Any kind other than the rolling forecast gets the first list.
    return berichtsart == RollierenderForecast ? std::span<const Prognoselinie>(rollierend) : prognose;
}

} // namespace reports

} // namespace zerna
