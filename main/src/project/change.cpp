#include "project/change.h"

#include "userguard/userguard.h"

Status SaveRecord(PtObject* record, Stempel* stamp) {
    if (!TObject::IsLocked(record)) return Status::Failed;
    UnitOfWork unit(record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    if (stamp) {
        stamp->m_dateChangeDate = PtDate::Today();
        stamp->m_strChangeUser = QrvAskUserName(record->Base());
    }
    const Status stored = record->Store();
    return stored.Ok() ? unit.Commit() : stored;
}

Status DeleteRecord(PtObject* record) {
    return TObject::IsLocked(record) ? record->Delete() : Status(Status::Failed);
}
