// What detail plans do to the plans of their rows, and who may.
#include "erfassung.h"
#include "fwcore/waehrung.h"
#include "planning/artikelplan.h"
#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/personalplan.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using Ort = TKostDetailPlan::Ort;
// The row that the constructor of Planerfassung plans in percent of row 10.
constexpr std::uint32_t inProzent = 30;

// A plan from these helpers starts out in memory. DeInit stores it without touching the plan of
// its row, while Uebernimm also enters its amounts there. Several tests below turn on that
// difference.
class Detailplanwerte : public Planerfassung {
protected:
    // This uses EXPECT because gtest's fatal assertions leave the function without a value, which
    // a function with a return type cannot do. A failed Init is recorded, and the caller still
    // gets the plan.
    template<class T> Ref<T> Oeffne(const Ort& ort) {
        const auto detail = MakeRef<T>(*Wj(), ort);
        EXPECT_EQ(detail->Init(true), 0);
        return detail;
    }
    // Products of the first two months.
    Ref<TKostDetailKosten> Kosten(const Ort& ort, double betrag = 100) {
        const auto kosten = Oeffne<TKostDetailKosten>(ort);
        EXPECT_EQ(kosten->CreateDummy(1, "Öl", {betrag, betrag}), 0);
        return kosten;
    }
    // Half of the revenues are cost of goods.
    Ref<TKostDetailUmsatz> Umsatz(const Ort& ort, double betrag) {
        const auto umsatz = Oeffne<TKostDetailUmsatz>(ort);
        EXPECT_EQ(umsatz->CreateDummy(1, "Stuhl", {betrag, betrag}), 0);
        // Months count from 0 here, and 50 is a percentage: revenues of 100 put 50 into the row
        // that SetZeileWE names, revenues of 40 put 20 there.
        for (const std::int32_t monat : {0, 1})
            umsatz->Items()[0].template As<TKostDetailProdukt>()->SetWE(monat, 50);
        return umsatz;
    }
    // From the first year on, or a later one, with interest of 1 a month.
    Ref<TKostDetailFinanzPlng> Finanzierung(const Ort& ort, std::int32_t ab = 2023) {
        // The year ab decides in which fiscal year the plan is opened. The loan itself runs from
        // January 2023 in either case: 1200 at 1 percent is 12 a year, hence 1 a month. It is due
        // in 2030, later than the last year that a test looks at.
        const auto finanzen = MakeRef<TKostDetailFinanzPlng>(Detailplanart::Finanzierung, *Wj(ab), ort);
        finanzen->CreateAbstract(1).As<TKostDetailFinanz>()->SetDarlehen({.art = Darlehen::Faelligkeit,
                                                                          .betrag = 1200,
                                                                          .aufnahme = {2023, 1},
                                                                          .ende = {2030, 1},
                                                                          .zinssaetze = {{{}, 1}}});
        return finanzen;
    }
    static TKostDetailPlan::Monatswerte Monate6(double wert) { return {wert, wert, wert, wert, wert, wert}; }
    // Deleting takes both steps: Clear empties the plan, and DeInit stores it empty, whereupon the
    // amounts that it had entered into open months of its row go, too.
    template<class T> void Loesche(const Ref<T>& detail) {
        detail->Clear();
        EXPECT_EQ(detail->DeInit(), 0);
    }
    Monate InAlternative(std::uint32_t zeile) {
        return Frage(zeile, 1, Wertart::Plan, PeriodeWert::Monat, 1).monate;
    }
    // The log is checked first because back() on an empty container is undefined.
    std::string LetzteMeldung() { return host.log.Texts().empty() ? "" : host.log.Texts().back().Utf8(); }
};

} // namespace

// A row in percent holds a percentage where a detail plan would enter amounts. So such a row is
// refused when the plan is stored, when it is taken over and when it is chosen as the row for cost
// of goods.
TEST_F(Detailplanwerte, AreNoPercentages) {
    // 12 percent of 1000 makes 120 in both years for cost centre 2. The checks below read that
    // result to show that the refused calls left the percentages alone.
    for (const std::int32_t jahr : {2023, 2024}) {
        Setze(2, 10, {1000}, Wertindex::Plan, jahr);
        Setze(2, inProzent, {12}, Wertindex::Plan, jahr);
    }
    const auto kosten = Kosten({inProzent, 1, 0});
    EXPECT_LT(kosten->DeInit(), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("30 wird in Prozent einer anderen geplant"));
    EXPECT_LT(kosten->Uebernimm(), 0);
    const auto umsatz = Umsatz({11, 1, 0}, 100);
    EXPECT_LT(umsatz->SetZeileWE(inProzent), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("30 wird in Prozent einer anderen geplant"));
    EXPECT_EQ(Frage(inProzent, 2, Wertart::Plan).monate, Monate{120});
    EXPECT_EQ(Frage(inProzent, 2, {.wertart = Wertart::Plan}, 2023).monate, Monate{120});
    // Neither the refused cost plan nor the revenue plan, which was not stored, left a trace at
    // cost centre 1.
    EXPECT_FALSE(TKostDetailPlanMngr(*Wj()).HasDetailPlanung(1));

    // Older plans may be on such a row. They stay out of it, in a new year, too.
    const auto finanzen = Finanzierung({40, 2, 0});
    ASSERT_EQ(finanzen->DeInit(), 0);
    // The order matters: the loan is stored while row 40 still takes amounts, and then the row
    // becomes a percentage of row 10 straight in its record. SetBaseLineDep is no way to get
    // there, since it refuses rows with a detail plan, as the next test shows.
    Art(40, [](TKostArt& art) { art.GetRecord()->m_mapPropDataExt.Set(1, "Plan:2;BaseKoA:10"); });
    Setze(2, 40, {12}, Wertindex::Plan, 2023);
    EXPECT_EQ(finanzen->Uebernimm(), TKostDetailPlan::OhneZeile);
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning).back().Utf8(), HasSubstr("Zeile 40 KSt 2"));
    Setze(2, 10, {1000}, Wertindex::Plan);
    // The 12 percent entered for 2023 went on into 2024 and make 120 of 1000. The loan's interest
    // of 1 is not in it, so deleting the loan below must not take anything away either.
    EXPECT_EQ(Plan(40, 2), Monate{120});
    Loesche(finanzen);
    EXPECT_EQ(Plan(40, 2), Monate{120});
}

// The counterpart of the test before: here the detail plan is there first. It holds on to two
// rows, 11 with the revenues and 40 with the cost of goods, and both have to refuse a percentage.
TEST_F(Detailplanwerte, KeepTheirRowFromBeingPlannedInPercent) {
    const auto umsatz = Umsatz({11, 1, 0}, 100);
    ASSERT_EQ(umsatz->SetZeileWE(40), 0);
    ASSERT_EQ(umsatz->Uebernimm(), 0);
    // Two ways lead to a percentage, the setting of the row and the conversion of its plan data,
    // and both must be closed. If just one were, amounts from the detail plan would end up being
    // read as percentages.
    const auto wirdVerweigert = [&](std::int32_t nummer) {
        Art(nummer, [&](TKostArt& art) {
            EXPECT_LT(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
            EXPECT_THAT(LetzteMeldung(), HasSubstr(" hat eine Detailplanung und kann nicht in Prozent"));
        });
        EXPECT_LT(host.Kreis().KonvertiereProzentplandaten(static_cast<std::uint32_t>(nummer), 10,
                                                           Planumstellung::InProzent),
                  0);
    };
    for (const std::int32_t nummer : {11, 40}) {
        wirdVerweigert(nummer);
        Art(nummer, [](TKostArt& art) { EXPECT_LT(art.SetPlanInfo(TKostArt::Prozentual, 10, -1, 0), 0); });
    }
    // Removing a base is allowed, as it leaves the row in amounts. It doesn't lift the ban, which
    // hangs on the detail plan.
    Art(11, [&](TKostArt& art) { EXPECT_EQ(art.SetBaseLineDep(TKostArt::OhneBasis, 0, &host.Kreis()), 0); });
    wirdVerweigert(11); // the plan is still there
    // Row 11 has its sign reversed, so revenues of 100 read as -100.
    EXPECT_EQ(Plan(11), (Monate{-100, -100}));
}

// The detail plan is in our own currency and its row in dollars, so taking over multiplies by the
// plan rate of the month and reading divides by it. Without a rate there is nothing to convert
// with, and the takeover is refused.
TEST_F(Detailplanwerte, AreInTheCurrencyOfTheirRow) {
    Art(40, [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    const auto kosten = Kosten({40, 1, 0});
    EXPECT_LT(kosten->Uebernimm(), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("fehlt ein Plankurs"));
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2024, 1, 1}, 1.25},
                                {Key(7), KursArt::Plan, {2024, 2, 1}, 2}};
    // The rates were changed directly in the table, so cached results have to go before values are
    // read again.
    Werte().ClearCacheMap();
    ASSERT_EQ(kosten->Uebernimm(), 0);
    // The cells hold what is entered, in dollars: 100 times 1.25 in January and 100 times 2 in
    // February. Plan reads the same cells back as 100 each.
    EXPECT_EQ(Lies(Zelle(40, 0)), 125);
    EXPECT_EQ(Lies(Zelle(40, 1)), 200);
    EXPECT_EQ(Plan(40), (Monate{100, 100}));

    // Who corrects a rate learns which plans rest on the old one.
    const TKostDetailPlanMngr manager(*Wj());
    manager.MeldeAlteKurse();
    host.kurse.tabelle.kurse.back().proEuro = 4;
    Werte().ClearCacheMap();
    // The 200 dollars of February stay as they are and are worth 50 at the new rate of 4. That gap
    // is what the next report is about.
    EXPECT_EQ(Plan(40), (Monate{100, 50}));
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty());
    manager.MeldeAlteKurse();
    ASSERT_EQ(kosten->Uebernimm(), 0);
    EXPECT_EQ(Plan(40), (Monate{100, 100}));
    // Taken over again, February holds 400 dollars, which is 100 at the rate of 4, so this call
    // adds nothing. The check after it allows exactly one warning for all three calls.
    manager.MeldeAlteKurse();
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre("Der Plankurs wurde geändert, seit diese Detailplanungen übernommen wurden. Bitte "
                    "übernehmen Sie sie noch einmal: Zeile 40 KSt 1"));

    // Our own currency may be gone from the list.
    ASSERT_EQ(EditObject(host.Kreis(), [&] { (void)host.Kreis().SetWaehrungsSL(99); }), 0);
    EXPECT_LT(kosten->Uebernimm(), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("fehlt ein Plankurs"));
}

// The year before has a plan that nobody made in detail.
TEST_F(Detailplanwerte, RestOnTheRatesOfTheYearsThatTheyPlan) {
    Art(20, [](TKostArt& art) {
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
    });
    host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
    host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 1, 1}, 2}};
    // These 7 go on into 2024 through the projection below. So the row has plan values in two
    // years, but its detail plan is opened in 2025 and answers for that year alone.
    Setze(1, 20, {7}, Wertindex::Plan, 2023);
    ASSERT_EQ(host.Kreis().SetPlanhochrechnung(Planmethode::Plan, 0), 0);
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(Finanzierung({20, 1, 0}, 2025)->Uebernimm(), 0);
    const TKostDetailPlanMngr manager(*Wj());
    manager.MeldeAlteKurse();
    // The one rate there is, from January 2023, is still the one that applies in 2025. Since it
    // hasn't changed, nothing may be reported yet.
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty());
    host.kurse.tabelle.kurse.front().proEuro = 4;
    Werte().ClearCacheMap();
    manager.MeldeAlteKurse();
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre(testing::Property(&PtString::Utf8, HasSubstr("Zeile 20 KSt 1"))));
}

// Deleting a detail plan takes its amounts out of the row, with two limits checked here: a plan
// that was not taken over has nothing to take back, and closed months keep what they have.
TEST_F(Detailplanwerte, GoWithTheirPlanInOpenMonths) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    const auto entwurf = Kosten({10, 1, 0});
    Setze(1, 10, {7, 7}, Wertindex::Plan);
    ASSERT_EQ(entwurf->DeInit(), 0);
    Loesche(entwurf); // it never planned anything
    EXPECT_EQ(Plan(10), (Monate{7, 7}));

    // The same row and cost centre twice: 100 a month in the plan and 300 in alternative 1. Each
    // may be deleted without touching the other.
    const auto kosten = Kosten({40, 1, 0}), eigener = Kosten({40, 1, 1}, 300);
    for (const auto& detail : {kosten, eigener}) ASSERT_EQ(detail->Uebernimm(), 0);
    Schliesse({2024, 1, 0});
    // A change that is stored but not taken over leaves the old amounts in the row. Deleting must
    // still find and remove them.
    kosten->Items()[0]->SetBezeichnung("Diesel");
    ASSERT_EQ(kosten->DeInit(), 0); // not taken over again
    Loesche(Oeffne<TKostDetailKosten>({40, 1, 0}));
    // January is closed and keeps its 100, while February is emptied. The alternative has a detail
    // plan of its own and still shows 300 in both months.
    EXPECT_EQ(Plan(40), (Monate{100}));
    EXPECT_EQ(InAlternative(40), (Monate{300, 300}));
    Setze(1, 40, {100, 0, 5}, Wertindex::Plan);
    Loesche(eigener);
    // January is closed and keeps the 300. From February on the alternative has no values of its
    // own left and shows those of the plan, 0 and then 5.
    EXPECT_EQ(InAlternative(40), (Monate{300, 0, 5})); // it follows the plan again
}

TEST_F(Detailplanwerte, GoInAllYearsWithTheirCostCentre) {
    ASSERT_EQ(Finanzierung({20, 2, 0})->Uebernimm(), 0);
    EXPECT_EQ(Plan(20, 2), Monate(12, 1));
    Schliesse({2024, 1, 0});
    // Older programs left plans behind when they deleted an alternative.
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    ASSERT_EQ(Kosten({40, 2, 1})->Uebernimm(), 0);
    for (const Ref<KostAlternativPlan>& alternative : host.Project().GetRecord()->m_setAlternativPlaene)
        ASSERT_EQ(alternative->Delete(), 0);
    // The manager is opened for 2023, yet it has to clear what the loan planned in 2024 and the
    // cost plan that was made in 2024 for an alternative deleted since.
    const TKostDetailPlanMngr manager(*Wj(2023));
    ASSERT_EQ(manager.DeletePerKSt(2), 0);
    EXPECT_FALSE(manager.HasDetailPlanung(2));
    // January 2024 is closed and keeps its interest of 1. The other eleven months are gone.
    EXPECT_EQ(Plan(20, 2), (Monate{1}));
}

// A projection of 2024 from 2023 overwrites rows, except those whose detail plan was taken over.
// Row 11 and its cost of goods in row 40 therefore keep their amounts.
TEST_F(Detailplanwerte, StayWhenTheirYearIsPlannedAgain) {
    const auto umsatz = Umsatz({11, 1, 0}, 100);
    ASSERT_EQ(umsatz->SetZeileWE(40), 0);
    ASSERT_EQ(umsatz->Uebernimm(), 0);
    ASSERT_EQ(Kosten({20, 1, 0})->DeInit(), 0); // not taken over yet
    for (const std::uint32_t zeile : {10, 11, 20, 40}) Setze(1, zeile, {7}, Wertindex::Plan, 2023);
    ASSERT_EQ(host.Kreis().SetPlanhochrechnung(Planmethode::Plan, 0), 0);
    ASSERT_EQ(host.Kreis().BerechnePlanzahlen(1), 0);
    EXPECT_EQ(Plan(11), (Monate{-100, -100}));
    EXPECT_EQ(Plan(40), (Monate{50, 50}));
    EXPECT_EQ(Plan(10), Monate{7});
    // Row 20 has a detail plan, too, but one that was merely stored. It doesn't hold the row,
    // which gets the 7 of the year before like row 10.
    EXPECT_EQ(Plan(20), Monate{7});
}

// What was planned by hand in the months before stays, too.
TEST_F(Detailplanwerte, RunOnInMonthsThatTheirYearGetsLater) {
    Alternativplan eigenstaendige;
    eigenstaendige.abhaengig = false;
    // Year 1 is 2024, as years count from 0 and the first is 2023. The empty date leaves the
    // beginning of the year as it is.
    const auto aendereEnde = [&](const PtDate& ende) { return host.Project().ChangeWJ(1, PtDate(0), ende); };
    ASSERT_EQ(aendereEnde({2024, 6, 30}), 0);
    ASSERT_EQ(host.Project().CreateSimulation(eigenstaendige, 1), 0);
    ASSERT_EQ(Finanzierung({20, 1, 0})->Uebernimm(), 0);
    const auto personal = Oeffne<TKostDetailPersPlng>({10, 1, 0});
    // The master has a salary in all six months that the year has for now, the temporary help just
    // in January. So 3000 a month has to run on from July, and the 500 must not.
    ASSERT_EQ(personal->CreateDummy(1, "Meister", Monate6(3000)), 0);
    ASSERT_EQ(personal->CreateDummy(2, "Aushilfe", {500}), 0);
    ASSERT_EQ(personal->Uebernimm(), 0);
    ASSERT_EQ(Finanzierung({40, 1, 0})->DeInit(), 0); // not taken over
    Setze(1, 20, {5}, Wertindex::Plan);

    ASSERT_EQ(aendereEnde({2024, 12, 31}), 0);
    Monate zinsen(12, 1), gehaelter(12, 3000);
    // The 5 entered by hand come on top of the interest of 1. January was there before the year
    // grew, so it is not computed again.
    zinsen[0] = 6; // with the fixed part
    gehaelter[0] = 3500;
    EXPECT_EQ(Plan(20), zinsen);
    EXPECT_EQ(Plan(10), gehaelter);
    EXPECT_EQ(Plan(40), Monate());
    // This alternative doesn't follow the plan and was not part of the takeover, so it has 0 up to
    // June. The months gained are new to it as well and get the interest of the loan.
    EXPECT_EQ(InAlternative(20), (Monate{0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1}));
    // Running on is no change to the plan itself: it still counts as taken over, and nobody has to
    // do it again.
    EXPECT_FALSE(Oeffne<TKostDetailPersPlng>({10, 1, 0})->IsOffen());
}

// The next year is planned by hand, and the one behind it from the plan again.
TEST_F(Detailplanwerte, LeaveAloneYearsThatTheyDidNotPlan) {
    const auto planIn = [&](std::uint32_t zeile, std::int32_t jahr) {
        return Frage(zeile, 1, {.wertart = Wertart::Plan}, jahr).monate;
    };
    // Two equal loans of 2024, one taken over and one merely stored. The second tells what follows
    // from the takeover and what from the loan.
    const auto uebernommen = Finanzierung({40, 1, 0}, 2024), offen = Finanzierung({10, 1, 0}, 2024);
    ASSERT_EQ(uebernommen->Uebernimm(), 0);
    ASSERT_EQ(offen->DeInit(), 0);
    // The fourth argument of 0 makes the year without a plan, and the 1 used for 2026 has the plan
    // computed along with it.
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 9, 30}, nullptr, 0, 0, false), 0);
    Setze(1, 40, Monate(9, 77), Wertindex::Plan, 2025);
    ASSERT_EQ(host.Project().ChangeWJ(2, PtDate(0), {2025, 12, 31}), 0);
    EXPECT_EQ(planIn(40, 2025), Monate(9, 77)) << "nor the months that it gets later";
    ASSERT_EQ(host.Project().CreateWj({2026, 1, 1}, {2026, 12, 31}, nullptr, 1, 0, false), 0);
    // The loan that was not taken over is in here as well: when a year is computed, both go on
    // with their interest of 1 a month.
    for (const std::uint32_t zeile : {10, 40}) EXPECT_EQ(planIn(zeile, 2026), Monate(12, 1));

    for (const auto& darlehen : {uebernommen, offen}) Loesche(darlehen);
    EXPECT_EQ(planIn(40, 2024), Monate());
    EXPECT_EQ(planIn(40, 2025), Monate(9, 77));
    // The amounts in 2026 came from the loans and go with them. The 77 of 2025 were typed in, so
    // they stay although a loan for the same row is deleted.
    for (const std::uint32_t zeile : {10, 40}) EXPECT_EQ(planIn(zeile, 2026), Monate()) << zeile;
}

// The row is the same for all cost centres.
TEST_F(Detailplanwerte, GoWithTheRowThatFollowed) {
    // Half of 100 and half of 40 make cost of goods of 50 and 20. The row for them is set through
    // erster alone, and zweiter enters its 20 there, too.
    const auto erster = Umsatz({11, 1, 0}, 100), zweiter = Umsatz({11, 2, 0}, 40);
    ASSERT_EQ(erster->SetZeileWE(10), 0);
    for (const auto& umsatz : {erster, zweiter}) ASSERT_EQ(umsatz->Uebernimm(), 0);
    EXPECT_EQ(Plan(10, 2), (Monate{20, 20}));
    Schliesse({2024, 1, 0});
    // With January closed, the change moves February on: row 10 keeps 50 and 20 for January and
    // loses the rest. The other cost centre has its 20 in row 40 at once, without being taken over
    // again.
    ASSERT_EQ(erster->SetZeileWE(40), 0);
    EXPECT_EQ(Plan(10), (Monate{50}));
    EXPECT_EQ(Plan(10, 2), (Monate{20}));
    EXPECT_EQ(Plan(40, 2), (Monate{0, 20}));
    ASSERT_EQ(erster->Uebernimm(), 0);
    EXPECT_EQ(Plan(40), (Monate{0, 50}));
    EXPECT_EQ(Plan(11), (Monate{-100, -100}));
    // Row 0 means none. The sum over all cost centres is checked, so the amounts of zweiter have
    // to be gone along with those of erster.
    ASSERT_EQ(erster->SetZeileWE(0), 0);
    EXPECT_EQ(Frage(40, Gesamt, Wertart::Plan).monate, Monate());
}

TEST_F(Detailplanwerte, AreForThoseWhoMaySeeThem) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    for (const std::uint32_t kst : {1, 2}) ASSERT_EQ(Kosten({40, kst, 0})->DeInit(), 0);
    Ref<TKostDetailPlan> personal;
    // Despite its name, personal holds whatever plan was opened last. Below, the copy to the other
    // cost centre starts from Berta's own cost plan, and the last line looks at the cost plan of
    // cost centre 2.
    const auto lies = [&](Detailplanart art, const Ort& ort) {
        personal.Clear();
        return TKostDetailPlanMngr::CreateDetailPlan(personal.Out(), art, *Wj(), ort);
    };
    ASSERT_EQ(lies(Detailplanart::Personal, {20, 1, 0}), 0);
    ASSERT_TRUE(personal->CreateAbstract(1));
    ASSERT_EQ(personal->DeInit(), 0);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 1), 0);
    // Berta becomes responsible for cost centre 1 and not for 2. That is why the same kind of plan
    // opens for her at one and is refused at the other.
    Aendere(stelle, [](TKostStelle& neu) { neu.SetVerantwortlicher("Berta"); });

    host.users.LogIn("Berta");
    host.users.Grant("Berta", "Controlling");
    const Ort eigener{40, 1, 0}, fremder{40, 2, 0}, alternativer{40, 1, 1};
    EXPECT_EQ(lies(Detailplanart::Kosten, eigener), 0);
    EXPECT_LT(personal->CopyTo(fremder), 0);
    EXPECT_LT(lies(Detailplanart::Kosten, fremder), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("Sie dürfen die Kostenstelle 2 nicht sehen."));
    // This plan is new and empty. If it could be stored, it would replace the one that is there
    // for cost centre 2.
    EXPECT_LT(MakeRef<TKostDetailKosten>(*Wj(), fremder)->DeInit(), 0);
    EXPECT_LT(lies(Detailplanart::Kosten, alternativer), 0);
    EXPECT_LT(lies(Detailplanart::Personal, {20, 1, 0}), 0);
    EXPECT_THAT(LetzteMeldung(), HasSubstr("Benutzerberechtigung für Lohndaten vor (Controlling/Lohn)."));
    // The rights are granted one at a time, with the refusal checked before, so each success can
    // be traced to its own right.
    host.users.Grant("Berta", "Controlling/Lohn");
    EXPECT_EQ(lies(Detailplanart::Personal, {20, 1, 0}), 0);
    host.users.Grant("Berta", "Controlling/Planung | Alternativpläne anzeigen");
    EXPECT_EQ(lies(Detailplanart::Kosten, alternativer), 0);
    host.users.LogIn("Anna");
    EXPECT_EQ(lies(Detailplanart::Kosten, fremder), 0);
    // The product that was stored at the start is still there, so neither the refused copy nor the
    // refused empty plan got through.
    EXPECT_EQ(personal->Items().size(), 1u);
}
