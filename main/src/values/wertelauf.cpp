/*
 * Changes several value records of a year as one unit. Each record is locked once and held in
 * m_werte, so repeated requests work on the same object; the first one also marks the year's
 * carry-forward as outdated. Failures gather in m_failure, and Commit stores everything held,
 * releases the locks and ends the unit only if there were none.
 */
#include "values/wertelauf.h"

#include "objectdb/ptallset.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"

inline namespace zerna {

struct Wertelauf::Sperre {
    // Unlocks only what was locked here: gesperrt starts as failed, and a borrowed lock stays with
    // its holder.
    ~Sperre() {
        if (gesperrt.Ok() && !geliehen) (void)werte->UnLockObject();
    }

    Ref<TKostWerteKSt> werte;
    Status gesperrt = Status::Failed;
    bool geliehen = false; // from a lock that goes on
};

Wertelauf::Wertelauf(TKostWJ& wj)
    : m_wj(wj)
    , m_unit(wj.GetRecord()->Base(), Join::Savepoint) {
    // A unit that couldn't begin counts as a failure from the start, so Commit will refuse.
    m_failure = m_unit.Begun();
}
// Defined here because destroying m_werte needs the complete Sperre.
Wertelauf::~Wertelauf() = default;

TKostWerteKSt* Wertelauf::Werte(std::uint32_t kst, bool melden) {
    if (const auto held = m_werte.find(kst); held != m_werte.end()) return held->second->werte.Get();
    TKostWerteContent& alle = *m_wj.GetWerteContent();
    auto sperre = std::make_unique<Sperre>();
    sperre->gesperrt = alle.LockQZWerteKSt(kst, sperre->werte.Out(), false);
    sperre->geliehen = alle.IsMultiLock();
    return Halte(kst, std::move(sperre), melden);
}

Status Wertelauf::Alle(const std::function<Status(TKostWerteKSt&)>& change) {
    PtAllSet<KostWerteKSt> records = m_wj.GetWerteContent()->Werte().Records(m_wj.GetRecord()->Base());
    Ref<KostWerteKSt> record;
    Status found = records.Get(record.Out(), 0, Seek::Start);
    for (; found.Ok(); found = records.Get(record.Out(), 1, Seek::Current)) {
        TKostWerteKSt* const werte = Werte(record);
        // Werte may just have failed to mark the year; that failure goes before the plain Locked.
        Status changed = m_failure;
        if (changed.Ok()) changed = werte ? change(*werte) : Status(Status::Locked);
        if (!changed.Ok()) return changed;
    }
    return found.IsEnd() ? Status(Status::Done) : found;
}

TKostWerteKSt* Wertelauf::Werte(const Ref<KostWerteKSt>& record) {
    if (const auto held = m_werte.find(record->m_ulKSt); held != m_werte.end())
        return held->second->werte.Get();
    auto sperre = std::make_unique<Sperre>();
    sperre->werte = MakeRef<TKostWerteKSt>(m_wj, record);
    sperre->gesperrt = sperre->werte->LockObject();
    return Halte(record->m_ulKSt, std::move(sperre), true);
}

TKostWerteKSt* Wertelauf::Leihe(const Ref<TKostWerteKSt>& werte) {
    auto sperre = std::make_unique<Sperre>();
    sperre->werte = werte;
    sperre->gesperrt = Status::Done;
    sperre->geliehen = true;
    // If this cost centre is already held, emplace keeps the earlier object, and the caller gets
    // that one back.
    return Halte(werte->GetRecord()->m_ulKSt, std::move(sperre), true);
}

// The next year was brought forward from what is about to change.
TKostWerteKSt* Wertelauf::Halte(std::uint32_t kst, std::unique_ptr<Sperre> sperre, bool melden) {
    // A missed lock doesn't enter m_failure, so the caller may skip the record and still commit
    // the others.
    if (!sperre->gesperrt.Ok()) {
        if (melden) GetMessageQueue().Error() << "Kann Kostwerteobjekt KSt: " << kst << " nicht sperren.";
        return nullptr;
    }
    if (m_werte.empty() && !Scheitere(m_wj.SetAndStoreVortragUpToDate(false)).Ok()) {
        if (melden) GetMessageQueue().Error("wertelauf") << "Kann Wirtschaftsjahr nicht ändern.";
        return nullptr;
    }
    return m_werte.emplace(kst, std::move(sperre)).first->second->werte.Get();
}

Status Wertelauf::Speichere() {
    // Tries every record even after a failure; the answer covers earlier failures too.
    for (const auto& [kst, sperre] : m_werte) (void)Scheitere(sperre->werte->Speichere());
    return m_failure;
}

Status Wertelauf::Scheitere(Status failure) {
    m_failure |= failure;
    // Returns this one status, not the sum, so that Halte can judge its own step.
    return failure;
}

Status Wertelauf::Commit() {
    if (const Status stored = Speichere(); !stored.Ok()) return stored;
    // Whoever waits for this unit to end begins in the same moment, and must not find anything locked.
    m_werte.clear();
    return m_unit.Commit();
}

Status TKostWerteKStContent::ChangeAll(const std::function<Status(TKostWerteKSt&)>& change) {
    Wertelauf lauf(m_wj);
    const Status changed = lauf.Alle(change);
    // Without Commit nothing held is stored; the locks go with lauf.
    return changed.Ok() ? lauf.Commit() : changed;
}

} // namespace zerna
