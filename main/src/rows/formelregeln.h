// What follows from the rows of a formula when these change.
#pragma once

#include "utilbox/ptstring.h"
#include "utilbox/status.h"

inline namespace zerna {

class TBasisKostKreis;
class TKostRechenTree;

namespace rows {

// As key figures store it.
Status SchreibeFormel(const TKostRechenTree& formel, PtString& out);
// Areas compute it anew only because it rested on a quotient, and it doesn't any more. Who chose that for a
// formula keeps it.
bool IsWiederAddierbar(TKostRechenTree formel, TBasisKostKreis& kreis);

} // namespace rows

} // namespace zerna
