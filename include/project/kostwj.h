// A fiscal year of a client's unit.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostkreis.h"
#include "project/export.h"

class TKostKreis;
class TKostWerteContent;

class ZERNA_API TKostWJ : public TObjectContainer {
public:
    // `nummer` counts from 1 in the unit's list, which makes the years. The unit outlives its years.
    TKostWJ(TKostKreis* kreis, KostWj* record, std::int32_t nummer);
    ~TKostWJ() override;

    KostWj* GetRecord() const { return m_record.Get(); }
    TKostKreis* GetKreis() const { return m_kreis; }
    std::int32_t GetNummer() const { return m_nummer; }
    // The partition that all data of the year lie in.
    std::uint32_t TopfId() const { return static_cast<std::uint32_t>(m_record->m_odTopf.Id().id); }

    // Lent, made when first asked for.
    TKostWerteContent* GetWerteContent();

    const PtDate& GetBeginn() const { return m_record->m_dateBeginn; }
    const PtDate& GetEnde() const { return m_record->m_dateEnde; }

private:
    TKostKreis* m_kreis;
    Ref<KostWj> m_record;
    std::int32_t m_nummer;
    Ref<TKostWerteContent> m_werte;
};
