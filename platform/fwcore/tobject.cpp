/*
 * Passes locks on to records and counts the units of work that an object has open. An object works
 * in one database at a time: nested begins raise a depth, and each commit or abort lowers it.
 * RecordLock puts the same locking into a scope.
 */
#include "fwcore/tobject.h"

#include "fwcore/qzmanager.h"

inline namespace zerna {

Status TObject::GetInterface(const TInterface&, TObject*& out) {
    out = nullptr;
    return Status::Failed;
}

Status TObject::Lock(PtObject* record) {
    return record ? record->LockToEdit() : Status(Status::Failed);
}
Status TObject::UnLock(PtObject* record) {
    return record ? record->UnLockToEdit() : Status(Status::Failed);
}

Status TObject::LockOnce(PtObject* record) {
    if (!record) return Status::Failed;
    // A second lock is refused, except while the whole database is held exclusively.
    if (record->IsLocked() && !record->Base().IsExclusive()) return Status::Failed;
    return record->LockToEdit();
}

Status TObject::ProjectLocked(const PtBase& base) {
    // Models have no project of their own: whoever writes a client's may write them.
    const QZManager* const kanzlei =
        QZManager::Find([&](const QZManager& manager) { return &manager.KanzleiBase() == &base; });
    const bool isLocked = base.IsExclusive() || (kanzlei && kanzlei->IsAnyMandantExclusive());
    return isLocked ? Status::Done : Status::Failed;
}

Status TObject::BeginUnit(PtBase* base, TransKontext* kontext) {
    // A nested begin has to name the same database.
    if (!base || (m_unit && m_unit != base)) return Status::Failed;
    // Counts only once the database has begun, so a failed begin needs no abort.
    if (const Status begun = base->BeginUnit(kontext); !begun.Ok()) return begun;
    m_unit = base;
    // Nested units leave the context of the outermost in place.
    if (++m_unitDepth == 1) m_kontext = kontext;
    return Status::Done;
}

Status TObject::CommitUnit() {
    return EndUnit(&PtBase::CommitUnit);
}
Status TObject::AbortUnit() {
    return EndUnit(&PtBase::AbortUnit);
}

Status TObject::EndUnit(Status (PtBase::*end)()) {
    if (!m_unit) return Status::Failed;
    PtBase& base = *m_unit;
    // After two begins the first end goes from 2 to 1 and keeps the unit, the second clears it.
    // The database hears of both, and the object has left the unit even if the last call fails.
    if (--m_unitDepth == 0) {
        m_unit = nullptr;
        m_kontext = nullptr;
    }
    return (base.*end)();
}

RecordLock::RecordLock(PtObject* record) {
    // While this login writes the whole project it is counted, too: who then reads the record leaves alone
    // what is entered here.
    if (record && record->IsLocked()) return;
    m_result = TObject::Lock(record);
    // Only a lock taken here is remembered; holding the record keeps it alive until the destructor
    // unlocks it.
    if (m_result.Ok()) m_taken = Ref<PtObject>::Hold(record);
}

RecordLock::~RecordLock() {
    if (m_taken) (void)TObject::UnLock(m_taken.Get());
}

} // namespace zerna
