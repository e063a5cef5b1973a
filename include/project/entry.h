// What the host touches before and after it works with a client's cost accounting: it starts the module,
// which registers its makers with the business-object manager, and ends it. Nothing runs when the library is
// loaded.
//
//     // The ports (utilbox/port.h) come first. CMake knows where the shipped files are: ZERNA_SHIPPED_FILES.
//     const InstalledFolders folders(shipped, folder); // cfgsvc/destinations.h
//     const IniFiles settings(folder);                 // cfgsvc/settings.h: how files are laid out, too
//     const RightsFile users(folder);                  // userguard/userguard.h
//     const KursDatei rates(folder / "kurse.txt");     // fwcore/kursquelle.h
//     std::unique_ptr<QZManager> manager;              // fwcore/qzmanager.h
//     QZManager::Open(folder, manager);                // answers a Status, as most calls here do
//     InitQZExtentDll();                               // once for each manager
//     {
//         manager->SetCurrentMandantNr(20);            // whom the user works on
//         Ref<TMandant> client;
//         manager->GetCurrentMandant(client.Out());
//         Ref<TKostProjectImp> project;                // project/tkostprojectimp.h
//         client->GetProject(18, project.Out());
//         project->LockProject(0);                     // nobody deletes its years meanwhile
//         ...
//     }                                                // everything that was handed out is given back
//     DeInitQZExtentDll();
//     manager.reset();                                 // ... before the ports go
//
// A new client (CreateMandant) has neither fiscal years (CreateWj) nor anything in his units. Whoever gives a
// unit its first data calls SetUsed, without which other programs find nothing there, and makes the
// definitions that reports begin with (TKostAuswertungen::CreateStandard). An area gets its members with
// TKostStellen::SetMitglieder (costcentres/kostenstellen.h). Postings go through TKostBuchBelege
// (postings/belege.h), figures come from TKostWerteContent (values/wertecontent.h), reports from
// CreateBericht (reports/berichte.h). ReadXMLData gives a report what its users chose last, such as the only
// cost centre that a list then shows.
//
// Other processes write to the same files meanwhile. What begins to show something takes over first what they
// wrote: Init of a report or a detail plan, Rechne of a liquidity preview, LoadBereich of the data cube, a
// list that is made, searched or sorted, an analysis that reads its figures. What a year opens with follows
// when the project is opened, and with its UpdateVortrag. Until then, all that is open agrees with itself.
// Masks of a host that read single values call TMandant::RefreshLoaded before they do. What the financial
// accounting of a compact client has is read once, and again after EmptyCacheIfNeeded of the unit.
//
// Whoever changes an object locks it first (LockObject), sets what is to change, saves (SaveDBObj) and
// unlocks; EditObject (project/change.h) does it all. The first lock shows what others wrote, and takes back
// what was set before it.
//
// All of it belongs to one thread, whichever that is, with whatever it hands out: nothing here is locked
// against others. Long runs ask the host's ProgressDisplay (fwcore/progress.h) whether to stop, so another
// thread or a signal handler may set what that one answers. Without it nobody can stop them, and no signal is
// touched. The log names a start that was forgotten, a missing UserGuard, without which nobody has rights,
// and a missing SettingsSource.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"

#include <memory>
#include <vector>

inline namespace zerna {

class TMandant;
class TProject;
struct MandantenProjektIndex;

extern "C" {
ZERNA_API void InitQZExtentDll();
ZERNA_API void DeInitQZExtentDll();
// 27, which tells that the library answers.
ZERNA_API int fnTest();
}

// Makes the cost accounting of a client.
ZERNA_API Status CreateKost(TProject*& out, TMandant* mandant, MandantenProjektIndex* index);

// Stands for the module between its start and its end.
class ZERNA_API TGlobalKost : public TObject {};

ZERNA_API void InstallGKost();
// Lent; null when there is none.
ZERNA_API TGlobalKost* GetGKost();
ZERNA_API void DeInstallGKost();

class ZERNA_API TZERNADLLTask {
public:
    explicit TZERNADLLTask(std::uintptr_t process)
        : m_process(process) {}

    std::uintptr_t Process() const { return m_process; }

private:
    std::uintptr_t m_process;
};

// The processes that started the module, each once.
class ZERNA_API TZERNABase {
public:
    void InitNewTask();
    void DeinitNewTask();
    // Lent; null when this process is not in the table.
    TZERNADLLTask* LookUpCurrent() const;

private:
    std::vector<std::unique_ptr<TZERNADLLTask>> m_tasks;
};

} // namespace zerna
