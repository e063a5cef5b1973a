// Years that have plan values only: how a year is opened for postings or closed again, and what keeps it from
// being closed or cut.
#include "project/kostkreis.h"

#include "fwcore/periode.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptquery.h"
#include "project/change.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"

#include <algorithm>

namespace {

constexpr std::int32_t dauerstapel = 100; // the posting status of recurring batches

} // namespace

Status TKostKreis::OpenPlanWJ(std::int32_t position, bool schliessen) {
    Ref<TKostWJ> wj, vorjahr;
    if (const Status found = GetKostWJ(position, wj.Out()); !found.Ok()) return found;
    (void)GetKostWJ(position - 1, vorjahr.Out());
    PtDate geschlossenBis{0};
    if (m_project) (void)m_project->GetDateGesperrt(geschlossenBis);

    if (schliessen) {
        if (wj->IsGeschlossen() || wj->IsBebucht()) return Status::Failed;
        const Status closed = wj->OpenPlanWJ(true);
        if (closed.Ok() && vorjahr) (void)SetBuMonate(vorjahr->GetEnde(), geschlossenBis);
        return closed;
    }
    Status opened;
    if (!wj->IsGeschlossen()) {
        GetMessageQueue().Error() << "Das Wirschaftsjahr in Kostkreis " << GetKostKreisNr() + 1
                                  << " war schon geöffnet.";
    } else {
        if (vorjahr) opened = vorjahr->SetAndStoreVortragUpToDate(false);
        if (opened.Ok()) opened = wj->OpenPlanWJ(false);
    }
    if (opened.Ok()) (void)SetBuMonate(wj->GetBeginn(), geschlossenBis);
    return opened;
}

Status TKostWJ::OpenPlanWJ(bool schliessen) {
    return ChangeRecord(m_record.Get(), [&] { Set(Geschlossen, schliessen); });
}

// The plan comes before the alternatives that depend on it, which go on following it.
Status TKostWJ::ResetPlanwerte(std::int32_t abMonat) {
    const std::int32_t ab = std::clamp(abMonat, 0, TKostElementWerte::Monate);
    return GetWerteContent()->Werte().ChangeAll([&](TKostWerteKSt& werte) {
        Status reset;
        for (const auto& [zeile, index] : werte.GetEintraege()) {
            if (index == Wertindex::Ist) continue;
            reset |= werte.Aendere(zeile, index, DestBuchung, [&](auto& neue) {
                for (auto& reihe : neue)
                    std::fill(reihe.begin() + ab, reihe.begin() + TKostElementWerte::Monate, 0.0);
            });
        }
        return reset;
    });
}

// Where it can't be found out there may be some.
bool TKostWJ::IsBebucht(std::int32_t von, std::int32_t bis) const {
    PtOnDemandSet<KostBuchungsStapel> stapel;
    const Status asked = PtQuery<KostBuchungsStapel>()
                             .Set(&KostBuchungsStapel::m_TopfIDWJ, TopfId())
                             .Set(&KostBuchungsStapel::m_Buchungsstatus, dauerstapel, Op::NotEqual)
                             .Run(m_record->Base(), stapel);
    if (!asked.Ok()) return true;
    for (const Ref<KostBuchungsStapel>& each : stapel) {
        TPeriode periode;
        periode.SetPeriode(each->m_Buchungsdatum, GetBeginn());
        const bool isGefragt = von == -1 || (periode.Index() >= von && periode.Index() <= bis);
        if (isGefragt && !each->m_setKostBelege.IsEmpty()) return true;
    }
    return false;
}
