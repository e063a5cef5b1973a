// The categories by which a unit classifies its cost centres: ten types that the user names, each with a list
// of values. A cost centre has one value of each type.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostenstelle.h"
#include "project/export.h"
#include "project/stammort.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

inline namespace zerna {

class QZXMLItem;
class TBasisKostKreis;

class ZERNA_API TKostCategory : public TObject {
public:
    explicit TKostCategory(KostCategory* record = nullptr)
        : m_record(Ref<KostCategory>::Hold(record)) {}

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    Status SaveDBObj(TransKontext* = nullptr);
    Status DeleteDBObj(TransKontext* = nullptr);
    KostCategory* GetRecord() const { return m_record.Get(); }

    std::uint32_t GetNummer() const { return m_record ? m_record->m_ulNummer : 0; }
    std::int32_t GetPosition() const { return m_record ? m_record->m_nPosition : -1; }
    std::uint32_t GetType() const { return m_record ? m_record->m_ulType : 0; }
    PtString GetBezeichnung() const { return m_record ? m_record->m_strBezeichnung : PtString(); }
    Status SetNummer(std::uint32_t nummer) { return Set(&KostCategory::m_ulNummer, nummer); }
    Status SetPosition(std::int32_t position) { return Set(&KostCategory::m_nPosition, position); }
    Status SetType(std::uint32_t type) { return Set(&KostCategory::m_ulType, type); }
    Status SetBezeichnung(const PtString& name) { return Set(&KostCategory::m_strBezeichnung, name); }
    Status CopyData(const TKostCategory* other);

private:
    template<class M> Status Set(M KostCategory::*field, const M& value) {
        if (!m_record) return Status::Failed;
        m_record.Get()->*field = value;
        return Status::Done;
    }

    Ref<KostCategory> m_record;
};

// The values of one type, in the order in which they are shown. The list follows every change.
class ZERNA_API TKostCategories : public TContent {
public:
    // The unit outlives its categories.
    TKostCategories(TBasisKostKreis& kreis, std::uint32_t type)
        : m_kreis(kreis)
        , m_type(type) {}

    // Reads the values again.
    Status Filter() const;
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return std::ssize(Werte()); }
    const std::vector<Ref<TKostCategory>>& Werte() const;
    // Lends.
    TKostCategory* Find(std::uint32_t nummer) const;
    // The value with a name, whatever blanks stand around it.
    TKostCategory* FindName(const PtString& name) const;

    // A selection of values is stored as numbers ("3;7") and shown as names ("Nord; Süd").
    PtString NamenOf(const PtString& nummern) const;
    // Names may hold a ";" themselves, so the longest known one counts. With `anlegen` a missing value is
    // made, else it is left out.
    Status NummernOf(const PtString& namen, PtString& nummern, bool anlegen);

    // A new value with the next free number, at the end.
    Status AddNew(TKostCategory*& out, const PtString& name = {});
    // The one with this name, also if another workstation has just made it, or a new one.
    Status FindOrAdd(TKostCategory*& out, const PtString& name);
    // Those whose number is not taken yet, all or none. Failed where all are taken.
    Status AddKostCategories(const std::vector<std::pair<std::int32_t, PtString>>& werte);
    Status DeleteKostCategories(TransKontext* = nullptr);
    // Moves a value up (-1) or down (1).
    Status SyncSequence(std::int32_t index, std::int16_t delta);

private:
    Stammstand Jetzt() const;
    Status Create(std::uint32_t nummer, std::int32_t position, const PtString& name);
    std::int32_t NextPosition() const;
    // The highest number that a value or a cost centre has.
    std::uint32_t HighestNumber() const;

    TBasisKostKreis& m_kreis;
    std::uint32_t m_type;
    mutable std::vector<Ref<TKostCategory>> m_werte;
    mutable std::optional<Stammstand> m_stand; // when they were read
};

class ZERNA_API TKostCategoriesMgmt : public TObjectContainer {
public:
    static constexpr std::int32_t Types = 10;

    // The unit owns it.
    explicit TKostCategoriesMgmt(TBasisKostKreis& kreis);

    // Titles and visibility follow those of other workstations, but what is set here stays until it is
    // written, or read again.
    void Initialize();
    Status WriteXmlSettings();

    // Lent; a type outside 0 to 9 has none.
    TKostCategories* GetKostCategories(std::int32_t type) const;
    // A visible type has values.
    bool IsRelevant() const;

    bool IsVisible(std::int32_t type) const { return IsType(type) && Einstellungen()[type].visible; }
    void SetVisible(std::int32_t type, bool visible) { Einstellungen()[type].visible = visible; }
    PtString GetTitle(std::int32_t type) const {
        return IsType(type) ? Einstellungen()[type].title : PtString();
    }
    // An empty one stands for the title that the type had at first.
    void SetTitle(std::int32_t type, const PtString& title);

    // Visible types are also counted by themselves, from 0.
    std::int32_t GetVisibleCount() const { return GetVisibleIndex(Types - 1) + 1; }
    std::int32_t GetVisibleIndex(std::int32_t type) const;
    std::int32_t GetTypePerVisibleIndex(std::int32_t index) const;
    bool IsVisiblePerVisibleIndex(std::int32_t index) const { return GetTypePerVisibleIndex(index) >= 0; }
    PtString GetTitlePerVisibleIndex(std::int32_t index) const {
        return GetTitle(GetTypePerVisibleIndex(index));
    }

    // The title in at most so many characters.
    PtString GetCaption(std::int32_t type, std::int32_t maxLength, bool& cut) const;
    PtString GetCaptionPerVisibleIndex(std::int32_t index, std::int32_t maxLength, bool& cut) const {
        return GetCaption(GetTypePerVisibleIndex(index), maxLength, cut);
    }

    Status GetKostCategoryName(std::int32_t type, std::uint32_t nummer, PtString& name) const;
    // With `create` a missing value of a visible type is made.
    Status GetKostCategoryNumber(std::int32_t type, const PtString& name, std::uint32_t& nummer, bool create);

    // See TKostCategories. Hidden types show none.
    PtString ConvertGuiStringToStoreString(std::int32_t type, const PtString& namen);
    PtString ConvertStoreStringToGuiString(std::int32_t type, const PtString& nummern) const;
    std::map<std::uint32_t, bool> ConvertStoreStringToStdMap(std::int32_t type,
                                                             const PtString& nummern) const;
    PtString ConvertStdMapToGuiString(std::int32_t type, const std::map<std::uint32_t, bool>& nummern) const;

private:
    struct Einstellung {
        PtString title;
        bool visible = false;
    };
    using Alle = Einstellung[Types];
    static bool IsType(std::int32_t type) { return type >= 0 && type < Types; }
    Alle& Einstellungen() const;
    void LoadXmlSettings(Alle& out) const;

    TBasisKostKreis& m_kreis;
    Ref<TKostCategories> m_werte[Types];
    mutable Alle m_einstellungen, m_gespeicherte;
    mutable std::optional<Stammstand> m_stand; // when they were read
};

} // namespace zerna
