// What TKostWJ::CopyLeitKSt did: the quantities of each lead cost centre, and which cost centres got them.
#pragma once

#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

struct Leitkopie {
    struct Stelle {
        std::uint32_t nummer = 0;
        PtString bezeichnung;
        PtString status; // "OK", "Wert" for one that kept its own, "abger." for one that is settled
    };
    struct Zeile {
        std::uint32_t nummer = 0;
        PtString bezeichnung;
        double menge = 0;
        std::vector<Stelle> stellen; // none where there is no quantity
    };

    std::uint32_t nummer = 0;
    PtString bezeichnung;
    std::vector<Zeile> zeilen; // all statistics rows
};

} // namespace zerna
