/*
 * Tests how planned values are entered, spread over the months and read back. A test puts a value
 * into a cell (row, cost centre, year and period) and compares what the cell returns with the list
 * of months behind it, since the two can differ in sign, rounding and form. Months count from 0,
 * so 11 is December, and the usual planning year is 2024, with 2023 before it as year 0. Closed
 * months, alternatives, currencies and locks then show which entries are refused and which months
 * must stay as they are.
 */
#include "erfassung.h"

using testing::ElementsAre;

namespace {

// Year 0 runs from July 2023 to June 2024, year 1 has the six months to December 2024, and year 2
// is 2025. The twelve months before year 2 therefore lie in two years.
class Jahreswechsel : public Jahr {
protected:
    Jahreswechsel()
        : Jahr(Wirtschaftsjahre{
              GanzesJahr({2023, 7, 1}), {{2024, 7, 1}, {2024, 12, 31}}, GanzesJahr({2025, 1, 1})}) {}
};

class NachGruendung : public Jahr {
protected:
    NachGruendung()
        : Jahr(Wirtschaftsjahre{{{2023, 7, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {}
};

} // namespace

TEST_F(Planerfassung, MonthsAreWhatAllReportsShow) {
    EXPECT_EQ(Plane(Zelle(10, 0), 1000.55), 0);
    EXPECT_EQ(Plane(Zelle(11, 1), 2000), 0); // a revenue
    EXPECT_EQ(Plane(Zelle(20, 2), 1000), 0);
    EXPECT_EQ(Plane(Zelle(20, 3), 200), 0);
    EXPECT_EQ(Plane(Zelle(20, 4), -50), 0);
    EXPECT_EQ(Plane(Zelle(30, 0), 10), 0); // percent of row 10

    EXPECT_THAT(Plan(10), ElementsAre(1000.55));
    // A revenue is entered and read as 2000 but kept as -2000.
    EXPECT_THAT(Plan(11), ElementsAre(0, -2000));
    EXPECT_EQ(Lies(Zelle(11, 1)), 2000);
    EXPECT_THAT(Plan(20), ElementsAre(0, 0, 1000, 200, -50));
    // Up to 300 a month is fixed here: 1000 gives 300, 200 is fixed as a whole, and the negative
    // -50 gets none. Months of zero at the end are left off the list.
    EXPECT_THAT(Fix(20), ElementsAre(0, 0, 300, 200));
    EXPECT_THAT(Plan(30), ElementsAre(100.06));
    EXPECT_EQ(Lies(Zelle(30, 0)), 10);

    EXPECT_EQ(Plane(Zelle(20, 2), 400, Planwert::Fixanteil), 0);
    EXPECT_THAT(Fix(20), ElementsAre(0, 0, 400, 200));
    EXPECT_THAT(Plan(20), ElementsAre(0, 0, 1000, 200, -50));
    EXPECT_EQ(Plane(Zelle(80, 5), 12.5, Planwert::Menge), 0);
    EXPECT_EQ(Lies(Zelle(80, Planzelle::Jahr), Planwert::Menge), 12.5);

    // In binary floating point 0.1 + 0.2 - 0.3 leaves about 5.6e-17, so the exact 0 below needs a
    // rounded sum.
    for (const auto& [monat, wert] : {std::pair(0, 0.1), std::pair(1, 0.2), std::pair(2, -0.3)})
        EXPECT_EQ(Plane(Zelle(10, monat, 2), wert), 0);
    EXPECT_EQ(Lies(Zelle(10, Planzelle::Jahr, 2)), 0);
}

TEST_F(Planerfassung, AYearIsSharedAmongItsOpenMonths) {
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 12000), 0);
    EXPECT_EQ(Plan(10), Monate(12, 1000));
    Schliesse({2024, 3, 31});
    ASSERT_EQ(Plane(Zelle(10, 3), 3000), 0);
    // January to March are closed with 3000, so 11000.50 is left for open months that hold 11000.
    // Scaling keeps April at three times the others; the months come out in whole units, and the
    // odd 0.50 goes to December so that the sum is right.
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 14000.50), 0);
    EXPECT_EQ(Plan(10), (Monate{1000, 1000, 1000, 3000, 1000, 1000, 1000, 1000, 1000, 1000, 1000, 1000.5}));

    // A year cannot go below its closed months, which hold 3000. At exactly 3000 the open months
    // become 0.
    EXPECT_EQ(Plane(Zelle(10, Planzelle::Jahr), 2500), TKostInfoPlan::ZuKlein);
    EXPECT_EQ(Plane(Zelle(10, Planzelle::Jahr), -12000), TKostInfoPlan::ZuKlein);
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 3000), 0);
    EXPECT_EQ(Plan(10), Monate(3, 1000));
    Schliesse({2024, 12, 31});
    // With no open month left, even the sum that the year already has is refused.
    EXPECT_EQ(Plane(Zelle(10, Planzelle::Jahr), 3000), Status::Failed);
}

TEST_F(Planerfassung, ClosedMonthsKeepTheirPlan) {
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 12000), 0);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 1, 31}), 0);
    Schliesse({2024, 3, 31});
    EXPECT_EQ(Plane(Zelle(10, 2), 5), Status::Failed);
    EXPECT_EQ(Plane(Zelle(80, 0), 5, Planwert::Menge), Status::Failed);
    EXPECT_THAT(host.log.Texts(), testing::Each("Buchungsdatum liegt in gesperrter Periode."));
    // The forecast date is in January, but February and March are closed as well and keep their
    // plan: 21000 - 3000 = 18000 gives the nine open months 2000 each.
    ASSERT_EQ(
        plan.SetPlanErfassWert(21000, Planwert::Betrag, Zelle(10, Planzelle::Jahr), {.abPrognose = true}), 0);
    EXPECT_EQ(Plan(10), (Monate{1000, 1000, 1000, 2000, 2000, 2000, 2000, 2000, 2000, 2000, 2000, 2000}));
}

// Scaled, January would have 155,000.
TEST_F(Planerfassung, MonthsWithBothSignsMoveByEqualParts) {
    // The difference is shared equally: 6200 - 200 = 6000 adds 500 to each month. In the second
    // case the old sum is 0, by which no scaling could divide, and 1200 adds 100. A new sum of 0
    // clears the months instead of moving them.
    for (const auto& [vorher, jahr, nachher] :
         {std::tuple(Monate{5000, -4800}, 6200.0,
                     Monate{5500, -4300, 500, 500, 500, 500, 500, 500, 500, 500, 500, 500}),
          std::tuple(Monate{100, -100}, 1200.0,
                     Monate{200, 0, 100, 100, 100, 100, 100, 100, 100, 100, 100, 100}),
          std::tuple(Monate{5000, -4800}, 0.0, Monate{})}) {
        // The next line lists two months, while the case before has left amounts in the ten
        // others.
        Setze(1, 10, Monate(12, 0), Wertindex::Plan);
        Setze(1, 10, vorher, Wertindex::Plan);
        ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), jahr), 0);
        EXPECT_EQ(Plan(10), nachher);
    }
}

TEST_F(Planerfassung, AYearFollowsThePlanningKeyAndTheRoundingOfTheUnit) {
    const Ref<TKostWJ> wj = Wj();
    const double anteile[12] = {50, 0, 0, 0, 0, 0, 0, 0, 0, 0, 25, 25};
    ASSERT_EQ(wj->SetVerteilungsSchluessel(anteile, 0), 0);
    Art(10, [](TKostArt& art) {
        art.SetUebernahme(1);
        art.SetUeberVerteilung(2);
    });
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 1001), 0);
    // In whole units 500.5 becomes 501 and 250.25 becomes 250 twice, which still adds up to 1001.
    EXPECT_EQ(Plan(10), (Monate{501, 0, 0, 0, 0, 0, 0, 0, 0, 0, 250, 250}));
    EXPECT_EQ(Lies(Zelle(10, 10), Planwert::Planschluessel), 25);
    // What is there is scaled, unless it is to be shared anew.
    ASSERT_EQ(Plane(Zelle(10, 0), 0), 0);
    // January is 0 now, so scaling 250 and 250 to 3000 gives 1500 each and leaves January empty,
    // although the key has 50 percent for it. Sharing anew goes back to the key: 1500, 750 and
    // 750.
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 3000), 0);
    EXPECT_EQ(Plan(10), (Monate{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1500, 1500}));
    ASSERT_EQ(
        plan.SetPlanErfassWert(3000, Planwert::Betrag, Zelle(10, Planzelle::Jahr), {.neuVerteilen = true}),
        0);
    EXPECT_EQ(Plan(10), (Monate{1500, 0, 0, 0, 0, 0, 0, 0, 0, 0, 750, 750}));
}

TEST_F(Planerfassung, PercentagesComeBackAsTheyWereEntered) {
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr), 12345), 0);
    ASSERT_EQ(Plane(Zelle(30, Planzelle::Jahr), 7.5), 0);
    // 12345 / 12 is 1028.75, which makes 1029 in January, and 7.5 percent of that is 77.175, kept
    // as 77.18. Divided back this is 7.5005 percent, yet the cell has to show the 7.5 that was
    // entered.
    for (const std::int32_t periode : {0, 7, 11, Planzelle::Jahr})
        EXPECT_EQ(Lies(Zelle(30, periode)), 7.5) << periode;
    EXPECT_EQ(Lies(Zelle(30, 0), Planwert::BetragInHauswaehrung), 77.18);
    EXPECT_EQ(Plane(Zelle(30, 0), 10, Planwert::Fixanteil), Status::Failed);
    ASSERT_EQ(Plane(Zelle(30, 11), 0), 0);
    // Without December the year has 11 x 77.18 = 848.98 of 12345, about 6.88 percent.
    EXPECT_NEAR(Lies(Zelle(30, Planzelle::Jahr)), 6.87, 0.01); // of the year's amounts
}

TEST_F(Planerfassung, AChangeAgainstTheYearBeforeBecomesItsAmount) {
    Setze(1, 11, Monate(12, -1000), Wertindex::Plan, 2023);
    Planzelle jahr = Zelle(11, Planzelle::Jahr);
    EXPECT_EQ(Plane(Zelle(10, Planzelle::Jahr), 10, Planwert::ZumVorjahr), Status::Failed); // of nothing
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 6, 30}), 0);
    // The forecast date lies within the year before, but the base is still its full plan: 12 x
    // 1000 and 10 percent more is 1100 a month.
    ASSERT_EQ(Plane(jahr, 10, Planwert::ZumVorjahr), 0);
    EXPECT_EQ(Plan(11), Monate(12, -1100));
    EXPECT_EQ(Lies(jahr, Planwert::ZumVorjahr), 10);
    EXPECT_EQ(Lies(jahr, Planwert::PlanVorjahr), 12000);
    // It is kept also where the closed months have more already.
    Schliesse({2024, 6, 30});
    // 60 percent less than 12000 is 4800, while January to June already have 6 x 1100 = 6600. The
    // open months take the -1800, or -300 each, where a plain amount for the year would be refused
    // as ZuKlein.
    ASSERT_EQ(Plane(jahr, -60, Planwert::ZumVorjahr), 0);
    EXPECT_EQ(Lies(jahr), 4800);
    EXPECT_EQ(Lies(Zelle(11, 11)), -300);
}

TEST_F(Planerfassung, AnAlternativeHoldsForTheYearsOfItsDates) {
    const struct {
        PtDate von, bis;
        Status antwort;
    } faelle[] = {
        {{2024, 12, 1}, PtDate(0), 0},
        {{2025, 1, 1}, PtDate(0), TKostInfoPlan::NochNichtGueltig},
        {PtDate(0), {2024, 11, 30}, 0},
        {PtDate(0), {2024, 12, 31}, TKostInfoPlan::Abgeschlossen},
    };
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Planzelle dezember = Zelle(10, 11);
    dezember.alternative = 1;
    for (const auto& fall : faelle) {
        Alternativplan alternative;
        alternative.von = fall.von;
        alternative.bis = fall.bis;
        ASSERT_EQ(host.Project().SetSimulationProp(alternative, 1), 0);
        EXPECT_EQ(Plane(dezember, 100), fall.antwort) << fall.von.m_sJahr << " " << fall.bis.m_sJahr;
    }
    // The alternative still has the dates of the last case, under which the same cell was refused
    // as Abgeschlossen.
    EXPECT_EQ(plan.SetPlanErfassWert(200, Planwert::Betrag, dezember, {.auchAbgelaufen = true}), 0);
}

TEST_F(Planerfassung, ShowsNothingOfACostCentreThatTheUserMayNotSee) {
    ASSERT_EQ(Plane(Zelle(10, 0), 100), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    for (const Planwert art : {Planwert::Betrag, Planwert::Ist, Planwert::Originalplan}) {
        // Starts at 1 to show that a refused read overwrites the caller's variable with 0.
        double wert = 1;
        EXPECT_EQ(plan.GetWert(wert, art, Zelle(10, 0)), Status::Failed);
        EXPECT_EQ(wert, 0);
    }
}

// It moved the end of its year from June to December, after half a year.
TEST_F(Jahreswechsel, TheYearBeforeHasTheSameMonths) {
    Stelle(1);
    Kostenarten({10});
    Setze(1, 10, Monate(12, 10), Wertindex::Ist, 2023);
    Setze(1, 10, Monate(6, 100), Wertindex::Ist, 2024);
    double wert = 0;
    const Planzelle zelle{.zeile = 10, .kst = 1, .jahr = 2, .periode = Planzelle::Jahr};
    // The twelve months before 2025 are the last six of year 0 at 10 and the six of year 1 at 100.
    // Year 1 alone would give 600.
    EXPECT_EQ(TKostInfoPlan(host.Kreis()).GetWert(wert, Planwert::IstVorjahr, zelle), 0);
    EXPECT_EQ(wert, 6 * 10 + 6 * 100);
    // A change against it goes by these months, too.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    // The forecast date covers the year before entirely, so the base is its actual 660, and 10
    // percent more is 726.
    ASSERT_EQ(TKostInfoPlan(host.Kreis()).SetPlanErfassWert(10, Planwert::ZumVorjahr, zelle), 0);
    EXPECT_EQ(TKostInfoPlan(host.Kreis()).GetWert(wert, Planwert::Betrag, zelle), 0);
    EXPECT_EQ(wert, 726);
}

// There is nothing before its first year, which had six months.
TEST_F(NachGruendung, AChangeIsThatOfAsManyMonths) {
    Stelle(1);
    Kostenarten({10});
    Setze(1, 10, Monate(6, 100), Wertindex::Plan, 2023);
    TKostInfoPlan plan(host.Kreis());
    const Planzelle zelle{.zeile = 10, .kst = 1, .jahr = 1, .periode = Planzelle::Jahr};
    // Six months at 100 count as twelve, so the base is 1200 and the year gets 1320. From the bare
    // 600 it would be 55 a month.
    ASSERT_EQ(plan.SetPlanErfassWert(10, Planwert::ZumVorjahr, zelle), 0);
    EXPECT_EQ(Frage(10, 1, Wertart::Plan).monate, Monate(12, 110));
    double wert = 0;
    // Reading has to extend the base in the same way, as 1320 against 600 would show 120 percent.
    EXPECT_EQ(plan.GetWert(wert, Planwert::ZumVorjahr, zelle), 0);
    EXPECT_NEAR(wert, 10, 1e-6);
}

TEST_F(Planerfassung, StatisticsBeginWithTheFirstYear) {
    Planzelle vortrag = Zelle(80, Planzelle::Vortrag);
    EXPECT_EQ(Plane(vortrag, 5, Planwert::Istmenge), Status::Failed);
    vortrag.jahr = 0;
    ASSERT_EQ(Plane(vortrag, 5, Planwert::Istmenge), 0);
    EXPECT_EQ(Lies(vortrag, Planwert::Istmenge), 5);
    EXPECT_EQ(Plane(Zelle(80, Planzelle::Jahr), 5, Planwert::Istmenge), Status::Failed);
    // Quantities keep more than two decimals; months rounded to cents would lose the 0.001.
    ASSERT_EQ(Plane(Zelle(80, Planzelle::Jahr), 100.001, Planwert::Menge), 0);
    EXPECT_DOUBLE_EQ(Lies(Zelle(80, Planzelle::Jahr), Planwert::Menge), 100.001);
}

// Who plans 12.5 employees for a year has so many in each month.
TEST_F(Planerfassung, PlansStatisticsThatAreNotAddedUpMonthByMonth) {
    Art(80, [](TKostArt& art) { art.SetKumulierungsverbotJahr(true); });
    ASSERT_EQ(Plane(Zelle(80, 0), 11, Planwert::Menge), 0);
    Schliesse({2024, 2, 29});
    // Each open month gets the full 12.5 and not a tenth of it. January keeps 11 and February 0,
    // since both are closed.
    ASSERT_EQ(Plane(Zelle(80, Planzelle::Jahr), 12.5, Planwert::Menge), 0);
    for (const auto& [monat, menge] : {std::pair(0, 11.0), {1, 0.0}, {2, 12.5}, {11, 12.5}})
        EXPECT_EQ(Lies(Zelle(80, monat), Planwert::Menge), menge) << monat;
    // Closed months are not taken off here, so 9 is accepted although January has 11.
    EXPECT_EQ(Plane(Zelle(80, Planzelle::Jahr), 9, Planwert::Menge), 0) << "less than closed months have";
}

TEST_F(Planerfassung, RefusesWhatNoReportWouldShow) {
    Kennzahl(90, "Addition(Z10,Z20)");
    Zeile(95, TKostZeile::Text);
    Planzelle ohneJahr = Zelle(10, 0);
    ohneJahr.jahr = 7;
    Planzelle ohneAlternative = Zelle(10, 0);
    ohneAlternative.alternative = 3;
    const auto setzeBetrag = [&](const Planzelle& zelle) { return Plane(zelle, 100); };
    EXPECT_EQ(setzeBetrag(Zelle(90, 0)), Status::Failed);
    EXPECT_EQ(setzeBetrag(Zelle(95, 0)), Status::Failed);
    EXPECT_EQ(setzeBetrag(Zelle(80, 0)), Status::Failed);    // statistics have quantities
    EXPECT_EQ(setzeBetrag(Zelle(10, 0, 9)), Status::Failed); // an area
    EXPECT_EQ(setzeBetrag(Zelle(10, 0, 7)), Status::Failed);
    EXPECT_EQ(setzeBetrag(ohneJahr), TKostInfoPlan::OhneWJ);
    EXPECT_EQ(setzeBetrag(ohneAlternative), Status::Failed);
    EXPECT_EQ(Plane(Zelle(10, 0), 100, Planwert::Ist), Status::Failed);
    EXPECT_EQ(Plane(Zelle(10, 0), 1e15), Status::Failed);
}

TEST_F(Planerfassung, AMaskKeepsItsCostCentreFromOthers) {
    ASSERT_EQ(Plane(Zelle(10, 0), 100), 0);
    EXPECT_EQ(plan.Set(7, 10), Status::Failed);
    ASSERT_EQ(plan.Set(1, 10), 0);
    // A lock needs a year as well as a cost centre, so it fails until the year is set.
    EXPECT_EQ(plan.LockObject(), TKostInfoPlan::OhneJahr);
    plan.SetActiveWjID(1);
    ASSERT_EQ(plan.LockObject(), 0);
    // The object that has the lock can still enter values, even in cost centre 2, without giving
    // up its lock on 1. That ends when Set moves the mask to another cost centre.
    EXPECT_EQ(Plane(Zelle(20, 1), 200), 0);
    EXPECT_EQ(Plane(Zelle(10, 1, 2), 300), 0); // another one is entered by the way
    TKostInfoPlan zweite(host.Kreis());
    EXPECT_EQ(zweite.SetPlanErfassWert(1, Planwert::Betrag, Zelle(10, 0)), TKostInfoPlan::Gesperrt);
    ASSERT_EQ(plan.Set(2, 10), 0);
    EXPECT_EQ(zweite.SetPlanErfassWert(1, Planwert::Betrag, Zelle(10, 0)), 0);
    EXPECT_THAT(Plan(20), ElementsAre(0, 200));
}

TEST_F(Planerfassung, AnAlternativeKeepsWhatWasEnteredWhenThePlanChanges) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Planzelle alternative = Zelle(20, 0);
    alternative.alternative = 1;
    ASSERT_EQ(Plane(Zelle(20, Planzelle::Jahr), 12000), 0);
    ASSERT_EQ(Plane(alternative, 1500), 0); // 300 of it is fixed, as in the plan
    EXPECT_TRUE(plan.HasSimulationWerte(alternative));
    // The plan's January falls from 1000 to 100. An alternative kept as a mere difference would
    // fall with it, so its 1500 has to be preserved.
    ASSERT_EQ(Plane(Zelle(20, 0), 100), 0);
    EXPECT_EQ(Lies(alternative), 1500);
    ASSERT_EQ(Plane(alternative, 100), 0); // it equals the plan now and follows it again
    ASSERT_EQ(Plane(Zelle(20, 0), 200), 0);
    EXPECT_EQ(Lies(alternative), 200);
    EXPECT_FALSE(plan.HasSimulationWerte(alternative));

    Kennzahl(90, "Addition(Z10,Z20)");
    alternative.zeile = 90;
    // A calculated row has no values of its own that an alternative could hold.
    EXPECT_FALSE(plan.HasSimulationWerte(alternative));
    double wert = 1;
    EXPECT_EQ(plan.GetWert(wert, Planwert::Originalplan, alternative), Status::Failed);
    EXPECT_EQ(wert, 0);
}

// Eight months, behind which the next year begins.
TEST_F(Planerfassung, AShortYearHasNoMonthsOfTheNextOne) {
    ASSERT_EQ(host.Kreis().CreateWJ({2025, 1, 1}, {2025, 8, 31}, false, false), 0);
    ASSERT_EQ(host.Kreis().CreateWJ({2025, 9, 1}, {2026, 8, 31}, false, false), 0);
    Setze(1, 10, Monate(8, 100), Wertindex::Plan, 2025);
    Setze(1, 10, Monate(12, 700), Wertindex::Plan, 2026);
    ASSERT_EQ(plan.SetCacheOnly(true), 0);
    for (const std::uint32_t kst : {1, 9}) {
        Planzelle zelle = Zelle(10, 7, kst);
        zelle.jahr = 2;
        EXPECT_EQ(Lies(zelle), 100);
        double wert = 1;
        // Period 8 would be September, the first month of year 3, whose 700 must not appear here.
        // The loop asks an area, 9, as well as a single cost centre.
        EXPECT_EQ(plan.GetWert(wert, Planwert::Betrag, zelle.In(8)), Status::Failed);
        EXPECT_EQ(wert, 0) << kst;
    }
}

// Whichever of the two rows shows its amounts with the other sign.
TEST_F(Planerfassung, AnAlternativeFromTheForecastOnBeginsWithTheActualAmounts) {
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 2, 29}), 0);
    std::int32_t nummer = 0;
    // Four rounds pair the signs of both rows. January and February are actual, 100 of 400, and
    // March is planned as 25 percent of 1000, so the alternative has 100, 100 and 250 in the sign
    // of row 30, whatever sign row 10 has.
    for (const bool basis : {false, true}) {
        for (const bool anteil : {false, true}) {
            Art(10, [&](TKostArt& art) { art.SetVorzUmkehr(basis); });
            Art(30, [&](TKostArt& art) { art.SetVorzUmkehr(anteil); });
            const double einnahme = basis ? -1 : 1, eigene = anteil ? -1 : 1;
            Setze(1, 10, {400 * einnahme, 400 * einnahme});
            Setze(1, 10, {0, 0, 1000 * einnahme}, Wertindex::Plan);
            Setze(1, 30, {100 * eigene, 100 * eigene});
            ASSERT_EQ(Plane(Zelle(30, 2), 25), 0);
            ASSERT_EQ(host.Project().CreateSimulation({}, ++nummer, {.von = 0, .abPrognose = true}), 0);
            EXPECT_EQ(Frage(30, 1, Wertart::Plan, PeriodeWert::Monat, nummer).monate,
                      (Monate{100 * eigene, 100 * eigene, 250 * eigene}));
        }
    }
}

// A third keeps its cents, and what no percentage or rate can give is named.
TEST_F(Planerfassung, AnAlternativeBeginsWithActualAmountsHoweverTheRowIsPlanned) {
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 2, 29}), 0);
    host.kurse.tabelle = {
        {{Key(7), "$", "USD"}, {Key(8), "Fr", "CHF"}},
        {{Key(7), KursArt::Plan, {2024, 1, 1}, 2}, {Key(7), KursArt::Plan2, {2024, 1, 1}, 4}}};
    for (const auto& [zeile, iso] : {std::pair(11, "USD"), std::pair(40, "CHF")})
        Art(zeile, [&](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO(iso);
        });
    Werte().ClearCacheMap();
    Setze(1, 10, {300'000});
    Setze(1, 11, {-100, -100.01});
    Setze(1, 11, {0, 0, -500}, Wertindex::Plan);
    // January is a third of row 10: a percentage cut to 33.33 would give back 99,990. In February
    // row 10 has nothing, so no percentage can express the 70; it is dropped with a warning.
    Setze(1, 30, {100'000, 70});
    Setze(1, 40, {5});
    for (const std::int32_t kursart : {0, 1}) {
        const std::int32_t nummer = kursart + 1;
        Alternativplan alternative;
        alternative.kursart = kursart;
        ASSERT_EQ(host.Project().CreateSimulation(alternative, nummer, {.von = 0, .abPrognose = true}), 0);
        const auto geplant = [&](std::uint32_t zeile) {
            return Frage(zeile, 1, Wertart::Plan, PeriodeWert::Monat, nummer).monate;
        };
        // March follows the chosen plan rate, 500 / 2 = 250 or 500 / 4 = 125, while the actual
        // amounts come back to the cent at both rates.
        EXPECT_EQ(geplant(11), (Monate{-100, -100.01, kursart ? -125.0 : -250.0}));
        EXPECT_EQ(geplant(30), Monate{100'000});
        // CHF has no plan rate in the table, so the actual 5 cannot be carried over.
        EXPECT_EQ(geplant(40), Monate());
    }
    const std::vector<PtString> texte = host.log.Texts(Severity::Warning);
    for (const char* const verlust :
         {"die Basiszeile 10 keinen hat: Zeile 30, Kostenstelle 1, ", "der Plankurs fehlt: Zeile 40, "})
        EXPECT_THAT(texte,
                    testing::Contains(testing::ResultOf([](const PtString& text) { return text.Utf8(); },
                                                        testing::HasSubstr(verlust))));
}
