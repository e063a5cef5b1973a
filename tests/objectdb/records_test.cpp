/*
 * Checks what a single process may expect of its records, lists, sets and queries. Most tests
 * build accounts through the Ledger helpers, store them and compare the objects in memory with
 * what a second look returns. Where the file itself has to answer, the references are dropped or
 * Reopen() is called first, since a record that is still held is handed out again as the same
 * object. Linked records are attached to an account before its Store(), which writes the owned
 * ones along with it. The expected numbers follow from the order in which a test creates and
 * changes its records.
 */
#include "testrecords.h"

#include "utilbox/clock.h"

using testing::Test;

using Records = Ledger;

TEST_F(Records, ComeBackWithEverythingTheyHeld) {
    // The creation date comes from the clock, so the clock is fixed, here to a leap day.
    const FixedClock today({2024, 2, 29});
    {
        // The block ends the references before Reopen(), so that the comparison below is with
        // values read back. The name holds quotes and a line break, which have to survive
        // unchanged.
        const auto konto = NewKonto(4711, "Löhne \"Werk 2\"\n");
        konto->m_mapFremdsprache.Set(0, "Wages\t\\ plant");
        konto->m_setVorgaben = {{100, 2, {1.1, -0.0, 1e300}}, {5, 0, {}}};
        const auto notiz = MakeRef<Notizzettel>(*m_base);
        notiz->m_strText = "neu";
        konto->m_odNotiz.SetReference(notiz.Get());
        konto->m_setWerte.Put({200, 1, {1, 2, 3}});
        konto->m_setWerte.Put({100, 1, {4, 5, 6}});
        // The note was never stored by itself. The account owns it and writes it here too.
        ASSERT_EQ(konto->Store(), 0);
    }
    Reopen();
    const Ref<Konto> konto = Find(4711);
    ASSERT_TRUE(konto);
    EXPECT_EQ(konto->m_strBezeichnung, "Löhne \"Werk 2\"\n");
    EXPECT_EQ(konto->m_dateCreateDate, PtDate(2024, 2, 29));
    EXPECT_EQ(konto->m_mapFremdsprache.Text(0), "Wages\t\\ plant");
    ASSERT_EQ(konto->m_setVorgaben.size(), 2u);
    EXPECT_EQ(konto->m_setVorgaben[0].m_dWerte[0], 1.1);
    EXPECT_EQ(konto->m_setVorgaben[0].m_dWerte[2], 1e300);
    Ref<Notizzettel> notiz;
    ASSERT_EQ(konto->m_odNotiz.Get(notiz.Out()), 0);
    EXPECT_EQ(notiz->m_strText, "neu");
    ASSERT_EQ(konto->m_setWerte.size(), 2u);
    EXPECT_EQ(konto->m_setWerte[0].m_ulZeile, 100u);
    EXPECT_EQ(konto->m_setWerte[1].m_dWerte[2], 3);
}

TEST_F(Records, AreOneObjectForAllWhoAsk) {
    const auto konto = StoredKonto(1, "eins");
    const std::uint32_t version = konto->Version();
    // The same pointer, not just equal contents: a record that is in memory exists there once.
    EXPECT_EQ(Find(1).Get(), konto.Get());

    Ref<Konto> found;
    // The way by id leads to the same object as the way by index.
    ASSERT_EQ(PtObject::Find(konto->Id(), found.Out()), 0);
    EXPECT_EQ(found.Get(), konto.Get());

    found->m_strBezeichnung = "anders";
    ASSERT_EQ(found->Store(), 0);
    // The change was made through the other reference, but both share one object and therefore one
    // version.
    EXPECT_NE(konto->Version(), version);
}

TEST_F(Records, WriteNothingWithoutAChange) {
    const auto konto = StoredKonto(1);
    const std::uint64_t changes = m_base->Changes<Konto>();
    // Storing an unchanged record succeeds, but it must not count as a change of its class.
    EXPECT_EQ(konto->Store(), 0);
    EXPECT_EQ(m_base->Changes<Konto>(), changes);
}

TEST_F(Records, RefuseAUniqueKeyThatExists) {
    StoredKonto(1, "der erste");
    const auto second = NewKonto(1, "der zweite");
    EXPECT_EQ(second->Store(), Status::Duplicate);
    // A refused record stays a new one. It can be given another number and stored with the same
    // call.
    EXPECT_FALSE(second->IsStored());
    second->m_ulNummer = 2;
    EXPECT_EQ(second->Store(), 0);
    EXPECT_EQ(Find(1)->m_strBezeichnung, "der erste");
}

TEST_F(Records, TakeAlongWhatTheyOwnWhenTheyAreDeleted) {
    const auto konto = NewKonto(1);
    const auto notiz = MakeRef<Notizzettel>(*m_base);
    // The account owns the note, the child and the voucher, so all three go with it. The counter
    // account set below is a mere reference and owns nothing.
    konto->m_odNotiz.SetReference(notiz.Get());
    const auto vermerk = MakeRef<Vermerk>(*m_base);
    konto->m_setVermerke.Append(*vermerk);
    const auto beleg = NewBeleg(10);
    konto->m_setBelege.Append(*beleg);
    const auto other = NewKonto(2);
    other->m_odGegenkonto.SetReference(konto.Get());
    ASSERT_EQ(konto->Store(), 0);
    ASSERT_EQ(other->Store(), 0);

    ASSERT_EQ(konto->Delete(), 0);
    for (const PtObject* gone : {static_cast<PtObject*>(notiz.Get()), static_cast<PtObject*>(vermerk.Get()),
                                 static_cast<PtObject*>(beleg.Get())})
        EXPECT_FALSE(gone->IsStored());
    Ref<Konto> found;
    // The reference is not emptied when its target goes. It answers Gone, which tells a lost
    // record from one that was never set.
    EXPECT_EQ(other->m_odGegenkonto.Get(found.Out()), Status::Gone);
    EXPECT_EQ(PtAllSet<Vermerk>(*m_base).GetNum(), 0);
    EXPECT_EQ(konto->Delete(), Status::Gone);
    EXPECT_EQ(konto->Store(), Status::Gone);
}

TEST_F(Records, OfADerivedClassAreFoundThroughItsBase) {
    StoredKonto(1);
    {
        // NewKonto() would make a plain Konto, so partition and number are set by hand to let
        // Find() reach this one.
        const auto bank = MakeRef<Bankkonto>(*m_base);
        bank->m_ulTopf = 7;
        bank->m_ulNummer = 2;
        bank->m_strBank = "Sparkasse";
        ASSERT_EQ(bank->Store(), 0);
    }
    Reopen();
    // Find() searches the index of the base class and still gets the object in its real class, so
    // As() can hand out the derived one.
    const Ref<Bankkonto> bank = Find(2).As<Bankkonto>();
    ASSERT_TRUE(bank);
    EXPECT_EQ(bank->m_strBank, "Sparkasse");
    // For a plain account As() gives an empty reference.
    EXPECT_FALSE(Find(1).As<Bankkonto>());
    // The set of the base class counts the derived record too: accounts 1 and 2.
    EXPECT_EQ(PtAllSet<Konto>(*m_base).GetNum(), 2);
    EXPECT_EQ(PtAllSet<Bankkonto>(*m_base).GetNum(), 1);
}

TEST_F(Records, AreDeletedByPartition) {
    const auto kept = NewKonto(1);
    // Number 1 is used twice without a clash, because the unique key consists of partition and
    // number.
    kept->m_ulTopf = 8;
    ASSERT_EQ(kept->Store(), 0);
    const auto konto = NewKonto(1);
    const auto beleg = NewBeleg(10);
    konto->m_setBelege.Append(*beleg);
    ASSERT_EQ(konto->Store(), 0);

    ASSERT_EQ(m_base->DeletePartition(7), 0);
    EXPECT_FALSE(konto->IsStored());
    // A voucher has no partition of its own. It goes because the account that owns it goes.
    EXPECT_FALSE(beleg->IsStored());
    EXPECT_TRUE(kept->IsStored());
}

using Lists = Ledger;

TEST_F(Lists, KeepTheirOrderWhateverIsPutInBetween) {
    const auto konto = StoredKonto(1);
    std::vector<Ref<Beleg>> belege;
    for (std::uint32_t i = 0; i < 5; ++i) {
        belege.push_back(NewBeleg(i));
        ASSERT_EQ(belege[i]->Store(), 0);
    }
    const auto numbers = [&] {
        std::vector<std::uint32_t> found;
        for (const Ref<Beleg>& beleg : Find(1)->m_setBelege) found.push_back(beleg->m_ulNummer);
        return found;
    };
    konto->m_setBelege.Append(*belege[0]);
    konto->m_setBelege.Append(*belege[1]);
    ASSERT_EQ(konto->Store(), 0);
    konto->m_setBelege.InsertBefore(1, *belege[2]);
    konto->m_setBelege.AddHead(*belege[3]);
    konto->m_setBelege.Append(*belege[0]);
    ASSERT_EQ(konto->Store(), 0);
    // The list starts as 0 1. Inserting 2 before position 1 gives 0 2 1, the new head makes it 3 0
    // 2 1, and the last append adds 0 a second time. One voucher may stand in a list more than
    // once.
    EXPECT_EQ(numbers(), (std::vector<std::uint32_t>{3, 0, 2, 1, 0}));

    // Between the same two neighbours there is always room for one more.
    for (int i = 0; i < 100; ++i) {
        // Each insert goes right behind position 1, so the list grows there from 5 to 105 entries
        // and is stored after each step.
        konto->m_setBelege.InsertBefore(2, *belege[4]);
        ASSERT_EQ(konto->Store(), 0);
    }
    // Remove() takes out one occurrence per call and returns false when none is left, so the loop
    // ends after all 100.
    while (konto->m_setBelege.Remove(*belege[4])) {
    }
    // The first of the two 0 entries goes and the one at the end stays: 3 0 2 1 0 becomes 3 2 1 0.
    EXPECT_TRUE(konto->m_setBelege.Remove(*belege[0]));
    ASSERT_EQ(konto->Store(), 0);
    const Ref<PtBase> keepOpen; // nothing holds the records any more
    EXPECT_EQ(numbers(), (std::vector<std::uint32_t>{3, 2, 1, 0}));
}

TEST_F(Lists, AnswerWithoutBeingRead) {
    auto konto = StoredKonto(1);
    std::vector<Ref<Beleg>> belege;
    for (std::uint32_t i = 0; i < 4; ++i) {
        belege.push_back(NewBeleg(i));
        konto->m_setBelege.Append(*belege[i]);
    }
    ASSERT_EQ(konto->Store(), 0);
    // The account is let go and fetched again, so its list has not been walked when the changes
    // below are made.
    konto.Clear();
    konto = Find(1);

    EXPECT_TRUE(konto->m_setBelege.Remove(*belege[1]));
    konto->m_setBelege.Append(*belege[2]);
    EXPECT_FALSE(konto->m_setBelege.Contains(*belege[1]));
    EXPECT_TRUE(konto->m_setBelege.Contains(*belege[2]));
    // Of 0 1 2 3 the removal leaves 0 2 3, and the append makes it 0 2 3 2. That is four entries,
    // with the first 2 at position 1.
    EXPECT_EQ(konto->m_setBelege.Count(), 4);
    EXPECT_EQ(konto->m_setBelege.Find(*belege[2]), 1);
    ASSERT_EQ(konto->Store(), 0);
    EXPECT_EQ(konto->m_setBelege.Count(), 4);
}

TEST_F(Lists, TellOfElementsThatAreGone) {
    const auto konto = StoredKonto(1);
    const auto first = NewBeleg(1), second = NewBeleg(2);
    konto->m_setBelege.Append(*first);
    konto->m_setBelege.Append(*second);
    ASSERT_EQ(konto->Store(), 0);
    ASSERT_EQ(first->Delete(), 0);

    Ref<Beleg> found;
    // The deleted voucher keeps its place in the list. The cursor stands on it although the answer
    // is Gone, so one step on from there reaches the second voucher.
    EXPECT_EQ(konto->m_setBelege.Get(found.Out(), 0), Status::Gone);
    EXPECT_EQ(konto->m_setBelege.Get(found.Out(), 1, Seek::Current), 0);
    EXPECT_EQ(found.Get(), second.Get());
    EXPECT_EQ(konto->m_setBelege.Get(found.Out(), 1, Seek::Current), Status::EndOfSet);
    // DropGone() returns how many dead places it removed.
    EXPECT_EQ(konto->m_setBelege.DropGone(), 1);
    EXPECT_EQ(konto->m_setBelege.Count(), 1);
}

TEST_F(Lists, OfChildrenStoreDeleteAndMoveThem) {
    const auto konto = StoredKonto(1), other = StoredKonto(2);
    std::vector<Ref<Vermerk>> children;
    for (std::uint32_t i = 0; i < 3; ++i) {
        children.push_back(MakeRef<Vermerk>(*m_base));
        children[i]->m_ulArt = i;
        konto->m_setVermerke.Append(*children[i]);
    }
    ASSERT_EQ(konto->Store(), 0);

    children[0]->m_strText = "geändert";                    // stored with its owner
    // A child lives only as long as an owner has it. Taken out here and put nowhere else, it is
    // deleted when the account is stored.
    EXPECT_TRUE(konto->m_setVermerke.Remove(*children[1])); // deleted
    EXPECT_TRUE(konto->m_setVermerke.Remove(*children[2])); // moved
    other->m_setVermerke.Append(*children[2]);
    // The old owner is stored first. By then child 2 already belongs to the other account, so this
    // Store() must not delete it.
    ASSERT_EQ(konto->Store(), 0);
    ASSERT_EQ(other->Store(), 0);
    EXPECT_FALSE(children[1]->IsStored());
    EXPECT_TRUE(children[2]->IsStored());

    ASSERT_EQ(children[0]->Delete(), 0);
    // Unlike a list of references, which answers Gone for a deleted voucher, a list of children
    // loses the entry at once.
    EXPECT_EQ(konto->m_setVermerke.Count(), 0);
    EXPECT_EQ(other->m_setVermerke.Count(), 1);
    Reopen();
    EXPECT_EQ(Find(1)->m_setVermerke.Count(), 0);
    Ref<Vermerk> moved;
    ASSERT_EQ(Find(2)->m_setVermerke.Get(moved.Out(), 0), 0);
    EXPECT_EQ(moved->m_ulArt, 2u);
}

using Sets = Ledger;

TEST_F(Sets, AreWalkedWhileTheirRecordsChange) {
    UnitOfWork unit(*m_base);
    for (std::uint32_t i = 1; i <= 1000; ++i) StoredKonto(i * 10);
    // The set is walked by index while the loop deletes the current record and adds one further
    // on.
    PtAllSet<Konto> konten(*m_base);
    ASSERT_EQ(konten.SortByIndex("KontoIndex"), 0);
    std::uint32_t seen = 0;
    for (const Ref<Konto>& konto : konten) {
        ++seen;
        // The numbers run from 10 to 10000 in tens, so every second account goes, 500 in all.
        if (konto->m_ulNummer % 20 == 0) {
            ASSERT_EQ(konto->Delete(), 0);
        }
        // 5011 lies just ahead of the cursor and is therefore still visited.
        if (konto->m_ulNummer == 5010) StoredKonto(5011);
    }
    // 1000 accounts and the new one are seen, and 1001 less the 500 deleted leaves 501.
    EXPECT_EQ(seen, 1001u);
    EXPECT_EQ(konten.GetNum(), 501);
}

TEST_F(Sets, MoveTheirCursorLikeAListOfPositions) {
    UnitOfWork unit(*m_base);
    // The accounts are stored from 1000 down to 701, so the order of the index is the reverse of
    // the order of storing.
    for (std::uint32_t i = 0; i < 300; ++i) StoredKonto(1000 - i);
    PtAllSet<Konto> konten(*m_base);
    ASSERT_EQ(konten.SortByIndex("KontoIndex"), 0);
    Ref<Konto> konto;
    // One step of the cursor and its expected answer. The number counts only where the status is a
    // success.
    struct Move {
        std::int32_t offset;
        Seek from;
        Status status;
        std::uint32_t number;
    };
    // The moves build on each other, so their order matters. A move that would leave the set
    // answers EndOfSet and keeps the cursor where it was: after the failed step back from 701,
    // five steps on give 706, and after the failed jump to 300 the cursor still stands on 702, so
    // one step on gives 703.
    for (const Move& move : {Move{0, Seek::Start, 0, 701}, Move{-1, Seek::Current, Status::EndOfSet, 0},
                             Move{5, Seek::Current, 0, 706}, Move{299, Seek::Start, 0, 1000},
                             Move{1, Seek::Current, Status::EndOfSet, 0}, Move{0, Seek::Current, 0, 1000},
                             Move{0, Seek::End, 0, 1000}, Move{-2, Seek::End, 0, 998},
                             Move{2, Seek::Start, 0, 703}, Move{-1, Seek::Current, 0, 702},
                             Move{300, Seek::Start, Status::EndOfSet, 0}, Move{1, Seek::Current, 0, 703}}) {
        EXPECT_EQ(konten.Get(konto.Out(), move.offset, move.from), move.status) << move.offset;
        if (move.status.Ok()) {
            EXPECT_EQ(konto->m_ulNummer, move.number);
        }
    }
    // The place stays when its record goes.
    ASSERT_EQ(konto->Delete(), 0);
    // Account 703 was current and is deleted, yet one step on is 704 and not 705.
    ASSERT_EQ(konten.Get(konto.Out(), 1, Seek::Current), 0);
    EXPECT_EQ(konto->m_ulNummer, 704u);
}

TEST_F(Sets, FindByKey) {
    for (const std::uint32_t number : {10, 20, 30}) StoredKonto(number);
    // Number 25 exists in another partition. The search for 7 and 25 must compare the whole key
    // and not be content with this one.
    const auto foreign = NewKonto(25);
    foreign->m_ulTopf = 8;
    ASSERT_EQ(foreign->Store(), 0);

    PtAllSet<Konto> konten(*m_base);
    ASSERT_EQ(konten.SortByIndex("KontoIndex"), 0);
    Ref<Konto> konto;
    // The search wants an exact match: neither 20 nor 30 is offered instead, and the reference
    // stays empty.
    EXPECT_EQ(konten.Search(konto.Out(), 7u, 25u), Status::NotFound);
    EXPECT_FALSE(konto);
    // The new account is stored at once, with both key parts filled in, as the lookup by number
    // shows.
    ASSERT_EQ(konten.SearchOrCreate(konto.Out(), 7u, 25u), 0);
    EXPECT_TRUE(konto->IsStored());
    EXPECT_EQ(Find(25).Get(), konto.Get());
}

TEST_F(Sets, ScanValuesWithThoseThatAreNotStoredYet) {
    const auto first = NewKonto(1), second = NewKonto(2);
    first->m_setWerte.Put({10, 0, {1, 0, 0}});
    second->m_setWerte.Put({10, 0, {2, 0, 0}});
    second->m_setWerte.Put({20, 0, {3, 0, 0}});
    ASSERT_EQ(first->Store(), 0);
    ASSERT_EQ(second->Store(), 0);
    // This change is not stored. The scan has to deliver 7 here and not the 1 that is in the file.
    first->m_setWerte.Put({10, 0, {7, 0, 0}});

    PtAllSet<Konto> konten(*m_base);
    ASSERT_EQ(konten.SortByIndex("KontoIndex"), 0);
    std::vector<double> found;
    ASSERT_EQ(konten.Scan(
                  &Konto::m_setWerte,
                  [&](const Konto& konto, const Monatswert& wert) {
                      found.push_back(konto.m_ulNummer * 1000 + wert.m_ulZeile + wert.m_dWerte[0]);
                  },
                  &Monatswert::m_ulZeile, &Monatswert::m_dWerte),
              0);
    EXPECT_EQ(found, (std::vector<double>{1017, 2012, 2023}));
}

using Queries = Ledger;

TEST_F(Queries, AnswerByMembers) {
    const char* const names[] = {"Zins", "Übertrag", "Uhr", "über", "100*", "1000", "ubahn"};
    std::uint32_t number = 0;
    for (const char* name : names) StoredKonto(++number, name);
    // Account 3 gets one link of each kind, so each Has() query below can have only "3" as its
    // answer.
    const auto marked = Find(3);
    const auto beleg = NewBeleg(99, 12.5);
    marked->m_setBelege.Append(*beleg);
    marked->m_setWerte.Put({500, 1, {}});
    const auto vermerk = MakeRef<Vermerk>(*m_base);
    vermerk->m_ulArt = 4;
    marked->m_setVermerke.Append(*vermerk);
    marked->m_odGegenkonto.SetReference(Find(1).Get());
    marked->m_setVorgaben = {{77, 0, {}}};
    ASSERT_EQ(marked->Store(), 0);

    using Q = PtQuery<Konto>;
    // Strings the numbers of the accounts found together in the order of the result. That is
    // unambiguous because they all have one digit.
    const auto run = [&](const Q& query) {
        PtOnDemandSet<Konto> found;
        EXPECT_EQ(query.Run(*m_base, found), 0);
        std::string numbers;
        for (const Ref<Konto>& konto : found) numbers += std::to_string(konto->m_ulNummer);
        return numbers;
    };
    EXPECT_EQ(run(Q().Set(&Konto::m_ulNummer, 3, Op::Less)), "12");
    EXPECT_EQ(run(Q().Set(&Konto::m_ulNummer, 3, Op::NotEqual).First(3)), "124");
    // The answer does not follow the order of the list, and a number that nobody has is passed
    // over.
    EXPECT_EQ(run(Q().Among(&Konto::m_ulNummer, {6, 2, 99})), "26");
    // An empty list matches nothing, rather than dropping the condition.
    EXPECT_EQ(run(Q().Among(&Konto::m_ulNummer, {})), "");
    // The star is an ordinary character here, so 1000 does not match. In Match() it stands for any
    // ending.
    EXPECT_EQ(run(Q().Set(&Konto::m_strBezeichnung, "100*")), "5");
    EXPECT_EQ(run(Q().Begins(&Konto::m_strBezeichnung, "100")), "56");
    // Case does not matter, but the umlaut does: accounts 2 and 4 match, Uhr and ubahn do not.
    EXPECT_EQ(run(Q().Match(&Konto::m_strBezeichnung, "Ü*")), "24");
    // For sorting, ü counts like u and case is ignored, which gives ubahn, über, Übertrag, Uhr.
    EXPECT_EQ(run(Q().SortBy(&Konto::m_strBezeichnung)), "5674231" + std::string());
    EXPECT_EQ(run(Q().SortBy(&Konto::m_ulNummer, Order::Descending).First(2)), "76");
    EXPECT_EQ(
        run(Q().Set(&Konto::m_ulNummer, 1, Op::Greater).AnyOf([](Q& any) {
            any.Set(&Konto::m_ulNummer, 1).Set(&Konto::m_ulNummer, 7);
            any.AllOf([](Q& all) {
                all.Set(&Konto::m_ulNummer, 2, Op::GreaterEqual).Set(&Konto::m_ulNummer, 3, Op::LessEqual);
            });
        })),
        "237");
    EXPECT_EQ(run(Q().Has(&Konto::m_setBelege, PtQuery<Beleg>().Set(&Beleg::m_dBetrag, 12.5))), "3");
    EXPECT_EQ(run(Q().Has(&Konto::m_setBelege, beleg->Id())), "3");
    PtOnDemandSet<Beleg> belege;
    for (const std::uint32_t anderes : {1u, 2u}) {
        // Asks for vouchers in the lists of accounts 1 and 3, then of 2 and 4. The second run uses
        // the same result set and must leave it empty, not add to it.
        const auto query =
            PtQuery<Beleg>().In(&Konto::m_setBelege, std::vector{Find(anderes), Find(2 + anderes)});
        EXPECT_EQ(query.Run(*m_base, belege), 0);
        EXPECT_EQ(belege.Count(), anderes == 1); // account 3 has it
    }
    EXPECT_EQ(run(Q().Has(&Konto::m_setVermerke, PtQuery<Vermerk>().Set(&Vermerk::m_ulArt, 4))), "3");
    EXPECT_EQ(run(Q().Has(&Konto::m_setWerte, PtQuery<Monatswert>().Set(&Monatswert::m_ulZeile, 500))), "3");
    EXPECT_EQ(run(Q().Has(&Konto::m_setVorgaben, PtQuery<Monatswert>().Set(&Monatswert::m_ulZeile, 77))),
              "3");
    EXPECT_EQ(run(Q().Has(&Konto::m_odGegenkonto, PtQuery<Konto>().Set(&Konto::m_strBezeichnung, "Zins"))),
              "3");

    std::string read;
    ASSERT_EQ(Q().Begins(&Konto::m_strBezeichnung, "100")
                  .SortBy(&Konto::m_ulNummer, Order::Descending)
                  .Scan(
                      *m_base,
                      [&](const Konto& konto) {
                          read += std::to_string(konto.m_ulNummer) + konto.m_strBezeichnung.Utf8() + " ";
                      },
                      &Konto::m_ulNummer, &Konto::m_strBezeichnung),
              0);
    EXPECT_EQ(read, "61000 5100* ");
}

TEST_F(Queries, NarrowAList) {
    const auto konto = StoredKonto(1);
    // Numbers run from 9 down to 0 and the amount alternates between 0 and 1, so the amount 1
    // belongs to 8, 6, 4, 2 and 0.
    for (std::uint32_t i = 0; i < 10; ++i) konto->m_setBelege.Append(*NewBeleg(9 - i, i % 2));
    // This voucher has the right amount but is not in the list, so the query must not return it.
    const auto other = NewBeleg(100, 1);
    ASSERT_EQ(other->Store(), 0);
    ASSERT_EQ(konto->Store(), 0);

    PtOnDemandSet<Beleg> odd, small;
    ASSERT_EQ(
        konto->m_setBelege.Query(PtQuery<Beleg>().Set(&Beleg::m_dBetrag, 1).SortBy(&Beleg::m_ulNummer), odd),
        0);
    EXPECT_EQ(odd.Count(), 5);
    ASSERT_EQ(odd.Query(PtQuery<Beleg>().Set(&Beleg::m_ulNummer, 4, Op::Less), small), 0);
    // A result can be queried again: of 0 2 4 6 8 only 0 and 2 are below 4.
    EXPECT_EQ(small.Count(), 2);

    std::vector<std::uint32_t> read;
    const auto untilThree = [&](const Beleg& beleg) {
        EXPECT_NE(beleg.Id().id, 0);
        read.push_back(beleg.m_ulNummer);
        // Done lets the scan go on. Stopped ends it and becomes the answer of the scan itself.
        return beleg.m_ulNummer == 3 ? Status(Status::Stopped) : Status(Status::Done);
    };
    EXPECT_EQ(konto->m_setBelege.ScanBackward(untilThree, &Beleg::m_ulNummer), Status::Stopped);
    // The list was filled from 9 downwards, so read backward it starts with 0.
    EXPECT_EQ(read, (std::vector<std::uint32_t>{0, 1, 2, 3}));
    // A result stays as it is while its records go.
    for (const Ref<Beleg>& beleg : odd) ASSERT_EQ(beleg->Delete(), 0);
    EXPECT_EQ(odd.Count(), 5);
}
