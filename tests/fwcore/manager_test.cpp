/*
 * Checks how QZManager creates, opens, closes and finds clients, and how it hands out their
 * projects and services. Most tests work on a TestHost, which already has client 10010, and use
 * Restart or Close and Reopen to see what the files really hold. Several damage files in between
 * and expect a failure with a message, never new books in place of lost ones. MakeKost supplies a
 * cost accounting project that counts itself, so the tests see when projects end.
 */
#include "fwcore/waehrung.h"
#include "ledgerstore/kostprojekt.h"
#include "testing/testhost.h"
#include "utilbox/filesystemtool.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <sys/resource.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Counts up when built and down in Deinit, so open tells whether the manager has really ended each
// project and not just let go of it.
struct Kostenrechnung : TKostProject {
    // Shared by all tests in the process, so a test that leaves a project open would upset the
    // counts of later ones.
    static inline int open = 0;

    Kostenrechnung(TMandant* mandant, MandantenProjektIndex* index)
        : TKostProject(mandant) {
        ++open;
        Ref<MandantenProjektVj> found;
        EXPECT_EQ(index->m_odProjektVj.Get(found.Out()), 0);
        // Stays empty if the index holds no KostProjekt, which the test checks through record.
        record = found.As<KostProjekt>();
    }
    Status Deinit() override {
        --open;
        return Status::Done;
    }

    Ref<KostProjekt> record;
};

Status MakeKost(TProject*& out, TMandant* mandant, MandantenProjektIndex* index) {
    out = new Kostenrechnung(mandant, index);
    return Status::Done;
}

} // namespace

TEST(Manager, ANewClientHasAnEmptyCostAccountingThatStays) {
    TestHost host;
    // The first round sees the client as it was created, the second as it was read from its files
    // after Restart.
    for (const char* when : {"new", "opened again"}) {
        SCOPED_TRACE(when);
        // Set in each round, as the maker is needed again after Restart.
        host.Manager().SetNewHandler(18, &MakeKost);
        Ref<Kostenrechnung> projekt;
        ASSERT_EQ(host.Mandant().GetProject(18, projekt.Out()), 0);
        ASSERT_TRUE(projekt->record);
        EXPECT_FALSE(projekt->record->m_odKostKreis1.IsSet());
        EXPECT_EQ(projekt->GetMandant(), &host.Mandant());

        Ref<TKostProject> same;
        ASSERT_EQ(host.Manager().GetKostProject(same.Out()), 0);
        EXPECT_EQ(same.Get(), projekt.Get());
        EXPECT_EQ(Kostenrechnung::open, 1);

        // A new client also has a Topf stored in its base, in the partition with the client's own
        // id.
        Ref<Topf> topf;
        const PtObjectId partition{static_cast<std::int32_t>(host.Mandant().GetMandantID()),
                                   host.Base().Number()};
        EXPECT_EQ(PtObject::Find(partition, topf.Out()), 0);
        // Both references have to go before Restart, as a project that is still held stays open
        // and would spoil the count.
        same.Clear();
        projekt.Clear();
        host.Restart();
        EXPECT_EQ(Kostenrechnung::open, 0) << "its project was not ended";
    }
}

TEST(Manager, ClientsHaveNumbersOfTheirOwn) {
    TestHost host;
    Ref<TMandant> mandant;
    EXPECT_EQ(host.Manager().CreateMandant(10010, "Doppelt", mandant.Out()), Status::Duplicate);
    EXPECT_EQ(host.Manager().CreateMandant(0, "Ohne Nummer", mandant.Out()), Status::Failed);
    EXPECT_EQ(host.Manager().GetMandant(10020, mandant.Out()), Status::NotFound);
    // None of the failed calls may leave a client in mandant.
    EXPECT_FALSE(mandant);

    mandant = host.AddMandant(10020, "Zweite GmbH");
    EXPECT_EQ(mandant->GetMandantNr(), 10020u);
    EXPECT_EQ(mandant->GetMandantKurzName(), "Zweite GmbH");
    EXPECT_NE(&mandant->GetBase(), &host.Base());
}

// Books that the manager does not know any more, perhaps after an older backup of its list was restored.
TEST(Manager, NeverTakesAFileThatIsThereForANewClient) {
    TestHost host;
    // This is the name that the next new client would get, as the test below shows, so AddMandant
    // has to step aside for it.
    const Path lost = host.folders.Folder(19) / "mandant4.db";
    ASSERT_EQ(TFileSystemTool::WriteBytes(lost, PtBlob("books", 5)), 0);
    host.AddMandant(10020, "Zweite GmbH");
    PtBlob content;
    ASSERT_EQ(TFileSystemTool::ReadBytes(lost, content), 0);
    EXPECT_EQ(content, PtBlob("books", 5));
}

TEST(Manager, AMissingOrEmptyFileIsReportedAndDoesNotComeBack) {
    TestHost host;
    const Path datei = host.folders.Folder(19) / "mandant4.db";
    host.AddMandant(10020, "Zweite GmbH");
    // Closes the client, so that the next GetMandant has to go to the file.
    host.Restart();
    ASSERT_EQ(TFileSystemTool::DeleteFile(datei), 0);
    Ref<TMandant> mandant;
    EXPECT_EQ(host.Manager().GetMandant(10020, mandant.Out()), Status::Storage);
    EXPECT_FALSE(TFileSystemTool::ExistFile(datei));
    // An empty file is no new client either. It has to stay empty, as fresh books in it would hide
    // the loss.
    ASSERT_EQ(TFileSystemTool::WriteBytes(datei, PtBlob()), 0);
    EXPECT_EQ(host.Manager().GetMandant(10020, mandant.Out()), Status::Storage);
    PtBlob content;
    EXPECT_EQ(TFileSystemTool::ReadBytes(datei, content), 0);
    EXPECT_EQ(content.Size(), 0u);
    const PtString wer = "Die Datenbank " + datei.Text(), rat = ". Bitte holen Sie sie aus einer Sicherung.";
    // Each of the two failures is logged once, and the texts differ.
    EXPECT_THAT(host.log.Texts(), ElementsAre(wer + " fehlt" + rat, wer + " ist leer" + rat));

    // Who is lost with the list of clients or of rights must not get in as the first user of a new
    // installation.
    host.Close();
    // The clients' files are still there, which tells a damaged installation from a new one. In
    // the second round manager.db is still missing, so both files are gone, and the last message
    // has to name rechte.ini.
    for (const char* const name : {"manager.db", "rechte.ini"}) {
        ASSERT_EQ(TFileSystemTool::DeleteFile(host.folders.Folder(19) / name), 0);
        std::unique_ptr<QZManager> manager;
        EXPECT_NE(QZManager::Open(host.folders.Folder(19), manager), 0);
        EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr(name));
        EXPECT_FALSE(TFileSystemTool::ExistFile(host.folders.Folder(19) / name));
    }
}

// After a backup was restored under a wrong name.
TEST(Manager, NeverTakesTheBooksOfAnotherClientForThese) {
    TestHost host;
    host.AddMandant(10020, "Zweite GmbH");
    const Path ordner = host.folders.Folder(19), datei = ordner / "mandant4.db";
    const PtString meldung = "Die Datei " + datei.Text() +
                             " ist die Kopie einer anderen Datenbank. Bitte "
                             "holen Sie die richtige aus einer Sicherung.";
    // The manager has to let go of its files before one is replaced beneath it.
    host.Close();
    // The copy is sound in itself, so only a comparison with the client it should belong to can
    // show that it is the wrong one.
    std::filesystem::copy_file((ordner / "mandant3.db").Native(), datei.Native(),
                               std::filesystem::copy_options::overwrite_existing);
    host.Reopen();
    Ref<TMandant> mandant;
    EXPECT_EQ(host.Manager().GetMandant(10020, mandant.Out()), Status::Storage);
    EXPECT_THAT(host.log.Texts(), ElementsAre(meldung));
}

TEST(Manager, MakesAnInstallationAgainThatWasStoppedBeforeItHadClients) {
    const TemporaryFolder folder;
    std::unique_ptr<QZManager> manager;
    ASSERT_EQ(QZManager::Open(folder.Folder(), manager), 0);
    manager.reset();
    // Looks like a start that stopped early: manager.db is there but empty, and no client has a
    // file. Nothing can be lost here, so Open may begin again, unlike in the tests above.
    std::filesystem::resize_file((folder.Folder() / "manager.db").Native(), 0);
    ASSERT_EQ(QZManager::Open(folder.Folder(), manager), 0);
    Ref<TMandant> mandant;
    EXPECT_EQ(manager->CreateMandant(1, "Muster GmbH", mandant.Out()), 0);
}

TEST(Manager, OpensMoreClientsThanAProcessUsuallyMayOpenFiles) {
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Lowers only the soft limit. The hard one stays, so the old value can be set again at the
    // end.
    const rlimit few{40, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    {
        // The inner scope closes the host and all its clients while the low limit is still in
        // force.
        TestHost host;
        for (std::uint32_t nummer = 1; nummer <= 12; ++nummer) host.AddMandant(nummer, "Muster GmbH");
    }
    setrlimit(RLIMIT_NOFILE, &before);
}

// As a nightly run does with each client of a firm.
TEST(Manager, ClosesAClientWithAllThatHeHolds) {
    TestHost host;
    host.Manager().SetNewHandler(18, &MakeKost);
    // Taken as the base for the counts below, so the test does not depend on what ran before it.
    const std::int32_t before = Kostenrechnung::open;
    for (const char* when : {"first", "again"}) {
        SCOPED_TRACE(when);
        Ref<TMandant> mandant;
        // The first round creates the client, the second opens the one that the first closed.
        if (!host.Manager().GetMandant(10020, mandant.Out()).Ok()) mandant = host.AddMandant(10020, "Zweite");
        EXPECT_EQ(mandant->GetMandantKurzName(), "Zweite");
        const std::int32_t datenbank = mandant->GetBase().Number();
        Ref<Kostenrechnung> projekt;
        ASSERT_EQ(mandant->GetProject(18, projekt.Out()), 0);
        ASSERT_EQ(host.Manager().SetCurrentMandantNr(10020), 0);

        host.Manager().CloseMandant(10020);
        // The manager forgets the client at once, and since he was the current one, there is no
        // current client any more.
        EXPECT_EQ(host.Manager().FindOpen(10020), nullptr);
        EXPECT_EQ(host.Manager().GetCurrentMandantNr(), 0u);
        EXPECT_EQ(projekt->GetMandant(), mandant.Get()) << "who holds him goes on with him";
        EXPECT_EQ(Kostenrechnung::open, before + 1);

        // These are the last references. Only when they are gone does the project end and the
        // client's base close.
        projekt.Clear();
        mandant.Clear();
        EXPECT_EQ(Kostenrechnung::open, before);
        EXPECT_FALSE(PtBase::IsNumberOpen(datenbank));
    }
    // An unknown number is passed over without an error.
    host.Manager().CloseMandant(4711); // whom nobody knows
}

TEST(Manager, WorksOnAnotherClientForAScope) {
    TestHost host;
    host.AddMandant(10020, "Zweite GmbH");
    // Gives 0 when there is no current client.
    const auto current = [&] {
        Ref<TMandant> mandant;
        (void)host.Manager().GetCurrentMandant(mandant.Out());
        return mandant ? mandant->GetMandantNr() : 0;
    };
    {
        CurrentMandant scope(10020);
        EXPECT_EQ(scope.Result(), 0);
        EXPECT_EQ(current(), 10020u);
        {
            // A scope that fails must change nothing, neither when it begins nor when it ends, so
            // 10020 stays current throughout.
            CurrentMandant unknown(4711);
            EXPECT_EQ(unknown.Result(), Status::NotFound);
            EXPECT_EQ(current(), 10020u);
        }
        EXPECT_EQ(current(), 10020u);
    }
    // The end of the outer scope brings back the client that was current before it.
    EXPECT_EQ(current(), 10010u);
}

TEST(Manager, AsksTheMakersThatModulesRegistered) {
    TestHost host;
    Ref<TKostProject> projekt;
    EXPECT_EQ(host.Manager().GetKostProject(projekt.Out()), Status::Failed) << "nobody makes one yet";

    TInterface asked;
    const auto maker = [&](TObject*& out, const TInterface& key) -> Status {
        asked = key;
        out = new TObject;
        return Status::Done;
    };
    // Two makers for the same project: the first one declines with Failed, so the manager has to
    // go on to the second.
    host.Manager().SetNewHandler(18, [](TObject*&, const TInterface&) -> Status { return Status::Failed; });
    host.Manager().SetNewHandler(18, maker);
    Ref<TObject> object;
    EXPECT_EQ(host.Manager().GetInterface({18, 0, 33}, object.Out()), 0);
    EXPECT_TRUE(object);
    // The maker gets the whole key, not just the project number it was registered for.
    EXPECT_EQ(asked, (TInterface{18, 0, 33}));
    // Nobody registered for project 6. The failed call also empties object, which still held the
    // result from before.
    EXPECT_EQ(host.Manager().GetInterface({6, 0, 33}, object.Out()), Status::Failed);
    EXPECT_FALSE(object);
}

// Models belong to no project, so whoever writes a client's project as a whole may write them.
TEST(Manager, AProjectThatIsWrittenAsAWholeLocksItsContainersAndTheModels) {
    TestHost host;
    const Ref<TMandant> other = host.AddMandant(10020, "Zweite GmbH");
    const auto record = MakeRef<KostProjekt>(host.Base());
    ASSERT_EQ(record->Store(), 0);
    // ProjectLocked gives 0 when the project is locked for writing as a whole, so without a lock
    // both bases refuse.
    EXPECT_EQ(TObject::ProjectLocked(host.Base()), Status::Failed);
    EXPECT_EQ(TObject::ProjectLocked(host.Kanzlei()), Status::Failed);

    ASSERT_EQ(record->Lock(LockMode::ProjectWrite), 0);
    EXPECT_EQ(TObject::ProjectLocked(host.Base()), 0);
    EXPECT_EQ(TObject::ProjectLocked(host.Kanzlei()), 0);
    // The lock holds for this client and the models, not for the project of another client.
    EXPECT_EQ(TObject::ProjectLocked(other->GetBase()), Status::Failed);
    EXPECT_EQ(record->UnLock(LockMode::ProjectWrite), 0);
}

TEST(Manager, HandsOutOneCurrencyServiceForEachHomeCurrency) {
    TestHost host;
    Ref<TWaehrung> euro, same, unknown;
    ASSERT_EQ(host.Manager().GetWaehrung(Key(1), euro.Out()), 0);
    ASSERT_EQ(host.Manager().GetWaehrung(Key(1), same.Out()), 0);
    // The second call has to return the same object, not an equal one.
    EXPECT_EQ(euro, same);
    EXPECT_EQ(euro->GetHauswaehrung(), Key(1));
    EXPECT_EQ(host.Manager().GetWaehrung(Key(77), unknown.Out()), Status::NotFound);
}
