// Texts that report files show around their reports.
#pragma once

#include "berichtsdokument.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

class TKostProjectImp;

namespace hostitems {

// What an item's report is called. With "Bezeichnung" in the request the name that the user gave it counts.
StrmFmt Berichtsname(TKostProjectImp& project, const Berichtsdokument& dokument, const PtString& anfrage,
                     std::int32_t sprache);

// "(Zweites Werk)" for an item on a plan alternative. Only a request with "Bezeichnung" is answered.
StrmFmt Alternativenname(TKostProjectImp& project, const Berichtsdokument& dokument, const PtString& anfrage,
                         std::int32_t sprache);

// The comment report of the year that the forecast date lies in: "Text" writes it into a new file and answers
// its name, "WJStart" and "WJEnde" answer when the year begins and ends. "Init-Path=..." only says that a
// document begins. Failed, and an empty text, for anything else and without such a year.
Status Plankommentar(TKostProjectImp& project, const PtString& anfrage, StrmFmt& antwort);

} // namespace hostitems

} // namespace zerna
