// The only source of "today" and "now".
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/pttime.h"

struct Moment {
    PtDate datum;
    PtTime zeit;
};

class PLATFORM_API Clock {
public:
    virtual ~Clock() = default;

    static Moment Now();

protected:
    virtual Moment Read() const = 0;
    // Puts a clock in place of the current one and answers the one that was there.
    static const Clock* Install(const Clock* clock);
};

// Stands still at a date for as long as it lives.
class PLATFORM_API FixedClock : public Clock {
public:
    explicit FixedClock(PtDate datum, PtTime zeit = {12, 0, 0});
    ~FixedClock() override;
    FixedClock(const FixedClock&) = delete;
    FixedClock& operator=(const FixedClock&) = delete;

    void Set(PtDate datum, PtTime zeit = {12, 0, 0}) { m_moment = {datum, zeit}; }

private:
    Moment Read() const override { return m_moment; }

    Moment m_moment;
    const Clock* m_before;
};
