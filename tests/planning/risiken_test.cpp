/*
 * Checks that a plan alternative which counts risks shows the plan changed by the chosen risks,
 * while the plan beneath it stays as it is. Tests enter impacts with Add and choose risks with
 * Zaehle, in either order, and mostly read the outcome with Plan, which asks for the monthly
 * values of that alternative. In many of them the figures start from the 100 that the Risiken
 * fixture plans for each month on row 10 of cost centre 1. Others follow risks through locking,
 * deletion, a change of unit or year and the opening of a new year. Where a test calls
 * host.Restart, the figures after it must not depend on what was held in memory.
 */
#include "fwcore/waehrung.h"
#include "planning/infoplan.h"
#include "risikotest.h"
#include "values/kostumlagen.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Centre 90 sums up centres 1 and 2. Row 20 and centre 2 begin without values, so what a simulated
// plan shows there comes from a risk.
class Risiken : public Risikotest {
protected:
    Risiken() {
        Kostenarten({10, 20});
        for (const std::int32_t kst : {1, 2}) Stelle(kst);
        Stelle(90, {1, 2});
        Jahr::Setze(1, 10, Monate(12, 100), Wertindex::Plan);
    }
    // The total covers occurrences outside the fiscal year too. For a percentage it depends on the
    // alternative, whose plan is the base.
    double Gesamt(const Ref<TKostRisikoAuswirkung>& auswirkung, std::int32_t alternative = Simulation) {
        return auswirkung->BerechneGesamtBetrag(&host.Kreis(), alternative);
    }
};

// Plans nothing itself, so the months read here hold risks alone.
class Sommerjahr : public Risikotest {
protected:
    Sommerjahr()
        : Risikotest(7) {
        Kostenarten({10});
        Stelle(1);
    }
};

} // namespace

TEST_F(Risiken, ChangeThePlanInTheirMonths) {
    Zaehle({{1}});
    const auto auswirkung = Add(Risiko(1), {});
    // The expected total can exceed what the year shows. Nine half-yearly times 30 from June 2024
    // put 30 into June and December, but total 270. A percentage has no amount without a planned
    // month: 10 % each quarter from November 2024 also falls on February and May 2025, which have
    // no plan, so the total stays at 10.
    const struct {
        Auswirkung auswirkung;
        Monate mehr; // than the plan's 100
        double gesamt;
    } faelle[] = {
        {{.wert = 30}, {30}, 30},
        {{.wert = 30, .anzahl = 0}, {30}, 30},
        {{.wert = 30, .rhythmus = "Monatlich", .anzahl = 3, .erstmals = {2024, 2, 29}}, {0, 30, 30, 30}, 90},
        {{.wert = -150, .rhythmus = "Vierteljährlich", .anzahl = 2}, {-150, 0, 0, -150}, -300},
        {{.wert = 30, .rhythmus = "Halbjährlich", .anzahl = 9, .erstmals = {2024, 6, 1}},
         {0, 0, 0, 0, 0, 30, 0, 0, 0, 0, 0, 30},
         270},
        {{.wert = 30, .rhythmus = "", .anzahl = 3, .erstmals = {2024, 2, 1}}, {0, 90}, 90},
        // What happened before the year began is over.
        {{.wert = 30, .rhythmus = "Vierteljährlich", .anzahl = 3, .erstmals = {2023, 11, 1}},
         {0, 30, 0, 0, 30},
         90},
        {{.wert = 30, .erstmals = {2023, 12, 1}}, {}, 30},
        {{.wert = 30, .erstmals = {2025, 1, 1}}, {}, 30},
        {{.wert = 10.5, .prozentual = true, .anzahl = 2}, {10.5, 10.5}, 21},
        {{.wert = -20, .prozentual = true, .rhythmus = "", .anzahl = 3}, {-60}, -60},
        // Only planned months count.
        {{.wert = 10,
          .prozentual = true,
          .rhythmus = "Vierteljährlich",
          .anzahl = 3,
          .erstmals = {2024, 11, 1}},
         {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 10},
         10},
    };
    // One impact is overwritten for each case, so every figure must follow the change and keep
    // nothing of the case before.
    for (const auto& fall : faelle) {
        SCOPED_TRACE(testing::Message() << fall.auswirkung.wert << " " << fall.auswirkung.rhythmus << " from "
                                        << fall.auswirkung.erstmals.m_sJahr);
        Setze(auswirkung, fall.auswirkung);
        Monate erwartet(12, 100);
        // Months that a case does not list keep the plan's 100.
        for (std::size_t monat = 0; monat < fall.mehr.size(); ++monat) erwartet[monat] += fall.mehr[monat];
        EXPECT_EQ(Plan(), erwartet);
        EXPECT_EQ(Plan(10, 1, 0), Monate(12, 100)) << "the plan itself";
        EXPECT_EQ(Gesamt(auswirkung), fall.gesamt);
    }
}

TEST_F(Risiken, CountAsTheSimulationChoosesThem) {
    const auto risiko = Risiko(1);
    Add(risiko, {.wert = 50});
    Add(risiko, {.wert = 10, .prozentual = true});
    Add(risiko, {.wert = -30}, Typ::Massnahmen);
    Add(Risiko(2), {.wert = 10, .prozentual = true});
    const auto simulation = Zaehle({{1}});
    // 100 + 10 % of 100 + 50 = 160. Taking the 50 first would give 165, although it was entered
    // first.
    EXPECT_EQ(Plan()[0], 160) << "percentages of the plan come first";
    Zaehle({{1, false, true}});
    // Choosing risk 1 again replaces its earlier choice. Now its occurrence is left out and only
    // the measure counts: 100 - 30.
    EXPECT_EQ(Plan()[0], 70);
    Zaehle({{1, true, true}, {2}});
    // Risk 1 gives 100 + 10 + 50 - 30 = 130, and risk 2 adds 10 % of that, 13. Within one risk
    // percentages share the same base, but from risk to risk they build on each other.
    EXPECT_EQ(Plan()[0], 143) << "the second risk meets the plan with the first";
    EXPECT_THAT(simulation->GetSimulationsItems(*Wj()),
                ElementsAre(Risikowahl{1, true, true}, Risikowahl{2}));
    EXPECT_THAT(simulation->GetSimulationsItems(*Wj(2023)), IsEmpty());
    EXPECT_EQ(simulation->DeleteSimulationsItem(*Wj(), 1), 0);
    // The second attempt finds nothing left to delete and says so with -1.
    EXPECT_EQ(simulation->DeleteSimulationsItem(*Wj(), 1), -1);
    EXPECT_EQ(Plan()[0], 110);

    // What somebody enters and gives up was never there.
    {
        // Risk 2 alone gives 110, and this impact makes it 111.
        const Ref<TKostRisikoAuswirkung> neue = Add(Risiko(2), {.wert = 1});
        ASSERT_EQ(neue->LockObject(), 0);
        // Changed in the locked object but not saved. The 1000 must not reach the figures, neither
        // when the risks are read again nor after the lock is given up.
        neue->GetDBObj()->m_dWert = 1000;
        Jahr::Setze(2, 20, {1}, Wertindex::Plan);
        Zaehle({{3}}); // reads the risks anew
        EXPECT_EQ(Plan()[0], 111);
        ASSERT_EQ(neue->UnLockObject(), 0);
    }
    host.Restart();
    EXPECT_EQ(Plan()[0], 111);
}

TEST_F(Risiken, AreSeenByEveryFigureThatRestsOnThePlan) {
    Kennzahl(900, "Summe(Z10,Z20)");
    Zaehle({{1}});
    // Neither this row nor this centre has a plan, so there is no stored value to which the risk
    // could be added. The sums and the key figure must still find it.
    Add(Risiko(1), {.wert = 70, .anzahl = 12, .zeile = 20, .kst = 2}); // has nothing else
    EXPECT_EQ(Plan(20, 2), Monate(12, 70));
    EXPECT_EQ(Plan(20, 90), Monate(12, 70));
    EXPECT_EQ(Plan(900, 2), Monate(12, 70));
    EXPECT_EQ(Plan(900, 90), Monate(12, 170));
    EXPECT_EQ(Plan(900, Jahr::Gesamt), Monate(12, 170));
    // Without the simulation there is nothing planned here, and the answer is empty instead of a
    // row of zeros.
    EXPECT_THAT(Plan(900, 2, 0), IsEmpty());

    Jahr::Setze(2, 20, {200, 200});
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 2, 29}), 0);
    const auto prognose = Frage(20, 90, Wertfrage{Simulation, PeriodeWert::Gesamt, Wertart::Fortschreibung});
    // The actual 400 up to the forecast date of the end of February, then the plan with its risks
    // for the ten remaining months: 1100.
    EXPECT_EQ(prognose.monate.back(), 400 + 10 * 70);
    EXPECT_THAT(Frage(20, 2, Wertfrage{Simulation}).monate, ElementsAre(200, 200)) << "actual values";

    const std::uint32_t stellen[] = {1, 2, 90};
    // Asking for several centres at once must give the same as asking one by one. A centre without
    // values yields a null pointer, so callers have to check each entry.
    const TKostElementWerte::Block* werte[3];
    Werte().GetErgebnisWerte(20, stellen, {Simulation, PeriodeWert::Gesamt, Wertart::Plan}, werte);
    EXPECT_EQ(werte[0], nullptr);
    ASSERT_TRUE(werte[1] && werte[2]);
    // Twelve months of 70 make 840, for centre 2 and for the sum in centre 90.
    EXPECT_EQ((*werte[1])[1][11], 840);
    EXPECT_EQ((*werte[2])[1][11], 840);
}

TEST_F(Risiken, MeetAmountsInTheCurrencyAndWithTheShareOfTheirRow) {
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    // Two dollars to one unit of the client's currency.
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2024, 1, 1}, 2}};
    Ref<TWaehrung> waehrung;
    ASSERT_EQ(host.Manager().GetWaehrung(Key(1), waehrung.Out()), 0);
    ASSERT_EQ(Werte().SetWaehrung(waehrung.Get()), 0);
    // Row 30 is planned in dollars, so the amount of a risk on it counts as dollars too: (500 +
    // 100) / 2 = 300.
    Aendere(Zeile(30, TKostZeile::Kostenart), [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    Aendere(Zeile(40, TKostZeile::Kostenart),
            [](TKostArt& art) { EXPECT_EQ(art.SetPlanInfo(TKostArt::Prozentual, 10, -1, 0), 0); });
    // The sign of row 50 is reversed and a quarter of it is fixed. An impact entered as a positive
    // number therefore has to make the stored -1000 more negative.
    Aendere(Zeile(50, TKostZeile::Kostenart), [](TKostArt& art) {
        art.SetVorzUmkehr(true);
        art.SetFixPercent(true);
        art.SetFix(25);
    });
    Zeile(60, TKostZeile::Statistik);
    Jahr::Setze(1, 30, {500}, Wertindex::Plan);
    Jahr::Setze(1, 40, {10}, Wertindex::Plan); // percent
    Jahr::Setze(1, 50, {-1000}, Wertindex::Plan);
    Jahr::Setze(1, 60, {7}, Wertindex::Plan, 2024, 2);
    const auto risiko = Risiko(1);
    for (const std::uint32_t zeile : {30u, 40u, 50u, 60u}) Add(risiko, {.wert = 100, .zeile = zeile});
    const auto anteil = Add(risiko, {.wert = 10, .prozentual = true, .zeile = 50});
    Zaehle({{1}});
    EXPECT_THAT(Plan(30), ElementsAre(300)) << "600 dollars";
    TKostInfoPlan plan(host.Kreis());
    // Read as entered, row 30 holds 600 dollars with the risk. Row 40 keeps its 10 percent,
    // because an amount of 100 cannot be added to a percentage.
    for (const auto& [zeile, erwartet] : {std::pair(30u, 600), {40u, 10}}) {
        double wert = 0;
        EXPECT_EQ(plan.GetWert(wert, Planwert::Betrag, {zeile, 1, 1, 0, Simulation}), 0);
        EXPECT_EQ(wert, erwartet) << "as it is planned";
    }
    EXPECT_THAT(Plan(40), ElementsAre(110)) << "10 % of 100, and 100 more";
    EXPECT_THAT(Plan(50), ElementsAre(-1200)) << "10 % more, and 100 more";
    // 10 % of 1000, given with the sign in which it was entered and not the one in which it is
    // stored.
    EXPECT_EQ(Gesamt(anteil), 100);
    Ref<TKostErgebnis> ergebnis;
    ASSERT_EQ(
        Werte().GetErgebnisWerte(ergebnis.Out(), 50, 1, {Simulation, PeriodeWert::Monat, Wertart::Plan}), 0);
    // A quarter of -1200: the fixed share applies to the plan including its risks.
    EXPECT_THAT(Betraege(ergebnis, {TKostElementWerte::ZeileFix}), ElementsAre(-300));
    ASSERT_EQ(
        Werte().GetErgebnisWerte(ergebnis.Out(), 60, 1, {Simulation, PeriodeWert::Monat, Wertart::Plan}), 0);
    EXPECT_THAT(Betraege(ergebnis, {0, 1, 2}), ElementsAre(7)) << "quantities have no risks";

    // The base row's risks move what is planned in percent of it.
    Add(risiko, {.wert = 50, .prozentual = true});
    // The base rises from 100 to 150, so 10 % of it are 15, and the 100 that fall on row 40 itself
    // are added.
    EXPECT_THAT(Plan(40), ElementsAre(115));
}

TEST_F(Risiken, HaveTheRateOfThePlanThatTheyChange) {
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    // The two kinds of plan rate differ, so the result shows which one was used.
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2024, 1, 1}, 2},
                                {Key(7), KursArt::Plan2, {2024, 1, 1}, 4}};
    Werte().ClearCacheMap();
    Aendere(Zeile(30, TKostZeile::Kostenart), [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    Alternativplan andererKurs;
    andererKurs.kursart = 1;
    ASSERT_EQ(host.Project().CreateSimulation(andererKurs, 1), 0);
    // Built on alternative 1, the simulation must take over its rate of 4 instead of the 2 of the
    // plan.
    Zaehle({{1}}, 1);
    TKostInfoPlan plan(host.Kreis());
    for (const auto& [alternative, erwartet] : {std::pair(0, 2), {1, 4}, {std::int32_t{Simulation}, 4}}) {
        double kurs = 0;
        EXPECT_EQ(plan.GetWert(kurs, Planwert::Kurs, {30, 1, 1, 0, alternative}), 0);
        EXPECT_EQ(kurs, erwartet) << alternative;
    }
}

TEST_F(Sommerjahr, HasItsRisksInTheirCalendarMonths) {
    Zaehle({{1}});
    Add(Risiko(1), {.wert = 30, .rhythmus = "Vierteljährlich", .anzahl = 4, .erstmals = {2024, 5, 1}});
    // The first of the four times, May 2024, lies before this fiscal year, which begins in July.
    // Counting starts with July, so August is the second value.
    EXPECT_THAT(Plan(), ElementsAre(0, 30, 0, 0, 30, 0, 0, 30)); // August, November, February
    EXPECT_THAT(Plan(10, 1, Simulation, 2023), IsEmpty());       // has risks of its own
}

// The risks of both units lie with "KOST 1".
TEST_F(Risiken, OfTheOtherUnitChangeItsPlan) {
    Zeile(10, TKostZeile::Kostenart, 1);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 1), 0);
    Add(Risiko(1), {.wert = 30, .kreis = 1});
    Zaehle({{1}});
    // The impact names unit 1, so the same row and centre of unit 0 stay as planned even though
    // the risk was entered there.
    EXPECT_EQ(Plan(), Monate(12, 100));
    Ref<TKostErgebnis> ergebnis;
    ASSERT_EQ(Werte(2024, 1).GetErgebnisWerte(ergebnis.Out(), 10, 1,
                                              {Simulation, PeriodeWert::Monat, Wertart::Plan}),
              0);
    EXPECT_THAT(Betraege(ergebnis, {0, 1}), ElementsAre(30));

    // When the units change places, risks go along.
    Ref<TKostRisikoAuswirkungContainer> auswirkungen;
    ASSERT_EQ(Risiko(1)->GetAuswirkungenRisikoEintritt(auswirkungen.Out()), 0);
    // Seen from the other unit, the impact on unit 1 becomes one on unit 0. Hence the query looks
    // for the other year's id together with unit 0, and the container it was read from is empty.
    ASSERT_EQ(auswirkungen->SwitchWJ(*Wj(2024, 1)), 0);
    EXPECT_EQ(auswirkungen->GetNum(), 0);
    PtOnDemandSet<Risikoauswirkung> alle;
    ASSERT_EQ(PtQuery<Risikoauswirkung>()
                  .Set(&Risikoauswirkung::m_ulTopfWj, Wj(2024, 1)->TopfId())
                  .Set(&Risikoauswirkung::m_nKostKreis, 0)
                  .Run(host.Base(), alle),
              0);
    EXPECT_EQ(alle.Count(), 1);
}

TEST_F(Risiken, ShowTheAlternativeThatTheSimulationBuildsOn) {
    Alternativplan eigener;
    eigener.abhaengig = false;
    // An independent alternative with plan values of its own, 7 and 8 in two months, so it cannot
    // be confused with the 100 of the plan.
    ASSERT_EQ(host.Project().CreateSimulation(eigener, 3), 0);
    Jahr::Setze(1, 10, {7, 8}, Wertindex::OfAlternative(3));
    const auto auswirkung = Add(Risiko(1), {.wert = 100, .prozentual = true, .anzahl = 12});
    Zaehle({{1}}, 3);
    EXPECT_THAT(Plan(), ElementsAre(14, 16));
    // 100 % of 7 + 8. Asked for alternative 0, the same impact gives twelve times 100.
    EXPECT_EQ(Gesamt(auswirkung), 15);
    EXPECT_EQ(Gesamt(auswirkung, 3), 15);
    EXPECT_EQ(Gesamt(auswirkung, 0), 1200);

    // It has no values of its own.
    EXPECT_EQ(host.Project().SetSimulationRisikosimulation(3, true, Simulation), -1);
    EXPECT_EQ(host.Project().Simulation2Original(0, -1, false, Simulation), -1);
    std::vector<KUmlProtoEintr> protokoll;
    bool summen = false;
    EXPECT_EQ(
        TKostUmlagen(host.Kreis()).Do(protokoll, {2024, 1, 31}, Wertindex::OfAlternative(Simulation), summen),
        -1);
    Planvorlage vorlage;
    vorlage.von = Simulation;
    EXPECT_EQ(host.Project().CreateSimulation(eigener, 4, vorlage), 0);
    EXPECT_THAT(Plan(10, 1, 4), ElementsAre(7, 8));
    EXPECT_EQ(host.log.Texts(Severity::Warning).back(),
              "Die Risikosimulation wird ohne ihre Risiken kopiert.");
}

TEST_F(Risiken, AreDeletedWithAllThatBelongsToThem) {
    const auto simulation = Zaehle({{1, true, true}, {2}});
    for (const Typ typ : {Typ::Eintritt, Typ::Massnahmen}) Add(Risiko(1), {.wert = 30}, typ);
    Add(Risiko(2), {.wert = 5});
    const auto risiko = Risiko(1);
    // The caller has to hold the lock of the risk. The impacts are locked by the deletion itself,
    // so one held elsewhere stops it.
    EXPECT_EQ(risiko->DeleteDBObj(), -1) << "without lock";
    ASSERT_EQ(risiko->LockObject(), 0);
    {
        // Another workstation changes an impact.
        Ref<TKostRisikoAuswirkung> andere;
        ASSERT_EQ(TKostRisikoAuswirkungContainer(*risiko, Typ::Massnahmen).Get(andere.Out(), 1), 0);
        const auto login = host.OtherLogin();
        ASSERT_EQ(login->Lock(andere->GetDBObj()->Id().id, LockMode::Write), 0);
        EXPECT_EQ(risiko->DeleteDBObj(), Status::Locked);
    }
    // 100 + 30 + 30 + 5. Had the deletion removed the impact of the occurrence before it met the
    // lock on the measure, 30 would be missing.
    EXPECT_EQ(Plan()[0], 165) << "nothing is gone";
    // The other login ended with its block and its lock with it, so the second attempt goes
    // through.
    EXPECT_EQ(risiko->DeleteDBObj(), 0);
    EXPECT_EQ(Plan()[0], 105);
    // The choice of risk 1 is gone from the simulation as well. Otherwise a new risk with the
    // number 1 would be counted in unasked.
    EXPECT_EQ(simulation->GetElementeCount(), 1);
    EXPECT_EQ(TKostRisikoAuswirkungContainer(*Risiko(1), Typ::Eintritt).GetNum(), 0) << "of a new risk 1";

    // The alternative takes its simulation along.
    ASSERT_EQ(host.Project().DeleteSimulation(Simulation), 0);
    EXPECT_EQ(TKostRisikoSimulationen(host.Project()).GetNum(), 0);
    EXPECT_EQ(host.Sql("SELECT count(*) FROM RisikosimulationElement"), "0");
}

TEST_F(Risiken, OfAYearLeaveTheSimulationOrMoveInIt) {
    const auto simulation = Zaehle({{1}, {2}, {3}});
    ASSERT_EQ(simulation->SetSimulationsItem(*Wj(2023), {7, false, true}), 0);
    EXPECT_EQ(simulation->DeleteAllItems(Wj()->TopfId()), 0);
    EXPECT_EQ(simulation->GetElementeCount(), 1);
    // The two years trade their choices. Risk 7, chosen for 2023, must afterwards be chosen for
    // 2024 with the same flags.
    Aendere(simulation, [&](TKostRisikoSimulation& neue) { neue.SwitchWJ(*Wj(2023), *Wj()); });
    host.Restart();
    EXPECT_THAT(Zaehle({})->GetSimulationsItems(*Wj()), ElementsAre(Risikowahl{7, false, true}));
}

TEST_F(Risiken, GoOnInANewYearAsFarAsTheyReach) {
    Zaehle({{1, true, true}, {2}});
    const auto risiko = Risiko(1);
    Aendere(risiko, [](TKostRisiko& neu) { neu.GetDBObj()->m_ulKategorie = 3; });
    Add(risiko, {.wert = 30, .anzahl = 3, .erstmals = {2024, 11, 1}});
    Add(risiko, {.wert = -5, .rhythmus = "Vierteljährlich", .anzahl = 2, .erstmals = {2024, 11, 1}},
        Typ::Massnahmen);
    Add(Risiko(2), {.wert = 1000, .anzahl = 2, .erstmals = {2024, 11, 1}});
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    // Of the three months from November, January remains; of the measure's two quarters, February
    // does. Nothing is planned in 2025, so these are the risks alone. They show only because the
    // choice of risk 1 has gone into the new year too.
    EXPECT_EQ(Plan(10, 1, Simulation, 2025), (Monate{30, -5}));
    Ref<TKostRisikoContainer> risiken;
    Wj(2025)->GetRisikoContainer(risiken.Out());
    Ref<TKostRisiko> neues;
    ASSERT_EQ(risiken->Get(neues.Out(), 1), 0);
    EXPECT_EQ(neues->GetDBObj()->m_ulKategorie, 3);
    EXPECT_NE(risiken->Get(neues.Out(), 2), 0) << "it was over";
}

TEST_F(Risiken, GoOnBehindAShortYearThatHasNoneOfTheirMonths) {
    Zaehle({{1}});
    Add(Risiko(1), {.wert = 30, .rhythmus = "Halbjährlich", .anzahl = 4, .erstmals = {2024, 6, 1}});
    // January to April contain neither June nor December. The risk still has to pass through this
    // year, or the next one could not take it over.
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 4, 30}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 5, 1}, {2026, 4, 30}, nullptr, 0, 0, false), 0);
    // The year begins in May 2025, so June is its second month and December its eighth. These are
    // the last two of the four times.
    EXPECT_EQ(Plan(10, 1, Simulation, 2026), (Monate{0, 30, 0, 0, 0, 0, 0, 30})) << "June and December";
}

TEST_F(Risiken, TakeTheNextFreeNumber) {
    for (const std::int32_t nummer : {5, 6, 8}) Risiko(nummer);
    Ref<TKostRisikoContainer> risiken;
    Wj()->GetRisikoContainer(risiken.Out());
    Ref<TKostRisiko> risiko;
    std::int32_t nummer = 5;
    // The number goes in as a wish and comes back as the one assigned: 5 and 6 are taken, 7 is the
    // first gap.
    ASSERT_EQ(risiken->CreateRisiko(risiko.Out(), nummer), 0);
    EXPECT_EQ(nummer, 7);
    std::int32_t keine = 0;
    Ref<TKostRisikoAuswirkung> auswirkung;
    EXPECT_EQ(
        TKostRisikoAuswirkungContainer(*risiko, Typ::Eintritt).CreateAuswirkung(auswirkung.Out(), keine), -1);

    // Who walks and deletes meets all of them.
    std::vector<std::uint32_t> nummern;
    // Each risk is deleted while the walk stands on it, which must neither end the walk nor skip
    // the next number.
    for (const Ref<TKostRisiko>& jedes : Walk<TKostRisiko>(*risiken)) {
        nummern.push_back(jedes->GetDBObj()->m_ulNummer);
        ASSERT_EQ(jedes->LockObject(), 0);
        EXPECT_EQ(jedes->DeleteDBObj(), 0);
    }
    EXPECT_THAT(nummern, ElementsAre(5, 6, 7, 8));
    EXPECT_EQ(risiken->GetNum(), 0);

    const auto simulation = Zaehle({});
    Ref<TKostRisikoSimulation> vorhandene;
    // Creating it twice fails, but still hands out the existing simulation, backed by the same
    // database object.
    EXPECT_EQ(TKostRisikoSimulationen(host.Project()).CreateSimulation(vorhandene.Out(), Simulation), -1);
    ASSERT_TRUE(vorhandene);
    EXPECT_EQ(vorhandene->GetDBObj(), simulation->GetDBObj());
}

TEST_F(Risiken, HaveADamageScaleInEachYear) {
    Ref<TKostRisikoSchadensSkala> skala;
    EXPECT_EQ(Wj()->GetRisikoSchadensSkala(skala.Out()), -1);
    ASSERT_EQ(Wj()->CreateRisikoSchadensSkala(skala.Out()), 0);
    Aendere(skala, [](TKostRisikoSchadensSkala& neue) {
        neue.SetSchaden(10, 50'000);
        // The scale ends at 10, so this entry is dropped and reading 11 gives -1, as any level
        // outside the scale does.
        neue.SetSchaden(11, 1);
    });
    host.Restart();
    // Both units share the scale of a year: creating it for unit 1 returns the one filled through
    // unit 0. The year 2023 has none.
    ASSERT_EQ(Wj(2024, 1)->CreateRisikoSchadensSkala(skala.Out()), 0); // is there
    EXPECT_EQ(skala->GetSchaden(10), 50'000);
    EXPECT_EQ(skala->GetSchaden(11), -1);
    EXPECT_EQ(skala->GetSchaden(-1), -1);
    EXPECT_EQ(Wj(2023)->GetRisikoSchadensSkala(skala.Out()), -1);
}
