// Each kind of detail plan has its class here.
#include "planning/artikelplan.h"
#include "planning/detailplanmngr.h"

namespace {

Ref<TKostDetailPlan> Make(Detailplanart art, TKostWJ& wj, const TKostDetailPlan::Ort& ort) {
    switch (art) {
    case Detailplanart::Umsatz:
        return MakeRef<TKostDetailUmsatz>(wj, ort);
    case Detailplanart::Kosten:
        return MakeRef<TKostDetailKosten>(wj, ort);
    default:
        return {};
    }
}

} // namespace

Status TKostDetailPlanMngr::CreateDetailPlan(TKostDetailPlan*& out, Detailplanart art, TKostWJ& wj,
                                             const TKostDetailPlan::Ort& ort, bool nurEigene) {
    Ref<TKostDetailPlan> plan = Make(art, wj, ort);
    const Status read = plan ? plan->Init(nurEigene) : Status(Status::Failed);
    out = read.Ok() ? plan.Release() : nullptr;
    return read;
}

void TKostDetailPlanMngr::CopyFromVorjahr(TKostDetailPlan& plan, const TKostDetailPlan& vorjahr,
                                          const Vorjahresuebernahme& wie) {
    if (auto* const artikel = dynamic_cast<TKostDetailArtikelplan*>(&plan))
        artikel->CopyFromVorjahr(dynamic_cast<const TKostDetailArtikelplan&>(vorjahr), wie.mengen, wie.preise,
                                 wie.mitKommentaren);
}
