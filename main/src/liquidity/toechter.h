// The subsidiaries of a unit that consolidates clients.
#pragma once

#include "ledgerstore/kostbuchungsstapel.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"

inline namespace zerna {
namespace liquidity {

struct Tochter {
    std::vector<KostKonsEntry> stellen; // the cost centres that the unit takes over
    Ref<TKostProjectImp> projekt;       // null where it can't be read, which the log tells

    bool Nimmt(std::uint32_t kst) const;
};
// By number; other units have none.
std::vector<Tochter> LiesToechter(TKostKreis& kreis);
// The unit is one of this client, whose other one may be a subsidiary. He has one accounting.
bool IsEigener(std::uint32_t mandant, const TKostKreis& kreis);

} // namespace liquidity
} // namespace zerna
