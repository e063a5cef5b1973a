// One posting, which counts at once or leaves nothing behind.
#include "voucher.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

namespace {

constexpr const char* notPosted = "nothing was posted";

// What this program enters in a month.
Ref<TKostBuchungsstapel> FindOrCreateBatch(TKostWJ& year, const PtDate& date) {
    const PtString name = "Buchungen " + StrmFmt(date.Monat(), 5).Text();
    TKostBuchungsstapelWJ batches(year, TKostBuchungsstapelWJ::Buchbare, date);
    for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches))
        if (batch->GetRecord().m_ObjektBezeichnung == name) return batch;
    TPeriode month;
    month.SetPeriode(date, year.GetBeginn());
    Ref<TKostBuchungsstapel> batch;
    Require(batches.AddBuchungsstapel(batch.Out(), name, month, Kostenrechnung), notPosted);
    return batch;
}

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

void Post(const Arguments& arguments) {
    KostEingabePuffer entry = Entry(arguments);
    const PtDate date = entry.BelegDatum.wert;
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    Ref<TKostWJ> year;
    if (!unit.GetKostWJAt(date, year.Out()).Ok())
        throw Failure{"no fiscal year has this date; see \"zerna-host list years\""};

    // Others who post wait here until this is done.
    UnitOfWork work(*unit.GetMandantBase());
    Require(work.Begun(), notPosted);
    Ref<TKostBelegI> voucher;
    Require(MakeRef<TKostBuchBelege>(*FindOrCreateBatch(*year, date))->GetNew(voucher.Out()), notPosted);
    PostVoucher(*voucher, entry, notPosted);
    Require(work.Commit(), notPosted);
    Tell("Posted " + VoucherText(*voucher));
}

} // namespace

const Command postCommand{
    "post",
    "ROW COST-CENTRE AMOUNT [TEXT]",
    "posts an amount, which counts at once",
    WithUnit({{"date", "DATE", "of the voucher, \"15.03.2025\"; today without"},
              {"number", "TEXT", "the voucher's own number"},
              {"quantity", nullptr, "the amount is a quantity"}}),
    "  zerna-host post 4000 100 1234,50 \"Stahlblech\" --date 15.03.2025 --number 25-0117\n"
    "  zerna-host post 4000 100 12 \"Stahlblech\" --date 15.03.2025 --quantity\n",
    Post};
