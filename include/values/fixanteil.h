// How much of a row's amounts is fixed: the one rule by which postings and plans split them.
#pragma once

#include "project/export.h"
#include "values/elementwerte.h"

inline namespace zerna {

class TKostZeile;

// Where a month has fixed costs up to a limit. The balances are those of the month so far; what is taken back
// leaves the variable costs first.
ZERNA_API double BerechneFixWert(double betrag, double variabel, double fix, double grenze);

// A percentage, or without one (-1) a limit for each month.
struct ZERNA_API Fixanteil {
    double prozent = -1;
    double grenze = 0;

    // Only cost types have fixed costs.
    static Fixanteil Of(const TKostZeile& zeile);
    // The fixed part of an amount that comes on top of a month's balances.
    double Von(double betrag, double variabel = 0, double fix = 0) const;
    // The whole amount of a month as its fixed and its variable value.
    void Teile(double betrag, TKostElementWerte::Block& werte, std::size_t periode) const;
};

} // namespace zerna
