// What the numbered, named things that users make for reports have in common: column schemes, row and
// cost-centre schemes, report definitions. An object is a view of one record; the list of a unit's records
// follows every change.
#pragma once

#include "objectdb/ptallset.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "project/stammcontent.h"
#include "project/stammprotokoll.h"

#include <optional>

inline namespace zerna {

// R is the record; null for what is made in memory.
template<class R> class TSchema : public TObject {
public:
    // Numbers from here on are built in.
    static constexpr std::uint32_t ErstesEingebautes = 1000;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    R* GetRecord() const { return m_record.Get(); }

    std::uint32_t GetNummer() const { return m_record ? NummerOf(*m_record) : m_nummer; }
    // In memory, as all that follow. SaveDBObj writes it.
    void SetNummer(std::uint32_t nummer) { Change(&R::m_lNr, static_cast<std::int32_t>(nummer)); }

    // "vor Stand 3/2005" where nothing is known.
    void GetCreateDate(PtString& text) const {
        text = StempelText(m_record ? m_record->m_dateCreateDate : PtDate(0));
    }
    void GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const {
        GetAenderungstext(m_record.Get(), text, nurAngelegt);
    }
    void GetChangeUser(PtString& user) const { user = m_record ? m_record->m_strChangeUser : PtString(); }

    // With all that belongs to it; there is nothing to do for what was made in memory.
    Status DelDBObj() { return m_record ? DeleteRecord(m_record.Get()) : Status(Status::Done); }

protected:
    explicit TSchema(R* record, std::uint32_t nummer = 0)
        : m_record(Ref<R>::Hold(record))
        , m_nummer(nummer) {}

    template<class M, class C> M Read(M C::*field) const { return m_record ? m_record.Get()->*field : M(); }
    template<class M, class C, class V> void Change(M C::*field, const V& value) {
        if (!m_record || m_record.Get()->*field == value) return;
        m_record.Get()->*field = value;
        m_changed = true;
    }
    bool Has(std::uint32_t flag) const { return Read(&R::m_ulFlags) & flag; }
    void SetFlag(std::uint32_t flag, bool an) {
        Change(&R::m_ulFlags, an ? Read(&R::m_ulFlags) | flag : Read(&R::m_ulFlags) & ~flag);
    }
    // Signed when something changed. Failed without lock.
    Status Save() {
        const Status saved = SaveRecord(m_record.Get(), m_changed ? m_record.Get() : nullptr);
        if (saved.Ok()) m_changed = m_eigeneZeilen = false;
        return saved;
    }

    // A scheme keeps the lines of its record as it shows them. They are read when they are asked for, and
    // again after somebody else stored others; what was changed here stays.
    bool MussLesen() const {
        if (!m_record || m_eigeneZeilen) return false;
        return !m_gelesen || (m_record->IsStored() && *m_gelesen != m_record->Version());
    }
    void SetGelesen() const { m_gelesen = m_record->Version(); }
    void SetZeilenGeaendert() { m_changed = m_eigeneZeilen = true; }

    Ref<R> m_record;
    std::uint32_t m_nummer;
    bool m_changed = false;
    bool m_eigeneZeilen = false; // that differ from those of the record

private:
    mutable std::optional<std::uint32_t> m_gelesen; // the version of the record
};

// Those of a unit by number. S is the object, R its record. What is handed out belongs to the caller.
template<class S, class R> class TSchemen : public TStammContent {
public:
    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        const std::vector<Ref<R>>& alle = Alle();
        if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
        out = Make(*alle[static_cast<std::size_t>(position++)]).Release();
        return Status::Done;
    }
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    const std::vector<Ref<R>>& Alle() const {
        return m_alle.Alle(m_kreis.GetStammort(m_art), [&] { return Auswahl().SortBy(&R::m_lNr); });
    }

    // Lent; null for a number that none has.
    R* FindNr(std::uint32_t nummer) const {
        const std::vector<Ref<R>>& alle = Alle();
        const auto found = std::ranges::lower_bound(alle, nummer, {}, Nummer);
        return found != alle.end() && Nummer(*found) == nummer ? found->Get() : nullptr;
    }
    bool IsFreeNr(std::uint32_t nummer, const S* eigenes = nullptr) const {
        const R* const record = FindNr(nummer);
        return !record || (eigenes && eigenes->GetRecord() == record);
    }
    std::uint32_t GetFirstFreeNr() const {
        std::uint32_t frei = 1;
        for (const Ref<R>& record : Alle())
            if (Nummer(record) == frei) ++frei;
        return frei;
    }
    // From 1; behind the last for one that there is not.
    std::int32_t GetPosition(std::uint32_t nummer) const {
        const std::vector<Ref<R>>& alle = Alle();
        const auto found = std::ranges::find(alle, nummer, Nummer);
        return static_cast<std::int32_t>(found - alle.begin()) + 1;
    }
    static constexpr std::int32_t Vergeben = -2;
    // A new one. Vergeben for a number in use, Failed for one of those that are built in.
    Status Create(std::uint32_t nummer, S*& out) {
        out = nullptr;
        Ref<R> record;
        const Status created = Create(nummer, record, [](R&) {});
        if (created.Ok()) out = Make(*record).Release();
        return created;
    }
    // All of another unit, or none. What this one takes from its model stays as it is.
    Status CreateCopy(const TSchemen& quelle) {
        return Kopiere(quelle, [](R&) {});
    }
    // Changes since a date: by number, by date or by user.
    std::vector<StammAenderung> GetDataChanges(const PtDate& seit, std::int32_t sortierung) const {
        std::vector<const R*> records;
        for (const Ref<R>& record : Alle()) records.push_back(record.Get());
        return StammProtokoll(records, seit, sortierung, m_protokoll, [](const R&) { return PtString(); });
    }

    Status LockObject() override {
        const PtBase* const base = m_kreis.GetStammBase(m_art);
        return base ? ProjectLocked(*base) : Status(Status::Failed);
    }
    Status UnLockObject() override { return LockObject(); }

protected:
    // The unit outlives the list. `protokoll` is their kind in the report on changes.
    TSchemen(TBasisKostKreis& kreis, Stammdaten art, std::int32_t protokoll)
        : m_kreis(kreis)
        , m_art(art)
        , m_protokoll(protokoll) {}

    virtual Ref<S> Make(R& record) const = 0;
    virtual PtQuery<R> Auswahl() const {
        return PtQuery<R>().Set(&R::m_ulTopfKostKreis, m_kreis.GetStammTopfId(m_art));
    }
    // What new records have besides their number.
    virtual void Kennzeichne(R&) const {}
    template<class F> Status Create(std::uint32_t nummer, Ref<R>& out, F fuelle) {
        const Stammort ort = m_kreis.GetStammort(m_art);
        if (!ort || nummer >= S::ErstesEingebautes) return Status::Failed;
        if (!IsFreeNr(nummer)) return Vergeben;
        out = MakeRef<R>(*ort.base);
        out->m_ulTopfKostKreis = ort.topf;
        out->m_lNr = static_cast<std::int32_t>(nummer);
        Kennzeichne(*out);
        fuelle(*out);
        return out->Store();
    }
    // As CreateCopy, with what `aendere` changes in each.
    template<class F> Status Kopiere(const TSchemen& quelle, F aendere) {
        PtBase* const base = m_kreis.GetStammBase(m_art);
        if (!base) return Status::Failed;
        if (m_kreis.IsGlobalStamm(m_art)) return Status::Done;
        UnitOfWork unit(*base);
        if (!unit.Begun().Ok()) return unit.Begun();
        for (const Ref<R>& record : std::vector(quelle.Alle())) {
            Ref<R> kopie;
            const Status copied = Create(NummerOf(*record), kopie, [&](R& neu) {
                CopyFields(*record, neu);
                aendere(neu);
                Stamp(neu, *base);
            });
            if (!copied.Ok()) return copied;
        }
        return unit.Commit();
    }

    TBasisKostKreis& m_kreis;
    Stammdaten m_art;

private:
    static std::uint32_t Nummer(const Ref<R>& record) { return NummerOf(*record); }

    std::int32_t m_protokoll;
    mutable Stammsaetze<R> m_alle;
};

} // namespace zerna
