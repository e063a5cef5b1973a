/*
 * Answers for one line of a report what its cells show and whether it appears at all. A line keeps
 * its number, format bits and one cell per value column; names are asked of the report's cost data
 * on reading unless the line has its own. Callers count columns with the text columns first, and
 * Wertzelle turns such a column into a cell. Bericht() can be null, so what needs the report tests
 * it first and otherwise answers with nothing.
 */
#include "reportdefs/berichtszeile.h"

#include "costcentres/kostenstelle.h"
#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

TKostFlexReportLine::TKostFlexReportLine(TKostFlexReportDescr& report)
    : TFlexReportLine(&report)
    , m_zellen(static_cast<std::size_t>(report.AnzahlWertspalten())) {}

TKostFlexReportDescr* TKostFlexReportLine::Bericht() const {
    return static_cast<TKostFlexReportDescr*>(Report());
}

bool TKostFlexReportLine::Hat(std::uint32_t bit) const {
    // The head of a group has whatever bit is asked for, unless each group has its own page.
    return (format & bit) || (IsGruppenkopf() && Bericht() && !Bericht()->IsSeiteJeGruppe());
}

std::uint32_t TKostFlexReportLine::GetNummer() const {
    if (seite & OhneNummer) return 0;
    // Numbers from Gesamt upwards are not shown.
    if (IsStelle()) return nummer >= TKostStelleExt::Gesamt ? 0 : nummer;
    constexpr std::uint32_t letzteAchtStellen = 100'000'000; // rows of other kinds add to them
    // 300'004'711 gives 4'711.
    return nummer % letzteAchtStellen;
}

// Hundreds of thousands of lines show the same few names, so they are looked up when somebody reads them.
PtString TKostFlexReportLine::NameImKreis(bool kurz) const {
    const TKostFlexReportDescr* const bericht = Bericht();
    if (!bericht) return {};
    if (IsStelle()) return bericht->m_kreis.GetStellenBezeichnung(nummer, kurz, bericht->m_sprache);
    return IsReihe() ? bericht->m_kreis.GetZeilenBezeichnung(nummer, kurz, bericht->m_sprache) : PtString();
}

PtString TKostFlexReportLine::GetBezeichnung() const {
    return bezeichnung.IsEmpty() ? NameImKreis(false) : bezeichnung;
}

PtString TKostFlexReportLine::GetKStVerantw() const {
    Ref<TKostStelle> stelle;
    if (Bericht() && IsStelle())
        (void)Bericht()->m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer));
    return stelle ? stelle->GetVerantwortlicher() : PtString();
}

std::int32_t TKostFlexReportLine::IsHide() {
    const TKostFlexReportDescr* const bericht = Bericht();
    if (!bericht) return 0;
    if (IsGruppenkopf()) return bericht->IsSeiteJeGruppe(); // it is the second title then
    if (seite & Verborgen) return 1;
    const bool gefaltet = (format & Mitglied) && (format & Kopf);
    const bool gedruckt = bericht->GetPrintMod() != vxPrintMod::Screen;
    if (gefaltet && gedruckt) return 1;
    // Such a line appears in print alone, even without values.
    if (nummer == 0 && seite & NurGedruckt) return !gedruckt;
    // Lines without a number, with a mark in seite or with Immer are not dropped for being empty;
    // the rest show unless the report leaves out empty lines and no cell has anything to show.
    if (nummer == 0 || seite || (format & Immer) || !bericht->IsNoemptyLines()) return 0;
    return !HatWerte();
}

bool TKostFlexReportLine::HatWerte() const {
    return std::ranges::any_of(Zellen(), &Zelle::ZeigtEtwas);
}

std::int32_t TKostFlexReportLine::IsChangePage() {
    // Only lines without a number can change the page.
    if (nummer) return 0;
    return (format & TKostLayoutSchema::Seitenvorschub) ||
           (Bericht() && Bericht()->IsSeiteJeGruppe() && !(seite & OhneNummer));
}

Status TKostFlexReportLine::GetWert(std::int32_t col, PtString& text) {
    using Textspalte = TKostFlexReportDescr::Textspalte;
    text = {};
    const TKostFlexReportDescr* const bericht = Bericht();
    const auto spalten = bericht ? bericht->Textspalten() : std::span<const Textspalte>();
    if (col < 0 || col >= std::ssize(spalten)) return Status::Failed;
    // A line that is not split gives its name whatever the column. In the others a number of 0
    // leaves the text empty.
    switch (IsNoSplit() ? Textspalte::Bezeichnung : spalten[static_cast<std::size_t>(col)].inhalt) {
    case Textspalte::Nummer:
        if (const std::uint32_t nr = GetNummer()) text = nr;
        break;
    case Textspalte::Bezeichnung:
        text = GetBezeichnung();
        break;
    case Textspalte::Verantwortlicher:
        text = GetKStVerantw();
        break;
    }
    return Status::Done;
}

std::int32_t TKostFlexReportLine::GetColorSpalte(std::int32_t col) const {
    const Zelle* const zelle = Wertzelle(col);
    return zelle ? static_cast<std::int32_t>(static_cast<std::uint32_t>(zelle->status) & Zelle::Farbe) : 0;
}

bool TKostFlexReportLine::IsWithComment(std::int32_t col) const {
    const Zelle* const zelle = Wertzelle(col);
    return zelle && zelle->kommentar;
}

const TKostFlexReportLine::Zelle* TKostFlexReportLine::Wertzelle(std::int32_t col) const {
    TKostFlexReportDescr* const bericht = Bericht();
    if (!bericht) return nullptr;
    // With two text columns, column 2 is cell 0. Column 1 gives -1, which wraps to a huge size_t,
    // so the one comparison refuses columns on either side.
    const auto spalte = static_cast<std::size_t>(col - bericht->GetAnzahlTextSpalten());
    return spalte < m_zellen.size() ? &m_zellen[spalte] : nullptr;
}

Status TKostFlexReportLine::GetWert(std::int32_t col, double& wert, std::int32_t& status) {
    const Zelle* const zelle = Wertzelle(col);
    // wert and status keep what the caller put there when the column has no cell.
    if (!zelle) return Status::Failed;
    wert = zelle->wert;
    status = zelle->status;
    return Status::Done;
}

} // namespace zerna
