/*
 * Builds two forecast reports: one over the months of a fiscal year, one over the twelve months
 * after the forecast date. In both, MakeSpalten sets the evaluation date and adds the columns,
 * Benenne heads them, and Wert tells which value a cell asks for or that it stays empty. The three
 * share one numbering of columns and months, so a column added in MakeSpalten has to be allowed
 * for in the other two. IsInGrafik and Serien belong together as well, since colours are given by
 * position.
 */
#include "reports/prognosebericht.h"

#include "fwcore/monatjahr.h"
#include "fwcore/xmltree.h"
#include "grafikfarben.h"
#include "prognoselinien.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtseinstellungen.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace reports;

namespace {

constexpr const char* jahreserwartungen = "Jahreserwartungen";

// From a month to another, over two lines.
void Zeitkopf(TKostFlexReportDescr::Wertspalte& spalte, const PtDate& von, const PtDate& bis) {
    spalte.ueberschrift = {2, {StrmFmt(von, 10).Text(), "- " + StrmFmt(bis, 10).Text()}};
    spalte.wertname = 0;
}

PtString Monatsspanne(const PtDate& von, const PtDate& bis) {
    return StrmFmt(von, 10).Text() + " - " + StrmFmt(bis, 10).Text();
}

} // namespace

// --- the forecast report

TKostPrognoseReportDescr::TKostPrognoseReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                   const PtDate& datum, std::int32_t simulation)
    : TPrognosezeilenReportDescr(kreis, auswertung, datum, simulation, Prognosebericht,
                                 reportdefs::EinstellungKst) {}

// Those of the fiscal year, with one before them for the months of the year before.
void TKostPrognoseReportDescr::MakeSpalten(const Prognosejahr& jahr) {
    // With the start of the year as evaluation date, offset 0 is its first month. Benenne and Wert
    // count from there.
    SetDateAuswertung(jahr.wj->GetBeginn());
    m_monate = jahr.monate;
    m_istmonate = jahr.istmonate;
    if (HatVormonate()) AddSpalte(ZeitLaufendesJahr, -1, 9);
    for (std::int32_t monat = 0; monat < m_monate; ++monat) AddSpalte(ZeitMonat, monat);
}

void TKostPrognoseReportDescr::Benenne(std::size_t wertspalte, Wertspalte& spalte) {
    // The column for earlier months shifts the others by one: with it, column 0 becomes -1 and
    // column 1 becomes month 0. Without it, column and month are the same number.
    const std::int32_t monat = static_cast<std::int32_t>(wertspalte) - HatVormonate();
    if (monat < 0) return Zeitkopf(spalte, ErsterVormonat(), LetzterVormonat());
    const PtDate datum = TMonatJahr::Verschoben(m_calc.GetDatum(), monat);
    const auto [name, jahr] = Monatskopf(datum);
    spalte.ueberschrift = {2, {name, jahr}};
    // A chart by months labels each of them. The chart of yearly expectations labels just the last
    // month and the last one with actual values; if these are the same, the test for the last
    // month comes first and wins.
    if (!IsGrafikmodus(Jahreserwartungen))
        spalte.grafik = StrmFmt(datum, 7).Text();
    else if (monat == m_monate - 1)
        spalte.grafik = Uebersetzt(jahreserwartungen);
    else if (monat == m_istmonate - 1)
        spalte.grafik = Uebersetzt("per") + " " + StrmFmt(datum, 9).Text();
}

std::optional<TKostSpaltenCalc::Spalte>
TKostPrognoseReportDescr::Wert(std::int32_t wertart, std::uint16_t zeitraum, std::size_t wertspalte) const {
    const std::int32_t monat = static_cast<std::int32_t>(wertspalte) - HatVormonate();
    const bool isIst = wertart == Wertart::Ist, isPlan = wertart == Wertart::Plan;
    if (monat < 0) {
        // Earlier months are shown as one sum, so monthly lines stay empty here, and so do
        // forecasts.
        if (zeitraum == ZeitMonat || !(isIst || isPlan)) return std::nullopt;
        return MitVormonaten({}, wertart);
    }
    const bool istBekannt = monat < m_istmonate;
    // The plan is shown in each month, while actual values and forecasts take turns. With 3 months
    // of actual values, months 0 to 2 show Ist and month 3 onwards shows the forecasts.
    return isPlan || isIst == istBekannt ? std::optional(Frage(wertart, zeitraum, monat)) : std::nullopt;
}

// --- ... its trend and charts

void TKostPrognoseReportDescr::SetGrafikmodus(bool an, Grafikmodus modus) {
    // Each mode is one bit of m_modi, numbered by its enumerator, so switching one leaves the
    // others alone.
    m_modi = an ? m_modi | 1 << modus : m_modi & ~(1 << modus);
}

// Returns whether the trend was hidden before. The lines stay in the report and are only marked
// anew, so nothing has to be built again.
bool TKostPrognoseReportDescr::SetHideTrend(bool verbergen) {
    const bool verborgen = !IsGrafikmodus(MitTrend);
    SetGrafikmodus(!verbergen, MitTrend);
    for (const Ref<Zeile>& zeile : m_zeilen) Verbirg(*zeile);
    return verborgen;
}

// The period isn't looked at, so the monthly trend and the cumulative one are hidden together.
bool TKostPrognoseReportDescr::IsVerborgen(const Linie& linie) const {
    return linie.wertart == Wertart::LinearerTrend && !IsGrafikmodus(MitTrend);
}

bool TKostPrognoseReportDescr::IsBetont(const Linie& linie, std::size_t wertspalte) const {
    return linie.IsJahreserwartung() && wertspalte + 1 == m_spalten.size();
}

bool TKostPrognoseReportDescr::IsInGrafik(const Linie& linie) const {
    return linie.zeitraum == (IsGrafikmodus(Jahreserwartungen) ? ZeitLaufendesJahr : ZeitMonat);
}

std::vector<ChartSerie> TKostPrognoseReportDescr::Serien() const {
    constexpr std::int32_t balken = 1, linie = 11;
    const bool jahr = IsGrafikmodus(Jahreserwartungen);
    // The order is that of the value lines in prognoselinien.cpp: actual, plan, negative,
    // positive. Cumulative lines have Fortschreibung before the trend, which is why hellgrau comes
    // in between. A trend that is hidden must not leave a colour behind.
    std::vector<ChartSerie> serien{{grau}, {dunkelblau}, {rot}, {gruen}};
    if (jahr) serien.push_back({hellgrau});
    if (IsGrafikmodus(MitTrend)) serien.push_back({dunkelgrau, jahr ? balken : linie});
    return serien;
}

// --- ... its settings

void TKostPrognoseReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    TPrognosezeilenReportDescr::ReadEinstellungen(einstellungen);
    // A missing setting keeps the present mode. The stored value says "show", so 0 means hide.
    SetHideTrend(einstellungen.GetInt("trend", IsGrafikmodus(MitTrend)) == 0);
    SetGrafikmodus(einstellungen.GetInt("mitkumwerten", IsGrafikmodus(Jahreserwartungen)) != 0,
                   Jahreserwartungen);
}

void TKostPrognoseReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    TPrognosezeilenReportDescr::SchreibeEinstellungen(einstellungen);
    // What is written is the bit itself, not necessarily 1, so whoever reads it may only test for
    // 0.
    einstellungen.AddItem("trend", m_modi & 1 << MitTrend);
    einstellungen.AddItem("mitkumwerten", m_modi & 1 << Jahreserwartungen);
}

Status TKostPrognoseReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    const Status filled = TPrognosezeilenReportDescr::FillReportByXML(wunsch);
    if (!wunsch) return filled;
    // Unlike stored settings, a request that doesn't mention a mode turns it off. Without a
    // request both stay as they are.
    SetGrafikmodus(wunsch->GetInt("trend", 0) != 0, MitTrend);
    SetGrafikmodus(wunsch->GetInt("mitkumwerten", 0) != 0, Jahreserwartungen);
    return filled;
}

// --- the rolling forecast

namespace {

constexpr std::int32_t vorschau = 12;                        // months
// Column 0 holds what has been so far, columns 1 to 12 the months and column 13 the deviation. A
// column number between them is thus also the distance in months from the forecast date.
constexpr std::size_t bisher = 0, abweichung = vorschau + 1; // columns; the months stand between them

} // namespace

TKostForecastReportDescr::TKostForecastReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                   const PtDate& datum, std::int32_t simulation)
    : TPrognosezeilenReportDescr(kreis, auswertung, datum, simulation, RollierenderForecast,
                                 reportdefs::EinstellungKstVon) {}

// Months without fiscal year have a column, too, and nothing in it.
void TKostForecastReportDescr::MakeSpalten(const Prognosejahr& jahr) {
    // Prognosejahr may have fallen back to the first fiscal year. If the date isn't in it, the
    // report gets no columns.
    if (!jahr.wj->IsInWJ(jahr.datum)) return;
    SetDateAuswertung(jahr.datum);
    AddSpalte(ZeitLaufendesJahr, 0, 9);
    m_monate = 0;
    for (std::int32_t monat = 1; monat <= vorschau; ++monat) {
        AddSpalte(ZeitMonat, monat);
        Ref<TKostWJ> wj;
        // Counts the months that have a fiscal year. The count also serves as the column of the
        // last filled month, which holds as long as these months come first: with 3 of them,
        // columns 4 to 12 stay empty.
        if (m_kreis.GetKostWJAt(TMonatJahr::Verschoben(jahr.datum, monat), wj.Out()).Ok()) ++m_monate;
    }
    AddSpalte(ZeitLaufendesJahr, vorschau, 6);
    if (m_monate == 0)
        GetMessageQueue().Warn() << "Hinter dem Prognosedatum fehlt das nächste Wirtschaftsjahr. Bis Sie es "
                                    "anlegen, zeigt der Rolling Forecast nichts davon.";
}

void TKostForecastReportDescr::Benenne(std::size_t wertspalte, Wertspalte& spalte) {
    const PtDate& datum = m_calc.GetDatum();
    if (wertspalte == bisher) {
        const PtDate beginn = AddiertVormonate() ? ErsterVormonat() : GetBeginn();
        Zeitkopf(spalte, beginn, datum);
        spalte.grafik = Monatsspanne(beginn, datum);
    } else if (wertspalte == abweichung) {
        spalte.ueberschrift = {2, {Uebersetzt("Abw") + ".", "%"}};
    } else {
        const PtDate monat = TMonatJahr::Verschoben(datum, static_cast<std::int32_t>(wertspalte));
        const auto [name, jahr] = Monatskopf(monat);
        spalte.ueberschrift = {2, {name, jahr}};
        // Among the months, only the last filled one gets a chart label. It stands for the yearly
        // expectation if all twelve are there, otherwise for the span from the first month to this
        // one.
        if (wertspalte == m_monate)
            spalte.grafik = m_monate == vorschau ? Uebersetzt(jahreserwartungen)
                                                 : Monatsspanne(TMonatJahr::Verschoben(datum, 1), monat);
    }
}

std::optional<TKostSpaltenCalc::Spalte>
TKostForecastReportDescr::Wert(std::int32_t wertart, std::uint16_t zeitraum, std::size_t wertspalte) const {
    const bool isIst = wertart == Wertart::Ist, isPlan = wertart == Wertart::Plan,
               laufend = zeitraum == ZeitLaufendesJahr;
    if (wertspalte == bisher) {
        if (!laufend || !(isIst || isPlan)) return std::nullopt;
        const Spalte dieses = Frage(wertart, zeitraum, 0);
        // Months of the year before are added to the value of this year only when AddiertVormonate
        // says so, just as Benenne then starts the heading earlier.
        return AddiertVormonate() ? MitVormonaten(dieses, wertart) : dieses;
    }
    // This covers the deviation column, too: 13 is beyond m_monate, which is 12 at most. MakeFeld
    // fills that column itself.
    if (isIst || wertspalte > m_monate) return std::nullopt;
    // What is planned adds up from the forecast date on, as the forecasts do.
    return Frage(isPlan && laufend ? std::int32_t{Wertart::RollierendeFortschreibung} : wertart, zeitraum,
                 static_cast<std::int32_t>(wertspalte));
}

TPrognosezeilenReportDescr::Feld TKostForecastReportDescr::MakeFeld(const Linie& linie,
                                                                    std::size_t wertspalte) const {
    const bool isPrognose = linie.art == ArtWert && linie.wertart > Wertart::Soll;
    if (wertspalte != abweichung || !isPrognose || linie.zeitraum == ZeitMonat || m_monate == 0)
        return TPrognosezeilenReportDescr::MakeFeld(linie, wertspalte);
    // Compares the cumulative forecast with the plan in the last filled month. Both values exist:
    // m_monate is at least 1 here, and Wert leaves such a column empty only for Ist.
    return {ArtAbweichung, *Wert(linie.wertart, linie.zeitraum, m_monate),
            *Wert(Wertart::Plan, linie.zeitraum, m_monate)};
}

bool TKostForecastReportDescr::IsBetont(const Linie& linie, std::size_t wertspalte) const {
    // Comparisons stand out in the first column, where there are actual values to compare;
    // expectations stand out in the last filled month.
    return linie.IsVergleich() ? wertspalte == bisher : linie.IsJahreserwartung() && wertspalte == m_monate;
}

bool TKostForecastReportDescr::IsInGrafik(const Linie& linie) const {
    return linie.zeitraum == ZeitLaufendesJahr;
}

std::vector<ChartSerie> TKostForecastReportDescr::Serien() const {
    // One colour for each cumulative value line of the rolling forecast: actual, plan, negative,
    // trend.
    return {{grau}, {dunkelblau}, {hellgrau}, {dunkelgrau}};
}

// What a document doesn't ask for is off.
Status TKostForecastReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    // Both resets have to come before the base class reads the request, or they would wipe out
    // what it asked for.
    SetSeparat(false);
    SetVormonate(0);
    return TPrognosezeilenReportDescr::FillReportByXML(wunsch);
}

} // namespace zerna
