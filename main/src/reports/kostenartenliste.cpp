/*
 * Writes a group of lines for each row of the report that is not plain text: a heading, then the
 * cost centres with their values in that row. BeginneZeilen has to run first, as it settles
 * m_stellen, m_nurBereiche and m_seiteJeGruppe for the steps that follow. BaueWeiter handles one
 * row per step and lets BaueStelle add the cost centres, which may take its own line back if it is
 * empty. A chosen row in m_zeile keeps its heading even when nothing stands below it.
 */
#include "reports/kostenartenliste.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostzeile.h"
#include "rows/zeilenverwaltung.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;

} // namespace

PtString TKoAReportDescr::GetUeberschriftGraphik() {
    return MitMonat(m_zeile ? m_zeile->GetBezeichnung(m_sprache) : PtString());
}

std::int32_t TKoAReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t, bool) {
    return bereich != 0 ? aktion == 2 : aktion == 1 || (aktion >= 4 && aktion <= 6);
}

std::span<const TKostFlexReportDescr::Textspalte> TKoAReportDescr::Textspalten() const {
    static constexpr Textspalte mitNummer[] = {{Textspalte::Nummer, 9},
                                               {Textspalte::Bezeichnung, 24},
                                               {Textspalte::Verantwortlicher, 25, 17}},
                                ohne[] = {{Textspalte::Bezeichnung, 25, 17},
                                          {Textspalte::Verantwortlicher, 25, 17}};
    const std::span<const Textspalte> alle = GetShowNumbers() ? std::span<const Textspalte>(mitNummer) : ohne;
    // The responsible person stands last in both arrays, so dropping the last entry hides that
    // column. With numbers, three columns become two. A column added behind it would break this.
    return m_mitVerantwortlichen ? alle : alle.first(alle.size() - 1);
}

bool TKoAReportDescr::IsColSortable(std::int32_t wertspalte) {
    // The range is checked before the index is used, so the order of these conditions matters.
    return !IsGegliedert() && wertspalte >= 0 && wertspalte < AnzahlWertspalten() &&
           m_spalten[static_cast<std::size_t>(wertspalte)].bereit->spalte.art != ArtLeer;
}

// --- lines

std::int32_t TKoAReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = m_zeile || m_druck == vxPrintMod::ReportFile || !m_kreis.IsChPgAusw();
    m_nurBereiche = std::ranges::all_of(Stellen(), &sListInfo::IsBereich);
    m_stellen = GezeigteStellen();
    // A step is an index into Reihen(), so the rows must not change until the last step is done.
    return static_cast<std::int32_t>(Reihen().size());
}

void TKoAReportDescr::BaueWeiter(std::int32_t schritt) {
    const sListInfo& reihe = Reihen()[static_cast<std::size_t>(schritt)];
    if (reihe.attribut == TKostZeile::Text) return;
    // Taken before the blank line, so that removing the group also removes the line that parts it
    // from the one before. If that line is 12 and the heading 13, an empty group is cut back to 12
    // lines.
    const std::size_t anfang = m_zeilen.size();
    if (anfang) AddZeile(); // parts two rows
    AddReihenkopf(reihe).seite = Zeile::Gruppenkopf;
    const std::size_t erste = m_zeilen.size();
    for (const sListInfo& stelle : m_stellen) BaueStelle(stelle, reihe.nummer);
    if (m_zeilen.size() == erste && !m_zeile) EntferneAb(anfang);
}

void TKoAReportDescr::BaueStelle(const sListInfo& stelle, std::uint32_t reihe) {
    const std::size_t anfang = m_zeilen.size();
    Zeile& zeile = AddStellenwerte(stelle);
    zeile.zeile = reihe;
    // Charts show areas, and nothing stands out, where there is nothing else.
    const bool summe = stelle.IsBereich() && !m_nurBereiche;
    zeile.format |= summe ? TKostLayoutSchema::Fett : TKostLayoutSchema::Grafikgruppe1;
    CalcLine(zeile);
    // The values exist only after CalcLine. Removing the line ends the life of zeile, hence the
    // return at once.
    if (!m_nurStruktur && IsNoemptyLines() && !zeile.HatWerte()) return EntferneAb(anfang);
    if (!stelle.IsBereich()) return;
    Zeile& abstand = AddZeile();
    abstand.format = TKostLayoutSchema::Kursiv;
    abstand.seite = Zeile::NurGedruckt | Zeile::OhneNummer;
}

// --- settings

// 0 stands for all rows. One that is gone gives way to the first that has values.
void TKoAReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    ReadAuswertung(einstellungen);
    // The default of -1 tells a missing entry from a stored 0: 0 clears the row, while a missing
    // entry leaves it as it is.
    const std::int32_t nummer = einstellungen.GetInt(reportdefs::EinstellungKoa, -1);
    if (nummer == 0) m_zeile.Clear();
    if (nummer <= 0 || m_kreis.GetZeile(m_zeile.Out(), nummer).Ok()) return;
    const auto& alle = m_kreis.GetZeilenVerwaltung()->Alle();
    // Text rows carry no values and are passed over.
    const auto erste = std::ranges::find_if_not(alle, [](const auto& zeile) { return zeile->IsText(); });
    if (erste != alle.end()) m_zeile = *erste;
}

void TKoAReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem(reportdefs::EinstellungKoa, m_zeile ? m_zeile->GetNummer() : 0);
    einstellungen.AddItem("auswertungsnummer", GetNrAW());
}

Status TKoAReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    Status filled = TKostFlexReportDescr::FillReportByXML(wunsch);
    Ref<TKostAuswertung> standard;
    // When neither request nor settings yield a definition, the default for this type of report
    // takes over and the call counts as done.
    if (!filled.Ok() && TKostAuswertungen(m_kreis).GetDefault(standard.Out(), m_nTyp).Ok()) {
        SetAuswertung(standard.Get());
        filled = Status::Done;
    }
    // A definition with rows of its own replaces the single row. This has to come last, since the
    // steps above can still change the definition.
    if (m_auswertung && m_auswertung->Zeilen()) m_zeile.Clear();
    return filled;
}

} // namespace zerna
