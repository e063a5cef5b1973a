// Containers of master data. An element's place is its index, so one far behind is reached as fast as the
// first. The host knows their ends: behind the last element GetNext hands it out again and answers 1, before
// the first one GetPrev hands that out again and answers 0.
#pragma once

#include "fwcore/tcontent.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TStammContent : public TContent {
public:
    Status GetNext(TObject*& out) override;
    Status GetPrev(TObject*& out) override;
    Status GetLast(TObject*& out) override;
    // GetNext goes on behind it.
    Status GetAt(TObject*& out, std::int32_t position) override;
};

} // namespace zerna
