#include "toechter.h"

#include "fwcore/qzmanager.h"
#include "objectdb/ptquery.h"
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

Status LiesToechter(std::vector<Tochter>& out, TKostKreis& kreis) {
    out.clear();
    if (!kreis.IsKonsolidiert()) return Status::Done;
    PtOnDemandSet<KostKonsMandant> mandanten;
    const Status read = PtQuery<KostKonsMandant>()
                            .Set(&KostKonsMandant::m_TopfKK, kreis.TopfId())
                            .Set(&KostKonsMandant::m_ulNummer, 0, Op::Greater)
                            .SortBy(&KostKonsMandant::m_ulNummer)
                            .Run(*kreis.GetMandantBase(), mandanten);
    for (const Ref<KostKonsMandant>& mandant : mandanten)
        out.push_back({mandant->m_ulNummer, mandant->m_setEntries, ProjektOf(mandant->m_ulNummer)});
    return read;
}

} // namespace liquidity
} // namespace zerna
