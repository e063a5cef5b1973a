/*
 * Converts between numbers and text with from_chars and to_chars, which ignore the locale. AtofC,
 * ToInt and StringToInt64 take the number at the front of a text, while ParseAmount and
 * ParseNumber32 want the whole text to fit. ConvertATOF and ParseAmount first bring the text into
 * the form with a decimal point and leave its value to AtofC.
 */
#include "utilbox/numbers.h"

#include "utilbox/characters.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

inline namespace zerna {

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// From the first digit or "-" on.
std::string_view WithoutLead(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    // from_chars reads a "-" but stops at a "+".
    if (text.starts_with('+')) text.remove_prefix(1);
    return text;
}

template<class N> N LeadingInteger(std::string_view text) {
    text = WithoutLead(text);
    N number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    // Without digits the number is still 0. Out of range it is untouched too, so only the error
    // code tells that a limit is due: "-99999999999" gives the smallest int32.
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.front() == '-' ? std::numeric_limits<N>::min() : std::numeric_limits<N>::max();
}

// Of those that no double holds, the others are next to 0.
bool IsTooGreat(std::string_view number) {
    // "1e999" has a digit other than 0 before any point and no "e-", so it is too great; "1e-999"
    // is not.
    const std::string_view whole = number.substr(0, number.find('.'));
    return whole.find_first_of("123456789") != std::string_view::npos && number.find("e-") == number.npos;
}

// Without exponent, for which every double has room.
template<class... Precision> PtString Written(double wert, Precision... decimals) {
    // The largest double has 309 digits before the point and the smallest needs more than 320
    // behind it, so 400 characters hold either.
    char text[400];
    const auto written = std::to_chars(text, text + sizeof text, wert, std::chars_format::fixed, decimals...);
    return std::string_view(text, written.ptr);
}

} // namespace

double AtofC(std::string_view text) {
    text = WithoutLead(text);
    // Words like "Information" and "Nanette" are no numbers.
    const std::size_t first = text.find_first_not_of("-.");
    if (first == std::string_view::npos || !IsDigit(text[first])) return 0;
    double number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range || !IsTooGreat(text)) return number;
    return std::copysign(std::numeric_limits<double>::max(), text.front() == '-' ? -1 : 1);
}

double ConvertATOF(const PtString& text) {
    std::string_view number = WithoutLead(text.Utf8());
    // Cuts off what follows the number, so that a comma or point in later text is not taken for
    // the decimal sign.
    number = number.substr(0, number.find_first_not_of("-0123456789.,"));
    const std::size_t decimalSign = number.find_last_of(",.");
    if (decimalSign == std::string_view::npos) return AtofC(number);
    std::string plain(number.substr(0, decimalSign));
    std::erase_if(plain, [](char c) { return c == ',' || c == '.'; });
    // "1.234.567,89" arrives here as "1234567" and "89" and is read as "1234567.89".
    return AtofC(plain.append(".").append(number.substr(decimalSign + 1)));
}

std::optional<double> ParseAmount(std::string_view text, char decimal, char grouping) {
    text = Trimmed(text);
    const bool isNegative = text.starts_with('-') || text.ends_with('-');
    if (text.starts_with('-') || text.starts_with('+'))
        text.remove_prefix(1);
    else if (isNegative)
        text.remove_suffix(1);
    text = Trimmed(text);

    const std::size_t sign = std::min(text.find(decimal), text.size());
    std::string_view whole = text.substr(0, sign), fraction = text.substr(sign);
    std::string plain;
    for (std::size_t end; (end = whole.find(grouping)) != std::string_view::npos;) {
        // The first group has one to three digits, each later one exactly three. With "." as
        // grouping, "1234.56" fails because its first group has four.
        if (end < 1 || end > 3 || (end < 3 && !plain.empty())) return std::nullopt;
        plain += whole.substr(0, end);
        whole.remove_prefix(end + 1);
    }
    // What follows the last grouping sign must be a full group too: "1.23" is none when "."
    // groups.
    if (!plain.empty() && whole.size() != 3) return std::nullopt;
    plain += whole;
    if (!fraction.empty()) fraction.remove_prefix(1);
    // The last character must be a digit, which rejects an empty text, "5," and a second sign as
    // in "-5-", but allows ",5".
    const bool isNumber = std::ranges::all_of(plain, IsDigit) && std::ranges::all_of(fraction, IsDigit) &&
                          text.size() > 0 && IsDigit(text.back());
    if (!isNumber) return std::nullopt;
    const double amount = AtofC(plain.append(".").append(fraction));
    return isNegative ? -amount : amount;
}

std::optional<double> ParseUngrouped(const PtString& text) {
    // The zero character as grouping stands for no grouping at all, so "1.234,5" is none: its
    // point is no digit.
    return ParseAmount(text.Utf8(), text.Contains(",") ? ',' : '.', '\0');
}

PtString ConvertFTOA(double wert) {
    return wert == 0 ? "0" : Written(wert); // also for -0
}

PtString Fest(double wert, std::int32_t decimals) {
    decimals = std::clamp(decimals, 0, 15);
    // Rounded beforehand, because to_chars goes by the exact binary value: 1.005 is stored
    // slightly lower and would become "1.00".
    return Written(GerundetAuf(wert, decimals), decimals);
}

std::int32_t ToInt(std::string_view text) {
    return LeadingInteger<std::int32_t>(text);
}

std::int64_t StringToInt64(const PtString& text) {
    return LeadingInteger<std::int64_t>(text.Utf8());
}

std::optional<std::uint32_t> ParseNumber32(const PtString& text) {
    const std::string& digits = text.Utf8();
    std::uint32_t number = 0;
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Besides trailing characters this rejects blanks and signs in front, which from_chars does
    // not take for an unsigned number.
    if (read.ec != std::errc() || read.ptr != digits.data() + digits.size()) return std::nullopt;
    return number;
}

std::pair<bool, PtString> NumberOrder(const PtString& text) {
    const std::string_view digits = text.Utf8();
    if (!std::ranges::all_of(digits, IsDigit)) return {true, text};
    // Leading zeros go, so that the length tells the size: "007" gives "10000017" and "12" gives
    // "100000212", which sorts behind it as text.
    const std::string_view value = digits.substr(std::min(digits.find_first_not_of('0'), digits.size()));
    return {false, std::to_string(1'000'000 + value.size()) + std::string(value)}; // the longer, the greater
}

} // namespace zerna
