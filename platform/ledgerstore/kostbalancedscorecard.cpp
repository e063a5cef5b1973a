/*
 * Constructs the StoredClass object for scorecards, under the struct's own name.
 */
#include "ledgerstore/kostbalancedscorecard.h"

inline namespace zerna {

const StoredClass<KostBalancedScoreCard> kostBalancedScoreCard("KostBalancedScoreCard");

} // namespace zerna
