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
