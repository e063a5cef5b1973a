// The two units of a client as a whole: their data go, or they change places. Both commands name what else
// goes, and without --yes they do no more.
#include "installation.h"

#include "fwcore/berichtsablage.h"
#include "fwcore/jobkette.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reportdefs/auswertung.h"

#include <iostream>

namespace {

constexpr const char* why = "this concerns all cost centres";
constexpr const char* notDeleted = "nothing was deleted";
constexpr const char* notExchanged = "nothing was exchanged";

// Without names the heading is left out as well, so results can be joined without checking them.
// Two names A and B under "What loses figures" give three lines: the heading with a colon, then A
// and B, each indented by two blanks.
std::string Listed(const std::string& heading, const std::vector<PtString>& names) {
    std::string text = names.empty() ? "" : heading + ":\n";
    for (const PtString& name : names) text += std::string("  ") + name.Utf8() + '\n';
    return text;
}

std::vector<PtString> ReportNames(const TKostProjectImp& project) {
    std::vector<Bericht> reports;
    (void)project.GetBerichte(reports); // there may be none
    std::vector<PtString> names;
    for (const Bericht& report : reports) names.push_back(report.ordner);
    return names;
}

// What goes with any change of the units.
std::string MadeOfThem(const TKostProjectImp& project, bool withReports) {
    // The chains are looked up for the client, not for a unit, so they are listed whichever unit
    // is to be emptied.
    const std::string chains =
        Listed("Job chains that go", TJobkette::EnumJobketten(*project.GetMandant(), 18));
    return withReports ? chains + Listed("Reports filed by you that go", ReportNames(project)) : chains;
}

// Called when the change itself is already done, so the failure can only tell of what is left.
// Status::Failed passes without a message, as success does.
void CheckReports(Status deleted) {
    if (!deleted.Ok() && deleted != Status::Failed)
        throw Failure{"it is done, but some filed reports are left"};
}

// As a new client begins: with report definitions and in his last open year.
Status SetUp(TKostProjectImp& project, const std::vector<std::int32_t>& units) {
    Status done;
    // The first unit that fails ends this, for `done` then keeps its status and the later units
    // are skipped.
    for (const std::int32_t unit : units)
        if (done.Ok()) done = TKostAuswertungen(*project.GetKostKreis(unit)).CreateStandard();
    PtDate posting(0), begin(0);
    (void)project.GetBuchungsmonat(posting);
    // There is no break, so the last open year in the order of AlleWJ wins. The years are read
    // from the first unit even where only the second was emptied.
    for (const Ref<TKostWJ>& year : project.GetKostKreis(0)->AlleWJ())
        if (!year->IsGeschlossen()) begin = year->GetBeginn();
    // The posting month is set only where the project has none and an open year was found.
    // Otherwise the result of the loop over the units is the answer, and an existing posting month
    // stays as it is.
    return done.Ok() && posting.IsEmpty() && !begin.IsEmpty() ? project.SetBuMonate(begin, PtDate(0)) : done;
}

// The lock is taken before the unit of work begins. SetUp belongs to the same unit of work as the
// deletion, so when the new definitions can't be made, Commit isn't reached. Two entries in
// `units` mean the whole project, one means that unit alone.
void Delete(TKostProjectImp& project, const std::vector<std::int32_t>& units) {
    Require(project.LockProject(1), notDeleted);
    JointUnitOfWork work = project.MitModellen(First::Shared);
    Require(work.Begun(), notDeleted);
    Require(units.size() == 2 ? project.DeleteProjectData(0) : project.DeleteKostKreis(units.front(), 0),
            notDeleted);
    Require(SetUp(project, units), notDeleted);
    Require(work.Commit(), notDeleted);
}

void Empty(const Arguments& arguments) {
    const bool all = arguments.Has("all"), withReports = arguments.Has("reports");
    // Equal answers mean that both options were given or neither, and each is refused before the
    // installation is opened.
    if (all == arguments.Has("unit")) throw UsageError{"say --unit 1, --unit 2 or --all"};
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    // The command is registered with Access::Read so that the preview needs no more; the right to
    // write is asked for only when something will change.
    if (arguments.Has("yes")) installation.CheckRight(Access::Write);
    CheckSeesAll(*project.GetKostKreis(0), why);
    // Units count from 0 here and from 1 for the user: --unit 2 gives 1, shown as "KOST 2". With
    // --all it is -1, which GetLeser gets in place of a unit.
    const std::int32_t unit = all ? -1 : installation.Unit().GetKostKreisNr();
    const PtString data =
        all ? "all data of both units and the scorecards" : "all data of KOST " + PtString(unit + 1);
    std::cout << MadeOfThem(project, withReports);
    if (!arguments.Has("yes")) { // else the log names them
        std::vector<PtString> readers;
        const Status asked = project.GetLeser(unit, readers); // it says itself whom it can't ask
        // The readers found so far are printed before an incomplete answer ends the command, so
        // the user sees both the list and the warning that it may be too short.
        std::cout << Listed("What loses figures", readers);
        Tell("Would delete " + data + "; nothing has changed yet, --yes does it");
        if (!asked.Ok()) throw Failure{"not all clients could be read, so others may lose figures, too"};
        return;
    }
    Delete(project, all ? std::vector{0, 1} : std::vector{unit});
    if (withReports) CheckReports(project.DeleteBerichte());
    Tell("Deleted " + data);
}

void Exchange(const Arguments& arguments) {
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    if (arguments.Has("yes")) installation.CheckRight(Access::Write);
    TKostKreis *const first = project.GetKostKreis(0), *const second = project.GetKostKreis(1);
    CheckSeesAll(*first, why);
    // Collected before the exchange, because afterwards the chains and reports could no longer be
    // listed. With --yes it is printed only once the exchange is known to have happened.
    const std::string goes = MadeOfThem(project, true);
    if (!arguments.Has("yes")) {
        // The preview asks whether the exchange is possible, so a refusal shows up without --yes,
        // too.
        Require(project.PruefeTausch(), notExchanged);
        std::cout << goes;
        Tell("\"" + first->GetBez() + "\" and \"" + second->GetBez() +
             "\" would change places; nothing has changed yet, --yes does it");
        return;
    }
    Require(project.LockProject(1), notExchanged);
    const Status exchanged = project.ExchangeKostKreis(); // asks all clients whether it may
    // The status alone doesn't tell whether the units were exchanged. If the first place still
    // holds the object remembered above, they weren't, and an error is the reason. If it holds
    // another, the exchange is done, and an error is left to CheckReports, which speaks of filed
    // reports only.
    if (project.GetKostKreis(0) == first) Require(exchanged, notExchanged);
    std::cout << goes;
    CheckReports(exchanged);
    Tell("The units have changed places");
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
     {"yes", nullptr, "does it; without, only shows what would go"}},
    "  zerna-host empty --unit 2\n"
    "  zerna-host empty --unit 2 --yes\n"
    "\n"
    "The fiscal years stay, and the unit is as a new one. Job chains of both units go.\n",
    Empty,
    Access::Read};

const Command exchangeCommand{
    "exchange",
    "",
    "lets \"KOST 1\" and \"KOST 2\" change places",
    {{"client", "NUMBER", "needed where the folder holds several"},
     {"yes", nullptr, "does it; without, only shows what would go"}},
    "  zerna-host exchange\n"
    "  zerna-host exchange --yes\n"
    "\n"
    "Formulas, scorecards and settings go on reading the same data. Job chains go, and\n"
    "the reports that you filed, for they were made before.\n",
    Exchange,
    Access::Read};
