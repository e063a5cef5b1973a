/*
 * Turns dates into column text and back. The constructor pads year, month and day with zeros to a
 * minimum width; Parse takes the usual ten characters by position and reads other lengths number
 * by number.
 */
#include "objectdb/columntype.h"

#include <cstdlib>

inline namespace zerna {

DateText::DateText(PtDate date) {
    if (date == PtDate(0)) return;
    const auto put = [this](int number, int digits) {
        // Fills its digits from the last to the first, so 5 in two digits becomes "05".
        for (int i = digits; i > 0; --i, number /= 10)
            text[length + static_cast<std::size_t>(i) - 1] = static_cast<char>('0' + number % 10);
        length += static_cast<std::size_t>(digits);
    };
    if (date.m_sJahr < 0) text[length++] = '-';
    const int year = std::abs(date.m_sJahr);
    put(year, year > 9999 ? 5 : 4);
    text[length++] = '-';
    put(date.m_bMonat, 2 + (date.m_bMonat > 99));
    text[length++] = '-';
    put(date.m_bTag, 2 + (date.m_bTag > 99));
}

PtDate DateText::Parse(std::string_view text) {
    if (text.empty()) return PtDate(0);
    if (text.size() == 10 && text[4] == '-' && text[7] == '-') { // nearly all
        const auto digits = [&](std::size_t at) { return (text[at] - '0') * 10 + text[at + 1] - '0'; };
        return {digits(0) * 100 + digits(2), digits(5), digits(8)};
    }
    int parts[3] = {};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int& part : parts) {
        const auto [behind, error] = std::from_chars(at, end, part);
        if (error != std::errc()) break;
        // Steps over the separator, which from_chars would otherwise take as the minus sign of the
        // next number.
        at = behind + (behind != end);
    }
    return {parts[0], parts[1], parts[2]};
}

} // namespace zerna
