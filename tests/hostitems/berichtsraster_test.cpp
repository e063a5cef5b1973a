/*
 * Puts text requests to the client's data item and compares the text that comes back with what a
 * document would show. Most tests write settings into the report file with Item or Schreibe, have
 * a report made, and read its headings, lines, colours and counts cell by cell. The item holds on
 * to the report last asked for, and requests such as ControlViewRowCount carry no report name.
 * They therefore speak of whatever an earlier request made, so the order of the calls matters in
 * the tests. Where "-" is expected, Frage got no answer at all, which is not the same as an empty
 * one.
 */
#include "berichtsdatei.h"
#include "hostitems/kddeitem.h"
#include "planning/liquiditaetsreihe.h"

using testing::ElementsAre;
using testing::IsEmpty;

using Berichtsdaten = Berichtsdatei;

namespace {

// PropID=17 is the number under which Item writes its settings, so the two have to stay in step.
constexpr const char* liste = "Kost 1-Kostenstellenliste-PropID=17";
constexpr const char* ergebnis = "<auswahl>0</auswahl><auswertungsnummer>3</auswertungsnummer>";

} // namespace

TEST_F(Berichtsdaten, ShowTheDefinitionThatAnItemNames) {
    Item(ergebnis);
    EXPECT_THAT(Raster(liste), ElementsAre("||Ist|Plan|Ist-Abw", "||03.2024|03.2024|03.2024",
                                           "FKUA;Überschrift|Fertigung|||", "|Umsatz|1.200|1.000|20%",
                                           "|Material|600|500|20%", "F|Rohertrag|600|500|20%",
                                           ";Seitenumbruch||||", "FKUA;Überschrift|Vertrieb|||",
                                           "|Umsatz|70||", "|Material|||0%", "F|Rohertrag|70||"));
    // These requests speak of the report that Raster made just before. It has nine lines, counting
    // the two headings and the page break, so 8 is the last line number and 9 lies behind it. A
    // place without a column, such as "1", gets no answer, whereas a fourth heading that does not
    // exist is answered with an empty text.
    const struct {
        const char* name;
        const char* anfrage;
        const char* antwort;
    } fragen[] = {
        {"ControlViewFixeSpalten", "", "1"},   {"ControlViewColBreite", "0", "18"},
        {"ControlViewColBreite", "1", "8"},    {"ControlViewColAlign", "0", "left"},
        {"ControlViewColAlign", "1", "right"}, {"ControlViewUeberschrift1", "", "10 Fertigung"},
        {"ControlViewColTitle4", "1", ""},     {"ControlGrafRowCount", "", "9"},
        {"ControlGrafRowCol", "1-1", "1.200"}, {"ControlViewRowCol", "9-1", "-"}, // behind the last line
        {"ControlViewRowCol", "1", "-"},       {"ControlViewColFormat", "9-0", "Formatkombination"},
        {"ControlViewColFormat", "1", "-"},    {"ControlViewSchwelle", "", " %"},
        {"CoAnalyseSchwelleMax", "", " %"}, // it never warns
        {"ControlViewIstPlan", "", "-"},
    };
    for (const auto& frage : fragen)
        EXPECT_EQ(Frage(frage.name, frage.anfrage), frage.antwort) << frage.name << " " << frage.anfrage;

    EXPECT_THAT(Raster("Kost 1-Kostenartenübersicht-PropID=17"),
                ElementsAre("||Ist|||Plan|||Ist-Abw||", "||03.2024|||03.2024|||03.2024||",
                            "||100|200|900|100|200|900|100|200|900",
                            "||Umsatz|Material|Rohertr.|Umsatz|Material|Rohertr.|Umsatz|Material|Rohertrag",
                            "|Fertigung|1.200|600|600|1.000|500|500|20%|20%|20%",
                            "|Vertrieb|70||70|||||0%|"));
    // With the cost centres side by side there is room for one value each, and it is the actual
    // one.
    EXPECT_THAT(Raster("Kost 1-Kostenstellenübersicht-PropID=17"),
                ElementsAre("||10|20", "||Fertig.|Vertri.", "|Umsatz|1.200|70", "|Material|600|",
                            "F|Rohertrag|600|70"));

    // This one is turned round: a block for each line of the definition, with the cost centres
    // below it and a page break between blocks.
    EXPECT_THAT(Raster("Kost 1-Kostenartenliste-PropID=17"),
                ElementsAre("||Ist|Plan|Ist-Abw", "||03.2024|03.2024|03.2024", "FKUA;Überschrift|Umsatz|||",
                            "|Fertigung|1.200|1.000|20%", "|Vertrieb|70||", ";Seitenumbruch||||",
                            "FKUA;Überschrift|Material|||", "|Fertigung|600|500|20%", "|Vertrieb|||0%",
                            ";Seitenumbruch||||", "FKUA;Überschrift|Rohertrag|||", "|Fertigung|600|500|20%",
                            "|Vertrieb|70||"));
}

// Each case changes one setting and looks at the month in the heading and at the sales line.
TEST_F(Berichtsdaten, FollowTheSettingsOfTheItem) {
    Alternativplan plan;
    plan.name = "Vorsicht";
    ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
    // The third value is the one for March, the month of the report. Against it the 70 of cost
    // centre 20 gives (70 - 33) / 33, which is 112%.
    Setze(20, 100, {0, 0, 33}, Wertindex::OfAlternative(3));
    const struct {
        const char* was;
        PtString eigenschaften;
        PtString kopf, umsatz; // the second heading, and the last line on sales
    } faelle[] = {
        {"another month", ergebnis + PtString("<datum>29.02.2024</datum>"), "02.2024", "60||"},
        // Documents also show cost centres without values.
        {"a month without values", ergebnis + PtString("<datum>31.12.2024</datum>"), "12.2024", "||0%"},
        {"a plan alternative", ergebnis + PtString("<simulation>3</simulation>"), "03.2024", "70|33|112%"},
        {"the definition, for one cost centre",
         "<auswahl>1</auswahl><auswertungsnummer>3</auswertungsnummer><kst>10</kst>", "03.2024",
         "1.200|1.000|20%"},
        {"the definition, for a range",
         "<auswahl>2</auswahl><auswertungsnummer>3</auswertungsnummer><kstvon>20</kstvon><kstbis>90</kstbis>",
         "03.2024", "1.270|1.000|27%"},
    };
    // Raster starts with ControlViewInit, so no case can see the report of the one before.
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.was);
        Item(fall.eigenschaften);
        const std::vector<PtString> raster = Raster(liste);
        ASSERT_GT(raster.size(), 2u);
        EXPECT_EQ(raster[1], "||" + fall.kopf + "|" + fall.kopf + "|" + fall.kopf);
        // Later matches overwrite earlier ones, so this ends up with the sales line of the last
        // cost centre shown. If there is none it stays empty and the comparison fails.
        PtString umsatz;
        for (const PtString& zeile : raster)
            if (zeile.StartsWith("|Umsatz|")) umsatz = zeile;
        EXPECT_EQ(umsatz, "|Umsatz|" + fall.umsatz);
    }

    // Figures of another month than the user wrote would look as if they were right.
    Item(ergebnis + PtString("<datum>März</datum>"));
    // There are not even headings, although the report of the last case was still there a moment
    // ago. Raster sends this request twice, for ControlViewInit and for the column count, yet the
    // log must hold exactly one message.
    EXPECT_THAT(Raster(liste), IsEmpty());
    EXPECT_THAT(host.log.Texts(), ElementsAre("\"März\" ist kein gültiges Datum."));
}

// The item chooses rows and cost centre as for any report. What it says of the columns counts as a whole.
TEST_F(Berichtsdaten, ShowAnAdHocReportWithoutADefinition) {
    const PtString anfrage = "Kost 1-Ad-Hoc-Auswertung-PropID=17";
    const PtString auswahl =
        "<auswahl>1</auswahl><kst>20</kst><koamodus>2</koamodus><koaliste>100-200</koaliste>";
    // These are the stored settings of the unit, which apply as long as the item says nothing:
    // plan values, compared with the year before.
    ASSERT_EQ(
        host.Kreis().SetKostKreisProperty(
            14,
            "<daten><wertart>1</wertart><vergleich>1<vorjahr>1</vorjahr><zeitraum>0</zeitraum></vergleich>"
            "<kstvon>10</kstvon></daten>"),
        0);
    // Nothing is planned for March 2023, so the whole 1.000 is the difference and there is no
    // percentage.
    Item("");
    EXPECT_THAT(Raster(anfrage),
                ElementsAre("||Plan|Plan|Abw.|Abw.", "||03.2024|03.2023||%", "|Umsatz|1.000||1.000|",
                            "|Material|500||500|", "FA|Rohertrag|500||500|"));
    Item(auswahl + "<wertart>0</wertart><auswertungsmonate>2</auswertungsmonate>");
    EXPECT_THAT(Raster(anfrage), ElementsAre("||März|April", "||2024|2024", "|Umsatz|70|"));
    EXPECT_EQ(Frage("ControlViewUeberschrift1"), "20 Vertrieb: Ist, Monatswerte");
    // Another cost centre than the one that is asked for would look as if it were right.
    Item("<auswahl>1</auswahl><kst>77</kst>");
    EXPECT_EQ(Raster(anfrage).size(), 2u); // headings
}

// The first cell of the first line tells which report was made and for which unit: Fertigung
// belongs to the first unit, Auftrag to the second.
TEST_F(Berichtsdaten, FindTheUnitAndTheReportByTheirNames) {
    Zeile(100, TKostZeile::Kostenart, 1);
    Ref<TKostStelle> traeger;
    // Units count from 0 here and in kostkreisnr, but from 1 in the request, so Kreis(1) is "Kost
    // 2".
    ASSERT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(traeger.Out(), 7), 0);
    Benenne(traeger, "Auftrag");
    // The range 1-99 takes in the cost centres of both units, 7 as well as 10 and 20, so the same
    // settings give lines in either.
    const PtString alles = "<auswahl>1</auswahl><kstmodus>2</kstmodus><kstliste>1-99</kstliste><koa>100</koa>"
                           "<spaltenschema>1000</spaltenschema>";
    // A kostkreisnr that exists wins over the unit in the request, and one that does not, such as
    // 7, leaves the choice to the request. Case does not matter in "KOST", a size in brackets is
    // ignored, and without a unit the first one is taken. Names that mean nothing still lead to a
    // report that begins with a cost centre.
    const struct {
        const char* anfrage;
        const char* eigenschaften;
        const char* ersteZeile; // "-" for a report that there is not yet
    } faelle[] = {
        {"Kost 1-Kostenstellenliste", "", "Fertigung"},
        {"KOST 2-Kostenstellenliste", "", "Auftrag"},
        {"Kost 1-Kostenstellenliste", "<kostkreisnr>1</kostkreisnr>", "Auftrag"},
        {"Kost 2-Kostenstellenliste", "<kostkreisnr>7</kostkreisnr>", "Auftrag"},
        {"-Kostenstellenliste(gross)", "", "Fertigung"},
        {"Kost 1-Kostenartenübersicht(mittel)", "", "Fertigung"},
        {"Kost 1-Was ist das", "", "Fertigung"},
        {"Kost 1-Bereichsvergleich", "", "Fertigung"},
        {"Kost 1-Kategorien KSt-Übersicht", "", "Fertigung"},
        {"Kost 1-", "", "Fertigung"},
        {"Kost 1-Portfolio-Analyse", "", "-"},
        {"Kost 1-KSt-Übersicht", "", "Umsatz"}, // a name with a hyphen
        {"Kost 1-Liquiditätsvorschau", "", "Summe Planeinnahmen"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.anfrage);
        Item(alles + fall.eigenschaften);
        // The "-x" behind the number must not keep the item from being found.
        Frage("ControlViewInit", fall.anfrage + PtString("-PropID=17-x"));
        EXPECT_EQ(Frage("ControlViewRowCol", "0-0"), fall.ersteZeile);
        EXPECT_EQ(Zahl("ControlViewRowCount") > 0, fall.ersteZeile != PtString("-"));
    }
    // As older files have it.
    Schreibe("<Property ID=\"17\"><kostkreisnr>1</kostkreisnr>" + alles + "</Property>");
    // The request says "Kost 1", but the kostkreisnr in this form of the file counts as well and
    // leads to the second unit.
    Frage("ControlViewInit", liste);
    EXPECT_EQ(Frage("ControlViewRowCol", "0-0"), "Auftrag");
}

TEST_F(Berichtsdaten, KeepTheReportThatIsAskedForAgain) {
    // Before a report is asked for, counts are answered with 0 and everything else here with
    // nothing.
    EXPECT_EQ(Frage("ControlViewRowCount"), "0");
    EXPECT_EQ(Frage("ControlGrafRowCount"), "0");
    EXPECT_EQ(Frage("ControlViewFixeSpalten"), "-");
    EXPECT_EQ(Frage("ControlViewRowCol", "0-0"), "-");

    // The pointer itself is compared, since two reports with the same content could not be told
    // apart by their text.
    const auto bericht = [&] { return daten.As<KDDEItem>()->GetBericht(); };
    Item(ergebnis);
    EXPECT_EQ(Frage("ControlViewColCount", liste), "4");
    // Holding the first report keeps its address in use. Otherwise a new one might be put in the
    // same place and the comparison below would mean nothing.
    const auto erster = Ref<TKostFlexReportDescr>::Hold(bericht());
    EXPECT_EQ(Frage("ControlViewColCount", liste), "4");
    EXPECT_EQ(bericht(), erster.Get());
    // ControlViewInit makes a new report even if the request is the same, whereas the column count
    // before it was content with the old one.
    EXPECT_EQ(Frage("ControlViewInit", liste), "-");
    EXPECT_NE(bericht(), erster.Get());

    // Whatever else is asked for gets another one: settings, unit, report or item.
    Alternativplan plan;
    plan.name = "Vorsicht";
    ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
    Setze(10, 100, {0, 0, 77}, Wertindex::OfAlternative(3));
    // RasterOf leaves out ControlViewInit, so a change can only show if the item notices by itself
    // that the settings are different. Creating the alternative alone changes nothing. Once the
    // item names it, the plan is 77 and the difference (1.200 - 77) / 77, or 1.458%. Index 3 is
    // the first line after two headings and the name of the cost centre.
    EXPECT_EQ(RasterOf(liste)[3], "|Umsatz|1.200|1.000|20%");
    Item(ergebnis + PtString("<simulation>3</simulation>"));
    EXPECT_EQ(RasterOf(liste)[3], "|Umsatz|1.200|77|1.458%");
    Item(ergebnis);
    EXPECT_EQ(Frage("ControlViewColCount", "Kost 2-Kostenstellenliste-PropID=17"), "1"); // no definition
    EXPECT_EQ(Frage("ControlViewColCount", "Kost 1-Kostenartenübersicht-PropID=17"), "10");
    EXPECT_EQ(Frage("ControlViewColCount", "Kost 1-Kostenstellenliste-PropID=18"), "4");
    // No columns at all: the report made before must not be shown in place of one that cannot be
    // made.
    EXPECT_EQ(Frage("ControlViewColCount", "Kost 1-Portfolio-Analyse-PropID=17"), "0");

    // A line shows what was posted since.
    Item(ergebnis);
    Frage("ControlViewInit", liste);
    // The value is posted after the report was made, and no ControlViewInit follows. The 5
    // therefore has to come from the books at the time the cell is read.
    Setze(10, 100, {0, 0, 5});
    EXPECT_EQ(Frage("ClearCache"), "ok");
    EXPECT_EQ(Frage("ControlViewRowCol", "1-0"), "Umsatz");
    EXPECT_EQ(Frage("ControlViewRowCol", "1-1"), "5");
}

TEST_F(Berichtsdaten, MakeReportsWithoutAnItem) {
    // The head of the file sets the month: the year of the date and period 2 give the 02.2024 in
    // the headings below.
    Schreibe("<kopf jahr=\"31.12.2024\" periode=\"2\"/>"
             "<velmora-bericht><item PropertyID=\"1\"><Property/></item></velmora-bericht>");
    // Here the settings stand in the request itself, separated by semicolons.
    // ControlViewDirectInit answers with a number under which the report can be asked for later,
    // like an item of the file.
    const PtString auswahl = "-kst=20;koa=100-200;spaltenschema=13";
    const PtString id = Frage("ControlViewDirectInit", "Kost 1-Kostenstellenliste" + auswahl);
    EXPECT_EQ(id, "2"); // 1 is an item of the file
    EXPECT_THAT(RasterOf("Kost 1-Kostenstellenliste-PropID=" + id),
                ElementsAre("||Ist|Plan|Ist-Abw", "||02.2024|02.2024|02.2024", "FKUA;Überschrift|Vertrieb|||",
                            "|Umsatz|60||", "|Material|||0%"));

    EXPECT_EQ(Frage("ControlViewDirectInit", "Kost 1-KSt-Übersicht" + auswahl), "3"); // shows the list, too
    EXPECT_EQ(Frage("ControlViewRowCount"), "3");
    // Going back to number 2 after number 3 was made has to bring its settings back, month
    // included.
    EXPECT_EQ(RasterOf("Kost 1-Kostenstellenliste-PropID=2")[1], "||02.2024|02.2024|02.2024")
        << "still there";
    // Nine lines are those of the whole definition 3, two blocks of four with a page break between
    // them, so koa=100 does not narrow it down.
    EXPECT_EQ(Frage("ControlViewDirectInit", "Kost 1-Kostenstellenliste-koaschema=3;koa=100"), "4");
    EXPECT_EQ(Frage("ControlViewRowCount"), "9");
    EXPECT_EQ(Frage("ControlViewDirectInit", "Kost 1-Liquiditätsvorschau"), "5");
    EXPECT_EQ(Frage("ControlViewRowCount"), "16"); // sums alone
    EXPECT_EQ(Frage("ControlViewDirectInit", "Kost 1-Kostenartenliste-kst=20;koa=100;spaltenschema=13"), "6");
    EXPECT_THAT(RasterOf("Kost 1-Kostenartenliste-PropID=6"),
                ElementsAre("||Ist|Plan|Ist-Abw", "||02.2024|02.2024|02.2024", "FKUA;Überschrift|Umsatz|||",
                            "|Vertrieb|60||"));
}

// The client says which unit it is about. April lacks 1,400 beyond the credit line.
TEST_F(Berichtsdaten, ShowTheLiquidityPreview) {
    // The forecast date at the end of March makes April the first month of the preview.
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    Setze(10, 200, {0, 0, 0, 700, 100}, Wertindex::Plan);
    Liquiditaetsreihe reihe(host.Kreis());
    for (std::int32_t monat = 4; monat <= 12; ++monat)
        ASSERT_EQ(reihe.Set(Liquiditaetsreihe::Kreditlimit, {2024, monat}, 300), 0);
    // The limits have to be stored before the report is asked for.
    ASSERT_EQ(reihe.Speichere(), 0);
    const PtString anfrage = "Kost 2-Liquiditätsvorschau-PropID=17";
    Item("<kostkreisnr>1</kostkreisnr><auswertungsmonate>2</auswertungsmonate><sumplanaus>1</sumplanaus>"
         "<suminvfinanz>0</suminvfinanz><wertart>Planrückschau</wertart>");
    // Planrückschau looks at the plan from January on instead, with the same number of months.
    EXPECT_EQ(Raster(anfrage)[0], "||Jan 2024|Feb 2024");
    EXPECT_EQ(Frage("ControlViewUeberschrift1"), "Startsaldo: 0,00 (Planrückschau)");
    Item("<auswertungsmonate>2</auswertungsmonate><sumplanaus>1</sumplanaus><suminvfinanz>0</suminvfinanz>");
    const std::vector<PtString> raster = Raster(anfrage);
    // The gap adds up from month to month: 1.700 less the limit of 300 leaves 1.400 in April, and
    // another 100 in May makes it 1.500.
    EXPECT_THAT(raster, testing::IsSupersetOf({"||Apr 2024|Mai 2024", "|Material|700|100",
                                               "F|Summe Planausgaben|1.700|100",
                                               "FA|Finanzierungslücke|1.400|1.500"}));
    EXPECT_THAT(raster, testing::Not(testing::Contains("|Tilgung||")));
    // The list from Raster begins with one heading, which the line numbers of the requests do not
    // count, hence the 1 taken off.
    const auto luecke = std::ranges::find(raster, "FA|Finanzierungslücke|1.400|1.500") - raster.begin() - 1;
    EXPECT_EQ(Frage("ControlViewRowColFormat", PtString(static_cast<std::int32_t>(luecke)) + "-1"), "Red");

    // The chart has rows of its own. It shows the limit and the gap as negative amounts with
    // decimals, where the table has plain 1.400. Column 3 lies behind the two months and is
    // answered with an empty text.
    EXPECT_EQ(Frage("ControlGrafRowCount"), "3");
    EXPECT_EQ(Frage("ControlGrafRowCol", "2-0"), "Finanzierungslücke");
    EXPECT_EQ(Frage("ControlGrafRowCol", "1-1"), "-300,00");
    EXPECT_EQ(Frage("ControlGrafRowCol", "2-1"), "-1.400,00");
    EXPECT_EQ(Frage("ControlGrafRowCol", "2-3"), "");
}

TEST_F(Berichtsdaten, ShowWholeYearsOfThePlan) {
    for (const std::int32_t jahr : {2025, 2026}) // not open yet
        ASSERT_EQ(host.Project().CreateWj({jahr, 1, 1}, {jahr, 12, 31}, nullptr, 0, 1, false), 0);
    // The years run from davor before the year of the date to danach after it, as far as they
    // exist: five years back yield 2023 alone. ohneAktuelles drops the middle year only if years
    // remain on exactly one side. With years on both sides, or on neither, it stays. A date that
    // lies in no year counts for nothing, and 2024 is taken.
    const struct {
        std::int32_t davor, danach, ohneAktuelles;
        const char* datum;
        std::vector<std::int32_t> jahre;
    } faelle[] = {
        {0, 0, 0, "", {2024}},           {1, 1, 0, "", {2023, 2024, 2025}},
        {5, 0, 0, "", {2023, 2024}},     {0, 2, 1, "", {2025, 2026}},
        {1, 0, 1, "", {2023}},           {1, 1, 1, "", {2023, 2024, 2025}},
        {0, 0, 1, "", {2024}},           {0, 1, 0, "30.06.2025", {2025, 2026}},
        {0, 1, 1, "30.06.2026", {2026}}, // there is none behind it
        {0, 0, 0, "30.06.2030", {2024}}, // in no year
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(testing::PrintToString(fall.jahre) + fall.datum);
        Item(ergebnis + ("<anzahlvorjahr>" + PtString(fall.davor)) + "</anzahlvorjahr><anzahlplanjahr>" +
             fall.danach + "</anzahlplanjahr><ohneaktjahr>" + fall.ohneAktuelles + "</ohneaktjahr><datum>" +
             fall.datum + "</datum>");
        // RasterOf puts a bar before every cell and the column of names has an empty heading, so
        // the row starts with two bars, one of them from here.
        PtString monate = "|", koepfe = "|";
        for (const std::int32_t jahr : fall.jahre) {
            for (const char* const monat :
                 {"Jan", "Feb", "Mrz", "Apr", "Mai", "Jun", "Jul", "Aug", "Sep", "Okt", "Nov", "Dez"})
                monate += "|" + PtString(monat) + " " + jahr;
            monate += "|Gesamt";
        }
        const std::vector<PtString> raster = Raster("Kost 1-Planung-PropID=17");
        ASSERT_GT(raster.size(), 2u);
        EXPECT_EQ(raster[0], monate);
        // In the cases that begin with 2024 it is the only year, so the line can be compared as a
        // whole: 900 + 3 * 1.000 = 3.900. Index 2 is used because one heading comes first and then
        // the name of the block.
        if (fall.jahre.front() == 2024) {
            EXPECT_EQ(raster[2], "|Umsatz|900|1.000|1.000|1.000|||||||||3.900");
        }
    }
}

// Three financial years of two, two and nine months, the last one reaching into January 2026. Each
// must show just its own months and then its own total.
TEST_F(Berichtsdaten, ShowTheMonthsThatShortYearsHave) {
    const std::pair<PtDate, PtDate> jahre[] = {
        {{2025, 1, 1}, {2025, 2, 28}}, {{2025, 3, 1}, {2025, 4, 30}}, {{2025, 5, 1}, {2026, 1, 31}}};
    for (const auto& [beginn, ende] : jahre)
        ASSERT_EQ(host.Project().CreateWj(beginn, ende, nullptr, 0, 1, false), 0);
    // The values are addressed by consecutive year numbers up to 2027, although the last year ends
    // in January 2026. Two months of 1, 2 and 3 give the totals 2, 4 and 6.
    for (const std::int32_t jahr : {2025, 2026, 2027})
        Setze(10, 100, Monate(2, jahr - 2024), Wertindex::Plan, jahr);
    Item(ergebnis + PtString("<anzahlplanjahr>2</anzahlplanjahr><datum>31.01.2025</datum>"));
    const std::vector<PtString> raster = Raster("Kost 1-Planung-PropID=17");
    ASSERT_GT(raster.size(), 2u);
    EXPECT_EQ(raster[0], "||Jan 2025|Feb 2025|Gesamt|Mrz 2025|Apr 2025|Gesamt|Mai 2025|Jun 2025|Jul 2025|"
                         "Aug 2025|Sep 2025|Okt 2025|Nov 2025|Dez 2025|Jan 2026|Gesamt");
    EXPECT_EQ(raster[2], "|Umsatz|1|1|2|2|2|4|3|3||||||||6");
}

// The headings run on to December, but the values of 2024 stop at March, the month that the
// fixture sets. The total is 1.000 + 1.100 + 1.200 = 3.300, and the year before is summed apart
// from it.
TEST_F(Berichtsdaten, EndActualValuesWithTheMonthOfTheReport) {
    Item(ergebnis + PtString("<anzahlvorjahr>1</anzahlvorjahr>"));
    const std::vector<PtString> raster = Raster("Kost 1-Istwerte-PropID=17");
    ASSERT_GT(raster.size(), 2u);
    EXPECT_EQ(raster[0], "||Jan 2023|Feb 2023|Mrz 2023|Apr 2023|Mai 2023|Jun 2023|Jul 2023|Aug 2023|Sep 2023|"
                         "Okt 2023|Nov 2023|Dez 2023|Gesamt|Jan 2024|Feb 2024|Mrz 2024|Apr 2024|Mai 2024|"
                         "Jun 2024|Jul 2024|Aug 2024|Sep 2024|Okt 2024|Nov 2024|Dez 2024|Gesamt");
    EXPECT_EQ(raster[2], "|Umsatz|||800||||||||||800|1.000|1.100|1.200||||||||||3.300");
}

// Before the other columns there is one for the marks of rows. Key figures have lighter colours.
TEST_F(Berichtsdaten, ColourWhatIsTooFarFromThePlan) {
    Ref<TKostZeile> rohertrag;
    ASSERT_EQ(host.Kreis().GetZeile(rohertrag.Out(), 900), 0);
    Aendere(rohertrag.As<TKostKennZahl>(), [](TKostKennZahl& neu) { (void)neu.SetWarnState(1); });
    // A difference above the first limit is marked yellow and one above the second red. The 20% of
    // March lie between 5 and 25.
    Item(ergebnis + PtString("<warnprozent1>5</warnprozent1><warnprozent2>25</warnprozent2>"));
    const std::vector<PtString> raster = Raster("Kost 1-Abweichungsanalyse-PropID=17");
    EXPECT_THAT(
        raster,
        ElementsAre(
            "|-||Gesamt|Januar|Februar|März|April|Mai|Juni|Juli|August|Septem.|Oktober|Novemb.|Dezemb.",
            "|-||2024|2024|2024|2024|2024|2024|2024|2024|2024|2024|2024|2024|2024",
            "FKUA;Überschrift|-|Fertigung|||||||||||||", "|-|Umsatz|3.300|1.000|1.100|1.200|||||||||",
            "|-|Material|1.500|400|500|600|||||||||", "F|-|Rohertrag|1.800|600|600|600|||||||||",
            ";Seitenumbruch|-||||||||||||||", "FKUA;Überschrift|-|Vertrieb|||||||||||||",
            "|-|Umsatz|180|50|60|70|||||||||", "|-|Material|||||||||||||",
            "F|-|Rohertrag|180|50|60|70|||||||||"));
    // The column of marks shifts everything by one: it and the names are fixed, and values start
    // at column 2.
    EXPECT_EQ(Frage("ControlViewFixeSpalten"), "2");
    EXPECT_EQ(Frage("ControlViewColBreite", "0"), "2");
    EXPECT_EQ(Frage("ControlViewColAlign", "0"), "center");
    EXPECT_EQ(Frage("ControlViewColBreite", "1"), "17");
    EXPECT_EQ(Frage("ControlViewUeberschrift1"), "(Grenzwerte: 5,00% / 25,00%)");
    const std::pair<const char*, std::vector<PtString>> marken[] = {
        {"0", {"-", "-", "-", "-", "-", "-", "-"}},
        {"1", {"2", "-", "Yellow", "Yellow", "Yellow", "Yellow", "-"}},
        {"2", {"1", "-", "-", "-", "-", "-", "-"}},
        {"3", {"3", "-", "LightRed", "LightRed", "LightYellow", "LightYellow", "-"}},
    };
    for (const auto& [zeile, erwartet] : marken) {
        std::vector<PtString> gelesen;
        // With PtString in the middle the + joins texts, which two plain character pointers cannot
        // do.
        for (std::size_t col = 0; col < erwartet.size(); ++col)
            gelesen.push_back(
                Frage("ControlViewRowColFormat", zeile + PtString("-") + static_cast<std::int32_t>(col)));
        EXPECT_EQ(gelesen, erwartet) << zeile;
    }
    // The report of actual values and plan answers with a text here, whereas the cost centre list
    // gave no answer.
    EXPECT_EQ(Frage("ControlViewIstPlan"), " ");
    Item(ergebnis + PtString("<istplan>1</istplan>"));
    (void)Raster("Kost 1-Abweichungsanalyse-PropID=17");
    EXPECT_EQ(Frage("ControlViewIstPlan"), " Plan");
}

// By the code of the forecast that they are preset to, times 100.
TEST_F(Berichtsdaten, MarkWhatIsForecastByAMethodOfItsOwn) {
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    Aendere(umsatz.As<TKostArt>(), [](TKostArt& neu) { neu.SetDefaultPrognose(Wertart::LinearerTrend); });
    Ref<TKostStelle> vertrieb;
    ASSERT_EQ(host.Kreis().GetStelle(vertrieb.Out(), 20), 0);
    Aendere(vertrieb, [](TKostStelle& neu) { neu.SetDefaultPrognose(Wertart::PositivePrognose, 1); });
    // Makes a report and returns the marks of its first four lines. They are in the format of
    // column 0, not in its text, which is the same "-" on each line.
    const auto marken = [&](const char* bericht, const PtString& eigenschaften) {
        Item(ergebnis + eigenschaften);
        Frage("ControlViewInit", PtString("Kost 1-") + bericht + "-PropID=17");
        std::vector<PtString> gelesen;
        for (std::int32_t zeile = 0; zeile < 4; ++zeile) {
            EXPECT_EQ(Frage("ControlViewRowCol", PtString(zeile) + "-0"), "-");
            gelesen.push_back(Frage("ControlViewRowColFormat", PtString(zeile) + "-0"));
        }
        return gelesen;
    };
    EXPECT_THAT(marken("FlexPrognose", ""), ElementsAre("-", "500", "600", "-"));
    // The same lines get other marks than above, and none at all with istplan 3, so the setting
    // has a say in what is marked.
    EXPECT_THAT(marken("Zielerreichung", "<istplan>10</istplan>"), ElementsAre("-", "600", "400", "-"));
    EXPECT_THAT(marken("Zielerreichung", "<istplan>3</istplan>"), ElementsAre("-", "-", "-", "-"));
    // What the plan of a year comes to stands out.
    Frage("ControlViewInit", "Kost 1-Prognose-PropID=17");
    EXPECT_EQ(Frage("ControlViewRowCol", "8-0"), "lfd. Plan");
    // Column 12 is grey and its neighbour 11 is not, so the colour belongs to the single cell and
    // not to the line.
    EXPECT_EQ(Frage("ControlViewRowColFormat", "8-12"), "Grey");
    EXPECT_EQ(Frage("ControlViewRowColFormat", "8-11"), "-");
    // There is a single cost centre.
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    // The count of 0 also shows that the forecast report from before is no longer the current one.
    EXPECT_EQ(Frage("ControlViewInit", "Kost 1-Zielerreichung-PropID=17"), "-");
    EXPECT_EQ(Frage("ControlViewRowCount"), "0");
}

TEST_F(Berichtsdaten, SpeakTheLanguageOfTheFile) {
    EXPECT_EQ(Frage("DtPrognose"), "März 2024");
    EXPECT_EQ(Frage("Kontokorrent"), "-");

    // From here on another item answers. Like the one of the fixture it has to be given the file
    // before it is asked.
    ASSERT_EQ(host.Project().GetInterface({18, 0, 41}, daten.OutObject()), 0);
    daten->SetBericht(&datei);
    Schreibe("<kopf englisch=\"1\"/><Property ID=\"17\">" + PtString(ergebnis) + "</Property>");
    EXPECT_EQ(Frage("DtPrognose"), "March 2024");
    // The names of the months follow the file, while "Gesamt" stays as it is.
    EXPECT_EQ(Raster("Kost 1-Planung-PropID=17")[0],
              "||Jan 2024|Feb 2024|Mar 2024|Apr 2024|May 2024|Jun 2024|Jul 2024|Aug 2024|Sep 2024|Oct 2024|"
              "Nov 2024|Dec 2024|Gesamt");
    // An English file does not change how numbers are written. That takes the language setting of
    // the project, which brings other separators and two decimals.
    EXPECT_EQ(Raster(liste)[3], "|Umsatz|1.200|1.000|20%");
    ASSERT_EQ(host.Project().SetSprachProps(0, true), 0);
    EXPECT_EQ(Raster(liste)[3], "|Umsatz|1,200.00|1,000.00|20.00%");
}

// Without the fixture there are no cost centres, no definition and no report file. A report asked
// for all the same must come out with 0 lines, whatever status the requests return.
TEST(LeererMandant, HasNoReportLines) {
    KostHost host;
    Ref<QZDDEItem> daten;
    ASSERT_EQ(host.Project().GetInterface({18, 0, 41}, daten.OutObject()), 0);
    for (const char* const bericht : {"Kostenstellenliste", "Kostenartenübersicht", "Planung"}) {
        StrmFmt antwort;
        (void)daten->Ask("ControlViewInit", PtString("Kost 1-") + bericht, antwort);
        (void)daten->Ask("ControlViewRowCount", "", antwort);
        EXPECT_EQ(antwort.Text(), "0") << bericht;
    }
}
