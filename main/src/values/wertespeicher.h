// The memory that the value engine reads the stored values of a fiscal year from.
#pragma once

#include "values/wertekst.h"

#include <functional>
#include <unordered_map>
#include <vector>

class Wertespeicher {
public:
    // The records outlive it.
    Wertespeicher(TKostWJ& wj, const TKostWerteKStContent& werte)
        : m_wj(wj)
        , m_werte(werte) {}

    // Takes over what was written since the last call and names the cost centres that it changed; `Alle`
    // stands for a year that was read anew.
    static constexpr std::uint32_t Alle = 0xFFFFFFFF;
    void Update(const std::function<void(std::uint32_t kst)>& changed);
    // Null without values. An alternative that is `abhaengig` inherits the plan's.
    TKostErgebnis::Werteblock LeseWerte(std::uint32_t kst, std::uint32_t zeile, std::int32_t index,
                                        bool abhaengig) const;
    // The cost centre has any values.
    bool HasWerte(std::uint32_t kst) const;
    // The rows of a cost centre that have values, between two numbers, ascending.
    std::vector<std::uint32_t> Zeilen(std::uint32_t kst, std::uint32_t von, std::uint32_t bis) const;
    // A cost centre has stored plan values of the row.
    bool IsPersEntry(std::uint32_t zeile) const;

private:
    // The values of one cost centre side by side, found by halving.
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
    bool m_gelesen = false;
};
