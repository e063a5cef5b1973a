// The recurring postings of a new fiscal year. They follow those of the year before for a while.
#pragma once

#include "utilbox/status.h"

inline namespace zerna {

class TKostWJ;

// Takes what the year before has by now. From then on the fiscal year has its own: it posts some, or the year
// before is about to go.
Status BeginneDauerbuchungen(TKostWJ& wj);

} // namespace zerna
