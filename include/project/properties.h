// Numbered texts that a project or a unit owns, such as the settings of its reports. Should a number occur
// twice, the first counts.
#pragma once

#include "ledgerstore/kostproperty.h"
#include "project/change.h"
#include "utilbox/messagequeue.h"

#include <set>

inline namespace zerna {

// Null when there is none.
template<class P> Ref<P> FindProperty(const PtOwnedSet<P>& properties, std::uint32_t id) {
    for (const Ref<P>& property : properties)
        if (property->m_ulID == id) return property;
    return nullptr;
}

// Stored with the owner.
template<class P>
void PutProperty(PtObject& owner, PtOwnedSet<P>& properties, std::uint32_t id, const PtString& wert) {
    Ref<P> property = FindProperty(properties, id);
    if (!property) {
        property = MakeRef<P>(owner.Base());
        property->m_ulID = id;
        properties.Append(*property);
    }
    property->m_strWert = wert;
}

// Finds numbers that occur more than once, and deletes all but the first where asked to. Tells of each unless
// `leise`.
template<class P>
Status ReOrgProperties(PtObject* owner, PtOwnedSet<P>& properties, bool loeschen, bool leise) {
    const auto tell = [&](const P& property, const char* what) {
        if (!leise)
            GetMessageQueue().Error()
                << "Doppelter Eintrag " << property.Class().name << " ID " << property.m_ulID << what;
    };
    return ChangeRecord(owner, [&] {
        std::vector<Ref<P>> doppelte;
        std::set<std::uint32_t> ids;
        for (const Ref<P>& property : properties)
            if (!ids.insert(property->m_ulID).second) doppelte.push_back(property);
        for (const Ref<P>& property : doppelte) {
            tell(*property, " gefunden!");
            if (!loeschen) continue;
            const RecordLock lock(property.Get());
            if (!lock.Result().Ok()) continue;
            const bool deleted = property->Delete().Ok();
            tell(*property, deleted ? " wurde erfolgreich gelöscht." : " konnte nicht gelöscht werden!");
        }
    });
}

} // namespace zerna
