/*
 * Checks two value types with tables of cases: account numbers made from a double, and GUIDs as
 * digits and as text.
 */
#include "corestore/kontonummer.h"
#include "corestore/vxguid.h"

#include <gtest/gtest.h>

// A fraction is cut off, 4711.9 to 4711, unless it is a mere rounding error: 114.99999999999999
// becomes 115. Above 4294967295 ToUInt32 answers 0 while Text keeps the number; NaN and 1e300 give
// "0", yet do not count as none.
TEST(KontoNummer, IsAWholeNumberWhateverTheArithmeticLeft) {
    const struct {
        double nummer;
        std::uint32_t number;
        const char* text;
        bool none;
    } cases[] = {
        {0, 0, "0", true},
        {0.0004, 0, "0", true},
        {4711, 4711, "4711", false},
        {4711.9, 4711, "4711", false},
        {1.15 * 100, 115, "115", false}, // 114.99999999999999
        {4294967295.0, 4294967295u, "4294967295", false},
        {4294967296.0, 0, "4294967296", false},
        {999999999999999.0, 0, "999999999999999", false},
        {-1, 0, "-1", false},
        {std::nan(""), 0, "0", false},
        {1e300, 0, "0", false},
    };
    for (const auto& c : cases) {
        const KontoNummer nummer(c.nummer);
        EXPECT_EQ(nummer.ToUInt32(), c.number) << c.nummer;
        EXPECT_EQ(nummer.Text(), c.text) << c.nummer;
        EXPECT_EQ(nummer.IsNone(), c.none) << c.nummer;
    }
    EXPECT_EQ(KontoNummer(1.15 * 100), KontoNummer(115));
    EXPECT_FALSE(KontoNummer(1.15 * 100) < KontoNummer(115));
    EXPECT_LT(KontoNummer(114), KontoNummer(115));
}

// The first number has its lowest byte first, so 78563412 reads 12345678. The last eight bytes
// share one group as two numbers: A and 5 give A5, and a 0 in front of FF vanishes.
TEST(VxGUID, ShowsItsBytesAsNumbersWithoutLeadingZeros) {
    const struct {
        const char* digits;
        const char* text;
    } cases[] = {
        {"78563412BC9AF0DE0123456789ABCDEF", "12345678-9ABC-DEF0-67452301EFCDAB89"},
        {"010000000200030000000000FF000000", "1-2-3-FF"},
        {"01000000020003000A00000005000000", "1-2-3-A5"},
        {"00000000000000000000000000000000", "0-0-0-0"},
    };
    for (const auto& c : cases) EXPECT_EQ(VxGUID::FromDigits(c.digits).Text(), c.text);
}

TEST(VxGUID, IsNeverMadeTwice) {
    const VxGUID one = VxGUID::New();
    EXPECT_FALSE(one.IsNull());
    EXPECT_NE(one, VxGUID::New());
    EXPECT_EQ(VxGUID::FromDigits(one.Digits()), one);
}
