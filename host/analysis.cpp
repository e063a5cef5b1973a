// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{{"roi", AnalyseROI}};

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
    "roi",
    "shows what a client's return on investment comes from",
    {{"date", "MONTH", "the month that it is about, \"06.2025\"; that of forecasts without"},
     {"values", "NAME", "what stands beside the plan, see below; \"lfd. Jahr\" without"},
     {"client", "NUMBER", "needed where the folder holds several"}},
    "  zerna-host analysis roi\n"
    "  zerna-host analysis roi --values Planfortschreibung\n"
    "\n"
    "Beside the plan stands what the year has come to, \"lfd. Jahr\", or the same with its sales brought to\n"
    "twelve months, \"Jahr (hochgerechnet)\", or a forecast of the whole year: \"Planfortschreibung\",\n"
    "\"negative Prognose\", \"positive Prognose\" or \"Trend\".\n",
    Analyse,
    Access::Read};
