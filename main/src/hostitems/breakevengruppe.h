// Break-even analyses in report files, one for each cost centre that an item chooses:
//
//     Init-PropID=17      begins with the first one. The item names "kostkreisnr", "simulation" and what
//                         GetStellenFromXML reads; without any settings it shows what the last dialog did
//     Nummer, Bezeichnung, Wertart, Periode
//     Umsatz, BrEvUmsatz, SiSpanne ...
//                         a figure, "***" for one that there is not
//     CheckForNewTable    goes on to the next cost centre: " ", or the empty text behind the last one
#pragma once

#include "analysegruppe.h"
#include "analyses/breakeven.h"

inline namespace zerna {

namespace hostitems {

class BreakEvenGruppe : public Analysegruppe {
public:
    Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) override;
    Status Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) override;

private:
    StrmFmt Init(const Dokumentfrage& frage);
    void WaehleStellen(const QZXMLItem& wunsch);
    bool GeheWeiter();
    StrmFmt Feld(const Dokumentfrage& frage) const;

    Ref<TKostBreakEvenInfo> m_analyse;
    std::vector<std::uint32_t> m_stellen;
    std::size_t m_naechste = 0;
};

} // namespace hostitems

} // namespace zerna
