// Reports as the system's report files show them. The settings go into such a file, which stays in memory,
// and its data item answers what stands in the grid.
#include "report.h"

#include "categorynotation.h"
#include "table.h"

#include "fwcore/excelworkbook.h"
#include "fwcore/monatjahr.h"
#include "hostitems/kddeitem.h"
#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"
#include "reports/adhocauswertung.h"
#include "reports/berichte.h"
#include "reports/haendlermeldung.h"
#include "reports/kontenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "utilbox/characters.h"
#include "utilbox/graphlist.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <array>
#include <iostream>

// December, 12, still passes; 13 ends as a wrong use of the command, before anyone looks for its
// fiscal year.
void CheckIsMonth(const PtDate& date) {
    if (date.m_bMonat > 12) throw UsageError{"figures are those of a month from 1 to 12"};
}

// Three sources in turn: --date, the last month with actual values, and the unit's own
// Auswertungsdatum. Whichever gives the date, it then passes the same two checks, for a month up
// to 12 and for a fiscal year.
PtDate ReportDate(const Arguments& arguments, TKostKreis& unit) {
    PtDate date = arguments.Date("date");
    // The unit is asked only where --date gave nothing, and for its Auswertungsdatum only where
    // GetLetztenIstmonat fails. That last status may be dropped, since FindYear judges the date
    // below.
    if (date.IsEmpty() && !unit.GetLetztenIstmonat(date).Ok()) (void)unit.GetAuswertungsdatum(date);
    CheckIsMonth(date);
    (void)FindYear(unit, date);
    // Callers get the last day of the month whatever day was given, so 03.2025 becomes 31.03.2025.
    return TMonatJahr::LetzterTag(date);
}

// A missing year leaves by the exception, so callers use the result without a test. ReportDate
// calls it for that exception alone and drops the year.
Ref<TKostWJ> FindYear(TKostKreis& unit, const PtDate& date) {
    Ref<TKostWJ> year;
    if (!unit.GetKostWJAt(date, year.Out()).Ok())
        throw Failure{"no fiscal year has this date; \"zerna-host list years\" shows those that there are, "
                      "\"zerna-host year\" makes the next one"};
    return year;
}

PtString OpeningCommand(const PtDate& month) {
    return "\"zerna-host close " + StrmFmt(TMonatJahr::Verschoben(month, -1), 5).Text() + "\"";
}

// MonatOf counts from 0 here: with three closed months the values 0 to 2 are refused, and 3 is the
// first that passes.
void RequireOpen(const TKostWJ& year, const PtDate& month) {
    if (year.MonatOf(month) < year.GeschlosseneMonate())
        throw Failure{StrmFmt(month, 5).Text() + " is closed; " + OpeningCommand(month) + " opens it"};
}

namespace {

// Returned, not thrown, so that FindCostCentre and FindNumbers share the wording and each throws
// it at its own place.
Failure NoCostCentre(const PtString& number) {
    return {"there is no cost centre " + number + "; see \"zerna-host list cost-centres\""};
}

} // namespace

Ref<TKostStelle> FindCostCentre(TKostKreis& unit, const PtString& number) {
    Ref<TKostStelle> found;
    if (!unit.GetStelle(found.Out(), Arguments::ToNumber(number)).Ok()) throw NoCostCentre(number);
    return found;
}

// The search comes first, and && keeps DarfSehen from getting an empty reference. A missing cost
// centre and a hidden one both answer false; use FindCostCentre with CheckIsVisible where the user
// should learn which it is.
bool IsVisible(TKostKreis& unit, std::uint32_t costCentre) {
    Ref<TKostStelle> found;
    return unit.GetStelle(found.Out(), static_cast<std::int32_t>(costCentre)).Ok() &&
           DarfSehen(*unit.GetMandantBase(), *found);
}

void CheckIsVisible(TKostKreis& unit, const TKostStelle& costCentre) {
    if (!DarfSehen(*unit.GetMandantBase(), costCentre))
        throw Failure{"you may not see cost centre " + PtString(costCentre.GetNummer())};
}

// Each part of the list gets a schema of its own, because one schema for the whole list could not
// tell which part named nothing. For "100-199;210" the numbers of the range come first, then 210.
// A number that two parts name is in the result twice.
std::vector<std::uint32_t> FindNumbers(const PtString& numbers, std::int32_t of, TKostKreis& unit,
                                       const PtDate& date) {
    std::vector<std::uint32_t> found;
    PtString list = numbers;
    // Commas separate as semicolons do, so "100,210" and "100;210" name the same.
    list.Replace(",", ";");
    for (const PtString& each : list.Split(';')) {
        // Empty parts, as in "100;;210" or after a last semicolon, are passed over. In a list that
        // is empty as a whole the empty part still goes to the schema.
        if (each.Trim().IsEmpty() && !list.IsEmpty()) continue;
        TKostLayoutSchema named(0, of, unit);
        named.FillIntervalleByString(each);
        Require(named.Initialize(Kostenstellenliste, date, date), "the numbers can't be read");
        // The same empty result has two messages: this one for cost centres, and the next for
        // rows.
        if (named.GetListIncl().empty() && of == TKostLayoutSchema::Stellen) throw NoCostCentre(each.Trim());
        if (named.GetListIncl().empty())
            throw Failure{"there is no row " + each.Trim() + "; see \"zerna-host list rows\""};
        for (const auto& line : named.GetListIncl()) found.push_back(line.nummer);
    }
    return found;
}

namespace {

constexpr const char* propertyId = "1"; // of the file's only item
// Shared by the steps from making the grid to writing the file, where the user could do nothing
// with a finer reason.
constexpr const char* noReport = "the report can't be made";

// --- what there is

std::vector<std::int32_t> Kinds(TKostKreis& unit) {
    // Each number from 1 to this one is tried by making its report with date 0 and dropping it
    // again. Numbers for which CreateBericht fails are left out, so what remains can be listed and
    // asked for. A kind added behind this constant needs a new end here.
    constexpr std::int32_t last = KostenartenuebersichtKategorien;
    std::vector<std::int32_t> kinds;
    for (std::int32_t kind = 1; kind <= last; ++kind) {
        Ref<TKostFlexReportDescr> report;
        if (CreateBericht(unit, kind, nullptr, PtDate(0), 0, report.Out()).Ok()) kinds.push_back(kind);
    }
    return kinds;
}

// The first table holds the names that FindKind takes, the second the numbers that --definition
// takes.
void PrintReports(TKostKreis& unit) {
    Table reports({{"Report"}});
    for (const std::int32_t kind : Kinds(unit)) reports.Add({ControlReportName(kind)});
    reports.Print();
    std::cout << '\n';
    Table definitions({{"Definition", TableColumn::Key}, {"Name"}});
    TKostAuswertungen stored(unit);
    for (const Ref<TKostAuswertung>& each : Walk<TKostAuswertung>(stored))
        definitions.Add({each->GetNummer(), each->GetBezeichnung()});
    definitions.Print();
}

// --- what is asked for

std::int32_t FindKind(TKostKreis& unit, const PtString& name) {
    // Searching what Kinds returns, not all constants, keeps the command to the reports that it
    // also lists. The name may be the constant that ControlReportConst knows or the shown name in
    // upper or lower case.
    const std::vector<std::int32_t> kinds = Kinds(unit);
    const auto found = std::ranges::find_if(kinds, [&](std::int32_t kind) {
        return kind == ControlReportConst(name) ||
               name.Compare(ControlReportName(kind), -1, TextMode::IgnoreCase) == 0;
    });
    if (found == kinds.end())
        throw Failure{"there is no report \"" + name + "\"; \"zerna-host report\" lists them"};
    return *found;
}

// CheckOptions refuses --definition where this is false, CheckDefinition insists on a stored one
// where it is true, and Report then takes just a single row or cost centre where it is false.
bool NeedsDefinition(std::int32_t kind) {
    return MerkmaleOf(kind).vorlage != Berichtsmerkmale::OhneDefinition;
}

// Forecasts go by the month that "zerna-host forecast" sets, whatever was posted since.
bool IsOfForecastMonth(std::int32_t kind) {
    // Report replaces the date for these kinds, so CheckOptions refuses --date with them: it would
    // be read and then lost.
    return MerkmaleOf(kind).zurPrognose || kind == Prognosevergleich || kind == Prognosemix;
}

// Shows the cost centres of the categories that --categories names, or all.
bool IsByCategories(std::int32_t kind) {
    // Relies on the order of the constants: a kind put between these two counts as one by
    // categories.
    return kind >= KostenstellenuebersichtKategorien && kind <= KostenartenuebersichtKategorien;
}

// What the ad-hoc report sets beside the actual values; empty in the overview.
PtString Other(const Arguments& arguments) {
    // With --periods there is one series of months and nothing beside it. Otherwise a missing
    // --compare means "plan", so an empty text stands for the overview alone.
    return arguments.Has("periods") ? PtString() : arguments.Text("compare", "plan");
}

// An option that would change nothing is refused. Those that are not named here count for every report.
void CheckOptions(const Arguments& arguments, std::int32_t kind) {
    // Throws only where the option is both useless and given. The last parameter ends the
    // sentence, as in "--rows doesn't go with" and the report's name.
    const auto refuse = [&](bool useless, const char* option, const PtString& with) {
        if (useless && arguments.Has(option))
            throw UsageError{PtString("--") + option + " doesn't go with " + with};
    };
    const bool adHoc = kind == AdHocAuswertung, withAccounts = kind == KostenstellenuebersichtMitKonten,
               liquidity = kind == Liquiditaetsvorschau;
    // Not done by refuse, because the user has to learn where the month comes from instead.
    if (IsOfForecastMonth(kind) && arguments.Has("date"))
        throw UsageError{ControlReportName(kind) +
                         " takes no --date: it is about the month that \"zerna-host forecast\" sets"};
    refuse(!NeedsDefinition(kind), "definition", ControlReportName(kind));
    refuse(kind != Kostenstellenliste, "accounts", ControlReportName(kind));
    refuse(IsByCategories(kind) || liquidity, "cost-centre", ControlReportName(kind));
    refuse(liquidity, "rows", ControlReportName(kind));
    refuse(!liquidity, "details", ControlReportName(kind));
    refuse(liquidity, "unit",
           ControlReportName(kind) + "; \"zerna-host liquidity --unit\" says which one it is about");
    refuse(!IsByCategories(kind), "categories", ControlReportName(kind));
    refuse(!adHoc && !liquidity, "periods", ControlReportName(kind));
    refuse(!adHoc, "compare", ControlReportName(kind));
    refuse(!withAccounts, "year", ControlReportName(kind));
    // Both options belong to the ad-hoc report and pass the lines above one by one. Together,
    // Other would ignore --compare, so the pair is refused here.
    refuse(arguments.Has("periods"), "compare", "--periods");
    refuse(kind != Kostenartenliste, "dealer", ControlReportName(kind));
    // The dealer's file is written before there is a grid, so Adjust and WriteReport, which carry
    // out --cents, --non-empty and --output, are never reached with it.
    for (const char* const option : {"cents", "non-empty", "alternative", "output"})
        refuse(arguments.Has("dealer"), option, "--dealer");
    // Only a comparison with the plan shows a plan column. With --compare last-year or --periods
    // 6, Other is not "plan" and --alternative is refused.
    refuse(withAccounts || (adHoc && Other(arguments) != "plan"), "alternative", "actual values");
}

// Called for the failures alone. Describe hands on the option's text as it was typed, so a part
// that names nothing has to be found here.
void CheckNumbers(const Arguments& arguments, TKostKreis& unit, const PtDate& date) {
    for (const auto& [option, of] :
         {std::pair("cost-centre", TKostLayoutSchema::Stellen), std::pair("rows", TKostLayoutSchema::Zeilen)})
        if (arguments.Has(option)) (void)FindNumbers(arguments.Text(option), of, unit, date);
}

// The status may be dropped since the empty reference tells the same; without any definition the
// number is 0.
std::uint32_t FirstDefinition(TKostKreis& unit) {
    TKostAuswertungen definitions(unit);
    Ref<TKostAuswertung> first;
    (void)definitions.GetAt(first.OutObject(), 0);
    return first ? first->GetNummer() : 0;
}

// A number that was given has to exist. Without one, a report that needs a definition asks for at
// least one in the unit, except for the dealer's file.
void CheckDefinition(const Arguments& arguments, TKostKreis& unit, std::int32_t kind) {
    TKostAuswertungen definitions(unit);
    Ref<TKostAuswertung> definition;
    const auto number = static_cast<std::uint32_t>(arguments.Number("definition", 0));
    // Without the option the number is 0, and && keeps that 0 from being looked up.
    if (arguments.Has("definition") && !definitions.Get(number, definition.Out()).Ok())
        throw Failure{"there is no report definition " + PtString(number) +
                      "; \"zerna-host report\" lists them"};
    if (!definition && NeedsDefinition(kind) && !arguments.Has("dealer") && definitions.GetNum() == 0)
        throw Failure{"the unit has no report definition; a built-in one is --definition 1002000100"};
}

// The upper end is the number of value columns that this kind of report has, so it differs between
// kinds. The fallback goes through the same check as a number that was given.
std::int32_t Periods(const Arguments& arguments, std::int32_t kind, std::int32_t fallback) {
    const std::int32_t periods = arguments.Number("periods", fallback), most = MerkmaleOf(kind).wertspalten;
    if (periods < 1 || periods > most) throw UsageError{"a report has 1 to " + PtString(most) + " periods"};
    return periods;
}

// Of the ad-hoc report.
TKostAdHocInfo Choices(const Arguments& arguments, TKostKreis& unit, std::int32_t alternative) {
    // Traced for --compare 210: other is "210", vergleich is true, wertart becomes Ist and vglKst
    // 210. For --periods 6 other is empty, so perioden is 6, vergleich is false and neither branch
    // below is taken.
    TKostAdHocInfo choices;
    choices.vgl.planIdx = alternative;
    const PtString other = Other(arguments);
    choices.perioden = Periods(arguments, AdHocAuswertung, 1);
    choices.vergleich = !other.IsEmpty();
    // Assigns vgl as a whole, which also drops the planIdx set above. The branch for a cost centre
    // changes wertart alone and keeps it.
    if (other == "last-year")
        choices.vgl = {.vorjahr = true};
    else if (choices.vergleich && other != "plan") {
        choices.vgl.wertart = Wertart::Ist;
        const Ref<TKostStelle> compared = FindCostCentre(unit, other);
        // Checked here because the compared cost centre is no part of --cost-centre and so passes
        // no other check.
        CheckIsVisible(unit, *compared);
        choices.vglKst = compared->GetNummer();
    }
    return choices;
}

// Its item says what a user chooses for a report in a file.
QZXMLItem& Describe(QZXMLTree& file, const Arguments& arguments, const PtDate& date,
                    std::int32_t alternative) {
    // The settings returned belong to the file, which has to outlive them. AddSettings,
    // ChooseCategories and the ad-hoc choices add to the same item afterwards.
    QZXMLItem& item = file.GetRootItem()->AddItem("velmora-bericht").AddItem("item");
    // The request that Report builds ends in "PropID=" and this same value; the two have to agree
    // for the settings to be found.
    item.SetParam("PropertyID", propertyId);
    item.SetParam("name", arguments[0]);
    QZXMLItem& settings = item.AddItem("Property");
    settings.AddItem("datum", StrmFmt(date, 2).Text());
    settings.AddItem("simulation", alternative);
    if (arguments.Has("definition")) settings.AddItem("auswertungsnummer", arguments.Text("definition"));
    // One mark for both lists: it is "1" as soon as either option is given.
    settings.AddItem("auswahl", arguments.Has("cost-centre") || arguments.Has("rows") ? "1" : "0");
    // Writes a pair of entries per option. For --rows 4000 these are "koamodus" with "2" and
    // "koaliste" with "4000"; without the option neither is written.
    const auto choose = [&](const char* option, const PtString& what) {
        if (!arguments.Has(option)) return;
        settings.AddItem(what + "modus", "2");
        settings.AddItem(what + "liste", arguments.Text(option));
    };
    choose("cost-centre", "kst");
    choose("rows", "koa");
    return settings;
}

// --- the grid

class Grid {
public:
    // The file outlives it.
    Grid(TKostProjectImp& project, QZXMLTree& file, const PtString& request);

    // Needs no test, as the constructor throws where no report came about. It hands out a
    // changeable report even from a const grid, and Adjust and WriteReport make use of that.
    TKostFlexReportDescr& Report() const { return *m_item->GetBericht(); }
    bool IsEmpty() const { return Count("ControlViewRowCount") == 0; }
    PtString Title() const;
    Table Lines() const;

private:
    // What the answer holds counts, whatever status came with it.
    PtString Ask(const char* question, const PtString& request = {}) const {
        StrmFmt answer;
        (void)m_item->Ask(question, request, answer);
        return answer.Text();
    }
    std::int32_t Count(const char* question) const { return Ask(question).ToInt(); }
    bool IsHidden(std::int32_t line) const;
    bool IsHeading(std::int32_t line) const { return Format(line).EndsWith(";Überschrift"); }
    // Column 0 answers for the whole line; IsHeading looks at the end of this text and AddLine at
    // its letters.
    PtString Format(std::int32_t line) const { return Ask("ControlViewColFormat", PtString(line) + "-0"); }
    PtString Cell(std::int32_t line, std::int32_t column) const;
    std::vector<PtString> Heading(std::int32_t column) const;
    // By number, without hidden ones and marks, which stand in the cells here.
    using Shown = std::vector<std::int32_t>;
    Shown ShownColumns() const;
    std::vector<TableColumn> Columns(const Shown& shown) const;
    void AddLine(Table& table, const Shown& shown, std::int32_t line) const;

    Ref<KDDEItem> m_item;
    // Kept because the question for the number of columns wants the request once more.
    PtString m_request;
};

// The order counts: MakeBericht gets nothing but the request, so the file with the settings has to
// be set before it. Whether it worked shows in GetBericht alone, which is why that is tested
// before Report() is used.
Grid::Grid(TKostProjectImp& project, QZXMLTree& file, const PtString& request)
    : m_request(request) {
    Ref<TObject> item;
    Require(project.GetInterface({0, 0, 41}, item.Out()), noReport);
    // An unchecked cast: it relies on the interface asked for above being that of a KDDEItem.
    m_item = Ref<KDDEItem>::Hold(static_cast<KDDEItem*>(item.Get()));
    m_item->SetBericht(&file);
    m_item->MakeBericht(request);
    if (!m_item->GetBericht()) throw Failure{noReport};
    Report().SetShowNumbers(true); // they lead on to the vouchers
}

Grid::Shown Grid::ShownColumns() const {
    Shown shown;
    // Not by Count, which sends no request along.
    const std::int32_t columns = Ask("ControlViewColCount", m_request).ToInt();
    // Width "0" marks a hidden column and "center" one with marks. The numbers kept are the
    // report's own: with column 2 left out they are 0, 1, 3, and Cell asks for 3.
    for (std::int32_t i = 0; i < columns; ++i)
        if (Ask("ControlViewColBreite", i) != "0" && Ask("ControlViewColAlign", i) != "center")
            shown.push_back(i);
    return shown;
}

std::vector<PtString> Grid::Heading(std::int32_t column) const {
    // Title lines are asked for by their place in this array, so the report may have four at most.
    constexpr std::array titles{"ControlViewColTitle", "ControlViewColTitle2", "ControlViewColTitle3",
                                "ControlViewColTitle4"};
    std::vector<PtString> lines;
    for (std::int32_t line = 0; line < Count("ControlViewTitleCount"); ++line)
        lines.push_back(Ask(titles[static_cast<std::size_t>(line)], column));
    return lines;
}

std::vector<TableColumn> Grid::Columns(const Shown& shown) const {
    // So many columns from the left hold text. They are compared with the report's own column
    // number, so hidden ones among them count too.
    const std::int32_t texts = Count("ControlViewFixeSpalten");
    std::vector<TableColumn> columns;
    std::vector<PtString> before;
    for (const std::int32_t i : shown) {
        // Traced: after a column with "Nord", "Region", "Ist", "EUR" comes one with "", "",
        // "Plan", "EUR". It takes over the first two lines and becomes "Nord", "Region", "Plan",
        // "EUR". As "before" keeps the completed lines, a third column of the group gets them as
        // well. Each column has the same number of lines, so "before" also has the two that are
        // copied.
        std::vector<PtString> lines = Heading(i);
        // Two lines above the others name a group, at its first column only. Here any may begin a block. The
        // ad-hoc report names cost centres there, and the differences between them belong to neither.
        if (lines.size() == 4 && Report().m_nTyp != AdHocAuswertung && lines[0].IsEmpty() &&
            lines[1].IsEmpty() && !before.empty())
            std::copy_n(before.begin(), 2, lines.begin());
        const auto text = Ask("ControlViewColAlign", i) == "right" ? TableColumn::Key : TableColumn::Text;
        TableColumn& column = columns.emplace_back(TableColumn{{}, i < texts ? text : TableColumn::Value});
        // Comparing addresses finds the first line, which gets no line break before it; comparing
        // texts would fail where two lines are the same.
        for (const PtString& line : lines) column.heading += (&line == &lines.front() ? "" : "\n") + line;
        // Moved last, since the heading above still reads the lines.
        before = std::move(lines);
    }
    return columns;
}

// With one or two exclamation marks where others see it yellow or red.
PtString Grid::Cell(std::int32_t line, std::int32_t column) const {
    const PtString where = PtString(line) + "-" + column, colour = Ask("ControlViewRowColFormat", where);
    const char* const mark = colour.EndsWith("Red") ? "!!" : colour.EndsWith("Yellow") ? "!" : "";
    return mark + Ask("ControlViewRowCol", where);
}

void Grid::AddLine(Table& table, const Shown& shown, std::int32_t line) const {
    std::vector<PtString> cells;
    for (const std::int32_t i : shown) cells.push_back(Cell(line, i));
    // Judged by the shown cells alone, so a line whose only content is in a hidden column counts
    // as blank and becomes a gap.
    const bool blank = std::ranges::all_of(cells, &PtString::IsEmpty);
    const bool heading = IsHeading(line);
    // What follows the fixed word are single letters. "FormatkombinationFA" leaves "FA": F sets
    // the line off as a heading is, and A puts a gap after it.
    const PtString letters = Format(line).Mid(PtString("Formatkombination").Length());
    if (blank || heading) table.Space();
    if (!blank) table.Add(std::move(cells), heading || letters.Contains("F"));
    if (!heading && letters.Contains("A")) table.Space();
}

// Without a value, where such lines are left out.
bool Grid::IsHidden(std::int32_t line) const {
    // Headings stay in any case, and so does a line that GetLineAt can't deliver. The test for
    // IsHide stands last because it needs the line that was found.
    Ref<TKostFlexReportLine> found;
    return !IsHeading(line) && Report().GetLineAt(found.Out(), line, true).Ok() && found->IsHide();
}

// The second title of lists is that of their first group, which has a heading.
PtString Grid::Title() const {
    return MerkmaleOf(Report().m_nTyp).uebersicht ? Ask("ControlViewUeberschrift1") : PtString();
}

Table Grid::Lines() const {
    // Headings and cells go by the same list of columns; otherwise values would slide under
    // another heading.
    const Shown shown = ShownColumns();
    Table table(Columns(shown));
    const std::int32_t lines = Count("ControlViewRowCount");
    for (std::int32_t line = 0; line < lines; ++line)
        if (!IsHidden(line)) AddLine(table, shown, line);
    // Asked after the cells, so that an error met while they were read ends the command. Nothing
    // has been printed by then, as the caller prints the table later.
    Require(Report().GetLesefehler(), noReport);
    return table;
}

// --- the command

PtString Title(TKostFlexReportDescr& report) {
    PtString alternative;
    const PtString title = report.GetBezeichnung();
    return report.InSimulation(alternative) ? title + " (" + alternative + ")" : title;
}

// Above the lines: whose they are, and what they show.
PtString Titles(Installation& installation, const Grid& grid) {
    TKostFlexReportDescr& report = grid.Report();
    PtString titles = installation.Project().GetMandant()->GetMandantKurzName() + ", " + report.GetKreisBez();
    PtString categories;
    (void)report.GetAdditionalInformation(categories);
    // The other titles are joined by "\n" alone, so the line ends within this text are made the
    // same.
    categories.Replace("\r\n", "\n");
    // Empty titles are passed over, or they would leave blank lines above the table.
    for (const PtString& title : {Title(report), categories, grid.Title()})
        if (!title.IsEmpty()) titles += "\n" + title;
    return titles + "\n";
}

// What no document asks for.
void Adjust(TKostFlexReportDescr& report, const Arguments& arguments) {
    // Makes the change if the option is there, and answers whether it was.
    const auto set = [&](const char* option, const auto& change) {
        if (arguments.Has(option)) change();
        return arguments.Has(option);
    };
    // With |= each call is made, whatever the ones before answered; || would stop at the first
    // option that is given.
    bool changed = set("cents", [&] { report.SetMitCent(true); });
    changed |= set("non-empty", [&] { report.SetNoEmptyLines(true); });
    // The cast of a reference throws for another kind of report. CheckOptions has refused
    // --accounts and --year for all kinds but the one that each belongs to.
    changed |= set("accounts", [&] { dynamic_cast<TKoLiReportDescr&>(report).SetWithAccounts(true); });
    changed |= set("year", [&] { (void)dynamic_cast<TKtoLAReportDescr&>(report).SetPeriode(ZeitJahr); });
    if (!changed) return;
    // The report was already made with its former settings, so it is set up again, and the numbers
    // are switched on once more after that.
    Require(report.Init(), noReport);
    report.SetShowNumbers(true);
}

// Says whose values they are, where they are those of a single group.
PtString ChartTitle(TKostFlexReportDescr& report) {
    const PtString title = report.GetUeberschriftGraphik().Trim();
    PtString group;
    // Counts the group headings and stops at the second, since values of several groups can't
    // carry the name of one.
    for (std::int32_t i = 0; i < report.GetRowCount(); ++i) {
        Ref<TKostFlexReportLine> line;
        if (!report.GetLineAt(line.Out(), i, false).Ok() || !line->IsGruppenkopf()) continue;
        if (!group.IsEmpty()) return title;
        group = line->GetBezeichnung();
    }
    // With the single group "Nord", "Ergebnis" becomes "Nord, Ergebnis"; a title that already
    // names Nord stays as it is.
    return group.IsEmpty() || title.Contains(group) ? title : group + ", " + title;
}

// With a chart, where the report has one.
Status WriteWorkbook(TKostFlexReportDescr& report, const PtString& file) {
    report.SetShowNumbers(true);
    TGraphList chart;
    report.RefreshGraphicList(chart, GraphTypeInfo::AsReport);
    ExcelWorkbook workbook;
    workbook.SetChart(ChartTitle(report), std::move(chart));
    return report.DoExcelExport(0, file);
}

// In lower case, so that "A.XLSX" is a workbook too. CheckOutput and WriteReport both use it and
// so agree on the kind of file.
PtString Ending(const PtString& file) {
    return Path(file).Extension().ToLower();
}

// Done before the report is made, so that a wrong ending or place shows at once and not after the
// work.
void CheckOutput(const Arguments& arguments, const Installation& installation) {
    if (arguments.Has("dealer")) installation.CheckTarget(arguments.Text("dealer"));
    if (!arguments.Has("output")) return;
    const PtString file = arguments.Text("output");
    // A name without an ending is allowed; WriteReport writes it as text, as it does everything
    // but ".xlsx".
    constexpr const char* possible[] = {"", ".xlsx", ".csv", ".txt"};
    if (std::ranges::find(possible, Ending(file)) == std::end(possible))
        throw UsageError{"--output writes a workbook, \"name.xlsx\", or text, \"name.csv\" or \"name.txt\""};
    installation.CheckTarget(file);
}

void WriteReport(TKostFlexReportDescr& report, const PtString& file) {
    // The sums of the liquidity preview hide their rows in print only.
    const bool hasSums = report.m_nTyp == Liquiditaetsvorschau;
    (void)report.SetPrintMod(hasSums ? vxPrintMod::Print : vxPrintMod::Screen);
    // The print mode has changed since the grid was made, and the report takes it up with a new
    // Init.
    Require(report.Init(), noReport);
    const bool isWorkbook = Ending(file) == ".xlsx";
    if (!(isWorkbook ? WriteWorkbook(report, file) : report.WriteFile(file)).Ok())
        throw Failure{"cannot write " + file + "; choose another place with --output"};
    Tell("The report is in " + file);
}

// Goes without a grid: a report of its own class is filled from the same settings item, then set
// up, then written.
void WriteDealerFile(TKostKreis& unit, const PtDate& date, const QZXMLItem& settings, const PtString& file) {
    TVWReportDescr report(unit, nullptr, date, 0);
    Require(report.FillReportByXML(&settings), noReport);
    Require(report.Init(), noReport);
    if (!report.WriteFile(file).Ok()) throw Failure{file + " is not written"};
    Tell("The dealer's report is in " + file);
}

// A report without lines says why, and so does one that sets a cost centre beside itself.
void CheckLines(const Grid& grid, TKostKreis& unit, std::uint32_t compared) {
    // Read errors come first, or a report that could not be read would pass for one without lines.
    Require(grid.Report().GetLesefehler(), noReport);
    Ref<TKostStelle> costCentre;
    const bool isOfOne = grid.Report().GetKostenstelle(costCentre.Out()).Ok();
    // Comes before the test for lines, so comparing a cost centre with itself is refused even
    // where there are values.
    if (isOfOne && costCentre->GetNummer() == compared)
        throw UsageError{"cost centre " + PtString(compared) + " can't be compared with itself"};
    if (!grid.IsEmpty()) return;
    // From here on the report is empty, and the reasons go from the special to the general. The
    // last message is for those who see all cost centres; CheckSeesAll answers the others before
    // it.
    if (isOfOne)
        throw Failure{MerkmaleOf(grid.Report().m_nTyp).zurPrognose
                          ? PtString("there are no values then; \"zerna-host forecast\" sets another month")
                          : "cost centre " + PtString(costCentre->GetNummer()) +
                                " has no values then; choose another --date"};
    if (grid.Report().m_nTyp == Bereichsvergleich)
        throw Failure{"there is no area among the cost centres; choose some with --cost-centre"};
    if (grid.Report().m_nTyp == Liquiditaetsvorschau)
        throw Failure{"there is no liquidity preview: the messages above tell why"};
    CheckSeesAll(unit, "the report has no lines for your cost centres");
    throw Failure{"the report has no lines; see \"zerna-host import --help\""};
}

// Those of single kinds of reports.
void AddSettings(QZXMLItem& settings, const Arguments& arguments, TKostKreis& unit, std::int32_t kind) {
    // By itself it would show a single cost centre.
    if (kind == Abweichungsanalyse && !arguments.Has("definition") && !arguments.Has("cost-centre"))
        settings.AddItem("auswertungsnummer", FirstDefinition(unit));
    // All lines, and forecasts of areas that are what their cost centres come to, as in other reports.
    if (MerkmaleOf(kind).eineReihe) {
        settings.AddItem("trend", "1");
        settings.AddItem("prognoseisoliert", "0");
    }
    if (kind == Liquiditaetsvorschau) {
        // A year unless --periods says otherwise; the 12 is checked against the columns of the
        // report as well.
        settings.AddItem("auswertungsmonate", Periods(arguments, kind, 12));
        for (const char* const sum : {"sumplanein", "sumplanaus"})
            settings.AddItem(sum, arguments.Has("details"));
    }
}

// All checks of options, file, date, definition and numbers come before the grid, which is the
// costly part. The settings have to be complete by then, since the grid makes the report from them
// in its constructor.
void Report(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    if (arguments.Count() == 0) return PrintReports(unit);
    const std::int32_t kind = FindKind(unit, arguments[0]);
    const PtString name = ControlReportName(kind);
    CheckOptions(arguments, kind);
    CheckOutput(arguments, installation);
    PtDate date = ReportDate(arguments, unit);
    // ReportDate has only given a valid start here; the unit's Auswertungsdatum takes its place.
    if (IsOfForecastMonth(kind)) (void)unit.GetAuswertungsdatum(date);
    CheckDefinition(arguments, unit, kind);
    CheckNumbers(arguments, unit, date);
    // Declared before the grid and so destroyed after it, which the grid depends on.
    QZXMLTree file;
    const std::int32_t alternative = installation.Alternative("alternative");
    QZXMLItem& settings = Describe(file, arguments, date, alternative);
    AddSettings(settings, arguments, unit, kind);
    if (arguments.Has("dealer")) return WriteDealerFile(unit, date, settings, arguments.Text("dealer"));
    if (arguments.Has("categories")) ChooseCategories(arguments.Text("categories"), unit, settings);
    TKostAdHocInfo choices;
    // One without definition is about a single cost centre, or a single row.
    const bool isOfRow = MerkmaleOf(kind).eineReihe || !MerkmaleOf(kind).kopfJeStelle;
    const char* const subject = isOfRow ? "rows" : "cost-centre";
    // Asked for as one number just for the check; the value reaches the report through the
    // settings.
    if (!NeedsDefinition(kind)) (void)arguments.Number(subject, 0);
    if (kind == AdHocAuswertung) {
        choices = Choices(arguments, unit, alternative);
        choices.Schreibe(settings);
    }

    // Units count from 0 inside and from 1 in the request: number 0 is "Kost 1", and a forecast is
    // asked for as "Kost 1-Prognose-PropID=1".
    const PtString unitName = "Kost " + PtString(unit.GetKostKreisNr() + 1); // whatever its users call it
    const Grid grid(installation.Project(), file, unitName + "-" + name + "-PropID=" + propertyId);
    // Before Adjust, because --non-empty may take lines away, and a report that is empty for that
    // reason needs none of these messages.
    CheckLines(grid, unit, choices.vglKst);
    Adjust(grid.Report(), arguments);
    if (arguments.Has("output")) return WriteReport(grid.Report(), arguments.Text("output"));
    // Read in full before the titles are printed, so a failure leaves no heading without a table.
    Table lines = grid.Lines();
    std::cout << Printable(Titles(installation, grid).Utf8()) << '\n';
    lines.Print();
}

} // namespace

// The defaults named in these texts are set elsewhere: "plan" in Other, the 12 months in
// AddSettings, the month in ReportDate. Change them together.
const Command reportCommand{
    "report",
    "[NAME]",
    "prints a report, or lists those that there are",
    WithUnit(
        {{"date", "MONTH",
          "the month that it is about, \"06.2025\"; else the last with actual values, or that of forecasts"},
         {"definition", "NUMBER", "which rows, cost centres and columns it has"},
         {"cost-centre", "NUMBERS", "in place of those of the definition, \"100\" or \"100-199;210\""},
         {"rows", "NUMBERS",
          "the same for rows; Prognose and Rolling Forecast take one, the last result without"},
         {"cents", nullptr, "shows amounts to the cent"},
         {"non-empty", nullptr, "leaves out lines without values"},
         {"accounts", nullptr,
          "Kostenstellenliste: before each row the accounts and wage types that it sums up"},
         {"details", nullptr, "Liquiditätsvorschau: also the rows that are paid"},
         {"year", nullptr, "Kostenstellenübersicht mit Konten/LA: the year to date beside the month"},
         {"alternative", "NUMBER", "the plan alternative in place of the plan"},
         {"categories", "NAMES",
          "Kategorien ...: the cost centres of these, \"Region=Nord;Süd\"; all without"},
         {"compare", "WITH",
          "Ad-Hoc-Auswertung: \"plan\" (without), \"last-year\" or the number of a cost centre"},
         {"periods", "NUMBER",
          "Ad-Hoc-Auswertung: so many months instead, from that one on; Liquiditätsvorschau: 12 without"},
         {"dealer", "FILE", "Kostenartenliste: writes what a car dealer reports to the manufacturer instead"},
         {"output", "FILE",
          "writes it as an Excel workbook, \"name.xlsx\", or as text for spreadsheets, \"name.csv\""}}),
    "  zerna-host report Kostenstellenliste --date 06.2025 --cost-centre 100\n"
    "  zerna-host report Prognose --rows 4000 --cost-centre 100\n"
    "  zerna-host report Ad-Hoc-Auswertung --date 03.2025 --cost-centre 100 --compare last-year\n"
    "  zerna-host report Ad-Hoc-Auswertung --date 01.2025 --cost-centre 100 --periods 6\n"
    "  zerna-host report Zielerreichung --rows 4000\n",
    Report,
    Access::Read};
