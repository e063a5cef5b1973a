// The expected figures come from a table that was worked out apart, in exact decimals.
#include "planning/darlehen.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

constexpr std::uint32_t monatlich = 0, vierteljaehrlich = 1, halbjaehrlich = 2, jaehrlich = 4,
                        jaehrlichZinsMonatlich = 14, monatlichZinsQuartal = 20, januarJuliZinsQuartal = 25;

// The rate is stored under the empty month, so it holds from the start until an entry with a month
// takes over.
Darlehen Neu(Darlehen::Art art, double betrag, double zinssatz, TMonatJahr aufnahme,
             std::uint32_t zahlweise) {
    Darlehen darlehen;
    darlehen.art = art;
    darlehen.betrag = betrag;
    darlehen.aufnahme = aufnahme;
    darlehen.zahlweise = zahlweise;
    darlehen.zinssaetze = {{{}, zinssatz}};
    return darlehen;
}

// RateBis works out the instalment from the other terms, so these have to be complete before the
// call. The loan is a copy; the caller's own stays without the instalment.
Darlehen MitRateBis(Darlehen darlehen, TMonatJahr ende) {
    darlehen.raten = {{{}, darlehen.RateBis(ende)}};
    return darlehen;
}

// Year, month, repayment and interest of the payments.
using Zahlung = std::tuple<int, int, double, double>;
std::vector<Zahlung> Zahlungen(const Darlehen& darlehen) {
    std::vector<Zahlung> zahlungen;
    const Tilgungsplan plan(darlehen);
    for (const DarlehenRate& rate : plan.Monate()) {
        const PtDate monat = rate.monat.Datum();
        // Months without a payment have another art and are left out, so a position in the result
        // counts payments, not months.
        if (rate.art == DarlehenRate::Zahlung)
            zahlungen.emplace_back(monat.m_sJahr, monat.m_bMonat, rate.tilgung, rate.zins);
    }
    return zahlungen;
}

auto Rate(DarlehenRate::Art art, TMonatJahr monat, double stand, double tilgung, double zins) {
    // FieldsAre goes by position, so this has to be the order of the members of DarlehenRate,
    // which begins with the month, unlike the parameters.
    return FieldsAre(monat, art, stand, tilgung, zins);
}

} // namespace

TEST(Darlehen, IsRepaidByEqualInstalmentsUntilTheEndThatWasAskedFor) {
    const struct {
        const char* name;
        Darlehen darlehen;
        TMonatJahr ende;
        double rate;
        double letzteTilgung;
        double zinsen;
    } faelle[] = {
        {"annuity",
         Neu(Darlehen::Annuitaet, 12'000, 6, {2024, 1}, monatlich),
         {2024, 12},
         1032.80,
         1027.64,
         393.58},
        {"annuity over 30 years",
         Neu(Darlehen::Annuitaet, 300'000, 4.5, {2024, 1}, monatlich),
         {2053, 12},
         1520.06,
         1511.04,
         247'218.25},
        {"by year, with interest by month",
         Neu(Darlehen::Annuitaet, 100'000, 6, {2024, 1}, jaehrlichZinsMonatlich),
         {2033, 12},
         13'586.80,
         12'817.72,
         35'868},
        {"by month, with interest by quarter",
         Neu(Darlehen::Annuitaet, 100'000, 4, {2024, 1}, monatlichZinsQuartal),
         {2043, 12},
         605.98,
         287.62,
         45'125.78},
        {"annuity without interest",
         Neu(Darlehen::Annuitaet, 1200, 0, {2024, 1}, monatlich),
         {2024, 12},
         100,
         100,
         0},
        {"equal repayments",
         Neu(Darlehen::Tilgung, 12'000, 5, {2024, 1}, vierteljaehrlich),
         {2025, 12},
         1500,
         1500,
         675},
        {"333.33 would take another month",
         Neu(Darlehen::Tilgung, 100'000, 0, {2024, 1}, monatlich),
         {2048, 12},
         333.34,
         331.34,
         0},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.name);
        // An instalment that is a trifle too small would miss the end: 300 times 333.33 leaves
        // 1.00 of the 100,000, so 333.34 is taken. The last repayment is smaller in turn: 100,000
        // - 299 * 333.34 = 331.34.
        const Darlehen darlehen = MitRateBis(fall.darlehen, fall.ende);
        EXPECT_EQ(darlehen.raten.at({}), fall.rate);
        const Tilgungsplan plan(darlehen);
        const DarlehenRate& letzte = plan.Monate().back();
        EXPECT_EQ(letzte.monat, fall.ende);
        // stand is what is owed before the payment of the month, so in the last month it equals
        // the repayment.
        EXPECT_EQ(letzte.stand, letzte.tilgung);
        EXPECT_EQ(letzte.tilgung, fall.letzteTilgung);
        EXPECT_THAT(plan.Gesamt(),
                    Rate(DarlehenRate::Gesamt, fall.ende, darlehen.betrag, darlehen.betrag, fall.zinsen));
    }
}

TEST(Darlehen, PaysInterestAndInstalmentsInTheirMonths) {
    const auto tilgung = [](std::uint32_t zahlweise) {
        Darlehen darlehen = Neu(Darlehen::Tilgung, 2000, 6, {2024, 1}, zahlweise);
        darlehen.raten = {{{}, 1000}};
        return Zahlungen(darlehen);
    };
    EXPECT_THAT(tilgung(halbjaehrlich), ElementsAre(Zahlung(2024, 6, 1000, 60), Zahlung(2024, 12, 1000, 30)));
    // What repays the last of it pays the open interest, too.
    EXPECT_THAT(tilgung(monatlichZinsQuartal),
                ElementsAre(Zahlung(2024, 1, 1000, 0), Zahlung(2024, 2, 1000, 15)));
    // Interest is reckoned on what is owed before the repayment of the same month: 10 for January,
    // then 5 and 5, together the 20 of March.
    EXPECT_THAT(tilgung(januarJuliZinsQuartal),
                ElementsAre(Zahlung(2024, 1, 1000, 0), Zahlung(2024, 3, 0, 20), Zahlung(2024, 6, 0, 15),
                            Zahlung(2024, 7, 1000, 5)));
    EXPECT_THAT(tilgung(21), tilgung(monatlich)); // there is no such code

    // An annuity covers the interest that was paid since the last one.
    Darlehen annuitaet = Neu(Darlehen::Annuitaet, 100'000, 6, {2024, 1}, januarJuliZinsQuartal);
    annuitaet = MitRateBis(annuitaet, {2033, 12});
    const std::vector<Zahlung> zahlungen = Zahlungen(annuitaet);
    EXPECT_EQ(zahlungen[0], Zahlung(2024, 1, 6721.57, 0));
    // March and June took 1432.78 and 1399.18 of interest, and July takes both off the instalment:
    // 6721.57 - 2831.96 = 3889.61. Its own interest waits for September, but the last payment of
    // all settles its 10.03 at once.
    EXPECT_EQ(zahlungen[3], Zahlung(2024, 7, 3889.61, 0));
    EXPECT_EQ(zahlungen.back(), Zahlung(2033, 7, 2005.86, 10.03));
}

TEST(Darlehen, FollowsRatesInstalmentsAndExtraPaymentsByTheirMonths) {
    Darlehen darlehen = Neu(Darlehen::Annuitaet, 50'000, 9, {2024, 5}, monatlich);
    // The last ones from before it was taken up hold from then on.
    darlehen.zinssaetze.insert({{{2025, 1}, 4.2}, {{2024, 2}, 3}, {{2023, 7}, 8}});
    darlehen.raten = {{{2025, 7}, 900}, {{}, 100}, {{2024, 4}, 700}};
    darlehen.sondertilgungen = {{{2025, 7}, 2500}, {{2024, 12}, 5000}, {{2024, 4}, 999}};
    const std::vector<Zahlung> zahlungen = Zahlungen(darlehen);
    ASSERT_THAT(zahlungen, SizeIs(56));
    // The 3 percent of February 2024 and the 700 of April 2024 are the last entries before May:
    // 50,000 * 3 / 1200 = 125 of interest, and 575 are repaid. The extra 999 of April lie before
    // the loan and don't count.
    EXPECT_EQ(zahlungen[0], Zahlung(2024, 5, 575, 125));
    EXPECT_EQ(zahlungen[7], Zahlung(2024, 12, 5585.14, 114.86));
    EXPECT_EQ(zahlungen[8], Zahlung(2025, 1, 558.74, 141.26));
    EXPECT_EQ(zahlungen[14], Zahlung(2025, 7, 3270.58, 129.42)); // beside the new instalment
    EXPECT_EQ(zahlungen.back(), Zahlung(2028, 12, 193.28, 0.68));

    // Between the regular ones nothing but the extra payment is due, unless it repays all.
    darlehen = Neu(Darlehen::Tilgung, 10'000, 6, {2024, 1}, jaehrlich);
    darlehen.raten = {{{}, 2500}};
    darlehen.sondertilgungen = {{{2024, 5}, 1000}, {{2025, 3}, 7000}};
    // Interest is reckoned by month until December: 5 * 50 up to May and 7 * 45 after the extra
    // 1000 make 565. In March 2025 just 6500 of the 7000 are still owed, so no more is paid, with
    // 3 * 32.50 of interest.
    EXPECT_THAT(Zahlungen(darlehen), ElementsAre(Zahlung(2024, 5, 1000, 0), Zahlung(2024, 12, 2500, 565),
                                                 Zahlung(2025, 3, 6500, 97.50)));
}

TEST(Darlehen, RepaysWhatIsOwedAtItsEnd) {
    Darlehen darlehen = Neu(Darlehen::Faelligkeit, 10'000, 4, {2024, 3}, halbjaehrlich);
    darlehen.ende = {2026, 3};
    // The first period has four months, March to June, so 133.33 are due. The end in March 2026
    // pays the 100 for the three months since December.
    EXPECT_THAT(Zahlungen(darlehen),
                ElementsAre(Zahlung(2024, 6, 0, 133.33), Zahlung(2024, 12, 0, 200), Zahlung(2025, 6, 0, 200),
                            Zahlung(2025, 12, 0, 200), Zahlung(2026, 3, 10'000, 100)));
    darlehen.zahlweise = monatlichZinsQuartal;
    // The monthly repayments of this code play no part for such a loan: eight quarters until
    // December 2025 and March 2026 make nine payments.
    EXPECT_THAT(Zahlungen(darlehen), SizeIs(9));

    darlehen = Neu(Darlehen::Annuitaet, 50'000, 3, {2024, 1}, vierteljaehrlich);
    darlehen.raten = {{{}, 1500}};
    darlehen.ende = {2025, 11};
    darlehen.restschuld = true;
    // The rest falls due in November, though that doesn't end a quarter, with the interest of
    // October and November: 41,945.58 * 3 / 1200 * 2 = 209.73.
    EXPECT_EQ(Zahlungen(darlehen).back(), Zahlung(2025, 11, 41'945.58, 209.73));
}

TEST(Darlehen, IsSummedUpByCalendarYear) {
    Darlehen darlehen = Neu(Darlehen::Tilgung, 12'000, 5, {2024, 1}, vierteljaehrlich);
    darlehen.disagio = 100;
    darlehen.raten = {{{}, 1600}};
    const Tilgungsplan plan(darlehen);
    // The disagio counts as interest of the first year: 150 + 130 + 110 + 90 + 100 = 580.
    EXPECT_THAT(plan.Jahre(), ElementsAre(Rate(DarlehenRate::Jahr, {2024, 12}, 12'000, 6400, 580),
                                          Rate(DarlehenRate::Jahr, {2025, 12}, 5600, 5600, 160)));
    EXPECT_THAT(plan.Gesamt(), Rate(DarlehenRate::Gesamt, {2025, 12}, 12'000, 12'000, 740));

    EXPECT_EQ(plan.Find({2023, 12}), nullptr);
    EXPECT_THAT(*plan.Find({2024, 1}), Rate(DarlehenRate::OhneZahlung, {2024, 1}, 12'000, 0, 0));
    EXPECT_THAT(*plan.Find({2025, 12}), Rate(DarlehenRate::Zahlung, {2025, 12}, 800, 800, 10));
    EXPECT_EQ(plan.Find({2026, 1}), nullptr);
}

TEST(Darlehen, WithoutRepaymentIsCutOffAndWithoutAmountHasNoMonths) {
    Darlehen darlehen = Neu(Darlehen::Annuitaet, 100'000, 12, {2024, 1}, monatlich);
    darlehen.raten = {{{}, 900}}; // less than the interest
    const Tilgungsplan endlos(darlehen);
    EXPECT_THAT(endlos.Monate(), SizeIs(600));
    // Repayment stops at 0 instead of going below, so the debt doesn't grow by the missing 100 a
    // month. The plan ends after 600 months, which are 50 years.
    EXPECT_THAT(endlos.Monate().back(), Rate(DarlehenRate::Zahlung, {2073, 12}, 100'000, 0, 1000));

    darlehen.betrag = 0;
    const Tilgungsplan leer(darlehen);
    EXPECT_THAT(leer.Monate(), IsEmpty());
    // Without an amount there is still a row for the year of taking up, with zeros; without a
    // month of taking up there is none.
    EXPECT_THAT(leer.Jahre(), ElementsAre(Rate(DarlehenRate::Jahr, {2024, 12}, 0, 0, 0)));
    EXPECT_THAT(leer.Gesamt(), Rate(DarlehenRate::Gesamt, {2024, 1}, 0, 0, 0));

    const Tilgungsplan ohneAufnahme(Neu(Darlehen::Annuitaet, 1000, 1, {}, monatlich));
    EXPECT_THAT(ohneAufnahme.Monate(), IsEmpty());
    EXPECT_THAT(ohneAufnahme.Jahre(), IsEmpty());
}
