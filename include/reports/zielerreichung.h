// Target achievement: the cost-type list with what is expected of the year against its plan, and with its
// months or quarters, as they were up to the forecast date and as they are expected behind it. What is worse
// than planned is marked, by the rule of the deviation analysis.
#pragma once

#include "reports/kostenartenliste.h"
#include "reports/prognose.h"
#include "reports/standardprognosen.h"
#include "reports/warnschwellen.h"

inline namespace zerna {

class ZERNA_API TKostKoAPrognoseReportDescr : public TKoAReportDescr {
public:
    // In the lowest bits of a line's format: the highest threshold that one of its cells reaches. The host
    // reads them.
    enum Warnung : std::uint32_t { ErsteSchwelle = 2, ZweiteSchwelle = 3, AlleWarnungen = 3 };

    // The date is that of the forecast, whatever is named here.
    TKostKoAPrognoseReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                std::int32_t simulation);

    // --- what it shows, for the next Init

    // Failed for what they are already.
    Status SetSchwellen(double erste, double zweite, double mindestbetrag) {
        return m_schwellen.Set(erste, zweite, mindestbetrag);
    }
    std::optional<std::array<double, 2>> GetWarnschwellen() const override { return m_schwellen.Prozente(); }
    // The kind of forecast; at first the one that each cost centre is preset to. Failed for the same again.
    Status SetIstPlan(std::int32_t wertart);
    std::int32_t GetIstPlan() const { return m_prognose; }
    std::int32_t GetPrognoseOption() const override { return m_prognose; }
    // Key figures are forecast from their own months. 1 where nothing changes, as with the next one.
    Status SetIsoliert(bool an) { return std::exchange(m_wahl.isoliert, an) == an; }
    bool GetIsoliert() const { return m_wahl.isoliert; }
    // Quarters in place of months.
    Status SetQuartal(bool an) { return std::exchange(m_quartale, an) == an; }
    bool GetQuartal() const { return m_quartale; }
    // Marks months up to the forecast date, too.
    Status SetMarkMon(bool an) {
        m_mitMonaten = an;
        return Status::Done;
    }
    // Kept for the host.
    void SetKStSchema(std::uint32_t nummer) { m_stellenwahl = nummer; }
    std::uint32_t GetKStSchema() const { return m_stellenwahl; }
    // What users call the forecasts that cost centres are preset to.
    Status SetKStSpezBez(const PtString& name, std::int32_t index) { return m_namen.Set(name, index); }
    Status GetKStSpezBez(PtString& name, std::int32_t index) const { return m_namen.Get(name, index); }
    std::int32_t GetKStSpezBezCount() const { return Standardprognosen::Anzahl; }

    Status FillReportByXML(const QZXMLItem* wunsch) override;

    // --- how it is shown

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t, bool) override {
        return bereich == 0 && aktion >= 4 && aktion <= 6;
    }
    // The forecast that the cost centre is preset to.
    std::int32_t GetMarke(const Zeile& zeile) const override;
    // With the row of the page, where there are several.
    Status GetUeberschrift(PtString& text) override;
    PtString GetBezeichnung() override;

private:
    // A cell that is compared with the plan.
    struct Pruefspalte {
        std::size_t nr = 0;
        TKostSpaltenCalc::Frage plan;
    };

    const TKostSpaltenSchema* Spaltenquelle() const override { return m_spaltenwahl.Get(); }
    Status BereiteVor() override;
    Status BaueSpalten() override;
    void RechneZellen(Zeile& zeile) override;
    void ZeigeGrafik(TGraphList& liste, std::int32_t punkt, const PtString& name, const Zeile& zeile,
                     const std::vector<const Wertspalte*>& spalten) override;
    std::vector<ChartSerie> Serien() const override;
    PtString GetDateititel() override { return GetBezeichnung(); }
    void SetSeitentitel(const PtString& gruppe, const PtString&) override { m_seitentitel = gruppe; }
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    void MakeSpalten();

    Warnschwellen m_schwellen;
    std::int32_t m_prognose = Wertart::Standardprognose;
    Prognosewahl m_wahl;
    bool m_quartale = false, m_mitMonaten = false;
    std::uint32_t m_stellenwahl = 0;
    Standardprognosen m_namen;

    // Made by Init.
    Ref<TKostSpaltenSchema> m_spaltenwahl;
    std::vector<Pruefspalte> m_pruefspalten;
    PtString m_seitentitel;
};

} // namespace zerna
