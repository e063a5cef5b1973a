/*
 * Calculates break-even figures from quantity, revenue, variable and fixed costs, and works
 * backwards when a figure is changed. Get derives the others from these four. Set tries a value on
 * a copy: SetGroesse finds a figure that is still missing or carries the change along, then Get
 * must return the value and IsMoeglichNach must accept the other figures before the copy is taken
 * over. A 0 means missing, which is why remainders are removed. A Posten keeps its amount per
 * piece for the time when there is no quantity.
 */
#include "analyses/breakevenrechnung.h"

#include "utilbox/rounding.h"

#include <algorithm>
#include <cmath>

inline namespace zerna {

namespace {

// What additions leave in a double is nothing, and from here on 0 is what is missing.
double OhneRest(double wert) {
    return IsNull(wert) ? 0 : wert;
}

} // namespace

BreakEvenRechnung::BreakEvenRechnung(double menge, double umsatz, double varKosten, double fixKosten)
    : m_menge(OhneRest(menge))
    , m_fixKosten(OhneRest(fixKosten))
    , m_umsatz{OhneRest(umsatz)}
    , m_varKosten{OhneRest(varKosten)} {}

// --- what follows from the figures

double BreakEvenRechnung::JeStueck(const Posten& posten) const {
    // The stored jeStueck counts only while the quantity is 0; otherwise amount and quantity
    // decide, whatever jeStueck still holds.
    return m_menge == 0 ? posten.jeStueck : posten.betrag / m_menge;
}

double BreakEvenRechnung::InProzent(double betrag) const {
    return m_umsatz.betrag == 0 ? 0 : betrag / m_umsatz.betrag * 100;
}

bool BreakEvenRechnung::HatGewinnschwelle() const {
    return m_umsatz.betrag > 0 && Beitrag() > 0 && !IsNull(Beitrag());
}

// With 100 pieces, revenue 1000, variable costs 600 and fixed costs 200, the contribution is 400,
// the break-even point lies at revenue 500 or 50 pieces, and SiSpanne is 50.
std::optional<double> BreakEvenRechnung::Get(Groesse groesse) const {
    if (groesse >= BreakUmsatz && !HatGewinnschwelle()) return std::nullopt;
    switch (groesse) {
    case Menge:
        return m_menge;
    case StkPreis:
        return JeStueck(m_umsatz);
    case StkKosten:
        return JeStueck(m_varKosten);
    case StkDeckung:
        return JeStueck(m_umsatz) - JeStueck(m_varKosten);
    case Umsatz:
        return m_umsatz.betrag;
    case VarKosten:
        return m_varKosten.betrag;
    case Deckung:
        return Beitrag();
    case FixKosten:
        return m_fixKosten;
    case Gewinn:
        return Beitrag() - m_fixKosten;
    case ProzKosten:
        return InProzent(m_varKosten.betrag);
    case ProzDeckung:
        return InProzent(Beitrag());
    case ProzGewinn:
        return InProzent(Beitrag() - m_fixKosten);
    case BreakUmsatz:
        return m_fixKosten * m_umsatz.betrag / Beitrag();
    case BreakMenge:
        if (m_menge == 0) return std::nullopt; // 0 would say that nothing has to be sold
        return m_fixKosten * m_menge / Beitrag();
    case SiSpanne:
        return 100 - m_fixKosten * 100 / Beitrag();
    }
    return std::nullopt;
}

// --- what if

Status BreakEvenRechnung::Set(Groesse groesse, double wert) {
    if (groesse >= BreakUmsatz || !std::isfinite(wert)) return Status::Failed;
    const double bisher = *Get(groesse);
    // Entering a figure in its rounded form changes nothing, or the exact value would be lost.
    if (IsNull(wert - bisher) || IsNull(wert - Gerundet(bisher))) return 1;
    BreakEvenRechnung neu = *this;
    neu.SetGroesse(groesse, OhneRest(wert));
    // Some setters do nothing when no figure is missing, so the value is read back. With 100
    // pieces at price 10 and costs 6, a StkDeckung of 5 stays at 4 and is refused.
    const double abweichung = *neu.Get(groesse) - wert;
    const bool istGesetzt = IsNull(abweichung / std::max(std::abs(wert), 1.0));
    if (!istGesetzt || !neu.IsMoeglichNach(*this, groesse)) return Status::Failed;
    *this = neu;
    return Status::Done;
}

std::optional<BreakEvenRechnung::Groesse> BreakEvenRechnung::GetNachgebende(Groesse groesse,
                                                                            double wert) const {
    // Each figure is emptied in turn, on a fresh copy, to see whether the rest can then follow.
    // For 100, 1000, 600 and 200 a Deckung of 500 makes the quantity give way: price 10 and costs
    // 6 per piece remain, and SetDeckung arrives at revenue 1250 and 125 pieces.
    for (const Groesse nachgebende : {Menge, Umsatz, VarKosten, FixKosten}) {
        BreakEvenRechnung ohne = *this;
        if (ohne.Set(nachgebende, 0).Ok() && ohne.Set(groesse, wert).Ok()) return nachgebende;
    }
    return std::nullopt;
}

bool BreakEvenRechnung::IsMoeglichNach(const BreakEvenRechnung& vorher, Groesse gesetzt) const {
    constexpr Groesse nichtNegative[] = {Menge, StkPreis, StkKosten, Umsatz, VarKosten, FixKosten};
    return std::ranges::all_of(nichtNegative, [&](Groesse groesse) {
        const double wert = *Get(groesse);
        // Only a figure that turns negative through the change is refused; one that was negative
        // before may stay so.
        const bool wurdeNegativ = OhneRest(wert) < 0 && *vorher.Get(groesse) >= 0;
        return groesse == gesetzt || (std::isfinite(wert) && !wurdeNegativ);
    });
}

void BreakEvenRechnung::SetGroesse(Groesse groesse, double wert) {
    switch (groesse) {
    case Menge:
        return SetMenge(wert);
    case StkPreis:
        return SetJeStueck(m_umsatz, wert);
    case StkKosten:
        return SetJeStueck(m_varKosten, wert);
    case StkDeckung:
        return SetStkDeckung(wert);
    case Umsatz:
        return SetUmsatz(wert);
    case VarKosten:
        return SetVarKosten(wert);
    case FixKosten:
        m_fixKosten = wert;
        return;
    default:
        if (wert != 0) SetErgebnis(groesse, wert); // 0 asks nothing of the others
    }
}

void BreakEvenRechnung::SetErgebnis(Groesse groesse, double wert) {
    switch (groesse) {
    case Deckung:
        return SetDeckung(wert, 0);
    case Gewinn:
        return SetGewinn(wert, 0);
    case ProzKosten:
        return SetKostenanteil(wert);
    case ProzDeckung:
        return SetKostenanteil(100 - wert);
    case ProzGewinn:
        return SetGewinn(0, wert);
    default:
        return;
    }
}

// Revenue and variable costs follow the quantity. One that was missing leaves the amounts that are there.
void BreakEvenRechnung::SetMenge(double menge) {
    for (Posten* const posten : {&m_umsatz, &m_varKosten}) {
        // Must come before m_menge changes, as JeStueck divides by the old quantity. Going to 0
        // also keeps the price here for a later quantity.
        posten->jeStueck = JeStueck(*posten);
        if (m_menge != 0 || posten->betrag == 0) posten->betrag = posten->jeStueck * menge;
    }
    m_menge = menge;
}

void BreakEvenRechnung::SetJeStueck(Posten& posten, double wert) {
    if (m_menge != 0) {
        posten.betrag = m_menge * wert;
        return;
    }
    posten.jeStueck = wert;
    if (posten.betrag != 0) SetMenge(posten.betrag / wert);
}

void BreakEvenRechnung::SetStkDeckung(double wert) {
    const double preis = JeStueck(m_umsatz), kosten = JeStueck(m_varKosten);
    // Finds whichever is missing: the quantity from the whole contribution, the price, or the
    // costs. If nothing is missing, nothing happens, and Set refuses a different value.
    if (m_menge == 0 && m_umsatz.betrag != 0 && m_varKosten.betrag != 0)
        SetMenge(Beitrag() / wert);
    else if (preis == 0)
        SetJeStueck(m_umsatz, kosten + wert);
    else if (kosten == 0)
        SetJeStueck(m_varKosten, preis - wert);
}

// At the same price, so the quantity goes along.
void BreakEvenRechnung::SetUmsatz(double umsatz) {
    // The price has to be read before the amount changes. From 1000 to 1500 at price 10 gives 150
    // pieces, and variable costs go from 600 to 900.
    if (const double preis = JeStueck(m_umsatz); preis != 0) SetMenge(umsatz / preis);
    m_umsatz.betrag = umsatz;
}

void BreakEvenRechnung::SetVarKosten(double kosten) {
    if (m_menge == 0 && m_varKosten.jeStueck != 0) SetMenge(kosten / m_varKosten.jeStueck);
    m_varKosten.betrag = kosten;
}

void BreakEvenRechnung::SetKostenanteil(double prozent) {
    if (m_umsatz.betrag == 0)
        SetUmsatz(m_varKosten.betrag / prozent * 100);
    else if (m_varKosten.betrag == 0)
        SetVarKosten(m_umsatz.betrag * prozent / 100);
}

// An amount, and so many percent of revenue on top.
void BreakEvenRechnung::SetDeckung(double betrag, double prozent) {
    if (m_umsatz.betrag != 0) {
        if (m_varKosten.betrag == 0) SetVarKosten(m_umsatz.betrag * (1 - prozent / 100) - betrag);
        return;
    }
    // What is known per piece tells how variable costs will grow with revenue.
    const double preis = JeStueck(m_umsatz);
    const double kosten = preis == 0 ? 0 : m_varKosten.jeStueck / preis;
    // Solves revenue = costs + amount + revenue * (kosten + prozent / 100). With an amount of 500
    // and costs of 0.6 per unit of revenue that is 500 / 0.4 = 1250.
    SetUmsatz((m_varKosten.betrag + betrag) / (1 - kosten - prozent / 100));
}

// With revenue and variable costs both there, only missing fixed costs can give way: 1000 less 600
// with a profit of 150 leaves 250.
void BreakEvenRechnung::SetGewinn(double betrag, double prozent) {
    if (m_umsatz.betrag == 0 || m_varKosten.betrag == 0)
        SetDeckung(m_fixKosten + betrag, prozent);
    else if (m_fixKosten == 0)
        m_fixKosten = Beitrag() - betrag - m_umsatz.betrag * prozent / 100;
}

} // namespace zerna
