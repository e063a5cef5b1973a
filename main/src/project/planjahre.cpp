// Years that have plan values only: how one is opened for postings, or closed again.
#include "project/kostkreis.h"

#include "project/change.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

// Closing puts the posting month back to the end of the year before, opening moves it to the first
// day of this one. A year that is already closed, or has postings, cannot be closed and gives
// Failed. Opening a year that is open queues a message but still counts as done.
Status TKostKreis::OpenPlanWJ(std::int32_t position, bool schliessen) {
    Ref<TKostWJ> wj, vorjahr;
    if (const Status found = GetKostWJ(position, wj.Out()); !found.Ok()) return found;
    (void)GetKostWJ(position - 1, vorjahr.Out());
    PtDate geschlossenBis{0};
    if (m_project) (void)m_project->GetDateGesperrt(geschlossenBis);

    if (schliessen) {
        if (wj->IsGeschlossen() || wj->IsBebucht()) return Status::Failed;
        const Status closed = wj->OpenPlanWJ(true);
        if (closed.Ok() && vorjahr) (void)SetBuMonate(vorjahr->GetEnde(), geschlossenBis);
        return closed;
    }
    Status opened;
    if (!wj->IsGeschlossen()) {
        GetMessageQueue().Error() << "Das Wirtschaftsjahr in Kostkreis " << GetKostKreisNr() + 1
                                  << " war schon geöffnet.";
    } else {
        // The year before is marked as not up to date first; if that cannot be stored, this year
        // stays closed.
        if (vorjahr) opened = vorjahr->SetAndStoreVortragUpToDate(false);
        if (opened.Ok()) opened = wj->OpenPlanWJ(false);
    }
    if (opened.Ok()) (void)SetBuMonate(wj->GetBeginn(), geschlossenBis);
    return opened;
}

Status TKostWJ::OpenPlanWJ(bool schliessen) {
    return ChangeRecord(m_record.Get(), [&] { Set(Geschlossen, schliessen); });
}

} // namespace zerna
