// The documents on the plan and on actual values show whole fiscal years, with a column for each month and
// one for the year.
#pragma once

#include "reportdefs/spaltenschema.h"
#include "utilbox/ptdate.h"

inline namespace zerna {

class QZXMLItem;
class TKostKreis;
class TKostWJ;

namespace hostitems {

// The year of a date with "anzahlvorjahr" years before it and "anzahlplanjahr" behind it, as far as there are
// any. "ohneaktjahr" leaves it out where the others lie on one side of it.
class Dokumentjahre {
public:
    Dokumentjahre(TKostKreis& kreis, const PtDate& stichtag, const QZXMLItem* wunsch);

    // The unit has no fiscal year at all.
    bool IsEmpty() const { return m_jahre.empty(); }
    // That of the first year, which the columns count from.
    PtDate Beginn() const;
    // Actual values end at the date.
    Ref<TKostSpaltenSchema> Spalten(std::int32_t art, std::int32_t alternative, std::int32_t sprache) const;

private:
    TKostKreis& m_kreis;
    PtDate m_stichtag;
    std::vector<Ref<TKostWJ>> m_jahre;
};

} // namespace hostitems

} // namespace zerna
