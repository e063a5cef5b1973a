// The month that forecasts and the deviation analysis go by.
#include "installation.h"
#include "report.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"

namespace {

void SetMonth(const Arguments& arguments) {
    const PtDate month = Arguments::ToDate(arguments[0]).Monat();
    // Refused before the installation is opened.
    if (month.m_bMonat > 12) throw UsageError{"actual values count up to a month from 1 to 12"};
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), "forecasts of all cost centres go by this month");
    // The status of the next call is dropped; whether there is a first fiscal year is read from
    // begin, which stays empty without one.
    PtDate begin(0);
    (void)project.GetBeginDateFirstWJ(begin);
    // The difference counts months. With a first year from 01.2025, 12.2024 gives 1 and is
    // accepted although no fiscal year holds it; 11.2024 gives 2 and has to pass FindYear.
    const bool nothingYet = !begin.IsEmpty() && TMonatJahr(begin) - TMonatJahr(month) == 1;
    // Called only for its failure where no fiscal year has the month.
    if (!nothingYet) (void)FindYear(*project.GetKostKreis(0), month);
    // Stored as the last day of the month, 30.06.2025 for 06.2025.
    Require(project.SetPrognoseDatum(Prognosemodus::Datum, TMonatJahr::LetzterTag(month)),
            "the month can't be stored");
    Tell("Actual values count up to " + StrmFmt(month, 5).Text() + ".");
}

} // namespace

const Command forecastCommand{"forecast",
                              "MONTH",
                              "sets the month up to which actual values count in forecasts",
                              {{"client", "NUMBER", "needed where the folder holds several"}},
                              "  zerna-host forecast 06.2025\n"
                              "\n"
                              "Of a company that only begins it is the month before its first fiscal year.\n",
                              SetMonth};
