#include "utilbox/numbers.h"

#include "utilbox/rounding.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// From the first digit or "-" on.
std::string_view WithoutLead(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    if (text.starts_with('+')) text.remove_prefix(1);
    return text;
}

template<class N> N LeadingInteger(std::string_view text) {
    text = WithoutLead(text);
    N number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.front() == '-' ? std::numeric_limits<N>::min() : std::numeric_limits<N>::max();
}

// Without exponent, for which every double has room.
template<class... Precision> PtString Written(double wert, Precision... decimals) {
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
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

double ConvertATOF(const PtString& text) {
    std::string_view number = WithoutLead(text.Utf8());
    number = number.substr(0, number.find_first_not_of("-0123456789.,"));
    const std::size_t decimalSign = number.find_last_of(",.");
    if (decimalSign == std::string_view::npos) return AtofC(number);
    std::string plain(number.substr(0, decimalSign));
    std::erase_if(plain, [](char c) { return c == ',' || c == '.'; });
    return AtofC(plain.append(".").append(number.substr(decimalSign + 1)));
}

PtString ConvertFTOA(double wert) {
    return wert == 0 ? "0" : Written(wert); // also for -0
}

PtString Fest(double wert, std::int32_t decimals) {
    decimals = std::clamp(decimals, 0, 15);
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
    if (read.ec != std::errc() || read.ptr != digits.data() + digits.size()) return std::nullopt;
    return number;
}
