// The rows of a unit: found and made by number, alone and beside other workstations, and changed all at once.
#include "zeilenstamm.h"

#include "andererplatz.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks the manager of a unit's rows: making and finding them by number, walking through them,
// and changes that touch all of them at once. Most rows come from Neu, while tests about creation
// call CreateZeile directly to see its result. The manager keeps the rows it has read, so some
// tests look at them again after ClearCache, host.Restart() or the work of a second workstation.
// Changes to all rows go on past those that fail and report the failure at the end.
class Zeilenverwaltung : public Zeilenstamm {
protected:
    std::vector<std::uint32_t> Nummern() {
        std::vector<std::uint32_t> nummern;
        for (const Ref<TKostZeile>& zeile : Verwaltung().Alle()) nummern.push_back(zeile->GetNummer());
        return nummern;
    }
    static double Sofort(const Ref<TKostArt>& art, std::int32_t alternative) {
        double sofort = 0, monate[12] = {};
        std::int32_t feste = 0;
        EXPECT_EQ(art->GetLiquidKey(sofort, monate, feste, alternative, 0), 0);
        return sofort;
    }
};

} // namespace

TEST_F(Zeilenverwaltung, MakesEveryKindOfRowOnce) {
    struct Fall {
        std::int32_t nummer, art, wird;
    };
    // The numbers fall while the kinds rise, so the sorted list below can't come from the order of
    // creation. The unknown kinds 7 and -1 become cost types, and 99,999,999 is the largest number
    // allowed.
    for (const Fall& fall : {Fall{5, 0, 0}, Fall{4, 1, 1}, Fall{3, 2, 2}, Fall{2, 3, 3}, Fall{1, 4, 4},
                             Fall{6, 7, 0}, Fall{99'999'999, -1, 0}}) {
        Ref<TKostZeile> zeile, found;
        ASSERT_EQ(Verwaltung().CreateZeile(zeile.Out(), fall.nummer, fall.art), 0);
        EXPECT_EQ(zeile->GetType(), fall.wird);
        EXPECT_EQ(host.Kreis().GetZeile(found.Out(), fall.nummer), 0);
        EXPECT_EQ(found, zeile);
    }
    // 5 and 4 are taken, 4 by a row of another kind; the others are outside 1 to 99,999,999. The
    // output stays empty after a refusal.
    for (const std::int32_t nummer : {5, 4, 0, -5, 100'000'000}) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(Verwaltung().CreateZeile(zeile.Out(), nummer, 0), Status::Failed) << nummer;
        EXPECT_FALSE(zeile);
    }
    EXPECT_THAT(Nummern(), ElementsAre(1, 2, 3, 4, 5, 6, 99'999'999));
    host.Restart();
    EXPECT_THAT(Nummern(), ElementsAre(1, 2, 3, 4, 5, 6, 99'999'999));
    // Row 4 was made as kind 1, and the class must be found again from what was stored.
    EXPECT_TRUE(Zeile<TKostKennZahl>(4));
    EXPECT_THAT(Verwaltung(1).Alle(), IsEmpty()) << "the other unit has rows of its own";
}

// Imports ask for all of them again and again.
TEST_F(Zeilenverwaltung, NewRowsComeToThoseThatWereRead) {
    for (const std::int32_t nummer : {10, 30, 50}) Neu(nummer);
    std::vector<std::uint32_t> gesehene;
    // Rows 5, 25 and 45 are made while the loop runs. It goes on over the rows it began with, and
    // the next call of Alle has the new ones in their places.
    for (const Ref<TKostZeile>& zeile : Verwaltung().Alle()) {
        gesehene.push_back(zeile->GetNummer());
        Neu(static_cast<std::int32_t>(zeile->GetNummer()) - 5);
    }
    EXPECT_THAT(gesehene, ElementsAre(10, 30, 50)) << "whoever walks through them isn't disturbed";
    EXPECT_THAT(Nummern(), ElementsAre(5, 10, 25, 30, 45, 50));
    {
        // The unit of work ends without being confirmed, which takes both rows back. Row 20 was
        // already listed and row 40 not yet, and neither may remain among the rows kept in memory.
        const UnitOfWork unit(host.Base());
        Neu(20);
        EXPECT_THAT(Nummern(), ElementsAre(5, 10, 20, 25, 30, 45, 50));
        Neu(40);
    }
    EXPECT_THAT(Nummern(), ElementsAre(5, 10, 25, 30, 45, 50)) << "they were taken back";
    EXPECT_TRUE(Verwaltung().IsFreeNr(40));
}

TEST_F(Zeilenverwaltung, FindsNeighboursAndIntervals) {
    for (const std::int32_t nummer : {10, 20, 30}) Neu(nummer);
    const auto neighbour = [&](std::uint32_t nummer, std::int32_t richtung) {
        // The second argument goes in as a direction, -1 for the row before and 0 for the one
        // after, and comes out as the number found. On failure it keeps the direction, hence the
        // pair (-1, -1) for row 10.
        const Status found = Verwaltung().GetPrevNextNr(nummer, richtung);
        return std::pair<std::int32_t, std::int32_t>(found, richtung);
    };
    EXPECT_EQ(neighbour(20, -1), std::pair(0, 10));
    EXPECT_EQ(neighbour(20, 0), std::pair(0, 30));
    EXPECT_EQ(neighbour(15, 0), std::pair(0, 20));
    EXPECT_EQ(neighbour(10, -1), std::pair(-1, -1));
    EXPECT_EQ(neighbour(30, 0), std::pair(-1, 0));
    EXPECT_EQ(Verwaltung().Bereich(11, 30).size(), 2u);
    // Both ends belong to the interval, so 11 to 30 holds rows 20 and 30. With the ends swapped it
    // is empty.
    EXPECT_EQ(Verwaltung().Bereich(30, 11).size(), 0u);
}

TEST_F(Zeilenverwaltung, IsWalkedByTheHostBetweenItsEnds) {
    Ref<TKostZeile> zeile;
    EXPECT_NE(Verwaltung().GetFirst(zeile.OutObject()), 0);
    for (const std::int32_t nummer : {10, 20, 30}) Neu(nummer);
    const auto step = [&](Status (TContent::*move)(TObject*&)) {
        const Status moved = (Verwaltung().*move)(zeile.OutObject());
        return std::pair<std::int32_t, std::uint32_t>(moved, zeile ? zeile->GetNummer() : 0);
    };
    EXPECT_EQ(step(&TContent::GetFirst), std::pair(0, 10u));
    // The two ends differ: GetPrev on the first row returns 0 and gives it again, while GetNext on
    // the last one returns 1. In both cases the position stays.
    EXPECT_EQ(step(&TContent::GetPrev), std::pair(0, 10u));
    EXPECT_EQ(step(&TContent::GetNext), std::pair(0, 20u));
    EXPECT_EQ(step(&TContent::GetNext), std::pair(0, 30u));
    EXPECT_EQ(step(&TContent::GetNext), std::pair(1, 30u));
    EXPECT_EQ(Verwaltung().GetAt(zeile.OutObject(), 0), 0);
    // GetAt counts from 0 and also moves the position, so the next row after place 0 is 20.
    EXPECT_EQ(step(&TContent::GetNext), std::pair(0, 20u));
    EXPECT_NE(Verwaltung().GetAt(zeile.OutObject(), 3), 0);
    EXPECT_NE(Verwaltung().GetAt(zeile.OutObject(), -1), 0);
    EXPECT_EQ(step(&TContent::GetLast), std::pair(0, 30u));
}

TEST_F(Zeilenverwaltung, TellsOfARecordThatIsNoRow) {
    Neu(10);
    // Written as a bare record, since CreateZeile would turn an unknown kind into a cost type. The
    // cache is cleared after each Store so that the record is really read.
    const auto fremd = MakeRef<KostKennziffer>(host.Base());
    fremd->m_ulTopfKostKreis = host.Kreis().TopfId();
    for (const std::uint32_t art : {17u, 0u}) { // no kind of row, and not what a cost type is stored as
        fremd->m_ulNummer = 20;
        fremd->m_ulType = art;
        ASSERT_EQ(fremd->Store(), 0);
        Verwaltung().ClearCache();
        EXPECT_THAT(Nummern(), ElementsAre(10));
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), 20), Status::Failed);
        EXPECT_FALSE(zeile);
    }
    EXPECT_THAT(
        host.log.Texts(),
        testing::Each(testing::Property(
            &PtString::Utf8,
            testing::EndsWith("Zeile falschen Typs gefunden, bitte wenden Sie sich an den Hersteller!"))));
    // Each is also satisfied by an empty list, so this line makes sure that there was a message at
    // all.
    EXPECT_THAT(host.log.Texts(), testing::Not(IsEmpty()));
}

// --- two workstations

// Both look whether the number is free before either has stored its row.
TEST(ZeilenverwaltungAnZweiPlaetzen, RefusesARowThatTheOtherOneHasJustMade) {
    AndererPlatz anderer([](TBasisKostKreis& kreis) {
        Ref<TKostZeile> zeile;
        return kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 100, TKostZeile::Statistik);
    });
    KostHost host;
    TKostKreis& kreis = host.Kreis();
    Ref<TKostZeile> zeile;
    ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 10, TKostZeile::Kostenart), 0);
    // Reading all rows is what the test rests on: from now on the manager takes its list as
    // complete and doesn't notice the row that the other workstation stores next.
    ASSERT_EQ(kreis.GetZeilenVerwaltung()->Alle().size(), 1u);
    ASSERT_TRUE(anderer.Arbeitet(host.Base()));

    EXPECT_EQ(kreis.GetZeile(zeile.Out(), 100), Status::Failed)
        << "once all rows are known, the file is not asked for a missing one";
    // Row 100 still looks free here, and only storing it meets the other's record. After this
    // refusal the row can be found, which it could not be just before.
    EXPECT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 100, TKostZeile::Kostenart),
              Status::Duplicate);
    EXPECT_FALSE(zeile);
    ASSERT_EQ(kreis.GetZeile(zeile.Out(), 100), 0);
    EXPECT_TRUE(zeile->IsStatistik()) << "the other's";
    EXPECT_EQ(kreis.GetZeilenVerwaltung()->Alle().size(), 2u);
}

// --- all rows at once

TEST_F(Zeilenverwaltung, SetsHowAllRevenuesOrCostsArePaid) {
    const Ref<TKostArt> lohn = Neu(10), miete = Neu(20), umsatz = Neu(30), abschreibung = Neu(40),
                        statistik = Neu(50, "", TKostZeile::Statistik);
    Aendere(umsatz, [](TKostArt& art) { art.SetErloes(true); });
    Aendere(abschreibung, [](TKostArt& art) { art.SetLiquid(false); });
    const double monate[12] = {70};
    const auto anderer = host.OtherLogin();
    ASSERT_EQ(anderer->Lock(miete->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(Verwaltung().SetLiqKeyForAllKoA(30, monate, false, 0), Status::Locked)
        << "somebody is editing one of them";
    // Only row 10 gets the 30. Row 20 is locked, row 30 is revenue, row 40 doesn't count for
    // liquidity and row 50 is no cost type, so they stay at 100.
    for (const auto& [art, sofort] :
         {std::pair(lohn, 30), {miete, 100}, {umsatz, 100}, {abschreibung, 100}, {statistik, 100}})
        EXPECT_EQ(Sofort(art, 0), sofort) << art->GetNummer();
    ASSERT_EQ(anderer->UnLock(miete->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(Verwaltung().SetLiqKeyForAllKoA(50, monate, true, 2), 0);
    host.Restart();
    // The second call set revenues for alternative 2. Row 10 has nothing of its own there and
    // answers with its plan, 30, and the plan of row 30 is untouched at 100.
    EXPECT_EQ(Sofort(Zeile(10), 2), 30);
    EXPECT_EQ(Sofort(Zeile(30), 2), 50);
    EXPECT_EQ(Sofort(Zeile(30), 0), 100);
}

TEST_F(Zeilenverwaltung, CopiesAndDeletesWhatRowsKeepForAPlanAlternative) {
    const double monate[12] = {};
    // Each row gets its own number as the share for alternative 1, which shows later whose value
    // was copied. Row 30 gets none and stands for rows that fall back to the plan.
    for (const std::int32_t nummer : {10, 20})
        Aendere(Neu(nummer), [&](TKostArt& art) { art.SetLiquidKey(nummer, monate, 0, 1); });
    Neu(30);
    EXPECT_EQ(Verwaltung().CopySimulation(0, 2), 0);
    EXPECT_EQ(Sofort(Zeile(10), 2), 100);
    EXPECT_EQ(Verwaltung().CopySimulation(1, 2), 0);
    EXPECT_EQ(Verwaltung().DeleteSimulation(1), 0);
    EXPECT_EQ(Verwaltung().DeleteSimulation(0), 0);
    host.Restart();
    // Alternative 1 is gone and reads like the plan, 100. Alternative 2 keeps its copies of 10 and
    // 20, as they don't depend on their source.
    for (const auto& [nummer, sofort] : {std::pair(10, 10), {20, 20}, {30, 100}}) {
        EXPECT_EQ(Sofort(Zeile(nummer), 1), 100) << nummer;
        EXPECT_EQ(Sofort(Zeile(nummer), 2), sofort) << nummer;
    }
    EXPECT_EQ(Verwaltung().CopySimulation(0, 2), 0) << "it begins like the plan, whatever it had";
    EXPECT_EQ(Sofort(Zeile(10), 2), 100);
    Aendere(Zeile(20), [&](TKostArt& art) { art.SetLiquidKey(20, monate, 0, 2); });
    EXPECT_EQ(Verwaltung().CopySimulation(2, 0), 0) << "the alternative becomes the plan";
    EXPECT_EQ(Sofort(Zeile(20), 0), 20);
}

TEST_F(Zeilenverwaltung, FindsPlansThatFollowAKeyFigureMadeOfThem) {
    const Ref<TKostArt> provision = Neu(20);
    Neu(10);
    const Ref<TKostKennZahl> ertrag = Doppeltes(50, 10);
    ASSERT_EQ(Aendere(provision,
                      [&](TKostArt& art) {
                          EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 50, &host.Kreis()), 0);
                      })
                  ->IsProzPlanung(),
              true);
    // Starts at 9 to show that the check sets it to 0 when nothing is wrong. Row 20 follows 50,
    // which is made of row 10, and that doesn't lead back.
    std::uint32_t zeile = 9;
    EXPECT_EQ(Verwaltung().CheckErgZlnForProzPln(*ertrag, zeile, Verwaltung().Abhaengige()), 0);
    EXPECT_EQ(zeile, 0u);
    // Now the formula is changed so that it uses the cost type.
    Aendere(ertrag, [&](TKostKennZahl& kennzahl) {
        PtBlob formel;
        // Row 60 is made just to borrow its formula, twice row 20, for row 50. Setting and saving
        // it succeeds, so the loop from 20 to 50 and back is found by the check below, which names
        // row 20.
        EXPECT_EQ(Doppeltes(60, 20)->GetXmlFormelBlob(formel), 0);
        EXPECT_EQ(kennzahl.SetXmlFormelBlob(formel), 0);
    });
    EXPECT_EQ(Verwaltung().CheckErgZlnForProzPln(*ertrag, zeile, Verwaltung().Abhaengige()), Status::Failed);
    EXPECT_EQ(zeile, 20u);
    // Row 60 uses row 20 as well, but no plan follows row 60, so there is no loop.
    EXPECT_EQ(Verwaltung().CheckErgZlnForProzPln(*Zeile<TKostKennZahl>(60), zeile, Verwaltung().Abhaengige()),
              0);
}

TEST_F(Zeilenverwaltung, ConvertsAllFormulasThatCanBeRead) {
    const std::pair<std::int32_t, const char*> alte[] = {{1, "E1=K10+K20;K0;K0;00;MM;31;31;31;0;"},
                                                         {2, "unlesbar"},
                                                         {3, "E1=K30-K40;K0;K0;00;MM;31;31;31;0;"}};
    // The old formula is written straight into the record. The unreadable one stands in the
    // middle, so that row 3 shows whether the conversion goes on behind it.
    for (const auto& [nummer, formel] : alte) {
        auto* const record =
            static_cast<KostKennziffer*>(Neu<TKostKennZahl>(nummer, "", TKostZeile::Ergebnis)->GetRecord());
        record->m_strFormel = formel;
        ASSERT_EQ(record->Store(), 0);
    }
    EXPECT_EQ(Verwaltung().KonvertiereKennzahlen(), Status::Failed);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Formel der Ergebniszeile 2 konnte nicht umgewandelt werden: unlesbar"));
    // Read again from the files, to show that the converted formulas were stored although the call
    // as a whole failed.
    host.Restart();
    EXPECT_EQ(Zeile<TKostKennZahl>(1)->GetRechenTree().ToString(), "Z[10] + Z[20]");
    EXPECT_EQ(Zeile<TKostKennZahl>(3)->GetRechenTree().ToString(), "Z[30] - Z[40]");
}

TEST_F(Zeilenverwaltung, NotesThatNamesWereConverted) {
    EXPECT_EQ(Verwaltung().SetLangCode(), Status::Failed); // as ever
    EXPECT_EQ(Verwaltung().SetLangCode(), 0);
    host.Restart();
    EXPECT_EQ(Verwaltung().SetLangCode(), 0);
    const auto anderer = host.OtherLogin();
    // The lock is on the record of the unit itself, not on a row, and that is enough to keep the
    // note from being made.
    ASSERT_EQ(anderer->Lock(host.Kreis(1).GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(Verwaltung(1).SetLangCodeConv(), Status::Locked);
}
