#include "costcentres/stellenverwaltung.h"

#include "userguard/userguard.h"

Ref<TKostStelle> TKostStellenVerwaltung::MakeSpecial(std::uint32_t nummer) {
    if (nummer != TKostStelleExt::Gesamt) return nullptr;
    return MakeRef<TKostStelleExt>(nummer, "GESAMT");
}

Status TKostStellenVerwaltung::CreateKostStelle(TKostStelle*& out, std::int32_t nummer) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base || nummer < 1 || nummer > LetzteNummer || !IsFreeNr(nummer)) return Status::Failed;
    const auto record = MakeRef<Kostenstelle>(*base);
    record->m_dateChangeDate = PtDate::Today();
    record->m_strChangeUser = QrvAskUserName(*base);
    return Add(*record, static_cast<std::uint32_t>(nummer), out);
}

Status TKostStellenVerwaltung::DeleteFromBereichen(TKostStelle* stelle, TransKontext*) {
    if (!stelle || !stelle->GetKostenstelle()) return Status::Failed;
    const Kostenstelle& record = *stelle->GetKostenstelle();
    UnitOfWork unit(record.Base());
    PtOnDemandSet<Kostenstelle> bereiche;
    Status result = PtQuery<Kostenstelle>()
                        .Set(&Kostenstelle::m_ulTopfKostKreis, Topf())
                        .Has(&Kostenstelle::m_setChildKST, record.Id())
                        .Run(record.Base(), bereiche);
    for (const Ref<Kostenstelle>& bereich : bereiche) {
        const RecordLock lock(bereich.Get());
        if (!lock.Result().Ok()) return lock.Result();
        while (bereich->m_setChildKST.Remove(record)) {
        }
        result |= bereich->Store();
    }
    return result.Ok() ? unit.Commit() : result;
}
