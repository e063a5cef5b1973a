// What the loans of a row cost and when they are repaid, or how its assets are written off.
#include "report.h"
#include "table.h"

#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/investitionsplan.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"

namespace {

class Schedule {
public:
    Schedule(std::vector<TableColumn> columns, bool byMonth)
        : m_table(std::move(columns))
        , m_byMonth(byMonth) {}

    void Add(TMonatJahr month, const std::vector<double>& amounts) {
        std::vector<PtString> cells{m_byMonth ? StrmFmt(month.Datum(), 5).Text()
                                              : PtString(month.Datum().m_sJahr)};
        for (const double amount : amounts) cells.push_back(AmountText(amount));
        m_table.Add(std::move(cells));
    }
    void Print() { m_table.Print(); }

private:
    Table m_table;
    bool m_byMonth;
};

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
    const auto rates = loan ? byMonth ? MonthsOf(loan->GetTilgungsplan()) : loan->GetTilgungsplan().Jahre()
                       : byMonth ? plan.Monate(all)
                                 : plan.Jahre(all);
    Schedule schedule({{byMonth ? "Month" : "Year"},
                       {"Debt", TableColumn::Value},
                       {"Interest", TableColumn::Value},
                       {"Repayment", TableColumn::Value},
                       {"Debt left", TableColumn::Value}},
                      byMonth);
    for (const DarlehenRate& rate : rates)
        schedule.Add(rate.monat, {rate.stand, rate.zins, rate.tilgung, rate.Restschuld()});
    schedule.Print();
}

void PrintAssets(const TKostDetailInvestPlng& plan, const Ref<TKostDetailInvest>& asset, bool byMonth) {
    const auto rates = asset     ? byMonth ? asset->Rechne().Monate() : asset->Rechne().Jahre()
                           : byMonth ? plan.Monate()
                                 : plan.Jahre();
    Schedule schedule({{byMonth ? "Month" : "Year"},
                       {"Value", TableColumn::Value},
                       {"Depreciation", TableColumn::Value},
                       {"Extra", TableColumn::Value},
                       {"Value left", TableColumn::Value}},
                      byMonth);
    for (const AbschreibRate& rate : rates)
        schedule.Add(rate.monat, {rate.buchwert, rate.regulaer, rate.sonder, rate.Restwert()});
    schedule.Print();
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
