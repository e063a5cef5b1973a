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

TEST_F(Vortrag, CannotMissAChange) {
    Kostenarten({10});
    MitVortrag(1);
    Setze(1, 10, {7}, Wertindex::Ist, 2023);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte(2023).LockQZWerteKSt(1, werte.Out(), false), 0);
    ASSERT_EQ(werte->SetVal(10, 1, 0, 9, false, "Anna", DestBuchung), 0);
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
}
