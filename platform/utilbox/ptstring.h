// UTF-8 text. Lengths, positions, cuts and widths count characters.
#pragma once

#include "utilbox/export.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

inline namespace zerna {

enum class TextMode {
    Exact,
    IgnoreCase,
    German, // orders like CompareGerman; texts are equal when they are exactly equal
};

// German order: letters without case and accent first (ä like a, ß like ss), digits before letters; then the
// plain letter before the umlaut, lower case before upper case, and last the bytes.
PLATFORM_API int CompareGerman(std::string_view a, std::string_view b);
// Whether the whole text fits the pattern: "*" is any run, "?" one character; "BÜRO*" finds "Büro", not
// "Buro".
PLATFORM_API bool MatchesPattern(std::string_view text, std::string_view pattern);

class PLATFORM_API PtString {
public:
    PtString() = default;
    PtString(const char* text)
        : m_text(text ? text : "") {}
    PtString(std::string_view text)
        : m_text(text) {}
    PtString(std::string text)
        : m_text(std::move(text)) {}
    // Plain decimal digits, also for std::uint8_t.
    template<std::integral N>
    PtString(N number)
        : m_text(std::to_string(+number)) {}
    // A character would become the digits of its code; a text of one character is meant.
    PtString(char) = delete;
    // The shortest text that reads back the same: decimal point, no exponent, whole numbers without decimals.
    PtString(double number);

    // Keeps its memory where the text fits in.
    void Assign(std::string_view text) { m_text = text; }

    const std::string& Utf8() const { return m_text; }
    bool IsEmpty() const { return m_text.empty(); }
    std::int32_t Length() const;

    // Exact, byte for byte.
    bool operator==(const PtString& other) const { return m_text == other.m_text; }
    friend bool operator<(const PtString& a, const PtString& b) {
        return CompareGerman(a.m_text, b.m_text) < 0;
    }
    // Below 0, 0 or above 0. Compares only the first `length` characters, -1 all.
    int Compare(const PtString& other, std::int32_t length = -1, TextMode mode = TextMode::Exact) const;

    PtString& operator+=(const PtString& other) {
        m_text += other.m_text;
        return *this;
    }
    friend PtString operator+(PtString a, const PtString& b) { return std::move(a += b); }

    // What lies outside the text is left out.
    PtString Left(std::int32_t count) const { return Mid(0, count < 0 ? 0 : count); }
    PtString Right(std::int32_t count) const;
    PtString Mid(std::int32_t from, std::int32_t count = -1) const;
    // The character at a position; empty outside the text.
    PtString At(std::int32_t position) const { return position < 0 ? PtString() : Mid(position, 1); }

    // The position, or -1.
    std::int32_t Find(const PtString& part, std::int32_t from = 0, TextMode mode = TextMode::Exact) const;
    bool Contains(const PtString& part, TextMode mode = TextMode::Exact) const {
        return Find(part, 0, mode) >= 0;
    }
    bool StartsWith(const PtString& part, TextMode mode = TextMode::Exact) const {
        return Compare(part, part.Length(), mode) == 0;
    }
    bool EndsWith(const PtString& part, TextMode mode = TextMode::Exact) const {
        return Right(part.Length()).Compare(part, -1, mode) == 0;
    }
    bool Matches(const PtString& pattern) const { return MatchesPattern(m_text, pattern.m_text); }

    // All places; answers how many there were.
    std::int32_t Replace(const PtString& from, const PtString& to);
    std::int32_t Remove(const PtString& part) { return Replace(part, {}); }

    // Without blanks, tabs and line ends at both ends.
    PtString Trim() const;
    PtString ToLower() const;
    PtString ToUpper() const;
    PtString UpperFirst() const { return Left(1).ToUpper() + Mid(1); }

    // Keeps empty fields; a text without separator is one field.
    std::vector<PtString> Split(char separator) const;
    // The digits, sign and point behind the marker ("KSt="); none without marker.
    std::optional<PtString> NumberAfter(const PtString& marker) const;

    // The leading number, 0 without one.
    std::int32_t ToInt() const;
    std::int64_t ToInt64() const;
    double ToDouble() const;

    // Texts are UTF-8 whatever code set and language a caller says they were written in.
    void SetCodeSetCode(std::int32_t) {}

    friend PLATFORM_API std::ostream& operator<<(std::ostream& stream, const PtString& text);

private:
    std::string m_text;
};

} // namespace zerna

// By the exact bytes, as ==.
template<> struct std::hash<PtString> {
    std::size_t operator()(const PtString& text) const { return std::hash<std::string>()(text.Utf8()); }
};
