// The rows that users add to the liquidity preview, in its order.
#pragma once

#include "liquidity/liquiditaet.h"

inline namespace zerna {
namespace liquidity {

struct Eigenzeile {
    Liquiditaetsart art;
    std::uint32_t nummer = 0;
    bool umkehr = false;
    // The row that it shows, of the total of all cost centres; 0 for values of its own.
    std::uint32_t bezug = 0;
    bool mengen = false; // ... of which it shows quantities
};
Status LiesEigenzeilen(std::vector<Eigenzeile>& out, TKostKreis& kreis);

} // namespace liquidity
} // namespace zerna
