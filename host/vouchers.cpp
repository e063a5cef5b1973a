// What stands behind a figure of the reports. A report of that one figure tells.
#include "report.h"

#include "voucher.h"

#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"
#include "reports/berichte.h"
#include "reports/kostenstellenliste.h"
#include "rows/kostzeile.h"
#include "utilbox/strmfmt.h"
#include "values/belegliste.h"

#include <algorithm>

namespace {

struct Figure {
    std::uint32_t row;
    Ref<TKostStelle> costCentre;
    bool year; // since its begin
};

// The number is turned into an unsigned one only after GetZeile has found a row for it, so a
// mistyped number ends here and doesn't become some other row.
std::uint32_t Asked(const PtString& row, TKostKreis& unit) {
    const std::int32_t number = Arguments::ToNumber(row);
    Ref<TKostZeile> zeile;
    if (!unit.GetZeile(zeile.Out(), number).Ok())
        throw Failure{"there is no row " + row + "; see \"zerna-host list rows\""};
    return static_cast<std::uint32_t>(number);
}

// Builds a report with one row and one column, so that the figure is computed as in any cost
// centre list. The column covers either the month or the fiscal year up to it.
Ref<TKostFlexReportDescr> MakeReport(TKostKreis& unit, const Figure& figure, const PtDate& date) {
    const auto rows = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, unit);
    const auto columns = MakeRef<TKostSpaltenSchema>(TKostSpaltenSchema::ErstesEingebautes, 0);
    rows->AddTail({figure.row});
    TKostSpaltenSchema::sSpalte& column = columns->AddSpalte();
    column.op[0].zeitraum = figure.year ? ZeitLaufendesJahr : ZeitMonat;
    column.nachkomma = 2;
    const auto definition = MakeRef<TKostAuswertung>(rows.Get(), nullptr, columns.Get(), unit);
    Ref<TKostFlexReportDescr> report;
    Status made = CreateBericht(unit, Kostenstellenliste, definition.Get(), date, 0, report.Out());
    if (made.Ok()) {
        // The cast fits because CreateBericht was asked for a Kostenstellenliste. The cost centre
        // has to be set before Init, which otherwise wouldn't know whose figure is meant.
        report.As<TKoLiReportDescr>()->SetKostenstelle(figure.costCentre.Get());
        made = report->Init();
    }
    Require(made, "the figure can't be computed");
    return report;
}

// `inReports` is the figure that they stand behind.
void Print(TKostBelegContainer& vouchers, const std::optional<double>& inReports = {}) {
    vouchers.RechneSaldo();
    // Texts are compared below, not the numbers, so a difference too small to be shown adds no
    // second line: 100.001 and 100 both read "100,00". Without a value in `inReports` the two
    // texts are the same.
    const PtString sum = AmountText(vouchers.saldo), figure = AmountText(inReports.value_or(vouchers.saldo));
    Table table = VoucherTable(vouchers.GetList());
    table.Space();
    // Seven cells put the sum under "Amount", the seventh column of VoucherTable; a change of the
    // columns there has to be followed here.
    table.Add({"", "Sum", "", "", "", "", sum}, true);
    // Values may also be entered without vouchers.
    if (!(sum == figure)) table.Add({"", "In reports", "", "", "", "", figure});
    table.Print();
}

// They are in no figure until they are distributed.
void PrintWithoutCostCentre(const Arguments& arguments, TKostKreis& unit) {
    CheckSeesAll(unit, "postings without a cost centre may go to any of them");
    const PtDate date = ReportDate(arguments, unit);
    // Begin and end are the same month unless --year moves the begin: for 06.2025 in a year that
    // starts in January, the question then covers January to June.
    Belegfrage question{.stellen = {{0}}, .von = date, .bis = date, .art = Belegfrage::Alle};
    if (arguments.Has("year")) question.von = FindYear(unit, date)->GetBeginn();
    TKostBelegContainer vouchers;
    Status found = unit.GetBelegzeilen(Asked(arguments[0], unit), question.zeilen.emplace());
    if (found.Ok()) found = unit.GetBelege(question, vouchers);
    Require(found, "the vouchers can't be read");
    if (vouchers.GetCount() == 0)
        throw Failure{"row " + arguments[0] + " has no postings without a cost centre there"};
    vouchers.SortBelege(true, TKostBelegContainer::Betrag, false);
    Print(vouchers);
}

// What was consolidated stands there as one amount for each member and cost centre.
void PrintOfMembers(TKostKreis& unit, const TKostBelegContainer& consolidated) {
    TKostBelegContainer vouchers;
    // The status is kept until the vouchers that could be read are printed. A failed read is
    // reported before an empty list, since it may be the reason for that.
    const Status read = unit.ExtendListBelege(consolidated, vouchers);
    vouchers.SortBelege(true, TKostBelegContainer::Betrag, false);
    if (vouchers.GetCount() > 0) Print(vouchers, consolidated.saldo);
    if (!read.Ok()) throw Failure{"there are others that can't be read or that you may not see"};
    if (vouchers.GetCount() == 0) throw Failure{"no members have vouchers behind this figure"};
}

void Vouchers(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    // Has to come before FindCostCentre, as 0 stands for no cost centre at all.
    if (arguments[1] == "0") return PrintWithoutCostCentre(arguments, unit);
    const Figure figure{Asked(arguments[0], unit), FindCostCentre(unit, arguments[1]), arguments.Has("year")};
    const auto report = MakeReport(unit, figure, ReportDate(arguments, unit));
    const auto& lines = report->Zeilen();
    const auto line = std::ranges::find(lines, figure.row, [](const auto& each) { return each->zeile; });
    TKostBelegContainer vouchers;
    // Column 0 is the only one that MakeReport adds. A row that isn't in the report is sorted out
    // first, so the end of the lines is never dereferenced.
    const bool found = line != lines.end() && report->GetBelege(**line, 0, vouchers) >= 0;
    // Read errors are reported first; otherwise a figure that couldn't be read would be explained
    // as one without vouchers.
    Require(report->GetLesefehler(), "the figure can't be computed");
    if (!found)
        throw Failure{"row " + arguments[0] +
                      " has no vouchers that add up to it; if it is computed, ask for the rows of its "
                      "formula, see \"zerna-host list rows\""};
    if (arguments.Has("members")) return PrintOfMembers(unit, vouchers);
    // The balance is copied into the argument before Print calls RechneSaldo, which works it out
    // anew from the vouchers. So the figure of the report is kept, and the two can be compared.
    Print(vouchers, vouchers.saldo);
}

} // namespace

const Command vouchersCommand{
    "vouchers",
    "ROW COST-CENTRE",
    "shows the vouchers behind a figure, the largest first",
    WithUnit({{"date", "MONTH", "of the figure, \"06.2025\"; the last with actual values without"},
              {"year", nullptr, "from the begin of the fiscal year to that month"},
              {"members", nullptr, "of a group: those of the clients that it adds up"}}),
    "  zerna-host vouchers 4000 100 --date 06.2025\n"
    "\n"
    "0 in place of the cost centre shows postings that have none yet.\n",
    Vouchers,
    Access::Read};
