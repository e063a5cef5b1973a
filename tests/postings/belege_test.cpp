/*
 * Vouchers are entered, booked, corrected and deleted, and the March figures of their cost centres
 * are compared with sums worked out by hand. An entry buffer is checked and taken over by
 * UpdateEingabe, Buche stores the voucher in its batch, and Aktualisiere carries it into the
 * values; BucheUndAktualisiere does both. A voucher already carried over needs Aendere before it
 * is booked again. The tests share the member stapel, the batch that receives new vouchers, and
 * follow its control sum and its status, which is 1 when nothing waits and 0 otherwise.
 */
#include "buchungen.h"
#include "fwcore/waehrung.h"
#include "kompakt.h"
#include "postings/buchungslauf.h"
#include "values/kostumlage.h"

using testing::ElementsAre;
using testing::IsEmpty;

// Maerz gives three figures for a row and a cost centre: fixed, variable and quantity. In these
// tests row 400 starts with 30 % fixed, so 100 appears as 30, 70, 0.
class Belege : public Buchungen {
protected:
    // Row 500 passes on the hours of cost centre 20, which cost 12.50 each. Its postings have a batch of
    // their own.
    Ref<TKostUmlage> ManuelleUmlage() {
        auto zeile = Zeile<TKostUmlage>(500, TKostZeile::Umlage);
        Aendere(zeile, [](TKostUmlage& neu) {
            neu.SetUmlVerfahren(TKostUmlage::Manuell);
            EXPECT_EQ(neu.SetQuelleKstNr(20), 0);
            neu.SetIBL(12.5);
        });
        // This replaces the batch of the fixture, so vouchers made afterwards belong to the
        // allocations. Tests that need the old batch have to keep a handle to it first.
        stapel = Stapel("Umlagen", TKostBuchungsstapelWJ::Umlagen);
        return zeile;
    }
    static KostEingabePuffer Umlageposten(std::int32_t wertart) {
        KostEingabePuffer eingabe(false, true);
        eingabe.BelegDatum.Aendere({2024, 3, 5});
        // Cost centre 20 gives and 10 receives; the tests expect the same figures with opposite
        // signs on the two.
        eingabe.UmlageKSt.Aendere("20");
        eingabe.KostenStelle.Aendere("10");
        eingabe.Wertart.Aendere(wertart);
        return eingabe;
    }
};

TEST_F(Belege, ReachTheValuesOfTheirCostCentre) {
    // The reference shows the current record after each booking, so it is fetched once.
    const KostBuchungsStapel& record = stapel->GetRecord();
    const Ref<TKostBelegI> erster = Buche({400, 10, 100});
    EXPECT_THAT(Maerz(400, 10), ElementsAre(30, 70, 0));
    Buche({410, 10, 50, Belegwert::Fix});
    Buche({410, 10, 8, Belegwert::Variabel});
    EXPECT_EQ(Buche({410, 10, 3, Belegwert::Menge})->GetRecord().m_BuchungsNr, 4);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(50, 8, 3));
    // Quantities count in the control sum as well: 100 + 50 + 8 + 3.
    EXPECT_EQ(record.m_Kontrollsumme, 161);
    EXPECT_EQ(Frage(400, 10).monate, Monate({0, 0, 100}));

    // What was posted with 30 % is taken back with 30 %.
    Aendere(Art(400), [](TKostArt& art) { art.SetFix(50); });
    // The share at the time of posting has to be kept with the voucher. Taking back 100 at the new
    // 50 % would leave -20 and 20 on cost centre 10. The control sum follows the difference: 161 -
    // 100 + 200 = 261.
    EXPECT_EQ(Aendere(*erster, {400, 20, 200}), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(100, 100, 0));
    EXPECT_EQ(record.m_Kontrollsumme, 261);

    EXPECT_EQ(erster->Loesche(), 0);
    EXPECT_THAT(Maerz(400, 20), ElementsAre(0, 0, 0));
    EXPECT_EQ(record.m_Kontrollsumme, 61);
    EXPECT_EQ(stapel->GetCountBelege(), 3);
    EXPECT_EQ(record.m_Buchungsstatus, 1);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Belege, FillTheFixedCostsOfAMonthUpToTheirLimit) {
    Aendere(Art(410), [](TKostArt& art) {
        art.SetFixPercent(false);
        art.SetFix(500);
    });
    // The first 450 fit below the limit of 500. Of the next 100 only 50 do, and the rest is
    // variable.
    Buche({410, 10, 450});
    const Ref<TKostBelegI> zweiter = Buche({410, 10, 100});
    EXPECT_THAT(Maerz(410, 10), ElementsAre(500, 50, 0));
    // The correction takes the old 100 back before it adds 20, so the month holds 470, all of it
    // below the limit.
    EXPECT_EQ(Aendere(*zweiter, {410, 10, 20}), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(470, 0, 0));

    struct Fall {
        double betrag, variabel, fix, grenze, erwartet;
    };
    // The expected number is the change of the fixed part. An increase first fills a negative
    // variable part, then the room below the limit: 100 with -20 variable and 450 fixed leaves 80,
    // of which 50 fit. A decrease first uses up a positive variable part, then lowers the fixed
    // part to zero at most: -80 with 50 variable takes 30 from the fixed part.
    for (const Fall& fall : std::initializer_list<Fall>{
             {100, 0, 450, 500, 50},
             {100, 0, 500, 500, 0},
             {100, 20, 0, 500, 100},
             {-80, 50, 500, 500, -30},
             {-20, 50, 500, 500, 0},
             {-80, 0, 30, 500, -30},
             {-80, 50, -5, 500, 0},
             {-80, -10, 500, 500, -80},
             {-80, -10, 30, 500, -30},
             {100, -150, 0, 500, 0},
             {100, -50, 0, 500, 50},
             {100, -50, 450, 500, 50},
             {100, -20, 450, 500, 50},
             {700, -50, 0, 500, 500},
             {100, -20, -30, 500, 80},
         })
        EXPECT_EQ(BerechneFixWert(fall.betrag, fall.variabel, fall.fix, fall.grenze), fall.erwartet)
            << fall.betrag << " " << fall.variabel << " " << fall.fix;
}

// Who corrects a text changes no figure, whatever else was entered as fixed or variable.
TEST_F(Belege, BelowALimitLeaveOthersAsTheyAreWhenTheyAreTakenBack) {
    Aendere(Art(410), [](TKostArt& art) {
        art.SetFixPercent(false);
        art.SetFix(100);
    });
    Buche({410, 10, 50, Belegwert::Variabel});
    // The 20 go into the fixed part although 50 variable stand beside them. Taken back by the rule
    // for decreases, they would come out of the variable part, so the voucher has to remember its
    // own split.
    const Ref<TKostBelegI> gesamt = Buche({410, 10, 20}), anderes = Buche({410, 20, 90});
    Buche({410, 20, 50, Belegwert::Fix});
    EXPECT_EQ(Aendere(*gesamt, {410, 10, 20}), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(20, 50, 0));
    // With the fixed 50 posted later, cost centre 20 stands at 140, above the limit of 100.
    // Splitting the 90 afresh would give 100 and 40; an unchanged amount must leave 140 and 0.
    EXPECT_EQ(Aendere(*anderes, {410, 20, 90}), 0);
    EXPECT_THAT(Maerz(410, 20), ElementsAre(140, 0, 0));
    EXPECT_EQ(gesamt->Loesche(), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 50, 0));
}

TEST_F(Belege, MoveAmountsFromOneCostCentreToAnother) {
    // The cost centre of the entry gives the amount away and the second one receives it. Both
    // sides belong to one voucher in the count of the batch.
    KostEingabePuffer eingabe = Umbuchung({400, 10, 100}, 20);
    const Ref<TKostBelegI> beleg = Neu(eingabe);
    ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(-30, -70, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(30, 70, 0));
    EXPECT_EQ(stapel->GetCountBelege(), 1);

    KostEingabePuffer gelesen;
    ASSERT_EQ(beleg->GetEingabe(gelesen, true), 0);
    EXPECT_EQ(gelesen.Betrag.wert, 100);
    EXPECT_EQ(gelesen.pErweiterung->GegenKostenStelle.wert, "20");
    EXPECT_EQ(gelesen.pErweiterung->GegenSaldo, 100);

    host.Restart(); // both lead to each other in the file, too
    Ref<TKostBuchungsstapel> wieder;
    Ref<TKostBelegI> gefunden;
    // Handles from before the restart are dropped and the batch is found again by name. Deleting
    // the voucher that was read back must clear the other side too, which shows that the link was
    // stored.
    stapel.Clear();
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(wieder.Out(), "März"), 0);
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*wieder)->GetFirst(gefunden.OutObject()), 0);
    EXPECT_EQ(gefunden->Loesche(), 0);
    EXPECT_THAT(Maerz(400, 20), ElementsAre(0, 0, 0));
}

TEST_F(Belege, OfAllocationRowsTakeTheirPriceFromTheRow) {
    const auto zeile = ManuelleUmlage();
    KostEingabePuffer eingabe = Umlageposten(Belegwert::MengeMalIBL);
    // The amount is 4 hours at 12.50, so 50. Nobody enters it: it comes from the quantity and the
    // price of the row.
    eingabe.Menge.Aendere(4);
    const Ref<TKostBelegI> beleg = Neu(eingabe);
    ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(500, 10), ElementsAre(0, 50, 4));
    EXPECT_THAT(Maerz(500, 20), ElementsAre(0, -50, -4));
    EXPECT_EQ(beleg->Loesche(), 0);
    EXPECT_THAT(Maerz(500, 20), ElementsAre(0, 0, 0));

    // With this value type the amount is entered directly and needs no quantity.
    KostEingabePuffer betrag = Umlageposten(Belegwert::Betrag);
    betrag.WaehrungsBetrag.Aendere(30);
    EXPECT_EQ(Neu(betrag)->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(500, 10), ElementsAre(0, 30, 0));
    EXPECT_THAT(host.log.Texts(), IsEmpty());

    Aendere(zeile, [](TKostUmlage& ohne) { ohne.SetIBL(0); });
    // The missing price belongs to the row and not to a field of the entry. Checking only the
    // fields that are set therefore reports nothing, while the full check returns 1 and writes the
    // message.
    EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Gesetzte), 0); // nothing that one could type
    EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Alles), 1);
    // An unknown giving cost centre leads to no allocation row, and so to no cost type either: one
    // wrong number brings two messages.
    eingabe.UmlageKSt.Aendere("99");
    EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Alles), -1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("In der Umlagezeile fehlt der IBL-Preis.",
                            "Eingegebene Nummer 99 konnte nicht als Kostenstelle gefunden werden.",
                            "Keine Kostenart eingegeben."));

    const auto zweite = Zeile<TKostUmlage>(510, TKostZeile::Umlage);
    zweite->SetUmlVerfahren(TKostUmlage::Manuell);
    // One cost centre can be the source of one manual row only. The second attempt gives -2, and
    // the message names the row that has it.
    EXPECT_EQ(zweite->SetQuelleKstNr(20), -2);
    EXPECT_EQ(host.log.Texts().back(), "Die Kostenstelle Nummer 20 wird in der Umlagezeile 500 verwendet.");
}

// Four hours of the workshop were entered, and it was six; the next day somebody finds out who had them.
TEST_F(Belege, OfAllocationRowsAreReadBackAndCorrected) {
    ManuelleUmlage();
    KostEingabePuffer eingabe = Umlageposten(Belegwert::MengeMalIBL);
    eingabe.Menge.Aendere(4);
    ASSERT_EQ(Neu(eingabe)->BucheUndAktualisiere(), 0);
    // Each correction starts like a new session: the batch is released, the host restarted and the
    // voucher read from storage. Price and amount must come back before the change is applied, and
    // Aendere has to precede the booking.
    const auto korrigiere = [&](const auto& change) {
        stapel.Clear();
        host.Restart();
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(stapel.Out(), "Umlagen"), 0);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetFirst(beleg.OutObject()), 0);
        KostEingabePuffer gelesen;
        ASSERT_EQ(beleg->Aendere(), 0);
        ASSERT_EQ(beleg->GetEingabe(gelesen, true), 0);
        EXPECT_TRUE(gelesen.Umlagezeile);
        EXPECT_EQ(gelesen.UmlageKSt.wert, "20");
        EXPECT_EQ(gelesen.Preis.wert, 12.5);
        EXPECT_EQ(gelesen.Betrag.wert, gelesen.Menge.wert * 12.5);
        change(gelesen);
        ASSERT_EQ(beleg->UpdateEingabe(gelesen), 0);
        EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
    };
    // Both sides follow the new quantity: 6 hours at 12.50 are 75.
    korrigiere([](KostEingabePuffer& gelesen) { gelesen.Menge.Aendere(6); });
    EXPECT_THAT(Maerz(500, 10), ElementsAre(0, 75, 6));
    EXPECT_THAT(Maerz(500, 20), ElementsAre(0, -75, -6));
    Stelle(30);
    // Only the receiver changes. Cost centre 10 returns to zero, 30 takes over, and the giver
    // keeps its -75. The control sum stays at 75, as the voucher is replaced and not added.
    korrigiere([](KostEingabePuffer& gelesen) { gelesen.KostenStelle.Aendere("30"); });
    EXPECT_THAT(Maerz(500, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(Maerz(500, 20), ElementsAre(0, -75, -6));
    EXPECT_THAT(Maerz(500, 30), ElementsAre(0, 75, 6));
    EXPECT_EQ(stapel->GetRecord().m_Kontrollsumme, 75);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Belege, ThatCannotReachTheValuesWaitOrStayAsTheyWere) {
    const Ref<TKostBelegI> gebucht = Buche({400, 10, 100});
    Buche({400, 20, 10});
    Ref<TKostWerteKSt> werte;
    // The test needs the stored record of these values in order to lock it under another login.
    // The lock lasts until the end of the block, where that login goes away.
    ASSERT_EQ(Werte().GetQZWerteKSt(20, werte.Out(), false), 0);
    {
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        // From a free cost centre to the one that is locked.
        EXPECT_NE(Aendere(*gebucht, {400, 20, 500}), 0);
        EXPECT_THAT(Maerz(400, 10), ElementsAre(30, 70, 0));
        EXPECT_EQ(stapel->GetRecord().m_Kontrollsumme, 110);
        EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 1);

        const Ref<TKostBelegI> wartend = Neu(Eingabe({400, 20, 40}));
        // A new voucher is kept in its batch although its values are locked; it waits, and the
        // status drops to 0. Correcting it works too, and the control sum is then 100 + 10 + 60 =
        // 170.
        EXPECT_EQ(wartend->BucheUndAktualisiere(), TKostBelegI::NurGebucht);
        EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 0);
        EXPECT_EQ(Aendere(*wartend, {400, 20, 60}), TKostBelegI::NurGebucht);
        EXPECT_EQ(stapel->GetRecord().m_Kontrollsumme, 170);
        EXPECT_NE(stapel->AktualisiereStapel(), 0);
    }
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);
    EXPECT_EQ(stapel->GetRecord().m_Buchungsstatus, 1);
    // The waiting 60 join the 10 posted before: 70 at 30 % fixed.
    EXPECT_THAT(Maerz(400, 20), ElementsAre(21, 49, 0));
    // The refused entry of 500 is still in the voucher, so booking again completes it without
    // typing: 70 + 500 = 570 gives 171 and 399.
    EXPECT_EQ(gebucht->BucheUndAktualisiere(), 0); // the user's entry was kept
    EXPECT_THAT(Maerz(400, 20), ElementsAre(171, 399, 0));
}

TEST_F(Belege, AreBookedAgainOnlyWhileSomebodyChangesThem) {
    const KostBuchungsStapel& record = stapel->GetRecord();
    const Ref<TKostBelegI> beleg = Buche({400, 10, 100});
    const auto trageEin = [&](double betrag) {
        KostEingabePuffer eingabe = Eingabe({400, 10, betrag});
        EXPECT_EQ(beleg->UpdateEingabe(eingabe), 0);
    };
    // Entering is accepted without change mode, but booking is not: it returns -1 and leaves the
    // old figures.
    trageEin(50);
    EXPECT_EQ(beleg->BucheUndAktualisiere(), -1);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Buchen auf aktualisierte Buchung ohne Änderungsmodus"));
    EXPECT_THAT(Maerz(400, 10), ElementsAre(30, 70, 0));

    ASSERT_EQ(beleg->Aendere(), 0);
    trageEin(50);
    // Booking alone takes the old amount out of the values. The new one is missing there until
    // Aktualisiere runs, which is why the status is 0 in between.
    EXPECT_EQ(beleg->Buche(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    EXPECT_EQ(record.m_Buchungsstatus, 0);
    EXPECT_EQ(beleg->Aktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(15, 35, 0));
    EXPECT_EQ(record.m_Buchungsstatus, 1);

    // A pending entry is booked by Aktualisiere as well, so the values move from 50 to 20 without
    // a call of Buche.
    trageEin(20);
    EXPECT_EQ(beleg->Aktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(6, 14, 0));
    EXPECT_EQ(record.m_Kontrollsumme, 20);

    EXPECT_EQ(beleg->Buche(), 0);
    // This voucher is booked but not carried over. The status speaks for the whole batch, so it
    // stays 0 even after the first voucher has arrived.
    ASSERT_EQ(Neu(Eingabe({410, 10, 5}))->Buche(), 0);
    EXPECT_EQ(beleg->Aktualisiere(), 0);
    EXPECT_EQ(record.m_Buchungsstatus, 0); // the other one still waits

    // Deleting takes back the 20 that were posted, not the 999 that were only typed. What remains
    // in the control sum are the 5 of the waiting voucher.
    trageEin(999);
    EXPECT_EQ(beleg->Loesche(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    EXPECT_EQ(record.m_Kontrollsumme, 5);
}

// One mask has a voucher open while something else in the same program works on its batch.
TEST_F(Belege, AgreeWithTheValuesWhoeverWorksOnThem) {
    const Ref<TKostBelegI> beleg = Buche({400, 10, 100});
    ASSERT_EQ(beleg->Aendere(), 0);
    // The voucher is open, but nothing has been entered yet, so the batch may still be changed.
    // Its 100 now stand on cost centre 20 and have to be taken back from there, not from the 10
    // that the mask showed.
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).ReplaceKSt(10, 20), 0);
    KostEingabePuffer eingabe = Eingabe({400, 10, 50});
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(15, 35, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(0, 0, 0));

    // What is being entered is nobody else's to store.
    eingabe = Eingabe({400, 20, 70});
    // From here until the booking the entry exists in memory only. Work on the whole batch would
    // store or lose it, so journal, deletion and replacement answer Locked, and the values stay as
    // they are.
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    EXPECT_EQ(stapel->Journalisiere(), Status::Locked);
    EXPECT_EQ(stapel->DeleteStapel(), Status::Locked);
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).ReplaceKSt(10, 20), Status::Locked);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(15, 35, 0));
    EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(Maerz(400, 20), ElementsAre(21, 49, 0));
    EXPECT_EQ(stapel->GetRecord().m_Kontrollsumme, 70);
    // Once the entry is booked the batch is free again, and deleting it also takes its amounts out
    // of the values.
    EXPECT_EQ(stapel->DeleteStapel(), 0);
    EXPECT_THAT(Maerz(400, 20), ElementsAre(0, 0, 0));
}

TEST_F(Belege, AreCheckedFieldByField) {
    Stelle(30, {10, 20});
    const auto alt = Stelle(40);
    // The settlement date lies before the date of the voucher, yet the cost centre takes no more
    // postings.
    Aendere(alt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 1, 31}); });
    struct Fall {
        const char* was;
        std::function<void(KostEingabePuffer&)> aendere;
        std::int32_t code;
        const char* meldung;
    };
    // Each case changes one valid entry and names the result and the first message. 4294967306 is
    // 2 to the 32nd plus 10: cut to 32 bits it would be the existing cost centre 10, so it has to
    // be refused as too large and not wrap around.
    const Fall faelle[] = {
        {"valid", [](auto&) {}, 0, ""},
        {"unknown cost type", [](auto& e) { e.KostenArt.Aendere("999"); }, -10,
         "Eingegebene Nummer 999 konnte nicht als Kostenart gefunden werden."},
        {"a number that does not fit", [](auto& e) { e.KostenStelle.Aendere("4294967306"); }, -20,
         "Eingegebene Nummer 4294967306 konnte nicht als Kostenstelle gefunden werden."},
        {"area", [](auto& e) { e.KostenStelle.Aendere("30"); }, -1,
         "Eingegebene Nummer 30 ist keine bebuchbare Kostenstelle."},
        {"settled", [](auto& e) { e.KostenStelle.Aendere("40"); }, -1,
         "Abgerechnete Kostenstellen können nicht bebucht werden:  Bel.Dat. 05.03.2024  Bel.Nr. R1  KSt/KTr "
         "40  "
         "KoA 400  Betr. 100,00  Wertart: Betrag  Herkunft: Controlling"},
        {"no cost centre", [](auto& e) { e.KostenStelle.Aendere({}); }, -1, "Keine Kostenstelle eingegeben."},
        {"no cost centre yet",
         [](auto& e) {
             e.KostenStelle.Aendere({});
             e.Herkunft = Fibu;
         },
         0, ""},
        {"no cost type", [](auto& e) { e.KostenArt.Aendere({}); }, -1, "Keine Kostenart eingegeben."},
        {"no cost type, which the sender tells",
         [](auto& e) {
             // Without a cost type this entry is still refused, but no message is written for this
             // origin. The next case shows that an unknown origin does get one.
             e.KostenArt.Aendere({});
             e.Herkunft = Lohn;
         },
         -1, ""},
        {"no cost type, which no one else tells",
         [](auto& e) {
             e.KostenArt.Aendere({});
             e.Herkunft = 30;
         },
         -1, "Keine Kostenart eingegeben."},
        {"no amount", [](auto& e) { e.SetBetrag(0); }, 1, "Keinen Buchungsbetrag eingegeben"},
        {"an amount beside which others lose their cents", [](auto& e) { e.SetBetrag(-1e12); }, 1,
         "Der Wert ist zu groß."},
        {"value type", [](auto& e) { e.Wertart.Aendere(5); }, 1,
         "Ungültige Wertart eingegeben, zulässig 1 Gesamtkosten, 2 fix, 3 variabel, 4 Menge."},
        {"no date", [](auto& e) { e.BelegDatum.Aendere(PtDate(0)); }, 1, "Kein Belegdatum eingegeben."},
        {"account without cost type", [](auto& e) { e.Konto.Aendere("4711"); }, -1,
         "Dem Konto 4711 ist keine Kostenart zugeordnet."},
        {"unknown currency", [](auto& e) { e.WaehrungsID.Aendere("77"); }, 1, "Fehlerhafte WährungsID"},
        {"no rate", [](auto& e) { e.WaehrungsID.Aendere("9"); }, 1, "Kein Kurs eingegeben."},
        {"no rate for an amount that was corrected",
         [](auto& e) {
             e.SetBetrag(120);
             e.WaehrungsID.Aendere("9");
         },
         1, "Kein Kurs eingegeben."},
        {"converted already",
         [](auto& e) {
             // With this flag the amount counts as converted, so a missing rate is no error.
             e.WaehrungsID.Aendere("9");
             e.Flags = KostEingabePuffer::OhneUmrechnung;
         },
         0, ""},
    };
    // The currency is known but has no rate. This is what separates the cases with 9 from the
    // unknown 77.
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    for (const Fall& fall : faelle) {
        SCOPED_TRACE(fall.was);
        KostEingabePuffer eingabe = Eingabe({400, 10, 100});
        fall.aendere(eingabe);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        // The log grows across the cases. Only the first message after this mark is compared; an
        // empty text stands for none.
        const std::size_t vorher = host.log.Texts().size();
        EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Alles), fall.code);
        const std::vector<PtString> texte = host.log.Texts();
        EXPECT_EQ(texte.size() > vorher ? texte[vorher] : PtString(), fall.meldung);
    }
    KostEingabePuffer eingabe = Eingabe({400, 10, 100});
    eingabe.WaehrungsID.Aendere("9");
    // The rate is foreign units per unit of home currency: 100 / 1.25 = 80, of which 24 are fixed.
    eingabe.Kurs.Aendere(1.25);
    const Ref<TKostBelegI> fremd = Neu(eingabe);
    ASSERT_EQ(fremd->BucheUndAktualisiere(), 0);
    EXPECT_THAT(Maerz(400, 10), ElementsAre(24, 56, 0));

    KostEingabePuffer gelesen;
    ASSERT_EQ(fremd->Aendere(), 0);
    ASSERT_EQ(fremd->GetEingabe(gelesen, true), 0);
    EXPECT_EQ(gelesen.Betrag.wert, 80);
    EXPECT_FALSE(gelesen.Kurs.Is(Feld::Fehler)); // it is needed for another amount only

    // Also where the currency is no longer known.
    for (const char* const text : {"Lizenz", "Lizenzen"}) {
        gelesen.Text.Aendere(text);
        ASSERT_EQ(fremd->UpdateEingabe(gelesen), 0);
        ASSERT_EQ(fremd->BucheUndAktualisiere(), 0);
        EXPECT_EQ(fremd->GetRecord().m_WaehrungsBetrag, 100);
        EXPECT_THAT(Maerz(400, 10), ElementsAre(24, 56, 0));
        host.kurse.tabelle.waehrungen.clear();
        Ref<TWaehrung> waehrungen;
        ASSERT_EQ(host.Project().GetWaehrung(waehrungen.Out()), 0);
        waehrungen->ClearKursCache();
        ASSERT_EQ(fremd->GetEingabe(gelesen, true), 0);
    }
    // Changing the field alone leaves an amount that does not match the foreign one, and this is
    // refused. SetBetrag below marks the home amount as the one that was typed, so 90 is accepted
    // and 112.5 is derived from the voucher's own ratio of 100 to 80.
    gelesen.Betrag.Aendere(90); // which a rate has to explain
    EXPECT_NE(fremd->UpdateEingabe(gelesen), 0);

    // Unless it is corrected in home currency: the other amount follows.
    ASSERT_EQ(fremd->GetEingabe(gelesen, true), 0);
    gelesen.SetBetrag(90);
    ASSERT_EQ(fremd->UpdateEingabe(gelesen), 0);
    ASSERT_EQ(fremd->BucheUndAktualisiere(), 0);
    EXPECT_EQ(fremd->GetRecord().m_WaehrungsBetrag, 112.5);
    EXPECT_EQ(fremd->GetRecord().m_Waehrung, Key(9));
    EXPECT_THAT(Maerz(400, 10), ElementsAre(27, 63, 0));
}

TEST_F(Belege, AreConvertedWhereTheForeignAmountIsEnteredLast) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    KostEingabePuffer eingabe = Eingabe({400, 10, 100});
    eingabe.WaehrungsID.Aendere("9");
    eingabe.Kurs.Aendere(1.25);
    const Ref<TKostBelegI> beleg = Neu(eingabe);
    ASSERT_EQ(beleg->GetEingabe(eingabe, true), 0);
    eingabe.WaehrungsBetrag.Aendere(250); // the voucher's rate is still that of 100
    // The amount grows while it is typed. Each step must use the voucher's rate of 1.25, not one
    // worked out from the step before, or 0 and 0.01 would spoil it; 90 ends at 112.5.
    for (const double getippt : {0.0, 0.01, 90.0}) eingabe.SetBetrag(getippt);
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    EXPECT_EQ(beleg->GetRecord().m_Betrag, 90);
    EXPECT_EQ(beleg->GetRecord().m_WaehrungsBetrag, 112.5);

    // Now the foreign amount is the last one entered, so the home amount follows: 200 / 1.25 =
    // 160.
    eingabe.WaehrungsBetrag.Aendere(200);
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    EXPECT_EQ(beleg->GetRecord().m_Betrag, 160);
    eingabe.Reset();
    EXPECT_EQ(eingabe.Kurs.wert, 0) << "nobody entered it for the next one";

    eingabe.WaehrungsID.Aendere("9");
    eingabe.Kurs.Aendere(1.25);
    eingabe.SetBetrag(80);
    EXPECT_EQ(eingabe.WaehrungsBetrag.wert, 100);
    eingabe.Reset();
    eingabe.WaehrungsID.Aendere("2"); // whose rate is fixed
    eingabe.SetBetrag(80);
    EXPECT_EQ(eingabe.WaehrungsBetrag.wert, 80);

    // Dollars whose rate nobody knows have no amount yet, so the one in home currency is all that there is.
    eingabe.WaehrungsID.Aendere("9");
    eingabe.Kurs.wert = 0;
    EXPECT_NE(beleg->ValidateEingabe(eingabe, Melden::Alles), 0);
    // Without a rate the dollars are given up: the voucher is stored with 120 in home currency and
    // an empty currency key.
    eingabe.SetBetrag(120);
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    EXPECT_EQ(beleg->GetRecord().m_Betrag, 120);
    EXPECT_EQ(beleg->GetRecord().m_Waehrung, Key());
}

TEST_F(Belege, FollowWhatWasTypedInHomeCurrencyAtTheRateOfTheirOwn) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    host.kurse.tabelle.waehrungen.push_back({Key(10), "£", "GBP"});
    // Checking between two inputs must not change the outcome, so the same steps run with and
    // without it.
    for (const bool pruefen : {true, false}) {
        KostEingabePuffer eingabe = Eingabe({400, 10, 200});
        eingabe.WaehrungsID.Aendere("9");
        eingabe.Kurs.Aendere(1.25);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        ASSERT_EQ(beleg->GetEingabe(eingabe, true), 0);
        eingabe.SetBetrag(80);
        EXPECT_EQ(eingabe.WaehrungsBetrag.wert, 100);
        // The rate in the buffer belongs to the dollar. After the change of currency it no longer
        // counts, and a new one is asked for.
        eingabe.WaehrungsID.Aendere("10");
        if (pruefen) {
            EXPECT_NE(beleg->ValidateEingabe(eingabe, Melden::Alles), 0);
            EXPECT_EQ(host.log.Texts().back(), "Kein Kurs eingegeben.");
        }
        // The 80 were typed and stay. The foreign amount is worked out again at the new rate: 80 *
        // 0.8 = 64.
        eingabe.Kurs.Aendere(0.8);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        EXPECT_EQ(beleg->GetRecord().m_Betrag, 80);
        EXPECT_EQ(beleg->GetRecord().m_WaehrungsBetrag, 64);
    }
}

// Whatever is entered behind it, save for another foreign amount.
TEST_F(Belege, KeepAnAmountThatWasTypedInHomeCurrency) {
    host.kurse.tabelle.waehrungen.push_back({Key(9), "$", "USD"});
    const struct {
        const char* was;
        double fremdbetrag;
        const char* waehrung;
        void (*danach)(KostEingabePuffer& eingabe);
        double betrag;
    } faelle[] = {
        {"of few cents, whose rate is not exactly the fixed one", 1, "2", [](auto&) {}, 1000},
        {"a quantity", 195.58, "2", [](auto& e) { e.Wertart.Aendere(Belegwert::Menge); }, 1000},
        {"in home currency", 195.58, "2", [](auto& e) { e.WaehrungsID.Aendere(""); }, 1000},
        {"at another rate", 125, "9", [](auto& e) { e.Kurs.Aendere(1.5); }, 1000},
        {"in another foreign currency", 125, "9", [](auto& e) { e.WaehrungsID.Aendere("2"); }, 1000},
        {"another one in the end", 1, "2", [](auto& e) { e.WaehrungsBetrag.Aendere(195.58); }, 100},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.was);
        KostEingabePuffer eingabe = Eingabe({400, 10, fall.fremdbetrag});
        eingabe.WaehrungsID.Aendere(fall.waehrung);
        eingabe.Kurs.Aendere(1.25);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        ASSERT_EQ(beleg->GetEingabe(eingabe, true), 0);
        eingabe.SetBetrag(1000);
        fall.danach(eingabe);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
        EXPECT_EQ(beleg->GetRecord().m_Betrag, fall.betrag);
        KostEingabePuffer gelesen; // of the next mask
        ASSERT_EQ(beleg->Aendere(), 0);
        ASSERT_EQ(beleg->GetEingabe(gelesen, true), 0);
        // A later correction of the text alone must not convert again, or the amount would drift
        // with the rounded rate.
        gelesen.Text.Aendere("Lizenz");
        ASSERT_EQ(beleg->UpdateEingabe(gelesen), 0);
        EXPECT_EQ(beleg->GetRecord().m_Betrag, fall.betrag);
    }
}

TEST_F(Belege, HelpWhileTheyAreTyped) {
    Buche({400, 10, 100});
    KostEingabePuffer eingabe = Eingabe({400, 10, 0});
    Ref<TKostBelegI> beleg;
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
    // The missing amount makes the result 1, but the names and the balance are filled in all the
    // same and nothing is logged.
    EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Nichts), 1);
    EXPECT_EQ(eingabe.KostenArtBez, Art(400)->GetBezeichnung(-1));
    EXPECT_EQ(eingabe.Saldo, 100); // before there is an amount

    eingabe.Konto.Aendere("4711");
    // An account without a cost type is flagged and left as typed. The balance of the earlier cost
    // type must not remain beside it, so it goes to 0.
    EXPECT_EQ(beleg->ValidateEingabe(eingabe, Melden::Nichts), 1);
    EXPECT_EQ(eingabe.Konto.wert, "4711"); // wrong, but the user's
    EXPECT_TRUE(eingabe.Konto.Is(Feld::Fehler));
    EXPECT_EQ(eingabe.Saldo, 0);
}

TEST_F(Belege, AreShownInTheRecordOfAMask) {
    stapel = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
    KostEingabePuffer eingabe = Eingabe({400, 10, 100});
    eingabe.Link = "beleg.pdf";
    const Ref<TKostBelegI> beleg = Neu(eingabe);
    ASSERT_EQ(beleg->Buche(), 0);
    Buche({410, 20, 8});

    // The mask still holds another entry. Showing the voucher has to replace all of it, also
    // fields the voucher leaves empty, such as the sub-account.
    KostEingabePuffer maske = Eingabe({410, 20, 1});
    maske.Unterkonto.Aendere("7");
    EXPECT_EQ(beleg->GetBelege().FilterEingabeBeleg(maske, *beleg, 1), 0);
    EXPECT_EQ(maske.KostenStelle.wert, "10");
    EXPECT_EQ(maske.Unterkonto.wert, "0");
    EXPECT_EQ(maske.Link, "beleg.pdf");
    EXPECT_EQ(maske.Kontrollsumme.wert, 108);
    // The sum of the batch, 100 + 8, is only displayed. If it counted as changed, saving would
    // treat it as a control sum that the user had entered.
    EXPECT_FALSE(maske.Kontrollsumme.Is(Feld::Geaendert));
    EXPECT_TRUE(maske.Betrag.Is(Feld::NurLesen | Feld::Sichtbar));
    EXPECT_TRUE(maske.BelegDatum.Is(Feld::NurLesen)); // it follows when the batch is taken over
    EXPECT_FALSE(maske.BelegDatum.Is(Feld::Sichtbar));
    maske.SetSchreibschutz(0);
    EXPECT_FALSE(maske.Betrag.Is(Feld::NurLesen));

    maske.Reset(); // what stands in the fields is proposed for the next one
    EXPECT_EQ(maske.KostenStelle.wert, "10");
    // The proposed values no longer count as entered, unlike the currency. The link belongs to one
    // voucher and is not carried over.
    EXPECT_FALSE(maske.KostenStelle.Is(Feld::Gesetzt));
    EXPECT_TRUE(maske.WaehrungsID.Is(Feld::Gesetzt));
    EXPECT_EQ(maske.Link, "");
}

TEST_F(Belege, AreDescribedInOneLine) {
    KostEingabePuffer eingabe = Eingabe({400, 10, 0});
    eingabe.BelegNr.Aendere("12");
    eingabe.Wertart.Aendere(0);
    eingabe.KostenStelleBez = "Verwaltung";
    eingabe.Konto.Aendere("77");
    eingabe.KontoBez = "Huber";
    const PtString anfang = " Bel.Dat. 05.03.2024  Bel.Nr. 12  KSt/KTr 10 Verwaltung  KoA 400";
    // Amount and value type are 0 and therefore left out. The origin decides how the account is
    // shown: as client with its name, as a bare account number, or not at all.
    const std::pair<std::int32_t, PtString> faelle[] = {
        {KeineHerkunft, anfang},
        {Fibu, "10"},
        {Kanzlei, anfang + "  Herkunft: KANZLEI  Mandant: 77 Huber"},
        {Lohn, anfang + "  Herkunft: LOHN  Konto: 77"},
    };
    for (const auto& [herkunft, text] : faelle) {
        eingabe.Herkunft = herkunft;
        EXPECT_EQ(TKostBelegI::GetBuchungsInfoText(eingabe, 2), text);
    }
}

TEST_F(Belege, AnswerToAnEnteredControlSum) {
    const auto buche = [&](double betrag, double summe) {
        KostEingabePuffer eingabe = Eingabe({410, 10, betrag});
        // A negative number stands for no entry, since 0 is a valid control sum.
        if (summe >= 0) eingabe.Kontrollsumme.Aendere(summe);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
        return beleg;
    };
    const double& summe = stapel->GetRecord().m_Kontrollsumme;
    const Ref<TKostBelegI> erster = buche(10, -1);
    // The entered sum is the state before this voucher: 1000 + 5 = 1005. Earlier vouchers are
    // covered by it, so correcting the first one from 10 to 20 changes nothing.
    buche(5, 1000);
    EXPECT_EQ(summe, 1005);
    EXPECT_EQ(Aendere(*erster, {410, 10, 20}), 0); // before the entered sum: it stands
    EXPECT_EQ(summe, 1005);
    // An entered 0 starts the sum over: only the 7 count, and 9 after the correction.
    const Ref<TKostBelegI> letzter = buche(7, 0);
    EXPECT_EQ(summe, 7);
    EXPECT_EQ(Aendere(*letzter, {410, 10, 9}), 0);
    EXPECT_EQ(summe, 9);

    // Where the last one goes, the one before counts again.
    Buchungslauf lauf(*Wj());
    for (const double eingegeben : {100, 200}) {
        KostEingabePuffer eingabe = Eingabe({410, 10, 1});
        eingabe.Kontrollsumme.Aendere(eingegeben);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        EXPECT_EQ(beleg->Buche(lauf), 0);
        if (eingegeben == 200) {
            EXPECT_EQ(beleg->Loesche(lauf), 0);
        }
    }
    EXPECT_EQ(lauf.Commit(), 0);
    EXPECT_EQ(summe, 200);
    // This voucher was booked before those with an entered sum, so raising it from 9 to 50 leaves
    // the 200 alone.
    KostEingabePuffer mehr = Eingabe({410, 10, 50});
    EXPECT_EQ(letzter->UpdateEingabe(mehr), 0);
    EXPECT_EQ(letzter->BucheUndAktualisiere(), 0);
    EXPECT_EQ(summe, 200);

    // A batch without vouchers has nothing to add up.
    EXPECT_EQ(stapel->DeleteStapel(), 0);
    EXPECT_EQ(summe, 0);
    // The entered 300 go with the only voucher; an empty batch falls back to 0, and the next
    // voucher starts from there.
    EXPECT_EQ(buche(5, 300)->Loesche(), 0);
    EXPECT_EQ(summe, 0);
    buche(5, -1);
    EXPECT_EQ(summe, 5);
}

// Also those that recur since before.
TEST_F(Belege, AreQuantitiesWhereTheAccountingKeepsTheAmounts) {
    const Ref<TKostBuchungsstapel> maerz = stapel, dauer = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
    stapel = dauer;
    // Recurring vouchers have to be entered before the switch below, because afterwards amounts
    // are refused.
    Buche({410, 10, 1200});
    Buche({410, 10, 3, Belegwert::Menge});
    for (const Ref<KostBeleg>& vorlage : dauer->GetRecord().m_setKostBelege) {
        vorlage->m_KostenStelle = 1;
        ASSERT_EQ(vorlage->Store(), 0);
    }
    WirdKompakt(host);

    stapel = maerz;
    Buche({410, 1, 5, Belegwert::Menge});
    const PtString grund = "Die Beträge der Kostenarten führt die Finanzbuchhaltung. Gebucht werden können "
                           "nur Mengen (Wertart 4)";
    // Each of the three value types that stand for an amount is refused when the entry is taken
    // over, and the field is marked.
    for (const std::int32_t wertart : {Belegwert::Gesamt, Belegwert::Fix, Belegwert::Variabel}) {
        KostEingabePuffer eingabe = Eingabe({410, 1, 100, wertart});
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*maerz)->GetNew(beleg.Out()), 0);
        EXPECT_EQ(beleg->UpdateEingabe(eingabe), Status::Failed) << wertart;
        EXPECT_TRUE(eingabe.Wertart.Is(Feld::Fehler));
        EXPECT_EQ(host.log.Texts().back(), grund + ".");
    }
    Ref<TKostBuchungsstapel> neuer;
    // Of the two recurring vouchers only the quantity is taken over, and the result 1 tells that
    // something was left out. The 3 join the 5 booked above; the 1200 do not appear.
    EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DoDauerbuchungsstapel(Periode({2024, 3, 1}), neuer.Out(), *dauer),
              1);
    EXPECT_EQ(neuer->GetCountBelege(), 1);
    EXPECT_THAT(Maerz(410, 1), ElementsAre(0, 0, 8));
}
