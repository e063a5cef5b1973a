// Cost centres and rows of a unit by number. One object stands for each, and finding it is a look into a hash
// map; all of them are read in one pass, and again only after one came from elsewhere. Those of the unit
// itself and those of its model are kept apart.
#pragma once

#include "objectdb/ptallset.h"
#include "project/basiskostkreis.h"
#include "project/stammcontent.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <span>
#include <unordered_map>
#include <utility>

inline namespace zerna {

// T is the business object, R its record.
template<class T, class R> class TStammVerwaltung : public TStammContent {
public:
    // Failed for a number that nothing has.
    Status Get(T*& out, std::int32_t nummer) {
        Bestand& bestand = Hier();
        const auto found = bestand.objekte.find(static_cast<std::uint32_t>(nummer));
        if (found == bestand.objekte.end() || !found->second.IsThere())
            return Load(bestand, static_cast<std::uint32_t>(nummer), out);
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
        Bestand& bestand = Hier();
        if (!m_ort.base) return bestand.alle;
        if (!IsGelesen(bestand) && !SindNochAlle(bestand)) Lies(bestand);
        return MitNeuen(bestand);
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

    Stammort Ort() const { return m_kreis.GetStammort(m_art); }

    // Needed only by who gives records another number or partition.
    void ClearCache() { Hier() = {}; }
    void DelCacheObj(std::int32_t nummer) {
        Hier().objekte.erase(static_cast<std::uint32_t>(nummer));
        Hier().gelesen.reset();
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

    // Stores a new record with a free number, and answers for two workstations that want the same one. Failed
    // for a unit that follows a model which there is not.
    Status Add(R& record, std::uint32_t nummer, T*& out) {
        Bestand& bestand = Hier();
        if (!m_ort) return Status::Failed;
        VergissZurueckgenommene(bestand);
        record.m_ulTopfKostKreis = m_ort.topf;
        record.m_ulNummer = nummer;
        const Status stored = record.Store();
        if (!stored.Ok()) return stored;
        out = Ref<T>::Hold(Keep(bestand, record)).Release();
        bestand.letzte = nummer;
        if (bestand.gelesen && out && nummer <= m_letzteNummer) bestand.neue.push_back(Ref<T>::Hold(out));
        return stored;
    }

    TBasisKostKreis& m_kreis;

private:
    struct Eintrag {
        Ref<T> objekt;
        Ref<R> record; // null for an object without
        bool IsThere() const { return objekt && (!record || record->IsStored()); }
    };
    // What is known of one place.
    struct Bestand {
        std::unordered_map<std::uint32_t, Eintrag> objekte;
        std::vector<Ref<T>> alle;
        std::optional<std::uint64_t> gelesen; // when all were
        std::vector<Ref<T>> neue;             // made since then, while somebody may walk through `alle`
        std::uint32_t letzte = 0;             // that was made
    };

    // Of the place where they lie now.
    Bestand& Hier() {
        const Stammort ort = Ort();
        if (!m_hier || ort != m_ort) {
            m_ort = ort;
            m_hier = &m_bestaende[ort];
        }
        return *m_hier;
    }
    // Another number whenever one came or went.
    std::uint64_t Stand() const { return m_ort.base->template MemberChanges<R>(); }
    // Since then nothing came or went but the new ones.
    bool IsGelesen(const Bestand& bestand) const {
        return bestand.gelesen && *bestand.gelesen + bestand.neue.size() == Stand();
    }
    // An import may refuse thousands one by one, and each that is kept makes all units of work longer.
    static void VergissZurueckgenommene(Bestand& bestand) {
        const auto letzte = bestand.objekte.find(bestand.letzte);
        if (letzte == bestand.objekte.end() || letzte->second.IsThere()) return;
        if (!bestand.neue.empty() && bestand.neue.back() == letzte->second.objekt) bestand.neue.pop_back();
        bestand.objekte.erase(letzte);
    }
    // Some went, or came and were taken back. The others are all if there are no more of them.
    bool SindNochAlle(Bestand& bestand) const {
        if (!bestand.gelesen) return false;
        const std::uint64_t stand = Stand();
        const auto istWeg = [&](const Ref<T>& objekt) {
            const auto known = bestand.objekte.find(objekt->GetNummer());
            return known == bestand.objekte.end() || known->second.objekt != objekt ||
                   !known->second.IsThere() || known->second.record->m_ulTopfKostKreis != m_ort.topf;
        };
        std::erase_if(bestand.alle, istWeg);
        std::erase_if(bestand.neue, istWeg);
        const std::size_t uebrige = bestand.alle.size() + bestand.neue.size();
        if (!uebrige || !std::cmp_equal(AlleRecords().GetNum(), uebrige)) return false;
        bestand.gelesen = stand - bestand.neue.size();
        return true;
    }
    void Lies(Bestand& bestand) {
        const std::uint64_t stand = Stand();
        bestand.gelesen.reset();
        bestand.alle.clear();
        bestand.neue.clear();
        PtAllSet<R> records = AlleRecords();
        Ref<R> record;
        Status read;
        while ((read = records.Get(record.Out(), 1, Seek::Current)).Ok())
            if (T* const objekt = Keep(bestand, *record)) bestand.alle.push_back(Ref<T>::Hold(objekt));
        if (read.IsEnd()) bestand.gelesen = stand; // after a fault others may be there
    }
    const std::vector<Ref<T>>& MitNeuen(Bestand& bestand) const {
        if (bestand.neue.empty()) return bestand.alle;
        const auto nummer = [](const Ref<T>& objekt) { return objekt->GetNummer(); };
        std::ranges::sort(bestand.neue, {}, nummer);
        const auto bisher = std::ssize(bestand.alle);
        std::ranges::move(bestand.neue, std::back_inserter(bestand.alle));
        std::ranges::inplace_merge(bestand.alle, bestand.alle.begin() + bisher, {}, nummer);
        bestand.neue.clear();
        bestand.gelesen = Stand();
        return bestand.alle;
    }

    PtAllSet<R> Records() const {
        PtAllSet<R> records(*m_ort.base);
        (void)records.SortByIndex(m_index);
        return records;
    }

    PtAllSet<R> AlleRecords() const {
        PtAllSet<R> records = Records();
        (void)records.SetFilter(PtQuery<R>()
                                    .Set(&R::m_ulTopfKostKreis, m_ort.topf)
                                    .Set(&R::m_ulNummer, m_letzteNummer, Op::LessEqual));
        return records;
    }

    T* Keep(Bestand& bestand, R& record) {
        Eintrag& eintrag = bestand.objekte[record.m_ulNummer];
        if (eintrag.record.Get() != &record) eintrag = {Make(record), Ref<R>::Hold(&record)};
        return eintrag.objekt.Get();
    }

    Status Load(Bestand& bestand, std::uint32_t nummer, T*& out) {
        out = nullptr;
        bestand.objekte.erase(nummer);
        if (Ref<T> special = MakeSpecial(nummer)) {
            bestand.objekte[nummer] = {special, nullptr};
            out = special.Release();
            return Status::Done;
        }
        if (nummer == 0 || nummer > m_letzteNummer || !m_ort.base) return Status::Failed;
        if (IsGelesen(bestand)) return Status::Failed; // all are known
        Ref<R> record;
        const Status found = Records().Search(record.Out(), m_ort.topf, nummer);
        if (!found.Ok()) return found.IsEnd() ? Status(Status::Failed) : found;
        out = Ref<T>::Hold(Keep(bestand, *record)).Release();
        return out ? Status::Done : Status::Failed;
    }

    Stammdaten m_art;
    const char* m_index;
    std::uint32_t m_letzteNummer;
    std::map<Stammort, Bestand> m_bestaende;
    Stammort m_ort;
    Bestand* m_hier = nullptr;
};

} // namespace zerna
