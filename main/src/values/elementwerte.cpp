/*
 * Does the arithmetic on blocks of three rows (fixed, variable and quantity) with one value per
 * period, and on the flag m_leer that marks an object without values. While the flag is set, the
 * numbers in m_werte may be stale, so Anlegen clears them before values are added. Operations
 * between two objects share the loop in Verknuepfe and change only the rows in their mask.
 * AlsSummand and AlsFaktor lay the rows out beforehand so that working cell by cell gives the
 * right result.
 */
#include "values/elementwerte.h"

#include "utilbox/rounding.h"

inline namespace zerna {

namespace {

constexpr std::uint16_t zeilenBits[] = {Fix, Variabel, Menge};

using Reihe = TKostElementWerte::Reihe;

void Cumulate(Reihe& reihe) {
    for (std::size_t monat = 1; monat < TKostElementWerte::Monate; ++monat) reihe[monat] += reihe[monat - 1];
}

void ZeigeReihe(Reihe& reihe, PeriodeWert sicht) {
    constexpr std::size_t monate = TKostElementWerte::Monate;
    switch (sicht) {
    case PeriodeWert::Monat:
        return;
    case PeriodeWert::Gesamt:
        // The carry-forward enters the first month, and cumulating then takes it into each later
        // one. Its own slot keeps its value.
        reihe[0] += reihe[TKostElementWerte::Vortrag];
        return Cumulate(reihe);
    case PeriodeWert::Jahr:
        return Cumulate(reihe);
    case PeriodeWert::Quartal:
        for (std::size_t monat = 1; monat < monate; ++monat) {
            // The target always lies below the source: month 3 goes to slot 1, which month 1 has
            // already emptied into slot 0.
            reihe[monat / 3] += reihe[monat];
            reihe[monat] = 0;
        }
        return;
    case PeriodeWert::Mittel:
        Cumulate(reihe);
        // 10, 20, 30 are first cumulated to 10, 30, 60 and then averaged to 10, 15, 20.
        for (std::size_t monat = 1; monat < monate; ++monat) reihe[monat] /= static_cast<double>(monat + 1);
        return;
    case PeriodeWert::Rest:
        // Runs backwards so that a month gets its own value plus all later ones: a row ending in
        // 1, 2, 3 ends in 6, 5, 3.
        for (std::size_t monat = monate - 1; monat > 0; --monat) reihe[monat - 1] += reihe[monat];
        return;
    }
}

void Move(Reihe& from, Reihe& to) {
    for (std::size_t i = 0; i < from.size(); ++i) to[i] += from[i];
    from.fill(0);
}

} // namespace

TKostElementWerte::Block& TKostElementWerte::Anlegen() {
    if (m_leer) m_werte = {};
    m_leer = false;
    return m_werte;
}

Status TKostElementWerte::GetElementWert(double& out, std::int32_t zeile, std::int32_t periode) const {
    out = m_leer ? 0 : m_werte[static_cast<std::size_t>(zeile)][static_cast<std::size_t>(periode)];
    return m_leer ? Status::Failed : Status::Done;
}

Status TKostElementWerte::SetElementWert(double wert, std::int32_t zeile, std::int32_t periode) {
    // A zero doesn't turn an empty object into one with values; Failed then means that nothing was
    // stored.
    if (m_leer && IsGleich(wert, 0)) return Status::Failed;
    Anlegen()[static_cast<std::size_t>(zeile)][static_cast<std::size_t>(periode)] = wert;
    return Status::Done;
}

// Amounts rest on sums, whose last bits must not decide where half a cent goes.
void TKostElementWerte::SetzeGerundet(Block& werte, std::size_t periode, double fixer, double gesamt) {
    auto& [fix, variabel, menge] = werte;
    fix[periode] = ErgebnisGerundetAuf(fixer, 2);
    // The variable part is what remains of the rounded total, so both parts add up to it: 10.004
    // and 10.004 give 10.00 and 10.01, not twice 10.00 beside a total of 20.01.
    variabel[periode] = Gerundet(ErgebnisGerundetAuf(gesamt, 2) - fix[periode]);
}

void TKostElementWerte::RundeBetraege() {
    if (m_leer) return;
    const auto& [fix, variabel, menge] = m_werte;
    // The sum is passed by value and so is taken before either part is overwritten.
    for (std::size_t i = 0; i < Perioden; ++i) SetzeGerundet(m_werte, i, fix[i], fix[i] + variabel[i]);
}

void TKostElementWerte::RundeWerte() {
    if (m_leer) return;
    RundeBetraege();
    for (double& wert : m_werte[ZeileMenge]) Runde(wert);
}

void TKostElementWerte::Skaliere(double faktor) {
    if (m_leer) return;
    for (const Zeile zeile : {ZeileFix, ZeileVariabel}) {
        for (double& wert : m_werte[zeile]) wert *= faktor;
    }
    RundeBetraege();
}

// Scales quantities too and doesn't round, unlike Skaliere.
void TKostElementWerte::Multipliziere(double mal, double durch) {
    if (m_leer) return;
    for (Reihe& reihe : m_werte) {
        for (double& wert : reihe) wert = wert * mal / durch;
    }
}

template<class F>
void TKostElementWerte::Verknuepfe(const TKostElementWerte& y, std::uint16_t zeilen, F rechne) {
    for (std::size_t zeile = 0; zeile < Zeilen; ++zeile) {
        if (!(zeilen & zeilenBits[zeile])) continue;
        for (std::size_t i = 0; i < Perioden; ++i) rechne(m_werte[zeile][i], y.m_werte[zeile][i]);
    }
}

void TKostElementWerte::Addiere(const TKostElementWerte& y, std::uint16_t zeilen) {
    // An empty operand counts as zero here, whereas in the operations from Multipliziere to
    // Zuschlag it makes the result empty.
    if (y.m_leer) return;
    Anlegen();
    Verknuepfe(y, zeilen, [](double& a, double b) { a += b; });
}

void TKostElementWerte::Addiere(const Block& y) {
    Block& werte = Anlegen();
    for (std::size_t zeile = 0; zeile < Zeilen; ++zeile) {
        for (std::size_t i = 0; i < Perioden; ++i) werte[zeile][i] += y[zeile][i];
    }
}

void TKostElementWerte::Subtrahiere(const TKostElementWerte& y, std::uint16_t zeilen) {
    if (y.m_leer) return;
    Anlegen();
    Verknuepfe(y, zeilen, [](double& a, double b) { a -= b; });
}

void TKostElementWerte::Multipliziere(const TKostElementWerte& y, std::uint16_t zeilen) {
    m_leer |= y.m_leer;
    if (!m_leer) Verknuepfe(y, zeilen, [](double& a, double b) { a *= b; });
}

void TKostElementWerte::Dividiere(const TKostElementWerte& y, std::uint16_t zeilen) {
    m_leer |= y.m_leer;
    if (!m_leer) Verknuepfe(y, zeilen, [](double& a, double b) { a = IsGleich(b, 0) ? 0 : a / b; });
}

void TKostElementWerte::Prozent(const TKostElementWerte& y, std::uint16_t zeilen) {
    m_leer |= y.m_leer;
    if (!m_leer) Verknuepfe(y, zeilen, [](double& a, double b) { a = IsGleich(b, 0) ? 0 : a / b * 100; });
}

void TKostElementWerte::Zuschlag(const TKostElementWerte& y, std::uint16_t zeilen) {
    m_leer |= y.m_leer;
    if (!m_leer) Verknuepfe(y, zeilen, [](double& a, double b) { a = a * b / 100; });
}

void TKostElementWerte::Behalte(std::uint16_t zeilen) {
    for (std::size_t zeile = 0; zeile < Zeilen; ++zeile) {
        if (!(zeilen & zeilenBits[zeile])) m_werte[zeile].fill(0);
    }
}

void TKostElementWerte::AlsSummand(std::uint16_t zeilen, std::uint16_t ergebnis) {
    if (m_leer) return;
    zeilen &= AlleZeilen;
    ergebnis &= AlleZeilen;
    Behalte(zeilen);
    if (zeilen == ergebnis) return;
    auto& [fix, variabel, menge] = m_werte;
    // Copied, not moved, because the result may want the quantity row as well.
    if (zeilen == Menge && ergebnis & Betrag) variabel = menge;
    if (!(zeilen & Menge) && ergebnis == Menge) {
        Move(fix, menge);
        Move(variabel, menge);
    }
    // An unwanted part is merged into the other before Behalte clears it: fixed 30 and variable 70
    // become variable 100 if only Variabel is asked for.
    if (!(ergebnis & Variabel)) Move(variabel, fix);
    if (!(ergebnis & Fix)) Move(fix, variabel);
    Behalte(ergebnis);
}

// Spreads the factor over all rows, as rows are multiplied one by one: 30 fixed and 70 variable
// put 100 into both amount rows, and into the quantity row too if `zeilen` has no Menge.
void TKostElementWerte::AlsFaktor(std::uint16_t zeilen) {
    if (m_leer) return;
    Behalte(zeilen);
    auto& [fix, variabel, menge] = m_werte;
    for (std::size_t i = 0; i < Perioden; ++i) {
        const double betrag = fix[i] + variabel[i];
        if (!(zeilen & Menge)) menge[i] = betrag;
        fix[i] = variabel[i] = zeilen & Betrag ? betrag : menge[i];
    }
}

void TKostElementWerte::Zeige(PeriodeWert sicht) {
    if (m_leer) return;
    for (Reihe& reihe : m_werte) ZeigeReihe(reihe, sicht);
}

} // namespace zerna
