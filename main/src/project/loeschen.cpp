// Deleting a row or a cost centre with all that belongs to it, many cost centres at once, and a whole unit.
// Each is one unit of work, and whatever could refuse it is asked before the first change.
#include "loeschpruefung.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/jobkette.h"
#include "objectdb/jointunit.h"
#include "planning/detailplanmngr.h"
#include "postings/verteilung.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "values/kommentare.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

// Deletes rows, cost centres and whole units. For a row or cost centre the path is the same: lock
// the record, ask Loeschpruefung, open a unit of work over the unit's base and the master data's,
// remove what depends on the object, then its record, and commit. The year values are removed by
// methods that refuse with GeschlosseneWerte if a closed month has some. LoescheStellen runs
// DeleteStelle for many cost centres inside one outer unit of work, so a return before its commit
// leaves nothing committed.
inline namespace zerna {

namespace {

// Master data may lie with a model, which is written first: values without their row do no harm.
JointUnitOfWork MitStammdaten(TBasisKostKreis& kreis) {
    return {kreis.GetRecord()->Base(), *kreis.GetStammBase(~0u), First::Shared};
}

// Allocation rows of the unit give to others from now on.
Status NimmAusUmlagen(TBasisKostKreis& kreis, std::uint32_t kst) {
    // A model's rows aren't the unit's own, so they are left as they are.
    if (kreis.IsGlobalStamm(StammZeilen)) return Status::Done;
    for (const Ref<TKostZeile>& zeile : std::vector(kreis.GetZeilenVerwaltung()->Alle())) {
        const auto umlage = zeile.As<TKostUmlage>();
        if (!umlage || !umlage->NenntEmpfaenger(kst)) continue;
        // The first row that can't be changed ends the loop, and its status stops the deletion of
        // the cost centre.
        const Status changed = EditObject(*umlage, [&] { umlage->EntferneEmpfaenger(kst); });
        if (!changed.Ok()) return changed;
    }
    return Status::Done;
}

} // namespace

// --- a cost centre

Status TBasisKostKreis::DeleteStelle(TKostStelle* stelle) {
    if (!stelle || !stelle->GetKostenstelle()) {
        GetMessageQueue().Error() << "Keine Kostenstelle / Kostenträger zum Löschen vorhanden!";
        return Status::Failed;
    }
    // The lock is held until the method returns and so covers the commit, too.
    const RecordLock lock(stelle->GetKostenstelle());
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error()
            << "Kann Kostenstelle / Kostenträger nicht sperren, eine andere Anwendung oder ein anderer "
               "Benutzer greift vermutlich gerade auf diese Kostenstelle zu!";
        return Status::Failed;
    }
    const auto nummer = stelle->GetNummer();
    project::Loeschpruefung pruefung(*this, *stelle);
    // Runs before the unit of work is opened, so a refusal here has nothing to take back; Run
    // follows inside it.
    Status deleted = pruefung.PruefeTeilhaber();
    if (!deleted.Ok()) return deleted;
    JointUnitOfWork unit = MitStammdaten(*this);
    deleted = unit.Begun();
    if (deleted.Ok()) deleted = pruefung.Run();
    if (deleted.Ok()) deleted = DelKstWerteForAllWJ(stelle);
    if (deleted.Ok()) deleted = DelDetailPlanungenPerKSt(stelle);
    if (deleted.Ok()) deleted = GetStellenVerwaltung()->DeleteFromBereichen(stelle);
    if (deleted.Ok()) deleted = NimmAusUmlagen(*this, nummer);
    if (deleted.Ok() && !IsGlobalStamm(StammVerteilungen))
        deleted = TKostVerteilungen(*this).RemoveKStFromKoeffs(nummer);
    // The number is released only after values, ranges, allocations and distributions have let go
    // of it.
    if (deleted.Ok()) deleted = GibNummerFrei(*this, Nummernart::Stelle, nummer);
    if (deleted.Ok() && stelle->IsBereich()) deleted = SetBereicheChanged();
    // Comes last, for the steps above still read from stelle.
    if (deleted.Ok()) deleted = stelle->DeleteDBObj();
    // Without the commit the deletions don't take effect, and NachZugriff decides which status the
    // caller sees.
    return deleted.Ok() ? unit.Commit() : pruefung.NachZugriff(deleted);
}

// Works in two passes. The first collects the values of each year and refuses if a closed month
// has some or a record is locked; only then does the second delete. So a refusal in the last year
// leaves the earlier ones untouched.
Status TKostKreis::DelKstWerteForAllWJ(TKostStelle* stelle, TransKontext*) {
    const std::uint32_t nummer = stelle->GetNummer();
    std::vector<Ref<TKostWerteKSt>> werte;
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        Ref<TKostWerteKSt> jahreswerte;
        // A year that has no values for the cost centre is no error and is passed over.
        if (!wj->GetWerteContent()->GetQZWerteKSt(nummer, jahreswerte.Out(), true).Ok()) continue;
        if (jahreswerte->HasWerteBis(wj->GeschlosseneMonate())) {
            GetMessageQueue().Error() << "Es darf kein Monat gesperrt sein, wenn Kostenstelle oder "
                                         "Kostenträger gelöscht werden soll.";
            return GeschlosseneWerte;
        }
        // Just a test: the lock is released at once, and a failure means the values are in use.
        if (const Status locked = jahreswerte->LockObject(); !locked.Ok()) return locked; // somebody posts
        (void)jahreswerte->UnLockObject();
        werte.push_back(jahreswerte);
    }
    UnitOfWork unit(m_record->Base());
    Status deleted = unit.Begun();
    for (const Ref<TKostWerteKSt>& jahreswerte : werte)
        if (deleted.Ok()) deleted = jahreswerte->Loesche();
    // Goes through all years again, since a year without values can still have comments.
    for (const Ref<TKostWJ>& wj : AlleWJ())
        if (deleted.Ok()) deleted = TKostKommentare(*this).DeleteKSt(nummer, wj->TopfId());
    return deleted.Ok() ? unit.Commit() : deleted;
}

Status TKostKreis::DelDetailPlanungenPerKSt(TKostStelle* stelle, TransKontext*) {
    Ref<TKostWJ> wj;
    // Without years the search for the current one has nothing to find, and that must not stop the
    // deletion.
    if (AlleWJ().empty()) return Status::Done;
    const Status found = GetKostWJAktuell(wj.Out());
    return found.Ok() ? TKostDetailPlanMngr(*wj).DeletePerKSt(stelle->GetNummer()) : found;
}

// --- a row

Status TBasisKostKreis::DeleteZeile(TKostZeile* zeile, std::int32_t) {
    if (!zeile || !zeile->GetRecord()) {
        GetMessageQueue().Error() << "Keine Zeile zum Löschen vorhanden!";
        return Status::Failed;
    }
    const RecordLock lock(zeile->GetRecord()); // unless the caller has it
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error()
            << "Kann Zeile nicht sperren, eine andere Anwendung oder ein anderer Benutzer greift "
               "vermutlich gerade auf diese Zeile zu!";
        return Status::Failed;
    }
    project::Loeschpruefung pruefung(*this, *zeile);
    Status deleted = pruefung.PruefeTeilhaber();
    if (!deleted.Ok()) return deleted;
    JointUnitOfWork unit = MitStammdaten(*this);
    deleted = unit.Begun();
    if (deleted.Ok()) deleted = pruefung.Run();
    // The values go while the row still exists, as their deletion asks it for its number and
    // whether it is an allocation row.
    if (deleted.Ok()) deleted = DelKlaWerteForAllWJ(zeile);
    if (deleted.Ok()) deleted = GibNummerFrei(*this, Nummernart::Zeile, zeile->GetNummer());
    if (deleted.Ok()) deleted = zeile->DeleteDBObj();
    return deleted.Ok() ? unit.Commit() : pruefung.NachZugriff(deleted);
}

Status TKostKreis::DelKlaWerteForAllWJ(TKostZeile* zeile) {
    const std::uint32_t nummer = zeile->GetNummer();
    bool hatWerte = false;
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        // Looks at all periods of the year, while the next line looks only at the closed ones.
        // With 12 periods and 3 closed, values in period 5 alone set hatWerte but don't refuse the
        // deletion; values in period 2 do.
        hatWerte |= wj->GetWerteContent()->HasWerteBis(wj->GetAnzahlPerioden(), nummer);
        if (!wj->GetWerteContent()->HasWerteBis(wj->GeschlosseneMonate(), nummer)) continue;
        GetMessageQueue().Error()
            << "Es darf kein Monat gesperrt sein, wenn diese Zeile gelöscht werden soll.";
        return GeschlosseneWerte;
    }
    UnitOfWork unit(m_record->Base());
    Status deleted = unit.Begun();
    for (const Ref<TKostWJ>& wj : AlleWJ())
        if (deleted.Ok()) deleted = wj->GetWerteContent()->DeleteAllKoAWerte(nummer);
    if (deleted.Ok()) deleted = TKostKommentare(*this).DeleteKoA(nummer);
    // Who received something gave it to others.
    if (deleted.Ok() && hatWerte && zeile->IsUmlagezeile())
        GetMessageQueue().Warn() << "Andere Umlagen können auf Werten der Umlagezeile " << nummer
                                 << " beruhen. Führen Sie die Umlagen neu durch.";
    return deleted.Ok() ? unit.Commit() : deleted;
}

// --- many cost centres

Status TKostKreis::DeleteAllAbgerKSt() {
    // The filter picks the settled ones; whatever else forbids a deletion is left to DeleteStelle.
    return LoescheStellen([](const TKostStelle& stelle) { return stelle.IsAbgerechnet(); },
                          "Der abgerechnete Kostenträger ");
}

// Who has values is planned, or opens the year with them.
Status TKostKreis::DeleteAllKStOhneBuchungen() {
    const auto istUnbenutzt = [&](const TKostStelle& stelle) {
        // Ranges and cost centres with postings stay without a message. Only one without postings
        // that still has values is reported below, because the user might expect it to go.
        if (stelle.IsBereich() || HasBuchung(stelle)) return false;
        const bool hatWerte = std::ranges::any_of(AlleWJ(), [&](const Ref<TKostWJ>& wj) {
            Ref<TKostWerteKSt> werte;
            return wj->GetWerteContent()->GetQZWerteKSt(stelle.GetNummer(), werte.Out(), true).Ok() &&
                   werte->HasWerteBis(TKostElementWerte::Monate);
        });
        if (hatWerte)
            GetMessageQueue().Error() << "Die Kostenstelle/der Kostenträger " << stelle.GetNummer()
                                      << " hat keine Buchungen, aber Werte, und bleibt.";
        return !hatWerte;
    };
    return LoescheStellen(istUnbenutzt, "Die Kostenstelle/der Kostenträger ");
}

// What is refused was told and stays. Inside a unit of work its owner tells what is gone, for he may take it
// back.
Status TKostKreis::LoescheStellen(const std::function<bool(const TKostStelle&)>& welche, const char* wer) {
    // Asked once before the loop, since without the right to the master data no cost centre could
    // go.
    if (const Status darf = project::PruefeBesitz(*this, StammKostenstellen); !darf.Ok()) return darf;
    // Must be read before MitStammdaten opens a unit of work here, or the base would always seem
    // to be in one.
    const bool meldet = !m_record->Base().InUnit();
    std::vector<Ref<TKostStelle>> stellen;
    // A copy, because DeleteStelle takes entries out of the administration while the loop runs.
    const std::vector<Ref<TKostStelle>> alle = GetStellenVerwaltung()->Alle();
    TProgress pruefen("Kostenstellen/Kostenträger überprüfen", static_cast<std::int32_t>(alle.size()), 100);
    for (const Ref<TKostStelle>& stelle : alle) {
        // A user who stops here has changed nothing yet.
        if (!pruefen.Step()) return Status::Stopped;
        if (welche(*stelle)) stellen.push_back(stelle);
    }
    if (stellen.empty()) return Status::Done;

    JointUnitOfWork unit = MitStammdaten(*this);
    if (!unit.Begun().Ok()) return unit.Begun();
    std::vector<std::uint32_t> geloeschte;
    TProgress loeschen("Kostenstellen/Kostenträger löschen", static_cast<std::int32_t>(stellen.size()), 100);
    for (const Ref<TKostStelle>& stelle : stellen) {
        // Stopping now returns without the commit, so the cost centres already deleted in this run
        // are not committed either.
        if (!loeschen.Step()) return Status::Stopped;
        // Read before the deletion, for the message after the commit needs the number.
        const std::uint32_t nummer = stelle->GetNummer();
        const Status deleted = DeleteStelle(stelle.Get());
        if (deleted.Ok()) geloeschte.push_back(nummer);
        // These three mean that just this cost centre stays, and the loop goes on. If 20 of 10, 20
        // and 30 is in use, 10 and 30 still go. Any other failure ends the run without a commit.
        const bool bleibt =
            deleted == Status::Failed || deleted == InGebrauch || deleted == GeschlosseneWerte;
        if (!deleted.Ok() && !bleibt) return deleted;
    }
    const Status committed = unit.Commit();
    // The messages wait for the commit, so none claims a deletion that failed in the end.
    for (const std::uint32_t nummer : geloeschte)
        if (committed.Ok() && meldet) GetMessageQueue().Error() << wer << nummer << " wurde gelöscht!";
    return committed;
}

// --- a whole unit

Status TBasisKostKreis::DeleteDBObj(std::int32_t) {
    // A unit that was never stored has nothing to delete, and that counts as success.
    if (!m_record || !m_record->IsStored()) return Status::Done;
    if (const Status darf = project::PruefeBesitz(*this, 0); !darf.Ok()) return darf;
    PtBase& base = m_record->Base();
    UnitOfWork unit(base);
    Status deleted = unit.Begun();
    // One partition for the unit and one for each year. They are listed before anything is
    // deleted, because the years are reached through the record.
    std::vector<std::uint32_t> toepfe{TopfId()};
    for (const Ref<KostWj>& wj : m_record->m_setWJ)
        toepfe.push_back(static_cast<std::uint32_t>(wj->m_odTopf.Id().id));
    for (const std::uint32_t topf : toepfe) {
        // Each partition is cleared in two calls, the second for what is deleted with the client.
        if (deleted.Ok()) deleted = base.DeletePartition(topf);
        if (deleted.Ok()) deleted = base.DeletePartition(topf, Deleted::WithClient);
    }
    if (deleted.Ok()) deleted = m_record->Delete();
    return deleted.Ok() ? unit.Commit() : deleted;
}

// The client's project names it no more, and its job chains lose their reports.
Status TKostKreis::DeleteDBObj(std::int32_t art) {
    if (!m_record || !m_record->IsStored()) return Status::Done;
    // Only "KOST 1" asks for the other unit; "KOST 2" can go without this check.
    TKostKreis* const anderer = m_project && GetKostKreisNr() == 0 ? m_project->GetKostKreis(1) : nullptr;
    if (anderer && anderer != this && anderer->HasDaten()) {
        GetMessageQueue().Error()
            << "\"KOST 1\" hat auch die Risiken und geschlossenen Monate von \"KOST 2\". "
               "Leeren oder tauschen Sie die Kostkreise zunächst.";
        return InGebrauch;
    }
    UnitOfWork unit(m_record->Base());
    KostProjekt* const projekt = m_project ? m_project->GetRecord() : nullptr;
    Status deleted = unit.Begun();
    if (deleted.Ok() && projekt)
        deleted = ChangeRecord(projekt, [&] {
            // Whichever place names this unit is cleared in the same unit of work, so the project
            // never points to a deleted record.
            for (PtOnDemand<KostKreis>* const platz : {&projekt->m_odKostKreis1, &projekt->m_odKostKreis2})
                if (platz->Id() == m_record->Id()) platz->Clear();
        });
    // The base class opens a unit of work of its own inside this one and removes partitions and
    // record; the outer commit below completes the deletion.
    if (deleted.Ok()) deleted = TBasisKostKreis::DeleteDBObj(art);
    if (!deleted.Ok()) return deleted;
    constexpr std::int32_t kostenrechnung = TKostProjectImp::ProgrammOf(0);
    // Without a project or a client there are no job chains to go through.
    if (TMandant* const mandant = m_project ? m_project->GetMandant() : nullptr)
        for (const PtString& name : TJobkette::EnumJobketten(*mandant, kostenrechnung))
            (void)TJobkette(*mandant, name, kostenrechnung);
    return unit.Commit();
}

} // namespace zerna
