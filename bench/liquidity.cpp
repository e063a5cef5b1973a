// The liquidity preview of two years, against asking for the figures that it rests on.

#include "comparison.h"
#include "mandantenjahr.h"

#include "liquidity/liquiditaet.h"
#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"

namespace {

// Ten plans of 50 items for each of the two kinds make 500 loans and 500 assets.
constexpr std::uint32_t Kostenarten = 500, Kostenstellen = 20, Plaene = 10, JePlan = 50;
constexpr std::int32_t Monate = 24;

// Rows that are paid in three months with VAT, and 1,000 loans and assets.
class Betrieb : public Mandant2024 {
public:
    Betrieb() {
        // The second year has to exist before the loop over AlleWJ below, or only the first would
        // get values.
        Check(Kreis().CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false).Ok() &&
                  Kreis().GetProject()->SetPrognoseDatum(2, {2023, 12, 31}).Ok(),
              "two fiscal years");
        UnitOfWork unit(Base());
        for (std::uint32_t nummer = 1; nummer <= Kostenarten; ++nummer) MakeZeile(nummer);
        for (std::uint32_t kst = 1; kst <= Kostenstellen; ++kst) (void)NeueStelle(kst);
        for (const Ref<TKostWJ>& wj : Kreis().AlleWJ())
            for (std::uint32_t kst = 1; kst <= Kostenstellen; ++kst) MakeWerte(*wj, kst);
        // The loans take rows 501 to 510 and the assets 511 to 520, beyond the 500 rows that
        // MakeWerte fills.
        for (std::uint32_t i = 1; i <= Plaene; ++i) {
            MakePlan<TKostDetailFinanz>(Detailplanart::Finanzierung, Kostenarten + i, [](auto& darlehen) {
                // February 2024 to January 2027 is 36 months, so the loans are still running when
                // the 24 months of the preview end. So are the assets, with 60 months from May
                // 2024.
                darlehen.SetDarlehen({.art = Darlehen::Tilgung,
                                      .betrag = 36'000,
                                      .aufnahme = {2024, 2},
                                      .ende = {2027, 1},
                                      .zinssaetze = {{{}, 5}}});
            });
            MakePlan<TKostDetailInvest>(
                Detailplanart::Investition, Kostenarten + Plaene + i, [](auto& anlage) {
                    anlage.SetAnlagegut({.anschaffung = {2024, 5}, .betrag = 6000, .nutzdauer = 60});
                    anlage.SetVorsteuer(19);
                    anlage.SetAusgabe(true);
                });
        }
        const auto bewegung = MakeRef<KostZeile>(Base());
        bewegung->m_ulTopfKostKreis = Kreis().GetStammTopfId(StammZeilen);
        // Far from the numbers 1 to 520 of the other rows, so it cannot clash with them.
        bewegung->m_ulNummer = 200'000'001;
        bewegung->m_ulType = 16;
        Check(bewegung->Store().Ok() && unit.Commit().Ok(), "the unit of work");
    }

    // Lets the next run work its figures out again instead of finding those of the last one in the
    // caches of the years.
    void Vergiss() {
        for (const Ref<TKostWJ>& wj : Kreis().AlleWJ()) wj->ClearCacheMap();
    }

private:
    void MakeZeile(std::uint32_t nummer) {
        const Ref<TKostArt> art = NeueZeile(nummer).As<TKostArt>();
        Check(EditObject(*art,
                         [&] {
                             // The other ten entries are zero. Together with the 50 passed below,
                             // 30 and 20 make up 100.
                             constexpr double spaeter[12] = {30, 20};
                             // Every tenth row is a revenue, 50 of the 500.
                             art->SetErloes(nummer % 10 == 0);
                             art->SetSteuersatz(19);
                             art->SetLiquidKey(50, spaeter, 0, 0);
                         })
                  .Ok(),
              "payment terms");
    }
    void MakeWerte(const TKostWJ& wj, std::uint32_t kst) {
        const auto record = MakeRef<KostWerteKSt>(Base());
        record->m_ulTopfWj = wj.TopfId();
        record->m_ulKSt = kst;
        double werte[12];
        for (std::uint32_t zeile = 1; zeile <= Kostenarten; ++zeile) {
            // Makes the values differ by cost centre, row and month: cost centre 2, row 50 in
            // March gives 2 + 0.5 + 2 = 4.5.
            for (int monat = 0; monat < 12; ++monat) werte[monat] = kst + zeile * 0.01 + monat;
            record->SetValueRange(zeile, Wertindex::Art(Wertindex::Plan, 1), werte, 12, "anna", 0);
        }
        Check(record->Store().Ok(), "storing values");
    }
    // Item is the type that the new entries are taken as, and fuelle sets the terms of each one.
    // DeInit comes last, when all 50 are filled.
    template<class Item, class F> void MakePlan(Detailplanart art, std::uint32_t zeile, F fuelle) {
        const Ref<TKostArt> kostenart = NeueZeile(zeile).As<TKostArt>();
        Check(EditObject(*kostenart, [&] { kostenart->SetLiquid(false); }).Ok(), "a row without payments");
        Ref<TKostDetailPlan> plan;
        Check(TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), art, Wj(), {zeile, 1, 0}).Ok(), "a plan");
        for (std::uint32_t nummer = 1; nummer <= JePlan; ++nummer)
            fuelle(*plan->CreateAbstract(nummer).template As<Item>());
        Check(plan->DeInit().Ok(), "storing a plan");
    }
};

// Built on first use, so the cost of setting it up arises only if one of the comparisons runs.
Betrieb& DerBetrieb() {
    static Betrieb betrieb;
    return betrieb;
}

// Makes a new preview each time, so nothing carries over from an earlier one but what the years
// have cached.
void Rechne() {
    Liquiditaet vorschau(DerBetrieb().Kreis(), {.monate = Monate});
    Check(vorschau.Rechne().Ok() && vorschau.Monate() == Monate, "the preview");
}

// Asks for each figure singly: 24 months with 500 rows make 12,000 values, and 10 loan plans with
// three figures and 10 asset plans with two add another 1,200.
void FrageEinzeln() {
    TKostKreis& kreis = DerBetrieb().Kreis();
    std::vector<Ref<TKostDetailPlan>> finanzen, investitionen;
    const TKostDetailPlanMngr manager(DerBetrieb().Wj());
    Check(manager.GetAlle(finanzen, Detailplanart::Finanzierung, 0).Ok() &&
              manager.GetAlle(investitionen, Detailplanart::Investition, 0).Ok(),
          "the detail plans");
    double summe = 0;
    for (TMonatJahr monat(2024, 1); monat <= TMonatJahr(2025, 12); monat += 1) {
        Ref<TKostWJ> wj;
        Check(kreis.GetKostWJAt(monat.Datum(), wj.Out()).Ok(), "the fiscal year");
        for (std::uint32_t zeile = 1; zeile <= Kostenarten; ++zeile) {
            Ref<TKostErgebnis> ergebnis;
            Check(wj->GetWerteContent()
                      ->GetErgebnisWerte(ergebnis.Out(), zeile, TKostStelleExt::Gesamt,
                                         {.wertart = Wertart::Plan})
                      .Ok(),
                  "a value");
            // The index is the distance from the first month of the fiscal year: February 2025 is
            // 1 in the year that begins in January 2025.
            summe += (*ergebnis->Werte())[TKostElementWerte::ZeileVariabel]
                                         [static_cast<std::size_t>(monat - TMonatJahr(wj->GetBeginn()))];
        }
        for (const auto& plan : finanzen)
            for (const auto art : {TKostDetailFinanzPlng::Aufnahme, TKostDetailFinanzPlng::Tilgung,
                                   TKostDetailFinanzPlng::Restschuld})
                summe += plan.As<TKostDetailFinanzPlng>()->GetWert(art, monat);
        for (const auto& plan : investitionen)
            for (const auto art : {TKostDetailInvestPlng::AusgabeBrutto, TKostDetailInvestPlng::Vorsteuer})
                summe += plan.As<TKostDetailInvestPlng>()->GetWert(art, monat);
    }
    // Without a use of the sum, the compiler could drop the additions that lead to it.
    benchmark::DoNotOptimize(summe);
}

void Vergiss() {
    DerBetrieb().Vergiss();
}

const Comparison vorschau(
    "the liquidity preview, against asking for its figures", 3,
    []() -> Side {
        // Both sides clear the caches in the same way, so neither gains from what the other has
        // already worked out.
        return {Rechne, 1, Vergiss};
    },
    []() -> Side {
        return {FrageEinzeln, 1, Vergiss};
    });

const Comparison zelle(
    "the liquidity preview after a changed cell, against a new one", 0.1,
    []() -> Side {
        // Calculated once, before the runs, and kept alive by the closure. A run then covers only
        // the change of one cell in a preview that is already open.
        const auto offene =
            std::make_shared<Liquiditaet>(DerBetrieb().Kreis(), Liquiditaetsoptionen{.monate = Monate});
        Check(offene->Rechne().Ok(), "the preview");
        return {[offene] {
            // Static, so that it grows from run to run: 1,000, then 2,000 and so on. Each run thus
            // sets a value that differs from the one before.
            static double betrag = 0;
            const Liquiditaetszeile& zeile = *offene->Find(Liquiditaetsart::Bilanzbewegung);
            Check(offene->SetWert(zeile, {2024, 6}, betrag += 1000, false).Ok(), "a balance-sheet movement");
        }};
    },
    []() -> Side {
        // The measure is a whole preview from empty caches, just as in the comparison above.
        return {Rechne, 1, Vergiss};
    });

} // namespace
