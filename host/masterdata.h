// Rows and cost centres of a unit from text files.
#pragma once

#include "takelines.h"

ImportResult ImportRows(TKostKreis& unit, const PtString& file);
ImportResult ImportCostCentres(TKostKreis& unit, const PtString& file);
