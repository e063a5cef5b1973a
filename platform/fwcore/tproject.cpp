#include "fwcore/tproject.h"

#include "fwcore/qzmanager.h"

Status TProject::LockProject(std::int32_t) {
    return Status::Failed;
}
Status TProject::UnLockProject(std::int32_t) {
    return Status::Failed;
}

Status TProject::GetDataInterface(PtDate&, const TInterface&, TObject*& out) {
    out = nullptr;
    return Status::Failed;
}

Status TProject::DoUebernahme(TUebSourceMandant*, TUebParam&, std::int32_t) {
    return Status::Failed;
}
Status TProject::DoUebernahmeValidation(TUebSourceMandant*, TUebParam&, std::int32_t) {
    return Status::Failed;
}

TGUI* TProject::GetTGUI() const {
    const QZManager* manager = GetCurrentQZManager();
    return manager ? manager->GetGUI(m_art) : nullptr;
}
