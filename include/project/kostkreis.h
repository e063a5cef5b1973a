// The unit "KOST 1" or "KOST 2" of a client, with its fiscal years.
#pragma once

#include "project/basiskostkreis.h"

class TKostProjectImp;
class TKostWJ;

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
    std::int32_t GetSimulation() override;

    // Names for reports; empty where there is no such row or cost centre.
    PtString GetZeilenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    PtString GetStellenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    // How many columns of values a report of this type may have.
    static std::int32_t GetMaxColsAW(std::uint32_t berichtsart);

    // Reads the years again where others have come or gone.
    void InitWJs();
    // By position, oldest first.
    Status GetKostWJ(std::int32_t position, TKostWJ*& out);

private:
    KostKreis* FindModell() const;

    TKostProjectImp* m_project;
    mutable Ref<KostKreis> m_modell; // found last
    std::vector<Ref<TKostWJ>> m_jahre;
};
