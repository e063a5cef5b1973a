// In what the six kinds of quick entry differ: what is entered, and whether a grid is about a cost centre or
// about a row.
#pragma once

#include "reportdefs/berichtsarten.h"
#include "reportdefs/layoutschema.h"
#include "rows/kostzeile.h"

inline namespace zerna {

namespace reports {

struct Eingabeart {
    const char* name; // of the grid
    const char* werte;
    TKostZeile::Type reihe;  // the kind of row that takes such values
    std::uint32_t zeilen;    // the built-in scheme of all of them
    std::uint32_t spalten;   // ... and that of the months with their total
    bool mitVortrag = false; // a column before the months
};

struct Richtung {
    const char* name;
    TKostLayoutSchema::Typ linien; // what stands in the lines
    const char* schema;            // the settings that keep their scheme
    const char* auswahl;           // ... and the cost centre or row
    bool mitNummern = false;       // of lines, unless the user wants them otherwise

    bool IsJeKostenart() const { return linien == TKostLayoutSchema::Stellen; }
};

struct Erfassungsart {
    Eingabeart eingabe;
    Richtung richtung;

    // Of a Berichtsart.
    static const Erfassungsart& Of(std::int32_t berichtsart);
};

} // namespace reports

} // namespace zerna
