/*
 * Builds a run of months without gaps from revenues and payments, and works out for each month how
 * far payments are ahead of revenue. Because the months follow each other directly, the distance
 * from the first month is the index of a month, and lookups and sums rest on that. Erweitere has
 * to cover a month before Im may reach it. Courses can be added together and condensed to years.
 */
#include "planning/projektverlauf.h"

#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::int32_t dezimalen = 8; // more than amounts have

void Addiere(Kumulationsvorgang& summe, const Kumulationsvorgang& monat) {
    for (const auto wert :
         {&Kumulationsvorgang::umsatz, &Kumulationsvorgang::zahlung, &Kumulationsvorgang::mtlDiff,
          &Kumulationsvorgang::mtlBV, &Kumulationsvorgang::lfdDiff, &Kumulationsvorgang::lfdBV})
        summe.*wert = GerundetAuf(summe.*wert + monat.*wert, dezimalen);
}

TMonatJahr Dezember(TMonatJahr monat) {
    return {monat.Datum().m_sJahr, 12};
}

} // namespace

Projektverlauf::Projektverlauf(const std::vector<Zahlungsvorgang>& vorgaenge) {
    for (const Zahlungsvorgang& vorgang : vorgaenge) {
        if (vorgang.monat.IsEmpty()) continue;
        // Going on to December carries an advance that is still open after the last entry to the
        // end of its year.
        Erweitere(vorgang.monat, Dezember(vorgang.monat));
        Kumulationsvorgang& monat = Im(vorgang.monat);
        (vorgang.art == Zahlungsvorgang::Umsatz ? monat.umsatz : monat.zahlung) += vorgang.betrag;
    }
    // This takes a second pass, because entries may come in any order while running values need
    // the months in sequence. With payment 100 and then revenues of 60 and 60 in the next two
    // months, lfdDiff is 100, 40, -20, lfdBV is 100, 40, 0 and mtlBV is 100, -60, -40.
    Kumulationsvorgang bisher;
    for (Kumulationsvorgang& monat : m_monate) {
        monat.mtlDiff = GerundetAuf(monat.zahlung - monat.umsatz, dezimalen);
        monat.lfdDiff = GerundetAuf(bisher.lfdDiff + monat.mtlDiff, dezimalen);
        monat.lfdBV = std::max(monat.lfdDiff, 0.0);
        monat.mtlBV = GerundetAuf(monat.lfdBV - bisher.lfdBV, dezimalen);
        bisher = monat;
    }
}

Projektverlauf& Projektverlauf::operator+=(const Projektverlauf& anderer) {
    if (anderer.m_monate.empty()) return *this;
    Erweitere(anderer.m_monate.front().monat, anderer.m_monate.back().monat);
    for (const Kumulationsvorgang& monat : anderer.m_monate) Addiere(Im(monat.monat), monat);
    return *this;
}

// The running values of a year are those of its December.
std::vector<Kumulationsvorgang> Projektverlauf::Jahre() const {
    std::vector<Kumulationsvorgang> jahre;
    for (const Kumulationsvorgang& monat : m_monate) {
        const TMonatJahr dezember = Dezember(monat.monat);
        if (jahre.empty() || jahre.back().monat != dezember) jahre.push_back({.monat = dezember});
        Kumulationsvorgang& jahr = jahre.back();
        // Clearing these before each addition leaves the values of the last month added, while the
        // other fields sum up.
        jahr.lfdDiff = jahr.lfdBV = 0;
        Addiere(jahr, monat);
    }
    return jahre;
}

const Kumulationsvorgang* Projektverlauf::Find(TMonatJahr monat) const {
    const bool liegtDarin =
        !m_monate.empty() && monat >= m_monate.front().monat && monat <= m_monate.back().monat;
    return liegtDarin ? &m_monate[static_cast<std::size_t>(monat - m_monate.front().monat)] : nullptr;
}

Kumulationsvorgang& Projektverlauf::Im(TMonatJahr monat) {
    return m_monate[static_cast<std::size_t>(monat - m_monate.front().monat)];
}

void Projektverlauf::Erweitere(TMonatJahr erster, TMonatJahr letzter) {
    if (m_monate.empty()) m_monate.push_back({.monat = erster});
    // Earlier months are collected apart and inserted in one go, as front() must stay the old
    // first month while the loop runs.
    std::vector<Kumulationsvorgang> davor;
    for (TMonatJahr monat = erster; monat < m_monate.front().monat; monat += 1)
        davor.push_back({.monat = monat});
    m_monate.insert(m_monate.begin(), davor.begin(), davor.end());
    for (TMonatJahr monat = m_monate.back().monat; monat < letzter;)
        m_monate.push_back({.monat = monat += 1});
}

} // namespace zerna
