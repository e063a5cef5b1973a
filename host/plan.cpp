// The plan of a row, as a controller enters it: a month, a year, or that of an area, which is handed down.
#include "report.h"
#include "table.h"

#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "planning/detailplanmngr.h"
#include "planning/infoplan.h"
#include "project/kostkreis.h"
#include "rows/kostart.h"
#include "utilbox/strmfmt.h"

#include <set>

namespace {

constexpr const char* notPlanned = "nothing was planned";

// What showing and entering both need, found from the arguments. The order of the members matters:
// costCentre, year and access are initialised from unit, which therefore comes first.
struct Plan {
    Plan(const Arguments& arguments, Installation& installation)
        : unit(installation.Unit())
        , costCentre(FindCostCentre(unit, arguments[1]))
        , year(FindYear(unit, ReportDate(arguments, unit)))
        , access(unit) {
        CheckIsVisible(unit, *costCentre);
        if (!unit.GetZeile(row.Out(), Arguments::ToNumber(arguments[0])).Ok())
            throw Failure{"there is no row " + arguments[0] + "; see \"zerna-host list rows\""};
        // The cell takes the year's number less one, and means the whole year until Enter puts a
        // month into it.
        cell = {row->GetNummer(), costCentre->GetNummer(), year->GetNummer() - 1, Planzelle::Jahr,
                installation.Alternative("alternative")};
        // A Statistik has quantities only, so its values count as such without --quantity too.
        isQuantity = arguments.Has("quantity") || row->IsStatistik();
    }
    Planwert Kind() const { return isQuantity ? Planwert::Menge : Planwert::Betrag; }
    // Null for a row that is no Kostenart; who calls this has to test for it.
    const TKostArt* CostType() const {
        return row->IsKostenart() ? dynamic_cast<const TKostArt*>(row.Get()) : nullptr;
    }
    bool IsInPercent() const { return CostType() && CostType()->IsProzPlanung() && !isQuantity; }

    TKostKreis& unit;
    Ref<TKostStelle> costCentre;
    Ref<TKostWJ> year;
    Ref<TKostZeile> row;
    TKostInfoPlan access;
    Planzelle cell;
    bool isQuantity = false;
};

// --- showing it

PtString Value(Plan& plan, Planwert kind, std::int32_t period) {
    // A value that can't be read leaves its place in the table empty, and the rest is still shown.
    double value = 0;
    return plan.access.GetWert(value, kind, plan.cell.In(period)).Ok() ? AmountText(value) : PtString();
}

void Show(Plan& plan) {
    const TKostArt* const costType = plan.CostType();
    const bool inPercent = plan.IsInPercent();
    // An area adds up amounts.
    const bool isConverted = inPercent || (costType && costType->GetPlaneingabeWaehrung() &&
                                           !plan.isQuantity && !plan.costCentre->IsBereich());
    // The currency is asked for only where isConverted holds without inPercent, which implies that
    // costType is not null. Without conversion the second column keeps its place, with an empty
    // heading and empty values.
    Table table({{"Month"},
                 {inPercent     ? "Plan in %"
                  : isConverted ? "Plan in " + costType->GetWaehrungISO()
                                : "Plan",
                  TableColumn::Value},
                 {isConverted ? "Amount" : "", TableColumn::Value},
                 {"Actual", TableColumn::Value}});
    const auto add = [&](const PtString& name, std::int32_t period, bool bold) {
        table.Add({name, Value(plan, plan.Kind(), period),
                   isConverted ? Value(plan, Planwert::BetragInHauswaehrung, period) : PtString(),
                   Value(plan, plan.isQuantity ? Planwert::Istmenge : Planwert::Ist, period)},
                  bold);
    };
    // Period 0 is the first month of the fiscal year and not January: in a year that begins in
    // July, period 2 is September.
    for (std::int32_t month = 0; month < plan.year->GetAnzahlPerioden(); ++month)
        add(StrmFmt(TMonatJahr::Verschoben(plan.year->GetBeginn().Monat(), month), 5).Text(), month, false);
    table.Space();
    // Read as a value of its own and not added up from the lines above, from which it can differ.
    add("Year", Planzelle::Jahr, true);
    table.Print();
    if (plan.costCentre->WaehltPerDatum(plan.unit))
        Tell("The year is that of the cost centres which the area has in its last month, and not the sum "
             "of the months above");
}

// --- entering it

void RequirePlanned(Status entered) {
    // Answers that only planning gives get their own words here; the others, success among them,
    // go on to Require. Gesperrt is passed on as Status::Locked, so that it reads like other
    // locks.
    switch (entered) {
    case TKostInfoPlan::ZuKlein:
        throw Failure{"the closed months of the year have more than that, or the opposite; " +
                      PtString(notPlanned)};
    case TKostInfoPlan::NochNichtGueltig:
    case TKostInfoPlan::Abgeschlossen:
        throw Failure{"the plan alternative doesn't hold for this year"};
    case TKostInfoPlan::Risikosimulation:
        throw Failure{"a risk simulation follows from the plan and its risks, and takes no values"};
    case TKostInfoPlan::Gesperrt:
        Require(Status::Locked, notPlanned);
        break;
    default:
        Require(entered, notPlanned);
    }
}

// What the cost centres share by: what they have in a row, as planned or else as it was, also in the year
// before. Without row it is their plan, and those of an area without plan get equal parts.
Planbezug FindShares(Plan& plan, std::uint32_t by, TKostInfoPlan::Stellenliste& costCentres) {
    // The order is the preference: the first kind with a sum other than zero wins. If row "by" has
    // no plan but actual values of 500, the area is shared by Planbezug::Ist, and the year before
    // is not looked at.
    const std::vector<Planbezug> kinds =
        by ? std::vector{Planbezug::Plan, Planbezug::Ist, Planbezug::IstVorjahr}
           : std::vector{Planbezug::Plan, Planbezug::Gleich};
    for (const Planbezug kind : kinds) {
        // This also fills costCentres, which HandDown saves with, so the list and the kind that is
        // returned belong together.
        const auto sums = plan.access.GetBerSumPosNegAndFillKStVal(costCentres, plan.cell, kind, by);
        if (!IsNull(sums.positive + sums.negative)) return kind;
    }
    // Told apart from the failure below, because without cost centres no choice of row would help.
    if (costCentres.empty())
        throw Failure{
            "the area has no cost centres, or none that you may see, and its plan would go to them"};
    throw Failure{"no cost centre has anything in row " + PtString(by) + " this year or the year before"};
}

// The second half of planning an area: Enter has to enter the amount in plan.access before, as
// this only distributes and saves what is there. A "by" of 0 means that no row was given.
void HandDown(Plan& plan, std::uint32_t by) {
    TKostInfoPlan::Stellenliste costCentres;
    const Planbezug kind = FindShares(plan, by, costCentres);
    // Who shares a year by the plan keeps its own months.
    const bool keepsMonths = !plan.cell.IsMonat() && !by && kind == Planbezug::Plan;
    bool isEven = false;
    // For a single month, with --by or with equal parts, the months are shared as those of the
    // area (WieBereich). Only a year shared by the existing plan takes Monatsanteil::Plan.
    RequirePlanned(plan.access.SaveCurrentPlan(plan.cell, costCentres,
                                               keepsMonths ? Monatsanteil::Plan : Monatsanteil::WieBereich,
                                               plan.unit.PlanR(), isEven));
}

// Refuses combinations of row, cost centre and options that can't be planned. Enter calls it
// first, before it reads the amount or touches the plan.
void CheckCell(const Plan& plan, bool isShared) {
    if (plan.row->IsErgebniszeile() || plan.row->IsText())
        throw Failure{"row " + PtString(plan.row->GetNummer()) +
                      " is not planned itself; plan the rows that it is made of"};
    const TKostArt* const costType = plan.CostType();
    // False also for rows that are no Kostenart, so a Statistik can't be planned for an area
    // either. Percentages and amounts in another currency are ruled out because an area adds up
    // its cost centres.
    const bool isAmount = costType && !costType->IsProzPlanung() && !costType->GetPlaneingabeWaehrung();
    if (plan.costCentre->IsBereich() && (!isAmount || plan.isQuantity))
        throw Failure{"only amounts can be planned for an area; choose one of its cost centres"};
    if (isShared && !plan.costCentre->IsBereich())
        throw Failure{"--by shares the plan of an area, and " + PtString(plan.costCentre->GetNummer()) +
                      " is none"};
}

// It says item by item what the plan of its row is made of, which another amount would contradict.
void RequireNoDetailPlan(const Plan& plan) {
    // Planning an area reaches its members, so each of them is looked up besides the area itself.
    std::set<std::uint32_t> costCentres{plan.costCentre->GetNummer()};
    // Members can change during the year. A month takes those of that month, and a whole year
    // those of its last month, which is also what the year's line in Show goes by.
    const PtDate month = plan.cell.IsMonat()
                             ? TMonatJahr::Verschoben(plan.year->GetBeginn().Monat(), plan.cell.periode)
                             : plan.year->GetEnde().Monat();
    if (plan.costCentre->IsBereich())
        for (const Ref<TKostStelle>& member : plan.costCentre->GetUnterKSt(plan.unit, month, month))
            costCentres.insert(member->GetNummer());
    for (const auto& [row, costCentre] : TKostDetailPlanMngr(*plan.year).GetGeplante(plan.cell.alternative))
        if (row == plan.cell.zeile && costCentres.contains(costCentre))
            throw Failure{"row " + PtString(row) + " of cost centre " + PtString(costCentre) +
                          " has a detail plan, which this would hide; change its file and import that with "
                          "--replace (\"zerna-host export detail-plans\" writes it)"};
}

// All checks come before SetPlanErfassWert, so that a refused input has changed nothing. The
// period has to be in the cell before RequireNoDetailPlan, which chooses the members of an area by
// it.
void Enter(const Arguments& arguments, Plan& plan) {
    CheckCell(plan, arguments.Has("by"));
    const double amount = Arguments::ToAmount(arguments[2]);
    const PtDate date = ReportDate(arguments, plan.unit);
    // A single month must be open itself. For a year it is enough that one month is still open,
    // and the cell stays at Planzelle::Jahr.
    if (!arguments.Has("year")) {
        RequireOpen(*plan.year, date);
        // Counts from 0: in a year that begins in January, 03.2025 is period 2.
        plan.cell.periode = plan.year->PeriodeOf(date).Index();
    } else if (plan.year->GeschlosseneMonate() == plan.year->GetAnzahlPerioden()) {
        throw Failure{"all months of the year are closed; " + PtString(notPlanned)};
    }
    if (!plan.isQuantity) RequireNoDetailPlan(plan);
    const bool isArea = plan.costCentre->IsBereich();
    // Has to come before the amount is entered: for an area that step is only preparation, and
    // HandDown does the saving.
    if (isArea) (void)plan.access.SetCacheOnly(true);
    RequirePlanned(plan.access.SetPlanErfassWert(amount, plan.Kind(), plan.cell));
    if (isArea) HandDown(plan, static_cast<std::uint32_t>(arguments.Number("by", 0)));
    Tell("Planned " + AmountText(amount) + (plan.IsInPercent() ? " %" : "") + " for " +
         (arguments.Has("year") ? "the year from " + StrmFmt(plan.year->GetBeginn(), 5).Text()
                                : StrmFmt(date, 5).Text()) +
         ": " + arguments[0] + " " + plan.row->GetBezeichnung(-1) + ", " + arguments[1] + " " +
         plan.costCentre->GetBezeichnung(-1));
}

void RunPlan(const Arguments& arguments) {
    // An amount is what tells entering from showing. Entering needs the month to be named, and
    // this is checked before the installation is opened.
    if (arguments.Count() > 2 && !arguments.Has("date"))
        throw UsageError{"--date says which month is planned, or with --year a month of the year"};
    Installation installation(arguments);
    Plan plan(arguments, installation);
    // The command itself asks for Access::Read, which is enough to show a plan. The right to write
    // is required only with an amount, and before Enter runs.
    if (arguments.Count() > 2) installation.CheckRight(Access::Write);
    if (arguments.Count() > 2)
        Enter(arguments, plan);
    else
        Show(plan);
}

} // namespace

const Command planCommand{
    "plan",
    "ROW COST-CENTRE [AMOUNT]",
    "plans an amount for a month or a year, or shows what is planned",
    WithUnit(
        {{"date", "MONTH", "that is planned, \"03.2025\"; without amount any month of the year"},
         {"year", nullptr, "the amount is that of the whole fiscal year, and is shared among its months"},
         {"quantity", nullptr, "the amount is a quantity"},
         {"by", "ROW", "shares the plan of an area by what its cost centres have in this row"},
         {"alternative", "NUMBER", "of this plan alternative"}}),
    "  zerna-host plan 4000 100 1200 --date 03.2025\n"
    "  zerna-host plan 4000 100 90000 --date 01.2025 --year\n"
    "  zerna-host plan 4000 100 --date 01.2025\n"
    "\n"
    "A year's amount is shared as its months are planned so far, or equally; plan 0 for the year to begin\n"
    "anew. Each month has the quantity of a Statistik that is not added up over months, such as employees.\n"
    "What is planned for an area goes to its cost centres. Without --by they share it as they have\n"
    "planned the row so far, or equally. A row with a detail plan is planned by that.\n",
    RunPlan,
    Access::Read};
