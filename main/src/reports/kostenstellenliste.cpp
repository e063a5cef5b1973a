/*
 * Builds a block of lines for each cost centre, with the rows of the report filled for it.
 * BeginneZeilen returns one step per cost centre, and BaueWeiter parts the blocks, lets BaueStelle
 * fill them and removes a block again if it has no values and the report leaves such out. A chosen
 * m_stelle keeps its block in any case. It comes from the settings or a default.
 */
#include "reports/kostenstellenliste.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostzeile.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using Zeile = TKostFlexReportLine;

} // namespace

PtString TKoLiReportDescr::GetUeberschriftGraphik() {
    return MitMonat(m_stelle ? m_stelle->GetBezeichnung(m_sprache) : PtString());
}

std::int32_t TKoLiReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                                             bool gesperrt) {
    if (bereich != 0) return aktion == 2;
    return aktion == 0 || IsStellenaktion(aktion, art, gesperrt);
}

// --- lines

std::int32_t TKoLiReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = m_stelle || !m_kreis.IsChPgAusw();
    return static_cast<std::int32_t>(Stellen().size());
}

void TKoLiReportDescr::BaueWeiter(std::int32_t schritt) {
    // The log spans the whole build: the first step opens it and the last closes it, so the steps
    // have to run in order to the end.
    if (schritt == 0) m_calc.BeginFunctionLog("KStListe");
    // Taken before the blank line, so that this goes too if the block is removed.
    const std::size_t anfang = m_zeilen.size();
    if (!m_zeilen.empty()) AddZeile(); // parts two cost centres
    const bool leer = !BaueStelle(Stellen()[static_cast<std::size_t>(schritt)]);
    if (schritt + 1 == m_schritte) m_calc.EndFunctionLog();
    if (leer && !m_stelle && LaesstLeereWeg()) EntferneAb(anfang);
}

bool TKoLiReportDescr::BaueStelle(const sListInfo& stelle) {
    AddStelle(stelle).seite = Zeile::Gruppenkopf;
    AddMemo(stelle.nummer);
    BeginneReihen();
    // The first column that is not blank decides whether a cost centre has values. With a blank
    // column in front of two amounts, erste is 1. If there are only blank columns, erste lies
    // behind the last one and no row counts.
    const auto gefuellt = std::ranges::find_if(
        m_spalten, [](const Wertspalte& spalte) { return spalte.bereit->spalte.art != ArtLeer; });
    const auto erste = static_cast<std::size_t>(gefuellt - m_spalten.begin());
    bool hatWerte = false;
    for (const sListInfo& info : Reihen()) {
        Zeile& zeile = AddReihe(info);
        // Has to be set before the accounts are added and the line is calculated, as both are
        // given this line.
        if (zeile.HatAdresse()) zeile.kst = stelle.nummer;
        if (m_mitKonten && zeile.HatAdresse()) AddSalden(zeile);
        CalcLine(zeile);
        // Taken after CalcLine, since that is where the values come from.
        const std::span<const Zeile::Zelle> zellen = zeile.Zellen();
        hatWerte |= erste < zellen.size() && zellen[erste].ZeigtEtwas();
        AddSeitenwechsel(info);
    }
    // A report that shows just its structure counts as filled, or its blocks would be removed.
    return hatWerte || m_nurStruktur;
}

// --- settings

void TKoLiReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    m_stelle = ReadStelle(einstellungen);
    if (!m_stelle) m_stelle = ErsteStelle();
}

void TKoLiReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem(reportdefs::EinstellungKst, m_stelle ? m_stelle->GetNummer() : 0);
}

Status TKoLiReportDescr::WriteXMLData() {
    // Nothing is stored for such a report, and this counts as success.
    return IsFeingesteuert() ? Status(Status::Done) : TKostFlexReportDescr::WriteXMLData();
}

Status TKoLiReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    const Status filled = TKostFlexReportDescr::FillReportByXML(wunsch);
    m_stelle.Clear(); // the document says which
    if (filled.Ok()) return filled;
    // Without a usable request the default definition and the total cost centre are taken. The
    // call fails only if there is no definition at all.
    NimmStandard();
    m_stelle = Gesamtstelle();
    return m_auswertung ? Status::Done : Status::Failed;
}

} // namespace zerna
