/*
 * Builds a report with a column for each month of a fiscal year, with a year column in front if
 * wanted, and marks rows whose actual values deviate from plan or target. MakeSpalten lays out the
 * columns and stores the forecast date, from which BaueSpalten prepares the headings and the
 * comparisons. BaueWeiter then adds one cost centre per step, and each checked row passes through
 * RechneZellen and Pruefe, which need those comparisons. Settings come from stored XML or from a
 * document's request and decide rows, cost centre and thresholds.
 */
#include "reports/abweichungsanalyse.h"

#include "fwcore/monatjahr.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "reports/prognose.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;
using Zeile = TKostFlexReportLine;

// As a document asks for it.
sSpalte UeblicheSpalte(std::int32_t wertart) {
    sSpalte spalte;
    spalte.op[0].wertart = wertart;
    spalte.op[0].zeitraum = ZeitJahr;
    return spalte;
}

// "2024", or "2024/25" where two calendar years have a part in it.
PtString Jahresname(const PtDate& beginn, const PtDate& ende) {
    const PtString jahr = beginn.m_sJahr;
    return beginn.m_sJahr == ende.m_sJahr ? jahr : jahr + "/" + PtString(ende.m_sJahr).Right(2);
}

} // namespace

TKostMonateReportDescr::TKostMonateReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                               const PtDate& datum, std::int32_t simulation)
    : TKostFlexReportDescr(kreis, auswertung, datum, simulation, Abweichungsanalyse)
    , m_schwellen(kreis)
    , m_spalte(UeblicheSpalte(Wertart::Ist)) {
    kreis.GetBezeichnungAW(m_ueberschrift);
}

// --- what it shows

void TKostMonateReportDescr::SetSpalte(const sSpalte& spalte) {
    // Starts from an empty column, so titles and everything else not copied here fall back to
    // their defaults.
    m_spalte = {};
    m_spalte.op[0].wertart = spalte.op[0].wertart;
    m_spalte.op[0].betrag = spalte.op[0].betrag;
    m_spalte.op[0].zeitraum = spalte.op[0].zeitraum;
    m_spalte.vorkomma = spalte.vorkomma;
    m_spalte.nachkomma = spalte.nachkomma;
}

const TKostLayoutSchema* TKostMonateReportDescr::Zeilenquelle() const {
    return m_zeilenwahl ? m_zeilenwahl.Get() : TKostFlexReportDescr::Zeilenquelle();
}

// --- columns

Status TKostMonateReportDescr::BereiteVor() {
    MakeSpalten();
    return Status::Done;
}

// Those of the year that the forecast date lies in. Actual values end with that date.
void TKostMonateReportDescr::MakeSpalten() {
    // A new schema each time, so a second call doesn't append to the old columns. Without a fiscal
    // year it stays empty, which BaueSpalten reports as Failed.
    m_spaltenwahl = MakeRef<TKostSpaltenSchema>(std::uint32_t{TKostSpaltenSchema::ErstesEingebautes}, 0);
    m_mitWerten = 0;
    const Prognosejahr jahr(m_kreis);
    m_prognose = jahr.datum;
    if (!jahr.wj) return;
    // Month offsets count from the evaluation date, so it has to be the start of the year: offset
    // 0 is the first month.
    SetDateAuswertung(jahr.wj->GetBeginn());
    const std::int32_t gezeigte = m_spalte.op[0].wertart == Wertart::Ist ? jahr.istmonate : jahr.monate;
    // Runs up to the last month with values: 5 shown months give offset 4. Without any, max keeps
    // the offset at 0 instead of -1.
    if (HatJahresspalte()) AddSpalte(ZeitLaufendesJahr, std::max(gezeigte - 1, 0));
    for (std::int32_t monat = 0; monat < jahr.monate; ++monat) AddSpalte(Monatszeitraum(), monat);
    // Counts the leading columns that have values, including the year: 5 months and a year column
    // make 6. With no month shown it stays 0, and the year column is blank too.
    if (gezeigte) m_mitWerten = static_cast<std::size_t>(gezeigte + HatJahresspalte());
}

void TKostMonateReportDescr::AddSpalte(std::uint16_t zeitraum, std::int32_t monat) {
    sSpalte& spalte = m_spaltenwahl->AddSpalte();
    // Copies kind, amount and digits first. Period and offset are set afterwards, or the copy
    // would overwrite them.
    spalte = m_spalte;
    spalte.op[0].zeitraum = zeitraum;
    spalte.op[0].offset = static_cast<std::int16_t>(monat);
}

TKostMonateReportDescr::Vergleich TKostMonateReportDescr::MakeVergleich(std::uint16_t zeitraum,
                                                                        const PtDate& datum) const {
    TKostSpaltenSchema::Operand ist, mit;
    // Both sides get the same period and date. Actual values are compared with the target if the
    // columns show it, otherwise with the plan.
    ist.zeitraum = mit.zeitraum = zeitraum;
    mit.wertart = m_spalte.op[0].wertart == Wertart::Soll ? Wertart::Soll : Wertart::Plan;
    return {m_calc.Bereite(ist, datum, m_simulation), m_calc.Bereite(mit, datum, m_simulation)};
}

Status TKostMonateReportDescr::BaueSpalten() {
    if (m_spalten.empty()) return Status::Failed; // there is no fiscal year
    const PtDate beginn = m_calc.GetDatum();
    m_bisher = MakeVergleich(ZeitLaufendesJahr, m_prognose);
    m_monate.clear();
    PtDate monat = beginn;
    // 0 or 1, the distance between column and month: with a year column, column 1 is month 0.
    const auto jahresspalten = static_cast<std::size_t>(HatJahresspalte());
    for (std::size_t i = jahresspalten; i < m_spalten.size(); ++i) {
        monat = TMonatJahr::Verschoben(beginn, static_cast<std::int32_t>(i - jahresspalten));
        const auto [name, jahr] = Monatskopf(monat);
        m_spalten[i].ueberschrift = {2, {name, jahr}};
        m_spalten[i].grafik = StrmFmt(monat, 7).Text();
        // Compares months, not days, so the forecast month itself is included. Later months get no
        // comparison, which makes m_monate shorter than the columns but keeps its index equal to
        // the month.
        if (TMonatJahr(monat) <= TMonatJahr(m_prognose))
            m_monate.push_back(MakeVergleich(Monatszeitraum(), monat));
    }
    // After the loop, because monat then holds the last month: July 2024 to June 2025 gives
    // "2024/25".
    if (HatJahresspalte()) m_spalten[0].ueberschrift = {2, {Uebersetzt("Gesamt"), Jahresname(beginn, monat)}};
    m_seitentitel = {};
    m_zweiterTitel = Grenzwerte();
    return Status::Done;
}

// Columns behind the last month with values get an empty address, so they are there but refer to
// nothing.
Zelladresse TKostMonateReportDescr::AdresseOf(const Zeile& zeile, std::size_t wertspalte) const {
    return wertspalte < m_mitWerten ? TKostFlexReportDescr::AdresseOf(zeile, wertspalte) : Zelladresse();
}

std::span<const TKostFlexReportDescr::Textspalte> TKostMonateReportDescr::Textspalten() const {
    // Static, as the returned span only points to it.
    static constexpr Textspalte ohneNummer[] = {{Textspalte::Bezeichnung, 23, 17}};
    return GetShowNumbers() ? TKostFlexReportDescr::Textspalten() : ohneNummer;
}

void TKostMonateReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                              std::int32_t& stil) {
    TKostFlexReportDescr::GetSpaltenFormat(col, breite, dezimalen, stil);
    if (col < GetAnzahlTextSpalten() || col >= GetAnzahlSpalten()) return;
    // Files are always narrow, print only if the row numbers take up room as well.
    const bool schmal =
        m_druck == vxPrintMod::ReportFile || (m_druck == vxPrintMod::Print && GetShowNumbers());
    breite = schmal ? 8 : 9; // all months on one page
}

// --- lines

// Cost centres without values are left out, unless the report is about that one.
void TKostMonateReportDescr::BaueWeiter(std::int32_t schritt) {
    // Remembered before the separating line is added, so that EntferneAb removes that line
    // together with the cost centre.
    const std::size_t anfang = m_zeilen.size();
    if (anfang) AddZeile(); // parts two cost centres
    // True from the start where the part must stay in any case. Otherwise RechneZellen or Pruefe
    // sets it while the rows are built.
    m_hatWerte = m_stelle || m_nurStruktur;
    BaueStelle(Stellen()[static_cast<std::size_t>(schritt)]);
    if (!m_hatWerte) EntferneAb(anfang);
}

void TKostMonateReportDescr::BaueStelle(const sListInfo& stelle) {
    AddStelle(stelle).seite = Zeile::Gruppenkopf;
    AddMemo(stelle.nummer);
    for (const sListInfo& info : Reihen()) {
        Zeile& zeile = AddReihe(info);
        zeile.format &= ~std::uint32_t{AllePruefungen}; // nothing is folded here
        // Needed before the cells are computed: RechneZellen checks only rows where this is not 0,
        // and Wert multiplies by it.
        zeile.merkmal = ReiheOf(info.nummer).warnung;
        if (zeile.HatAdresse()) zeile.kst = stelle.nummer;
        CalcLine(zeile);
        AddSeitenwechsel(info);
    }
}

void TKostMonateReportDescr::RechneZellen(Zeile& zeile) {
    TKostFlexReportDescr::RechneZellen(zeile);
    // Collects over all rows of the cost centre, so one row with values keeps the whole part.
    m_hatWerte |= zeile.HatWerte();
    if (zeile.merkmal) Pruefe(zeile);
}

// --- the check

// In the direction that is bad for the row. What can't be computed, or lies in no fiscal year, is no number
// and never deviates.
double TKostMonateReportDescr::Wert(const Zeile& zeile, const Frage& frage) const {
    // The factor turns values so that larger is worse. With -1, an actual 80 against a planned 100
    // becomes -80 against -100 and counts as above.
    double wert = 0;
    return frage.wj && m_calc.CalcBasicVal(wert, zeile.zeile, zeile.kst, frage).Ok()
               ? wert * zeile.merkmal
               : std::numeric_limits<double>::quiet_NaN();
}

void TKostMonateReportDescr::Pruefe(Zeile& zeile) {
    zeile.format &= ~std::uint32_t{AllePruefungen};
    const double ist = Wert(zeile, m_bisher.ist), mit = Wert(zeile, m_bisher.mit);
    // The sum is no number as soon as one side isn't, so one test covers both. The row then stays
    // without a mark.
    if (std::isnan(ist + mit)) return;
    if (!IsNull(ist) || !IsNull(mit)) {
        m_hatWerte = true;
        zeile.format |= Zeile::Immer; // a plan without actual values is no empty line
    }
    const std::uint32_t stufe = Stufe(ist, mit);
    const bool darueber = ist > mit;
    // Levels are added to the base mark: level 1 gives Darueber itself, level 2 the value after
    // it. The marks of one direction must therefore be consecutive.
    zeile.format |= stufe == 0 ? Unauffaellig : (darueber ? Darueber : Darunter) + stufe - 1;
    // Cells are coloured only in the bad direction. A favourable deviation keeps its mark in the
    // format and nothing else.
    if (stufe == 0 || !darueber) return;
    if (HatJahresspalte()) Warnschwellen::Faerbe(zeile.Zellen()[0], stufe);
    MarkiereMonate(zeile);
}

// Reached only if the year so far deviates in the bad direction, so a single bad month in an
// otherwise normal row is not coloured.
void TKostMonateReportDescr::MarkiereMonate(Zeile& zeile) {
    // One kind of value after the other, as its months have the same answer.
    std::array<double, TKostElementWerte::Monate> ist{};
    for (std::size_t i = 0; i < m_monate.size(); ++i) ist[i] = Wert(zeile, m_monate[i].ist);
    // Leaves out the year cell, so that monate[i] and m_monate[i] are the same month.
    const std::span<Zeile::Zelle> monate = zeile.Zellen().subspan(HatJahresspalte());
    // A comparison with a value that is no number is false, so such months are passed over without
    // a test of their own.
    for (std::size_t i = 0; i < m_monate.size(); ++i)
        if (const double mit = Wert(zeile, m_monate[i].mit); ist[i] > mit)
            Warnschwellen::Faerbe(monate[i], Stufe(ist[i], mit));
}

// --- texts

Status TKostMonateReportDescr::GetUeberschrift(PtString& text) {
    text = MitSeite(m_seitentitel);
    return Status::Done;
}

// Lines of files name their cost centre.
PtString TKostMonateReportDescr::GetDateititel() {
    return MitSeite(m_stelle ? m_seitentitel : PtString());
}

PtString TKostMonateReportDescr::MitSeite(const PtString& seite) {
    // A title of blanks counts as none and gives way to the standard name of the report.
    const PtString eigener = m_ueberschrift.Trim(),
                   titel = eigener.IsEmpty() ? GetStdReportName(m_sprache) : eigener;
    return seite.IsEmpty() ? titel : titel + " " + seite;
}

PtString TKostMonateReportDescr::Grenzwerte() const {
    PtString text = m_schwellen.Text(m_kreis, m_sprache);
    const std::int32_t wertart = m_spalte.op[0].wertart;
    // Only what differs from the usual is named: actual values and the plain year add nothing to
    // the thresholds.
    if (wertart != Wertart::Ist) AddPart(text, Uebersetzt(WorteOf(wertart).kurz), " ");
    if (m_spalte.op[0].zeitraum == ZeitLaufendesJahr) text += " / " + Uebersetzt("lfd. Jahr");
    if (m_spalte.op[0].zeitraum == ZeitGesamt) text += " / " + Uebersetzt("gesamt");
    return text;
}

std::int32_t TKostMonateReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich,
                                                   std::int32_t art, bool gesperrt) {
    return bereich == 0 && (aktion == 0 || IsStellenaktion(aktion, art, gesperrt));
}

// --- settings

// They name rows and a cost centre, so that it needs no definition.
Status TKostMonateReportDescr::ReadXMLData() {
    if (!m_auswertung) m_auswertung = MakeRef<TKostAuswertung>(nullptr, nullptr, nullptr, m_kreis);
    return TKostFlexReportDescr::ReadXMLData();
}

void TKostMonateReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    // A missing setting reads as 0. If no visible cost centre is found for the number, the total
    // one takes its place.
    m_stelle =
        SichtbareStelle(static_cast<std::uint32_t>(einstellungen.GetInt(reportdefs::EinstellungKst, 0)));
    if (!m_stelle) m_stelle = Gesamtstelle();

    m_zeilenwahl = ReadZeilenschema(einstellungen);
    // The present title is the default, so settings without this entry don't erase it.
    m_ueberschrift = einstellungen.Get("kstbez", m_ueberschrift);
    m_schwellen.Read(*einstellungen.GetRootItem(), false);
    m_schwellen.NimmUebliche();
}

void TKostMonateReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    // Stores the rows in effect, not just an explicit choice, so those of the definition are
    // written too. 0 means none.
    const TKostLayoutSchema* const zeilen = Zeilenquelle();
    einstellungen.AddItem(reportdefs::EinstellungKst, m_stelle ? m_stelle->GetNummer() : 0);
    einstellungen.AddItem("koaschema", zeilen ? zeilen->GetNummer() : 0);
    einstellungen.AddItem("kstbez", m_ueberschrift);
    m_schwellen.Schreibe(einstellungen);
}

Status TKostMonateReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    (void)TKostFlexReportDescr::FillReportByXML(wunsch);
    // Replaces the earlier column completely, so a document gets the year's actual values unless
    // it asks for another kind.
    m_spalte = UeblicheSpalte(wunsch ? wunsch->GetInt("istplan", Wertart::Ist) : std::int32_t{Wertart::Ist});
    if (wunsch) m_schwellen.Read(*wunsch, true);
    // The document says which rows and cost centres, where its definition has any.
    if (TKostFlexReportDescr::Zeilenquelle()) m_zeilenwahl.Clear();
    // Comes after the clearing above, as the search is only for reports still without rows. They
    // then borrow those of the default definition of this type.
    if (Ref<TKostAuswertung> erste;
        !Zeilenquelle() && TKostAuswertungen(m_kreis).GetDefault(erste.Out(), m_nTyp).Ok())
        m_zeilenwahl = Ref<TKostLayoutSchema>::Hold(erste->Zeilen());
    // Cost centres of the definition rule out a single one. Without them a request always means
    // the total one, while a call without a request keeps the one already chosen.
    if (Stellenquelle())
        m_stelle.Clear();
    else if (wunsch || !m_stelle)
        m_stelle = Gesamtstelle();
    return Status::Done;
}

} // namespace zerna
