// What the storage does to us: a clear status, one line in the log, and nothing lost.

#include "process.h"
#include "testrecords.h"

#include "utilbox/logsink.h"

#include <filesystem>
#include <fstream>
#include <sys/resource.h>

using Faults = Ledger;

TEST_F(Faults, OfAFullDiskLoseNothing) {
    StoredKonto(1, "gespeichert");
    m_base.Clear();
    // No file of the process may grow any further, as on a full disk.
    Process other([&] {
        Open();
        const Ref<Konto> konto = Find(1);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{static_cast<rlim_t>(std::filesystem::file_size(File() + "-wal") + 200000),
                           RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
        LogRecorder log;
        {
            UnitOfWork unit(*m_base);
            konto->m_strBezeichnung = "überschrieben";
            if (konto->Store() != 0) _exit(1);
            Status stored;
            for (std::uint32_t i = 2; stored.Ok() && i < 100000; ++i)
                stored = NewKonto(i, std::string(2000, 'x'))->Store();
            if (stored.Ok()) stored = unit.Commit();
            if (stored != Status::Storage) _exit(2);
            if (NewKonto(500000)->Store() != Status::Doomed) _exit(3);
        }
        if (konto->m_strBezeichnung != "gespeichert") _exit(4);
        if (log.Entries().size() != 1) _exit(5);
        const rlimit free{RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &free);
        konto->m_strBezeichnung = "danach";
        if (konto->Store() != 0) _exit(6);
    });
    EXPECT_EQ(other.Wait(), 0);
    Open();
    EXPECT_EQ(Find(1)->m_strBezeichnung, "danach");
    EXPECT_EQ(PtAllSet<Konto>(*m_base).GetNum(), 1);
}

// Records without unique keys are written while the next ones are made, so a failure is told late.
TEST_F(Faults, OfWhatIsWrittenLaterTakeBackTheWholeUnit) {
    const Ref<Beleg> beleg = NewBeleg(1, 10);
    ASSERT_EQ(beleg->Store(), 0);
    {
        SqlConnection connection;
        ASSERT_EQ(connection.Open(File(), {}), 0);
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
        EXPECT_GT(nummer, 100000u);
        EXPECT_EQ(NewBeleg(2)->Store(), Status::Doomed);
        EXPECT_NE(unit.Commit(), 0);
    }
    ASSERT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(beleg->m_dBetrag, 10);
    EXPECT_EQ(PtAllSet<Beleg>(*m_base).GetNum(), 1);
    EXPECT_EQ(NewBeleg(2)->Store(), 0);
}

TEST_F(Faults, OfTheFileAreToldWhenItIsOpened) {
    StoredKonto(1);
    m_base.Clear();
    const std::string damaged = Folder() + "/damaged.db", newer = Folder() + "/newer.db";
    std::ofstream(damaged) << std::string(8192, 'x');
    std::filesystem::copy(File(), newer);
    {
        SqlConnection connection;
        ASSERT_EQ(connection.Open(newer, {}), 0);
        ASSERT_EQ(connection.Run("PRAGMA user_version = 99"), 0);
    }
    for (const std::string& file : {damaged, newer, Folder() + "/missing/ledger.db"}) {
        const LogRecorder log;
        EXPECT_EQ(PtBase::Open(file, m_base), Status::Storage) << file;
        EXPECT_EQ(log.Entries().size(), 1u) << file;
        EXPECT_FALSE(m_base);
    }
}

// The owner of the machine may write everywhere, so somebody else tries it.
TEST_F(Faults, OfAFileThatMayOnlyBeReadChangeNothing) {
    StoredKonto(1, "alt");
    m_base.Clear();
    std::filesystem::permissions(Folder(), std::filesystem::perms(0555));
    for (const auto& entry : std::filesystem::directory_iterator(Folder()))
        std::filesystem::permissions(entry, std::filesystem::perms(0444));
    Process other([&] {
        if (getuid() == 0 && setuid(65534) != 0) _exit(1);
        const LogRecorder log;
        _exit(PtBase::Open(File(), m_base) == Status::Storage && log.Entries().size() == 1 ? 0 : 2);
    });
    EXPECT_EQ(other.Wait(), 0);
    std::filesystem::permissions(Folder(), std::filesystem::perms(0755));
    for (const auto& entry : std::filesystem::directory_iterator(Folder()))
        std::filesystem::permissions(entry, std::filesystem::perms(0644));
    Open();
    EXPECT_EQ(Find(1)->m_strBezeichnung, "alt");
}
