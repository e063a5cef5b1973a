/*
 * Wraps one KostKreis record, which may be null, and answers for its names, settings, lock and
 * change dates. Setters alter the record in memory, and SaveDBObj writes it. The managers for
 * rows, cost centres, categories and charts are made by the first getter that needs them, kept in
 * members and dropped by Deinit. Numbers from 100'000'000 up belong to fixed lines that have only
 * a name here and no row behind them.
 */
#include "project/basiskostkreis.h"

#include "costcentres/kostcategories.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/chartdata.h"
#include "project/modellkostkreis.h"
#include "project/namen.h"
#include "project/stammprotokoll.h"
#include "rows/kostzeile.h"
#include "rows/zeilenverwaltung.h"
#include "userguard/userguard.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace {

constexpr std::int32_t ersteSpezialZeile = 100'000'000; // the row master ends before it

// The search takes the first match and runs through the whole table, so the order is free, but a
// number must not occur twice. Each number has to stay at or above ersteSpezialZeile, or GetZeile
// would look for it among the ordinary rows.
constexpr struct {
    std::uint32_t nummer;
    const char* name;
} spezialZeilen[] = {
    {100'000'011, "Summe Planeinnahmen"},
    {100'000'012, "Summe Planausgaben"},
    {100'000'013, "Einzahl. v. Forderungen"},
    {100'000'014, "Auszahl. v. Verbindlichk."},
    {100'000'015, "USt-Zahllast"},
    {100'000'010, "Liquiditätsergebnis I"},
    {100'000'029, "Summe Bilanzbeweg."},
    {100'000'020, "Liquiditätsergebnis II"},
    {100'000'031, "Investitionsausgaben"},
    {100'000'032, "Darlehensaufnahme"},
    {100'000'033, "Tilgung"},
    {100'000'034, "Überziehungszins"},
    {100'000'039, "Summe Invest./Finanz."},
    {100'000'030, "Liquiditätsergebnis III"},
    {100'000'049, "Summe Sonstige"},
    {100'000'040, "Liquiditätsergebnis IV"},
    {100'000'050, "Liquiditätssaldo"},
    {100'000'060, "Kreditlimit"},
    {100'000'070, "Finanzierungslücke"},
    {100'000'080, "Darlehenssaldo"},
    {100'000'090, "gewährte Darlehen"},
    {100'000'100, "Tilgung gewährter Darlehen"},
    {100'000'110, "Erhaltene Anzahlungen"},
};

// Made when first asked for.
template<class T, class From> T* Keep(Ref<T>& place, From& from) {
    // The place keeps its own reference, so callers get a borrowed pointer that holds only until
    // the place is cleared.
    if (!place) place = MakeRef<T>(from);
    return place.Get();
}

} // namespace

TBasisKostKreis::TBasisKostKreis(KostKreis* record)
    : TKreisEinstellungen(record) {}
TBasisKostKreis::~TBasisKostKreis() = default;

// The record and the lock stay. A getter called afterwards builds a new manager, so pointers
// fetched earlier must not be used any more.
Status TBasisKostKreis::Deinit() {
    m_zeilen.Clear();
    m_stellen.Clear();
    m_kategorien.Clear();
    m_charts.Clear();
    return Status::Done;
}

Status TBasisKostKreis::LockKostKreis(std::int32_t stufe) {
    if (!m_record) {
        GetMessageQueue().Error() << "Kein Kostkreis";
        return Status::Failed;
    }
    // Checked before the cast, so that only numbers from Keine to Schreiben become a Stufe. Any
    // other number counts as a failed lock and gives the same message as one that another user
    // holds.
    const bool isStufe = stufe >= StufenSperre::Keine && stufe <= StufenSperre::Schreiben;
    const Status locked =
        isStufe ? m_sperre.Set(*m_record, static_cast<StufenSperre::Stufe>(stufe)) : Status(Status::Failed);
    if (!locked.Ok())
        GetMessageQueue().Error() << "KOST konnte nicht gesperrt werden, da ein anderer Benutzer zugreift."
                                  << std::int32_t{locked};
    return locked;
}

Status TBasisKostKreis::SaveDBObj() {
    // The record is its own stamp, but it is passed as such only after a modification. Saving an
    // unmodified record thus leaves its change date and user alone. The flag falls only on
    // success, so a repeated attempt stamps again.
    const Status saved = SaveRecord(m_record.Get(), m_modified ? m_record.Get() : nullptr);
    if (saved.Ok()) m_modified = false;
    return saved;
}

Stammstand TBasisKostKreis::GetEinstellungsstand() const {
    return Stammstand::Of<KostKreis, KostKreisProperty>({m_record ? &m_record->Base() : nullptr, TopfId()});
}

// 0 stands for a missing record. FindModell compares this value with the partition number that
// rows and cost centres carry.
std::uint32_t TBasisKostKreis::TopfId() const {
    return m_record ? static_cast<std::uint32_t>(m_record->m_odTopf.Id().id) : 0;
}

// Each bit is one kind of master data, set while it is taken from the global side. With 0b0101
// stored, SetGlobalStamm(0b0010) gives 0b0111, and SetLocalStamm(0b0001) then gives 0b0110.
void TBasisKostKreis::SetGlobalStamm(std::uint32_t stammdaten) {
    SetStamm(Read(&KostKreis::m_ulGlobalStamm) | stammdaten);
}
void TBasisKostKreis::SetLocalStamm(std::uint32_t stammdaten) {
    SetStamm(Read(&KostKreis::m_ulGlobalStamm) & ~stammdaten);
}
void TBasisKostKreis::SetStamm(std::uint32_t globale) {
    if (!m_record) return;
    m_record->m_ulGlobalStamm = globale;
    m_record->CountChange(); // figures rest on it at once
}

// There is no stored forecast date at this level: the answer is fixed, and the setter below
// accepts a date without keeping it.
std::int32_t TBasisKostKreis::GetPrognoseDatum(PtDate& out) {
    out = PtDate(0);
    return -1;
}
Status TBasisKostKreis::SetPrognoseDatum(std::int32_t, PtDate) {
    return Status::Done;
}

std::int32_t TBasisKostKreis::GetSimulation(PtString& name) {
    name = "keine Sim.";
    return 0;
}
void TBasisKostKreis::SetSimulation(std::int32_t) {
    // The method returns nothing, so the message is the only sign to the caller that no simulation
    // was set.
    GetMessageQueue().Error() << "Keine Simulation im BasisKostKreis zu setzen.";
}

PtString TBasisKostKreis::GetBez(std::int32_t sprache) const {
    return BezeichnungIn(sprache, Read(&KostKreis::m_strBezeichnung),
                         Read(&KostKreis::m_mapPropFremdspracheBez));
}
PtString TBasisKostKreis::GetFremdspracheBez(std::uint32_t sprache) const {
    return Read(&KostKreis::m_mapPropFremdspracheBez).Text(sprache);
}
void TBasisKostKreis::SetFremdspracheBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheBez.Set(sprache, name);
}

Status TBasisKostKreis::GetSpezialZeileBezeichnung(PtString& out, std::uint32_t nummer) {
    const auto* const zeile =
        std::ranges::find(spezialZeilen, nummer, [](const auto& each) { return each.nummer; });
    // An unknown number empties the text as well as failing. 100'000'015 gives "USt-Zahllast",
    // while 100'000'016 gives an empty text and Failed.
    const bool found = zeile != std::end(spezialZeilen);
    out = found ? zeile->name : "";
    return found ? Status::Done : Status::Failed;
}

Status TBasisKostKreis::GetZeile(TKostZeile*& out, std::int32_t nummer) {
    // Set first, so that a refused number leaves no old pointer behind. A reference still held in
    // out is not given back, so callers pass an empty one.
    out = nullptr;
    if (nummer >= ersteSpezialZeile) return Status::Failed;
    return GetZeilenVerwaltung()->Get(out, nummer);
}

Status TBasisKostKreis::GetStelle(TKostStelle*& out, std::int32_t nummer) {
    return GetStellenVerwaltung()->Get(out, nummer);
}

// Takes the stored number if it leads to a Bereich. Otherwise a sole cost centre with number 1
// stands in for the total. If 900 is stored but is an ordinary centre, nummer goes from 900 to 0,
// and then to 1 if centre 1 is the only one; with two centres the result is Failed and 0.
Status TBasisKostKreis::GetGesamtKSt(std::uint32_t& nummer) {
    nummer = Read(&KostKreis::m_ulGesamtKSt);
    Ref<TKostStelle> gesamt;
    if (GetStelle(gesamt.Out(), static_cast<std::int32_t>(nummer)).Ok()) {
        if (gesamt->IsBereich()) return Status::Done;
        nummer = 0;
    }
    const auto& alle = GetStellenVerwaltung()->Alle();
    // The size is tested first because front() must not be called on an empty list.
    if (alle.size() != 1 || alle.front()->GetNummer() != 1) return Status::Failed;
    nummer = 1;
    return Status::Done;
}

void TBasisKostKreis::GetCreateDate(PtString& text) const {
    text = StempelText(m_record ? m_record->m_dateCreateDate : PtDate(0));
}

void TBasisKostKreis::GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const {
    GetAenderungstext(m_record.Get(), text, nurAngelegt);
}

void TBasisKostKreis::GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit) const {
    // An empty seit sets no lower limit, and a change exactly at seit is still reported. Entries
    // are appended, so out may already hold those of other sources.
    if (!m_record || (!seit.IsEmpty() && m_record->m_dateChangeDate < seit)) return;
    StammAenderung zeile = AenderungOf(*m_record, 1, "Koststamm", 0, {});
    zeile.nummer = {};
    out.push_back(zeile);
}

TKostZeilenVerwaltung* TBasisKostKreis::GetZeilenVerwaltung() {
    return Keep(m_zeilen, *this);
}

TKostStellenVerwaltung* TBasisKostKreis::GetStellenVerwaltung() {
    return Keep(m_stellen, *this);
}

TKostCategoriesMgmt* TBasisKostKreis::GetKostCategoriesMgmt() {
    return Keep(m_kategorien, *this);
}

void TBasisKostKreis::ResetKostCategoriesMgmt() {
    m_kategorien.Clear();
}

Status TBasisKostKreis::Get_SKR51Kfz_KStBezeichnung(std::uint32_t nummer, PtString& name) {
    name = {};
    Ref<TKostSKR51Kfz> skr51;
    const Status found = Get_SKR51Kfz(skr51.Out());
    // skr51 is filled only on success, so the status must be tested before it is used. The name
    // was emptied above and stays so on failure.
    return found.Ok() ? skr51->GetKStBezeichnung(nummer, name) : found;
}

TChartDataContent* TBasisKostKreis::GetChartDataContent() {
    // Charts are made from the base of the record, so they need one, unlike the other managers,
    // which are made from this object.
    return m_record ? Keep(m_charts, m_record->Base()) : nullptr;
}

std::vector<PtString> TBasisKostKreis::GetAllUsersList() const {
    return m_record ? GetAllUsers(m_record->Base()) : std::vector<PtString>();
}

Status TModellKostKreis::SetKommune(bool an) {
    if (m_record) m_record->m_ulFlags = With(Wort1, 0x100, an);
    return m_record ? Status::Done : Status::Failed;
}

bool IsInNumberList(std::uint32_t nummer, const TPtrList* liste) {
    // A null list counts as an empty one. GetNext moves the position on by itself, and a null
    // position ends the loop.
    for (auto position = liste ? liste->GetHeadPosition() : nullptr; position; liste->GetNext(position))
        if (liste->NumberAt(position) == nummer) return true;
    return false;
}

} // namespace zerna
