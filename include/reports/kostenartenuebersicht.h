// The cost-type overview: a line for each cost centre and a column for each row. Few rows have up to three
// columns each, as the column scheme lists them.
#pragma once

#include "reports/uebersicht.h"

inline namespace zerna {

class ZERNA_API TKoAUebersichtReportDescr : public TUebersichtReportDescr {
public:
    TKoAUebersichtReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                              std::int32_t simulation, std::int32_t berichtsart = Kostenartenuebersicht)
        : TUebersichtReportDescr(kreis, auswertung, datum, simulation, berichtsart) {}

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    bool IsColSortable(std::int32_t) override { return !IsGegliedert(); }
    PtString GetUeberschriftGraphik() override { return Grafiktitel(" "); }

private:
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void ReadEinstellungen(const QZXMLTree& einstellungen) override { ReadAuswertung(einstellungen); }
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    std::size_t MeisteAnsichten() const override;
    bool KuerztUeberschriften() const override;
    bool HatBelege() const override { return ZeigtEigeneSpalte(); }

    // Those that have columns.
    std::vector<TKostLayoutSchema::sListInfo> ReihenMitWerten() const;
    std::vector<TKostLayoutSchema::sListInfo> Bereichsmitglieder();

    std::vector<TKostLayoutSchema::sListInfo> m_stellen;
};

} // namespace zerna
