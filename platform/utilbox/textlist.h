// Lists that are written as one text, "100;200".
#pragma once

#include "utilbox/ptstring.h"

inline namespace zerna {

// Adds a part, behind a separator unless it is the first.
inline void AddPart(PtString& list, const PtString& part, const char* separator = ";") {
    if (!list.IsEmpty()) list += separator;
    list += part;
}

// The same of all parts, texts or numbers.
template<class Parts> PtString Joined(const Parts& parts, const char* separator = ";") {
    PtString list;
    for (const auto& part : parts) AddPart(list, part, separator);
    return list;
}

} // namespace zerna
