// Actual quantities that nobody entered: with its plan a new year gets those that were known last. They go
// with it, too.
#pragma once

#include "values/wertekst.h"

#include <algorithm>

inline namespace zerna {

namespace istmengen {

constexpr std::uint16_t Art = Wertindex::Art(Wertindex::Ist, TKostElementWerte::ZeileMenge);

inline bool IsHochgerechnet(const KostZeileWert& wert) {
    return wert.m_wArt == Art && wert.m_sAenderungsart == DestProjektion;
}
// Somebody entered quantities, in a month from this one on.
inline bool IsEingegeben(const KostZeileWert& wert, std::int32_t abMonat = 0) {
    return wert.m_wArt == Art && !IsHochgerechnet(wert) &&
           !std::all_of(wert.m_dWerte + abMonat, wert.m_dWerte + TKostElementWerte::Monate, IsNull);
}

} // namespace istmengen

} // namespace zerna
