#include "reportdefs/berichtseinstellungen.h"

#include "fwcore/xmltree.h"
#include "ledgerstore/kostkreis.h"
#include "reportdefs/berichtsarten.h"

inline namespace zerna {

namespace reportdefs {

namespace {

constexpr std::pair<const char*, Nummernart> nummern[] = {
    {EinstellungKst, Nummernart::Stelle},          {EinstellungKstVon, Nummernart::Stelle},
    {EinstellungKostenstelle, Nummernart::Stelle}, {EinstellungKoa, Nummernart::Zeile},
    {EinstellungKostenart, Nummernart::Zeile},     {EinstellungGesamt, Nummernart::Stelle},
    {EinstellungTrendstelle, Nummernart::Stelle},  {EinstellungGrenzzeile, Nummernart::Zeile},
};

void Sammle(const QZXMLItem& einstellungen, std::vector<Nennung>& nennungen) {
    for (const auto& item : einstellungen.Items()) {
        const auto [gelesen, wert] = GetEinstellung(*item);
        for (const auto& [name, art] : nummern)
            if (gelesen == name)
                nennungen.push_back({art, static_cast<std::uint32_t>(wert.ToInt()), -1, Role::Choice});
        Sammle(*item, nennungen);
    }
}

} // namespace

std::pair<PtString, PtString> GetEinstellung(const QZXMLItem& item) {
    for (const auto& [name, wert] : {std::pair("property", "value"), {"PropertyName", "PropertyValue"}})
        if (item.SearchSubItem(name) && item.SearchSubItem(wert)) return {item.Get(name), item.Get(wert)};
    return {item.Name(), item.Text()};
}

std::vector<Nennung> GetBerichtsnennungen(const KostKreis& kreis) {
    std::vector<Nennung> nennungen;
    for (const Ref<KostKreisProperty>& property : kreis.m_setProperties) {
        QZXMLTree einstellungen;
        if (MerkmaleOf(static_cast<std::int32_t>(property->m_ulID)).einstellungen &&
            einstellungen.ReadText(property->m_strWert).Ok())
            Sammle(*einstellungen.GetRootItem(), nennungen);
    }
    return nennungen;
}

} // namespace reportdefs

} // namespace zerna
