#include "rows/wertart.h"

inline namespace zerna {

std::span<const WertartName> Wertartnamen() {
    static constexpr WertartName namen[] = {
        {Wertart::Ist, "Ist"},
        {Wertart::Plan, "Plan"},
        {Wertart::Soll, "Soll"},
        {Wertart::NegativePrognose, "negProg"},
        {Wertart::PositivePrognose, "posProg"},
        {Wertart::LinearerTrend, "Trend(lin)"},
        {Wertart::Fortschreibung, "PlanFort."},
        {Wertart::ProzentTrend, "Trend%"},
        {Wertart::FlexiblePrognose, "Flex. Progn."},
        {Wertart::Durchschnitt, "TrendØ"},
    };
    return namen;
}

std::int32_t GetSpalteConstIPS(const PtString& name) {
    for (const WertartName& wertart : Wertartnamen())
        if (name == wertart.name) return wertart.code;
    return -1;
}

} // namespace zerna
