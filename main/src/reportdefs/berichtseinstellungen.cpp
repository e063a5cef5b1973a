/*
 * Finds the numbers of cost centres and lines that the settings of reports mention, and can set
 * the mentions of one number to 0. The settings are XML texts in the properties of a KostKreis.
 * FuerAlleBerichte parses them one by one, and FuerAlleNummern searches each tree for the names in
 * the table. GetBerichtsnennungen only collects what is found, while VergissNummer changes the
 * trees and stores the new texts together.
 */
#include "reportdefs/berichtseinstellungen.h"

#include "fwcore/xmltree.h"
#include "ledgerstore/kostkreis.h"
#include "project/properties.h"
#include "reportdefs/berichtsarten.h"

inline namespace zerna {

namespace reportdefs {

namespace {

// A setting whose value is such a number has to be listed here. Otherwise its number is neither
// reported as mentioned nor reset.
constexpr std::pair<const char*, Nummernart> nummern[] = {
    {EinstellungKst, Nummernart::Stelle},          {EinstellungKstVon, Nummernart::Stelle},
    {EinstellungKostenstelle, Nummernart::Stelle}, {EinstellungKoa, Nummernart::Zeile},
    {EinstellungKostenart, Nummernart::Zeile},     {EinstellungGesamt, Nummernart::Stelle},
    {EinstellungTrendstelle, Nummernart::Stelle},  {EinstellungGrenzzeile, Nummernart::Zeile},
};

// Name and value of a setting, which may stand in an item of its own.
std::pair<PtString, QZXMLItem*> Einstellung(QZXMLItem& item) {
    // A setting is either an item with two sub-items for name and value, under one of these pairs
    // of names, or an item whose own name and text are the setting. The value is returned as a
    // pointer into the tree, so that VergissNummer can overwrite it in place.
    for (const auto& [name, wert] : {std::pair("property", "value"), {"PropertyName", "PropertyValue"}})
        if (item.SearchSubItem(name) && item.SearchSubItem(wert))
            return {item.Get(name), item.SearchSubItem(wert)};
    return {item.Name(), &item};
}

// Calls `each` with what kind of number a value is.
void FuerAlleNummern(const QZXMLItem& einstellungen, const auto& each) {
    for (const auto& item : einstellungen.Items()) {
        const auto [gelesen, wert] = Einstellung(*item);
        for (const auto& [name, art] : nummern)
            if (gelesen == name) each(art, *wert);
        // The search goes deeper after a match too, so settings may be nested at any depth.
        FuerAlleNummern(*item, each);
    }
}

// Calls `each` with the settings of each report that can be read.
void FuerAlleBerichte(const KostKreis& kreis, const auto& each) {
    for (const Ref<KostKreisProperty>& property : kreis.m_setProperties) {
        // The tree lives for one round only; `each` must not keep pointers to its items.
        QZXMLTree einstellungen;
        if (MerkmaleOf(static_cast<std::int32_t>(property->m_ulID)).einstellungen &&
            einstellungen.ReadText(property->m_strWert).Ok())
            each(*property, einstellungen);
    }
}

} // namespace

std::pair<PtString, PtString> GetEinstellung(QZXMLItem& item) {
    const auto [name, wert] = Einstellung(item);
    return {name, wert->Text()};
}

std::vector<Nennung> GetBerichtsnennungen(const KostKreis& kreis) {
    std::vector<Nennung> nennungen;
    FuerAlleBerichte(kreis, [&](const KostKreisProperty&, const QZXMLTree& einstellungen) {
        FuerAlleNummern(*einstellungen.GetRootItem(), [&](Nummernart art, const QZXMLItem& wert) {
            // A setting of 0 is listed like any other number.
            nennungen.push_back({art, static_cast<std::uint32_t>(wert.ToInt()), -1, Role::Choice});
        });
    });
    return nennungen;
}

Status VergissNummer(KostKreis& kreis, Nummernart art, std::uint32_t nummer) {
    Status written;
    // New texts are gathered here first, because the loop runs over the same set of properties
    // that PutProperty is given later.
    std::vector<std::pair<std::uint32_t, PtString>> neue;
    FuerAlleBerichte(kreis, [&](const KostKreisProperty& property, const QZXMLTree& einstellungen) {
        bool nennt = false;
        FuerAlleNummern(*einstellungen.GetRootItem(), [&](Nummernart gelesen, QZXMLItem& wert) {
            if (gelesen != art || static_cast<std::uint32_t>(wert.ToInt()) != nummer) return;
            wert.SetText("0");
            nennt = true;
        });
        // Reports that don't mention the number keep their text unchanged. The entry is added even
        // if writing fails, but then nothing is stored below.
        if (nennt) written |= einstellungen.WriteText(neue.emplace_back(property.m_ulID, "").second);
    });
    // One failed text keeps the settings of all reports as they were. Without a mention the record
    // isn't touched.
    if (neue.empty() || !written.Ok()) return written;
    return ChangeRecord(&kreis, [&] {
        for (const auto& [id, text] : neue) PutProperty(kreis, kreis.m_setProperties, id, text);
    });
}

} // namespace reportdefs

} // namespace zerna
