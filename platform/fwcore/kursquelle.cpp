// The file holds one entry a line, its fields separated by ";":
//
//     line     = [ currency | rate | "#" comment ]
//     currency = "Waehrung" ";" key of its own above 3 ";" abbreviation ";" ISO code
//     rate     = "Kurs" ";" ISO code ";" kind ";" valid from, TT.MM.JJJJ ";" units for one Euro
//     kind     = "0" current | "2" plan | "3" second plan | "4" third plan
//
// A currency stands before its rates. The decimal sign is a comma or a point.
#include "fwcore/kursquelle.h"

#include "fwcore/monatjahr.h"
#include "utilbox/edgetext.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <optional>
#include <string_view>

inline namespace zerna {

namespace {

// Keys up to this one belong to the Euro and the currencies that it replaced.
constexpr std::uint32_t fixedKeys = 3;

bool ReadWaehrung(const std::vector<PtString>& felder, Kurstabelle& tabelle) {
    if (felder.size() != 4 || felder[0] != "Waehrung") return false;
    const std::uint32_t schluessel = ParseNumber32(felder[1]).value_or(0);
    if (schluessel <= fixedKeys || felder[2].IsEmpty() || felder[3].IsEmpty()) return false;
    const Key neuer(static_cast<std::int32_t>(schluessel));
    // Two currencies with one key would have each other's rates.
    if (std::ranges::find(tabelle.waehrungen, neuer, &Waehrung::schluessel) != tabelle.waehrungen.end())
        return false;
    tabelle.waehrungen.push_back({neuer, felder[2], felder[3]});
    return true;
}

std::optional<KursArt> ReadArt(const PtString& text) {
    for (const KursArt art : {KursArt::Aktuell, KursArt::Plan, KursArt::Plan2, KursArt::Plan3})
        if (text == PtString(static_cast<std::int32_t>(art))) return art;
    return std::nullopt;
}

std::optional<double> ReadWert(std::string_view text) {
    const std::size_t zeichen = text.find_last_of(",.");
    const bool mitPunkt = zeichen != std::string_view::npos && text[zeichen] == '.';
    return mitPunkt ? ParseAmount(text, '.', ',') : ParseAmount(text, ',', '.');
}

bool ReadKurs(const std::vector<PtString>& felder, Kurstabelle& tabelle) {
    if (felder.size() != 5 || felder[0] != "Kurs") return false;
    const auto waehrung = std::ranges::find(tabelle.waehrungen, felder[1], &Waehrung::isoCode);
    const std::optional<KursArt> art = ReadArt(felder[2]);
    const PtDate ab = ReadDate(felder[3]);
    const double proEuro = ReadWert(felder[4].Utf8()).value_or(0);

    const bool known = waehrung != tabelle.waehrungen.end() && art;
    const bool dayExists = !ab.IsEmpty() && ab <= TMonatJahr::LetzterTag(ab);
    if (!known || !dayExists || proEuro <= 0) return false;
    tabelle.kurse.push_back({waehrung->schluessel, *art, ab, proEuro});
    return true;
}

} // namespace

template<> Port<Kursquelle>* Port<Kursquelle>::s_newest = nullptr;

Kurstabelle Kursquelle::Lesen() {
    const Kursquelle* quelle = Current();
    return quelle ? quelle->Tabelle() : Kurstabelle();
}

Kurstabelle KursDatei::Tabelle() const {
    Kurstabelle tabelle;
    if (!TFileSystemTool::ExistFile(m_datei)) return tabelle;
    PtBlob bytes;
    if (!TFileSystemTool::ReadBytes(m_datei, bytes).Ok()) {
        GetMessageQueue().Error() << "Die Kursdatei \"" << m_datei.Text() << "\" kann nicht gelesen werden.";
        tabelle.vollstaendig = false;
    }

    std::int32_t nummer = 0;
    for (const PtString& zeile : FromFile(bytes.Bytes()).Split('\n')) {
        ++nummer;
        const PtString text = zeile.Trim();
        if (text.IsEmpty() || text.StartsWith("#")) continue;
        const std::vector<PtString> felder = text.Split(';');
        if (ReadWaehrung(felder, tabelle) || ReadKurs(felder, tabelle)) continue;
        GetMessageQueue().Error() << "Zeile " << nummer << " der Kursdatei \"" << m_datei.Text()
                                  << "\" ist ungültig: " << text;
        tabelle.vollstaendig = false;
    }
    return tabelle;
}

} // namespace zerna
