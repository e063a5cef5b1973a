/*
 * Keeps values by place, account and kind, and adds them up over the accounts. A record counts in
 * Summe once Merke has taken it.
 */
#include "kontosummen.h"

#include "postings/eingabepuffer.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <functional>

inline namespace zerna {

using namespace imports;

void Kontosummen::Merke(const Ort& ort, std::int32_t wertart, std::span<const double> werte,
                        const Importsatz& satz) {
    if (!m_nachKonten) m_werte.clear(); // each record is for itself
    // The kinds of posting belong to the key, so debit and credit records of one account add up
    // instead of replacing each other.
    Werte& vomKonto = m_werte[ort][{satz.herkunft, satz.konto, satz.unterkonto, satz.buchungsarten}];
    // A total has its fixed and variable part in it.
    std::erase_if(vomKonto, [&](const auto& each) {
        // A fixed part of 60 removes an earlier total of 100, and the reverse. Fixed and variable
        // stay side by side.
        return each.first != Belegwert::Menge && wertart != Belegwert::Menge &&
               (each.first == Belegwert::Gesamt || wertart == Belegwert::Gesamt);
    });
    vomKonto[wertart].assign(werte.begin(), werte.end());
}

std::vector<double> Kontosummen::Summe(const Ort& ort, std::int32_t wertart) const {
    std::vector<double> summe;
    const auto konten = m_werte.find(ort);
    if (konten == m_werte.end()) return summe;
    for (const auto& [konto, werte] : konten->second) {
        const auto found = werte.find(wertart);
        if (found == werte.end()) continue;
        // The sum has to grow first, as transform stops at the shorter range.
        summe.resize(std::max(summe.size(), found->second.size()));
        std::ranges::transform(found->second, summe, summe.begin(), std::plus());
    }
    std::ranges::for_each(summe, Runde);
    return summe;
}

} // namespace zerna
