// Whether vouchers, batches and values still agree after a disk or a program has failed.
#include "installation.h"

#include "project/kostkreis.h"
#include "reconciliation/kostabstimm.h"

namespace {

void CheckClient(const Arguments& arguments) {
    Installation installation(arguments);
    const bool mends = arguments.Has("mend");
    installation.CheckFile(mends);
    TKostProjectImp& project = installation.Project();
    // Units are counted from 0 here, so without --unit the list holds "KOST 1" as 0 and "KOST 2"
    // as 1.
    const std::vector<std::int32_t> units =
        arguments.Has("unit") ? std::vector{installation.Unit().GetKostKreisNr()} : std::vector{0, 1};
    // Both findings are only noted in the loop and thrown behind it, so that differences in one
    // unit don't keep the next from being looked at.
    bool canMend = false, needsPeople = false;
    for (const std::int32_t number : units) {
        TKostKreis& unit = *project.GetKostKreis(number);
        if (unit.IsNew()) continue;
        const Status found = KostAbstimm(unit, mends).DoWJs(true, KostAbstimm::AlleJahre);
        // DoWJs tells its two kinds of findings by statuses of their own. Whatever else it returns
        // goes to Require, with the wording that fits the run.
        if (found == KostAbstimm::Behebbar)
            canMend = true;
        else if (found == KostAbstimm::NichtBehebbar)
            needsPeople = true;
        else
            Require(found, mends ? "not all could be mended" : "not all could be checked");
    }
    // Comes before the other message, as --mend alone would not be enough where both kinds were
    // found.
    if (needsPeople) throw Failure{"some of this only people can put right, see above"};
    if (canMend) throw Failure{"vouchers, batches and values don't agree; --mend repairs it"};
    Tell("Vouchers, batches and values agree.");
}

} // namespace

const Command checkCommand{
    "check",
    "",
    "finds out whether vouchers, batches and values still agree",
    {{"client", "NUMBER", "needed where the folder holds several"},
     {"unit", "1|2", "\"KOST 1\" or \"KOST 2\"; both without"},
     {"mend", nullptr, "repairs what can be repaired; without, nothing changes"}},
    "  zerna-host check && echo all is well\n"
    "  zerna-host check --mend\n"
    "\n"
    "For a client whose disk or program has failed. The exit code is 1 where something is left that doesn't\n"
    "agree. No voucher is lost, and closed months are mended, too. Make a backup first.\n",
    CheckClient,
    Access::Read};
