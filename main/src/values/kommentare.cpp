/*
 * Reads and changes the comments that belong to a cost centre in a year, each placed by row,
 * period and simulation. The comments of one cost centre and year share a record, and the object
 * keeps the one it read last until the year, the cost centre or a bulk change makes it stale.
 * Single changes run through Change and bulk ones through ChangeAll; both take a function that
 * edits a record and whose status decides whether it is stored, deleted or left alone. Outside,
 * periods count from 0 and simulations from -1 for actual values, while the records hold both one
 * higher.
 */
#include "values/kommentare.h"

#include "fwcore/periode.h"
#include "objectdb/ptallset.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/rechte.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::int32_t keineKommentare = 1;
// Has the same value as keineKommentare, so the two can be told apart only by where they come
// from: this one from a change, the other from reading.
constexpr std::int32_t unveraendert = 1;
// Results of the record's own methods are compared with this too, so the value has to agree with
// theirs.
constexpr std::int32_t nichtsUebrig = 2; // the record holds nothing any more
constexpr std::int32_t ganzesJahr = 12;

bool IsPlatz(std::int32_t periode, std::int32_t simulation) {
    // Periods 0 to 11 are the months and 12 the year as a whole, which makes 13 places. AsStored
    // relies on this check, because a simulation below -1 would wrap round to a huge number.
    return periode >= 0 && periode <= ganzesJahr && simulation >= -1;
}

// Stored numbers count from 1 and from the actual values.
std::uint32_t AsStored(std::int32_t number) {
    // Period 0 is stored as 1, actual values (-1) as 0 and the plan (0) as 1.
    return static_cast<std::uint32_t>(number + 1);
}

// Adds comments to those of a cost centre.
Status Ergaenze(KostKommentare& record, const std::vector<KostKommentar>& neue, bool ersetzen) {
    Status result = unveraendert;
    for (const KostKommentar& neuer : neue) {
        // Without ersetzen a comment that is already there wins over the new one.
        const bool bleibt = !ersetzen && record.m_setKommentare.Find(neuer);
        if (bleibt) continue;
        const Status gesetzt =
            record.SetKommentar(neuer.m_strText, neuer.m_ulKoA, neuer.m_ulPeriode, neuer.m_ulSimulation);
        if (gesetzt.Ok()) result = Status::Done;
    }
    return result;
}

Status StoreOrDelete(KostKommentare& record, Status changed) {
    // An error is handed on and nothing is written. Any other result but nichtsUebrig stores the
    // record, unveraendert included.
    if (changed < 0) return changed;
    return changed == nichtsUebrig ? record.Delete() : record.Store();
}

} // namespace

TKostKommentare::TKostKommentare(TKostKreis& kreis, std::uint32_t kst, TKostWJ* wj)
    : m_kreis(kreis)
    , m_kst(kst)
    , m_wj(Ref<TKostWJ>::Hold(wj)) {}
TKostKommentare::~TKostKommentare() = default;

void TKostKommentare::SetKStNr(std::uint32_t kst) {
    // The record is dropped only if the number really changes, so setting the same one again costs
    // no new read.
    if (kst != m_kst) m_record.Clear();
    m_kst = kst;
}

void TKostKommentare::SetWJ(TKostWJ* wj) {
    // Null leaves the year as it is; it does not clear it.
    if (!wj || wj == m_wj.Get()) return;
    m_record.Clear();
    m_wj = Ref<TKostWJ>::Hold(wj);
}

Status TKostKommentare::Filter() {
    m_record.Clear();
    PtBase* const base = m_kreis.GetMandantBase();
    if (!base || !m_wj || m_kst == 0) return Status::Failed;
    PtAllSet<KostKommentare> records(*base);
    (void)records.SortByIndex("KostKommentareIndex");
    const Status found = records.Search(m_record.Out(), m_wj->TopfId(), m_kst);
    // Having no record is an ordinary case, so it gets a code of its own that Change can answer by
    // creating one.
    return found == Status::NotFound ? Status(keineKommentare) : found;
}

// Reads the record where it is not known yet, or where somebody deleted it.
Status TKostKommentare::Find() {
    return m_record && m_record->IsStored() ? Status() : Filter();
}

Status TKostKommentare::Change(const Aenderung& change) {
    Status found = Find();
    if (found == keineKommentare) {
        // The base was checked by Filter, since keineKommentare can't come back without one.
        PtAllSet<KostKommentare> records(*m_kreis.GetMandantBase());
        (void)records.SortByIndex("KostKommentareIndex");
        found = records.SearchOrCreate(m_record.Out(), m_wj->TopfId(), m_kst);
    }
    if (!found.Ok()) return found;
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return lock.Result();
    // Declared after the lock and so destroyed before it: the record stays locked until the work
    // is committed or given up.
    UnitOfWork unit(m_record->Base());
    const Status changed = change(*m_record);
    Status written = StoreOrDelete(*m_record, changed);
    if (written.Ok()) written = unit.Commit();
    if (!written.Ok()) return written;
    // The caller gets the status of the change itself, so it can see unveraendert. If the record
    // was deleted, it must not be kept, and the deletion is reported as done.
    if (changed != nichtsUebrig) return changed;
    m_record.Clear();
    return Status::Done;
}

Status TKostKommentare::Alle(std::uint32_t topfWj, std::uint32_t kst,
                             PtOnDemandSet<KostKommentare>& records) const {
    PtBase* const base = m_kreis.GetMandantBase();
    if (!base) return Status::Failed;
    PtQuery<KostKommentare> query;
    // A 0 lifts the limit, so with both at 0 the query takes in the records of all years and cost
    // centres. Callers for which that would be too much refuse 0 beforehand.
    if (topfWj) query.Set(&KostKommentare::m_ulTopfWj, topfWj);
    if (kst) query.Set(&KostKommentare::m_ulKSt, kst);
    return query.Run(*base, records);
}

Status TKostKommentare::ChangeAll(std::uint32_t topfWj, std::uint32_t kst, const Aenderung& change) {
    // The record held here may be among those that are changed or deleted, so it is read anew next
    // time.
    m_record.Clear();
    PtOnDemandSet<KostKommentare> records;
    if (const Status found = Alle(topfWj, kst, records); !found.Ok()) return found;
    // One unit of work spans all records, and an error on any of them returns before the commit.
    UnitOfWork unit(*m_kreis.GetMandantBase());
    for (const Ref<KostKommentare>& record : records) {
        const RecordLock lock(record.Get());
        if (!lock.Result().Ok()) return lock.Result();
        if (const Status written = StoreOrDelete(*record, change(*record)); !written.Ok()) return written;
    }
    return unit.Commit();
}

// --- single comments

Status TKostKommentare::GetKommentar(PtString& text, std::uint32_t koa, std::int32_t periode,
                                     std::int32_t simulation) {
    text = {};
    if (!IsPlatz(periode, simulation)) return Status::Failed;
    if (const Status found = Find(); !found.Ok()) return found;
    return m_record->GetKommentar(text, koa, AsStored(periode), AsStored(simulation));
}

Status TKostKommentare::SetKommentar(const PtString& text, std::uint32_t koa, std::int32_t periode,
                                     std::int32_t simulation) {
    if (!IsPlatz(periode, simulation)) return Status::Failed;
    if (text.IsEmpty()) {
        // An empty text removes a comment. Without a record there is nothing to remove, and Change
        // would create one just for that.
        if (const Status found = Find(); !found.Ok()) return found;
    }
    return Change([&](KostKommentare& record) {
        return record.SetKommentar(text, koa, AsStored(periode), AsStored(simulation));
    });
}

Status TKostKommentare::SetKommentare(const std::vector<PtString>& texte, std::uint32_t koa,
                                      std::int32_t simulation) {
    // The place in the list is the period: up to 12 months and then the year as a whole.
    if (simulation < -1 || std::ssize(texte) > ganzesJahr + 1) return Status::Failed;
    return Change([&](KostKommentare& record) {
        Status result = unveraendert;
        std::uint32_t periode = 0;
        for (const PtString& text : texte) {
            // Counted for empty texts too, so that later ones keep their period. The first text
            // gets 1, which is already the stored number, hence no AsStored.
            ++periode;
            if (!text.IsEmpty() && record.SetKommentar(text, koa, periode, AsStored(simulation)).Ok())
                result = Status::Done;
        }
        return result;
    });
}

Status TKostKommentare::GetAenderungsdaten(PtDate& datum, PtString& user, std::uint32_t koa,
                                           std::int32_t simulation) {
    datum = PtDate(0);
    user = {};
    // Actual values have no such data here. The simulation goes to the record as it is, without
    // AsStored, in contrast to the comments.
    if (simulation < 0) return Status::Failed;
    if (const Status found = Find(); !found.Ok()) return found;
    return m_record->GetAenderungsdaten(datum, user, koa, simulation);
}

Status TKostKommentare::SetAenderungsdaten(std::uint32_t koa, std::int32_t simulation, std::int32_t modus,
                                           TransKontext*, bool verteilt) {
    if (simulation < 0 || modus < 1) return Status::Failed;
    return Change([&](KostKommentare& record) {
        // Mode 1 notes the user and today's date, with a star before the name if the values were
        // distributed. Mode 2 clears both, and higher modes note the date without a user.
        const PtString user = modus == 1 ? (verteilt ? "*" : "") + QrvAskUserName(record.Base()) : PtString();
        return record.SetAenderungsdaten(modus == 2 ? PtDate(0) : PtDate::Today(), user, koa, simulation);
    });
}

// --- many at once

Status TKostKommentare::GetAllKommentare(std::vector<KommentarKoAPeriode>& out, std::int32_t simulation,
                                         bool ohneIst, bool mitPlan, bool alle) {
    out.clear();
    if (const Status found = Find(); !found.Ok()) return found;
    const bool darfPlanen = HatRecht(m_record->Base(), recht::Planung);
    // -1 asks for the simulation that is set in the unit. It doesn't mean actual values here,
    // which ohneIst controls.
    if (simulation == -1) simulation = m_kreis.GetSimulation();
    for (const KostKommentar& kommentar : m_record->m_setKommentare) {
        // Back to the outside count: -1 for actual values, 0 for the plan. Comments on the chosen
        // simulation need the planning right, while mitPlan adds those on the plan without it.
        const auto art = static_cast<std::int32_t>(kommentar.m_ulSimulation) - 1;
        const bool gewaehlt =
            alle || (art == -1 && !ohneIst) || (art == simulation && darfPlanen) || (art == 0 && mitPlan);
        if (!gewaehlt) continue;
        const auto periode = static_cast<std::int32_t>(kommentar.m_ulPeriode);
        out.push_back({kommentar.m_ulKoA, TPeriode(periode, m_wj->GetBeginn(), m_wj->GetEnde()).Datum(),
                       periode - 1, art});
    }
    return Status::Done;
}

Status TKostKommentare::DeleteKSt(std::uint32_t kst, std::uint32_t topfWj, TransKontext*) {
    // Both are required because Alle would read a 0 as no limit and the records of other years or
    // cost centres would go too.
    if (!kst || !topfWj) return Status::Failed;
    return ChangeAll(topfWj, kst, [](KostKommentare&) { return Status(nichtsUebrig); });
}

Status TKostKommentare::DeleteKoA(std::uint32_t koa, TransKontext*) {
    if (!koa) return Status::Failed;
    Status result;
    Ref<TKostWJ> wj;
    // Each year is changed and committed on its own, and a failure in one doesn't keep the later
    // ones from being tried.
    for (std::int32_t i = 0; m_kreis.GetKostWJ(i, wj.Out()).Ok(); ++i)
        result |=
            ChangeAll(wj->TopfId(), 0, [&](KostKommentare& record) { return record.DeleteEntriesKoA(koa); });
    return result;
}

Status TKostKommentare::DeleteSimulation(std::int32_t simulation, TransKontext*, std::uint32_t topfWj) {
    if (simulation < 0) return Status::Failed;
    return ChangeAll(topfWj, 0, [&](KostKommentare& record) {
        return record.DeleteEntriesSimulation(AsStored(simulation));
    });
}

Status TKostKommentare::CopySimulation(std::int32_t von, std::int32_t nach, bool mitPlan, bool ersetzen) {
    if (!m_wj || von < 0 || nach < 0) return Status::Failed;
    return ChangeAll(m_wj->TopfId(), 0, [&](KostKommentare& record) {
        // Collected first and added afterwards, because Ergaenze changes the set that this loop
        // runs over.
        std::vector<KostKommentar> neue;
        for (KostKommentar kommentar : record.m_setKommentare) {
            // The copy is moved to the source simulation so that Find can tell whether the source
            // has a comment at this place. A plan comment is taken only where it has none: with
            // von at 2, a plan comment is looked up under 3 and fills the gap if nothing is there.
            const std::uint32_t simulation = std::exchange(kommentar.m_ulSimulation, AsStored(von));
            const bool vomPlan =
                mitPlan && simulation == AsStored(0) && !record.m_setKommentare.Find(kommentar);
            if (simulation != AsStored(von) && !vomPlan) continue;
            kommentar.m_ulSimulation = AsStored(nach);
            neue.push_back(kommentar);
        }
        return Ergaenze(record, neue, ersetzen);
    });
}

// What was written about actual values is over with its year.
Status TKostKommentare::CopyNachWJ(TKostWJ& wj, bool ersetzen) {
    if (!m_wj) return Status::Failed;
    const auto geltenWeiter = [&](const KostKommentar& kommentar) {
        const auto periode = static_cast<std::int32_t>(kommentar.m_ulPeriode) - 1;
        // The comment on the whole year carries over in any case, others only if the new year has
        // their period. With 6 periods, number 5 is kept and 6 is dropped.
        return kommentar.m_ulSimulation != AsStored(-1) &&
               (periode == ganzesJahr || periode < wj.GetAnzahlPerioden());
    };
    PtOnDemandSet<KostKommentare> records;
    if (const Status found = Alle(m_wj->TopfId(), 0, records); !found.Ok()) return found;
    UnitOfWork unit(*m_kreis.GetMandantBase());
    for (const Ref<KostKommentare>& record : records) {
        std::vector<KostKommentar> neue;
        std::ranges::copy_if(record->m_setKommentare, std::back_inserter(neue), geltenWeiter);
        // Skipped before Change is called, which would otherwise create an empty record in the new
        // year.
        if (neue.empty()) continue;
        const Status copied =
            TKostKommentare(m_kreis, record->m_ulKSt, &wj).Change([&](KostKommentare& ziel) {
                return Ergaenze(ziel, neue, ersetzen);
            });
        // Tested for errors only, since unveraendert just means that the new year had these
        // comments already.
        if (copied < 0) return copied;
    }
    return unit.Commit();
}

} // namespace zerna
