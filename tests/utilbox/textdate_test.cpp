/*
 * Pins reading and writing of dates by pattern, in German or English letters, and checks that both
 * directions agree. Reading reports a status and sets the date even on failure, to zero. Patterns
 * without separators rely on fixed widths, those with them on the order of the parts.
 */
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <gtest/gtest.h>

TEST(TextDate, ReadsByPattern) {
    // Separators in the text need not be those of the pattern, and what follows the date is left
    // alone. A two-digit year up to 70 belongs to 2000 and from 71 on to 1900. A lone "." means
    // day, month, year. An empty text is a valid zero date.
    const struct {
        const char* text;
        const char* pattern;
        PtDate date;
    } cases[] = {
        {"05.03.2024", "TT.MM.JJJJ", {2024, 3, 5}},
        {"2024-03-01T00:00:00", "JJJJ.MM.TT", {2024, 3, 1}},
        {"05.03.2024", "TT.MM.JJ", {2024, 3, 5}},
        {"20240229", "yyyymmdd", {2024, 2, 29}},
        {"03.2024", "MM.JJJJ", {2024, 3, 0}},
        {"290224", "ddmmyy", {2024, 2, 29}},
        {"05.03.70", "dd.mm.yy", {2070, 3, 5}},
        {"05.03.71", "dd.mm.yy", {1971, 3, 5}},
        {"5/3/2024", ".", {2024, 3, 5}},
        {"31.13.2024", ".", {2024, 13, 31}},
        {"00.00.0000", ".", PtDate(0)},
        {"", "MM.JJJJ", PtDate(0)},
    };
    for (const auto& [text, pattern, expected] : cases) {
        // Starts from another date, so that one left untouched would show.
        PtDate date(1999, 1, 1);
        EXPECT_TRUE(ConvertStringToDate(text, pattern, date).Ok()) << text;
        EXPECT_EQ(date, expected) << text;
    }
}

TEST(TextDate, RefusesTextsWithoutTheWholeDate) {
    // A month of 259 must not slip through as 3, which is what remains of it modulo 256.
    const struct {
        const char* text;
        const char* pattern;
    } cases[] = {
        {"vor Stand 3/2005", "TT.MM.JJJJ"},
        {"Start", "MM.JJJJ"},
        {"05.03", "TT.MM.JJJJ"},
        {"05..2024", "TT.MM.JJJJ"},
        {"202402", "yyyymmdd"},
        {"-5.3.2024", "."},
        {"05.259.2024", "."},
    };
    for (const auto& [text, pattern] : cases) {
        PtDate date(1999, 1, 1);
        EXPECT_EQ(ConvertStringToDate(text, pattern, date), Status::Failed) << text;
        EXPECT_EQ(date, PtDate(0)) << text;
    }
}

TEST(TextDate, WritesWhatTheSamePatternReads) {
    // Small "yy" behind separators writes four digits, "YY" writes two, and "ddmmyy" without
    // separators keeps its fixed two. Single letters still write two digits for day and month.
    const struct {
        const char* pattern;
        const char* text;
    } cases[] = {
        {"dd.mm.yyyy", "05.03.2024"}, {"dd.mm.YY", "05.03.24"},     {"dd.mm.yy", "05.03.2024"},
        {"TT.MM.JJJJ", "05.03.2024"}, {"DD/MM/YYYY", "05/03/2024"}, {"d. m. y", "05. 03. 2024"},
        {"yyyymmdd", "20240305"},     {"ddmmyy", "050324"},         {".", "05.03.2024"},
    };
    const PtDate date(2024, 3, 5);
    for (const auto& [pattern, text] : cases) {
        EXPECT_EQ(ConvertDateToString(date, pattern), text) << pattern;
        PtDate read(0);
        EXPECT_TRUE(ConvertStringToDate(text, pattern, read).Ok()) << pattern;
        EXPECT_EQ(read, date) << pattern;
    }
    EXPECT_EQ(ConvertDateToString(date, ""), "");
}

TEST(TextDate, ReadsBackWhatTheFormatterWrote) {
    // Dates without day or month and period 13 must survive the round trip too, because 00 and a
    // lone year are read back as not given.
    for (const std::int32_t style : {2, 3, 40})
        for (const PtDate date :
             {PtDate(2024, 2, 29), PtDate(2024, 2, 0), PtDate(2024, 13, 0), PtDate(2024, 0, 0), PtDate(0)})
            EXPECT_EQ(ReadDate(StrmFmt(date, style).Text()), date) << style;
    // These styles drop the day, so it comes back as 0.
    for (const std::int32_t style : {5, 7})
        EXPECT_EQ(ReadDate(StrmFmt({2024, 2, 29}, style).Text()), PtDate(2024, 2, 0));
    EXPECT_EQ(ReadDate("demnächst"), PtDate(0));
}
