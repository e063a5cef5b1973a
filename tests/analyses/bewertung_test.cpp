// The judgement of single figures, without card and data cube.
#include "analyses/balancedscorecard.h"

#include <gmock/gmock.h>

#include <random>

namespace {

using Grenzen = Rechnungswesen::Grenzen;

constexpr bool kleiner = true, groesser = false; // is better
constexpr std::int32_t gut = Urteil::Gut, gelb = Urteil::Gelb, rot = Urteil::Rot;

// Each case goes through Beurteile, and its ratio through CalculateStatus. The ratio runs from 0
// to 1 up to the first limit, to 2 up to the second and to 3 as far again behind it, where it
// stops; -1 means that there was nothing to measure by. So 107 against 100 with limits 5 and 10
// gives 1 + (7 - 5) / (10 - 5) = 1.4, yellow and step 5, while 130 is past 15 and gets 3.
TEST(Bewertung, JudgesAFigureByItsLimits) {
    // No plan is something else than a plan of 0: here the amount in the limits is itself the
    // limit for the figure.
    const std::optional<double> ohnePlan;
    const struct {
        const char* was;
        double wert;
        std::optional<double> plan;
        Grenzen grenzen;
        std::int32_t zustand;
        std::optional<double> abweichung;
        double verhaeltnis;
        std::int32_t stufe;
    } faelle[] = {
        {"as planned", 100, 100, {kleiner, 5, 10}, gut, 0, 0, 9},
        {"within the first limit", 103, 100, {kleiner, 5, 10}, gut, 3, 0.6, 8},
        {"at the first limit", 105, 100, {kleiner, 5, 10}, gelb, 5, 1, 6},
        {"between both", 107, 100, {kleiner, 5, 10}, gelb, 7, 1.4, 5},
        {"at the second limit", 110, 100, {kleiner, 5, 10}, rot, 10, 2, 3},
        {"far beyond", 130, 100, {kleiner, 5, 10}, rot, 30, 3, 1},
        {"less than planned", 70, 100, {kleiner, 5, 10}, gut, -30, 0, 9},
        {"higher is better", 90, 100, {groesser, 5, 10}, rot, -10, 2, 3},
        {"more than planned", 150, 100, {groesser, 5, 10}, gut, 50, 0, 9},
        {"a planned loss that is smaller", -50, -100, {groesser, 5, 10}, gut, 50, 0, 9},
        {"a planned loss that is higher", -107, -100, {groesser, 5, 10}, gelb, -7, 1.4, 5},
        {"nothing where something was planned", 0, 10000, {groesser, 5, 10}, rot, -100, 3, 1},

        {"one limit for both", 107.5, 100, {kleiner, 5, 5}, rot, 7.5, 2.5, 2},
        {"the first limit alone", 107.5, 100, {kleiner, 5, 0}, rot, 7.5, 2.5, 2},
        {"the second limit alone", 104, 100, {kleiner, 0, 5}, gut, 4, 0.8, 7},
        {"limits in the wrong order", 107, 100, {kleiner, 10, 5}, gelb, 7, 1.4, 5},
        {"limits with a sign", 70, 100, {groesser, -5, -10}, rot, -30, 3, 1},
        {"limits with a sign, lower is better", 70, 100, {kleiner, -5, -10}, gut, -30, 0, 9},
        {"no limits", 500, 100, {kleiner}, gut, 400, -1, 0},

        {"against a plan of 0", 50, 0, {kleiner, 0, 0, 10}, rot, {}, -1, 0},
        {"against a plan of 0, with percentages", 50, 0, {kleiner, 5, 10}, rot, {}, -1, 0},
        {"a good one against a plan of 0", 500, 0, {groesser, 5, 10}, gut, {}, -1, 0},
        {"a loss without any limit", -500, 0, {groesser}, gut, {}, -1, 0},

        {"liabilities of at most 100,000", 50000, ohnePlan, {kleiner, 0, 0, 100000}, gut, {}, -1, 0},
        {"more liabilities", 500000, ohnePlan, {kleiner, 0, 0, 100000}, rot, {}, -1, 0},
        {"at least 100,000 in the bank", 50000, ohnePlan, {groesser, 0, 0, 100000}, rot, {}, -1, 0},
        {"overdrawn by at most 50,000", -40000, ohnePlan, {groesser, 0, 0, -50000}, gut, {}, -1, 0},
        {"overdrawn by more", -60000, ohnePlan, {groesser, 0, 0, -50000}, rot, {}, -1, 0},
        {"percentages of nothing", -60000, ohnePlan, {groesser, 5, 10}, gut, {}, -1, 0},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.was);
        const Urteil urteil = Beurteile(fall.wert, fall.plan, fall.grenzen);
        EXPECT_EQ(urteil.zustand, fall.zustand);
        // Compares the optionals as such, so a case with {} demands that there is no percentage,
        // not that it is 0.
        EXPECT_EQ(urteil.abweichung, fall.abweichung);
        EXPECT_DOUBLE_EQ(urteil.verhaeltnis, fall.verhaeltnis);
        // This includes the cases without plan: 50000 of at most 100000 is good, but not for being
        // negligible.
        EXPECT_FALSE(urteil.geringfuegig);
        EXPECT_EQ(TKostBalancedScoreCard::CalculateStatus(urteil.verhaeltnis, false), fall.stufe);
    }
}

// A deviation of up to the amount, the last number of the limits, is good whatever the percentages
// say. 100.5 against 100 is 0.5 % off, over both limits, but only 0.5 of the allowed 1; 99 is off
// by exactly 1 and still passes, 101.01 doesn't. Against a plan of 0 the amount works without
// percentages.
TEST(Bewertung, SmallAmountsDontMatter) {
    const struct {
        double wert, plan;
        Grenzen grenzen;
        bool geringfuegig;
        std::int32_t zustand;
    } faelle[] = {
        {100.5, 100, {kleiner, 0.1, 0.2, 1}, true, gut},
        {101.01, 100, {kleiner, 0.1, 0.2, 1}, false, rot},
        {99, 100, {groesser, 0.1, 0.2, 1}, true, gut},
        {5, 0, {groesser, 0, 0, 100}, true, gut}, // revenue that nobody planned
        {-5, 0, {groesser, 0, 0, 100}, true, gut},
        {-500, 0, {groesser, 0, 0, 100}, false, rot},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.wert);
        const Urteil urteil = Beurteile(fall.wert, fall.plan, fall.grenzen);
        EXPECT_EQ(urteil.geringfuegig, fall.geringfuegig);
        EXPECT_EQ(urteil.zustand, fall.zustand);
    }
    // With true for a small amount the best step comes out even for 2.5, which is step 2
    // otherwise; a ratio of -1 still gives 0.
    const auto stufe = [](double verhaeltnis) {
        return TKostBalancedScoreCard::CalculateStatus(verhaeltnis, true);
    };
    EXPECT_EQ(stufe(2.5), 9);
    EXPECT_EQ(stufe(-1), 0) << "was not judged";
}

// The same in whole cents and hundredths of a percent, as one would do it on paper.
struct Papier {
    std::int64_t wert, plan; // in cents
    // In hundredths of a percent, so 500 is 5 %. The sign doesn't matter, nor which of the two is
    // greater, and 0 means not set.
    std::int64_t grenze1, grenze2;
    std::int64_t betrag;
    bool kleinerIstBesser;

    // Expects a plan, which may be 0. What an early return leaves alone keeps the initial value of
    // Urteil, and the comparison counts on that.
    Urteil Beurteile() const {
        Urteil urteil;
        const bool isKlein = std::abs(wert - plan) <= std::abs(betrag);
        // Without the first condition a figure that meets its plan exactly would be negligible
        // even where no amount is set.
        urteil.geringfuegig = betrag != 0 && isKlein;
        // Positive when the figure is worse than planned, whichever direction is the better one.
        const std::int64_t verschlechterung = kleinerIstBesser ? wert - plan : plan - wert;
        if (plan == 0) {
            // No percentage can be formed of 0, so with any limit set each worsening beyond the
            // amount is red.
            const bool hasGrenze = grenze1 || grenze2 || betrag;
            urteil.zustand = hasGrenze && verschlechterung > 0 && !urteil.geringfuegig ? rot : gut;
            return urteil;
        }
        const std::int64_t basis = std::abs(plan);
        // Rounds half up in whole numbers by adding half the divisor: 1 cent off a plan of 800 is
        // 12.5 hundredths, and (20000 + 800) / 1600 gives 13.
        const std::int64_t prozent = (2 * 10000 * std::abs(wert - plan) + basis) / (2 * basis);
        urteil.abweichung = static_cast<double>(wert < plan ? -prozent : prozent) / 100;
        const std::int64_t a = std::abs(grenze1), b = std::abs(grenze2);
        if (a + b == 0) return urteil;
        // A limit that stands alone serves as both; a + b is then just that one.
        const std::int64_t erste = a && b ? std::min(a, b) : a + b, zweite = std::max(a, b);
        const std::int64_t schlecht = verschlechterung > 0 ? prozent : 0;
        // The ratio reaches 3 as far behind the second limit as the first lies before it: 15 for 5
        // and 10. Equal limits have no distance, so the limit itself is taken: 10 for 5 and 5.
        const std::int64_t dritte = zweite + (erste == zweite ? zweite : zweite - erste);
        // Has to be asked from the top down: with equal limits the second condition holds before
        // the third is tried, which would divide by 0.
        urteil.verhaeltnis = schlecht >= dritte   ? 3
                             : schlecht >= zweite ? Zwischen(schlecht, zweite, dritte) + 2
                             : schlecht >= erste  ? Zwischen(schlecht, erste, zweite) + 1
                                                  : Zwischen(schlecht, 0, erste);
        // A negligible deviation stays good, but keeps the ratio worked out above.
        if (!urteil.geringfuegig) urteil.zustand = schlecht >= zweite ? rot : schlecht >= erste ? gelb : gut;
        return urteil;
    }
    // Where x lies on the way from von to bis, 0 to 1: 700 between 500 and 1000 is 0.4. The two
    // ends must differ.
    static double Zwischen(std::int64_t x, std::int64_t von, std::int64_t bis) {
        return static_cast<double>(x - von) / static_cast<double>(bis - von);
    }
};

TEST(Bewertung, AgreesWithTheSameOnPaper) {
    // The fixed seed lets a failure be repeated.
    std::mt19937 zufall(20240315);
    // Mostly small numbers, so that limits are met exactly and figures are 0.
    const auto zahl = [&](std::int64_t groesste) {
        // One of four ranges with equal chance; the first yields nothing but 0, for plans, limits
        // and amounts that are not set.
        const std::int64_t bis = std::array<std::int64_t, 4>{0, 4, 300, groesste}[zufall() % 4];
        return std::uniform_int_distribution<std::int64_t>(-bis, bis)(zufall);
    };
    std::array<std::int32_t, 3> anzahl{};
    for (std::int32_t i = 0; i < 300000; ++i) {
        // Braces evaluate their values from left to right, which keeps the order of the draws
        // fixed. Limits are multiples of a quarter percent.
        const Papier papier{zahl(100000000), zahl(100000000), 25 * zahl(500),
                            25 * zahl(500),  zahl(50000),     zufall() % 2 == 0};
        const auto geld = [](std::int64_t cent) { return static_cast<double>(cent) / 100; };
        const Urteil soll = papier.Beurteile();
        const Urteil ist = Beurteile(
            geld(papier.wert), geld(papier.plan),
            {papier.kleinerIstBesser, geld(papier.grenze1), geld(papier.grenze2), geld(papier.betrag)});
        // Percentages have to be equal to the last bit, as both sides end in a rounded number of
        // hundredths; only the ratio may differ by the inexactness of its divisions. The first
        // disagreement ends the test.
        ASSERT_TRUE(ist.zustand == soll.zustand && ist.abweichung == soll.abweichung &&
                    ist.geringfuegig == soll.geringfuegig &&
                    std::abs(ist.verhaeltnis - soll.verhaeltnis) < 1e-9)
            << papier.wert << " against " << papier.plan << ", limits " << papier.grenze1 << " and "
            << papier.grenze2 << ", amount " << papier.betrag << ", lower " << papier.kleinerIstBesser << ": "
            << ist.zustand << " " << ist.verhaeltnis << " in place of " << soll.zustand << " "
            << soll.verhaeltnis;
        ++anzahl[static_cast<std::size_t>(soll.zustand)];
    }
    // Guards the test itself: if the draws hardly ever led to one of the judgements, agreement
    // would say little about it.
    EXPECT_THAT(anzahl, testing::Each(testing::Gt(3000))) << "each judgement was met";
}

} // namespace
