// The report on changes of master data: who changed which unit, cost centre or row, and when.
#pragma once

#include "ledgerstore/stempel.h"
#include "project/export.h"

#include <vector>

inline namespace zerna {

// A date of a stamp as people read it; "vor Stand 3/2005" where none was noted.
ZERNA_API PtString StempelText(const PtDate& datum);
// That of the last change, and whether it was the making. Null stands for what was never stored.
ZERNA_API void GetAenderungstext(const Stempel* stempel, PtString& text, std::int32_t& nurAngelegt);

struct StammAenderung {
    // 1 unit, 2 cost centre, 3 row, 4 distribution key, 5 report definition, 6 cost-centre scheme, 7 row
    // scheme, 8 column scheme
    std::int32_t art = 0;
    PtString objekt, user, angelegt, geaendert, nummer, name;
    PtDate zuletzt{0}; // changed, or made
};

ZERNA_API StammAenderung AenderungOf(const Stempel& stempel, std::int32_t art, const PtString& objekt,
                                     std::uint32_t nummer, const PtString& name);

// Reports call their number by another name than rows and cost centres do.
template<class R> std::uint32_t NummerOf(const R& record) {
    if constexpr (requires { record.m_lNr; })
        return static_cast<std::uint32_t>(record.m_lNr);
    else
        return record.m_ulNummer;
}

// Also lines of several kinds together: by number (0), the latest change first (1), or by user (2).
ZERNA_API void Sortiere(std::vector<StammAenderung>& aenderungen, std::int32_t sortierung);

// The lines of records that were changed since a date. `objekt` names the kind of one.
template<class R, class F>
std::vector<StammAenderung> StammProtokoll(const std::vector<const R*>& records, const PtDate& seit,
                                           std::int32_t sortierung, std::int32_t art, F objekt) {
    std::vector<StammAenderung> aenderungen;
    for (const R* record : records)
        if (!(record->m_dateChangeDate < seit))
            aenderungen.push_back(
                AenderungOf(*record, art, objekt(*record), NummerOf(*record), record->m_strBezeichnung));
    Sortiere(aenderungen, sortierung);
    return aenderungen;
}

} // namespace zerna
