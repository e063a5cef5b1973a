// A plan beside the plan: it keeps what differs, and is the plan itself in all else. Or it shows what risks
// make of a plan.
#include "risks.h"

namespace {

// Both the check and its message use it; 1 is the lowest number.
constexpr std::int32_t lastNumber = 30; // that the system takes

constexpr const char* notCreated = "the plan alternative could not be created";

// One that is there gets other risks.
void MakeRiskSimulation(TKostProjectImp& project, std::int32_t number, bool isThere,
                        const Arguments& arguments, std::int32_t changed) {
    // An alternative with values of its own must not be turned into a view of risks. One that
    // shows risks already may get others.
    if (isThere && !project.IsSimulationRisikosimulation(number))
        throw Failure{"plan alternative " + PtString(number) +
                      " has values of its own; choose another number for risks"};
    // The plan below has to be one with figures of its own: neither this alternative itself nor
    // another that shows risks.
    if (changed == number || project.IsSimulationRisikosimulation(changed))
        throw Failure{"plan alternative " + PtString(changed) + " shows risks itself; choose another one"};
    // The alternative must be marked as one for risks before ChooseRisks fills it.
    Require(project.SetSimulationRisikosimulation(number, true, static_cast<std::uint32_t>(changed)),
            notCreated);
    try {
        ChooseRisks(project, number, arguments.Text("risks"), arguments.Has("measures"));
    } catch (const Refused& refused) {
        // The reason concerns what was typed after --risks, so it is reported as wrong usage of
        // the command.
        throw UsageError{refused.reason};
    }
}

// Checks the arguments before the installation is opened, and makes all changes within one unit of
// work. The steps depend on each other: properties, creation, risks, then the name of an
// alternative that was there.
void Create(const Arguments& arguments) {
    const std::int32_t number = Arguments::ToNumber(arguments[0]);
    if (number < 1 || number > lastNumber)
        throw UsageError{"plan alternatives have the numbers 1 to " + PtString(lastNumber)};
    const bool hasRisks = arguments.Has("risks");
    // Both options would otherwise be ignored without a word.
    if (!hasRisks && (arguments.Has("measures") || arguments.Has("of")))
        throw UsageError{"only --risks has --measures and --of"};
    Installation installation(arguments);
    installation.CheckAlternativeRight();
    TKostProjectImp& project = installation.Project();
    JointUnitOfWork work = project.MitModellen(First::Shared);
    Require(work.Begun(), notCreated);
    // Starts from the stored properties and replaces only the name, so that a second call with
    // other risks keeps the rest.
    Alternativplan plan;
    (void)project.GetSimulationProp(plan, number); // as it is, where it is there
    plan.name = arguments[1];
    // Creating doubles as the test for existence. Duplicate is an error without --risks; with it,
    // the existing alternative is changed. Each other status has to be a success.
    const Status created = project.CreateSimulation(plan, number);
    const bool isThere = created == Status::Duplicate;
    if (isThere && !hasRisks)
        throw Failure{"there is a plan alternative " + PtString(number) + " already; choose another number"};
    if (!isThere) Require(created, notCreated);
    if (hasRisks) MakeRiskSimulation(project, number, isThere, arguments, installation.Alternative("of"));
    // CreateSimulation has stored nothing for a duplicate, so the name given this time is set
    // here.
    if (isThere) Require(project.SetSimulationProp(plan, number), notCreated);
    Require(work.Commit(), notCreated);
    Tell("Plan alternative " + PtString(number) + ", " + arguments[1] + ", is ready.");
}

} // namespace

const Command alternativeCommand{
    "alternative",
    "NUMBER NAME",
    "makes a plan alternative, which keeps what differs from the plan",
    {{"risks", "NUMBERS", "the plan with what these risks change in it, like \"1-5;8\""},
     {"measures", nullptr, "with the measures against them, too"},
     {"of", "NUMBER", "the plan alternative that the risks change; the plan itself without"},
     {"client", "NUMBER", "needed where the folder holds several"}},
    "  zerna-host alternative 1 \"Zweites Werk\"\n"
    "\n"
    "\"import postings --plan 1\" gives it values, \"report --alternative 1\" shows them.\n"
    "One with risks has no values of its own. The same command again chooses other risks.\n",
    Create};
