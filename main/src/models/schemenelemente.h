// How report definitions and their schemes stand in files.
#pragma once

#include "elemente.h"
#include "reportdefs/auswertung.h"

inline namespace zerna {

namespace models {

const Elemente<TKostSpaltenSchema>& Spaltenschemaelemente();
const Elemente<TKostLayoutSchema>& Stellenschemaelemente();
const Elemente<TKostLayoutSchema>& Zeilenschemaelemente();

// For one run over all definitions: of those that are offered for a report the first one says so.
Elemente<TKostAuswertung> Auswertungselemente();

} // namespace models

} // namespace zerna
