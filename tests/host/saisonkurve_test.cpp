/*
 * Imports two years of generated postings, derives a seasonal curve from them and then changes it
 * by weights, monthly amounts, percentages and the row it belongs to. The commands build on one
 * another, because a curve set by one case is what the next one starts from. The checks of access
 * rights come last, since the rights file they write applies from then on.
 */
#include "kommandos.h"

// Sales double in the second half of each year, and December 2026 had one big order.
TEST_F(Kommandos, MakeASeasonalCurveOfPastYears) {
    Good(R"("$host" year --plan none --data "$data")");
    std::string postings = "Datum;Kostenart;Kostenstelle;Betrag\n";
    // Month 23 is December 2026. The year 2025 adds up to 6 * 100 + 6 * 200 = 1800 and 2026 to 600
    // + 5 * 200 + 1400 = 3000, which gives December 11,11 % and 46,67 % of its year.
    for (int month = 0; month < 24; ++month)
        postings += "1." + std::to_string(month % 12 + 1) + "." + std::to_string(2025 + month / 12) +
                    ";8000;" + (month % 2 ? "100;" : "110;") +
                    (month == 23      ? "1400"
                     : month % 12 < 6 ? "100"
                                      : "200") +
                    "\n";
    Write("postings.csv", postings);
    Write("formats.ini", "[A]\nIgnorerows=1\nMaxPos=4\nDatumBuch=1\nKostenart=2\nKostenstelle=3\nBetrag=4\n"
                         "Datumformat=d.m.yyyy\n");
    Good(R"(cd "$data" && "$host" import postings postings.csv --format formats.ini --section A --data .)");
    // December takes what rounding leaves: 100 - 6 * 4,44 - 5 * 8,89 = 28,91 from both years, and
    // 100 - 6 * 5,56 - 5 * 11,11 = 11,09 from 2025 alone. The other months then hold 88,91, so a
    // December of 20 makes 108,91 % and one of 11,50 makes 100,41 %. Where grep counts 0 lines,
    // the exit code 1 is its own.
    Check({
        {R"("$host" analysis seasonal --date 01.2027 --weights 2 --data .)", 1, "--row says whose"},
        {R"("$host" analysis seasonal --date 01.2027 --row 8000 --data .)", 0,
         "Dezember         1.400,00  46,67    200,00  11,11  28,91\n"},
        {R"("$host" analysis seasonal --date 01.2027 --weights "0;1" --data .)", 0,
         "Dezember         1.400,00  46,67    200,00  11,11  11,09\n"},
        {R"("$host" analysis seasonal --date 01.2027 --months Dezember=200 --weights 1 --data .)", 0,
         "Jahr             1.800,00         1.800,00\n"},
        {R"("$host" analysis seasonal --date 01.2027 --curve "Dezember=20" --data .)", 1, "108,91 %"},
        {R"("$host" analysis seasonal --date 01.2027 --curve "Dezember=11,50" --data .)", 1, "100,41 %"},
        {R"("$host" analysis seasonal --date 01.2027 --curve "Dezember=20;H1=40" --data .)", 1,
         "\"Dezember=20\" is not"},
        {R"("$host" analysis seasonal --date 01.2027 --curve "H1=40" --data .)", 0, "   40,00\n"},
        {R"("$host" analysis seasonal --date 01.2027 --data .)", 0, "von Hand\n"},
        {R"("$host" analysis seasonal --date 01.2027 --curve computed --data .)", 0, "  Kurve\n"},
        {R"("$host" analysis seasonal --date 01.2027 --series 2 --data .)", 2, "--series goes with --months"},
        // The curve of a row that goes stays with the year.
        {R"("$host" analysis seasonal --date 01.2027 --row 100 --curve "H1=40" --data .)", 0, "   40,00\n"},
        {R"("$host" delete --row 100 --data .)", 1, "noch gebraucht: Saisonkurve"},
        {R"("$host" analysis seasonal --date 01.2027 --row 0 --curve "H1=200" --data . 2>&1 | grep -c "No row")",
         1, "0\n"}, // it is refused
        {R"("$host" analysis seasonal --date 01.2027 --row 0 --curve "H1=40" --data .)", 0,
         "No row belongs to the curve any more.\n"},
        {R"("$host" analysis seasonal --date 01.2027 --row 100 --curve "H1=40" --data .)", 0, "   40,00\n"},
        {R"("$host" analysis seasonal --date 01.2027 --row 0 --data .)", 0, "   40,00\n"},
        {R"("$host" delete --row 100 --data .)", 0, "Would delete row 100"},
    });
    // The shell puts the current user's name into the section header, and the later >> adds to
    // that same section, so the order of the two writes matters.
    Good(R"(printf "[$(id -un)]\nControlling=1\n" >"$data/rechte.ini")");
    Check({{R"("$host" analysis seasonal --date 01.2027 --data .)", 1, "may not see all of them"}});
    Good(R"(echo "KOST/Berechtigung für alle Kostenstellen=1" >>"$data/rechte.ini")");
    // The added right opens the display, but setting weights is still refused.
    Check({{R"("$host" analysis seasonal --date 01.2027 --data .)", 0, "Januar"},
           {R"("$host" analysis seasonal --date 01.2027 --weights 2 --data .)", 1, "may not change"}});
}
