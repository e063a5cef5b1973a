// A model: a unit that others take their rows and cost centres from. It belongs to no client and has no
// fiscal years.
#pragma once

#include "project/basiskostkreis.h"

inline namespace zerna {

class ZERNA_API TModellKostKreis : public TBasisKostKreis {
public:
    explicit TModellKostKreis(KostKreis* record)
        : TBasisKostKreis(record) {}

    std::int32_t GetKostKreisNr() override { return 0; }
    PtBase* GetMandantBase() const override { return GetStammBase(0); }
    PtBase* GetStammBase(std::uint32_t) const override { return m_record ? &m_record->Base() : nullptr; }
    std::uint32_t GetStammTopfId(std::uint32_t) const override { return TopfId(); }

    Status KonvertierePlanschluessel(const PtOnDemandSet<Kostenart>& arten, bool ausDatei = false) override;
    bool IsKommune() const override { return Has(Wort1, 0x100); }
    // In memory; not a change that SaveDBObj would sign.
    Status SetKommune(bool an) override;

    // Adds the units that take master data of a kind from it.
    Status GetNutzer(std::uint32_t stammdaten, std::vector<PtString>& out) const;

private:
    KostKreis* FindModell() const override { return m_record.Get(); }
};

} // namespace zerna
