// What the check of a fiscal year finds: all that the user is told about it, and all that mending needs. The
// check says how everything ought to be, so mending decides nothing: it writes.
#pragma once

#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

inline namespace zerna {
namespace reconciliation {

// Behind each stands what a finding names besides its text.
enum class Befundart {
    // Of the values of a cost centre.
    KeineZahl,     // infinite, no number, or beyond all sense: kst, zeile, wertart, monat
    OhneKostenart, // entries that say no row: kst, wertart. Their number is told once more: kst
    StelleFehlt,   // nobody has this cost centre: kst
    ZeileFehlt,    // nobody has this row: kst, zeile
    Saldo,         // a month has another amount or quantity than its vouchers: kst, zeile, monat
    // Of vouchers.
    Monat,             // another month or year than its batch: beleg, datum, topf
    Gegenmenge,        // the quantities of a pair don't cancel out: beleg, the one to change, and soll
    StammdatenFehlen,  // its row or cost centre takes no postings, or is gone: beleg
    OhneBetrag,        // its amount is no number, or of a kind that there is not: beleg
    GegenbuchungFehlt, // its batch asks for one, or only one of a pair names the other: beleg
    GegenbelegFehlt,   // it names one that is gone: beleg
    NichtGebucht,      // not in the values, though its batch says so or its pair is: beleg, zustand, soll
    Mehrfach,          // an entry too much: stapel, platz, beleg
    FalscherStapel,    // ... or in the list of a batch where it doesn't belong: also datum, topf, zustand
    OhneStapel,        // no batch lists it: beleg, datum, topf, zustand
    // Of a batch.
    Stapelmonat, // most of its vouchers say another month or year, or it has none: stapel, datum, topf
    BelegFehlt,  // it lists vouchers that are gone: stapel
};

// Amounts and quantities beyond it were never posted or planned.
inline bool IsZahl(double wert) {
    return std::abs(wert) <= 1e20;
}

struct Befund {
    Befundart art;
    PtString text{}; // the line of the log
    bool behebbar = true;
    std::int32_t stapel = 0, beleg = 0; // records
    std::int32_t platz = -1;            // in the list of the batch, as it is before any entry goes
    std::uint32_t kst = 0, zeile = 0;
    std::uint16_t wertart = 0; // of a stored value, see KostZeileWert
    std::int32_t monat = -1;   // of the fiscal year, 0 the first; 12 the carry-forward
    // What ought to be there.
    PtDate datum{0};
    std::uint32_t topf = 0;   // of a fiscal year
    std::int32_t zustand = 0; // of the voucher, see Belegstatus
    bool ausWerten = false;   // the other year that a voucher says has its amount
    double soll = 0;          // the quantity, or the fixed percentage that the voucher is posted with
    PtString behebung{};      // the log's line about what mending did
};

// What a month has once its vouchers and batches are mended: what posting them by number gives.
struct Monatswert {
    std::uint32_t kst = 0, zeile = 0;
    std::int32_t monat = 0;
    std::array<double, 3> werte{}; // fixed, variable, quantity
};

struct Befunde {
    std::vector<Befund> alle;
    // Each month that a finding which can be mended changes, or that such a finding is about.
    std::vector<Monatswert> monate;
};

} // namespace reconciliation
} // namespace zerna
