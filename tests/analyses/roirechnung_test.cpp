/*
 * Checks RechneROI, which takes the optional figures of the return tree, the capital and a number
 * of months, and fills in the nodes that follow from them. Betrieb sets the four figures of the
 * business and leaves the rest without a value. One test traces a complete example, one goes
 * through missing and zero inputs, and one compares random amounts with the formula in a single
 * step.
 */
#include "analyses/roirechnung.h"

#include "utilbox/rounding.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using Knoten = ROIKnoten;

namespace {

ROIWerte Betrieb(const ROIWert& umsatz, const ROIWert& variabel, const ROIWert& fix,
                 const ROIWert& ergebnis) {
    ROIWerte werte;
    werte[Knoten::Umsatz] = umsatz;
    werte[Knoten::VariableKosten] = variabel;
    werte[Knoten::Fixkosten] = fix;
    werte[Knoten::Ergebnis] = ergebnis;
    return werte;
}

} // namespace

TEST(ROIRechnung, LeadsFromCostsAndCapitalToTheReturn) {
    ROIWerte werte = Betrieb(1'000'000, 600'000, 350'000, 50'000);
    werte[Knoten::Gesamtkapital] = 500'000;
    werte[Knoten::Anlagevermoegen] = 300'000;
    werte[Knoten::Eigenkapital] = 120'000;
    RechneROI(werte, 500'000, 12);
    // Return on sales is 50,000 / 1,000,000 = 5 percent and the turnover 1,000,000 / 500,000 = 2,
    // so the return is 10. Both splits of the capital follow by subtraction: 500,000 - 300,000 =
    // 200,000 and 500,000 - 120,000 = 380,000.
    const ROIWerte erwartet{10,      5,         2,       50'000,  1'000'000, 500'000, 400'000,
                            350'000, 1'000'000, 600'000, 300'000, 200'000,   120'000, 380'000};
    EXPECT_EQ(werte, erwartet);

    RechneROI(werte, 500'000, 6);
    EXPECT_EQ(werte[Knoten::Kapitalumschlag], 4) << "half a year's sales are half of a year's";
    EXPECT_EQ(werte[Knoten::ROI], 20);
    // The turnover of 4 from the call before must be cleared, not kept.
    RechneROI(werte, 500'000, 0);
    EXPECT_EQ(werte[Knoten::Kapitalumschlag], std::nullopt) << "without months there is no year's figure";
    EXPECT_EQ(werte[Knoten::Umsatzrendite], 5);
}

// Return on sales needs positive sales, turnover needs capital, and the return needs both factors.
// A result of 0 is a value and gives 0.
TEST(ROIRechnung, HasNoReturnWithoutWhatItRestsOn) {
    const struct {
        const char* name;
        ROIWert umsatz, ergebnis, kapital;
        ROIWert rendite, umschlag, roi;
    } faelle[] = {
        {"no capital", 1000, 50, 0, 5, {}, {}},
        {"capital that the accounting doesn't have", 1000, 50, {}, 5, {}, {}},
        {"nothing sold yet", 0, -50, 500, {}, 0, {}},
        {"more cancelled than sold: -50 / -10 is no profit of 500 %", -10, -50, 500, {}, -0.02, {}},
        {"no result", 1000, {}, 500, {}, 2, {}},
        {"a result of nothing", 1000, 0, 500, 0, 2, 0},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.name);
        ROIWerte werte = Betrieb(fall.umsatz, {}, 300, fall.ergebnis);
        RechneROI(werte, fall.kapital, 12);
        EXPECT_EQ(werte[Knoten::Umsatzrendite], fall.rendite);
        EXPECT_EQ(werte[Knoten::Kapitalumschlag], fall.umschlag);
        EXPECT_EQ(werte[Knoten::ROI], fall.roi);
        EXPECT_EQ(werte[Knoten::Gesamtleistung], std::nullopt) << "its variable costs are missing";
    }
}

// Sales cancel out: the return is what a year's result is of the capital.
TEST(ROIRechnung, IsTheResultOfAYearOnTheCapital) {
    std::mt19937 zufall(26);
    const auto betrag = [&](double von, double bis) {
        return Gerundet(std::uniform_real_distribution(von, bis)(zufall));
    };
    for (std::int32_t i = 0; i < 5000; ++i) {
        // Sales of at least 1 and capital of at least 1000 make sure that the return dereferenced
        // below exists.
        const double umsatz = betrag(1, 1e7), variabel = betrag(0, 1e7), fix = betrag(0, 1e7);
        const double ergebnis = umsatz - variabel - fix, kapital = betrag(1000, 1e7);
        const std::int32_t monate = std::uniform_int_distribution(1, 12)(zufall);
        ROIWerte werte = Betrieb(umsatz, variabel, fix, ergebnis);
        RechneROI(werte, kapital, monate);
        const double erwartet = ergebnis * 12 / monate / kapital * 100;
        // The tolerance is half a unit of the second decimal and a little for binary fractions.
        // Multiplying factors that were rounded first could miss it: 50 percent at a turnover of
        // 0.0033, rounded to 0, would give 0 and not 0.17.
        ASSERT_NEAR(*werte[Knoten::ROI], erwartet, 0.00501) << umsatz << ' ' << ergebnis << ' ' << kapital;
        ASSERT_NEAR(*werte[Knoten::Gesamtleistung], umsatz, 0.001);
    }
}
