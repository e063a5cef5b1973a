// A number that tells texts apart, the same in every process: for who stores what something was made of, to
// see later whether that has changed.
#pragma once

#include <cstdint>
#include <string_view>

inline namespace zerna {

inline std::int64_t Fingerprint(std::string_view text) {
    std::uint64_t hash = 14695981039346656037u;
    for (const unsigned char c : text) hash = (hash ^ c) * 1099511628211u;
    return static_cast<std::int64_t>(hash);
}

} // namespace zerna
