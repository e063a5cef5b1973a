#include "ledgerstore/kostdetailplanung.h"

const StoredClass<KostDetailplanung> kostDetailplanung("KostDetailplanung");
