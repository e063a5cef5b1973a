/*
 * Looks up heads, names and settings in the XML tree of a report file without changing it. Without
 * a file, or where an element is missing, the answer is null or an empty text, so callers need no
 * checks of their own beforehand.
 */
#include "berichtsdokument.h"

inline namespace zerna {

using namespace hostitems;

PtString Berichtsdokument::Kopf(const PtString& name) const {
    const QZXMLItem* const kopf = m_wurzel ? m_wurzel->SearchSubItem("kopf") : nullptr;
    return kopf ? kopf->GetParam(name) : PtString();
}

const QZXMLItem* Berichtsdokument::Item(const PtString& propID) const {
    const QZXMLItem* const bericht = m_wurzel ? m_wurzel->SearchSubItem("velmora-bericht") : nullptr;
    return bericht ? bericht->QuerySubItemByParam("item", "PropertyID", propID) : nullptr;
}

PtString Berichtsdokument::Name(const PtString& propID) const {
    const QZXMLItem* const item = Item(propID);
    return item ? item->GetParam("name") : PtString();
}

const QZXMLItem* Berichtsdokument::Eigenschaften(const PtString& propID) const {
    if (!m_wurzel || propID.IsEmpty()) return nullptr; // what has no id is not meant
    const QZXMLItem* const item = Item(propID);
    const QZXMLItem* const eigenschaften = item ? item->SearchSubItem("Property") : nullptr;
    // Settings inside the item win; the older place below the root counts where the item or its
    // Property is missing.
    return eigenschaften ? eigenschaften : m_wurzel->QuerySubItemByParam("Property", "ID", propID);
}

} // namespace zerna
