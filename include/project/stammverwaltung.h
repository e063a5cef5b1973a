// Cost centres and rows of a unit by number. One object stands for each, and finding it is a look into a hash
// map; all of them are read in one pass, and again only after one came or went.
#pragma once

#include "objectdb/ptallset.h"
#include "project/basiskostkreis.h"
#include "project/stammcontent.h"

#include <algorithm>
#include <span>
#include <unordered_map>

// T is the business object, R its record.
template<class T, class R> class TStammVerwaltung : public TStammContent {
public:
    // Failed for a number that nothing has.
    Status Get(T*& out, std::int32_t nummer) {
        const auto found = m_objekte.find(static_cast<std::uint32_t>(nummer));
        if (found == m_objekte.end() || !found->second.IsThere())
            return Load(static_cast<std::uint32_t>(nummer), out);
        out = Ref(found->second.objekt).Release();
        return Status::Done;
    }
    Status Find(std::int32_t nummer, T*& out) { return Get(out, nummer); }
    bool IsFreeNr(std::int32_t nummer) {
        Ref<T> objekt;
        return !Get(objekt.Out(), nummer).Ok();
    }

    // By number.
    const std::vector<Ref<T>>& Alle() {
        PtBase* const base = Base();
        if (!base || (m_gelesen && m_stand == Stand())) return m_alle;
        m_stand = Stand();
        m_alle.clear();
        PtAllSet<R> records = Records(*base);
        (void)records.SetFilter(PtQuery<R>()
                                    .Set(&R::m_ulTopfKostKreis, Topf())
                                    .Set(&R::m_ulNummer, m_letzteNummer, Op::LessEqual));
        Ref<R> record;
        Status read;
        while ((read = records.Get(record.Out(), 1, Seek::Current)).Ok())
            if (T* const objekt = Keep(*record)) m_alle.push_back(Ref<T>::Hold(objekt));
        m_gelesen = read.IsEnd(); // after a fault others may be there
        return m_alle;
    }
    // Those with numbers from `von` to `bis`.
    std::span<const Ref<T>> Bereich(std::uint32_t von, std::uint32_t bis) {
        const std::vector<Ref<T>>& alle = Alle();
        const auto nummer = [](const Ref<T>& objekt) { return objekt->GetNummer(); };
        const auto first = std::ranges::lower_bound(alle, von, {}, nummer);
        return {first, std::max(first, std::ranges::upper_bound(alle, bis, {}, nummer))};
    }

    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        const std::vector<Ref<T>>& alle = Alle();
        if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
        out = Ref(alle[static_cast<std::size_t>(position++)]).Release();
        return Status::Done;
    }
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    // The number before (`neighbour` -1) or behind a number.
    Status GetPrevNextNr(std::uint32_t nummer, std::int32_t& neighbour) {
        const std::vector<Ref<T>>& alle = Alle();
        const auto of = [](const Ref<T>& objekt) { return objekt->GetNummer(); };
        const auto next = neighbour == -1 ? std::ranges::lower_bound(alle, nummer, {}, of)
                                          : std::ranges::upper_bound(alle, nummer, {}, of);
        if (next == (neighbour == -1 ? alle.begin() : alle.end())) return Status::Failed;
        neighbour = static_cast<std::int32_t>(of(neighbour == -1 ? *(next - 1) : *next));
        return Status::Done;
    }

    // Needed only by who gives records another number or partition.
    void ClearCache() {
        m_objekte.clear();
        m_alle.clear();
        m_gelesen = false;
    }
    void DelCacheObj(std::int32_t nummer) {
        m_objekte.erase(static_cast<std::uint32_t>(nummer));
        m_gelesen = false;
    }

    Status LockObject() override {
        const PtBase* base = Base();
        return base ? ProjectLocked(*base) : Status(Status::Failed);
    }
    Status UnLockObject() override { return LockObject(); }

protected:
    // `index` orders the records by partition and number.
    TStammVerwaltung(TBasisKostKreis& kreis, Stammdaten art, const char* index, std::uint32_t letzteNummer)
        : m_kreis(kreis)
        , m_art(art)
        , m_index(index)
        , m_letzteNummer(letzteNummer) {}

    // Null for a record that is none of the system's.
    virtual Ref<T> Make(R& record) = 0;
    // An object that stands for no record.
    virtual Ref<T> MakeSpecial(std::uint32_t) { return nullptr; }

    PtBase* Base() const { return m_kreis.GetStammBase(m_art); }
    std::uint32_t Topf() const { return m_kreis.GetStammTopfId(m_art); }

    // Stores a new record with a free number, and answers for two workstations that want the same one.
    Status Add(R& record, std::uint32_t nummer, T*& out) {
        record.m_ulTopfKostKreis = Topf();
        record.m_ulNummer = nummer;
        const Status stored = record.Store();
        if (stored.Ok()) out = Ref<T>::Hold(Keep(record)).Release();
        return stored;
    }

    TBasisKostKreis& m_kreis;

private:
    // Another number whenever one came or went.
    std::uint64_t Stand() const {
        const PtBase* base = Base();
        return base ? base->template MemberChanges<R>() : 0;
    }

    struct Eintrag {
        Ref<T> objekt;
        Ref<R> record; // null for an object without
        bool IsThere() const { return objekt && (!record || record->IsStored()); }
    };

    PtAllSet<R> Records(PtBase& base) const {
        PtAllSet<R> records(base);
        (void)records.SortByIndex(m_index);
        return records;
    }

    T* Keep(R& record) {
        Eintrag& eintrag = m_objekte[record.m_ulNummer];
        if (eintrag.record.Get() != &record) eintrag = {Make(record), Ref<R>::Hold(&record)};
        return eintrag.objekt.Get();
    }

    Status Load(std::uint32_t nummer, T*& out) {
        out = nullptr;
        m_objekte.erase(nummer);
        if (Ref<T> special = MakeSpecial(nummer)) {
            m_objekte[nummer] = {special, nullptr};
            out = special.Release();
            return Status::Done;
        }
        PtBase* const base = Base();
        if (nummer == 0 || nummer > m_letzteNummer || !base) return Status::Failed;
        if (m_gelesen && m_stand == Stand()) return Status::Failed; // all are known
        Ref<R> record;
        const Status found = Records(*base).Search(record.Out(), Topf(), nummer);
        if (!found.Ok()) return found.IsEnd() ? Status(Status::Failed) : found;
        out = Ref<T>::Hold(Keep(*record)).Release();
        return out ? Status::Done : Status::Failed;
    }

    Stammdaten m_art;
    const char* m_index;
    std::uint32_t m_letzteNummer;
    std::unordered_map<std::uint32_t, Eintrag> m_objekte;
    std::vector<Ref<T>> m_alle;
    std::uint64_t m_stand = 0; // when all were read
    bool m_gelesen = false;
};
