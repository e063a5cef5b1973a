/*
 * Checks what a group gets from its members apart from vouchers: plan values, alternative plans,
 * quantities of statistics rows and the balances carried forward from before its first year. A
 * test sets values at the members and at the group, runs the consolidation and reads the group's
 * cells again. The question throughout is which cells belong to the members, to be replaced by a
 * run, and which are the group's own and must stay. Several tests therefore run twice, since a
 * second run must neither add the values again nor repeat a warning. Planwerte starts with all
 * companies set up, while Eroeffnung leaves the fiscal years to its tests.
 */
#include "gruppe.h"

#include "planning/artikelplan.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Property;

namespace {

class Planwerte : public Gruppe {
protected:
    Planwerte() { BeginneAlle(); }

    // Runs over the whole of 2024 for the plan alone. In the list 0 is the original plan, and
    // other numbers are alternative plans.
    Status Plane(std::vector<std::int32_t> alternativen = {0}) {
        return Konsolidiere({.von = {2024, 1, 0},
                             .bis = {2024, 12, 0},
                             .ist = false,
                             .plan = true,
                             .alternativen = alternativen});
    }
    // Creates the plan at one company. The others don't get it, and several tests depend on a
    // member that has none.
    void Alternative(const Firma& firma, std::int32_t id = 2) {
        Alternativplan plan;
        plan.name = "Vorsichtig";
        ASSERT_EQ(firma.Projekt().CreateSimulation(plan, id), 0);
    }
    // Values of the alternative are written with this index, but read from the group with the
    // plain 2.
    static constexpr std::int32_t Index2 = Wertindex::OfAlternative(2);
};

constexpr PtDate Jahr{2024, 1, 1};

} // namespace

TEST_F(Planwerte, TakeThePlaceOfWhatTheirCellsHadAndOfNothingElse) {
    gruppe.Stelle(900);
    gruppe.Setze(Jahr, 900, 400, Monate(12, 10'000)); // the holding's own
    gruppe.Setze(Jahr, 100, 410, {7});
    gruppe.Setze(Jahr, 100, 400, {1, 2, 3});
    // Equal to what 4712 has there. After the first run the cell counts as the members'
    // nevertheless, and it is emptied below when 4712 plans nothing any more.
    gruppe.Setze(Jahr, 200, 400, {50}); // as its members have
    a.Setze(Jahr, 100, 400, {100, 0.1, 0, 4});
    // Adds to the 100 under another kind, so January is 100 + 20 + 1 = 121. The 3.125 of kind 2 is
    // a quantity and is kept apart from the amounts.
    a.Setze(Jahr, 100, 400, {20}, Wertindex::Plan, 0);
    a.Setze(Jahr, 100, 400, {3.125}, Wertindex::Plan, 2);
    b.Setze(Jahr, 100, 400, {1, 0.2});
    b.Setze(Jahr, 200, 400, {50});
    for (int mal = 0; mal < 2; ++mal) {
        ASSERT_EQ(Plane(), 0);
        // The 1, 2, 3 of the group are replaced and not added to. 0.1 + 0.2 is not exactly 0.3 in
        // binary floating point, so the equality also depends on how the sums are rounded or
        // compared.
        EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{121, 0.3, 0, 4}));
        EXPECT_EQ(gruppe.Mengen(Jahr, 100, 400, {.wertart = Wertart::Plan}), (Monate{3.125}));
        EXPECT_EQ(gruppe.Plan(Jahr, 100, 410), (Monate{7}));
        EXPECT_EQ(gruppe.Plan(Jahr, 200, 400), (Monate{50}));
        EXPECT_EQ(gruppe.Plan(Jahr, 900, 400), Monate(12, 10'000));
    }

    // Nobody fills them any more. Somebody has planned one himself since.
    a.Setze(Jahr, 100, 400, Monate(12));
    a.Setze(Jahr, 100, 400, {0}, Wertindex::Plan, 0);
    a.Setze(Jahr, 100, 400, {0}, Wertindex::Plan, 2);
    b.Setze(Jahr, 100, 400, Monate(12));
    b.Setze(Jahr, 200, 400, Monate(12));
    ASSERT_EQ(Plane(), 0);
    // The run has to remember which cells it filled. The members have nothing left to point to
    // this one, and it must still become empty.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{}));
    EXPECT_EQ(gruppe.Plan(Jahr, 200, 400), (Monate{}));
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 410), (Monate{7}));
    // The cell was given up by the run before, so this 5 is the group's own and the next run
    // leaves it alone.
    gruppe.Setze(Jahr, 100, 400, {5});
    ASSERT_EQ(Plane(), 0);
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{5}));
}

TEST_F(Planwerte, OfAnAlternativeAreWhatEachMemberShowsThere) {
    for (const Firma* const firma : {&gruppe, &a}) Alternative(*firma);
    a.Setze(Jahr, 100, 400, {500, 500});
    a.Setze(Jahr, 100, 400, {600, 500}, Index2);
    a.Setze(Jahr, 200, 400, {300});
    a.Setze(Jahr, 200, 400, {0}, Index2); // nothing there, though there is a plan
    a.Setze(Jahr, 200, 410, {80});        // inherited
    // Without an alternative of its own 4712 brings its original plan. January is therefore 600 +
    // 400 = 1000.
    b.Setze(Jahr, 100, 400, {400});       // has no alternative
    const auto alternative = [&] {
        EXPECT_EQ(gruppe.Plan(Jahr, 100, 400, 2), (Monate{1000, 500}));
        // The 0 in the alternative is a value and hides the 300 of the original plan. Row 410 has
        // nothing set there and shows the inherited 80.
        EXPECT_EQ(gruppe.Plan(Jahr, 200, 400, 2), (Monate{}));
        EXPECT_EQ(gruppe.Plan(Jahr, 200, 410, 2), (Monate{80}));
    };
    ASSERT_EQ(Plane({2}), 0);
    alternative();
    // Consolidating the alternative alone writes nothing into the group's original plan.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{}));
    ASSERT_EQ(Plane({0, 2}), 0);
    alternative();
    // 500 + 400 from the original plans, next to the 1000 of the alternative.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{900, 500}));
    EXPECT_EQ(gruppe.Plan(Jahr, 200, 400), (Monate{300}));
}

// The group's plan still has what they planned before.
TEST_F(Planwerte, OfAnAlternativeAreNotThoseOfAnEarlierPlan) {
    Alternative(gruppe);
    gruppe.Setze(Jahr, 200, 410, {7}); // its own
    a.Setze(Jahr, 100, 400, {1000});
    ASSERT_EQ(Plane(), 0);
    a.Setze(Jahr, 100, 400, {0});
    a.Setze(Jahr, 200, 400, {1000}); // moved
    for (int mal = 0; mal < 2; ++mal) {
        ASSERT_EQ(Plane({2}), 0);
        // The group's original plan still has the 1000 at cost centre 100, and the alternative
        // would inherit it. The run has to hide it there, or the moved amount would count twice.
        EXPECT_EQ(gruppe.Plan(Jahr, 100, 400, 2), (Monate{}));
        EXPECT_EQ(gruppe.Plan(Jahr, 200, 400, 2), (Monate{1000}));
        // This 7 is the group's own, so it is still inherited. Only what came from members is
        // hidden.
        EXPECT_EQ(gruppe.Plan(Jahr, 200, 410, 2), (Monate{7}));
        EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{1000}));
    }
    // It shows the group's plan again once that is one.
    ASSERT_EQ(Plane({0, 2}), 0);
    // After a run of both plans the original is up to date and nothing has to be hidden, so a
    // change to it shows through in the alternative.
    gruppe.Setze(Jahr, 100, 400, {5});
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400, 2), (Monate{5}));
}

TEST_F(Planwerte, OfAlternativesAreForWhoMaySeeThemAtEachMember) {
    for (const Firma* const firma : {&gruppe, &a}) Alternative(*firma);
    const char* const sehen = "Controlling/Planung | Alternativpläne anzeigen";
    for (const char* const recht : {"Controlling", "KOST/Berechtigung für alle Kostenstellen"})
        host.users.Grant("Petra", recht);
    host.users.Grant("Petra/10010", sehen);
    host.users.LogIn("Petra");
    // Petra may see alternative plans at the group, but not at 4711, which has one.
    EXPECT_EQ(Plane({2}), -1);
    host.users.Grant("Petra/4711", sehen); // 4712 has no such alternative
    EXPECT_EQ(Plane({2}), 0);
}

// The group gets amounts.
TEST_F(Planwerte, InPercentArriveAsAmounts) {
    a.Zeile(420, TKostZeile::Kostenart, [&](TKostArt& provision) {
        EXPECT_EQ(provision.SetBaseLineDep(TKostArt::Prozentual, 400, &a.Kreis()), 0);
    });
    a.Setze(Jahr, 100, 400, {100'000});
    // 5 percent of the 100,000 in row 400 are 5,000. The group has no row 420 and gets it made by
    // this run, without the member's dependence on row 400.
    a.Setze(Jahr, 100, 420, {5});
    ASSERT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .plan = true, .anlageKoA = true}), 0);
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 420), (Monate{5000}));
}

TEST_F(Planwerte, AreSplitByTheGroupWhereTotalsAreWanted) {
    // The member's row is wholly variable and the group's has 30 percent fixed costs. With
    // gesamtkosten the group's share counts, and 1000 becomes 300 and 700.
    for (const Firma* const firma : {&gruppe, &a})
        firma->Zeile(420, TKostZeile::Kostenart, [&](TKostArt& art) { art.SetFix(firma == &a ? 0 : 30); });
    a.Setze(Jahr, 100, 420, {1000});
    ASSERT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .plan = true, .gesamtkosten = true}),
              0);
    Ref<TKostErgebnis> werte;
    ASSERT_EQ(gruppe.Wj(Jahr)->GetWerteContent()->GetErgebnisWerte(werte.Out(), 420, 100,
                                                                   {.wertart = Wertart::Plan}),
              0);
    EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileFix][0], 300);
    EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileVariabel][0], 700);
}

TEST_F(Planwerte, OfClosedMonthsStay) {
    a.Setze(Jahr, 100, 400, {100, 100, 100, 100});
    ASSERT_EQ(Plane(), 0);
    // Closes the months up to February. The run after it still succeeds because the closed months
    // already have what the members have.
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 3, 0}, {2024, 2, 0}), 0);
    ASSERT_EQ(Plane(), 0); // they agree
    a.Setze(Jahr, 100, 400, {100, 150, 150, 150});
    EXPECT_LT(Plane(), 0);
    EXPECT_THAT(host.log.Texts(), Contains(Property(&PtString::Utf8, HasSubstr("haben andere: 02.2024"))));
    // February is closed and keeps 100, which the error names. March and April are open and get
    // their 150 although the run failed.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{100, 100, 150, 150}));
}

TEST_F(Planwerte, NameTheDetailPlansThatTheyHide) {
    const Ref<TKostWJ> wj = gruppe.Wj(Jahr);
    // The detail plan lies on row 400. Row 410 gets values too, but hides nothing and must not
    // appear in the warning.
    const auto detail = MakeRef<TKostDetailKosten>(*wj, TKostDetailPlan::Ort{400, 100, 0});
    ASSERT_EQ(detail->Init(), 0);
    ASSERT_EQ(detail->CreateDummy(1, "Messe", {5}), 0);
    ASSERT_EQ(detail->Uebernimm(), 0);
    a.Setze(Jahr, 100, 410, {100});
    a.Setze(Jahr, 100, 400, {100});
    for (int mal = 0; mal < 2; ++mal) { // the second run changes nothing
        EXPECT_EQ(Plane(), 0);
        // Texts gives the whole log, so in the second round this still expects the one warning of
        // the first.
        EXPECT_THAT(host.log.Texts(Severity::Warning),
                    ElementsAre("Die Werte der Tochtermandanten gelten jetzt anstelle von Detailplanungen: "
                                "Zeile 400 KSt 100"));
    }
}

TEST_F(Planwerte, InTheSameForeignCurrencyAreAddedInIt) {
    for (const Firma* const firma : {&gruppe, &a, &b})
        firma->Zeile(420, TKostZeile::Kostenart, [](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO("USD");
        });
    a.Setze(Jahr, 100, 420, {1000});
    b.Setze(Jahr, 100, 420, {500});
    ASSERT_EQ(Plane(), 0);
    Ref<TKostErgebnis> werte;
    ASSERT_EQ(gruppe.Wj(Jahr)->GetWerteContent()->GetProzentPlanErgebnis(werte.Out(), 420, 100, 0), 0);
    // 1000 + 500 in dollars. As group and members plan the row in the same currency, nothing is
    // converted.
    EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileVariabel][0], 1500);
}

// --- without vouchers, too

TEST_F(Planwerte, AndQuantitiesOfStatisticsRowsComeForTheirMonths) {
    for (const Firma* const firma : {&gruppe, &a, &b}) firma->Zeile(900, TKostZeile::Statistik);
    gruppe.Stelle(900);
    const auto setze = [](const Firma& firma, std::uint32_t kst, const Monate& mengen) {
        firma.Setze(Jahr, kst, 900, mengen, Wertindex::Ist, 2);
    };
    setze(gruppe, 900, {3, 3, 3});
    setze(gruppe, 100, {1, 1, 1});
    setze(a, 100, {10, 20, 30});
    setze(b, 100, {0.5, 0.5, 0.5});
    ASSERT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 3, 0}}), 0);
    // January was not asked for and keeps the group's 1. February and March are replaced by 20 +
    // 0.5 and 30 + 0.5.
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{1, 20.5, 30.5}));
    EXPECT_EQ(gruppe.Mengen(Jahr, 900, 900), (Monate{3, 3, 3}));

    EXPECT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 3, 0}, .pruefen = true}), 0);
    // With January in the range the check finds the group's 1 against 10 + 0.5 at the members. It
    // reports that and changes nothing.
    EXPECT_LT(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 3, 0}, .pruefen = true}), 0);
    EXPECT_EQ(host.log.Texts().back(), "Die Menge Zeile: 900, Kostenstelle: 100, 01.2024: 1,00 weicht vom "
                                       "aktuellen Saldo der Tochtermandanten: 10,50 ab.");
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{1, 20.5, 30.5}));

    for (const Firma* const firma : {&a, &b}) setze(*firma, 100, Monate(12));
    ASSERT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 2, 0}}), 0);
    // Members without quantities empty the month that was asked for. March keeps its 30.5 because
    // the run covered February alone.
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{1, 0, 30.5}));
}

// Sums don't tell whose they were.
TEST_F(Planwerte, OfFormerMembersGoByNameAsQuantitiesDo) {
    Alternative(gruppe);
    for (const Firma* const firma : {&gruppe, &a, &b}) {
        firma->Zeile(900, TKostZeile::Statistik);
        firma->Setze(Jahr, 100, 900, {10, 10, 10, 10}, Wertindex::Ist, 2);
        firma->Setze(Jahr, 100, 400, {7});
    }
    const Konsolidierungsauftrag alles{
        .von = {2024, 1, 0}, .bis = {2024, 12, 0}, .plan = true, .alternativen = {0, 2}};
    ASSERT_EQ(Konsolidiere(alles), 0);
    // The group's sums still contain 4712: 10 of the 20 in each month and 7 of the 14 in the plan.
    // The runs below take them out and say for which months.
    Entferne(b);
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 2, 0}, {2024, 1, 0}), 0);
    const PtString wer = "KOST 1 von Mandant 4712 wird nicht mehr konsolidiert. Seine Werte sind nicht mehr "
                         "enthalten: ";
    EXPECT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 2, 0}}), -1);
    EXPECT_THAT(host.log.Texts(), ElementsAre(wer + "02.2024"));
    // Just February has lost the 10 of 4712. The other months wait for a run that covers them.
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{20, 10, 20, 20}));
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 2, 0}, {0, 0, 0}), 0);
    EXPECT_EQ(Konsolidiere(alles), -1);
    EXPECT_EQ(host.log.Texts().back(),
              wer + "01.2024, 03.2024, 04.2024, Plan ab 01.2024, Alternativplan 2 ab 01.2024");
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{7}));
    // Once the values are out and have been told, the former member is no longer mentioned.
    EXPECT_EQ(Konsolidiere(alles), 0);
}

TEST_F(Planwerte, OfADeletedAlternativeAreNobodysInTheNextOne) {
    Alternative(gruppe);
    for (const Firma* const firma : {&a, &b}) firma->Setze(Jahr, 100, 400, {7});
    const Konsolidierungsauftrag auftrag{
        .von = {2024, 1, 0}, .bis = {2024, 12, 0}, .ist = false, .plan = true, .alternativen = {2}};
    ASSERT_EQ(Konsolidiere(auftrag), 0);
    Entferne(b);
    // The values of 4712 went with the deleted plan. The new one has the same index 2, and must
    // not be taken for a plan that still contains them.
    ASSERT_EQ(gruppe.Projekt().DeleteSimulation(2), 0);
    Alternative(gruppe);
    EXPECT_EQ(Konsolidiere(auftrag), 0);
    EXPECT_THAT(host.log.Texts(), testing::IsEmpty());
}

namespace {

class Eroeffnung : public Gruppe {
protected:
    // Reads the year that contains June 2024 with all that was carried into it. The group's year
    // from April has nine months, so index 8 is its December.
    static Monate Bisher(const Firma& firma, std::int32_t wertart) {
        return firma.Betraege({2024, 6, 1}, 700, 400, {.sicht = PeriodeWert::Gesamt, .wertart = wertart});
    }
};

} // namespace

// A project of 2023. The group begins in April 2024, and shows all that it has cost so far.
TEST_F(Eroeffnung, BringsAlongWhatMembersHadBefore) {
    gruppe.Jahr({2024, 4, 1}, 9);
    a.Jahr({2023, 1, 1});
    a.Jahr({2024, 1, 1});
    for (const Firma* const firma : {&gruppe, &a}) {
        firma->Zeile(400);
        // Cost centre 700 carries its balance forward and 800 does not. Both get the same postings
        // in 2024 to show the difference.
        firma->Stelle(700, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        firma->Stelle(800);
    }
    Nimm(a);
    a.Buche({2023, 5, 1}, 700, 400, 80'000);
    for (const std::uint32_t kst : {700u, 800u})
        for (const std::int32_t monat : {2, 4}) a.Buche({2024, monat, 1}, kst, 400, 100 * monat);
    a.Setze({2023, 1, 1}, 700, 400, {70'000});
    a.Setze({2024, 1, 1}, 700, 400, {1000, 1000, 1000, 1000, 5});
    const Konsolidierungsauftrag alles{.von = {2024, 4, 0}, .bis = {2024, 12, 0}, .plan = true};
    for (int mal = 0; mal < 2; ++mal) {
        ASSERT_EQ(Konsolidiere(alles), 0);
        // 80,000 from 2023, 200 from February and 400 from April. The first two lie before the
        // group's year and arrive as the opening balance, which the second run must not add again.
        EXPECT_EQ(Bisher(gruppe, Wertart::Ist)[8], 80'600);
        // 70,000 from 2023, three times 1000 up to March, then 1000 and 5 in the group's own
        // months.
        EXPECT_EQ(Bisher(gruppe, Wertart::Plan)[8], 74'005);
        EXPECT_EQ(gruppe.Betraege({2024, 6, 1}, 700, 400), (Monate{400}));
        EXPECT_EQ(gruppe.Plan({2024, 6, 1}, 700, 400), (Monate{1000, 5}));
        // The 200 of February is missing here because cost centre 800 brings nothing along.
        EXPECT_EQ(gruppe.Betraege({2024, 6, 1}, 800, 400, {.sicht = PeriodeWert::Gesamt})[8], 400);
    }

    // It was another company's project, to which the group has posted something itself.
    gruppe.Buche({2024, 5, 1}, 700, 400, 3);
    for (const PtDate& jahr : {PtDate(2023, 1, 1), PtDate(2024, 1, 1)})
        for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan})
            a.Setze(jahr, 700, 400, Monate(12), index);
    EXPECT_LT(Konsolidiere({.von = alles.von, .bis = alles.bis, .pruefen = true}), 0);
    // The opening balance is 80,000 + 200. The member has nothing left, and the check reports the
    // difference without correcting it.
    EXPECT_EQ(host.log.Texts().back(), "Der Vortrag Zeile: 400, Kostenstelle: 700, 04.2024: 80.200,00 weicht "
                                       "vom aktuellen Saldo der Tochtermandanten: 0,00 ab.");
    ASSERT_EQ(Konsolidiere(alles), 0);
    // The members' balance is gone, and the 3 that the group posted itself in May stays.
    EXPECT_EQ(Bisher(gruppe, Wertart::Ist)[8], 3);
    EXPECT_EQ(Bisher(gruppe, Wertart::Plan), (Monate{}));
}

// What was planned before the group began is carried forward in Euro, whatever the row is planned in.
TEST_F(Eroeffnung, IsInTheHomeCurrency) {
    // A plan rate of 2 dollars for one Euro.
    host.kurse.tabelle = {{{Key(7), "USD", "USD"}}, {{Key(7), KursArt::Plan, {2024, 1, 1}, 2}}};
    gruppe.Jahr({2024, 4, 1}, 9);
    a.Jahr({2024, 1, 1});
    for (const Firma* const firma : {&gruppe, &a}) {
        firma->Zeile(400, TKostZeile::Kostenart, [](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO("USD");
        });
        firma->Stelle(700, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    }
    Nimm(a);
    a.Setze({2024, 1, 1}, 700, 400, {1000, 0, 0, 200});
    ASSERT_EQ(Konsolidiere({.von = {2024, 4, 0}, .bis = {2024, 12, 0}, .plan = true}), 0);
    EXPECT_EQ(gruppe.Plan({2024, 6, 1}, 700, 400), (Monate{100}));
    // 1000 dollars before April are 500 Euro, and the 200 of April are 100. Left in dollars the
    // balance would give 1100 instead of 600.
    EXPECT_EQ(Bisher(gruppe, Wertart::Plan)[8], 600);
}

// What a deleted year closed with stays, with what the group has posted itself. Nobody knows any more which
// part is whose, so a difference is told.
TEST_F(Eroeffnung, StaysWhenTheYearBeforeIsDeleted) {
    for (const Firma* const firma : {&gruppe, &a}) {
        firma->Jahr({2023, 1, 1});
        firma->Jahr({2024, 1, 1});
        firma->Zeile(400);
        firma->Stelle(700, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    }
    Nimm(a);
    a.Buche({2023, 5, 1}, 700, 400, 100);
    gruppe.Buche({2023, 5, 1}, 700, 400, 7);
    ASSERT_EQ(Konsolidiere({.von = {2023, 1, 0}, .bis = {2024, 12, 0}}), 0);
    // Brings the 107 with which 2023 closed, 100 from 4711 and 7 of the group, into 2024. It has
    // to happen while that year still exists.
    ASSERT_EQ(gruppe.Projekt().UpdateVortrag(0, 0), 0);
    ASSERT_EQ(gruppe.Projekt().DeleteWJs(0, 1), 0);
    a.Buche({2024, 2, 1}, 700, 400, 1);
    const char* const abweichung =
        "Der Vortrag Zeile: 400, Kostenstelle: 700, 01.2024: 107,00 weicht vom aktuellen Saldo der "
        "Tochtermandanten: 100,00 ab. Er bleibt, denn er kommt aus einem gelöschten Wirtschaftsjahr.";
    // The 107 can't be derived again without the group's 2023. The run keeps it, warns about the
    // 100 of the member and succeeds, since the difference may be the group's own.
    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), ElementsAre(abweichung));
    // The balance of 107 that was kept, and the 1 of February.
    EXPECT_EQ(Bisher(gruppe, Wertart::Ist)[11], 108);
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .pruefen = true}), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), ElementsAre(abweichung, abweichung));
    // Now the member also comes to 107 for 2023. The sums alone are compared, so there is no third
    // warning.
    a.Buche({2023, 6, 1}, 700, 400, 7);
    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), testing::SizeIs(2)) << "they agree";
}
