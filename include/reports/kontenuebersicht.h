// The cost-centre overview with accounts and wage types: actual values of one cost centre, or of an area and
// each that it adds up. Before every row stands what was posted to it, by account.
#pragma once

#include "reports/kostenstellenuebersicht.h"

inline namespace zerna {

class ZERNA_API TKtoLAReportDescr : public TBABReportDescr {
public:
    // What is null comes from the settings or from a document.
    TKtoLAReportDescr(TKostKreis& kreis, TKostLayoutSchema* zeilen, TKostStelle* stelle, const PtDate& datum,
                      std::int32_t simulation)
        : TBABReportDescr(kreis, nullptr, datum, simulation, KostenstellenuebersichtMitKonten)
        , m_zeilenwahl(Ref<TKostLayoutSchema>::Hold(zeilen)) {
        SetKostenstelle(stelle);
    }

    // Null for none. The cost centre is set as for all reports.
    void SetZeilenSchema(TKostLayoutSchema* schema) { m_zeilenwahl = Ref<TKostLayoutSchema>::Hold(schema); }
    Status GetZeilenSchema(TKostLayoutSchema*& out) const { return GetZeilenLayout(out); }

    // --- how it shows them, for the next Init. Failed where nothing changed

    // A Zeitraum. ZeitJahr stands for two columns: the month, and the year to date.
    Status SetPeriode(std::uint16_t zeitraum) { return Setze(m_periode, zeitraum); }
    Status SetNachkomma(std::uint16_t stellen) { return Setze(m_nachkomma, stellen); }
    // Cost centres without any value are left out.
    Status SetSpNoVal(bool an) { return Setze(m_ohneLeereStellen, an); }
    // Paper, as column schemes name it.
    Status SetPaperFmt(std::int32_t format) { return Setze(m_papier, format); }

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::int32_t GetPaperFmt() override { return m_papier; }
    std::span<const Textspalte> Textspalten() const override;
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    // Accounts stay with their row.
    bool IsColSortable(std::int32_t) override { return false; }
    Status ReadXMLData() override { return TKostFlexReportDescr::ReadXMLData(); }
    // Also while a task of the host configures the report: it has no part in these choices.
    Status WriteXMLData() override { return SpeichereEinstellungen(); }
    Status FillReportByXML(const QZXMLItem* wunsch) override;

private:
    template<class T> static Status Setze(T& bisher, const T& neu) {
        return std::exchange(bisher, neu) == neu ? Status::Failed : Status::Done;
    }
    Status BereiteVor() override;
    const TKostLayoutSchema* Zeilenquelle() const override { return m_zeilenwahl.Get(); }
    const TKostLayoutSchema* Stellenquelle() const override { return m_stellenwahl.Get(); }
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_spaltenwahl.Get(); }
    bool NurEineStelle() const override { return false; }
    std::size_t MeisteAnsichten() const override { return 2; }
    const TKostSpaltenSchema::Operand* Grafikwert() const override;
    bool VerbirgtLeere() const override { return m_ohneLeereStellen; }
    void BaueWeiter(std::int32_t schritt) override;
    void Gestalte(Zeile& zeile, const TKostLayoutSchema::sListInfo& reihe) override;
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    void BaueWahl();
    Ref<TKostLayoutSchema> Standardzeilen() const;

    std::uint16_t m_periode = ZeitMonat;
    std::uint16_t m_nachkomma = 0;
    std::int32_t m_papier = 0;
    bool m_ohneLeereStellen = false;
    Ref<TKostLayoutSchema> m_zeilenwahl;
    // Made of the choices.
    Ref<TKostLayoutSchema> m_stellenwahl;
    Ref<TKostSpaltenSchema> m_spaltenwahl;
};

} // namespace zerna
