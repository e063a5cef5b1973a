// Writes dates and numbers for people, in fixed texts without locale, and carries the answers of data items.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <cstdint>

inline namespace zerna {

struct Moment;

enum class NumberForm {
    Plain,   // 1234.50
    File,    // 1234,50
    Screen,  // 1.234,50
    English, // 1,234.50
};

class PLATFORM_API StrmFmt {
public:
    // Not set: no answer.
    StrmFmt() = default;
    StrmFmt(const PtString& text)
        : m_text(text)
        , m_set(true) {}
    StrmFmt(const char* text)
        : StrmFmt(PtString(text)) {}
    // 5 March 2024 by style:
    //   2, 3   05.03.2024     9, 10  Mrz 2024     40  2024-03-05
    //   5, 7   03.2024        11     März 2024    42  March 2024
    //   6, 8   03.24                              43  Mar 2024
    // The empty date gives the empty text, month 0 the year alone, months 13 to 15 "13.2024" or "Periode 13
    // 2024".
    StrmFmt(PtDate datum, std::int32_t style);
    // 05.03.2024 08:30
    explicit StrmFmt(const Moment& moment);
    // Rounded like Runde; infinity and NaN give "***".
    StrmFmt(double wert, NumberForm form, std::int32_t decimals);

    const PtString& Text() const { return m_text; }
    bool IsSet() const { return m_set; }

private:
    PtString m_text;
    bool m_set = false;
};

} // namespace zerna
