// What risks, their categories, impacts and simulations have in common: each is a view of one record, and
// they are found by a number that counts within a client, a fiscal year or a risk.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/risiko.h"
#include "objectdb/ptquery.h"
#include "project/datensatz.h"

#include <utility>
#include <vector>

inline namespace zerna {

class TKostProjectImp;

// Where the risk data of a whole client lie. Without "KOST 1" there is no database.
struct Risikoablage {
    explicit Risikoablage(TKostProjectImp& project);

    PtBase* base = nullptr;
    std::uint32_t topf = 0;
};

// By number. A place in the list is a number, too, so whoever walks misses none when others come or go.
template<class T, class R> class TRisikoliste : public TContent {
public:
    Status Get(T*& out, std::int32_t nummer) const { return Suche(out, nummer, Op::Equal); }
    Status Find(std::int32_t nummer, T*& out) const { return Get(out, nummer); }

    Status Step(std::int32_t& position, TObject*& out) override {
        Ref<T> naechstes;
        const Status found = Suche(naechstes.Out(), position, Op::GreaterEqual);
        if (found.Ok()) position = static_cast<std::int32_t>(naechstes->GetDBObj()->m_ulNummer) + 1;
        out = naechstes.Release();
        return found;
    }
    // GetNext goes on behind it.
    Status GetAt(TObject*& out, std::int32_t position) override {
        const Status found = TContent::GetAt(out, position);
        if (found.Ok()) m_place = static_cast<std::int32_t>(static_cast<T*>(out)->GetDBObj()->m_ulNummer);
        return found;
    }
    // The host only walks forward.
    Status GetPrev(TObject*& out) override { return GetLast(out); }
    Status GetLast(TObject*& out) override {
        out = nullptr;
        return Status::Failed;
    }

protected:
    // What all records of the list have in common.
    using Merkmale = std::vector<std::pair<std::uint32_t R::*, std::uint32_t>>;

    // Without database the list is empty.
    TRisikoliste(PtBase* base, Merkmale merkmale)
        : m_base(base)
        , m_merkmale(std::move(merkmale)) {}
    TRisikoliste(const Risikoablage& ablage, std::uint32_t R::*topf)
        : TRisikoliste(ablage.base, {{topf, ablage.topf}}) {}

    PtQuery<R> Alle() const {
        PtQuery<R> alle;
        for (const auto& [feld, wert] : m_merkmale) alle.Set(feld, wert);
        return alle;
    }
    // Stores a new record at once. Duplicate for a number that is taken.
    Status Create(T*& out, std::int32_t nummer) const {
        out = nullptr;
        if (!m_base || nummer < 0) return Status::Failed;
        const auto record = MakeRef<R>(*m_base);
        for (const auto& [feld, wert] : m_merkmale) record.Get()->*feld = wert;
        record->m_ulNummer = static_cast<std::uint32_t>(nummer);
        const Status stored = record->Store();
        if (stored.Ok()) out = MakeRef<T>(*record).Release();
        return stored;
    }
    // With the first free number from the given one on, which others may want at the same time.
    Status CreateNaechstes(T*& out, std::int32_t& nummer) const {
        Status created = Status::Duplicate;
        while (created == Status::Duplicate) {
            if (const Status found = FindFreie(nummer); !found.Ok()) return found;
            created = Create(out, nummer);
        }
        return created;
    }

private:
    Status Suche(T*& out, std::int32_t nummer, Op op) const {
        out = nullptr;
        if (!m_base || nummer < 0) return Status::NotFound;
        PtOnDemandSet<R> records;
        const Status searched =
            Alle().Set(&R::m_ulNummer, nummer, op).SortBy(&R::m_ulNummer).First(1).Run(*m_base, records);
        Ref<R> record;
        const Status found = searched.Ok() ? records.Get(record.Out(), 0) : searched;
        if (found.Ok()) out = MakeRef<T>(*record).Release();
        return found;
    }
    Status FindFreie(std::int32_t& nummer) const {
        if (!m_base || nummer < 0) return Status::Failed;
        return Alle()
            .Set(&R::m_ulNummer, nummer, Op::GreaterEqual)
            .SortBy(&R::m_ulNummer)
            .Scan(
                *m_base, [&](const R& record) { nummer += std::cmp_equal(record.m_ulNummer, nummer); },
                &R::m_ulNummer);
    }

    PtBase* m_base;
    Merkmale m_merkmale;
};

} // namespace zerna
