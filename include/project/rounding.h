// Amount rounding for interfaces that hand over a second number, which is ignored.
#pragma once

#include "utilbox/rounding.h"

inline namespace zerna {

inline double _dRound(double wert, double) {
    return Gerundet(wert);
}

} // namespace zerna
