// The comment reports of a fiscal year. The module keeps them as they are and never looks into them.
#include "project/kostwj.h"

#include "project/change.h"
#include "project/kostkreis.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

// Moves reports between files on disk and the record of the fiscal year, with one entry per
// simulation in the record's map. The record comes from Kommentarsatz and belongs to the year of
// unit 0, so both units share one set of reports. Reading and writing act on the simulation the
// unit has at that moment and need the right to see it, and changes of the record go through
// ChangeRecord.
inline namespace zerna {

namespace {

std::uint32_t Platz(std::int32_t simulation) {
    // The keys are unsigned and shifted by one: simulation 0 lies at key 1, and -1 would give key
    // 0.
    return static_cast<std::uint32_t>(simulation + 1);
}

// Empty without report: older programs emptied those that were deleted.
PtBlob BerichtOf(const KostWj& record, std::int32_t simulation) {
    // A lookup with find adds no entry for a simulation that has no report.
    const auto bericht = record.m_mapKommentar.find(Platz(simulation));
    return bericht == record.m_mapKommentar.end() ? PtBlob() : bericht->second;
}

// Nobody reads or replaces the report of an alternative that he may not see.
bool IsErlaubt(TKostKreis& kreis) {
    if (kreis.IsSimulationSichtbar(kreis.GetSimulation())) return true;
    GetMessageQueue().Error() << "Es liegt keine Benutzerberechtigung für Alternativpläne vor.";
    return false;
}

} // namespace

// The record that keeps them; null without.
Ref<KostWj> TKostWJ::Kommentarsatz() const {
    // For unit 1 this is the other unit's year with the same begin, and there may be none.
    const TKostWJ* const wj = GetGemeinsamesWJ();
    return wj ? wj->m_record : nullptr;
}

Status TKostWJ::ReadKommentarBericht(const Path& datei) {
    if (!IsErlaubt(*m_kreis)) return Status::Failed;
    PtBlob bericht;
    // The file is read completely before the record is touched, so a failed read leaves the
    // earlier report in place.
    if (const Status read = TFileSystemTool::ReadBytes(datei, bericht); !read.Ok()) {
        GetMessageQueue().Error() << "Der Kommentar " << datei.Text() << " kann nicht gelesen werden.";
        return read;
    }
    const Ref<KostWj> record = Kommentarsatz();
    return ChangeRecord(record.Get(),
                        [&] { record->m_mapKommentar[Platz(m_kreis->GetSimulation())] = bericht; });
}

Status TKostWJ::WriteKommentarBericht(const Path& datei) const {
    const Ref<KostWj> record = Kommentarsatz();
    if (!record) return Status::Failed;
    if (!IsErlaubt(*m_kreis)) return Status::Failed;
    const Status written = TFileSystemTool::WriteBytes(datei, BerichtOf(*record, m_kreis->GetSimulation()));
    if (!written.Ok())
        GetMessageQueue().Error() << "Der Kommentar kann nicht nach " << datei.Text()
                                  << " geschrieben werden.";
    return written;
}

bool TKostWJ::HasKommentarBericht(std::int32_t simulation) const {
    const Ref<KostWj> record = Kommentarsatz();
    // Here -1 means the current simulation of the unit. An entry that is there but empty counts as
    // no report.
    if (simulation == -1) simulation = m_kreis->GetSimulation();
    return record && BerichtOf(*record, simulation).Size() > 0;
}

Status TKostWJ::CopyKommentarBericht() {
    const std::int32_t simulation = m_kreis->GetSimulation();
    // Simulation 0 is the source of the copy and cannot be its target as well.
    if (simulation == 0) return Status::Failed;
    const Ref<KostWj> record = Kommentarsatz();
    return ChangeRecord(record.Get(), [&] {
        const PtBlob bericht = BerichtOf(*record, 0);
        // Without a source the change fails before the assignment, so the target keeps the report
        // it has.
        if (bericht.Size() == 0) return Status(Status::Failed);
        record->m_mapKommentar[Platz(simulation)] = bericht;
        return Status();
    });
}

Status TKostWJ::DeleteKommentarBericht(std::int32_t simulation) {
    const Ref<KostWj> record = Kommentarsatz();
    // A report that is not there counts as deleted, and the record stays unchanged.
    if (record && !record->m_mapKommentar.contains(Platz(simulation))) return Status::Done;
    return ChangeRecord(record.Get(), [&] { record->m_mapKommentar.erase(Platz(simulation)); });
}

} // namespace zerna
