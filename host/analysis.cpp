// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{};

void Analyse(const Arguments& arguments) {
    const auto analysis =
        std::ranges::find_if(analyses, [&](const Analysis& each) { return arguments[0] == each.name; });
    if (analysis == analyses.end()) throw UsageError{"there is no analysis \"" + arguments[0] + "\""};
    Installation installation(arguments);
    analysis->run(installation);
}

} // namespace

const Command analysisCommand{
    "analysis", "", "shows an analysis, and sets what it needs", WithUnit({}), "", Analyse, Access::Read};
