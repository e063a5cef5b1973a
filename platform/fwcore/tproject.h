// A client's project: the base that each kind of project derives from, and what deletes its fiscal years.
#pragma once

#include "corestore/mandant.h"
#include "fwcore/tobject.h"

class TGUI;
class TMandant;
class TUebParam;
class TUebSourceMandant;

class PLATFORM_API TProject : public TObject {
public:
    // The client outlives its projects; both may be null.
    TProject(TMandant* mandant, const MandantenProjektIndex* index)
        : m_mandant(mandant)
        , m_art(index ? index->m_wProjNr : 0) {}

    TMandant* GetMandant() const { return m_mandant; }

    // Called once, before the client gives the project up.
    virtual Status Deinit() { return Status::Done; }
    virtual Status LockProject(std::int32_t schreiben);
    virtual Status UnLockProject(std::int32_t schreiben);
    virtual Status GetDataInterface(PtDate& datum, const TInterface& key, TObject*& out);
    virtual Status DoUebernahme(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option);
    virtual Status DoUebernahmeValidation(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option);

    // Lent; null when the host shows nothing for this kind of project.
    TGUI* GetTGUI() const;

private:
    TMandant* m_mandant;
    std::int32_t m_art;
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
