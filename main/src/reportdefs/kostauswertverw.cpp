#include "reportdefs/kostauswertverw.h"

inline namespace zerna {

Status TKostAuswertVerwImpl::GetInterface(const TInterface& key, TObject*& out) {
    if (key != GetInterfaceId()) return TAuswertVerw::GetInterface(key, out);
    out = Ref<TObject>::Hold(this).Release();
    return Status::Done;
}

// Chains that users arranged otherwise keep their order: a job goes behind those of smaller kinds that the
// chain begins with.
Status TKostAuswertVerwImpl::CanInsert(TJobkette* kette, const TAuswertProp* job, std::int32_t& position) {
    constexpr std::int32_t ersteArt = 1, beliebigOft = 6; // kinds of others go to the end
    const std::int32_t art = job->jobArt;
    if (art < ersteArt || art > beliebigOft) return TAuswertVerw::CanInsert(kette, job, position);
    Ref<TAuswertProp> anderer;
    position = 1;
    Status gelesen = kette->Get(anderer.Out(), position);
    while (gelesen.Ok() && anderer->jobArt >= ersteArt && anderer->jobArt < art)
        gelesen = kette->Get(anderer.Out(), ++position);
    if (!gelesen.Ok()) return gelesen.IsEnd() ? Status(Status::Done) : gelesen;
    return anderer->jobArt == art && art != beliebigOft ? Status::Failed : Status::Done;
}

bool KostListeProp::UseSelektion(std::int32_t) const {
    return true;
}

} // namespace zerna
