/*
 * Checks the lines that a liquidity preview has besides the rows of the cost accounting: those the
 * user adds, movements of balance sheet positions, and the fixed lines of a unit. Lists create,
 * order, find and delete the lines, and the plan stores amounts under a line's long number. Since
 * the number of a deleted line is given out again, its order must not depend on the number and its
 * values must go with it. A negative status means that a call was refused.
 */
#include "liquidity/liquiditaetszeilen.h"

#include "planning/infoplan.h"
#include "project/verwendungen.h"
#include "values/jahr.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Liquiditaetszeilen : public Jahr {
protected:
    Ref<TKostLiqSonst> Posten(TKostLiqZeilen& liste, const char* name) {
        Ref<TKostLiqSonst> posten;
        EXPECT_EQ(liste.CreateLiqZeile(posten.OutObject(), name), 0);
        return posten;
    }
    static std::vector<std::uint32_t> Nummern(TKostLiqListe& liste) {
        std::vector<std::uint32_t> nummern;
        for (const Ref<TKostLiqZeile>& zeile : Walk<TKostLiqZeile>(liste))
            nummern.push_back(zeile->GetNummerOrig());
        return nummern;
    }
    // The plan amount of a row without cost centre in a month.
    double Plan(std::uint32_t zeile, std::int32_t monat, std::int32_t jahr = 2024) {
        // Begins with a value that no test expects, so a read that succeeds without writing is
        // noticed where 0 is expected.
        double wert = -1;
        // Years count from 2023 and months from 0: month 11 of 2023 is year 0, period 11, which is
        // December.
        EXPECT_EQ(plan.GetWert(wert, Planwert::Betrag, {zeile, 0, jahr - 2023, monat}), 0);
        return wert;
    }

    TKostKreis& kreis = host.Kreis();
    TKostLiqZeilen finanzposten{kreis, TKostLiqSonst::Finanzposten};
    TKostInfoPlan plan{kreis};
};

TEST_F(Liquiditaetszeilen, LinesOfTheUserKeepTheirOrder) {
    const auto anlage = Posten(finanzposten, "Festgeld"), zweite = Posten(finanzposten, "Beteiligung"),
               dritte = Posten(finanzposten, "Einlage");
    EXPECT_THAT(Nummern(finanzposten), ElementsAre(310000001, 310000002, 310000003));
    EXPECT_EQ(anlage->GetNummer(), 10000001u);
    EXPECT_EQ(anlage->GetPosTyp(), TKostLiqSonst::Finanzposten);

    // `true` moves a line towards the front. The first line cannot go further up nor the last
    // further down, and both attempts are reported as failures.
    EXPECT_LT(finanzposten.Move(*anlage, true), 0);
    EXPECT_LT(finanzposten.Move(*dritte, false), 0);
    EXPECT_EQ(finanzposten.Move(*dritte, true), 0);
    EXPECT_THAT(Nummern(finanzposten), ElementsAre(310000001, 310000003, 310000002));
    EXPECT_EQ(finanzposten.Move(*dritte, false), 0);

    // Leaves the numbers 1 and 3, so the new line gets the 2 but stands behind the 3. Whoever
    // sorts by number would lose the order of the user.
    EXPECT_EQ(finanzposten.DeleteLiqZeile(*zweite), 0);
    EXPECT_EQ(Posten(finanzposten, "Darlehen an Tochter")->GetNummerOrig(), 310000002u) << "the free number";
    EXPECT_THAT(Nummern(finanzposten), ElementsAre(310000001, 310000003, 310000002)) << "at the end";
    Ref<TObject> letzte;
    EXPECT_EQ(finanzposten.GetLast(letzte.Out()), 0);
    EXPECT_EQ(letzte.As<TKostLiqSonst>()->GetBezeichnung(-1), "Darlehen an Tochter");

    TKostLiqZeilen kredite(kreis, TKostLiqSonst::Kreditposten);
    EXPECT_THAT(Nummern(kredite), IsEmpty());
    EXPECT_EQ(Posten(kredite, "Avale")->GetPosTyp(), TKostLiqSonst::Kreditposten);
    EXPECT_LT(finanzposten.DeleteLiqZeile(*Posten(kredite, "Wechsel")), 0) << "of another list";
    Ref<TKostZeile> zeile;
    EXPECT_LT(kreis.GetZeile(zeile.Out(), 310000001), 0) << "they are no rows of the cost accounting";
}

TEST_F(Liquiditaetszeilen, ADeletedLineTakesItsValuesAlong) {
    const auto zeile = Posten(finanzposten, "Festgeld");
    const std::uint32_t nummer = zeile->GetNummerOrig();
    // Writes to year 1, period 4, which is May 2024; Plan(nummer, 4) reads the same cell.
    const auto plane = [&](std::uint32_t reihe, std::uint32_t kst = 0, Planwert art = Planwert::Betrag) {
        return plan.SetPlanErfassWert(5000, art, {reihe, kst, 1, 4});
    };
    Stelle(7);
    EXPECT_EQ(plane(nummer), 0);
    EXPECT_EQ(plan.SetPlanErfassWert(700, Planwert::Betrag, {nummer, 0, 0, 11}), 0);
    EXPECT_DOUBLE_EQ(Plan(nummer, 4), 5000);
    EXPECT_LT(plane(nummer + 1), 0) << "there is no such line";
    EXPECT_LT(plane(nummer, 7), 0) << "it has no cost centres";
    EXPECT_LT(plane(nummer, 0, Planwert::Menge), 0);

    EXPECT_DOUBLE_EQ(Plan(nummer, 11, 2023), 700);
    // Removes the values in both years and leaves the line, which can be planned again right
    // after.
    EXPECT_EQ(finanzposten.DeleteWertePerNr(*zeile), 0);
    EXPECT_DOUBLE_EQ(Plan(nummer, 4), 0);
    EXPECT_DOUBLE_EQ(Plan(nummer, 11, 2023), 0);
    EXPECT_EQ(plane(nummer), 0);
    {
        const auto andere = host.OtherLogin();
        // The lock of the other login makes the deletion fail as a whole: the line and its 5000
        // both stay. Once the login ends with this block, the same call succeeds.
        EXPECT_EQ(andere->Lock(zeile->GetRecord()->Id().id, LockMode::Write), 0);
        EXPECT_LT(finanzposten.DeleteLiqZeile(*zeile), 0) << "somebody edits it";
        EXPECT_DOUBLE_EQ(Plan(nummer, 4), 5000);
    }
    EXPECT_EQ(finanzposten.DeleteLiqZeile(*zeile), 0);
    // The new line has the old number, so any value left behind would turn up in it.
    EXPECT_EQ(Posten(finanzposten, "Neu")->GetNummerOrig(), nummer);
    EXPECT_DOUBLE_EQ(Plan(nummer, 4), 0);
}

TEST_F(Liquiditaetszeilen, ALineMayShowThePlanOfARow) {
    Kostenarten({4711});
    const auto zeile = Posten(finanzposten, "Zinsen");
    const auto bezug = [&] {
        // Neither starts with 0, so the check also shows that GetRefZeile clears both when there
        // is no reference.
        std::uint32_t nummer = 1;
        std::int32_t art = 1;
        const bool has = zeile->GetRefZeile(nummer, art);
        return std::tuple(has, nummer, art);
    };
    EXPECT_EQ(bezug(), std::tuple(false, 0u, 0));
    Aendere(zeile, [](TKostLiqSonst& neu) {
        neu.SetRefZeile(true, 4711, 3);
        neu.SetVorzUmkehr(true);
    });
    EXPECT_EQ(bezug(), std::tuple(true, 4711u, 3));
    EXPECT_TRUE(zeile->GetVorzUmkehr());
    std::vector<Verwendung> verwendungen;
    // The row knows the line that refers to it, under a name made of the kind of line and the
    // user's text.
    EXPECT_EQ(GetVerwendungen(kreis, Nummernart::Zeile, 4711, verwendungen), 0);
    ASSERT_EQ(verwendungen.size(), 1u);
    EXPECT_EQ(verwendungen[0].name, "Liquiditätszeile Zinsen");

    // A kind of 2 is replaced by 0 while the 3 above was kept. The reference itself remains.
    Aendere(zeile, [](TKostLiqSonst& neu) { neu.SetRefZeile(true, 4711, 2); });
    EXPECT_EQ(bezug(), std::tuple(true, 4711u, 0)) << "only amounts and quantities";
    // The flag decides alone: row and kind are dropped although they are passed.
    Aendere(zeile, [](TKostLiqSonst& neu) { neu.SetRefZeile(false, 4711, 3); });
    EXPECT_EQ(bezug(), std::tuple(false, 0u, 0));
}

TEST_F(Liquiditaetszeilen, AMovementIsNamedAfterItsPositionOrByTheUser) {
    const std::uint32_t mandant = host.Mandant().GetMandantNr();
    host.fibu.stamm[mandant].jahre = {{{2024, 1, 1}, {2024, 12, 31}}};
    host.fibu.stamm[mandant].namen = {{{1, 20}, "Rückstellungen"}};
    // The year has to be there for the cube to load it, even if it holds no series.
    host.fibu.jahre[{mandant, {2024, 1, 1}}] = {};
    const auto wuerfel = MakeRef<TWuerfel>();
    ASSERT_NE(wuerfel->LoadBereich(mandant, {2024, 3, 31}, 1), 0u);

    // The list gets a plain pointer to the cube, which is declared first and therefore outlives
    // it.
    TKostLiqBilBewCont liste(kreis, wuerfel.Get());
    Ref<TKostLiqBilBew> zeile, dieselbe;
    EXPECT_EQ(liste.CreateBilBew(zeile.OutObject(), 20), 0);
    // There is one movement for each position, so a second one for 20 is refused.
    EXPECT_LT(liste.CreateBilBew(dieselbe.OutObject(), 20), 0);
    EXPECT_EQ(liste.Get(dieselbe.OutObject(), 20), 0);
    EXPECT_EQ(dieselbe->GetNummerOrig(), 200000020u);
    // Get takes the position as well as the long number, which is 200000000 more.
    EXPECT_EQ(liste.Get(dieselbe.OutObject(), 200000020), 0);
    EXPECT_EQ(dieselbe->GetNummer(), 20u);

    PtString name;
    EXPECT_EQ(zeile->GetBezeichnung(), "Rückstellungen");
    EXPECT_LT(zeile->GetBezeichnungExtra(name), 0);
    Aendere(zeile, [](TKostLiqBilBew& neu) {
        neu.SetBezeichnungExtra(true, "Pensionen");
        neu.SetBilanzConnected(true);
    });
    EXPECT_EQ(liste.Get(dieselbe.OutObject(), 20), 0);
    EXPECT_EQ(dieselbe->GetBezeichnung(), "Pensionen");
    EXPECT_EQ(dieselbe->GetBezeichnungOrig(), "Rückstellungen");
    EXPECT_TRUE(dieselbe->IsBilanzConnected());
    // Switching the flag off brings back the name of the position; the text passed along has no
    // effect.
    Aendere(zeile, [](TKostLiqBilBew& neu) { neu.SetBezeichnungExtra(false, "Pensionen"); });
    EXPECT_EQ(zeile->GetBezeichnung(), "Rückstellungen");
    EXPECT_EQ(liste.DeleteBilBew(*zeile), 0);
    EXPECT_THAT(Nummern(liste), IsEmpty());
}

TEST_F(Liquiditaetszeilen, AUnitHasTheFixedLinesOnce) {
    // The list creates its nine lines itself when a unit has none. The second one built below
    // finds them and adds nothing.
    TKostLiqStruktur struktur(kreis);
    EXPECT_THAT(Nummern(struktur), ElementsAre(100000013, 100000014, 100000015, 100000031, 100000032,
                                               100000033, 100000034, 100000090, 100000100));
    EXPECT_EQ(TKostLiqStruktur(kreis).GetNum(), 9);
    Ref<TKostLiqStrukturZeile> tilgung;
    EXPECT_EQ(struktur.Get(tilgung.OutObject(), 100000033), 0);
    EXPECT_EQ(tilgung->GetBezeichnung(-1), "Tilgung");
    Aendere(tilgung, [](TKostLiqStrukturZeile& neu) {
        EXPECT_EQ(neu.SetBankId(3), 0);
        EXPECT_EQ(neu.SetZahlschluessel("T1"), 0);
        // The user can change the properties of a fixed line but not delete it.
        EXPECT_LT(neu.DeleteDBObj(), 0);
    });
    EXPECT_EQ(struktur.ResetCashProps(), 0);
    // Fetched again to see what is stored after the reset.
    EXPECT_EQ(struktur.Get(tilgung.OutObject(), 100000033), 0);
    EXPECT_EQ(tilgung->GetBankId(), 0u);
    EXPECT_EQ(tilgung->GetZahlschluessel(), "");
}

} // namespace
