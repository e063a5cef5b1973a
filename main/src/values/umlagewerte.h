// The amounts of allocation rows in one month while they are computed. They lie over the stored ones, so that
// every figure sees them, and begin with nothing.
#pragma once

#include "values/kostumlagen.h"
#include "values/wertquelle.h"

#include <span>
#include <unordered_map>

inline namespace zerna {

namespace values {

class Umlagewerte : public Wertauflage {
public:
    // The rows by number. The year outlives it.
    Umlagewerte(TKostWJ& wj, std::vector<std::uint32_t> zeilen, std::int32_t monat, std::int32_t index);

    void Add(std::uint32_t kst, std::uint32_t zeile, const Umlagebetrag& betrag);
    Umlagebetrag Get(std::uint32_t kst, std::uint32_t zeile) const;
    // Of all rows.
    Umlagebetrag Summe(std::uint32_t kst) const;
    // Until the next call a cost centre has nothing in these rows, which are ascending.
    void Verbirg(std::uint32_t kst, std::span<const std::uint32_t> zeilen);

    struct Aenderung {
        std::uint32_t zeile;
        Umlagebetrag betrag;
    };
    // Where a cost centre shows something else than it has stored.
    std::vector<Aenderung> GetAenderungen(std::uint32_t kst) const;

    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override;

protected:
    std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const override;

private:
    // The place among the rows, or behind them.
    std::size_t Platz(std::uint32_t zeile) const;
    TKostElementWerte::Block Stand(std::uint32_t kst, std::uint32_t zeile) const;
    TKostElementWerte::Block Plan(std::uint32_t kst, std::uint32_t zeile) const;
    Umlagebetrag Im(const TKostElementWerte::Block& werte) const;

    std::vector<std::uint32_t> m_zeilen;
    std::size_t m_monat;
    std::int32_t m_index;
    bool m_abhaengig;
    std::unordered_map<std::uint32_t, std::vector<Umlagebetrag>> m_betraege; // by cost centre, in row order
    std::uint32_t m_verborgeneKst = 0;
    std::span<const std::uint32_t> m_verborgene;
};

} // namespace values

} // namespace zerna
