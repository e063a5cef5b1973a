// The cost-type overview: a line for each cost centre and a column for each row. Few rows have up to three
// columns each, as the column scheme lists them.
#pragma once

#include "reportdefs/flexreport.h"

class ZERNA_API TKoAUebersichtReportDescr : public TKostFlexReportDescr {
public:
    using sSpalte = TKostSpaltenSchema::sSpalte;

    TKoAUebersichtReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                              std::int32_t simulation)
        : TKostFlexReportDescr(kreis, auswertung, datum, simulation, Kostenartenuebersicht) {}

    // Shows this value of every row in place of those of the column scheme: value kind, amount and period of
    // the first operand count. Failed where it does so already.
    Status SetSpalte(const sSpalte& spalte);

    std::int32_t PrintAllCols() override { return 1; }
    bool IsColSortable(std::int32_t wertspalte) override;
    PtString GetUeberschriftGraphik() override;

private:
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void LiesEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    // What is shown of each row.
    std::vector<sSpalte> Ansichten() const;
    void SetZweitenTitel(const sSpalte& spalte);
    std::vector<TKostLayoutSchema::sListInfo> Bereichsmitglieder() const;

    std::optional<sSpalte> m_eigeneSpalte;
    std::int32_t m_zeilenspalten = 0;
    std::vector<TKostLayoutSchema::sListInfo> m_stellen;
};
