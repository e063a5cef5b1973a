// What a cell of a report shows. Whatever concerns the cell goes by it: its value, the mark of a comment, the
// vouchers behind it.
#pragma once

#include "reportdefs/spaltencalc.h"

inline namespace zerna {

struct Zelladresse {
    const TKostSpaltenCalc::Spalte* spalte = nullptr; // null for a cell that the report fills otherwise
    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;

    // 0 is the plan itself.
    std::int32_t Alternative() const { return spalte->frage[0].alternative; }
};

} // namespace zerna
