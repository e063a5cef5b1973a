/*
 * Reads and writes dates by going through a pattern in runs of the same letter: reading takes
 * digits off the front of the text for each run, writing appends them. Both work on the pattern in
 * lower case and ask HasSeparator whether the number of letters fixes the length of a part.
 * ReadDate only guesses the pattern from the shape of the text and leaves the rest to
 * ConvertStringToDate.
 */
#include "utilbox/textdate.h"

#include <algorithm>
#include <charconv>
#include <string_view>

inline namespace zerna {

namespace {

// How many digits the part took; 0 when it is missing or too great for its field.
template<class N> std::size_t TakePart(std::string_view& text, std::size_t longest, N& part) {
    // text.size() steps in when nothing but digits is left. Without any digit from_chars gets an
    // empty range and reports an error, which gives 0 like a number too great for N.
    const std::size_t digits = std::min({text.find_first_not_of("0123456789"), text.size(), longest});
    const auto read = std::from_chars(text.data(), text.data() + digits, part);
    text.remove_prefix(digits);
    return read.ec == std::errc() ? digits : 0;
}

std::size_t TakeYear(std::string_view& text, std::size_t longest, std::int16_t& jahr) {
    const std::size_t digits = TakePart(text, longest, jahr);
    // Goes by the digits written, not by the value: "70" is 2070 and "71" is 1971, but "0070"
    // stays 70.
    if (digits == 1 || digits == 2) jahr = static_cast<std::int16_t>(jahr + (jahr <= 70 ? 2000 : 1900));
    return digits;
}

bool HasSeparator(std::string_view pattern) {
    return pattern.find_first_not_of("jymtd") != std::string_view::npos;
}

bool Read(std::string_view text, std::string_view pattern, PtDate& date) {
    const bool separated = HasSeparator(pattern);
    while (!pattern.empty()) {
        const char letter = pattern.front();
        const std::size_t letters = std::min(pattern.find_first_not_of(letter), pattern.size());
        const std::size_t longest = separated ? text.size() : letters;
        // A run of separators keeps this value, so only a missing or unreadable part can end the
        // loop early.
        std::size_t taken = letters;
        if (letter == 'j' || letter == 'y')
            taken = TakeYear(text, longest, date.m_sJahr);
        else if (letter == 'm')
            taken = TakePart(text, longest, date.m_bMonat);
        else if (letter == 't' || letter == 'd')
            taken = TakePart(text, longest, date.m_bTag);
        else
            text.remove_prefix(std::min(letters, text.size()));
        if (taken == 0) return false;
        pattern.remove_prefix(letters);
    }
    return true;
}

} // namespace

Status ConvertStringToDate(const PtString& text, const PtString& pattern, PtDate& date) {
    date = PtDate(0);
    if (text.IsEmpty() || Read(text.Utf8(), pattern == "." ? "tt.mm.jjjj" : pattern.ToLower().Utf8(), date))
        return Status::Done;
    // Read may have filled some parts before it failed.
    date = PtDate(0);
    return Status::Failed;
}

PtString ConvertDateToString(const PtDate& date, const PtString& pattern) {
    const std::string written = pattern == "." ? "TT.MM.JJJJ" : pattern.Utf8();
    std::string letters = written;
    // Setting this one bit makes a capital letter small. The pattern as given is kept in written,
    // for the separators and for the case of the year.
    for (char& letter : letters) letter |= letter >= 'A' && letter <= 'Z' ? 'a' - 'A' : 0;
    const bool separated = HasSeparator(letters);
    std::string text;
    const auto add = [&](std::int32_t part, std::size_t digits) {
        const std::string number = std::to_string(part);
        text.append(digits - std::min(digits, number.size()), '0') += number;
    };
    for (std::size_t next = 0, place; place = next, place < letters.size();) {
        const char letter = letters[place];
        next = std::min(letters.find_first_not_of(letter, place), letters.size());
        // With separators only capitals shorten the year, without them small letters do, too: 5
        // March 2024 is "05.03.24" by "TT.MM.JJ", "05.03.2024" by "tt.mm.jj" and "050324" by
        // "ttmmjj".
        const bool isShort = next - place <= 2 && (!separated || written[place] != letter);
        if (letter == 'j' || letter == 'y')
            add(isShort ? date.m_sJahr % 100 : date.m_sJahr, isShort ? 2 : 4);
        else if (letter == 'm')
            add(date.m_bMonat, 2);
        else if (letter == 't' || letter == 'd')
            add(date.m_bTag, 2);
        else
            text.append(written, place, next - place);
    }
    return text;
}

PtDate ReadDate(const PtString& text) {
    const std::string& written = text.Utf8();
    const auto points = std::count(written.begin(), written.end(), '.');
    const char* pattern = points == 2 ? "TT.MM.JJJJ" : points == 1 ? "MM.JJJJ" : "JJJJ-MM-TT";
    // Four characters are the year alone, as StrmFmt writes a date with month 0.
    if (written.size() == 4) pattern = "JJJJ";
    PtDate date(0);
    return ConvertStringToDate(text, pattern, date).Ok() ? date : PtDate(0);
}

} // namespace zerna
