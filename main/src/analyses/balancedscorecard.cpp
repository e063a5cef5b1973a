/*
 * Holds a scorecard in memory as a fixed array of groups with their lines and measures, and moves
 * it to and from the XML text in its record. The setters change only m_gruppen; SaveXMLContent
 * writes that into the record's text, and SaveDBObj then stores the record, for which it must be
 * locked. m_gespeichert keeps the groups as last loaded or stored, so that LockObject can tell own
 * changes from those that came with the record. m_lesbar bars saving while stored text could not
 * be read.
 */
#include "analyses/balancedscorecard.h"

#include "cfgsvc/destinations.h"
#include "fwcore/tmandant.h"
#include "kartenxml.h"
#include "project/change.h"
#include "project/tkostprojectimp.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr const char* standardname = "Balanced Scorecard";

// What a new card shows.
constexpr const char* standardgruppen[] = {"Rentabilität", "Liquidität", "Vermögen", "Soft Facts"};

// The group counts from 0 and the files from 1, so group 0 gets Kuvestr1.png. The placeholder
// stays in the stored name, and GetGroupBMP resolves it on reading.
PtString Standardbild(std::int32_t gruppe) {
    return "$(PLAVPATH)import\\kost\\Kuvestr" + PtString(gruppe + 1) + ".png";
}
// 3011 is the first one of the first group.
std::int32_t Standardkennzahl(std::int32_t gruppe, std::int32_t zeile) {
    return (301 + gruppe) * 10 + zeile + 1;
}

} // namespace

// The project may be left out, as ConvertToThis does; SetGroupStandard then takes the schema for
// projects that are not compact. A record without text is no error here: the card starts without
// content for the caller to fill.
TKostBalancedScoreCard::TKostBalancedScoreCard(KostBalancedScoreCard* record, TKostProjectImp* project)
    : m_record(Ref<KostBalancedScoreCard>::Hold(record))
    , m_project(Ref<TKostProjectImp>::Hold(project)) {
    (void)LoadXMLContent(); // says so itself, and is not saved then
}

TKostBalancedScoreCard::~TKostBalancedScoreCard() = default;

// Gives two entries for each line that refers to cost accounting, one for its row and one for its
// cost centre. Lines whose definition cannot be scanned or points elsewhere are left out. A number
// used by several lines appears as often as it is used.
std::vector<Nennung> TKostBalancedScoreCard::GetNennungen() const {
    std::vector<Nennung> nennungen;
    for (const sBSCGroup& gruppe : m_gruppen) {
        for (const sBSCLine& zeile : gruppe.zeilen) {
            WerteDefinition werte;
            TIdentifikation zelle, bis;
            const bool inKost = ScanFrom(zeile.definition, werte, zelle, bis).Ok() && zelle.IsKost();
            if (!inKost) continue;
            // 1 for art 5 and 0 for the others; TauscheKreise swaps the two.
            const std::int32_t kreis = zelle.art == 5;
            nennungen.push_back({Nummernart::Zeile, zelle.zeile.ToUInt32(), kreis});
            nennungen.push_back({Nummernart::Stelle, zelle.kst.ToUInt32(), kreis});
        }
    }
    return nennungen;
}

Status TKostBalancedScoreCard::TauscheKreise() {
    // With nothing to swap the card is neither locked nor stored. An unreadable card must not pass
    // for one without references, hence Failed there.
    if (GetNennungen().empty()) return m_lesbar ? Status::Done : Status::Failed;
    return EditObject(*this, [&] {
        for (sBSCGroup& gruppe : m_gruppen) {
            for (sBSCLine& zeile : gruppe.zeilen) {
                WerteDefinition werte;
                TIdentifikation zelle, bis;
                if (!ScanFrom(zeile.definition, werte, zelle, bis).Ok() || !zelle.IsKost()) continue;
                // 4 becomes 5 and 5 becomes 4, so a second run brings the first state back.
                zelle.art = zelle.art == 4 ? 5 : 4;
                SetzeDefinition(zeile, PrintTo(werte, zelle, zelle));
            }
        }
    });
}

// --- the record

Status TKostBalancedScoreCard::LockObject() {
    // Somebody else may have stored the card since it was loaded, so the text of the locked record
    // is compared with m_gespeichert, part by part. A new name in a group thus leaves its lines
    // and measures alone. Parts that differ go to TakeOver together with the present and the last
    // stored state.
    if (const Status locked = LockOnce(m_record.Get()); !locked.Ok()) return locked;
    QZXMLTree xml;
    // The lock is held all the same, only nothing is merged. Whether the card may be saved is
    // decided by m_lesbar in SaveDBObj.
    if (!xml.ReadText(m_record->m_strXML).Ok()) return Status::Done;
    const std::array<sBSCGroup, Gruppen> neue = analyses::ReadGruppen(*xml.GetRootItem());
    for (std::size_t i = 0; i < neue.size(); ++i) {
        // Lines that nobody changed keep their ids and figures.
        const auto uebernimm = [&](auto teil) {
            if (!(neue[i].*teil == m_gespeichert[i].*teil))
                TakeOver(m_gruppen[i].*teil, m_gespeichert[i].*teil, neue[i].*teil);
        };
        uebernimm(&sBSCGroup::name);
        uebernimm(&sBSCGroup::bild);
        uebernimm(&sBSCGroup::zeilen);
        uebernimm(&sBSCGroup::massnahmen);
    }
    TakeOver(m_version, m_gespeicherteVersion, xml.GetInt("Version", 0));
    return Status::Done;
}

Status TKostBalancedScoreCard::UnLockObject() {
    return UnLockOnce(m_record.Get());
}

Status TKostBalancedScoreCard::SaveDBObj(TransKontext*) {
    // Without the lock the merge in LockObject has not taken place, and a save could overwrite
    // what others stored.
    if (!IsLocked(m_record.Get()) || !m_lesbar) return Status::Failed;
    Status saved = SaveXMLContent();
    if (saved.Ok()) saved = SaveRecord(m_record.Get());
    // Only after the record is stored: if it were done earlier, a failed save would leave own
    // changes looking like stored ones to the next LockObject.
    if (saved.Ok()) MerkeGespeichertes();
    return saved;
}

Status TKostBalancedScoreCard::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

// The edit itself is empty, because the changes were already made in memory by the setters.
// LoadDefaultSettings and Convert end with it.
Status TKostBalancedScoreCard::Sichere() {
    return EditObject(*this, [] {});
}

Status TKostBalancedScoreCard::LoadXMLContent() {
    // Returns before m_lesbar is touched, so an empty record does not count as unreadable and a
    // new card can still be saved.
    if (!m_record || m_record->m_strXML.IsEmpty()) return Status::Failed;
    QZXMLTree xml;
    const Status read = xml.ReadStored(m_record->m_strXML, "Die Scorecard " + PtString(GetNummer()));
    // When reading fails, this makes SaveXMLContent and SaveDBObj refuse, so the stored text is
    // not replaced by a card without content.
    m_lesbar = read.Ok();
    if (!read.Ok()) return read;
    Lies(xml);
    MerkeGespeichertes();
    return Status::Done;
}

// Does not call MerkeGespeichertes, since the XML may come from a file or another card and not be
// stored yet. Setting m_lesbar lets a card whose own text was unreadable be saved again with the
// new content.
void TKostBalancedScoreCard::Lies(const QZXMLTree& xml) {
    m_version = xml.GetInt("Version", 0);
    m_gruppen = analyses::ReadGruppen(*xml.GetRootItem());
    m_lesbar = true;
}

// Fills only the text of the record in memory. Storing the record is left to SaveDBObj, or to the
// caller for a new one.
Status TKostBalancedScoreCard::SaveXMLContent() {
    if (!m_record || !m_lesbar) return Status::Failed;
    return analyses::WriteKarte(m_gruppen, m_version).WriteText(m_record->m_strXML);
}

// The text of the record, not m_gruppen: what setters changed shows up here only after
// SaveXMLContent.
Status TKostBalancedScoreCard::GetXMLContent(PtString& xml) const {
    if (!m_record) return Status::Failed;
    xml = m_record->m_strXML;
    return Status::Done;
}

Status TKostBalancedScoreCard::SetXMLContent(const PtString& text) {
    QZXMLTree xml;
    const Status read = xml.ReadText(text);
    return read.Ok() ? Uebernimm(xml) : read;
}

Status TKostBalancedScoreCard::LoadFile(const Path& datei) {
    QZXMLTree xml;
    const Status read = xml.ReadFile(datei);
    return read.Ok() ? Uebernimm(xml) : read;
}

// The check comes before Lies, so XML that is no card leaves the present content as it was. The
// record then gets the text as WriteKarte forms it, not the text that was read.
Status TKostBalancedScoreCard::Uebernimm(const QZXMLTree& xml) {
    if (!m_record || !analyses::IsKarte(xml)) return Status::Failed;
    Lies(xml);
    return SaveXMLContent();
}

// Names and pictures of the groups stay. m_gespeichert is not touched, so a card emptied this way
// differs from its stored state, and saving it would store groups without lines.
void TKostBalancedScoreCard::ClearCache() {
    for (sBSCGroup& gruppe : m_gruppen) {
        gruppe.zeilen.clear();
        gruppe.massnahmen.clear();
    }
}

// --- the card

PtString TKostBalancedScoreCard::BezeichnungOf(const KostBalancedScoreCard* record) {
    // Number 0 is the standard card, whose name is fixed and not taken from the record.
    return record && record->m_ulNummer ? record->m_strBezeichnung : standardname;
}

Status TKostBalancedScoreCard::SetBezeichnung(const PtString& name) {
    if (!m_record) return Status::Failed;
    const bool hasName = GetNummer() != 0;
    // The standard card has no name of its own, so any that its record still carries is cleared
    // even though the call fails.
    m_record->m_strBezeichnung = hasName ? name : PtString();
    return hasName ? Status::Done : Status::Failed;
}

std::uint32_t TKostBalancedScoreCard::GetNummer() const {
    return m_record ? m_record->m_ulNummer : 0;
}

Status TKostBalancedScoreCard::SetNummer(std::uint32_t nummer) {
    // Keeps the standard card at its number. GetNummer is 0 without a record too, so m_record can
    // be used below.
    if (GetNummer() == 0) return Status::Failed;
    m_record->m_ulNummer = nummer;
    return Status::Done;
}

// --- groups

Status TKostBalancedScoreCard::GetGroupName(PtString& name, std::int32_t gruppe) const {
    const sBSCGroup* const found = GetGruppe(gruppe);
    name = found ? found->name : PtString();
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::SetGroupName(const PtString& name, std::int32_t gruppe) {
    sBSCGroup* const found = GetGruppe(gruppe);
    if (!found) return Status::Failed;
    found->name = name;
    return Status::Done;
}

Status TKostBalancedScoreCard::GetGroupBMP(PtString& datei, std::int32_t gruppe) const {
    const sBSCGroup* const found = GetGruppe(gruppe);
    datei = found ? CDestinationManager::Resolve(found->bild) : PtString();
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::SetGroupBMP(const PtString& datei, std::int32_t gruppe) {
    sBSCGroup* const found = GetGruppe(gruppe);
    if (!found) return Status::Failed;
    // The counterpart of Resolve in GetGroupBMP: callers deal in full paths, the card keeps the
    // short form.
    found->bild = CDestinationManager::Shorten(datei);
    return Status::Done;
}

Status TKostBalancedScoreCard::MoveGroup(std::int32_t von, std::int32_t nach) {
    if (!GetGruppe(von) || !GetGruppe(nach)) return Status::Failed;
    const auto alt = m_gruppen.begin() + von, neu = m_gruppen.begin() + nach;
    // The groups in between move up or down by one instead of two groups changing places. Moving 3
    // to 1 turns 0 1 2 3 into 0 3 1 2, and moving 0 to 2 turns it into 1 2 0 3. With equal
    // positions nothing moves.
    nach < von ? std::rotate(neu, alt, alt + 1) : std::rotate(alt, alt + 1, neu + 1);
    return Status::Done;
}

// Changes memory only; the caller stores it. Missing lines are added up to Standardzeilen, and
// lines beyond that stay as they are.
Status TKostBalancedScoreCard::SetGroupStandard(std::int32_t gruppe) {
    sBSCGroup* const found = GetGruppe(gruppe);
    if (!found) return Status::Failed;
    found->name = standardgruppen[gruppe];
    found->bild = Standardbild(gruppe);
    const std::int32_t schema = m_project && m_project->IsCompact() ? 4 : 3;
    if (found->zeilen.size() < Standardzeilen) found->zeilen.resize(Standardzeilen);
    for (std::int32_t i = 0; i < Standardzeilen; ++i) {
        // Resets just the Einstellung part of the line; what sBSCLine declares itself is kept. It
        // has to come before SetDefinition, or it could undo what that sets.
        static_cast<Einstellung&>(found->zeilen[static_cast<std::size_t>(i)]) = {};
        (void)SetDefinition("Kennzahlen", Standardkennzahl(gruppe, i), schema, {gruppe, i}, true);
    }
    return Status::Done;
}

Status TKostBalancedScoreCard::LoadDefaultSettings() {
    for (std::int32_t gruppe = 0; gruppe < Gruppen; ++gruppe) (void)SetGroupStandard(gruppe);
    return Sichere();
}

std::int32_t TKostBalancedScoreCard::GetCodeCount(std::int32_t gruppe) const {
    const sBSCGroup* const found = GetGruppe(gruppe);
    return found ? static_cast<std::int32_t>(found->zeilen.size()) : 0;
}

// --- tasks

std::vector<TKostBalancedScoreCard::sBSCMeasure>
TKostBalancedScoreCard::GetMeasures(std::int32_t gruppe) const {
    const sBSCGroup* const found = GetGruppe(gruppe);
    return found ? found->massnahmen : std::vector<sBSCMeasure>();
}

bool TKostBalancedScoreCard::AreMeasuresAvailable(bool nurFaellige) const {
    const auto zaehlt = [&](const sBSCMeasure& massnahme) {
        // Without nurFaellige a finished measure counts as well. With it only open ones count,
        // from the day they are due.
        return !nurFaellige || (!massnahme.erledigt && massnahme.faellig <= PtDate::Today());
    };
    return std::ranges::any_of(
        m_gruppen, [&](const sBSCGroup& gruppe) { return std::ranges::any_of(gruppe.massnahmen, zaehlt); });
}

// --- lines

Status TKostBalancedScoreCard::AddNewBSCLine(std::int32_t gruppe, VxGUID& id) {
    sBSCGroup* const found = GetGruppe(gruppe);
    if (!found) return Status::Failed;
    id = found->zeilen.emplace_back().id;
    return Status::Done;
}

// Leaves a group that has lines alone. An unknown group counts 0 lines and fails in AddNewBSCLine.
Status TKostBalancedScoreCard::CreateEmptyCodeLine(std::int32_t gruppe) {
    VxGUID id;
    return GetCodeCount(gruppe) ? Status(Status::Done) : AddNewBSCLine(gruppe, id);
}

Status TKostBalancedScoreCard::RemoveBSCLine(const VxGUID& id) {
    const auto hatId = [&](const sBSCLine& zeile) { return zeile.id == id; };
    // The search erases as it goes and stops at the first group that had a line with this id.
    const bool removed = std::ranges::any_of(
        m_gruppen, [&](sBSCGroup& gruppe) { return std::erase_if(gruppe.zeilen, hatId) != 0; });
    return removed ? Status::Done : Status::Failed;
}

VxGUID TKostBalancedScoreCard::GetObjectId(std::int32_t gruppe, std::int32_t position) const {
    const sBSCLine* const zeile = GetBSCLine({gruppe, position});
    return zeile ? zeile->id : VxGUID();
}

// An id, if given, wins over group and position and is looked up in all groups. GetCodeCount is 0
// for an unknown group, so the range check also covers the access to GetGruppe. The pointer leads
// into the vector of the group and no longer holds once lines are added or removed there.
const TKostBalancedScoreCard::sBSCLine* TKostBalancedScoreCard::GetBSCLine(const Zeile& zeile) const {
    if (!zeile.m_id) {
        const bool exists = zeile.m_position >= 0 && zeile.m_position < GetCodeCount(zeile.m_gruppe);
        return exists ? &GetGruppe(zeile.m_gruppe)->zeilen[static_cast<std::size_t>(zeile.m_position)]
                      : nullptr;
    }
    for (const sBSCGroup& gruppe : m_gruppen) {
        const auto found = std::ranges::find(gruppe.zeilen, *zeile.m_id, &sBSCLine::id);
        if (found != gruppe.zeilen.end()) return &*found;
    }
    return nullptr;
}

Status TKostBalancedScoreCard::GetName(PtString& name, const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    name = {};
    // A line without a definition has nothing to name, even if SetName gave it a name.
    // GetDefinitionString, in contrast, succeeds for it with an empty text.
    if (!found || found->definition.IsEmpty()) return Status::Failed;
    name = found->individuell ? found->name : found->text;
    return Status::Done;
}

Status TKostBalancedScoreCard::GetNames(PtString& name, PtString& text, PtString& zusatz, bool& individuell,
                                        const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    name = text = zusatz = {};
    individuell = false;
    if (!found || found->definition.IsEmpty()) return Status::Failed;
    name = found->name;
    text = found->text;
    zusatz = found->zusatz;
    individuell = found->individuell;
    return Status::Done;
}

Status TKostBalancedScoreCard::SetName(const PtString& name, bool individuell, const Zeile& zeile) {
    sBSCLine* const found = Find(zeile);
    if (!found) return Status::Failed;
    found->name = name;
    found->individuell = individuell;
    return Status::Done;
}

Status TKostBalancedScoreCard::GetDefinitionString(PtString& definition, const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    definition = found ? found->definition : PtString();
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::SetDefinition(const PtString& art, const PtString& code1,
                                             const PtString& code2, const Zeile& zeile, bool rechnen) {
    sBSCLine* const found = Find(zeile);
    const PtString definition = Encode(art, code1, code2);
    if (!found || definition.IsEmpty()) return Status::Failed;
    // An unchanged definition leaves the line as it is and calculates nothing, even with
    // `rechnen`.
    if (found->definition == definition) return Status::Done;
    SetzeDefinition(*found, definition);
    for (const std::int32_t monat : {0, 1})
        if (rechnen) (void)SetDefinition(definition, zeile, monat); // where it has no figure, GetWert says so
    return Status::Done;
}

} // namespace zerna
