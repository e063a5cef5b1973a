#include "toechter.h"

#include "consolidation/konsolidierung.h"
#include "fwcore/qzmanager.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

Ref<TKostProjectImp> ProjektOf(std::uint32_t nummer) {
    constexpr std::int32_t kostenrechnung = 18;
    QZManager* const manager = GetCurrentQZManager();
    Ref<TMandant> mandant;
    Ref<TKostProjectImp> projekt;
    if (manager && manager->GetMandant(nummer, mandant.Out()).Ok())
        (void)mandant->GetProject(kostenrechnung, projekt.Out());
    if (!projekt)
        GetMessageQueue().Error() << "Der Mandant " << nummer
                                  << " kann nicht gelesen werden. Er fehlt in der Liquiditätsvorschau.";
    return projekt;
}

} // namespace

bool Tochter::Nimmt(std::uint32_t kst) const {
    return std::ranges::any_of(
        stellen, [&](const KostKonsEntry& each) { return each.VonKSt <= kst && kst <= each.BisKSt; });
}

std::vector<Tochter> LiesToechter(const TKostKreis& kreis) {
    std::vector<Tochter> toechter;
    for (const Ref<KostKonsMandant>& mandant : GetTochtermandanten(kreis))
        toechter.push_back({mandant->m_setEntries, ProjektOf(mandant->m_ulNummer)});
    return toechter;
}

} // namespace liquidity
} // namespace zerna
