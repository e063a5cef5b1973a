/*
 * Raises or lowers the lock on a record one stage at a time. A failed step leaves m_stufe at the
 * last stage reached, and the destructor goes back down to Keine.
 */
#include "project/stufensperre.h"

inline namespace zerna {

StufenSperre::~StufenSperre() {
    if (m_record) (void)Set(*m_record, Keine);
}

Status StufenSperre::Set(PtObject& record, Stufe ziel) {
    while (m_stufe != ziel) {
        const bool hinauf = m_stufe < ziel;
        const auto naechste = static_cast<Stufe>(m_stufe + (hinauf ? 1 : -1));
        // Going up takes the mode of the stage to be entered, going down that of the stage to be
        // left.
        const LockMode mode = (hinauf ? naechste : m_stufe) == Lesen ? LockMode::ReadNoDelete : m_schreiben;
        const Status changed = hinauf ? record.Lock(mode) : record.UnLock(mode);
        if (!changed.Ok()) return changed;
        m_stufe = naechste;
        m_record = m_stufe == Keine ? nullptr : Ref<PtObject>::Hold(&record);
    }
    return Status::Done;
}

} // namespace zerna
