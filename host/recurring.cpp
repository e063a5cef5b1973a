// The postings of a month that come each month.
#include "voucher.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

namespace {

constexpr const char* notPosted = "nothing was posted";

// Answers how many can't be posted in that month.
std::int32_t PostBatch(TKostBuchungsstapelWJ& batches, TKostBuchungsstapel& templates,
                       const TPeriode& month) {
    const PtString name = templates.GetRecord().m_ObjektBezeichnung,
                   posting = name + ", " + StrmFmt(month.Datum(), 5).Text();
    // Keeps a second run for the same month from posting twice. The answer is 0 because nothing
    // was left out, and the caller still counts the name as found.
    if (batches.HasDauerbuchungen(month, templates)) {
        Tell(posting + ": posted before; what was added since needs \"zerna-host post\"");
        return 0;
    }
    // Throws instead of skipping the batch, so the caller's unit of work ends without commit, and
    // batches posted earlier in this run don't count either.
    if (!IsVisible(*batches.GetWJ().GetKreis(), templates))
        throw Failure{"some postings of " + name + " are on cost centres that you may not see"};
    Ref<TKostBuchungsstapel> posted;
    // A positive status is the number of postings left out and no failure: 3 passes as Done and is
    // returned as 3. Other values go to Require as they are.
    const Status leftOut = batches.DoDauerbuchungsstapel(month, posted.Out(), templates);
    Require(leftOut > 0 ? Status(Status::Done) : leftOut, notPosted);
    Require(posted->IsAktuell() ? Status::Done : Status::Locked, notPosted);
    Tell(posting + ": postings " + posted->GetCountBelege());
    return leftOut;
}

void PostRecurring(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    const auto [year, month] = PostingMonth(unit, VoucherDate(arguments));
    // One unit of work spans all batches, so the month gets all that were asked for or none.
    UnitOfWork work(year->GetRecord()->Base());
    Require(work.Begun(), notPosted);
    // Comes before the walk, so that the first run in a new fiscal year already finds what is
    // taken over from the one before.
    Require(unit.UebernimmDauerbuchungen(year->GetNummer() - 1), notPosted);
    TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Dauer);
    std::int32_t found = 0, leftOut = 0;
    for (const Ref<TKostBuchungsstapel>& templates : Walk<TKostBuchungsstapel>(batches)) {
        const bool isWanted =
            arguments.Count() == 0 || arguments[0] == templates->GetRecord().m_ObjektBezeichnung;
        // A batch without postings is not counted, so asking for it by name ends like asking for
        // an unknown one.
        if (!isWanted || templates->GetCountBelege() == 0) continue;
        ++found;
        leftOut += PostBatch(batches, *templates, month);
    }
    if (!found)
        throw Failure{"there are no such recurring postings in this fiscal year; \"zerna-host list "
                      "recurring\" shows them"};
    // Commits before the failure below: what could be posted stays, and the command still ends as
    // failed. If two batches leave out 2 and 1, the message says 3.
    Require(work.Commit(), notPosted);
    if (leftOut)
        throw Failure{"left out: " + PtString(leftOut) +
                      "; the messages above name them. \"zerna-host post\" posts them once that is possible"};
}

} // namespace

const Command recurringCommand{
    "recurring",
    "[NAME]",
    "posts the recurring postings of a month, all or those of one name",
    WithUnit({{"date", "MONTH", "\"03.2025\"; this one without"}}),
    "  zerna-host recurring --date 03.2025\n"
    "\n"
    "\"post --recurring NAME\" adds one, \"list recurring\" shows them, \"correct\" and \"delete\" change\n"
    "them for the months to come. A new fiscal year begins with those that the one before has by then.\n",
    PostRecurring};
