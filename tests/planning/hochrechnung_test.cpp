// The plan of 2024 from the year 2023, as a controller finds it on the first day of planning.

#include "kompakt.h"
#include "values/jahr.h"

#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "planning/planschluessel.h"
#include "planning/projektplan.h"
#include "project/change.h"
#include "rows/kontenbereiche.h"

#include <numeric>
#include <random>

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Switches for the last argument of Waehle, as bits of m_ulFlags2.
constexpr std::uint32_t geglaettet = 0x4000, nachSchluessel = 0x8000, ohneZeilen = 0x200;

Monate Zwoelf(double wert) {
    return Monate(12, wert);
}

class Hochgerechnet : public Jahr {
protected:
    // One constructor takes the first month of ordinary fiscal years and the other a list of
    // years, for those that are shorter. Both end in Richte, so the rows and cost centres are the
    // same.
    explicit Hochgerechnet(std::int32_t ersterMonat = 1)
        : Jahr(ersterMonat) {
        Richte();
    }
    explicit Hochgerechnet(const Wirtschaftsjahre& jahre)
        : Jahr(jahre) {
        Richte();
    }
    void Richte() {
        Stelle(1);
        Stelle(2);
        Kostenarten({10, 20, 30, 40});
        Zeile(80, TKostZeile::Statistik);
    }

    // Codes for rounding: 0 whole amounts, 1 to 3 tens to thousands, 4 cents.
    void Waehle(Planmethode methode, double zuschlag = 0, std::uint32_t rundung = 0,
                std::uint32_t schalter = 0) {
        TKostKreis& kreis = host.Kreis();
        ASSERT_EQ(kreis.SetPlanhochrechnung(methode, zuschlag), 0);
        ASSERT_EQ(ChangeRecord(kreis.GetRecord(),
                               [&] {
                                   // The mask clears the three switches above and the three bits
                                   // of the rounding code, which begin at bit 11. What a former
                                   // call chose is therefore gone, and the other bits of the word
                                   // stay as they are.
                                   std::uint32_t& wort = kreis.GetRecord()->m_ulFlags2;
                                   wort = (wort & ~0xFA00u) | rundung << 11 | schalter;
                               }),
                  0);
        kreis.InitPlanschluesselList();
    }
    template<class F> void Art(std::int32_t nummer, F change) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        Aendere(zeile.As<TKostArt>(), change);
    }
    Status Rechne() { return host.Kreis().BerechnePlanzahlen(1); }
    // Of one kind of amount, else all; in the new year.
    Monate Plan(std::uint32_t zeile, std::uint32_t kst = 1, std::int32_t alternative = 0,
                std::initializer_list<std::int32_t> arten = {0, 1}) {
        // Kind 0 is the fixed part of an amount, 1 the variable part and 2 a quantity. By default
        // the two parts are added up, and quantities have to be asked for.
        Ref<TKostErgebnis> ergebnis;
        (void)Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst,
                                       {alternative, PeriodeWert::Monat, Wertart::Plan});
        return Betraege(ergebnis, arten);
    }
    // An alternative that follows the plan shows the same amounts as one that holds a copy of
    // them, so Plan can't tell the two apart. This looks for months stored for the alternative
    // itself.
    bool HatEigene(std::uint32_t zeile, std::int32_t alternative) {
        Ref<TKostWerteKSt> werte;
        return Werte().GetQZWerteKSt(1, werte.Out(), true).Ok() &&
               werte->HasMonate(zeile, Wertindex::OfAlternative(alternative));
    }
};

} // namespace

TEST_F(Hochgerechnet, AmountsAreRoundedRaisedAndSplit) {
    Setze(1, 10, {1234}, Wertindex::Ist, 2023);
    Setze(1, 10, {999}, Wertindex::Plan, 2023);
    Setze(1, 80, {3, 4.5}, Wertindex::Ist, 2023, 2);
    Art(10, [](TKostArt& art) {
        art.SetFixPercent(false);
        art.SetFix(500);
    });
    // 1234 and 10 percent make 1357.40, which code 2 rounds to hundreds: 1400. Of these 500 are
    // the fixed amount of the row and 900 are left as the variable part. The plan of 999 is
    // ignored, since the method takes actual values.
    Waehle(Planmethode::Ist, 10, 2);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_THAT(Plan(10, 1, 0, {0}), ElementsAre(500));
    EXPECT_THAT(Plan(10, 1, 0, {1}), ElementsAre(900));
    EXPECT_THAT(Plan(80, 1, 0, {2}), ElementsAre(3, 4.5)) << "quantities bear no surcharge";

    Waehle(Planmethode::Plan, 0, 4);
    ASSERT_EQ(Rechne(), 0);
    // The second run starts from the year before again and not from the 1400 it finds, so a
    // projection can be repeated.
    EXPECT_THAT(Plan(10), ElementsAre(999)) << "computed again";
}

TEST_F(Hochgerechnet, RowsHaveTheirOwnWay) {
    for (const std::uint32_t zeile : {10, 20, 30, 40}) {
        Setze(1, zeile, Zwoelf(100), Wertindex::Ist, 2023);
        Setze(1, zeile, Zwoelf(200), Wertindex::Plan, 2023);
    }
    // Row 10 takes the plan with its own surcharge, 200 and 5 percent, whatever the unit says. Row
    // 20 takes nothing over. Row 40 has no setting and follows the unit: actual 100 and 50
    // percent.
    Art(10, [](TKostArt& art) {
        art.SetUebernahme(2);
        art.SetUeberZuschlag(5);
    });
    Art(20, [](TKostArt& art) { art.SetUebernahme(3); });
    Art(30, [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
        art.SetUebernahme(3);
    });
    // This replaces the 200 from the loop above and is read as a percentage, since row 30 has its
    // base by now.
    Setze(1, 30, Zwoelf(20), Wertindex::Plan, 2023);
    Waehle(Planmethode::Ist, 50);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_EQ(Plan(10), Zwoelf(210));
    EXPECT_THAT(Plan(20), IsEmpty());
    EXPECT_EQ(Plan(30), Zwoelf(42)) << "20 percent of row 10, as before";
    EXPECT_EQ(Plan(40), Zwoelf(150));

    // With this switch the settings of the rows don't count, and both rows follow the unit: 100
    // and 50 percent.
    Waehle(Planmethode::Ist, 50, 0, ohneZeilen);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_EQ(Plan(10), Zwoelf(150));
    EXPECT_EQ(Plan(20), Zwoelf(150));
}

// Their plan is in a currency that actual values say nothing of.
TEST_F(Hochgerechnet, ForeignCurrencyGoesOnAsItWasEntered) {
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 1, 1}, 1.25},
                                {Key(7), KursArt::Plan, {2024, 1, 1}, 2}};
    Art(40, [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    Setze(1, 40, Zwoelf(100), Wertindex::Plan, 2023);
    Setze(1, 40, Zwoelf(77), Wertindex::Ist, 2023);
    Waehle(Planmethode::Plan, 10);
    ASSERT_EQ(Rechne(), 0);
    // The 100 dollars entered for 2023 are raised to 110 and keep their currency. Only reading
    // converts them, at the rate of 2024, into 55. Converting with the old rate of 1.25 would give
    // 88.
    EXPECT_EQ(Plan(40), Zwoelf(55));
    Waehle(Planmethode::Ist);
    ASSERT_EQ(Rechne(), 0);
    // With actual values as the source there is nothing in dollars to go on with, so the row is
    // left out and the 77 don't get into the plan.
    EXPECT_EQ(Plan(40), Zwoelf(55)) << "stays";
}

TEST_F(Hochgerechnet, AlternativesGoOnFollowingThePlan) {
    Alternativplan abhaengige, eigenstaendige;
    eigenstaendige.abhaengig = false;
    ASSERT_EQ(host.Project().CreateSimulation(abhaengige, 1), 0);
    ASSERT_EQ(host.Project().CreateSimulation(eigenstaendige, 2), 0);
    for (const std::uint32_t zeile : {10, 20}) Setze(1, zeile, Zwoelf(100), Wertindex::Plan, 2023);
    // Alternative 1 follows the plan and departs from it in row 20 alone. Alternative 2 stands by
    // itself and has values just in row 10.
    Setze(1, 20, Zwoelf(300), Wertindex::OfAlternative(1), 2023);
    Setze(1, 10, Zwoelf(400), Wertindex::OfAlternative(2), 2023);
    Waehle(Planmethode::Plan);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_EQ(Plan(10, 1, 1), Zwoelf(100));
    // The value shown above must come from the plan. If the projection stored a copy, the
    // alternative would stop following later changes.
    EXPECT_FALSE(HatEigene(10, 1));
    EXPECT_EQ(Plan(20, 1, 1), Zwoelf(300));
    EXPECT_EQ(Plan(10, 1, 2), Zwoelf(400));
    // An independent alternative doesn't fall back on the plan, so a row without values of its own
    // stays empty.
    EXPECT_THAT(Plan(20, 1, 2), IsEmpty());
}

// What was posted ahead stays, and the number of employees goes on as it was known last. Square metres are
// known for the whole year.
TEST_F(Hochgerechnet, TheLastActualQuantityGoesOn) {
    Art(80, [](TKostArt& art) { art.SetUeberIst(true); });
    Setze(1, 80, {5, 6, 7}, Wertindex::Ist, 2023, 2);
    Zeile(81, TKostZeile::Statistik);
    Setze(1, 81, Zwoelf(500), Wertindex::Ist, 2023, 2);
    // February is posted ahead with 9, and January has nothing yet.
    Setze(1, 80, {0, 9}, Wertindex::Ist, 2024, 2);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_EQ(Plan(80, 1, 0, {2}), Zwoelf(7));
    Ref<TKostErgebnis> ist;
    ASSERT_EQ(Werte().GetErgebnisWerte(ist.Out(), 80, 1, {}), 0);
    // Months without a quantity are filled with the 7 of the year before, also those after
    // February. The 9 is neither overwritten nor carried on.
    EXPECT_THAT(Betraege(ist, {2}), ElementsAre(7, 9, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7));
}

// They were part of its plan. What somebody entered there stays.
TEST_F(Hochgerechnet, QuantitiesThatAYearCameWithGoWithIt) {
    Art(80, [](TKostArt& art) { art.SetUeberIst(true); });
    Setze(1, 80, {5, 6, 7}, Wertindex::Ist, 2024, 2);
    const auto mengen = [&] {
        Ref<TKostErgebnis> ist;
        EXPECT_EQ(Werte(2025).GetErgebnisWerte(ist.Out(), 80, 1, {}), 0);
        return Betraege(ist, {2});
    };
    const auto lege = [&] {
        return host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 1, 0, false);
    };
    ASSERT_EQ(lege(), 0);
    // The quantities of 2024 end with 7 in March, and that one fills all of 2025 as actual values.
    EXPECT_EQ(mengen(), Zwoelf(7));
    ASSERT_EQ(host.Project().ChangeWJ(2, PtDate(0), {2025, 6, 30}), 0);
    ASSERT_EQ(host.Project().ChangeWJ(2, PtDate(0), {2025, 12, 31}), 0);
    // The second half was cut off and came back empty. Lengthening a year doesn't fill in
    // quantities, computing its plan does.
    EXPECT_EQ(mengen(), Monate(6, 7));
    Setze(1, 80, {5, 6, 7, 9}, Wertindex::Ist, 2024, 2);
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(2), 0);
    // Filled-in quantities may be replaced by later knowledge, here by the 9 of April.
    EXPECT_EQ(mengen(), Zwoelf(9));
    // What was filled in counts as part of the plan and doesn't keep the year from being deleted.
    // An entry of somebody's own does, as the end of this test shows.
    ASSERT_EQ(host.Project().DeleteWJ(2), 0);

    ASSERT_EQ(lege(), 0);
    Setze(1, 80, {8, 0}, Wertindex::Ist, 2025, 2);
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(2), 0); // fills the second month again
    EXPECT_EQ(mengen()[1], 9);
    EXPECT_LT(host.Project().DeleteWJ(2), 0);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("liegen Istwerte ohne Buchungen vor"));
}

TEST_F(Hochgerechnet, ClosedMonthsAndSettledCostCentresStay) {
    for (const std::uint32_t kst : {1, 2}) Setze(kst, 10, Zwoelf(100), Wertindex::Plan, 2023);
    Setze(1, 10, Zwoelf(7), Wertindex::Plan, 2024);
    // March is the posting month, and everything up to February is closed.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 2, 1}), 0);
    Ref<TKostStelle> zweite;
    ASSERT_EQ(host.Kreis().GetStelle(zweite.Out(), 2), 0);
    Aendere(zweite, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2023, 12, 1}); });
    Waehle(Planmethode::Plan);
    ASSERT_EQ(Rechne(), 0);
    // The closed months keep their 7 and the open ones get the 100 of the year before. Cost centre
    // 2 was settled in 2023 and gets no plan for 2024.
    EXPECT_THAT(Plan(10), ElementsAre(7, 7, 100, 100, 100, 100, 100, 100, 100, 100, 100, 100));
    EXPECT_THAT(Plan(10, 2), IsEmpty());
    ASSERT_EQ(Rechne(), 0);

    Setze(1, 10, Zwoelf(7), Wertindex::Plan, 2024);
    // The 3 limits the projection to the last three months, so the open months from March to
    // September keep their 7, too.
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1, 3), 0);
    EXPECT_THAT(Plan(10), ElementsAre(7, 7, 7, 7, 7, 7, 7, 7, 7, 100, 100, 100));
    // The first year has none before it to start from.
    EXPECT_EQ(host.Kreis().BerechnePlanzahlen(0), Status::Failed);
}

TEST_F(Hochgerechnet, YearsFollowTheSharesOfTheirKey) {
    const double anteile[12] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 4};
    ASSERT_EQ(Wj(2023)->SetVerteilungsSchluessel(anteile, 0), 0);
    Setze(1, 10, {1000}, Wertindex::Ist, 2023);
    Waehle(Planmethode::Ist, 0, 0, nachSchluessel);
    ASSERT_EQ(Rechne(), 0);
    // The shares add up to 15, so a single one is 66.67, rounded to 67. The last month gets what
    // is left, 1000 less 11 times 67, and not its own rounded 267, which would make the year 1004.
    EXPECT_THAT(Plan(10), ElementsAre(67, 67, 67, 67, 67, 67, 67, 67, 67, 67, 67, 263)) << "makes 1000";
    const double andere[12] = {1, 1};
    // Shares that are passed in take the place of the stored key. They need not add up to 100: two
    // equal ones halve the year.
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1, 0, andere), 0);
    EXPECT_THAT(Plan(10), ElementsAre(500, 500));
}

TEST_F(Hochgerechnet, YearsFollowTheQuantitiesOfARow) {
    Waehle(Planmethode::Ist, 0, 0, nachSchluessel);
    TKostPlanschluessel& schluessel = *host.Kreis().GetPlanschluessel(0);
    schluessel.SetVerteilSchlZeile(true);
    schluessel.SetVertSchluessel(80);
    ASSERT_EQ(host.Kreis().SavePlanschluessel(), 0);
    Setze(1, 10, {1000}, Wertindex::Ist, 2023);
    Setze(1, 80, {1, 3}, Wertindex::Plan, 2023, 2);
    ASSERT_EQ(Rechne(), 0);
    // Quantities of 1 and 3 divide the 1000 into a quarter and three quarters.
    EXPECT_THAT(Plan(10), ElementsAre(250, 750));
    const double andere[12] = {1, 1};
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1, 0, andere), 0);
    EXPECT_THAT(Plan(10), ElementsAre(500, 500));
    // The shares passed in also become the plan quantities of the key row. The 4 of the year
    // before, spread evenly, would have given 2 and 2.
    EXPECT_THAT(Plan(80, 1, 0, {2}), ElementsAre(1, 1));
}

TEST_F(Hochgerechnet, LoansAndAssetsGoOnAsTheirPlansSay) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Ref<TKostDetailPlan> plan;
    ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), Detailplanart::Investition, *Wj(2023),
                                                    {.zeile = 40, .kst = 1}),
              0);
    // 1800 over twelve months is 150 a month, from July 2023 to June 2024.
    plan->CreateAbstract(1).As<TKostDetailInvest>()->SetAnlagegut(
        {.anschaffung = {2023, 7}, .betrag = 1800, .nutzdauer = 12});
    ASSERT_EQ(plan->DeInit(), 0);
    Ref<TKostDetailPlan> vertraege;
    ASSERT_EQ(host.Project().SetTresoVia(true), 0);
    ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(vertraege.Out(), Detailplanart::Finanzierung, *Wj(2023),
                                                    {.zeile = 20, .kst = 1}),
              0);
    vertraege->CreateAbstract(1).As<TKostDetailFinanz>()->SetDarlehen({.art = Darlehen::Faelligkeit,
                                                                       .betrag = 12'000,
                                                                       .aufnahme = {2024, 1},
                                                                       .ende = {2024, 2},
                                                                       .zinssaetze = {{{}, 5}}});
    ASSERT_EQ(vertraege->DeInit(), 0);
    // Copying this row would plan 150 for all of 2024. The asset knows better and ends after six
    // months.
    Setze(1, 40, Zwoelf(150), Wertindex::Plan, 2023);
    Waehle(Planmethode::Plan);
    ASSERT_EQ(Rechne(), 0);
    // 12,000 at 5 percent cost 50 a month. Neither plan was taken over before, and the projection
    // still uses them both.
    EXPECT_THAT(Plan(20), ElementsAre(50, 50));
    EXPECT_EQ(Plan(40), Monate(6, 150));
    EXPECT_EQ(Plan(40, 1, 1), Monate(6, 150));
    // The alternative has the amounts of the asset by following the plan, not as a copy.
    EXPECT_FALSE(HatEigene(40, 1));
    ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), Detailplanart::Investition, *Wj(),
                                                    {.zeile = 40, .kst = 1}),
              0);
    EXPECT_TRUE(plan->IsOffen()) << "the year before was not told yet";
}

// For all cost centres, whoever begins the year.
TEST_F(Hochgerechnet, CustomerProjectsGoOnLikeLoans) {
    Kostenarten({60, 61});
    Ref<TKostDetailPlan> plan;
    ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), Detailplanart::Kundenprojekt, *Wj(2023),
                                                    {.zeile = 60, .kst = 1}),
              0);
    plan->CreateAbstract(1).As<TKostDetailProjekt>()->SetZahlungsvorgaenge(
        {{"Anzahlung", {2024, 1}, Zahlungsvorgang::Zahlung, 400},
         {"Übergabe", {2024, 2}, Zahlungsvorgang::Umsatz, 1000}});
    ASSERT_EQ(plan.As<TKostDetailProjektPlng>()->SetZeileBV(61), 0);
    ASSERT_EQ(plan->DeInit(), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "Controlling");
    // Berta may open the unit but is not responsible for cost centre 1. The result must not depend
    // on that, so she computes it and Anna, who may see it, reads it.
    ASSERT_EQ(Rechne(), 0);
    host.users.LogIn("Anna");
    EXPECT_THAT(Plan(60), ElementsAre(0, 1000));
    // The advance of 400 stays in row 61 until the handover in February, which takes it out again
    // when the 1000 become revenue in row 60.
    EXPECT_THAT(Plan(61), ElementsAre(400, -400));
}

// An asset of cost centre 2, which is settled, and one of a cost centre that was never made.
TEST_F(Hochgerechnet, NamesDetailPlansThatCannotGoOn) {
    for (const std::uint32_t kst : {1, 2, 7}) {
        Ref<TKostDetailPlan> plan;
        ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), Detailplanart::Investition, *Wj(2023),
                                                        {.zeile = 40, .kst = kst}),
                  0);
        plan->CreateAbstract(1).As<TKostDetailInvest>()->SetAnlagegut(
            {.anschaffung = {2024, 1}, .betrag = 1200, .nutzdauer = 12});
        ASSERT_EQ(plan->DeInit(), 0);
    }
    Ref<TKostStelle> zweite;
    ASSERT_EQ(host.Kreis().GetStelle(zweite.Out(), 2), 0);
    // Cost centre 2 is settled after its plan was stored, so the plan is there but its amounts
    // have no place to go.
    Aendere(zweite, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2023, 12, 1}); });
    Waehle(Planmethode::Plan);
    ASSERT_EQ(Rechne(), 0);
    // The asset of cost centre 1 goes on with 1200 over twelve months. The other two are named in
    // a warning and don't stop the projection.
    EXPECT_EQ(Plan(40), Zwoelf(100));
    EXPECT_THAT(Plan(40, 2), IsEmpty());
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                Contains("Nicht übernommen wurden Detailplanungen, deren Zeile oder Kostenstelle fehlt oder "
                         "abgerechnet ist: Zeile 40 KSt 2, Zeile 40 KSt 7"));
}

TEST_F(Hochgerechnet, ANewYearComesWithItsPlanOrNotAtAll) {
    Setze(1, 10, Zwoelf(100), Wertindex::Ist, 2024);
    Waehle(Planmethode::Ist, 3);
    const double kreditlinie[12] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 5000};
    ASSERT_EQ(Wj()->SaveSaisonkurveWJ(kreditlinie, 0, 1), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 1, 0, false), 0);
    // Starting again drops what was held in memory, so the checks see what was stored with the new
    // year.
    host.Restart();
    EXPECT_EQ(Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, 0, 0, 1, 2025).monate, Zwoelf(103));
    // The limit of 5000 stood in December alone. The last month counts and goes on through the
    // whole new year.
    EXPECT_THAT(Wj(2025)->GetLiquiditaet().kreditlimit, Each(5000));

    EXPECT_EQ(host.Project().CreateWj({2022, 1, 1}, {2022, 12, 31}, nullptr, 1, 0, true), 0)
        << "one in front has no year before it";
}

// March is being posted. The new year is open, too, and takes the posting month along.
TEST_F(Hochgerechnet, ActualValuesCountUpToTheForecastThatTheYearWasMadeWith) {
    // The 30 of March are incomplete. Taking them over would plan far too little, so from the
    // posting month on the 200 of the plan must be used.
    Setze(1, 10, {100, 100, 30}, Wertindex::Ist, 2024);
    Setze(1, 10, Zwoelf(200), Wertindex::Plan, 2024);
    Waehle(Planmethode::IstUndPlan);
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);
    ASSERT_EQ(host.Project().SetPrognoseDatum(1, PtDate(0)), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 1, 0, false), 0);
    EXPECT_THAT(Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, 0, 0, 1, 2025).monate,
                ElementsAre(100, 100, 200, 200, 200, 200, 200, 200, 200, 200, 200, 200));
}

// The accounting keeps his amounts. The year is booked up to March, with closing entries in the year before.
TEST_F(Hochgerechnet, ACompactClientsPlanRestsOnHisAccounting) {
    Art(10, [](TKostArt& art) { art.SetFix(40); });
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 4200, 4299, bereich.Out()), 0);
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    host.fibu.stamm[mandant].jahre = {{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 12, 31}}};
    // Row 10 gets the accounts from 4200 to 4299. Period 13 holds the closing entries and counts
    // with December: 100 and 50. In 2024 account 4300 lies outside the range and its 7000 must not
    // appear.
    host.fibu.jahre[{mandant, {2023, 1, 1}}].buchungen = {{1, 4200, 1000}, {12, 4210, 100}, {13, 4200, 50}};
    host.fibu.jahre[{mandant, {2024, 1, 1}}].buchungen = {{1, 4200, 600}, {3, 4299, 300}, {3, 4300, 7000}};
    WirdKompakt(host);
    Waehle(Planmethode::Ist, 10);
    ASSERT_EQ(Rechne(), 0);
    // January is 1000 and December 150, each raised by 10 percent. The 40 set above is a
    // percentage here, so 440 and 66 are the fixed parts.
    EXPECT_EQ(Plan(10), (Monate{1100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 165}));
    EXPECT_EQ(Plan(10, 1, 0, {0}), (Monate{440, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 66}));

    // An alternative begins with what was booked up to the forecast date.
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    ASSERT_EQ(host.Kreis().CopySimulation({.nach = 1}, true, 1), 0);
    // Up to March the bookings of 2024 count, including the empty February, and from April on the
    // plan, of which December has 165. Bookings bear no surcharge.
    const Monate istUndPlan{600, 0, 300, 0, 0, 0, 0, 0, 0, 0, 0, 165};
    EXPECT_EQ(Plan(10, 1, 1), istUndPlan);

    // So does the next year, if the unit is set so.
    Waehle(Planmethode::IstUndPlan);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 1, 0, false), 0);
    host.Restart();
    EXPECT_EQ(Frage(10, 1, Wertart::Plan, PeriodeWert::Monat, 0, 0, 1, 2025).monate, istUndPlan);
}

// --- a short year

class NachRumpfjahr : public Hochgerechnet {
protected:
    NachRumpfjahr()
        : Hochgerechnet(Wirtschaftsjahre{{{2023, 1, 1}, {2023, 6, 30}}, {{2023, 7, 1}, {2024, 6, 30}}}) {}
};

// The six months add up to 600, and their average of 100 goes into each of the twelve. Quantities
// are treated alike: 9 over six months is 1.5. Row 30 keeps its 20 percent, which is 20 of 100.
TEST_F(NachRumpfjahr, TheNextOneGetsItsAverage) {
    Setze(1, 10, {100, 200, 0, 300}, Wertindex::Ist, 2023);
    Setze(1, 80, {9}, Wertindex::Ist, 2023, 2);
    Art(30,
        [&](TKostArt& art) { EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0); });
    Setze(1, 30, Monate(6, 20), Wertindex::Plan, 2023);
    Waehle(Planmethode::Ist);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_EQ(Plan(10), Zwoelf(100));
    EXPECT_EQ(Plan(80, 1, 0, {2}), Zwoelf(1.5));
    EXPECT_EQ(Plan(30), Zwoelf(20));
}

class VorRumpfjahr : public Hochgerechnet {
protected:
    VorRumpfjahr()
        : Hochgerechnet(Wirtschaftsjahre{{{2023, 1, 1}, {2023, 12, 31}}, {{2024, 1, 1}, {2024, 6, 30}}}) {}
};

// The shares add up to 100, and the year before to 12,000. The short year gets 5 percent four
// times and 10 percent twice, 4800 in all. Spreading the whole 12,000 over six months would plan
// too much.
TEST_F(VorRumpfjahr, TheMonthsThatItHasKeepTheirShareOfAYear) {
    const double anteile[12] = {5, 5, 5, 5, 10, 10, 10, 10, 10, 10, 10, 10};
    ASSERT_EQ(Wj(2023)->SetVerteilungsSchluessel(anteile, 0), 0);
    Setze(1, 10, Zwoelf(1000), Wertindex::Ist, 2023);
    Waehle(Planmethode::Ist, 0, 0, nachSchluessel);
    ASSERT_EQ(Rechne(), 0);
    EXPECT_THAT(Plan(10), ElementsAre(600, 600, 600, 600, 1200, 1200));
}

// --- all settings at random, against arithmetic on paper

namespace {

// The parameter is the seed, so a failing case can be run again with the same numbers. Odd ones
// use a fiscal year that begins in July.
class Zufallsplan : public Hochgerechnet, public testing::WithParamInterface<int> {
protected:
    Zufallsplan()
        : Hochgerechnet(GetParam() % 2 ? 7 : 1)
        , m_zufall(static_cast<unsigned>(GetParam())) {}

    std::uint32_t Bis(std::uint32_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    Monate Zufaellige() {
        Monate monate(12);
        // Whole cents from -5000.00 to 14,999.99, so negative amounts are rounded as well.
        for (double& monat : monate) monat = (Bis(2'000'000) - 500'000.0) / 100;
        return monate;
    }
    // Rounding to four decimals first removes the noise of binary fractions. An exact half that is
    // stored a trifle too low, such as 1049.9999999 for 1050, would otherwise go down to 1000 at a
    // unit of 100 instead of up to 1100.
    static double Auf(double wert, double einheit) {
        return std::round(std::round(wert * 1e4) / 1e4 / einheit) * einheit;
    }

    std::mt19937 m_zufall;
};

} // namespace

TEST_P(Zufallsplan, IsWhatTheSettingsSay) {
    // The position is the rounding code that Waehle expects, so the order must stay as it is.
    constexpr std::array einheiten{1.0, 10.0, 100.0, 1000.0, 0.01};
    // The loop ends with the first round that fails, as the next would just bury its message.
    for (int i = 0; i < 30 && !HasFailure(); ++i) {
        const Monate ist = Zufaellige(), plan = Zufaellige();
        Setze(1, 10, ist, Wertindex::Ist, 2023);
        Setze(1, 10, plan, Wertindex::Plan, 2023);
        const double menge = Bis(60) / 10.0; // of the whole year
        // Both sources get the same quantity, so the check further down doesn't depend on the
        // method drawn.
        for (const std::int32_t index : {std::int32_t{Wertindex::Ist}, std::int32_t{Wertindex::Plan}})
            Setze(1, 80, {menge}, index, 2023, 2);
        const std::uint32_t rundung = Bis(5);
        // From -10 to 10 percent in steps of a half.
        const double zuschlag = Bis(41) / 2.0 - 10, einheit = einheiten[rundung];
        const bool ausIst = Bis(2), glatt = Bis(2);
        SCOPED_TRACE(testing::Message() << "rounded to " << einheit << ", " << zuschlag << " %, "
                                        << (ausIst ? "actual" : "plan") << (glatt ? ", spread" : ""));
        Waehle(ausIst ? Planmethode::Ist : Planmethode::Plan, zuschlag, rundung, glatt ? geglaettet : 0);
        ASSERT_EQ(Rechne(), 0);
        Monate neue = Plan(10);
        // Plan may give fewer than twelve months, as the short lists expected above show. Without
        // padding, the loop below could read past the end.
        neue.resize(12);
        const Monate& quelle = ausIst ? ist : plan;
        const double jahr = std::accumulate(quelle.begin(), quelle.end(), 0.0) * (1 + zuschlag / 100);
        if (glatt) {
            // When spread, a single month can't be foretold from its source, but the year has to
            // come out as the rounded total.
            EXPECT_NEAR(std::accumulate(neue.begin(), neue.end(), 0.0), Auf(jahr, einheit), 0.001);
            const Monate mengen = Plan(80, 1, 0, {2});
            // Quantities are rounded to cents month by month, so each may be off by 0.005 and the
            // year by twelve times that.
            EXPECT_NEAR(std::accumulate(mengen.begin(), mengen.end(), 0.0), menge, 12 * 0.005 + 1e-9);
            continue;
        }
        for (std::size_t monat = 0; monat < 12; ++monat) {
            // Without spreading each month is raised and rounded by itself, so the year may differ
            // from the rounded total.
            EXPECT_NEAR(neue[monat], Auf(quelle[monat] * (1 + zuschlag / 100), einheit), 0.001) << monat;
        }
    }
}

// The end of the range is not included: seeds 1 to 4, two for each beginning of the fiscal year.
INSTANTIATE_TEST_SUITE_P(Versuche, Zufallsplan, testing::Range(1, 5));
