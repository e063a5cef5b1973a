#include "reportdefs/berichtsarten.h"

#include <algorithm>
#include <initializer_list>

namespace {

constexpr const char* namen[] = {
    "Unbekannt",
    "Kostenstellenliste",
    "Kostenartenliste",
    "Bereichsvergleich",
    "Kostenartenübersicht",
    "Kostenstellenübersicht",
    "Abweichungsanalyse",
    "Prognose",
    "Liquiditätsvorschau",
    "Break-Even-Analyse",
    "Balanced Scorecard (BSC)",
    "Return on investment",
    "Planung",
    "Saisonkurve",
    "Ad-Hoc-Auswertung",
    "Kostenstellenübersicht mit Konten/LA",
    "Istwerte",
    "Ist-Schnellerfassung KSt",
    "Zielerreichung",
    "Rolling Forecast",
    "Prognosevergleich",
    "Portfolio-Analyse",
    "ABC-Portfolio-Analyse",
    "Prognosemix",
    "KPI-Trends",
    "Key-Business-Drivers",
    "Planung für Bereich",
    "Rollierender Rückblick",
    "Saisonkurve",
    "Ist-Schnellerfassung KoA",
    "",
    "",
    "Plan-Schnellerfassung KSt",
    "Plan-Schnellerfassung KoA",
    "",
    "Statistikwerte-Schnellerfassung KSt",
    "Statistikwerte-Schnellerfassung KoA",
};

// The first that fits counts.
struct Regel {
    std::int32_t art;
    std::initializer_list<const char*> namen;
    const char* imNamen; // of a data item, with other text around it
};
const Regel regeln[] = {
    {Kostenstellenliste, {"KStInfo", "Kostenstelleninfo", "Kostenträgerinfo"}, "DWKStInfo"},
    {Kostenstellenuebersicht, {"KStUebersicht", "KSt-Übersicht", "KTr-Übersicht"}, "DWKStUebersicht"},
    {Prognosevergleich, {}, "DWPrognosevergleich"}, // which the next one's text begins
    {Prognosebericht, {"Prognose"}, "DWPrognose"},
    {Liquiditaetsvorschau, {"Liquiditätsvorschau"}, "DWLiquiditätsvorschau"},
    {Istwertedokument, {"Istwerte"}, "DWIstwerte"},
    {Abweichungsanalyse, {"Analyse"}, "DWAnalyse"},
    {Planungsdokument, {"Planung"}, "DWPlanung"},
    {ReturnOnInvestment, {"ROI"}, "DWROI"},
    {Scorecard, {"BSC"}, "DWKuvestra"},
    {BreakEven, {"BreakEven"}, "DWBreakEven"},
    {Saisonkurve, {"Saisonkurve"}, "DWSaisonkurve"},
    {Kostenartenliste, {"Kostenartenliste"}, "DWKostenartenInfo"},
    {Kostenartenuebersicht, {"Kostenartenuebersicht"}, "DWKostenartenUebersicht"},
    {Zielerreichung, {"KoAPrognose"}, "DWKoAPrognose"},
    {KpiTrends, {"KPITrends"}, "DWKPITrends"},
    {Prognosevergleich, {"Prognosevergleich"}, "DWPrognosevergleich"},
    {KeyBusinessDrivers, {"KeyBusinessDrivers"}, "DWKeyBusinessDrivers"},
    {AbcPortfolio, {"ABCPortfolio"}, nullptr},
    {RollierenderForecast, {"Forecast"}, "DWRollingForecast"},
    {Rueckblick, {"Review"}, "DWReview"},
    {Prognosemix, {"FlexPrognose"}, "DWFlexPrognose"},
};

} // namespace

PtString ControlReportName(std::int32_t art) {
    return art >= 0 && art < std::ssize(namen) ? namen[art] : "";
}

std::int32_t ControlReportConst(const PtString& name) {
    const auto passt = [&](const Regel& regel) {
        return std::ranges::any_of(regel.namen, [&](const char* text) { return name == text; }) ||
               (regel.imNamen && name.Contains(regel.imNamen));
    };
    if (const auto regel = std::ranges::find_if(regeln, passt); regel != std::end(regeln)) return regel->art;
    const auto eigener = std::ranges::find_if(namen, [&](const char* text) { return name == text; });
    return eigener == std::end(namen) || name.IsEmpty() ? 0 : static_cast<std::int32_t>(eigener - namen);
}
