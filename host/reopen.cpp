// Takes the journal of a month back.
#include "report.h"
#include "voucher.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

namespace {

constexpr const char* notOpened = "nothing was opened";

void Reopen(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "an open journal concerns all cost centres");
    // ReportDate has already ended the program for a period above 12 and for a date without a
    // fiscal year, so what PostingMonth gets is the last day of a month that exists.
    const auto [year, month] = PostingMonth(unit, ReportDate(arguments, unit));
    UnitOfWork work(year->GetRecord()->Base());
    Require(work.Begun(), notOpened);
    // Opening stands between Begun and Commit, and each step has to succeed before the next. The
    // message below is told only once the commit went through.
    Require(year->OpenJournalisierteBuchStapel(month.Datum()), notOpened);
    Require(work.Commit(), notOpened);
    Tell("All postings of " + StrmFmt(month.Datum(), 5).Text() + " can be changed.");
}

} // namespace

const Command reopenCommand{
    "reopen",
    "",
    "lets journalised postings of a month be changed again",
    WithUnit({{"date", "MONTH", "\"03.2025\"; the last one with actual values without"}}),
    "  zerna-host reopen --date 03.2025\n"
    "\n"
    "What distributed them is taken back: \"distribute\" does it again.\n",
    Reopen};
