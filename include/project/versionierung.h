// The steps that bring the cost accounting in a database up to the program's version. None was needed yet.
#pragma once

#include "fwcore/versionierung.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TKostDbVersionierung : public TProjektDbVersionierung {
public:
    TKostDbVersionierung()
        : TProjektDbVersionierung(18) {}

protected:
    void BuildUpVersionierungen() override {}
    Status OnVersionierung(PtBase&, std::int32_t) override { return Status::Done; }
};

} // namespace zerna
