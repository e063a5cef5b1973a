/*
 * Ties units, their settings and years to stored class names, and finds a unit's model by its
 * number.
 */
#include "ledgerstore/kostkreis.h"

#include "objectdb/ptallset.h"

inline namespace zerna {

const StoredClass<KostKreis> kostKreis("KostKreis");
const StoredClass<KostKreisProperty> kostKreisProperty("KostKreisProperty");
const StoredClass<KostWj> kostWj("KostWj");

Status LedgerstoreStDbTools::Getm_odModell(PtBase& kanzlei, const KostKreis& kreis, Ref<KostKreis>& out) {
    out.Clear();
    // Client units have m_ulIsModell 0 too, so 0 must not be searched.
    if (!kreis.m_ulModell) return Status::NotFound;
    PtAllSet<KostKreis> kreise(kanzlei);
    const Status sorted = kreise.SortByIndex("ModellIndex");
    return sorted.Ok() ? kreise.Search(out.Out(), kreis.m_ulModell) : sorted;
}

} // namespace zerna
