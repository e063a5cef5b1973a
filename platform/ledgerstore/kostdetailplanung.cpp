/*
 * Ties KostDetailplanung to the class name that it is stored under.
 */
#include "ledgerstore/kostdetailplanung.h"

inline namespace zerna {

const StoredClass<KostDetailplanung> kostDetailplanung("KostDetailplanung");

} // namespace zerna
