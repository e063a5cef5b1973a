// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{{"seasonal", AnalyseSeason}};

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
    "seasonal",
    "shows an analysis, and sets what it needs",
    WithUnit(
        {{"date", "MONTH", "of the fiscal year that the curve is for, \"01.2026\""},
         {"row", "NUMBER", "whose curve it is; takes the row's actual values as they are now"},
         {"weights", "NUMBERS", "of the series, the newest first: \"3;2;1\"; 0 leaves one out"},
         {"months", "VALUES", "corrects months of the newest series: \"Dezember=100;Juli=80\""},
         {"series", "NUMBER", "... of this one"},
         {"curve", "PERCENT", "sets the curve by hand: \"Dezember=12;Q1=20;H1=45\"; or \"computed\" again"}}),
    "  zerna-host analysis seasonal --row 4000 --date 01.2026\n"
    "  zerna-host analysis seasonal --curve \"H1=60\" --date 01.2026\n"
    "\n"
    "Which part of a year's amount each month has, by up to three series of twelve months. The newest one\n"
    "ends before the fiscal year, or with the last month that is over (\"zerna-host forecast\" sets it). "
    "The\n"
    "curve is kept with the fiscal year, for report files that show it. By hand it has to make 100: what "
    "one\n"
    "month gets is taken from others, and a half-year leaves the rest to the other one.\n",
    Analyse,
    Access::Read};
