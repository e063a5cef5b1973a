/*
 * Takes a batch of vouchers through its states: open vouchers are posted into the values, a
 * finished batch is journalised or opened again, and vouchers are taken back and deleted. Whatever
 * changes the values goes through a Buchungslauf, which locks and stores the batch; journalising
 * and opening leave the values alone and lock the record themselves. The status of the batch
 * changes after its vouchers, so that a call that stops halfway leaves it as it was.
 */
#include "postings/buchungsstapel.h"

#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace postings;

namespace {

// Goes back to the caller of Journalisiere as a status when the query for the vouchers fails or
// finds another number than the list holds. It tells this apart from Failed, which means a batch
// that is complete but not up to date.
constexpr std::int32_t belegeFehlen = 100;
constexpr std::int32_t schritte = 100; // of a progress display

// Locks each voucher just while its state is written and stored. Nothing is undone here when a
// later one fails; SchreibeJournal makes the call inside a unit of work.
Status SetzeZustand(PtOnDemandSet<KostBeleg>& belege, Belegstatus zustand, const char* text) {
    TProgress progress(text, belege.Count(), schritte);
    return Jeden(belege, [&](KostBeleg& beleg) -> Status {
        if (!progress.Step()) return Status::Stopped;
        const RecordLock frei(&beleg);
        if (!frei.Result().Ok()) return frei.Result();
        if (beleg.IsUnsaved()) return Status::Locked; // somebody is entering a change
        beleg.m_Aktualisiert = zustand;
        return beleg.Store();
    });
}

// The number of vouchers a query found is held against the length of the batch's own list. A list
// of 4 with 3 found gives belegeFehlen, except after an aborted journalisation, where the
// difference is expected and goes away when SchreibeJournal writes the list anew.
Status PruefeJournalisierbar(const KostBuchungsStapel& stapel, std::int32_t belege) {
    if (stapel.m_Buchungsstatus == StapelAbgebrochen) {
        // Some vouchers stand twice in its list; who looks for them finds each once.
        GetMessageQueue().Error() << "Für den Buchungsstapel " << stapel.m_ObjektBezeichnung
                                  << " wurde die Journalisierung abgebrochen. "
                                     "Eine Reparatur wird vorgenommen und die Journalisierung wiederholt.";
        return Status::Done;
    }
    const bool vollstaendig = belege == stapel.m_setKostBelege.Count();
    if (vollstaendig && stapel.m_Buchungsstatus == StapelAktuell) return Status::Done;
    if (!vollstaendig)
        GetMessageQueue().Error() << "Es existieren nicht referenzierte Belege (-2017). "
                                     "Bitte rufen Sie das Abstimmprogramm auf!";
    GetMessageQueue().Error() << "Der Buchungsstapel " << stapel.m_ObjektBezeichnung
                              << " ist nicht aktualisiert. Bitte aktualisieren Sie diesen Buchungsstapel und "
                                 "starten Sie die Journalisierung erneut.";
    return vollstaendig ? Status::Failed : belegeFehlen;
}

} // namespace

// Hands the status on unchanged, so that a caller can report and test a lock in one expression.
Status postings::MeldeSperre(const KostBuchungsStapel& stapel, Status locked) {
    if (!locked.Ok())
        GetMessageQueue().Error() << "Fehler beim Sperren des Buchungsstapels \""
                                  << stapel.m_ObjektBezeichnung
                                  << "\". Vermutlich wird der Stapel an einem anderen Platz bearbeitet.";
    return locked;
}

TKostBuchungsstapel::TKostBuchungsstapel(KostBuchungsStapel& record, TKostWJ& wj)
    : m_record(Ref<KostBuchungsStapel>::Hold(&record))
    , m_wj(wj) {
    (void)record.Refresh(); // somebody else may have posted or journalised it
    // Has to follow Refresh, as the date may just have been read anew. NimmAusWerten takes the
    // month of its postings from this period.
    m_periode = wj.PeriodeOf(record.m_Buchungsdatum);
}

Status TKostBuchungsstapel::LockObject() {
    return MeldeSperre(*m_record, LockOnce(m_record.Get()));
}

bool TKostBuchungsstapel::IsDauerstapel() const {
    return m_record->m_Buchungsstatus == StapelDauer;
}

bool TKostBuchungsstapel::IsAktuell() const {
    // Recurring and journalised batches count as well; StapelOffen alone says that there is still
    // something to post.
    return m_record->m_Buchungsstatus != StapelOffen;
}

bool TKostBuchungsstapel::IsJournalisiert() const {
    // Asks the same question as Buchungslauf::Aendere, so this is true exactly when a run would
    // refuse the batch for its state.
    return !IsBebuchbar(*m_record);
}

bool TKostBuchungsstapel::IsAusDauerstapel() const {
    const PtString monat = DauerbuchungenIm(m_record->m_Buchungsdatum);
    // Apart from the kind, the name decides: DoDauerbuchungsstapel lets it end with the same month
    // text. After Oeffne has given another name, the batch may no longer be recognised.
    return m_record->m_sArt == Erfasst && m_record->m_ObjektBezeichnung.Utf8().ends_with(monat.Utf8());
}

// --- posting

Status TKostBuchungsstapel::AktualisiereStapel() {
    if (m_record->m_Buchungsstatus != StapelOffen) return Status::Done;
    Buchungslauf lauf(m_wj);
    // Needed even if no voucher is open: it puts the batch into the run, and Commit then stores
    // the new status with it.
    if (const Status changeable = lauf.Aendere(*m_record); !changeable.Ok()) return changeable;
    PtOnDemandSet<KostBeleg> offene;
    const Status asked = m_record->m_setKostBelege.Query(
        PtQuery<KostBeleg>().Set(&KostBeleg::m_Aktualisiert, BelegOffen).SortBy(&KostBeleg::m_BuchungsNr),
        offene);
    if (!asked.Ok()) return asked;

    TKostBuchBelege belege(*this);
    TProgress progress("Buchungen aktualisieren ", offene.Count(), schritte);
    Status posted;
    for (const Ref<KostBeleg>& record : offene) {
        // The first failure ends the loop but not the run. If the 7th of 10 vouchers fails, the
        // six before it still go into the commit, the batch stays open, and the next call asks
        // just for those in BelegOffen.
        posted = progress.Step() ? TKostBelegI(belege, *record, false).Aktualisiere(lauf)
                                 : Status(Status::Stopped);
        if (!posted.Ok()) break;
    }
    // Set before Commit, because that is what stores the record.
    if (posted.Ok()) m_record->m_Buchungsstatus = StapelAktuell;
    const Status committed = lauf.Commit();
    return posted.Ok() ? committed : posted;
}

Status TKostBuchungsstapel::Journalisiere() {
    if (m_record->m_sArt == Uebergabe) return Status::Done;
    const RecordLock lock(m_record.Get());
    if (const Status locked = MeldeSperre(*m_record, lock.Result()); !locked.Ok()) return locked;
    PtOnDemandSet<KostBeleg> sortiert;
    // The sorting outlasts this call: SchreibeJournal makes it the order of the batch's own list.
    const Status asked = m_record->m_setKostBelege.Query(PtQuery<KostBeleg>()
                                                             .SortBy(&KostBeleg::m_KostenArt)
                                                             .SortBy(&KostBeleg::m_dKonto)
                                                             .SortBy(&KostBeleg::m_KostenStelle),
                                                         sortiert);
    if (!asked.Ok()) {
        GetMessageQueue().Error() << "Fehler beim Erstellen der Belegliste.";
        return belegeFehlen;
    }
    const Status moeglich = PruefeJournalisierbar(*m_record, sortiert.Count());
    return moeglich.Ok() ? SchreibeJournal(sortiert) : moeglich;
}

Status TKostBuchungsstapel::SchreibeJournal(PtOnDemandSet<KostBeleg>& belege) {
    // A return before unit.Commit leaves voucher states, list and journal number uncommitted
    // together.
    UnitOfWork unit(m_record->Base(), Join::Savepoint);
    const std::int32_t bisher =
        TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine).GetNumOfJournalisiert();
    // A negative count means that the question failed. Going on with -1 would give the batch the
    // journal number 0.
    if (bisher < 0) return Status::Failed;
    const Status journalisiert = SetzeZustand(belege, BelegJournalisiert, "Buchungen journalisieren");
    if (!journalisiert.Ok()) return journalisiert;
    // Writing the list anew from the query puts it into the order of the journal and drops
    // vouchers that stood in it twice.
    m_record->m_setKostBelege.Clear();
    m_record->m_setKostBelege.Append(belege);
    // Counted before this batch changes its status: with 4 journalised so far it gets number 5.
    m_record->m_JournalNr = bisher + 1;
    m_record->m_Buchungsstatus = StapelJournalisiert;
    const Status stored = m_record->Store();
    return stored.Ok() ? unit.Commit() : stored;
}

Status TKostBuchungsstapel::Oeffne(const PtString& name) {
    const RecordLock lock(m_record.Get());
    if (const Status locked = MeldeSperre(*m_record, lock.Result()); !locked.Ok()) return locked;
    // The posted amounts stay in the values; the vouchers just go back to BelegGebucht. If one of
    // them fails, the batch keeps its name and status.
    const Status offen = SetzeZustand(m_record->m_setKostBelege, BelegGebucht, "Buchungen öffnen");
    if (!offen.Ok()) return offen;
    m_record->m_ObjektBezeichnung = name;
    m_record->m_Buchungsstatus = StapelAktuell;
    return m_record->Store();
}

// --- deleting

// All that the values hold of its vouchers, from the last one on, so that they can go with its record.
Status TKostBuchungsstapel::NimmAusWerten(Buchungslauf& lauf) {
    if (const Status changeable = lauf.Aendere(*m_record); !changeable.Ok()) return changeable;
    TProgress progress("Buchungen löschen ", GetCountBelege(), schritte);
    return m_record->m_setKostBelege.ScanBackward(
        [&](const KostBeleg& beleg) -> Status {
            if (!progress.Step()) return Status::Stopped;
            // The counter voucher is taken back even if this one failed, and both results are
            // joined. Without a counter voucher the result is that of this one alone.
            Status aus = NimmAusWerten(lauf, beleg);
            Ref<KostBeleg> gegenbeleg;
            if (beleg.m_Umbuchungsbeleg.Get(gegenbeleg.Out()).Ok()) aus |= NimmAusWerten(lauf, *gegenbeleg);
            return aus;
        },
        &KostBeleg::m_KostenArt, &KostBeleg::m_KostenStelle, &KostBeleg::m_Betrag, &KostBeleg::m_Menge,
        &KostBeleg::m_FixProzent, &KostBeleg::m_WerteArt, &KostBeleg::m_Aktualisiert,
        &KostBeleg::m_Umbuchungsbeleg);
}

// Gives Done for a voucher that has nothing to take out of the values: one that is not posted, has
// no cost centre or is ruled out by IsFalschBenannt. The month comes from the batch, not from the
// voucher.
Status TKostBuchungsstapel::NimmAusWerten(Buchungslauf& lauf, const KostBeleg& beleg) {
    if (m_record->Base().IsEdited(beleg.Id())) return Status::Locked;
    if (!IsGebucht(beleg) || !beleg.m_KostenStelle || IsFalschBenannt(*m_wj.GetKreis(), beleg))
        return Status::Done;
    return lauf.Buche(Buchungswert::Of(beleg, *m_wj.GetKreis(), m_periode.Index()), true);
}

Status TKostBuchungsstapel::DeleteStapel() {
    // A query without conditions finds all vouchers. The record of the batch itself is not deleted
    // here.
    return DeleteBelege(PtQuery<KostBeleg>());
}

Status TKostBuchungsstapel::DeleteBuchungenPerNumber(std::uint32_t nummer, std::int32_t modus,
                                                     const Belegwahl& welche) {
    // MitNummer takes every mode but 0 for KostenArt, so without this check a wrong mode would
    // delete vouchers by the wrong field.
    if (modus != 0 && modus != 1) {
        GetMessageQueue().Error() << "Sie müssen einen Lösch-Modus angeben. KSt oder KoA.";
        return Status::Failed;
    }
    return DeleteBelege(MitNummer(nummer, modus), welche);
}

// Unlike AktualisiereStapel, this returns without committing the run after a stop or a failure. An
// empty choice takes all that the query found; vouchers it declines still move the progress
// display.
Status TKostBuchungsstapel::DeleteBelege(PtQuery<KostBeleg> welche, const Belegwahl& wahl) {
    Buchungslauf lauf(m_wj);
    if (const Status changeable = lauf.Aendere(*m_record); !changeable.Ok()) return changeable;
    PtOnDemandSet<KostBeleg> gefundene;
    // From the last one on, so that what is left is always a batch as it was before.
    const Status asked = m_record->m_setKostBelege.Query(
        welche.SortBy(&KostBeleg::m_BuchungsNr, Order::Descending), gefundene);
    if (!asked.Ok()) return asked;
    TKostBuchBelege belege(*this);
    TProgress progress("Buchungen löschen ", gefundene.Count(), schritte);
    for (const Ref<KostBeleg>& record : gefundene) {
        if (!progress.Step()) return Status::Stopped;
        if (wahl && !wahl(*record)) continue;
        if (const Status deleted = TKostBelegI(belege, *record, false).Loesche(lauf); !deleted.Ok())
            return deleted;
    }
    return lauf.Commit();
}

// --- questions

PtQuery<KostBeleg> TKostBuchungsstapel::MitNummer(std::uint32_t nummer, std::int32_t modus) {
    return PtQuery<KostBeleg>().Set(modus == 0 ? &KostBeleg::m_KostenStelle : &KostBeleg::m_KostenArt,
                                    nummer);
}

// Returns -1 for an unknown mode or a failed query, to keep both apart from a true count of 0.
std::int32_t TKostBuchungsstapel::GetCountBelege(std::uint32_t nummer, std::int32_t modus) const {
    if (modus != 0 && modus != 1) return -1;
    PtOnDemandSet<KostBeleg> belege;
    const Status asked = m_record->m_setKostBelege.Query(MitNummer(nummer, modus), belege);
    return asked.Ok() ? belege.Count() : -1;
}

Status TKostBuchungsstapel::GetBelegWithID(TKostBelegI*& out, const PtString& id) {
    // Few have this key, and the batch may hold a million.
    PtOnDemandSet<KostBeleg> gefundene;
    const Status asked = PtQuery<KostBeleg>()
                             .Set(&KostBeleg::m_strFibuBeleg, id)
                             .In(&KostBuchungsStapel::m_setKostBelege, std::vector{m_record})
                             .Run(m_record->Base(), gefundene);
    if (!asked.Ok()) return asked;
    // None and several both fail: the key has to lead to exactly one voucher of this batch.
    return MakeRef<TKostBuchBelege>(*this)->Einziger(gefundene, out) == 1 && out ? Status::Done
                                                                                 : Status::Failed;
}

// A batch that was not entered here counts as changed as soon as one voucher has account 0, so the
// query needs no more than the first. A failed query counts as unchanged.
bool TKostBuchungsstapel::IsChanged() const {
    if (IsSelbstErfasst(m_record->m_Herkunft)) return false;
    PtOnDemandSet<KostBeleg> eigene;
    return m_record->m_setKostBelege.Query(PtQuery<KostBeleg>().Set(&KostBeleg::m_dKonto, 0).First(1), eigene)
               .Ok() &&
           !eigene.IsEmpty();
}

} // namespace zerna
