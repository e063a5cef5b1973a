// Lists that are written as one text, "100;200".
#pragma once

#include "utilbox/ptstring.h"

inline namespace zerna {

// Adds a part, behind a separator unless it is the first.
inline void AddPart(PtString& list, const PtString& part, const char* separator = ";") {
    if (!list.IsEmpty()) list += separator;
    list += part;
}

} // namespace zerna
