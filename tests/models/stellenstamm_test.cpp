/*
 * Sends categories and cost centres from one unit to another, as written files, as copies and by
 * comparison with a model, and checks what arrives and what the log says. Helpers build the data
 * in Quelle, unit 0 of a host, and the tests look at Ziel, unit 1, after Geschrieben and Gelesen,
 * Kopiert or Abgeglichen have run. Where a test moves both kinds, the categories go first, because
 * cost centres and automatic areas refer to category values. Both units share one log that grows
 * during a test, so the expected texts depend on the order of the calls.
 */
#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "project/kostwj.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "stammdatei.h"
#include "utilbox/edgetext.h"
#include "values/wertekst.h"
#include "values/wertelauf.h"

using models::Abgleich;
using models::kategorienstamm;
using models::stellenstamm;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::uint32_t english = 2;

PtString Stellen(const PtString& text) {
    return "<Kostenstellenstamm>" + text + "</Kostenstellenstamm>";
}

class Kostenstellen : public testing::Test {
protected:
    TKostKreis& Quelle() { return host.Kreis(0); }
    TKostKreis& Ziel() { return host.Kreis(1); }

    // An unknown number fails the test and is shown in the message, but EXPECT does not leave the
    // function, so the caller still gets the reference.
    Ref<TKostStelle> Im(TBasisKostKreis& kreis, std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(kreis.GetStelle(stelle.Out(), nummer), 0) << nummer;
        return stelle;
    }
    // The change runs inside the creation callback and after the name is set, so it works on the
    // new cost centre before creation ends and could still replace the name.
    template<class F> void Neu(TBasisKostKreis& kreis, std::uint32_t nummer, const PtString& name, F change) {
        EXPECT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(nummer,
                                                                 [&](TKostStelle& neue) {
                                                                     neue.SetBezeichnung(name);
                                                                     change(neue);
                                                                     return Status();
                                                                 }),
                  0);
    }
    void Neu(TBasisKostKreis& kreis, std::uint32_t nummer, const PtString& name = {}) {
        Neu(kreis, nummer, name, [](TKostStelle&) {});
    }
    // Works in two steps, since the members are added to an area that must be there already. A
    // number passed to keiner fails the test, which is why Alles makes 120 and 100 before 800, and
    // 800 before 700.
    void Bereich(TBasisKostKreis& kreis, std::uint32_t nummer, const PtString& name,
                 const std::vector<std::uint32_t>& mitglieder) {
        Neu(kreis, nummer, name, [](TKostStelle& neue) { neue.SetBereich(true); });
        const auto keiner = [](std::uint32_t each, Status) { ADD_FAILURE() << each; };
        EXPECT_EQ(TKostStellen(kreis, TKostStellen::AlleArten, PtDate(0))
                      .AddMitglieder(*Im(kreis, static_cast<std::int32_t>(nummer)), mitglieder, keiner),
                  0);
    }
    // An automatic area gets no list of members. Its cost centres follow from the function, the
    // filter index and what the change adds, such as intervals or selected category values.
    template<class F>
    void Automatisch(std::uint32_t nummer, std::int32_t funktion, std::int32_t auswahl, F change) {
        Neu(Quelle(), nummer, "Automatik", [&](TKostStelle& neue) {
            neue.SetBereich(true);
            neue.SetTraegerFkt(funktion);
            neue.SetBereichAutoFilterIndex(auswahl);
            change(neue);
        });
    }
    // The number of a value, which is made where it is missing.
    std::uint32_t Wert(TBasisKostKreis& kreis, std::int32_t type, const PtString& name) {
        // A name that is there already gives its present number, so asking twice makes no second
        // value.
        Ref<TKostCategory> wert;
        EXPECT_EQ(kreis.GetKostCategoriesMgmt()->GetKostCategories(type)->FindOrAdd(wert.Out(), name), 0);
        return wert->GetNummer();
    }
    // A cost centre holds just the number of its value, which is looked up in its own unit. Tests
    // can thus compare by name where the numbers of two units differ. The status is dropped and
    // the name starts empty, so a cost centre without a value gives an empty text.
    PtString WertOf(TBasisKostKreis& kreis, std::int32_t stelle, std::int32_t type) {
        PtString name;
        (void)kreis.GetKostCategoriesMgmt()->GetKostCategoryName(
            type, Im(kreis, stelle)->GetKostCategory(type), name);
        return name;
    }
    // The settings are written at once, so that a title outlasts host.Restart(), as "Farbe" of
    // category 5 has to in a later test.
    void Titel(TBasisKostKreis& kreis, std::int32_t type, const PtString& titel, bool sichtbar) {
        kreis.GetKostCategoriesMgmt()->SetTitle(type, titel);
        kreis.GetKostCategoriesMgmt()->SetVisible(type, sichtbar);
        EXPECT_EQ(kreis.GetKostCategoriesMgmt()->WriteXmlSettings(), 0);
    }
    // Areas within the area are resolved to their cost centres: where 900 holds 910 and 110, and
    // 910 holds 100, the result is 100 and 110.
    std::vector<std::uint32_t> Unter(TBasisKostKreis& kreis, std::int32_t bereich) {
        return Im(kreis, bereich)->GetUnterKStListNr(kreis);
    }

    // Every kind of cost centre, area and category, with all that they can say.
    void Alles();
    // All of it is in both units, except for users' rights.
    void IstAllesDa();

    // googletest builds a new fixture for each test, so units, users and log start afresh.
    KostHost host;
};

void Kostenstellen::Alles() {
    Titel(Quelle(), 0, "Region", true);
    Titel(Quelle(), 3, "Sparte", false);
    // "Nord; Süd" contains the very separator that joins several values in a text, so it must not
    // be taken for the two values "Nord" and "Süd" beside it.
    for (const char* const name : {"Nord", "Nord; Süd", "Süd"}) Wert(Quelle(), 0, name);
    ASSERT_EQ(Quelle().GetKostCategoriesMgmt()->GetKostCategories(0)->SyncSequence(0, 1), 0);
    const std::uint32_t metall = Wert(Quelle(), 3, "Metall");

    // The name holds characters that XML has to escape. The note further down has outer blanks, a
    // tab and a CRLF, which an XML reader turns into a bare line feed unless it is written as a
    // character reference.
    Neu(Quelle(), 100, "Lager & \"Halle\"; <Süd>", [&](TKostStelle& neue) {
        neue.SetKurzBez("Lager");
        neue.SetVerantwortlicher("Jens Müller");
        // 110 is made only in the next step, so this number points ahead to a cost centre that is
        // not there yet.
        neue.SetLeitKst(110);
        neue.SetVortrag(true);
        // Day 0 means that just the month is given, the same form that "3.2021" in a file leads
        // to.
        neue.SetAbgerechnet(true, {2021, 3, 0});
        neue.SetStartDate({2020, 1, 15});
        (void)neue.SetKommentar(" mit Rampe;\r\n\"neu\"\t ");
        // One language has just the long name and the other just the short one, so a missing half
        // must not be filled in or drop the other.
        neue.SetFremdspracheBez(english, "Store");
        neue.SetFremdspracheKurzBez(7, "Lgr");
        neue.SetKostCategory(0, 2);
        neue.SetKostCategory(3, metall);
        neue.SetDefaultPrognose(Wertart::Ist, 0);
        neue.SetDefaultPrognose(Wertart::LinearerTrend, 3);
    });
    // Has no name, is settled without a date and starts in a month without a day, so the absent
    // parts have to travel as absent.
    Neu(Quelle(), 110, "", [](TKostStelle& neue) {
        neue.SetAbgerechnet(true, PtDate(0));
        neue.SetStartDate({2020, 2, 0});
        neue.SetKostCategory(0, 1);
    });
    // Differs in case and blanks from the "Jens Müller" of 100, whose name areas 820 and 850
    // carry. Whatever these areas make of the spelling, both units must come to the same members.
    Neu(Quelle(), 120, "Werkstatt", [](TKostStelle& neue) { neue.SetVerantwortlicher("jens  müller"); });
    // The users and the row set here are meant to stay behind: IstAllesDa expects no users and row
    // 0 for cost centre 100 in the target.
    ASSERT_EQ(Im(Quelle(), 100)->SetAllowedUsers({"Karin"}), 0);
    ASSERT_EQ(Im(Quelle(), 100)->SetUmlageZeile(510), 0);

    Bereich(Quelle(), 800, "Technik", {120, 100});
    Bereich(Quelle(), 700, "Betrieb", {800, 110});
    // The first interval takes in 110 but not 100, and the second is a single number. IstAllesDa
    // looks for "105-115" in the stored data.
    Automatisch(810, 1, 0, [](TKostStelle& neue) {
        neue.SetIntervall(true);
        neue.SetIntervalle({{105, 115}, {120, 120}});
    });
    Automatisch(820, 2, 2, [](TKostStelle& neue) { neue.SetVerantwortlicher("Jens Müller"); });
    Automatisch(830, 1, 3, [](TKostStelle& neue) {
        // The place in the list is the category and the numbers within a text are joined by
        // semicolons: values 2 and 1 of category 0, nothing for 1 and 2, value 1 of category 3.
        // The empty texts keep the last one in its place.
        neue.SetAutoRangeMultipleSelection({{"2;1", "", "", "1"}, false});
    });
    Automatisch(840, 7, 1, [](TKostStelle&) {});
    // Carries a responsible person, a selection without values and an interval together, so it
    // shows whether one of them drops another on the way.
    Automatisch(850, 3, 3, [](TKostStelle& neue) {
        neue.SetVerantwortlicher("Jens Müller");
        neue.SetAutoRangeMultipleSelection({{}, true});
        neue.SetIntervall(true); // as well
        neue.SetIntervalle({{100, 109}});
    });
}

// Compares the units in three ways, because equal written texts alone would also hide whatever the
// writer leaves out on both sides. The members show that areas still select the same, and the
// stored data shows the fields themselves.
void Kostenstellen::IstAllesDa() {
    EXPECT_EQ(Geschrieben(kategorienstamm, Ziel()), Geschrieben(kategorienstamm, Quelle()));
    EXPECT_EQ(Geschrieben(stellenstamm, Ziel()), Geschrieben(stellenstamm, Quelle()));
    for (const std::int32_t bereich : {700, 800, 810, 820, 830, 840, 850}) {
        // Two empty lists would pass as equal, so the source must have members first.
        EXPECT_THAT(Unter(Quelle(), bereich), testing::Not(IsEmpty())) << bereich;
        EXPECT_EQ(Unter(Ziel(), bereich), Unter(Quelle(), bereich)) << bereich;
    }
    const auto lager = Im(Ziel(), 100);
    std::set<PtString> nutzer;
    EXPECT_EQ(lager->GetAllowedUsers(nutzer), 0);
    EXPECT_THAT(nutzer, IsEmpty());
    EXPECT_EQ(lager->GetUmlageZeile(), 0);
    EXPECT_FALSE(lager->IsNew());

    // Users and the row differ between the units by intent, so they are named here to keep them
    // out of the comparison.
    const auto [vorher, nachher] =
        Gespeichert(host, "Kostenstelle", "'m_setAllowedUser', 'm_ulUmlageZeile', 'm_odNotiz'");
    // Proves that the interval of 810 is in what is compared, as two empty texts would be equal as
    // well.
    EXPECT_THAT(vorher, Mit("105-115"));
    EXPECT_EQ(vorher, nachher);
}

} // namespace

TEST_F(Kostenstellen, SurviveTheWayIntoAFileAndBack) {
    Alles();
    ASSERT_EQ(Gelesen(kategorienstamm, Ziel(), Geschrieben(kategorienstamm, Quelle())), 0);
    ASSERT_EQ(Gelesen(stellenstamm, Ziel(), Geschrieben(stellenstamm, Quelle())), 0);
    // Reading can return 0 and still log something it left out, so the success of both calls is
    // not enough.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    IstAllesDa();
}

TEST_F(Kostenstellen, AreCopiedWithAllButUsersRights) {
    Alles();
    const auto modell = NeuesModell(host);
    // Goes by way of a model, so that copying is tried both out of a unit and into one. The model
    // must have both kinds before it serves as the source.
    for (const auto* const stamm : {&kategorienstamm, &stellenstamm})
        ASSERT_EQ(Kopiert(*stamm, *modell, Quelle()), 0);
    for (const auto* const stamm : {&kategorienstamm, &stellenstamm})
        ASSERT_EQ(Kopiert(*stamm, Ziel(), *modell), 0);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    IstAllesDa();

    // The target is filled now, and a second copy is refused rather than merged. This comes after
    // the check for an empty log, since the refusals add their texts to it.
    for (const auto* const stamm : {&kategorienstamm, &stellenstamm})
        EXPECT_NE(Kopiert(*stamm, Ziel(), Quelle()), 0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Kopieren der Kategorien nicht möglich, es wurden schon welche angelegt!",
                            "Kopieren der Kostenstellen nicht möglich, es wurden schon welche angelegt!"));
}

// --- files of others

// As people write them, in the code that their editor uses.
TEST_F(Kostenstellen, AreReadFromFilesThatPeopleWrite) {
    // Bytes are used here where other tests hand over text, so that decoding by ReadBlob is tested
    // as well.
    const std::string bytes = ToFile(Stellen(R"(
        <Kostenstelle><Nr>100</Nr><Name>Büro</Name><Startdatum>1.1.2024</Startdatum>
            <Abgerechnet>31.12.2027</Abgerechnet><Vortrag>0</Vortrag><Kategorie1>Süd</Kategorie1>
            <Unbekanntes><Nr>7</Nr></Unbekanntes></Kostenstelle>
        <Kostenstelle><Nr>110</Nr><Name/><Abgerechnet>3.2021</Abgerechnet><Vortrag/></Kostenstelle>
        <Kostenstelle><Nr>120</Nr><Name/><Abgerechnet/><Kategorie1/></Kostenstelle>
        <AutoBereich><Nr>800</Nr><Name/><Typ>Alle abg. Kostenträger</Typ></AutoBereich>
        <AutoBereich><Nr>810</Nr><Name/><Typ>Alle guten</Typ></AutoBereich>
        <AutoBereich><Nr>820</Nr><Name/><BereichAutoFilterIndex>3</BereichAutoFilterIndex>
            <Mehrfachselektion><Kategorie1>West; Süd</Kategorie1></Mehrfachselektion></AutoBereich>
        <Bereich><Nr>900</Nr><Name>Werk</Name><UnterKostenstelle>910</UnterKostenstelle>
            <UnterKostenstelle>110</UnterKostenstelle><UnterKostenstelle>4711</UnterKostenstelle></Bereich>
        <Bereich><Nr>910</Nr><Name>Halle</Name><UnterKostenstelle>100</UnterKostenstelle>
            <UnterKostenstelle>900</UnterKostenstelle></Bereich>)"));
    QZXMLTree datei;
    ASSERT_EQ(datei.ReadBlob({bytes.data(), bytes.size()}), 0);
    // The tree is parsed already, so lies is called on its root directly, within a run that ImLauf
    // provides.
    ASSERT_EQ(ImLauf(stellenstamm, Ziel(),
                     [&](models::Stammlauf& lauf) { return stellenstamm.lies(lauf, *datei.GetRootItem()); }),
              0);
    const auto stand = [&](std::int32_t nummer) {
        PtDate ab(0);
        // The pair's constructor takes ab by reference and copies it after GetAbgerechnet has
        // filled it, so the order in which the two arguments are evaluated does not matter.
        return std::pair(Im(Ziel(), nummer)->GetAbgerechnet(ab), ab);
    };
    EXPECT_EQ(Im(Ziel(), 100)->GetBezeichnung(-1), "Büro");
    EXPECT_EQ(Im(Ziel(), 100)->GetStartDate(), PtDate(2024, 1, 1));
    // The day is dropped: 31.12.2027 becomes month 12 with day 0, and "3.2021" ends in the same
    // form. An empty element means not settled.
    EXPECT_EQ(stand(100), std::pair(true, PtDate(2027, 12, 0)));
    EXPECT_EQ(stand(110), std::pair(true, PtDate(2021, 3, 0)));
    EXPECT_EQ(stand(120), std::pair(false, PtDate(0)));
    EXPECT_FALSE(Im(Ziel(), 100)->IsVortrag());
    // An empty Vortrag element counts as yes, and only the written 0 for cost centre 100 as no.
    EXPECT_TRUE(Im(Ziel(), 110)->IsVortrag());
    // The file gives the value by name and no categories were read before, so reading the cost
    // centre has to provide "Süd" as well.
    EXPECT_EQ(WertOf(Ziel(), 100, 0), "Süd");
    // The type of 800 picks the settled ones, so 120 is missing. The unknown type of 810 leads to
    // all three. For 820, "West; Süd" is split into two values, of which 100 has the second.
    EXPECT_THAT(Unter(Ziel(), 800), ElementsAre(100, 110));
    EXPECT_THAT(Unter(Ziel(), 810), ElementsAre(100, 110, 120));
    EXPECT_THAT(Unter(Ziel(), 820), ElementsAre(100));
    // 900 names 910 before the file has introduced it, so members can be joined only once the
    // areas are there. 910 then brings 100 into 900, while 4711 is unknown and drops out.
    EXPECT_THAT(Unter(Ziel(), 900), ElementsAre(100, 110));
    // 900 holds 910 already, so taking 900 into 910 would close a circle. Both omissions are
    // logged although the reading succeeds.
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Für den Bereich 900, Werk wurde das untergeordnete Element 4711 nicht gefunden. "
                    "Bitte prüfen und ggf. manuell zuordnen.",
                    "Für den Bereich 910, Halle wurde das untergeordnete Element 900 nicht zugeordnet, "
                    "weil es den Bereich selbst enthält. Bitte prüfen und ggf. manuell zuordnen."));
}

TEST_F(Kostenstellen, AreAllRefusedWhereSomethingCannotBeRead) {
    // The first number has a letter O among its digits, the second is the smallest with ten
    // digits, and there is no month 13. A missing Name is refused though an empty one is fine. An
    // unknown element is an error as an entry of its own, but not within a cost centre.
    const std::pair<const char*, const char*> faelle[] = {
        {"<Kostenstelle><Nr>1O0</Nr><Name/></Kostenstelle>", "\"1O0\" ist als Nr"},
        {"<Kostenstelle><Nr>1000000000</Nr><Name/></Kostenstelle>", "\"1000000000\" ist als Nr"},
        {"<Kostenstelle><Nr>100</Nr></Kostenstelle>", "Name fehlt"},
        {"<Kostenträger><Nr>100</Nr><Name/></Kostenträger>", "\"Kostenträger\""},
        {"<Kostenstelle><Nr>100</Nr><Name/><Abgerechnet>bald</Abgerechnet></Kostenstelle>", "bald"},
        {"<Kostenstelle><Nr>100</Nr><Name/><Startdatum>31.13.2024</Startdatum></Kostenstelle>", "31.13.2024"},
        {"<Bereich><Nr>100</Nr><Name/><UnterKostenstelle>1-2</UnterKostenstelle></Bereich>", "1-2"},
        {"<AutoBereich><Nr>100</Nr><Name/><Intervalle><Intervall><Von>1</Von></Intervall></Intervalle>"
         "</AutoBereich>",
         "Bis fehlt"},
    };
    for (const auto& [text, grund] : faelle) {
        // A good cost centre stands before the bad entry, so an empty target afterwards shows that
        // what was already read is taken back. It also lets the next case start from nothing.
        const PtString datei = Stellen("<Kostenstelle><Nr>10</Nr><Name/></Kostenstelle>" + PtString(text));
        EXPECT_NE(Gelesen(stellenstamm, Ziel(), datei), 0) << text;
        EXPECT_THAT(host.log.Texts(), Contains(Mit(grund))) << text;
        // The general advice is the last text, so the specific reason has to be looked for among
        // those before it.
        EXPECT_THAT(host.log.Texts().back(), Mit("Bitte prüfen Sie die Importdatei."));
        EXPECT_THAT(Ziel().GetStellenVerwaltung()->Alle(), IsEmpty()) << text;
    }
}

TEST_F(Kostenstellen, ThatAreThereStayAsTheyAre) {
    for (const std::uint32_t nummer : {100, 110}) Neu(Ziel(), nummer);
    Bereich(Ziel(), 900, "Werk", {100, 110});
    // 400 and 410 are new and the reading succeeds, but area 900 is there already. Taking the
    // file's members as well would give it four, so neither they nor the name "Firma" may get in.
    ASSERT_EQ(Gelesen(stellenstamm, Ziel(), Stellen(R"(
        <Kostenstelle><Nr>400</Nr><Name/></Kostenstelle><Kostenstelle><Nr>410</Nr><Name/></Kostenstelle>
        <Bereich><Nr>900</Nr><Name>Firma</Name><UnterKostenstelle>400</UnterKostenstelle>
            <UnterKostenstelle>410</UnterKostenstelle></Bereich>)")),
              0);
    EXPECT_EQ(Im(Ziel(), 900)->GetBezeichnung(-1), "Werk");
    EXPECT_THAT(Unter(Ziel(), 900), ElementsAre(100, 110));
    EXPECT_THAT(host.log.Texts(), ElementsAre(Mit("Die Kostenstelle: 900 konnte nicht importiert werden.")));
}

// A condition on a value that is gone must not go with it.
TEST_F(Kostenstellen, OfAnAreaAreNotMoreThanBefore) {
    const std::uint32_t nord = Wert(Quelle(), 0, "Nord"), metall = Wert(Quelle(), 1, "Metall");
    Neu(Quelle(), 100, "", [&](TKostStelle& neue) { neue.SetKostCategory(0, nord); });
    // Both values must apply, and cost centre 100 has just "Nord".
    Automatisch(900, 1, 3, [&](TKostStelle& neue) {
        neue.SetAutoRangeMultipleSelection({{PtString(nord), PtString(metall)}, false});
    });
    // The area still asks for the deleted value. If that condition were dropped, "Nord" alone
    // would remain and 100 would suddenly belong to the area.
    ASSERT_EQ(Quelle().GetKostCategoriesMgmt()->GetKostCategories(1)->DeleteKostCategories(), 0);
    EXPECT_THAT(Unter(Quelle(), 900), IsEmpty());
    ASSERT_EQ(Gelesen(kategorienstamm, Ziel(), Geschrieben(kategorienstamm, Quelle())), 0);
    ASSERT_EQ(Gelesen(stellenstamm, Ziel(), Geschrieben(stellenstamm, Quelle())), 0);
    EXPECT_THAT(Unter(Ziel(), 900), IsEmpty());
    const auto modell = NeuesModell(host);
    // No categories are copied first, so the area must also stay empty in a model that was given
    // none.
    ASSERT_EQ(Kopiert(stellenstamm, *modell, Quelle()), 0);
    EXPECT_THAT(Unter(*modell, 900), IsEmpty());
}

// Nobody takes a file for complete in which an area has lost what it selects by.
TEST_F(Kostenstellen, WithADamagedSelectionAreNotWritten) {
    Automatisch(900, 1, 3, [&](TKostStelle& neue) { neue.SetAutoRangeMultipleSelection({{"1"}, false}); });
    Ref<Notiz> notiz;
    ASSERT_EQ(Im(Quelle(), 900)->GetKostenstelle()->m_odNotiz.Get(notiz.Out()), 0);
    // Cuts the text off within a tag, in the object that the cost centre itself holds, so that no
    // setter can turn it down.
    notiz->m_strText = "<Sett";
    models::Stammlauf lauf(Quelle());
    QZXMLItem item;
    // Called directly to get its status, since Geschrieben hands back the text.
    EXPECT_NE(stellenstamm.schreibe(lauf, item), 0);
    EXPECT_NE(Kopiert(stellenstamm, Ziel(), Quelle()), 0);
    EXPECT_THAT(Ziel().GetStellenVerwaltung()->Alle(), IsEmpty());
}

// --- models

TEST_F(Kostenstellen, CarryForwardWhatTheyHaveOnceTheirModelDoes) {
    // Two years are needed, as what is booked in the first is carried forward into the second.
    for (const std::int32_t jahr : {2023, 2024})
        ASSERT_EQ(host.Project().CreateWj({jahr, 1, 1}, {jahr, 12, 31}, nullptr, 0, false, false), 0);
    Neu(Quelle(), 100, "", [](TKostStelle& modell) { modell.SetVortrag(true); });
    Neu(Ziel(), 100);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(Ziel().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 10, TKostZeile::Kostenart), 0);
    const std::vector<Ref<TKostWJ>> jahre = Ziel().AlleWJ();
    Wertelauf lauf(*jahre[0]);
    // Books on row 10 in the first year, so that cost centre 100 has something to carry forward.
    ASSERT_EQ(lauf.Werte(100)->SetVal(10, 1, 0, 7, false, DestBuchung), 0);
    ASSERT_EQ(lauf.Commit(), 0);
    // The first update runs while 100 does not carry forward. The two checks after it make sure
    // that a later change comes from the comparison with the model.
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    ASSERT_TRUE(jahre[0]->IsVortragUpToDate());
    ASSERT_FALSE(jahre[1]->IsVortragPerKSt(100));
    EXPECT_EQ(Abgeglichen(stellenstamm, Ziel(), Quelle(), Abgleich::Stellenwerte), 0);
    // The years were up to date, so taking over the flag must also make this update work on them
    // again. Otherwise the second year would stay as it was.
    ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    EXPECT_TRUE(jahre[1]->IsVortragPerKSt(100));
}

TEST_F(Kostenstellen, TellWhereTheyDifferFromTheirModel) {
    Neu(Quelle(), 100, "Lager", [](TKostStelle& modell) {
        modell.SetKurzBez("Lg");
        modell.SetVerantwortlicher("Anna");
        (void)modell.SetKommentar("neu");
        modell.SetAbgerechnet(true, {2024, 3, 0});
        modell.SetStartDate({2020, 1, 1});
        modell.SetVortrag(true);
        modell.SetLeitKst(200);
    });
    Neu(Ziel(), 100, "Halle", [](TKostStelle& eigene) { (void)eigene.SetKommentar("alt"); });
    // A note of "-" counts as none: the unit's 110 has no note, and no difference is expected.
    Neu(Quelle(), 110, "", [](TKostStelle& modell) { (void)modell.SetKommentar("-"); });
    Neu(Ziel(), 110);
    Neu(Quelle(), 120, "Werk", [](TKostStelle& modell) { modell.SetBereich(true); });
    Neu(Ziel(), 120, "Werk");
    // The kind of a cost centre is not changed by these flags, so this text comes back in each
    // run.
    const PtString art =
        "Die Kostenstelle 120 Werk ist im Kostkreis eine Kostenstelle und im Modell ein Bereich.";
    // The two blanks after 100 are no slip: the unit's own short name, which is empty, stands
    // between them. The person below is empty in the same way.
    const std::vector<PtString> namen{
        "Die Bezeichnung von Kostenstelle 100 Halle unterscheidet sich von der des Modells: Lager.",
        "Die Kurzbezeichnung von Kostenstelle 100  unterscheidet sich von der des Modells: Lg."};
    const std::vector<PtString> werte{
        "Der Verantwortliche von Kostenstelle 100 Lager:  unterscheidet sich von dem des Modells: Anna.",
        "Die Notiz von Kostenstelle 100 Lager: alt unterscheidet sich von der des Modells: neu.",
        "Das Abgerechnet-Kennzeichen von Kostenstelle 100 Lager unterscheidet sich von dem des Modells.",
        "Das Startdatum von Kostenstelle 100 Lager unterscheidet sich von dem des Modells.",
        "Das Vortragskennzeichen von Kostenstelle 100 Lager unterscheidet sich von dem des Modells.",
        "Die Leitkostenstelle von Kostenstelle 100 Lager unterscheidet sich von der des Modells."};
    // Returns just the texts of this run, by skipping as many as the log had before it.
    const auto fehler = [&](std::uint32_t flags) {
        const std::ptrdiff_t vorher = std::ssize(host.log.Texts());
        EXPECT_EQ(Abgeglichen(stellenstamm, Ziel(), Quelle(), flags), 0);
        const std::vector<PtString> alle = host.log.Texts();
        return std::vector(alle.begin() + vorher, alle.end());
    };
    // Two names, six values and the kind make nine. They are only counted, because the texts on
    // values say "Lager" once the name has been taken over, and here it is still "Halle".
    EXPECT_EQ(fehler(0).size(), 9u);
    EXPECT_EQ(Im(Ziel(), 100)->GetBezeichnung(-1), "Halle") << "only checked";
    const auto mit = [&](std::vector<PtString> texte) {
        texte.push_back(art);
        return texte;
    };
    std::vector<PtString> alle = namen;
    alle.insert(alle.end(), werte.begin(), werte.end());
    // Names are reported and taken over, values just reported. The next run therefore lacks the
    // names but reports the values once more while taking them over, and the last one has just the
    // kind left. The order of these runs matters.
    EXPECT_EQ(fehler(Abgleich::Stellennamen), mit(alle));
    EXPECT_EQ(fehler(Abgleich::Stellenwerte), mit(werte));
    EXPECT_THAT(fehler(0), ElementsAre(art));
}

// "Süd" has another number there, and the unit lacks "West".
TEST_F(Kostenstellen, ThatTheUnitLacksAreMade) {
    Titel(Quelle(), 0, "Region", true);
    const std::uint32_t sued = Wert(Quelle(), 0, "Süd"), west = Wert(Quelle(), 0, "West");
    Titel(Ziel(), 0, "Region", true);
    // "Werkstatt" comes first, so "Süd" is second here and first in the source.
    for (const char* const name : {"Werkstatt", "Süd"}) Wert(Ziel(), 0, name);
    Neu(Quelle(), 100, "Lager", [&](TKostStelle& modell) { modell.SetKostCategory(0, sued); });
    Neu(Quelle(), 110, "Büro", [&](TKostStelle& modell) { modell.SetKostCategory(0, west); });
    Bereich(Quelle(), 800, "Technik", {110, 100});
    Automatisch(810, 1, 3, [&](TKostStelle& neue) {
        neue.SetAutoRangeMultipleSelection({{PtString(sued)}, false});
    });
    // The model does not have 120, which is no difference to report: it is the unit that is
    // measured by the model.
    Neu(Ziel(), 120);
    const auto fehler = [&](std::uint32_t flags) {
        const std::ptrdiff_t vorher = std::ssize(host.log.Texts());
        for (const auto* const stamm : {&kategorienstamm, &stellenstamm})
            EXPECT_EQ(Abgeglichen(*stamm, Ziel(), Quelle(), flags), 0);
        const std::vector<PtString> alle = host.log.Texts();
        return std::vector(alle.begin() + vorher, alle.end());
    };
    const PtString keinWest = "Die Ausprägung West der Kategorie Region existiert nicht im Kostkreis.";
    const PtString keinLager = "Die Kostenstelle 100 Lager existiert nicht im Kostkreis.";
    const PtString keinBuero = "Die Kostenstelle 110 Büro existiert nicht im Kostkreis.";
    const PtString keineTechnik = "Der Bereich 800 Technik existiert nicht im Kostkreis.";
    const PtString keineAuswahl = "Der Bereich 810 Automatik existiert nicht im Kostkreis.";
    EXPECT_THAT(fehler(0), ElementsAre(keinWest, keinLager, keinBuero, keineTechnik, keineAuswahl));
    EXPECT_EQ(Ziel().GetStellenVerwaltung()->GetNum(), 1);
    // Just areas and values are made. "West" becomes value 3 after "Werkstatt" and "Süd". The
    // members of 800 are still missing and are named in the order in which the model's area was
    // given them.
    EXPECT_THAT(fehler(Abgleich::FehlendeBereiche),
                ElementsAre(keinWest, "Die Kategorie 3 wurde angelegt.", keinLager, keinBuero, keineTechnik,
                            "Der Bereich 800 wurde angelegt.", keineAuswahl,
                            "Der Bereich 810 wurde angelegt.",
                            Mit("das untergeordnete Element 110, Büro nicht gefunden."),
                            Mit("das untergeordnete Element 100, Lager nicht gefunden.")));
    // "West" and both areas are there since the last run, so only the two cost centres are left to
    // report and make.
    EXPECT_THAT(fehler(Abgleich::FehlendeStellen),
                ElementsAre(keinLager, "Die Kostenstelle 100 wurde angelegt.", keinBuero,
                            "Die Kostenstelle 110 wurde angelegt."));
    // Values are matched by name, not number. The selection of 810 was translated in the same way
    // and therefore finds 100 as soon as it exists.
    EXPECT_EQ(WertOf(Ziel(), 100, 0), "Süd");
    EXPECT_EQ(WertOf(Ziel(), 110, 0), "West");
    EXPECT_THAT(Unter(Ziel(), 810), ElementsAre(100));
}

TEST_F(Kostenstellen, ThatAnAreaThenHoldsTwiceAreNamed) {
    for (TKostKreis* const kreis : {&Quelle(), &Ziel()}) {
        Neu(*kreis, 100);
        Neu(*kreis, 110);
        Bereich(*kreis, 800, "Technik", {100});
    }
    Bereich(Ziel(), 700, "", {110});
    // 900 holds 100 directly and again through 800, so once 900 is made the conflict is reported
    // for 800. Area 700, with 110 alone, must not be named.
    Bereich(Quelle(), 900, "Werk", {800, 100});
    EXPECT_EQ(Abgeglichen(stellenstamm, Ziel(), Quelle(), Abgleich::FehlendeBereiche), 0);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre(Mit("existiert nicht"), "Der Bereich 900 wurde angelegt.",
                    "Für den Bereich 800, Technik ist ein Bereichskonflikt aufgetreten. Bitte prüfen."));
}

// A responsible person sees his cost centres.
TEST_F(Kostenstellen, TravelOnlyWithWhoSeesAllOfThem) {
    Neu(Quelle(), 100, "Lager");
    // Written before Berta logs in, so that reading can be tried later with a file that is good in
    // itself.
    const PtString datei = Geschrieben(stellenstamm, Quelle());
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    models::Stammlauf lauf(Quelle());
    QZXMLItem item;
    EXPECT_EQ(stellenstamm.schreibe(lauf, item), Status::Failed);
    // The refusal comes before anything is written, so no partial list can pass for a whole one.
    EXPECT_EQ(item.Count(), 0);
    EXPECT_EQ(Gelesen(stellenstamm, Ziel(), datei), Status::Failed);
    EXPECT_EQ(Kopiert(stellenstamm, Ziel(), Quelle()), Status::Failed);
    EXPECT_EQ(Abgeglichen(stellenstamm, Ziel(), Quelle(), 0), Status::Failed);
    EXPECT_THAT(Ziel().GetStellenVerwaltung()->Alle(), IsEmpty());
    EXPECT_THAT(host.log.Texts(), testing::Each(Mit("Sie dürfen nicht alle sehen.")));
}

// --- categories

TEST_F(Kostenstellen, HaveCategoriesFromFilesThatPeopleWrite) {
    const auto datei = [](const char* text) {
        return PtString("<Kategorienstamm>") + text + "</Kategorienstamm>";
    };
    ASSERT_EQ(Gelesen(kategorienstamm, Ziel(), datei(R"(
        <Gruppe><Index>1</Index><Anzeige>1</Anzeige><Kategorie><Name>Nord</Name><Nr>7</Nr></Kategorie>
            <Kategorie><Name>Süd</Name></Kategorie><Kategorie><Name>Ost</Name><Nr>7</Nr></Kategorie></Gruppe>
        <Gruppe><Index>2</Index><Bezeichnung>Sparte</Bezeichnung><Anzeige>true</Anzeige></Gruppe>
        <Gruppe><Index>12</Index><Bezeichnung>Farbe</Bezeichnung></Gruppe>)")),
              0);
    const TKostCategoriesMgmt& kategorien = *Ziel().GetKostCategoriesMgmt();
    // Index counts from 0 and the default title from 1, so index 1 is "Kategorie 2". In files of
    // cost centres the element Kategorie1 means category 0.
    EXPECT_EQ(kategorien.GetTitle(1), "Kategorie 2");
    EXPECT_TRUE(kategorien.IsVisible(1));
    // "Nord" keeps its 7, "Süd" has no number and gets 8, and "Ost" asks for the 7 already taken
    // and gets 9.
    EXPECT_EQ(kategorien.ConvertStoreStringToGuiString(1, "7;8;9"), "Nord; Süd; Ost");
    EXPECT_EQ(kategorien.GetTitle(2), "Sparte");
    // The text "true" does not make a category visible, whereas the 1 given for the other one
    // does.
    EXPECT_FALSE(kategorien.IsVisible(2));
    EXPECT_EQ(kategorien.GetVisibleCount(), 1);

    // What is there gets no second one, and no other meaning.
    ASSERT_EQ(Gelesen(kategorienstamm, Ziel(), datei(R"(
        <Gruppe><Index>1</Index><Kategorie><Name>West</Name></Kategorie><Kategorie><Name>Ost</Name></Kategorie>
        </Gruppe>)")),
              0);
    // "Ost" is found by its name and not added again, so "West" gets 10 and the number 11 yields
    // nothing.
    EXPECT_EQ(kategorien.ConvertStoreStringToGuiString(1, "7;8;9;10;11"), "Nord; Süd; Ost; West");
    // A file without a title is accepted, but one with a different title is refused, and "Alpha"
    // is not added. The four values counted at the end show it.
    EXPECT_NE(
        Gelesen(kategorienstamm, Ziel(), datei(R"(<Gruppe><Index>1</Index><Bezeichnung>Marke</Bezeichnung>
        <Kategorie><Name>Alpha</Name></Kategorie></Gruppe>)")),
        0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Kategorie 2 ist hier \"Kategorie 2\" und in der Datei \"Marke\"."));
    EXPECT_EQ(kategorien.GetKostCategories(1)->GetNum(), 4);
}

TEST_F(Kostenstellen, HaveTheTitlesOfCategoriesThatTheModelUses) {
    Titel(Quelle(), 0, "Region", true);
    Wert(Quelle(), 0, "Nord");
    Titel(Ziel(), 0, "Gebiet", true);
    Wert(Ziel(), 0, "Nord");
    Titel(Ziel(), 5, "Farbe", true);
    const PtString anders =
        "Die Bezeichnung der Kategorie Gebiet unterscheidet sich von der des Modells: Region.";
    // Neither flag allows the title to change, so both runs just report it.
    for (const std::uint32_t flags : {std::uint32_t{0}, std::uint32_t{Abgleich::Zeilennamen}}) {
        EXPECT_EQ(Abgeglichen(kategorienstamm, Ziel(), Quelle(), flags), 0);
        EXPECT_EQ(Ziel().GetKostCategoriesMgmt()->GetTitle(0), "Gebiet");
    }
    // The first run reports the title and takes it over, so the second has nothing to say. With
    // the two before, that makes three texts.
    EXPECT_EQ(Abgeglichen(kategorienstamm, Ziel(), Quelle(), Abgleich::Stellennamen), 0);
    EXPECT_EQ(Abgeglichen(kategorienstamm, Ziel(), Quelle(), Abgleich::Stellennamen), 0);
    EXPECT_THAT(host.log.Texts(), ElementsAre(anders, anders, anders));
    // Shows that the new title was stored and not just held in memory, and that "Farbe", for which
    // the test gives the model no title, stays.
    host.Restart();
    EXPECT_EQ(Ziel().GetKostCategoriesMgmt()->GetTitle(0), "Region");
    EXPECT_EQ(Ziel().GetKostCategoriesMgmt()->GetTitle(5), "Farbe");
}

// What "Metall" says about a cost centre must not become its region.
TEST_F(Kostenstellen, KeepTheMeaningOfTheirOwnCategories) {
    Titel(Quelle(), 0, "Region", true);
    const std::uint32_t nord = Wert(Quelle(), 0, "Nord");
    Titel(Ziel(), 0, "Sparte", true);
    const std::uint32_t metall = Wert(Ziel(), 0, "Metall");
    Neu(Ziel(), 100, "Lager", [&](TKostStelle& neue) { neue.SetKostCategory(0, metall); });
    Neu(Quelle(), 110, "Büro", [&](TKostStelle& modell) { modell.SetKostCategory(0, nord); });
    Automatisch(810, 1, 3, [&](TKostStelle& neue) {
        neue.SetAutoRangeMultipleSelection({{PtString(nord)}, false});
    });
    // In the test before this one the unit's value "Nord" was also in the model, and the title
    // could change. Here "Metall" is not, so the title stays and "Nord" is not added beneath it.
    for (const auto* const stamm : {&kategorienstamm, &stellenstamm})
        EXPECT_EQ(Abgeglichen(*stamm, Ziel(), Quelle(), Abgleich::Stellen), 0);
    EXPECT_EQ(Ziel().GetKostCategoriesMgmt()->GetTitle(0), "Sparte");
    EXPECT_EQ(Ziel().GetKostCategoriesMgmt()->GetKostCategories(0)->GetNum(), 1);
    EXPECT_EQ(WertOf(Ziel(), 100, 0), "Metall");
    // The cost centre is made without its region. The area is left out altogether, as without its
    // condition it would select others than the model's does.
    EXPECT_EQ(WertOf(Ziel(), 110, 0), "");
    EXPECT_TRUE(Ziel().GetStellenVerwaltung()->IsFreeNr(810));
    EXPECT_THAT(
        host.log.Texts(),
        testing::IsSupersetOf({Mit("nicht alle ihre Ausprägungen: Metall."),
                               Mit("Der Bereich 810 wurde nicht angelegt, denn die Kategorie Region")}));
}
