/*
 * Feeds small import files to the cost accounting import and checks what each run leaves behind. A
 * typical test names columns and switches with Format, hands the file's text to Lade, then
 * compares the returned status, the counters, the batches, the values read back with Frage and
 * Menge, and the log. A status of 0 means that nothing was refused and -2 that records were, while
 * -3, -4 and -5 turn down the file or its format as a whole. Runs within one test build on each
 * other: batches, values and log entries of earlier runs remain, so the order of the calls matters
 * and expected sums often include older postings.
 */
#include "importfall.h"

#include "autohaus.h"
#include "costcentres/kostcategories.h"
#include "kompakt.h"
#include "modell.h"
#include "planning/artikelplan.h"
#include "rows/kontenbereiche.h"
#include "values/kommentare.h"
#include "values/kontowerte.h"

#include <csignal>
#include <sys/resource.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Matches on a part of the UTF-8 text, for messages whose remainder does not matter to a test,
// such as the record dump behind "In Zeile 1 ".
auto Mit(const char* teil) {
    return testing::Property(&PtString::Utf8, testing::HasSubstr(teil));
}

TEST_F(Import, BooksRecordsIntoABatchForEachMonthAndReportsTheOthers) {
    Format("Kostenart Kostenstelle Betrag DatumBuch Text", {"Ignorerows=1"});
    EXPECT_EQ(Lade("Kostenart;Kostenstelle;Betrag;Datum;Text\r\n"
                   "400;10;1.000,50;05.03.2024;\"Miete; B\xFCro\"\r\n"
                   "400;10;-100;20.03.2024;'Gutschrift\r\n"
                   "\r\n"
                   "999;10;5;20.03.2024;\r\n"
                   "4711000471;10;5;20.03.2024;\r\n"
                   "410;10;5;40.40.2024;\r\n"
                   "410;10;5\r\n"
                   "410;20;12,5;01.04.2024;Letzte (ohne Ende)"),
              -2);
    EXPECT_EQ(zeilen, 8);
    EXPECT_EQ(saetze, 3);
    EXPECT_EQ(fehlerhafte, 4);
    EXPECT_THAT(Stapel(), ElementsAre("Lauf Import 03.2024: 2, 900.5", "Lauf Import 04.2024: 1, 12.5"));
    // The months are listed from January; a list shorter than the year stands for zeros in the
    // remaining ones.
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 0, 900.5}));
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 0, 12.5}));
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre(
            "Eingegebene Nummer 999 konnte nicht als Kostenart gefunden werden.",
            "In Zeile 5 wurde der Datensatz (Kostenart: 999, Kostenstelle: 10, Betrag: 5, DatumBuch: "
            "03.2024, "
            "Text: ) nicht korrekt importiert.",
            "In Zeile 6 wurde der Datensatz (Kostenart: 0, Kostenstelle: 10, Betrag: 5, DatumBuch: 03.2024, "
            "Text: ) nicht importiert.",
            "4711000471 ist keine gültige Zeilennummer. Zeilennummern dürfen maximal 8-stellig und "
            "ausschließlich numerisch sein.",
            "In Zeile 7 wurde der Datensatz (Kostenart: 410, Kostenstelle: 10, Betrag: 5, DatumBuch: , Text: "
            ") nicht importiert.",
            "In Zeile 7 wurde das Buchungsdatum nicht ermittelt.",
            "In Zeile 8 wurde der Datensatz (Kostenart: 0, Kostenstelle: 0, Betrag: 0, DatumBuch: , Text: ) "
            "nicht importiert.",
            "Der Datensatz hat 3 statt 5 Spalten."));

    // Byte FC is read as ü, the quotes around a text go, and so does a lone apostrophe before it.
    // The number behind the text is the day of the month.
    EXPECT_THAT(Belege("Lauf Import 03.2024"), ElementsAre("Miete; Büro 5", "Gutschrift 20"));

    // The batch of the first run has the name.
    EXPECT_EQ(Lade("\n410;20;1;01.04.2024;"), -2);
    // The April batch already exists under this run's name, so the record is refused and April
    // stays at 12.5 instead of becoming 13.5. The line break at the start of the text is the one
    // line that Ignorerows=1 skips.
    EXPECT_EQ(saetze, 0);
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 0, 12.5}));
}

// One month per spelling shows which ones pass. A trailing minus gives -12.5, a currency sign or
// code behind the number is accepted, and a dash before € is zero rather than an error. Refused
// are 1234.56 (decimal point), abc, and 500,00 H, so May to July stay at zero.
TEST_F(Import, TakesAmountsOnlyInTheFormThatTheFormatNames) {
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(Lade("410;10;1.234,56;01.01.2024\n"
                   "410;10;12,50-;01.02.2024\n"
                   "410;10;5,00 €;01.03.2024\n"
                   "410;10;-   €;01.04.2024\n"
                   "410;10;1234.56;01.05.2024\n"
                   "410;10;abc;01.06.2024\n"
                   "410;10;500,00 H;01.07.2024\n"
                   "410;10;7,00 EUR;01.08.2024\n"),
              -2);
    EXPECT_EQ(fehlerhafte, 3);
    EXPECT_EQ(Frage(410, 10).monate, Monate({1234.56, -12.5, 5, 0, 0, 0, 0, 7}));
    EXPECT_THAT(host.log.Texts(), Contains("\"1234.56\" ist kein Betrag der Form 1.234,56."));

    // Quantities are read more freely than amounts: 1.500 is 1500, as the dot separates thousands,
    // but 12.5 is twelve and a half, and a unit such as Stk may follow. A blank between the digits
    // is still refused, so 1500 in January survives the second file.
    Format("Kostenart Kostenstelle Menge DatumBuch");
    EXPECT_EQ(Lade("900;10;1.500;01.01.2024\n900;10;12.5;01.02.2024\n900;10;7 Stk;01.03.2024\n"), 0);
    EXPECT_EQ(Lade("900;10;1 500;01.01.2024\n900;10;abc;01.02.2024\n"), -2);
    EXPECT_EQ(fehlerhafte, 2);
    EXPECT_EQ(Menge(900, 10), Monate({1500, 12.5, 7}));
    EXPECT_EQ(host.log.Texts().back(), "\"abc\" ist keine Menge der Form 1.234,56.");
}

// 400 nines are beyond the range of a double, and 2000000000000 is a number that a double holds
// but the import still refuses. Both have to fail as amount, as quantity, with either sign, and in
// the plan as well as in postings. The string elf supplies the eleven months that Betrag12 expects
// behind the first.
TEST_F(Import, RefusesAmountsThatLoseTheirCentsWhereverTheyGo) {
    const std::string lang(400, '9'), kurz = "2000000000000", elf = ";0;0;0;0;0;0;0;0;0;0;0";
    Format("Kostenart Kostenstelle Betrag Menge DatumBuch");
    EXPECT_EQ(Lade("410;10;" + lang + ";0;05.03.2024\n410;10;-" + kurz + ";0;05.03.2024\n900;10;0;" + lang +
                   ";05.03.2024\n"),
              -2);
    EXPECT_EQ(fehlerhafte, 3);
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    // The second argument selects the target: -1, the default, posts actual values, 0 writes the
    // plan, and a higher number writes that alternative plan. The date gives the year for records
    // that have no date of their own.
    EXPECT_EQ(Lade("410;10;" + lang + elf + "\n900;10;" + kurz + elf + "\n", 0, {2024, 1, 1}), -2);
    EXPECT_EQ(fehlerhafte, 2);
    EXPECT_EQ(host.log.Texts().back(), "Der Wert ist zu groß.");
    // The limit applies after scaling: 2000000000000 times 0.01 is 2e10, which is accepted though
    // the same figure was refused without the factor.
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES", "ScaleBetrag=0.01"});
    EXPECT_EQ(Lade("410;10;" + kurz + elf + "\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, Monate({2e10}));
}

// Days that a month does not have are moved into it if they are at most 31: 31.02.2024 becomes the
// 29th and day 00 the 1st. A 32nd day or a 13th month is refused. Records one to three therefore
// add up to 1 + 2 + 4 = 7 in February. A document date of 00.00.0000 counts as empty.
TEST_F(Import, TakesDatesAndTextsAsOtherProgramsWriteThem) {
    Format("Kostenart Kostenstelle Betrag DatumBuch DatumBeleg Text");
    EXPECT_EQ(Lade("410;10;1;31.02.2024;;\"1\"\" Rohr\"\n"
                   "410;10;2;00.02.2024;00.00.0000;O'Neill \"\"Süd\n"
                   "410;10;4;05.02.2024;31.02.2024;'0815\n"
                   "410;10;8;32.01.2024;;\n"
                   "410;10;16;05.02.2024;05.13.2024;\n"),
              -2);
    EXPECT_EQ(fehlerhafte, 2);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 7}));
    // The day shown is that of DatumBeleg where the record has one, otherwise that of DatumBuch:
    // the third record is posted on the 5th but shows 29. Doubled quotes become one only inside a
    // quoted text, so those of the second record, which has no quotes around it, stay doubled.
    EXPECT_THAT(Belege("Lauf Import 02.2024"), ElementsAre("1\" Rohr 29", "O'Neill \"\"Süd 1", "0815 29"));
    EXPECT_EQ(host.log.Texts().back(), "\"05.13.2024\" ist kein Datum der Form dd.mm.yyyy.");
}

// Many programs write no quotes at all.
TEST_F(Import, KeepsColumnsApartWhoseTextsHaveInches) {
    Format("Kostenart Kostenstelle DatumBuch BelegNummer Text Betrag Menge");
    EXPECT_EQ(Lade("410;10;05.03.2024;Rohr 3/4\";Bogen 1/2\";100;3\n"
                   "410;10;05.03.2024;R1; \"Rohr; 1\"\"\";20;4\n"),
              0);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 120}));
    EXPECT_EQ(Menge(410, 10), Monate({0, 0, 7}));
}

// The second line has 13 separators and thus the full 14 columns, all empty. It has to count as
// blank, not as a record without a cost type, or the status would be -2.
TEST_F(Import, EndsBeforeTheEmptyLinesOfASpreadsheet) {
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    EXPECT_EQ(Lade("410;10;1;1;1;1;1;1;1;1;1;1;1;1\n;;;;;;;;;;;;;\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, Monate(12, 1));
}

// A run that posts nothing must not use up its batch name, otherwise the corrected file could not
// be imported as "Lauf" again. The second run also shows that a month whose records were all
// refused gets no batch: April is not in the list.
TEST_F(Import, TakesAFileAgainOfWhichNothingWasTaken) {
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(Lade("999;10;5;05.03.2024\n410;99;5;05.04.2024\n"), -2);
    EXPECT_THAT(Stapel(), IsEmpty());
    EXPECT_EQ(Lade("410;10;5;05.03.2024\n999;10;5;05.04.2024\n"), -2);
    EXPECT_THAT(Stapel(), ElementsAre("Lauf Import 03.2024: 1, 5"));
}

// These files are refused before anything is posted, even where a valid record stands ahead of the
// trouble. Compare the first test, where a short line further down costs just that one record,
// whereas here the first line has the wrong number of columns.
TEST_F(Import, LeavesAllAsItWasWhereAFileIsNotWhatItShouldBe) {
    const std::string satz = "410;10;5;05.03.2024\n";
    struct Fall {
        const char* was;
        std::string datei;
        std::int32_t code;
        std::initializer_list<const char*> format = {};
    };
    // The 16-bit text needs its length of 6, since it contains null bytes at which a plain C
    // string would end; three octal digits keep the following 1 and 0 out of the escapes. Byte 81
    // is ü in the OEM code pages but no character in Windows-1252, and the UTF-8 ü is not accepted
    // once ConvertToAnsi promises OEM text. Twelve amounts are plan values unless Ist is set, so
    // with the default -1 they have no plan to go to. Skipping three lines of a one-line file is
    // no error.
    const Fall faelle[] = {
        {"two columns missing", "410;10\n" + satz, -5},
        {"a column too many", "410;10;5;05.03.2024;x\n" + satz, -5},
        {"sixteen bits", std::string("4\0001\0000\000", 6), -3},
        {"OEM read as Windows", satz + "410;10;5;M\x81ller\n", -3},
        {"UTF-8 read as OEM", satz + "410;10;5;Müller\n", -3, {"ConvertToAnsi=YES"}},
        {"another program's format", satz, -5, {"Sonderformat=X"}},
        {"a plan without alternative", satz, -1, {"Betrag12=yes"}},
        {"only head lines", satz, 0, {"Ignorerows=3"}},
    };
    for (const Fall& fall : faelle) {
        SCOPED_TRACE(fall.was);
        Format("Kostenart Kostenstelle Betrag DatumBuch", fall.format);
        EXPECT_EQ(Lade(fall.datei), fall.code);
        EXPECT_EQ(zeilen, 0);
        EXPECT_EQ(saetze, 0);
    }
    EXPECT_THAT(host.log.Texts(), Contains("Die Anzahl der Spalten aus der Formatbeschreibung 4 stimmt nicht "
                                           "mit der Anzahl der Felder 2 der Importdatei überein."));
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    // Without the settings file the run ends with -4 before it looks at the records.
    EXPECT_EQ(TFileSystemTool::DeleteFile(einstellungen), 0);
    EXPECT_EQ(Lade(satz), -4);
    EXPECT_THAT(Stapel(), IsEmpty());

    // Some programs end a line with a separator, others leave out the last column where it is empty.
    EXPECT_EQ(TFileSystemTool::WriteBytes(einstellungen, PtBlob::FromText("x")), 0);
    // The file has content that means nothing, yet the columns given to Format are in force again.
    // The first and third records have no date and take the one passed in, 1 February, which makes
    // 5 + 5 = 10; the second keeps its own date in March, and the separator at its end does not
    // count as a fifth column.
    EXPECT_EQ(Lade("410;10;5;\n410;10;5;05.03.2024;\n410;10;5\n", -1, {2024, 2, 1}), 0);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 10, 5}));
}

// The records create cost type 500 and cost centre 77 and fall alternately into 2023 and 2024, so
// an interrupted run has master data, batches and values of two fiscal years to take back. After
// the stop none of them may exist, and saetze has to be 0 again although half the progress was
// made.
TEST_F(Import, CanBeStoppedWithoutATrace) {
    Format("Kostenart Kostenstelle Betrag DatumBuch KStBez", {"AnlageKSt=YES", "AnlageKoA=YES"});
    host.progress.StopAt(50);
    std::string text;
    for (int i = 0; i < 20; ++i) text += i % 2 ? "500;77;5;05.03.2024;Neu\n" : "500;77;5;05.12.2023;Neu\n";
    EXPECT_EQ(Lade(text), Status::Stopped);
    EXPECT_EQ(saetze, 0);
    EXPECT_THAT(host.progress.Entries(), Contains(ProgressRecorder::Entry{"Import läuft", 50}));
    Ref<TKostStelle> stelle;
    EXPECT_NE(host.Kreis().GetStelle(stelle.Out(), 77), 0);
    EXPECT_THAT(Stapel(), IsEmpty());
    // Progress does not get to 1000, so the same file now runs to its end. Ten records of 5 fall
    // into each year, hence 50 in March 2024 and 50 in December 2023.
    host.progress.StopAt(1000);
    EXPECT_EQ(Lade(text), 0);
    EXPECT_EQ(saetze, 20);
    EXPECT_EQ(Frage(500, 77).monate, Monate({0, 0, 50}));
    EXPECT_THAT(Stapel(2023), ElementsAre("Lauf Import 12.2023: 10, 50"));
}

// The Integration column decides how the account is understood. FIBU, in upper or lower case,
// looks in the ranges created with 0 and leads to row 400, EXTERN looks in those created with 2
// and leads to row 410, and for KOST the account is itself the number of the cost type. Account
// 4300 lies just outside 4200 to 4299 and is refused.
TEST_F(Import, FindsTheCostTypeOfAnAccountByTheProgramThatItComesFrom) {
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(400, 0, 4200, 4299, bereich.Out()), 0);
    ASSERT_EQ(konten.CreateKontenbereich(410, 2, 70, 79, bereich.Out()), 0);
    Format("Integration FremdktoKA Kostenstelle Betrag DatumBuch GegenKSt");
    EXPECT_EQ(Lade("FIBU;4210;10;100;05.03.2024;\n"
                   "fibu;4211;10;20;31.03.2024;\n"
                   "EXTERN;71;10;3;05.03.2024;\n"
                   "KOST;410;10;4;05.03.2024;\n"
                   "KOST;410;10;50;05.03.2024;20\n"
                   "FIBU;4300;10;5;05.03.2024;\n"),
              -2);
    // Postings of the accounting, other postings and transfers go into separate batches, each with
    // its own suffix. The transfer is the record with a GegenKSt: it takes 50 from cost centre 10
    // and gives it to 20, so 10 ends at 3 + 4 - 50 = -43.
    EXPECT_THAT(Stapel(), ElementsAre("Lauf FIBU-Import 03.2024: 2, 120", "Lauf Import 03.2024: 2, 7",
                                      "Lauf Import 03.2024 Umbuchung: 1, 50"));
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 0, 120}));
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, -43})); // from here to cost centre 20
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 50}));
    EXPECT_EQ(host.log.Texts().back(),
              "Für Fibukonto 4300 wurde keine Zuordnung zu einer Kostenart getroffen.");
}

// Accounts may feed another row today, or none, and corrected postings have a cost type of their own.
TEST_F(Import, KeepsTheCostTypeOfItsOwnPostingsBesideTheirAccount) {
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(400, 0, 4200, 4299, bereich.Out()), 0);
    Format("Integration Kostenart FremdktoKA Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(Lade("KOST;410;4210;10;1;05.03.2024\n" // has the range of 400
                   ";410;9999;10;2;05.03.2024\n"     // nobody has it
                   "FIBU;410;4210;10;4;05.03.2024\n"
                   ";;4210;10;8;05.03.2024\n"),
              0);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 3}));
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 0, 12}));
    std::vector<double> notierte;
    // The account is kept with the posting even where it did not choose the row.
    for (const Kontowert& each : Werte().GetKontowerte(10))
        if (each.zeile == 410) notierte.push_back(each.konto);
    EXPECT_THAT(notierte, ElementsAre(4210, 9999));
}

// "1.000,00;S" is no debit, and an amount in another currency none in this one.
TEST_F(Import, RefusesFieldsThatHoldSomethingElseThanTheirColumn) {
    const struct {
        const char *spalte, *text, *grund;
    } faelle[] = {
        {"TypeSoHaAB", "S", "In der Spalte TypeSoHaAB steht \"S\" statt einer ganzen Zahl."},
        {"Kost", "KOST 2", "statt einer ganzen Zahl"},
        {"Art", "fix", "statt einer ganzen Zahl"},
        {"GegenKSt", "2O", "statt einer ganzen Zahl"},
        {"GegenKoA", "410,0", "statt einer ganzen Zahl"},
        {"Mandant", "99999999999", "statt einer ganzen Zahl"},
        {"FremdktoKA", "Summe", "statt einer Kontonummer"},
        {"FremdktoKA", "4400.1a", "statt einer Kontonummer"},
        {"FremdktoKA UnterKonto", "4400;1a", "statt einer Kontonummer"},
        {"Betrag", "5,00 USD", "Hinter dem Betrag steht USD, der Datensatz ist in EUR."},
        {"Waehrung Betrag", "USD;5,00 €", "Hinter dem Betrag steht EUR, der Datensatz ist in USD."},
    };
    for (const auto& fall : faelle) {
        // A case that brings its own Betrag column gets "-" in the fourth place, which is a column
        // to be ignored; otherwise the format would name Betrag twice.
        const std::string betrag = PtString(fall.spalte).Contains("Betrag") ? "-" : "Betrag";
        Format("Kostenart Kostenstelle DatumBuch " + betrag + " " + fall.spalte);
        EXPECT_EQ(Lade("410;10;05.03.2024;7;" + std::string(fall.text) + "\n"), -2) << fall.spalte;
        EXPECT_THAT(host.log.Texts().back(), Mit(fall.grund)) << fall.spalte;
    }
    EXPECT_EQ(Frage(410, 10).monate, Monate());

    // An empty Kost falls back to the Kostkreis=2 of the settings, which is not the one in use, so
    // the first record is passed over without an error. The second says 1 itself and is posted.
    // Blanks around 410 and 10 do no harm.
    Format("Kostenart Kostenstelle DatumBuch Betrag Art Kost", {"ArtAllgem=2", "Kostkreis=2"});
    EXPECT_EQ(Lade("410;10;05.03.2024;1;;\n 410 ; 10 ;05.03.2024;2;;1\n"), 0); // empty ones say nothing
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 2}));
}

// Unused columns give a single warning, and the record is still posted. KStBez is among them
// because neither AnlageKSt nor BezeichnungAktualisieren is set, so nothing would read the name.
TEST_F(Import, NamesColumnsThatItDoesNotUse) {
    Format("Kostenart Kostenstelle Betrag DatumBuch Betrag2 KStAndererKostKreis KStBez", {"Text=9"});
    EXPECT_EQ(Lade("410;10;1;05.03.2024;2;3;Halle\n"), 0);
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre("Spalten der Formatbeschreibung, die dieser Import nicht verwendet: Text, Betrag2, "
                    "KStAndererKostKreis, KStBez"));
}

// Several accounts are one row of the cost accounting. A corrected record takes the place of the first.
TEST_F(Import, AddsUpTheAccountsThatFeedARow) {
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(400, 0, 4000, 4099, bereich.Out()), 0);
    ASSERT_EQ(konten.CreateKontenbereich(900, 0, 9000, 9099, bereich.Out()), 0);
    const std::string rest = ";0;0;0;0;0;0;0;0;0;0;1";
    Setze(10, 400, {5, 5}, Wertindex::Plan);
    Format("FremdktoKA Kostenstelle Art Betrag", {"Betrag12=YES", "Fremdsystem=FIBU"});
    const std::string plan = "4000;10;1;100" + rest + "\n4010;10;1;7" + rest + "\n4010;10;1;50,1" + rest +
                             "\n4020;10;2;10,2" + rest + "\n9000;10;4;3" + rest + "\n9010;10;4;4" + rest +
                             "\n9010;10;14;9" + rest + "\n";
    // The second pass has to give the same values as the first. The sums are built from the file's
    // own records, so importing it again must not double them.
    for (int mal = 0; mal < 2; ++mal) {
        EXPECT_EQ(Lade(plan, 0, {2024, 1, 1}), 0);
        // December is 3, one from each of the three accounts, and not 4, as the replaced record of
        // 4010 does not count there either. For row 900, Art 4 is a planned quantity (3 + 4 = 7)
        // and Art 14 an actual one (9), although both come in the same plan file.
        EXPECT_EQ(Frage(400, 10, Wertart::Plan).monate, Monate({160.3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3}));
        EXPECT_EQ(Menge(900, 10, Wertart::Plan), Monate({7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2}));
        EXPECT_EQ(Menge(900, 10), Monate({9, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}));
    }

    // The same rule holds month by month for actual quantities. In March account 9010 has 6 and
    // then 7; the later figure replaces the earlier and 5 + 7 = 12 remains. April, with 8, is
    // untouched by that, and January and December keep what the plan file set.
    Format("FremdktoKA Kostenstelle Menge DatumBuch", {"Fremdsystem=FIBU"});
    EXPECT_EQ(
        Lade("9000;10;5;05.03.2024\n9010;10;6;05.03.2024\n9010;10;7;06.03.2024\n9010;10;8;06.04.2024\n"), 0);
    EXPECT_EQ(Menge(900, 10), Monate({9, 0, 12, 8, 0, 0, 0, 0, 0, 0, 0, 1}));

    // Balances are those of the accounts, too.
    Format("FremdktoKA Kostenstelle Betrag DatumBuch", {"Fremdsystem=FIBU", "Ausgleichsbuchungen=YES"});
    EXPECT_EQ(Lade("4000;20;100;31.03.2024\n4010;20;50;31.03.2024\n"), 0);
    EXPECT_EQ(Frage(400, 20).monate, Monate({0, 0, 150}));
    // Each balance is compared with what its own account has already. 4000 goes from 100 to 120
    // and posts 20, 4010 is still at 50 and posts nothing, then rises to 55 and posts 5. That
    // makes two postings of 25 in all, in a batch named after this run.
    EXPECT_EQ(
        Lade("4000;20;120;31.03.2024\n4010;20;50;31.03.2024\n4010;20;55;31.03.2024\n", -1, PtDate(0), "Neu"),
        0);
    EXPECT_EQ(Frage(400, 20).monate, Monate({0, 0, 175}));
    EXPECT_THAT(Stapel(), ElementsAre("Lauf FIBU-Import 03.2024: 2, 150", "Neu FIBU-Import 03.2024: 2, 25"));
    EXPECT_EQ(Lade("4000;;120;31.03.2024\n", -1, PtDate(0), "Ohne"), -2);
    EXPECT_EQ(host.log.Texts().back(), "Ausgleichsbuchungen sind nur auf Kostenstellen möglich.");

    // Without a word about their program they are those of the accounting, too.
    Aendere(Art(400), [](TKostArt& art) { art.SetVorzUmkehr(true); });
    Format("FremdktoKA Kostenstelle Betrag DatumBuch", {"Ausgleichsbuchungen=YES", "Vorzeichenumkehr=YES"});
    // Row 400 now has its sign turned, so a balance of 130 is posted as -130. The second run
    // brings the same figure and must find nothing missing, which requires turning the sign before
    // comparing; 130 against -130 would be posted again.
    for (const char* const lauf : {"Dritter", "Vierter"}) {
        EXPECT_EQ(Lade("4000;20;130;30.04.2024\n", -1, PtDate(0), lauf), 0);
        EXPECT_EQ(Frage(400, 20).monate, Monate({0, 0, 175, -130})) << lauf;
    }
}

// January and February are closed by SetBuMonate. The file's 7 for January equals the existing
// plan, so only February is named in the warning: it keeps 8 although the file says 1. From March
// on the file's 3 applies, also in place of the 9.
TEST_F(Import, KeepsThePlanOfClosedMonths) {
    const std::string rest = ";3;3;3;3;3;3;3;3;3;3\n";
    Setze(10, 410, {7, 8, 9}, Wertindex::Plan);
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 0}, {2024, 2, 0}), 0);
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    EXPECT_EQ(Lade("410;10;7;1" + rest, 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, Monate({7, 8, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3}));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Geschlossene Monate behalten ihre Planwerte, die Datei hat andere: 02.2024"));
    // The whole of 2023 lies before the first open month, so nothing is written, and the status is
    // still 0.
    EXPECT_EQ(Lade("410;10;1;1" + rest, 0, {2023, 1, 1}), 0);
    EXPECT_EQ(saetze, 0);
}

TEST_F(Import, TellsOnceThatThereIsNoFiscalYear) {
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(Lade("410;10;1;05.03.2024\n410;10;1;05.06.2026\n900;10;1;05.02.2026\n410;10;1;05.02.2027\n"),
              -2);
    EXPECT_EQ(std::pair(saetze, fehlerhafte), std::pair(1, 3));
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Es wurde kein Wirtschaftsjahr für Buchungsdatum 02.2026 bis 02.2027 gefunden. "
                            "Deshalb nicht importierte Datensätze: 3, der erste in Zeile 2."));
}

// The factor of 0.01 applies to quantities too: 300 becomes 3 and 1200 becomes 12. Row 900 is
// statistical and has no amounts, so the 500 in its Betrag column becomes the quantity 5. A
// two-digit year 24 is 2024. The two refused records are the one on area 30 and the one in month
// 13.
TEST_F(Import, PostsQuantitiesAndSetsThoseOfStatisticsRows) {
    Format("Kostenart Kostenstelle Betrag Menge Buchungsmonat Buchungsjahr", {"ScaleBetrag=0.01"});
    EXPECT_EQ(Lade("410;10;1050;300;3;24\n"
                   "900;20;0;1200;3;2024\n"
                   "900;20;500;0;4;2024\n"
                   "900;30;1;1;4;2024\n"
                   "410;10;5;5;13;2024\n"
                   "410;10;100;0;12;2023\n"),
              -2);
    EXPECT_EQ(saetze, 4);
    EXPECT_EQ(fehlerhafte, 2);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 10.5}));
    EXPECT_EQ(Menge(410, 10), Monate({0, 0, 3}));
    EXPECT_EQ(Menge(900, 20), Monate({0, 0, 12, 5}));
    EXPECT_THAT(Stapel(2023), ElementsAre("Lauf Import 12.2023: 1, 1"));
    EXPECT_EQ(Frage(410, 10, Wertart::Ist, PeriodeWert::Monat, 0, 0, 1, 2023).monate,
              Monate({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}));
}

// Who books revenue without a minus has sold pieces all the same.
TEST_F(Import, LeavesAmountsToTheAccountingThatKeepsThem) {
    WirdKompakt(host);
    Format("Kostenart Kostenstelle Betrag Menge DatumBuch");
    EXPECT_EQ(Lade("410;1;100;0;05.03.2024\n410;1;0;4;05.03.2024\n"), -2);
    EXPECT_EQ(fehlerhafte, 1);
    EXPECT_EQ(saetze, 1);
    EXPECT_THAT(Stapel(), ElementsAre("Lauf Import 03.2024: 1, 4"));
    EXPECT_EQ(Menge(410, 1), Monate({0, 0, 4}));
}

// Vorzeichenumkehr turns the amounts of row 420, not those of rows like 410, as the balance test
// further down shows with the same switch. Art 4 marks the number in the Betrag column as a
// quantity, which keeps its sign in postings and in the plan. Empty months count as zero.
TEST_F(Import, TurnsAmountsAndNoQuantities) {
    Format("Kostenart Kostenstelle Betrag Art DatumBuch", {"Vorzeichenumkehr=YES"});
    EXPECT_EQ(Lade("420;10;500;1;05.03.2024\n420;10;8;4;05.03.2024\n"), 0);
    EXPECT_EQ(Frage(420, 10).monate, Monate({0, 0, -500}));
    EXPECT_EQ(Menge(420, 10), Monate({0, 0, 8}));

    Format("Kostenart Kostenstelle Art Betrag", {"Betrag12=YES", "Vorzeichenumkehr=YES"});
    EXPECT_EQ(Lade("420;10;1;600;;;;;;;;;;;\n420;10;4;9;;;;;;;;;;;\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(420, 10, Wertart::Plan).monate, Monate({-600}));
    EXPECT_EQ(Menge(420, 10, Wertart::Plan), Monate({9}));
}

// Row 410 stands at 40 on cost centre 10. A balance of 100 posts the missing 60, then 150 posts 50
// more, because the comparison includes what this same run has posted. The repeated 150 posts
// nothing. With 7 on cost centre 20 and -9 on row 420, the batch comes to 60 + 7 + 50 - 9 = 108.
TEST_F(Import, PostsWhatIsMissingToABalance) {
    Format("Kostenart Kostenstelle Betrag DatumBuch", {"Ausgleichsbuchungen=1", "Vorzeichenumkehr=YES"});
    Setze(10, 410, {0, 0, 40});
    EXPECT_EQ(Lade("410;10;100;05.03.2024\n"
                   "410;20;7;05.03.2024\n"
                   "410;10;150;05.03.2024\n"
                   "410;10;150;06.03.2024\n"
                   "420;10;9;05.03.2024\n"),
              0);
    EXPECT_EQ(saetze, 4); // the last but one had nothing to post
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 150}));
    EXPECT_EQ(Frage(420, 10).monate, Monate({0, 0, -9}));
    EXPECT_THAT(Stapel(), ElementsAre("Lauf Import 03.2024: 4, 108"));
}

// Each time that the same balances come, nothing is missing any more.
TEST_F(Import, PostsWhatIsMissingToBalancesOfEachKindAndFromElsewhere) {
    // Reads the two parts of the March value (index 2) of a row on a cost centre: Art 2 shows up
    // in part 0, Art 1 and Art 3 in part 1.
    const auto maerz = [&](std::uint32_t zeile, std::uint32_t kst) {
        Ref<TKostErgebnis> ergebnis;
        EXPECT_EQ(Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {}), 0);
        std::vector<double> teile(2);
        for (std::int32_t teil = 0; teil < 2; ++teil)
            EXPECT_EQ(ergebnis->GetElementWert(teile[static_cast<std::size_t>(teil)], teil, 2), 0);
        return teile;
    };
    Setze(10, 410, {0, 0, 40});
    Format("Kostenart Kostenstelle FremdktoKA Art Betrag DatumBuch GegenKSt", {"Ausgleichsbuchungen=YES"});
    // A second batch name keeps the run from being refused for its name. The values must then be
    // unchanged, since each balance has been reached already.
    for (const char* const lauf : {"Erster", "Zweiter"}) {
        EXPECT_EQ(Lade("400;10;4000;2;30;31.03.2024;\n"
                       "400;10;4000;3;70;31.03.2024;\n"
                       "400;10;4010;2;5;31.03.2024;\n"
                       "410;10;;1;100;31.03.2024;20\n",
                       -1, PtDate(0), lauf),
                  0);
        EXPECT_THAT(maerz(400, 10), ElementsAre(35, 70)) << lauf;
        EXPECT_THAT(maerz(410, 10), ElementsAre(0, 100)) << lauf;
        EXPECT_THAT(maerz(410, 20), ElementsAre(0, -60)) << lauf;
    }
}

// What was posted by hand is part of the row's balance once, however many accounts feed it.
TEST_F(Import, PostsWhatIsMissingToBalancesOfAccountsBesideOtherPostings) {
    Setze(10, 410, {0, 0, 50});
    Format("Kostenart Kostenstelle FremdktoKA Betrag DatumBuch", {"Ausgleichsbuchungen=YES"});
    for (const char* const lauf : {"Erster", "Zweiter"}) {
        EXPECT_EQ(Lade("410;10;4000;100;31.03.2024\n410;10;4010;30;31.03.2024\n410;10;4020;7;31.03.2024\n",
                       -1, PtDate(0), lauf),
                  0);
        EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 137})) << lauf;
    }
}

// The empty March field posts nothing, so there are 11 batches for 12 months. Row 900 does have a
// March value, but it is statistical: its quantity is set directly and needs no batch.
TEST_F(Import, PostsTwelveMonthsOfARecord) {
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES", "Ist=YES", "Systembuchungen=1"});
    EXPECT_EQ(Lade("410;10;1;2;;4;5;6;7;8;9;10;11;12\n900;10;1;2;3;4;5;6;7;8;9;10;11;12\n", -1, {2024, 1, 1}),
              0);
    EXPECT_EQ(saetze, 2);
    EXPECT_EQ(Stapel().size(), 11);
    EXPECT_EQ(Frage(410, 10).monate, Monate({1, 2, 0, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
    EXPECT_EQ(Menge(900, 10), Monate({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).GetNum(), 0); // those of the system are in nobody's list

    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES", "Ist=YES", "ScaleBetrag=1000"});
    EXPECT_EQ(Lade("900;10;1;;;;;;;;;;;2,5\n", -1, {2024, 1, 1}), 0);
    // A new file replaces the whole year of a statistical row. The ten empty fields set February
    // to November to zero, where the first file had left 2 to 11.
    EXPECT_EQ(Menge(900, 10), Monate({1000, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2500}));
}

// The rate says how much foreign currency one unit of the own currency buys, so amounts are
// divided by it: 125 / 1.25 = 100, plus 1 in EUR makes 101. An unknown currency refuses the record
// instead of taking it at face value.
TEST_F(Import, ConvertsForeignCurrencies) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    host.kurse.tabelle.kurse.push_back({Key(9), KursArt::Aktuell, {2024, 1, 1}, 1.25});
    Format("Kostenart Kostenstelle Betrag DatumBuch Waehrung");
    EXPECT_EQ(Lade("410;10;125;05.03.2024;USD\n410;10;1;05.03.2024;EUR\n410;10;5;05.03.2024;XYZ\n"), -2);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 101}));
    EXPECT_EQ(host.log.Texts().back(), "Die Währung XYZ ist nicht bekannt.");
}

// A colleague has what he changes for a moment: the fiscal year for a comment or a seasonal curve, the values
// of a cost centre for a posting. Nothing is wrong with the file.
TEST_F(Import, EndsWithoutATraceWhereSomebodyElseHasWhatItNeeds) {
    Setze(10, 410, {1}, Wertindex::Ist, 2023);
    // Brings the carry-forward up to date first. Only then can IsVortragUpToDate below show that
    // the failed runs left the values of 2023 alone.
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte(2023).GetQZWerteKSt(10, werte.Out(), false), 0);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    const std::int32_t jahr = Wj(2023)->GetRecord()->Id().id, derStelle = werte->GetRecord()->Id().id,
                       stamm = stelle->GetKostenstelle()->Id().id;
    const std::string monate = ";5;5;5;5;5;5;5;5;5;5;5;5\n";
    const struct {
        const char* spalten;
        std::initializer_list<const char*> format;
        std::string text;
        std::vector<std::int32_t> gesperrte;
    } faelle[] = {
        {"Kostenart Kostenstelle Betrag DatumBuch",
         {},
         "410;20;6;05.04.2023\n410;10;5;05.03.2023\n",
         {jahr, derStelle}},
        {"Kostenart Kostenstelle Menge DatumBuch",
         {},
         "900;20;5;05.03.2023\n900;10;6;05.03.2023\n",
         {jahr, derStelle}},
        {"Kostenart Kostenstelle Betrag",
         {"Betrag12=YES"},
         "410;20" + monate + "410;10" + monate,
         {jahr, derStelle}},
        {"Kostenstelle KStBez", {"BezeichnungAktualisieren=YES"}, "20;Lager\n10;Werk\n", {stamm}},
    };
    for (const auto& [spalten, format, text, gesperrte] : faelle) {
        SCOPED_TRACE(spalten);
        Format(spalten, format);
        const std::int32_t plan = format.size() ? 0 : -1;
        // Every record is locked by a second login that exists for one pass of the loop. A lock
        // has to end the run with Status::Locked and a single new log entry; it must not be
        // reported as a faulty record, since the same file can succeed a moment later.
        for (const std::int32_t record : gesperrte) {
            const std::size_t vorher = host.log.Texts().size();
            const auto andere = host.OtherLogin();
            ASSERT_EQ(andere->Lock(record, LockMode::Write), 0);
            EXPECT_EQ(Lade(text, plan, {2023, 1, 1}), Status::Locked);
            const std::vector<PtString> texte = host.log.Texts();
            EXPECT_EQ(texte.size(), vorher + 1) << "and nothing about the file: " << texte.back().Utf8();
            EXPECT_THAT(Stapel(2023), IsEmpty());
            EXPECT_TRUE(Wj(2023)->IsVortragUpToDate()) << "as no value has changed";
        }
    }
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    // With the locks gone, the same kind of file goes through and fills all twelve months.
    EXPECT_EQ(Lade("410;10" + monate, 0, {2023, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, {.wertart = Wertart::Plan}, 2023).monate, Monate(12, 5));
}

// Limits the size of the files this process may write, which makes writing fail as a full disk
// does. The file to import has 20,000 lines of 221 bytes, about 4.4 MB, more than twice the limit
// of 2 MB.
TEST_F(Import, EndsAtAFullDiskWithoutATrace) {
    Format("Kostenart Kostenstelle Betrag DatumBuch Text");
    std::string text;
    for (int i = 0; i < 20'000; ++i) text += "410;10;5;05.03.2024;" + std::string(200, 'x') + "\n";
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Exceeding the limit raises SIGXFSZ, which by default ends the process. Ignored, it leaves
    // the write to fail with an error that the import has to handle.
    const auto ignore = std::signal(SIGXFSZ, SIG_IGN);
    // The input is larger than the limit and has to be written before it applies. For the same
    // reason the import is called directly here.
    EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {text.data(), text.size()}), 0);
    // The hard limit stays as it was; without privileges a process that lowers it cannot raise it
    // again, and the restore below would fail.
    const rlimit full{2'000'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const Status result = MakeRef<TKostBuchungImport>()->ImportBuchungen(
        datei, "Lauf", PtDate(0), einstellungen, abschnitt, 0, -1, zeilen, saetze);
    // Limit and signal handler are put back before the checks, so that a failing expectation
    // reports normally and later tests can write their files.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, ignore);
    EXPECT_EQ(result, Status::Storage);
    EXPECT_EQ(saetze, 0);
    // 20,000 records are affected, but the cause is one: the log must not get an entry for each of
    // them.
    EXPECT_LT(host.log.Texts().size(), 10u);
    EXPECT_THAT(Stapel(), IsEmpty());
    EXPECT_EQ(Frage(410, 10).monate, Monate());
    // The database has to remain usable, and the batch name "Lauf" free, after the failed run.
    EXPECT_EQ(Lade("410;10;5;05.03.2024;\n"), 0);
}

// The firm's database gets new cost centres together with the postings on them, or not at all.
TEST_F(Import, TakesCostCentresBackAlsoFromAModel) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Folge(host.Kreis(), *modell, StammKostenstellen);
    TKostStellenVerwaltung& stellen = *modell->GetStellenVerwaltung();
    Format("Kostenart Kostenstelle Betrag DatumBuch", {"AnlageKSt=YES"});
    std::string text;
    for (int kst = 1001; kst <= 1050; ++kst) text += "410;" + std::to_string(kst) + ";5;05.03.2024\n";
    host.progress.StopAt(75); // with the values
    EXPECT_EQ(Lade(text), Status::Stopped);
    EXPECT_THAT(stellen.Alle(), IsEmpty());
    host.progress.StopAt(1000);
    EXPECT_EQ(Lade(text), 0);
    EXPECT_EQ(stellen.Alle().size(), 50u);
    EXPECT_EQ(Frage(410, Gesamt).monate, Monate({0, 0, 250}));
}

// --- plan values

TEST_F(Import, WritesPlanValuesSplitByTheFixedShare) {
    Format("Kostenart Kostenstelle Betrag Art", {"Betrag12=YES", "Vorzeichenumkehr=YES"});
    const std::string monate = ";100;200;0;0;0;0;0;0;0;0;0;1000;";
    Setze(10, 400, Monate(13, 7), Wertindex::Plan); // with a carry-forward
    EXPECT_EQ(Lade("400;10" + monate + "\n410;10" + monate + "2\n420;10" + monate + "\n900;10" + monate +
                       "\n900;20" + monate + "14\n",
                   0, {2024, 1, 1}),
              0);
    EXPECT_EQ(saetze, 5);
    // Returns January, February, December and the carry-forward (index 12) of one part of the
    // plan: 0 is the fixed part, 1 the variable one and 2 the quantity.
    const auto plan = [&](std::uint32_t zeile, std::int32_t art) {
        Ref<TKostWerteKSt> werte;
        EXPECT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
        KostZeileWert::Werte betraege;
        (void)werte->GetRecord()->GetValueRange(betraege, zeile, Wertindex::Art(Wertindex::Plan, art));
        return Monate({betraege[0], betraege[1], betraege[11], betraege[12]});
    };
    EXPECT_EQ(plan(400, 0), Monate({30, 60, 300, 0}));
    EXPECT_EQ(plan(400, 1), Monate({70, 140, 700, 7}));
    EXPECT_EQ(plan(410, 0), Monate({100, 200, 1000, 0}));
    EXPECT_EQ(plan(420, 1), Monate({-100, -200, -1000, 0}));
    EXPECT_EQ(plan(900, 2), Monate({100, 200, 1000, 0}));
    EXPECT_EQ(Menge(900, 20), Monate({100, 200, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1000}));

    Aendere(Art(410), [](TKostArt& art) {
        art.SetFixPercent(false);
        art.SetFix(50); // in each month, as far as the amount goes
    });
    // The fixed part is now an amount of 50, capped by the month's value: 80 gives 50 and 30, 30
    // gives 30 and 0. A negative month has no fixed part, so the -20 is wholly variable.
    EXPECT_EQ(Lade("410;10;80;30;0;0;0;0;0;0;0;0;0;-20;\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(plan(410, 0), Monate({50, 30, 0, 0}));
    EXPECT_EQ(plan(410, 1), Monate({30, 0, -20, 0}));
}

// One record for each obstacle: a row that does not exist, a key figure, an allocation row, and a
// cost type planned as a percentage of row 400. The second and fourth records also have an
// unsuitable cost centre, and both reasons are logged, so the file can be corrected in one go.
TEST_F(Import, ReportsWhyARecordCannotBePlanned) {
    Kennzahl(800, "Addition(Z400,Z410)");
    Zeile<TKostZeile>(500, TKostZeile::Umlage);
    Aendere(Art(410), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 400, &host.Kreis()), 0);
    });
    const std::string monate = ";1;1;1;1;1;1;1;1;1;1;1;1";
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    EXPECT_EQ(
        Lade("4711;10" + monate + "\n800;30" + monate + "\n500;10" + monate + "\n410;99" + monate + "\n", 0,
             {2024, 1, 1}),
        -2);
    EXPECT_EQ(saetze, 0);
    EXPECT_EQ(fehlerhafte, 4);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre(
            Mit("In Zeile 1 "), "Die Zeile 4711 ist nicht vorhanden.", Mit("In Zeile 2 "),
            "Die Zeile 800 ist weder eine Statistikzeile noch eine Kostenart. Die Werte können daher nicht "
            "importiert werden.",
            "Die Kostenstelle 30 ist ein Bereich. Auf Bereiche können keine Werte importiert werden.",
            Mit("In Zeile 3 "),
            "Die Zeile 500 ist weder eine Statistikzeile noch eine Kostenart. Die Werte können daher nicht "
            "importiert werden.",
            Mit("In Zeile 4 "),
            "Die Kostenart 410 wird prozentual geplant. Die Werte können daher nicht importiert werden.",
            "Die Kostenstelle 99 ist nicht vorhanden."));
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES", "ArtAllgem=1"});
    // With ArtAllgem=1 the same kind of record for row 500 is no longer an error.
    EXPECT_EQ(Lade("500;10" + monate + "\n", 0, {2024, 1, 1}), 0);
}

// January is converted with 2 and December with the rate of 10 that starts on 1 December: 100
// becomes 50 and 10. Alternative 2 uses the second kind of plan rate through kursart = 1; that has
// the one rate of 4, hence 25 in both months. GBP has no such rate and is refused.
TEST_F(Import, ConvertsPlanValuesWithTheRateOfEachMonth) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    for (const auto& [art, kurs] : {std::pair(KursArt::Plan, 2.0), std::pair(KursArt::Plan2, 4.0)})
        host.kurse.tabelle.kurse.push_back({Key(9), art, {2024, 1, 1}, kurs});
    host.kurse.tabelle.kurse.push_back({Key(9), KursArt::Plan, {2024, 12, 1}, 10});
    Alternativplan ausbau;
    ausbau.kursart = 1;
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 2), 0);
    Format("Kostenart Kostenstelle Betrag Waehrung", {"Betrag12=YES"});
    const std::string monate = ";100;0;0;0;0;0;0;0;0;0;0;100;";
    EXPECT_EQ(Lade("410;10" + monate + "USD\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, Monate({50, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 10}));
    EXPECT_EQ(Lade("410;10" + monate + "USD\n410;10" + monate + "GBP\n", 2, {2024, 1, 1}), -2);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan, PeriodeWert::Monat, 2).monate,
              Monate({25, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 25}));
    EXPECT_EQ(host.log.Texts().back(), "Zu der Quell-Währung (GBP) ist kein Plankurs 2 vorhanden.");
    EXPECT_EQ(Lade("410;10" + monate + "\n", 3, {2024, 1, 1}), -1); // there is no such alternative
}

// Its own currency is gone from the list of rates.
TEST_F(Import, TakesNoOtherCurrencyForAnUnknownOne) {
    ASSERT_EQ(EditObject(host.Kreis(), [&] { (void)host.Kreis().SetWaehrungsSL(99); }), 0);
    Format("Kostenart Kostenstelle Betrag Waehrung DatumBuch");
    EXPECT_LT(Lade("410;10;100;EUR;05.03.2024\n410;10;7;;05.03.2024\n"), 0);
    EXPECT_THAT(host.log.Texts(),
                Contains(Mit("Die Hauswährung ist nicht bekannt, EUR kann nicht umgerechnet werden.")));
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 7}));
    Format("Kostenart Kostenstelle Betrag Waehrung", {"Betrag12=YES"});
    const std::string monate = ";100;0;0;0;0;0;0;0;0;0;0;0;";
    EXPECT_LT(Lade("410;10" + monate + "EUR\n", 0, {2024, 1, 1}), 0);
    EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, Monate());
}

// What the file has for other months is told, and neither kept nor in the way.
TEST_F(Import, FillsTheMonthsOfAShortYear) {
    ASSERT_EQ(host.Project().ChangeWJ(1, {2024, 1, 1}, {2024, 8, 31}), 0);
    const std::string acht = ";1;1;1;1;1;1;1;1", leer = ";0;0;0;0\n", weitere = ";1;1;1;1\n";
    const auto lade = [&](std::int32_t alternative) {
        EXPECT_EQ(Lade("410;10" + acht + leer + "900;10" + acht + leer + "410;20" + acht + weitere +
                           "900;20" + acht + weitere,
                       alternative, {2024, 1, 1}),
                  -2);
        EXPECT_EQ(fehlerhafte, 2);
        EXPECT_THAT(host.log.Texts(), Contains(Mit("Das Wirtschaftsjahr hat nur 8 Monate.")));
    };
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    lade(0);
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES", "Ist=YES"});
    lade(-1);
    // With the year back at twelve months, anything stored for September to December would now
    // come to light. The later months have to be zero in the plan and in the actual values.
    ASSERT_EQ(host.Project().ChangeWJ(1, {2024, 1, 1}, {2024, 12, 31}), 0); // and nothing appears
    for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan}) {
        for (const std::uint32_t kst : {10, 20}) {
            EXPECT_EQ(Frage(410, kst, wertart).monate, Monate(8, 1)) << wertart << " " << kst;
            EXPECT_EQ(Menge(900, kst, wertart), Monate(8, 1)) << wertart << " " << kst;
        }
    }
}

// An amount and its comment take turns for twelve months, then follow the carry-forward and the
// comment for the year, stored under index 12. Inside the quotes a CR LF becomes a plain line
// feed, doubled quotes become single ones, and the blank at the end goes. Byte 81 is read as ü
// because of ConvertToAnsi.
TEST_F(Import, KeepsLineBreaksInComments) {
    Format("Kostenart Kostenstelle Betrag Kommentar",
           {"Betrag12=YES", "Kommentar12=YES", "ConvertToAnsi=YES"});
    std::string rest;
    for (int monat = 2; monat <= 12; ++monat) rest += ";0;";
    const std::string satz = ";5;\"\"\"M\x81ller\"\"\r\nzwei\nZeilen \"" + rest + ";0;Jahr";
    EXPECT_EQ(Lade("410;10" + satz + "\n999;10" + satz + "\n", 0, {2024, 1, 1}), -2);
    TKostKommentare kommentare(host.Kreis(), 10, Wj().Get());
    PtString text;
    EXPECT_EQ(kommentare.GetKommentar(text, 410, 0, 0), 0);
    EXPECT_EQ(text, "\"Müller\"\nzwei\nZeilen");
    EXPECT_EQ(kommentare.GetKommentar(text, 410, 12, 0), 0);
    EXPECT_EQ(text, "Jahr");
    EXPECT_THAT(host.log.Texts(), Contains(Mit("In Zeile 6 ")));

    // The second record has a quote too many behind "Jahr". The file is then refused as a whole
    // with -3, and the intact first record leaves no values either.
    EXPECT_EQ(Lade("410;20" + satz + "\n410;20" + satz + "\"\n410;20" + satz, 0, {2024, 1, 1}), -3);
    EXPECT_EQ(Frage(410, 20, Wertart::Plan).monate, Monate());
    EXPECT_EQ(host.log.Texts().back(),
              "In der Importdatei wird vor Zeile 9 ein Anführungszeichen nicht geschlossen.");
}

// Behind them may stand the carry-forward and the year's comment.
TEST_F(Import, TakesTwelveAmountsWithTheirComments) {
    Setze(10, 410, Monate(13, 7), Wertindex::Plan);
    Format("Kostenart Kostenstelle Betrag Kommentar Waehrung", {"Betrag12=YES", "Kommentar12=YES"});
    std::string monate;
    for (int monat = 1; monat <= 12; ++monat)
        monate += ";" + std::to_string(monat) + (monat == 12 ? ";Fest" : ";");
    const auto vortrag = [&] {
        Ref<TKostWerteKSt> werte;
        EXPECT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
        KostZeileWert::Werte betraege;
        (void)werte->GetRecord()->GetValueRange(betraege, 410, Wertindex::Art(Wertindex::Plan, 1));
        return betraege[12];
    };
    const struct {
        const char* ende;
        double vortrag;
    } faelle[] = {{";EUR", 7}, {";EUR;", 7}, {";3;Jahr;EUR", 3}};
    for (const auto& [ende, erwartet] : faelle) {
        EXPECT_EQ(Lade("410;10" + monate + ende + "\n", 0, {2024, 1, 1}), 0) << ende;
        EXPECT_EQ(Frage(410, 10, Wertart::Plan).monate, (Monate{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
        EXPECT_EQ(vortrag(), erwartet) << ende;
    }
    TKostKommentare kommentare(host.Kreis(), 10, Wj().Get());
    PtString text;
    EXPECT_EQ(kommentare.GetKommentar(text, 410, 11, 0), 0);
    EXPECT_EQ(text, "Fest");
}

// The detail plan belongs to row 400 on cost centre 10. Importing the same row on 20, or another
// row on 10, hides nothing and gives no warning; the warning needs both to match.
TEST_F(Import, NamesTheDetailPlansThatItsPlanValuesHide) {
    const auto detail = MakeRef<TKostDetailKosten>(*Wj(), TKostDetailPlan::Ort{400, 10, 0});
    ASSERT_EQ(detail->Init(), 0);
    ASSERT_EQ(detail->CreateDummy(1, "Öl", {5}), 0);
    ASSERT_EQ(detail->Uebernimm(), 0);
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    const std::string monate = ";1;1;1;1;1;1;1;1;1;1;1;1\n";
    EXPECT_EQ(Lade("400;20" + monate + "410;10" + monate, 0, {2024, 1, 1}), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning), IsEmpty());
    EXPECT_EQ(Lade("400;10" + monate, 0, {2024, 1, 1}), 0);
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre("Die Werte der Datei gelten jetzt anstelle von Detailplanungen: Zeile 400 KSt 10"));
}

// --- master data

TEST_F(Import, MakesMasterDataAndFillsWhatIsMissing) {
    const std::string spalten =
        "Kostenart KoABez Kostenstelle KStBez Verantwortlich KStType Sperrdatum Kategorie2";
    const auto stelle = [&](std::int32_t nummer) {
        Ref<TKostStelle> found;
        EXPECT_EQ(host.Kreis().GetStelle(found.Out(), nummer), 0);
        return found;
    };
    Format(spalten, {"AnlageKSt=YES", "AnlageKoA=YES"});
    // The text is split behind byte FC because a hex escape takes all the hex digits that follow,
    // and the d of "Süd" is one.
    EXPECT_EQ(Lade("4711;Miete;100;Nord;Anna;;;Halle\n"
                   "4711;Pacht;100;S\xFC"
                   "d;Petra;;31.03.2024;Halle\n"
                   ";;200;Alle;;A;;\n"),
              0);
    EXPECT_EQ(saetze, 2);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_THAT(host.log.Texts(Severity::Info),
                ElementsAre("Kostenart Nummer 4711 wurde automatisch angelegt.",
                            "Kostenstelle Nummer 100 wurde automatisch angelegt.",
                            "Automatikbereich Nummer 200 wurde automatisch angelegt."));
    EXPECT_EQ(Art(4711)->GetBezeichnung(-1), "Miete");
    EXPECT_EQ(stelle(100)->GetBezeichnung(-1), "Nord");
    EXPECT_FALSE(stelle(100)->IsAbgerechnet());
    EXPECT_TRUE(stelle(200)->IsBereich());
    EXPECT_EQ(stelle(200)->GetTraegerFkt(), 1);

    // The updating switches change existing cost centres but create nothing, so 300 is refused.
    // The cost type keeps the name Miete, while the cost centre becomes Süd and gets its closing
    // date. Its person in charge stays, as an empty field does not erase one.
    Format(spalten, {"BezeichnungAktualisieren=YES", "KategorienAktualisieren=YES"});
    EXPECT_EQ(Lade("4711;Pacht;100;S\xFC"
                   "d;;;31.03.2024;\n;;300;Neu;;;;\n"),
              -2);
    EXPECT_EQ(saetze, 1);
    EXPECT_EQ(host.log.Texts().back(), "Die Kostenstelle 300 ist nicht vorhanden.");
    EXPECT_EQ(Art(4711)->GetBezeichnung(-1), "Miete");
    EXPECT_EQ(stelle(100)->GetBezeichnung(-1), "Süd");
    EXPECT_EQ(stelle(100)->GetVerantwortlicher(), "Anna");
    EXPECT_TRUE(stelle(100)->IsAbgerechnetPer({2024, 3, 31}));
}

// The years before are closed long since.
TEST_F(Import, LetsACostCentreCarryForwardWhatItHasAlready) {
    const auto bringeVor = [&] { ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0); };
    Setze(10, 410, {100}, Wertindex::Ist, 2023);
    bringeVor();
    Format("Kostenstelle Vorjahresvortrag", {"BezeichnungAktualisieren=YES"});
    EXPECT_EQ(Lade("10;Vorjahresvortrag\n"), 0);
    bringeVor();
    EXPECT_TRUE(Wj(2024)->IsVortragPerKSt(10));
}

// A file must not show somebody what the program hides from him.
TEST_F(Import, LeavesCostCentresToThoseWhoMaySeeThem) {
    host.users.LogIn("Petra");
    host.users.Grant("Petra", "Controlling");
    Format("Kostenstelle Verantwortlich", {"AnlageKSt=YES", "BezeichnungAktualisieren=YES"});
    EXPECT_EQ(Lade("10;Petra\n900;Petra\n"), -2);
    EXPECT_EQ(saetze, 0);
    EXPECT_THAT(host.log.Texts(), Contains("Sie dürfen die Kostenstelle 10 nicht sehen."));
    Ref<TKostStelle> stelle;
    EXPECT_NE(host.Kreis().GetStelle(stelle.Out(), 900), 0);
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    EXPECT_EQ(stelle->GetVerantwortlicher(), "");

    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Format("Kostenart Kostenstelle Betrag", {"Betrag12=YES"});
    // Alternative 1 exists, so the refusal comes from the missing right and ends the run with -1,
    // not with a refused record.
    EXPECT_EQ(Lade("400;10;1;1;1;1;1;1;1;1;1;1;1;1\n", 1), -1);
    EXPECT_EQ(host.log.Texts().back(), "Sie dürfen keine Alternativpläne sehen.");
}

// Column Kategorie2 belongs to index 1 and Kategorie7 to index 6, as the columns count from one.
// With KategorienAktualisieren an empty field clears its category, but one without a column is
// left as it is.
TEST_F(Import, GivesCategoriesToCostCentres) {
    TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
    for (const std::int32_t art : {1, 6}) kategorien.SetVisible(art, true);
    kategorien.SetTitle(1, "Region");
    ASSERT_EQ(kategorien.WriteXmlSettings(), 0);
    const auto kategorie = [&](std::int32_t art) {
        Ref<TKostStelle> stelle;
        PtString name;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
        (void)host.Kreis().GetKostCategoriesMgmt()->GetKostCategoryName(art, stelle->GetKostCategory(art),
                                                                        name);
        return name;
    };
    Format("Kostenstelle Kategorie2 Kategorie7", {"AnlageKSt=YES"});
    EXPECT_EQ(Lade("10;Nord;Halle\n"), 0);
    EXPECT_EQ(kategorie(1) + kategorie(6), "NordHalle");
    Format("Kostenstelle Kategorie7", {"AnlageKSt=YES", "KategorienAktualisieren=YES"});
    EXPECT_EQ(Lade("10;\n"), 0);
    EXPECT_EQ(kategorie(1) + kategorie(6), "Nord"); // a category without column stays

    Aendere(Ref<TKostKreis>::Hold(&host.Kreis()),
            [](TKostKreis& kreis) { EXPECT_EQ(kreis.SetCareProgramSkr51AlreadyExecuted(true), 0); });
    Format("Kostenstelle Kategorie2 Kategorie7", {"AnlageKSt=YES", "KategorienAktualisieren=YES"});
    // After the flag is set, the new value West for index 1 is refused with a message that uses
    // the category's title, Region. The record is reported as faulty, yet its other category is
    // still changed to Laden.
    EXPECT_EQ(Lade("10;West;Laden\n"), -2);
    EXPECT_EQ(kategorie(1) + kategorie(6), "NordLaden");
    EXPECT_THAT(host.log.Texts().back(), Mit("Kostenstelle 10, Kategorie Region, Ausprägung West: Die "));
}

// A client who never had any gets those of the file; what somebody hid stays so.
TEST_F(Import, TakesCategoriesIntoUse) {
    const TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
    ASSERT_EQ(kategorien.GetVisibleCount(), 0);
    const auto kategorie = [&](std::int32_t stelle, std::int32_t art) {
        Ref<TKostStelle> neue;
        EXPECT_EQ(host.Kreis().GetStelle(neue.Out(), stelle), 0);
        return kategorien.ConvertStoreStringToGuiString(art, neue->GetKostCategory(art));
    };
    Format("Kostenstelle Kategorie1 Kategorie3", {"AnlageKSt=YES"});
    EXPECT_EQ(Lade("310;Nord;Metall\n320;S\xFC"
                   "d;\n"),
              0);
    EXPECT_EQ(kategorie(310, 0) + kategorie(310, 2) + kategorie(320, 0), "NordMetallSüd");
    EXPECT_EQ(kategorien.GetVisibleCount(), 2);

    host.Kreis().GetKostCategoriesMgmt()->SetVisible(2, false);
    ASSERT_EQ(host.Kreis().GetKostCategoriesMgmt()->WriteXmlSettings(), 0);
    EXPECT_EQ(Lade("330;Nord;Holz\n"), 0);
    EXPECT_EQ(kategorie(330, 0), "Nord");
    EXPECT_FALSE(kategorien.IsVisible(2));
}

// The category field is empty, and KategorienAktualisieren would clear the category of an ordinary
// cost centre. For a car dealer it is derived from the number of the cost centre instead, which
// gives 3 here.
TEST_F(Import, LeavesTheCategoriesOfACarDealerToHisNumbers) {
    WirdAutohaus(host);
    Aendere(Ref<TKostKreis>::Hold(&host.Kreis()),
            [](TKostKreis& kreis) { EXPECT_EQ(kreis.SetCareProgramSkr51AlreadyExecuted(true), 0); });
    Format("Kostenstelle Kategorie1", {"AnlageKSt=YES", "KategorienAktualisieren=YES"});
    EXPECT_EQ(Lade("31050207;\n"), 0);
    Ref<TKostStelle> neue;
    ASSERT_EQ(host.Kreis().GetStelle(neue.Out(), 31'050'207), 0);
    EXPECT_EQ(neue->GetKostCategory(0), 3u);
}

// KStNull names the cost centre for records that have none and leaves the others alone: the second
// record stays on 20. With -1 there is no substitute, and such a record is refused.
TEST_F(Import, FindsACostCentreForRecordsWithoutOne) {
    const char* const satz = "410;;5;05.03.2024\n410;20;5;05.03.2024\n";
    Format("Kostenart Kostenstelle Betrag DatumBuch", {"KStNull=10"});
    EXPECT_EQ(Lade(satz), 0);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 5}));
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 0, 5}));
    Format("Kostenart Kostenstelle Betrag DatumBuch", {"KStNull=-1"});
    EXPECT_EQ(Lade("410;;5;05.03.2024\n"), -2);
    EXPECT_EQ(host.log.Texts().back(), "Der Datensatz nennt keine Kostenstelle.");
}

// The first three records fail one condition each: another Kost, another Mandant, and a BedCol0
// that is not empty. They are counted in zeilen but are no errors and are not logged, so the
// status is 0 and just the last one is posted.
TEST_F(Import, PassesOverRecordsOfOthers) {
    Format("Kost Mandant BedCol0 Kostenart Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(Lade("2;10010;;410;10;1;05.03.2024\n"
                   "1;10011;;410;10;2;05.03.2024\n"
                   "1;10010;x;410;10;4;05.03.2024\n"
                   "1;10010;;410;10;8;05.03.2024\n"),
              0);
    EXPECT_EQ(saetze, 1);
    EXPECT_EQ(zeilen, 4);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 8}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// The same journal is imported twice, once for each amount column, with the opposite column as
// BedCol0. A 0,00 there counts as empty, so the debit run takes the first record and the credit
// run the second and third. The credit run's factor of -1 turns amounts and quantities: 500
// becomes -500 and 2 becomes -2.
TEST_F(Import, TakesLedgersWithColumnsForDebitAndCredit) {
    constexpr const char* journal = "05.03.2024;410;10;100,00;0,00;4\n"
                                    "06.03.2024;420;10;0,00;500,00;2\n"
                                    "07.03.2024;420;20;;30,00;\n"
                                    "08.03.2024;410;20;;;7\n"
                                    "09.03.2024;410;20;80,00;5,00;\n";
    Format("DatumBuch Kostenart Kostenstelle Betrag BedCol0 Menge");
    EXPECT_EQ(Lade(journal, -1, PtDate(0), "Journal/Soll"), 0);
    EXPECT_EQ(saetze, 2);
    Format("DatumBuch Kostenart Kostenstelle BedCol0 Betrag Menge", {"ScaleBetrag=-1"});
    EXPECT_EQ(Lade(journal, -1, PtDate(0), "Journal/Haben"), 0);
    EXPECT_EQ(saetze, 2);
    // The fifth record has 80,00 and 5,00, so each run finds its opposite column filled and passes
    // it over. The warning keeps it from getting lost unnoticed, and it appears once for both
    // runs.
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        ElementsAre("Datensätze mit Beträgen in Soll und Haben werden mit keinem der beiden Abschnitte "
                    "importiert: 1, der erste in Zeile 5."));
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 100}));
    EXPECT_EQ(Frage(420, 10).monate, Monate({0, 0, -500}));
    EXPECT_EQ(Frage(420, 20).monate, Monate({0, 0, -30}));
    EXPECT_EQ(Menge(410, 10), Monate({0, 0, 4}));
    EXPECT_EQ(Menge(420, 10), Monate({0, 0, -2}));
    // The fourth record meets the condition of both runs, since both of its columns are empty. It
    // has to be posted by one of them only: 7, not 7 - 7 = 0.
    EXPECT_EQ(Menge(410, 20), Monate({0, 0, 7})) << "a quantity alone is in neither column";
    // Batches are found by the full run name or by its part before the slash, regardless of case.
    // A mere beginning such as "Jour" finds none.
    EXPECT_EQ(TKostBuchungImport::GetStapel(*Wj(), "journal").size(), 2u);
    EXPECT_EQ(TKostBuchungImport::GetStapel(*Wj(), "journal/haben").size(), 1u);
    EXPECT_EQ(TKostBuchungImport::GetStapel(*Wj(), "Jour").size(), 0u);
}

// Each EndPos is the last position of its column, counted from one: 410 ends at 3, the text at 8,
// the cost centre at 10, the amount at 17 and the date at 25. So "   12,520240305" splits into
// 12,5 and 20240305 without a separator. The 1A at the end is the DOS end-of-file mark and must
// not count as a record.
TEST_F(Import, ReadsColumnsOfFixedWidth) {
    Format("Kostenart Text Kostenstelle Betrag DatumBuch",
           {"Fixedsize=YES", "EndPos1=3", "EndPos2=8", "EndPos3=10", "EndPos4=17", "EndPos5=25",
            "Datumformat=yyyymmdd"});
    EXPECT_EQ(Lade("410B\xFCro 10   12,520240305\r\n410Miete20      120240229\n\x1A"), 0);
    EXPECT_EQ(saetze, 2);
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 0, 12.5}));
    EXPECT_EQ(Frage(410, 20).monate, Monate({0, 1}));
}

// Initialize points the import at client 10020, which has no fiscal year, so the run ends with -1.
// The current client has to be 10010 both during and after that work. The file is written by hand
// because the test uses its own import object.
TEST_F(Import, WorksOnAnotherClientAndLeavesTheCurrentOne) {
    host.AddMandant(10020, "Zweite");
    const auto import = MakeRef<TKostBuchungImport>();
    EXPECT_EQ(import->Initialize(10020), 0);
    Format("Kostenart Kostenstelle Betrag DatumBuch");
    EXPECT_EQ(TFileSystemTool::WriteBytes(datei, PtBlob::FromText("410;10;5;05.03.2024\n")), 0);
    EXPECT_EQ(
        import->ImportBuchungen(datei, "Lauf", PtDate(0), einstellungen, abschnitt, 0, -1, zeilen, saetze),
        -1); // it has no fiscal year
    EXPECT_EQ(host.log.Texts().back(), "Kein Wirtschaftsjahr gefunden.");
    EXPECT_EQ(host.Manager().GetCurrentMandantNr(), 10010);
    // A client that does not exist is refused by Initialize already.
    EXPECT_NE(import->Initialize(4711), 0);
}

} // namespace
