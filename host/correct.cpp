// Puts a posted voucher right, and with it all figures.
#include "voucher.h"

#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"
#include "values/kostumlage.h"

#include <algorithm>
#include <array>

namespace {

// Told when the voucher can't be opened for change and when the changed entry can't be posted.
constexpr const char* notCorrected = "nothing was corrected";

// The month is that of its batch.
void CorrectDate(KostEingabePuffer& entry, const PtDate& date, const PtDate& month) {
    // Checked before the comparison, so a batch without a month gets its own reason instead of a
    // message that names an empty month.
    if (month.IsEmpty()) throw Failure{"a recurring posting has the first day of each month"};
    if (!date.SameMonth(month))
        throw Failure{"the voucher counts in " + StrmFmt(month, 5).Text() +
                      "; for another month delete it and post it again"};
    entry.BelegDatum.Aendere(date);
}

// What a cost centre passes on has two sides, so it can't become the posting of a cost type, nor the reverse.
void CheckRow(TKostKreis& unit, const PtString& number, bool isAllocation) {
    // A number that finds no row, or a row that fails IsBebuchbar, returns without complaint: this
    // check is just about the kind of row.
    Ref<TKostZeile> row;
    if (!unit.GetZeile(row.Out(), Arguments::ToNumber(number)).Ok() || !IsBebuchbar(*row)) return;
    // For a voucher on an allocating row isAllocation is true. If the new row 6600 is a cost type,
    // IsUmlagezeile gives false, the two differ, and the message says "row 6600 is a cost type,
    // and the row of this voucher allocates".
    if (row->IsUmlagezeile() != isAllocation)
        throw Failure{"row " + number + (isAllocation ? " is a cost type" : " allocates") +
                      ", and the row of this voucher " + (isAllocation ? "allocates" : "is a cost type") +
                      "; delete the voucher and post it again"};
}

// Works on the entry buffer alone. A field whose option is missing keeps what GetEingabe filled
// in, and nothing reaches the voucher before Correct calls PostVoucher.
void Change(KostEingabePuffer& entry, const Arguments& arguments, const PtDate& month) {
    const auto change = [&](const char* option, Eingabefeld<PtString>& field) {
        if (arguments.Has(option)) field.Aendere(arguments.Text(option));
    };
    change("row", entry.KostenArt);
    change("cost-centre", entry.KostenStelle);
    change("text", entry.Text);
    change("number", entry.BelegNr);
    if (arguments.Has("date")) CorrectDate(entry, VoucherDate(arguments), month);
    if (!arguments.Has("amount")) return;
    const double amount = Arguments::ToAmount(arguments.Text("amount"));
    if (entry.Umlagezeile) entry.Wertart.Aendere(Belegwert::Betrag); // else it would be computed from a price
    // With pErweiterung set, "--amount 1243,50" goes in as -1243.50, otherwise as 1243.50.
    entry.SetBetrag(entry.pErweiterung ? -amount
                                       : amount); // a transfer is entered as what the other side gets
}

void Correct(const Arguments& arguments) {
    // Has to name the same options that Change reads: one that is missing here would be turned
    // down when given alone. The check comes before the installation is opened.
    constexpr std::array corrections{"amount", "text", "number", "date", "row", "cost-centre"};
    if (std::ranges::none_of(corrections, [&](const char* each) { return arguments.Has(each); }))
        throw UsageError{"nothing says what is to be corrected"};
    Installation installation(arguments);
    const Ref<TKostBelegI> voucher = FindVoucher(installation.Unit(), arguments[0]);
    Require(voucher->Aendere(), notCorrected);
    KostEingabePuffer entry;
    (void)voucher->GetEingabe(entry, false);
    // Here the entry still describes the row the voucher was posted on, and that is what the new
    // row is compared with. So this goes before Change, which puts in the new number.
    if (arguments.Has("row")) CheckRow(installation.Unit(), arguments.Text("row"), entry.Umlagezeile);
    Change(entry, arguments, voucher->GetBuchungsstapel().GetPeriode().Datum());
    // The one step that hands the changed entry to the voucher; a Failure from CheckRow or
    // CorrectDate comes before it.
    PostVoucher(*voucher, entry, notCorrected);
    Tell("Corrected " + VoucherText(*voucher));
}

} // namespace

// The six options are those of the list in Correct. A new one needs an entry here, one in that
// list and a step in Change.
const Command correctCommand{"correct",
                             "ID",
                             "corrects a voucher; what no option names stays as it is",
                             WithUnit({{"amount", "AMOUNT", "or quantity"},
                                       {"text", "TEXT", "what it is about"},
                                       {"number", "TEXT", "the voucher's own number"},
                                       {"date", "DATE", "another day of its month"},
                                       {"row", "NUMBER", "the cost type that it is posted on"},
                                       {"cost-centre", "NUMBER", "where it is posted"}}),
                             "  zerna-host correct 117 --amount 1243,50 --text \"Stahlblech 2 mm\"\n"
                             "\n"
                             "\"find\" and \"vouchers\" show the Id of a voucher. An amount is in home\n"
                             "currency; the foreign one behind it follows at the voucher's rate.\n"
                             "The ledger's account goes with another amount or row, and with each\n"
                             "correction of a voucher that was entered here.\n",
                             Correct};
