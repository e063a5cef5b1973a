/*
 * Turns single values into the text of an element and back. Each function builds a Wertform, a
 * pair of functions with a few settings; writing gives none to leave the element out, and reading
 * gives none for a text that makes no sense. The variants that always write start from the plain
 * form and replace only its writing, so both read alike, or the other way round. Nothing is kept
 * between calls.
 */
#include "wertform.h"

#include "fwcore/monatjahr.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

inline namespace zerna {

using namespace models;

namespace {

std::optional<PtDate> LiesDatum(const PtString& text) {
    const PtDate datum = ReadDate(text.Trim());
    // The month is tested first, so the last day is asked only for a real month. 30.02.2024 fails
    // because that month ends on the 29th.
    const bool gibtEs =
        datum.m_bMonat >= 1 && datum.m_bMonat <= 12 && datum.m_bTag <= TMonatJahr::LetzterTag(datum).m_bTag;
    return gibtEs ? std::optional(datum) : std::nullopt;
}

Wertform<PtDate> Datum(std::int32_t style) {
    return {[style](const PtDate& datum) -> std::optional<PtString> {
                if (datum.IsEmpty()) return std::nullopt;
                return StrmFmt(datum, style).Text();
            },
            LiesDatum};
}

} // namespace

Wertform<std::uint32_t> models::Nummer() {
    return {[](const std::uint32_t& nummer) -> std::optional<PtString> {
                if (nummer == 0) return std::nullopt;
                return PtString(nummer);
            },
            [](const PtString& text) { return ParseNumber32(text.Trim()); }};
}

Wertform<std::uint32_t> models::ImmerNummer() {
    Wertform<std::uint32_t> form = Nummer();
    form.schreibe = [](const std::uint32_t& nummer) { return std::optional(PtString(nummer)); };
    return form;
}

Wertform<std::int32_t> models::Zahl() {
    return {[](const std::int32_t& zahl) -> std::optional<PtString> {
                if (zahl == 0) return std::nullopt;
                return PtString(zahl);
            },
            [](const PtString& text) -> std::optional<std::int32_t> {
                const std::optional<double> zahl = ParseUngrouped(text);
                // Refuses fractions such as 2.5 and anything beyond two thousand million. The
                // limit lies below the largest 32-bit number, so the cast that follows can't
                // overflow.
                if (!zahl || Runde0NK(*zahl) != *zahl || std::abs(*zahl) > 2e9) return std::nullopt;
                return static_cast<std::int32_t>(*zahl);
            }};
}

Wertform<double> models::ImmerBetrag() {
    return {[](const double& betrag) { return std::optional(ConvertFTOA(betrag)); }, ParseUngrouped};
}

Wertform<double> models::Betrag() {
    Wertform<double> form = ImmerBetrag();
    form.schreibe = [](const double& betrag) -> std::optional<PtString> {
        if (IsNull(betrag)) return std::nullopt;
        return ConvertFTOA(betrag);
    };
    return form;
}

Wertform<PtString> models::Text() {
    return {[](const PtString& text) -> std::optional<PtString> {
                if (text.IsEmpty()) return std::nullopt;
                return text;
            },
            [](const PtString& text) { return std::optional(text); }};
}

Wertform<PtString> models::ImmerText() {
    Wertform<PtString> form = Text();
    form.schreibe = [](const PtString& text) { return std::optional(text); };
    // An empty element now reads as an empty text, instead of being passed over as missing.
    form.leerIstNichts = false;
    return form;
}

Wertform<bool> models::Schalter() {
    // The element is written without text, so leerIstNichts must be off or a switch that is on
    // would read as missing. Only "0" turns it off; any other text, even "nein", is on.
    return {.schreibe = [](const bool& an) -> std::optional<PtString> {
                if (!an) return std::nullopt;
                return PtString();
            },
            .lies = [](const PtString& text) { return std::optional(text.Trim() != "0"); },
            .fehlend = false,
            .leerIstNichts = false};
}

Wertform<bool> models::EinsNull() {
    // Takes only the reading from Schalter, not its settings, so a missing or empty element leaves
    // the value alone.
    return {[](const bool& an) { return std::optional(PtString(an ? "1" : "0")); }, Schalter().lies};
}

Wertform<PtDate> models::Monat() {
    return Datum(7);
}

Wertform<PtDate> models::Tag() {
    return Datum(2);
}

// The empty date and "Start" stand for each other, both ways.
Wertform<PtDate> models::Beginn() {
    return {[](const PtDate& ab) { return std::optional(ab.IsEmpty() ? "Start" : StrmFmt(ab, 7).Text()); },
            [](const PtString& text) {
                return text.Trim() == "Start" ? std::optional(PtDate(0)) : LiesDatum(text);
            }};
}

} // namespace zerna
