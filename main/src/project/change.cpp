#include "project/change.h"

#include "userguard/userguard.h"

inline namespace zerna {

void Stamp(Stempel& stamp, const PtBase& base) {
    stamp.m_dateChangeDate = PtDate::Today();
    stamp.m_strChangeUser = QrvAskUserName(base);
}

Status SaveRecord(PtObject* record, Stempel* stamp) {
    if (!TObject::IsLocked(record)) return Status::Failed;
    UnitOfWork unit(record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    if (stamp) Stamp(*stamp, record->Base());
    const Status stored = record->Store();
    return stored.Ok() ? unit.Commit() : stored;
}

Status DeleteRecord(PtObject* record) {
    return TObject::IsLocked(record) ? record->Delete() : Status(Status::Failed);
}

} // namespace zerna
