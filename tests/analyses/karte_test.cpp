// Scorecards as they are edited and stored.
#include "andererplatz.h"
#include "karten.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// One group with a line and five tasks, three open and two finished. Two of the open ones are due
// on the same day, so the order among equals shows too.
const char* const aufgaben =
    "<Name>Vertrieb</Name><Codes><BalancedScoreCardCodeItem><Type>Kost 1</Type><Code1>4400</Code1>"
    "<Code2>200</Code2></BalancedScoreCardCodeItem></Codes><Measures>"
    "<M><Description>Messe</Description><DueDate>2024-03-01T00:00:00</DueDate></M>"
    "<M><Description>Preise</Description><DueDate>2024-05-01T00:00:00</DueDate></M>"
    "<M><Description>Anzeigen</Description><DueDate>2024-05-01T00:00:00</DueDate></M>"
    "<M><Description>Katalog</Description><DueDate>2024-01-01T00:00:00</DueDate><Finished>true</Finished></M>"
    "<M><Description>Besuche</Description><DueDate>2024-02-01T00:00:00</DueDate><Finished>true</Finished></M>"
    "</Measures>";

std::vector<PtString> Aufgaben(const Karte& karte, std::int32_t gruppe) {
    std::vector<PtString> namen;
    for (const Karte::sBSCMeasure& massnahme : karte.GetMeasures(gruppe))
        namen.push_back(massnahme.beschreibung);
    return namen;
}

TEST_F(Scorecards, KeepEverySettingOfALine) {
    const Ref<Karte> karte = Neue(3, "Vertrieb");
    const Karte::Zeile zeile(1, 0);
    EXPECT_EQ(karte->SetGroupName("Kunden", 1), 0);
    EXPECT_EQ(karte->SetDefinition("Kost 1", "4400", "200", zeile, false), 0);
    EXPECT_EQ(karte->SetName("Umsatz Laden", true, zeile), 0);
    EXPECT_EQ(karte->SetMinMax(true, true, 2.5, 10, 250, zeile), 0);
    EXPECT_EQ(karte->SetComparsionValue(true, 1234.56, zeile), 0);
    // The body is empty because the setters have already run; the edit is there to store what they
    // changed.
    EXPECT_EQ(EditObject(*karte, [] {}), 0);

    host.Restart();
    const Ref<Karte> gelesene = Finde(3);
    EXPECT_EQ(gelesene->GetBezeichnung(), "Vertrieb");
    EXPECT_THAT(Gruppen(*gelesene), ElementsAre("", "Kunden", "", ""));
    EXPECT_THAT(Zellen(*gelesene, 1), ElementsAre("ko1[4400][200]"));
    const Karte::sBSCLine& line = *gelesene->GetBSCLine(zeile);
    EXPECT_EQ(line.name, "Umsatz Laden");
    EXPECT_TRUE(line.individuell && line.eigeneGrenzen && line.kleinerIstBesser && line.mitVorjahr);
    // The numbers pass through the stored text and are compared exactly, so 1234.56 has to come
    // back without losing a digit.
    EXPECT_EQ(std::tuple(line.grenze1, line.grenze2, line.geringfuegig, line.plan),
              std::tuple(2.5, 10, 250, 1234.56));
}

// The definition is not just the codes in a row: an account drops the second code, a key figure
// puts it first, as in 3011 and 3 giving kz[3,3011], and cost types keep both. An unknown type
// gives an empty text.
TEST_F(Scorecards, NameTheirCellsInFilesByWordsAndNumbers) {
    const struct {
        const char *type, *code1, *code2, *definition;
    } cases[] = {{"Finanzbuchhaltung", "4400", "0", "kto[4400]"}, {"Bilanz", "120", "0", "bil[120]"},
                 {"Kennzahlen", "3011", "3", "kz[3,3011]"},       {"Kost 1", "4400", "200", "ko1[4400][200]"},
                 {"Kost 2", "4400", "0", "ko2[4400][0]"},         {"Kost 3", "4400", "0", ""}};
    const Ref<Karte> karte = Neue(1);
    for (const auto& one : cases) {
        EXPECT_EQ(Karte::Encode(one.type, one.code1, one.code2), one.definition);
        // False for the empty text, whose first character is the terminating zero.
        const bool known = *one.definition;
        EXPECT_EQ(karte->SetDefinition(one.type, one.code1, one.code2, {0, 0}, false).Ok(), known);
        if (!known) continue;
        // Saving and loading turns the definition into type and codes and back again. The same
        // line is overwritten in each round, so one element is expected and not a growing list.
        EXPECT_EQ(karte->SaveXMLContent(), 0);
        EXPECT_EQ(karte->LoadXMLContent(), 0);
        EXPECT_THAT(Zellen(*karte, 0), ElementsAre(one.definition));
    }
}

TEST_F(Scorecards, ReadTextsOfOlderPrograms) {
    const Ref<Karte> karte = Neue(1);
    // Without a version, a second limit alone turns on the line's own limits, while an explicit
    // false beside it keeps them off. A target of "1" means that smaller is better, but "true"
    // does not.
    const char* const zeilen = "<Codes><C><Limit2>5</Limit2><Target>true</Target></C>"
                               "<C><Limit2>5</Limit2><SuppressDWLimits>false</SuppressDWLimits></C>"
                               "<C><Target>1</Target></C></Codes>";
    EXPECT_EQ(karte->SetXMLContent(Text({zeilen, "", "", "", "<Name>Fünfte</Name>"}, "")), 0);
    // The loop below dereferences three lines, so the test must end here if there are fewer.
    ASSERT_EQ(karte->GetCodeCount(0), 3);
    std::vector<PtString> gelesen;
    for (const std::int32_t i : {0, 1, 2}) {
        const Karte::sBSCLine& line = *karte->GetBSCLine({0, i});
        gelesen.push_back(PtString(line.eigeneGrenzen ? "eigene" : "-") +
                          (line.kleinerIstBesser ? " kleiner" : " größer"));
        PtString name;
        EXPECT_NE(karte->GetName(name, {0, i}), 0); // shows nothing yet
    }
    EXPECT_THAT(gelesen, ElementsAre("eigene größer", "- größer", "- kleiner"));

    // Such a card remains one of an older program until its figures are computed.
    PtString text;
    EXPECT_EQ(EditObject(*karte, [] {}), 0);
    EXPECT_EQ(karte->GetXMLContent(text), 0);
    EXPECT_FALSE(text.Contains("Version"));
    // A card holds four groups, so a fifth one in the text is not written back.
    EXPECT_FALSE(text.Contains("Fünfte"));
}

TEST_F(Scorecards, KeepTheirTasksWhateverElseIsStored) {
    {
        const Ref<Karte> karte = Neue(0);
        EXPECT_FALSE(karte->AreMeasuresAvailable(false));
        EXPECT_EQ(karte->SetXMLContent(Text({"", aufgaben})), 0);
        EXPECT_EQ(EditObject(*karte, [] {}), 0);
    }
    const Ref<Karte> karte = Finde(0);
    // This stores the defaults by itself: no edit follows before the restart, and yet the card
    // read afterwards has the default group names.
    EXPECT_EQ(karte->LoadDefaultSettings(), 0);
    host.Restart();
    const Ref<Karte> gelesene = Finde(0);
    EXPECT_THAT(Gruppen(*gelesene), ElementsAre("Rentabilität", "Liquidität", "Vermögen", "Soft Facts"));
    // Open tasks come first, the latest due date in front, then the finished ones with the
    // earliest in front. Anzeigen precedes Preise on the same day although it stands later in the
    // text.
    EXPECT_THAT(Aufgaben(*gelesene, 1), ElementsAre("Anzeigen", "Preise", "Messe", "Katalog", "Besuche"));
    EXPECT_TRUE(gelesene->AreMeasuresAvailable(true));
    // With true only open tasks that have come due count. On this day the first of them, Messe, is
    // still one day away, and Katalog and Besuche are past their dates but finished. With false
    // the dates do not matter.
    host.clock.Set({2024, 2, 29});
    EXPECT_FALSE(gelesene->AreMeasuresAvailable(true));
    EXPECT_TRUE(gelesene->AreMeasuresAvailable(false));
}

TEST_F(Scorecards, BeginAnewWithDefaultSettings) {
    const Ref<Karte> karte = Neue(5, "Personal");
    const Karte::Zeile zeile(2, 0);
    EXPECT_EQ(karte->SetName("Umsatz pro Kopf", true, zeile), 0);
    EXPECT_EQ(karte->SetComparsionValue(false, 250, zeile), 0);
    // The id has to find the line after the defaults are loaded as well, although its name and
    // plan value are gone by then.
    const VxGUID id = karte->GetObjectId(2, 0);
    EXPECT_EQ(karte->LoadDefaultSettings(), 0);
    EXPECT_THAT(Zellen(*karte, 2), ElementsAre("kz[3,3031]", "kz[3,3032]", "kz[3,3033]", "kz[3,3034]"));
    const Karte::sBSCLine& line = *karte->GetBSCLine(id);
    EXPECT_EQ(line.name, "");
    EXPECT_EQ(line.plan, 0);
    PtString bild;
    EXPECT_EQ(karte->GetGroupBMP(bild, 2), 0);
    EXPECT_EQ(bild, (host.folders.Folder(21) / "import/kost/Kuvestr3.png").Text());
}

TEST_F(Scorecards, KeepPicturesOfTheInstallationRelativeToIt) {
    const Ref<Karte> karte = Neue(1);
    PtString text, bild;
    const PtString datei = (host.folders.Folder(21) / "bilder/ziel.png").Text();
    // The folder is recognised whatever the case of its letters, and only that part gives way to
    // the placeholder; the rest stays in capitals as it was passed. The path under /home lies
    // outside and is stored whole.
    EXPECT_EQ(karte->SetGroupBMP(datei.ToUpper(), 0), 0);
    EXPECT_EQ(karte->SetGroupBMP("/home/anna/ziel.png", 1), 0);
    EXPECT_EQ(karte->SaveXMLContent(), 0);
    EXPECT_EQ(karte->GetXMLContent(text), 0);
    EXPECT_TRUE(text.Contains("<FileName>$(PLAVPATH)BILDER/ZIEL.PNG</FileName>")) << text;
    EXPECT_TRUE(text.Contains("<FileName>/home/anna/ziel.png</FileName>")) << text;
    EXPECT_EQ(karte->GetGroupBMP(bild, 1), 0);
    EXPECT_EQ(bild, "/home/anna/ziel.png");
    EXPECT_NE(karte->SetGroupBMP(datei, 4), 0);
    EXPECT_NE(karte->SetGroupBMP(datei, -1), 0);
}

TEST_F(Scorecards, FindTheirLinesByPlaceAndById) {
    const Ref<Karte> karte = Neue(1);
    VxGUID zweite, keine;
    // A new card already has one line in each group, so this one gets place 1.
    EXPECT_EQ(karte->AddNewBSCLine(0, zweite), 0);
    EXPECT_NE(karte->AddNewBSCLine(4, keine), 0);
    EXPECT_EQ(karte->GetObjectId(0, 1), zweite);
    EXPECT_EQ(karte->SetName("Zweite", true, zweite), 0);
    // Places move up when a line goes, ids stay: the second line is now found at place 0 and still
    // under its id.
    EXPECT_EQ(karte->RemoveBSCLine(karte->GetObjectId(0, 0)), 0);
    EXPECT_EQ(karte->GetBSCLine({0, 0})->name, "Zweite");
    EXPECT_EQ(karte->RemoveBSCLine(zweite), 0);
    EXPECT_NE(karte->RemoveBSCLine(zweite), 0);
    EXPECT_NE(karte->SetName("Zweite", true, zweite), 0);
    // Asking for a place without a line gives a null id.
    EXPECT_TRUE(karte->GetObjectId(0, 0).IsNull());
    EXPECT_EQ(karte->CreateEmptyCodeLine(0), 0);
    // The second call succeeds without adding anything, because the group already has a line.
    EXPECT_EQ(karte->CreateEmptyCodeLine(0), 0);
    EXPECT_EQ(karte->GetCodeCount(0), 1);
}

TEST_F(Scorecards, MoveAGroupWithItsTasks) {
    const Ref<Karte> karte = Neue(1);
    ASSERT_EQ(karte->LoadFile(Datei("karte.xml", Text({"<Name>Kunden</Name>", aufgaben}))), 0);
    // The group is taken out and put in at the target, and those between move up: Vertrieb goes
    // from 1 to 0 and the empty group from 2 to 1. It is no exchange of two places. The five tasks
    // go along with Vertrieb.
    EXPECT_EQ(karte->MoveGroup(0, 2), 0);
    EXPECT_THAT(Gruppen(*karte), ElementsAre("Vertrieb", "", "Kunden", ""));
    EXPECT_EQ(karte->GetMeasures(0).size(), 5u);
    EXPECT_EQ(karte->MoveGroup(2, 0), 0);
    EXPECT_THAT(Gruppen(*karte), ElementsAre("Kunden", "Vertrieb", "", ""));
    // Gruppen is one past the last group and therefore no target.
    EXPECT_EQ(karte->MoveGroup(0, Karte::Gruppen), -1);
}

TEST_F(Scorecards, RefuseFilesThatAreNone) {
    const Ref<Karte> karte = Neue(1);
    EXPECT_EQ(karte->SetGroupName("Kunden", 0), 0);
    PtString vorher, nachher;
    EXPECT_EQ(karte->GetXMLContent(vorher), 0);
    // A readable file with another root element is refused like a cut-off, missing or plain text
    // one. The text before and after is compared as a whole, so a half-loaded card would show.
    EXPECT_NE(karte->LoadFile(Datei("bericht.xml", "<bericht><Groups><G/></Groups></bericht>")), 0);
    EXPECT_NE(karte->LoadFile(Datei("kaputt.xml", "<BalancedScoreCardItem>")), 0);
    EXPECT_NE(karte->LoadFile("fehlt.xml"), 0);
    EXPECT_NE(karte->SetXMLContent("Kunden"), 0);
    EXPECT_EQ(karte->GetXMLContent(nachher), 0);
    EXPECT_EQ(vorher, nachher);
    EXPECT_THAT(Gruppen(*karte), ElementsAre("Kunden", "", "", ""));

    // What was loaded is there, and the next storing does not take it back.
    EXPECT_EQ(karte->LoadFile(Datei("karte.xml", Text({"", aufgaben}))), 0);
    EXPECT_EQ(EditObject(*karte, [] {}), 0);
    EXPECT_THAT(Gruppen(*Finde(1)), ElementsAre("", "Vertrieb", "", ""));
}

TEST_F(Scorecards, AreNotOverwrittenWhereTheyCannotBeRead) {
    Neue(1);
    // Written past the card objects, so the next lookup meets a text that breaks off. Finding the
    // card still succeeds; only changing it has to fail, or the defaults would replace a text that
    // might yet be rescued.
    host.Sql("UPDATE KostBalancedScoreCard SET m_strXML = '<BalancedScoreCardItem><Gro'");
    const Ref<Karte> karte = Finde(1);
    EXPECT_NE(karte->LoadDefaultSettings(), 0);
    EXPECT_FALSE(host.log.Texts().empty());
    (void)PtBase::AnswerFailedRead();
    EXPECT_EQ(host.Sql("SELECT m_strXML FROM KostBalancedScoreCard"), "<BalancedScoreCardItem><Gro");
}

TEST_F(Scorecards, HaveAStandardCardWithoutNameOfItsOwn) {
    // The name passed here is ignored, since number 0 has a fixed one.
    const Ref<Karte> standard = Neue(0, "Anders");
    EXPECT_NE(standard->SetBezeichnung("Anders"), 0);
    EXPECT_NE(standard->SetNummer(7), 0);
    EXPECT_EQ(standard->GetBezeichnung(), "Balanced Scorecard");
    const Ref<Karte> karte = Neue(4, "Vertrieb");
    EXPECT_EQ(EditObject(*karte,
                         [&] {
                             EXPECT_EQ(karte->SetBezeichnung("Verkauf"), 0);
                             EXPECT_EQ(karte->SetNummer(7), 0);
                         }),
              0);
    // Nobody else's number can be taken.
    EXPECT_NE(EditObject(*karte, [&] { EXPECT_EQ(karte->SetNummer(0), 0); }), 0);
    EXPECT_THAT(Liste(), ElementsAre("0 Balanced Scorecard", "7 Verkauf"));
    EXPECT_EQ(karte->LockObject(), 0);
    EXPECT_EQ(karte->DeleteDBObj(), 0);
    EXPECT_THAT(Liste(), ElementsAre("0 Balanced Scorecard"));
}

// A plain TEST, because the fixture would build its host before the body runs, and here the other
// workstation comes first.
TEST(Scorecard, TakesOverWhatAnotherWorkstationChanged) {
    AndererPlatz anderer([](TBasisKostKreis& kreis) {
        Ref<KostBalancedScoreCard> record;
        PtAllSet<KostBalancedScoreCard> karten(kreis.GetRecord()->Base());
        const Status found = karten.Get(record.Out(), 0, Seek::Start);
        if (found.Ok()) record->m_strXML = Text({"<Name>Kunden</Name>", aufgaben});
        return found.Ok() ? record->Store() : found;
    });
    KostHost host;
    Ref<Karte> karte;
    TKostBalancedScoreCards karten(&host.Project());
    ASSERT_EQ(karten.CreateBalancedScoreCard(1, "Ziele", -1, {}, karte.Out()), 0);
    // Not stored yet when the other workstation writes its own text over the same record.
    EXPECT_EQ(karte->SetGroupName("Finanzen", 3), 0);
    const VxGUID id = karte->GetObjectId(3, 0);
    ASSERT_TRUE(anderer.Arbeitet(host.Kreis().GetRecord()->Base()));

    // Storing brings both together group by group: the other text has content for groups 0 and 1,
    // and group 3 keeps the name and line id set here. Writing either text whole would lose the
    // other's work.
    EXPECT_EQ(EditObject(*karte, [] {}), 0);
    EXPECT_TRUE(karte->GetBSCLine(id)); // what was being edited is still there
    ASSERT_EQ(karten.Find(1, karte.Out()), 0);
    PtString kunden, finanzen;
    EXPECT_EQ(karte->GetGroupName(kunden, 0), 0);
    EXPECT_EQ(karte->GetGroupName(finanzen, 3), 0);
    EXPECT_EQ(kunden + " " + finanzen, "Kunden Finanzen");
    EXPECT_EQ(karte->GetMeasures(1).size(), 5u);
}

} // namespace
