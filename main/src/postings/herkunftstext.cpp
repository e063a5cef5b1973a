/*
 * Writes the origin of consolidated postings as text and reads it back, so the writing and the
 * reading methods have to change together.
 */
#include "postings/herkunftstext.h"

#include "utilbox/strmfmt.h"

inline namespace zerna {
namespace postings {

namespace {

std::uint32_t Zahl(const PtString& ziffern) {
    return static_cast<std::uint32_t>(ziffern.ToInt64());
}

} // namespace

PtString Tochterkreis::Text() const {
    // Client 12 gives "Mand.12" for the first unit and "Mand.12(2)" for the second; In recognises
    // the second by the bracket right after the number.
    return "Mand." + PtString(mandant) + (kreisNr == 1 ? "(2)" : "");
}

std::optional<Tochterkreis> Tochterkreis::In(const PtString& text) {
    const std::optional<PtString> ziffern = text.NumberAfter("Mand.");
    if (!ziffern) return std::nullopt;
    return Tochterkreis{Zahl(*ziffern), text.Contains("Mand." + *ziffern + "(") ? 1 : 0};
}

PtString Tochterstelle::Text() const {
    return "Konsolid.," + kreis.Text() + (kst ? ",KSt." + PtString(kst) : PtString());
}

std::optional<Tochterstelle> Tochterstelle::Lies(const PtString& text) {
    const PtString anfang = "Konsolid.,Mand.";
    if (!text.StartsWith(anfang) || text.Length() == anfang.Length()) return std::nullopt;
    return Tochterstelle{*Tochterkreis::In(text), Zahl(text.NumberAfter(",KSt.").value_or(""))};
}

PtString Konsolidierungsstapel(const Tochterkreis& kreis, const PtDate& monat) {
    return "Konsolid. " + kreis.Text() + " " + StrmFmt(monat, 5).Text();
}

std::optional<Tochterkreis> LiesKonsolidierungsstapel(const PtString& name) {
    // Batch names have a blank after "Konsolid." where the text of a Tochterstelle has a comma, so
    // neither reader accepts the other's text.
    return name.StartsWith("Konsolid. Mand.") ? Tochterkreis::In(name) : std::nullopt;
}

} // namespace postings
} // namespace zerna
