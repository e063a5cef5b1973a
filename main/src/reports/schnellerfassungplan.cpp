#include "erfassungsart.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reports/schnellerfassung.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"

bool TKostReportSchnellerfassungPlan::IsIst() const {
    return m_art.eingabe.mitVortrag && !m_planstatistik;
}

void TKostReportSchnellerfassungPlan::RechneZellen(Zeile& zeile) {
    TKostFlexReportDescr::RechneZellen(zeile);
    for (Zeile::Zelle& zelle : zeile.Zellen())
        if (IsGleich(zelle.wert, 0) && !zelle.IsNichtBerechenbar()) zelle.status = Zeile::Zelle::OhneWert;
}

Status TKostReportSchnellerfassungPlan::Setze(std::uint32_t zeile, std::uint32_t kst, std::int32_t periode,
                                              double wert) {
    const Planwert art = IsIst()                       ? Planwert::Istmenge
                         : m_mengen || m_planstatistik ? Planwert::Menge
                                                       : Planwert::Betrag;
    return m_plan.SetPlanErfassWert(wert, art, {zeile, kst, m_wj->GetNummer() - 1, periode, m_simulation});
}

// The grid shows amounts in home currency, whichever way a row is planned.
Status TKostReportSchnellerfassungPlan::Schreibe(const Zeile& zeile, std::int32_t monat, double wert) {
    Ref<TKostZeile> reihe;
    (void)m_kreis.GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile.zeile));
    const auto art = reihe.As<TKostArt>();
    if (art && (art->GetPlaneingabeWaehrung() || art->IsProzPlanung())) {
        GetMessageQueue().Error() << "Kostenart " << zeile.zeile
                                  << " wird in Prozent oder in Fremdwährung geplant.";
        return Status::Failed;
    }
    if (!IsSumme(monat)) return Setze(zeile.zeile, zeile.kst, monat, wert);
    // The total of quantities has what the year opens with, too.
    const double vortrag = m_art.eingabe.mitVortrag ? zeile.Zellen()[0].wert : 0;
    return Setze(zeile.zeile, zeile.kst, Planzelle::Jahr, wert - vortrag);
}

Status TKostReportSchnellerfassungPlan::LeereMonat(std::uint32_t nummer, std::int32_t monat) {
    const bool jeKostenart = m_art.richtung.IsJeKostenart();
    for (const TKostLayoutSchema::sListInfo& linie : jeKostenart ? Stellen() : Reihen()) {
        const std::uint32_t zeile = jeKostenart ? nummer : linie.nummer,
                            kst = jeKostenart ? linie.nummer : nummer;
        if (!NimmtWerte(kst, monat, false) || !IsLeerbar(zeile)) continue;
        if (const Status cleared = Setze(zeile, kst, monat, 0); !cleared.Ok()) return cleared;
    }
    return Status::Done;
}

bool TKostReportSchnellerfassungPlan::IsLeerbar(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() ||
        zeile->GetType() != m_art.eingabe.reihe)
        return false;
    const auto art = zeile.As<TKostArt>();
    return m_art.richtung.auchProzente || !art || !art->IsProzPlanung();
}
