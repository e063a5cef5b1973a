// One posting, which counts at once or leaves nothing behind.
#include "installation.h"

#include "postings/belege.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

#include <iostream>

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

KostEingabePuffer Entry(const Arguments& arguments, const PtDate& date) {
    KostEingabePuffer entry;
    entry.BelegDatum.Aendere(date);
    entry.KostenArt.Aendere(arguments[0]);
    entry.KostenStelle.Aendere(arguments[1]);
    entry.SetBetrag(Arguments::ToAmount(arguments[2]));
    entry.Wertart.Aendere(Belegwert::Gesamt);
    if (arguments.Count() > 3) entry.Text.Aendere(arguments[3]);
    return entry;
}

void Post(const Arguments& arguments) {
    PtDate date = arguments.Has("date") ? arguments.Date("date") : PtDate::Today();
    if (date.m_bTag == 0) date.m_bTag = 1; // as in files that name the month only
    KostEingabePuffer entry = Entry(arguments, date);

    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    Ref<TKostWJ> year;
    if (!unit.GetKostWJAt(date, year.Out()).Ok())
        throw Failure{"no fiscal year has this date; see \"zerna-host list years\""};

    // Others who post wait here until this is done.
    UnitOfWork work(*unit.GetMandantBase());
    Require(work.Begun(), notPosted);
    const auto vouchers = MakeRef<TKostBuchBelege>(*FindOrCreateBatch(*year, date));
    Ref<TKostBelegI> voucher;
    Require(vouchers->GetNew(voucher.Out()), notPosted);
    Require(voucher->UpdateEingabe(entry), notPosted);
    const Status posted = voucher->BucheUndAktualisiere();
    Require(posted == TKostBelegI::NurGebucht ? Status(Status::Locked) : posted, notPosted);
    Require(work.Commit(), notPosted);
    std::cout << "Posted " << StrmFmt(entry.Betrag.wert, NumberForm::Screen, 2).Text() << ": " << arguments[0]
              << ' ' << entry.KostenArtBez << ", " << arguments[1] << ' ' << entry.KostenStelleBez << '\n';
}

} // namespace

const Command postCommand{"post",
                          "ROW COST-CENTRE AMOUNT [TEXT]",
                          "posts an amount, which counts at once",
                          WithUnit({{"date", "DATE", "of the voucher, \"15.03.2025\"; today without"}}),
                          "  zerna-host post 4000 100 1234,50 \"Stahlblech\" --date 15.03.2025\n",
                          Post};
