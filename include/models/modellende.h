// The end of sharing: a unit gets master data of its own, and goes on as if nothing had happened.
#pragma once

#include "project/export.h"
#include "utilbox/status.h"

inline namespace zerna {

class TKostKreis;

// Gives the unit a copy of all that it shares with its model, to the last setting: values, plans and reports
// name rows and cost centres by their numbers, and stay as they are. What the unit had of its own below the
// shared ones, and nobody saw, goes. NotFound where it shares nothing. The model stays the one it is based
// on.
ZERNA_API Status VerlasseModell(TKostKreis& kreis);

} // namespace zerna
