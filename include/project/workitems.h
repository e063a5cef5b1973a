// The functions that cost accounting offers in the host's navigation, task lists and job chains. The host
// starts them by their links.
#pragma once

#include "fwcore/workitems.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TWorkItemDictionaryItem18 : public TWorkItemDictionaryItem {
public:
    Status GetSpecialFunction(std::int32_t id, SpectialFunction& out) override;

protected:
    Status LoadItems() override;
};

} // namespace zerna
