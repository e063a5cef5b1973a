// The two units of a client as a whole: their data go, or they change places. Without --yes both commands
// only show what would become of it.
#include "installation.h"

#include "fwcore/berichtsablage.h"
#include "fwcore/jobkette.h"
#include "project/kostkreis.h"

#include <iostream>

namespace {

constexpr const char* why = "this concerns all cost centres";

void Show(const char* heading, const std::vector<PtString>& names) {
    if (names.empty()) return;
    std::cout << heading << ":\n";
    for (const PtString& name : names) std::cout << "  " << name.Utf8() << '\n';
}

std::vector<PtString> ReportNames(const TKostProjectImp& project) {
    std::vector<Bericht> reports;
    (void)project.GetBerichte(reports); // there may be none
    std::vector<PtString> names;
    for (const Bericht& report : reports) names.push_back(report.ordner);
    return names;
}

void ShowDeleted(const TKostProjectImp& project, bool withReports) {
    Show("Deleted job chains of both units", TJobkette::EnumJobketten(*project.GetMandant(), 18));
    if (withReports) Show("Deleted reports that you filed", ReportNames(project));
    Tell("Nothing was changed; with --yes it is done.");
}

void CheckReports(Status deleted) {
    if (!deleted.Ok() && deleted != Status::Failed)
        throw Failure{"it is done, but some filed reports are left"};
}

void Empty(const Arguments& arguments) {
    const bool all = arguments.Has("all"), withReports = arguments.Has("reports");
    if (all == arguments.Has("unit")) throw UsageError{"say --unit 1, --unit 2 or --all"};
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), why);
    const std::int32_t unit = all ? -1 : installation.Unit().GetKostKreisNr();
    const PtString data =
        all ? "all data of both units and the scorecards" : "all data of KOST " + PtString(unit + 1);
    if (!arguments.Has("yes")) {
        std::cout << "This would delete " << data.Utf8() << ". The fiscal years stay, without values.\n";
        std::vector<PtString> readers;
        (void)project.GetLeser(unit, readers); // it says itself whom it can't ask
        Show("These lose figures", readers);
        ShowDeleted(project, withReports);
        return;
    }
    Require(all ? project.DeleteProjectData(0) : project.DeleteKostKreis(unit, 0), "nothing was deleted");
    if (withReports) CheckReports(project.DeleteBerichte());
    Tell("Deleted " + data + ".");
}

void Exchange(const Arguments& arguments) {
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    TKostKreis *const first = project.GetKostKreis(0), *const second = project.GetKostKreis(1);
    CheckSeesAll(*first, why);
    if (!arguments.Has("yes")) {
        std::cout << "\"" << first->GetBez().Utf8() << "\" would become KOST 2, and \""
                  << second->GetBez().Utf8() << "\" KOST 1.\n";
        ShowDeleted(project, true);
        return;
    }
    const Status exchanged = project.ExchangeKostKreis();
    if (project.GetKostKreis(0) == first) Require(exchanged, "nothing was exchanged");
    CheckReports(exchanged);
    Tell("The units have changed places.");
}

} // namespace

const Command emptyCommand{
    "empty",
    "",
    "deletes all data of a unit, or of both",
    {{"client", "NUMBER", "needed where the folder holds several"},
     {"unit", "1|2", "\"KOST 1\" or \"KOST 2\""},
     {"all", nullptr, "both, and the client's scorecards"},
     {"reports", nullptr, "the reports that you filed about the client, too"},
     {"yes", nullptr, "does it; without it you only see what would go"}},
    "  zerna-host empty --unit 2\n"
    "  zerna-host empty --unit 2 --yes\n"
    "\n"
    "The fiscal years stay, and the unit is as a new one. Job chains of both units go.\n",
    Empty};

const Command exchangeCommand{
    "exchange",
    "",
    "lets \"KOST 1\" and \"KOST 2\" change places",
    {{"client", "NUMBER", "needed where the folder holds several"},
     {"yes", nullptr, "does it; without it you only see what would change"}},
    "  zerna-host exchange\n"
    "  zerna-host exchange --yes\n"
    "\n"
    "Formulas, scorecards and settings go on reading the same data. Job chains go, and\n"
    "the reports that you filed, for they were made before.\n",
    Exchange};
