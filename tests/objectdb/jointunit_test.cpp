// Units of work over the database of a client and one that others write, too.
#include "objectdb/jointunit.h"
#include "testrecords.h"

#include "utilbox/logsink.h"

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

namespace {

// A shared database beside that of the ledger.
class JointUnits : public Ledger {
protected:
    JointUnits() { EXPECT_EQ(PtBase::Open(Folder() + "/firm.db", m_firm), 0); }

    Status StoreInBoth(std::uint32_t nummer, First first = First::Shared) {
        JointUnitOfWork unit(*m_base, *m_firm, first);
        Status stored = Neu(*m_base, nummer)->Store();
        stored |= Neu(*m_firm, nummer)->Store();
        return stored.Ok() ? unit.Commit() : stored;
    }
    static Ref<Konto> Neu(PtBase& base, std::uint32_t nummer) {
        auto konto = MakeRef<Konto>(base);
        konto->m_ulNummer = nummer;
        return konto;
    }
    static bool Has(PtBase& base, std::uint32_t nummer) {
        PtOnDemandSet<Konto> found;
        EXPECT_EQ(PtQuery<Konto>().Set(&Konto::m_ulNummer, nummer).Run(base, found), 0);
        return !found.IsEmpty();
    }
    // Whether the client has it, and the firm.
    std::pair<bool, bool> Where(std::uint32_t nummer) { return {Has(*m_base, nummer), Has(*m_firm, nummer)}; }
    static std::uintmax_t Written(const PtBase& base) {
        return std::filesystem::file_size(std::string(base.File().Native()) + "-wal");
    }

    Ref<PtBase> m_firm;
};

constexpr std::pair beide(true, true), keiner(false, false);

} // namespace

TEST_F(JointUnits, ReachBothDatabasesOrNone) {
    EXPECT_EQ(StoreInBoth(1), 0);
    EXPECT_EQ(Where(1), beide);
    {
        const JointUnitOfWork aufgegeben(*m_base, *m_firm, First::Shared);
        EXPECT_EQ(StoreInBoth(2), 0);
        EXPECT_EQ(Where(2), beide);
    }
    EXPECT_EQ(Where(2), keiner);
    {
        // Who gave up inside, after he had changed only one of them, spoils the whole.
        JointUnitOfWork unit(*m_base, *m_firm, First::Shared);
        ASSERT_EQ(Neu(*m_base, 3)->Store(), 0);
        {
            const JointUnitOfWork inner(*m_base, *m_firm, First::Shared);
            ASSERT_EQ(Neu(*m_firm, 4)->Store(), 0);
        }
        EXPECT_EQ(unit.Commit(), Status::Doomed);
        EXPECT_EQ(Where(3), keiner) << "already before its end";
        EXPECT_EQ(unit.Commit(), Status::Failed);
    }
    JointUnitOfWork allein(*m_base, *m_base, First::Own);
    ASSERT_EQ(Neu(*m_base, 5)->Store(), 0);
    EXPECT_EQ(allein.Commit(), 0);
    EXPECT_FALSE(m_base->InUnit());
    Reopen();
    EXPECT_TRUE(Has(*m_base, 5));
}

// What was entered before is given back, also in a database that was begun late.
TEST_F(JointUnits, GiveBackWhatRecordsHeldBefore) {
    const Ref<Konto> konto = Neu(*m_firm, 1), geloeschtes = Neu(*m_firm, 2);
    ASSERT_EQ(konto->Store() | geloeschtes->Store(), 0);
    {
        const JointUnitOfWork unit(*m_base, *m_firm, First::Shared);
        ASSERT_EQ(geloeschtes->Delete(), 0); // as the first change there
    }
    EXPECT_TRUE(Has(*m_firm, 2));
    {
        const JointUnitOfWork unit(*m_base, *m_firm, First::Shared);
        ASSERT_EQ(konto->Lock(LockMode::Write), 0);
        konto->m_strBezeichnung = "neu";
        ASSERT_EQ(konto->Store(), 0);
        ASSERT_EQ(konto->UnLock(LockMode::Write), 0);
    }
    EXPECT_EQ(konto->m_strBezeichnung, "");
    EXPECT_FALSE(konto->IsUnsaved());
}

TEST_F(JointUnits, KeepOthersWaitingOnlyWhereTheyChangeSomething) {
    SqlConnection other;
    ASSERT_EQ(other.Open(m_firm->File().Native(), {}), 0);
    const auto canWrite = [&] {
        const Status begun = other.Run("BEGIN IMMEDIATE");
        if (begun.Ok()) (void)other.Run("ROLLBACK");
        return begun.Ok();
    };
    JointUnitOfWork unit(*m_base, *m_firm, First::Shared);
    ASSERT_EQ(Neu(*m_base, 1)->Store(), 0);
    EXPECT_TRUE(canWrite());
    ASSERT_EQ(Neu(*m_firm, 1)->Store(), 0);
    EXPECT_FALSE(canWrite());
    ASSERT_EQ(unit.Commit(), 0);
    EXPECT_TRUE(canWrite());
}

// The disk gets a little more room each time, until there is enough for both. Nearly always it is too small
// for the whole; where only the second commit still fails, the first one is what does no harm alone.
TEST_F(JointUnits, AreRefusedByAFullDiskAsAWhole) {
    const LogRecorder log;
    const auto ignored = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    std::uint32_t nummer = 0;
    for (const First first : {First::Own, First::Shared}) {
        PtBase& zweite = first == First::Own ? *m_firm : *m_base;
        while (Written(zweite) < Written(*m_base) + Written(*m_firm) - Written(zweite) + 100'000)
            ASSERT_EQ(Neu(zweite, ++nummer)->Store(), 0);
        const std::uintmax_t bisher = Written(zweite);
        std::int32_t ganze = 0, halbe = 0;
        for (Status stored = Status::Failed; !stored.Ok();) {
            const rlimit full{static_cast<rlim_t>(bisher + 4120u * ganze + 4120u * halbe), before.rlim_max};
            setrlimit(RLIMIT_FSIZE, &full);
            stored = StoreInBoth(++nummer, first);
            setrlimit(RLIMIT_FSIZE, &before);
            const auto where = Where(nummer);
            if (stored.Ok()) {
                EXPECT_EQ(where, beide);
            } else if (where == keiner) {
                ++ganze;
            } else {
                EXPECT_EQ(where, std::pair(first == First::Own, first == First::Shared));
                ++halbe;
            }
        }
        EXPECT_GE(ganze, 3);
        EXPECT_EQ(halbe, 1);
    }
    std::signal(SIGXFSZ, ignored);
}
