/*
 * Lays temporary amounts over the stored ones with Auflage and checks that the answers change
 * while it exists and are as before once it is gone. The fixture stores a few actual and planned
 * amounts, which the tests reach through areas, key figures, another year and a plan alternative.
 * An overlay ends with its scope or a reset, so blocks and optionals decide what counts at a given
 * question.
 */
#include "auflage.h"
#include "jahr.h"

#include <optional>

using testing::ElementsAre;

namespace {

class Auflagen : public Jahr {
protected:
    // Two cost centres and their area; row 10 and its key figures. Row 20 has no values anywhere.
    Auflagen() {
        Kostenarten({10, 20});
        for (const std::int32_t kst : {1, 2, 3}) Stelle(kst);
        Stelle(100, {1, 2, 3});
        Kennzahl(50, "Multiplikation(Z10,K2)");
        Kennzahl(51, "Summe(Z10,Z20)");
        Kennzahl(52, "Addition(Z51,Z50)");
        Setze(1, 10, {1, 2, 3});
        Setze(2, 10, {10, 20, 30});
        Setze(2, 10, {40}, Wertindex::Plan);
    }

    // For a cost centre and for the area.
    using Paar = std::vector<Monate>;
    Paar Ist(std::uint32_t zeile, std::uint32_t kst) {
        return {Frage(zeile, kst).monate, Frage(zeile, 100).monate};
    }
};

} // namespace

TEST_F(Auflagen, AreSeenByAllThatRestsOnThemAndGoneAfterwards) {
    const auto ohne = [&] {
        EXPECT_EQ(Ist(10, 1), (Paar{{1, 2, 3}, {11, 22, 33}}));
        EXPECT_EQ(Ist(20, 3), (Paar{{}, {}}));
        EXPECT_EQ(Ist(50, 1), (Paar{{2, 4, 6}, {22, 44, 66}}));
        EXPECT_EQ(Ist(51, 3), (Paar{{}, {11, 22, 33}}));
        EXPECT_EQ(Ist(52, 1), (Paar{{3, 6, 9}, {33, 66, 99}}));
    };
    ohne();
    {
        Auflage auflage(Werte());
        ohne();
        // With true the amount is added, 2 + 100 = 102; with false it replaces the stored one, so
        // 3 becomes 7.
        auflage.Setze(1, 10, 1, 100, true);
        auflage.Setze(1, 10, 2, 7, false);
        auflage.Setze(3, 20, 0, 5, false); // where nothing is stored
        EXPECT_EQ(Ist(10, 1), (Paar{{1, 102, 7}, {11, 122, 37}}));
        EXPECT_EQ(Ist(20, 3), (Paar{{5}, {5}}));
        EXPECT_EQ(Ist(50, 1), (Paar{{2, 204, 14}, {22, 244, 74}}));
        EXPECT_EQ(Ist(51, 3), (Paar{{5}, {16, 122, 37}}));
        EXPECT_EQ(Ist(52, 1), (Paar{{3, 306, 21}, {38, 366, 111}}));

        Setze(1, 10, {2}); // beneath it
        EXPECT_EQ(Ist(10, 1), (Paar{{2, 102, 7}, {12, 122, 37}}));
        // A zero is an amount too: it hides the stored 3, and the area keeps the 30 of cost centre
        // 2.
        auflage.Setze(1, 10, 2, 0, false);
        EXPECT_EQ(Ist(10, 1), (Paar{{2, 102}, {12, 122, 30}}));
        Setze(1, 10, {1});
    }
    ohne();
}

// Figures may rest on other years and units, and alternatives on the plan.
TEST_F(Auflagen, AreSeenFromElsewhere) {
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 1, 31}), 0);
    Alternativplan abhaengig;
    ASSERT_EQ(host.Project().CreateSimulation(abhaengig, 1), 0);
    // The yearly sum is 1 + 10 = 11 and grows to 17 with the 6 laid over November 2023. The
    // alternative gets its 40 from the plan and so shows 40 + 2.
    const auto gezeigt = [&] {
        return std::pair(Frage(10, 100, Wertart::JahressummeIst).monate.back(),
                         Frage(10, 2, Wertart::Plan, PeriodeWert::Monat, 1).monate);
    };
    EXPECT_EQ(gezeigt(), std::pair(11.0, Monate{40}));
    {
        Auflage vorjahr(Werte(2023)), plan(Werte());
        vorjahr.Setze(1, 10, 10, 6, true); // November
        plan.Setze(2, 10, 0, 2, true, Wertindex::Plan);
        EXPECT_EQ(gezeigt(), std::pair(17.0, Monate{42}));
    }
    EXPECT_EQ(gezeigt(), std::pair(11.0, Monate{40}));
}

// An upper overlay works on what the lower ones leave: 1 + 10 is replaced by 100, then 1000 is
// added. With the middle one gone first, 1 + 10 + 1000 = 1011 appears.
TEST_F(Auflagen, LieOverEachOther) {
    std::optional<Auflage> unten(Werte()), mitte(Werte()), oben(Werte());
    unten->Setze(1, 10, 0, 10, true);
    mitte->Setze(1, 10, 0, 100, false);
    oben->Setze(1, 10, 0, 1000, true);
    const auto januar = [&] { return Frage(10, 1).monate.front(); };
    EXPECT_EQ(januar(), 1100);
    mitte.reset();
    EXPECT_EQ(januar(), 1011);
    oben.reset();
    EXPECT_EQ(januar(), 11);
    unten.reset();
    EXPECT_EQ(januar(), 1);
}
