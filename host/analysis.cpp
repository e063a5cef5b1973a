// Analyses that are no reports, each as a text.
#include "analysis.h"

#include "utilbox/strmfmt.h"

#include <algorithm>
#include <vector>

namespace {

// What is told of them stands in the command below.
const std::vector<Analysis> analyses{
    {"roi", AnalyseROI, {"date", "values"}},
    {"break-even",
     AnalyseBreakEven,
     {"date", "values", "alternative", "cost-centre", "what-if", "rows", "unit"}},
    {"seasonal", AnalyseSeason, {"date", "row", "weights", "months", "series", "curve", "unit"}},
    {"scorecard", AnalyseScorecard, {"lines"}},
};

// Finds the analysis by its name, refuses options it doesn't know, and only then opens the
// installation and runs it. A mistyped command thus ends before any data is touched.
void Analyse(const Arguments& arguments) {
    // The name has to match in full; a shortened one such as "season" is not found.
    const auto analysis =
        std::ranges::find_if(analyses, [&](const Analysis& each) { return arguments[0] == each.name; });
    // Has to come before the options are checked, since that loop reads the list of the analysis
    // found.
    if (analysis == analyses.end()) throw UsageError{"there is no analysis \"" + arguments[0] + "\""};
    // Goes through the options of the whole command, because all analyses share them. For example,
    // "roi" with --date passes, as "date" is in its list, while "roi" with --rows is refused.
    // --client belongs to every analysis and is left out of the lists.
    for (const Option& option : analysisCommand.options)
        if (arguments.Has(option.name) && option.name != PtString("client") &&
            std::ranges::find(analysis->options, option.name) == analysis->options.end())
            throw UsageError{PtString("--") + option.name + " doesn't go with " + analysis->name};
    Installation installation(arguments);
    // The analysis gets the installation alone and reads its arguments from there.
    analysis->run(installation);
}

} // namespace

// Both ends are shown even if they are the same month; the order is that of the parameters,
// without a check.
PtString MonthsText(const PtDate& from, const PtDate& to) {
    return StrmFmt(from, 5).Text() + "-" + StrmFmt(to, 5).Text();
}

// The command asks for read access only, since most calls just show something. An analysis that
// stores settings has to check the right to write itself, as the break-even one does for --rows.
// An option added here is refused by Analyse until it also stands in the list of at least one
// analysis, under exactly the same name. A new analysis needs its entry in that table and its name
// in the pattern below, and what it sets or shows is explained in the text at the end.
const Command analysisCommand{
    "analysis",
    "roi|break-even|seasonal|scorecard",
    "shows an analysis, and sets what it needs",
    WithUnit(
        {{"date", "MONTH", "the month that it is about, \"06.2025\"; that of forecasts without"},
         {"values", "NAME", "which ones it shows, see below"},
         {"cost-centre", "NUMBERS", "break-even: \"300\", or several side by side, \"300;310\""},
         {"alternative", "NUMBER", "break-even: the plan alternative in place of the plan"},
         {"what-if", "FIGURES", "break-even: what would be with these, \"Umsatz=120000;Fixe Kosten=90000\""},
         {"rows", "NUMBERS",
          "break-even: sets the rows of quantity, revenue, variable and fixed costs, 0 for none"},
         {"row", "NUMBER",
          "seasonal: sets whose curve it is; takes its actual values as they are now; 0 lets the row go"},
         {"weights", "NUMBERS", "seasonal: sets those of the series, the newest first; 0 leaves one out"},
         {"months", "VALUES", "seasonal: corrects the newest series, \"Dezember=100;Juli=80\""},
         {"series", "NUMBER", "seasonal: ... or this one"},
         {"curve", "PERCENT",
          "seasonal: sets it by hand, \"H1=45\", \"Q1=20;Q2=25;Q3=25;Q4=30\"; or \"computed\""},
         {"lines", "FILE", "scorecard: sets what it shows and how that is judged; FILES.md has an example"}}),
    "  zerna-host analysis roi --values Planfortschreibung\n"
    "  zerna-host analysis break-even --rows \"3900;4990;8050;8060\"\n"
    "  zerna-host analysis break-even --cost-centre 900 --what-if \"Preis/Stück=250\"\n"
    "  zerna-host analysis seasonal --row 4990 --date 01.2025\n"
    "  zerna-host analysis seasonal --curve \"H1=60\" --date 01.2025\n"
    "  zerna-host analysis scorecard --lines scorecard.csv\n"
    "\n"
    "roi: what the return on investment comes from. Beside the plan stand, with --values, what the year\n"
    "has come to (\"lfd. Jahr\"), the same with the return that twelve such months would bring (\"Jahr\n"
    "(hochgerechnet)\"), or a forecast of the whole year (\"Planfortschreibung\", \"negative\n"
    "Prognose\", \"positive Prognose\", \"Trend\").\n"
    "\n"
    "break-even: from which revenue on it pays. --values are \"Ist\" or \"Plan\" up to the month, or\n"
    "those of the whole year: \"Jahresplan\", \"Planfortschreibung\", \"negative Prognose\", where less is\n"
    "sold, too, \"positive Prognose\", \"linearer Trend\". --what-if takes names of the table, one after\n"
    "another. Variable costs follow revenue and quantity. What results from other figures, as \"Gewinn\"\n"
    "does, needs one that gives way and is set to 0 before: \"Menge=0;Gewinn=200000\" tells what has to be\n"
    "sold for this profit, \"Fixe Kosten=0;Gewinn=200000\" what may be spent.\n"
    "\n"
    "seasonal: which part of a year's amount each month has, by up to three series of twelve months\n"
    "before the fiscal year, as far as they are over (\"zerna-host forecast\" says so). --date is any month\n"
    "of the year. By hand it has to make 100: a half-year leaves the rest to the other one, and what\n"
    "a month gets has to come from others, as in \"Juli=9;August=7\" where both have 8.\n"
    "\n"
    "scorecard: the month of forecasts and the one before, against the plan, the year before or an\n"
    "amount. \"!\" marks a figure beyond its first limit, \"!!\" beyond the second; the status goes from\n"
    "9, the best, to 1.\n",
    Analyse,
    Access::Read};
