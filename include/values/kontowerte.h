// The accounts, wage types and other sources that the actual values of a cost centre came from.
#pragma once

#include "values/wertekst.h"

inline namespace zerna {

// What came from one of them in a month.
struct Kontowert {
    std::uint32_t zeile = 0;
    std::int32_t herkunft = 0; // see postings/eingabepuffer.h
    double konto = 0;          // account or wage type, 0 without
    std::int32_t monat = 0;    // of the fiscal year, from 0
    Buchungswert::Werte werte = {};
};

} // namespace zerna
