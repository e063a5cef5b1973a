// How the rows of each kind stand in files.
#pragma once

#include "elemente.h"
#include "rows/kostart.h"

inline namespace zerna {

namespace models {

// Differences of cost types from those of a model that are told as one.
enum Zeilengruppe : std::int32_t {
    Fixkosten = 1,
    Kumulierung,
    Jahreswechsel,
    Vorzeichen,
};

const Elemente<TKostArt>& Kostenartelemente();
const Elemente<TKostArt>& Statistikelemente();

} // namespace models

} // namespace zerna
