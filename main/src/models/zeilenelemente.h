// How the rows of each kind stand in files. Settings that mean nothing for a kind are not among them.
#pragma once

#include "elemente.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "values/kostumlage.h"

inline namespace zerna {

namespace models {

// Differences of rows from those of a model that are told as one.
enum Zeilengruppe : std::int32_t {
    Bezeichnung = 1,
    Kurzbezeichnung,
    Vergleichszeile,
    Fixkosten,
    Kumulierung,
    Jahreswechsel,
    Vorzeichen,
    Liquiditaet,
    Erloes,
    Kalendermonat,
    Zahlweise,
    Steuer,
    Taxonomie,
};

const Elemente<TKostArt>& Kostenartelemente();
const Elemente<TKostArt>& Statistikelemente();
const Elemente<TKostArt>& Textelemente();
const Elemente<TKostKennZahl>& Kennzahlelemente();
const Elemente<TKostUmlage>& Umlageelemente();

// Follows the plan of `basis` from now on; a dependence that a mask would refuse is named and left out.
Status SetzePlanbasis(Stammlauf& lauf, std::uint32_t zeile, std::int32_t planart, std::uint32_t basis);
// A cost centre that is the source of another manual row is named, and this one stays without.
Status SetzeQuelle(TKostUmlage& umlage, std::uint32_t kst);

} // namespace models

} // namespace zerna
