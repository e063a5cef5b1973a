// Forecasts of one row, month by month. Both reports have the same block of lines for each cost centre, and
// each line shows one kind of value: actual, planned, forecast, or how far actual values are from the plan.
#pragma once

#include "reportdefs/flexreport.h"
#include "reports/prognose.h"

inline namespace zerna {

namespace reports {
struct Prognoselinie;
}

// What they have in common. A report says what a kind of value is in each of its columns.
class ZERNA_API TPrognosezeilenReportDescr : public TKostFlexReportDescr {
public:
    // --- what it shows, for the next Init

    // Areas and key figures are forecast from their own months; a "*" behind the name of the report says so.
    bool IsSeparat() const { return m_wahl.isoliert; }
    void SetSeparat(bool an) { m_wahl.isoliert = an; }
    // So many months of the year before count, too: from 0 to 12.
    void SetVormonate(std::int32_t monate) { m_wahl.vormonate = Prognosewahl::Vormonate(monate); }

    Status FillReportByXML(const QZXMLItem* wunsch) override;

    // --- how it is shown

    std::int32_t PrintAllCols() override { return 1; }
    bool IsColSortable(std::int32_t) override { return false; } // each line is of another kind
    Status GetUeberschrift(PtString& text) override;
    PtString GetBezeichnung() override;
    PtString GetUeberschriftGraphik() override { return GetBezeichnung(); }

protected:
    using Linie = reports::Prognoselinie;
    using sSpalte = TKostSpaltenSchema::sSpalte;

    struct Feld {
        std::uint16_t art = ArtLeer;
        Spalte was;
        Spalte mit = {}; // what a difference is to
        bool betont = false;
    };

    TPrognosezeilenReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                               std::int32_t simulation, std::int32_t berichtsart,
                               const char* stellenschluessel);

    // The columns, with the date that their months are counted from.
    virtual void MakeSpalten(const Prognosejahr& jahr) = 0;
    virtual void Benenne(std::size_t wertspalte, Wertspalte& spalte) = 0;
    // Nothing where the kind of value has none.
    virtual std::optional<Spalte> Wert(std::int32_t wertart, std::uint16_t zeitraum,
                                       std::size_t wertspalte) const = 0;
    virtual Feld MakeFeld(const Linie& linie, std::size_t wertspalte) const;
    // What the whole year comes to, which documents show grey.
    virtual bool IsBetont(const Linie& linie, std::size_t wertspalte) const = 0;
    // Charts show it.
    virtual bool IsInGrafik(const Linie& linie) const = 0;
    // Out of sight. Documents, where nothing can be brought back, don't have it.
    virtual bool IsVerborgen(const Linie&) const { return false; }
    void Verbirg(Zeile& zeile) const;

    sSpalte& AddSpalte(std::uint16_t zeitraum, std::int32_t monat, std::uint16_t vorkomma = 8);
    // Of a month, counted from the date of the report.
    Spalte Frage(std::int32_t wertart, std::uint16_t zeitraum, std::int32_t monat) const;
    // With the months of the year before that count.
    Spalte MitVormonaten(Spalte spalte, std::int32_t wertart) const;
    bool HatVormonate() const { return m_vormonate > 0; }
    // They can be added to this year's: ratios of two years have no sum.
    bool AddiertVormonate() const;
    PtDate ErsterVormonat() const;
    PtDate LetzterVormonat() const;
    // Of the fiscal year that the forecast date lies in.
    const PtDate& GetBeginn() const { return m_beginn; }

    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

private:
    // Its row is that of the definition, where this has only one.
    Status BereiteVor() override;
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_spaltenwahl.Get(); }
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override { return static_cast<std::int32_t>(Stellen().size()); }
    void BaueWeiter(std::int32_t schritt) override;
    Zelladresse AdresseOf(const Zeile& zeile, std::size_t wertspalte) const override;
    void RechneZellen(Zeile& zeile) override;
    void SetSeitentitel(const PtString& gruppe, const PtString& verantwortlicher) override;
    bool NummernNachSchema() const override { return false; }
    bool KuerztUeberschriften() const override { return true; }

    std::vector<TKostLayoutSchema::sListInfo> Reihenauswahl() const;
    Ref<TKostZeile> LetztesErgebnis() const;
    void NimmVorjahr(const Prognosejahr& jahr);
    PtString Linienname(const Linie& linie, bool abhaengig) const;

    const char* m_stellenschluessel; // of the settings
    Prognosewahl m_wahl;

    // Made by Init.
    Ref<TKostSpaltenSchema> m_spaltenwahl;
    std::int32_t m_vormonate = 0; // that there are
    PtDate m_beginn{0};
    TKostSpaltenCalc::Reihe m_reihe;
    PtString m_reihenname;
    std::vector<PtString> m_namen; // of the lines
    std::vector<std::vector<Feld>> m_felder;
    std::vector<Zellwert> m_werte; // of the line that is computed
};

// "Prognose": the fiscal year that the forecast date lies in. Months up to that date show actual values,
// those behind it forecasts.
class ZERNA_API TKostPrognoseReportDescr : public TPrognosezeilenReportDescr {
public:
    enum Grafikmodus : std::int32_t {
        MitTrend = 0,          // in lines and charts
        NurHost = 1,           // kept for the host
        Jahreserwartungen = 2, // charts show what the year comes to, in place of its months
    };

    // The date is that of the forecast, whatever is named here.
    TKostPrognoseReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                             std::int32_t simulation);

    bool IsGrafikmodus(Grafikmodus modus) const { return m_modi & 1 << modus; }
    // For the next Init.
    void SetGrafikmodus(bool an, Grafikmodus modus);
    bool HatBreitesBild() const override { return !IsGrafikmodus(Jahreserwartungen); }
    // Takes the lines of the trend out of sight, or shows them again, at once. Answers whether they were
    // hidden before.
    bool SetHideTrend(bool verbergen);

    Status FillReportByXML(const QZXMLItem* wunsch) override;

private:
    void MakeSpalten(const Prognosejahr& jahr) override;
    void Benenne(std::size_t wertspalte, Wertspalte& spalte) override;
    std::optional<Spalte> Wert(std::int32_t wertart, std::uint16_t zeitraum,
                               std::size_t wertspalte) const override;
    bool IsBetont(const Linie& linie, std::size_t wertspalte) const override;
    bool IsInGrafik(const Linie& linie) const override;
    std::vector<ChartSerie> Serien() const override;
    bool IsVerborgen(const Linie& linie) const override;
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    std::int32_t m_modi = 1 << MitTrend;
    std::int32_t m_monate = 0, m_istmonate = 0; // made by Init
};

// "Rolling Forecast": the twelve months behind the forecast date, over the end of the fiscal year. Before
// them stands what has been since the year began, and behind them how far they come to be from their plan.
class ZERNA_API TKostForecastReportDescr : public TPrognosezeilenReportDescr {
public:
    // The date is that of the forecast, whatever is named here.
    TKostForecastReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                             std::int32_t simulation);

    Status FillReportByXML(const QZXMLItem* wunsch) override;

private:
    void MakeSpalten(const Prognosejahr& jahr) override;
    void Benenne(std::size_t wertspalte, Wertspalte& spalte) override;
    std::optional<Spalte> Wert(std::int32_t wertart, std::uint16_t zeitraum,
                               std::size_t wertspalte) const override;
    Feld MakeFeld(const Linie& linie, std::size_t wertspalte) const override;
    bool IsBetont(const Linie& linie, std::size_t wertspalte) const override;
    bool IsInGrafik(const Linie& linie) const override;
    std::vector<ChartSerie> Serien() const override;

    std::size_t m_monate = 0; // of the twelve, those that have a fiscal year
};

} // namespace zerna
