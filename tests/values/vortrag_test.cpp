/*
 * Checks how the amounts of one fiscal year reach the next as a carry-forward, and when that has
 * to be computed anew. The tests write months into 2023, let the unit or the whole project bring
 * them forward and read the result in 2024. A flag of the year says whether its amounts have been
 * passed on: writing values clears it, a complete update sets it, and an update that is held up
 * leaves it unset. Later tests change what the amounts depend on instead, such as formulas, rates,
 * the other unit or the accounting, and expect the next update to follow.
 */
#include "jahr.h"
#include "kompakt.h"
#include "modell.h"
#include "rows/kontenbereiche.h"
#include "values/wertelauf.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Setze writes, BringeVor updates and Am reads what arrived in 2024. Where a test reads without an
// update in between, it wants to see what is there at once.
class Vortrag : public Jahr {
protected:
    // The carry-forward of a year, with its months added up so far.
    double Am(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart = Wertart::Ist,
              std::int32_t alternative = 0) {
        Ref<TKostErgebnis> ergebnis;
        (void)Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst,
                                       {alternative, PeriodeWert::Monat, wertart});
        double fix = 0, variabel = 0;
        // Nothing may have been found, and the answer is 0 then. Otherwise the fixed part, 0, and
        // the variable part, 1, are stored apart and have to be added up.
        if (ergebnis) {
            (void)ergebnis->GetElementWert(fix, 0, TKostElementWerte::Vortrag);
            (void)ergebnis->GetElementWert(variabel, 1, TKostElementWerte::Vortrag);
        }
        return fix + variabel;
    }
    // A cost centre carries nothing forward until this switch is on, and Stelle alone leaves it
    // off.
    Ref<TKostStelle> MitVortrag(std::int32_t nummer) {
        const auto stelle = Stelle(nummer);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
        return stelle;
    }
    // The flag belongs to the year that passes its amounts on. After an update it is 2023 that is
    // up to date, not 2024, which received them.
    bool IsAktuell(std::int32_t jahr) { return Wj(jahr)->GetRecord()->m_ulFlags & 0x2; }

    // Cost centre 1 plans 100 a month for row 10, which makes 1,200 in the first year; alternative 3
    // plans 10.
    void PlaneZweierlei(bool abhaengig) {
        Kostenarten({10});
        MitVortrag(1);
        for (const std::int32_t jahr : {2023, 2024}) Setze(1, 10, Monate(12, 100), Wertindex::Plan, jahr);
        Alternativplan plan;
        // A dependent alternative shows the plan's values wherever it doesn't differ. An
        // independent one has only its own.
        plan.abhaengig = abhaengig;
        ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
        for (const std::int32_t jahr : {2023, 2024})
            Setze(1, 10, Monate(12, 10), Wertindex::OfAlternative(3), jahr);
        BringeVor();
    }
    void BringeVor() { ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0); }
    double PlanAm(std::int32_t alternative) { return Am(10, 1, Wertart::Plan, alternative); }
    Monate Plan(std::int32_t alternative, std::int32_t jahr = 2024) {
        return Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, alternative, 0, 1, jahr).monate;
    }
};

} // namespace

TEST_F(Vortrag, BringsTheYearBeforeAlong) {
    Kostenarten({10, 20});
    // The quotients are added up month by month, and only January has a divisor: 10 / 8 = 1.25.
    // Dividing the sums would give 160 / 8 = 20, so the result itself has to be carried.
    Kennzahl(50, "Division(Z10,Z20)");
    MitVortrag(1);
    Stelle(2);
    // The thirteenth figure is what 2023 had brought along itself, so 10 + 20 + 30 + 100 = 160 go
    // to 2024.
    Setze(1, 10, {10, 20, 30, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100}, Wertindex::Ist, 2023);
    Setze(1, 20, {8}, Wertindex::Ist, 2023);
    Setze(2, 10, {99}, Wertindex::Ist, 2023);
    Setze(1, 10, {1}, Wertindex::Plan, 2023);
    Alternativplan eigen;
    eigen.abhaengig = false;
    ASSERT_EQ(host.Project().CreateSimulation(eigen, 3), 0);
    Setze(1, 10, {5}, Wertindex::OfAlternative(3), 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1), 160);
    EXPECT_EQ(Am(10, 1, Wertart::Plan), 1);
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 3), 5);
    EXPECT_EQ(Am(50, 1), 1.25); // no formula can tell it later
    EXPECT_EQ(Am(10, 2), 0);
    EXPECT_TRUE(IsAktuell(2023));
    EXPECT_FALSE(IsAktuell(2024));

    // Whatever is written afterwards makes it out of date.
    Setze(1, 10, {11}, Wertindex::Ist, 2023);
    EXPECT_FALSE(IsAktuell(2023));
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1), 161);
    // Cost centre 2 had its switch off, so its 99 stayed behind. This call makes it carry forward
    // too.
    ASSERT_EQ(host.Kreis().SetAllKTrVortrag(), 0);
    EXPECT_EQ(Am(10, 2), 99);
}

TEST_F(Vortrag, OfAPlanInPercentIsItsAmount) {
    Kostenarten({10, 20});
    MitVortrag(1);
    // Position 1 is the second row, number 20.
    Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[1].As<TKostArt>(), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    Setze(1, 10, {500}, Wertindex::Plan, 2023);
    Setze(1, 20, {10}, Wertindex::Plan, 2023);
    Setze(1, 10, {1000}, Wertindex::Plan);
    Setze(1, 20, {10}, Wertindex::Plan);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    // 10 percent of 500 is carried as the amount 50, because the percentage would be lost without
    // its base. The total adds 10 percent of 1000 to it and makes 150.
    EXPECT_EQ(Am(20, 1, Wertart::Plan), 50);
    EXPECT_EQ(Frage(20, 1, Wertart::Plan, PeriodeWert::Gesamt).monate.front(), 150);
}

TEST_F(Vortrag, LeavesAYearOutOfDateWhenSomebodyIsAtWork) {
    Kostenarten({10});
    for (const std::int32_t kst : {1, 2}) {
        MitVortrag(kst);
        Setze(static_cast<std::uint32_t>(kst), 10, {7}, Wertindex::Ist, 2023);
        // 2024 gets values too, since it is the object of that year which the other login locks
        // below.
        Setze(static_cast<std::uint32_t>(kst), 10, {7}, Wertindex::Ist, 2024);
    }
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(1, werte.Out(), false), 0);
    {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        // One locked cost centre doesn't keep the other from getting its 7. But the year mustn't
        // be marked as up to date, or the next update would have no reason to come back for cost
        // centre 1.
        EXPECT_NE(host.Kreis().UpdateVortrag2(0, false, false), 0);
        EXPECT_FALSE(IsAktuell(2023));
        EXPECT_EQ(Am(10, 1), 0);
        EXPECT_EQ(Am(10, 2), 7);
    }
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1), 7);
    EXPECT_TRUE(IsAktuell(2023));
}

TEST_F(Vortrag, OfAnAlternativeIsItsOwnEvenIfThereIsNone) {
    Kostenarten({10});
    MitVortrag(1);
    Setze(1, 10, {100}, Wertindex::Plan, 2023);
    ASSERT_EQ(host.Project().CreateSimulation({}, 3), 0);
    // The 0 was entered and differs from the plan's 100, so the alternative has to carry 0 and not
    // fall back on the plan.
    Setze(1, 10, {0}, Wertindex::OfAlternative(3), 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1, Wertart::Plan), 100);
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 3), 0);

    // A new one begins with that of the plan and keeps it when somebody changes a month.
    ASSERT_EQ(host.Project().CreateSimulation({}, 4), 0);
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 4), 100);
    // The alternative now differs from the plan in 2024. The 100 it began with must not get lost
    // over that.
    Setze(1, 10, {5}, Wertindex::OfAlternative(4));
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 4), 100);
}

TEST_F(Vortrag, FollowsWhenOneYearOfAnAlternativeBecomesThePlan) {
    PlaneZweierlei(false);
    EXPECT_EQ(PlanAm(0), 1200);
    EXPECT_EQ(PlanAm(3), 120);
    // The second argument is the position of the year, 1 for 2024 and 0 for 2023. Only 2023 feeds
    // the carry-forward, so the plan keeps its 1200 until that year is taken over as well and
    // leaves 12 * 10 = 120.
    ASSERT_EQ(host.Project().Simulation2Original(3, 1, false), 0);
    BringeVor();
    EXPECT_THAT(Plan(0), testing::Each(10));
    EXPECT_EQ(PlanAm(0), 1200) << "the plan of the year before is what it was";
    ASSERT_EQ(host.Project().Simulation2Original(3, 0, false), 0);
    BringeVor();
    EXPECT_EQ(PlanAm(0), 120);
    EXPECT_EQ(PlanAm(3), 120);
}

TEST_F(Vortrag, OfAnAlternativeThatWasMadeWithActualMonths) {
    PlaneZweierlei(true);
    Setze(1, 10, {700}, Wertindex::Ist, 2023);
    // The months before March 2024 count as booked, and the new alternative takes actual values
    // for them. All of 2023 is among them, so it carries the 700 and not the plan's 1200.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);
    BringeVor();
    Planvorlage vorlage;
    vorlage.von = 0;
    vorlage.abPrognose = true;
    ASSERT_EQ(host.Project().CreateSimulation({}, 4, vorlage), 0);
    BringeVor();
    EXPECT_THAT(Plan(4, 2023), ElementsAre(700));
    EXPECT_EQ(PlanAm(4), 700);
}

TEST_F(Vortrag, OfAnAlternativeFollowsThePlanWhereItDoesNotDiffer) {
    PlaneZweierlei(true);
    ASSERT_EQ(host.Project().CreateSimulation({}, 4), 0);
    Setze(1, 10, {5}, Wertindex::OfAlternative(4)); // in the second year only
    EXPECT_EQ(PlanAm(4), 1200);
    // It is entered, because no year lies before.
    const auto eroeffne = [&](double betrag, std::int32_t index) {
        // Twelve months of 100 and one place more, which takes the opening amount.
        Monate monate(13, 100);
        monate.back() = betrag;
        Setze(1, 10, monate, index, 2023);
    };
    Setze(1, 10, {5}, Wertindex::OfAlternative(4), 2023);
    eroeffne(1000, Wertindex::OfAlternative(3));
    eroeffne(500, Wertindex::Plan);
    BringeVor();
    EXPECT_EQ(PlanAm(0), 1700);
    // Only January is its own: 5 + 11 * 100 from the months and the plan's opening 500 make 1605.
    // Alternative 3 has its own opening amount instead, 1200 + 1000 = 2200.
    EXPECT_EQ(PlanAm(4), 500 + 5 + 1100);
    EXPECT_EQ(PlanAm(3), 2200);

    // Months that equal the plan's follow it, also with a carry-forward of their own.
    Setze(1, 10, {77}, Wertindex::Plan, 2023);
    EXPECT_EQ(Plan(3, 2023)[0], 77);
    BringeVor();
    // The opening amount stays its own while January follows the plan: 1000 + 77 + 11 * 100.
    EXPECT_EQ(PlanAm(3), 2177);
}

TEST_F(Vortrag, OfNothingIsNotThatOfThePlan) {
    PlaneZweierlei(true);
    for (const std::int32_t jahr : {2023, 2024})
        Setze(1, 10, Monate(12, 0), Wertindex::OfAlternative(3), jahr);
    // This makes 2024 equal to the plan again, while 2023 stays at 0. The carry-forward is
    // therefore 0, where the plan has 1200.
    Setze(1, 10, Monate(12, 100), Wertindex::OfAlternative(3));
    BringeVor();
    Planvorlage vorlage;
    vorlage.von = 3;
    ASSERT_EQ(host.Project().CreateSimulation({}, 4, vorlage), 0);
    // The first round reads what making the copy left, the second what an update makes of it.
    for (const char* wann : {"at once", "brought forward"}) {
        EXPECT_THAT(Plan(4, 2023), IsEmpty()) << wann;
        EXPECT_THAT(Plan(4), testing::Each(100)) << wann;
        EXPECT_EQ(PlanAm(4), 0) << wann;
        BringeVor();
    }
    Setze(1, 10, {7}, Wertindex::Plan);
    EXPECT_EQ(Plan(4)[0], 7) << "its months are still those of the plan";
}

TEST_F(Vortrag, CannotMissAChange) {
    Kostenarten({10});
    MitVortrag(1);
    Setze(1, 10, {7}, Wertindex::Ist, 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte(2023).LockQZWerteKSt(1, werte.Out(), false), 0);
    ASSERT_EQ(werte->SetVal(10, 1, 0, 9, false, DestBuchung), 0);
    {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(Wj(2023)->GetRecord()->Id().id, LockMode::Write), 0);
        // Saving has to clear the flag of the year as well. If somebody holds the year, the values
        // mustn't be saved either, or 2024 would keep the old 7 with nothing to show that it is
        // out of date.
        EXPECT_NE(Werte(2023).SaveQZWerteKSt(1), 0) << "the year can't be marked as out of date";
        EXPECT_TRUE(IsAktuell(2023));
    }
    EXPECT_EQ(Werte(2023).SaveQZWerteKSt(1), 0);
    EXPECT_EQ(Werte(2023).UnLockQZWerteKSt(werte.Get()), 0);
    EXPECT_FALSE(IsAktuell(2023));
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1), 9);
}

// Its rows never had values in the same month.
TEST_F(Vortrag, OfAProductThatCameToNothingIsNothing) {
    Kostenarten({10, 20});
    Kennzahl(50, "Multiplikation(Z10,Z20)");
    const auto stelle = MitVortrag(1);
    Setze(1, 10, {100}, Wertindex::Ist, 2023);
    // Row 10 has its 100 in January and row 20 its 6 in February, so the product is 0 in both
    // months. Multiplying the carried sums would give 600.
    Setze(1, 20, {0, 6}, Wertindex::Ist, 2023);
    BringeVor();
    EXPECT_EQ(Am(10, 1), 100);
    EXPECT_EQ(Am(50, 1), 0);

    // Also once that year is gone, and when its cost centre carries nothing forward any more.
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    // Deletes the first year. The helpers seem to find years by position from then on: 2023 below
    // reads the one that is first now.
    ASSERT_EQ(host.Project().DeleteWJs(0, 1), 0);
    for (const bool traegtVor : {true, false}) {
        Aendere(stelle, [&](TKostStelle& neu) { neu.SetVortrag(traegtVor); });
        BringeVor();
        Ref<TKostErgebnis> ergebnis;
        (void)Werte(2023).GetErgebnisWerte(ergebnis.Out(), 50, 1, {});
        EXPECT_EQ(Betraege(ergebnis, {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel},
                           TKostElementWerte::Perioden),
                  Monate())
            << traegtVor;
    }
}

// It carries nothing forward itself, but its key figure reads one that does.
TEST_F(Vortrag, OfAnotherCostCentreStaysOnceItsYearIsDeleted) {
    Kostenarten({10});
    // Z10@1 is row 10 of cost centre 1, so the key figure gets that one's 100 even at cost centre
    // 2.
    Kennzahl(50, "Addition(Z10,Z10@1)");
    MitVortrag(1);
    Stelle(2);
    Setze(1, 10, {100}, Wertindex::Ist, 2023);
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    const auto zweite = [&](std::int32_t jahr) {
        return Frage(50, 2, Wertart::Ist, PeriodeWert::Gesamt, 0, 0, 1, jahr).monate;
    };
    // The total adds the months up with the carry-forward, so the 100 stand in all twelve.
    EXPECT_EQ(zweite(2024), Monate(12, 100));
    ASSERT_EQ(host.Project().DeleteWJs(0, 1), 0);
    EXPECT_EQ(zweite(2023), Monate(12, 100)) << "now the first year";
}

// Nobody posts anything in the year before: it may be closed long since.
TEST_F(Vortrag, FollowsWhateverItWasComputedWith) {
    Kostenarten({10, 20, 30, 40});
    Kennzahl(50, "Multiplikation(Z10,Z20)");
    Kennzahl(51, "Multiplikation(Z10,Division(Z20,K2))");
    MitVortrag(1);
    const auto zweite = Stelle(2);
    const auto bereich = Stelle(900, {1});
    Kennzahl(52, "Addition(Z10@900,K0)");
    for (const std::uint32_t kst : {1u, 2u}) {
        // This makes 100 * 6 = 600 in row 50 and half of it in row 51. Row 52 reads area 900,
        // which has only cost centre 1 so far, so 100.
        Setze(kst, 10, {100}, Wertindex::Ist, 2023);
        Setze(kst, 20, {6}, Wertindex::Ist, 2023);
        Setze(kst, 30, {10}, Wertindex::Plan, 2023);
        Setze(kst, 40, {500}, Wertindex::Plan, 2023);
    }
    const auto art = [&](std::size_t position, const std::function<void(TKostArt&)>& change) {
        Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[position].As<TKostArt>(), change);
    };
    // Two dollars to the euro, so the 500 planned in row 40 are worth 250. At a rate of 4 they are
    // worth 125.
    host.kurse.tabelle.waehrungen = {{Key(7), "$", "USD"}};
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 1, 1}, 2}};
    art(3, [](TKostArt& dollar) {
        dollar.SetPlaneingabeWaehrung(true);
        dollar.SetWaehrungISO("USD");
    });
    BringeVor();

    struct Fall {
        const char* was;
        std::function<void()> aendere;
        std::uint32_t zeile, kst;
        std::int32_t wertart;
        double vorher, nachher;
    };
    const Fall faelle[] = {
        {"a changed formula",
         [&] {
             PtBlob formel;
             const auto& zeilen = host.Kreis().GetZeilenVerwaltung()->Alle();
             // Positions 4 and 5 are rows 50 and 51. Row 50 takes over the formula with the
             // division, 100 * (6 / 2) = 300.
             ASSERT_EQ(zeilen[5].As<TKostKennZahl>()->GetXmlFormelBlob(formel), 0);
             Aendere(zeilen[4].As<TKostKennZahl>(),
                     [&](TKostKennZahl& neu) { EXPECT_EQ(neu.SetXmlFormelBlob(formel), 0); });
         },
         50, 1, Wertart::Ist, 600, 300},
        {"another member of an area that one names",
         [&] {
             EXPECT_EQ(TKostStellen(host.Kreis(), TKostStellen::AlleArten, PtDate(0))
                           .ExtendBereich(bereich.Get(), 2),
                       0);
         },
         52, 1, Wertart::Ist, 100, 200},
        {"a new one", [&] { Kennzahl(60, "Division(Z10,Z20)"); }, 60, 1, Wertart::Ist, 0, 16.67},
        {"a row that is planned in percent from now on",
         [&] {
             // The 10 in row 30 turn into a percentage of row 40. Its 500 dollars are 250 at this
             // point, so 25 are carried.
             art(2,
                 [&](TKostArt& each) { (void)each.SetBaseLineDep(TKostArt::Prozentual, 40, &host.Kreis()); });
         },
         30, 1, Wertart::Plan, 10, 25},
        {"another planned rate", [&] { host.kurse.tabelle.kurse.front().proEuro = 4; }, 40, 1, Wertart::Plan,
         250, 125},
        {"a cost centre that begins to carry forward",
         [&] { Aendere(zweite, [](TKostStelle& neu) { neu.SetVortrag(true); }); }, 10, 2, Wertart::Ist, 0,
         100},
        {"one that carries nothing forward any more",
         [&] { Aendere(zweite, [](TKostStelle& neu) { neu.SetVortrag(false); }); }, 10, 2, Wertart::Ist, 100,
         0},
    };
    // The cases work on the same data one after the other, so their order matters: the last one
    // undoes what the one before it switched on, and the rate may change only after row 30 was
    // checked.
    for (const Fall& fall : faelle) {
        SCOPED_TRACE(fall.was);
        // 0 says that nothing has changed since the last update. The change then has to be noticed
        // although no value of 2023 is written.
        EXPECT_EQ(host.Kreis().EmptyCacheIfNeeded(), 0);
        EXPECT_EQ(Am(fall.zeile, fall.kst, fall.wertart), fall.vorher);
        fall.aendere();
        EXPECT_EQ(host.Kreis().EmptyCacheIfNeeded(), 1) << "hosts are told";
        BringeVor();
        EXPECT_EQ(Am(fall.zeile, fall.kst, fall.wertart), fall.nachher);
    }
}

// Its row 50 is a product of rows of the two units.
TEST_F(Vortrag, FollowsTheOtherUnitWhereFormulasReadIt) {
    // Writes a January value of 2023 into one of the two units. Both factors must be in the same
    // month, or their product would be 0.
    const auto setze = [&](std::int32_t kreis, std::uint32_t zeile, double betrag) {
        Wertelauf lauf(*Wj(2023, kreis));
        ASSERT_EQ(lauf.Werte(1)->SetVal(zeile, 1, 0, betrag, false, DestBuchung), 0);
        ASSERT_EQ(lauf.Commit(), 0);
    };
    for (const std::int32_t kreis : {0, 1}) {
        Zeile(10, TKostZeile::Kostenart, kreis);
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis(kreis).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 1), 0);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    }
    // One operand of the formula. With no origin it reads the unit of the row itself, otherwise
    // the one that is named.
    const auto wert = [](const std::string& herkunft) {
        return "<Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ>" + herkunft +
               "<Zeile>10</Zeile></Definition></Term>";
    };
    Aendere(Zeile<TKostKennZahl>(50, TKostZeile::Ergebnis), [&](TKostKennZahl& neu) {
        ASSERT_EQ(neu.SetXmlFormelBlob(
                      PtBlob::FromText("<Formeldefinition><Ergebnis/"
                                       "><Formel><Term><Operation>Multiplikation</Operation><Operanden>" +
                                       wert("") + wert("<Herkunft>Kost 2</Herkunft>") +
                                       "</Operanden></Term></Formel></Formeldefinition>")),
                  0);
    });
    setze(0, 10, 100);
    setze(1, 10, 3);
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    EXPECT_EQ(Am(50, 1), 300);
    setze(1, 10, 6);
    // Only the second unit was written to, but a formula of the first one reads it, so the first
    // one's year is out of date as well.
    EXPECT_FALSE(IsAktuell(2023));
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    EXPECT_EQ(Am(50, 1), 600);
    for (const std::int32_t kreis : {0, 1}) EXPECT_TRUE(Wj(2023, kreis)->IsVortragUpToDate());

    // Also what that one brings along itself.
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    setze(1, 10, 7);
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    EXPECT_EQ(Am(50, 1), 700);
    Ref<TKostErgebnis> ergebnis;
    (void)Werte(2025).GetErgebnisWerte(ergebnis.Out(), 50, 1, {});
    EXPECT_EQ(Betraege(ergebnis, {TKostElementWerte::ZeileVariabel}, TKostElementWerte::Perioden).back(),
              700);
}

TEST_F(Vortrag, FollowsASharedModelInEachUnit) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    for (const std::int32_t kreis : {0, 1}) Folge(host.Kreis(kreis), *modell);
    Kostenarten({10});
    const auto stelle = Stelle(1);
    for (const std::int32_t kreis : {0, 1}) {
        Wertelauf lauf(*Wj(2023, kreis));
        ASSERT_EQ(lauf.Werte(1)->SetVal(10, 1, 0, 7, false, DestBuchung), 0);
        ASSERT_EQ(lauf.Commit(), 0);
    }
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    // The switch is set after the update and none follows, so both units have to know about it in
    // 2024 after the restart alone.
    Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
    host.Restart(); // another client's program would do the same
    (void)host.Kreis();
    for (const std::int32_t kreis : {0, 1}) EXPECT_TRUE(Wj(2024, kreis)->IsVortragPerKSt(1)) << kreis;
}

// Nobody tells us when it posts something.
TEST_F(Vortrag, FollowsTheAccountingThatKeepsTheAmounts) {
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    Kostenarten({10});
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 4200, 4299, bereich.Out()), 0);
    host.fibu.stamm[mandant].jahre = {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}};
    auto& buchungen = host.fibu.jahre[{mandant, {2023, 1, 1}}].buchungen;
    // Month, account and amount. Account 4200 lies in the range that belongs to row 10.
    buchungen = {{1, 4200, 100}};
    WirdKompakt(host);
    Ref<TKostStelle> einzige;
    ASSERT_EQ(host.Kreis().GetStelle(einzige.Out(), 1), 0);
    Aendere(einzige, [](TKostStelle& neu) { neu.SetVortrag(true); });
    BringeVor();
    EXPECT_EQ(Am(10, 1), 100);
    buchungen.push_back({12, 4200, 50});
    EXPECT_EQ(host.Kreis().EmptyCacheIfNeeded(), 1) << "hosts are told";
    // The new posting shows in December at once. The carry-forward takes an update to become 100 +
    // 50 = 150.
    EXPECT_EQ(Frage(10, 1, Wertfrage{}, 2023).monate.back(), 50);
    BringeVor();
    EXPECT_EQ(Am(10, 1), 150);
}

TEST_F(Vortrag, WaitsUntilNoKeyFigureLeadsBackToItself) {
    Kostenarten({9});
    MitVortrag(1);
    Setze(1, 9, {7}, Wertindex::Ist, 2023);
    // There is no row 20 yet, so nothing leads back. The next key figure reads row 10 and closes
    // the circle.
    Kennzahl(10, "Addition(Z20,K1)");
    EXPECT_TRUE(host.Kreis().CheckAllErgZeilen(true));
    Kennzahl(20, "Multiplikation(Z10,K2)");
    // The argument decides whether anybody is told: false only answers, true also writes to the
    // log and opens a link.
    EXPECT_FALSE(host.Kreis().CheckAllErgZeilen(false));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_FALSE(host.Kreis().CheckAllErgZeilen(true));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(testing::Property(&PtString::Utf8, testing::HasSubstr("Zeile 20"))));
    EXPECT_THAT(host.links.Opened(), ElementsAre("velmora://Controlling?mandant=10010?WOID=1066"));
    // Rows that depend on themselves have no amount to carry, so the update fails and the year
    // stays out of date.
    EXPECT_EQ(host.Kreis().UpdateVortrag2(0, false, false), Status::Failed);
    EXPECT_FALSE(IsAktuell(2023));

    host.Restart(); // who opens the unit is told
    // Opening the unit adds two messages, and the one about the carry-forwards comes first.
    const std::size_t bisher = host.log.Texts().size();
    (void)host.Kreis();
    ASSERT_EQ(host.log.Texts().size(), bisher + 2);
    EXPECT_EQ(host.log.Texts()[bisher], "Die Vorträge von Kostkreis 1 können nicht aktualisiert werden.");
}
