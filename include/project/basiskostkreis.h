// A cost-accounting unit: what the unit of a client and a model have in common. Nearly every business object
// is made on a unit and asks it for its database, its partition, its rows and its settings.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostkreis.h"
#include "project/export.h"

class TKostCategoriesMgmt;
class TKostStelle;
class TKostStellenVerwaltung;
class TKostZeile;
class TKostZeilenVerwaltung;

// Kinds of master data, which a unit has of its own or takes from its model.
enum Stammdaten : std::uint32_t {
    StammZeilen = 1,
    StammKostenstellen = 2,
    StammAuswertungen = 4,
    StammZeilenSchemata = 8,
    StammStellenSchemata = 16,
    StammSpaltenSchemata = 32,
    StammVerteilungen = 128,
    StammKategorien = 256,
};

class ZERNA_API TBasisKostKreis : public TObjectContainer {
public:
    explicit TBasisKostKreis(KostKreis* record);
    ~TBasisKostKreis() override;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    // Gives up what the unit keeps for its users. What is asked for afterwards is made anew.
    virtual Status Deinit();

    // Lent; null for a unit whose record is missing.
    KostKreis* GetRecord() const { return m_record.Get(); }
    bool IsModell() const { return m_record && m_record->m_ulIsModell != 0; }

    // The unit's own partition, 0 without record.
    std::uint32_t TopfId() const;
    // The database and the partition where master data of a kind lie: the unit's own or its model's.
    virtual PtBase* GetStammBase(std::uint32_t stammdaten) const = 0;
    virtual std::uint32_t GetStammTopfId(std::uint32_t stammdaten) const = 0;

    // 0 "KOST 1", 1 "KOST 2", -1 none of the project's.
    virtual std::int32_t GetKostKreisNr() = 0;

    // The row with a number of the row master. Asked more often than anything else in the system.
    Status GetZeile(TKostZeile*& out, std::int32_t nummer);
    // The cost centre with a number, also the total "GESAMT".
    Status GetStelle(TKostStelle*& out, std::int32_t nummer);
    // Lent, made when first asked for.
    TKostZeilenVerwaltung* GetZeilenVerwaltung();
    TKostStellenVerwaltung* GetStellenVerwaltung();
    TKostCategoriesMgmt* GetKostCategoriesMgmt();
    void ResetKostCategoriesMgmt();

    // Numbered texts of the unit.
    Status GetKostKreisProperty(std::uint32_t id, PtString& out) const;
    Status SetKostKreisProperty(std::uint32_t id, const PtString& text);

protected:
    Ref<KostKreis> m_record;

private:
    Ref<TKostZeilenVerwaltung> m_zeilen;
    Ref<TKostStellenVerwaltung> m_stellen;
    Ref<TKostCategoriesMgmt> m_kategorien;
};
