// Planning keys and the list of a unit. The default key is made of settings of the unit; the others are an
// XML text of it:
//     <listeplanschluessel>
//       <planschluessel> bezeichnung, isvertschl (0 or 1), dbindex, koa </planschluessel> ...
#include "project/planschluessel.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/properties.h"
#include "rows/kostart.h"

#include <algorithm>
#include <span>

namespace {

constexpr std::uint32_t propertySchluessel = 28;
// The limit counts the default key too, which leaves nine codes: 205, 305 and so on up to 205 + 8
// * 100 = 1005.
constexpr std::size_t hoechstens = 10; // so that the codes end at 1005
constexpr std::int32_t ersterCode = 205, abstandCodes = 100;
constexpr std::int32_t kurvenJeSchluessel = 4;                   // stored under the numbers below its code
constexpr std::uint32_t folgtZeile = 0x4;                        // of the unit's first word
constexpr std::uint32_t glaettung = 0x4000, verteilung = 0x8000; // of the second

} // namespace

Status TKostPlanschluessel::ReadXMLData(const QZXMLItem& item) {
    if (!(item.Name() == "planschluessel")) return Status::Failed;
    // An entry that is missing, or an empty name, leaves the member as it was.
    if (const PtString name = item.Get("bezeichnung"); !name.IsEmpty()) m_bezeichnung = name;
    m_isZeile = item.GetInt("isvertschl", m_isZeile) != 0;
    m_dbIndex = item.GetInt("dbindex", m_dbIndex);
    m_zeile = static_cast<std::uint32_t>(item.GetInt("koa", static_cast<std::int32_t>(m_zeile)));
    return Status::Done;
}

void TKostPlanschluessel::WriteXMLData(QZXMLItem& liste) const {
    QZXMLItem& item = liste.AddItem("planschluessel");
    item.AddItem("bezeichnung", m_bezeichnung);
    item.AddItem("isvertschl", m_isZeile ? "1" : "0");
    item.AddItem("dbindex", m_dbIndex);
    item.AddItem("koa", m_zeile);
}

// --- the list of a unit

void TKostKreis::InitPlanschluesselList() {
    // The default key has to stay in front: look-ups fall back on that place, and saving leaves it
    // out of the XML.
    m_planschluessel = {MakeRef<TKostPlanschluessel>()};
    TKostPlanschluessel& standard = *m_planschluessel.front();
    standard.SetDBIndex(0);
    standard.SetVerteilSchlZeile(Has(Wort1, folgtZeile));
    standard.SetVertSchluessel(Read(&KostKreis::m_ulVerteilSchlZeile));
    standard.SetVerteilung(IsPlanVertSchluessel());

    PtString text;
    (void)GetKostKreisProperty(propertySchluessel, text);
    QZXMLTree xml;
    // Without readable XML the unit still has its default key.
    if (!xml.ReadText(text).Ok()) return;
    for (const auto& item : xml.GetRootItem()->Items()) {
        m_planschluessel.push_back(MakeRef<TKostPlanschluessel>());
        (void)m_planschluessel.back()->ReadXMLData(*item);
    }
}

// Fills the list on first use. The default key goes in before the text is read, so callers may use
// front() and begin() + 1 without a check.
std::vector<Ref<TKostPlanschluessel>>& TKostKreis::Planschluessel() {
    if (m_planschluessel.empty()) InitPlanschluesselList();
    return m_planschluessel;
}

std::int32_t TKostKreis::GetPlanschluesselCount() {
    return static_cast<std::int32_t>(Planschluessel().size());
}

TKostPlanschluessel* TKostKreis::GetPlanschluessel(std::int32_t position) {
    const auto& alle = Planschluessel();
    return position >= 0 && position < std::ssize(alle) ? alle[static_cast<std::size_t>(position)].Get()
                                                        : nullptr;
}

// The search starts behind the default key and falls back on it, so an unknown code yields the
// default and not null.
TKostPlanschluessel* TKostKreis::GetPlanschluesselPerDBIndex(std::int32_t code) {
    const auto& alle = Planschluessel();
    const auto found =
        std::ranges::find(alle.begin() + 1, alle.end(), code, &TKostPlanschluessel::GetDBIndex);
    return (found == alle.end() ? alle.front() : *found).Get();
}

TKostPlanschluessel* TKostKreis::GetPlanschluessel(const TKostZeile* zeile) {
    const auto* const art = dynamic_cast<const TKostArt*>(zeile);
    const bool waehlt = art && art->IsKostenart();
    return GetPlanschluesselPerDBIndex(waehlt ? static_cast<std::int32_t>(art->GetStatZeileSaison()) : 0);
}

// Takes the lowest free code: with 205 and 405 in use the new key gets 305. A code is free when
// the look-up answers with the default key. Null means that the list is full or could not be
// saved, and in the second case the key is taken out again.
TKostPlanschluessel* TKostKreis::AddPlanschluessel(bool speichern) {
    auto& alle = Planschluessel();
    if (alle.size() >= hoechstens) return nullptr;
    std::int32_t code = ersterCode;
    while (GetPlanschluesselPerDBIndex(code) != alle.front().Get()) code += abstandCodes;
    alle.push_back(MakeRef<TKostPlanschluessel>());
    alle.back()->SetDBIndex(code);
    if (!speichern || SavePlanschluessel().Ok()) return alle.back().Get();
    alle.pop_back();
    return nullptr;
}

// Position 0 is the default key and cannot be removed. The key leaves the list before the save,
// because SavePlanschluessel() writes what the list holds; the reference kept here lets a failure
// put it back in its old place.
Status TKostKreis::RemovePlanschluessel(std::int32_t position) {
    auto& alle = Planschluessel();
    if (!m_record || position < 1 || position >= std::ssize(alle)) return Status::Failed;
    const auto platz = alle.begin() + position;
    const Ref<TKostPlanschluessel> schluessel = *platz;
    alle.erase(platz);

    UnitOfWork unit(m_record->Base());
    Status removed = SavePlanschluessel();
    const std::int32_t code = schluessel->GetDBIndex();
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        // AddPlanschluessel() may give the code out again, so the curves must go in each year or a
        // new key would inherit them. For code 305 these are the numbers 305 down to 301; a code
        // below 205 clears nothing.
        for (std::int32_t id = code; code >= ersterCode && id >= code - kurvenJeSchluessel; --id)
            if (removed.Ok()) removed = wj->SetVerteilungsSchluessel(nullptr, id);
    }
    if (removed.Ok()) removed = unit.Commit();
    if (!removed.Ok()) alle.insert(alle.begin() + position, schluessel);
    return removed;
}

Status TKostKreis::SavePlanschluessel() {
    const auto& alle = Planschluessel();
    QZXMLTree xml("listeplanschluessel");
    for (const auto& schluessel : std::span(alle).subspan(1)) schluessel->WriteXMLData(*xml.GetRootItem());
    PtString text;
    if (const Status written = xml.WriteText(text); !written.Ok()) return written;

    // The default key goes into the words of the record. This starts only when the XML text is
    // complete, so a failure above leaves the record untouched.
    const TKostPlanschluessel& standard = *alle.front();
    const bool folgt = standard.IsVerteilSchlZeile();
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_ulFlags = With(Wort1, folgtZeile, folgt);
        m_record->m_ulVerteilSchlZeile = folgt ? standard.GetVertSchluessel() : 0;
        // Both bits are cleared before one may be set, so a save drops glaettung in any case.
        m_record->m_ulFlags2 =
            With(Wort2, glaettung | verteilung, false) | (standard.GetVerteilung() ? verteilung : 0);
        PutProperty(*m_record, m_record->m_setProperties, propertySchluessel, text);
    });
}
