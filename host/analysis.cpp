// Analyses that are no reports, each as a text.
#include "analysis.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{{"break-even", AnalyseBreakEven}};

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
    "break-even",
    "shows an analysis, and sets what it needs",
    WithUnit({{"date", "MONTH", "the month that it is about, \"06.2025\"; that of forecasts without"},
              {"values", "NAME", "\"Ist\" (without), or one of those below"},
              {"alternative", "NUMBER", "the plan alternative in place of the plan"},
              {"cost-centre", "NUMBERS", "break-even: \"300\", or several side by side, \"300;310\""},
              {"what-if", "FIGURES", "break-even: \"Umsatz=120000;Fixe Kosten=90000\""},
              {"rows", "NUMBERS",
               "break-even: sets the rows of quantity, revenue, variable and fixed costs, 0 for none"}}),
    "  zerna-host analysis break-even --rows \"3900;4990;8050;8060\"\n"
    "  zerna-host analysis break-even --cost-centre 900 --values Planfortschreibung\n"
    "  zerna-host analysis break-even --cost-centre 900 --what-if \"Preis/Stück=250\"\n"
    "\n"
    "\"Ist\" and \"Plan\" go up to the month, \"Jahresplan\", \"Planfortschreibung\", \"negative "
    "Prognose\",\n"
    "\"positive Prognose\" and \"linearer Trend\" are about the whole year.\n"
    "\n"
    "From which revenue on does it pay? --what-if changes figures by the names that they have in the table,\n"
    "one after another. Variable costs follow revenue and quantity. A figure that results from others, such\n"
    "as \"Gewinn\", can be changed where one of them is 0 and gives way.\n",
    Analyse,
    Access::Read};
