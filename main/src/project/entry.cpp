/*
 * Connects the cost accounting to its host. InitQZExtentDll enters the current process in the task
 * list, hands the QZManager the functions that make projects and services, and installs the shared
 * TGlobalKost; DeInitQZExtentDll takes away the global object and then the task.
 */
#include "project/entry.h"

#include "fwcore/qzmanager.h"
#include "project/tkostprojectimp.h"
#include "project/versionierung.h"
#include "project/workitems.h"
#include "reportdefs/kostauswertverw.h"
#include "utilbox/process.h"

#include <algorithm>

inline namespace zerna {

namespace {

// The host's numbers of the programs "KOST 1", which stands for the whole cost accounting, and "KOST 2".
constexpr std::int32_t kost1 = TKostProjectImp::ProgrammOf(0);
constexpr std::int32_t kost2 = TKostProjectImp::ProgrammOf(1);

TZERNABase tasks;
Ref<TGlobalKost> globalKost;

// Made when first asked for, and there until the process ends.
template<class T> TObject* Service() {
    // A static in a template exists once for each T, so each service has a single instance, made
    // on the first request.
    static const Ref<T> service = MakeRef<T>();
    return service.Get();
}

TObject* FindService(std::int32_t id) {
    switch (id) {
    case 33:
        return Service<TKostAuswertVerwImpl>();
    case 70:
        return Service<TWorkItemDictionaryItem18>();
    case 550:
        return Service<TKostDbVersionierung>();
    default:
        return nullptr;
    }
}

// Gives back what `out` held; for an unknown id it stays there.
Status CreateKostInterface(TObject*& out, const TInterface& key) {
    if (TObject* service = FindService(key.id)) {
        // The static keeps its own reference, and Hold adds one for the caller. The old reference
        // goes with before at the end of the block.
        const auto before = Ref<TObject>::Take(out);
        out = Ref<TObject>::Hold(service).Release();
    }
    // An unknown id therefore still answers Done if out came in with an object.
    return out ? Status::Done : Status::Failed;
}

} // namespace

void InitQZExtentDll() {
    tasks.InitNewTask();
    // Without a manager there is nowhere to register, but the task and the global object are set
    // up all the same.
    if (QZManager* manager = GetCurrentQZManager()) {
        manager->SetNewHandler(kost1, &CreateKost);
        manager->SetNewHandler(kost1, &CreateKostInterface);
        manager->SetNewHandler(kost2, &CreateKostInterface);
    }
    InstallGKost();
}

void DeInitQZExtentDll() {
    DeInstallGKost();
    tasks.DeinitNewTask();
}

int fnTest() {
    return 27;
}

Status CreateKost(TProject*& out, TMandant* mandant, MandantenProjektIndex* index) {
    out = new TKostProjectImp(mandant, index);
    return Status::Done;
}

void InstallGKost() {
    // Further calls keep the existing object, so pointers from GetGKost stay good until
    // DeInstallGKost.
    if (!globalKost) globalKost = MakeRef<TGlobalKost>();
}
TGlobalKost* GetGKost() {
    return globalKost.Get();
}
void DeInstallGKost() {
    globalKost.Clear();
}

void TZERNABase::InitNewTask() {
    // One entry for each process, however often it calls; a single DeinitNewTask removes it.
    if (!LookUpCurrent()) m_tasks.push_back(std::make_unique<TZERNADLLTask>(CurrentProcess()));
}

void TZERNABase::DeinitNewTask() {
    std::erase_if(m_tasks, [](const auto& task) { return task->Process() == CurrentProcess(); });
}

TZERNADLLTask* TZERNABase::LookUpCurrent() const {
    const auto task = std::find_if(m_tasks.begin(), m_tasks.end(),
                                   [](const auto& each) { return each->Process() == CurrentProcess(); });
    return task == m_tasks.end() ? nullptr : task->get();
}

} // namespace zerna
