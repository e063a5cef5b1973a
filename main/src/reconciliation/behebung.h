// Mends what the check of a fiscal year has found: first the vouchers and batches, then each month with a
// finding gets what posting its vouchers by number gives.
#pragma once

#include "befund.h"
#include "objectdb/ptobject.h"

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// All of it or nothing, also in closed months and journalised batches; what can't be mended stays as it is.
// The findings must be of the same unit of work, and are told what was done about them.
Status Behebe(TKostWJ& wj, Befunde& befunde);

} // namespace reconciliation
} // namespace zerna
