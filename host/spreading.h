// How files and tables say to which cost centres an amount goes: the columns that allocation rows and
// distribution keys have in common.
#pragma once

#include "datafile.h"

#include "project/kostkreis.h"
#include "values/verteilregel.h"

struct Spreading {
    Verteilregel rule;
    std::vector<Empfaenger> receivers;
};

// "Empfänger", "Bezugszeile" and the columns that say which of its values count.
const std::vector<PtString>& SpreadingColumns();
// What the file has no column for stays as it is. Refused for what can't be read or isn't there.
void ReadSpreading(const DataLine& line, TKostKreis& unit, Spreading& spreading);
