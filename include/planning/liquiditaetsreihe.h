// The credit limit and the balance of the current account, month by month over all fiscal years of a unit.
// They are read when the series is made; what was set in it is stored together.
#pragma once

#include "fwcore/monatjahr.h"
#include "project/kostwj.h"

#include <optional>
#include <vector>

inline namespace zerna {

class TKostKreis;

class ZERNA_API Liquiditaetsreihe {
public:
    // A balance is that at the beginning of its month. The codes are the host's.
    enum Art : std::int32_t { Kreditlimit = 6, Kontokorrent = 7 };

    // The unit outlives it.
    explicit Liquiditaetsreihe(TKostKreis& kreis);

    // The month lies in a fiscal year.
    bool Hat(TMonatJahr monat) const { return Find(monat).has_value(); }
    // The last credit limit goes on behind the last fiscal year; else there is 0 where no year is.
    double Get(Art art, TMonatJahr monat) const;
    // Failed for a month without fiscal year.
    Status Set(Art art, TMonatJahr monat, double wert);
    // All or nothing. What others stored meanwhile stays, save for the months that were set here.
    Status Speichere();

private:
    struct Jahr {
        Ref<TKostWJ> wj;
        Liquiditaetswerte werte;
        Liquiditaetswerte gespeicherte; // when they were read or stored last
    };
    struct Platz {
        std::size_t jahr, monat;
    };

    std::optional<Platz> Find(TMonatJahr monat) const;

    TKostKreis& m_kreis;
    std::vector<Jahr> m_jahre;
};

} // namespace zerna
