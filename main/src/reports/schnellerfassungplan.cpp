/*
 * Shows plan values in a grid for quick entry and writes changed cells back to the plan. LiesAlle
 * notes which cells have detail plans, and RechneZellen adjusts what the base class has
 * calculated. Schreibe and LeereMonat both go through Setze, which alone picks the kind of plan
 * value and hands it to m_plan.
 */
#include "erfassungsart.h"
#include "planning/detailplanmngr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reports/schnellerfassung.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

bool TKostReportSchnellerfassungPlan::IsIst() const {
    return m_art.eingabe.mitVortrag && !m_planstatistik;
}

void TKostReportSchnellerfassungPlan::LiesAlle() {
    m_detailplaene.clear();
    const Detailplanauswahl alle{.nurDiesesJahr = true, .mitVertraegen = true};
    // Keeps only plans that belong to the simulation shown, as pairs of row and cost centre.
    for (const KostDPlanInfo& plan : TKostDetailPlanMngr(*m_wj).GetPlaene(alle))
        if (plan.Hat(m_simulation)) m_detailplaene.emplace(plan.zeile, plan.kst);
}

void TKostReportSchnellerfassungPlan::RechneZellen(Zeile& zeile) {
    TKostFlexReportDescr::RechneZellen(zeile);
    // The first cell is the opening value here, and it is blanked for cost centres that have none.
    // The base class has to fill the cells before.
    if (m_art.eingabe.mitVortrag && !HatVortrag(zeile.kst)) zeile.Zellen()[0] = {};
    for (Zeile::Zelle& zelle : zeile.Zellen())
        if (IsGleich(zelle.wert, 0) && !zelle.IsNichtBerechenbar()) zelle.status = Zeile::Zelle::OhneWert;
}

Status TKostReportSchnellerfassungPlan::Setze(std::uint32_t zeile, std::uint32_t kst, std::int32_t periode,
                                              double wert) {
    const bool inMengen = m_mengen || m_art.eingabe.mitVortrag;
    const Planwert art = IsIst() ? Planwert::Istmenge : inMengen ? Planwert::Menge : Planwert::Betrag;
    // The year is passed as its number less one, so year 1 goes in as 0.
    return m_plan.SetPlanErfassWert(wert, art, {zeile, kst, m_wj->GetNummer() - 1, periode, m_simulation});
}

Ref<TKostArt> TKostReportSchnellerfassungPlan::FindArt(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    // Null if the row isn't found or is no TKostArt. Callers test for it before they ask for its
    // way of planning.
    return zeile.As<TKostArt>();
}

// The grid shows amounts in home currency, whichever way a row is planned.
Status TKostReportSchnellerfassungPlan::Schreibe(const Zeile& zeile, std::int32_t monat, double wert) {
    const Ref<TKostArt> art = FindArt(zeile.zeile);
    if (art && (art->GetPlaneingabeWaehrung() || art->IsProzPlanung())) {
        GetMessageQueue().Error() << "Kostenart " << zeile.zeile
                                  << " wird in Prozent oder in Fremdwährung geplant.";
        return Status::Failed;
    }
    if (!IsSumme(monat)) return Setze(zeile.zeile, zeile.kst, monat, wert);
    // The total of quantities has what the year opens with, too, unless months are no parts of it.
    const bool mitVortrag = m_art.eingabe.mitVortrag && art && !art->GetKumulierungsverbotJahr();
    // With an opening value of 20, an entered total of 120 sets 100 for the year.
    const double vortrag = mitVortrag ? zeile.Zellen()[0].wert : 0;
    return Setze(zeile.zeile, zeile.kst, Planzelle::Jahr, wert - vortrag);
}

Status TKostReportSchnellerfassungPlan::LeereMonat(std::uint32_t nummer, std::int32_t monat) {
    Status cleared;
    if (m_art.richtung.IsJeKostenart()) {
        // The first failure stops further writing and is returned. What was set before it isn't
        // taken back here.
        for (const auto& stelle : Stellen())
            if (cleared.Ok() && NimmtWerte(stelle.nummer, monat, false))
                cleared = Setze(nummer, stelle.nummer, monat, 0);
        return cleared;
    }
    // Whoever clears a cost centre means its amounts, not the percentages that some rows are planned with.
    for (const auto& reihe : Reihen()) {
        if (!cleared.Ok() || reihe.attribut != m_art.eingabe.reihe) continue;
        const Ref<TKostArt> art = FindArt(reihe.nummer);
        if (art && !art->IsProzPlanung()) cleared = Setze(reihe.nummer, nummer, monat, 0);
    }
    return cleared;
}

} // namespace zerna
