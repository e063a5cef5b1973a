/*
 * Answers what a year's cost centres hold in each row, and locks, writes and copies these values.
 * A reading call resolves the alternative, asks the engine in m_abfrage and passes the answer
 * through HandOut, which gives the caller a reference of its own. Writing goes past the engine to
 * the records behind m_werte, for one cost centre in a unit of work or for many in one run.
 * Methods that ask the source or the store directly call Aktualisiere first, because only the
 * engine's own questions notice changes by themselves. The unit's methods at the end put questions
 * to its years.
 */
#include "values/wertecontent.h"

#include "cfgsvc/settings.h"
#include "costcentres/kostenstelle.h"
#include "funktionslog.h"
#include "fwcore/datainterface.h"
#include "fwcore/monatjahr.h"
#include "fwcore/waehrung.h"
#include "kompaktwerte.h"
#include "objectdb/ptquery.h"
#include "objectdb/readfailure.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/failedread.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/wertelauf.h"
#include "values/wertquelle.h"
#include "wertabfrage.h"
#include "wertespeicher.h"

#include <algorithm>
#include <limits>
#include <ranges>

inline namespace zerna {

using namespace values;

namespace {

constexpr std::uint32_t ersteSonderzeile = 100'000'001; // of the liquidity preview, without row objects
constexpr std::int32_t neuerBeleg = 100;
// What Speichere returns when there was nothing to save; SaveQZWerteKSt takes that for success.
constexpr std::int32_t ohneWerte = 1;

// The caller finds null in out when a failed read is reported. Otherwise the code of the answer
// becomes the status, so 1 for nothing there and -2 for values that must not be added up reach the
// caller as they are.
Status HandOut(const TKostWJ& wj, const Antwort& antwort, TKostErgebnis*& out) {
    out = nullptr;
    if (!FailedRead::All().empty()) // asked for each cell
        if (const Status failed = FailedReadOf(*wj.GetKreis()->GetMandantBase()); !failed.Ok()) return failed;
    // The copied Ref adds a reference and Release hands it to the caller, so the result survives
    // when the engine drops its answer.
    out = Ref(antwort.ergebnis).Release();
    return antwort.code;
}

} // namespace

// The engine is given the dereferenced store, so m_speicher must be declared before m_abfrage:
// members are initialised in the order of their declaration, not of this list.
TKostWerteContent::TKostWerteContent(TKostWJ& wj)
    : m_wj(wj)
    , m_werte(wj)
    , m_speicher(std::make_unique<Wertespeicher>(wj, m_werte))
    , m_abfrage(std::make_unique<Wertabfrage>(wj, *m_speicher)) {
    Ref<TWaehrung> waehrung;
    (void)wj.GetKreis()->GetProject()->GetWaehrung(waehrung.Out());
    m_abfrage->SetWaehrung(waehrung.Get());
    // Kompaktwerte is handed *this, so the store and the engine have to exist by now.
    BeginneKompakt();
}
// Defined here because a unique_ptr can delete only a complete type, and the includes above
// provide those.
TKostWerteContent::~TKostWerteContent() = default;

void TKostWerteContent::BeginneKompakt() {
    // The old object goes before a new one is made; a plain assignment would have both alive for a
    // moment. In a project that is not compact the pointer stays null, which CopySimulation tests.
    m_kompakt.reset();
    m_fibu.Clear();
    if (m_wj.GetKreis()->GetProject()->IsCompact()) m_kompakt = std::make_unique<Kompaktwerte>(m_wj, *this);
}

Status TKostWerteContent::LockObject() {
    const PtBase* const base = m_wj.GetKreis()->GetMandantBase();
    return base ? ProjectLocked(*base) : Status(Status::Failed);
}

// --- reading

std::int32_t TKostWerteContent::Alternative(std::int32_t alternative) const {
    // -1 stands for the simulation that the unit has selected: with 3 selected, -1 becomes 3,
    // while 0 stays 0.
    return alternative == -1 ? m_wj.GetKreis()->GetSimulation() : alternative;
}

Wertfrage TKostWerteContent::MitAlternative(Wertfrage frage) const {
    frage.alternative = Alternative(frage.alternative);
    return frage;
}

Status TKostWerteContent::GetErgebnisWerte(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst,
                                           const Wertfrage& frage) {
    // The engine must not see -1, since an answer kept under it would not tell which simulation it
    // belongs to. Only that case pays for a copy of the question.
    return frage.alternative == -1 ? Beantworte(out, zeile, kst, MitAlternative(frage))
                                   : Beantworte(out, zeile, kst, frage);
}

Status TKostWerteContent::Beantworte(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst,
                                     const Wertfrage& frage) {
    // Both conditions count: the same row number asked for a real cost centre takes the ordinary
    // way.
    if (kst == 0 && zeile >= ersteSonderzeile)
        return HandOut(m_wj, m_abfrage->Sonderzeile(zeile, frage), out);
    // Needs a name to live until the return is done; a temporary would end before the question is
    // asked. Without a log it gets null.
    const Funktionslog::Messung messung(m_log.get(), zeile, kst, frage);
    return HandOut(m_wj, m_abfrage->Beantworte(zeile, kst, frage), out);
}

void TKostWerteContent::GetErgebnisWerte(std::uint32_t zeile, std::span<const std::uint32_t> stellen,
                                         const Wertfrage& frage,
                                         std::span<const TKostElementWerte::Block*> werte) {
    m_abfrage->Beantworte(zeile, stellen, MitAlternative(frage), werte);
}

std::vector<std::uint32_t> TKostWerteContent::GetZeilenMitWerten(std::uint32_t kst) {
    // The source is asked directly here, past the questions that would notice changes.
    m_abfrage->Aktualisiere();
    return m_abfrage->Quelle()->Zeilen(kst, 0, std::numeric_limits<std::uint32_t>::max());
}

Status TKostWerteContent::GetProzentPlanErgebnis(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst,
                                                 std::int32_t alternative) {
    return HandOut(m_wj, m_abfrage->WieEingegeben(zeile, kst, Alternative(alternative)), out);
}

std::int32_t TKostWerteContent::GetPrognoseMonat() {
    m_abfrage->Aktualisiere();
    return m_abfrage->PrognoseMonat();
}

Status TKostWerteContent::SetWaehrung(TWaehrung* waehrung) {
    // The currency is set first, so that ClearCacheMap empties the rates of the new one and drops
    // the answers in the old one.
    m_abfrage->SetWaehrung(waehrung);
    ClearCacheMap();
    return Status::Done;
}

void TKostWerteContent::ClearCacheMap() {
    if (TWaehrung* const waehrung = m_abfrage->Waehrung()) waehrung->ClearKursCache();
    BeginneKompakt();
    // Comes last, so that no answer computed while the compact values are renewed can stay.
    m_abfrage->Leere();
}

// --- writing

Status TKostWerteContent::GetQZWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh) {
    return m_werte.GetWerteKSt(kst, out, refresh, false);
}

Status TKostWerteContent::LockQZWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh) {
    out = nullptr;
    // Entries are made only during a multi lock. A cost centre that is held already is handed out
    // again without a second lock, and refresh has no effect on it.
    if (const auto held = m_gesperrte.find(kst); held != m_gesperrte.end()) {
        out = Ref(held->second).Release();
        return Status::Done;
    }
    Ref<TKostWerteKSt> werte;
    if (const Status found = m_werte.GetWerteKSt(kst, werte.Out(), refresh, true); !found.Ok()) return found;
    if (const Status locked = werte->LockObject(); !locked.Ok()) return locked;
    // Keeps the object alive until EndMultiLock unlocks it. Outside a multi lock the caller has to
    // unlock it.
    if (m_multiLock) m_gesperrte[kst] = werte;
    out = werte.Release();
    return Status::Done;
}

Status TKostWerteContent::UnLockQZWerteKSt(TKostWerteKSt* werte) {
    if (!werte) return Status::Failed;
    // During a multi lock this only reports success; the lock stays until EndMultiLock, because
    // others may have been given the same object.
    return m_multiLock ? Status(Status::Done) : werte->UnLockObject();
}

Status TKostWerteContent::EndMultiLock() {
    if (!m_multiLock) GetMessageQueue().Error() << "EndMultiLock ohne Start.";
    // An entry goes only after it was unlocked. If the second of three fails, two stay in the map
    // and the multi lock stays on, so that another call carries on from there.
    while (!m_gesperrte.empty()) {
        if (const Status unlocked = m_gesperrte.begin()->second->UnLockObject(); !unlocked.Ok())
            return unlocked;
        m_gesperrte.erase(m_gesperrte.begin());
    }
    m_multiLock = false;
    return Status::Done;
}

Status TKostWerteContent::ChangeQZWerteKSt(std::uint32_t kst, Status (TKostWerteKSt::*change)()) {
    Ref<TKostWerteKSt> werte;
    if (const Status found = GetQZWerteKSt(kst, werte.Out(), false); !found.Ok()) return found;
    UnitOfWork unit(m_wj.GetRecord()->Base());
    const Status changed = (werte.Get()->*change)();
    // A change that fails leaves without Commit, and its status goes to the caller unchanged.
    return changed.Ok() ? unit.Commit() : changed;
}

Status TKostWerteContent::SaveQZWerteKSt(std::uint32_t kst, TransKontext*) {
    const Status saved = ChangeQZWerteKSt(kst, &TKostWerteKSt::Speichere);
    return saved == ohneWerte ? Status(Status::Done) : saved;
}

Status TKostWerteContent::DeleteQZWerteKSt(std::uint32_t kst, TransKontext*) {
    return ChangeQZWerteKSt(kst, &TKostWerteKSt::Loesche);
}

bool TKostWerteContent::HasWerteBis(std::int32_t monate, std::uint32_t zeile) {
    // Only neighbouring repeats are left out below. A cost centre that turned up twice would cost
    // another search but not change the result.
    std::vector<std::uint32_t> stellen; // that have something of the row, as a rule few
    const auto merke = [&](const KostWerteKSt& werte, const KostZeileWert& wert) {
        if (wert.m_ulZeile == zeile && (stellen.empty() || stellen.back() != werte.m_ulKSt))
            stellen.push_back(werte.m_ulKSt);
    };
    PtAllSet<KostWerteKSt> records = m_werte.Records(m_wj.GetRecord()->Base());
    // With no months to look at the list stays empty, and the answer is false.
    if (monate > 0) (void)records.Scan(&KostWerteKSt::m_setZeileWert, merke, &KostZeileWert::m_ulZeile);
    // The scan only shows that the row occurs; whether it has values in these months is asked of
    // the cost centre's object. The first hit ends the search, and a record that can't be found
    // counts as having none.
    return std::ranges::any_of(stellen, [&](std::uint32_t kst) {
        Ref<KostWerteKSt> record;
        return records.Search(record.Out(), m_wj.TopfId(), kst).Ok() &&
               MakeRef<TKostWerteKSt>(m_wj, record)->HasWerteBis(monate, zeile);
    });
}

Status TKostWerteContent::DeleteAllKoAWerte(std::uint32_t zeile, TransKontext*) {
    return m_werte.ChangeAll([&](TKostWerteKSt& werte) { return werte.DeleteKoA(zeile); });
}

Status TKostWerteContent::DeleteSimulation(std::int32_t alternative) {
    return m_werte.ChangeAll([&](TKostWerteKSt& werte) { return werte.DeleteSimulation(alternative); });
}

PtQuery<KostBeleg> TKostWerteContent::GebuchteBelege() {
    // Both bounds are exclusive: 1 and 99 match, 0 and 100 don't.
    return PtQuery<KostBeleg>()
        .Set(&KostBeleg::m_Aktualisiert, 0, Op::Greater)
        .Set(&KostBeleg::m_Aktualisiert, neuerBeleg, Op::Less);
}

PtQuery<KostBeleg> TKostWerteContent::GebuchteBelege(std::uint32_t kst, std::uint32_t zeile) const {
    PtQuery<KostBeleg> belege = GebuchteBelege();
    belege.Set(&KostBeleg::m_TopfIDWJ, m_wj.TopfId());
    // 0 means no restriction, for the cost centre as well as for the row.
    if (kst) belege.Set(&KostBeleg::m_KostenStelle, kst);
    if (zeile) belege.Set(&KostBeleg::m_KostenArt, zeile);
    return belege;
}

bool TKostWerteContent::HasBuchung(std::uint32_t kst, std::uint32_t zeile) const {
    PtOnDemandSet<KostBeleg> belege;
    PtBase* const base = m_wj.GetKreis()->GetMandantBase();
    // One record is enough to know. Without a base, or when the query fails, the answer is false.
    return base && GebuchteBelege(kst, zeile).First(1).Run(*base, belege).Ok() && !belege.IsEmpty();
}

bool TKostWerteContent::IsPersEntry(std::uint32_t zeile) {
    m_abfrage->Aktualisiere();
    return m_speicher->IsPersEntry(zeile);
}

// --- copies of alternatives

namespace {

using Block = TKostElementWerte::Block;
using Reihe = TKostElementWerte::Reihe;

const PlanAenderung* FindAenderung(const PlanKopie& kopie, std::uint32_t zeile, const PtString& kreis) {
    if (!kopie.aenderungen) return nullptr;
    const auto found = std::ranges::find_if(*kopie.aenderungen, [&](const PlanAenderung& aenderung) {
        return aenderung.zeile == zeile && aenderung.kreis == kreis;
    });
    // Points into the list of the copy order, so it is valid only as long as that is. The first
    // match wins.
    return found == kopie.aenderungen->end() ? nullptr : &*found;
}

// Raises the values from place ab to the end of each series, with what was carried forward: 200 at
// 5 percent becomes 210. Quantities change only if the order says so.
void Aendere(Block& werte, const PlanAenderung& aenderung, std::size_t ab, TKostKreis& kreis) {
    for (std::size_t zeile = 0; zeile < werte.size(); ++zeile) {
        if (zeile == TKostElementWerte::ZeileMenge && !aenderung.mengen) continue;
        for (std::size_t i = ab; i < werte[zeile].size(); ++i)
            werte[zeile][i] += werte[zeile][i] * aenderung.prozent / 100;
    }
    Ref<TKostZeile> zeile;
    (void)kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(aenderung.zeile));
    // Rounding to amounts would cut percentages: 12.345 raised by 10 percent has to stay 13.5795.
    if (const auto art = zeile.As<TKostArt>(); art && art->IsProzPlanung()) return; // they keep their digits
    TKostElementWerte gerundete(werte);
    gerundete.RundeBetraege();
    werte = gerundete.Werte();
}

// With the first month what the year opens with is closed, too.
void BehalteGeschlossene(std::optional<Block>& neue, const std::optional<Block>& bisher,
                         std::int32_t geschlossene) {
    // Without closed months, or with nothing on either side, the new values stay as they are.
    if (geschlossene == 0 || (!neue && !bisher)) return;
    // A missing copy counts as zeros here. So a row that would have been deleted keeps its closed
    // months and loses only the open ones.
    const Block offene = neue.value_or(Block{});
    neue = bisher.value_or(Block{});
    // With 3 closed months, places 0 to 2 and the carried-forward one stay from the old values,
    // and places 3 up to the one before Vortrag come from the copy.
    for (std::size_t art = 0; art < offene.size(); ++art)
        std::copy(offene[art].begin() + geschlossene, offene[art].begin() + TKostElementWerte::Vortrag,
                  (*neue)[art].begin() + geschlossene);
}

} // namespace

// The values of a row on their way into another alternative; none where neither side has any.
std::optional<Block> TKostWerteContent::Kopie(const PlanKopie& kopie, const TKostWerteKSt& werte,
                                              std::uint32_t zeile) {
    const std::uint32_t kst = werte.GetRecord()->m_ulKSt;
    const std::optional<Block> plan = werte.GetWerte(zeile, Wertindex::Plan);
    const std::int32_t von = Wertindex::OfAlternative(kopie.von);
    // The plan steps in for the whole row, and only if the source has no month of its own; single
    // empty months are not filled from it.
    const bool ausPlan = kopie.ersatzweisePlan && !werte.HasMonate(zeile, von);
    const std::optional<Block> quelle = ausPlan ? plan : werte.GetWerte(zeile, von);
    // -1 keeps actual amounts out of the ordinary rows of cost centre 0. They are copied as
    // planned, and a change applies to all their months.
    const std::int32_t monate = kst == 0 && zeile < ersteSonderzeile ? -1 : kopie.istMonate;
    const auto ist = monate > 0 ? m_abfrage->Quelle()->Read(kst, zeile, Wertindex::Ist) : nullptr;
    // Where the plan has values, none in a target that depends on it are zeros.
    if (!quelle && !ist && !(plan && kopie.abhaengig)) return {};

    Block neue = quelle.value_or(Block{});
    // Where there are no actual amounts, the months become zero instead of keeping the source's:
    // with 2 months, 10, 10, 10 turns into 0, 0, 10.
    for (std::size_t i = 0; i < neue.size() && monate > 0; ++i)
        std::copy_n((ist ? *ist : Block{})[i].begin(), monate, neue[i].begin());
    const PtString kreis = m_wj.GetKreis()->GetKostKreisNr() == 1 ? "KOST 2" : "KOST 1";
    if (const PlanAenderung* const aenderung = FindAenderung(kopie, zeile, kreis)) {
        // A change normally spares the actual months: with 3 of them it begins at place 3. If they
        // fill the year, as 12 of 12 do, nothing would be left to change, so it applies to all.
        const bool alle = monate == -1 || monate >= m_wj.GetAnzahlPerioden();
        Aendere(neue, *aenderung, alle ? 0 : static_cast<std::size_t>(monate), *m_wj.GetKreis());
    }
    // Until now the first months hold plain amounts, which a row planned in percent or foreign
    // currency can't store. The target alternative decides the rates.
    if (monate > 0) m_abfrage->AlsPlan(zeile, kst, kopie.nach, monate, neue);
    return neue;
}

// All rows are read before one is written, because what is written drops the answers that percentages rest
// on.
Status TKostWerteContent::CopySimulation(const PlanKopie& kopie) {
    m_abfrage->Aktualisiere();
    const std::int32_t index = Wertindex::OfAlternative(kopie.nach);
    Wertelauf lauf(m_wj);
    // What the financial accounting keeps may be all that there is yet.
    if (m_kompakt) (void)lauf.Werte(Kompaktwerte::Stelle, false);
    const Status allCopied = lauf.Alle([&](TKostWerteKSt& werte) {
        std::vector<std::pair<std::uint32_t, std::optional<Block>>> kopien;
        constexpr std::uint32_t letzte = std::numeric_limits<std::uint32_t>::max();
        for (const std::uint32_t zeile : m_abfrage->Quelle()->Zeilen(werte.GetRecord()->m_ulKSt, 0, letzte)) {
            // The reference is good only until the next emplace_back, so it must not be used
            // beyond this round.
            std::optional<Block>& neue = kopien.emplace_back(zeile, Kopie(kopie, werte, zeile)).second;
            if (kopie.nurOffene)
                BehalteGeschlossene(neue, werte.GetWerte(zeile, index), m_wj.GeschlosseneMonate());
        }
        Status copied;
        for (const auto& [nummer, neue] : kopien)
            copied |= neue ? werte.SetKopie(nummer, index, *neue, kopie.abhaengig)
                           : werte.DeleteWerte(nummer, index);
        return copied;
    });
    // Nothing is committed unless the whole run succeeded.
    return allCopied.Ok() ? lauf.Commit() : allCopied;
}

// --- log

void TKostWerteContent::BeginFunctionLog(const PtString& kennung) {
    EndFunctionLog();
    if (GetIniWert("Controlling", "FunctionLog", 0, "todebug.ini"))
        m_log = std::make_unique<Funktionslog>(kennung, m_wj);
    // Null if the setting is off, which leaves the engine without a log.
    m_abfrage->SetLog(m_log.get());
}
void TKostWerteContent::EndFunctionLog() {
    // The engine holds a plain pointer, so it has to let go before the log is destroyed.
    m_abfrage->SetLog(nullptr);
    m_log.reset();
}

// --- what a unit asks its years

Status TKostKreis::GetLetztenIstmonat(PtDate& out) {
    // All years are tried without quantities before any is tried with them, so a year found in the
    // first round wins even if a later one has quantities.
    for (const bool mengen : {false, true}) {
        for (const Ref<TKostWJ>& wj : AlleWJ() | std::views::reverse) {
            const std::int32_t monat = wj->GetWerteContent()->GetLetzterIstmonat(mengen);
            if (monat < 0) continue;
            // The month counts from 0 at the start of the year: 4 in a year that begins in January
            // is May.
            out = TMonatJahr::Verschoben(wj->GetBeginn().Monat(), monat);
            return Status::Done;
        }
    }
    return Status::Failed;
}

bool TKostKreis::LiegenGesperrteDatenVor(std::uint32_t zeile) {
    PtDate geschlossenBis(0);
    if (m_project) (void)m_project->GetDateGesperrt(geschlossenBis);
    return std::ranges::any_of(AlleWJ(), [&](const Ref<TKostWJ>& wj) {
        // A year counts as soon as its first month is closed: with March closed, one that began in
        // January does, one that begins in April doesn't.
        return wj->GetBeginn().Monat() <= geschlossenBis.Monat() && wj->GetWerteContent()->IsPersEntry(zeile);
    });
}

Status TKostKreis::GetNextKoA(const TKostWerteKSt* werte, std::uint32_t nach, std::uint32_t& zeile) {
    // Outside compact projects the next row comes from the cost centre's own values, so werte is
    // needed. A compact project asks the unit's rows, and werte may be null.
    if (!m_project || !m_project->IsCompact())
        return werte ? werte->GetNextKoA(nach, zeile) : Status(Status::Failed);
    std::int32_t naechste = 1;
    const Status found = GetZeilenVerwaltung()->GetPrevNextNr(nach, naechste);
    // On failure zeile keeps what the caller had in it.
    if (found.Ok()) zeile = static_cast<std::uint32_t>(naechste);
    return found;
}

} // namespace zerna
