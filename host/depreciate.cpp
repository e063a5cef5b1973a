// The planned depreciation of a month as its actual costs.
#include "report.h"
#include "voucher.h"

#include "planning/afabuchen.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"

namespace {

void Depreciate(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "depreciation is posted for all cost centres");
    const auto [year, month] = PostingMonth(unit, ReportDate(arguments, unit));
    Require(TKostAfaBuchen(*year).BucheAfA(month.Datum(), arguments.Has("each")), "nothing was posted");
    Tell("Depreciation of " + StrmFmt(month.Datum(), 5).Text() + " is posted.");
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
