// What users chose last in a report is kept by the unit, as XML under the code of the report. The names of
// settings that hold a row or a cost centre stand here, so that whoever asks for a number finds them all.
#pragma once

#include "project/verwendungen.h"

inline namespace zerna {

struct KostKreis;

namespace reportdefs {

constexpr const char *EinstellungKst = "kst", *EinstellungKstVon = "kstvon",
                     *EinstellungKostenstelle = "kostenstelle";
constexpr const char *EinstellungKoa = "koa", *EinstellungKostenart = "kostenart";

std::vector<Nennung> GetBerichtsnennungen(const KostKreis& kreis);

} // namespace reportdefs

} // namespace zerna
