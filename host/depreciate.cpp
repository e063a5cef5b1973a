// The planned depreciation of a month as its actual costs.
#include "report.h"
#include "voucher.h"

#include "planning/afabuchen.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

namespace {

// Adds up the control totals of the month's depreciation batches and passes over batches of other
// kinds. Without such a batch the sum is 0.
double PostedIn(TKostWJ& year, const PtDate& month) {
    double sum = 0;
    TKostBuchungsstapelWJ batches(year, TKostBuchungsstapelWJ::Alle, month);
    for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches))
        if (batch->GetRecord().m_sArt == TKostBuchungsstapel::Abschreibung)
            sum += batch->GetRecord().m_Kontrollsumme;
    return sum;
}

void Depreciate(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    // Comes before anything is posted, because the run covers cost centres that a restricted user
    // would not see.
    CheckSeesAll(unit, "depreciation is posted for all cost centres");
    const auto [year, month] = PostingMonth(unit, ReportDate(arguments, unit));
    // Posts for the month that PostingMonth returned, together with its year; the message below
    // uses that month too, not the date as it was typed.
    Require(TKostAfaBuchen(*year).BucheAfA(month.Datum(), arguments.Has("each")), "nothing was posted");
    // Read back from the batches after posting, so the message gives what is stored there. A sum
    // of zero is told as nothing to write off.
    const double posted = PostedIn(*year, month.Datum());
    const PtString text = StrmFmt(month.Datum(), 5).Text();
    Tell(IsNull(posted) ? "There is nothing to write off in " + text
                        : "Posted " + AmountText(posted) + ": depreciation of " + text);
}

} // namespace

const Command depreciateCommand{
    "depreciate",
    "",
    "posts the depreciation of a month, as detail plans have it, in place of what was posted before",
    WithUnit({{"date", "MONTH", "\"03.2025\"; the last one with actual values without"},
              {"each", nullptr, "a voucher for each asset"}}),
    "  zerna-host depreciate --date 03.2025\n",
    Depreciate};
