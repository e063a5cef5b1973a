// Postings that came without a cost centre, and the keys that distribute them.
#include "buchungen.h"
#include "corestore/kontonummer.h"
#include "postings/verteilung.h"
#include "postings/verteilungslauf.h"

namespace {

using testing::Contains;
using testing::ElementsAre;

// Distributes postings that carry no cost centre and compares the March values that result with
// what the keys of their accounts ask for. A test sets up keys with Schluessel, enters postings
// with Uebergabe and runs Verteile; it then looks at the amounts through Verteilt, or at the
// protocol, the log and the state of the batches. Keys and postings meet through the account
// number, and where that is switched on, the sub-account. The three results of a run are members
// that the next run empties, so a test has to look at them in between.
class Verteilung : public Buchungen {
protected:
    Verteilung() {
        Zeile(900, TKostZeile::Statistik);
        Stelle(30);
    }

    // Receivers and rule hold from PtDate(0), so a test that wants a change during the year adds a
    // validity of its own. With an empty list of receivers the weights come from the row that the
    // rule names. Keys of a lower stage post before those of a higher one.
    Ref<TKostVerteilung> Schluessel(double konto, const std::vector<Empfaenger>& empfaenger,
                                    const Verteilregel& regel = {}, std::uint32_t stufe = 0,
                                    std::int32_t quelle = TKostVerteilung::Fibukonto) {
        Ref<TKostVerteilung> neu;
        EXPECT_EQ(TKostVerteilungen(host.Kreis()).CreateKostVerteilung(neu.Out(), konto, quelle), 0);
        Jahr::Aendere(neu, [&](TKostVerteilung& schluessel) {
            schluessel.SetStufe(stufe);
            schluessel.SetKstBezuege(empfaenger, PtDate(0));
            schluessel.SetVerteilProps(PtDate(0), regel);
        });
        return neu;
    }
    struct Konto {
        // Not explicit, so that a plain account number can stand in the lists given to Uebergabe.
        // A sub-account of zero means that there is none.
        Konto(double hauptkonto, double unter = 0)
            : nummer(hauptkonto)
            , unterkonto(unter) {}

        double nummer, unterkonto;
    };
    // A batch of the financial accounting or the payroll with postings on accounts.
    Ref<TKostBuchungsstapel> Uebergabe(const std::vector<std::pair<Konto, Posten>>& posten,
                                       std::int32_t herkunft = Fibu) {
        Ref<TKostBuchungsstapel> neu;
        // The name is made of the origin and the number of postings, and the log texts in the
        // tests quote it: three postings with origin Fibu give "Übergabe 63". Two batches of one
        // test that agree in both would share a name.
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(
                      neu.Out(), "Übergabe " + PtString(herkunft) + PtString(posten.size()),
                      Periode({2024, 3, 1}), herkunft),
                  0);
        const auto belege = MakeRef<TKostBuchBelege>(*neu);
        for (const auto& [konto, each] : posten) {
            KostEingabePuffer eingabe = Eingabe(each);
            // Cost centre zero in the list becomes an empty field, which is what makes a posting
            // wait for its distribution.
            if (!each.kst) eingabe.KostenStelle.Aendere({});
            eingabe.Herkunft = herkunft;
            eingabe.Konto.Aendere(KontoNummer(konto.nummer).Text());
            if (konto.unterkonto) eingabe.Unterkonto.Aendere(KontoNummer(konto.unterkonto).Text());
            Ref<TKostBelegI> beleg;
            EXPECT_EQ(belege->GetNew(beleg.Out()), 0);
            EXPECT_EQ(beleg->UpdateEingabe(eingabe), 0);
            EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
        }
        return neu;
    }
    // Distributes up to the end of March. Zero means that all is done. Other answers are, for
    // example, 1 for one posting without a key, or -20 if the earlier distribution is journalised
    // already.
    Status Verteile() {
        protokoll.clear();
        journal.clear();
        neuer.Clear();
        return TKostBuchungsstapelWJ(*Wj()).MakeVerteilung(protokoll, {2024, 3, 31}, neuer.Out(), journal);
    }
    // Of cost type 410, or another one, at the three cost centres.
    std::vector<double> Verteilt(std::uint32_t zeile = 410) {
        std::vector<double> werte;
        for (const std::uint32_t kst : {10u, 20u, 30u}) {
            // Adds the fixed and the variable part, so that a test need not care how an amount was
            // split. The third value, the quantity, stays out.
            const std::vector<double> maerz = Maerz(zeile, kst);
            werte.push_back(Gerundet(maerz[0] + maerz[1]));
        }
        return werte;
    }

    std::vector<sProtoVerteilEntry> protokoll;
    std::vector<Ref<TKostBuchungsstapel>> journal;
    Ref<TKostBuchungsstapel> neuer;
};

TEST_F(Verteilung, TellsWhichAmountsWaitForIt) {
    const auto offene = [&](const PtDate& bis) {
        std::map<std::uint32_t, double> betraege;
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).GetUnverteilte(bis, betraege), 0);
        for (auto& [zeile, betrag] : betraege) betrag = Gerundet(betrag);
        return betraege;
    };
    using Offene = std::map<std::uint32_t, double>;
    Schluessel(4100, {{10}, {20}, {30}});
    Uebergabe({{4100, {410, 0, 60}}, {4100, {410, 0, 40}}, {4100, {400, 0, 7}}, {1, {410, 10, 5}}});
    // 60 and 40 wait under one cost type and give 100. The 5 on account 1 has cost centre 10 and
    // doesn't wait. A date in the middle of March already takes in the batch of that month.
    EXPECT_EQ(offene({2024, 3, 15}), (Offene{{400, 7}, {410, 100}}));
    EXPECT_EQ(offene({2024, 2, 29}), Offene());
    ASSERT_EQ(Verteile(), 0);
    // A cost type whose amounts are all distributed stays in the answer with zero. What is posted
    // afterwards counts from there: the 3 below shows up as 3 and not as 103.
    EXPECT_EQ(offene({2024, 3, 31}), (Offene{{400, 0}, {410, 0}}));
    Uebergabe({{4100, {410, 0, 3}}});
    EXPECT_EQ(offene({2024, 12, 31}), (Offene{{400, 0}, {410, 3}}));
}

TEST_F(Verteilung, GivesToEachCostCentreWhatItsKeySays) {
    Schluessel(4100, {{10}, {20}, {30}});
    Schluessel(4200, {{30, 0, 3}, {10, 0, 1}});
    Schluessel(50, {{20}}, {}, 0, TKostVerteilung::Lohnart);
    const auto fibu =
        Uebergabe({{4100, {410, 0, 60}}, {4100, {410, 0, 40}}, {4200, {400, 0, 100}}, {1, {410, 10, 5}}});
    Uebergabe({{50, {410, 0, 7}}}, Lohn);
    ASSERT_EQ(Verteile(), 0);
    // 60 and 40 on one account and cost type are distributed together: 100 in three parts gives
    // 33.33 twice and the remaining 33.34 to the last. The 5 was posted to cost centre 10
    // directly, and the 7 of the payroll follows the key of wage type 50.
    EXPECT_THAT(Verteilt(), ElementsAre(33.33 + 5, 33.33 + 7, 33.34));
    EXPECT_THAT(Verteilt(400), ElementsAre(25, 0, 75));
    // Three receivers for account 4100, two for 4200 and one for the wage type make six vouchers,
    // while the protocol has one entry for each of the three keys.
    EXPECT_EQ(neuer->GetCountBelege(), 6);
    EXPECT_EQ(journal.size(), 2);
    EXPECT_TRUE(fibu->IsJournalisiert());
    ASSERT_EQ(protokoll.size(), 3);
    EXPECT_EQ(protokoll[0].dBetrag, 100);
    EXPECT_EQ(protokoll[0].lstKSt[2].dBetrag, 33.34);

    // A second run takes the place of the first.
    ASSERT_EQ(Verteile(), 0);
    EXPECT_THAT(Verteilt(400), ElementsAre(25, 0, 75));
    // The source batches were journalised by the first run, so this one has none to add, yet it
    // still distributes their postings anew.
    EXPECT_EQ(journal.size(), 0);
    ASSERT_EQ(neuer->Journalisiere(), 0);
    // A journalised distribution can't be replaced, and the values stay as they were. Opening the
    // journal of March opens the two source batches as well, which is why the run after it lists
    // both again.
    EXPECT_EQ(Verteile(), -20);
    EXPECT_THAT(Verteilt(400), ElementsAre(25, 0, 75));
    ASSERT_EQ(Wj()->OpenJournalisierteBuchStapel({2024, 3, 31}), 0);
    EXPECT_EQ(Verteile(), 0);
    EXPECT_EQ(journal.size(), 2);
    EXPECT_THAT(Verteilt(400), ElementsAre(25, 0, 75));
}

// The posting on 4400 has a cost centre and asks for no key, so only 4300 is missing one. The 60
// on account 4100 could be distributed but must not be: a run that stops for a missing key leaves
// values and batches alone.
TEST_F(Verteilung, NeedsAKeyForEachPostingBeforeAnythingChanges) {
    Schluessel(4100, {{10}});
    const auto fibu = Uebergabe({{4100, {410, 0, 60}}, {4300, {410, 0, 40}}, {4400, {410, 20, 1}}});
    EXPECT_EQ(Verteile(), 1);
    EXPECT_THAT(host.log.Texts(), Contains("In Stapel: Übergabe 63 liegt für Buchung Nummer 2 auf Konto 4300 "
                                           "keine Verteilungsanweisung vor."));
    EXPECT_FALSE(fibu->IsJournalisiert());
    EXPECT_THAT(Verteilt(), ElementsAre(0, 1, 0));
}

TEST_F(Verteilung, EndsAtABatchThatCantBeRead) {
    Schluessel(4100, {{10}});
    Uebergabe({{4100, {410, 0, 60}}});
    Uebergabe({{4300, {410, 0, 30}}, {4300, {410, 0, 10}}});
    (void)host.Sql("UPDATE KostBuchungsStapel SET class = 'Kasse' WHERE m_ObjektBezeichnung = 'Übergabe 61'");
    // Two postings on 4300 have no key, so a run that went on past the unreadable batch would have
    // 2 to report.
    EXPECT_EQ(Verteile(), Status::Storage) << "and not how many of the others have no key";
    EXPECT_EQ(PtBase::AnswerFailedRead(), Status::Storage);
}

// Or the values of a cost centre: no key is missing.
TEST_F(Verteilung, WaitsForWhoHasTheFiscalYear) {
    Schluessel(4100, {{10}});
    Uebergabe({{4100, {410, 0, 60}}});
    // Gives cost centre 10 a record of values, without which there would be nothing to lock.
    Setze(10, 410, {1});
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(10, werte.Out(), false), 0);
    // In the second round there is a distribution to replace, and that has to respect the same
    // locks. The other login lives for one turn of the inner loop and takes its lock with it, so
    // the run after that loop succeeds.
    for (const char* const when : {"first", "again"}) {
        for (const std::int32_t record : {Wj()->GetRecord()->Id().id, werte->GetRecord()->Id().id}) {
            const auto andere = host.OtherLogin();
            ASSERT_EQ(andere->Lock(record, LockMode::Write), 0);
            EXPECT_EQ(Verteile(), Status::Locked) << when;
        }
        EXPECT_EQ(Verteile(), 0) << when;
    }
}

// Cars share an account and have sub-accounts of their own. Whose they are matters only to a client who tells
// sub-accounts apart.
TEST_F(Verteilung, FollowsTheKeyOfASubAccount) {
    Schluessel(4150, {{10}});
    Ref<TKostVerteilung> wagen;
    ASSERT_EQ(TKostVerteilungen(host.Kreis())
                  .CreateKostVerteilung(wagen.Out(), 4150, TKostVerteilung::MitUnterkonto, 0, 5),
              0);
    Jahr::Aendere(wagen, [](TKostVerteilung& key) {
        key.SetKstBezuege({{20, 0, 3}, {30, 0, 1}}, PtDate(0));
    });
    Uebergabe({{{4150, 5}, {410, 0, 100}}, {{4150, 7}, {410, 0, 40}}, {4150, {410, 0, 2}}});
    ASSERT_EQ(Verteile(), 0);
    // Without the fine control sub-accounts are ignored, and 100 + 40 + 2 go by the key of the
    // account alone.
    EXPECT_THAT(Verteilt(), ElementsAre(142, 0, 0));

    ASSERT_EQ(EditObject(host.Kreis(), [&] { (void)host.Kreis().SetKontozuordnungFeinsteuerung(true); }), 0);
    ASSERT_EQ(Verteile(), 0);
    // Now sub-account 5 follows its own key, 3 to 1, and its 100 become 75 and 25. Sub-account 7
    // has no key and falls back to that of the account, so cost centre 10 gets 40 + 2.
    EXPECT_THAT(Verteilt(), ElementsAre(42, 75, 25));
    std::vector<std::pair<double, double>> konten;
    for (const Ref<KostBeleg>& beleg : neuer->GetRecord().m_setKostBelege)
        konten.emplace_back(beleg->m_dUnterkonto, beleg->m_Betrag);
    // The 40 and the 2 reach the same cost centre but stay two vouchers, as each keeps the
    // sub-account it came from.
    EXPECT_THAT(konten, testing::UnorderedElementsAre(std::pair(0, 2), std::pair(5, 75), std::pair(5, 25),
                                                      std::pair(7, 40)));
}

TEST_F(Verteilung, WeighsByWhatKeysBeforeItPosted) {
    Verteilregel nachKosten;
    nachKosten.bezugszeile = 410;
    Schluessel(4100, {}, nachKosten, 2);
    Schluessel(4200, {{10, 0, 3}, {20, 0, 1}}, {}, 1);
    Uebergabe({{4100, {410, 0, 1000}}, {4200, {410, 0, 100}}});
    ASSERT_EQ(Verteile(), 0);
    // Stage 1 splits 100 into 75 and 25. Stage 2 then finds these in row 410, takes them as
    // weights and splits its 1000 into 750 and 250. In the other order there would be no costs to
    // go by.
    EXPECT_THAT(Verteilt(), ElementsAre(75 + 750, 25 + 250, 0));
}

TEST_F(Verteilung, CountsStatisticsByTheirQuantities) {
    Setze(10, 900, {0, 0, 30}, Wertindex::Ist, 2024, 2);
    Setze(20, 900, {0, 0, 10}, Wertindex::Ist, 2024, 2);
    Verteilregel nachStunden;
    nachStunden.bezugszeile = 900;
    Schluessel(4100, {}, nachStunden);
    Uebergabe({{4100, {410, 0, 100}}});
    ASSERT_EQ(Verteile(), 0);
    // Row 900 is a statistic, so its quantities 30 and 10 are the weights although the rule leaves
    // its basis alone.
    EXPECT_THAT(Verteilt(), ElementsAre(75, 25, 0));
}

TEST_F(Verteilung, ShowsWhoseValueDoesntCount) {
    Setze(10, 410, {0, 0, 300});
    Setze(20, 410, {0, 0, -20});
    Verteilregel nurPositive;
    nurPositive.bezugszeile = 410;
    nurPositive.wertebereich = Verteilregel::NurPositive;
    Schluessel(4100, {}, nurPositive);
    // Posted on cost type 400, which keeps the weights in row 410 out of the amounts read below.
    Uebergabe({{4100, {400, 0, 100}}});
    ASSERT_EQ(Verteile(), 0);
    EXPECT_THAT(Verteilt(400), ElementsAre(100, 0, 0));
    // Cost centre 20 receives nothing but stays in the protocol with its value, so one can see why
    // it was passed over.
    ASSERT_EQ(protokoll[0].lstKSt.size(), 2);
    EXPECT_EQ(protokoll[0].lstKSt[1].dBezugswert, -20);
    EXPECT_EQ(protokoll[0].lstKSt[1].dAnteil, 0);
}

TEST_F(Verteilung, LeavesOutWhoCantReceive) {
    Jahr::Aendere(Stelle(40), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 2, 1}); });
    Verteilregel nachStunden, alle;
    nachStunden.bezugszeile = 900;
    nachStunden.basis = Verteilregel::Mengen;
    alle.automatisch = true;
    Schluessel(4100, {{40}, {77}, {20}});
    Schluessel(4200, {{10}}, nachStunden);
    const auto bereich = Schluessel(4300, {{10, 0, 2}, {20, 0, -2}});
    Jahr::Aendere(bereich, [&](TKostVerteilung& key) {
        EXPECT_EQ(TKostVerteilungen(host.Kreis()).Expand(key, 4399), 0);
    });
    Schluessel(4400, {{10}}, alle);
    const auto fibu =
        Uebergabe({{4100, {410, 0, 1}}, {4200, {410, 0, 10}}, {4310, {410, 0, 100}}, {4400, {410, 0, 3000}}});
    ASSERT_EQ(Verteile(), TKostBuchungsstapelWJ::NichtAllesVerteilt);
    EXPECT_FALSE(fibu->IsJournalisiert());
    // Cost centre 20 gets the whole 1 of account 4100, as the other two receivers drop out. The
    // 3000 go in equal parts to 10, 20 and 30, though the key of 4400 names only 10. Account 4200
    // finds no quantities to weigh by, and on 4310 the weights 2 and -2 add up to zero, so neither
    // amount is distributed.
    EXPECT_THAT(Verteilt(), ElementsAre(1000, 1001, 1000));
    EXPECT_EQ(protokoll[1].nStatus, sProtoVerteilEntry::OhneEmpfaenger);
    EXPECT_EQ(protokoll[2].nStatus, sProtoVerteilEntry::HebtSichAuf);
    EXPECT_THAT(host.log.Texts(),
                Contains("Kostenstelle 40 ist abgerechnet und wurde aus Verteilung zu Konto "
                         "4100 herausgenommen."));
    EXPECT_THAT(host.log.Texts(), Contains("In Verteilung 4300 ist das Verhältnis der pos. und neg. festen "
                                           "Bezugswerte nicht plausibel."));
}

TEST_F(Verteilung, LeavesBatchesOpenOfWhichSomethingIsLeft) {
    Schluessel(4100, {{20}});
    const auto lohn = Uebergabe({{4100, {410, 20, 1}}}, Lohn);
    const auto mitStunden = Uebergabe({{4100, {410, 0, 60}}, {4100, {410, 0, 8, Belegwert::Menge}}});
    const auto kanzlei = Uebergabe({{4100, {410, 0, 5}}, {4100, {410, 0, 6}}, {4100, {410, 10, 7}}}, Kanzlei);
    ASSERT_EQ(Verteile(), TKostBuchungsstapelWJ::NichtAllesVerteilt);
    // The 7 was posted directly in the Kanzlei batch, and 61 is the 1 of the payroll plus the
    // distributed 60. The quantity of 8 and the two Kanzlei postings without cost centre are left
    // over, hence one and two missing in the log.
    EXPECT_THAT(Verteilt(), ElementsAre(7, 61, 0));
    EXPECT_THAT(journal, ElementsAre(testing::Truly(
                             [](const auto& each) { return each->GetRecord().m_Herkunft == Lohn; })));
    EXPECT_THAT(host.log.Texts(),
                testing::IsSupersetOf({"Im Buchungsstapel Übergabe 62 wurden nicht alle Buchungen ohne "
                                       "Kostenstelle verteilt. Es fehlen: 1",
                                       "Im Buchungsstapel Übergabe 53 wurden nicht alle Buchungen ohne "
                                       "Kostenstelle verteilt. Es fehlen: 2"}));

    // Who gives the hours a cost centre has all of it. What was distributed stays as it is until then.
    EXPECT_TRUE(mitStunden->IsVerteilt());
    EXPECT_FALSE(lohn->IsVerteilt() || kanzlei->IsVerteilt());
    Ref<TKostBelegI> stunden;
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*mitStunden)->GetLast(stunden.OutObject()), 0);
    EXPECT_FALSE(mitStunden->IsVerteilt(stunden->GetRecord()));
    KostEingabePuffer eingabe;
    ASSERT_EQ(stunden->Aendere(), 0);
    // Fills the whole entry from the voucher, so what isn't touched here, such as the account, is
    // booked again as it was.
    ASSERT_EQ(stunden->GetEingabe(eingabe, false), 0);
    eingabe.KostenStelle.Aendere("30");
    ASSERT_EQ(stunden->UpdateEingabe(eingabe), 0);
    ASSERT_EQ(stunden->BucheUndAktualisiere(), 0);
    ASSERT_EQ(kanzlei->DeleteStapel(), 0);
    EXPECT_EQ(Verteile(), 0);
    EXPECT_THAT(Verteilt(), ElementsAre(0, 61, 0));
    EXPECT_THAT(Maerz(410, 30), ElementsAre(0, 0, 8));
    EXPECT_TRUE(mitStunden->IsJournalisiert());
}

// It goes on waiting for its distribution.
TEST_F(Verteilung, FollowsACorrectedPosting) {
    Schluessel(4100, {{20}});
    const auto fibu = Uebergabe({{4100, {410, 0, 60}}});
    Ref<TKostBelegI> beleg;
    ASSERT_EQ(MakeRef<TKostBuchBelege>(*fibu)->GetFirst(beleg.OutObject()), 0);
    KostEingabePuffer eingabe;
    ASSERT_EQ(beleg->Aendere(), 0);
    ASSERT_EQ(beleg->GetEingabe(eingabe, false), 0);
    eingabe.SetBetrag(70);
    ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
    ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    EXPECT_EQ(Verteile(), 0);
    // The correction leaves the cost centre empty, so the run distributes the 70 and nothing of
    // the former 60.
    EXPECT_THAT(Verteilt(), ElementsAre(0, 70, 0));
}

TEST_F(Verteilung, FindsTheKeyOfAnAccount) {
    TKostVerteilungen alle(host.Kreis());
    const auto bereich = Schluessel(4100, {{10}});
    Jahr::Aendere(bereich, [&](TKostVerteilung& key) { EXPECT_EQ(alle.Expand(key, 4199), 0); });
    Ref<TKostVerteilung> mitUnterkonto, found;
    // A key for a sub-account may lie within the range of another key, whereas a second key for
    // the plain account 4150 is refused.
    ASSERT_EQ(alle.CreateKostVerteilung(mitUnterkonto.Out(), 4150, TKostVerteilung::MitUnterkonto, 0, 5), 0);
    EXPECT_EQ(alle.CreateKostVerteilung(found.Out(), 4150, TKostVerteilung::Fibukonto), -1) << "has one";
    Schluessel(4300, {{10}});
    Jahr::Aendere(bereich, [&](TKostVerteilung& key) {
        EXPECT_EQ(alle.Expand(key, 4300), TKostVerteilungen::Besetzt);
    });
    // The end of a range takes in numbers such as 4199.005, while 4200 is outside. Sub-account 5
    // has its own key, 7 falls back to the range, and an expected 0 stands for no key.
    const struct {
        double konto, unterkonto, erwartet;
    } fragen[] = {{4150, 0, 4100}, {4199.005, 0, 4100}, {4150, 5, 4150}, {4150, 7, 4100}, {4200, 0, 0}};
    for (const auto& [konto, unterkonto, erwartet] : fragen) {
        (void)alle.ExternalGet(found.Out(), TKostVerteilung::Fibukonto, konto, unterkonto);
        EXPECT_EQ(found ? found->GetKonto() : 0, erwartet) << konto << " " << unterkonto;
    }

    const PtDate juli{2024, 7, 1};
    Jahr::Aendere(bereich, [&](TKostVerteilung& key) {
        key.CreateNewValidityPerDate(juli);
        key.SetKstBezuege({{10}, {20}}, juli);
    });
    // The cost centre leaves all keys or none. It is refused while a single key would be left
    // without a receiver in one of its validities: first 4100 before July, then 4300.
    EXPECT_EQ(alle.RemoveKStFromKoeffs(10), -1) << "is the only one until July";
    Jahr::Aendere(bereich, [](TKostVerteilung& key) { key.SetKstBezuege({{10}, {20}}, PtDate(0)); });
    EXPECT_EQ(alle.RemoveKStFromKoeffs(10), -1) << "another key has nobody else";
    ASSERT_EQ(alle.DefinitionGet(found.Out(), TKostVerteilung::Fibukonto, 4300, 0), 0);
    ASSERT_EQ(EditObject(*found, [&] { found->SetKstBezuege({{20}}, PtDate(0)); }), 0);
    ASSERT_EQ(alle.RemoveKStFromKoeffs(10), 0);
    host.Restart();
    TKostVerteilungen neue(host.Kreis());
    // Read from storage again. Both validities keep cost centre 20 alone, and the range still ends
    // at 4199 because the attempt to reach 4300 was refused.
    ASSERT_EQ(neue.DefinitionGet(found.Out(), TKostVerteilung::Fibukonto, 4100, 0), 0);
    EXPECT_EQ(found->GetKstBezuege(PtDate(0)).size(), 1);
    EXPECT_EQ(found->GetKstBezuege(juli).size(), 1);
    EXPECT_EQ(found->GetBisKonto(), 4199);
    EXPECT_EQ(neue.DeleteAll(), 0);
    EXPECT_TRUE(neue.IsEmpty());
}

} // namespace
