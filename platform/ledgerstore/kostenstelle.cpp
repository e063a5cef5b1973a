/*
 * Ties cost centres and their category values to stored class names.
 */
#include "ledgerstore/kostenstelle.h"

inline namespace zerna {

const StoredClass<Kostenstelle> kostenstelle("Kostenstelle");
const StoredClass<KostCategory> kostCategory("KostCategory");

} // namespace zerna
