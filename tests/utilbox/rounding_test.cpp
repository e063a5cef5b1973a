/*
 * Pins commercial rounding to cents and whole numbers, the splitting of an amount into rounded
 * shares, and comparisons with a tolerance. Halves go away from zero, judged by the decimal digits
 * a person would read and not by the exact binary value. Shares must add up to the amount again,
 * so single cents are moved after rounding.
 */
#include "utilbox/rounding.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <limits>

TEST(Rounding, RoundsTheValueThatAPersonSees) {
    // 1.1 * 1.15 is 1.265 on paper and must give 1.27 whichever side of it the double falls.
    // 0.004999999 is really less than half a cent and stays 0.
    const struct {
        double wert;
        double gerundet;
    } cases[] = {
        {1.005, 1.01},
        {2.675, 2.68},
        {-1.005, -1.01},
        {1.1 * 1.15, 1.27},
        {1.0049, 1.00},
        {-0.004, 0},
        {0.005, 0.01},
        {0.004999999, 0},
        {999999999.995, 1000000000},
        {1234567890123.455, 1234567890123.46},
        {99.995, 100},
        {1e13 + 0.25, 1e13 + 0.25},
        {0.0, 0},
        {5e-324, 0},
    };
    for (const auto& [wert, gerundet] : cases) {
        double runde = wert;
        Runde(runde);
        EXPECT_EQ(runde, gerundet) << wert;
        // -0.004 must become plain 0, which EXPECT_EQ alone cannot tell from -0.0.
        EXPECT_EQ(std::signbit(runde), gerundet < 0) << wert;
    }
    EXPECT_TRUE(std::isnan(Gerundet(std::numeric_limits<double>::quiet_NaN())));
    EXPECT_TRUE(std::isinf(Gerundet(std::numeric_limits<double>::infinity())));
}

TEST(Rounding, RoundsToWholeNumbersByTheSameRule) {
    const struct {
        double wert;
        double gerundet;
    } cases[] = {{0.5, 1}, {2.5, 3}, {-2.5, -3}, {2.4999999999999996, 3}, {2.4999, 2}, {-0.4, 0}};
    for (const auto& [wert, gerundet] : cases) EXPECT_EQ(Runde0NK(wert), gerundet) << wert;
}

TEST(Rounding, LetsNoTraceOfTheComputationDecideAHalf) {
    // On paper these are 2.5 and -6.25, but subtraction and division can leave a tiny error that
    // would push the half down. 2.4999 is too far off to count as such a trace.
    EXPECT_EQ(ErgebnisGerundetAuf(1025.12 - 1022.62, 0), 3);
    EXPECT_EQ(ErgebnisGerundetAuf((0.45 - 0.48) / 0.48 * 100, 1), -6.3);
    EXPECT_EQ(ErgebnisGerundetAuf(2.4999, 0), 2);
}

// Every amount with three decimals rounds as its digits say, however it came into the double.
TEST(Rounding, FollowsTheDecimalDigits) {
    // Steps of 7 meet each possible last digit. For 1015 thousandths, (1015 + 5) / 10 is 102, so
    // 1.02 is expected. Dividing by 1000 and multiplying by 0.001 can end in different doubles.
    for (std::int64_t tausendstel = 0; tausendstel < 2'000'000; tausendstel += 7) {
        const double erwartet = static_cast<double>((tausendstel + 5) / 10) / 100;
        ASSERT_EQ(Gerundet(static_cast<double>(tausendstel) / 1000), erwartet) << tausendstel;
        ASSERT_EQ(Gerundet(static_cast<double>(tausendstel) * 0.001), erwartet) << tausendstel;
    }
}

TEST(Rounding, SharesAnAmountWithoutLosingACent) {
    using Betraege = std::vector<double>;
    // Shares follow weight over the sum of weights, then missing or surplus cents are settled from
    // the back. 0.02 over four gives 0.005 each, rounded to 0.01, so the last two give their cent
    // back. A weight of 0 takes no cent, and weights that add up to 0 give zeros.
    const struct {
        double betrag;
        Betraege gewichte, teile;
    } cases[] = {
        {100, {1, 1, 1}, {33.33, 33.33, 33.34}},
        {-100, {1, 1, 1, 0}, {-33.33, -33.33, -33.34, 0}},
        {100, {100, 1}, {99.01, 0.99}},
        {0.05, {1, 1, 1, 1}, {0.01, 0.01, 0.01, 0.02}},
        {0.02, {1, 1, 1, 1}, {0.01, 0.01, 0, 0}}, // each has half a cent
        {75, {300, -100}, {112.5, -37.5}},
        {12, {}, {}},
        {12, {0, 0}, {0, 0}},
        {12, {5, -5}, {0, 0}},
    };
    for (const auto& [betrag, gewichte, teile] : cases)
        EXPECT_EQ(Verteilt(betrag, gewichte), teile) << betrag;

    // Each share rounds to 0 or to a whole cent, so 240 cents are missing or too many. They must
    // be spread singly and not land on one share.
    for (const double betrag : {2.40, 2.60}) { // half a cent for each of 500
        const Betraege teile = Verteilt(betrag, Betraege(500, 1));
        EXPECT_EQ(std::count(teile.begin(), teile.end(), 0.01), std::lround(betrag * 100)) << betrag;
        EXPECT_EQ(std::count(teile.begin(), teile.end(), 0.0), 500 - std::lround(betrag * 100)) << betrag;
    }
}

TEST(Rounding, AmountsAreEqualWithinATenthOfACent) {
    // Differences below 0.001 count as equal, so greater or less needs more than that, and "or
    // equal" also holds slightly on the wrong side.
    EXPECT_TRUE(IsGleich(10, 10.0009));
    EXPECT_FALSE(IsGleich(10, 10.0011));
    EXPECT_FALSE(IsGroesser(10.0009, 10));
    EXPECT_TRUE(IsGroesser(10.0011, 10));
    EXPECT_FALSE(IsKleiner(10, 10.0009));
    EXPECT_TRUE(IsGroesserGleich(10, 10.0009));
    EXPECT_FALSE(IsGroesserGleich(10, 10.0011));
    EXPECT_TRUE(IsKleinerGleich(10.0009, 10));
    // The test for zero is a hundred times narrower than the comparisons.
    EXPECT_TRUE(IsNull(-0.000009));
    EXPECT_FALSE(IsNull(0.00001));
}
