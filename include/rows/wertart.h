// The kinds of values that columns and preset forecasts name.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"

// The code of "Ist" (0), "Plan" (1) and so on; -1 for another name.
ZERNA_API std::int32_t GetSpalteConstIPS(const PtString& name);
