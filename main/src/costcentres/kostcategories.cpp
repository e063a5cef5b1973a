#include "costcentres/kostcategories.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "objectdb/ptquery.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "utilbox/textlist.h"

#include <algorithm>

namespace {

// Property of the unit that holds titles and visibility.
constexpr std::uint32_t settings = 34;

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

Status TKostCategory::CopyData(const TKostCategory* other) {
    return other ? SetBezeichnung(other->GetBezeichnung()) : Status(Status::Failed);
}

// --- the values of a type

Status TKostCategories::Filter() {
    m_werte.clear();
    PtBase* base = m_kreis.GetStammBase(StammKategorien);
    if (!base) return Status::Failed;
    PtOnDemandSet<KostCategory> records;
    const Status read = PtQuery<KostCategory>()
                            .Set(&KostCategory::m_ulTopfMandant, m_kreis.GetStammTopfId(StammKategorien))
                            .Set(&KostCategory::m_ulType, m_type)
                            .SortBy(&KostCategory::m_nPosition)
                            .Run(*base, records);
    for (const Ref<KostCategory>& record : records) m_werte.push_back(MakeRef<TKostCategory>(record.Get()));
    return read;
}

Status TKostCategories::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    if (position < 0 || position >= std::ssize(m_werte)) return Status::EndOfSet;
    out = Ref(m_werte[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

TKostCategory* TKostCategories::Find(std::uint32_t nummer) const {
    const auto found = std::find_if(m_werte.begin(), m_werte.end(),
                                    [&](const auto& wert) { return wert->GetNummer() == nummer; });
    return found == m_werte.end() ? nullptr : found->Get();
}

TKostCategory* TKostCategories::FindName(const PtString& name) const {
    const auto found = std::find_if(m_werte.begin(), m_werte.end(), [&](const auto& wert) {
        return wert->GetBezeichnung().Trim() == name.Trim();
    });
    return found == m_werte.end() ? nullptr : found->Get();
}

// Cost centres may still carry the number of a value that was deleted: a new one must not take it over.
std::uint32_t TKostCategories::HighestNumber() const {
    std::uint32_t highest = 0;
    for (const auto& wert : m_werte) highest = std::max(highest, wert->GetNummer());
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle())
        highest = std::max(highest, stelle->GetKostCategory(static_cast<std::int32_t>(m_type)));
    return highest;
}

Status TKostCategories::Create(std::uint32_t nummer, const PtString& name) {
    PtBase* base = m_kreis.GetStammBase(StammKategorien);
    if (!base) return Status::Failed;
    const auto record = MakeRef<KostCategory>(*base);
    record->m_ulTopfMandant = m_kreis.GetStammTopfId(StammKategorien);
    record->m_ulType = m_type;
    record->m_ulNummer = nummer;
    record->m_nPosition = m_werte.empty() ? 0 : m_werte.back()->GetPosition() + 1;
    record->m_strBezeichnung = name;
    const Status stored = record->Store();
    if (stored.Ok()) m_werte.push_back(MakeRef<TKostCategory>(record.Get()));
    return stored;
}

Status TKostCategories::AddNew(TKostCategory*& out, const PtString& name) {
    out = nullptr;
    const Status created = Create(HighestNumber() + 1, name);
    if (created.Ok()) out = Ref(m_werte.back()).Release();
    return created;
}

Status TKostCategories::AddKostCategories(const std::vector<std::pair<std::int32_t, PtString>>& werte) {
    Status result = Status::Failed;
    for (const auto& [nummer, name] : werte) {
        if (Find(static_cast<std::uint32_t>(nummer))) continue;
        result = Create(static_cast<std::uint32_t>(nummer), name);
        if (!result.Ok()) break;
    }
    return result;
}

Status TKostCategories::DeleteKostCategories(TransKontext*) {
    Status result = m_werte.empty() ? Status::Failed : Status::Done;
    for (const auto& wert : m_werte) {
        Status deleted = wert->LockObject();
        if (deleted.Ok()) {
            deleted = wert->DeleteDBObj();
            (void)wert->UnLockObject();
        }
        result |= deleted;
    }
    (void)Filter();
    return result;
}

Status TKostCategories::SyncSequence(std::int32_t index, std::int16_t delta) {
    const std::int32_t other = index + delta;
    if (std::min(index, other) < 0 || std::max(index, other) >= GetNum()) return Status::Failed;
    PtBase* base = m_kreis.GetStammBase(StammKategorien);
    UnitOfWork unit(*base);
    const auto move = [](TKostCategory& wert, std::int32_t position) {
        return EditObject(wert, [&] { (void)wert.SetPosition(position); });
    };
    TKostCategory& first = *m_werte[static_cast<std::size_t>(index)];
    TKostCategory& second = *m_werte[static_cast<std::size_t>(other)];
    const std::int32_t position = first.GetPosition();
    Status moved = move(first, second.GetPosition());
    if (moved.Ok()) moved = move(second, position);
    if (moved.Ok()) moved = unit.Commit();
    (void)Filter();
    return moved;
}

// --- the ten types of a unit

TKostCategoriesMgmt::TKostCategoriesMgmt(TBasisKostKreis& kreis)
    : m_kreis(kreis) {
    Initialize();
}

void TKostCategoriesMgmt::Initialize() {
    for (std::int32_t type = 0; type < Types; ++type) {
        m_types[type] = {DefaultTitle(type), false,
                         MakeRef<TKostCategories>(m_kreis, static_cast<std::uint32_t>(type))};
        (void)m_types[type].werte->Filter();
    }
    LoadXmlSettings();
}

// <KostCategoriesSettings><List><KostCategoriesSetting> Index, Title, IsVisible: one for each type, in their
// order.
void TKostCategoriesMgmt::LoadXmlSettings() {
    PtString text;
    (void)m_kreis.GetKostKreisProperty(settings, text);
    QZXMLTree tree;
    if (!tree.ReadText(text).Ok()) return;
    std::int32_t type = 0;
    for (const QZXMLItem* setting : tree.GetRootItem()->QuerySubItem("KostCategoriesSetting")) {
        if (type == Types) break;
        Type& known = m_types[type];
        known.title = setting->Get("Title", known.title);
        if (known.title.IsEmpty()) known.title = DefaultTitle(type);
        known.visible = setting->Get("IsVisible", known.visible ? "true" : "false") == "true";
        ++type;
    }
}

Status TKostCategoriesMgmt::WriteXmlSettings() {
    QZXMLTree tree("KostCategoriesSettings");
    QZXMLItem& list = tree.GetRootItem()->AddItem("List");
    for (std::int32_t type = 0; type < Types; ++type) {
        QZXMLItem& setting = list.AddItem("KostCategoriesSetting");
        setting.AddItem("Index", type);
        setting.AddItem("Title", m_types[type].title);
        setting.AddItem("IsVisible", m_types[type].visible ? "true" : "false");
    }
    PtString text;
    const Status written = tree.WriteText(text);
    return written.Ok() ? m_kreis.SetKostKreisProperty(settings, text) : written;
}

TKostCategories* TKostCategoriesMgmt::GetKostCategories(std::int32_t type) const {
    return IsType(type) ? m_types[type].werte.Get() : nullptr;
}

bool TKostCategoriesMgmt::IsRelevant() const {
    return std::any_of(std::begin(m_types), std::end(m_types),
                       [](const Type& type) { return type.visible && !type.werte->Werte().empty(); });
}

std::int32_t TKostCategoriesMgmt::GetVisibleIndex(std::int32_t type) const {
    std::int32_t index = -1;
    for (std::int32_t i = 0; i <= type && i < Types; ++i) index += m_types[i].visible;
    return index;
}

std::int32_t TKostCategoriesMgmt::GetTypePerVisibleIndex(std::int32_t index) const {
    for (std::int32_t type = 0; type < Types; ++type) {
        if (m_types[type].visible && index-- == 0) return type;
    }
    return -1;
}

PtString TKostCategoriesMgmt::GetTitlePerVisibleIndex(std::int32_t index) const {
    const std::int32_t type = GetTypePerVisibleIndex(index);
    return type < 0 ? PtString() : m_types[type].title;
}

PtString TKostCategoriesMgmt::GetCaption(std::int32_t type, std::int32_t maxLength, bool& cut) const {
    const PtString title = IsType(type) ? m_types[type].title : PtString();
    cut = title.Length() > maxLength;
    return cut ? title.Left(std::max(maxLength - 3, 0)) + PtString("...").Left(maxLength) : title;
}

Status TKostCategoriesMgmt::GetKostCategoryName(std::int32_t type, std::uint32_t nummer,
                                                PtString& name) const {
    const TKostCategory* wert = IsType(type) ? m_types[type].werte->Find(nummer) : nullptr;
    name = wert ? wert->GetBezeichnung() : PtString();
    return wert ? Status::Done : Status::Failed;
}

Status TKostCategoriesMgmt::GetKostCategoryNumber(std::int32_t type, const PtString& name,
                                                  std::uint32_t& nummer, bool create) {
    nummer = 0;
    if (!IsType(type)) return Status::Failed;
    Ref<TKostCategory> wert = Ref<TKostCategory>::Hold(m_types[type].werte->FindName(name));
    if (!wert) {
        if (name.IsEmpty() || !m_types[type].visible || !create) return Status::Failed;
        if (const Status created = m_types[type].werte->AddNew(wert.Out(), name); !created.Ok())
            return created;
    }
    nummer = wert->GetNummer();
    return Status::Done;
}

PtString TKostCategoriesMgmt::ConvertGuiStringToStoreString(std::int32_t type, const PtString& namen) {
    PtString nummern;
    if (!IsVisible(type)) return nummern;
    for (const PtString& name : namen.Split(';')) {
        std::uint32_t nummer = 0;
        if (GetKostCategoryNumber(type, name, nummer, false).Ok()) AddPart(nummern, nummer);
    }
    return nummern;
}

PtString TKostCategoriesMgmt::ConvertStoreStringToGuiString(std::int32_t type,
                                                            const PtString& nummern) const {
    PtString namen;
    if (!IsVisible(type)) return namen;
    for (const PtString& nummer : nummern.Split(';')) {
        PtString name;
        if (GetKostCategoryName(type, static_cast<std::uint32_t>(nummer.ToInt()), name).Ok())
            AddPart(namen, name, "; ");
    }
    return namen;
}

std::map<std::uint32_t, bool> TKostCategoriesMgmt::ConvertStoreStringToStdMap(std::int32_t type,
                                                                              const PtString& nummern) const {
    std::map<std::uint32_t, bool> gewaehlt;
    if (!IsVisible(type)) return gewaehlt;
    for (const PtString& teil : nummern.Split(';')) {
        if (const auto nummer = static_cast<std::uint32_t>(teil.ToInt())) gewaehlt[nummer] = true;
    }
    return gewaehlt;
}

PtString TKostCategoriesMgmt::ConvertStdMapToGuiString(std::int32_t type,
                                                       const std::map<std::uint32_t, bool>& nummern) const {
    PtString text;
    for (const auto& [nummer, gewaehlt] : nummern) {
        if (gewaehlt) text += PtString(nummer) + ";";
    }
    return ConvertStoreStringToGuiString(type, text);
}
