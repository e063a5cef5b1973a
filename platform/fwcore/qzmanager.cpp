/*
 * Runs an installation in a data folder: a manager database with the list of clients, the firm's
 * database, and one file for each client. Open hands out a manager only when both shared databases
 * are open. GetMandant opens a client on first demand, has his data converted and keeps him in
 * m_mandanten, where the current client and the scope classes at the end find him. Projects,
 * service objects and the conversion come from factories that modules register; a client opened
 * before the conversion's factory is registered is not converted on that opening.
 */
#include "fwcore/qzmanager.h"

#include "fwcore/berichtsablage.h"
#include "fwcore/fibuproject.h"
#include "fwcore/link.h"
#include "fwcore/progress.h"
#include "fwcore/versionierung.h"
#include "fwcore/waehrung.h"
#include "ledgerstore/kostprojekt.h"
#include "objectdb/ptallset.h"
#include "objectdb/readcopy.h"
#include "userguard/userguard.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <sys/resource.h>

inline namespace zerna {

template<> Port<QZManager>* Port<QZManager>::s_newest = nullptr;

QZManager* GetCurrentQZManager() {
    return QZManager::Current();
}

namespace {

// Numbers of the files, which references between them carry.
constexpr std::int16_t managerNumber = 1;
constexpr std::int16_t kanzleiNumber = 2;
// Client files count up from here, so the first one is mandant3.db.
constexpr std::int16_t firstMandantNumber = 3;

constexpr const char* managerFile = "manager.db";

constexpr std::int32_t rechnungswesen = 6;
constexpr std::int32_t controlling = 18;

// Each open client takes a handful of files, and an accounting firm has many clients.
void AllowManyFiles() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    // Raising the soft limit up to the hard one needs no privilege. If it fails, the old limit
    // stays and opening goes on.
    files.rlim_cur = files.rlim_max;
    (void)setrlimit(RLIMIT_NOFILE, &files);
}

// A firm has thousands of files, so they are only looked through where the first client's is missing.
bool HasMandanten(const Path& ordner) {
    return TFileSystemTool::ExistFile(ordner / ("mandant" + PtString(firstMandantNumber) + ".db")) ||
           !TFileSystemTool::Files(ordner, "mandant*.db").empty();
}

// Under the name of another one a database would show that one's figures as those of this client.
Status OpenMade(const Path& datei, std::int16_t nummer, Ref<PtBase>& out) {
    const Status opened = PtBase::Open(datei, out, PtBase::MadeBefore);
    if (!opened.Ok() || static_cast<std::int16_t>(out->Number()) == nummer) return opened;
    // The database is let go here, so that no caller goes on with the wrong one after the error.
    out.Clear();
    GetMessageQueue().Error() << "Die Datei " << datei.Text()
                              << " ist die Kopie einer anderen Datenbank. Bitte holen Sie die richtige aus "
                                 "einer Sicherung.";
    return Status::Storage;
}

// The client's partition and a cost accounting that has no units yet.
Status FillMandant(Mandant& record, PtBase& base) {
    UnitOfWork unit(base);
    Ref<Topf> topf;
    Status filled = TopfManager(base).CreateTopf(record, topf);
    if (!filled.Ok()) return filled;
    // Only set in the record, not stored: CreateMandant stores it once this function has
    // succeeded.
    record.m_ulTopfMandant = topf->Id();

    const auto kost = MakeRef<KostProjekt>(base);
    kost->m_Vj = PtDate::Today().m_sJahr;
    const auto projekt = MakeRef<MandantenProjekt>(base);
    projekt->m_wProjNr = controlling;
    projekt->m_setVj.Append(*kost);
    filled = kost->Store();
    filled |= projekt->Store();
    return filled.Ok() ? unit.Commit() : filled;
}

} // namespace

Status QZManager::Open(const Path& ordner, std::unique_ptr<QZManager>& out) {
    out.reset();
    AllowManyFiles();
    if (const Status made = TFileSystemTool::MakePath(ordner); !made.Ok()) return made;
    // The manager's file is made last, and clients after it.
    const bool isNew = !TFileSystemTool::ExistFile(ordner / managerFile) && !HasMandanten(ordner);
    // A folder that has client files but lacks manager.db does not count as new: its rights file
    // must be there already, and both databases are opened as ones made before.
    if (const Status rights = isNew ? RightsFile::Create(ordner) : RightsFile::Require(ordner); !rights.Ok())
        return rights;
    std::unique_ptr<QZManager> manager(new QZManager(ordner));
    // On failure the local pointer ends the half opened manager, and `out` stays empty.
    if (const Status opened = manager->OpenBases(isNew); !opened.Ok()) return opened;
    out = std::move(manager);
    return Status::Done;
}

// Three cases. In a new folder both files are opened by number, as CreateMandant does for a file
// it makes. In an old folder without clients the firm's database must have been made before, but
// the manager's may still be new. With clients both must have been made before. The firm's
// database comes first, and if it fails the manager's file isn't touched.
Status QZManager::OpenBases(bool isNew) {
    // Who made the manager's file may have been stopped before it had any content.
    const bool hasMandanten = !isNew && HasMandanten(m_ordner);
    const auto open = [&](const Path& datei, std::int16_t nummer, bool isMade, Ref<PtBase>& out) {
        return isMade ? OpenMade(datei, nummer, out) : PtBase::Open(datei, out, nummer);
    };
    const Status opened = open(m_ordner / "kanzlei.db", kanzleiNumber, !isNew, m_kanzlei);
    return opened.Ok() ? open(m_ordner / managerFile, managerNumber, hasMandanten, m_base) : opened;
}

QZManager::QZManager(const Path& ordner)
    : m_ordner(ordner) {}

// The body runs before any member is destroyed, so the map and the databases are still whole while
// the projects end.
QZManager::~QZManager() {
    // Projects still ask for their manager and its clients while they end.
    for (const auto& [nummer, mandant] : m_mandanten) mandant->EndProjects();
}

void QZManager::SetNewHandler(std::int32_t type, ProjectFactory factory) {
    m_projectFactories[type] = std::move(factory);
}
void QZManager::SetNewHandler(std::int32_t type, InterfaceFactory factory) {
    m_interfaceFactories[type] = std::move(factory);
}

// Only key.typ chooses the factory. The whole key goes on to it, so one factory can make several
// kinds of service.
Status QZManager::GetInterface(const TInterface& key, TObject*& out) const {
    out = nullptr;
    const auto factory = m_interfaceFactories.find(key.typ);
    return factory == m_interfaceFactories.end() ? Status(Status::Failed) : factory->second(out, key);
}

Status QZManager::MakeProject(TMandant& mandant, MandantenProjektIndex& index, Ref<TProject>& out) const {
    const auto factory = m_projectFactories.find(index.m_wProjNr);
    if (factory == m_projectFactories.end()) {
        GetMessageQueue().Error() << "Für Projekte der Art " << index.m_wProjNr
                                  << " ist kein Modul angemeldet. Für das Controlling ruft der Host "
                                     "InitQZExtentDll, nachdem er die Installation geöffnet hat.";
        return Status::Failed;
    }
    const Status made = factory->second(out.Out(), &mandant, &index);
    // A factory that reports success but leaves no project counts as failed, so callers can use
    // `out` after Ok.
    return made.Ok() && !out ? Status(Status::Failed) : made;
}

// One above the highest database number in the list, or 3 for an empty list, then on past files
// that exist: with 7 as the highest and a mandant8.db in the folder the answer is 9. The query's
// status comes back last, so the number counts only if that is Ok.
Status QZManager::NewDatenbank(std::int16_t& nummer) const {
    PtOnDemandSet<Mandant> mandanten;
    const auto newest = PtQuery<Mandant>().SortBy(&Mandant::m_nDatenbank, Order::Descending).First(1);
    const Status asked = newest.Run(*m_base, mandanten);
    Ref<Mandant> last;
    nummer = mandanten.Get(last.Out(), 0).Ok() ? static_cast<std::int16_t>(last->m_nDatenbank + 1)
                                               : firstMandantNumber;
    // A file without client may still hold somebody's books.
    while (TFileSystemTool::ExistFile(MandantDatei(nummer))) ++nummer;
    return asked;
}

Status QZManager::CreateMandant(std::uint32_t nummer, const PtString& name, TMandant*& out) {
    out = nullptr;
    // 0 means that no client is current, so it can't be anybody's number.
    if (nummer == 0) return Status::Failed;
    UnitOfWork unit(*m_base);
    const auto record = MakeRef<Mandant>(*m_base);
    record->m_ulNummer = nummer;
    record->m_KurzBezeichnung = nummer;
    record->m_strKurzName = name;
    record->m_strBezeichnung = name;
    Status made = NewDatenbank(record->m_nDatenbank);
    // Stored before the file is made, so that a record refused here, such as a number in use,
    // leaves no new file behind.
    if (made.Ok()) made = record->Store();
    Ref<PtBase> base;
    if (made.Ok()) made = PtBase::Open(MandantDatei(record->m_nDatenbank), base, record->m_nDatenbank);
    if (made.Ok()) made = FillMandant(*record, *base);
    // The second Store writes the partition's id that FillMandant has set. FillMandant has
    // committed the client's own database by now, and the manager's unit commits last, so the list
    // doesn't name a client whose file was never filled. If that last commit fails, the file
    // remains and NewDatenbank passes over its number.
    if (made.Ok()) made = record->Store();
    if (made.Ok()) made = unit.Commit();
    return made.Ok() ? GetMandant(nummer, out) : made;
}

Status QZManager::GetMandant(std::uint32_t nummer, TMandant*& out) {
    out = nullptr;
    const auto open = m_mandanten.find(nummer);
    Ref<TMandant> mandant = open == m_mandanten.end() ? nullptr : open->second;
    if (!mandant) {
        if (const Status opened = OpenMandant(nummer, mandant); !opened.Ok()) return opened;
        m_mandanten.emplace(nummer, mandant); // the steps of a conversion ask for him
        // Runs only when the client was not open yet. The firm's models are converted before his
        // own data, and a failure with the models leaves his data alone.
        Status current = BringUpToDate(*m_kanzlei);
        if (current.Ok()) current = BringUpToDate(mandant->GetBase());
        if (!current.Ok()) {
            // His projects end while the map still has him, since they may ask the manager for
            // him. Taken out afterwards, he is opened and converted anew by the next call.
            mandant->EndProjects();
            m_mandanten.erase(nummer);
            return current;
        }
        mandant->EndProjects(); // what a step could not read is read again
    }
    // Hands the local reference to the caller, who has to give it back; the map keeps its own.
    out = mandant.Release();
    return Status::Done;
}

TMandant* QZManager::FindOpen(std::uint32_t nummer) const {
    const auto open = m_mandanten.find(nummer);
    return open == m_mandanten.end() ? nullptr : open->second.Get();
}

void QZManager::CloseMandant(std::uint32_t nummer) {
    // Otherwise m_current would name a client that the map no longer has.
    if (m_current == nummer) m_current = 0;
    m_mandanten.erase(nummer);
}

Status QZManager::BringUpToDate(PtBase& base) const {
    const Upkeep upkeep;
    Ref<TObject> service;
    (void)GetInterface({controlling, 0, 550}, service.Out());
    const auto umstellung = service.As<TProjektDbVersionierung>();
    const Status done = umstellung ? umstellung->Run(base) : Status();
    // Locked goes back to the caller, and GetMandant then refuses the client. Other failures are
    // reported to the user and answered with Done, so that he can still be opened.
    if (done.Ok() || done == Status::Locked) return done;
    GetMessageQueue().Error()
        << "Die Datenbank " << base.File().Text()
        << " ist von einem älteren Programm und konnte nicht ganz umgestellt werden. Zahlen "
           "können falsch sein oder fehlen. Beim nächsten Öffnen wird es wieder versucht.";
    return Status::Done;
}

// Two numbers are at work: the client's finds the record, and the record's database number finds
// the file, so client 12345 may well lie in mandant3.db. The result is not entered in m_mandanten;
// GetMandant does that.
Status QZManager::OpenMandant(std::uint32_t nummer, Ref<TMandant>& out) const {
    Ref<Mandant> record;
    PtAllSet<Mandant> mandanten(*m_base);
    Status found = mandanten.SortByIndex("MandantNummerIndex");
    if (found.Ok()) found = mandanten.Search(record.Out(), nummer);
    if (!found.Ok()) return found;

    Ref<PtBase> base;
    found = OpenMade(MandantDatei(record->m_nDatenbank), record->m_nDatenbank, base);
    if (found.Ok()) out = MakeRef<TMandant>(record, base, m_kanzlei);
    return found;
}

bool QZManager::IsAnyMandantExclusive() const {
    return std::any_of(m_mandanten.begin(), m_mandanten.end(),
                       [](const auto& open) { return open.second->GetBase().IsExclusive(); });
}

Status QZManager::SetCurrentMandantNr(std::uint32_t nummer) {
    if (nummer != 0) {
        Ref<TMandant> mandant;
        // The reference is dropped at once, as the map keeps him open. If he can't be opened, the
        // former client stays current.
        if (const Status found = GetMandant(nummer, mandant.Out()); !found.Ok()) return found;
    }
    m_current = nummer;
    return Status::Done;
}

Status QZManager::GetCurrentMandant(TMandant*& out) const {
    out = nullptr;
    const auto open = m_mandanten.find(m_current);
    // Also the way out when no client is current, as the map has no entry for 0.
    if (open == m_mandanten.end()) return Status::Failed;
    out = Ref(open->second).Release();
    return Status::Done;
}

template<class P> Status QZManager::GetCurrentProject(std::int32_t art, P*& out) const {
    out = nullptr;
    Ref<TMandant> mandant;
    if (!GetCurrentMandant(mandant.Out()).Ok()) return Status::Failed;
    const Status found = mandant->GetProject(art, out);
    // An end status becomes Failed, so callers get the same answer as without a current client.
    return found.IsEnd() ? Status(Status::Failed) : found;
}

Status QZManager::GetKostProject(TKostProject*& out) const {
    return GetCurrentProject(controlling, out);
}

Status QZManager::GetFibuProject(TFibuProject*& out) const {
    return GetCurrentProject(TFibuProject::Art, out);
}

Status QZManager::GetWaehrung(const Key& haus, TWaehrung*& out) {
    out = nullptr;
    auto waehrung = m_waehrungen.find(haus.Value());
    if (waehrung == m_waehrungen.end()) {
        const auto made = MakeRef<TWaehrung>(haus);
        // Checked before it enters the map, so a currency that was refused is tried afresh next
        // time.
        if (!made->CheckWaehrung(haus)) return Status::NotFound;
        waehrung = m_waehrungen.emplace(haus.Value(), made).first;
    }
    out = Ref(waehrung->second).Release();
    return Status::Done;
}

bool QZManager::ShowProgress(const PtString& text, std::int32_t prozent) {
    ProgressDisplay& display = ProgressDisplay::Current();
    // Kept here as well as shown, because ProgressScope reads both values to put them back later.
    // The question about stopping stands outside, so a run that repeats the same percent still
    // learns of it.
    if (!(text == m_progressText) || prozent != m_progressProzent) {
        m_progressText = text;
        m_progressProzent = prozent;
        display.Show(text, prozent);
    }
    return !display.IsStopWanted();
}

Status QZManager::HandleLink(const PtString& link) const {
    return LinkHandler::Current().Open(link);
}

Berichtsablage& QZManager::Ablage() const {
    return Berichtsablage::Current();
}

PtString QZManager::Programmname(std::int32_t herkunft) {
    switch (herkunft) {
    case rechnungswesen:
        return "Rechnungswesen";
    case 7:
        return "Lohn";
    case controlling:
        return "Controlling";
    default:
        return {};
    }
}

// Members are initialised in the order of their declaration, and this relies on it: m_wasOpen has
// to be read before GetMandant enters the client in the map, and m_mandant has to exist before the
// call fills it. Check Result before using the client, as a failed visit has none.
MandantVisit::MandantVisit(QZManager& manager, std::uint32_t nummer)
    : m_manager(manager)
    , m_nummer(nummer)
    , m_wasOpen(manager.FindOpen(nummer) != nullptr)
    , m_result(manager.GetMandant(nummer, m_mandant.Out())) {}

MandantVisit::~MandantVisit() {
    // The visit's own reference goes first, so that closing really frees the client unless
    // somebody else holds him.
    m_mandant.Clear();
    if (!m_wasOpen) m_manager.CloseMandant(m_nummer);
}

CurrentMandant::CurrentMandant(std::uint32_t nummer) {
    QZManager* manager = GetCurrentQZManager();
    // Without a manager the result stays Failed.
    if (!manager) return;
    m_before = manager->GetCurrentMandantNr();
    m_result = manager->SetCurrentMandantNr(nummer);
}

CurrentMandant::~CurrentMandant() {
    // Opens the former client again if he was closed in between; a number of 0 leaves none
    // current.
    if (QZManager* manager = GetCurrentQZManager()) (void)manager->SetCurrentMandantNr(m_before);
}

} // namespace zerna
