// What the loans of a row cost and when they are repaid, or how its assets are written off.
#include "report.h"
#include "table.h"

#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"

#include <array>

namespace {

// A line for each month or year.
template<class Rates, class F>
void Print(const Rates& rates, bool byMonth, const std::array<const char*, 4>& headings, F amounts) {
    std::vector<TableColumn> columns{{byMonth ? "Month" : "Year"}};
    for (const char* const heading : headings) columns.push_back({heading, TableColumn::Value});
    Table table(std::move(columns));
    for (const auto& rate : rates) {
        const PtDate month = rate.monat.Datum();
        std::vector<PtString> cells{byMonth ? StrmFmt(month, 5).Text() : PtString(month.m_sJahr)};
        for (const double amount : amounts(rate)) cells.push_back(AmountText(amount));
        table.Add(std::move(cells));
    }
    table.Print();
}

// Empty for a whole plan.
Ref<TKostDetailItem> ChosenItem(const TKostDetailPlan& plan, const Arguments& arguments) {
    if (arguments.Count() < 3) return {};
    TKostDetailItem* const item = plan.Get(static_cast<std::uint32_t>(Arguments::ToNumber(arguments[2])));
    if (!item) throw Failure{"the plan has no item " + arguments[2]};
    return Ref<TKostDetailItem>::Hold(item);
}

// As they are planned: the disagio is paid in the first one.
std::vector<DarlehenRate> MonthsOf(const Tilgungsplan& loan) {
    std::vector<DarlehenRate> months = loan.Monate();
    if (!months.empty()) months.front().zins = Gerundet(months.front().zins + loan.Aufnahme().zins);
    return months;
}

void PrintLoans(const TKostDetailFinanzPlng& plan, const Ref<TKostDetailFinanz>& loan, bool byMonth) {
    constexpr auto all = TKostDetailFinanzPlng::Horizont::Planung;
    const auto months = [&] { return loan ? MonthsOf(loan->GetTilgungsplan()) : plan.Monate(all); };
    const auto years = [&] { return loan ? loan->GetTilgungsplan().Jahre() : plan.Jahre(all); };
    Print(byMonth ? months() : years(), byMonth, {"Debt", "Interest", "Repayment", "Debt left"},
          [](const DarlehenRate& rate) {
              return std::array{rate.stand, rate.zins, rate.tilgung, rate.Restschuld()};
          });
}

void PrintAssets(const TKostDetailInvestPlng& plan, const Ref<TKostDetailInvest>& asset, bool byMonth) {
    const auto months = [&] { return asset ? asset->Rechne().Monate() : plan.Monate(); };
    const auto years = [&] { return asset ? asset->Rechne().Jahre() : plan.Jahre(); };
    Print(byMonth ? months() : years(), byMonth, {"Value", "Depreciation", "Extra", "Value left"},
          [](const AbschreibRate& rate) {
              return std::array{rate.buchwert, rate.regulaer, rate.sonder, rate.Restwert()};
          });
}

void ShowSchedule(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    const Ref<TKostStelle> costCentre = FindCostCentre(unit, arguments[1]);
    CheckIsVisible(unit, *costCentre);
    const Ref<TKostWJ> year = FindYear(unit, ReportDate(arguments, unit));
    Ref<TKostDetailPlan> plan;
    const Status found = TKostDetailPlanMngr(*year).GetDetailPlan(
        plan.Out(), *year,
        {static_cast<std::uint32_t>(Arguments::ToNumber(arguments[0])), costCentre->GetNummer(),
         installation.Alternative("alternative")});
    if (found != Status::NotFound) Require(found, "the detail plan can't be read");
    const auto loans = plan.As<TKostDetailFinanzPlng>();
    const auto assets = plan.As<TKostDetailInvestPlng>();
    if ((!loans && !assets) || plan->Items().empty())
        throw Failure{"row " + arguments[0] + " has no loans or assets at cost centre " + arguments[1]};
    const Ref<TKostDetailItem> item = ChosenItem(*plan, arguments);
    if (loans)
        PrintLoans(*loans, item.As<TKostDetailFinanz>(), arguments.Has("months"));
    else
        PrintAssets(*assets, item.As<TKostDetailInvest>(), arguments.Has("months"));
}

} // namespace

const Command scheduleCommand{
    "schedule",
    "ROW COST-CENTRE [ITEM]",
    "shows how the loans of a detail plan are repaid, or how its assets are written off",
    WithUnit({{"months", nullptr, "month by month; by calendar year without"},
              {"alternative", "NUMBER", "as this plan alternative has them"}}),
    "  cat >loan.csv <<END\n"
    "  Finanzierungsplanung (Kostenstelle: 100, Zinszeile: 4000)\n"
    "  Nr;Art;Bez;AufnDat;Betrag;Disagio;Tilgung;Zinszahlg;Laufzeit;Restschuld;Liq-Kz;Kommentar\n"
    "  1;Annuitätendarlehen;Halle;M03.2025;120000;0;0;0;M02.2035;0;1;\n"
    "  1;XZI1;;;4,5;;;;;;;\n"
    "  END\n"
    "  zerna-host import detail-plans loan.csv\n"
    "  zerna-host schedule 4000 100\n"
    "\n"
    "A whole plan is shown for some years behind the last fiscal year, a single item to its end.\n",
    ShowSchedule,
    Access::Read};
