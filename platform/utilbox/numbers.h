// Numbers as text, for everything that is stored or exchanged: decimal point, no grouping, no locale.
// What people read is written by StrmFmt.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>

inline namespace zerna {

// The leading number behind blanks, 0 without one; stops at the limits of the type. A comma ends it.
PLATFORM_API double AtofC(std::string_view text);
// The same for what people write: the last "," or "." is the decimal sign, earlier ones are grouping.
PLATFORM_API double ConvertATOF(const PtString& text);
// What people write in one form, such as "-1.234,56" with "," and ".". The sign may stand behind it. None for
// anything else, so that nobody takes "1234.56" for 123456.
PLATFORM_API std::optional<double> ParseAmount(std::string_view text, char decimal, char grouping);
// The same with either decimal sign, as people write into files where nobody groups digits: "1.234" is a
// little more than one.
PLATFORM_API std::optional<double> ParseUngrouped(const PtString& text);
// The shortest text that reads back the same.
PLATFORM_API PtString ConvertFTOA(double wert);
// With this many decimals, rounded like Runde: 1234.5 gives "1234.50".
PLATFORM_API PtString Fest(double wert, std::int32_t decimals);

// The leading decimal digits with their sign behind blanks, 0 without digits; stops at the limits of the
// type.
PLATFORM_API std::int32_t ToInt(std::string_view text);
PLATFORM_API std::int64_t StringToInt64(const PtString& text);
// The whole text must be a number in range; for what users and files enter.
PLATFORM_API std::optional<std::uint32_t> ParseNumber32(const PtString& text);
// Sorts voucher numbers and the like: whole numbers of any length by their value, then other texts. The empty
// text comes first.
PLATFORM_API std::pair<bool, PtString> NumberOrder(const PtString& text);

} // namespace zerna
