/*
 * Checks how the assets of an investment plan turn into monthly write-offs, book values, spending
 * and import lines. A test makes a plan with Lies, adds assets with Neu and reads the sums
 * straight from that object. DeInit has to come before Uebernimm or before another plan object is
 * to see the same assets, because it stores them. The helpers keep no state; what plan objects
 * share is the fixture's storage, where the assets of a row are found from another year as well.
 */
#include "erfassung.h"
#include "planning/investitionsplan.h"
#include "planning/planzeile.h"

using testing::ElementsAre;

namespace {

// Row 40 receives the write-offs; row 80 holds the quantities for an asset that is written off by
// use.
constexpr std::uint32_t afaZeile = 40, laufleistung = 80;
using Invest = TKostDetailInvestPlng;

class Investitionsplan : public Planerfassung {
protected:
    // Each call makes a new plan object and reads it with Init, so a second call shows what was
    // stored and not what the first object still holds. A failed Init marks the test as failed,
    // but the plan is returned all the same.
    Ref<Invest> Lies(Invest::Mengen mengen = Invest::Mengen::Plan, std::int32_t alternative = 0) {
        const auto investitionen =
            MakeRef<Invest>(*Wj(), TKostDetailPlan::Ort{afaZeile, 1, alternative}, mengen);
        EXPECT_EQ(investitionen->Init(), 0);
        return investitionen;
    }
    // Nothing here marks the asset as an expense; a test that wants it counted as spent must call
    // SetAusgabe itself.
    static Ref<TKostDetailInvest> Neu(Invest& investitionen, std::uint32_t nummer, const Anlagegut& gut) {
        const auto anlage = investitionen.CreateAbstract(nummer).As<TKostDetailInvest>();
        anlage->SetAnlagegut(gut);
        return anlage;
    }
    // The life is in months: 3600 over 36 gives 100 a month. With a life of 0 nothing is written
    // off, and for an asset written off by use the same number counts units instead.
    static Anlagegut Linear(TMonatJahr monat, double betrag, double nutzdauer) {
        return {.anschaffung = monat, .betrag = betrag, .nutzdauer = nutzdauer};
    }
    // Takes the regular part only; a special write-off would not show in these sums.
    static Monate Afa(const std::vector<AbschreibRate>& raten) {
        Monate betraege;
        for (const AbschreibRate& rate : raten) betraege.push_back(rate.regulaer);
        return betraege;
    }
};

} // namespace

TEST_F(Investitionsplan, BecomesThePlanOfItsRowInEveryYear) {
    const auto investitionen = Lies();
    const auto presse = Neu(*investitionen, 1, Linear({2023, 12}, 3600, 36));
    Neu(*investitionen, 2, Linear({2024, 3}, 1000, 3));
    ASSERT_EQ(investitionen->DeInit(), 0);
    ASSERT_EQ(investitionen->Uebernimm(), 0);
    // The press gives 3600 / 36 = 100 in every month. The second asset adds 333.33, 333.33 and
    // 333.34 from March to May: its last month takes the cent left by rounding, so that the parts
    // add up to 1000.
    EXPECT_EQ(Plan(afaZeile), (Monate{100, 100, 433.33, 433.33, 433.34, 100, 100, 100, 100, 100, 100, 100}));

    // It is that of the year before, too.
    const auto vorjahr = MakeRef<Invest>(*Wj(2023), TKostDetailPlan::Ort{afaZeile, 1, 0});
    ASSERT_EQ(vorjahr->Init(), 0);
    EXPECT_EQ(vorjahr->GetWerte(Invest::Afa, *Wj(2023))[11], 100);
    // December, January and February are written off by then: 3600 - 3 * 100. The second asset,
    // bought in March, does not count yet.
    EXPECT_EQ(vorjahr->GetWert(Invest::Restwert, {2024, 2}), 3300);

    // A change counts at once.
    Anlagegut gut = presse->GetAnlagegut();
    // 3600 / 18 = 200 a month, reckoned anew from the purchase and not from the book value reached
    // so far.
    gut.nutzdauer = 18;
    presse->SetAnlagegut(gut);
    EXPECT_EQ(investitionen->GetWert(Invest::Afa, {2024, 1}), 200);
    // 200 for December, 200 for January and the special 3000 leave 200 of the 3600. February takes
    // that rest, so in March only the second asset's 333.33 remains.
    gut.sonderabschreibungen = {{{2024, 1}, 3000}};
    presse->SetAnlagegut(gut);
    EXPECT_EQ(investitionen->GetWert(Invest::Restwert, {2024, 1}), 200);
    EXPECT_EQ(investitionen->GetWert(Invest::Afa, {2024, 2}), 200);
    EXPECT_EQ(investitionen->GetWert(Invest::Afa, {2024, 3}), 333.33);
}

TEST_F(Investitionsplan, TellsWhatIsSpentWithItsInputTax) {
    const auto investitionen = Lies();
    const auto auto1 = Neu(*investitionen, 1, Linear({2024, 5}, 1000, 12));
    const auto buecher = Neu(*investitionen, 2, Linear({2024, 5}, 500, 12));
    Neu(*investitionen, 3, Linear({2024, 5}, 99999, 12)); // a contribution of the owner
    auto1->SetVorsteuer(19);
    buecher->SetVorsteuer(7);
    auto1->SetAusgabe(true);
    buecher->SetAusgabe(true);
    // Net 1000 + 500, input tax 190 + 35, gross 1190 + 535. The 99999 stay out because that asset
    // was not marked with SetAusgabe, although it is bought in the same month.
    EXPECT_EQ(investitionen->GetWert(Invest::Ausgabe, {2024, 5}), 1500);
    EXPECT_EQ(investitionen->GetWert(Invest::AusgabeBrutto, {2024, 5}), 1725);
    EXPECT_EQ(investitionen->GetWert(Invest::Vorsteuer, {2024, 5}), 225);
    EXPECT_EQ(investitionen->GetWert(Invest::AusgabeBrutto, {2024, 6}), 0);

    std::vector<TKostDetailItemInfo> einzelne;
    // Asking for a row that investments do not feed is an error, whereas a month without spending
    // succeeds with an empty list.
    EXPECT_EQ(investitionen->GetDetailItems(einzelne, {2024, 5}, Liquizeile::Darlehensaufnahme),
              Status::Failed);
    EXPECT_EQ(investitionen->GetDetailItems(einzelne, {2024, 4}, Liquizeile::Investitionen), 0);
    EXPECT_TRUE(einzelne.empty());
    ASSERT_EQ(investitionen->GetDetailItems(einzelne, {2024, 5}, Liquizeile::Investitionen), 0);
    ASSERT_EQ(einzelne.size(), 2u);
    EXPECT_EQ(einzelne[0].betrag, 1190);
    EXPECT_EQ(einzelne[0].vorsteuer, 190);
    EXPECT_EQ(einzelne[1].betrag, 535);
    EXPECT_EQ(einzelne[1].zeile, afaZeile);
    EXPECT_EQ(einzelne[1].Compare(&einzelne[0], TKostDetailItemInfo::NachBetrag), -1);
}

TEST_F(Investitionsplan, AddsUpItsAssetsByMonthAndYear) {
    const auto investitionen = Lies();
    EXPECT_TRUE(investitionen->Jahre().empty());
    Neu(*investitionen, 1, Linear({2022, 11}, 3600, 36));
    Neu(*investitionen, 2, Linear({2024, 3}, 1200, 12));
    Neu(*investitionen, 3, Linear({2024, 3}, 50000, 0)); // land
    const std::vector<AbschreibRate> monate = investitionen->Monate();
    EXPECT_EQ(monate.front().monat, TMonatJahr(2023, 1)); // where the unit begins
    // November and December 2022 lie before the first month listed but are still taken off: 3600 -
    // 2 * 100.
    EXPECT_EQ(monate.front().buchwert, 3400);
    // The 36th month of the first asset. The land has no end and does not lengthen the list.
    EXPECT_EQ(monate.back().monat, TMonatJahr(2025, 10));
    const std::vector<AbschreibRate> jahre = investitionen->Jahre();
    // 2024 has twelve months of the first asset and ten of the second, at 100 each; 2025 has ten
    // and two.
    EXPECT_EQ(Afa(jahre), (Monate{1200, 2200, 1200}));
    // A year's book value includes what is bought during it: 3400 - 1200 left from 2023, plus the
    // 1200 of March, but not the land's 50000. Less the 2200 written off, 1200 go on to 2025.
    EXPECT_EQ(jahre[1].buchwert, 2200 + 1200);
    EXPECT_EQ(jahre[1].Restwert(), jahre[2].buchwert);
}

TEST_F(Investitionsplan, FollowsTheQuantitiesOfARow) {
    constexpr std::int32_t menge = 2;
    Setze(1, laufleistung, {1000, 1000, 2000}, Wertindex::Plan, 2024, menge);
    Setze(1, laufleistung, {500}, Wertindex::Ist, 2024, menge);
    const auto investitionen = Lies();
    Anlagegut gut = Linear({2024, 1}, 90000, 9000);
    gut.art = AfaArt::Verbrauch;
    const auto lkw = Neu(*investitionen, 1, gut);
    lkw->SetBezugsZeile(laufleistung);
    // 90000 for 9000 units makes 10 each. The 4000 units planned for 2024 give 40000, count again
    // for the year after, and the last 1000 units give 10000.
    EXPECT_THAT(Afa(lkw->Rechne().Jahre()), ElementsAre(40000, 40000, 10000)); // on behind the last year
    ASSERT_EQ(investitionen->DeInit(), 0);
    // Actual quantities are taken instead of planned ones: 500 units in January at 10 each.
    EXPECT_EQ(Lies(Invest::Mengen::Ist)->GetWert(Invest::Afa, {2024, 1}), 5000);

    // Replaces January only, so 3000 + 1000 + 2000 units make 60000. The asset in hand sees this
    // at its next Rechne, without a new Init.
    Setze(1, laufleistung, {3000}, Wertindex::Plan, 2024, menge);
    EXPECT_THAT(Afa(lkw->Rechne().Jahre()), ElementsAre(60000, 30000));
}

TEST_F(Investitionsplan, IsTheSameAfterStoringAndInAFile) {
    const auto investitionen = Lies();
    const auto anlage = Neu(*investitionen, 7,
                            {.anschaffung = {2031, 9},
                             .betrag = 12345.678,
                             .art = AfaArt::Degressiv,
                             .beginn = AfaBeginn::Halbjahr,
                             .nutzdauer = 120,
                             .degressivProz = 12.5,
                             .sonderabschreibungen = {{{2030, 1}, 5}, {{2032, 1}, 1000}}});
    anlage->SetBezeichnung("Kühlhaus; \"Nord\"");
    anlage->SetKommentar("steht\r\nleer");
    anlage->SetANLNummer(4711);
    anlage->SetANLZusNummer(2);
    anlage->SetVorsteuer(19);
    anlage->SetAusgabe(true);
    anlage->SetBezugsZeile(laufleistung);
    Neu(*investitionen, 9, {.betrag = 1});
    ASSERT_EQ(investitionen->DeInit(), 0);
    const std::vector<std::vector<PtString>> zeilen = investitionen->Dateizeilen();
    // Asset 7 takes one line and another for each of its two special write-offs; asset 9 takes the
    // fourth.
    ASSERT_EQ(zeilen.size(), 4u);
    EXPECT_EQ(Lies()->Dateizeilen(), zeilen);

    // Another place in the same row, where the numbers 7 and 9 are still free.
    const auto importiert = MakeRef<Invest>(*Wj(), TKostDetailPlan::Ort{afaZeile, 2, 0});
    for (const std::vector<PtString>& felder : zeilen)
        EXPECT_EQ(importiert->LiesZeile({Detailplanart::Investition, felder, "Datei"}), 0);
    EXPECT_EQ(importiert->Dateizeilen(), zeilen);
    // The number set with SetANLNummer and its addition go before the asset's own 7; asset 9 has
    // neither and shows its own number.
    EXPECT_EQ(importiert->Items()[0].As<TKostDetailInvest>()->GetAuswertungsNummer(), "4711 / 2");
    EXPECT_EQ(importiert->Items()[1].As<TKostDetailInvest>()->GetAuswertungsNummer(), "9");

    // Number 8 is free, so a refusal comes from the field that is changed. For field 0 the text
    // replaces the 8 again.
    const auto liesMit = [&](std::size_t feld, const char* text) {
        std::vector<PtString> felder = zeilen[0];
        felder[0] = "8";
        felder[feld] = text;
        return importiert->LiesZeile({Detailplanart::Investition, felder, "Datei"});
    };
    EXPECT_EQ(liesMit(0, "7"), Status::Failed); // is there already
    EXPECT_EQ(liesMit(5, "1.2.3"), Status::Failed);
    EXPECT_EQ(liesMit(7, "geometrisch"), Status::Failed);
    EXPECT_EQ(liesMit(1, "XF"), Status::Failed);  // of no asset
    std::vector<PtString> ohneMengen = zeilen[0]; // which would never be written off
    ohneMengen[0] = "8";
    ohneMengen[7] = TKostDetailInvest::NameOf(AfaArt::Verbrauch);
    ohneMengen[10] = "4711";
    EXPECT_EQ(importiert->LiesZeile({Detailplanart::Investition, ohneMengen, "Datei"}), Status::Failed);
    // A refused line leaves no half-made asset behind.
    EXPECT_EQ(importiert->Items().size(), 2u);
}
