// What the operations on batches share: which can be changed, what they are called, and how lists of their
// records are walked.
#pragma once

#include "postings/zustand.h"

inline namespace zerna {

class TKostKreis;

namespace postings {

// "3.2024", as names of batches tell their month.
inline PtString MonatJahr(const PtDate& datum) {
    return PtString(datum.m_bMonat) + "." + PtString(datum.m_sJahr);
}

// How the name of a batch ends whose postings of that month were made from a recurring one.
inline PtString DauerbuchungenIm(const PtDate& monat) {
    return " DB: " + MonatJahr(monat);
}

// Calls `each` for the records that are there, up to the first failure. One that can't be read is a failure.
template<class T, class F> Status Jeden(PtOnDemandSet<T>& liste, F each) {
    Ref<T> record;
    for (std::int32_t position = 0;; ++position) {
        const Status found = liste.Get(record.Out(), position);
        if (found.IsEnd()) return Status::Done;
        if (found.IsGone()) continue;
        const Status done = found.Ok() ? each(*record) : found;
        if (!done.Ok()) return done;
    }
}

// One of them has any.
inline bool HabenBelege(const PtOnDemandSet<KostBuchungsStapel>& stapel) {
    for (const Ref<KostBuchungsStapel>& each : stapel)
        if (!each->m_setKostBelege.IsEmpty()) return true;
    return false;
}

// A damaged voucher may name a row or a cost centre that takes no postings. Its amount is where it was
// posted, and the reconciliation finds it there.
bool IsFalschBenannt(TKostKreis& kreis, const KostBeleg& beleg);

// Answers the result of locking a batch, and tells the user if somebody else is editing it.
Status MeldeSperre(const KostBuchungsStapel& stapel, Status locked);

inline bool IsBebuchbar(const KostBuchungsStapel& stapel) {
    return stapel.m_Buchungsstatus == StapelOffen || stapel.m_Buchungsstatus == StapelAktuell ||
           stapel.m_Buchungsstatus == StapelDauer;
}
// It keeps the place of one in the journal that was opened again.
inline bool IsPlatzhalter(const KostBuchungsStapel& stapel) {
    return stapel.m_Buchungsstatus == StapelJournalisiert && stapel.m_setKostBelege.IsEmpty();
}

} // namespace postings

} // namespace zerna
