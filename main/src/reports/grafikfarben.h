// The colours by which charts of forecasts tell kinds of values apart, with blue in the high byte.
#pragma once

#include <cstdint>

inline namespace zerna {

namespace reports {

constexpr std::uint32_t grau = 0x808080, dunkelblau = 0x805812, rot = 0x5E5ECC, gruen = 0x78DBAF,
                        hellgrau = 0xB7B7B7, dunkelgrau = 0x5B5B5B;

} // namespace reports

} // namespace zerna
