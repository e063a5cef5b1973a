/*
 * Works out which cost centres and rows the add-on exports go through. What the item of the report
 * file says comes first, and the settings that the unit keeps for the kind of report fill in the
 * rest. Cost centre lists are made by layout schemas, which are initialized and then asked for the
 * entries they include. An empty result means that there is nothing to export.
 */
#include "zusatzlisten.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostzeile.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <iterator>
#include <map>

inline namespace zerna {

using namespace hostitems;
using namespace reportdefs;

namespace {

using Schema = TKostLayoutSchema;

// What a unit keeps for a kind of report.
std::map<PtString, PtString> Einstellungen(const TKostKreis& kreis, std::int32_t art) {
    PtString text;
    (void)kreis.GetKostKreisProperty(static_cast<std::uint32_t>(art), text);
    // Missing and unreadable settings both give an empty map, but only unreadable ones are
    // reported. Callers look up with [], which adds an empty text for a missing name; that is why
    // they need a map they can change.
    if (text.IsEmpty()) return {};
    QZXMLTree xml;
    if (!xml.ReadText(text).Ok()) {
        GetMessageQueue().Error() << "Die Einstellungen für \"" << ControlReportName(art)
                                  << "\" sind nicht lesbar.";
        return {};
    }
    std::map<PtString, PtString> alle;
    for (const auto& eine : xml.GetRootItem()->Items()) {
        const auto [name, wert] = GetEinstellung(*eine);
        // Of settings with the same name the last one counts.
        alle[name] = wert;
    }
    return alle;
}

// As a report lists them.
std::vector<std::uint32_t> Liste(Schema& schema) {
    (void)schema.Initialize(AbcPortfolio, PtDate(0), PtDate(0));
    std::vector<std::uint32_t> nummern;
    for (const Schema::sListInfo& zeile : schema.GetListIncl()) nummern.push_back(zeile.nummer);
    return nummern;
}

std::vector<std::uint32_t> Stellen(TKostKreis& kreis, const Schema::Eintrag& eintrag,
                                   const Schema::Grenzwert& grenze = {}) {
    // A schema made for this one question, with a single entry. The default for grenze sets no
    // limit.
    const auto schema = MakeRef<Schema>(0u, Schema::Stellen, kreis);
    schema->AddTail(eintrag);
    schema->SetGrenzwert(grenze);
    return Liste(*schema);
}

// None for a cost centre that there is not. Where nothing names one, it is the first.
std::vector<std::uint32_t> EineStelle(TKostKreis& kreis, const PtString& nummer) {
    if (!nummer.IsEmpty()) return Stellen(kreis, {static_cast<std::uint32_t>(nummer.ToInt())});
    std::vector<std::uint32_t> alle =
        Liste(*MakeRef<Schema>(Schema::AlleUngefiltert, Schema::Stellen, kreis));
    // Keeps the first one, if there is any. A plain resize to 1 would turn an empty list into one
    // with cost centre 0.
    alle.resize(std::min<std::size_t>(alle.size(), 1));
    return alle;
}

Schema::Grenzwert Grenze(TKostKreis& kreis, std::map<PtString, PtString>& einstellungen) {
    const std::int32_t nummer = einstellungen[EinstellungGrenzzeile].ToInt();
    Ref<TKostZeile> zeile;
    // No limit applies where the check is switched off or its row does not exist.
    if (!einstellungen["_grenzwertPruefung"].ToInt() || !kreis.GetZeile(zeile.Out(), nummer).Ok()) return {};
    constexpr std::int32_t groesser = 1, kleiner = -1, anders = 0;
    constexpr std::int32_t vergleiche[] = {groesser, kleiner, anders};
    Schema::Grenzwert grenze{zeile->GetNummer(), einstellungen["_grenzwertIPS"].ToInt(),
                             einstellungen["_grenzwertPeriode"].ToInt() == 1,
                             einstellungen["_grenzwertOperator"].ToInt()};
    // The setting counts the comparisons from 0, the schema wants a sign: 0 becomes 1, 1 becomes
    // -1 and 2 becomes 0. Other values stay as they are, and the range test keeps them from
    // reading beyond the table.
    if (grenze.vergleich >= 0 && grenze.vergleich <= 2) grenze.vergleich = vergleiche[grenze.vergleich];
    (void)kreis.GetAuswertungsdatum(grenze.datum);
    grenze.alternative = 0;
    grenze.grenze = AtofC(einstellungen["_grenzwertValue"].Utf8());
    return grenze;
}

} // namespace

std::vector<std::uint32_t> hostitems::Portfoliostellen(TKostKreis& kreis, const QZXMLItem& wunsch) {
    enum { Gesamt, GesamtMitStellen, Einzelne };
    const std::int32_t auswahl = wunsch.GetInt("auswahl", Gesamt);
    // A single cost centre needs neither the settings nor a limit.
    if (auswahl == Einzelne) return EineStelle(kreis, wunsch.Get("kstvon"));
    if (auswahl != Gesamt && auswahl != GesamtMitStellen) return {};
    auto einstellungen = Einstellungen(kreis, AbcPortfolio);
    const auto gesamt = static_cast<std::uint32_t>(einstellungen[EinstellungGesamt].ToInt());
    // The total goes in by itself and first, so that the limit below applies to the details only.
    // If the total is 100 and the detailed entry lists 110 and 120, the result is 100, 110, 120.
    std::vector<std::uint32_t> stellen = Stellen(kreis, {gesamt});
    if (auswahl == GesamtMitStellen)
        std::ranges::copy(Stellen(kreis, {gesamt, 0, Schema::Detailed | Schema::WithoutRange},
                                  Grenze(kreis, einstellungen)),
                          std::back_inserter(stellen));
    return stellen;
}

Trendreihen hostitems::ReadTrendreihen(TKostKreis& kreis, const QZXMLItem& wunsch) {
    // Changes a copy, as the caller's item has to keep its own "auswahl".
    const std::unique_ptr<QZXMLItem> reihen = wunsch.Clone();
    reihen->InsertFront("auswahl", "1"); // rows by themselves, whatever else the item selects
    Ref<TKostAuswertung> auswertung;
    (void)TKostAuswertungen(kreis).GetAndConfigFromXML(auswertung, reihen.get(), KpiTrends);
    auto schema = Ref<Schema>::Hold(auswertung ? auswertung->Zeilen() : nullptr);
    PtString stelle = wunsch.Get("kstvon");
    // Without rows from the item, the schema that the unit's settings name is used. Their cost
    // centre counts only in this case, and only if the item names none; otherwise EineStelle takes
    // the first there is.
    if (!schema) {
        auto einstellungen = Einstellungen(kreis, KpiTrends);
        (void)TKostLayoutSchemen(kreis, Schema::Zeilen)
            .Get(static_cast<std::uint32_t>(einstellungen["_koASchema"].ToInt()), schema.Out());
        if (stelle.IsEmpty()) stelle = einstellungen[EinstellungTrendstelle];
    }
    const std::vector<std::uint32_t> stellen = EineStelle(kreis, stelle);
    // Guards front() below. The empty result makes the export that BeginneTrends returns end at
    // its first request.
    if (!schema || stellen.empty()) return {};
    (void)schema->Initialize(0, PtDate(0), PtDate(0));
    Trendreihen trends{schema->GetNummer(), stellen.front(), {}};
    // Keeps the order of the schema, and zeros too, which BeginneTrends answers without a chart.
    for (const Schema::sListInfo& zeile : schema->GetListIncl()) trends.zeilen.push_back(zeile.nummer);
    return trends;
}

} // namespace zerna
