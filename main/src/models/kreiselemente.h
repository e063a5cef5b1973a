// The settings of a unit that travel with its master data. Dates, locks, interest and surcharges are each
// client's own.
#pragma once

#include "elemente.h"
#include "project/modellkostkreis.h"

inline namespace zerna {

namespace models {

// When they are read, and which of them are copied.
enum Kreisgruppe : std::int32_t {
    NurInDateien,
    Einstellung,
    Zusatz, // a copy keeps its own where the model has none
    // These name others, which have to be there.
    Zeilenbezug,
    Stellenbezug,
};

const Elemente<TBasisKostKreis>& Kreiselemente();

// How many things a file has. Who writes it counts them.
inline constexpr const char* AnzahlElemente = "AnzahlElemente";

// Those of some groups.
Status LiesEinstellungen(Stammlauf& lauf, std::initializer_list<std::int32_t> gruppen, const QZXMLItem& item);
void KopiereEinstellungen(TBasisKostKreis& kreis, std::initializer_list<std::int32_t> gruppen,
                          const TBasisKostKreis& modell);
// To what a new model begins with, and files leave out.
void SetzeZurueck(TModellKostKreis& modell);

} // namespace models

} // namespace zerna
