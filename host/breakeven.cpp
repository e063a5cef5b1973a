// The break-even analysis of some cost centres, and what would be if something were otherwise.
#include "analysis.h"
#include "report.h"
#include "table.h"

#include "analyses/breakeven.h"
#include "costcentres/stellenverwaltung.h"
#include "project/kostkreis.h"
#include "reportdefs/layoutschema.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>

namespace {

using Groesse = TKostBreakEvenInfo::Groesse;

// In the order of the table.
constexpr struct {
    // Serves as the label in the table and as the name that --what-if accepts, so renaming one
    // changes the input, too.
    const char* name;
    Groesse figure;
    // Puts an empty line above the figure when the table is printed.
    bool beginsGroup = false;
} figures[] = {
    {"Umsatz", Groesse::Umsatz},
    {"Variable Kosten", Groesse::VarKosten},
    {"Deckungsbeitrag", Groesse::Deckung},
    {"Fixe Kosten", Groesse::FixKosten},
    {"Gewinn", Groesse::Gewinn},
    {"Menge", Groesse::Menge, true},
    {"Preis/Stück", Groesse::StkPreis},
    {"Variable Kosten/Stück", Groesse::StkKosten},
    {"Deckungsbeitrag/Stück", Groesse::StkDeckung},
    {"Variable Kosten %", Groesse::ProzKosten, true},
    {"Deckungsbeitrag %", Groesse::ProzDeckung},
    {"Gewinn %", Groesse::ProzGewinn},
    {"Break-even-Umsatz", Groesse::BreakUmsatz, true},
    {"Break-even-Menge", Groesse::BreakMenge},
    {"Sicherheitsspanne %", Groesse::SiSpanne},
};

// --- what it is about

// A range would miss the rows that come later.
std::uint32_t FindRow(const PtString& text, TKostKreis& unit) {
    // Stands for no row at all, so it must not be looked up.
    if (text.Trim() == "0") return 0;
    // Exactly one hit is wanted; an empty result is refused just like several.
    const std::vector<std::uint32_t> rows = FindNumbers(text, TKostLayoutSchema::Zeilen, unit, PtDate(0));
    if (rows.size() != 1 || text.Contains("-"))
        throw UsageError{"\"" + text.Trim() + "\" is not one row; a key figure can add up several"};
    return rows.front();
}

// The place decides the meaning: in "3900;4990;8050;8060", 3900 is the quantity, 4990 the revenue,
// 8050 the variable and 8060 the fixed costs. A row that doesn't apply is given as 0, not left
// out.
void SetRows(const PtString& text, TKostBreakEvenInfo& analysis) {
    const std::vector<PtString> rows = text.Split(';');
    if (rows.size() != 4)
        throw UsageError{
            "--rows are those of quantity, revenue, variable and fixed costs: \"3900;4990;8050;8060\""};
    std::uint32_t numbers[4] = {};
    // All four are looked up before the first is set, so a wrong one leaves the analysis as it
    // was.
    for (std::size_t i = 0; i < rows.size(); ++i) numbers[i] = FindRow(rows[i], *analysis.GetKK());
    analysis.SetulZeileMenge(numbers[0]);
    analysis.SetulZeileUmsatz(numbers[1]);
    analysis.SetulZeileVarKosten(numbers[2]);
    analysis.SetulZeileFixKosten(numbers[3]);
}
void StoreRows(const Arguments& arguments, TKostBreakEvenInfo& analysis) {
    // Setting the rows changes only the analysis at hand; this stores them for later ones.
    if (arguments.Has("rows")) Require(analysis.SaveSettings(), "the rows can't be stored");
}

// In both columns: the second one is for what would be.
void ChooseValues(const PtString& name, TKostBreakEvenInfo& analysis) {
    PtString known;
    // The choices are tried from 0 on until one is not accepted, as their number is known to the
    // analysis only. Column 0 serves for the trial and keeps the choice that fits; column 1 then
    // gets the same. Names passed on the way are gathered for the message.
    for (std::int32_t choice = 0; analysis.SetnPlanIst(choice, 0).Ok(); ++choice) {
        if (name == analysis.GetWertart(0)) return Require(analysis.SetnPlanIst(choice, 1), name);
        AddPart(known, "\"" + analysis.GetWertart(0) + "\"", ", ");
    }
    throw UsageError{"--values is one of " + known};
}

PtString NameOf(Groesse figure) {
    // The result is used without a check, so each figure asked for needs its entry in the table
    // above.
    return std::ranges::find(figures, figure, [](const auto& each) { return each.figure; })->name;
}

// What a setting that can't be needs before it, if there is such a thing.
PtString WayOut(const TKostBreakEvenInfo& analysis, Groesse figure, double value, const PtString& setting) {
    // Asks which figure could give way in the column of assumptions. If that is "Fixe Kosten" and
    // the setting is "Gewinn=200000", the hint reads "Fixe Kosten=0;Gewinn=200000".
    const std::optional<Groesse> first = analysis.GetNachgebende(figure, value, 1);
    if (!first) return " can't be reached from these figures, whichever gives way";
    return " can't be as the others are; \"" + NameOf(*first) + "=0;" + setting + "\" lets one give way";
}

// "Umsatz=120000;Fixe Kosten=90000", in this order.
void Assume(const PtString& text, TKostBreakEvenInfo& analysis) {
    // Settings are applied one by one to column 1, so a later one meets what the earlier ones have
    // made of the figures. The first that fails ends the command.
    for (const PtString& setting : text.Split(';')) {
        const std::vector<PtString> sides = setting.Split('=');
        const auto figure = std::ranges::find_if(
            figures, [&](const auto& each) { return sides.front().Trim() == each.name; });
        // "Umsatz", "Umsatz=1=2" and an unknown name all end here. The check has to precede any
        // use of sides[1] or figure.
        if (sides.size() != 2 || figure == std::end(figures))
            throw UsageError{"\"" + setting + "\" is not like \"Umsatz=120000\", with a name of the table"};
        // Relies on the order of the enumeration: BreakUmsatz and what follows it can be read but
        // not set.
        if (figure->figure >= Groesse::BreakUmsatz)
            throw UsageError{PtString("\"") + figure->name + "\" only results from others"};
        std::int32_t changed = 0;
        const double value = Arguments::ToAmount(sides[1].Trim());
        // Only a negative result is a failure. What the call leaves in changed is not needed here.
        if (analysis.Set(figure->figure, value, 1, changed) < 0)
            throw Failure{"\"" + setting + "\"" + WayOut(analysis, figure->figure, value, setting)};
    }
}

// --- showing it

using Texts = std::vector<PtString>; // a text for each figure

// Gives one text per figure, in the order of the table, which lets Print pick the cells by
// position. A figure that can't be had becomes "***" and doesn't stop the others.
Texts Read(const TKostBreakEvenInfo& analysis, std::int32_t column) {
    Texts texts;
    for (const auto& each : figures) {
        double value = 0;
        texts.push_back(analysis.Get(each.figure, value, column).Ok() ? AmountText(value) : "***");
    }
    return texts;
}

// Headings and columns belong together by position, so there must be as many of one as of the
// other.
void Print(const PtString& title, const std::vector<PtString>& headings, const std::vector<Texts>& columns) {
    std::vector<TableColumn> all{{title}};
    for (const PtString& heading : headings) all.push_back({heading, TableColumn::Value});
    Table table(std::move(all));
    for (std::size_t i = 0; i < std::size(figures); ++i) {
        std::vector<PtString> cells{figures[i].name};
        for (const Texts& column : columns) cells.push_back(column[i]);
        if (figures[i].beginsGroup) table.Space();
        table.Add(std::move(cells));
    }
    table.Print();
}

// Without the option there is a single entry for the whole. Its number comes from the unit, and
// Gesamt stands in where the unit has none.
std::vector<std::uint32_t> CostCentres(const Arguments& arguments, TKostKreis& unit, const PtDate& date) {
    if (arguments.Has("cost-centre"))
        return FindNumbers(arguments.Text("cost-centre"), TKostLayoutSchema::Stellen, unit, date);
    CheckSeesAll(unit, "without --cost-centre the analysis is about all cost centres");
    std::uint32_t all = 0;
    return {unit.GetGesamtKSt(all).Ok() ? all : std::uint32_t{TKostStelleExt::Gesamt}};
}

bool CarriesForward(TKostKreis& unit) {
    return std::ranges::any_of(unit.GetStellenVerwaltung()->Alle(), [](const Ref<TKostStelle>& costCentre) {
        // Areas don't count; one cost centre that carries forward is enough.
        return !costCentre->IsBereich() && costCentre->IsVortrag();
    });
}

// With the months that are added up: "Ist 07.2025-12.2025". Figures to date also have what cost centres carry
// forward from years before.
PtString Title(const TKostBreakEvenInfo& analysis, const TKostWJ& year) {
    constexpr std::int32_t planToDate = 1; // the choices behind it are about the whole year
    const bool isToDate = analysis.GetnPlanIst(0) <= planToDate;
    // A range would be wrong where earlier years are in the figures, so the title names only the
    // end: "Ist bis 12.2025" in place of "Ist 07.2025-12.2025".
    if (isToDate && CarriesForward(*analysis.GetKK()))
        return analysis.GetWertart(0) + " bis " + StrmFmt(analysis.GetdateAW(), 5).Text();
    return analysis.GetWertart(0) + " " +
           MonthsText(year.GetBeginn(), isToDate ? analysis.GetdateAW() : year.GetEnde());
}

} // namespace

// Sets up date, values, cost centres and rows first, then reads each cost centre in turn and
// prints them side by side. The date has to be set before the year is looked up, and the cost
// centres are searched as of that date.
void AnalyseBreakEven(Installation& installation) {
    const Arguments& arguments = installation.GetArguments();
    TKostKreis& unit = installation.Unit();
    TKostBreakEvenInfo analysis(unit, installation.Alternative("alternative"), TKostBreakEvenInfo::NurZeilen);
    // Without --date the analysis keeps the date it has set itself.
    if (arguments.Has("date")) analysis.SetdateAW(ReportDate(arguments, unit));
    const Ref<TKostWJ> year = FindYear(unit, analysis.GetdateAW());
    ChooseValues(arguments.Text("values", "Ist"), analysis);
    const std::vector<std::uint32_t> costCentres = CostCentres(arguments, unit, analysis.GetdateAW());
    if (arguments.Has("rows")) {
        // The command is opened for reading, so the right to store rows is checked here, before
        // anything is changed.
        installation.CheckRight(Access::Write);
        SetRows(arguments.Text("rows"), analysis);
    }
    // Nothing can be computed without a revenue row. If rows were given and no assumption is asked
    // for, they are stored all the same and the command ends without a table, so that they can be
    // set step by step.
    if (!analysis.GetulZeileUmsatz()) {
        if (!arguments.Has("rows") || arguments.Has("what-if"))
            throw Failure{"nobody has said yet which rows are quantity, revenue and costs; --rows does"};
        StoreRows(arguments, analysis);
        return Tell("The rows are stored. There is no analysis until one of them is the revenue.");
    }

    std::vector<PtString> headings;
    std::vector<Texts> columns;
    for (const std::uint32_t costCentre : costCentres) {
        // Both columns must be about the same cost centre, as the assumptions in column 1 are
        // compared with the figures in column 0.
        for (const std::int32_t column : {0, 1}) Require(analysis.SetulKSt(costCentre, column), "");
        // The status is kept, not checked at once: for mere showing, missing figures appear as
        // "***", but assumptions need figures to start from.
        const Status read = analysis.DataExchange();
        const bool isTotal = costCentre == TKostStelleExt::Gesamt;
        // The heading has two lines, number and name. The total leaves the first one empty, as
        // "Annahme" does, so that the names stand level.
        headings.push_back((isTotal ? PtString() : PtString(costCentre)) + "\n" + analysis.GetstrKSt(0));
        columns.push_back(Read(analysis, 0));
        if (!arguments.Has("what-if")) continue;
        Require(read, "cost centre " + PtString(costCentre) + " has no figures");
        // The same assumptions are applied to each cost centre anew, and each gets its own column
        // next to the actual figures.
        Assume(arguments.Text("what-if"), analysis);
        headings.push_back("\nAnnahme");
        columns.push_back(Read(analysis, 1));
    }
    StoreRows(arguments, analysis); // once nothing else is refused
    Print(Title(analysis, *year), headings, columns);
}
