/*
 * Checks how revenue, costs, profit and their figures per piece and in percent follow from one
 * another as single figures are entered into a break-even calculation. Fixed tables enter figures
 * with Set, one after another, and compare what Get returns. An entry that is not taken has to
 * leave the calculation as it was, and GetNachgebende names the figure that could make room for
 * it. Random entries then test only the rules that tie the figures together.
 */
#include "analyses/breakevenrechnung.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

namespace {

using R = BreakEvenRechnung;
using Eingaben = std::vector<std::pair<R::Groesse, double>>;

// Order matters, since each Set works on what the one before left. An answer other than 0 fails
// the test without ending it.
R Nach(const Eingaben& eingaben, R rechnung = {}) {
    for (const auto& [groesse, wert] : eingaben) EXPECT_EQ(rechnung.Set(groesse, wert), 0) << groesse;
    return rechnung;
}

// Counting from Menge to SiSpanne needs enumerators without gaps. A figure that has no value
// becomes -1, so every figure keeps its place and alle[R::Umsatz] works as an index.
std::vector<double> Alle(const R& rechnung) {
    std::vector<double> alle;
    for (std::int32_t i = R::Menge; i <= R::SiSpanne; ++i)
        alle.push_back(rechnung.Get(static_cast<R::Groesse>(i)).value_or(-1));
    return alle;
}

// Quantity, price, revenue, variable and fixed costs, profit.
std::vector<double> Kern(const R& rechnung) {
    // These figures must have a value even where the quantity is missing; the price may then read
    // 0, but it may not be empty.
    std::vector<double> kern;
    for (const auto groesse : {R::Menge, R::StkPreis, R::Umsatz, R::VarKosten, R::FixKosten, R::Gewinn})
        kern.push_back(*rechnung.Get(groesse));
    return kern;
}

testing::Matcher<std::vector<double>> Etwa(const std::vector<double>& werte) {
    return testing::Pointwise(testing::DoubleNear(1e-6), werte);
}

const R hundertStueck(100, 1000, 600, 300);

} // namespace

TEST(BreakEvenRechnung, TellsFromWhichRevenueOnItPays) {
    // Each piece leaves 10 - 6 = 4. Break-even revenue is 300 / (400 / 1000) = 750, its quantity
    // 300 / 4 = 75, and the margin (1000 - 750) / 1000 = 25 percent.
    EXPECT_THAT(Alle(hundertStueck),
                Etwa({100, 10, 6, 4, 1000, 600, 400, 300, 100, 60, 40, 10, 750, 75, 25}));
    // Nothing covers fixed costs where a piece costs what it earns.
    for (const R& ohne : {R(100, 1000, 1000, 300), R(100, 1000, 1200, 300), R(50, 0, 500, 0), R()})
        for (const auto groesse : {R::BreakUmsatz, R::BreakMenge, R::SiSpanne})
            EXPECT_EQ(ohne.Get(groesse), std::nullopt);
    EXPECT_EQ(R(50, 0, 500, 0).Get(R::StkKosten), 10);
    EXPECT_EQ(R(0, 1000, 600, 300).Get(R::BreakUmsatz), 750);
    EXPECT_EQ(R(0, 1000, 600, 300).Get(R::BreakMenge), std::nullopt) << "nobody says what is sold";
}

TEST(BreakEvenRechnung, LetsWhatIsMissingGiveWay) {
    const struct {
        const char* was;
        R anfang;
        // Figures per piece are kept while there is no quantity: price 10, cost 6, fixed costs 300
        // and then profit 100 give (300 + 100) / (10 - 6) = 100 pieces. With 10 percent profit
        // each piece keeps 1 of its 4, and the other 3 cover 300 at 100 pieces as well.
        Eingaben eingaben;
        // In the order of Kern. Revenue 1200 at an unchanged price of 10 means 120 pieces, 120 * 6
        // = 720 variable costs and a profit of 1200 - 720 - 300 = 180. Prices are not rounded to
        // cents: 14000 / 1e6 = 0.014, and 1.1e6 pieces bring 15400.
        std::vector<double> ergebnis;
    } faelle[] = {
        {"costs make no revenue", {}, {{R::VarKosten, 600}, {R::FixKosten, 300}}, {0, 0, 0, 600, 300, -900}},
        {"... nor when they are corrected",
         {},
         {{R::VarKosten, 600}, {R::FixKosten, 300}, {R::VarKosten, 700}},
         {0, 0, 0, 700, 300, -1000}},
        {"a quantity that was missing", {0, 1000, 600, 0}, {{R::Menge, 100}}, {100, 10, 1000, 600, 0, 400}},
        {"... by the price", {0, 1000, 600, 0}, {{R::StkPreis, 10}}, {100, 10, 1000, 600, 0, 400}},
        {"... by the cost", {0, 1000, 600, 0}, {{R::StkKosten, 6}}, {100, 10, 1000, 600, 0, 400}},
        {"... by both", {0, 1000, 600, 0}, {{R::StkDeckung, 4}}, {100, 10, 1000, 600, 0, 400}},
        {"... by the profit",
         {},
         {{R::StkPreis, 10}, {R::StkKosten, 6}, {R::FixKosten, 300}, {R::Gewinn, 100}},
         {100, 10, 1000, 600, 300, 100}},
        {"... by the profit in percent",
         {},
         {{R::StkPreis, 10}, {R::StkKosten, 6}, {R::FixKosten, 300}, {R::ProzGewinn, 10}},
         {100, 10, 1000, 600, 300, 100}},
        {"variable costs follow the revenue",
         hundertStueck,
         {{R::Umsatz, 1200}},
         {120, 10, 1200, 720, 300, 180}},
        {"... as the quantity", hundertStueck, {{R::Menge, 120}}, {120, 10, 1200, 720, 300, 180}},
        {"... but not without one", {0, 1000, 600, 300}, {{R::Umsatz, 1200}}, {0, 0, 1200, 600, 300, 300}},
        {"who has none gets none", {100, 1000, 0, 300}, {{R::Umsatz, 1200}}, {120, 10, 1200, 0, 300, 900}},
        {"pieces that earn nothing", {50, 0, 500, 0}, {{R::Menge, 100}}, {100, 0, 0, 1000, 0, -1000}},
        {"nothing is sold, and then again",
         hundertStueck,
         {{R::Menge, 0}, {R::Menge, 100}},
         {100, 10, 1000, 600, 300, 100}},
        {"a million screws", {1e6, 14000, 0, 0}, {{R::Menge, 1.1e6}}, {1.1e6, 0.014, 15400, 0, 0, 15400}},
        {"... that are cheap", {1e6, 4000, 0, 0}, {{R::Menge, 1.1e6}}, {1.1e6, 0.004, 4400, 0, 0, 4400}},
        {"revenue", {0, 0, 600, 300}, {{R::Gewinn, 100}}, {0, 0, 1000, 600, 300, 100}},
        {"... by the contribution", {0, 0, 600, 300}, {{R::Deckung, 400}}, {0, 0, 1000, 600, 300, 100}},
        {"... by the profit in percent",
         {0, 0, 600, 300},
         {{R::ProzGewinn, 10}},
         {0, 0, 1000, 600, 300, 100}},
        {"... by the costs in percent", {0, 0, 600, 300}, {{R::ProzKosten, 60}}, {0, 0, 1000, 600, 300, 100}},
        {"variable costs", {100, 1000, 0, 300}, {{R::Gewinn, 100}}, {100, 10, 1000, 600, 300, 100}},
        {"... by a piece", {100, 1000, 0, 300}, {{R::StkDeckung, 4}}, {100, 10, 1000, 600, 300, 100}},
        {"... in percent", {100, 1000, 0, 300}, {{R::ProzDeckung, 40}}, {100, 10, 1000, 600, 300, 100}},
        {"... by the profit in percent",
         {100, 1000, 0, 300},
         {{R::ProzGewinn, 10}},
         {100, 10, 1000, 600, 300, 100}},
        {"fixed costs", {100, 1000, 600, 0}, {{R::Gewinn, 100}}, {100, 10, 1000, 600, 300, 100}},
        {"... in percent", {100, 1000, 600, 0}, {{R::ProzGewinn, 10}}, {100, 10, 1000, 600, 300, 100}},
    };
    for (const auto& fall : faelle)
        EXPECT_THAT(Kern(Nach(fall.eingaben, fall.anfang)), Etwa(fall.ergebnis)) << fall.was;
}

TEST(BreakEvenRechnung, RefusesWhatCanNotBe) {
    const struct {
        R anfang;
        R::Groesse groesse;
        // With 600 and 300 of costs, a profit of 120 percent would need a revenue of 900 / (1 -
        // 1.2) = -4500, and a contribution of 100 percent would divide 600 by zero.
        double wert;
        // -1 refuses the figure; 1 says that it is the present one but for rounding, so the exact
        // 1000 / 3 is not replaced by 333.33.
        std::int32_t antwort;
    } faelle[] = {
        {hundertStueck, R::Gewinn, 200, -1}, // nothing is missing
        {hundertStueck, R::ProzKosten, 50, -1},
        {hundertStueck, R::StkDeckung, 5, -1},
        {hundertStueck, R::SiSpanne, 50, -1},
        {{0, 1000, 0, 300}, R::Gewinn, 800, -1}, // variable costs of -100
        {{0, 0, 600, 300}, R::ProzGewinn, 120, -1},
        {{0, 0, 600, 300}, R::ProzDeckung, 100, -1},
        {{0, 0, 600, 300}, R::Umsatz, NAN, -1},
        {hundertStueck, R::Umsatz, -1000, -1},
        {hundertStueck, R::Menge, 100.000001, 1},
        {{3, 1000, 0, 0}, R::StkPreis, 333.33, 1}, // as it reads
        {{1e6, 14000, 0, 0}, R::StkPreis, 0.01, 1},
    };
    for (const auto& fall : faelle) {
        R rechnung = fall.anfang;
        EXPECT_EQ(rechnung.Set(fall.groesse, fall.wert), fall.antwort) << fall.groesse << ' ' << fall.wert;
        // Compared exactly and not with Etwa, since an entry that is not taken may not disturb
        // even the last digit.
        EXPECT_EQ(Alle(rechnung), Alle(fall.anfang));
    }
}

TEST(BreakEvenRechnung, TellsWhatCanGiveWay) {
    const R ohneGewinn(100, 1000, 1200, 300); // a piece costs more than it earns
    const struct {
        R anfang;
        R::Groesse groesse;
        double wert;
        // A profit of 200 takes (300 + 200) / 4 = 125 pieces, so the quantity can give way. In
        // ohneGewinn each piece loses 2 and more of them only lose more, so variable costs would
        // have to fall to 1000 - 300 - 100 = 600. Empty means that no single figure helps.
        std::optional<R::Groesse> nachgebende;
    } faelle[] = {
        {hundertStueck, R::Gewinn, 200, R::Menge},
        {hundertStueck, R::ProzKosten, 50, R::VarKosten},
        {{0, 1000, 0, 300}, R::Gewinn, 800, R::Umsatz},
        {ohneGewinn, R::Gewinn, 100, R::VarKosten},
        {Nach({{R::Menge, 0}}, ohneGewinn), R::Gewinn, 100, std::nullopt},
        {hundertStueck, R::ProzGewinn, 120, std::nullopt},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(fall.anfang.GetNachgebende(fall.groesse, fall.wert), fall.nachgebende)
            << fall.groesse << ' ' << fall.wert;
}

TEST(BreakEvenRechnung, FitsTogetherWhateverIsEntered) {
    std::mt19937 zufall(26);
    const auto wuerfle = [&](std::int32_t bis) {
        return static_cast<std::int32_t>(zufall() % static_cast<std::uint32_t>(bis));
    };
    const auto wert = [&] {
        constexpr double groessen[] = {0.004, 0.1, 1, 10, 1000, 1e6};
        const double betrag = wuerfle(200) * groessen[wuerfle(6)];
        return wuerfle(8) ? betrag : -betrag;
    };
    std::int32_t genommen = 0;
    for (std::int32_t lauf = 0; lauf < 20'000; ++lauf) {
        R rechnung;
        std::string verlauf;
        for (std::int32_t schritt = 0; schritt < 12; ++schritt) {
            const auto groesse = static_cast<R::Groesse>(wuerfle(R::SiSpanne + 1));
            const double neuer = wert();
            const std::vector<double> vorher = Alle(rechnung);
            const Status gesetzt = rechnung.Set(groesse, neuer);
            verlauf += std::to_string(groesse) + "=" + std::to_string(neuer) + (gesetzt.Ok() ? " " : "! ");
            const std::vector<double> alle = Alle(rechnung);
            if (!gesetzt.Ok()) {
                ASSERT_EQ(alle, vorher) << verlauf;
                continue;
            }
            ++genommen;
            // Profit is a small difference of large sums, so the tolerance grows with the sums and
            // not with the profit. The 1 keeps it above zero while everything is still empty.
            const double genau = 1e-9 * (std::abs(alle[R::Umsatz]) + std::abs(alle[R::VarKosten]) +
                                         std::abs(alle[R::FixKosten]) + 1);
            const auto gleich = [&](double a, double b) { return std::abs(a - b) <= genau; };
            ASSERT_NEAR(alle[groesse], neuer, 1e-5 * std::max(1.0, std::abs(neuer))) << verlauf;
            ASSERT_PRED2(gleich, alle[R::Umsatz], alle[R::VarKosten] + alle[R::FixKosten] + alle[R::Gewinn])
                << verlauf;
            // Revenue and costs may be known without a quantity, as in {0, 1000, 600, 0}, and then
            // they are no product of pieces.
            if (alle[R::Menge] != 0) {
                ASSERT_PRED2(gleich, alle[R::Umsatz], alle[R::Menge] * alle[R::StkPreis]) << verlauf;
                ASSERT_PRED2(gleich, alle[R::VarKosten], alle[R::Menge] * alle[R::StkKosten]) << verlauf;
            }
            // No entry may push another figure below zero. Excepted are the figure entered itself
            // and one that was negative before; -1e-5 leaves room for rounding.
            for (const auto keine :
                 {R::Menge, R::StkPreis, R::StkKosten, R::Umsatz, R::VarKosten, R::FixKosten})
                ASSERT_TRUE(keine == groesse || alle[keine] >= -1e-5 || vorher[keine] < 0)
                    << verlauf << keine;
            ASSERT_TRUE(std::ranges::all_of(alle, [](double each) { return std::isfinite(each); }))
                << verlauf;
        }
    }
    // Of 20,000 * 12 = 240,000 entries enough must be taken, or the checks behind the continue
    // would hardly ever run.
    EXPECT_GT(genommen, 50'000);
}
