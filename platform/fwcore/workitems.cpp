/*
 * Looks up a module's work items by id or position, calling the module's LoadItems on first use,
 * and fills the placeholders of their links.
 */
#include "fwcore/workitems.h"

#include "fwcore/qzmanager.h"
#include "userguard/userguard.h"

#include <algorithm>

inline namespace zerna {

Status TWorkItemDictionaryItem::GetSpecialFunction(std::int32_t, SpectialFunction& out) {
    out = 0;
    return Status::Done;
}

const std::vector<TWorkItem>& TWorkItemDictionaryItem::Items() {
    if (!m_loaded) m_loaded = LoadItems().Ok();
    return m_items;
}

// With the same id twice, the item added first is found. The pointer leads into the vector and
// lasts until another item is added.
const TWorkItem* TWorkItemDictionaryItem::GetItem(std::int32_t id) {
    const auto& items = Items();
    const auto item =
        std::find_if(items.begin(), items.end(), [&](const TWorkItem& each) { return each.id == id; });
    return item == items.end() ? nullptr : &*item;
}

const TWorkItem* TWorkItemDictionaryItem::GetItemAt(std::int32_t position) {
    const auto& items = Items();
    // The range is checked before the cast, which would turn a negative position into a huge
    // index.
    return position >= 0 && position < std::ssize(items) ? &items[static_cast<std::size_t>(position)]
                                                         : nullptr;
}

PtString TWorkItemDictionaryItem::ExpandWorkItem(const PtString& link) {
    const QZManager* manager = GetCurrentQZManager();
    PtString expanded = link;
    // Without a manager both placeholders are replaced by nothing, so none is left standing in the
    // link.
    expanded.Replace("$(MANDANT)", manager ? PtString(manager->GetCurrentMandantNr()) : PtString());
    expanded.Replace("$(Benutzer)", manager ? QrvAskUserName(manager->Base()) : PtString());
    expanded.Replace("$(PW)", "");
    return expanded;
}

} // namespace zerna
