// The reports of a small joinery, worked out by hand and compared as a whole. Its fiscal year runs from July
// to June, and the reports are those of February 2025, the eighth month of the second year.
#include "betrieb.h"
#include "reports/abweichungsanalyse.h"
#include "reports/adhocauswertung.h"
#include "reports/berichte.h"
#include "values/kommentare.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;

class Musterbericht : public Berichtstest {
protected:
    // The base class gets 7, the month in which a fiscal year begins, so that the year 2024 runs
    // from July 2024 to June 2025. Sales are posted below 0 and costs above it, which lets the
    // result 9000 be a plain sum: -1000 + 630 = -370 for the workshop in February, shown as 370
    // once its sign is turned. EXPECT_EQ is used since googletest's ASSERT macros can't stand in a
    // constructor.
    Musterbericht()
        : Berichtstest(7) {
        const auto umsatz = Zeile(1000, TKostZeile::Kostenart);
        Benenne(umsatz, "Umsatz");
        Aendere(umsatz, [](TKostArt& art) { art.SetVorzUmkehr(true); }); // posted with a minus
        Benenne(Zeile(4000, TKostZeile::Kostenart), "Material");
        Benenne(Zeile(4100, TKostZeile::Kostenart), "Löhne");
        Kennzahl(4900, "Addition(Z4000,Z4100)");
        Kennzahl(9000, "Addition(Z1000,Z4900)");
        // Recomputed in each column from the totals of both operands instead of being added up
        // over the months: 2520 / 6600 gives 38 for the year to date, where the sum of eight
        // monthly quotas would be about 305.
        Kennzahl(9100, "Prozent(Z4000,Z1000)", "<neurechnen>true</neurechnen>");
        // The quota needs its sign turned as well, since 420 / -1000 gives -42. Kosten adds up
        // positive values and stays as it is.
        const std::tuple<std::int32_t, const char*, bool> kennzahlen[] = {
            {4900, "Kosten", false}, {9000, "Ergebnis", true}, {9100, "Materialquote", true}};
        for (const auto& [nummer, name, umkehr] : kennzahlen) {
            Ref<TKostZeile> zeile;
            // These rows were made by the Kennzahl calls above and are fetched by number to be
            // changed, so both places have to name the same numbers.
            EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
            Aendere(zeile.As<TKostKennZahl>(), [&](TKostKennZahl& kennzahl) {
                kennzahl.SetBezeichnung(name);
                EXPECT_EQ(kennzahl.SetVorzeichenumkehr(umkehr), 0);
            });
        }
        Benenne(Stelle(10), "Werkstatt");
        Benenne(Stelle(20), "Laden");
        // The area has no postings of its own. Its cells are what 10 and 20 come to together, such
        // as 1000 + 60 = 1060 for sales in February.
        Benenne(Stelle(90, {10, 20}), "Betrieb");

        constexpr std::int32_t variabel = 1, fix = 0, vorjahr = 2023, jahr = 2024;
        // 7 * 800 + 1000 = 6600 for the year to date, and 800 + 1000 = 1800 for the third quarter,
        // which begins in January. March to June get no posting.
        Setze(10, 1000, SiebenMal(-800, {-1000}));
        Setze(10, 4000, SiebenMal(300, {420}));
        Setze(10, 4100, SiebenMal(200, {210}), Wertindex::Ist, jahr, fix);
        Setze(20, 1000, SiebenMal(-100, {-60}));
        Setze(20, 4000, SiebenMal(40, {30}));
        // Plans cover all twelve months, so that the year to date takes eight of them, 6400, and
        // the whole year 9600. The shop gets a plan for its sales only; its material has nothing
        // to be measured against, which is what brings up *** in the percent columns.
        Setze(10, 1000, Monate(12, -800), Wertindex::Plan);
        Setze(10, 4000, Monate(12, 350), Wertindex::Plan);
        Setze(10, 4100, Monate(12, 200), Wertindex::Plan, jahr, fix);
        Setze(20, 1000, Monate(12, -80), Wertindex::Plan);
        // The shop is new. What came in after February counts in no column.
        Setze(10, 1000, SiebenMal(-500, {-900, -7000}), Wertindex::Ist, vorjahr, variabel);
        // A total that ran one month too far would show 2999 here instead of 8 * 250 = 2000. The
        // 7000 of sales posted for the same March does count in the last test, in its views of a
        // whole year and of a quarter.
        Setze(10, 4000, SiebenMal(250, {250, 999}), Wertindex::Ist, vorjahr, variabel);
        Setze(10, 4100, SiebenMal(190, {190, 999}), Wertindex::Ist, vorjahr, fix);
    }

    // The reports are drawn up for this day. Month, quarter, year to date and the same month a
    // year ago are all counted from it.
    const PtDate februar{2025, 2, 28};

    // July to January, and the months behind.
    static Monate SiebenMal(double wert, const Monate& danach) {
        // Round brackets matter: in braces the two numbers would be two months. One value in
        // danach reaches to February, two reach to March.
        Monate monate(7, wert);
        monate.insert(monate.end(), danach.begin(), danach.end());
        return monate;
    }

    // Hands out the report before Init has run, so that a test can still set thresholds, the print
    // mode or comments. The tests call Init themselves and check its result. A function that
    // returns a value can't use ASSERT_EQ.
    Ref<TKostFlexReportDescr> Bericht(std::int32_t art, const Ref<TKostAuswertung>& auswertung) {
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(CreateBericht(host.Kreis(), art, auswertung.Get(), februar, 0, bericht.Out()), 0);
        return bericht;
    }
};

// The same cells seen from both sides.
TEST_F(Musterbericht, OfAllCostCentresAndRowsIsRightInEveryCell) {
    // Actual less plan, 1000 - 800 = 200. The title given by hand here, and the one for the
    // percentage below, must turn up in the head line.
    sSpalte abweichung = Spalte(ArtSubtraktion, Wertart::Ist);
    abweichung.titel[0] = "Abw.";
    // A percentage like that of the fourth column, but for the year to date: (6600 - 6400) / 6400
    // is about 3%.
    sSpalte aufgelaufen = Spalte(ArtAbweichung, Wertart::Ist, ZeitLaufendesJahr);
    aufgelaufen.titel[0] = "Abw.%";
    const auto spalten = Spalten({
        Spalte(ArtWert, Wertart::Ist),
        Spalte(ArtWert, Wertart::Plan),
        abweichung,
        Spalte(ArtIstAbweichung, Wertart::Ist),
        Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12),
        Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
        Spalte(ArtWert, Wertart::Plan, ZeitLaufendesJahr),
        aufgelaufen,
        Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr, -12),
        Spalte(ArtWert, Wertart::Plan, ZeitJahr),
        Spalte(ArtWert, Wertart::Ist, ZeitQuartal),
    });
    constexpr const char* stellen[] = {"10;Werkstatt", "20;Laden", "90;Betrieb"};
    // Each string holds the eleven cells of a row for one cost centre, in the order of spalten.
    // The three strings follow the order of stellen, because the loops below use one index for
    // both. Cells are rounded only for show: the area's quota is 42.45 against a plan of 39.77,
    // which reads 42 and 40, yet the difference reads 3 and the deviation 7%. A deviation from a
    // plan of 0 reads ***, unless the actual value is 0 too, which gives 0%.
    const std::pair<const char*, std::array<const char*, 3>> zeilen[] = {
        {"1000;Umsatz",
         {"1000;800;200;25%;900;6600;6400;3%;4400;9600;1800", "60;80;-20;-25%;0;760;640;19%;0;960;160",
          "1060;880;180;20%;900;7360;7040;5%;4400;10560;1960"}},
        {"4000;Material",
         {"420;350;70;20%;250;2520;2800;-10%;2000;4200;720", "30;0;30;***;0;310;0;***;0;0;70",
          "450;350;100;29%;250;2830;2800;1%;2000;4200;790"}},
        {"4100;Löhne",
         {"210;200;10;5%;190;1610;1600;1%;1520;2400;410", "0;0;0;0%;0;0;0;0%;0;0;0",
          "210;200;10;5%;190;1610;1600;1%;1520;2400;410"}},
        {"4900;Kosten",
         {"630;550;80;15%;440;4130;4400;-6%;3520;6600;1130", "30;0;30;***;0;310;0;***;0;0;70",
          "660;550;110;20%;440;4440;4400;1%;3520;6600;1200"}},
        {"9000;Ergebnis",
         {"370;250;120;48%;460;2470;2000;24%;880;3000;670", "30;80;-50;-63%;0;450;640;-30%;0;960;90",
          "400;330;70;21%;460;2920;2640;11%;880;3960;760"}},
        {"9100;Materialquote",
         {"42;44;-2;-4%;28;38;44;-13%;45;44;40", "50;0;50;***;0;41;0;***;0;0;44",
          "42;40;3;7%;28;38;40;-3%;45;40;40"}},
    };
    // The empty second title line, then two head lines that start with four text fields: number
    // and name of the cost centre and of the row. Heads that begin with a digit or a minus get an
    // apostrophe in front.
    const std::vector<PtString> kopf{
        "", ";; ; ;Ist;Plan;Abw.;Ist-Abw;Ist;Ist;Plan;Abw.%;Ist;Plan;Ist",
        ";; ; ;'02.2025;'02.2025; ;'02.2025;'02.2024;'-02.25;'-02.25; ;'-02.24;'-06.25;'3.Q 2025"};
    std::vector<PtString> jeStelle{"Kostenstellenliste"}, jeZeile{"Kostenartenliste"};
    for (auto* const text : {&jeStelle, &jeZeile}) text->insert(text->end(), kopf.begin(), kopf.end());
    // Cost centres outside and rows inside for one list, the other way round for the next. Both
    // take their cells from the same strings, so the two reports can't disagree without one of
    // them failing.
    for (std::size_t i = 0; i < std::size(stellen); ++i)
        for (const auto& [zeile, werte] : zeilen)
            jeStelle.push_back(PtString(stellen[i]) + ";" + zeile + ";" + werte[i]);
    for (const auto& [zeile, werte] : zeilen)
        for (std::size_t i = 0; i < std::size(stellen); ++i)
            jeZeile.push_back(PtString(zeile) + ";" + stellen[i] + ";" + werte[i]);

    const auto auswertung = Auswertung("1000-9100", "10,20,90", spalten);
    for (const auto& [art, text] : {std::pair(Kostenstellenliste, jeStelle), {Kostenartenliste, jeZeile}}) {
        const auto bericht = Bericht(art, auswertung);
        ASSERT_EQ(bericht->Init(), 0);
        EXPECT_EQ(Text(*bericht), text);
    }
}

// A comment on a month, on the year to date, on the same month a year ago, and on the plan of the year.
TEST_F(Musterbericht, BearsTheMarksOfItsYear) {
    // Months count from 0 within the fiscal year, which makes February 7, and 12 stands for the
    // year as a whole.
    constexpr std::int32_t februarImJahr = 7, ganzesJahr = 12, istwerte = -1, plan = 0;
    const struct {
        std::uint32_t kst, zeile;
        std::int32_t jahr, periode, wertart;
        const char* text;
    } kommentare[] = {
        {10, 4000, 2024, februarImJahr, istwerte, "Eiche"},
        {10, 4100, 2024, ganzesJahr, istwerte, "Tarif"},
        {10, 1000, 2023, februarImJahr, istwerte, "Messe"},
        {20, 1000, 2024, ganzesJahr, plan, "knapp"},
    };
    for (const auto& neu : kommentare)
        ASSERT_EQ(TKostKommentare(host.Kreis(), neu.kst, Wj(neu.jahr).Get())
                      .SetKommentar(neu.text, neu.zeile, neu.periode, neu.wertart),
                  0);
    // One column for each of the four comments: Eiche belongs to the month, Tarif to the year to
    // date, Messe to February a year ago and knapp to the plan of the year. Each must mark its own
    // column and no other.
    const auto auswertung = Auswertung(
        "1000-4100", "10,20,90",
        Spalten({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
                 Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12), Spalte(ArtWert, Wertart::Plan, ZeitJahr)}));
    // Each line with a star for a comment; bold ones with an F.
    const struct {
        std::int32_t art;
        // One text for each numbered line, with a mark for each cell. In the overview of rows the
        // nine marks of 10 run column by column: .*. is the month for 1000, 4000 and 4100, ..* the
        // year to date, and *.. February a year ago. The plan isn't among them, so knapp finds no
        // place. The overview of cost centres has one mark each for 10, 20 and 90, for the month
        // alone. The area bears no star, since the comments were made on 10 and 20.
        std::vector<PtString> marken;
    } faelle[] = {
        {Kostenstellenliste,
         {"10 ....", "1000 ..*.", "4000 *...", "4100 .*..", "20 ....", "1000 ...*", "4000 ....", "4100 ....",
          "90 ....", "1000 ....", "4000 ....", "4100 ...."}},
        {Kostenartenliste,
         {"1000 ....", "10 ..*.", "20 ...*", "90F ....", "4000 ....", "10 *...", "20 ....", "90F ....",
          "4100 ....", "10 .*..", "20 ....", "90F ...."}},
        {Kostenartenuebersicht,
         {"10 .*...**..", "20 .........", "90F ........."}}, // three columns of each row
        {Kostenstellenuebersicht, {"1000 ...", "4000 *..", "4100 ..."}},
    };
    for (const auto& fall : faelle) {
        const auto bericht = Bericht(fall.art, auswertung);
        bericht->SetPrintMod(vxPrintMod::Print); // with those on plans
        bericht->SetWithComment(true);
        ASSERT_EQ(bericht->Init(), 0);
        std::vector<PtString> marken;
        for (const auto& zeile : bericht->Zeilen()) {
            if (zeile->nummer == 0) continue;
            // The reference holds only until the next emplace_back, which may move the texts; each
            // round takes a new one.
            PtString& text = marken.emplace_back(PtString(zeile->nummer) + (zeile->IsBold() ? "F " : " "));
            for (const auto& zelle : zeile->Zellen()) text += zelle.kommentar ? "*" : ".";
        }
        EXPECT_EQ(marken, fall.marken);
        if (fall.art == Kostenartenliste) {
            // With comments switched on, each value is followed by a field for its comment, which
            // stays empty if there is none. These are the four lines that have one.
            EXPECT_THAT(Text(*bericht), IsSupersetOf({"1000;Umsatz;10;Werkstatt;1000;;6600;;900;Messe;9600;",
                                                      "1000;Umsatz;20;Laden;60;;760;;0;;960;knapp",
                                                      "4000;Material;10;Werkstatt;420;Eiche;2520;;250;;4200;",
                                                      "4100;Löhne;10;Werkstatt;210;;1610;Tarif;190;;2400;"}));
        }
    }
}

// Cost centres run down and rows across. With a single column, its kind and its months move into
// the second title line. Names over the columns are cut to seven characters and a dot if they are
// longer than eight, so Materialquote is cut and Material isn't.
TEST_F(Musterbericht, OfAllRowsIsRightInEveryCell) {
    Ref<TKostStelle> laden;
    ASSERT_EQ(host.Kreis().GetStelle(laden.Out(), 20), 0);
    // It must come out as one harmless field: the semicolon calls for quotes around it, the quotes
    // inside are doubled, and an apostrophe goes before the equals sign.
    Benenne(laden, "=Laden; \"Mitte\""); // a formula and three fields to a careless spreadsheet
    const auto auswertung =
        Auswertung("1000-9100", "10,20,90", Spalten({Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr)}));
    const auto bericht = Bericht(Kostenartenuebersicht, auswertung);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(Text(*bericht), ElementsAre("Kostenartenübersicht", "Ist 07.2024 - 02.2025",
                                            " ; ;'1000;'4000;'4100;'4900;'9000;'9100",
                                            " ; ;Umsatz;Material;Löhne;Kosten;Ergebnis;Materia.",
                                            "10;Werkstatt;6600;2520;1610;4130;2470;38",
                                            "20;\"'=Laden; \"\"Mitte\"\"\";760;310;0;310;450;41",
                                            "90;Betrieb;7360;2830;1610;4440;2920;38"));
}

TEST_F(Musterbericht, OfAllRowsAndCostCentresIsRightInEveryCell) {
    // Makes a new report for each call, so that a setting changed between two calls, such as the
    // grouping below, is taken into account.
    const auto matrix = [&](const std::vector<sSpalte>& spalten) {
        const auto bericht =
            Bericht(Kostenstellenuebersicht, Auswertung("1000-9100", "10,20,90", Spalten(spalten)));
        EXPECT_EQ(bericht->Init(), 0);
        return Text(*bericht);
    };
    // The area's quota comes from its own sums, 2830 / 7360 = 38, and not from the 38 and 41
    // beside it.
    EXPECT_THAT(matrix({Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr)}),
                ElementsAre("Kostenstellenübersicht", "Ist 07.2024 - 02.2025", " ; ;'10;'20;'90",
                            " ; ;Werksta.;Laden;Betrieb", "1000;Umsatz;6600;760;7360",
                            "4000;Material;2520;310;2830", "4100;Löhne;1610;0;1610",
                            "4900;Kosten;4130;310;4440", "9000;Ergebnis;2470;450;2920",
                            "9100;Materialquote;38;41;38"));
    // The title says which year it is, since the columns don't.
    EXPECT_THAT(matrix({Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr, -12)}),
                ElementsAre("Kostenstellenübersicht", "Ist 07.2023 - 02.2024", " ; ;'10;'20;'90",
                            " ; ;Werksta.;Laden;Betrieb", "1000;Umsatz;4400;0;4400",
                            "4000;Material;2000;0;2000", "4100;Löhne;1520;0;1520", "4900;Kosten;3520;0;3520",
                            "9000;Ergebnis;880;0;880", "9100;Materialquote;45;0;45"));
    // With grouping on, each cost centre shows its columns side by side, its number and name stand
    // over the first of them, and a second pair of head lines names the columns. The second title
    // line is then empty.
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    EXPECT_THAT(matrix({Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan)}),
                ElementsAre("Kostenstellenübersicht", "", " ; ;'10; ;'20; ;'90; ",
                            " ; ;Werksta.; ;Laden; ;Betrieb; ", " ; ;Ist;Plan;Ist;Plan;Ist;Plan",
                            " ; ;'02.2025;'02.2025;'02.2025;'02.2025;'02.2025;'02.2025",
                            "1000;Umsatz;1000;800;60;80;1060;880", "4000;Material;420;350;30;0;450;350",
                            "4100;Löhne;210;200;0;0;210;200", "4900;Kosten;630;550;30;0;660;550",
                            "9000;Ergebnis;370;250;30;80;400;330", "9100;Materialquote;42;44;50;0;42;40"));
}

TEST_F(Musterbericht, OfOneCostCentreShowsHowFarItIsFromItsPlan) {
    const auto mitarbeiter = Zeile(5000, TKostZeile::Statistik);
    Benenne(mitarbeiter, "Mitarbeiter");
    Aendere(mitarbeiter, [](TKostArt& art) { art.SetKumulierungsverbotJahr(true); }); // no sum of months
    // Without a plan the deviation is 4 and its percentage stays empty. The year to date can't be
    // formed, so its actual value reads *** and so do both deviations that depend on it, while the
    // plan still reads 0.
    Setze(10, 5000, SiebenMal(3, {4}), Wertindex::Ist, 2024, 2);
    Benenne(Zeile(6000, TKostZeile::Text), "Zur Kenntnis");
    // It must not turn up among the expected lines, unlike the text row 6000, which appears with
    // its name alone.
    Zeile(7000, TKostZeile::Kostenart); // without values
    // No cost centre is chosen; the report takes 10, as its second title line shows.
    TKostAdHocReportDescr bericht(host.Kreis(), februar, 0);
    bericht.SetVergleichModus(true);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Ad-hoc-Vergleich", "10 Werkstatt", " ; ;Ist;Plan;Abw.;Abw.;Ist;Plan;Abw.;Abw.",
                            " ; ;'02.2025;'02.2025; ;%;'- 02.25;'- 02.25; ;%",
                            "1000;Umsatz;1000;800;200;25,0%;6600;6400;200;3,1%",
                            "4000;Material;420;350;70;20,0%;2520;2800;-280;-10,0%",
                            "4100;Löhne;210;200;10;5,0%;1610;1600;10;0,6%",
                            "4900;Kosten;630;550;80;14,5%;4130;4400;-270;-6,1%",
                            "5000;Mitarbeiter;4;0;4;;***;0;***;***", " ;Zur Kenntnis;;;;;;;;",
                            "9000;Ergebnis;370;250;120;48,0%;2470;2000;470;23,5%",
                            "9100;Materialquote;42;44;-2;-4,0%;38;44;-6;-12,7%"));

    // A loss that became a profit is better, also in percent.
    Setze(10, 4000, Monate(12, 800), Wertindex::Plan);
    // With the plan chosen for comparison there are only the four columns of the month. The
    // planned result is now 800 - 800 - 200 = -200, and the deviation is divided by the size of
    // the plan without its sign: 570 / 200 = 285%. Divided by -200, an improvement would look like
    // a loss.
    bericht.SetVglOptionen({.wertart = Wertart::Plan});
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht), Contains("9000;Ergebnis;370;-200;570;285,0%"));
}

TEST_F(Musterbericht, OfOneCostCentreSetsAnotherOneBesideIt) {
    Ref<TKostStelle> laden;
    ASSERT_EQ(host.Kreis().GetStelle(laden.Out(), 20), 0);
    Aendere(laden, [](TKostStelle& stelle) { stelle.SetKurzBez("Verkaufsraum"); }); // never cut
    TKostAdHocReportDescr bericht(host.Kreis(), februar, 0);
    bericht.SetVergleichModus(true);
    // Both cost centres now stand over their columns, so the second title line is empty.
    // Deviations are measured against the second one, 940 / 60 = 1566,7%, and the percentage stays
    // empty where it has 0, as with Löhne.
    bericht.SetVglKSt(laden.Get());
    bericht.SetVglOptionen({});
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_THAT(Text(bericht),
                ElementsAre("Ad-hoc-Vergleich", "", " ; ;'10;'20; ; ", " ; ;Werkstatt;Verkaufsraum; ; ",
                            " ; ;Ist;Ist;Abw.;Abw.", " ; ;'02.2025;'02.2025; ;%",
                            "1000;Umsatz;1000;60;940;1566,7%", "4000;Material;420;30;390;1300,0%",
                            "4100;Löhne;210;0;210;", "4900;Kosten;630;30;600;2000,0%",
                            "9000;Ergebnis;370;30;340;1133,3%", "9100;Materialquote;42;50;-8;-16,0%"));
}

// Costs above the plan, and sales below it.
TEST_F(Musterbericht, OfDeviationsMarksWhatIsWorseThanThePlan) {
    // February is the last month with postings. March to June are expected to be blank and not 0.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, februar), 0);
    for (const auto& [nummer, schlecht] : {std::pair(4900, 1), {9000, -1}}) { // above the plan, and below it
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        Aendere(zeile.As<TKostKennZahl>(),
                [&](TKostKennZahl& kennzahl) { (void)kennzahl.SetWarnState(schlecht); });
    }
    // No columns are passed: the report brings its own, the total and the twelve months.
    const auto bericht = Bericht(Abweichungsanalyse, Auswertung("1000-9100", "10,20,90", nullptr));
    // SetSchwellen belongs to the derived class, and static_cast checks nothing at run time, so
    // the cast depends on the kind of report asked for above. The first two limits reappear in the
    // title.
    EXPECT_EQ(static_cast<TKostMonateReportDescr&>(*bericht).SetSchwellen(0.5, 8, 10), 0);
    ASSERT_EQ(bericht->Init(), 0);
    EXPECT_THAT(
        Text(*bericht),
        ElementsAre(
            "Abweichungsanalyse", "(Grenzwerte: 0,50% / 8,00%)",
            ";; ; ;Gesamt;Juli;August;Septemb.;Oktober;November;Dezember;Januar;Februar;März;April;Mai;Juni",
            ";; ; ;'2024/25;'2024;'2024;'2024;'2024;'2024;'2024;'2025;'2025;'2025;'2025;'2025;'2025",
            "10;Werkstatt;1000;Umsatz;6600;800;800;800;800;800;800;800;1000;;;;",
            "10;Werkstatt;4000;Material;2520;300;300;300;300;300;300;300;420;;;;",
            "10;Werkstatt;4100;Löhne;1610;200;200;200;200;200;200;200;210;;;;",
            "10;Werkstatt;4900;Kosten;4130;500;500;500;500;500;500;500;630;;;;",
            "10;Werkstatt;9000;Ergebnis;2470;300;300;300;300;300;300;300;370;;;;",
            "10;Werkstatt;9100;Materialquote;38;38;38;38;38;38;38;38;42;;;;",
            "20;Laden;1000;Umsatz;760;100;100;100;100;100;100;100;60;;;;",
            "20;Laden;4000;Material;310;40;40;40;40;40;40;40;30;;;;",
            "20;Laden;4100;Löhne;0;0;0;0;0;0;0;0;0;;;;",
            "20;Laden;4900;Kosten;310;40;40;40;40;40;40;40;30;;;;",
            "20;Laden;9000;Ergebnis;450;60;60;60;60;60;60;60;30;;;;",
            "20;Laden;9100;Materialquote;41;40;40;40;40;40;40;40;50;;;;",
            "90;Betrieb;1000;Umsatz;7360;900;900;900;900;900;900;900;1060;;;;",
            "90;Betrieb;4000;Material;2830;340;340;340;340;340;340;340;450;;;;",
            "90;Betrieb;4100;Löhne;1610;200;200;200;200;200;200;200;210;;;;",
            "90;Betrieb;4900;Kosten;4440;540;540;540;540;540;540;540;660;;;;",
            "90;Betrieb;9000;Ergebnis;2920;360;360;360;360;360;360;360;400;;;;",
            "90;Betrieb;9100;Materialquote;38;38;38;38;38;38;38;38;42;;;;"));
    // The second number grades the total against its plan: 1 for no deviation, 2 and 3 for worse,
    // up to 8% and beyond, 4 and 5 for better in the same way, 0 for the quota, which isn't
    // graded. One mark goes with 2, as for 1610 against 1600, and two marks with a deviation
    // beyond 8%. Months are marked only if their total is worse: the workshop's 420 against 350
    // goes unmarked, because its 2520 stays below 2800, while the area's 450 against 350 gets two
    // marks.
    EXPECT_THAT(
        Geprueft(*bericht),
        ElementsAre(
            "1000 4 6600 800 800 800 800 800 800 800 1000", "4000 5 2520 300 300 300 300 300 300 300 420",
            "4100 2 !1610 200 200 200 200 200 200 200 !210", "4900 4 4130 500 500 500 500 500 500 500 630",
            "9000 5 2470 300 300 300 300 300 300 300 370", "9100 0 38 38 38 38 38 38 38 38 42",
            "1000 5 760 100 100 100 100 100 100 100 60",
            "4000 3 !!310 !!40 !!40 !!40 !!40 !!40 !!40 !!40 !!30", "4100 1 0 0 0 0 0 0 0 0 0",
            "4900 3 !!310 !!40 !!40 !!40 !!40 !!40 !!40 !!40 !!30",
            "9000 3 !!450 !!60 !!60 !!60 !!60 !!60 !!60 !!60 !!30", "9100 0 41 40 40 40 40 40 40 40 50",
            "1000 4 7360 900 900 900 900 900 900 900 1060", "4000 2 !2830 340 340 340 340 340 340 340 !!450",
            "4100 2 !1610 200 200 200 200 200 200 200 !210", "4900 2 !4440 540 540 540 540 540 540 540 !!660",
            "9000 5 2920 360 360 360 360 360 360 360 400", "9100 0 38 38 38 38 38 38 38 38 42"));
}

// Sales of the workshop, in every view.
TEST_F(Musterbericht, OfOneCostCentreCoversMonthsQuartersAndYears) {
    // Limits the report to the row of sales, so that each case has one line of values.
    const auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    schema->FillIntervalleByString("1000");
    const struct {
        // The comparison sets this period beside the one a year earlier. The whole of last year
        // includes March, 3500 + 900 + 7000 = 11400, and so does its third quarter, 500 + 900 +
        // 7000 = 8400.
        Zeitraum zeitraum;
        const char *vergleich, *werte;
        const char *ueberschrift, *monate, *jahre, *folgende; // of the overview, which begins a year earlier
    } faelle[] = {
        {ZeitMonat, "'02.2025;'02.2024", "1000;900;100;11,1%", "Monatswerte", "Februar;März;April",
         "'2024;'2024;'2024", "900;7000;0"},
        {ZeitLaufendesJahr, "'- 02.25;'- 02.24", "6600;4400;2200;50,0%", "aufgelaufene Werte",
         "Februar;März;April", "'2024;'2024;'2024", "4400;11400;11400"},
        {ZeitJahr, "Jahr 2025;Jahr 2024", "6600;11400;-4800;-42,1%", "Jahreswerte", " ; ; ", "'2024;'2025; ",
         "11400;6600;"},
        {ZeitGesamt, "ges. 02.25;ges. 02.24", "6600;4400;2200;50,0%", "Gesamtwerte",
         "Februar;Februar;Februar", "'2024;'2025;'2026", "4400;6600;"},
        {ZeitQuartal, "'3. Qrtl. 25;'3. Qrtl. 24", "1800;8400;-6600;-78,6%", "Quartalswerte",
         "'3. Qrtl.;'4. Qrtl.;'1. Qrtl.", "'2024;'2024;'2024", "8400;0;2400"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.ueberschrift);
        TKostAdHocReportDescr bericht(host.Kreis(), februar, 0);
        bericht.SetZeilenLayout(schema.Get());
        bericht.SetKStOptionen({.zeitraum = fall.zeitraum});
        // The same period on both sides; vorjahr moves the second one back by a year.
        bericht.SetVglOptionen({.zeitraum = fall.zeitraum, .vorjahr = true});
        bericht.SetVergleichModus(true);
        ASSERT_EQ(bericht.Init(), 0);
        EXPECT_THAT(Text(bericht), ElementsAre("Ad-hoc-Vergleich", "10 Werkstatt", " ; ;Ist;Ist;Abw.;Abw.",
                                               " ; ;" + PtString(fall.vergleich) + "; ;%",
                                               "1000;Umsatz;" + PtString(fall.werte)));
        (void)bericht.SetPrintMod(vxPrintMod::ReportFile); // where its headings have room, too
        // Read again without a new Init: a change of the print mode alone must leave the heads as
        // they are. Index 3 is the second head line, after two titles and the first one.
        EXPECT_EQ(Text(bericht)[3], " ; ;" + PtString(fall.vergleich) + "; ;%");
        (void)bericht.SetPrintMod(vxPrintMod::Screen);

        bericht.SetVergleichModus(false);
        bericht.SetPerioden(3);
        // Three periods from February 2024 on, stepping by the unit of the view: months, quarters
        // or years. The quarters give 8400, 0 and 3 * 800 = 2400, the last one already in the next
        // fiscal year. A third year doesn't exist, so its cell is blank instead of 0.
        bericht.SetDateAuswertung({2024, 2, 29});
        ASSERT_EQ(bericht.Init(), 0);
        EXPECT_THAT(Text(bericht),
                    ElementsAre("Ad-hoc-Übersicht", "10 Werkstatt: Ist, " + PtString(fall.ueberschrift),
                                " ; ;" + PtString(fall.monate), " ; ;" + PtString(fall.jahre),
                                "1000;Umsatz;" + PtString(fall.folgende)));
    }
}
