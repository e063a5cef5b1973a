// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{{"roi", AnalyseROI}, {"seasonal", AnalyseSeason}};

void Analyse(const Arguments& arguments) {
    const auto analysis =
        std::ranges::find_if(analyses, [&](const Analysis& each) { return arguments[0] == each.name; });
    if (analysis == analyses.end()) throw UsageError{"there is no analysis \"" + arguments[0] + "\""};
    Installation installation(arguments);
    analysis->run(installation);
}

} // namespace

const Command analysisCommand{
    "analysis",
    "roi|seasonal",
    "shows what the return on investment comes from, or the seasonal curve of a row",
    WithUnit(
        {{"date", "MONTH", "the month that it is about, \"06.2025\"; see below for those without"},
         {"values", "NAME", "roi: what stands beside the plan, see below; \"lfd. Jahr\" without"},
         {"row", "NUMBER", "seasonal: whose curve it is; takes its actual values as they are now"},
         {"weights", "NUMBERS", "seasonal: of the series, the newest first: \"3;2;1\"; 0 leaves one out"},
         {"months", "VALUES", "seasonal: corrects the newest series, \"Dezember=100;Juli=80\""},
         {"series", "NUMBER", "seasonal: ... or this one"},
         {"curve", "PERCENT",
          "seasonal: sets it by hand, \"H1=45\", \"Q1=20;Q2=25\", \"Juli=9\"; or \"computed\""}}),
    "  zerna-host analysis roi\n"
    "  zerna-host analysis roi --values Planfortschreibung\n"
    "  zerna-host analysis seasonal --row 4000 --date 01.2026\n"
    "  zerna-host analysis seasonal --curve \"H1=60\" --date 01.2026\n"
    "\n"
    "roi is about the month of forecasts. Beside the plan stands what the year has come to, \"lfd. Jahr\",\n"
    "or the same with its sales brought to twelve months, \"Jahr (hochgerechnet)\", or a forecast of the\n"
    "whole year: \"Planfortschreibung\", \"negative Prognose\", \"positive Prognose\" or \"Trend\".\n"
    "\n"
    "seasonal is about the fiscal year of a month, of the last one with actual values without --date. It\n"
    "tells which part of a year's amount each month has, by up to three series of twelve months before the\n"
    "year, as far as they are over (\"zerna-host forecast\" says so). By hand it has to make 100: what one\n"
    "month gets is taken from others, and a half-year leaves the rest to the other one.\n",
    Analyse,
    Access::Read};
