/*
 * Finds the clients that a consolidating unit takes cost centres from, and opens the project of
 * each. A client that can't be read stays in the list with a null project, so callers have to
 * check it before use.
 */
#include "toechter.h"

#include "consolidation/konsolidierung.h"
#include "fwcore/tmandant.h"
#include "project/mandanten.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

Ref<TKostProjectImp> ProjektOf(std::uint32_t nummer) {
    Ref<TMandant> mandant;
    Ref<TKostProjectImp> projekt;
    if (!OeffneProjekt(nummer, mandant, projekt).Ok())
        GetMessageQueue().Error() << NenneMandant("Der Mandant ", nummer, "Ein anderer Mandant")
                                  << " kann nicht gelesen werden. Er fehlt in der Liquiditätsvorschau.";
    return projekt;
}

} // namespace

bool Tochter::Nimmt(std::uint32_t kst) const {
    // Both ends belong to a range: 100 to 199 takes 199 but not 200. Without ranges no cost centre
    // is taken.
    return std::ranges::any_of(
        stellen, [&](const KostKonsEntry& each) { return each.VonKSt <= kst && kst <= each.BisKSt; });
}

std::vector<Tochter> LiesToechter(TKostKreis& kreis) {
    std::vector<Tochter> toechter;
    for (const auto& [nummer, stellen] : GetTochtermandanten(kreis))
        toechter.push_back({stellen, ProjektOf(nummer)});
    return toechter;
}

bool IsEigener(std::uint32_t mandant, const TKostKreis& kreis) {
    return mandant == kreis.GetProject()->GetMandant()->GetMandantNr();
}

} // namespace liquidity
} // namespace zerna
