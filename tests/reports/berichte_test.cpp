#include "betrieb.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"

using testing::ElementsAre;

using Berichte = Betrieb;

TEST_F(Berichte, CostCentreList) {
    const auto spalten = Spalten({
        Spalte(ArtWert, Wertart::Ist),
        Spalte(ArtWert, Wertart::Plan),
        Spalte(ArtSubtraktion, Wertart::Ist),
        Spalte(ArtIstAbweichung, Wertart::Ist),
        Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12),
        Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
        Spalte(ArtWert, Wertart::Plan, ZeitJahr),
    });
    const auto auswertung = Auswertung("100-900", "10,20,90", spalten);
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    for (auto& z : Text(bericht)) printf("%s\n", z.Utf8().c_str());
}

TEST_F(Berichte, CostTypeOverview) {
    const auto spalten = Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan)});
    const auto auswertung = Auswertung("100-900", "10,20,90", spalten);
    TKoAUebersichtReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    for (auto& z : Text(bericht)) printf("%s\n", z.Utf8().c_str());
}
