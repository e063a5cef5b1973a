// What a run over all master data of a unit shares, be it a copy, an alignment with a model or a file.
#pragma once

#include "project/basiskostkreis.h"
#include "rows/kontenbereiche.h"

inline namespace zerna {

namespace models {

struct Stammlauf {
    explicit Stammlauf(TBasisKostKreis& unit)
        : kreis(unit)
        , konten(unit) {}

    // Names what a file says that nobody can read: such a file is refused as a whole.
    Status Unlesbar(const PtString& element, const PtString& text) const;

    TBasisKostKreis& kreis;
    // One for all rows, because each new one reads the ranges of the whole unit.
    TKontenbereiche konten;
    // For messages: "Zeile 4100".
    PtString wovon;
};

} // namespace models

} // namespace zerna
