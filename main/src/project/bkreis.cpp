#include "project/basiskostkreis.h"

#include "rows/kostzeile.h"
#include "rows/zeilenverwaltung.h"

TBasisKostKreis::TBasisKostKreis(KostKreis* record)
    : m_record(Ref<KostKreis>::Hold(record)) {}
TBasisKostKreis::~TBasisKostKreis() = default;

Status TBasisKostKreis::Deinit() {
    m_zeilen.Clear();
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
