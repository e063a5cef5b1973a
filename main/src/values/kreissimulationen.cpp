// What a unit keeps of the plan and the project's alternatives: their values, comments, and payment terms of
// rows.

#include "project/kostkreis.h"

#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "values/kommentare.h"
#include "values/wertecontent.h"

#include <algorithm>

namespace {

// The years of a unit, or the one at a position.
std::vector<Ref<TKostWJ>> Jahre(TKostKreis& kreis, std::int32_t position) {
    std::vector<Ref<TKostWJ>> jahre;
    Ref<TKostWJ> wj;
    for (std::int32_t i = std::max(position, 0); kreis.GetKostWJ(i, wj.Out()).Ok(); ++i) {
        jahre.push_back(wj);
        if (position >= 0) break;
    }
    return jahre;
}

} // namespace

std::int32_t TKostKreis::GetSimulation() {
    return m_project ? m_project->GetSimulation() : 0;
}
std::int32_t TKostKreis::GetSimulation(PtString& name) {
    return m_project ? m_project->GetSimulation(name) : TBasisKostKreis::GetSimulation(name);
}
void TKostKreis::SetSimulation(std::int32_t id) {
    if (m_project) m_project->SetSimulation(id);
}

bool TKostKreis::IsSimulationAutonom(std::int32_t id, PtDate& von, PtDate& bis) const {
    Alternativplan plan;
    if (m_project) (void)m_project->GetSimulationProp(plan, id);
    von = plan.von;
    bis = plan.bis;
    return !plan.abhaengig;
}

Status TKostKreis::CopySimulation(const PlanKopie& kopie, bool abPrognose, std::int32_t jahr) {
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return -2;
    Ref<TKostWJ> aktuelles;
    (void)GetKostWJAktuell(aktuelles.Out());
    Status copied;
    for (const Ref<TKostWJ>& wj : Jahre(*this, jahr)) {
        PlanKopie eine = kopie;
        if (abPrognose) {
            const std::int32_t monat = wj->GetWerteContent()->GetPrognoseMonat();
            eine.istMonate = monat == -1 ? TKostElementWerte::Monate : monat == 0 ? -1 : monat;
        }
        if (aktuelles && wj->GetNummer() < aktuelles->GetNummer()) eine.aenderungen = nullptr;
        if (copied.Ok()) copied = wj->GetWerteContent()->CopySimulation(eine);
    }
    if (copied.Ok() && kopie.von != kopie.nach)
        copied = GetZeilenVerwaltung()->CopySimulation(kopie.von, kopie.nach);
    if (!copied.Ok())
        GetMessageQueue().Error() << "Der Alternativplan konnte nicht vollständig kopiert werden! "
                                     "Bitte prüfen Sie das Ergebnis, löschen Sie gegebenfalls "
                                     "den Alternativplan und rufen Sie den Kopiervorgang erneut auf.";
    return copied;
}

Status TKostKreis::DeletePlankommentare(std::int32_t id, std::int32_t jahr) {
    Status deleted;
    TKostKommentare kommentare(*this);
    for (const Ref<TKostWJ>& wj : Jahre(*this, jahr))
        if (deleted.Ok()) deleted = kommentare.DeleteSimulation(id, nullptr, wj->TopfId());
    return deleted;
}

Status TKostKreis::DeleteSimulation(std::int32_t id, std::int32_t jahr) {
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return -2;
    Status deleted;
    for (const Ref<TKostWJ>& wj : Jahre(*this, jahr))
        if (deleted.Ok()) deleted = wj->GetWerteContent()->DeleteSimulation(id);
    if (deleted.Ok()) deleted = DeletePlankommentare(id, jahr);
    if (deleted.Ok()) deleted = GetZeilenVerwaltung()->DeleteSimulation(id);
    if (!deleted.Ok())
        GetMessageQueue().Error()
            << "Der Alternativplan konnte nicht vollständig gelöscht werden! "
               "Bitte rufen Sie den Löschvorgang erneut auf, um Inkonsistenzen auszuschließen.";
    return deleted;
}

// The plan comes before the alternatives that depend on it, which go on following it.
Status TKostWJ::ResetPlanwerte(std::int32_t abMonat) {
    const std::int32_t ab = std::clamp(abMonat, 0, TKostElementWerte::Monate);
    return GetWerteContent()->Werte().ChangeAll([&](TKostWerteKSt& werte) {
        Status reset;
        for (const auto& [zeile, index] : werte.GetEintraege()) {
            if (index == Wertindex::Ist) continue;
            reset |= werte.Aendere(zeile, index, DestBuchung, [&](auto& neue) {
                for (auto& reihe : neue)
                    std::fill(reihe.begin() + ab, reihe.begin() + TKostElementWerte::Monate, 0.0);
            });
        }
        return reset;
    });
}
