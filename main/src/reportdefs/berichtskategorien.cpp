#include "reportdefs/auswertung.h"

#include <algorithm>

Status TKostKategorie::SetBezeichnung(const PtString& name) {
    return ChangeRecord(m_record.Get(), [&] { m_record->m_strBezeichnung = name; });
}

Status TKostKategorie::DeleteDBObj() {
    const RecordLock lock(m_record.Get());
    return lock.Result().Ok() ? m_record->Delete() : Status(Status::Failed);
}

void TKostBerichtsKategorien::SetFilter() {
    m_alle.clear();
    PtBase* const base = m_kreis.GetStammBase(StammAuswertungen);
    PtOnDemandSet<KostBerichtskategorie> records;
    if (!base) return;
    (void)PtQuery<KostBerichtskategorie>()
        .Set(&KostBerichtskategorie::m_ulTopfKostKreis, m_kreis.GetStammTopfId(StammAuswertungen))
        .SortBy(&KostBerichtskategorie::m_ulNummer)
        .Run(*base, records);
    for (const Ref<KostBerichtskategorie>& record : records) m_alle.push_back(record);
}

Status TKostBerichtsKategorien::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    if (position < 0 || position >= GetNum()) return Status::EndOfSet;
    out = MakeRef<TKostKategorie>(*m_alle[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

Status TKostBerichtsKategorien::Get(TKostKategorie*& out, std::uint32_t nummer) const {
    const auto found = std::ranges::find_if(
        m_alle, [&](const Ref<KostBerichtskategorie>& record) { return record->m_ulNummer == nummer; });
    out = found == m_alle.end() ? nullptr : MakeRef<TKostKategorie>(**found).Release();
    return out ? Status::Done : Status::Failed;
}

Status TKostBerichtsKategorien::CreateBerichtsKategorie(TKostKategorie*& out, const PtString& name) {
    out = nullptr;
    PtBase* const base = m_kreis.GetStammBase(StammAuswertungen);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base); // others make theirs before or after
    SetFilter();
    std::uint32_t letzte = m_alle.empty() ? 0 : m_alle.back()->m_ulNummer;
    const TKostAuswertungen auswertungen(m_kreis);
    for (const Ref<AuswSchema>& auswertung : auswertungen.Alle())
        for (const std::uint32_t kategorie : auswertung->m_setKategorien)
            letzte = std::max(letzte, kategorie);
    const auto record = MakeRef<KostBerichtskategorie>(*base);
    record->m_ulTopfKostKreis = m_kreis.GetStammTopfId(StammAuswertungen);
    record->m_ulNummer = letzte + 1;
    record->m_strBezeichnung = name;
    Status created = record->Store();
    if (created.Ok()) created = unit.Commit();
    if (!created.Ok()) return created;
    m_alle.push_back(record);
    out = MakeRef<TKostKategorie>(*record).Release();
    return Status::Done;
}
