#include "erfassung.h"

using testing::ElementsAre;

namespace {

class Bereichsplan : public Planerfassung {
protected:
    Bereichsplan() {
        Stelle(3);
        Stelle(4);
        Stelle(99, {1, 2, 3, 4});
        Aendere(Stelle(5), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2023, 12, 0}); });
        EXPECT_EQ(plan.SetCacheOnly(true), 0);
    }
    Status Verteile(const Planzelle& bereich, Planbezug bezug = Planbezug::Gleich,
                    Monatsanteil monate = Monatsanteil::WieBereich, std::uint32_t bezugszeile = 0,
                    std::int32_t rundung = 4) {
        TKostInfoPlan::Stellenliste stellen;
        summen = plan.GetBerSumPosNegAndFillKStVal(stellen, bereich, bezug, bezugszeile);
        return plan.SaveCurrentPlan(bereich, stellen, monate, rundung, ersatzweise);
    }

    TKostInfoPlan::Summen summen;
    bool ersatzweise = false;
};

} // namespace

TEST_F(Bereichsplan, IsEnteredLikeThatOfACostCentreAndThenHandedDown) {
    const Planzelle jahr = Zelle(10, Planzelle::Jahr, 99);
    ASSERT_EQ(Plane(Zelle(10, 0, 1), 10), 0);
    EXPECT_EQ(Lies(jahr), 10);
    ASSERT_EQ(Plane(jahr, 1200), 0); // all in January, like what was there
    ASSERT_EQ(Plane(Zelle(10, 1, 99), 100.01), 0);
    EXPECT_EQ(Lies(jahr), 1300.01);
    EXPECT_EQ(Plan(10, 99), (Monate{10})); // nothing is stored yet
    ASSERT_EQ(Verteile(jahr), 0);
    EXPECT_EQ(summen.positive, 100);
    EXPECT_EQ(Plan(10, 99), (Monate{1200, 100.01}));
    EXPECT_EQ(Plan(10, 1), (Monate{300, 25}));
    EXPECT_EQ(Plan(10, 4), (Monate{300, 25.01}));
    EXPECT_FALSE(ersatzweise);
}
