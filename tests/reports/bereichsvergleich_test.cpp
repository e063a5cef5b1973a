#include "reports/bereichsvergleich.h"

#include "betrieb.h"

using testing::ElementsAre;

using Bereiche = Betrieb;

TEST_F(Bereiche, AreComparedWithTheirCostCentresRowByRow) {
    Zeile(150, TKostZeile::Text);
    Benenne(Stelle(95, {20}), "Markt");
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
    EXPECT_EQ(bericht.SortPerCol(0, 1), -2);
    // Heads of rows are bold and italic (FK), sums bold with a gap (FA); lines without values are hidden (-).
    bericht.SetNoEmptyLines(true);
    std::vector<std::string> marken;
    for (const auto& zeile : bericht.Zeilen()) {
        std::string& marke = marken.emplace_back();
        if (zeile->IsGruppenkopf()) marke += "G";
        if (zeile->IsBold()) marke += "F";
        if (zeile->IsItalic()) marke += "K";
        if (zeile->IsExtra()) marke += "A";
        if (!zeile->IsGruppenkopf() && zeile->IsHide()) marke += "-";
        if (zeile->IsChangePage()) marke += "=";
    }
    EXPECT_THAT(marken, ElementsAre("G", "FK", "", "", "FA", "FK", "", "-", "FA", "=", "G", "FK", "", "FA",
                                    "FK", "-", "FA"));
}

TEST_F(Bereiche, ShowNoCostCentreThatTheirUserMayNotSee) {
    const auto auswertung = Auswertung("100", "90", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    LogInBerta({20, 90});
    TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    for (const auto& zeile : bericht.Zeilen()) EXPECT_NE(zeile->nummer, 10u);
    EXPECT_EQ(bericht.GetRowCount(), 4); // area, row, cost centre 20 and the sum
}

class BereicheAbJuli : public Berichtstest {
protected:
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
    TBereichsVglReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 8, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Bereichsvergleich", "", ";; ; ;Ist;Ist", ";; ; ;'08.2024;'-08.24",
                            "90;Werk;100;Umsatz;;", "90;Werk;10;Fertigung;1100;2100",
                            "90;Werk;20;Vertrieb;60;110", "90;Werk; ;Bereichssumme;1160;2210"));
}
