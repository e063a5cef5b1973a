/*
 * Logs through the shared message queue and checks what a LogRecorder or a ConsoleLog receives
 * while it is alive. A message is built with << and handed over as one entry when its statement
 * ends. Entries are recorded at once but shown to the user when the outermost group closes, or
 * right away without a group. The title stays in the queue, so a test that sets it must clear it
 * again.
 */
#include "utilbox/messagequeue.h"

#include "utilbox/clock.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <iostream>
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
    // The uint8_t must come out as the number 3, not as the character with that code.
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
    // Nothing may stand between this statement and the next line, which derives the expected
    // number from its own.
    GetMessageQueue().Error("TKostArt") << "gesperrt";
    const PtString expected = "TKostArt," + std::to_string(__LINE__ - 1) + ": gesperrt";
    EXPECT_THAT(log.Texts(), ElementsAre(expected));
}

TEST(MessageQueue, AnEntryIsWrittenAlthoughAnExceptionEndsItsStatement) {
    LogRecorder log;
    // Since C++17 the left side of << is evaluated first, so the text is in the entry before the
    // lookup throws.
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
        // The inner end shows nothing, yet both entries are recorded.
        EXPECT_EQ(log.Shown(), 0);
        EXPECT_EQ(log.Entries().size(), 2u);
    }
    EXPECT_EQ(log.Shown(), 1);

    queue.BeginBatchMode();
    queue.EndBatchMode();
    EXPECT_EQ(log.Shown(), 1) << "nothing to show";
}

TEST(MessageQueue, AnEntryIsInTheLogFileBeforeTheUserSeesIt) {
    const TemporaryFolder temporary;
    const Path file = temporary.Folder() / "controlling.log";
    const FixedClock clock({2024, 3, 5}, {8, 30, 0});
    ConsoleLog log(file);
    MessageQueue& queue = GetMessageQueue();
    testing::internal::CaptureStderr();
    {
        LogGroup group;
        queue.SetTitle("Übernahme");
        // The escape character and U+009B each become a space, in the file as on the screen.
        queue.Error() << "Zeile 7 \x1b[2Jfehlt.\u009B"; // a name of a file that would steer the terminal
        queue.Warn() << "Kein Vortrag.";
        queue.Info() << "Zeile 8 wurde angelegt.";
        queue.SetTitle("");

        PtBlob bytes;
        EXPECT_EQ(TFileSystemTool::ReadBytes(file, bytes), Status::Done);
        EXPECT_EQ(bytes.Bytes(), "2024-03-05 08:30:00 Übernahme: Fehler: Zeile 7  [2Jfehlt. \n"
                                 "2024-03-05 08:30:00 Übernahme: Warnung: Kein Vortrag.\n"
                                 "2024-03-05 08:30:00 Übernahme: Zeile 8 wurde angelegt.\n");
        // The mark shows the order: the file was complete before it, and the user's output follows
        // it. The screen names the title once, the file on each line.
        std::cerr << "--\n";
    }
    EXPECT_EQ(
        testing::internal::GetCapturedStderr(),
        "--\nÜbernahme\nFehler: Zeile 7  [2Jfehlt. \nWarnung: Kein Vortrag.\nZeile 8 wurde angelegt.\n");
}

TEST(MessageQueue, NothingIsLoggedThroughALink) {
    const TemporaryFolder folder;
    const Path profile = folder.Folder() / ".profile", file = folder.Folder() / "zerna.log";
    ASSERT_TRUE(TFileSystemTool::WriteBytes(profile, {"umask", 5}).Ok());
    std::filesystem::create_symlink(profile.Native(), file.Native());
    testing::internal::CaptureStderr();
    {
        // The link is not used as a log file, but the message still reaches stderr, and .profile
        // keeps its 5 bytes.
        ConsoleLog log(file);
        GetMessageQueue().Error() << "Die Zeile fehlt.";
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Fehler: Die Zeile fehlt.\n");
    EXPECT_EQ(TFileSystemTool::FileSize(profile), 5);
}

TEST(MessageQueue, TraceLinesNameTheirPlace) {
    LogRecorder log;
    DebugOutput* debug = GetCurrentTaskWindeb();
    EXPECT_EQ(debug->Level(), 0);
    // The next line derives this one's number from its own, so the two must stay adjacent. Level 0
    // does not hold the text back.
    debug->Line("Buche 4711");
    const PtString expected = "messagequeue_test.cpp, " + std::to_string(__LINE__ - 1) + ": Buche 4711";
    EXPECT_THAT(log.Texts(Severity::Trace), ElementsAre(expected));
}
