// What the financial accounting of a unit and its subsidiaries has in the bank, has open and owes at the end
// of a month. The log names whose figures are missing.
#pragma once

#include "fwcore/wuerfel.h"
#include "liquidity/liquiditaet.h"
#include "toechter.h"

#include <optional>

inline namespace zerna {
namespace liquidity {

class Fibubestaende {
public:
    // The unit outlives it.
    Fibubestaende(TKostKreis& kreis, const std::vector<Tochter>& toechter);

    // Asks the accounting, unless the same month was read last.
    void Lies(TMonatJahr monat);
    // None where no key figure tells it.
    std::optional<double> Kontostand() const { return m_kontostand; }
    const std::vector<Liquiditaetsbestand>& Bestaende() const { return m_bestaende; }
    // That of the accounts at the end of another month.
    std::optional<double> Kontostand(TMonatJahr monat) const { return Wert(kontostand, monat); }

private:
    static constexpr std::int32_t kontostand = 3000;

    Ref<TDataInterface> Kennzahlen(std::uint32_t mandant, TMonatJahr monat) const;
    std::optional<double> Wert(std::int32_t kennzahl, TMonatJahr monat, PtString* name = nullptr) const;

    TKostKreis& m_kreis;
    std::vector<std::uint32_t> m_mandanten; // the unit's own first
    Ref<TWuerfel> m_wuerfel;
    TMonatJahr m_monat;
    std::optional<double> m_kontostand;
    std::vector<Liquiditaetsbestand> m_bestaende;
};

} // namespace liquidity
} // namespace zerna
