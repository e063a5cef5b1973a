// What is asked of the values of a fiscal year, apart from row and cost centre. It carries all that its
// answer depends on, so nobody's question changes the answer to another.
#pragma once

#include "rows/wertart.h"
#include "utilbox/ptdate.h"
#include "values/wertesicht.h"

inline namespace zerna {

struct Wertfrage {
    std::int32_t alternative = 0; // -1 is the one that the project works with
    PeriodeWert sicht = PeriodeWert::Monat;
    std::int32_t wertart = Wertart::Ist; // perhaps with Wertart::Marken
    double faktor = 1;                   // of the amounts
    std::int32_t versatz = 0;            // months that the values are moved by
    std::int32_t vormonate = 0;          // of the year before that count in forecasts
    PtDate von{0}, bis{0};               // months of the report, for areas that select by settlement

    bool operator==(const Wertfrage&) const = default;

    Wertfrage Als(std::int32_t andereWertart) const {
        Wertfrage frage = *this;
        frage.wertart = andereWertart;
        return frage;
    }
    Wertfrage In(PeriodeWert andereSicht) const {
        Wertfrage frage = *this;
        frage.sicht = andereSicht;
        return frage;
    }
    Wertfrage OhneVersatz() const {
        Wertfrage frage = *this;
        frage.versatz = 0;
        return frage;
    }
    // As they are stored.
    Wertfrage Unskaliert() const {
        Wertfrage frage = OhneVersatz();
        frage.faktor = 1;
        return frage;
    }
};

} // namespace zerna
