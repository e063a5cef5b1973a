// When the amounts of a row are paid, and when their VAT is. Plain arithmetic, which knows no rows.
#pragma once

#include "monatsreihe.h"

inline namespace zerna {
namespace liquidity {

// Percent of an amount are paid at once and in each of the months that follow. With fixed months it is each
// calendar month that pays its share of all that its fiscal year has.
class Zahlungsweise {
public:
    double sofort = 100;
    Monatsanteile spaeter{};
    bool festeMonate = false;

    // Names the months whose amounts are paid in a month, and how many percent of each. `jahr` is the fiscal
    // year of the month.
    template<class F> void JeAnteil(TMonatJahr monat, const Zeitraum& jahr, F nimm) const {
        const auto nenne = [&](TMonatJahr von, double prozent) {
            if (prozent != 0) nimm(von, prozent);
        };
        if (festeMonate) {
            const Jahresanteile anteile = Im(jahr);
            nenne(monat, anteile.sofort);
            const double prozent = anteile.faktor * spaeter[Kalendermonat(monat)];
            jahr.JeMonat([&](TMonatJahr von) { nenne(von, prozent); });
            return;
        }
        nenne(monat, sofort);
        for (std::int32_t spaet = 0; spaet < std::ssize(spaeter); ++spaet)
            nenne(Verschoben(monat, -1 - spaet), spaeter[static_cast<std::size_t>(spaet)]);
    }

private:
    struct Jahresanteile {
        double sofort;
        double faktor; // of the shares of its months
    };
    // A short year pays all that it has in the months that it has. Without any that pays, each month pays its
    // own amount.
    Jahresanteile Im(const Zeitraum& jahr) const;
};

// When the tax office gets the VAT of a month, or pays it back.
struct Steuertermine {
    static constexpr std::int32_t LetzterNach = 4; // months

    bool quartal = false;    // by calendar quarters
    bool dauerfrist = false; // a month later

    TMonatJahr Nach(TMonatJahr monat) const {
        const std::int32_t monate = quartal ? 3 - static_cast<std::int32_t>(Kalendermonat(monat) % 3) : 1;
        return Verschoben(monat, monate + dauerfrist);
    }
    // Names the months whose VAT is settled in one.
    template<class F> void JeMonat(TMonatJahr termin, F nimm) const {
        for (std::int32_t davor = LetzterNach; davor > 0; --davor)
            if (const TMonatJahr monat = Verschoben(termin, -davor); Nach(monat) == termin) nimm(monat);
    }
};

// How an opening balance is paid: percent by month of the preview. `anteile` say how much of what arises in a
// month is paid in it, in the next one and so on; `gewichte` how much arose in each of the last twelve
// months, the latest first. Where they leave nothing all months count the same.
Monatsanteile Ueberlagert(const Monatsanteile& anteile, const Monatsanteile& gewichte, bool forderung);
constexpr Monatsanteile gleicheGewichte{1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};

// Whole percentages that add up to a sum: what rounding leaves goes to the last month of receipts and the
// first one of payments, and what it takes too much comes from the other end. None falls below 0.
Monatsanteile GanzeProzente(Monatsanteile anteile, double summe, bool forderung);

// What an overdrawn account costs.
struct Zinssaetze {
    double imLimit = 0; // percent a year
    double darueber = 0;
    bool quartal = false; // settled by the calendar quarter

    // Of a month, above 0; a balance earns nothing.
    double Zins(double saldo, double limit) const {
        const double schuld = std::max(-saldo, 0.0);
        const double gedeckt = std::min(schuld, std::max(limit, 0.0));
        return (gedeckt * imLimit + (schuld - gedeckt) * darueber) / 1200;
    }
};

} // namespace liquidity
} // namespace zerna
