// A mask for plan values: what a controller types in for cost centre 1, 2 or the area 9 of both.
#pragma once

#include "planning/infoplan.h"
#include "values/jahr.h"

class Planerfassung : public Jahr {
protected:
    // The order counts: the area 9 is made after the cost centres it consists of, and Art finds
    // its rows because Kostenarten made them before. Row 30 becomes a percentage of row 10.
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

    // A failed assertion in here ends this helper but not the test that called it.
    template<class F> void Art(std::int32_t nummer, F change) {
        Ref<TKostZeile> zeile;
        ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        Aendere(zeile.As<TKostArt>(), change);
    }
    // Year 1 is the second fiscal year, 2024 by default, and periods count from 0, so period 0 is
    // its first month.
    static Planzelle Zelle(std::uint32_t zeile, std::int32_t periode, std::uint32_t kst = 1) {
        return {.zeile = zeile, .kst = kst, .jahr = 1, .periode = periode};
    }
    Status Plane(const Planzelle& zelle, double wert, Planwert art = Planwert::Betrag) {
        return plan.SetPlanErfassWert(wert, art, zelle);
    }
    double Lies(const Planzelle& zelle, Planwert art = Planwert::Betrag) {
        double wert = 0;
        EXPECT_EQ(plan.GetWert(wert, art, zelle), 0);
        return wert;
    }
    // The month after bis becomes the posting month: closing up to January 2024 puts posting into
    // February.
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
