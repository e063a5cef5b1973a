/*
 * Drives the dealer's monthly report against a small host and compares the lines it makes. The
 * fixture posts values for two cost centres, writes the settings and a file of rules that turn the
 * dealer's cost centre numbers into the manufacturer's, and then builds a report for a date. The
 * tests read the lines as text or write them to a file, and compare what the user was told. The
 * settings and rules have to be in place before the report is asked for its text or file.
 */
#include "reports/haendlermeldung.h"

#include "betrieb.h"
#include "utilbox/filesystemtool.h"

using testing::ElementsAre;
using testing::IsEmpty;

// A dealer whose fiscal years begin in July. It is September 2024.
class Haendlermeldung : public Berichtstest {
protected:
    using Texte = std::vector<PtString>;

    Haendlermeldung()
        : Berichtstest(7) {
        // The two cost types make up the expected lines. Rows 7000 and 9000 and the area 9000
        // exist to prove that statistics, key figures and areas add none.
        Kostenarten({4000, 5000});
        Zeile(7000, TKostZeile::Statistik);
        Kennzahl(9000, "Subtraktion(Z4000,Z5000)");
        Benenne(Stelle(1023), "Verkauf");
        Benenne(Stelle(2023), "Werkstatt");
        Stelle(9000, {1023, 2023});
        Setze(1023, 4000, {1000, 200, 34.5, 5000}); // October does not count yet
        // Cancels out to 0 by September, so cost type 4000 has no line for 2023.
        Setze(2023, 4000, {0.5, -0.5});
        Setze(1023, 5000, {-1000, 0, -234.5});
        Setze(2023, 5000, {0, 123456789.01});
        Setze(1023, 7000, {3, 3, 3}, Wertindex::Ist, 2024, 2);
        Einstellung("Kost", "VWKERPartnernummer", "4711");
        Einstellung("Kost", "VWVerantwortungsbereich", "V1");
        Einstellung("Kost", "VWWaehrungskennzeichen", "EUR");
        // Maps each four-digit number onto itself, which is why the expected lines show 1023 and
        // 2023 unchanged.
        Ordne("####;####");
    }

    void Einstellung(const char* abschnitt, const char* key, const PtString& wert) {
        host.settings.Set(host.folders.Folder(19) / 10010 / "self.cfg", abschnitt, key, wert);
    }
    // The rules live in a file of their own, and the setting holds just its path. A later call
    // overwrites the same file, so a report built afterwards works with the new rules.
    void Ordne(const char* regeln) {
        const Path datei = ordner.Folder() / "kst.txt";
        EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {regeln, std::strlen(regeln)}), 0);
        Einstellung("Fibu", "KostMap", datei.Text());
    }
    Ref<TVWReportDescr> Bericht(TKostAuswertung* auswertung = nullptr, const PtDate& datum = {2024, 9, 30}) {
        auto bericht = MakeRef<TVWReportDescr>(host.Kreis(), auswertung, datum, 0);
        EXPECT_EQ(bericht->Init(), 0);
        return bericht;
    }

    // What its user was told since the last time.
    Texte Meldungen() {
        // The host's log keeps growing. Exchanging the counter for the new size yields the old one
        // as the start, so a second call without new messages returns nothing.
        const Texte alle = host.log.Texts();
        return {alle.begin() + std::exchange(m_gelesen, std::ssize(alle)), alle.end()};
    }

    const TemporaryFolder ordner;
    // July to September come to 1000 + 200 + 34.5 = 1234.50. Amounts have a sign and are filled
    // with zeros to eight digits before the point; 123456789.01 has nine and is not cut.
    const Texte september = {"4711;V1;09;24;EUR;4000;1023;+00001234.50",
                             "4711;V1;09;24;EUR;5000;1023;-00001234.50",
                             "4711;V1;09;24;EUR;5000;2023;+123456789.01"};

private:
    std::ptrdiff_t m_gelesen = 0;
};

TEST_F(Haendlermeldung, HasALineForWhatACostTypeCameToSinceJuly) {
    EXPECT_EQ(Text(*Bericht()), september);
    EXPECT_THAT(Meldungen(), IsEmpty());
    EXPECT_THAT(Text(*Bericht(nullptr, {2025, 1, 31})).front(), "4711;V1;01;25;EUR;4000;1023;+00006234.50");
    EXPECT_THAT(Text(*Bericht(nullptr, {2024, 6, 30})), IsEmpty()); // of the year before

    // A value that contains the separator is put in quotes, or it would read as two fields.
    Einstellung("Kost", "VWVerantwortungsbereich", "V1;V2");
    EXPECT_EQ(Text(*Bericht()).front(), "4711;\"V1;V2\";09;24;EUR;4000;1023;+00001234.50");
}

// Whatever the report showed before, and whatever its definition is made for.
TEST_F(Haendlermeldung, DoesNotDependOnWhatIsOnTheScreen) {
    const auto bericht = Bericht();
    EXPECT_GT(bericht->GetRowCount(), 0);
    bericht->SetNoEmptyLines(true);
    bericht->SetPrintMod(vxPrintMod::Print);
    bericht->SetShowNumbers(false);
    EXPECT_EQ(Text(*bericht), september);
    EXPECT_EQ(Text(*bericht), september);

    // Columns of planned values and differences, an area, and cost centres named twice must
    // neither change an amount nor repeat a line.
    const auto plan = Spalten({Spalte(ArtWert, Wertart::Plan), Spalte(ArtSubtraktion, 0)});
    const auto auswertung = Auswertung("4000-9000,5000", "9000,1023-2023,1023", plan);
    EXPECT_EQ(Text(*Bericht(auswertung.Get())), september);
    // The report needs columns of its own for this, but the caller's definition must keep the ones
    // it came with.
    EXPECT_EQ(auswertung->Spalten(), plan.Get());
    EXPECT_EQ(plan->Spalten().size(), 2u);
}

TEST_F(Haendlermeldung, HasTheManufacturersNumbersOfCostCentres) {
    const struct {
        // Each rule is a target, a semicolon and a pattern, and "#" carries a digit over:
        // "80#;20#3" takes the 2 out of 2023 and makes 802. Rules run in file order on the result
        // so far. With "2023;1023" before "3000;2023", 1023 becomes 2023 and then 3000, while the
        // reverse order leaves it at 2023. Two cost centres that end at the same number keep
        // separate lines.
        const char *regeln, *verkauf, *werkstatt;
    } faelle[] = {
        {"90##;10##\r\n80#;20#3\r\n", "9023", "802"},
        {"3000;2023\n2023;1023\n", "2023", "3000"}, // one after another
        {"2023;1023\n3000;2023\n", "3000", "3000"},
        {"7000;1023;x\nohne Muster\n;1\n;;8000;;2###\n", "7000", "8000"},
        {"A-#;#023", "A-1", "A-2"},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.regeln);
        Ordne(fall.regeln);
        const PtString anfang = "4711;V1;09;24;EUR;";
        EXPECT_THAT(Text(*Bericht()), ElementsAre(anfang + "4000;" + fall.verkauf + ";+00001234.50",
                                                  anfang + "5000;" + fall.verkauf + ";-00001234.50",
                                                  anfang + "5000;" + fall.werkstatt + ";+123456789.01"));
    }
    EXPECT_THAT(Meldungen(), IsEmpty());
}

TEST_F(Haendlermeldung, TakesTheOldFilesPlaceOnlyWhenItIsComplete) {
    const struct {
        const char* regeln;
        Texte meldungen;
    } faelle[] = {
        {"90##;10##\n7000;47110\n",
         {"Für eine oder mehrere Kostenstellen existiert keine Regel: ", "2023 Werkstatt"}},
        {"",
         {"Für eine oder mehrere Kostenstellen existiert keine Regel: ", "1023 Verkauf", "2023 Werkstatt"}},
        {"9###;##23\n",
         {"Die Regel \"9###;##23\" in " + (ordner.Folder() / "kst.txt").Text() +
          " hat im Ziel mehr \"#\" als im Muster und ist nicht anwendbar."}},
    };
    // The three bytes stand for an earlier report. Their size shows after each failure that the
    // file was not touched.
    const Path datei = ordner.Folder() / "meldung.txt";
    ASSERT_EQ(TFileSystemTool::WriteBytes(datei, {"alt", 3}), 0);
    for (const auto& fall : faelle) {
        Ordne(fall.regeln);
        EXPECT_EQ(Bericht()->WriteFile(datei), Status::Failed);
        EXPECT_EQ(Meldungen(), fall.meldungen);
        EXPECT_EQ(TFileSystemTool::FileSize(datei), 3);
    }
    const struct {
        const char *zuordnung, *meldung;
    } ohneZuordnung[] = {{"fehlt.txt", "/10010/fehlt.txt\" konnte nicht geöffnet werden."},
                         {"", "Bitte nennen Sie sie in self.cfg als \"KostMap\" unter [Fibu]."}};
    // A name without a folder is looked for beside self.cfg, as the end of the first message
    // shows. The start depends on the host's folders and is not compared.
    for (const auto& [zuordnung, meldung] : ohneZuordnung) {
        Einstellung("Fibu", "KostMap", zuordnung);
        EXPECT_NE(Bericht()->WriteFile(datei), 0);
        const Texte meldungen = Meldungen();
        EXPECT_TRUE(meldungen.size() == 1 && meldungen[0].EndsWith(meldung)) << zuordnung;
        EXPECT_EQ(TFileSystemTool::FileSize(datei), 3);
    }
    // Rules that fit every cost centre again, so that the missing folder is the one reason left to
    // fail.
    Ordne("####;####");
    const Path unerreichbar = ordner.Folder() / "fehlt/meldung.txt";
    EXPECT_EQ(Bericht()->WriteFile(unerreichbar), Status::Storage);
    EXPECT_THAT(Meldungen(), ElementsAre("Auf die Datei \"" + unerreichbar.Text() +
                                         "\" konnte nicht zugegriffen werden."));
}

TEST_F(Haendlermeldung, IsMadeByWhoSeesAllCostCentres) {
    // She sees 1023 but not 2023. The report is refused as a whole instead of being written
    // without the cost centres she lacks.
    LogInBerta({1023});
    const Path datei = ordner.Folder() / "meldung.txt";
    EXPECT_EQ(Bericht()->WriteFile(datei), Status::Failed);
    EXPECT_FALSE(TFileSystemTool::ExistFile(datei));
    EXPECT_THAT(Meldungen(),
                ElementsAre("Die Meldung enthält alle Kostenstellen, und Sie dürfen nicht alle sehen."));
}
