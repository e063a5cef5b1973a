/*
 * Builds the report on one cost centre that a user puts together from a few choices: one kind of
 * value over several periods, or two values side by side with their differences. The choices come
 * from stored settings or from a request, and BuildCols turns them into a column scheme.
 * BaueSpalten then gives the prepared columns their heads and cost centres, and BaueWeiter adds
 * one row per step. A comparison lays out its columns in groups of jeVergleich; AddVergleich,
 * BaueSpalten and RechneZellen rely on the same order within a group, so they can only be changed
 * together.
 */
#include "reports/adhocauswertung.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;
using Zelle = TKostFlexReportLine::Zelle;
using Optionen = TKostAdHocInfo::Optionen;

// The value of the cost centre, the one that it is compared with, their difference, and that in percent.
constexpr std::size_t jeVergleich = 4;

// What the report calls the periods, by their codes.
struct Zeitworte {
    // Stands in the second title.
    const char* name = "";
    // GetSpecification puts it right behind the short name of the kind of value, hence the space
    // in front.
    const char* kurz = "";
};
// The position in the table is the code that settings store, so entries can't change places.
constexpr Zeitworte zeitraeume[] = {
    {"Monatswerte", " Mon."}, {"aufgelaufene Werte", " lfdJ."}, {"Jahreswerte", " Jahr"},
    {"Gesamtwerte", " Ges."}, {"Quartalswerte", " Qrtl."},
};

Zeitworte ZeitworteOf(std::uint16_t code) {
    // The code comes from settings or a request. One beyond the table gives empty texts instead of
    // a read past its end.
    return code < std::size(zeitraeume) ? zeitraeume[code] : Zeitworte();
}

void ReadOptionen(const QZXMLItem& quelle, Optionen& optionen) {
    // What the options hold already serves as the default, so an item that is missing leaves its
    // option as it was.
    optionen.planIdx = quelle.GetInt("planidx", optionen.planIdx);
    optionen.wertart = quelle.GetInt("wertart", optionen.wertart);
    optionen.zeitraum = static_cast<std::uint16_t>(quelle.GetInt("zeitraum", optionen.zeitraum));
    optionen.vorjahr = quelle.GetInt("vorjahr", optionen.vorjahr) == 1;
}

// Uses the same item names as ReadOptionen; a name changed in one of them must be changed in the
// other.
void SchreibeOptionen(const Optionen& optionen, QZXMLItem& ziel) {
    ziel.AddItem("planidx", optionen.planIdx);
    ziel.AddItem("wertart", optionen.wertart);
    ziel.AddItem("zeitraum", optionen.zeitraum);
    ziel.AddItem("vorjahr", optionen.vorjahr ? "1" : "0");
}

// How far the same time of another year is from the report's, as columns count it.
std::int32_t Jahresversatz(std::uint16_t zeitraum, std::int32_t jahre) {
    // Columns of quarters are counted in quarters and the others in months: the year before is -4
    // for a quarter and -12 for a month.
    return jahre * (zeitraum == ZeitQuartal ? 4 : 12);
}

} // namespace

// --- the choices

TKostAdHocInfo TKostAdHocInfo::Read(const QZXMLItem& einstellungen) {
    TKostAdHocInfo info;
    ReadOptionen(einstellungen, info.kst);
    // The options of the cost centre lie directly in the settings, those that it is compared with
    // inside "vergleich". That this item exists is what turns the comparison on; its own value
    // isn't looked at.
    if (const QZXMLItem* const gegen = einstellungen.SearchSubItem("vergleich")) {
        info.vergleich = true;
        // 0 stands for the report's own cost centre.
        info.vglKst = static_cast<std::uint32_t>(gegen->GetInt(reportdefs::EinstellungKstVon, 0));
        ReadOptionen(*gegen, info.vgl);
    }
    info.perioden = einstellungen.GetInt("auswertungsmonate", info.perioden);
    info.titel = einstellungen.Get("auswertungsbez");
    return info;
}

void TKostAdHocInfo::Schreibe(QZXMLItem& einstellungen) const {
    SchreibeOptionen(kst, einstellungen);
    // Written only for a comparison, since Read takes the mere presence of the item for one. The
    // options of the other side are thus not kept while there is none.
    if (vergleich) {
        QZXMLItem& gegen = einstellungen.AddItem("vergleich", "1");
        if (vglKst) gegen.AddItem(reportdefs::EinstellungKstVon, vglKst);
        SchreibeOptionen(vgl, gegen);
    }
    einstellungen.AddItem("auswertungsmonate", perioden);
    einstellungen.AddItem("auswertungsbez", titel);
}

TKostAdHocReportDescr::TKostAdHocReportDescr(TKostKreis& kreis, const PtDate& datum, std::int32_t simulation)
    : TKostFlexReportDescr(kreis, nullptr, datum, simulation, AdHocAuswertung) {
    (void)ReadXMLData(); // of a unit that remembers nothing yet, too
}

void TKostAdHocReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    m_info = TKostAdHocInfo::Read(*einstellungen.GetRootItem());
    // A cost centre that can't be seen becomes 0, so the comparison goes on within the report's
    // own one.
    if (!SichtbareStelle(m_info.vglKst)) m_info.vglKst = 0;
    const auto nummer = [&](const char* name) {
        return static_cast<std::uint32_t>(einstellungen.GetInt(name, 0));
    };
    // Without a visible cost centre in the settings the present one stays, and only if there is
    // none either does the total take its place.
    if (const Ref<TKostStelle> stelle = SichtbareStelle(nummer(reportdefs::EinstellungKstVon)))
        m_stelle = stelle;
    if (!m_stelle) m_stelle = Gesamtstelle();
    Ref<TKostLayoutSchema> zeilen;
    // The status is ignored: where no scheme was found, the null reference makes SetZeilenLayout
    // choose all rows.
    if (nummer("koaschema"))
        (void)TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Zeilen).Get(nummer("koaschema"), zeilen.Out());
    SetZeilenLayout(zeilen.Get());
}

void TKostAdHocReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    if (m_stelle) einstellungen.AddItem(reportdefs::EinstellungKstVon, m_stelle->GetNummer());
    // The scheme of all rows isn't written, as ReadEinstellungen takes a missing number for it.
    if (m_zeilenwahl->GetNummer() != TKostLayoutSchema::AlleZeilen)
        einstellungen.AddItem("koaschema", m_zeilenwahl->GetNummer());
    m_info.Schreibe(einstellungen);
}

Status TKostAdHocReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    Ref<TKostLayoutSchema> zeilen;
    const Status asked = ReadWunsch(wunsch, zeilen);
    // Only a request that names a kind of value replaces the choices, and then all of them at
    // once. Others, such as one for different rows, leave them alone.
    if (wunsch && wunsch->SearchSubItem("wertart")) {
        m_info = TKostAdHocInfo::Read(*wunsch);
        // A request without an alternative means the one that the report was opened with, on both
        // sides.
        if (!wunsch->SearchSubItem("planidx")) m_info.kst.planIdx = m_info.vgl.planIdx = m_simulation;
    }
    if (zeilen) SetZeilenLayout(zeilen.Get());
    // What ReadWunsch answered is passed on only here, so the choices and rows are taken over even
    // if it failed.
    return asked;
}

Status TKostAdHocReportDescr::GetVglKSt(TKostStelle*& out) const {
    return m_kreis.GetStelle(out, static_cast<std::int32_t>(m_info.vglKst));
}

void TKostAdHocReportDescr::SetZeilenLayout(TKostLayoutSchema* schema) {
    m_zeilenwahl = Ref<TKostLayoutSchema>::Hold(schema);
    // Null selects all rows. After this m_zeilenwahl is not null, which the methods that ask for
    // its number count on.
    if (!m_zeilenwahl)
        m_zeilenwahl = MakeRef<TKostLayoutSchema>(std::uint32_t{TKostLayoutSchema::AlleZeilen},
                                                  TKostLayoutSchema::Zeilen, m_kreis);
}

Status TKostAdHocReportDescr::GetZeilenLayout(TKostLayoutSchema*& out) const {
    out = nullptr;
    // The scheme of all rows is not handed out: the caller gets Failed and a null pointer.
    return m_zeilenwahl->GetNummer() == TKostLayoutSchema::AlleZeilen
               ? Status(Status::Failed)
               : TKostFlexReportDescr::GetZeilenLayout(out);
}

// Actual values are the same in all alternatives.
std::int32_t TKostAdHocReportDescr::Alternative(const Optionen& optionen) const {
    return optionen.wertart == Wertart::Ist ? 0 : optionen.planIdx;
}

bool TKostAdHocReportDescr::HatZweiStellen() const {
    // Only the number counts. A comparison that names the report's own cost centre explicitly
    // still has two, and its columns carry their names.
    return m_info.vergleich && m_info.vglKst != 0;
}

// --- columns

Status TKostAdHocReportDescr::BereiteVor() {
    // The columns follow from the choices alone, so they are made anew here, before the base class
    // prepares them and BaueSpalten reads the result.
    BuildCols();
    return Status::Done;
}

// Time and offset are passed apart from the options, because AddVergleich also combines the values
// of one side with the time of the other.
TKostAdHocReportDescr::Operand TKostAdHocReportDescr::MakeOperand(const Optionen& was, std::uint16_t zeitraum,
                                                                  std::int32_t offset) const {
    Operand op;
    op.wertart = was.wertart;
    op.alternative = Alternative(was);
    op.zeitraum = zeitraum;
    op.offset = static_cast<std::int16_t>(offset);
    return op;
}

// Where two things are compared that each have a time of their own, both are shown for either time.
bool TKostAdHocReportDescr::HatZweiZeitraeume() const {
    const Optionen &kst = m_info.kst, &vgl = m_info.vgl;
    // Compares what Alternative makes of the choices, so actual values count as the same even if
    // different alternatives are set for them.
    const bool selbeWerte = kst.wertart == vgl.wertart && Alternative(kst) == Alternative(vgl);
    const bool selbeStelle = !m_info.vglKst || (m_stelle && m_stelle->GetNummer() == m_info.vglKst);
    // If values and cost centre are the same, the time is the only thing compared, and one group
    // of four columns is enough. Plan by month against actual by year differs in both, and gives
    // two groups.
    return !(selbeWerte && selbeStelle) && (kst.zeitraum != vgl.zeitraum || kst.vorjahr != vgl.vorjahr);
}

void TKostAdHocReportDescr::AddSpalte(std::uint16_t art, const Operand& op, const Operand& zweiter) {
    sSpalte& spalte = m_spaltenwahl->AddSpalte();
    spalte.art = art;
    spalte.op[0] = op;
    spalte.op[1] = zweiter;
    // Percentages get four places before the point and one after it, amounts ten and none.
    spalte.vorkomma = art == ArtAbweichung ? 4 : 10;
    spalte.nachkomma = art == ArtAbweichung;
}

void TKostAdHocReportDescr::AddVergleich(const Optionen& kstZeit, const Optionen& vglZeit) {
    const auto operand = [&](const Optionen& was, const Optionen& zeit) {
        // The offset is counted in the unit of the time that is passed in, not in that of the
        // values' own options.
        return MakeOperand(was, zeit.zeitraum, zeit.vorjahr ? Jahresversatz(zeit.zeitraum, -1) : 0);
    };
    const Operand kst = operand(m_info.kst, kstZeit), vgl = operand(m_info.vgl, vglZeit);
    // The order is fixed: remainder 0 of the column's index by jeVergleich is the cost centre's
    // value, 1 the one compared with, 2 and 3 their differences.
    AddSpalte(ArtWert, kst);
    AddSpalte(ArtWert, vgl);
    AddSpalte(ArtSubtraktion, kst, vgl);
    AddSpalte(ArtAbweichung, kst, vgl);
}

void TKostAdHocReportDescr::AddPerioden() {
    const std::uint16_t zeitraum = m_info.kst.zeitraum;
    // Within a year the columns go on by one month or quarter, otherwise by a whole year. Three
    // periods have the offsets 0, 1, 2 for months, but 0, 12, 24 for years. The choice of the
    // previous year plays no part here.
    const bool imJahr = zeitraum == ZeitMonat || zeitraum == ZeitLaufendesJahr || zeitraum == ZeitQuartal;
    // Not more than this kind of report has value columns. With zero or fewer periods the loop
    // adds no column.
    const std::int32_t anzahl = std::min(m_info.perioden, MerkmaleOf(m_nTyp).wertspalten);
    for (std::int32_t i = 0; i < anzahl; ++i)
        AddSpalte(ArtWert, MakeOperand(m_info.kst, zeitraum, imJahr ? i : Jahresversatz(zeitraum, i)));
}

void TKostAdHocReportDescr::BuildCols() {
    // A fresh scheme, since AddSpalte only appends; the old columns would otherwise stay in front.
    m_spaltenwahl = MakeRef<TKostSpaltenSchema>(std::uint32_t{TKostSpaltenSchema::ErstesEingebautes}, 0);
    if (!m_info.vergleich) return AddPerioden();
    const bool zwei = HatZweiZeitraeume();
    // With two times, the first group shows both sides at the time of the cost centre and the
    // second both at the other time, eight columns in all. With one group each side keeps its own
    // time.
    AddVergleich(m_info.kst, zwei ? m_info.kst : m_info.vgl);
    if (zwei) AddVergleich(m_info.vgl, m_info.vgl);
}

// The time that a column of the overview covers.
TKostAdHocReportDescr::Kopf TKostAdHocReportDescr::Zeitkopf(const Wertspalte& spalte) const {
    const PtDate datum = Spaltendatum(spalte);
    // Without a date there is nothing to name, and the column keeps an empty head.
    if (datum.IsEmpty()) return {};
    const PtString jahr = datum.m_sJahr;
    switch (spalte.bereit->spalte.op[0].zeitraum) {
    case ZeitJahr:
        return {"", jahr};
    case ZeitQuartal:
        return {Quartal(spalte), jahr};
    default:
        return Monatskopf(datum);
    }
}

// What a column of the comparison shows, and of which time. Two years side by side can be told apart.
TKostAdHocReportDescr::Kopf TKostAdHocReportDescr::Vergleichskopf(const Wertspalte& spalte) const {
    const sSpalte& wie = spalte.bereit->spalte;
    // Differences are done before the date is asked for: they stand right of the two values whose
    // heads name the time.
    if (wie.art != ArtWert) return {Uebersetzt("Abw") + ".", wie.art == ArtAbweichung ? "%" : ""};
    const Operand& op = wie.op[0];
    // For plan values this reads the heading that the column has so far, so BaueSpalten must ask
    // for the head before it overwrites the heading.
    const PtString wert = op.wertart == Wertart::Plan
                              ? spalte.ueberschrift.zeilen[0].Trim() // with the name of its alternative
                              : Uebersetzt(WorteOf(op.wertart).kopf);
    const PtDate datum = Spaltendatum(spalte);
    const PtString monat = StrmFmt(datum, 8).Text();
    if (datum.IsEmpty()) return {wert, ""};
    switch (op.zeitraum) {
    case ZeitLaufendesJahr:
        return {wert, "- " + monat};
    case ZeitJahr:
        return {wert, Uebersetzt("Jahr") + " " + datum.m_sJahr};
    case ZeitGesamt:
        return {wert, Uebersetzt("ges.") + " " + monat};
    case ZeitQuartal:
        return {wert, Quartal(spalte) + " " + monat.Right(2)};
    default:
        return {wert, StrmFmt(datum, 5).Text()};
    }
}

// The month that a column ends with; empty for a quarter or year that there is not.
PtDate TKostAdHocReportDescr::Spaltendatum(const Wertspalte& spalte) const {
    const Operand& op = spalte.bereit->spalte.op[0];
    const Ref<TKostWJ>& wj = spalte.bereit->frage[0].wj;
    // The end is taken from the fiscal year, which needn't be that of the calendar year.
    if (op.zeitraum == ZeitJahr) return wj ? wj->GetEnde() : PtDate(0);
    // Starts out empty, and the status of the next call is ignored: the heads test for an empty
    // date instead.
    PtDate datum(0);
    (void)m_calc.GetDateAW(datum, op);
    return datum;
}

PtString TKostAdHocReportDescr::Quartal(const Wertspalte& spalte) const {
    // Quarters are counted from 0 in the query, so 0 becomes "1. Qrtl.".
    return PtString(spalte.bereit->frage[0].monat + 1) + ". " + Uebersetzt("Qrtl") + ".";
}

Status TKostAdHocReportDescr::BaueSpalten() {
    const bool zweiStellen = HatZweiStellen();
    // Checked here as well, because FillReportByXML takes the number from a request as it is,
    // unlike ReadEinstellungen.
    if (zweiStellen && !SichtbareStelle(m_info.vglKst)) return Status::Failed;
    for (std::size_t i = 0; i < m_spalten.size(); ++i) {
        Wertspalte& spalte = m_spalten[i];
        // Must come before the headings are assigned below, as Vergleichskopf still reads the old
        // one.
        const auto [oben, unten] = m_info.vergleich ? Vergleichskopf(spalte) : Zeitkopf(spalte);
        spalte.ueberschrift = {2, {oben, unten, "", ""}};
        // With two cost centres the heading has four lines. The upper two are left blank here, and
        // stay so for differences, which don't reach SetStelle.
        if (zweiStellen) spalte.ueberschrift = {4, {"", "", oben, unten}};
        spalte.wertname = zweiStellen ? 1 : 0;
        // Differences leave the loop below with this empty label; only values get a text for
        // charts.
        spalte.grafik = {};
        if (spalte.bereit->spalte.art != ArtWert) continue;
        // Only values arrive here, so the remainder is 0 or 1: columns 0 and 4 belong to the
        // report's cost centre, 1 and 5 to the other.
        if (zweiStellen) SetStelle(spalte, i % jeVergleich == 0 ? Stellen().front().nummer : m_info.vglKst);
        // The label is made of the heading's lines, without the empty ones.
        for (const PtString& zeile : spalte.ueberschrift.zeilen)
            if (!zeile.IsEmpty()) AddPart(spalte.grafik, zeile, "\n");
    }
    SetZweitenTitel();
    return Status::Done;
}

void TKostAdHocReportDescr::SetStelle(Wertspalte& spalte, std::uint32_t kst) const {
    // The cost centre is set for the column, since BaueWeiter gives all rows that of the report.
    spalte.kst = kst;
    spalte.Benenne(0, kst, m_kreis.GetStellenBezeichnung(kst, false, m_sprache),
                   m_kreis.GetStellenBezeichnung(kst, true, m_sprache));
}

// --- lines

// Rows that show nothing are left out, texts stay.
void TKostAdHocReportDescr::BaueWeiter(std::int32_t schritt) {
    // A step is the index of a row in the scheme.
    const sListInfo& info = Reihen()[static_cast<std::size_t>(schritt)];
    Zeile& zeile = AddReihe(info);
    if (zeile.HatAdresse()) {
        zeile.kst = Stellen().front().nummer;
        CalcLine(zeile);
        // The row has to be in the list to be calculated, so it is removed again afterwards.
        // Returning here also skips the page break that would belong to it.
        if (std::ranges::none_of(zeile.Zellen(), &Zelle::ZeigtEtwas)) return EntferneAb(m_zeilen.size() - 1);
    }
    AddSeitenwechsel(info);
}

// Differences have no value of their own, nor has what lies outside of all fiscal years.
Zelladresse TKostAdHocReportDescr::AdresseOf(const Zeile& zeile, std::size_t wertspalte) const {
    const Zelladresse wo = TKostFlexReportDescr::AdresseOf(zeile, wertspalte);
    // Callers recognise the empty address by its missing column, as RechneZellen does.
    return wo.spalte->spalte.art == ArtWert && wo.spalte->frage[0].wj ? wo : Zelladresse();
}

void TKostAdHocReportDescr::RechneZellen(Zeile& zeile) {
    // The base class fills the whole row first; the cells of differences are then overwritten.
    TKostFlexReportDescr::RechneZellen(zeile);
    const std::span<Zelle> zellen = zeile.Zellen();
    for (std::size_t i = 0; i < zellen.size(); ++i) {
        const Spalte& spalte = *m_spalten[i].bereit;
        if (spalte.spalte.art == ArtWert) continue;
        // The first column of the group: for column 6 it is 4, so the values come from columns 4
        // and 5.
        const std::size_t erste = i - i % jeVergleich;
        // Both sides are calculated from their own addresses and not taken from the cells shown,
        // as each may have its own cost centre. If one has no address, the cell stays as the base
        // class left it.
        const Zelladresse kst = AdresseOf(zeile, erste), vgl = AdresseOf(zeile, erste + 1);
        if (kst.spalte && vgl.spalte)
            zellen[i] = Zeige(TKostSpaltenCalc::Abweichung(RechneGenau(kst), RechneGenau(vgl),
                                                           spalte.spalte.art, spalte.spalte.nachkomma),
                              spalte);
    }
}

// --- texts

PtString TKostAdHocReportDescr::GetStdReportName(std::int32_t sprache) {
    return m_kreis.GetProject()->GetTranslation("Ad-hoc-Auswertung", sprache);
}

PtString TKostAdHocReportDescr::Stellenname() const {
    return m_stelle ? PtString(m_stelle->GetNummer()) + " " + m_stelle->GetBezeichnung(m_sprache) : "";
}

// Whose values they are stands in the first title of prints, and else in the second one, unless the columns
// say it.
Status TKostAdHocReportDescr::GetUeberschrift(PtString& text) {
    // A title of the user's own goes before the built-in ones.
    text = !m_info.titel.IsEmpty() ? m_info.titel
                                   : Uebersetzt(m_info.vergleich ? "Ad-hoc-Vergleich" : "Ad-hoc-Übersicht");
    if (m_druck == vxPrintMod::Print && !HatZweiStellen()) text += "   " + Stellenname();
    return Status::Done;
}

void TKostAdHocReportDescr::SetZweitenTitel() {
    m_zweiterTitel = m_druck == vxPrintMod::Print || HatZweiStellen() ? PtString() : Stellenname();
    // In a comparison the columns name their values and times themselves.
    if (m_info.vergleich) return;
    PtString ansicht = Uebersetzt(WorteOf(m_info.kst.wertart).name);
    AddPart(ansicht, Uebersetzt(ZeitworteOf(m_info.kst.zeitraum).name), ", ");
    // Gives for instance the cost centre, a colon, the kind of value, a comma and "Monatswerte".
    // In prints the part before the colon is missing, since the first title has it.
    AddPart(m_zweiterTitel, ansicht, ": ");
}

PtString TKostAdHocReportDescr::GetUeberschriftGraphik() {
    PtString text;
    (void)GetUeberschrift(text);
    // A chart has just this one title, so the cost centre is added unless GetUeberschrift has done
    // so or the columns name it.
    return m_druck == vxPrintMod::Print || HatZweiStellen() ? text : text + " " + Stellenname();
}

PtString TKostAdHocReportDescr::GetSpecification() const {
    // A comparison has two kinds of value and two times, which one short text can't name.
    if (m_info.vergleich) return {};
    const PtString text =
        PtString(WorteOf(m_info.kst.wertart).kuerzel) + ZeitworteOf(m_info.kst.zeitraum).kurz;
    // Alternative 2 by month ends in " Mon. A2"; for 0 nothing is added.
    return m_info.kst.planIdx > 0 ? text + " A" + m_info.kst.planIdx : text;
}

std::int32_t TKostAdHocReportDescr::InSimulation(PtString& name) {
    // The two sides of a comparison may lie in different alternatives, so it answers 0 and leaves
    // the name untouched.
    return m_info.vergleich ? 0 : GetAlternative(Alternative(m_info.kst), name);
}

std::int32_t TKostAdHocReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                                                  bool gesperrt) {
    // Numbers from ErstesEingebautes on belong to built-in schemes, for which action 0 isn't
    // offered.
    const bool eigenesSchema = m_zeilenwahl->GetNummer() < TKostLayoutSchema::ErstesEingebautes;
    return bereich == 0 && (aktion == 0 ? eigenesSchema : IsStellenaktion(aktion, art, gesperrt));
}

} // namespace zerna
