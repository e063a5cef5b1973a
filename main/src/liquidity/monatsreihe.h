// Amounts by month. Outside of its months there is nothing.
#pragma once

#include "fwcore/monatjahr.h"

#include <array>
#include <vector>

inline namespace zerna {
namespace liquidity {

// With both months.
struct Zeitraum {
    TMonatJahr von = TMonatJahr(0, 2); // before it begins, it ends
    TMonatJahr bis = TMonatJahr(0, 1);

    bool Hat(TMonatJahr monat) const { return von <= monat && monat <= bis; }
    std::int32_t Monate() const { return std::max(bis - von + 1, 0); }
    template<class F> void JeMonat(F tue) const {
        for (TMonatJahr monat = von; monat <= bis; monat += 1) tue(monat);
    }
};

class Monatsreihe {
public:
    Monatsreihe() = default;
    explicit Monatsreihe(const Zeitraum& zeitraum)
        : m_zeitraum(zeitraum)
        , m_werte(static_cast<std::size_t>(zeitraum.Monate())) {}

    const Zeitraum& Monate() const { return m_zeitraum; }
    double operator[](TMonatJahr monat) const { return m_zeitraum.Hat(monat) ? m_werte[Platz(monat)] : 0; }
    void Addiere(TMonatJahr monat, double wert) {
        if (m_zeitraum.Hat(monat)) m_werte[Platz(monat)] += wert;
    }

private:
    std::size_t Platz(TMonatJahr monat) const { return static_cast<std::size_t>(monat - m_zeitraum.von); }

    Zeitraum m_zeitraum;
    std::vector<double> m_werte;
};

inline TMonatJahr Verschoben(TMonatJahr monat, std::int32_t monate) {
    return monat += monate;
}
// 0 for January.
inline std::size_t Kalendermonat(TMonatJahr monat) {
    return static_cast<std::size_t>(monat.Datum().m_bMonat - 1);
}

// Shares in percent: of the months that follow one another, or of calendar months.
using Monatsanteile = std::array<double, 12>;

} // namespace liquidity
} // namespace zerna
