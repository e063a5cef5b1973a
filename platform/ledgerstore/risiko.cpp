/*
 * Defines one StoredClass constant for each record type of the header. None passes a base type,
 * because each of them derives directly from PtObject.
 */
#include "ledgerstore/risiko.h"

inline namespace zerna {

const StoredClass<Risikokategorie> risikokategorie("Risikokategorie");
const StoredClass<Risiko> risiko("Risiko");
const StoredClass<Risikoauswirkung> risikoauswirkung("Risikoauswirkung");
const StoredClass<Risikoschadensskala> risikoschadensskala("Risikoschadensskala");
const StoredClass<Risikosimulation> risikosimulation("Risikosimulation");
const StoredClass<RisikosimulationElement> risikosimulationElement("RisikosimulationElement");

} // namespace zerna
