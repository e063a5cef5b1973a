// What formulas make of amounts, quantities and constants. All figures were computed by hand.

#include "jahr.h"
#include "utilbox/rounding.h"

namespace {

// Fixed, variable, quantity.
using Reihen = std::array<double, 3>;

// Checks which figures a formula yields, what its conditions compare, and how it is rounded and
// summed over months and cost centres. The fixture fills cost centre 1; each test adds rows with
// formulas and asks for their values through the helpers of the base class. This list holds the
// ways a result can be asked for: FVM keeps all three figures, Betrag drops the quantity, and the
// others put the whole result into a single figure.
constexpr const char* alle[] = {"FVM", "Betrag", "fix", "variabel", "Menge"};

// Cost centre 1 in January: material for 1,000 (400 of it fixed) for 5 pieces, sales of 2,000 for 4 pieces,
// and 10 employees, who work 4 weeks each.
class Formeln : public Jahr {
protected:
    static constexpr std::uint32_t Material = 10, Umsatz = 11, Mitarbeiter = 20, Wochen = 21;

    Formeln() {
        Kostenarten({Material, Umsatz});
        Zeile(Mitarbeiter, TKostZeile::Statistik);
        Zeile(19, TKostZeile::Text); // their heading
        // A row that is itself computed: 10 employees by the constant 4 make 40, kept as a
        // quantity. Terms with Z21 thus test a formula that builds on another one.
        Kennzahl(Wochen, "Multiplikation(Z20,K4)", "<FixVarMenge>Menge</FixVarMenge>");
        Stelle(1);
        Setze(1, Material, {400}, Wertindex::Ist, 2024, 0);
        Setze(1, Material, {600}, Wertindex::Ist, 2024, 1);
        Setze(1, Material, {5}, Wertindex::Ist, 2024, 2);
        Setze(1, Umsatz, {2000}, Wertindex::Ist, 2024, 1);
        Setze(1, Umsatz, {4}, Wertindex::Ist, 2024, 2);
        Setze(1, Mitarbeiter, {10}, Wertindex::Ist, 2024, 2);
    }

    // Gives each term a row of its own, so that one test can hold many formulas side by side. The
    // number is raised before it is used: the first row is 101, and a later term may refer to it
    // as Z101.
    std::uint32_t Neue(const std::string& term, const std::string& ergebnis = "FVM") {
        Kennzahl(++m_letzte, term, "<FixVarMenge>" + ergebnis + "</FixVarMenge>");
        return static_cast<std::uint32_t>(m_letzte);
    }
    // Creates a new row for the term and reads January 2024 of cost centre 1 from it. The code is
    // expected to be 0 here, so a term that is to be refused has to be asked through Frage
    // instead.
    Reihen Januar(const std::string& term, const std::string& ergebnis) {
        const std::uint32_t zeile = Neue(term, ergebnis);
        Ref<TKostErgebnis> werte;
        EXPECT_EQ(Werte().GetErgebnisWerte(werte.Out(), zeile, 1, {}), 0) << term;
        Reihen reihen{};
        // The position in the array is also the number of the element: 0 fixed, 1 variable, 2
        // quantity, the same numbers that Setze takes.
        for (std::size_t i = 0; i < reihen.size(); ++i)
            (void)werte->GetElementWert(reihen[i], static_cast<std::int32_t>(i), 0);
        return reihen;
    }

private:
    std::int32_t m_letzte = 100;
};

} // namespace

// A row that has only quantities shows them as variable amounts, too: 10 employees are {0, 10,
// 10}. In an addition they count as amounts, so Z10 and Z20 make 600 + 10 variable. In a range
// that also has costs they don't: Summe(Z10,Z20) stays at 600 + 2000 variable, and only the
// quantity grows to 5 + 4 + 10.
TEST_F(Formeln, CountAmountsAndQuantitiesOnce) {
    struct Fall {
        const char* term;
        Reihen ergebnis[5]; // in the order of `alle`
    };
    // A constant is added to the variable amounts, 600 + 100, and reaches the quantity only if
    // that alone is asked for, 5 + 100. A factor or divisor without quantities of its own applies
    // to each figure: Division(Z10,Z20) is 400 / 10, 600 / 10 and 5 / 10. Otherwise amounts go
    // with the whole amount and quantities with quantities: Division(Z11,Z10) is 2000 / 1000 and 4
    // / 5. Dividing by 0 gives 0 without an error code.
    for (const Fall& fall : {
             // rows
             Fall{"Z10", {{400, 600, 5}, {400, 600, 0}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 5}}},
             Fall{"Z10:Betrag", {{400, 600, 0}, {400, 600, 0}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 1000}}},
             Fall{"Z10:variabel", {{0, 600, 0}, {0, 600, 0}, {600, 0, 0}, {0, 600, 0}, {0, 0, 600}}},
             Fall{"Z10:Menge", {{0, 5, 5}, {0, 5, 0}, {5, 0, 0}, {0, 5, 0}, {0, 0, 5}}},
             Fall{"Z20", {{0, 10, 10}, {0, 10, 0}, {10, 0, 0}, {0, 10, 0}, {0, 0, 10}}},
             Fall{"Z20:Betrag", {{0, 10, 10}, {0, 10, 0}, {10, 0, 0}, {0, 10, 0}, {0, 0, 10}}},
             Fall{"Z21", {{0, 40, 40}, {0, 40, 0}, {40, 0, 0}, {0, 40, 0}, {0, 0, 40}}},
             // ranges, of which only one has nothing but quantities
             Fall{"Summe(Z10,Z11)", {{400, 2600, 9}, {400, 2600, 0}, {3000, 0, 0}, {0, 3000, 0}, {0, 0, 9}}},
             Fall{"Summe(Z10,Z20)",
                  {{400, 2600, 19}, {400, 2600, 0}, {3000, 0, 0}, {0, 3000, 0}, {0, 0, 19}}},
             Fall{"Summe(Z19,Z21)", {{0, 50, 50}, {0, 50, 0}, {50, 0, 0}, {0, 50, 0}, {0, 0, 50}}},
             // sums
             Fall{"Addition(Z10,K100)",
                  {{400, 700, 5}, {400, 700, 0}, {1100, 0, 0}, {0, 1100, 0}, {0, 0, 105}}},
             Fall{"Subtraktion(Z11,Z10:variabel)",
                  {{0, 1400, 4}, {0, 1400, 0}, {1400, 0, 0}, {0, 1400, 0}, {0, 0, -596}}},
             Fall{"Addition(Z10,Z20)",
                  {{400, 610, 15}, {400, 610, 0}, {1010, 0, 0}, {0, 1010, 0}, {0, 0, 15}}},
             Fall{"Addition(Z20,K5)", {{0, 15, 15}, {0, 15, 0}, {15, 0, 0}, {0, 15, 0}, {0, 0, 15}}},
             Fall{"Subtraktion(K100,Z20)", {{0, 90, 90}, {0, 90, 0}, {90, 0, 0}, {0, 90, 0}, {0, 0, 90}}},
             // factors and divisors
             Fall{"Multiplikation(Z10,Addition(K1,K0.19))",
                  {{476, 714, 5.95}, {476, 714, 0}, {1190, 0, 0}, {0, 1190, 0}, {0, 0, 5.95}}},
             Fall{"Multiplikation(K0.19,Z10)",
                  {{76, 114, 0.95}, {76, 114, 0}, {190, 0, 0}, {0, 190, 0}, {0, 0, 0.95}}},
             Fall{"Zuschlag(Z10,K19)",
                  {{76, 114, 0.95}, {76, 114, 0}, {190, 0, 0}, {0, 190, 0}, {0, 0, 0.95}}},
             Fall{"Division(Z10,Z20)", {{40, 60, 0.5}, {40, 60, 0}, {100, 0, 0}, {0, 100, 0}, {0, 0, 0.5}}},
             Fall{"Division(Z10,Addition(Z20,K10))",
                  {{20, 30, 0.25}, {20, 30, 0}, {50, 0, 0}, {0, 50, 0}, {0, 0, 0.25}}},
             Fall{"Multiplikation(Z20,Z10)",
                  {{4000, 6000, 50}, {4000, 6000, 0}, {10000, 0, 0}, {0, 10000, 0}, {0, 0, 50}}},
             Fall{"Prozent(Z10,Z11)", {{20, 30, 125}, {20, 30, 0}, {50, 0, 0}, {0, 50, 0}, {0, 0, 125}}},
             Fall{"Division(Z11,Z10)", {{0, 2, 0.8}, {0, 2, 0}, {2, 0, 0}, {0, 2, 0}, {0, 0, 0.8}}},
             Fall{"Division(K100,Z20)", {{0, 10, 10}, {0, 10, 0}, {10, 0, 0}, {0, 10, 0}, {0, 0, 10}}},
             Fall{"Multiplikation(Z10,Wenn(kleiner(Z20,K5),Dann(K2),Sonst(K3)))",
                  {{1200, 1800, 15}, {1200, 1800, 0}, {3000, 0, 0}, {0, 3000, 0}, {0, 0, 15}}},
             // small constants
             Fall{"Multiplikation(Z11,K0.0005)", {{0, 1, 0}, {0, 1, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}}},
             Fall{"Division(Z20,K0.0005)",
                  {{0, 20000, 20000}, {0, 20000, 0}, {20000, 0, 0}, {0, 20000, 0}, {0, 0, 20000}}},
             Fall{"Division(Z20,K0)", {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}}},
         }) {
        // The way of asking is part of the row's definition, so every term is created anew for
        // each of them.
        for (std::size_t i = 0; i < std::size(alle); ++i)
            EXPECT_EQ(Januar(fall.term, alle[i]), fall.ergebnis[i]) << fall.term << " as " << alle[i];
    }
}

// A condition takes fixed and variable amounts together, even if the result is asked for as one
// figure only, unless the term itself names a part. Z10 counts as 1000, which is above 900 and not
// above 1001, while Z10:Menge counts as 5.
TEST_F(Formeln, CompareWholeAmountsWhateverTheyCompute) {
    Kostenarten({30});
    // The reversed sign turns the stored -500 into 500 for the comparison, but leaves the quantity
    // of 7 as it is.
    Aendere(host.Kreis().GetZeilenVerwaltung()->Bereich(30, 30)[0].As<TKostArt>(),
            [](TKostArt& art) { art.SetVorzUmkehr(true); });
    Setze(1, 30, {-500});
    Setze(1, 30, {7}, Wertindex::Ist, 2024, 2);
    struct Fall {
        const char* bedingung;
        bool gilt;
    };
    for (const Fall& fall : {
             Fall{"größer(Z20,K9)", true},
             Fall{"größer(Z20,K11)", false}, // 10 employees are not 20
             Fall{"größer(Z21,K41)", false},
             Fall{"größer(Z10,K900)", true},
             Fall{"größer(Z10,K1001)", false},
             Fall{"gleich(Z10:Menge,K5)", true},
             Fall{"gleich(Addition(Z10,K100),K1100)", true},
             Fall{"gleich(Division(Z10,Z20),K100)", true},
             Fall{"kleiner(Z10,Z11)", true},
             Fall{"gleich(Z30,K500)", true}, // as it is shown
             Fall{"gleich(Z30:Menge,K7)", true},
             Fall{"größer(Z20,K0.0005)", true},
         }) {
        for (const char* ergebnis : alle) {
            const Reihen werte =
                Januar(std::string("Wenn(") + fall.bedingung + ",Dann(K1),Sonst(K2))", ergebnis);
            // Which figure holds the constant depends on the way of asking. The largest of the
            // three tells the branch in any case: 1 for Dann, 2 for Sonst.
            EXPECT_EQ(std::ranges::max(werte), fall.gilt ? 1 : 2) << fall.bedingung << " as " << ergebnis;
        }
    }
}

// A year from January to August, which opens with 50.
TEST_F(Formeln, AddConstantsInMonthsThatThereAre) {
    ASSERT_EQ(host.Kreis().CreateWJ({2025, 1, 1}, {2025, 8, 31}, false, false), 0);
    // The thirteenth value is the opening amount, so the months that this year lacks need their
    // zeros in front of it.
    Setze(1, Material, {10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 50}, Wertindex::Ist, 2025);
    const std::uint32_t summe = Neue("Addition(Z10,K100)"), je = Neue("Division(Z10,M)"),
                        neu = Neue("Wenn(kleiner(Z10,K5),Dann(K100),Sonst(Z10))");
    const auto frage = [&](std::uint32_t zeile, PeriodeWert sicht, std::int32_t wertart = Wertart::Ist) {
        return Frage(zeile, 1, wertart, sicht, 0, 0, 1, 2025).monate;
    };
    EXPECT_EQ(frage(summe, PeriodeWert::Monat), (Monate{110, 100, 100, 100, 100, 100, 100, 100}));
    // January has 10, which is not below 5, and keeps it. The other months have 0 and take the
    // constant.
    EXPECT_EQ(frage(neu, PeriodeWert::Monat), (Monate{10, 100, 100, 100, 100, 100, 100, 100}));
    // The constant counts once for each month that exists: 10 + 3 * 100, then 3 * 100, then 2 *
    // 100 for July and August.
    EXPECT_EQ(frage(summe, PeriodeWert::Quartal), (Monate{310, 300, 200}));
    EXPECT_EQ(frage(summe, PeriodeWert::Jahr).back(), 810);
    // The opening amount comes on top without a constant of its own: 50 + 10 + 100 in January, 50
    // + 10 + 8 * 100 in August.
    EXPECT_EQ(frage(summe, PeriodeWert::Gesamt)[0], 160);
    EXPECT_EQ(frage(summe, PeriodeWert::Gesamt).back(), 860);
    EXPECT_EQ(frage(je, PeriodeWert::Monat), (Monate{10}));

    // For each month, computed on the totals: the third quarter has two.
    Setze(1, Umsatz, {0, 0, 0, 0, 0, 0, 30, 30, 0, 0, 0, 0, 20}, Wertindex::Ist, 2025);
    Kennzahl(50, "Division(Z11,M)", "<neurechnen>true</neurechnen>");
    // (30 + 30) / 2, and not / 3.
    EXPECT_EQ(frage(50, PeriodeWert::Quartal), (Monate{0, 0, 30}));
    // 60 / 8 at the end of August; the opening amount is not part of this view.
    EXPECT_EQ(frage(50, PeriodeWert::Jahr)[7], 7.5);
    // With the opening amount it is (20 + 60) / 8.
    EXPECT_EQ(frage(50, PeriodeWert::Gesamt)[7], 10);

    // Five months are left behind March, and the twelve before them are all there.
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2025, 3, 31}), 0);
    // Parentheses make a list of five times 100, whereas braces would list the numbers 5 and 100.
    EXPECT_EQ(frage(summe, PeriodeWert::Monat, Wertart::RollierendeFortschreibung), Monate(5, 100));
    EXPECT_EQ(frage(summe, PeriodeWert::Monat, Wertart::JahressummePlan), Monate(12, 1200));
}

// Each workshop has sales of 15,100.00, all together 45,300.00.
TEST_F(Formeln, AreRoundedOnceForAnArea) {
    for (const std::int32_t kst : {2, 3, 4}) {
        Stelle(kst);
        Setze(static_cast<std::uint32_t>(kst), Umsatz, {15100});
    }
    Stelle(100, {2, 3, 4});
    const auto bereich = [&](const std::string& term, const std::string& ergebnis = "FVM") {
        const Ergebnis frage = Frage(Neue(term, ergebnis), 100);
        EXPECT_EQ(frage.code, 0) << term;
        // Frage cuts off zeros at the end, so a result of 0 arrives as an empty list, from which
        // no first element may be read.
        return frage.monate.empty() ? 0 : Gerundet(frage.monate[0]);
    };
    // 45,300 / 1,000,000 is 0.0453 and becomes 0.05. Three shares of 0.0151, each rounded to 0.02,
    // would make 0.06.
    EXPECT_EQ(bereich("Division(Z11,K1000000)"), 0.05);
    // Both sides are 0.0151 for each workshop: 15,100 / 1,000,000, and 0.0001 % of 15,100.
    EXPECT_EQ(bereich("Subtraktion(Division(Z11,K1000000),Zuschlag(Summe(Z10,Z11),K0.0001))"), 0);
    // Here the workshops are rounded one by one: 250.0151 becomes 250.02, and three of them make
    // 750.06. The unrounded total would give 750.05.
    EXPECT_EQ(bereich("Addition(Division(Z11,K1000000),K250)"), 750.06) << "250 for each";
    EXPECT_EQ(bereich("Addition(Z11@2,Z10)"), 45300) << "what each of them takes from the first";
    // The area as a whole would pass with 45,300, but the condition is put to each 15,100.
    EXPECT_EQ(bereich("Wenn(größer(Z11,K20000),Dann(K1),Sonst(K0))"), 0) << "none of them does";
}

TEST_F(Formeln, AreRoundedOnceForAYear) {
    Setze(1, Umsatz, Monate(12, 15100), Wertindex::Ist, 2024, 1);
    // The share is created first and therefore has the number 101, which the second term relies
    // on.
    const std::uint32_t anteil = Neue("Division(Z11,K1000000)"), summe = Neue("Addition(Z101,Z10)");
    // A month has 0.0151, shown as 0.02. The quarter comes from 0.0453 and the year from 0.1812;
    // adding up the months as shown would give 0.06 and 0.24.
    EXPECT_EQ(Frage(anteil, 1).monate, Monate(12, 0.02));
    EXPECT_EQ(Frage(anteil, 1, Wertart::Ist, PeriodeWert::Jahr).monate.back(), 0.18);
    EXPECT_EQ(Frage(anteil, 1, Wertart::Ist, PeriodeWert::Quartal).monate, Monate(4, 0.05));
    EXPECT_EQ(Frage(summe, 1, Wertart::Ist, PeriodeWert::Jahr).monate.back(), 1000.18);

    // An amount and its parts, too.
    Setze(1, Material, {25}, Wertindex::Ist, 2024, 0);
    Setze(1, Material, {25}, Wertindex::Ist, 2024, 1);
    // 50 / 200 is 0.25, but each part is 0.125, and rounding both up would make 0.26. So one
    // becomes 0.13 and the other 0.12, and they still add up to the amount.
    EXPECT_EQ(Januar("Division(Z10,K200)", "Betrag"), (Reihen{0.13, 0.12, 0}));
    EXPECT_EQ(Januar("Division(Z10,K-200)", "Betrag"), (Reihen{-0.13, -0.12, 0}));
}

// 10 % of 100.05, whatever the difference has left of it. Fixed costs have no variable cent.
TEST_F(Formeln, RoundHalfACentOfFixedAmountsAsPeopleSeeIt) {
    Setze(1, Umsatz, {9000}, Wertindex::Ist, 2024, 0);
    // The zeros replace the variable amounts of the fixture, so that everything to be rounded is
    // fixed.
    Setze(1, Umsatz, {0}, Wertindex::Ist, 2024, 1);
    Setze(1, Material, {8899.95}, Wertindex::Ist, 2024, 0);
    Setze(1, Material, {0}, Wertindex::Ist, 2024, 1);
    // Binary fractions don't hold 8,899.95 exactly, so a tenth of the difference can lie slightly
    // below 10.005, and plain rounding would then give 10.00.
    EXPECT_EQ(Januar("Multiplikation(Subtraktion(Z11,Z10),K0.1)", "Betrag"), (Reihen{10.01, 0, 0}));
}

// Half of the sales in January and a quarter in February are a third of both months.
TEST_F(Formeln, ComputeTheRatioOfAPeriodFromItsSums) {
    constexpr std::int32_t eigeneReihe = 0x2000;
    // The fixture's 600 of variable material stay, which makes January (400 + 600) / 2,000.
    Setze(1, Material, {400, 1000}, Wertindex::Ist, 2024, 0);
    Setze(1, Umsatz, {2000, 4000}, Wertindex::Ist, 2024, 1);
    Kennzahl(50, "Division(Z10,Z11)", "<neurechnen>true</neurechnen>");
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 2, 29}), 0);
    const Monate monate = Frage(50, 1, eigeneReihe | Wertart::LinearerTrend).monate;
    EXPECT_EQ(monate[0], 0.5);
    EXPECT_EQ(monate[1], 0.25);
    // (1,000 + 1,000) / (2,000 + 4,000). The mean of the two ratios would be 0.375, their sum
    // 0.75.
    EXPECT_EQ(Frage(50, 1, eigeneReihe | Wertart::LinearerTrend, PeriodeWert::Jahr).monate[1], 0.33);
}

// A number of employees is a state: neither months nor cost centres can be added up.
TEST_F(Formeln, CantBeComputedFromSumsThatMustNotBe) {
    constexpr std::int32_t nichtSummierbar = -2, eigeneReihe = 0x1000;
    Zeile(22, TKostZeile::Statistik); // nobody enters it
    Aendere(host.Kreis().GetZeilenVerwaltung()->Bereich(Mitarbeiter, Mitarbeiter)[0].As<TKostArt>(),
            [](TKostArt& art) { art.SetKumType(3); });
    Stelle(100, {1});
    const std::string neurechnen = "<neurechnen>true</neurechnen>";
    // Nothing is entered in row 22, so this product is 0, although it is made of numbers that
    // can't be added up. Row 51 still gets its 1,000 of material.
    Kennzahl(50, "Multiplikation(Z20,Z22)", neurechnen);
    Kennzahl(51, "Addition(Z10,Z50)", neurechnen);
    Kennzahl(52, "Division(Z10,Z20)", neurechnen);
    EXPECT_EQ(Frage(51, 1, Wertart::Ist, PeriodeWert::Quartal), (Ergebnis{0, {1000}})) << "the rest";
    EXPECT_EQ(Frage(51, 100), (Ergebnis{0, {1000}}));
    EXPECT_EQ(Frage(52, 1), (Ergebnis{0, {100}}));
    // Cost per head is 1,000 / 10 in a month, but a quarter would need the sum of its employees as
    // divisor.
    EXPECT_EQ(Frage(52, 1, Wertart::Ist, PeriodeWert::Quartal).code, nichtSummierbar);

    // Among costs it stands in nobody's way.
    Kennzahl(53, "Division(Summe(Z10,Z20),Z11)", neurechnen);
    Kennzahl(54, "Summe(Z10,Z20)", neurechnen + "<FixVarMenge>Menge</FixVarMenge>");
    // (1,000 + 2,000) / 2,000: row 20 lies in the range, but its people are no amounts and don't
    // block the sum.
    EXPECT_EQ(Frage(53, 1, Wertart::Ist, PeriodeWert::Quartal), (Ergebnis{0, {1.5}}));
    EXPECT_EQ(Frage(53, 100), (Ergebnis{0, {1.5}}));
    // Asked for quantities, the same range does count the employees, and the area is refused.
    EXPECT_EQ(Frage(54, 100).code, nichtSummierbar);

    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 2, 29}), 0);
    for (const std::uint32_t zeile : {20u, 52u}) {
        for (const std::int32_t wertart :
             {std::int32_t{Wertart::Ist}, eigeneReihe | Wertart::NegativePrognose,
              eigeneReihe | Wertart::LinearerTrend, eigeneReihe | Wertart::RollierendNegativ,
              eigeneReihe | Wertart::JahressummeIst})
            EXPECT_EQ(Frage(zeile, 100, wertart).code, nichtSummierbar) << zeile << " " << wertart;
    }
    // Material can be added up, so the refusals above come from the employees and not from the
    // kind of value.
    EXPECT_EQ(Frage(10, 100, eigeneReihe | Wertart::NegativePrognose).code, 0);
}

// 10 employees and 2 apprentices are 12 people in March, too, and not 36.
TEST_F(Formeln, AddUpNoNumbersOfPeopleOverMonths) {
    constexpr std::int32_t nichtSummierbar = -2;
    constexpr std::uint32_t lehrlinge = 22;
    Zeile(lehrlinge, TKostZeile::Statistik);
    for (const std::int32_t zeile : {20, 22})
        Aendere(host.Kreis().GetZeilenVerwaltung()->Bereich(zeile, zeile)[0].As<TKostArt>(),
                [&](TKostArt& art) { art.SetKumType(zeile == 20 ? 2 : 3); });
    Setze(1, Mitarbeiter, {10, 10, 10}, Wertindex::Ist, 2024, 2);
    Setze(1, lehrlinge, {2, 2, 2}, Wertindex::Ist, 2024, 2);
    Stelle(100, {1});
    const std::string betrag = "<FixVarMenge>variabel</FixVarMenge>";
    Kennzahl(50, "Addition(Z20,Z22)", betrag);
    Kennzahl(51, "Multiplikation(Z50,K2)", betrag);
    Kennzahl(52, "Subtraktion(Z11,Multiplikation(Z20,K100))", betrag); // what they cost each month
    EXPECT_EQ(Frage(50, 1), (Ergebnis{0, {12, 12, 12}}));
    // The mean of three months with 12 each is 12 again.
    EXPECT_EQ(Frage(50, 1, Wertart::Ist, PeriodeWert::Mittel).monate[2], 12);
    // Row 51 knows the people only through row 50, so the refusal has to pass from one formula to
    // the next.
    for (const std::uint32_t zeile : {50u, 51u}) {
        EXPECT_EQ(Frage(zeile, 1, Wertart::Ist, PeriodeWert::Jahr).code, nichtSummierbar) << zeile;
        EXPECT_EQ(Frage(zeile, 100).code, nichtSummierbar) << zeile << ": apprentices of cost centres";
    }
    // Computed month by month: 2,000 - 10 * 100 in January, then -1,000 in February and in March.
    EXPECT_EQ(Frage(52, 1, Wertart::Ist, PeriodeWert::Quartal), (Ergebnis{0, {-1000}}));
}
