// Distribution keys: onto which cost centres the postings of an account or a wage type go that came without
// one. A key stands for a single account, a range of them, or an account with a sub-account.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "project/stammcontent.h"
#include "project/stammort.h"
#include "project/stammprotokoll.h"
#include "values/verteilregel.h"

#include <functional>

inline namespace zerna {

class TBasisKostKreis;

// The accounts or wage types that a key is for.
struct ZERNA_API Verteilkonten {
    std::int32_t quelle = -1; // TKostVerteilung::Quelle
    double von = 0;
    double bis = 0;
    double unterkonto = 0;

    bool operator==(const Verteilkonten&) const = default;

    // Some postings would have two keys.
    bool Beruehrt(const Verteilkonten& andere) const;
    // "FIBU 4000 - 4999"
    PtString GetText() const;
};

class ZERNA_API TKostVerteilung : public TObject {
public:
    // Where the postings come from that it is for.
    enum Quelle : std::int32_t { Fibukonto = 0, Lohnart = 1, MitUnterkonto = 2 };

    // The unit outlives its keys.
    TKostVerteilung(Kostverteilung& record, TBasisKostKreis& kreis)
        : m_record(Ref<Kostverteilung>::Hold(&record))
        , m_kreis(kreis) {}

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    // With its settings and receivers, signed where something was changed.
    Status SaveDBObj(TransKontext* = nullptr);
    Status DeleteDBObj() { return DeleteRecord(m_record.Get()); }

    Kostverteilung& GetRecord() const { return *m_record; }
    double GetKonto() const { return m_record->m_dKonto; }
    // The last of a range, or the only one.
    double GetBisKonto() const;
    double GetUnterKonto() const;
    Verteilkonten GetKonten() const;
    std::int32_t GetIKz() const { return m_record->m_nIntegrationsKz; }
    // Keys of a stage see what those of lower ones posted.
    std::uint32_t GetStufe() const { return m_record->m_ulStufe; }
    void SetStufe(std::uint32_t stufe);

    // --- how it spreads, see Regelwerk. The codes say "not set" with 0, 2 or 3 stand for amounts, and 3 for
    // values of either sign

    Verteilregel GetVerteilProps(const PtDate& datum) const;
    void SetVerteilProps(const PtDate& datum, const Verteilregel& regel);
    // By number.
    std::vector<Empfaenger> GetKstBezuege(const PtDate& datum) const { return Regeln().GetEmpfaenger(datum); }
    void SetKstBezuege(const std::vector<Empfaenger>& empfaenger, const PtDate& datum);
    // From some month on nobody would receive without this cost centre.
    bool BrauchtEmpfaenger(std::uint32_t kst) const;
    std::vector<PtDate> GetVerteilValidityDates() const { return Regeln().GetBeginne(); }
    void CreateNewValidityPerDate(const PtDate& ab, const PtDate* von = nullptr);
    // Failed where none begin then.
    Status DeleteValidityPerDate(const PtDate& ab);
    // As all of it is stored.
    Regelwerk<Kostverteilung, KostVerteilValidity> Regeln() const {
        return {*m_record, m_record->m_setVerteilValidity};
    }

    // "vor Stand 3/2005" where nothing is known.
    PtString GetCreateDate() const { return StempelText(m_record->m_dateCreateDate); }
    PtString GetChangeDate() const { return StempelText(m_record->m_dateChangeDate); }
    PtString GetChangeUser() const { return m_record->m_strChangeUser; }

private:
    friend class TKostVerteilungen;

    Ref<Kostverteilung> m_record;
    TBasisKostKreis& m_kreis;
    bool m_changed = false;
};

// The keys of a unit, those of one source at a time.
class ZERNA_API TKostVerteilungen : public TStammContent {
public:
    // More than one key stands for an account, so none is used.
    static constexpr std::int32_t Mehrdeutig = -3;
    // There would be two keys for an account.
    static constexpr std::int32_t Besetzt = -2;

    explicit TKostVerteilungen(TBasisKostKreis& kreis, std::int32_t quelle = TKostVerteilung::Fibukonto)
        : m_kreis(kreis)
        , m_quelle(quelle) {}

    // Which ones the list shows.
    void Filter(std::int32_t quelle) { m_quelle = quelle; }
    // By account and sub-account.
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Gezeigte().size()); }
    bool IsEmpty() const { return Alle().empty(); }

    // The key of exactly this account, else the one whose range holds it. Failed without.
    Status DefinitionGet(TKostVerteilung*& out, std::int32_t quelle, double konto, double unterkonto) const;
    // The one for a posting, which prefers that of its sub-account.
    Status ExternalGet(TKostVerteilung*& out, std::int32_t quelle, double konto, double unterkonto) const;

    // Failed for an account that has one, Mehrdeutig for several.
    Status CreateKostVerteilung(TKostVerteilung*& out, double konto, std::int32_t quelle,
                                std::uint32_t empfaengerzeile = 0, double unterkonto = 0);
    // The same, also for a range, with all that `fuelle` says of it before it is stored. None is made where
    // that answers a failure. Besetzt where one of the accounts has a key.
    Status CreateKostVerteilung(const Verteilkonten& konten,
                                const std::function<Status(TKostVerteilung&)>& fuelle);
    // The last account of a range, to be saved with the key, which must be locked.
    Status Expand(TKostVerteilung& verteilung, double bisKonto) const;
    Status DeleteFromDB(TKostVerteilung& verteilung) { return verteilung.DeleteDBObj(); }
    Status DeleteAll();
    // Those of another unit. The log tells of each whose accounts have a key here.
    Status CreateCopy(const TKostVerteilungen& quelle);
    // The same in place of the keys that this unit has for these accounts. One of its keys that is for other
    // accounts, too, stays.
    Status GleicheAb(const TKostVerteilungen& modell);
    // Those that need a cost centre as receiver.
    std::vector<Ref<TKostVerteilung>> GetAngewiesene(std::uint32_t kst) const;
    // Takes a cost centre that goes out of all receivers, also those of later months. Failed where a key
    // needs it: with a reference row, nobody would stand for all cost centres.
    Status RemoveKStFromKoeffs(std::uint32_t kst);

    // For accounts of the financial accounting and for wage types.
    void GetStatistik(std::int32_t& fibu, std::int32_t& lohn) const;
    std::vector<StammAenderung> GetDataChanges(const PtDate& seit, std::int32_t sortierung) const;

private:
    const std::vector<Ref<Kostverteilung>>& Alle() const;
    std::vector<Ref<Kostverteilung>> Gezeigte() const;
    Status Find(Ref<Kostverteilung>& out, std::int32_t quelle, double konto, double unterkonto) const;
    // Null for accounts that no key can be for.
    Ref<Kostverteilung> NewRecord(const Verteilkonten& konten) const;
    bool HatGleiche(const TKostVerteilung& andere) const;
    Status DeleteIf(const std::function<bool(Kostverteilung&)>& passt);

    TBasisKostKreis& m_kreis;
    std::int32_t m_quelle;
    mutable Stammsaetze<Kostverteilung> m_alle;
};

} // namespace zerna
