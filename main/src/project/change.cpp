/*
 * Stores and deletes records, provided that they are locked and that the checks for shared models
 * let the change pass.
 */
#include "project/change.h"

#include "project/geteilt.h"
#include "userguard/userguard.h"

inline namespace zerna {

void Stamp(Stempel& stamp, const PtBase& base) {
    stamp.m_dateChangeDate = PtDate::Today();
    stamp.m_strChangeUser = QrvAskUserName(base);
}

Status SaveRecord(PtObject* record, Stempel* stamp) {
    if (!TObject::IsLocked(record)) return Status::Failed;
    // Asked before the unit of work and the stamp, so a refusal leaves the record as it was.
    if (const Status darf = PruefeGeteilteAenderung(*record); !darf.Ok()) return darf;
    UnitOfWork unit(record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    // The stamp may be part of the record, so it must be set before Store to be written along.
    if (stamp) Stamp(*stamp, record->Base());
    const Status stored = record->Store();
    return stored.Ok() ? unit.Commit() : stored;
}

Status DeleteRecord(PtObject* record) {
    if (!TObject::IsLocked(record)) return Status::Failed;
    const Status darf = PruefeGeteilteLoeschung(*record);
    return darf.Ok() ? record->Delete() : darf;
}

} // namespace zerna
