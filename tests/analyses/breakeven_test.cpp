/*
 * Tests TKostBreakEvenInfo, which takes quantity, revenue, variable and fixed costs from four rows
 * of a cost centre and works out the profit. The fixture adds fixed costs and quantities for cost
 * centre 10 to the figures of Betrieb. Most tests get an analysis from Analyse, change a setting
 * and call Lies, which sets the cost centre, starts DataExchange and collects the figures. The
 * last one follows the settings through a restart and a change of user.
 */
#include "analyses/breakeven.h"

#include "project/verwendungen.h"
#include "reports/betrieb.h"

namespace {

using Info = TKostBreakEvenInfo;
using Groesse = Info::Groesse;
using Figurenliste = std::vector<double>;

class BreakEven : public Betrieb {
protected:
    // Rows 100 and 200 get no figures here; they bring those of Betrieb.
    BreakEven() {
        // 200 is variable costs. What 400 costs is fixed, and it was planned, too.
        Kostenarten({400});
        Zeile(500, TKostZeile::Statistik);
        Setze(10, 400, {250, 250, 250}, Wertindex::Ist, 2024, 0);
        Setze(10, 400, {200, 200, 200, 200}, Wertindex::Plan, 2024, 0);
        Setze(10, 500, {30, 30, 40}, Wertindex::Ist, 2024, 2);
        Setze(10, 500, {25, 25, 25, 25}, Wertindex::Plan, 2024, 2);
        EXPECT_EQ(host.Project().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    }

    // The rows are set after construction and so replace any that the analysis took from kept
    // settings.
    Ref<Info> Analyse(Info::Einstellungen einstellungen = Info::NurZeilen, std::int32_t alternative = 0) {
        auto analyse = MakeRef<Info>(host.Kreis(), alternative, einstellungen);
        analyse->SetulZeileMenge(500);
        analyse->SetulZeileUmsatz(100);
        analyse->SetulZeileVarKosten(200);
        analyse->SetulZeileFixKosten(400);
        return analyse;
    }
    // Quantity, revenue, variable and fixed costs, profit; none where there are no figures.
    static std::vector<double> Figuren(const Info& analyse, std::int32_t spalte = 0) {
        // Figures that can't be told are left out and not replaced by 0. Five zeros and an empty
        // list are therefore different results, and an index has its meaning only when all five
        // are there.
        std::vector<double> figuren;
        for (const auto groesse :
             {Groesse::Menge, Groesse::Umsatz, Groesse::VarKosten, Groesse::FixKosten, Groesse::Gewinn}) {
            double wert = 0;
            if (analyse.Get(groesse, wert, spalte).Ok()) figuren.push_back(wert);
        }
        return figuren;
    }
    // The figures are read even when DataExchange is expected to fail, so that a test can see that
    // no old ones remain.
    std::vector<double> Lies(Info& analyse, std::uint32_t kst, std::int32_t antwort = 0) {
        EXPECT_EQ(analyse.SetulKSt(kst, 0), 0);
        EXPECT_EQ(analyse.DataExchange(), antwort);
        return Figuren(analyse);
    }
};

} // namespace

// The expected figures follow from the fixture. Actual: 30 + 30 + 40 = 100 pieces, 3 * 250 = 750
// fixed costs, and 3300 - 1500 - 750 = 1050 profit. The plan covers the same three months, 3 * 25
// = 75, and the year's plan all four that have figures. Choice 6 adds the planned fourth month to
// the actual ones: 100 + 25 = 125 and 750 + 200 = 950.
TEST_F(BreakEven, ReadsTheValuesOfItsRows) {
    const auto analyse = Analyse();
    const struct {
        std::int32_t wahl;
        const char* name;
        Figurenliste figuren;
    } faelle[] = {
        {0, "Ist", {100, 3300, 1500, 750, 1050}},
        {1, "Plan", {75, 2900, 1500, 600, 800}},
        {2, "Jahresplan", {100, 3900, 2000, 800, 1100}},
        // The quantity is of the same kind as the revenue.
        {6, "Planfortschreibung", {125, 4300, 2000, 950, 1350}},
    };
    for (const auto& fall : faelle) {
        ASSERT_EQ(analyse->SetnPlanIst(fall.wahl, 0), 0);
        EXPECT_EQ(analyse->GetWertart(0), fall.name);
        EXPECT_EQ(Lies(*analyse, 10), fall.figuren) << fall.name;
    }
    EXPECT_EQ(analyse->SetnPlanIst(7, 0), -1);
    analyse->SetdateAW({2024, 2, 10});
    // Any day stands for its whole month.
    EXPECT_EQ(analyse->GetdateAW(), PtDate(2024, 2, 29));
    ASSERT_EQ(analyse->SetnPlanIst(0, 0), 0);
    // Two months are left: 30 + 30 pieces, 2 * 250 fixed costs.
    EXPECT_EQ(Lies(*analyse, 10), (Figurenliste{60, 2100, 900, 500, 700}));
}

TEST_F(BreakEven, TurnsRevenueWhereItsRowSaysSo) {
    const auto analyse = Analyse();
    Ref<TKostZeile> umsatz;
    ASSERT_EQ(host.Kreis().GetZeile(umsatz.Out(), 100), 0);
    Aendere(umsatz.As<TKostArt>(), [](TKostArt& zeile) { zeile.SetErloes(true); });
    EXPECT_EQ(Lies(*analyse, 10)[1], 3300);
    // Only now does the sign turn: the -3300 set next have to show as 3300, while marking the row
    // as revenue changed nothing.
    Aendere(umsatz.As<TKostArt>(), [](TKostArt& zeile) { zeile.SetVorzUmkehr(true); });
    Setze(10, 100, {-1000, -1100, -1200});
    EXPECT_EQ(Lies(*analyse, 10)[1], 3300);
}

TEST_F(BreakEven, BeginsEachCostCentreAnew) {
    const auto analyse = Analyse();
    ASSERT_EQ(Lies(*analyse, 10).size(), 5);
    ASSERT_EQ(analyse->SetnPlanIst(1, 0), 0);
    ASSERT_EQ(analyse->SetulKSt(20, 0), 0);
    // Five zeros: a new cost centre clears the figures until the next DataExchange, but the choice
    // of plan or actual stays.
    EXPECT_EQ(Figuren(*analyse), Figurenliste(5));
    EXPECT_EQ(analyse->GetnPlanIst(0), 1);
    EXPECT_EQ(analyse->GetstrKSt(0), "Vertrieb");

    // One row may hold both kinds of costs, and others may be gone.
    ASSERT_EQ(analyse->SetnPlanIst(0, 0), 0);
    analyse->SetulZeileVarKosten(400);
    analyse->SetulZeileMenge(599);
    // Without the last argument these 30 count as variable costs, beside the 750 fixed ones of the
    // same row. The profit is 3300 - 30 - 750 = 2520, and the row 599, which doesn't exist, gives
    // 0 pieces.
    Setze(10, 400, {10, 10, 10});
    EXPECT_EQ(Lies(*analyse, 10), (Figurenliste{0, 3300, 30, 750, 2520}));

    EXPECT_EQ(analyse->KillStelle(10, 0), -1);
    EXPECT_EQ(analyse->KillStelle(77, 0), Status::NotFound);
    // Neither of the refused calls has touched the cost centre.
    EXPECT_EQ(analyse->GetulKSt(0), 10);
    EXPECT_EQ(analyse->KillStelle(0, 0), 0);
    EXPECT_EQ(Figuren(*analyse), Figurenliste(5));
    EXPECT_EQ(analyse->SetulKSt(10, 2), -1);
}

TEST_F(BreakEven, CountsOnlyQuantitiesThatAddUp) {
    const auto analyse = Analyse();
    // The fixture sets pieces for cost centre 10 alone, so 90 shows a sum over cost centres.
    EXPECT_EQ(Lies(*analyse, 90)[0], 100);
    Ref<TKostZeile> menge;
    ASSERT_EQ(host.Kreis().GetZeile(menge.Out(), 500), 0);
    const auto kumuliere = [&](std::int32_t art) {
        Aendere(menge.As<TKostArt>(), [&](TKostArt& zeile) { zeile.SetKumType(art); });
    };
    kumuliere(1); // not over cost centres
    EXPECT_EQ(Lies(*analyse, 90)[0], 0);
    EXPECT_EQ(Lies(*analyse, 10)[0], 100);
    kumuliere(2); // nor over months
    // Three months don't add up either now, so even cost centre 10 has no quantity. The amounts
    // and the profit don't depend on it.
    EXPECT_EQ(Lies(*analyse, 10), (Figurenliste{0, 3300, 1500, 750, 1050}));
}

// Key figures made of quantities alone show them as their amount.
TEST_F(BreakEven, CountsAllProductsTogether) {
    Zeile(510, TKostZeile::Statistik);
    Setze(10, 510, {3, 2, 1}, Wertindex::Ist, 2024, 2);
    Kennzahl(920, "Addition(Z500,Z510)", "<FixVarMenge>variabel</FixVarMenge>");
    Kennzahl(930, "Addition(Z100,Z510)", "<FixVarMenge>variabel</FixVarMenge>");
    const auto analyse = Analyse();
    analyse->SetulZeileMenge(920);
    // 100 pieces of row 500 and 3 + 2 + 1 of row 510.
    EXPECT_EQ(Lies(*analyse, 10)[0], 106);
    analyse->SetulZeileMenge(930);
    EXPECT_EQ(Lies(*analyse, 10)[0], 0) << "amounts are no pieces";
}

// More than planned was sold so far. That may even out until the end of the year, or go on.
TEST_F(BreakEven, ExpectsLessSalesInTheNegativeForecast) {
    const auto analyse = Analyse();
    for (const auto& [wahl, menge] : {std::pair{3, 100}, {4, 133}}) {
        ASSERT_EQ(analyse->SetnPlanIst(wahl, 0), 0);
        // 100 pieces were sold where 75 were planned. Evened out, the year ends at its planned
        // 100; carried on, it ends at 100 * 100 / 75 = 133.33, which the cast cuts to 133.
        EXPECT_EQ(static_cast<int>(Lies(*analyse, 10)[0]), menge) << analyse->GetWertart(0);
    }
}

// The revenue of a whole year divided by the pieces of three months is no price.
TEST_F(BreakEven, ForecastsOnlyQuantitiesThatArePlanned) {
    const auto analyse = Analyse();
    Setze(10, 500, {0, 0, 0, 0}, Wertindex::Plan, 2024, 2);
    // The forecasts 3, 4 and 6 lose their quantity although 100 pieces were sold; the choices 0
    // and 5 do without planned ones.
    for (const auto& [wahl, hatMenge] : {std::pair{0, true}, {3, false}, {4, false}, {5, true}, {6, false}}) {
        ASSERT_EQ(analyse->SetnPlanIst(wahl, 0), 0);
        EXPECT_EQ(Lies(*analyse, 10)[0] > 0, hatMenge) << analyse->GetWertart(0);
    }
}

TEST_F(BreakEven, HasNoFiguresWhereSomethingCanNotBeTold) {
    const auto analyse = Analyse();
    ASSERT_EQ(Lies(*analyse, 10).size(), 5);
    Kennzahl(910, "Addition(Z910,Z200)");
    analyse->SetulZeileVarKosten(910); // leads back to itself
    // The answer is -1 and the list is empty, though the other rows could have been read.
    EXPECT_EQ(Lies(*analyse, 10, -1), Figurenliste());
    std::int32_t geaendert = 0;
    EXPECT_EQ(analyse->SetdUmsatz(1000, 0, geaendert), 0);
    EXPECT_EQ(geaendert, 1);
    // A revenue entered by hand starts from zeros after the failure, so all of it is profit.
    EXPECT_EQ(Figuren(*analyse), (Figurenliste{0, 1000, 0, 0, 1000}));
    // Puts the good row back, so that the next failure comes from the date alone.
    analyse->SetulZeileVarKosten(200);
    analyse->SetdateAW({2026, 1, 1}); // no fiscal year
    EXPECT_EQ(Lies(*analyse, 10, -1), Figurenliste());

    LogInBerta({10});
    const auto ihre = Analyse(Info::NurZeilen, 1);
    EXPECT_EQ(Lies(*ihre, 10).size(), 5);
    // This user may see cost centre 10 only. For 20 she gets neither figures nor, below, its name.
    EXPECT_EQ(Lies(*ihre, 20, -1), Figurenliste());
    EXPECT_EQ(ihre->GetstrKSt(0), "");
    // The choice itself is accepted; it is DataExchange that fails.
    ASSERT_EQ(ihre->SetnPlanIst(1, 0), 0); // of an alternative
    EXPECT_EQ(Lies(*ihre, 10, -1), Figurenliste());
}

TEST_F(BreakEven, LeavesItsSettingsToTheNextDialog) {
    {
        const auto dialog = Analyse(Info::Behalten);
        ASSERT_EQ(Lies(*dialog, 10).size(), 5);
        std::int32_t geaendert = 0;
        ASSERT_EQ(dialog->SetdUmsatz(1000, 1, geaendert), 0);
        EXPECT_EQ(dialog->SaveSettings(), 0);
        // Changed after SaveSettings, and still expected below: with Behalten the end of the
        // dialog's scope keeps the settings, too.
        ASSERT_EQ(dialog->SetdFixKosten(900, 0, geaendert), 0);
    }
    // From here on the values have to come from what was stored.
    host.Restart();
    // The profit follows the fixed costs entered last: 3300 - 1500 - 900 = 900.
    const Figurenliste gespeichert{100, 3300, 1500, 900, 900};
    std::vector<Verwendung> verwendungen;
    ASSERT_EQ(GetVerwendungen(host.Kreis(), Nummernart::Zeile, 400, verwendungen), 0);
    EXPECT_EQ(std::ranges::count(verwendungen, "Break-even-Analyse", &Verwendung::name), 1);
    const auto liest = [&](Info::Einstellungen einstellungen) {
        return MakeRef<Info>(host.Kreis(), 0, einstellungen);
    };
    EXPECT_EQ(Figuren(*liest(Info::Lesen)), gespeichert);
    EXPECT_EQ(Figuren(*liest(Info::Lesen), 1), (Figurenliste{0, 1000, 0, 0, 1000}));
    EXPECT_EQ(liest(Info::NurZeilen)->GetulZeileFixKosten(), 400);
    // NurZeilen takes over the row numbers, but none of the figures.
    EXPECT_EQ(Figuren(*liest(Info::NurZeilen)), Figurenliste(5));
    EXPECT_EQ(MakeRef<Info>(host.Kreis(1), 0, Info::Lesen)->GetulZeileFixKosten(), 0);
    (void)liest(Info::Lesen)->SetulKSt(20, 0); // report files keep nothing

    // Who may not see the cost centre doesn't get its figures, nor does he take them away from others.
    LogInBerta({20});
    {
        const auto ihrer = liest(Info::Behalten);
        EXPECT_EQ(ihrer->GetulKSt(0), 0);
        EXPECT_EQ(Figuren(*ihrer), Figurenliste(5));
        // Her choice of a row is kept for everybody, as the next user finds 300, while the figures
        // hidden from her have to survive her dialog.
        ihrer->SetulZeileMenge(300);
    }
    host.users.LogIn("Anna");
    EXPECT_EQ(liest(Info::Lesen)->GetulZeileMenge(), 300);
    EXPECT_EQ(Figuren(*liest(Info::Lesen)), gespeichert);

    // What could not be told is no 0 the next time.
    {
        const auto dialog = liest(Info::Behalten);
        dialog->SetdateAW({2026, 1, 1});
        ASSERT_EQ(dialog->DataExchange(), -1);
    }
    // An empty list and not five zeros: that the figures were missing is kept as well.
    EXPECT_EQ(Figuren(*liest(Info::Lesen)), Figurenliste());
}
