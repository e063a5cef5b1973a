/*
 * Checks what units of work write and what they take back, in the file as well as in the objects a
 * test still holds. A UnitOfWork that leaves its block without Commit() aborts, which is why many
 * tests consist of a block and the checks behind it. A unit inside another is part of it and can
 * doom the whole, while one opened with Join::Savepoint stands for itself. The tests at the end
 * follow the change counters and copy a record into a second database.
 */
#include "testrecords.h"

#include <filesystem>

using Units = Ledger;

TEST_F(Units, AreWrittenWholeOrNotAtAll) {
    const auto kept = StoredKonto(1, "vorher");
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(unit.Begun(), 0);
        kept->m_strBezeichnung = "nachher";
        EXPECT_EQ(kept->Store(), 0);
        StoredKonto(2);
        // Inside the unit its own records are visible before the commit.
        EXPECT_TRUE(Find(2));
    }
    // The abort reaches the object in memory as well, not only the file.
    EXPECT_EQ(kept->m_strBezeichnung, "vorher");
    EXPECT_FALSE(Find(2));
    {
        UnitOfWork unit(*m_base);
        StoredKonto(2);
        EXPECT_EQ(unit.Commit(), 0);
    }
    Reopen();
    EXPECT_TRUE(Find(2));
}

TEST_F(Units, TakeBackWhatWasReadOnlyWithinThem) {
    StoredKonto(1, "vorher");
    Ref<Konto> gelesen;
    {
        UnitOfWork unit(*m_base);
        {
            // The reference ends with the inner block, so the next Find() has to read the account
            // anew.
            const Ref<Konto> konto = Find(1);
            konto->m_strBezeichnung = "nachher";
            ASSERT_EQ(konto->Store(), 0);
        }
        gelesen = Find(1); // another object, made from what the unit has written
        EXPECT_EQ(gelesen->m_strBezeichnung, "nachher");
    }
    // This object never held the old name, so the abort has to fetch it from the file.
    EXPECT_EQ(gelesen->m_strBezeichnung, "vorher");
}

// What a user entered before the unit is still there, unsaved, and the next save writes it.
TEST_F(Units, GiveBackOnAbortWhatWasEnteredBefore) {
    const auto konto = StoredKonto(1, "gespeichert");
    konto->m_setWerte.Put({10, 0, {1, 0, 0}});
    const auto vermerk = MakeRef<Vermerk>(*m_base);
    konto->m_setVermerke.Append(*vermerk);
    ASSERT_EQ(konto->Store(), 0);
    // Made before the unit but first stored within it, so the abort has to turn it back into a new
    // record with its old contents.
    const auto fresh = NewKonto(2, "neu eingegeben");

    ASSERT_EQ(konto->Lock(LockMode::Write), 0);
    konto->m_strBezeichnung = "eingegeben";
    // The value tells the three states apart: 1 is stored, 2 is entered before the unit and 3 is
    // set within it. After the abort it must be 2, not 1.
    konto->m_setWerte.Put({10, 0, {2, 0, 0}});
    vermerk->m_strText = "eingegeben";
    {
        UnitOfWork unit(*m_base);
        konto->m_strBezeichnung = "im Lauf";
        konto->m_setWerte.Put({10, 0, {3, 0, 0}});
        konto->m_setBelege.Append(*NewBeleg(1));
        vermerk->m_strText = "im Lauf";
        ASSERT_EQ(konto->Store(), 0);
        ASSERT_EQ(fresh->Store(), 0);
        fresh->m_strBezeichnung = "im Lauf";
    }
    EXPECT_EQ(konto->m_strBezeichnung, "eingegeben");
    EXPECT_EQ(konto->m_setWerte[0].m_dWerte[0], 2);
    EXPECT_EQ(konto->m_setBelege.Count(), 0);
    EXPECT_EQ(vermerk->m_strText, "eingegeben");
    EXPECT_FALSE(fresh->IsStored());
    EXPECT_EQ(fresh->m_strBezeichnung, "neu eingegeben");

    // What the abort gave back still counts as changed, so this Store() writes it.
    ASSERT_EQ(konto->Store(), 0);
    ASSERT_EQ(fresh->Store(), 0);
    ASSERT_EQ(konto->UnLock(LockMode::Write), 0);
    Reopen();
    const Ref<Konto> stored = Find(1);
    EXPECT_EQ(stored->m_strBezeichnung, "eingegeben");
    EXPECT_EQ(stored->m_setWerte[0].m_dWerte[0], 2);
    Ref<Vermerk> child;
    ASSERT_EQ(stored->m_setVermerke.Get(child.Out(), 0), 0);
    EXPECT_EQ(child->m_strText, "eingegeben");
    EXPECT_TRUE(Find(2));
}

// A save that failed can be tried again with the same objects.
TEST_F(Units, LeaveWhatTheyMadeReadyToBeStoredAgain) {
    const auto konto = NewKonto(1);
    {
        // The unit is begun and aborted by hand because batch has to outlive the abort within the
        // same block.
        ASSERT_EQ(m_base->BeginUnit(), 0);
        const auto batch = NewKonto(2);
        // The voucher, the child and the note are held by no variable here. They have to stay with
        // batch through the abort to be stored again later.
        batch->m_setBelege.Append(*NewBeleg(10));
        batch->m_setVermerke.Append(*MakeRef<Vermerk>(*m_base));
        batch->m_setWerte.Put({1, 1, {}});
        batch->m_odNotiz.SetReference(MakeRef<Notizzettel>(*m_base).Get());
        ASSERT_EQ(batch->Store(), 0);
        ASSERT_EQ(konto->Store(), 0);
        konto->m_odGegenkonto.SetReference(batch.Get());
        ASSERT_EQ(konto->Store(), 0);
        ASSERT_EQ(m_base->AbortUnit(), Status::Failed);
        // konto is older than the unit and had no counter account then, so the reference is taken
        // back.
        EXPECT_FALSE(konto->m_odGegenkonto.IsSet());
        // The same object is stored once more, and the records attached to it have to be written
        // anew as well.
        ASSERT_EQ(batch->Store(), 0);
    }
    Reopen();
    const Ref<Konto> stored = Find(2);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->m_setVermerke.Count(), 1);
    EXPECT_EQ(stored->m_setWerte.size(), 1u);
    Ref<Beleg> beleg;
    EXPECT_EQ(stored->m_setBelege.Get(beleg.Out(), 0), 0);
    Ref<Notizzettel> notiz;
    EXPECT_EQ(stored->m_odNotiz.Get(notiz.Out()), 0);
}

TEST_F(Units, BringBackDeletedRecordsOnAbort) {
    const auto konto = StoredKonto(1, "noch da");
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(konto->Delete(), 0);
        EXPECT_FALSE(Find(1));
    }
    EXPECT_TRUE(konto->IsStored());
    // The deleted object becomes the stored one again. No second object appears for the same
    // record.
    EXPECT_EQ(Find(1).Get(), konto.Get());
}

TEST_F(Units, OfASavepointStandForThemselves) {
    UnitOfWork unit(*m_base);
    const auto konto = StoredKonto(1, "gebucht");
    {
        UnitOfWork inner(*m_base, Join::Savepoint);
        konto->m_strBezeichnung = "verbucht";
        ASSERT_EQ(konto->Store(), 0);
        StoredKonto(2);
    }
    // Back to the state at the savepoint, which is itself not committed yet. The outer unit goes
    // on unharmed.
    EXPECT_EQ(konto->m_strBezeichnung, "gebucht");
    {
        UnitOfWork inner(*m_base, Join::Savepoint);
        StoredKonto(3);
        ASSERT_EQ(inner.Commit(), 0);
    }
    ASSERT_EQ(unit.Commit(), 0);
    Reopen();
    EXPECT_TRUE(Find(1));
    EXPECT_FALSE(Find(2));
    EXPECT_TRUE(Find(3));
}

// Large ones write while the next records are made. Nobody notices who looks in between.
TEST_F(Units, ShowAllThatWasStoredHoweverMuchItIs) {
    constexpr std::int32_t viele = 40000;
    const auto speichere = [&] {
        for (std::int32_t i = 0; i < viele; ++i) ASSERT_EQ(NewBeleg(i, 1)->Store(), 0);
    };
    const auto anzahl = [&] { return PtAllSet<Beleg>(*m_base).GetNum(); };
    UnitOfWork unit(*m_base);
    speichere();
    // The count must include the records of the open unit, whether they have been written out yet
    // or not.
    EXPECT_EQ(anzahl(), viele);
    {
        // Never committed, so its 40000 vouchers go again and the count returns to that of the
        // outer unit.
        const UnitOfWork abgebrochen(*m_base, Join::Savepoint);
        speichere();
    }
    EXPECT_EQ(anzahl(), viele);
    std::int32_t gelesen = 0;
    for (const Ref<Beleg>& beleg : PtAllSet<Beleg>(*m_base)) {
        // Each record is changed and stored during the walk. It must neither come twice nor be
        // skipped, as the counter shows.
        beleg->m_dBetrag = 2;
        ASSERT_EQ(beleg->Store(), 0);
        ++gelesen;
    }
    EXPECT_EQ(gelesen, viele);
    ASSERT_EQ(unit.Commit(), 0);
    Reopen();
    PtOnDemandSet<Beleg> geaenderte;
    ASSERT_EQ(PtAllSet<Beleg>(*m_base).Query(PtQuery<Beleg>().Set(&Beleg::m_dBetrag, 2.0), geaenderte), 0);
    EXPECT_EQ(geaenderte.Count(), viele);
}

TEST_F(Units, AreDoomedByAnAbortedPartThatWrote) {
    UnitOfWork unit(*m_base);
    StoredKonto(1);
    { UnitOfWork part(*m_base); }                       // wrote nothing
    EXPECT_EQ(NewKonto(1)->Store(), Status::Duplicate); // nor did this
    EXPECT_EQ(StoredKonto(2)->Store(), 0);
    {
        // This part did write, and it is no savepoint. Its abort cannot be undone on its own, so
        // the whole unit is lost.
        UnitOfWork part(*m_base);
        StoredKonto(3);
    }
    EXPECT_EQ(NewKonto(4)->Store(), Status::Doomed);
    EXPECT_EQ(unit.Commit(), Status::Doomed);
    // The refused commit ends the unit all the same, and number 1 is free again afterwards.
    EXPECT_FALSE(m_base->InUnit());
    EXPECT_FALSE(Find(1));
    EXPECT_EQ(StoredKonto(1)->Store(), 0);
}

TEST_F(Units, ThatCannotBeginWriteNothing) {
    const auto konto = StoredKonto(1, "alt");
    std::filesystem::remove(File() + ".locks"); // nobody can queue for writing any more
    {
        UnitOfWork unit(*m_base);
        EXPECT_EQ(unit.Begun(), Status::Storage);
        // The unit never began, but the code goes on as if it had. Each write has to answer
        // Storage, and the name entered here goes back at the end of the block.
        konto->m_strBezeichnung = "neu";
        EXPECT_EQ(konto->Store(), Status::Storage);
        EXPECT_EQ(NewKonto(2)->Store(), Status::Storage);
        EXPECT_EQ(konto->Delete(), Status::Storage);
        EXPECT_EQ(unit.Commit(), Status::Storage);
    }
    EXPECT_EQ(konto->m_strBezeichnung, "alt");
    Reopen();
    EXPECT_EQ(Find(1)->m_strBezeichnung, "alt");
    EXPECT_FALSE(Find(2));
}

TEST_F(Units, AnswerTheFirstFailureWhenAborted) {
    StoredKonto(1);
    ASSERT_EQ(m_base->BeginUnit(), 0);
    EXPECT_EQ(NewKonto(1)->Store(), Status::Duplicate);
    EXPECT_EQ(m_base->AbortUnit(), Status::Duplicate);
    ASSERT_EQ(m_base->BeginUnit(), 0);
    // Without an earlier failure the answer to an abort is Failed. So is that to a commit when no
    // unit is open.
    EXPECT_EQ(m_base->AbortUnit(), Status::Failed);
    EXPECT_EQ(m_base->CommitUnit(), Status::Failed);
}

TEST_F(Units, CountEveryChangeAlsoItsReturn) {
    const auto konto = StoredKonto(1);
    const std::uint64_t changes = m_base->Changes<Konto>();
    const std::uint32_t version = konto->Version();
    std::uint32_t inUnit = 0;
    {
        UnitOfWork unit(*m_base);
        konto->m_setWerte.Put({1, 1, {}});
        // The version changes with Put() already, before anything is stored.
        inUnit = konto->Version();
        EXPECT_NE(inUnit, version);
        ASSERT_EQ(konto->Store(), 0);
    }
    EXPECT_GT(m_base->Changes<Konto>(), changes);
    EXPECT_NE(konto->Version(), version);
    // The contents are the old ones again, but the version is a third one. Whoever remembered
    // either of the other two notices the return.
    EXPECT_NE(konto->Version(), inUnit);
    EXPECT_TRUE(konto->m_setWerte.empty());
}

// Whoever keeps a list of records reads it again then, and only then.
TEST_F(Units, TellWhetherRecordsCameOrWent) {
    Ref<Konto> konto = StoredKonto(1);
    std::uint64_t last = 0;
    const auto told = [&] {
        // Remembers the current count and reports whether it differs from the one at the previous
        // call, so each check covers just the steps since the last.
        const std::uint64_t before = std::exchange(last, m_base->MemberChanges<Konto>());
        return before != last;
    };
    EXPECT_TRUE(told());
    konto->m_strBezeichnung = "Kasse";
    ASSERT_EQ(konto->Store(), 0);
    EXPECT_FALSE(told()) << "it only has another name";
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(konto->Delete(), 0);
        // With the last reference gone, the return of the account has to be counted without any
        // object in memory.
        konto.Clear();
        EXPECT_TRUE(told());
    }
    EXPECT_TRUE(told()) << "it is back, though nobody held it";
    {
        UnitOfWork unit(*m_base);
        {
            UnitOfWork part(*m_base);
            StoredKonto(2);
        }
        EXPECT_TRUE(told());
    }
    EXPECT_TRUE(told()) << "what a part had stored goes with the whole";
}

TEST_F(Units, CountTheReturnOfDeletedRecordsThatNobodyHolds) {
    StoredKonto(1);
    std::uint64_t inUnit = 0;
    {
        UnitOfWork unit(*m_base);
        ASSERT_EQ(Find(1)->Delete(), 0);
        inUnit = m_base->Changes<Konto>();
    }
    // The abort counts as a change of its own. A reader who looked during the unit would otherwise
    // miss that the account is back.
    EXPECT_GT(m_base->Changes<Konto>(), inUnit);
    EXPECT_TRUE(Find(1));
}

using Copies = Ledger;

TEST_F(Copies, KeepTheirIdentityAndOwnWhatTheyHold) {
    const auto konto = NewKonto(1, "Vorlage");
    const auto notiz = MakeRef<Notizzettel>(*m_base);
    notiz->m_strText = "Notiz";
    konto->m_odNotiz.SetReference(notiz.Get());
    konto->m_setVermerke.Append(*MakeRef<Vermerk>(*m_base));
    konto->m_setWerte.Put({1, 1, {1, 2, 3}});
    ASSERT_EQ(konto->Store(), 0);

    Ref<PtBase> firm;
    ASSERT_EQ(PtBase::Open(Folder() + "/firm.db", firm), 0);
    const auto copy = MakeRef<Konto>(*firm);
    // The key is set before the copying, and the number is still 2 afterwards: CopyFields() leaves
    // it to the target.
    copy->m_ulTopf = 9;
    copy->m_ulNummer = 2;
    CopyFields(*konto, *copy);
    ASSERT_EQ(copy->Store(), 0);
    // The original goes with all it owns. Whatever the copy still has must therefore be its own.
    ASSERT_EQ(konto->Delete(), 0);

    EXPECT_EQ(copy->m_ulNummer, 2u);
    EXPECT_EQ(copy->m_strBezeichnung, "Vorlage");
    EXPECT_EQ(copy->m_setVermerke.Count(), 1);
    EXPECT_EQ(copy->m_setWerte[0].m_dWerte[2], 3);
    Ref<Notizzettel> copied;
    ASSERT_EQ(copy->m_odNotiz.Get(copied.Out()), 0);
    EXPECT_EQ(copied->m_strText, "Notiz");
    // The note was made anew in the second database and is not a reference into the first.
    EXPECT_EQ(&copied->Base(), firm.Get());
}
