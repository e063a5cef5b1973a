/*
 * Ties project classes to stored names; KostProjekt also names its base, and kostkreis.h completes
 * the forward-declared KostKreis.
 */
#include "ledgerstore/kostprojekt.h"

#include "ledgerstore/kostkreis.h"

inline namespace zerna {

const StoredClass<KostProjekt, MandantenProjektVj> kostProjekt("KostProjekt");
const StoredClass<KostGadgetProperty> kostGadgetProperty("KostGadgetProperty");
const StoredClass<KostAlternativPlan> kostAlternativPlan("KostAlternativPlan");

} // namespace zerna
