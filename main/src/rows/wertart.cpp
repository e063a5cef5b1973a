/*
 * Holds the wordings for each kind of value in one constant table and looks them up in both
 * directions. WorteOf goes from a code to its words, GetSpalteConstIPS from a selection word back
 * to the code. Both search the table from the front, so the first match wins and a code or
 * selection word should occur once.
 */
#include "rows/wertart.h"

#include <algorithm>

inline namespace zerna {

namespace {

// For kinds that read the same in every place. The fields eigeneReihe, zusatz and abhaengig are
// not set here and keep their defaults.
constexpr Wertartworte Ueberall(std::int32_t code, const char* wort) {
    return {.code = code,
            .auswahl = wort,
            .spalte = wort,
            .kopf = wort,
            .kuerzel = wort,
            .kurz = wort,
            .name = wort,
            .lang = wort,
            .methode = wort};
}

} // namespace

std::span<const Wertartworte> AlleWertartworte() {
    // Static, because the returned span and the references from WorteOf point into this table
    // after the call has ended. Fields that an entry leaves out keep the defaults of Wertartworte.
    static constexpr Wertartworte alle[] = {
        Ueberall(Wertart::Ist, "Ist"),
        Ueberall(Wertart::Plan, "Plan"),
        Ueberall(Wertart::Soll, "Soll"),
        {.code = Wertart::NegativePrognose,
         .auswahl = "negProg",
         .eigeneReihe = "*negProg",
         .spalte = "negProgn",
         .kopf = "Neg.Progn.",
         .kuerzel = "negP.",
         .kurz = "neg. Progn.",
         .name = "neg. Prognose",
         .lang = "negative Prognose",
         .methode = "negative Prognose",
         .abhaengig = "abhäng. Progn. 1"},
        {.code = Wertart::PositivePrognose,
         .auswahl = "posProg",
         .eigeneReihe = "*posProg",
         .spalte = "posProgn",
         .kopf = "Pos.Progn.",
         .kuerzel = "posP.",
         .kurz = "pos. Progn.",
         .name = "pos. Prognose",
         .lang = "positive Prognose",
         .methode = "positive Prognose",
         .abhaengig = "abhäng. Progn. 2"},
        {.code = Wertart::LinearerTrend,
         .auswahl = "Trend(lin)",
         .spalte = "Trend",
         .kopf = "Trend",
         .kuerzel = "Trend",
         .kurz = "Trend",
         .name = "Trend",
         .lang = "linearer Trend",
         .methode = "Trend (linear)"},
        {.code = Wertart::Fortschreibung,
         .auswahl = "PlanFort.",
         .spalte = "PlanFort.",
         .kopf = "Planfort.",
         .kuerzel = "PFort.",
         .kurz = "Planfort.",
         .name = "Planfortschreibung",
         .lang = "Planfortschreibung",
         .methode = "Planfortschreibung"},
        {.code = Wertart::ProzentTrend,
         .auswahl = "Trend%",
         .eigeneReihe = "*Trend(%)",
         .spalte = "Trend",
         .zusatz = " (%)",
         .methode = "Trend (prozentual)"},
        {.code = Wertart::FlexiblePrognose, .auswahl = "Flex. Progn.", .spalte = "flexProgn"},
        {.code = Wertart::Durchschnitt, .auswahl = "TrendØ", .spalte = "Trend", .zusatz = " (Ø)"},
        {.code = Wertart::RollierendNegativ,
         .eigeneReihe = "*RF",
         .spalte = "Roll.Forecast",
         .methode = "Forecast",
         .abhaengig = "abh. Forecast"},
        {.code = Wertart::RollierenderTrend, .methode = "Trend (proz.)"},
    };
    return alle;
}

const Wertartworte& WorteOf(std::int32_t wertart) {
    // Stands in for an unknown code, so that callers get a valid reference with default words and
    // need no null check.
    static constexpr Wertartworte keine;
    const auto alle = AlleWertartworte();
    const auto found = std::ranges::find(alle, wertart, &Wertartworte::code);
    return found == alle.end() ? keine : *found;
}

// Compares with auswahl alone: "Trend(lin)" gives Wertart::LinearerTrend, but "Trend", which
// several kinds share as their spalte, gives -1. Some entries have no auswahl, so an empty name is
// kept from matching them.
std::int32_t GetSpalteConstIPS(const PtString& name) {
    for (const Wertartworte& worte : AlleWertartworte())
        if (!name.IsEmpty() && name == worte.auswahl) return worte.code;
    return -1;
}

} // namespace zerna
