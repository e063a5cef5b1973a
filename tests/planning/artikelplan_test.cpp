#include "erfassung.h"
#include "planning/artikelplan.h"

using testing::ElementsAre;

namespace {

class Artikelplan : public Planerfassung {
protected:
    Ref<TKostDetailUmsatz> Umsatz(std::int32_t alternative = 0, std::uint32_t kst = 1) {
        const auto umsatz = MakeRef<TKostDetailUmsatz>(*Wj(), TKostDetailPlan::Ort{11, kst, alternative});
        EXPECT_EQ(umsatz->Init(), 0);
        return umsatz;
    }
    static Ref<TKostDetailProdukt> Neu(TKostDetailPlan& umsatz, std::uint32_t nummer) {
        return umsatz.CreateAbstract(nummer).As<TKostDetailProdukt>();
    }
    std::int32_t Detail(std::uint32_t zeile) {
        Ref<TKostZeile> found;
        std::int32_t planart = 0, detail = 0;
        std::uint32_t basis = 0, abhaengige = 0;
        EXPECT_EQ(host.Kreis().GetZeile(found.Out(), static_cast<std::int32_t>(zeile)), 0);
        (void)found.As<TKostArt>()->GetPlanInfo(planart, basis, detail, abhaengige, 1);
        return detail;
    }
};

} // namespace

TEST_F(Artikelplan, BecomesThePlanOfItsRows) {
    const auto umsatz = Umsatz();
    ASSERT_EQ(umsatz->SetZeileWE(10), 0);
    const auto stuhl = Neu(*umsatz, 2), montage = Neu(*umsatz, 1);
    EXPECT_FALSE(umsatz->CreateAbstract(2));
    for (const std::int32_t monat : {0, 1}) {
        stuhl->SetMenge(monat, 10);
        stuhl->SetPreis(monat, 49.90);
        stuhl->SetWE(monat, 40);
    }
    montage->SetUmsatz(1, 100.01);
    ASSERT_EQ(umsatz->DeInit(), 0);
    EXPECT_EQ(Plan(11), Monate()); // not taken over yet
    ASSERT_EQ(umsatz->Uebernimm(), 0);
    EXPECT_EQ(Plan(11), (Monate{-499, -599.01}));
    EXPECT_EQ(Plan(10), (Monate{199.60, 199.60}));
    EXPECT_EQ(Detail(11), 0);

    const auto wieder = Umsatz();
    ASSERT_EQ(wieder->Items().size(), 2u);
    EXPECT_EQ(wieder->Items()[1].As<TKostDetailProdukt>()->GetUmsatz(TKostDetailProdukt::Jahr), 998);
    wieder->Clear();
    ASSERT_EQ(wieder->DeInit(), 0);
    EXPECT_EQ(Detail(11), -1);
}

// Scaled, the first month would have 155,000.
TEST_F(Artikelplan, MonthsWithCreditNotesMoveByEqualParts) {
    const auto rahmen = Neu(*Umsatz(), 1);
    rahmen->SetUmsatz(0, 5000);
    rahmen->SetUmsatz(1, -4800);
    rahmen->SetUmsatz(TKostDetailProdukt::Jahr, 6200);
    EXPECT_THAT((std::array{rahmen->GetUmsatz(0), rahmen->GetUmsatz(1), rahmen->GetUmsatz(11)}),
                ElementsAre(5500, -4300, 500));
}

TEST_F(Artikelplan, IsExactToTheCentWhateverPartOfItIsFixed) {
    Art(40, [](TKostArt& art) {
        art.SetFixPercent(true);
        art.SetFix(100);
    });
    const auto kosten = MakeRef<TKostDetailKosten>(*Wj(), TKostDetailPlan::Ort{40, 1, 0});
    ASSERT_EQ(kosten->Init(), 0);
    const auto schrauben = Neu(*kosten, 1);
    schrauben->SetMenge(0, 1);
    schrauben->SetPreis(0, 0.485);
    ASSERT_EQ(kosten->DeInit(), 0);
    ASSERT_EQ(kosten->Uebernimm(), 0);
    EXPECT_EQ(Plan(40), (Monate{0.49}));
    EXPECT_EQ(Fix(40), (Monate{0.49}));
}

TEST_F(Artikelplan, KeepsWhatOthersStoredMeanwhile) {
    const auto erster = Umsatz();
    for (const std::uint32_t nummer : {1, 2, 3}) Neu(*erster, nummer)->SetBezeichnung("alt");
    ASSERT_EQ(erster->DeInit(), 0);
    const auto zweiter = Umsatz();
    zweiter->Get(1)->SetBezeichnung("neu");
    ASSERT_EQ(zweiter->Remove(2), 0);
    Neu(*zweiter, 4);
    ASSERT_EQ(zweiter->DeInit(), 0);
    erster->Get(3)->SetBezeichnung("auch neu");
    for (const std::uint32_t nummer : {4, 5}) Neu(*erster, nummer)->SetBezeichnung("von mir");
    ASSERT_EQ(erster->DeInit(), 0);

    std::vector<std::string> namen;
    const auto dritter = Umsatz();
    for (const auto& item : dritter->Items())
        namen.push_back(std::to_string(item->GetNummer()) + item->GetBezeichnung().Utf8());
    EXPECT_THAT(namen, ElementsAre("1neu", "3auch neu", "4", "5von mir", "6von mir"));
    EXPECT_EQ(erster->Items().size(), 5u);
}

TEST_F(Artikelplan, KeepsWhatOthersChangedOfTheSameProduct) {
    const auto produkt = [](const Ref<TKostDetailUmsatz>& umsatz) {
        return Ref<TKostDetailItem>::Hold(umsatz->Get(1)).As<TKostDetailProdukt>();
    };
    const auto erster = Umsatz();
    Neu(*erster, 1)->SetUmsatz(0, 100);
    ASSERT_EQ(erster->DeInit(), 0);
    const auto zweiter = Umsatz();
    produkt(zweiter)->SetUmsatz(0, 500);
    produkt(zweiter)->SetKommentar("mehr Kunden");
    ASSERT_EQ(zweiter->DeInit(), 0);
    produkt(erster)->SetBezeichnung("Stuhl");
    produkt(erster)->SetWE(1, 50);
    ASSERT_EQ(erster->DeInit(), 0);
    for (const auto& umsatz : {erster, Umsatz()}) {
        EXPECT_EQ(produkt(umsatz)->GetUmsatz(0), 500);
        EXPECT_EQ(produkt(umsatz)->GetKommentar(), "mehr Kunden");
        EXPECT_EQ(produkt(umsatz)->GetBezeichnung(), "Stuhl");
        EXPECT_EQ(produkt(umsatz)->GetWE(1), 50);
    }
}

TEST_F(Artikelplan, IsTakenOverWithWhatOthersStoredMeanwhile) {
    const auto erster = Umsatz();
    Neu(*erster, 1)->SetUmsatz(0, 100);
    ASSERT_EQ(erster->DeInit(), 0);
    const auto zweiter = Umsatz();
    Neu(*zweiter, 2)->SetUmsatz(0, 50);
    zweiter->SetApplyQuantity(true);
    ASSERT_EQ(zweiter->DeInit(), 0);
    Ref<TKostDetailItem>::Hold(erster->Get(1)).As<TKostDetailProdukt>()->SetUmsatz(0, 70);
    ASSERT_EQ(erster->DeInit(), 0);
    EXPECT_TRUE(erster->GetApplyQuantity());
    ASSERT_EQ(zweiter->Uebernimm(), 0);
    EXPECT_EQ(Plan(11), Monate{-120});
    EXPECT_FALSE(Umsatz()->IsOffen());
    ASSERT_EQ(erster->SetZeileWE(10), 0);
    ASSERT_EQ(erster->DeInit(), 0);
    EXPECT_TRUE(Umsatz()->IsOffen()); // the other row has no plan yet
    EXPECT_EQ(zweiter->GetZeileWE(), 10u);
}

TEST_F(Artikelplan, StaysWholeWhereItsCopyIsRefused) {
    const auto umsatz = Umsatz();
    for (const std::uint32_t nummer : {1, 2}) Neu(*umsatz, nummer);
    ASSERT_EQ(umsatz->DeInit(), 0);
    Art(11, [](TKostArt& art) { (void)art.SetPlanInfo(TKostArt::Detailplan, 0, 4, 0); });
    EXPECT_LT(umsatz->CopyTo({11, 2, 0}), 0);
    ASSERT_EQ(umsatz->Remove(2), 0);
    ASSERT_EQ(umsatz->DeInit(), 0);
    EXPECT_EQ(Umsatz()->Items().size(), 1u);
}

TEST_F(Artikelplan, AnAlternativeShowsThePlanUntilItHasItsOwn) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    const auto original = Umsatz();
    Neu(*original, 1)->SetUmsatz(0, 500);
    ASSERT_EQ(original->DeInit(), 0);
    const auto alternative = Umsatz(1);
    EXPECT_FALSE(alternative->HatEigene());
    ASSERT_EQ(alternative->Items().size(), 1u);
    alternative->Items()[0].As<TKostDetailProdukt>()->SetUmsatz(0, 700);
    ASSERT_EQ(alternative->DeInit(), 0);
    EXPECT_TRUE(Umsatz(1)->HatEigene());
    EXPECT_EQ(Umsatz()->GetWerte(TKostDetailArtikelplan::Umsatz, *Wj())[0], 500);
    EXPECT_EQ(Umsatz(1)->GetWerte(TKostDetailArtikelplan::Umsatz, *Wj())[0], 700);
    EXPECT_EQ(original->CopyTo({11, 2, 0}), 0);
    EXPECT_EQ(Umsatz()->CopyTo({11, 2, 0}), TKostDetailPlan::SchonDa);

    // Two make it its own.
    ASSERT_EQ(host.Project().CreateSimulation({}, 2), 0);
    const auto gemeinsamer = Umsatz();
    for (const std::uint32_t nummer : {2, 3}) Neu(*gemeinsamer, nummer);
    ASSERT_EQ(gemeinsamer->DeInit(), 0);
    const auto einer = Umsatz(2), anderer = Umsatz(2);
    einer->Get(1)->SetBezeichnung("Stuhl");
    ASSERT_EQ(einer->Remove(3), 0);
    ASSERT_EQ(einer->DeInit(), 0);
    anderer->Get(2)->SetBezeichnung("Tisch");
    ASSERT_EQ(anderer->DeInit(), 0);
    const auto beide = Umsatz(2);
    ASSERT_EQ(beide->Items().size(), 2u);
    EXPECT_EQ(beide->Get(1)->GetBezeichnung(), "Stuhl");
    EXPECT_EQ(beide->Get(2)->GetBezeichnung(), "Tisch");
}

TEST_F(Artikelplan, AnAlternativeWithItsOwnDoesNotFollowThePlan) {
    ASSERT_EQ(host.Project().CreateSimulation({}, 1), 0);
    const auto uebernimm = [](const Ref<TKostDetailUmsatz>& umsatz, double betrag) {
        umsatz->Items()[0].As<TKostDetailProdukt>()->SetUmsatz(0, betrag);
        EXPECT_EQ(umsatz->DeInit(), 0);
        EXPECT_EQ(umsatz->Uebernimm(), 0);
    };
    const auto inAlternative = [&] { return Frage(11, 1, Wertart::Plan, PeriodeWert::Monat, 1).monate; };
    const auto original = Umsatz();
    Neu(*original, 1);
    uebernimm(original, 500);
    EXPECT_EQ(inAlternative(), (Monate{-500}));
    const auto eigener = Umsatz(1);
    uebernimm(eigener, 500); // the same by chance
    eigener->Items()[0]->SetBezeichnung("Stuhl");
    ASSERT_EQ(eigener->DeInit(), 0); // not taken over again
    uebernimm(original, 700);
    EXPECT_EQ(Plan(11), (Monate{-700}));
    EXPECT_EQ(inAlternative(), (Monate{-500}));
}

TEST_F(Artikelplan, YearsAddUpToWhatWasEntered) {
    const auto umsatz = Umsatz();
    const auto produkt = Neu(*umsatz, 1);
    produkt->SetMenge(TKostDetailProdukt::Jahr, 100);
    EXPECT_EQ(produkt->GetMenge(0), 8);
    EXPECT_EQ(produkt->GetMenge(11), 12);
    produkt->SetUmsatz(TKostDetailProdukt::Jahr, 1000);
    EXPECT_DOUBLE_EQ(produkt->GetUmsatz(TKostDetailProdukt::Jahr), 1000);
    produkt->SetPreis(3, 2.5);
    produkt->SetMenge(3, 10);
    produkt->SetUmsatz(3, 26); // whole units
    EXPECT_EQ(produkt->GetUmsatz(3), 25);

    // Sold in January only.
    const auto saison = Neu(*umsatz, 2);
    for (std::int32_t monat = 0; monat < TKostDetailProdukt::Jahr; ++monat) saison->SetPreis(monat, 10);
    saison->SetMenge(0, 5);
    saison->SetUmsatz(TKostDetailProdukt::Jahr, 100);
    EXPECT_EQ(saison->GetMenge(TKostDetailProdukt::Jahr), 10);
    EXPECT_EQ(saison->GetPreis(6), 10);
    const auto leeres = Neu(*umsatz, 3);
    leeres->SetUmsatz(0, 0);
    EXPECT_FALSE(leeres->GetNoQuantity());
}
