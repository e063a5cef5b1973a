// Text files with a line for each record, fields between semicolons, and a head line that names them.
#pragma once

#include "utilbox/ptstring.h"

#include <map>
#include <vector>

// What a line says can't be done. It is left out, and the user is told why.
struct Refused {
    PtString reason;
};

struct DataLine {
    std::int32_t place = 0;              // in the file, from 1
    std::map<PtString, PtString> fields; // by the names of their columns
    PtString fault;                      // of a line that has no fields therefore

    // What the file has no column for stays as it is.
    bool Has(const char* column) const { return fields.contains(column); }
    // Empty without column.
    PtString operator[](const char* column) const;
};

// The first of the columns must be there, in any place. It tells lines apart, with the other `keys`. Ends the
// program for a file that is not like this.
std::vector<DataLine> ReadDataFile(const PtString& file, const std::vector<PtString>& columns,
                                   const std::vector<const char*>& keys = {});
