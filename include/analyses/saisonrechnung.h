// How a year's amount falls on its months: in the values of past years, in the curve that these make
// together, and in one that somebody edits. Plain arithmetic. Months count from the first of the fiscal year.
#pragma once

#include "project/export.h"
#include "utilbox/status.h"

#include <array>
#include <cstddef>
#include <span>

inline namespace zerna {

using Saisonmonate = std::array<double, 12>;

// A month, a quarter, a half-year or all of it.
struct Jahresteil {
    std::size_t von = 0, bis = std::tuple_size_v<Saisonmonate>;

    static constexpr std::size_t JeQuartal = 3, JeHalbjahr = 6;
    std::size_t Laenge() const { return bis - von; }
};
ZERNA_API double Summe(const Saisonmonate& monate, Jahresteil teil = {});

// Twelve months of one sign.
struct ZERNA_API Saisonreihe {
    Saisonmonate werte{};
    double gewicht = 1;

    // In percent of all; 0 where that is nothing.
    double Anteil(Jahresteil teil) const;
    // A month that has the opposite sign of all, such as one with more credit notes than sales, becomes 0,
    // and so does what comes to nothing. Whether there were any.
    bool NulleFremde();
    // Refused for a value of another sign than the others.
    Status Setze(std::size_t monat, double wert);
};

// What each month has of 100, by the weights of the series that have anything. All 0 without these.
ZERNA_API Saisonmonate Mischkurve(std::span<const Saisonreihe> reihen);
// Such parts of 100, and no amounts. Those of older programs miss it by a little.
ZERNA_API bool IsSaisonkurve(const Saisonmonate& monate);

// A curve that is edited. Its quarters and half-years are the sums of its months, whatever is set.
class ZERNA_API Handkurve {
public:
    // A short year has fewer months.
    Handkurve(const Saisonmonate& monate, std::size_t monateImJahr)
        : m_monate(monate)
        , m_imJahr(monateImJahr) {}

    const Saisonmonate& Monate() const { return m_monate; }
    // What is still to be distributed; below 0 it is too much.
    double Rest() const;
    // The months of a quarter share it as they did before, or equally. A half-year leaves the rest of 100 to
    // the other one. Refused below 0, above 100, and where the year has no months for it.
    Status Setze(Jahresteil teil, double prozent);

private:
    void Verteile(Jahresteil teil, double prozent);

    Saisonmonate m_monate;
    std::size_t m_imJahr;
};

} // namespace zerna
