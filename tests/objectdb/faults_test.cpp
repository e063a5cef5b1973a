// What the storage does to us: a clear status, one line in the log, and nothing lost.

#include "damage.h"
#include "process.h"
#include "testrecords.h"

#include "objectdb/readfailure.h"
#include "utilbox/logsink.h"

#include <filesystem>
#include <optional>
#include <sys/resource.h>
#include <sys/stat.h>

using Faults = Ledger;

// The limit on file sizes holds for a whole process, so a child takes it upon itself and the test
// stays free of it. Each check in the child leaves with its own exit code, so the number that
// Wait() returns names the step that went wrong.
TEST_F(Faults, OfAFullDiskLoseNothing) {
    StoredKonto(1, "gespeichert");
    // The child opens the file itself, because an SQLite connection must not be carried over a
    // fork.
    m_base.Clear();
    // No file of the process may grow any further, as on a full disk.
    Process other([&] {
        Open();
        const Ref<Konto> konto = Find(1);
        // By default this signal ends the process. Ignored, it lets the write fail with an error
        // that the storage can report.
        std::signal(SIGXFSZ, SIG_IGN);
        // The room is counted from the present size of the write-ahead log, so 200000 bytes are
        // left whatever was written before. Only the soft limit is lowered; the hard one stays
        // infinite, so that it can be raised again below.
        const rlimit limit{static_cast<rlim_t>(std::filesystem::file_size(File() + "-wal") + 200000),
                           RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
        LogRecorder log;
        {
            UnitOfWork unit(*m_base);
            konto->m_strBezeichnung = "überschrieben";
            if (konto->Store() != 0) _exit(1);
            Status stored;
            // At 2000 characters each, about a hundred records use up the room. The bound on i
            // only ends the loop if no failure ever comes.
            for (std::uint32_t i = 2; stored.Ok() && i < 100000; ++i)
                stored = NewKonto(i, std::string(2000, 'x'))->Store();
            // SQLite may keep changed pages in memory until the commit, so the full disk may show
            // up only here.
            if (stored.Ok()) stored = unit.Commit();
            if (stored != Status::Storage) _exit(2);
            // After the fault the unit refuses further work with a status of its own, not with a
            // second storage fault.
            if (NewKonto(500000)->Store() != Status::Doomed) _exit(3);
        }
        // The unit ended without a commit, so the object in memory must hold its old value again,
        // not only the row in the file.
        if (konto->m_strBezeichnung != "gespeichert") _exit(4);
        if (log.Entries().size() != 1) _exit(5);
        const rlimit free{RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &free);
        // The same object and the same open base must work again once there is room, without a new
        // start.
        konto->m_strBezeichnung = "danach";
        if (konto->Store() != 0) _exit(6);
    });
    EXPECT_EQ(other.Wait(), 0);
    Open();
    EXPECT_EQ(Find(1)->m_strBezeichnung, "danach");
    // None of the records from number 2 on may have survived the unit.
    EXPECT_EQ(PtAllSet<Konto>(*m_base).GetNum(), 1);
}

// Records without unique keys are written while the next ones are made, so a failure is told late.
TEST_F(Faults, OfWhatIsWrittenLaterTakeBackTheWholeUnit) {
    // Stored with 10 before the trigger exists; the unit below changes it to 20, and its failure
    // must bring the 10 back.
    const Ref<Beleg> beleg = NewBeleg(1, 10);
    ASSERT_EQ(beleg->Store(), 0);
    {
        SqlConnection connection;
        ASSERT_EQ(connection.Open(File(), {}), 0);
        // Refuses exactly one insert in the midst of many, which stands for a fault that has
        // nothing to do with the records around it.
        ASSERT_EQ(connection.Run("CREATE TRIGGER refuse BEFORE INSERT ON Beleg WHEN new.m_ulNummer = 100000 "
                                 "BEGIN SELECT raise(ABORT, 'refused'); END"),
                  0);
    }
    const LogRecorder log;
    std::uint32_t nummer = 1;
    {
        UnitOfWork unit(*m_base);
        beleg->m_dBetrag = 20;
        ASSERT_EQ(beleg->Store(), 0);
        Status stored;
        while (stored.Ok() && nummer < 200000) stored = NewBeleg(++nummer)->Store();
        EXPECT_EQ(stored, Status::Storage);
        // The Store() of number 100000 itself still reported success; the refusal came back from a
        // later call, so the counter has gone past it.
        EXPECT_GT(nummer, 100000u);
        EXPECT_EQ(NewBeleg(2)->Store(), Status::Doomed);
        EXPECT_NE(unit.Commit(), 0);
    }
    ASSERT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(beleg->m_dBetrag, 10);
    EXPECT_EQ(PtAllSet<Beleg>(*m_base).GetNum(), 1);
    // Number 2 was part of the lost unit and can be stored now. The trigger is still there, but
    // concerns number 100000 only.
    EXPECT_EQ(NewBeleg(2)->Store(), 0);
}

TEST_F(Faults, OfTheFileAreToldWhenItIsOpened) {
    StoredKonto(1);
    m_base.Clear();
    const std::string damaged = Folder() + "/damaged.db", newer = Folder() + "/newer.db";
    // Two pages' worth of text without the header of an SQLite file.
    std::ofstream(damaged) << std::string(8192, 'x');
    // Only the main file is copied. That is enough because SQLite moves the write-ahead log into
    // it when the last connection closes.
    std::filesystem::copy(File(), newer);
    {
        SqlConnection connection;
        ASSERT_EQ(connection.Open(newer, {}), 0);
        ASSERT_EQ(connection.Run("PRAGMA user_version = 99"), 0);
    }
    // SQLite creates a missing file but no missing folder, so the third path fails as well.
    for (const std::string& file : {damaged, newer, Folder() + "/missing/ledger.db"}) {
        const LogRecorder log;
        EXPECT_EQ(PtBase::Open(file, m_base), Status::Storage) << file;
        EXPECT_EQ(log.Entries().size(), 1u) << file;
        EXPECT_FALSE(m_base);
    }
}

TEST_F(Faults, OfAFileThatMayOnlyBeReadChangeNothing) {
    StoredKonto(1, "alt");
    m_base.Clear();
    // The folder is closed, too, since SQLite would otherwise create its log and index beside the
    // database.
    std::filesystem::permissions(Folder(), std::filesystem::perms(0555));
    for (const auto& entry : std::filesystem::directory_iterator(Folder()))
        std::filesystem::permissions(entry, std::filesystem::perms(0444));
    Process other([&] {
        // Permission bits do not stop root, so this comes before anything is opened.
        if (!WriteOnlyWhereAllowed()) _exit(1);
        const LogRecorder log;
        Open();
        const Ref<Konto> konto = Find(1);
        // Opening and reading must work without a word in the log; only the attempt to store below
        // is told.
        if (!m_base || !(konto->m_strBezeichnung == "alt") || !log.Entries().empty()) _exit(2);
        konto->m_strBezeichnung = "neu";
        if (konto->Store().Ok() || log.Entries().size() != 1) _exit(3);
        m_base.Clear();
        _exit(0);
    });
    EXPECT_EQ(other.Wait(), 0);
    std::filesystem::permissions(Folder(), std::filesystem::perms(0755));
    for (const auto& entry : std::filesystem::directory_iterator(Folder()))
        std::filesystem::permissions(entry, std::filesystem::perms(0644));
    Open();
    EXPECT_EQ(Find(1)->m_strBezeichnung, "alt");
}

// A walk just ends there. Nothing is written over it until somebody answers, and then all is read anew.
TEST_F(Faults, OfAPageAreRememberedUntilSomebodyAnswers) {
    // Enough records to fill several pages, so that one damaged page takes away some of them and
    // not all.
    constexpr std::int32_t konten = 500;
    {
        UnitOfWork unit(*m_base);
        for (std::uint32_t i = 1; i <= konten; ++i) (void)NewKonto(i, "Konto")->Store();
        const Ref<Konto> erstes = Find(1);
        // The set lies in a table of its own, whose page is damaged separately below.
        erstes->m_setWerte.Put({1, 2, {3}});
        ASSERT_EQ(erstes->Store(), 0);
        ASSERT_EQ(unit.Commit(), 0);
    }
    m_base.Clear();
    // Held in optionals so that reset() can end the damage in the middle of the test.
    std::optional<DamagedPage> konto(std::in_place, File(), "Konto"),
        werte(std::in_place, File(), "Konto_m_setWerte");
    Open();
    const LogRecorder log;
    const auto count = [&] {
        std::int32_t found = 0;
        // Counts only records whose number could really be read.
        for (const Ref<Konto>& each : PtAllSet<Konto>(*m_base)) found += each->m_ulNummer != 0;
        return found;
    };
    const Ref<Konto> erstes = Find(1);
    EXPECT_TRUE(erstes->m_setWerte.empty());
    EXPECT_LT(count(), konten);
    // Asking does not answer: the fault is still pending for the unit that is begun next.
    EXPECT_EQ(FailedReadOf(*m_base), Status::Storage);
    EXPECT_EQ(log.Entries().size(), 1u) << "one fault, one message";
    EXPECT_EQ(UnitOfWork(*m_base).Begun(), Status::Storage);
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(NewKonto(1000)->Store(), 0) << "the first refusal has answered";
        // This walk meets the damaged page again, now inside a unit that has already written
        // something.
        EXPECT_LT(count(), konten);
        EXPECT_EQ(unit.Commit(), Status::Storage) << "what is written may rest on what was not read";
    }

    const std::uint64_t before = m_base->Changes<Konto>();
    EXPECT_TRUE(erstes->m_setWerte.empty());
    // The pages must be whole before the fault is answered, because answering is what makes
    // everything be read anew.
    konto.reset();
    werte.reset();
    EXPECT_EQ(PtBase::AnswerFailedRead(), Status::Storage);
    EXPECT_NE(m_base->Changes<Konto>(), before) << "whoever keeps results asks again";
    EXPECT_EQ(count(), konten);
    EXPECT_EQ(erstes->m_setWerte.size(), 1u);
    // The answer above has used up the fault, so nothing is left to tell.
    EXPECT_EQ(PtBase::AnswerFailedRead(), 0);
}

// Whoever works on one client needn't know what is wrong with another one.
TEST_F(Faults, OfOneClientStopNoOther) {
    StoredKonto(1);
    Ref<PtBase> other, shared;
    ASSERT_EQ(PtBase::Open(Folder() + "/other.db", other), 0);
    ASSERT_EQ(PtBase::Open(Folder() + "/shared.db", shared), 0);
    // These two bases belong to different clients, while the shared one gets no client at all.
    m_base->SetMandant(1);
    other->SetMandant(2);
    const LogRecorder log;
    const auto store = [](PtBase& base) { return MakeRef<Beleg>(base)->Store(); };
    const auto readBadly = [&](const std::string& file) {
        SqlConnection people;
        ASSERT_EQ(people.Open(file, {}), 0);
        // Turns id 1 into -1 behind the back of the open bases; a negative id counts as
        // unreadable.
        ASSERT_EQ(people.Run("UPDATE Beleg SET id = -id WHERE id > 0"), 0);
    };
    ASSERT_EQ(store(*m_base), 0);
    ASSERT_EQ(store(*shared), 0);

    readBadly(File());
    (void)PtAllSet<Beleg>(*m_base).GetNum();
    for (const Ref<Beleg>& each : PtAllSet<Beleg>(*m_base)) (void)each;
    EXPECT_EQ(FailedReadOf(*m_base), Status::Storage);
    EXPECT_EQ(FailedReadOf(*other), 0);
    EXPECT_EQ(store(*other), 0);
    EXPECT_EQ(AnswerFailedReadOf(*other), 0);
    EXPECT_EQ(UnitOfWork(*m_base).Begun(), Status::Storage) << "nobody has answered for it yet";
    // The refused unit above was the answer, so the client can write again.
    EXPECT_EQ(store(*m_base), 0);

    readBadly(Folder() + "/shared.db");
    for (const Ref<Beleg>& each : PtAllSet<Beleg>(*shared)) (void)each;
    EXPECT_EQ(UnitOfWork(*other).Begun(), Status::Storage) << "all clients rest on it";
}

// What root makes in somebody's folder must not keep him out later.
TEST_F(Faults, OfRootDoNotLockOutTheOwner) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of others";
    constexpr uid_t owner = 65534;
    m_base.Clear();
    // The fixture has already made files as root. They have to go, so that those counted below are
    // made after the folder has changed hands.
    for (const auto& entry : std::filesystem::directory_iterator(Folder())) std::filesystem::remove(entry);
    ASSERT_EQ(chown(Folder().c_str(), owner, owner), 0);
    Open();
    StoredKonto(1);
    int files = 0;
    // The base stays open meanwhile, as SQLite removes its log and index when the last connection
    // closes.
    for (const auto& entry : std::filesystem::directory_iterator(Folder())) {
        struct stat state {};
        ASSERT_EQ(stat(entry.path().c_str(), &state), 0);
        EXPECT_EQ(state.st_uid, owner) << entry.path();
        ++files;
    }
    EXPECT_EQ(files, 4) << "the database, its log, the index of that, and the locks";
}

// People edit the file with other tools. What no program of ours has written is told, and counts as
// unreadable.
TEST_F(Faults, OfWhatPeopleWroteAreTold) {
    for (std::uint32_t i = 1; i <= 3; ++i) StoredKonto(i);
    const auto edit = [&](const std::string& sql) {
        SqlConnection connection;
        ASSERT_EQ(connection.Open(File(), {}), 0);
        ASSERT_EQ(connection.Script(sql), 0) << sql;
    };
    const std::string deep = std::string(1'000'000, '[');
    // Each edit comes with a piece of text that the message must contain. The first adds 2^32: id
    // 2 becomes 4294967298, which would look like 2 again if it were cut to 32 bits. The last
    // nests a million brackets, which would exhaust the stack of a parser that calls itself for
    // each.
    const std::pair<std::string, std::string> edits[] = {
        {"UPDATE Konto SET id = id + 4294967296 WHERE m_ulNummer = 2", "4294967298"},
        {"UPDATE Konto SET id = -id WHERE m_ulNummer = 2", "-"},
        {"UPDATE Konto SET class = 'Kasse' WHERE m_ulNummer = 2", "\"Kasse\""},
        {"UPDATE Konto SET m_setVorgaben = '[{\"m_ulZeile\":5' WHERE m_ulNummer = 2", "Text"},
        {"UPDATE Konto SET m_setVorgaben = '[{\"x\":" + deep + "' WHERE m_ulNummer = 2", "Text"},
    };
    for (const auto& [sql, message] : edits) {
        SCOPED_TRACE(sql.substr(0, 80));
        m_base.Clear();
        std::filesystem::copy(File(), File() + ".sicherung");
        edit(sql);
        Open();
        const LogRecorder log;
        int found = 0;
        for (const Ref<Konto>& konto : PtAllSet<Konto>(*m_base)) found += konto->m_ulNummer != 0;
        EXPECT_LE(found, 3);
        EXPECT_EQ(PtBase::AnswerFailedRead(), Status::Storage);
        ASSERT_EQ(log.Entries().size(), 1u);
        EXPECT_NE(log.Texts().front().Utf8().find(message), std::string::npos) << log.Texts().front().Utf8();
        // Closed before the old file is put back, since an open connection would stay with the
        // replaced one.
        m_base.Clear();
        std::filesystem::rename(File() + ".sicherung", File());
        Open();
    }
}

TEST_F(Faults, OfAnOlderFileAreMendedAndLeaveWhatPeopleAdded) {
    ASSERT_EQ(MakeRef<Bankkonto>(*m_base)->Store(), 0);
    m_base.Clear();
    SqlConnection people;
    ASSERT_EQ(people.Open(File(), {}), 0);
    // The view has to go first: SQLite refuses to drop a column that a view still uses.
    ASSERT_EQ(people.Script("CREATE VIEW Meine AS SELECT count(*) AS anzahl FROM Konto;"
                            "CREATE TABLE Notizen (text); INSERT INTO Notizen VALUES ('wichtig');"
                            // as a program left it that knew no banks yet
                            "DROP VIEW Bankkonto; ALTER TABLE Konto DROP COLUMN m_strBank;"
                            "UPDATE file_info SET value = 0 WHERE name = 'schema'"),
              0);
    Open();
    // Prepare() needs the column and the view to exist again, and Step() needs a row. The old
    // record must therefore still be there, with no value in the column that was added to it.
    for (const char* const sql : {"SELECT 1 FROM Meine WHERE anzahl = 1", "SELECT 1 FROM Notizen",
                                  "SELECT 1 FROM Bankkonto WHERE m_strBank IS NULL"})
        EXPECT_TRUE(people.Prepare(sql).Step()) << sql;
}
