/*
 * Answers the fields of a break-even document for one cost centre at a time. Init has to come
 * first: it creates the analysis and collects the chosen cost centres, and it already moves to the
 * first of them. "CheckForNewTable" then moves on to the next, and the field names and the chart
 * refer to the cost centre reached last.
 */
#include "breakevengruppe.h"

#include "fwcore/gui.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

namespace {

// Links the field names of a document with figures of the calculation. Feld searches it by name,
// so a new figure needs just an entry here; the unit is empty unless given.
constexpr struct {
    const char* name;
    BreakEvenRechnung::Groesse groesse;
    std::int32_t dezimalen;
    const char* einheit = "";
} figuren[] = {
    {"Menge", BreakEvenRechnung::Menge, 2},
    {"Einzelpreis", BreakEvenRechnung::StkPreis, 2},
    {"VarKostenStck", BreakEvenRechnung::StkKosten, 2},
    {"DBStck", BreakEvenRechnung::StkDeckung, 2},
    {"Umsatz", BreakEvenRechnung::Umsatz, 0},
    {"VarKosten", BreakEvenRechnung::VarKosten, 0},
    {"DB", BreakEvenRechnung::Deckung, 0},
    {"FixKosten", BreakEvenRechnung::FixKosten, 0},
    {"Gewinn", BreakEvenRechnung::Gewinn, 0},
    {"VarKostenProz", BreakEvenRechnung::ProzKosten, 2, " %"},
    {"DBProz", BreakEvenRechnung::ProzDeckung, 2, " %"},
    {"GewinnProz", BreakEvenRechnung::ProzGewinn, 2, " %"},
    {"BrEvUmsatz", BreakEvenRechnung::BreakUmsatz, 0},
    {"BrEvMenge", BreakEvenRechnung::BreakMenge, 2},
    {"SiSpanne", BreakEvenRechnung::SiSpanne, 2, " %"},
};

} // namespace

Status BreakEvenGruppe::Antworte(const Dokumentfrage& frage, StrmFmt& antwort) {
    // A blank says that another cost centre follows, an empty text that there is none. Both are
    // set and so reach the caller, whereas an unset text leaves antwort as it was.
    const StrmFmt text = frage.text.Contains("Init")        ? Init(frage)
                         : frage.text == "CheckForNewTable" ? StrmFmt(GeheWeiter() ? " " : "")
                                                            : Feld(frage);
    if (text.IsSet()) antwort = text;
    return Status::Done;
}

StrmFmt BreakEvenGruppe::Init(const Dokumentfrage& frage) {
    // Returns before anything is cleared, so an Init without an id keeps the previous analysis.
    if (frage.PropID().IsEmpty()) return "";
    m_analyse.Clear();
    m_stellen.clear();
    const QZXMLItem* const wunsch = frage.dokument.Eigenschaften(frage.PropID());
    const std::int32_t nr = wunsch ? std::max(wunsch->GetInt("kostkreisnr", 0), 0) : 0;
    TKostKreis* const kreis = frage.project.GetKostKreis(nr);
    if (!kreis) return "";
    m_analyse = MakeRef<TKostBreakEvenInfo>(*kreis, wunsch ? wunsch->GetInt("simulation", 0) : 0,
                                            TKostBreakEvenInfo::Lesen);
    m_analyse->SetSprache(frage.sprache);
    // Without settings the analysis stays as it was created, with no cost centres to step through.
    if (!wunsch) return {};
    WaehleStellen(*wunsch);
    return "";
}

// An item that chooses cost centres shows these or nothing, and never the one of the last dialog.
void BreakEvenGruppe::WaehleStellen(const QZXMLItem& wunsch) {
    const Ref<TKostLayoutSchema> schema = GetStellenFromXML(wunsch, *m_analyse->GetKK());
    const PtDate& datum = m_analyse->GetdateAW();
    // Needs a revenue row besides the scheme. If one is missing or the scheme fails, the list
    // stays empty and the analysis is dropped, so that fields come out blank.
    if (schema && m_analyse->GetulZeileUmsatz() && schema->Initialize(Kostenstellenliste, datum, datum).Ok())
        for (const auto& stelle : schema->GetListIncl()) m_stellen.push_back(stelle.nummer);
    if (m_stellen.empty()) return m_analyse.Clear();
    m_naechste = 0;
    (void)GeheWeiter();
}

// m_naechste is one ahead of the cost centre shown. With {100, 200} Init shows 100, the first
// request for a new table shows 200, and the second returns false and stays at 200.
bool BreakEvenGruppe::GeheWeiter() {
    if (m_naechste >= m_stellen.size()) return false;
    (void)m_analyse->SetulKSt(m_stellen[m_naechste++], 0);
    (void)m_analyse->DataExchange(); // what fails has no figures
    return true;
}

StrmFmt BreakEvenGruppe::Feld(const Dokumentfrage& frage) const {
    const PtString& name = frage.text;
    const auto* const figur =
        std::ranges::find_if(figuren, [&](const auto& each) { return name == each.name; });
    const bool istFigur = figur != std::end(figuren);
    const bool istText = name == "Nummer" || name == "Bezeichnung" || name == "Wertart" || name == "Periode";
    // An unknown name is left unanswered, while a known one without an analysis gets blanks. Past
    // the text fields below, figur is therefore a valid entry.
    if (!istFigur && !istText) return {};
    if (!m_analyse) return "  ";
    if (name == "Nummer") return PtString(m_analyse->GetulKSt(0));
    if (name == "Bezeichnung") return m_analyse->GetstrKSt(0);
    if (name == "Wertart") return m_analyse->GetWertart(0);
    if (name == "Periode") return StrmFmt(m_analyse->GetdateAW(), 7);
    double wert = 0;
    // Marks a figure that cannot be calculated, which is different from a value of 0.
    if (!m_analyse->Get(figur->groesse, wert, 0).Ok()) return "***";
    return StrmFmt(wert, frage.Zahlenform(), figur->dezimalen).Text() + figur->einheit;
}

Status BreakEvenGruppe::Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) {
    // Draws the cost centre that GeheWeiter chose last, so the chart belongs to the fields read at
    // the same point.
    if (!m_analyse) return Status::NotFound;
    return gui.SaveBreakEvenGrafik(frage.project.GetMandant(), *m_analyse, datei);
}

} // namespace zerna
