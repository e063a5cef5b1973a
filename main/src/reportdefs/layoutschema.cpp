/*
 * Keeps schemes that say which rows or cost centres a report lists, in what order and format, as
 * single entries or as intervals of numbers. Lines are read from the record when needed and held
 * in m_eintraege and m_intervalle. Changes to them go through Eigene and EigeneIntervalle, which
 * read first and mark the lines as changed, and reach the record's elements with SaveDBObj, which
 * needs the record locked. Schemes without a record are built in and known by their number alone.
 * The collection at the end hands out both kinds and stores a copy of a scheme as a new record.
 */
#include "reportdefs/layoutschema.h"

#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <set>

inline namespace zerna {

namespace {

using Eintrag = TKostLayoutSchema::Eintrag;
using Intervall = TKostLayoutSchema::Intervall;

// Old schemes say in the lowest bits how a line is shown.
std::uint32_t Formatbits(std::uint32_t gespeichert) {
    // Codes 0 to 4 index the table, while 5 to 15 add no format. With 0x23 the upper 0x20 stays
    // and code 3 becomes Fett with Abstand.
    constexpr std::uint32_t codes[] = {0, TKostLayoutSchema::Kursiv, TKostLayoutSchema::Fett,
                                       TKostLayoutSchema::Fett | TKostLayoutSchema::Abstand,
                                       TKostLayoutSchema::Fett | TKostLayoutSchema::Seitenvorschub};
    const std::uint32_t code = gespeichert & 0xF;
    return (gespeichert & ~0xFu) | (code < std::size(codes) ? codes[code] : 0);
}

// The number in a text, whatever people wrote around it.
std::optional<std::uint32_t> Ziffern(const PtString& text) {
    std::string ziffern;
    // Digits from all places are joined, so "KSt 12/34" gives 1234. A caller has to split ranges
    // and lists first.
    std::ranges::copy_if(text.Utf8(), std::back_inserter(ziffern),
                         [](char zeichen) { return zeichen >= '0' && zeichen <= '9'; });
    return ParseNumber32(ziffern);
}

// Which cost centres a stored scheme selects by their settlement, by mode.
constexpr std::uint32_t auswahlBits[] = {0, 0x1, 0x2, 0x8, 0x10};
// The sum of the bits above: 0x1 + 0x2 + 0x8 + 0x10. A new mode needs its bit here too, or
// SetKStSelection would not clear it when the mode changes. 0x4 belongs to no mode and is left as
// it is.
constexpr std::uint32_t alleAuswahlBits = 0x1B;

// Moves an element up to a place; answers how far, -1 for one that there is not.
template<class T> std::int32_t Hoch(std::vector<T>& liste, std::int32_t position, std::int32_t schritte) {
    if (position < 0 || position >= std::ssize(liste)) return -1;
    // Stops at the top and takes negative steps as none. From position 4 with 2 steps the target
    // is 2, the elements at 2 and 3 slip to 3 and 4, and the answer is 2. From position 1 with 5
    // steps the answer is 1.
    const std::int32_t ziel = std::max(position - std::max(schritte, 0), 0);
    std::rotate(liste.begin() + ziel, liste.begin() + position, liste.begin() + position + 1);
    return position - ziel;
}

} // namespace

Ref<TKostLayoutSchema> TKostLayoutSchema::Kopie() const {
    Ref<TKostLayoutSchema> kopie = m_record ? MakeRef<TKostLayoutSchema>(*m_record, m_kreis)
                                            : MakeRef<TKostLayoutSchema>(m_nummer, m_typ, m_kreis);
    // Eintraege has to come before the intervals are copied, as it may call ReadRecord, which
    // fills m_intervalle as well.
    kopie->m_eintraege = Eintraege();
    kopie->m_intervalle = m_intervalle;
    kopie->m_eigeneZeilen = true;
    // Set straight into the member, because SetIntervall would also call SetFlag, and the copy is
    // built on the same record.
    kopie->m_mitIntervallen = m_mitIntervallen;
    kopie->m_kstIntervall = m_kstIntervall;
    kopie->UebernimmAuswahl(*this);
    return kopie;
}

PtString TKostLayoutSchema::GetBezeichnung() const {
    if (m_record) return m_record->m_strBezeichnung;
    switch (m_nummer) {
    case AlleStellen:
        return "alle KSt/KTr";
    case NichtAbgerechnete:
        return "alle nicht abgerechneten KSt/KTr";
    case Abgerechnete:
        return "alle abgerechneten KSt/KTr";
    default:
        return {};
    }
}

// --- which cost centres count

std::int32_t TKostLayoutSchema::GetKStSelection() const {
    if (!m_record)
        return m_nummer >= AlleStellen && m_nummer <= Abgerechnete
                   ? static_cast<std::int32_t>(m_nummer - AlleStellen)
                   : 0;
    // If several bits are set, this order decides: with 0x9 stored the mode is 3, not 1.
    for (const std::int32_t modus : {3, 4, 1, 2})
        if (Has(auswahlBits[modus])) return modus;
    return 0;
}

// A built-in scheme ignores the call, as its mode follows from its number. A mode outside the
// table clears the selection bits, just as mode 0 does.
void TKostLayoutSchema::SetKStSelection(std::int32_t modus) {
    if (!m_record || modus == GetKStSelection()) return;
    const std::uint32_t bit = modus >= 0 && modus < std::ssize(auswahlBits) ? auswahlBits[modus] : 0;
    Change(&AuswSchemaArtStellen::m_ulFlags, (m_record->m_ulFlags & ~alleAuswahlBits) | bit);
}

void TKostLayoutSchema::SetKStSearchString(const PtString& text, bool imNamen) {
    m_suche = text;
    m_sucheImNamen = imNamen;
}

void TKostLayoutSchema::SetKostCategoriesSelection(const PtString (&auswahl)[10]) {
    for (std::int32_t typ = 0; typ < 10; ++typ)
        m_kategorien[typ] = m_kreis.GetKostCategoriesMgmt()->ConvertStoreStringToStdMap(typ, auswahl[typ]);
}

// Takes text such as "2:x,5:y", which gives x to type 2 and y to type 5. A part without a colon or
// with a type from 10 up is dropped, and of a type named twice the last part counts. Types that
// are not named are passed on with an empty text, so an earlier selection does not simply stay.
void TKostLayoutSchema::SetKostCategoriesSelection(const PtString& auswahl) {
    PtString jeTyp[10];
    for (const PtString& teil : auswahl.Split(',')) {
        const std::vector<PtString> stuecke = teil.Split(':');
        const auto typ = stuecke.size() < 2 ? std::nullopt : ParseNumber32(stuecke[0].Trim());
        if (typ && *typ < 10) jeTyp[*typ] = stuecke[1];
    }
    SetKostCategoriesSelection(jeTyp);
}

PtString TKostLayoutSchema::GetKostCategoriesSelection() const {
    const TKostCategoriesMgmt& kategorien = *m_kreis.GetKostCategoriesMgmt();
    PtString text;
    for (std::int32_t typ = 0; typ < TKostCategoriesMgmt::Types; ++typ) {
        // Only entries that are true count, as the map can also hold deselected ones. A type gets
        // no line of text if none is chosen or it is not visible.
        const auto gewaehlt =
            std::ranges::count(m_kategorien[typ], true, &std::pair<const std::uint32_t, bool>::second);
        if (!kategorien.IsVisible(typ) || gewaehlt == 0) continue;
        const bool alle = gewaehlt == std::ssize(kategorien.GetKostCategories(typ)->Werte());
        text += (text.IsEmpty() ? "* " : "\r\n  ") +
                kategorien.GetTitlePerVisibleIndex(kategorien.GetVisibleIndex(typ)) + ": " +
                (alle ? PtString("Alle") : kategorien.ConvertStdMapToGuiString(typ, m_kategorien[typ]));
    }
    return text;
}

void TKostLayoutSchema::SetGrenzwert(const Grenzwert& grenzwert) {
    m_grenzwert = grenzwert.zeile ? std::optional(grenzwert) : std::nullopt;
}

void TKostLayoutSchema::UebernimmAuswahl(const TKostLayoutSchema& quelle) {
    m_suche = quelle.m_suche;
    m_sucheImNamen = quelle.m_sucheImNamen;
    std::ranges::copy(quelle.m_kategorien, m_kategorien);
    m_grenzwert = quelle.m_grenzwert;
}

// --- lines

void TKostLayoutSchema::ReadRecord() const {
    m_eintraege.clear();
    m_intervalle.clear();
    for (const Ref<AuswSchemaArtStelle>& zeile : m_record->m_setArtStelle) {
        // An element is an interval as soon as one end is not 0, otherwise a single entry.
        // SaveDBObj therefore has to write 0 to both ends of an entry.
        if (zeile->m_nVon || zeile->m_nBis)
            m_intervalle.push_back(
                {static_cast<std::uint32_t>(zeile->m_nVon), static_cast<std::uint32_t>(zeile->m_nBis)});
        else
            m_eintraege.push_back({zeile->m_ulArtStelleID, Formatbits(zeile->m_ulFormat), zeile->m_ulFlags});
    }
    SetGelesen();
}

const std::vector<Eintrag>& TKostLayoutSchema::Eintraege() const {
    if (MussLesen()) ReadRecord();
    return m_eintraege;
}
const std::vector<Intervall>& TKostLayoutSchema::GetListIntervalle() const {
    if (MussLesen()) ReadRecord();
    return m_intervalle;
}
// Hands out the list for changing. Without the read before it, a change would start from an empty
// list instead of the stored lines.
std::vector<Eintrag>& TKostLayoutSchema::Eigene() {
    (void)Eintraege();
    SetZeilenGeaendert();
    return m_eintraege;
}
// Reading through Eintraege is enough here, since ReadRecord fills both lists in one go.
std::vector<Intervall>& TKostLayoutSchema::EigeneIntervalle() {
    (void)Eintraege();
    SetZeilenGeaendert();
    return m_intervalle;
}

std::vector<std::uint32_t> TKostLayoutSchema::GetListExcl() const {
    std::set<std::uint32_t> eigene;
    for (const Eintrag& eintrag : Eintraege()) eigene.insert(eintrag.nummer);
    std::vector<std::uint32_t> andere;
    const auto sammle = [&](const auto& alle) {
        for (const auto& objekt : alle)
            if (!eigene.contains(objekt->GetNummer())) andere.push_back(objekt->GetNummer());
    };
    m_typ == Zeilen ? sammle(m_kreis.GetZeilenVerwaltung()->Alle())
                    : sammle(m_kreis.GetStellenVerwaltung()->Alle());
    return andere;
}

Eintrag TKostLayoutSchema::NeuerEintrag(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    // Cost centres and rows that are not found start with the default format, while a row that
    // exists brings its own.
    if (m_typ == Stellen || !m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok())
        return {nummer};
    return {nummer, Zeilenformat(*zeile)};
}

Status TKostLayoutSchema::Add(std::uint32_t nummer, std::int32_t position) {
    const std::vector<std::uint32_t> andere = GetListExcl();
    // The search needs ascending numbers, which GetListExcl takes over in the order of Alle. A
    // number that the unit does not have and one that the scheme already lists are both missing
    // there, so both fail.
    if (!std::ranges::binary_search(andere, nummer)) return Status::Failed;
    std::vector<Eintrag>& eintraege = Eigene();
    // A position outside the list, such as -1 or its size, appends.
    const bool mitten = position >= 0 && position < std::ssize(eintraege);
    eintraege.insert(mitten ? eintraege.begin() + position : eintraege.end(), NeuerEintrag(nummer));
    return Status::Done;
}

void TKostLayoutSchema::AddAll() {
    // GetListExcl runs once, before the loop, so the growing list does not disturb it.
    for (const std::uint32_t nummer : GetListExcl()) Eigene().push_back(NeuerEintrag(nummer));
}

Status TKostLayoutSchema::Remove(std::int32_t position) {
    if (position < 0 || position >= std::ssize(Eintraege())) return Status::Failed;
    // The lines were read by the check above and Eigene returns m_eintraege itself, so the
    // iterator belongs to the list that is erased from.
    Eigene().erase(m_eintraege.begin() + position);
    return Status::Done;
}

std::int32_t TKostLayoutSchema::Up(std::int32_t position, std::int32_t schritte) {
    return Hoch(Eigene(), position, schritte);
}

Status TKostLayoutSchema::ChangeFmt(std::int32_t position, std::uint32_t format) {
    if (position < 0 || position >= std::ssize(Eintraege())) return Status::Failed;
    Eigene()[static_cast<std::size_t>(position)].format = format;
    return Status::Done;
}

Status TKostLayoutSchema::InsertEmptyline(std::int32_t position) {
    // The empty line goes behind an existing one, so an empty list fails.
    if (position < 0 || position >= std::ssize(Eintraege())) return Status::Failed;
    Eigene().insert(m_eintraege.begin() + position + 1, Eintrag());
    return Status::Done;
}

// --- intervals

void TKostLayoutSchema::SetIntervall(bool an) {
    m_mitIntervallen = an;
    SetFlag(MitIntervallen, an);
}

// An index outside the list appends, and either way the scheme switches to intervals.
void TKostLayoutSchema::SetIntervallAt(std::int32_t index, const Intervall& intervall) {
    std::vector<Intervall>& intervalle = EigeneIntervalle();
    if (index >= 0 && index < std::ssize(intervalle))
        intervalle[static_cast<std::size_t>(index)] = intervall;
    else
        intervalle.push_back(intervall);
    SetIntervall(true);
}

Status TKostLayoutSchema::DelIntervallAt(std::int32_t index) {
    if (index < 0 || index >= std::ssize(GetListIntervalle())) return Status::Failed;
    EigeneIntervalle().erase(m_intervalle.begin() + index);
    return Status::Done;
}

// Hoch answers the distance, but here the new index is returned: from 3 with 2 steps it is 1. An
// index that does not exist gives -1.
std::int32_t TKostLayoutSchema::UpIntervall(std::int32_t index, std::int32_t schritte) {
    const std::int32_t weit = Hoch(EigeneIntervalle(), index, schritte);
    return weit < 0 ? weit : index - weit;
}

std::int32_t TKostLayoutSchema::DownIntervall(std::int32_t index) {
    if (index < 0 || index >= std::ssize(GetListIntervalle())) return -1;
    // Moving down is moving the next interval up by one. Behind the last one there is none, so the
    // call answers -1 and the index stays.
    return UpIntervall(index + 1, 1) < 0 ? index : index + 1;
}

// Replaces the intervals by those in the text: "10-20; 35" gives 10 to 20 and 35 to 35. Semicolons
// and line breaks separate like commas.
void TKostLayoutSchema::FillIntervalleByString(const PtString& text) {
    EigeneIntervalle().clear();
    SetIntervall(true);
    PtString teile = text;
    for (const char* const trenner : {";", "\n"}) teile.Replace(trenner, ",");
    for (const PtString& teil : teile.Split(',')) {
        const std::vector<PtString> enden = teil.Split('-');
        const auto bis = Ziffern(enden.back());
        // Only the last two pieces count, so "1-5-9" becomes 5 to 9. If the start has no number,
        // the end serves for both, and if the end has none, the part is dropped. Ends in falling
        // order are kept as written.
        const auto von = enden.size() > 1 ? Ziffern(enden[enden.size() - 2]) : bis;
        if (bis) m_intervalle.push_back({von.value_or(*bis), *bis});
    }
}

// --- storing

Status TKostLayoutSchema::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    // Row schemes are stored as single entries, so intervals are resolved first. Initialize has to
    // run while they still exist. Its m_liste then replaces the entries, and switching the
    // intervals off sends the code below into the branch for entries. Without intervals the
    // entries stay as they are.
    if (m_typ == Zeilen && IsIntervall()) {
        (void)Initialize(0, PtDate(0), PtDate(0));
        if (!m_intervalle.empty()) Eigene().assign(m_liste.begin(), m_liste.end());
        m_intervalle.clear();
        SetIntervall(false);
    }
    // Only one kind of line is written. Both branches set the same six fields, so an element that
    // held the other kind before keeps nothing of it, and ReadRecord can tell them apart by their
    // ends.
    if (IsIntervall())
        SetzeElemente(*m_record, m_record->m_setArtStelle, GetListIntervalle(),
                      [](AuswSchemaArtStelle& zeile, const Intervall& intervall) {
                          zeile.m_ulArtStelleID = zeile.m_ulFormat = zeile.m_ulFlags = 0;
                          zeile.m_nArt = 0;
                          zeile.m_nVon = static_cast<std::int32_t>(intervall.von);
                          zeile.m_nBis = static_cast<std::int32_t>(intervall.bis);
                      });
    else
        SetzeElemente(*m_record, m_record->m_setArtStelle, Eintraege(),
                      [&](AuswSchemaArtStelle& zeile, const Eintrag& eintrag) {
                          zeile.m_ulArtStelleID = eintrag.nummer;
                          zeile.m_nArt = m_typ + 1;
                          zeile.m_nVon = zeile.m_nBis = 0;
                          zeile.m_ulFormat = eintrag.format;
                          zeile.m_ulFlags = eintrag.flags;
                      });
    return Save();
}

std::vector<Eintrag> TKostLayoutSchema::BleibendeZeilen() const {
    if (!IsRegel()) return Eintraege();
    // Initialize works on a copy, so this scheme keeps its own lines. The copy takes the search,
    // categories and limit with it and is resolved with the same settings.
    const Ref<TKostLayoutSchema> entfaltet = Kopie();
    (void)entfaltet->Initialize(0, PtDate(0), PtDate(0));
    std::vector<Eintrag> zeilen(entfaltet->m_liste.begin(), entfaltet->m_liste.end());
    // The total of a list is no cost centre of the unit.
    std::erase_if(zeilen, [](const Eintrag& zeile) { return zeile.nummer >= TKostStelleExt::Gesamt; });
    return zeilen;
}

// Intervals are replaced but entries are appended, so the target is expected to have none yet.
// With pruefen, numbers that the unit does not know are left out with an error message for each,
// and the result is still Done.
Status TKostLayoutSchema::CopyData(const TKostLayoutSchema& quelle, bool pruefen) {
    if (m_typ == Stellen || quelle.m_record) // built-in row schemes have no names of their own
        SetBezeichnung(quelle.GetBezeichnung());
    SetKStSelection(quelle.GetKStSelection());
    SetIntervall(quelle.IsIntervall());
    EigeneIntervalle() = quelle.GetListIntervalle();
    const auto gibtEs = [&](std::uint32_t nummer) {
        const auto gesucht = static_cast<std::int32_t>(nummer);
        Ref<TKostZeile> zeile;
        Ref<TKostStelle> stelle;
        // 0 marks an empty line, which no lookup would find, so it passes without one.
        return nummer == 0 || (m_typ == Zeilen ? m_kreis.GetZeile(zeile.Out(), gesucht).Ok()
                                               : m_kreis.GetStelle(stelle.Out(), gesucht).Ok());
    };
    for (const Eintrag& eintrag : quelle.BleibendeZeilen()) {
        if (!pruefen || gibtEs(eintrag.nummer))
            Eigene().push_back(eintrag);
        else
            GetMessageQueue().Error() << (m_typ == Zeilen ? "Zeile " : "Kostenstelle/Bereich ")
                                      << eintrag.nummer << " nicht gefunden.";
    }
    return Status::Done;
}

// --- those of a unit

Status TKostLayoutSchemen::Step(std::int32_t& position, TObject*& out) {
    const std::int32_t eigene = TSchemen::GetNum();
    if (position < eigene) return TSchemen::Step(position, out);
    out = nullptr;
    if (position >= GetNum()) return Status::EndOfSet;
    // Built-in schemes follow the stored ones. With 4 stored, position 5 gives AlleStellen + 1 and
    // moves on to 6.
    const auto nummer = TKostLayoutSchema::AlleStellen + static_cast<std::uint32_t>(position++ - eigene);
    out = MakeRef<TKostLayoutSchema>(nummer, m_typ, m_kreis).Release();
    return Status::Done;
}

Status TKostLayoutSchemen::Get(std::uint32_t nummer, TKostLayoutSchema*& out) const {
    out = nullptr;
    // From ErstesEingebautes up a scheme is made from its number alone and no record is looked
    // for, so NotFound can only concern smaller numbers.
    const bool eingebaut = nummer >= TKostLayoutSchema::ErstesEingebautes;
    AuswSchemaArtStellen* const record = eingebaut ? nullptr : FindNr(nummer);
    if (!record && !eingebaut) return Status::NotFound;
    out = (record ? Make(*record) : MakeRef<TKostLayoutSchema>(nummer, m_typ, m_kreis)).Release();
    return Status::Done;
}

Status TKostLayoutSchemen::CreateLayoutSchemaForDB(const TKostLayoutSchema& quelle, std::uint32_t nummer,
                                                   TKostLayoutSchema*& out) {
    out = nullptr;
    PtBase* const base = m_kreis.GetStammBase(m_art);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    Ref<TKostLayoutSchema> neues;
    Status created = CreateLayoutSchema(nummer, neues.Out());
    if (!created.Ok()) return created;
    // SaveDBObj fails on a record that is not locked, so the lock has to be held before it.
    // Declared after unit and neues, it is also released before they go.
    const RecordLock lock(neues->GetRecord());
    created = neues->CopyData(quelle, false);
    if (created.Ok()) created = neues->SaveDBObj();
    // Each step runs only if the one before succeeded, and out is set after the commit. On failure
    // the caller gets the first bad status and a null pointer, and nothing is committed here.
    if (created.Ok()) created = unit.Commit();
    if (created.Ok()) out = neues.Release();
    return created;
}

} // namespace zerna
