// UTF-8 text. Lengths, positions, cuts and widths count characters.
#pragma once

#include "utilbox/export.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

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

    const std::string& Utf8() const { return m_text; }
    bool IsEmpty() const { return m_text.empty(); }

    // Exact, byte for byte.
    bool operator==(const PtString& other) const { return m_text == other.m_text; }

private:
    std::string m_text;
};
