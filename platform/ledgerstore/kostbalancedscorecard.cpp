#include "ledgerstore/kostbalancedscorecard.h"

const StoredClass<KostBalancedScoreCard> kostBalancedScoreCard("KostBalancedScoreCard");
