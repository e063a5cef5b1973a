// What stored values have beyond their vouchers. Where a voucher and its batch say different months, the
// values tell who is right. All months of a cost centre and row are added up once, of whatever fiscal year.
#pragma once

#include "jahresbelege.h"
#include "values/wertekst.h"

#include <array>
#include <map>
#include <tuple>

inline namespace zerna {
namespace reconciliation {

class Wertvergleich {
public:
    enum Art : std::size_t { Betrag, Menge };
    using Werte = std::array<double, 2>;

    // They outlive it.
    explicit Wertvergleich(const Jahre& jahre)
        : m_jahre(jahre) {}

    // What posting a voucher adds.
    static Werte Of(const Beleg& beleg) { return Of(beleg.wertart, beleg.betrag, beleg.menge); }
    // What a month has beyond all posted vouchers that say it, at the cost centre and row of this one.
    Werte Ueberschuss(const Beleg& beleg, const Ort& ort);
    // At the place of the voucher the month has what those that say it add up to.
    bool IsWieBelege(const Beleg& beleg, const Ort& ort);

private:
    using Reihe = std::array<Werte, TKostElementWerte::Monate>;

    static Werte Of(std::int32_t wertart, double betrag, double menge);
    Reihe Rechne(TKostWJ& wj, std::uint32_t kst, std::uint32_t zeile) const;

    const Jahre& m_jahre;
    std::map<std::tuple<std::uint32_t, std::uint32_t, std::uint32_t>, Reihe> m_reihen; // by year
};

} // namespace reconciliation
} // namespace zerna
