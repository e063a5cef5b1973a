/*
 * Works on the UTF-8 bytes in m_text while callers count characters. Positions and counts coming
 * in are turned into byte offsets by BytesOf, and byte offsets going out into positions by
 * CountCharacters, each by walking the text. Case is handled character by character, through
 * decoding, converting and encoding again. Pattern matching stands apart from the class and works
 * on views, without copying the text.
 */
#include "utilbox/ptstring.h"

#include "utilbox/characters.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <ostream>

inline namespace zerna {

namespace {

// Counts only the bytes that begin a character, so "Büro" with its five bytes gives 4.
std::int32_t CountCharacters(std::string_view text) {
    return static_cast<std::int32_t>(std::count_if(text.begin(), text.end(), BeginsCharacter));
}

// How many bytes the first `count` characters take; all when there are fewer.
std::size_t BytesOf(std::string_view text, std::int32_t count) {
    std::size_t end = 0;
    // Stops at the first byte of the character after the last one wanted. For "Büro" and 2 it
    // passes "B" and both bytes of "ü" and stops at "r" with 3. A count of 0 or below gives 0, so
    // Mid with a negative start begins at the front.
    for (; end < text.size(); ++end)
        if (BeginsCharacter(text[end]) && count-- <= 0) break;
    return end;
}

std::string_view Start(std::string_view text, std::int32_t count) {
    return count < 0 ? text : text.substr(0, BytesOf(text, count));
}

int CompareIgnoringCase(std::string_view a, std::string_view b) {
    while (!a.empty() && !b.empty()) {
        const char32_t left = LowerCase(TakeCharacter(a));
        const char32_t right = LowerCase(TakeCharacter(b));
        if (left != right) return left < right ? -1 : 1;
    }
    // When one text is the beginning of the other, the shorter stands first; both used up gives 0.
    return static_cast<int>(b.empty()) - static_cast<int>(a.empty());
}

PtString Converted(std::string_view text, char32_t (*convert)(char32_t)) {
    std::string converted;
    converted.reserve(text.size());
    while (!text.empty()) AppendCharacter(converted, convert(TakeCharacter(text)));
    return converted;
}

} // namespace

PtString::PtString(double number)
    : PtString(ConvertFTOA(number)) {}

std::int32_t PtString::Length() const {
    return CountCharacters(m_text);
}

int PtString::Compare(const PtString& other, std::int32_t length, TextMode mode) const {
    const std::string_view a = Start(m_text, length);
    const std::string_view b = Start(other.m_text, length);
    switch (mode) {
    case TextMode::IgnoreCase:
        return CompareIgnoringCase(a, b);
    case TextMode::German:
        return CompareGerman(a, b);
    default:
        return a.compare(b);
    }
}

PtString PtString::Right(std::int32_t count) const {
    // Becomes a start position: the last 2 of "Büro" begin at 4 - 2 = 2. A count beyond the length
    // starts at 0 and gives the whole text.
    return Mid(std::max(Length() - std::max(count, 0), 0));
}

PtString PtString::Mid(std::int32_t from, std::int32_t count) const {
    const std::string_view text = m_text;
    return Start(text.substr(BytesOf(text, from)), count);
}

std::int32_t PtString::Find(const PtString& part, std::int32_t from, TextMode mode) const {
    // The position also holds for the original, because the conversion makes exactly one character
    // of each, even where its number of bytes changes.
    if (mode == TextMode::IgnoreCase) return ToLower().Find(part.ToLower(), from);
    const std::size_t found = m_text.find(part.m_text, BytesOf(m_text, from));
    if (found == std::string::npos) return -1;
    return CountCharacters(std::string_view(m_text).substr(0, found));
}

std::int32_t PtString::Replace(const PtString& from, const PtString& to) {
    // An empty text would be found at the same place again and again, and the loop would never
    // end.
    if (from.IsEmpty()) return 0;
    std::int32_t places = 0;
    std::string replaced;
    std::size_t end = 0;
    for (std::size_t found; (found = m_text.find(from.m_text, end)) != std::string::npos; ++places) {
        // Builds a separate text, so what was put in is not searched again.
        replaced.append(m_text, end, found - end).append(to.m_text);
        end = found + from.m_text.size();
    }
    if (places > 0) m_text = std::move(replaced.append(m_text, end));
    return places;
}

PtString PtString::Trim() const {
    return Trimmed(m_text);
}

PtString PtString::ToLower() const {
    return Converted(m_text, LowerCase);
}

PtString PtString::ToUpper() const {
    return Converted(m_text, UpperCase);
}

std::vector<PtString> PtString::Split(char separator) const {
    std::vector<PtString> fields;
    std::string_view rest = m_text;
    // Each separator ends a field: "a;;b" gives "a", "" and "b", and an empty text gives one empty
    // field.
    for (std::size_t end; (end = rest.find(separator)) != std::string_view::npos; rest.remove_prefix(end + 1))
        fields.emplace_back(rest.substr(0, end));
    fields.emplace_back(rest);
    return fields;
}

std::optional<PtString> PtString::NumberAfter(const PtString& marker) const {
    const std::size_t found = m_text.find(marker.m_text);
    if (found == std::string::npos) return std::nullopt;
    const std::string_view rest = std::string_view(m_text).substr(found + marker.m_text.size());
    // Reads behind the first marker only, and stops at the first other character: "12-3;7" gives
    // "12-3". A marker with nothing fitting behind it gives an empty text, not nullopt.
    return PtString(rest.substr(0, rest.find_first_not_of("0123456789+-.")));
}

std::int32_t PtString::ToInt() const {
    // The leading colons reach the free function, which the member of the same name hides here.
    return ::ToInt(m_text);
}

std::int64_t PtString::ToInt64() const {
    return StringToInt64(*this);
}

double PtString::ToDouble() const {
    return AtofC(m_text);
}

std::ostream& operator<<(std::ostream& stream, const PtString& text) {
    return stream << text.m_text;
}

// Goes on to where the text may fit. Lists of a million texts are searched, and most of their characters need
// no decoding.
static void PassUnlike(std::string_view& text, std::string_view pattern) {
    // Needs a pattern that is not empty. The view is a copy, so the caller's pattern keeps this
    // character.
    const char32_t wanted = LowerCase(TakeCharacter(pattern));
    // A wildcard may fit at any place, so nothing can be passed over.
    if (wanted == '?' || wanted == '*') return;
    const auto isUnlike = [&](char byte) {
        const auto character = static_cast<unsigned char>(byte);
        // Bytes from 0x80 on belong to longer characters and end the skipping; the caller decodes
        // them.
        return character < 0x80 && LowerCase(character) != wanted;
    };
    while (!text.empty() && isUnlike(text.front())) text.remove_prefix(1);
}

bool MatchesPattern(std::string_view text, std::string_view pattern) {
    // Where to go on when the text no longer fits: the last "*" takes one character more.
    std::string_view textAtStar;
    std::string_view patternAtStar;
    bool star = false;
    // Only the last "*" is ever retried, since an earlier one that took the shortest run leaves
    // the most text for the rest. With "aab" and "*ab", the first "a" fits but the second is no
    // "b"; the star then takes one "a", and "ab" fits.
    while (true) {
        if (pattern.starts_with('*')) {
            pattern.remove_prefix(1);
            if (pattern.empty()) return true;
            star = true;
            PassUnlike(text, pattern);
            textAtStar = text;
            patternAtStar = pattern;
            continue;
        }
        if (text.empty() && pattern.empty()) return true;
        if (!text.empty() && !pattern.empty()) {
            const char32_t wanted = TakeCharacter(pattern);
            const char32_t found = TakeCharacter(text);
            if (wanted == '?' || LowerCase(wanted) == LowerCase(found)) continue;
        }
        // Without a star a mismatch is final; with one, the search ends when the star has no more
        // text to take.
        if (!star || textAtStar.empty()) return false;
        TakeCharacter(textAtStar);
        PassUnlike(textAtStar, patternAtStar);
        text = textAtStar;
        pattern = patternAtStar;
    }
}

} // namespace zerna
