// The scorecards of a client: how they come, and what older programs left.
#include "fwcore/auswertprop.h"
#include "karten.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Relative to the folder in which Datei writes, with the closing slash because file names are
// simply appended.
const PtString vorlagen = "import/kost/bsc-vorlagen/";

const char* const vorlage =
    "<Name>Risiken</Name><Codes><BalancedScoreCardCodeItem><Type>Kennzahlen</Type><Code1>3060</Code1>"
    "<Code2>3</Code2></BalancedScoreCardCodeItem></Codes><Measures><M><Description>Prüfen</Description></M>"
    "</Measures>";

class ScorecardsOfAClient : public Scorecards {
protected:
    // Built from the host of the base class, which is constructed before the members here and
    // destroyed after them.
    TKostBalancedScoreCards karten{&host.Project()};
    Ref<Karte> karte;

    // The settings of an older program.
    Ref<TAuswertProp> Einstellungen() {
        Ref<TAuswertProp> einstellungen;
        // The same pair of numbers each time, so a later call reaches what an earlier one saved.
        EXPECT_EQ(TAuswertProp::CreateProperty(host.Mandant(), 18, 10, einstellungen.Out()), 0);
        return einstellungen;
    }
};

TEST_F(ScorecardsOfAClient, BeginWithWhatTheyAreMadeOf) {
    const Path datei = Datei("ziele.xml", Text({vorlage}));
    Neue(1, "Leer");
    Neue(2, "Vorlage", -1, datei);
    Neue(3, "Kopie", 2);
    Neue(0, "", 2); // the standard card is no copy
    EXPECT_THAT(Liste(), ElementsAre("0 Balanced Scorecard", "1 Leer", "2 Vorlage", "3 Kopie"));
    // A card made of nothing still gets one line without definition in each group.
    for (std::int32_t gruppe = 0; gruppe < Karte::Gruppen; ++gruppe)
        EXPECT_THAT(Zellen(*Finde(1), gruppe), ElementsAre(""));
    for (const std::uint32_t nummer : {2u, 3u}) {
        EXPECT_THAT(Gruppen(*Finde(nummer)), ElementsAre("Risiken", "", "", ""));
        EXPECT_THAT(Zellen(*Finde(nummer), 0), ElementsAre("kz[3,3060]"));
        // The tasks of a template stay behind, both when a card is made from the file and when it
        // is copied.
        EXPECT_FALSE(Finde(nummer)->AreMeasuresAvailable(false));
    }
    EXPECT_THAT(Zellen(*Finde(0), 3), ElementsAre("kz[3,3041]", "kz[3,3042]", "kz[3,3043]", "kz[3,3044]"));
}

TEST_F(ScorecardsOfAClient, LeaveNothingBehindThatCouldNotBeMade) {
    const Path falsche = Datei("bericht.xml", "<bericht/>");
    // A missing card to copy, a file of another kind and a missing file each fail with one entry
    // in the log, and none may leave a record or hand out a card.
    EXPECT_NE(karten.CreateBalancedScoreCard(4, "Kopie", 7, {}, karte.Out()), 0);
    EXPECT_NE(karten.CreateBalancedScoreCard(4, "Vorlage", -1, falsche, karte.Out()), 0);
    EXPECT_NE(karten.CreateBalancedScoreCard(4, "Vorlage", -1, "fehlt.xml", karte.Out()), 0);
    EXPECT_FALSE(karte);
    EXPECT_EQ(host.log.Texts().size(), 3u);
    EXPECT_THAT(Liste(), IsEmpty());

    Neue(4, "Ziele");
    // The number is taken, so nothing is created, but the reference is filled with the card that
    // has it: the name is still Ziele.
    EXPECT_EQ(karten.CreateBalancedScoreCard(4, "Zweite", -1, {}, karte.Out()), -1);
    ASSERT_TRUE(karte);
    EXPECT_EQ(karte->GetBezeichnung(), "Ziele");
    // The standard card has to be there all the same.
    EXPECT_EQ(karten.CreateBalancedScoreCard(0, "", -1, falsche, karte.Out()), 0);
    EXPECT_THAT(Gruppen(*Finde(0)), ElementsAre("Rentabilität", "Liquidität", "Vermögen", "Soft Facts"));
}

TEST_F(ScorecardsOfAClient, AreListedWhenSomebodyAskedForThem) {
    Neue(3, "Drei");
    Neue(1, "Eins");
    Ref<TObject> erste;
    EXPECT_NE(karten.GetFirst(erste.Out()), 0);
    EXPECT_FALSE(erste);
    EXPECT_EQ(karten.Filter(), 0);
    EXPECT_EQ(karten.GetNum(), 2);
    // The order is that of the numbers and not of creation, since card 3 was made first.
    EXPECT_EQ(karten.GetLast(karte.OutObject()), 0);
    EXPECT_EQ(karte->GetNummer(), 3u);
    const Ref<TMandant> anderer = host.AddMandant(20, "Beck");
    TKostBalancedScoreCards seine(*anderer);
    EXPECT_EQ(seine.Filter(), 0);
    EXPECT_EQ(seine.GetNum(), 0);
    // Numbers belong to one client, so the same number finds nothing with another.
    EXPECT_EQ(seine.Find(3, karte.Out()), Status::NotFound);
}

TEST_F(ScorecardsOfAClient, HaveAStandardCardMadeOfItsTemplate) {
    // A missing template is logged but is no failure; the card gets the default settings instead,
    // with four lines in its last group.
    EXPECT_EQ(karten.CreateStandardBalancedScoreCard(karte.Out()), 0);
    EXPECT_EQ(karte->GetCodeCount(3), 4);
    ASSERT_EQ(host.log.Texts().size(), 1u);
    EXPECT_THAT(host.log.Texts()[0].Utf8(), HasSubstr("Standard-BSC.xml nicht gefunden!"));
    EXPECT_EQ(karte->LockObject(), 0);
    EXPECT_EQ(karte->DeleteDBObj(), 0);

    Datei(vorlagen + "Standard-BSC.xml", Text({vorlage}));
    EXPECT_EQ(karten.CreateStandardBalancedScoreCard(karte.Out()), 0);
    EXPECT_THAT(Gruppen(*Finde(0)), ElementsAre("Risiken", "", "", ""));
    // Still the one entry from before, so the template was found this time.
    EXPECT_EQ(host.log.Texts().size(), 1u);
}

TEST_F(ScorecardsOfAClient, HaveOneThatWatchesOverRisks) {
    for (const std::uint32_t nummer : {0u, 3u, 7u}) Neue(nummer, "Ziele");
    std::uint32_t nummer = 1;
    // Unlike the standard card this one is not made without its template. The number is set to 0
    // then, which is why it starts with another value.
    EXPECT_NE(karten.FindOrCreateRiskBSC(nummer), 0);
    EXPECT_EQ(nummer, 0u);
    EXPECT_EQ(host.log.Texts().size(), 1u);
    Datei(vorlagen + "Risikomanagement/Risikoueberwachung.xml", Text({vorlage}));
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(karten.FindOrCreateRiskBSC(nummer), 0);
        // One above the highest number, although 1 and 2 are free. The second round finds the card
        // again instead of making a 9.
        EXPECT_EQ(nummer, 8u);
    }
    EXPECT_EQ(Liste().back(), "8 Risikoüberwachung");
}

TEST_F(ScorecardsOfAClient, TakeOverTheSettingsOfOlderPrograms) {
    EXPECT_EQ(karten.ConvertToThis(), 0); // there are none
    const Ref<TAuswertProp> einstellungen = Einstellungen();
    // Three of the four groups are not enough, so nothing is converted and the settings stay for a
    // later attempt.
    for (const char* gruppe : {"Gruppe0", "Gruppe1", "Gruppe2"})
        einstellungen->SetProperty(gruppe, "Alte Gruppe");
    EXPECT_EQ(einstellungen->Save(), 0);
    EXPECT_EQ(karten.ConvertToThis(), 0); // not a whole card
    EXPECT_THAT(Liste(), IsEmpty());
    EXPECT_EQ(Einstellungen()->GetProperty("Gruppe0"), "Alte Gruppe");

    const std::initializer_list<std::pair<const char*, const char*>> weitere = {
        {"Gruppe3", "Personal"}, {"BMP3", "personal.png"}, {"varDef31", "kto[6010]"}, {"min31", "2.5"},
        {"max31", "5"},          {"minmaxtief31", "1"},    {"minabs31", "100"},       {"vorjahr31", "1"}};
    for (const auto& [name, wert] : weitere) einstellungen->SetProperty(name, wert);
    EXPECT_EQ(einstellungen->Save(), 0);
    EXPECT_EQ(karten.ConvertToThis(), 0);
    host.Restart();
    // Once the card is stored the old settings are gone, so they cannot be converted twice.
    EXPECT_EQ(Einstellungen()->GetProperty("Gruppe3"), "");
    karte = Finde(0);
    EXPECT_THAT(Gruppen(*karte), ElementsAre("Alte Gruppe", "Alte Gruppe", "Alte Gruppe", "Personal"));
    EXPECT_THAT(Zellen(*karte, 3), ElementsAre("", "kto[6010]", "", ""));
    const Karte::sBSCLine& line = *karte->GetBSCLine({3, 1});
    EXPECT_EQ(std::tuple(line.grenze1, line.grenze2, line.geringfuegig), std::tuple(2.5, 5, 100));
    EXPECT_TRUE(line.kleinerIstBesser && line.mitVorjahr && line.eigeneGrenzen);
}

TEST_F(ScorecardsOfAClient, GoOnConvertingBehindAnInterruption) {
    const Ref<TAuswertProp> einstellungen = Einstellungen();
    for (const char* gruppe : {"Gruppe0", "Gruppe1", "Gruppe2", "Gruppe3"})
        einstellungen->SetProperty(gruppe, "Alte Gruppe");
    EXPECT_EQ(einstellungen->Save(), 0);
    // A standard card that exists already is not overwritten: the call succeeds and leaves the
    // settings where they are.
    Neue(0);
    EXPECT_EQ(karten.ConvertToThis(), 0);
    EXPECT_EQ(Einstellungen()->GetProperty("Gruppe0"), "Alte Gruppe"); // which no card holds

    // Of two cards one was converted, and changed since.
    const char* const zeile =
        "<Codes><C><Limit2>8</Limit2><SuppressDWLimits>false</SuppressDWLimits></C></Codes>";
    Neue(1, "Alt", -1, Datei("alt.xml", Text({zeile}, "")));
    Neue(2, "Neu", -1, Datei("neu.xml", Text({zeile})));
    // Converting twice does no harm. Card 1 has no version, so its limit of 8 turns on its own
    // limits in spite of the explicit false; card 2 has version 2, where that false counts.
    for (const std::uint32_t nummer : {1u, 2u, 1u}) EXPECT_EQ(Finde(nummer)->Convert(), 0);
    EXPECT_TRUE(Finde(1)->GetBSCLine({0, 0})->eigeneGrenzen);
    EXPECT_FALSE(Finde(2)->GetBSCLine({0, 0})->eigeneGrenzen);
    const auto anderer = host.OtherLogin();
    Ref<KostBalancedScoreCard> record;
    ASSERT_EQ(PtAllSet<KostBalancedScoreCard>(host.Base()).Get(record.Out(), 1, Seek::Start), 0);
    ASSERT_EQ(anderer->Lock(record->Id().id, LockMode::Write), 0);
    // Card 1 is converted already, and the call still fails while another login holds the write
    // lock.
    EXPECT_NE(Finde(1)->Convert(), 0);
}

} // namespace
