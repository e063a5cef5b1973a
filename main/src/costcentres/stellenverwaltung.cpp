#include "costcentres/stellenverwaltung.h"

#include "objectdb/ptallset.h"
#include "project/basiskostkreis.h"
#include "userguard/userguard.h"

namespace {

PtAllSet<Kostenstelle> Records(TBasisKostKreis& kreis) {
    PtAllSet<Kostenstelle> records(*kreis.GetStammBase(StammKostenstellen));
    (void)records.SortByIndex("KreisIndexKst");
    return records;
}

PtQuery<Kostenstelle> OfKreis(const TBasisKostKreis& kreis) {
    return PtQuery<Kostenstelle>().Set(&Kostenstelle::m_ulTopfKostKreis,
                                       kreis.GetStammTopfId(StammKostenstellen));
}

} // namespace

std::uint64_t TKostStellenVerwaltung::Stand() const {
    const PtBase* base = m_kreis.GetStammBase(StammKostenstellen);
    return base ? base->Changes<Kostenstelle>() : 0;
}

TKostStelle& TKostStellenVerwaltung::Keep(Kostenstelle& record) {
    Ref<TKostStelle>& stelle = m_stellen[record.m_ulNummer];
    if (!stelle || stelle->GetKostenstelle() != &record) stelle = MakeRef<TKostStelle>(&record);
    return *stelle;
}

Status TKostStellenVerwaltung::Get(TKostStelle*& out, std::int32_t nummer) {
    out = nullptr;
    const auto found = m_stellen.find(static_cast<std::uint32_t>(nummer));
    if (found == m_stellen.end()) return Load(static_cast<std::uint32_t>(nummer), out);
    const Kostenstelle* record = found->second->GetKostenstelle();
    if (record && !record->IsStored()) {
        m_stellen.erase(found);
        return Load(static_cast<std::uint32_t>(nummer), out);
    }
    out = Ref(found->second).Release();
    return Status::Done;
}

Status TKostStellenVerwaltung::Load(std::uint32_t nummer, TKostStelle*& out) {
    if (nummer == TKostStelleExt::Gesamt) {
        Ref<TKostStelle>& gesamt = m_stellen[nummer];
        gesamt = MakeRef<TKostStelleExt>(nummer, "GESAMT");
        out = Ref(gesamt).Release();
        return Status::Done;
    }
    if (nummer == 0 || nummer > LetzteNummer || !m_kreis.GetStammBase(StammKostenstellen))
        return Status::Failed;
    if (m_gelesen && m_stand == Stand()) return Status::Failed; // all are known
    Ref<Kostenstelle> record;
    const Status found =
        Records(m_kreis).Search(record.Out(), m_kreis.GetStammTopfId(StammKostenstellen), nummer);
    if (!found.Ok()) return found.IsEnd() ? Status(Status::Failed) : found;
    out = Ref<TKostStelle>::Hold(&Keep(*record)).Release();
    return Status::Done;
}

const std::vector<Ref<TKostStelle>>& TKostStellenVerwaltung::Alle() {
    if ((m_gelesen && m_stand == Stand()) || !m_kreis.GetStammBase(StammKostenstellen)) return m_alle;
    m_alle.clear();
    PtAllSet<Kostenstelle> records = Records(m_kreis);
    (void)records.SetFilter(OfKreis(m_kreis));
    for (const Ref<Kostenstelle>& record : records) m_alle.push_back(Ref<TKostStelle>::Hold(&Keep(*record)));
    m_stand = Stand();
    m_gelesen = true;
    return m_alle;
}

Status TKostStellenVerwaltung::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const std::vector<Ref<TKostStelle>>& alle = Alle();
    if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
    out = Ref(alle[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

Status TKostStellenVerwaltung::GetPrevNextNr(std::uint32_t nummer, std::int32_t& neighbour) {
    if (!m_kreis.GetStammBase(StammKostenstellen)) return Status::Failed;
    Ref<Kostenstelle> record;
    const Status found =
        Records(m_kreis).SearchNear(record.Out(), neighbour == -1 ? Near::Below : Near::Above,
                                    m_kreis.GetStammTopfId(StammKostenstellen), nummer);
    if (found.Ok()) neighbour = static_cast<std::int32_t>(record->m_ulNummer);
    return found.IsEnd() ? Status(Status::Failed) : found;
}

Status TKostStellenVerwaltung::CreateKostStelle(TKostStelle*& out, std::int32_t nummer) {
    out = nullptr;
    PtBase* base = m_kreis.GetStammBase(StammKostenstellen);
    if (!base || nummer < 1 || nummer > LetzteNummer) return Status::Failed;
    Ref<TKostStelle> taken;
    if (Get(taken.Out(), nummer).Ok()) return Status::Failed;
    const auto record = MakeRef<Kostenstelle>(*base);
    record->m_ulTopfKostKreis = m_kreis.GetStammTopfId(StammKostenstellen);
    record->m_ulNummer = static_cast<std::uint32_t>(nummer);
    record->m_dateChangeDate = PtDate::Today();
    record->m_strChangeUser = QrvAskUserName(*base);
    if (const Status stored = record->Store(); !stored.Ok()) return stored;
    out = Ref<TKostStelle>::Hold(&Keep(*record)).Release();
    return Status::Done;
}

Status TKostStellenVerwaltung::DeleteFromBereichen(TKostStelle* stelle, TransKontext*) {
    if (!stelle || !stelle->GetKostenstelle()) return Status::Failed;
    const Kostenstelle& record = *stelle->GetKostenstelle();
    UnitOfWork unit(record.Base());
    PtOnDemandSet<Kostenstelle> bereiche;
    Status result =
        OfKreis(m_kreis).Has(&Kostenstelle::m_setChildKST, record.Id()).Run(record.Base(), bereiche);
    for (const Ref<Kostenstelle>& bereich : bereiche) {
        const RecordLock lock(bereich.Get());
        if (!lock.Result().Ok()) return lock.Result();
        while (bereich->m_setChildKST.Remove(record)) {
        }
        result |= bereich->Store();
    }
    return result.Ok() ? unit.Commit() : result;
}

void TKostStellenVerwaltung::ClearCache() {
    m_stellen.clear();
    m_alle.clear();
    m_gelesen = false;
}

void TKostStellenVerwaltung::DelCacheObj(std::int32_t nummer) {
    m_stellen.erase(static_cast<std::uint32_t>(nummer));
    m_gelesen = false;
}
