// Allocation rows from text files.
#pragma once

#include "takelines.h"

ImportResult ImportAllocations(TKostKreis& unit, const PtString& file);
