// Who uses the number of a row or a cost centre: what the rest of the system would miss without it.
#include "project/verwendungen.h"

#include "analyses/balancedscorecards.h"
#include "analyses/saisonkurve.h"
#include "geflecht.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "modell.h"
#include "planning/investitionsplan.h"
#include "planning/planschluessel.h"
#include "postings/verteilung.h"
#include "reportdefs/layoutschema.h"
#include "rows/kontenbereiche.h"
#include "rows/kostkstzuschlaege.h"

namespace {

using testing::IsEmpty;
using testing::UnorderedElementsAre;

// Fills a unit through the helpers of Geflecht and compares the complete answer of GetVerwendungen
// as short texts. The matchers ignore the order but not the number, so a use that is told twice or
// too many fails the test like one that is missing.
class Verwendungen : public Geflecht {
protected:
    // By role, with what they are to the number: what it has (=), what rests on it (!), what shows it (?).
    static std::vector<std::string> Wer(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer) {
        std::vector<Verwendung> gefunden;
        EXPECT_EQ(GetVerwendungen(kreis, art, nummer, gefunden), 0);
        std::vector<std::string> namen;
        // The role serves as index into the three signs: 0 gives =, 1 gives ! and 2 gives ?. Their
        // order must stay that of the enumeration, and a further role would need a sign of its
        // own.
        for (const Verwendung& each : gefunden)
            namen.push_back(std::string(1, "=!?"[static_cast<int>(each.rolle)]) + " " + each.name.Utf8());
        return namen;
    }
    // The unit is counted from zero, so 1 stands for what the texts call KOST 2.
    std::vector<std::string> VonZeile(std::uint32_t nummer, std::int32_t kreis = 0) {
        return Wer(host.Kreis(kreis), Nummernart::Zeile, nummer);
    }
    std::vector<std::string> VonKst(std::uint32_t nummer, std::int32_t kreis = 0) {
        return Wer(host.Kreis(kreis), Nummernart::Stelle, nummer);
    }
};

} // namespace

TEST_F(Verwendungen, OfFormulasAreTheirSingleOperandsInBothUnits) {
    // Row 400 stands alone and counts as used. Rows 410 to 430 are added up as a range and do not,
    // not even its two ends. The operand 440@20 makes cost centre 20 a use, too.
    Kennzahl(900, "Addition(Z400,Summe(Z410,Z430),Z440@20)");
    // This row lies in the second unit but names Kost 1 as the origin of its operand. It is
    // therefore told for row 400 of the first unit, with its own unit added to the text, and not
    // for row 400 of the second.
    const auto andere = Zeile<TKostKennZahl>(910, TKostZeile::Ergebnis, 1);
    Jahr::Aendere(andere, [](TKostKennZahl& neu) {
        EXPECT_EQ(
            neu.SetXmlFormelBlob(PtBlob::FromText(
                "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ>"
                "<Herkunft>Kost 1</Herkunft><Zeile>400</Zeile></Definition></Term></Formel>"
                "</Formeldefinition>")),
            0);
    });
    EXPECT_THAT(VonZeile(400), UnorderedElementsAre("! Ergebniszeile 900", "! Ergebniszeile 910 von KOST 2"));
    EXPECT_THAT(VonZeile(400, 1), IsEmpty());
    for (const std::uint32_t imBereich : {410u, 420u, 430u}) EXPECT_THAT(VonZeile(imBereich), IsEmpty());
    EXPECT_THAT(VonKst(20), UnorderedElementsAre("! Ergebniszeile 900"));

    // Nobody knows what a damaged one uses.
    static_cast<KostKennziffer*>(andere->GetRecord())->m_strFormelXML = "<Formel";
    std::vector<Verwendung> gefunden;
    // Neither formula names 410 alone, yet the question fails as a whole. An answer without the
    // unreadable formula would look as if the number were free.
    EXPECT_NE(GetVerwendungen(host.Kreis(), Nummernart::Zeile, 410, gefunden), 0);
}

TEST_F(Verwendungen, OfAllocationsAndKeysAreSourcesReferencesAndReceivers) {
    Verteilregel nachZeile, nachBereich;
    nachZeile.bezugszeile = 420;
    nachBereich.nachBereich = true;
    nachBereich.bereich = 90;
    // Range 90 holds cost centres 40 and 50, so 50 is used by it as well as by the allocation
    // below.
    Stelle(90, {40, 50});
    // The receivers are 20 alone and 30 with 40 together. A single number counts as a use, a
    // member of a group does not, so 20 is told for row 800 and 30 is not.
    const auto umlage = Umlage(800, {{20}, {30, 40}}, nachZeile);
    Jahr::Aendere(umlage, [](TKostUmlage& neu) {
        // From July 2024 the receiver is 50. Both 20 and 50 are expected below, so the search has
        // to read every period of validity and not just the latest.
        neu.CreateNewValidityPerDate({2024, 7, 1}, nullptr);
        neu.SetKstBezuege({{50}}, {2024, 7, 1});
    });
    // Has no receivers of its own and distributes by range 90, which is the one number that this
    // rule adds.
    Umlage(810, {}, nachBereich);
    Ref<TKostVerteilung> schluessel;
    ASSERT_EQ(TKostVerteilungen(host.Kreis())
                  .CreateKostVerteilung(schluessel.Out(), 4100, TKostVerteilung::Fibukonto),
              0);
    // Gives cost centre 20 a second use of another kind, told by the account number 4100 of the
    // key.
    Jahr::Aendere(schluessel, [](TKostVerteilung& neu) { neu.SetKstBezuege({{20}}, PtDate(0)); });

    EXPECT_THAT(VonZeile(400), UnorderedElementsAre("! Umlagezeile 800", "! Umlagezeile 810"));
    EXPECT_THAT(VonZeile(420), UnorderedElementsAre("! Umlagezeile 800"));
    EXPECT_THAT(VonKst(10), UnorderedElementsAre("! Umlagezeile 800", "! Umlagezeile 810"));
    EXPECT_THAT(VonKst(20), UnorderedElementsAre("! Umlagezeile 800", "! Verteilung von Konto 4100"));
    EXPECT_THAT(VonKst(30), IsEmpty()); // one of several
    EXPECT_THAT(VonKst(50), UnorderedElementsAre("! Umlagezeile 800", "! Bereich 90"));
    EXPECT_THAT(VonKst(90), UnorderedElementsAre("! Umlagezeile 810"));
}

TEST_F(Verwendungen, OfWhatBelongsToItAreToldOnceForEachClass) {
    // Three bookings on the same row and cost centre are told as one entry. They also account for
    // the values of row 410, for which nothing else is set here.
    for (const double betrag : {100, 200, 300}) Buche({410, 10, betrag});
    // The plan of cost centre 10 lies in 2023 and that of 20 in another year. Row 420 still has
    // its values told once.
    Setze(10, 420, {5}, Wertindex::Plan, 2023);
    Setze(20, 420, {5}, Wertindex::Plan);
    TKontenbereiche konten(host.Kreis());
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(410, 0, 4100, 4199, bereich.Out()), 0);
    TKostKStZuschlaege zuschlaege(host.Kreis());
    Ref<TKostKStZuschlag> zuschlag;
    // The surcharge runs from cost centre 10 to 20, so it is not told for 10. The next one runs
    // from 30 to 30 and belongs to that single cost centre.
    ASSERT_EQ(zuschlaege.CreateKStZuschlag(420, 10, 20, 5, zuschlag.Out()), 0);
    ASSERT_EQ(zuschlaege.CreateKStZuschlag(420, 30, 30, 5, zuschlag.Out()), 0);

    EXPECT_THAT(VonZeile(410), UnorderedElementsAre("= Buchungen", "= Werte", "= Konten der Zeile 410"));
    EXPECT_THAT(VonZeile(420), UnorderedElementsAre("= Werte", "= Zuschläge"));
    EXPECT_THAT(VonKst(10), UnorderedElementsAre("= Buchungen", "= Werte"));
    EXPECT_THAT(VonKst(30), UnorderedElementsAre("= Zuschläge"));
}

TEST_F(Verwendungen, OfSettingsAreReadWhereverTheyStand) {
    TKostKreis& kreis = host.Kreis();
    // Fills the liquidity forecast with cost centre 20 and row 400, and the next line adds row 410
    // for taxes. All three are told as resting on it.
    ASSERT_EQ(host.Project().SetUebernahmeZins(1, 20, 400), 0);
    ASSERT_EQ(host.Project().SetZeileSteuer(410, 1), 0);
    ASSERT_EQ(kreis.SetDefaultNrMonate(20, 420), 0);
    TKostPlanschluessel* const schluessel = kreis.AddPlanschluessel(false);
    schluessel->SetVerteilSchlZeile(true);
    // The key is a row number here because of the switch set before it, so 430 turns up among the
    // rows.
    schluessel->SetVertSchluessel(430);
    ASSERT_EQ(kreis.SavePlanschluessel(), 0);
    // Row 440 takes its base from 420 and its comparison from 400. Each of the two gets it as a
    // use.
    Jahr::Aendere(Art(440), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 420, &kreis), 0);
        art.SetVerglZeile(400);
    });
    Jahr::Aendere(Art(430), [](TKostArt& art) { art.SetVerglZeile(430); }); // which is no use by others
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(TKostLayoutSchemen(kreis, TKostLayoutSchema::Stellen).CreateLayoutSchema(7, schema.Out()), 0);
    Jahr::Aendere(schema, [](TKostLayoutSchema& neu) { EXPECT_EQ(neu.Add(30), 0); });

    // What was chosen last in the cost-type list.
    ASSERT_EQ(kreis.SetKostKreisProperty(2, "<einstellungen><koa>430</koa></einstellungen>"), 0);
    // An add-on component keeps its settings as pairs.
    ASSERT_EQ(
        kreis.SetKostKreisProperty(22, "<x><y><property>_kstGesamt</property><value>10</value></y></x>"), 0);

    TKostSaisonkurve kurve(*Wj());
    ASSERT_EQ(kurve.SetulKoA(440), 0);
    ASSERT_EQ(kurve.SaveData(), 0);

    Ref<TKostBalancedScoreCard> karte;
    ASSERT_EQ(
        TKostBalancedScoreCards(&host.Project()).CreateBalancedScoreCard(3, "Ziele", -1, {}, karte.Out()), 0);
    // One definition names unit, row and cost centre, so the scorecard appears for row 440 and for
    // cost centre 50, but not for row 440 of the second unit.
    EXPECT_EQ(karte->SetDefinition("Kost 1", "440", "50", {0, 0}, false), 0);
    ASSERT_EQ(EditObject(*karte, [] {}), 0);

    EXPECT_THAT(VonZeile(440), UnorderedElementsAre("! Saisonkurve", "! Scorecard \"Ziele\""));
    EXPECT_THAT(VonKst(50), UnorderedElementsAre("! Scorecard \"Ziele\""));
    EXPECT_THAT(VonZeile(440, 1), IsEmpty());
    EXPECT_THAT(VonZeile(400), UnorderedElementsAre("! Liquiditätsvorschau", "! Zeile 440"));
    EXPECT_THAT(VonZeile(410), UnorderedElementsAre("! Liquiditätsvorschau"));
    EXPECT_THAT(VonZeile(420), UnorderedElementsAre("? Einstellungen", "! Zeile 440"));
    // The same text comes twice because the roles differ: the planning key rests on row 430, while
    // the cost-type list merely shows it as the last choice.
    EXPECT_THAT(VonZeile(430), UnorderedElementsAre("! Einstellungen", "? Einstellungen"));
    // Comes from the pair of the add-on component, whose property name tells that its value is a
    // cost centre.
    EXPECT_THAT(VonKst(10), UnorderedElementsAre("? Einstellungen"));
    EXPECT_THAT(VonKst(20), UnorderedElementsAre("? Einstellungen", "! Liquiditätsvorschau"));
    EXPECT_THAT(VonKst(30), UnorderedElementsAre("? Kostenstellenschema 7"));
    EXPECT_THAT(VonZeile(30), IsEmpty()); // the scheme names cost centres
    // Changes what the forecast refers to, so it has to follow the expectation above that still
    // finds row 410 there.
    ASSERT_EQ(host.Project().SetLiquidVorschauKost2(true), 0);
    EXPECT_THAT(VonZeile(410), IsEmpty()); // which is where interest and taxes are shown
}

// Those of both units lie with the years of "KOST 1".
TEST_F(Verwendungen, OfRisksBelongToTheUnitThatTheyChange) {
    // The effect is on row 410 and cost centre 30 of the second unit. The first unit must not
    // claim it, although the record lies with its years.
    Risiko(3, 410, 30, 1);
    EXPECT_THAT(VonZeile(410, 1), UnorderedElementsAre("= Auswirkungen von Risiken"));
    EXPECT_THAT(VonKst(30, 1), UnorderedElementsAre("= Auswirkungen von Risiken"));
    EXPECT_THAT(VonZeile(410), IsEmpty());
}

TEST_F(Verwendungen, OfAssetsAreTheRowsThatTellTheirUse) {
    Zeile(80, TKostZeile::Statistik);
    // The plan is placed at row 430 and cost centre 10. It belongs to that cost centre, which
    // gives =, but merely refers to row 80 through its asset, which gives !.
    const auto plan = MakeRef<TKostDetailInvestPlng>(*Wj(), TKostDetailPlan::Ort{430, 10, 0});
    ASSERT_EQ(plan->Init(), 0);
    // The asset is changed between Init and DeInit, and the status of both is checked because the
    // search depends on the finished plan.
    plan->CreateAbstract(1).As<TKostDetailInvest>()->SetBezugsZeile(80);
    ASSERT_EQ(plan->DeInit(), 0);
    EXPECT_THAT(VonZeile(80), UnorderedElementsAre("! Detailplan der Zeile 430, Kostenstelle 10"));
    EXPECT_THAT(VonKst(10), UnorderedElementsAre("= Detailplan der Zeile 430, Kostenstelle 10"));
}

TEST_F(Verwendungen, OfAModelAreItsOwnAndThoseOfAUnitWhatItShows) {
    Umlage(800, {{20}});
    const auto modell = NeuesModell(host);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 850, TKostZeile::Umlage), 0);
    Jahr::Aendere(zeile.As<TKostUmlage>(), [](TKostUmlage& neu) { neu.SetQuelleZeileNr(400); });
    // From here on the unit shows the rows of the model. Its own allocation 800 is hidden, and
    // with it the use of cost centre 20, while 850 is told for the unit as well as for the model.
    Folge(host.Kreis(), *modell, StammZeilen);
    EXPECT_THAT(VonZeile(400), UnorderedElementsAre("! Umlagezeile 850"));
    EXPECT_THAT(Wer(*modell, Nummernart::Zeile, 400), UnorderedElementsAre("! Umlagezeile 850"));
    EXPECT_THAT(VonKst(20), IsEmpty());
}

TEST_F(Verwendungen, OfConsolidationsAreFixedDestinations) {
    const auto modell = NeuesModell(host);
    const auto mandant = [&](std::uint32_t nummer, std::uint32_t zuordnung) {
        // Number 0 is the head of the consolidation and gets no entries. The other numbers are
        // members and share one entry with cost centre 20 in it.
        const auto neuer = MakeRef<KostKonsMandant>(host.Base());
        neuer->m_TopfKK = host.Kreis().TopfId();
        neuer->m_ulNummer = nummer;
        neuer->m_ulFlags = zuordnung;
        if (nummer) neuer->m_setEntries = {{0, 1, 99, 20}};
        EXPECT_EQ(neuer->Store(), 0);
        return neuer;
    };
    constexpr std::uint32_t fest = 1, versetzt = 2, fuerAlle = 0x80000000;
    const auto kopf = mandant(0, fest);
    mandant(7, fest);
    // Has the same entry as member 7 but shifts the numbers, so 20 is no fixed destination here
    // and the member is not told.
    mandant(8, versetzt);
    EXPECT_THAT(VonKst(20), UnorderedElementsAre("! Konsolidierung von Mandant 7"));
    Folge(host.Kreis(), *modell, StammKostenstellen); // the members stay the unit's own
    EXPECT_THAT(VonKst(20), UnorderedElementsAre("! Konsolidierung von Mandant 7"));
    // The head now decides for all members. Member 7 still has its own flag for fixed numbers, but
    // that no longer counts and the use is gone.
    kopf->m_ulFlags = fuerAlle | versetzt;
    ASSERT_EQ(kopf->Store(), 0);
    EXPECT_THAT(VonKst(20), IsEmpty());
}
