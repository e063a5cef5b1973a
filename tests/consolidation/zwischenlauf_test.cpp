// What happens to a group and its members between two runs: units that change places, years that go.
#include "gruppe.h"
#include "modell.h"
#include "reconciliation/abstimmung.h"

#include "values/belegliste.h"

using testing::ElementsAre;
using testing::SizeIs;
using testing::UnorderedElementsAre;

namespace {

// Serves as the beginning of the year and, as both ends of a run, as the month of January.
constexpr PtDate Jahr{2024, 1, 1};

// The texts of the vouchers of a unit's cost centre 100 on row 400 in January, with those of the member
// behind each.
std::vector<std::string> BelegeDahinter(TKostKreis& kreis) {
    // Each text has the form "voucher text: amount amount", with one amount for each voucher found
    // behind it. Callers compare without regard to order. The checks are EXPECT, since ASSERT
    // cannot be used in a function that returns a value.
    TKostBelegContainer belege;
    EXPECT_EQ(kreis.GetBelege({.stellen = {{100}}, .zeilen = {{400}}, .von = Jahr, .bis = Jahr}, belege), 0);
    std::vector<std::string> texte;
    for (const Ref<TAbstractBeleg>& each : belege.GetList()) {
        const auto beleg = each.As<TKostBelegInfo>();
        texte.push_back(beleg->GetBeleg()->m_BuchungsText.Utf8() + ":");
        // A fresh container for each voucher, so that amounts are not mixed up with those behind
        // the previous one.
        TKostBelegContainer dahinter;
        EXPECT_EQ(kreis.FillListSubBelege(*beleg, dahinter, false), 0);
        for (const Ref<TAbstractBeleg>& seiner : dahinter.GetList()) {
            double betrag = 0;
            EXPECT_EQ(seiner->GetBetrag(betrag), 0);
            texte.back() += " " + PtString(betrag).Utf8();
        }
    }
    return texte;
}

} // namespace

// The tests change something after a first consolidation, run it again, and look at both the
// figures and the messages in the log.
class Zwischenlauf : public Gruppe {
protected:
    // Two years of a project that carries its costs forward.
    void BeginneProjekt() {
        for (const Firma* const firma : {&gruppe, &a, &b}) {
            for (const std::int32_t jahr : {2023, 2024}) firma->Jahr({jahr, 1, 1});
            firma->Zeile(400);
            firma->Stelle(100, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        }
        Nimm(a);
        Nimm(b);
        a.Buche({2023, 5, 1}, 100, 400, 100);
        b.Buche({2023, 5, 1}, 100, 400, 20);
        // The group's own 3 share the cell with the members' 100 and 20, so the total for 2023 is
        // 123.
        gruppe.Buche({2023, 5, 1}, 100, 400, 3);
        EXPECT_EQ(Konsolidiere(beideJahre), 0);
    }
    static void LoescheErstes(const Firma& firma) {
        // The carry-forward is brought up to date while the first year still exists; afterwards
        // its costs could no longer be read.
        EXPECT_EQ(firma.Projekt().UpdateVortrag(0, 0), 0);
        EXPECT_EQ(firma.Projekt().DeleteWJs(0, 1), 0);
    }
    double Bisher(std::int32_t jahr) const {
        // Index 11 is December, so this is the total at the end of the year, including what was
        // carried into it. With fewer than twelve values, at() throws instead of reading past the
        // end.
        return gruppe.Betraege({jahr, 1, 1}, 100, 400, {.sicht = PeriodeWert::Gesamt}).at(11);
    }

    const Konsolidierungsauftrag beideJahre{.von = {2023, 1, 0}, .bis = {2024, 12, 0}};
};

// The client's other unit is a member, too.
TEST_F(Zwischenlauf, UnitsChangePlacesAndAllLeadsToTheSameVouchers) {
    BeginneAlle();
    // The second unit of the group's own client, index 1. The voucher texts show it as 10010(2).
    const Firma zweite{host, gruppe.Nummer(), 1};
    zweite.Zeile(400);
    zweite.Stelle(100);
    zweite.Setze(Jahr, 100, 400, {70});
    Nimm(zweite);
    a.Buche(Jahr, 100, 400, 100);
    zweite.Buche(Jahr, 100, 400, 7);
    const Konsolidierungsauftrag mitPlan{.von = Jahr, .bis = Jahr, .plan = true};
    ASSERT_EQ(Konsolidiere(mitPlan), 0);
    EXPECT_THAT(BelegeDahinter(gruppe.Kreis()),
                UnorderedElementsAre("Konsolid.,Mand.4711: 100", "Konsolid.,Mand.10010(2): 7"));
    std::vector<PtString> leser;
    EXPECT_EQ(gruppe.Projekt().GetLeser(1, leser), 0);
    EXPECT_THAT(leser, ElementsAre("Die Konsolidierung von Mandant 10010"));
    ASSERT_EQ(gruppe.Projekt().ExchangeKostKreis(), 0);
    // Firma goes by position: after the exchange, the second place holds the consolidated figures,
    // and the member has moved to the first. Hence its text loses the "(2)".
    TKostKreis& jetzt = zweite.Kreis();
    EXPECT_THAT(BelegeDahinter(jetzt),
                UnorderedElementsAre("Konsolid.,Mand.4711: 100", "Konsolid.,Mand.10010: 7"));
    // The check comes before the new run, so it judges the vouchers as the exchange left them.
    EXPECT_EQ(TKostKonsolidierung(jetzt).Konsolidiere({.von = Jahr, .bis = Jahr, .pruefen = true}), 0);
    EXPECT_EQ(TKostKonsolidierung(jetzt).Konsolidiere(mitPlan), 0) << "nobody has left";
}

TEST_F(Zwischenlauf, OtherClientsHaveNoNumbersForWhoMayNotSeeThem) {
    BeginneAlle();
    // The rights are granted for client 4711 alone, so the message about the reading group must
    // not reveal its number 10010.
    for (const char* const recht : {"Controlling", "KOST/Berechtigung für alle Kostenstellen"})
        host.users.Grant("Jens/4711", recht);
    host.users.LogIn("Jens");
    std::vector<PtString> leser;
    EXPECT_EQ(a.Projekt().GetLeser(0, leser), 0);
    EXPECT_THAT(leser, ElementsAre("Die Konsolidierung von einem anderen Mandanten"));
    EXPECT_EQ(a.Projekt().PruefeTausch(), -1);
    EXPECT_EQ(host.log.Texts().back(),
              "Die Konsolidierung von einem anderen Mandanten würde danach den anderen Kostkreis lesen.");
}

// One that sets its members changes nothing for the other.
TEST_F(Zwischenlauf, GroupsWithTheSameModelHaveMembersOfTheirOwn) {
    BeginneAlle();
    const auto modell = NeuesModell(host);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(modell->GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 100), 0);
    // Both units now take their cost centres from one model. The members must still be kept for
    // each unit.
    for (const Firma* const firma : {&gruppe, &b}) Folge(firma->Kreis(), *modell, StammKostenstellen);
    a.Buche(Jahr, 100, 400, 100);
    TKostKonsolidierung andere(b.Kreis());
    EXPECT_EQ(andere.Alle().size(), 0u);
    // Stores an empty list of members for b. If the lists were shared, the group would lose its
    // own here and the 100 below would be missing.
    ASSERT_EQ(andere.Save2DB(false), 0);
    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_EQ(gruppe.Betraege(Jahr, 100, 400), (Monate{100}));
}

// A disk lost the batch's list.
TEST_F(Zwischenlauf, PostingsThatTheCheckGaveANewBatchAreReplacedWithTheOthers) {
    BeginneAlle();
    a.Buche(Jahr, 100, 400, 100);
    ASSERT_EQ(Konsolidiere(), 0);
    {
        // The inner block lets go of the batch before the check reads it again.
        TKostBuchungsstapelWJ alle(*gruppe.Wj(Jahr), TKostBuchungsstapelWJ::Erzeugte);
        Ref<TObject> stapel;
        ASSERT_EQ(alle.GetFirst(stapel.Out()), 0);
        KostBuchungsStapel& record = stapel.As<TKostBuchungsstapel>()->GetRecord();
        // The voucher itself stays, but its batch no longer lists it.
        record.m_setKostBelege.RemoveAt(0);
        ASSERT_EQ(record.Store(), 0);
    }
    gruppe.Kreis().SetUsed();
    EXPECT_THAT(Stimme(host, gruppe.Kreis(), true).zeilen, SizeIs(2));
    ASSERT_EQ(Konsolidiere(), 0);
    // If the run missed the postings in the new batch, they would remain beside the fresh ones and
    // the amount would be 200.
    EXPECT_EQ(gruppe.Betraege(Jahr, 100, 400), (Monate{100}));
}

// Nobody else has its figures any more.
TEST_F(Zwischenlauf, AYearThatAMemberDeletesStaysInTheGroup) {
    BeginneProjekt();
    LoescheErstes(a);
    b.Buche({2024, 2, 1}, 100, 400, 5);
    // The run fails as a whole because of 2023, yet it still brings 2024 up to date.
    EXPECT_LT(Konsolidiere(beideJahre), 0);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("KOST 1 von Mandant 4711 hat das Wirtschaftsjahr 01.2023 bis 12.2023 nicht mehr, aus dem "
                    "hier Werte stehen.",
                    "Das Wirtschaftsjahr 01.2023 bis 12.2023 bleibt, wie es war."));
    EXPECT_EQ(Bisher(2023), 123);
    // The 123 carried over from 2023 plus the 5 that b has just posted.
    EXPECT_EQ(Bisher(2024), 128);
    EXPECT_LT(Konsolidiere({.von = {2023, 1, 0}, .bis = {2023, 12, 0}, .pruefen = true}), 0);
    const std::vector<PtString> texte = host.log.Texts();
    // Two messages come from the run and one from the check, since the log keeps the earlier ones.
    ASSERT_EQ(texte.size(), 3u);
    EXPECT_EQ(texte.back(), texte.front()) << "the check says the same";
}

TEST_F(Zwischenlauf, SoDoesThePlanOfSuchAYear) {
    BeginneProjekt();
    const Firma& c = b; // has posted nothing in 2024
    c.Setze(Jahr, 100, 400, {7});
    const Konsolidierungsauftrag mitPlan{.von = Jahr, .bis = Jahr, .plan = true};
    ASSERT_EQ(Konsolidiere(mitPlan), 0);
    // Index 1 is 2024; the year 2023 with its posting remains.
    ASSERT_EQ(c.Projekt().DeleteWJs(1, 2), 0);
    EXPECT_LT(Konsolidiere(mitPlan), 0);
    // The plan value has no source any more, so the group keeps it instead of clearing it.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{7}));
    EXPECT_EQ(Konsolidiere({.von = Jahr, .bis = Jahr}), 0) << "nothing of its own is in the way";
}

TEST_F(Zwischenlauf, ClosedMonthsKeepWhatAFormerMemberBrought) {
    for (const Firma* const firma : {&gruppe, &a, &b}) {
        // The group has no 2023, so what the members posted then can reach it only as an opening
        // of 2024.
        if (firma != &gruppe) firma->Jahr({2023, 1, 1});
        firma->Jahr(Jahr);
        firma->Zeile(400);
        firma->Zeile(900, TKostZeile::Statistik);
        firma->Stelle(100, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        if (firma == &gruppe) continue;
        Nimm(*firma);
        firma->Buche({2023, 5, 1}, 100, 400, 100);
        firma->Setze(Jahr, 100, 400, {7, 7});
        firma->Setze(Jahr, 100, 900, {5}, Wertindex::Ist, 2);
    }
    const auto monat = [](std::int32_t nr, bool plan, bool pruefen = false) {
        return Konsolidierungsauftrag{
            .von = {2024, nr, 0}, .bis = {2024, nr, 0}, .plan = plan, .pruefen = pruefen};
    };
    ASSERT_EQ(Konsolidiere(monat(1, true)), 0);
    Entferne(b);
    // From here on January is closed and February is open. January was consolidated while b was
    // still a member.
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 2, 0}, {2024, 1, 0}), 0);
    EXPECT_EQ(Konsolidiere(monat(2, false)), 0);
    EXPECT_EQ(Konsolidiere(monat(2, false, true)), 0);
    EXPECT_THAT(host.log.Texts(), SizeIs(0));
    // The departed member's 7 for February are taken out, which the run reports once. The
    // repetition finds nothing left to remove and returns 0.
    EXPECT_EQ(Konsolidiere(monat(2, true)), -1) << "his plan for February";
    EXPECT_EQ(Konsolidiere(monat(2, true)), 0);
    // January keeps 7 + 7 from both members; February has only the 7 of the one that stayed.
    EXPECT_EQ(gruppe.Plan(Jahr, 100, 400), (Monate{14, 7}));
    EXPECT_EQ(gruppe.Mengen(Jahr, 100, 900), (Monate{10}));
    // Both openings of 100 remain, as do the 5 + 5 head counts of January.
    EXPECT_EQ(Bisher(2024), 200);
}

// Its own voucher in the same cell makes no difference.
TEST_F(Zwischenlauf, OpeningsOfTheFirstYearFollowTheMembers) {
    for (const Firma* const firma : {&gruppe, &a}) {
        // Only the member has 2023, so its postings there form the opening of the group's first
        // year.
        if (firma == &a) firma->Jahr({2023, 1, 1});
        firma->Jahr(Jahr);
        firma->Zeile(400);
        firma->Stelle(100, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    }
    Nimm(a);
    a.Buche({2023, 5, 1}, 100, 400, 100);
    ASSERT_EQ(Konsolidiere(), 0);
    gruppe.Buche({2024, 3, 1}, 100, 400, 3);
    a.Buche({2023, 5, 1}, 100, 400, 20);
    ASSERT_EQ(Konsolidiere(), 0);
    // The opening follows the member from 100 to 120, and the group's own 3 are added.
    EXPECT_EQ(Bisher(2024), 123);

    Entferne(a);
    ASSERT_EQ(Konsolidiere(), 0);
    // The whole opening goes with the member, while the group's own voucher stays. The message
    // names just the opening because the member brought nothing else.
    EXPECT_EQ(Bisher(2024), 3);
    EXPECT_THAT(host.log.Texts(), ElementsAre("KOST 1 von Mandant 4711 wird nicht mehr konsolidiert. Seine "
                                              "Werte sind nicht mehr enthalten: Vortrag"));
}
