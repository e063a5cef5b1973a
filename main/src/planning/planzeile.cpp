/*
 * Turns the fields of one line of a plan file into amounts, numbers and months, and turns such
 * values back into text for writing. The readers look a field up by its column name, take blank
 * text as zero or an empty date, and return nullopt once they have queued an error that names the
 * line. A caller can therefore read several fields first and then give up once, without reporting
 * anything itself.
 */
#include "planning/planzeile.h"

#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>

inline namespace zerna {

Planzeile::Planzeile(Detailplanart art, std::vector<PtString> felder, PtString wo)
    : m_art(art)
    , m_felder(std::move(felder))
    , m_wo(std::move(wo)) {}

const PtString& Planzeile::Text(const PtString& spalte) const {
    // The result refers into m_felder, or to this empty text when the line has fewer fields than
    // its art has columns, so a short line reads as blank.
    static const PtString leer;
    const std::vector<PtString> spalten = MerkmaleOf(m_art).spalten.Split(';');
    const auto feld = static_cast<std::size_t>(std::ranges::find(spalten, spalte) - spalten.begin());
    return feld < m_felder.size() ? m_felder[feld] : leer;
}

std::optional<double> Planzeile::Betrag(const PtString& spalte) const {
    const PtString text = Text(spalte).Trim();
    const std::optional<double> betrag = text.IsEmpty() ? 0.0 : ParseAmount(text.Utf8(), ',', '.');
    if (!betrag) (void)Beanstande("\"" + text + "\" ist in " + spalte + " kein Betrag.");
    // IsZuGross is asked only when there is a value, so text that is no amount gets one message
    // and not two.
    if (!betrag || !IsZuGross(*betrag)) return betrag;
    (void)Beanstande("Der Wert in " + spalte + " ist zu groß.");
    return std::nullopt;
}

std::optional<std::uint32_t> Planzeile::Nummer(const PtString& spalte) const {
    const PtString text = Text(spalte).Trim();
    const std::optional<std::uint32_t> nummer = text.IsEmpty() ? 0 : ParseNumber32(text);
    if (!nummer) (void)Beanstande("\"" + text + "\" ist in " + spalte + " keine Nummer.");
    return nummer;
}

std::optional<PtDate> Planzeile::Monat(const PtString& spalte) const {
    const PtString text = Text(spalte).Trim();
    const std::optional<PtDate> monat = text.IsEmpty() ? PtDate(0) : AusMonat(text);
    if (!monat) (void)Beanstande("\"" + text + "\" ist in " + spalte + " kein Monat.");
    return monat;
}

std::optional<Detailwerte::Reihe> Planzeile::Monate(const char* spalte) const {
    Detailwerte::Reihe monate{};
    // Index 8 reads the column with the suffix 09 and index 9 the one with 10. The first bad
    // column ends the reading, so later ones go unreported.
    for (std::size_t monat = 0; monat < monate.size(); ++monat) {
        const std::optional<double> wert =
            Betrag(PtString(spalte) + (monat < 9 ? "0" : "") + PtString(monat + 1));
        if (!wert) return std::nullopt;
        monate[monat] = *wert;
    }
    return monate;
}

Status Planzeile::Beanstande(const PtString& was) const {
    GetMessageQueue().Error() << m_wo << ": " << was;
    return Status::Failed;
}

void Planzeile::Vermisse(const char* spalte) const {
    GetMessageQueue().Warn() << m_wo << ": Ohne " << spalte << " wird davon nichts geplant.";
}

PtString Planzeile::AlsBetrag(double wert) {
    PtString text = ConvertFTOA(wert);
    const std::int32_t punkt = text.Find(".");
    const std::int32_t dezimalen = punkt < 0 ? 0 : text.Length() - punkt - 1;
    // Two decimals are the least, but more are kept: 12.5 has one and becomes 12,50, while 3.125
    // has three and becomes 3,125.
    if (dezimalen < 2) text = Fest(wert, 2);
    text.Replace(".", ",");
    return text;
}

PtString Planzeile::AlsMonat(const PtDate& monat) {
    return monat.IsEmpty() ? PtString() : "M" + StrmFmt(monat.Monat(), 5).Text();
}

std::optional<PtDate> Planzeile::AusMonat(const PtString& text) {
    const PtDate datum = ReadDate(text.StartsWith("M") ? text.Mid(1) : text);
    if (datum.m_bMonat < 1 || datum.m_bMonat > 12) return std::nullopt;
    return datum.Monat();
}

void Planzeile::Schreibe(std::vector<PtString>& felder, const Detailwerte::Reihe& monate) {
    for (const double wert : monate) felder.push_back(AlsBetrag(wert));
}

} // namespace zerna
