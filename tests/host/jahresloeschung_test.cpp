// Fiscal years that are not needed any more, or were made by mistake.
#include "kommandos.h"

using testing::HasSubstr;
using testing::Not;

// The commands run in order on the same data, so each block depends on what the earlier ones
// posted, deleted or created.
TEST_F(Kommandos, DeleteTheFirstYearOrTheLast) {
    // A year with postings may go from the front but not from the end: 2026 is refused even with
    // --yes because of its 500, while 2025 is merely described as long as --yes is missing.
    Check({
        {R"("$host" post 4000 100 1000 --date 03.2025 --data .)", 0, ""},
        {R"("$host" post 4000 100 500 --date 03.2026 --data .)", 0, ""},
        {R"("$host" delete --year 2024 --data .)", 1, "there is no fiscal year 2024"},
        {R"("$host" delete --year 2025 --row 4000 --data .)", 2, "say what to delete"},
        {R"("$host" delete --year 2025 --unit 2 --yes --data .)", 2, "both units have the same ones"},
        {R"("$host" delete --year 2026 --yes --data .)", 1,
         "Im letzten Wirtschaftsjahr liegen Buchungen vor"},
        {R"("$host" delete --year 2025 --data .)", 0,
         "Would delete fiscal year 01.01.2025 to 31.12.2025 and all that both units have stored for it "
         "(vouchers: 1, "
         "cost centres with values: 1)"},
    });
    // Still 1000 + 500, so the description above deleted nothing.
    EXPECT_EQ(Posted("4000"), "2|1500.0\n");
    // A month stands for the whole year around it: 07.2025 removes everything from 01.01.2025.
    Check({{R"("$host" delete --year 07.2025 --yes --data .)", 0, "Deleted fiscal year 01.01.2025"}});
    EXPECT_EQ(Posted("4000"), "1|500.0\n");
    EXPECT_THAT(List("years"), Not(HasSubstr("2025")));
    // The short year up to 06.2027 and the next one from 07.2027 both have months in 2027, so that
    // number is ambiguous. 06.2027 picks the short year, which now lies between two others and
    // must stay. 2028 fits only the last year, and creating it again gives the same dates.
    Check({
        {R"("$host" year --until 06.2027 --plan plan --data .)", 0, ""},
        {R"("$host" year --plan plan --data .)", 0, "01.07.2027 to 30.06.2028"},
        {R"("$host" delete --year 2027 --data .)", 2,
         "several fiscal years have months in 2027; name a month"},
        {R"("$host" delete --year 06.2027 --data .)", 1, "Nur die ersten oder die letzten Wirtschaftsjahre"},
        {R"("$host" delete --year 2028 --yes --data .)", 0, "Deleted fiscal year 01.07.2027"},
        {R"("$host" year --plan plan --data .)", 0, "01.07.2027 to 30.06.2028"},
    });
}

// Whoever began with the wrong month starts again, and forecasts go by a month that there is.
TEST_F(Kommandos, AllYearsCanBeMadeAgain) {
    Check({
        {R"("$host" forecast 02.2026 --data .)", 0, ""},
        {R"("$host" delete --year 2026 --yes --data .)", 0, "Deleted fiscal year"},
    });
    // The forecast month 02.2026 went with its year, so it has moved back to the last month left,
    // 12.2025.
    EXPECT_EQ(Ask("SELECT count(*) FROM KostKreis WHERE m_datePrognose LIKE \"2025-12%\""), "1\n");
    // While 2025 exists, the next year has to follow it without a gap. Once no year is left,
    // --from is required and may name a different starting month, even an earlier one.
    Check({
        {R"("$host" year --from 07.2026 --plan none --data .)", 2, "begins in 01.2026"},
        {R"("$host" delete --year 2025 --yes --data .)", 0, "Deleted fiscal year"},
        {R"("$host" close 01.2025 --data .)", 1, "no fiscal year has this date"},
        {R"("$host" export detail-plans plans --data .)", 1, "there is no fiscal year yet"},
        {R"("$host" year --data .)", 2, "--from says when the first one begins"},
        {R"("$host" year --from 07.2024 --data .)", 0, "01.07.2024 to 30.06.2025"},
        {R"("$host" post 4000 100 1000 --date 08.2024 --data .)", 0, "Posted"},
    });
}
