// Intervals of numbers that belong to cost types: the accounts that feed them, the cost centres at which they
// have a surcharge. Those of a partition are kept in memory in order, so that one is found, added or deleted
// as quickly among many, and read again only after one has changed.
#pragma once

#include "ledgerstore/kostzeile.h"
#include "objectdb/jointunit.h"
#include "objectdb/ptquery.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <tuple>
#include <vector>

inline namespace zerna {

// One of them, a view of its record R.
template<class R> class TIntervall : public TObject {
public:
    using Record = R;

    explicit TIntervall(R& record)
        : m_record(Ref<R>::Hold(&record)) {}

    R* GetRecord() const { return m_record.Get(); }

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    // Failed without lock.
    virtual Status SaveDBObj(TransKontext* = nullptr) { return SaveRecord(m_record.Get()); }
    // Needs no lock, but that nobody else has one.
    Status DeleteDBObj(TransKontext* = nullptr) {
        const RecordLock lock(m_record.Get());
        return lock.Result().Ok() ? m_record->Delete() : lock.Result();
    }

protected:
    Ref<R> m_record;
};

// Numbers on a line. What lies on different lines never meets.
struct Strecke {
    double reihe = 0, von = 0, bis = 0;
};

// T is a TIntervall that names the members of its record (Reihe, Von, Bis), says when a fiscal year has
// intervals of its own (HatEigene), how messages call it (Name, Mehrzahl) and from which number on there are
// too many digits (ZuLang), and tells of conflicts (MeldeUeberschneidung, Widerspricht).
template<class T> class TIntervalle : public TContent {
    using R = typename T::Record;

public:
    // Reads them anew.
    Status SetFilter() {
        m_stand = {};
        return Read();
    }
    // From now on those of the fiscal year with this date, where it has its own.
    Status FilterForDate(const PtDate& datum) {
        if (auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis))
            (void)kreis->GetKostWJAt(datum, m_wj.Out());
        return Status::Done;
    }
    // The partition of the fiscal year, or of the unit's rows.
    std::uint32_t GetContentTopfId() const {
        return HatEigene() ? m_wj->TopfId() : m_kreis.GetStammTopfId(StammZeilen);
    }

    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        if (const Status read = Read(); !read.Ok()) return read;
        if (position < 0 || position >= std::ssize(m_alle)) return Status::EndOfSet;
        if (m_schritt.position != position) m_schritt = {position, std::next(m_alle.begin(), position)};
        out = View(*m_schritt.eintrag++).Release();
        m_schritt.position = ++position;
        return Status::Done;
    }
    std::int32_t GetNum() override { return Read().Ok() ? static_cast<std::int32_t>(m_alle.size()) : 0; }

    // Those of a cost type.
    Status GetListByNumber(std::uint32_t zeile, std::vector<Ref<T>>& out) {
        out.clear();
        const Status read = Read();
        for (const Platz& eintrag : DerZeile(zeile)) out.push_back(View(*eintrag));
        return read;
    }

    // All or, where somebody else holds one, none.
    Status DeleteAll(TransKontext* = nullptr) {
        return DeleteIf([](const Eintrag&) { return true; });
    }

    Status LockObject() override {
        const PtBase* const base = Base();
        return base ? ProjectLocked(*base) : Status(Status::Failed);
    }
    Status UnLockObject() override { return LockObject(); }

protected:
    struct Eintrag : Strecke {
        Ref<T> objekt;
        mutable double reichweite = -1; // the highest number that this one or one before it on the line has

        explicit Eintrag(R& record)
            : Strecke(StreckeOf(record))
            , objekt(MakeRef<T>(record)) {}
        R& Record() const { return *objekt->GetRecord(); }
        std::uint32_t Zeile() const { return Record().m_ulNummer; }
    };
    // Of two that begin together the longer one comes first.
    struct Ordnung {
        using is_transparent = void;
        bool operator()(const Strecke& a, const Strecke& b) const {
            return std::tuple(a.reihe, a.von, -a.bis) < std::tuple(b.reihe, b.von, -b.bis);
        }
    };
    using Menge = std::multiset<Eintrag, Ordnung>;
    using Platz = typename Menge::const_iterator;

    // The unit outlives it.
    TIntervalle(TBasisKostKreis& kreis, TKostWJ* wj)
        : m_kreis(kreis)
        , m_wj(Ref<TKostWJ>::Hold(wj)) {}

    static Strecke StreckeOf(const R& record) {
        return {static_cast<double>(record.*T::Reihe), static_cast<double>(record.*T::Von),
                static_cast<double>(record.*T::Bis)};
    }
    static void SetEnden(R& record, double von, double bis) {
        using Nummer = std::remove_reference_t<decltype(record.*T::Von)>;
        record.*T::Von = static_cast<Nummer>(von);
        record.*T::Bis = static_cast<Nummer>(bis);
    }
    // Users get objects of their own: what they have not saved counts for nobody else.
    static Ref<T> View(const Eintrag& eintrag) { return MakeRef<T>(eintrag.Record()); }

    bool HatEigene() const { return m_wj && (m_wj.Get()->*T::HatEigene)(); }
    PtBase* Base() const {
        return HatEigene() ? &m_wj->GetRecord()->Base() : m_kreis.GetStammBase(StammZeilen);
    }

    // Every operation begins with it. Failed without database.
    Status Read() {
        const Stammstand stand = Jetzt();
        if (!stand.ort) return Status::Failed;
        if (m_stand == stand) return Status::Done;
        m_alle.clear();
        m_nachZeile.clear();
        m_stand = {};
        PtOnDemandSet<R> records;
        const Status read = PtQuery<R>()
                                .Set(&R::m_ulTopfKostKreis, stand.ort.topf)
                                .SortBy(T::Reihe)
                                .SortBy(T::Von)
                                .Run(*stand.ort.base, records);
        for (const Ref<R>& record : records) Insert(*record);
        if (read.Ok()) m_stand = stand;
        return read;
    }

    // Those that touch a stretch, in their order.
    auto Beruehrte(const Strecke& strecke) const {
        const auto isInReihe = [&](const Platz& place) { return place->reihe == strecke.reihe; };
        Platz last = m_alle.upper_bound(strecke);
        while (last != m_alle.end() && isInReihe(last) && IsKleinerGleich(last->von, strecke.bis)) ++last;
        Platz first = last;
        while (first != m_alle.begin() && isInReihe(std::prev(first)) &&
               IsGroesserGleich(std::prev(first)->reichweite, strecke.von))
            --first;
        return std::ranges::subrange(first, last) |
               std::views::filter([von = strecke.von](const Eintrag& eintrag) {
                   return IsGroesserGleich(eintrag.bis, von);
               });
    }

    // One unit of work on what the database holds at that moment: until its end nobody else writes. Where a
    // model owns the rows, their notes on it come last.
    template<class F> Status Change(F change) {
        PtBase *const base = Base(), *const zeilen = m_kreis.GetStammBase(StammZeilen);
        if (!base || !zeilen) return Status::Failed;
        JointUnitOfWork mitZeilen(m_kreis.GetRecord()->Base(), *zeilen, First::Own);
        UnitOfWork unit(*base);
        Status result = unit.Begun();
        if (result.Ok()) result = Read();
        if (result.Ok()) result = change();
        if (result.Ok()) result = unit.Commit();
        return result.Ok() ? mitZeilen.Commit() : result;
    }
    // The same for steps that each stand for themselves: what is refused is left out, and the first refusal
    // answered.
    template<class F> Status ChangeEach(F change) {
        Status refused;
        const Status written = Change([&] {
            refused = change();
            return Status();
        });
        return written.Ok() ? refused : written;
    }

    // A new one, which `fill` describes. With `allein` it must not touch another.
    template<class F> Status Create(T*& out, bool allein, F fill) {
        out = nullptr;
        Ref<R> neu;
        const Status created = Change([&]() -> Status {
            neu = MakeRef<R>(*Base());
            fill(*neu);
            neu->m_ulTopfKostKreis = GetContentTopfId();
            const Strecke strecke = StreckeOf(*neu);
            if (!neu->m_ulNummer || strecke.bis < strecke.von) return Status::Failed;
            auto andere = Beruehrte(strecke);
            if (allein && !andere.empty()) {
                T::MeldeUeberschneidung(*neu, andere.front().Record());
                return Status::Failed;
            }
            return neu->Store();
        });
        if (!created.Ok()) return created;
        // Known without reading all of them again: many are often made in a row.
        Insert(*neu);
        m_stand = Jetzt();
        out = MakeRef<T>(*neu).Release();
        return created;
    }

    // Stores other ends, and what else `change` alters, unless another one is in the way.
    template<class F> Status Move(T& objekt, double von, double bis, F change) {
        R* const record = objekt.GetRecord();
        return Change([&]() -> Status {
            if (record->m_ulTopfKostKreis != GetContentTopfId() || bis < von) return Status::Failed;
            for (const Eintrag& andere : Beruehrte({StreckeOf(*record).reihe, von, bis})) {
                if (&andere.Record() == record || !objekt.Widerspricht(*andere.objekt)) continue;
                GetMessageQueue().Error() << "Intervallüberschneidung mit Kostenart: " << andere.Zeile();
                return Status::Failed;
            }
            return ChangeRecord(record, [&] {
                SetEnden(*record, von, bis);
                change(*record);
            });
        });
    }

    template<class F> Status DeleteIf(F condition) {
        return Delete([&] {
            std::vector<Platz> gewaehlte;
            for (Platz each = m_alle.begin(); each != m_alle.end(); ++each)
                if (condition(*each)) gewaehlte.push_back(each);
            return gewaehlte;
        });
    }
    Status DeleteOf(std::uint32_t zeile) {
        return Delete([&] { return DerZeile(zeile); });
    }

    // Joins those of one cost type that follow each other without gap and are `alike`.
    template<class F> Status Merge(F alike) {
        const auto behind = [&](const Eintrag& eintrag, double bis) -> const Eintrag* {
            for (const Eintrag& next : Beruehrte({eintrag.reihe, bis + 1, bis + 1}))
                if (IsGleich(next.von, bis + 1) && next.Record().IsStored() &&
                    next.Zeile() == eintrag.Zeile() && alike(*eintrag.objekt, *next.objekt))
                    return &next;
            return nullptr;
        };
        return Change([&] {
            Status stored;
            for (const Eintrag& eintrag : m_alle) {
                R& record = eintrag.Record();
                const Eintrag* next = record.IsStored() ? behind(eintrag, eintrag.bis) : nullptr;
                if (!next) continue;
                const RecordLock lock(&record);
                if (!lock.Result().Ok()) continue;
                double bis = eintrag.bis;
                for (; next && next->objekt->DeleteDBObj().Ok(); next = behind(eintrag, bis)) bis = next->bis;
                SetEnden(record, eintrag.von, bis);
                stored |= record.Store();
            }
            return stored;
        });
    }

    // For numbers that get more digits: 100 to 199 become 1000 to 1999. Failed where some had to stay, and
    // where others share them, whose numbers are as long as before.
    template<class F> Status Widen(std::int32_t faktor, bool melden, F condition) {
        if (faktor < 1) return Status::Failed;
        const Status darf =
            HatEigene() ? Status() : PruefeUngeteilt(m_kreis, StammZeilen, PtString("Die ") + T::Mehrzahl);
        if (!darf.Ok()) return darf;
        const LogGroup zusammen;
        return ChangeEach([&] {
            if (m_alle.empty()) GetMessageQueue().Error() << "Keine " << T::Mehrzahl << " vorhanden.";
            Status result = m_alle.empty() ? Status::Failed : Status::Done;
            for (const Eintrag& eintrag : m_alle)
                if (condition(eintrag)) result |= Widen(eintrag, faktor, melden);
            return result;
        });
    }

    TBasisKostKreis& m_kreis;
    Ref<TKostWJ> m_wj;
    Menge m_alle;

private:
    Stammstand Jetzt() const { return Stammstand::Of<R>({Base(), GetContentTopfId()}); }

    // In their order.
    std::vector<Platz> DerZeile(std::uint32_t zeile) const {
        std::vector<Platz> plaetze;
        for (auto [each, last] = m_nachZeile.equal_range(zeile); each != last; ++each)
            plaetze.push_back(each->second);
        std::ranges::sort(plaetze, Ordnung(), [](const Platz& place) -> const Strecke& { return *place; });
        return plaetze;
    }

    template<class F> Status Delete(F choose) {
        std::vector<Platz> gewaehlte;
        const Status done = Change([&] {
            gewaehlte = choose();
            Status deleted;
            for (const Platz& each : gewaehlte)
                if (deleted.Ok()) deleted = each->objekt->DeleteDBObj();
            return deleted;
        });
        if (!done.Ok()) return done;
        // The others are still known, as after Create.
        for (const Platz& each : gewaehlte) Remove(each);
        m_stand = Jetzt();
        return done;
    }

    void Remove(const Platz& eintrag) {
        const auto [first, last] = m_nachZeile.equal_range(eintrag->Zeile());
        m_nachZeile.erase(
            std::find_if(first, last, [&](const auto& each) { return each.second == eintrag; }));
        m_alle.erase(eintrag);
        m_schritt = {};
    }

    void Insert(R& record) {
        Platz place = m_alle.emplace(record);
        m_nachZeile.emplace(place->Zeile(), place);
        m_schritt = {};
        const bool isFirst = place == m_alle.begin() || std::prev(place)->reihe != place->reihe;
        double reichweite = isFirst ? place->bis : std::prev(place)->reichweite;
        for (const double reihe = place->reihe; place != m_alle.end() && place->reihe == reihe; ++place) {
            reichweite = std::max(reichweite, place->bis);
            if (std::exchange(place->reichweite, reichweite) == reichweite) return;
        }
    }

    static Status Widen(const Eintrag& eintrag, std::int32_t faktor, bool melden) {
        const double von = eintrag.von * faktor, bis = eintrag.bis * faktor + (faktor - 1);
        const PtString name = T::Name + PtString(" ") + eintrag.von + " - " + eintrag.bis;
        if (bis >= T::ZuLang) {
            GetMessageQueue().Error() << name
                                      << " konnte nicht geändert werden, um nicht die maximale Anzahl der"
                                         " Stellen zu überschreiten.";
            return Status::Failed;
        }
        const Status changed = ChangeRecord(&eintrag.Record(), [&] { SetEnden(eintrag.Record(), von, bis); });
        if (melden && changed.Ok())
            GetMessageQueue().Error() << name << " geändert auf " << von << " - " << bis << ".";
        return changed;
    }

    std::multimap<std::uint32_t, Platz> m_nachZeile;
    struct {
        std::int32_t position = -1;
        Platz eintrag = {};
    } m_schritt;        // where a walk goes on
    Stammstand m_stand; // when they were read
};

} // namespace zerna
