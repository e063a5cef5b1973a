// Loans of all kinds whose instalment follows from their end, against a plain reckoning of each month with a
// calendar that is written down by hand.
#include "planning/darlehen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

namespace {

using Monate = std::set<int>; // of the calendar

const Monate jeder{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, quartal{3, 6, 9, 12}, dezember{12};
const struct Rhythmus {
    std::uint32_t code;
    Monate tilgung, zins;
} rhythmen[] = {
    {0, jeder, jeder},       {1, quartal, quartal}, {2, {6, 12}, {6, 12}},  {3, {3, 9}, {3, 9}},
    {4, dezember, dezember}, {5, {1, 7}, {1, 7}},   {6, {2, 8}, {2, 8}},    {7, {4, 10}, {4, 10}},
    {8, {5, 11}, {5, 11}},   {11, quartal, jeder},  {12, {6, 12}, jeder},   {13, {3, 9}, jeder},
    {14, dezember, jeder},   {15, {1, 7}, jeder},   {16, {2, 8}, jeder},    {17, {4, 10}, jeder},
    {18, {5, 11}, jeder},    {20, jeder, quartal},  {22, {6, 12}, quartal}, {23, {3, 9}, quartal},
    {24, dezember, quartal}, {25, {1, 7}, quartal}, {26, {2, 8}, quartal},  {27, {4, 10}, quartal},
    {28, {5, 11}, quartal}};

int Kalendermonat(TMonatJahr monat) {
    return monat.Datum().m_bMonat;
}

// The seed fixes the whole series, so a loan that fails comes back in the next run. Each draw
// moves the generator on: one more, or one in another place, changes all loans after it.
class Darlehenszufall {
public:
    explicit Darlehenszufall(unsigned versuch)
        : m_zufall(versuch) {}

    int Bis(int hoechstens) { return std::uniform_int_distribution(0, hoechstens)(m_zufall); }
    TMonatJahr Monat(TMonatJahr ab, int spaeter) { return ab += Bis(spaeter); }

    Darlehen Neues(const Rhythmus& rhythmus) {
        Darlehen darlehen;
        darlehen.art = Bis(1) ? Darlehen::Annuitaet : Darlehen::Tilgung;
        // 5,000.0 to 10,004,999.9 in steps of ten cents.
        darlehen.betrag = (50'000 + Bis(99'999'999)) / 10.0;
        darlehen.aufnahme = Monat({2020, 1}, 60);
        // About half of the loans are short, up to 13 months. The month added below keeps the end
        // behind the beginning even where 0 is drawn.
        darlehen.ende = Monat(darlehen.aufnahme, Bis(1) ? 12 : 420);
        darlehen.ende += 1;
        darlehen.disagio = Bis(1) * Bis(100'000) / 100.0;
        darlehen.zahlweise = rhythmus.code;
        darlehen.zinssaetze = {{{}, Bis(900) / 100.0}};
        // Up to three changes of the rate; of two in the same month the later draw stays.
        for (int i = Bis(3); i > 0; --i)
            darlehen.zinssaetze[Monat(darlehen.aufnahme, 240)] = Bis(900) / 100.0;
        return darlehen;
    }

private:
    std::mt19937 m_zufall;
};

// Month by month, in doubles without cents: interest is paid when it is due and at the end, and the
// instalment stays the same, save for the last one.
void PruefeMonate(const Tilgungsplan& plan, const Darlehen& darlehen, const Rhythmus& rhythmus) {
    // These loans are given an end but no instalment, so Raten has to derive it. It may be empty;
    // the 0 then turns off the comparison for the last payment.
    const double raten = darlehen.Raten().empty() ? 0 : darlehen.Raten().at({});
    const bool mitZins = darlehen.art == Darlehen::Annuitaet;
    double rest = darlehen.betrag, offen = 0;
    TMonatJahr monat = darlehen.aufnahme;
    for (const DarlehenRate& rate : plan.Monate()) {
        ASSERT_EQ(rate.monat, monat);
        ASSERT_NEAR(rate.stand, rest, 0.001);
        double satz = 0;
        // Relies on ascending months: the last match is the rate in force.
        for (const auto& [ab, prozent] : darlehen.zinssaetze)
            if (ab <= monat) satz = prozent;
        offen += rest * satz / 1200;
        const bool letzte = &rate == &plan.Monate().back();
        const bool zahltZins = letzte || rhythmus.zins.contains(Kalendermonat(monat));
        // The plan pays whole cents and this reckoning doesn't, so half a cent may lie between
        // them, and a little more for the doubles.
        ASSERT_NEAR(rate.zins, zahltZins ? offen : 0, 0.00501);
        const double inRate = mitZins ? rate.zins : 0;
        if (!letzte && !rhythmus.tilgung.contains(Kalendermonat(monat))) {
            ASSERT_EQ(rate.tilgung, 0);
        } else if (rhythmus.tilgung == rhythmus.zins && !letzte) {
            // This holds only where both are due in the same months; otherwise an annuity is also
            // reduced by interest that was paid in between. Interest above the instalment is paid
            // in full, and nothing is repaid then.
            ASSERT_NEAR(rate.tilgung + inRate, std::max(raten, inRate), 0.001);
        } else if (rhythmus.tilgung == rhythmus.zins && raten > 0) {
            // The last payment takes whatever is left, which may be far less than an instalment
            // but not 1 more.
            ASSERT_LT(rate.tilgung + inRate, raten + 1);
        }
        if (zahltZins) offen = 0;
        rest -= rate.tilgung;
        monat += 1;
    }
    ASSERT_NEAR(rest, 0, 0.001);
}

// The last month until the end in which an instalment is due; without any all of it is due at the end.
TMonatJahr LetzterTermin(const Darlehen& darlehen, const Rhythmus& rhythmus) {
    for (TMonatJahr monat = darlehen.ende; monat >= darlehen.aufnahme; monat += -1)
        if (rhythmus.tilgung.contains(Kalendermonat(monat))) return monat;
    return darlehen.ende;
}

} // namespace

TEST(Darlehenszufall, IsRepaidByTheEndInTheMonthsThatPaymentsAreDue) {
    Darlehenszufall zufall(1);
    // An ASSERT in PruefeMonate leaves just that function, so the loop has to ask for fatal
    // failures itself. Each of the 25 rhythms gets 200 loans.
    for (std::size_t versuch = 0; versuch < 5'000 && !HasFatalFailure(); ++versuch) {
        const Rhythmus& rhythmus = rhythmen[versuch % std::size(rhythmen)];
        const Darlehen darlehen = zufall.Neues(rhythmus);
        SCOPED_TRACE(testing::Message() << "loan " << versuch << ", rhythm " << rhythmus.code << ", months "
                                        << darlehen.ende - darlehen.aufnahme);
        const Tilgungsplan plan(darlehen);
        ASSERT_FALSE(plan.Monate().empty());
        ASSERT_EQ(plan.Monate().back().monat.Datum(), LetzterTermin(darlehen, rhythmus).Datum());
        PruefeMonate(plan, darlehen, rhythmus);
    }
}
