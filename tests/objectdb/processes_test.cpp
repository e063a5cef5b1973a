// Several processes on one file: what one leaves behind when it dies, and what it sees of the others.

#include "process.h"
#include "testrecords.h"

#include <atomic>
#include <chrono>
#include <random>
#include <thread>

using namespace std::chrono_literals;

// Runs part of a test in a second process that works on the same file. Other() hands the work to a
// Process, which opens the database for itself, and the test calls Open() before it touches the
// records again.
class Workstations : public Ledger {
protected:
    // The other workstation starts before this process opens the file again.
    template<class F> std::unique_ptr<Process> Other(F work) {
        // The child must not start out with this process's open database. From here until the test
        // calls Open(), m_base is empty, so Find() and StoredKonto() have nothing to work on.
        m_base.Clear();
        auto process = std::make_unique<Process>([&] {
            Open();
            work();
        });
        return process;
    }
};

// Each unit books a voucher and adds its amount to the account, so the sums tell whether a unit is there in
// part.
TEST_F(Workstations, LeaveEachUnitWholeWhenTheyAreKilled) {
    StoredKonto(1);
    std::mt19937 random(4711);
    // Both processes see this counter: the child raises it and the test reads it. It runs on
    // through all rounds and is not reset.
    const Shared<std::atomic<int>> committed;
    for (int round = 0; round < 40; ++round) {
        const int before = *committed;
        const auto other = Other([&] {
            const Ref<Konto> konto = Find(1);
            for (std::uint32_t i = 1;; ++i) {
                UnitOfWork unit(*m_base);
                if (konto->Lock(LockMode::Write) != 0) _exit(1);
                // Three vouchers of 1.0 go into each unit, so two whole units leave 6 vouchers and
                // a sum of 6. A unit cut off after its first step would leave 7, which is no
                // multiple of three.
                for (int step = 0; step < 3; ++step) {
                    const auto beleg = NewBeleg(i, 1.0);
                    konto->m_setBelege.Append(*beleg);
                    Monatswert sum = konto->m_setWerte.empty() ? Monatswert() : konto->m_setWerte[0];
                    sum.m_dWerte[0] += beleg->m_dBetrag;
                    konto->m_setWerte.Put(sum);
                    if (konto->Store() != 0) _exit(2);
                }
                // The write lock is held until the commit is through, and only then is the unit
                // counted. A kill between Commit() and the increment leaves a unit in the file
                // that the counter does not know.
                if (unit.Commit() != 0 || konto->UnLock(LockMode::Write) != 0) _exit(3);
                ++*committed;
            }
        });
        while (*committed == before && !other->HasEnded()) std::this_thread::sleep_for(1ms);
        // The wait also ends when the child gives up with one of its exit codes. Without a new
        // commit in this round there would be nothing to check.
        ASSERT_GT(*committed, before) << "round " << round;
        // A pause of 0 to 19999 microseconds lets the kill hit different places in a unit. The
        // fixed seed repeats the pauses, not the exact timing of the processes.
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 20000));
        other->Kill();

        Open();
        const Ref<Konto> konto = Find(1);
        // The killed process may have died holding this lock, so getting it shows that a lock ends
        // with its process.
        ASSERT_EQ(konto->Lock(LockMode::Write), 0) << "round " << round;
        const double sum = konto->m_setWerte.empty() ? 0 : konto->m_setWerte[0].m_dWerte[0];
        ASSERT_EQ(konto->m_setBelege.Count(), sum);
        // This counts all vouchers in the file, not just those in the list, so one that was
        // written without its account would show up here.
        ASSERT_EQ(PtAllSet<Beleg>(*m_base).GetNum(), sum);
        ASSERT_EQ(static_cast<int>(sum) % 3, 0);
        // At least, not exactly: with 5 units counted and a sixth committed just before the kill,
        // the sum is 18 and the bound 15.
        ASSERT_GE(sum, 3 * *committed);
        ASSERT_EQ(konto->UnLock(LockMode::Write), 0);
    }
}

TEST_F(Workstations, SeeWhatOthersWroteAtTheNextLock) {
    StoredKonto(1, "alt");
    StoredKonto(2);
    // Holds the child back until this process has loaded the old state. Otherwise it might read
    // the new values at once and the test would prove nothing.
    const Shared<std::atomic<int>> step;
    const auto other = Other([&] {
        while (*step == 0) std::this_thread::sleep_for(1ms);
        const Ref<Konto> konto = Find(1);
        konto->m_strBezeichnung = "neu";
        konto->m_setWerte.Put({1, 0, {5, 0, 0}});
        if (konto->Store() != 0 || Find(2)->Delete() != 0) _exit(1);
    });
    Open();
    // Account 3 is the control: the other process leaves it alone, so its version has to stay the
    // same.
    const Ref<Konto> konto = Find(1), deleted = Find(2), untouched = StoredKonto(3);
    EXPECT_TRUE(konto->m_setWerte.empty());
    const std::uint32_t version = konto->Version(), same = untouched->Version();
    const std::uint64_t changes = m_base->Changes<Konto>();
    *step = 1;
    ASSERT_EQ(other->Wait(), 0);

    // Nothing refreshes the objects explicitly here. Taking the lock is what brings the other
    // one's name and values into the object already held.
    ASSERT_EQ(konto->Lock(LockMode::Write), 0);
    EXPECT_EQ(konto->m_strBezeichnung, "neu");
    ASSERT_EQ(konto->m_setWerte.size(), 1u);
    EXPECT_NE(konto->Version(), version);
    EXPECT_EQ(untouched->Version(), same);
    EXPECT_GT(m_base->Changes<Konto>(), changes);
    EXPECT_EQ(deleted->Lock(LockMode::Write), Status::Gone);
    EXPECT_EQ(deleted->Store(), Status::Gone);
    ASSERT_EQ(konto->UnLock(LockMode::Write), 0);
}

// One renames an account and pins a note to it, while another one has its limit and its foreign name.
TEST_F(Workstations, KeepWhatBothChangeInTheSameRecord) {
    StoredKonto(1, "Kasse");
    const Shared<std::atomic<int>> step;
    const auto other = Other([&] {
        while (*step == 0) std::this_thread::sleep_for(1ms);
        const Ref<Konto> konto = Find(1);
        konto->m_strBezeichnung = "Barkasse";
        konto->m_mapFremdsprache.Set(0, "Cash");
        konto->m_setVorgaben = {{1, 0, {500, 0, 0}}};
        konto->m_setWerte.Put({1, 0, {5, 0, 0}});
        if (konto->Store() != 0) _exit(1);
    });
    Open();
    Ref<Konto> konto = Find(1);
    auto notiz = MakeRef<Notizzettel>(*m_base);
    notiz->m_strText = "Schlüssel bei Anna";
    konto->m_strBezeichnung = "Handkasse";
    konto->m_odNotiz.SetReference(notiz.Get());
    // From here only the account's reference holds the note, which is not stored yet, and it has
    // to survive the refresh that way.
    notiz.Clear();
    konto->m_setWerte.Put({2, 0, {7, 0, 0}});
    *step = 1;
    ASSERT_EQ(other->Wait(), 0);
    ASSERT_EQ(m_base->RefreshLoaded(), 0);
    const auto pruefe = [](const Ref<Konto>& beider) {
        EXPECT_EQ(beider->m_strBezeichnung, "Handkasse") << "who stores last is right";
        EXPECT_EQ(beider->m_mapFremdsprache.Text(0), "Cash");
        ASSERT_EQ(beider->m_setVorgaben.size(), 1u);
        EXPECT_EQ(beider->m_setVorgaben[0].m_dWerte[0], 500);
        Ref<Notizzettel> gelesen;
        ASSERT_EQ(beider->m_odNotiz.Get(gelesen.Out()), 0);
        EXPECT_EQ(gelesen->m_strText, "Schlüssel bei Anna");
    };
    pruefe(konto);
    ASSERT_EQ(konto->Store(), 0);
    // Both the account and the database are let go, so the second check reads what Store() wrote
    // and not the object in memory.
    konto.Clear();
    m_base.Clear();
    Open();
    pruefe(Find(1));
    EXPECT_EQ(Find(1)->m_setWerte.size(), 2u);
}

TEST_F(Workstations, LoseTheChildrenThatAnotherOneDeleted) {
    for (std::uint32_t i = 1; i <= 20; ++i) {
        const Ref<Konto> konto = StoredKonto(i);
        konto->m_setVermerke.Append(*MakeRef<Vermerk>(*m_base));
        ASSERT_EQ(konto->Store(), 0);
    }
    const Shared<std::atomic<int>> step;
    const auto other = Other([&] {
        while (*step == 0) std::this_thread::sleep_for(1ms);
        for (std::uint32_t i = 1; i <= 20; ++i) {
            const Ref<Konto> konto = Find(i);
            konto->m_setVermerke.Clear();
            if (konto->Store() != 0) _exit(1);
        }
    });
    Open();
    std::vector<Ref<Konto>> konten;
    for (std::uint32_t i = 1; i <= 20; ++i) {
        konten.push_back(Find(i));
        // Walking the list loads the children, so the refresh has to deal with objects that are
        // already in memory.
        for (const Ref<Vermerk>& vermerk : konten.back()->m_setVermerke) EXPECT_TRUE(vermerk->IsStored());
    }
    *step = 1;
    ASSERT_EQ(other->Wait(), 0);
    ASSERT_EQ(m_base->RefreshLoaded(), 0);
    for (const Ref<Konto>& konto : konten) EXPECT_EQ(konto->m_setVermerke.Count(), 0);
}

TEST_F(Workstations, ExcludeEachOtherWithoutWaiting) {
    StoredKonto(1);
    StoredKonto(2);
    const auto other = Other([&] {
        const Ref<Konto> konto = Find(1);
        if (konto->Lock(LockMode::Write) != 0) _exit(1);
        UnitOfWork unit(*m_base);
        StoredKonto(3);
        // The child freezes here with the lock held and account 3 stored in a unit that is still
        // open.
        raise(SIGSTOP);
    });
    ASSERT_TRUE(other->HasStopped());
    Open();
    const Ref<Konto> konto = Find(1), free = Find(2);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(konto->Lock(LockMode::Write), Status::Locked);
    EXPECT_EQ(free->Lock(LockMode::Write), 0); // beside the open unit of the other
    EXPECT_FALSE(Find(3));
    // Lock() has to answer Locked at once. If it waited for the frozen process, this bound would
    // be exceeded.
    EXPECT_LT(std::chrono::steady_clock::now() - start, 200ms);

    other->Kill();
    EXPECT_EQ(konto->Lock(LockMode::Write), 0);
    konto->m_strBezeichnung = "wieder frei";
    EXPECT_EQ(konto->Store(), 0);
}

TEST_F(Workstations, RefuseToStoreWhatAnotherOneEdits) {
    StoredKonto(1, "alt");
    const auto other = Other([&] {
        // The reference is a temporary, yet the lock lasts beyond this statement: the test still
        // meets it below.
        if (Find(1)->Lock(LockMode::Write) != 0) _exit(1);
        raise(SIGSTOP);
    });
    ASSERT_TRUE(other->HasStopped());
    Open();
    const Ref<Konto> konto = Find(1);
    konto->m_strBezeichnung = "neu";
    EXPECT_EQ(konto->Store(), Status::Locked);
    EXPECT_EQ(konto->Delete(), Status::Locked);
    other->Kill();
    EXPECT_EQ(konto->Store(), 0);
}

// Amounts that two processes add at the same time all arrive: a unit begins with what the file holds.
TEST_F(Workstations, AddUpWhatTheyPostAtTheSameTime) {
    StoredKonto(1);
    const auto post = [&] {
        const Ref<Konto> konto = Find(1);
        for (int i = 0; i < 100; ++i) {
            // The unit has to begin before the sum is read. If both processes read 5 first and
            // wrote afterwards, both would write 6 and one posting would be lost.
            UnitOfWork unit(*m_base);
            Monatswert sum = konto->m_setWerte.empty() ? Monatswert() : konto->m_setWerte[0];
            sum.m_dWerte[0] += 1;
            konto->m_setWerte.Put(sum);
            if (konto->Store() != 0 || unit.Commit() != 0) _exit(1);
        }
    };
    const auto other = Other(post);
    Open();
    post();
    ASSERT_EQ(other->Wait(), 0);
    // The other process may have committed last, so the account held here can be behind the file.
    ASSERT_EQ(m_base->RefreshLoaded(), 0);
    EXPECT_EQ(Find(1)->m_setWerte[0].m_dWerte[0], 200);
}

TEST_F(Workstations, OfWhichOneWasFasterAnswerDuplicate) {
    m_base.Clear();
    std::vector<std::unique_ptr<Process>> others;
    for (int i = 0; i < 8; ++i) {
        others.push_back(std::make_unique<Process>([&] {
            Open();
            // Nobody looks first whether the number is free. The unique index alone decides
            // between the eight.
            const Status stored = NewKonto(1)->Store();
            _exit(stored.Ok() ? 10 : stored == Status::Duplicate ? 20 : 30);
        }));
    }
    int first = 0, second = 0;
    for (const auto& other : others) {
        const int answer = other->Wait();
        first += answer == 10;
        second += answer == 20;
    }
    // Any other failure exits with 30 and counts in neither sum, so 1 and 7 also prove that all
    // eight got a proper answer.
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 7);
}
