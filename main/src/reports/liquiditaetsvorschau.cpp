/*
 * Turns a liquidity calculation by months into report lines, columns and a chart. BereiteVor runs
 * the calculation and makes a column for each of its months, BaueSpalten heads the columns, and
 * BaueWeiter adds the lines that aren't hidden. A report line keeps only the kind and number of
 * its source, and RechneZellen looks the source up again, so lines can be refilled after the
 * preview has been computed anew. Erneuere decides whether that is enough or the report has to be
 * set up from the start.
 */
#include "reports/liquiditaetsvorschau.h"

#include "fwcore/xmltree.h"
#include "grafikfarben.h"
#include "project/tkostprojectimp.h"
#include "utilbox/graphlist.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Art = Liquiditaetsart;
using Zeile = TKostFlexReportLine;

// Lines that a sum shows or hides, as documents switch them.
struct Gruppe {
    // Members are the kinds from erste up to, but not including, summe. This rests on the order of
    // the enumerators in Liquiditaetsart: a kind put between the two joins the group.
    Art erste;
    Art summe;
    const char* schalter;
};
// The position here is also the index into m_offen, and SetJKOptions takes its arguments in the
// same order. Whoever moves or adds a row has to change both along with it.
constexpr Gruppe gruppen[] = {
    {Art::Einnahme, Art::SummeEinnahmen, "sumplanein"},
    {Art::Ausgabe, Art::SummeAusgaben, "sumplanaus"},
    {Art::Bilanzbewegung, Art::SummeBilanzbewegungen, "sumbilanzbew"},
    {Art::Finanzposten, Art::SummeFinanzierung, "suminvfinanz"},
    {Art::Steuern, Art::SummeSonstiges, "sumsonst"},
};

// What is shown instead of the plan, as documents ask for it and as the title says it.
struct Sicht {
    std::int32_t wertart;
    bool abJahresbeginn;
    const char* imDokument;
    const char* titel;
};
// A plan that doesn't reach back to the start of the year has no row, so any text not found here
// means the plan, and the title then says nothing about it.
constexpr Sicht sichten[] = {
    {Wertart::Plan, true, "Planrückschau", "Planrückschau"},
    {Wertart::NegativePrognose, false, "neg. Prognose", "negative Prognose"},
    {Wertart::PositivePrognose, false, "pos. Prognose", "positive Prognose"},
    {Wertart::LinearerTrend, false, "Trend", "Trend"},
    {Wertart::FlexiblePrognose, false, "flex. Prognose", "flexible Prognose"},
    {Wertart::RollierendNegativ, false, "Rolling Forecast", "Rolling Forecast"},
};

bool IsErgebnis(Art art) {
    constexpr Art ergebnisse[] = {Art::Ergebnis1, Art::Ergebnis2, Art::Ergebnis3, Art::Ergebnis4,
                                  Art::Finanzierungsluecke};
    return std::ranges::find(ergebnisse, art) != std::end(ergebnisse);
}

// Kinds outside the groups that are no result get 0. With offen[0] false, Einnahme gets Kopf and
// Mitglied, and SummeEinnahmen gets Kopf and Fett; with true, OffenerKopf takes the place of Kopf
// in both.
std::uint32_t FormatOf(Art art, const std::array<bool, 5>& offen) {
    std::uint32_t format = 0;
    for (std::size_t i = 0; i < offen.size(); ++i) {
        const std::uint32_t stand = offen[i] ? Zeile::OffenerKopf : Zeile::Kopf;
        if (art == gruppen[i].summe) format |= stand | TKostLayoutSchema::Fett;
        if (art >= gruppen[i].erste && art < gruppen[i].summe) format |= stand | Zeile::Mitglied;
    }
    if (IsErgebnis(art))
        format |= TKostLayoutSchema::Fett | TKostLayoutSchema::Abstand | TKostLayoutSchema::Hintergrund;
    return format;
}

} // namespace

TKostLiquidReportDescr::TKostLiquidReportDescr(TKostKreis& kreis, std::int32_t simulation)
    : TKostFlexReportDescr(kreis, nullptr, PtDate(0), simulation, Liquiditaetsvorschau)
    , m_vorschau(kreis)
    , m_ohneAuswahl(MakeRef<TKostLayoutSchema>(std::uint32_t{0}, TKostLayoutSchema::Zeilen, kreis)) {
    kreis.GetDefaultLiqMonate(m_optionen.monate);
}

// Without a request, or with 0 months in it, there are 12 columns. A value type that sichten
// doesn't know falls back to the plan, while group switches that are missing keep their present
// state.
Status TKostLiquidReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    const std::int32_t monate = wunsch ? wunsch->GetInt("auswertungsmonate", 0) : 0;
    SetAnzahlWertSpalten(monate ? monate : 12);
    if (!wunsch) return Status::Done;
    const PtString gewuenscht = wunsch->Get("wertart");
    const auto* const sicht =
        std::ranges::find_if(sichten, [&](const Sicht& each) { return gewuenscht == each.imDokument; });
    const bool isPlan = sicht == std::end(sichten);
    SetPrognose(isPlan ? std::int32_t{Wertart::Plan} : sicht->wertart, !isPlan && sicht->abJahresbeginn);
    for (std::size_t i = 0; i < m_offen.size(); ++i)
        m_offen[i] = wunsch->GetInt(gruppen[i].schalter, m_offen[i]) != 0;
    return Status::Done;
}

// --- columns

Status TKostLiquidReportDescr::BereiteVor() {
    m_optionen.alternative = m_simulation;
    m_optionen.kurs = m_calc.GetKurs();
    // A failed calculation ends here, before the evaluation date and the columns are touched.
    if (const Status gerechnet = m_vorschau.Rechne(m_optionen); !gerechnet.Ok()) return gerechnet;
    // Column offsets count from the evaluation date, so it has to be the first month of the
    // preview. Erneuere later compares the two to notice that the preview has moved.
    SetDateAuswertung(m_vorschau.Beginn().Datum());
    // A new schema for each run keeps the columns of an earlier one from piling up. With 12 months
    // the offsets run from 0 to 11.
    m_monatsspalten = MakeRef<TKostSpaltenSchema>(std::uint32_t{TKostSpaltenSchema::ErstesEingebautes}, 0);
    for (std::int32_t monat = 0; monat < m_vorschau.Monate(); ++monat) {
        TKostSpaltenSchema::sSpalte& spalte = m_monatsspalten->AddSpalte();
        spalte.op[0].wertart = m_optionen.wertart;
        spalte.op[0].offset = static_cast<std::int16_t>(monat);
    }
    return Status::Done;
}

Status TKostLiquidReportDescr::BaueSpalten() {
    TMonatJahr monat = m_vorschau.Beginn();
    for (Wertspalte& spalte : m_spalten) {
        const PtDate datum = monat.Datum();
        const auto [name, jahr] = Monatskopf(datum);
        spalte.ueberschrift = {2, {name, jahr}};
        // A report file takes one heading row instead of two and no value name, so the heading
        // just set is replaced.
        if (m_druck == vxPrintMod::ReportFile) {
            spalte.ueberschrift = {1, {StrmFmt(datum, m_sprache == 0 ? 43 : 9).Text()}};
            spalte.wertname = 0;
        }
        // RefreshGraphicList uses this text to label the month in the chart.
        spalte.grafik = StrmFmt(datum, 7).Text();
        monat += 1;
    }
    SetTitel();
    return Status::Done;
}

void TKostLiquidReportDescr::SetTitel() {
    const NumberForm form = GetExportform() == NumberForm::English ? NumberForm::English : NumberForm::Screen;
    m_zweiterTitel = Uebersetzt("Startsaldo") + ": " + StrmFmt(m_vorschau.Anfangsbestand(), form, 2).Text();
    const auto* const sicht = std::ranges::find_if(sichten, [this](const Sicht& each) {
        // The comparison of the two flags means "if the row demands the start of the year, the
        // options must have it". A plan without it gives 0 >= 1 and finds nothing; a forecast
        // matches whether it is set or not.
        return m_optionen.wertart == each.wertart && m_optionen.abJahresbeginn >= each.abJahresbeginn;
    });
    if (sicht != std::end(sichten)) m_zweiterTitel += " (" + Uebersetzt(sicht->titel) + ")";
}

// --- lines

PtString TKostLiquidReportDescr::NameOf(const Liquiditaetszeile& linie) const {
    if (linie.art == Art::Einnahme || linie.art == Art::Ausgabe || linie.art == Art::Steuern)
        return m_kreis.GetZeilenBezeichnung(linie.nummer, false, m_sprache);
    // A line without a name gets the built-in one for its number, which is then translated.
    // AndereBestaende is translated even when it has a name.
    PtString name = linie.name;
    if (name.IsEmpty())
        (void)TBasisKostKreis::GetSpezialZeileBezeichnung(name, linie.nummer);
    else if (linie.art != Art::AndereBestaende)
        return name; // as the user calls it
    return m_kreis.GetProject()->GetTranslation(name, m_sprache);
}

// The argument plays no part: all lines are built in one go, from the first to the last.
void TKostLiquidReportDescr::BaueWeiter(std::int32_t) {
    for (const Liquiditaetszeile& linie : m_vorschau.Zeilen()) AddLinie(linie);
}

// What is hidden is no line, so that hosts count what their users see.
void TKostLiquidReportDescr::AddLinie(const Liquiditaetszeile& linie) {
    Zeile& zeile = AddZeile();
    zeile.nummer = zeile.zeile = linie.nummer;
    zeile.merkmal = static_cast<std::int32_t>(linie.art);
    zeile.bezeichnung = NameOf(linie);
    zeile.format = FormatOf(linie.art, m_offen);
    const bool isKostenart = linie.art == Art::Einnahme || linie.art == Art::Ausgabe;
    if (!isKostenart) zeile.format |= Zeile::Immer;
    if (!isKostenart && linie.art != Art::Steuern && linie.art != Art::Bilanzbewegung)
        zeile.seite = Zeile::OhneNummer;
    // The cells must be filled before HatWerte is asked below, so even a line that is dropped
    // right away is calculated first.
    CalcLine(zeile);
    const bool ohneDarlehen = linie.art == Art::Darlehenssaldo && IsNoemptyLines() && !zeile.HatWerte();
    // The new line is the last one, so cutting from the last index on removes nothing else.
    if (ohneDarlehen || zeile.IsHide()) EntferneAb(m_zeilen.size() - 1);
}

void TKostLiquidReportDescr::RechneZellen(Zeile& zeile) {
    const auto art = static_cast<Art>(zeile.merkmal);
    const Liquiditaetszeile* const linie = m_vorschau.Find(art, zeile.nummer);
    const std::span<Zeile::Zelle> zellen = zeile.Zellen();
    for (std::size_t i = 0; i < zellen.size(); ++i) {
        // A line that the preview no longer has shows 0 in all months. The column index is used
        // for the month directly, so there must not be more columns than months in the preview.
        const double wert = linie ? linie->monate[i] : 0;
        zellen[i] = Zeige({wert, Zellwert::Betrag}, *m_spalten[i].bereit);
        if (art == Art::Finanzierungsluecke && zellen[i].ZeigtEtwas()) zellen[i].Faerbe(Zeile::Zelle::Rot);
    }
}

// Before there are lines, only the switches are stored. Later the lines are built again from the
// preview already computed, because hidden ones were removed and can't just be shown again.
void TKostLiquidReportDescr::SetJKOptions(bool einnahmen, bool ausgaben, bool bilanz, bool finanzierung,
                                          bool sonstige) {
    m_offen = {einnahmen, ausgaben, bilanz, finanzierung, sonstige};
    if (m_zeilen.empty()) return;
    EntferneAb(0);
    BaueWeiter(0);
}

// What was changed may have computed the preview anew, and the forecast date may be another one by now.
Status TKostLiquidReportDescr::Erneuere(Status geaendert) {
    if (m_spalten.empty()) return geaendert;
    // If the columns were made for 12 months from January and the preview now starts in February
    // or has 24 months, headings and offsets no longer fit and Init starts over. Otherwise it is
    // enough to refill the cells and renew the title with its starting balance.
    const bool gleicheMonate =
        TMonatJahr(m_calc.GetDatum()) == m_vorschau.Beginn() && AnzahlWertspalten() == m_vorschau.Monate();
    if (!gleicheMonate) {
        (void)Init();
        return geaendert;
    }
    for (const Ref<Zeile>& zeile : m_zeilen) CalcLine(*zeile);
    SetTitel();
    return geaendert;
}

// --- the chart

void TKostLiquidReportDescr::RefreshGraphicList(TGraphList& liste, GraphTypeInfo) {
    constexpr const char* legenden[] = {"Liquiditätssaldo", "Kreditlinie", "Finanzierungslücke"};
    for (std::int32_t serie = 0; serie < std::ssize(legenden); ++serie)
        liste.SetLegend(serie, Uebersetzt(legenden[serie]));
    for (std::int32_t monat = 0; monat < AnzahlWertspalten(); ++monat) {
        // The three getters count months from 1, while the chart and m_spalten count from 0.
        const double saldo = GetLiqSaldo(monat + 1);
        std::array<double, 3> werte{saldo};
        // A balance of 200 gives 200, 0, 0. A balance of -500 with a limit of 300 gives 0, then
        // -300 because the credit line is used up, then the gap of that month.
        if (saldo <= 0) werte = {0, std::max(saldo, -GetKreditLimit(monat + 1)), GetFinanzLuecke(monat + 1)};
        for (std::int32_t serie = 0; serie < std::ssize(werte); ++serie)
            liste.SetValue(monat, werte[static_cast<std::size_t>(serie)],
                           m_spalten[static_cast<std::size_t>(monat)].grafik, serie);
    }
}

Status TKostLiquidReportDescr::GetChartData(TChartData*& out) {
    const Status found = TKostFlexReportDescr::GetChartData(out);
    // The colours follow the order of the legends in RefreshGraphicList: balance, credit line,
    // gap.
    if (out) out->SetSeries({{reports::gut}, {reports::gelb}, {reports::schlecht}});
    return found;
}

std::int32_t TKostLiquidReportDescr::GetPaperFmt() {
    constexpr std::int32_t a4quer = 0, a3quer = 2;
    return IsPaperFmtA3() ? a3quer : a4quer;
}

} // namespace zerna
