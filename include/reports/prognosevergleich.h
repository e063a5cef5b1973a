// Forecast methods side by side: the cost-centre list with columns of its own, for the fiscal year of its
// date.
#pragma once

#include "reports/kostenstellenliste.h"
#include "reports/standardprognosen.h"

inline namespace zerna {

// What each method expects of the year, and how far that is from the plan.
class ZERNA_API TKostPrognoseVglReportDescr : public TKoLiReportDescr {
public:
    TKostPrognoseVglReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                std::int32_t simulation, std::int32_t berichtsart = Prognosevergleich);

    // In place of the definition's rows; null changes nothing.
    void SetZeilenSchema(TKostLayoutSchema* zeilen);

    // What was looked at last is no part of it.
    Status FillReportByXML(const QZXMLItem* wunsch) override;

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    // That of a definition would name other columns.
    Status GetUeberschrift(PtString& text) override;
    PtString GetBezeichnung() override { return GetStdReportName(m_sprache); }

private:
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;
    std::vector<ChartSerie> Serien() const override;
    // Those without a plan.
    bool LaesstLeereWeg() const override { return true; }
};

// With the forecast that each row is preset to. Documents mark the rows with it.
class ZERNA_API TKostPrognoseMixReportDescr : public TKostPrognoseVglReportDescr {
public:
    TKostPrognoseMixReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                std::int32_t simulation)
        : TKostPrognoseVglReportDescr(kreis, auswertung, datum, simulation, Prognosemix)
        , m_namen(kreis) {}

    // What users call the forecasts that cost centres are preset to.
    Status GetKStSpezBez(PtString& name, std::int32_t index) const { return m_namen.Get(name, index); }
    std::int32_t GetKStSpezBezCount() const { return Standardprognosen::Anzahl; }

    PtString GetStdReportName(std::int32_t sprache) override;
    std::int32_t GetMarke(const Zeile& zeile) const override;

private:
    std::vector<ChartSerie> Serien() const override;
    bool LaesstLeereWeg() const override { return false; }

    Standardprognosen m_namen;
};

} // namespace zerna
