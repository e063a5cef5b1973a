// The deviation analysis: for each cost centre its rows, with the months of the fiscal year that the forecast
// date lies in. A row whose actual values up to that date are too far from the plan is marked, and so are the
// months that bring it about.
#pragma once

#include "reportdefs/flexreport.h"
#include "reports/warnschwellen.h"

inline namespace zerna {

class ZERNA_API TKostMonateReportDescr : public TKostFlexReportDescr {
public:
    using sSpalte = TKostSpaltenSchema::sSpalte;

    // What a line's format says of its row, behind the bits for all reports. The host reads them.
    enum Pruefung : std::uint32_t {
        Unauffaellig = 1,
        Darueber = 2, // by the first percentage or more
        WeitDarueber = 3,
        Darunter = 4,
        WeitDarunter = 5,
        AllePruefungen = 0xFFF,
    };

    // The date is that of the forecast, whatever is named here.
    TKostMonateReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                           std::int32_t simulation);

    // --- what it shows, for the next Init

    // How far actual values may be from those that they are compared with, see Warnschwellen.
    Status SetSchwellen(double erste, double zweite, double mindestbetrag) {
        return m_schwellen.Set(erste, zweite, mindestbetrag);
    }
    std::optional<std::array<double, 2>> GetWarnschwellen() const override { return m_schwellen.Prozente(); }
    // What the cells show, of the first operand; those that show the target are compared with it, all others
    // with the plan. ZeitJahr adds a column for the year to its months.
    void SetSpalte(const sSpalte& spalte);
    // In place of the report's name.
    void SetIndividualUeberschrift(const PtString& titel) { m_ueberschrift = titel; }
    // In place of the definition's rows; null changes nothing.
    void SetZeilenSchema(TKostLayoutSchema* zeilen) {
        if (zeilen) m_zeilenwahl = Ref<TKostLayoutSchema>::Hold(zeilen);
    }

    Status ReadXMLData() override;
    Status FillReportByXML(const QZXMLItem* wunsch) override;

    // --- how it is shown

    std::int32_t PrintAllCols() override { return 1; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    // What the check of a row came to.
    std::int32_t GetMarke(const Zeile& zeile) const override {
        return zeile.IsReihe() ? static_cast<std::int32_t>(zeile.format & AllePruefungen) : 0;
    }
    // With the cost centre of the page.
    Status GetUeberschrift(PtString& text) override;
    PtString GetBezeichnung() override { return GetStdReportName(m_sprache); }
    PtString GetUeberschriftGraphik() override { return GetStdReportName(m_sprache); }

private:
    using Frage = TKostSpaltenCalc::Frage;
    // Actual values and those that they are compared with.
    struct Vergleich {
        Frage ist, mit;
    };

    const TKostLayoutSchema* Zeilenquelle() const override;
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_spaltenwahl.Get(); }
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override { return static_cast<std::int32_t>(Stellen().size()); }
    void BaueWeiter(std::int32_t schritt) override;
    Zelladresse AdresseOf(const Zeile& zeile, std::size_t wertspalte) const override;
    void RechneZellen(Zeile& zeile) override;
    PtString GetDateititel() override;
    void SetSeitentitel(const PtString& gruppe, const PtString&) override { m_seitentitel = gruppe; }
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;
    bool HatBelege() const override { return static_cast<bool>(m_stelle); }
    bool NummernNachSchema() const override { return false; }
    bool KuerztUeberschriften() const override { return true; }

    bool HatJahresspalte() const { return m_spalte.op[0].zeitraum == ZeitJahr; }
    std::uint16_t Monatszeitraum() const {
        return HatJahresspalte() ? std::uint16_t{ZeitMonat} : m_spalte.op[0].zeitraum;
    }
    Status BereiteVor() override;
    void MakeSpalten();
    void AddSpalte(std::uint16_t zeitraum, std::int32_t monat);
    Vergleich MakeVergleich(std::uint16_t zeitraum, const PtDate& datum) const;
    PtString MitSeite(const PtString& seite);
    PtString Grenzwerte() const;
    void BaueStelle(const TKostLayoutSchema::sListInfo& stelle);
    void Pruefe(Zeile& zeile);
    void MarkiereMonate(Zeile& zeile);
    double Wert(const Zeile& zeile, const Frage& frage) const;
    std::uint32_t Stufe(double ist, double mit) const {
        return m_schwellen.Stufe(ist, mit, m_calc.GetKurs());
    }

    Warnschwellen m_schwellen;
    sSpalte m_spalte;
    PtString m_ueberschrift;
    Ref<TKostLayoutSchema> m_zeilenwahl; // in place of the definition's

    // Made by Init.
    Ref<TKostSpaltenSchema> m_spaltenwahl;
    PtDate m_prognose{0};
    std::size_t m_mitWerten = 0; // columns; the others lie behind the forecast date
    Vergleich m_bisher;          // up to the forecast date
    std::vector<Vergleich> m_monate;
    PtString m_seitentitel;
    bool m_hatWerte = false; // the cost centre that is built
};

} // namespace zerna
