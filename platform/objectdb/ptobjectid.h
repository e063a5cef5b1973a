// Who a record is, for as long as it lives: a number that its file never gives again, and the file's number.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>

inline namespace zerna {

struct PtObjectId {
    std::int32_t id = 0;
    std::int16_t base = 0;

    auto operator<=>(const PtObjectId&) const = default;
};

} // namespace zerna

template<> struct std::hash<PtObjectId> {
    std::size_t operator()(const PtObjectId& id) const noexcept {
        return static_cast<std::size_t>(id.id) + (static_cast<std::size_t>(id.base) << 32);
    }
};
