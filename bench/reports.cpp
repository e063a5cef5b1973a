// Reports against the questions that they ask.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "reports/bereichsvergleich.h"
#include "reports/kategorienberichte.h"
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
const Comparison vormonate("the cost-centre list with previous months, against one without", 1.5,
                           Vorausschau<3>, Vorausschau<0>);
const Comparison liste("the cost-centre list, against asking for its cells", 2.5, Liste, Fragen);

// --- reports that add up the cost centres that they show

// All 1,000 cost centres and what `Bericht` adds them up to, with the first months of the year.
template<class Bericht> Side Summenbericht(std::int16_t monate, std::size_t wertspalten) {
    Mandantenjahr& jahr = Jahr(Stellen);
    (void)jahr.Kreis().SetKStGrouping(true); // the overview has columns for each month
    const auto bericht = std::make_shared<Ref<Bericht>>();
    const auto run = [=, &jahr] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        for (std::int16_t monat = 0; monat < monate; ++monat)
            spalten->AddSpalte().op[0].offset = static_cast<std::int16_t>(monat + 1 - monate);
        *bericht = NeuerBericht<Bericht>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                         PtString(ErsterBereich) + "-" + (ErsterBereich + Bereiche - 1),
                                         *spalten, {2024, monate, 28});
        Check(ReadSummen(**bericht, wertspalten).back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// Of the areas or the total, and of all cost centres.
Side Summenfragen(std::int32_t monate, std::vector<std::uint32_t> stellen) {
    Mandantenjahr& jahr = Jahr(Stellen);
    for (const std::uint32_t kst : jahr.Stellen())
        if (kst < ErsterBereich) stellen.push_back(kst);
    return {[&jahr, monate, stellen] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
            for (const std::uint32_t kst : stellen) {
                for (std::int32_t monat = 0; monat < monate; ++monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {});
                    summe += Betrag(ergebnis, monat);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

constexpr std::int16_t JeStelle = 5; // columns at most

template<std::int32_t monate> Side MitGesamt() {
    return Summenfragen(monate, {TKostStelleExt::Gesamt});
}

const Comparison bereiche(
    "the area comparison, against asking for its cells", 3,
    [] { return Summenbericht<TBereichsVglReportDescr>(Monate, Monate); },
    [] {
        std::vector<std::uint32_t> alle;
        for (std::uint32_t i = 0; i < Bereiche; ++i) alle.push_back(ErsterBereich + i);
        return Summenfragen(Monate, alle);
    });
const Comparison kostenarten(
    "the cost-type list by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKoALstCategoryReportDescr>(Monate, Monate); }, MitGesamt<Monate>);
const Comparison kostenstellen(
    "the cost-centre overview by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKStUebCategoryReportDescr>(JeStelle, (Stellen + 1) * JeStelle); },
    MitGesamt<JeStelle>);
const Comparison uebersicht(
    "the cost-type overview by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKoAUebCategoryReportDescr>(1, Berichtszeilen); }, MitGesamt<1>);

} // namespace
