// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{{"roi", AnalyseROI, {"date", "values", "client"}},
                                     {"scorecard", AnalyseScorecard, {"lines", "client"}}};

void Analyse(const Arguments& arguments) {
    const auto analysis =
        std::ranges::find_if(analyses, [&](const Analysis& each) { return arguments[0] == each.name; });
    if (analysis == analyses.end()) throw UsageError{"there is no analysis \"" + arguments[0] + "\""};
    for (const Option& option : analysisCommand.options)
        if (arguments.Has(option.name) && std::ranges::count(analysis->options, PtString(option.name)) == 0)
            throw UsageError{arguments[0] + " takes no --" + option.name};
    Installation installation(arguments);
    analysis->run(installation);
}

} // namespace

const Command analysisCommand{
    "analysis",
    "roi|scorecard",
    "shows what a client's return on investment comes from, or his scorecard",
    {{"date", "MONTH", "roi: the month that it is about, \"06.2025\"; that of forecasts without"},
     {"values", "NAME", "roi: what stands beside the plan, see below; \"lfd. Jahr\" without"},
     {"lines", "FILE", "scorecard: what it shows and how that is judged; FILES.md has an example"},
     {"client", "NUMBER", "needed where the folder holds several"}},
    "  zerna-host analysis roi\n"
    "  zerna-host analysis roi --values Planfortschreibung\n"
    "  zerna-host analysis scorecard --lines scorecard.csv\n"
    "\n"
    "Beside the plan stands what the year has come to, \"lfd. Jahr\", or the same with its sales brought to\n"
    "twelve months, \"Jahr (hochgerechnet)\", or a forecast of the whole year: \"Planfortschreibung\",\n"
    "\"negative Prognose\", \"positive Prognose\" or \"Trend\".\n"
    "\n"
    "A scorecard compares the month of forecasts and the one before with the plan or the year before. \"!\"\n"
    "marks a figure beyond its first limit, \"!!\" beyond the second; the status goes from 9, the best, to "
    "1.\n",
    Analyse,
    Access::Read};
