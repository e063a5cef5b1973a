// A unit that begins to take its master data from a model of the accounting firm, and ends it.
#include "modell.h"

#include "costcentres/kostcategories.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/layoutschema.h"
#include "reportdefs/spaltenschema.h"
#include "rows/kontenbereiche.h"
#include "rows/kosttabelle.h"
#include "values/jahr.h"

using testing::ElementsAre;

namespace {

// Gives each test a host with two independent sets of master data to tell apart: Fuelle writes the
// same kinds of objects into a unit or a model, and the name, the factor and the list of cost
// centres decide how they differ.
class Modell : public Jahr {
protected:
    // Everything that a unit can take from a model, called by its name.
    void Fuelle(TBasisKostKreis& kreis, const PtString& name, double faktor,
                std::initializer_list<std::int32_t> stellen) {
        Ref<TKostZeile> art, kennzahl;
        ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(art.Out(), 400, TKostZeile::Kostenart), 0);
        ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(kennzahl.Out(), 900, TKostZeile::Ergebnis), 0);
        Aendere(art, [&](TKostZeile& neu) { neu.SetBezeichnung(name); });
        Aendere(kennzahl.As<TKostKennZahl>(), [&](TKostKennZahl& neu) {
            // The formula multiplies row 400 by a constant, so row 900 shows which set of master
            // data is in force: 100 in row 400 gives 200 with factor 2 and 300 with factor 3.
            const PtString term = "<Term><Operation>Wert</Operation><Definition><Typ>";
            const PtString formel = "<Formeldefinition><Formel><Term><Operation>Multiplikation</Operation>"
                                    "<Operanden>" +
                                    term + "Zeile</Typ><Zeile>400</Zeile></Definition></Term>" + term +
                                    "Konstante</Typ><Konstante>" + ConvertFTOA(faktor) +
                                    "</Konstante></Definition></Term></Operanden></Term></Formel>"
                                    "</Formeldefinition>";
            EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(formel)), 0);
        });
        for (const std::int32_t nummer : stellen) {
            Ref<TKostStelle> stelle;
            ASSERT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer), 0);
            Aendere(stelle, [&](TKostStelle& neu) { neu.SetBezeichnung(name + " " + nummer); });
        }
        Ref<TKostCategory> wert;
        ASSERT_EQ(kreis.GetKostCategoriesMgmt()->GetKostCategories(0)->AddNew(wert.Out(), name), 0);
        Ref<TKostSpaltenSchema> spalten;
        // The number of the schema is the number of cost centres, 1 for the unit's own data and 2
        // for the model. That alone makes the two schemas distinguishable.
        ASSERT_EQ(TKostSpaltenSchemen(kreis).CreateSpaltenSchema(stellen.size(), spalten.Out()), 0);
        Ref<TKostKategorie> kategorie;
        ASSERT_EQ(TKostBerichtsKategorien(kreis).CreateBerichtsKategorie(kategorie.Out(), name), 0);
        Ref<TKontenbereich> konten;
        // The range ends at 4000 plus the factor. With 2 it stops at 4002, with 3 it takes in
        // 4003, which is why gezeigt asks for account 4003.
        ASSERT_EQ(TKontenbereiche(kreis).CreateKontenbereich(400, 0, 4000, 4000 + faktor, konten.Out()), 0);
    }
};

} // namespace

TEST_F(Modell, IsFollowedAtOnceInAllThatTheUnitShows) {
    TKostKreis& kreis = host.Kreis();
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Fuelle(kreis, "Eigen", 2, {10});
    Fuelle(*modell, "Modell", 3, {10, 20});
    // The value belongs to the unit and not to its master data, so it stays through the switch to
    // the model and back.
    Setze(10, 400, {100});

    // The host goes on with lists that it opened before.
    TKostTabelle zeilen(kreis, TKostTabelle::Kostenarten);
    TKostStellen stellen(kreis, TKostStellen::AlleArten, PtDate(0));
    // Filled once, before the switch. The lists aren't filtered again later and have to follow the
    // change by themselves.
    ASSERT_EQ(zeilen.Filter(TKostTabelle::AlleArten) | stellen.Filter(TKostStellen::AlleArten), 0);
    TKostSpaltenSchemen schemen(kreis);
    TKostBerichtsKategorien berichte(kreis);
    TKontenbereiche konten(kreis);
    TKostCategories& kategorien = *kreis.GetKostCategoriesMgmt()->GetKostCategories(0);
    // Collects one text from each kind of master data, in the order in which the matchers below
    // name them. It reads the lists opened above, never fresh ones.
    const auto gezeigt = [&] {
        std::vector<PtString> texte;
        for (const Ref<TKostZeile>& zeile : Walk<TKostZeile>(zeilen))
            texte.push_back(zeile->GetBezeichnung(-1));
        for (const Ref<TKostStelle>& stelle : Walk<TKostStelle>(stellen))
            texte.push_back(stelle->GetBezeichnung(-1));
        texte.push_back(kategorien.Werte().front()->GetBezeichnung());
        texte.push_back("Schema " + PtString(schemen.Alle().front()->m_lNr));
        for (const Ref<TKostKategorie>& kategorie : Walk<TKostKategorie>(berichte))
            texte.push_back(kategorie->GetBezeichnung());
        std::uint32_t zeile = 0;
        texte.push_back(PtString("Konto 4003: ") +
                        std::int32_t{konten.GetZeilenNummer(zeile, 4003, 0, 0, -1, 0)});
        return texte;
    };
    const auto eigenes = ElementsAre("Eigen", "Eigen 10", "Eigen", "Schema 1", "Eigen", "Konto 4003: -1");
    EXPECT_THAT(gezeigt(), eigenes);
    EXPECT_EQ(Frage(900, Gesamt), (Ergebnis{0, {200}}));
    Ref<TKostStelle> eigene;
    ASSERT_EQ(kreis.GetStelle(eigene.Out(), 10), 0);

    // The record names the model, and SetGlobalStamm then says which master data come from it. The
    // number has to be there first, as the second step needs a model to turn to.
    kreis.GetRecord()->m_ulModell = 7;
    kreis.SetGlobalStamm(AlleStammdaten);
    EXPECT_THAT(gezeigt(), ElementsAre("Modell", "Modell 10", "Modell 20", "Modell", "Schema 2", "Modell",
                                       "Konto 4003: 0"));
    // The 100 at cost centre 10 is the same as before, but the formula is now the model's: 100 *
    // 3.
    EXPECT_EQ(Frage(900, Gesamt), (Ergebnis{0, {300}}));
    // Cost centre 20 exists in the model only. The total becomes (100 + 1000) * 3 = 3300.
    Setze(20, 400, {1000});
    EXPECT_EQ(Frage(900, Gesamt), (Ergebnis{0, {3300}}));

    kreis.SetLocalStamm(AlleStammdaten);
    EXPECT_THAT(gezeigt(), eigenes);
    // Back to 100 * 2. The 1000 entered at cost centre 20 no longer counts, because the unit's own
    // data has no such cost centre.
    EXPECT_EQ(Frage(900, Gesamt), (Ergebnis{0, {200}}));
    Ref<TKostStelle> wieder;
    ASSERT_EQ(kreis.GetStelle(wieder.Out(), 10), 0);
    // Compares the objects themselves. Whoever kept a reference from before the switch must find
    // the same object again, or two copies of one cost centre could drift apart.
    EXPECT_EQ(wieder, eigene) << "one object stands for each";
}

TEST_F(Modell, TakesNothingNewWhileItIsMissing) {
    TKostKreis& kreis = host.Kreis();
    // Points at a model that doesn't exist yet; NeuesModell makes it further down. Until then
    // creation has to fail rather than fall back on the unit's own data.
    kreis.GetRecord()->m_ulModell = 7;
    kreis.SetGlobalStamm(AlleStammdaten);
    Ref<TKostZeile> zeile;
    EXPECT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 400, TKostZeile::Kostenart),
              Status::Failed);
    Ref<TKostCategory> wert;
    EXPECT_EQ(kreis.GetKostCategoriesMgmt()->GetKostCategories(0)->AddNew(wert.Out()), Status::Failed);

    const Ref<TModellKostKreis> modell = NeuesModell(host);
    EXPECT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 400, TKostZeile::Kostenart), 0);
    // The row was created through the unit but is found in the model, which shows where new master
    // data go.
    EXPECT_EQ(modell->GetZeilenVerwaltung()->Alle().size(), 1u);
}

TEST_F(Modell, LosesAPlanAlternativeTogetherWithTheClient) {
    TKostKreis& kreis = host.Kreis();
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Folge(kreis, *modell);
    // The row comes from the model and lies in the firm's database, while the values entered below
    // lie with the client. The alternative has therefore left traces in two databases.
    const Ref<TKostArt> art = Zeile(400, TKostZeile::Kostenart);
    Stelle(10);
    ASSERT_EQ(host.Project().CreateSimulation(Alternativplan(), 1), 0);
    const double monate[12] = {70};
    Aendere(art, [&](TKostArt& neu) { neu.SetLiquidKey(30, monate, 0, 1); });
    Setze(10, 400, {100}, Wertindex::OfAlternative(1));
    const auto geplant = [&] { return Frage(400, 10, Wertart::Plan, PeriodeWert::Monat, 1).monate; };

    // Plays the other workstation by locking the row's record directly in the firm's database
    // file.
    std::unique_ptr<LockFile> andererPlatz;
    ASSERT_EQ(LockFile::Open(host.Kanzlei().File().Native(), andererPlatz), 0);
    ASSERT_EQ(andererPlatz->Lock(art->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(host.Project().DeleteSimulation(1), Status::Locked);
    // Nothing is half deleted: with the model's row locked, the client's planned values must stay
    // too, or the row would keep a key for an alternative that no longer has values.
    EXPECT_EQ(geplant(), Monate({100}));
    EXPECT_TRUE(art->HasLiquidKey(1));

    ASSERT_EQ(andererPlatz->UnLock(art->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(host.Project().DeleteSimulation(1), 0);
    EXPECT_EQ(geplant(), Monate());
    EXPECT_FALSE(art->HasLiquidKey(1));
}
