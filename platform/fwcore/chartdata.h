// Stored chart settings of reports, found by the unit's partition and a report key: its type code, with the
// number of its definition as thousands.
#pragma once

#include "corestore/sharedrecords.h"
#include "fwcore/tobject.h"
#include "objectdb/ptallset.h"

#include <cstdint>
#include <optional>
#include <vector>

inline namespace zerna {

// How a chart is asked for its values.
enum class GraphTypeInfo : std::int32_t {
    AsReport = 0,
    LegendPerLine = 3,
};

struct ChartSerie {
    std::uint32_t farbe = 0; // blue in the high byte
    std::int32_t art = 1;    // 1 bars, 11 line
};

class PLATFORM_API TChartData : public TObject {
public:
    explicit TChartData(Ref<ChartData> record)
        : m_record(std::move(record)) {}

    std::uint32_t GetIdentifikation() const { return m_record->m_ulIdentifikation; }
    std::uint32_t GetSelection1() const { return m_record->m_ulSelection1; }
    // Stored by SaveDBObj. What users have set beside the series stays.
    void SetSeries(std::vector<ChartSerie> series) { m_series = std::move(series); }

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }
    // Failed without lock.
    Status SaveDBObj(TransKontext* kontext);

private:
    Ref<ChartData> m_record;
    std::optional<std::vector<ChartSerie>> m_series; // until they are stored: a lock reads the record again
};

class PLATFORM_API TChartDataContent : public TObject {
public:
    explicit TChartDataContent(PtBase& base);

    Status Get(TChartData*& out, std::uint32_t topf, std::uint32_t key);
    Status CreateDataObj(TChartData*& out, std::uint32_t topf, std::uint32_t key);

private:
    Ref<PtBase> m_base;
    PtAllSet<ChartData> m_all;
};

} // namespace zerna
