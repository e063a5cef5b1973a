#include "reportdefs/berichtszeile.h"

#include "costcentres/kostenstelle.h"
#include "reportdefs/flexreport.h"
#include "utilbox/rounding.h"

#include <algorithm>

TKostFlexReportLine::TKostFlexReportLine(TKostFlexReportDescr& report)
    : TFlexReportLine(&report)
    , m_zellen(report.NeueZellen()) {}

TKostFlexReportDescr* TKostFlexReportLine::Bericht() const {
    return static_cast<TKostFlexReportDescr*>(Report());
}

bool TKostFlexReportLine::Hat(std::uint32_t bit) const {
    return (format & bit) || (IsGruppenkopf() && Bericht() && !Bericht()->IsSeiteJeGruppe());
}

std::uint32_t TKostFlexReportLine::GetNummer() const {
    if (format & 0xF000) return nummer >= TKostStelleExt::Gesamt ? 0 : nummer;
    constexpr std::uint32_t letzteAchtStellen = 100'000'000; // rows of other kinds add to them
    return seite & OhneWerte ? 0 : nummer % letzteAchtStellen;
}

std::int32_t TKostFlexReportLine::IsHide() {
    const TKostFlexReportDescr* const bericht = Bericht();
    if (!bericht) return 0;
    if (IsGruppenkopf()) return bericht->IsSeiteJeGruppe(); // it is the second title then
    const bool gefaltet = (format & Mitglied) && (format & Kopf);
    if (gefaltet && bericht->GetPrintMod() != vxPrintMod::Screen) return 1;
    if (nummer == 0 || seite || (format & Immer) || !bericht->IsNoemptyLines()) return 0;
    return std::ranges::all_of(Zellen(),
                               [](const Zelle& zelle) { return !zelle.HasWert() || IsNull(zelle.wert); });
}

std::int32_t TKostFlexReportLine::IsChangePage() {
    if (nummer) return 0;
    return (format & TKostLayoutSchema::Seitenvorschub) ||
           (Bericht() && Bericht()->IsSeiteJeGruppe() && !(seite & OhneWerte));
}

Status TKostFlexReportLine::GetWert(std::int32_t col, PtString& text) {
    text = {};
    TKostFlexReportDescr* const bericht = Bericht();
    const std::int32_t texte = bericht ? bericht->GetAnzahlTextSpalten() : 0;
    if (col < 0 || col >= texte) return Status::Failed;
    const bool nummernspalte = texte == 2 && col == 0 && !IsNoSplit();
    if (!nummernspalte)
        text = bezeichnung;
    else if (const std::uint32_t nr = GetNummer())
        text = nr;
    return Status::Done;
}

const TKostFlexReportLine::Zelle* TKostFlexReportLine::Wertzelle(std::int32_t col) const {
    TKostFlexReportDescr* const bericht = Bericht();
    if (!bericht) return nullptr;
    const auto spalte = static_cast<std::size_t>(col - bericht->GetAnzahlTextSpalten());
    return spalte < m_zellen.size() ? &m_zellen[spalte] : nullptr;
}

Status TKostFlexReportLine::GetWert(std::int32_t col, double& wert, std::int32_t& status) {
    const Zelle* const zelle = Wertzelle(col);
    if (!zelle) return Status::Failed;
    wert = zelle->wert;
    status = zelle->status;
    return Status::Done;
}
