// Reports against the questions that they ask.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "reports/abweichungsanalyse.h"
#include "reports/kostenstellenliste.h"
#include "reports/kostenstellenuebersicht.h"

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
        *bericht = NeuerBericht<TKoLiReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                                  "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        Check(ReadSummen(**bericht, Monate)[0] != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// The list of the months behind June as they are expected, which looks back on months of the year before.
template<std::int32_t vormonate> class Prognoseliste : public TKoLiReportDescr {
public:
    Prognoseliste(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                  std::int32_t alternative)
        : TKoLiReportDescr(kreis, auswertung, datum, alternative) {
        m_calc.SetVormonatePrognose(vormonate);
    }
};

Mandantenjahr& MitVorjahr() {
    static Mandantenjahr jahr(Stellen);
    static const bool isReady = jahr.Kreis().CreateWJ({2023, 1, 1}, {2023, 12, 31}, false, true).Ok() &&
                                jahr.Kreis().SetPrognoseDatum(2, {2024, 6, 30}).Ok();
    Check(isReady, "the year before");
    return jahr;
}

template<std::int32_t vormonate> Side Vorausschau() {
    Mandantenjahr& jahr = MitVorjahr();
    using Bericht = Prognoseliste<vormonate>;
    const auto bericht = std::make_shared<Ref<Bericht>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        for (std::int16_t monat = 1; monat <= 6; ++monat) {
            TKostSpaltenSchema::Operand& op = spalten->AddSpalte().op[0];
            op.wertart = Wertart::NegativePrognose;
            op.offset = monat;
        }
        *bericht = NeuerBericht<Bericht>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                         "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        Check(ReadSummen(**bericht, 6)[0] != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

double Betrag(const Ref<TKostErgebnis>& ergebnis, std::int32_t monat) {
    double fix = 0, variabel = 0;
    if (!ergebnis) return 0;
    (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
    (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
    return fix + variabel;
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
                    summe += Betrag(ergebnis, monat);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// The months of the year with their sum, which is compared with the plan.
Side Abweichungen() {
    Mandantenjahr& jahr = Jahr(Stellen);
    Check(jahr.Kreis().SetPrognoseDatum(2, {2024, 12, 31}).Ok(), "the forecast date");
    const auto bericht = std::make_shared<Ref<TKostMonateReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto ohneSpalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        *bericht = NeuerBericht<TKostMonateReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                                        "1-" + PtString(Stellen), *ohneSpalten, {2024, 6, 30});
        Check(ReadSummen(**bericht, 1 + Monate).back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Vergleiche() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
                const auto frage = [&](const Wertfrage& wie, std::int32_t monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, wie);
                    summe += Betrag(ergebnis, monat);
                };
                for (std::int32_t monat = 0; monat < Monate; ++monat) frage({}, monat);
                for (const std::int32_t wertart : Wertarten)
                    frage({.sicht = PeriodeWert::Jahr, .wertart = wertart}, Monate - 1);
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// June as it was and as it was planned, for 5,000 cost centres and 100 rows.
constexpr std::uint32_t Matrixzeilen = 100, Matrixstellen = 5000;
constexpr std::int32_t Juni = 5;

Side Matrix() {
    Mandantenjahr& jahr = Jahr(Matrixstellen);
    (void)jahr.Kreis().SetKStGrouping(true); // two columns for each
    const auto bericht = std::make_shared<Ref<TBABReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        for (const std::int32_t wertart : Wertarten) spalten->AddSpalte().op[0].wertart = wertart;
        *bericht = NeuerBericht<TBABReportDescr>(jahr.Kreis(), "1-" + PtString(Matrixzeilen),
                                                 "1-" + PtString(Matrixstellen), *spalten, {2024, 6, 30});
        const std::vector<double> summen = ReadSummen(**bericht, Matrixstellen * std::size(Wertarten));
        Check(summen.back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Matrixfragen() {
    Mandantenjahr& jahr = Jahr(Matrixstellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Matrixzeilen; ++zeile) {
            for (std::uint32_t kst = 1; kst <= Matrixstellen; ++kst) {
                for (const std::int32_t wertart : Wertarten) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {.wertart = wertart});
                    summe += Betrag(ergebnis, Juni);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

const Comparison matrix("the cost-centre overview, against asking for its cells", 3, Matrix, Matrixfragen);
const Comparison abweichungen("the deviation analysis, against asking for its figures", 3, Abweichungen,
                              Vergleiche);
const Comparison vormonate("the cost-centre list with previous months, against one without", 1.5,
                           Vorausschau<3>, Vorausschau<0>);
const Comparison liste("the cost-centre list, against asking for its cells", 2.5, Liste, Fragen);

} // namespace
