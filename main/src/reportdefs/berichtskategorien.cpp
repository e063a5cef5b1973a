/*
 * Lists, finds, creates, renames and deletes the categories of reports. The records come from
 * Alle, ordered by number, and are handed out wrapped in a new TKostKategorie that the caller has
 * to release. Step and Get read that list, and CreateBerichtsKategorie also relies on its order to
 * find the next number.
 */
#include "reportdefs/auswertung.h"

#include <algorithm>

inline namespace zerna {

Status TKostKategorie::SetBezeichnung(const PtString& name) {
    return ChangeRecord(m_record.Get(), [&] { m_record->m_strBezeichnung = name; });
}

Status TKostKategorie::DeleteDBObj() {
    // The lock is held until the function returns, so the record is deleted under it or not at
    // all.
    const RecordLock lock(m_record.Get());
    return lock.Result().Ok() ? m_record->Delete() : Status(Status::Failed);
}

const std::vector<Ref<KostBerichtskategorie>>& TKostBerichtsKategorien::Alle() const {
    const Stammort ort = m_kreis.GetStammort(StammAuswertungen);
    return m_alle.Alle(ort, [&] {
        return PtQuery<KostBerichtskategorie>()
            .Set(&KostBerichtskategorie::m_ulTopfKostKreis, ort.topf)
            .SortBy(&KostBerichtskategorie::m_ulNummer);
    });
}

Status TKostBerichtsKategorien::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    // With three categories, positions 0 to 2 give one each and 3 ends the set. The position
    // advances only when a category is returned.
    if (position < 0 || position >= GetNum()) return Status::EndOfSet;
    out = MakeRef<TKostKategorie>(*Alle()[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

Status TKostBerichtsKategorien::Get(TKostKategorie*& out, std::uint32_t nummer) const {
    const auto& alle = Alle();
    const auto found = std::ranges::find_if(
        alle, [&](const Ref<KostBerichtskategorie>& record) { return record->m_ulNummer == nummer; });
    out = found == alle.end() ? nullptr : MakeRef<TKostKategorie>(**found).Release();
    return out ? Status::Done : Status::Failed;
}

Status TKostBerichtsKategorien::CreateBerichtsKategorie(TKostKategorie*& out, const PtString& name) {
    out = nullptr;
    const Stammort ort = m_kreis.GetStammort(StammAuswertungen);
    if (!ort) return Status::Failed;
    UnitOfWork unit(*ort.base); // others make theirs before or after
    std::uint32_t letzte = Alle().empty() ? 0 : Alle().back()->m_ulNummer;
    const TKostAuswertungen auswertungen(m_kreis);
    // Reports may still name a category that is no longer in the list. With categories up to 4 and
    // a report that names 6, the new one gets 7, so that it doesn't take over that report.
    for (const Ref<AuswSchema>& auswertung : auswertungen.Alle())
        for (const std::uint32_t kategorie : auswertung->m_setKategorien)
            letzte = std::max(letzte, kategorie);
    const auto record = MakeRef<KostBerichtskategorie>(*ort.base);
    record->m_ulTopfKostKreis = ort.topf;
    record->m_ulNummer = letzte + 1;
    record->m_strBezeichnung = name;
    Status created = record->Store();
    // `out` is set only after the commit, so on failure the caller is left with null.
    if (created.Ok()) created = unit.Commit();
    if (!created.Ok()) return created;
    out = MakeRef<TKostKategorie>(*record).Release();
    return Status::Done;
}

} // namespace zerna
