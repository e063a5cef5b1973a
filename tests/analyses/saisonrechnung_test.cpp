/*
 * Tests the arithmetic behind seasonal curves: series of twelve monthly values lose the months of
 * a foreign sign and are mixed by weight into percentages that add up to 100, or a curve is set by
 * hand for a month, a quarter or a half-year. Worked examples pin single cases, and seeded random
 * runs check the results against rules and sums computed anew. Each test builds its own values, so
 * they can run in any order.
 */
#include "analyses/saisonrechnung.h"
#include "utilbox/rounding.h"

#include <gmock/gmock.h>

#include <random>

using testing::ElementsAre;

namespace {

Saisonmonate Jeden(double wert) {
    Saisonmonate monate;
    monate.fill(wert);
    return monate;
}

class Wuerfel {
public:
    explicit Wuerfel(unsigned saat)
        : m_zahlen(saat) {}
    // Both ends are included: Bis(3) gives 0 to 3, so as a condition it holds three times out of
    // four.
    std::size_t Bis(std::size_t hoechstens) { return m_zahlen() % (hoechstens + 1); }
    double Cent(std::int32_t von, std::int32_t bis) {
        return std::uniform_int_distribution(von, bis)(m_zahlen) / 100.0;
    }

private:
    std::mt19937 m_zahlen;
};

} // namespace

TEST(Mischkurve, MixesTheSeriesByTheirWeights) {
    Saisonmonate mitGrossauftrag = Jeden(100);
    // The first series comes to 2400, so December has 54.17 % of it and 8.33 % of the second:
    // (54.17 + 8.33) / 2 = 31.25. The third comes to 0, and its weight of 5 must not dilute the
    // others.
    mitGrossauftrag[11] = 1300;
    const Saisonreihe reihen[] = {{mitGrossauftrag, 1}, {Jeden(100), 1}, {Jeden(0), 5}};
    EXPECT_THAT(Mischkurve(reihen),
                ElementsAre(6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 6.25, 31.25));
    // With weight 0 the first series drops out. Eleven months of 8.33 make 91.63, which leaves
    // 8.37 for the last.
    const Saisonreihe ohne[] = {{mitGrossauftrag, 0}, {Jeden(100), 1}};
    EXPECT_DOUBLE_EQ(Mischkurve(ohne)[11], 8.37);
    const Saisonreihe keine[] = {{Jeden(0), 1}, {Jeden(100), 0}};
    EXPECT_EQ(Mischkurve(keine), Jeden(0));
    // The last month that has a share takes the rest.
    const Saisonreihe sommer[] = {{{0, 0, 0, 0, 0, 7, 7, 7}, 1}};
    EXPECT_THAT(Mischkurve(sommer), ElementsAre(0, 0, 0, 0, 0, 33.33, 33.33, 33.34, 0, 0, 0, 0));
}

TEST(Mischkurve, OfAnySeriesMakesAHundred) {
    Wuerfel wuerfel(1);
    for (int runde = 0; runde < 5000; ++runde) {
        std::vector<Saisonreihe> reihen(1 + wuerfel.Bis(2));
        bool zaehlt = false;
        for (Saisonreihe& reihe : reihen) {
            const double gesamt = wuerfel.Bis(9) ? 1 : -1; // a loss in most months
            for (double& wert : reihe.werte) wert = wuerfel.Bis(3) ? gesamt * wuerfel.Cent(-1000, 100000) : 0;
            (void)reihe.NulleFremde();
            reihe.gewicht = static_cast<double>(wuerfel.Bis(3));
            // After NulleFremde the values left share one sign, so a series with a month other
            // than 0 can't add up to 0.
            zaehlt |= reihe.gewicht > 0 && reihe.werte != Jeden(0);
        }
        const Saisonmonate kurve = Mischkurve(reihen);
        ASSERT_EQ(Summe(kurve), zaehlt ? 100 : 0);
        ASSERT_EQ(IsSaisonkurve(kurve), zaehlt);
        for (std::size_t monat = 0; monat < kurve.size(); ++monat) {
            double genau = 0, gewichte = 0;
            for (const Saisonreihe& reihe : reihen) {
                const double alle = Summe(reihe.werte);
                // A series without a total has no shares; its weight is left out as well, or the
                // others would no longer make 100.
                if (alle == 0) continue;
                genau += reihe.werte[monat] / alle * reihe.gewicht;
                gewichte += reihe.gewicht;
            }
            // Rounding moves a month by up to 0.005, and the one that takes the rest by up to 11 *
            // 0.005 = 0.055.
            ASSERT_NEAR(kurve[monat], zaehlt ? genau / gewichte * 100 : 0, 0.07);
        }
    }
}

TEST(Saisonreihe, HasOneSign) {
    Saisonreihe umsatz{{100, -30, 200}};
    EXPECT_TRUE(umsatz.NulleFremde());
    EXPECT_EQ(umsatz.werte, (Saisonmonate{100, 0, 200}));
    EXPECT_FALSE(umsatz.NulleFremde());
    Saisonreihe storniert{{100, -100}}; // comes to nothing
    EXPECT_TRUE(storniert.NulleFremde());
    EXPECT_EQ(storniert.werte, Jeden(0));

    // A month can't take the sign opposite to that of the others; the refused value leaves the
    // series as it was.
    EXPECT_NE(umsatz.Setze(1, -50), 0);
    EXPECT_EQ(umsatz.werte, (Saisonmonate{100, 0, 200}));
    Saisonreihe neue;
    EXPECT_EQ(neue.Setze(4, -50), 0);
    EXPECT_EQ(neue.Setze(4, 50), 0); // the only month may turn
    EXPECT_EQ(neue.Setze(5, 50), 0);
    // A part ends before its second number: {3, 6} is months 3 to 5, counted from 0, and holds
    // both 50s.
    EXPECT_EQ(neue.Anteil({3, 6}), 100);
    EXPECT_EQ(neue.Anteil({5, 6}), 50);
}

TEST(Handkurve, SharesAQuarterAmongItsMonthsAsBefore) {
    Handkurve kurve({10, 10, 10, 4, 8, 8, 5, 5, 10, 10, 10, 10}, 12);
    // The halves had 50 each, so the first is scaled by 60 / 50 and the second by 40 / 50, which
    // keeps the proportions within each.
    EXPECT_EQ(kurve.Setze({0, 6}, 60), 0); // a half-year leaves 40 to the other one
    EXPECT_THAT(kurve.Monate(), ElementsAre(12, 12, 12, 4.8, 9.6, 9.6, 4, 4, 8, 8, 8, 8));
    EXPECT_EQ(kurve.Rest(), 0);
    EXPECT_EQ(kurve.Setze({3, 6}, 0), 0);
    EXPECT_EQ(kurve.Rest(), 24);
    // Without proportions to keep, the 10 is split evenly, and the last month takes the odd cent.
    EXPECT_EQ(kurve.Setze({3, 6}, 10), 0); // which had nothing
    EXPECT_EQ(kurve.Setze({0, 1}, 30), 0);
    EXPECT_THAT(kurve.Monate(), ElementsAre(30, 12, 12, 3.33, 3.33, 3.34, 4, 4, 8, 8, 8, 8));
    EXPECT_EQ(kurve.Rest(), -4) << "too much";

    const Saisonmonate vorher = kurve.Monate();
    // NaN needs a case of its own, because a comparison with either limit is false for it.
    for (const double prozent : {110.0, -0.01, 1e300, std::nan("")})
        for (const Jahresteil teil : {Jahresteil{0, 6}, Jahresteil{3, 6}, Jahresteil{7, 8}})
            EXPECT_NE(kurve.Setze(teil, prozent), 0) << prozent;
    EXPECT_EQ(kurve.Monate(), vorher);
}

// Whatever is edited, what is set is there, and the rest is what the months leave.
TEST(Handkurve, StaysTrueThroughAnyEdits) {
    Wuerfel wuerfel(2);
    for (int runde = 0; runde < 300; ++runde) {
        const std::size_t imJahr = 1 + wuerfel.Bis(11);
        Handkurve kurve({}, imJahr);
        for (int schritt = 0; schritt < 100; ++schritt) {
            const std::size_t laenge = std::array<std::size_t, 4>{1, 1, 3, 6}[wuerfel.Bis(3)];
            const std::size_t von = wuerfel.Bis(12 / laenge - 1) * laenge;
            const Jahresteil teil{von, von + laenge};
            // Four times out of five the value is small, up to 8.33 for a month, so that many
            // edits succeed; the others reach beyond 0 and 100 to be refused.
            const double prozent = wuerfel.Bis(4)
                                       ? wuerfel.Cent(0, 10000 / static_cast<std::int32_t>(13 - laenge))
                                       : wuerfel.Cent(-5000, 15000);
            const Saisonmonate vorher = kurve.Monate();
            const bool gesetzt = kurve.Setze(teil, prozent).Ok();

            const bool hatMonate = prozent == 0 || von < imJahr;
            // A half-year hands what is left of 100 to the other half, which begins at 6 - von. If
            // the fiscal year has no month there, only 100 can be set.
            const bool hatAndere = laenge != 6 || prozent == 100 || 6 - von < imJahr;
            ASSERT_EQ(gesetzt, prozent >= 0 && prozent <= 100 && hatMonate && hatAndere) << prozent;
            // Added up in whole cents, so the sum is exact and Rest can be compared without a
            // tolerance.
            std::int64_t cent = 0;
            for (std::size_t monat = 0; monat < 12; ++monat) {
                const double wert = kurve.Monate()[monat];
                ASSERT_TRUE(wert >= 0 && wert <= 100 && wert == Gerundet(wert)) << wert;
                ASSERT_TRUE(monat < imJahr || wert == 0);
                const bool isTeil = laenge == 6 || (monat >= teil.von && monat < teil.bis);
                ASSERT_TRUE((gesetzt && isTeil) || wert == vorher[monat]);
                cent += std::llround(wert * 100);
            }
            ASSERT_EQ(kurve.Rest(), static_cast<double>(10000 - cent) / 100);
            ASSERT_TRUE(!gesetzt || Summe(kurve.Monate(), teil) == prozent);
            ASSERT_TRUE(!gesetzt || laenge != 6 || kurve.Rest() == 0);
        }
    }
}
