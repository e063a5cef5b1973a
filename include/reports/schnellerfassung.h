// Quick entry: reports whose cells take values. A grid shows the months of a fiscal year and their total: by
// cost centre for one of them, with a line for each row, or by cost type for one row, with a line for each
// cost centre. What is entered is written at once, and whatever came of it, the line then shows what is
// stored.
//
// Without the one cost centre or row that it is about a grid is an empty form, with a block for each.
#pragma once

#include "fwcore/periode.h"
#include "planning/infoplan.h"
#include "reportdefs/flexreport.h"

#include <set>
#include <unordered_map>

inline namespace zerna {

class Buchungslauf;
class TKostArt;
class TKostBelegI;
class TKostBuchBelege;
class TKostBuchungsstapel;
struct KostBeleg;
namespace reports {
struct Erfassungsart;
}

class ZERNA_API TKostReportSchnellerfassung : public TKostFlexReportDescr {
public:
    // What the host tells of a row before somebody enters its values, as bits of its line's `merkmal`. Lines
    // of cost centres have none.
    enum Hinweis : std::int32_t { InWaehrung = 1, MitDetailplan = 2, InProzent = 4, Umkehr = 8 };

    // --- what it shows, for the next Init. SetKostenstelle or SetZeile say what it is about

    // Its lines: a scheme of rows or of cost centres, in place of the definition's. Null goes back to that,
    // and where it has none to all that take such values.
    void SetLayout(TKostLayoutSchema* schema) { m_layout = Ref<TKostLayoutSchema>::Hold(schema); }
    // Failed unless it is one that users keep.
    Status GetLayout(TKostLayoutSchema*& out) const;
    // Quantities of cost types in place of amounts.
    void SetBetragMenge(bool mengen) { m_mengen = mengen; }

    // --- entering

    // `row` counts the lines behind the first head from 0, `col` the value columns. Failed for the value that
    // the cell shows already.
    Status SetRowColWert(std::int32_t row, std::int32_t col, double wert);
    Status GetRowColWert(std::int32_t row, std::int32_t col, double& wert);
    // Computes a line anew, by its place in the report; 0 stands for all.
    Status CalcSum(std::int32_t index);
    // Takes the values of a cost centre, or of a row where the grid is by cost type, out of all months that
    // are open, or out of none. Where nothing could be entered it stays as it is.
    Status DeleteAllWerteWJ(std::uint32_t nummer);

    // --- how it is shown

    std::int32_t PrintAllCols() override { return 2; }
    std::int32_t ShowInfoCol() override;
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    std::span<const Textspalte> Textspalten() const override;
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    PtString GetStdReportName(std::int32_t sprache) override;
    PtString GetBezeichnung() override;
    // Also while a task of the host configures the report.
    Status WriteXMLData() override { return SpeichereEinstellungen(); }
    // About the first cost centre or row that the document names.
    Status FillReportByXML(const QZXMLItem* wunsch) override;

protected:
    // `berichtsart` is one of the six kinds of quick entry. The year is that of the date.
    TKostReportSchnellerfassung(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                std::int32_t simulation, std::int32_t berichtsart);

    // Actual values are entered, not the plan.
    virtual bool IsIst() const = 0;
    // Writes a value that the cell doesn't show yet, or takes those of a cost centre or row away.
    virtual Status Schreibe(const Zeile& zeile, std::int32_t monat, double wert) = 0;
    virtual Status LeereMonat(std::uint32_t nummer, std::int32_t monat) = 0;
    // What is stored by now, before cells are computed again.
    virtual void LiesLinie(const Zeile&) {}
    virtual void LiesAlle() {}

    // Number of the cost centre or row that it is about, 0 none.
    std::uint32_t Auswahl() const;
    // Months count from 0. Before them stands the carry-forward, -1, and behind them the total.
    std::int32_t MonatOf(std::int32_t wertspalte) const;
    bool IsSumme(std::int32_t monat) const;
    TPeriode Periode(std::int32_t monat) const;
    // With `melden` the user is told why not.
    bool IsOffen(std::int32_t monat, bool melden) const;
    bool NimmtWerte(std::uint32_t kst, std::int32_t monat, bool melden) const;
    // Its years open with what the one before has left. An area has what its cost centres have.
    bool HatVortrag(std::uint32_t kst) const;

    const reports::Erfassungsart& m_art;
    Ref<TKostWJ> m_wj;
    bool m_mengen = false;

private:
    Status BereiteVor() override;
    const TKostLayoutSchema* Quelle(const TKostLayoutSchema* derDefinition, std::int32_t typ) const;
    const TKostLayoutSchema* Zeilenquelle() const override {
        return Quelle(TKostFlexReportDescr::Zeilenquelle(), TKostLayoutSchema::Zeilen);
    }
    const TKostLayoutSchema* Stellenquelle() const override {
        return Quelle(TKostFlexReportDescr::Stellenquelle(), TKostLayoutSchema::Stellen);
    }
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_monate.Get(); }
    Ref<TKostSpaltenSchema> Monatsspalten() const;
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override;
    void BaueWeiter(std::int32_t schritt) override;
    void BaueReihe(const TKostLayoutSchema::sListInfo& reihe, std::uint32_t kst);
    void BaueStelle(const TKostLayoutSchema::sListInfo& stelle, std::uint32_t reihe);
    void Fuelle(Zeile& zeile, std::uint32_t kst, std::uint32_t reihe);
    std::int32_t Hinweise(const TKostZeile& reihe, std::uint32_t kst) const;
    virtual bool HatDetailplan(std::uint32_t, std::uint32_t) const { return false; }
    // Tells the user why not.
    bool NimmtEingabe(const Zeile& zeile, std::int32_t monat) const;
    Status LeereJahr(std::uint32_t nummer);
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;

    Ref<TKostLayoutSchema> m_layout;
    std::array<Ref<TKostLayoutSchema>, 2> m_alle; // rows and cost centres that take such values
    Ref<TKostSpaltenSchema> m_monate;
};

// Actual values. A cell is the voucher that its month's batch has for row and cost centre; where there are
// several it shows their sum, and takes no entry.
class ZERNA_API TKostReportSchnellerfassungIst : public TKostReportSchnellerfassung {
public:
    using Stapelliste = std::vector<Ref<TKostBuchungsstapel>>;

    // The batches take the vouchers of their months. A month without batch takes no values.
    TKostReportSchnellerfassungIst(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                   const Stapelliste& stapel, std::int32_t berichtsart);
    ~TKostReportSchnellerfassungIst() override;

    // A batch has vouchers of what the grid is about.
    bool BuchungenAvailable() const;

private:
    bool IsIst() const override { return true; }
    void RechneZellen(Zeile& zeile) override;
    Status Schreibe(const Zeile& zeile, std::int32_t monat, double wert) override;
    // Vouchers of all kinds of values.
    Status LeereMonat(std::uint32_t nummer, std::int32_t monat) override;
    void LiesLinie(const Zeile& zeile) override;
    void LiesAlle() override;

    TKostBuchungsstapel* StapelOf(std::int32_t monat) const;
    std::int32_t Belegwertart() const;
    // Amounts of revenues are posted with a minus.
    double Vorzeichen(const Zeile& zeile) const;
    // Adds those of a cost centre and a row, 0 for all.
    void LiesBelege(std::uint32_t kst, std::uint32_t reihe);
    // Into the voucher of the cell, or into a new one.
    Status Buche(Buchungslauf& lauf, TKostBuchBelege& belege, Ref<TKostBelegI>& beleg, const Zeile& zeile,
                 double betrag);
    // The user may see the other side of a transfer.
    bool IsSichtbar(const KostBeleg& beleg) const;

    Stapelliste m_stapel;
    // What the vouchers of a line add up to in each month.
    std::unordered_map<std::uint32_t, std::array<double, 12>> m_summen;
};

// Plan amounts and quantities, and the quantities of statistics rows, which have a carry-forward before the
// months.
class ZERNA_API TKostReportSchnellerfassungPlan : public TKostReportSchnellerfassung {
public:
    TKostReportSchnellerfassungPlan(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                                    std::int32_t simulation, std::int32_t berichtsart)
        : TKostReportSchnellerfassung(kreis, auswertung, datum, simulation, berichtsart)
        , m_plan(kreis) {}

    // Planned quantities of statistics rows in place of actual ones, for the next Init.
    void SetIstPlan(bool plan) { m_planstatistik = plan; }

private:
    bool IsIst() const override;
    void RechneZellen(Zeile& zeile) override;
    Status Schreibe(const Zeile& zeile, std::int32_t monat, double wert) override;
    Status LeereMonat(std::uint32_t nummer, std::int32_t monat) override;
    void LiesAlle() override;
    bool HatDetailplan(std::uint32_t zeile, std::uint32_t kst) const override {
        return m_detailplaene.contains({zeile, kst});
    }

    Status Setze(std::uint32_t zeile, std::uint32_t kst, std::int32_t periode, double wert);
    // Null for rows of other kinds.
    Ref<TKostArt> FindArt(std::uint32_t nummer) const;

    TKostInfoPlan m_plan;
    std::set<std::pair<std::uint32_t, std::uint32_t>> m_detailplaene; // rows at cost centres
    bool m_planstatistik = false;
};

} // namespace zerna
