// The functions that cost accounting offers in the host's navigation, task lists and job chains: none yet.
#pragma once

#include "fwcore/workitems.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TWorkItemDictionaryItem18 : public TWorkItemDictionaryItem {
protected:
    Status LoadItems() override { return Status::Done; }
};

} // namespace zerna
