/*
 * Converts between the bytes of files and UTF-8. Both code pages agree with ASCII below 0x80, so a
 * table holds just the upper 128 characters: FromCodePage looks a byte up by its place, and
 * ToCodePage searches for the character and makes the byte from the place. FromFile tests whether
 * the bytes are valid UTF-8 before it falls back to Windows-1252, while ToFile tries Windows-1252
 * first.
 */
#include "utilbox/edgetext.h"

#include "utilbox/characters.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>
#include <utf8proc.h>

inline namespace zerna {

namespace {

// The characters of the bytes from 0x80 on.
constexpr std::u16string_view windows = u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ"
                                        u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
                                        u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
                                        u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ";
constexpr std::u16string_view oem = u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
                                    u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
                                    u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
                                    u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0";
constexpr auto compose = static_cast<utf8proc_option_t>(UTF8PROC_STABLE | UTF8PROC_COMPOSE);
// A character too few or too many would shift all that follow it, and with too few the highest
// bytes would index past the end.
static_assert(windows.size() == 128 && oem.size() == 128);

PtString FromCodePage(std::string_view bytes, std::u16string_view upperHalf) {
    std::string text;
    text.reserve(bytes.size());
    for (const char byte : bytes) {
        const auto code = static_cast<unsigned char>(byte);
        // Bytes that Windows-1252 leaves undefined, such as 0x81, stand in its table as the
        // control character of the same value, so ToCodePage can give them back.
        AppendCharacter(text, code < 0x80 ? code : upperHalf[code - 0x80]);
    }
    return text;
}

// None where one character is missing there and nothing may take its place.
std::optional<std::string> ToCodePage(const PtString& text, std::u16string_view upperHalf,
                                      std::optional<char> missing) {
    std::string bytes;
    std::string_view rest = text.Utf8();
    bytes.reserve(rest.size());
    while (!rest.empty()) {
        // An invalid byte arrives as NoCharacter plus its value. No 16-bit entry of a table can
        // equal that, so it is treated as missing.
        const char32_t character = TakeCharacter(rest);
        // The size of the table means not found. "ä" is at place 100 in `windows` and becomes
        // 0xE4, and at place 4 in `oem`, where it becomes 0x84.
        const std::size_t place =
            std::find(upperHalf.begin(), upperHalf.end(), character) - upperHalf.begin();
        if (character < 0x80)
            bytes += static_cast<char>(character);
        else if (place < upperHalf.size())
            bytes += static_cast<char>(0x80 + place);
        else if (missing)
            bytes += *missing;
        else
            return std::nullopt;
    }
    return bytes;
}

// Some systems write "ä" as "a" and two dots; inside it is always one character.
PtString Composed(std::string_view text) {
    utf8proc_uint8_t* composed = nullptr;
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
    const utf8proc_ssize_t length =
        utf8proc_map(bytes, static_cast<utf8proc_ssize_t>(text.size()), &composed, compose);
    // utf8proc_map refuses invalid UTF-8 with a negative length and leaves nothing to free. The
    // text then stays as it came.
    if (length < 0) return text;
    // The result comes from malloc, so it has to go back through free.
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owner(composed, &std::free);
    return std::string_view(reinterpret_cast<const char*>(composed), static_cast<std::size_t>(length));
}

} // namespace

bool IsUtf8(std::string_view bytes) {
    while (!bytes.empty()) {
        if (TakeCharacter(bytes) >= NoCharacter) return false;
    }
    return true;
}

PtString FromUtf8(std::string_view bytes) {
    // They begin U+0300 to U+037F, where the common combining accents are: two dots are 0xCC 0x88.
    // Neither can be a later byte of a valid character, so the search doesn't hit inside one, and
    // texts without them are spared the composing.
    constexpr std::string_view beforeAccents = "\xCC\xCD"; // the first bytes of accents that stand apart
    return bytes.find_first_of(beforeAccents) == std::string_view::npos ? PtString(bytes) : Composed(bytes);
}

PtString FromWindows(std::string_view bytes) {
    return FromCodePage(bytes, windows);
}

PtString FromFile(std::string_view bytes) {
    if (bytes.starts_with(Utf8Mark)) bytes.remove_prefix(Utf8Mark.size());
    return IsUtf8(bytes) ? FromUtf8(bytes) : FromWindows(bytes);
}

std::optional<std::string> ToWindows(const PtString& text) {
    return ToCodePage(text, windows, std::nullopt);
}

std::string ToFile(const PtString& text) {
    // One character that Windows-1252 lacks changes the coding of the whole content, not just of
    // that character.
    const std::optional<std::string> bytes = ToWindows(text);
    return bytes ? *bytes : std::string(Utf8Mark) + text.Utf8();
}

PtString FromOem(std::string_view bytes) {
    return FromCodePage(bytes, oem);
}

std::string ToOem(const PtString& text) {
    // With a character to put in place of missing ones, ToCodePage doesn't reach its nullopt, so
    // there is a value to dereference.
    return *ToCodePage(text, oem, '?');
}

} // namespace zerna
