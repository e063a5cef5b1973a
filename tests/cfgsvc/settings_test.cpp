/*
 * Checks reading of settings by file, section and key, first from real ini files in a temporary
 * folder and then from a map in memory. The free functions are not told where to look: they use
 * the IniFiles or SettingsMap object that is alive, and fall back to the default passed in when
 * nothing is found.
 */
#include "cfgsvc/settings.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/logsink.h"
#include "utilbox/temporaryfolder.h"

#include <gtest/gtest.h>

namespace {

class Settings : public testing::Test {
protected:
    // The order of these members matters: each is built from the one before, and the folder is
    // removed only after files is gone.
    TemporaryFolder temporary;
    Path folder = temporary.Folder();
    IniFiles files{folder};

    void Write(const PtString& name, const std::string& text) const {
        ASSERT_EQ(TFileSystemTool::WriteBytes(folder / name, {text.data(), text.size()}), Status::Done);
    }
};

TEST_F(Settings, TextsAreReadAsTheyWereMeant) {
    // Of the two lines for Dezimal the first wins, and its quotes keep the spaces. The key before
    // the first section belongs to none. The literal is split after \xDF because the e would
    // otherwise count as part of the hex number.
    Write("kostimp.ini", "Separator=verloren\r\n"
                         "; Separator=Kommentar\r\n"
                         "[Format0]\r\n"
                         "Separator=;\r\n"
                         " Dezimal = \" , \" \r\n"
                         "dezimal=.\r\n"
                         "Text='von ''A'' bis Z'\r\n"
                         "Formel=a=b\r\n"
                         "Fremdsystem=\r\n"
                         ";Ist=YES\r\n"
                         "Bez=Gr\xF6\xDF"
                         "e\r\n"
                         "[ FORMAT1 ]\n"
                         "Separator=TAB");
    // The default "(fehlt)" tells a missing key from an empty one: Fremdsystem is there without a
    // text, Ist is only a comment.
    const struct {
        const char* section;
        const char* key;
        const char* text;
    } cases[] = {
        {"Format0", "Separator", ";"},
        {"format0", "DEZIMAL", " , "},
        {"Format0", "Text", "von ''A'' bis Z"},
        {"Format0", "Formel", "a=b"},
        {"Format0", "Fremdsystem", ""},
        {"Format0", "Ist", "(fehlt)"},
        {"Format0", "Bez", "Größe"},
        {"Format1", "Separator", "TAB"},
        {"Format2", "Separator", "(fehlt)"},
        {"", "Separator", "(fehlt)"},
    };
    for (const auto& [section, key, text] : cases)
        EXPECT_EQ(GetIniEinstellung(section, key, "(fehlt)", "kostimp.ini"), text) << section << ' ' << key;
    // A full path works as well as a bare name, and the text is cut to 3 characters.
    EXPECT_EQ(GetIniEinstellung("Format0", "Bez", "", folder / "kostimp.ini", 3), "Grö");
}

TEST_F(Settings, NumbersAreWhatTheTextBeginsWith) {
    Write("todebug.ini", "[Controlling]\ncacheNo=1000 Zeilen\nFunctionLog=YES\nleer=\nminus=-5\n");
    // The default of 500 is for a missing key only; a text that doesn't begin with a number, or an
    // empty one, gives 0.
    const struct {
        const char* key;
        std::int32_t number;
    } cases[] = {{"cacheNo", 1000}, {"FunctionLog", 0}, {"leer", 0}, {"minus", -5}, {"cacheErg", 500}};
    for (const auto& [key, number] : cases)
        EXPECT_EQ(GetIniWert("Controlling", key, 500, "todebug.ini"), number) << key;
}

TEST_F(Settings, AFileIsReadAgainWhenItHasChanged) {
    EXPECT_EQ(GetIniWert("Kost", "KoAUebSpezial", 7, "mirsamdi.ini"), 7) << "no such file yet";
    Write("mirsamdi.ini", "[Kost]\nKoAUebSpezial=1\n");
    EXPECT_EQ(GetIniWert("Kost", "KoAUebSpezial", 7, "mirsamdi.ini"), 1);
    // As long as the text before, so the size of the file doesn't give the change away.
    Write("mirsamdi.ini", "[Kost]\nKoAUebSpezial=2\n");
    EXPECT_EQ(GetIniWert("Kost", "KoAUebSpezial", 7, "mirsamdi.ini"), 2);
    EXPECT_EQ(TFileSystemTool::DeleteFile(folder / "mirsamdi.ini"), Status::Done);
    EXPECT_EQ(GetIniWert("Kost", "KoAUebSpezial", 7, "mirsamdi.ini"), 7);
}

TEST(SettingsMap, StandsForFilesWhileItLives) {
    {
        SettingsMap settings;
        settings.Set("excel.ini", "NET", "LegacyFont", "1");
        EXPECT_EQ(GetIniWert("net", "legacyfont", 0, "excel.ini"), 1);
        EXPECT_EQ(GetIniWert("NET", "LegacyFont", 0, "todebug.ini"), 0);
    }
    // Set up before the read, so that it catches the warning given once no settings object is
    // alive.
    const LogRecorder log;
    EXPECT_EQ(GetIniWert("NET", "LegacyFont", 0, "excel.ini"), 0);
    EXPECT_EQ(log.Texts(Severity::Warning).size(), 1u) << "a host that forgot its settings is told";
}

} // namespace
