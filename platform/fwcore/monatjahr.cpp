/*
 * Shifts dates by months and finds the last day of a month, both through TMonatJahr's running
 * count of months.
 */
#include "fwcore/monatjahr.h"

#include <chrono>

inline namespace zerna {

PtDate TMonatJahr::Verschoben(PtDate datum, std::int32_t monate) {
    if (datum.IsEmpty()) return datum;
    TMonatJahr ziel(datum);
    ziel += monate;
    const PtDate ende = LetzterTag(ziel.Datum());
    // 28 February 2023 plus one month gives 31 March; 30 January 2023 gives 28 February by the
    // line below.
    if (datum.m_bTag >= LetzterTag(datum).m_bTag) return ende;
    return ziel.Datum(std::min(datum.m_bTag, ende.m_bTag));
}

PtDate TMonatJahr::LetzterTag(PtDate monat) {
    if (monat.IsEmpty()) return monat;
    const PtDate datum = TMonatJahr(monat).Datum();
    const auto letzter = std::chrono::year(datum.m_sJahr) / datum.m_bMonat / std::chrono::last;
    return {datum.m_sJahr, datum.m_bMonat, static_cast<int>(static_cast<unsigned>(letzter.day()))};
}

} // namespace zerna
