/*
 * Checks the two ways in which other accounting programs hand postings to the cost accounting:
 * whole runs through TKostBuchung and single lines through TKostDirektStapel. The first fixture
 * gives both units their account ranges, opens a run with Lauf, and reads back batches with Stapel
 * and values with Maerz. A run goes from Open over any number of Insert calls to Close, and Clear
 * makes room for it by removing earlier batches. The second fixture builds on the first and ties
 * its batch to a guid, so that a batch opened again still has its former lines.
 */
#include "autohaus.h"
#include "buchungen.h"
#include "fwcore/kostbuchung.h"
#include "rows/kontenbereiche.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Accounts 4000 to 4099 and wage type 100 feed cost type 410, and "KOST 2" is in use, too, with the same
// cost type and no cost centre.
class Schnittstellen : public Buchungen {
protected:
    Schnittstellen() {
        Zeile(410, TKostZeile::Kostenart, 1);
        // Index 0 is the unit that messages call Kost 1, and index 1 is Kost 2.
        for (const std::int32_t kreis : {0, 1}) {
            Konten(kreis, 0, 4000, 4099);
            Konten(kreis, 1, 100, 100);
            EinstellungVon(kreis, [](TKostKreis& unit) { unit.SetUsed(); });
        }
    }

    // quelle tells what the range counts: 0 for accounts of the financial accounting, 1 for wage
    // types. Both ends belong to it, so 100 to 100 is a single wage type.
    void Konten(std::int32_t kreis, std::int32_t quelle, double von, double bis) {
        Ref<TKontenbereich> bereich;
        EXPECT_EQ(
            TKontenbereiche(host.Kreis(kreis)).CreateKontenbereich(410, quelle, von, bis, bereich.Out()), 0);
    }
    template<class F> void EinstellungVon(std::int32_t kreis, F change) {
        TKostKreis& unit = host.Kreis(kreis);
        EXPECT_EQ(unit.LockObject(), 0);
        change(unit);
        EXPECT_EQ(unit.SaveDBObj(), 0);
        EXPECT_EQ(unit.UnLockObject(), 0);
    }

    // With ersetzen 1, Clear may remove the batches of earlier runs; with 0 it removes none. Open
    // itself leaves them in place.
    Ref<TKostBuchung> Lauf(std::int32_t herkunft = Fibu, const char* name = "Übernahme",
                           std::int32_t ersetzen = 1) {
        Ref<TKostBuchung> lauf;
        EXPECT_EQ(host.Project().GetInterface({18, 0, 18}, lauf.OutObject()), 0);
        EXPECT_EQ(lauf->Open(herkunft, name, {2024, 3, 31}, ersetzen), 0);
        return lauf;
    }
    // Account 4000 on cost centre 10 in both units.
    static TKostEingabe Posten(double betrag, std::int32_t kreise = 1) {
        TKostEingabe eingabe;
        // A set of bits: 1 for the first unit, 2 for the second, 3 for both and 0 for neither.
        // Insert answers in the same bits which units refused the posting, apart from codes such
        // as NameVergeben.
        eingabe.m_Kost = kreise;
        eingabe.m_BelegNr = "R7";
        eingabe.m_Belegdatum = {2024, 3, 5};
        eingabe.m_dKonto = 4000;
        eingabe.m_KostenStelle[0] = eingabe.m_KostenStelle[1] = 10;
        eingabe.m_Betrag = betrag;
        eingabe.m_Buchungsarten = 1;
        return eingabe;
    }
    static std::int32_t Insert(TKostBuchung& lauf, TKostEingabe eingabe) { return lauf.Insert(eingabe); }

    // Vouchers by batch, as "name: amount amount".
    std::vector<std::string> Stapel(std::int32_t kreis = 0) {
        std::vector<std::string> texte;
        const Ref<TKostWJ> wj = Wj(2024, kreis);
        TKostBuchungsstapelWJ alle(*wj, TKostBuchungsstapelWJ::MitHerkunft);
        for (const auto& each : Walk<TKostBuchungsstapel>(alle)) {
            // Batches of the cost accounting itself, such as the one in stapel, are left out, so
            // that just the work of the interface remains.
            if (each->GetRecord().m_Herkunft == Kostenrechnung) continue;
            texte.push_back(each->GetRecord().m_ObjektBezeichnung.Utf8() + ":");
            for (const Ref<KostBeleg>& beleg : each->GetRecord().m_setKostBelege)
                texte.back() += " " + PtString(beleg->m_Betrag).Utf8();
        }
        return texte;
    }
    using Buchungen::Stapel;
};

TEST_F(Schnittstellen, TakePostingsOverIntoOneBatchOfEachUnit) {
    const Ref<TKostBuchung> lauf = Lauf();
    TKostEingabe eingabe = Posten(100, 3);
    eingabe.m_Menge = 5;
    eingabe.m_strZusatz = "link";
    eingabe.m_pDbObj = &stapel->GetRecord();
    EXPECT_EQ(lauf->Insert(eingabe), 0);
    EXPECT_FALSE(host.Base().InUnit()); // it is on the disk
    // A posting without amount and quantity, or for no unit, counts as success but leaves no
    // voucher.
    EXPECT_EQ(Insert(*lauf, Posten(0, 3)), 0);
    EXPECT_EQ(Insert(*lauf, Posten(7, 0)), 0);
    TKostEingabe nurMenge = Posten(0);
    nurMenge.m_Menge = 2;
    EXPECT_EQ(Insert(*lauf, nurMenge), 0);
    EXPECT_EQ(lauf->Close(), 0);

    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 7));
    // Amount and quantity become vouchers of their own: 100 and 5 from the first posting, 2 from
    // the last one, which went to the first unit alone. In the values the quantities add up to 7.
    EXPECT_THAT(Stapel(), ElementsAre("Übernahme: 100 5 2"));
    EXPECT_THAT(Stapel(1), ElementsAre("Übernahme: 100 5"));
    EXPECT_THAT(host.log.Texts(Severity::Info),
                ElementsAre("Die Kostenstelle 10 (Automatische Anlage) wurde in Kost 2 "
                            "angelegt. Bitte korrigieren Sie die Bezeichnung."));

    Ref<TKostBuchungsstapel> gefunden;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(gefunden.Out(), "Übernahme"), 0);
    EXPECT_EQ(gefunden->GetRecord().m_sArt, 5);
    Ref<KostBeleg> beleg;
    ASSERT_EQ(gefunden->GetRecord().m_setKostBelege.Get(beleg.Out(), 0), 0);
    EXPECT_EQ(beleg->m_BelegNr, "R7");
    EXPECT_EQ(beleg->m_dKonto, 4000);
    EXPECT_EQ(beleg->m_Link, "link");
    EXPECT_EQ(beleg->m_Quelle.Id(), stapel->GetRecord().Id());
}

TEST_F(Schnittstellen, NameNewCostCentresInTheCarTrade) {
    WirdAutohaus(host, 1);
    const Ref<TKostBuchung> lauf = Lauf();
    EXPECT_EQ(Insert(*lauf, Posten(100, 3)), 0);
    EXPECT_EQ(host.Kreis(1).GetStellenBezeichnung(10, false, -1), "Automatische Anlage");
    // Only the cost centre of the second unit changes. This one gets a name put together from
    // several parts, while 10 had to make do with the default name even in the car trade.
    TKostEingabe eingabe = Posten(100, 3);
    eingabe.m_KostenStelle[1] = 11'050'207;
    EXPECT_EQ(Insert(*lauf, eingabe), 0);
    EXPECT_EQ(host.Kreis(1).GetStellenBezeichnung(11'050'207, false, -1),
              "Beta.Nordstadt.Neuwagen.Privatkunden.Verkauf");
}

TEST_F(Schnittstellen, ReplaceTheBatchesOfAnEarlierRun) {
    Ref<TKostBuchung> lauf = Lauf();
    EXPECT_EQ(Insert(*lauf, Posten(100)), 0);
    EXPECT_EQ(lauf->Open(Fibu, "Andere", {2024, 3, 31}, 1), 0); // ends the first run
    EXPECT_EQ(Insert(*lauf, Posten(10)), 0);
    EXPECT_THAT(Stapel(), ElementsAre("Andere: 10", "Übernahme: 100"));

    lauf = Lauf();
    EXPECT_EQ(lauf->TestForStapel(PtDate(0), "Übernahme", 5), 0);
    EXPECT_EQ(lauf->TestForStapel(PtDate(0), "Übernahme", 1), -1);
    // The clash with the earlier batch shows up at the first posting and not in Open. This refusal
    // is the 1 that Close returns below.
    EXPECT_EQ(Insert(*lauf, Posten(5)), TKostBuchungsstapelWJ::NameVergeben);
    EXPECT_EQ(lauf->Clear(2, ""), 0);
    EXPECT_EQ(lauf->Clear(1, "Übernahme"), 0); // only "KOST 2"
    // Clear takes the index of the unit and returns how many batches it removed. With the 100
    // gone, the 10 of "Andere" and the new 5 make 15.
    EXPECT_EQ(lauf->Clear(0, "Übernahme"), 1);
    EXPECT_EQ(Insert(*lauf, Posten(5)), 0);
    EXPECT_EQ(lauf->Close(), 1);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 15, 0));

    lauf = Lauf(Fibu, "Übernahme", 0);
    EXPECT_EQ(lauf->Clear(2, "Übernahme"), 0);
    EXPECT_THAT(Stapel(), ElementsAre("Andere: 10", "Übernahme: 5"));
}

TEST_F(Schnittstellen, TellWhyAPostingWasRefusedAndGoOn) {
    // The cases below need all three steps: cost centre 30 is a range over 10 and 20, 40 is
    // settled, and missing cost centres may no longer be created.
    Stelle(30, {10, 20});
    Aendere(Stelle(40), [](TKostStelle& alte) { alte.SetAbgerechnet(true, {2024, 1, 31}); });
    ASSERT_EQ(host.Project().SetKStNichtAnlegen(true), 0);
    // Each case changes a posting that would be accepted as it is. A null meldung means that
    // nothing may be logged.
    struct Fall {
        std::function<void(TKostEingabe&)> aendere;
        std::int32_t result;
        const char* meldung;
    };
    const Fall faelle[] = {
        {[](auto& e) { e.m_dKonto = 4711; }, 1, "Keine Kostenart für Konto 4711 in Kost 1 angelegt."},
        {[](auto& e) {
             e.m_dKonto = 4711;
             e.m_dUnterkonto = 2;
         },
         1, "Keine Kostenart für Konto 4711 mit Unterkonto 2 in Kost 1 angelegt."},
        {[](auto& e) { e.m_KostenStelle[0] = 900; }, 1,
         "Keine Kostenstelle mit Nummer 900 in Kost 1 vorhanden. Die Kostenstellen-Anlage durch "
         "Importschnittstellen ist nicht gestattet."},
        {[](auto& e) { e.m_KostenStelle[0] = 30; }, 1,
         "Eingegebene Nummer 30 ist keine bebuchbare Kostenstelle."},
        {[](auto& e) { e.m_KostenStelle[0] = 40; }, 1, "Abgerechnete Kostenstellen können nicht bebucht"},
        {[](auto& e) { e.m_Waehrung = 77; }, 1, "Fehlerhafte WährungsID"},
        {[](auto& e) {
             // The first unit fails on cost type 999, and the second must still book. It has no
             // cost centre 10 and may not create one, so it gets 0 instead. The result 1 names the
             // first unit alone.
             e.m_Kost = 3;
             e.m_KostenArt[0] = 999;
             e.m_KostenStelle[1] = 0;
         },
         1, "Eingegebene Nummer 999 konnte nicht als Kostenart gefunden werden."},
        {[](auto& e) { e.m_KostenStelle[0] = 0; }, 0, nullptr}, // is distributed later
    };
    const Ref<TKostBuchung> lauf = Lauf();
    for (const Fall& fall : faelle) {
        TKostEingabe eingabe = Posten(10);
        fall.aendere(eingabe);
        const std::size_t vorher = host.log.Texts().size();
        EXPECT_EQ(lauf->Insert(eingabe), fall.result);
        const std::vector<PtString> texte = host.log.Texts();
        ASSERT_EQ(texte.size() > vorher, fall.meldung != nullptr);
        if (!fall.meldung) continue;
        EXPECT_THAT(texte[vorher].Utf8(), HasSubstr(fall.meldung));
    }
    // Close returns how many postings were refused, here seven of the eight cases.
    EXPECT_EQ(lauf->Close(), 7);
    EXPECT_THAT(Stapel(), ElementsAre("Übernahme: 10"));
    EXPECT_THAT(Stapel(1), ElementsAre("Übernahme: 10")); // its other unit refused

    const std::size_t vorher = host.log.Texts().size();
    lauf->m_bStill = true;
    ASSERT_EQ(lauf->Open(Fibu, "Still", {2024, 3, 31}, 0), 0);
    TKostEingabe ohneKostenart = Posten(10);
    ohneKostenart.m_dKonto = 4711;
    EXPECT_EQ(lauf->Insert(ohneKostenart), 1);
    EXPECT_EQ(host.log.Texts().size(), vorher);
    EXPECT_EQ(lauf->Open(18, "", {2024, 3, 31}, 0), -2);

    Ref<TKostBuchung> ohne; // a project that could not be loaded
    KostProjekt* const keiner = nullptr;
    const auto projekt = MakeRef<TKostProjectImp>(&host.Mandant(), keiner);
    ASSERT_EQ(projekt->GetInterface({18, 0, 18}, ohne.OutObject()), 0);
    EXPECT_EQ(ohne->Open(Fibu, "", {2024, 3, 31}, 0), -2);
    EXPECT_EQ(Insert(*ohne, Posten(1)), 1);
}

TEST_F(Schnittstellen, ConvertAmountsAndWantTheSameHomeCurrency) {
    const Ref<TKostBuchung> lauf = Lauf();
    // Currency 2 is the mark and 1 the euro. At the fixed rate of 1.95583 marks to the euro,
    // 195.583 marks arrive as 100 euros.
    TKostEingabe mark = Posten(195.583);
    mark.m_Waehrung = 2;
    EXPECT_EQ(lauf->Insert(mark), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0));

    // Only the first unit leaves the euro, yet the posting is refused for both, with a single
    // message. Close returns 1 because it counts postings and not units.
    EinstellungVon(0, [](TKostKreis& unit) { (void)unit.SetWaehrungsSL(2); });
    TKostEingabe euro = Posten(5, 3);
    euro.m_Waehrung = 1;
    EXPECT_EQ(lauf->Insert(euro), 3);
    EXPECT_EQ(lauf->Close(), 1);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Hauswährung in der Rechnungswesen ist Euro. Die Hauswährung in Controlling "
                            "muss vor der Datenübernahme auch auf Euro umgestellt werden."));
    EXPECT_THAT(Stapel(1), IsEmpty());
}

TEST_F(Schnittstellen, KnowWageTypesAndHidePersons) {
    // The units differ on purpose. The first looks the number up among the wage types, where 100
    // leads to cost type 410, and the second takes it as a cost type. The first also hides the
    // voucher number of the sender, so R7 is stored as 1 there.
    EinstellungVon(0, [](TKostKreis& unit) {
        (void)unit.SetPersNr(false);
        (void)unit.SetRngKavsLohn(true);
    });
    EinstellungVon(1, [](TKostKreis& unit) {
        (void)unit.SetPersNr(true);
        (void)unit.SetRngKavsLohn(false);
    });
    const Ref<TKostBuchung> lauf = Lauf(Lohn);
    TKostEingabe lohnart = Posten(1000, 3);
    lohnart.m_KostenArt[0] = 100; // a wage type
    lohnart.m_KostenArt[1] = 410;
    EXPECT_EQ(lauf->Insert(lohnart), 0);
    lohnart.m_KostenArt[0] = 101;
    EXPECT_EQ(lauf->Insert(lohnart), 1);
    EXPECT_THAT(host.log.Texts(), Contains("Keine Kostenart für Lohnart 101 in Kost 1 angelegt."));
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 1000, 0));
    for (const std::int32_t kreis : {0, 1}) {
        Ref<TKostBuchungsstapel> gefunden;
        Ref<KostBeleg> beleg;
        const Ref<TKostWJ> wj = Wj(2024, kreis);
        ASSERT_EQ(TKostBuchungsstapelWJ(*wj).FindStapelWithName(gefunden.Out(), "Übernahme"), 0);
        ASSERT_EQ(gefunden->GetRecord().m_setKostBelege.Get(beleg.Out(), 0), 0);
        EXPECT_EQ(beleg->m_BelegNr, kreis ? "R7" : "1");
    }
}

TEST_F(Schnittstellen, PostByMonthWhereTheSenderWantsIt) {
    const Ref<TKostBuchung> lauf = Lauf();
    const auto monatlich = [&](std::int32_t monat, double betrag) {
        TKostEingabe eingabe = Posten(betrag);
        eingabe.m_Periodendatum = {2024, monat, 1};
        return lauf->Insert(eingabe);
    };
    lauf->m_bMonatsstapel = true;
    host.clock.Set({2024, 4, 2}, {14, 7, 0});
    ASSERT_EQ(lauf->Open(Lohn, "", {2024, 3, 31}, 1), 0);
    // The wage ranges do not hold account 4000 yet, so all three are refused. Their batches for
    // February and March have been created all the same, and the first Clear below counts these
    // two.
    for (const std::int32_t monat : {2, 3, 2}) EXPECT_EQ(monatlich(monat, monat), 1);
    lauf->Close();
    Konten(0, 1, 4000, 4000);
    ASSERT_EQ(lauf->Open(Lohn, "", {2024, 3, 31}, 1), 0);
    EXPECT_EQ(lauf->Clear(0, ""), 2); // left by the postings that were refused
    EXPECT_EQ(monatlich(5, 1), 0);
    EXPECT_EQ(lauf->Clear(2, "M"), 1); // also what the run itself has posted
    // The amount equals the month, so February collects 2 and 2 in one batch and March gets 3.
    for (const std::int32_t monat : {2, 3, 2}) EXPECT_EQ(monatlich(monat, monat), 0);
    EXPECT_THAT(Stapel(), ElementsAre("QTRM Leistung aus 3.2024 in 2.2024 / 02.04.2024 14:07: 2 2",
                                      "QTRM Leistung aus 3.2024 in 3.2024 / 02.04.2024 14:07: 3"));
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 4, 3}));

    // February is closed from here on: Clear removes only the batch of March, February keeps its
    // 4, and a posting for January finds no year to book in.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 2, 1}), 0);
    EXPECT_EQ(lauf->Clear(0, ""), 1);
    EXPECT_EQ(monatlich(1, 1), 1);
    EXPECT_EQ(host.log.Texts().back(),
              "Zu dem Datum 01.01.2024 wurde im Controlling kein bebuchbares Wirtschaftsjahr gefunden.");
    EXPECT_EQ(Frage(410, 10).monate, Monate({0, 4}));
}

// The amount waits for its cost centre, and its quantity with it.
TEST_F(Schnittstellen, KeepWhatCannotReachTheValuesYet) {
    const Ref<TKostBuchung> lauf = Lauf();
    TKostEingabe eingabe = Posten(100, 3);
    eingabe.m_Menge = 5;
    EXPECT_EQ(lauf->Insert(eingabe), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    {
        // The other login holds the values of cost centre 10 in the first unit. Insert reports 1
        // for that unit, but the voucher stays in the batch, booked and not posted, and the values
        // keep 100 and 5.
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        eingabe.m_Betrag = 30;
        EXPECT_EQ(lauf->Insert(eingabe), 1);
    }
    EXPECT_EQ(lauf->Close(), 1);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 5));
    Ref<TKostBuchungsstapel> gefunden;
    ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(gefunden.Out(), "Übernahme"), 0);
    // Posting the batch later picks up what waits there: 100 + 30, and 5 + 5 because m_Menge was
    // left at 5.
    EXPECT_EQ(gefunden->AktualisiereStapel(), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 130, 10));
}

// --- single lines of the financial accounting

class Direktstapel : public Schnittstellen {
protected:
    // The result is empty when the batch cannot be opened. As guid stays the same within a test, a
    // later call for the same month finds the batch again.
    Ref<TKostDirektStapel> Oeffne(const PtDate& datum = {2024, 3, 31}) {
        Ref<TKostDirektStapel> direkt;
        (void)host.Project().GetKostDirektstapel(guid, Fibu, datum, "März", direkt.Out());
        return direkt;
    }
    // The defaults make a line that is accepted, so a test names only what it changes.
    struct Zeile {
        std::uint32_t nummer = 4711;
        double wert = 100;
        std::uint32_t kst = 10;
        double konto = 4000;
        std::int32_t wertart = 1;
        std::int32_t art = 1;
        std::int32_t kreis = 0;
    };
    static Status Buche(TKostDirektStapel& direkt, const Zeile& zeile) {
        return direkt.AktualisiereBuchung(zeile.nummer, {2024, 3, 5}, zeile.konto, 0, " A12 ", 0, zeile.kst,
                                          "Miete", zeile.wert, zeile.art, "", nullptr, zeile.kreis,
                                          zeile.wertart);
    }

    VxGUID guid = VxGUID::New();
};

TEST_F(Direktstapel, PostAndReplaceSingleLines) {
    Ref<TKostDirektStapel> direkt = Oeffne();
    ASSERT_TRUE(direkt);
    EXPECT_EQ(Buche(*direkt, {}), 0);
    // With wertart 4 the value is a quantity, so number 4711 now has two vouchers, 100 and 3.
    // DeleteBuchung removes both and leaves 47110, although it begins with the same digits.
    EXPECT_EQ(Buche(*direkt, {.wert = 3, .wertart = 4}), 0);
    EXPECT_EQ(Buche(*direkt, {.nummer = 47110, .wert = 8}), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 108, 3));
    EXPECT_EQ(direkt->DeleteBuchung(4711, nullptr, 0), 0);
    EXPECT_EQ(Buche(*direkt, {.wert = 50}), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 58, 0));

    const std::string name = "QTRM 03.2024 / März / " + guid.Text().Utf8() + ":";
    EXPECT_THAT(Stapel(), ElementsAre(name + " 8 50"));
    EXPECT_THAT(Stapel(1), ElementsAre(name));
    direkt.Clear();
    EXPECT_THAT(Stapel(1), IsEmpty()); // nothing was posted there

    // Another day of the same month and the same guid lead to the batch from before, whose total
    // becomes 8 + 50 + 1 = 59.
    direkt = Oeffne({2024, 3, 1});
    EXPECT_EQ(Buche(*direkt, {.wert = 1}), 0);
    Ref<TKostBuchungsstapel> gefunden;
    Ref<KostBeleg> beleg;
    TKostBuchungsstapelWJ erzeugte(*Wj(), TKostBuchungsstapelWJ::Erzeugte);
    ASSERT_EQ(erzeugte.FindStapelWithGUID(gefunden.Out(), guid), 0);
    EXPECT_EQ(gefunden->GetRecord().m_Kontrollsumme, 59);
    ASSERT_EQ(gefunden->GetRecord().m_setKostBelege.Get(beleg.Out(), 0), 0);
    EXPECT_EQ(beleg->m_BelegNr, "A12");
    EXPECT_EQ(direkt->DeleteBuchungsStapel(), 0);
    EXPECT_EQ(Buche(*direkt, {}), -1);
    EXPECT_THAT(Stapel(), IsEmpty());
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 0, 0));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

TEST_F(Direktstapel, RefuseWhatCannotBeBooked) {
    Stelle(30, {10, 20});
    Aendere(Stelle(40), [](TKostStelle& alte) { alte.SetAbgerechnet(true, {2024, 1, 31}); });
    const Ref<TKostDirektStapel> direkt = Oeffne();
    ASSERT_TRUE(direkt);
    ASSERT_EQ(direkt->SetSofortAktualisieren(false), 0);
    // The check and the booking have to agree: ValidateAndPrepare and AktualisiereBuchung must
    // give the same result, with one message each.
    const auto erwarte = [&](const Zeile& zeile, std::int32_t result, const char* meldung) {
        std::uint32_t koa = 0;
        for (const bool pruefen : {true, false}) {
            const std::size_t vorher = host.log.Entries().size();
            EXPECT_EQ(pruefen ? direkt->ValidateAndPrepare(PtDate(0), zeile.konto, 0, zeile.kst, zeile.kreis,
                                                           zeile.art, koa)
                              : Buche(*direkt, zeile),
                      result);
            ASSERT_EQ(host.log.Entries().size(), vorher + 1);
            EXPECT_EQ(host.log.Entries().back().text, meldung);
        }
    };
    erwarte({.konto = 4711}, -1, "Keine Kostenart für Konto 4711 in Kost 1 angelegt.");
    // With art 4 a missing cost type is only reported. The result is 0, yet no voucher is made, as
    // the empty batch at the end shows.
    erwarte({.konto = 4711, .art = 4}, 0,
            "Der AB-Buchung von Konto 4711 ist in Kost 1 keine Kostenart zugeordnet.");
    erwarte({.kst = 30}, -1,
            "Die Kostenstelle: 30,  in Kost 1 ist ein Bereich und kann nicht bebucht werden.");
    erwarte({.kst = 40}, -1, "Die Kostenstelle: 40,  in Kost 1 ist abgerechnet.");
    ASSERT_EQ(host.Project().SetKStNichtAnlegen(true), 0);
    erwarte({.kst = 900, .kreis = 1}, -1, "Keine Kostenstelle mit Nummer 900 in Kost 2 vorhanden.");
    EXPECT_EQ(Buche(*direkt, {.kreis = 2}), -1);
    EXPECT_EQ(direkt->DeleteBuchung(4711, nullptr, 2), -1);
    EXPECT_THAT(Stapel(), ElementsAre(testing::EndsWith(":")));
}

TEST_F(Direktstapel, HoldTheCostCentresOfSeveralLines) {
    const Ref<TKostDirektStapel> direkt = Oeffne();
    ASSERT_TRUE(direkt);
    std::uint32_t koa = 0;
    const auto bereite = [&](std::uint32_t kst) {
        return direkt->ValidateAndPrepare(PtDate(0), 4000, 0, kst, 0, 1, koa);
    };
    // Cost centre 10 has to be held for later lines, which needs the multi mode, so it is refused
    // before StartMultiMode. Cost centre 0 leaves nothing to hold and passes, with koa set from
    // the account range.
    EXPECT_EQ(bereite(10), -1);
    EXPECT_EQ(bereite(0), 0);
    EXPECT_EQ(koa, 410);
    ASSERT_EQ(direkt->StartMultiMode(), 0);
    EXPECT_EQ(bereite(10), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    const auto anderer = host.OtherLogin();
    EXPECT_NE(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(Buche(*direkt, {}), 0);
    EXPECT_EQ(direkt->EndMultiMode(), 0);
    ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);

    // The multi mode is over and the other login holds the values now. The result is still 0: the
    // voucher is in the batch, the values stay at 100, and the log asks for a later posting.
    EXPECT_EQ(Buche(*direkt, {.wert = 7}), 0); // booked, and posted later
    EXPECT_EQ(host.log.Texts().back(), "Fehler beim Aktualisieren der Kost-Buchung. Der Systemstapel muss "
                                       "explizit aktualisiert werden.");
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0));
}

TEST_F(Direktstapel, GiveTheCostCentresBackHoweverTheyEnd) {
    const auto anderer = host.OtherLogin();
    for (const bool loeschen : {true, false}) {
        Ref<TKostDirektStapel> direkt = Oeffne();
        ASSERT_TRUE(direkt);
        ASSERT_EQ(direkt->StartMultiMode(), 0);
        std::uint32_t koa = 0;
        ASSERT_EQ(direkt->ValidateAndPrepare(PtDate(0), 4000, 0, 10, 0, 1, koa), 0);
        // One round deletes the batch before it ends the mode, the other just drops the object
        // without EndMultiMode. Both have to release the cost centre.
        if (loeschen) {
            EXPECT_EQ(direkt->DeleteBuchungsStapel(), 0);
            EXPECT_EQ(direkt->EndMultiMode(), 0);
        }
        direkt.Clear();
        Ref<TKostWerteKSt> werte;
        ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
        const std::int32_t id = werte->GetRecord()->Id().id;
        EXPECT_EQ(anderer->Lock(id, LockMode::Write), 0) << loeschen;
        // If this lock stayed, the next round could not hold the cost centre itself.
        EXPECT_EQ(anderer->UnLock(id, LockMode::Write), 0);
    }
}

// The financial accounting stores its own posting in the same unit of work.
TEST_F(Direktstapel, LeaveTheSendersUnitOfWorkAsItWasWhenALineIsRefused) {
    const Ref<TKostDirektStapel> direkt = Oeffne();
    ASSERT_TRUE(direkt);
    EXPECT_EQ(Buche(*direkt, {}), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    const Ref<TKostWJ> wj = Wj();
    wj->GetRecord()->m_ulFlags |= 0x2; // the next year was brought forward from it
    ASSERT_EQ(wj->GetRecord()->Store(), 0);

    const auto anderer = host.OtherLogin();
    ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
    UnitOfWork unit(host.Base());
    // The delete fails on the locked values inside the unit of work of the sender. It may undo
    // only its own steps, so that the mark on the year is kept and the sender can still book 4712
    // and commit.
    EXPECT_NE(direkt->DeleteBuchung(4711, nullptr, 0), 0);
    EXPECT_TRUE(wj->IsVortragUpToDate());
    EXPECT_EQ(Buche(*direkt, {.nummer = 4712, .wert = 20, .kst = 20}), 0);
    EXPECT_EQ(unit.Commit(), 0);
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0));
    EXPECT_THAT(Maerz(410, 20), ElementsAre(0, 20, 0));
}

TEST_F(Direktstapel, NeedAnOpenMonthInBothUnitsAndABatchThatNobodyEdits) {
    {
        const Ref<TKostDirektStapel> direkt = Oeffne();
        EXPECT_EQ(Buche(*direkt, {}), 0);
        const Ref<TKostDirektStapel> zweiter = Oeffne();
        // The first object holds the batch as long as it lives. The second is created all the same
        // but cannot book, and the 100 is still there after its DeleteBuchung.
        EXPECT_EQ(Buche(*zweiter, {}), -1);
        EXPECT_EQ(zweiter->DeleteBuchung(4711, nullptr, 0), 0);
    }
    EXPECT_THAT(Maerz(410, 10), ElementsAre(0, 100, 0));
    EXPECT_FALSE(Oeffne({2026, 1, 1}));
    // Only the year of the second unit goes back to planning, and that is enough to keep April
    // from opening, although the first unit is ready.
    ASSERT_EQ(Wj(2024, 1)->OpenPlanWJ(true), 0);
    EXPECT_FALSE(Oeffne({2024, 4, 1}));
    EXPECT_EQ(host.log.Texts().back(), "Das Buchungsdatum ist im Controlling gesperrt.");
    EXPECT_THAT(Stapel(), testing::SizeIs(1)); // none was left in the other unit
}

// Nothing may take it for a client in which nobody ever posted.
TEST_F(Direktstapel, SayWhenTheFileCannotBeRead) {
    const Ref<TKostDirektStapel> direkt = Oeffne();
    ASSERT_TRUE(direkt);
    ASSERT_EQ(Buche(*direkt, {}), 0);
    // The renamed columns make queries fail while the file itself stays open. Such a failure must
    // come back as an error and not look like a voucher that was not found. The sqlite3 program
    // has to be on the path.
    const std::string command = std::string("sqlite3 '") + host.Base().File().Native() +
                                "' 'ALTER TABLE KostBeleg RENAME COLUMN m_strFibuBeleg TO x; "
                                "ALTER TABLE KostBeleg RENAME COLUMN m_KostenStelle TO y'";
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_NE(direkt->DeleteBuchung(4711, nullptr, 0), 0);
    EXPECT_NE(TKostBuchungsstapelWJ(*Wj()).ReplaceKSt(10, 20), 0);
}

TEST_F(Schnittstellen, AnswerWhatWasPostedWhere) {
    Buche({410, 10, 5});
    ASSERT_EQ(Neu(Eingabe({410, 10, 1}))->Buche(), 0);
    EXPECT_EQ(Wj()->CountBuchungsstapel(1, 15), 1);
    EXPECT_EQ(Wj()->CountBuchungsstapel(4, 15), 0);
    EXPECT_EQ(Wj()->CountBuchungsstapel(13, 15), 0);
    TKostKreis& kreis = host.Kreis();
    EXPECT_TRUE(kreis.HasBuchung(*Art(410)));
    EXPECT_FALSE(kreis.HasBuchung(*Art(400)));
    for (const std::int32_t nummer : {10, 20}) {
        Ref<TKostStelle> stelle;
        ASSERT_EQ(kreis.GetStelle(stelle.Out(), nummer), 0);
        EXPECT_EQ(kreis.HasBuchung(*stelle), nummer == 10);
    }
    Ref<TKostWJ> juengstes;
    // The postings of the first unit are enough to refuse this. The second unit must still offer
    // 2024 as its latest year to book in.
    ASSERT_EQ(host.Project().OpenPlanWJ(1, 1), -1); // has postings
    ASSERT_EQ(host.Kreis(1).GetJuengstesBuchenWJ(juengstes.Out()), 0);
    EXPECT_EQ(juengstes->GetBeginn(), PtDate(2024, 1, 1));
}
