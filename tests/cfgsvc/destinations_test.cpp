/*
 * Checks how numbered destinations and $(...) variables turn into folders, and how stored paths
 * are shortened and resolved again. The manager is asked through static calls, and its answers
 * depend on which folders object is alive, so the tests use scopes to install, move and remove an
 * installation.
 */
#include "cfgsvc/destinations.h"

#include "utilbox/filesystemtool.h"

#include <gtest/gtest.h>

using Manager = CDestinationManager;

TEST(Destinations, ShippedFilesAndClientDataAreApart) {
    EXPECT_EQ(Manager::Get(19, "/ersatz"), Path("/ersatz")) << "no installation";
    const InstalledFolders folders("/opt/controlling/data/", "/srv/kanzlei");
    EXPECT_EQ(Manager::Get(19) / 1001 / "self.cfg", Path("/srv/kanzlei/1001/self.cfg"));
    EXPECT_EQ(Manager::Get(21) / "import\\kost\\kostimp.ini",
              Path("/opt/controlling/data/import/kost/kostimp.ini"));
    EXPECT_EQ(Manager::Get(99, "/ersatz"), Path("/ersatz"));
    EXPECT_EQ(Manager::GetValue("PLAVPATH"), "/opt/controlling/data/");
    EXPECT_EQ(Manager::GetValue("PROGRAMM", "nichts"), "nichts");
}

TEST(Destinations, StoredPathsMoveWithTheInstallation) {
    const char* stored = "$(PLAVPATH)import/kost/bsc-vorlagen/Ziel.bmp";
    {
        const InstalledFolders folders("/opt/alt", "/srv/kanzlei");
        // Case and the kind of slash don't matter when the installed folder is recognised.
        EXPECT_EQ(Manager::Shorten("/OPT/Alt\\import\\kost\\bsc-vorlagen\\Ziel.bmp"), stored);
        // Shares its first letters with /opt/alt but is another folder, so it stays whole.
        EXPECT_EQ(Manager::Shorten("/opt/alter/Ziel.bmp"), "/opt/alter/Ziel.bmp");
        EXPECT_EQ(Manager::Resolve("$(cmsroot)\\2024"), Manager::GetValue("CMSROOT") + "2024");
        // A variable is replaced only at the beginning of a path.
        EXPECT_EQ(Manager::Resolve("Bilder\\$(PLAVPATH)"), "Bilder\\$(PLAVPATH)");
    }
    EXPECT_EQ(Manager::Resolve(stored), stored) << "no installation";
    const InstalledFolders folders("/opt/neu", "/srv/kanzlei");
    EXPECT_EQ(Manager::Resolve(stored), "/opt/neu/import/kost/bsc-vorlagen/Ziel.bmp");
}

TEST(Destinations, ATestGetsEmptyFoldersOfItsOwn) {
    Path daten;
    {
        const TemporaryFolders folders;
        daten = Manager::Get(19);
        EXPECT_EQ(TFileSystemTool::WriteBytes(daten / "self.cfg", {}), Status::Done);
        EXPECT_EQ(TFileSystemTool::WriteBytes(Manager::Get(21) / "self.cfg", {}), Status::Done);
    }
    // The folders went with the inner scope; daten was copied out to look for them afterwards.
    EXPECT_FALSE(TFileSystemTool::ExistFile(daten / "self.cfg"));
}
