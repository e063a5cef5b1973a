// What users chose last in a report is kept by the unit, as XML under the code of the report. The names of
// settings that hold a row or a cost centre stand here, so that whoever asks for a number finds them all.
#pragma once

#include "project/verwendungen.h"

#include <utility>

inline namespace zerna {

class QZXMLItem;
struct KostKreis;

namespace reportdefs {

constexpr const char *EinstellungKst = "kst", *EinstellungKstVon = "kstvon",
                     *EinstellungKostenstelle = "kostenstelle";
constexpr const char *EinstellungKoa = "koa", *EinstellungKostenart = "kostenart";
// ... of add-on components
constexpr const char *EinstellungGesamt = "_kstGesamt", *EinstellungTrendstelle = "_kostenStelle";
constexpr const char* EinstellungGrenzzeile = "_grenzwertZeile";

// Name and value. Add-on components keep both in elements of their own: "property" and "value", or
// "PropertyName" and "PropertyValue".
std::pair<PtString, PtString> GetEinstellung(QZXMLItem& item);

std::vector<Nennung> GetBerichtsnennungen(const KostKreis& kreis);
// Where a report began with this row or cost centre, it begins without one.
Status VergissNummer(KostKreis& kreis, Nummernart art, std::uint32_t nummer);

} // namespace reportdefs

} // namespace zerna
