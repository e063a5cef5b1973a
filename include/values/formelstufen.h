// How many formulas build on each other in a unit. A plan that is a percentage of another row counts as one.
// What a formula makes of those above it takes a look at all, so who changes many keeps one of these.
#pragma once

#include "project/export.h"

#include <cstdint>
#include <map>
#include <utility>

inline namespace zerna {

class TBasisKostKreis;
class TKostZeile;

class ZERNA_API Formelstufen {
public:
    explicit Formelstufen(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    // In a row whose formula will be changed, its own among them.
    std::int32_t Vor(const TKostZeile& zeile);
    // For a row that had so many before it was changed: whether there are more than `MaxStufen` now, in
    // itself or, because of it, in one above it. The client's other unit may have such a one, too.
    bool SindZuViele(const TKostZeile& zeile, std::int32_t vorher);

private:
    std::int32_t Of(const TKostZeile& zeile) const;
    std::int32_t Ueber(TBasisKostKreis& kreis, std::uint32_t zeile) const;
    bool Hebe(TBasisKostKreis& kreis, std::uint32_t von, std::uint32_t bis, std::int32_t auf);
    void Zaehle(const TKostZeile& zeile, TBasisKostKreis& kreis, bool auchDarunter);
    void ZaehleAlle();

    TBasisKostKreis& m_kreis;
    // How many formulas build on the rows from a number of a unit up to the next one here. Those that were
    // replaced still count, because a change may be taken back: there may be fewer, and never more.
    std::map<std::pair<TBasisKostKreis*, std::uint32_t>, std::int32_t> m_darueber;
};

} // namespace zerna
