/*
 * Checks how the months behind a forecast date are estimated from booked and planned values, for
 * rows, key figures, cost centres, areas and totals. The fixture plans 100 a month for two rows
 * and books three months, one row above plan in sum and one below. A test adds the data it needs,
 * asks for a kind of value through Werte or Frage and compares the months it gets. Werte puts the
 * shared member bericht into its question, so a change to bericht affects the calls after it.
 * Presets, the forecast date and the log persist within a test in the same way, which makes the
 * order of its steps matter.
 */
#include "jahr.h"

#include "utilbox/rounding.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Bits that are or-ed into a kind of value. With the first an area forecasts from its own summed
// months, with the second a key figure does so from its own results. Without them the forecasts of
// the members or rows are added up.
constexpr std::int32_t eigeneReihe = 0x1000, eigeneReiheKennzahl = 0x2000;

// The same amount for a number of months.
Monate Je(double betrag, std::size_t monate = 12) {
    // Parentheses choose the constructor with a count and a value; braces would ask for a list of
    // two amounts.
    return Monate(monate, betrag);
}
// Puts months behind one another and adds no amounts: mehr + Je(110, 9) is a year of twelve
// months. The first operand is a copy, so constants such as mehr stay as they are.
Monate operator+(Monate vorn, const Monate& hinten) {
    vorn.insert(vorn.end(), hinten.begin(), hinten.end());
    return vorn;
}

// March 2024 is over, and 100 a month were planned. Row 10 cost 30 more than that, row 20 cost 30 less.
class Prognose : public Jahr {
protected:
    // A constructor cannot use the ASSERT macros, which return from the function, so a failure
    // here is recorded and the test goes on.
    Prognose() {
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
        Stelle(1);
        Stelle(2);
        Kostenarten({10, 20});
        Setze(1, 10, mehr);
        Setze(1, 20, weniger);
        // Cost centre 2 exists but stays without values; a test that needs it fills it itself.
        for (const std::uint32_t zeile : {10, 20}) Setze(1, zeile, Je(100), Wertindex::Plan);
    }

    // To the cent.
    Monate Werte(std::uint32_t zeile, std::int32_t wertart, std::uint32_t kst = 1, std::int32_t jahr = 2024) {
        // This Werte hides the one inherited from Jahr, which the tests reach as Jahr::Werte().
        Ergebnis ergebnis = Frage(zeile, kst, bericht.Als(wertart), jahr);
        EXPECT_EQ(ergebnis.code, 0) << zeile << " " << wertart;
        // Expected values are written with two decimals: 870 / 9 would not compare equal to 96.67
        // unrounded.
        std::ranges::for_each(ergebnis.monate, Runde);
        return ergebnis.monate;
    }
    // A closed year behind the others.
    void FolgendesJahr(const PtDate& beginn, const PtDate& ende) {
        // A failing ASSERT leaves this helper only; the calling test runs on.
        ASSERT_EQ(host.Project().CreateWj(beginn, ende, nullptr, 0, 1, false), 0);
    }
    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }

    Wertfrage bericht; // what a report adds to its questions
    // Initialised before the constructor's body runs, which already books them.
    const Monate mehr{110, 90, 130}, weniger{80, 90, 100};
};

} // namespace

TEST_F(Prognose, ContinuesTheMonthsSoFar) {
    // Row 30 has fixed costs of 40 among its 100. In row 40 money comes back in December.
    Kostenarten({30, 40});
    // The last argument 0 addresses the fixed part; calls that leave it out write the variable
    // part.
    for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) Setze(1, 30, Je(40), index, 2024, 0);
    // Variable costs run at 90 against 60 planned. April is thus 40 + 60 * 1.5 = 130 at worst, and
    // at best 40 + (720 - 270) / 9 = 90.
    Setze(1, 30, Je(90, 3));
    Setze(1, 30, Je(60), Wertindex::Plan);
    Setze(1, 40, Je(110, 3));
    // The negative December must stay at -200 instead of being scaled. At best the eight months
    // before it share what the year's plan of 900 leaves: (900 - 330 + 200) / 8 = 96.25.
    Setze(1, 40, Je(100, 11) + Je(-200, 1), Wertindex::Plan);
    using W = Wertart;
    // At worst, costs take the higher of two estimates. For row 10 these are 100 * 330 / 300 =
    // 110, if overspending goes on, and (1,200 - 330) / 9 = 96.67, if the year's plan is kept. Row
    // 20 has 90 and (1,200 - 270) / 9 = 103.33. At best row 10 gets 96.67, but row 20 stays at the
    // planned 100 and not at 90. The linear trend fits a line: 110, 90, 130 has the mean 110 and
    // the slope 10, so April is 110 + 2 * 10 = 130.
    const struct {
        std::uint32_t zeile;
        std::int32_t wertart;
        Monate monate;
    } faelle[] = {
        {10, W::NegativePrognose, mehr + Je(110, 9)},   // 330 of 300
        {10, W::PositivePrognose, mehr + Je(96.67, 9)}, // the other 870 of 1,200
        {10, W::LinearerTrend, mehr + Monate{130, 140, 150, 160, 170, 180, 190, 200, 210}},
        {10, W::Fortschreibung, mehr + Je(100, 9)},
        {10, W::ProzentTrend, mehr + Je(110, 9)},
        {10, W::FlexiblePrognose, mehr + Je(100, 9)},
        {10, W::Durchschnitt, mehr + Je(110, 9)},
        {20, W::NegativePrognose, weniger + Je(103.33, 9)}, // what was saved will still be spent
        {20, W::PositivePrognose, weniger + Je(100, 9)},
        {20, W::LinearerTrend, weniger + Monate{110, 120, 130, 140, 150, 160, 170, 180, 190}},
        {20, W::ProzentTrend, weniger + Je(90, 9)},
        {20, W::Durchschnitt, weniger + Je(90, 9)},
        {30, W::NegativePrognose, Je(130)},
        {30, W::PositivePrognose, Je(130, 3) + Je(90, 9)},
        {40, W::ProzentTrend, Je(110, 3) + Je(108.18, 8) + Je(-200, 1)},
        {40, W::PositivePrognose, Je(110, 3) + Je(96.25, 8) + Je(-200, 1)},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(Werte(fall.zeile, fall.wertart), fall.monate) << fall.zeile << " " << fall.wertart;

    // Only the variable part follows.
    Ref<TKostErgebnis> ergebnis;
    // Asks for the elements instead of the sum: the variable part grows by half, while the fixed
    // 40 has to come out unchanged.
    EXPECT_EQ(Jahr::Werte().GetErgebnisWerte(ergebnis.Out(), 30, 1, {.wertart = W::ProzentTrend}), 0);
    EXPECT_EQ(Betraege(ergebnis, {TKostElementWerte::ZeileFix}), Je(40));

    // The row's own choice, and that of a row which is planned as 40 percent of it.
    Aendere(Art(10), [](TKostArt& art) { art.SetDefaultPrognose(W::PositivePrognose); });
    Aendere(Art(30), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
    });
    // Row 30 depends on row 10 by now, so this 40 is a percentage and no longer an amount.
    Setze(1, 30, Je(40), Wertindex::Plan);
    EXPECT_EQ(Werte(10, W::FlexiblePrognose), mehr + Je(96.67, 9));
    // Each forecast month is 40 percent of what row 10 gets for the same kind: 96.67 gives 38.67,
    // 110 gives 44 and 100 gives 40. FlexiblePrognose thereby follows the choice made for row 10.
    // The booked 130 are not touched.
    EXPECT_EQ(Werte(30, W::FlexiblePrognose), Je(130, 3) + Je(38.67, 9));
    EXPECT_EQ(Werte(30, W::ProzentTrend), Je(130, 3) + Je(44, 9));
    EXPECT_EQ(Werte(30, W::Fortschreibung), Je(130, 3) + Je(40, 9));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// Revenue that its rows hold positive.
TEST_F(Prognose, ExpectsLessRevenueAtWorst) {
    // For revenue the sides change. Row 10 is ahead, so the worst case is that only the rest of
    // the plan comes in, 870 / 9 = 96.67, and the best is the planned 100. Row 20 is behind: at
    // worst it stays at 90 percent, at best it catches up with 930 / 9 = 103.33.
    for (const std::int32_t zeile : {10, 20}) Aendere(Art(zeile), [](TKostArt& art) { art.SetErloes(true); });
    EXPECT_EQ(Werte(10, Wertart::NegativePrognose), mehr + Je(96.67, 9));
    EXPECT_EQ(Werte(10, Wertart::PositivePrognose), mehr + Je(100, 9));
    EXPECT_EQ(Werte(20, Wertart::NegativePrognose), weniger + Je(90, 9));
    EXPECT_EQ(Werte(20, Wertart::PositivePrognose), weniger + Je(103.33, 9));
}

TEST_F(Prognose, BeginsBehindItsDate) {
    // Both key figures add 0 to row 10 and differ in the share they let through, so together they
    // show which months come from bookings and which from the plan.
    Kennzahl(50, "Addition(Z10,K0)", "<IstPlan>Ist</IstPlan>");
    Kennzahl(51, "Addition(Z10,K0)", "<IstPlan>Plan</IstPlan>");
    const struct {
        PtDate datum;
        Monate alle, nurIst, nurPlan;
    } faelle[] = {
        {{2023, 12, 31}, Je(100), {}, Je(100)},
        {{2024, 1, 31}, Monate{110} + Je(100, 11), {110}, Monate{0} + Je(100, 11)},
        {{2024, 3, 31}, mehr + Je(100, 9), mehr, Je(0, 3) + Je(100, 9)},
        {{2024, 12, 31}, mehr, mehr, {}},
        {{2025, 1, 31}, mehr, mehr, {}},
    };
    // The date decides, not the bookings: with January 2024 the booked 90 and 130 of the next
    // months give way to the planned 100. From December 2024 on nothing is forecast, and the
    // months without bookings are missing from the result instead of taking planned values.
    for (const auto& fall : faelle) {
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, fall.datum), 0);
        EXPECT_EQ(Werte(10, Wertart::Fortschreibung), fall.alle) << fall.datum.m_sJahr;
        EXPECT_EQ(Frage(50, 1, Wertart::Fortschreibung).monate, fall.nurIst) << fall.datum.m_sJahr;
        EXPECT_EQ(Frage(51, 1, Wertart::Fortschreibung).monate, fall.nurPlan) << fall.datum.m_sJahr;
    }
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 1, 31}), 0);
    EXPECT_EQ(Werte(10, Wertart::LinearerTrend), Je(110)) << "one month tells no direction";
}

TEST_F(Prognose, TreatsQuantitiesByThemselves) {
    constexpr std::int32_t mengen = 2;
    Setze(1, 10, Je(12, 3), Wertindex::Ist, 2024, mengen);
    // Thirteen values: twelve months of 10 and a carry-forward of 7 behind them.
    Setze(1, 10, Je(10) + Monate{7}, Wertindex::Plan, 2024, mengen);
    const auto menge = [&](std::int32_t wertart) {
        Ref<TKostErgebnis> ergebnis;
        EXPECT_EQ(Jahr::Werte().GetErgebnisWerte(ergebnis.Out(), 10, 1, {.wertart = wertart}), 0);
        return Betraege(ergebnis, {TKostElementWerte::ZeileMenge}, TKostElementWerte::Perioden);
    };
    // Quantities have a factor of their own, 36 / 30 = 1.2, whereas the amounts of the same row
    // run at 1.1. The carry-forward is not scaled.
    EXPECT_EQ(menge(Wertart::ProzentTrend), Je(12) + Monate{7}); // with the carry-forward
    // (120 - 36) / 9 = 9.33; the carry-forward does not count as a month to spread over.
    EXPECT_EQ(menge(Wertart::PositivePrognose), Je(12, 3) + Je(9.33, 9) + Monate{7});
    // The average continues what was booked and brings no carry-forward from the plan.
    EXPECT_EQ(menge(Wertart::Durchschnitt), Je(12));
}

TEST_F(Prognose, FollowsWhatACostCentreIsPresetTo) {
    Setze(2, 10, mehr);
    Setze(2, 10, Je(100), Wertindex::Plan);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 1), 0);
    Aendere(stelle, [](TKostStelle& eine) { eine.SetDefaultPrognose(Wertart::ProzentTrend, 1); });
    // The preset stored under index 1 is requested as Standardprognose plus 1.
    const std::int32_t zweite = Wertart::Standardprognose + 1;
    EXPECT_EQ(Werte(10, zweite), mehr + Je(110, 9));
    // Without a preset of its own, cost centre 2 just continues its plan.
    EXPECT_EQ(Werte(10, zweite, 2), mehr + Je(100, 9));
    // The total applies each cost centre's own preset before adding: 110 + 100 = 210.
    EXPECT_EQ(Werte(10, zweite, Gesamt), (Monate{220, 180, 260}) + Je(210, 9));

    // "Flex. Progn." leaves it to the row.
    Aendere(Art(10), [](TKostArt& art) { art.SetDefaultPrognose(Wertart::PositivePrognose); });
    Aendere(stelle, [](TKostStelle& eine) { eine.SetDefaultPrognose("Flex. Progn.", 1); });
    EXPECT_EQ(Werte(10, zweite), mehr + Je(96.67, 9));
}

TEST_F(Prognose, AreasAndKeyFiguresAddUpForecastsOrMakeTheirOwn) {
    Stelle(100, {1, 2});
    // Opposite deviations on purpose: cost centre 1 is 30 above plan and cost centre 2 is 30
    // below, so together they have booked exactly the planned 600.
    Setze(2, 10, weniger);
    Setze(2, 10, Je(100), Wertindex::Plan);
    Kennzahl(50, "Addition(Z10,Z20)");
    Kennzahl(51, "Multiplikation(Z20,K1)");
    Kennzahl(52, "Multiplikation(Z20,K1)"); // a revenue: less is bad
    Ref<TKostZeile> erloes;
    ASSERT_EQ(host.Kreis().GetZeile(erloes.Out(), 52), 0);
    // This state is what turns the worst and the best case round for row 52; its formula is the
    // same as that of row 51.
    Aendere(erloes.As<TKostKennZahl>(), [](TKostKennZahl& kennzahl) { (void)kennzahl.SetWarnState(-1); });
    const Monate summe{190, 180, 230};
    // Added up, the worst cases are 110 + 103.33 = 213.33. A forecast from the summed months sees
    // 600 of 600 and stays at the planned 200. Row 52 expects 90 at worst, where row 51 with the
    // same figures expects 103.33.
    const struct {
        std::uint32_t zeile, kst;
        std::int32_t wertart;
        Monate monate;
    } faelle[] = {
        {10, 100, Wertart::NegativePrognose, summe + Je(213.33, 9)},
        {10, Gesamt, Wertart::NegativePrognose, summe + Je(213.33, 9)},
        {10, 100, Wertart::NegativePrognose | eigeneReihe, summe + Je(200, 9)}, // as planned together
        {50, 1, Wertart::NegativePrognose, summe + Je(213.33, 9)},
        {50, 1, Wertart::NegativePrognose | eigeneReiheKennzahl, summe + Je(200, 9)},
        {51, 1, Wertart::NegativePrognose | eigeneReiheKennzahl, weniger + Je(103.33, 9)},
        {52, 1, Wertart::NegativePrognose | eigeneReiheKennzahl, weniger + Je(90, 9)},
        {52, 1, Wertart::PositivePrognose | eigeneReiheKennzahl, weniger + Je(103.33, 9)},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(Werte(fall.zeile, fall.wertart, fall.kst), fall.monate)
            << fall.zeile << " " << fall.kst << " " << fall.wertart;
}

TEST_F(Prognose, LooksIntoTheYearsAround) {
    FolgendesJahr({2025, 1, 1}, {2025, 12, 31});
    Setze(1, 10, Je(10), Wertindex::Ist, 2023);
    Setze(1, 10, Je(20), Wertindex::Plan, 2023);
    // Twice the plan of 2024, so that a month taken from the wrong year shows.
    for (const std::uint32_t zeile : {10, 20}) Setze(1, zeile, Je(200), Wertindex::Plan, 2025);
    using W = Wertart;
    struct Fall {
        std::uint32_t zeile;
        std::int32_t wertart;
        Monate monate;
    };
    const auto pruefe = [&](const std::vector<Fall>& faelle) {
        for (const Fall& fall : faelle)
            EXPECT_EQ(Werte(fall.zeile, fall.wertart), fall.monate) << fall.zeile << " " << fall.wertart;
    };
    // Rolling kinds return the twelve months behind the date, nine of 2024 and three of 2025,
    // scaled by the same factor: 1.1 makes 110 and 220. The Jahressumme kinds return twelve sums
    // that end with April 2023 to March 2024, each over up to twelve months. The first is 4 * 10 =
    // 40, as nothing is booked before 2023; January 2024 is 120 - 10 + 110 = 220.
    pruefe({
        // from April on
        {10, W::RollierendeFortschreibung, Je(100, 9) + Je(200, 3)},
        {10, W::RollierendNegativ, Je(110, 9) + Je(220, 3)},
        {10, W::RollierenderTrend, Je(110, 9) + Je(220, 3)},
        {20, W::RollierendNegativ, Je(100, 9) + Je(200, 3)},
        {20, W::RollierenderTrend, Je(90, 9) + Je(180, 3)},
        // up to March
        {10, W::JahressummeIst, {40, 50, 60, 70, 80, 90, 100, 110, 120, 220, 300, 420}},
        {10, W::JahressummePlan, {80, 100, 120, 140, 160, 180, 200, 220, 240, 320, 400, 480}},
    });
    // Has to come before the next request, which writes to the log.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // This kind logs a message and returns the plan unscaled.
    EXPECT_EQ(Werte(10, W::RollierendPositiv), Je(100, 9) + Je(200, 3));
    EXPECT_THAT(host.log.Texts(), ElementsAre("Der positive Forecast wird nicht unterstützt"));

    // November and December of the year before count as well: 350 of 340.
    bericht.vormonate = 2;
    // 350 / 340 gives 102.94, and the rolling kinds use it too, but ProzentTrend stays at 330 /
    // 300. The line now runs through 10, 10, 110, 90, 130 with mean 70 and slope 32, so April is
    // 70 + 3 * 32 = 166.
    pruefe({
        {10, W::NegativePrognose, mehr + Je(102.94, 9)},
        {10, W::ProzentTrend, mehr + Je(110, 9)},
        {10, W::LinearerTrend, mehr + Monate{166, 198, 230, 262, 294, 326, 358, 390, 422}},
        {10, W::RollierendNegativ, Je(102.94, 9) + Je(205.88, 3)},
        {10, W::RollierenderTrend, Je(102.94, 9) + Je(205.88, 3)},
    });
}

// An area of what is not settled yet has the members of the report's months also where it looks into the year
// before.
TEST_F(Prognose, LooksBackOnTheSameCostCentres) {
    Aendere(Stelle(3), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 5, 1}); });
    constexpr std::int32_t nichtAbgerechnetPer = 6;
    Aendere(Stelle(90), [](TKostStelle& bereich) {
        bereich.SetBereich(true);
        bereich.SetTraegerFkt(nichtAbgerechnetPer);
    });
    Setze(3, 10, Je(7), Wertindex::Ist, 2023);
    // In March 2024 cost centre 3 is not settled yet, since that happens in May, so it belongs to
    // area 90.
    bericht.von = bericht.bis = {2024, 3, 0};
    const Monate einzeln = Werte(10, Wertart::JahressummeIst, 90);
    // Four months of 7, from January to April 2023. They are there only if cost centre 3 counts as
    // a member in that year as well.
    EXPECT_EQ(einzeln.front(), 28); // up to April 2023
    EXPECT_EQ(Werte(10, Wertart::JahressummeIst | eigeneReihe, 90), einzeln);
    Kennzahl(50, "Summe(Z10,Z20)");
    EXPECT_EQ(Werte(50, Wertart::JahressummeIst, 3).front(), 28);
}

TEST_F(Prognose, TakesTheLastMonthsOfAShortYear) {
    // Leaves a year of six months between two full ones, so that looking back twelve months from
    // September 2024 touches three fiscal years.
    ASSERT_EQ(host.Project().ChangeWJ(1, {2024, 1, 1}, {2024, 6, 30}), 0);
    FolgendesJahr({2024, 7, 1}, {2025, 6, 30});
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 9, 30}), 0);
    constexpr std::int32_t neues = 2025;
    Setze(1, 10, Je(5), Wertindex::Ist, 2023);
    Setze(1, 10, {10, 10, 10, 10, 90, 100});
    Setze(1, 10, Je(50, 6), Wertindex::Plan);
    Setze(1, 10, mehr, Wertindex::Ist, neues);
    Setze(1, 10, Je(100), Wertindex::Plan, neues);
    const auto prognose = [&](std::int32_t wertart) { return Werte(10, wertart, 1, neues); };
    // The first sum ends in October 2023 with 10 * 5 = 50. From January on each step drops a 5 and
    // adds the new month: May is 80 - 5 + 90 = 165, July 260 - 5 + 110 = 365.
    EXPECT_EQ(prognose(Wertart::JahressummeIst),
              (Monate{50, 55, 60, 65, 70, 75, 80, 165, 260, 365, 450, 575}));
    bericht.vormonate = 2;
    EXPECT_EQ(prognose(Wertart::NegativePrognose), mehr + Je(130, 9)); // 520 of 400
    // The line through 90, 100, 110, 90, 130 has mean 104 and slope 7: 104 + 3 * 7 = 125.
    EXPECT_EQ(prognose(Wertart::LinearerTrend), mehr + (Monate{125, 132, 139, 146, 153, 160, 167, 174, 181}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // It has six months, not eight: 560 of 600.
    bericht.vormonate = 8;
    // Spending is below plan here, so the worst case spreads the rest: (1,500 - 560) / 9 = 104.44.
    // The surplus months are dropped with a message, and the forecast is still made.
    EXPECT_EQ(prognose(Wertart::NegativePrognose), mehr + Je(104.44, 9));
    ASSERT_EQ(host.log.Texts().size(), 1u);
    EXPECT_TRUE(host.log.Texts()[0].Contains("Die Anzahl der Vormonate ist zu groß."));
}

TEST_F(Prognose, AdaptsVariableCostsToTheLevelOfActivity) {
    // Row 90 counts hours: cost centre 1 had half of those planned, both together three quarters. None are
    // planned for December.
    constexpr std::int32_t mengen = 2;
    Zeile(90, TKostZeile::Statistik);
    Setze(1, 90, Je(50), Wertindex::Ist, 2024, mengen);
    Setze(2, 90, Je(100), Wertindex::Ist, 2024, mengen);
    for (const std::uint32_t kst : {1, 2}) Setze(kst, 90, Je(100, 11), Wertindex::Plan, 2024, mengen);
    Setze(1, 10, Je(40), Wertindex::Plan, 2024, 0);
    Setze(1, 10, Je(60), Wertindex::Plan);
    // Changes the reference row and the mode under a lock and saves before asking. The mode
    // selects whose activity counts: 0 the cost centre's own, 1 that of all together, 2 none.
    const auto sollNach = [&](std::int32_t modus, std::uint32_t zeile) {
        TKostKreis& kreis = host.Kreis();
        EXPECT_EQ(kreis.LockObject(), 0);
        (void)kreis.SetPlankostenRng(modus, zeile);
        EXPECT_EQ(kreis.SaveDBObj(), 0);
        EXPECT_EQ(kreis.UnLockObject(), 0);
        return Werte(10, Wertart::Soll);
    };
    // The fixed 40 stays and the variable 60 follows the hours: 40 + 60 * 50 / 100 = 70. December
    // has no planned hours to divide by and keeps the full plan of 100.
    EXPECT_EQ(sollNach(0, 90), Je(70, 11) + Je(100, 1));
    // 150 of 200 hours: 40 + 60 * 0.75 = 85.
    EXPECT_EQ(sollNach(1, 90), Je(85, 11) + Je(100, 1));
    EXPECT_EQ(sollNach(2, 90), Je(100));

    // The reference may lie elsewhere; the target follows it at once.
    Aendere(Zeile<TKostKennZahl>(95, TKostZeile::Ergebnis), [](TKostKennZahl& kennzahl) {
        EXPECT_EQ(kennzahl.SetXmlFormelBlob(PtBlob::FromText(
                      "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition>"
                      "<Typ>Zeile</Typ><Zeile>90</Zeile><KSt>2</KSt></Definition></Term></Formel>"
                      "</Formeldefinition>")),
                  0);
    });
    // Row 95 reads the hours of cost centre 2, which worked the planned 100, so nothing is
    // reduced.
    EXPECT_EQ(sollNach(0, 95), Je(100));
    Setze(2, 90, Je(50), Wertindex::Ist, 2024, mengen);
    // Asked without setting the mode again: the new hours alone, 50 of 100, have to change the
    // target.
    EXPECT_EQ(Werte(10, Wertart::Soll), Je(70, 11) + Je(100, 1));
}
