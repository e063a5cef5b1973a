// One character of a UTF-8 text at a time: the only place that knows how they are coded and what their other
// case is.
#pragma once

#include <string>
#include <string_view>

// Takes the first character off a text that is not empty. A byte that is no UTF-8 comes out as a code above
// all characters.
char32_t TakeOther(std::string_view& text);
inline char32_t TakeCharacter(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text.front());
    if (first >= 0x80) return TakeOther(text);
    text.remove_prefix(1);
    return first;
}
void AppendCharacter(std::string& text, char32_t character);

char32_t OtherLowerCase(char32_t character);
inline char32_t LowerCase(char32_t character) {
    if (character >= 0x80) return OtherLowerCase(character);
    return character >= 'A' && character <= 'Z' ? character + ('a' - 'A') : character;
}
char32_t UpperCase(char32_t character);
