// The cost-centre overview, the matrix of cost accounting: a line for each row and a column for each cost
// centre. Units that group them have up to five columns for each, as the column scheme lists them.
#pragma once

#include "reports/uebersicht.h"

inline namespace zerna {

class ZERNA_API TBABReportDescr : public TUebersichtReportDescr {
public:
    TBABReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                    std::int32_t simulation, std::int32_t berichtsart = Kostenstellenuebersicht)
        : TUebersichtReportDescr(kreis, auswertung, datum, simulation, berichtsart) {}

    // Builds all lines where columns without values are hidden.
    Status Init() override;

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    std::int32_t GetGraphicCol(std::int32_t col, PtString& name) const override;
    // Done when it chose a definition that is offered for it.
    Status ReadXMLData() override;
    Status FillReportByXML(const QZXMLItem* wunsch) override;

protected:
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void RechneZellen(Zeile& zeile) override;
    // Its columns depend on them, too.
    bool StrukturBrauchtWerte() const override { return true; }

    std::size_t MeisteAnsichten() const override;
    bool ZeigtEigeneSpalte() const override;

    // Cost centres without any value are left out.
    virtual bool VerbirgtLeere() const { return m_spaltenschema->IsWaechter(); }
    // What else a report does with a row, which is the last line and has no values yet.
    virtual void Gestalte(Zeile&, const TKostLayoutSchema::sListInfo&) {}
    // The cost centres that a line has values of are shown.
    void MerkeWerte(const Zeile& zeile);

private:
    std::vector<Wertspalte> Gruppe(const std::vector<sSpalte>& ansichten) const;
    bool IsVerborgen(std::int32_t wertspalte) const;

    std::size_t m_jeStelle = 0;          // columns
    std::vector<bool> m_mitWerten;       // by cost centre
    std::int32_t m_letztesErgebnis = -1; // among the rows
};

} // namespace zerna
