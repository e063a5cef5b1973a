// The report on changes of master data: who changed which unit, cost centre or row, and when.
#pragma once

#include "ledgerstore/stempel.h"
#include "project/export.h"

#include <algorithm>
#include <vector>

inline namespace zerna {

// A date of a stamp as people read it; "vor Stand 3/2005" where none was noted.
ZERNA_API PtString StempelText(const PtDate& datum);

struct StammAenderung {
    // 1 unit, 2 cost centre, 3 row, 4 distribution key, 5 report definition, 6 cost-centre scheme, 7 row
    // scheme, 8 column scheme
    std::int32_t art = 0;
    PtString objekt, user, angelegt, geaendert, nummer, name;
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

// The records that were changed since a date, which come by number: so again (0), the latest change first
// (1), or by user (2).
template<class R>
std::vector<const R*> GeaenderteSeit(std::vector<const R*> records, const PtDate& seit,
                                     std::int32_t sortierung) {
    const auto later = [](const R* a, const R* b) {
        return a->m_dateChangeDate != b->m_dateChangeDate ? b->m_dateChangeDate < a->m_dateChangeDate
                                                          : a->m_strChangeUser < b->m_strChangeUser;
    };
    const auto byUser = [](const R* a, const R* b) {
        return a->m_strChangeUser != b->m_strChangeUser ? a->m_strChangeUser < b->m_strChangeUser
                                                        : b->m_dateChangeDate < a->m_dateChangeDate;
    };
    std::erase_if(records, [&](const R* record) { return record->m_dateChangeDate < seit; });
    if (sortierung == 1) std::ranges::stable_sort(records, later);
    if (sortierung == 2) std::ranges::stable_sort(records, byUser);
    return records;
}

// Their lines in the report. `objekt` names the kind of one.
template<class R, class F>
std::vector<StammAenderung> StammProtokoll(std::vector<const R*> records, const PtDate& seit,
                                           std::int32_t sortierung, std::int32_t art, F objekt) {
    std::vector<StammAenderung> aenderungen;
    for (const R* record : GeaenderteSeit(std::move(records), seit, sortierung))
        aenderungen.push_back(
            AenderungOf(*record, art, objekt(*record), NummerOf(*record), record->m_strBezeichnung));
    return aenderungen;
}

} // namespace zerna
