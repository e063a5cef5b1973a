/*
 * Loads, edits and stores a detail plan for one cost row, cost centre and alternative: a head
 * record under number 0 plus one record per item. Init checks rights and fills the items.
 * Speichere reads the store again inside a transaction, merges each changed item with what others
 * wrote meanwhile, deletes removed ones, then settles the head and commits. The head carries the
 * basic settings, the years already planned and flags telling whether the latest state was taken
 * over. The cost row itself is claimed with a new head and released once no plan uses it.
 */
#include "planning/detailplan.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "planinfo.h"
#include "planning/personalimport.h"
#include "planning/planzeile.h"
#include "plansaetze.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <utility>

inline namespace zerna {

using namespace planning;

namespace {

constexpr const char* kopfname = "Basiswerte (intern)";

// "Menge01;Menge02" and so on.
PtString Monatsspalten(const char* name) {
    // The text ends in a semicolon, so another column name can be appended directly.
    PtString text;
    for (std::int32_t monat = 1; monat <= 12; ++monat)
        text += PtString(name) + (monat < 10 ? "0" : "") + PtString(monat) + ";";
    return text;
}

} // namespace

// The table is indexed by the enum value without a range check, so its entries must stand in the
// order of Detailplanart. It is built once, on the first call.
const Detailplanmerkmale& MerkmaleOf(Detailplanart art) {
    static const PtString artikel = "Nr;Bez;M-Kz;" + Monatsspalten("Menge") + Monatsspalten("Umsatz");
    static const std::array<Detailplanmerkmale, AnzahlDetailplanarten> alle{{
        {"Umsatzplanung", "Umsatz", "Umsatzdetailplanung", "Erlöszeile",
         artikel + Monatsspalten("Einsatz%") + "Kommentar", true},
        {"Personalplanung", "Person", "Personaldetailplanung", "Kostenart",
         "Nr;Bez;" + Monatsspalten("Gehalt") + Monatsspalten("SondZa") + Monatsspalten("SK%") + "Kommentar",
         true},
        {"Investitionsplanung", "Invest", "Investitionsdetailplanung", "AfA-Zeile",
         "Nr;ANL-Nr;ZusatzNr;Bez;AnschaffDat;AHK;VSt%;AfA-Art;NutzMon;AfA-Start;Bezugszeile;ProzDegrAfa;"
         "AHK-Kz;Kommentar",
         false},
        {"Finanzierungsplanung", "Finanz", "Finanzierungsplanung", "Zinszeile",
         "Nr;Art;Bez;AufnDat;Betrag;Disagio;Tilgung;Zinszahlg;Laufzeit;Restschuld;Liq-Kz;Kommentar", false},
        {"Kostenplanung", "Kosten", "Kostendetailplanung", "Kostenart", artikel + "Kommentar", true},
        {"Planung gew. Darlehen", "Darlehen", "Planung gew. Darlehen", "Zinszeile",
         "Nr;Art;Bez;AufnDat;Betrag;Disagio;Tilgung;Verzinsung;Laufzeit;Restschuld;Liq-Kz;Kommentar", false},
        {"Kundenprojektplanung", "Kundenprojekt", "Kundenprojektplanung", "Kostenart",
         "Nr;Bez;Datum;Umsatz;Zahlung;Kommentar", false},
    }};
    return alle[static_cast<std::size_t>(art)];
}

PtString TextOf(const std::vector<Titelangabe>& titel, const char* name) {
    // The first entry of that name wins, and a missing one gives an empty text.
    const auto found = std::ranges::find(titel, PtString(name), &Titelangabe::name);
    return found == titel.end() ? PtString() : found->text;
}

// --- what records hold

Detailwerte Detailwerte::Of(const KostDetailplanung& record) {
    // The values are given by position, so they must follow the member order of Detailwerte. The
    // month rows start empty and are copied one by one below.
    Detailwerte werte{
        record.m_ulFlags,       record.m_strBezeichnung, record.m_strKommentar, record.m_setBasics, {},
        record.m_setDetailwert, record.m_setDetailwertX, record.m_dKonto};
    for (std::size_t reihe = 0; reihe < werte.reihen.size(); ++reihe)
        std::ranges::copy(record.m_dWerte[reihe], werte.reihen[reihe].begin());
    return werte;
}

// The counterpart of Of: a field added to one must be added to the other, or a save would lose it.
// Type, number and place are set by TKostDetailPlan::Schreibe.
void Detailwerte::Schreibe(KostDetailplanung& record) const {
    record.m_ulFlags = flags;
    record.m_strBezeichnung = name;
    record.m_strKommentar = kommentar;
    record.m_setBasics = einstellungen;
    for (std::size_t reihe = 0; reihe < reihen.size(); ++reihe)
        std::ranges::copy(reihen[reihe], record.m_dWerte[reihe]);
    record.m_setDetailwert = daten;
    record.m_setDetailwertX = vorgaenge;
    record.m_dKonto = konto;
}

// Lists of changing length are one value.
void Detailwerte::Behalte(const Detailwerte& gelesene, const Detailwerte& jetzige) {
    Detailwerte bisher = gelesene;
    // A bit counts as changed here if it differs from what was read; other bits come from the
    // present record. Read 01, own 11, now stored 00: the changed bit is 10 and the result 10, so
    // the bit cleared by somebody else stays cleared.
    const std::uint32_t neueFlags = flags ^ bisher.flags;
    flags = (flags & neueFlags) | (jetzige.flags & ~neueFlags);
    TakeOver(name, bisher.name, jetzige.name);
    TakeOver(kommentar, bisher.kommentar, jetzige.kommentar);
    // Merging entry by entry needs three lists of equal length; otherwise positions would not
    // match and the index could run past an end.
    const std::size_t anzahl = einstellungen.size();
    if (bisher.einstellungen.size() != anzahl || jetzige.einstellungen.size() != anzahl)
        TakeOver(einstellungen, bisher.einstellungen, jetzige.einstellungen);
    else
        for (std::size_t i = 0; i < anzahl; ++i)
            TakeOver(einstellungen[i], bisher.einstellungen[i], jetzige.einstellungen[i]);
    for (std::size_t reihe = 0; reihe < reihen.size(); ++reihe)
        for (std::size_t monat = 0; monat < reihen[reihe].size(); ++monat)
            TakeOver(reihen[reihe][monat], bisher.reihen[reihe][monat], jetzige.reihen[reihe][monat]);
    TakeOver(daten, bisher.daten, jetzige.daten);
    TakeOver(vorgaenge, bisher.vorgaenge, jetzige.vorgaenge);
    TakeOver(konto, bisher.konto, jetzige.konto);
}

PtString Detailwerte::Lies(const char* key) const {
    // The colon belongs to the search text, so a key that is merely the beginning of a longer one
    // does not match it. A missing key gives an empty text.
    const PtString anfang = PtString(key) + ":";
    for (const PtString& text : einstellungen)
        if (text.StartsWith(anfang)) return text.Mid(anfang.Length());
    return {};
}

// Appends without looking for the key. As Lies returns the first match, the list must not hold the
// key already.
void Detailwerte::Setze(const char* key, const PtString& wert) {
    einstellungen.push_back(PtString(key) + ":" + wert);
}

// --- items

TKostDetailPlan::TKostDetailPlan(Detailplanart art, TKostWJ& wj, const Ort& ort)
    : m_art(art)
    , m_wj(wj)
    , m_ort(ort) {}

TKostKreis& TKostDetailPlan::GetKreis() const {
    return *m_wj.GetKreis();
}

std::uint32_t TKostDetailPlan::Topf() const {
    // Kinds planned per year keep their records under the year, the others under the Kreis, where
    // one plan serves several years.
    return MerkmaleOf(m_art).jeJahr ? m_wj.TopfId() : GetKreis().TopfId();
}

// Binary search, so m_items must stay sorted by number. The pointer is null if there is no such
// item, and the list keeps ownership.
TKostDetailItem* TKostDetailPlan::Get(std::uint32_t nummer) const {
    const auto found = std::ranges::lower_bound(m_items, nummer, {}, &TKostDetailItem::GetNummer);
    return found != m_items.end() && (*found)->GetNummer() == nummer ? found->Get() : nullptr;
}

Ref<TKostDetailItem> TKostDetailPlan::CreateAbstract(std::uint32_t nummer) {
    // Number 0 belongs to the head, and JeAlternative or more would fall into the number range of
    // the next alternative. A number in use is refused too; the result is then empty.
    if (nummer == 0 || nummer >= JeAlternative || Get(nummer)) return {};
    Ref<TKostDetailItem> item = Create();
    item->m_nummer = nummer;
    m_items.insert(std::ranges::lower_bound(m_items, nummer, {}, &TKostDetailItem::GetNummer), item);
    return item;
}

Ref<TKostDetailItem> TKostDetailPlan::CreateItem(const Planzeile& zeile) {
    const std::optional<std::uint32_t> nummer = zeile.Nummer("Nr");
    if (!nummer) return {};
    Ref<TKostDetailItem> item = CreateAbstract(*nummer);
    // Only a number that was given but cannot be used is reported on the row; without a number the
    // result is just empty.
    if (!item) {
        (void)zeile.Beanstande("Die Nummer " + PtString(*nummer) + " ist vergeben oder unzulässig.");
        return {};
    }
    item->SetBezeichnung(zeile.Text("Bez"));
    item->SetKommentar(zeile.Text("Kommentar"));
    return item;
}

// Takes the item out of memory only. Its number stays in m_bekannte, by which the next Speichere
// finds the record to delete.
Status TKostDetailPlan::Remove(std::uint32_t nummer) {
    const auto found = std::ranges::find(m_items, nummer, &TKostDetailItem::GetNummer);
    if (found == m_items.end()) return Status::NotFound;
    m_items.erase(found);
    return Status::Done;
}

// --- storing

namespace {

PtQuery<KostDetailplanung> Saetze(std::uint32_t topf, const TKostDetailPlan::Ort& ort) {
    PtQuery<KostDetailplanung> saetze = Plansaetze({topf}, ort.zeile, ort.kst);
    return InAlternative(saetze, ort.alternative).SortBy(&KostDetailplanung::m_ulNummer);
}

// The record of the plan itself under 0, and those of its items.
Status Lies(PtBase& base, std::uint32_t topf, const TKostDetailPlan::Ort& ort,
            std::map<std::uint32_t, Ref<KostDetailplanung>>& out) {
    PtOnDemandSet<KostDetailplanung> saetze;
    const Status found = Saetze(topf, ort).Run(base, saetze);
    // The remainder strips the alternative: item 7 of alternative 2 is stored as 2 * JeAlternative
    // + 7 and comes back under 7, the head under 0.
    for (const Ref<KostDetailplanung>& record : saetze) out[record->m_ulNummer % JeAlternative] = record;
    return found;
}

} // namespace

Status TKostDetailPlan::PruefeRecht() const {
    // A calculation run skips all the checks below. For other readers the alternative comes first,
    // then for staff plans the right to wages, and last the cost centre.
    if (m_leser == Leser::Lauf) return Status::Done;
    if (const Status darf = GetKreis().PruefeSimulation(m_ort.alternative); !darf.Ok()) return darf;
    const PtBase& base = *GetKreis().GetMandantBase();
    if (m_art == Detailplanart::Personal) {
        if (const Status darf = PruefeLohnrecht(base); !darf.Ok()) return darf;
    }
    Ref<TKostStelle> stelle;
    const Status found = GetKreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(m_ort.kst));
    if (found.Ok()) return PruefeSicht(base, *stelle);
    // For a cost centre that cannot be found, a user with a restricted view gets the error.
    return Sichtbeschraenkung(base) ? found : Status(); // who sees all also sees what is left of it
}

Status TKostDetailPlan::Init(bool nurEigene, Leser leser) {
    // Must be set before PruefeRecht, which reads it, and it also holds for a later DeInit.
    m_leser = leser;
    if (leser != Leser::Lauf) (void)GetKreis().GetProject()->GetMandant()->RefreshLoaded();
    if (const Status darf = PruefeRecht(); !darf.Ok()) return darf;
    PtBase& base = *GetKreis().GetMandantBase();
    Gespeicherte gespeicherte;
    Status read = Lies(base, Topf(), m_ort, gespeicherte);
    const auto art = static_cast<std::uint32_t>(m_art);
    // One record of another kind under this place is enough to refuse, before any member of the
    // plan is filled from the records.
    if (std::ranges::any_of(gespeicherte, [&](const auto& satz) { return satz.second->m_ulType != art; }))
        return Status::Failed;
    // Extracting the head leaves only items in the map, which the test for emptiness below and the
    // final loop rely on.
    if (const auto kopf = gespeicherte.extract(0)) {
        m_kopf = Detailwerte::Of(*kopf.mapped());
        m_offen = m_kopf->Hat(NichtUebernommen);
        InitBasics(*m_kopf);
    }
    // Alternative 0 always counts as own, another one only if it has items. Otherwise the items of
    // alternative 0 are shown in their place, unless the caller wants own ones only.
    m_eigene = m_ort.alternative == 0 || !gespeicherte.empty();
    if (read.Ok() && !m_eigene && !nurEigene) {
        read = Lies(base, Topf(), {m_ort.zeile, m_ort.kst, 0}, gespeicherte);
        const auto kopf = gespeicherte.extract(0);
        // The head of alternative 0 lends its basic settings if there is no own head, but m_kopf
        // stays empty because that record belongs to another place.
        if (kopf && !m_kopf) InitBasics(Detailwerte::Of(*kopf.mapped()));
    }
    m_items.clear();
    m_bekannte.clear();
    for (const auto& [nummer, record] : gespeicherte) LiesItem(nummer, Detailwerte::Of(*record));
    ErkenneJahre();
    return read;
}

void TKostDetailPlan::LiesItem(std::uint32_t nummer, const Detailwerte& werte) {
    TKostDetailItem* item = Get(nummer);
    // An item already in memory is refilled rather than replaced, so after a save the same object
    // lives on. A new one goes in at its sorted place.
    if (!item) {
        const Ref<TKostDetailItem> neues = Create();
        neues->m_nummer = nummer;
        m_items.insert(std::ranges::lower_bound(m_items, nummer, {}, &TKostDetailItem::GetNummer), neues);
        item = neues.Get();
    }
    item->m_name = werte.name;
    item->m_kommentar = werte.kommentar;
    item->GetValues(werte);
    item->m_gespeichert = werte;
    item->PutValues(*item->m_gespeichert); // what another version wrote in its own way is no change
    m_bekannte.insert(nummer);
}

// To new items whose number somebody else has given to another one meanwhile.
void TKostDetailPlan::GibFreieNummern(const Gespeicherte& gespeicherte) {
    // Runs over a copy, since the list is sorted again inside the loop.
    for (const Ref<TKostDetailItem>& item : std::vector(m_items)) {
        // Numbers known from reading are kept. A new item moves up by one until neither the store
        // nor the list has the number: 7 becomes 8, and JeAlternative - 1 wraps to 1, so 0 is
        // never given.
        std::uint32_t nummer = item->m_nummer;
        if (m_bekannte.contains(nummer) || !gespeicherte.contains(nummer)) continue;
        while (gespeicherte.contains(nummer) || Get(nummer)) nummer = nummer % (JeAlternative - 1) + 1;
        item->m_nummer = nummer;
        std::ranges::sort(m_items, {}, &TKostDetailItem::GetNummer);
    }
}

// Saves the plan as not taken over, so any change leaves the head marked as open.
Status TKostDetailPlan::DeInit() {
    const Status darf = PruefeRecht();
    return darf.Ok() ? Speichere(false) : darf;
}

Status TKostDetailPlan::Speichere(bool uebernommen, Jahre jahre) {
    if (!GetKreis().GetProject()->HasAlternative(m_ort.alternative)) return Status::Failed;
    JointUnitOfWork unit = GetKreis().GetProject()->MitModellen(First::Shared); // its row may be a model's
    if (!unit.Begun().Ok()) return unit.Begun();
    // Read anew inside the transaction, because the merge, the free numbers and the fate of the
    // head depend on what is stored now, not on what Init saw.
    Gespeicherte gespeicherte;
    Status saved = Lies(*GetKreis().GetMandantBase(), Topf(), m_ort, gespeicherte);
    GibFreieNummern(gespeicherte);
    // Items borrowed from alternative 0 become own ones with the first save, so all of them are
    // written, even unchanged ones.
    const bool wirdEigener = !m_eigene && gespeicherte.empty();
    bool geaendert = wirdEigener;
    for (const Ref<TKostDetailItem>& item : m_items) {
        // Starts from the values last read, so whatever PutValues does not touch is kept.
        Detailwerte werte = item->m_gespeichert.value_or(Detailwerte{});
        werte.name = item->m_name;
        werte.kommentar = item->m_kommentar;
        item->PutValues(werte);
        if (item->m_gespeichert == werte && !wirdEigener) continue;
        saved |= SpeichereItem(gespeicherte, *item, std::move(werte));
        geaendert = true;
    }
    // A number that was read but has no item any more was removed here.
    for (const std::uint32_t nummer : m_bekannte) {
        if (Get(nummer)) continue;
        saved |= Loesche(gespeicherte, nummer);
        geaendert = true;
    }
    // The head comes after the items, as it looks at what is left in the map. Memory takes over
    // the stored state only after the commit.
    if (saved.Ok()) saved = SpeichereKopf(gespeicherte, geaendert, uebernommen, jahre);
    if (saved.Ok()) saved = unit.Commit();
    if (saved.Ok()) NimmAlsGespeichert(gespeicherte);
    return saved;
}

// Somebody else may have changed other values of it meanwhile.
Status TKostDetailPlan::SpeichereItem(Gespeicherte& gespeicherte, TKostDetailItem& item, Detailwerte werte) {
    const auto vorhandenes = gespeicherte.find(item.m_nummer);
    if (item.m_gespeichert && vorhandenes != gespeicherte.end()) {
        Detailwerte jetzige = Detailwerte::Of(*vorhandenes->second);
        // The present record goes through a temporary item, just as LiesItem treats what it reads.
        // Otherwise a mere difference in notation would look like somebody else's change.
        const Ref<TKostDetailItem> jetziges = Create();
        jetziges->GetValues(jetzige);
        jetziges->PutValues(jetzige);
        werte.Behalte(*item.m_gespeichert, jetzige);
        // The item takes the merged values before Pruefe, so the combination is checked and not
        // just the own part. If the record is gone meanwhile, Schreibe creates it again.
        item.GetValues(werte);
    }
    const Status checked = item.Pruefe();
    return checked.Ok() ? Schreibe(gespeicherte, item.m_nummer, werte) : checked;
}

// The plan itself goes with its last item, and takes along what it has planned.
Status TKostDetailPlan::SpeichereKopf(Gespeicherte& gespeicherte, bool geaendert, bool uebernommen,
                                      Jahre jahre) {
    const bool isNeu = !gespeicherte.contains(0);
    const bool hatGeplant = !isNeu && HatGeplant(gespeicherte[0]->m_ulFlags);
    // No items are left: the map holds at most the head. The head has to be deleted before
    // GibZeileFrei, which looks for any remaining plan on the row.
    if (gespeicherte.size() <= (isNeu ? 0u : 1u)) {
        if (hatGeplant) {
            m_kopf = Detailwerte::Of(*gespeicherte[0]); // it may have planned more years since
            m_kopf->daten = OhneMarken(m_kopf->daten);
        }
        Status deleted = hatGeplant ? PlaneJahre({GetPlanwertTypes(), true}) : Status();
        if (deleted.Ok()) deleted = Loesche(gespeicherte, 0);
        return deleted.Ok() ? GibZeileFrei() : deleted;
    }
    // From here on at least one item exists. Own settings are merged with the stored head only if
    // a head was read before; otherwise there is no common base to compare with.
    const Detailwerte vorhandener = isNeu ? Detailwerte{} : Detailwerte::Of(*gespeicherte[0]);
    Detailwerte kopf = m_kopf.value_or(Detailwerte{});
    SaveBasics(kopf);
    if (!isNeu && m_kopf) kopf.Behalte(*m_kopf, vorhandener);
    kopf.name = kopfname;
    // Those of an older program, see ErkenneJahre.
    const bool sindErkannt = hatGeplant && vorhandener.daten.empty() && m_kopf && (geaendert || uebernommen);
    // The list of planned years comes from the store, since others may have extended it, except
    // where this plan has worked it out itself.
    kopf.daten = sindErkannt ? m_kopf->daten : vorhandener.daten;
    const bool kenntJahre = hatGeplant && !kopf.daten.empty() && kopf.daten.front().m_dWert != 0;
    // Kinds planned per year need no list. For the others it is drawn up anew when the plan is
    // taken over, unless the years are known and the caller wants to keep them.
    if (uebernommen && !MerkmaleOf(m_art).jeJahr && !(kenntJahre && jahre == Jahre::Bisherige))
        kopf.daten = GeplanteJahre(hatGeplant ? OhneMarken(kopf.daten) : std::vector<KostDetailwert>{});
    // Once set, the mark stays until the plan is taken over: a save without changes keeps it if
    // the stored head has it. SchonUebernommen is set beside it if an earlier state has been
    // planned.
    kopf.Setze(NichtUebernommen, !uebernommen && (geaendert || m_offen || vorhandener.Hat(NichtUebernommen)));
    kopf.Setze(SchonUebernommen, hatGeplant && kopf.Hat(NichtUebernommen));
    Status saved;
    if (isNeu || vorhandener != kopf) saved = Schreibe(gespeicherte, 0, kopf);
    // Just a new head claims the row; later saves find it claimed.
    return saved.Ok() && isNeu ? BelegeZeile() : saved;
}

// All from its own on, and those before that it had planned already.
std::vector<KostDetailwert>
TKostDetailPlan::GeplanteJahre(const std::vector<KostDetailwert>& bisherige) const {
    std::vector<KostDetailwert> jahre;
    for (const Ref<TKostWJ>& wj : GetKreis().AlleWJ()) {
        // With an own year ending in 2021 and 2020 among the former years, a Kreis with 2019 to
        // 2023 gives 2020, marked FrueherGeplant, and 2021 to 2023. 2019 is left out.
        const bool isFrueheres = wj->GetEnde() < m_wj.GetEnde();
        if (isFrueheres && (bisherige.empty() || !planning::HatGeplantIn(*wj, bisherige))) continue;
        jahre.push_back(AlsGeplant(*wj));
        if (isFrueheres) jahre.back().m_wArt = FrueherGeplant;
    }
    return jahre;
}

bool TKostDetailPlan::HatGeplantIn(const TKostWJ& wj) const {
    // A yearly plan covers exactly its own year, recognised by the same end.
    if (MerkmaleOf(m_art).jeJahr) return wj.GetEnde() == m_wj.GetEnde();
    return planning::HatGeplantIn(wj, m_kopf ? m_kopf->daten : std::vector<KostDetailwert>{});
}

Status TKostDetailPlan::MerkeGeplantes(const TKostWJ& wj) {
    // Nothing to note without a head, for yearly kinds, or if the year is already in the list of a
    // plan that has planned.
    if (!m_kopf || MerkmaleOf(m_art).jeJahr || (HatGeplant(m_kopf->flags) && HatGeplantIn(wj)))
        return Status::Done;
    Gespeicherte gespeicherte;
    const Status read = Lies(*GetKreis().GetMandantBase(), Topf(), m_ort, gespeicherte);
    if (!read.Ok() || !gespeicherte.contains(0)) return read;
    // Builds on the head as stored now, so changes by others survive. Its list falls back to the
    // one in memory if empty, and starts afresh if nothing has been planned yet.
    Detailwerte kopf = Detailwerte::Of(*gespeicherte[0]);
    if (kopf.daten.empty()) kopf.daten = m_kopf->daten;
    if (!HatGeplant(kopf.flags)) kopf.daten.clear();
    kopf.Setze(SchonUebernommen, kopf.Hat(NichtUebernommen));
    kopf.daten.push_back(AlsGeplant(wj));
    const Status written = Schreibe(gespeicherte, 0, kopf);
    if (written.Ok()) m_kopf = kopf;
    return written;
}

// What others changed meanwhile comes in, too.
void TKostDetailPlan::NimmAlsGespeichert(const Gespeicherte& gespeicherte) {
    m_eigene = true;
    m_kopf.reset();
    m_bekannte.clear();
    // Items deleted by others disappear here, while their new ones are added by LiesItem below.
    std::erase_if(m_items,
                  [&](const Ref<TKostDetailItem>& item) { return !gespeicherte.contains(item->m_nummer); });
    for (const auto& [nummer, record] : gespeicherte) {
        const Detailwerte werte = Detailwerte::Of(*record);
        if (nummer)
            LiesItem(nummer, werte);
        else
            m_kopf = werte;
    }
    if (m_kopf) InitBasics(*m_kopf);
    m_offen = m_kopf && m_kopf->Hat(NichtUebernommen);
    ErkenneJahre();
}

Status TKostDetailPlan::Schreibe(Gespeicherte& gespeicherte, std::uint32_t nummer, const Detailwerte& werte) {
    // A reference into the map, so a newly made record is in it at once and counts for
    // SpeichereKopf and NimmAlsGespeichert.
    Ref<KostDetailplanung>& record = gespeicherte[nummer];
    if (!record) {
        record = MakeRef<KostDetailplanung>(*GetKreis().GetMandantBase());
        record->m_TopfWj = Topf();
        record->m_ulKoANummer = m_ort.zeile;
        record->m_ulKStNummer = m_ort.kst;
        // Place and number are fixed when the record is made: item 7 of alternative 2 gets 2 *
        // JeAlternative + 7, which Lies takes apart again.
        record->m_ulNummer = static_cast<std::uint32_t>(m_ort.alternative) * JeAlternative + nummer;
    }
    return ChangeRecord(record.Get(), [&] {
        record->m_ulType = static_cast<std::uint32_t>(m_art);
        werte.Schreibe(*record);
    });
}

Status TKostDetailPlan::Loesche(Gespeicherte& gespeicherte, std::uint32_t nummer) {
    // Leaves the map together with the store, so SpeichereKopf counts what remains. A record that
    // is already gone counts as done.
    const auto record = gespeicherte.extract(nummer);
    return record ? LoeschePlansatz(*record.mapped()) : Status(Status::Done);
}

Status TKostDetailPlan::CopyTo(const Ort& ziel) {
    if (ziel == m_ort) return Status::Failed;
    Gespeicherte dort;
    const Status read = Lies(*GetKreis().GetMandantBase(), Topf(), ziel, dort);
    if (!read.Ok()) return read;
    // A head alone does not block the target: one record of which one is the head gives 1 > 1,
    // false. With one item it is 2 > 1 and the copy is refused.
    if (dort.size() > dort.count(0)) return SchonDa;
    const Ort ort = std::exchange(m_ort, ziel);
    // Without known numbers and stored values each item looks new, so all are written at the
    // target and nothing is deleted there.
    const auto bekannte = std::exchange(m_bekannte, {});
    std::vector<std::optional<Detailwerte>> werte;
    for (const Ref<TKostDetailItem>& item : m_items) {
        werte.push_back(item->m_gespeichert);
        item->m_gespeichert.reset();
    }
    // DeInit also checks the rights for the target, as m_ort already points to it. On success the
    // plan stays there; on failure its place, numbers and stored values are put back.
    const Status copied = DeInit();
    if (copied.Ok()) return copied;
    m_ort = ort;
    m_bekannte = bekannte;
    for (std::size_t i = 0; i < werte.size(); ++i) m_items[i]->m_gespeichert = werte[i];
    return copied;
}

// --- its row, which says that it is planned in detail, and by which kind

// How each client plans that of a model, his own plans tell, unless it follows another row for all.
Status TKostDetailPlan::BelegeZeile() {
    const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), m_ort.zeile);
    if (!zeile) return OhneZeile;
    const Planinfo info = Planinfo::Of(*zeile);
    // A shared row that follows no other is left unchanged; then the existing plans decide whether
    // another kind has it, otherwise the row's own entry.
    const bool bleibt = GetKreis().IsGlobalStamm(StammZeilen) && !info.basis;
    if (bleibt ? IsAndersGeplant() : info.IsAnderesDetail(m_art)) {
        GetMessageQueue().Error() << "Auf der Kostenart " << m_ort.zeile << " " << zeile->GetBezeichnung(-1)
                                  << " existiert bereits eine Detailplanung eines anderen Detailplan-Typs.";
        return Status::Failed;
    }
    if (bleibt || info.IsDetail(m_art)) return Status::Done;
    return Planinfo{TKostArt::Detailplan, static_cast<std::int32_t>(m_art), 0, info.abhaengige}.Speichere(
        *zeile);
}

bool TKostDetailPlan::IsAndersGeplant() const {
    // Looks through all plan pots of the Kreis for this row, whatever the cost centre or
    // alternative.
    return Gibt(GetKreis(),
                Plansaetze(Plantoepfe(GetKreis()))
                    .Set(&KostDetailplanung::m_ulKoANummer, m_ort.zeile)
                    .Set(&KostDetailplanung::m_ulType, static_cast<std::uint32_t>(m_art), Op::NotEqual));
}

// With the row that followed it. What others share they may still plan in detail.
Status TKostDetailPlan::GibZeileFrei() {
    PtOnDemandSet<KostDetailplanung> andere;
    // One hit is enough: while any plan is left on the row, for another year, cost centre or
    // alternative, it stays claimed.
    const Status asked = Plansaetze(Plantoepfe(GetKreis()))
                             .Set(&KostDetailplanung::m_ulKoANummer, m_ort.zeile)
                             .First(1)
                             .Run(*GetKreis().GetMandantBase(), andere);
    const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), m_ort.zeile);
    if (!asked.Ok() || !andere.IsEmpty() || !zeile) return asked;
    const Planinfo info = Planinfo::Of(*zeile);
    const Ref<TKostArt> abhaengige = FindeKostenart(GetKreis(), info.abhaengige);
    if (!abhaengige && info.planart != TKostArt::Detailplan) return Status::Done;
    return WennUngeteilt(GetKreis(), StammZeilen, [&] {
        Status freed;
        // The following row is released first, and the own row only if that worked.
        if (abhaengige) freed = Planinfo::Of(*abhaengige).OhneDetailplan().Speichere(*abhaengige);
        if (freed.Ok() && info.planart == TKostArt::Detailplan)
            freed = info.OhneDetailplan().Speichere(*zeile);
        return freed;
    });
}

Status TKostDetailPlan::SetzeFolgezeile(std::uint32_t bisherige, std::uint32_t nummer) {
    if (nummer == bisherige) return Status::Done;
    TKostKreis& kreis = GetKreis();
    const Ref<TKostArt> eigene = FindeKostenart(kreis, m_ort.zeile), neue = FindeKostenart(kreis, nummer);
    if (!eigene || Planinfo::Of(*eigene).IsAnderesDetail(m_art)) return Status::Failed;
    // The entry for the new following row, which names this row as its basis; entlassen is what a
    // released row is left with.
    const Planinfo folgend{TKostArt::Detailplan, static_cast<std::int32_t>(m_art), m_ort.zeile, 0};
    const Planinfo entlassen = folgend.OhneDetailplan();
    const Planinfo info = neue ? Planinfo::Of(*neue) : Planinfo();
    // A row can follow if it has no basis or is in just the state a release leaves behind.
    const bool isFrei = info.planart == TKostArt::OhneBasis ||
                        (info.planart == entlassen.planart && info.basis == entlassen.basis);
    const auto hatPlaene = [&] {
        return Gibt(kreis, Plansaetze(Plantoepfe(kreis)).Set(&KostDetailplanung::m_ulKoANummer, nummer));
    };
    if (!eigene->NimmtDetailplan().Ok() || (neue && !neue->NimmtDetailplan().Ok())) return Status::Failed;
    // Number 0 means no following row, so these tests apply to a real number only: the row must
    // exist, differ from the own one, be free and have no plans.
    if (nummer && (!neue || nummer == m_ort.zeile || !isFrei || hatPlaene())) return Status::Failed;

    const Modellnutzung nutzung(kreis, StammZeilen);
    JointUnitOfWork unit = kreis.GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status changed = WechsleFolgezeile(bisherige, [&] {
        // First the own row names its new follower, then the former one is released, and last the
        // new one is marked. A failure stops the steps after it.
        Status set = Planinfo{TKostArt::Detailplan, folgend.detail, 0, nummer}.Speichere(*eigene);
        const Ref<TKostArt> alte = FindeKostenart(kreis, bisherige);
        if (set.Ok() && alte) set = entlassen.Speichere(*alte);
        return set.Ok() && neue ? folgend.Speichere(*neue) : set;
    });
    if (changed.Ok()) changed = unit.Commit();
    // Changing the following row also makes the plan open, so the next save marks it as not taken
    // over.
    m_offen = m_offen || changed.Ok();
    return changed;
}

// --- for others

Status TKostDetailPlan::GetDetailItems(std::vector<TKostDetailItemInfo>&, TMonatJahr, std::uint32_t) const {
    // The general plan has no figures for its items; it reports failure and leaves the list
    // untouched.
    return Status::Failed;
}

TKostDetailPlan::Monatswerte TKostDetailPlan::ImJahr(const TKostWJ& wj,
                                                     const std::function<double(TMonatJahr)>& wert) {
    // Starts with zeros, so a short year leaves the rest at 0: with 6 periods, entries 0 to 5 are
    // filled, counted from the first month of the year.
    Monatswerte werte{};
    TMonatJahr monat(wj.GetBeginn());
    for (std::int32_t i = 0; i < wj.GetAnzahlPerioden(); ++i, monat += 1)
        werte[static_cast<std::size_t>(i)] = wert(monat);
    return werte;
}

TKostDetailItemInfo TKostDetailPlan::InfoOf(const TKostDetailItem& item) const {
    // Fills in only what identifies the item; other fields keep their defaults.
    TKostDetailItemInfo info;
    info.mandant = GetKreis().GetProject()->GetMandant()->GetMandantNr();
    info.kst = m_ort.kst;
    info.zeile = m_ort.zeile;
    info.nummer = item.GetNummer();
    info.name = item.GetBezeichnung();
    return info;
}

} // namespace zerna
