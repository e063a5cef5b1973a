// A fiscal year of a client's unit.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostkreis.h"
#include "project/export.h"

class TKostKreis;

class ZERNA_API TKostWJ : public TObjectContainer {
public:
    // `nummer` counts from 1 in the unit's list, which makes the years. The unit outlives its years.
    TKostWJ(TKostKreis* kreis, KostWj* record, std::int32_t nummer)
        : m_kreis(kreis)
        , m_record(Ref<KostWj>::Hold(record))
        , m_nummer(nummer) {}

    KostWj* GetRecord() const { return m_record.Get(); }
    TKostKreis* GetKreis() const { return m_kreis; }
    std::int32_t GetNummer() const { return m_nummer; }
    // The partition that all data of the year lie in.
    std::uint32_t TopfId() const { return static_cast<std::uint32_t>(m_record->m_odTopf.Id().id); }

    const PtDate& GetBeginn() const { return m_record->m_dateBeginn; }
    const PtDate& GetEnde() const { return m_record->m_dateEnde; }

private:
    TKostKreis* m_kreis;
    Ref<KostWj> m_record;
    std::int32_t m_nummer;
};
