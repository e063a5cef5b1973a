// Deleting rows, cost centres and whole units: what belongs to them goes, what others rest on stays, and no
// record is left without its owner.
#include "costcentres/kostenstellen.h"
#include "geflecht.h"
#include "ledgerstore/kostcash.h"
#include "modell.h"
#include "postings/verteilung.h"
#include "process.h"
#include "reportdefs/layoutschema.h"
#include "rows/kontenbereiche.h"
#include "rows/kostkstzuschlaege.h"
#include "values/kommentare.h"
#include "waisen.h"

#include <atomic>
#include <filesystem>
#include <random>
#include <thread>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Deletes rows, cost centres and units and checks three outcomes: what belonged to them is gone
// too, what others need is refused with a reason, and no record remains without its owner.
// LoescheStelle and LoescheZeile look the object up by number in the first unit and hand it to
// that unit's own delete method. Bleibt takes the answer and looks for the reason in the texts
// that Meldungen hasn't returned yet, so each call uses up part of the log. Some tests repeat
// their checks after a restart, when nothing loaded before can answer.
class Loeschen : public Geflecht {
protected:
    Ref<TKostStelle> FindStelle(std::int32_t nummer, std::int32_t kreis = 0) {
        Ref<TKostStelle> stelle;
        (void)host.Kreis(kreis).GetStelle(stelle.Out(), nummer);
        return stelle;
    }
    Ref<TKostZeile> FindZeile(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        (void)host.Kreis().GetZeile(zeile.Out(), nummer);
        return zeile;
    }
    Status LoescheStelle(std::int32_t nummer) { return host.Kreis().DeleteStelle(FindStelle(nummer).Get()); }
    Status LoescheZeile(std::int32_t nummer) { return host.Kreis().DeleteZeile(FindZeile(nummer).Get()); }
    // Those since it was asked last.
    std::string Meldungen() {
        std::string alle;
        const std::vector<PtString> texte = host.log.Texts();
        for (; m_gelesen < texte.size(); ++m_gelesen) alle += texte[m_gelesen].Utf8() + std::string("\n");
        return alle;
    }
    // It is refused, nothing has changed, and the user reads why.
    void Bleibt(Status answered, std::int32_t warum, const char* grund) {
        // The deletion ran while the arguments were evaluated, so its message is already in the
        // log when Meldungen reads it. Texts of earlier steps are searched as well if nobody has
        // read them since.
        EXPECT_EQ(answered, warum) << grund;
        EXPECT_THAT(Meldungen(), HasSubstr(grund));
    }

private:
    std::size_t m_gelesen = 0;
};

} // namespace

TEST_F(Loeschen, TakesAlongWhatBelongsToACostCentre) {
    Setze(30, 420, {5, 5}, Wertindex::Plan);
    Setze(30, 420, {7}, Wertindex::Plan, 2023);
    Stelle(90, {10, 30});
    TKostKommentare kommentare(host.Kreis(), 30, Wj().Get());
    ASSERT_EQ(kommentare.SetKommentar("zu hoch", 420, 3, 0), 0);
    TKostKStZuschlaege zuschlaege(host.Kreis());
    Ref<TKostKStZuschlag> zuschlag;
    ASSERT_EQ(zuschlaege.CreateKStZuschlag(420, 30, 30, 5, zuschlag.Out()), 0);
    // Of the two surcharges only this one also names cost centre 40, so it stays and GetNum is 1
    // below.
    ASSERT_EQ(zuschlaege.CreateKStZuschlag(430, 30, 40, 5, zuschlag.Out()), 0);
    ASSERT_EQ(host.Kreis().SetDefaultNrMonate(30, 420), 0);
    // The number 30 occurs twice, but only the kst element may go; a search for the number alone
    // would take x along.
    ASSERT_EQ(host.Kreis().SetKostKreisProperty(2, "<einstellungen><kst>30</kst><x>30</x></einstellungen>"),
              0);
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(
        TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Stellen).CreateLayoutSchema(7, schema.Out()), 0);
    Jahr::Aendere(schema, [](TKostLayoutSchema& neu) {
        EXPECT_EQ(neu.Add(20), 0);
        EXPECT_EQ(neu.Add(30), 0);
    });
    Jahr::Aendere(FindStelle(40), [](TKostStelle& neu) { neu.SetLeitKst(30); });
    // Three receivers, of which the one with 30 alone goes; the interval 30 to 40 still has 40, so
    // two remain.
    Umlage(800, {{20}, {30}, {30, 40}});

    ASSERT_EQ(LoescheStelle(30), 0);
    EXPECT_FALSE(FindStelle(30));
    EXPECT_THAT(Waisen(host), IsEmpty());
    host.Restart();
    EXPECT_FALSE(FindStelle(30));
    EXPECT_THAT(Waisen(host), IsEmpty());
    EXPECT_THAT(FindStelle(90)->GetUnterKStListNr(host.Kreis()), ElementsAre(10u));
    EXPECT_EQ(FindStelle(40)->GetLeitKst(), 0u);
    EXPECT_EQ(FindZeile(800).As<TKostUmlage>()->GetKstBezuege(PtDate(0)).size(), 2u);
    EXPECT_EQ(TKostKStZuschlaege(host.Kreis()).GetNum(), 1);
    // Starts at 9, since 0 is the expected answer. The default loses its cost centre but keeps row
    // 420.
    std::uint32_t kst = 9, zeile = 0;
    host.Kreis().GetDefaultNrMonate(kst, zeile);
    EXPECT_THAT((std::vector{kst, zeile}), ElementsAre(0u, 420u));
    PtString einstellungen;
    ASSERT_EQ(host.Kreis().GetKostKreisProperty(2, einstellungen), 0);
    EXPECT_THAT(einstellungen.Utf8(), HasSubstr("<x>30</x>"));
    EXPECT_THAT(einstellungen.Utf8(), testing::Not(HasSubstr("<kst>30")));
}

TEST_F(Loeschen, LeavesCostCentresThatOthersRestOn) {
    Buche({410, 20});
    Bleibt(LoescheStelle(20), -2, "Für die Kostenstelle sind Buchungen vorhanden");
    stapel = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
    Buche({410, 30}); // which recurs, and is in no values
    Bleibt(LoescheStelle(30), -2, "Für die Kostenstelle sind Buchungen vorhanden");

    Kennzahl(900, "Addition(Z400@40,K1)");
    Bleibt(LoescheStelle(40), -2, "Ergebniszeile 900");
    Umlage(800, {{50}});
    // 10 isn't among the receivers and is refused all the same, as the row itself needs it; 50 is
    // its only receiver.
    Bleibt(LoescheStelle(10), -2, "Umlagezeile 800");
    Bleibt(LoescheStelle(50), -2, "Umlagezeile 800 als Empfänger");
    EXPECT_THAT(Waisen(host), IsEmpty());
}

// Their vouchers went with the fiscal years before.
TEST_F(Loeschen, LeavesWhatTheFirstYearOpensWith) {
    // Index 12 is the value after the twelve months. With 100 in it alone, 30 and 420 count as
    // posted to although no posting is made here; thirteen zeros release both.
    Monate vortrag(13);
    vortrag[12] = 100;
    Setze(30, 420, vortrag, Wertindex::Ist, 2023);
    Bleibt(LoescheStelle(30), -2, "Für die Kostenstelle sind Buchungen vorhanden");
    Bleibt(LoescheZeile(420), -2, "Für die Zeile sind Buchungen vorhanden");
    Setze(30, 420, Monate(13), Wertindex::Ist, 2023);
    EXPECT_EQ(LoescheStelle(30), 0);
    EXPECT_EQ(LoescheZeile(420), 0);
}

TEST_F(Loeschen, JudgesReceiversByTheCostCentresThatTheyStandFor) {
    for (const std::int32_t kst : {101, 102, 103, 104, 105, 111, 112, 113}) Stelle(kst);
    // An allocation has to keep a receiver that exists, and no percentage may get lost. 103 is the
    // last one, as no cost centre from 300 to 399 is created here; without 104, only 80 of 100
    // percent would be given out; 105 is alone in 105 to 110. 112 may go, because 111 and 113
    // still take the 50 percent.
    const struct {
        const char* was;
        std::int32_t kst, verfahren;
        std::vector<Empfaenger> empfaenger;
        bool geht;
    } faelle[] = {
        {"one of two", 101, TKostUmlage::NachBezugswerten, {{101}, {20}}, true},
        {"one of an interval that has others", 102, TKostUmlage::NachBezugswerten, {{102, 103}}, true},
        {"the last one of an interval", 103, TKostUmlage::NachBezugswerten, {{103, 103}, {300, 399}}, false},
        {"a percentage", 104, TKostUmlage::NachProzent, {{104, 0, 20}, {20, 0, 80}}, false},
        {"a percentage in an interval", 105, TKostUmlage::NachProzent, {{105, 110, 20}, {20, 0, 80}}, false},
        {"one too many in an interval", 112, TKostUmlage::NachProzent, {{111, 113, 50}}, true},
    };
    std::int32_t nummer = 800;
    for (const auto& fall : faelle) {
        const auto umlage = Umlage(nummer++, fall.empfaenger, {}, fall.verfahren);
        EXPECT_EQ(LoescheStelle(fall.kst), fall.geht ? 0 : TBasisKostKreis::InGebrauch) << fall.was;
    }
    Ref<TKostVerteilung> schluessel;
    ASSERT_EQ(TKostVerteilungen(host.Kreis())
                  .CreateKostVerteilung(schluessel.Out(), 4100, TKostVerteilung::Fibukonto),
              0);
    Jahr::Aendere(schluessel, [](TKostVerteilung& neu) { neu.SetKstBezuege({{30}, {40}}, PtDate(0)); });
    EXPECT_EQ(LoescheStelle(30), 0);
    Bleibt(LoescheStelle(40), -2, "Verteilung von Konto 4100 als Empfänger");
    EXPECT_THAT(Waisen(host), IsEmpty());
}

TEST_F(Loeschen, LeavesCostCentresWithAllocatedValues) {
    Umlage(800, {{20}, {30}});
    // The values add up to zero: -100 at the sender, 50 at each receiver. Without 30, half of the
    // amount would be missing.
    Setze(10, 800, {-100});
    Setze(20, 800, {50});
    Setze(30, 800, {50});
    Bleibt(LoescheStelle(30), -2, "Umlagezeile 800 mit umgelegten Werten");
    EXPECT_EQ(host.Kreis().DeleteAllKStOhneBuchungen(), 0);
    EXPECT_TRUE(FindStelle(30));
    EXPECT_FALSE(FindStelle(50));
    // The row itself may go with its allocated values, but the user is told to allocate again.
    EXPECT_EQ(LoescheZeile(800), 0);
    EXPECT_THAT(host.log.Texts(Severity::Warning).back().Utf8(),
                HasSubstr("Führen Sie die Umlagen neu durch"));
}

TEST_F(Loeschen, LeavesAreasThatOthersAddUp) {
    Stelle(90, {10, 20});
    Stelle(91, {30});
    // 30 is in 99 twice, through area 91 and by itself. So 91 can go without changing what 99 adds
    // up, whereas 90 brings in 10 and 20, which 99 has from nowhere else.
    Stelle(99, {90, 91, 30});
    Bleibt(LoescheStelle(90), -2, "Bereich 99");
    ASSERT_EQ(host.Project().SetCopyKStUserRights(true), 0);
    (void)host.Project().SetKStUserRightsChanged(false);
    EXPECT_EQ(LoescheStelle(91), 0) << "99 has cost centre 30 by itself, too";
    EXPECT_TRUE(host.Project().IsKStUserRightsChanged());
    ASSERT_EQ(host.Kreis().SetKStGesamt(99), 0);
    ASSERT_EQ(host.Kreis().GetRecord()->Store(), 0);
    Bleibt(LoescheStelle(99), -2, "Einstellungen");
    EXPECT_THAT(Waisen(host), IsEmpty());
}

TEST_F(Loeschen, TakesAlongWhatBelongsToARow) {
    Setze(10, 420, {5}, Wertindex::Plan);
    Setze(20, 420, {5, 6}, Wertindex::Plan, 2023);
    Setze(20, 430, {8}, Wertindex::Plan, 2023);
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(420, 0, 4200, 4299, bereich.Out()), 0);
    TKostKommentare kommentare(host.Kreis(), 20, Wj().Get());
    ASSERT_EQ(kommentare.SetKommentar("zu hoch", 420, 3, 0), 0);
    ASSERT_EQ(kommentare.SetKommentar("bleibt", 430, 3, 0), 0);
    Risiko(3, 420, 30, 0);
    const auto woche = MakeRef<KostCashKW>(host.Base());
    woche->m_ulTopf = Wj()->TopfId();
    // Two entries of row 420 with another between them, so the removal has to get past a gap: of
    // the banks 1, 2 and 3 only 2 stays.
    woche->m_setBankAufteilung = {{420, 1, 60}, {430, 2, 40}, {420, 3, 40}};
    ASSERT_EQ(woche->Store(), 0);
    Kennzahl(900, "Summe(Z410,Z430)"); // a range uses no row of its own

    ASSERT_EQ(LoescheZeile(420), 0);
    ASSERT_EQ(woche->m_setBankAufteilung.size(), 1u);
    EXPECT_EQ(woche->m_setBankAufteilung[0].m_ulBank, 2u);
    host.Restart();
    EXPECT_FALSE(FindZeile(420));
    EXPECT_THAT(Waisen(host), IsEmpty());
    EXPECT_THAT(Frage(430, 20, Wertart::Plan, PeriodeWert::Monat, 0, 0, 1, 2023).monate, ElementsAre(8));
    PtString text;
    EXPECT_EQ(TKostKommentare(host.Kreis(), 20, Wj().Get()).GetKommentar(text, 430, 3, 0), 0);
    EXPECT_EQ(text, "bleibt");
}

TEST_F(Loeschen, LeavesRowsThatOthersRestOn) {
    Buche({410, 20});
    Bleibt(LoescheZeile(410), -2, "Für die Zeile sind Buchungen vorhanden");
    // Row 910 belongs to the second unit, but its formula reads row 420 of the first; users in the
    // other unit count, too.
    const auto andere = Zeile<TKostKennZahl>(910, TKostZeile::Ergebnis, 1);
    Jahr::Aendere(andere, [](TKostKennZahl& neu) {
        EXPECT_EQ(
            neu.SetXmlFormelBlob(PtBlob::FromText(
                "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ>"
                "<Herkunft>Kost 1</Herkunft><Zeile>420</Zeile></Definition></Term></Formel>"
                "</Formeldefinition>")),
            0);
    });
    Bleibt(LoescheZeile(420), -2, "Ergebniszeile 910");
    Verteilregel nachZeile;
    nachZeile.bezugszeile = 430;
    Umlage(800, {{20}}, nachZeile);
    Bleibt(LoescheZeile(430), -2, "Umlagezeile 800");
    EXPECT_EQ(LoescheZeile(800), 0);
    EXPECT_EQ(LoescheZeile(430), 0);
    EXPECT_THAT(Waisen(host), IsEmpty());
}

TEST_F(Loeschen, LeavesOnlyWhatHasValuesInClosedMonths) {
    Setze(30, 420, {5}, Wertindex::Plan);
    Setze(40, 430, {0, 0, 0, 5}, Wertindex::Plan);
    // The value in January is in a closed month, the one in April (index 3) isn't; hence -3 for 30
    // and 420, success for 40 and 430.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 2, 1}), 0);
    Bleibt(LoescheStelle(30), -3, "Es darf kein Monat gesperrt sein");
    Bleibt(LoescheZeile(420), -3, "Es darf kein Monat gesperrt sein");
    EXPECT_EQ(LoescheStelle(40), 0);
    EXPECT_EQ(LoescheZeile(430), 0);
    EXPECT_EQ(LoescheStelle(50), 0) << "a typing error";
}

TEST_F(Loeschen, TakesManyCostCentresAndNamesThoseThatStay) {
    Buche({410, 20});
    // 20 has a posting, 30 gets a plan value, 40 nothing. Being settled, 30 goes in spite of its
    // value; 50, which isn't settled, has the same value and is kept by DeleteAllKStOhneBuchungen
    // because of it.
    for (const std::int32_t kst : {20, 30, 40})
        Jahr::Aendere(FindStelle(kst), [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2024, 1, 1}); });
    Setze(30, 420, {0, 5}, Wertindex::Plan);
    Setze(50, 420, {0, 5}, Wertindex::Plan);
    EXPECT_EQ(host.Kreis().DeleteAllAbgerKSt(), 0);
    EXPECT_THAT(Meldungen(), AllOf(HasSubstr("Der abgerechnete Kostenträger 30 wurde gelöscht!"),
                                   HasSubstr("20 kann nicht gelöscht werden!")));
    EXPECT_FALSE(FindStelle(30) || FindStelle(40));
    EXPECT_EQ(host.Kreis().DeleteAllKStOhneBuchungen(), 0);
    EXPECT_THAT(Meldungen(), HasSubstr("50 hat keine Buchungen, aber Werte"));
    EXPECT_FALSE(FindStelle(10));
    EXPECT_TRUE(FindStelle(20) && FindStelle(50));
    EXPECT_THAT(Waisen(host), IsEmpty());
}

TEST_F(Loeschen, IsForWhoSeesAllCostCentresAndHasThemForHimself) {
    const auto other = host.OtherLogin();
    ASSERT_EQ(other->Lock(FindStelle(30)->GetKostenstelle()->Id().id, LockMode::Write), 0);
    Bleibt(LoescheStelle(30), -1, "Kann Kostenstelle / Kostenträger nicht sperren");
    host.users.LogIn("Berta");
    // Another number than the locked 30, so that the missing right and not the lock leads to the
    // refusal.
    Bleibt(LoescheStelle(40), -1, "Sie dürfen nicht alle sehen");
    Bleibt(LoescheZeile(440), -1, "Sie dürfen nicht alle sehen");
    Bleibt(host.Kreis().DeleteAllKStOhneBuchungen(), -1, "Sie dürfen nicht alle sehen");
    EXPECT_TRUE(FindStelle(30) && FindStelle(40) && FindZeile(440));
}

TEST_F(Loeschen, NamesWhatSomebodyHasOpenAndGoesOnWithTheRest) {
    const auto abgerechnet = [](TKostStelle& neu) { neu.SetAbgerechnet(true, {2024, 1, 1}); };
    Jahr::Aendere(FindStelle(30), abgerechnet);
    const Ref<TKostStelle> bereich = Stelle(90, {10, 30});
    const Ref<TKostUmlage> umlage = Umlage(800, {{20}, {30}});
    for (const std::int32_t jahr : {2023, 2024}) Setze(30, 420, {5}, Wertindex::Plan, jahr);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(30, werte.Out(), true), 0);
    // Deleting 30 touches each of these three records: the area that adds it up, the allocation
    // that names it as receiver, and its own values. One of them locked is enough to refuse it.
    const struct {
        std::int32_t record;
        const char* meldung;
    } faelle[] = {{bereich->GetKostenstelle()->Id().id, "im Zugriff. Gerade bearbeitet: Bereich 90."},
                  {umlage->GetRecord()->Id().id, "im Zugriff. Gerade bearbeitet: Umlagezeile 800."},
                  {werte->GetRecord()->Id().id, "im Zugriff."}};
    for (const auto& fall : faelle) {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(fall.record, LockMode::Write), 0);
        Bleibt(LoescheStelle(30), -2, fall.meldung);
        // Made anew in each round, because DeleteAllAbgerKSt deleted it in the round before; it
        // shows that the locked record doesn't stop the rest.
        Jahr::Aendere(Stelle(60), abgerechnet);
        Bleibt(host.Kreis().DeleteAllAbgerKSt(), 0, fall.meldung);
        EXPECT_TRUE(FindStelle(30) && !FindStelle(60)) << fall.meldung;
    }
    const auto other = host.OtherLogin();
    ASSERT_EQ(other->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
    Bleibt(LoescheZeile(420), -2, "Evtl. ist im Zugriff, was zu ihr gehört.");
}

TEST_F(Loeschen, LeavesTheMasterDataOfAModelWhileAUnitUsesThem) {
    const auto modell = NeuesModell(host);
    Ref<TKostZeile> zeile;
    Ref<TKostStelle> stelle;
    ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 850, TKostZeile::Kostenart), 0);
    ASSERT_EQ(modell->GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 60), 0);
    // From here the unit uses the rows of the model, not its cost centres. That is why row 850 is
    // protected while it has a value, and cost centre 60 isn't.
    Folge(host.Kreis(), *modell, StammZeilen);
    Bleibt(LoescheZeile(850), -2, "gehört zum Modell 7");
    Setze(30, 850, {5}, Wertindex::Plan, 2024);
    Bleibt(modell->DeleteZeile(zeile.Get()), -2, "Mandant 10010");
    Bleibt(modell->DeleteDBObj(), -2, "Mandant 10010");
    EXPECT_EQ(modell->DeleteStelle(stelle.Get()), 0) << "which nobody shares";
    // A zero takes the value away again, and with it the last use of the row.
    Setze(30, 850, {0}, Wertindex::Plan, 2024);
    EXPECT_EQ(modell->DeleteZeile(zeile.Get()), 0) << "which nobody uses any more";
    Folge(host.Kreis(), *modell, 0);
    // The unit has to stand on its own master data, and that has to be stored, before the model
    // can be deleted.
    host.Kreis().SetLocalStamm(AlleStammdaten);
    ASSERT_EQ(host.Kreis().GetRecord()->Store(), 0);
    EXPECT_EQ(modell->DeleteDBObj(), 0);
    EXPECT_THAT(Waisen(host), IsEmpty());
}

// A firm has thousands of clients, and one that can't be read would be named for nothing.
TEST_F(Loeschen, AsksNoClientAboutWhatAModelNeedsItself) {
    const std::string datei = host.AddMandant(20, "Kunde")->GetBase().File().Native();
    host.Close();
    // Removed between Close and Reopen, while the host isn't using it. An attempt to read client
    // 20 would now show in the log, which the last line checks.
    std::filesystem::remove(datei);
    host.Reopen();
    const auto modell = NeuesModell(host);
    Ref<TKostStelle> stelle, folgende;
    ASSERT_EQ(modell->GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 60), 0);
    Ref<TKostZeile> zeile, umlage;
    ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 850, TKostZeile::Kostenart), 0);
    ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(umlage.Out(), 900, TKostZeile::Umlage), 0);
    // Cost centre and row are both used by an allocation of the model itself, which is reason
    // enough to refuse without looking at clients.
    Jahr::Aendere(umlage.As<TKostUmlage>(), [](TKostUmlage& neu) {
        EXPECT_EQ(neu.SetQuelleKstNr(60), 0);
        neu.SetQuelleZeileNr(850);
    });
    Bleibt(modell->DeleteStelle(stelle.Get()), -2, "noch gebraucht: Umlagezeile 900");
    Bleibt(modell->DeleteZeile(zeile.Get()), -2, "noch gebraucht: Umlagezeile 900");
    EXPECT_THAT(testing::PrintToString(host.log.Texts()), Not(HasSubstr("kann nicht gelesen werden")));
}

TEST_F(Loeschen, HasDoneAllOrNothingWhenItIsKilled) {
    enum { Wartet, Beginnt, Fertig };
    // Lets the test see how far the other process is; an ordinary variable would be that process's
    // own copy.
    const Shared<std::atomic<int>> stand;
    std::mt19937 zufall(4711);
    int ganz = 0, weg = 0;
    for (int runde = 0; runde < 24; ++runde) {
        // Only where the last round got through with the deletion; otherwise 60 is still whole and
        // is used again.
        if (!FindStelle(60)) {
            Stelle(60);
            for (const std::int32_t jahr : {2023, 2024}) Setze(60, 420, {5}, Wertindex::Plan, jahr);
        }
        *stand = Wartet;
        host.Close();
        Process anderer([&] {
            host.Reopen();
            const Ref<TKostStelle> stelle = FindStelle(60);
            *stand = Beginnt;
            (void)host.Kreis().DeleteStelle(stelle.Get());
            *stand = Fertig;
            // Waits to be killed, so that the process doesn't end by itself in the rounds that
            // wait for Fertig.
            pause();
        });
        // At the begin, at the end, and in between.
        while (*stand < (runde % 8 ? Beginnt : Fertig)) std::this_thread::yield();
        // Of each eight rounds, number 0 kills after the deletion, number 1 right at its begin,
        // and 2 to 7 after a pause of less than 20 milliseconds. In 24 rounds that makes 3, 3 and
        // 18.
        if (runde % 8 > 1) std::this_thread::sleep_for(std::chrono::microseconds(zufall() % 20000));
        anderer.Kill();
        host.Reopen();
        EXPECT_THAT(Waisen(host), IsEmpty()) << runde;
        PtOnDemandSet<KostWerteKSt> werte;
        ASSERT_EQ(PtQuery<KostWerteKSt>().Set(&KostWerteKSt::m_ulKSt, 60u).Run(host.Base(), werte), 0);
        // Values were set for 2023 and 2024: both records with the cost centre or none without it,
        // but never one.
        EXPECT_EQ(werte.Count(), FindStelle(60) ? 2 : 0);
        ++(FindStelle(60) ? ganz : weg);
    }
    // Both outcomes have to occur; if all rounds ended alike, the kills would have hit only one
    // side of the deletion.
    EXPECT_GT(ganz, 0);
    EXPECT_GT(weg, 0);
}

TEST_F(Loeschen, TakesAWholeUnitWithItsYears) {
    Buche({410, 20});
    Setze(30, 420, {5}, Wertindex::Plan);
    Setze(30, 420, {5}, Wertindex::Plan, 2023);
    // A unit goes with its postings, although the same posting keeps a single cost centre or row
    // from being deleted.
    EXPECT_EQ(host.Kreis().DeleteDBObj(), 0);
    host.Restart();
    EXPECT_THAT(Waisen(host), IsEmpty());
    EXPECT_EQ(host.Kreis().AlleWJ().size(), 0u);
    EXPECT_EQ(host.Kreis(1).AlleWJ().size(), 2u);
}

TEST_F(Loeschen, LeavesTheFirstUnitWhileTheOtherOneHasData) {
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis(1).GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 10, TKostZeile::Kostenart), 0);
    // One row in the second unit is enough to hold the first; in the order second, first, both go.
    Bleibt(host.Kreis().DeleteDBObj(), -2, "geschlossenen Monate von \"KOST 2\"");
    EXPECT_EQ(host.Kreis(1).DeleteDBObj(), 0);
    EXPECT_EQ(host.Kreis().DeleteDBObj(), 0);
}
