// The cost accounting of a client: its two units, and everything that holds for both. It reads its record
// when it is made and its units when they are first needed.
#pragma once

#include "fwcore/tkostproject.h"
#include "ledgerstore/kostprojekt.h"
#include "project/export.h"
#include "project/stufensperre.h"

class TKostKreis;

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

    // The plan alternative that is worked with, 0 the plan itself.
    std::int32_t GetSimulation() const { return m_simulation; }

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

    Ref<KostProjekt> m_record;
    Ref<TKostKreis> m_kreise[2];
    StufenSperre m_sperre{LockMode::ProjectWrite};
    std::int32_t m_aktWJ = -1;
    std::int32_t m_simulation = 0;
    bool m_initialised = false;
};
