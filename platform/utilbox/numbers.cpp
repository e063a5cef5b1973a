#include "utilbox/numbers.h"

#include "utilbox/rounding.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// From the number on, which keeps its "-" only.
std::string_view WithoutLead(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

template<class N> N LeadingInteger(std::string_view text) {
    text = WithoutLead(text);
    N number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.front() == '-' ? std::numeric_limits<N>::min() : std::numeric_limits<N>::max();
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
    std::string number = text.Utf8();
    const std::size_t sign = number.find_last_of(",.");
    if (sign == std::string::npos) return AtofC(number);
    number[sign] = '.';
    const auto integers = number.begin() + static_cast<std::ptrdiff_t>(sign);
    number.erase(std::remove_if(number.begin(), integers, [](char c) { return c == ',' || c == '.'; }),
                 integers);
    return AtofC(number);
}

PtString ConvertFTOA(double wert) {
    // Room for every double without exponent.
    char text[400];
    const double ohneVorzeichenNull = wert == 0 ? 0 : wert;
    const auto end =
        std::to_chars(text, text + sizeof text, ohneVorzeichenNull, std::chars_format::fixed).ptr;
    return std::string_view(text, end);
}

PtString Fest(double wert, std::int32_t decimals) {
    char text[400];
    const auto end = std::to_chars(text, text + sizeof text, GerundetAuf(wert, decimals),
                                   std::chars_format::fixed, decimals)
                         .ptr;
    return std::string_view(text, end);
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
