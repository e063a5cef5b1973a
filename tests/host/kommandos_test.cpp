/*
 * Drives the host program through a shell, as a person at a terminal would, and compares exit
 * codes, output, messages and the stored data with fixed expectations. Each TEST_F starts from the
 * small client that the constructor of Kommandos makes and then builds on it, so the commands of a
 * test depend on their order, also within one Check. Good wants exit code 0 and hands back the
 * output, Check runs in the data folder and searches output and messages together, and Ask and
 * Posted read the database past the program. Files such as id, formats.ini or rechte.ini in the
 * data folder carry state from one command to the next.
 */
#include "kommandos.h"

#include "import/buchungsformat.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostprojekt.h"
#include "ledgerstore/kostwerte.h"
#include "ledgerstore/kostzeile.h"
#include "objectdb/ptallset.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// Check can't serve here, since it joins output and messages before it searches them. This test
// needs them apart: with code 0 the text has to be in the output and the messages stay empty, with
// another code it is the other way round.
TEST_F(Kommandos, KeepResultsApartFromMessages) {
    for (const Case& each : std::initializer_list<Case>{
             {R"("$host" --help)", 0, "Usage: "},
             {R"("$host" -h)", 0, "Usage: "},
             {R"("$host" import --help)", 0, "Nummer;Bezeichnung;Art;Formel"},
             {R"("$host" list -h)", 0, "Usage: zerna-host list"},
             {R"("$host")", 2, "Usage: "},
             {R"("$host" unknown)", 2, "there is no command \"unknown\""},
             {R"("$host" list wishes)", 2, "\"wishes\" can't be listed"},
             {R"("$host" --help >/dev/full)", 1, "zerna-host: cannot write the output\n"},
         }) {
        // Names the command in a failure message, as the expectations below are the same for each
        // case of the table.
        SCOPED_TRACE(each.command);
        const auto [code, output, errors] = shell.Run(each.command);
        EXPECT_EQ(code, each.code);
        // Help that was asked for is a result and goes to the output. The same usage text after a
        // bare call is a complaint with code 2 and goes to the messages. In the case with
        // /dev/full, where each write fails for want of space, the redirection takes the output
        // away, so only the message is left to see.
        EXPECT_THAT(code == 0 ? output : errors, HasSubstr(each.text));
        EXPECT_THAT(code == 0 ? errors : output, IsEmpty());
    }
}

// Stands outside the fixture because its script makes the data folder itself with mkdir, which
// would fail if the constructor of Kommandos had filled it already.
TEST(Hilfe, HasExamplesThatWorkOneAfterTheOther) {
    const Shell shell;
    const auto [code, output, errors] = shell.Run(R"(set -e
        mkdir "$data"; cd "$data"
        PATH=$PWD:$PATH; ln -s "$host" zerna-host
        for command in create year import list alternative post find plan forecast report vouchers comment correct \
                       allocate distribute delete undo recurring reopen quantities close export schedule \
                       depreciate liquidity exchange empty model consolidate; do
            id=$("$host" find Stahlblech 2>/dev/null | awk 'NR == 3 {print $1}')
            "$host" $command --help | sed -n "/^Example:/,/^$/s/^  //p" | sed "s/ 117/ $id/" >example
            test -s example
            . ./example
        done)");
    EXPECT_EQ(code, 0) << errors;
    // Confirmations come with the messages, not with the output, even if everything went well.
    // That is why this and the deletion are looked for in errors, and the figures of the report in
    // output.
    EXPECT_THAT(errors, HasSubstr("Posted 1.234,50: 4000 Material, 100 Fertigung"));
    EXPECT_THAT(output, HasSubstr("1.334")); // in the report, with what was imported
    // The digits differ from the 1.234,50 that was posted, so this text can only appear if the
    // amount was changed between the example that posts and the one that deletes.
    EXPECT_THAT(errors, HasSubstr("Deleted 1.243,50: 4000 Material, 100 Fertigung"));
}

// A file that has none of them is told which columns there are.
TEST_F(Kommandos, NameAllColumnsOfFilesInTheHelp) {
    const std::string help = Good(R"("$host" import --help)");
    Write("none.csv", "none\n");
    for (const std::string what : {"rows", "cost-centres", "allocations", "distribution-keys", "risks"}) {
        // The file's only column is unknown for each of these imports, so the program refuses it
        // and lists the columns that it knows. That list is the source of what the help has to
        // name, and a new column that the help forgets makes the test fail.
        const std::string refused =
            shell.Run("\"$host\" import " + what + R"( "$data/none.csv" --data "$data")").errors;
        // The list stands behind the last colon of the message. The 2 skips the colon and its
        // blank.
        std::istringstream columns(refused.substr(refused.rfind(": ") + 2));
        int named = 0;
        // The last name still carries the line end of the message, which substr cuts off. For the
        // others find gives npos, and substr then keeps the whole name.
        for (std::string column; std::getline(columns, column, ';'); ++named)
            EXPECT_THAT(help, HasSubstr(column.substr(0, column.find('\n')))) << what;
        // Guards the loop above: a message without a list would leave hardly a piece to compare,
        // and the test would pass without having looked at anything.
        EXPECT_GT(named, 4) << refused;
    }
    // Walks the fields of the format description from 1 up to the first without an entry. A gap in
    // the numbering would end the loop early and leave the fields behind it unchecked.
    for (std::int32_t i = 1; !GetDataEntry(i).IsEmpty(); ++i) {
        const auto field = static_cast<Importfeld>(i);
        // The comparisons rest on the order of the enumeration: a field that is inserted between
        // KStAndererKostKreis and Betrag2 is left out of the check, too.
        const bool isForExports =
            (field >= Importfeld::KStAndererKostKreis && field <= Importfeld::Betrag2) ||
            field == Importfeld::KStAndererKostKreisBez;
        // Both bounds are excluded, so Kategorie1 and Kategorie10 themselves must be in the help,
        // while those between them may be covered by a range.
        const bool isInRange = field > Importfeld::Kategorie1 && field < Importfeld::Kategorie10;
        if (isForExports || isInRange) continue;
        EXPECT_THAT(help, HasSubstr(GetDataEntry(i).Utf8()));
    }
}

// Compares whole tables, so widths, alignment and the lack of blanks at line ends count as well. A
// longer name in the constructor of Kommandos changes the dashes and columns expected here.
TEST_F(Kommandos, ShowWhatAClientHas) {
    EXPECT_EQ(List("clients"), "Client  Name\n"
                               "------  -----------\n"
                               " 10010  Muster GmbH\n");
    // The import commands of the constructor name no unit, and what they bring lands in unit 1.
    // The area 900 counts among its three cost centres.
    EXPECT_EQ(List("units"), "Unit  Name    Rows  Cost centres\n"
                             "----  ------  ----  ------------\n"
                             "   1  KOST 1     3             3\n"
                             "   2  KOST 2     0             0\n");
    // Comes from --from 01.2025 --years 2 in the constructor: two years of twelve months, one
    // following the other.
    EXPECT_EQ(List("years"), "Year  From        To          Postings\n"
                             "----  ----------  ----------  --------\n"
                             "   1  01.01.2025  31.12.2025  open\n"
                             "   2  01.01.2026  31.12.2026  open\n");
    // Sorted by number. Numbers stand on the right, and a row without a formula ends after its
    // kind.
    EXPECT_EQ(List("rows"), " Row  Name       Kind       Formula\n"
                            "----  ---------  ---------  ---------------------\n"
                            " 100  Rohertrag  Kennzahl   8000-8999 - 4000-4999\n"
                            "4000  Material   Kostenart\n"
                            "8000  Erlöse     Kostenart\n");
    EXPECT_EQ(List("cost-centres"), "Cost centre  Name       Responsible  Members\n"
                                    "-----------  ---------  -----------  -------\n"
                                    "        100  Fertigung  Anna Abel\n"
                                    "        110  Lager\n"
                                    "        900  Werk                    100-199\n");
}

// Only the first three data lines can be taken. They are stored although the others are refused
// and the code is 1, which is what the closing message about importing the file again relies on.
TEST_F(Kommandos, TakeLinesInAnyOrderAndNameThoseThatTheyRefuse) {
    Write("rows.csv", "\xEF\xBB\xBFNummer;Bezeichnung;Art;Formel\r\n"
                      "120;Quote;Kennzahl;110 / 8000 * 100,0\r\n"
                      "110;Überschuss;Kennzahl;(8000 - 4000) * 0,5\r\n"
                      "4000;\"Material; Waren\";;\r\n"
                      "\r\n"
                      "8000;Erlöse;Statistik;\r\n"
                      "130;Fehlt;Kennzahl;8000 - 7000\r\n"
                      "140;Kreis;Kennzahl;100-199\r\n"
                      "150;Offen;Kennzahl;(8000 - 4000\r\n"
                      "160;Leer;Kennzahl;\r\n"
                      "4100;Formel;Kostenart;8000\r\n"
                      "4200;Art;Konto;\r\n"
                      "abc;Nummer;;\r\n"
                      "4300;\"Offen;;\r\n"
                      "4400;Kurz\r\n"
                      "4000;Doppelt;;\r\n"
                      "170;Punkt;Kennzahl;8000 * 2.5\r\n");
    const auto [code, output, errors] = shell.Run(R"("$host" import rows "$data/rows.csv" --data "$data")");
    EXPECT_EQ(code, 1);
    EXPECT_THAT(output, IsEmpty());
    EXPECT_EQ(errors,
              "Line 6: row 8000 is there already, as Kostenart; choose another number\n"
              "Line 7: there is no row 7000; as a constant write 7000,0\n"
              "Line 8: the formula leads back to its own row\n"
              "Line 9: in the formula, a parenthesis is not closed\n"
              "Line 10: a Kennzahl needs a formula\n"
              "Line 11: only a Kennzahl has a formula\n"
              "Line 12: \"Konto\" is none of Kostenart, Kennzahl, Statistik and Text\n"
              "Line 13: \"abc\" is not a number\n"
              "Line 14: a quotation mark is not closed\n"
              "Line 15: it has 2 fields, the first line 4\n"
              "Line 16: line 4 has the same Nummer\n"
              "Line 17: in the formula, \".5\" does not belong there; constants have a comma\n"
              "Lines read: 15, imported: 3, refused: 12\n"
              "zerna-host: correct the refused lines and import the file again; what is there already only "
              "gets its values\n");
    // Row 4000 has its new name but is still a Kostenart, as its empty field for the kind changed
    // nothing. Row 8000 keeps its kind, because its line was refused.
    EXPECT_EQ(List("rows"), " Row  Name             Kind       Formula\n"
                            "----  ---------------  ---------  ---------------------\n"
                            " 100  Rohertrag        Kennzahl   8000-8999 - 4000-4999\n"
                            " 110  Überschuss       Kennzahl   (8000 - 4000) * 0,5\n"
                            " 120  Quote            Kennzahl   110 / 8000 * 100,0\n"
                            "4000  Material; Waren  Kostenart\n"
                            "8000  Erlöse           Kostenart\n");

    // A spreadsheet writes fields that were never filled.
    Write("sheet.csv", "Nummer;Bezeichnung;;\n4500;Fracht;;\n4600;Zoll;;war 4500\n; ;;\n;;;\n");
    // The lines made of separators and blanks are not counted, so 2 are read. Row 4500 has nothing
    // in the nameless columns and is taken, whereas "war 4500" would be lost silently if its line
    // were not refused.
    EXPECT_EQ(shell.Run(R"("$host" import rows "$data/sheet.csv" --data "$data")").errors,
              "Line 3: \"war 4500\" stands in a column without a name\n"
              "Lines read: 2, imported: 1, refused: 1\n"
              "zerna-host: correct the refused lines and import the file again; what is there already only "
              "gets its values\n");
    Good(R"("$host" delete --row 4500 --yes --data "$data")");

    Write("areas.csv", "Nummer;Mitglieder\n"
                       "950;900\n"
                       "900;\"100;950\"\n"
                       "960;300-399\n"
                       "110;100\n"
                       "970;\"110;120\"\n");
    EXPECT_THAT(shell.Run(R"("$host" import cost-centres "$data/areas.csv" --data "$data")").errors,
                StartsWith("Line 3: 950 can't be a member: it is the area itself, or contains it\n"
                           "Line 4: there is no cost centre 300 to 399\n"
                           "Line 5: 110 is no area; choose another number for this one\n"
                           "Line 6: there is no cost centre 120\n"));
    // Of the five lines only 950 arrived. Area 900 still has the members from the constructor, so
    // a refused line did not change it halfway.
    EXPECT_EQ(List("cost-centres"), "Cost centre  Name       Responsible  Members\n"
                                    "-----------  ---------  -----------  -------\n"
                                    "        100  Fertigung  Anna Abel\n"
                                    "        110  Lager\n"
                                    "        900  Werk                    100-199\n"
                                    "        950                          900\n");
}

// The codes tell two kinds of refusal apart. 2 means that the command can't be understood, as with
// 1,234.50 or 31.02.2025. 1 means that the command is clear but the data don't allow it, as with
// an unknown cost centre, an area, or a date outside the fiscal years.
TEST_F(Kommandos, PostWhatCountsAtOnceOrNothing) {
    Check({
        {R"("$host" post 4000 100 1.234,50 Stahl --date 15.03.2025 --data .)", 0,
         "Posted 1.234,50: 4000 Material, 100 Fertigung (Id "},
        {R"("$host" post 4000 300 5 --date 15.04.2025 --data .)", 1,
         "Eingegebene Nummer 300 konnte nicht als Kostenstelle gefunden werden."},
        {R"("$host" post 4000 900 5 --date 15.04.2025 --data .)", 1, "keine bebuchbare Kostenstelle"},
        {R"("$host" post 4000 100 1,234.50 --date 15.03.2025 --data .)", 2, "is not an amount"},
        {R"("$host" post 4000 100 0,004 --date 15.03.2025 --data .)", 2, "is not an amount"},
        {R"("$host" post 4000 100 5 --date 31.02.2025 --data .)", 2, "is not a date"},
        {R"("$host" post 4000 100 5 --date 15.03.2035 --data .)", 1, "no fiscal year has this date"},
    });
    // sqlite3 separates columns with a bar, so this is one voucher with the sum 1234.5. The six
    // refused commands left nothing.
    EXPECT_EQ(Posted("4000"), "1|1234.5\n");
    EXPECT_EQ(Ask("SELECT count(*) FROM KostBuchungsStapel"), "1\n"); // none for April
}

// The octal 374 is ü in the Windows and Latin-1 code pages and is no valid UTF-8 on its own. The
// posted text has to be converted, while the folder with this byte in its name has to be opened as
// it is.
TEST_F(Kommandos, TakeTheWordsOfAScriptThatWindowsSaved) {
    // The search for küche also shows that case doesn't matter, not even for the umlaut. Good sees
    // only the code of the last command, ls, so that the earlier ones worked is proved by the
    // texts expected below.
    const std::string found = Good(R"(
        text=$(printf 'K\374che') folder=$data$(printf '\374')
        ln -s "$data" "$folder"
        "$host" post 4000 100 1 "$text" --date 01.2025 --data "$folder" && "$host" find küche --data "$data"
        mkdir "$data-$text"
        "$host" report Kostenstellenliste --date 01.2025 --data "$data" --output "$data-$text/$text.csv"
        ls "$data-$text")");
    // The program wrote its file under a UTF-8 name into a folder whose own name has the single
    // byte. ls prints the name as it is stored.
    EXPECT_THAT(found, AllOf(HasSubstr("Küche  "), HasSubstr("\nKüche.csv\n")));
}

// Starts twelve processes at once, a posting and an import in each of six rounds. A plain wait
// doesn't report that a background job failed, so each failing one leaves the file "failed", and
// the last line turns this into the exit code. The import takes rows.csv, which the constructor's
// Import left in the data folder.
TEST_F(Kommandos, WorkInSeveralTerminalsAtOnce) {
    Good(R"(for i in 1 2 3 4 5 6; do
                "$host" post 4000 100 1 --date 15.03.2025 --data "$data" || touch "$data/failed" &
                "$host" import rows "$data/rows.csv" --data "$data" || touch "$data/failed" &
            done >/dev/null
            wait
            test ! -e "$data/failed")");
    // Six vouchers of 1 each: none was lost or doubled while the processes competed for the
    // database.
    EXPECT_EQ(Posted("4000"), "6|6.0\n");
}

TEST_F(Kommandos, ImportPostingsAndTellWhichWereRefused) {
    // Both sections give the position of each field in a line, counted from 1. In the section Plan
    // the amount starts at column 3, and with Betrag12=YES twelve months follow one another, hence
    // the 14 fields in plan.csv. Ignorerows=1 skips the heading of march.csv.
    Write("formats.ini",
          "[Journal]\nMaxPos=4\nSeparator=;\nDezimal=,\nDatumformat=dd.mm.yyyy\nIgnorerows=1\n"
          "DatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
          "[Plan]\nMaxPos=3\nSeparator=;\nKostenart=1\nKostenstelle=2\nBetrag=3\nBetrag12=YES\n");
    Write("plan.csv", "4000;100;1;2;3;4;5;6;7;8;9;10;11;12\n");
    // The second line names cost centre 300, which the client doesn't have. It is the one refused
    // in the first import below.
    Write("march.csv", "Datum;Kostenart;Kostenstelle;Betrag\n"
                       "05.03.2025;4000;100;1.000,50\n"
                       "06.03.2025;4000;300;7\n"
                       "07.04.2026;8000;110;-20\n");
    // The cases build on one another: march.csv is stored first, then its name is taken, and
    // wrong.ini is written anew for each faulty setting. The code is 1 as soon as one line is
    // refused, although the other lines are stored. In part.csv the empty first line serves as the
    // skipped heading, and its three lines are counted as in part, refused and left out. A file
    // that is missing is reported before the format is examined, as more.csv with wrong.ini shows,
    // and an unknown setting in [Default] stops other sections, too.
    Check({
        {R"("$host" import postings march.csv --format formats.ini --section Journal --data .)", 1,
         "Lines read: 3, imported: 2, refused: 1\nzerna-host: copy what is missing into a file of another "
         "name"},
        {R"("$host" import postings march.csv --format formats.ini --section Journal --data .)", 1,
         "a file of this name was imported already, with postings of 03.2025"},
        {R"("$host" import postings plan.csv --format formats.ini --section Plan --date 01.2025 --data .)", 0,
         "Lines read: 1, imported: 1, refused: 0\n"},
        {R"((sed 's/\[Journal.*/&\nAnlageKoA=YES/' formats.ini) >part.ini
            printf '\n05.03.2025;4711;300;5\n05.03.2025;4000;300;5\n05.03.2025;4000;100;0\n' >part.csv
            "$host" import postings part.csv --format part.ini --section Journal --data .)",
         1,
         "Lines read: 3, imported: 0, in part: 1, refused: 1, left out: 1 without an amount or excluded by "
         "the section\n"},
        {R"("$host" import postings march.csv --format formats.ini --section Other --data .)", 1,
         "formats.ini has no section \"Other\""},
        {R"("$host" import postings march.csv --data .)", 2, "postings need --format FILE"},
        {R"(cp march.csv may.csv; "$host" import postings may.csv --format formats.ini --section Journal \
            --plan 0 --data .)",
         2, "section \"Journal\" describes postings, which no plan takes"},
        {R"("$host" import postings plan.csv --format formats.ini --section Plan --data .)", 2,
         "name its fiscal year with --date MONTH"},
        {R"(sed s/Betrag/Betrg/ formats.ini >wrong.ini
            "$host" import postings more.csv --format wrong.ini --section Journal --data .)",
         1, "there is no file more.csv"},
        {R"(cp march.csv more.csv; "$host" import postings more.csv --format wrong.ini --section Journal --data .)",
         1, "wrong.ini, section \"Journal\": there is no column or setting \"Betrg\""},
        {R"((cat formats.ini; printf '[Default]\nSeperator=;\n') >wrong.ini
            "$host" import postings more.csv --format wrong.ini --section Journal --data .)",
         1, "wrong.ini, section \"Default\": there is no column or setting \"Seperator\""},
        {R"(sed s/Betrag12=YES/Betrag12=YES\\nIst=yes/ formats.ini >wrong.ini
            "$host" import postings plan.csv --format wrong.ini --section Plan --date 01.2025 --data .)",
         1, "\"Ist=yes\" needs a number, or YES or NO in capitals"},
        {R"(printf '[Plan]\nMaxPos=3\nKostenart=1\nKostenstelle=3\nBetrag=3\nBetrag12=YES\n' >wrong.ini
            "$host" import postings plan.csv --format wrong.ini --section Plan --date 01.2025 --data .)",
         1,
         "section \"Plan\": Kostenstelle has a column that lies behind MaxPos or holds something else, too"},
        {R"(printf 'h\n05.03.2029;4000;100;5\n' >late.csv
            "$host" import postings late.csv --format formats.ini --section Journal --data .)",
         1, "zerna-host: \"zerna-host year\" makes the next fiscal year; then import the file again"},
        {R"("$host" import postings plan.csv --format formats.ini --section Plan --date 01.2029 --data .)", 1,
         "\"zerna-host year\" makes the next one"},
    });
    // Only the line of 05.03.2025 counts in row 4000. Plan values are no vouchers, and the refused
    // imports after it added none.
    EXPECT_EQ(Posted("4000"), "1|1000.5\n");
    EXPECT_EQ(Posted("8000"), "1|-20.0\n");

    // The exit code is kept in a variable because the mv that puts the rights back would replace
    // it. The refused undo leaves everything as it was, so the next one still takes back both
    // postings, and after that the name march.csv is free again. March.CSV is refused, since names
    // that differ only in case count as the same file.
    Check({
        {R"("$host" list batches --data .)", 0, "march Import 04.2026         1       -20,00\n"},
        {R"("$host" undo april.csv --data .)", 1, "there are no postings of april.csv"},
        {R"(mv rechte.ini all.ini
            printf "[$(id -un)]\nControlling=1\nControlling/Schreiben=1\n" >rechte.ini
            "$host" undo march.csv --data .; code=$?
            mv all.ini rechte.ini; exit $code)",
         1, "some of these postings are on cost centres that you may not see"},
        {R"("$host" undo march.csv --data .)", 0, "Took march.csv back, postings: 2\n"},
        {R"(sed -i /300/d march.csv
            "$host" import postings march.csv --format formats.ini --section Journal --data .)",
         0, "Lines read: 2, imported: 2, refused: 0"},
        {R"(cp march.csv March.CSV
            "$host" import postings March.CSV --format formats.ini --section Journal --data .)",
         1, "a file of this name was imported already"},
    });
    EXPECT_EQ(Posted("4000"), "1|1000.5\n");

    // Quantities of statistics rows have no vouchers.
    Import("rows", "Nummer;Bezeichnung;Art\n200;Stück;Statistik\n");
    // Row 200 is a Statistik, so its 8 are stored as a quantity without a voucher, while the 9 in
    // row 4000 become one.
    Write("june.csv", "Datum;Kostenart;Kostenstelle;Betrag\n05.06.2025;200;100;8\n05.06.2025;4000;100;9\n");
    // Two lines are imported, but undo reports one posting. The quantity can't be traced to its
    // file and stays, and the message therefore names the row and month that keep it.
    Check({
        {R"("$host" import postings june.csv --format formats.ini --section Journal --data .)", 0,
         "imported: 2"},
        {R"("$host" undo MARCH.csv --data .)", 0, "Took MARCH.csv back, postings: 2\n"},
        {R"("$host" undo june.csv --data .)", 0,
         "postings: 1\nImported quantities of these months stay until others take their place, whichever "
         "file they came from: 200 Stück in 06.2025\n"},
    });
    // The sum over no rows is NULL, which sqlite3 prints as nothing behind the bar.
    EXPECT_EQ(Posted("4000"), "0|\n");

    // A month that was closed after its postings were deleted keeps nothing of the file.
    Write("june.csv", "Datum;Kostenart;Kostenstelle;Betrag\n05.01.2025;4000;100;5\n05.06.2025;4000;100;9\n");
    // The file posts 5 in January and 9 in June. The voucher of January is found by its amount,
    // awk taking the line with a date of 2025 and so passing over the heading, and is deleted
    // before the month is closed. Undo then has one posting left, in June, and the closed January
    // doesn't stand in its way.
    Check({
        {R"("$host" import postings june.csv --format formats.ini --section Journal --data .)", 0,
         "imported: 2"},
        {R"("$host" delete $("$host" find 5,00 --data . | awk '/2025/ {print $1}') --data .)", 0,
         "Deleted 5,00"},
        {R"("$host" close 01.2025 --data . && "$host" undo june.csv --data .)", 0, "postings: 1\n"},
    });
}

// The file has debits and credits in separate columns, so it is imported once per section. The
// program remembers file and section together, as in ledger/Soll, and these tests settle which
// combinations exclude each other.
TEST_F(Kommandos, ImportALedgerByItsDebitsAndCredits) {
    // The column Konten ties accounts of the ledger to rows: 5100 leads to row 4000 and 4400 to
    // row 8000. Account 1200 belongs to none, and that is why its line is refused later.
    Import("rows",
           "Nummer;Bezeichnung;Art;Konten\n4000;Material;Kostenart;5100\n8000;Erlöse;Kostenart;4400\n");
    // MaxPos and Fremdsystem under [Default] apply to the three sections below. Soll reads column
    // 4 and Haben column 5, and BedCol0 names the column of the other side, which is 0,00 in the
    // lines that a section takes. ScaleBetrag=-1 turns the sign of the credits.
    Write("formats.ini", "[Default]\nMaxPos=5\nFremdsystem=FIBU\n"
                         "[Soll]\nDatumBuch=1\nFremdktoKA=2\nKostenstelle=3\nBetrag=4\nBedCol0=5\n"
                         "Datumformat=dd.mm.yyyy\n"
                         "[Haben]\nDatumBuch=1\nFremdktoKA=2\nKostenstelle=3\nBetrag=5\nBedCol0=4\n"
                         "Datumformat=dd.mm.yyyy\nScaleBetrag=-1\n"
                         "[Alles]\nDatumBuch=1\nFremdktoKA=2\nKostenstelle=3\nBetrag=4\n"
                         "Datumformat=dd.mm.yyyy\n");
    Write("ledger.csv", "05.03.2025;5100;100;700,00;0,00\n06.03.2025;4400;110;0,00;900,00\n"
                        "07.03.2025;1200;;0,00;50,00\n");
    // The command ends with --section and a blank, so that a section's name can simply be
    // appended.
    const std::string import =
                          R"("$host" import postings ledger.csv --format formats.ini --data . --section )",
                      soll = import + "Soll", haben = import + "Haben", alles = import + "Alles";
    // Soll takes the line with 700,00 and leaves two out. Alles has no condition and would bring
    // that line a second time, so it is refused, whereas Haben may follow. Haben stores 900,00 but
    // stumbles over account 1200. Undoing ledger/Haben takes back its one posting and leaves that
    // of Soll, and without the line of 1200 the section goes through.
    Check({
        {soll, 0, "imported: 1, refused: 0, left out: 2 without an amount or excluded by the section\n"},
        {soll, 1, "\"zerna-host undo ledger/Soll\" takes back those that are there"},
        {alles, 1, "a file of this name was imported already"},
        {haben, 1, "take the file back with \"zerna-host undo ledger/Haben\" and correct the file"},
        {R"("$host" undo ledger/Haben --data .; sed -i /1200/d ledger.csv)", 0, "postings: 1\n"},
        {haben, 0, "imported: 1, refused: 0, left out: 1 without an amount or excluded by the section\n"},
    });
    // The 900,00 of the credit column arrive as -900.0 because of ScaleBetrag=-1.
    EXPECT_EQ(Posted("4000") + Posted("8000"), "1|700.0\n1|-900.0\n");
    // Without a section, undo takes both parts back, 2 postings. Alles is then allowed and brings
    // the one line with an amount in column 4, and from now on Haben is the one that is kept out.
    Check({{R"("$host" undo ledger.csv --data .)", 0, "Took ledger.csv back, postings: 2\n"},
           {alles, 0, "imported: 1"},
           {haben, 1, "\"zerna-host undo"}});
}

TEST_F(Kommandos, ExportVouchersAndBalances) {
    // A section for export has to fit what is exported. Journal has a date and a cost centre,
    // Salden holds balances per row, Plan has twelve amounts per line where an export writes one,
    // and Falsch contains a misspelt field.
    Write("formats.ini", "[Journal]\nMaxPos=4\nDatumformat=dd.mm.yyyy\nIgnorerows=1\n"
                         "DatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
                         "[Salden]\nMaxPos=2\nKostenart=1\nBetrag=2\nSalden=YES\n"
                         "[Plan]\nMaxPos=2\nKostenart=1\nBetrag=2\nBetrag12=YES\n"
                         "[Falsch]\nMaxPos=2\nKostenart=1\nBetrg=2\n");
    // The arguments are kind, target, section and month. The written file is printed only if the
    // export succeeded, so that Check finds its content in the output. Targets start with ../
    // because the data folder is refused as a place for exports.
    Write("export.sh", R"("$host" export "$1" "$2" --format formats.ini --section "$3" --date "$4" --data . &&
                          cat "$2")");
    Good(R"(cd "$data" && "$host" post 4000 100 120,50 Leim --date 20.01.2025 --data .)");
    Good(R"(cd "$data" && "$host" post 4000 100 -20 Leim --date 21.01.2025 --data .)");
    // Vouchers come one per line, and the 20th and 21st both turn into the first day of the month.
    // Balances add them up: 120,50 - 20,00 = 100,50. Salden has no columns for date and cost
    // centre, so only row and amount are left. A month without vouchers is an error, not an empty
    // file.
    Check({
        {"sh export.sh vouchers ../v.csv Journal 01.2025", 0,
         "01.01.2025;4000;100;120,50\r\n01.01.2025;4000;100;-20,00\r\n"},
        {"sh export.sh balances ../b.csv Journal 01.2025", 0, "01.01.2025;4000;100;100,50\r\n"},
        {"sh export.sh balances ../b.csv Salden 01.2025", 0, "4000;100,50\r\n"},
        {"sh export.sh vouchers ../v.csv Salden 01.2025", 2, "section \"Salden\" describes balances"},
        {"sh export.sh balances ../b.csv Plan 01.2025", 2, "exports write one"},
        {"sh export.sh vouchers ../v.csv Falsch 01.2025", 1, "no column or setting \"Betrg\""},
        {"sh export.sh vouchers ../v.csv Journal 02.2025", 1,
         "there are no vouchers of 02.2025, and so ../v.csv has none"},
        {"sh export.sh vouchers ../v.csv Journal 02.2031", 1, "no fiscal year has this date"},
        {"sh export.sh vouchers kurse.txt Journal 01.2025", 1,
         "the data folder is for the system's own files"},
        {R"("$host" export vouchers ../v.csv --data .)", 2, "vouchers need --format FILE and --section NAME"},
    });
}

TEST_F(Kommandos, PostWhatRecursEachMonth) {
    // With --recurring a posting becomes a template under the given name and isn't yet a voucher
    // of January. Two templates share the name Miete and are posted together.
    Good(R"(cd "$data"
        "$host" post 4000 100 1200 Miete --date 01.2025 --recurring Miete --data .
        "$host" post 4000 110 300 Lagermiete --date 01.2025 --recurring Miete --data .
        "$host" post 4000 110 80 Leasing --date 01.2025 --recurring Leasing --data .)");
    // The ids are taken out by WithoutId because the expectation can't know them. Each name forms
    // a table of its own, whose widths depend only on its own lines.
    EXPECT_EQ(WithoutId(List("recurring")), "Leasing, fiscal year from 01.2025\n"
                                            "Date        Voucher  Text     Cost centre   Row  Amount\n"
                                            "----------  -------  -------  -----------  ----  ------\n"
                                            "01.01.2025           Leasing          110  4000   80,00\n"
                                            "\n"
                                            "Miete, fiscal year from 01.2025\n"
                                            "Date        Voucher  Text        Cost centre   Row    Amount\n"
                                            "----------  -------  ----------  -----------  ----  --------\n"
                                            "01.01.2025           Miete               100  4000  1.200,00\n"
                                            "01.01.2025           Lagermiete          110  4000    300,00\n"
                                            "\n");
    // March gets Miete by name, then the call without a name adds Leasing and skips Miete. The
    // template of Lagermiete is raised from 300 to 350 before April, and its id stays in the file
    // id. The templates move on into the years 2026 and 2027. Undoing April sets Miete back to
    // "last posted for 03.2025", and undoing March makes Leasing look as if it had never been
    // posted, so both can be posted again. The last case runs as a restricted user and returns the
    // code of its last command.
    Check({
        {R"("$host" recurring Miete --date 03.2025 --data .)", 0, "Miete, 03.2025: postings 2\n"},
        {R"("$host" recurring --date 03.2025 --data .)", 0,
         "Leasing, 03.2025: postings 1\nMiete, 03.2025: posted before; what was added since needs"},
        {R"("$host" recurring Strom --date 03.2025 --data .)", 1, "there are no such recurring postings"},
        {R"("$host" list recurring --data . | awk '/Lagermiete/ {print $1}' >id
            "$host" correct $(cat id) --date 02.03.2025 --data .)",
         1, "a recurring posting has the first day of each month"},
        {R"("$host" correct $(cat id) --amount 350 --data .)", 0,
         "Corrected 350,00: 4000 Material, 110 Lager"},
        {R"("$host" recurring Miete --date 04.2025 --data .; "$host" find lagermiete --data .)", 0,
         "  350,00"},
        {R"("$host" recurring Miete --date 01.2026 --data .; "$host" year --plan none --data .
            "$host" list recurring --date 01.2027 --data .)",
         0, "Miete, fiscal year from 01.2027, last posted for 01.2026\n"},
        {R"("$host" post 4000 110 15 Strom --date 01.12.2026 --recurring Abschläge --data .
            "$host" list recurring --date 01.2027 --data . | grep -e Abschl -e Strom)",
         0, "Abschläge, fiscal year from 01.2027"}, // which posted none yet
        {R"("$host" list recurring --date 12.2025 --data . | grep -c "fiscal year from 01.2025")", 0, "2\n"},
        {R"("$host" undo "Miete DB: 4.2025" --data .; "$host" undo "leasing db: 3.2025" --data .)", 0,
         "Took Miete DB: 4.2025 back, postings: 2\nTook leasing db: 3.2025 back, postings: 1\n"},
        {R"("$host" list recurring --date 12.2025 --data . | grep year)", 0,
         "Leasing, fiscal year from 01.2025\nMiete, fiscal year from 01.2025, last posted for 03.2025\n"},
        {R"("$host" recurring --date 03.2025 --data .; "$host" recurring Miete --date 04.2025 --data .)", 0,
         "Leasing, 03.2025: postings 1\nMiete, 03.2025: posted before; what was added since needs "
         "\"zerna-host post\"\n"
         "Miete, 04.2025: postings 2\n"},
        // Only who sees the cost centres.
        {ByResponsible(R"("$host" list recurring --data . | grep -c Miete
            "$host" report Zielerreichung --data .
            "$host" reopen --date 03.2025 --data .
            "$host" recurring --date 05.2025 --data .)"),
         1,
         "0\nzerna-host: the report has no lines for your cost centres, and you may not see all of them\n"
         "zerna-host: an open journal concerns all cost centres, and you may not see all of them\n"
         "zerna-host: some postings of Leasing are on cost centres that you may not see\n"},
    });
    // March keeps the old rent: 1200 + 300 + 80 = 1580. April and January 2026 have the raised
    // one: 1200 + 350 = 1550. April was posted twice but undone in between, so it counts once. A
    // month is stored as a date with the day 00.
    EXPECT_EQ(Ask("SELECT m_Buchungsdatum, sum(m_Betrag) FROM KostBeleg WHERE m_Aktualisiert = 1 GROUP BY 1"),
              "2025-03-00|1580.0\n2025-04-00|1550.0\n2026-01-00|1550.0\n");
}

TEST_F(Kommandos, DeleteRowsAndCostCentresThatNobodyNeeds) {
    // Row 4001 has an account attached, which must go with it. Row 9000 has 8000 in its formula,
    // and this keeps row 8000 from being deleted.
    Import("rows", "Nummer;Bezeichnung;Art;Formel;Konten\n4001;Tippfehler;Kostenart;;4001\n"
                   "9000;Marge;Kennzahl;100 / 8000;\n");
    // Area 910 lists 120 and 130 as single members, so deleting 130 has to change the area as
    // well.
    Import("cost-centres", "Nummer;Bezeichnung;Verantwortlich;Mitglieder\n120;Alt;;\n130;Neu;;\n"
                           "910;Auswahl;;\"120;130\"\n");
    // Gives cost centre 130 planned values without any posting. It is therefore not offered by
    // --unused, but can be deleted by its number.
    Good("\"$host\" plan 4000 130 100 --date 02.2025 --data \"$data\"");
    // Without --yes the command tells only what it would do, which is why the first case can be
    // followed by the real deletion and the third then finds no row 4001. --row together with
    // --settled is contradictory and gets the code 2.
    Check({
        {R"("$host" delete --row 4001 --data .)", 0,
         "Would delete row 4001 Tippfehler (with Konten der Zeile"},
        {R"("$host" delete --row 4001 --yes --data .)", 0, "Deleted row 4001"},
        {R"("$host" delete --row 4001 --data .)", 1, "there is no row 4001"},
        {R"("$host" delete --row 8000 --yes --data .)", 1, "Ergebniszeile 9000"},
        {R"("$host" delete --unused --data .)", 0, "Would delete cost centres 100 Fertigung, 110 Lager, 120"},
        {R"("$host" delete --unused --data .)", 0, "130 hat keine Buchungen, aber Werte"},
        {R"("$host" delete --cost-centre 130 --yes --data .)", 0,
         "Deleted cost centre 130 Neu (with Werte; taken out of Bereich 910)"},
        {R"("$host" delete --settled --yes --data .)", 0, "No cost centre can go"},
        {R"("$host" delete --row 4000 --settled --data .)", 2, "say what to delete"},
    });
    // The search covers the whole table, so 130 is neither a cost centre nor a member of area 910
    // any more.
    EXPECT_EQ(List("cost-centres").find("130"), std::string::npos);
    // 120 was named by --unused, but that call had no --yes.
    EXPECT_NE(List("cost-centres").find("120"), std::string::npos);
}

TEST_F(Kommandos, FindCorrectAndDeleteVouchers) {
    Good(R"(cd "$data"
        "$host" post 4000 100 1234,50 "Stahl, blank" --date 15.03.2025 --number 25-117 --data .
        "$host" post 4000 100 12 Stahl --quantity --date 16.03.2025 --data .
        "$host" post 8000 110 -80 Skonto --date 01.04.2026 --data .
        "$host" find stahl --data . | awk 'NR == 3 {print $1}' >id)");
    // Drops the two heading lines and the ids, so that whole result lines can be compared. As the
    // pipe ends with tail, a search without results gives an empty string here and no failure.
    const auto found = [&](const std::string& what) {
        return WithoutId(Good("\"$host\" find " + what + " --data \"$data\" | tail -n +3"));
    };
    // The search ignores case and sorts by date. The 12 were posted with --quantity and stand in
    // the column behind the amounts.
    EXPECT_EQ(found("stahl"), "15.03.2025  25-117   Stahl, blank          100  4000  1.234,50\n"
                              "16.03.2025           Stahl                 100  4000               12,00\n");
    // Part of a voucher number and the written amount lead to the same voucher.
    EXPECT_EQ(found("25-1"), found("1.234,50"));
    // An amount is found without its sign: 80 finds -80,00.
    EXPECT_EQ(found("80"), "01.04.2026           Skonto          110  8000  -80,00\n");
    // A voucher can move within its month but not into another, so 01.04.2025 is refused and
    // 17.03.2025 is not. Row 100 is a Kennzahl and takes no postings. The last case changes
    // amount, cost centre and date at once and leaves text and number alone.
    Check({
        {R"("$host" find stahl --date 04.2025 --data .)", 1, "no voucher has \"stahl\" in its text"},
        {R"("$host" correct $(cat id) --data .)", 2, "nothing says what is to be corrected"},
        {R"("$host" correct 1 --amount 5 --data .)", 1, "there is no voucher 1"},
        {R"("$host" correct $(cat id) --date 01.04.2025 --data .)", 1, "the voucher counts in 03.2025"},
        {R"("$host" correct $(cat id) --row 100 --data .)", 1, "keine bebuchbare Kostenart"},
        {R"("$host" correct $(cat id) --amount 1000 --cost-centre 110 --date 17.03.2025 --data .)", 0,
         "Corrected 1.000,00: 4000 Material, 110 Lager"},
    });
    EXPECT_EQ(found("blank"), "17.03.2025  25-117   Stahl, blank          110  4000  1.000,00\n");
    // The report has to follow the correction, too: the 1.000 now stand under cost centre 110 and
    // not under 100.
    EXPECT_THAT(Good(R"("$host" report Kostenstellenliste --date 03.2025 --rows 4000 --data "$data")"),
                HasSubstr(" 110  Lager\n4000  Material     1.000"));

    // A month that is closed, as the system's other programs close it, keeps what it has.
    Ask("UPDATE KostKreis SET m_dateGesperrt = \"2025-03-00\"");
    // A closed month refuses to change, delete or add anything. The message names the month
    // before, because close with an earlier month moves the limit back and so opens March.
    Check({
        {R"("$host" correct $(cat id) --amount 5 --data .)", 1, "03.2025 is closed for postings"},
        {R"("$host" delete $(cat id) --data .)", 1, "03.2025 is closed for postings"},
        {R"("$host" post 4000 100 5 --date 16.03.2025 --data .)", 1,
         "post in an open month, or open it with \"zerna-host close 02.2025\""},
    });
    Ask("UPDATE KostKreis SET m_dateGesperrt = \"\"");
    Check({{R"("$host" delete $(cat id) --data .)", 0, "Deleted 1.000,00: 4000 Material, 110 Lager"},
           {R"("$host" delete $(cat id) --data .)", 1, "there is no voucher"}});
    // What remains is the voucher with the quantity of 12, which Posted sums in the same column as
    // amounts.
    EXPECT_EQ(Posted("4000"), "1|12.0\n");
}

TEST_F(Kommandos, MakeTheNextFiscalYear) {
    // By default the new year is planned from the values of the last: 1234,50 of December 2026
    // become 1.235,00 for December 2027, rounded to whole units. Once 2027 exists, the next year
    // can end in 2028 only. Its last posting is then in March 2027, so a year planned from it
    // would lack April to December, and --plan forecast has to be asked for. A year may be shorter
    // than twelve months, and the next one begins right after it.
    Check({
        {R"("$host" post 4000 100 1234,50 --date 12.2026 --data .)", 0, ""},
        {R"("$host" year --data .)", 0, "Fiscal year 01.01.2027 to 31.12.2027 is ready.\n"},
        {R"("$host" plan 4000 100 --date 01.2027 --data .)", 0, "12.2027  1.235,00"},
        {R"("$host" year --until 12.2027 --data .)", 2, "the fiscal year ends between 01.2028 and 12.2028"},
        {R"("$host" post 4000 100 100 --date 03.2027 --data .)", 0, ""},
        {R"("$host" year --until 06.2028 --data .)", 1,
         "the last fiscal year has no actual values from 04.2027 to 12.2027, and the new one would have no "
         "plan in these months; --plan forecast"},
        {R"("$host" year --until 06.2028 --plan forecast --data .)", 0, "01.01.2028 to 30.06.2028"},
        {R"("$host" year --data .)", 0, "01.07.2028 to 30.06.2029"},
    });
}

// An insurance is posted ahead, and nobody has got to the months before it.
TEST_F(Kommandos, NameMonthsThatANewYearHasNoPlanFrom) {
    // Unit 1 has postings from March to May and in December 2026, and the message names the gap
    // between them, 06 to 11. Unit 2 has postings without a gap from July to September and isn't
    // named. After the forecast is set to 05.2026, months up to May come from postings and later
    // ones from the plan: 70,00 for May 2027 and 1200 / 12 = 100,00 for June. Then the command
    // prints one line only, which grep -c counts.
    Check({
        {R"(for month in 03 04 05 12; do "$host" post 4000 100 70 --date $month.2026 --data .; done &&
            "$host" plan 4000 100 1200 --date 01.2026 --year --data .)",
         0, ""},
        {R"(printf 'Nummer;Bezeichnung\n1;Werbung\n' >new.csv && "$host" import rows new.csv --unit 2 --data . &&
            "$host" import cost-centres new.csv --unit 2 --data . &&
            for month in 07 08 09; do "$host" post 1 1 5 --date $month.2026 --unit 2 --data .; done)",
         0, ""},
        {R"("$host" year --data .)", 0,
         "\"KOST 1\" has no postings in 06.2026, 07.2026, 08.2026, 09.2026, 10.2026, 11.2026, "
         "and no plan from these months.\n"
         "If they are still to come, delete the new year (\"zerna-host delete --year 01.2027\"),\n"
         "set \"zerna-host forecast 05.2026\", and make it with --plan forecast.\n"},
        {R"("$host" delete --year 01.2027 --yes --data . && "$host" forecast 05.2026 --data .)", 0, ""},
        {R"("$host" year --plan forecast --data . 2>&1 | grep -c .)", 0, "1\n"}, // that it is ready
        {R"("$host" plan 4000 100 --date 01.2027 --data .)", 0,
         "05.2027   70,00      0,00\n06.2027  100,00      0,00\n"},
    });
}

// A refused one leaves nothing behind for the next.
TEST_F(Kommandos, KeepTheWayToPlanWithTheYearThatItMade) {
    // Plans 1200 for 2026, the amount from which the following years are derived.
    Good(R"("$host" plan 4000 100 1200 --date 01.2026 --year --data "$data")");
    const char* const year = R"("$host" year --plan plan --surcharge 50 --data .)";
    // Opens the same database within the test process. A lock that is held here is for the program
    // the lock of another user.
    Ref<PtBase> base;
    ASSERT_EQ(PtBase::Open(shell.Data() / "mandant3.db", base), 0);
    const auto project = *PtAllSet<KostProjekt>(*base).begin();
    // The first KostProjekt record is locked against deletion only, and this is enough to stop the
    // making of a year. The lock must be released before the next Check, or the years below could
    // not be made either.
    ASSERT_EQ(project->Lock(LockMode::ReadNoDelete), 0);
    Check({{year, 1, "another program is working with it"}});
    ASSERT_EQ(project->UnLock(LockMode::ReadNoDelete), 0);
    // 2027 is made without a surcharge and has 1200, so the 50 % of the refused call were not
    // remembered. 2028 is made with it: 1200 * 1,5 = 1800. The plain call for 2029 repeats way and
    // surcharge of the last one: 1800 * 1,5 = 2700.
    Check({{R"("$host" year --plan plan --data .)", 0, "01.01.2027 to 31.12.2027"},
           {R"("$host" plan 4000 100 --date 01.2027 --data .)", 0, "Year     1.200,00"},
           {year, 0, "01.01.2028 to 31.12.2028"},
           {R"("$host" year --data .)", 0, "Planned amounts rose by 50,00 %, as the last time"},
           {R"("$host" plan 4000 100 --date 01.2029 --data .)", 0, "Year     2.700,00"}});
}

// Of fixed and variable amounts and quantities, for a cost centre and for an area.
TEST_F(Kommandos, ComputeKeyFiguresAsTheyAreWritten) {
    // March has for 100 in row 4000 600 + 400 = 1000, in 8000 2000 and in 7000 4; for 110 nothing,
    // 500 and 1. A quotient of the area rests on its sums: 1000 / 5 = 200. Constants and products
    // are worked out per cost centre and then added: 2250 + 250 = 2500, and 4 * 2000 + 1 * 500 =
    // 8500, not 5 * 2500.
    const struct {
        const char* formula;
        const char* fertigung;
        const char* werk;
    } cases[] = {
        {"4000 / 7000", "250", "200"},     {"4000 / 8000 * 100,0", "50", "40"},
        {"9101 - 10,0", "40", "30"}, // rests on the one above
        {"20000,0 / 4000", "20", "20"},    {"4000 * 2,0 + 250,0", "2.250", "2.500"},
        {"7000 * 3,0", "12", "15"},        {"8000 - (4000 - 4000 / 2,0)", "1.500", "2.000"},
        {"7000 * 8000", "8.000", "8.500"}, // 4 times 2,000, and once 500 at the other one
    };
    std::string rows = "Nummer;Art;Formel\n7000;Statistik;\n", numbers, fertigung = "100", werk = "900";
    for (const auto& each : cases) {
        // The number follows from the position in the table, from 9100 on. The third formula
        // refers to 9101, the second entry, so changing the order of the entries changes what it
        // computes.
        const std::string number = std::to_string(9100 + (&each - cases));
        rows += number + ";Kennzahl;" + each.formula + "\n";
        numbers += number + ";";
        fertigung += std::string(" ") + each.fertigung;
        werk += std::string(" ") + each.werk;
    }
    Import("rows", rows);
    const std::string listed = List("rows");
    // The list has to show the formulas in the spelling in which they were imported, constants
    // with their ",0" included.
    for (const auto& each : cases) EXPECT_THAT(listed, HasSubstr(each.formula + std::string("\n")));

    Write("formats.ini", "[Journal]\nMaxPos=6\nDatumformat=dd.mm.yyyy\n"
                         "DatumBuch=1\nArt=2\nKostenart=3\nKostenstelle=4\nBetrag=5\nMenge=6\n");
    // The amounts of row 4000 at cost centre 100 are split over the two values of the column Art,
    // so a formula that saw only one of them would miss the 1000.
    Write("march.csv", "05.03.2025;2;4000;100;600;0\n05.03.2025;3;4000;100;400;9\n"
                       "05.03.2025;3;8000;100;2000;0\n05.03.2025;3;8000;110;500;0\n"
                       "05.03.2025;3;7000;100;0;4\n05.03.2025;3;7000;110;0;1\n");
    Good(R"(cd "$data"; "$host" import postings march.csv --format formats.ini --section Journal --data .)");
    // Asks for all the formulas in one report. awk keeps the lines of 100 and 900, leaves out the
    // second field, which is the name, and prints the eight results in the order of the table.
    EXPECT_EQ(Good("\"$host\" report Kostenartenübersicht --date 03.2025 --cost-centre '100;900' --rows '" +
                   numbers + "' --data \"$data\" | awk '/^[19]00/ {print $1,$3,$4,$5,$6,$7,$8,$9,$10}'"),
              fertigung + "\n" + werk + "\n");
}

TEST_F(Kommandos, PlanAlternatives) {
    Write("formats.ini", "[Plan]\nMaxPos=3\nKostenart=1\nKostenstelle=2\nBetrag=3\nBetrag12=YES\n");
    // The plan has 1 to 12 for row 4000, in sum 78, and 5 each month for row 8000, in sum 60. The
    // alternative gets only row 4000, with ten times the values. In the report for February it
    // must therefore show 20 and 780 of its own, and 5 and 60 that come from the plan.
    Write("plan.csv", "4000;100;1;2;3;4;5;6;7;8;9;10;11;12\n8000;100;5;5;5;5;5;5;5;5;5;5;5;5\n");
    Write("more.csv", "4000;100;10;20;30;40;50;60;70;80;90;100;110;120\n");
    const char* const import = R"("$host" import postings more.csv --format formats.ini --section Plan \
        --date 01.2025 --plan 2 --data .)";
    Good(R"(cd "$data"; "$host" import postings plan.csv --format formats.ini --section Plan \
        --date 01.2025 --data .)");
    // The same import fails before the alternative exists and succeeds afterwards. A number that
    // is taken gives 1, and 31, outside the range, gives 2.
    Check({
        {import, 1, "there is no plan alternative 2; \"zerna-host alternative\" makes one"},
        {R"("$host" alternative 2 Ausbau --data .)", 0, "Plan alternative 2, Ausbau, is ready.\n"},
        {R"("$host" alternative 2 Umbau --data .)", 1, "there is a plan alternative 2 already"},
        {R"("$host" alternative 31 Umbau --data .)", 2, "the numbers 1 to 30"},
        {import, 0, "imported: 1"},
    });
    // The plan itself is listed as number 0.
    EXPECT_EQ(List("alternatives"), "Number  Plan alternative  Risks\n"
                                    "------  ----------------  -----\n"
                                    "     0  Originalplan\n"
                                    "     2  Ausbau\n");
    // What the alternative does not have is that of the plan.
    EXPECT_EQ(Good(R"("$host" report Planung --date 02.2025 --cost-centre 100 --alternative 2 --data "$data" |
                   awk 'NR == 2 {print} /^[48]000/ {print $1, $4, $15}')"),
              "Planung (Ausbau)\n4000 20 780\n8000 5 60\n");
}

// The second risk goes on in the next fiscal year.
TEST_F(Kommandos, RisksChangeThePlanOfAnAlternative) {
    Write("formats.ini", "[Plan]\nMaxPos=3\nKostenart=1\nKostenstelle=2\nBetrag=3\nBetrag12=YES\n");
    // 1000 a month for row 4000 make 12.000 for the year, to which the changes by risks are added
    // below.
    Write("plan.csv", "4000;100;1000;1000;1000;1000;1000;1000;1000;1000;1000;1000;1000;1000\n");
    // Two lines with the number 1 belong to one risk, an event and the measure against it. The
    // lines for 3 to 6 are refused for an unknown kind, an area, a row that is no Kostenart, and a
    // month without a fiscal year.
    Write("risks.csv", "Nummer;Bezeichnung;Art;Kostenstelle;Zeile;Änderung;Ab;Anzahl;Rhythmus\n"
                       "1;Stahl wird teurer;;100;4000;15 %;10.2025;3;\n"
                       "1;Stahl wird teurer;Maßnahme;100;4000;-50;12.2025;;\n"
                       "2;Ausfall;Eintritt;110;8000;-2.000,00;11.2025;2;Vierteljährlich\n"
                       "3;Ausfall;Schaden;110;8000;1;11.2025;;\n"
                       "4;Ausfall;;900;8000;1;11.2025;;\n"
                       "5;Ausfall;;110;100;1;11.2025;;\n"
                       "6;Ausfall;;110;8000;1;11.2027;;\n");
    // Without --plan this goes into the plan itself. With --plan 3 it is to fail, because an
    // alternative that shows risks takes its values from the plan and the risks.
    const char* const plan = R"("$host" import postings plan.csv --format formats.ini --section Plan \
        --date 01.2025 --data .)";
    const std::string intoSimulation = std::string(plan) + " --plan 3";
    // The second import of the risks finds the first ones there and replaces them, so the list
    // below has each line once. An alternative with risks can't be the base of another, and
    // --measures is refused where no risks are given.
    Check({
        {plan, 0, "imported: 1"},
        {R"("$host" import risks risks.csv --data .)", 1, "imported: 3, refused: 4"},
        {R"("$host" import risks risks.csv --data .)", 1, "Line 6: 900 is an area"}, // replaces them
        {R"("$host" alternative 3 Schlimm --risks 1-2 --data .)", 0, "Plan alternative 3, Schlimm, is ready"},
        {R"("$host" alternative 3 Schlimm --risks "1;7" --data .)", 1, "there is no risk 7"},
        {R"("$host" alternative 4 Schlimmer --risks 1 --of 3 --data .)", 1, "3 shows risks itself"},
        {R"("$host" alternative 4 Schlimmer --measures --data .)", 2, "only --risks has --measures"},
        {intoSimulation.c_str(), 1, "nimmt keine eigenen auf"},
    });
    // The total of a percentage is taken from the plan: 15 % of 1000 are 150, three times 450,00.
    // For a fixed change it is amount times number: 2 * -2.000,00.
    EXPECT_EQ(
        List("risks"),
        "Risk  Name               Kind      Unit  Cost centre   Row     Change  From     Times               "
        "    Total\n"
        "----  -----------------  --------  ----  -----------  ----  ---------  -------  ------------------  "
        "---------\n"
        "   1  Stahl wird teurer  Eintritt     1          100  4000    15,00 %  10.2025  3, Monatlich        "
        "   450,00\n"
        "   1  Stahl wird teurer  Maßnahme     1          100  4000     -50,00  12.2025  1                   "
        "   -50,00\n"
        "   2  Ausfall            Eintritt     1          110  8000  -2.000,00  11.2025  2, Vierteljährlich  "
        "-4.000,00\n");
    // Prints row and value of the year. Where a row has no values, the last field is its name,
    // which explains "4000 Material" and "8000 Erlöse" in the expectations.
    const auto planned = [&](const std::string& options) {
        return Good("\"$host\" report Planung --cost-centre 900 --data \"$data\" --alternative " + options +
                    " | awk '/^[48]000/ {print $1, $NF}'"); // of the year
    };
    // 12.000 + 450 = 12.450. Of risk 2 only November 2025 falls into this year, so -2.000 and not
    // -4.000.
    EXPECT_EQ(planned("3 --date 12.2025"), "4000 12.450\n8000 -2.000\n");
    // The second time is three months later, in February 2026. The plan has nothing for row 4000
    // in that year, and 15 % of nothing add no line.
    EXPECT_EQ(planned("3 --date 01.2026"), "4000 Material\n8000 -2.000\n");
    Good(R"("$host" alternative 3 "Nur Stahl" --risks 1 --measures --data "$data")");
    // Defined anew with risk 1 and its measure: 12.000 + 450 - 50 = 12.400. Risk 2 no longer takes
    // part, so row 8000 is empty.
    EXPECT_EQ(planned("3 --date 12.2025"), "4000 12.400\n8000 Erlöse\n");
    EXPECT_THAT(List("alternatives"), HasSubstr("3  Nur Stahl         1 with measures\n"));
    // The plan itself has not taken anything from the risks.
    EXPECT_EQ(planned("0 --date 12.2025"), "4000 12.000\n8000 Erlöse\n");
}

TEST_F(Kommandos, RisksGoOnInTheNextFiscalYear) {
    // Risk 1 counts three times from December 2026, so twice in 2027. Risk 2 ends within December.
    // The two lines for 3 are refused, one without a month and one for the 13th, which is a
    // closing period.
    Write("risks.csv", "Nummer;Kostenstelle;Zeile;Änderung;Ab;Anzahl\n"
                       "1;100;4000;10,00;12.2026;3\n"
                       "2;100;4000;1;12.2026;1\n"
                       "3;100;4000;1;;1\n"
                       "3;100;4000;1;13.2026;1\n");
    // The alternative is set up before the year 2027 exists. Making the year has to carry the
    // risks over into it.
    Check({
        {R"("$host" import risks risks.csv --data .)", 1,
         "Line 4: \"Ab\" is missing, the month from which on it counts\n"
         "Line 5: \"13.2026\" is a closing period, and nothing begins there\n"},
        {R"("$host" alternative 1 Winter --risks 1-2 --data .)", 0, ""},
        {R"("$host" year --data .)", 0, ""},
    });
    const auto planned = [&] {
        return Good(R"("$host" plan 4000 100 --date 01.2027 --alternative 1 --data "$data" | tail -1 |
                    awk '{print $2}')");
    };
    // January and February with 10,00 each.
    EXPECT_EQ(planned(), "20,00\n");
    // One that reaches it only now counts there, too.
    Write("risks.csv", "Nummer;Kostenstelle;Zeile;Änderung;Ab;Anzahl\n2;100;4000;1;12.2026;5\n");
    // The file holds risk 2 only, and risk 1 stays as it is. Now with five times, risk 2 reaches
    // January to April 2027 and adds 4 * 1,00 to the 20,00.
    Good(R"("$host" import risks "$data/risks.csv" --data "$data")");
    EXPECT_EQ(planned(), "24,00\n");
}

TEST_F(Kommandos, PlanMonthsYearsAndAreas) {
    // Makes the user responsible for area 900 itself and then runs the command with the lower
    // rights. Being responsible for an area doesn't open the cost centres in it, so there is none
    // to which the amount could be given.
    const std::string responsible = R"(printf "Nummer;Verantwortlich\n900;$(id -un)\n" >mine.csv
            "$host" import cost-centres mine.csv --data .
            )" + ByResponsible(R"("$host" plan 4000 900 10 --date 05.2025 --data .)");
    // The amount for an area is spread by what its cost centres have planned already, here 600 to
    // 200. Of 8000,40 cost centre 100 gets the whole amount 6000 and 110 the rest of 2000,40, each
    // in the month that it had. The 100 for May then split into 75 and 25. --by takes another row
    // as the measure and is refused if that row is empty or the target is a single cost centre.
    Check({
        {R"("$host" plan 4000 100 600 --date 02.2025 --data .)", 0,
         "Planned 600,00 for 02.2025: 4000 Material, 100 Fertigung"},
        {R"("$host" plan 4000 110 200 --date 03.2025 --data .)", 0, ""},
        {R"("$host" plan 4000 900 8000,40 --date 05.2025 --year --data .)", 0,
         "Planned 8.000,40 for the year from 01.2025"},
        {R"("$host" plan 4000 900 10 --date 05.2025 --by 8000 --data .)", 1,
         "no cost centre has anything in row 8000"},
        {R"("$host" plan 4000 100 10 --date 05.2025 --by 8000 --data .)", 1, "and 100 is none"},
        {responsible, 1, "no cost centres, or none that you may see"},
        {R"("$host" plan 4000 900 100 --date 05.2025 --data .)", 0, ""},
        {R"("$host" plan 8000 900 1200 --date 05.2025 --year --by 4000 --data .)", 0, ""},
        {R"("$host" plan 100 900 1200 --date 05.2025 --data .)", 1, "plan the rows that it is made of"},
        {R"("$host" plan 4000 100 600 --data .)", 2, "--date says which month is planned"},
        {R"("$host" plan 4000 100 99999999999999 --date 02.2025 --data .)", 1, "Der Wert ist zu groß."},
    });
    // Keeps the lines of months and of the year whose planned value isn't zero, so that the
    // expectations need to name only those.
    const auto planned = [&](const std::string& cell) {
        return Good("\"$host\" plan " + cell + R"( --data "$data" |
                    awk '/^[01Y]/ && $2 != "0,00" {print $1, $2}')");
    };
    // Both keep the months that they had.
    EXPECT_EQ(planned("4000 100 --date 12.2025"), "02.2025 6.000,00\n05.2025 75,00\nYear 6.075,00\n");
    EXPECT_EQ(planned("4000 110 --date 12.2025"), "03.2025 2.000,40\n05.2025 25,00\nYear 2.025,40\n");

    // Next year's wages, by what was paid in this one.
    Good(R"("$host" post 8000 110 30 Lohn --date 04.2025 --data "$data")");
    // Only 110 has a posting in row 8000, the 30 of April 2025, and so it gets the whole 500. The
    // planned values that both have in row 8000 don't count here.
    Good(R"("$host" plan 4000 900 500 --date 02.2026 --by 8000 --data "$data")");
    EXPECT_EQ(planned("4000 110 --date 12.2026"), "02.2026 500,00\nYear 500,00\n");

    // An area of those that are not settled. Its year is that of 100.
    Ask("UPDATE Kostenstelle SET m_ulFlags = m_ulFlags & ~0x70 | 0x60 WHERE m_ulNummer = 900");
    // Marks 110 as settled in April 2025. From then on it no longer belongs to the area, which now
    // takes in only what isn't settled.
    Ask("UPDATE Kostenstelle SET m_ulFlags = m_ulFlags | 2, m_dateAbgerechnet = \"2025-04-00\" "
        "WHERE m_ulNummer = 110");
    Check({{R"("$host" plan 4000 900 --date 12.2025 --data .)", 0, "in its last month, and not the sum"}});
    // March still shows the 2.000,40 of 110, but May has only the 75 of 100, without the 25. The
    // year counts the members of the last month, so it is 6.075,00, that of 100, and not the sum
    // of the lines above it.
    EXPECT_EQ(planned("4000 900 --date 12.2025"),
              "02.2025 6.000,00\n03.2025 2.000,40\n05.2025 75,00\nYear 6.075,00\n");
}

TEST_F(Kommandos, CloseMonths) {
    Import("rows", "Nummer;Bezeichnung;Art\n200;Stück;Statistik\n");
    // 100,00 for each month, the starting point for the calculation after closing.
    Good(R"("$host" plan 4000 100 1200 --date 01.2025 --year --data "$data")");
    Write("march.csv", "10.03.2025;4000;100;99,50\n");
    Write("f.ini", "[A]\nMaxPos=4\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
                   "Datumformat=dd.mm.yyyy\n");
    // The shell is started from this process and inherits the variable, so the commands can write
    // $source.
    setenv("source", ZERNA_SOURCE, 1);
    Good(
        R"(sed '1s/320/110/; 1s/6600/4000/; 3,5d' "$source/scripts/example/detail-plan.csv" >"$data/plan.csv")");
    // After closing March, nothing reaches the months up to it. The detail plan fills April with
    // 3.300,00 and leaves March at 0,00. Planning 2100 for the year keeps 100 each for January to
    // March and spreads the other 1800 over nine months, 200 each. With December closed no month
    // is left to take anything. Closing February last moves the limit back, and the posting that
    // failed before goes through.
    Check({
        {R"("$host" close 03.2027 --data .)", 1, "no fiscal year has this date"},
        {R"("$host" close 03.2025 --data .)", 0, "Closed up to 03.2025"},
        {R"("$host" post 4000 100 5 --date 15.03.2025 --data .)", 1, "03.2025 is closed"},
        {R"("$host" quantities --date 03.2025 --data .)", 1, "03.2025 is closed"},
        {R"("$host" plan 4000 100 5 --date 03.2025 --data .)", 1,
         "03.2025 is closed; \"zerna-host close 02.2025\" opens it"},
        {R"("$host" import postings march.csv --format f.ini --section A --data .)", 1,
         "open the closed months with \"zerna-host close\"; then import the file again"},
        {R"("$host" import detail-plans plan.csv --data .)", 0, "Months up to 03.2025 are closed and keep"},
        {R"("$host" plan 4000 110 --date 03.2025 --data . | awk '/0[34].2025/ {print $2}')", 0,
         "0,00\n3.300,00\n"},
        {R"("$host" plan 4000 100 2100 --date 03.2025 --year --data .)", 0, ""},
        {R"("$host" plan 4000 100 --date 03.2025 --data . | grep 0[34])", 0,
         "03.2025    100,00      0,00\n04.2025    200,00"},
        {R"("$host" close 12.2025 --data .)", 0, ""},
        {R"("$host" plan 4000 100 5 --date 03.2025 --year --data .)", 1, "all months of the year are closed"},
        {R"("$host" close 02.2025 --data .)", 0, ""},
        {R"("$host" post 4000 100 5 --date 15.03.2025 --data .)", 0, "Posted 5,00"},
    });
}

TEST_F(Kommandos, PlanRowsInPercentOfOthers) {
    // 12000 of row 8000 against 3000 of row 4000 are the 25 % expected below.
    Good(R"("$host" plan 8000 100 12000 --date 01.2025 --year --data "$data")");
    Good(R"("$host" plan 4000 100 3000 --date 01.2025 --year --data "$data")");
    const auto planned = [&] {
        return Good(R"("$host" plan 4000 100 --date 01.2025 --data "$data" | awk '/Year/ {print $2, $3}')");
    };
    // Only how the row is planned changes. The existing 3.000,00 are turned into the percentage
    // that gives the same amount.
    Import("rows", "Nummer;Prozent von\n4000;8000\n");
    EXPECT_EQ(planned(), "25,00 3.000,00\n");
    // Row 8000 would depend on 4000, which already depends on 8000. Row 100 is a Kennzahl, and row
    // 9 doesn't exist.
    Write("wrong.csv", "Nummer;Prozent von\n8000;4000\n100;8000\n4000;9\n");
    // The number 30 is now read as a percentage and not as an amount.
    Check({
        {R"("$host" plan 4000 100 30 --date 01.2025 --year --data .)", 0, "Planned 30,00 % for"},
        {R"("$host" import rows wrong.csv --data .)", 1,
         "Line 2: row 4000 is itself planned in percent, or made of this one\n"
         "Line 3: only a Kostenart is planned in percent\n"
         "Line 4: there is no row 9\n"},
    });
    // 30 % of 12000.
    EXPECT_EQ(planned(), "30,00 3.600,00\n");
    // Quantities are not planned in percent, so their table has no column for it.
    Check({{R"("$host" plan 4000 100 --quantity --date 01.2025 --data .)", 0, "Month    Plan    Actual"}});
    Import("rows", "Nummer;Prozent von\n4000;\n"); // in amounts again
    // The amount that the percentage last gave stays as planned value. The second number is now
    // the actual column, since the one for the percentage is gone.
    EXPECT_EQ(planned(), "3.600,00 0,00\n");
}

// That of the example client, for another row and cost centre.
TEST_F(Kommandos, PlanInDetail) {
    // Makes the source folder known to the shell, where the example plans are read.
    setenv("source", ZERNA_SOURCE, 1);
    // A detail plan owns the values of its row and cost centre: direct planning is refused, also
    // by way of the area 900, and --replace is needed to import it again. Without the item
    // Kataloge the year falls from 165.200,00 to 155.200,00. Exports write one file per row, cost
    // centre and year and overwrite none. The first two lines alone are a plan without items,
    // which empties the year and lets the next import through without --replace.
    Check({
        {R"(sed '1s/320/100/; 1s/6600/4000/' "$source/scripts/example/detail-plan.csv" >plan.csv)", 0, ""},
        {R"("$host" import detail-plans plan.csv --data .)", 0,
         "Planned by 4 items: 4000 Material, 100 Fertigung"},
        {R"("$host" plan 4000 100 --date 01.2025 --data .)", 0, "Year     165.200,00"},
        {R"("$host" import detail-plans plan.csv --data .)", 1,
         "4000/100 Kostenplanung 2025 existiert bereits.\nzerna-host: nothing was imported; --replace"},
        {R"("$host" plan 4000 100 5 --date 03.2025 --data .)", 1, "cost centre 100 has a detail plan"},
        {R"("$host" plan 4000 900 5 --date 03.2025 --year --data .)", 1, "cost centre 100 has a detail plan"},
        {R"("$host" plan 4000 110 5 --date 03.2025 --data .)", 0, "Planned 5,00"},
        {R"(sed '/Kataloge/d; s/Messestand/Messe/' plan.csv >less.csv)", 0, ""},
        {R"("$host" import detail-plans less.csv --replace --data .)", 0, "Planned by 3 items"},
        {R"("$host" plan 4000 100 --date 01.2025 --data .)", 0, "Year     155.200,00"},
        {R"("$host" import detail-plans plan.csv --replace --data .)", 0, "Planned by 4 items"},
        {R"("$host" import detail-plans plan.csv --date 01.2026 --data .)", 0, "Planned by 4 items"},
        {R"("$host" import detail-plans plan.csv --plan 3 --data .)", 1, "there is no plan alternative 3"},
        {R"("$host" import detail-plans none.csv --data .)", 1, "there is no file none.csv"},
        {R"(cp plan.csv plan.txt; "$host" import detail-plans plan.txt --data .)", 1,
         "plan.txt needs a name that ends with .csv"},
        {R"(mkdir empty && "$host" import detail-plans empty --data .)", 1,
         "there are no .csv files in empty"},
        {R"("$host" export detail-plans plans --data . && ls plans)", 0,
         "4000Kosten100_2025.csv\n4000Kosten100_2026.csv"},
        {R"("$host" export detail-plans plans --data .)", 1, "4000Kosten100_2025.csv existiert bereits"},
        {R"("$host" export wishes plans --data .)", 2, "\"wishes\" can't be exported"},
        {R"(printf 'Nummer;Prozent von\n4000;8000\n' >percent.csv; "$host" import rows percent.csv --data .)",
         1, "Line 2: Die Kostenart 4000 hat eine Detailplanung"},
        {R"(head -n 2 plan.csv >nothing.csv; "$host" import detail-plans nothing.csv --replace --data .)", 0,
         "Planned by 0 items"},
        {R"("$host" plan 4000 100 --date 01.2025 --data .)", 0, "Year     0,00"},
        {R"("$host" import detail-plans plan.csv --data .)", 0, "Planned by 4 items"},
    });
    // In the schedule the last column is what remains: 79.750,00 - 38.500,00 = 41.250,00.
    // Depreciation runs twice for June, and the vouchers still add up to 5.500,00, because the
    // second run takes the place of the first. For the same reason undo finds a single posting.
    Check({
        {R"(sed '1s/6220/8000/' "$source/scripts/example/machines.csv" >machines.csv)", 0, ""},
        {R"("$host" import detail-plans machines.csv --data .)", 0, "Planned by 3 items"},
        {R"("$host" schedule 8000 100 --data .)", 0, "2029   79.750,00     38.500,00   0,00   41.250,00"},
        {R"("$host" schedule 8000 100 1 --months --data .)", 0, "02.2029    2.750,00      2.750,00   0,00"},
        {R"("$host" schedule 8000 100 7 --data .)", 1, "the plan has no item 7"},
        {R"("$host" schedule 4000 100 --data .)", 1, "row 4000 has no loans or assets at cost centre 100"},
        {R"("$host" depreciate --date 06.2025 --data .)", 0, ""},
        {R"("$host" depreciate --date 06.2025 --data .)", 0, "Posted 5.500,00: depreciation of 06.2025"},
        {R"("$host" depreciate --date 06.2025 --unit 2 --data .)", 0,
         "There is nothing to write off in 06.2025"},
        {R"("$host" vouchers 8000 100 --date 06.2025 --data . | grep Sum)", 0, " 5.500,00"},
        {R"("$host" list batches --data .)", 0, "Abschreibungen Jun 2025 "},
        {R"("$host" undo "Abschreibungen Jun 2025" --data .)", 0, "back, postings: 1\n"},
    });
    Import("rows", "Nummer;Bezeichnung\n7310;Zinsen\n");
    // In March 2025 the row for interest gets 300,00: one month at 6 % on 12000 is 60,00, and the
    // discount of 240 is due at once.
    Write("loan.csv",
          "Finanzierungsplanung (Kostenstelle: 100, Zinszeile: 7310)\n"
          "Nr;Art;Bez;AufnDat;Betrag;Disagio;Tilgung;Zinszahlg;Laufzeit;Restschuld;Liq-Kz;Kommentar\n"
          "1;Fälligkeitsdarlehen;Halle;03.2025;12000;240;0;0;12.2025;0;1;\n"
          "1;XZI1;;;6;;;;;;;\n");
    Check({{R"("$host" import detail-plans loan.csv --data .)", 0, ""},
           {R"("$host" plan 7310 100 --date 03.2025 --data .)", 0, "03.2025  300,00"},
           {R"("$host" schedule 7310 100 1 --months --data .)", 0, "03.2025  12.000,00    300,00"}});
    const std::string user = Good("id -un | tr -d '\\n'");
    // Takes the right for all cost centres away. As the user isn't responsible for any, no detail
    // plan is left for him to see.
    Write("rechte.ini", "[" + user + "]\nControlling=1\nControlling/Schreiben=1\n");
    // The four that are left out are those of row 4000 for 2025 and 2026, the machines in row 8000
    // and the loan in row 7310. The export still ends with 0, because it says what is missing.
    Check({{R"("$host" import detail-plans plan.csv --date 01.2025 --data .)", 1,
            "Sie dürfen die Kostenstelle 100 nicht sehen."},
           {R"("$host" export detail-plans others --data .)", 0,
            "Detail plans written to others: 0\nLeft out, of cost centres that you may not see: 4"}});
    // Leaves a list that breaks off, as damaged data would. Commands that need the detail plans
    // have to report it, while the list of rows works on. Ask puts the statement between single
    // quotes for the shell, so texts in it need double quotes, which SQLite accepts where no
    // column has such a name.
    Ask("UPDATE KostDetailplanung SET m_setBasics = \"[{\"");
    // The check gets the right *=1 first, appended to the section of this user. Otherwise missing
    // rights could be the reason for its failure.
    Check({{R"("$host" export detail-plans others --data .)", 1, "not all data could be read"},
           {R"("$host" list rows --data .)", 0, "4000  Material"},
           {R"(echo '*=1' >>rechte.ini && "$host" check --data .)", 1, "not all could be checked"}});
    Ask("UPDATE KostDetailplanung SET m_setBasics = \"[]\" WHERE m_ulNummer = 0");
    Check({{R"("$host" check --data .)", 1, "not all could be checked"}});
}

TEST_F(Kommandos, KeepACommentOnThePlanOfAYear) {
    Write("plan.txt", "Zwei neue Maschinen\n");
    // The comment belongs to the fiscal year and not to the month: stored with 02.2026, it is read
    // with 12.2026, and 2025 has none. cmp proves that it comes back byte for byte. An output file
    // in the data folder is refused so that files like rechte.ini can't be overwritten.
    Check({
        {R"("$host" import comment plan.txt --date 02.2026 --data .)", 0, "The comment is stored.\n"},
        {R"("$host" comment --date 12.2026 --data .)", 0, "Zwei neue Maschinen\n"},
        {R"("$host" comment --date 12.2026 --output ../copy.txt --data . && cmp plan.txt ../copy.txt)", 0,
         "copy.txt"},
        {R"("$host" comment --date 12.2026 --output rechte.ini --data .)", 1, "the system's own files"},
        {R"("$host" comment --date 12.2025 --data .)", 1, "there is no comment on this plan"},
        {R"("$host" comment --date 12.2026 --alternative 1 --data .)", 1, "there is no plan alternative 1"},
        {R"("$host" import comment none.txt --data .)", 1, "none.txt kann nicht gelesen werden"},
    });
}

TEST_F(Kommandos, TellWhatToDoWhereSomethingIsInTheWay) {
    // Kept for the comparison below, which proves that the failing commands changed no row.
    const std::string rows = List("rows");
    // The length has to be given, since the text contains zero bytes and would otherwise end at
    // the first.
    Write("utf16.csv", std::string("N\0u\0m\0", 6));
    Write("latin.csv", "Nummer;Bezeichnung\n4000;Geb\xFChren\n");
    std::string many = "Nummer;Bezeichnung\n";
    // 2000 rows with names of 500 characters make about a megabyte, more than the file size limit
    // that the command below sets.
    for (int row = 5000; row < 7000; ++row) many += std::to_string(row) + ";" + std::string(500, 'x') + "\n";
    Write("many.csv", many);
    std::string formula = "4000";
    for (int i = 0; i < 100000; ++i) formula += " - 8000";
    Write("formula.csv", "Nummer;Art;Formel\n200;Kennzahl;" + formula + "\n");
    // ulimit -f stands in for a full disk: writing beyond the limit fails. The inner parentheses
    // keep the limit to that one command. A folder name of 300 characters is longer than file
    // systems usually allow and still has to end in the ordinary message.
    Check({
        {R"("$host" create 10010 Again --data .)", 1, "there is a client 10010 already"},
        {R"("$host" create 10020 Odd --from 13.2025 --data .)", 2, "a month from 1 to 12"},
        {R"("$host" list rows --data nowhere)", 1, "there is no folder nowhere"},
        {R"("$host" list rows --data $(printf '%0300d' 0))", 1, "there is no folder 000"},
        {R"("$host" list rows --client 5 --data .)", 1, "there is no client 5"},
        {R"("$host" import rows nothing.csv --data .)", 1, "there is no file nothing.csv"},
        {R"("$host" import rows utf16.csv --data .)", 1, "save it as \"CSV UTF-8\""},
        {R"("$host" import rows formula.csv --data .)", 1, "Line 2: the formula is too long"},
        {R"("$host" import cost-centres rows.csv --data .)", 1, "has a column \"Art\""},
        {R"((ulimit -f 600; "$host" import rows many.csv --data .))", 1, "Der Datenträger ist voll"},
        {R"((ulimit -f 100; "$host" create 10020 Neu --data .))", 1, "Der Datenträger ist voll"},
        {R"("$host" list rows --data . >/dev/full)", 1, "cannot write the output"},
    });
    // Neither the import that ran out of space nor the others left a part of their rows.
    EXPECT_EQ(List("rows"), rows);
    // The client whose making broke off isn't listed, not even halfway.
    EXPECT_THAT(List("clients"), testing::Not(HasSubstr("10020")));
    // A file that isn't valid UTF-8 is read in the Windows way, and the byte FC becomes the ü that
    // is expected in the list.
    Check({{R"("$host" import rows latin.csv --data .)", 0, "imported: 1"}});
    EXPECT_THAT(List("rows"), HasSubstr("Gebühren"));
}

TEST_F(Kommandos, AskWhoMayReadAndWrite) {
    const std::string user = Good("id -un | tr -d '\\n'");
    // Made while the rights still allow it, so that the later refusals concern the rights and not
    // a missing alternative.
    Good(R"("$host" alternative 1 Ausbau --data "$data")");
    // May read and see all cost centres, but Controlling/Schreiben is missing.
    Write("rechte.ini", "[" + user + "]\nControlling=1\nKOST/Berechtigung für alle Kostenstellen=1\n");
    // Commands that announce first work up to the announcement, and only --yes meets the refusal.
    // Deleting a voucher has no such step and is refused at once. Plan alternatives can't be seen
    // with these rights.
    Check({{R"("$host" list rows --data .)", 0, "4000  Material"},
           {R"("$host" plan 4000 100 --date 03.2025 --data .)", 0, "03.2025"},
           {R"("$host" plan 4000 100 5 --date 03.2025 --data .)", 1, "may not change this data"},
           {R"("$host" delete --cost-centre 110 --data .)", 0, "Would delete cost centre 110"},
           {R"("$host" delete --cost-centre 110 --yes --data .)", 1, "may not change this data"},
           {R"("$host" delete --year 2026 --data .)", 0, "Would delete fiscal year"},
           {R"("$host" delete 5 --data .)", 1, "may not change this data"},
           {R"("$host" empty --unit 1 --data .)", 0, "Would delete all data"},
           {R"("$host" empty --unit 1 --yes --data .)", 1, "may not change this data"},
           {R"("$host" exchange --data .)", 0, "would change places"},
           {R"("$host" exchange --yes --data .)", 1, "may not change this data"},
           {R"("$host" consolidate 01.2025 --check --data .)", 1, "has no members yet"},
           {R"("$host" consolidate 01.2025 --data .)", 1, "may not change this data"},
           {R"("$host" report Planung --date 03.2025 --alternative 1 --data .)", 1,
            "you may not see plan alternatives"}});
    // The opposite case: may write, but doesn't see all cost centres. Plan alternatives stay
    // hidden, whether they exist like 1 or not like 2.
    Write("rechte.ini", "[" + user + "]\nControlling=1\nControlling/Schreiben=1\n");
    Check({{R"("$host" alternative 1 Ausbau --risks 1 --data .)", 1, "you may not see plan alternatives"},
           {R"("$host" alternative 2 Ausbau --data .)", 1, "you may not see plan alternatives"}});
    Write("rechte.ini", "[" + user + "]\nControlling=1\n");
    Check({{R"("$host" post 4000 100 5 --date 15.03.2025 --data .)", 1, "may not change this data"},
           {R"("$host" create 10020 Neu --data .)", 1, "may not change this data"}});
    // The file has a section for somebody else only, so the user has no rights at all. If the file
    // is missing, the program refuses to work, and doesn't take this as permission for everybody.
    Write("rechte.ini", "[somebody]\n*=1\n");
    Check({{R"("$host" list clients --data .)", 1, "may not see this data"},
           {R"(rm rechte.ini; "$host" list clients --data .)", 1, "rechte.ini fehlt"},
           {R"("$host" create 10020 Neu --data .)", 1, "rechte.ini fehlt"}});
}

// Who is responsible for cost centre 110 posts there, and hears nothing of the other.
TEST_F(Kommandos, PostOnlyToCostCentresThatTheirUserSees) {
    // The login name is what the program compares with the column Verantwortlich and with the
    // section in rechte.ini. The line end of id has to go, or it would become part of both.
    const std::string user = Good("id -un | tr -d '\\n'");
    Import("cost-centres", "Nummer;Bezeichnung;Verantwortlich\n110;Lager;" + user + "\n");
    Import("rows", "Nummer;Bezeichnung;Art\n200;Stück;Statistik\n");
    // Posted with full rights before rechte.ini is changed. It is the amount that the restricted
    // user must not come across later.
    Good(R"(cd "$data"; "$host" post 4000 100 777 Gehalt --date 15.03.2025 --data .)");
    Write("rechte.ini", "[" + user + "]\nControlling=1\nControlling/Schreiben=1\n");
    Write("april.csv", "01.04.2025;4000;100;5\n01.04.2025;200;100;5\n01.04.2025;4000;110;6\n");
    Write("formats.ini", "[Journal]\nMaxPos=4\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
                         "Datumformat=dd.mm.yyyy\n");
    constexpr const char* hidden = "you may not see cost centre 100";
    // Each way that leads to cost centre 100 is tried: posting, quantity, correction, import and
    // comparison in a report. In april.csv the third line, for 110, is taken although the first
    // two are refused. Allocations and distribution keys concern all cost centres and are refused
    // as a whole. The batch shows its 2 vouchers but no sum, as that would give the 777 away.
    Check({{R"("$host" post 4000 100 5 --date 15.03.2025 --data .)", 1, hidden},
           {R"("$host" post 200 100 5 --date 15.03.2025 --data .)", 1, hidden},
           {R"("$host" post 200 110 5 --date 15.03.2025 --data .)", 0, "Set to 5,00"},
           {R"("$host" post 4000 110 5 Blech --date 15.03.2025 --data .)", 0, "Posted 5,00"},
           {R"(id=$("$host" find Blech --data . | awk 'NR == 3 {print $1}')
               "$host" correct $id --cost-centre 100 --data .)",
            1, hidden},
           {R"("$host" import postings april.csv --format formats.ini --section Journal --data .)", 1,
            "Sie dürfen die Kostenstelle 100 nicht sehen."},
           {R"("$host" report Ad-Hoc-Auswertung --cost-centre 110 --compare 100 --data .)", 1, hidden},
           {R"("$host" import allocations april.csv --data .)", 1, "may not see all of them"},
           {R"("$host" import distribution-keys april.csv --data .)", 1, "may not see all of them"},
           {R"("$host" list batches --data .)", 0, "Buchungen 03.2025            2\n"}});
    // 777 from before, 5 for Blech and 6 from april.csv, together 788.
    EXPECT_EQ(Posted("4000"), "3|788.0\n");

    // Nobody takes what he may see from a file.
    Write("own.csv", "100;" + user + ";\n950;" + user + ";A\n110;" + user + ";\n");
    // This section imports master data and could enter the user as the one responsible for 100, or
    // set up a new area. He would then see more than he was given.
    Write("formats.ini", "[Stamm]\nMaxPos=3\nKostenstelle=1\nVerantwortlich=2\nKStType=3\nAnlageKSt=YES\n"
                         "BezeichnungAktualisieren=YES\n");
    // The search for Gehalt is the proof: its voucher is at cost centre 100 and stays out of sight
    // after the import.
    Check({{R"("$host" import postings own.csv --format formats.ini --section Stamm --data .)", 1,
            "Lines read: 3, imported: 0, refused: 2"},
           {R"("$host" find Gehalt --data .)", 1, "zerna-host: no voucher has"}});
    EXPECT_EQ(List("cost-centres"), "Cost centre  Name   Responsible  Members\n"
                                    "-----------  -----  -----------  -------\n"
                                    "        110  Lager  " +
                                        user + "\n");
}

// An older rate would count in place of the one that can't be read.
TEST_F(Kommandos, StoreNothingAtAWrongExchangeRate) {
    Write("formats.ini",
          "[Dollar]\nMaxPos=5\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\nWaehrung=5\n"
          "Datumformat=dd.mm.yyyy\n");
    Write("dollar.csv", "10.03.2025;4000;100;125,00;USD\n");
    constexpr const char* import =
        R"("$host" import postings dollar.csv --format formats.ini --section Dollar --data .)";
    // Holds an older rate of 1,10 that can be read. With it the import would work and store about
    // 113,64 for 125,00 dollars, a wrong amount that nobody notices.
    const std::string rates = "Waehrung;9;$;USD\nKurs;USD;0;01.01.2025;1,10\n";
    Write("kurse.txt", rates + "Kurs;USD;0;01.03.2025;1.25.0\n");
    // Only what needs the rate is refused. Listing rows goes on in spite of the unreadable line.
    Check({{import, 1, "correct \"kurse.txt\""}, {R"("$host" list rows --data .)", 0, "4000  Material"}});
    Write("kurse.txt", rates + "Kurs;USD;0;01.03.2025;1,25\n");
    Check({{import, 0, "imported: 1"}});
    // 125,00 / 1,25 = 100,00, so the newer rate of March is the one used.
    EXPECT_EQ(Posted("4000"), "1|100.0\n");
}

// Their amount stays as it was converted.
TEST_F(Kommandos, CorrectVouchersInAnotherCurrency) {
    Write("kurse.txt", "Waehrung;9;$;USD\nKurs;USD;0;01.01.2025;1,25\n");
    Write("formats.ini",
          "[Dollar]\nMaxPos=6\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\nWaehrung=5\nText=6\n"
          "Datumformat=dd.mm.yyyy\n");
    Write("dollar.csv", "10.03.2025;4000;100;125,00;USD;Lizenz\n");
    Good(
        R"(cd "$data" && "$host" import postings dollar.csv --format formats.ini --section Dollar --data .)");
    // Looks the voucher up by its text each time, and ends with a blank so that the options can be
    // appended.
    const std::string correct =
        R"("$host" correct $("$host" find Lizenz --data "$data" | awk 'NR == 3 {print $1}') --data "$data" )";
    // The confirmation goes to the messages, which Good doesn't return. 2>&1 brings it into the
    // output.
    EXPECT_THAT(Good(correct + "--cost-centre 110 2>&1"),
                HasSubstr("Corrected 100,00: 4000 Material, 110 Lager"));
    // Moving the voucher leaves both amounts as they were, the converted 100 and the original 125.
    EXPECT_EQ(Ask("SELECT m_KostenStelle, m_Betrag, m_WaehrungsBetrag FROM KostBeleg"), "110|100.0|125.0\n");
    Good(correct + "--amount 80"); // Euro
    // The new amount is in the home currency, and the foreign one follows by the same rate: 80 *
    // 1,25 = 100.
    EXPECT_EQ(Ask("SELECT m_Betrag, m_WaehrungsBetrag FROM KostBeleg"), "80.0|100.0\n");
}

TEST_F(Kommandos, ShowThePlanOfAreasInTheHomeCurrency) {
    Write("kurse.txt", "Waehrung;9;$;USD\nKurs;USD;2;01.01.2025;2\n");
    // That a row is planned in a foreign currency is set here through a model: export it, insert
    // the two elements behind the number of row 4000, import it again and copy it to a new client
    // 20. The & in sed keeps the matched number in place.
    Good(R"(cd "$data" && "$host" model make 7 Import --data . &&
            "$host" export model ../models --model 7 --data . &&
            sed -i 's|<Nr>4000</Nr>|&<PlanInWährung/><Planwährung>USD</Planwährung>|' ../models/Modell7.xml &&
            "$host" import model ../models/Modell7.xml --replace --data . &&
            "$host" create 20 Import --from 01.2025 --data . && "$host" model copy 7 --client 20 --data . &&
            "$host" plan 4000 100 1000 --date 01.2025 --client 20 --data .)");
    // The cost centre shows the 1000 as planned in dollars and beside it 500,00 at the rate of 2.
    // An area could hold rows in several currencies, so it shows the 500,00 only, and the next
    // column is already the actual value.
    Check({
        {R"("$host" plan 4000 100 --date 01.2025 --client 20 --data .)", 0, "01.2025     1.000,00  500,00"},
        {R"("$host" plan 4000 900 --date 01.2025 --client 20 --data .)", 0, "01.2025  500,00      0,00\n"},
    });
}

TEST_F(Kommandos, KeepRisksOfCostCentresThatTheirUserDoesNotSee) {
    const std::string user = Good("id -un | tr -d '\n'");
    Import("cost-centres", "Nummer;Verantwortlich\n110;" + user + "\n");
    Import("risks", "Nummer;Kostenstelle;Zeile;Änderung;Ab\n1;100;4000;10;03.2025\n2;110;4000;20;03.2025\n");
    // Keeps the full rights as text, to put them back before the result is listed. The restricted
    // user would not see risk 1 there.
    const std::string all = Good(R"(cat "$data/rechte.ini")");
    Write("rechte.ini", "[" + user + "]\nControlling=1\nControlling/Schreiben=1\n");
    // An import replaces a risk as a whole. Risk 1 has a line for cost centre 100, which this user
    // doesn't see, so he would delete it unknowingly. Risk 2 lies at 110 only and may be replaced.
    Write("mine.csv", "Nummer;Kostenstelle;Zeile;Änderung;Ab\n1;110;4000;5;03.2025\n2;110;4000;30;03.2025\n");
    Check({{R"("$host" import risks mine.csv --data .)", 1,
            "Line 2: risk 1 also changes what you may not see\nLines read: 2, imported: 1"}});
    Write("rechte.ini", all);
    // Risk 1 is unchanged with 10,00 at cost centre 100, and risk 2 has gone from 20,00 to 30,00.
    EXPECT_EQ(Good(R"("$host" list risks --data "$data" | awk 'NR > 2 {print $1, $4, $NF}')"),
              "1 100 10,00\n2 110 30,00\n");
}

// Locks the only record of a class, or the first one, as somebody does who works with it.
TEST_F(Kommandos, LeaveAloneWhatSomebodyElseWorksWith) {
    // Creates the records that are locked below: without a posting there would be no values, batch
    // or voucher of which the first could be taken.
    Good(R"("$host" post 4000 100 5 --date 15.03.2025 --data "$data")");
    Write("more.csv", "Nummer;Bezeichnung\n3000;Neu\n4000;Anders\n");
    const std::string rows = List("rows");
    const char* const post = R"("$host" post 4000 100 5 --date 15.03.2025 --data .)";
    const char* const import = R"("$host" import rows more.csv --data .)";
    Ref<PtBase> base;
    ASSERT_EQ(PtBase::Open(shell.Data() / "mandant3.db", base), 0);
    // Holds the lock on the first record of a class while the command runs, and releases it before
    // the next call. An ASSERT that fails leaves only the lambda and not the test, so the calls
    // after it still run.
    const auto locked = [&](const auto& records, LockMode mode, const char* command) {
        const auto record = *records.begin();
        ASSERT_EQ(record->Lock(mode), 0);
        Check({{command, 1, "another program is working with it"}});
        ASSERT_EQ(record->UnLock(mode), 0);
    };
    locked(PtAllSet<KostProjekt>(*base), LockMode::ProjectWrite, post);
    locked(PtAllSet<KostWerteKSt>(*base), LockMode::Write, post);
    locked(PtAllSet<KostBuchungsStapel>(*base), LockMode::Write, post);
    locked(PtAllSet<KostZeile>(*base), LockMode::Write, import);
    Write("formats.ini", "[Journal]\nMaxPos=4\nDatumformat=dd.mm.yyyy\n"
                         "DatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n");
    // The locked values are those of cost centre 100, the only one posted to so far. The first
    // line is for 110 and could be stored, so the import meets the lock only at its second line
    // and has to give up the first as well.
    Write("march.csv", "05.03.2025;4000;110;7\n05.03.2025;4000;100;7\n");
    const char* const postings =
        R"("$host" import postings march.csv --format formats.ini --section Journal --data .)";
    locked(PtAllSet<KostWerteKSt>(*base), LockMode::Write, postings);
    const char* const correct =
        R"("$host" correct $("$host" find 5 --data . | awk 'NR == 3 {print $1}') --amount 6 --data .)";
    locked(PtAllSet<KostBeleg>(*base), LockMode::Write, correct);
    // After all these attempts there is only the voucher from the start, with its old amount.
    EXPECT_EQ(Posted("4000"), "1|5.0\n");
    EXPECT_EQ(List("rows"), rows);
    // The same commands work once the locks are gone. This shows that the lock was the only reason
    // for the refusals, and that the refused import left no mark that its file was there already.
    Check({{post, 0, "Posted"},
           {import, 0, "imported: 2"},
           {postings, 0, "imported: 2, refused: 0"},
           {correct, 0, "Corrected 6,00"}});
}

TEST_F(Kommandos, PassCostsOn) {
    Good(R"("$host" post 4000 110 1000 --date 15.03.2025 --data "$data")");
    // Passes 40 % of the 1000 at cost centre 110 on to 100. The second line continues row 9000
    // from April on and ends it with "keine". It leaves the name empty, which must not erase that
    // of the first line.
    Import("allocations", "Nummer;Bezeichnung;Verfahren;Kostenstelle;Zeile;Empfänger;Ab\n"
                          "9000;Umlage Lager;nach Prozent;110;4000;100=40;\n"
                          "9000;;;;;keine;04.2025\n");
    const auto lager = [&](const std::string& month) {
        return Good("\"$host\" allocate --date " + month + " --data \"$data\"");
    };
    EXPECT_THAT(lager("03.2025"), HasSubstr("100  Fertigung"));
    EXPECT_THAT(lager("03.2025"), HasSubstr("400,00"));
    EXPECT_THAT(lager("03.2025"), HasSubstr("9000 Umlage Lager")) << "a line for a later month has no name";
    // From April on nothing is passed on.
    EXPECT_THAT(lager("04.2025"), IsEmpty());
    // Giver and receiver cancel each other out. March was allocated three times above, and there
    // is still only one pair of values, so a run replaces the one before.
    EXPECT_EQ(Ask("SELECT m_dWerte_2 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 9000 ORDER BY 1"),
              "-400.0\n400.0\n");

    Import("allocations",
           "Nummer;Verfahren;Kostenstelle;Zeile;Empfänger\n9100;nach Prozent;110;4000;100=1\n");
    // Taken as a mere weight, the 1 of the only receiver would pass on everything. As a percentage
    // it is 1 % of 1000.
    EXPECT_THAT(lager("03.2025"), HasSubstr(" 10,00")) << "one percent is meant";

    // Each of the eight lines has a fault of its own, in the order of the reasons below. Row 4000
    // is among them because it exists but is a cost type and not a row that allocates.
    Write("wrong.csv", "Nummer;Verfahren;Stufe;Kostenstelle;Zeile;Empfänger\n"
                       "9001;nach Gefühl;;110;4000;100\n"
                       "9002;;;900;4000;100\n"
                       "9003;;;110;4001;100\n"
                       "9004;;;110;4000;900\n"
                       "9005;;;110;4000;100=viel\n"
                       "4000;;;110;4000;100\n"
                       "9006;;;;;100\n"
                       "9007;nach Prozent;;110;4000;100\n");
    // One run and a loop over its messages, as Check would repeat the import for each reason.
    const auto [code, output, errors] =
        shell.Run(R"("$host" import allocations "$data/wrong.csv" --data "$data")");
    EXPECT_EQ(code, 1);
    for (const char* const reason :
         {"\"nach Gefühl\" is none of", "900 is an area; only a cost centre can give", "there is no row 4001",
          "write \"Bereich 900\"", "\"100=viel\" has no weight", "but spreads nothing",
          "a new row needs a \"Kostenstelle\"", "needs percentages", "imported: 0, refused: 8"})
        EXPECT_THAT(errors, HasSubstr(reason));
}

TEST_F(Kommandos, PassCostsOnByHand) {
    Import("cost-centres", "Nummer;Bezeichnung\n120;Versand\n");
    Import("allocations", "Nummer;Bezeichnung;Verfahren;Kostenstelle;Zeile;Empfänger\n"
                          "9100;Fuhrpark;nach Prozent;120;4000;100=40\n"
                          "9200;Hausmeister;manuelle Umlage;110;4000;\n");
    // Turns a row with percentages into one that people post on. This works here because nobody
    // has posted on it yet. The way back is refused in the cases below, after a posting.
    Import("allocations", "Nummer;Verfahren\n9100;manuelle Umlage\n");
    // The user is responsible for 100, which receives, but not for 110, which gives. A posting on
    // an allocating row touches both sides.
    const std::string responsible = R"(printf "Nummer;Verantwortlich\n100;$(id -un)\n" >mine.csv
            "$host" import cost-centres mine.csv --data .
            )" + ByResponsible(R"("$host" post 9200 100 250 --date 15.03.2025 --data .)");
    // A posting on such a row charges the named cost centre and relieves the giver. The 250 on row
    // 9200 are then corrected to 300 on row 9100. Row 9100 thus has 40 + 300 = 340, shown as
    // -340,00 at its giver 120, and row 9200 is back to 0,00 at 110. The voucher can't move to a
    // cost type like 4000, which has no other side.
    Check({
        {R"("$host" post 9200 100 250 Regale --date 15.03.2025 --data .)", 0,
         "Posted 250,00: 9200 Hausmeister, 100 Fertigung"},
        {R"("$host" post 9100 100 40 Fahrten --date 15.03.2025 --data .)", 0, "Posted 40,00: 9100 Fuhrpark"},
        {R"("$host" post 9200 100 5 --recurring Haus --date 03.2025 --data .)", 1, "which does not recur"},
        {R"("$host" post 9200 100 5 --quantity --date 03.2025 --data .)", 1, "fehlt der IBL-Preis"},
        {R"("$host" find regale --data . | awk 'NR == 3 {print $1}' >id
            "$host" correct $(cat id) --row 4000 --data .)",
         1, "row 4000 is a cost type, and the row of this voucher allocates; delete the voucher"},
        {R"("$host" correct $(cat id) --amount 300 --row 9100 --data .)", 0,
         "Corrected 300,00: 9100 Fuhrpark, 100 Fertigung"},
        {R"("$host" vouchers 9100 120 --date 03.2025 --data .)", 0, "-340,00"},
        {R"("$host" vouchers 9200 110 --date 03.2025 --data . | tail -1)", 0, "  0,00\n"},
        {R"("$host" check --data .)", 0, ""},
        {R"(printf "Nummer;Verfahren\n9100;nach Prozent\n" >other.csv
            "$host" import allocations other.csv --data .)",
         1, "people posted on row 9100"},
        // Who may not see the cost centre that gives takes nothing from it.
        {responsible, 1, "nothing was posted: cost centre 110 is on the other side, and you may not see it"},
    });
}

TEST_F(Kommandos, StopWhereDataOfAnOlderProgramCannotBeRead) {
    // Without the recorded version the program takes the database for an older one and brings it
    // up to date before it works with it.
    Ask("DELETE FROM DatenbankVersion");
    Ask("UPDATE KostKreis SET m_mapPropDataExt = \"{}\""); // so the openings are to be brought up to date
    // Cost centre 900 gets data that break off in the middle, so that reading it fails during the
    // update.
    Ask("UPDATE Kostenstelle SET m_mapPropDataExt = \"[{\" WHERE m_ulNummer = 900");
    // The posting concerns only 100, which can be read. It is still refused, as the update failed
    // and openings may be out of date.
    Check({{R"("$host" list cost-centres --data .)", 1, "the data can't be read"},
           {R"("$host" post 4000 100 5 Holz --date 01.2025 --data .)", 1, "nothing was posted"}});
}

TEST_F(Kommandos, CopyTheQuantitiesOfLeadCostCentres) {
    const char* const copy = R"("$host" quantities --date 02.2025 --data .)";
    Check({{copy, 1, "Keine Kostenstellen mit Leitkostenstelle gefunden."}});
    Import("rows", "Nummer;Bezeichnung;Art\n7000;Fläche;Statistik\n");
    // 110 follows 120, which is created one line later in the same file.
    Import("cost-centres", "Nummer;Leitkostenstelle\n110;120\n120;\n");
    // This is no error: the cost centres are linked, but there is nothing to copy. Without any
    // link the case above gives 1.
    Check({{copy, 0, "02.2025: the lead cost centres have no quantities."}});
    Write("formats.ini", "[Mengen]\nMaxPos=4\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nMenge=4\n"
                         "Datumformat=dd.mm.yyyy\n");
    Write("area.csv", "01.02.2025;7000;120;250,5\n");
    Good(R"(cd "$data"; "$host" import postings area.csv --format formats.ini --section Mengen --data .)");
    // The second run finds a value at 110 and leaves it alone, since it could have been entered by
    // hand. --replace overwrites it.
    Check({{copy, 0, " 120  7000  Fläche    250,50          110  Lager  copied\n"},
           {copy, 0, "has its own"},
           {R"("$host" quantities --date 02.2025 --replace --data .)", 0, "copied"}});
    const auto [code, output, errors] = shell.Run(
        R"(cd "$data"; printf 'Nummer;Leitkostenstelle\n110;130\n' >lead.csv; "$host" import cost-centres lead.csv --data .)");
    EXPECT_EQ(code, 1);
    EXPECT_THAT(errors, HasSubstr("there is no cost centre 130"));
}

TEST_F(Kommandos, DistributeWhatHasNoCostCentre) {
    // Accounts 3000 to 3099 lead to row 4000. The postings below have an account but no cost
    // centre, so they wait there until a key says who bears them.
    Import("rows", "Nummer;Konten\n4000;3000-3099\n");
    Write("formats.ini", "[Fibu]\nMaxPos=3\nDatumBuch=1\nFremdktoKA=2\nBetrag=3\nFremdsystem=FIBU\n"
                         "Datumformat=dd.mm.yyyy\n");
    Write("fibu.csv", "10.03.2025;3010;100,00\n11.03.2025;3020;50,00\n");
    Good("cd \"$data\" && \"$host\" import postings fibu.csv --format formats.ini --section Fibu --data .");
    Check(
        {{R"("$host" distribute --date 03.2025 --data .)", 1, "auf Konto 3010 keine Verteilungsanweisung"}});
    // For 3000-3015 there are two keys, and the one from 03.2025 counts in March: 100 with the
    // weight 3, 110 without one and so with 1, which gives 75 % and 25 %.
    Import("distribution-keys", "Konto;Empfänger;Ab\n"
                                "3000-3015;100=3;\n"
                                "3020;\"100;110\";\n"
                                "3000-3015;\"100=3;110\";03.2025\n");
    // These keys are for subaccounts of 3020. The imported postings have none, so they must still
    // follow the general key for 3020.
    Import("distribution-keys", "Konto;Unterkonto;Empfänger\n3020;1;100\n3020;2;110\n");
    Write("wrong.csv", "Konto;Unterkonto;Empfänger\n"
                       "3030;;100-110\n"
                       "3040-3049;1;100\n"
                       "3059-3050;;100\n");
    Check({{R"("$host" import distribution-keys wrong.csv --data .)", 1, "names cost centres, or \"alle\""},
           {R"("$host" import distribution-keys wrong.csv --data .)", 1, "is for a single account"},
           {R"("$host" import distribution-keys wrong.csv --data .)", 1, "ends before it begins"}});
    EXPECT_THAT(Good(R"("$host" distribute --date 03.2025 --data "$data")"), HasSubstr("75,00 %"));
    // Of 100,00 on 3010, 75 go to 100 and 25 to 110, and the 50,00 on 3020 are halved. Cost centre
    // 110 has 25 + 25 = 50, and 100 has 75 + 25 = 100.
    EXPECT_EQ(Ask("SELECT m_dWerte_2 FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 4000 ORDER BY 1"),
              "50.0\n100.0\n");
    // The newest voucher comes from the distribution that ran just before. The last character of
    // the answer is the line end of sqlite3 and must not get into the command.
    const std::string id = Ask("SELECT max(id) FROM KostBeleg");
    const std::string change = "\"$host\" delete " + id.substr(0, id.size() - 1) + " --data .";
    Check({{change.c_str(), 1, "a distribution made this voucher"}});
    // Distributes 3020 in proportion to row 8000, in which no cost centre has a value, so there is
    // no share to compute.
    Import("distribution-keys", "Konto;Empfänger;Bezugszeile\n3020;;8000\n"); // nobody has revenue
    Check({{R"("$host" distribute --date 03.2025 --data .)", 1,
            "hat die Bezugszeile 8000 in diesem Monat keine"},
           {R"("$host" distribute --date 03.2025 --data .)", 1, "not distributed: 3020 with 50,00"}});
    Import("distribution-keys", "Konto;Empfänger;Bezugszeile\n3020;\"100;110\";\n");
    // Two postings at two cost centres each are the 4 vouchers. Afterwards the import is tied to
    // the distribution, and neither can be undone alone. Reopening the month deletes the
    // distribution and frees the import. The batch "Buchungen 04.2025" collects single postings
    // and is no file, so undo doesn't take it.
    Check({{R"("$host" distribute --date 03.2025 --data .)", 0, "4 vouchers distribute"},
           {R"("$host" undo fibu.csv --data .)", 1,
            "is journalised; \"zerna-host reopen --date 03.2025\" opens its month"},
           {R"("$host" undo Verteilung --data .)", 1,
            "\"zerna-host reopen --date 03.2025\" takes a distribution back"},
           {R"("$host" reopen --date 03.2025 --data .)", 0,
            "Der Verteilungsstapel \"Verteilung\" wurde gelöscht.\nAll postings of 03.2025 can be changed"},
           {R"("$host" undo fibu.csv --data .)", 0, "Took fibu.csv back, postings: 2"},
           {R"("$host" post 4000 100 5 --date 04.2025 --data . && "$host" undo "Buchungen 04.2025" --data .)",
            1, "is no file or run; \"zerna-host delete\" takes its postings back one by one"}});
}

// Hours have no key by which they could be distributed.
TEST_F(Kommandos, CorrectWhatHasNoCostCentre) {
    Import("rows", "Nummer;Konten\n4000;3000-3099\n");
    Import("distribution-keys", "Konto;Empfänger\n3010;110\n");
    Write("formats.ini", "[Fibu]\nMaxPos=4\nDatumBuch=1\nFremdktoKA=2\nBetrag=3\nMenge=4\nFremdsystem=FIBU\n"
                         "Datumformat=dd.mm.yyyy\n");
    // The line has an amount and a quantity, which become two vouchers. This is why undo reports 2
    // postings for a file with one imported line.
    Write("fibu.csv", "10.03.2025;3010;100,00;8\n");
    // Finds the two vouchers by their values and keeps an id for each, in the files amount and
    // hours.
    Good(R"(cd "$data"
        "$host" import postings fibu.csv --format formats.ini --section Fibu --data .
        "$host" find 100 --data . | awk 'NR == 3 {print $1}' >amount
        "$host" find 8 --data . | awk 'NR == 3 {print $1}' >hours)");
    // Cost centre 0 stands for those without one. The two vouchers appear on lines of their own,
    // and the sum has no quantity.
    EXPECT_EQ(WithoutId(Good(R"("$host" vouchers 4000 0 --date 03.2025 --data "$data")")),
              "Date        Voucher  Text  Cost centre   Row  Amount  Quantity\n"
              "----------  -------  ----  -----------  ----  ------  --------\n"
              "10.03.2025                              4000  100,00\n"
              "10.03.2025                              4000              8,00\n"
              "\n"
              "Sum                                           100,00\n");
    // The key covers the amount but not the hours, so distributing stops at 1 with one voucher
    // missing. The amount is already distributed and locked, whereas the hours can still be given
    // a cost centre, after which the batch closes. Reopening March allows the amount to be
    // deleted. The restricted user is refused even though these vouchers name no cost centre,
    // since they concern all of them.
    Check({
        {R"("$host" correct $(cat amount) --amount 110 --data .)", 0,
         "Corrected 110,00: 4000 Material, without cost centre"},
        {R"("$host" distribute --date 03.2025 --data .)", 1,
         "Im Buchungsstapel fibu FIBU-Import 03.2025 wurden nicht alle Buchungen ohne Kostenstelle verteilt. "
         "Es fehlen: 1\n"},
        {R"("$host" list batches --data .)", 0,
         "fibu FIBU-Import 03.2025         2       110,00        8,00\n"},
        {R"("$host" correct $(cat amount) --amount 5 --data .)", 1, "its month is distributed"},
        {R"("$host" undo fibu.csv --data .)", 1, "its month is distributed"},
        {ByResponsible(R"("$host" delete $(cat hours) --data .
            "$host" find 8 --data .
            "$host" vouchers 4000 0 --date 03.2025 --data .)"),
         1, "and you may not see all of them"},
        {R"("$host" correct $(cat hours) --cost-centre 100 --data .)", 0,
         "Corrected 8,00: 4000 Material, 100"},
        {R"("$host" distribute --date 03.2025 --data .)", 0, "Closed: fibu FIBU-Import 03.2025\n"},
        {R"("$host" reopen --date 03.2025 --data .; "$host" delete $(cat amount) --data .)", 0,
         "Deleted 110,00: 4000 Material, without cost centre"},
    });
    // The hours remain, now at cost centre 100.
    EXPECT_EQ(Posted("4000"), "1|8.0\n");
    // Once the hours are deleted too, the batch is empty and closes without anything to
    // distribute. It doesn't keep the name of the file occupied, so fibu.csv can be imported
    // again.
    Check({
        {R"("$host" delete $(cat hours) --data . && "$host" distribute --date 03.2025 --data .)", 0,
         "Closed: fibu FIBU-Import 03.2025\n"},
        {R"("$host" import postings fibu.csv --format formats.ini --section Fibu --data .)", 0,
         "imported: 1"},
        {R"("$host" undo fibu.csv --data .)", 0, "Took fibu.csv back, postings: 2"},
    });
}

TEST_F(Kommandos, AnalyseWhenItPays) {
    const char* const analysis = R"("$host" analysis break-even --data .)";
    // The rows stand in the order quantity, revenue, variable and fixed costs, and 0 means that
    // there is none. Each place takes a single row and no range. The last case repeats the plain
    // call and shows that none of the refused ones stored its rows.
    Check(
        {{analysis, 1, "nobody has said yet which rows are quantity, revenue and costs"},
         {R"("$host" analysis break-even --rows "0;8000;4000" --data .)", 2, "quantity, revenue, variable"},
         {R"("$host" analysis break-even --rows "0;8000;4000;4711" --data .)", 1, "there is no row 4711"},
         {R"("$host" analysis break-even --rows "0;8000;4000-8000;0" --data .)", 2,
          "\"4000-8000\" is not one row"},
         {R"("$host" analysis break-even --rows "0;8000;4000-4999;0" --data .)", 2,
          "\"4000-4999\" is not one row"},
         {R"("$host" analysis break-even --rows "0;8000; ;0" --data .)", 2, "\"\" is not one row"},
         {R"("$host" analysis break-even --rows "0;8000;4000;4000" --values Soll --data .)", 2, "is one of"},
         {analysis, 1, "nobody has said yet"}});
    Import("rows", "Nummer;Bezeichnung;Art\n5000;Miete;Kostenart\n");
    // Revenue of 1000 at cost centre 110, variable costs of 600 and fixed costs of 300 at 100. The
    // results below follow from these.
    for (const char* const posting : {"8000 110 1000", "4000 100 600", "5000 100 300"})
        Good(std::string("\"$host\" post ") + posting + " Januar --date 31.01.2025 --data \"$data\"");
    Good(R"("$host" forecast 01.2025 --data "$data")");
    // Of each unit of revenue 1 - 600 / 1000 = 0,4 are left, so 300 / 0,4 = 750,00 cover the fixed
    // costs. The rows are stored with the first call, and later ones do without them. At 100
    // pieces and a price of 12 the profit is 1200 - 600 - 300 = 300. A wanted profit needs another
    // value set to 0 that may give way. The refused call with 5000 and 4000 exchanged stores
    // nothing, as the 750,00 after it show, and four zeros remove the choice.
    Check({{R"("$host" analysis break-even --rows "0;8000;4000;5000" --data .)", 0,
            "Break-even-Umsatz        750,00\n"},
           {R"("$host" analysis break-even --values Jahresplan --data .)", 0, "Jahresplan 01.2025-12.2025\n"},
           {R"("$host" analysis break-even --cost-centre "100;110" --data .)", 0,
            "Gewinn                   -900,00  1.000,00\n"},
           {R"("$host" analysis break-even --what-if "Menge=100;Preis/Stück=12" --data .)", 0,
            "Gewinn                   100,00    300,00\n"},
           {R"("$host" analysis break-even --what-if "Gewinn=200" --data .)", 1,
            "\"Umsatz=0;Gewinn=200\" lets one give way"},
           {R"("$host" analysis break-even --what-if "Umsatz=0;Gewinn=200" --data .)", 0,
            "Gewinn                   100,00    200,00\n"},
           {R"("$host" analysis break-even --what-if "Umsatz=0;Gewinn %=120" --data .)", 1,
            "\"Gewinn %=120\" can't be reached"},
           {R"("$host" analysis break-even --what-if "Break-even-Menge=9" --data .)", 2, "only results from"},
           {R"("$host" analysis break-even --what-if "Ertrag=200" --data .)", 2, "is not like \"Umsatz="},
           {R"("$host" analysis break-even --rows "0;8000;5000;4000" --what-if "X=1" --data .)", 2, ""},
           {analysis, 0, "Break-even-Umsatz        750,00\n"},
           {R"("$host" analysis break-even --values Soll --data .)", 2, "is one of \"Ist\", \"Plan\""},
           {R"("$host" analysis break-even --rows "0;0;0;0" --data .)", 0, "The rows are stored"},
           {analysis, 1, "nobody has said yet"}});
}

TEST_F(Kommandos, SayThatABreakEvenAnalysisHasWhatIsCarriedForward) {
    Write("formats.ini",
          "[Stamm]\nMaxPos=2\nKostenstelle=1\nVorjahresvortrag=2\nBezeichnungAktualisieren=YES\n");
    // Marks 110 as a cost centre that carries its values forward from the year before.
    Write("projects.csv", "110;Vorjahresvortrag\n");
    // January 2026 has 10 of its own, and the 1000 of December 2025 are carried forward, hence
    // 1.010,00. The period is therefore given as "bis 01.2026", without a first month, because the
    // figures reach back beyond the fiscal year.
    Check(
        {{R"("$host" import postings projects.csv --format formats.ini --section Stamm --data .)", 0, ""},
         {R"("$host" post 8000 110 1000 --date 31.12.2025 --data .)", 0, ""},
         {R"("$host" post 8000 110 10 --date 31.01.2026 --data .)", 0, ""},
         {R"("$host" analysis break-even --rows "0;8000;0;0" --date 01.2026 --data .)", 0,
          "Ist bis 01.2026\n"},
         {R"("$host" analysis break-even --date 01.2026 --data .)", 0, "Umsatz                 1.010,00\n"}});
}
