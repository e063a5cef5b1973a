// Mends what the check of a fiscal year has found: first the vouchers and batches, then each month with a
// finding gets what posting its vouchers by number gives.
#pragma once

#include "befund.h"
#include "objectdb/ptobject.h"

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// In one unit of work, also in closed months and journalised batches. What can't be mended stays as it is.
Status Behebe(TKostWJ& wj, const Befunde& befunde);

} // namespace reconciliation
} // namespace zerna
