/*
 * Carries the characters beyond ASCII that the header's inline functions pass on, with utf8proc to
 * decode, encode and change case. A byte that is not valid UTF-8 travels as NoCharacter plus its
 * value, and AppendOther turns it back into that byte, so taking a text apart and appending its
 * characters again keeps it as it was.
 */
#include "utilbox/characters.h"

#include <utf8proc.h>

inline namespace zerna {

char32_t TakeOther(std::string_view& text) {
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
    utf8proc_int32_t character = 0;
    const utf8proc_ssize_t length =
        utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size()), &character);
    if (length < 1) {
        // Just the one bad byte goes, because the next may begin a valid character. `bytes` still
        // points at it, since remove_prefix moves only the view: 0xE4 gives 0x1100E4.
        text.remove_prefix(1);
        return NoCharacter + *bytes;
    }
    text.remove_prefix(static_cast<std::size_t>(length));
    return static_cast<char32_t>(character);
}

void AppendOther(std::string& text, char32_t character) {
    if (character >= NoCharacter) {
        text += static_cast<char>(character - NoCharacter);
        return;
    }
    utf8proc_uint8_t bytes[4];
    const utf8proc_ssize_t length = utf8proc_encode_char(static_cast<utf8proc_int32_t>(character), bytes);
    text.append(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(length));
}

char32_t OtherLowerCase(char32_t character) {
    return static_cast<char32_t>(utf8proc_tolower(static_cast<utf8proc_int32_t>(character)));
}

char32_t UpperCase(char32_t character) {
    // Their capitals exist in no file that people exchange.
    if (character == U'ß' || character == U'µ') return character;
    return static_cast<char32_t>(utf8proc_toupper(static_cast<utf8proc_int32_t>(character)));
}

std::int32_t DisplayWidth(std::string_view text) {
    std::int32_t width = 0;
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        width += character >= NoCharacter ? 1 : utf8proc_charwidth(static_cast<utf8proc_int32_t>(character));
    }
    return width;
}

std::string Printable(std::string_view text) {
    std::string printable;
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        // From 0x7F to 0x9F lie DEL and the C1 controls, which terminals may obey like those below
        // the blank. A tab becomes a blank too.
        const bool steers = (character < ' ' && character != '\n') || (character >= 0x7F && character < 0xA0);
        AppendCharacter(printable, steers || character >= NoCharacter ? ' ' : character);
    }
    return printable;
}

} // namespace zerna
