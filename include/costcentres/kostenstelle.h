// A cost centre, cost unit or area of cost centres of a unit: a view of the stored record. Setters change the
// record in memory; SaveDBObj writes it.
//
// An area stands for others: for the members it names, or, when it is automatic, for the plain cost centres
// that fit its description. Areas may hold areas. However they are nested, everybody is met once.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/kostenstelle.h"
#include "project/export.h"
#include "project/stammort.h"
#include "utilbox/ptrlist.h"

#include <optional>
#include <set>
#include <vector>

inline namespace zerna {

class TBasisKostKreis;
class TKostStelle;

// One cost centre of an expanded area or of a list, by number.
class ZERNA_API TKostStellenItem : public TSortableItem {
public:
    TKostStellenItem() = default;
    explicit TKostStellenItem(const TKostStelle& stelle);

    int Compare(const TSortableItem* other, std::int32_t key) const override;

    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;
    PtString m_strKurzBez;
    bool m_bBereich = false;
    bool m_bAbgerechnet = false;
    PtDate m_dateAbgerechnet{0};
    std::int32_t m_nTraegerFkt = 0;
    PtString m_strVerantwortlicher;
    std::uint32_t m_ulLeitKst = 0;
    bool m_bVortrag = false;
    bool m_bIntervall = false;
    std::uint32_t m_ulKostCategory[10] = {};
};

// With room for the amounts of plan entry.
class ZERNA_API TKostStellenItemExt : public TKostStellenItem {
public:
    using TKostStellenItem::TKostStellenItem;
    explicit TKostStellenItemExt(const TKostStellenItem& item)
        : TKostStellenItem(item) {}

    double m_dBetrag = 0;
    bool m_bKennzeichen = false;
    double m_dWerte[12] = {};
};

// Which members of an area count by their settlement, as the modes of reports and lists say it.
enum class Abrechnung : std::int32_t {
    Keine = -1,
    Alle = 0,
    NichtAbgerechnet = 1,
    Abgerechnet = 2,
    NichtAbgerechnetPer = 3, // ... the end of the period asked for
    AbgerechnetPer = 4,      // ... its begin
};
ZERNA_API bool MatchAbgerechnetFilter(Abrechnung modus, const PtDate& von, const PtDate& bis,
                                      bool abgerechnet, const PtDate& abgerechnetAm);

// The user whose cost centres the current one may see: he himself, perhaps nobody (an empty name); none for
// who may see all.
ZERNA_API std::optional<PtString> Sichtbeschraenkung(const PtBase& base);
// Whether the current user may see a cost centre. `PruefeSicht` tells him where he may not.
ZERNA_API bool DarfSehen(const PtBase& base, const TKostStelle& stelle);
ZERNA_API Status PruefeSicht(const PtBase& base, const TKostStelle& stelle);
// The same of all cost centres, for what shows them together: "Eine Scorecard zeigt".
ZERNA_API Status PruefeGesamtsicht(const PtBase& base, const PtString& wasZeigt);

// Names of persons are the same whatever blanks and letter case they are written with.
ZERNA_API bool IsSameNameNoBlanks(const PtString& a, const PtString& b);

class ZERNA_API TKostStelle : public TObject {
public:
    struct Intervall {
        std::uint32_t von = 0;
        std::uint32_t bis = 0;

        bool operator==(const Intervall&) const = default;
    };
    static constexpr std::int32_t Kategorien = 10;
    // What an automatic area selects by: for each category the numbers of values, and whether the responsible
    // person must be the area's.
    struct Mehrfachauswahl {
        PtString kategorien[Kategorien];
        bool verantwortlicher = false;

        bool operator==(const Mehrfachauswahl&) const = default;
    };

    explicit TKostStelle(Kostenstelle* record)
        : m_record(Ref<Kostenstelle>::Hold(record)) {}

    Status LockObject() override;
    Status UnLockObject() override;
    virtual Status SaveDBObj(TransKontext* = nullptr);
    // What saving does before it stores the record; for who stores a new one himself.
    Status Vervollstaendige();
    virtual Status DeleteDBObj(TransKontext* = nullptr);
    Status Refresh() { return m_record ? m_record->Refresh() : Status(Status::Failed); }
    Kostenstelle* GetKostenstelle() const { return m_record.Get(); }
    bool IsNew() const { return !(Get().m_ulFlags & Gespeichert); }
    bool IsModified() const { return m_modified; }

    virtual std::uint32_t GetNummer() const { return Get().m_ulNummer; }
    // Language -1 is the main one, to which the others fall back.
    virtual PtString GetBezeichnung(std::int32_t sprache) const;
    void SetBezeichnung(const PtString& name, std::int32_t = 0) {
        Change(&Kostenstelle::m_strBezeichnung, name);
    }
    // Without falling back.
    void GetKurzBez(PtString& out, std::int32_t sprache) const;
    void SetKurzBez(const PtString& name) { Change(&Kostenstelle::m_strKurzBez, name); }
    PtString GetFremdspracheBez(std::uint32_t sprache) const {
        return Get().m_mapPropFremdspracheBez.Text(sprache);
    }
    PtString GetFremdspracheKurzBez(std::uint32_t sprache) const {
        return Get().m_mapPropFremdspracheKurzBez.Text(sprache);
    }
    void SetFremdspracheBez(std::uint32_t sprache, const PtString& name);
    void SetFremdspracheKurzBez(std::uint32_t sprache, const PtString& name);
    PtString GetVerantwortlicher() const { return Get().m_strVerantwortlicher; }
    void SetVerantwortlicher(const PtString& person, std::int32_t = 0) {
        Change(&Kostenstelle::m_strVerantwortlicher, person);
    }
    std::uint32_t GetLeitKst() const { return Get().m_ulLeitKst; }
    void SetLeitKst(std::uint32_t nummer) { Change(&Kostenstelle::m_ulLeitKst, nummer); }
    // The length counts the zero byte that ends a stored comment.
    std::int32_t GetKommentar(PtString& out) const;
    Status SetKommentar(const PtString& text);

    // The manual allocation row whose source this is; stored at once.
    std::uint32_t GetUmlageZeile() const { return Get().m_ulUmlageZeile; }
    Status SetUmlageZeile(std::uint32_t zeile, TransKontext* = nullptr);

    // Whether values are carried into the next year.
    bool IsVortrag() const { return Get().m_ulFlags & Vortrag; }
    void SetVortrag(bool an) { SetFlag(Vortrag, an); }
    PtDate GetStartDate() const { return Get().m_dateStart.m_sJahr < 0 ? PtDate(0) : Get().m_dateStart; }
    void SetStartDate(const PtDate& datum) { Change(&Kostenstelle::m_dateStart, datum); }

    // Settled from a month on.
    bool IsAbgerechnet() const { return Get().m_ulFlags & Abgerechnet; }
    bool GetAbgerechnet(PtDate& datum) const;
    void SetAbgerechnet(bool abgerechnet, const PtDate& datum);
    bool IsAbgerechnetPer(const PtDate& datum) const;
    // 0 in the month, 1 up to it, 2 after it.
    bool IsAbgerechnetAuswMon(const PtDate& monat, std::int32_t modus) const;

    std::uint32_t GetKostCategory(std::int32_t kategorie) const;
    // Whether something changed.
    std::int32_t SetKostCategory(std::int32_t kategorie, std::uint32_t wert);
    // Exactly five, for the first categories.
    std::int32_t SetKostCategories(const std::vector<std::uint32_t>& werte);
    // One of the categories "0;3" has a value.
    bool IsKostCategoryAvailable(const PtString& kategorien) const;

    // The value kind of the cost centre's own forecasts, 0 to 3.
    std::int32_t GetDefaultPrognose(std::int32_t index) const;
    void SetDefaultPrognose(const PtString& wertart, std::int32_t index);
    void SetDefaultPrognose(std::int32_t wertart, std::int32_t index);

    // The text forms answer "vor Stand 3/2005" where nothing is known.
    void GetChangeDate(PtDate& datum, bool& nurAngelegt) const;
    void GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const;
    void GetChangeUser(PtString& out) const { out = Get().m_strChangeUser; }
    void GetCreateDate(PtDate& datum) const { datum = Get().m_dateCreateDate; }
    void GetCreateDate(PtString& text) const;

    // Its line in a backup of the cost centres, with 21 fields for ";".
    PtString GetExportLine(TBasisKostKreis& kreis) const;

    // --- who may see it

    // Works with cost accounting, but sees only the cost centres that name him. The user is a text up to its
    // first tab.
    static bool IsEingeschraenkt(const PtBase& base, const PtString& user);
    static bool HasUserRight(const Kostenstelle* record, const PtString& user);
    bool HasUserRight(const PtString& user) const { return HasUserRight(m_record.Get(), user); }
    bool ExistUserRight() const { return !Get().m_setAllowedUser.empty(); }
    Status GetAllowedUsers(std::set<PtString>& users) const;
    // Stored at once.
    Status SetAllowedUsers(const std::set<PtString>& users, TransKontext* = nullptr);
    // Sorts such users into those who see the cost centre and the others. Who may see all cost centres anyway
    // is in neither list.
    Status FillUserLists(const std::vector<PtString>& users, std::set<PtString>& andere,
                         std::set<PtString>& berechtigte) const;

    // --- areas

    virtual bool IsBereich() const { return Get().m_ulType != 0; }
    std::int32_t GetType() const { return static_cast<std::int32_t>(Get().m_ulType); }
    void SetBereich(bool bereich) { Change(&Kostenstelle::m_ulType, bereich ? 1u : 0u); }
    // Of an automatic area whom it selects by settlement: 1 all, 2 not settled, 3 settled, 6 and 7 the same
    // by date; 0 for an area that names its members.
    std::int32_t GetTraegerFkt() const;
    void SetTraegerFkt(std::int32_t funktion);
    bool IsAutomatisch() const { return GetTraegerFkt() != 0; }
    // The cost centres below it depend on the months that a report is about.
    bool WaehltPerDatum(TBasisKostKreis& kreis) const;
    // How it selects further: 0 its intervals, 2 the same responsible person, 3 the multiple selection.
    std::int32_t GetBereichAutoFilterIndex() const {
        return m_record ? m_record->BereichAutoFilterIndex : -1;
    }
    void SetBereichAutoFilterIndex(std::int32_t index);
    Status GetAutoRangeMultipleSelection(Mehrfachauswahl& out) const;
    void SetAutoRangeMultipleSelection(const Mehrfachauswahl& auswahl);
    // What an older program stored of it. Stored at once, if it is not converted yet.
    Status KonvertiereAuswahl();

    // An area with number intervals, in ascending order.
    bool GetIntervall() const { return IsBereich() && (Get().m_ulFlags & MitIntervallen); }
    void SetIntervall(bool an);
    std::vector<Intervall> GetIntervallList() const;
    void SetIntervalle(std::vector<Intervall> intervalle);
    // Each saves the cost centre at once.
    Status AddIntervall(const Intervall& intervall);
    Status SetIntervall(std::int32_t index, const Intervall& intervall);
    std::int32_t RemoveIntervall(std::int32_t index);
    bool GetIntervallForKSt(std::uint32_t nummer, Intervall& out) const;
    // The first interval that overlaps, or has exactly these bounds; -1 without one.
    std::int32_t CheckIntervallForOverlap(std::uint32_t von, std::uint32_t bis, std::int32_t ausser) const;
    std::int32_t GetIntervallSortedIndex(std::uint32_t von, std::uint32_t bis) const;

    // The direct members. Of an automatic area those that fit its description in the period.
    virtual std::vector<Ref<TKostStelle>> GetKStChilds(TBasisKostKreis& kreis, const PtDate& von = PtDate(0),
                                                       const PtDate& bis = PtDate(0)) const;
    // The plain cost centres below it, in the order of its lists.
    std::vector<Ref<TKostStelle>> GetUnterKSt(TBasisKostKreis& kreis, const PtDate& von = PtDate(0),
                                              const PtDate& bis = PtDate(0)) const;
    // The same as numbers, which the value engine adds up. Kept until a cost centre changes.
    const std::vector<std::uint32_t>& GetUnterKStListNr(TBasisKostKreis& kreis, const PtDate& von = PtDate(0),
                                                        const PtDate& bis = PtDate(0)) const;
    // The same by number, as items that belong to the caller.
    Status GetFullKstList(TPtrList& out, TBasisKostKreis& kreis) const;
    Status GetFullKStListExtSorted(TPtrSortList& out, TBasisKostKreis& kreis, const PtDate& von,
                                   const PtDate& bis) const;
    // Only the settled ones, or the others. An area that names its members answers nobody for the settled
    // ones, and otherwise all that nested automatic areas select.
    Status GetFullKStListExt(TPtrList& out, TBasisKostKreis& kreis, bool abgerechnet) const;
    // The areas nested in one that names its members.
    std::vector<std::uint32_t> GetSubBereiche() const;
    bool IsKStInSubRange(TBasisKostKreis& kreis, std::uint32_t nummer) const;

protected:
    // The record, or an empty one.
    const Kostenstelle& Get() const;

private:
    // Of the record's flags.
    static constexpr std::uint32_t Abgerechnet = 0x2;
    static constexpr std::uint32_t Vortrag = 0x4;
    static constexpr std::uint32_t TraegerFkt = 0x70;
    static constexpr std::uint32_t MitIntervallen = 0x100;
    static constexpr std::uint32_t AuswahlKonvertiert = 0x200; // or never stored by an older program
    static constexpr std::uint32_t Gespeichert = 0x80000000;

    template<class M, class V> void Change(M Kostenstelle::*field, const V& value) {
        if (!m_record || m_record.Get()->*field == value) return;
        m_record.Get()->*field = value;
        m_modified = true;
    }
    void SetFlag(std::uint32_t flag, bool an) { SetFlags(flag, an ? flag : 0); }
    void SetFlags(std::uint32_t mask, std::uint32_t value) {
        Change(&Kostenstelle::m_ulFlags, (Get().m_ulFlags & ~mask) | value);
    }
    Status StoreAuswahl();

    Ref<Kostenstelle> m_record;
    std::optional<Mehrfachauswahl> m_auswahl; // set but not saved
    bool m_modified = false;

    // What GetUnterKStListNr found, and what it depends on.
    struct Nummern {
        Stammstand stand;
        PtDate von{0}, bis{0};
        std::vector<std::uint32_t> nummern;
    };

protected:
    mutable std::optional<Nummern> m_nummern;
};

// An area without stored record: the total of a unit, or a list that somebody fills.
class ZERNA_API TKostStelleExt : public TKostStelle {
public:
    static constexpr std::uint32_t Gesamt = 1'000'000'000;

    TKostStelleExt(std::uint32_t nummer, const PtString& name)
        : TKostStelle(nullptr)
        , m_nummer(nummer)
        , m_name(name) {}

    std::uint32_t GetNummer() const override { return m_nummer; }
    PtString GetBezeichnung(std::int32_t) const override { return m_name; }
    bool IsBereich() const override { return true; }

    Status AddUnterKSt(TKostStelle* stelle);
    void ClearUnterKStList();
    // Where nobody was added, the total stands for all plain cost centres of the unit.
    std::vector<Ref<TKostStelle>> GetKStChilds(TBasisKostKreis& kreis, const PtDate& von,
                                               const PtDate& bis) const override;

private:
    std::uint32_t m_nummer;
    PtString m_name;
    std::vector<Ref<TKostStelle>> m_mitglieder;
};

} // namespace zerna
