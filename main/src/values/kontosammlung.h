// Collects what came from accounts, row by row, and sums it up.
#pragma once

#include "values/kontowerte.h"

inline namespace zerna {

namespace values {

class Kontosammlung {
public:
    // What a month has so far decides how much of the next amount is fixed, so add a row's amounts together.
    void Add(const Buchungswert& wert, std::int32_t herkunft, double konto);
    // By row, origin, account and month.
    std::vector<Kontowert> Verdichtet();

private:
    std::vector<Kontowert> m_werte;
    std::uint32_t m_zeile = 0;
    std::array<Buchungswert::Werte, TKostElementWerte::Monate> m_bisher{};
};

} // namespace values

} // namespace zerna
