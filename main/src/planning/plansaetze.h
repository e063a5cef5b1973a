// The records of detail plans: where they lie and how they are numbered.
#pragma once

#include "ledgerstore/kostdetailplanung.h"
#include "objectdb/ptquery.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

#include <algorithm>

inline namespace zerna {

namespace planning {

constexpr std::uint32_t Alternativen = 32;           // with the plan itself
constexpr std::uint32_t JeAlternative = 100'000'000; // numbers of items; 0 is the plan itself
// Of the flags of the plan itself: changes wait to be taken over, and so do those of a plan that was before.
constexpr std::uint32_t NichtUebernommen = 0x10, SchonUebernommen = 0x20;

// Its values have been written, though changes may wait.
inline bool HatGeplant(std::uint32_t flags) {
    return !(flags & NichtUebernommen) || flags & SchonUebernommen;
}

// Plans of kinds that run on list the fiscal years that they have planned: their begin and partition. Older
// ones say no more than the first one. Those before the year that a plan was taken over from last are marked:
// they stay as they are, and go with it.
constexpr std::uint16_t FrueherGeplant = 1;
inline KostDetailwert AlsGeplant(const TKostWJ& wj) {
    return {.m_dateDatum = wj.GetBeginn().Monat(), .m_dWert = static_cast<double>(wj.TopfId())};
}
inline bool HatGeplantIn(const TKostWJ& wj, const std::vector<KostDetailwert>& jahre) {
    if (jahre.empty()) return true;
    if (jahre.front().m_dWert == 0) return wj.GetEnde() >= jahre.front().m_dateDatum;
    return std::ranges::any_of(jahre, [&](const KostDetailwert& jahr) {
        return jahr.m_dWert == AlsGeplant(wj).m_dWert && jahr.m_wArt != FrueherGeplant;
    });
}
inline std::vector<KostDetailwert> OhneMarken(std::vector<KostDetailwert> jahre) {
    for (KostDetailwert& jahr : jahre) jahr.m_wArt = 0;
    return jahre;
}

// Kinds that run on lie in the unit's partition, the others in those of their years.
inline std::vector<std::uint32_t> Plantoepfe(TKostKreis& kreis) {
    std::vector<std::uint32_t> toepfe{kreis.TopfId()};
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) toepfe.push_back(wj->TopfId());
    return toepfe;
}

inline PtQuery<KostDetailplanung> Plansaetze(const std::vector<std::uint32_t>& toepfe) {
    return PtQuery<KostDetailplanung>().Among(&KostDetailplanung::m_TopfWj, toepfe);
}

// Those of a row at a cost centre.
inline PtQuery<KostDetailplanung> Plansaetze(const std::vector<std::uint32_t>& toepfe, std::uint32_t zeile,
                                             std::uint32_t kst) {
    return Plansaetze(toepfe)
        .Set(&KostDetailplanung::m_ulKoANummer, zeile)
        .Set(&KostDetailplanung::m_ulKStNummer, kst);
}

inline PtQuery<KostDetailplanung>& InAlternative(PtQuery<KostDetailplanung>& saetze,
                                                 std::int32_t alternative) {
    const std::uint32_t ab = static_cast<std::uint32_t>(alternative) * JeAlternative;
    return saetze.Set(&KostDetailplanung::m_ulNummer, ab, Op::GreaterEqual)
        .Set(&KostDetailplanung::m_ulNummer, ab + JeAlternative, Op::Less);
}

// The records of plans themselves, in all alternatives.
inline PtQuery<KostDetailplanung>& NurKoepfe(PtQuery<KostDetailplanung>& saetze) {
    std::vector<std::uint32_t> koepfe;
    for (std::uint32_t alternative = 0; alternative < Alternativen; ++alternative)
        koepfe.push_back(alternative * JeAlternative);
    return saetze.Among(&KostDetailplanung::m_ulNummer, koepfe);
}

// Whether there is any of them.
inline bool Gibt(TKostKreis& kreis, PtQuery<KostDetailplanung> saetze) {
    PtOnDemandSet<KostDetailplanung> erster;
    (void)saetze.First(1).Run(*kreis.GetMandantBase(), erster);
    return !erster.IsEmpty();
}

inline Status LoeschePlansatz(KostDetailplanung& satz) {
    const RecordLock lock(&satz);
    return lock.Result().Ok() ? satz.Delete() : lock.Result();
}

} // namespace planning

} // namespace zerna
