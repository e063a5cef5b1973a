/*
 * Checks the monthly credit limit and overdraft series that a plan keeps across its fiscal years,
 * and the sort order of liquidity list entries. Months count from the start of the active year, so
 * SetActiveWjID decides which month 0 is. Values are set and read between PrepareLiquidWJs, which
 * loads them, and UnLockLiquidWJs, which stores the changes. The comparisons need no plan at all.
 */
#include "erfassung.h"
#include "planning/liquiplananteil.h"

using testing::ElementsAre;

namespace {

constexpr std::int32_t kreditlimit = 6, kontokorrent = 7;

class Liquiditaet : public Planerfassung {
protected:
    Monate Lies(std::size_t anzahl, std::int32_t ab, std::int32_t art) {
        Monate werte(anzahl);
        plan.GetLiquidWerte(werte, ab, art);
        return werte;
    }
};

} // namespace

TEST_F(Liquiditaet, IsOneSeriesOverTheEndsOfYears) {
    EXPECT_EQ(plan.SetKontoKorrent(Monate(12, -5), 0), Status::Failed); // in no year
    plan.SetActiveWjID(0);
    EXPECT_EQ(plan.SetLiquidWert(1, 0, kreditlimit), 1); // nothing is prepared
    ASSERT_EQ(plan.PrepareLiquidWJs(), 0);
    for (std::int32_t monat = 0; monat < 24; ++monat)
        ASSERT_EQ(plan.SetLiquidWert(100 + monat, monat, kreditlimit), 0);
    // The two years hold the months 0 to 23. A single value behind them is refused, while the
    // series set next runs over the end, is cut there and still succeeds.
    EXPECT_EQ(plan.SetLiquidWert(1, 24, kreditlimit), Status::Failed);
    ASSERT_EQ(plan.SetKontoKorrent(Monate(30, -5), 10), 0);
    ASSERT_EQ(plan.UnLockLiquidWJs(), 0);

    ASSERT_EQ(plan.PrepareLiquidWJs(), 0);
    EXPECT_THAT(Lies(4, 10, kreditlimit), ElementsAre(110, 111, 112, 113));
    const Monate limits = Lies(22, 3, kreditlimit);
    EXPECT_EQ(limits[20], 123);
    EXPECT_EQ(limits[21], 123); // it goes on
    // Of the 30 values from month 10 on, 14 fit up to month 23. Behind the end the overdraft is 0,
    // unlike the credit limit, which keeps its last value.
    EXPECT_THAT(Lies(16, 9, kontokorrent),
                ElementsAre(0, -5, -5, -5, -5, -5, -5, -5, -5, -5, -5, -5, -5, -5, -5, 0));
    ASSERT_EQ(plan.UnLockLiquidWJs(), 0);

    plan.SetActiveWjID(1);
    ASSERT_EQ(plan.PrepareLiquidWJs(), 0);
    double wert = 0;
    // Year 1 begins at month 12 of the series, so -1 is month 11 with 111 and 2 is month 14 with
    // 114; -13 would lie before the first year.
    EXPECT_EQ(plan.GetKreditlimit(wert, -1), 0);
    EXPECT_EQ(wert, 111);
    EXPECT_EQ(plan.GetKreditlimit(wert, 2), 0);
    EXPECT_EQ(wert, 114);
    EXPECT_EQ(plan.GetKreditlimit(wert, -13), Status::Failed);
}

// A second mask of the unit closes, and another workstation has stored a month of its own.
TEST_F(Liquiditaet, StoresWhatWasSetAndNothingElse) {
    plan.SetActiveWjID(0);
    ASSERT_EQ(plan.PrepareLiquidWJs(), 0);
    ASSERT_EQ(plan.SetLiquidWert(5000, 3, kreditlimit), 0);
    {
        TKostInfoPlan anderer(host.Kreis());
        anderer.SetActiveWjID(0);
        ASSERT_EQ(anderer.PrepareLiquidWJs(), 0);
        ASSERT_EQ(anderer.SetLiquidWert(700, 4, kreditlimit), 0);
        ASSERT_EQ(anderer.UnLockLiquidWJs(), 0);
    }
    // The 700 is not seen yet, since this plan still works on what it loaded before.
    EXPECT_THAT(Lies(3, 3, kreditlimit), ElementsAre(5000, 0, 0));
    // Only month 3 may be written: storing every loaded month would put the old 0 back over the
    // 700.
    ASSERT_EQ(plan.UnLockLiquidWJs(), 0);
    ASSERT_EQ(plan.PrepareLiquidWJs(), 0);
    EXPECT_THAT(Lies(3, 3, kreditlimit), ElementsAre(5000, 700, 0));
}

TEST(LiquiditaetsAnteil, IsSortedAsTheListWants) {
    TKostLiquiPlanAnteil a, b;
    a.zeilenname = "Änderungen";
    b.zeilenname = "Zinsen";
    a.kst = b.kst = 1;
    a.betrag = 20;
    b.betrag = 3;
    a.datum = {2024, 2, 1};
    b.datum = {2024, 1, 1};
    // The umlaut sorts near A; by character code it would come after Z.
    EXPECT_EQ(a.Compare(&b, TKostLiquiPlanAnteil::NachZeilenname), -1);
    EXPECT_EQ(a.Compare(&b, TKostLiquiPlanAnteil::NachBetrag), 1);
    EXPECT_EQ(a.Compare(&b, 3), 1); // by month
    EXPECT_EQ(a.Compare(&b, TKostLiquiPlanAnteil::NachStelle), 0);
}

TEST(LiquiditaetsAnteil, OfASingleAssetOrLoanIsSortedToo) {
    const auto nachName = [](const char* erster, const char* zweiter) {
        TKostDetailItemInfo a, b;
        a.name = erster;
        b.name = zweiter;
        return a.Compare(&b, TKostDetailItemInfo::NachName);
    };
    // Capitals come before small letters here, so Presse stands before auto.
    EXPECT_EQ(nachName("Presse", "auto"), -1);
    EXPECT_EQ(nachName("Auto", "auto"), -1);
    EXPECT_EQ(nachName("auto", "auto"), 0);
    TKostDetailItemInfo a, b;
    a.kst = 2;
    b.kst = 1;
    b.zeile = 7;
    // kst decides before zeile: 2 against 1, whatever the 7 says. A higher mandant then outweighs
    // kst.
    EXPECT_EQ(a.Compare(&b, -1), 1);
    b.mandant = 1;
    EXPECT_EQ(a.Compare(&b, -1), -1);
}
