// The functions that a module offers in the host's navigation, task lists and job chains.
#pragma once

#include "fwcore/tobject.h"
#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

struct TWorkItem {
    enum class Typ : std::int32_t { Funktion = 0, Erfassung = 1, Auswertung = 3 };

    std::int32_t id = 0;
    PtString titel;
    PtString link; // with "$(MANDANT)" and "$(Benutzer)" where ExpandWorkItem fills them in
    PtString beschreibung;
    Typ typ = Typ::Funktion;
    bool angeboten = true; // in the navigation
    PtString gruppe;
};

class PLATFORM_API TWorkItemDictionaryItem : public TObject {
public:
    // How the host starts an item: 0 as its link says, 2 by a function of its own.
    using SpectialFunction = std::int32_t;

    // 0 for every item.
    virtual Status GetSpecialFunction(std::int32_t id, SpectialFunction& out);

    // Lent; null when unknown, and past the end.
    const TWorkItem* GetItem(std::int32_t id);
    const TWorkItem* GetItemAt(std::int32_t position);
    bool HasItem(std::int32_t id) { return GetItem(id) != nullptr; }

    // The link for the current client and user. No password travels in a link.
    static PtString ExpandWorkItem(const PtString& link);

protected:
    // Adds the items; called when the first one is asked for.
    virtual Status LoadItems() = 0;
    void AddItem(std::int32_t id, const PtString& titel, const PtString& link, const PtString& beschreibung,
                 TWorkItem::Typ typ, bool angeboten, const PtString& gruppe = {}) {
        m_items.push_back({id, titel, link, beschreibung, typ, angeboten, gruppe});
    }

private:
    const std::vector<TWorkItem>& Items();

    std::vector<TWorkItem> m_items;
    bool m_loaded = false;
};

} // namespace zerna
