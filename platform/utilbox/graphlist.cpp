/*
 * Keeps the values of a chart in sparse maps, so points may come in any order and a second value
 * for the same place replaces the first. The counts follow the highest number used, not the number
 * of entries.
 */
#include "utilbox/graphlist.h"

#include <algorithm>

inline namespace zerna {

void TGraphList::SetLegend(std::int32_t series, const PtString& text) {
    m_legends[series] = text;
    m_seriesCount = std::max(m_seriesCount, series + 1);
}

void TGraphList::SetValue(std::int32_t point, double value, const PtString& label, std::int32_t series) {
    m_values[{series, point}] = {value, label};
    m_seriesCount = std::max(m_seriesCount, series + 1);
    // A single value at point 4 makes the count 5, and GetValue then fails for points 0 to 3.
    m_pointCount = std::max(m_pointCount, point + 1);
}

Status TGraphList::GetValue(std::int32_t point, std::int32_t series, double& value, PtString& label) const {
    const auto found = m_values.find({series, point});
    if (found == m_values.end()) return Status::Failed;
    value = found->second.value;
    label = found->second.label;
    return Status::Done;
}

PtString TGraphList::GetLegend(std::int32_t series) const {
    const auto found = m_legends.find(series);
    return found == m_legends.end() ? PtString() : found->second;
}

} // namespace zerna
