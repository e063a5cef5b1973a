#include "installation.h"

#include "objectdb/ptallset.h"
#include "project/entry.h"
#include "project/kostkreis.h"

#include <filesystem>

namespace {

Path ProgramFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
}

Path DataFolder(const Arguments& arguments, bool neu) {
    const PtString folder = arguments.Text("data", "zerna-data");
    if (!neu && !std::filesystem::exists(Path(folder).Native()))
        throw Failure{"there is no folder " + folder + "; \"zerna-host create\" makes it"};
    return folder;
}

} // namespace

Installation::Installation(const Arguments& arguments, bool neu)
    : m_arguments(arguments)
    , m_folder(DataFolder(arguments, neu))
    , m_folders(ProgramFolder(), m_folder)
    , m_settings(m_folder)
    , m_rights(m_folder)
    , m_kurse(m_folder / "kurse.txt")
    , m_log(m_folder / "zerna.log") {
    if (!QZManager::Open(m_folder, m_manager).Ok()) throw Failure{"cannot open " + m_folder.Text()};
    InitQZExtentDll();
}

Installation::~Installation() {
    m_project.Clear();
    DeInitQZExtentDll();
}

std::vector<std::uint32_t> Installation::Clients() const {
    std::vector<std::uint32_t> numbers;
    const PtAllSet<Mandant> records(m_manager->Base());
    for (const Ref<Mandant>& record : records) numbers.push_back(record->m_ulNummer);
    return numbers;
}

std::uint32_t Installation::Client() const {
    const std::vector<std::uint32_t> clients = Clients();
    if (clients.empty()) throw Failure{"there is no client yet; \"zerna-host create\" makes one"};
    const auto wanted = static_cast<std::uint32_t>(m_arguments.Number("client", 0));
    if (wanted == 0 && clients.size() > 1) throw UsageError{"which client? Choose one with --client NUMBER"};
    return wanted == 0 ? clients.front() : wanted;
}

TKostProjectImp& Installation::Project() {
    if (m_project) return *m_project;
    const std::uint32_t nummer = Client();
    Ref<TMandant> client;
    if (!m_manager->SetCurrentMandantNr(nummer).Ok() || !m_manager->GetCurrentMandant(client.Out()).Ok() ||
        !client->GetProject(18, m_project.Out()).Ok())
        throw Failure{"cannot open client " + PtString(nummer)};
    return *m_project;
}

TKostKreis& Installation::Unit() {
    const std::int32_t unit = m_arguments.Number("unit", 1);
    if (unit != 1 && unit != 2) throw UsageError{"--unit is 1 or 2"};
    TKostKreis* const kreis = Project().GetKostKreis(unit - 1);
    if (!kreis) throw Failure{"the client has no unit " + PtString(unit)};
    return *kreis;
}
