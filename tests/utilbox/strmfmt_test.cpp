/*
 * Pins how dates and numbers are written as text. A style number picks the form of a date, and a
 * NumberForm picks the decimal sign and the grouping of a number. The formatted text also serves
 * as an answer that can be set or not, apart from whether it is empty.
 */
#include "utilbox/strmfmt.h"

#include <gtest/gtest.h>
#include <limits>

TEST(StrmFmt, WritesDatesInEveryStyle) {
    // Day and month can be 0 for "not given". Styles with a day write it as 00, those with month
    // names write month 13 as a period, in English from 42 on.
    const struct {
        std::int32_t style;
        const char* tag;       // 5.3.2024
        const char* abschluss; // month 13 of 2024
    } cases[] = {
        {2, "05.03.2024", "00.13.2024"},
        {3, "05.03.2024", "00.13.2024"},
        {5, "03.2024", "13.2024"},
        {7, "03.2024", "13.2024"},
        {6, "03.24", "13.24"},
        {8, "03.24", "13.24"},
        {9, "Mrz 2024", "Periode 13 2024"},
        {10, "Mrz 2024", "Periode 13 2024"},
        {11, "März 2024", "Periode 13 2024"},
        {40, "2024-03-05", "2024-13-00"},
        {42, "March 2024", "Period 13 2024"},
        {43, "Mar 2024", "Period 13 2024"},
    };
    for (const auto& [style, tag, abschluss] : cases) {
        EXPECT_EQ(StrmFmt(PtDate(2024, 3, 5), style).Text(), tag) << style;
        EXPECT_EQ(StrmFmt(PtDate(2024, 13, 0), style).Text(), abschluss) << style;
        // With neither month nor day, the year alone is left in each style, and the zero date
        // gives an empty text.
        EXPECT_EQ(StrmFmt(PtDate(2024, 0, 0), style).Text(), "2024") << style;
        EXPECT_EQ(StrmFmt(PtDate(0), style).Text(), "") << style;
    }
}

TEST(StrmFmt, WritesNumbersInEveryForm) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Rounding comes before grouping: -999999.995 gains a digit and so a second group mark,
    // "-1.000.000,00". What rounds to zero loses its minus, and a value that is no number shows as
    // stars.
    const struct {
        double wert;
        std::int32_t decimals;
        const char* plain;
        const char* file;
        const char* screen;
        const char* english;
    } cases[] = {
        {1234.5, 2, "1234.50", "1234,50", "1.234,50", "1,234.50"},
        {1234.5, 0, "1235", "1235", "1.235", "1,235"},
        {-999999.995, 2, "-1000000.00", "-1000000,00", "-1.000.000,00", "-1,000,000.00"},
        {-123.456, 1, "-123.5", "-123,5", "-123,5", "-123.5"},
        {1.005, 2, "1.01", "1,01", "1,01", "1.01"},
        {-0.004, 2, "0.00", "0,00", "0,00", "0.00"},
        {1234567890123456.0, 0, "1234567890123456", "1234567890123456", "1.234.567.890.123.456",
         "1,234,567,890,123,456"},
        {nan, 2, "***", "***", "***", "***"},
    };
    for (const auto& [wert, decimals, plain, file, screen, english] : cases) {
        EXPECT_EQ(StrmFmt(wert, NumberForm::Plain, decimals).Text(), plain);
        EXPECT_EQ(StrmFmt(wert, NumberForm::File, decimals).Text(), file);
        EXPECT_EQ(StrmFmt(wert, NumberForm::Screen, decimals).Text(), screen);
        EXPECT_EQ(StrmFmt(wert, NumberForm::English, decimals).Text(), english);
    }
}

TEST(StrmFmt, TellsAnEmptyAnswerFromNone) {
    // An answer counts as set once something is assigned, even an empty text, so IsSet must not be
    // replaced by a test for length.
    StrmFmt answer;
    EXPECT_FALSE(answer.IsSet());
    answer = "";
    EXPECT_TRUE(answer.IsSet());
}
