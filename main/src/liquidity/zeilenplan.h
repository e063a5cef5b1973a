// What a cost type is planned to bring or to cost, when it is paid, and with how much VAT.
#pragma once

#include "liquidity/liquiditaet.h"
#include "rows/kostart.h"
#include "zahlungsweise.h"

#include <functional>

inline namespace zerna {
namespace liquidity {

struct Zeilenplan {
    std::uint32_t nummer = 0;
    bool erloes = false;
    double vorzeichen = 1; // of its values, so that receipts and costs are above 0
    Zahlungsweise weise;
    TMonatJahr beginn;        // of the preview; what belongs to earlier months was open then
    Monatsreihe werte;        // net: actual before the preview begins, then as it takes them
    Monatsreihe jahresplan;   // of whole fiscal years, for fixed months
    Monatsreihe steuersaetze; // in percent

    static Zeilenplan Of(const TKostArt& art, std::int32_t alternative, const Zeitraum& zeitraum,
                         TMonatJahr beginn);

    // The amounts of which something is paid in a month. With fixed months VAT is that of the payment.
    void NenneZahlungen(TMonatJahr monat, const Zeitraum& jahr,
                        const std::function<void(const Liquiditaetsquelle&)>& nimm) const;
    // On which the VAT of a month is due: costs above 0, revenue below.
    double Steuerbasis(TMonatJahr monat, const Zeitraum& jahr) const;
};

} // namespace liquidity
} // namespace zerna
