// A client's project: the base that each kind of project derives from, and what deletes its fiscal years.
#pragma once

#include "fwcore/tobject.h"
#include "utilbox/ptdate.h"

inline namespace zerna {

class TMandant;
class TUebParam;
class TUebSourceMandant;

class PLATFORM_API TProject : public TObject {
public:
    // The client outlives its projects; it may be null.
    explicit TProject(TMandant* mandant)
        : m_mandant(mandant) {}

    TMandant* GetMandant() const { return m_mandant; }

    // Called once, before the client gives the project up.
    virtual Status Deinit() { return Status::Done; }
    virtual Status LockProject(std::int32_t schreiben);
    virtual Status UnLockProject(std::int32_t schreiben);
    virtual Status GetDataInterface(PtDate& datum, const TInterface& key, TObject*& out);
    virtual Status DoUebernahme(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option);
    virtual Status DoUebernahmeValidation(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option);

private:
    TMandant* m_mandant;
};

// Deletes old fiscal years. The host opens the process with a date, asks both questions, starts and closes.
class PLATFORM_API TProjectWJDeletionManagerAbstract : public TObject {
public:
    explicit TProjectWJDeletionManagerAbstract(TProject* project)
        : m_project(Ref<TProject>::Hold(project)) {}

    virtual Status OpenDeletionProcess(const PtDate& bis) = 0;
    virtual bool AreWJsDeletable() = 0;
    virtual bool ExistWjDeletionWarnings() = 0;
    virtual Status StartDeletion(bool) = 0;
    virtual Status CloseDeletionProcess() = 0;

protected:
    Ref<TProject> m_project;
    PtDate m_datum{0};
};

} // namespace zerna
