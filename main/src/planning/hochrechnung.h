// How the plan of a row follows from its year before: plain arithmetic on the months of one cost centre.
#pragma once

#include "planeingabe.h"

inline namespace zerna {

namespace planning {

struct Hochrechnung {
    using Block = TKostElementWerte::Block;
    enum class Verteilung { Monatlich, Geglaettet, NachSchluessel };

    std::size_t monate = TKostElementWerte::Monate;    // that the new year has
    std::size_t vormonate = TKostElementWerte::Monate; // ... and the one before
    double einheit = 1;                                // of the amounts
    Verteilung verteilung = Verteilung::Monatlich;
    Fixanteil fixanteil = {};

    // Amounts rise by a percentage, quantities stay. What is spread adds up to the year, and a year of other
    // length has as much more or less: what the shares of the year before give its months. Without shares it
    // is spread evenly.
    Block Plane(const Block& vorjahr, double zuschlag, const Monatswerte& anteile = {},
                const Monatswerte& vorjahresanteile = {}) const;
    // What is no sum over the months, such as percentages and distribution keys, goes on as it is. The months
    // of a short year are not those of the next one, which gets their average.
    Block Kopiere(const Block& vorjahr) const;

private:
    Monatswerte PlaneBetraege(const Monatswerte& vorjahr, double zuschlag, const Monatswerte& anteile,
                              double jahre) const;
    // How many years before the new one is as long as.
    double Laenge(const Monatswerte& vorjahresanteile) const;
};

} // namespace planning

} // namespace zerna
