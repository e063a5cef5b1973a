// Depreciation schedules, against a plain loop that computes the same ones.

#include "comparison.h"
#include "hand.h"

#include "planning/abschreibung.h"

#include <algorithm>

namespace {

// Computes the schedules of 10,000 assets with Abschreibungsplan and with the loop in VonHand.
// Before the loop is timed, IsGleich compares the two schedules of every asset, so both times
// belong to the same figures. The assets are made along with a side and kept in its lambda,
// outside the measurement.
constexpr std::int32_t Anzahl = 10'000, Nutzdauer = 240;

// Every second one is degressive.
std::vector<Anlagegut> Anlagen() {
    std::vector<Anlagegut> anlagen;
    for (std::int32_t i = 0; i < Anzahl; ++i)
        anlagen.push_back({.anschaffung = {2024, i % 12 + 1},
                           .betrag = 50'000 + 7.13 * i,
                           .art = i % 2 ? AfaArt::Degressiv : AfaArt::Linear,
                           .nutzdauer = Nutzdauer,
                           .degressivProz = 12});
    return anlagen;
}

struct Monat {
    std::int32_t monat;
    double buchwert, regulaer, sonder;
};

std::vector<Monat> VonHand(const Anlagegut& gut) {
    std::vector<Monat> plan;
    plan.reserve(Nutzdauer);
    // Counts from January as 0, so that (erster + i) % 12 == 0 finds each January. An asset of
    // November has erster 10 and meets its first one at i = 2.
    const std::int32_t erster = gut.anschaffung.Datum().m_bMonat - 1;
    const double linear = Gerundet(gut.betrag / Nutzdauer);
    bool degressiv = gut.art == AfaArt::Degressiv;
    double rest = gut.betrag;
    // The percentage is for a year, hence 1200: 50,000 at 12 percent give 500 a month, more than
    // the linear 208.33, so 500 is taken.
    double rate = degressiv ? std::max(linear, Gerundet(rest * gut.degressivProz / 1200)) : linear;
    for (std::int32_t i = 0; i < Nutzdauer; ++i) {
        // The rate is set anew each January from what is left. A start in January is excluded, as
        // its rate has just been set.
        if (degressiv && i > 0 && (erster + i) % 12 == 0) {
            Runde(rest);
            rate = Gerundet(rest * gut.degressivProz / 1200);
            // Once the degressive rate falls below the linear one, the rest is spread evenly over
            // the months left, and the flag keeps later Januaries from changing it.
            if (rate < linear) {
                rate = Gerundet(rest / (Nutzdauer - i));
                degressiv = false;
            }
        }
        // The last month takes all that is left, with the differences from rounding.
        if (i == Nutzdauer - 1) rate = rest;
        plan.push_back({erster + i, rest, rate, 0});
        rest -= rate;
    }
    return plan;
}

bool IsGleich(const Abschreibungsplan& plan, const std::vector<Monat>& vonHand) {
    return std::ranges::equal(plan.Monate(), vonHand, [](const AbschreibRate& rate, const Monat& monat) {
        // The colons reach the global function, which this one would otherwise hide.
        return ::IsGleich(rate.buchwert, monat.buchwert) && ::IsGleich(rate.regulaer, monat.regulaer);
    });
}

const Comparison abschreibung(
    "10,000 assets written off over 20 years, against a loop", 3,
    []() -> Side {
        return {[anlagen = Anlagen()] {
            for (const Anlagegut& gut : anlagen)
                Check(Abschreibungsplan(gut).Monate().size() == Nutzdauer, "20 years");
        }};
    },
    []() -> Side {
        for (const Anlagegut& gut : Anlagen())
            Check(IsGleich(Abschreibungsplan(gut), VonHand(gut)), "the same schedule by hand");
        return {[anlagen = Anlagen()] {
            for (const Anlagegut& gut : anlagen) Check(VonHand(gut).size() == Nutzdauer, "20 years by hand");
        }};
    });

} // namespace
