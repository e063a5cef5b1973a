// The formulas of key figures as old databases hold them.
#pragma once

#include "utilbox/ptstring.h"
#include "values/rechentree.h"

inline namespace zerna {

namespace rows {

// `andererKreis` is the unit that operands mean by "the other one". Failed for a text that breaks the
// notation, or whose terms use each other in a circle.
Status ReadAltformel(const PtString& text, std::int32_t andererKreis, TKostRechenTree& formel);

} // namespace rows

} // namespace zerna
