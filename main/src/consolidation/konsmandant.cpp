// A member of a consolidation, and the ranges of its cost centres.
#include "consolidation/konsolidierung.h"

#include "project/change.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::uint32_t groessteNummer = 999'999'999;

// Answers Failed after queueing the text, so a setter can refuse in one return.
Status Verwirf(const char* text) {
    GetMessageQueue().Error() << text;
    return Status::Failed;
}

constexpr const char* ungueltigesVon =
    "Ungültiger Wert!\nDie Von-Kostenstelle darf nicht alphanumerisch,\nNull, "
    "negativ, oder mehr als 9-stellig sein.";

} // namespace

// --- a range

std::int32_t KostKonEntry::FindConflicts(std::uint32_t von, std::uint32_t bis) const {
    // Both ends belong to a range: 100 to 199 meets 199 to 250, but not 200 to 250. Only ranges of
    // the same Kreis can collide. Positions count from 1 and include the entry itself.
    std::int32_t konflikte = 0, position = 0;
    for (const std::unique_ptr<KostKonEntry>& anderer : m_mandant.m_eintraege) {
        ++position;
        const KostKonsEntry& werte = anderer->Werte();
        if (anderer.get() == this || werte.Kreis != m_werte.Kreis || von > werte.BisKSt || werte.VonKSt > bis)
            continue;
        ++konflikte;
        GetMessageQueue().Error() << "Überschneidung an Position " << position << " gefunden.";
    }
    return konflikte;
}

Status KostKonEntry::Setze(const KostKonsEntry& neue) {
    // The new values go in before the search, because FindConflicts compares with the Kreis held
    // in m_werte; a conflict puts the old ones back. Without a first cost centre there is no range
    // to search for.
    const KostKonsEntry bisherige = std::exchange(m_werte, neue);
    const std::int32_t konflikte = neue.VonKSt ? FindConflicts(neue.VonKSt, neue.BisKSt) : 0;
    if (konflikte)
        m_werte = bisherige;
    else
        m_mandant.m_geaendert = true;
    return konflikte;
}

Status KostKonEntry::SetVonKSt(std::uint32_t von) {
    // Has to come before the general test for 0, which would hide this message.
    if (von == 0 && m_werte.BisKSt)
        return Verwirf(
            "Ungültiger Wert!\nWenn bereits eine Bis-Kostenstelle vorliegt,\ndarf die Von-Kostenstelle "
            "nicht auf 0 gesetzt werden.\nAuch alphanumerische Eingaben sind unzulässig.");
    if (von == 0 || von > groessteNummer) return Verwirf(ungueltigesVon);
    if (von == m_werte.VonKSt) return Status::Done;
    KostKonsEntry neue = m_werte;
    neue.VonKSt = von;
    // The end follows where the start passes it: start 500 with end 300, or with none yet, gives
    // 500 to 500.
    neue.BisKSt = std::max(von, m_werte.BisKSt);
    return Setze(neue);
}

Status KostKonEntry::SetBisKSt(std::uint32_t bis) {
    // An end of 0 is not passed as unchanged, so that it reaches a refusal below.
    if (bis && bis == m_werte.BisKSt) return Status::Done;
    if (!m_werte.VonKSt)
        return Verwirf("Bei Eingabe einer Bis-Kostenstelle muss die Von-Kostenstelle größer 0 sein.");
    if (bis == 0 || bis > groessteNummer)
        return Verwirf(
            "Ungültiger Wert!\nDie Bis-Kostenstelle darf nicht alphanumerisch,\nNull, negativ, oder mehr "
            "als 9-stellig sein.");
    if (bis < m_werte.VonKSt)
        return Verwirf(
            "Die Bis-Kostenstelle muss größer sein als die Von-Kostenstelle.\nFalls die Eingabe der "
            "gewünschten Von-Kostenstelle in dieser Zeile\nzu Überschneidungen führt, können Sie die Zeile "
            "löschen\nund die Von-Kostenstelle in einer neuen Zeile eingeben.");
    KostKonsEntry neue = m_werte;
    neue.BisKSt = bis;
    return Setze(neue);
}

Status KostKonEntry::SetDestKSt(std::uint32_t ziel) {
    if (ziel > groessteNummer)
        return Verwirf("Ungültiger Wert!\nDie Eingabe darf nicht negativ, oder mehr als 9-stellig sein.");
    // Only a warning, the target is still stored: end 999,999,000 plus target 1,000 gives ten
    // digits. Added in 64 bits, the sum can't wrap.
    if (ziel && std::uint64_t{m_werte.BisKSt} + ziel > groessteNummer &&
        m_mandant.GetKStMapping() == KStZuordnung::Dynamisch)
        GetMessageQueue().Error()
            << "Achtung!   -   Bei dynamischer Zuordnung ist die Summe aus eingegebenem Wert und "
               "Bis-Kostenstelle mehr als 9-stellig.";
    if (ziel != m_werte.DestKSt) m_mandant.m_geaendert = true;
    m_werte.DestKSt = ziel;
    return ziel ? Status::Done : Status::Failed;
}

Status KostKonEntry::SetKreis(std::int32_t kreis) {
    if (kreis == m_werte.Kreis) return Status::Done;
    // A range that was free in the old Kreis may collide in the new one, so this goes through the
    // search too.
    KostKonsEntry neue = m_werte;
    neue.Kreis = kreis;
    return Setze(neue);
}

// --- a member

TKostKonsMandant::TKostKonsMandant(std::uint32_t nummer, const TKostKonsolidierung& konsolidierung)
    : m_konsolidierung(konsolidierung)
    , m_nummer(nummer)
    , m_zuordnung(konsolidierung.GetKStMapping()) {}

TKostKonsMandant::TKostKonsMandant(const KostKonsMandant& record, const TKostKonsolidierung& konsolidierung)
    : m_konsolidierung(konsolidierung)
    , m_nummer(record.m_ulNummer)
    , m_zuordnung(static_cast<KStZuordnung>(record.m_ulFlags))
    , m_stempel(record) {
    // Each entry refers back to this member, which therefore has to stay where it is in memory.
    for (const KostKonsEntry& eintrag : record.m_setEntries)
        m_eintraege.push_back(std::make_unique<KostKonEntry>(*this, eintrag));
}

void TKostKonsMandant::ToDb(KostKonsMandant& record) {
    record.m_ulFlags = static_cast<std::uint32_t>(m_zuordnung);
    // The flag is cleared as it is read, so a second save without changes keeps the stamp of the
    // last one.
    if (std::exchange(m_geaendert, false)) {
        Stamp(record, record.Base());
        m_stempel = record;
    }
    // Written anew as a whole, so removed entries vanish and the order here becomes the stored
    // one.
    record.m_setEntries.clear();
    for (const std::unique_ptr<KostKonEntry>& eintrag : m_eintraege)
        record.m_setEntries.push_back(eintrag->Werte());
}

void TKostKonsMandant::GetCreateDate(PtString& out) const {
    out = StempelText(m_stempel.m_dateCreateDate);
}
void TKostKonsMandant::GetChangeDate(PtString& out, bool& nurAnlage) const {
    out = StempelText(m_stempel.m_dateChangeDate);
    // Equal stamps mean that nothing changed since creation; without a creation date that can't be
    // said.
    nurAnlage =
        !m_stempel.m_dateCreateDate.IsEmpty() && m_stempel.m_dateCreateDate == m_stempel.m_dateChangeDate;
}

std::int32_t TKostKonsMandant::AddEntry(KostKonEntry*& out) {
    m_eintraege.push_back(std::make_unique<KostKonEntry>(*this, KostKonsEntry()));
    m_geaendert = true;
    // Entries are held by pointer, so this one stays valid when the list grows, until its entry is
    // removed.
    out = m_eintraege.back().get();
    // This is the new count, and so the position from 1; GetAt and RemoveEntry count from 0.
    return static_cast<std::int32_t>(std::ssize(m_eintraege));
}

Status TKostKonsMandant::GetAt(KostKonEntry*& out, std::int32_t position) {
    const bool found = position >= 0 && position < std::ssize(m_eintraege);
    out = found ? m_eintraege[static_cast<std::size_t>(position)].get() : nullptr;
    return found ? Status::Done : Status::Failed;
}

Status TKostKonsMandant::RemoveEntry(std::int32_t position) {
    KostKonEntry* eintrag = nullptr;
    if (const Status found = GetAt(eintrag, position); !found.Ok()) return found;
    m_eintraege.erase(m_eintraege.begin() + position);
    m_geaendert = true;
    return Status::Done;
}

bool TKostKonsMandant::EntriesValid() const {
    // One complete entry is enough, and an empty list is not valid.
    return std::ranges::any_of(m_eintraege, [](const std::unique_ptr<KostKonEntry>& eintrag) {
        return eintrag->Werte().VonKSt && eintrag->Werte().BisKSt;
    });
}

void TKostKonsMandant::Sort() {
    // Entries without a start are dropped for good, so pointers to them and positions taken before
    // no longer hold.
    std::erase_if(m_eintraege,
                  [](const std::unique_ptr<KostKonEntry>& eintrag) { return eintrag->Werte().VonKSt == 0; });
    std::ranges::stable_sort(m_eintraege, {}, [](const std::unique_ptr<KostKonEntry>& eintrag) {
        return std::pair(eintrag->Werte().Kreis, eintrag->Werte().VonKSt);
    });
}

// More than a question: it sorts, and so drops entries without a start before it looks.
bool TKostKonsMandant::IsEmpty() {
    Sort();
    return m_eintraege.empty();
}

bool TKostKonsMandant::IsKostkreis(std::int32_t kreis) const {
    return std::ranges::any_of(m_eintraege, [&](const std::unique_ptr<KostKonEntry>& eintrag) {
        return eintrag->Werte().Kreis == kreis;
    });
}

bool TKostKonsMandant::IsKStValid(std::uint32_t kst) const {
    return std::ranges::any_of(m_eintraege, [&](const std::unique_ptr<KostKonEntry>& eintrag) {
        // Holds for any Kreis, unlike GetDestKSt, which needs the right one as well.
        return eintrag->Werte().VonKSt <= kst && kst <= eintrag->Werte().BisKSt;
    });
}

Status TKostKonsMandant::GetDestKSt(std::uint32_t& out, std::int32_t kreis, std::uint32_t kst) const {
    out = 0;
    const auto found = std::ranges::find_if(m_eintraege, [&](const std::unique_ptr<KostKonEntry>& eintrag) {
        const KostKonsEntry& werte = eintrag->Werte();
        return werte.Kreis == kreis && werte.VonKSt <= kst && kst <= werte.BisKSt;
    });
    if (found == m_eintraege.end()) return Status::Failed;
    const std::uint32_t ziel = (*found)->Werte().DestKSt;
    // Fixed sends the whole range to one target. Dynamic adds the target as an offset, so 1,000
    // turns 200 into 1,200, up to nine digits. Otherwise the number stays.
    switch (GetKStMapping()) {
    case KStZuordnung::Fest:
        out = ziel;
        break;
    case KStZuordnung::Dynamisch:
        if (std::uint64_t{ziel} + kst > groessteNummer) return Status::Failed;
        out = ziel + kst;
        break;
    default:
        out = kst;
    }
    // 0 stands for no cost centre, so a missing fixed target fails.
    return out ? Status::Done : Status::Failed;
}

KStZuordnung TKostKonsMandant::GetKStMapping() const {
    // A global mapping outranks the member's own, which is kept for when it no longer applies.
    return m_konsolidierung.IsGlobalKStMapping() ? m_konsolidierung.GetKStMapping() : m_zuordnung;
}

void TKostKonsMandant::SetKStMapping(KStZuordnung zuordnung) {
    m_geaendert |= zuordnung != m_zuordnung;
    m_zuordnung = zuordnung;
}

} // namespace zerna
