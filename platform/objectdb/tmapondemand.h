// A hash map whose keys are stored records, by their identity: nothing is loaded.
#pragma once

#include "objectdb/ptobject.h"

#include <unordered_map>
#include <utility>

inline namespace zerna {

template<class T, class V> class TMapOnDemand {
public:
    void Set(const T& record, V value) { m_values.insert_or_assign(record.Id(), std::move(value)); }
    // Lent; null when there is none.
    V* Find(const T& record) {
        const auto found = m_values.find(record.Id());
        return found == m_values.end() ? nullptr : &found->second;
    }
    bool Remove(const T& record) { return m_values.erase(record.Id()) > 0; }
    void Clear() { m_values.clear(); }

    // Pairs of identity and value, in no order.
    auto begin() const { return m_values.begin(); }
    auto end() const { return m_values.end(); }

private:
    std::unordered_map<PtObjectId, V> m_values;
};

} // namespace zerna
