// How many formulas build on each other in a unit. A plan that is a percentage of another row counts as one.
// What a formula makes of those above it takes a look at all, so who changes many keeps one of these for them.
#pragma once

#include "project/export.h"

#include <cstdint>
#include <optional>

inline namespace zerna {

class TBasisKostKreis;
class TKostZeile;

class ZERNA_API Formelstufen {
public:
    explicit Formelstufen(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    // In a row, its own among them.
    std::int32_t Of(const TKostZeile& zeile) const;
    // For a row that had so many before its formula was changed: whether there are more than `MaxStufen` now,
    // in itself or in one above it.
    bool SindZuViele(const TKostZeile& zeile, std::int32_t vorher);

private:
    TBasisKostKreis& m_kreis;
    std::optional<std::int32_t> m_hoechstens; // of all rows, as far as it is known
};

} // namespace zerna
