/*
 * Works out a period's month from its number, and the number from a date; closing periods 13 to 15
 * skip the count from the year's begin.
 */
#include "fwcore/periode.h"

#include "fwcore/monatjahr.h"

inline namespace zerna {

namespace {

bool IsAbschluss(std::int32_t monat) {
    return monat >= 13 && monat <= 15;
}

} // namespace

TPeriode::TPeriode(std::int32_t nummer, PtDate beginn, PtDate ende)
    : m_nummer(nummer) {
    if (IsAbschluss(nummer)) {
        m_datum = {ende.m_sJahr, nummer, 1};
        return;
    }
    TMonatJahr monat(beginn);
    // With a begin in July, number 3 adds 2 months and gives 1 September.
    monat += nummer - 1;
    m_datum = monat.Datum(1);
}

void TPeriode::SetPeriode(PtDate datum, PtDate beginn) {
    m_datum = {datum.m_sJahr, datum.m_bMonat, 1};
    m_nummer = IsAbschluss(datum.m_bMonat) ? datum.m_bMonat : TMonatJahr(datum) - TMonatJahr(beginn) + 1;
}

} // namespace zerna
