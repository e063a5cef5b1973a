// The only source of "today" and "now".
#pragma once

#include "utilbox/export.h"
#include "utilbox/port.h"
#include "utilbox/ptdate.h"
#include "utilbox/pttime.h"

inline namespace zerna {

struct Moment {
    PtDate datum;
    PtTime zeit;
};

class Clock;
template<> PLATFORM_API Port<Clock>* Port<Clock>::s_newest;

class PLATFORM_API Clock : public Port<Clock> {
public:
    static Moment Now();

protected:
    virtual Moment Read() const = 0;
};

// Stands still at a date for as long as it lives.
class PLATFORM_API FixedClock : public Clock {
public:
    explicit FixedClock(PtDate datum, PtTime zeit = {12, 0, 0})
        : m_moment{datum, zeit} {}

    void Set(PtDate datum, PtTime zeit = {12, 0, 0}) { m_moment = {datum, zeit}; }

private:
    Moment Read() const override { return m_moment; }

    Moment m_moment;
};

} // namespace zerna
