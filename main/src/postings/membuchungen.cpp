/*
 * Holds the entries of one batch as a filtered and sorted selection and hands them out one at a
 * time, each wrapped in a new object. Filter turns the selection into a database query, adds
 * entries whose counterpart matches where the kind of batch calls for it, and has two of the
 * orders worked out in memory afterwards. All of this fills m_gezeigte, which Step then reads by
 * position. A changed sort direction shows only after the next Filter.
 */
#include "postings/membuchungen.h"

#include "stapelstatus.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Query = PtQuery<KostBeleg>;

// Blank fields add no condition, and an amount of 0 counts as blank. Otherwise 12.5 finds what
// lies strictly between 12.499 and 12.501, as doubles are not compared for equality.
Query Bedingungen(const TKostMemBuchungen::Auswahl& auswahl) {
    Query query;
    if (!auswahl.belegNr.IsEmpty()) query.Match(&KostBeleg::m_BelegNr, "*" + auswahl.belegNr + "*");
    if (!auswahl.kostenart.IsNone()) query.Set(&KostBeleg::m_KostenArt, auswahl.kostenart.ToUInt32());
    if (!auswahl.kostenstelle.IsNone())
        query.Set(&KostBeleg::m_KostenStelle, auswahl.kostenstelle.ToUInt32());
    if (!IsGleich(auswahl.betrag, 0))
        query.Set(&KostBeleg::m_Betrag, auswahl.betrag - 0.001, Op::Greater)
            .Set(&KostBeleg::m_Betrag, auswahl.betrag + 0.001, Op::Less);
    return query;
}

void Sortiere(Query& query, std::int32_t sortierung, Order richtung) {
    switch (sortierung) {
    case TKostMemBuchungen::NachBuchungsNr:
        query.SortBy(&KostBeleg::m_BuchungsNr, richtung);
        return;
    case TKostMemBuchungen::NachBelegDatum:
        query.SortBy(&KostBeleg::m_BelegDatum, richtung);
        return;
    case TKostMemBuchungen::NachKostenart:
        query.SortBy(&KostBeleg::m_KostenArt, richtung);
        return;
    case TKostMemBuchungen::NachKostenstelle:
        query.SortBy(&KostBeleg::m_KostenStelle, richtung);
        return;
    case TKostMemBuchungen::NachBetrag:
        query.SortBy(&KostBeleg::m_Betrag, richtung);
        return;
    // Document number and text end here too: Filter sorts by them once the query has run.
    default:
        return;
    }
}

} // namespace

TKostMemBuchungen::TKostMemBuchungen(TKostBuchBelege& belege)
    : m_belege(Ref<TKostBuchBelege>::Hold(&belege)) {
    belege.LoadInOndemandSet(m_gezeigte);
}

void TKostMemBuchungen::SetSortMode(std::int32_t richtung) {
    if (richtung == 0 || richtung == 1) m_richtung = richtung == 0 ? Order::Ascending : Order::Descending;
}

Status TKostMemBuchungen::Filter(std::int32_t sortierung, const Auswahl& auswahl) {
    const KostBuchungsStapel& stapel = m_belege->GetBuchungsstapel().GetRecord();
    const Query bedingungen = Bedingungen(auswahl);
    // The conditions stay free of sorting, as they are used again for the counterparts and IsEmpty
    // has to judge them alone.
    Query eigene = bedingungen;
    Sortiere(eigene, sortierung, m_richtung);
    m_gezeigte.Clear();
    Status asked = stapel.m_setKostBelege.Query(eigene, m_gezeigte);
    const bool mitGegenseite =
        stapel.m_sArt == TKostBuchungsstapel::Umgekehrt || stapel.m_sArt == TKostBuchungsstapel::Umlagen;
    // Without a condition the first query has already returned every entry.
    if (asked.Ok() && mitGegenseite && !bedingungen.IsEmpty()) {
        PtOnDemandSet<KostBeleg> ueberGegenseite;
        asked = stapel.m_setKostBelege.Query(Query().Has(&KostBeleg::m_Umbuchungsbeleg, bedingungen),
                                             ueberGegenseite);
        // An entry can match both by itself and through its counterpart, but is to be shown once.
        for (const Ref<KostBeleg>& beleg : ueberGegenseite)
            if (!m_gezeigte.Contains(*beleg)) m_gezeigte.Append(*beleg);
    }
    if (asked.Ok() && sortierung == NachBelegNr) asked = SortiereNach(&KostBeleg::m_BelegNr);
    if (asked.Ok() && sortierung == NachText) asked = SortiereNach(&KostBeleg::m_BuchungsText);
    return asked;
}

// The set is read completely before it is cleared, so a failed read leaves it as it was.
// Descending turns the comparison round, not the result, which keeps entries with equal keys in
// their previous order either way.
Status TKostMemBuchungen::SortiereNach(PtString KostBeleg::*text) {
    std::vector<std::pair<std::pair<bool, PtString>, PtReference>> sortiert;
    const Status gelesen = postings::Jeden(m_gezeigte, [&](const KostBeleg& beleg) {
        sortiert.emplace_back(NumberOrder(beleg.*text), &beleg);
        return Status();
    });
    if (!gelesen.Ok()) return gelesen;
    std::ranges::stable_sort(sortiert, [&](const auto& a, const auto& b) {
        return m_richtung == Order::Ascending ? a.first < b.first : b.first < a.first;
    });
    m_gezeigte.Clear();
    for (const auto& [schluessel, beleg] : sortiert) m_gezeigte.Append(beleg);
    return Status::Done;
}

Status TKostMemBuchungen::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    Ref<KostBeleg> record;
    const Status found = m_gezeigte.Get(record.Out(), position);
    // A deleted entry is shown as a blank one and keeps its position.
    if (found.IsGone()) record = MakeRef<KostBeleg>(m_belege->GetBuchungsstapel().GetRecord().Base());
    if (!record) return found.IsEnd() ? Status(Status::Failed) : found;
    ++position;
    out = MakeRef<TKostBelegI>(*m_belege, *record, true).Release();
    return Status::Done;
}

} // namespace zerna
