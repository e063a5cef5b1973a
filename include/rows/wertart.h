// The kinds of values that reports, columns and preset forecasts name.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"

#include <span>

inline namespace zerna {

struct Wertart {
    enum : std::int32_t {
        Ist = 0,
        Plan = 1,
        Soll = 2, // the plan at the actual level of activity
        NegativePrognose = 3,
        PositivePrognose = 4,
        LinearerTrend = 5,
        Fortschreibung = 6, // actual, then plan
        ProzentTrend = 7,
        FlexiblePrognose = 8, // the one that the row is preset to
        Standardprognose = 9, // to 12: those of the cost centre
        Durchschnitt = 13,
        // The same forecasts over the next twelve months.
        RollierendeFortschreibung = 17,
        RollierendNegativ = 19,
        RollierendPositiv = 20,
        RollierenderTrend = 23,
        // Sums of twelve months up to each.
        JahressummeIst = 32,
        JahressummePlan = 33,
    };
    // Bits of those that run on over the end of a year: the months behind the forecast date, or the twelve up
    // to it.
    static constexpr std::int32_t NaechsteMonate = 0x10, LetzteMonate = 0x20;
    static constexpr bool IsUeberJahre(std::int32_t art) { return art & (NaechsteMonate | LetzteMonate); }
    // Marks on top of a kind: an area or key figure is forecast from its own months, instead of from what it
    // is made of; or a key figure is, at single cost centres, too.
    static constexpr std::int32_t EigeneReihe = 0x1000, EigeneReiheKennzahl = 0x2000,
                                  Marken = EigeneReihe | EigeneReiheKennzahl;
    static constexpr bool IsStandardprognose(std::int32_t art) {
        return art >= Standardprognose && art < Standardprognose + 4;
    }
};

// What people read of a kind, in German, wherever it is shown. Where a text is empty it is not shown there.
struct Wertartworte {
    std::int32_t code = -1;
    const char* auswahl = "";     // in choice lists, by which texts choose it, too
    const char* eigeneReihe = ""; // the same with the mark EigeneReiheKennzahl
    const char* spalte = "";      // above the columns of a scheme
    const char* zusatz = "";      // behind that, in all languages
    const char* kopf = "";        // above other columns
    const char* kuerzel = "";     // as "negP."
    const char* kurz = "";        // as "neg. Progn."
    const char* name = "";        // as "neg. Prognose"
    const char* lang = "";        // as "negative Prognose"
    const char* methode = "";     // in forecast reports, as "Trend (linear)"
    const char* abhaengig = "";   // ... of a row that follows another one
};
// In the order of choice lists.
ZERNA_API std::span<const Wertartworte> AlleWertartworte();
// Of a kind without marks; all texts are empty where there is none.
ZERNA_API const Wertartworte& WorteOf(std::int32_t wertart);
// The code of "Ist" (0), "Plan" (1) and so on; -1 for another name.
ZERNA_API std::int32_t GetSpalteConstIPS(const PtString& name);

} // namespace zerna
