// The colours of charts, with blue in the high byte: those by which forecasts tell kinds of values apart, and
// those that judge.
#pragma once

#include <cstdint>

inline namespace zerna {

namespace reports {

constexpr std::uint32_t grau = 0x808080, dunkelblau = 0x805812, rot = 0x5E5ECC, gruen = 0x78DBAF,
                        hellgrau = 0xB7B7B7, dunkelgrau = 0x5B5B5B;
constexpr std::uint32_t gut = 0x00874D, gelb = 0x3DAEDC, schlecht = 0x2D2DBA;

} // namespace reports

} // namespace zerna
