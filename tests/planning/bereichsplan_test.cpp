/*
 * Checks how a plan that is entered for an area is shared out among its cost centres. The fixture
 * makes area 99 of the centres 1 to 5 and lets the plan keep entries in its cache, so Plane
 * changes what Lies shows while Plan still reads the stored months. Verteile stores in two steps:
 * it collects the sharers with their weights in a list, then hands this to SaveCurrentPlan, which
 * writes the parts. Months in a Zelle count from 0, those in dates from 1.
 */
#include "erfassung.h"

#include "planning/planschluessel.h"

using testing::ElementsAre;

namespace {

class Bereichsplan : public Planerfassung {
protected:
    Bereichsplan() {
        Stelle(3);
        Stelle(4);
        // Settled in December 2023, it is a member of the area without a share in 2024. Four
        // sharers are left, so equal parts below are quarters.
        Aendere(Stelle(5), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2023, 12, 0}); });
        Stelle(99, {1, 2, 3, 4, 5});
        // Has to come before the first Plane: with this mode off, an entry for the area fails.
        EXPECT_EQ(plan.SetCacheOnly(true), 0);
    }
    // Leaves the sums of the weights in summen and the sign that months were substituted in
    // ersatzweise, for the test to look at afterwards.
    Status Verteile(const Planzelle& bereich, Planbezug bezug = Planbezug::Gleich,
                    Monatsanteil monate = Monatsanteil::WieBereich, std::uint32_t bezugszeile = 0,
                    std::int32_t rundung = 4) {
        TKostInfoPlan::Stellenliste stellen;
        summen = plan.GetBerSumPosNegAndFillKStVal(stellen, bereich, bezug, bezugszeile);
        return plan.SaveCurrentPlan(bereich, stellen, monate, rundung, ersatzweise);
    }

    TKostInfoPlan::Summen summen;
    bool ersatzweise = false;
};

} // namespace

TEST_F(Bereichsplan, IsEnteredLikeThatOfACostCentreAndThenHandedDown) {
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 99);
    ASSERT_EQ(Plane(Zelle(10, 0, 1), 10), 0);
    EXPECT_EQ(Lies(jahr), 10);
    ASSERT_EQ(Plane(jahr, 1200), 0); // all in January, like what was there
    ASSERT_EQ(Plane(Zelle(10, 1, 99), 100.01), 0);
    EXPECT_EQ(Lies(jahr), 1300.01);
    EXPECT_EQ(Plan(10, 99), (Monate{10})); // nothing is stored yet
    ASSERT_EQ(Verteile(jahr), 0);
    EXPECT_EQ(summen.positive, 100);
    EXPECT_EQ(Plan(10, 99), (Monate{1200, 100.01}));
    EXPECT_EQ(Plan(10, 1), (Monate{300, 25}));
    // 100.01 / 4 is 25.0025. The first three get 25 and the last one takes the rest, 25.01, so
    // that the parts add up to the area again.
    EXPECT_EQ(Plan(10, 4), (Monate{300, 25.01}));
    EXPECT_FALSE(ersatzweise);
}

TEST_F(Bereichsplan, IsSharedByWhatItsCostCentresHave) {
    // By their wages, of which one has got some back. Who was settled before the year loses its plan.
    Setze(1, 20, Monate(12, 300));
    Setze(2, 20, Monate(12, 100));
    Setze(3, 20, Monate(12, -100));
    Setze(5, 10, Monate(12, 7), Wertindex::Plan);
    ASSERT_EQ(Plane(Zelle(10, Planzelle::Jahr, 99), 12000), 0);
    ASSERT_EQ(Verteile(Zelle(10, Planzelle::Jahr, 99), Planbezug::Ist, Monatsanteil::WieBereich, 20), 0);
    // 12 * 300 + 12 * 100 = 4800, and 12 * -100 = -1200. The positive ones share the plan: 3600 of
    // 4800 are 75 percent, so centre 1 gets 750 of the 1000 a month and centre 2 gets 250.
    EXPECT_THAT((std::vector{summen.positive, summen.negative}), ElementsAre(4800, -1200));
    EXPECT_EQ(Plan(10, 99), Monate(12, 1000));
    EXPECT_EQ(Plan(10, 1), Monate(12, 750));
    EXPECT_EQ(Plan(10, 2), Monate(12, 250));
    for (const std::uint32_t kst : {3, 4, 5}) EXPECT_EQ(Plan(10, kst), Monate()) << kst;

    // Revenues by those of the year before, each in its own months; one has none and takes equal ones.
    Setze(1, 11, {-100, -300}, Wertindex::Ist, 2023);
    Setze(2, 11, {0, 0, 0, -400}, Wertindex::Ist, 2023);
    ASSERT_EQ(Plane(Zelle(11, Planzelle::Jahr, 99), 8000), 0);
    ASSERT_EQ(Verteile(Zelle(11, Planzelle::Jahr, 99), Planbezug::IstVorjahr, Monatsanteil::IstVorjahr), 0);
    // Both had 400 in the year before, so each gets 4000. Centre 1 splits it 1 to 3 like its own
    // months, centre 2 puts all of it into April. Entered as a positive 8000, revenues are stored
    // as negative amounts.
    EXPECT_EQ(Plan(11, 1), (Monate{-1000, -3000}));
    EXPECT_EQ(Plan(11, 2), (Monate{0, 0, 0, -4000}));
    EXPECT_FALSE(ersatzweise);
    ASSERT_EQ(Plane(Zelle(11, Planzelle::Jahr, 99), 2400), 0);
    ASSERT_EQ(Verteile(Zelle(11, Planzelle::Jahr, 99), Planbezug::Gleich, Monatsanteil::IstVorjahr), 0);
    EXPECT_TRUE(ersatzweise);
    // 2400 / 4 is 600. Centre 4 has no months to go by, so 50 go into each of the twelve, and
    // ersatzweise reports that.
    EXPECT_EQ(Plan(11, 4), Monate(12, -50));
}

TEST_F(Bereichsplan, LeavesTheOtherMonthsOfASingleOneAlone) {
    Setze(1, 10, {100, 0, 7}, Wertindex::Plan);
    Setze(2, 10, {0, 0, 0, 300.50}, Wertindex::Plan);
    ASSERT_EQ(Plane(Zelle(10, 2, 99), 40), 0);
    ASSERT_EQ(Verteile(Zelle(10, 2, 99)), 0);
    EXPECT_EQ(Plan(10, 1), (Monate{100, 0, 10}));
    EXPECT_EQ(Plan(10, 2), (Monate{0, 0, 10, 300.50}));
    EXPECT_EQ(Plan(10, 99), (Monate{100, 0, 40, 300.50}));
}

TEST_F(Bereichsplan, StaysAsEnteredUntilItIsStored) {
    const Planzelle januar = Zelle(10, 0, 99);
    Setze(1, 10, {500}, Wertindex::Plan);
    ASSERT_EQ(Plane(januar, 1000), 0);
    EXPECT_EQ(Verteile(januar, Planbezug::IstVorjahr), Status::Failed); // nobody has any
    {
        TKostInfoPlan anderer(host.Kreis());
        anderer.SetActiveWjID(1);
        ASSERT_EQ(anderer.Set(2, 10), 0);
        ASSERT_EQ(anderer.LockObject(), 0);
        // While another plan object holds the lock, storing gives Gesperrt and leaves both the
        // stored 500 and the entered 1000 as they were.
        EXPECT_EQ(Verteile(januar), TKostInfoPlan::Gesperrt);
    }
    EXPECT_EQ(Plan(10, 1), (Monate{500}));
    EXPECT_EQ(Lies(januar), 1000);
    plan.RefreshCurrentPlan(januar);
    EXPECT_EQ(Lies(januar), 500);

    EXPECT_EQ(Plane(Zelle(30, 0, 99), 10), Status::Failed); // planned in percent
    EXPECT_EQ(Plane(januar, 10, Planwert::Menge), Status::Failed);
    EXPECT_EQ(plan.SetCacheOnly(false), 0);
    EXPECT_EQ(Plane(januar, 1000), Status::Failed);
}

TEST_F(Bereichsplan, ShowsAndKeepsWhatOthersPlannedMeanwhile) {
    const Planzelle januar = Zelle(10, 0, 99), jahr = Zelle(10, Planzelle::Jahr, 99);
    ASSERT_EQ(Plane(januar, 100), 0);
    ASSERT_EQ(Verteile(januar), 0);
    Setze(2, 10, {25, 48}, Wertindex::Plan);
    Setze(1, 10, {75}, Wertindex::Plan);
    EXPECT_EQ(Lies(Zelle(10, 1, 99)), 48);
    ASSERT_EQ(Plane(Zelle(10, 2, 99), 40), 0);
    EXPECT_EQ(Lies(jahr), 75 + 25 + 25 + 25 + 48 + 40);
    ASSERT_EQ(Verteile(jahr), 0);
    EXPECT_EQ(Plan(10, 99), (Monate{150, 48, 40}));
}

TEST_F(Bereichsplan, LeavesClosedMonthsToEachCostCentre) {
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 99);
    for (const Monatsanteil monate : {Monatsanteil::WieBereich, Monatsanteil::Plan, Monatsanteil::Gleich}) {
        // Moves the closing date back for each round, since Setze has to write January and
        // February, which the round before has closed.
        Schliesse(PtDate(2023, 12, 31));
        Setze(1, 10, {300, 0, 0, 10}, Wertindex::Plan);
        Setze(2, 10, {0, 93}, Wertindex::Plan);
        Setze(5, 10, {7, 0, 0, 7}, Wertindex::Plan); // was settled before the year
        Schliesse({2024, 2, 29});
        ASSERT_EQ(Plane(jahr, 1400), 0);
        // The closed months hold 300 + 93 + 7 = 400 of the 1400, so 1000 are left for March to
        // December. Centre 5 keeps its 7 of January but loses that of April.
        ASSERT_EQ(Verteile(jahr, Planbezug::Gleich, monate), 0);
        const auto geschlossene = [&](std::uint32_t kst) {
            Monate alle = Plan(10, kst);
            alle.resize(2);
            return alle;
        };
        EXPECT_EQ(geschlossene(1), (Monate{300, 0}));
        EXPECT_EQ(geschlossene(2), (Monate{0, 93}));
        EXPECT_EQ(geschlossene(3), (Monate{0, 0}));
        EXPECT_EQ(Plan(10, 5), Monate{7});
        EXPECT_EQ(Lies(jahr), 1400);
    }
    EXPECT_EQ(Plane(Zelle(10, 1, 99), 5), Status::Failed);
}

TEST_F(Bereichsplan, IsComparedAsItWasEntered) {
    Setze(1, 10, {1000}, Wertindex::Ist, 2023);
    Setze(1, 10, {100}, Wertindex::Ist);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 1, 31}), 0);
    ASSERT_EQ(plan.SetSpalteWertart(1, Planwert::Ist), 0);
    const Planzelle januar = Zelle(10, 0, 99), jahr = Zelle(10, Planzelle::Jahr, 99);
    ASSERT_EQ(Plane(januar, 400), 0);
    ASSERT_EQ(Plane(Zelle(10, 1, 99), 800), 0);
    // Compared before anything is handed down: 100 - 400 = -300, or -75 percent of 400. The year
    // stops at the forecast date, so the 800 of February stay out. Against the year before all of
    // it counts: 1200 is 20 percent more than 1000.
    EXPECT_EQ(Lies(januar, Planwert::Abweichung), -300);
    EXPECT_EQ(Lies(jahr, Planwert::Abweichung), -300) << "up to the forecast";
    EXPECT_EQ(Lies(januar, Planwert::AbweichungProzent), -75);
    EXPECT_EQ(Lies(jahr, Planwert::ZumVorjahr), 20);
}

TEST_F(Bereichsplan, AMonthIsHandedDownAlone) {
    Setze(1, 10, {1200}, Wertindex::Plan);
    Setze(2, 10, {0, 1200}, Wertindex::Plan);
    ASSERT_EQ(Plane(Zelle(10, 2, 99), 100), 0);
    ASSERT_EQ(Plane(Zelle(10, 3, 99), 60), 0);
    // Centres 1 and 2 have nothing in March, so the weights come from their other months: 1200
    // each, hence 50 of the 100 for both.
    ASSERT_EQ(Verteile(Zelle(10, 2, 99), Planbezug::Plan, Monatsanteil::Gleich), 0);
    EXPECT_EQ(Plan(10, 1), (Monate{1200, 0, 50}));
    EXPECT_EQ(Plan(10, 2), (Monate{0, 1200, 50}));
    EXPECT_EQ(Lies(Zelle(10, 3, 99)), 60); // still to be handed down
}

TEST_F(Bereichsplan, HasPartsInTheUnitThatIsWanted) {
    Art(20, [](TKostArt& art) {
        art.SetFixPercent(true);
        art.SetFix(40);
    });
    ASSERT_EQ(Plane(Zelle(20, 0, 99), 5000), 0);
    // With a rundung of 3 the parts are whole thousands: 5000 / 4 = 1250 becomes 1000 for the
    // first three, and the last one takes the remaining 2000.
    ASSERT_EQ(Verteile(Zelle(20, Planzelle::Jahr, 99), Planbezug::Gleich, Monatsanteil::WieBereich, 0, 3), 0);
    EXPECT_EQ(Plan(20, 99), (Monate{5000}));
    for (const std::uint32_t kst : {1, 2, 3}) EXPECT_EQ(Plan(20, kst), (Monate{1000})) << kst;
    EXPECT_EQ(Plan(20, 4), (Monate{2000}));
    EXPECT_EQ(Fix(20), (Monate{400}));
}

TEST_F(Bereichsplan, IsWhatWasEnteredWhoeverSharesIt) {
    for (const std::uint32_t kst : {2, 5}) Setze(kst, 10, {70}, Wertindex::Plan);
    const Planzelle januar = Zelle(10, 0, 99);
    ASSERT_EQ(Plane(januar, 1000), 0);
    TKostInfoPlan::Stellenliste stellen;
    (void)plan.GetBerSumPosNegAndFillKStVal(stellen, januar, Planbezug::Gleich);
    // A caller may drop sharers from the list before it is stored. These lose their 70, since
    // otherwise the area would come to 1140 instead of the 1000 that was entered.
    std::erase_if(stellen,
                  [](const auto& stelle) { return stelle.m_ulNummer == 2 || stelle.m_ulNummer == 5; });
    ASSERT_EQ(plan.SaveCurrentPlan(januar, stellen, Monatsanteil::WieBereich, 4, ersatzweise), 0);
    EXPECT_EQ(Plan(10, 99), (Monate{1000}));
    for (const std::uint32_t kst : {2, 5}) EXPECT_EQ(Plan(10, kst), Monate()) << kst;
}

TEST_F(Bereichsplan, HasFiguresOfSomeOfItsCostCentres) {
    Setze(1, 20, {300});
    Setze(2, 20, {-50});
    Setze(3, 20, {100});
    // The last two arguments bound the numbers of the cost centres, inclusively; -1 leaves that
    // end open.
    const auto haben = [&](Planbezug bezug, std::int32_t von, std::int32_t bis) {
        const TKostInfoPlan::Summen some = plan.GetBerIntVal(Zelle(20, 0, 99), bezug, von, bis);
        return std::vector{some.positive, some.negative};
    };
    EXPECT_THAT(haben(Planbezug::Ist, -1, -1), ElementsAre(400, -50));
    EXPECT_THAT(haben(Planbezug::Ist, 2, -1), ElementsAre(100, -50));
    EXPECT_THAT(haben(Planbezug::Ist, -1, 1), ElementsAre(300, 0));
    EXPECT_THAT(haben(Planbezug::Gleich, 4, 5), ElementsAre(25, 0)); // the last one is settled
}

TEST_F(Bereichsplan, FollowsThePlanningKeyInAUnitThatPlansByIt) {
    const double anteile[12] = {75, 25};
    ASSERT_EQ(Wj()->SetVerteilungsSchluessel(anteile, 0), 0);
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 99);
    for (const bool gilt : {false, true}) {
        host.Kreis().GetPlanschluessel(0)->SetVerteilung(gilt);
        ASSERT_EQ(host.Kreis().SavePlanschluessel(), 0);
        ASSERT_EQ(Plane(jahr, 4800), 0);
        ASSERT_EQ(Verteile(jahr, Planbezug::Gleich, Monatsanteil::Planschluessel), 0);
        // Centre 1 gets a quarter, 1200. By the key that is 75 percent or 900 in January and 300
        // in February. Where the unit doesn't plan by the key, twelve equal months of 100 take its
        // place.
        EXPECT_EQ(Plan(10, 1), gilt ? (Monate{900, 300}) : Monate(12, 100));
        EXPECT_EQ(ersatzweise, !gilt);
    }
}

TEST_F(Bereichsplan, IsForWhoMaySeeAllOfIt) {
    Setze(1, 10, {100}, Wertindex::Plan);
    Setze(2, 10, {50}, Wertindex::Plan);
    for (const std::int32_t nummer : {1, 99}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
        ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);
    }
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    const Planzelle januar = Zelle(10, 0, 99);
    ASSERT_EQ(Plane(januar, 1000), 0);
    // Berta is let in to centre 1 and the area but not to centre 2, so the weights hold just the
    // 100 of centre 1. Storing by them is refused, and the 150 stay.
    EXPECT_EQ(Verteile(januar, Planbezug::Plan), Status::Failed);
    EXPECT_EQ(summen.positive, 100);
    EXPECT_EQ(Plan(10, 99), Monate{150});
}

// It has those who were not settled in that year or month, whatever became of them later.
TEST_F(Bereichsplan, IsForWhoWasInTheAreaThen) {
    Aendere(Stelle(6), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2025, 2, 0}); });
    Aendere(Stelle(98), [](TKostStelle& stelle) {
        stelle.SetBereich(true);
        stelle.SetTraegerFkt(6);
    });
    Setze(6, 10, Monate(12, 50), Wertindex::Plan);
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 98);
    EXPECT_EQ(Lies(jahr), 600);
    ASSERT_EQ(Plane(jahr, 6000), 0);
    ASSERT_EQ(Verteile(jahr), 0);
    ASSERT_EQ(plan.SetCacheOnly(false), 0);
    EXPECT_EQ(Lies(jahr), 6000);
    // 6000 / 12 = 500 a month for five sharers. Centre 6 is one of them, as it is settled only
    // after this year.
    EXPECT_EQ(Plan(10, 6), Monate(12, 100));

    Ref<TKostStelle> sechs;
    ASSERT_EQ(host.Kreis().GetStelle(sechs.Out(), 6), 0);
    Aendere(sechs, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 6, 0}); });
    const Planzelle januar = Zelle(10, 0, 98);
    ASSERT_EQ(plan.SetCacheOnly(true), 0);
    ASSERT_EQ(Plane(januar, 1200), 0);
    ASSERT_EQ(Verteile(januar), 0);
    ASSERT_EQ(plan.SetCacheOnly(false), 0);
    EXPECT_EQ(Lies(januar), 1200);
    EXPECT_EQ(Plan(10, 6)[0], 240);
}

TEST_F(Bereichsplan, IsForWhoTakesPostingsInTheMonth) {
    Ref<TKostStelle> vier;
    ASSERT_EQ(host.Kreis().GetStelle(vier.Out(), 4), 0);
    Aendere(vier, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 7, 0}); });
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 99), juli = Zelle(10, 6, 99);
    const Monate bisJuni(6, 300);
    ASSERT_EQ(Plane(jahr, 14400), 0);
    ASSERT_EQ(Verteile(jahr), 0);
    // 14400 are 1200 a month. Until June four share them at 300 each. Centre 4 is settled in July,
    // so from then on the other three take 400 each.
    EXPECT_EQ(Plan(10, 4), bisJuni);
    EXPECT_EQ(Plan(10, 3), (Monate{300, 300, 300, 300, 300, 300, 400, 400, 400, 400, 400, 400}));

    ASSERT_EQ(Plane(juli, 600), 0);
    ASSERT_EQ(Verteile(juli), 0);
    EXPECT_EQ(summen.positive, 100);
    EXPECT_EQ(Plan(10, 4), bisJuni);
    EXPECT_EQ(Plan(10, 3)[6], 200);

    // Its part of the year goes to the months that it has.
    ASSERT_EQ(Plane(jahr, 14400), 0);
    for (const Monatsanteil monate : {Monatsanteil::Gleich, Monatsanteil::Plan}) {
        ASSERT_EQ(Verteile(jahr, Planbezug::Gleich, monate), 0);
        // Here its quarter of the year stays whole, 3600, and goes into the six months that it
        // has: 600 each.
        EXPECT_EQ(Plan(10, 4), Monate(6, 600));
        EXPECT_EQ(Lies(jahr), 14400);
    }

    // Nobody else has a part in it.
    Setze(4, 20, {100});
    ASSERT_EQ(Plane(jahr, 1200), 0);
    // By the wages centre 4 is the only sharer, and it can't take July. The call fails as a whole
    // and leaves its plan as it was.
    EXPECT_EQ(Verteile(jahr, Planbezug::Ist, Monatsanteil::WieBereich, 20), Status::Failed);
    EXPECT_EQ(host.log.Texts().back(),
              "Im 07.2024 kann keine Kostenstelle, die sich den Plan teilt, noch bebucht werden.");
    EXPECT_EQ(Plan(10, 4), Monate(6, 600));
}
