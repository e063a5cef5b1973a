/*
 * Reads and changes the values and the comments of one cost centre in one fiscal year. Values lie
 * ordered by row and kind, and readers look an entry up by that pair. SetValue and SetValueRange
 * fetch or make the entry, stamp it and only then write numbers, because the stamp depends on the
 * old ones. Comments are ordered by row, period and simulation; the change data beside them lie in
 * a plain vector that is searched from the front. Operations that change comments or change data
 * end in Outcome, which looks at both lists.
 */
#include "ledgerstore/kostwerte.h"

#include <algorithm>
#include <cassert>

inline namespace zerna {

const StoredClass<KostWerteKSt> kostWerteKSt("KostWerteKSt");
const StoredClass<Kostenwerte> kostenwerte("Kostenwerte");
const StoredClass<KostKommentare> kostKommentare("KostKommentare");

namespace {

// Has to count as not Ok: GetExtValueRange dereferences an entry as soon as GetValueRange answers
// Ok.
constexpr std::int32_t NothingStored = 1;

KostZeileWert Keys(std::uint32_t zeile, std::uint16_t art) {
    KostZeileWert keys;
    keys.m_ulZeile = zeile;
    keys.m_wArt = art;
    return keys;
}

// An old value of which nobody knows when it was made does not begin with a change.
void Stamp(KostZeileWert& entry, const PtString& user, std::int16_t aenderungsart, PtDate datum) {
    // The last value, the carry-forward, is left out of the test. An entry that holds only a
    // carry-forward of 500 still gets its creation date with the first planning; one with 100 in
    // some month and no date keeps the empty date.
    const auto isNull = [](double wert) { return wert == 0; };
    if (entry.m_dateCreateDate.IsEmpty() && std::all_of(entry.m_dWerte, std::end(entry.m_dWerte) - 1, isNull))
        entry.m_dateCreateDate = datum;
    entry.m_dateChangeDate = datum;
    entry.m_strChangeUser = user;
    entry.m_sAenderungsart = aenderungsart;
}

// Answers whether there was any.
template<class E, class Condition> bool RemoveIf(PtValues<E>& values, Condition condition) {
    const std::size_t before = values.size();
    // Runs from the back, so that a removal shifts only entries that were already tested. An empty
    // list ends the loop at once.
    for (std::size_t i = before; i-- > 0;) {
        if (condition(values[i])) values.RemoveAt(i);
    }
    return values.size() < before;
}

} // namespace

// --- values

Status KostWerteKSt::GetValue(double& out, std::uint32_t zeile, std::uint16_t art,
                              std::uint16_t periode) const {
    // Set before the checks, so that a failed call leaves 0 as well.
    out = 0;
    // Period 12 is valid and reads the carry-forward; 13 and above fail.
    if (periode >= KostZeileWert::Perioden) return Status::Failed;
    const KostZeileWert* entry = m_setZeileWert.Find(Keys(zeile, art));
    if (!entry) return NothingStored;
    out = entry->m_dWerte[periode];
    return Status::Done;
}

Status KostWerteKSt::GetValueRange(KostZeileWert::Werte& out, std::uint32_t zeile, std::uint16_t art) const {
    const KostZeileWert* entry = m_setZeileWert.Find(Keys(zeile, art));
    if (entry)
        std::copy(std::begin(entry->m_dWerte), std::end(entry->m_dWerte), out);
    else
        std::fill(std::begin(out), std::end(out), 0.0);
    return entry ? Status::Done : NothingStored;
}

Status KostWerteKSt::GetExtValueRange(KostZeileWert::Werte& fix, KostZeileWert::Werte& variabel,
                                      KostZeileWert::Werte& menge, std::uint32_t zeile, std::uint16_t basis,
                                      KostZeileWert* stempel) const {
    if (stempel) *stempel = {};
    Status result = NothingStored;
    for (auto* werte : {&fix, &variabel, &menge}) {
        // The kind moves on even if nothing is stored for it, which keeps each array with its own
        // kind: a basis of 16 reads 16, 17 and 18.
        const std::uint16_t art = basis++;
        if (!GetValueRange(*werte, zeile, art).Ok()) continue;
        const KostZeileWert& entry = *m_setZeileWert.Find(Keys(zeile, art));
        // The first entry found is taken whatever its date, even an empty one. After that only a
        // later date replaces it, so on equal dates the lower kind stays.
        if (stempel && (!result.Ok() || entry.m_dateChangeDate > stempel->m_dateChangeDate)) *stempel = entry;
        result = Status::Done;
    }
    return result;
}

std::span<const KostZeileWert> KostWerteKSt::Entries(std::uint32_t zeile, std::uint16_t von,
                                                     std::uint16_t bis) const {
    // The order by row, then kind, puts the wanted entries side by side. From 16 to 18 gives the
    // three kinds of the plan; without a match the span is empty. It views the set itself, so use
    // it up before entries are added or removed.
    const auto first = m_setZeileWert.LowerBound(Keys(zeile, von));
    const auto end = std::find_if(first, m_setZeileWert.end(), [&](const KostZeileWert& entry) {
        return entry.m_ulZeile != zeile || entry.m_wArt > bis;
    });
    return {first, end};
}

void KostWerteKSt::SetValue(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert,
                            bool addieren, const PtString& user, std::int16_t aenderungsart, PtDate datum) {
    assert(periode < KostZeileWert::Perioden);
    KostZeileWert& entry = m_setZeileWert.Edit(Keys(zeile, art));
    // Must come before the value is written: afterwards a new entry would no longer look empty and
    // would get no creation date.
    Stamp(entry, user, aenderungsart, datum);
    entry.m_dWerte[periode] = addieren ? entry.m_dWerte[periode] + wert : wert;
}

void KostWerteKSt::SetValueRange(std::uint32_t zeile, std::uint16_t art, const double* werte,
                                 std::int32_t anzahl, const PtString& user, std::int16_t aenderungsart,
                                 PtDate datum) {
    // With 12 the carry-forward stays as it is, with 13 it is overwritten too. With 0 the entry is
    // still made and stamped.
    assert(anzahl >= 0 && anzahl <= KostZeileWert::Perioden);
    KostZeileWert& entry = m_setZeileWert.Edit(Keys(zeile, art));
    Stamp(entry, user, aenderungsart, datum);
    std::copy_n(werte, anzahl, entry.m_dWerte);
}

void KostWerteKSt::SetVortrag(std::uint32_t zeile, std::uint16_t art, double wert) {
    // A missing entry is made here without dates or user.
    m_setZeileWert.Edit(Keys(zeile, art)).m_dWerte[KostZeileWert::Perioden - 1] = wert;
}

void KostWerteKSt::DeleteEntry(std::uint32_t zeile, std::uint16_t art) {
    if (const KostZeileWert* const entry = m_setZeileWert.Find(Keys(zeile, art)))
        m_setZeileWert.RemoveAt(static_cast<std::size_t>(entry - &m_setZeileWert[0]));
}

Status KostWerteKSt::GetFirstKoA(std::uint32_t& zeile) const {
    zeile = m_setZeileWert.empty() ? 0 : m_setZeileWert[0].m_ulZeile;
    return m_setZeileWert.empty() ? Status::EndOfSet : Status::Done;
}

Status KostWerteKSt::GetNextKoA(std::uint32_t nach, std::uint32_t& zeile) const {
    // Compares rows only and so skips all kinds of the given row: with entries for rows 10, 10 and
    // 20, the row after 10 is 20. The given row need not exist, so a loop can delete it and go on.
    const auto next =
        std::upper_bound(m_setZeileWert.begin(), m_setZeileWert.end(), nach,
                         [](std::uint32_t row, const KostZeileWert& entry) { return row < entry.m_ulZeile; });
    const bool isEnd = next == m_setZeileWert.end();
    zeile = isEnd ? 0 : next->m_ulZeile;
    return isEnd ? Status::EndOfSet : Status::Done;
}

bool KostWerteKSt::HasValue(std::uint16_t periode) const {
    return periode < KostZeileWert::Perioden &&
           std::any_of(m_setZeileWert.begin(), m_setZeileWert.end(),
                       [&](const KostZeileWert& entry) { return entry.m_dWerte[periode] != 0; });
}

// True for an entry of nothing but zeros too, unlike HasValue.
bool KostWerteKSt::HasData(std::uint32_t zeile, std::uint16_t art) const {
    return m_setZeileWert.Find(Keys(zeile, art)) != nullptr;
}

// --- comments

Status KostKommentare::Outcome(bool changed) const {
    // Emptiness goes before the question of change: a call that found nothing to do in an empty
    // record also answers 2. Call this after the lists were changed.
    if (m_setKommentare.empty() && m_setAenderungsdaten.empty()) return 2;
    return changed ? 0 : 1;
}

Status KostKommentare::GetKommentar(PtString& text, std::uint32_t koa, std::uint32_t periode,
                                    std::uint32_t simulation) const {
    const KostKommentar* entry = m_setKommentare.Find({koa, periode, simulation, {}});
    text = entry ? entry->m_strText : PtString();
    return entry ? Status::Done : NothingStored;
}

Status KostKommentare::SetKommentar(const PtString& text, std::uint32_t koa, std::uint32_t periode,
                                    std::uint32_t simulation) {
    PtString before;
    (void)GetKommentar(before, koa, periode, simulation);
    // A missing comment reads as an empty text, so removing one that does not exist ends here. The
    // removal below relies on that: LowerBound then points at the comment itself and not at its
    // successor.
    if (text == before) return Outcome(false);
    const KostKommentar entry{koa, periode, simulation, text};
    if (text.IsEmpty())
        m_setKommentare.RemoveAt(
            static_cast<std::size_t>(m_setKommentare.LowerBound(entry) - m_setKommentare.begin()));
    else
        m_setKommentare.Put(entry);
    return Outcome(true);
}

namespace {

// A template, so that the reader gets a const iterator and the writer one that it can change.
template<class List> auto FindAenderung(List& list, std::uint32_t zeile, std::int32_t simulation) {
    return std::find_if(list.begin(), list.end(), [&](const KostZeileAenderungsdaten& entry) {
        return entry.m_ulZeile == zeile && entry.m_nSimulation == simulation;
    });
}

} // namespace

Status KostKommentare::GetAenderungsdaten(PtDate& datum, PtString& user, std::uint32_t zeile,
                                          std::int32_t simulation) const {
    const auto found = FindAenderung(m_setAenderungsdaten, zeile, simulation);
    const bool isMissing = found == m_setAenderungsdaten.end();
    datum = isMissing ? PtDate(0) : found->m_dateChangeDate;
    user = isMissing ? PtString() : found->m_strChangeUser;
    return isMissing ? NothingStored : Status::Done;
}

Status KostKommentare::SetAenderungsdaten(PtDate datum, const PtString& user, std::uint32_t zeile,
                                          std::int32_t simulation) {
    auto entry = FindAenderung(m_setAenderungsdaten, zeile, simulation);
    // New change data go to the end and count as a change, even with an empty date and user.
    if (entry == m_setAenderungsdaten.end())
        entry = m_setAenderungsdaten.insert(entry, {zeile, simulation, PtDate(0), {}});
    else if (entry->m_dateChangeDate == datum && entry->m_strChangeUser == user)
        return Outcome(false);
    entry->m_dateChangeDate = datum;
    entry->m_strChangeUser = user;
    return Outcome(true);
}

Status KostKommentare::DeleteEntriesKoA(std::uint32_t koa) {
    const bool comments =
        RemoveIf(m_setKommentare, [&](const KostKommentar& entry) { return entry.m_ulKoA == koa; });
    // Computed apart from the comments, because a joined condition with || would skip this list
    // once a comment had been removed.
    const auto changes = std::erase_if(
        m_setAenderungsdaten, [&](const KostZeileAenderungsdaten& entry) { return entry.m_ulZeile == koa; });
    return Outcome(comments || changes);
}

Status KostKommentare::DeleteEntriesSimulation(std::uint32_t simulation) {
    const bool comments = RemoveIf(
        m_setKommentare, [&](const KostKommentar& entry) { return entry.m_ulSimulation == simulation; });
    const auto changes = std::erase_if(m_setAenderungsdaten, [&](const KostZeileAenderungsdaten& entry) {
        // The two lists count differently: comments have 1 for the plan and n + 1 for alternative
        // n, change data 0 and n. A simulation of 3 thus removes comments with 3 and change data
        // with 2.
        return static_cast<std::uint32_t>(entry.m_nSimulation + 1) == simulation;
    });
    return Outcome(comments || changes);
}

Status KostKommentare::GetFirst(PtString& text, std::uint32_t& koa, std::uint32_t& periode,
                                std::uint32_t& simulation) const {
    koa = periode = simulation = 0; // before all of them, because periods count from 1
    return GetNext(text, koa, periode, simulation);
}

Status KostKommentare::GetNext(PtString& text, std::uint32_t& koa, std::uint32_t& periode,
                               std::uint32_t& simulation) const {
    const KostKommentar keys{koa, periode, simulation, {}};
    auto next = m_setKommentare.LowerBound(keys);
    // Steps on only if the given comment still exists. If it was deleted meanwhile, LowerBound
    // already stands on its successor, so a loop may delete as it goes.
    if (next != m_setKommentare.end() && m_setKommentare.Find(keys)) ++next;
    // At the end the keys and the text keep what the caller passed in.
    if (next == m_setKommentare.end()) return Status::EndOfSet;
    koa = next->m_ulKoA;
    periode = next->m_ulPeriode;
    simulation = next->m_ulSimulation;
    text = next->m_strText;
    return Status::Done;
}

} // namespace zerna
