/*
 * Opens the data folder that the arguments name and hands out its clients, their project and
 * units, ending the command with a Failure where something is refused. The constructor opens the
 * manager and asks for the user's rights only where he has no client to be asked about; else
 * Project does so once the client's own base is open. Unit and Alternative go through Project, and
 * Project through Client, so a command that asks for any of them has passed the rights check.
 * Require turns a failed Status into a message, for which Reason also looks at failed reads and at
 * the errors that HostLog has seen.
 */
#include "installation.h"

#include "costcentres/kostenstelle.h"
#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "planning/detailplanmngr.h"
#include "project/entry.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/mandanten.h"
#include "project/rechte.h"
#include "utilbox/characters.h"
#include "utilbox/failedread.h"

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <unistd.h>

namespace {

// Beside the program as it was built, or where its installation has them. Only a folder counts: many systems
// have a program "import" there, too.
Path ShippedFiles() {
    // The link names the running program itself, so neither the working directory nor the search
    // path matters.
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const bool isInstalled = !std::filesystem::is_directory(program / "import");
    // An absolute ZERNA_SHIPPED replaces the program's folder here, a relative one is added to it.
    // ".." is then taken out by text alone, without following links.
    return (isInstalled ? program / ZERNA_SHIPPED : program).lexically_normal().string();
}

Path DataFolder(const Arguments& arguments, bool neu) {
    const PtString folder = arguments.Text("data", "zerna-data");
    std::error_code unreadable; // is not there for this user
    // With the error code a folder that can't be examined counts as missing instead of throwing an
    // exception of the library. `neu` skips the test, as the folder may still have to be made.
    if (!neu && !std::filesystem::is_directory(Path(folder).Native(), unreadable))
        throw Failure{"there is no folder " + folder + "; \"zerna-host create\" makes it"};
    return folder;
}

// A file with messages has no use for lines that are written over.
std::unique_ptr<ProgressDisplay> MakeProgress() {
    // Goes by stderr, not stdout: a report sent to a file leaves the display on as long as
    // messages go to a terminal.
    if (isatty(STDERR_FILENO)) return std::make_unique<ConsoleProgress>();
    return std::make_unique<NoProgress>();
}

// The first line that fits wins, so their order matters. A locked object is "busy" only while no
// read has failed; otherwise logged errors come first, and "busy" is what remains at the end.
PtString Reason(Status failure) {
    constexpr const char* busy = "another program is working with it; try again when that is done";
    const bool isRead = FailedRead::All().empty(); // else a run got nothing to work with
    if (failure == Status::Locked && isRead) return busy;
    if (failure == Status::Stopped) return "you stopped it, and everything is as it was before";
    // Stands before the general answer on errors, which would leave out the command that helps
    // here.
    if (failure == WirdGeteilt) return PtString("the messages above tell why; ") + ownCopy;
    if (HostLog::HasErrors()) return "the messages above tell why";
    if (failure == Status::Storage) return "the disk is full, or the folder can't be read and written";
    return busy; // objects that somebody else has are refused without a word
}

PtString CannotOpen(std::uint32_t client) {
    return "cannot open client " + PtString(client);
}

// One that the user may not know is not there for him.
void OpenKnown(std::uint32_t client, const std::function<Status()>& open) {
    // `open` isn't even called for a client hidden from the user. NotFound then leads to the same
    // message as a number that nobody has.
    const Status opened = KenntMandant(client) ? open() : Status(Status::NotFound);
    if (opened.IsEnd())
        throw Failure{"there is no client " + PtString(client) + "; see \"zerna-host list clients\""};
    Require(opened, CannotOpen(client));
}

} // namespace

// The reason is looked up only on failure, from what was logged and read until then. So call it
// right after the step that it judges.
void Require(Status done, const PtString& failure) {
    if (!done.Ok()) throw Failure{failure + ": " + Reason(done)};
}

void HostLog::Line(const LogEntry& entry) {
    // Once set, the mark stays for the life of the log: a later success doesn't take an error
    // back.
    m_hasErrors |= entry.severity == Severity::Error;
    // Only warnings are remembered. The same error text, given twice, is printed twice.
    const bool isNew = entry.severity != Severity::Warning || m_warnings.insert(entry.text).second;
    if (isNew) ConsoleLog::Line(entry);
}

bool HostLog::HasErrors() {
    return LogSink::Find([](const LogSink& sink) {
        // Other kinds of sinks may be registered, too; the cast gives null for them and they are
        // passed over.
        const auto* const log = dynamic_cast<const HostLog*>(&sink);
        return log && log->m_hasErrors;
    });
}

void CheckSeesAll(const PtBase& base, const char* why) {
    // With "a model has all cost centres" as `why` the user reads "a model has all cost centres,
    // and you may not see all of them".
    if (Sichtbeschraenkung(base)) throw Failure{PtString(why) + ", and you may not see all of them"};
}
void CheckSeesAll(TKostKreis& unit, const char* why) {
    CheckSeesAll(*unit.GetMandantBase(), why);
}

// Members are set up in the order of the class, so m_folder has to stay ahead of those that are
// built from it. The arguments are kept by reference and must outlive the installation.
Installation::Installation(const Arguments& arguments, bool neu)
    : m_arguments(arguments)
    , m_folder(DataFolder(arguments, neu))
    , m_folders(ShippedFiles(), m_folder)
    , m_settings(m_folder)
    , m_rights(m_folder)
    , m_kurse(m_folder / "kurse.txt")
    , m_log(m_folder / "zerna.log")
    , m_progress(MakeProgress()) {
    Require(QZManager::Open(m_folder, m_manager), "cannot open " + m_folder.Text());
    if (arguments.GetAccess() == Access::Write) CheckCanChange();
    // No project is open yet, so this asks the manager's base. Where there are clients, the right
    // depends on which one is opened, and Project asks for it.
    if (neu || !HasClients()) CheckRight(arguments.GetAccess());
    InitQZExtentDll();
    Require(m_manager->BringUpToDate(m_manager->KanzleiBase()), "the models can't be converted");
}

// Whoever asks.
void Installation::CheckCanChange() const {
    if (m_manager->Base().IsReadOnly())
        throw Failure{"nothing was changed: the data in " + m_folder.Text() + " can only be read"};
    // Only changes are stopped by an incomplete rates file. A command that just reads doesn't come
    // here.
    if (!Kursquelle::Lesen().vollstaendig)
        throw Failure{
            "nothing was changed, as amounts would be stored at a wrong rate; correct \"kurse.txt\" in " +
            m_folder.Text()};
}

void Installation::CheckRight(Access access) {
    // The open client's base decides; before one is open, the manager's does.
    CheckRight(access, m_project ? m_project->GetMandant()->GetBase() : m_manager->Base(), "this data");
}

void Installation::CheckModelRight(Access access, const PtString& what) {
    // Two bases are asked: the manager's for the right itself, the one of the models for whether
    // all cost centres can be seen.
    CheckRight(access, m_manager->Base(), what);
    CheckSeesAll(m_manager->KanzleiBase(), "a model has all cost centres");
}

void Installation::CheckRightToShared(std::uint32_t masterData, const char* andSo) {
    // Master data that are the client's own need no more than the right that the command was
    // given.
    if (Unit().IsGlobalStamm(masterData))
        CheckModelRight(Access::Write, "master data of a model" + PtString(andSo));
}

void Installation::CheckRight(Access access, const PtBase& base, const PtString& what) {
    // A command that changes something by its nature was asked when it began.
    if (access == Access::Write && m_arguments.GetAccess() == Access::Read) CheckCanChange();
    // Who may write but not read is refused for both: the right to see comes first in either case.
    const bool mayRead = QrvGetProjektRight(base, recht::Controlling);
    if (mayRead && (access == Access::Read || HatRecht(base, recht::Schreiben))) return;
    throw Failure{"you" +
                  (m_rights.CurrentUser().IsEmpty() ? PtString(", who have no name here,")
                                                    : " (" + m_rights.CurrentUser() + ")") +
                  " may not " + (access == Access::Write ? "change " : "see ") + what +
                  "; \"rechte.ini\" in " + m_folder.Text() + " says who may"};
}

Installation::~Installation() {
    // Members are destroyed only after this body, so without this line the project would outlive
    // what the next one shuts down.
    m_project.Clear();
    DeInitQZExtentDll();
}

void Installation::CheckTarget(const PtString& file) const {
    namespace fs = std::filesystem;
    std::error_code failed;
    // Links are resolved on both sides, and the target need not exist yet. If the data folder
    // can't be resolved its path is empty, and the test below refuses every target.
    const fs::path folder = fs::canonical(m_folder.Native(), failed),
                   place = fs::weakly_canonical(fs::absolute(Path(file).Native()), failed);
    // Compares whole parts of the paths: all of the folder's must lead the target's.
    // "/srv/data2/a.txt" is thus not inside "/srv/data", though its text begins the same.
    if (std::ranges::mismatch(folder, place).in1 == folder.end())
        throw Failure{"cannot write " + file + ": the data folder is for the system's own files"};
}

std::vector<Ref<Mandant>> Installation::Clients() const {
    PtAllSet<Mandant> records(m_manager->Base());
    Require(records.SortByIndex("MandantNummerIndex"), "the clients can't be read");
    std::vector<Ref<Mandant>> clients;
    for (const Ref<Mandant>& record : records)
        if (KenntMandant(record->m_ulNummer)) clients.push_back(record);
    return clients;
}

// Each command asks, and a firm has thousands: so the one that it is about is looked at first.
bool Installation::HasClients() const {
    const auto wanted = static_cast<std::uint32_t>(m_arguments.Number("client", 0));
    // A number that is unknown or hidden doesn't settle it: the search below may still find
    // another client.
    if (wanted != 0 && KenntMandant(wanted)) return true;
    for (const Ref<Mandant>& record : PtAllSet<Mandant>(m_manager->Base()))
        if (KenntMandant(record->m_ulNummer)) return true;
    return false;
}

std::uint32_t Installation::Client() const {
    // 0 stands for "not given". A number that was given is passed on untested, as OpenKnown judges
    // it when the client is opened.
    const auto wanted = static_cast<std::uint32_t>(m_arguments.Number("client", 0));
    if (wanted != 0) return wanted;
    const std::vector<Ref<Mandant>> clients = Clients();
    if (clients.empty()) throw Failure{"there is no client yet; \"zerna-host create\" makes one"};
    if (clients.size() > 1) throw UsageError{"which client? Choose one with --client NUMBER"};
    return clients.front()->m_ulNummer;
}

void Installation::CheckFile(bool mends) {
    const std::uint32_t client = Client();
    Ref<TMandant> mandant;
    // Opens the client without making him the current one and without starting his project, so his
    // file is tested before that reads from it.
    OpenKnown(client, [&] { return m_manager->OpenMandant(client, mandant); });
    PtBase& base = mandant->GetBase();
    CheckRight(mends ? Access::Write : Access::Read, base, "this data");
    CheckSeesAll(base, "the values of all cost centres are compared");
    if (mends)
        Require(base.MendFile(), "nothing was checked");
    else if (!base.CheckFile().Ok())
        throw Failure{"nothing was checked; --mend makes indexes anew, where nothing else is damaged"};
}

TKostProjectImp& Installation::Project(std::uint32_t client) {
    OpenKnown(client, [&] { return m_manager->SetCurrentMandantNr(client); });
    Ref<TMandant> mandant;
    Require(m_manager->GetCurrentMandant(mandant.Out()), CannotOpen(client));
    // m_project has to be filled before CheckRight, which would ask the manager's base without it.
    Require(mandant->GetProject(18, m_project.Out()), CannotOpen(client));
    CheckRight(m_arguments.GetAccess());
    if (!m_project->GetKostKreis(0)) throw Failure{CannotOpen(client)}; // it said why
    Require(m_project->LockProject(0), CannotOpen(client));             // against who has to be alone with it
    TellOldRates();
    return *m_project;
}

// Whoever corrects "kurse.txt" does so without us. A detail plan that can't be read stops only those commands
// that need it.
void Installation::TellOldRates() {
    const PtBase& base = m_project->GetMandant()->GetBase();
    // Reads that failed earlier are left for whoever has to answer them. So the call at the end
    // answers only for those that fail in here.
    if (!FailedReadOf(base).Ok()) return;
    for (const std::int32_t number : {0, 1}) {
        TKostKreis* const unit = m_project->GetKostKreis(number);
        if (unit && !unit->IsNew() && !unit->AlleWJ().empty())
            TKostDetailPlanMngr(*unit->AlleWJ().front()).MeldeAlteKurse();
    }
    (void)AnswerFailedReadOf(base);
}

TKostKreis& Installation::Unit() {
    const std::int32_t unit = m_arguments.Number("unit", 1);
    // The option counts from 1, the project from 0: --unit 2 is GetKostKreis(1), which is null for
    // a client with one unit.
    if (unit != 1 && unit != 2) throw UsageError{"--unit is 1 or 2"};
    TKostKreis* const kreis = Project().GetKostKreis(unit - 1);
    if (!kreis) throw Failure{"the client has no unit " + PtString(unit)};
    return *kreis;
}

std::int32_t Installation::Alternative(const PtString& option) {
    const std::int32_t number = m_arguments.Number(option, 0);
    PtString name, shortName;
    if (Project().GetSimulationBez(number, name, shortName, -1) != number)
        throw Failure{"there is no plan alternative " + PtString(number) +
                      "; \"zerna-host alternative\" makes one"};
    // 0 is the plan itself, for which no right to alternatives is needed.
    if (number) CheckAlternativeRight();
    return number;
}

void Installation::CheckAlternativeRight() {
    constexpr std::int32_t any = 1;
    // The right holds for all alternatives alike, so one question to the first unit is enough.
    if (!Project().GetKostKreis(0)->IsSimulationSichtbar(any))
        throw Failure{"you may not see plan alternatives; \"rechte.ini\" in " + m_folder.Text() +
                      " gives the right with \"Controlling/Planung | Alternativpläne anzeigen=1\""};
}
