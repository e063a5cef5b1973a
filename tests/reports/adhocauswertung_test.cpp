/*
 * Checks the ad-hoc report, which shows one cost centre or compares two sets of values, against
 * expected text lines. The tests make a report with Neu, set the cost centres, options and row
 * scheme, and read what Init builds through Gezeigt. Choices last beyond a report only after
 * SaveChanges; a report made later by Neu then starts with them. The tests also cover hidden cost
 * centres and plan alternatives, short fiscal years, and the marks, comments and titles of rows.
 */
#include "reports/adhocauswertung.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "values/kommentare.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

class AdHocAuswertungen : public Betrieb {
protected:
    static constexpr PtDate maerz{2024, 3, 31};

    Ref<TKostStelle> Kostenstelle(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
        return stelle;
    }
    // A new report begins with what its user saved last, so the order of SaveChanges and Neu
    // decides what a test sees.
    Ref<TKostAdHocReportDescr> Neu(std::int32_t alternative = 0) {
        return MakeRef<TKostAdHocReportDescr>(host.Kreis(), maerz, alternative);
    }
    // Init runs each time, so options changed since the last call are in the text. Text alone
    // would read the rows as they are.
    std::vector<PtString> Gezeigt(TKostAdHocReportDescr& bericht) {
        EXPECT_EQ(bericht.Init(), 0);
        return Text(bericht);
    }
};

TEST_F(AdHocAuswertungen, ShowAgainWhatTheirUserChose) {
    const std::vector<PtString> anfang{"Ad-hoc-Übersicht",  "10 Fertigung: Ist, Monatswerte",
                                       " ; ;März",          " ; ;'2024",
                                       "100;Umsatz;1200",   "200;Material;600",
                                       "300;Mitarbeiter;8", "900;Rohertrag;600"};
    EXPECT_EQ(Gezeigt(*Neu()), anfang); // of a unit without a total

    ASSERT_EQ(host.Kreis().SetKStGesamt(90), 0);
    // Now that a total exists, a report without saved choices opens with it in place of the first
    // cost centre.
    const auto erster = Neu();
    EXPECT_THAT(Gezeigt(*erster), Contains("90 Werk: Ist, Monatswerte"));
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen).CreateLayoutSchema(3, schema.Out()),
              0);
    Aendere(schema, [](TKostLayoutSchema& neu) { neu.AddTail({900, 0, 0}); });
    erster->SetKostenstelle(Kostenstelle(20).Get());
    erster->SetVergleichModus(true);
    erster->SetVglKSt(Kostenstelle(10).Get());
    erster->SetKStOptionen({.zeitraum = ZeitLaufendesJahr});
    erster->SetVglOptionen({.wertart = Wertart::Plan, .zeitraum = ZeitLaufendesJahr});
    erster->SetZeilenLayout(schema.Get());
    erster->SetUeberschrift("Laden und Werkstatt");
    erster->SetFeinsteuerung("Monatsbericht"); // has no part in this
    ASSERT_EQ(erster->SaveChanges(), 0);
    const std::vector<PtString> gewaehlt = Gezeigt(*erster);
    // The difference is taken from the compared value: 180 - 1,400 = -1,220, which is -87.1 % of
    // 1,400.
    EXPECT_THAT(gewaehlt, ElementsAre("Laden und Werkstatt", "", " ; ;'20;'10; ; ",
                                      " ; ;Vertrieb;Fertigung; ; ", " ; ;Ist;Plan;Abw.;Abw.",
                                      " ; ;'- 03.24;'- 03.24; ;%", "900;Rohertrag;180;1400;-1220;-87,1%"));
    // A new report must show the same from the saved choices alone.
    EXPECT_EQ(Gezeigt(*Neu()), gewaehlt);

    // All rows again: because the scheme is gone, or because its user wants them.
    ASSERT_EQ(schema->LockObject(), 0);
    ASSERT_EQ(schema->DelDBObj(), 0);
    // The saved choices still refer to the deleted scheme, and the report must show all rows
    // instead of failing. Nine lines are six of title and headings, as above, and three rows in
    // place of one.
    EXPECT_EQ(Gezeigt(*Neu()).size(), 9u);
    erster->SetZeilenLayout(nullptr);
    ASSERT_EQ(erster->SaveChanges(), 0);
    EXPECT_EQ(Gezeigt(*Neu()).size(), 9u);
}

TEST_F(AdHocAuswertungen, ShowNoCostCentreThatTheirUserMayNotSee) {
    const auto bericht = Neu();
    bericht->SetKostenstelle(Kostenstelle(10).Get());
    bericht->SetVglKSt(Kostenstelle(10).Get());
    bericht->SetVergleichModus(true);
    ASSERT_EQ(bericht->SaveChanges(), 0);
    ASSERT_EQ(Kostenstelle(20)->SetAllowedUsers({"Berta"}), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    // The report was set up while 10 was allowed. Rights are looked at again in Init, so changing
    // the user is enough to stop it.
    EXPECT_EQ(bericht->Init(), -1);

    // Her own report doesn't fail on the hidden cost centre: it opens with 20 and has none to
    // compare with. Only when she asks for 10 herself does Init refuse, and it leaves no rows.
    const auto ihrer = Neu();
    Ref<TKostStelle> stelle;
    ASSERT_EQ(ihrer->GetKostenstelle(stelle.Out()), 0);
    EXPECT_EQ(stelle->GetNummer(), 20u);
    EXPECT_NE(ihrer->GetVglKSt(stelle.Out()), 0);
    EXPECT_EQ(ihrer->Init(), 0);
    ihrer->SetVglKSt(Kostenstelle(10).Get());
    EXPECT_EQ(ihrer->Init(), -1);
    EXPECT_THAT(ihrer->Zeilen(), IsEmpty());

    QZXMLItem wunsch("item"); // which begins with the hidden one
    wunsch.AddItem("auswahl", "1");
    wunsch.AddItem("kstmodus", "2");
    wunsch.AddItem("kstliste", "10;20");
    const auto dokument = Neu();
    // Reading the document succeeds, hidden cost centre or not. Init is the step that refuses, and
    // the log names the cost centre.
    EXPECT_EQ(dokument->FillReportByXML(&wunsch), 0);
    EXPECT_EQ(dokument->Init(), -1);
    EXPECT_THAT(host.log.Texts(), Contains("Sie dürfen die Kostenstelle 10 nicht sehen."));
}

TEST_F(AdHocAuswertungen, ComparePlanAlternatives) {
    Alternativplan ausbau;
    ausbau.name = "Ausbau der Werkstatt";
    ausbau.kurz = "Ausbau";
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 1), 0);
    // Only March differs in the alternative: 5,000, where the plan itself has 1,000. Every
    // expected figure below tells by this which of the two was read.
    Setze(10, 100, {0, 0, 5000}, Wertindex::OfAlternative(1));
    const auto bericht = Neu(1);
    bericht->SetVergleichModus(true);
    bericht->SetVglOptionen({.planIdx = 1, .wertart = Wertart::Plan});
    EXPECT_THAT(Gezeigt(*bericht), Contains(" ; ;Ist;Ausbau;Abw.;Abw."));
    EXPECT_THAT(Text(*bericht), Contains("100;Umsatz;1200;5000;-3800;-76,0%"));

    // With the plan itself, whichever alternative the project works with.
    bericht->SetKStOptionen({.planIdx = 1, .wertart = Wertart::Plan});
    bericht->SetVglOptionen({.wertart = Wertart::Plan});
    EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;5000;1000;4000;400,0%"));

    // Actual values have none, whatever was chosen before: two years of them are one comparison.
    bericht->SetKStOptionen({.planIdx = 1});
    bericht->SetVglOptionen({.vorjahr = true});
    EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;1200;800;400;50,0%"));

    bericht->SetVergleichModus(false);
    bericht->SetKStOptionen({.planIdx = 1, .wertart = Wertart::Plan, .zeitraum = ZeitLaufendesJahr});
    EXPECT_EQ(bericht->GetSpecification(), "Plan lfdJ. A1");
    EXPECT_THAT(Gezeigt(*bericht), Contains("Ad-hoc-Übersicht (Ausbau der Werkstatt)"));

    // Who may not see them reads so, and not that there is nothing.
    bericht->SetVergleichModus(true);
    // The differences have to be hidden as well: from 1,200 and -3,800 anyone could work out the
    // 5,000.
    bericht->SetKStOptionen({});
    bericht->SetVglOptionen({.planIdx = 1, .wertart = Wertart::Plan});
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;1200;***;***;***"));
}

// The year after a short one is compared with that, in each of its months.
TEST_F(AdHocAuswertungen, CountWholeYearsByFiscalYears) {
    // The short year has three months and is followed by one from April 2025 to March 2026, which
    // is addressed by the year in which it ends.
    ASSERT_EQ(host.Project().CreateWj({2025, 1, 1}, {2025, 3, 31}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(host.Project().CreateWj({2025, 4, 1}, {2026, 3, 31}, nullptr, 0, 0, false), 0);
    Setze(10, 100, {10, 10, 10}, Wertindex::Ist, 2025);
    Setze(10, 100, Monate(12, 7), Wertindex::Ist, 2026);
    const auto bericht = Neu();
    bericht->SetVergleichModus(true);
    bericht->SetKStOptionen({.zeitraum = ZeitJahr});
    bericht->SetVglOptionen({.zeitraum = ZeitJahr, .vorjahr = true});
    // Both dates lie in the same fiscal year, one in each calendar year. Either way it is 12 times
    // 7, or 84, against the 30 of the short year: 54 more, or 180 %.
    for (const PtDate& datum : {PtDate(2025, 5, 31), PtDate(2026, 2, 28)}) {
        bericht->SetDateAuswertung(datum);
        EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;84;30;54;180,0%"));
    }
    bericht->SetVergleichModus(false);
    bericht->SetDateAuswertung({2023, 6, 30});
    // Five years from 2023 on, but only four exist. The last cell is empty and not 0.
    bericht->SetPerioden(5);
    EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;800;3300;30;84;"));

    // Before the first year there is nothing to compare with.
    bericht->SetVergleichModus(true);
    EXPECT_THAT(Gezeigt(*bericht), Contains("100;Umsatz;800;;;"));
}

TEST_F(AdHocAuswertungen, MarkRangesAndPagesOfTheRowsThatTheyShow) {
    const auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    // Rows 200 and 300 ask for a page break and have no values here, so they are left out of the
    // report together with their own lines.
    for (const std::uint32_t zeile : {100u, 200u, 900u, 300u})
        schema->AddTail({zeile, zeile == 100 ? 0 : std::uint32_t{TKostLayoutSchema::Seitenvorschub}, 0});
    const auto bericht = Neu();
    bericht->SetKostenstelle(Kostenstelle(20).Get()); // without material and people
    bericht->SetZeilenLayout(schema.Get());
    ASSERT_EQ(bericht->InitStructure(), 0); // which depends on the values
    std::vector<std::pair<std::uint32_t, std::uint32_t>> marken;
    // Only the lower twelve bits of the format are compared; the page break is asked for
    // separately below. The last line belongs to no row and therefore has the number 0.
    for (const auto& zeile : bericht->Zeilen()) marken.emplace_back(zeile->nummer, zeile->format & 0xFFF);
    using Zeile = TKostFlexReportLine;
    EXPECT_THAT(marken, ElementsAre(std::pair(100u, std::uint32_t{Zeile::Mitglied}),
                                    std::pair(900u, std::uint32_t{Zeile::Kopf}),
                                    std::pair(0u, std::uint32_t{Zeile::Mitglied})));
    EXPECT_TRUE(bericht->Zeilen().back()->IsChangePage());

    Ref<TKostWJ> wj = Wj();
    ASSERT_EQ(TKostKommentare(host.Kreis(), 20, wj.Get()).SetKommentar("Messe", 100, 2, -1), 0);
    bericht->SetWithComment(true);
    // Comments are switched on after the rows were built, so they must be built again before the
    // value in column 2 can have its mark.
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_TRUE(bericht->Zeilen()[0]->IsWithComment(2));
    EXPECT_FALSE(bericht->Zeilen()[0]->IsWithComment(1)); // its name

    PtString titel;
    // On paper the cost centre joins the title, while on screen it has a line of its own.
    bericht->SetPrintMod(vxPrintMod::Print);
    ASSERT_EQ(bericht->GetUeberschrift(titel), 0);
    EXPECT_EQ(titel, "Ad-hoc-Übersicht   20 Vertrieb");
    PtString name;
    EXPECT_EQ(bericht->GetGraphicCol(2, name), 1);
    EXPECT_EQ(name, "März\n2024");
}
