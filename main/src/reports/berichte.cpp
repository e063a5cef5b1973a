#include "reports/berichte.h"

#include "reports/abweichungsanalyse.h"
#include "reports/adhocauswertung.h"
#include "reports/bereichsvergleich.h"
#include "reports/kostenartenliste.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "reports/kostenstellenuebersicht.h"

namespace {

Ref<TKostFlexReportDescr> Make(TKostKreis& kreis, std::int32_t art, TKostAuswertung* auswertung,
                               const PtDate& datum, std::int32_t alternative) {
    switch (art) {
    case Kostenstellenliste:
    case Planungsdokument:
    case Istwertedokument:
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
    case AdHocAuswertung:
        return MakeRef<TKostAdHocReportDescr>(kreis, datum, alternative);
    default:
        return {};
    }
}

} // namespace

Status CreateBericht(TKostKreis& kreis, std::int32_t art, TKostAuswertung* auswertung, const PtDate& datum,
                     std::int32_t alternative, TKostFlexReportDescr*& out) {
    out = Make(kreis, art, auswertung, datum, alternative).Release();
    return out ? Status::Done : Status::NotFound;
}
