// Number ranges as users write them: "100-102;200, 300".
//
//     text  = { range | separator }
//     range = number [ "-" number ]
//
// Separators are ";", "," and blanks. A range that begins with 0, or with no number at all, ends the text.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <utility>
#include <vector>

inline namespace zerna {

class PLATFORM_API TMultiBereich {
public:
    // From and to of each range in the order of the text. A range whose end lies below its begin is none.
    static std::vector<std::pair<std::uint32_t, std::uint32_t>> Read(const PtString& text);
};

} // namespace zerna
