// The area comparison: for each area and row the cost centres of the area, and then the area itself. Who may
// see an area sees what it sums up, here as in every report, but only those of its cost centres that he may
// see, too. Areas have a page each, whatever the unit wants for lists of cost centres.
#pragma once

#include "reportdefs/flexreport.h"

inline namespace zerna {

class ZERNA_API TBereichsVglReportDescr : public TKostFlexReportDescr {
public:
    TBereichsVglReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                            std::int32_t simulation)
        : TKostFlexReportDescr(kreis, auswertung, datum, simulation, Bereichsvergleich) {}

    std::int32_t PrintAllCols() override { return 2; }
    // Values would come to stand below another row.
    bool IsColSortable(std::int32_t) override { return false; }

private:
    using sListInfo = TKostLayoutSchema::sListInfo;

    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;

    void BeginneBereich(const sListInfo& bereich);
    Zeile& AddWerte(const sListInfo& stelle, std::uint32_t reihe);

    std::vector<sListInfo> m_bereiche;
    std::vector<sListInfo> m_mitglieder; // of the area whose lines are being built
};

} // namespace zerna
