// What a report file says about its reports. Below its root stand
//
//     <kopf englisch="1" jahr="31.12.2025" periode="3"/>
//     <velmora-bericht>
//       <item PropertyID="17" name="Planung"><Property><simulation>2</simulation> ... </Property></item>
//     </velmora-bericht>
//     <Property ID="17"> ... </Property>      as older files have it
#pragma once

#include "fwcore/xmltree.h"

inline namespace zerna {

namespace hostitems {

class Berichtsdokument {
public:
    explicit Berichtsdokument(const QZXMLTree* datei)
        : m_wurzel(datei ? datei->GetRootItem() : nullptr)
        , m_ordner(datei ? Path(datei->GetFileName()).Folder() : Path()) {}

    // Where it lies, and where the files belong that are made for it. Empty while it is no file yet.
    const Path& Ordner() const { return m_ordner; }
    // -1 German, 0 English
    std::int32_t GetSprache() const { return Kopf("englisch").ToInt() == 1 ? 0 : -1; }
    // An attribute of its head; empty without.
    PtString Kopf(const PtString& name) const;
    // What an item is called; empty without.
    PtString Name(const PtString& propID) const;
    // The settings of an item; null without.
    const QZXMLItem* Eigenschaften(const PtString& propID) const;

private:
    const QZXMLItem* Item(const PtString& propID) const;

    const QZXMLItem* m_wurzel;
    Path m_ordner;
};

} // namespace hostitems

} // namespace zerna
