/*
 * Runs the report, voucher and liquidity commands on a small client and compares what they print
 * or write, often character by character. The fixture builds that client anew for each test from
 * three rows, a key figure, two cost centres, their area and seven postings. Since nearly every
 * expected table is computed from these postings, changing one of them changes figures throughout.
 * Later tests add what they need, such as a forecast month, plans, categories or damaged pages.
 * The exit code tells a wrong request, 2, from one that the data can't answer, 1.
 */
#include "damage.h"
#include "shell.h"
#include "workbook.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// A workshop with two cost centres and postings in two months.
class Bericht : public testing::Test {
protected:
    // Area 900 takes in 100 to 899 and so adds up the two cost centres. Row 9000 subtracts the
    // costs from the revenue. For cost centre 100 in February that is 1.234,50 - 34,50 = 1.200 of
    // material and 12.000 - 1.200 = 10.800 of result. Cost centre 200 has costs but no revenue,
    // and nothing at all in January. With "set -e" the first failing command ends the script, and
    // its errors are shown below.
    Bericht() {
        const auto made = shell.Run(R"(set -e
"$host" create 10010 "Muster GmbH" --from 01.2025 --data "$data"
cd "$data/.."
cat >rows.csv <<END
Nummer;Bezeichnung;Art;Formel
4000;Umsatz;Kostenart;
5000;Material;Kostenart;
5100;Löhne und Gehälter der Fertigung;Kostenart;
9000;Ergebnis;Kennzahl;4000-4999 - 5000-5999
END
cat >stellen.csv <<END
Nummer;Bezeichnung;Verantwortlich;Mitglieder
100;Fräserei;Anna Beck;
200;Montage;;
900;Werk;;100-899
END
"$host" import rows rows.csv --data "$data"
"$host" import cost-centres stellen.csv --data "$data"
while read row stelle betrag datum text; do
    "$host" post $row $stelle $betrag "$text" --date $datum --data "$data"
done <<END
4000 100 9000 31.01.2025 Januar
4000 100 12000 28.02.2025 Februar
5000 100 500 15.01.2025 Stahlblech
5000 100 -34,50 03.02.2025 Gutschrift
5000 100 1234,50 12.02.2025 Stahlblech
5000 200 80 20.02.2025 Schrauben
5100 200 2000 28.02.2025 Februar
END)");
        EXPECT_EQ(made.code, 0) << made.errors;
    }

    // Starts beside the data folder, so files with plain names land there and not among the data.
    // The --data option is appended to the very end: in a script of several commands it reaches
    // the last one only, and the others have to bring their own. The exit code is that of the last
    // command as well, unless the script sets something else.
    Shell::Result Run(const std::string& command) const {
        return shell.Run("cd \"$data/..\"\nexport data\n" + command + " --data \"$data\"");
    }

    const Shell shell;
};

} // namespace

TEST_F(Bericht, PrintsAReportInOnePieceIntoAFile) {
    const auto printed = Run(R"("$host" report Kostenstellenliste --date 02.2025 --cost-centre "100;900")");
    // Progress or warnings would show up here, and they must not mix with a report that is sent to
    // a file.
    EXPECT_THAT(printed.errors, IsEmpty());
    // With no width given, the month and the year to date stand side by side, however wide that
    // gets. The area adds its cost centres: 1.200 + 80 = 1.280 of material and 12.000 - 1.280 -
    // 2.000 = 8.720 of result in February. A row without any values, like 5100 in cost centre 100,
    // still has a line, with 0 as its difference.
    EXPECT_EQ(printed.output, R"(Muster GmbH, KOST 1
Kostenstellenliste

                                            Ist     Plan   Diff.  Ist-Abw  Ist ZL%            Ist         Plan   Diff.  Ist-Abw  Ist ZL%
                                        02.2025  02.2025          02.2025  02.2025    01.25-02.25  01.25-02.25           -02.25   -02.25
----  --------------------------------  -------  -------  ------  -------  -------    -----------  -----------  ------  -------  -------
 100  Fräserei
4000  Umsatz                             12.000           12.000                           21.000               21.000
5000  Material                            1.200            1.200                            1.700                1.700
5100  Löhne und Gehälter der Fertigung                         0     0,0%                                            0     0,0%
9000  Ergebnis                           10.800           10.800                           19.300               19.300

 900  Werk
4000  Umsatz                             12.000           12.000                           21.000               21.000
5000  Material                            1.280            1.280                            1.780                1.780
5100  Löhne und Gehälter der Fertigung    2.000            2.000                            2.000                2.000
9000  Ergebnis                            8.720            8.720                           17.220               17.220
)");
}

TEST_F(Bericht, PutsAccountsBeforeTheirRow) {
    // The accounts stand above the row that sums them up. At 48 characters there is room for the
    // month alone.
    const char* const command =
        R"(COLUMNS=48 "$host" report Kostenstellenliste --accounts --rows "4000;5000" \
--date 02.2025 --cost-centre 900)";
    EXPECT_THAT(Run(command).output, HasSubstr(R"(
 900  Werk
      Kostbuchungen   12.000
4000  Umsatz          12.000  12.000
      Kostbuchungen    1.280
5000  Material         1.280   1.280
)"));
    // The vouchers are damaged now while rows and values can still be read, so the report could
    // print sums but not the accounts behind them. It has to fail.
    const DamagedPage page((shell.Data() / "mandant3.db").Native(), "KostBeleg");
    EXPECT_EQ(Run(command).code, 1) << "rows without the accounts that can't be read";
}

TEST_F(Bericht, ShowsTheAccountsOfAnAreaAndItsCostCentres) {
    // --year adds a column up to the month beside that of the month. The area comes first and its
    // cost centres follow, so 1.780 is 1.700 + 80. The accounts have no number of their own and
    // repeat the sum of their row here, since one account feeds each row.
    EXPECT_EQ(Run(R"("$host" report "Kostenstellenübersicht mit Konten/LA" --rows "4000;5000" --year \
        --date 02.2025 --cost-centre 900)")
                  .output,
              R"(Muster GmbH, KOST 1
Kostenstellenübersicht mit Konten/LA

                         900     900       100       100      200      200
                        Werk    Werk  Fräserei  Fräserei  Montage  Montage
                         Ist     Ist       Ist       Ist      Ist      Ist
                     02.2025  -02.25   02.2025    -02.25  02.2025   -02.25
----  -------------  -------  ------  --------  --------  -------  -------
      Kostbuchungen   12.000  21.000    12.000    21.000
4000  Umsatz          12.000  21.000    12.000    21.000
      Kostbuchungen    1.280   1.780     1.200     1.700       80       80
5000  Material         1.280   1.780     1.200     1.700       80       80
)");
}

TEST_F(Bericht, FitsAReportToTheTerminal) {
    // Too wide for 64 characters, so the table is cut between columns and goes on below, where the
    // number and name of each cost centre are repeated. Long headings are shortened. The
    // differences of cost centre 200 show 0 for revenue, although its actual value is blank.
    const auto printed = Run(R"(COLUMNS=64 "$host" report Kostenartenübersicht --date 02.2025)");
    EXPECT_EQ(printed.output, R"(Muster GmbH, KOST 1
Kostenartenübersicht: Plan/Ist-Vergleich

                   Ist       Ist          Ist       Ist   Diff.
               02.2025   02.2025      02.2025   02.2025
                  4000      5000         5100      9000    4000
                Umsatz  Material  Löhne und .  Ergebnis  Umsatz
---  --------  -------  --------  -----------  --------  ------
100  Fräserei   12.000     1.200                 10.800  12.000
200  Montage                  80        2.000    -2.080       0
900  Werk       12.000     1.280        2.000     8.720  12.000

                  Diff.        Diff.     Diff.
                   5000         5100      9000
               Material  Löhne und .  Ergebnis
---  --------  --------  -----------  --------
100  Fräserei     1.200            0    10.800
200  Montage         80        2.000    -2.080
900  Werk         1.280        2.000     8.720
)");

    // The month and the year to date stay together each.
    const auto list = Run(R"(COLUMNS=60 "$host" report Kostenstellenliste --date 02.2025 --cost-centre 900)");
    EXPECT_EQ(list.output, R"(Muster GmbH, KOST 1
Kostenstellenliste

                                            Ist   Diff.
                                        02.2025
----  --------------------------------  -------  ------
 900  Werk
4000  Umsatz                             12.000  12.000
5000  Material                            1.280   1.280
5100  Löhne und Gehälter der Fertigung    2.000   2.000
9000  Ergebnis                            8.720   8.720

                                                Ist   Diff.
                                        01.25-02.25
----  --------------------------------  -----------  ------
 900  Werk
4000  Umsatz                                 21.000  21.000
5000  Material                                1.780   1.780
5100  Löhne und Gehälter der Fertigung        2.000   2.000
9000  Ergebnis                               17.220  17.220
)");
}

TEST_F(Bericht, PutsRowsAgainstCostCentres) {
    // The result is computed from the rows that its formula names, whether or not they are
    // selected: 4000 is not among the rows asked for, yet 10.800 is 12.000 - 1.200. Without
    // revenue, cost centre 200 comes to 0 - 80 - 2.000 = -2.080.
    const auto printed =
        Run(R"("$host" report Kostenstellenübersicht --date 02.2025 --rows "5000;5100;9000")");
    EXPECT_EQ(printed.output, R"(Muster GmbH, KOST 1
Kostenstellenübersicht
Ist per 02.2025

                                             100      200    900
                                        Fräserei  Montage   Werk
----  --------------------------------  --------  -------  -----
5000  Material                             1.200       80  1.280
5100  Löhne und Gehälter der Fertigung              2.000  2.000
9000  Ergebnis                            10.800   -2.080  8.720
)");
}

// Report files show the cost-centre list in the place of these.
TEST_F(Bericht, ComparesAreasWithTheirCostCentres) {
    // Turns the list around: each row names the cost centres of the area below it and closes with
    // their sum, 1.200 + 80 = 1.280. Cost centre 100 keeps its line under 5100 although it has
    // nothing there. The long name is cut to fit 44 characters.
    const auto printed =
        Run(R"(COLUMNS=44 "$host" report Bereichsvergleich --date 02.2025 --rows "5000;5100")");
    EXPECT_THAT(printed.output, StartsWith(R"(Muster GmbH, KOST 1
Bereichsvergleich

                                     Ist
                                 02.2025
----  -------------------------  -------
 900  Werk

5000  Material
 100  Fräserei                     1.200
 200  Montage                         80
      Bereichssumme                1.280

5100  Löhne und Gehälter der F…
 100  Fräserei
 200  Montage                      2.000
      Bereichssumme                2.000
)"));
}

TEST_F(Bericht, ShowsTheCostCentresOfCategories) {
    // Writes the categories straight into the tables: two settings, Region and Sparte, with two
    // values each. A comparison is 1 or 0 in SQLite, so 1 + (m_ulNummer = 200) gives 2 to cost
    // centre 200 and 1 to the others. That puts 200 alone into Süd, while the second category is
    // the same for all cost centres.
    const auto made = shell.Run(R"(sqlite3 "$data/mandant3.db" "
INSERT INTO KostKreisProperty (id, version, owner, position, m_ulID, m_strWert)
SELECT 1000 + id, 1, id, 1, 34, '<KostCategoriesSettings><List>
<KostCategoriesSetting><Title>Region</Title><IsVisible>true</IsVisible></KostCategoriesSetting>
<KostCategoriesSetting><Title>Sparte</Title><IsVisible>true</IsVisible></KostCategoriesSetting>
</List></KostCategoriesSettings>' FROM KostKreis;
INSERT INTO KostCategory SELECT 2000 + column1, 1, (SELECT m_ulTopfKostKreis FROM Kostenstelle), column2, column3,
column1, column4 FROM (VALUES (1, 0, 1, 'Nord'), (2, 0, 2, 'Süd'), (3, 1, 1, 'Holz'), (4, 1, 2, 'Metall'));
UPDATE Kostenstelle SET m_ulKostCategory_0 = 1 + (m_ulNummer = 200), m_ulKostCategory_1 = 2;")");
    ASSERT_EQ(made.code, 0) << made.errors;
    // Names of categories are found regardless of case, "region" for Region. Naming both values of
    // Sparte is the same as no choice, so the heading says "Alle". Süd leaves cost centre 200,
    // whose values are therefore also the total.
    EXPECT_EQ(Run(R"("$host" report "Kategorien KSt-Übersicht" --date 02.2025 --rows "5000;5100" \
        --categories "region=Süd;Sparte=Holz;Metall")")
                  .output,
              R"(Muster GmbH, KOST 1
Kategorien KSt-Übersicht
* Region: Süd
  Sparte: Alle
Ist per 02.2025

                                                    200
                                        GESAMT  Montage
----  --------------------------------  ------  -------
5000  Material                              80       80
5100  Löhne und Gehälter der Fertigung   2.000    2.000
)");
    // Metall exists, but under Sparte. A value is looked up within the category it is asked for,
    // and the message lists what there is in the same form that the option takes.
    const auto refused = Run(R"("$host" report "Kategorien KoA-Info" --categories "Region=Metall")");
    EXPECT_EQ(refused.code, 1);
    EXPECT_THAT(refused.errors, HasSubstr(R"(there is no category "Region=Metall"; there are )"
                                          R"("Region=Nord;Süd;Sparte=Holz;Metall")"));
}

// The plan is empty.
TEST_F(Bericht, MarksDeviationsUpToTheForecastDate) {
    // The confirmation goes to the error stream and leaves standard output free for reports. The
    // next command depends on this month.
    EXPECT_EQ(Run(R"("$host" forecast 02.2025)").errors, "Actual values count up to 02.2025.\n");
    // Without a plan, whatever was posted in rows 4000 and 5000 lies beyond the second limit and
    // gets "!!", in the months as well as in the total. The result in 9000 is shown without marks.
    // The total adds up to the forecast month, 9.000 + 12.000 = 21.000, and the months after it
    // stay blank.
    EXPECT_EQ(Run(R"("$host" report Abweichungsanalyse --cost-centre 100)").output, R"(Muster GmbH, KOST 1
Abweichungsanalyse
(Grenzwerte: 2,00% / 8,00%)

                                          Gesamt   Januar   Februar  März  April   Mai  Juni  Juli  August  Septem.  Oktober  Novemb.  Dezemb.
                                            2025     2025      2025  2025   2025  2025  2025  2025    2025     2025     2025     2025     2025
----  --------------------------------  --------  -------  --------  ----  -----  ----  ----  ----  ------  -------  -------  -------  -------
 100  Fräserei
4000  Umsatz                            !!21.000  !!9.000  !!12.000
5000  Material                           !!1.700    !!500   !!1.200
5100  Löhne und Gehälter der Fertigung
9000  Ergebnis                            19.300    8.500    10.800
)");
}

// February was posted, too, but counts as planned.
TEST_F(Bericht, ForecastsTheYearFromTheForecastDateOn) {
    // Three commands in one script: the first two name their folder themselves, the last gets it
    // from Run. The plan is 400 each in January and March, 800 for the year.
    EXPECT_EQ(Run(R"("$host" forecast 01.2025 --data "$data"
"$host" plan 5000 100 400 --date 01.2025 --data "$data"
"$host" plan 5000 100 400 --date 03.2025)")
                  .code,
              0);
    // Actual values count up to January only. Plan progress is therefore 500 of January plus the
    // 400 still planned, 900, and the 1.200 posted in February don't enter. January is 100 above
    // its 400, hence the 25,0%. The same 100 are 12,5% of the yearly plan of 800. The negative
    // forecast, 1.000, lies 200 or 25,0% above that plan; the positive one equals it.
    EXPECT_EQ(Run(R"("$host" report Prognosevergleich --cost-centre 100 --rows 5000)").output,
              R"(Muster GmbH, KOST 1
Prognosevergleich

                       Plan  Planfortschr.  neg. Progn.  pos. Progn.    Ist-Ab  PlanFo. - Plan         neg. Progn.         pos. Progn.
                01.25-12.25    01.25-12.25  01.25-12.25  01.25-12.25    -01.25      = Ist-Abw.              - Plan              - Plan
----  --------  -----------  -------------  -----------  -----------    ------  --------------  -----  -----------  -----  -----------  ----
 100  Fräserei
5000  Material          800            900        1.000          800     25,0%             100  12,5%          200  25,0%            0  0,0%
)");
    // The month of this report comes from the forecast command, so a date is a wrong request and
    // not a matter of data.
    EXPECT_EQ(Run(R"("$host" report Prognosevergleich --date 02.2025)").code, 2);
    // The same situation as a degree of attainment: 900 expected against 800 planned is 1,125,
    // shown as 1,13.
    EXPECT_THAT(
        Run(R"("$host" report Zielerreichung --cost-centre 100 --rows 5000)").output,
        AllOf(StartsWith("Muster GmbH, KOST 1\nZielerreichung (kostenstellenspezifisch 1)\n"
                         "Material (Grenzwerte: 2,00% / 8,00%)\n"),
              HasSubstr(" 100  Fräserei  !!1,13     800     !!900    !!500        500               400\n")));
}

// Of all cost centres together, unless somebody asks for others.
TEST_F(Bericht, ShowsWhatTheYearMayComeTo) {
    // The report needs a forecast month within the year, which is set here for both reports below.
    ASSERT_EQ(Run(R"("$host" forecast 02.2025)").code, 0);
    // The line runs on from month to month: 9.000 - 500 = 8.500 in January, plus 8.720 in February
    // makes 17.220. These are the two cost centres together. Were area 900 added to them, every
    // amount would count twice.
    EXPECT_THAT(Run(R"("$host" report Prognose)").output,
                AllOf(HasSubstr("      GESAMT / 9000 Ergebnis\n"),
                      HasSubstr("9000  lfd. Ist                 8.500   17.220\n")));
    // With cost centres named, each one gets a block of its own in place of the total.
    EXPECT_THAT(Run(R"("$host" report "Rolling Forecast" --rows 5000 --cost-centre "100;200")").output,
                AllOf(HasSubstr(" 100  Fräserei / 5000 Material\n"),
                      HasSubstr("\n\n 200  Montage / 5000 Material\n")));
}

// That is what a company asks which only begins.
TEST_F(Bericht, ShowsAllMonthsBeforeAnythingHappened) {
    // December 2024 lies before the first fiscal year and is still accepted: it says that no month
    // has actual values yet. A month earlier is refused, as the table of wrong requests below
    // shows.
    ASSERT_EQ(Run(R"("$host" forecast 12.2024)").code, 0);
    // The preview starts with the month after the forecast month, here the first of the fiscal
    // year.
    EXPECT_THAT(Run(R"("$host" report Liquiditätsvorschau --periods 2)").output,
                HasSubstr("  Jan 2025  Feb 2025\n"));
    // This report can't do without actual values. It fails and names the command that helps.
    const auto rolling = Run(R"("$host" report "Rolling Forecast")");
    EXPECT_EQ(rolling.code, 1);
    EXPECT_THAT(rolling.errors, HasSubstr("\"zerna-host forecast\" sets another month"));
}

// Cents and a file have it read the report again.
TEST_F(Bericht, WarnsOnce) {
    // The forecast month is the last of the year, so nothing lies behind it and the report warns.
    // It is read more than once here, and the warning must not be repeated each time.
    const auto written = Run(R"("$host" forecast 12.2025 --data "$data"
        "$host" report "Rolling Forecast" --cents --output rolling.csv)");
    EXPECT_EQ(written.code, 0);
    const std::size_t warning = written.errors.find("Warnung: Hinter dem Prognosedatum fehlt");
    // Has to be an ASSERT: if nothing was found, warning + 1 would wrap round to 0 and the next
    // search would start at the beginning.
    ASSERT_NE(warning, std::string::npos) << written.errors;
    EXPECT_EQ(written.errors.find("Warnung", warning + 1), std::string::npos) << written.errors;
}

TEST_F(Bericht, ShowsCentsWhereTheyAreAskedFor) {
    // Whole amounts are the default elsewhere; these two layouts have to widen their columns for
    // the decimals. The 1.200,00 are 1.234,50 less the credit of 34,50.
    EXPECT_THAT(Run(R"("$host" report Kostenartenübersicht --date 01.2025 --rows 5000 --cents)").output,
                HasSubstr("100  Fräserei    500,00              500,00\n"));
    EXPECT_THAT(Run(R"("$host" report Kostenstellenliste --date 02.2025 --cost-centre 100 --cents)").output,
                HasSubstr("5000  Material                           1.200,00"));
}

TEST_F(Bericht, ComparesACostCentreOrShowsItsMonths) {
    // The deviation is measured against the second cost centre: 1.200 - 80 = 1.120, and 1.120 of
    // 80 is 1.400,0%. Where that base is negative, its absolute value counts: 10.800 + 2.080 =
    // 12.880, and of 2.080 that is 619,2%, so a better result shows as a positive rate. Without a
    // base, as for revenue, the rate stays blank.
    EXPECT_EQ(
        Run(R"("$host" report Ad-Hoc-Auswertung --date 02.2025 --cost-centre 100 --compare 200)").output,
        R"(Muster GmbH, KOST 1
Ad-hoc-Auswertung

                                             100      200                         100      200
                                        Fräserei  Montage                    Fräserei  Montage
                                             Ist      Ist    Abw.      Abw.       Ist      Ist    Abw.      Abw.
                                         02.2025  02.2025                 %   - 02.25  - 02.25                 %
----  --------------------------------  --------  -------  ------  --------  --------  -------  ------  --------
4000  Umsatz                              12.000           12.000              21.000           21.000
5000  Material                             1.200       80   1.120  1.400,0%     1.700       80   1.620  2.025,0%
5100  Löhne und Gehälter der Fertigung              2.000  -2.000   -100,0%              2.000  -2.000   -100,0%
9000  Ergebnis                            10.800   -2.080  12.880    619,2%    19.300   -2.080  21.380  1.027,9%
)");
    // With --periods the report lists months in place of a comparison, counted from the date
    // onwards. March has no postings but keeps its column. The result of the area in January is
    // 9.000 - 500.
    EXPECT_EQ(Run(R"("$host" report Ad-Hoc-Auswertung --date 01.2025 --cost-centre 900 --periods 3 \
        --rows 5000-9000 --cents)")
                  .output,
              R"(Muster GmbH, KOST 1
Ad-hoc-Auswertung
900 Werk: Ist, Monatswerte

                                          Januar   Februar  März
                                            2025      2025  2025
----  --------------------------------  --------  --------  ----
5000  Material                            500,00  1.280,00
5100  Löhne und Gehälter der Fertigung            2.000,00
9000  Ergebnis                          8.500,00  8.720,00
)");
}

TEST_F(Bericht, WritesTheSameReportForSpreadsheets) {
    // Writes the file and nothing to the screen. The name is relative and so lands beside the data
    // folder, where the next command looks for it.
    const auto written = Run(R"("$host" report Kostenstellenliste --date 02.2025 --cost-centre 100 \
        --output bericht.csv)");
    EXPECT_EQ(written.code, 0);
    EXPECT_THAT(written.output, IsEmpty());
    // The file is in Windows-1252 with carriage returns, which the pipe undoes before comparing.
    // Unlike the printed report, each line repeats the cost centre, numbers have no thousands
    // separators, and a missing value is 0. Where the plan is 0 there is no rate, and "***" stands
    // in its place; if both values are 0, the rate is 0,0%.
    EXPECT_EQ(shell.Run(R"(iconv -f WINDOWS-1252 -t UTF-8 "$data/../bericht.csv" | tr -d '\r')").output,
              R"(Kostenstellenliste

;; ; ;Ist;Plan;Diff.;Ist-Abw;Ist ZL%; ;Ist;Plan;Diff.;Ist-Abw;Ist ZL%
;; ; ;'02.2025;'02.2025; ;'02.2025;'02.2025; ;'01.25-02.25;'01.25-02.25; ;'-02.25;'-02.25
100;Fräserei;4000;Umsatz;12000;0;12000;***;;;21000;0;21000;***;
100;Fräserei;5000;Material;1200;0;1200;***;;;1700;0;1700;***;
100;Fräserei;5100;Löhne und Gehälter der Fertigung;0;0;0;0,0%;;;0;0;0;0,0%;
100;Fräserei;9000;Ergebnis;10800;0;10800;***;;;19300;0;19300;***;
)");
}

TEST_F(Bericht, LeavesOutWhatHasNoValues) {
    // January has no wages, so row 5100 disappears together with its heading. Under 4000, cost
    // centre 200 is left out for the same reason, while the area stays because cost centre 100 has
    // values.
    const auto printed =
        Run(R"("$host" report Kostenartenliste --date 01.2025 --rows "4000;5100" --non-empty)");
    EXPECT_EQ(printed.output, R"(Muster GmbH, KOST 1
Kostenartenliste

                    Ist     Plan  Diff.  Ist-Abw  Ist ZL%            Ist         Plan  Diff.  Ist-Abw  Ist ZL%
                01.2025  01.2025         01.2025  01.2025    01.25-01.25  01.25-01.25          -01.25   -01.25
----  --------  -------  -------  -----  -------  -------    -----------  -----------  -----  -------  -------
4000  Umsatz
 100  Fräserei    9.000           9.000                            9.000               9.000
 900  Werk        9.000           9.000                            9.000               9.000
)");
}

TEST_F(Bericht, ListsWhatCanBePrinted) {
    // The list is compared as a whole, so a report or a definition that is added or renamed has to
    // be entered here, in its place.
    EXPECT_EQ(Run(R"("$host" report)").output, R"(Report
------------------------------------
Kostenstellenliste
Kostenartenliste
Bereichsvergleich
Kostenartenübersicht
Kostenstellenübersicht
Abweichungsanalyse
Prognose
Liquiditätsvorschau
Planung
Ad-Hoc-Auswertung
Kostenstellenübersicht mit Konten/LA
Istwerte
Zielerreichung
Rolling Forecast
Prognosevergleich
Prognosemix
Plan-Schnellerfassung KSt
Plan-Schnellerfassung KoA
Statistikwerte-Schnellerfassung KSt
Statistikwerte-Schnellerfassung KoA
Kategorien KSt-Übersicht
Kategorien KoA-Info
Kategorien KoA-Übersicht

Definition  Name
----------  --------------------
         1  Plan/Ist-Vergleich
         2  Ist-Monatsvergleich
         3  Plan-Monatsvergleich
)");
}

TEST_F(Bericht, ShowsTheVouchersBehindAFigure) {
    // Ids depend on what was posted before and are taken out. The larger amount comes first, not
    // the earlier date, and the sum agrees with the 1.200 that reports show for February.
    EXPECT_EQ(WithoutId(Run(R"("$host" vouchers 5000 100 --date 02.2025)").output),
              R"(Date        Voucher  Text        Cost centre   Row    Amount
----------  -------  ----------  -----------  ----  --------
12.02.2025           Stahlblech          100  5000  1.234,50
03.02.2025           Gutschrift          100  5000    -34,50

Sum                                                 1.200,00
)");

    // One formula shows costs as a deduction, the other counts its material twice.
    const auto imported = Run(R"(printf '%s\n' 'Nummer;Art;Formel' '9100;Kennzahl;5000-5999 * (0,0 - 1,0)' \
    '9200;Kennzahl;5000-5999 + 5000' >rows.csv
"$host" import rows rows.csv)");
    EXPECT_EQ(imported.code, 0) << imported.errors;
    // The vouchers add up to 3.780,00 while the report shows -3.780,00, so both figures are
    // printed. The factor is the same for all of them, which keeps the list meaningful. --year
    // adds the 500,00 of January.
    EXPECT_EQ(WithoutId(Run(R"("$host" vouchers 9100 900 --date 02.2025 --year)").output),
              R"(Date        Voucher  Text        Cost centre   Row     Amount
----------  -------  ----------  -----------  ----  ---------
28.02.2025           Februar             200  5100   2.000,00
12.02.2025           Stahlblech          100  5000   1.234,50
15.01.2025           Stahlblech          100  5000     500,00
20.02.2025           Schrauben           200  5000      80,00
03.02.2025           Gutschrift          100  5000     -34,50

Sum                                                  3.780,00
In reports                                          -3.780,00
)");
    // With material counted twice and wages once, no list of vouchers adds up to the figure, so
    // none is shown.
    EXPECT_THAT(Run(R"("$host" vouchers 9200 900 --date 02.2025)").errors,
                HasSubstr("row 9200 has no vouchers that add up to it"));
}

TEST_F(Bericht, SaysWhatIsWrongWithARequest) {
    // The code is 1 unless a case says otherwise: the request was understood, but the data don't
    // allow it. Cases with 2 are requests that could not be right for any client, such as a month
    // 13 or options that don't go together.
    struct Case {
        const char* command;
        const char* error;
        int code = 1;
    };
    const Case cases[] = {
        {"report Nix", "there is no report \"Nix\"; \"zerna-host report\" lists them"},
        {"report Kostenstellenliste --definition 9", "there is no report definition 9"},
        {"report Kostenstellenliste --cost-centre 77", "there is no cost centre 77"},
        {"report Kostenstellenliste --cost-centre '100;222'", "there is no cost centre 222"},
        {"report Kostenstellenliste --cost-centre '100, 300-399'", "there is no cost centre 300-399"},
        {"report Kostenstellenliste --cost-centre '100;Montage'", "there is no cost centre Montage"},
        {"report Kostenartenübersicht --rows 77", "there is no row 77"},
        {"report Kostenartenübersicht --rows '5000;77'", "there is no row 77"},
        {"report Kostenstellenübersicht --cost-centre 77", "there is no cost centre 77"},
        {"report Kostenstellenliste --alternative 2", "there is no plan alternative 2"},
        {"report Kostenstellenliste --date 02.2027", "no fiscal year has this date"},
        {"report Kostenstellenliste --date 13.2025", "a month from 1 to 12", 2},
        {"report Kostenstellenliste --date 02.2025 --unit 2", "the report has no lines"},
        {"report Kostenstellenliste --output no/folder.csv", "cannot write no/folder.csv"},
        {"report Kostenstellenliste --output bericht.pdf", "\"name.xlsx\", or text, \"name.csv\"", 2},
        {"report Kostenstellenliste --output 'my data/kurse.txt'", "the system's own files"},
        {"report Kostenstellenliste --output link.txt", "the system's own files"},
        {"report Kostenartenliste --dealer link.txt", "the system's own files"},
        {"report Kostenstellenliste --periods 3", "--periods doesn't go with Kostenstellenliste", 2},
        {"report Kostenartenliste --categories Region=Nord", "--categories doesn't go with", 2},
        {"report 'Kategorien KoA-Info' --cost-centre 100", "--cost-centre doesn't go with", 2},
        {"report 'Kategorien KoA-Info' --categories Region=Nord", "the unit has none"},
        {"report Bereichsvergleich --cost-centre 100", "there is no area among the cost centres"},
        {"report Abweichungsanalyse --date 02.2025",
         "Abweichungsanalyse takes no --date: it is about the month that \"zerna-host forecast\" sets", 2},
        {"report Prognose --rows 4000-4999", "\"4000-4999\" is not a number", 2},
        {"report 'Rolling Forecast' --definition 1", "--definition doesn't go with Rolling Forecast", 2},
        {"report Liquiditätsvorschau --unit 2", "--unit doesn't go with Liquiditätsvorschau", 2},
        {"report Liquiditätsvorschau --periods 0", "1 to 254 periods", 2},
        {"report Kostenstellenliste --details", "--details doesn't go with Kostenstellenliste", 2},
        {"liquidity --prepayment 100", "only who settles VAT a month later", 2},
        {"liquidity --credit-limit 100 --from 02.2029", "the preview doesn't show 02.2029"},
        {"liquidity --credit-limit 100 --from 13.2025", "a month from 1 to 12", 2},
        {"liquidity --credit-limit -100", "not below 0", 2},
        {"post 5000 100 10 --date 13.2025", "a month from 1 to 12", 2},
        {"liquidity --interest '9;8'", "beyond the credit limit not less than within", 2},
        {"liquidity --payment-statistics",
         "the accounting has no invoices that customers or the company paid"},
        {"forecast 02.2027", "no fiscal year has this date"},
        {"forecast 11.2024", "no fiscal year has this date"},
        {"report Kostenartenliste --accounts", "--accounts doesn't go with Kostenartenliste", 2},
        {"report Kostenstellenliste --dealer a.txt", "--dealer doesn't go with Kostenstellenliste", 2},
        {"report Kostenartenliste --dealer a.txt --cents", "--cents doesn't go with --dealer", 2},
        {"report Kostenartenliste --dealer no/a.txt", "no/a.txt is not written"},
        {"report Kostenartenliste --year", "--year doesn't go with Kostenartenliste", 2},
        {"report 'Kostenstellenübersicht mit Konten/LA' --definition 1", "--definition doesn't go with", 2},
        {"report 'Kostenstellenübersicht mit Konten/LA' --alternative 1", "doesn't go with actual values", 2},
        {"report Ad-Hoc-Auswertung --definition 1", "--definition doesn't go with Ad-Hoc-Auswertung", 2},
        {"report Ad-Hoc-Auswertung --periods 3 --alternative 1", "doesn't go with actual values", 2},
        {"report Ad-Hoc-Auswertung --periods 0", "1 to 254 periods", 2},
        {"report Ad-Hoc-Auswertung --cost-centre 100-200", "\"100-200\" is not a number", 2},
        {"report 'Plan-Schnellerfassung KoA' --rows 5000-5999", "\"5000-5999\" is not a number", 2},
        {"report Ad-Hoc-Auswertung --compare 77", "there is no cost centre 77"},
        {"report Ad-Hoc-Auswertung --cost-centre 200 --compare 200", "can't be compared with itself", 2},
        {"report Ad-Hoc-Auswertung --compare 100", "can't be compared with itself", 2}, // the first one
        {"report Ad-Hoc-Auswertung --cost-centre 200 --date 01.2025", "cost centre 200 has no values then"},
        {"report Ad-Hoc-Auswertung --cost-centre 100 --rows 77", "there is no row 77"},
        {"vouchers 9000 100 --date 02.2025", "row 9000 has no vouchers that add up to it"},
        {"vouchers 1 100", "there is no row 1"},
        {"vouchers 5000 77", "there is no cost centre 77"},
    };
    // The link has a harmless name beside the data folder but leads to a file inside it. The cases
    // that write to link.txt therefore show that the target counts, not the name that was typed.
    ASSERT_EQ(shell.Run("ln -s \"$data/rechte.ini\" \"$data/../link.txt\"").code, 0);
    for (const Case& each : cases) {
        SCOPED_TRACE(each.command);
        // The cases run one after the other on the same client. None may change it, or those that
        // follow would meet other data.
        const auto [code, output, errors] = Run(std::string("\"$host\" ") + each.command);
        EXPECT_EQ(code, each.code);
        // A refused request prints nothing, so a script can't take half a report for a whole one.
        EXPECT_THAT(output, IsEmpty());
        EXPECT_THAT(errors, HasSubstr(each.error));
    }
}

// Neither a sum without what could not be read, nor a part of a file.
TEST_F(Bericht, NothingIsMadeOfADamagedDatabase) {
    const std::string client = (shell.Data() / "mandant3.db").Native();
    const auto report = [&] {
        return Run(R"("$host" report Kostenstellenliste --date 02.2025 --cost-centre 900)");
    };
    // Two postings of 1 and 2 on row 5000. The import may create missing rows and cost centres,
    // which makes it matter that a table it can't read is not taken for an empty one.
    const auto import = [&] {
        return Run(R"(printf '07.02.2025;5000;100;1\n07.02.2025;5000;200;2\n' >februar.csv
printf '[Journal]\nMaxPos=4\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\nDatumformat=dd.mm.yyyy
AnlageKSt=YES\nAnlageKoA=YES\n' >formats.ini
"$host" import postings februar.csv --format formats.ini --section Journal)");
    };
    // Taken while the database is whole, to be compared once the damage is gone.
    const std::string before = report().output;
    EXPECT_THAT(before, HasSubstr("5000  Material"));
    for (const char* const table : {"KostZeile", "Kostenstelle", "KostWerteKSt_m_setZeileWert"}) {
        SCOPED_TRACE(table);
        // Damages one table for the length of a round. At its end the page is whole again, so that
        // the next round meets only its own damage.
        const DamagedPage page(client, table);
        // Both commands run while the page is damaged. Each has to fail without output and name
        // the file.
        for (const auto& [code, output, errors] : {report(), import()}) {
            EXPECT_EQ(code, 1);
            EXPECT_THAT(output, IsEmpty());
            EXPECT_THAT(errors, AllOf(HasSubstr("mandant3.db: "), HasSubstr("zerna-host: ")));
        }
    }
    {
        // The units are in a table of their own, and the lists have to fail on it as well, not
        // come out short.
        const DamagedPage page(client, "KostKreis");
        for (const char* const list : {"units", "years"})
            EXPECT_EQ(Run("\"$host\" list " + std::string(list)).code, 1) << list;
    }
    // The same report as before the damage: the failed imports have left nothing behind.
    EXPECT_EQ(report().output, before);
    // Now the same import goes through. Its 1 and 2 raise 1.280 to 1.283; any more would mean that
    // an earlier attempt had been kept in part.
    EXPECT_THAT(import().errors, HasSubstr("imported: 2"));
    EXPECT_THAT(report().output, HasSubstr("5000  Material                            1.283"));
}

TEST_F(Bericht, WritesWhatADealerReports) {
    // Sets up what a dealer's report needs and writes it twice, first in full, then for some rows
    // and one cost centre. The account 3010 is assigned to row 5000 before the postings with 12,50
    // are imported. The option that Run appends falls to the final "true", which ignores it, so
    // the commands before it name their folder themselves.
    const auto written = Run(R"(mkdir -p "$data/10010"
cat >"$data/10010/self.cfg" <<END
[Kost]
VWKERPartnernummer=4711
VWVerantwortungsbereich=V1
VWWaehrungskennzeichen=EUR
[Fibu]
KostMap=numbers.txt
END
echo "9#0;#00" >"$data/10010/numbers.txt"
printf '[Fibu]\nMaxPos=3\nDatumBuch=1\nFremdktoKA=2\nBetrag=3\nFremdsystem=FIBU\nDatumformat=dd.mm.yyyy\n' >f.ini
printf '03.02.2025;3010;12,50\n' >fibu.csv
printf 'Nummer;Konten\n5000;3010\n' >accounts.csv
"$host" import rows accounts.csv --data "$data"
"$host" import postings fibu.csv --format f.ini --section Fibu --data "$data"
for choice in "" "--rows 5000-9000 --cost-centre 100"; do
    "$host" report Kostenartenliste --date 02.2025 --dealer dealer.txt $choice --data "$data"
    tr -d '\r' <dealer.txt
done
true)");
    // The amounts run from the start of the year, 9.000 + 12.000 = 21.000. The first four lines
    // are the full report, the last one the selection: cost centre 100 has no wages, and neither
    // the key figure 9000 nor area 900 is reported.
    EXPECT_EQ(written.output, R"(4711;V1;02;25;EUR;4000;910;+00021000.00
4711;V1;02;25;EUR;5000;910;+00001700.00
4711;V1;02;25;EUR;5000;920;+00000080.00
4711;V1;02;25;EUR;5100;920;+00002000.00
4711;V1;02;25;EUR;5000;910;+00001700.00
)");
    // The 12,50 have no cost centre, so no line of the file can take them. A warning names row and
    // amount, as the file alone would not show that something is missing.
    EXPECT_THAT(written.errors,
                HasSubstr("Ohne Kostenstelle und deshalb nicht gemeldet: 5000 Material mit 12,50"));
}

TEST_F(Bericht, WritesAWorkbookWithAChart) {
    const auto written =
        Run(R"("$host" report Kostenartenliste --date 02.2025 --rows 5000 --cents --output bericht.xlsx)");
    ASSERT_EQ(written.code, 0) << written.errors;
    // The command runs beside the data folder, so that is where the workbook is.
    const Path workbook = shell.Data().Folder() / "bericht.xlsx";
    Cells cells = ReadSheet(workbook);
    // The second sheet holds the figures behind the chart. It has the two cost centres but not
    // area 900, which is their sum. Missing plan values are 0.
    const Cells chart = {{"A2", "\"100 Fräserei\""},
                         {"A3", "\"200 Montage\""},
                         {"B1", "\"Ist 02.2025\""},
                         {"C1", "\"Plan 02.2025\""},
                         {"B2", "1200"},
                         {"C2", "0"},
                         {"B3", "80"},
                         {"C3", "0"}};
    // Joins cells of different places, so that one comparison covers the title, a name and a
    // month.
    EXPECT_EQ(cells["A1"] + cells["D7"] + cells["E5"], "\"Kostenartenliste\"\"Fräserei\"\"02.2025\"");
    // Numbers are stored as numbers, without quotes or separators: cost centre 100 with 1200, and
    // the area with 1280 two lines below.
    EXPECT_EQ(cells["C7"] + " " + cells["E7"] + " " + cells["E9"], "100 1200 1280");
    EXPECT_EQ(ReadSheet(workbook, 2), chart);

    // The folder doesn't exist. The command has to fail with the name as it was typed.
    const auto refused = Run(R"("$host" report Kostenartenliste --date 02.2025 --output fehlt/bericht.xlsx)");
    EXPECT_EQ(refused.code, 1);
    EXPECT_THAT(refused.errors, HasSubstr("cannot write fehlt/bericht.xlsx"));
}
