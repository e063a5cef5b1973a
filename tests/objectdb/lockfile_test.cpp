/*
 * Checks how logins share locks on records through a file beside the database, and who is let in
 * to write. Most tests open two logins on the same path, let one take locks and look at them
 * through the other. Some put a login into a child process, which is then stopped or killed,
 * because its locks must end with it but nobody else's may suffer. Counters that children and test
 * both need lie in shared memory. Limits, signal handlers and the effective user belong to the
 * whole process, so the tests that change them put them back.
 */
#include "objectdb/lockfile.h"
#include "process.h"
#include "utilbox/logsink.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <random>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;
using testing::AnyOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// The order matters: the letters in the tables of answers below stand for these modes by position.
constexpr LockMode allModes[] = {LockMode::ReadNoDelete, LockMode::Read,         LockMode::Write,
                                 LockMode::UnitWrite,    LockMode::ProjectWrite, LockMode::Exclusive};

// Gives each test a new folder and the path of a database in it. The database itself is not
// created; the logins only put their ".locks" file beside that path.
class LockFileTest : public testing::Test {
protected:
    LockFileTest() {
        // mkdtemp() writes the real name over the six X, so it needs a string of its own that it
        // may change.
        std::string folder = std::filesystem::temp_directory_path() / "locks.XXXXXX";
        m_folder = mkdtemp(folder.data());
        m_database = m_folder / "firma.db";
    }
    ~LockFileTest() override { std::filesystem::remove_all(m_folder); }

    // Each call makes an independent login, also within one process. If opening fails, the test is
    // marked as failed and the pointer stays empty.
    std::unique_ptr<LockFile> Login() const {
        std::unique_ptr<LockFile> login;
        EXPECT_EQ(LockFile::Open(m_database, login), Status::Done);
        return login;
    }
    std::uintmax_t Size() const { return std::filesystem::file_size(m_database.string() + ".locks"); }

    std::filesystem::path m_folder;
    std::filesystem::path m_database;
};

TEST_F(LockFileTest, OneLoginExcludesAnotherUntilItDies) {
    // Record n is held in the nth mode. Which modes does another login get?
    const std::string allowed[] = {"yyynnn", "yynnnn", "ynnnnn", "nnnnnn", "nnnnnn", "nnnnnn"};
    // The child stops instead of ending, since its locks would be gone with it. The stop also
    // tells the test that all six are held, as the child returns early if one is refused.
    Process holder([&] {
        const auto login = Login();
        for (int held = 0; held < 6; ++held)
            if (!login->Lock(held + 1, allModes[held]).Ok()) return;
        raise(SIGSTOP);
    });
    ASSERT_TRUE(holder.HasStopped());
    const auto login = Login();

    // Tries all modes in turn and gives one letter for each: a record held in Read by the other
    // login answers "yynnnn". Each lock is given back at once, so that it does not influence the
    // next try. UnLock() must fail after a refusal, which shows that a refused lock leaves nothing
    // behind.
    const auto got = [&](std::int32_t record) {
        std::string answers;
        for (LockMode mode : allModes) {
            const Status status = login->Lock(record, mode);
            answers += status.Ok() ? 'y' : status == Status::Locked ? 'n' : '?';
            EXPECT_EQ(login->UnLock(record, mode), status.Ok() ? Status::Done : Status::Failed);
        }
        return answers;
    };
    for (int held = 0; held < 6; ++held) {
        EXPECT_EQ(got(held + 1), allowed[held]) << "record " << held + 1;
        // Only from Write on, the third mode, does a lock make the record foreign; the two reading
        // modes do not.
        EXPECT_EQ(login->IsForeign(held + 1), held >= 2) << "record " << held + 1;
        // The numbers are how often the mode is held and which login holds it.
        EXPECT_THAT(login->Holders(held + 1), ElementsAre(LockInfo{allModes[held], 1, 1}));
    }

    holder.Kill();
    // The number of the dead login is given anew, its locks are not.
    const auto next = Login();
    EXPECT_EQ(next->Lock(7, LockMode::Read), Status::Done);
    // Number 1 belonged to the dead login; the one that looks on here has kept its own.
    EXPECT_THAT(login->Holders(7), ElementsAre(LockInfo{LockMode::Read, 1, 1}));
    for (int held = 0; held < 6; ++held) {
        EXPECT_FALSE(login->IsForeign(held + 1));
        EXPECT_THAT(login->Holders(held + 1), IsEmpty());
        EXPECT_EQ(got(held + 1), "yyyyyy") << "record " << held + 1;
    }
}

TEST_F(LockFileTest, OwnLocksAreCountedAndNeverInTheWay) {
    const auto login = Login();
    const auto other = Login();
    // A login never stands in its own way: it gets Write twice and even a weaker mode after
    // Exclusive.
    for (LockMode mode : {LockMode::Write, LockMode::Exclusive, LockMode::Write, LockMode::ReadNoDelete})
        EXPECT_EQ(login->Lock(4711, mode), Status::Done);
    EXPECT_EQ(login->Count(4711), 4U);
    EXPECT_EQ(login->Count(4712), 0U);
    EXPECT_FALSE(login->IsForeign(4711));
    EXPECT_THAT(other->Holders(4711),
                UnorderedElementsAre(LockInfo{LockMode::ReadNoDelete, 1, 1}, LockInfo{LockMode::Write, 2, 1},
                                     LockInfo{LockMode::Exclusive, 1, 1}));

    EXPECT_EQ(login->UnLock(4711, LockMode::Exclusive), Status::Done);
    // Exclusive was taken once, so a second release finds nothing.
    EXPECT_EQ(login->UnLock(4711, LockMode::Exclusive), Status::Failed);
    EXPECT_EQ(login->UnLock(4711, LockMode::Write), Status::Done);
    // Write was taken twice and given back once, so it still keeps the other login out.
    EXPECT_EQ(other->Lock(4711, LockMode::Write), Status::Locked);
    // Asks for the mode on whatever record, so it turns false only with the last Write.
    EXPECT_TRUE(login->Holds(LockMode::Write));
    EXPECT_EQ(login->UnLock(4711, LockMode::Write), Status::Done);
    EXPECT_FALSE(login->Holds(LockMode::Write));
    // What is left is ReadNoDelete, which lets another login write.
    EXPECT_EQ(other->Lock(4711, LockMode::Write), Status::Done);
    EXPECT_EQ(login->Count(4711), 1U);

    EXPECT_EQ(login->Lock(0, LockMode::Read), Status::Failed) << "a record that was never stored";
}

TEST_F(LockFileTest, RoomGrowsWithTheLocksHeldAtOnceOnly) {
    // This login is opened before the file grows. At the end it must also see the locks in the
    // part that was added later.
    const auto other = Login();
    const auto login = Login();
    const auto small = Size();
    EXPECT_LT(small, 32U << 10) << "a firm has one for each client";
    // Each lock is given back before the next is taken, so one place serves all 20000 and the size
    // stays the same.
    for (std::int32_t record = 1; record <= 20000; ++record) {
        ASSERT_EQ(login->Lock(record, LockMode::Write), Status::Done);
        ASSERT_EQ(login->UnLock(record, LockMode::Write), Status::Done);
    }
    EXPECT_EQ(Size(), small);

    for (std::int32_t record = 1; record <= 10000; ++record)
        ASSERT_EQ(login->Lock(record, LockMode::Write), Status::Done);
    EXPECT_GT(Size(), small);
    for (std::int32_t record = 1; record <= 20000; ++record)
        ASSERT_EQ(other->IsForeign(record), record <= 10000) << record;
}

// Three processes lock, unlock and log in all the time, and one after the other is killed while it does.
TEST_F(LockFileTest, ADeathInTheMiddleOfAChangeHarmsNoOtherLock) {
    constexpr std::int32_t records = 20000;
    // Lies in memory that all processes share. A worker enters itself as owner while it holds
    // Write; if it finds another number there before it lets go, two had the lock at once. Records
    // count from 1, hence the additional element.
    struct State {
        std::atomic<pid_t> owner[records + 1];
        std::atomic<int> locks, ownedTwice;
    };
    const Shared<State> state;
    const auto work = [&] {
        // Seeded with the process number, so that the workers do not all take the same records in
        // the same order.
        std::minstd_rand random(getpid());
        while (true) {
            const auto login = Login();
            for (int times = 0; times < 1000; ++times) {
                const std::int32_t record = random() % records + 1;
                // The even records are held by the test in ReadNoDelete, which does not hinder
                // Write, so workers get these, too.
                if (!login->Lock(record, LockMode::Write).Ok()) continue;
                state->owner[record] = getpid();
                for (int others = 0; others < 10; ++others) {
                    const std::int32_t next = random() % records + 1;
                    // Only every second one is given back. The others pile up until the login
                    // ends, so a killed worker leaves many locks to clear away.
                    if (login->Lock(next, LockMode::ReadNoDelete).Ok() && others % 2)
                        (void)login->UnLock(next, LockMode::ReadNoDelete);
                }
                if (state->owner[record] != getpid()) ++state->ownedTwice;
                (void)login->UnLock(record, LockMode::Write);
                ++state->locks;
            }
        }
    };

    const auto login = Login();
    // These locks belong to a process that survives, and must outlast every death around them.
    for (std::int32_t record = 2; record <= records; record += 2)
        ASSERT_EQ(login->Lock(record, LockMode::ReadNoDelete), Status::Done);
    std::minstd_rand random;
    std::unique_ptr<Process> workers[3];
    const auto isEnough = [&](int deaths) { // on a busy machine they do less before they die
        // Normally 600 deaths will do if more than 1000 rounds were completed; 20000 deaths end
        // the loop in any case.
        return deaths >= 20000 || (deaths >= 600 && state->locks > 1000);
    };
    for (int deaths = 0; !isEnough(deaths); ++deaths) {
        // The new worker starts before the assignment destroys the one in its place, so each lives
        // for about three of the random pauses below and dies at an arbitrary point.
        workers[deaths % 3] = std::make_unique<Process>(work);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 2000));
    }
    // All workers must be gone before the count, or their locks would be taken for left-overs.
    for (auto& worker : workers) worker.reset();

    EXPECT_GT(state->locks, 1000);
    EXPECT_EQ(state->ownedTwice, 0);
    const auto other = Login();
    // Odd records must be free of the dead, and even ones still be held by the test.
    for (std::int32_t record = 1; record <= records; ++record)
        ASSERT_EQ(other->Lock(record, LockMode::Exclusive), record % 2 ? Status::Done : Status::Locked)
            << record;
    for (std::int32_t record = 2; record <= records; record += 2)
        ASSERT_EQ(login->UnLock(record, LockMode::ReadNoDelete), Status::Done) << record;
    // Now that the test has let go, a refusal here could only come from a lock that a dead worker
    // left.
    for (std::int32_t record = 2; record <= records; record += 2)
        ASSERT_EQ(other->Lock(record, LockMode::Exclusive), Status::Done) << record;
}

TEST_F(LockFileTest, AStartedProgramKeepsNoLocks) {
    auto login = Login();
    const auto other = Login();
    ASSERT_EQ(login->Lock(1, LockMode::Write), Status::Done);
    // A started program inherits open files unless they are closed for it, and a lock bound to an
    // open file lasts as long as any copy of it. cat waits for the end of its input, so it is
    // still running when the login ends.
    FILE* program = popen("cat >/dev/null", "w");
    ASSERT_TRUE(program);
    login.reset();
    EXPECT_EQ(other->Lock(1, LockMode::Write), Status::Done);
    pclose(program);
}

TEST_F(LockFileTest, ABusyWriterLetsTheOthersIn) {
    const Shared<std::atomic<int>> turns;
    const Process writer([&] {
        // Asks for the next turn right after giving up the last, without any pause.
        for (const auto login = Login(); login->BeginWriting(1min).Ok(); login->EndWriting()) ++*turns;
    });
    while (*turns == 0) std::this_thread::sleep_for(1ms);

    const auto busy = Login();
    const int before = *turns;
    for (int times = 0; times < 200; ++times) {
        ASSERT_EQ(busy->BeginWriting(1min), Status::Done);
        std::this_thread::sleep_for(2ms);
        busy->EndWriting();
    }
    // The busy login has 200 turns of at least 2 ms each. The other must have come in between in
    // more than half of them.
    EXPECT_GT(*turns - before, 100);
}

TEST_F(LockFileTest, AWriterWaitsNoLongerThanAsked) {
    auto writer = Login();
    const auto other = Login();
    // With no time to wait, this succeeds only if nobody else is writing.
    ASSERT_EQ(writer->BeginWriting(0ms), Status::Done);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(other->BeginWriting(20ms), Status::Locked);
    EXPECT_GE(std::chrono::steady_clock::now() - start, 20ms);
    writer->EndWriting();
    EXPECT_EQ(other->BeginWriting(0ms), Status::Done);
    other->EndWriting();

    ASSERT_EQ(writer->BeginWriting(0ms), Status::Done);
    // A login that ends in the middle of its turn gives the turn back.
    writer.reset();
    EXPECT_EQ(other->BeginWriting(0ms), Status::Done);
}

// Whoever is stopped in the middle of a change goes on later, so nobody may do without him.
TEST_F(LockFileTest, AStoppedProcessIsNamedAndNotWaitedForForEver) {
    const auto login = Login();
    ASSERT_EQ(login->Lock(1, LockMode::Write), Status::Done);
    Process worker([&] {
        const auto other = Login();
        while (other->Lock(2, LockMode::Read).Ok()) (void)other->UnLock(2, LockMode::Read);
    });
    // Opened separately, so that the query below also sees locks of other open files.
    const int file = open((m_database.string() + ".locks").c_str(), O_RDWR);
    // True while somebody holds the first byte locked. The query takes no lock itself: it sets the
    // type to F_UNLCK if the byte is free, and otherwise describes the lock in the way.
    const auto isChanging = [&] {
        struct flock first {};
        first.l_type = F_WRLCK;
        first.l_len = 1;
        return fcntl(file, F_OFD_GETLK, &first) == 0 && first.l_type != F_UNLCK;
    };
    // Looks only while the worker stands still, since the answer could be outdated otherwise. If
    // it was stopped between two changes, it runs on for a moment and is stopped again.
    worker.Stop();
    while (!isChanging()) {
        worker.Continue();
        std::this_thread::sleep_for(1ms);
        worker.Stop();
    }
    close(file);

    const LogRecorder log;
    const std::string process = "Prozess " + std::to_string(worker.Id()) + " ";
    EXPECT_EQ(login->Lock(3, LockMode::Write), Status::Locked);
    EXPECT_EQ(login->Lock(3, LockMode::Write), Status::Locked);
    // Giving back succeeds even though the file cannot be changed now; the last line shows that
    // the record really became free.
    EXPECT_EQ(login->UnLock(1, LockMode::Write), Status::Done);
    std::unique_ptr<LockFile> next;
    EXPECT_EQ(LockFile::Open(m_database, next), Status::Locked);
    // One text is from the login, which was refused twice, the other from the attempt to open.
    ASSERT_EQ(log.Texts().size(), 2U) << "each login says it once";
    // Nobody knows a process that was stopped before it could say its number.
    for (const PtString& text : log.Texts())
        EXPECT_THAT(text.Utf8(), AnyOf(HasSubstr(process), HasSubstr("Ein anderes Programm")));

    worker.Continue();
    while (login->Lock(3, LockMode::Write) != Status::Done) std::this_thread::sleep_for(1ms);
    EXPECT_EQ(Login()->Lock(1, LockMode::Write), Status::Done);
}

// Such as that of a colleague who has not updated yet.
TEST_F(LockFileTest, AnotherVersionAtWorkIsNamed) {
    auto older = Login();
    // Overwrites only the first byte, while a login is still using the file.
    std::fstream(m_database.string() + ".locks").put('\2');
    const LogRecorder log;
    std::unique_ptr<LockFile> login;
    EXPECT_EQ(LockFile::Open(m_database, login), Status::Locked);
    ASSERT_EQ(log.Texts().size(), 1U);
    EXPECT_THAT(log.Texts()[0].Utf8(), HasSubstr("andere Programmversion"));
    // Once nobody uses the file any more, the foreign mark no longer keeps a new login out.
    older.reset();
    EXPECT_EQ(Login()->Lock(1, LockMode::Write), Status::Done);
}

TEST_F(LockFileTest, AFullDiskRefusesOnlyWhatNeedsRoom) {
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    const auto limit = [&](rlim_t size) {
        const rlimit full{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    };
    std::unique_ptr<LockFile> login;
    // Less than a new lock file needs, so not even opening can succeed.
    limit(1000);
    EXPECT_EQ(LockFile::Open(m_database, login), Status::Storage);
    EXPECT_FALSE(login);
    limit(before.rlim_cur);
    login = Login();

    // The file may keep its size but not grow, so only the places it already has can be used.
    limit(Size());
    std::int32_t record = 1;
    while (record < 100000 && login->Lock(record, LockMode::Write).Ok()) ++record;
    // This is the first record that found no place; its count of 0 shows that the failed attempt
    // left nothing.
    EXPECT_EQ(login->Lock(record, LockMode::Write), Status::Storage);
    EXPECT_EQ(login->Count(record), 0U);
    // Giving back needs no room and frees a place, which the next lock takes without making the
    // file grow.
    EXPECT_EQ(login->UnLock(1, LockMode::Write), Status::Done);
    EXPECT_EQ(login->Lock(record, LockMode::Write), Status::Done);
    limit(before.rlim_cur);
    EXPECT_EQ(login->Lock(1, LockMode::Write), Status::Done);
    std::signal(SIGXFSZ, oldHandler);
}

TEST_F(LockFileTest, AFileThatCannotBeUsedIsAStorageFault) {
    std::unique_ptr<LockFile> login;
    EXPECT_EQ(LockFile::Open(m_folder / "missing" / "firma.db", login), Status::Storage);

    const uid_t user = geteuid();
    std::filesystem::permissions(m_folder, std::filesystem::perms(0555));
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0); // root may write everywhere
    EXPECT_EQ(LockFile::Open(m_database, login), Status::Storage);
    ASSERT_EQ(seteuid(user), 0);
    std::filesystem::permissions(m_folder, std::filesystem::perms(0755));

    // Deleted as a left-over while a login uses it: the next one would not see its locks.
    login = Login();
    std::filesystem::remove(m_database.string() + ".locks");
    EXPECT_EQ(login->Lock(1, LockMode::Write), Status::Storage);
    EXPECT_EQ(login->BeginWriting(0ms), Status::Storage);
}

TEST_F(LockFileTest, WhoMayWriteTheDatabaseMayLockItsRecords) {
    // The database must exist with its permissions before the login, which takes them over for the
    // lock file. A usual umask such as 022 would otherwise take the right to write from the group.
    std::ofstream(m_database).close();
    std::filesystem::permissions(m_database, std::filesystem::perms(0660));
    const auto login = Login();
    EXPECT_EQ(std::filesystem::status(m_database.string() + ".locks").permissions(),
              std::filesystem::perms(0660));
}

} // namespace
