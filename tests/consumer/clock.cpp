// A class of the host's own, named and made like one of the system's.
#include <cstdlib>

struct Moment {
    int ticks;
};

class Clock {
public:
    static Moment Now();
    virtual ~Clock();
};

Clock::~Clock() = default;

// Nobody but the host may come here.
Moment Clock::Now() {
    static bool isCalled = false;
    if (isCalled) std::abort();
    isCalled = true;
    return {42};
}

int Ticks() {
    return Clock::Now().ticks;
}
