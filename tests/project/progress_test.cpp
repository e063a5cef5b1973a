/*
 * Drives TProgress through loops of different length and compares the percentages that the host
 * recorded. The constructor reports the first entry, then Step or SetPos moves it on, and Step
 * also tells the loop whether to go on.
 */
#include "project/progress.h"

#include "testing/testhost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<std::int32_t> Percents(const TestHost& host) {
    std::vector<std::int32_t> percents;
    for (const auto& entry : host.progress.Entries()) percents.push_back(entry.prozent);
    return percents;
}

} // namespace

TEST(LoopProgress, MovesWithEveryStepAndGoesOnBehindTheEnd) {
    TestHost host;
    TProgress progress("Umlage durchführen", 4, 0);
    for (int step = 0; step < 5; ++step) progress.Step();
    // The fifth of four steps falls back below 100 instead of rising above it.
    EXPECT_THAT(Percents(host), ElementsAre(0, 25, 50, 75, 100, 83));
    EXPECT_EQ(host.progress.Entries().back().text, "Umlage durchführen");
}

TEST(LoopProgress, ALongLoopMovesItAsOftenAsWanted) {
    TestHost host;
    TProgress progress("Stapel prüfen", 1000, 100);
    for (int step = 1; step <= 1000; ++step) {
        progress.Step();
        ASSERT_EQ(host.progress.Entries().back().prozent, step / 10) << step;
    }
    // Ten steps make one percent: 100 changes and the 0 from the start.
    EXPECT_EQ(host.progress.Entries().size(), 101u);
}

TEST(LoopProgress, JumpsToAPosition) {
    TestHost host;
    TProgress progress("Auswertung berechnen", 40, 0);
    progress.SetPos(10);
    progress.SetPos(50);
    TProgress nothing("Nichts zu tun", 0, 100);
    nothing.Step();
    nothing.SetPos(3);
    // 50 of 40 is the same ratio as 5 of 4 and gives 83 again. The empty loop reports its 0 and
    // then never moves.
    EXPECT_THAT(Percents(host), ElementsAre(0, 25, 83, 0));
}

TEST(LoopProgress, TellsTheLoopThatItsUserWantsToStop) {
    TestHost host;
    host.progress.StopAt(50);
    TProgress progress("Konsolidierung", 2000, 10);
    int steps = 1;
    while (progress.Step()) ++steps;
    // The count starts at 1 and grows with each step that says to go on, so 999 did and the
    // 1000th, at 50 percent of 2000, didn't.
    EXPECT_EQ(steps, 1000);
}
