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

    // Shows one value of every row in place of those of the column scheme: value kind, amount and period of
    // the first operand count. The first call begins with those of the column scheme, which it writes into
    // `spalte`. Failed where nothing changed.
    Status SetSpalte(sSpalte& spalte);

    std::int32_t PrintAllCols() override { return 1; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    bool IsColSortable(std::int32_t wertspalte) override;
    PtString GetUeberschriftGraphik() override;
    Status WriteXMLData() override;

private:
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void LiesEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    bool KuerztUeberschriften() const override;
    bool HatBelege() const override { return m_eigeneSpalte.has_value(); }

    // What is shown of each row.
    std::vector<sSpalte> Ansichten() const;
    void SetZweitenTitel(const sSpalte& spalte);
    std::vector<TKostLayoutSchema::sListInfo> Bereichsmitglieder() const;

    std::optional<sSpalte> m_eigeneSpalte;
    std::int32_t m_zeilenspalten = 0;
    bool m_faltbar = false; // areas with their members
    std::vector<TKostLayoutSchema::sListInfo> m_stellen;
};
