// A client with its fiscal years, which are there together or not at all.
#include "installation.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "reportdefs/auswertung.h"

namespace {

// The limit itself is allowed: 50 passes, 51 is a UsageError.
constexpr std::int32_t mostYears = 50;

// Expects the first day of a month in beginn. With 01.01.2025 and a count of 2, the first year
// ends on the last day of the month 11 months on, 31.12.2025, and the next begins 12 months on,
// 01.01.2026. The loop stops at the first year that fails and returns its status.
Status CreateYears(TKostProjectImp& project, PtDate beginn, std::int32_t count) {
    Status created;
    for (; count > 0 && created.Ok(); --count) {
        const PtDate ende = TMonatJahr::LetzterTag(TMonatJahr::Verschoben(beginn, 11));
        created = project.CreateWj(beginn, ende, nullptr, 0, 0, false);
        beginn = TMonatJahr::Verschoben(beginn, 12);
    }
    return created;
}

// What reports begin with.
Status CreateDefinitions(TKostProjectImp& project) {
    // Units 0 and 1 both get the standard reports. If unit 0 fails, unit 1 is skipped and the
    // first status is what the caller sees.
    Status created;
    for (const std::int32_t unit : {0, 1})
        if (created.Ok()) created = TKostAuswertungen(*project.GetKostKreis(unit)).CreateStandard();
    return created;
}

// Arguments are checked before the installation is opened. After that each step runs only if the
// one before it went well, so a failure falls through to Require without a Commit, and the unit of
// work keeps nothing.
void Create(const Arguments& arguments) {
    const std::int32_t number = Arguments::ToNumber(arguments[0]);
    if (number == 0) throw UsageError{"a client has a number above 0"};
    const std::int32_t years = arguments.Number("years", 1);
    if (years < 1 || years > mostYears) throw UsageError{"--years is 1 to " + PtString(mostYears)};
    const PtDate from =
        arguments.Has("from") ? arguments.Date("from") : PtDate(PtDate::Today().m_sJahr, 1, 1);
    if (from.m_bMonat > 12) throw UsageError{"a fiscal year begins in a month from 1 to 12"};

    Installation installation(arguments, true);
    // Has to be open before CreateMandant, or the client would stay when its years or reports
    // fail.
    UnitOfWork unit(installation.Manager().Base());
    Ref<TMandant> client;
    Status created =
        installation.Manager().CreateMandant(static_cast<std::uint32_t>(number), arguments[1], client.Out());
    // Told apart from other failures because the user can cure it with another number.
    if (created == Status::Duplicate)
        throw Failure{"there is a client " + PtString(number) + " already; choose another number"};
    // The day is set to 1 whatever --from says, as CreateYears counts in whole months.
    if (created.Ok())
        created = CreateYears(installation.Project(client->GetMandantNr()), {from.m_sJahr, from.m_bMonat, 1},
                              years);
    if (created.Ok()) created = CreateDefinitions(installation.Project());
    if (created.Ok()) created = unit.Commit();
    Require(created, "the client could not be created");
    Tell("Client " + PtString(number) + ", " + arguments[1] + ", is ready.");
}

} // namespace

const Command createCommand{
    "create",
    "NUMBER NAME",
    "makes a client with its fiscal years",
    {{"from", "MONTH", "the first one of the fiscal years, \"01.2025\"; January of this year without"},
     {"years", "COUNT", "how many fiscal years; 1 without"}},
    "  zerna-host create 10010 \"Muster GmbH\" --from 01.2025 --years 2\n",
    Create};
