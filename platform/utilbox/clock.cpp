/*
 * Gives the operating system's local time where no other Clock takes its place. Today and
 * PtTime::Now each read anew, so a date and time that belong together must come from one
 * Clock::Now.
 */
#include "utilbox/clock.h"

#include <ctime>

inline namespace zerna {

namespace {

class SystemClock : public Clock {
    Moment Read() const override {
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        // std::tm counts years from 1900 and months from 0, so 124 and 0 mean January 2024.
        return {{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday},
                {local.tm_hour, local.tm_min, local.tm_sec}};
    }
};

} // namespace

template<> Port<Clock>* Port<Clock>::s_newest = nullptr;

Moment Clock::Now() {
    return CurrentOr<SystemClock>().Read();
}

PtDate PtDate::Today() {
    return Clock::Now().datum;
}
PtTime PtTime::Now() {
    return Clock::Now().zeit;
}

} // namespace zerna
