// What commands on figures have in common.
#pragma once

#include "installation.h"

// The month that figures are asked for: --date, or the one that the system's reports begin with.
PtDate ReportDate(const Arguments& arguments, TKostKreis& unit);
