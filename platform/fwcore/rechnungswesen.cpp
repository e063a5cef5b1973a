/*
 * Answers which fiscal year a date belongs to, and looks up accounting data held in memory.
 * Current falls back on FibuDateien when no other accounting was made.
 */
#include "fwcore/rechnungswesen.h"

#include "fwcore/fibudateien.h"
#include "fwcore/monatjahr.h"
#include "utilbox/filesystemtool.h"

#include <algorithm>

inline namespace zerna {

template<> Port<Rechnungswesen>* Port<Rechnungswesen>::s_newest = nullptr;

Rechnungswesen& Rechnungswesen::Current() {
    return CurrentOr<FibuDateien>();
}

std::int32_t Rechnungswesen::Jahr::Monate() const {
    // Both ends count: July 2023 to June 2024 differ by 11 and give 12.
    return TMonatJahr(ende) - TMonatJahr(beginn) + 1;
}

bool Rechnungswesen::Jahr::Enthaelt(PtDate datum) const {
    // Closing months are no calendar months, so only the year decides: in a year that ends in June
    // 2024, month 13 of 2024 lies inside and month 13 of 2023 does not.
    if (datum.m_bMonat > 12) return datum.m_sJahr == ende.m_sJahr;
    return TMonatJahr(beginn) <= TMonatJahr(datum) && TMonatJahr(datum) <= TMonatJahr(ende);
}

std::int32_t Rechnungswesen::Stammdaten::FindJahr(PtDate datum) const {
    const auto found =
        std::find_if(jahre.begin(), jahre.end(), [&](const Jahr& jahr) { return jahr.Enthaelt(datum); });
    return found == jahre.end() ? -1 : static_cast<std::int32_t>(found - jahre.begin());
}

namespace {

template<class K, class T> std::shared_ptr<const T> Copy(const std::map<K, T>& all, const K& key) {
    const auto found = all.find(key);
    // A copy, so later changes to the map don't reach data already handed out.
    return found == all.end() ? nullptr : std::make_shared<const T>(found->second);
}

} // namespace

std::shared_ptr<const Rechnungswesen::Stammdaten> Musterbuchhaltung::GetStammdaten(std::uint32_t mandant) {
    return Copy(stamm, mandant);
}

std::shared_ptr<const Rechnungswesen::Jahresdaten> Musterbuchhaltung::GetJahresdaten(std::uint32_t mandant,
                                                                                     PtDate beginn) {
    return Copy(jahre, {mandant, beginn});
}

Status Musterbuchhaltung::GetOriginal(std::uint32_t, PtDate, const PtString& beleg, const Path& ziel) {
    // Only the voucher's number counts here, not the client or the date.
    const auto found = originale.find(beleg);
    if (found == originale.end()) return Status::NotFound;
    return ziel.IsEmpty() ? Status::Done : TFileSystemTool::WriteBytes(ziel, PtBlob::FromText(found->second));
}

} // namespace zerna
