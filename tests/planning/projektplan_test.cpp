/*
 * Checks how planned revenues and payments of projects turn into month-by-month balances and, from
 * there, into the plan values of a row. The first two tests work on the balance calculation alone.
 * The others open a plan on a row and fill it with numbered projects, then either close, reopen
 * and apply it, or carry it through titles and file lines into a second plan. What was entered is
 * expected back after DeInit, and Uebernimm has to run before the plan values of the rows are
 * read.
 */
#include "erfassung.h"
#include "planning/planzeile.h"
#include "planning/projektplan.h"

using testing::ElementsAre;

namespace {

Zahlungsvorgang Umsatz(std::int32_t jahr, std::int32_t monat, double betrag) {
    return {"Rechnung", {jahr, monat}, Zahlungsvorgang::Umsatz, betrag};
}
Zahlungsvorgang Zahlung(std::int32_t jahr, std::int32_t monat, double betrag) {
    return {"Überweisung", {jahr, monat}, Zahlungsvorgang::Zahlung, betrag};
}

// A fiscal year from July to June: 2024 begins in July 2024.
class Projektplan : public Planerfassung {
protected:
    Projektplan()
        : Planerfassung(7) {}

    Ref<TKostDetailProjektPlng> Projekte(std::uint32_t zeile = 11) {
        const auto projekte = MakeRef<TKostDetailProjektPlng>(*Wj(), TKostDetailPlan::Ort{zeile, 1, 0});
        EXPECT_EQ(projekte->Init(), 0);
        return projekte;
    }
    static Ref<TKostDetailProjekt> Neu(TKostDetailPlan& projekte, std::uint32_t nummer,
                                       const std::vector<Zahlungsvorgang>& vorgaenge) {
        const auto projekt = projekte.CreateAbstract(nummer).As<TKostDetailProjekt>();
        projekt->SetZahlungsvorgaenge(vorgaenge);
        return projekt;
    }
};

} // namespace

TEST(Projektverlauf, WhatIsPaidAheadIsGivenBackWithTheRevenue) {
    // In any order, and one that has no month yet.
    const Projektverlauf verlauf(
        {Umsatz(2024, 3, 1000), Zahlung(2024, 4, 600), {.betrag = 50}, Zahlung(2024, 2, 400)});
    const TMonatJahr februar(2024, 2), maerz(2024, 3), dezember(2024, 12);
    // February to December: the months run without gaps from the first dated entry to the end of
    // its year. The 50 without a month appear nowhere.
    ASSERT_EQ(verlauf.Monate().size(), 11u);
    EXPECT_EQ(*verlauf.Find(februar), (Kumulationsvorgang{februar, 0, 400, 400, 400, 400, 400}));
    // Revenue is 1000 above the payments of the month, but only the 400 paid ahead can be given
    // back. So the running difference is 400 - 1000 = -600, while the balance paid ahead stops at
    // 0.
    EXPECT_EQ(*verlauf.Find(maerz), (Kumulationsvorgang{maerz, 1000, 0, -1000, -400, -600, 0}));
    EXPECT_EQ(*verlauf.Find(dezember), (Kumulationsvorgang{dezember}));
    EXPECT_EQ(verlauf.Find({2024, 1}), nullptr);
    EXPECT_EQ(verlauf.Find({2025, 1}), nullptr);
    EXPECT_THAT(verlauf.Jahre(), ElementsAre(Kumulationsvorgang{dezember, 1000, 1000}));

    // From nothing owed, cents included.
    const Projektverlauf wieder({Umsatz(2024, 1, 0.3), Zahlung(2024, 2, 0.1), Zahlung(2024, 3, 0.2),
                                 Zahlung(2024, 4, 70), Umsatz(2025, 1, 20)});
    // In binary floating point -0.3 + 0.1 + 0.2 leaves a tiny rest, so comparing with exactly 0
    // needs sums that are rounded.
    EXPECT_EQ(wieder.Find(maerz)->lfdBV, 0);
    EXPECT_EQ(wieder.Find({2024, 4})->mtlBV, 70);
    // The balance is carried over the turn of the year: 70 from April less 20 of revenue.
    EXPECT_EQ(wieder.Jahre()[1].lfdBV, 50);
    EXPECT_EQ(wieder.Jahre()[1].mtlBV, -20);
}

TEST(Projektverlauf, ProjectsCountUntilTheEndOfTheirLastYear) {
    Projektverlauf beide;
    beide += Projektverlauf({Zahlung(2025, 11, 70)});
    beide += Projektverlauf();
    beide += Projektverlauf({Zahlung(2024, 5, 100)});
    // May 2024 to December 2025, 8 + 12 months. The order of adding does not matter, and an empty
    // course changes nothing.
    EXPECT_EQ(beide.Monate().size(), 20u);
    EXPECT_EQ(beide.Find({2024, 12})->lfdBV, 100);
    // The 100 were not used up by any revenue, yet they end with the last year of their project.
    EXPECT_EQ(beide.Find({2025, 1})->lfdBV, 0);
    EXPECT_EQ(beide.Find({2025, 12})->lfdBV, 70);
}

TEST_F(Projektplan, BecomesThePlanOfItsRows) {
    const auto projekte = Projekte();
    EXPECT_NE(projekte->SetZeileBV(30), 0); // a percentage of another row
    ASSERT_EQ(projekte->SetZeileBV(40), 0);
    Neu(*projekte, 1,
        {Zahlung(2024, 6, 100), Zahlung(2024, 8, 300), Umsatz(2025, 6, 400), Umsatz(2025, 7, 1)});
    projekte->SetInLiquiditaet(true);
    ASSERT_EQ(projekte->DeInit(), 0);

    // Row 40 now belongs to the plan of row 11, so opening it there leads to that same plan.
    const auto wieder = Projekte(40);
    EXPECT_EQ(wieder->GetOrt().zeile, 11u);
    EXPECT_EQ(wieder->GetZeileBV(), 40u);
    EXPECT_TRUE(wieder->IsInLiquiditaet());
    ASSERT_EQ(wieder->Items().size(), 1u);
    ASSERT_EQ(wieder->Uebernimm(), 0);
    EXPECT_EQ(Plan(11), (Monate{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, -400}));
    // June's revenue uses up August's 300 and the 100 paid before the year began, hence -400. The
    // revenue of July 2025 lies behind the year and must not show.
    EXPECT_EQ(Plan(40), (Monate{0, 300, 0, 0, 0, 0, 0, 0, 0, 0, 0, -400}));
    EXPECT_EQ(wieder->GetWerte(TKostDetailProjektPlng::Zahlung, *Wj(2023))[11], 100);

    wieder->Clear();
    ASSERT_EQ(wieder->DeInit(), 0);
    EXPECT_EQ(Projekte()->GetZeileBV(), 0u);
    EXPECT_EQ(Projekte(40)->GetOrt().zeile, 40u); // free again
}

TEST_F(Projektplan, IsTheSameFromAFile) {
    const auto projekte = Projekte(), kopie = Projekte();
    // Chosen to be hard to carry over: months out of order, an entry without a month and an amount
    // with three decimals.
    Neu(*projekte, 3, {Zahlung(2024, 8, 300.5), {.text = "offen"}, Umsatz(2024, 7, 0.125)})
        ->SetKommentar("Brücke");
    Neu(*projekte, 4, {});
    projekte->SetInLiquiditaet(true);
    std::vector<Titelangabe> titel;
    projekte->SchreibeTitel(titel);
    ASSERT_EQ(kopie->LiesTitel(titel), 0);
    EXPECT_TRUE(kopie->IsInLiquiditaet());
    const auto lies = [&](const std::vector<PtString>& felder) {
        return kopie->LiesZeile(Planzeile(Detailplanart::Kundenprojekt, felder, "Zeile"));
    };
    for (const auto& felder : projekte->Dateizeilen()) ASSERT_EQ(lies(felder), 0);
    EXPECT_EQ(kopie->Dateizeilen(), projekte->Dateizeilen());
    const auto projekt = kopie->Items()[0].As<TKostDetailProjekt>();
    EXPECT_EQ(projekt->GetZahlungsvorgaenge(),
              projekte->Items()[0].As<TKostDetailProjekt>()->GetZahlungsvorgaenge());

    // As people write it: revenue and payment in one line.
    ASSERT_EQ(lies({"3", "Schluss", "M09.2024", "1.000,00", "250"}), 0);
    EXPECT_EQ(projekt->Rechne().Find({2024, 9})->mtlDiff, -750);
    // A point before two digits does not separate thousands, so the line is refused.
    EXPECT_NE(lies({"3", "Schluss", "M09.2024", "1000.00", "0"}), 0);
    // Without a line for the project alone.
    ASSERT_EQ(lies({"5", "Turm", "M09.2024", "1000,00", ""}), 0);
    EXPECT_EQ(kopie->Get(5)->GetBezeichnung(), "Turm");
    // 1000 each from projects 3 and 5; the refused line has left nothing behind.
    EXPECT_EQ(kopie->Rechne().Find({2024, 9})->umsatz, 2000);
}
