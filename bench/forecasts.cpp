// Forecasts for 1,000 cost centres, against the questions that their lines ask.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "reports/prognosebericht.h"
#include "reports/prognosevergleich.h"
#include "reports/zielerreichung.h"

namespace {

// Builds five kinds of forecast report and reads their value columns; against each, it asks the
// client's values directly for the figures behind them. Prognose makes our side from a report
// class, Fragen the other from a list of Linie. Both call JahrBis, which sets the forecast date in
// the one shared year while the side is being made. Two sides of a comparison must therefore name
// the same month, and a side is valid only until another one moves the date.
constexpr std::uint32_t Stellen = 1000;
using Reihen = std::pair<std::uint32_t, std::uint32_t>; // from one to another
// Cost types from the first to the last, both included: just number 7, or the 300 from 1 on.
constexpr Reihen Eine{7, 7}, Viele{1, 300};
// Months are indexes from 0, so June is 5, and the months still to come start at Juni + 1.
constexpr std::int32_t Januar = 0, Juni = 5, Monate = 12;

Mandantenjahr& JahrBis(std::int32_t monat) {
    Mandantenjahr& jahr = Jahr(Stellen);
    // Turns the index into a calendar month: Juni gives 30 June, Januar gives 30 January.
    Check(jahr.Kreis().SetPrognoseDatum(2, {2024, monat + 1, 30}).Ok(), "the forecast date");
    return jahr;
}

template<class Bericht> Side Prognose(std::int32_t bis, std::size_t wertspalten, Reihen reihen = Eine) {
    Mandantenjahr& jahr = JahrBis(bis);
    // Shared by the two lambdas below: one puts the new report in, the other takes it out.
    const auto bericht = std::make_shared<Ref<Bericht>>();
    const auto run = [=, &jahr] {
        const auto ohneSpalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        *bericht = NeuerBericht<Bericht>(jahr.Kreis(), PtString(reihen.first) + "-" + reihen.second,
                                         "1-" + PtString(Stellen), *ohneSpalten, {2024, 6, 30});
        // Reads as many value columns as asked for and tests the second, so wertspalten must be at
        // least 2.
        Check(ReadSummen(**bericht, wertspalten)[1] != 0, "its values");
    };
    // The old report is released in the preparation, so its destruction is not measured with the
    // next one.
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// What a line asks of the months from one to another.
struct Linie {
    // By default a line asks for the actual values from January to June, so {Wertart::Ist, sicht}
    // makes six questions.
    std::int32_t wertart = Wertart::Ist;
    PeriodeWert sicht = PeriodeWert::Monat;
    std::int32_t von = Januar, bis = Juni;
};

Side Fragen(std::int32_t bisher, const std::vector<Linie>& linien, Reihen reihen = Eine) {
    Mandantenjahr& jahr = JahrBis(bisher);
    const auto frage = [&jahr](const Linie& linie, std::uint32_t reihe, std::uint32_t kst) {
        double summe = 0, fix = 0, variabel = 0;
        Ref<TKostErgebnis> ergebnis;
        // Both ends are included; von equal to bis asks for a single month.
        for (std::int32_t monat = linie.von; monat <= linie.bis; ++monat) {
            (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), reihe, kst,
                                                {.sicht = linie.sicht, .wertart = linie.wertart});
            // A month without a result adds nothing.
            if (!ergebnis) continue;
            (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
            (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
            summe += fix + variabel;
        }
        return summe;
    };
    // Captured by value, because the side runs after Fragen has returned. Only the year is held by
    // reference.
    return {[frage, linien, reihen] {
        double summe = 0;
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst)
            for (std::uint32_t reihe = reihen.first; reihe <= reihen.second; ++reihe)
                for (const Linie& linie : linien) summe += frage(linie, reihe, kst);
        // Keeps the compiler from dropping the loops, whose sum nothing else uses.
        benchmark::DoNotOptimize(summe);
    }};
}

const Comparison prognose(
    "the forecast report, against asking for its figures", 4,
    [] { return Prognose<TKostPrognoseReportDescr>(Juni, Monate); },
    [] {
        // For each view these are 12 months of plan, 3 times 6 of forecasts, 6 of actual values
        // and 24 for the differences, 60 in all. Both views and the last line make 126 questions
        // for a cost centre.
        std::vector<Linie> linien;
        for (const PeriodeWert sicht : {PeriodeWert::Monat, PeriodeWert::Jahr}) {
            linien.push_back({Wertart::Plan, sicht, 0, Monate - 1});
            // The forecasts begin in July, behind the month of the forecast date.
            for (const std::int32_t wertart :
                 {Wertart::NegativePrognose, Wertart::PositivePrognose, Wertart::LinearerTrend})
                linien.push_back({wertart, sicht, Juni + 1, Monate - 1});
            linien.push_back({Wertart::Ist, sicht});
            for (const std::int32_t unterschied : {0, 1}) { // in amounts and in percent
                (void)unterschied;
                // Both passes ask for the same two figures again, as each kind of difference needs
                // them.
                linien.push_back({Wertart::Ist, sicht});
                linien.push_back({Wertart::Plan, sicht});
            }
        }
        linien.push_back({Wertart::Fortschreibung, PeriodeWert::Jahr, Juni + 1, Monate - 1});
        return Fragen(Juni, linien);
    });

const Comparison rollierend(
    "the rolling forecast, against asking for its figures", 5,
    [] { return Prognose<TKostForecastReportDescr>(Januar, Monate + 2); },
    [] {
        // Index 10, so the lines up to it cover eleven months.
        constexpr std::int32_t letzter = Monate - 2; // there is no other year behind it
        // The plan starts in February, the month after the forecast date in January.
        std::vector<Linie> linien{{Wertart::Plan, PeriodeWert::Monat, Januar + 1, Monate - 1},
                                  {Wertart::RollierendeFortschreibung, PeriodeWert::Jahr, 0, letzter}};
        for (const std::int32_t wertart : {Wertart::RollierendNegativ, Wertart::RollierenderTrend}) {
            linien.push_back({wertart, PeriodeWert::Monat, 0, letzter});
            linien.push_back({wertart, PeriodeWert::Jahr, 0, letzter});
            linien.push_back({wertart, PeriodeWert::Jahr, letzter, letzter}); // with the plan
            linien.push_back({Wertart::RollierendeFortschreibung, PeriodeWert::Jahr, letzter, letzter});
        }
        // Three pairs of actual value and plan, for January alone.
        for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan, Wertart::Ist, Wertart::Plan,
                                           Wertart::Ist, Wertart::Plan}) // and their difference
            linien.push_back({wertart, PeriodeWert::Jahr, Januar, Januar});
        return Fragen(Januar, linien);
    });

// Each of the year's figures once, however many columns show it.
std::vector<Linie> VomJahr(std::initializer_list<std::int32_t> wertarten) {
    // Asks in the yearly view for December only, so a figure costs one question for each cost type
    // and centre and not twelve.
    std::vector<Linie> linien;
    for (const std::int32_t wertart : wertarten)
        linien.push_back({wertart, PeriodeWert::Jahr, Monate - 1, Monate - 1});
    return linien;
}

const Comparison vergleich(
    "the forecast comparison, against asking for its figures", 3,
    [] { return Prognose<TKostPrognoseVglReportDescr>(Juni, 12, Viele); },
    [] {
        // Five figures for 300 cost types in 1,000 cost centres make 1.5 million questions.
        return Fragen(Juni,
                      VomJahr({Wertart::Plan, Wertart::Fortschreibung, Wertart::NegativePrognose,
                               Wertart::PositivePrognose, Wertart::Ist}),
                      Viele);
    });

const Comparison mix(
    "the flexible forecast, against asking for its figures", 3,
    [] { return Prognose<TKostPrognoseMixReportDescr>(Juni, 9, Viele); },
    [] {
        // Seven figures here, so 2.1 million questions for the same cost types and centres.
        return Fragen(Juni,
                      VomJahr({Wertart::FlexiblePrognose, Wertart::Plan, Wertart::Fortschreibung,
                               Wertart::NegativePrognose, Wertart::PositivePrognose, Wertart::LinearerTrend,
                               Wertart::Ist}),
                      Viele);
    });

const Comparison ziele(
    "the target achievement, against asking for its figures", 3,
    [] { return Prognose<TKostKoAPrognoseReportDescr>(Juni, 5 + Monate, Viele); },
    [] {
        // The forecast kind with a flag joined to it by |, used below both for the year and for
        // single months.
        constexpr std::int32_t erwartet = Wertart::Standardprognose | Wertart::EigeneReiheKennzahl;
        std::vector<Linie> linien = VomJahr({erwartet, Wertart::Plan, Wertart::Ist});
        // The defaults give the actual values of January to June. The next line goes on with the
        // expected ones from July to December, so the two cover the year without overlap. With the
        // three yearly figures that makes 15 questions for a cost type and centre.
        linien.push_back({Wertart::Ist});
        linien.push_back({erwartet, PeriodeWert::Monat, Juni + 1, Monate - 1});
        return Fragen(Juni, linien, Viele);
    });

} // namespace
