#include "liststore/vortrag.h"

const StoredClass<AuswertEinzelVortrag> auswertEinzelVortrag("AuswertEinzelVortrag");
const StoredClass<AuswertSammelVortrag> auswertSammelVortrag("AuswertSammelVortrag");
