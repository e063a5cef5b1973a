// Kinds of reports: the code that each carries, the names under which documents ask for it, and what is known
// of a kind without making a report. What a report does differently stands in its class.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"

#include <optional>

inline namespace zerna {

enum Berichtsart : std::int32_t {
    Unbekannt = 0,
    Kostenstellenliste = 1,
    Kostenartenliste = 2,
    Bereichsvergleich = 3,
    Kostenartenuebersicht = 4,
    Kostenstellenuebersicht = 5,
    Abweichungsanalyse = 6,
    Prognosebericht = 7,
    Liquiditaetsvorschau = 8,
    BreakEven = 9,
    Scorecard = 10,
    ReturnOnInvestment = 11,
    Planungsdokument = 12,
    Saisonkurve = 13,
    AdHocAuswertung = 14,
    KostenstellenuebersichtMitKonten = 15,
    Istwertedokument = 16,
    SchnellerfassungKStIst = 17,
    Zielerreichung = 18,
    RollierenderForecast = 19,
    Prognosevergleich = 20,
    Portfolio = 21,
    AbcPortfolio = 22,
    Prognosemix = 23,
    KpiTrends = 24,
    KeyBusinessDrivers = 25,
    Bereichsplanung = 26,
    Rueckblick = 27,
    SaisonkurveFuerPlanung = 28,
    SchnellerfassungKoAIst = 29,
    SchnellerfassungKStPlan = 32,
    SchnellerfassungKoAPlan = 33,
    SchnellerfassungKStStatistik = 35,
    SchnellerfassungKoAStatistik = 36,
    KostenstellenuebersichtKategorien = 37,
    KostenartenlisteKategorien = 38,
    KostenartenuebersichtKategorien = 39,
};

// How charts draw the lines of a report.
struct Grafikart {
    bool serieJeZeile = false; // instead of one for each column
    bool blockweise = false;   // only what was read since the chart before
    bool mitNummer = false;
    bool ganzerName = false;
    bool alsKuchen = false;  // ... of one column, with a slice for each line, where the chart is one
    bool mitLuecken = false; // where a cell shows nothing
};

struct Berichtsmerkmale {
    // Which definition a report begins with: the first that is offered for it, the first of all, or none,
    // because it needs none.
    enum Vorlage : std::uint8_t { ErsteDefinition, FuerListe, FuerUebersicht, OhneDefinition };
    // Where the total of built-in cost-centre schemes stands.
    enum Gesamtzeile : std::uint8_t { Oben, Unten, OhneGesamt };

    const char* name = "";
    Vorlage vorlage = ErsteDefinition;
    Gesamtzeile gesamt = Oben;
    std::int32_t zeilenarten = -1;  // that it shows, as bits: 1 << TKostZeile::Type
    std::int32_t wertspalten = 254; // at most
    bool einstellungen = true;      // the unit keeps some under the code of the report
    bool uebersicht = false;        // text files of it have the second title
    bool notizen = true;            // ... and the comments of users
    bool grenzwert = false;         // charts leave out cost centres by a limit, too
    bool kopfJeStelle = false;      // its headings are cost centres, those of others are rows
    bool eineReihe = false;         // it is about one row, at any cost centres
    bool tausender = false;         // its columns have room for thousands separators in documents, too
    bool ganzeJahre = false;        // documents show it with the months of whole fiscal years
    bool marken = false;            // documents have a column of marks before its own
    bool zurPrognose = false;       // it is about the forecast date, whichever date it is asked for
    bool zumJahr = false;           // it is about the fiscal year of its date
    bool gruppentitel = false;      // its second title is that of a group, and none of a whole workbook
    bool stelleImNamen = false;     // workbooks from the template are also named after its cost centre
    bool zeileImNamen = false;      // ... and after its row
    const char* vorsilbe = "";      // ... which lose this where they begin with it
    bool alsListe = false;          // documents show the cost-centre list in its place
    bool direkt = false;            // documents may ask for it without describing it
    bool browser = false;           // it has a chart there
    bool breitesBild = false;       // pictures of its chart have room for a whole year
    bool einChart = false;          // which is set up once, whichever definition it shows
    // The host keeps the width of a column of its own with the report, at first this one.
    std::optional<std::int32_t> hostspalte = {};
    std::optional<Grafikart> grafik = {};
};
ZERNA_API const Berichtsmerkmale& MerkmaleOf(std::int32_t art);

// The German name; empty for codes without.
ZERNA_API PtString ControlReportName(std::int32_t art);
// The code of a name that a document or its data item uses, or of a report's own name; 0 for others.
ZERNA_API std::int32_t ControlReportConst(const PtString& name);

} // namespace zerna
