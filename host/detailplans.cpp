// Detail plans as text files, one for the plan of a row at a cost centre.
#include "detailplans.h"
#include "report.h"

#include "planning/detailplandatei.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/strmfmt.h"

#include <filesystem>

namespace {

// The system tells folders by what stands behind their names.
Path Source(const PtString& name) {
    // Folders are asked for first, so one needs no .csv in its name: "plans" becomes "plans/". A
    // file has to exist and have the extension.
    if (std::filesystem::is_directory(Path(name).Native())) return name + "/";
    if (!TFileSystemTool::ExistFile(name)) throw Failure{"there is no file " + name};
    if (Path(name).Extension() != ".csv") throw Failure{name + " needs a name that ends with .csv"};
    return name;
}

// Loans, assets and projects are planned from this year on.
TKostDetailPlanMngr Manager(TKostKreis& unit, Ref<TKostWJ> year = {}) {
    // An empty year stands for the first fiscal year of the unit; a unit without one ends in a
    // Failure.
    if (!year && !unit.GetFirstWJ(year.Out()).Ok()) throw Failure{noFiscalYear};
    return TKostDetailPlanMngr(*year);
}

} // namespace

// Tells what was imported before it looks at the status, because some files may have been taken
// when a later one fails.
void ImportDetailPlans(Installation& installation, const Arguments& arguments) {
    TKostKreis& unit = installation.Unit();
    Detailplanimport import;
    import.uebernehmen = true;
    import.ersetzen = arguments.Has("replace");
    // Stays empty without --date. The import then gets a null pointer for its year, and Manager
    // falls back on the first one. With --date the variable has to outlive Import, which is handed
    // a bare pointer to it.
    Ref<TKostWJ> year;
    if (arguments.Has("date")) year = FindYear(unit, arguments.Date("date"));
    import.wj = year.Get();
    if (arguments.Has("plan")) import.alternative = installation.Alternative("plan");
    std::vector<Ref<TKostDetailPlan>> plans;
    // The status is kept for later: plans holds what came through even if it is a failure.
    const Status done = Manager(unit, year).Import(Source(arguments[1]), import, plans);
    bool hasClosedMonths = false;
    for (const Ref<TKostDetailPlan>& plan : plans) {
        const TKostDetailPlan::Ort& place = plan->GetOrt();
        // One plan whose year has closed months is enough for the note below, which is then told
        // once for the whole import.
        hasClosedMonths |= plan->GetWJ().GeschlosseneMonate() > 0;
        const std::size_t items = plan->Items().size();
        Tell("Planned by " + PtString(items) + (items == 1 ? " item: " : " items: ") + PtString(place.zeile) +
             " " + unit.GetZeilenBezeichnung(place.zeile, false, -1) + ", " + PtString(place.kst) + " " +
             unit.GetStellenBezeichnung(place.kst, false, -1));
    }
    if (hasClosedMonths) {
        PtDate closed(0);
        (void)unit.GetProject()->GetDateGesperrt(closed);
        Tell("Months up to " + StrmFmt(closed, 5).Text() +
             " are closed and keep their plan. To change it, open them and import with --replace");
    }
    // Success without a single plan means that the folder had nothing to read, which would
    // otherwise pass in silence.
    if (done.Ok() && plans.empty()) throw Failure{"there are no .csv files in " + arguments[1]};
    // Shows when done is a failure: with an empty list nothing came in, with some plans in it the
    // import was cut short.
    const PtString failure = plans.empty() ? "nothing was imported" : "not all files were imported";
    // Has its own message because --replace gets round it; other failures go to Require.
    if (done == Detailplandatei::SchonDa)
        throw Failure{failure + "; --replace puts a plan in the place of the one that is there"};
    Require(done, failure);
}

// Writes the plans that have the chosen alternative and whose cost centre the user may see. With
// none left, the folder is still made and the count told is 0.
void ExportDetailPlans(Installation& installation, const Arguments& arguments) {
    TKostKreis& unit = installation.Unit();
    const std::int32_t alternative = installation.Alternative("alternative");
    std::vector<KostDPlanInfo> plans = Manager(unit).GetPlaene();
    // Goes before the check of visibility, so that hidden counts just plans of this alternative
    // and the last message doesn't speak of others.
    std::erase_if(plans, [&](const KostDPlanInfo& plan) { return !plan.Hat(alternative); });
    const std::size_t hidden =
        std::erase_if(plans, [&](const KostDPlanInfo& plan) { return !IsVisible(unit, plan.kst); });
    const Path folder = arguments[1] + "/";
    Require(TFileSystemTool::MakePath(folder), "the folder can't be made");
    Require(Manager(unit).Export(folder, plans, alternative), "not all detail plans were written");
    Tell("Detail plans written to " + arguments[1] + ": " + PtString(plans.size()));
    if (hidden) Tell("Left out, of cost centres that you may not see: " + PtString(hidden));
}
