// What the storage does to us: a clear status, one line in the log, and nothing lost.

#include "damage.h"
#include "process.h"
#include "testrecords.h"

#include "utilbox/failedread.h"
#include "utilbox/logsink.h"

#include <filesystem>
#include <optional>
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

// A walk just ends there. Nothing is written over it until somebody answers, and then all is read anew.
TEST_F(Faults, OfAPageAreRememberedUntilSomebodyAnswers) {
    constexpr std::int32_t konten = 500;
    {
        UnitOfWork unit(*m_base);
        for (std::uint32_t i = 1; i <= konten; ++i) (void)NewKonto(i, "Konto")->Store();
        const Ref<Konto> erstes = Find(1);
        erstes->m_setWerte.Put({1, 2, {3}});
        ASSERT_EQ(erstes->Store(), 0);
        ASSERT_EQ(unit.Commit(), 0);
    }
    m_base.Clear();
    std::optional<DamagedPage> konto(std::in_place, File(), "Konto"),
        werte(std::in_place, File(), "Konto_m_setWerte");
    Open();
    const LogRecorder log;
    const auto count = [&] {
        std::int32_t found = 0;
        for (const Ref<Konto>& each : PtAllSet<Konto>(*m_base)) found += each->m_ulNummer != 0;
        return found;
    };
    const Ref<Konto> erstes = Find(1);
    EXPECT_TRUE(erstes->m_setWerte.empty());
    EXPECT_LT(count(), konten);
    EXPECT_EQ(FailedRead::Get(), Status::Storage);
    EXPECT_EQ(log.Entries().size(), 1u) << "one fault, one message";
    EXPECT_EQ(UnitOfWork(*m_base).Begun(), Status::Storage);
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(NewKonto(1000)->Store(), 0) << "the first refusal has answered";
        EXPECT_LT(count(), konten);
        EXPECT_EQ(unit.Commit(), Status::Storage) << "what is written may rest on what was not read";
    }

    const std::uint64_t before = m_base->Changes<Konto>();
    EXPECT_TRUE(erstes->m_setWerte.empty());
    konto.reset();
    werte.reset();
    EXPECT_EQ(PtBase::AnswerFailedRead(), Status::Storage);
    EXPECT_NE(m_base->Changes<Konto>(), before) << "whoever keeps results asks again";
    EXPECT_EQ(count(), konten);
    EXPECT_EQ(erstes->m_setWerte.size(), 1u);
    EXPECT_EQ(PtBase::AnswerFailedRead(), 0);
}
