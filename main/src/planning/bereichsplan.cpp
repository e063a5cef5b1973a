// The plan of an area: entered in memory like that of a cost centre, then handed down to those in it.
#include "planning/infoplan.h"

#include "costcentres/kostenstelle.h"
#include "planeingabe.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/wertart.h"
#include "values/wertecontent.h"

using namespace planning;

bool TKostInfoPlan::IsBereich(std::uint32_t kst) const {
    Ref<TKostStelle> stelle;
    return kst && m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() && stelle->IsBereich();
}

Status TKostInfoPlan::SetCacheOnly(bool an) {
    if (!an)
        m_entwuerfe.reset();
    else if (!m_entwuerfe)
        m_entwuerfe.emplace();
    return Status::Done;
}

// It begins with what the cost centres have. Percentages of another row and foreign currencies are planned
// for single ones.
TKostInfoPlan::Block* TKostInfoPlan::FindEntwurf(const Planzelle& zelle) {
    if (!m_entwuerfe || !IsBereich(zelle.kst)) return nullptr;
    const Plan plan{zelle.zeile, zelle.kst, static_cast<std::uint32_t>(zelle.jahr),
                    static_cast<std::uint32_t>(zelle.alternative)};
    if (const auto known = m_entwuerfe->find(plan); known != m_entwuerfe->end()) return &known->second;
    const Planreihe reihe(m_kreis, zelle);
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr);
    if (!wj || !reihe.kostenart || reihe.prozentual || reihe.inWaehrung) return nullptr;
    Wertfrage frage;
    frage.wertart = Wertart::Plan;
    frage.alternative = zelle.alternative;
    Ref<TKostErgebnis> werte;
    if (wj->GetWerteContent()->GetErgebnisWerte(werte.Out(), zelle.zeile, zelle.kst, frage) < 0)
        return nullptr;
    Block& entwurf = (*m_entwuerfe)[plan];
    if (werte && werte->HasWerte()) entwurf = *werte->Werte();
    return &entwurf;
}
