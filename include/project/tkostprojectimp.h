// The cost accounting of a client: its two units, and everything that holds for both. It reads its record
// when it is made and its units when they are first needed.
#pragma once

#include "fwcore/tkostproject.h"
#include "ledgerstore/kostprojekt.h"
#include "project/export.h"
#include "project/stufensperre.h"

#include <functional>
#include <vector>

class TKostKreis;
struct PlanAenderung;

// What a plan alternative is. Alternative 0 is the plan itself.
struct Alternativplan {
    PtString name;
    PtString kurz;
    bool abhaengig = true; // keeps only what differs from the plan
    PtDate von{0};         // empty: without limit
    PtDate bis{0};
    std::int32_t kursart = 0; // which plan exchange rates count, 0 to 2
};

// How a new alternative begins.
struct Planvorlage {
    static constexpr std::int32_t Keine = -100;

    std::int32_t von = Keine;     // the alternative that it copies
    bool abPrognose = false;      // months before the forecast come from the actual values
    bool ersatzweisePlan = false; // rows that the copied one lacks come from the plan
    const std::vector<PlanAenderung>* aenderungen = nullptr;
};

class ZERNA_API TKostProjectImp : public TKostProject {
public:
    // Loads the stored project. Where that fails the object has no record, and the log tells why.
    TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index);
    ~TKostProjectImp() override;

    Status Deinit() override;

    // Lent; may be null.
    KostProjekt* GetRecord() const { return m_record.Get(); }
    // Lent: 0 "KOST 1", 1 "KOST 2", null for others.
    TKostKreis* GetKostKreis(std::int32_t nr);
    std::int32_t GetKostKreisNr(TObject* kreis) override;

    bool IsCompact() override { return TKostProject::IsCompact() || HasFlag(0x10); }
    bool IsKommune() const { return HasFlag(0x80); }
    // Whether the liquidity preview works on this unit.
    bool IsLiquidVorschau(TKostKreis* kreis);

    // Position of the current fiscal year in the lists of both units; -1 without record.
    std::int32_t GetAktWJ() const { return m_aktWJ; }

    // --- plan alternatives

    // The one that is worked with. It is not stored.
    std::int32_t GetSimulation() const { return m_simulation; }
    std::int32_t GetSimulation(PtString& name) const;
    void SetSimulation(std::int32_t id) { m_simulation = id; }

    // By position, the plan itself first.
    std::int32_t GetPlanAlternativeCount() const;
    Status GetPlanAlternativeAtPos(std::int32_t position, std::int32_t& id, bool& abhaengig) const;
    Status GetPlanAlternativeBezAtPos(std::int32_t position, std::int32_t& id, PtString& name,
                                      PtString& kurz) const;
    // Answers the number, -1 for an alternative that there is not. Language -1 is the main one.
    std::int32_t GetSimulationBez(std::int32_t id, PtString& name, PtString& kurz,
                                  std::int32_t sprache) const;
    std::int32_t GetSimulationProp(Alternativplan& out, std::int32_t id) const;
    // When it begins or ends to depend on the plan, its values are stored accordingly and show the same.
    Status SetSimulationProp(const Alternativplan& plan, std::int32_t id);
    Status SetSimulationFremdsprache(std::int32_t sprache, const PtString& name, const PtString& kurz,
                                     std::int32_t id);

    // In both units, or in none. Numbers from 1 to 30; Duplicate for one that is taken.
    Status CreateSimulation(const Alternativplan& plan, std::int32_t id, const Planvorlage& vorlage = {});
    Status DeleteSimulation(std::int32_t id);
    // Takes the values of an alternative over into another one, as a rule the plan: in all years (-1) or one.
    // Rows that it lacks go, or stay with `ergaenzen`.
    Status Simulation2Original(std::int32_t von, std::int32_t jahr, bool ergaenzen, std::int32_t nach = 0);

    // Whether it counts risks in, and the alternative that it builds on then (-1 without alternative).
    bool IsSimulationRisikosimulation(std::int32_t id) const;
    bool IsSimulationRisikosimulation(std::int32_t id, std::int32_t& basis) const;
    Status SetSimulationRisikosimulation(std::int32_t id, bool risiko, std::uint32_t basis);

    // Reading (0) keeps others from writing the project as a whole; writing (1) is granted while nobody else
    // has it open.
    Status LockProject(std::int32_t schreiben) override;
    Status UnLockProject(std::int32_t) override;

private:
    bool HasFlag(std::uint32_t bit) const { return m_record && m_record->m_ulFlags & bit; }

    // Reads both units once; makes those that are missing.
    Status Init();
    Status CreateKreise();
    Status CreateKreis(PtOnDemand<KostKreis>& place, const char* name);

    Ref<KostAlternativPlan> FindAlternative(std::int32_t id) const;
    Status ChangeAlternative(std::int32_t id, const std::function<void(KostAlternativPlan&)>& change);

    Ref<KostProjekt> m_record;
    Ref<TKostKreis> m_kreise[2];
    StufenSperre m_sperre{LockMode::ProjectWrite};
    std::int32_t m_aktWJ = -1;
    std::int32_t m_simulation = 0;
    bool m_initialised = false;
};
