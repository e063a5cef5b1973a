// The smallest host: it makes an installation with one client in a new folder, and asks for its first unit.
#include "cfgsvc/destinations.h"
#include "fwcore/qzmanager.h"
#include "project/entry.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "userguard/userguard.h"

#include <iostream>

#include <filesystem>

int Ticks();

int main(int, char** arguments) {
    const Path folder(arguments[1]);
    const InstalledFolders folders(Path(SHIPPED_FILES), folder);
    if (!std::filesystem::exists(CDestinationManager::Get(21).Native())) return 1;
    const RightsFile users(folder);
    std::unique_ptr<QZManager> manager;
    if (!QZManager::Open(folder, manager).Ok()) return 1;
    InitQZExtentDll();
    {
        Ref<TMandant> client;
        Ref<TKostProjectImp> project;
        if (!manager->CreateMandant(20, "Beck Möbel", client.Out()).Ok()) return 1;
        if (!client->GetProject(18, project.Out()).Ok()) return 1;
        std::cout << project->GetKostKreis(0)->GetBez().Utf8() << ", " << Ticks() << " ticks\n";
    }
    DeInitQZExtentDll();
}
