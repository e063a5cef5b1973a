// The steps that bring the cost accounting in a database up to the program's version. Each database converts
// what lies in it: a client's its project, units and scorecards, the accounting firm's its models. A step
// that runs again changes nothing that is converted already.
#pragma once

#include "fwcore/versionierung.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TKostDbVersionierung : public TProjektDbVersionierung {
public:
    TKostDbVersionierung()
        : TProjektDbVersionierung(18) {}

protected:
    void BuildUpVersionierungen() override;
    // A failed step does not stop the later ones.
    Status OnVersionierung(PtBase& base, std::int32_t version) override;
};

} // namespace zerna
