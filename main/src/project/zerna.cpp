/*
 * Manages the controlling project of a client: its record, its two cost units and the lock on the
 * whole. The constructors obtain the record; Init, which GetKostKreis calls by itself, reads the
 * units, creates missing ones under the write lock and wraps them. m_kreise has the two current
 * wrappers, m_alleKreise all of them until Deinit, so pointers handed out survive when the record
 * names another unit. StelleKreise brings m_kreise in line when the version of the record has
 * changed.
 */
#include "project/tkostprojectimp.h"

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/tmandant.h"
#include "import/uebernahme.h"
#include "kreisdaten.h"
#include "objectdb/readcopy.h"
#include "project/kostkreis.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

// Wording for the messages of LockProject. A value outside the enum ends at the empty text.
const char* LockText(LockMode mode) {
    switch (mode) {
    case LockMode::ReadNoDelete:
        return "Leselock (kein Löschen)";
    case LockMode::Read:
        return "Leselock";
    case LockMode::Write:
        return "Schreiblock";
    case LockMode::UnitWrite:
    case LockMode::ProjectWrite:
        return "Löschlock";
    case LockMode::Exclusive:
        return "Exklusiv";
    }
    return "";
}

} // namespace

TKostProjectImp::TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index)
    : TProjektEinstellungen(mandant) {
    // index must not be null. A constructor can't return a status, so a failed load is only
    // logged; Init and LockProject test m_record themselves.
    const Status loaded = PtObject::Find(index->m_odProjektVj.Id(), m_record.Out());
    if (loaded.Ok())
        m_aktWJ = m_record->m_lAktWJ;
    else
        GetMessageQueue().Error("zerna") << "Fehler beim Laden des Kostprojekts" << std::int32_t{loaded};
}

TKostProjectImp::TKostProjectImp(TMandant* mandant, KostProjekt* record)
    : TProjektEinstellungen(mandant) {
    m_record = Ref<KostProjekt>::Hold(record);
    if (m_record) m_aktWJ = m_record->m_lAktWJ;
}

TKostProjectImp::~TKostProjectImp() = default;

Status TKostProjectImp::Deinit() {
    // m_initialised stays set, so after this GetKostKreis returns nullptr and doesn't build the
    // units anew.
    for (const Ref<TKostKreis>& kreis : m_alleKreise) (void)kreis->Deinit();
    for (Ref<TKostKreis>& kreis : m_kreise) kreis.Clear();
    m_alleKreise.clear();
    return Status::Done;
}

Status TKostProjectImp::DoUebernahme(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option) {
    return TControlUebernahme(*this, quelle).DoUebernahme(param, option);
}

Path TKostProjectImp::GetExportordner() const {
    constexpr std::int32_t mandantendaten = 19, laengster = 2000;
    // The setting wins over the general destination. Folder X and client 4711 give X/4711/kost; if
    // both sources are empty the path stays empty instead of becoming a relative one.
    Path ordner = GetIniEinstellung("Kost", "Export", "", "mirsamdi.ini", laengster);
    if (ordner.IsEmpty()) ordner = CDestinationManager::Get(mandantendaten);
    return ordner.IsEmpty() ? ordner : ordner / GetMandant()->GetMandantNr() / "kost";
}

JointUnitOfWork TKostProjectImp::MitModellen(First zuerst) const {
    PtBase& base = m_record->Base();
    return {base, GetMandant() ? GetMandant()->GetKanzleiBase() : base, zuerst};
}

// --- units

Status TKostProjectImp::Init() {
    // A failure further down leaves m_initialised unset, so the next call tries again.
    if (!m_record || m_initialised) return Status::Done;
    const Upkeep upkeep;
    Ref<KostKreis> records[2];
    if (!ReadKreise(records)) {
        if (const Status created = Allein([&] { return CreateKreise(); }); !created.Ok()) return created;
        if (!ReadKreise(records)) return Status::Failed;
    }
    for (const Ref<KostKreis>& record : records)
        m_alleKreise.push_back(MakeRef<TKostKreis>(this, record.Get()));
    // Set before the steps below, so that a GetKostKreis called from within them doesn't run Init
    // again.
    m_initialised = true;
    StelleKreise();
    if (!GetMandant()) return Status::Done;
    (void)UpdateVortrag(0, 0);
    project::LoescheVerwaisteBerichte(*this);
    return Status::Done;
}

bool TKostProjectImp::ReadKreise(Ref<KostKreis> (&records)[2]) const {
    // With & instead of && both units are fetched even when the first fails.
    return m_record->m_odKostKreis1.Get(records[0].Out()).Ok() &
           m_record->m_odKostKreis2.Get(records[1].Out()).Ok();
}

// Whoever changed the record. A unit that it names no more stays for who holds a part of it.
void TKostProjectImp::StelleKreise() {
    Ref<KostKreis> records[2];
    // Returns at once while the version is unchanged. If reading fails, the old units stay and the
    // version isn't noted, so the next call tries again.
    if (m_alleKreise.empty() || m_standKreise == m_record->Version() || !ReadKreise(records)) return;
    m_standKreise = m_record->Version();
    for (int i = 0; i < 2; ++i) {
        const auto bekannt = std::ranges::find(m_alleKreise, records[i].Get(), &TKostKreis::GetRecord);
        m_kreise[i] = bekannt == m_alleKreise.end() ? MakeRef<TKostKreis>(this, records[i].Get()) : *bekannt;
        if (bekannt == m_alleKreise.end()) m_alleKreise.push_back(m_kreise[i]);
    }
}

// Another workstation may have been faster: what is missing is asked again now that nobody else is there.
Status TKostProjectImp::CreateKreise() {
    if (!GetMandant()) return Status::Failed;
    Ref<KostKreis> record;
    // Has to be found out before CreateKreis fills the gap. If both units are missing the project
    // is not reported as defective.
    const bool isDefekt =
        m_record->m_odKostKreis1.Get(record.Out()).Ok() && !m_record->m_odKostKreis2.Get(record.Out()).Ok();
    UnitOfWork unit(m_record->Base());
    Status created = unit.Begun();
    // A unit that exists gives Ok and is left alone. After the first failure the remaining steps
    // are skipped.
    if (created.Ok()) created = CreateKreis(m_record->m_odKostKreis1, 0);
    if (created.Ok()) created = CreateKreis(m_record->m_odKostKreis2, 1);
    if (created.Ok()) created = m_record->Store();
    if (created.Ok()) created = unit.Commit();
    if (created.Ok() && isDefekt)
        GetMessageQueue().Error("zerna") << "Der Kostkreis 2 von Mandant " << GetMandant()->GetMandantNr()
                                         << " war defekt. Bitte prüfen Sie das Controlling-Projekt.";
    return created;
}

// A unit that can't be read just now is not missing.
Status TKostProjectImp::CreateKreis(PtOnDemand<KostKreis>& place, std::int32_t nr) {
    Ref<KostKreis> record;
    const Status found = place.Get(record.Out());
    if (!found.IsEnd() && !found.IsGone()) return found;
    PtBase& base = GetMandant()->GetBase();
    Ref<Topf> topf;
    if (const Status made = TopfManager(base).CreateTopf(GetMandant()->GetRecord(), topf); !made.Ok())
        return made;
    record = TKostKreis::NeuerSatz(base, nr);
    record->m_odTopf.SetReference(topf.Get());
    if (const Status stored = record->Store(); !stored.Ok()) return stored;
    // Changes the project record, which CreateKreise stores afterwards in the same unit of work.
    place.SetReference(record.Get());
    return Status::Done;
}

TKostKreis* TKostProjectImp::GetKostKreis(std::int32_t nr) {
    (void)Init();
    StelleKreise();
    // Also null when Init could not build the units, so callers have to test.
    return nr == 0 || nr == 1 ? m_kreise[nr].Get() : nullptr;
}

std::int32_t TKostProjectImp::GetKostKreisNr(TObject* kreis) {
    StelleKreise();
    for (int i = 0; i < 2; ++i) {
        // Without the test for null, a null pointer would match an empty slot.
        if (kreis && kreis == m_kreise[i].Get()) return i;
    }
    return -1;
}

std::int32_t TKostProjectImp::IsUsable(std::int32_t nr) {
    const TKostKreis* const kreis = GetKostKreis(nr);
    return kreis && !kreis->IsNew();
}

std::int32_t TKostProjectImp::IsTraegerRng(std::int32_t nr) {
    // Any number but 1 asks the first unit, so 5 does too, whereas IsUsable gives 0 for it.
    const TKostKreis* const kreis = GetKostKreis(nr == 1);
    return kreis && kreis->IsTraegerRng();
}

std::int32_t TKostProjectImp::IsSKR51Kfz(std::int32_t nr) {
    // Reads m_kreise without Init, so the answer is 0 until the units are built.
    return (nr == 0 || nr == 1) && m_kreise[nr] && m_kreise[nr]->IsSKR51Kfz();
}

bool TKostProjectImp::IsLiquidVorschau(TKostKreis* kreis) {
    // The setting serves as a number: 1 selects the second unit, 0 the first. A foreign unit has
    // -1 and matches neither.
    return GetKostKreisNr(kreis) == IsLiquidVorschauKost2();
}

Status TKostProjectImp::SetCompactModus(bool an) {
    if (IsCompact() == an) return 1;
    for (const std::int32_t nr : {0, 1}) {
        // Only switching on has a condition, and both units must meet it before anything is saved.
        if (an && !(GetKostKreis(nr) && GetKostKreis(nr)->IsCompactAllowed())) return Status::Failed;
    }
    const Status saved = SaveFlag(Kompakt, an);
    for (const std::int32_t nr : {0, 1}) // their actual values come from elsewhere now
        if (TKostKreis* const kreis = GetKostKreis(nr)) (void)kreis->ClearCacheMap();
    return saved;
}

Status TKostProjectImp::KonvertiereKennzahlen() {
    Status done;
    for (const std::int32_t nr : {0, 1})
        if (TKostKreis* const kreis = GetKostKreis(nr))
            done |= kreis->GetZeilenVerwaltung()->KonvertiereKennzahlen();
    return done;
}

// --- the lock of the project as a whole

Status TKostProjectImp::LockProject(std::int32_t schreiben) {
    if (!m_record) {
        GetMessageQueue().Error() << "Kein Kostprojekt geladen";
        return Status::Failed;
    }
    const Status locked = m_sperre.Set(*m_record, schreiben ? StufenSperre::Schreiben : StufenSperre::Lesen);
    // Others may have changed what was loaded before the write lock was granted, so it is
    // refreshed.
    if (locked.Ok()) return schreiben ? m_record->Base().RefreshLoaded() : locked;
    GetMessageQueue().Error() << "Fehler beim Sperren des Kostprojekts: " << std::int32_t{locked};
    for (const LockInfo& lock : m_record->Locks())
        GetMessageQueue().Error() << "Lock: " << LockText(lock.mode) << " Anzahl: " << lock.anzahl
                                  << " Login: " << lock.login;
    return locked;
}

// Drops to no lock at all, whatever the argument, and not to an earlier level as Allein does.
Status TKostProjectImp::UnLockProject(std::int32_t) {
    return m_record ? m_sperre.Set(*m_record, StufenSperre::Keine) : Status(Status::Done);
}

// work runs only once the write lock is held. Afterwards the earlier level returns, even if work
// failed: from Lesen to Schreiben and back to Lesen. A caller that already holds Schreiben keeps
// it.
Status TKostProjectImp::Allein(const std::function<Status()>& work) {
    const StufenSperre::Stufe bisher = m_sperre.Get();
    Status done = LockProject(1);
    if (done.Ok()) done = work();
    if (m_record) (void)m_sperre.Set(*m_record, bisher);
    return done;
}

} // namespace zerna
