/*
 * Derives the remaining nodes of a return on investment tree from the base figures, and the
 * difference between two such trees. An operand without a value makes the result empty too, and
 * this carries on through every figure built on it.
 */
#include "analyses/roirechnung.h"

#include "utilbox/rounding.h"

#include <functional>

inline namespace zerna {

namespace {

template<class Operation> ROIWert Rechne(const ROIWert& a, const ROIWert& b, Operation operation) {
    return a && b ? ROIWert(operation(*a, *b)) : std::nullopt;
}

// None where there is nothing to divide by, or less: a loss on cancelled sales is no profit.
ROIWert Quotient(const ROIWert& a, const ROIWert& b) {
    // A divisor without a value passes this test and is caught by Rechne.
    return b && (*b < 0 || IsNull(*b)) ? std::nullopt : Rechne(a, b, std::divides());
}

} // namespace

// Example: result 50, sales 500, capital 1000 and 6 months give a return on sales of 10 %, a
// turnover of 500 / 0.5 / 1000 = 1 and an ROI of 10.
void RechneROI(ROIWerte& werte, const ROIWert& kapital, std::int32_t monate) {
    using Knoten = ROIKnoten;
    const auto addiere = [&](std::int32_t summe, std::int32_t a, std::int32_t b) {
        werte[summe] = Rechne(werte[a], werte[b], std::plus());
    };
    const auto ziehAb = [&](std::int32_t rest, std::int32_t a, std::int32_t b) {
        werte[rest] = Rechne(werte[a], werte[b], std::minus());
    };
    addiere(Knoten::Deckungsbeitrag, Knoten::Fixkosten, Knoten::Ergebnis);
    // Reads the Deckungsbeitrag of the line above, so the order matters.
    addiere(Knoten::Gesamtleistung, Knoten::VariableKosten, Knoten::Deckungsbeitrag);
    ziehAb(Knoten::Umlaufvermoegen, Knoten::Gesamtkapital, Knoten::Anlagevermoegen);
    ziehAb(Knoten::Fremdkapital, Knoten::Gesamtkapital, Knoten::Eigenkapital);

    const ROIWert prozent = 100, jahre = monate / 12.0;
    const ROIWert rendite =
        Rechne(Quotient(werte[Knoten::Ergebnis], werte[Knoten::Umsatz]), prozent, std::multiplies());
    const ROIWert umschlag = Quotient(Quotient(werte[Knoten::Umsatz], jahre), kapital);
    werte[Knoten::ROI] = Rechne(rendite, umschlag, std::multiplies());
    werte[Knoten::Umsatzrendite] = rendite;
    werte[Knoten::Kapitalumschlag] = umschlag;
    // Rounded last, so that the ROI comes from the unrounded factors.
    for (const std::int32_t quote : {Knoten::ROI, Knoten::Umsatzrendite, Knoten::Kapitalumschlag})
        if (werte[quote]) Runde(*werte[quote]);
}

ROIWerte ROIAbweichung(const ROIWerte& ist, const ROIWerte& plan) {
    ROIWerte abweichung;
    for (std::size_t knoten = 0; knoten < abweichung.size(); ++knoten)
        abweichung[knoten] = Rechne(ist[knoten], plan[knoten], std::minus());
    return abweichung;
}

} // namespace zerna
