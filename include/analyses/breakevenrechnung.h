// The arithmetic of a break-even analysis: how many pieces were sold at what price, what they and everything
// else cost, and from which revenue on that pays. Quantity, revenue, variable and fixed costs are kept, all
// other figures follow from them; so whoever sets one of those says which of the four are to give way.
#pragma once

#include "project/export.h"
#include "utilbox/status.h"

#include <optional>

inline namespace zerna {

class ZERNA_API BreakEvenRechnung {
public:
    enum Groesse : std::int32_t {
        Menge,
        StkPreis,
        StkKosten,  // variable costs of a piece
        StkDeckung, // what its price leaves
        Umsatz,
        VarKosten,
        Deckung, // what revenue leaves of variable costs, and profit of fixed ones, too
        FixKosten,
        Gewinn,
        ProzKosten, // these three in percent of revenue
        ProzDeckung,
        ProzGewinn,
        BreakUmsatz, // that covers all costs
        BreakMenge,
        SiSpanne, // how many percent revenue may fall until then
    };

    BreakEvenRechnung() = default;
    BreakEvenRechnung(double menge, double umsatz, double varKosten, double fixKosten);

    // Not rounded. The last three are none where a piece costs as much as it earns, or more.
    std::optional<double> Get(Groesse groesse) const;
    // What if it were so? Variable costs follow the quantity. Otherwise a figure that is missing, which is 0,
    // gives way; Failed, and nothing changes, where there is none, or where a quantity, price, cost or
    // revenue would fall below 0. 1 for a value that reads as before, rounded to the cent.
    Status Set(Groesse groesse, double wert);
    // Where there is none: which of the four that are kept would give way if it were 0 before. None where
    // nothing helps.
    std::optional<Groesse> GetNachgebende(Groesse groesse, double wert) const;

private:
    // An amount, and what it is per piece as long as there is no quantity to tell.
    struct Posten {
        double betrag = 0;
        double jeStueck = 0;
    };

    double JeStueck(const Posten& posten) const;
    double Beitrag() const { return m_umsatz.betrag - m_varKosten.betrag; }
    double InProzent(double betrag) const;
    bool HatGewinnschwelle() const;

    void SetGroesse(Groesse groesse, double wert);
    void SetErgebnis(Groesse groesse, double wert);
    void SetMenge(double menge);
    void SetUmsatz(double umsatz);
    void SetVarKosten(double kosten);
    void SetJeStueck(Posten& posten, double wert);
    void SetStkDeckung(double wert);
    void SetKostenanteil(double prozent);
    void SetDeckung(double betrag, double prozent);
    void SetGewinn(double betrag, double prozent);
    bool IsMoeglichNach(const BreakEvenRechnung& vorher, Groesse gesetzt) const;

    double m_menge = 0;
    double m_fixKosten = 0;
    Posten m_umsatz, m_varKosten;
};

} // namespace zerna
