// Who a record is, for as long as it lives: a number that its file never gives again, and that of the file.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>

inline namespace zerna {

struct PtObjectId {
    std::int32_t id = 0;
    std::int32_t base = 0; // PtBase::Number

    // The file's number as it is stored, which other programs know, too.
    std::int16_t File() const { return static_cast<std::int16_t>(base); }

    auto operator<=>(const PtObjectId&) const = default;
};

} // namespace zerna

template<> struct std::hash<PtObjectId> {
    std::size_t operator()(const PtObjectId& id) const noexcept {
        return static_cast<std::size_t>(id.id) + (static_cast<std::size_t>(id.base) << 32);
    }
};
