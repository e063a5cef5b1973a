// One record of an export: what a voucher or a balance has for the columns that a format may name.
#pragma once

#include "corestore/key.h"
#include "corestore/kontonummer.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <optional>

inline namespace zerna {

class TAbstractBeleg;
struct KostBeleg;

namespace imports {

// Without a value its column stays empty.
struct Exportsatz {
    std::uint32_t koa = 0;
    std::uint32_t kst = 0;
    std::uint32_t nachbar = 0; // the cost centre on the other side of the posting, in the other unit
    KontoNummer konto;
    PtDate buchungsdatum{0}, belegdatum{0};
    PtString belegNr, text;
    std::int32_t wertart = 0;
    std::optional<double> betrag; // in home currency
    std::optional<double> menge, planbetrag;
    double fremdbetrag = 0; // the same amount in another currency, 0 for none
    Key waehrung;
    std::optional<double> betrag2, prozent, prozent2; // of allocations
    bool isSumme = false;  // of lines around it, so that it has neither cost type nor date
    bool isEigener = true; // else its numbers are those of another client

    void Lies(const KostBeleg& beleg);
    void Lies(TAbstractBeleg& beleg);
};

} // namespace imports

} // namespace zerna
