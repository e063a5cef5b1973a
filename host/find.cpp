// Vouchers by what somebody remembers of them.
#include "report.h"
#include "voucher.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "values/belegliste.h"

namespace {

constexpr std::int32_t most = 10'000; // nobody reads more

void Find(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    if (unit.AlleWJ().empty()) throw Failure{noFiscalYear};
    // Asks for one voucher more than is shown, which is how a full list is told from a cut one:
    // 10,000 matches are all there are, 10,001 mean that there are more.
    Belegfrage question{.art = Belegfrage::Alle, .suche = arguments[0], .hoechstens = most + 1};
    // Both ends of the range get the same date. Without --date they keep their defaults.
    if (arguments.Has("date")) question.von = question.bis = arguments.Date("date");
    PtOnDemandSet<KostBeleg> found;
    Require(unit.GetBelege(question, found), "the vouchers can't be read");
    if (found.IsEmpty())
        throw Failure{"no voucher has \"" + arguments[0] + "\" in its text or number, or as its amount"};

    const bool isMore = found.Count() > most;
    // Index 10,000 is the one voucher too many; 0 to 9,999 stay. isMore has to be taken before
    // this, since the count no longer shows it afterwards.
    if (isMore) found.RemoveAt(most);
    TKostBelegContainer vouchers;
    // The table takes its vouchers as TKostBelegInfo, so each one found is wrapped in its order.
    for (const Ref<KostBeleg>& voucher : found)
        vouchers.GetList().push_back(MakeRef<TKostBelegInfo>(voucher.Get()));
    VoucherTable(vouchers.GetList()).Print();
    if (isMore)
        Tell("There are more than these " + PtString(most) +
             "; a longer piece of the text leaves fewer, and --date shows those of a month");
}

} // namespace

const Command findCommand{
    "find",
    "WHAT",
    "finds vouchers by a piece of their text or number, or by their amount",
    WithUnit({{"date", "MONTH", "those of a month, \"06.2025\"; of all fiscal years without"}}),
    "  zerna-host find stahl\n"
    "  zerna-host find 1234,50 --date 03.2025\n"
    "\n"
    "Postings without a cost centre are for who may see all of them. Not more than 10,000 are shown.\n"
    "\"correct\" and \"delete\" take the Id that stands in front.\n",
    Find,
    Access::Read};
