// What the cash management keeps: the bank connections of a unit, bank transactions and shares by calendar
// week, key figures and corrections. The host fills and reads them, and it alone knows what their numbers and
// texts stand for.
//
//     TKostCashKalenderwochen wochen(*wj);
//     for (const Ref<TKostCashKW>& woche : Walk<TKostCashKW>(wochen)) ...
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostcash.h"
#include "project/datensatz.h"
#include "project/stammort.h"
#include "utilbox/failedread.h"

#include <algorithm>
#include <functional>

inline namespace zerna {

class TBasisKostKreis;
class TKostKreis;
class TKostWJ;

// Those of a unit or a fiscal year, by number: T is the business object, R its record. The list follows every
// change; what is locked are its elements.
template<class T, class R> class TCashListe : public TContent {
public:
    Status LockObject() override { return Status::Failed; }
    Status UnLockObject() override { return Status::Failed; }

    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        const std::vector<Ref<R>>& alle = Alle();
        if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
        out = MakeRef<T>(*alle[static_cast<std::size_t>(position++)]).Release();
        return Status::Done;
    }
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    // GetNext goes on behind it.
    Status GetAt(TObject*& out, std::int32_t position) override {
        const Status found = Step(position, out);
        if (found.Ok()) m_place = position - 1;
        return found;
    }
    // The oldest with the number.
    Status Get(T*& out, std::uint32_t nummer) {
        out = nullptr;
        const std::vector<Ref<R>>& alle = Alle();
        const auto found =
            std::ranges::find(alle, nummer, [](const Ref<R>& record) { return record->m_ulNummer; });
        if (found == alle.end()) return FailedRead::Get().Ok() ? Status(Status::NotFound) : FailedRead::Get();
        out = MakeRef<T>(**found).Release();
        return Status::Done;
    }

    // Those that somebody edits stay, and the answer is that of the first.
    Status DeleteAll() {
        const Stammort ort = Ort();
        if (!ort) return Status::Failed;
        UnitOfWork unit(*ort.base);
        Status deleted;
        for (const Ref<R>& record : std::vector(Alle())) {
            T element(*record);
            deleted |= Loesche(element);
        }
        return deleted |= unit.Commit();
    }

protected:
    // `ort` tells where they lie, which may change while the list is open.
    explicit TCashListe(std::function<Stammort()> ort)
        : m_ort(std::move(ort)) {}

    Stammort Ort() const { return m_ort(); }
    const std::vector<Ref<R>>& Alle() {
        const Stammort ort = Ort();
        return m_alle.Alle(ort, [&] {
            PtQuery<R> alle;
            alle.Set(&R::m_ulTopf, ort.topf);
            if constexpr (requires { &R::m_ulNummer; }) alle.SortBy(&R::m_ulNummer);
            return alle;
        });
    }
    // A new record, which `fuelle` completes before it is stored.
    template<class F> Status Create(T*& out, F fuelle) {
        out = nullptr;
        const Stammort ort = Ort();
        if (!ort) return Status::Failed;
        const auto record = MakeRef<R>(*ort.base);
        record->m_ulTopf = ort.topf;
        fuelle(*record);
        const Status stored = record->Store();
        if (stored.Ok()) out = MakeRef<T>(*record).Release();
        return stored;
    }
    static Status Loesche(T& element) {
        if (const Status locked = element.LockObject(); !locked.Ok()) return locked;
        const Status deleted = element.DeleteDBObj();
        (void)element.UnLockObject();
        return deleted;
    }

private:
    std::function<Stammort()> m_ort;
    Stammsaetze<R> m_alle;
};

// --- bank connections

// Rows name it by its number.
class ZERNA_API TKostBankverbindung : public TDatensatz<KostBankVerbindung> {
public:
    using TDatensatz::TDatensatz;
    // There is none: it has no number, no texts, and nothing to save.
    TKostBankverbindung()
        : TDatensatz(nullptr) {}

    std::uint32_t GetNummer() const { return Read(&KostBankVerbindung::m_ulNummer); }
    // In lists of the host.
    std::uint32_t GetPosition() const { return Read(&KostBankVerbindung::m_ulPosition); }
    void SetPosition(std::uint32_t position) { Write(&KostBankVerbindung::m_ulPosition, position); }
    PtString GetBezeichnung() const { return Read(&KostBankVerbindung::m_strBezeichnung); }
    void SetBezeichnung(const PtString& name) { Write(&KostBankVerbindung::m_strBezeichnung, name); }
    // Its account in the financial accounting.
    PtString GetFibukonto() const { return Read(&KostBankVerbindung::m_strFibukonto); }
    void SetFibukonto(const PtString& konto) { Write(&KostBankVerbindung::m_strFibukonto, konto); }
    double GetKreditlimit() const;
    void SetKreditlimit(double limit);
    bool IsDefaultBank() const { return Read(&KostBankVerbindung::m_ulFlags) & Standardbank; }
    void SetDefaultBank(bool an);

private:
    static constexpr std::uint32_t Standardbank = 0x1;
    static constexpr std::uint32_t Kreditlimit = 1; // numbered text

    template<class M> M Read(M KostBankVerbindung::*field) const {
        return m_record ? m_record.Get()->*field : M();
    }
    template<class M> void Write(M KostBankVerbindung::*field, const M& wert) {
        if (m_record) m_record.Get()->*field = wert;
    }
};

// They lie with the rows of the unit, which outlives the list.
class ZERNA_API TKostCashKontenVerwaltung : public TCashListe<TKostBankverbindung, KostBankVerbindung> {
public:
    explicit TKostCashKontenVerwaltung(TBasisKostKreis& kreis);

    // Hands out a connection without record where there is none.
    Status Get(TKostBankverbindung*& out, std::uint32_t nummer);
    Status CreateBankverbindung(TKostBankverbindung*& out, std::uint32_t nummer, const PtString& name);
    // Refused while somebody edits it.
    Status DeleteBankverbindung(TKostBankverbindung& bank) { return Loesche(bank); }
};

// --- weeks, key figures and corrections. Lists are added to what the caller has, and replaced as a whole

template<class R> class TCashDaten : public TDatensatz<R> {
public:
    using TDatensatz<R>::TDatensatz;

    // The host's name for SaveDBObj.
    Status SaveDbObj(TransKontext* = nullptr) { return this->SaveDBObj(); }

protected:
    template<class E> static Status Add(std::vector<E>& out, const std::vector<E>& liste) {
        out.insert(out.end(), liste.begin(), liste.end());
        return Status::Done;
    }
    template<class E> static Status Setze(std::vector<E>& liste, const std::vector<E>& neue) {
        liste = neue;
        return Status::Done;
    }
};

struct BankTransaktion {
    std::uint32_t nummer = 0;
    std::int32_t ziel = 0;
    double wert = 0; // with two decimals; those of 0 are not shown

    bool operator==(const BankTransaktion&) const = default;
};
using BankZeileAnteil = KostBankAufteilung;

class ZERNA_API TKostCashKW : public TCashDaten<KostCashKW> {
public:
    using TCashDaten::TCashDaten;

    std::uint32_t GetNummer() const { return m_record->m_ulNummer; }
    Status GetTransaktionen(std::vector<BankTransaktion>& out) const;
    Status SetTransaktionen(const std::vector<BankTransaktion>& transaktionen);
    Status GetBankAnteile(std::vector<BankZeileAnteil>& out) const {
        return Add(out, m_record->m_setBankAufteilung);
    }
    Status SetBankAnteile(const std::vector<BankZeileAnteil>& anteile) {
        return Setze(m_record->m_setBankAufteilung, anteile);
    }
};

// A fiscal year may begin and end in weeks of the same number, so a number may stand twice.
class ZERNA_API TKostCashKalenderwochen : public TCashListe<TKostCashKW, KostCashKW> {
public:
    explicit TKostCashKalenderwochen(const TKostWJ& wj);

    Status CreateKw(TKostCashKW*& out, std::uint32_t nummer);
};

using AufteilungDetail = KostDataExtension;

class ZERNA_API TKostCashKennzahl : public TCashDaten<KostCashKW> {
public:
    using TCashDaten::TCashDaten;

    std::uint32_t GetNummer() const { return m_record->m_ulNummer; }
    Status GetDetails(std::vector<AufteilungDetail>& out) const { return Add(out, m_record->m_setDetails); }
    Status SetDetails(const std::vector<AufteilungDetail>& details) {
        return Setze(m_record->m_setDetails, details);
    }
};

// They lie with the rows of the unit, which outlives the list.
class ZERNA_API TKostCashKennzahlen : public TCashListe<TKostCashKennzahl, KostCashKW> {
public:
    explicit TKostCashKennzahlen(TBasisKostKreis& kreis);

    Status CreateKennzahl(TKostCashKennzahl*& out, std::uint32_t nummer);
};

using KostCashKorrekturWert = KostChashKorrektur;

// All corrections of a unit.
class ZERNA_API TKostCashKorrektur : public TCashDaten<KostCashExtended> {
public:
    using TCashDaten::TCashDaten;

    Status GetKorrekturen(std::vector<KostCashKorrekturWert>& out) const {
        return Add(out, m_record->m_setKorrekturen);
    }
    Status SetKorrekturen(const std::vector<KostCashKorrekturWert>& korrekturen) {
        return Setze(m_record->m_setKorrekturen, korrekturen);
    }
};

// A unit has one record of them. Older programs made several; then nobody knows which one counts, and both
// answer Failed until they are deleted. The unit outlives this.
class ZERNA_API TKostCashExtended : public TCashListe<TKostCashKorrektur, KostCashExtended> {
public:
    explicit TKostCashExtended(const TKostKreis& kreis);

    // Those that there are, or new ones.
    Status Create(TKostCashKorrektur*& out);
    Status Get(TKostCashKorrektur*& out);
};

} // namespace zerna
