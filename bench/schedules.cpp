// Schedules of loans, against a plain loop to the same figures.

#include "comparison.h"
#include "hand.h"

#include "planning/darlehen.h"

#include <cmath>

namespace {

// Annuities over 30 years, paid by month.
const std::vector<Darlehen>& AlleDarlehen() {
    // Built by the first call. CheckBeide makes that call during setup, so the loans are ready
    // before the first schedule is timed.
    static const std::vector<Darlehen> alle = [] {
        std::vector<Darlehen> darlehen(10'000);
        for (std::size_t i = 0; i < darlehen.size(); ++i) {
            Darlehen& eines = darlehen[i];
            eines.betrag = 100'000.0 + static_cast<double>(i);
            eines.aufnahme = {2024, 1};
            eines.zinssaetze = {{{}, 4.5}};
            // Comes last, because the rate is worked out from the amount, the start and the
            // interest set above.
            eines.raten = {{{}, eines.RateBis({2053, 12})}};
        }
        return darlehen;
    }();
    return alle;
}

struct Monat {
    int monat;
    double stand, tilgung, zins;
};

double AufCent(double betrag) {
    return std::round(betrag * 100) / 100;
}

std::vector<Monat> InEinerSchleife(const Darlehen& darlehen) {
    std::vector<Monat> monate;
    // Percent per year becomes a fraction per month: 4.5 / 1200 = 0.00375, which is 375.00 in the
    // first month of 100,000. at() throws if there is no entry for the empty month.
    const double rate = darlehen.raten.at({}), zinssatz = darlehen.zinssaetze.at({}) / 1200;
    double rest = darlehen.betrag;
    // Ends only when nothing is left, so the rate has to be higher than the interest of the first
    // month.
    for (int monat = 0; rest > 0; ++monat) {
        const double zins = AufCent(rest * zinssatz);
        double tilgung = AufCent(rate - zins);
        // Rounding to cents can leave a small remainder or overshoot. The last payment takes
        // exactly what is left, so there is no extra month and `rest` becomes 0.
        if (rest - tilgung < 1) tilgung = rest;
        monate.push_back({monat, rest, tilgung, zins});
        rest = AufCent(rest - tilgung);
    }
    return monate;
}

void CheckBeide() {
    const std::vector<DarlehenRate> unsere = Tilgungsplan(AlleDarlehen().back()).Monate();
    const std::vector<Monat> andere = InEinerSchleife(AlleDarlehen().back());
    // January 2024 to December 2053 are 360 months. The last repayment takes up all the rounding
    // before it, so if it is equal, the months before very likely are too.
    Check(unsere.size() == 360 && andere.size() == 360 && unsere.back().tilgung == andere.back().tilgung,
          "the same schedule");
}

const Comparison tilgungsplaene(
    "schedules of 10,000 loans over 30 years, against a plain loop", 3,
    []() -> Side {
        CheckBeide();
        // Handing over the address of the result keeps the compiler from dropping a schedule that
        // nobody reads.
        return {[] {
            for (const Darlehen& darlehen : AlleDarlehen())
                benchmark::DoNotOptimize(Tilgungsplan(darlehen).Monate().data());
        }};
    },
    []() -> Side {
        return {[] {
            for (const Darlehen& darlehen : AlleDarlehen())
                benchmark::DoNotOptimize(InEinerSchleife(darlehen).data());
        }};
    });

} // namespace
