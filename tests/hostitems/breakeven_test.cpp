/*
 * Checks the break-even figures that a report gets for the cost centres its item selects. The
 * fixture books values and uses a dialog object to choose the rows for quantity, revenue, variable
 * and fixed costs; these choices outlast the dialog and apply to the later questions. A pass
 * begins with "Init-PropID=17", after which each field is asked for by name, and
 * "CheckForNewTable" moves on to the next cost centre. Without settings in the report, the figures
 * left by the dialog are shown instead.
 */
#include "berichtsdatei.h"

#include "analyses/breakeven.h"
#include "fwcore/gui.h"

namespace {

class BreakEvenBericht : public Berichtsdatei {
protected:
    BreakEvenBericht() {
        Kostenarten({400});
        Stelle(21);
        Setze(10, 400, {100, 100, 100});
        Setze(20, 400, {100, 100, 100});
        Setze(20, 300, {3, 3, 3}, Wertindex::Ist, 2024, 2);
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0);
        TKostBreakEvenInfo dialog(host.Kreis(), 0, TKostBreakEvenInfo::Behalten);
        dialog.SetulZeileMenge(300);
        dialog.SetulZeileUmsatz(100);
        dialog.SetulZeileVarKosten(200);
        dialog.SetulZeileFixKosten(400);
        std::int32_t geaendert = 0;
        // These two figures belong to the dialog alone and differ from the booked ones, so a test
        // can tell which source an answer comes from: 1.000 here, 3.300 for cost centre 10.
        EXPECT_EQ(dialog.SetdUmsatz(1000, 0, geaendert), 0);
        EXPECT_EQ(dialog.SetdVarKosten(900, 0, geaendert), 0);
    }

    PtString Feld(const char* name) { return Frage("BreakEven", name); }
    // The cost centres that a file with these settings shows.
    std::vector<PtString> Stellen(const PtString& eigenschaften) {
        Item(eigenschaften);
        Feld("Init-PropID=17");
        // The first cost centre is there right after Init, so it is read before the loop.
        // CheckForNewTable both moves on and reports: a single blank means another one follows. If
        // nothing was selected, the list still has one entry, the two blanks that a field without
        // figures gives.
        std::vector<PtString> stellen{Feld("Nummer")};
        while (Feld("CheckForNewTable") == " ") stellen.push_back(Feld("Nummer"));
        return stellen;
    }
};

using Nummern = std::vector<PtString>;

} // namespace

TEST_F(BreakEvenBericht, GoesThroughTheCostCentresOfItsItem) {
    // The kstliste takes single numbers and ranges, and it wins over kstvon and kstbis when both
    // are given. A range yields only existing cost centres: 20 to 29 gives 20 and 21. An unknown
    // number or schema leaves nothing and is no error.
    const std::pair<const char*, Nummern> faelle[] = {
        {"<kst>20</kst>", {"20"}},
        {"<kstmodus>1</kstmodus><kst>90</kst>", {"90"}},
        {"<kstmodus>2</kstmodus><kstliste>10;20-21</kstliste>", {"10", "20", "21"}},
        {"<auswahl>1</auswahl><kstmodus>2</kstmodus><kstvon>20</kstvon><kstbis>29</kstbis>", {"20", "21"}},
        {"<auswahl>1</auswahl><kstmodus>2</kstmodus><kstvon>20</kstvon><kstbis>29</kstbis>"
         "<kstliste>10</kstliste>",
         {"10"}},
        {"<kstmodus>0</kstmodus><kstschema>3</kstschema>", {"10", "20"}},
        // Only those that earned more than 1000 since the year began.
        {"<kstmodus>2</kstmodus><kstliste>10-29</kstliste><koagrenzwert>100</koagrenzwert>"
         "<zeitraum>1</zeitraum><vergleich>1</vergleich><grenzwert>1000</grenzwert>",
         {"10"}},
        {"<kstmodus>2</kstmodus><kstliste>77</kstliste>", {"  "}}, // nothing is left
        {"", {"  "}},
        {"<kstmodus>0</kstmodus><kstschema>9</kstschema>", {"  "}},
    };
    for (const auto& [eigenschaften, stellen] : faelle)
        EXPECT_EQ(Stellen(eigenschaften), stellen) << eigenschaften;
}

TEST_F(BreakEvenBericht, TellsTheFiguresOfEach) {
    // With this cost, cost centre 20 loses money: 180 revenue less 500 variable and 300 fixed
    // costs makes -620.
    Setze(20, 200, {500, 0, 0});
    Item("<kstmodus>2</kstmodus><kstliste>10;20</kstliste>");
    EXPECT_EQ(Feld("Umsatz"), "  ");
    // An Init without PropID loads nothing, so the field below stays at two blanks as before.
    EXPECT_EQ(Feld("Init"), "");
    EXPECT_EQ(Feld("Umsatz"), "  ");
    EXPECT_EQ(Feld("Init-PropID=17"), "");
    // The figures follow from 3.300 revenue, a quantity of 22, and 1.500 variable and 300 fixed
    // costs. The margin is 3300 - 1500 = 1800, or 54,55 % of revenue. Break-even revenue is 300 /
    // (1800 / 3300) = 550, at a price of 150 that is a quantity of 3,67, and the safety span is
    // (3300 - 550) / 3300 = 83,33 %. An unknown field gives "-".
    const std::pair<const char*, const char*> felder[] = {
        {"Nummer", "10"},
        {"Bezeichnung", "Fertigung"},
        {"Wertart", "Ist"},
        {"Periode", "03.2024"},
        {"Menge", "22,00"},
        {"Einzelpreis", "150,00"},
        {"VarKostenStck", "68,18"},
        {"DBStck", "81,82"},
        {"Umsatz", "3.300"},
        {"VarKosten", "1.500"},
        {"DB", "1.800"},
        {"FixKosten", "300"},
        {"Gewinn", "1.500"},
        {"VarKostenProz", "45,45 %"},
        {"DBProz", "54,55 %"},
        {"GewinnProz", "45,45 %"},
        {"BrEvUmsatz", "550"},
        {"BrEvMenge", "3,67"},
        {"SiSpanne", "83,33 %"},
        {"Was?", "-"},
    };
    for (const auto& [feld, text] : felder) EXPECT_EQ(Feld(feld), text) << feld;
    // Here costs are higher than revenue, and nothing of the cost centre before is left.
    EXPECT_EQ(Feld("CheckForNewTable"), " ");
    // The margin is 180 - 500 = -320, so no revenue could cover the fixed costs, and the
    // break-even fields show "***".
    for (const auto& [feld, text] : std::initializer_list<std::pair<const char*, const char*>>{
             {"Umsatz", "180"}, {"Gewinn", "-620"}, {"BrEvUmsatz", "***"}, {"SiSpanne", "***"}})
        EXPECT_EQ(Feld(feld), text) << feld;
}

TEST_F(BreakEvenBericht, WritesFiguresAsTheReportsOfItsFile) {
    ASSERT_EQ(host.Project().SetSprachProps(0, true), 0);
    const std::pair<const char*, const char*> faelle[] = {{"0", "3.300"}, {"1", "3,300"}};
    for (const auto& [englisch, umsatz] : faelle) {
        // Each case gets a new data object, which must be given the report before it can answer
        // from it.
        ASSERT_EQ(host.Project().GetInterface({18, 0, 41}, daten.OutObject()), 0);
        daten->SetBericht(&datei);
        Schreibe(PtString("<kopf englisch=\"") + englisch +
                 "\"/><Property ID=\"17\"><kst>10</kst></Property>");
        Feld("Init-PropID=17");
        EXPECT_EQ(Feld("Umsatz"), umsatz);
    }
}

// As of a company that sells its time.
TEST_F(BreakEvenBericht, NeedsNoQuantity) {
    // Stores other rows and leaves the dialog on cost centre 20, while the report asks for 10. A
    // number 20 in the answers would therefore come from the dialog.
    const auto setze = [&](std::uint32_t menge, std::uint32_t umsatz) {
        TKostBreakEvenInfo dialog(host.Kreis(), 0, TKostBreakEvenInfo::Behalten);
        dialog.SetulZeileMenge(menge);
        dialog.SetulZeileUmsatz(umsatz);
        EXPECT_EQ(dialog.SetulKSt(20, 0), 0);
        EXPECT_EQ(dialog.DataExchange(), 0);
    };
    // Break-even revenue needs only revenue and costs, so 550 still comes out with a quantity of
    // 0. Once the revenue row is 0 as well, nothing is shown at all.
    setze(0, 100);
    EXPECT_EQ(Stellen("<kst>10</kst>"), Nummern{"10"});
    EXPECT_EQ(Feld("Umsatz") + " " + Feld("Menge") + " " + Feld("BrEvUmsatz"), "3.300 0,00 550");
    setze(0, 0);
    EXPECT_EQ(Stellen("<kst>10</kst>"), Nummern{"  "}) << "and not that of the dialog";
}

// Init answers "-" here but the fields still work. The profit is the dialog's 1000 less 900, and
// there is no second table.
TEST_F(BreakEvenBericht, ShowsWhatTheLastDialogDidWithoutSettings) {
    Schreibe("");
    EXPECT_EQ(Feld("Init-PropID=17"), "-");
    EXPECT_EQ(Feld("Umsatz"), "1.000");
    EXPECT_EQ(Feld("Gewinn"), "100");
    EXPECT_EQ(Feld("CheckForNewTable"), "");
}

TEST_F(BreakEvenBericht, ShowsTheValuesThatTheLastDialogChose) {
    {
        // The inner block ends the dialog before Berta logs in. The cost centre then comes from
        // the item, but the choice of plan values from the dialog, hence "Plan" and 2.900.
        TKostBreakEvenInfo dialog(host.Kreis(), 0, TKostBreakEvenInfo::Behalten);
        ASSERT_EQ(dialog.SetulKSt(20, 0), 0);
        ASSERT_EQ(dialog.SetnPlanIst(1, 0), 0);
    }
    LogInBerta({10}); // who doesn't see its cost centre
    Item("<kst>10</kst>");
    Feld("Init-PropID=17");
    EXPECT_EQ(Feld("Wertart") + " " + Feld("Umsatz"), "Plan 2.900");
}

TEST_F(BreakEvenBericht, HasTheHostDrawIt) {
    PictureRecorder gui;
    Schreibe("");
    SchreibeDatei();
    const PtString anfrage = "Kost 1-BreakEven-PropID=17";
    // Before Init there are no figures to draw, and the answer is two blanks, not the "-" of a
    // failed drawing.
    EXPECT_EQ(Frage("ControlGrafik", anfrage), "  ");
    Feld("Init-PropID=17");
    const Path bild = ordner.Folder() / "grafik_17.bmp";
    EXPECT_EQ(Frage("ControlGrafik", anfrage), bild.Text());
    gui.answer = Status::Failed;
    EXPECT_EQ(Frage("ControlGrafik", anfrage), "-");
    // The failed attempt is recorded too, so the same path appears twice; the other members of
    // Picture keep their defaults.
    EXPECT_EQ(gui.pictures, (std::vector<PictureRecorder::Picture>{{bild}, {bild}}));
}
