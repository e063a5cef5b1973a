// The settings of a consolidation: a head record for the whole, and one for each member.
#include "consolidation/konsolidierung.h"

#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/mandanten.h"
#include "toechter.h"

#include <algorithm>

inline namespace zerna {

using namespace consolidation;

namespace {

// Of the head record's flags; the lowest bits are how cost centres are mapped.
constexpr std::uint32_t Zuordnung = 0xF, FuerAlle = 0x80000000, AnlageKSt = 0x20000000,
                        AnlageKoA = 0x10000000, Gesamtkosten = 0x08000000, AbgleichBez = 0x04000000;
// Number 0 marks the head record among the member records, which is why AddMandant refuses it.
constexpr std::uint32_t kopfnummer = 0;

using Toechter = std::map<std::uint32_t, std::vector<KostKonsEntry>>;

// Who can't be read is a member, too.
void SammleToechter(Toechter& out, TKostKreis& kreis, const TKostKreis& gruppe,
                    std::set<PtObjectId>& gesehene) {
    // gesehene holds the ids of the units already walked, so a unit reached on two paths is
    // expanded once, and groups that contain each other don't recurse forever.
    if (!kreis.IsKonsolidiert() || !gesehene.insert(kreis.GetRecord()->Id()).second) return;
    PtOnDemandSet<KostKonsMandant> records;
    (void)LiesMitglieder(MitgliederOrt(kreis), records);
    for (const Ref<KostKonsMandant>& record : records) {
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        const bool lesbar = OeffneProjekt(record->m_ulNummer, mandant, projekt).Ok();
        // The currency is compared with that of the topmost group, not of the unit directly above.
        // A member with another one is left out on this path, along with what lies below it.
        if (lesbar && !HasWaehrungVon(*projekt, gruppe)) continue;
        // Entries of one member found under several groups are joined under its number, duplicates
        // included.
        std::vector<KostKonsEntry>& stellen = out[record->m_ulNummer];
        stellen.insert(stellen.end(), record->m_setEntries.begin(), record->m_setEntries.end());
        for (const KostKonsEntry& eintrag : record->m_setEntries)
            if (TKostKreis* const seiner = lesbar ? projekt->GetKostKreis(eintrag.Kreis) : nullptr)
                SammleToechter(out, *seiner, gruppe, gesehene);
    }
}

} // namespace

// Walks down from kreis through groups within groups. The result is empty if kreis itself isn't
// consolidated.
std::map<std::uint32_t, std::vector<KostKonsEntry>> GetTochtermandanten(TKostKreis& kreis) {
    Toechter toechter;
    std::set<PtObjectId> gesehene;
    SammleToechter(toechter, kreis, kreis, gesehene);
    return toechter;
}

// Loads the settings and holds the lock on the head record for the object's lifetime. A failed
// lock doesn't end the reading: the settings can still be looked at, but PruefeVorSave then
// refuses to save them.
TKostKonsolidierung::TKostKonsolidierung(TKostKreis& kreis)
    : m_kreis(kreis) {
    const Stammort ort = MitgliederOrt(kreis);
    if (!ort) return;
    PtAllSet<KostKonsMandant> alle(*ort.base);
    (void)alle.SortByIndex("KostKonsMandantIdx");
    (void)alle.SearchOrCreate(m_kopf.Out(), ort.topf, kopfnummer);
    m_gesperrt = LockOnce(m_kopf.Get()).Ok();
    if (m_kopf) LiesKopf();
    PtOnDemandSet<KostKonsMandant> records;
    // A failed read is only kept here. Saving and both kinds of run return it before they do
    // anything, because they would take a shortened list for the whole.
    m_gelesen = LiesMitglieder(ort, records);
    for (const Ref<KostKonsMandant>& record : records)
        m_mandanten.push_back(MakeRef<TKostKonsMandant>(*record, *this));
    m_gelesen |= AnswerFailedReadOf(*ort.base); // a list that ended early
}

TKostKonsolidierung::~TKostKonsolidierung() {
    // Only a lock that this object got itself is given back.
    if (m_gesperrt) (void)UnLockOnce(m_kopf.Get());
}

void TKostKonsolidierung::LiesKopf() {
    // 0xA0000002, for example, gives mapping 2 with m_global and anlageKSt set, and the other
    // three switches false.
    const std::uint32_t flags = m_kopf->m_ulFlags;
    m_zuordnung = static_cast<KStZuordnung>(flags & Zuordnung);
    m_global = flags & FuerAlle;
    m_auftrag.anlageKSt = flags & AnlageKSt;
    m_auftrag.anlageKoA = flags & AnlageKoA;
    m_auftrag.gesamtkosten = flags & Gesamtkosten;
    m_auftrag.abgleichBez = flags & AbgleichBez;
}

// --- the cursor

// Whoever leaves a member without cost centres leaves nothing behind. The cursor then stands before its
// successor.
void TKostKonsolidierung::VerlasseLeeren() {
    if (m_cursor < 0 || !m_mandanten[static_cast<std::size_t>(m_cursor)]->IsEmpty()) return;
    // The index is taken before the decrement. With the cursor on an empty member 2, that member
    // goes, its successor slides to index 2 and the cursor becomes 1, so that one step forward
    // reaches the successor.
    m_mandanten.erase(m_mandanten.begin() + m_cursor--);
}

// The cursor is set only once the position is known to be valid, so a failed move leaves it where
// it was and out null. On success the caller gets a reference of its own.
Status TKostKonsolidierung::GeheZu(std::int32_t position, TKostKonsMandant*& out) {
    out = nullptr;
    if (position < 0 || position >= std::ssize(m_mandanten)) return Status::Failed;
    m_cursor = position;
    out = Ref(m_mandanten[static_cast<std::size_t>(position)]).Release();
    return Status::Done;
}

Status TKostKonsolidierung::GetFirst(TKostKonsMandant*& out) {
    VerlasseLeeren();
    return GeheZu(0, out);
}
Status TKostKonsolidierung::GetLast(TKostKonsMandant*& out) {
    VerlasseLeeren();
    return GeheZu(static_cast<std::int32_t>(std::ssize(m_mandanten)) - 1, out);
}
// Past the end, or while the cursor has no place yet, this goes to the last member and answers 1.
// An empty list gives 1 as well, with out null.
Status TKostKonsolidierung::GetNext(TKostKonsMandant*& out) {
    constexpr Status ende = 1;
    // Noted before the removal: dropping an empty first member leaves the cursor at -1, which must
    // still lead to its successor at 0 and not pass for a cursor without a place.
    const bool steht = m_cursor >= 0;
    VerlasseLeeren();
    if (steht && GeheZu(m_cursor + 1, out).Ok()) return Status::Done;
    (void)GetLast(out);
    return ende;
}
Status TKostKonsolidierung::GetPrev(TKostKonsMandant*& out) {
    // Computed before the removal, which moves the cursor back itself. From an empty member 3 the
    // target is 2; subtracting afterwards would skip to 1.
    const std::int32_t davor = m_cursor - 1;
    VerlasseLeeren();
    return GeheZu(davor, out);
}

Status TKostKonsolidierung::GetMandant(TKostKonsMandant*& out, std::uint32_t nummer) {
    constexpr Status stehtDort = 1;
    const auto found = std::ranges::find(m_mandanten, nummer, &TKostKonsMandant::GetNummer);
    // For a number that isn't in the list this is the size of the list, which GeheZu refuses.
    const auto position = static_cast<std::int32_t>(found - m_mandanten.begin());
    // Has to be compared before GeheZu moves the cursor, since after a successful move the two are
    // equal anyway.
    const bool dort = position == m_cursor;
    const Status gegangen = GeheZu(position, out);
    return gegangen.Ok() && dort ? stehtDort : gegangen;
}

Status TKostKonsolidierung::AddMandant(TKostKonsMandant*& out, std::uint32_t nummer) {
    // -1 is no valid position, so the caller gets Failed and a null out.
    if (nummer == kopfnummer) return GeheZu(-1, out);
    if (const Status found = GetMandant(out, nummer); found != Status::Failed) return found;
    // The search needs the members in ascending order of number, and inserting at the place found
    // keeps them so: 7 goes between 5 and 9.
    const auto platz = std::ranges::lower_bound(m_mandanten, nummer, {}, &TKostKonsMandant::GetNummer);
    const auto neuer = m_mandanten.insert(platz, MakeRef<TKostKonsMandant>(nummer, *this));
    return GeheZu(static_cast<std::int32_t>(neuer - m_mandanten.begin()), out);
}

// --- how cost centres are mapped

void TKostKonsolidierung::SetKStMapping(KStZuordnung zuordnung) {
    m_zuordnung = zuordnung;
    // While one mapping holds for all, the members keep their own; otherwise the member at the
    // cursor takes the new one too.
    if (!m_global && m_cursor >= 0) m_mandanten[static_cast<std::size_t>(m_cursor)]->SetKStMapping(zuordnung);
}

void TKostKonsolidierung::CopyKStMapping() {
    // The mapping of the member at the cursor is the pattern for all; without a cursor it is that
    // of the head.
    const KStZuordnung zuordnung =
        m_cursor >= 0 ? m_mandanten[static_cast<std::size_t>(m_cursor)]->GetKStMapping() : m_zuordnung;
    for (const Ref<TKostKonsMandant>& mandant : m_mandanten) mandant->SetKStMapping(zuordnung);
}

// --- saving

Status TKostKonsolidierung::PruefeVorSave(bool nurKopf) const {
    if (!m_gesperrt) return Status::Failed;
    if (!m_gelesen.Ok()) return m_gelesen; // who is missing in the list would be deleted
    for (const Ref<TKostKonsMandant>& mandant : m_mandanten) {
        // This runs before the unit of work begins, so a refusal leaves nothing written. Unchanged
        // members aren't checked again, and none are if only the head is to be saved.
        if (nurKopf || !mandant->m_geaendert || !mandant->EntriesValid()) continue;
        if (const Status ohneKreis = PruefeAufKreis(*mandant, m_kreis); !ohneKreis.Ok()) return ohneKreis;
    }
    return Status::Done;
}

// Head and members share one unit of work, and any failure returns without the commit.
Status TKostKonsolidierung::Save2DB(bool nurKopf) {
    if (const Status ready = PruefeVorSave(nurKopf); !ready.Ok()) return ready;
    UnitOfWork unit(m_kopf->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    // The flags are built anew, so other bits in the record don't survive a save. The mapping
    // isn't masked here and has to fit in the lowest four bits, or LiesKopf would read another
    // one.
    m_kopf->m_ulFlags = static_cast<std::uint32_t>(m_zuordnung) | (m_global ? FuerAlle : 0) |
                        (m_auftrag.anlageKSt ? AnlageKSt : 0) | (m_auftrag.anlageKoA ? AnlageKoA : 0) |
                        (m_auftrag.gesamtkosten ? Gesamtkosten : 0) |
                        (m_auftrag.abgleichBez ? AbgleichBez : 0);
    Status saved = m_kopf->Store();
    if (saved.Ok() && !nurKopf) saved = SpeichereMandanten();
    return saved.Ok() ? unit.Commit() : saved;
}

Status TKostKonsolidierung::SpeichereMandanten() {
    PtBase& base = m_kopf->Base();
    PtAllSet<KostKonsMandant> alle(base);
    (void)alle.SortByIndex("KostKonsMandantIdx");
    PtOnDemandSet<KostKonsMandant> records;
    Status saved = LiesMitglieder({&base, m_kopf->m_TopfKK}, records);
    for (const Ref<KostKonsMandant>& record : records) {
        const auto found = std::ranges::find(m_mandanten, record->m_ulNummer, &TKostKonsMandant::GetNummer);
        // A member dropped from the list, or left without valid entries, loses its record.
        if (found == m_mandanten.end() || !(*found)->EntriesValid()) saved |= record->Delete();
    }
    for (const Ref<TKostKonsMandant>& mandant : m_mandanten) {
        // Deleting goes on after a failure, storing doesn't; a failure in either keeps Save2DB
        // from committing.
        if (!saved.Ok()) break;
        if (!mandant->EntriesValid()) continue;
        Ref<KostKonsMandant> record;
        saved = alle.SearchOrCreate(record.Out(), m_kopf->m_TopfKK, mandant->GetNummer());
        if (!saved.Ok()) break;
        mandant->ToDb(*record);
        saved = record->Store();
    }
    return saved;
}

// --- the report on changes of master data

void TKostKonsolidierung::GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit,
                                         std::int32_t sortierung) const {
    struct Zeile : Stempel {
        std::uint32_t m_ulNummer;
        PtString m_strBezeichnung;
    };
    std::vector<Zeile> zeilen;
    for (const Ref<TKostKonsMandant>& mandant : m_mandanten)
        zeilen.push_back({mandant->GetStempel(), mandant->GetNummer(), {}});
    std::vector<const Zeile*> alle;
    // The pointers are taken only when zeilen is complete, as a later push_back could move the
    // rows and leave them dangling.
    for (const Zeile& zeile : zeilen) alle.push_back(&zeile);
    std::ranges::move(StammProtokoll(alle, seit, sortierung, 1, [](const Zeile&) { return PtString(); }),
                      std::back_inserter(out));
}

} // namespace zerna
