// The liquidity preview as a report: a line for each that Liquiditaet computes, and a column for each month.
// What the host enters, lists and draws goes through the same calculation. Lines are those of GetLineAt, so
// an entry meets the line that its user sees, and months are value columns; both count from 0.
//
//     TKostLiquidReportDescr vorschau(kreis, 0);
//     vorschau.SetAnzahlWertSpalten(24);
//     if (vorschau.Init().Ok()) vorschau.SetKreditlimit(0, 50000);
#pragma once

#include "liquidity/liquiditaet.h"
#include "liquidity/liquiditaetszeilen.h"
#include "planning/liquiplananteil.h"
#include "project/kostkreis.h"
#include "reportdefs/flexreport.h"

inline namespace zerna {

class ZERNA_API TKostLiquidReportDescr : public TKostFlexReportDescr {
public:
    using Anteile = std::array<double, 12>;

    TKostLiquidReportDescr(TKostKreis& kreis, std::int32_t simulation);

    // --- what it shows, for the next Init

    // At first as many months as the unit is preset to.
    void SetAnzahlWertSpalten(std::int32_t monate) { m_optionen.monate = monate; }
    // How the months to come are taken, as a Wertart. They begin behind the forecast date, or with its year.
    void SetPrognose(std::int32_t wertart, bool abJahresbeginn) {
        m_optionen.wertart = wertart;
        m_optionen.abJahresbeginn = abJahresbeginn;
    }
    std::int32_t GetPrognose(bool& abJahresbeginn) const {
        abJahresbeginn = m_optionen.abJahresbeginn;
        return m_optionen.wertart;
    }
    std::int32_t GetPrognoseOption() const override { return m_optionen.wertart; }
    // Which sums show their lines: receipts, payments, the balance sheet, financing, and others. At once.
    void SetJKOptions(bool einnahmen, bool ausgaben, bool bilanz, bool finanzierung, bool sonstige);
    Status FillReportByXML(const QZXMLItem* wunsch) override;

    // --- settings of the client, stored at once and computed by the next Init

    // VAT: a month later, by the quarter, and the prepayment that is still to be paid for the former.
    Status SetUStRechnung(bool dauerfrist, bool quartal, double vorauszahlung);
    void GetUStRechnung(bool& dauerfrist, bool& quartal, double& vorauszahlung) const;
    // The row of taxes, and whether they are paid a month (1) or a quarter (3) later, or at once. A row that
    // there is not becomes none.
    Status SetZeileSteuer(std::uint32_t zeile, std::int32_t art);
    void GetZeileSteuer(TKostZeile*& zeile, std::int32_t& art) const;
    Status SetUseSaisonKurve(bool an);
    Status SetPaperFmtA3(bool an);
    bool IsPaperFmtA3() const;
    // When what is open is paid: receivables (0), payables (1) and other balances (2 to 6). 1 for one that
    // the accounting does not have.
    Status GetIstVerteilung(std::int32_t bestand, Anteile& anteile, std::int32_t alternative) const;
    Status StoreIstVerteilung(std::int32_t bestand, const Anteile& anteile, bool forderung,
                              bool ueberlagerung, std::int32_t alternative);
    // Whether another balance is a receivable or a payable, and whether one is spread by how old it may be.
    // Failed where nothing changes.
    Status SetForderung(std::int32_t bestand, bool an);
    bool IsForderung(std::int32_t bestand) const;
    Status SetUeberlagerung(std::int32_t bestand, bool an);
    bool IsUeberlagerung(std::int32_t bestand) const;
    // As the invoices of the accounting tell, see Zahlungsauswahl.
    Status BerechneZahlungsStatistik(std::int32_t bestand, std::int32_t weitereJahre, Anteile& anteile) const;
    // What receivables are spread by: the revenues of the last twelve months, the latest first.
    const Anteile& GetIstKurve() const { return m_vorschau.Saisonkurve(); }

    // --- what users enter into it, see Liquiditaet

    Status SetKontoKorrent(double wert) { return Erneuere(m_vorschau.SetAnfangsbestand(wert)); }
    Status SetKontoKorrentZins(double zins, double ueberziehung, bool quartal) {
        return Erneuere(m_vorschau.SetZinsen(zins, ueberziehung, quartal));
    }
    Status GetKontoKorrentZins(double& zins, double& ueberziehung, bool& quartal) const;
    // From a month on.
    Status SetKreditlimit(std::int32_t monat, double wert) {
        return Erneuere(m_vorschau.SetKreditlimit(MonatAt(monat), wert));
    }
    // Of any line that takes values.
    Status SetBilanzBew(std::int32_t zeile, std::int32_t monat, double wert, bool bisEnde);
    Status SetUebernahmeZins(bool an, std::uint32_t kst, std::uint32_t zeile) {
        return Erneuere(m_vorschau.SetUebernahmeZins(an, kst, zeile));
    }
    void GetUebernahmeZins(bool& an, std::uint32_t& kst, std::uint32_t& zeile) const;

    // --- single figures

    double GetKontoKorrent() const { return m_vorschau.Anfangsbestand(); }
    // The accounting tells it, so what is entered in its place counts for this preview alone.
    bool IsKontoKorrentGebucht() const;
    // At the end of the month before the last one that has happened.
    double GetKontoKorrentVormonat() { return m_vorschau.Kontostand(MonatAt(-2)); }
    // What the credit lines of the user come to in the last month that has happened, or so many before it.
    double GetZusatzKreditLimit(std::int32_t davor) const {
        return m_vorschau.Zusatzkredit(MonatAt(-1 - davor));
    }
    // Here the first month is 1. The credit lines of the user count for the limit where they raise it, else
    // for the balance. A gap is below 0.
    double GetKreditLimit(std::int32_t monat) const;
    double GetLiqSaldo(std::int32_t monat) const;
    double GetFinanzLuecke(std::int32_t monat) const;
    double GetForderungen() const { return Bestaende(true); }
    double GetVerbindlichkeiten() const { return Bestaende(false); }
    // Failed for a number that there is not, and before Init.
    Status GetFordVerb(std::int32_t bestand, double& wert, bool& vorhanden, PtString& name) const;

    // --- what an amount is made of. Failed for lines without such a list

    // What was planned, by cost centre and month.
    Status GetPlanAnteilItems(std::vector<TKostLiquiPlanAnteil>& out, const PtDate& monat,
                              std::uint32_t zeile) const;
    // Assets, loans and projects, by a Liquizeile.
    Status GetEinzelDetailItems(std::vector<TKostDetailItemInfo>& out, const PtDate& monat,
                                std::uint32_t zeile) const;
    // The VAT that is settled in a month.
    Status GetUStAnteile(std::vector<Liquiditaetsquelle>& out, const PtDate& monat) const;

    // --- lines of the user's own. The next Init shows what became of them

    Status CreateBilBew(std::uint32_t position, TKostLiqBilBew*& out);
    Status DeleteBilBew(TKostLiqBilBew& zeile) { return Bewegungen()->DeleteBilBew(zeile); }
    Status GetBilBew(std::uint32_t nummer, TKostLiqBilBew*& out) const;
    Status GetBilBewAt(std::int32_t zeile, TKostLiqBilBew*& out) const;
    // The first line behind the plan, from where GetNext goes on.
    Status GetFirstBilBew(TFlexReportLine*& out);
    // The last line of the plan; -1 without.
    std::int32_t GetRowStartBilBew() const;
    Status CreateLiqZeile(const PtString& name, TKostLiqSonst*& out, TKostLiqSonst::PosTyp art);
    Status DeleteLiqZeile(TKostLiqSonst& zeile) {
        return TKostLiqZeilen(m_kreis, zeile.GetPosTyp()).DeleteLiqZeile(zeile);
    }
    // The line stays.
    Status DeleteLiqWerte(const TKostLiqSonst& zeile) {
        return TKostLiqZeilen(m_kreis, zeile.GetPosTyp()).DeleteWertePerNr(zeile);
    }
    Status GetLiqZeile(std::uint32_t nummer, TKostLiqSonst*& out, TKostLiqSonst::PosTyp art) const;
    Status GetLiqZeileAt(std::int32_t zeile, TKostLiqSonst*& out) const;
    // One place up or down among those of its kind.
    Status MoveSonstige(std::int32_t zeile, bool hoch);

    // What a line is, and what the host may insert before it.
    bool IsRowZeile(std::int32_t zeile) const { return zeile >= 0 && zeile <= GetRowStartBilBew(); }
    bool IsRowBilanzBew(std::int32_t zeile) const { return IstArt(zeile, Art::Bilanzbewegung); }
    bool IsRowFinanzInvest(std::int32_t zeile) const { return IstArt(zeile, Art::Finanzposten); }
    bool IsRowSonstige(std::int32_t zeile) const { return IstArt(zeile, Art::Sonstiges); }
    bool IsRowKredit(std::int32_t zeile) const { return IstArt(zeile, Art::Kreditposten); }
    bool IsRowInsertBilanzBew(std::int32_t zeile) const { return IstArt(zeile, Art::SummeBilanzbewegungen); }
    bool IsRowInsertFinanzInvest(std::int32_t zeile) const { return IstArt(zeile, Art::SummeFinanzierung); }
    bool IsRowInsertSonstige(std::int32_t zeile) const { return IstArt(zeile, Art::SummeSonstiges); }
    bool IsRowInsertKredit(std::int32_t zeile) const { return IstArt(zeile, Art::Kreditlimit); }

    // --- as every report

    std::int32_t PrintAllCols() override { return 1; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t GetPaperFmt() override;
    // Lines that follow from each other.
    bool IsColSortable(std::int32_t) override { return false; }
    bool IsWithComment(std::int32_t) const override { return false; }
    PtString GetUeberschriftGraphik() override { return GetStdReportName(m_sprache); }
    // The balance where there is money, else the credit line and what is missing beyond it.
    void RefreshGraphicList(TGraphList& liste, GraphTypeInfo art) override;
    Status GetChartData(TChartData*& out) override;

private:
    using Art = Liquiditaetsart;

    Status BereiteVor() override;
    const TKostLayoutSchema* Zeilenquelle() const override { return m_ohneAuswahl.Get(); }
    const TKostLayoutSchema* Stellenquelle() const override { return m_ohneAuswahl.Get(); }
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_monatsspalten.Get(); }
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override { return 1; }
    void BaueWeiter(std::int32_t schritt) override;
    void RechneZellen(Zeile& zeile) override;
    bool StrukturBrauchtWerte() const override { return true; }
    bool HatBelege() const override { return false; }
    Zelladresse AdresseOf(const Zeile&, std::size_t) const override { return {}; }
    bool NummernNachSchema() const override { return false; }
    bool KuerztUeberschriften() const override { return true; }

    // After a change, which it answers.
    Status Erneuere(Status geaendert);
    void SetTitel();
    void AddLinie(const Liquiditaetszeile& linie);
    PtString NameOf(const Liquiditaetszeile& linie) const;
    TMonatJahr MonatAt(std::int32_t spalte) const;
    // Null for a line that there is not.
    const Liquiditaetszeile* LinieAt(std::int32_t zeile) const;
    bool IstArt(std::int32_t zeile, Art art) const;
    double Kreditposten(std::int32_t monat, bool erhoehend) const;
    double Bestaende(bool forderungen) const;
    Ref<TKostLiqBilBewCont> Bewegungen() const {
        return MakeRef<TKostLiqBilBewCont>(m_kreis, m_vorschau.Wuerfel());
    }

    Liquiditaet m_vorschau;
    Liquiditaetsoptionen m_optionen;
    std::array<bool, 5> m_offen{false, false, true, true, true};
    Ref<TKostLayoutSchema> m_ohneAuswahl; // it has lines of its own
    Ref<TKostSpaltenSchema> m_monatsspalten;
};

} // namespace zerna
