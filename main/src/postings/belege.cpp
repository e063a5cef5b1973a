/*
 * Finds, creates and lists the vouchers of one batch and keeps the batch's control sum. The
 * records stay in the batch's stored set, and a TKostBelegI is wrapped round a record whenever one
 * is handed out. Posting and deleting in TKostBelegI call back into AddBuchung,
 * RecalcKontrollSumme and RemoveBuchung, which share the control sum and the number of the last
 * voucher where one was entered. Moving vouchers to another cost centre uses a single run for all
 * batches, so they change together or not at all.
 */
#include "postings/belege.h"

#include "costcentres/kostenstelle.h"
#include "postings/buchungslauf.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "rows/kontenbereiche.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

#include <cmath>

inline namespace zerna {

using namespace postings;

TKostBuchBelege::TKostBuchBelege(TKostBuchungsstapel& stapel)
    : m_stapel(Ref<TKostBuchungsstapel>::Hold(&stapel)) {}
// Defined here because the unique_ptr needs the complete TKontenbereiche to delete it.
TKostBuchBelege::~TKostBuchBelege() = default;

TKontenbereiche& TKostBuchBelege::Konten() {
    TKostWJ& wj = m_stapel->GetWJ();
    // Built on first use and kept for later calls.
    if (!m_konten) m_konten = std::make_unique<TKontenbereiche>(*wj.GetKreis(), &wj);
    return *m_konten;
}

// --- finding

Ref<TKostBelegI> TKostBuchBelege::Beleg(KostBeleg& record, bool datumWarnung) {
    // Makes a new object on each call, so two calls for one record give two objects that share it.
    return MakeRef<TKostBelegI>(*this, record, datumWarnung);
}

// Walks through the batch: start with position 0 and call until the result is not Ok. The caller
// takes over the reference in out, which is null after a failure.
Status TKostBuchBelege::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    Ref<KostBeleg> record;
    const Status found = m_stapel->GetRecord().m_setKostBelege.Get(record.Out(), position);
    if (found.IsGone())
        GetMessageQueue().Error() << "Es existieren nicht referenzierte Belege (-2017). "
                                     "Bitte rufen Sie das Abstimmprogramm auf!";
    // The end and a missing record both come back as Failed; other errors are passed on as they
    // are.
    if (!found.Ok()) return found.IsGone() || found.IsEnd() ? Status(Status::Failed) : found;
    // Moves on only after success, so a failed call can be repeated at the same place.
    ++position;
    out = Beleg(*record).Release();
    return Status::Done;
}

Status TKostBuchBelege::FindBelege(std::uint32_t buchung, std::vector<Ref<TKostBelegI>>& out) {
    PtOnDemandSet<KostBeleg> gefundene;
    // The # closes the number: 12 finds 12#1 but not 123#1.
    const Status asked = m_stapel->GetRecord().m_setKostBelege.Query(
        PtQuery<KostBeleg>().Begins(&KostBeleg::m_strFibuBeleg, PtString(buchung) + "#"), gefundene);
    for (const Ref<KostBeleg>& record : gefundene) out.push_back(Beleg(*record));
    return asked;
}

static PtQuery<KostBeleg> MitWertart(std::uint32_t koa, std::uint32_t kst, std::int32_t wertart) {
    return PtQuery<KostBeleg>()
        .Set(&KostBeleg::m_KostenStelle, kst)
        .Set(&KostBeleg::m_KostenArt, koa)
        .Set(&KostBeleg::m_WerteArt, wertart);
}

Status TKostBuchBelege::GetBuchungsliste(std::uint32_t koa, std::uint32_t kst, std::int32_t wertart,
                                         PtOnDemandSet<KostBeleg>& out) const {
    return m_stapel->GetRecord().m_setKostBelege.Query(MitWertart(koa, kst, wertart), out);
}

void TKostBuchBelege::LoadInOndemandSet(PtOnDemandSet<KostBeleg>& out) const {
    // Whatever the caller had in the set is replaced, not added to.
    out.Clear();
    out.Append(m_stapel->GetRecord().m_setKostBelege);
}

std::int32_t TKostBuchBelege::GetBuchungsPos(const KostBeleg& beleg) const {
    const std::int32_t position = m_stapel->GetRecord().m_setKostBelege.Find(beleg);
    // The negative position is returned all the same, so the caller has to test for it.
    if (position < 0) GetMessageQueue().Error("belege") << "interner FBuchungspos not found";
    return position;
}

std::int32_t TKostBuchBelege::GetTKostBelegI(std::uint32_t kst, std::uint32_t koa, std::int32_t wertart,
                                             TKostBelegI*& out) {
    // The two numbers change places here: this method takes the cost centre first, MitWertart the
    // cost type.
    return FindEinen(MitWertart(koa, kst, wertart), out);
}

std::int32_t TKostBuchBelege::FindEinen(const PtQuery<KostBeleg>& query, TKostBelegI*& out) {
    out = nullptr;
    PtOnDemandSet<KostBeleg> gefundene;
    const Status asked = m_stapel->GetRecord().m_setKostBelege.Query(query, gefundene);
    // If the query fails, the status itself comes back in place of the number found.
    return asked.Ok() ? Einziger(gefundene, out) : std::int32_t{asked};
}

std::int32_t TKostBuchBelege::Einziger(PtOnDemandSet<KostBeleg>& gefundene, TKostBelegI*& out) {
    out = nullptr;
    Ref<KostBeleg> record;
    // A voucher is handed out only if the match is unique. With three matches the result is 3 and
    // out stays null, and out is also null if the single record can't be loaded.
    if (gefundene.Count() == 1 && gefundene.Get(record.Out(), 0).Ok()) out = Beleg(*record).Release();
    return gefundene.Count();
}

// --- a new voucher

Status TKostBuchBelege::GetNew(TKostBelegI*& out, bool datumWarnung, const PtString& fibuBeleg) {
    // Fills a record in memory from its batch. Neither is stored, and the batch doesn't count the
    // voucher until AddBuchung.
    const KostBuchungsStapel& stapel = m_stapel->GetRecord();
    const auto record = MakeRef<KostBeleg>(stapel.Base());
    record->m_TopfIDWJ = stapel.m_TopfIDWJ;
    record->m_Buchungsdatum = stapel.m_Buchungsdatum;
    record->m_Herkunft = stapel.m_Herkunft ? stapel.m_Herkunft : Kostenrechnung;
    // A preview for display; InStapel gives the final number when posting.
    record->m_BuchungsNr = stapel.m_ulLetzteNr + 1;
    record->m_strFibuBeleg = fibuBeleg;
    out = Beleg(*record, datumWarnung).Release();
    return Status::Done;
}

// --- list and control sum

static double Vorzeichen(const KostBuchungsStapel& stapel) {
    // In a reversed batch a posting of 100 lowers the control sum by 100.
    return stapel.m_sArt == TKostBuchungsstapel::Umgekehrt ? -1 : 1;
}

void TKostBuchBelege::AddBuchung(const KostBeleg& beleg) {
    KostBuchungsStapel& stapel = m_stapel->GetRecord();
    stapel.m_setKostBelege.Append(beleg);
    // The next number is counted on from here, so the voucher must have its final one by now.
    stapel.m_ulLetzteNr = beleg.m_BuchungsNr;
    // A control sum that was entered stands in place of all before it.
    const bool eingegeben = beleg.m_KontrollsummeEingabe != 0;
    if (eingegeben) stapel.m_ulLetzteEingabe = beleg.m_BuchungsNr;
    const double bisher = eingegeben ? beleg.m_KontrollsummeEingabe : stapel.m_Kontrollsumme;
    // With a sum of 500 so far, a posting of 100 gives 600. If 1000 was entered with the voucher,
    // it gives 1100.
    stapel.m_Kontrollsumme = Gerundet(bisher + Vorzeichen(stapel) * beleg.m_Betrag);
}

Status TKostBuchBelege::ErneuereKontrollSumme() {
    KostBuchungsStapel& stapel = m_stapel->GetRecord();
    // A status of our own that ends the scan early and is told apart from real errors below.
    constexpr std::int32_t eingegeben = 1;
    double summe = 0, bisher = 0;
    std::uint32_t letzteEingabe = 0;
    // Goes back to the latest voucher with an entered sum, its own amount included. For amounts of
    // 50, entered with 1000, and then 30 this gives 1080, the same as AddBuchung step by step. If
    // none was entered, the whole list is added up from 0.
    const Status read = stapel.m_setKostBelege.ScanBackward(
        [&](const KostBeleg& beleg) -> Status {
            if (std::isfinite(beleg.m_Betrag)) summe += beleg.m_Betrag;
            if (beleg.m_KontrollsummeEingabe == 0) return Status::Done;
            bisher = beleg.m_KontrollsummeEingabe;
            letzteEingabe = beleg.m_BuchungsNr;
            return eingegeben;
        },
        &KostBeleg::m_Betrag, &KostBeleg::m_KontrollsummeEingabe, &KostBeleg::m_BuchungsNr);
    // The batch is changed only after a complete read, so an error leaves the old sum.
    if (!read.Ok() && read != eingegeben) return read;
    stapel.m_ulLetzteEingabe = letzteEingabe;
    stapel.m_Kontrollsumme = Gerundet(bisher + Vorzeichen(stapel) * summe);
    return Status::Done;
}

void TKostBuchBelege::RemoveBuchung(const KostBeleg& beleg, double betrag) {
    KostBuchungsStapel& stapel = m_stapel->GetRecord();
    // A voucher that isn't in the list has no share in the sum, so nothing may be taken off.
    if (!stapel.m_setKostBelege.Remove(beleg)) return;
    RecalcKontrollSumme(beleg, -betrag);
    // If the voucher carried the last entered sum, the next earlier one takes over as the limit
    // for RecalcKontrollSumme. Without one the limit is 0, and all vouchers count again.
    if (beleg.m_BuchungsNr != stapel.m_ulLetzteEingabe) return;
    Ref<KostBeleg> vorige;
    PtOnDemandSet<KostBeleg> gefundene;
    (void)stapel.m_setKostBelege.Query(PtQuery<KostBeleg>()
                                           .Set(&KostBeleg::m_KontrollsummeEingabe, 0, Op::NotEqual)
                                           .Set(&KostBeleg::m_BuchungsNr, beleg.m_BuchungsNr, Op::Less)
                                           .SortBy(&KostBeleg::m_BuchungsNr, Order::Descending)
                                           .First(1),
                                       gefundene);
    stapel.m_ulLetzteEingabe = gefundene.Get(vorige.Out(), 0).Ok() ? vorige->m_BuchungsNr : 0;
}

void TKostBuchBelege::RecalcKontrollSumme(const KostBeleg& beleg, double differenz) {
    KostBuchungsStapel& stapel = m_stapel->GetRecord();
    // An entered sum already stands for everything before it. If the last one came with voucher 7,
    // a change to voucher 5 has no effect.
    if (beleg.m_BuchungsNr < stapel.m_ulLetzteEingabe) return;
    if (beleg.m_KontrollsummeEingabe != 0) stapel.m_ulLetzteEingabe = beleg.m_BuchungsNr; // by a change
    // It still has the amount of a damaged voucher as it was posted.
    if (!std::isfinite(differenz)) return;
    stapel.m_Kontrollsumme = Gerundet(stapel.m_Kontrollsumme + Vorzeichen(stapel) * differenz);
}

Status TKostBuchBelege::Reo2017() {
    KostBuchungsStapel& stapel = m_stapel->GetRecord();
    std::int32_t fehlende = 0;
    // Drops list entries whose records no longer exist. The control sum is left as it is, and the
    // user is told only if something was dropped.
    const Status repaired = ChangeRecord(&stapel, [&] { fehlende = stapel.m_setKostBelege.DropGone(); });
    if (repaired.Ok() && fehlende)
        GetMessageQueue().Info() << "Der Buchungsstapel: " << stapel.m_ObjektBezeichnung
                                 << " wurde korrigiert.";
    return repaired;
}

// --- another cost centre

// There is such a cost centre, and postings may go there; else the user is told.
static Status PruefeZielstelle(TKostWJ& wj, std::uint32_t kst) {
    Ref<TKostStelle> stelle;
    if (wj.GetKreis()->GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() && !stelle->IsBereich())
        return Status::Done;
    GetMessageQueue().Error() << "Eingegebene Nummer " << kst << " ist keine bebuchbare Kostenstelle.";
    return Status::Failed;
}

Status TKostBuchBelege::ReplaceKSt(std::uint32_t alte, std::uint32_t neue) {
    // The same as for many batches, with this one alone.
    return ReplaceKSt(m_stapel->GetWJ(), {m_stapel}, alte, neue);
}

Status TKostBuchBelege::ReplaceKSt(TKostWJ& wj, const std::vector<Ref<TKostBuchungsstapel>>& alle,
                                   std::uint32_t alte, std::uint32_t neue) {
    // Tested before the run begins, so a wrong target changes nothing and gives a single message.
    if (const Status ziel = PruefeZielstelle(wj, neue); !ziel.Ok()) return ziel;
    TProgress progress("Konvertierung der Kost/Control-Stapel", static_cast<std::int32_t>(alle.size()), 0);
    // Kept for each batch until the end, because the messages need the counts.
    std::vector<PtOnDemandSet<KostBeleg>> gefundene(alle.size());
    Buchungslauf lauf(wj);
    Status replaced;
    for (std::size_t i = 0; i < alle.size(); ++i) {
        // A stop by the user leaves without a commit, so batches already converted are not changed
        // either.
        if (!progress.Step()) return Status::Stopped;
        replaced |= alle[i]->GetRecord().m_setKostBelege.Query(
            PtQuery<KostBeleg>().Set(&KostBeleg::m_KostenStelle, alte), gefundene[i]);
        TKostBuchBelege belege(*alle[i]);
        // After the first error no more vouchers are moved, but the remaining batches are still
        // queried for their counts.
        for (const Ref<KostBeleg>& record : gefundene[i])
            if (replaced.Ok()) replaced = belege.Beleg(*record)->SetKostenStelle(lauf, neue);
    }
    if (replaced.Ok()) replaced = lauf.Commit();
    MessageQueue& queue = GetMessageQueue();
    // One message for each batch. After a failure it says 0 of those found, since nothing was
    // committed.
    for (std::size_t i = 0; i < alle.size(); ++i)
        (replaced.Ok() ? queue.Info() : queue.Error())
            << "In Kost Buchungsstapel \"" << alle[i]->GetRecord().m_ObjektBezeichnung << "\" für "
            << StrmFmt(alle[i]->GetRecord().m_Buchungsdatum, 9).Text() << " wurden "
            << (replaced.Ok() ? "alle " : "nur 0 von ") << gefundene[i].Count()
            << " gefundenen Buchungen umgestellt.";
    return replaced;
}

// --- display

Status TKostBuchBelege::FilterEingabeBeleg(KostEingabePuffer& eingabe, TKostBelegI& beleg,
                                           std::int16_t schutz) {
    eingabe.SetSchreibschutz(schutz);
    eingabe.Reset();
    (void)beleg.GetEingabe(eingabe, true);
    // The vouchers of a standing batch show no date of their own, and it can't be entered.
    if (m_stapel->IsDauerstapel()) {
        eingabe.BelegDatum.Remove(Feld::Geaendert | Feld::Sichtbar);
        eingabe.BelegDatum.Add(Feld::NurLesen);
    }
    eingabe.Kontrollsumme.Set(m_stapel->GetRecord().m_Kontrollsumme);
    // The field shows the running sum of the batch. Left marked as changed, it would be taken by
    // UpdateEingabe for a sum that the user entered.
    eingabe.Kontrollsumme.Remove(Feld::Geaendert);
    return Status::Done;
}

} // namespace zerna
