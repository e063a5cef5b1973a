// The plan alternatives of a project: their list, and what happens to their values in both units.

#include "project/change.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/namen.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace {

constexpr const char* originalplan = "Originalplan";
// New alternatives take the numbers 1 to 30. Number 0 is the original plan, which exists even
// without an entry in the list.
constexpr std::int32_t letzteNummer = 30;
constexpr std::int32_t verteilungsarten = 7; // receivables, liabilities and others

enum : std::uint16_t { Autonom = 0x1, MitVon = 0x2, Kursart1 = 0x4, Kursart2 = 0x8, MitBis = 0x10 };

void SetFlag(KostAlternativPlan& record, std::uint16_t flag, bool an) {
    // The operands are widened to int, so the result has to be cast back. Other bits are kept:
    // setting 0x4 in 0x1 gives 0x5, and clearing 0x1 again leaves 0x4.
    record.m_wFlags = static_cast<std::uint16_t>(an ? record.m_wFlags | flag : record.m_wFlags & ~flag);
}

// Does not touch the number, the names in other languages or the risk settings, so it serves for
// new and existing entries alike. Autonom is the reverse of abhaengig. An independent plan with a
// start date, no end date and kursart 2 gets 0x1 + 0x2 + 0x8 = 0xB.
void Put(const Alternativplan& plan, KostAlternativPlan& record) {
    record.m_strBezeichnung = plan.name;
    record.m_strKurzBez = plan.kurz;
    record.m_dateVon = plan.von;
    record.m_dateBis = plan.bis;
    SetFlag(record, Autonom, !plan.abhaengig);
    SetFlag(record, MitVon, !plan.von.IsEmpty());
    SetFlag(record, MitBis, !plan.bis.IsEmpty());
    SetFlag(record, Kursart1, plan.kursart == 1);
    SetFlag(record, Kursart2, plan.kursart == 2);
}

PtString OderNeu(const PtString& name) {
    return name.IsEmpty() ? PtString("< neu >") : name;
}

} // namespace

// --- the list

Ref<KostAlternativPlan> TKostProjectImp::FindAlternative(std::int32_t id) const {
    // Returns null without a project record or without such an entry. Number 0 is found only if
    // the original plan has been given an entry, so callers must treat 0 separately.
    if (!m_record) return nullptr;
    for (const Ref<KostAlternativPlan>& plan : m_record->m_setAlternativPlaene) {
        if (plan->m_nID == id) return plan;
    }
    return nullptr;
}

std::int32_t TKostProjectImp::GetSimulation(PtString& name) const {
    const Ref<KostAlternativPlan> plan = m_simulation ? FindAlternative(m_simulation) : nullptr;
    // The number is returned even if its entry is gone; the name is then empty.
    name = m_simulation == 0 ? PtString(originalplan) : plan ? plan->m_strBezeichnung : PtString();
    return m_simulation;
}

bool TKostProjectImp::HasAlternative(std::int32_t id) const {
    if (id == 0 || FindAlternative(id)) return true;
    GetMessageQueue().Error() << "Den Alternativplan " << id << " gibt es nicht.";
    return false;
}

// The plan itself may have an entry at the head of the list.
std::int32_t TKostProjectImp::GetPlanAlternativeCount() const {
    if (!m_record) return 0;
    // The original plan counts once in either case: entries 0, 1 and 4 give 3, and so do entries 1
    // and 4 alone.
    return m_record->m_setAlternativPlaene.Count() + (FindAlternative(0) ? 0 : 1);
}

Status TKostProjectImp::GetPlanAlternativeAtPos(std::int32_t position, std::int32_t& id,
                                                bool& abhaengig) const {
    PtString name, kurz;
    const Status found = GetPlanAlternativeBezAtPos(position, id, name, kurz);
    const Ref<KostAlternativPlan> plan = id ? FindAlternative(id) : nullptr;
    // The original plan, and a position that cannot be read, count as dependent, since id is 0 for
    // both.
    abhaengig = !plan || !(plan->m_wFlags & Autonom);
    return found;
}

std::vector<std::int32_t> TKostProjectImp::GetPlanAlternativen() const {
    std::vector<std::int32_t> alternativen;
    for (std::int32_t position = 0; position < GetPlanAlternativeCount(); ++position) {
        std::int32_t id = 0;
        bool abhaengig = false;
        // Risk simulations are left out, while the original plan stays in as position 0.
        if (GetPlanAlternativeAtPos(position, id, abhaengig).Ok() && !IsSimulationRisikosimulation(id))
            alternativen.push_back(id);
    }
    return alternativen;
}

Status TKostProjectImp::GetPlanAlternativeBezAtPos(std::int32_t position, std::int32_t& id, PtString& name,
                                                   PtString& kurz) const {
    id = 0;
    name = position == 0 ? originalplan : "";
    kurz = position == 0 ? "Orig." : "";
    // Position 0 is answered without the record, so it works even where the project has none.
    if (position == 0) return Status::Done;
    if (!m_record) return Status::Failed;
    Ref<KostAlternativPlan> plan;
    // Positions include the original plan, but the list may not. With entries 1 and 4, position 2
    // is index 1; with 0, 1 and 4 it is index 2. Both give alternative 4. This holds only while an
    // entry for 0 stands at the head.
    const std::int32_t platz = FindAlternative(0) ? position : position - 1;
    if (const Status found = m_record->m_setAlternativPlaene.Get(plan.Out(), platz); !found.Ok())
        return found;
    id = plan->m_nID;
    name = plan->m_strBezeichnung;
    kurz = plan->m_strKurzBez;
    // Without a short name, a name of up to 8 characters serves as its own, and a longer one
    // becomes the number, such as "Altern.4".
    if (kurz.IsEmpty()) kurz = name.Length() > 8 ? "Altern." + PtString(id) : name;
    return Status::Done;
}

std::int32_t TKostProjectImp::GetSimulationBez(std::int32_t id, PtString& name, PtString& kurz,
                                               std::int32_t sprache) const {
    kurz = {};
    // For the original plan only the languages 0 and -1 have a fixed name, and they return at once
    // with an empty short name. In other languages it needs an entry like any alternative, and
    // without one the answer is -1.
    name = id == 0 && sprache == 0 ? "Original plan" : id == 0 && sprache == -1 ? originalplan : "";
    if (!name.IsEmpty()) return 0;
    const Ref<KostAlternativPlan> plan = FindAlternative(id);
    if (plan) {
        name = BezeichnungIn(sprache, plan->m_strBezeichnung, plan->m_mapPropFremdspracheBez);
        kurz = KurzBezIn(sprache, plan->m_strKurzBez, plan->m_mapPropFremdspracheKurzBez);
    }
    if (sprache == -1) name = OderNeu(name);
    // The name may read "< neu >" even though there is no such plan, so callers have to go by the
    // returned -1.
    return plan ? id : -1;
}

std::int32_t TKostProjectImp::GetSimulationProp(Alternativplan& out, std::int32_t id) const {
    out = {};
    const Ref<KostAlternativPlan> plan = FindAlternative(id);
    if (plan) {
        out.name = plan->m_strBezeichnung;
        out.kurz = plan->m_strKurzBez;
        out.abhaengig = !(plan->m_wFlags & Autonom);
        // The flags decide whether a date counts, and without its flag out keeps the empty date.
        if (plan->m_wFlags & MitVon) out.von = plan->m_dateVon;
        if (plan->m_wFlags & MitBis) out.bis = plan->m_dateBis;
        // If both flags were set, the first would win; neither means 0.
        out.kursart = plan->m_wFlags & Kursart1 ? 1 : plan->m_wFlags & Kursart2 ? 2 : 0;
    }
    // The name of the original plan is fixed, whatever its entry says, and 0 is returned even
    // without an entry. Any other unknown number gives "< neu >" and -1.
    if (id == 0) out.name = originalplan;
    out.name = OderNeu(out.name);
    return plan || id == 0 ? id : -1;
}

// --- changing it

Status TKostProjectImp::ChangeAlternative(std::int32_t id,
                                          const std::function<void(KostAlternativPlan&)>& change) {
    const Ref<KostAlternativPlan> plan = FindAlternative(id);
    return ChangeRecord(plan.Get(), [&] { change(*plan); });
}

Status TKostProjectImp::SetSimulationProp(const Alternativplan& plan, std::int32_t id) {
    if (!GetKostKreis(0)) return Status::Failed;
    // Declared before the unit of work, so it is destroyed after it and covers the work in both
    // units. The other methods here that change values follow the same order.
    const Modellnutzung nutzung; // for both units
    JointUnitOfWork unit = MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status changed;
    // The original plan gets its entry only when its properties are first changed. It has to go to
    // the head, because the positions in GetPlanAlternativeBezAtPos count on it.
    if (id == 0 && !FindAlternative(0)) {
        changed = ChangeRecord(m_record.Get(), [&] {
            const auto kopf = MakeRef<KostAlternativPlan>(m_record->Base());
            m_record->m_setAlternativPlaene.AddHead(*kopf);
            return kopf->Store();
        });
    }
    Alternativplan bisher;
    // If the dependence changes, the values are copied onto themselves under the new setting, in
    // both units. This has to come before Put, which overwrites the old flag that is compared
    // here. The original plan is left out.
    if (changed.Ok() && id != 0 && GetSimulationProp(bisher, id) == id &&
        bisher.abhaengig != plan.abhaengig) {
        PlanKopie kopie;
        kopie.von = kopie.nach = id;
        kopie.abhaengig = plan.abhaengig;
        for (std::int32_t kreis = 1; kreis >= 0 && changed.Ok(); --kreis)
            changed = GetKostKreis(kreis)->CopySimulation(kopie, false);
    }
    if (changed.Ok()) changed = ChangeAlternative(id, [&](KostAlternativPlan& record) { Put(plan, record); });
    return changed.Ok() ? unit.Commit() : changed;
}

Status TKostProjectImp::SetSimulationFremdsprache(std::int32_t sprache, const PtString& name,
                                                  const PtString& kurz, std::int32_t id) {
    // The original plan is refused, as its names are not taken from the user.
    if (id == 0) return Status::Failed;
    return ChangeAlternative(id, [&](KostAlternativPlan& record) {
        record.m_mapPropFremdspracheBez.Set(static_cast<std::uint32_t>(sprache), name);
        record.m_mapPropFremdspracheKurzBez.Set(static_cast<std::uint32_t>(sprache), kurz);
    });
}

bool TKostProjectImp::IsSimulationRisikosimulation(std::int32_t id) const {
    const Ref<KostAlternativPlan> plan = FindAlternative(id);
    return plan && plan->m_bRisikosimulation;
}
bool TKostProjectImp::IsSimulationRisikosimulation(std::int32_t id, std::int32_t& basis) const {
    const Ref<KostAlternativPlan> plan = FindAlternative(id);
    // Without an entry basis is -1. With one it is the stored number, even if the plan is no risk
    // simulation, so the returned bool has to be checked first.
    basis = plan ? static_cast<std::int32_t>(plan->m_ulRisikosimulation) : -1;
    return plan && plan->m_bRisikosimulation;
}
std::int32_t TKostProjectImp::OhneRisiken(std::int32_t id) const {
    std::int32_t basis = 0;
    // Goes back one step only: if 5 is a risk simulation based on 2, it gives 2 for 5 and 2 for 2.
    // Unknown numbers come back unchanged.
    return IsSimulationRisikosimulation(id, basis) ? basis : id;
}
Status TKostProjectImp::SetSimulationRisikosimulation(std::int32_t id, bool risiko, std::uint32_t basis) {
    const auto andere = static_cast<std::int32_t>(basis);
    // A base that is itself a risk simulation is refused, because OhneRisiken does not follow a
    // chain. The plan may name itself, and nothing is checked when the mark is taken away.
    if (risiko && andere != id && IsSimulationRisikosimulation(andere)) return Status::Failed;
    return ChangeAlternative(id, [&](KostAlternativPlan& record) {
        record.m_bRisikosimulation = risiko;
        record.m_ulRisikosimulation = basis;
    });
}

// --- with the values in both units

std::int32_t TKostProjectImp::KopierteOf(std::int32_t alternative) const {
    // The user is warned because the copy starts from the base plan, so its figures differ from
    // those of the simulation that was chosen.
    if (IsSimulationRisikosimulation(alternative))
        GetMessageQueue().Warn() << "Die Risikosimulation wird ohne ihre Risiken kopiert.";
    return OhneRisiken(alternative);
}

Status TKostProjectImp::CreateSimulation(const Alternativplan& plan, std::int32_t id,
                                         const Planvorlage& vorlage) {
    if (!GetKostKreis(0) || id < 1 || id > letzteNummer) return Status::Failed;
    if (FindAlternative(id)) return Status::Duplicate;
    // A negative von is checked as the original plan, which always exists.
    if (!HasAlternative(std::max(vorlage.von, 0))) return Status::Failed;
    const Modellnutzung nutzung; // for both units
    JointUnitOfWork unit = MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status created = ChangeRecord(m_record.Get(), [&] {
        const auto record = MakeRef<KostAlternativPlan>(m_record->Base());
        record->m_nID = id;
        Put(plan, *record);
        std::int32_t platz = 0;
        // Counts the entries with a smaller number to keep the list in order. With 0, 1 and 4, a
        // new 3 gets place 2, between 1 and 4, and an entry for 0 stays at the head.
        for (const Ref<KostAlternativPlan>& other : m_record->m_setAlternativPlaene)
            platz += other->m_nID < id;
        m_record->m_setAlternativPlaene.InsertBefore(platz, *record);
        return record->Store();
    });
    // The entry is made before the values are copied, and all of it shares one unit of work: if a
    // copy fails in either unit, there is no Commit for the new alternative either.
    if (vorlage.von != Planvorlage::Keine) {
        PlanKopie kopie;
        kopie.von = KopierteOf(vorlage.von);
        kopie.nach = id;
        kopie.abhaengig = plan.abhaengig;
        kopie.ersatzweisePlan = vorlage.ersatzweisePlan;
        kopie.aenderungen = vorlage.aenderungen;
        kopie.mitDetailplaenen = vorlage.mitDetailplaenen;
        for (std::int32_t kreis = 0; kreis < 2 && created.Ok(); ++kreis)
            created = GetKostKreis(kreis)->CopySimulation(kopie, vorlage.abPrognose);
    }
    if (created.Ok()) created = CopyIstVerteilungen(std::max(vorlage.von, 0), id);
    return created.Ok() ? unit.Commit() : created;
}

Status TKostProjectImp::CopyIstVerteilungen(std::int32_t von, std::int32_t nach) {
    Status copied;
    // Goes through the kinds 0 to 6 and stops at the first that cannot be stored. The twelve
    // shares come from the source plan, while the two marks depend on the kind alone.
    for (std::int32_t art = 0; art < verteilungsarten && copied.Ok(); ++art) {
        double anteile[12];
        (void)GetIstVerteilung(art, anteile, von);
        copied = StoreIstVerteilung(art, anteile, IsForderung(art), IsUeberlagerung(art), nach);
    }
    return copied;
}

Status TKostProjectImp::DeleteSimulation(std::int32_t id) {
    // Numbers below 1 are never looked up, so the original plan cannot be deleted even if it has
    // an entry.
    const Ref<KostAlternativPlan> plan = id < 1 ? nullptr : FindAlternative(id);
    if (!plan || !GetKostKreis(0)) return Status::Failed;
    const Modellnutzung nutzung; // for both units
    JointUnitOfWork unit = MitModellen(First::Shared);
    Status deleted = unit.Begun();
    for (std::int32_t kreis = 1; kreis >= 0 && deleted.Ok(); --kreis) {
        deleted = GetKostKreis(kreis)->DeleteSimulation(id);
        if (!deleted.Ok())
            GetMessageQueue().Error() << "Die Werte des Alternativplanes in Kostkreis " << kreis + 1
                                      << " konnten nicht vollständig gelöscht werden.";
    }
    if (deleted.Ok()) deleted = DeleteRisikosimulation(id);
    if (deleted.Ok()) {
        // The entry goes last, after the values in both units and the risk data, since it is what
        // a repeated attempt starts from. The lock lives until the end of this block and so covers
        // the deletion.
        const RecordLock lock(plan.Get());
        deleted = lock.Result().Ok() ? plan->Delete() : lock.Result();
    }
    if (deleted.Ok()) deleted = unit.Commit();
    if (!deleted.Ok()) {
        GetMessageQueue().Error()
            << "Der Alternativplan konnte nicht vollständig gelöscht werden! "
               "Bitte rufen Sie den Löschvorgang erneut auf, um Inkonsistenzen auszuschließen.";
        return deleted;
    }
    // Only after the Commit does the project fall back to the original plan. After a failure the
    // chosen simulation stays as it was.
    if (m_simulation == id) m_simulation = 0;
    return Status::Done;
}

Status TKostProjectImp::Simulation2Original(std::int32_t von, std::int32_t jahr, bool ergaenzen,
                                            std::int32_t nach) {
    // The target need not be the original plan: nach can be another alternative, as long as
    // NimmtPlanwerte accepts it.
    if (!GetKostKreis(0) || !HasAlternative(std::max(von, 0)) || !NimmtPlanwerte(nach)) return Status::Failed;
    Alternativplan ziel;
    (void)GetSimulationProp(ziel, nach);
    PlanKopie kopie;
    kopie.von = KopierteOf(von);
    kopie.nach = nach;
    // The original plan is never written as dependent; for an alternative its own setting is kept.
    kopie.abhaengig = nach != 0 && ziel.abhaengig;
    kopie.ersatzweisePlan = ergaenzen;
    kopie.nurOffene = true;
    const Modellnutzung nutzung; // for both units
    JointUnitOfWork unit = MitModellen(First::Shared);
    Status copied = unit.Begun();
    for (std::int32_t kreis = 1; kreis >= 0 && copied.Ok(); --kreis) {
        // Comments of the target go before the copy, but not when values are only added to. If
        // source and target are the same plan, this would delete the comments of the source
        // itself.
        if (!ergaenzen && von != nach) copied = GetKostKreis(kreis)->DeletePlankommentare(nach, jahr);
        if (copied.Ok()) copied = GetKostKreis(kreis)->CopySimulation(kopie, false, jahr);
        if (!copied.Ok())
            GetMessageQueue().Error() << "Die Werte des Alternativplanes in Kostkreis " << kreis + 1
                                      << " konnten nicht vollständig in den Originalplan übernommen werden.";
    }
    return copied.Ok() ? unit.Commit() : copied;
}

} // namespace zerna
