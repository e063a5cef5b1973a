#include "project/tkostprojectimp.h"

#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"

namespace {

const char* const kreisNamen[] = {"KOST 1", "KOST 2"};

} // namespace

TKostProjectImp::TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index)
    : TKostProject(mandant, index) {
    const Status loaded = PtObject::Find(index->m_odProjektVj.Id(), m_record.Out());
    if (loaded.Ok())
        m_aktWJ = m_record->m_lAktWJ;
    else
        GetMessageQueue().Error("zerna") << "Fehler beim Laden des Kostprojekts" << std::int32_t{loaded};
}
TKostProjectImp::~TKostProjectImp() = default;

Status TKostProjectImp::Deinit() {
    for (Ref<TKostKreis>& kreis : m_kreise) {
        if (kreis) (void)kreis->Deinit();
        kreis.Clear();
    }
    return Status::Done;
}

Status TKostProjectImp::Init() {
    if (!m_record || m_initialised) return Status::Done;
    PtOnDemand<KostKreis>* const places[] = {&m_record->m_odKostKreis1, &m_record->m_odKostKreis2};
    Ref<KostKreis> records[2];
    const auto load = [&] {
        return places[0]->Get(records[0].Out()).Ok() & places[1]->Get(records[1].Out()).Ok();
    };
    if (!load()) {
        if (const Status created = CreateKreise(); !created.Ok()) return created;
        if (!load()) return Status::Failed;
    }
    for (int i = 0; i < 2; ++i) m_kreise[i] = MakeRef<TKostKreis>(this, records[i].Get());
    m_initialised = true;
    return Status::Done;
}

// Another workstation may have been faster: what is missing is asked again under the write lock.
Status TKostProjectImp::CreateKreise() {
    if (!GetMandant()) return Status::Failed;
    if (const Status locked = LockProject(1); !locked.Ok()) return locked;
    UnitOfWork unit(m_record->Base());
    Status created = unit.Begun();
    if (created.Ok()) created = CreateKreis(m_record->m_odKostKreis1, kreisNamen[0]);
    if (created.Ok()) created = CreateKreis(m_record->m_odKostKreis2, kreisNamen[1]);
    if (created.Ok()) created = m_record->Store();
    if (created.Ok()) created = unit.Commit();
    (void)UnLockProject(0);
    return created;
}

Status TKostProjectImp::CreateKreis(PtOnDemand<KostKreis>& place, const char* name) {
    Ref<KostKreis> record;
    if (place.Get(record.Out()).Ok()) return Status::Done;
    PtBase& base = GetMandant()->GetBase();
    Ref<Topf> topf;
    if (const Status made = TopfManager(base).CreateTopf(GetMandant()->GetRecord(), topf); !made.Ok())
        return made;
    record = MakeRef<KostKreis>(base);
    record->m_ulFlags = 0x8;
    record->m_ulFlags2 = 0x80000082;
    record->m_strBezeichnung = name;
    record->m_odTopf.SetReference(topf.Get());
    if (const Status stored = record->Store(); !stored.Ok()) return stored;
    place.SetReference(record.Get());
    return Status::Done;
}

TKostKreis* TKostProjectImp::GetKostKreis(std::int32_t nr) {
    (void)Init();
    return nr == 0 || nr == 1 ? m_kreise[nr].Get() : nullptr;
}

std::int32_t TKostProjectImp::GetKostKreisNr(TObject* kreis) {
    for (int i = 0; i < 2; ++i) {
        if (kreis && kreis == m_kreise[i].Get()) return i;
    }
    return -1;
}

bool TKostProjectImp::IsLiquidVorschau(TKostKreis* kreis) {
    const std::int32_t nr = GetKostKreisNr(kreis);
    return nr == (HasFlag(0x1) ? 1 : 0);
}

Status TKostProjectImp::GetBuchungsmonat(PtDate& out) {
    TKostKreis* const kreis = GetKostKreis(0);
    out = kreis ? kreis->GetRecord()->m_dateBuchungsmonat : PtDate(0);
    return kreis ? Status::Done : Status::Failed;
}

Status TKostProjectImp::GetDateGesperrt(PtDate& out) {
    TKostKreis* const kreis = GetKostKreis(0);
    out = kreis ? kreis->GetRecord()->m_dateGesperrt : PtDate(0);
    return kreis ? Status::Done : Status::Failed;
}

std::int32_t TKostProjectImp::GetPrognoseDatum(PtDate& out) {
    out = PtDate(0);
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->GetPrognoseDatum(out) : -1;
}

Status TKostProjectImp::GetBeginDateFirstWJ(PtDate& out) {
    out = PtDate(0);
    TKostKreis* const kreis = GetKostKreis(0);
    if (!kreis || kreis->AlleWJ().empty()) return Status::Failed;
    out = kreis->AlleWJ().front()->GetBeginn();
    return Status::Done;
}

Status TKostProjectImp::LockProject(std::int32_t schreiben) {
    if (!m_record) return Status::Failed;
    return m_sperre.Set(*m_record, schreiben ? StufenSperre::Schreiben : StufenSperre::Lesen);
}

Status TKostProjectImp::UnLockProject(std::int32_t) {
    return m_record ? m_sperre.Set(*m_record, StufenSperre::Keine) : Status(Status::Done);
}
