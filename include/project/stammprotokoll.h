// The report on changes of master data: who changed which unit, cost centre or row, and when.
#pragma once

#include "ledgerstore/stempel.h"
#include "project/export.h"

#include <algorithm>
#include <vector>

// A date of a stamp as people read it; "vor Stand 3/2005" where none was noted.
ZERNA_API PtString StempelText(const PtDate& datum);

struct StammAenderung {
    std::int32_t art = 0; // 1 unit, 2 cost centre, 3 row
    PtString objekt, user, angelegt, geaendert, nummer, name;
};

ZERNA_API StammAenderung AenderungOf(const Stempel& stempel, std::int32_t art, const PtString& objekt,
                                     std::uint32_t nummer, const PtString& name);

// Puts records that come by number in the order of the report: 0 by number, 1 the latest change first, 2 by
// user.
template<class R> void SortByAenderung(std::vector<const R*>& records, std::int32_t sortierung) {
    const auto later = [](const Stempel* a, const Stempel* b) {
        return a->m_dateChangeDate != b->m_dateChangeDate ? b->m_dateChangeDate < a->m_dateChangeDate
                                                          : a->m_strChangeUser < b->m_strChangeUser;
    };
    const auto byUser = [](const Stempel* a, const Stempel* b) {
        return a->m_strChangeUser != b->m_strChangeUser ? a->m_strChangeUser < b->m_strChangeUser
                                                        : b->m_dateChangeDate < a->m_dateChangeDate;
    };
    if (sortierung == 1) std::stable_sort(records.begin(), records.end(), later);
    if (sortierung == 2) std::stable_sort(records.begin(), records.end(), byUser);
}
