/*
 * Pins how paths are joined, taken apart and kept inside a folder. Backslashes and slashes count
 * as the same separator, so expected values are written with slashes. Within refuses a doubtful
 * name with nullopt, whereas Clean drops the forbidden characters and keeps the rest.
 */
#include "utilbox/path.h"

#include <gtest/gtest.h>

TEST(Path, JoinsWithOneSeparator) {
    // A separator on both sides of the joint becomes one, and an empty folder adds none, so
    // "daten" stays relative.
    const struct {
        const char* folder;
        const char* name;
        const char* joined;
    } cases[] = {
        {"C:\\Daten", "self.cfg", "C:/Daten/self.cfg"},
        {"C:\\Daten\\", "\\kost\\plan.csv", "C:/Daten/kost/plan.csv"},
        {"/", "daten", "/daten"},
        {"", "daten", "daten"},
        {"", "/daten", "/daten"},
        {"daten/", "", "daten/"},
    };
    for (const auto& [folder, name, joined] : cases) EXPECT_EQ(Path(folder) / name, Path(joined)) << joined;
}

TEST(Path, FallsIntoFolderNameAndExtension) {
    const struct {
        const char* path;
        const char* folder;
        const char* name;
        const char* extension;
    } cases[] = {
        {"import\\kost\\modelle.v2\\Größe.csv", "import/kost/modelle.v2", "Größe.csv", ".csv"},
        {"a.b/ohne", "a.b", "ohne", ""},
        {"self.cfg", "", "self.cfg", ".cfg"},
        {"/self.cfg", "/", "self.cfg", ".cfg"},
        {"kost/", "kost", "", ""},
    };
    for (const auto& [path, folder, name, extension] : cases) {
        EXPECT_EQ(Path(path).Folder(), Path(folder)) << path;
        EXPECT_EQ(Path(path).Name(), name) << path;
        EXPECT_EQ(Path(path).Extension(), extension) << path;
    }
}

TEST(Path, NamesFromOutsideStayInTheirFolder) {
    // Near misses must pass: "..plan" is no step upwards, and "console.txt" and "com10" only begin
    // like device names.
    for (const char* name : {"plan.csv", "custom\\plan.csv", "..plan", "console.txt", "com10", "Größe 1.csv"})
        EXPECT_EQ(Path::Within("/daten", name), Path("/daten") / name) << name;
    // Windows ignores blanks at the end of a name and the extension of a device, so "a/.. /x",
    // "aux .csv" and "Con.txt" are refused like their plain forms.
    for (const char* name : {"", ".", "..", "../x", "a\\..\\x", "a/.. /x", "/etc/x", "\\\\server\\x", "C:x",
                             "C:\\x", "x.csv:y", "a/", "nul", "Con.txt", "a/LPT1", "aux .csv", "a\nb"})
        EXPECT_EQ(Path::Within("/daten", name), std::nullopt) << name;
}

TEST(Path, CleanTakesOutWhatNoFileNameMayHold) {
    EXPECT_EQ(Path::Clean("Ist/Plan: \"März\" <2024>? *|\\"), "IstPlan März 2024 ");
}
