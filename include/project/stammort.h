// Where records lie in the files, and what was read from there. A unit may begin to follow a model, or end
// it: whoever keeps master data in memory keeps with them where they came from, and looks there again.
#pragma once

#include "objectdb/ptbase.h"
#include "objectdb/ptquery.h"

#include <algorithm>
#include <compare>
#include <optional>
#include <vector>

inline namespace zerna {

// A database and a partition in it.
struct Stammort {
    PtBase* base = nullptr;
    std::uint32_t topf = 0;

    explicit operator bool() const { return base && topf; }
    auto operator<=>(const Stammort&) const = default;
};

// Equal as long as records of the classes R would be read just the same.
struct Stammstand {
    Stammort ort;
    std::uint64_t aenderungen = 0;

    template<class... R> static Stammstand Of(const Stammort& ort) {
        return {ort, ort.base ? (ort.base->Changes<R>() + ...) : 0};
    }
    bool operator==(const Stammstand&) const = default;
};

// The records that a query finds there: read when they are asked for, and again after one has changed.
template<class R> class Stammsaetze {
public:
    // `query` makes the query when it is needed.
    template<class F> const std::vector<Ref<R>>& Alle(const Stammort& ort, F query) {
        const auto stand = Stammstand::Of<R>(ort);
        if (m_stand == stand) return m_alle;
        m_alle.clear();
        PtOnDemandSet<R> records;
        const Status read = ort.base ? query().Run(*ort.base, records) : Status();
        for (const Ref<R>& record : records) m_alle.push_back(record);
        m_stand = read.Ok() ? std::optional(stand) : std::nullopt;
        return m_alle;
    }
    // Takes in one that was stored just now, so that all needn't be read again for it. `vor` is the order of
    // the query. Only in a unit of work that has asked for all and changed no other one since.
    template<class F> void Add(const Stammort& ort, const Ref<R>& neuer, F vor) {
        m_alle.insert(std::ranges::upper_bound(m_alle, neuer, vor), neuer);
        m_stand = Stammstand::Of<R>(ort);
    }

private:
    std::vector<Ref<R>> m_alle;
    std::optional<Stammstand> m_stand;
};

} // namespace zerna
