/*
 * Sends requests of a saved report item to the add-on components and checks the answers, with a
 * recorder in place of the components that notes the calls. A test first stores settings of the
 * unit or properties of the item, then Init has a component made and Import asks it for output,
 * again and again where there are several results. Reading the recorder empties it, so an expected
 * list covers what happened since the last reading. The host's log is not emptied in between:
 * expectations name the earlier messages of a test, too.
 */
#include "berichtsdatei.h"

#include "fwcore/managedbridge.h"
#include "fwcore/tmandant.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Numbers the components that it makes.
class Komponenten : public BridgeRecorder {
public:
    // Predictable ids let an expectation tell a component from its successor: a second Init is
    // expected as remove(K1) followed by a create with id=K2.
    PtString CreateNewGuid() override { return "K" + PtString(++m_letzte); }
    // Hands over the calls noted so far and leaves an empty list. A test that casts the result to
    // void drops calls that would otherwise turn up in its next expectation.
    std::vector<PtString> Aufrufe() { return std::exchange(calls, {}); }

private:
    std::int32_t m_letzte = 0;
};

// The text that is noted when a component is made. The package goes in twice, for the assembly and
// for the class, so class names are passed without it, as in "Classes.ControlInit".
PtString Erzeugt(const PtString& paket, const PtString& klasse, const PtString& id) {
    return "create(velmora-netcreate://Velmora?assembly=Velmora.Plugins." + paket +
           "?class=Velmora.Plugins." + paket + "." + klasse + "?id=" + id + ")";
}

class Zusatzkomponenten : public Berichtsdatei {
protected:
    PtString Datei(const char* name) const { return (ordner.Folder() / name).Text(); }
    // The answer "-" stands for no output: nothing to show, nothing left, a refusal or a failure.
    // The log tells these apart where a reason is given.
    PtString Import(const char* art) { return Frage("ControlDataImport", art + PtString("-PropID=17")); }
    PtString Init(const char* art) { return Frage("ControlDataInit", art + PtString("-PropID=17")); }

    // What the unit keeps for the ABC portfolio.
    void Portfolio(const std::vector<std::pair<PtString, PtString>>& einstellungen) {
        PtString text;
        for (const auto& [name, wert] : einstellungen)
            text += "<x><property>" + name + "</property><value>" + wert + "</value></x>";
        ASSERT_EQ(host.Kreis().SetKostKreisProperty(22, "<daten>" + text + "</daten>"), 0);
    }
    // The cost centres that the component exports for the file's item.
    std::vector<PtString> Exportierte() {
        (void)Init("ABCPortfolio");
        std::vector<PtString> stellen;
        // The assignment inside the condition keeps the closing "-" out of the list, and a "-" at
        // once gives an empty list. A failed export would end the loop early, as it has the same
        // answer.
        for (PtString antwort; (antwort = Import("ABCPortfolio")) != "-";) {
            antwort.Remove(Datei("abc_"));
            stellen.push_back(antwort);
        }
        return stellen;
    }

    const PtString mandant = host.Project().GetMandant()->GetMandantNr();
    Komponenten komponenten;
};

} // namespace

TEST_F(Zusatzkomponenten, ExportTheCostCentresOfAPortfolioOneByOne) {
    Portfolio({{"_kstGesamt", "90"}, {"_simulation", "3"}});
    GespeichertesItem("<auswahl>1</auswahl><wertart>1</wertart>");
    EXPECT_EQ(Init("ABCPortfolio"), "-");
    EXPECT_THAT(komponenten.Aufrufe(),
                ElementsAre(Erzeugt("FolioExport", "Classes.BerichtExport", "K1"), "Init(" + mandant + ")"));
    EXPECT_EQ(Import("ABCPortfolio"), Datei("abc_90") + ";1");
    EXPECT_THAT(komponenten.Aufrufe(), ElementsAre("ExportGrafik(" + Datei("abc_90") + ";0;0;90;1;1;1;-1)"));
    // The cost centres come in the order 90, 10, 20. The failure hits 10, which is passed over:
    // the next request goes on with 20, and does so without a PropID as well.
    komponenten.errors["ExportGrafik"] = "Kein Platz mehr.";
    EXPECT_EQ(Import("ABCPortfolio"), "-");
    EXPECT_THAT(host.log.Texts(), ElementsAre("Kein Platz mehr."));
    komponenten.errors.clear();
    EXPECT_EQ(Frage("ControlDataImport", "ABCPortfolio"), Datei("abc_20") + ";1");
    EXPECT_EQ(Import("ABCPortfolio"), "-");
    (void)komponenten.Aufrufe();

    // Another one begins anew, and the last one goes with its file.
    (void)Init("ABCPortfolio");
    EXPECT_THAT(komponenten.Aufrufe(),
                ElementsAre("remove(K1)", Erzeugt("FolioExport", "Classes.BerichtExport", "K2"),
                            "Init(" + mandant + ")"));
    EXPECT_EQ(Import("ABCPortfolio"), Datei("abc_90") + ";1");
    (void)komponenten.Aufrufe();
    daten.Clear();
    EXPECT_THAT(komponenten.Aufrufe(), ElementsAre("remove(K2)"));
}

// Sales of March are 1,200 at cost centre 10 and 70 at 20, those of the year 3,300 and 180.
TEST_F(Zusatzkomponenten, ChooseCostCentresAsReportsDo) {
    using Einstellungen = std::vector<std::pair<PtString, PtString>>;
    // Row 100 is compared with the limit. The total 90 is not measured by it: it is listed in all
    // cases with these settings, even where 10 or 20 drops out.
    const Einstellungen umsatz{{"_kstGesamt", "90"}, {"_grenzwertPruefung", "1"}, {"_grenzwertZeile", "100"}};
    const auto mit = [&](Einstellungen weitere) {
        // The common settings go first, so a case can override them. "a quantity" thus names
        // _grenzwertZeile twice, 100 and then 300, and the later one counts: by row 100 both 1,200
        // and 70 would exceed its limit of 7.
        weitere.insert(weitere.begin(), umsatz.begin(), umsatz.end());
        return weitere;
    };
    // Without an operator a value must exceed the limit: 70 passes 69.9 but not 70.0. Operator 1
    // asks for less, so with 1200 the 70 stays and the 1,200 itself goes; operator 2 asks for
    // another value than 70. With _grenzwertPeriode 1 the figures of the year count: 180 exceeds
    // 150, where the 70 of March would not.
    const struct {
        const char* was;
        // No selection gives the total alone, 1 adds the single cost centres, and 2 takes one,
        // namely kstvon or, without it, the first, which is 10.
        const char* auswahl;
        Einstellungen einstellungen;
        std::vector<PtString> stellen;
    } faelle[] = {
        {"the total alone", "", umsatz, {"90;1"}},
        {"more than", "<auswahl>1</auswahl>", mit({{"_grenzwertValue", "69.9"}}), {"90;1", "10;1", "20;1"}},
        {"not more", "<auswahl>1</auswahl>", mit({{"_grenzwertValue", "70.0"}}), {"90;1", "10;1"}},
        {"less than",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "1200"}, {"_grenzwertOperator", "1"}}),
         {"90;1", "20;1"}},
        {"other than",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "70"}, {"_grenzwertOperator", "2"}}),
         {"90;1", "10;1"}},
        {"since the beginning of the year",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "150"}, {"_grenzwertPeriode", "1"}}),
         {"90;1", "10;1", "20;1"}},
        {"the plan",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "10"}, {"_grenzwertIPS", "1"}}),
         {"90;1", "10;1"}},
        {"how far from the plan",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "19"}, {"_grenzwertIPS", "2"}}),
         {"90;1", "10;1"}},
        {"a quantity",
         "<auswahl>1</auswahl>",
         mit({{"_grenzwertValue", "7"}, {"_grenzwertZeile", "300"}}),
         {"90;1", "10;1"}},
        {"a row that is gone limits nothing",
         "<auswahl>1</auswahl>",
         {{"_kstGesamt", "90"}, {"_grenzwertPruefung", "1"}, {"_grenzwertZeile", "777"}},
         {"90;1", "10;1", "20;1"}},
        {"no area", "<auswahl>1</auswahl>", {{"_kstGesamt", "77"}}, {}},
        {"a single one", "<auswahl>2</auswahl><kstvon>20</kstvon>", {}, {"20;1"}},
        {"the first one", "<auswahl>2</auswahl>", {}, {"10;1"}},
        {"one that is gone", "<auswahl>2</auswahl><kstvon>77</kstvon>", {}, {}},
        {"a unit that there is not", "<auswahl>2</auswahl><kostkreisnr>7</kostkreisnr>", {}, {}},
    };
    for (const auto& fall : faelle) {
        Portfolio(fall.einstellungen);
        GespeichertesItem(fall.auswahl);
        EXPECT_EQ(Exportierte(), fall.stellen) << fall.was;
    }
    // This user may see cost centre 20. The total 90 and cost centre 10 go missing without a
    // message, whereas the simulation below is refused with one, even for cost centre 20.
    LogInBerta({20});
    Portfolio({{"_kstGesamt", "90"}});
    GespeichertesItem("<auswahl>1</auswahl>");
    EXPECT_THAT(Exportierte(), ElementsAre("20;1"));
    GespeichertesItem("<auswahl>2</auswahl><kstvon>10</kstvon>");
    EXPECT_THAT(Exportierte(), IsEmpty());
    GespeichertesItem("<auswahl>2</auswahl><kstvon>20</kstvon><simulation>3</simulation>");
    EXPECT_THAT(Exportierte(), IsEmpty());
    EXPECT_THAT(host.log.Texts(), ElementsAre("Sie dürfen keine Alternativpläne sehen."));
}

TEST_F(Zusatzkomponenten, ExportTheTrendsOfRows) {
    ASSERT_EQ(host.Kreis().SetKostKreisProperty(
                  24, "<daten><x><PropertyName>_koASchema</PropertyName><PropertyValue>3</PropertyValue></x>"
                      "<x><PropertyName>_kostenStelle</PropertyName><PropertyValue>20</PropertyValue></x>"
                      "</daten>"),
              0);
    const struct {
        // An item without properties gets scheme 3 and cost centre 20 from the unit. One that sets
        // koamodus itself no longer gets the unit's cost centre: without kstvon it is 10. Mode 1
        // takes the single row koa and mode 2 the list, both with 0 as the scheme.
        const char* eigenschaften;
        std::vector<PtString> reihen; // scheme, cost centre and row
    } faelle[] = {
        {"", {"3;20;100", "3;20;200", "3;20;900"}},
        {"<kstvon>10</kstvon>", {"3;10;100", "3;10;200", "3;10;900"}},
        {"<koamodus>0</koamodus><koaschema>3</koaschema>", {"3;10;100", "3;10;200", "3;10;900"}},
        {"<koamodus>1</koamodus><koa>200</koa><kstvon>90</kstvon>", {"0;90;200"}},
        {"<koamodus>2</koamodus><koaliste>100-200</koaliste><auswahl>0</auswahl>", {"0;10;100", "0;10;200"}},
        {"<koamodus>1</koamodus><koa>200</koa><kstvon>77</kstvon>", {}},
        {"<kostkreisnr>1</kostkreisnr>", {}},
    };
    for (const auto& fall : faelle) {
        GespeichertesItem(fall.eigenschaften);
        (void)Init("KPITrends");
        (void)komponenten.Aufrufe();
        std::vector<PtString> erwartet;
        for (const PtString& reihe : fall.reihen) {
            const PtString pfad = Datei("kpi_") + reihe.Split(';').back();
            EXPECT_EQ(Import("KPITrends"), pfad + ";1");
            erwartet.push_back("ExportChartGrid(" + mandant + ";0;" + reihe + ";" + pfad + ";-1)");
        }
        EXPECT_EQ(Import("KPITrends"), "-") << fall.eigenschaften;
        EXPECT_EQ(komponenten.Aufrufe(), erwartet) << fall.eigenschaften;
    }
    // An empty line needs no component.
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen).Get(3, schema.Out()), 0);
    Aendere(schema, [](TKostLayoutSchema& neu) { ASSERT_EQ(neu.InsertEmptyline(0), 0); });
    GespeichertesItem("");
    (void)Init("KPITrends");
    EXPECT_EQ(Import("KPITrends"), Datei("kpi_100") + ";1");
    (void)komponenten.Aufrufe();
    // An answer without a path still has its ;1. It differs from "-", so a caller that asks until
    // "-" gets past the empty line.
    EXPECT_EQ(Import("KPITrends"), ";1");
    EXPECT_THAT(komponenten.Aufrufe(), IsEmpty());
}

TEST_F(Zusatzkomponenten, GetTheSettingsOfTheItem) {
    // One item serves both kinds, and each takes its own share: the 2 of keybusinessmode is in the
    // first call, 100 and 20 are in the second, and the 4 of variante is in neither.
    GespeichertesItem("<keybusinessmode>2</keybusinessmode><kostkreisnr>1</kostkreisnr><koa>100</koa>"
                      "<kstvon>20</kstvon><isoliert>1</isoliert><variante>4</variante>");
    const struct {
        const char* art;
        const char* datei;
        std::vector<PtString> aufrufe;
    } faelle[] = {
        {"KeyBusinessDrivers",
         "kbd",
         {Erzeugt("ValueLevers", "Classes.ControlInit", "K1"),
          "ExportBericht(" + mandant + ";2;0;1;1;" + Datei("kbd") + ";-1)"}},
        {"Review",
         "review",
         {"remove(K1)", Erzeugt("AuditPass", "Classes.AuditPassWorker", "K2"), "Init(" + mandant + ")",
          "ExportBericht(1;100;20;" + Datei("review") + ";;;;1;-1;)"}},
    };
    // The order of the cases matters: K1 of the first is removed when the second kind needs a
    // component. The first kind is expected without a call of Init.
    for (const auto& fall : faelle) {
        EXPECT_EQ(Init(fall.art), "-");
        EXPECT_EQ(Import(fall.art), Datei(fall.datei));
        EXPECT_EQ(komponenten.Aufrufe(), fall.aufrufe);
    }
}

// They ask for figures by themselves.
TEST_F(Zusatzkomponenten, ShowOnlyWhatTheUserMaySee) {
    LogInBerta({20});
    // The granted case has to come first. Its reason is the empty text, and once a refusal is in
    // the log, the last message is no longer empty.
    const struct {
        const char* art;
        const char* eigenschaften;
        PtString antwort, grund;
    } faelle[] = {
        {"Review", "<kstvon>20</kstvon>", Datei("review"), ""},
        {"Review", "<kstvon>10</kstvon>", "-", "Sie dürfen die Kostenstelle 10 nicht sehen."},
        {"Review", "", "-", "\"Review\" zeigt alle Kostenstellen, und Sie dürfen nicht alle sehen."},
        {"KeyBusinessDrivers", "", "-",
         "\"KeyBusinessDrivers\" zeigt alle Kostenstellen, und Sie dürfen nicht alle sehen."},
        {"Kuvestra", "<variante>7</variante>", "-",
         "\"Kuvestra\" zeigt alle Kostenstellen, und Sie dürfen nicht alle sehen."},
    };
    for (const auto& fall : faelle) {
        GespeichertesItem(fall.eigenschaften);
        (void)Init(fall.art);
        (void)komponenten.Aufrufe();
        EXPECT_EQ(Import(fall.art), fall.antwort) << fall.art;
        EXPECT_EQ(komponenten.Aufrufe().empty(), fall.antwort == "-") << fall.art;
        EXPECT_EQ(host.log.Texts().empty() ? "" : host.log.Texts().back(), fall.grund);
    }
}

TEST_F(Zusatzkomponenten, WriteWhatTheRiskManagementShows) {
    komponenten.answers = {{"ExportWJ", "2024"},
                           {"ExportDetail", "details.xml;"},
                           {"ExportSimulationName", "Zufall"},
                           {"ExportZeitstrahlTabellen", "tabelle.xml;"}};
    GespeichertesItem("");
    (void)Init("Risikomanagement");
    (void)komponenten.Aufrufe();
    const PtString grunddaten = Datei("risiko_GrundDaten.xml"), karte = Datei("risiko_riskmap.jpg");
    EXPECT_EQ(Import("Risikomanagement"), "2024.wj;" + grunddaten + ";" + karte + ";");
    EXPECT_THAT(komponenten.Aufrufe(), ElementsAre("InitData(" + mandant + ";-1;0;)", "ExportWJ()",
                                                   "ExportGrundDaten(" + grunddaten + ")",
                                                   "ExportRiskmap(" + karte + ")", "Reset()"));

    // Of the limits, 5 is given and the rest goes out as -1. The 7 of wj becomes the last value of
    // InitData, and the 2 of risikosimulation goes along with the calls for simulation, timeline
    // and protocol.
    GespeichertesItem(
        "<grenzwert>1</grenzwert><prozentvon>5</prozentvon><anzeigemodus>1</anzeigemodus><wj>7</wj>"
        "<details>1</details><riskmap>0</riskmap><zeitstrahl>1</zeitstrahl><protokoll>1</protokoll>"
        "<risikosimulation>2</risikosimulation>");
    const PtString baum = Datei("risiko_GrundDaten.tree"), strahl = Datei("risiko_zeitstrahl.zjpg"),
                   protokoll = Datei("risiko_protokoll.prot");
    EXPECT_EQ(Import("Risikomanagement"),
              "2024.wj;" + baum + ";details.xml;Zufall.sim;" + strahl + ";tabelle.xml;" + protokoll + ";");
    EXPECT_THAT(komponenten.Aufrufe(),
                ElementsAre("SetGrenzwert(-1;-1;-1;-1;5;-1)", "InitData(" + mandant + ";-1;1;7)",
                            "ExportWJ()", "ExportGrundDaten(" + baum + ")",
                            "ExportDetail(" + ordner.Folder().Text() + "/)", "ExportSimulationName(2)",
                            "ExportZeitstrahl(" + strahl + ";2)",
                            "ExportZeitstrahlTabellen(" + ordner.Folder().Text() + "/;2)",
                            "ExportProtokoll(" + protokoll + ";2)", "Reset()"));

    // Without its limits it would show too much; files that were not written are not named.
    komponenten.errors = {{"SetGrenzwert", "Die Klasse gibt es nicht."}};
    EXPECT_EQ(Import("Risikomanagement"), "-");
    EXPECT_THAT(komponenten.Aufrufe(), ElementsAre("SetGrenzwert(-1;-1;-1;-1;5;-1)", "Reset()"));
    // An error with an empty text counts as a failure, too: the timeline's picture is not named,
    // but its tables are, and the log gets no entry for it.
    komponenten.errors = {{"ExportProtokoll", "Kein Platz mehr."}, {"ExportZeitstrahl", ""}};
    EXPECT_EQ(Import("Risikomanagement"), "2024.wj;" + baum + ";details.xml;Zufall.sim;tabelle.xml;");
    EXPECT_THAT(host.log.Texts(), ElementsAre("Die Klasse gibt es nicht.", "Kein Platz mehr."));
}

TEST_F(Zusatzkomponenten, AreNamedWhereTheyAreMissing) {
    GespeichertesItem("");
    // The creation fails without a reason, so the message has to come from the caller. It appears
    // once for each kind, though Review is asked for twice, and Import reports it without an Init
    // before.
    komponenten.errors["create"] = "";
    const PtString fehlt = "Für \"Review\" ist keine Zusatzkomponente installiert.";
    EXPECT_EQ(Init("Review"), "-");
    EXPECT_THAT(host.log.Texts(), ElementsAre(fehlt));
    EXPECT_EQ(Import("Review"), "-");
    EXPECT_EQ(Import("KPITrends"), "-");
    EXPECT_THAT(host.log.Texts(),
                ElementsAre(fehlt, "Für \"KPITrends\" ist keine Zusatzkomponente installiert."));
    EXPECT_EQ(Frage("ControlDataImport", "Was ist das?"), "-");

    // Words need none.
    EXPECT_EQ(Frage("ControlDataImport", "Translation-wort=Review"), "Review");
    // The file gets another head, so the item is fetched again and given the file before it is
    // asked. Now a translation is expected, where the word itself came back before.
    Schreibe("<kopf englisch=\"1\"/>");
    ASSERT_EQ(host.Project().GetInterface({18, 0, 41}, daten.OutObject()), 0);
    daten->SetBericht(&datei);
    EXPECT_EQ(Frage("ControlDataImport", "Translation-wort=Kostenstelle"),
              host.Project().GetTranslation("Kostenstelle", 0));
    EXPECT_EQ(Frage("ControlDataImport", "Translation"), "-");
}

TEST_F(Zusatzkomponenten, WriteNowhereElse) {
    Item(""); // a report that is no file yet
    (void)Init("Review");
    (void)komponenten.Aufrufe();
    // The request is refused before the component is called, so nothing can be written to a wrong
    // place.
    EXPECT_EQ(Import("Review"), "-");
    EXPECT_THAT(komponenten.Aufrufe(), IsEmpty());
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Der Bericht ist noch nicht gespeichert. \"Review\" braucht seinen Ordner."));
}
