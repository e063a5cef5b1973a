/*
 * Checks that a fiscal year's comment report comes in from a file, is kept with the client's data
 * and goes out again byte for byte. The simulation set on the project decides which report is
 * read, written or copied to, with 0 for the plan, while HasKommentarBericht is asked by id. The
 * helpers Lies and Text set that simulation first and leave it set, so a direct call on a year
 * afterwards works on the one chosen last.
 */
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"
#include "values/jahr.h"

using testing::ElementsAre;
using testing::SizeIs;

// The comment reports of a client with a plan and alternatives 1 to 3, which come and go as files.
class Kommentarbericht : public Jahr {
protected:
    Kommentarbericht() {
        for (const std::int32_t id : {1, 2, 3}) {
            EXPECT_EQ(Projekt().CreateSimulation({}, id), 0);
        }
    }

    TKostProjectImp& Projekt() { return host.Project(); }

    // Each call overwrites the same file. The length is passed along, so zero bytes in the content
    // don't end it.
    Path Datei(const std::string& inhalt) {
        const Path datei = ordner.Folder() / "bericht.rtf";
        EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {inhalt.data(), inhalt.size()}), 0);
        return datei;
    }
    void Lies(std::int32_t simulation, const std::string& inhalt, std::int32_t jahr = 2024) {
        Projekt().SetSimulation(simulation);
        EXPECT_EQ(Wj(jahr)->ReadKommentarBericht(Datei(inhalt)), 0);
    }
    // Where there is no report, writing still succeeds and yields an empty file. It has to replace
    // the output of an earlier call, which has the same name.
    std::string Text(std::int32_t simulation, std::int32_t jahr = 2024, std::int32_t kreis = 0) {
        const Path datei = ordner.Folder() / "ausgabe.rtf";
        Projekt().SetSimulation(simulation);
        EXPECT_EQ(Wj(jahr, kreis)->WriteKommentarBericht(datei), 0);
        PtBlob bytes;
        EXPECT_EQ(TFileSystemTool::ReadBytes(datei, bytes), 0);
        return bytes.Bytes();
    }

    TemporaryFolder ordner;
};

TEST_F(Kommentarbericht, StaysAsItIsForEachYearAndPlan) {
    std::string alleBytes = "{\\rtf1\r\n";
    // The counter is an int because a char could never reach 256. All byte values occur, zero and
    // line ends among them, so any conversion of the text would show.
    for (int byte = 0; byte < 256; ++byte) alleBytes += static_cast<char>(byte);
    Lies(0, alleBytes);
    Lies(3, "Zweites Werk");
    Lies(0, "Vorjahr", 2023);
    EXPECT_TRUE(Wj()->HasKommentarBericht(-1));
    EXPECT_FALSE(Wj()->HasKommentarBericht(2));

    host.Restart();
    EXPECT_EQ(Text(0), alleBytes);
    EXPECT_EQ(Text(0, 2024, 1), alleBytes) << "both units show it";
    EXPECT_EQ(Text(3), "Zweites Werk");
    EXPECT_EQ(Text(0, 2023), "Vorjahr");
    EXPECT_EQ(Text(2), "");
    // Reading an empty file removes the report.
    Lies(3, "");
    EXPECT_FALSE(Wj()->HasKommentarBericht(3));
}

TEST_F(Kommentarbericht, IsCopiedFromThePlan) {
    Projekt().SetSimulation(2);
    EXPECT_EQ(Wj()->CopyKommentarBericht(), Status::Failed) << "there is none";
    Lies(0, "Plan");
    // Lies has just set simulation 0, so source and target would be the same.
    EXPECT_EQ(Wj()->CopyKommentarBericht(), Status::Failed) << "onto itself";
    Projekt().SetSimulation(2);
    ASSERT_EQ(Wj()->CopyKommentarBericht(), 0);
    host.Restart();
    EXPECT_EQ(Text(2), "Plan");
}

TEST_F(Kommentarbericht, GoesWithItsAlternativeAndNoOther) {
    for (const std::int32_t id : {0, 1, 2, 3}) Lies(id, "Bericht " + std::to_string(id));
    Lies(2, "Vorjahr", 2023);
    // Another alternative is current than the one deleted, so the report must go by the id given
    // and not by the current simulation.
    Projekt().SetSimulation(1);
    ASSERT_EQ(Projekt().DeleteSimulation(2), 0);
    const auto vorhandene = [&] {
        std::vector<std::int32_t> ids;
        for (const std::int32_t id : {0, 1, 2, 3})
            if (Wj()->HasKommentarBericht(id)) ids.push_back(id);
        return ids;
    };
    EXPECT_THAT(vorhandene(), ElementsAre(0, 1, 3));
    // The deletion reaches the alternative's reports in the other years, too.
    EXPECT_FALSE(Wj(2023)->HasKommentarBericht(2));

    // With true the alternative only fills up the plan, and the plan's report stays. With false it
    // replaces the plan, whose report goes, and the alternative's own report isn't moved into its
    // place.
    ASSERT_EQ(Projekt().Simulation2Original(3, -1, true), 0);
    EXPECT_THAT(vorhandene(), ElementsAre(0, 1, 3)) << "the plan was only completed";
    ASSERT_EQ(Projekt().Simulation2Original(3, -1, false), 0);
    EXPECT_THAT(vorhandene(), ElementsAre(1, 3)) << "it was about the plan before";
}

TEST_F(Kommentarbericht, SaysWhatItCantReadOrWrite) {
    Lies(0, "Plan");
    const Path fehlt = ordner.Folder() / "fehlt.rtf", nirgends = ordner.Folder() / "fehlt" / "plan.rtf";
    EXPECT_NE(Wj()->ReadKommentarBericht(fehlt), 0);
    // A folder exists but has no content to read, so checking for existence alone wouldn't be
    // enough.
    EXPECT_NE(Wj()->ReadKommentarBericht(ordner.Folder()), 0);
    EXPECT_NE(Wj()->WriteKommentarBericht(nirgends), 0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Der Kommentar " + fehlt.Text() + " kann nicht gelesen werden.",
                            "Der Kommentar " + ordner.Folder().Text() + " kann nicht gelesen werden.",
                            "Der Kommentar kann nicht nach " + nirgends.Text() + " geschrieben werden."));
    {
        const auto other = host.OtherLogin(); // edits the year
        // The report can't be replaced while another session has the year locked for writing; the
        // old text must survive the attempt.
        ASSERT_EQ(other->Lock(Wj()->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_NE(Wj()->ReadKommentarBericht(Datei("Neu")), 0);
    }
    EXPECT_EQ(Text(0), "Plan");
}

TEST_F(Kommentarbericht, ShowsAlternativesOnlyToWhoMaySeeThem) {
    Lies(0, "Plan");
    Lies(3, "Zweites Werk");
    host.users.LogIn("Bert");
    EXPECT_EQ(Text(0), "Plan");
    const Path datei = ordner.Folder() / "geheim.rtf";
    Projekt().SetSimulation(3);
    EXPECT_EQ(Wj()->WriteKommentarBericht(datei), Status::Failed);
    // The refusal has to come before the file is created, as even an empty one would be wrong
    // here.
    EXPECT_FALSE(TFileSystemTool::ExistFile(datei));
    EXPECT_EQ(Wj()->ReadKommentarBericht(Datei("Neu")), Status::Failed);
    EXPECT_THAT(host.log.Texts(), SizeIs(2));
    host.users.LogIn("Anna");
    // The old text also proves that Bert's attempt to read in a new one changed nothing.
    EXPECT_EQ(Text(3), "Zweites Werk");
}

// The years of the two units needn't be the same in the files of older programs.
TEST_F(Kommentarbericht, NeedsAYearOfTheFirstUnit) {
    const Ref<TKostWJ> wj = Wj(2024, 1);
    // Both units show the same report, which is found through the first unit's year. This start
    // date has no counterpart there, so reading and writing fail and none is reported as present.
    wj->GetRecord()->m_dateBeginn = {2030, 1, 1};
    EXPECT_EQ(wj->ReadKommentarBericht(Datei("Plan")), Status::Failed);
    EXPECT_EQ(wj->WriteKommentarBericht(ordner.Folder() / "plan.rtf"), Status::Failed);
    EXPECT_FALSE(wj->HasKommentarBericht(0));
}
