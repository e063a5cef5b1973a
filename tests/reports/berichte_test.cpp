/*
 * Checks the cost centre list, the cost-type list and the cost-type overview, and at the end the
 * calculation of columns over several fiscal years. Most tests build a definition in memory, give
 * it to a descriptor and call Init, then read the rows directly or through the text file the
 * report writes. Others pass no definition and let ReadXMLData or FillReportByXML find one among
 * those stored in the unit. Selection, date and rights take effect in the computed rows with the
 * next Init, which is why many tests call it again after a change.
 */
#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "postings/belege.h"
#include "reports/kostenartenliste.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "values/belegliste.h"
#include "values/kommentare.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

using Berichte = Betrieb;
using Zellkommentar = TKostFlexReportDescr::Zellkommentar;

TEST_F(Berichte, TheCostCentreListHasABlockOfRowsForEachCostCentre) {
    // The comparing columns take the plan as their second operand, which Spalte sets: 1200 against
    // 1000 gives 200 and 20%. Without a plan there is no percentage, so 70 against 0 shows ***,
    // while 0 against 0 shows 0%.
    const auto spalten = Spalten({
        Spalte(ArtWert, Wertart::Ist),
        Spalte(ArtWert, Wertart::Plan),
        Spalte(ArtSubtraktion, Wertart::Ist),
        Spalte(ArtIstAbweichung, Wertart::Ist),
        Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12),
        Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
        Spalte(ArtWert, Wertart::Plan, ZeitJahr),
    });
    (void)spalten->ChangeSpalte(2, [](sSpalte& spalte) { spalte.titel[0] = "Diff."; });
    // Row 900 is row 100 less row 200, taken for each column before the deviation: area 90 has
    // 1270 - 600 = 670 against 1000 - 500 = 500, which makes 170 or 34%, not a difference of the
    // percentages above.
    const auto auswertung = Auswertung("100-900", "10,20,90", spalten);
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // The year so far adds January to March, 1000 + 1100 + 1200 = 3300. The plan of the year adds
    // the four months that have one, 900 + 3 * 1000 = 3900.
    EXPECT_THAT(
        Text(bericht),
        ElementsAre(
            "Kostenstellenliste", "", ";; ; ;Ist;Plan;Diff.;Ist-Abw;Ist;Ist;Plan",
            ";; ; ;'03.2024;'03.2024; ;'03.2024;'03.2023;'-03.24;'-12.24",
            "10;Fertigung;100;Umsatz;1200;1000;200;20%;800;3300;3900",
            "10;Fertigung;200;Material;600;500;100;20%;0;1500;2000",
            "10;Fertigung;300;Mitarbeiter;8;0;8;***;0;22;0",
            "10;Fertigung;900;Rohertrag;600;500;100;20%;800;1800;1900",
            "20;Vertrieb;100;Umsatz;70;0;70;***;0;180;0", "20;Vertrieb;200;Material;0;0;0;0%;0;0;0",
            "20;Vertrieb;300;Mitarbeiter;0;0;0;0%;0;0;0", "20;Vertrieb;900;Rohertrag;70;0;70;***;0;180;0",
            "90;Werk;100;Umsatz;1270;1000;270;27%;800;3480;3900",
            "90;Werk;200;Material;600;500;100;20%;0;1500;2000", "90;Werk;300;Mitarbeiter;8;0;8;***;0;22;0",
            "90;Werk;900;Rohertrag;670;500;170;34%;800;1980;1900"));
    PtString titel;
    EXPECT_EQ(bericht.GetUeberschrift1(titel), 0);
    EXPECT_EQ(titel, "10 Fertigung"); // the group of the first page

    // One cost centre, without rows that show nothing.
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    bericht.SetKostenstelle(vertrieb.Get());
    bericht.SetNoEmptyLines(true);
    bericht.SetDateAuswertung({2024, 1, 31});
    ASSERT_EQ(bericht.Init(), 0);
    const std::vector<PtString> text = Text(bericht);
    // Four heading lines and two rows. Rows 200 and 300 have nothing for cost centre 20 and are
    // left out of the file.
    ASSERT_EQ(text.size(), 6u);
    EXPECT_EQ(text[4], "20;Vertrieb;100;Umsatz;50;0;50;***;0;50;0");
    EXPECT_EQ(text[5], "20;Vertrieb;900;Rohertrag;50;0;50;***;0;50;0");
}

// A colleague may delete it while the report is open.
TEST_F(Berichte, FailOnceTheirCostCentreOrRowIsDeleted) {
    const auto auswertung = Auswertung("100-900", "10,20", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    const Ref<TKostStelle> lager = Stelle(30);
    bericht.SetKostenstelle(lager.Get());
    // Succeeds although 30 is not among the cost centres of the definition: the one that is set
    // takes their place. So the failure below is due to the deletion alone.
    ASSERT_EQ(bericht.Init(), 0);
    ASSERT_EQ(host.Kreis().DeleteStelle(lager.Get()), 0);
    // The reference held here keeps the object alive, so a valid pointer proves nothing; Init has
    // to find out whether the unit still has the cost centre.
    EXPECT_LT(bericht.Init(), 0);
    EXPECT_EQ(host.log.Texts().back(), "Die Kostenstelle 30 gibt es nicht mehr.");

    TKoAReportDescr kostenarten(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    const auto porto = Zeile(700, TKostZeile::Kostenart);
    // The cost-type list is bound to a row as the other list is to a cost centre, and checks it
    // the same way.
    kostenarten.SetZeile(porto.Get());
    ASSERT_EQ(kostenarten.Init(), 0);
    ASSERT_EQ(host.Kreis().DeleteZeile(porto.Get()), 0);
    EXPECT_LT(kostenarten.Init(), 0);
    EXPECT_EQ(host.log.Texts().back(), "Die Zeile 700 gibt es nicht mehr.");
}

TEST_F(Berichte, TheCostTypeOverviewHasAColumnForEachRow) {
    // The empty column comes first to show that it takes no place in the overview: the eight value
    // columns are two columns times four rows, beginning with Ist.
    const auto spalten =
        Spalten({Spalte(ArtLeer, 0), Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan)});
    const auto auswertung = Auswertung("100-900", "10,20,90", spalten);
    TKoAUebersichtReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Names of rows are cut to eight characters with a point at the end, as in "Mitarbe.", since
    // each heads a narrow column.
    EXPECT_THAT(Text(bericht),
                ElementsAre("Kostenartenübersicht", "", " ; ;Ist; ; ; ;Plan; ; ; ",
                            " ; ;'03.2024; ; ; ;'03.2024; ; ; ",
                            " ; ;'100;'200;'300;'900;'100;'200;'300;'900",
                            " ; ;Umsatz;Material;Mitarbe.;Rohertr.;Umsatz;Material;Mitarbe.;Rohertr.",
                            "10;Fertigung;1200;600;8;600;1000;500;0;500", "20;Vertrieb;70;0;0;70;0;0;0;0",
                            "90;Werk;1270;600;8;670;1000;500;0;500"));

    sSpalte laufend;
    (void)bericht.SetSpalte(laufend);
    laufend.op[0].zeitraum = ZeitLaufendesJahr;
    // One column set this way stands in for those of the definition. The value columns shrink to
    // one for each row, and its period moves from the heads into the second line of the title.
    EXPECT_EQ(bericht.SetSpalte(laufend), 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Kostenartenübersicht", "Ist 01.2024 - 03.2024", " ; ;'100;'200;'300;'900",
                            " ; ;Umsatz;Material;Mitarbe.;Rohertr.", "10;Fertigung;3300;1500;22;1800",
                            "20;Vertrieb;180;0;0;180", "90;Werk;3480;1500;22;1980"));
    // Direction 1 puts the largest first: area 90 with 3480 comes before 3300 and 180.
    EXPECT_EQ(bericht.SortPerCol(0, 1), 0);
    EXPECT_EQ(bericht.Zeilen().front()->nummer, 90u);

    // Read at Init, so the same descriptor switches its layout without being built anew.
    host.settings.Set("mirsamdi.ini", "Kost", "KoAUebSpezial", "1");
    ASSERT_EQ(bericht.Init(), 0); // the members of the first area, and their total
    EXPECT_EQ(bericht.GetRowCount(), 3);
    EXPECT_TRUE(bericht.Zeilen().back()->IsBold());
}

TEST_F(Berichte, ShowWhatTheirUserMaySee) {
    // Cost centre 10 is in the definition but names no user, so Berta may see 20 and 90. Rights
    // are granted before the report is computed.
    LogInBerta({20, 90});
    const auto auswertung = Auswertung("100", "10,20,90", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    TKoAUebersichtReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    std::vector<std::pair<std::uint32_t, double>> gezeigt;
    for (const auto& zeile : bericht.Zeilen()) gezeigt.emplace_back(zeile->nummer, zeile->Zellen()[0].wert);
    EXPECT_THAT(gezeigt,
                ElementsAre(std::pair(20u, 70.0), std::pair(90u, 1270.0))); // an area adds up everybody

    host.settings.Set("mirsamdi.ini", "Kost", "KoAUebSpezial", "1");
    ASSERT_EQ(bericht.Init(), 0); // the members of the area
    gezeigt.clear();
    for (const auto& zeile : bericht.Zeilen()) gezeigt.emplace_back(zeile->nummer, zeile->Zellen()[0].wert);
    // The special layout takes its lines from the members of area 90, another way to reach cost
    // centre 10, and has to leave it out as well.
    EXPECT_THAT(gezeigt, ElementsAre(std::pair(20u, 70.0), std::pair(90u, 1270.0)));

    TKoLiReportDescr liste(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    (void)liste.ReadXMLData();
    Ref<TKostStelle> erste;
    ASSERT_EQ(liste.GetKostenstelle(erste.Out()), 0);
    // With nothing stored, the list starts at the first cost centre its user may see. That is 20,
    // although the definition begins with 10.
    EXPECT_EQ(erste->GetNummer(), 20u);

    host.settings.Set("mirsamdi.ini", "Kost", "KoAUebSpezial", "0");
    // This right lifts the limit by names. The special layout is switched off again first, so the
    // three rows are those of the definition.
    host.users.Grant("Berta", "KOST/Berechtigung für alle Kostenstellen");
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.GetRowCount(), 3); // also cost centre 10, which names nobody
}

TEST_F(Berichte, AreSortedWithinEachCostCentre) {
    const auto auswertung = Auswertung("100-900", "10,90", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Sorts by the first value column and returns the numbers of the lines, heads and the line
    // between the groups (0) included. Direction 0 is ascending, 1 descending.
    const auto nummern = [&](std::int32_t richtung) {
        EXPECT_EQ(bericht.SortPerCol(0, richtung), 0);
        std::vector<std::uint32_t> alle;
        for (const auto& zeile : bericht.Zeilen()) alle.push_back(zeile->nummer);
        return alle;
    };
    // Lines move within their group only. For cost centre 10, rows 200 and 900 both have 600 and
    // keep their order in either direction; for area 90 they differ, 600 and 670, and change
    // places.
    EXPECT_THAT(nummern(0), ElementsAre(10, 300, 200, 900, 100, 0, 90, 300, 200, 900, 100));
    EXPECT_THAT(nummern(1), ElementsAre(10, 100, 200, 900, 300, 0, 90, 100, 900, 200, 300));
    // There is one value column, so index 1 is out of range and is refused.
    EXPECT_EQ(bericht.SortPerCol(1, 1), -2);
}

TEST_F(Berichte, LeaveTheirDefinitionAsItIs) {
    const auto auswertung = Auswertung("100", "10", Spalten({Spalte(ArtWert, Wertart::Plan)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    Ref<TKostSpaltenSchema> spalten;
    Ref<TKostLayoutSchema> zeilen;
    ASSERT_EQ(bericht.GetSpaltenSchema(spalten.Out()), 0);
    ASSERT_EQ(bericht.GetZeilenLayout(zeilen.Out()), 0);
    // The getters give out copies. If they gave out the schemes of the definition, these two
    // changes would show up in it and in other reports that use it.
    spalten->AddSpalte();
    zeilen->AddAll();
    EXPECT_EQ(auswertung->Spalten()->Spalten().size(), 1u);
    // Empty from the start, as the fixture states its rows as intervals; AddAll on the copy must
    // not add entries here.
    EXPECT_TRUE(auswertung->Zeilen()->Eintraege().empty());
}

TEST_F(Berichte, RememberWhatTheyShowedLast) {
    const auto auswertung = Auswertung("100", "10-90", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    Ref<TKostStelle> stelle;
    // Not the first of 10-90, so that the second report can have 20 from the stored settings only
    // and not by default.
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 20), 0);
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    bericht.SetKostenstelle(stelle.Get());
    // Having nothing to read is no error and leaves the chosen cost centre in place, which the
    // write below then stores.
    EXPECT_EQ(bericht.ReadXMLData(), 0); // nothing is stored yet
    ASSERT_EQ(bericht.WriteXMLData(), 0);
    TKoLiReportDescr zweiter(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    EXPECT_EQ(zweiter.ReadXMLData(), 0);
    ASSERT_EQ(zweiter.GetKostenstelle(stelle.Out()), 0);
    EXPECT_EQ(stelle->GetNummer(), 20u);
}

// Reports that a task of the host configures leave the user's settings alone.
TEST_F(Berichte, StoreNothingUnderATask) {
    TKoLiReportDescr liste(host.Kreis(), nullptr, {2024, 3, 31}, 0);
    TKoAReportDescr kostenarten(host.Kreis(), nullptr, {2024, 3, 31}, 0);
    TKoAUebersichtReportDescr uebersicht(host.Kreis(), nullptr, {2024, 3, 31}, 0);
    liste.SetFeinsteuerung("Monatsbericht");
    kostenarten.SetFeinsteuerung("Monatsbericht");
    uebersicht.SetFeinsteuerung("Monatsbericht");
    // The list reports success and the other two refuse with -1. Callers can't tell from the
    // result whether something was stored; the properties below show that nothing was.
    EXPECT_EQ(liste.WriteXMLData(), 0);
    EXPECT_EQ(kostenarten.WriteXMLData(), -1);
    EXPECT_EQ(uebersicht.WriteXMLData(), -1);
    PtString text;
    for (const std::uint32_t art : {1u, 2u, 4u}) {
        EXPECT_EQ(host.Kreis().GetKostKreisProperty(art, text), 0);
        EXPECT_EQ(text, "");
    }
}

// The month-end task has its own definition, whatever the user looked at last.
TEST_F(Berichte, ShowUnderATaskTheDefinitionThatItNames) {
    Speichere(1, {100}, {10}, {Spalte(ArtWert, Wertart::Ist)});
    Speichere(2, {900}, {90}, {Spalte(ArtWert, Wertart::Ist)});
    // Goes through a whole session: read, compute, write, and return the last line. The write
    // belongs to the check: if a run under a task stored its definition, the next run without one
    // would show that instead.
    const auto gezeigt = [&](const char* aufgabe) {
        TKoAUebersichtReportDescr bericht(host.Kreis(), nullptr, {2024, 3, 31}, 0);
        bericht.SetFeinsteuerung(aufgabe);
        EXPECT_EQ(bericht.ReadXMLData(), 0);
        EXPECT_EQ(bericht.Init(), 0);
        (void)bericht.WriteXMLData();
        return Text(bericht).back();
    };
    EXPECT_EQ(gezeigt(""), "10;Fertigung;1200");
    TWorkspace& arbeitsplatz = GetCurrentQZManager()->Arbeitsplatz();
    arbeitsplatz.SetFeinsteuerung("Monatsabschluss", "auswertung", "2");
    // Definition 2 shows row 900 for area 90: 1270 - 600 = 670.
    EXPECT_EQ(gezeigt("Monatsabschluss"), "90;Werk;670");
    EXPECT_EQ(gezeigt("Quartalsabschluss"), "10;Fertigung;1200") << "prescribes nothing";
    EXPECT_EQ(gezeigt(""), "10;Fertigung;1200");
    arbeitsplatz.EndFeinsteuerung();
    // Once the settings of the task are gone, its name prescribes nothing any more and the user's
    // definition is back.
    EXPECT_EQ(gezeigt("Monatsabschluss"), "10;Fertigung;1200");
}

// Plan keys, categories and the settings of the car trade stand where others keep theirs.
TEST_F(Berichte, LeaveTheSettingsOfTheUnitAlone) {
    for (const std::int32_t art : {28, 34, 40}) {
        const auto nummer = static_cast<std::uint32_t>(art);
        // The kind of the report and the number of the property are the same value here, so a
        // write that went through would replace "eigene".
        ASSERT_EQ(host.Kreis().SetKostKreisProperty(nummer, "eigene"), 0);
        TKoLiReportDescr bericht(host.Kreis(), nullptr, {2024, 3, 31}, 0, art);
        EXPECT_EQ(bericht.WriteXMLData(), -1);
        PtString text;
        EXPECT_EQ(host.Kreis().GetKostKreisProperty(nummer, text), 0);
        EXPECT_EQ(text, "eigene");
    }
}

TEST_F(Berichte, BeginWithADefinitionWhereADocumentNamesNone) {
    const QZXMLItem leer("item");
    TKoAUebersichtReportDescr uebersicht(host.Kreis(), nullptr, {2024, 3, 31}, 0);
    TKoLiReportDescr liste(host.Kreis(), nullptr, {2024, 3, 31}, 0, Istwertedokument);
    EXPECT_EQ(uebersicht.FillReportByXML(&leer), -1); // the unit has none
    EXPECT_EQ(liste.FillReportByXML(&leer), -1);
    for (const std::uint32_t nummer : {1u, 2u}) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer, auswertung.Out()), 0);
        // Definition 1 is not meant for cost centre lists, definition 2 is. This makes the list
        // pass over the lower number when it has to choose by itself.
        Aendere(auswertung, [&](TKostAuswertung& neu) { neu.SetRelevantListen(nummer == 2, true); });
    }
    EXPECT_EQ(liste.FillReportByXML(&leer), 0);
    EXPECT_EQ(liste.GetNrAW(), 2u); // the first for cost centres
    Ref<TKostStelle> stelle;
    ASSERT_EQ(liste.GetKostenstelle(stelle.Out()), 0);
    // Without a choice in the document, the list also settles on one cost centre, the first.
    EXPECT_EQ(stelle->GetNummer(), 10u);

    QZXMLItem wunsch("item");
    wunsch.AddItem("auswahl", "0");
    wunsch.AddItem("auswertungsnummer", "1");
    EXPECT_EQ(liste.FillReportByXML(&wunsch), 0);
    // A number named in the document wins, even that of a definition the list would not have
    // picked itself.
    EXPECT_EQ(liste.GetNrAW(), 1u);
    EXPECT_EQ(liste.GetKostenstelle(stelle.Out()), -1); // those of the document
}

TEST_F(Berichte, MarkCommentedCellsOfTheirPlanAlternative) {
    Ref<TKostWJ> wj = Wj();
    TKostKommentare kommentare(host.Kreis(), 10, wj.Get());
    // Months count from 0, so March is 2, and 12 stands for the year as a whole. Actual values
    // have -1 in place of a plan alternative, plans their number, here 0.
    constexpr std::int32_t istwerte = -1, ganzesJahr = 12, maerz = 2;
    ASSERT_EQ(kommentare.SetKommentar("Messe; einmalig", 100, maerz, istwerte), 0);
    ASSERT_EQ(kommentare.SetKommentar("knapp", 200, ganzesJahr, 0), 0);
    const auto auswertung = Auswertung(
        "100,200", "10", Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan, ZeitJahr)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    bericht.SetWithComment(true);
    // Four flags, for two rows with two columns each: Ist and Plan of row 100, then of row 200.
    // Lines without a row, such as the head, are skipped. It reads the cells anew at each call.
    const auto marken = [&] {
        std::vector<bool> gesetzt;
        for (const auto& zeile : bericht.Zeilen())
            if (zeile->zeile)
                for (const auto& zelle : zeile->Zellen()) gesetzt.push_back(zelle.kommentar);
        return gesetzt;
    };
    ASSERT_EQ(bericht.Init(), 0);
    // On screen the comment on the plan is not marked, though it exists; printing brings it in as
    // the fourth flag.
    EXPECT_THAT(marken(), ElementsAre(true, false, false, false));
    bericht.SetPrintMod(vxPrintMod::Print); // with those on plans
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(marken(), ElementsAre(true, false, false, true));
    // The dates follow from the month index plus one: 2 becomes month 3, and 12 becomes month 13,
    // which no calendar date can have, so the year as a whole can't be mistaken for December.
    EXPECT_THAT(bericht.GetReportCommentList(),
                ElementsAre(Zellkommentar{10, {100, {2024, 3, 1}, maerz, istwerte}},
                            Zellkommentar{10, {200, {2024, 13, 1}, ganzesJahr, 0}}));
    // Each value column is followed by one for its comment. The first text contains the separator
    // and is therefore quoted, the second is not.
    EXPECT_THAT(Text(bericht), ElementsAre("Kostenstellenliste", "", ";; ; ;Ist;Notiz;Plan;Notiz",
                                           ";; ; ;'03.2024;;'-12.24;",
                                           "10;Fertigung;100;Umsatz;1200;\"Messe; einmalig\";3900;",
                                           "10;Fertigung;200;Material;600;;2000;knapp"));

    // An empty text removes the comment. The report learns of it through KommentareGeaendert,
    // which renews the marks of cost centre 10 without another Init.
    ASSERT_EQ(kommentare.SetKommentar("", 100, maerz, istwerte), 0);
    bericht.KommentareGeaendert(10);
    EXPECT_THAT(marken(), ElementsAre(false, false, false, true));
}

TEST_F(Berichte, LeadToTheVouchersBehindACell) {
    const TPeriode periode = Wj()->PeriodeOf({2024, 3, 1});
    Ref<TKostBuchungsstapel> stapel;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(stapel.Out(), "März", periode, Kostenrechnung),
              0);
    // Three vouchers for cost centre 10 with a total of 5 - 70 + 30 = -35. They are posted before
    // the report is computed, so its values contain them.
    for (const double betrag : {5.0, -70.0, 30.0}) {
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere({2024, 3, 5});
        eingabe.KostenArt.Aendere("100");
        eingabe.KostenStelle.Aendere("10");
        eingabe.Wertart.Aendere(3);
        eingabe.SetBetrag(betrag);
        Ref<TKostBelegI> beleg;
        // The order matters: get a new voucher, fill it, and post it last, as posting is what
        // brings the amount into the values.
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }
    sSpalte tausend = Spalte(ArtWert, Wertart::Ist);
    tausend.potenz = 3; // the vouchers are shown in full
    // Row 900 stands before 100, so behind the head at index 0 the row with the vouchers has index
    // 2.
    const auto auswertung = Auswertung("900,100", "90", Spalten({tausend, Spalte(ArtWert, Wertart::Plan)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    TKostBelegContainer belege;
    EXPECT_EQ(bericht.GetBelege(*bericht.Zeilen()[2], 0, belege), -1); // for a report on one cost centre
    Ref<TKostStelle> werk;
    ASSERT_EQ(host.Kreis().GetStelle(werk.Out(), 90), 0);
    bericht.SetKostenstelle(werk.Get());
    ASSERT_EQ(bericht.Init(), 0);
    ASSERT_EQ(bericht.GetRowCount(), 3);
    Setze(10, 100, {900, 1000, 1500}, Wertindex::Plan); // after the report was computed
    // The vouchers belong to cost centre 10 but are found from area 90, which has it as a member.
    EXPECT_EQ(bericht.GetBelege(*bericht.Zeilen()[2], 0, belege), 3);
    // 1200 + 70 - 35 = 1235, given in full although the column is in thousands. The vouchers alone
    // would add up to -35.
    EXPECT_EQ(belege.saldo, 1235); // what the cell shows: values were also entered without vouchers
    // The plan is looked up at the time of the call: 1500 as just entered, not the 1000 that Init
    // saw.
    EXPECT_EQ(belege.bezugswert, 1500);
    double groesster = 0;
    EXPECT_EQ(belege.GetList()[0]->GetBetrag(groesster), 0);
    // The first voucher has the largest amount regardless of its sign, so -70 comes before 30.
    EXPECT_EQ(groesster, -70);
    TKostBelegContainer keine;
    // Column 1 holds plan values, for which there are no vouchers to show.
    EXPECT_EQ(bericht.GetBelege(*bericht.Zeilen()[2], 1, keine), -1);
    EXPECT_EQ(bericht.GetBelege(*bericht.Zeilen()[0], 0, keine),
              -1); // a head stands for no rows, not for all

    // The cost-type list has them where it is about one row.
    TKoAReportDescr kostenarten(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(kostenarten.Init(), 0);
    // Without a row set the list covers several, and a line has no single row to find vouchers
    // for. With row 100 set below, the same index gives the three vouchers again.
    EXPECT_EQ(kostenarten.GetBelege(*kostenarten.Zeilen()[1], 0, keine), -1);
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    kostenarten.SetZeile(umsatz.Get());
    ASSERT_EQ(kostenarten.Init(), 0);
    TKostBelegContainer dieselben;
    EXPECT_EQ(kostenarten.GetBelege(*kostenarten.Zeilen()[1], 0, dieselben), 3);
    EXPECT_EQ(dieselben.saldo, 1235);
}

// Fiscal years from July to June, and a short one from then on.
TEST(Wirtschaftsjahr, MayBeginInAnyMonth) {
    KostHost host({2024, 3, 15});
    ASSERT_EQ(host.Project().CreateWj({2022, 7, 1}, {2023, 6, 30}, nullptr, 0, 0, false), 0);
    ASSERT_EQ(host.Project().CreateWj({2023, 7, 1}, {2024, 6, 30}, nullptr, 0, 0, false), 0);
    // Five months only, July to November, so the second quarter of this year lacks its third
    // month.
    ASSERT_EQ(host.Project().CreateWj({2024, 7, 1}, {2024, 11, 30}, nullptr, 0, 0, false), 0);
    TKostKreis& kreis = host.Kreis();
    Ref<TKostZeile> zeile;
    Ref<TKostStelle> stelle;
    ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 100, TKostZeile::Kostenart), 0);
    ASSERT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 10), 0);
    for (const std::int32_t jahr : {0, 1, 2}) {
        Ref<TKostWJ> wj;
        ASSERT_EQ(kreis.GetKostWJ(jahr, wj.Out()), 0);
        TKostWerteContent& werte = *wj->GetWerteContent();
        Ref<TKostWerteKSt> kst;
        ASSERT_EQ(werte.LockQZWerteKSt(10, kst.Out(), false), 0);
        std::vector<double> monate;
        // Each value tells where it comes from: year times 100 plus period. 109 is the ninth
        // period of the middle year, March 2024; 12 is the last of the first year, June 2023.
        for (int i = 1; i <= wj->GetAnzahlPerioden(); ++i) monate.push_back(jahr * 100 + i); // July is 1
        ASSERT_EQ(kst->SetValRange(100, 1, Wertindex::Ist, monate.data(),
                                   static_cast<std::int32_t>(monate.size()), DestBuchung),
                  0);
        // Values are written under a lock: lock, set, save, and unlock last, so that what was set
        // is stored before the lock is given up.
        ASSERT_EQ(werte.SaveQZWerteKSt(10), 0);
        ASSERT_EQ(werte.UnLockQZWerteKSt(kst.Get()), 0);
    }
    // Sums to check by hand: the year so far is 101 to 109 = 945, its mean over nine months 105,
    // the quarter 107 + 108 + 109 = 324, the rest of the year 110 + 111 + 112 = 333. The offset
    // counts in units of the period: 3 quarters on from January to March 2024 is October to
    // December, with 204 + 205 = 409. Nothing follows the last month, and no year covers March
    // 2025, so both give 0.
    const struct {
        std::uint16_t zeitraum, monat;
        std::int16_t offset;
        double wert;
        const char* kopf;
    } faelle[] = {
        {ZeitMonat, MonatAuswertung, 0, 109, "03.2024"},
        {ZeitMonat, MonatAuswertung, -9, 12, "06.2023"},
        {ZeitMonat, MonatErster, 0, 101, "07.2023"},
        {ZeitLaufendesJahr, MonatAuswertung, 0, 945, "-03.24"},
        {ZeitJahr, MonatAuswertung, 0, 1278, "-06.24"},
        {ZeitQuartal, MonatAuswertung, 0, 324, "3.Q 2024"},
        {ZeitQuartal, MonatErster, -1, 33, "4.Q 2023"},
        {ZeitQuartal, MonatAuswertung, 3, 409, "2.Q 2024"}, // October and November
        {ZeitRestjahr, MonatAuswertung, 0, 333, "04.24 -"},
        {ZeitRestjahr, MonatLetzter, 0, 0, "*****"},
        {ZeitMittelwert, MonatAuswertung, 0, 105, "-03.24"},
        {ZeitMonat, MonatAuswertung, 12, 0, "03.2025"},
    };
    const TKostSpaltenCalc calc(kreis, {2024, 3, 31});
    for (const auto& fall : faelle) {
        TKostSpaltenSchema::sSpalte spalte;
        spalte.op[0].zeitraum = fall.zeitraum;
        spalte.op[0].monat = fall.monat;
        spalte.op[0].offset = fall.offset;
        EXPECT_EQ(calc.CalcSpalte(spalte, 0, 100, 10).wert, fall.wert) << fall.kopf;
        // Quarters are numbered within the fiscal year but carry the calendar year: January to
        // March 2024 is "3.Q 2024", April to June 2023 is "4.Q 2023".
        EXPECT_EQ(calc.CalcSpUeb(spalte, -1).zeilen[1], fall.kopf);
    }
}
