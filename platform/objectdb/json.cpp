/*
 * Writes JSON into a caller's string and reads it from the front without building a tree. The
 * writer keeps no state but the text itself. The reader cuts off what it has read: after `Enter`,
 * `Next` must come before each element, the first included, then `Key` in an object, then `Value`,
 * `Skip` or another `Enter`. `Value` keeps the text, which `Int`, `Real` and `Bytes` convert.
 * Broken text only sets a flag, so callers ask `IsBroken` at the end.
 */
#include "objectdb/json.h"

#include <charconv>
#include <cmath>

inline namespace zerna {

// The last character tells whether a comma is due: after `[1` it is, after `[` or `"a":` not. So
// the string must hold nothing else before the JSON. Texts can't mislead, as they end with their
// quote.
void JsonWriter::Separate() {
    if (!m_out.empty() && m_out.back() != '[' && m_out.back() != '{' && m_out.back() != ':') m_out += ',';
}

void JsonWriter::Begin(char bracket) {
    Separate();
    m_out += bracket;
}

void JsonWriter::End(char bracket) {
    m_out += bracket;
}

void JsonWriter::Key(std::string_view name) {
    Put(name);
    m_out += ':';
}

void JsonWriter::PutNull() {
    Separate();
    m_out += "null";
}

namespace {

// The longest double takes 24 characters, so the room suffices. This shortest form reads back as
// the same number.
template<class N> void AppendNumber(std::string& out, N number) {
    char digits[32];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}

// Appends the character as UTF-8: 0x20AC becomes E2 82 AC.
void AppendCharacter(std::string& out, char32_t code) {
    if (code < 0x80) {
        out += static_cast<char>(code);
        return;
    }
    if (code < 0x800) {
        out += static_cast<char>(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            out += static_cast<char>(0xE0 | code >> 12);
        } else {
            out += static_cast<char>(0xF0 | code >> 18);
            out += static_cast<char>(0x80 | (code >> 12 & 0x3F));
        }
        out += static_cast<char>(0x80 | (code >> 6 & 0x3F));
    }
    out += static_cast<char>(0x80 | (code & 0x3F));
}

} // namespace

void JsonWriter::Put(std::int64_t value) {
    Separate();
    AppendNumber(m_out, value);
}

void JsonWriter::Put(double value) {
    // JSON knows neither infinity nor NaN; `Real` later gives 0 for the null.
    if (!std::isfinite(value)) return PutNull();
    Separate();
    AppendNumber(m_out, value);
}

void JsonWriter::Put(std::string_view text) {
    static constexpr char hex[] = "0123456789abcdef";
    Separate();
    m_out += '"';
    for (const char c : text) {
        if (c == '"' || c == '\\') {
            m_out += '\\';
            m_out += c;
        } else if (c == '\n') {
            // Bytes from 0x80 on may be negative as `char`; without the cast they would be escaped
            // as control characters.
            m_out += "\\n";
        } else if (static_cast<unsigned char>(c) < 0x20) {
            m_out += "\\u00";
            m_out += hex[c >> 4];
            m_out += hex[c & 15];
        } else {
            m_out += c;
        }
    }
    m_out += '"';
}

// Byte E9 is written as C3 A9, so any bytes give valid UTF-8.
void JsonWriter::PutBytes(std::string_view bytes) {
    std::string text;
    for (const char byte : bytes) AppendCharacter(text, static_cast<unsigned char>(byte));
    Put(text);
}

void JsonReader::SkipBlanks() {
    while (!m_rest.empty() && std::string_view(" \t\r\n").find(m_rest.front()) != std::string_view::npos)
        m_rest.remove_prefix(1);
}

bool JsonReader::Enter(char bracket) {
    SkipBlanks();
    if (!m_rest.starts_with(bracket)) return false;
    m_rest.remove_prefix(1);
    return true;
}

bool JsonReader::Next() {
    SkipBlanks();
    if (m_rest.starts_with(',')) {
        m_rest.remove_prefix(1);
        SkipBlanks();
    }
    // The closing bracket is missing.
    if (m_rest.empty()) {
        m_broken = true;
        return false;
    }
    if (m_rest.front() != ']' && m_rest.front() != '}') return true;
    m_rest.remove_prefix(1);
    return false;
}

// Needs `Next` before it, which skips the blanks: `String` wants the quote at once.
std::string JsonReader::Key() {
    std::string key = String();
    SkipBlanks();
    if (m_rest.starts_with(':')) m_rest.remove_prefix(1);
    return key;
}

void JsonReader::Value() {
    SkipBlanks();
    if (m_rest.starts_with('"')) {
        m_value = String();
        m_kind = '"';
        return;
    }
    const std::size_t end = m_rest.find_first_of(",]} \t\r\n");
    m_value = m_rest.substr(0, end);
    // `substr` would throw for `npos`.
    m_rest = end == std::string_view::npos ? std::string_view() : m_rest.substr(end);
    m_kind = m_value.empty() || m_value == "null" ? 'n' : '0';
    if (m_kind == 'n') m_value.clear();
}

void JsonReader::Skip() {
    constexpr int deepest = 100;
    for (const char bracket : {'[', '{'}) {
        if (!Enter(bracket)) continue;
        // Bounds the recursion, and so the stack. `Break` empties the rest, so `Next` ends each
        // outer loop too.
        if (m_depth == deepest) return Break();
        ++m_depth;
        while (Next()) {
            if (bracket == '{') Key();
            Skip();
        }
        --m_depth;
        return;
    }
    Value();
}

std::string JsonReader::String() {
    std::string text;
    if (!m_rest.starts_with('"')) {
        Break();
        return text;
    }
    m_rest.remove_prefix(1);
    const auto take = [&] {
        const char c = m_rest.front();
        m_rest.remove_prefix(1);
        return c;
    };
    const auto unit = [&] {
        std::uint32_t code = 0;
        const std::string_view digits = m_rest.substr(0, 4);
        std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
        m_rest.remove_prefix(digits.size());
        return static_cast<char32_t>(code);
    };
    while (!m_rest.empty()) {
        const char c = take();
        if (c == '"') return text;
        if (c != '\\' || m_rest.empty()) {
            text += c;
            continue;
        }
        static constexpr std::string_view names = "bfnrt", characters = "\b\f\n\r\t";
        const char escaped = take();
        if (escaped == 'u') {
            char32_t code = unit();
            if (code >= 0xD800 && code < 0xDC00 && m_rest.starts_with("\\u")) {
                m_rest.remove_prefix(2);
                code = 0x10000 + ((code - 0xD800) << 10) + (unit() - 0xDC00);
            }
            AppendCharacter(text, code);
        } else if (const std::size_t name = names.find(escaped); name != std::string_view::npos) {
            // Both lists have the same order: `n` is at 2, and so is the line feed.
            text += characters[name];
        } else {
            text += escaped;
        }
    }
    m_broken = true;
    return text;
}

// Stays 0 for null, for text without a leading number and for one too large; 2.5 gives 2.
std::int64_t JsonReader::Int() const {
    std::int64_t value = 0;
    std::from_chars(m_value.data(), m_value.data() + m_value.size(), value);
    return value;
}

double JsonReader::Real() const {
    double value = 0;
    std::from_chars(m_value.data(), m_value.data() + m_value.size(), value);
    return value;
}

std::string JsonReader::Bytes() const {
    std::string bytes;
    for (std::size_t i = 0; i < m_value.size(); ++i) {
        const auto c = static_cast<unsigned char>(m_value[i]);
        // Undoes `PutBytes`: C3 A9 gives 3 << 6 | 0x29 = E9. A last byte without a successor is
        // kept as it is, so nothing is read past the end.
        if (c < 0x80 || i + 1 == m_value.size())
            bytes += static_cast<char>(c);
        else
            bytes += static_cast<char>((c & 0x03) << 6 | (m_value[++i] & 0x3F));
    }
    return bytes;
}

} // namespace zerna
