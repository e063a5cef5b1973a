// The lines that the forecast report and the rolling forecast are made of.
#include "fwcore/monatjahr.h"
#include "fwcore/xmltree.h"
#include "prognoselinien.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtseinstellungen.h"
#include "reports/prognosebericht.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"

#include <algorithm>
#include <ranges>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using Zeile = TKostFlexReportLine;

// Its forecasts follow those of another row.
bool IsAbhaengig(const TKostZeile& zeile) {
    // A row of another kind gives null and so counts as independent. The call may succeed and
    // still leave basis at 0, which means there is no base row. planart is filled because the call
    // wants it, but its value isn't used.
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    return art && art->IsKostenart() && art->GetBaseLineDep(basis, planart).Ok() && basis != 0;
}

// A row that isn't a key figure counts as a sum. A key figure does so only if its formula has
// nothing but simple operations. LetztesErgebnis relies on this to pass over ratios.
bool IsSumme(const TKostZeile& zeile) {
    const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile);
    return !kennzahl || kennzahl->IsOnlySimpleOperation();
}

// Computed anew for each total, from rows that are multiplied or divided.
bool IsVerhaeltnis(const TKostZeile& zeile) {
    // Both conditions must hold: the formula is computed anew for totals, and at least one of its
    // terms multiplies or divides. A product that isn't computed anew is therefore no ratio here.
    const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile);
    return kennzahl && kennzahl->GetLesbareFormel().neurechnen &&
           std::ranges::any_of(kennzahl->GetLesbareFormel().terme, &TKostRechenNode::IsPunktrechnung);
}

// Products, as of hours and their price, add up. Ratios don't, and neither does what rests on them.
bool IsUeberJahreSummierbar(const TKostZeile& zeile, TKostKreis& kreis) {
    // Other rows, and key figures that aren't computed anew, can be summed without a look at their
    // formulas.
    const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile);
    if (!kennzahl || !kennzahl->IsNeuBerechnen()) return true;
    std::vector<std::uint32_t> verhaeltnisse;
    // The numbers of all ratio rows are gathered first, because the row itself may be a plain sum
    // whose calculation tree leads to a ratio further down.
    for (const auto& eine : kreis.GetZeilenVerwaltung()->Alle())
        if (IsVerhaeltnis(*eine)) verhaeltnisse.push_back(eine->GetNummer());
    return !IsVerhaeltnis(zeile) && !kennzahl->GetRechenTree().CheckForZeile(verhaeltnisse, kreis, nullptr);
}

} // namespace

// The key names the setting that holds the cost centre. ReadEinstellungen looks it up and
// SchreibeEinstellungen stores under it, so a saved choice is found again.
TPrognosezeilenReportDescr::TPrognosezeilenReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                       const PtDate& datum, std::int32_t simulation,
                                                       std::int32_t berichtsart,
                                                       const char* stellenschluessel)
    : TKostFlexReportDescr(kreis, auswertung, datum, simulation, berichtsart)
    , m_stellenschluessel(stellenschluessel) {
    SetShowNumbers(false);
}

// --- which row

std::vector<sListInfo> TPrognosezeilenReportDescr::Reihenauswahl() const {
    // The rows that the definition names, without its text rows. The scheme is expanded on a copy,
    // so that the definition's own stays as it is. An empty result means that there is no
    // definition of rows or that it holds nothing but texts.
    const TKostLayoutSchema* const quelle = Zeilenquelle();
    if (!quelle) return {};
    const Ref<TKostLayoutSchema> schema = quelle->Kopie();
    (void)schema->Initialize(m_nTyp, PtDate(0), PtDate(0));
    std::vector<sListInfo> reihen = schema->GetListIncl();
    std::erase_if(reihen, [](const sListInfo& info) { return info.attribut == TKostZeile::Text; });
    return reihen;
}

// What all others come to: the last key figure that is a sum.
Ref<TKostZeile> TPrognosezeilenReportDescr::LetztesErgebnis() const {
    // The search runs from the end. With a cost row 10, a result 20 that is a sum and a result 30
    // that is a ratio, it skips 30 and returns 20. Without any such result the first row that
    // isn't text is taken, and null is returned if there is none.
    const auto& alle = m_kreis.GetZeilenVerwaltung()->Alle();
    const auto isErgebnis = [](const auto& eine) { return eine->IsErgebniszeile() && IsSumme(*eine); };
    const auto ergebnis = std::ranges::find_if(alle | std::views::reverse, isErgebnis);
    if (ergebnis != alle.rend()) return *ergebnis;
    const auto erste = std::ranges::find_if(alle, [](const auto& eine) { return !eine->IsText(); });
    return erste == alle.end() ? nullptr : *erste;
}

// --- columns

Status TPrognosezeilenReportDescr::BereiteVor() {
    // Settles row, year and columns, in this order, as the columns depend on the other two.
    // Without a year or a row the column scheme stays empty, yet the status is still Done;
    // BaueSpalten is where that ends in a failure.
    const std::vector<sListInfo> reihen = Reihenauswahl();
    // A definition with exactly one row overrides the row chosen before. With several rows, the
    // first is just a fallback for when none is chosen.
    if (reihen.size() == 1 || (!m_zeile && !reihen.empty()))
        (void)m_kreis.GetZeile(m_zeile.Out(), static_cast<std::int32_t>(reihen.front().nummer));
    const Prognosejahr jahr(m_kreis);
    NimmVorjahr(jahr);
    m_spaltenwahl = MakeRef<TKostSpaltenSchema>(std::uint32_t{TKostSpaltenSchema::ErstesEingebautes}, 0);
    if (jahr.wj && m_zeile) MakeSpalten(jahr);
    return Status::Done;
}

// The months before the year are limited to what the previous year has: if 6 are wanted and it has
// 3 periods, 3 are taken. Without a previous year there are 0. The number is passed to m_calc even
// then, so that an earlier one doesn't stay in force.
void TPrognosezeilenReportDescr::NimmVorjahr(const Prognosejahr& jahr) {
    Ref<TKostWJ> vorjahr;
    const bool vorhanden = jahr.wj && m_kreis.GetPrevWJ(jahr.wj.Get(), vorjahr.Out()).Ok();
    m_vormonate = vorhanden ? std::min(m_wahl.vormonate, vorjahr->GetAnzahlPerioden()) : 0;
    m_beginn = jahr.wj ? jahr.wj->GetBeginn() : PtDate(0);
    m_calc.SetVormonatePrognose(m_vormonate);
}

// Needs m_zeile to be set once there are months before the year, as the row decides whether they
// may be added to the year's total.
bool TPrognosezeilenReportDescr::AddiertVormonate() const {
    return HatVormonate() && IsUeberJahreSummierbar(*m_zeile, m_kreis);
}
// Together with LetzterVormonat this bounds the months before the year, both ends included. If the
// year begins in January 2024 and m_vormonate is 3, they run from October to December 2023.
PtDate TPrognosezeilenReportDescr::ErsterVormonat() const {
    return TMonatJahr::Verschoben(m_beginn, -m_vormonate);
}
PtDate TPrognosezeilenReportDescr::LetzterVormonat() const {
    return TMonatJahr::Verschoben(m_beginn, -1);
}

// Fills the first operand's period and offset but not its kind of value, because each line of the
// report asks the same column for a kind of its own. The caller can set the rest through the
// returned reference.
TKostSpaltenSchema::sSpalte& TPrognosezeilenReportDescr::AddSpalte(std::uint16_t zeitraum, std::int32_t monat,
                                                                   std::uint16_t vorkomma) {
    sSpalte& spalte = m_spaltenwahl->AddSpalte();
    spalte.op[0].zeitraum = zeitraum;
    spalte.op[0].offset = static_cast<std::int16_t>(monat);
    spalte.vorkomma = vorkomma;
    return spalte;
}

// Builds a column for one question and prepares it. The kind of value first passes through m_wahl,
// so the settings of the forecast can replace it.
TKostSpaltenCalc::Spalte TPrognosezeilenReportDescr::Frage(std::int32_t wertart, std::uint16_t zeitraum,
                                                           std::int32_t monat) const {
    sSpalte spalte;
    spalte.op[0].wertart = m_wahl.Frage(wertart);
    spalte.op[0].zeitraum = zeitraum;
    spalte.op[0].offset = static_cast<std::int16_t>(monat);
    return m_calc.Bereite(spalte, m_simulation);
}

// Turns a prepared column into a sum of two questions: the one it had, and the months before the
// year as a second operand. The last month goes in as the date and the first as the start. wertart
// is used as given, without passing through m_wahl.
TKostSpaltenCalc::Spalte TPrognosezeilenReportDescr::MitVormonaten(Spalte spalte,
                                                                   std::int32_t wertart) const {
    TKostSpaltenSchema::Operand op;
    op.wertart = wertart;
    op.zeitraum = ZeitLaufendesJahr;
    spalte.spalte.art = ArtAddition;
    spalte.frage[1] = m_calc.Bereite(op, LetzterVormonat(), m_simulation, ErsterVormonat());
    return spalte;
}

// A field is a value, a comparison of a value with the plan, or empty. A comparison needs both
// sides: if the plan has no answer for this column, the whole field stays empty rather than
// showing half of it.
TPrognosezeilenReportDescr::Feld TPrognosezeilenReportDescr::MakeFeld(const Linie& linie,
                                                                      std::size_t wertspalte) const {
    if (linie.art == ArtLeer) return {};
    const auto wert = [&](std::int32_t wertart) { return Wert(wertart, linie.zeitraum, wertspalte); };
    const std::optional<Spalte> was = wert(linie.wertart);
    if (!was) return {};
    if (!linie.IsVergleich()) return {linie.art, *was};
    const std::optional<Spalte> plan = wert(Wertart::Plan);
    return plan ? Feld{linie.art, *was, *plan} : Feld();
}

// Prepares what is the same for all cost centres: names and fields per line, and the row itself.
// BaueWeiter and RechneZellen then only fill in the cost centre. The test for columns comes first
// because there are none without a row, which guards the access to m_zeile.
Status TPrognosezeilenReportDescr::BaueSpalten() {
    if (m_spalten.empty() || m_zeile->IsText()) return Status::Failed;
    for (std::size_t i = 0; i < m_spalten.size(); ++i) {
        m_spalten[i].grafik = {};
        Benenne(i, m_spalten[i]);
    }
    m_reihe = m_calc.BereiteZeile(m_zeile->GetNummer());
    m_reihenname = (PtString(m_zeile->GetNummer()) + " " + m_zeile->GetBezeichnung(m_sprache)).Trim();
    m_namen.clear();
    m_felder.clear();
    // m_namen and m_felder run parallel to Linie::Of(m_nTyp), and a line's merkmal is its index in
    // all three. Blank and hidden lines need their entries too, or the later ones would shift.
    for (const Linie& linie : Linie::Of(m_nTyp)) {
        m_namen.push_back(Linienname(linie, IsAbhaengig(*m_zeile)));
        std::vector<Feld>& felder = m_felder.emplace_back();
        for (std::size_t i = 0; i < m_spalten.size(); ++i) {
            Feld& feld = felder.emplace_back(MakeFeld(linie, i));
            // Values are rounded to the column's decimals, the two sides of a comparison are not.
            // With no decimals, 10.4 against 9.6 differ by 0.8, shown as 1; rounded beforehand,
            // both would be 10 and the difference 0.
            const bool istWert = feld.art == ArtWert;
            feld.was.spalte.nachkomma =
                istWert ? m_spalten[i].bereit->spalte.nachkomma : TKostSpaltenCalc::Ungerundet;
            feld.mit.spalte.nachkomma = TKostSpaltenCalc::Ungerundet;
            feld.betont = IsBetont(linie, i);
        }
    }
    return Status::Done;
}

// --- lines

void TPrognosezeilenReportDescr::BaueWeiter(std::int32_t schritt) {
    // One step makes the block of one cost centre: a head, then the lines of the report type.
    const sListInfo& stelle = Stellen()[static_cast<std::size_t>(schritt)];
    if (!m_zeilen.empty()) AddZeile(); // parts two cost centres
    Zeile& kopf = AddStelle(stelle);
    kopf.seite = Zeile::Gruppenkopf;
    const PtString name = kopf.GetBezeichnung();
    // The head names cost centre and row: "Vertrieb" and "4100 Löhne" give "Vertrieb / 4100
    // Löhne". If the cost centre has no name, the text starts with the slash.
    kopf.bezeichnung = (name.IsEmpty() ? "/ " : name + " / ") + m_reihenname;
    for (std::size_t i = 0; i < m_namen.size(); ++i) {
        const Linie& linie = Linie::Of(m_nTyp)[i];
        // On screen, hidden lines are built and merely marked by Verbirg. For other output they
        // are left out. The index i goes on counting them, so merkmal stays right.
        if (IsVerborgen(linie) && m_druck != vxPrintMod::Screen) continue;
        Zeile& zeile = AddReihenkopf(Reihen().front());
        zeile.merkmal = static_cast<std::int32_t>(i);
        zeile.bezeichnung = m_namen[i];
        zeile.format |= linie.format;
        // A blank line leaves here, before it gets an address, and so is neither calculated nor
        // hidden.
        if (linie.art == ArtLeer) {
            zeile.format |= Zeile::Immer;
            continue;
        }
        // RechneZellen reads merkmal and kst from the line, so both have to be set before
        // CalcLine.
        zeile.zeile = zeile.nummer;
        zeile.kst = stelle.nummer;
        if (linie.art == ArtWert && IsInGrafik(linie)) zeile.format |= TKostLayoutSchema::Grafikgruppe1;
        CalcLine(zeile);
        Verbirg(zeile);
    }
}

// Writes seite in both cases, so calling it again brings back a line that is no longer hidden.
void TPrognosezeilenReportDescr::Verbirg(Zeile& zeile) const {
    if (!zeile.HatAdresse()) return;
    const Linie& linie = Linie::Of(m_nTyp)[static_cast<std::size_t>(zeile.merkmal)];
    zeile.seite = IsVerborgen(linie) ? std::uint16_t{Zeile::Verborgen} : std::uint16_t{0};
}

// Only a plain value has an address, as a comparison comes from two questions. The address points
// into m_felder and so holds until BaueSpalten builds the fields anew.
Zelladresse TPrognosezeilenReportDescr::AdresseOf(const Zeile& zeile, std::size_t wertspalte) const {
    if (!zeile.HatAdresse()) return {};
    const Feld& feld = m_felder[static_cast<std::size_t>(zeile.merkmal)][wertspalte];
    return feld.art == ArtWert ? Zelladresse{&feld.was, zeile.zeile, zeile.kst} : Zelladresse();
}

void TPrognosezeilenReportDescr::RechneZellen(Zeile& zeile) {
    const std::vector<Feld>& felder = m_felder[static_cast<std::size_t>(zeile.merkmal)];
    const auto rechne = [&](const Spalte& spalte) { return m_calc.CalcSpalte(spalte, m_reihe, zeile.kst); };
    // One kind of value after the other, as its months have the same answer.
    m_werte.resize(felder.size());
    // m_werte is a buffer kept between lines and may still hold numbers of the line before. Empty
    // fields are therefore skipped here and again below, where their cells stay blank.
    for (std::size_t i = 0; i < felder.size(); ++i)
        if (felder[i].art != ArtLeer) m_werte[i] = rechne(felder[i].was);
    const std::span<Zeile::Zelle> zellen = zeile.Zellen();
    for (std::size_t i = 0; i < felder.size(); ++i) {
        zellen[i] = {};
        if (felder[i].art == ArtLeer) continue;
        const Spalte& spalte = *m_spalten[i].bereit;
        // m_werte holds the first side by now. The plan is asked for here, and the result replaces
        // the first side, with the column's decimals passed along.
        if (felder[i].art != ArtWert)
            m_werte[i] = TKostSpaltenCalc::Abweichung(m_werte[i], rechne(felder[i].mit), felder[i].art,
                                                      spalte.spalte.nachkomma);
        zellen[i] = Zeige(m_werte[i], spalte);
        if (felder[i].betont && zellen[i].HasWert()) zellen[i].Faerbe(Zeile::Zelle::Grau);
    }
}

// --- texts

PtString TPrognosezeilenReportDescr::Linienname(const Linie& linie, bool abhaengig) const {
    // The line's own title is the starting point, and its kind may replace it. A deviation in
    // percent reads "Abw. %" for the current year and "Abweichung %" otherwise. A prefix, if there
    // is one, goes in front of whatever came out.
    PtString name = Uebersetzt(linie.titel);
    const bool laufend = linie.zeitraum == ZeitLaufendesJahr;
    if (linie.art == ArtSubtraktion) name = Uebersetzt("Abweichung");
    if (linie.art == ArtAbweichung)
        name = (laufend ? Uebersetzt("Abw") + "." : Uebersetzt("Abweichung")) + " %";
    if (linie.art == ArtWert) {
        const Wertartworte& worte = WorteOf(linie.wertart);
        // The word for dependent rows goes first, then for the current year the name of the kind
        // of value, then its method. An empty text means there is no such word, and the next one
        // is tried.
        const char* const wort = abhaengig && *worte.abhaengig ? worte.abhaengig
                                 : laufend && *worte.name      ? worte.name
                                                               : worte.methode;
        name = Uebersetzt(wort);
    }
    return *linie.vorsatz ? Uebersetzt(linie.vorsatz) + " " + name : name;
}

// A compact project has one cost centre, which needs no name.
void TPrognosezeilenReportDescr::SetSeitentitel(const PtString& gruppe, const PtString&) {
    m_zweiterTitel = gruppe.IsEmpty() ? m_reihenname : gruppe;
}

Status TPrognosezeilenReportDescr::GetUeberschrift(PtString& text) {
    text = GetBezeichnung();
    return Status::Done;
}

PtString TPrognosezeilenReportDescr::GetBezeichnung() {
    // The star marks totals in an isolated view, where either the row is a result or one of the
    // cost centres is an area.
    const bool isSumme = (m_zeile && m_zeile->IsErgebniszeile()) ||
                         std::ranges::any_of(Stellen(), &TKostLayoutSchema::sListInfo::IsBereich);
    return GetStdReportName(m_sprache) + (m_wahl.isoliert && isSumme ? " *" : "");
}

// --- settings

void TPrognosezeilenReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    // Trend and second value are filled by the call but not used here.
    std::uint32_t kst = 0, reihe = 0; // that the unit begins with
    std::int32_t trend = 0, zweiter = 0;
    m_kreis.GetDefaultNrPrognose(kst, reihe, trend, zweiter);
    if (m_stelle) kst = m_stelle->GetNummer();
    if (m_zeile) reihe = m_zeile->GetNummer();
    // An explicit preset beats the stored setting, which beats the row or cost centre already set,
    // which beats the unit's default. With default row 4000, 4711 set and nothing stored, 4711
    // stays.
    const auto gewaehlt = [&](const char* vorgabe, const char* name, std::uint32_t sonst) {
        const std::optional<PtString> eigene = Vorgabe(vorgabe);
        return eigene ? eigene->ToInt() : einstellungen.GetInt(name, static_cast<std::int32_t>(sonst));
    };
    (void)m_kreis.GetZeile(m_zeile.Out(), gewaehlt("kostenart", reportdefs::EinstellungKoa, reihe));
    // A number that leads to no row, or to a text that can't be forecast, falls back to the main
    // result.
    if (!m_zeile || m_zeile->IsText()) m_zeile = LetztesErgebnis();
    m_stelle =
        SichtbareStelle(static_cast<std::uint32_t>(gewaehlt("kostenstelle", m_stellenschluessel, kst)));
    // No visible cost centre came of the number, so the report covers all of them.
    if (!m_stelle) m_stelle = AlleStellen();
}

// A missing row or cost centre is written as 0.
void TPrognosezeilenReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem(reportdefs::EinstellungKoa, m_zeile ? m_zeile->GetNummer() : 0);
    einstellungen.AddItem(m_stellenschluessel, m_stelle ? m_stelle->GetNummer() : 0);
}

// The document says which row and cost centres, where its definition has any.
Status TPrognosezeilenReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    // The base class reads the document first, as the sources of rows and cost centres asked below
    // depend on it. The present m_wahl serves as the default for what the document leaves open.
    const Status filled = TKostFlexReportDescr::FillReportByXML(wunsch);
    m_wahl = Prognosewahl::Read(wunsch, m_wahl);
    const auto isGewaehlt = [this](const sListInfo& info) {
        return m_zeile && info.nummer == m_zeile->GetNummer();
    };
    // A row outside the definition is dropped, and BereiteVor then takes the definition's first.
    if (Zeilenquelle() && std::ranges::none_of(Reihenauswahl(), isGewaehlt)) m_zeile.Clear();
    // Cost centres from the definition replace the single one. Without them, a document means all
    // cost centres, while a call without a document keeps the one already chosen.
    if (Stellenquelle())
        m_stelle.Clear();
    else if (wunsch || !m_stelle)
        m_stelle = AlleStellen();
    return filled;
}

} // namespace zerna
