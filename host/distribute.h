// Distribution keys from text files.
#pragma once

#include "takelines.h"

ImportResult ImportDistributionKeys(TKostKreis& unit, const PtString& file);
