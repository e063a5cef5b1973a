// The fiscal years of a unit, and the months that steer it: posting month, posting lock and forecast. Years
// are found by date, number or neighbour; the list follows the stored years, whoever changed them.
#include "project/kostkreis.h"

#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/failedread.h"
#include "utilbox/messagequeue.h"
#include "values/vortragsgrundlage.h"

#include <algorithm>
#include <ranges>
#include <span>

inline namespace zerna {

namespace {

constexpr std::uint32_t prognoseModus = 0xFFFF; // of the forecast word; others use the bits above

// Checks the range for all callers, who may pass -1 or the size of the list for "not found". The
// caller receives a reference of his own to the year and has to release it, as Ref::Out does for
// him.
Status HandOutYear(const std::vector<Ref<TKostWJ>>& jahre, std::ptrdiff_t position, TKostWJ*& out) {
    out = nullptr;
    if (position < 0 || position >= std::ssize(jahre)) return Status::Failed;
    out = Ref(jahre[static_cast<std::size_t>(position)]).Release();
    return Status::Done;
}

// The number of the first year whose carry-forward is not up to date, 0 for none.
std::int32_t ErstesOhneVortrag(TKostKreis& kreis, std::span<const Ref<TKostWJ>> jahre) {
    // If the basis of the carry-forwards no longer holds, none of them counts, and the first year
    // is the answer whatever it says itself.
    const bool alle = !jahre.empty() && !GiltVortragsgrundlage(kreis);
    const auto veraltet =
        std::ranges::find_if(jahre, [&](const auto& wj) { return alle || !wj->IsVortragUpToDate(); });
    return veraltet == jahre.end() ? 0 : (*veraltet)->GetNummer();
}

} // namespace

// A year that is still there keeps its object, so that those who hold it go on with it. What can't be one is
// left out, and was not read.
void TKostKreis::InitWJs() {
    if (!m_record) {
        GetMessageQueue().Error("kostkreis") << "Kostkreis ist zur Anlagezeit nicht vorhanden gewesen.";
        return;
    }
    // Nearly everything here passes through this, so the list is rebuilt only after the count of
    // changes to stored years has moved.
    const std::uint64_t stand = m_record->Base().Changes<KostWj>();
    if (m_standJahre == stand) return;
    // Noted before the years are read, so an unreadable one is reported once per change and not at
    // each access.
    m_standJahre = stand;
    std::vector<Ref<TKostWJ>> jahre;
    for (const Ref<KostWj>& record : m_record->m_setWJ) {
        if (!TKostWJ::SindGrenzen(record->m_dateBeginn, record->m_dateEnde)) {
            (void)FailedRead::Refuse(
                "Ein Wirtschaftsjahr hat keinen lesbaren Beginn oder kein lesbares Ende.",
                record->Base().File().Native());
            continue;
        }
        // Counts the years taken over, not the stored ones: if the second of three is unreadable,
        // the third gets number 2. Number and position thus always differ by 1.
        const auto nummer = static_cast<std::int32_t>(jahre.size()) + 1;
        const auto bekannt = std::ranges::find(m_jahre, record.Get(), &TKostWJ::GetRecord);
        jahre.push_back(bekannt == m_jahre.end() ? MakeRef<TKostWJ>(this, record.Get(), nummer) : *bekannt);
        // A year that kept its object may have moved, for instance because one was added in front,
        // and needs its new number.
        jahre.back()->m_nummer = nummer;
    }
    if (jahre == m_jahre) return;
    m_jahre = std::move(jahre);
    // The project's current year is set from the number of open years, less one: three open years
    // give 2. If none is open, it stays as it was.
    const auto offene = std::ranges::count_if(m_jahre, [](const auto& wj) { return !wj->IsGeschlossen(); });
    if (offene > 0 && m_project) m_project->SetAktWJ(static_cast<std::int32_t>(offene) - 1);
}

// The reference leads to the member itself. A later call may replace its contents after a change,
// so don't hold on to iterators or elements across creating or deleting years.
const std::vector<Ref<TKostWJ>>& TKostKreis::AlleWJ() {
    InitWJs();
    return m_jahre;
}

Status TKostKreis::GetKostWJ(std::int32_t position, TKostWJ*& out) {
    return HandOutYear(AlleWJ(), position, out);
}

Status TKostKreis::GetKostWJAt(const PtDate& datum, TKostWJ*& out) {
    const auto& jahre = AlleWJ();
    const auto found = std::ranges::find_if(jahre, [&](const auto& wj) { return wj->IsInWJ(datum); });
    // If no year fits, the distance is the size of the list, which HandOutYear refuses.
    return HandOutYear(jahre, found - jahre.begin(), out);
}

Status TKostKreis::GetKostWJAktuell(TKostWJ*& out) {
    out = nullptr;
    if (!m_project) return Status::Failed;
    PtDate datum{0};
    (void)m_project->GetBuchungsmonat(datum);
    // The year of the posting month comes first; if that month lies in no year, the one in which
    // the project begins is tried.
    if (GetKostWJAt(datum, out).Ok()) return Status::Done;
    (void)m_project->GetBeginDateFirstWJ(datum);
    return GetKostWJAt(datum, out);
}

Status TKostKreis::GetNextWJ(const TKostWJ* wj, TKostWJ*& out) {
    const auto& jahre = AlleWJ();
    const auto found = std::ranges::find(jahre, wj, &Ref<TKostWJ>::Get);
    return HandOutYear(jahre, found - jahre.begin() + 1, out);
}

Status TKostKreis::GetPrevWJ(const TKostWJ* wj, TKostWJ*& out) {
    const auto& jahre = AlleWJ();
    const auto found = std::ranges::find(jahre, wj, &Ref<TKostWJ>::Get);
    // Without the special case an unknown year would give the last position, and the last year
    // would pass for its predecessor. GetNextWJ needs none, since one past the end is refused
    // anyway.
    return HandOutYear(jahre, found == jahre.end() ? -1 : found - jahre.begin() - 1, out);
}

Status TKostKreis::GetviaDB(const KostWj* record, TKostWJ*& out) {
    const auto& jahre = AlleWJ();
    const auto found = std::ranges::find(jahre, record, &TKostWJ::GetRecord);
    return HandOutYear(jahre, found - jahre.begin(), out);
}

Status TKostKreis::CreateWJID(const PtDate& datum, std::int32_t& nummer) {
    Ref<TKostWJ> wj;
    const Status found = GetKostWJAt(datum, wj.Out());
    // The number counts from 1 and is left untouched if no year holds the date.
    if (found.Ok()) nummer = wj->GetNummer();
    return found;
}

Status TKostKreis::GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende, std::int32_t& zustand) {
    zustand = 0;
    Ref<TKostWJ> wj;
    if (const Status found = GetKostWJ(position, wj.Out()); !found.Ok()) return found;
    beginn = wj->GetBeginn();
    ende = wj->GetEnde();
    zustand = wj->ClosedState();
    return Status::Done;
}

Status TKostKreis::GetWJAt(const PtDate& datum, PtDate& beginn, PtDate& ende, std::int32_t& zustand,
                           bool naechstes) {
    zustand = 0;
    std::int32_t nummer = 0;
    const Status found = CreateWJID(datum, nummer);
    // As positions count from 0, the number of a year is the position of the next. A date in the
    // second year gives 2: position 1 is that year, position 2 the following one.
    return found.Ok() ? GetWJ(naechstes ? nummer : nummer - 1, beginn, ende, zustand) : found;
}

// --- new years

Status TKostKreis::CreateWJ(const PtDate& beginn, const PtDate& ende, bool geschlossen, bool vorn) {
    const Status created =
        ChangeRecord(m_record.Get(), [&] { return NeuesWJ(beginn, ende, geschlossen, vorn); });
    // Done after the change, whether or not it succeeded, so that the list agrees with what is
    // stored.
    InitWJs();
    return created;
}

Status TKostKreis::NeuesWJ(const PtDate& beginn, const PtDate& ende, bool geschlossen, bool vorn) {
    if (const Status moeglich = TKostWJ::PruefeGrenzen(beginn, ende); !moeglich.Ok()) return moeglich;
    const auto& jahre = AlleWJ();
    // A new year has to lie wholly before the first or after the last one, compared by month; gaps
    // are allowed. If the last ends in December 2023, January 2024 passes and December 2023 does
    // not.
    const bool passt = jahre.empty() || (vorn ? ende.Monat() < jahre.front()->GetBeginn().Monat()
                                              : beginn.Monat() > jahre.back()->GetEnde().Monat());
    PtBase* const base = GetMandantBase();
    if (!passt || !base) return Status::Failed;

    Ref<Topf> topf;
    // Comes before the year, which refers to it; if it can't be made, no year is added.
    const Status made = TopfManager(*base).CreateTopf(m_project->GetMandant()->GetRecord(), topf);
    if (!made.Ok()) return made;
    const auto wj = MakeRef<KostWj>(*base);
    wj->m_dateBeginn = beginn;
    wj->m_dateEnde = ende;
    wj->m_ulFlags = geschlossen ? TKostWJ::Geschlossen : 0;
    wj->m_odTopf.SetReference(topf.Get());
    if (vorn)
        m_record->m_setWJ.AddHead(*wj);
    else
        m_record->m_setWJ.Append(*wj);
    // An open year at the end becomes the one that is posted to. Closed years and those put in
    // front leave posting month and forecast alone.
    if (geschlossen || vorn) return Status::Done;
    m_record->m_dateBuchungsmonat = beginn;
    // The posting month is now the first of the new year, so the month before would lie outside
    // it. The mode falls back to 0, which uses the posting month itself, and the upper bits are
    // kept.
    if (m_project->IsCompact() && (m_record->m_ulPrognose & prognoseModus) == Prognosemodus::Vormonat)
        m_record->m_ulPrognose &= ~prognoseModus;
    return Status::Done;
}

// --- posting month, posting lock and forecast

Status TKostKreis::SetBuMonate(const PtDate& buchungsmonat, const PtDate& geschlossenBis) {
    if (!m_record) return Status::Failed;
    // Unchanged values are accepted before the rule below is applied, and without a write.
    if (m_record->m_dateBuchungsmonat == buchungsmonat && m_record->m_dateGesperrt == geschlossenBis)
        return Status::Done;
    // The lock has to end before the posting month: with March as posting month, February may be
    // locked and March may not.
    if (geschlossenBis.Monat() >= buchungsmonat.Monat()) return Status::Failed;
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_dateBuchungsmonat = buchungsmonat;
        m_record->m_dateGesperrt = geschlossenBis;
    });
}

// Brings the posting month back into the range of the years when these have changed, and writes
// only if it has to move.
Status TKostKreis::HalteBuchungsmonat() {
    const auto& jahre = AlleWJ();
    if (jahre.empty()) // what is gone can't be closed: a new year would begin with it
        return ChangeRecord(m_record.Get(),
                            [&] { m_record->m_dateBuchungsmonat = m_record->m_dateGesperrt = PtDate(0); });
    const PtDate bisher = m_record->m_dateBuchungsmonat;
    const auto letztes = std::ranges::find_if(jahre | std::views::reverse,
                                              [](const auto& wj) { return !wj->IsGeschlossen(); });
    PtDate monat = bisher;
    // With 2022 as first year, March 2021 becomes January 2022. If the last open year ends in
    // December 2023, February 2024 goes back to December, provided the lock ends before it. With
    // December locked it stays, or the posting month would fall into the locked time, which
    // SetBuMonate refuses.
    if (bisher.Monat() < jahre.front()->GetBeginn().Monat())
        monat = jahre.front()->GetBeginn();
    else if (letztes != jahre.rend() && bisher.Monat() > (*letztes)->GetEnde().Monat() &&
             (*letztes)->GetEnde().Monat() > m_record->m_dateGesperrt.Monat()) // else all of it is done
        monat = (*letztes)->GetEnde();
    // An empty posting month stays empty, although it compares as earlier than the first year.
    if (bisher.IsEmpty() || monat == bisher) return Status::Done;
    return ChangeRecord(m_record.Get(), [&] { m_record->m_dateBuchungsmonat = monat; });
}

std::int32_t TKostKreis::GetPrognoseDatum(PtDate& out) {
    const auto modus = static_cast<std::int32_t>(Read(&KostKreis::m_ulPrognose) & prognoseModus);
    // With March 2024 as posting month, mode 0 gives March and Vormonat gives February; Datum
    // takes the stored date instead. The choice is made first, so the last step applies to all
    // three.
    out = m_record ? m_record->m_dateBuchungsmonat : PtDate(0);
    if (modus == Prognosemodus::Datum) out = m_record->m_datePrognose;
    if (modus == Prognosemodus::Vormonat) out = TMonatJahr::Verschoben(out.Monat(), -1);
    out = TMonatJahr::LetzterTag(out);
    return modus;
}

Status TKostKreis::SetPrognoseDatum(std::int32_t modus, PtDate datum) {
    if (modus < 0 || modus > Prognosemodus::Datum) return Status::Failed;
    return ChangeRecord(m_record.Get(), [&] {
        // Exchanges the mode alone; the switches in the upper bits belong to other settings.
        m_record->m_ulPrognose =
            (m_record->m_ulPrognose & ~prognoseModus) | static_cast<std::uint32_t>(modus);
        // Emptied in the other modes, so that no old date comes back with a later change of mode.
        m_record->m_datePrognose = modus == Prognosemodus::Datum ? datum : PtDate(0);
    });
}

Status TKostKreis::GetAuswertungsdatum(PtDate& out) {
    out = PtDate(0);
    if (!m_project) return Status::Failed;
    (void)m_project->GetPrognoseDatum(out);
    Ref<TKostWJ> wj;
    // A forecast outside the years is replaced by the beginning of the first one. The result is
    // Done even if that can't be found either, so it doesn't prove that a year exists.
    if (!GetKostWJAt(out, wj.Out()).Ok()) (void)m_project->GetBeginDateFirstWJ(out);
    return Status::Done;
}

// --- what is kept in memory

std::int32_t TKostKreis::ClearCacheMap() {
    // The databases come before the years, so that what is cleared and checked below rests on
    // refreshed data. A database that isn't there is passed over.
    for (PtBase* const base : {GetMandantBase(), GetStammBase(StammZeilen), GetStammBase(StammKostenstellen)})
        if (base) (void)base->RefreshLoaded();
    for (const Ref<TKostWJ>& wj : AlleWJ()) wj->ClearCacheMap();
    ResetKostCategoriesMgmt();
    // Tells the caller where carrying forward has to begin again, 0 if nowhere.
    return ErstesOhneVortrag(*this, AlleWJ());
}

std::int32_t TKostKreis::EmptyCacheIfNeeded() {
    if (m_project && m_project->GetMandant()) (void)m_project->GetMandant()->RefreshLoaded();
    if (m_project && m_project->IsNeedEmptyCache()) return ClearCacheMap();
    const std::span<const Ref<TKostWJ>> jahre = AlleWJ();
    // Leaves out the last year, unlike the full clearing above: of three years two are checked,
    // and a single one gives 0.
    return jahre.empty() ? 0 : ErstesOhneVortrag(*this, jahre.first(jahre.size() - 1));
}

} // namespace zerna
