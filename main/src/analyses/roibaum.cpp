/*
 * Fills the columns of a return on investment tree: actual or forecast, plan, and their
 * difference. The constructor checks the rights and loads the area of the data cube,
 * CalcKennzahlen asks for the base figures through Frage and leaves the derived nodes to
 * RechneROI, and the getters only read the stored columns. CalcKennzahlen therefore has to run
 * before there is anything to show. A value that can't be had stays empty all the way instead of
 * becoming 0.
 */
#include "analyses/roibaum.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "liquidity/kennzahlen.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::int32_t bilanzschema = 0;

struct Quelle {
    std::int32_t knoten;
    std::int32_t kennzahl;
};
// Asked for in the schema of the project, 3 or 4, while the balance figures below use schema 0.
constexpr Quelle erfolg[] = {{ROIKnoten::Ergebnis, 3081},
                             {ROIKnoten::Umsatz, 3060},
                             {ROIKnoten::Fixkosten, 3077},
                             {ROIKnoten::VariableKosten, 3050}};
constexpr Quelle bilanz[] = {
    {ROIKnoten::Gesamtkapital, 420}, {ROIKnoten::Anlagevermoegen, 100}, {ROIKnoten::Eigenkapital, 400}};

// Guards the indexing of the columns; the node count is exclusive, the last column inclusive.
bool Gibt(std::int32_t knoten, std::int32_t spalte) {
    return knoten >= 0 && knoten < ROIKnoten::Anzahl && spalte >= TROIBaum::Ist &&
           spalte <= TROIBaum::Abweichung;
}

} // namespace

TROIBaum::TROIBaum(TKostProjectImp& project, const PtDate& datum, std::int32_t alternative)
    : m_datum(datum)
    , m_alternative(alternative)
    , m_schema(project.IsCompact() ? 4 : 3) {
    TKostKreis* const kreis = project.GetKostKreis(0);
    // Returning here leaves the object without data: Frage then has no value for anything.
    if (!kreis || !PruefeGesamtsicht(*kreis->GetMandantBase(), "Der Return on Investment zeigt").Ok()) return;
    // A plan that may not be seen is no failure; Frage just leaves every value but the actual ones
    // empty.
    m_planSichtbar = kreis->PruefeSimulation(alternative).Ok();
    std::uint32_t kreise = 0;
    (void)project.GetFibuBuKreisKost(kreise);
    m_bereich = m_wuerfel->LoadBereich(project.GetMandant()->GetMandantNr(), datum, kreise);
    (void)m_wuerfel->GetDataInterface(m_bereich, "Kennzahlen", m_daten.Out());
}

ROIWert TROIBaum::Frage(std::int32_t schema, std::int32_t kennzahl, const PtDate& monat,
                        AddWertart art) const {
    if (!m_daten || (art != AddWertart::Ist && !m_planSichtbar)) return std::nullopt;
    TIdentifikation zelle;
    zelle.SetKennzahl(schema, kennzahl);
    WerteDefinition frage = Kennzahlfrage(*m_wuerfel, m_bereich, monat);
    frage.wertArt = static_cast<std::int32_t>(art);
    frage.planIndex = m_alternative;
    double wert = 0;
    return m_daten->GetWert(zelle, frage, wert).Ok() ? ROIWert(wert) : std::nullopt;
}

// Nodes that are not in the table stay empty until CalcKennzahlen or RechneROI sets them.
ROIWerte TROIBaum::Lies(const PtDate& monat, AddWertart art) const {
    ROIWerte werte;
    for (const auto& [knoten, kennzahl] : erfolg) werte[knoten] = Frage(m_schema, kennzahl, monat, art);
    return werte;
}

// A forecast is about the year as a whole, and so is the plan beside it. Capital is not forecast: it is that
// of the month.
void TROIBaum::CalcKennzahlen(AddWertart wertart, bool hochgerechnet) {
    // Cleared first, so that a failure below leaves no values of an earlier call.
    m_spalten = {};
    PtDate beginn(0), ende(0);
    if (!m_wuerfel->GetBereichsWj(m_bereich, beginn, ende).Ok()) return;
    // A date behind the year counts as its last month: February 2025 becomes December 2024 if the
    // year ends there.
    const TMonatJahr monat = std::min(TMonatJahr(m_datum), TMonatJahr(ende));
    const TMonatJahr bis = wertart == AddWertart::Ist ? monat : TMonatJahr(ende);
    auto& [ist, plan, abweichung] = m_spalten;
    ist = Lies(bis.Datum(), wertart);
    plan = Lies(bis.Datum(), AddWertart::Plan);
    // Has to follow Lies, which replaces the whole column.
    for (const auto& [knoten, kennzahl] : bilanz) {
        ist[knoten] = Frage(bilanzschema, kennzahl, monat.Datum(), AddWertart::Ist);
        plan[knoten] = 0; // nobody plans it
    }
    // With a year from January and actual values up to March this gives 3 months, so RechneROI
    // takes the sales as those of a quarter.
    const std::int32_t monate = hochgerechnet ? bis - TMonatJahr(beginn) + 1 : 12;
    // The plan is measured against the actual capital too: its own is 0, and dividing by that
    // would give no turnover and no ROI.
    const ROIWert kapital = ist[ROIKnoten::Gesamtkapital];
    RechneROI(ist, kapital, monate);
    RechneROI(plan, kapital, monate);
    abweichung = ROIAbweichung(ist, plan);
}

ROIWert TROIBaum::GetKennzahl(std::int32_t knoten, std::int32_t spalte) const {
    return Gibt(knoten, spalte) ? m_spalten[spalte][knoten] : std::nullopt;
}

PtString TROIBaum::GetKennzahlString(std::int32_t knoten, std::int32_t spalte, NumberForm form) const {
    // Empty text means no area or no such node, "***" a node without a value.
    if (!m_bereich || !Gibt(knoten, spalte)) return {};
    const ROIWert wert = GetKennzahl(knoten, spalte);
    if (!wert) return "***";
    const bool inProzent = knoten == ROIKnoten::ROI || knoten == ROIKnoten::Umsatzrendite;
    return StrmFmt(*wert, form, 2).Text() + (inProzent ? " %" : "");
}

// The name itself is of no interest; that it can be read shows that the schema has this figure.
bool TROIBaum::TestForKennzahl() const {
    TIdentifikation zelle;
    zelle.SetKennzahl(m_schema, 3460);
    PtString name;
    return m_daten &&
           m_daten->GetTextValue(zelle, name, TDataInterface::TextSpaltenDefinition::Bezeichnung).Ok();
}

} // namespace zerna
