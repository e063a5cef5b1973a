/*
 * Exercises the checks that a company's rows and data go through: circular and too deep
 * dependencies, plans in locked months, the walk over the rows of a cost centre and the search for
 * fine control of accounts. The tests build a valid state, ask, change one thing and ask again, so
 * each answer depends on the steps before it. For the row checks, Befund joins the result with the
 * last message in the log.
 */
#include "jahr.h"

#include "rows/kontenbereiche.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Pruefungen : public Jahr {
protected:
    // Drops the status, since the tests set up bases which the check is meant to complain about. A
    // basis of 0 ends the dependence again.
    void PlaneInProzent(std::int32_t nummer, std::uint32_t basis) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        Aendere(zeile.As<TKostArt>(),
                [&](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Prozentual, basis, -1, 0); });
    }
    // What the user is told; empty when all is well.
    PtString Befund() {
        // The log keeps growing over a test, so its length before the call is what shows whether
        // this check wrote something.
        const std::size_t before = host.log.Texts().size();
        const bool allesGut = host.Kreis().CheckAllErgZeilen(true);
        EXPECT_EQ(allesGut, host.log.Texts().size() == before);
        return allesGut ? PtString() : host.log.Texts().back();
    }
};

} // namespace

TEST_F(Pruefungen, FindRowsThatLeadBackToThemselves) {
    Kostenarten({10, 11, 12});
    Kennzahl(50, "Addition(Z10,Z11)");
    Kennzahl(51, "Summe(Z10,Z50)");
    Kennzahl(52, "Addition(Z51,Z50)");
    PlaneInProzent(12, 50);
    EXPECT_EQ(Befund(), "");
    // Closes a circle: row 11 needs 52, which needs 50, which adds row 11.
    PlaneInProzent(11, 52);
    EXPECT_EQ(Befund(), "Die Ergebniszeile 52 wird für die prozentuale Planung der Zeile 11 als Basiszeile "
                        "verwendet. ");
    PlaneInProzent(11, 0);
    EXPECT_EQ(Befund(), "");

    // Each of two cost types is planned by a key figure that uses the other one.
    Kennzahl(60, "Addition(Z11,K1)");
    Kennzahl(61, "Addition(Z10,K1)");
    PlaneInProzent(10, 60);
    EXPECT_EQ(Befund(), "");
    // The circle runs through two plans: 10 needs 60, that uses 11, that needs 61, and that uses
    // 10 again.
    PlaneInProzent(11, 61);
    EXPECT_EQ(Befund(), "Die Ergebniszeile 60 wird für die prozentuale Planung der Zeile 10 als Basiszeile "
                        "verwendet. ");
    PlaneInProzent(11, 0);

    // Row 71 does not exist yet, which is no circle.
    Kennzahl(70, "Addition(Z10,Z71)");
    EXPECT_EQ(Befund(), "");
    Kennzahl(71, "Addition(Z50,Z73)");
    Kennzahl(73, "Summe(Z71,Z72)");
    // The path begins at row 70, which only leads into the circle of 71 and 73, and ends where a
    // row comes up twice.
    EXPECT_EQ(Befund(), " Zeile 70 ->  Zeile 71 ->  Zeile 73 ->  Zeile 71");
}

// Files and other programs may bring any formula.
TEST_F(Pruefungen, FindRowsThatNestTooDeep) {
    Kostenarten({1});
    Stelle(1);
    Stelle(2, {1});
    Setze(1, 1, {3});
    const auto stapele = [&](std::int32_t von, std::int32_t bis) {
        UnitOfWork unit(host.Base());
        for (std::int32_t zeile = von; zeile <= bis; ++zeile)
            Kennzahl(zeile, "Addition(Z" + std::to_string(zeile - 1) + ",K0)");
        EXPECT_EQ(unit.Commit(), 0);
    };
    // Row 1 is a cost type, so rows 2 to 201 are the 200 formulas that are still allowed.
    constexpr std::int32_t letzte = TKostRechenTree::MaxStufen + 1;
    stapele(2, letzte);
    EXPECT_EQ(Befund(), "");
    // Adding 0 at each level must carry the 3 of January to the top unchanged, in the cost centre
    // as in the area, by month, year and total.
    for (const std::uint32_t kst : {1, 2})
        for (const PeriodeWert sicht : {PeriodeWert::Monat, PeriodeWert::Jahr, PeriodeWert::Gesamt})
            EXPECT_EQ(Frage(letzte, kst, Wertart::Ist, sicht).monate.front(), 3) << kst;

    stapele(letzte + 1, 10'000);
    EXPECT_EQ(Befund(), "Unter der Ergebniszeile 202 bauen mehr als 200 Formeln aufeinander auf.");
    // Calculating such a row has to end with a status as well, not just the check.
    EXPECT_EQ(Frage(10'000, 1).code, Status::Failed);
}

TEST_F(Pruefungen, FindPlansInLockedMonths) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Setze(1, 10, {5}, Wertindex::Plan, 2023);
    Setze(1, 20, {5}, Wertindex::Plan, 2024);
    // An actual value, which does not count as a plan in a locked month and so keeps row 30 out of
    // both lists.
    Setze(1, 30, {5}, Wertindex::Ist, 2023);
    const auto gesperrt = [&] {
        std::vector<std::uint32_t> zeilen;
        for (const std::uint32_t zeile : {10, 20, 30})
            if (host.Kreis().LiegenGesperrteDatenVor(zeile)) zeilen.push_back(zeile);
        return zeilen;
    };
    EXPECT_THAT(gesperrt(), IsEmpty());
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2023, 1, 1}), 0);
    EXPECT_THAT(gesperrt(), ElementsAre(10));
    // The first date is the same as before; the second one moves the lock for plans from January
    // 2023 to January 2024, where row 20 has its value.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 1, 31}), 0);
    EXPECT_THAT(gesperrt(), ElementsAre(10, 20));
}

TEST_F(Pruefungen, WalkTheRowsOfACostCentre) {
    Kostenarten({10, 20, 30});
    Stelle(1);
    Setze(1, 10, {5});
    Setze(1, 30, {5});
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(1, werte.Out(), false), 0);
    const auto zeilen = [&] {
        std::vector<std::uint32_t> alle;
        // Starts before the first row. The same variable is passed twice, so each call continues
        // from the row found last, until the status is no longer Ok.
        std::uint32_t zeile = 0;
        while (host.Kreis().GetNextKoA(werte.Get(), zeile, zeile).Ok()) alle.push_back(zeile);
        return alle;
    };
    EXPECT_THAT(zeilen(), ElementsAre(10, 30));
    // From here on row 20 is visited too, though it has no values.
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    EXPECT_THAT(zeilen(), ElementsAre(10, 20, 30));
}

TEST_F(Pruefungen, FindFineControlInAnyYear) {
    Kostenarten({10});
    TKostKreis& kreis = host.Kreis();
    ASSERT_EQ(kreis.LockObject(), 0);
    (void)kreis.SetKontozuordnungFeinsteuerung(true);
    ASSERT_EQ(kreis.SaveDBObj(), 0);
    ASSERT_EQ(kreis.UnLockObject(), 0);
    ASSERT_EQ(Wj()->SetKontoZuordnung(true), 0);
    TKontenbereiche konten(kreis, Wj().Get());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(10, 0, 4000, 4999, bereich.Out()), 0);
    // The range alone is not fine control yet; it becomes so when SetHaben(false) narrows it.
    EXPECT_FALSE(kreis.CheckForKontozuordnungFeinsteuerung(false));
    bereich->SetHaben(false);
    ASSERT_EQ(bereich->ValidateBereich(&konten), 0);
    // With true the check only answers, with false it also logs a message. The silent call comes
    // first so that the empty log proves this.
    EXPECT_TRUE(kreis.CheckForKontozuordnungFeinsteuerung(true));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_TRUE(kreis.CheckForKontozuordnungFeinsteuerung(false));
    EXPECT_EQ(host.log.Texts().size(), 1u);
}
