#include "project/basiskostkreis.h"

#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "project/change.h"
#include "rows/kostzeile.h"
#include "rows/zeilenverwaltung.h"

TBasisKostKreis::TBasisKostKreis(KostKreis* record)
    : m_record(Ref<KostKreis>::Hold(record)) {}
TBasisKostKreis::~TBasisKostKreis() = default;

Status TBasisKostKreis::Deinit() {
    m_zeilen.Clear();
    m_stellen.Clear();
    m_kategorien.Clear();
    return Status::Done;
}

std::uint32_t TBasisKostKreis::TopfId() const {
    return m_record ? static_cast<std::uint32_t>(m_record->m_odTopf.Id().id) : 0;
}

TKostZeilenVerwaltung* TBasisKostKreis::GetZeilenVerwaltung() {
    if (!m_zeilen) m_zeilen = MakeRef<TKostZeilenVerwaltung>(*this);
    return m_zeilen.Get();
}

Status TBasisKostKreis::GetZeile(TKostZeile*& out, std::int32_t nummer) {
    return GetZeilenVerwaltung()->Get(out, nummer);
}

TKostStellenVerwaltung* TBasisKostKreis::GetStellenVerwaltung() {
    if (!m_stellen) m_stellen = MakeRef<TKostStellenVerwaltung>(*this);
    return m_stellen.Get();
}

Status TBasisKostKreis::GetStelle(TKostStelle*& out, std::int32_t nummer) {
    return GetStellenVerwaltung()->Get(out, nummer);
}

TKostCategoriesMgmt* TBasisKostKreis::GetKostCategoriesMgmt() {
    if (!m_kategorien) m_kategorien = MakeRef<TKostCategoriesMgmt>(*this);
    return m_kategorien.Get();
}

void TBasisKostKreis::ResetKostCategoriesMgmt() {
    m_kategorien.Clear();
}

Status TBasisKostKreis::GetKostKreisProperty(std::uint32_t id, PtString& out) const {
    if (!m_record) return Status::Done;
    for (const Ref<KostKreisProperty>& property : m_record->m_setProperties) {
        if (property->m_ulID != id) continue;
        out = property->m_strWert;
        break;
    }
    return Status::Done;
}

Status TBasisKostKreis::SetKostKreisProperty(std::uint32_t id, const PtString& text) {
    return ChangeRecord(m_record.Get(), [&] {
        for (const Ref<KostKreisProperty>& property : m_record->m_setProperties) {
            if (property->m_ulID != id) continue;
            property->m_strWert = text;
            return;
        }
        const auto property = MakeRef<KostKreisProperty>(m_record->Base());
        property->m_ulID = id;
        property->m_strWert = text;
        m_record->m_setProperties.Append(*property);
    });
}
