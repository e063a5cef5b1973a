/*
 * Constructs the StoredClass objects of the cash records; the structs kept as values inside them
 * have none.
 */
#include "ledgerstore/kostcash.h"

inline namespace zerna {

const StoredClass<KostBankVerbindung> kostBankVerbindung("KostBankVerbindung");
const StoredClass<KostCashKW> kostCashKW("KostCashKW");
const StoredClass<KostCashExtended> kostCashExtended("KostCashExtended");

} // namespace zerna
