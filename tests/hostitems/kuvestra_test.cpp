/*
 * Checks the balanced scorecard that a report shows through the "Kuvestra" control. The fixture
 * creates card 2 with two lines in its second group. A test names the card and perhaps a plan
 * alternative in the item, begins a pass with "BSCInit" or "ControlDataInit", and then asks for
 * single cells by group, line and column. The figures of a pass are kept until its last cell has
 * been asked for, so changed bookings or rights show up only in a new pass.
 */
#include "analyses/balancedscorecards.h"
#include "berichtsdatei.h"
#include "fwcore/gui.h"
#include "utilbox/filesystemtool.h"

using testing::ElementsAre;

namespace {

using Karte = TKostBalancedScoreCard;

// Card 2 shows sales and material of cost centre 10, and judges both by limits of 5 and 10 percent.
class Scorecarddatei : public Berichtsdatei {
protected:
    Scorecarddatei() {
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0);
        Ref<Karte> karte;
        EXPECT_EQ(TKostBalancedScoreCards(&host.Project())
                      .CreateBalancedScoreCard(2, "Vertriebsziele", TKostBalancedScoreCards::KeineKopie, {},
                                               karte.Out()),
                  0);
        Aendere(karte, [](Karte& neu) {
            // Groups count from 0 here but from 1 in the questions, so index 1 is "Gruppe 2"
            // there.
            EXPECT_EQ(neu.SetGroupName("Märkte", 1), 0);
            EXPECT_EQ(neu.SetGroupBMP("/bilder/markt.png", 1), 0);
            VxGUID zweite;
            // The new line's key is returned in zweite, and the calls below use it to reach that
            // line. The group's first line is addressed by {1, 0}.
            EXPECT_EQ(neu.AddNewBSCLine(1, zweite), 0);
            EXPECT_EQ(neu.SetDefinition("Kost 1", "100", "10", {1, 0}, false), 0);
            EXPECT_EQ(neu.SetDefinition("Kost 1", "200", "10", zweite, false), 0);
            // The second flag tells which direction is bad. It is false for sales, where falling
            // short counts, and true for material, where going over does. The limits are 5 and 10
            // percent here, and 5 and 30 for the material.
            EXPECT_EQ(neu.SetMinMax(true, false, 5, 10, 0, {1, 0}), 0);
            EXPECT_EQ(neu.SetMinMax(true, true, 5, 30, 0, zweite), 0);
            EXPECT_EQ(neu.SetName("Rohstoffe", true, zweite), 0);
        });
    }

    PtString Kuvestra(const PtString& anfrage) { return Frage("Kuvestra", anfrage); }
};

} // namespace

TEST_F(Scorecarddatei, ShowsTheCardOfItsItem) {
    GespeichertesItem("<variante>2</variante>");
    EXPECT_EQ(Frage("ControlDataInit", "Kuvestra-PropID=17"), "Vertriebsziele") << "without component";
    // A deviation is measured against the plan: (1200 - 1000) / 1000 = 20 %. For sales that is
    // good and stays without colour. Material is also 20 % over, which lies between its limits 5
    // and 30, so its texts begin with "clr1". The image name bitmap_1_1 counts group and line from
    // 0. Cells, lines and groups that don't exist give an empty text.
    const std::pair<const char*, PtString> fragen[] = {
        {"Bezeichnung", "Vertriebsziele"},
        {"Gruppe 2 Name", "Märkte"},
        {"Gruppe 2 BMP", "bmp/bilder/markt.png"},
        {"Gruppe 2 Wert 1 Bez", "Umsatz"},
        {"Gruppe 2 Wert 2 Bez", "Rohstoffe"},
        {"Gruppe 2 Wert 2 Image", (ordner.Folder() / "bitmap_1_1.png").Text()},
        {"Gruppe 2 Wert 1 Ist", "1.200"},
        {"Gruppe 2 Wert 1 Plan", "1.000"},
        {"Gruppe 2 Wert 1 Abw", "20,00%"},
        {"Gruppe 2 Wert 2 Ist", "clr1600,00"},
        {"Gruppe 2 Wert 2 Abw", "clr120,00%"},
        {"Gruppe 2 Wert 3 Ist", ""}, // no such figure
        {"Gruppe 2 Wert 8 Ist", ""},
        {"Gruppe 5 Name", ""},
        {"Gruppe 5 Wert 1 Ist", ""},
        {"Gruppe 6 Name", ""},
        {"Gruppe 2", ""},
        {"Grafik", ""}, // nobody draws
    };
    for (const auto& [anfrage, antwort] : fragen) EXPECT_EQ(Kuvestra(anfrage), antwort) << anfrage;
}

TEST_F(Scorecarddatei, ShowsThePlanAlternativeOfItsItem) {
    Alternativplan plan;
    plan.name = "Vorsicht";
    ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
    Setze(10, 100, {0, 0, 1500}, Wertindex::OfAlternative(3));
    Item("<variante>2</variante><simulation>3</simulation>");
    EXPECT_EQ(Frage("BSCInit", "-PropID=17"), "-");
    // This is the mark "clr2" followed by 1.500. Actual sales of 1200 are 20 % below that plan,
    // beyond both limits.
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Plan"), "clr21.500");
    Item("<variante>2</variante>"); // names none: that of before stays
    EXPECT_EQ(Frage("BSCInit", "-PropID=17"), "-");
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Plan"), "clr21.500");
    // Unlike BSCInit, this drops the alternative kept from before, so the ordinary plan of 1.000
    // is back.
    EXPECT_EQ(Frage("ControlDataInit", "Kuvestra-PropID=17"), "Vertriebsziele"); // begins anew
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Plan"), "1.000");
}

TEST_F(Scorecarddatei, HasNoFiguresThatTheUserMayNotSee) {
    Alternativplan plan;
    ASSERT_EQ(host.Project().CreateSimulation(plan, 3), 0);
    Setze(10, 100, {0, 0, 1500}, Wertindex::OfAlternative(3));
    Item("<variante>2</variante><simulation>3</simulation>");
    // Each call begins a new pass, so the figures are determined under the rights that Berta has
    // at that moment.
    const auto werte = [&] {
        (void)Frage("BSCInit", "-PropID=17");
        return std::vector{Kuvestra("Gruppe 2 Wert 1 Ist"), Kuvestra("Gruppe 2 Wert 1 Plan"),
                           Kuvestra("Gruppe 2 Wert 1 Abw")};
    };
    LogInBerta({10, 20, 90});
    EXPECT_THAT(werte(), ElementsAre("", "", "")) << "who may not see all cost centres";
    for (const char* const recht :
         {"Controlling", "Controlling/Kuvestra", "Controlling/Berechtigung für alle Kostenstellen",
          "KOST/Berechtigung für alle Kostenstellen"})
        host.users.Grant("Berta", recht);
    // The deviation is missing along with the plan, as it would give the plan away. The actual
    // value loses its colour for want of a comparison.
    EXPECT_THAT(werte(), ElementsAre("1.200", "", "")) << "who may not see plan alternatives";
    host.users.Grant("Berta", "Controlling/Planung | Alternativpläne anzeigen");
    EXPECT_THAT(werte(), ElementsAre("clr21.200", "clr21.500", "clr2-20,00%"));
}

// Figures stay as they are until the last deviation of the fourth group was asked for.
TEST_F(Scorecarddatei, IsReadAnewForTheNextPass) {
    Item("<variante>2</variante>");
    (void)Frage("BSCInit", "-PropID=17");
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Ist"), "1.200");
    Setze(10, 100, {0, 0, 1100});
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Ist"), "1.200");
    // This cell is empty, yet asking for it ends the pass. The next question therefore reads the
    // 1100 booked above.
    EXPECT_EQ(Kuvestra("Gruppe 4 Wert 4 Abw"), "");
    EXPECT_EQ(Kuvestra("Gruppe 2 Wert 1 Ist"), "1.100");
}

TEST_F(Scorecarddatei, IsTheStandardCardUnlessItNamesAnother) {
    Item("<variante>2</variante>");
    (void)Frage("BSCInit", "-PropID=17");
    EXPECT_EQ(Kuvestra("Bezeichnung"), "Vertriebsziele");
    Item("");
    (void)Frage("BSCInit", "-PropID=17");
    EXPECT_EQ(Kuvestra("Bezeichnung"), "Balanced Scorecard");
    EXPECT_EQ(Kuvestra("Gruppe 1 Name"), "Rentabilität");
    // Only a missing variante leads to the standard card. An unknown number is an error whose
    // message appears in place of the name, while the other cells stay empty.
    for (const char* const karte : {"7", "-1"}) {
        Item(PtString("<variante>") + karte + "</variante>");
        EXPECT_EQ(Frage("ControlDataInit", "Kuvestra-PropID=17"), "-");
        EXPECT_TRUE(Kuvestra("Bezeichnung").StartsWith("Die BSC kann nicht aktualisiert werden")) << karte;
        EXPECT_EQ(Kuvestra("Gruppe 1 Name"), "");
        EXPECT_EQ(Kuvestra("Gruppe 1 Wert 1 Ist"), "");
    }
}

TEST_F(Scorecarddatei, IsDrawnByTheHost) {
    PictureRecorder zeichner;
    GespeichertesItem("<variante>2</variante><grafik>1</grafik>");
    (void)Frage("BSCInit", "-PropID=17");
    const PtString antwort = Kuvestra("Grafik");
    ASSERT_EQ(zeichner.pictures.size(), 1u);
    const Path eigene = zeichner.pictures.front().datei;
    // The prefix "bmp" marks the answer as a picture, and the path follows without a separator.
    EXPECT_EQ(antwort, "bmp" + eigene.Text());
    EXPECT_TRUE(TFileSystemTool::ExistFile(eigene));
    EXPECT_NE(Kuvestra("Grafik"), antwort) << "each request has its own";
    const Path bild = ordner.Folder() / "grafik_17.bmp";
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-BSC-PropID=17"), bild.Text());
    EXPECT_EQ(zeichner.pictures.back().datei, bild);
    // The first two pictures came from "Grafik" and have to be deleted by whoever asked. The third
    // is the one in the test's folder.
    for (std::size_t i = 0; i < 2; ++i) EXPECT_EQ(TFileSystemTool::DeleteFile(zeichner.pictures[i].datei), 0);

    zeichner.answer = Status::Storage;
    EXPECT_EQ(Kuvestra("Grafik"), "");
    // When drawing fails, no file may remain, because the empty answer gives nobody a path to
    // delete.
    EXPECT_FALSE(TFileSystemTool::ExistFile(zeichner.pictures.back().datei));
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-BSC-PropID=17"), "-");
    // The recorder succeeds again, so the "-" below can only come from the missing setting.
    zeichner.answer = Status::Done;
    GespeichertesItem("<variante>2</variante>"); // without "grafik" it has no picture
    EXPECT_EQ(Frage("ControlGrafik", "Kost 1-BSC-PropID=17"), "-");
}
