// Finds a place by a number. Questions for values do little else, so this is a table as plain as can be.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

inline namespace zerna {

namespace values {

class Zahlenindex {
public:
    static constexpr std::uint32_t Keiner = 0xFFFFFFFF;

    std::uint32_t Find(std::uint64_t zahl) const {
        for (std::size_t i = Hash(zahl);; ++i) {
            const Platz& platz = m_plaetze[i & m_maske];
            if (platz.zahl == zahl || platz.wert == Keiner) return platz.wert;
        }
    }

    // A new number.
    void Add(std::uint64_t zahl, std::uint32_t wert) {
        if (++m_anzahl * 2 > m_plaetze.size()) Grow();
        Put({zahl, wert});
    }

    void Clear() { *this = Zahlenindex(); }

private:
    struct Platz {
        std::uint64_t zahl = 0;
        std::uint32_t wert = Keiner;
    };

    static std::size_t Hash(std::uint64_t zahl) {
        return static_cast<std::size_t>(zahl * 0x9E3779B97F4A7C15u >> 32);
    }

    void Put(const Platz& neu) {
        std::size_t i = Hash(neu.zahl);
        while (m_plaetze[i & m_maske].wert != Keiner) ++i;
        m_plaetze[i & m_maske] = neu;
    }

    void Grow() {
        std::vector<Platz> before(m_plaetze.size() * 2);
        before.swap(m_plaetze);
        m_maske = m_plaetze.size() - 1;
        for (const Platz& platz : before) {
            if (platz.wert != Keiner) Put(platz);
        }
    }

    std::vector<Platz> m_plaetze = std::vector<Platz>(16);
    std::size_t m_maske = 15;
    std::size_t m_anzahl = 0;
};

} // namespace values

} // namespace zerna
