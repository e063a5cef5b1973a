// The months that are done: nothing more is posted or planned in them.
#include "installation.h"

#include "fwcore/monatjahr.h"
#include "utilbox/strmfmt.h"

namespace {

void CloseMonths(const Arguments& arguments) {
    const PtDate month = Arguments::ToDate(arguments[0]).Monat();
    // ToDate lets months 13 to 15 through, so they have to be stopped here. This happens before
    // the installation is opened.
    if (month.m_bMonat > 12) throw UsageError{"months are 1 to 12"};
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), "closed months are those of all cost centres");
    // Starting from 0 makes a project without fiscal years fail the test of the month below.
    PtDate last(0), posting(0);
    (void)project.GetEndDateLastWJ(last); // there may be none
    if (month > last.Monat()) throw Failure{"no fiscal year has this date; see \"zerna-host list years\""};
    (void)project.GetBuchungsmonat(posting);
    // The month for postings moves only where it would not lie behind the closed ones: closing
    // 01.2025 turns 12.2024 into 02.2025, while 05.2025 stays. Closing an earlier month doesn't
    // move it back.
    const PtDate next = TMonatJahr::Verschoben(month, 1);
    Require(project.SetBuMonate(posting.Monat() > next ? posting : next, month), "nothing was closed");
    Tell("Closed up to " + StrmFmt(month, 5).Text() + "; later months are open.");
}

} // namespace

const Command closeCommand{"close",
                           "MONTH",
                           "closes all months up to this one for postings and plan values",
                           {{"client", "NUMBER", "needed where the folder holds several"}},
                           "  zerna-host close 01.2025\n"
                           "  zerna-host close 12.2024\n"
                           "\n"
                           "An earlier month opens those behind it again.\n",
                           CloseMonths};
