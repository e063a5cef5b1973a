#include "jahr.h"

namespace {

// A company that moves the end of its fiscal year from December to August: 2024 has eight months. 50 a month
// were planned for 2023, 100 for 2024 and 200 for what comes behind.
class KurzesJahr : public Jahr {
protected:
    KurzesJahr()
        : Jahr(Wirtschaftsjahre{
              GanzesJahr({2023, 1, 1}), {{2024, 1, 1}, {2024, 8, 31}}, GanzesJahr({2024, 9, 1})}) {
        Stelle(1);
        Kostenarten({10});
        Setze(1, 10, Monate(12, 50), Wertindex::Plan, 2023);
        Setze(1, 10, Monate(8, 100), Wertindex::Plan);
        Setze(1, 10, Monate(12, 200), Wertindex::Plan, 2025);
        Setze(1, 10, {100, 100, 100});
        PrognoseAb({2024, 3, 31});
    }
    void PrognoseAb(const PtDate& datum) { ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, datum), 0); }

    Ergebnis Werte(std::int32_t wertart, PeriodeWert sicht = PeriodeWert::Monat, std::int32_t jahr = 2024) {
        return Frage(10, 1, Wertfrage{.sicht = sicht, .wertart = wertart}, jahr);
    }
};

} // namespace

TEST_F(KurzesJahr, EndsItsForecastsWithItsLastMonth) {
    for (const std::int32_t wertart :
         {Wertart::LinearerTrend, Wertart::Durchschnitt, Wertart::ProzentTrend, Wertart::Fortschreibung}) {
        EXPECT_EQ(Werte(wertart), (Ergebnis{0, Monate(8, 100)})) << wertart;
        EXPECT_EQ(Werte(wertart, PeriodeWert::Rest), (Ergebnis{0, {800, 700, 600, 500, 400, 300, 200, 100}}))
            << wertart;
    }
}

TEST_F(KurzesJahr, IsFollowedByTheNextAtOnce) {
    Kostenarten({30}); // half of row 10
    Ref<TKostZeile> haelfte;
    ASSERT_EQ(host.Kreis().GetZeile(haelfte.Out(), 30), 0);
    Aendere(haelfte.As<TKostArt>(), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    for (const std::int32_t jahr : {2024, 2025}) Setze(1, 30, Monate(12, 50), Wertindex::Plan, jahr);

    // From April on, and as much above the plan as so far.
    EXPECT_EQ(Werte(Wertart::RollierendeFortschreibung),
              (Ergebnis{0, {100, 100, 100, 100, 100, 200, 200, 200, 200, 200, 200, 200}}));
    Setze(1, 10, {110, 110, 110});
    EXPECT_EQ(Werte(Wertart::RollierenderTrend),
              (Ergebnis{0, {110, 110, 110, 110, 110, 220, 220, 220, 220, 220, 220, 220}}));
    EXPECT_EQ(Frage(30, 1, Wertart::RollierenderTrend),
              (Ergebnis{0, {55, 55, 55, 55, 55, 110, 110, 110, 110, 110, 110, 110}}));

    // From December 2023 on: the whole short year lies among the twelve months.
    PrognoseAb({2023, 11, 30});
    EXPECT_EQ(Werte(Wertart::RollierendeFortschreibung, PeriodeWert::Monat, 2023),
              (Ergebnis{0, {50, 100, 100, 100, 100, 100, 100, 100, 100, 200, 200, 200}}));
    // Twelve months up to each, the last one October 2024.
    PrognoseAb({2024, 10, 31});
    EXPECT_EQ(Werte(Wertart::JahressummePlan, PeriodeWert::Monat, 2025),
              (Ergebnis{0, {550, 600, 650, 700, 750, 800, 850, 900, 950, 1000, 1150, 1300}}));
}

TEST_F(KurzesJahr, HasConstantsInItsOwnMonthsOnly) {
    Kennzahl(50, "Addition(Z10,K5)", "<FixVarMenge>variabel</FixVarMenge>");
    Kennzahl(51, "Division(Z10,M1)", "<neurechnen>true</neurechnen>"); // for each month
    const auto plan = [&](std::uint32_t zeile, PeriodeWert sicht) {
        return Frage(zeile, 1, Wertart::Plan, sicht).monate;
    };
    EXPECT_EQ(plan(50, PeriodeWert::Monat), Monate(8, 105));
    EXPECT_EQ(plan(50, PeriodeWert::Quartal), (Monate{315, 315, 210}));
    EXPECT_EQ(plan(51, PeriodeWert::Quartal), (Monate{100, 100, 100}));

    // A forecast from December 2023 on has them in the months of three years.
    PrognoseAb({2023, 11, 30});
    EXPECT_EQ(Frage(50, 1, Wertfrage{.wertart = Wertart::RollierendeFortschreibung}, 2023).monate,
              (Monate{55, 105, 105, 105, 105, 105, 105, 105, 105, 205, 205, 205}));
}

// The last month of a year is over: a copy that raises actual values raises all of them, as it does at the
// end of twelve months.
TEST_F(KurzesJahr, IsOverWithItsLastMonth) {
    PrognoseAb({2024, 8, 31});
    Setze(1, 10, Monate(8, 100));
    const std::vector<PlanAenderung> mehr{{"KOST 1", 10, 10, false}};
    ASSERT_EQ(host.Kreis().CopySimulation({.nach = 1, .aenderungen = &mehr}, true, 1), 0);
    EXPECT_EQ(Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, 1).monate, Monate(8, 110));

    ASSERT_EQ(host.Kreis().SetBuMonate({2024, 9, 1}, {2024, 7, 0}), 0);
    EXPECT_EQ(Wj()->ClosedState(), 1);
    ASSERT_EQ(host.Kreis().SetBuMonate({2024, 9, 1}, {2024, 8, 0}), 0);
    EXPECT_EQ(Wj()->ClosedState(), 2);
}
