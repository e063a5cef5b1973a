/*
 * Checks what a column of a report shows for a row and a cost centre. A column is described by an
 * sSpalte, mostly made with Spalte(), and TKostSpaltenCalc turns it into a value with a kind, or
 * into heading lines, as of a date that is 31 March 2024 throughout. The stored values come from
 * the Betrieb fixture, with additions by Setze where a test needs its own. Further tests cover the
 * log of the cost centre list, the word lists for columns and the built-in column schemas.
 */
#include "betrieb.h"
#include "cfgsvc/destinations.h"
#include "reports/kostenstellenliste.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

using testing::ElementsAre;

using Spaltenwerte = Betrieb;

TEST_F(Spaltenwerte, FollowTheKindOfTheirColumn) {
    // Row 110: revenues, which are posted with a minus; row 210 is compared with it.
    Aendere(Zeile(110, TKostZeile::Kostenart), [](TKostArt& art) { art.SetVorzUmkehr(true); });
    Aendere(Zeile(210, TKostZeile::Kostenart), [](TKostArt& art) { art.SetVerglZeile(110); });
    // Index 2 is March, the month of the date asked for. Actual 2000 against planned 1600 gives a
    // difference of 400 and a deviation of 400 / 1600 = 25 percent.
    Setze(10, 110, {0, 0, -2000});
    Setze(10, 110, {0, 0, -1600}, Wertindex::Plan);
    // Compared with the revenues of row 110 this is 500 / 2000 = 25 percent. Nothing is planned
    // for 210, so a deviation from its plan cannot be computed.
    Setze(10, 210, {0, 0, 500});
    // For columns that compare with a row or an area named in the column itself, not with the one
    // stored at the row. Zero stands for none.
    const auto mitBezug = [](std::uint16_t art, std::uint32_t zeile, std::uint32_t bereich) {
        sSpalte spalte = Spalte(art, Wertart::Ist);
        spalte.bezugsZeile = zeile;
        spalte.basisBereich = bereich;
        return spalte;
    };
    // Shown in thousands with one decimal, so the 1200 of row 100 becomes 1.2.
    sSpalte tausend = Spalte(ArtWert, Wertart::Ist);
    tausend.potenz = 3;
    tausend.nachkomma = 1;
    // The last argument puts these among the quantities, where 10 of row 210 to 40 of row 110 is
    // again 25 percent.
    Setze(10, 110, {0, 0, 40}, Wertindex::Ist, 2024, 2);
    Setze(10, 210, {0, 0, 10}, Wertindex::Ist, 2024, 2);
    sSpalte mengen = Spalte(ArtZeilenProzent, Wertart::Ist);
    mengen.op[0].betrag = BetragMenge;
    sSpalte planmengen = Spalte(ArtWert, Wertart::Plan); // files say nothing of a second operand
    planmengen.op[0].betrag = BetragMenge;
    struct Fall {
        const char* was;
        sSpalte spalte;
        std::uint32_t zeile;
        double wert;
        std::int32_t art;
    };
    // Value and kind are checked separately, because a zero can be a real amount, an empty cell or
    // something not computable. The average divides row 100 by the employees of row 300: 1200 / 8
    // = 150.
    const Fall faelle[] = {
        {"revenue", Spalte(ArtWert, Wertart::Ist), 110, 2000, Zellwert::Betrag},
        {"in thousands", tausend, 100, 1.2, Zellwert::Betrag},
        {"more revenue than planned", Spalte(ArtIstAbweichung, Wertart::Ist), 110, 25, Zellwert::Prozent},
        {"difference", Spalte(ArtSubtraktion, Wertart::Ist), 110, 400, Zellwert::Betrag},
        {"quotient", Spalte(ArtDivision, Wertart::Ist), 200, 1, Zellwert::Betrag},
        {"percent of the plan", Spalte(ArtProzent, Wertart::Ist), 200, 120, Zellwert::Prozent},
        {"nothing planned", Spalte(ArtAbweichung, Wertart::Ist), 210, 0, Zellwert::NichtBerechenbar},
        {"percent of the revenue", Spalte(ArtZeilenProzent, Wertart::Ist), 210, 25, Zellwert::Prozent},
        {"without comparison row", Spalte(ArtZeilenProzent, Wertart::Ist), 100, -1, Zellwert::Nichts},
        {"percent of row 100", mitBezug(ArtZweiteZeile, 100, 0), 200, 50, Zellwert::Prozent},
        {"for each employee", mitBezug(ArtDurchschnitt, 300, 0), 100, 150, Zellwert::Betrag},
        {"share of the area", mitBezug(ArtGesamtProzent, 0, 90), 100, 94, Zellwert::Prozent},
        {"employees", Spalte(ArtWert, Wertart::Ist), 300, 8, Zellwert::Betrag},
        {"employees where none are planned", Spalte(ArtWert, Wertart::Plan), 300, 0, Zellwert::Betrag},
        {"... among quantities", planmengen, 300, 0, Zellwert::Nichts},
        {"quantity of one for one of the other", mengen, 210, 25, Zellwert::Prozent},
        {"employees, compared with none", mitBezug(ArtZweiteZeile, 100, 0), 300, 0, Zellwert::Betrag},
        {"blank", Spalte(ArtLeer, 0), 100, 0, Zellwert::Nichts},
        {"no such row", Spalte(ArtZeilenProzent, Wertart::Ist), 999, 0, Zellwert::Nichts},
    };
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    for (const Fall& fall : faelle) {
        const Zellwert zelle = calc.CalcSpalte(fall.spalte, 0, fall.zeile, 10);
        EXPECT_EQ(zelle.wert, fall.wert) << fall.was;
        EXPECT_EQ(zelle.art, fall.art) << fall.was;
    }
    // Changed after calc was made and had already answered for this row: the same object must give
    // the new value, not a kept one.
    Setze(10, 210, {0, 0, 800});
    EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist), 0, 210, 10).wert, 800); // at once
}

// Months of the year before count for who asks for them, and for nobody else.
TEST_F(Spaltenwerte, LeaveOthersTheirForecasts) {
    // Actual values count up to the end of March; the forecast begins with April.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    const auto prognose = [&](std::int32_t vormonate) {
        TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
        calc.SetVormonatePrognose(vormonate);
        return calc.CalcSpalte(Spalte(ArtWert, Wertart::LinearerTrend, ZeitJahr), 0, 100, 10).wert;
    };
    // Taken before a calculation with earlier months has run, so that there is something to
    // compare with afterwards.
    const Ergebnis vorher = Frage(100, 10, Wertart::LinearerTrend);
    // Shows that the number of earlier months matters at all; without this the comparison at the
    // end would prove nothing.
    EXPECT_NE(prognose(6), prognose(0));
    (void)prognose(6);
    // The last calculation used six earlier months. An ordinary question must still get its old
    // answer, so the setting may not stick to the cost accounting that both share.
    EXPECT_EQ(Frage(100, 10, Wertart::LinearerTrend), vorher);
}

TEST_F(Spaltenwerte, RunOnOverTheForecastDate) {
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    EXPECT_EQ(Frage(100, 10, Wertart::RollierendNegativ).monate, Monate{1137.93}); // April
    // Kind of value, offset in months from March 2024 and the expected result. The column rounds
    // to whole amounts, so April's 1137.93 appears as 1138.
    const std::tuple<std::int32_t, std::int16_t, double> faelle[] = {
        {0x2013, 0, 1200}, // behind it the forecast begins
        {0x2013, 1, 1138}, // which is its first month
        {0x2013, 2, 0},
        {Wertart::JahressummeIst, 0, 3300}, // April 2023 to March 2024
        {Wertart::JahressummeIst, -1, 2900},
    };
    // The sum of a year ends with the month asked for, so offset -1 moves the whole span back to
    // March 2023 until February 2024.
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    for (const auto& [wertart, offset, wert] : faelle)
        EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, wertart, ZeitMonat, offset), 0, 100, 10).wert, wert)
            << wertart << " " << offset;
}

// For who looks for slow queries.
TEST_F(Spaltenwerte, OfTheCostCentreListCanBeLogged) {
    const auto auswertung = Auswertung("100", "10,20", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    const auto protokoll = CDestinationManager::Get(6) / "KStListe wertec 2024-01.csv";
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.GetRowCount(), 5);
    // The report has run in full with its five rows, so the missing file is due to the setting
    // alone.
    EXPECT_FALSE(std::filesystem::exists(protokoll.Native()));
    host.settings.Set("todebug.ini", "Controlling", "FunctionLog", "1");
    // The report is initialised again, now with the setting on, and must give the same rows as
    // without a log.
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.GetRowCount(), 5);
    EXPECT_TRUE(std::filesystem::exists(protokoll.Native()));

    // It ends with how often rows were computed, which kept answers spare.
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    const auto berechnete = [&](bool neu) {
        // Drops the kept answers of all years when asked to, so that the rows have to be computed
        // again.
        for (const Ref<TKostWJ>& wj : host.Kreis().AlleWJ())
            if (neu) wj->GetWerteContent()->ClearCacheMap();
        calc.BeginFunctionLog("Zelle");
        (void)calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist), 0, 100, 10);
        // The statistics file is read only after this call, which closes the log begun above.
        calc.EndFunctionLog();
        std::ifstream datei((CDestinationManager::Get(6) / "statistic wertec 2024-01.csv").Native());
        std::int32_t teure = 0, billige = 0;
        // Lines that do not begin with "Simple" leave the counters alone, and without any such
        // line the result is 0.
        for (std::string zeile; std::getline(datei, zeile);)
            (void)std::sscanf(zeile.c_str(), "Simple;%d;%d", &teure, &billige);
        return teure + billige;
    };
    EXPECT_GT(berechnete(true), 0);
    // Relies on the call before it, whose answers are still kept; the two must stay in this order.
    EXPECT_EQ(berechnete(false), 0);
}

TEST_F(Spaltenwerte, OfARunningYearMayBeginWithAnyMonth) {
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    const auto monat = [&](std::int16_t offset) {
        return calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist, ZeitMonat, offset), 0, 100, 10).wert;
    };
    // The sum over the running year and its monthly mean; two months are covered, so the mean is
    // divided by 2.
    for (const auto& [zeitraum, teiler] : {std::pair{ZeitLaufendesJahr, 1}, {ZeitMittelwert, 2}}) {
        // The last argument moves the beginning to 1 February. What remains is February and March,
        // the months at offsets -1 and 0.
        const auto frage =
            calc.Bereite(Spalte(ArtWert, Wertart::Ist, zeitraum).op[0], {2024, 3, 31}, 0, {2024, 2, 1});
        double wert = 0;
        EXPECT_EQ(calc.CalcBasicVal(wert, 100, 10, frage), 0);
        // Keeps the comparison below from passing with zero on both sides.
        EXPECT_NE(wert, 0);
        EXPECT_EQ(wert, (monat(-1) + monat(0)) / teiler) << zeitraum;
    }
}

TEST_F(Spaltenwerte, NeedNoRatesForTheUnitsCurrency) {
    // The unit gets a currency of its own and no rate is entered for it here. The list must still
    // come out with all its rows.
    host.Kreis().GetRecord()->m_Waehrung = Key(77);
    const auto auswertung = Auswertung("100", "10,20", Spalten({Spalte(ArtWert, Wertart::Ist)}));
    TKoLiReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.GetRowCount(), 5);
}

TEST_F(Spaltenwerte, OfAnAlternativeNeedTheRightToSeeIt) {
    Alternativplan ausbau;
    ausbau.name = "Ausbau";
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 1), 0);
    // Goes into the alternative only; the 5000 is what tells it from the ordinary plan below.
    Setze(10, 100, {0, 0, 5000}, Wertindex::OfAlternative(1));
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    // The second argument names the alternative. With -1 the one set at the project counts, as the
    // call after SetSimulation shows.
    EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, Wertart::Plan), 1, 100, 10).wert, 5000);
    host.Project().SetSimulation(1); // which a report runs on that names none
    EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, Wertart::Plan), -1, 100, 10).wert, 5000);
    const auto stellen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Stellen, host.Kreis());
    stellen->FillIntervalleByString("10-90");
    // Cost centres are chosen by a limit of 4000 on row 100. The 5000 of the alternative lets 10
    // pass, so the choice follows the alternative set at the project.
    stellen->SetGrenzwert(
        {.zeile = 100, .wertart = 1, .vergleich = 1, .datum = {2024, 3, 31}, .grenze = 4000});
    ASSERT_EQ(stellen->Initialize(Kostenartenuebersicht, PtDate(0), PtDate(0)), 0);
    EXPECT_EQ(stellen->GetListIncl().size(), 2u); // 10, and the area with it
    host.users.LogIn("Berta");
    // Berta was given no right to the alternative, so its plan is not computable for her. Actual
    // values do not belong to an alternative and stay visible even when one is named.
    EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, Wertart::Plan), 1, 100, 10).art, Zellwert::NichtBerechenbar);
    EXPECT_EQ(calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist), 1, 100, 10).wert, 1200);
}

TEST_F(Spaltenwerte, HaveHeadings) {
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    // Writes the number of heading lines and then the four texts, parted by bars.
    const auto kopf = [&](const sSpalte& spalte) {
        const auto ueberschrift = calc.CalcSpUeb(spalte, -1);
        PtString text = ueberschrift.anzahl;
        for (const PtString& zeile : ueberschrift.zeilen) text += "|" + zeile;
        return text;
    };
    sSpalte fix = Spalte(ArtWert, Wertart::Plan, ZeitMittelwert);
    fix.op[0].betrag = BetragFix;
    EXPECT_EQ(kopf(fix), "2|Plan fix p.M.|-03.24||");
    sSpalte breit = Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr);
    breit.nachkomma = 2;
    // The column's own title comes third here, behind the two lines worked out from kind and
    // period.
    breit.titel[0] = "Summe";
    EXPECT_EQ(kopf(breit), "3|Ist|01.24-03.24|Summe|");
    sSpalte eigene = Spalte(ArtWert, Wertart::Ist);
    eigene.titel[0] = "A";
    eigene.stdTitel[1] = "D";
    EXPECT_EQ(kopf(eigene), "4|A|||D");
    EXPECT_EQ(kopf(Spalte(ArtWert, 0x2003)), "2|negProgn|03.2024||");
    EXPECT_EQ(kopf(Spalte(ArtDurchschnitt, Wertart::Ist)), "2|Ist Ø|03.2024||");
    Alternativplan ausbau;
    ausbau.name = "Ausbau des Werks";
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 3), 0);
    sSpalte alternativ = Spalte(ArtWert, Wertart::Plan);
    alternativ.op[0].alternative = 3;
    // The heading has the number of the alternative, not the name it was given.
    EXPECT_EQ(kopf(alternativ), "2|Altern.3 |03.2024||");
}

TEST(Spaltenworte, AnswerByCodePositionAndText) {
    PtString kurz, lang;
    // The same number means different things: GetSpalteIdxPeriode takes a position in the list and
    // GetSpalteBezPeriode a code, so 4 gives two different words.
    EXPECT_EQ(GetSpalteIdxPeriode(4, kurz), 0);
    EXPECT_EQ(kurz, "Mittelw.");
    EXPECT_EQ(GetSpalteBezPeriode(4, kurz), 0);
    EXPECT_EQ(kurz, "Quartal");
    EXPECT_EQ(GetSpalteIdxWertart(3, kurz, lang), 0);
    EXPECT_EQ(kurz, "ZL2 %");
    EXPECT_EQ(GetSpalteBezWertart(3, kurz), 0);
    EXPECT_EQ(kurz, "Ges %");
    // The way back from text to code needs the word exactly as listed; others give -1.
    EXPECT_EQ(GetSpalteConstWertart("+"), 4);
    EXPECT_EQ(GetSpalteConstWertart("Addition"), -1);
    EXPECT_EQ(GetSpalteIdxIPS(13, kurz), 0);
    EXPECT_EQ(kurz, "*RF");
    // Positions run from 0 to 13, one less than the count of 14. The word at 13 can be read by
    // position but not found by its text.
    EXPECT_EQ(GetSpalteIdxIPS(14, kurz), -1);
    EXPECT_EQ(GetSpalteConstIPS("*RF"), -1);
    EXPECT_EQ(GetSpalteAnzahlIPS(), 14);
}

TEST(EingebauteSpalten, StandForMonthsAndComparisons) {
    // The second argument is the number of months. For schema 1000 zero gives no columns at all,
    // while -1 gives twelve.
    const auto anzahl = [](std::uint32_t nummer, std::int32_t monate) {
        return TKostSpaltenSchema(nummer, monate).Spalten().size();
    };
    EXPECT_EQ(anzahl(1000, 0), 0u);
    EXPECT_EQ(anzahl(1000, -1), 12u);
    EXPECT_EQ(anzahl(1100, 12), 13u);
    EXPECT_EQ(anzahl(1101, 6), 11u);
    EXPECT_EQ(anzahl(1102, 12), 19u);
    EXPECT_EQ(anzahl(1105, 12), 14u);
    EXPECT_EQ(anzahl(1200, 12), 12u);
    EXPECT_EQ(anzahl(1201, 12), 9u);
    EXPECT_EQ(TKostSpaltenSchema(1101, 6).Spalten()[5].op[0].offset, 0); // a short year has its own months
    const auto bestand = TKostSpaltenSchema(1105);
    // The first column looks at the month before, and the last is tied to MonatLetzter instead of
    // an ordinary month.
    EXPECT_EQ(bestand.Spalten().front().op[0].offset, -1);
    EXPECT_EQ(bestand.Spalten().back().op[0].monat, MonatLetzter);
}
