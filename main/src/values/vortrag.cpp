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

constexpr std::uint32_t einmalBerechnet = 0x80000000; // of the unit

// What the cost centres of a year bring along from the year before. Those that it changes are locked as long
// as it lives.
class Vortrag {
public:
    Vortrag(TKostWJ& von, TKostWJ& nach)
        : m_von(*von.GetWerteContent())
        , m_nach(*nach.GetWerteContent())
        , m_letzterMonat(static_cast<std::size_t>(
              std::clamp(von.GetAnzahlPerioden(), 1, TKostElementWerte::Monate) - 1)) {}
    ~Vortrag() {
        for (const Ref<TKostWerteKSt>& werte : m_gesperrte) (void)werte->UnLockObject();
    }
    Vortrag(const Vortrag&) = delete;
    Vortrag& operator=(const Vortrag&) = delete;

    // Takes away what they brought along before, with `alle` also from those that carry nothing forward. Who
    // is at work at another place keeps it; the answer is then the first refusal.
    Status BeginneNeu(const std::vector<Ref<TKostStelle>>& stellen, bool alle) {
        Status ausgelassen;
        for (const Ref<TKostStelle>& stelle : stellen) {
            if (stelle->IsBereich() || !(stelle->IsVortrag() || alle)) continue;
            Ref<TKostWerteKSt> werte;
            const Status locked = m_nach.LockQZWerteKSt(stelle->GetNummer(), werte.Out(), false);
            ausgelassen |= locked;
            if (!locked.Ok()) continue;
            (void)werte->ResetVortrag();
            m_gesperrte.push_back(werte);
            if (!stelle->IsVortrag()) continue;
            m_stellen.push_back(stelle->GetNummer());
            m_ziele.push_back(std::move(werte));
        }
        return ausgelassen;
    }

    void Uebertrage(std::uint32_t zeile, std::int32_t alternative, std::int32_t wertart, std::int32_t index) {
        std::vector<const TKostElementWerte::Block*> werte(m_stellen.size());
        m_von.GetErgebnisWerte(zeile, m_stellen, {alternative, PeriodeWert::Gesamt, wertart}, werte);
        for (std::size_t i = 0; i < m_stellen.size(); ++i) {
            for (std::int32_t reihe = 0; werte[i] && reihe < TKostElementWerte::Zeilen; ++reihe) {
                const double wert = (*werte[i])[static_cast<std::size_t>(reihe)][m_letzterMonat];
                // An alternative that has nothing stored would show what the plan brings along.
                const bool auchNull = index > Wertindex::Plan && reihe == TKostElementWerte::ZeileVariabel;
                if (wert != 0 || auchNull)
                    (void)m_ziele[i]->SetVortrag(zeile, Wertindex::Art(index, reihe), wert);
            }
        }
    }

    Status Store() {
        Status stored;
        for (const Ref<TKostWerteKSt>& werte : m_gesperrte)
            if (stored.Ok()) stored = werte->GetRecord()->Store();
        return stored;
    }

private:
    TKostWerteContent& m_von;
    TKostWerteContent& m_nach;
    std::size_t m_letzterMonat; // of the year before
    std::vector<Ref<TKostWerteKSt>> m_gesperrte;
    std::vector<std::uint32_t> m_stellen; // which carry forward, with their values
    std::vector<Ref<TKostWerteKSt>> m_ziele;
};

// The plan and all of its alternatives.
std::vector<std::int32_t> Alternativen(const TKostProjectImp& project) {
    std::vector<std::int32_t> alternativen;
    for (std::int32_t position = 0; position < project.GetPlanAlternativeCount(); ++position) {
        std::int32_t id = 0;
        bool abhaengig = false;
        if (project.GetPlanAlternativeAtPos(position, id, abhaengig).Ok()) alternativen.push_back(id);
    }
    return alternativen;
}

} // namespace

// Texts have no values, and a key figure computes its own from those of its rows, unless it is a ratio.
std::vector<std::uint32_t> TKostKreis::Vortragszeilen() {
    std::vector<std::uint32_t> zeilen;
    for (const Ref<TKostZeile>& zeile : GetZeilenVerwaltung()->Alle()) {
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get());
        if (kennzahl ? kennzahl->IsNichtNeuberAndHasPunkRechn() : !zeile->IsText())
            zeilen.push_back(zeile->GetNummer());
    }
    return zeilen;
}

Status TKostKreis::UpdateVortrag2(std::int32_t vonJahr, bool alle, bool erzwingen) {
    if (!m_record || !CheckAllErgZeilen(false)) return Status::Failed;
    const std::vector<Ref<TKostWJ>> jahre = AlleWJ();
    if (vonJahr == 0 && !erzwingen) {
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
    if (const Status marked = nach.SetAndStoreVortragUpToDate(false); !marked.Ok()) return marked;

    Vortrag vortrag(von, nach);
    const Status ausgelassen = vortrag.BeginneNeu(std::vector(GetStellenVerwaltung()->Alle()), alle);
    const std::vector<std::int32_t> alternativen = Alternativen(*m_project);
    const std::vector<std::uint32_t> zeilen = Vortragszeilen();
    TProgress progress("Vorträge für " + StrmFmt(nach.GetBeginn(), 2).Text() + " - " +
                           StrmFmt(nach.GetEnde(), 2).Text() + " aktualisieren.",
                       static_cast<std::int32_t>(zeilen.size()), 100);
    for (const std::uint32_t zeile : zeilen) {
        vortrag.Uebertrage(zeile, 0, Wertart::Ist, Wertindex::Ist);
        for (const std::int32_t id : alternativen)
            vortrag.Uebertrage(zeile, id, Wertart::Plan, Wertindex::OfAlternative(id));
        if (!progress.Step()) return Status::Stopped;
    }
    Status result = vortrag.Store();
    if (result.Ok() && ausgelassen.Ok())
        result = ChangeRecord(von.GetRecord(), [&] { von.Set(TKostWJ::VortragAktuell, true); });
    if (result.Ok()) result = unit.Commit();
    return result.Ok() ? ausgelassen : result;
}

Status TKostKreis::SetAllKTrVortrag() {
    PtBase* const base = GetStammBase(StammKostenstellen);
    if (!base) return Status::Failed;
    {
        UnitOfWork unit(*base);
        for (const Ref<TKostStelle>& stelle : std::vector(GetStellenVerwaltung()->Alle())) {
            if (stelle->IsBereich() || stelle->IsVortrag()) continue;
            const Status saved = EditObject(*stelle, [&] { stelle->SetVortrag(true); });
            if (!saved.Ok()) return saved;
        }
        if (const Status saved = unit.Commit(); !saved.Ok()) return saved;
    }
    return UpdateVortrag2(0, false, true);
}
