// Each kind of detail plan has its class here.
#include "planning/artikelplan.h"
#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "planning/personalplan.h"
#include "planning/projektplan.h"

inline namespace zerna {

namespace {

Ref<TKostDetailPlan> Make(Detailplanart art, TKostWJ& wj, const TKostDetailPlan::Ort& ort) {
    switch (art) {
    case Detailplanart::Umsatz:
        return MakeRef<TKostDetailUmsatz>(wj, ort);
    case Detailplanart::Investition:
        return MakeRef<TKostDetailInvestPlng>(wj, ort);
    // Both kinds share one class, which is therefore given the kind as well.
    case Detailplanart::Finanzierung:
    case Detailplanart::Darlehen:
        return MakeRef<TKostDetailFinanzPlng>(art, wj, ort);
    case Detailplanart::Personal:
        return MakeRef<TKostDetailPersPlng>(wj, ort);
    case Detailplanart::Kosten:
        return MakeRef<TKostDetailKosten>(wj, ort);
    case Detailplanart::Kundenprojekt:
        return MakeRef<TKostDetailProjektPlng>(wj, ort);
    // An unknown kind gives an empty reference, which CreateDetailPlan turns into Failed.
    default:
        return {};
    }
}

} // namespace

Status TKostDetailPlanMngr::CreateDetailPlan(TKostDetailPlan*& out, Detailplanart art, TKostWJ& wj,
                                             const TKostDetailPlan::Ort& ort, bool nurEigene, Leser leser) {
    Ref<TKostDetailPlan> plan = Make(art, wj, ort);
    // Init runs before the plan is handed out, so the caller gets a plan that has been read and
    // whose rights are checked.
    const Status read = plan ? plan->Init(nurEigene, leser) : Status(Status::Failed);
    // On success Release passes the reference to the caller, who must give it back. On failure out
    // is null and the plan goes with its Ref.
    out = read.Ok() ? plan.Release() : nullptr;
    return read;
}

} // namespace zerna
