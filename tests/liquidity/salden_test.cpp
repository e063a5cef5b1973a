// The balance of the account: interest, lines of the user's own, and what is stored of them.
#include "liquidity/liquiditaetszeilen.h"
#include "planning/finanzplan.h"
#include "planning/infoplan.h"
#include "vorschau.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Sets up the accounts and compares single lines of the preview. Rechne builds a new preview each
// time and so sees only what is stored, whereas tests that enter values keep one open themselves.
// The stored balance of a month is the one it begins with, which is the end of the month before.
class Salden : public Vorschau {
protected:
    // A line that the user adds.
    std::uint32_t Zeile(TKostLiqSonst::PosTyp art, bool umkehr = false, std::uint32_t bezug = 0) {
        Ref<TKostLiqSonst> zeile;
        EXPECT_EQ(TKostLiqZeilen(host.Kreis(), art).CreateLiqZeile(zeile.OutObject(), "Zeile"), 0);
        Aendere(zeile, [&](TKostLiqSonst& neue) {
            neue.SetVorzUmkehr(umkehr);
            // A `bezug` of 0 means that the line has amounts of its own instead of following a
            // row.
            neue.SetRefZeile(bezug != 0, bezug, 0);
        });
        return zeile->GetNummerOrig();
    }
    void Zinsen(double zins, double darueber, bool quartal) {
        // A failing ASSERT leaves only this helper; the test that called it goes on.
        ASSERT_EQ(host.Kreis().SetKontokorrentZins(zins, darueber, quartal), 0);
    }
    Monate Rechne(Art art, std::int32_t monate) {
        Liquiditaet vorschau(host.Kreis(), {.monate = monate});
        EXPECT_EQ(vorschau.Rechne(), 0);
        return Werte(vorschau, art);
    }
    double Gespeichert(Liquiditaetsreihe::Art art, TMonatJahr monat) {
        // A new object for each query, so that it shows what was stored and not what a preview
        // holds in memory.
        return Liquiditaetsreihe(host.Kreis()).Get(art, monat);
    }
    double Plan(std::uint32_t zeile, std::uint32_t kst, TMonatJahr monat, std::int32_t alternative = 0) {
        double wert = 0;
        const TMonatJahr januar(2024, 1);
        EXPECT_EQ(TKostInfoPlan(host.Kreis())
                      .GetWert(wert, Planwert::Betrag,
                               {zeile, kst, 1 + (monat - januar) / 12, (monat - januar) % 12, alternative}),
                  0);
        return wert;
    }
};

} // namespace

// Without quarters, interest of one month bears interest in the next: 12 percent a year on 5000 is
// 50, then 50.5 on 5050. Beyond the limit the second rate applies: 15,000 with a limit of 10,000
// costs 100 + 75 = 175. By quarters the months are added up and charged in the last one: 30 for
// January, 50 for February and 50 for March are 130, and three times 51.30 on 5130 are 153.90 in
// June.
TEST_F(Salden, BearInterestWithinAndBeyondTheCreditLimit) {
    const struct {
        double bestand, limit, zins, darueber;
        bool quartal;
        Monate zinsen;
    } faelle[] = {
        {-5000, 10'000, 12, 18, false, {50, 50.5}},
        {-15'000, 10'000, 12, 18, false, {175, 177.625}},
        {-5000, -100, 12, 18, false, {75, 76.125}}, // there is no credit to take back
        {5000, 0, 12, 18, false, {0, 0}},
        // Begins with that of January, 3,000, and February.
        {-5000, 10'000, 12, 18, true, {130, 0, 0, 153.9, 0, 0}},
    };
    // All cases share one host, so each sets the balances, the limit and the rates anew.
    for (const auto& fall : faelle) {
        Fibu(3000, fall.bestand);
        Fibu(3000, -3000, {2024, 1});
        Kreditlimit(fall.limit);
        Zinsen(fall.zins, fall.darueber, fall.quartal);
        EXPECT_THAT(Rechne(Art::Zinsen, static_cast<std::int32_t>(fall.zinsen.size())), Reihe(fall.zinsen));
    }
}

// Its bank holds 8,000 back until March.
TEST_F(Salden, BearInterestOfTheQuarterByTheCreditThatThereWas) {
    // Reversed, this line lowers the credit: 10,000 less 8000 leave 2000 in January and February.
    const std::uint32_t sperre = Zeile(TKostLiqSonst::Kreditposten, true);
    TKostInfoPlan plan(host.Kreis());
    // Periods count from 0, so these are January and February of 2024, and the full limit holds
    // again in March.
    for (const std::int32_t monat : {0, 1})
        ASSERT_EQ(
            plan.SetPlanErfassWert(8000, Planwert::Betrag, {.zeile = sperre, .jahr = 1, .periode = monat}),
            0);
    Kreditlimit(10'000);
    Zinsen(12, 18, true);
    Fibu(3000, -3000, {2024, 1});
    Fibu(3000, -5000);
    // 1 percent on 2,000 and 1.5 on the rest, twice; then 1 on all of it.
    EXPECT_THAT(Rechne(Art::Zinsen, 2), Reihe(Monate{35 + 65 + 50, 0}));
}

// Nobody can enter one for the months before the preview.
TEST_F(Salden, BearInterestOfTheQuarterByTheFirstCreditLimit) {
    // The limit of March also counts for January and February, which gives 30 + 50 + 50 = 130.
    // With no credit in those two months they would cost 45 and 75, and the sum would be 170.
    Zinsen(12, 18, true);
    Fibu(3000, -3000, {2024, 1});
    Fibu(3000, -5000);
    Liquiditaet vorschau(host.Kreis(), {.monate = 2});
    ASSERT_EQ(vorschau.Rechne(), 0);
    ASSERT_EQ(vorschau.SetKreditlimit({2024, 3}, 10'000), 0);
    EXPECT_THAT(Werte(vorschau, Art::Zinsen), Reihe(Monate{130, 0}));
}

TEST_F(Salden, GoOnInTheNextFiscalYear) {
    // Moves the start of the preview to January 2025. Its opening balance and limit come from the
    // stored series: 700 overdrawn with a credit of 400 leaves a gap of 300.
    ASSERT_EQ(host.Project().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    Liquiditaetsreihe reihe(host.Kreis());
    ASSERT_EQ(reihe.Set(Liquiditaetsreihe::Kontokorrent, {2025, 1}, -700), 0);
    ASSERT_EQ(reihe.Set(Liquiditaetsreihe::Kreditlimit, {2025, 1}, 400), 0);
    // Set alone is not enough here: the preview reads the series through an object of its own.
    ASSERT_EQ(reihe.Speichere(), 0);
    EXPECT_THAT(Rechne(Art::Saldo, 1), Reihe(Monate{-700}));
    EXPECT_THAT(Rechne(Art::Finanzierungsluecke, 1), Reihe(Monate{300}));
}

// Without key figure 3000, and not where it is 0.
TEST_F(Salden, BeginWithTheStoredOnesWhereTheAccountingHasNone) {
    // The accounting comes first: a key figure of 0 is a balance and keeps the stored ones out.
    // Once 3000 is gone, the preview begins with the -1000 stored for March. The interest of the
    // quarter is 20 for January, whose end is the -2000 stored for February, plus 10 each for
    // February and March, hence -1040.
    Liquiditaetsreihe reihe(host.Kreis());
    ASSERT_EQ(reihe.Set(Liquiditaetsreihe::Kontokorrent, {2024, 2}, -2000), 0);
    ASSERT_EQ(reihe.Set(Liquiditaetsreihe::Kontokorrent, {2024, 3}, -1000), 0);
    ASSERT_EQ(reihe.Speichere(), 0);
    Zinsen(12, 12, true);
    Fibu(3000, 0, {2024, 1});
    EXPECT_THAT(Rechne(Art::Saldo, 2), Reihe(Monate{0, 0}));
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    std::erase_if(host.fibu.jahre[{mandant, {2024, 1, 1}}].reihen,
                  [](const auto& each) { return each.zelle.kennzahl == 3000; });
    EXPECT_THAT(Rechne(Art::Saldo, 2), Reihe(Monate{-1040, -1040}));
    EXPECT_TRUE(host.log.Texts().back().StartsWith("Startsaldo, Forderungs- und Verbindlichkeitssaldo"));
    const std::size_t fehler = host.log.Texts().size();
    // Now the whole year is missing and not just one key figure. The result is the same, but only
    // a warning is logged, which the count of errors does not include.
    host.fibu.jahre.erase({mandant, {2024, 1, 1}});
    EXPECT_THAT(Rechne(Art::Saldo, 1), Reihe(Monate{-1040}));
    EXPECT_EQ(host.log.Texts().size(), fehler) << "who has no accounting makes no key figures in it";
    EXPECT_THAT(
        host.log.Texts(Severity::Warning),
        testing::Contains("Es gibt keine Daten des Rechnungswesens des Mandanten 10010 für 02.2024."));
}

TEST_F(Salden, CountTheLinesOfTheUser) {
    Kostenart(6010, {});
    Setze(6010, {2024, 3}, {2024, 4}, 100);
    Ref<TObject> bewegung;
    ASSERT_EQ(TKostLiqBilBewCont(host.Kreis()).CreateBilBew(bewegung.Out(), 7), 0);
    host.fibu.stamm[mandant].namen = {{{1, 7}, "Vorräte"}};
    // The first and third of these are reversed, so they lower the balance and the credit. The
    // last takes its amounts from row 6010 and thereby offsets the wages in the balance.
    const std::uint32_t spende = Zeile(TKostLiqSonst::Zahlung, true),
                        kredit = Zeile(TKostLiqSonst::Kreditposten),
                        sperre = Zeile(TKostLiqSonst::Kreditposten, true),
                        vorschuss = Zeile(TKostLiqSonst::Finanzposten, false, 6010); // on wages
    Liquiditaet vorschau(host.Kreis(), {.monate = 3});
    ASSERT_EQ(vorschau.Rechne(), 0);
    const auto setze = [&](Art art, std::uint32_t nummer, double wert, bool bisEnde) {
        // The line must exist, since Find returns null for one that does not. The status is 0 for
        // a change, 1 if the value was there already, and Failed if the line cannot be set.
        return vorschau.SetWert(*vorschau.Find(art, nummer), {2024, 4}, wert, bisEnde);
    };
    EXPECT_EQ(setze(Art::Bilanzbewegung, 200'000'007, 40, false), 0);
    EXPECT_EQ(setze(Art::Bilanzbewegung, 200'000'007, 40, false), 1);
    EXPECT_EQ(setze(Art::Sonstiges, spende, 5, true), 0);
    EXPECT_EQ(setze(Art::Kreditposten, kredit, 60, true), 0);
    EXPECT_EQ(setze(Art::Kreditposten, sperre, 10, true), 0);
    EXPECT_EQ(setze(Art::Finanzposten, vorschuss, 1, false), Status::Failed); // it follows a row
    // A sum is calculated and takes no entry.
    EXPECT_EQ(setze(Art::SummeSonstiges, 0, 1, false), Status::Failed);
    EXPECT_EQ(vorschau.SetKreditlimit({2024, 4}, 20), 0);
    for (const auto& [art, name] :
         {std::pair(Art::Bilanzbewegung, "Vorräte"), std::pair(Art::Sonstiges, "Zeile")})
        EXPECT_EQ(vorschau.Quellen(*vorschau.Find(art), {2024, 4}).at(0).name, name);

    // The first pass looks at the preview as the entries left it, the second after a full
    // calculation, which must give the same. April is -100 + 100 + 40 - 5 = 35, and May loses
    // another 5. The credit of May is the limit of 20 plus 60 less 10.
    for (const bool gespeichert : {false, true}) {
        if (gespeichert) {
            ASSERT_EQ(vorschau.Rechne(), 0);
        }
        EXPECT_THAT(Werte(vorschau, Art::SummeBilanzbewegungen), Reihe(Monate{0, 40, 0}));
        EXPECT_THAT(Werte(vorschau, Art::SummeFinanzierung), Reihe(Monate{100, 100, 0}));
        EXPECT_THAT(Werte(vorschau, Art::SummeSonstiges), Reihe(Monate{0, -5, -5}));
        EXPECT_THAT(Werte(vorschau, Art::Saldo), Reihe(Monate{0, 35, 30}));
        EXPECT_EQ(vorschau.Kreditrahmen({2024, 3}), 0);
        EXPECT_EQ(vorschau.Kreditrahmen({2024, 5}), 70);
        EXPECT_EQ(vorschau.Zusatzkredit({2024, 5}), 50);
        PruefeQuellen(vorschau);
    }
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kontokorrent, {2024, 5}), 35);
    // The limit is carried on to the end of 2025, far beyond the three months shown, and the
    // months before April keep theirs.
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kreditlimit, {2025, 12}), 20);
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kreditlimit, {2024, 3}), 0);
}

// Also where its first month has it already.
TEST_F(Salden, HaveANewCreditLimitInAllLaterMonths) {
    Liquiditaet vorschau(host.Kreis(), {.monate = 4});
    ASSERT_EQ(vorschau.Rechne(), 0);
    ASSERT_EQ(vorschau.SetKreditlimit({2024, 3}, 50), 0);
    ASSERT_EQ(vorschau.SetKreditlimit({2024, 5}, 80), 0);
    // April has the 50 already, but the 80 from May on is overwritten, so this counts as a change.
    // Only the repetition below finds nothing to do.
    EXPECT_EQ(vorschau.SetKreditlimit({2024, 4}, 50), 0);
    EXPECT_THAT(Werte(vorschau, Art::Kreditlimit), Reihe(Monate{50, 50, 50, 50}));
    EXPECT_EQ(vorschau.SetKreditlimit({2024, 4}, 50), 1);
}

TEST_F(Salden, AreStoredWhenAUserChangesThemAndNeverWhenTheyAreRead) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    Kostenart(6010, {});
    Setze(6010, {2024, 3}, {2024, 12}, 100);
    // Counts writes to the database; calculating both previews must leave it as it is.
    const std::uint64_t vorher = host.Base().Changes();
    Liquiditaet plan(host.Kreis(), {.monate = 3}), alternative(host.Kreis(), {.monate = 3, .alternative = 1});
    ASSERT_EQ(plan.Rechne(), 0);
    ASSERT_EQ(alternative.Rechne(), 0);
    EXPECT_EQ(host.Base().Changes(), vorher);

    EXPECT_EQ(plan.SetAnfangsbestand(1000), 0);
    EXPECT_EQ(plan.SetAnfangsbestand(1000), 1);
    // April begins with the 1000 less the 100 paid in March.
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kontokorrent, {2024, 4}), 900);
    // The limit is shared by all alternatives and gets stored, but the balances that are stored
    // remain those of the plan.
    EXPECT_EQ(alternative.SetKreditlimit({2024, 4}, 50), 0); // its balances are its own affair
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kontokorrent, {2024, 4}), 900);
    EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kreditlimit, {2024, 4}), 50);
    EXPECT_EQ(plan.SetKreditlimit({2026, 1}, 50), Status::Failed); // there is no such year
    // What was entered stays as long as the preview is open, however it is looked at.
    ASSERT_EQ(plan.Rechne({.monate = 2}), 0);
    EXPECT_THAT(Werte(plan, Art::Saldo), Reihe(Monate{900, 800}));

    // A rate other than 1 converts the amounts that are shown, 100 to 200, and such a preview
    // refuses entries.
    ASSERT_EQ(plan.Rechne({.monate = 3, .kurs = 2}), 0);
    EXPECT_THAT(Werte(plan, Art::Ausgabe), Reihe(Monate{200, 200, 200}));
    EXPECT_EQ(plan.SetKreditlimit({2024, 3}, 7), Status::Failed);
}

TEST_F(Salden, HandInterestToThePlan) {
    Kostenart(7300, {});
    Kostenart(6010, {});
    Setze(7300, {2024, 3}, {2024, 12}, 30, 1);
    Setze(7300, {2024, 3}, {2024, 12}, 5, 2);
    Fibu(3000, -1000);
    Zinsen(12, 12, false);
    Liquiditaet vorschau(host.Kreis(), {.monate = 2});
    ASSERT_EQ(vorschau.Rechne(), 0);
    EXPECT_THAT(Werte(vorschau, Art::Ausgabe, 7300), Reihe(Monate{35, 35}));

    const struct {
        std::uint32_t kst, zeile;
        const char* meldung;
    } falsche[] = {{7, 7300, "Kostenstelle"}, {1, 99, "Kostenart"}, {7, 99, "Kostenstelle und Kostenart"}};
    // Both parts of the target are checked, and the message names whichever does not exist.
    for (const auto& ziel : falsche) {
        EXPECT_EQ(vorschau.SetUebernahmeZins(true, ziel.kst, ziel.zeile), Status::Failed);
        EXPECT_EQ(host.log.Texts().back(),
                  "Sie müssen eine gültige " + PtString(ziel.meldung) + " für die Zinsspeicherung eingeben.");
    }
    // Loans are planned on the row, too: at another cost centre, or by others who share it.
    Ref<TKostZeile> zinszeile;
    ASSERT_EQ(host.Kreis().GetZeile(zinszeile.Out(), 7300), 0);
    Aendere(zinszeile.As<TKostArt>(),
            [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 0, 3, 0); });
    // From here on the interest replaces the 30 planned at cost centre 1, and the row keeps the 5
    // of cost centre 2. March: 1 percent on 1005 is 10.05. April: 1020.05 gives 10.2005, which the
    // plan stores as 10.20. May is outside the preview and keeps its 30.
    ASSERT_EQ(vorschau.SetUebernahmeZins(true, 1, 7300), 0);
    // It has a line of its own now, and 1,005 and so on bear interest.
    EXPECT_THAT(Werte(vorschau, Art::Ausgabe, 7300), Reihe(Monate{5, 5}));
    EXPECT_THAT(Werte(vorschau, Art::Zinsen), Reihe(Monate{10.05, 10.2005}));
    EXPECT_EQ(Plan(7300, 1, {2024, 3}), 10.05);
    EXPECT_EQ(Plan(7300, 1, {2024, 4}), 10.2);
    EXPECT_EQ(Plan(7300, 1, {2024, 5}), 30);
    PruefeQuellen(vorschau);
    // The rate beyond the limit is never below the other one: there is no credit, yet March costs
    // 2 percent of 1005 = 20.10. That is why 24 and 24 are no change afterwards.
    ASSERT_EQ(vorschau.SetZinsen(24, 6, false), 0);
    EXPECT_EQ(Plan(7300, 1, {2024, 3}), 20.1);
    EXPECT_EQ(vorschau.SetZinsen(24, 24, false), 1);
    // What was handed over remains in the plan and counts as an ordinary expense again: 20.10 + 5,
    // then 20.60 + 5.
    ASSERT_EQ(vorschau.SetUebernahmeZins(false, 0, 0), 0);
    EXPECT_THAT(Werte(vorschau, Art::Ausgabe, 7300), Reihe(Monate{25.1, 25.6}));
}

// A risk simulation follows from the plan and its risks, and another alternative is closed for 2024.
TEST_F(Salden, CanBeSetWhereThePlanTakesNoInterest) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 2), 0);
    ASSERT_EQ(host.Project().SetSimulationRisikosimulation(2, true, 0), 0);
    Alternativplan geschlossen;
    geschlossen.bis = {2024, 12, 31};
    ASSERT_EQ(host.Project().CreateSimulation(geschlossen, 3), 0);
    Kostenart(7300, {});
    Fibu(3000, -1000);
    Zinsen(12, 12, false);
    ASSERT_EQ(host.Project().SetUebernahmeZins(1, 1, 7300), 0);
    // The risk simulation gets no interest in either year. Alternative 3 gets none in 2024 but
    // does from January 2025, the eleventh month: 10 grown by 1 percent ten times is 11.05.
    for (const auto& [alternative, januar] : {std::pair(2, 0.0), std::pair(3, 11.05)}) {
        Liquiditaet vorschau(host.Kreis(), {.monate = 12, .alternative = alternative});
        ASSERT_EQ(vorschau.Rechne(), 0);
        // The limit differs in each round, as the stored one is shared and an equal one would
        // return 1. With equal rates it has no effect on the interest.
        EXPECT_EQ(vorschau.SetKreditlimit({2024, 3}, 100 * alternative), 0);
        EXPECT_EQ(Gespeichert(Liquiditaetsreihe::Kreditlimit, {2024, 4}), 100 * alternative);
        EXPECT_EQ(Plan(7300, 1, {2024, 12}, alternative), 0);
        EXPECT_EQ(Plan(7300, 1, {2025, 1}, alternative), januar);
    }
}

TEST_F(Salden, CountLoansToOthers) {
    // Zeile of this class hides the one of Jahr, which therefore has to be named.
    Aendere(Jahr::Zeile(7110, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    Detailplan<TKostDetailFinanzPlng, TKostDetailFinanz>(
        Detailplanart::Darlehen, 7110, [](auto&, TKostDetailFinanz& darlehen) {
            darlehen.SetLiquid(true);
            darlehen.SetDarlehen(
                {.art = Darlehen::Faelligkeit, .betrag = 900, .aufnahme = {2024, 3}, .ende = {2024, 5}});
        });
    Liquiditaet vorschau(host.Kreis(), {.monate = 4});
    ASSERT_EQ(vorschau.Rechne(), 0);
    // The loan leaves the account in March and returns in full in May. Its balance is negative, as
    // others owe the money.
    EXPECT_THAT(Werte(vorschau, Art::GewaehrteDarlehen), Reihe(Monate{900, 0, 0, 0}));
    EXPECT_THAT(Werte(vorschau, Art::ErhalteneTilgung), Reihe(Monate{0, 0, 900, 0}));
    EXPECT_THAT(Werte(vorschau, Art::Saldo), Reihe(Monate{-900, -900, 0, 0}));
    EXPECT_THAT(Werte(vorschau, Art::Darlehenssaldo), Reihe(Monate{-900, -900, 0, 0}));
}

// The client has a program of its own for them.
TEST_F(Salden, TakeLoansThatAreManagedElsewhereAsEntered) {
    Aendere(Jahr::Zeile(7300, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    Detailplan<TKostDetailFinanzPlng, TKostDetailFinanz>(
        Detailplanart::Finanzierung, 7300, [](auto&, TKostDetailFinanz& darlehen) {
            darlehen.SetDarlehen({.betrag = 900, .aufnahme = {2024, 3}, .ende = {2024, 12}});
        });
    // From now on the loan planned above counts for nothing: its 900 appear nowhere, and the two
    // lines take entries by hand. A balance of loans cannot be known then, so that line does not
    // exist.
    ASSERT_EQ(host.Project().SetTresoVia(true), 0);
    Liquiditaet vorschau(host.Kreis(), {.monate = 2});
    ASSERT_EQ(vorschau.Rechne(), 0);
    ASSERT_EQ(vorschau.SetWert(*vorschau.Find(Art::Darlehensaufnahme), {2024, 3}, 500, false), 0);
    ASSERT_EQ(vorschau.SetWert(*vorschau.Find(Art::Tilgung), {2024, 4}, 100, false), 0);
    EXPECT_THAT(Werte(vorschau, Art::Saldo), Reihe(Monate{500, 400}));
    EXPECT_EQ(vorschau.Find(Art::Darlehenssaldo), nullptr);
    EXPECT_EQ(vorschau.Quellen(*vorschau.Find(Art::Tilgung), {2024, 4}).at(0).name, "Tilgung");
}

TEST_F(Salden, PayTheTaxRowLater) {
    Aendere(Jahr::Zeile(7600, TKostZeile::Kostenart), [](TKostArt& art) { art.SetLiquid(false); });
    for (const auto& [monat, betrag] : {std::pair(1, 100), std::pair(2, 200)})
        Setze(7600, {2024, monat}, {2024, monat}, betrag, 1, Wertindex::Ist);
    for (std::int32_t monat = 3; monat <= 8; ++monat) Setze(7600, {2024, monat}, {2024, monat}, monat * 100);
    // The first number says when the tax is paid: 0 in the same month, 1 a month later, so that
    // March pays the actual 200 of February, and 3 after each quarter. April then pays 100 + 200 +
    // 300 = 600 and July 400 + 500 + 600 = 1500.
    const std::pair<std::int32_t, Monate> faelle[] = {{0, {-300, -400, -500, -600, -700}},
                                                      {1, {-200, -300, -400, -500, -600}},
                                                      {3, {0, -600, 0, 0, -1500}}};
    for (const auto& [art, monate] : faelle) {
        (void)host.Project().SetZeileSteuer(7600, art);
        EXPECT_THAT(Rechne(Art::Steuern, 5), Reihe(monate));
        // Tax is the only line of this group here, so the sum must equal it.
        EXPECT_THAT(Rechne(Art::SummeSonstiges, 5), Reihe(monate));
    }
}
