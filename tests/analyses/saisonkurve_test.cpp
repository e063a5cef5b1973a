/*
 * Checks TKostSaisonkurve, which derives the monthly shares of a budget year from earlier actual
 * values. SetulKoA chooses a row, GetBasicValues then fetches runs of twelve months, and
 * GetdMonSKProz returns the percentages, which a manual curve can replace. SaveData stores the
 * curve with a fiscal year, and ReadData brings it back together with its row. The fixtures supply
 * calendar years or a change through a short year; further tests cover keys that distribute a
 * plan, older stored data and the rights of users.
 */
#include "analyses/saisonkurve.h"
#include "planning/infoplan.h"
#include "planning/planschluessel.h"
#include "values/jahr.h"

using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::int32_t umsatz = 4400, loehne = 6010;

class Saison : public Jahr {
protected:
    explicit Saison(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                                     GanzesJahr({2025, 1, 1})})
        : Jahr(jahre) {
        Kostenarten({umsatz, loehne});
        Stelle(10);
        Stelle(20);
        Prognose({2024, 9, 30});
    }
    void Prognose(const PtDate& bis) { EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, bis), 0); }

    // For the budget of a year, with the actual values of a row.
    Ref<TKostSaisonkurve> Kurve(std::int32_t jahr, std::int32_t zeile = umsatz, std::uint32_t kst = 0) {
        auto kurve = MakeRef<TKostSaisonkurve>(*Wj(jahr), kst);
        EXPECT_EQ(kurve->SetulKoA(static_cast<std::uint32_t>(zeile)), 0);
        EXPECT_EQ(kurve->GetBasicValues(), 0);
        return kurve;
    }
    // As it was stored.
    Ref<TKostSaisonkurve> Gelesen(std::int32_t jahr) {
        // No row is set here: it has to come from the stored data.
        auto kurve = MakeRef<TKostSaisonkurve>(*Wj(jahr));
        EXPECT_EQ(kurve->ReadData(), 0);
        return kurve;
    }

    static Monate Werte(const TKostSaisonkurve& kurve, std::int32_t reihe = 1) {
        return Lies([&](double& wert, std::int32_t monat) { return kurve.GetdMonValue(wert, reihe, monat); });
    }
    static Monate Prozente(const TKostSaisonkurve& kurve) {
        return Lies([&](double& wert, std::int32_t monat) { return kurve.GetdMonSKProz(wert, monat); });
    }
    static double Prozent(const TKostSaisonkurve& kurve, std::int32_t teil) {
        double prozent = 0;
        EXPECT_EQ(kurve.GetdMonSKProz(prozent, teil), 0);
        return prozent;
    }

private:
    template<class F> static Monate Lies(F lies) {
        Monate monate;
        double wert = 0;
        // Stops at the first month that isn't available, so a short year yields six values and the
        // comparisons also check the number of months.
        for (std::int32_t monat = 1; monat <= 12 && lies(wert, monat).Ok(); ++monat) monate.push_back(wert);
        return monate;
    }
};

// From July to June, then a short year, then calendar years.
class Saisonwechsel : public Saison {
protected:
    // Wj and Setze know the short year as 2025 and the calendar year 2025 as 2026.
    Saisonwechsel()
        : Saison({GanzesJahr({2022, 7, 1}),
                  GanzesJahr({2023, 7, 1}),
                  {{2024, 7, 1}, {2024, 12, 31}},
                  GanzesJahr({2025, 1, 1})}) {}
};

} // namespace

// Sales were 100 in each month up to September 2024, when the budget for 2025 is made.
TEST_F(Saison, AnUnfinishedYearDoesNotBendTheCurve) {
    Setze(10, umsatz, Monate(12, 60), Wertindex::Ist, 2023);
    Setze(20, umsatz, Monate(12, 40), Wertindex::Ist, 2023);
    Setze(10, umsatz, Monate(9, 100));
    // The twelve months run from October 2023 to September 2024. The three that come from 2023 are
    // 60 + 40 = 100, so the curve is level although 2024 has nothing after September.
    const auto kurve = Kurve(2025);
    EXPECT_EQ(Werte(*kurve), Monate(12, 100));
    EXPECT_EQ(Werte(*kurve, 2), Monate(12, 0)) << "would begin in October 2022";
    // 100 / 12 is 8.33; twelve of these make 99.96, and the tolerance leaves room for the month
    // that takes the other 0.04.
    EXPECT_THAT(Prozente(*kurve), Each(DoubleNear(8.33, 0.05)));
    Prognose({2025, 1, 31}); // by the posting month, which goes with a new year
    EXPECT_EQ(Werte(*Kurve(2025)), Monate(12, 100));
    EXPECT_EQ(Werte(*Kurve(2024)), Monate(12, 100)) << "ends before the year";
    EXPECT_EQ(Werte(*Kurve(2024, umsatz, 20)), Monate(12, 40));
}

TEST_F(Saisonwechsel, EachValueStandsBesideItsCalendarMonth) {
    // The values are the numbers of their calendar months, so a shifted one shows at once.
    const Monate kalender{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12},
        abJuli{7, 8, 9, 10, 11, 12, 1, 2, 3, 4, 5, 6};
    Setze(10, umsatz, abJuli, Wertindex::Ist, 2023);
    Setze(10, umsatz, abJuli, Wertindex::Ist, 2024);
    Setze(10, umsatz, {7, 8, 9, 10, 11, 12}, Wertindex::Ist, 2025);
    for (const PtDate& prognose : {PtDate(2024, 9, 30), PtDate(2024, 12, 31), PtDate(2025, 6, 30)}) {
        Prognose(prognose);
        // For a calendar year the months are put in order from January, though they come from
        // years that began in July and from the short one.
        const auto kurve = Kurve(2026);
        EXPECT_EQ(Werte(*kurve, 1), kalender);
        EXPECT_EQ(Werte(*kurve, 2), kalender);
    }
    EXPECT_EQ(Werte(*Kurve(2024)), abJuli);
    const auto kurzes = Kurve(2025);
    EXPECT_EQ(Werte(*kurzes), (Monate{7, 8, 9, 10, 11, 12}));
    // The six months count as the first half year with the full 100 percent. There is no third
    // quarter, and the failed call further down leaves rest alone.
    EXPECT_EQ(Prozent(*kurzes, TKostSaisonkurve::Halbjahr1), 100);
    PtString name;
    EXPECT_EQ(kurzes->GetstrMonBez(name, 3), 0);
    EXPECT_EQ(name, "September");
    double rest = 0;
    EXPECT_NE(kurzes->CalculateManualSeasonCurve(rest, TKostSaisonkurve::Quartal3, 10), 0);
    EXPECT_EQ(rest, 0);
    EXPECT_NE(kurzes->SaveData(Wj(2026).Get()), 0) << "which has other months";

    // What the short year leaves for the one behind it.
    const auto danach = MakeRef<TKostSaisonkurve>(*Wj(2025), 0, true);
    ASSERT_EQ(danach->SetulKoA(umsatz), 0);
    ASSERT_EQ(danach->GetBasicValues(), 0);
    EXPECT_EQ(Werte(*danach), kalender);
    EXPECT_EQ(danach->SaveData(), 1);
    EXPECT_EQ(danach->SaveData(Wj(2026).Get()), 0);
    EXPECT_EQ(Werte(*Gelesen(2026)), kalender);
}

TEST_F(Saison, ShowsRowsAsReportsDo) {
    constexpr std::int32_t personen = 200, rohertrag = 900, kundenzahl = 210, bereich = 90;
    Stelle(bereich, {10, 20});
    Aendere(Zeile(4500, TKostZeile::Kostenart), [](TKostArt& art) { art.SetVorzUmkehr(true); });
    Zeile(personen, TKostZeile::Statistik);
    Aendere(Zeile(kundenzahl, TKostZeile::Statistik),
            [](TKostArt& art) { art.SetKumulierungsverbotBereich(true); });
    Kennzahl(rohertrag, "Division(Z4400,Z6010)");
    for (const std::uint32_t kst : {10, 20}) {
        Setze(kst, 4500, Monate(12, -50), Wertindex::Ist, 2023);
        Setze(kst, umsatz, Monate(12, 300), Wertindex::Ist, 2023);
        Setze(kst, loehne, Monate(12, 100), Wertindex::Ist, 2023);
        for (const std::uint32_t statistik : {personen, kundenzahl})
            Setze(kst, statistik, Monate(12, 7), Wertindex::Ist, 2023, 2);
    }
    // Signs are turned and cost centres added up: twice -50 gives 100, twice 7 gives 14. The
    // quotient for cost centre 10 is 300 / 100 = 3.
    EXPECT_EQ(Werte(*Kurve(2024, 4500)), Monate(12, 100));
    EXPECT_EQ(Werte(*Kurve(2024, personen)), Monate(12, 14));
    EXPECT_EQ(Werte(*Kurve(2024, rohertrag, 10)), Monate(12, 3));
    EXPECT_EQ(Werte(*Kurve(2024, rohertrag, bereich)),
              Frage(rohertrag, bereich, Wertart::Ist, {}, 0, 0, 1, 2023).monate);

    TKostSaisonkurve kurve(*Wj(2024));
    ASSERT_EQ(kurve.SetulKoA(kundenzahl), 0);
    EXPECT_EQ(kurve.GetBasicValues(), Status::Failed) << "its cost centres can't be added up";
    EXPECT_EQ(Werte(kurve), Monate(12, 0));
    Zeile(300, TKostZeile::Text);
    // A text row and an unknown number are refused, and the row chosen before stays.
    for (const std::uint32_t nummer : {300, 4711}) EXPECT_NE(kurve.SetulKoA(nummer), 0);
    EXPECT_EQ(kurve.GetulKoA(), 210u);
}

TEST_F(Saison, ComesBackAsItWasStored) {
    Monate mitGrossauftrag(12, 100);
    mitGrossauftrag.back() = 1300;
    Setze(10, umsatz, Monate(12, 100), Wertindex::Ist, 2023);
    Setze(10, umsatz, mitGrossauftrag);
    Prognose({2024, 12, 31});
    auto kurve = Kurve(2025);
    // Shares are averaged, not amounts: 1300 / 2400 = 54.17 percent and 100 / 1200 = 8.33 percent
    // give 31.25. Adding the amounts first would give 1400 / 3600 = 38.89.
    EXPECT_DOUBLE_EQ(Prozent(*kurve, 12), 31.25);
    ASSERT_EQ(kurve->SetdGewichtung(0, 1), 0); // leaves the big order out
    ASSERT_EQ(kurve->SaveData(), 0);
    host.Restart();
    kurve = Gelesen(2025);
    EXPECT_EQ(Werte(*kurve), mitGrossauftrag);
    // With the first run weighted 0 the second counts alone: eleven times 8.33 is 91.63, and
    // December takes the remaining 8.37.
    EXPECT_DOUBLE_EQ(Prozent(*kurve, 12), 8.37);
    double gewicht = 0;
    EXPECT_EQ(kurve->GetdGewichtung(gewicht, 3), 0);
    EXPECT_EQ(gewicht, 1);

    double rest = 0;
    EXPECT_EQ(kurve->CalculateManualSeasonCurve(rest, 12, 20), 0);
    // The other months stay at 91.63, and 20 more make 111.63. The rest is what is missing to 100,
    // here negative, and a curve with such a rest is not stored.
    EXPECT_DOUBLE_EQ(rest, -11.63);
    EXPECT_NE(kurve->SaveData(), 0) << "more than a hundred";
    EXPECT_FALSE(Gelesen(2025)->HasHandkurve());
    // Setting a half year adjusts the other one: with the first half left at 6 * 8.33 the sum
    // would be 109.98 and the rest not 0.
    EXPECT_EQ(kurve->CalculateManualSeasonCurve(rest, TKostSaisonkurve::Halbjahr2, 60), 0);
    EXPECT_EQ(rest, 0);
    ASSERT_EQ(kurve->SaveData(), 0);
    const Monate vonHand = Prozente(*kurve);
    EXPECT_EQ(Prozente(*Gelesen(2025)), vonHand);

    {
        const auto andere = host.OtherLogin();
        // While another login holds the record of the year, SaveData fails and the stored curve
        // stays, even though it was cleared in memory.
        ASSERT_EQ(andere->Lock(Wj(2025)->GetRecord()->Id().id, LockMode::Write), 0);
        kurve->ClearManualSeasonCurve(true);
        EXPECT_NE(kurve->SaveData(), 0);
    }
    EXPECT_EQ(Prozente(*Gelesen(2025)), vonHand);

    // Wages don't get the curve of sales.
    kurve = Gelesen(2025);
    ASSERT_EQ(kurve->SetulKoA(loehne), 0);
    EXPECT_FALSE(kurve->HasHandkurve());
    EXPECT_EQ(Werte(*kurve), Monate(12, 0));
}

TEST_F(Saison, OfOlderProgramsMayHoldAmountsInPlaceOfACurve) {
    const Ref<TKostWJ> wj = Wj(2025);
    const struct {
        double jeMonat;
        bool isKurve;
    } faelle[] = {{8333, false}, {8.33, true}, {0, false}, {4, false}};
    // Twelve times 8.33 is 99.96 and passes as a curve. Sums of 99,996, 0 and 48 don't, and the
    // percentages then come from the twelve equal amounts saved next.
    for (const auto& [jeMonat, isKurve] : faelle) {
        ASSERT_EQ(wj->SaveSaisonkurveWJ(Monate(12, jeMonat).data(), umsatz, 104), 0);
        ASSERT_EQ(wj->SaveSaisonkurveWJ(Monate(12, 8333).data(), 1, 103), 0);
        const auto kurve = Gelesen(2025);
        EXPECT_EQ(kurve->HasHandkurve(), isKurve) << jeMonat;
        EXPECT_THAT(Prozente(*kurve), Each(DoubleNear(8.33, 0.05)));
        EXPECT_EQ(kurve->SaveData(), 0) << "makes a hundred now";
        double rest = 0;
        EXPECT_EQ(kurve->CalculateManualSeasonCurve(rest, 1, 8.83), 0);
        EXPECT_DOUBLE_EQ(rest, -0.5);
        EXPECT_NE(kurve->SaveData(), 0);
    }
}

// What is planned by a key follows the curve that was made for it, down to the last Euro.
TEST_F(Saison, SharesOutTheWholePlanOfAYear) {
    // Three equal months get 33.33, 33.33 and 33.34 percent. Of 1,200,000 that is 399,960 twice
    // and 400,080 once, which add up to the whole plan.
    Setze(10, umsatz, {0, 0, 0, 0, 0, 70, 70, 70}, Wertindex::Ist, 2023);
    TKostPlanschluessel* const sommer = host.Kreis().AddPlanschluessel(true);
    const std::int32_t code = sommer->GetDBIndex();
    TKostSaisonkurve kurve(*Wj(), 0, false, code);
    ASSERT_EQ(kurve.SetulKoA(umsatz), 0);
    ASSERT_EQ(kurve.GetBasicValues(), 0);
    ASSERT_EQ(kurve.SaveData(), 0);
    EXPECT_EQ(TKostSaisonkurve(*Wj()).ReadData(), Status::NotFound) << "the default key has none";

    // The percentages are handed to the key, and the row of wages then refers to the key by its
    // code; that is how the curve of sales reaches the plan of wages.
    ASSERT_EQ(Wj()->SetVerteilungsSchluessel(Prozente(kurve).data(), code), 0);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), loehne), 0);
    Aendere(zeile.As<TKostArt>(), [&](TKostArt& art) {
        art.SetStatZeileSaison(static_cast<std::uint32_t>(code));
        art.SetUebernahme(1);
        art.SetUeberVerteilung(2);
    });
    TKostInfoPlan plan(host.Kreis());
    ASSERT_EQ(plan.SetPlanErfassWert(1'200'000, Planwert::Betrag,
                                     {.zeile = loehne, .kst = 10, .jahr = 1, .periode = Planzelle::Jahr}),
              0);
    EXPECT_EQ(Frage(loehne, 10, Wertart::Plan).monate, (Monate{0, 0, 0, 0, 0, 399'960, 399'960, 400'080}));

    // The other way round it begins with the key, whatever that adds up to.
    ASSERT_EQ(Wj()->SetVerteilungsSchluessel(Monate{3, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}.data(), code), 0);
    EXPECT_EQ(kurve.FillManualSeasonCurve(true), 0);
    // 3 and 1 add up to 4, so January gets 3 / 4 = 75 percent.
    EXPECT_EQ(Prozent(kurve, 1), 75);
    EXPECT_EQ(kurve.FillManualSeasonCurve(false), 1);
    ASSERT_EQ(host.Kreis().RemovePlanschluessel(1), 0);
    EXPECT_EQ(kurve.ReadData(), Status::NotFound);
}

TEST_F(Saison, IsForWhoMaySeeAllCostCentres) {
    Setze(10, umsatz, Monate(12, 100), Wertindex::Ist, 2023);
    Setze(20, umsatz, Monate(12, 100), Wertindex::Ist, 2023);
    auto kurve = Kurve(2024);
    ASSERT_EQ(kurve->SaveData(), 0);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);
    host.users.LogIn("Berta");
    host.users.Grant("Berta", "KOST");
    // The curve covers all cost centres, and she may not see both. The failed ReadData also drops
    // the row that was chosen.
    EXPECT_NE(kurve->SaveData(), 0);
    EXPECT_NE(kurve->ReadData(), 0);
    EXPECT_EQ(kurve->GetulKoA(), 0u);
    for (const std::uint32_t kst : {10, 20}) {
        TKostSaisonkurve ihre(*Wj(), kst);
        EXPECT_EQ(ihre.ReadData().Ok(), kst == 10);
        // The stored curve was made from the 200 of both cost centres; hers shows the 100 of cost
        // centre 10, while for 20 the reading fails and leaves zeros.
        EXPECT_EQ(Werte(ihre), Monate(12, kst == 10 ? 100 : 0));
    }
}
