/*
 * Defines one StoredClass object for each of five shared record types, named like the type it
 * stores.
 */
#include "corestore/sharedrecords.h"

inline namespace zerna {

const StoredClass<Notiz> notiz("Notiz");
const StoredClass<FibuBuchung> fibuBuchung("FibuBuchung");
const StoredClass<UniversalNetStore> universalNetStore("UniversalNetStore");
const StoredClass<ChartData> chartData("ChartData");
const StoredClass<AuswertProp> auswertProp("AuswertProp");

} // namespace zerna
