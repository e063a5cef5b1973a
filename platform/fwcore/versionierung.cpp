/*
 * Compares the number stored in a database with the highest registered step and hands the open
 * steps to the module's OnVersionierung. The stored number lies in the converted database, the
 * records of the steps in the manager's. An up-to-date database goes straight to OnVersionierung;
 * otherwise Run takes a write lock first and RunOpenSteps does the rest. The steps report back
 * only through their records: RunOpenSteps clears the start dates beforehand, and reads dates and
 * status afterwards to decide how far the number may rise.
 */
#include "fwcore/versionierung.h"

#include "fwcore/qzmanager.h"
#include "utilbox/clock.h"

inline namespace zerna {

namespace {

// How far a module has brought a database.
struct DatenbankVersion : PtObject {
    using PtObject::PtObject;

    std::int32_t m_nProjektart = 0;
    std::int32_t m_nVersion = 0;

    template<class V> static void Fields(V& v) {
        v.Field("m_nProjektart", &DatenbankVersion::m_nProjektart);
        v.Field("m_nVersion", &DatenbankVersion::m_nVersion);
        // One record for each project kind in a database; the lookups by this key rely on it.
        v.Index("DatenbankVersionIndex", Unique::Yes, &DatenbankVersion::m_nProjektart);
    }
};

const StoredClass<DatenbankVersion> datenbankVersion("DatenbankVersion");
const StoredClass<DatenbankUpdateInfo> datenbankUpdateInfo("DatenbankUpdateInfo");

// The record with these keys of an index, made when it is missing.
template<class T, class... K> Ref<T> Keyed(PtBase& base, const char* index, const K&... keys) {
    PtAllSet<T> records(base);
    Ref<T> record;
    // The status is dropped here, so callers go by whether the Ref is null.
    if (records.SortByIndex(index).Ok()) (void)records.SearchOrCreate(record.Out(), keys...);
    return record;
}

// Searches without creating, so the check in Run leaves an up-to-date database untouched. Without
// a record the version is 0, and every step numbered above 0 is open.
std::int32_t StoredVersion(PtBase& base, std::int32_t projektart) {
    PtAllSet<DatenbankVersion> records(base);
    Ref<DatenbankVersion> record;
    const bool found =
        records.SortByIndex("DatenbankVersionIndex").Ok() && records.Search(record.Out(), projektart).Ok();
    return found ? record->m_nVersion : 0;
}

} // namespace

Ref<DatenbankUpdateInfo> DatenbankUpdateInfo::GetUpdateInfo(const PtString& titel, std::int32_t projektart) {
    const QZManager* manager = GetCurrentQZManager();
    if (!manager) return {};
    // The keys follow the order of the index fields: project kind first, then title.
    return Keyed<DatenbankUpdateInfo>(manager->Base(), "DatenbankUpdateInfoIndex", projektart, titel);
}

void DatenbankUpdateInfo::SetStartMarkierung() {
    const Moment now = Clock::Now();
    m_dateStart = now.datum;
    m_timeStart = now.zeit;
    m_dateEnde = PtDate(0);
    // Comes last because SetStatus stores the whole record, dates included.
    SetStatus(Offen);
}

// Leaves the status alone. A step that sets no Gelungen through SetStatus stays Offen and counts
// as failed in RunOpenSteps.
void DatenbankUpdateInfo::SetEndeMarkierung() {
    const Moment now = Clock::Now();
    m_dateEnde = now.datum;
    m_timeEnde = now.zeit;
    (void)Store();
}

void DatenbankUpdateInfo::SetStatus(std::int32_t status) {
    m_nStatus = status;
    (void)Store();
}

const std::map<std::int32_t, TProjektDbVersionierung::Schritt>& TProjektDbVersionierung::Schritte() {
    // Built on first use, as a constructor could not reach the derived class's override.
    if (m_schritte.empty()) BuildUpVersionierungen();
    return m_schritte;
}

Status TProjektDbVersionierung::Run(PtBase& base) {
    // Most databases are up to date, and nothing is written then.
    if (const std::int32_t bisher = StoredVersion(base, m_projektart);
        Schritte().empty() || bisher >= Schritte().rbegin()->first)
        return OnVersionierung(base, bisher);
    // All databases share the records of the steps, so one workstation converts at a time.
    const auto turn = DatenbankUpdateInfo::GetUpdateInfo(Schritte().rbegin()->second.titel, m_projektart);
    if (!turn) return Status::Failed;
    if (const Status locked = turn->Lock(LockMode::Write); !locked.Ok()) return locked;
    // Whatever way RunOpenSteps returns, control comes back here, so the lock is also released
    // after a failure.
    const Status result = RunOpenSteps(base);
    (void)turn->UnLock(LockMode::Write);
    return result;
}

Status TProjektDbVersionierung::RunOpenSteps(PtBase& base) {
    // Another workstation may have converted the database between the check in Run and the lock,
    // so the version is read afresh.
    if (const Status read = base.RefreshLoaded(); !read.Ok()) return read;
    const auto version = Keyed<DatenbankVersion>(base, "DatenbankVersionIndex", m_projektart);
    if (!version) return Status::Storage;

    // What earlier runs, perhaps on other databases, said about the steps does not count.
    std::map<std::int32_t, Ref<DatenbankUpdateInfo>> offen;
    // The first step above the stored version: with steps 1, 2 and 5 and version 2, only 5 is
    // open.
    for (auto schritt = Schritte().upper_bound(version->m_nVersion); schritt != m_schritte.end(); ++schritt) {
        const auto info = DatenbankUpdateInfo::GetUpdateInfo(schritt->second.titel, m_projektart);
        if (!info) return Status::Failed;
        // An empty start date marks a step as not started in this run; SetStartMarkierung fills
        // it.
        info->m_dateStart = PtDate(0);
        if (const Status reset = info->Store(); !reset.Ok()) return reset;
        offen.emplace(schritt->first, info);
    }
    Status result = OnVersionierung(base, version->m_nVersion);
    // Goes up by number and stops at the first failure. If 3 succeeds, 4 fails and 5 succeeds, the
    // version becomes 3, and the next run has 4 and 5 open again. A step that never started counts
    // as done, unless OnVersionierung itself reported a failure.
    for (const auto& [nummer, info] : offen) {
        const bool ran = !info->m_dateStart.IsEmpty();
        if (ran && info->m_nStatus != DatenbankUpdateInfo::Gelungen) result |= Status::Failed;
        if (!result.Ok()) break;
        version->m_nVersion = nummer;
    }
    // Stored after a failure too, so the steps before it are not repeated.
    result |= version->Store();
    return result;
}

} // namespace zerna
