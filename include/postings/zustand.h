// What has become of a batch and of a voucher, as their records hold it.
#pragma once

#include "ledgerstore/kostbuchungsstapel.h"

inline namespace zerna {

namespace postings {

enum Stapelstatus : std::int32_t {
    StapelOffen = 0, // some vouchers are not posted
    StapelAktuell = 1,
    StapelJournalisiert = 7,
    StapelAbgebrochen = 6, // an earlier version stopped while it journalised
    StapelDauer = 100,     // its vouchers are templates
};

enum Belegstatus : std::int32_t {
    BelegOffen = 0,
    BelegGebucht = 1, // its amount is in the values
    BelegJournalisiert = 7,
    BelegNeu = 100,
};

// In the values, if it has a cost centre.
inline bool IsGebucht(const KostBeleg& beleg) {
    return beleg.m_Aktualisiert != BelegOffen && beleg.m_Aktualisiert != BelegNeu;
}

} // namespace postings

} // namespace zerna
