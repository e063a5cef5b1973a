/*
 * Checks the report that lists the cost centres of an area under each row and closes them with a
 * sum. A test changes the company of the fixture or builds its own, makes a definition from rows,
 * areas and columns, and hands it to the descriptor with a date. Init then computes the rows that
 * the checks read, so rights and settlements are set up before it.
 */
#include "reports/bereichsvergleich.h"

#include "betrieb.h"

using testing::ElementsAre;

using Bereiche = Betrieb;

// Cost centre 20 belongs to both areas here: its 70 is part of 1200 + 70 = 1270 under 90 and the
// whole sum under 95.
TEST_F(Bereiche, AreComparedWithTheirCostCentresRowByRow) {
    // The definition names row 150 too, but a text row has nothing to compare, and the expected
    // lines hold no block for it.
    Zeile(150, TKostZeile::Text);
    Aendere(Stelle(95, {20}), [](TKostStelle& markt) {
        markt.SetBezeichnung("Markt");
        markt.SetKurzBez("M.");
    });
    const auto auswertung = Auswertung(
        "100,150,300", "10,90,95", Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan)}));
    TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Bereichsvergleich", "", ";; ; ;Ist;Plan", ";; ; ;'03.2024;'03.2024",
                            "90;Werk;100;Umsatz;;", "90;Werk;10;Fertigung;1200;1000",
                            "90;Werk;20;Vertrieb;70;0", "90;Werk; ;Bereichssumme;1270;1000",
                            "90;Werk;300;Mitarbeiter;;", "90;Werk;10;Fertigung;8;0",
                            "90;Werk;20;Vertrieb;0;0", "90;Werk; ;Bereichssumme;8;0", "95;Markt;100;Umsatz;;",
                            "95;Markt;20;Vertrieb;70;0", "95;Markt; ;Bereichssumme;70;0",
                            "95;Markt;300;Mitarbeiter;;", "95;Markt;20;Vertrieb;0;0",
                            "95;Markt; ;Bereichssumme;0;0"));

    PtString titel;
    EXPECT_EQ(bericht.GetUeberschrift1(titel), 0);
    EXPECT_EQ(titel, "90 Werk");
    // The order carries meaning, from head to sum, so sorting is refused with -2 and the sum stays
    // last.
    EXPECT_EQ(bericht.SortPerCol(0, 1), -2);
    EXPECT_EQ(bericht.Zeilen().back()->GetBezeichnung() + bericht.Zeilen().back()->GetKurzBez(),
              "Bereichssumme");
    // Each area has a page of its own, also in a unit whose lists of cost centres have none.
    ASSERT_EQ(host.Kreis().SetChPgAusw(true), 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Works on rows already computed, without another Init. Cost centre 20 has nothing in row 300,
    // so it is marked as hidden in both areas but stays in Zeilen().
    bericht.SetNoEmptyLines(true);
    EXPECT_THAT(Marken(bericht), ElementsAre("G", "FK", "", "", "FA", "FK", "", "-", "FA", "=", "G", "FK", "",
                                             "FA", "FK", "-", "FA"));
}

TEST_F(Bereiche, ShowNoCostCentreThatTheirUserMayNotSee) {
    const auto auswertung = Auswertung("100", "90", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    LogInBerta({20, 90});
    TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // Cost centre 10 names no user, so Berta does not get its line, though its 1200 is still in
    // the sum.
    for (const auto& zeile : bericht.Zeilen()) EXPECT_NE(zeile->nummer, 10u);
    ASSERT_EQ(bericht.GetRowCount(), 4); // area, row, cost centre 20 and the sum
    // Who may see an area sees what it has in all.
    EXPECT_EQ(bericht.Zeilen()[3]->Zellen()[0].wert, 1270);
}

// An area of all that are not settled yet counts a cost centre up to its settlement, and so lists it.
TEST_F(Bereiche, ListWhatTheirSumCounted) {
    constexpr std::int32_t nichtAbgerechnetPer = 6;
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    // Settled as of March: in February cost centre 20 counts, 1100 + 60 = 1160; in March it leaves
    // both list and sum, although it has 70 there.
    Aendere(vertrieb, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 3, 0}); });
    // The function outweighs the member list: only 10 is given, yet 20 is counted in February.
    Aendere(Stelle(95, {10}), [](TKostStelle& offene) { offene.SetTraegerFkt(nichtAbgerechnetPer); });
    const auto auswertung = Auswertung("100", "95", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    const std::pair<PtDate, std::vector<double>> faelle[] = {{{2024, 2, 29}, {1100, 60, 1160}},
                                                             {{2024, 3, 31}, {1200, 1200}}};
    for (const auto& [datum, werte] : faelle) {
        TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), datum, 0);
        ASSERT_EQ(bericht.Init(), 0);
        std::vector<double> gezeigte;
        for (const auto& zeile : bericht.Zeilen())
            if (zeile->HatAdresse()) gezeigte.push_back(zeile->Zellen()[0].wert);
        EXPECT_EQ(gezeigte, werte);
    }
}

class BereicheAbJuli : public Berichtstest {
protected:
    // The fiscal year begins in month 7, so the first value passed to Setze belongs to July.
    BereicheAbJuli()
        : Berichtstest(7) {}
};

TEST_F(BereicheAbJuli, CountTheirFiscalYear) {
    Benenne(Zeile(100, TKostZeile::Kostenart), "Umsatz");
    Benenne(Stelle(10), "Fertigung");
    Benenne(Stelle(20), "Vertrieb");
    Benenne(Stelle(90, {10, 20}), "Werk");
    Setze(10, 100, {1000, 1100, 1200});
    Setze(20, 100, {50, 60, 70});
    const auto auswertung = Auswertung(
        "100", "90",
        Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr)}));
    // August is the second period: the year so far is 1000 + 1100 = 2100, and the 1200 of
    // September stays out.
    TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 8, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Bereichsvergleich", "", ";; ; ;Ist;Ist", ";; ; ;'08.2024;'-08.24",
                            "90;Werk;100;Umsatz;;", "90;Werk;10;Fertigung;1100;2100",
                            "90;Werk;20;Vertrieb;60;110", "90;Werk; ;Bereichssumme;1160;2210"));
}
