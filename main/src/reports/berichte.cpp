/*
 * Creates the report object that belongs to a kind of report and hands it to the caller. Make
 * chooses the class by the number of the kind, and CreateBericht turns an empty result into a
 * status. A new kind of report has to be added to the switch, or it is answered with NotFound.
 */
#include "reports/berichte.h"

#include "reports/abweichungsanalyse.h"
#include "reports/adhocauswertung.h"
#include "reports/bereichsvergleich.h"
#include "reports/kategorienberichte.h"
#include "reports/kontenuebersicht.h"
#include "reports/kostenartenliste.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "reports/kostenstellenuebersicht.h"
#include "reports/liquiditaetsvorschau.h"
#include "reports/prognosebericht.h"
#include "reports/prognosevergleich.h"
#include "reports/schnellerfassung.h"
#include "reports/zielerreichung.h"

inline namespace zerna {

namespace {

// Returns an empty reference for a kind that isn't listed. Several kinds can share a class; it is
// then told the kind as its last argument.
Ref<TKostFlexReportDescr> Make(TKostKreis& kreis, std::int32_t art, TKostAuswertung* auswertung,
                               const PtDate& datum, std::int32_t alternative) {
    switch (art) {
    case Kostenstellenliste:
    case Planungsdokument:
    case Istwertedokument:
        // Cost centre lists and the two documents for planned and actual values differ only in the
        // kind that is passed on.
        return MakeRef<TKoLiReportDescr>(kreis, auswertung, datum, alternative, art);
    case Kostenartenliste:
        return MakeRef<TKoAReportDescr>(kreis, auswertung, datum, alternative);
    case Bereichsvergleich:
        return MakeRef<TBereichsVglReportDescr>(kreis, auswertung, datum, alternative);
    case Kostenartenuebersicht:
        return MakeRef<TKoAUebersichtReportDescr>(kreis, auswertung, datum, alternative);
    case Kostenstellenuebersicht:
        return MakeRef<TBABReportDescr>(kreis, auswertung, datum, alternative);
    case Abweichungsanalyse:
        return MakeRef<TKostMonateReportDescr>(kreis, auswertung, datum, alternative);
    case Prognosebericht:
        return MakeRef<TKostPrognoseReportDescr>(kreis, auswertung, datum, alternative);
    case Liquiditaetsvorschau:
        // Takes neither an evaluation nor a date, so what the caller gives for them has no effect.
        return MakeRef<TKostLiquidReportDescr>(kreis, alternative);
    case RollierenderForecast:
        return MakeRef<TKostForecastReportDescr>(kreis, auswertung, datum, alternative);
    case AdHocAuswertung:
        // Gets no evaluation: rows and cost centre come from its own settings or from a request.
        return MakeRef<TKostAdHocReportDescr>(kreis, datum, alternative);
    case KostenstellenuebersichtMitKonten:
        // Takes the rows out of the evaluation instead of the evaluation itself, and null where
        // there is none.
        return MakeRef<TKtoLAReportDescr>(kreis, auswertung ? auswertung->Zeilen() : nullptr, nullptr, datum,
                                          alternative);
    case Zielerreichung:
        return MakeRef<TKostKoAPrognoseReportDescr>(kreis, auswertung, datum, alternative);
    case Prognosevergleich:
        return MakeRef<TKostPrognoseVglReportDescr>(kreis, auswertung, datum, alternative);
    case Prognosemix:
        return MakeRef<TKostPrognoseMixReportDescr>(kreis, auswertung, datum, alternative);
    case SchnellerfassungKStPlan:
    case SchnellerfassungKoAPlan:
    case SchnellerfassungKStStatistik:
    case SchnellerfassungKoAStatistik: // those of actual values need batches, which only the host chooses
        return MakeRef<TKostReportSchnellerfassungPlan>(kreis, auswertung, datum, alternative, art);
    case KostenstellenuebersichtKategorien:
        return MakeRef<TKostKStUebCategoryReportDescr>(kreis, auswertung, datum, alternative);
    case KostenartenlisteKategorien:
        return MakeRef<TKostKoALstCategoryReportDescr>(kreis, auswertung, datum, alternative);
    case KostenartenuebersichtKategorien:
        return MakeRef<TKostKoAUebCategoryReportDescr>(kreis, auswertung, datum, alternative);
    default:
        return {};
    }
}

} // namespace

Status CreateBericht(TKostKreis& kreis, std::int32_t art, TKostAuswertung* auswertung, const PtDate& datum,
                     std::int32_t alternative, TKostFlexReportDescr*& out) {
    // Release gives up the reference held here, so the caller takes it over and has to release it.
    // For an unknown kind the pointer is null, not left as it was.
    out = Make(kreis, art, auswertung, datum, alternative).Release();
    return out ? Status::Done : Status::NotFound;
}

} // namespace zerna
