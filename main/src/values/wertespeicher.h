// The stored values of a fiscal year in memory: those of a cost centre lie side by side.
#pragma once

#include "values/wertekst.h"
#include "values/wertquelle.h"

#include <unordered_map>

inline namespace zerna {

namespace values {

class Wertespeicher : public Wertquelle {
public:
    // The records outlive it.
    Wertespeicher(TKostWJ& wj, const TKostWerteKStContent& werte)
        : m_wj(wj)
        , m_werte(werte) {}

    std::vector<std::uint32_t> Zeilen(std::uint32_t kst, std::uint32_t von, std::uint32_t bis) const override;
    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override;
    void Update(const std::function<void(std::uint32_t kst)>& changed) override;
    // A cost centre has stored plan values of the row.
    bool IsPersEntry(std::uint32_t zeile) const;

private:
    // Found by halving.
    struct Speicher {
        struct Schluessel {
            std::uint32_t zeile;
            std::int32_t index;
            auto operator<=>(const Schluessel&) const = default;
        };
        std::vector<Schluessel> schluessel;
        std::vector<TKostElementWerte::Block> werte;

        void Add(const KostZeileWert& wert);
        const TKostElementWerte::Block* Find(std::uint32_t zeile, std::int32_t index) const;
    };
    struct Stelle {
        Ref<KostWerteKSt> record;
        std::uint32_t version = 0;
        std::shared_ptr<Speicher> speicher; // results that were handed out keep it
    };

    void ReadAll(PtBase& base);
    bool IsSameYear(PtBase& base) const;
    const Speicher* Find(std::uint32_t kst) const;

    TKostWJ& m_wj;
    const TKostWerteKStContent& m_werte;
    std::unordered_map<std::uint32_t, Stelle> m_stellen;
    std::uint64_t m_stand = 0;
    std::uint64_t m_mitglieder = 0; // counts cost centres that came or went
    bool m_gelesen = false;
};

} // namespace values

} // namespace zerna
