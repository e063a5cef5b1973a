// How a scorecard judges a figure: by its deviation from what it is compared with. Limits count by their
// size, and only their flag tells which direction is bad.
#pragma once

#include "fwcore/rechnungswesen.h"
#include "project/export.h"

#include <optional>

inline namespace zerna {

struct Urteil {
    static constexpr std::int32_t OhneDefinition = -1, Gut = 0, Gelb = 1, Rot = 2;

    std::int32_t zustand = Gut;
    std::optional<double> abweichung = {}; // in percent of the figure that it is compared with
    // Below 1 within the first limit, from 2 on beyond the second one, at most 3; -1 where nothing is
    // a percentage or no percentage is a limit.
    double verhaeltnis = -1;
    bool geringfuegig = false;
};

// One limit in percent alone counts for both, and the smaller one comes first. What can't be compared is
// judged by the amount alone, which it should not pass: an account may be overdrawn by so much.
ZERNA_API Urteil Beurteile(double wert, const std::optional<double>& vergleich,
                           const Rechnungswesen::Grenzen& grenzen);

} // namespace zerna
