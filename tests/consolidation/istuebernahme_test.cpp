/*
 * Posts values in the member clients, has the group consolidate them and compares what arrives
 * there: batches with vouchers, totals by month and messages in the log. A run replaces the
 * batches of the months asked for, one for each unit of a member and each month that has something
 * to post. With `pruefen` it only compares them with the members and logs what differs. The
 * fixture sets up group and members for 2024, so a test begins with its postings; Stapel,
 * Meldungen and Gesamt then read the outcome.
 */
#include "gruppe.h"

#include "utilbox/strmfmt.h"
#include "values/belegliste.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Property;

namespace {

class Istwerte : public Gruppe {
protected:
    Istwerte() { BeginneAlle(); }

    // The batches of the group with their vouchers, as "400/100 3: 50.00 Konsolid.,Mand.4711".
    std::map<std::string, std::vector<std::string>> Stapel() {
        std::map<std::string, std::vector<std::string>> alle;
        const Ref<TKostWJ> wj = gruppe.Wj({2024, 1, 1});
        TKostBuchungsstapelWJ liste(*wj, TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(liste)) {
            const KostBuchungsStapel& record = stapel->GetRecord();
            EXPECT_EQ(record.m_sArt, TKostBuchungsstapel::Konsolidierung);
            EXPECT_TRUE(stapel->IsAktuell());
            // Makes the entry even for a batch without vouchers, so an empty batch shows up in a
            // comparison. Two batches of the same name would run together here.
            std::vector<std::string>& belege = alle[record.m_ObjektBezeichnung.Utf8()];
            for (const Ref<KostBeleg>& beleg : record.m_setKostBelege)
                belege.push_back((PtString(beleg->m_KostenArt) + "/" + PtString(beleg->m_KostenStelle) + " " +
                                  PtString(beleg->m_WerteArt) + ": " +
                                  StrmFmt(beleg->m_Betrag, NumberForm::Plain, 2).Text() + " " +
                                  beleg->m_BuchungsText)
                                     .Utf8());
        }
        return alle;
    }
    // What the log tells since the last call.
    std::vector<PtString> Meldungen() {
        const std::vector<PtString> alle = host.log.Texts();
        // The old mark is where the copy begins, and the mark moves to the end in the same step:
        // with 5 texts read and 8 in the log, the last 3 come back. A call whose result is dropped
        // therefore just skips what was logged before.
        return {alle.begin() + std::exchange(m_gelesen, std::ssize(alle)), alle.end()};
    }
    static Monate Gesamt(const Firma& firma, std::uint32_t kst, std::uint32_t zeile) {
        return firma.Betraege({2024, 1, 1}, kst, zeile);
    }

private:
    std::ptrdiff_t m_gelesen = 0;
};

} // namespace

TEST_F(Istwerte, BecomeVouchersInABatchForEachMemberAndMonth) {
    a.Buche({2024, 1, 1}, 100, 400, 100);
    a.Buche({2024, 1, 1}, 100, 400, 30, Belegwert::Fix);
    // 3.125 arrives as 3.13: vouchers of the group have two decimals, for quantities as well.
    a.Buche({2024, 1, 1}, 100, 400, 3.125, Belegwert::Menge);
    a.Buche({2024, 3, 1}, 200, 410, -7);
    b.Buche({2024, 1, 1}, 100, 400, 5);

    // After row and cost centre comes the kind of value: 2 is what was posted as fixed, 3 as
    // variable, 4 as a quantity. Each kind gets a voucher of its own.
    const std::map<std::string, std::vector<std::string>> erwartet{
        {"Konsolid. Mand.4711 01.2024",
         {"400/100 2: 30.00 Konsolid.,Mand.4711", "400/100 3: 100.00 Konsolid.,Mand.4711",
          "400/100 4: 3.13 Konsolid.,Mand.4711"}},
        {"Konsolid. Mand.4711 03.2024", {"410/200 3: -7.00 Konsolid.,Mand.4711"}},
        {"Konsolid. Mand.4712 01.2024", {"400/100 3: 5.00 Konsolid.,Mand.4712"}}};
    // The second run has to replace the batches of the first; if it added to them, the total would
    // be 270.
    for (int mal = 0; mal < 2; ++mal) {
        ASSERT_EQ(Konsolidiere(), 0) << testing::PrintToString(host.log.Texts());
        EXPECT_EQ(Stapel(), erwartet);
        // 100 + 30 + 5 from both members; the quantity is not part of it.
        EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{135}));
        EXPECT_EQ(gruppe.Mengen({2024, 1, 1}, 100, 400), (Monate{3.13}));
        EXPECT_EQ(Gesamt(gruppe, 200, 410), (Monate{0, 0, -7}));
    }
}

// ... also from another cost centre, and from a company's second unit.
TEST_F(Istwerte, LeadBackToTheVouchersOfTheMember) {
    // Unit 1 counts from 0 and is shown as "(2)" in batch names and texts. Its fiscal year is
    // there already, made together with that of the first unit.
    const Firma zweite{host, 4711, 1};
    zweite.Zeile(400);
    zweite.Stelle(300);
    Nimm(zweite, 300, 300, 200, KStZuordnung::Fest);
    zweite.Buche({2024, 1, 1}, 300, 400, 8);
    zweite.Buche({2024, 1, 1}, 300, 400, 9);
    ASSERT_EQ(Konsolidiere(), 0);
    // 8 + 9 become one voucher on the target 200. Its text names cost centre 300, as the number
    // alone no longer tells where the amount comes from.
    EXPECT_THAT(Stapel()["Konsolid. Mand.4711(2) 01.2024"],
                ElementsAre("400/200 3: 17.00 Konsolid.,Mand.4711(2),KSt.300"));
    TKostBelegContainer belege, dahinter;
    ASSERT_EQ(gruppe.Kreis().GetBelege({.von = {2024, 1, 0}, .bis = {2024, 1, 0}}, belege), 0);
    ASSERT_EQ(belege.GetList().size(), 1u);
    // The way back: from the one voucher of the group to the two vouchers of the member it was
    // summed from.
    ASSERT_EQ(gruppe.Kreis().FillListSubBelege(*belege.GetList()[0].As<TKostBelegInfo>(), dahinter, true), 0);
    EXPECT_EQ(dahinter.GetList().size(), 2u);
}

// Both books agree: what is entered with a minus on one row shows as a plus.
TEST_F(Istwerte, TurnTheirSignWhereOnlyOneRowReversesIt) {
    const Firma c{host, 4713};
    host.AddMandant(4713, "Tochter GmbH");
    c.Jahr({2024, 1, 1});
    c.Stelle(100);
    // Only the member's row reverses the sign; row 400 of the group does not.
    c.Zeile(400, TKostZeile::Kostenart, [](TKostArt& art) { art.SetVorzUmkehr(true); });
    Nimm(c);
    a.Buche({2024, 1, 1}, 100, 400, 100'000);
    c.Buche({2024, 1, 1}, 100, 400, -100'000);
    c.Buche({2024, 1, 1}, 100, 400, 12, Belegwert::Menge);
    ASSERT_EQ(Konsolidiere(), 0);
    // 100'000 from the first member as it is, and -100'000 from this one turned round, where
    // without the turn they would cancel out.
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{200'000}));
    // Quantities keep their sign: 12 stays 12.
    EXPECT_EQ(gruppe.Mengen({2024, 1, 1}, 100, 400), (Monate{12}));
}

TEST_F(Istwerte, BelowACentAreNoPosting) {
    // Fixed and variable parts get the same tiny values, so a month has twice the amount given:
    // 0.008 in January, -0.00002 in February and 0.006 in March.
    for (const std::uint16_t art : {std::uint16_t{0}, std::uint16_t{1}}) {
        a.Setze({2024, 1, 1}, 100, 400, {0.004, -0.00001, 0.003}, Wertindex::Ist, art);
        a.Setze({2024, 1, 1}, 200, 410, {0.004}, Wertindex::Ist, 2);
    }
    ASSERT_EQ(Konsolidiere(), 0);
    // The sum is rounded, not its parts: 0.004 alone would be nothing, 0.008 is a cent.
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{0.01, 0, 0.01})); // as the member shows its whole amounts
    // Looking up a name that is missing gives an empty list, so this holds where February has no
    // batch at all.
    EXPECT_THAT(Stapel()["Konsolid. Mand.4711 02.2024"], IsEmpty());
}

TEST_F(Istwerte, AreSplitByTheGroupWhereTotalsAreWanted) {
    // 30 is a percentage here, which the group applies to the total it receives.
    gruppe.Zeile(420, TKostZeile::Kostenart, [](TKostArt& art) { art.SetFix(30); });
    a.Zeile(420);
    a.Buche({2024, 1, 1}, 100, 420, 1000);
    // 100 fixed and -100 variable cancel out in the total, so row 410 gets no voucher.
    a.Buche({2024, 1, 1}, 100, 410, 100, Belegwert::Fix);
    a.Buche({2024, 1, 1}, 100, 410, -100);
    ASSERT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 1, 0}, .gesamtkosten = true}), 0);
    const std::map<std::string, std::vector<std::string>> erwartet{
        {"Konsolid. Mand.4711 01.2024", {"420/100 1: 1000.00 Konsolid.,Mand.4711"}}};
    EXPECT_EQ(Stapel(), erwartet);
    Ref<TKostErgebnis> werte;
    ASSERT_EQ(gruppe.Wj({2024, 1, 1})->GetWerteContent()->GetErgebnisWerte(werte.Out(), 420, 100, {}), 0);
    EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileFix][0], 300);
    // The check is not told that totals were wanted and still finds the batch in order.
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 1, 0}, .pruefen = true}), 0);
}

// The group has posted something itself, on a row that has so much fixed costs a month.
TEST_F(Istwerte, AreSplitAlikeByEachRun) {
    gruppe.Zeile(420, TKostZeile::Kostenart, [](TKostArt& art) {
        // Turns the 100 into an amount a month instead of a percentage.
        art.SetFixPercent(false);
        art.SetFix(100);
    });
    a.Zeile(420);
    gruppe.Buche({2024, 1, 1}, 100, 420, 50);
    gruppe.Buche({2024, 1, 1}, 100, 420, 30, Belegwert::Fix);
    a.Buche({2024, 1, 1}, 100, 420, 20);
    // What an earlier run has posted must not use up the fixed costs when the next one splits
    // again, or the parts would shift from run to run.
    for (int mal = 0; mal < 3; ++mal) {
        ASSERT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 1, 0}, .gesamtkosten = true}), 0);
        Ref<TKostErgebnis> werte;
        ASSERT_EQ(gruppe.Wj({2024, 1, 1})->GetWerteContent()->GetErgebnisWerte(werte.Out(), 420, 100, {}), 0);
        // The 20 of the member fit into the fixed costs of 100 and become fixed as a whole: 30 +
        // 20 = 50. The 50 the group has posted itself stay variable.
        EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileFix][0], 50);
        EXPECT_EQ((*werte->Werte())[TKostElementWerte::ZeileVariabel][0], 50);
    }
}

// One finished project must not stop the group.
TEST_F(Istwerte, GoToSettledCostCentres) {
    for (const Firma* const firma : {&gruppe, &a})
        firma->Stelle(300, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 2, 0}); });
    a.Setze({2024, 1, 1}, 300, 400, {0, 5000, 20}, Wertindex::Ist);
    ASSERT_EQ(Konsolidiere(), 0);
    // The values of February and of March both arrive, although the cost centre is settled.
    EXPECT_EQ(Gesamt(gruppe, 300, 400), (Monate{0, 5000, 20}));
}

TEST_F(Istwerte, OnlyReplaceTheMonthsThatAreAskedFor) {
    a.Buche({2024, 1, 1}, 100, 400, 100);
    ASSERT_EQ(Konsolidiere(), 0);
    a.Buche({2024, 1, 1}, 100, 400, 1);
    a.Buche({2024, 2, 1}, 100, 400, 20);
    a.Buche({2024, 3, 1}, 100, 400, 300);
    ASSERT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 2, 0}}), 0);
    // January keeps 100 although the member has 101 by now, and the 300 of March do not arrive:
    // both lie outside the months asked for.
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{100, 20}));
}

TEST_F(Istwerte, LeaveTheYearAsItWasWhereOneBatchHasToStay) {
    a.Buche({2024, 1, 1}, 100, 400, 100);
    a.Buche({2024, 2, 1}, 100, 400, 200);
    ASSERT_EQ(Konsolidiere(), 0);
    const auto vorher = Stapel();
    a.Buche({2024, 2, 1}, 100, 400, 50);
    // A run that cannot replace one batch has to replace none. February could be written and would
    // become 250, but stays at 200 because January is held. The message names the batch that
    // stands in the way.
    const auto bleibt = [&](const char* grund) {
        (void)Meldungen();
        EXPECT_LT(Konsolidiere(), 0);
        EXPECT_THAT(Meldungen(), Contains(Property(&PtString::Utf8, HasSubstr(grund))));
        EXPECT_EQ(Stapel(), vorher);
        EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{100, 200}));
    };
    // The second date closes the months up to January; the zeros further down open them again.
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 3, 0}, {2024, 1, 0}), 0);
    bleibt("Konsolid. Mand.4711 01.2024");
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 3, 0}, {0, 0, 0}), 0);

    TKostBuchungsstapelWJ liste(*gruppe.Wj({2024, 1, 1}), TKostBuchungsstapelWJ::Alle, {2024, 1, 1});
    Ref<TKostBuchungsstapel> januar;
    ASSERT_EQ(liste.GetFirst(januar.OutObject()), 0);
    // Once its batch is journalised, January cannot be replaced even though the month is open
    // again.
    ASSERT_EQ(januar->Journalisiere(), 0);
    bleibt("Konsolid. Mand.4711 01.2024");
    // Leaving out January is enough: the batch that has to stay is not touched, and February takes
    // over the 50.
    EXPECT_EQ(Konsolidiere({.von = {2024, 2, 0}, .bis = {2024, 12, 0}}), 0);
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{100, 250}));
}

// --- check

TEST_F(Istwerte, AreCheckedWithoutWriting) {
    for (const std::int32_t monat : {1, 2, 3}) a.Buche({2024, monat, 1}, 100, 400, 100 * monat);
    // Posted as 3.13, while the member has 3.125. The check has to round alike, or it would report
    // this each time.
    a.Buche({2024, 1, 1}, 100, 400, 3.125, Belegwert::Menge);
    const Konsolidierungsauftrag pruefung{.von = {2024, 1, 0}, .bis = {2024, 3, 0}, .pruefen = true};
    // Drops older messages first, so the texts are those of this check alone. The status is good
    // exactly when nothing was logged.
    const auto befunde = [&] {
        (void)Meldungen();
        const Status geprueft = Konsolidiere(pruefung);
        const std::vector<PtString> texte = Meldungen();
        EXPECT_EQ(geprueft.Ok(), texte.empty());
        return texte;
    };
    EXPECT_THAT(befunde(),
                ElementsAre("Der Konsolidierungsstapel: Konsolid. Mand.4711 01.2024 wurde nicht gefunden.",
                            "Der Konsolidierungsstapel: Konsolid. Mand.4711 02.2024 wurde nicht gefunden.",
                            "Der Konsolidierungsstapel: Konsolid. Mand.4711 03.2024 wurde nicht gefunden."));
    // The check has reported the batches as missing but has not made them.
    EXPECT_THAT(Stapel(), IsEmpty());

    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(befunde(), IsEmpty());
    const auto vorher = Stapel();
    // Changes a voucher the group already has, 200 to 200.50. The 9 on the next line are on a row
    // and cost centre that the March batch lacks, so March is reported twice: for the voucher and
    // for the count, 2 against 1.
    a.Buche({2024, 2, 1}, 100, 400, 0.5);
    a.Buche({2024, 3, 1}, 200, 410, 9);
    EXPECT_THAT(
        befunde(),
        ElementsAre(
            "Die Buchung Kostenart: 400, Kostenstelle: 100, Art: 3, Betrag: 200,00, Text: "
            "Konsolid.,Mand.4711 im Konsolidierungsstapel Konsolid. Mand.4711 02.2024 weicht vom aktuellen "
            "Saldo des Tochtermandanten: 200,50 ab. Differenz: 0,50",
            "Die Buchung Kostenart: 410, Kostenstelle: 200, Art: 3, Betrag: 9,00, Text: Konsolid.,Mand.4711 "
            "wurde nicht im Konsolidierungsstapel Konsolid. Mand.4711 03.2024 gefunden.",
            "Die Anzahl (2) der Buchungen für den Konsolidierungsmandanten 4711 stimmt nicht mit der Anzahl "
            "(1) "
            "Buchungen des Konsolidierungsstapels Konsolid. Mand.4711 03.2024 überein."));
    EXPECT_EQ(Stapel(), vorher);
}

// Who is no member any more is still in the figures until the next run, which takes them out by name.
TEST_F(Istwerte, OfFormerMembersAreFoundByACheck) {
    a.Buche({2024, 1, 1}, 100, 400, 100);
    // March is left out, so the message further down has to name just January and February, and
    // April lies beyond the months of that run.
    for (const std::int32_t monat : {1, 2, 4}) b.Buche({2024, monat, 1}, 100, 400, 20);
    ASSERT_EQ(Konsolidiere(), 0);
    Entferne(b);
    (void)Meldungen();
    const Konsolidierungsauftrag pruefung{.von = {2024, 1, 0}, .bis = {2024, 1, 0}, .pruefen = true};
    EXPECT_EQ(Konsolidiere(pruefung), -1);
    EXPECT_THAT(Meldungen(), ElementsAre("Der Konsolidierungsstapel: Konsolid. Mand.4712 01.2024 hat Werte "
                                         "eines Tochtermandanten, der nicht mehr konsolidiert wird."));
    // The run does its work and still returns -1, because figures have gone that were in the group
    // before. A second run finds nothing more to take out and returns 0.
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 3, 0}}), -1);
    EXPECT_THAT(Meldungen(), ElementsAre("KOST 1 von Mandant 4712 wird nicht mehr konsolidiert. Seine Werte "
                                         "sind nicht mehr enthalten: 01.2024, 02.2024"));
    // The 20 of the former member are gone from January; April was not asked for and keeps them.
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{100, 0, 0, 20}));
    EXPECT_EQ(Konsolidiere(pruefung), 0);
    EXPECT_EQ(Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 3, 0}}), 0);

    // Closed months keep them.
    ASSERT_EQ(gruppe.Kreis().SetBuMonate({2024, 5, 0}, {2024, 4, 0}), 0);
    // April is closed and outside the months asked for, so its leftover neither stops the run nor
    // is reported.
    EXPECT_EQ(Konsolidiere({.von = {2024, 5, 0}, .bis = {2024, 12, 0}}), 0);
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{100, 0, 0, 20}));
}

// A group without members was made by mistake, or is one no more.
TEST_F(Istwerte, GoWithTheLastMember) {
    const Konsolidierungsauftrag mitPlan{.von = {2024, 1, 0}, .bis = {2024, 12, 0}, .plan = true};
    // A posting of the group itself, which has to outlast the members.
    gruppe.Buche({2024, 1, 1}, 100, 400, 3);
    a.Buche({2024, 1, 1}, 100, 400, 100);
    a.Setze({2024, 1, 1}, 100, 400, {90, 90});
    ASSERT_EQ(Konsolidiere(mitPlan), 0);
    for (const Firma* const firma : {&a, &b}) Entferne(*firma);
    (void)Meldungen();
    // Returns 0 although values go, unlike a run where other members remain.
    EXPECT_EQ(Konsolidiere(mitPlan), 0);
    // One message only, as the other member had no values in the group.
    EXPECT_THAT(Meldungen(), ElementsAre(Property(&PtString::Utf8, HasSubstr("Mandant 4711"))));
    EXPECT_EQ(Gesamt(gruppe, 100, 400), (Monate{3}));
    // The plan values go as well, since this run asks for them with `plan`.
    EXPECT_EQ(gruppe.Plan({2024, 1, 1}, 100, 400), (Monate{}));
}
