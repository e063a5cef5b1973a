// Reports against the questions that they ask.

#include "comparison.h"
#include "liste.h"
#include "mandantenjahr.h"

#include <memory>

namespace {

constexpr std::uint32_t Berichtszeilen = 300, Stellen = 1000;
constexpr std::int32_t Monate = 12;

// Twelve months of 300 rows for 1,000 cost centres, from construction to the last cell.
Side Liste() {
    Mandantenjahr& jahr = Jahr(Stellen);
    const auto bericht = std::make_shared<Ref<TKoLiReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, Monate);
        *bericht = NeueListe(jahr.Kreis(), "1-" + PtString(Berichtszeilen), "1-" + PtString(Stellen),
                             *spalten, {2024, 6, 30});
        Check(LiesSummen(**bericht, Monate)[0] != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Fragen() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
                for (std::int32_t monat = 0; monat < Monate; ++monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {});
                    double fix = 0, variabel = 0;
                    if (!ergebnis) continue;
                    (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
                    (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
                    summe += fix + variabel;
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

const Comparison liste("the cost-centre list, against asking for its cells", 3, Liste, Fragen);

} // namespace
