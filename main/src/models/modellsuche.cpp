/*
 * Looks up and creates models, which are KostKreis records whose m_ulIsModell holds a number above
 * 0. Step walks them in the order of that number, Get fetches one by it, and CreateModell asks Get
 * first so that no number is given twice. On success the caller is handed a TModellKostKreis
 * around the record, otherwise null.
 */
#include "models/modellsuche.h"

#include "objectdb/ptallset.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

Status TModellSuche::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const auto& alle = m_alle.Alle({&m_base, 0}, [] {
        return PtQuery<KostKreis>()
            .Set(&KostKreis::m_ulIsModell, 0, Op::Greater)
            .SortBy(&KostKreis::m_ulIsModell);
    });
    // The position moves on only when a model is handed out, so a walk from 0 ends with EndOfSet
    // at the size of the list.
    if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
    out = MakeRef<TModellKostKreis>(alle[static_cast<std::size_t>(position++)].Get()).Release();
    return Status::Done;
}

Status TModellSuche::Get(TModellKostKreis*& out, std::uint32_t nummer) const {
    out = nullptr;
    if (nummer == 0) return Status::NotFound;
    PtAllSet<KostKreis> records(m_base);
    Ref<KostKreis> record;
    Status found = records.SortByIndex("ModellIndex");
    if (found.Ok()) found = records.Search(record.Out(), nummer);
    if (found.Ok()) out = MakeRef<TModellKostKreis>(record.Get()).Release();
    return found;
}

Ref<KostKreis> TModellSuche::Anfang(PtBase& base) {
    constexpr std::uint32_t planIst = 0x80, ohnePlankostenzeile = 0x2;
    const auto record = MakeRef<KostKreis>(base);
    record->m_ulFlags2 = planIst | ohnePlankostenzeile;
    return record;
}

Status TModellSuche::CreateModell(TModellKostKreis*& out, std::uint32_t nummer) {
    Ref<TModellKostKreis> vorhandenes;
    const Status found = Get(vorhandenes.Out(), nummer);
    out = nullptr;
    // Only an end status means that the number is free. A search that failed for another reason
    // must not pass for that, so its status goes back to the caller.
    if (!found.IsEnd()) {
        if (found.Ok())
            GetMessageQueue().Error() << "Unter der angegebenen Nummer existiert bereits ein Modell.";
        return found.Ok() ? Status(Status::Duplicate) : found;
    }
    UnitOfWork unit(m_base);
    Ref<Topf> topf;
    if (const Status created = TopfManager(m_base).CreateKanzleiTopf(topf); !created.Ok()) return created;
    const Ref<KostKreis> record = Anfang(m_base);
    record->m_ulIsModell = nummer;
    record->m_odTopf.SetReference(topf.Get());
    Status created = record->Store();
    if (created.Ok()) created = unit.Commit();
    // Set last, so that nobody gets a model whose Commit failed.
    if (created.Ok()) out = MakeRef<TModellKostKreis>(record.Get()).Release();
    return created;
}

} // namespace zerna
