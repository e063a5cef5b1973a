// The unit "KOST 1" or "KOST 2" of a client, with its fiscal years.
#pragma once

#include "project/basiskostkreis.h"

class TKostProjectImp;
class TKostWJ;
struct PlanKopie;

class ZERNA_API TKostKreis : public TBasisKostKreis {
public:
    // The project owns its units.
    TKostKreis(TKostProjectImp* project, KostKreis* record);
    ~TKostKreis() override;

    Status Deinit() override;

    TKostProjectImp* GetProject() const { return m_project; }
    // The client's database; null without client.
    PtBase* GetMandantBase() const;

    PtBase* GetStammBase(std::uint32_t stammdaten) const override;
    std::uint32_t GetStammTopfId(std::uint32_t stammdaten) const override;
    std::int32_t GetKostKreisNr() override;
    bool IsKommune() override;
    bool IsLiquidVorschau() override;
    // In a compact project always.
    bool IsUpdateInPlace() override;

    // Names for reports; empty where there is no such row or cost centre.
    PtString GetZeilenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    PtString GetStellenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    // How many columns of values a report of this type may have.
    static std::int32_t GetMaxColsAW(std::uint32_t berichtsart);

    // Reads the years again where others have come or gone.
    void InitWJs();
    // By position, oldest first.
    Status GetKostWJ(std::int32_t position, TKostWJ*& out);

    // --- plan alternatives, for the project: each inside its unit of work

    std::int32_t GetSimulation() override;
    std::int32_t GetSimulation(PtString& name) override;
    void SetSimulation(std::int32_t id) override;
    bool IsSimulationAutonom(std::int32_t id, PtDate& von, PtDate& bis) const;
    // In one year, or in all (-1).
    Status CopySimulation(const PlanKopie& kopie, bool abPrognose, std::int32_t jahr = -1);
    Status DeleteSimulation(std::int32_t id, std::int32_t jahr = -1);

    // --- carry-forwards: how each year begins

    // Brings them up to date from the first year on that needs it, or from `vonJahr`. `alle` also takes them
    // away from cost centres that carry nothing forward. Failed while a key figure leads back to itself.
    Status UpdateVortrag2(std::int32_t vonJahr, bool alle, bool erzwingen);
    // Lets all cost centres carry their values forward.
    Status SetAllKTrVortrag();

private:
    Status UpdateVortrag(TKostWJ& von, TKostWJ& nach, bool alle);
    std::vector<std::uint32_t> Vortragszeilen();
    KostKreis* FindModell() const;

    TKostProjectImp* m_project;
    mutable Ref<KostKreis> m_modell; // found last
    std::vector<Ref<TKostWJ>> m_jahre;
};
