/*
 * Runs the services around a program against a TestHost: progress display, links, change log, work
 * items, workspace settings and filed reports. The host stands in for the surroundings, and its
 * recorders show what arrived there. Several helpers, such as ConsoleProgress and ChangeLogTable,
 * are never passed on; making one is enough to put it to use. So the order of declaration matters,
 * and a test without a host sees the behaviour of a bare program.
 */
#include "fwcore/workitems.h"
#include "testing/testhost.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/process.h"

#include <gmock/gmock.h>

#include <csignal>

using testing::ElementsAre;
using testing::IsEmpty;

using Shown = ProgressRecorder::Entry;

// The second 40 leaves no entry because nothing changed. When the inner scope ends, the outer text
// returns with its last value, 40, and the end of the outer scope leaves the empty text.
TEST(Progress, IsShownWhenItChangesAndPutsBackWhatStoodThere) {
    TestHost host;
    {
        ProgressScope outer("Werte lesen");
        EXPECT_TRUE(outer.Show(40));
        EXPECT_TRUE(outer.Show(40));
        ProgressScope inner("Stapel prüfen");
    }
    EXPECT_THAT(host.progress.Entries(),
                ElementsAre(Shown{"Werte lesen", 0}, Shown{"Werte lesen", 40}, Shown{"Stapel prüfen", 0},
                            Shown{"Werte lesen", 40}, Shown{"", 0}));
}

TEST(Progress, AStopHoldsUntilTheWholeRunHasEnded) {
    TestHost host;
    host.progress.StopAt(50);
    {
        ProgressScope outer("Import");
        {
            ProgressScope inner("Zeilen");
            EXPECT_TRUE(inner.Show(49));
            EXPECT_FALSE(inner.Show(50));
        }
        // 1 lies far below the stop at 50. It is refused because the stop met in the inner scope
        // holds until the outermost scope has ended.
        EXPECT_FALSE(outer.Show(1));
    }
    ProgressScope next("Import");
    EXPECT_TRUE(next.Show(1));
}

TEST(Progress, CtrlCStopsTheRunOfACommandLine) {
    TestHost host;
    ConsoleProgress console;
    testing::internal::CaptureStderr();
    {
        ProgressScope run("Umlage");
        EXPECT_TRUE(run.Show(7));
        // raise returns only after the handler has run, so the next Show must already see the
        // stop. Without a handler, the default action of SIGINT would end the test program here.
        std::raise(SIGINT);
        EXPECT_FALSE(run.Show(8));
    }
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Umlage 7 %"));
    // The stop ended with the scope above, so a new run may begin. The empty text then ends that
    // run.
    EXPECT_TRUE(host.Manager().ShowProgress("Umlage", 0));
    EXPECT_TRUE(host.Manager().ShowProgress("", 0));
}

void OfTheHost(int, siginfo_t*, void*) {}

TEST(Progress, LeavesCtrlCToAHostThatHandlesIt) {
    // With a null action sigaction only reads the current one. The flag is checked too, because
    // sa_sigaction and sa_handler may share storage and only SA_SIGINFO tells which is meant.
    const auto isHosts = [] {
        struct sigaction now {};
        sigaction(SIGINT, nullptr, &now);
        return now.sa_sigaction == &OfTheHost && now.sa_flags & SA_SIGINFO;
    };
    struct sigaction own {};
    struct sigaction before {};
    own.sa_sigaction = &OfTheHost;
    own.sa_flags = SA_SIGINFO;
    sigaction(SIGINT, &own, &before);
    ProgressDisplay::Current().Show("Umlage", 7); // nobody made one
    EXPECT_TRUE(isHosts());

    ConsoleProgress console;
    testing::internal::CaptureStderr();
    // The display takes over SIGINT while it shows a run, and the empty text at 0 is what gives
    // the signal back.
    console.Show("Umlage", 7);
    EXPECT_FALSE(isHosts());
    console.Show("", 0);
    (void)testing::internal::GetCapturedStderr();
    EXPECT_TRUE(isHosts()) << "as it was, when the run has ended";
    // Signal actions belong to the whole process, so the one found at the start has to return or
    // later tests would run with this handler.
    sigaction(SIGINT, &before, nullptr);
}

// No TestHost is made here. Progress still answers true, so work without a host is not taken for
// stopped, whereas the manager is null and the client carries a failed status.
TEST(Host, WithoutOneEverythingIsQuietlyRefused) {
    ProgressScope scope("Niemand sieht es");
    EXPECT_TRUE(scope.Show(10));
    EXPECT_EQ(GetCurrentQZManager(), nullptr);
    EXPECT_EQ(CurrentMandant(1).Result(), Status::Failed);
}

// A question mark separates the parameters, so one inside a value has to become %3F, or kreis=1
// would read as a parameter of its own. The percent sign is escaped as well, since it begins an
// escape. The signs # and = stay as they are.
TEST(Links, NoValueCanBeginAnotherParameter) {
    TestHost host;
    const Link link =
        Link().Add("mandant", 10010).Add("BuchungID", "0#4711").Add("text", "50 % mehr?kreis=1");
    EXPECT_EQ(host.Manager().HandleLink(link), 0);
    EXPECT_THAT(
        host.links.Opened(),
        ElementsAre("velmora://Controlling?mandant=10010?BuchungID=0#4711?text=50%20%25%20mehr%3Fkreis=1"));
}

TEST(ChangeLog, KeepsWhoChangedWhatAndWhen) {
    TestHost host;
    ChangeLogTable table;
    ChangeLog::Write({.mandant = 10010,
                      .objektart = "Kostkreis",
                      .objekt = "KOST 2",
                      .text = "gelöscht",
                      .details = {{{2, ComputerName()}}}});
    // The table has taken the entry, so the recorder of the host stays empty.
    EXPECT_THAT(host.changes.Entries(), IsEmpty());
    host.Restart();

    PtAllSet<ChangeLogRecord> entries(host.Manager().Base());
    ASSERT_EQ(entries.GetNum(), 1);
    Ref<ChangeLogRecord> entry;
    ASSERT_EQ(entries.Get(entry.Out(), 0, Seek::Start), 0);
    // Project, date and user were not given to Write, yet the stored record has them.
    EXPECT_EQ(entry->projekt, 18);
    EXPECT_EQ(entry->objekt, "KOST 2");
    EXPECT_EQ(entry->details.Text(2), ComputerName());
    EXPECT_EQ(entry->datum, PtDate(2024, 3, 15));
    EXPECT_EQ(entry->benutzer, "Anna");
}

// Nothing here calls LoadItems, so the first lookup has to do it. GetItemAt counts from 0 in the
// order of AddItem, while GetItem and HasItem go by the number. A placeholder without a value,
// here $(PW), vanishes and leaves its separator standing.
TEST(WorkItems, AreLoadedOnceAndOpenTheCurrentClient) {
    struct Katalog : TWorkItemDictionaryItem {
        Status LoadItems() override {
            AddItem(1013, "Info", "velmora://Controlling?mandant=$(MANDANT)", "", TWorkItem::Typ::Auswertung,
                    true, "Infos");
            AddItem(1023, "Datenaktualisierung", "", "", TWorkItem::Typ::Funktion, false);
            return Status::Done;
        }
    };
    TestHost host;
    Katalog katalog;
    EXPECT_TRUE(katalog.HasItem(1023));
    EXPECT_FALSE(katalog.HasItem(1024));
    ASSERT_TRUE(katalog.GetItemAt(1));
    EXPECT_EQ(katalog.GetItemAt(1)->titel, "Datenaktualisierung");
    EXPECT_EQ(katalog.GetItemAt(2), nullptr);
    EXPECT_EQ(katalog.ExpandWorkItem(katalog.GetItem(1013)->link), "velmora://Controlling?mandant=10010");
    EXPECT_EQ(katalog.ExpandWorkItem("velmora-net://Stempel?$(MANDANT)?$(Benutzer)?$(PW)#Initialize"),
              "velmora-net://Stempel?10010?Anna?#Initialize");
}

TEST(Workspace, PrescribesSettingsToReportsWhileATaskRuns) {
    TWorkspace workspace;
    workspace.SetSprache(0);
    // 5 is not taken over, so the 0 set before it remains.
    workspace.SetSprache(5);
    EXPECT_EQ(workspace.GetSprache(), 0);
    workspace.SetFeinsteuerung("Prognose", "kostenart", "4711");
    EXPECT_EQ(workspace.GetFeinsteuerung("Prognose", "kostenart"), "4711");
    // A setting nobody made gives nullopt, which keeps it apart from one set to an empty text.
    // EndFeinsteuerung drops the settings made before it.
    EXPECT_EQ(workspace.GetFeinsteuerung("Prognose", "kostenstelle"), std::nullopt);
    workspace.EndFeinsteuerung();
    EXPECT_EQ(workspace.GetFeinsteuerung("Prognose", "kostenart"), std::nullopt);
}

namespace {

// The tree of an installation, with what a program filed there.
struct Filed {
    explicit Filed(const TestHost& host)
        : root(host.folders.Named("CMSROOT")) {}

    void Write(const Path& file, const std::string& text) const {
        EXPECT_EQ(TFileSystemTool::MakePath((root / file).Folder()), 0);
        EXPECT_EQ(TFileSystemTool::WriteBytes(root / file, PtBlob(text.data(), text.size())), 0);
    }
    // A report is a folder whose content.xml names its area and its date.
    void Report(const Path& folder, const std::string& area, const std::string& date) const {
        Write(folder / "content.xml",
              "<bericht><bereich>" + area + "</bereich><datum>" + date + "</datum></bericht>");
    }

    Path root;
};

} // namespace

// The path is user, client, then entry. Listing Anna's client 10010 therefore gives the PDF and
// the report, but neither the folder of client 10020 nor the file beside the users. The plain file
// comes with an empty area. A user without a folder is NotFound, not an empty list.
TEST(FiledReports, LieInFoldersByUserAndClient) {
    TestHost host;
    Berichtsordner ablage;
    const Filed filed(host);
    filed.Report("Anna/10010/Kurzbericht", "Controllingbericht", "2023-12-31");
    filed.Write("Anna/10010/Anhang.pdf", "%PDF");
    filed.Report("Anna/10020/Fremd", "Controllingbericht", "2023-12-31");
    filed.Write("daneben.txt", "");

    std::vector<Bericht> berichte;
    EXPECT_EQ(ablage.Berichte("Bert", 10010, berichte), Status::NotFound);
    ASSERT_EQ(ablage.Berichte("Anna", 10010, berichte), 0);
    ASSERT_EQ(berichte.size(), 2u);
    EXPECT_EQ(berichte[0].bereich, "");
    EXPECT_EQ(berichte[1], (Bericht{"velmora://Controlling?file=Anna/10010/Kurzbericht", "Controllingbericht",
                                    "Anna/10010/Kurzbericht", PtDate(2023, 12, 31)}));

    EXPECT_EQ(ablage.Loeschen(berichte[0]), Status::Failed) << "a plain file";
    // The folder comes from the caller, so a path that climbs out of the tree has to be refused
    // before anything is deleted.
    EXPECT_EQ(ablage.Loeschen({"", "", "../daten", PtDate(0)}), Status::Failed) << "a folder outside";
    EXPECT_EQ(ablage.Loeschen(berichte[1]), 0);
    EXPECT_EQ(ablage.Loeschen(berichte[1]), Status::Gone);
    ASSERT_EQ(ablage.Berichte("Anna", 10010, berichte), 0);
    EXPECT_EQ(berichte.size(), 1u);
}

// Both bounds count as whole months: 31 December 2023 goes although the upper bound is 1 December,
// and day 0 of January 2023 goes too. December 2022, January 2024 and the report without a date
// stay. The user makes no difference, so Bert's report is deleted with Anna's, while another kind
// or client is left alone.
TEST(FiledReports, OfAClientGoByKindAndMonth) {
    TestHost host;
    const PtString kind = "Controllingbericht";
    const Bericht old{"", kind, "1", PtDate(2023, 12, 31)}, ofBert{"", kind, "2", PtDate(2023, 1, 0)};
    host.berichte.Add("Anna", 10010, old);
    host.berichte.Add("Bert", 10010, ofBert);
    host.berichte.Add("Anna", 10010, {"", kind, "3", PtDate(2024, 1, 1)});
    host.berichte.Add("Anna", 10010, {"", kind, "4", PtDate(0)});
    host.berichte.Add("Anna", 10010, {"", "Bilanzbericht", "5", PtDate(2023, 1, 1)});
    host.berichte.Add("Anna", 10020, {"", kind, "6", PtDate(2023, 1, 1)});
    host.berichte.Add("Anna", 10010, {"", kind, "7", PtDate(2022, 12, 31)});
    host.Mandant().StarteBerichteLoeschen(kind, {2023, 1, 1}, {2023, 12, 1});
    EXPECT_THAT(host.berichte.Geloescht(), ElementsAre(old, ofBert));
}
