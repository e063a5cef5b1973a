// Values that have no vouchers replace what a row had. Where a file has them by account, those of all
// accounts that feed the row add up, and the last record of each counts.
#pragma once

#include "importsatz.h"

#include <compare>
#include <map>
#include <span>
#include <vector>

inline namespace zerna {

class TKostWJ;

namespace imports {

class Kontosummen {
public:
    struct Ort {
        const TKostWJ* wj;
        std::uint32_t zeile;
        std::uint32_t kst;
        std::int32_t monat = 0; // the first of the values
        auto operator<=>(const Ort&) const = default;
    };

    explicit Kontosummen(const Buchungsformat& format)
        : m_nachKonten(format.Enthaelt(Importfeld::FremdktoKA)) {}

    // `wertart` is a kind of Belegwert.
    void Merke(const Ort& ort, std::int32_t wertart, std::span<const double> werte, const Importsatz& satz);
    // Empty where the file has none of this kind.
    std::vector<double> Summe(const Ort& ort, std::int32_t wertart) const;

private:
    struct Konto {
        std::int32_t herkunft;
        double nummer;
        double unterkonto;
        std::int32_t buchungsarten;
        auto operator<=>(const Konto&) const = default;
    };
    using Werte = std::map<std::int32_t, std::vector<double>>; // by kind

    bool m_nachKonten;
    std::map<Ort, std::map<Konto, Werte>> m_werte;
};

} // namespace imports

} // namespace zerna
