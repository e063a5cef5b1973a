#include "utilbox/messagequeue.h"

#include <gmock/gmock.h>
#include <stdexcept>

using testing::ElementsAre;

namespace {

PtString FailingLookup() {
    throw std::runtime_error("no such row");
}

} // namespace

TEST(MessageQueue, AStatementIsOneEntryUnderTheCurrentTitle) {
    LogRecorder log;
    GetMessageQueue().SetTitle("Prüfung");
    GetMessageQueue().Error() << "Zeile " << std::uint8_t{3} << " fehlt.\nBitte anlegen.";
    GetMessageQueue().SetTitle("");
    GetMessageQueue().Warn() << "Kein Vortrag.";
    EXPECT_THAT(log.Entries(),
                ElementsAre(LogEntry{Severity::Error, "Prüfung", "Zeile 3 fehlt.\nBitte anlegen."},
                            LogEntry{Severity::Warning, "", "Kein Vortrag."}));
    EXPECT_EQ(log.Shown(), 2);
}

TEST(MessageQueue, ASourceNameIsFollowedByTheLineOfTheStatement) {
    LogRecorder log;
    GetMessageQueue().Error("TKostArt") << "gesperrt";
    const PtString expected = "TKostArt," + std::to_string(__LINE__ - 1) + ": gesperrt";
    EXPECT_THAT(log.Texts(), ElementsAre(expected));
}

TEST(MessageQueue, AnEntryIsWrittenAlthoughAnExceptionEndsItsStatement) {
    LogRecorder log;
    EXPECT_THROW(GetMessageQueue().Error() << "Zeile 12: " << FailingLookup(), std::runtime_error);
    EXPECT_THAT(log.Texts(), ElementsAre("Zeile 12: "));
}

TEST(MessageQueue, EntriesOfAGroupAreShownTogetherAtItsOuterEnd) {
    LogRecorder log;
    MessageQueue& queue = GetMessageQueue();
    queue.Stop();
    {
        LogGroup outer;
        queue.Error() << "1";
        {
            LogGroup inner;
            queue.Error() << "2";
        }
        EXPECT_EQ(log.Shown(), 0);
        EXPECT_EQ(log.Entries().size(), 2u);
    }
    EXPECT_EQ(log.Shown(), 1);

    queue.BeginBatchMode();
    queue.EndBatchMode();
    EXPECT_EQ(log.Shown(), 1) << "nothing to show";
}

TEST(MessageQueue, TraceLinesNameTheirPlace) {
    LogRecorder log;
    DebugOutput* debug = GetCurrentTaskWindeb();
    EXPECT_EQ(debug->Level(), 0);
    debug->Line("Buche 4711");
    const PtString expected = "messagequeue_test.cpp, " + std::to_string(__LINE__ - 1) + ": Buche 4711";
    EXPECT_THAT(log.Texts(Severity::Trace), ElementsAre(expected));
}
