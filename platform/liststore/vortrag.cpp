/*
 * Defines StoredClass constants for the two derived carry-forward types, not for AuswertVortrag.
 */
#include "liststore/vortrag.h"

inline namespace zerna {

const StoredClass<AuswertEinzelVortrag> auswertEinzelVortrag("AuswertEinzelVortrag");
const StoredClass<AuswertSammelVortrag> auswertSammelVortrag("AuswertSammelVortrag");

} // namespace zerna
