/*
 * Answers Failed to locking, data requests and take-overs until a kind of project overrides them.
 */
#include "fwcore/tproject.h"

inline namespace zerna {

Status TProject::LockProject(std::int32_t) {
    return Status::Failed;
}
Status TProject::UnLockProject(std::int32_t) {
    return Status::Failed;
}

Status TProject::GetDataInterface(PtDate&, const TInterface&, TObject*& out) {
    // Cleared so that no old pointer survives the failure.
    out = nullptr;
    return Status::Failed;
}

Status TProject::DoUebernahme(TUebSourceMandant*, TUebParam&, std::int32_t) {
    return Status::Failed;
}
Status TProject::DoUebernahmeValidation(TUebSourceMandant*, TUebParam&, std::int32_t) {
    return Status::Failed;
}

} // namespace zerna
