// How the host's grids show a line, in reports and in views of the data cube.
#pragma once

#include "utilbox/ptstring.h"

inline namespace zerna {
namespace hostitems {

constexpr const char* Ueberschriftformat = "FormatkombinationFKUA;Überschrift";
constexpr const char* Seitenumbruch = ";Seitenumbruch";

inline PtString Zeilenformat(bool fett, bool kursiv, bool abgesetzt) {
    return PtString("Formatkombination") + (fett ? "F" : "") + (kursiv ? "K" : "") + (abgesetzt ? "A" : "");
}

} // namespace hostitems
} // namespace zerna
