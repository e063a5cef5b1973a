// A time of day as it was set.
#pragma once

#include "utilbox/export.h"

#include <compare>
#include <cstdint>

inline namespace zerna {

// Keeps three bytes and checks no range.
class PLATFORM_API PtTime {
public:
    std::uint8_t m_bStunde;
    std::uint8_t m_bMinute;
    std::uint8_t m_bSekunde;

    // Each value is cut to one byte, so 256 becomes 0.
    constexpr PtTime(int stunde, int minute, int sekunde)
        : m_bStunde(static_cast<std::uint8_t>(stunde))
        , m_bMinute(static_cast<std::uint8_t>(minute))
        , m_bSekunde(static_cast<std::uint8_t>(sekunde)) {}

    static PtTime Now();

    // Compares in the order of declaration, so the fields must stay in this order: 9:59:59 stands
    // before 10:00:00.
    constexpr auto operator<=>(const PtTime&) const = default;
};

} // namespace zerna
