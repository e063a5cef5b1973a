// The recurring postings of a new fiscal year. They follow those of the year before until it posts them.
#pragma once

#include "utilbox/status.h"

inline namespace zerna {

class TKostWJ;

// Takes what the year before, which is about to go, has by now. From then on the fiscal year has its own.
Status BeginneDauerbuchungen(TKostWJ& wj);

} // namespace zerna
