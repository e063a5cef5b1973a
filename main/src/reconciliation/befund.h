// What the check of a fiscal year finds: all that the user is told about it, and all that mending needs.
#pragma once

#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <vector>

inline namespace zerna {
namespace reconciliation {

enum class Befundart {
    // Of the values of a cost centre.
    KeineZahl,     // infinite, no number, or beyond all sense
    OhneKostenart, // entries that say no row
    StelleFehlt,   // nobody has this cost centre
    ZeileFehlt,    // nobody has this row
    Saldo,         // a month has another amount or quantity than its vouchers
    // Of vouchers.
    Monat,            // another month or year than its batch
    Gegenmenge,       // the quantities of a pair don't cancel out
    StammdatenFehlen, // its row or cost centre takes no postings, or is gone
    GegenbuchungFehlt,
    GegenbelegFehlt,
    NichtGebucht, // itself or its counter-posting is not in the values
    Mehrfach,     // listed twice
    OhneStapel,
    // Of a batch.
    Stapelmonat, // all its vouchers agree on another month
    BelegFehlt,  // it lists a voucher that is gone
};

struct Befund {
    Befundart art;
    PtString text; // the line of the log
    bool behebbar = true;
    // What it is about, as far as it is about that.
    std::int32_t stapel = 0, beleg = 0; // records
    std::int32_t platz = -1;            // of the voucher in the list of its batch
    std::uint32_t kst = 0, zeile = 0;
    std::int32_t monat = -1; // of the fiscal year, 0 the first
    PtDate datum{0};         // what the date ought to be
};

using Befunde = std::vector<Befund>;

} // namespace reconciliation
} // namespace zerna
