/*
 * Keeps one table of what sets the kinds of report apart, and translates between their codes and
 * names. The table is built on the first call of MerkmaleOf, which other code asks instead of
 * testing for single codes; codes outside the table share one fallback entry. Names are resolved
 * in two passes: first by the ordered rules, which know the texts used in documents and data
 * items, then by the names in the table.
 */
#include "reportdefs/berichtsarten.h"

#include "project/kostkreis.h"
#include "rows/kostzeile.h"

#include <algorithm>
#include <array>
#include <initializer_list>

inline namespace zerna {

namespace {

using Merkmale = Berichtsmerkmale;

// The array ends with this code, so it has to be the highest. An entry for a higher one would be
// written past the end, and MerkmaleOf would answer with the fallback.
constexpr std::int32_t Anzahl = KostenartenuebersichtKategorien + 1;

// Each entry states only what differs from the defaults of Berichtsmerkmale. Order matters where
// an entry is copied from another: the copy takes what is set at that point, so the source has to
// be complete by then.
std::array<Merkmale, Anzahl> AlleMerkmale() {
    constexpr std::int32_t vieleSpalten = 16382;
    // The kinds of row are numbers, and each stands for the bit at that position. This mask has
    // all bits but the one for text rows.
    constexpr std::int32_t ohneText = ~(1 << TKostZeile::Text);
    // Shifts bind more tightly than the bitwise or, so this needs no brackets: it is a mask of
    // exactly two kinds of row.
    constexpr std::int32_t mitWerten =
        1 << TKostZeile::Kostenart | 1 << TKostZeile::Ergebnis; // that users enter or compute
    std::array<Merkmale, Anzahl> alle;
    alle[Unbekannt] = {.name = "Unbekannt", .alsListe = true};
    // With FuerListe, GetDefault prefers a definition for which IsKStListeRelevant holds.
    alle[Kostenstellenliste] = {.name = "Kostenstellenliste",
                                .vorlage = Merkmale::FuerListe,
                                .kopfJeStelle = true,
                                .gruppentitel = true,
                                .stelleImNamen = true,
                                .vorsilbe = "KStLst",
                                .browser = true,
                                .grafik = Grafikart{.blockweise = true, .alsKuchen = true}};
    // Text rows are masked out by `zeilenarten`. The variant by categories further down starts
    // from a copy of this entry, so a change here reaches both.
    alle[Kostenartenliste] = {.name = "Kostenartenliste",
                              .gesamt = Merkmale::Unten,
                              .zeilenarten = ohneText,
                              .tausender = true,
                              .gruppentitel = true,
                              .zeileImNamen = true,
                              .direkt = true,
                              .browser = true,
                              .grafik = Grafikart{.blockweise = true, .mitNummer = true}};
    alle[Bereichsvergleich] = {
        .name = "Bereichsvergleich", .notizen = false, .gruppentitel = true, .alsListe = true};
    // `grenzwert` lets GetAndConfigFromXML take over a limit from a request even when it is for a
    // chart.
    alle[Kostenartenuebersicht] = {.name = "Kostenartenübersicht",
                                   .gesamt = Merkmale::Unten,
                                   .uebersicht = true,
                                   .notizen = false,
                                   .grenzwert = true,
                                   .tausender = true,
                                   .browser = true,
                                   .breitesBild = true,
                                   .grafik = Grafikart{.mitNummer = true}};
    // With FuerUebersicht, GetDefault prefers a definition for which IsBABListeRelevant holds.
    // `wertspalten` is what GetMaxColsAW answers for this kind of report.
    alle[Kostenstellenuebersicht] = {.name = "Kostenstellenübersicht",
                                     .vorlage = Merkmale::FuerUebersicht,
                                     .wertspalten = vieleSpalten,
                                     .einstellungen = false,
                                     .uebersicht = true,
                                     .notizen = false,
                                     .grenzwert = true,
                                     .kopfJeStelle = true,
                                     .browser = true,
                                     .breitesBild = true,
                                     .grafik = Grafikart{.serieJeZeile = true}};
    alle[Abweichungsanalyse] = {.name = "Abweichungsanalyse",
                                .uebersicht = true,
                                .notizen = false,
                                .kopfJeStelle = true,
                                .marken = true,
                                .zurPrognose = true,
                                .stelleImNamen = true,
                                .browser = true,
                                .breitesBild = true,
                                .einChart = true,
                                .hostspalte = 0,
                                .grafik = Grafikart{.serieJeZeile = true, .ganzerName = true}};
    // Shared by the forecast and the rolling forecast. Each entry gets its own copy, so changing
    // one later would not affect the other.
    const Grafikart mitLuecken{
        .serieJeZeile = true, .blockweise = true, .ganzerName = true, .mitLuecken = true};
    // OhneDefinition makes GetDefault fail at once for this kind of report, even if the unit has
    // definitions.
    alle[Prognosebericht] = {.name = "Prognose",
                             .vorlage = Merkmale::OhneDefinition,
                             .notizen = false,
                             .kopfJeStelle = true,
                             .eineReihe = true,
                             .zurPrognose = true,
                             .gruppentitel = true,
                             .stelleImNamen = true,
                             .zeileImNamen = true,
                             .browser = true,
                             .breitesBild = true,
                             .einChart = true,
                             .hostspalte = 0,
                             .grafik = mitLuecken};
    alle[Liquiditaetsvorschau] = {.name = "Liquiditätsvorschau",
                                  .vorlage = Merkmale::OhneDefinition,
                                  .uebersicht = true,
                                  .notizen = false,
                                  .zurPrognose = true,
                                  .direkt = true,
                                  .browser = true,
                                  .breitesBild = true,
                                  .hostspalte = 0};
    // An entry like this one only gives the code its name, so that both directions of the
    // translation know it; the rest stays at the defaults.
    alle[BreakEven] = {.name = "Break-Even-Analyse"};
    alle[Scorecard] = {.name = "Balanced Scorecard (BSC)"};
    alle[ReturnOnInvestment] = {.name = "Return on investment"};
    alle[Planungsdokument] = {.name = "Planung",
                              .vorlage = Merkmale::FuerListe,
                              .kopfJeStelle = true,
                              .ganzeJahre = true,
                              .gruppentitel = true,
                              .breitesBild = true,
                              .grafik = Grafikart{.serieJeZeile = true, .ganzerName = true}};
    alle[Saisonkurve] = {.name = "Saisonkurve"};
    // Has no default definition, so a request has to bring its own schemes or a number, or else it
    // ends without a definition.
    alle[AdHocAuswertung] = {.name = "Ad-Hoc-Auswertung",
                             .vorlage = Merkmale::OhneDefinition,
                             .uebersicht = true,
                             .kopfJeStelle = true,
                             .tausender = true,
                             .browser = true,
                             .grafik = Grafikart{.serieJeZeile = true, .ganzerName = true}};
    alle[KostenstellenuebersichtMitKonten] = {.name = "Kostenstellenübersicht mit Konten/LA",
                                              .vorlage = Merkmale::OhneDefinition,
                                              .wertspalten = vieleSpalten,
                                              .uebersicht = true,
                                              .kopfJeStelle = true,
                                              .tausender = true,
                                              .browser = true,
                                              .grafik = Grafikart{.serieJeZeile = true}};
    // Copied after the planning entry is complete, and only the name differs. What is changed for
    // planning holds for the actual values as well, unless it is set back here.
    alle[Istwertedokument] = alle[Planungsdokument];
    alle[Istwertedokument].name = "Istwerte";
    // The six forms for quick entry differ only in name and in whether each cost centre has a head
    // of its own. They have neither a definition nor a total.
    const auto erfassung = [&](Berichtsart art, const char* name, bool jeStelle) {
        constexpr std::int32_t breiteDerErfassung = 69;
        alle[art] = {.name = name,
                     .vorlage = Merkmale::OhneDefinition,
                     .gesamt = Merkmale::OhneGesamt,
                     .kopfJeStelle = jeStelle,
                     .zumJahr = true,
                     .hostspalte = breiteDerErfassung};
    };
    erfassung(SchnellerfassungKStIst, "Ist-Schnellerfassung KSt", true);
    erfassung(SchnellerfassungKoAIst, "Ist-Schnellerfassung KoA", false);
    erfassung(SchnellerfassungKStPlan, "Plan-Schnellerfassung KSt", true);
    erfassung(SchnellerfassungKoAPlan, "Plan-Schnellerfassung KoA", false);
    erfassung(SchnellerfassungKStStatistik, "Statistikwerte-Schnellerfassung KSt", true);
    erfassung(SchnellerfassungKoAStatistik, "Statistikwerte-Schnellerfassung KoA", false);
    // Only the two kinds of row in `mitWerten` are admitted, so texts and other kinds of row are
    // left out by this mask.
    alle[Zielerreichung] = {.name = "Zielerreichung",
                            .gesamt = Merkmale::Unten,
                            .zeilenarten = mitWerten,
                            .uebersicht = true,
                            .marken = true,
                            .zurPrognose = true,
                            .zeileImNamen = true,
                            .browser = true,
                            .einChart = true,
                            .grafik = Grafikart{.mitNummer = true}};
    alle[RollierenderForecast] = {.name = "Rolling Forecast",
                                  .vorlage = Merkmale::OhneDefinition,
                                  .kopfJeStelle = true,
                                  .eineReihe = true,
                                  .zurPrognose = true,
                                  .gruppentitel = true,
                                  .browser = true,
                                  .einChart = true,
                                  .hostspalte = 0,
                                  .grafik = mitLuecken};
    alle[Prognosevergleich] = {.name = "Prognosevergleich",
                               .kopfJeStelle = true,
                               .gruppentitel = true,
                               .stelleImNamen = true,
                               .browser = true,
                               .einChart = true,
                               .grafik = Grafikart{.blockweise = true, .ganzerName = true}};
    alle[Portfolio] = {.name = "Portfolio-Analyse"};
    alle[AbcPortfolio] = {.name = "ABC-Portfolio-Analyse"};
    // Begins as a copy of the comparison above, which has to be filled before.
    alle[Prognosemix] = alle[Prognosevergleich];
    alle[Prognosemix].name = "Prognosemix";
    alle[Prognosemix].marken = true;
    // `grafik` is optional and may be accessed like this only because the copied entry has one.
    // The change stays in the copy, so the comparison keeps its blocks.
    alle[Prognosemix].grafik->blockweise = false;
    alle[KpiTrends] = {.name = "KPI-Trends"};
    alle[KeyBusinessDrivers] = {.name = "Key-Business-Drivers"};
    alle[Bereichsplanung] = {.name = "Planung für Bereich"};
    alle[Rueckblick] = {.name = "Rollierender Rückblick"};
    // The unit keeps settings of its own under these two codes.
    constexpr std::int32_t kategorien = 34;
    // Bears the same name as Saisonkurve. Looking that name up gives Saisonkurve, because a rule
    // catches it before the table is searched.
    alle[SaisonkurveFuerPlanung] = {.name = "Saisonkurve", .einstellungen = false};
    // This code has no enumerator and no name is set for it; the entry exists only to switch off
    // `einstellungen`.
    alle[kategorien] = {.einstellungen = false};
    // By categories they are the same reports, but documents have none of them.
    const auto nachKategorien = [&](Berichtsart art, Berichtsart wie, const char* name) {
        // Takes over the whole entry first and then overrides some of it. Kostenartenliste, for
        // example, has `direkt` and `zeileImNamen` set, and its variant has neither. The three
        // calls below have to stay behind the entries they copy.
        alle[art] = alle[wie];
        alle[art].name = name;
        alle[art].alsListe = true;
        alle[art].direkt = false;
        alle[art].zeileImNamen = false;
    };
    nachKategorien(KostenstellenuebersichtKategorien, Kostenstellenuebersicht, "Kategorien KSt-Übersicht");
    nachKategorien(KostenartenlisteKategorien, Kostenartenliste, "Kategorien KoA-Info");
    nachKategorien(KostenartenuebersichtKategorien, Kostenartenuebersicht, "Kategorien KoA-Übersicht");
    return alle;
}

// The first that fits counts.
struct Regel {
    // A rule fits if the name equals one of `namen` or contains `imNamen`. The list may be empty,
    // and `imNamen` may be null where no data item is known.
    std::int32_t art;
    std::initializer_list<const char*> namen;
    const char* imNamen; // of a data item, with other text around it
};
// The order is part of the meaning. "DWPrognosevergleich" also contains "DWPrognose", so the
// longer text needs its rule before the one for Prognosebericht. A new rule has to stand before
// those whose `imNamen` is part of its own. The same code may occur more than once, as
// Prognosevergleich does.
const Regel regeln[] = {
    {Kostenstellenliste, {"KStInfo", "Kostenstelleninfo", "Kostenträgerinfo"}, "DWKStInfo"},
    {Kostenstellenuebersicht, {"KStUebersicht", "KSt-Übersicht", "KTr-Übersicht"}, "DWKStUebersicht"},
    {Prognosevergleich, {}, "DWPrognosevergleich"}, // which the next one's text begins
    {Prognosebericht, {"Prognose"}, "DWPrognose"},
    {Liquiditaetsvorschau, {"Liquiditätsvorschau"}, "DWLiquiditätsvorschau"},
    {Istwertedokument, {"Istwerte"}, "DWIstwerte"},
    {Abweichungsanalyse, {"Analyse"}, "DWAnalyse"},
    {Planungsdokument, {"Planung"}, "DWPlanung"},
    {ReturnOnInvestment, {"ROI"}, "DWROI"},
    {Scorecard, {"BSC"}, "DWKuvestra"},
    {BreakEven, {"BreakEven"}, "DWBreakEven"},
    {Saisonkurve, {"Saisonkurve"}, "DWSaisonkurve"},
    {Kostenartenliste, {"Kostenartenliste"}, "DWKostenartenInfo"},
    {Kostenartenuebersicht, {"Kostenartenuebersicht"}, "DWKostenartenUebersicht"},
    {Zielerreichung, {"KoAPrognose"}, "DWKoAPrognose"},
    {KpiTrends, {"KPITrends"}, "DWKPITrends"},
    {Prognosevergleich, {"Prognosevergleich"}, "DWPrognosevergleich"},
    {KeyBusinessDrivers, {"KeyBusinessDrivers"}, "DWKeyBusinessDrivers"},
    {AbcPortfolio, {"ABCPortfolio"}, nullptr},
    {RollierenderForecast, {"Forecast"}, "DWRollingForecast"},
    {Rueckblick, {"Review"}, "DWReview"},
    {Prognosemix, {"FlexPrognose", "Flexible Prognose"}, "DWFlexPrognose"},
};

} // namespace

// Never fails: a negative code or one beyond the table gets the fallback, which has no settings.
// The references point to static objects, so callers may keep them. The range is tested before the
// cast, since a negative code would otherwise turn into a huge index.
const Berichtsmerkmale& MerkmaleOf(std::int32_t art) {
    static const std::array<Merkmale, Anzahl> alle = AlleMerkmale();
    static const Merkmale andere{.einstellungen = false};
    return art >= 0 && art < Anzahl ? alle[static_cast<std::size_t>(art)] : andere;
}

// Codes outside the table don't fail but get the default name of the fallback entry.
PtString ControlReportName(std::int32_t art) {
    return MerkmaleOf(art).name;
}

// Accepts several spellings: "KPITrends" fits a rule, while "KPI-Trends" is found only as a name
// in the table. A longer text such as "x DWPlanung y" gives Planungsdokument, because `imNamen`
// may stand anywhere in it.
std::int32_t ControlReportConst(const PtString& name) {
    const auto passt = [&](const Regel& regel) {
        return std::ranges::any_of(regel.namen, [&](const char* text) { return name == text; }) ||
               (regel.imNamen && name.Contains(regel.imNamen));
    };
    if (const auto regel = std::ranges::find_if(regeln, passt); regel != std::end(regeln)) return regel->art;
    // Reached only if no rule fits. An empty name is kept from matching an entry without a name
    // and so ends as Unbekannt. If two entries have the same name, the lower code wins.
    for (std::int32_t art = 0; art < Anzahl; ++art)
        if (!name.IsEmpty() && name == ControlReportName(art)) return art;
    return Unbekannt;
}

// A code too large for the signed type becomes negative in the cast, so it gets the column limit
// of the fallback entry, like other unknown codes.
std::int32_t TKostKreis::GetMaxColsAW(std::uint32_t berichtsart) {
    return MerkmaleOf(static_cast<std::int32_t>(berichtsart)).wertspalten;
}

} // namespace zerna
