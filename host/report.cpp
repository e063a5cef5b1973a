// Reports as the system's report files show them. The settings go into such a file, which stays in memory,
// and its data item answers what stands in the grid.
#include "report.h"

#include "table.h"

#include "fwcore/monatjahr.h"
#include "hostitems/kddeitem.h"
#include "project/kostkreis.h"
#include "reports/berichte.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <array>
#include <iostream>

PtDate ReportDate(const Arguments& arguments, TKostKreis& unit) {
    PtDate date = arguments.Date("date");
    if (date.IsEmpty()) (void)unit.GetAuswertungsdatum(date);
    Ref<TKostWJ> year;
    if (!unit.GetKostWJAt(date, year.Out()).Ok())
        throw Failure{"no fiscal year has this date; see \"zerna-host list years\""};
    return TMonatJahr::LetzterTag(date);
}

namespace {

constexpr const char* propertyId = "1"; // of the file's only item

// --- what there is

std::vector<std::int32_t> Kinds(TKostKreis& unit) {
    constexpr std::int32_t last = KostenartenuebersichtKategorien;
    std::vector<std::int32_t> kinds;
    for (std::int32_t kind = 1; kind <= last; ++kind) {
        Ref<TKostFlexReportDescr> report;
        if (CreateBericht(unit, kind, nullptr, PtDate(0), 0, report.Out()).Ok()) kinds.push_back(kind);
    }
    return kinds;
}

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
    const std::vector<std::int32_t> kinds = Kinds(unit);
    const auto found = std::ranges::find_if(kinds, [&](std::int32_t kind) {
        return kind == ControlReportConst(name) ||
               name.Compare(ControlReportName(kind), -1, TextMode::IgnoreCase) == 0;
    });
    if (found == kinds.end())
        throw Failure{"there is no report \"" + name + "\"; \"zerna-host report\" lists them"};
    return *found;
}

void CheckDefinition(const Arguments& arguments, TKostKreis& unit) {
    TKostAuswertungen definitions(unit);
    Ref<TKostAuswertung> definition;
    if (!arguments.Has("definition")) {
        if (definitions.GetNum() == 0)
            throw Failure{
                "the unit has no report definition yet; --definition 1002000100 shows the months of "
                "the year"};
        return;
    }
    const std::int32_t number = arguments.Number("definition", 0);
    if (!definitions.Get(static_cast<std::uint32_t>(number), definition.Out()).Ok())
        throw Failure{"there is no report definition " + PtString(number) +
                      "; \"zerna-host report\" lists them"};
}

std::int32_t Alternative(const Arguments& arguments, const TKostProjectImp& project) {
    const std::int32_t number = arguments.Number("alternative", 0);
    PtString name, shortName;
    if (project.GetSimulationBez(number, name, shortName, -1) != number)
        throw Failure{"there is no plan alternative " + PtString(number)};
    return number;
}

// Its item says what a user chooses for a report in a file.
void Describe(QZXMLTree& file, const Arguments& arguments, const PtDate& date, std::int32_t alternative) {
    QZXMLItem& item = file.GetRootItem()->AddItem("velmora-bericht").AddItem("item");
    item.SetParam("PropertyID", propertyId);
    item.SetParam("name", arguments[0]);
    QZXMLItem& settings = item.AddItem("Property");
    settings.AddItem("datum", StrmFmt(date, 2).Text());
    settings.AddItem("simulation", alternative);
    if (arguments.Has("definition")) settings.AddItem("auswertungsnummer", arguments.Text("definition"));
    settings.AddItem("auswahl", arguments.Has("cost-centre") ? "1" : "0");
    if (!arguments.Has("cost-centre")) return;
    settings.AddItem("kstmodus", "2");
    settings.AddItem("kstliste", arguments.Text("cost-centre"));
}

// --- the grid

class Grid {
public:
    Grid(KDDEItem& item, const PtString& report)
        : m_item(item)
        , m_columns(Ask("ControlViewColCount", report).ToInt()) {}

    bool IsEmpty() const { return m_columns == 0 || Count("ControlViewRowCount") == 0; }
    PtString Title() const { return Ask("ControlViewUeberschrift1"); }
    void Print() const;

private:
    // What the answer holds counts, whatever status came with it.
    PtString Ask(const char* question, const PtString& request = {}) const {
        StrmFmt answer;
        (void)m_item.Ask(question, request, answer);
        return answer.Text();
    }
    std::int32_t Count(const char* question) const { return Ask(question).ToInt(); }
    std::vector<TableColumn> Columns() const;
    void AddLine(Table& table, std::int32_t line) const;

    KDDEItem& m_item;
    std::int32_t m_columns;
};

std::vector<TableColumn> Grid::Columns() const {
    constexpr std::array titles{"ControlViewColTitle", "ControlViewColTitle2", "ControlViewColTitle3",
                                "ControlViewColTitle4"};
    const std::int32_t texts = Count("ControlViewFixeSpalten"), lines = Count("ControlViewTitleCount");
    std::vector<TableColumn> columns;
    for (std::int32_t i = 0; i < m_columns; ++i) {
        TableColumn& column =
            columns.emplace_back(TableColumn{{}, i < texts ? TableColumn::Text : TableColumn::Value});
        for (std::int32_t line = 0; line < lines; ++line)
            column.heading += (line ? "\n" : "") + Ask(titles[static_cast<std::size_t>(line)], i);
    }
    return columns;
}

void Grid::AddLine(Table& table, std::int32_t line) const {
    std::vector<PtString> cells;
    for (std::int32_t i = 0; i < m_columns; ++i)
        cells.push_back(Ask("ControlViewRowCol", PtString(line) + "-" + i));
    const bool blank = std::ranges::all_of(cells, &PtString::IsEmpty);
    const PtString format = Ask("ControlViewColFormat", PtString(line) + "-0");
    const bool heading = format.EndsWith(";Überschrift");
    const PtString letters = format.Mid(PtString("Formatkombination").Length());
    if (blank || heading) table.Space();
    if (!blank) table.Add(std::move(cells), heading || letters.Contains("F"));
    if (!heading && letters.Contains("A")) table.Space();
}

void Grid::Print() const {
    Table table(Columns());
    const std::int32_t lines = Count("ControlViewRowCount");
    for (std::int32_t line = 0; line < lines; ++line) AddLine(table, line);
    table.Print();
}

// --- the command

void WriteReport(TKostFlexReportDescr& report, const PtString& file) {
    (void)report.SetPrintMod(vxPrintMod::Screen);
    if (!report.Init().Ok() || !report.WriteFile(file).Ok())
        throw Failure{"cannot write " + file + "; choose another place with --output"};
    std::cerr << "The report is in " << file << '\n';
}

void Report(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    if (arguments.Count() == 0) return PrintReports(unit);
    const PtString name = ControlReportName(FindKind(unit, arguments[0]));
    const PtDate date = ReportDate(arguments, unit);
    CheckDefinition(arguments, unit);
    QZXMLTree file;
    Describe(file, arguments, date, Alternative(arguments, installation.Project()));

    Ref<TObject> object;
    Require(installation.Project().GetInterface({0, 0, 41}, object.Out()), "there are no reports");
    auto& item = static_cast<KDDEItem&>(*object);
    item.SetBericht(&file);
    const Grid grid(item, unit.GetBez() + "-" + name + "-PropID=" + propertyId);
    if (grid.IsEmpty())
        throw Failure{"the report has no lines; see \"zerna-host list rows\" and \"list cost-centres\""};
    if (arguments.Has("output")) return WriteReport(*item.GetBericht(), arguments.Text("output"));
    std::cout << item.GetBericht()->GetBezeichnung() << "\n\n";
    grid.Print();
}

} // namespace

const Command reportCommand{
    "report",
    "[NAME]",
    "prints a report, or lists those that there are",
    WithUnit({{"date", "MONTH", "the month that it is about, \"06.2025\""},
              {"definition", "NUMBER", "which rows, cost centres and columns it has"},
              {"cost-centre", "NUMBERS", "in place of those of the definition, \"100\" or \"100-199;210\""},
              {"alternative", "NUMBER", "the plan alternative in place of the plan"},
              {"output", "FILE", "writes it as a text file for spreadsheets"}}),
    "  zerna-host report Kostenstellenliste --date 06.2025 --cost-centre 100\n",
    Report};
