// A joinery that wants to know how much money it will have. Its figures are planned by calendar month,
// however its fiscal years lie. Today is 29 February 2024, so the preview begins in March.
#pragma once

#include "fwcore/tmandant.h"
#include "liquidity/liquiditaet.h"
#include "planning/detailplanmngr.h"
#include "planning/liquiditaetsreihe.h"
#include "values/jahr.h"

// Gives the tests a forecast date, accounting figures and short ways to plan. Helpers that write
// change the host at once, but a preview shows it only after its next Rechne.
class Vorschau : public Jahr {
protected:
    using Anteile = std::array<double, 12>;
    using Art = Liquiditaetsart;

    // Runs before the body of the test, so a test can still move the forecast date or overwrite
    // the opening figures.
    explicit Vorschau(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                                       GanzesJahr({2025, 1, 1})})
        : Jahr(jahre) {
        Stelle(1);
        Stelle(2);
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 2, 29}), 0);
        (void)host.Project().SetUseSaisonKurve(false);
        for (const Ref<TKostWJ>& wj : host.Kreis().AlleWJ()) {
            host.fibu.stamm[mandant].jahre.push_back({wj->GetBeginn(), wj->GetEnde()});
            // The subscript alone creates an entry without figures, so that each fiscal year is
            // known to the accounting.
            host.fibu.jahre[{mandant, wj->GetBeginn()}];
            // Just the year with February 2024 gets opening figures of 0. Tests that want others
            // replace them through Fibu.
            if (!wj->IsInWJ({2024, 2, 1})) continue;
            for (const std::int32_t kennzahl : {3000, 3001, 3002}) Fibu(kennzahl, 0);
        }
    }

    // How a cost type is paid.
    struct Zahlung {
        double satz = 0; // VAT in percent
        // Percent paid in the planned month itself. Together with the shares in `monate` it makes
        // 100.
        double sofort = 100;
        // Index 0 is the month after the planned one. With `feste` it is January instead, even if
        // the fiscal year begins in another month.
        Anteile monate{};
        bool feste = false;
        bool erloes = false;
        bool umkehr = false;
    };
    // The row is returned so that a test can go on changing it, for example to give it several tax
    // rates.
    Ref<TKostArt> Kostenart(std::int32_t nummer, const Zahlung& zahlung) {
        const Ref<TKostArt> art = Zeile(nummer, TKostZeile::Kostenart);
        Aendere(art, [&](TKostArt& neu) {
            neu.SetErloes(zahlung.erloes);
            neu.SetVorzUmkehr(zahlung.umkehr);
            neu.SetSteuersatz(zahlung.satz);
            neu.SetLiquidKey(zahlung.sofort, zahlung.monate.data(), zahlung.feste, 0);
        });
        return art;
    }
    // The same amount in some months, whichever years they lie in.
    void Setze(std::uint32_t zeile, TMonatJahr von, TMonatJahr bis, double betrag, std::uint32_t kst = 1,
               std::int32_t index = Wertindex::Plan) {
        // Each year takes the months that lie in it, so a span may cross from one year to the
        // next. Months outside all years are passed over.
        for (const Ref<TKostWJ>& wj : host.Kreis().AlleWJ()) {
            Ref<TKostWerteKSt> werte;
            ASSERT_EQ(wj->GetWerteContent()->LockQZWerteKSt(kst, werte.Out(), false), 0);
            for (TMonatJahr monat = von; monat <= bis; monat += 1)
                if (wj->IsInWJ(monat.Datum())) {
                    // Counted from 0 at the beginning of the year: in a year from March 2024,
                    // April is 1.
                    const auto periode = static_cast<std::uint16_t>(monat - TMonatJahr(wj->GetBeginn()));
                    EXPECT_EQ(
                        werte->SetVal(zeile, Wertindex::Art(index, 1), periode, betrag, false, DestBuchung),
                        0);
                }
            // Must come before the values are unlocked. As SetVal is checked with EXPECT, saving
            // and unlocking are reached even if a value is refused.
            EXPECT_EQ(wj->GetWerteContent()->SaveQZWerteKSt(kst), 0);
            EXPECT_EQ(wj->GetWerteContent()->UnLockQZWerteKSt(werte.Get()), 0);
        }
    }

    // In all months.
    void Kreditlimit(double wert) {
        Liquiditaetsreihe reihe(host.Kreis());
        TMonatJahr monat(host.Kreis().AlleWJ().front()->GetBeginn());
        // Runs from the first month of the first year until the series has no further month, then
        // saves once.
        for (; reihe.Hat(monat); monat += 1)
            EXPECT_EQ(reihe.Set(Liquiditaetsreihe::Kreditlimit, monat, wert), 0);
        EXPECT_EQ(reihe.Speichere(), 0);
    }
    // What the accounting has at the end of a month.
    void Fibu(std::int32_t kennzahl, double wert, TMonatJahr monat = {2024, 2}) {
        Ref<TKostWJ> wj;
        ASSERT_EQ(host.Kreis().GetKostWJAt(monat.Datum(), wj.Out()), 0);
        auto& reihen = host.fibu.jahre[{mandant, wj->GetBeginn()}].reihen;
        TIdentifikation zelle;
        zelle.SetKennzahl(3, kennzahl);
        // Counted from 1, unlike in Setze: February 2024 is 2 in a year that begins in January.
        const std::int32_t periode = monat - TMonatJahr(wj->GetBeginn()) + 1;
        // A figure that is there already gets the new value; a second row for the same key figure
        // would leave two balances.
        for (auto& reihe : reihen)
            if (reihe.zelle.kennzahl == kennzahl) return void(reihe.werte[periode] = wert);
        reihen.push_back({zelle, AddWertart::Ist, {{periode, wert}}});
    }

    // The plan of a kind, with an item that `fuelle` describes.
    template<class Plan, class Item, class F>
    void Detailplan(Detailplanart art, std::uint32_t zeile, F fuelle, std::uint32_t kst = 1) {
        const Ref<TKostWJ> wj = Wj(2023);
        Ref<TKostDetailPlan> plan;
        ASSERT_EQ(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), art, *wj, {zeile, kst, 0}), 0);
        // Continues after the items the plan holds, so the first one gets number 1.
        const auto nummer = static_cast<std::uint32_t>(plan->Items().size()) + 1;
        fuelle(*plan.As<Plan>(), *plan->CreateAbstract(nummer).template As<Item>());
        ASSERT_EQ(plan->DeInit(), 0);
    }

    static Monate Werte(const Liquiditaet& vorschau, Art art, std::uint32_t nummer = 0) {
        const Liquiditaetszeile* const zeile = vorschau.Find(art, nummer);
        // A missing line gives no months at all instead of zeros, so comparing it with a row of
        // zeros fails.
        return zeile ? zeile->monate : Monate();
    }
    // All lines are what their sources add up to.
    static void PruefeQuellen(const Liquiditaet& vorschau) {
        for (const Liquiditaetszeile& zeile : vorschau.Zeilen()) {
            // Limit and balance are levels, not payments, and have no sources to add up.
            if (zeile.art == Art::Kreditlimit || zeile.art == Art::Saldo) continue;
            TMonatJahr monat = vorschau.Beginn();
            for (const double wert : zeile.monate) {
                double summe = 0;
                const auto quellen = vorschau.Quellen(zeile, monat);
                for (const Liquiditaetsquelle& quelle : quellen) summe += quelle.zahlung;
                // The sum is compared only in months for which there are sources.
                if (!quellen.empty()) {
                    EXPECT_NEAR(summe, wert, 1e-6) << zeile.nummer << " " << monat.Datum().m_bMonat;
                }
                monat += 1;
            }
        }
    }

    static constexpr std::uint32_t mandant = 10010;
};

// Pointwise also wants the same number of months, so a preview that is too short doesn't pass. The
// tolerance is for shares that binary fractions can't hold exactly.
MATCHER_P(Reihe, erwartete, "") {
    return testing::ExplainMatchResult(testing::Pointwise(testing::DoubleNear(1e-6), erwartete), arg,
                                       result_listener);
}
