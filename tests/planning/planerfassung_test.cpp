#include "planning/infoplan.h"
#include "values/jahr.h"

using testing::ElementsAre;

namespace {

// What a controller types into a mask for plan values, by cost centre 1.
class Planerfassung : public Jahr {
protected:
    explicit Planerfassung(std::int32_t ersterMonat = 1)
        : Jahr(ersterMonat)
        , plan(host.Kreis()) {
        Stelle(1);
        Stelle(2);
        Stelle(9, {1, 2});
        Kostenarten({10, 11, 20, 30, 40});
        Art(11, [](TKostArt& art) { art.SetVorzUmkehr(true); });
        Art(20, [](TKostArt& art) {
            art.SetFixPercent(false);
            art.SetFix(300);
        });
        Art(30, [&](TKostArt& art) {
            EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 10, &host.Kreis()), 0);
        });
        Zeile(80, TKostZeile::Statistik);
    }

    template<class F> void Art(std::int32_t nummer, F change) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        Aendere(zeile.As<TKostArt>(), change);
    }
    static Planzelle Zelle(std::uint32_t zeile, std::int32_t periode, std::uint32_t kst = 1) {
        return {.zeile = zeile, .kst = kst, .jahr = 1, .periode = periode};
    }
    Status Setze(const Planzelle& zelle, double wert, Planwert art = Planwert::Betrag) {
        return plan.SetPlanErfassWert(wert, art, zelle);
    }
    double Lies(const Planzelle& zelle, Planwert art = Planwert::Betrag) {
        double wert = 0;
        EXPECT_EQ(plan.GetWert(wert, art, zelle), 0);
        return wert;
    }
    void Schliesse(const PtDate& bis) {
        ASSERT_EQ(host.Project().SetBuMonate(TMonatJahr::Verschoben(bis, 1), bis), 0);
    }
    Monate Plan(std::uint32_t zeile, std::uint32_t kst = 1) {
        return Frage(zeile, kst, Wertart::Plan).monate;
    }
    Monate Fix(std::uint32_t zeile) {
        Ref<TKostErgebnis> ergebnis;
        EXPECT_GE(Werte().GetErgebnisWerte(ergebnis.Out(), zeile, 1, {.wertart = Wertart::Plan}), 0);
        return Betraege(ergebnis, {TKostElementWerte::ZeileFix});
    }

    TKostInfoPlan plan;
};

} // namespace

TEST_F(Planerfassung, MonthsAreWhatAllReportsShow) {
    EXPECT_EQ(Setze(Zelle(10, 0), 1000.55), 0);
    EXPECT_EQ(Setze(Zelle(11, 1), 2000), 0); // a revenue
    EXPECT_EQ(Setze(Zelle(20, 2), 1000), 0);
    EXPECT_EQ(Setze(Zelle(20, 3), 200), 0);
    EXPECT_EQ(Setze(Zelle(20, 4), -50), 0);
    EXPECT_EQ(Setze(Zelle(30, 0), 10), 0); // percent of row 10

    EXPECT_THAT(Plan(10), ElementsAre(1000.55));
    EXPECT_THAT(Plan(11), ElementsAre(0, -2000));
    EXPECT_EQ(Lies(Zelle(11, 1)), 2000);
    EXPECT_THAT(Plan(20), ElementsAre(0, 0, 1000, 200, -50));
    EXPECT_THAT(Fix(20), ElementsAre(0, 0, 300, 200));
    EXPECT_THAT(Plan(30), ElementsAre(100.06));
    EXPECT_EQ(Lies(Zelle(30, 0)), 10);

    EXPECT_EQ(Setze(Zelle(20, 2), 400, Planwert::Fixanteil), 0);
    EXPECT_THAT(Fix(20), ElementsAre(0, 0, 400, 200));
    EXPECT_THAT(Plan(20), ElementsAre(0, 0, 1000, 200, -50));
    EXPECT_EQ(Setze(Zelle(80, 5), 12.5, Planwert::Menge), 0);
    EXPECT_EQ(Lies(Zelle(80, Planzelle::Jahr), Planwert::Menge), 12.5);
}

TEST_F(Planerfassung, AYearIsSharedAmongItsOpenMonths) {
    ASSERT_EQ(Setze(Zelle(10, Planzelle::Jahr), 12000), 0);
    EXPECT_EQ(Plan(10), Monate(12, 1000));
    Schliesse({2024, 3, 31});
    ASSERT_EQ(Setze(Zelle(10, 3), 3000), 0);
    ASSERT_EQ(Setze(Zelle(10, Planzelle::Jahr), 14000.50), 0);
    EXPECT_EQ(Plan(10), (Monate{1000, 1000, 1000, 3000, 1000, 1000, 1000, 1000, 1000, 1000, 1000, 1000.5}));

    EXPECT_EQ(Setze(Zelle(10, Planzelle::Jahr), 2500), TKostInfoPlan::ZuKlein);
    EXPECT_EQ(Setze(Zelle(10, Planzelle::Jahr), -12000), TKostInfoPlan::ZuKlein);
    ASSERT_EQ(Setze(Zelle(10, Planzelle::Jahr), 3000), 0);
    EXPECT_EQ(Plan(10), Monate(3, 1000));
    Schliesse({2024, 12, 31});
    EXPECT_EQ(Setze(Zelle(10, Planzelle::Jahr), 3000), Status::Failed);
}
