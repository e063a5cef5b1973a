// Cost accounting's say in the host's job chains: its reports stand in the order of their kinds, and most
// kinds once.
#pragma once

#include "fwcore/jobkette.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TKostAuswertVerwImpl : public TAuswertVerw {
public:
    Status GetInterface(const TInterface& key, TObject*& out) override;
    TInterface GetInterfaceId() const override { return {18, 0, 33}; }
    // Failed where the chain has a job of this kind already, at `position`.
    Status CanInsert(TJobkette* kette, const TAuswertProp* job, std::int32_t& position) override;
};

} // namespace zerna
