// Rows that begin or end to be planned in percent of another one.
#include "jahr.h"

#include "fwcore/waehrung.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A company whose fiscal years begin in July, the second one with six months only. Row 20 depends on the
// material (10), row 40 on the revenues (30), which are booked with a minus.
class Prozentplan : public Jahr {
protected:
    // The first takes over from the plan what is not entered in it, the second stands on its own.
    static constexpr std::int32_t Abhaengige = 1, Eigene = 2; // alternatives

    Prozentplan()
        : Jahr(Wirtschaftsjahre{GanzesJahr({2023, 7, 1}), {{2024, 7, 1}, {2024, 12, 31}}}) {
        Kostenarten({10, 20, 40});
        // With the sign reversed, 900 on revenues of -3000 make 30 percent and not -30.
        Aendere(Zeile(30, TKostZeile::Kostenart), [](TKostArt& art) { art.SetVorzUmkehr(true); });
        for (const std::int32_t kst : {1, 2}) Stelle(kst);
        for (const std::int32_t id : {Abhaengige, Eigene}) {
            Alternativplan plan;
            plan.abhaengig = id == Abhaengige;
            EXPECT_EQ(host.Project().CreateSimulation(plan, id), 0);
        }
        const std::int32_t abhaengige = Wertindex::OfAlternative(Abhaengige),
                           eigene = Wertindex::OfAlternative(Eigene);
        // Row 10 is 1000 + 500 = 1500 a month. Row 20 is 150 in July, 100 in August and 133.33 in
        // September, then 100 from its fixed part alone. July is therefore 10 percent.
        Setze(1, 10, Monate(12, 1000), Wertindex::Plan, 2023, TKostElementWerte::ZeileFix);
        Setze(1, 10, Monate(12, 500), Wertindex::Plan, 2023);
        Setze(1, 20, Monate(12, 100), Wertindex::Plan, 2023, TKostElementWerte::ZeileFix);
        Setze(1, 20, {50, 0, 33.33}, Wertindex::Plan, 2023);
        // A quantity, which conversions of amounts have to leave alone.
        Setze(1, 20, {7}, Wertindex::Plan, 2023, TKostElementWerte::ZeileMenge);
        // Changes the base of the alternative to 1000 in July and 7000 in August. To keep its 150
        // and 100, row 20 needs percentages there that differ from the plan's.
        Setze(1, 10, {0, 6000}, abhaengige, 2023); // row 20 stays as it is planned
        Setze(1, 10, Monate(12, 200), eigene, 2023);
        Setze(1, 20, Monate(12, 30), eigene, 2023);
        for (const std::int32_t index : {std::int32_t{Wertindex::Plan}, eigene}) {
            // Without a year the values go to 2024, the one with six months.
            Setze(2, 30, Monate(6, -3000), index);
            // One cent of 3000 is a tiny percentage; it must not be rounded away on the way there
            // and back.
            Setze(2, 40, {900, 900, 0.01, 0, 900, 900}, index);
        }
        // Differs from the plan in December only. The 0 was entered and must not become an
        // inherited 900.
        Setze(2, 40, {900, 900, 0.01, 0, 900, 0}, abhaengige);
    }

    // All that is planned for the rows.
    std::vector<Ergebnis> Figuren() {
        // Two rows, three plans and two years make twelve results in a fixed order, so that two
        // snapshots can be compared as a whole.
        std::vector<Ergebnis> alle;
        for (const std::uint32_t zeile : {20u, 40u})
            for (const std::int32_t alternative : {0, Abhaengige, Eigene})
                for (const std::int32_t jahr : {2023, 2024}) {
                    const Wertfrage frage{.alternative = alternative, .wertart = Wertart::Plan};
                    alle.push_back(Frage(zeile, Gesamt, frage, jahr));
                    // Amounts that went through a percentage agree to the cent, not to the last
                    // bit.
                    std::ranges::for_each(alle.back().monate, Runde);
                }
        return alle;
    }
    Monate Eingegeben(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative, std::int32_t jahr) {
        // Reads what is entered, which is percentages or amounts depending on the last conversion,
        // where Frage returns the calculated amounts. The status is dropped because a test also
        // asks for a plan that was cleared and expects no months then.
        Ref<TKostErgebnis> plan;
        (void)Werte(jahr).GetProzentPlanErgebnis(plan.Out(), zeile, kst, alternative);
        return Betraege(plan, {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel});
    }
    // Changes only how the entered values are read. The values themselves are converted by
    // StelleUm, which has to run first, while the row is still planned the old way.
    void Plane(std::int32_t zeile, std::uint32_t basis, std::int32_t planart) {
        Ref<TKostZeile> art;
        ASSERT_EQ(host.Kreis().GetZeile(art.Out(), zeile), 0);
        Aendere(art.As<TKostArt>(),
                [&](TKostArt& neu) { EXPECT_EQ(neu.SetBaseLineDep(planart, basis, &host.Kreis()), 0); });
    }
    Status StelleUm(std::uint32_t zeile, std::uint32_t basis, Planumstellung art) {
        return host.Kreis().KonvertiereProzentplandaten(zeile, basis, art);
    }
};

} // namespace

TEST_F(Prozentplan, ShowsTheSameFiguresBeforeAndAfter) {
    // The snapshot is the yardstick for both directions: the calculated amounts may change neither
    // when percentages are entered nor when amounts are again.
    const std::vector<Ergebnis> vorher = Figuren();
    for (const auto& [zeile, basis] : {std::pair{20, 10}, {40, 30}}) {
        ASSERT_EQ(StelleUm(zeile, basis, Planumstellung::InProzent), 0);
        Plane(zeile, basis, TKostArt::Prozentual);
    }
    EXPECT_EQ(Figuren(), vorher);
    EXPECT_THAT(Eingegeben(20, 1, 0, 2023)[0], 10);
    // 30 of the 200 which this alternative plans itself, not of the plan's 1500.
    EXPECT_THAT(Eingegeben(20, 1, Eigene, 2023), Monate(12, 15));
    EXPECT_THAT(Eingegeben(40, 2, 0, 2024)[0], 30);

    for (const auto& [zeile, basis] : {std::pair{20, 10}, {40, 30}}) {
        ASSERT_EQ(StelleUm(zeile, basis, Planumstellung::InBetraege), 0);
        Plane(zeile, 0, TKostArt::OhneBasis);
    }
    EXPECT_EQ(Figuren(), vorher);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // What inherits goes on doing so.
    Setze(1, 20, {1, 2}, Wertindex::Plan, 2023);
    // In percent the dependent alternative needed values of its own. Had turning back left amounts
    // in it, the new 1 and 2 would not show through.
    EXPECT_EQ(Eingegeben(20, 1, Abhaengige, 2023), Eingegeben(20, 1, 0, 2023));
}

// 10 % of 100.05, which is what fixed costs and more revenue leave.
TEST_F(Prozentplan, RoundsHalfACentAsPeopleSeeIt) {
    Setze(1, 10, {9000}, Wertindex::Plan, 2024, TKostElementWerte::ZeileFix);
    // 9000 - 8899.95 leaves 100.05, and a tenth of that is 10.005. Binary numbers hold neither
    // exactly, yet the result has to be 10.01, both calculated from the percentage and after
    // conversion to an amount.
    Setze(1, 10, {-8899.95}, Wertindex::Plan);
    // Becomes 10 percent through the next call, without any conversion.
    Setze(1, 20, {10}, Wertindex::Plan);
    Plane(20, 10, TKostArt::Prozentual);
    const auto juli = [&] { return Gerundet(Frage(20, 1, Wertart::Plan).monate[0]); };
    EXPECT_EQ(juli(), 10.01);
    ASSERT_EQ(StelleUm(20, 10, Planumstellung::InBetraege), 0);
    Plane(20, 0, TKostArt::OhneBasis);
    EXPECT_EQ(juli(), 10.01);
}

TEST_F(Prozentplan, KeepsTheFixedShareOfTheRow) {
    // Going through percentages keeps the 150 of July but not its split, which is made anew from
    // the row's settings: 40 percent of 150 is 60, while a fixed amount of 100 stays 100. The rest
    // is variable.
    for (const auto& [prozent, anteil, fix] : {std::tuple(true, 40.0, 60.0), {false, 100.0, 100.0}}) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 20), 0);
        Aendere(zeile.As<TKostArt>(), [&](TKostArt& art) {
            art.SetFixPercent(prozent);
            art.SetFix(anteil);
        });
        ASSERT_EQ(StelleUm(20, 10, Planumstellung::InProzent), 0);
        ASSERT_EQ(StelleUm(20, 10, Planumstellung::InBetraege), 0);
        Ref<TKostErgebnis> plan;
        ASSERT_EQ(Werte(2023).GetErgebnisWerte(plan.Out(), 20, 1, {.wertart = Wertart::Plan}), 0);
        EXPECT_EQ(Betraege(plan, {TKostElementWerte::ZeileFix})[0], fix);
        EXPECT_EQ(Betraege(plan, {TKostElementWerte::ZeileVariabel})[0], 150 - fix);
    }
}

TEST_F(Prozentplan, NamesWhatMonthsWithoutBaseLose) {
    Setze(1, 10, Monate(12, 0), Wertindex::Plan, 2023, TKostElementWerte::ZeileFix);
    // Setze leaves months alone for which it gets no value, so the base is still 500 from October
    // on. There 100 are 20 percent, and July has 150 / 500 = 30.
    Setze(1, 10, {500, 0, 0}, Wertindex::Plan, 2023);
    // Takes the base away from the alternative in July, where its variable part is 0 already. In
    // August it has 6000, so that month loses nothing.
    Setze(1, 10, {0}, Wertindex::OfAlternative(Abhaengige), 2023, TKostElementWerte::ZeileFix);
    ASSERT_EQ(StelleUm(20, 10, Planumstellung::InProzent), 0);
    EXPECT_EQ(Eingegeben(20, 1, 0, 2023), (Monate{30, 0, 0, 20, 20, 20, 20, 20, 20, 20, 20, 20}));
    const PtString warum =
        "Zeile 20 verliert Planwerte, weil die Basiszeile 10 keinen Plan hat: Kostenstelle 1, ";
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre(warum + "08.2023: 100,00", warum + "09.2023: 133,33",
                            warum + "07.2023, Alternativplan 1: 150,00"));
}

TEST_F(Prozentplan, TakesNothingFromAClosedMonth) {
    Setze(1, 10, Monate(12, 0), Wertindex::Plan, 2023, TKostElementWerte::ZeileFix);
    Setze(1, 10, {500, 0, 0}, Wertindex::Plan, 2023);
    // August 2023 is the last month closed for planning; September also lacks a base but is still
    // open.
    ASSERT_EQ(host.Project().SetBuMonate({2023, 9, 1}, {2023, 8, 1}), 0);
    const std::vector<Ergebnis> vorher = Figuren();
    // Conversion would lose the 100 of August, the first month without a base. Clearing would
    // already lose July. Each failure names the first closed month concerned.
    for (const Planumstellung art : {Planumstellung::InProzent, Planumstellung::Leeren})
        EXPECT_EQ(StelleUm(20, 10, art), Status::Failed);
    EXPECT_EQ(Figuren(), vorher);
    const PtString warum =
        "Zeile 20 wird weiter wie bisher geplant, weil ein geschlossener Monat seinen Plan verlöre: ";
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(warum + "Kostenstelle 1, 08.2023", warum + "Kostenstelle 1, 07.2023"));
}

TEST_F(Prozentplan, IsTurnedInAllYearsOrNone) {
    Setze(1, 20, {60}, Wertindex::Plan, 2024);
    Setze(1, 10, {600}, Wertindex::Plan, 2024);
    const std::vector<Ergebnis> vorher = Figuren();
    {
        Ref<TKostWerteKSt> spaetere;
        ASSERT_EQ(Werte(2024).GetQZWerteKSt(1, spaetere.Out(), false), 0);
        const auto anderer = host.OtherLogin();
        // Locks just the later year's record of cost centre 1. The earlier year is free and would
        // be changed first if each year were converted by itself.
        ASSERT_EQ(anderer->Lock(spaetere->GetRecord()->Id().id, LockMode::Write), 0);
        for (const Planumstellung art : {Planumstellung::InProzent, Planumstellung::Leeren})
            EXPECT_EQ(StelleUm(20, 10, art), Status::Locked);
    }
    EXPECT_EQ(StelleUm(20, 999, Planumstellung::InProzent), Status::Failed) << "there is no such row";
    EXPECT_EQ(Figuren(), vorher);
    // Reads everything again, so that a partly written conversion would show as well.
    host.Restart();
    EXPECT_EQ(Figuren(), vorher);

    // Works now that the other login has ended with its block. Clearing needs no base row.
    ASSERT_EQ(StelleUm(20, 0, Planumstellung::Leeren), 0);
    for (const std::int32_t alternative : {0, Abhaengige, Eigene})
        EXPECT_THAT(Eingegeben(20, 1, alternative, 2023), IsEmpty()) << alternative;
    // Amounts are gone from all three plans, the quantity is not.
    double menge = 0;
    Ref<TKostErgebnis> plan;
    ASSERT_EQ(Werte(2023).GetProzentPlanErgebnis(plan.Out(), 20, 1, 0), 0);
    EXPECT_EQ(plan->GetElementWert(menge, TKostElementWerte::ZeileMenge, 0), 0);
    EXPECT_EQ(menge, 7);
}

// 100 dollars were planned, worth 50 euros in the first month and 25 in the second.
TEST_F(Prozentplan, KnowsWhatForeignCurrencyIsWorth) {
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    // Dollars for one euro: 100 / 2 = 50 in July, 100 / 4 = 25 in August.
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 7, 1}, 2},
                                {Key(7), KursArt::Plan, {2023, 8, 1}, 4}};
    Ref<TWaehrung> waehrung;
    ASSERT_EQ(host.Manager().GetWaehrung(Key(1), waehrung.Out()), 0);
    ASSERT_EQ(Werte(2023).SetWaehrung(waehrung.Get()), 0);
    Aendere(Zeile(50, TKostZeile::Kostenart), [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    Setze(1, 50, {100, 100}, Wertindex::Plan, 2023);
    ASSERT_EQ(StelleUm(50, 10, Planumstellung::InProzent), 0);
    Plane(50, 10, TKostArt::Prozentual);
    // The percentage refers to the base in euros, so the dollars must be converted before
    // dividing.
    EXPECT_EQ(Frage(50, Gesamt, {.wertart = Wertart::Plan}, 2023).monate, (Monate{50, 25}));
    ASSERT_EQ(StelleUm(50, 10, Planumstellung::InBetraege), 0);
    // Entries are dollars again: 50 * 2 and 25 * 4, each with the rate of its month.
    EXPECT_EQ(Eingegeben(50, 1, 0, 2023), (Monate{100, 100}));
}
