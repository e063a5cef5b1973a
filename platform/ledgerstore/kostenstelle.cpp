#include "ledgerstore/kostenstelle.h"

const StoredClass<Kostenstelle> kostenstelle("Kostenstelle");
const StoredClass<KostCategory> kostCategory("KostCategory");
