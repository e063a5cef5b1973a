/*
 * Checks loans from their terms to the amounts a controller sees: monthly interest in the plan of
 * a row, figures for the liquidity preview, and lists by month and year. Most tests share the two
 * loans of NimmAuf, whose numbers can be followed by hand, and compare loans taken up with loans
 * granted, which give the same amounts with the opposite sign. The later tests send loans through
 * storage and through the lines of an import file and expect the same terms back. A line with
 * interest or instalments has to come after the line of its loan.
 */
#include "erfassung.h"
#include "planning/finanzplan.h"
#include "planning/planzeile.h"

using testing::ElementsAre;
using testing::FieldsAre;

namespace {

// Loans taken up cost interest in row 40, loans granted earn it in row 11.
constexpr std::uint32_t zinsaufwand = 40, zinsertrag = 11;
using Finanz = TKostDetailFinanzPlng;

class Finanzplan : public Planerfassung {
protected:
    // This hides the Lies of the base class, which reads a single plan cell. A test here that
    // needs a cell has to qualify the name.
    Ref<Finanz> Lies(Detailplanart art = Detailplanart::Finanzierung) {
        const std::uint32_t zeile = art == Detailplanart::Darlehen ? zinsertrag : zinsaufwand;
        const auto finanzen = MakeRef<Finanz>(art, *Wj(), TKostDetailPlan::Ort{zeile, 1, 0});
        EXPECT_EQ(finanzen->Init(), 0);
        return finanzen;
    }
    static Ref<TKostDetailFinanz> Neu(Finanz& finanzen, std::uint32_t nummer, const Darlehen& darlehen) {
        const auto item = finanzen.CreateAbstract(nummer).As<TKostDetailFinanz>();
        item->SetDarlehen(darlehen);
        return item;
    }
    // A machine from April on, and what bridges the winter.
    static void NimmAuf(Finanz& finanzen) {
        // Loan 1 repays 1000 in each of its twelve months, beginning with April itself, and costs
        // half a percent a month on what is owed. Loan 2 costs 100 a month and is repaid in one
        // sum in March. SetLiquid(false) keeps its taking up out of the preview, but not its
        // repayment.
        Neu(finanzen, 1,
            {.art = Darlehen::Tilgung,
             .betrag = 12'000,
             .aufnahme = {2024, 4},
             .disagio = 120,
             .ende = {2025, 3},
             .zinssaetze = {{{}, 6}}});
        Neu(finanzen, 2,
            {.art = Darlehen::Faelligkeit,
             .betrag = 10'000,
             .aufnahme = {2024, 9},
             .ende = {2025, 3},
             .zinssaetze = {{{}, 12}}})
            ->SetLiquid(false);
    }
    static auto Summe(DarlehenRate::Art art, TMonatJahr monat, double stand, double tilgung, double zins) {
        return FieldsAre(monat, art, stand, tilgung, zins);
    }
};

} // namespace

TEST_F(Finanzplan, ItsInterestBecomesThePlanOfItsRow) {
    const auto finanzen = Lies();
    NimmAuf(*finanzen);
    ASSERT_EQ(finanzen->DeInit(), 0);
    ASSERT_EQ(finanzen->Uebernimm(), 0);
    // April is 60 interest on 12,000 plus the discount of 120. After that the interest falls by 5
    // a month, from 55 to 40 in August. From September on the second loan adds 100: 35 and 100
    // make 135.
    EXPECT_EQ(Plan(zinsaufwand), (Monate{0, 0, 0, 180, 55, 50, 45, 40, 135, 130, 125, 120}));

    const auto gewaehrte = Lies(Detailplanart::Darlehen);
    NimmAuf(*gewaehrte);
    ASSERT_EQ(gewaehrte->DeInit(), 0);
    ASSERT_EQ(gewaehrte->Uebernimm(), 0);
    EXPECT_EQ(Plan(zinsertrag), (Monate{0, 0, 0, -180, -55, -50, -45, -40, -135, -130, -125, -120}));
}

TEST_F(Finanzplan, ShowsTheLiquidityPreviewWhatIsTakenUpAndRepaid) {
    const auto finanzen = Lies(), gewaehrte = Lies(Detailplanart::Darlehen);
    NimmAuf(*finanzen);
    NimmAuf(*gewaehrte);
    const struct {
        Finanz::Wertart art;
        TMonatJahr monat;
        double wert;
    } faelle[] = {
        {Finanz::Aufnahme, {2024, 4}, 12'000},   {Finanz::Aufnahme, {2024, 9}, 0},
        {Finanz::Tilgung, {2024, 9}, 1000},      {Finanz::Tilgung, {2025, 3}, 11'000},
        {Finanz::Restschuld, {2024, 9}, 16'000}, {Finanz::Zins, {2025, 3}, 105},
        {Finanz::Restschuld, {2025, 3}, 0},      {Finanz::Tilgung, {2025, 4}, 0},
    };
    // September owes 16,000: 6,000 of loan 1 after six payments and the 10,000 of loan 2. March
    // repays the last 1,000 together with the 10,000 and costs 5 and 100 interest. After the last
    // payment all values are 0.
    for (const auto& fall : faelle) {
        SCOPED_TRACE(testing::Message() << fall.art << " in " << fall.monat.Datum().m_bMonat);
        EXPECT_EQ(finanzen->GetWert(fall.art, fall.monat), fall.wert);
        EXPECT_EQ(gewaehrte->GetWert(fall.art, fall.monat), -fall.wert);
    }

    std::vector<TKostDetailItemInfo> einzelne;
    EXPECT_EQ(finanzen->GetDetailItems(einzelne, {2024, 9}, Liquizeile::Investitionen), Status::Failed);
    ASSERT_EQ(finanzen->GetDetailItems(einzelne, {2024, 9}, Liquizeile::Darlehensaufnahme), 0);
    EXPECT_TRUE(einzelne.empty()); // the preview doesn't know of it
    ASSERT_EQ(finanzen->GetDetailItems(einzelne, {2024, 4}, Liquizeile::Darlehensaufnahme), 0);
    ASSERT_EQ(einzelne.size(), 1u);
    EXPECT_EQ(einzelne[0].betrag, 12'000);
    einzelne.clear();
    ASSERT_EQ(finanzen->GetDetailItems(einzelne, {2024, 9}, Liquizeile::Tilgung), 0);
    ASSERT_EQ(einzelne.size(), 1u); // the other one pays interest only
    EXPECT_EQ(einzelne[0].nummer, 1u);
    EXPECT_EQ(einzelne[0].tilgung, 1000);
    // Six payments, April to September, leave 6000 of the 12,000, so the payment of the month
    // asked for is already taken off.
    EXPECT_EQ(einzelne[0].restschuld, 6000);
    EXPECT_EQ(einzelne[0].ende, PtDate(2025, 3, 0));
}

TEST_F(Finanzplan, AddsUpItsLoansByMonthAndYear) {
    const auto finanzen = Lies();
    EXPECT_TRUE(finanzen->Jahre(Finanz::Horizont::Planung).empty());
    NimmAuf(*finanzen);
    const std::vector<DarlehenRate> monate = finanzen->Monate(Finanz::Horizont::Planung);
    ASSERT_EQ(monate.size(), 12u);
    // Here the balance is the one before the payment: 7,000 and 10,000 are owed when September
    // begins. GetWert gives the 16,000 that are left afterwards.
    EXPECT_THAT(monate[5], Summe(DarlehenRate::Zahlung, {2024, 9}, 17'000, 1000, 135));
    // A year shows all that was owed in it, so 2024 counts both loans in full. Nine payments leave
    // 3,000 of the first, which with the 10,000 of the second make the 13,000 of 2025, all repaid
    // by March.
    EXPECT_THAT(finanzen->Jahre(Finanz::Horizont::Planung),
                ElementsAre(Summe(DarlehenRate::Jahr, {2024, 12}, 22'000, 9000, 880),
                            Summe(DarlehenRate::Jahr, {2025, 3}, 13'000, 13'000, 330)));

    // One from before the first fiscal year that is never repaid.
    Neu(*finanzen, 3, {.betrag = 500, .aufnahme = {2020, 1}});
    const auto planung = finanzen->Monate(Finanz::Horizont::Planung),
               liquiditaet = finanzen->Monate(Finanz::Horizont::Liquiditaet);
    // The list begins with the first fiscal year and not with the loan. A loan without an end
    // would go on forever, so the horizon cuts it off, and much earlier for liquidity than for
    // planning.
    EXPECT_EQ(planung.front().monat, TMonatJahr(2023, 1));
    EXPECT_EQ(planung.back().monat, TMonatJahr(2053, 12));
    EXPECT_EQ(liquiditaet.back().monat, TMonatJahr(2032, 12));
}

TEST_F(Finanzplan, IsTheSameAfterStoringAndInAFile) {
    for (const Detailplanart art : {Detailplanart::Finanzierung, Detailplanart::Darlehen}) {
        const auto finanzen = Lies(art);
        NimmAuf(*finanzen);
        const auto annuitaet = Neu(*finanzen, 3,
                                   {.betrag = 50'000.5,
                                    .aufnahme = {2071, 5},
                                    .disagio = 0.125,
                                    .zahlweise = 14,
                                    .ende = {2080, 2},
                                    .restschuld = true,
                                    .zinssaetze = {{{}, 3.875}, {{2072, 1}, 4}},
                                    .raten = {{{}, 6000}, {{2070, 7}, 7000}},
                                    .sondertilgungen = {{{2070, 7}, 1}, {{2075, 7}, 50'000}}});
        annuitaet->SetBezeichnung("Halle; \"Nord\"");
        annuitaet->SetKommentar("bei der\r\nHausbank");
        EXPECT_EQ(annuitaet->GetLaufzeit(), TMonatJahr(2080, 2)); // though nothing is owed by then
        const Darlehen bedingungen = annuitaet->GetDarlehen();
        const std::vector<std::vector<PtString>> zeilen = finanzen->Dateizeilen();
        // One line for each loan, then one for each interest rate, instalment and extra repayment:
        // two for the first loan, one for the second and six for the annuity loan.
        ASSERT_EQ(zeilen.size(), 3u + 2 + 1 + 6);
        // Nobody entered this instalment. It was worked out as 12,000 over twelve months and is
        // written out like one that was given.
        EXPECT_THAT(zeilen[1], ElementsAre("1", "XZA1", "", "", "1000,00", "", "", "", "", "", "", ""));
        EXPECT_THAT(zeilen[2], ElementsAre("1", "XZI1", "", "", "6,00", "", "", "", "", "", "", ""));
        ASSERT_EQ(finanzen->DeInit(), 0);
        const auto gelesen = Lies(art);
        EXPECT_EQ(gelesen->Dateizeilen(), zeilen);
        EXPECT_EQ(gelesen->Items()[2].As<TKostDetailFinanz>()->GetDarlehen(), bedingungen);

        // The lines go into a new plan of another cost centre, so what comes out of it can't have
        // been read from the stored one.
        const auto importiert =
            MakeRef<Finanz>(art, *Wj(), TKostDetailPlan::Ort{finanzen->GetOrt().zeile, 2, 0});
        for (const std::vector<PtString>& felder : zeilen)
            EXPECT_EQ(importiert->LiesZeile({art, felder, "Datei"}), 0);
        EXPECT_EQ(importiert->Dateizeilen(), zeilen);

        // Takes a line that was just accepted, gives it the unused number 8 and spoils one field.
        // The number is set before the field, so a test can also choose the number itself, as the
        // first call does.
        const auto liesMit = [&](std::size_t zeile, std::size_t feld, const char* text) {
            std::vector<PtString> felder = zeilen[zeile];
            felder[0] = "8";
            felder[feld] = text;
            return importiert->LiesZeile({art, felder, "Datei"});
        };
        EXPECT_EQ(liesMit(0, 0, "1"), Status::Failed); // is there already
        EXPECT_EQ(liesMit(0, 1, "Kontokorrent"), Status::Failed);
        EXPECT_EQ(liesMit(0, 4, "1.2.3"), Status::Failed);
        EXPECT_EQ(liesMit(1, 4, "5"), Status::Failed); // of no loan
        // A refused line must not leave half a loan behind.
        EXPECT_EQ(importiert->Items().size(), 3u);
    }
}

// A spreadsheet may leave the instalment to us.
TEST_F(Finanzplan, WorksOutTheInstalmentOfAnImportedLoan) {
    const auto finanzen = Lies();
    const auto lies = [&](const char* felder) {
        return finanzen->LiesZeile({Detailplanart::Finanzierung, PtString(felder).Split(';'), "Datei"});
    };
    ASSERT_EQ(lies("1;Annuitätendarlehen;Auto;M01.2024;12000,00;;0;0;M12.2024;0;1;"), 0);
    ASSERT_EQ(lies("1;XZI1;;;6,00;;;;;;;"), 0);
    // At 6 percent the level instalment for 12,000 over twelve months is 1032.80, of which 60 are
    // interest in January. The repaid part grows by half a percent a month and reaches 997.36 in
    // June.
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2024, 1}), 972.80);
    EXPECT_EQ(finanzen->GetWert(Finanz::Restschuld, {2024, 12}), 0);
    // Another one from a later month on changes nothing before.
    ASSERT_EQ(lies("1;XZA0;;M07.2024;2000,00;;;;;;;"), 0);
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2024, 1}), 972.80);
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2024, 6}), 997.36);
    // In July 6089.75 are still owed. Of the new instalment of 2000, 30.45 are interest and
    // 1969.55 repay the loan.
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2024, 7}), 1969.55);
    ASSERT_EQ(finanzen->DeInit(), 0);
    EXPECT_EQ(Lies()->Dateizeilen(), finanzen->Dateizeilen());
    // Interest by quarter, and with it the instalment.
    ASSERT_EQ(lies("2;Tilgungsdarlehen;Bus;M01.2025;4000,00;;1;2;M12.2025;0;1;"), 0);
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2025, 2}), 0);
    // Four quarters share the 4000, and each pays in its last month: nothing in February, 1000 in
    // March.
    EXPECT_EQ(finanzen->GetWert(Finanz::Tilgung, {2025, 3}), 1000);
    // Loan 1 exists, so it isn't the number that these lines are refused for. The last one, for
    // example, has its month one field earlier than the line accepted above.
    for (const char* feld : {"1;XZI;;;6", "1;XZI2;;;6", "1;XZA7;;;6", "1;XZA0;M07.2024;;2000,00"})
        EXPECT_NE(lies(feld), 0) << feld;
}
