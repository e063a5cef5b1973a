// Growing array of numbers, for interfaces that hand one over.
#pragma once

#include "utilbox/export.h"

#include <cstdint>
#include <vector>

class PLATFORM_API TPtrArray {
public:
    std::int32_t GetSize() const { return static_cast<std::int32_t>(m_values.size()); }
    // New places hold 0; a size of 0 or below empties.
    void SetSize(std::int32_t size) { m_values.resize(size > 0 ? static_cast<std::size_t>(size) : 0); }
    void Add(std::int32_t value) { m_values.push_back(value); }

    std::int32_t& operator[](std::int32_t index) { return m_values[static_cast<std::size_t>(index)]; }
    std::int32_t operator[](std::int32_t index) const { return m_values[static_cast<std::size_t>(index)]; }

private:
    std::vector<std::int32_t> m_values;
};
