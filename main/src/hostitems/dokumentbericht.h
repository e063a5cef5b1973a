// Makes the reports that report files show.
#pragma once

#include "berichtsanfrage.h"
#include "berichtsdokument.h"
#include "reportdefs/flexreport.h"

inline namespace zerna {

class TKostProjectImp;

namespace hostitems {

// The unit of an item's report, lent; null without. The client says which has the liquidity preview.
TKostKreis* Dokumentkreis(TKostProjectImp& project, const Berichtsanfrage& anfrage, const QZXMLItem* wunsch);

// As the file's item describes it, see TKostAuswertungen::GetAndConfigFromXML; beside that
//
//     kostkreisnr      0 or 1, in place of the unit that the request names
//     datum            TT.MM.JJJJ; without it the date that reports begin with
//     simulation       the plan alternative
//     anzahlvorjahr, anzahlplanjahr, ohneaktjahr     see Dokumentjahre
//     auswertungsmonate, wertart                     of the liquidity preview: "Trend" in place of the plan
//     sumplanein, sumplanaus, sumbilanzbew, suminvfinanz, sumsonst     1 shows what the sum is made of
//
// Null for a report that there is not.
Ref<TKostFlexReportDescr> MakeDokumentbericht(TKostProjectImp& project, const Berichtsdokument& dokument,
                                              const Berichtsanfrage& anfrage, std::int32_t sprache);

// As the request itself selects it, for the month in the file's head.
Ref<TKostFlexReportDescr> MakeDirektbericht(TKostProjectImp& project, const Berichtsdokument& dokument,
                                            const Berichtsanfrage& anfrage);

} // namespace hostitems

} // namespace zerna
