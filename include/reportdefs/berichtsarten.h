// Kinds of reports: the code that each carries, and the names under which documents ask for it.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"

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
    AbcPortfolio = 22,
    Prognosemix = 23,
    KpiTrends = 24,
    KeyBusinessDrivers = 25,
    Rueckblick = 27,
    SchnellerfassungKoAIst = 29,
    SchnellerfassungKStPlan = 32,
    SchnellerfassungKoAPlan = 33,
    SchnellerfassungKStStatistik = 35,
    SchnellerfassungKoAStatistik = 36,
    KostenstellenuebersichtKategorien = 37,
    KostenartenlisteKategorien = 38,
    KostenartenuebersichtKategorien = 39,
};

// The German name; empty for codes without.
ZERNA_API PtString ControlReportName(std::int32_t art);
// The code of a name that a document or its data item uses, or of a report's own name; 0 for others.
ZERNA_API std::int32_t ControlReportConst(const PtString& name);
