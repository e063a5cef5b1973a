/*
 * Pins how texts become numbers and how a number is written with fixed decimals. Lenient readers
 * take the number at the start and give 0 where there is none, while strict ones answer nullopt
 * unless the whole text fits. Two lenient readers share each table, so a row shows where their
 * answers part.
 */
#include "utilbox/numbers.h"

#include <gtest/gtest.h>
#include <limits>

TEST(Numbers, ReadAmountsFromText) {
    // AtofC ends at a comma, so "1.234,50" gives 1.234. ConvertATOF takes the last separator
    // within the number as the decimal one, so the same text gives 1234.5. Only AtofC reads
    // exponents: "-1e400" is held at the lowest double, where ConvertATOF stops at the e with -1.
    const struct {
        const char* text;
        double withPoint;
        double asWritten;
    } cases[] = {
        {"1234.50", 1234.5, 1234.5},
        {"1234,50", 1234, 1234.5},
        {"1.234,50", 1.234, 1234.5},
        {" \t-12.5 EUR", -12.5, -12.5},
        {"+3", 3, 3},
        {".5", 0.5, 0.5},
        {"1,234,567.89", 1, 1234567.89},
        {"Information", 0, 0},
        {"nan", 0, 0},
        {"-", 0, 0},
        {"", 0, 0},
        {"0x1F", 0, 0},
        {"12,50 EUR.", 12, 12.5},
        {"-1e400", -std::numeric_limits<double>::max(), -1},
        {"0.1e-400", 0, 0.1},
    };
    for (const auto& [text, withPoint, asWritten] : cases) {
        EXPECT_EQ(AtofC(text), withPoint) << text;
        EXPECT_EQ(ConvertATOF(text), asWritten) << text;
    }
}

TEST(Numbers, ReadIntegersAndStopAtTheLimits) {
    // Values beyond the range stay at its limit instead of wrapping: 4294967295 would otherwise
    // become -1 in 32 bits. A leading 0 does not mean octal.
    const struct {
        const char* text;
        std::int32_t number;
        std::int64_t wide;
    } cases[] = {
        {" 4711 Miete", 4711, 4711},
        {"-12.9", -12, -12},
        {"+7", 7, 7},
        {"010", 10, 10},
        {"0x10", 0, 0},
        {"", 0, 0},
        {"4294967295", std::numeric_limits<std::int32_t>::max(), 4294967295},
        {"-99999999999999999999", std::numeric_limits<std::int32_t>::min(),
         std::numeric_limits<std::int64_t>::min()},
    };
    for (const auto& [text, number, wide] : cases) {
        EXPECT_EQ(ToInt(text), number) << text;
        EXPECT_EQ(StringToInt64(text), wide) << text;
    }
}

TEST(Numbers, WhatUsersEnterMustBeANumberThroughout) {
    EXPECT_EQ(ParseNumber32("4294967295"), 4294967295u);
    EXPECT_EQ(ParseNumber32("0"), 0u);
    for (const char* refused : {"", "4294967296", "-1", "12a", " 12", "1.5"})
        EXPECT_EQ(ParseNumber32(refused), std::nullopt) << refused;
}

TEST(Numbers, AmountsAreReadInTheFormThatWasAgreed) {
    const struct {
        const char* text;
        double amount;
    } cases[] = {{"1.234.567,89", 1234567.89}, {"1234,5", 1234.5}, {" -12,50", -12.5}, {"12,50-", -12.5},
                 {"-  1.000", -1000},          {"+7", 7},          {",5", 0.5},        {"0", 0}};
    for (const auto& [text, amount] : cases) EXPECT_EQ(ParseAmount(text, ',', '.'), amount) << text;
    // A group mark needs three digits behind it and one to three before the first, so "1.23" and
    // "1234.567" are refused rather than guessed at.
    for (const char* refused : {"", "-", "1234.56", "1.23", "12.3456", "1234.567", ".123", "1,234.50",
                                "1,2,3", "1..234", "12,", "1 000", "5 EUR", "-5-", "abc"})
        EXPECT_EQ(ParseAmount(refused, ',', '.'), std::nullopt) << refused;
    EXPECT_EQ(ParseAmount("1,234.50", '.', ','), 1234.5);
}

TEST(Numbers, FixedDecimalsRoundAsPeopleDo) {
    EXPECT_EQ(Fest(1234.5, 2), "1234.50");
    // The double nearest to 1.005 lies slightly below it, yet the digits decide.
    EXPECT_EQ(Fest(1.005, 2), "1.01");
    EXPECT_EQ(Fest(2.5, 0), "3");
    EXPECT_EQ(Fest(-0.001, 2), "0.00");
}
