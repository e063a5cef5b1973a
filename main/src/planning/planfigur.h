// Single figures of the value engine, as plan entry compares them and shares by them.
#pragma once

#include "planning/infoplan.h"
#include "reportdefs/spaltencalc.h"

inline namespace zerna {

namespace planning {

struct Figur {
    std::int32_t wertart = Wertart::Plan;
    std::uint16_t betrag = BetragGesamt;
    bool original = false; // of the plan itself
    bool vorjahr = false;  // of the same months of the year before

    // The one that plan entry changes.
    bool IsPlanbetrag() const {
        return wertart == Wertart::Plan && betrag == BetragGesamt && !original && !vorjahr;
    }
};

// The months that a figure is about: one, all up to the last one, or those of earlier years, too.
struct Zeitpunkt {
    PtDate bis{0};
    std::uint16_t zeitraum = ZeitMonat;

    static Zeitpunkt Of(const TKostWJ& wj, std::int32_t periode);
};

// Revenues are positive. 0 where there is no such year.
Status Figurwert(double& wert, TKostKreis& kreis, const TKostWJ& wj, const Figur& figur,
                 const Planzelle& zelle, Zeitpunkt zeit);

} // namespace planning

} // namespace zerna
