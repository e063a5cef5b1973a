// Notices that a file was written, replaced or deleted, so that what was read from it can be kept until then.
#pragma once

#include "utilbox/path.h"

#include <array>
#include <cstdint>

inline namespace zerna {

class PLATFORM_API FileWatch {
public:
    explicit FileWatch(const Path& file)
        : m_file(file) {}

    const Path& File() const { return m_file; }
    // Since the last question; the first time, whether there is a file.
    bool HasChanged();

private:
    // Node, size, and seconds and nanoseconds of the last change; zeros for a missing file.
    using State = std::array<std::int64_t, 4>;

    Path m_file;
    State m_seen{};
};

} // namespace zerna
