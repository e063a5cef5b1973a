// A row of a unit as all of the system handles it, whatever its kind: a view of the stored record. Lock it
// before you set anything, as the first lock takes back what was set without; SaveDBObj writes it.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/kostzeile.h"
#include "project/export.h"

#include <vector>

inline namespace zerna {

class TBasisKostKreis;
struct Nennung;

class ZERNA_API TKostZeile : public TObject {
public:
    // The kinds of rows of the row master.
    enum Type : std::int32_t { Kostenart = 0, Ergebnis = 1, Umlage = 2, Statistik = 3, Text = 4 };
    // In the flags of a row that was saved at least once.
    static constexpr std::uint32_t Gespeichert = 0x80000000;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    // Gives up what was not saved.
    Status UnLockObject() override {
        const Status unlocked = UnLockOnce(m_record.Get());
        if (!IsLocked(m_record.Get())) m_changed = false;
        return unlocked;
    }
    // Failed for rows of a kind that can't.
    virtual Status SaveDBObj(TransKontext* = nullptr) { return Status::Failed; }
    virtual Status DeleteDBObj(TransKontext* = nullptr) { return Status::Failed; }

    KostZeile* GetRecord() const { return m_record.Get(); }
    virtual bool IsNew() const { return !Has(Gespeichert); }
    void SetUnchanged() { m_changed = false; }
    // The accounts that feed the row have changed.
    bool GetKtoBereichChanged() const { return m_kontenChanged; }

    virtual std::uint32_t GetNummer() const { return Read(&KostZeile::m_ulNummer); }
    std::uint32_t GetNummerOrig() const { return m_record->m_ulNummer; }
    virtual std::int32_t GetType() const { return static_cast<std::int32_t>(Read(&KostZeile::m_ulType)); }
    virtual bool IsKostenart() const { return Is(Kostenart); }
    virtual bool IsErgebniszeile() const { return Is(Ergebnis); }
    virtual bool IsUmlagezeile() const { return Is(Umlage); }
    virtual bool IsStatistik() const { return Is(Statistik); }
    virtual bool IsText() const { return Is(Text); }
    // The values are shown with the opposite sign.
    virtual bool GetVorzUmkehr() const { return false; }
    // When its values are worse than those that they are compared with: -1 below them, 1 above, 0 never.
    virtual std::int32_t GetWarnState() const { return 0; }

    // Language -1 is the main one, to which the others fall back.
    virtual PtString GetBezeichnung(std::int32_t sprache) const;
    virtual void SetBezeichnung(const PtString& name, std::int32_t = 0) {
        Change(&KostZeile::m_strBezeichnung, name);
    }
    // Without falling back.
    void GetKurzBez(PtString& out, std::int32_t sprache) const;
    void SetKurzBez(const PtString& name) { Change(&KostZeile::m_strKurzBez, name); }
    PtString GetFremdspracheBez(std::uint32_t sprache) const;
    PtString GetFremdspracheKurzBez(std::uint32_t sprache) const;
    void SetFremdspracheBez(std::uint32_t sprache, const PtString& name);
    void SetFremdspracheKurzBez(std::uint32_t sprache, const PtString& name);

    // The row that its values are compared with, 0 none.
    virtual std::uint32_t GetVerglZeileNr() const { return Read(&KostZeile::m_ulVerglZeile); }
    virtual void SetVerglZeile(std::uint32_t nummer) { Change(&KostZeile::m_ulVerglZeile, nummer); }

    // The rows and cost centres that its formula or its settings name by themselves.
    virtual std::vector<Nennung> GetNennungen() const;

    // Of the cash management. These are no changes that SaveDBObj would sign.
    PtString GetZahlschluessel() const { return Read(&KostZeile::m_strZahlschluessel); }
    Status SetZahlschluessel(const PtString& schluessel);
    std::uint32_t GetBankId() const { return Read(&KostZeile::m_ulBankId); }
    Status SetBankId(std::uint32_t bank);

    // The text forms answer "vor Stand 3/2005" where nothing is known.
    void GetCreateDate(PtDate& datum) const;
    void GetCreateDate(PtString& text) const;
    void GetChangeDate(PtDate& datum) const;
    void GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const;
    void GetChangeUser(PtString& out) const { out = Read(&KostZeile::m_strChangeUser); }

protected:
    explicit TKostZeile(KostZeile* record)
        : m_record(Ref<KostZeile>::Hold(record)) {}

    // R is the class of the row's record, or a base of it.
    template<class M, class R> M Read(M R::*field) const {
        return m_record ? static_cast<const R*>(m_record.Get())->*field : M();
    }
    template<class M, class R, class V> void Change(M R::*field, const V& value) {
        if (!m_record || static_cast<R*>(m_record.Get())->*field == value) return;
        static_cast<R*>(m_record.Get())->*field = value;
        m_changed = true;
    }
    bool Has(std::uint32_t flag) const { return Read(&KostZeile::m_ulFlags) & flag; }
    void SetFlag(std::uint32_t flag, bool an) { SetFlags(flag, an ? flag : 0); }
    void SetFlags(std::uint32_t mask, std::uint32_t value) {
        Change(&KostZeile::m_ulFlags, (Read(&KostZeile::m_ulFlags) & ~mask) | value);
    }
    // A numbered text of the record. An empty one removes it.
    PtString Property(std::uint32_t id) const {
        return m_record ? m_record->m_mapPropDataExt.Text(id) : PtString();
    }
    void SetProperty(std::uint32_t id, const PtString& text);
    // Writes the locked record, signed when it was changed.
    Status Save();
    // ... from which it is no new row any more.
    Status SaveAlsGespeichert();

    Ref<KostZeile> m_record;
    bool m_changed = false; // since it was saved last
    bool m_kontenChanged = false;

private:
    bool Is(Type type) const { return m_record && GetType() == type; }
};

} // namespace zerna
