/*
 * Turns dates, moments and numbers into finished texts. Each constructor here lets a helper of the
 * unnamed namespace build the text and passes it to the constructor for a PtString, so the object
 * counts as set even when the text is empty, as for the empty date. Month names come from the
 * tables below, chosen by the style, and not from a locale.
 */
#include "utilbox/strmfmt.h"

#include "utilbox/clock.h"
#include "utilbox/numbers.h"

#include <cmath>

inline namespace zerna {

namespace {

struct MonthNames {
    const char* monate[12];
    const char* periode;
};
constexpr MonthNames deutsch = {{"Januar", "Februar", "März", "April", "Mai", "Juni", "Juli", "August",
                                 "September", "Oktober", "November", "Dezember"},
                                "Periode"};
constexpr MonthNames deutschKurz = {
    {"Jan", "Feb", "Mrz", "Apr", "Mai", "Jun", "Jul", "Aug", "Sep", "Okt", "Nov", "Dez"}, "Periode"};
constexpr MonthNames englisch = {{"January", "February", "March", "April", "May", "June", "July", "August",
                                  "September", "October", "November", "December"},
                                 "Period"};
constexpr MonthNames englischKurz = {
    {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"}, "Period"};

// Pads with zeros on the left and never cuts: 5 in width 2 is "05", 123 stays "123".
std::string Digits(int number, std::size_t width) {
    const std::string digits = std::to_string(number);
    return digits.size() < width ? std::string(width - digits.size(), '0') + digits : digits;
}

std::string MonthAndYear(const PtDate& datum, const MonthNames& names) {
    const std::string jahr = ' ' + Digits(datum.m_sJahr, 4);
    if (datum.m_bMonat <= 12) return names.monate[datum.m_bMonat - 1] + jahr;
    // The inner parentheses make a string first; without them the character would be added to the
    // pointer names.periode.
    return names.periode + (' ' + std::to_string(datum.m_bMonat)) + jahr;
}

std::string DisplayedDate(const PtDate& datum, std::int32_t style) {
    if (datum.IsEmpty()) return {};
    const std::string jahr = Digits(datum.m_sJahr, 4);
    const std::string monat = Digits(datum.m_bMonat, 2);
    const std::string tag = Digits(datum.m_bTag, 2);
    // Has to come before the styles, because MonthAndYear takes month - 1 as its index.
    if (datum.m_bMonat == 0) return jahr;
    switch (style) {
    case 5:
    case 7:
        return monat + '.' + jahr;
    case 6:
    case 8:
        return monat + '.' + jahr.substr(jahr.size() - 2);
    case 9:
    case 10:
        return MonthAndYear(datum, deutschKurz);
    case 11:
        return MonthAndYear(datum, deutsch);
    case 40:
        return jahr + '-' + monat + '-' + tag;
    case 42:
        return MonthAndYear(datum, englisch);
    case 43:
        return MonthAndYear(datum, englischKurz);
    default:
        return tag + '.' + monat + '.' + jahr;
    }
}

std::string NumberText(double wert, NumberForm form, std::int32_t decimals) {
    if (!std::isfinite(wert)) return "***";
    std::string text = Fest(wert, decimals).Utf8();
    if (form == NumberForm::Plain) return text;

    // Without decimals there is no point, and the end of the text takes its place.
    const std::size_t point = std::min(text.find('.'), text.size());
    if (form != NumberForm::English && point < text.size()) text[point] = ',';
    if (form == NumberForm::File) return text;

    const char grouping = form == NumberForm::English ? ',' : '.';
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    // Goes from right to left, so that the places still to come don't shift: "1234567.50" becomes
    // "1234,567.50", then "1,234,567.50". Counting from behind the sign keeps "-123" from getting
    // a separator after its minus.
    for (std::size_t place = point; place > first + 3;) text.insert(place -= 3, 1, grouping);
    return text;
}

} // namespace

StrmFmt::StrmFmt(PtDate datum, std::int32_t style)
    : StrmFmt(PtString(DisplayedDate(datum, style))) {}

StrmFmt::StrmFmt(const Moment& moment)
    : StrmFmt(PtString(DisplayedDate(moment.datum, 2) + ' ' + Digits(moment.zeit.m_bStunde, 2) + ':' +
                       Digits(moment.zeit.m_bMinute, 2))) {}

StrmFmt::StrmFmt(double wert, NumberForm form, std::int32_t decimals)
    : StrmFmt(PtString(NumberText(wert, form, decimals))) {}

} // namespace zerna
