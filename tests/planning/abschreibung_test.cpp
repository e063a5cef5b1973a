#include "planning/abschreibung.h"

#include <gmock/gmock.h>

#include <numeric>
#include <random>

using testing::ElementsAre;

namespace {

std::vector<double> Regulaere(const std::vector<AbschreibRate>& raten) {
    std::vector<double> betraege;
    for (const AbschreibRate& rate : raten) betraege.push_back(rate.regulaer);
    return betraege;
}

Anlagegut Linear(std::int32_t jahr, std::int32_t monat, double betrag, double nutzdauer,
                 AfaBeginn beginn = AfaBeginn::Monat) {
    return {.anschaffung = {jahr, monat}, .betrag = betrag, .beginn = beginn, .nutzdauer = nutzdauer};
}

Anlagegut Degressiv(std::int32_t jahr, std::int32_t monat, double betrag, double nutzdauer, double prozent,
                    AfaBeginn beginn = AfaBeginn::Monat) {
    Anlagegut gut = Linear(jahr, monat, betrag, nutzdauer, beginn);
    gut.art = AfaArt::Degressiv;
    gut.degressivProz = prozent;
    return gut;
}

Anlagegut NachVerbrauch(double betrag, double gesamtmenge) {
    Anlagegut gut = Linear(2024, 11, betrag, gesamtmenge);
    gut.art = AfaArt::Verbrauch;
    return gut;
}

} // namespace

// The figures were worked out apart, with decimal numbers.
TEST(Abschreibung, IsThatOfTheTables) {
    const struct {
        const char* name;
        Anlagegut gut;
        std::size_t monate;
        double erster, letzter;
        std::vector<double> jahre;
    } faelle[] = {
        {"the last month takes the cent", Linear(2024, 3, 1000, 3), 3, 333.33, 333.34, {1000}},
        {"from July on, bought in September",
         Linear(2024, 9, 1200, 12, AfaBeginn::Halbjahr),
         10,
         300,
         100,
         {600, 600}},
        {"from January on, bought in May",
         Linear(2024, 5, 10000, 36, AfaBeginn::Jahr),
         32,
         1388.90,
         277.70,
         {3333.36, 3333.36, 3333.28}},
        {"a life that is over when it is bought",
         Linear(2024, 12, 500, 6, AfaBeginn::Jahr),
         1,
         500,
         500,
         {500}},
        {"a price that is reduced", Linear(2024, 11, -1000, 3), 3, -333.33, -333.34, {-666.66, -333.34}},
        {"cents that would not last", Linear(2024, 1, 0.5, 36), 36, 0.01, 0.15, {0.12, 0.12, 0.26}},
        {"degressive, then linear",
         Degressiv(2024, 1, 12000, 60, 25),
         60,
         250,
         187.50,
         {3000, 2250, 2250, 2250, 2250}},
        {"degressive for years, from July on",
         Degressiv(2024, 10, 50000, 120, 20, AfaBeginn::Halbjahr),
         117,
         3333.32,
         295.76,
         {4999.98, 9000, 7200, 5760, 3544.56, 3544.56, 3544.56, 3544.56, 3544.56, 3544.56, 1772.66}},
        {"degressive from January on",
         Degressiv(2023, 5, 9999.99, 96, 30, AfaBeginn::Jahr),
         92,
         1250,
         56.96,
         {3000, 2100, 1470, 686.04, 686.04, 686.04, 686.04, 685.83}},
        {"linear is more from the beginning",
         Degressiv(2024, 7, 5000, 36, 25),
         36,
         138.89,
         138.85,
         {833.34, 1666.68, 1666.68, 833.30}},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.name);
        const Abschreibungsplan plan(fall.gut);
        ASSERT_EQ(plan.Monate().size(), fall.monate);
        EXPECT_EQ(plan.Monate().front().regulaer, fall.erster);
        EXPECT_EQ(plan.Monate().back().regulaer, fall.letzter);
        EXPECT_EQ(Regulaere(plan.Jahre()), fall.jahre);
        EXPECT_EQ(plan.Gesamt().regulaer, fall.gut.betrag);
    }
}

TEST(Abschreibung, OfABuildingLastsFiftyYears) {
    const Abschreibungsplan plan(Linear(2024, 4, 350000, 600));
    ASSERT_EQ(plan.Monate().size(), 600U);
    const AbschreibRate juni = *plan.Find({2031, 6});
    EXPECT_EQ(juni.buchwert, 299833.62); // after 86 months
    EXPECT_EQ(juni.regulaer, 583.33);
    EXPECT_EQ(plan.Find({2074, 3})->Restwert(), 0);
    EXPECT_FALSE(plan.Find({2074, 4}));
    EXPECT_FALSE(plan.Find({2024, 3}));

    const AbschreibRate letztes = plan.Jahre().back();
    EXPECT_EQ(letztes.monat, TMonatJahr(2074, 12));
    EXPECT_EQ(letztes.buchwert, 1751.99);
    EXPECT_EQ(plan.Gesamt().monat, TMonatJahr(2074, 3));
}

TEST(Abschreibung, EndsEarlierWithExtraAmounts) {
    Anlagegut gut = Linear(2024, 1, 6000, 60);
    gut.sonderabschreibungen = {
        {{2023, 12}, 500}, {{2024, 6}, 1200}, {{2025, 1}, 3000}, {{2025, 5}, 9999}, {{2025, 8}, 1}};
    const Abschreibungsplan plan(gut);
    EXPECT_EQ(plan.Find({2024, 6})->Restwert(), 4200);
    EXPECT_EQ(plan.Find({2025, 5})->regulaer, 100);
    EXPECT_EQ(plan.Find({2025, 5})->sonder, 100); // no more was left
    EXPECT_EQ(plan.Monate().size(), 17U);
    EXPECT_THAT(Regulaere(plan.Jahre()), ElementsAre(1200, 500));
    EXPECT_EQ(plan.Jahre()[0].sonder, 1200);
    EXPECT_EQ(plan.Jahre()[1].buchwert, 3600);
    EXPECT_EQ(plan.Gesamt().sonder, 4300);
}

TEST(Abschreibung, FollowsWhatIsUsed) {
    const auto ausserAugust = [](TMonatJahr monat) { return monat.Datum().m_bMonat == 8 ? 0 : 3333.0; };
    const Abschreibungsplan maschine(NachVerbrauch(90000, 100000), ausserAugust);
    EXPECT_THAT(Regulaere(maschine.Jahre()), ElementsAre(5999.40, 32996.70, 32996.70, 18007.20));
    EXPECT_EQ(maschine.Find({2025, 8})->regulaer, 0);
    EXPECT_EQ(maschine.Find({2025, 8})->buchwert, 90000 - 9 * 2999.70);
    EXPECT_EQ(maschine.Monate().back().Restwert(), 0);

    // A unit costs a third of a cent.
    const Abschreibungsplan kopierer(NachVerbrauch(1000, 300000), [](TMonatJahr) { return 10000; });
    EXPECT_EQ(kopierer.Monate().size(), 30U);
    EXPECT_EQ(kopierer.Monate().front().regulaer, 33.33);

    const Abschreibungsplan seltenes(NachVerbrauch(1000, 1000), [](TMonatJahr) { return 1; });
    EXPECT_EQ(seltenes.Monate().size(), 360U);
    EXPECT_EQ(seltenes.Gesamt().Restwert(), 640);

    EXPECT_THAT(Regulaere(Abschreibungsplan(NachVerbrauch(1000, 300)).Monate()), ElementsAre(1000));
}

TEST(Abschreibung, OfLandIsNone) {
    const Abschreibungsplan grundstueck(Linear(2024, 5, 80000, 0));
    EXPECT_TRUE(grundstueck.Monate().empty());
    EXPECT_TRUE(grundstueck.Jahre().empty());
    EXPECT_EQ(grundstueck.Gesamt().monat, TMonatJahr(2024, 5));
    EXPECT_EQ(grundstueck.Gesamt().Restwert(), 80000);
}

TEST(Abschreibung, AlwaysAddsUpToThePrice) {
    std::mt19937 zufall(17);
    const auto zahl = [&](std::int32_t von, std::int32_t bis) {
        return std::uniform_int_distribution(von, bis)(zufall);
    };
    for (std::int32_t i = 0; i < 2000; ++i) {
        Anlagegut gut = Degressiv(2024, zahl(1, 12), zahl(1, 100'000'000) / 100.0, zahl(1, 700), zahl(1, 40),
                                  static_cast<AfaBeginn>(zahl(0, 2)));
        if (zahl(0, 1)) gut.art = AfaArt::Linear;
        SCOPED_TRACE(testing::Message()
                     << gut.betrag << " over " << gut.nutzdauer << ", " << gut.degressivProz << " %, month "
                     << gut.anschaffung.Datum().m_bMonat);
        const Abschreibungsplan plan(gut);

        double rest = gut.betrag;
        for (const AbschreibRate& rate : plan.Monate()) {
            ASSERT_EQ(rate.buchwert, rest);
            ASSERT_GE(rate.regulaer, 0);
            rest = rate.Restwert();
        }
        ASSERT_EQ(rest, 0);
        const std::vector<double> jahre = Regulaere(plan.Jahre());
        ASSERT_NEAR(std::accumulate(jahre.begin(), jahre.end(), 0.0), gut.betrag, 1e-6);
        if (gut.beginn == AfaBeginn::Monat) {
            ASSERT_EQ(static_cast<double>(plan.Monate().size()), gut.nutzdauer);
        }
    }
}
