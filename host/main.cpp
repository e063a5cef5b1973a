// A host for the command line: it opens the installation in a data folder, starts the module in it as the
// system's programs do, and tells what the clients hold. What they hold means is the module's business.

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/kursquelle.h"
#include "fwcore/qzmanager.h"
#include "objectdb/ptallset.h"
#include "userguard/userguard.h"
#include "utilbox/logsink.h"

#include <dlfcn.h>
#include <filesystem>
#include <iomanip>
#include <iostream>

namespace {

constexpr const char* usage =
    "Usage: zerna-host FOLDER\n"
    "\n"
    "Opens the installation in a data folder, or makes a new one with an example client,\n"
    "and tells what its clients hold.\n";

Path ProgramFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
}

// The module's library. It stays loaded until the process ends, because the manager holds what it made.
class Module {
public:
    explicit Module(const Path& file)
        : m_library(dlopen(file.Native(), RTLD_NOW)) {
        if (m_library) Call("InitQZExtentDll");
    }
    ~Module() {
        if (m_library) Call("DeInitQZExtentDll");
    }
    Module(const Module&) = delete;
    Module& operator=(const Module&) = delete;

    bool IsLoaded() const { return m_library != nullptr; }

private:
    void Call(const char* name) const { reinterpret_cast<void (*)()>(dlsym(m_library, name))(); }

    void* m_library;
};

int Fail(const PtString& message) {
    std::cerr << "zerna-host: " << message << '\n';
    return 1;
}

bool ShowMandant(const QZManager& manager, std::uint32_t nummer) {
    const CurrentMandant current(nummer);
    Ref<TKostProject> kost;
    if (!manager.GetKostProject(kost.Out()).Ok()) return false;

    const TMandant& mandant = *kost->GetMandant();
    std::cout << "Mandant " << nummer << ", " << mandant.GetMandantKurzName() << '\n';
    for (const std::int32_t kreis : {0, 1})
        std::cout << "  KOST " << kreis + 1
                  << (kost->IsUsable(kreis) ? " is in use\n" : " is not in use yet\n");
    std::cout << "  Look into its file: sqlite3 -readonly "
              << std::quoted(mandant.GetBase().File().Text().Utf8()) << " .tables\n";
    return true;
}

int ShowInstallation(const Path& ordner) {
    const Path program = ProgramFolder();
    const InstalledFolders folders(program, ordner);
    const IniFiles settings(ordner);
    const RightsFile rights(ordner);
    const KursDatei kurse(ordner / "kurse.txt");
    const ConsoleLog log(ordner / "zerna.log");

    std::unique_ptr<QZManager> manager;
    if (!QZManager::Open(ordner, manager).Ok()) return Fail("cannot open " + ordner.Text());
    const Module module(program / "libzerna.so");
    if (!module.IsLoaded()) return Fail(dlerror());

    const PtAllSet<Mandant> mandanten(manager->Base());
    Ref<TMandant> example;
    if (mandanten.GetNum() == 0 && !manager->CreateMandant(10010, "Muster GmbH", example.Out()).Ok())
        return Fail("cannot make the example client");
    int result = 0;
    for (const Ref<Mandant>& record : mandanten)
        if (!ShowMandant(*manager, record->m_ulNummer))
            result = Fail("cannot open client " + PtString(record->m_ulNummer));
    return result;
}

} // namespace

int main(int argc, char** argv) {
    const PtString argument = argc == 2 ? argv[1] : "";
    int result = 0;
    if (argument == "--help") {
        std::cout << usage;
    } else if (argument.IsEmpty() || argument.StartsWith("-")) {
        std::cerr << usage;
        result = 2;
    } else {
        result = ShowInstallation(argument);
    }
    return std::cout.flush() ? result : Fail("cannot write the output");
}
