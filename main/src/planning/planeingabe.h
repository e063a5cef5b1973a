// How an entered value changes the plan of a row. The plan may be that of a cost centre or of an area that is
// still to be distributed.
#pragma once

#include "fwcore/monatjahr.h"
#include "planning/infoplan.h"
#include "rows/kostzeile.h"
#include "utilbox/rounding.h"

#include <optional>
#include <span>
#include <vector>

inline namespace zerna {

class TKostArt;
class TKostPlanschluessel;

namespace planning {

using Monatswerte = std::array<double, TKostElementWerte::Monate>;

// Without what decimal numbers leave in a double when they are computed with.
inline double OhneRest(double berechnet) {
    return GerundetAuf(berechnet, 6);
}

inline bool IsMenge(Planwert art) {
    return art == Planwert::Menge || art == Planwert::Istmenge;
}

inline double Monatsbetrag(const TKostElementWerte::Block& werte, std::size_t monat) {
    return werte[TKostElementWerte::ZeileFix][monat] + werte[TKostElementWerte::ZeileVariabel][monat];
}

// What plan entry needs to know of a row.
struct Planreihe {
    Planreihe(TKostKreis& kreis, const Planzelle& zelle);

    Ref<TKostZeile> zeile;               // null for those of the liquidity preview
    const TKostArt* kostenart = nullptr; // null for rows of other kinds
    bool prozentual = false;             // planned in percent of another row
    bool inWaehrung = false;             // ... in foreign currency
    bool umkehr = false;                 // its amounts are shown with the opposite sign
    bool jeMonat = false;                // its months are no parts of a year: employees, for instance
};

// Those that the year keeps for a planning key.
Monatswerte GespeicherteAnteile(const TKostWJ& wj, const TKostPlanschluessel& schluessel);
// The part of each month by the planning key that the row follows; none, or zeros, where it follows none.
std::optional<Monatswerte> Schluesselanteile(TKostWJ& wj, const TKostArt& zeile, const Planzelle& zelle);
// By its key, whether it follows that or not.
std::optional<Monatswerte> AnteileNachSchluessel(TKostWJ& wj, const TKostZeile& zeile,
                                                 const Planzelle& zelle);
// What one of our currency is in that of a row, as it is planned in an alternative. Failed without a rate.
Status Plankurs(double& kurs, TKostKreis& kreis, const TKostArt& zeile, std::int32_t alternative,
                TMonatJahr monat);
// As long as the last month of a year is, or the first one for a carry-forward. The user is told why not.
bool IsOffen(const TKostWJ& wj, std::int32_t periode);
// In which amounts are rounded, by TBasisKostKreis::PlanR.
double Rundungseinheit(std::int32_t code);
// What months have once they make another sum: each as much more or less. Where they have both signs, scaling
// would throw each of them further than the sum moves, so they share the difference in equal parts. Those
// that have nothing get equal parts, too.
std::vector<double> AufSumme(double summe, std::span<const double> bisher, double einheit);

struct Planeingabe {
    using Block = TKostElementWerte::Block;

    double wert = 0; // with the sign that is stored
    Planwert art = Planwert::Betrag;
    bool prozentual = false; // the row is planned in percent
    Fixanteil fixanteil = {};
    // For a year's value.
    bool jeMonat = false;                                 // it is that of each month
    std::size_t von = 0, bis = TKostElementWerte::Monate; // the open months
    bool neuVerteilen = false;
    bool auchKleiner = false; // than what closed months have; the others then make up for it
    double einheit = 0.01;
    std::optional<Monatswerte> schluessel = {};

    Status Setze(Block& werte, std::int32_t periode) const;

private:
    Status SetzeMonat(Block& werte, std::size_t monat) const;
    Status SetzeJahr(Block& werte) const;
    void SetzeFixanteil(Block& werte, std::size_t monat) const;
    std::vector<double> Teile(double rest, const Monatswerte& bisher, double geschlossen) const;
};

} // namespace planning

} // namespace zerna
