// The cost-type list: for each row its cost centres, with a column for each of the column scheme. It shows
// the figures of the cost-centre list the other way round.
#pragma once

#include "reportdefs/flexreport.h"

inline namespace zerna {

class ZERNA_API TKoAReportDescr : public TKostFlexReportDescr {
public:
    TKoAReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                    std::int32_t simulation, std::int32_t berichtsart = Kostenartenliste)
        : TKostFlexReportDescr(kreis, auswertung, datum, simulation, berichtsart) {}

    // Adds a text column with the responsible person of each cost centre.
    void SetShowKStVerantwortlicher(bool an) { m_mitVerantwortlichen = an; }

    std::int32_t PrintAllCols() override { return 2; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    bool IsColSortable(std::int32_t wertspalte) override;
    PtString GetUeberschriftGraphik() override;
    // The document says which rows, where its definition has any.
    Status FillReportByXML(const QZXMLItem* wunsch) override;

protected:
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

private:
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    bool HatBelege() const override { return static_cast<bool>(m_zeile); }

    void BaueStelle(const TKostLayoutSchema::sListInfo& stelle, std::uint32_t reihe);

    bool m_mitVerantwortlichen = false;
    bool m_nurBereiche = false;
    std::vector<TKostLayoutSchema::sListInfo> m_stellen;
};

} // namespace zerna
