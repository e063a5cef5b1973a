// Sixteen random bytes that tell a batch, a scorecard line or a managed object from all others.
#pragma once

#include "objectdb/columntype.h"

#include <array>
#include <compare>
#include <cstdint>

inline namespace zerna {

class PLATFORM_API VxGUID {
public:
    VxGUID() = default;
    static VxGUID New();
    // Reads what Digits wrote.
    static VxGUID FromDigits(std::string_view digits);

    bool IsNull() const { return *this == VxGUID(); }
    // The form that links and file names carry: numbers without leading zeros, which cannot be read back.
    PtString Text() const;
    // All bytes in their order, as two digits each; empty for none.
    std::string Digits() const;

    auto operator<=>(const VxGUID&) const = default;

private:
    std::array<std::uint8_t, 16> m_bytes{};
};

template<> struct ColumnType<VxGUID> {
    static constexpr const char* Sql = "TEXT";
    static void Write(auto&& to, const VxGUID& guid) { to.Put(std::string_view(guid.Digits())); }
    static void Read(const auto& from, VxGUID& guid) { guid = VxGUID::FromDigits(from.Text()); }
};

} // namespace zerna
