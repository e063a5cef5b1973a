#include "utilbox/clock.h"

#include <ctime>

namespace {

class SystemClock : public Clock {
    Moment Read() const override {
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        return {{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday},
                {local.tm_hour, local.tm_min, local.tm_sec}};
    }
};

const SystemClock systemClock;
const Clock* current = &systemClock;

} // namespace

Moment Clock::Now() {
    return current->Read();
}

const Clock* Clock::Install(const Clock* clock) {
    const Clock* before = current;
    current = clock;
    return before;
}

FixedClock::FixedClock(PtDate datum, PtTime zeit)
    : m_moment{datum, zeit}
    , m_before(Install(this)) {}
FixedClock::~FixedClock() {
    Install(m_before);
}

PtDate PtDate::Today() {
    return Clock::Now().datum;
}
PtTime PtTime::Now() {
    return Clock::Now().zeit;
}
