#include "berichtsdokument.h"

using namespace hostitems;

PtString Berichtsdokument::Kopf(const PtString& name) const {
    const QZXMLItem* const kopf = m_wurzel ? m_wurzel->SearchSubItem("kopf") : nullptr;
    return kopf ? kopf->GetParam(name) : PtString();
}

const QZXMLItem* Berichtsdokument::Eigenschaften(const PtString& propID) const {
    if (!m_wurzel) return nullptr;
    const QZXMLItem* const bericht = m_wurzel->SearchSubItem("velmora-bericht");
    const QZXMLItem* const item =
        bericht ? bericht->QuerySubItemByParam("item", "PropertyID", propID) : nullptr;
    const QZXMLItem* const eigenschaften = item ? item->SearchSubItem("Property") : nullptr;
    return eigenschaften ? eigenschaften : m_wurzel->QuerySubItemByParam("Property", "ID", propID);
}
