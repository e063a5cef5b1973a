// What add-on components export one by one: the cost centres of the ABC portfolio, and the rows of the trends
// of key figures. Where the report file leaves the choice open, the unit keeps one.
#pragma once

#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

class QZXMLItem;
class TKostKreis;

namespace hostitems {

// By "auswahl": 0 the total area of the unit's settings, 1 also its cost centres, as far as they pass the
// limit there, 2 the one of "kstvon", else the first one. Only those that the user may see.
std::vector<std::uint32_t> Portfoliostellen(TKostKreis& kreis, const QZXMLItem& wunsch);

struct Trendreihen {
    std::uint32_t schema = 0;
    std::uint32_t stelle = 0;
    std::vector<std::uint32_t> zeilen; // 0 is an empty line
};

// Those that "koamodus" names as for any report, at the cost centre of "kstvon". No rows where the user may
// not see that, or where there is none.
Trendreihen ReadTrendreihen(TKostKreis& kreis, const QZXMLItem& wunsch);

} // namespace hostitems

} // namespace zerna
