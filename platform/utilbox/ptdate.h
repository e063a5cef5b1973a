// A date as it was set: nothing is checked or normalised. Day 0 is a whole month, months 13 to 15 are
// closing periods, and the empty date sorts first.
#pragma once

#include "utilbox/export.h"

#include <compare>
#include <cstdint>

inline namespace zerna {

class PLATFORM_API PtDate {
public:
    std::int16_t m_sJahr;
    std::uint8_t m_bMonat;
    std::uint8_t m_bTag;

    constexpr explicit PtDate(int leer)
        : m_sJahr(static_cast<std::int16_t>(leer))
        , m_bMonat(0)
        , m_bTag(0) {}
    constexpr PtDate(int jahr, int monat, int tag)
        : m_sJahr(static_cast<std::int16_t>(jahr))
        , m_bMonat(static_cast<std::uint8_t>(monat))
        , m_bTag(static_cast<std::uint8_t>(tag)) {}

    static PtDate Today();

    constexpr bool IsEmpty() const { return m_sJahr <= 0; }
    constexpr bool SameMonth(const PtDate& other) const { return Monat() == other.Monat(); }
    // The whole month of this date.
    constexpr PtDate Monat() const { return {m_sJahr, m_bMonat, 0}; }

    constexpr auto operator<=>(const PtDate&) const = default;
};

} // namespace zerna
