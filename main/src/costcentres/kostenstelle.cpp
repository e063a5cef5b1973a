/*
 * Wraps the record of a cost centre with its names, settlement, categories, forecasts, stamps and
 * export line, and decides which users may see it. Reading goes through Get(), which also answers
 * when there is no record. An edit runs from LockObject() over the setters to SaveDBObj(), which
 * completes the record and stores it in a unit of work. The allocation line and the allowed users
 * take a shorter way and are stored at once. The functions on visibility combine the rights of the
 * current user with the names kept in the record.
 */
#include "costcentres/kostenstelle.h"

#include "costcentres/kostcategories.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/namen.h"
#include "project/rechte.h"
#include "project/stammprotokoll.h"
#include "rows/wertart.h"
#include "utilbox/csvfield.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

namespace {

// The forecast that continues the plan, for who has none of its own.
constexpr std::uint16_t planFortsetzung = 6;
// Marks a forecast slot without a value of its own; GetDefaultPrognose() puts a default in its
// place.
constexpr std::uint16_t keinePrognose = 0xFFFF;

} // namespace

// Copies the values at this moment, so a list entry does not follow later changes to the cost
// centre.
TKostStellenItem::TKostStellenItem(const TKostStelle& stelle)
    : m_ulNummer(stelle.GetNummer())
    , m_strBezeichnung(stelle.GetBezeichnung(-1))
    , m_bBereich(stelle.IsBereich())
    , m_nTraegerFkt(stelle.GetTraegerFkt())
    , m_strVerantwortlicher(stelle.GetVerantwortlicher())
    , m_ulLeitKst(stelle.GetLeitKst())
    , m_bVortrag(stelle.IsVortrag())
    , m_bIntervall(stelle.GetIntervall()) {
    m_bAbgerechnet = stelle.GetAbgerechnet(m_dateAbgerechnet);
    stelle.GetKurzBez(m_strKurzBez, -1);
    for (std::int32_t i = 0; i < TKostStelle::Kategorien; ++i)
        m_ulKostCategory[i] = stelle.GetKostCategory(i);
}

// Orders by number whatever column is asked for, and treats items of another kind as equal. The
// numbers are unsigned, so a plain difference would not show which one is smaller.
int TKostStellenItem::Compare(const TSortableItem* other, std::int32_t) const {
    const auto* item = dynamic_cast<const TKostStellenItem*>(other);
    if (!item || item->m_ulNummer == m_ulNummer) return 0;
    return m_ulNummer < item->m_ulNummer ? -1 : 1;
}

// Without a record the prototype of the class answers, so getters need no null check. It is shared
// and constant: whoever writes has to test m_record first.
const Kostenstelle& TKostStelle::Get() const {
    static const auto& leer = static_cast<const Kostenstelle&>(*ClassOf<Kostenstelle>().prototype);
    return m_record ? *m_record : leer;
}

// --- locking and storing

Status TKostStelle::LockObject() {
    // The selection is dropped at both ends of the lock, so none from before outlives it.
    m_auswahl.reset();
    return LockOnce(m_record.Get());
}

Status TKostStelle::UnLockObject() {
    m_auswahl.reset();
    return UnLockOnce(m_record.Get());
}

// Needs the lock from LockObject() and fails without it. The steps depend on their order: the
// check for shared use, then the unit, then completing the record, then storing it.
Status TKostStelle::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    const Modellnutzung nutzung; // who shares it is asked before others have to wait
    if (const Status darf = PruefeGeteilteAenderung(*m_record); !darf.Ok()) return darf;
    UnitOfWork unit(m_record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    // Has to run before SaveRecord(), because it still changes flags and selection in the record.
    Status saved = Vervollstaendige();
    if (saved.Ok()) saved = SaveRecord(m_record.Get(), m_modified ? m_record.Get() : nullptr);
    if (saved.Ok()) saved = unit.Commit();
    // Cleared after the commit alone; a failed attempt keeps m_modified for the next one.
    if (saved.Ok()) {
        m_modified = false;
        m_auswahl.reset();
    }
    return saved;
}

Status TKostStelle::Vervollstaendige() {
    // Entry 1 exists just as long as there is an interval; without one it must not remain in the
    // record.
    if (!GetIntervall()) m_record->m_mapPropDataExt.Remove(1);
    m_record->m_ulFlags |= Gespeichert | AuswahlKonvertiert;
    return StoreAuswahl();
}

Status TKostStelle::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

// Stores at once instead of waiting for SaveDBObj(). It leaves m_modified alone, so a later save
// still knows of earlier changes.
Status TKostStelle::SetUmlageZeile(std::uint32_t zeile, TransKontext*) {
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_ulUmlageZeile = zeile;
        return SaveRecord(m_record.Get()); // with what its mask has set so far
    });
}

// --- names

PtString TKostStelle::GetBezeichnung(std::int32_t sprache) const {
    return BezeichnungIn(sprache, Get().m_strBezeichnung, Get().m_mapPropFremdspracheBez);
}

void TKostStelle::GetKurzBez(PtString& out, std::int32_t sprache) const {
    out = KurzBezIn(sprache, Get().m_strKurzBez, Get().m_mapPropFremdspracheKurzBez);
}

void TKostStelle::SetFremdspracheBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheBez.Set(sprache, name);
}

void TKostStelle::SetFremdspracheKurzBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheKurzBez.Set(sprache, name);
}

// Returns the length in UTF-8 bytes plus one, not in characters: "aß" has 3 bytes and gives 4. An
// empty comment gives 0.
std::int32_t TKostStelle::GetKommentar(PtString& out) const {
    out = Get().m_strKommentar;
    return out.IsEmpty() ? 0 : static_cast<std::int32_t>(out.Utf8().size()) + 1;
}

Status TKostStelle::SetKommentar(const PtString& text) {
    Change(&Kostenstelle::m_strKommentar, text);
    return Status::Done;
}

// --- settlement

bool TKostStelle::GetAbgerechnet(PtDate& datum) const {
    if (m_record) datum = m_record->m_dateAbgerechnet;
    return IsAbgerechnet();
}

// Brings the date to its month, which the comparisons in IsAbgerechnetAuswMon() count on. Taking
// the settlement back also clears the date.
void TKostStelle::SetAbgerechnet(bool abgerechnet, const PtDate& datum) {
    SetFlag(Abgerechnet, abgerechnet);
    Change(&Kostenstelle::m_dateAbgerechnet, abgerechnet ? datum.Monat() : PtDate(0));
}

// The flag is needed beside the date: a cleared date would otherwise count as earlier than the one
// asked for.
bool TKostStelle::IsAbgerechnetPer(const PtDate& datum) const {
    return IsAbgerechnet() && Get().m_dateAbgerechnet <= datum;
}

// Mode 0 asks for settlement in this very month, 1 up to it, 2 after it. Settled in March and
// asked with April, just mode 1 is true. Other modes, and cost centres that are not settled, give
// false.
bool TKostStelle::IsAbgerechnetAuswMon(const PtDate& monat, std::int32_t modus) const {
    if (!IsAbgerechnet() || modus < 0 || modus > 2) return false;
    const PtDate abgerechnet = Get().m_dateAbgerechnet;
    return modus == 0   ? abgerechnet == monat.Monat()
           : modus == 1 ? abgerechnet <= monat.Monat()
                        : abgerechnet > monat.Monat();
}

// --- categories and forecasts

std::uint32_t TKostStelle::GetKostCategory(std::int32_t kategorie) const {
    return kategorie >= 0 && kategorie < Kategorien ? Get().m_ulKostCategory[kategorie] : 0;
}

// Returns 1 for a real change and 0 otherwise, also without a record or out of range. Numbers
// instead of bool let SetKostCategories() combine the results.
std::int32_t TKostStelle::SetKostCategory(std::int32_t kategorie, std::uint32_t wert) {
    if (GetKostCategory(kategorie) == wert || !m_record || kategorie < 0 || kategorie >= Kategorien) return 0;
    m_record->m_ulKostCategory[kategorie] = wert;
    m_modified = true;
    return 1;
}

// Takes exactly five values for categories 0 to 4 and answers -1 to any other count without
// changing anything. Otherwise the result is 1 as soon as one of them changed.
std::int32_t TKostStelle::SetKostCategories(const std::vector<std::uint32_t>& werte) {
    if (werte.size() != 5) return -1;
    std::int32_t changed = 0;
    for (std::int32_t i = 0; i < 5; ++i) changed |= SetKostCategory(i, werte[static_cast<std::size_t>(i)]);
    return changed;
}

// True if at least one of the listed categories has a value: "0;3" asks for indices 0 and 3. Parts
// that are not numbers are passed over.
bool TKostStelle::IsKostCategoryAvailable(const PtString& kategorien) const {
    const std::vector<PtString> teile = kategorien.Split(';');
    return std::any_of(teile.begin(), teile.end(), [&](const PtString& teil) {
        const auto kategorie = ParseNumber32(teil);
        return kategorie && GetKostCategory(static_cast<std::int32_t>(*kategorie)) != 0;
    });
}

// A value of its own comes first. Otherwise an area gets index + 9, so 11 for index 2, and a plain
// cost centre gets 6.
std::int32_t TKostStelle::GetDefaultPrognose(std::int32_t index) const {
    const std::uint16_t wertart = index >= 0 && index < 4 ? Get().m_wKStPrognose[index] : keinePrognose;
    if (wertart != keinePrognose) return wertart;
    return IsBereich() ? index + 9 : planFortsetzung;
}

// An unknown column name gives a negative code and is stored as the continued plan.
void TKostStelle::SetDefaultPrognose(const PtString& wertart, std::int32_t index) {
    const std::int32_t code = GetSpalteConstIPS(wertart);
    SetDefaultPrognose(code < 0 ? planFortsetzung : code, index);
}

void TKostStelle::SetDefaultPrognose(std::int32_t wertart, std::int32_t index) {
    // The cast keeps 16 bits, so -1 becomes 0xFFFF, the mark for no forecast, and the default
    // applies again.
    if (m_record && index >= 0 && index < 4)
        m_record->m_wKStPrognose[index] = static_cast<std::uint16_t>(wertart);
}

// --- stamps

void TKostStelle::GetChangeDate(PtDate& datum, bool& nurAngelegt) const {
    const Kostenstelle& record = Get();
    // Equal stamps mean nothing has changed since creation. Without a change stamp this is false
    // and datum keeps its value.
    nurAngelegt = !record.m_dateChangeDate.IsEmpty() && record.m_dateCreateDate == record.m_dateChangeDate;
    if (!record.m_dateChangeDate.IsEmpty()) datum = record.m_dateChangeDate;
}

void TKostStelle::GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const {
    GetAenderungstext(&Get(), text, nurAngelegt);
}

void TKostStelle::GetCreateDate(PtString& text) const {
    text = StempelText(Get().m_dateCreateDate);
}

PtString TKostStelle::GetExportLine(TBasisKostKreis& kreis) const {
    const auto tag = [](PtDate datum) {
        // A date that names just a month has day 0 and is written as its first day.
        if (!datum.IsEmpty() && datum.m_bTag == 0) datum.m_bTag = 1;
        return datum.IsEmpty() ? PtString() : StrmFmt(datum, 2).Text();
    };
    PtString kurzBez, notiz;
    GetKurzBez(kurzBez, -1);
    (void)GetKommentar(notiz);
    notiz.Remove(";");
    // "A" needs both the automatic flag and a filter index above 0; an automatic area with index 0
    // is written as "B".
    const char* const art = !IsBereich()                                         ? "K"
                            : IsAutomatisch() && GetBereichAutoFilterIndex() > 0 ? "A"
                                                                                 : "B";
    std::vector<PtString> felder{GetNummer(),
                                 GetBezeichnung(-1),
                                 art,
                                 GetVerantwortlicher(),
                                 kurzBez,
                                 GetLeitKst() ? PtString(GetLeitKst()) : PtString(),
                                 tag(GetStartDate()),
                                 IsAbgerechnet() ? "abgerechnet" : "",
                                 tag(Get().m_dateAbgerechnet),
                                 IsVortrag() ? "Vorjahresvortrag" : "",
                                 notiz};
    // Appends one field for each category. A category without a value leaves its field empty, so
    // the number of columns stays the same for every line.
    for (std::int32_t type = 0; type < Kategorien; ++type)
        (void)kreis.GetKostCategoriesMgmt()->GetKostCategoryName(type, GetKostCategory(type),
                                                                 felder.emplace_back());
    PtString zeile;
    for (const PtString& feld : felder) {
        // Compares addresses, not contents, so an empty field or one equal to the first still gets
        // its separator.
        if (&feld != &felder.front()) zeile += ";";
        zeile += CsvField(feld);
    }
    return zeile;
}

// --- who may see it

std::optional<PtString> Sichtbeschraenkung(const PtBase& base) {
    const PtString user = QrvAskUserName(base);
    const bool alle = HatRecht(base, recht::AlleStellen);
    return !user.IsEmpty() && alle ? std::nullopt : std::optional(user);
}

bool DarfSehen(const PtBase& base, const TKostStelle& stelle) {
    const auto nutzer = Sichtbeschraenkung(base);
    return !nutzer || stelle.HasUserRight(*nutzer);
}

// Reports the refusal to the message queue itself, so callers just pass the status on.
Status PruefeSicht(const PtBase& base, const TKostStelle& stelle) {
    if (DarfSehen(base, stelle)) return Status::Done;
    GetMessageQueue().Error() << "Sie dürfen die Kostenstelle " << stelle.GetNummer() << " nicht sehen.";
    return Status::Failed;
}

// For output across all cost centres: a single restriction on the user suffices to refuse it.
// wasZeigt becomes the beginning of the message.
Status PruefeGesamtsicht(const PtBase& base, const PtString& wasZeigt) {
    if (!Sichtbeschraenkung(base)) return Status::Done;
    GetMessageQueue().Error() << wasZeigt << " alle Kostenstellen, und Sie dürfen nicht alle sehen.";
    return Status::Failed;
}

// Just the part before the first tab is the name. True for a known user who has the cost right but
// not the one for all cost centres. False therefore does not mean access: an unknown user gives
// false too.
bool TKostStelle::IsEingeschraenkt(const PtBase& base, const PtString& user) {
    const PtString name = user.Split('\t').front();
    const User* const found = name.IsEmpty() ? nullptr : GetUser(base, name);
    return found && GetRight(base, *found, recht::Kost) &&
           !GetRight(base, *found, recht::AlleStellen.modul, recht::AlleStellen.name);
}

bool TKostStelle::HasUserRight(const Kostenstelle* record, const PtString& user) {
    // An empty name has to be refused here, or it would match a cost centre without a responsible
    // person.
    if (!record || user.IsEmpty()) return false;
    const auto isUser = [&](const PtString& name) {
        return user.Compare(name, -1, TextMode::IgnoreCase) == 0;
    };
    return isUser(record->m_strVerantwortlicher) ||
           std::any_of(record->m_setAllowedUser.begin(), record->m_setAllowedUser.end(), isUser);
}

Status TKostStelle::GetAllowedUsers(std::set<PtString>& users) const {
    if (!m_record) return Status::Failed;
    users = {m_record->m_setAllowedUser.begin(), m_record->m_setAllowedUser.end()};
    users.erase(PtString());
    return Status::Done;
}

// Replaces the whole list and stores it at once. Empty names are removed, as they are in
// GetAllowedUsers().
Status TKostStelle::SetAllowedUsers(const std::set<PtString>& users, TransKontext*) {
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_setAllowedUser.assign(users.begin(), users.end());
        std::erase(m_record->m_setAllowedUser, PtString());
        return SaveRecord(m_record.Get());
    });
}

// Sorts the restricted users into those with and without access; others appear in neither set. The
// responsible person counts as entitled even without being in the allowed list, because
// HasUserRight() checks both. Without a record both sets come back empty, with Done.
Status TKostStelle::FillUserLists(const std::vector<PtString>& users, std::set<PtString>& andere,
                                  std::set<PtString>& berechtigte) const {
    andere.clear();
    berechtigte.clear();
    if (!m_record) return Status::Done;
    for (const PtString& eintrag : users) {
        if (!IsEingeschraenkt(m_record->Base(), eintrag)) continue;
        const PtString name = eintrag.Split('\t').front();
        (HasUserRight(name) ? berechtigte : andere).insert(name);
    }
    return Status::Done;
}

} // namespace zerna
