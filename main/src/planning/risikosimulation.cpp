/*
 * Keeps which risks a simulation takes in, with two flags for each, and handles the simulations as
 * alternatives of the project's plan. A choice is an element filed under a year and a risk number.
 * The methods for single choices first go from the given year to the shared one the risks lie
 * with, while DeleteAllItems and SwitchWJ use the year they are given as it is. Changes to the
 * elements go through ChangeRecord, except in SwitchWJ.
 */
#include "planning/risikosimulation.h"

#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace {

// Null for a risk that is not in it.
Ref<RisikosimulationElement> Find(const Risikosimulation& simulation, std::uint32_t topfWj,
                                  std::uint32_t risiko) {
    for (const Ref<RisikosimulationElement>& element : simulation.m_setElemente)
        if (element->m_ulTopfWj == topfWj && element->m_ulRisiko == risiko) return element;
    return nullptr;
}

// Risks lie with the year of "KOST 1"; 0 without.
std::uint32_t RisikotopfOf(const TKostWJ& wj) {
    const TKostWJ* const gemeinsames = wj.GetGemeinsamesWJ();
    return gemeinsames ? gemeinsames->TopfId() : 0;
}

} // namespace

std::vector<Risikowahl> TKostRisikoSimulation::GetSimulationsItems(const TKostWJ& wj) const {
    std::vector<Risikowahl> gewaehlte;
    const std::uint32_t topf = RisikotopfOf(wj);
    for (const Ref<RisikosimulationElement>& element : m_record->m_setElemente)
        if (element->m_ulTopfWj == topf)
            gewaehlte.push_back({element->m_ulRisiko, element->m_bEintritt, element->m_bMassnahmen});
    return gewaehlte;
}

Status TKostRisikoSimulation::SetSimulationsItem(const TKostWJ& wj, const Risikowahl& wahl) {
    const std::uint32_t topf = RisikotopfOf(wj);
    // 0 means that there is no shared year to file the choice under.
    if (!topf) return Status::Failed;
    return ChangeRecord(m_record.Get(), [&] {
        // A year and risk have one element, so choosing again overwrites its flags. With two of
        // them Find would return only the first.
        Ref<RisikosimulationElement> element = Find(*m_record, topf, wahl.risiko);
        if (!element) {
            element = MakeRef<RisikosimulationElement>(m_record->Base());
            element->m_ulTopfWj = topf;
            element->m_ulRisiko = wahl.risiko;
            m_record->m_setElemente.Append(*element);
        }
        element->m_bEintritt = wahl.eintritt;
        element->m_bMassnahmen = wahl.massnahmen;
    });
}

Status TKostRisikoSimulation::DeleteSimulationsItem(const TKostWJ& wj, std::uint32_t risiko) {
    return ChangeRecord(m_record.Get(), [&] {
        const Ref<RisikosimulationElement> element = Find(*m_record, RisikotopfOf(wj), risiko);
        // Removing a risk that is not in the simulation is Failed and not a silent success.
        return element && m_record->m_setElemente.Remove(*element) ? Status() : Status(Status::Failed);
    });
}

Status TKostRisikoSimulation::DeleteAllItems(std::uint32_t topfWj) {
    TProgress anzeige("Risikodaten löschen: Simulationseinstellungen", GetElementeCount(), 0);
    // The elements are gathered first, because removing them while walking over the same set would
    // disturb the walk.
    std::vector<Ref<RisikosimulationElement>> alte;
    for (const Ref<RisikosimulationElement>& element : m_record->m_setElemente)
        if (element->m_ulTopfWj == topfWj) alte.push_back(element);
    return ChangeRecord(m_record.Get(), [&] {
        for (const Ref<RisikosimulationElement>& element : alte) {
            m_record->m_setElemente.Remove(*element);
            (void)anzeige.Step();
        }
    });
}

void TKostRisikoSimulation::SwitchWJ(const TKostWJ& von, const TKostWJ& nach) {
    // This changes the elements in place without storing them, so saving the simulation is left to
    // the caller.
    for (const Ref<RisikosimulationElement>& element : m_record->m_setElemente)
        if (element->m_ulTopfWj == von.TopfId()) element->m_ulTopfWj = nach.TopfId();
}

TKostRisikoSimulationen::TKostRisikoSimulationen(TKostProjectImp& project)
    : TRisikoliste(Risikoablage(project), &Risikosimulation::m_ulTopfProject) {}

Status TKostRisikoSimulationen::CreateSimulation(TKostRisikoSimulation*& out, std::int32_t nummer) const {
    const Status created = Create(out, nummer);
    // For a number already in use, out gets the existing simulation but the result is Failed, so
    // the caller can tell it from a new one.
    if (created != Status::Duplicate) return created;
    (void)Get(out, nummer);
    return Status::Failed;
}

// --- as plan alternatives

void TKostProjectImp::GetRisikoSimulationen(TKostRisikoSimulationen*& out) {
    out = GetKostKreis(0) ? MakeRef<TKostRisikoSimulationen>(*this).Release() : nullptr;
}

bool TKostProjectImp::NimmtPlanwerte(std::int32_t id) const {
    // An unknown id is refused without a message, while a risk simulation is refused with the
    // reason.
    if (!HasAlternative(id)) return false;
    if (!IsSimulationRisikosimulation(id)) return true;
    GetMessageQueue().Error() << "Eine Risikosimulation zeigt die Werte eines anderen Planes und nimmt keine "
                                 "eigenen auf.";
    return false;
}

Status TKostProjectImp::DeleteRisikosimulation(std::int32_t id) {
    Ref<TKostRisikoSimulation> simulation;
    const Status found = TKostRisikoSimulationen(*this).Get(simulation.Out(), id);
    // A simulation that does not exist counts as deleted, while other errors of the search are
    // passed on.
    if (!found.Ok()) return found.IsEnd() ? Status() : found;
    const RecordLock lock(simulation->GetDBObj());
    // The lock lives until the function returns, so DeleteDBObj runs under it.
    if (lock.Result().Ok()) return simulation->DeleteDBObj();
    GetMessageQueue().Error() << "Die Risikosimulation konnte nicht gesperrt werden.";
    return lock.Result();
}

} // namespace zerna
