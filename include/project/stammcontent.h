// Containers of master data, whose ends the host knows: behind the last element GetNext hands it out again
// and answers 1, before the first one GetPrev hands that out again and answers 0.
#pragma once

#include "fwcore/tcontent.h"
#include "project/export.h"

class ZERNA_API TStammContent : public TContent {
public:
    Status GetNext(TObject*& out) override;
    Status GetPrev(TObject*& out) override;
};
