/*
 * Drives CareProgramForSkr51Kfz, which turns the digits of eight-digit cost centre numbers into
 * values of the first five cost categories. Each test starts from a KostHost prepared by
 * WirdAutohaus, fills it through Neu, Regionen or Automatikbereich, starts a run with Pflege and
 * reads the outcome back through Kategorie, Kategorien and Auswahl. Covered are first and repeated
 * runs, refusals, the reset with its backup, units that follow a model, and the making of trial
 * cost centres.
 */
#include "autohaus.h"
#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "modell.h"
#include "project/change.h"
#include "utilbox/textfile.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

using Werte = std::vector<std::uint32_t>;

class Skr51Pflege : public testing::Test {
protected:
    Skr51Pflege() { WirdAutohaus(host); }

    TKostStellenVerwaltung& Stellen() { return *host.Kreis().GetStellenVerwaltung(); }
    // The two flags change places on the way to CareProgramForSkr51Kfz. Pflege(true) asks for the
    // reset of former categories, Pflege(false, true) for trial cost centres.
    Status Pflege(bool zuruecksetzen, bool testStellen = false) {
        return Stellen().CareProgramForSkr51Kfz(testStellen, zuruecksetzen);
    }

    // The callback describes the cost centre while it is being created, and its empty Status lets
    // the creation go ahead.
    template<class F> void Neu(std::uint32_t nummer, F fuelle) {
        EXPECT_EQ(Stellen().CreateKostStelle(nummer,
                                             [&](TKostStelle& neue) {
                                                 fuelle(neue);
                                                 return Status();
                                             }),
                  0);
    }
    void Neu(std::uint32_t nummer, const PtString& name, const Werte& kategorien) {
        Neu(nummer, [&](TKostStelle& neue) {
            neue.SetBezeichnung(name);
            (void)neue.SetKostCategories(kategorien);
        });
    }
    // An automatic area of this function that selects by region and, if need be, by category 6.
    void Automatikbereich(std::uint32_t nummer, std::int32_t funktion, const PtString& sechste = {}) {
        Neu(nummer, [&](TKostStelle& neue) {
            neue.SetBereich(true);
            neue.SetTraegerFkt(funktion);
            // Index 3 goes with the multiple selection set below. Its entry 0 is the value Nord of
            // Regionen, and entry 5 lies beyond the five categories that SKR51 takes over.
            neue.SetBereichAutoFilterIndex(3);
            neue.SetBezeichnung("Filialen");
            TKostStelle::Mehrfachauswahl auswahl;
            auswahl.kategorien[0] = "1";
            auswahl.kategorien[5] = sechste;
            neue.SetAutoRangeMultipleSelection(auswahl);
        });
    }
    // What somebody had before he followed SKR51.
    void Regionen() {
        TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
        kategorien.SetTitle(0, "Region");
        kategorien.SetVisible(0, true);
        ASSERT_EQ(kategorien.WriteXmlSettings(), 0);
        ASSERT_EQ(kategorien.GetKostCategories(0)->AddKostCategories({{1, "Nord"}, {2, "Süd"}}), 0);
        // The number 10'050'207 can be read by the rules of SKR51 and 200 cannot, so a reset gives
        // new values to the first only.
        Neu(10'050'207, "Laden", {1, 0, 0, 0, 0});
        Neu(200, "Filiale Süd", {2, 0, 0, 0, 0});
    }

    Werte Kategorien(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(Stellen().Get(stelle.Out(), nummer), 0);
        Werte werte;
        for (std::int32_t type = 0; type < 5; ++type) werte.push_back(stelle->GetKostCategory(type));
        return werte;
    }
    TKostStelle::Mehrfachauswahl Auswahl(std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        TKostStelle::Mehrfachauswahl auswahl;
        EXPECT_EQ(Stellen().Get(stelle.Out(), nummer), 0);
        EXPECT_EQ(stelle->GetAutoRangeMultipleSelection(auswahl), 0);
        return auswahl;
    }
    // "Titel: Wert Wert"
    std::string Kategorie(std::int32_t type) {
        const TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
        PtString text = (kategorien.IsVisible(type) ? "" : "- ") + kategorien.GetTitle(type) + ":";
        for (const auto& wert : kategorien.GetKostCategories(type)->Werte())
            text += " " + wert->GetBezeichnung();
        return text.Utf8();
    }
    Path Sicherungen() { return host.folders.Folder(Mandantendaten) / "10010/kost"; }
    // All that a refused run could have changed.
    void PruefeUnveraendert() {
        // The first round looks at the objects in memory, the second at what was stored, since a
        // refused run could leave either of them half changed.
        for (const bool ausDerDatei : {false, true}) {
            if (ausDerDatei) host.Restart();
            EXPECT_EQ(Kategorie(0), "Region: Nord Süd");
            EXPECT_EQ(Kategorie(1), "- Kategorie 2:");
            EXPECT_EQ(Kategorien(10'050'207), (Werte{1, 0, 0, 0, 0}));
            EXPECT_EQ(Kategorien(200), (Werte{2, 0, 0, 0, 0}));
            EXPECT_FALSE(host.Kreis().IsCareProgramSkr51AlreadyExecuted());
        }
    }

    KostHost host;
};

} // namespace

TEST_F(Skr51Pflege, MakesCategoriesOfTheNumbers) {
    Neu(31'050'207, "Verkauf", {0, 0, 0, 0, 0});
    Neu(20'000'000, "Ohne Marke", {0, 0, 0, 0, 0});
    Neu(200, "Verwaltung", {0, 0, 0, 0, 0});
    ASSERT_EQ(Pflege(false), 0);
    host.Restart();
    EXPECT_EQ(Kategorie(0), "Marke: Beta Alpha");
    EXPECT_EQ(Kategorie(1), "Standort: Zentrale Nordstadt");
    EXPECT_EQ(Kategorie(2), "Herkunft: Neuwagen Gebrauchtwagen");
    EXPECT_EQ(Kategorie(3), "Absatzkanal: Privatkunden Flotte");
    EXPECT_EQ(Kategorie(4), "Kostenträger: Verkauf");
    // The number falls apart by its digits: 3 is the brand, 1 the location, 05 the origin kept as
    // 50'000, and 07 the cost unit. The channel 02 keeps the brand with it, 30'000'000 + 200,
    // while for brand 1 it is plain 200.
    EXPECT_EQ(Kategorien(31'050'207), (Werte{3, 1, 50'000, 30'000'200, 7}));
    // Neither 20'000'000 nor the short 200 leads to a known brand, so both stay without values.
    EXPECT_EQ(Kategorien(20'000'000), Werte(5, 0));
    EXPECT_EQ(Kategorien(200), Werte(5, 0));
    EXPECT_TRUE(host.Kreis().IsCareProgramSkr51AlreadyExecuted());

    // New cost centres follow at once, new locations with the next run.
    Ref<TKostStelle> neue;
    ASSERT_EQ(Stellen().CreateKostStelle(neue.Out(), 10'060'207), 0);
    // The location digit 0 is kept as 10, because 0 already means no value. Nothing but the
    // creation has set these five values.
    EXPECT_EQ(Kategorien(10'060'207), (Werte{1, 10, 60'000, 200, 7}));
    Neu(11'050'207, "aus einer Datei", {0, 0, 0, 0, 0});
    // The zeros given by the callback do not stand; the number decides.
    EXPECT_EQ(Kategorien(11'050'207), (Werte{1, 1, 50'000, 200, 7}));
    Ref<TKostSKR51Kfz> kfz;
    ASSERT_EQ(host.Kreis().Get_SKR51Kfz(kfz.Out()), 0);
    TKostSKR51Kfz::Stamm stamm;
    ASSERT_EQ(kfz->GetStandardMap(stamm), 0);
    stamm.standorte[5] = "Hafen";
    ASSERT_EQ(kfz->SetStandardMap(stamm), 1);
    ASSERT_EQ(Pflege(false), 0);
    EXPECT_EQ(Kategorie(1), "Standort: Zentrale Nordstadt Hafen");
    EXPECT_EQ(host.log.Texts(Severity::Warning).back(), "Die Kategorie 'Standort' wurde aktualisiert.");
    stamm.standorte[5] = "Flughafen";
    ASSERT_EQ(kfz->SetStandardMap(stamm), 2);
    ASSERT_EQ(Pflege(false), 0);
    // Key 5 is the same but has another name, so the value is renamed: Flughafen replaces Hafen
    // instead of becoming a fourth location.
    EXPECT_EQ(Kategorie(1), "Standort: Zentrale Nordstadt Flughafen");
}

TEST_F(Skr51Pflege, LeavesCategoriesAloneThatAreInUse) {
    Regionen();
    EXPECT_EQ(Pflege(false), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("'Region' ist schon in Gebrauch"));
    PruefeUnveraendert();

    // Nor does a number get a new meaning whose value is gone.
    ASSERT_EQ(host.Kreis().GetKostCategoriesMgmt()->GetKostCategories(0)->DeleteKostCategories(), 0);
    // The values Nord and Süd are deleted, but the two cost centres still hold 1 and 2. A run now
    // would turn the 1 into a brand, so it is refused as well.
    EXPECT_EQ(Pflege(false), Status::Failed);
}

TEST_F(Skr51Pflege, GivesUpFormerCategoriesWithABackup) {
    Regionen();
    Automatikbereich(900, 1);
    Automatikbereich(910, 2, "4");
    Neu(30'000'000, [](TKostStelle& neue) {
        neue.SetBereich(true);
        neue.SetKostCategory(0, 1);
    });
    ASSERT_EQ(Pflege(true), 0);
    EXPECT_EQ(Kategorie(0), "Marke: Beta Alpha");
    EXPECT_EQ(Kategorien(10'050'207), (Werte{1, 10, 50'000, 200, 7}));
    EXPECT_EQ(Kategorien(200), Werte(5, 0));
    EXPECT_EQ(Kategorien(30'000'000), Werte(5, 0));
    // Both selections lose the region. Category 6 lies outside the reset, so area 910 keeps its 4
    // while area 900 is left with nothing, and the log names the former choice of each.
    for (const std::int32_t bereich : {900, 910}) EXPECT_EQ(Auswahl(bereich).kategorien[0], "") << bereich;
    EXPECT_EQ(Auswahl(910).kategorien[5], "4");
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                Contains("Der Automatikbereich 900 (Filialen) hat keine Auswahl mehr und enthält keine "
                         "Kostenstelle. Bisher Region: Nord."));
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                Contains("Der Automatikbereich 910 (Filialen) wählt nur noch nach dem Rest "
                         "seiner Auswahl. Bisher Region: Nord."));

    const char* const name = "Backup_KSt_Stamm_2024-03-15_12-00-00.csv";
    ASSERT_THAT(TFileSystemTool::Files(Sicherungen(), "*"), ElementsAre(name));
    TextReader sicherung;
    ASSERT_EQ(sicherung.Open(Sicherungen() / name), 0);
    std::vector<PtString> zeilen;
    for (PtString zeile; sicherung.ReadLine(zeile);) zeilen.push_back(zeile);
    // A header and one line for each of the five cost centres made above, areas included.
    ASSERT_THAT(zeilen, SizeIs(6));
    EXPECT_TRUE(zeilen[0].StartsWith("Kostenstelle;KStBez;"));
    EXPECT_TRUE(
        zeilen[0].EndsWith("KStNotiz;Kategorie1;Kategorie2;Kategorie3;Kategorie4;Kategorie5;Kategorie6;"
                           "Kategorie7;Kategorie8;Kategorie9;Kategorie10"));
    // The backup shows the state before the reset: Süd still stands under Kategorie1, the twelfth
    // field, as a name and not as the number 2.
    EXPECT_EQ(zeilen[1], "200;Filiale Süd;K;;;;;;;;;Süd;;;;;;;;;");

    // A second run in the same second would take its place.
    EXPECT_NE(Pflege(true), 0);
    // One second later the backup gets a name of its own, and the reset runs again over the
    // categories that the first one made.
    host.clock.Set({2024, 3, 15}, {12, 0, 1});
    EXPECT_EQ(Pflege(true), 0);
    EXPECT_THAT(TFileSystemTool::Files(Sicherungen(), "*"), SizeIs(2));
}

TEST_F(Skr51Pflege, ChangesNothingWhereSomethingIsInTheWay) {
    Regionen();
    const Path standard = Skr51Datei(host, Installation, "Kfz-Standardmerkmale.csv");
    ASSERT_EQ(TFileSystemTool::CopyFile(standard, standard.Folder() / "weg"), 0);
    ASSERT_EQ(TFileSystemTool::DeleteFile(standard), 0);
    EXPECT_EQ(Pflege(true), TKostSKR51Kfz::NichtLesbar);
    ASSERT_EQ(TFileSystemTool::CopyFile(standard.Folder() / "weg", standard), 0);
    PruefeUnveraendert();

    // The export folder now points to a file, so the backup cannot be written, and without a
    // backup the reset must not touch anything.
    host.settings.Set("mirsamdi.ini", "Kost", "Export", standard.Text()); // no folder
    EXPECT_NE(Pflege(true), 0);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("konnte nicht geschrieben werden"));
    host.settings.Set("mirsamdi.ini", "Kost", "Export", "");
    PruefeUnveraendert();

    Ref<TKostStelle> stelle;
    ASSERT_EQ(Stellen().Get(stelle.Out(), 200), 0);
    Ref<TKostCategory> nord =
        Ref<TKostCategory>::Hold(host.Kreis().GetKostCategoriesMgmt()->GetKostCategories(0)->Find(1));
    const struct {
        PtObject* record;
        const char* meldung;
    } gesperrte[] = {{stelle->GetKostenstelle(), "Die Kostenstelle 200 (Filiale Süd) kann nicht"},
                     {nord->GetRecord(), "Die Kategorie 'Region' kann nicht"},
                     {host.Kreis().GetRecord(), "Der Kostkreis wird gerade bearbeitet."}};
    for (const auto& fall : gesperrte) {
        // The position in the array, 0 to 2, becomes the second of the clock, so no run can fail
        // over a backup name already taken. This needs fall to be a reference into the array; a
        // copy would have another address.
        host.clock.Set(PtDate::Today(), {12, 0, static_cast<int>(&fall - gesperrte)});
        const auto fremde = host.OtherLogin();
        ASSERT_EQ(fremde->Lock(fall.record->Id().id, LockMode::Write), 0);
        EXPECT_NE(Pflege(true), 0) << fall.meldung;
        EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr(fall.meldung));
    }
    // Given up before PruefeUnveraendert restarts the host to which they belong.
    stelle.Clear();
    nord.Clear();
    PruefeUnveraendert();

    ASSERT_EQ(host.Kreis().SetKostKreisProperty(TKostSKR51Kfz::Einstellung, ""), 0);
    EXPECT_EQ(Pflege(true), TKostSKR51Kfz::KeineMarke);
    host.users.LogIn("Petra");
    host.users.Grant("Petra", "Controlling");
    // The property is still empty, yet the complaint is about the rights, so these are checked
    // before the brands.
    EXPECT_EQ(Pflege(true), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("Sie dürfen nicht alle sehen"));
    PruefeUnveraendert();
}

TEST_F(Skr51Pflege, LeavesTheCategoriesOfAModelToIt) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Folge(host.Kreis(), *modell, StammKostenstellen);
    EXPECT_EQ(Pflege(true), Status::Failed);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("gehören einem Modell"));
    Ref<TKostStelle> neue;
    ASSERT_EQ(Stellen().CreateKostStelle(neue.Out(), 10'050'207), 0);
    // Without the reset the run is allowed, and the cost centre has the values of its number.
    EXPECT_EQ(Pflege(false), 0);
    EXPECT_EQ(Kategorien(10'050'207), (Werte{1, 10, 50'000, 200, 7}));
    EXPECT_EQ(modell->GetStellenVerwaltung()->CareProgramForSkr51Kfz(false, false), Status::Failed);
}

TEST_F(Skr51Pflege, MakesCostCentresToTryThingsOut) {
    ASSERT_EQ(Pflege(false, true), 0);
    // Two brands, two locations, two origins, and a single channel and cost unit.
    EXPECT_EQ(host.log.Texts(Severity::Warning).back(), "Es wurden 8 Test-Kostenstellen angelegt.");
    ASSERT_THAT(Stellen().Alle(), SizeIs(8));
    EXPECT_EQ(Stellen().Alle()[0]->GetBezeichnung(-1), "Beta.Zentrale.Neuwagen.Privatkunden.Verkauf");
    EXPECT_EQ(Kategorien(31'060'207), (Werte{3, 1, 60'000, 30'000'200, 7}));
    ASSERT_EQ(Pflege(false, true), 0);
    EXPECT_THAT(Stellen().Alle(), SizeIs(8)) << "only a unit without any gets some";
}

// Where there are many, each brand, location and origin gets its part.
TEST_F(Skr51Pflege, SpreadsTheCostCentresToTryThingsOut) {
    // With two brands, two locations and 29 each of origins, channels and cost units, a full
    // product would come to 2 * 2 * 29 * 29 * 29 = 97'556 cost centres.
    std::string merkmale;
    for (int nummer = 1; nummer < 30; ++nummer)
        for (const char* const art : {"Herkunft", "Absatzkanal", "Kostenträger"})
            merkmale +=
                std::string("0;") + art + ";" + std::to_string(nummer) + ";M" + std::to_string(nummer) + "\n";
    SchreibeSkr51(host, Installation, "Kfz-Standardmerkmale.csv", merkmale);
    ASSERT_EQ(Pflege(false, true), 0);
    std::map<std::uint32_t, int> je;
    // The division drops channel and cost unit: 10'010'101 becomes 1001, which is brand 1,
    // location 0 and origin 01. Eight groups of 125 add up to 1000, and of the 29 origins only the
    // first two occur.
    for (const Ref<TKostStelle>& stelle : Stellen().Alle()) ++je[stelle->GetNummer() / 10'000];
    EXPECT_EQ(je, (std::map<std::uint32_t, int>{{1001, 125},
                                                {1002, 125},
                                                {1101, 125},
                                                {1102, 125},
                                                {3001, 125},
                                                {3002, 125},
                                                {3101, 125},
                                                {3102, 125}}));
}
