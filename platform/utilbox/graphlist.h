// The values of a chart: series with a legend, each with labelled values at numbered points.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <cstdint>
#include <map>
#include <utility>

inline namespace zerna {

class PLATFORM_API TGraphList {
public:
    void SetLegend(std::int32_t series, const PtString& text);
    void SetValue(std::int32_t point, double value, const PtString& label, std::int32_t series);

    // Failed for a point that has no value.
    Status GetValue(std::int32_t point, std::int32_t series, double& value, PtString& label) const;
    PtString GetLegend(std::int32_t series) const;
    std::int32_t GetSeriesCount() const { return m_seriesCount; }
    std::int32_t GetPointCount() const { return m_pointCount; }

private:
    struct Value {
        double value;
        PtString label;
    };
    std::map<std::int32_t, PtString> m_legends;
    std::map<std::pair<std::int32_t, std::int32_t>, Value> m_values; // by series and point
    std::int32_t m_seriesCount = 0;
    std::int32_t m_pointCount = 0;
};

} // namespace zerna
