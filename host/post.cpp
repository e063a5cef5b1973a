// One posting, which counts at once or leaves nothing behind.
#include "report.h"
#include "voucher.h"

#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostzeile.h"
#include "utilbox/strmfmt.h"
#include "values/kostumlage.h"

namespace {

constexpr const char* notPosted = "nothing was posted";

// What this program enters in a month, or the recurring one of that name.
Ref<TKostBuchungsstapel> FindOrCreateBatch(TKostWJ& year, const TPeriode& month, bool isAllocation,
                                           const PtString& recurring) {
    // The name is what finds the batch again. If its wording or date format changed, postings of
    // the same month would go to a new batch beside the old one.
    const PtString name = recurring.IsEmpty()
                              ? (isAllocation ? "Umlagen " : "Buchungen ") + StrmFmt(month.Datum(), 5).Text()
                              : recurring;
    // The kind decides which batches are searched and where a new one is added. An allocation
    // comes first, but can't meet a recurring name, as MakeAllocation refuses that.
    TKostBuchungsstapelWJ batches(year,
                                  isAllocation          ? TKostBuchungsstapelWJ::Umlagen
                                  : recurring.IsEmpty() ? TKostBuchungsstapelWJ::Buchbare
                                                        : TKostBuchungsstapelWJ::Dauer,
                                  month.Datum());
    for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches))
        if (batch->GetRecord().m_ObjektBezeichnung == name) return batch;
    Ref<TKostBuchungsstapel> batch;
    Require(batches.AddBuchungsstapel(batch.Out(), name, month, Kostenrechnung), notPosted);
    return batch;
}

// Needs nothing but the arguments, so a date or amount that can't be read ends the command before
// the installation is opened.
KostEingabePuffer Entry(const Arguments& arguments) {
    KostEingabePuffer entry;
    entry.BelegDatum.Aendere(VoucherDate(arguments));
    entry.KostenArt.Aendere(arguments[0]);
    entry.KostenStelle.Aendere(arguments[1]);
    entry.SetBetrag(Arguments::ToAmount(arguments[2]));
    entry.Wertart.Aendere(arguments.Has("quantity") ? Belegwert::Menge : Belegwert::Gesamt);
    if (arguments.Count() > 3) entry.Text.Aendere(arguments[3]);
    entry.BelegNr.Aendere(arguments.Text("number"));
    return entry;
}

// The cost centre of a manual allocation row passes this on.
void MakeAllocation(const Arguments& arguments, KostEingabePuffer& entry) {
    // Changes what Entry has filled in, so it runs after that. It also has to run before
    // PostNewVoucher, which chooses the batch by Umlagezeile.
    if (arguments.Has("recurring")) throw Failure{"row " + arguments[0] + " allocates, which does not recur"};
    entry.Umlagezeile = true;
    // Entry has put the number into Betrag even if it is a quantity; here it is copied to Menge,
    // and the Wertart set before is replaced.
    if (arguments.Has("quantity")) entry.Menge.Aendere(entry.Betrag.wert);
    entry.Wertart.Aendere(arguments.Has("quantity") ? Belegwert::MengeMalIBL : Belegwert::Betrag);
}

// Statistics rows have no vouchers, but a quantity for each month.
void SetQuantity(const Arguments& arguments, TKostWJ& year, const TPeriode& month, const TKostZeile& row) {
    // These options are refused and not ignored, because a quantity has no place to keep them.
    if (arguments.Count() > 3 || arguments.Has("number") || arguments.Has("recurring"))
        throw Failure{"row " + arguments[0] +
                      " has one quantity a month, without text and number, which does not recur"};
    const Ref<TKostStelle> costCentre = FindCostCentre(*year.GetKreis(), arguments[1]);
    CheckIsVisible(*year.GetKreis(), *costCentre);
    if (costCentre->IsBereich()) throw Failure{arguments[1] + " is an area; choose one of its cost centres"};
    const double quantity = Arguments::ToAmount(arguments[2]);
    Buchungslauf run(year);
    // Hands over a list of one value that starts at this month, so the other months keep theirs.
    Require(
        run.SetMengen(row.GetNummer(), costCentre->GetNummer(), month.Index(), {&quantity, 1}, DestBuchung),
        notPosted);
    Require(run.Commit(), notPosted);
    Tell("Set to " + AmountText(quantity) + " in " + StrmFmt(month.Datum(), 5).Text() + ": " + arguments[0] +
         " " + row.GetBezeichnung(-1) + ", " + arguments[1] + " " + costCentre->GetBezeichnung(-1));
}

void PostNewVoucher(TKostWJ& year, const TPeriode& month, KostEingabePuffer& entry,
                    const PtString& recurring) {
    // Others who post wait here until this is done.
    UnitOfWork work(year.GetRecord()->Base());
    // The batch is looked for only after this. Otherwise two who post at the same time could both
    // find none, and each would add one of the same name.
    Require(work.Begun(), notPosted);
    Ref<TKostBelegI> voucher;
    // Part of the same unit of work as the voucher, so that a refused voucher leaves no new empty
    // batch.
    const Ref<TKostBuchungsstapel> batch = FindOrCreateBatch(year, month, entry.Umlagezeile, recurring);
    Require(MakeRef<TKostBuchBelege>(*batch)->GetNew(voucher.Out()), notPosted);
    PostVoucher(*voucher, entry, notPosted);
    Require(work.Commit(), notPosted);
    // Told only after the commit, so the message stands for something that is really stored.
    Tell((recurring.IsEmpty() ? PtString("Posted ") : "Recurs with " + recurring + ": ") +
         VoucherText(*voucher));
}

void Post(const Arguments& arguments) {
    KostEingabePuffer entry = Entry(arguments);
    // FindOrCreateBatch takes an empty name for a posting that does not recur, so without this
    // check it would count at once.
    if (arguments.Has("recurring") && arguments.Text("recurring").IsEmpty())
        throw UsageError{"--recurring needs a name, such as Miete"};
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    const auto [year, month] = PostingMonth(unit, entry.BelegDatum.wert);
    // A row that isn't found is no failure here: it stays null, both special cases are passed
    // over, and the entry goes on with the number as typed.
    Ref<TKostZeile> row;
    (void)unit.GetZeile(row.Out(), Arguments::ToNumber(arguments[0]));
    // Ends here for a Statistik, whose quantity is set without a voucher; the entry then only
    // served to find the month.
    if (row && row->IsStatistik()) return SetQuantity(arguments, *year, month, *row);
    // An allocation row has to be open to postings as well; otherwise the entry stays an ordinary
    // one.
    if (row && row->IsUmlagezeile() && IsBebuchbar(*row)) MakeAllocation(arguments, entry);
    PostNewVoucher(*year, month, entry, arguments.Text("recurring"));
}

} // namespace

const Command postCommand{
    "post",
    "ROW COST-CENTRE AMOUNT [TEXT]",
    "posts an amount, which counts at once",
    WithUnit({{"date", "DATE", "of the voucher, \"15.03.2025\"; today without"},
              {"number", "TEXT", "the voucher's own number"},
              {"quantity", nullptr, "the amount is a quantity"},
              {"recurring", "NAME", "keeps it for \"recurring\", which posts all of that name each month"}}),
    "  zerna-host post 4000 100 1234,50 \"Stahlblech\" --date 15.03.2025 --number 25-0117\n"
    "  zerna-host post 4000 100 12 \"Stahlblech\" --date 15.03.2025 --quantity\n"
    "  zerna-host post 4000 100 250 \"Gas\" --date 01.2025 --recurring Abschläge\n"
    "\n"
    "Amounts are as the ledger books them: revenue that a row shows with the opposite sign has a minus.\n"
    "A statistics row has one quantity a month, which takes the place of the one before. On a row of the\n"
    "\"manuelle Umlage\" its cost centre passes the amount on to this one.\n",
    Post};
