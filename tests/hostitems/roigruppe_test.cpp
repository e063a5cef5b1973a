/*
 * Checks the return-on-investment tree that a document asks for by group number and column. The
 * fixture books key figures in the accounting data, writes the settings to content.xml in the
 * document's folder and names that folder with "Init-Path". "Init-PropID=17" then reads the
 * settings and answers with the kind of values shown. The groups are computed once per pass, which
 * ends with "Gruppe 14 Ist", so that question has to come last.
 */
#include "berichtsdatei.h"

#include "utilbox/filesystemtool.h"

using testing::ElementsAre;

namespace {

// Asks for the return on investment as documents do. Their own settings lie in a file of their folder.
class ROIGruppe : public Berichtsdatei {
protected:
    ROIGruppe() {
        auto& stamm = host.fibu.stamm[mandant];
        stamm.jahre = {{{2024, 1, 1}, {2024, 12, 31}}};
        // In March, in the plan up to then, and for the year by the trend.
        const struct {
            // Schema 3 has actual, plan and trend values, schema 0 only actual ones. Figure 420 is
            // the capital: 1000 / 500 gives the turnover of 2,00 that the tests expect.
            std::int32_t schema, nummer;
            double ist, plan, trend;
        } kennzahlen[] = {{3, 3060, 1000, 800, 4500}, {3, 3081, 50, 60, 90}, {3, 3077, 350, 340, 1400},
                          {3, 3050, 600, 400, 3010},  {0, 420, 500, 0, 0},   {0, 100, 300, 0, 0},
                          {0, 400, 120, 0, 0}};
        for (const auto& kennzahl : kennzahlen) {
            // Actual and plan values are booked in month 3, the trend in month 12, the last of the
            // year.
            Buche(kennzahl.schema, kennzahl.nummer, AddWertart::Ist, 3, kennzahl.ist);
            if (kennzahl.schema == 0) continue;
            Buche(kennzahl.schema, kennzahl.nummer, AddWertart::Plan, 3, kennzahl.plan);
            Buche(kennzahl.schema, kennzahl.nummer, AddWertart::Trend, 12, kennzahl.trend);
        }
        Einstellungen("<wertart>lfd. Jahr</wertart>");
        Frage("ROI", "Init-Path=" + ordner.Folder().Text());
    }

    void Buche(std::int32_t schema, std::int32_t nummer, AddWertart art, std::int32_t monat, double wert) {
        TIdentifikation zelle;
        zelle.SetKennzahl(schema, nummer);
        // Each call adds a series with a single month. The client and the first day of the year
        // must be those entered in stamm above.
        host.fibu.jahre[{mandant, {2024, 1, 1}}].reihen.push_back({zelle, art, {{monat, wert}}});
    }
    // Of item 17 in the document's folder.
    void Einstellungen(const PtString& eigenschaften) {
        QZXMLTree inhalt;
        // A failing ASSERT leaves only this helper, not the test that called it.
        ASSERT_EQ(inhalt.ReadText("<bericht><velmora-bericht><item PropertyID=\"17\"><Property>" +
                                  eigenschaften + "</Property></item></velmora-bericht></bericht>"),
                  0);
        ASSERT_EQ(inhalt.WriteFile(ordner.Folder() / "content.xml"), 0);
    }
    // The group is passed on as written, so that a test can try "5 " as well as "05": the number
    // takes up two characters.
    std::vector<PtString> Reihe(const PtString& gruppe) {
        std::vector<PtString> texte;
        for (const char* const spalte : {" Ist", " Plan", " Abw"})
            texte.push_back(Frage("ROI", "Gruppe " + gruppe + spalte));
        return texte;
    }

    // The host belongs to the base class and exists before this member is set, and the
    // constructor's body, which uses it, runs later still.
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
};

} // namespace

TEST_F(ROIGruppe, ShowsTheTreeAndWhereItIsBetterThanPlanned) {
    EXPECT_EQ(Frage("ROI", "Init-PropID=17"), "lfd. Jahr");
    // Profit over capital is 50 / 500 = 10 %. As no capital is planned, the plan uses the actual
    // one too: 60 / 500 = 12 %. In this tree "clr1" marks a value that is better than or equal to
    // the plan, and "clr2" a worse one.
    EXPECT_THAT(Reihe("01"), ElementsAre("10,00 %", "12,00 %", "clr2-2,00 %"));
    EXPECT_THAT(Reihe("03"), ElementsAre("2,00", "1,60", "clr10,40"));
    EXPECT_THAT(Reihe("5 "), ElementsAre("1.000,00", "800,00", "clr1200,00"));
    EXPECT_THAT(Reihe("06"), ElementsAre("500,00", "0,00", "500,00")) << "nobody plans capital";
    EXPECT_THAT(Reihe("07"), ElementsAre("400,00", "400,00", "clr10,00"));
    EXPECT_THAT(Reihe("08"), ElementsAre("350,00", "340,00", "clr210,00")) << "costs are better when lower";
    EXPECT_EQ(Frage("ROI", "Gruppe 14 Ist"), "380,00");
    // A valid group without a column is an error, whereas a malformed query or a group outside 1
    // to 14 gives just "-".
    EXPECT_EQ(Frage("ROI", "Gruppe 05"), " - FEHLER - ");
    for (const char* const keine : {"", "Ist", "Gruppe", "Gruppe 00 Ist", "Gruppe 15 Ist", "Gruppe x Ist"})
        EXPECT_EQ(Frage("ROI", keine), "-") << keine;
}

TEST_F(ROIGruppe, IsAboutWhatItsItemSays) {
    const struct {
        const char* wertart;
        const char* name;
        const char* umschlag;
        const char* hinweis;
    } faelle[] = {
        {"<wertart>Jahr (hochgerechnet)</wertart>", "Jahr (hochger.)", "8,00",
         "Gesamtkapital ist anteilig enthalten: GK * Monate / 12"},
        {"<wertart>Trend</wertart>", "Trend", "9,00", " "},
        {"<wertart>positive Prognose</wertart>", "positive Prognose", "***", " "},
        {"<wertart>Soll</wertart>", "lfd. Jahr", "2,00", " "}, // what is shown instead
        {"", "lfd. Jahr", "2,00", " "},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.wertart);
        Einstellungen(fall.wertart);
        EXPECT_EQ(Frage("ROI", "Init-PropID=17"), fall.name);
        EXPECT_EQ(Frage("ROI", "Gruppe 03 Ist"), fall.umschlag);
        EXPECT_EQ(Frage("ROI", "Gruppe 03 Text"), fall.hinweis);
    }
    EXPECT_EQ(Frage("ROI", "Init-PropID="), "");
    EXPECT_EQ(Frage("ROI", "Init"), "");
}

TEST_F(ROIGruppe, IsComputedAnewForEachPass) {
    EXPECT_EQ(Frage("ROI", "Gruppe 03 Ist"), "2,00");
    host.fibu.jahre[{mandant, {2024, 1, 1}}].reihen.clear();
    EXPECT_EQ(Frage("ROI", "Gruppe 03 Ist"), "2,00") << "a pass shows one state of the figures";
    // Still answered from the kept figures, but it ends the pass. The next question computes anew
    // and finds no capital to divide by.
    EXPECT_EQ(Frage("ROI", "Gruppe 14 Ist"), "380,00");
    EXPECT_EQ(Frage("ROI", "Gruppe 03 Ist"), "***");
}

TEST_F(ROIGruppe, HasNoFiguresWithoutItsSettings) {
    Einstellungen("<wertart>Trend</wertart>");
    EXPECT_EQ(Frage("ROI", "Init-PropID=17"), "Trend");
    const Path inhaltsdatei = ordner.Folder() / "content.xml";
    // Without a text the file is deleted, otherwise it is overwritten, here with an element that
    // is never closed. Each reason begins with the quotation mark that closes the path in the
    // message.
    const std::pair<const char*, const char*> faelle[] = {{nullptr, "\" wurde nicht gefunden."},
                                                          {"<bericht>", "\" ist keine gültige XML-Datei."}};
    for (const auto& [inhalt, grund] : faelle) {
        ASSERT_EQ(inhalt ? TFileSystemTool::WriteBytes(inhaltsdatei, PtBlob::FromText(inhalt))
                         : TFileSystemTool::DeleteFile(inhaltsdatei),
                  0);
        EXPECT_EQ(Frage("ROI", "Init-PropID=17"), " - FEHLER - ");
        EXPECT_EQ(
            host.log.Texts(Severity::Error).back(),
            "Fehler beim Aktualisieren des Controlling-Berichtes \"Return on Investment\":\nDie Datei \"" +
                inhaltsdatei.Text() + grund);
        // The trend figures loaded at the start are not kept: after a failed Init the groups
        // report the error as well.
        EXPECT_EQ(Frage("ROI", "Gruppe 01 Ist"), " - FEHLER - ");
    }
}
