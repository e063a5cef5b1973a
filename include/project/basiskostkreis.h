// A cost-accounting unit: what the unit of a client and a model have in common. Nearly every business object
// is made on a unit and asks it for its database, its partition, its rows and its settings.
#pragma once

#include "project/kreiseinstellungen.h"
#include "project/stammort.h"
#include "project/stufensperre.h"
#include "utilbox/ptrlist.h"

inline namespace zerna {

struct StammAenderung;
class TAbstractBWA;
class TChartDataContent;
class TKostCategoriesMgmt;
class TKostSKR51Kfz;
class TKostStelle;
class TKostStellenVerwaltung;
class TKostZeile;
class TKostZeilenVerwaltung;
struct Kostenart;
template<class T> class PtOnDemandSet;

// Behind which month the forecast begins.
struct Prognosemodus {
    enum : std::int32_t {
        Buchungsmonat = 0,
        Vormonat = 1, // the one before it
        Datum = 2,    // that the user chose
    };
};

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
    AlleStammdaten = 447,
};

class ZERNA_API TBasisKostKreis : public TKreisEinstellungen {
public:
    explicit TBasisKostKreis(KostKreis* record);
    ~TBasisKostKreis() override;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    // Locks the unit as a whole: 0 not, 1 reading, which others may too, 2 writing.
    Status LockKostKreis(std::int32_t stufe);
    // Failed without lock.
    Status SaveDBObj();
    // Gives up what the unit keeps for its users. What is asked for afterwards is made anew.
    virtual Status Deinit();

    bool IsModell() const { return Read(&KostKreis::m_ulIsModell) != 0; }
    // 0 "KOST 1", 1 "KOST 2", -1 none of the project's.
    virtual std::int32_t GetKostKreisNr() = 0;
    virtual bool IsKommune() const { return false; }
    virtual Status SetKommune(bool an) = 0;
    // A detail plan feeds the row. Models have none.
    virtual bool HasDetailplanung(const TKostZeile&) { return false; }
    // Whether the liquidity preview works on this unit.
    virtual bool IsLiquidVorschau() { return true; }

    // Another one when a setting or a numbered text of the unit may have changed, at any place.
    Stammstand GetEinstellungsstand() const;

    // The client's database, for which rights are asked; null without client. A model's is the firm's.
    virtual PtBase* GetMandantBase() const = 0;
    // The unit's own partition, 0 without record.
    std::uint32_t TopfId() const;
    // The database and the partition where master data of a kind lie: the unit's own or its model's.
    virtual PtBase* GetStammBase(std::uint32_t stammdaten) const = 0;
    virtual std::uint32_t GetStammTopfId(std::uint32_t stammdaten) const = 0;
    Stammort GetStammort(std::uint32_t stammdaten) const {
        return {GetStammBase(stammdaten), GetStammTopfId(stammdaten)};
    }
    // The unit or model that they belong to. Null where it is missing.
    KostKreis* GetStammRecord(std::uint32_t stammdaten) const {
        return IsGlobalStamm(stammdaten) ? FindModell() : m_record.Get();
    }
    bool IsGlobalStamm(std::uint32_t stammdaten) const {
        return Read(&KostKreis::m_ulGlobalStamm) & stammdaten;
    }
    // In memory, and at once for all that the unit shows and computes.
    void SetGlobalStamm(std::uint32_t stammdaten);
    void SetLocalStamm(std::uint32_t stammdaten);

    // --- the model that the unit is, or is based on. Setters change the record in memory, and answer Failed
    // where nothing changes

    // 0 and empty without.
    std::uint32_t GetModellNr() const;
    PtString GetModellBez() const;
    Status SetModell(const KostKreis& modell) { return Change(&KostKreis::m_ulModell, modell.m_ulIsModell); }
    // "Basis:BWA" for rows from an evaluation scheme, "Basis:Kost" for those from a model.
    Status SetModell(const PtString& basis) { return Change(&KostKreis::m_strBasisModell, basis); }
    // Of the model or scheme that the unit was last in line with.
    Status SetModellVersion(std::uint32_t version) { return Change(&KostKreis::m_ulModellVersion, version); }
    // Both of them.
    Status GetBasisModell(bool& schema, std::uint32_t& version) const;
    Status SetBasisModell(bool schema, std::uint32_t version);

    // Which master data a copy takes.
    enum Kopierteile : std::uint32_t {
        KopiereStellen = 1, // with their categories
        KopiereZeilen = 2,  // with their accounts
        KopiereVerteilungen = 4,
        KopiereAuswertungen = 8,
        KopiereAlles = 15,
    };

    // These do all of it or nothing, and the log tells why. The unit has to be locked, and saved afterwards.
    // What it shares with its model is left alone.

    // The settings, and master data of which the unit has none yet.
    Status CopyData(TBasisKostKreis& modell, std::uint32_t teile);
    // Rows with accounts and reports from an evaluation scheme.
    Status CopyData(TAbstractBWA& schema);
    // Tells what differs, and corrects what `flags` name (models::Abgleich) unless `nurPruefen`.
    Status UpdateData(TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen);
    Status UpdateData(TAbstractBWA& schema, std::uint32_t flags, bool nurPruefen);

    // The mode (Prognosemodus), -1 without date.
    virtual std::int32_t GetPrognoseDatum(PtDate& out);
    virtual Status SetPrognoseDatum(std::int32_t modus, PtDate datum);

    // The plan alternative that the project works with, 0 the plan itself.
    virtual std::int32_t GetSimulation() { return 0; }
    virtual std::int32_t GetSimulation(PtString& name);
    virtual void SetSimulation(std::int32_t id);

    // Language -1 is the main one, to which the others fall back.
    PtString GetBez(std::int32_t sprache = -1) const;
    PtString GetFremdspracheBez(std::uint32_t sprache) const;
    void SetFremdspracheBez(std::uint32_t sprache, const PtString& name);
    Status SetName(const PtString& name) { return Change(&KostKreis::m_strBezeichnung, name); }
    // The name in the deviation analysis, stored at once.
    void GetBezeichnungAW(PtString& out) const { out = Read(&KostKreis::m_strBezeichnungAW); }
    Status SetBezeichnungAW(const PtString& name) { return Save(&KostKreis::m_strBezeichnungAW, name); }
    // Of the rows that the liquidity preview adds to those of the unit. Failed for other numbers.
    static Status GetSpezialZeileBezeichnung(PtString& out, std::uint32_t nummer);

    // The row with a number of the row master. Asked more often than anything else in the system.
    Status GetZeile(TKostZeile*& out, std::int32_t nummer);
    // The cost centre with a number, also the total "GESAMT".
    Status GetStelle(TKostStelle*& out, std::int32_t nummer);
    // The area that stands for the whole unit, or its only cost centre where that has the number 1.
    Status GetGesamtKSt(std::uint32_t& nummer);

    // A posted voucher is there, in any fiscal year. Models have none.
    virtual bool HasBuchung(const TKostStelle&) { return false; }
    virtual bool HasBuchung(const TKostZeile&) { return false; }

    // --- deleting, for users who may see all cost centres. Each is one unit of work: all of it or nothing,
    // and the log tells why

    // Others rest on it (formulas, allocations, settings) or have it open; there are postings, detail plans.
    static constexpr std::int32_t InGebrauch = -2;
    // There are values in months that are closed.
    static constexpr std::int32_t GeschlosseneWerte = -3;

    // With values, comments and all else that belongs to it, its place in areas and among receivers. What a
    // model owns is deleted there, and not while a unit shares it.
    Status DeleteStelle(TKostStelle* stelle);
    // The caller may hold the row locked.
    Status DeleteZeile(TKostZeile* zeile, std::int32_t schonGesperrt = 0);
    // For these two, inside their unit of work.
    virtual Status DelKlaWerteForAllWJ(TKostZeile*) { return Status::Done; }
    virtual Status DelKstWerteForAllWJ(TKostStelle*, TransKontext* = nullptr) { return Status::Done; }
    virtual Status DelDetailPlanungenPerKSt(TKostStelle*, TransKontext* = nullptr) { return Status::Done; }
    // The unit itself, with all that is stored of it and of its fiscal years.
    virtual Status DeleteDBObj(std::int32_t = 0);

    // In older databases cost types name a statistics row in place of a planning key. Those that belong to
    // the unit get a key that follows the row, all of them or none; in a model, which has no keys, none at
    // all. A code that a key has stays, unless it is `ausDatei`: files name rows only.
    virtual Status KonvertierePlanschluessel(const PtOnDemandSet<Kostenart>& arten,
                                             bool ausDatei = false) = 0;

    // --- checks

    // Which master data there are, of those that `was` asks for: 1 rows of some kinds (1 <<
    // TKostZeile::Type), 2 cost centres of a kind (TKostStellen::Auswahl), 4 report definitions, 8 row
    // schemes, 16 cost-centre schemes, 32 column schemes, 64 account ranges, 128 distribution keys.
    std::int32_t IsMasterDataPresent(std::int32_t was, std::int32_t zeilen, std::int32_t stellen);
    // Values of the row are planned in a year of which some months are closed.
    virtual bool LiegenGesperrteDatenVor(std::uint32_t) { return false; }
    // Account ranges make use of the fine control. Tells of each one unless `leise`.
    virtual bool CheckForKontozuordnungFeinsteuerung(bool leise);
    // Whoever changes an area says so: rights on it may have to be given to other cost centres.
    virtual Status SetBereicheChanged() { return Status::Done; }

    // No key figure leads back to itself, nor to a cost type that is planned as a percentage of it. With
    // `melden` the user is told of the first that does, and sent to the rows.
    bool CheckAllErgZeilen(bool melden);
    // The texts are "vor Stand 3/2005" where nothing is known.
    void GetCreateDate(PtString& text) const;
    void GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const;
    void GetChangeUser(PtString& user) const { user = m_record ? m_record->m_strChangeUser : PtString(); }
    // The unit's line in the report on changes since a date.
    void GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit) const;

    // Lent, made when first asked for.
    TKostZeilenVerwaltung* GetZeilenVerwaltung();
    TKostStellenVerwaltung* GetStellenVerwaltung();
    TKostCategoriesMgmt* GetKostCategoriesMgmt();
    void ResetKostCategoriesMgmt();
    // What the numbers of a car dealer's cost centres say. Failed for a model, which has no brands.
    virtual Status Get_SKR51Kfz(TKostSKR51Kfz*&) { return Status::Failed; }
    // See TKostSKR51Kfz::GetKStBezeichnung.
    Status Get_SKR51Kfz_KStBezeichnung(std::uint32_t nummer, PtString& name);
    TChartDataContent* GetChartDataContent();
    std::vector<PtString> GetAllUsersList() const;

protected:
    // The record of the unit's model, null without.
    virtual KostKreis* FindModell() const = 0;

private:
    void SetStamm(std::uint32_t globale);

    StufenSperre m_sperre{LockMode::UnitWrite};
    Ref<TKostZeilenVerwaltung> m_zeilen;
    Ref<TKostStellenVerwaltung> m_stellen;
    Ref<TKostCategoriesMgmt> m_kategorien;
    Ref<TChartDataContent> m_charts;
};

ZERNA_API bool IsInNumberList(std::uint32_t nummer, const TPtrList* liste);

} // namespace zerna
