// What a car dealer reports to the manufacturer: the cost-type list as a file with a line for each cost type
// and cost centre. Everybody sees it as that list, with the actual amounts since the fiscal year began.
#pragma once

#include "reports/kostenartenliste.h"

#include <map>

inline namespace zerna {

class ZERNA_API TVWReportDescr : public TKoAReportDescr {
public:
    // Without definition it has all cost types and cost centres.
    TVWReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                   std::int32_t simulation);

    // Whatever was folded or left out on the screen. Who reports, and which numbers the manufacturer has for
    // the cost centres, stands in the client's "self.cfg". Failed without a file where one has no number
    // there, and for users who may not see all cost centres. Amounts without cost centre are not in it; the
    // user is told of them.
    Status WriteFile(const Path& datei) override;

private:
    PtString Absender(const Path& einstellungen) const;
    void MeldeUnverteilte(std::map<std::uint32_t, double> betraege) const;
};

} // namespace zerna
