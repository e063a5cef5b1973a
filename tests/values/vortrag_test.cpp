#include "jahr.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Vortrag : public Jahr {
protected:
    // The carry-forward of a year, with its months added up so far.
    double Am(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart = Wertart::Ist,
              std::int32_t alternative = 0) {
        Ref<TKostErgebnis> ergebnis;
        (void)Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst,
                                       {alternative, PeriodeWert::Monat, wertart});
        double fix = 0, variabel = 0;
        if (ergebnis) {
            (void)ergebnis->GetElementWert(fix, 0, TKostElementWerte::Vortrag);
            (void)ergebnis->GetElementWert(variabel, 1, TKostElementWerte::Vortrag);
        }
        return fix + variabel;
    }
    Ref<TKostStelle> MitVortrag(std::int32_t nummer) {
        const auto stelle = Stelle(nummer);
        Aendere(stelle, [](TKostStelle& neu) { neu.SetVortrag(true); });
        return stelle;
    }
    bool IsAktuell(std::int32_t jahr) { return Wj(jahr)->GetRecord()->m_ulFlags & 0x2; }

    // Cost centre 1 plans 100 a month for row 10, which makes 1,200 in the first year; alternative 3
    // plans 10.
    void PlaneZweierlei(bool abhaengig) {
        Kostenarten({10});
        MitVortrag(1);
        for (const std::int32_t jahr : {2023, 2024}) Setze(1, 10, Monate(12, 100), Wertindex::Plan, jahr);
        Alternativplan plan;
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
    Kennzahl(50, "Division(Z10,Z20)");
    MitVortrag(1);
    Stelle(2);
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
    ASSERT_EQ(host.Kreis().SetAllKTrVortrag(), 0);
    EXPECT_EQ(Am(10, 2), 99);
}

TEST_F(Vortrag, OfAPlanInPercentIsItsAmount) {
    Kostenarten({10, 20});
    MitVortrag(1);
    Aendere(host.Kreis().GetZeilenVerwaltung()->Alle()[1].As<TKostArt>(), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    Setze(1, 10, {500}, Wertindex::Plan, 2023);
    Setze(1, 20, {10}, Wertindex::Plan, 2023);
    Setze(1, 10, {1000}, Wertindex::Plan);
    Setze(1, 20, {10}, Wertindex::Plan);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(20, 1, Wertart::Plan), 50);
    EXPECT_EQ(Frage(20, 1, Wertart::Plan, PeriodeWert::Gesamt).monate.front(), 150);
}

TEST_F(Vortrag, LeavesAYearOutOfDateWhenSomebodyIsAtWork) {
    Kostenarten({10});
    for (const std::int32_t kst : {1, 2}) {
        MitVortrag(kst);
        Setze(static_cast<std::uint32_t>(kst), 10, {7}, Wertindex::Ist, 2023);
        Setze(static_cast<std::uint32_t>(kst), 10, {7}, Wertindex::Ist, 2024);
    }
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(1, werte.Out(), false), 0);
    {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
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
    Setze(1, 10, {0}, Wertindex::OfAlternative(3), 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1, Wertart::Plan), 100);
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 3), 0);

    // A new one begins with that of the plan and keeps it when somebody changes a month.
    ASSERT_EQ(host.Project().CreateSimulation({}, 4), 0);
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 4), 100);
    Setze(1, 10, {5}, Wertindex::OfAlternative(4));
    EXPECT_EQ(Am(10, 1, Wertart::Plan, 4), 100);
}

TEST_F(Vortrag, FollowsWhenOneYearOfAnAlternativeBecomesThePlan) {
    PlaneZweierlei(false);
    EXPECT_EQ(PlanAm(0), 1200);
    EXPECT_EQ(PlanAm(3), 120);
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
        Monate monate(13, 100);
        monate.back() = betrag;
        Setze(1, 10, monate, index, 2023);
    };
    Setze(1, 10, {5}, Wertindex::OfAlternative(4), 2023);
    eroeffne(1000, Wertindex::OfAlternative(3));
    eroeffne(500, Wertindex::Plan);
    BringeVor();
    EXPECT_EQ(PlanAm(0), 1700);
    EXPECT_EQ(PlanAm(4), 500 + 5 + 1100);
    EXPECT_EQ(PlanAm(3), 2200);

    // Months that equal the plan's follow it, also with a carry-forward of their own.
    Setze(1, 10, {77}, Wertindex::Plan, 2023);
    EXPECT_EQ(Plan(3, 2023)[0], 77);
    BringeVor();
    EXPECT_EQ(PlanAm(3), 2177);
}

TEST_F(Vortrag, OfNothingIsNotThatOfThePlan) {
    PlaneZweierlei(true);
    for (const std::int32_t jahr : {2023, 2024})
        Setze(1, 10, Monate(12, 0), Wertindex::OfAlternative(3), jahr);
    Setze(1, 10, Monate(12, 100), Wertindex::OfAlternative(3));
    BringeVor();
    Planvorlage vorlage;
    vorlage.von = 3;
    ASSERT_EQ(host.Project().CreateSimulation({}, 4, vorlage), 0);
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
        EXPECT_NE(Werte(2023).SaveQZWerteKSt(1), 0) << "the year can't be marked as out of date";
        EXPECT_TRUE(IsAktuell(2023));
    }
    EXPECT_EQ(Werte(2023).SaveQZWerteKSt(1), 0);
    EXPECT_EQ(Werte(2023).UnLockQZWerteKSt(werte.Get()), 0);
    EXPECT_FALSE(IsAktuell(2023));
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    EXPECT_EQ(Am(10, 1), 9);
}

TEST_F(Vortrag, WaitsUntilNoKeyFigureLeadsBackToItself) {
    Kostenarten({9});
    MitVortrag(1);
    Setze(1, 9, {7}, Wertindex::Ist, 2023);
    Kennzahl(10, "Addition(Z20,K1)");
    EXPECT_TRUE(host.Kreis().CheckAllErgZeilen(true));
    Kennzahl(20, "Multiplikation(Z10,K2)");
    EXPECT_FALSE(host.Kreis().CheckAllErgZeilen(false));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_FALSE(host.Kreis().CheckAllErgZeilen(true));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(testing::Property(&PtString::Utf8, testing::HasSubstr("Zeile 20"))));
    EXPECT_THAT(host.links.Opened(), ElementsAre("velmora://Controlling?mandant=10010?WOID=1066"));
    EXPECT_EQ(host.Kreis().UpdateVortrag2(0, false, false), Status::Failed);
    EXPECT_FALSE(IsAktuell(2023));

    host.Restart(); // who opens the unit is told
    const std::size_t bisher = host.log.Texts().size();
    (void)host.Kreis();
    ASSERT_EQ(host.log.Texts().size(), bisher + 2);
    EXPECT_EQ(host.log.Texts()[bisher], "Die Vorträge von Kostkreis 1 können nicht aktualisiert werden.");
}
