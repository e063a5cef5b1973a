// The name of a cell in the data cube, and which of its values is asked for. Together they have a text form
// that scorecards store and the formulas of key figures hold:
//
//     text  = item [ "{" field "=" number { "," field "=" number } "}" ]
//     item  = "kto[" number [ "-" number ] "]" | "bil[" number [ "-" number ] "]"
//           | "ko1[" row [ "][" cost centre ] "]" | "ko2[" row [ "][" cost centre ] "]"
//           | "kz[" scheme "," number "]"
//
// Fields are the names of WerteDefinition; an offset in months is written "versatz". Letters count in any
// case.
#pragma once

#include "corestore/kontonummer.h"
#include "utilbox/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/status.h"

#include <cstdint>

inline namespace zerna {

struct PLATFORM_API TIdentifikation {
    // 1 balance-sheet position; 2, 3, 7, 8 account; 4, 5 row and cost centre of unit 1, 2; 6 key figure
    std::int32_t art = 0;
    KontoNummer konto = {};
    KontoNummer zeile = {};
    KontoNummer kst = {};
    std::int32_t schema = 0; // of a key figure: 3, or 4 in a compact project; 0 balance figures
    std::int32_t kennzahl = 0;

    bool IsKonto() const { return art == 2 || art == 3 || art == 7 || art == 8; }
    bool IsKost() const { return art == 4 || art == 5; }
    // The row of a unit, else the account or position.
    KontoNummer Hauptnummer() const { return IsKost() ? zeile : konto; }

    void SetKennzahl(std::int32_t neuesSchema, std::int32_t nummer) {
        art = 6;
        schema = neuesSchema;
        kennzahl = nummer;
    }
    void GetKennzahl(std::int32_t& vonSchema, std::int32_t& nummer) const {
        vonSchema = schema;
        nummer = kennzahl;
    }

    // Cells of one kind lie together, by number. All codes for accounts name the same ones.
    friend PLATFORM_API bool operator<(const TIdentifikation& a, const TIdentifikation& b);
};

enum class AddWertart : std::int32_t {
    Ist = 0,
    Plan = 1,
    NegativePrognose = 2,
    PositivePrognose = 3,
    Trend = 4,
    IstVorgabe = 5, // actual, as nobody said otherwise
    Soll = 6,
    Planfortschreibung = 7,
    NegativePrognoseIsoliert = 8,
    PositivePrognoseIsoliert = 9,
};

// Every default means "not set".
struct PLATFORM_API WerteDefinition {
    // With unterModus: 0 and 0 or 4 month, 0 and 6 liquidity, 1 quarter, 2 and 0 total, 2 and 4 running year.
    std::int32_t periodenModus = 3;
    std::int32_t betragsArt = 0;  // 0, 1 amount; 2 variable; 3 fixed; 4 quantity
    std::int32_t jahrVersatz = 0; // years from the cube's year
    std::int32_t wertArt = 5;     // an AddWertart
    std::int32_t unterModus = 5;
    // The month is the period in the fiscal year, 1 to 15. With day 1 it is a signed offset from the month of
    // the cube, by the calendar and across years.
    PtDate periode{0};
    KontoNummer kst = {};
    std::int32_t planIndex = 0; // plan alternative, 0 the original plan

    static constexpr std::uint8_t TagVersatz = 1;
    bool IsVersatz() const { return periode.m_bMonat != 0 && periode.m_bTag == TagVersatz; }
    std::int32_t Versatz() const { return IsVersatz() ? static_cast<std::int8_t>(periode.m_bMonat) : 0; }

    bool operator==(const WerteDefinition&) const = default;

    // Takes what is set in the other one. An offset stays one: only who answers knows the years.
    void Overload(const WerteDefinition& other);
};

// A range of accounts or positions ends at `bis`; one without number stands for `von` alone.
PLATFORM_API PtString PrintTo(const WerteDefinition& definition, const TIdentifikation& von,
                              const TIdentifikation& bis);
// Without a second number `bis` equals `von`. Failed, and everything empty, for any other text.
PLATFORM_API Status ScanFrom(const PtString& text, WerteDefinition& definition, TIdentifikation& von,
                             TIdentifikation& bis);

} // namespace zerna
