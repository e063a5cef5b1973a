// How the journal of a month is opened again: each batch goes back to those that people work on, and an empty
// one keeps its place in the journal.
#include "fwcore/periode.h"
#include "postings/buchungsstapel.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace postings;

// Journalised batches are opened, distributions not yet journalised are deleted. The loop has no
// unit of work around it here: when a batch fails or the user stops, this method does not take
// back those already done.
Status TKostBuchungsstapelWJ::OpenJournalisierteBuchStapel(const PtDate& datum) {
    PtQuery<KostBuchungsStapel> query = DesJahres();
    query.Set(&KostBuchungsStapel::m_Buchungsdatum, datum.Monat())
        .AnyOf([](PtQuery<KostBuchungsStapel>& eine) {
            eine.Set(&KostBuchungsStapel::m_Buchungsstatus, StapelJournalisiert)
                .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung);
        });
    PtOnDemandSet<KostBuchungsStapel> gefundene;
    if (const Status asked = Find(query, gefundene); !asked.Ok()) return asked;
    TProgress progress("Buchungsstapel öffnen / löschen", gefundene.Count(), 0);
    for (const Ref<KostBuchungsStapel>& record : gefundene) {
        // Name and state are noted first, as the message is written after the record has been
        // deleted.
        const PtString name = record->m_ObjektBezeichnung;
        const bool journalisiert = record->m_Buchungsstatus == StapelJournalisiert;
        if (!progress.Step()) return Status::Stopped;
        const Status done = journalisiert ? Oeffne(*Stapel(*record)) : DeleteBuchungsstapel(*Stapel(*record));
        if (!done.Ok()) return done;
        if (!journalisiert)
            GetMessageQueue().Info() << "Der Verteilungsstapel \"" << name << "\" wurde gelöscht.";
    }
    return Status::Done;
}

Status TKostBuchungsstapelWJ::Oeffne(TKostBuchungsstapel& stapel) {
    const KostBuchungsStapel& record = stapel.GetRecord();
    // Opening a month again would otherwise create placeholders for the placeholders.
    if (IsPlatzhalter(record)) return Status::Done;
    // Placeholder and opening take effect together with the commit below, so that a failed opening
    // does not leave the journal number on two batches.
    UnitOfWork unit(record.Base(), Join::Savepoint);
    Ref<TKostBuchungsstapel> leerer;
    const PtString name = record.m_ObjektBezeichnung;
    // The placeholder starts as an ordinary batch and has to pass the check of the period, so a
    // forbidden month ends the opening here. Only then does it get the journal number and state.
    Status done =
        LegeStapelAn(leerer.Out(), {FreierName("<leer>" + name), stapel.GetPeriode(), record.m_sArt});
    if (!done.Ok()) return done;
    leerer->GetRecord().m_JournalNr = record.m_JournalNr;
    leerer->GetRecord().m_Buchungsstatus = StapelJournalisiert;
    done = leerer->GetRecord().Store();
    // Distributions all have the same name.
    if (done.Ok())
        done = stapel.Oeffne(record.m_sArt == TKostBuchungsstapel::Verteilung ? name : FreierName(name));
    if (done.Ok()) done = unit.Commit();
    if (done.Ok())
        GetMessageQueue().Info() << "Der Buchungsstapel \"" << record.m_ObjektBezeichnung
                                 << "\" wurde geöffnet.";
    return done;
}

// With "Miete" and "Miete (2)" in use the result is "Miete (3)"; the number is always added to the
// original name. Journalised batches do not count, so a batch about to be opened does not block
// its own name. A failed query ends the search with the name last tried.
PtString TKostBuchungsstapelWJ::FreierName(const PtString& name) const {
    PtString freier = name;
    PtOnDemandSet<KostBuchungsStapel> gleiche;
    for (std::int32_t nummer = 2;; ++nummer) {
        const Status asked = FindName(freier, {StapelOffen, StapelAktuell}, gleiche);
        if (!asked.Ok() || gleiche.IsEmpty()) return freier;
        freier = name + " (" + PtString(nummer) + ")";
    }
}

} // namespace zerna
