// Single vouchers, which users choose by the "Id" that lists show.
#pragma once

#include "installation.h"
#include "table.h"

#include "fwcore/abstractbeleg.h"
#include "postings/belege.h"

// With everything that tells one from another. The last column is "Amount", and behind it stands "Quantity"
// where one is a quantity, and "Client" where they are those of a group's members.
Table VoucherTable(const std::vector<Ref<TAbstractBeleg>>& vouchers);

// Vouchers of a cost centre are for those who may see it.
bool IsVisible(TKostKreis& unit, const KostBeleg& voucher);

// The fiscal year and month of a date. Ends the program for one that takes no postings.
struct PostingMonth {
    PostingMonth(TKostKreis& unit, const PtDate& date);

    Ref<TKostWJ> year;
    TPeriode month;
};

// A command about the month of a batch, in quotes: without --date it would be another one.
PtString MonthCommand(const char* command, const TKostBuchungsstapel& batch);

// End the program where a month takes no postings, or where the vouchers of a batch have to stay as they are,
// and say what to do instead.
void CheckIsOpen(const TKostWJ& year, const TPeriode& month);
void CheckIsOpen(const TKostBuchungsstapel& batch);
// The same for what was distributed, see TKostBuchungsstapel::IsVerteilt.
void CheckIsNotDistributed(const TKostBuchungsstapel& batch, bool isDistributed);
// All vouchers of a batch are on cost centres that the user may see.
bool IsVisible(TKostKreis& unit, const TKostBuchungsstapel& batch);
// A damaged one that can only be deleted. Null for others.
Ref<KostBeleg> FindLostVoucher(TKostKreis& unit, const PtString& id);
// One that can still be changed. Ends the program for others.
Ref<TKostBelegI> FindVoucher(TKostKreis& unit, const PtString& id);

// --date, or today. The first day where it names a month only, as in files.
PtDate VoucherDate(const Arguments& arguments);

// Enters what the record says and posts it at once, or ends the program with that failure.
void PostVoucher(TKostBelegI& voucher, KostEingabePuffer& entry, const char* failure);

// "1.234,50: 4000 Material, 100 Fertigung (Id 117)"
PtString VoucherText(TKostBelegI& voucher);
