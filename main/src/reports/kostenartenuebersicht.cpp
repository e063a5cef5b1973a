/*
 * Turns the rows of a cost report into columns, with cost centres as lines. BaueSpalten makes one
 * group of columns per view and ties each column to its row through spalte.zeile. BeginneZeilen
 * then fills m_stellen, either with the cost centres shown or with the members of the first area,
 * and each step of BaueWeiter makes one line from an entry there. For a municipality there is just
 * one view, and the headings are broken into lines here instead of being shortened.
 */
#include "reports/kostenartenuebersicht.h"

#include "cfgsvc/settings.h"
#include "costcentres/kostenstelle.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "rows/kostzeile.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;

// With more rows each has one column.
constexpr std::size_t wenigeZeilen = 5;

// A name on up to four lines, broken at blanks and hyphens. A word that is too long is cut.
std::array<PtString, 4> Umbrochen(PtString text, std::int32_t breite) {
    std::array<PtString, 4> zeilen;
    // What is left after the fourth line is dropped.
    for (PtString& zeile : zeilen) {
        if (text.Length() <= breite) {
            zeile = text;
            break;
        }
        // The search starts one place behind the last character that fits, so a word that fills
        // the line exactly stays whole. With a width of 10, "Kosten der Verwaltung" has a blank at
        // index 10 and gives "Kosten der" and "Verwaltung".
        std::int32_t stelle = breite;
        while (stelle > 0 && text.At(stelle) != " " && text.At(stelle) != "-") --stelle;
        if (stelle > 0) {
            // A hyphen stays at the end of its line, while a blank is dropped. The rest begins
            // behind either of them.
            zeile = text.Left(text.At(stelle) == "-" ? stelle + 1 : stelle);
            text = text.Mid(stelle + 1);
            continue;
        }
        // No break was found, so the word is cut and marked with a full stop.
        zeile = text.Left(breite) + ".";
        text = text.Mid(breite);
        // Skips the rest of the cut word. If no blank follows, the text becomes empty and a
        // further turn of the loop ends it.
        text = text.Mid(text.Contains(" ") ? text.Find(" ") : text.Length());
    }
    return zeilen;
}

} // namespace

// --- columns

std::vector<sListInfo> TKoAUebersichtReportDescr::ReihenMitWerten() const {
    // A copy, so that the text rows stay in the report's own list.
    std::vector<sListInfo> reihen = Reihen();
    std::erase_if(reihen, [](const sListInfo& reihe) { return reihe.attribut == TKostZeile::Text; });
    return reihen;
}

std::size_t TKoAUebersichtReportDescr::MeisteAnsichten() const {
    // Five rows still allow three views, which makes up to 15 columns; a sixth row brings it down
    // to one view.
    return m_kreis.IsKommune() || ReihenMitWerten().size() > wenigeZeilen ? 1 : 3;
}

Status TKoAUebersichtReportDescr::BaueSpalten() {
    m_spalten.clear();
    const std::vector<sListInfo> zeilen = ReihenMitWerten();
    const std::vector<sSpalte> ansichten = Ansichten();
    const bool gruppen = ansichten.size() > 1;
    for (const sSpalte& ansicht : ansichten) {
        // Serves as the pattern for the whole group. Its texts are read from here because each
        // copy has its heading replaced below.
        const Wertspalte erste = MakeWertspalte(ansicht);
        const auto& texte = erste.ueberschrift.zeilen;
        // Charts show the first group.
        const bool inGrafik = &ansicht == &ansichten.front();
        for (const sListInfo& zeile : zeilen) {
            Wertspalte& spalte = m_spalten.emplace_back(erste);
            spalte.zeile = zeile.nummer;
            // With several views, two lines are for the view and two for the name of the row;
            // otherwise the name has both lines to itself.
            spalte.ueberschrift = {gruppen ? 4 : 2, {}};
            // The first column of a group says what the group shows.
            if (gruppen && &zeile == &zeilen.front()) {
                spalte.ueberschrift.zeilen = {texte[0], texte[1], {}, {}};
                spalte.wertname = 0;
            }
            const PtString name = m_kreis.GetZeilenBezeichnung(zeile.nummer, false, m_sprache);
            // The name goes below the two lines of the view, or to the top where there are none.
            // The result is kept for the chart as well.
            const PtString gezeigt =
                spalte.Benenne(gruppen ? 2 : 0, zeile.nummer, name,
                               m_kreis.GetZeilenBezeichnung(zeile.nummer, true, m_sprache));
            spalte.grafik = inGrafik && zeile.format & TKostLayoutSchema::Grafik ? gezeigt : PtString();
            // Replaces the whole heading, so it has to follow Benenne, whose result the chart
            // still uses.
            if (m_kreis.IsKommune())
                spalte.ueberschrift = {4, Umbrochen(name, Breite(ansicht) + ansicht.nachkomma)};
        }
    }
    SetZweitenTitel(ansichten);
    return Status::Done;
}

std::int32_t TKoAUebersichtReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t,
                                                      bool) {
    return bereich != 0 ? aktion == 0 || aktion == 3 : aktion == 1 || aktion == 4;
}

std::span<const TKostFlexReportDescr::Textspalte> TKoAUebersichtReportDescr::Textspalten() const {
    static constexpr Textspalte mitNummer[] = {{Textspalte::Nummer, 9}, {Textspalte::Bezeichnung, 24}},
                                ohne[] = {{Textspalte::Bezeichnung, 25, 17}};
    return GetShowNumbers() ? std::span<const Textspalte>(mitNummer) : ohne;
}

// The names of rows are broken into lines that fit where nothing else stands there.
bool TKoAUebersichtReportDescr::KuerztUeberschriften() const {
    return !m_kreis.IsKommune();
}

// --- lines

std::int32_t TKoAUebersichtReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = false;
    const bool nurErsterBereich = GetIniWert("Kost", "KoAUebSpezial", 0, "mirsamdi.ini");
    // The entry in the ini file is 0 by default, which shows the usual cost centres.
    m_stellen = nurErsterBereich ? Bereichsmitglieder() : GezeigteStellen();
    return static_cast<std::int32_t>(m_stellen.size());
}

void TKoAUebersichtReportDescr::BaueWeiter(std::int32_t schritt) {
    const sListInfo& stelle = m_stellen[static_cast<std::size_t>(schritt)];
    Zeile& zeile = AddStellenwerte(stelle);
    zeile.format |= TKostLayoutSchema::Grafikgruppe1;
    if (stelle.IsBereich()) zeile.format |= TKostLayoutSchema::Fett;
    CalcLine(zeile);
}

// The members of the first area, and the area as their total.
std::vector<sListInfo> TKoAUebersichtReportDescr::Bereichsmitglieder() {
    std::vector<sListInfo> mitglieder;
    const auto& alle = Stellen();
    const auto erster = std::ranges::find_if(alle, &sListInfo::IsBereich);
    // Without an area the list is empty, and the report then has no lines.
    if (erster == alle.end()) return mitglieder;
    for (const Ref<TKostStelle>& stelle : SichtbareMitglieder(erster->nummer))
        mitglieder.emplace_back().nummer = stelle->GetNummer();
    mitglieder.push_back(*erster);
    // Cleared on the copy alone; the entry in the layout keeps its flags.
    mitglieder.back().flags = 0;
    return mitglieder;
}

// --- settings

void TKoAUebersichtReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("auswertungsnummer", GetNrAW());
}

} // namespace zerna
