/*
 * Shows the rows of a cost report against cost centres as columns, each cost centre having a group
 * of m_jeStelle columns side by side. BaueSpalten lays out the groups and resets m_mitWerten,
 * which holds one flag per cost centre. BaueWeiter adds one row per step, and RechneZellen passes
 * the calculated cells to MerkeWerte, which sets the flags. Since a later row can still bring a
 * value, columns are hidden only after the last step.
 */
#include "reports/kostenstellenuebersicht.h"

#include "project/kostkreis.h"
#include "rows/kostzeile.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using Zelle = TKostFlexReportLine::Zelle;

// Set in Zeile::merkmal by BaueWeiter and looked for by RechneZellen.
constexpr std::int32_t letztesErgebnis = 0; // mark of a line

} // namespace

Status TBABReportDescr::Init() {
    const Status begun = TUebersichtReportDescr::Init();
    // Where empty cost centres are hidden, the columns to show are known only after the last row,
    // so the whole report is built at once.
    return begun.Ok() && VerbirgtLeere() ? BaueAlle() : begun;
}

std::int32_t TBABReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t,
                                            bool gesperrt) {
    if (bereich != 0) return aktion == 1 || aktion == 4;
    return aktion == 0 || (aktion == 3 && !gesperrt);
}

// --- columns

std::size_t TBABReportDescr::MeisteAnsichten() const {
    return m_kreis.IsKStGrouping() ? 5 : 1;
}

bool TBABReportDescr::ZeigtEigeneSpalte() const {
    return !m_kreis.IsKStGrouping() && TUebersichtReportDescr::ZeigtEigeneSpalte();
}

// Those of any cost centre.
std::vector<TKostFlexReportDescr::Wertspalte>
TBABReportDescr::Gruppe(const std::vector<sSpalte>& ansichten) const {
    std::vector<Wertspalte> gruppe;
    for (const sSpalte& ansicht : ansichten) {
        Wertspalte& spalte = gruppe.emplace_back(MakeWertspalte(ansicht));
        // A copy, because the heading it comes from is replaced below.
        const auto texte = spalte.ueberschrift.zeilen;
        // BaueSpalten names the first column of a group for the chart; the others stay without a
        // name and so out of it.
        spalte.grafik = {};
        if (ansichten.size() == 1) {
            spalte.ueberschrift = {2, {}}; // what all of them show is the second title
        } else {
            // The two upper lines are left free for the name of the cost centre, which BaueSpalten
            // fills in.
            spalte.ueberschrift = {4, {"", "", texte[0], texte[1]}};
            spalte.wertname = 1;
        }
    }
    return gruppe;
}

Status TBABReportDescr::BaueSpalten() {
    const std::vector<sSpalte> ansichten = Ansichten();
    const std::vector<Wertspalte> gruppe = Gruppe(ansichten);
    SetZweitenTitel(ansichten);
    m_spalten.clear();
    m_mitWerten.assign(Stellen().size(), false);
    // Ties columns to cost centres: column i belongs to entry i / m_jeStelle of Stellen(). With
    // three columns each, column 7 belongs to entry 2. MerkeWerte and IsVerborgen rely on this, so
    // the groups must be equally wide and in the order of Stellen().
    m_jeStelle = gruppe.size();
    // Without a view there would be no first column to name below.
    if (gruppe.empty()) return Status::Done;

    // Beside their cost centres, areas would show them again.
    const bool nurBereiche = std::ranges::all_of(Stellen(), &sListInfo::IsBereich);
    m_spalten.reserve(Stellen().size() * gruppe.size());
    for (const sListInfo& stelle : Stellen()) {
        const auto erste = m_spalten.insert(m_spalten.end(), gruppe.begin(), gruppe.end());
        for (auto spalte = erste; spalte != m_spalten.end(); ++spalte) spalte->kst = stelle.nummer;
        // Numbers from Gesamt upwards are not shown in the heading.
        const PtString nummer = stelle.nummer < TKostStelleExt::Gesamt ? PtString(stelle.nummer) : PtString();
        const PtString& name =
            erste->Benenne(0, nummer, m_kreis.GetStellenBezeichnung(stelle.nummer, false, m_sprache),
                           m_kreis.GetStellenBezeichnung(stelle.nummer, true, m_sprache));
        if (nurBereiche || !stelle.IsBereich()) erste->grafik = nummer + "\n" + name;
    }

    const auto hoechstens = static_cast<std::size_t>(MerkmaleOf(m_nTyp).wertspalten);
    if (m_spalten.size() > hoechstens) {
        GetMessageQueue().Warn() << "Die Auswertung zeigt nur die ersten " << hoechstens << " von "
                                 << m_spalten.size() << " Spalten.";
        // May cut through a group: four cost centres with three columns each and a limit of 10
        // leave one column for the last. The flags keep their full number, so dividing by
        // m_jeStelle still finds the right one.
        m_spalten.resize(hoechstens);
    }
    return Status::Done;
}

std::span<const TKostFlexReportDescr::Textspalte> TBABReportDescr::Textspalten() const {
    static constexpr Textspalte ohneNummer[] = {{Textspalte::Bezeichnung, 25, 19}};
    return GetShowNumbers() ? TUebersichtReportDescr::Textspalten() : ohneNummer;
}

// A cost centre without any value, where the report hides such.
bool TBABReportDescr::IsVerborgen(std::int32_t wertspalte) const {
    // The range is checked before the division and the access. Hiding concerns the whole group:
    // with three columns each, columns 3 to 5 go together when entry 1 has no values.
    return wertspalte >= 0 && wertspalte < AnzahlWertspalten() && VerbirgtLeere() &&
           m_schritt == m_schritte && !m_mitWerten[static_cast<std::size_t>(wertspalte) / m_jeStelle];
}

void TBABReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                       std::int32_t& stil) {
    TUebersichtReportDescr::GetSpaltenFormat(col, breite, dezimalen, stil);
    // The base counts text columns as well, so they are taken off to get the value column.
    if (IsVerborgen(col - GetAnzahlTextSpalten())) breite = dezimalen = 0;
}

std::int32_t TBABReportDescr::GetGraphicCol(std::int32_t col, PtString& name) const {
    const bool gezeigt = !IsVerborgen(col - static_cast<std::int32_t>(Textspalten().size()));
    if (!gezeigt) name = {};
    return gezeigt && TUebersichtReportDescr::GetGraphicCol(col, name);
}

// --- lines

std::int32_t TBABReportDescr::BeginneZeilen() {
    // No step has this number, so without a result row no line is marked.
    m_letztesErgebnis = -1;
    const auto reihen = static_cast<std::int32_t>(Reihen().size());
    for (std::int32_t i = 0; i < reihen; ++i)
        if (Reihen()[static_cast<std::size_t>(i)].attribut == TKostZeile::Ergebnis) m_letztesErgebnis = i;
    return reihen;
}

void TBABReportDescr::BaueWeiter(std::int32_t schritt) {
    const sListInfo& reihe = Reihen()[static_cast<std::size_t>(schritt)];
    Zeile& zeile = AddReihe(reihe);
    // Has to be set before CalcLine, because the mark changes how the cells are calculated.
    if (schritt == m_letztesErgebnis) zeile.merkmal = letztesErgebnis;
    Gestalte(zeile, reihe);
    CalcLine(zeile);
    AddSeitenwechsel(reihe);
}

void TBABReportDescr::RechneZellen(Zeile& zeile) {
    // Documents leave amounts of nothing blank, but for the last result, which is what the report is about.
    const vxPrintMod druck = m_druck;
    // Calculates this one row as for the screen. The print mode is shared by the whole report and
    // is therefore put back right afterwards.
    if (zeile.merkmal == letztesErgebnis) m_druck = vxPrintMod::Screen;
    TUebersichtReportDescr::RechneZellen(zeile);
    m_druck = druck;
    MerkeWerte(zeile);
}

void TBABReportDescr::MerkeWerte(const Zeile& zeile) {
    if (!VerbirgtLeere()) return;
    const std::span<const Zelle> zellen = zeile.Zellen();
    // Flags are set here and not taken back; one value in any row or view is enough to keep the
    // cost centre visible.
    for (std::size_t i = 0; i < zellen.size(); ++i)
        if (zellen[i].ZeigtEtwas()) m_mitWerten[i / m_jeStelle] = true;
}

// --- settings

Status TBABReportDescr::ReadXMLData() {
    // With a definition already chosen nothing is read, and the status says so by failing.
    if (m_auswertung) return Status::Failed;
    NimmStandard();
    // The default stays in m_auswertung even if it is not meant for this list and the call fails.
    return m_auswertung && m_auswertung->IsBABListeRelevant() ? Status::Done : Status::Failed;
}

Status TBABReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    if (!TUebersichtReportDescr::FillReportByXML(wunsch).Ok()) NimmStandard();
    // Here any definition will do, so a default that ReadXMLData turned down is accepted too.
    return m_auswertung ? Status::Done : Status::Failed;
}

} // namespace zerna
