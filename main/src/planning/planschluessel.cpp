// Planning keys and the list of a unit. The default key is made of settings of the unit; the others are an
// XML text of it:
//     <listeplanschluessel>
//       <planschluessel> bezeichnung, isvertschl (0 or 1), dbindex, koa </planschluessel> ...
#include "planning/planschluessel.h"

#include "fwcore/xmltree.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/modellkostkreis.h"
#include "project/properties.h"
#include "project/verwendungen.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <set>
#include <span>

// Holds a unit's planning keys in memory, settles them with what others have stored and writes
// them back. Position 0 is the default key with code 0, made of the unit's flags; the others come
// from the XML text and are found by the code that cost types name. Planschluessel hands out the
// list and first merges it if the settings have changed, so that unsaved keys survive the changes
// of others. Saving asks for the list again under the lock. The conversions at the end replace row
// numbers in cost types by codes.
inline namespace zerna {

namespace {

constexpr std::uint32_t propertySchluessel = 28;
constexpr std::size_t hoechstens = 10; // so that the codes end at 1005
// Nine codes, 205, 305 and so on up to 205 + 8 * 100 = 1005, which make ten keys with the default
// one.
constexpr std::int32_t ersterCode = 205, abstandCodes = 100, letzterCode = 1005;
// Key 305 thus owns the numbers 301 to 305, and the distance of 100 keeps the keys apart.
constexpr std::int32_t kurvenJeSchluessel = 4;                   // stored under the numbers below its code
constexpr std::uint32_t folgtZeile = 0x4;                        // of the unit's first word
constexpr std::uint32_t glaettung = 0x4000, verteilung = 0x8000; // of the second

using Codes = std::set<std::int32_t>;

// Also those of keys that were removed.
Codes GewaehlteCodes(TKostKreis& kreis) {
    // Cost types without a key add a 0 here, which does not matter because the search for a free
    // code begins at 205.
    Codes codes;
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
        if (zeile->IsKostenart())
            codes.insert(static_cast<std::int32_t>(zeile.As<TKostArt>()->GetStatZeileSaison()));
    return codes;
}

bool HatCode(const std::vector<Ref<TKostPlanschluessel>>& alle, std::int32_t code) {
    return std::ranges::find(alle, code, &TKostPlanschluessel::GetDBIndex) != alle.end();
}

// The first one that neither a key nor a row has. It lies behind the last one where all are taken.
std::int32_t FreierCode(const std::vector<Ref<TKostPlanschluessel>>& alle, const Codes& gewaehlte) {
    // With keys 205 and 305 and a row that still names 405 the result is 505. Where the nine codes
    // are taken it is 1105, so a caller has to compare with letzterCode or know that there is
    // room.
    std::int32_t code = ersterCode;
    while (gewaehlte.contains(code) || HatCode(alle, code)) code += abstandCodes;
    return code;
}

TKostPlanschluessel& FuegeAn(std::vector<Ref<TKostPlanschluessel>>& alle, std::int32_t code) {
    // The reference is to the object and not to its place in the vector, so it stays valid when
    // the list grows, as long as somebody holds the key.
    TKostPlanschluessel& neuer = *alle.emplace_back(MakeRef<TKostPlanschluessel>());
    neuer.SetDBIndex(code);
    return neuer;
}

// Gives the cost types of a partition other codes, which follow from those that they have.
template<class F>
Status AendereCodes(const PtOnDemandSet<Kostenart>& arten, std::uint32_t topf, F neuerCode) {
    // Stops at the first failure and has no unit of work of its own; the callers open one around
    // it. A 0 means that no key was chosen, and it stays.
    for (const Ref<Kostenart>& art : arten) {
        if (art->m_ulTopfKostKreis != topf || art->m_ulStatZeileSaison == 0) continue;
        const Status changed =
            ChangeRecord(art.Get(), [&] { art->m_ulStatZeileSaison = neuerCode(art->m_ulStatZeileSaison); });
        if (!changed.Ok()) return changed;
    }
    return Status::Done;
}

} // namespace

Status TKostPlanschluessel::ReadXMLData(const QZXMLItem& item) {
    if (!(item.Name() == "planschluessel")) return Status::Failed;
    // What the text lacks keeps its present value, and an empty name counts as lacking.
    if (const PtString name = item.Get("bezeichnung"); !name.IsEmpty()) m_werte.bezeichnung = name;
    m_werte.isZeile = item.GetInt("isvertschl", m_werte.isZeile) != 0;
    m_werte.dbIndex = item.GetInt("dbindex", m_werte.dbIndex);
    m_werte.zeile = static_cast<std::uint32_t>(item.GetInt("koa", static_cast<std::int32_t>(m_werte.zeile)));
    return Status::Done;
}

void TKostPlanschluessel::WriteXMLData(QZXMLItem& liste) const {
    // The names have to match those that ReadXMLData asks for. The distribution flag is left out,
    // since it is stored for the default key alone, in the unit's second word.
    QZXMLItem& item = liste.AddItem("planschluessel");
    item.AddItem("bezeichnung", m_werte.bezeichnung);
    item.AddItem("isvertschl", m_werte.isZeile ? "1" : "0");
    item.AddItem("dbindex", m_werte.dbIndex);
    item.AddItem("koa", m_werte.zeile);
}

std::optional<std::int32_t> TKostPlanschluessel::GespeicherterCode() const {
    // The code as last known to be stored, which may differ from the present one. No value means a
    // key that has not been stored yet; the merge tells new keys from removed ones by that.
    return m_gespeichert ? std::optional(m_gespeichert->dbIndex) : std::nullopt;
}

void TKostPlanschluessel::Uebernimm(const TKostPlanschluessel& gespeicherter) {
    // A key without a stored state takes its own values as the basis. The fields are then settled
    // one by one from three values: the one here, the one last known as stored and the one stored
    // now.
    if (!m_gespeichert) m_gespeichert = m_werte;
    const auto uebernimm = [&](auto feld) {
        TakeOver(m_werte.*feld, (*m_gespeichert).*feld, gespeicherter.m_werte.*feld);
    };
    uebernimm(&Werte::bezeichnung);
    uebernimm(&Werte::dbIndex);
    uebernimm(&Werte::isZeile);
    uebernimm(&Werte::zeile);
    uebernimm(&Werte::verteilung);
}

// --- the list of a unit

std::vector<Ref<TKostPlanschluessel>> TKostKreis::GespeichertePlanschluessel() const {
    std::vector alle{MakeRef<TKostPlanschluessel>()};
    TKostPlanschluessel& standard = *alle.front();
    standard.SetDBIndex(0);
    standard.SetVerteilSchlZeile(Has(Wort1, folgtZeile));
    standard.SetVertSchluessel(Read(&KostKreis::m_ulVerteilSchlZeile));
    standard.SetVerteilung(IsPlanVertSchluessel());

    PtString text;
    (void)GetKostKreisProperty(propertySchluessel, text);
    QZXMLTree xml;
    // Where the text cannot be read the unit is left with its default key.
    if (xml.ReadStored(text, "Die Liste der Planschlüssel").Ok()) {
        for (const auto& item : xml.GetRootItem()->Items())
            (void)alle.emplace_back(MakeRef<TKostPlanschluessel>())->ReadXMLData(*item);
    }
    // Comes last, so that the values just read become the stored state. GleichePlanschluesselAb
    // matches the keys by the codes in it.
    for (const auto& schluessel : alle) schluessel->SetGespeichert();
    return alle;
}

std::vector<Nennung> TKostKreis::GetNennungen() const {
    std::vector<Nennung> nennungen;
    // Asks for the stored keys and not for the list in memory, so rows that just an unsaved key
    // follows are not named.
    for (const Ref<TKostPlanschluessel>& schluessel : GespeichertePlanschluessel())
        if (schluessel->IsVerteilSchlZeile())
            nennungen.push_back({Nummernart::Zeile, schluessel->GetVertSchluessel()});
    return nennungen;
}

void TKostKreis::InitPlanschluesselList() {
    // With the list emptied first the merge finds nothing to keep, and unsaved keys and changes
    // are gone.
    m_planschluessel.clear();
    GleichePlanschluesselAb();
}

// A key that is still there keeps its object, and new ones stay behind the others.
void TKostKreis::GleichePlanschluesselAb() {
    // The stored keys are read before the exchange, so the member now has the fresh list and
    // bisherige the objects from before. The fresh list begins with the default key, which
    // therefore keeps position 0.
    std::vector<Ref<TKostPlanschluessel>> bisherige =
        std::exchange(m_planschluessel, GespeichertePlanschluessel());
    for (Ref<TKostPlanschluessel>& gespeicherter : m_planschluessel) {
        const auto bekannt = std::ranges::find(bisherige, gespeicherter->GespeicherterCode(),
                                               &TKostPlanschluessel::GespeicherterCode);
        if (bekannt == bisherige.end()) continue;
        (*bekannt)->Uebernimm(*gespeicherter);
        // The old object takes the place of the fresh one, so pointers handed out earlier still
        // reach the key. What is left in bisherige at the end is either new or removed by others.
        gespeicherter = *bekannt;
        bisherige.erase(bekannt);
    }
    for (const Ref<TKostPlanschluessel>& neuer : bisherige) {
        if (neuer->GespeicherterCode()) continue; // somebody removed it
        // Somebody may have stored a key with the same code meanwhile. If 205, 305 and 405 are
        // stored and the new key here is 405 as well, it becomes 505, unless a row names that.
        if (HatCode(m_planschluessel, neuer->GetDBIndex()))
            neuer->SetDBIndex(FreierCode(m_planschluessel, GewaehlteCodes(*this)));
        m_planschluessel.push_back(neuer);
    }
    m_planschluesselStand = GetEinstellungsstand();
}

std::vector<Ref<TKostPlanschluessel>>& TKostKreis::Planschluessel() {
    // The list is empty just before its first merge, since the default key is in it from then on.
    // A merge exchanges the contents of the vector, so iterators and references to its elements
    // must not be kept across another call.
    if (m_planschluessel.empty() || m_planschluesselStand != GetEinstellungsstand())
        GleichePlanschluesselAb();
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

TKostPlanschluessel* TKostKreis::GetPlanschluesselPerDBIndex(std::int32_t code) {
    const auto& alle = Planschluessel();
    // The search leaves out the default key and falls back on it, for 0 as well as for codes that
    // no key has any more.
    const auto found =
        std::ranges::find(alle.begin() + 1, alle.end(), code, &TKostPlanschluessel::GetDBIndex);
    return (found == alle.end() ? alle.front() : *found).Get();
}

TKostPlanschluessel* TKostKreis::GetPlanschluessel(const TKostZeile* zeile) {
    const auto* const art = dynamic_cast<const TKostArt*>(zeile);
    const bool waehlt = art && art->IsKostenart();
    return GetPlanschluesselPerDBIndex(waehlt ? static_cast<std::int32_t>(art->GetStatZeileSaison()) : 0);
}

TKostPlanschluessel* TKostKreis::AddPlanschluessel(bool speichern) {
    auto& alle = Planschluessel();
    if (alle.size() >= hoechstens) return nullptr;
    const std::int32_t code = FreierCode(alle, GewaehlteCodes(*this));
    // Room in the list does not ensure a free code: with keys 205 to 905 and a row that still
    // names a removed 1005 there are nine keys, but the next code would be 1105.
    if (code > letzterCode) {
        GetMessageQueue().Error() << "Für einen neuen Planschlüssel ist kein Platz, weil Zeilen noch "
                                     "entfernte Planschlüssel nennen.";
        return nullptr;
    }
    // Held, because saving may exchange the contents of the list. Without speichern the key stays
    // in the list unsaved until the next save.
    const auto neuer = Ref<TKostPlanschluessel>::Hold(&FuegeAn(alle, code));
    if (!speichern || SavePlanschluessel().Ok()) return neuer.Get();
    std::erase(alle, neuer);
    return nullptr;
}

Status TKostKreis::RemovePlanschluessel(std::int32_t position) {
    auto& alle = Planschluessel();
    if (!m_record || position < 1 || position >= std::ssize(alle)) return Status::Failed;
    // Keeps the key alive after it has left the list. Position 0 was refused above, since the
    // default key cannot be removed.
    const Ref<TKostPlanschluessel> schluessel = alle[static_cast<std::size_t>(position)];

    UnitOfWork unit(m_record->Base());
    Status removed = SavePlanschluesselOhne(schluessel.Get());
    // Asked after saving, because the merge in there can give an unsaved key another code. For 305
    // the loop clears the curves 305 down to 301 in the fiscal years.
    const std::int32_t code = schluessel->GetDBIndex();
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        for (std::int32_t id = code; code >= ersterCode && id >= code - kurvenJeSchluessel; --id)
            if (removed.Ok()) removed = wj->SetVerteilungsSchluessel(nullptr, id);
    }
    if (removed.Ok()) removed = unit.Commit();
    // The key leaves the list after the commit, so it is still there if something failed. Cost
    // types that name its code get the default key from then on.
    if (removed.Ok()) std::erase(alle, schluessel);
    return removed;
}

Status TKostKreis::SavePlanschluessel() {
    return SavePlanschluesselOhne(nullptr);
}

// The lock shows what others wrote meanwhile, which the list takes over before it is written.
Status TKostKreis::SavePlanschluesselOhne(const TKostPlanschluessel* entfernter) {
    const Status saved = ChangeRecord(m_record.Get(), [&]() -> Status {
        const auto& alle = Planschluessel();
        // Checked after the merge: where two people each add a tenth key, the second one ends up
        // with eleven, and nothing is written.
        const bool passen =
            alle.size() <= hoechstens && std::ranges::all_of(
                                             alle, [](std::int32_t code) { return code <= letzterCode; },
                                             &TKostPlanschluessel::GetDBIndex);
        if (!passen) return Status::Failed;
        QZXMLTree xml("listeplanschluessel");
        for (const auto& schluessel : std::span(alle).subspan(1))
            if (schluessel.Get() != entfernter) schluessel->WriteXMLData(*xml.GetRootItem());
        PtString text;
        if (const Status written = xml.WriteText(text); !written.Ok()) return written;

        const TKostPlanschluessel& standard = *alle.front();
        const bool folgt = standard.IsVerteilSchlZeile();
        m_record->m_ulFlags = With(Wort1, folgtZeile, folgt);
        m_record->m_ulVerteilSchlZeile = folgt ? standard.GetVertSchluessel() : 0;
        // The smoothing bit is cleared whatever it was, while the distribution bit follows the
        // default key.
        m_record->m_ulFlags2 =
            With(Wort2, glaettung | verteilung, false) | (standard.GetVerteilung() ? verteilung : 0);
        PutProperty(*m_record, m_record->m_setProperties, propertySchluessel, text);
        return Status::Done;
    });
    // The keys now count as stored, so the next merge recognises them by their codes instead of
    // appending them as new ones.
    for (const auto& schluessel : m_planschluessel)
        if (saved.Ok()) schluessel->SetGespeichert();
    return saved;
}

// --- codes of older databases

// The key that follows the row, which is made where there is none; null where there are ten others.
TKostPlanschluessel* TKostKreis::PlanschluesselFuer(std::uint32_t statistikzeile) {
    for (const Ref<TKostPlanschluessel>& schluessel : Planschluessel())
        if (schluessel->IsVerteilSchlZeile() && schluessel->GetVertSchluessel() == statistikzeile)
            return schluessel.Get();
    // Below ten there are at most eight keys beside the default one, so one of the nine codes is
    // free. The new key is not saved here; that is left to the conversion.
    if (Planschluessel().size() >= hoechstens) return nullptr;
    // What cost types have so far are numbers of rows.
    TKostPlanschluessel& neuer = FuegeAn(m_planschluessel, FreierCode(m_planschluessel, {}));
    neuer.SetBezeichnung("Zeile " + PtString(statistikzeile));
    neuer.SetVerteilSchlZeile(true);
    neuer.SetVertSchluessel(statistikzeile);
    return &neuer;
}

// A code that is one of a key stays. That goes for the keys from before: a new one may get the number of a
// row that other cost types still name.
Status TKostKreis::KonvertierePlanschluessel(const PtOnDemandSet<Kostenart>& arten, bool ausDatei) {
    // A copy, since the list grows below. It tells the keys from before from those that the
    // conversion adds.
    const std::vector<Ref<TKostPlanschluessel>> bisherige = Planschluessel();
    UnitOfWork unit(m_record->Base());
    Status converted = AendereCodes(arten, TopfId(), [&](std::uint32_t code) -> std::uint32_t {
        const auto isCode = [&](const auto& schluessel) {
            return std::cmp_equal(schluessel->GetDBIndex(), code);
        };
        // With ausDatei even a number that equals a code of this unit is looked up as a row.
        if (!ausDatei && std::ranges::any_of(bisherige, isCode)) return code;
        Ref<TKostZeile> zeile;
        const Status found = GetZeile(zeile.Out(), static_cast<std::int32_t>(code));
        // If 4711 is a statistical row, the cost type gets the code of the key that follows it,
        // say 305. A row that is not found or of another kind, or a full list, gives 0 and so the
        // default key.
        const TKostPlanschluessel* const schluessel =
            found.Ok() && zeile->IsStatistik() ? PlanschluesselFuer(code) : nullptr;
        return schluessel ? static_cast<std::uint32_t>(schluessel->GetDBIndex()) : 0;
    });
    const bool neue = Planschluessel().size() > bisherige.size();
    if (converted.Ok() && neue) converted = SavePlanschluessel();
    if (converted.Ok()) converted = unit.Commit();
    // Keys made for a conversion that failed leave the memory too, or the next save would store
    // them.
    if (!converted.Ok())
        std::erase_if(m_planschluessel, [&](const auto& schluessel) {
            return std::ranges::find(bisherige, schluessel) == bisherige.end();
        });
    return converted;
}

Status TModellKostKreis::KonvertierePlanschluessel(const PtOnDemandSet<Kostenart>& arten, bool) {
    UnitOfWork unit(m_record->Base());
    // Here the cost types lose their choice: whatever they name becomes 0, from a file or not.
    const Status converted = AendereCodes(arten, TopfId(), [](std::uint32_t) { return 0u; });
    return converted.Ok() ? unit.Commit() : converted;
}

} // namespace zerna
