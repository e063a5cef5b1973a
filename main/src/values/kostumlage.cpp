#include "values/kostumlage.h"

#include "project/change.h"

Status TKostUmlage::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    m_record->m_ulFlags |= Gespeichert;
    return Save();
}

Status TKostUmlage::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}
