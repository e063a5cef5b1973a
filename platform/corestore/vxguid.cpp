/*
 * Generates identifiers and writes them in two forms. Digits and FromDigits are a pair for
 * storage: each byte takes two digits, and the null identifier travels as an empty text. Text is
 * for display and drops leading zeros.
 */
#include "corestore/vxguid.h"

#include <algorithm>
#include <charconv>
#include <random>

inline namespace zerna {

namespace {

constexpr char HexDigits[] = "0123456789ABCDEF";

std::string Hex(std::uint32_t number) {
    std::string digits;
    // The loop does not run for 0, which therefore needs its own "0" below.
    for (; number; number >>= 4) digits.insert(digits.begin(), HexDigits[number & 15]);
    return digits.empty() ? "0" : digits;
}

} // namespace

VxGUID VxGUID::New() {
    std::random_device random;
    VxGUID guid;
    std::generate(guid.m_bytes.begin(), guid.m_bytes.end(),
                  [&] { return static_cast<std::uint8_t>(random()); });
    return guid;
}

PtString VxGUID::Text() const {
    const auto number = [this](std::size_t first, std::size_t count) {
        std::uint32_t value = 0;
        // Goes from the last byte down, so the first is the lowest: 01 02 03 04 gives 0x04030201,
        // written "4030201".
        for (std::size_t i = count; i-- > 0;) value = value << 8 | m_bytes[first + i];
        return value;
    };
    const std::uint32_t upper = number(8, 4);
    return Hex(number(0, 4)) + "-" + Hex(number(4, 2)) + "-" + Hex(number(6, 2)) + "-" +
           (upper ? Hex(upper) : "") + Hex(number(12, 4));
}

std::string VxGUID::Digits() const {
    std::string digits;
    if (IsNull()) return digits;
    for (const std::uint8_t byte : m_bytes) {
        digits += HexDigits[byte >> 4];
        digits += HexDigits[byte & 15];
    }
    return digits;
}

VxGUID VxGUID::FromDigits(std::string_view digits) {
    VxGUID guid;
    // Any other length, the empty text included, gives the null identifier.
    if (digits.size() != 2 * guid.m_bytes.size()) return guid;
    for (std::uint8_t& byte : guid.m_bytes) {
        std::from_chars(digits.data(), digits.data() + 2, byte, 16);
        digits.remove_prefix(2);
    }
    return guid;
}

} // namespace zerna
