// One character of a UTF-8 text at a time: the only place that knows how they are coded and what their other
// case is.
#pragma once

#include "utilbox/export.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

inline namespace zerna {

inline bool BeginsCharacter(char byte) {
    return (byte & 0xC0) != 0x80;
}

// Without blanks, tabs and line ends at both ends.
inline std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view blank = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(blank), text.size()));
    return text.substr(0, text.find_last_not_of(blank) + 1);
}

// A byte that is no UTF-8 counts as a character of its own, with this plus its value as code.
inline constexpr char32_t NoCharacter = 0x110000;

// Takes the first character off a text that is not empty.
char32_t TakeOther(std::string_view& text);
inline char32_t TakeCharacter(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text.front());
    if (first >= 0x80) return TakeOther(text);
    text.remove_prefix(1);
    return first;
}
void AppendOther(std::string& text, char32_t character);
inline void AppendCharacter(std::string& text, char32_t character) {
    if (character >= 0x80) return AppendOther(text, character);
    text += static_cast<char>(character);
}

char32_t OtherLowerCase(char32_t character);
inline char32_t LowerCase(char32_t character) {
    if (character >= 0x80) return OtherLowerCase(character);
    return character >= 'A' && character <= 'Z' ? character + ('a' - 'A') : character;
}
char32_t UpperCase(char32_t character);

// What a terminal may be given of a text that came from outside: control characters, which steer it, become
// blanks. Lines stay lines.
PLATFORM_API std::string Printable(std::string_view text);

// The columns that a text takes on a terminal: two for a wide character, none for an accent of its own.
PLATFORM_API std::int32_t DisplayWidth(std::string_view text);

} // namespace zerna
