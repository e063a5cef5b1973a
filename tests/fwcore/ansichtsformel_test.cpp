/*
 * Computes formulas over a small made-up table, where a callback supplies the value of each
 * reference or none.
 */
#include "fwcore/ansichtsformel.h"

#include <gtest/gtest.h>

// Column n shows n, but there is nothing in column 9; the row above shows -200, and the cell itself 50.
TEST(Ansichtsformel, ComputesACellFromOthers) {
    using Bezug = Ansichtsformel::Bezug;
    const auto wert = [](Bezug bezug) -> std::optional<double> {
        if (bezug.art == Bezug::Spalte)
            return bezug.nummer == 9 ? std::nullopt : std::optional(+bezug.nummer);
        return bezug.art == Bezug::Zeile ? -200 : 50;
    };
    const struct {
        const char* formel;
        std::optional<double> ergebnis;
    } faelle[] = {
        {"Col[2] + Col[3] * Col[4] - 1.5", 12.5},
        {"(Col[2] + Col[3]) * - Col[4]", -20},
        {"Tab / VglZ %", 100},
        {"( Tab - Row[-1] ) / ( wenn Row[-1] < 0 dann - Row[-1] sonst Row[-1] ) %", 125},
        {"wenn Col[1] < Col[2] dann Col[3] sonst Col[9]", 3},
        {"Tab + 0 * Col[9]", std::nullopt},
        {"Tab / (Col[1] - 1)", std::nullopt},
        {"(Col[1] - 1) / (Col[1] - 1)", 0},
        {"Col[2", std::nullopt},
        {"Tab Tab", std::nullopt},
        {"Summe", std::nullopt},
    };
    // A missing value or a division by zero gives no result, except that 0 / 0 is 0. The branch
    // that wenn does not take may be empty, as Col[9] is. The percent sign multiplies by 100: (50
    // + 200) / 200 is 1.25 and gives 125.
    for (const auto& fall : faelle)
        EXPECT_EQ(Ansichtsformel(fall.formel).Rechne(wert), fall.ergebnis) << fall.formel;
}
