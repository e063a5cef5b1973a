/*
 * Deletes fiscal years in fixed steps: opening locks the project and keeps the date, the check
 * turns that date into a number of years counted from the first, and the deletion announces and
 * removes them. That number travels in m_anzahl, so a deletion without a check before it finds 0
 * and does nothing. Closing gives the lock back, and the destructor does it where closing did not
 * succeed.
 */
#include "project/kostwjdelmngr.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

namespace {

constexpr const char* quelle = "kostwjdelmngr";

} // namespace

TKostWJDeletionManager::TKostWJDeletionManager(TProject* project)
    : TProjectWJDeletionManagerAbstract(project) {}

TKostWJDeletionManager::~TKostWJDeletionManager() {
    if (m_offen) (void)m_project->LockProject(0);
}

TKostProjectImp* TKostWJDeletionManager::Project() const {
    return dynamic_cast<TKostProjectImp*>(m_project.Get());
}

Status TKostWJDeletionManager::OpenDeletionProcess(const PtDate& bis) {
    m_warnungen = false;
    m_anzahl = 0;
    m_datum = bis;
    const Status locked = Project() ? m_project->LockProject(1) : Status(Status::Failed);
    m_offen = locked.Ok();
    return locked;
}

bool TKostWJDeletionManager::AreWJsDeletable() {
    TKostKreis* const kreis = Project() ? Project()->GetKostKreis(0) : nullptr;
    Ref<TKostWJ> letztes;
    // Without a unit or a year around the date there is nothing to object to: the count stays 0
    // after opening, and StartDeletion ends at once.
    if (!kreis || !kreis->GetKostWJAt(m_datum, letztes.Out()).Ok()) return true;
    // Numbers begin with 1, so the year holding the date goes too: a date in the third year gives
    // 3, which is positions 0 to 2.
    m_anzahl = letztes->GetNummer();
    m_warnungen = !Project()->PruefeLoeschung(0, m_anzahl).Ok();
    return !m_warnungen;
}

Status TKostWJDeletionManager::StartDeletion(bool) {
    if (m_anzahl == 0) return Status::Done;
    // Asked again, since the project may have changed after AreWJsDeletable.
    if (!Project()->PruefeLoeschung(0, m_anzahl).Ok()) return Status::Failed;
    MessageQueue& log = GetMessageQueue();
    // Collected before deleting, for afterwards these positions no longer lead to the same years.
    std::vector<PtString> jahre;
    for (std::int32_t position = 0; position < m_anzahl; ++position) {
        PtDate beginn(0), ende(0);
        std::int32_t zustand = 0;
        (void)Project()->GetWJ(position, beginn, ende, zustand);
        jahre.push_back(StrmFmt(beginn, 2).Text() + "-" + StrmFmt(ende, 2).Text());
    }
    log.SetTitle("Wirtschaftsjahre Controlling löschen");
    log.Error() << "Folgende WJ werden gelöscht:";
    for (const PtString& jahr : jahre) log.Warn() << "  WJ: " << jahr;
    const Status deleted = Project()->DeleteWJs(0, m_anzahl);
    log.Error() << " ";
    log.SetTitle("Zusammenfassung");
    if (!deleted.Ok()) {
        for (const PtString& jahr : jahre)
            log.Error() << "Das Wirtschaftsjahr: " << jahr << " konnte nicht gelöscht werden.";
        return Status::Failed;
    }
    // A second call would otherwise take the next years from the front.
    m_anzahl = 0;
    log.Error() << "Die Wirtschaftsjahre des Controlling wurden erfolgreich gelöscht.";
    log.Error() << " ";
    return Status::Done;
}

Status TKostWJDeletionManager::CloseDeletionProcess() {
    if (!m_project) return Status::Failed;
    if (!m_offen) {
        GetMessageQueue().Error(quelle)
            << "CloseDeletionProcess() kann nur bei erfolgreichem OpenDeletionProcess aufgerufen werden.";
        return Status::Failed;
    }
    const Status unlocked = m_project->LockProject(0);
    if (unlocked.Ok())
        m_offen = false;
    else
        GetMessageQueue().Error(quelle) << "Fehler beim UnLock " << static_cast<std::int32_t>(unlocked);
    return unlocked;
}

Status TKostProjectImp::GetProjectWJDeletionManager(TProjectWJDeletionManagerAbstract*& out) {
    out = new TKostWJDeletionManager(this);
    return Status::Done;
}

} // namespace zerna
