// Texts at the edge of the system: files that people exchange are Windows-1252 or OEM, inside everything is
// UTF-8.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <optional>
#include <string>
#include <string_view>

inline namespace zerna {

// Some programs open a UTF-8 text with it.
inline constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

// UTF-8 when the bytes open with its mark or all of them are valid, else Windows-1252. The rule looks at the
// whole text: give it a whole file, not its lines.
PLATFORM_API PtString FromFile(std::string_view bytes);
// For who has decided what they are, and reads them in pieces.
PLATFORM_API bool IsUtf8(std::string_view bytes);
PLATFORM_API PtString FromUtf8(std::string_view bytes);
PLATFORM_API PtString FromWindows(std::string_view bytes);
// The whole content of a file: Windows-1252, and UTF-8 with its mark where that lacks a character.
PLATFORM_API std::string ToFile(const PtString& text);
// None where a character is missing there.
PLATFORM_API std::optional<std::string> ToWindows(const PtString& text);
// Code page 850. What it lacks is written as "?".
PLATFORM_API PtString FromOem(std::string_view bytes);
PLATFORM_API std::string ToOem(const PtString& text);

} // namespace zerna
