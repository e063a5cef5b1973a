/*
 * Checks what the host answers when a report asks for names, plan alternatives, the comment of the
 * year or a picture. A test writes the settings of item 17, asks a control by name with a query
 * text that usually carries the PropID, and compares the text that comes back. The picture tests
 * share a fixture that saves an item and creates the column schema it names, and a recorder that
 * notes the first value it would draw. The recorder must exist before a picture is asked for,
 * since without one the answer is "-".
 */
#include "berichtsdatei.h"

#include "fwcore/gui.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;
using testing::IsEmpty;

using Berichtstexte = Berichtsdatei;

// The auswertungsnummer decides before the name: 3 gives "Ergebnis" for an item called "Planung",
// and 4 gives an empty answer instead of falling back to "Planung". An empty auswertungsbez counts
// as none, so there the name is used. With kostkreisnr 1 the answer is the text set here for
// host.Kreis(1).
TEST_F(Berichtstexte, NameTheReportOfAnItem) {
    ASSERT_EQ(host.Kreis(1).SetBezeichnungAW("Auftragsanalyse"), 0);
    const struct {
        const char* name;
        const char* eigenschaften;
        const char* antwort;
    } faelle[] = {
        {"Planung", "", "Planung"},
        {"KSt-Übersicht", "", "Kostenstellenübersicht"},
        {"Abweichungsanalyse", "", "Abweichungsanalyse"},
        {"Abweichungsanalyse", "<kostkreisnr>1</kostkreisnr>", "Auftragsanalyse"},
        {"", "", ""},
        {"Planung", "<auswertungsnummer>3</auswertungsnummer>", "Ergebnis"},
        {"Planung", "<auswertungsnummer>4</auswertungsnummer>", ""}, // there is none
        {"Planung", "<auswertungsnummer>3</auswertungsnummer><kostkreisnr>1</kostkreisnr>", ""},
        {"Planung", "<auswertungsbez>Mein Bericht</auswertungsbez>", "Mein Bericht"},
        {"Planung", "<auswertungsbez/>", "Planung"},
    };
    for (const auto& fall : faelle) {
        Schreibe("<velmora-bericht><item PropertyID=\"17\" name=\"" + PtString(fall.name) + "\"><Property>" +
                 fall.eigenschaften + "</Property></item></velmora-bericht>");
        EXPECT_EQ(Frage("Auswertung", "Bezeichnung-PropID=17"), fall.antwort)
            << fall.name << fall.eigenschaften;
        EXPECT_EQ(Frage("Auswertung", "Bezeichnung-PropID="), "");
    }
    // The auswertungsnummer wins even though the auswertungsbez stands before it. Here the query
    // also works without a word in front of "-PropID".
    Item("<auswertungsbez>Mein Bericht</auswertungsbez><auswertungsnummer>3</auswertungsnummer>");
    EXPECT_EQ(Frage("Auswertung", "-PropID=17"), "Ergebnis");
}

TEST_F(Berichtstexte, NameThePlanAlternativeOfAnItem) {
    Alternativplan plan;
    plan.name = "Zweites Werk";
    ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
    const std::pair<const char*, const char*> faelle[] = {
        {"3", "(Zweites Werk)"}, {"0", "-"}, {"4", "-"}, {"-1", "-"}};
    for (const auto& [simulation, antwort] : faelle) {
        Item(PtString("<simulation>") + simulation + "</simulation>");
        EXPECT_EQ(Frage("Alternativplan", "Bezeichnung-PropID=17"), antwort) << simulation;
        // Unlike "Auswertung", this control needs the word "Bezeichnung": without it the answer is
        // "-" even for the existing alternative 3.
        EXPECT_EQ(Frage("Alternativplan", "-PropID=17"), "-");
    }
    Item("");
    EXPECT_EQ(Frage("Alternativplan", "Bezeichnung-PropID=17"), "-");
}

TEST_F(Berichtstexte, HandOutTheCommentOfTheYear) {
    const auto frage = [&](const char* anfrage) {
        // The answer starts with a text, so an expected "" proves that Ask has emptied it, also
        // where it returns -1.
        StrmFmt antwort("vorher");
        const Status status = daten->Ask("Plankommentar", anfrage, antwort);
        return std::pair(std::int32_t{status}, antwort.Text());
    };
    using Antwort = std::pair<std::int32_t, PtString>;
    EXPECT_EQ(frage("Init-Path=C:\\Berichte\\Text.xml"), Antwort(0, ""));
    EXPECT_EQ(frage("Init"), Antwort(-1, ""));
    EXPECT_EQ(frage("WJStart"), Antwort(0, "01.01.2024"));
    EXPECT_EQ(frage("WJEnde"), Antwort(0, "31.12.2024"));
    EXPECT_EQ(frage("Was?"), Antwort(-1, ""));

    const Path quelle = ordner.Folder() / "plan.rtf";
    // The length 7 covers exactly the characters of {\rtf1}, without the terminating zero that
    // would otherwise break the comparison below.
    const PtBlob text("{\\rtf1}", 7);
    ASSERT_EQ(TFileSystemTool::WriteBytes(quelle, text), 0);
    ASSERT_EQ(Wj()->ReadKommentarBericht(quelle), 0);
    // The answer is not the comment itself but the name of a file that holds it. Whoever asks has
    // to delete that file, as is done below.
    const auto [status, name] = frage("Text");
    EXPECT_EQ(status, 0);
    EXPECT_TRUE(name.EndsWith(".RTF"));
    PtBlob gelesen;
    EXPECT_EQ(TFileSystemTool::ReadBytes(name, gelesen), 0);
    EXPECT_EQ(gelesen, text);
    EXPECT_EQ(TFileSystemTool::DeleteFile(name), 0);

    host.Project().SetSimulation(3); // which Berta may not see
    LogInBerta({});
    EXPECT_EQ(frage("Text"), Antwort(-1, ""));
}

// Draws nothing, but looks at what is to be drawn.
class Zeichner : public PictureRecorder {
public:
    Status SaveReportGrafik(TMandant* mandant, TFlexReportDescr& bericht, const Path& datei,
                            std::int32_t breite, std::int32_t hoehe) override {
        TGraphList liste;
        // The cast to a reference throws std::bad_cast for any other kind of report, so this
        // recorder serves only tests whose reports are TKostFlexReportDescr.
        dynamic_cast<TKostFlexReportDescr&>(bericht).RefreshGraphicList(liste, GraphTypeInfo::AsReport);
        PtString name;
        (void)liste.GetValue(0, 0, ersterWert, name);
        return PictureRecorder::SaveReportGrafik(mandant, bericht, datei, breite, hoehe);
    }

    double ersterWert = 0;
};

class Berichtsbild : public Berichtsdatei {
protected:
    // The item refers to schema 14 by number, and the schema is created only afterwards, which is
    // early enough because no question has been asked yet. Its single column shows actual values
    // and has grafik set.
    Berichtsbild() {
        GespeichertesItem("<auswahl>1</auswahl><kst>10</kst><koa>100</koa><spaltenschema>14</spaltenschema>");
        Ref<TKostSpaltenSchema> spalten;
        EXPECT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(14, spalten.Out()), 0);
        Aendere(spalten, [&](TKostSpaltenSchema& neu) {
            neu.AddSpalte() = Spalte(ArtWert, Wertart::Ist);
            EXPECT_EQ(neu.ChangeSpalte(0, [](sSpalte& spalte) { spalte.grafik = 1; }), 0);
        });
    }
};

TEST_F(Berichtsbild, IsDrawnByTheHostBesideTheFile) {
    const PtString anfrage = "Kost 1-Kostenstellenliste-PropID=17";
    EXPECT_EQ(Frage("ControlGrafik", anfrage), "-") << "nobody draws";
    // Nobody is handed this object; that it exists is enough for the same query to succeed now.
    Zeichner zeichner;
    const Path bild = ordner.Folder() / "grafik_17.bmp";
    EXPECT_EQ(Frage("ControlGrafik", anfrage), bild.Text());
    EXPECT_EQ(zeichner.ersterWert, 1200) << "though the file has asked for no line";
    // The second report has the same PropID and therefore the same file name. The two pictures
    // differ only in width, 720 against 900.
    Frage("ControlViewInit", "Kost 1-Kostenartenübersicht-PropID=17");
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-Kostenartenübersicht-PropID=17"), bild.Text());
    EXPECT_THAT(zeichner.pictures, ElementsAre(PictureRecorder::Picture{bild, 720, 480},
                                               PictureRecorder::Picture{bild, 900, 480}));
    zeichner.answer = Status::Storage;
    EXPECT_EQ(Frage("ControlGrafik", anfrage), "-");
    // Neither a finished nor a failed picture triggers the cleaning up. It happens once, when the
    // data object is released, however many pictures there were.
    EXPECT_EQ(zeichner.cleanedUp, 0);
    daten.Clear();
    EXPECT_EQ(zeichner.cleanedUp, 1);
}

// What a year comes to needs less room than its months.
TEST_F(Berichtsbild, OfAForecastIsAsWideAsItNeeds) {
    const Zeichner zeichner;
    const PtString anfrage = "Kost 1-Prognose-PropID=17";
    Frage("ControlGrafik", anfrage);
    EXPECT_EQ(zeichner.ersterWert, 1000);
    // The setting goes into the tree in memory, not into the file on disk. The view is then
    // initialised again before the second picture, which starts with 3300 instead of 1000.
    datei.GetRootItem()->QuerySubItem("Property").front()->AddItem("mitkumwerten", "1");
    Frage("ControlViewInit", anfrage);
    Frage("ControlGrafik", anfrage);
    EXPECT_EQ(zeichner.ersterWert, 3300);
    ASSERT_EQ(zeichner.pictures.size(), 2u);
    EXPECT_EQ(zeichner.pictures[0].breite, 900);
    EXPECT_EQ(zeichner.pictures[1].breite, 720);
}

TEST_F(Berichtsbild, IsNotDrawnElsewhere) {
    const Zeichner zeichner;
    // The id becomes part of the file name, as in grafik_17.bmp, so signs, blanks, path parts and
    // trailing letters are all refused. 4294967296 is 2 to the power of 32, one more than an
    // unsigned 32-bit number can hold.
    for (const char* const id : {"", "x", "17x", "../17", "..\\17", "/17", " 17", "+17", "4294967296"})
        EXPECT_EQ(Frage("ControlGrafik", PtString("Kost 1-Kostenstellenliste-PropID=") + id), "-") << id;
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-BSC-PropID=17"), "-");
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-BreakEven-PropID=17"), "  ");
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-Saisonkurve-PropID=17"), "  ");
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-KPITrends-PropID=17"), "-");
    // Without a report the same kind of query that succeeds in the first picture test gives "-".
    // The empty list below shows that no request of this test got as far as the recorder.
    daten->SetBericht(nullptr);
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-Kostenstellenliste-PropID=17"), "-");
    EXPECT_THAT(zeichner.pictures, IsEmpty());
}
