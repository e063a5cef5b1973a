// Runs over all kinds of master data of a unit.
#pragma once

#include "models/abschnitte.h"

#include <functional>

inline namespace zerna {

namespace models {

using Lauf = std::function<Status(Stammlauf& lauf)>;

// All that `tue` does, or nothing where it fails.
Status AlsGanzes(TBasisKostKreis& kreis, const Lauf& tue);
// Nobody waits for a run that only looks.
Status NurLesend(TBasisKostKreis& kreis, const Lauf& tue);

using Schritt = std::function<Status(const Abschnitt& abschnitt)>;

// False for what the unit shares with its model, which the log tells, and for cost centres in a compact
// project.
bool DarfAendern(TBasisKostKreis& kreis, const Abschnitt& abschnitt);

// In the order in which they need each other, up to the first failure. `was` is shown before their names.
Status FuerAlle(const TBasisKostKreis& kreis, const PtString& was, const Schritt& schritt);
// ... of those that a run may change.
Status FuerEigene(TBasisKostKreis& kreis, const PtString& was, const Schritt& schritt);

} // namespace models

} // namespace zerna
