/*
 * Gives access to one cost row through its record, which may be absent: the name getters then
 * answer with an empty text, and the setters have no effect. Setters change the record in memory
 * only; writing it takes a later call of Save or SaveAlsGespeichert. SetProperty also notes its
 * change in m_changed, which decides what Save hands to SaveRecord.
 */
#include "rows/kostzeile.h"

#include "project/change.h"
#include "project/namen.h"
#include "project/stammprotokoll.h"
#include "project/verwendungen.h"

inline namespace zerna {

std::vector<Nennung> TKostZeile::GetNennungen() const {
    return {};
}

Status TKostZeile::Save() {
    // The second argument is the record again when m_changed is set, and null otherwise.
    const Status saved = SaveRecord(m_record.Get(), m_changed ? m_record.Get() : nullptr);
    // Cleared only after success, so that a repeated Save still passes the changed properties on.
    if (saved.Ok()) m_changed = false;
    return saved;
}

Status TKostZeile::SaveAlsGespeichert() {
    // The caller must hold the lock already; without it neither the flag nor the stored record is
    // touched.
    if (!IsLocked(m_record.Get())) return Status::Failed;
    m_record->m_ulFlags |= Gespeichert;
    return Save();
}

void TKostZeile::SetProperty(std::uint32_t id, const PtString& text) {
    if (!m_record) return;
    // An empty text removes the property instead of storing it. Or-ing keeps the mark of an
    // earlier change when this call changes nothing.
    m_changed |=
        text.IsEmpty() ? m_record->m_mapPropDataExt.Remove(id) : m_record->m_mapPropDataExt.Set(id, text);
}

// --- names

PtString TKostZeile::GetBezeichnung(std::int32_t sprache) const {
    return m_record ? BezeichnungIn(sprache, m_record->m_strBezeichnung, m_record->m_mapPropFremdspracheBez)
                    : PtString();
}

void TKostZeile::GetKurzBez(PtString& out, std::int32_t sprache) const {
    out = m_record ? KurzBezIn(sprache, m_record->m_strKurzBez, m_record->m_mapPropFremdspracheKurzBez)
                   : PtString();
}

PtString TKostZeile::GetFremdspracheBez(std::uint32_t sprache) const {
    return m_record ? m_record->m_mapPropFremdspracheBez.Text(sprache) : PtString();
}
PtString TKostZeile::GetFremdspracheKurzBez(std::uint32_t sprache) const {
    return m_record ? m_record->m_mapPropFremdspracheKurzBez.Text(sprache) : PtString();
}
void TKostZeile::SetFremdspracheBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheBez.Set(sprache, name);
}
void TKostZeile::SetFremdspracheKurzBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheKurzBez.Set(sprache, name);
}

// --- cash management

Status TKostZeile::SetZahlschluessel(const PtString& schluessel) {
    if (!m_record) return Status::Failed;
    m_record->m_strZahlschluessel = schluessel;
    return Status::Done;
}

Status TKostZeile::SetBankId(std::uint32_t bank) {
    if (!m_record) return Status::Failed;
    m_record->m_ulBankId = bank;
    return Status::Done;
}

// --- stamps

void TKostZeile::GetCreateDate(PtDate& datum) const {
    datum = m_record ? m_record->m_dateCreateDate : PtDate(0);
}

void TKostZeile::GetCreateDate(PtString& text) const {
    PtDate datum(0);
    GetCreateDate(datum);
    text = StempelText(datum);
}

void TKostZeile::GetChangeDate(PtDate& datum) const {
    GetCreateDate(datum);
    // A row without a change date answers with its creation date, so the order of these two lines
    // matters.
    if (m_record && !m_record->m_dateChangeDate.IsEmpty()) datum = m_record->m_dateChangeDate;
}

void TKostZeile::GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const {
    GetAenderungstext(m_record.Get(), text, nurAngelegt);
}

} // namespace zerna
