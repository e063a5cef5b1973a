/*
 * Checks that today's date and the time come from the newest FixedClock still alive, and from the
 * real clock once none is left.
 */
#include "utilbox/clock.h"

#include <gtest/gtest.h>

#include <memory>

TEST(Clock, AFixedClockStandsStillUntilItsScopeEnds) {
    {
        FixedClock outer({2024, 2, 29});
        {
            FixedClock inner({2031, 12, 31}, {8, 30, 0});
            EXPECT_EQ(PtDate::Today(), PtDate(2031, 12, 31));
            EXPECT_EQ(PtTime::Now(), PtTime(8, 30, 0));
        }
        EXPECT_EQ(PtDate::Today(), PtDate(2024, 2, 29));
    }
    EXPECT_NE(PtDate::Today(), PtDate(2024, 2, 29));
}

TEST(Clock, TheNewestLivingClockCountsWhateverOrderTheyEndIn) {
    auto clock = std::make_unique<FixedClock>(PtDate{2024, 1, 1});
    // The second clock is built before the assignment destroys the first, so the older one ends
    // first.
    clock = std::make_unique<FixedClock>(PtDate{2025, 1, 1});
    EXPECT_EQ(PtDate::Today(), PtDate(2025, 1, 1));
    clock.reset();
    EXPECT_NE(PtDate::Today(), PtDate(2025, 1, 1));
}
