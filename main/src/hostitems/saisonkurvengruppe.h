// The seasonal curve in report files. "Init-PropID=17" reads the one that the current fiscal year keeps, of
// the unit that the item names ("kostkreisnr"), and the file then asks for it bit by bit:
//
//     Nummer, Bezeichnung      of its row
//     MonBez5                  "Mai", the fifth month
//     VJ1Mon5, VJ1Mon5Proz     what the newest series (1) has in that month, and its part of the series
//     VJ1Gew                   the weight of the series
//     Mon5                     the month's part of the curve
#pragma once

#include "analysegruppe.h"
#include "analyses/saisonkurve.h"

inline namespace zerna {

namespace hostitems {

class Saisonkurvengruppe : public Analysegruppe {
public:
    Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) override;
    Status Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) override;

private:
    Status Init(const Dokumentfrage& frage, StrmFmt& antwort);

    Ref<TKostSaisonkurve> m_kurve;
};

} // namespace hostitems

} // namespace zerna
