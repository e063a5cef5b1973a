// The kinds of master data of a unit, in the order in which they need each other. A model's file has an item
// for each; copies, files and alignments go through all of them in one unit of work.
#pragma once

#include "fwcore/xmltree.h"
#include "models/stammlauf.h"

inline namespace zerna {

namespace models {

// What an alignment corrects, as `flags` of `gleicheAb`.
struct Abgleich {
    enum : std::uint32_t {
        FehlendeZeilen = 0x1, // are made
        Zeilennamen = 0x2,
        Zeilenwerte = 0x4, // comparison row, fixed costs, how values add up and with which sign
        Konten = 0x8,      // see TKontenbereiche::GleicheAb, which comes behind the rows
        Taxonomie = 0x10,
        Liquiditaet = 0x20,
        Jahreswechsel = 0x40,
        FehlendeStellen = 0x100, // are made
        Stellennamen = 0x200,
        Stellenwerte = 0x400,
        FehlendeBereiche = 0x800,
        Stellen = 0xF00, // each of these, which also brings the categories
    };
};

// Whoever calls one of these takes all back where the answer is a failure, and then answers for reads that
// failed (PtBase::AnswerFailedRead). The log tells why.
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

extern ZERNA_API const Abschnitt kategorienstamm, stellenstamm, zeilenstamm, verteilungsstamm,
    auswertungsstamm;

} // namespace models

} // namespace zerna
