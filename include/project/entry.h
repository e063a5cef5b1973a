// What the host touches before and after it works with a client's cost accounting: it starts the module,
// which registers its makers with the business-object manager, and ends it. Nothing runs when the library is
// loaded.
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
