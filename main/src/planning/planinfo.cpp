/*
 * Answers how rows are tied together by detailed planning: from a following row to its main row,
 * from a row to the one that follows it, and whether a row has a detailed plan at all. The first
 * two look the row up by number, and a missing one counts as not planned in detail.
 */
#include "planinfo.h"

#include "plansaetze.h"

inline namespace zerna {

using namespace planning;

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

std::uint32_t FolgezeileOf(TKostKreis& kreis, Detailplanart art, std::uint32_t zeile,
                           std::uint32_t fruehere) {
    const Planinfo info = InfoOf(kreis, zeile);
    return info.IsDetail(art) ? info.abhaengige : fruehere;
}

// A plan may be there though the row doesn't say so.
bool TKostKreis::HasDetailplanung(const TKostZeile& zeile) {
    const auto* const art = zeile.IsKostenart() ? dynamic_cast<const TKostArt*>(&zeile) : nullptr;
    // The stored plans are searched only if the row itself names no detailed plan.
    return art &&
           (Planinfo::Of(*art).planart == TKostArt::Detailplan ||
            Gibt(*this,
                 Plansaetze(Plantoepfe(*this)).Set(&KostDetailplanung::m_ulKoANummer, art->GetNummer())));
}

} // namespace zerna
