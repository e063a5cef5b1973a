// The kinds of master data of a unit, in the order in which they need each other. A model's file has an item
// for each; copies, files and alignments go through all of them in one unit of work.
#pragma once

#include "fwcore/xmltree.h"
#include "stammlauf.h"

inline namespace zerna {

namespace models {

struct Abschnitt {
    const char* item;
    const char* name;    // for the progress display
    std::uint32_t stamm; // see Stammdaten
    Status (*schreibe)(Stammlauf& lauf, QZXMLItem& item);
    // A number that exists is named and passed over; any other failure ends the run.
    Status (*lies)(Stammlauf& lauf, const QZXMLItem& item);
    // Into a unit that has none yet.
    Status (*kopiere)(Stammlauf& lauf, TBasisKostKreis& modell);
    // Tells what differs from the model, and corrects what `flags` name unless `nurPruefen`.
    Status (*gleicheAb)(Stammlauf& lauf, TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen);
};

extern const Abschnitt kategorienstamm, stellenstamm, zeilenstamm, verteilungsstamm, auswertungsstamm;

} // namespace models

} // namespace zerna
