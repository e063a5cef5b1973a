/*
 * Keeps the settings of an evaluation as a map in one stored record, with unsaved changes beside
 * it in m_neue. Reading looks at the changes first, and Save merges them into the record under a
 * lock, while Ersetze and Drop discard them.
 */
#include "fwcore/auswertprop.h"

#include "fwcore/tmandant.h"

inline namespace zerna {

Status TAuswertProp::CreateProperty(TMandant& mandant, std::uint16_t projekt, std::int32_t auswertung,
                                    TAuswertProp*& out) {
    out = nullptr;
    Ref<AuswertProp> record;
    PtAllSet<AuswertProp> alle(mandant.GetBase());
    if (const Status sorted = alle.SortByIndex("AuswertPropIndex"); !sorted.Ok()) return sorted;
    // Reaching the end only means that nobody has saved settings yet; other failures are passed
    // on.
    if (const Status found = alle.Search(record.Out(), projekt, auswertung); !found.Ok() && !found.IsEnd())
        return found;
    // This new record exists only in memory until Save or Ersetze stores it.
    if (!record) {
        record = MakeRef<AuswertProp>(mandant.GetBase());
        record->m_wProjNr = projekt;
        record->m_nAuswertung = auswertung;
    }
    auto made = MakeRef<TAuswertProp>();
    made->m_record = record;
    out = made.Release();
    return Status::Done;
}

PtString TAuswertProp::GetProperty(const PtString& einstellung) const {
    if (const auto neuer = m_neue.find(einstellung); neuer != m_neue.end()) return neuer->second;
    if (!m_record) return {};
    const auto wert = m_record->m_mapWerte.find(einstellung);
    return wert == m_record->m_mapWerte.end() ? PtString() : wert->second;
}

Status TAuswertProp::Save() {
    if (!m_record) return Status::Failed;
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return lock.Result();
    // Merged only under the lock, which reads the record again, so that settings changed by others
    // survive.
    for (const auto& [einstellung, wert] : m_neue) m_record->m_mapWerte[einstellung] = wert;
    const Status stored = m_record->Store();
    // After a failed Store the changes remain pending, and Save can be repeated.
    if (stored.Ok()) m_neue.clear();
    return stored;
}

Status TAuswertProp::Ersetze(const std::map<PtString, PtString>& werte) {
    if (werte.empty()) return Drop();
    if (!m_record) return Status::Failed;
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return lock.Result();
    // Pending changes would otherwise hide the new values in GetProperty.
    m_neue.clear();
    m_record->m_mapWerte = werte;
    return m_record->Store();
}

Status TAuswertProp::Drop() {
    if (!m_record) return Status::Failed;
    m_neue.clear();
    // A record that was never stored needs neither lock nor deletion.
    if (!m_record->IsStored()) return Status::Done;
    const RecordLock lock(m_record.Get());
    return lock.Result().Ok() ? m_record->Delete() : lock.Result();
}

} // namespace zerna
