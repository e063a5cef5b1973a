// A plan beside the plan: it keeps what differs, and is the plan itself in all else.
#include "installation.h"

namespace {

constexpr std::int32_t lastNumber = 30; // that the system takes

void Create(const Arguments& arguments) {
    const std::int32_t number = Arguments::ToNumber(arguments[0]);
    if (number < 1 || number > lastNumber)
        throw UsageError{"plan alternatives have the numbers 1 to " + PtString(lastNumber)};
    Installation installation(arguments);
    Alternativplan plan;
    plan.name = arguments[1];
    const Status created = installation.Project().CreateSimulation(plan, number);
    if (created == Status::Duplicate)
        throw Failure{"there is a plan alternative " + PtString(number) + " already; choose another number"};
    Require(created, "the plan alternative could not be created");
    Tell("Plan alternative " + PtString(number) + ", " + arguments[1] + ", is ready.");
}

} // namespace

const Command alternativeCommand{
    "alternative",
    "NUMBER NAME",
    "makes a plan alternative, which keeps what differs from the plan",
    {{"client", "NUMBER", "needed where the folder holds several"}},
    "  zerna-host alternative 1 \"Zweites Werk\"\n"
    "\n"
    "\"import postings --plan 1\" gives it values, \"report --alternative 1\" shows them.\n",
    Create};
