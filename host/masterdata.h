// Takes rows and cost centres of a unit from text files. A file is one unit of work: lines that can't be
// taken are left out and named on standard error, and when the import itself fails, nothing has changed.
#pragma once

#include "utilbox/ptstring.h"

class TKostKreis;

struct ImportResult {
    std::int32_t read = 0; // lines
    std::int32_t imported = 0;
    std::int32_t refused = 0;
    std::int32_t inPart = 0; // neither, but between them
};

inline constexpr const char* nothingImported = "nothing was imported";

ImportResult ImportRows(TKostKreis& unit, const PtString& file);
ImportResult ImportCostCentres(TKostKreis& unit, const PtString& file);
