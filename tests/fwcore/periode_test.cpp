/*
 * Checks the arithmetic that ties calendar months to the numbered periods of a fiscal year.
 * TPeriode is taken both ways, from a date to its number and from a number to its month, while
 * TMonatJahr moves dates and measures distances. Months above 12 are valid input throughout, and
 * so is day 0.
 */
#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"

#include <gtest/gtest.h>

// The number is the distance in months plus one: February 2025 lies 7 months behind July 2024 and
// gets 8. The day of the begin plays no part. A month above 12 is its own number, whatever month
// the year begins in.
TEST(TPeriode, CountsTheMonthsOfADateFromTheBeginOfItsFiscalYear) {
    struct Case {
        PtDate datum, beginn;
        int nummer;
        PtDate monat;
    };
    for (const Case& c : {
             Case{{2024, 3, 15}, {2024, 1, 1}, 3, {2024, 3, 1}},
             Case{{2025, 2, 0}, {2024, 7, 1}, 8, {2025, 2, 1}},
             Case{{2023, 12, 31}, {2024, 1, 1}, 0, {2023, 12, 1}},
             Case{{2025, 1, 1}, {2024, 1, 31}, 13, {2025, 1, 1}},
             Case{{2024, 13, 0}, {2024, 1, 1}, 13, {2024, 13, 1}},
             Case{{2025, 14, 0}, {2024, 7, 1}, 14, {2025, 14, 1}},
         }) {
        TPeriode periode;
        periode.SetPeriode(c.datum, c.beginn);
        EXPECT_EQ(periode.Nummer(), c.nummer);
        EXPECT_EQ(periode.Index(), c.nummer - 1);
        EXPECT_EQ(periode.Datum(), c.monat) << "Periode " << c.nummer;
    }
}

// Up to 12 the number counts on from the begin. Above that it becomes the month itself, in the
// year of the end, so 13 is 13/2025 and not July 2025.
TEST(TPeriode, FindsTheMonthOfANumber) {
    const PtDate beginn(2024, 7, 1);
    const PtDate ende(2025, 6, 30);
    for (const auto& [nummer, monat] : {
             std::pair(0, PtDate(2024, 6, 1)),
             std::pair(1, PtDate(2024, 7, 1)),
             std::pair(8, PtDate(2025, 2, 1)),
             std::pair(12, PtDate(2025, 6, 1)),
             std::pair(13, PtDate(2025, 13, 1)),
             std::pair(15, PtDate(2025, 15, 1)),
         }) {
        const TPeriode periode(nummer, beginn, ende);
        EXPECT_EQ(periode.Nummer(), nummer);
        EXPECT_EQ(periode.Datum(), monat) << "Periode " << nummer;
    }
}

// The last day of a month stays the last day, so 29 February 2024 becomes 31 March. 30 January is
// none and is merely cut to 28 February. Month 13 moves on as if it were December, day 0 stays 0,
// and an empty date stays empty.
TEST(TMonatJahr, MovesADateByMonths) {
    struct Case {
        PtDate datum;
        int monate;
        PtDate ziel;
    };
    for (const Case& c : {
             Case{{2024, 12, 31}, -1, {2024, 11, 30}},
             Case{{2024, 2, 29}, 1, {2024, 3, 31}},
             Case{{2024, 11, 0}, 3, {2025, 2, 0}},
             Case{{2024, 1, 15}, -1, {2023, 12, 15}},
             Case{{2025, 1, 30}, 1, {2025, 2, 28}},
             Case{{2024, 2, 29}, -12, {2023, 2, 28}},
             Case{{2023, 2, 28}, 12, {2024, 2, 29}},
             Case{{2024, 13, 0}, 1, {2025, 1, 0}},
             Case{PtDate(0), 5, PtDate(0)},
         })
        EXPECT_EQ(TMonatJahr::Verschoben(c.datum, c.monate), c.ziel)
            << int(c.datum.m_bTag) << '.' << int(c.datum.m_bMonat) << '.' << c.datum.m_sJahr << " by "
            << c.monate;
}

// Distances carry a sign, and months above 12 are treated as December.
TEST(TMonatJahr, KnowsDistancesAndLastDays) {
    EXPECT_EQ(TMonatJahr(2025, 3) - TMonatJahr(2024, 11), 4);
    EXPECT_EQ(TMonatJahr(2024, 11) - TMonatJahr(2025, 3), -4);
    EXPECT_LT(TMonatJahr(2024, 12), TMonatJahr(2025, 1));
    EXPECT_EQ(TMonatJahr({2024, 15, 0}), TMonatJahr(2024, 12));

    EXPECT_EQ(TMonatJahr::LetzterTag({2024, 2, 0}), PtDate(2024, 2, 29));
    EXPECT_EQ(TMonatJahr::LetzterTag({2100, 2, 5}), PtDate(2100, 2, 28));
    EXPECT_EQ(TMonatJahr::LetzterTag({2024, 13, 0}), PtDate(2024, 12, 31));
}
