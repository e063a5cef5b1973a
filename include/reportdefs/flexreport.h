// The core of every report: its configuration, its columns and lines, and what can be done with them. A
// report of its own says which lines it has, and where its columns differ from those of its column scheme.
//
// Columns are counted in two ways: `col` is one of the host's grid, text columns included; `wertspalte`
// counts the value columns from 0.
#pragma once

#include "fwcore/chartdata.h"
#include "fwcore/flexreport.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"
#include "reportdefs/spaltencalc.h"
#include "utilbox/path.h"
#include "values/kommentare.h"

#include <span>
#include <unordered_map>

class QZXMLTree;
class TGraphList;
class TKostBelegContainer;
class TKostFlexReportDescr;

// A line of a report, with a cell for each value column.
class ZERNA_API TKostFlexReportLine : public TFlexReportLine {
public:
    struct Zelle {
        enum Status : std::int32_t { Prozent = 0x2, OhneWert = 0x4, NichtBerechenbar = 0xC };

        double wert = 0;
        std::int32_t status = OhneWert;
        bool kommentar = false;

        bool HasWert() const { return !(status & OhneWert); }
    };
    // Beside the bits of TKostLayoutSchema::Format.
    enum Format : std::uint32_t {
        Mitglied = 0x20, // of the range whose head follows
        Kopf = 0x80,     // of the range before it; hides its members in print
        OffenerKopf = 0x40,
        Stellenart = 0x1000, // times the kind of cost centre + 1
        Zeilenart = 0x10000, // times the kind of row + 1
        Immer = 0x04000000,  // also without values
    };
    enum Seite : std::uint16_t {
        Gruppenkopf = 1, // a cost centre whose rows follow
        OhneWerte = 2,   // a text
        NichtTeilen = 16,
    };

    explicit TKostFlexReportLine(TKostFlexReportDescr& report);

    std::int32_t IsBold() override { return Hat(TKostLayoutSchema::Fett); }
    std::int32_t IsItalic() override { return Hat(TKostLayoutSchema::Kursiv); }
    std::int32_t IsGray() override { return Hat(TKostLayoutSchema::Hintergrund); }
    std::int32_t IsExtra() override { return (format & TKostLayoutSchema::Abstand) != 0; }
    std::int32_t IsNoSplit() override { return (seite & NichtTeilen) != 0; }
    std::int32_t IsHide() override;
    std::int32_t IsEmpty() override { return nummer == 0 && !(format & TKostLayoutSchema::Seitenvorschub); }
    std::int32_t IsChangePage() override;

    Status GetWert(std::int32_t col, PtString& text) override;
    Status GetWert(std::int32_t col, double& wert, std::int32_t& status) override;
    // Null for another column.
    const Zelle* Wertzelle(std::int32_t col) const;

    bool IsGruppenkopf() const { return seite & Gruppenkopf; }
    // As people read it; 0 for a total and for lines without.
    std::uint32_t GetNummer() const;

    // Of the row or cost centre that the line shows, and what its cells are computed for.
    std::uint32_t nummer = 0;
    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    PtString bezeichnung;
    PtString kurzBez;
    PtString verantwortlicher;
    std::uint32_t format = 0;
    std::uint16_t seite = 0;

    // Of the report, which keeps them side by side; none once it has given the line up.
    std::span<Zelle> Zellen() const;

private:
    TKostFlexReportDescr* Bericht() const;
    // A group head that is shown as a line stands out.
    bool Hat(std::uint32_t bit) const;

    std::size_t m_ersteZelle;
};

class ZERNA_API TKostFlexReportDescr : public TFlexReportDescr {
public:
    using Zeile = TKostFlexReportLine;

    // The unit outlives its reports. Alternative 0 is the plan itself.
    TKostFlexReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                         std::int32_t simulation, std::int32_t berichtsart);
    ~TKostFlexReportDescr() override;

    // --- what it is about, for the next Init

    void SetDateAuswertung(const PtDate& datum) { m_calc.SetDatum(datum); }
    void SetAuswertung(TKostAuswertung* auswertung);
    void SetSimulation(std::int32_t alternative) { m_simulation = alternative; }
    // -1 German, 0 English; the workspace follows.
    void SetSprache(std::int32_t sprache);
    std::int32_t GetSprache() const { return m_sprache; }
    void SetWaehrung(const Key& waehrung, double kurs);
    void SetIgnoreVorzUmkehr(bool an) { m_calc.SetIgnoreVorzUmkehr(an); }
    // Answers the one before.
    vxPrintMod SetPrintMod(vxPrintMod modus) { return std::exchange(m_druck, modus); }
    vxPrintMod GetPrintMod() const { return m_druck; }
    void SetIndividuelleBezeichnung(const PtString& titel) { m_titel = titel; }
    // Lines without any value are left out.
    void SetNoEmptyLines(bool an) { m_ohneLeere = an; }
    bool IsNoemptyLines() const { return m_ohneLeere; }
    void SetShowNumbers(bool an) { m_mitNummern = an; }
    bool GetShowNumbers() const { return m_mitNummern; }
    // Marks cells that users have commented on.
    void SetWithComment(bool an) { m_mitKommentaren = an; }
    // Settings come from the running task of the host, and none are stored.
    void SetFeinsteuerung(const PtString& bericht) { m_feinsteuerung = bericht; }

    // --- its life

    // Reads the definition with all that was set on it, and begins anew. Lines are built as they are read.
    // Failed without a definition that has all it needs.
    Status Init() override;
    // All lines at once and without values, which GetLineAt computes.
    Status InitStructure();
    Status DeInit() override;

    // --- lines

    Status GetFirst(TFlexReportLine*& out) override;
    Status GetNext(TFlexReportLine*& out) override;
    Status GetPrev(TFlexReportLine*& out) override;
    Status GetLast(TFlexReportLine*& out) override;
    // All, as everything that follows needs them; the user sees how far they are, and may stop.
    const std::vector<Ref<Zeile>>& Zeilen();
    std::int32_t GetRowCount() { return static_cast<std::int32_t>(Zeilen().size()); }
    // With `rechnen` its cells are computed again.
    Status GetLineAt(Zeile*& out, std::int32_t index, bool rechnen);
    // By a value column, 1 the largest first; groups stay together.
    Status SortPerCol(std::int32_t wertspalte, std::int32_t richtung);
    virtual bool IsColSortable(std::int32_t) { return true; }
    // Folds (below 0) or unfolds the lines before the head at |index| when it is printed.
    void SetHideRange(std::int32_t index);
    bool IsSeiteJeGruppe() const { return m_seiteJeGruppe; }

    // --- columns

    std::int32_t GetAnzahlSpalten() override { return GetAnzahlTextSpalten() + AnzahlWertspalten(); }
    std::int32_t GetAnzahlTextSpalten() final { return m_mitNummern ? 2 : 1; }
    std::int32_t AnzahlWertspalten() const { return static_cast<std::int32_t>(m_spalten.size()); }
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    std::int32_t GetHeadLineCount() override { return m_kopfzeilen; }
    Status GetHeadLine(std::int32_t zeile, std::int32_t col, PtString& text) override;
    std::int32_t GetPaperFmt() override;
    // What a value column shows; the date of a running or whole year is month 13 of the calendar year in
    // which its fiscal year ends.
    struct Spalteneigenschaften {
        std::uint16_t art = 0;
        std::int32_t wertart = 0;
        std::uint16_t zeitraum = 0;
        PtDate datum{0};
    };
    Status GetSpalteProps(std::int32_t wertspalte, Spalteneigenschaften& out) const;
    // Users may comment on its cells.
    bool IsWithComment(std::int32_t wertspalte) const;

    // --- texts

    Status GetUeberschrift(PtString& text) override;
    Status GetUeberschrift1(PtString& text) override;
    PtString GetStdReportName(std::int32_t sprache) override;
    // With the definition's name.
    PtString GetBezeichnung();
    virtual PtString GetUeberschriftGraphik();
    Status GetMandant(TMandant*& out) override;
    // Answers the alternative that the report runs on, 0 for the plan.
    std::int32_t InSimulation(PtString& name);

    // --- what it was made of. The definition itself, and its schemes as this report expanded them

    Status GetAuswertung(TKostAuswertung*& out) const { return Gib(m_auswertung, out); }
    Status GetZeilenLayout(TKostLayoutSchema*& out) const { return Gib(m_zeilenschema, out); }
    Status GetKStLayout(TKostLayoutSchema*& out) const { return Gib(m_stellenschema, out); }
    Status GetSpaltenSchema(TKostSpaltenSchema*& out) const { return Gib(m_spaltenschema, out); }
    std::uint32_t GetNrAW() const { return m_auswertung ? m_auswertung->GetNummer() : 0; }

    // --- settings of its kind, which the unit remembers

    // Chooses a definition where there is none yet. Failed where nothing is stored.
    Status ReadXMLData();
    Status WriteXMLData();
    // As a document asks for it, see TKostAuswertungen::GetAndConfigFromXML.
    virtual Status FillReportByXML(const QZXMLItem* wunsch);

    // --- exports and the way to what stands behind a cell

    // A text file that spreadsheets open: titles, headings, and a line for each that is shown.
    Status WriteFile(const Path& datei);
    // The vouchers behind a cell, the largest first. `konto` -1 lists those of all accounts; the balance is
    // then the cell's actual value. Answers how many there are, -1 for a column that has none.
    std::int32_t GetBelege(const Zeile& zeile, std::int32_t wertspalte, TKostBelegContainer& belege,
                           double konto = -1);
    // The lines that were read so far, as values of a chart.
    void RefreshGraphicList(TGraphList& liste, GraphTypeInfo art);
    // 1 for settings that were made now.
    Status GetChartData(TChartData*& out);
    Status SaveChartData();
    // After a comment was written or deleted.
    void KommentareGeaendert(std::uint32_t kst) { m_kommentare.erase(kst); }

protected:
    // A value column: what it computes, and for a report with a column for each row that row.
    struct Wertspalte {
        TKostSpaltenCalc::Spalte bereit;
        TKostSpaltenCalc::Ueberschrift ueberschrift;
        std::uint32_t zeile = 0;
        PtString grafik = {}; // its name in charts; empty when it is in none
    };

    // Reports say what they consist of. The schemes are expanded, and the columns are those of the column
    // scheme.
    virtual Status BaueSpalten() { return Status::Done; }
    // How many steps the lines are built in, and the next of them.
    virtual std::int32_t BeginneZeilen() = 0;
    virtual void BaueWeiter(std::int32_t schritt) = 0;
    virtual void LiesEinstellungen(const QZXMLTree&) {}
    virtual void SchreibeEinstellungen(QZXMLItem&) const {}
    // A cost centre that the report shows in place of those of its scheme.
    virtual TKostStelle* FesteStelle() const { return nullptr; }

    Wertspalte MakeWertspalte(const TKostSpaltenSchema::sSpalte& spalte, std::uint32_t zeile = 0) const;
    // Room for thousands separators and signs.
    static std::int32_t Breite(const TKostSpaltenSchema::sSpalte& spalte);
    // For who knows how many lines there will be.
    void Reserviere(std::size_t zeilen) {
        m_zeilen.reserve(zeilen);
        m_zellen.reserve(zeilen * m_spalten.size());
    }
    Zeile& AddZeile() { return *m_zeilen.emplace_back(MakeRef<Zeile>(*this)); }
    void CalcLine(Zeile& zeile);
    // A group head becomes the second title where each group has a page.
    void SetGruppentitel(const Zeile& zeile);
    std::optional<PtString> Vorgabe(const PtString& key) const;
    PtString Uebersetzt(const char* text) const;

    TKostKreis& m_kreis;
    TKostSpaltenCalc m_calc;
    Ref<TKostAuswertung> m_auswertung;
    std::int32_t m_simulation;
    std::int32_t m_sprache = -1;
    vxPrintMod m_druck = vxPrintMod::Screen;

    // Made by Init.
    Ref<TKostLayoutSchema> m_zeilenschema, m_stellenschema;
    Ref<TKostSpaltenSchema> m_spaltenschema;
    std::vector<Wertspalte> m_spalten;
    std::vector<Ref<Zeile>> m_zeilen;
    std::vector<Zeile::Zelle> m_zellen; // of all lines
    std::int32_t m_schritte = 0, m_schritt = 0;
    std::int32_t m_kopfzeilen = 2;
    bool m_seiteJeGruppe = true;
    bool m_nurStruktur = false;
    PtString m_zweiterTitel;

private:
    friend class TKostFlexReportLine;

    template<class T> static Status Gib(const Ref<T>& objekt, T*& out) {
        out = Ref(objekt).Release();
        return out ? Status::Done : Status::Failed;
    }
    Status EntfalteSchemen();
    void Leere();
    bool BaueBis(std::int32_t index);
    Status Reiche(std::int32_t index, TFlexReportLine*& out);
    const TKostSpaltenCalc::Reihe& ReiheOf(std::uint32_t nummer);
    bool HatKommentar(std::uint32_t kst, std::uint32_t zeile, const Wertspalte& spalte);
    // The comment on a cell.
    PtString Notiz(const Zeile& zeile, std::int32_t wertspalte) const;
    std::optional<PtDate> Kommentarmonat(const TKostSpaltenSchema::sSpalte& spalte) const;

    Key m_waehrung{1};
    PtString m_titel;
    PtString m_feinsteuerung;
    bool m_mitNummern = true;
    bool m_ohneLeere;
    bool m_mitKommentaren = false;
    std::int32_t m_stelleImBericht = -1; // the line that was read last
    std::int32_t m_grafikAb = 0;
    std::unordered_map<std::uint32_t, TKostSpaltenCalc::Reihe> m_reihen;
    const TKostSpaltenCalc::Reihe* m_letzteReihe = nullptr;
    std::unordered_map<std::uint32_t, std::vector<KommentarKoAPeriode>> m_kommentare; // by cost centre
    Ref<TChartData> m_chart;
};
