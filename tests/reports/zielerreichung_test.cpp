/*
 * Checks a report that sets the forecast of a year against its plan: the factor, the marks for
 * missed targets, the columns for months or quarters, the chart and the settings it stores. A test
 * changes rows and values in the fixture's host, builds the report and calls Init() before it
 * reads lines, text or chart. Where settings change on a report already built, another Init()
 * comes before its lines are read again. Ziele() condenses the lines to short strings, while
 * Text() gives the output with its headings.
 */
#include "reports/zielerreichung.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "reports/prognosevergleich.h"
#include "utilbox/graphlist.h"

using testing::Each;
using testing::ElementsAre;

namespace {

// The first cells of the lines of cost centres: the factor, plan and forecast of the year, and what it has
// come to. "10 2 !1.1 1000 !1100 !1100" has mark 2, and exclamation marks for yellow and red cells.
std::vector<PtString> Ziele(TKostFlexReportDescr& bericht, std::size_t spalten = 4) {
    // Indexed by the top two bits of a cell's status, so these must be 0, 1 or 2.
    constexpr const char* farben[] = {"", "!", "!!"};
    std::vector<PtString> ziele;
    for (const auto& zeile : bericht.Zeilen()) {
        if (!zeile->HatAdresse()) continue;
        // The reference stays valid while the cells are added, as ziele grows only with the next
        // line.
        PtString& text = ziele.emplace_back(PtString(zeile->nummer) + " " +
                                            (zeile->format & TKostKoAPrognoseReportDescr::AlleWarnungen));
        // No line may have fewer than spalten cells. A cell without a value still gives a "-", so
        // that the later ones keep their places.
        for (const auto& zelle : zeile->Zellen().first(spalten))
            text += zelle.HasWert()
                        ? " " + PtString(farben[static_cast<std::uint32_t>(zelle.status) >> 30]) + zelle.wert
                        : PtString(" -");
    }
    return ziele;
}

// Headings and lines of its text file, without titles.
std::vector<PtString> OhneTitel(std::vector<PtString> text) {
    // Needs at least two entries, as the titles are skipped without looking.
    return {text.begin() + 2, text.end()};
}

// Actual values count up to March.
class Ziel : public Betrieb {
protected:
    // EXPECT_EQ, because ASSERT_EQ returns from the function and can't be used in a constructor.
    Ziel() { EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0); }

    // The report hasn't run yet, so a test can still choose its options before it calls Init().
    Ref<TKostKoAPrognoseReportDescr> Neu(const char* zeilen, const char* stellen) {
        return MakeRef<TKostKoAPrognoseReportDescr>(host.Kreis(), Auswertung(zeilen, stellen, nullptr).Get(),
                                                    PtDate(2024, 1, 31), 0);
    }
};

// A company whose year from January ends with August. Actual values count up to May.
class ZielImKurzenJahr : public Berichtstest {
protected:
    ZielImKurzenJahr()
        : Berichtstest(Wirtschaftsjahre{{{2023, 1, 1}, {2023, 8, 31}}, GanzesJahr({2023, 9, 1})}) {
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2023, 5, 31}), 0);
        Kostenarten({100});
        Benenne(Stelle(10), "Fertigung");
        // Actual values up to May come to 1 + 2 + 3 + 4 + 5 = 15, and the plan of June to August
        // adds 60 + 70 + 80, which makes a forecast of 225. The whole plan is 5 x 10 + 210 = 260.
        Setze(10, 100, {1, 2, 3, 4, 5}, Wertindex::Ist, 2023);
        Setze(10, 100, {10, 10, 10, 10, 10, 60, 70, 80}, Wertindex::Plan, 2023);
        // Filed under 2024 and large enough to show at once in the 260 if the report read past
        // August.
        Setze(10, 100, {900, 900, 900}, Wertindex::Plan, 2024);
    }
};

} // namespace

// Of 1,000, whatever the sign under which the row holds it.
TEST_F(Ziel, IsMissedByCostsAboveThePlanAndRevenueBelowIt) {
    Kostenarten({400});
    const auto umgekehrt = Zeile(500, TKostZeile::Kostenart), einnahme = Zeile(600, TKostZeile::Kostenart);
    // Row 500 holds its values with the sign reversed: -800 is shown as 800, and less than planned
    // is a miss, as for the revenue of row 600.
    Aendere(umgekehrt, [](TKostArt& neu) { neu.SetVorzUmkehr(true); });
    Aendere(einnahme, [](TKostArt& neu) { neu.SetErloes(true); });
    // An expected text has the cost centre, its mark, factor, plan, forecast and actual value.
    // 1200 against 1000 is a miss on row 400 but not on 500 or 600, where 800 is one. With a plan
    // of 0 there is no factor, yet costs of 500 are still a miss; 0 against 0 is none.
    const struct {
        std::uint32_t zeile;
        double plan, ist;
        const char* gezeigt;
    } faelle[] = {
        {400, 1000, 1050, "10 0 1.05 1000 1050 1050"},
        {400, 1000, 1200, "10 3 !!1.2 1000 !!1200 !!1200"},
        {400, 1000, 800, "10 0 0.8 1000 800 800"},
        {500, -1000, -800, "10 3 !!0.8 1000 !!800 !!800"},
        {500, -1000, -1200, "10 0 1.2 1000 1200 1200"},
        {600, 1000, 800, "10 3 !!0.8 1000 !!800 !!800"},
        {600, 1000, 1200, "10 0 1.2 1000 1200 1200"},
        {400, 0, 500, "10 3 - 0 !!500 !!500"},
        {400, 0, 0, "10 0 - 0 0 0"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(PtString(fall.zeile) + " " + fall.ist);
        // A case overwrites the values that the one before left on the same row.
        Setze(10, fall.zeile, {fall.plan}, Wertindex::Plan);
        Setze(10, fall.zeile, {fall.ist});
        const auto bericht = Neu(PtString(fall.zeile).Utf8().c_str(), "10");
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_THAT(Ziele(*bericht), ElementsAre(fall.gezeigt));
    }
}

// A loss that grows is no better than planned, and has more than 100 % of it.
TEST_F(Ziel, IsMissedByALossThatGrows) {
    Ref<TKostZeile> rohertrag;
    ASSERT_EQ(host.Kreis().GetZeile(rohertrag.Out(), 900), 0);
    // Row 100 is emptied, and row 200 has its plan of 4000 in April alone. Of its actual values
    // only January is replaced, by 1000; the 500 and 600 of February and March stay, which makes
    // 2100. With April's plan that is 6100, and 6100 / 4000 = 1.525. Row 900 shows these sums with
    // a minus.
    Setze(10, 100, {0, 0, 0, 0}, Wertindex::Plan);
    Setze(10, 100, {0, 0, 0, 0});
    Setze(10, 200, {0, 0, 0, 4000}, Wertindex::Plan);
    Setze(10, 200, {1000});
    for (const auto& [warnung, ziel] :
         {std::pair(-1, "10 3 !!1.53 -4000 !!-6100 !!-2100"), std::pair(0, "10 0 1.53 -4000 -6100 -2100")}) {
        // The same numbers are a miss with a warn state of -1 and none with 0. The setter answers
        // with the state before, which doesn't matter here.
        Aendere(rohertrag.As<TKostKennZahl>(), [&](TKostKennZahl& neu) { (void)neu.SetWarnState(warnung); });
        const auto bericht = Neu("900", "10");
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_THAT(Ziele(*bericht), ElementsAre(ziel));
    }
}

TEST_F(Ziel, HasMonthsOrQuartersAsTheyWereAndAsTheyAreExpected) {
    const auto bericht = Neu("100", "10,20,90");
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(
        Text(*bericht),
        ElementsAre("Zielerreichung (kostenstellenspezifisch 1)", "Umsatz (Grenzwerte: 2,00% / 8,00%)",
                    ";; ; ;Ziel-;Plan;Prognose;Ist; "
                    ";Ist;Ist;Ist;Progn;Progn;Progn;Progn;Progn;Progn;Progn;Progn;Progn",
                    ";; ; ;Faktor;'-12.24;'-12.24;'-03.24; "
                    ";'01.2024;'02.2024;'03.2024;'04.2024;'05.2024;'06.2024;'07.2024;"
                    "'08.2024;'09.2024;'10.2024;'11.2024;'12.2024",
                    "100;Umsatz;10;Fertigung;1,10;3900;4300;3300;;1000;1100;1200;1000;0;0;0;0;0;0;0;0",
                    "100;Umsatz;20;Vertrieb;***;0;180;180;;50;60;70;0;0;0;0;0;0;0;0;0",
                    "100;Umsatz;90;Werk;1,15;3900;4480;3480;;1050;1160;1270;1000;0;0;0;0;0;0;0;0"));
    // The setter answers with the state before, hence 0 and then 1.
    EXPECT_EQ(bericht->SetQuartal(true), 0);
    EXPECT_EQ(bericht->SetQuartal(true), 1);
    EXPECT_EQ(bericht->SetIstPlan(Wertart::NegativePrognose), 0);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(
        Text(*bericht),
        ElementsAre(
            "Zielerreichung (negative Prognose)", "Umsatz (Grenzwerte: 2,00% / 8,00%)",
            ";; ; ;Ziel-;Plan;Prognose; ;Ist;Plan;Ist-Abw; ;Plan;Ist; ;Plan;Progn; ;Plan;Progn; ;Plan;Progn",
            ";; ; ;Faktor;'-12.24;'-12.24; ;'-03.24;'-03.24;'-03.24; ;'1.Q 2024;'1.Q 2024; ;'2.Q 2024;'2.Q "
            "2024; ;"
            "'3.Q 2024;'3.Q 2024; ;'4.Q 2024;'4.Q 2024",
            "100;Umsatz;10;Fertigung;1,14;3900;4438;;3300;2900;14%;;2900;3300;;1000;1138;;0;0;;0;0",
            "100;Umsatz;20;Vertrieb;***;0;180;;180;0;***;;0;180;;0;0;;0;0;;0;0",
            "100;Umsatz;90;Werk;1,18;3900;4618;;3480;2900;20%;;2900;3480;;1000;1138;;0;0;;0;0"));
}

TEST_F(ZielImKurzenJahr, HasTheMonthsOfThatYear) {
    const auto auswertung = Auswertung("100", "10", nullptr);
    // The report's date is in March 2024, yet the columns are the eight months of the year in
    // which the forecast date lies.
    TKostKoAPrognoseReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(OhneTitel(Text(bericht)),
                ElementsAre(";; ; ;Ziel-;Plan;Prognose;Ist; ;Ist;Ist;Ist;Ist;Ist;Progn;Progn;Progn",
                            ";; ; ;Faktor;'-08.23;'-08.23;'-05.23; "
                            ";'01.2023;'02.2023;'03.2023;'04.2023;'05.2023;'06.2023;'07.2023;'08.2023",
                            "100; ;10;Fertigung;0,87;260;225;15;;1;2;3;4;5;60;70;80"));
    (void)bericht.SetQuartal(true);
    ASSERT_EQ(bericht.Init(), 0);
    // The second quarter is part actual, part forecast: 4 + 5 + 60 = 69 against 10 + 10 + 60 = 80.
    // The third has just July and August, 70 + 80, and there is no fourth.
    EXPECT_THAT(
        OhneTitel(Text(bericht)),
        ElementsAre(";; ; ;Ziel-;Plan;Prognose; ;Ist;Plan;Ist-Abw; ;Plan;Ist; ;Plan;Progn; ;Plan;Progn",
                    ";; ; ;Faktor;'-08.23;'-08.23; ;'-05.23;'-05.23;'-05.23; ;'1.Q 2023;'1.Q 2023; ;'2.Q "
                    "2023;'2.Q 2023; ;"
                    "'3.Q 2023;'3.Q 2023",
                    "100; ;10;Fertigung;0,87;260;225;;15;50;-70%;;30;6;;80;69;;150;150"));
}

TEST_F(ZielImKurzenJahr, IsNotMissedBeforeTheFirstMonth) {
    Aendere(Zeile(600, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetErloes(true); });
    Setze(10, 600, {50, 50}, Wertindex::Plan, 2023);
    // Moves the forecast date ahead of the year, so that no month has actual values. The forecast
    // is then the plan itself, 50 + 50, and the factor 1. Measured by its actual value of 0, this
    // revenue would be a miss.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2022, 12, 31}), 0);
    const auto bericht = MakeRef<TKostKoAPrognoseReportDescr>(
        host.Kreis(), Auswertung("600", "10", nullptr).Get(), PtDate(2023, 1, 31), 0);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Ziele(*bericht), ElementsAre("10 0 1 100 100 0"));
}

TEST_F(Ziel, MarksSingleMonthsOnRequest) {
    const auto bericht = Neu("200", "10");
    // Runs Init() on each call, so that the lines are built with the settings made since the last
    // one. Nine cells are four totals, an empty one and the months from January to April.
    const auto zellen = [&] {
        EXPECT_EQ(bericht->Init(), 0);
        return Ziele(*bericht, 9);
    };
    EXPECT_THAT(zellen(), ElementsAre("10 0 1 2000 2000 1500 - 400 500 600 500"));
    (void)bericht->SetMarkMon(true);
    // The year is on plan, 2000 against 2000, and has no mark of its own. The 600 of March alone
    // lifts the mark of the line to 3.
    EXPECT_THAT(zellen(), ElementsAre("10 3 1 2000 2000 1500 - 400 500 !!600 500"));
    // With limits this wide March is no longer far enough off.
    EXPECT_EQ(bericht->SetSchwellen(50, 100, 0), 0);
    EXPECT_THAT(zellen(), ElementsAre("10 0 1 2000 2000 1500 - 400 500 600 500"));
}

TEST_F(Ziel, ForecastsKeyFiguresFromTheirOwnMonthsOnRequest) {
    const auto bericht = Neu("900", "10");
    (void)bericht->SetIstPlan(Wertart::NegativePrognose);
    // Column 2 is the forecast. The kind of value in its query is a set of bits, in which the flag
    // for the key figure's own months is there from the start and goes with SetIsoliert(false).
    const auto gefragt = [&] {
        EXPECT_EQ(bericht->Init(), 0);
        return bericht->AdresseOf(*bericht->Zeilen().back(), 2).spalte->frage[0].wertart;
    };
    EXPECT_EQ(gefragt(), Wertart::NegativePrognose | Wertart::EigeneReiheKennzahl);
    EXPECT_EQ(bericht->SetIsoliert(false), 0);
    EXPECT_EQ(gefragt(), Wertart::NegativePrognose);
}

TEST_F(Ziel, IsChartedByHowFarItIsMissed) {
    // Cost centre 10 has actual values of 400, 500 and 600 against three plans of 500 and comes
    // out even. Cost centre 20 is 20 % over, with 1200 against 1000.
    Setze(10, 200, {500, 500, 500, 500}, Wertindex::Plan);
    Setze(20, 200, {1000}, Wertindex::Plan);
    Setze(20, 200, {1200});
    Aendere(Zeile(310, TKostZeile::Statistik),
            [](TKostArt& zeile) { zeile.SetKumulierungsverbotJahr(true); });
    // 12 against 10 is 20 % over as well, but the row isn't to be added up over the year, and so
    // the chart shows no miss.
    Setze(10, 310, Monate(12, 10), Wertindex::Plan, 2024, 2);
    Setze(10, 310, Monate(3, 12), Wertindex::Ist, 2024, 2);
    const auto gezeichnet = [&](const char* zeilen, const char* stellen) {
        const auto bericht = Neu(zeilen, stellen);
        EXPECT_EQ(bericht->Init(), 0);
        TGraphList grafik;
        bericht->RefreshGraphicList(grafik, GraphTypeInfo::AsReport);
        std::vector<PtString> werte;
        // Points come first and their series second, so the values of one cost centre stand
        // together.
        for (std::int32_t punkt = 0; punkt < grafik.GetPointCount(); ++punkt) {
            for (std::int32_t serie = 0; serie < grafik.GetSeriesCount(); ++serie) {
                double wert = 0;
                PtString name;
                EXPECT_EQ(grafik.GetValue(punkt, serie, wert, name), 0);
                werte.push_back(name + ": " + wert);
            }
        }
        return werte;
    };
    // The three series split the miss at the limits of 2 % and 8 %: of 20 %, 2 lie below the
    // first, 6 between the two and 12 above the second.
    EXPECT_THAT(gezeichnet("200", "10,20"),
                ElementsAre("10 Fertigung: 0", "10 Fertigung: 0", "10 Fertigung: 0", "20 Vertrieb: 2",
                            "20 Vertrieb: 6", "20 Vertrieb: 12"));
    EXPECT_THAT(gezeichnet("310", "10"), Each(PtString("10 Fertigung: 0"))) << "employees don't add up";
}

TEST_F(Ziel, RemembersHowItWasShown) {
    const auto bericht = Neu("100", "10");
    EXPECT_EQ(bericht->SetIstPlan(Wertart::Standardprognose), Status::Failed);
    // Standardprognose itself is refused, the value after it is not. That one goes with the name
    // at index 1, which is why "Vertrieb meldet" is in the title further down. Index 4 is past the
    // last name.
    EXPECT_EQ(bericht->SetIstPlan(Wertart::Standardprognose + 1), 0);
    EXPECT_EQ(bericht->SetKStSpezBez("Vertrieb meldet", 1), 0);
    EXPECT_EQ(bericht->SetKStSpezBez("", 0), 0);
    EXPECT_EQ(bericht->SetKStSpezBez("", 4), Status::Failed);
    EXPECT_EQ(bericht->SetSchwellen(3, 9, 10), 0);
    EXPECT_EQ(bericht->SetQuartal(true), 0);
    ASSERT_EQ(bericht->WriteXMLData(), 0);

    // A second report, which gets the settings from what the first has stored.
    TKostKoAPrognoseReportDescr gelesen(host.Kreis(), nullptr, {2024, 1, 31}, 0);
    ASSERT_EQ(gelesen.ReadXMLData(), 0);
    EXPECT_EQ(gelesen.GetBezeichnung(), "Zielerreichung (Vertrieb meldet)");
    EXPECT_EQ(gelesen.GetWarnschwellen(), (std::array<double, 2>{3, 9}));
    EXPECT_TRUE(gelesen.GetQuartal());
    PtString name;
    // Another kind of report has the same names. Where none was given the default counts from 1,
    // so index 2 gives a 3.
    const TKostPrognoseMixReportDescr flexible(host.Kreis(), nullptr, {2024, 1, 31}, 0);
    EXPECT_EQ(flexible.GetKStSpezBez(name, 1), 0);
    EXPECT_EQ(name, "Vertrieb meldet");
    EXPECT_EQ(flexible.GetKStSpezBez(name, 2), 0);
    EXPECT_EQ(name, "kostenstellenspezifisch 3");

    // A document shows what it asks for.
    QZXMLItem wunsch("Property");
    // The request has one limit and a kind of forecast. The second limit stays at the 9 that was
    // read, while the quarters, read as true, are off because the request doesn't ask for them.
    wunsch.AddItem("istplan", "5");
    wunsch.AddItem("warnprozent1", "4");
    (void)gelesen.FillReportByXML(&wunsch);
    EXPECT_EQ(gelesen.GetBezeichnung(), "Zielerreichung (Trend (linear))");
    EXPECT_EQ(gelesen.GetWarnschwellen(), (std::array<double, 2>{4, 9}));
    EXPECT_FALSE(gelesen.GetQuartal() || gelesen.GetIsoliert());
}
