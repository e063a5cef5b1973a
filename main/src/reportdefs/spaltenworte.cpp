/*
 * Holds the words for the settings of a report column and translates between code, list position
 * and word. The Bez functions start from a code, the Idx functions from a position and the Const
 * functions from a word. They share three helpers that search a list given as a span, so the order
 * of a list is the order its positions refer to. An unknown code or position gives Failed and
 * leaves the text as it was, and an unknown word gives -1.
 */
#include "reportdefs/spaltenworte.h"

#include <algorithm>
#include <vector>

inline namespace zerna {

namespace {

// Keeps only the pointer to the word, so the text must live as long as the list.
struct Wort {
    std::int32_t code;
    const char* name;
};
using Worte = std::span<const Wort>;

// The order must match langeArten, which is read with the same position. Words must differ within
// a list, as Const returns the first match.
constexpr Wort arten[] = {
    {ArtWert, "Wert"},
    {ArtIstAbweichung, "Ist Ab%"},
    {ArtZeilenProzent, "ZL %"},
    {ArtZweiteZeile, "ZL2 %"},
    {ArtDurchschnitt, "x/Basis"},
    {ArtGesamtProzent, "Ges %"},
    {ArtAddition, "+"},
    {ArtSubtraktion, "-"},
    {ArtMultiplikation, "x"},
    {ArtDivision, ":"},
    {ArtProzent, "%"},
    {ArtAbweichung, "Abw%"},
    {ArtLeer, "Leer"},
};
// Carries no codes: position 1 is "Ist Ab%" above and "Ist Abweichung in %" here. A new kind needs
// an entry at the same place in both.
constexpr const char* langeArten[] = {
    "Wert",           "Ist Abweichung in %",
    "ZL %",           "ZL2 %",
    "Durchschnitt",   "Gesamt Prozent",
    "Addition",       "Subtraktion",
    "Multiplikation", "Division",
    "Prozent",        "prozentuale Abweichung",
    "Leerstellen",
};
constexpr Wort betraege[] = {
    {BetragGesamt, "Betrag"}, {BetragFix, "fix"}, {BetragVariabel, "variabel"}, {BetragMenge, "Menge"}};
constexpr Wort zeitraeume[] = {
    {ZeitMonat, "Monat"},       {ZeitLaufendesJahr, "lfd.Jahr"}, {ZeitJahr, "Jahr"},
    {ZeitGesamt, "gesamt"},     {ZeitMittelwert, "Mittelw."},    {ZeitQuartal, "Quartal"},
    {ZeitRestjahr, "Restjahr"},
};
constexpr Wort monate[] = {
    {MonatAuswertung, "lfd.Monat"}, {MonatErster, "1.Monat"}, {MonatLetzter, "12.Monat"}};
// The code is the power of ten: 2 stands for "/100".
constexpr Wort faktoren[] = {{0, "/1"}, {1, "/10"}, {2, "/100"}, {3, "/1000"}};
constexpr Wort grafiken[] = {{0, "keine"}, {1, "Grafik"}};

// Behind the value kinds those that are forecast from their own months.
Worte Wertarten() {
    // Filled on the first call and never changed after that, so the returned spans stay valid.
    static const std::vector<Wort> alle = [] {
        std::vector<Wort> worte;
        // Takes the member to read as a parameter, so one loop serves both names. An empty name
        // keeps the kind out of that part of the list.
        const auto add = [&](std::int32_t marke, const char* Wertartworte::*name) {
            for (const Wertartworte& art : AlleWertartworte())
                if (*(art.*name)) worte.push_back({art.code | marke, art.*name});
        };
        add(0, &Wertartworte::auswahl);
        // The mark is part of the code. A kind with both names is in the list twice, under two
        // codes, and a search must include the mark to find the second.
        add(Wertart::EigeneReiheKennzahl, &Wertartworte::eigeneReihe);
        return worte;
    }();
    return alle;
}

Status Bez(Worte worte, std::int32_t code, PtString& text) {
    const auto found = std::ranges::find(worte, code, &Wort::code);
    if (found == worte.end()) return Status::Failed;
    text = found->name;
    return Status::Done;
}

Status Idx(Worte worte, std::int32_t position, PtString& text) {
    // Positions start at 0: the 13 entries of arten accept 0 to 12. The signed size keeps a
    // negative position from being compared as a huge unsigned one.
    if (position < 0 || position >= std::ssize(worte)) return Status::Failed;
    text = worte[static_cast<std::size_t>(position)].name;
    return Status::Done;
}

// -1 is the sign for an unknown word, so no list may use it as a code.
std::int32_t Const(Worte worte, const PtString& text) {
    const auto found = std::ranges::find_if(worte, [&](const Wort& wort) { return text == wort.name; });
    return found == worte.end() ? -1 : found->code;
}

} // namespace

// Wertart in this and the similar GetSpalte names means the kind of column, from arten. The kinds
// of value are behind the names with IPS.
std::int32_t GetSpalteAnzahlWertart() {
    return std::size(arten);
}
std::int32_t GetSpalteAnzahlIPS() {
    return static_cast<std::int32_t>(Wertarten().size());
}
std::int32_t GetSpalteAnzahlPeriode() {
    return std::size(zeitraeume);
}
std::int32_t GetSpalteAnzahlMonat() {
    return std::size(monate);
}
std::int32_t GetSpalteAnzahlFaktor() {
    return std::size(faktoren);
}
std::int32_t GetSpalteAnzahlGraphicMode() {
    return std::size(grafiken);
}

Status GetSpalteBezWertart(std::int32_t code, PtString& text) {
    return Bez(arten, code, text);
}
Status GetSpalteBezIPS(std::int32_t code, PtString& text) {
    return Bez(Wertarten(), code, text);
}
Status GetSpalteBezBetrMenge(std::int32_t code, PtString& text) {
    return Bez(betraege, code, text);
}
Status GetSpalteBezPeriode(std::int32_t code, PtString& text) {
    return Bez(zeitraeume, code, text);
}
Status GetSpalteBezMonat(std::int32_t code, PtString& text) {
    return Bez(monate, code, text);
}
Status GetSpalteBezFaktor(std::int32_t code, PtString& text) {
    return Bez(faktoren, code, text);
}
Status GetSpalteBezGraphicMode(std::int32_t code, PtString& text) {
    return Bez(grafiken, code, text);
}

Status GetSpalteIdxWertart(std::int32_t position, PtString& kurz, PtString& lang) {
    const Status found = Idx(arten, position, kurz);
    // Only after Idx has checked the position, as langeArten has no check of its own.
    if (found.Ok()) lang = langeArten[position];
    return found;
}
Status GetSpalteIdxIPS(std::int32_t position, PtString& text) {
    return Idx(Wertarten(), position, text);
}
Status GetSpalteIdxBetrMenge(std::int32_t position, PtString& text) {
    return Idx(betraege, position, text);
}
Status GetSpalteIdxPeriode(std::int32_t position, PtString& text) {
    return Idx(zeitraeume, position, text);
}
Status GetSpalteIdxMonat(std::int32_t position, PtString& text) {
    return Idx(monate, position, text);
}
Status GetSpalteIdxFaktor(std::int32_t position, PtString& text) {
    return Idx(faktoren, position, text);
}
Status GetSpalteIdxGraphicMode(std::int32_t position, PtString& text) {
    return Idx(grafiken, position, text);
}

// Searches the kinds of value, unlike GetSpalteConstWertart. The result may carry the mark for an
// own series.
std::int32_t WertartOf(const PtString& text) {
    return Const(Wertarten(), text);
}
std::int32_t GetSpalteConstWertart(const PtString& kurz) {
    return Const(arten, kurz);
}
std::int32_t GetSpalteConstBetrMenge(const PtString& text) {
    return Const(betraege, text);
}
std::int32_t GetSpalteConstPeriode(const PtString& text) {
    return Const(zeitraeume, text);
}
std::int32_t GetSpalteConstMonat(const PtString& text) {
    return Const(monate, text);
}
std::int32_t GetSpalteConstFaktor(const PtString& text) {
    return Const(faktoren, text);
}
std::int32_t GetSpalteConstGraphicMode(const PtString& text) {
    return Const(grafiken, text);
}

} // namespace zerna
