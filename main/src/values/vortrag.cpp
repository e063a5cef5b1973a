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
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "values/vortragsgrundlage.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <algorithm>

inline namespace zerna {

namespace {

// What the cost centres of a year bring along from the year before.
class Vortrag {
public:
    Vortrag(TKostWJ& von, Wertelauf& nach, const std::vector<std::uint32_t>& zeilen)
        : m_von(*von.GetWerteContent())
        , m_nach(nach)
        , m_zeilen(zeilen)
        , m_letzterMonat(static_cast<std::size_t>(
              std::clamp(von.GetAnzahlPerioden(), 1, TKostElementWerte::Monate) - 1)) {}

    // With `alle` those that carry nothing forward lose what they brought along before, and others that of
    // rows that are not carried forward any more. Who is at work at another place keeps it; the answer is
    // then Locked.
    Status Beginne(const std::vector<Ref<TKostStelle>>& stellen, bool alle) {
        Status ausgelassen;
        for (const Ref<TKostStelle>& stelle : stellen) {
            if (stelle->IsBereich() || !(stelle->IsVortrag() || alle)) continue;
            TKostWerteKSt* const werte = m_nach.Werte(stelle->GetNummer(), false);
            if (!werte) {
                ausgelassen = Status::Locked;
            } else if (stelle->IsVortrag()) {
                werte->ResetVortrag(m_zeilen);
                m_stellen.push_back(stelle->GetNummer());
                m_ziele.push_back(werte);
            } else {
                werte->ResetVortrag();
            }
        }
        return ausgelassen;
    }

    Status Uebertrage(std::uint32_t zeile, std::int32_t alternative, std::int32_t wertart,
                      std::int32_t index) {
        std::vector<const TKostElementWerte::Block*> werte(m_stellen.size());
        m_von.GetErgebnisWerte(zeile, m_stellen, {alternative, PeriodeWert::Gesamt, wertart}, werte);
        Status written;
        for (std::size_t i = 0; i < m_stellen.size(); ++i) {
            std::array<double, TKostElementWerte::Zeilen> vortrag{};
            for (std::size_t art = 0; werte[i] && art < vortrag.size(); ++art)
                vortrag[art] = (*werte[i])[art][m_letzterMonat];
            written |= m_ziele[i]->SetVortrag(zeile, index, vortrag);
        }
        return written;
    }

private:
    TKostWerteContent& m_von;
    Wertelauf& m_nach;
    const std::vector<std::uint32_t>& m_zeilen; // that are carried forward, ascending
    std::size_t m_letzterMonat;                 // of the year before
    std::vector<std::uint32_t> m_stellen;       // which carry forward, with their values
    std::vector<TKostWerteKSt*> m_ziele;
};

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
    if (!m_record) return Status::Failed;
    if (const auto zyklus = Zyklus::Find(*this)) {
        GetMessageQueue().Error() << "Die Vorträge von Kostkreis " << GetKostKreisNr() + 1
                                  << " können nicht aktualisiert werden.";
        zyklus->Melde();
        return Status::Failed;
    }
    if (const Status known = UebernimmVortragsgrundlage(*this); !known.Ok()) return known;
    const std::vector<Ref<TKostWJ>> jahre = AlleWJ();
    if (vonJahr == 0 && !erzwingen) {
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
    Wertelauf lauf(nach);
    const std::vector<std::uint32_t> zeilen = Vortragszeilen();
    const std::vector<std::int32_t> alternativen = m_project->GetPlanAlternativen();
    Vortrag vortrag(von, lauf, zeilen);
    const Status ausgelassen = vortrag.Beginne(std::vector(GetStellenVerwaltung()->Alle()), alle);
    TProgress progress("Vorträge für " + StrmFmt(nach.GetBeginn(), 2).Text() + " - " +
                           StrmFmt(nach.GetEnde(), 2).Text() + " aktualisieren.",
                       static_cast<std::int32_t>(zeilen.size()), 100);
    for (const std::uint32_t zeile : zeilen) {
        Status written = vortrag.Uebertrage(zeile, 0, Wertart::Ist, Wertindex::Ist);
        for (const std::int32_t id : alternativen) // the plan first
            written |= vortrag.Uebertrage(zeile, id, Wertart::Plan, Wertindex::OfAlternative(id));
        if (!written.Ok()) return written;
        if (!progress.Step()) return Status::Stopped;
    }
    Status result = lauf.Speichere();
    if (result.Ok() && ausgelassen.Ok())
        result = ChangeRecord(von.GetRecord(), [&] { von.Set(TKostWJ::VortragAktuell, true); });
    if (result.Ok()) result = lauf.Commit();
    return result.Ok() ? ausgelassen : result;
}

Status TKostKreis::SetVortraegeVeraltet() {
    const auto& jahre = AlleWJ();
    return jahre.empty() ? Status() : jahre.front()->SetAndStoreVortragUpToDate(false);
}

Status TKostKreis::SetAllKTrVortrag() {
    if (!GetStammBase(StammKostenstellen)) return Status::Failed;
    {
        // Without the mark the years would count as carried forward.
        JointUnitOfWork unit = m_project->MitModellen(First::Own);
        if (const Status marked = SetVortraegeVeraltet(); !marked.Ok()) return marked;
        for (const Ref<TKostStelle>& stelle : std::vector(GetStellenVerwaltung()->Alle())) {
            if (stelle->IsBereich() || stelle->IsVortrag()) continue;
            const Status saved = EditObject(*stelle, [&] { stelle->SetVortrag(true); });
            if (!saved.Ok()) return saved;
        }
        if (const Status saved = unit.Commit(); !saved.Ok()) return saved;
    }
    return UpdateVortrag2(0, false, true);
}

bool TKostWJ::IsVortragPerKSt(std::uint32_t kst) {
    Ref<TKostWerteKSt> werte;
    return GetWerteContent()->GetQZWerteKSt(kst, werte.Out(), false).Ok() && werte->HasVortrag();
}

} // namespace zerna
