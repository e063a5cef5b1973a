// How values are looked at, shared by all that ask for them.
#pragma once

#include <cstdint>

inline namespace zerna {

// What the twelve periods of a block hold.
enum class PeriodeWert : std::int32_t {
    Monat = 0,   // each period
    Jahr = 1,    // added up from the first period
    Gesamt = 2,  // the same with the carry-forward
    Quartal = 3, // four quarters, then zeros
    Mittel = 4,  // averages from the first period
    Rest = 5,    // added up from the last period backwards
};

// The rows of a block, as bits of a selection.
enum Wertzeilen : std::uint16_t {
    Fix = 4,
    Variabel = 8,
    Betrag = Fix | Variabel,
    Menge = 16,
    AlleZeilen = Betrag | Menge,
};

} // namespace zerna
