// A month within a fiscal year. Closing periods carry the numbers 13 to 15 wherever the year begins.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptdate.h"

#include <cstdint>

inline namespace zerna {

class PLATFORM_API TPeriode {
public:
    TPeriode() = default;
    // The period of this number in the fiscal year from `beginn` to `ende`.
    TPeriode(std::int32_t nummer, PtDate beginn, PtDate ende);

    // The period of the date, counted from the begin of the fiscal year. A date outside the year has a number
    // below 1 or above 12.
    void SetPeriode(PtDate datum, PtDate beginn);

    // From 0.
    std::int32_t Index() const { return m_nummer - 1; }
    // From 1; also how many months there are from the begin to the end of this one.
    std::int32_t Nummer() const { return m_nummer; }
    // The first day of the month.
    PtDate Datum() const { return m_datum; }

private:
    std::int32_t m_nummer = 0;
    PtDate m_datum{0};
};

} // namespace zerna
