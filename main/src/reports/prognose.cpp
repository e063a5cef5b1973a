/*
 * Finds the fiscal year of the forecast date and how many of its months have passed, and reads the
 * choices that shape a forecast.
 */
#include "reports/prognose.h"

#include "fwcore/monatjahr.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"

#include <algorithm>

inline namespace zerna {

Prognosejahr::Prognosejahr(TKostKreis& kreis) {
    (void)kreis.GetProject()->GetPrognoseDatum(datum);
    if (!kreis.GetKostWJAt(datum, wj.Out()).Ok() && !kreis.GetFirstWJ(wj.Out()).Ok()) return;
    monate = wj->GetAnzahlPerioden();
    // The month of the date counts: from January to March is 2, plus 1 makes 3. The limits matter
    // when the first fiscal year had to stand in and the date lies outside it.
    istmonate = std::clamp(TMonatJahr(datum) - TMonatJahr(wj->GetBeginn()) + 1, 0, monate);
}

std::int32_t Prognosewahl::Vormonate(std::int32_t gewuenschte) {
    return std::clamp(gewuenschte, 0, MeisteVormonate);
}

Prognosewahl Prognosewahl::Read(const QZXMLItem* wunsch, const Prognosewahl& sonst) {
    if (!wunsch) return sonst;
    return {wunsch->GetInt("prognoseisoliert", sonst.isoliert) != 0,
            Vormonate(wunsch->GetInt("vormonateprognose", sonst.vormonate))};
}

std::int32_t Prognosewahl::Frage(std::int32_t wertart, std::int32_t marken) const {
    // The marks are added to forecasts only; other value types are asked for unchanged.
    const bool isPrognose = wertart > Wertart::Soll && wertart != Wertart::RollierendeFortschreibung;
    return isoliert && isPrognose ? wertart | marken : wertart;
}

} // namespace zerna
