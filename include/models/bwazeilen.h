// A unit can take its rows from an evaluation scheme of the financial accounting in place of a model: cost
// types for rows with accounts, key figures for those that are computed.
#pragma once

#include "fwcore/abstractbwa.h"
#include "models/stammlauf.h"

inline namespace zerna {

namespace models {

// Into a unit that has no rows yet.
ZERNA_API Status KopiereZeilen(Stammlauf& lauf, TAbstractBWA& schema);
// Tells where cost types, names and signs differ from the scheme, and corrects what `flags` name (see
// Abgleich) unless `nurPruefen`.
ZERNA_API Status GleicheZeilenAb(Stammlauf& lauf, TAbstractBWA& schema, std::uint32_t flags, bool nurPruefen);

} // namespace models

} // namespace zerna
