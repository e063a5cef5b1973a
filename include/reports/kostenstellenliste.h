// The cost-centre list: for each cost centre its rows, with a column for each of the column scheme. Documents
// on the plan and on actual values are the same report under other codes.
#pragma once

#include "reportdefs/flexreport.h"

inline namespace zerna {

class ZERNA_API TKoLiReportDescr : public TKostFlexReportDescr {
public:
    TKoLiReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                     std::int32_t simulation, std::int32_t berichtsart = Kostenstellenliste)
        : TKostFlexReportDescr(kreis, auswertung, datum, simulation, berichtsart) {}

    // Before each row the accounts, wage types and other sources that it sums up, for the next Init.
    void SetWithAccounts(bool an) { m_mitKonten = an; }
    bool GetWithAccounts() const { return m_mitKonten; }

    // Accounts stay with their row.
    bool IsColSortable(std::int32_t) override { return !m_mitKonten; }
    std::int32_t PrintAllCols() override { return 2; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    PtString GetUeberschriftGraphik() override;
    Status WriteXMLData() override;
    // Where the document names no cost centre, the first that the user may see.
    Status FillReportByXML(const QZXMLItem* wunsch) override;

private:
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;
    bool HatBelege() const override { return static_cast<bool>(m_stelle); }
    bool StrukturBrauchtWerte() const override { return m_mitKonten; }
    // Cost centres whose first column is empty.
    virtual bool LaesstLeereWeg() const { return m_spaltenschema->IsWaechter(); }

    // Whether the first column shows anything, or may do so once values are computed.
    bool BaueStelle(const TKostLayoutSchema::sListInfo& stelle);

    bool m_mitKonten = false;
};

} // namespace zerna
