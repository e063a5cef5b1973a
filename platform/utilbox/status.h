// How an operation ended. 0 is success, and a failure is never 0.
#pragma once

#include <cstdint>

inline namespace zerna {

class [[nodiscard]] Status {
public:
    enum Code : std::int32_t {
        Done = 0,
        Failed = -1,       // refused or impossible
        NotFound = -2004,  // no record under this key
        EndOfSet = -2005,  // position past either end
        Gone = -2017,      // the reference leads to a record that no longer exists
        Locked = -2101,    // another login holds a lock, or has been writing for too long
        Duplicate = -2102, // a unique key exists already
        Doomed = -2103,    // the unit of work failed before; nothing more is written
        Storage = -2104,   // disk full, no access, damaged file, file of a newer version
        Stopped = -2105,   // the user ended the run; nothing of it was kept
    };

    constexpr Status(std::int32_t code = Done)
        : m_code(code) {}
    constexpr operator std::int32_t() const { return m_code; }

    constexpr bool Ok() const { return m_code == Done; }
    constexpr bool IsEnd() const { return m_code == NotFound || m_code == EndOfSet; }
    // Also knows the codes that older programs give for a reference whose record is missing.
    constexpr bool IsGone() const {
        switch (m_code) {
        case Gone:
        case 2017:
        case -2023:
        case 2201:
        case -2201:
        case 2090:
        case -2090:
        case 2021:
        case -2021:
        case -2611:
            return true;
        default:
            return false;
        }
    }

    // Keeps the first failure, so that a chain of steps reports what went wrong first.
    constexpr Status& operator|=(Status next) {
        if (Ok()) m_code = next.m_code;
        return *this;
    }

private:
    std::int32_t m_code;
};

} // namespace zerna
