// A calendar month, and the arithmetic on months. Closing periods (months 13 to 15) count as December.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptdate.h"

#include <algorithm>
#include <compare>
#include <cstdint>

inline namespace zerna {

class PLATFORM_API TMonatJahr {
public:
    // None: what the empty date becomes, and it becomes that again. It sorts first.
    TMonatJahr()
        : TMonatJahr(0, 0) {}
    explicit TMonatJahr(PtDate datum)
        : TMonatJahr(datum.m_sJahr, datum.m_bMonat) {}
    TMonatJahr(std::int32_t jahr, std::int32_t monat)
        : m_monate(jahr * 12 + std::min(monat, 12) - 1) {}

    // Over the ends of years, both ways.
    TMonatJahr& operator+=(std::int32_t monate) {
        m_monate += monate;
        return *this;
    }
    friend std::int32_t operator-(TMonatJahr spaeter, TMonatJahr frueher) {
        return spaeter.m_monate - frueher.m_monate;
    }
    auto operator<=>(const TMonatJahr&) const = default;

    bool IsEmpty() const { return *this == TMonatJahr(); }
    PtDate Datum(std::int32_t tag = 0) const { return {m_monate / 12, m_monate % 12 + 1, tag}; }

    // The date so many months later. A whole month (day 0) stays one, and the last day of a month stays the
    // last day; any other day is kept as far as the month is long enough.
    static PtDate Verschoben(PtDate datum, std::int32_t monate);
    static PtDate LetzterTag(PtDate monat);

private:
    // Since the year 0.
    std::int32_t m_monate;
};

} // namespace zerna
