/*
 * Keeps the values of each category type of a unit, together with the titles and visibility of the
 * types. Cost centres store numbers while masks show names, so much of the code turns one into the
 * other. A manager holds one list per type, and each list re-reads its records when the stamp of
 * the stored data differs from that of its last reading. Additions and reordering run in a unit of
 * work, after which the next access picks up the new state. Titles and visibility live in memory
 * and reach the XML property of the unit through WriteXmlSettings().
 */
#include "costcentres/kostcategories.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "objectdb/ptquery.h"
#include "project/basiskostkreis.h"
#include "project/properties.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <unordered_set>

inline namespace zerna {

namespace {

// Property of the unit that holds titles and visibility.
constexpr std::uint32_t settings = 34;

// Types count from 0 and titles from 1: type 0 becomes "Kategorie 1".
PtString DefaultTitle(std::int32_t type) {
    return "Kategorie " + PtString(type + 1);
}

} // namespace

Status TKostCategory::SaveDBObj(TransKontext*) {
    return SaveRecord(m_record.Get());
}
Status TKostCategory::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

// Takes over the name alone; number, type and position remain those of this value. Without a
// source the result is Failed.
Status TKostCategory::CopyData(const TKostCategory* other) {
    return other ? SetBezeichnung(other->GetBezeichnung()) : Status(Status::Failed);
}

// --- the values of a type

Stammstand TKostCategories::Jetzt() const {
    // The stamp to compare with m_stand. Its ort also tells the methods below which base and topf
    // to read from and write to.
    return Stammstand::Of<KostCategory>(m_kreis.GetStammort(StammKategorien));
}

// The reference points at the member that Filter() replaces. Whoever changes values while walking
// through them needs a copy, as in DeleteKostCategories().
const std::vector<Ref<TKostCategory>>& TKostCategories::Werte() const {
    // The status is dropped: after a failed reading callers see an empty or partial list, and
    // since m_stand is then unset, the next call tries again.
    if (m_stand != Jetzt()) (void)Filter();
    return m_werte;
}

// A value that is still there keeps its object, so that those who hold it go on with it.
Status TKostCategories::Filter() const {
    // Taken before the query, so that a change arriving during the reading leaves an older stamp
    // behind and leads to another reading.
    const Stammstand stand = Jetzt();
    // The old objects stay alive in bisherige until the new list has picked out those it still
    // needs.
    const std::vector<Ref<TKostCategory>> bisherige = std::exchange(m_werte, {});
    m_stand.reset();
    if (!stand.ort.base) return Status::Failed;
    PtOnDemandSet<KostCategory> records;
    const Status read = PtQuery<KostCategory>()
                            .Set(&KostCategory::m_ulTopfMandant, stand.ort.topf)
                            .Set(&KostCategory::m_ulType, m_type)
                            .SortBy(&KostCategory::m_nPosition)
                            .Run(*stand.ort.base, records);
    for (const Ref<KostCategory>& record : records) {
        // Matched by the record object itself, not by number or name, so a renamed value is still
        // recognised.
        const auto bekannt = std::ranges::find(bisherige, record.Get(), &TKostCategory::GetRecord);
        m_werte.push_back(bekannt == bisherige.end() ? MakeRef<TKostCategory>(record.Get()) : *bekannt);
    }
    // An incomplete reading gets no stamp and so does not count as current.
    if (read.Ok()) m_stand = stand;
    return read;
}

// The caller keeps the cursor, starting at 0. With three values, positions 0 to 2 give Done and
// move on by one, and 3 gives EndOfSet. The object in out carries a reference that the caller has
// to release.
Status TKostCategories::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const auto& werte = Werte();
    if (position < 0 || position >= std::ssize(werte)) return Status::EndOfSet;
    out = Ref(werte[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

// The pointer is borrowed from the list. Hold it in a Ref if the list may be read again while it
// is in use.
TKostCategory* TKostCategories::Find(std::uint32_t nummer) const {
    const auto& werte = Werte();
    const auto found = std::ranges::find(werte, nummer, [](const auto& wert) { return wert->GetNummer(); });
    return found == werte.end() ? nullptr : found->Get();
}

// Blanks around the name do not count on either side. If two values share a name, the first in
// list order wins.
TKostCategory* TKostCategories::FindName(const PtString& name) const {
    const auto& werte = Werte();
    const auto found =
        std::ranges::find(werte, name.Trim(), [](const auto& wert) { return wert->GetBezeichnung().Trim(); });
    return found == werte.end() ? nullptr : found->Get();
}

// Numbers without a value are left out, so the result can have fewer parts than the input.
PtString TKostCategories::NamenOf(const PtString& nummern) const {
    PtString namen;
    for (const PtString& nummer : nummern.Split(';'))
        if (const TKostCategory* const wert = Find(static_cast<std::uint32_t>(nummer.ToInt())))
            AddPart(namen, wert->GetBezeichnung(), "; ");
    return namen;
}

// Names may contain the separator themselves, so the longest run of parts that forms a known name
// wins. With "Bau; Nord" known, "Bau; Nord;Ost" first tries "Bau", then finds "Bau; Nord" and goes
// on at "Ost". Unknown parts are created with anlegen and otherwise dropped. If creating fails,
// nummern holds what was found up to then.
Status TKostCategories::NummernOf(const PtString& namen, PtString& nummern, bool anlegen) {
    nummern = {};
    std::int32_t laengste = 0;
    for (const auto& wert : Werte()) laengste = std::max(laengste, wert->GetBezeichnung().Length());
    const std::vector<PtString> teile = namen.Split(';');
    for (std::size_t i = 0; i < teile.size();) {
        Ref<TKostCategory> wert;
        PtString name;
        std::size_t ende = i;
        // The first pass runs even with laengste at 0, because name is still empty. A single part
        // is therefore tried whatever its length, which also covers names added further down after
        // laengste was measured.
        for (std::size_t j = i; j < teile.size() && name.Trim().Length() <= laengste; ++j) {
            AddPart(name, teile[j]);
            TKostCategory* const bekannter = FindName(name);
            if (!bekannter) continue;
            wert = Ref<TKostCategory>::Hold(bekannter);
            // The loop goes on after a hit, so a later and longer one replaces it.
            ende = j;
        }
        if (!wert && anlegen && !teile[i].Trim().IsEmpty())
            if (const Status added = FindOrAdd(wert.Out(), teile[i].Trim()); !added.Ok()) return added;
        if (wert) AddPart(nummern, wert->GetNummer());
        // Without a hit ende is still i, and just this one part is passed over.
        i = ende + 1;
    }
    return Status::Done;
}

// Cost centres may still carry the number of a value that was deleted: a new one must not take it over.
std::uint32_t TKostCategories::HighestNumber() const {
    std::uint32_t highest = 0;
    for (const auto& wert : Werte()) highest = std::max(highest, wert->GetNummer());
    // With values 1 to 4 and a cost centre still carrying 7, the result is 7 and the next value
    // gets 8. A type outside the range of a cost centre yields 0 here and does not matter.
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle())
        highest = std::max(highest, stelle->GetKostCategory(static_cast<std::int32_t>(m_type)));
    return highest;
}

// Relies on the sorting by position in Filter(): the last value has the highest one. The first
// value of a type gets 0.
std::int32_t TKostCategories::NextPosition() const {
    return Werte().empty() ? 0 : Werte().back()->GetPosition() + 1;
}

// Stores the record without checking number or name for duplicates and without touching m_werte.
// Callers choose a free number inside their unit of work.
Status TKostCategories::Create(std::uint32_t nummer, std::int32_t position, const PtString& name) {
    const Stammort ort = Jetzt().ort;
    if (!ort) return Status::Failed;
    const auto record = MakeRef<KostCategory>(*ort.base);
    record->m_ulTopfMandant = ort.topf;
    record->m_ulType = m_type;
    record->m_ulNummer = nummer;
    record->m_nPosition = position;
    record->m_strBezeichnung = name;
    return record->Store();
}

// The unit of work shows what others made, and nobody else takes the number meanwhile.
Status TKostCategories::AddNew(TKostCategory*& out, const PtString& name) {
    out = nullptr;
    PtBase* const base = Jetzt().ort.base;
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    const std::uint32_t nummer = HighestNumber() + 1;
    Status created = Create(nummer, NextPosition(), name);
    if (created.Ok()) created = unit.Commit();
    // Find() goes through Werte(), which reads again because the stored data changed, and so
    // delivers the object that the list itself holds.
    if (created.Ok()) out = Ref<TKostCategory>::Hold(Find(nummer)).Release();
    return created;
}

// Looks for the name twice: first without a unit of work, which suffices for known names, then
// again inside one. The object in out carries a reference for the caller.
Status TKostCategories::FindOrAdd(TKostCategory*& out, const PtString& name) {
    out = Ref<TKostCategory>::Hold(FindName(name)).Release();
    PtBase* const base = Jetzt().ort.base;
    if (out || !base) return out ? Status::Done : Status::Failed;
    UnitOfWork unit(*base);
    // Someone else may have added the same name since the first search; without this second look
    // it would exist twice.
    out = Ref<TKostCategory>::Hold(FindName(name)).Release();
    if (out) return Status::Done;
    // Kept here until the outer commit has succeeded, so that out stays null on failure.
    Ref<TKostCategory> neue;
    Status added = AddNew(neue.Out(), name);
    if (added.Ok()) added = unit.Commit();
    if (added.Ok()) out = neue.Release();
    return added;
}

// Reads those that there are once, however many come.
Status TKostCategories::AddKostCategories(const std::vector<std::pair<std::int32_t, PtString>>& werte) {
    PtBase* const base = Jetzt().ort.base;
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    std::unordered_set<std::uint32_t> nummern;
    for (const auto& wert : Werte()) nummern.insert(wert->GetNummer());
    std::int32_t position = NextPosition();
    // Stays Failed if werte is empty or each number is already there; nothing is committed then.
    Status result = Status::Failed;
    for (const auto& [nummer, name] : werte) {
        // Also drops repeats within the call: of 3 "A" and 3 "B" just "A" is stored. Skipped
        // entries use up no position.
        if (!nummern.insert(static_cast<std::uint32_t>(nummer)).second) continue;
        result = Create(static_cast<std::uint32_t>(nummer), position++, name);
        if (!result.Ok()) break;
    }
    // One failure ends the loop and leaves the whole batch without a commit.
    return result.Ok() ? unit.Commit() : result;
}

Status TKostCategories::DeleteKostCategories(TransKontext*) {
    // A copy, because each deletion can make the list read itself again while this loop is
    // running.
    const std::vector<Ref<TKostCategory>> werte = Werte();
    Status result = werte.empty() ? Status::Failed : Status::Done;
    for (const auto& wert : werte) {
        Status deleted = wert->LockObject();
        if (deleted.Ok()) {
            deleted = wert->DeleteDBObj();
            (void)wert->UnLockObject();
        }
        // Failures are collected and the loop goes on, so some values may be gone although the
        // result is not Done.
        result |= deleted;
    }
    return result;
}

// Swaps the positions of two values: index 2 with delta -1 swaps places 2 and 1, while index 0
// with delta -1 would reach -1 and fails.
Status TKostCategories::SyncSequence(std::int32_t index, std::int16_t delta) {
    const std::int32_t other = index + delta;
    if (std::min(index, other) < 0 || std::max(index, other) >= GetNum()) return Status::Failed;
    // Held by reference count, since the first move may cause the list to be read again.
    const Ref<TKostCategory> first = Werte()[static_cast<std::size_t>(index)];
    const Ref<TKostCategory> second = Werte()[static_cast<std::size_t>(other)];
    UnitOfWork unit(first->GetRecord()->Base());
    const auto move = [](TKostCategory& wert, std::int32_t position) {
        return EditObject(wert, [&] { (void)wert.SetPosition(position); });
    };
    // Remembered before the first move overwrites it: positions 4 and 7 become 7 and 4.
    const std::int32_t position = first->GetPosition();
    Status moved = move(*first, second->GetPosition());
    if (moved.Ok()) moved = move(*second, position);
    return moved.Ok() ? unit.Commit() : moved;
}

// --- the ten types of a unit

TKostCategoriesMgmt::TKostCategoriesMgmt(TBasisKostKreis& kreis)
    : m_kreis(kreis) {
    // The place in m_werte is the type; the other methods index by it, and IsRelevant() computes
    // the type back from it.
    for (std::int32_t type = 0; type < Types; ++type)
        m_werte[type] = MakeRef<TKostCategories>(m_kreis, static_cast<std::uint32_t>(type));
}

// Without a stamp the next Einstellungen() starts again from the stored settings, which discards
// titles and visibility set but not written.
void TKostCategoriesMgmt::Initialize() {
    m_stand.reset();
}

// Hands out the settings in force for reading and for changing. TakeOver() gets three states for
// each value: the one in force here, the one stored at the last reading and the one stored now.
TKostCategoriesMgmt::Alle& TKostCategoriesMgmt::Einstellungen() const {
    const auto stand = Stammstand::Of<KostKreis, KostKreisProperty>(m_kreis.GetStammort(StammKategorien));
    if (m_stand == stand) return m_einstellungen;
    Alle gelesene;
    LoadXmlSettings(gelesene);
    for (std::int32_t type = 0; type < Types; ++type) {
        Einstellung &gilt = m_einstellungen[type], &bisher = m_gespeicherte[type];
        if (!m_stand) gilt = bisher;
        TakeOver(gilt.title, bisher.title, gelesene[type].title);
        TakeOver(gilt.visible, bisher.visible, gelesene[type].visible);
    }
    m_stand = stand;
    return m_einstellungen;
}

// <KostCategoriesSettings><List><KostCategoriesSetting> Index, Title, IsVisible: one for each type, in their
// order.
void TKostCategoriesMgmt::LoadXmlSettings(Alle& out) const {
    // The defaults come first and hold wherever the property is missing, unreadable or shorter
    // than the number of types.
    for (std::int32_t type = 0; type < Types; ++type) out[type].title = DefaultTitle(type);
    const KostKreis* const record = m_kreis.GetStammRecord(StammKategorien);
    const auto stored = record ? FindProperty(record->m_setProperties, settings) : nullptr;
    QZXMLTree tree;
    if (!stored || !tree.ReadStored(stored->m_strWert, "Die Liste der Kategorien").Ok()) return;
    std::int32_t type = 0;
    for (const QZXMLItem* setting : tree.GetRootItem()->QuerySubItem("KostCategoriesSetting")) {
        if (type == Types) break;
        if (const PtString title = setting->Get("Title"); !title.IsEmpty()) out[type].title = title;
        // Everything but the exact text "true" hides the type.
        out[type].visible = setting->Get("IsVisible") == "true";
        ++type;
    }
}

// The lock shows what others wrote meanwhile.
Status TKostCategoriesMgmt::WriteXmlSettings() {
    KostKreis* const record = m_kreis.GetStammRecord(StammKategorien);
    const RecordLock lock(record);
    if (!lock.Result().Ok()) return lock.Result();
    QZXMLTree tree("KostCategoriesSettings");
    QZXMLItem& list = tree.GetRootItem()->AddItem("List");
    for (std::int32_t type = 0; type < Types; ++type) {
        // Asked for after locking, so that the settings others have stored are taken in before the
        // list is written as a whole.
        const Einstellung& einstellung = Einstellungen()[type];
        QZXMLItem& setting = list.AddItem("KostCategoriesSetting");
        setting.AddItem("Index", type);
        setting.AddItem("Title", einstellung.title);
        setting.AddItem("IsVisible", einstellung.visible ? "true" : "false");
    }
    // The text is finished before the record is changed; if writing it fails, the stored property
    // remains as it was.
    PtString text;
    const Status written = tree.WriteText(text);
    if (!written.Ok()) return written;
    return ChangeRecord(record, [&] { PutProperty(*record, record->m_setProperties, settings, text); });
}

// An empty title brings back the default. The type is used as an index directly, so it has to be a
// valid one. The change stays in memory until WriteXmlSettings().
void TKostCategoriesMgmt::SetTitle(std::int32_t type, const PtString& title) {
    Einstellungen()[type].title = title.IsEmpty() ? DefaultTitle(type) : title;
}

TKostCategories* TKostCategoriesMgmt::GetKostCategories(std::int32_t type) const {
    return IsType(type) ? m_werte[type].Get() : nullptr;
}

bool TKostCategoriesMgmt::IsRelevant() const {
    return std::ranges::any_of(m_werte, [&](const auto& werte) {
        // Visibility is asked first, so the values of hidden types need not be read.
        return IsVisible(static_cast<std::int32_t>(&werte - m_werte)) && !werte->Werte().empty();
    });
}

// Counts the visible types up to and including this one, less one. With types 0 and 2 visible,
// type 2 gives 1. Hidden type 1 gives 0, the index of the visible one before it, and without any
// the result is -1.
std::int32_t TKostCategoriesMgmt::GetVisibleIndex(std::int32_t type) const {
    std::int32_t index = -1;
    for (std::int32_t i = 0; i <= type && i < Types; ++i) index += IsVisible(i);
    return index;
}

std::int32_t TKostCategoriesMgmt::GetTypePerVisibleIndex(std::int32_t index) const {
    for (std::int32_t type = 0; type < Types; ++type) {
        // Hidden types leave index alone, because the decrement runs for visible ones only. With
        // types 0 and 2 visible, index 1 drops to 0 at type 0 and hits at type 2.
        if (IsVisible(type) && index-- == 0) return type;
    }
    return -1;
}

// The dots count towards maxLength: at 10 a longer title keeps 7 characters plus "...", at 2 just
// ".." remains.
PtString TKostCategoriesMgmt::GetCaption(std::int32_t type, std::int32_t maxLength, bool& cut) const {
    const PtString title = GetTitle(type);
    cut = title.Length() > maxLength;
    return cut ? title.Left(std::max(maxLength - 3, 0)) + PtString("...").Left(maxLength) : title;
}

Status TKostCategoriesMgmt::GetKostCategoryName(std::int32_t type, std::uint32_t nummer,
                                                PtString& name) const {
    const TKostCategory* wert = IsType(type) ? m_werte[type]->Find(nummer) : nullptr;
    name = wert ? wert->GetBezeichnung() : PtString();
    return wert ? Status::Done : Status::Failed;
}

// Finds existing values even in a hidden type, but creates new ones just in a visible type and for
// a name that is not empty. On failure nummer is 0.
Status TKostCategoriesMgmt::GetKostCategoryNumber(std::int32_t type, const PtString& name,
                                                  std::uint32_t& nummer, bool create) {
    nummer = 0;
    if (!IsType(type)) return Status::Failed;
    Ref<TKostCategory> wert = Ref<TKostCategory>::Hold(m_werte[type]->FindName(name));
    if (!wert) {
        if (name.IsEmpty() || !create || !IsVisible(type)) return Status::Failed;
        if (const Status added = m_werte[type]->FindOrAdd(wert.Out(), name); !added.Ok()) return added;
    }
    nummer = wert->GetNummer();
    return Status::Done;
}

// Creates nothing: unknown names vanish from the result, and a hidden type gives an empty string.
PtString TKostCategoriesMgmt::ConvertGuiStringToStoreString(std::int32_t type, const PtString& namen) {
    PtString nummern;
    if (IsVisible(type)) (void)m_werte[type]->NummernOf(namen, nummern, false);
    return nummern;
}

PtString TKostCategoriesMgmt::ConvertStoreStringToGuiString(std::int32_t type,
                                                            const PtString& nummern) const {
    return IsVisible(type) ? m_werte[type]->NamenOf(nummern) : PtString();
}

// Drops parts that yield 0 but does not check whether a value exists: "3;0;7" gives 3 and 7, each
// true.
std::map<std::uint32_t, bool> TKostCategoriesMgmt::ConvertStoreStringToStdMap(std::int32_t type,
                                                                              const PtString& nummern) const {
    std::map<std::uint32_t, bool> gewaehlt;
    if (!IsVisible(type)) return gewaehlt;
    for (const PtString& teil : nummern.Split(';')) {
        if (const auto nummer = static_cast<std::uint32_t>(teil.ToInt())) gewaehlt[nummer] = true;
    }
    return gewaehlt;
}

// Entries set to false are skipped: 3 true, 5 false and 7 true become "3;7;", which is then turned
// into names.
PtString TKostCategoriesMgmt::ConvertStdMapToGuiString(std::int32_t type,
                                                       const std::map<std::uint32_t, bool>& nummern) const {
    PtString text;
    for (const auto& [nummer, gewaehlt] : nummern) {
        if (gewaehlt) text += PtString(nummer) + ";";
    }
    return ConvertStoreStringToGuiString(type, text);
}

} // namespace zerna
