// The codes that describe a column of a report, with their texts in the order of choice lists. A function of
// each kind answers by code, by position or by text; what is not in its list gives Failed, and -1 as a code.
#pragma once

#include "project/export.h"
#include "rows/wertart.h"
#include "utilbox/status.h"

inline namespace zerna {

// What a column computes.
enum Spaltenart : std::uint16_t {
    ArtWert = 0,
    ArtIstAbweichung = 1, // of the actual value from the plan, in percent
    ArtZeilenProzent = 2, // of the row's comparison row
    ArtGesamtProzent = 3, // of an area
    ArtAddition = 4,
    ArtSubtraktion = 5,
    ArtMultiplikation = 6,
    ArtDivision = 7,
    ArtProzent = 8,
    ArtAbweichung = 9, // of one operand from the other, in percent
    ArtLeer = 10,
    ArtZweiteZeile = 11,  // percent of the scheme's comparison row
    ArtDurchschnitt = 12, // by a unit of the scheme's average row
};
// Others look at their first operand only, whatever the second one says.
constexpr bool HatZweiOperanden(std::uint16_t art) {
    return art >= ArtAddition && art <= ArtAbweichung;
}
enum Betragsart : std::uint16_t { BetragGesamt = 0, BetragFix = 1, BetragVariabel = 2, BetragMenge = 3 };
enum Zeitraum : std::uint16_t {
    ZeitMonat = 0,
    ZeitLaufendesJahr = 1,
    ZeitJahr = 2,
    ZeitGesamt = 3, // since the beginning
    ZeitQuartal = 4,
    ZeitMittelwert = 5, // a month on average
    ZeitRestjahr = 6,
};
enum Bezugsmonat : std::uint16_t { MonatAuswertung = 0, MonatErster = 1, MonatLetzter = 2 };

// The value kind that a choice list names so, perhaps with a mark; GetSpalteConstIPS knows those without.
std::int32_t WertartOf(const PtString& text);

ZERNA_API std::int32_t GetSpalteAnzahlWertart();
ZERNA_API std::int32_t GetSpalteAnzahlIPS();
ZERNA_API std::int32_t GetSpalteAnzahlPeriode();
ZERNA_API std::int32_t GetSpalteAnzahlMonat();
ZERNA_API std::int32_t GetSpalteAnzahlFaktor();
ZERNA_API std::int32_t GetSpalteAnzahlGraphicMode();

ZERNA_API Status GetSpalteBezWertart(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezIPS(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezBetrMenge(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezPeriode(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezMonat(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezFaktor(std::int32_t code, PtString& text);
ZERNA_API Status GetSpalteBezGraphicMode(std::int32_t code, PtString& text);

ZERNA_API Status GetSpalteIdxWertart(std::int32_t position, PtString& kurz, PtString& lang);
ZERNA_API Status GetSpalteIdxIPS(std::int32_t position, PtString& text);
ZERNA_API Status GetSpalteIdxBetrMenge(std::int32_t position, PtString& text);
ZERNA_API Status GetSpalteIdxPeriode(std::int32_t position, PtString& text);
ZERNA_API Status GetSpalteIdxMonat(std::int32_t position, PtString& text);
ZERNA_API Status GetSpalteIdxFaktor(std::int32_t position, PtString& text);
ZERNA_API Status GetSpalteIdxGraphicMode(std::int32_t position, PtString& text);

ZERNA_API std::int32_t GetSpalteConstWertart(const PtString& kurz);
ZERNA_API std::int32_t GetSpalteConstBetrMenge(const PtString& text);
ZERNA_API std::int32_t GetSpalteConstPeriode(const PtString& text);
ZERNA_API std::int32_t GetSpalteConstMonat(const PtString& text);
ZERNA_API std::int32_t GetSpalteConstFaktor(const PtString& text);
ZERNA_API std::int32_t GetSpalteConstGraphicMode(const PtString& text);

} // namespace zerna
