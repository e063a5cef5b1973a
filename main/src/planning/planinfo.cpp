#include "planinfo.h"

#include "project/kostwj.h"
#include "project/tkostprojectimp.h"

namespace {

Planinfo InfoOf(TKostKreis& kreis, std::uint32_t nummer) {
    const Ref<TKostArt> zeile = FindeKostenart(kreis, nummer);
    return zeile ? Planinfo::Of(*zeile) : Planinfo();
}

} // namespace

TKostDetailPlan::Ort AufHauptzeile(Detailplanart art, TKostWJ& wj, TKostDetailPlan::Ort ort) {
    const Planinfo info = InfoOf(*wj.GetKreis(), ort.zeile);
    if (info.IsDetail(art) && info.basis) ort.zeile = info.basis;
    return ort;
}

std::uint32_t FolgezeileOf(const TKostDetailPlan& plan) {
    const Planinfo info = InfoOf(plan.GetKreis(), plan.GetOrt().zeile);
    return info.IsDetail(plan.GetArt()) ? info.abhaengige : 0;
}

Status SetzeFolgezeile(const TKostDetailPlan& plan, std::uint32_t bisherige, std::uint32_t nummer) {
    if (nummer == bisherige) return Status::Done;
    TKostKreis& kreis = plan.GetKreis();
    const std::uint32_t eigene = plan.GetOrt().zeile;
    const Planinfo folgend{TKostArt::Detailplan, static_cast<std::int32_t>(plan.GetArt()), eigene, 0};
    const Planinfo entlassen = folgend.OhneDetailplan();
    const Ref<TKostArt> neue = FindeKostenart(kreis, nummer);
    const Planinfo info = neue ? Planinfo::Of(*neue) : Planinfo();
    const bool isFrei = info.planart == TKostArt::OhneBasis ||
                        (info.planart == entlassen.planart && info.basis == entlassen.basis);
    if (nummer && (!neue || nummer == eigene || !isFrei)) return Status::Failed;

    JointUnitOfWork unit = kreis.GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status changed;
    if (const Ref<TKostArt> alte = FindeKostenart(kreis, bisherige)) changed |= entlassen.Speichere(*alte);
    if (neue) changed |= folgend.Speichere(*neue);
    if (const Ref<TKostArt> zeile = FindeKostenart(kreis, eigene))
        changed |= Planinfo{TKostArt::Detailplan, folgend.detail, 0, nummer}.Speichere(*zeile);
    return changed.Ok() ? unit.Commit() : changed;
}
