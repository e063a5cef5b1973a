// What the carry-forwards of a unit rest on besides its values: formulas, rows that are planned in percent or
// in foreign currency, planned exchange rates, and which cost centres carry forward; in compact mode what the
// financial accounting has. All of that may change where nobody knows who has to do with it, such as in a
// shared model or in the file of exchange rates. So a unit remembers what its own were made with, and
// compares.
#pragma once

#include "utilbox/status.h"

inline namespace zerna {

class TKostKreis;

// Whether the unit's carry-forwards were made with what holds now.
bool GiltVortragsgrundlage(TKostKreis& kreis);
// Before they are brought up to date: where something else holds now, that begins with the first year, and
// what cost centres brought along that carry nothing forward any more is taken back. Fails for a unit whose
// model can't be found.
Status UebernimmVortragsgrundlage(TKostKreis& kreis);

} // namespace zerna
