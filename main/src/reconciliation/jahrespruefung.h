// Compares the vouchers, batches and values of a fiscal year in one pass over them, and changes nothing.
#pragma once

#include "befund.h"
#include "stammnummern.h"

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// Adds what it finds. Months are compared with what their vouchers give once these and their batches are
// mended, so that one fault is one finding. With `zahlen` it also looks for values that are no numbers.
Status PruefeJahr(TKostWJ& wj, const Stammnummern& nummern, bool zahlen, Befunde& out);

} // namespace reconciliation
} // namespace zerna
