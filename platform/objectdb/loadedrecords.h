// The stored records in memory, found by their number: a hash table whose chains lead through the records
// themselves, so that one that comes or goes takes no memory beside its own.
#pragma once

#include "objectdb/ptobject.h"

#include <cstddef>
#include <cstdint>
#include <vector>

inline namespace zerna {

class LoadedRecords {
public:
    // Null when it is not in memory.
    PtObject* Find(std::int32_t id) const {
        PtObject* record = m_chains[ChainOf(id)];
        while (record && record->m_id != id) record = record->m_nextLoaded;
        return record;
    }
    void Add(PtObject& record) {
        if (++m_count > m_chains.size()) Grow();
        Link(record);
    }
    // For a record that was added, under the same number.
    void Remove(PtObject& record) {
        PtObject** place = &m_chains[ChainOf(record.m_id)];
        while (*place != &record) place = &(*place)->m_nextLoaded;
        *place = record.m_nextLoaded;
        --m_count;
    }
    template<class F> void ForEach(F each) const {
        for (PtObject* record : m_chains) {
            for (; record; record = record->m_nextLoaded) each(*record);
        }
    }

private:
    std::size_t ChainOf(std::int32_t id) const { return static_cast<std::uint32_t>(id) % m_chains.size(); }
    void Link(PtObject& record) {
        PtObject*& first = m_chains[ChainOf(record.m_id)];
        record.m_nextLoaded = first;
        first = &record;
    }
    void Grow() {
        std::vector<PtObject*> records;
        ForEach([&](PtObject& record) { records.push_back(&record); });
        m_chains.assign(2 * m_chains.size() + 1, nullptr);
        for (PtObject* record : records) Link(*record);
    }

    // Always an odd number of them: the records of a class often have every second or fourth number.
    std::vector<PtObject*> m_chains = std::vector<PtObject*>(1021);
    std::size_t m_count = 0;
};

} // namespace zerna
