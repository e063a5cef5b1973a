// What the lines of forecast reports show: a block of them stands for each cost centre.
#pragma once

#include "reportdefs/layoutschema.h"
#include "reportdefs/spaltenworte.h"

#include <span>

inline namespace zerna {

namespace reports {

struct Prognoselinie {
    // A value, how far actual values are from the plan (ArtSubtraktion, in percent ArtAbweichung), or a title
    // (ArtLeer).
    std::uint16_t art = ArtWert;
    std::int32_t wertart = Wertart::Ist;
    std::uint16_t zeitraum = ZeitMonat;
    std::uint32_t format = 0;
    const char* vorsatz = ""; // before the name
    const char* titel = "";

    bool IsVergleich() const { return art == ArtSubtraktion || art == ArtAbweichung; }
    // Its last month tells what the year comes to.
    bool IsJahreserwartung() const {
        return art == ArtWert && zeitraum == ZeitLaufendesJahr && wertart != Wertart::Ist;
    }

    static std::span<const Prognoselinie> Of(std::int32_t berichtsart);
};

} // namespace reports

} // namespace zerna
