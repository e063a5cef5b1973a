// Carry-forwards: what the cost centres of a year bring along from the year before, actual and planned.

#include "project/kostkreis.h"

#include "costcentres/stellenverwaltung.h"
#include "project/change.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/kostkennzahl.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

#include <algorithm>

namespace {

// Copies the closing values of each business year into the next one, for the cost centres that
// carry forward. A run starts at the first stale year, or near the one asked for, and goes through
// the years in pairs. A flag on each year says that its values have reached its successor;
// refreshing a pair clears the successor's flag, so a change travels on to the last year. Each
// pair is one unit of work in which cost centres are locked, emptied, filled and stored before the
// flag is set.
constexpr std::uint32_t einmalBerechnet = 0x80000000; // of the unit

using Block = TKostElementWerte::Block;

// The last month of the year, among its twelve.
std::size_t LetzterMonat(const TKostWJ& wj) {
    // An index, so one less than the number of periods: 12 gives 11, a short year of 5 gives 4.
    // The clamp turns 0 periods into index 0, so the result always fits a block.
    return static_cast<std::size_t>(std::clamp(wj.GetAnzahlPerioden(), 1, TKostElementWerte::Monate) - 1);
}

} // namespace

// Texts have no values, and a key figure computes its own from those of its rows, unless it is a ratio.
std::vector<std::uint32_t> TKostKreis::Vortragszeilen() {
    std::vector<std::uint32_t> zeilen;
    for (const Ref<TKostZeile>& zeile : GetZeilenVerwaltung()->Alle()) {
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get());
        // For a row that is no key figure the cast gives null, and only the test for text counts.
        if (kennzahl ? kennzahl->IsNichtNeuberAndHasPunkRechn() : !zeile->IsText())
            zeilen.push_back(zeile->GetNummer());
    }
    return zeilen;
}

// vonJahr is an index; 0 without erzwingen means that the first stale year is searched. With flags
// 1, 1, 0, 0 the search stops at 2 and the loop handles the pair 2 and 3. If it ends at the last
// year or behind it, nothing is left to do.
Status TKostKreis::UpdateVortrag2(std::int32_t vonJahr, bool alle, bool erzwingen) {
    if (!m_record || !CheckAllErgZeilen(false)) return Status::Failed;
    const std::vector<Ref<TKostWJ>> jahre = AlleWJ();
    if (vonJahr == 0 && !erzwingen) {
        // On the first run for a unit the flag of its first year is cleared, so that the search
        // begins there whatever the years say of themselves.
        const bool erstmals = !(m_record->m_ulFlags & einmalBerechnet);
        if (erstmals) {
            Status marked = ChangeRecord(m_record.Get(), [&] { m_record->m_ulFlags |= einmalBerechnet; });
            if (marked.Ok() && !jahre.empty()) marked = jahre.front()->SetAndStoreVortragUpToDate(false);
            if (!marked.Ok()) return marked;
        }
        const auto veraltet =
            std::ranges::find_if(jahre, [](const auto& jahr) { return !jahr->IsVortragUpToDate(); });
        vonJahr = static_cast<std::int32_t>(veraltet - jahre.begin());
    } else {
        // What was brought forward into the year counts as well.
        vonJahr = std::max(vonJahr - 1, 0);
        // A request for 3 has become 2 by now and starts with the pair 2 and 3. UpdateVortrag
        // would skip that pair if the flag were still set.
        if (std::cmp_less(vonJahr, jahre.size()) && (alle || erzwingen)) {
            if (const Status marked =
                    jahre[static_cast<std::size_t>(vonJahr)]->SetAndStoreVortragUpToDate(false);
                !marked.Ok())
                return marked;
        }
    }
    for (std::size_t jahr = static_cast<std::size_t>(vonJahr); jahr + 1 < jahre.size(); ++jahr) {
        if (const Status updated = UpdateVortrag(*jahre[jahr], *jahre[jahr + 1], alle); !updated.Ok())
            return updated;
    }
    return Status::Done;
}

// In one unit of work. The year counts as carried forward only when all cost centres were.
Status TKostKreis::UpdateVortrag(TKostWJ& von, TKostWJ& nach, bool alle) {
    if (von.IsVortragUpToDate()) return Status::Done;
    UnitOfWork unit(m_record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    // What the successor receives changes its own closing values, so its onward carry is stale and
    // the next pass must not skip it.
    Status result = nach.SetAndStoreVortragUpToDate(false);
    if (!result.Ok()) return result;

    std::vector<std::uint32_t> stellen; // which carry forward, with their values
    std::vector<Ref<TKostWerteKSt>> ziele;
    // Index i means the same cost centre in stellen, ziele and werte; gesperrte also holds those
    // that are only emptied.
    std::vector<Ref<TKostWerteKSt>> gesperrte;
    Status ausgelassen;
    for (const Ref<TKostStelle>& stelle : std::vector(GetStellenVerwaltung()->Alle())) {
        if (stelle->IsBereich() || !(stelle->IsVortrag() || alle)) continue;
        Ref<TKostWerteKSt> werte;
        const Status locked = nach.GetWerteContent()->LockQZWerteKSt(stelle->GetNummer(), werte.Out(), false);
        // A cost centre that can't be locked is passed over and the rest go on. The failure is
        // remembered, so that the year stays stale and a later run tries again.
        ausgelassen |= locked;
        if (!locked.Ok()) continue;
        (void)werte->ResetVortrag();
        gesperrte.push_back(werte);
        if (!stelle->IsVortrag()) continue;
        stellen.push_back(stelle->GetNummer());
        ziele.push_back(std::move(werte));
    }

    const std::vector<std::uint32_t> zeilen = Vortragszeilen();
    const std::int32_t alternativen = m_project->GetPlanAlternativeCount();
    const std::size_t letzter = LetzterMonat(von);
    std::vector<const Block*> werte(stellen.size());
    const auto uebertrage = [&](std::uint32_t zeile, std::int32_t alternative, std::int32_t wertart,
                                std::int32_t index) {
        von.GetWerteContent()->GetErgebnisWerte(zeile, stellen, alternative, PeriodeWert::Gesamt, wertart,
                                                werte);
        for (std::size_t i = 0; i < stellen.size(); ++i) {
            for (std::int32_t reihe = 0; werte[i] && reihe < TKostElementWerte::Zeilen; ++reihe) {
                const double wert = (*werte[i])[static_cast<std::size_t>(reihe)][letzter];
                // An alternative that has nothing stored would show what the plan brings along.
                const bool auchNull = index > Wertindex::Plan && reihe == TKostElementWerte::ZeileVariabel;
                if (wert != 0 || auchNull)
                    (void)ziele[i]->SetVortrag(zeile, Wertindex::Art(index, reihe), wert);
            }
        }
    };
    TProgress progress("Vorträge für " + StrmFmt(nach.GetBeginn(), 2).Text() + " - " +
                           StrmFmt(nach.GetEnde(), 2).Text() + " aktualisieren.",
                       static_cast<std::int32_t>(zeilen.size()), 100);
    for (const std::uint32_t zeile : zeilen) {
        if (!result.Ok()) break;
        uebertrage(zeile, 0, Wertart::Ist, Wertindex::Ist);
        for (std::int32_t position = 0; position < alternativen; ++position) {
            std::int32_t id = 0;
            bool abhaengig = false;
            if (m_project->GetPlanAlternativeAtPos(position, id, abhaengig).Ok())
                uebertrage(zeile, id, Wertart::Plan, Wertindex::OfAlternative(id));
        }
        // Stopped also prevents the storing, the flag and the commit below.
        if (!progress.Step()) result = Status::Stopped;
    }
    for (const Ref<TKostWerteKSt>& werteKSt : gesperrte) {
        if (result.Ok()) result = werteKSt->GetRecord()->Store();
    }
    // Set within the unit, so that flag and values are committed together.
    if (result.Ok() && ausgelassen.Ok())
        result = ChangeRecord(von.GetRecord(), [&] { von.Set(TKostWJ::VortragAktuell, true); });
    if (result.Ok()) result = unit.Commit();
    // Reached after success, failure and stop alike, and only after the commit.
    for (const Ref<TKostWerteKSt>& werteKSt : gesperrte) (void)werteKSt->UnLockObject();
    return result.Ok() ? ausgelassen : result;
}

Status TKostKreis::SetAllKTrVortrag() {
    PtBase* const base = GetStammBase(StammKostenstellen);
    if (!base) return Status::Failed;
    {
        UnitOfWork unit(*base);
        for (const Ref<TKostStelle>& stelle : std::vector(GetStellenVerwaltung()->Alle())) {
            if (stelle->IsBereich() || stelle->IsVortrag()) continue;
            const RecordLock lock(stelle->GetKostenstelle());
            if (!lock.Result().Ok()) return lock.Result();
            stelle->SetVortrag(true);
            if (const Status saved = stelle->SaveDBObj(); !saved.Ok()) return saved;
        }
        if (const Status saved = unit.Commit(); !saved.Ok()) return saved;
    }
    // The unit above has ended, so UpdateVortrag can begin its own. erzwingen marks the first year
    // stale, which renews the whole chain; alle can be false, as no cost centre is left that would
    // only need emptying.
    return UpdateVortrag2(0, false, true);
}
