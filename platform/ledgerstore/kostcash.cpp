#include "ledgerstore/kostcash.h"

const StoredClass<KostBankVerbindung> kostBankVerbindung("KostBankVerbindung");
const StoredClass<KostCashKW> kostCashKW("KostCashKW");
const StoredClass<KostCashExtended> kostCashExtended("KostCashExtended");
