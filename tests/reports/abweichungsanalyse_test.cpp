#include "reports/abweichungsanalyse.h"

#include "betrieb.h"

using testing::ElementsAre;

using Abweichungen = Betrieb;

TEST_F(Abweichungen, MarkRowsAndTheirMonths) {
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    const auto auswertung = Auswertung("100,200", "10", Spalten({}));
    TKostMonateReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 1, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    const auto& zeilen = bericht.Zeilen();
    ASSERT_EQ(zeilen.size(), 3u);
    std::vector<double> werte;
    for (const auto& zelle : zeilen[1]->Zellen().first(4)) werte.push_back(zelle.wert);
    EXPECT_THAT(werte, ElementsAre(3300, 1000, 1100, 1200));
    EXPECT_EQ(zeilen[1]->format & 0xFFF, 3u); // 3,300 in place of 2,900
    EXPECT_EQ(zeilen[2]->format & 0xFFF, 1u); // 1,500 as planned
}

class AbweichungenAbJuli : public Berichtstest {
protected:
    AbweichungenAbJuli()
        : Berichtstest(7) {}
};

TEST_F(AbweichungenAbJuli, EndWithTheForecastDate) {
    Zeile(300, TKostZeile::Statistik);
    Stelle(10);
    Stelle(20); // without values
    Setze(10, 300, {7, 7, 8, 9}, Wertindex::Ist, 2023, 2);
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 9, 30}), 0);
    const auto auswertung = Auswertung("300", "10,20", Spalten({}));
    TKostMonateReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 1, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    const auto& zeilen = bericht.Zeilen();
    ASSERT_EQ(zeilen.size(), 2u);
    const auto zellen = zeilen[1]->Zellen();
    ASSERT_EQ(zellen.size(), 13u);
    EXPECT_EQ(zellen[3].wert, 8);
    EXPECT_FALSE(zellen[4].HasWert());
    PtString monat, jahr;
    EXPECT_EQ(bericht.GetHeadLine(2, 9, monat), 0);
    EXPECT_EQ(bericht.GetHeadLine(3, 9, jahr), 0);
    EXPECT_EQ(monat + " " + jahr, "Januar 2024");
}
