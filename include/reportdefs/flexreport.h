// The core of every report: its configuration, its columns and lines, and what can be done with them. A
// report of its own derives from it and says what it does differently: where its rows, cost centres and
// columns come from, which lines it has, and what a cell shows.
//
// Columns are counted in two ways: `col` is one of the host's grid, text columns included; `wertspalte`
// counts the value columns from 0.
#pragma once

#include "costcentres/kostenstelle.h"
#include "fwcore/chartdata.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"
#include "reportdefs/berichtskommentare.h"
#include "reportdefs/berichtszeile.h"
#include "reportdefs/kontensalden.h"
#include "reportdefs/spaltencalc.h"
#include "rows/kostzeile.h"
#include "utilbox/path.h"
#include "utilbox/strmfmt.h"

#include <unordered_map>

inline namespace zerna {

class QZXMLTree;
class TGraphList;
class TKostBelegContainer;

class ZERNA_API TKostFlexReportDescr : public TFlexReportDescr {
public:
    using Zeile = TKostFlexReportLine;
    using Zeilenliste = std::vector<Ref<Zeile>, BlockAllocator<Ref<Zeile>>>;

    // The unit outlives its reports. Alternative 0 is the plan itself.
    TKostFlexReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                         std::int32_t simulation, std::int32_t berichtsart);
    ~TKostFlexReportDescr() override;

    // --- what it is about, for the next Init

    void SetDateAuswertung(const PtDate& datum) { m_calc.SetDatum(datum); }
    // Null changes nothing. Every definition comes in here, also one that settings or a document name.
    virtual void SetAuswertung(TKostAuswertung* auswertung);
    // These columns in place of the definition's, which stays as it is. Null goes back to them.
    void SetSpaltenSchema(TKostSpaltenSchema* spalten) {
        m_eigeneSpalten = Ref<TKostSpaltenSchema>::Hold(spalten);
    }
    // One row or cost centre in place of those of the definition; null changes nothing.
    void SetZeile(TKostZeile* zeile) {
        if (zeile) m_zeile = Ref<TKostZeile>::Hold(zeile);
    }
    void SetKostenstelle(TKostStelle* stelle) {
        if (stelle) m_stelle = Ref<TKostStelle>::Hold(stelle);
    }
    void SetSimulation(std::int32_t alternative) { m_simulation = alternative; }
    // -1 German, 0 English; the workspace follows.
    void SetSprache(std::int32_t sprache);
    std::int32_t GetSprache() const { return m_sprache; }
    void SetWaehrung(const Key& waehrung, double kurs);
    void GetWaehrung(Key& waehrung, double& kurs) const {
        waehrung = m_waehrung;
        kurs = m_calc.GetKurs();
    }
    void SetIgnoreVorzUmkehr(bool an) { m_calc.SetIgnoreVorzUmkehr(an); }
    // All to the cent, also where the columns show whole amounts.
    void SetMitCent(bool an) { m_mitCent = an; }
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

    // Reads its sources with all that was set on them, and begins anew, with what others have written by now.
    // Lines are built as they are read.
    // Failed without rows, cost centres or columns.
    Status Init() override;
    // All lines at once and without values, which GetLineAt computes, unless the lines depend on them.
    Status InitStructure();
    Status DeInit() override;
    // What kept it from reading its figures, 0 nothing. It shows none then, until Init begins anew.
    Status GetLesefehler() const { return m_lesefehler; }

    // --- lines

    // GetLast leaves the host at the last line, which GetPrev hands out again, as it does when nothing is
    // left in front.
    Status GetFirst(TFlexReportLine*& out) override;
    Status GetNext(TFlexReportLine*& out) override;
    Status GetPrev(TFlexReportLine*& out) override;
    Status GetLast(TFlexReportLine*& out) override;
    // All, as everything that follows needs them; the user sees how far they are, and may stop.
    const Zeilenliste& Zeilen();
    // The same for what is to be kept or sent: Stopped when he did, and Failed where Init was not successful.
    Status BaueAlle();
    virtual std::int32_t GetRowCount() { return static_cast<std::int32_t>(Zeilen().size()); }
    // With `rechnen` its cells are computed again.
    virtual Status GetLineAt(Zeile*& out, std::int32_t index, bool rechnen);
    // A cell of the line at an index.
    Status GetWert(std::int32_t index, std::int32_t col, double& wert, std::int32_t& status);
    // By a value column, 1 the largest first, 0 the smallest; groups stay together.
    Status SortPerCol(std::int32_t wertspalte, std::int32_t richtung);
    virtual bool IsColSortable(std::int32_t) { return true; }
    // Folds (below 0) or unfolds the lines before the head at |index| when it is printed.
    void SetHideRange(std::int32_t index);
    bool IsSeiteJeGruppe() const { return m_seiteJeGruppe; }

    // --- columns

    std::int32_t GetAnzahlSpalten() override { return GetAnzahlTextSpalten() + AnzahlWertspalten(); }
    // Numbers, names and other texts stand before the values.
    struct Textspalte {
        enum Inhalt : std::uint8_t { Nummer, Bezeichnung, Verantwortlicher };

        Inhalt inhalt = Bezeichnung;
        std::int32_t breite = 25;
        std::int32_t imDokument = breite;
    };
    virtual std::span<const Textspalte> Textspalten() const;
    std::int32_t GetAnzahlTextSpalten() final { return static_cast<std::int32_t>(Textspalten().size()); }
    std::int32_t AnzahlWertspalten() const { return static_cast<std::int32_t>(m_spalten.size()); }
    void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                          std::int32_t& stil) override;
    std::int32_t GetHeadLineCount() override { return m_kopfzeilen; }
    Status GetHeadLine(std::int32_t zeile, std::int32_t col, PtString& text) override;
    // For a line, which may show more decimals than its column.
    void GetSpaltenFormatEx(const Zeile& zeile, std::int32_t col, std::int32_t& breite,
                            std::int32_t& dezimalen, std::int32_t& stil);
    std::int32_t GetPaperFmt() override;
    // The width of a column that the host shows beside some kinds of reports. They keep it for the host, and
    // answer it; the others answer 0.
    std::int32_t SetColWidth(std::int32_t breite);
    std::int32_t GetColWidth() const { return m_hostspalte; }
    // The host has a column for further information beside the report.
    virtual std::int32_t ShowInfoCol() { return 0; }
    // 1 for an action that the host may offer in the head of the report, by codes of its own.
    virtual std::int32_t HasActionHead(std::int32_t, std::int32_t, std::int32_t, bool) { return 0; }
    // A value column. Many may compute the same, each for a row or a cost centre of its own.
    struct Wertspalte {
        std::shared_ptr<const TKostSpaltenCalc::Spalte> bereit;
        TKostSpaltenCalc::Ueberschrift ueberschrift;
        std::uint32_t zeile = 0;
        std::uint32_t kst = 0;
        PtString grafik = {}; // its name in charts; empty when it is in none
        // Which headings are a number, a part of which would be another one, and a short name, that users
        // chose to fit. The others are cut to the column.
        std::int32_t nummernkopf = -1, kurzname = -1;
        // Which pair of headings says what is shown and of when; a part of "03.2024" would be wrong.
        std::int32_t wertname = -1;

        // Heads it with a row or cost centre: the number on this line, and on the next one the short name, or
        // else the name. Answers which.
        const PtString& Benenne(std::size_t kopfzeile, const PtString& nummer, const PtString& name,
                                const PtString& kurz);
        bool IsGanz(std::int32_t kopfzeile) const {
            return kopfzeile == nummernkopf || kopfzeile == kurzname || kopfzeile / 2 == wertname;
        }
    };
    // What a cell shows. Where line and column both name a row or cost centre, the column's counts.
    virtual Zelladresse AdresseOf(const Zeile& zeile, std::size_t wertspalte) const;
    // What a value column shows, with its month as TKostSpaltenCalc::GetSpaltenmonat tells it.
    struct Spalteneigenschaften {
        std::uint16_t art = 0;
        std::int32_t wertart = 0;
        std::uint16_t zeitraum = 0;
        PtDate datum{0};
    };
    virtual Status GetSpalteProps(std::int32_t wertspalte, Spalteneigenschaften& out) const;
    // The kind of forecast that the report shows; -1 for reports without a choice.
    virtual std::int32_t GetPrognoseOption() const { return -1; }
    // From which deviations on it warns, in percent: a little and much. None for reports that never do.
    virtual std::optional<std::array<double, 2>> GetWarnschwellen() const { return std::nullopt; }
    // What documents show for a line in the column of marks before the others, by codes of the host; 0 for
    // nothing.
    virtual std::int32_t GetMarke(const Zeile&) const { return 0; }
    // ... which is that of a kind of forecast, times this.
    static constexpr std::int32_t Prognosemarke = 100;
    // Users may comment on its cells.
    virtual bool IsWithComment(std::int32_t wertspalte) const;

    // --- texts

    Status GetUeberschrift(PtString& text) override;
    Status GetUeberschrift1(PtString& text) override;
    PtString GetStdReportName(std::int32_t sprache) override;
    // With the definition's name.
    virtual PtString GetBezeichnung();
    PtString GetKreisBez() const;
    virtual PtString GetUeberschriftGraphik();
    Status GetMandant(TMandant*& out) override;
    // Answers the alternative that the report runs on, 0 for the plan.
    virtual std::int32_t InSimulation(PtString& name);
    // What is said about the report beside its titles; Failed for nothing.
    virtual Status GetAdditionalInformation(PtString& text);

    // --- what it was made of. The definition itself, and its schemes as this report expanded them

    virtual Status GetAuswertung(TKostAuswertung*& out) const { return Gib(m_auswertung, out); }
    // (before Init as they are in its sources)
    virtual Status GetZeilenLayout(TKostLayoutSchema*& out) const {
        return GibSchema(m_zeilenschema, Zeilenquelle(), out);
    }
    Status GetKStLayout(TKostLayoutSchema*& out) const {
        return GibSchema(m_stellenschema, Stellenquelle(), out);
    }
    Status GetSpaltenSchema(TKostSpaltenSchema*& out) const {
        return GibSchema(m_spaltenschema, Spaltenquelle(), out);
    }
    // The only row or cost centre of a report that has one.
    virtual Status GetZeile(TKostZeile*& out) const { return Gib(m_zeile, out); }
    virtual Status GetKostenstelle(TKostStelle*& out) const { return Gib(m_stelle, out); }
    std::uint32_t GetNrAW() const { return m_auswertung ? m_auswertung->GetNummer() : 0; }

    // --- settings of its kind, which the unit remembers

    // Chooses a definition where there is none yet. What is not stored stays as it is.
    virtual Status ReadXMLData();
    // Nothing is stored while a task of the host configures the report.
    virtual Status WriteXMLData();
    // As a document asks for it, see TKostAuswertungen::GetAndConfigFromXML.
    virtual Status FillReportByXML(const QZXMLItem* wunsch);

    // --- exports and the way to what stands behind a cell

    // A text file that spreadsheets open: titles, headings, and a line for each that is shown.
    virtual Status WriteFile(const Path& datei);
    // Which form the numbers of exports have: that of their language.
    NumberForm GetExportform() const;
    // A value as exports write it, without the sign of a percentage.
    PtString GetExportwert(const Zeile& zeile, std::int32_t col, NumberForm form);
    // Makes the file that an export to Excel is to fill, named after the report, in the folder `datei` or in
    // the client's own for exports. 1 when there is one that may not be replaced, -1 without folder, -2 when
    // it can't be made; `datei` is empty then. Where the installation works with its template that is copied.
    Status GetExcelExportFile(PtString& datei, std::int32_t mitAuswahl, std::int32_t ersetzen,
                              bool imMandantenordner);
    // With an addition to the name.
    Status GetExcelExportFile(PtString& datei, const PtString& zusatz, std::int32_t mitAuswahl,
                              std::int32_t ersetzen, bool imMandantenordner);
    // Hands the report to Excel, which fills the file. Groups have columns of their own unless it is to be
    // `schlicht`. -2 when it failed; a file that was made for it is gone then, and one that this replaced is
    // there again.
    Status DoExcelExport(std::int32_t schlicht, const PtString& datei);
    // The vouchers behind a cell, the largest first. `konto` -1 lists those of all accounts; the balance is
    // then the cell's actual value, in home currency as they are. Answers how many there are, -1 for a cell
    // that has none, and a negative code, too, where they don't add up to it.
    virtual std::int32_t GetBelege(const Zeile& zeile, std::int32_t wertspalte, TKostBelegContainer& belege,
                                   double konto = -1);
    // The lines that were read so far, or all, as values of a chart.
    virtual void RefreshGraphicList(TGraphList& liste, GraphTypeInfo art);
    // 1 for a column that charts show, with its name there.
    virtual std::int32_t GetGraphicCol(std::int32_t col, PtString& name) const;
    // The kind of report has a chart in the browser.
    bool IsNetChart() const { return MerkmaleOf(m_nTyp).browser; }
    // Pictures of its chart have room for a whole year.
    virtual bool HatBreitesBild() const { return MerkmaleOf(m_nTyp).breitesBild; }
    // 1 for settings that were made now.
    virtual Status GetChartData(TChartData*& out);
    virtual Status SaveChartData();

    // --- comments on cells

    struct Zellkommentar {
        std::uint32_t kst = 0;
        KommentarKoAPeriode stelle;

        bool operator==(const Zellkommentar&) const = default;
    };
    // Those behind the marks of all cells, by cost centre, row and month.
    std::vector<Zellkommentar> GetReportCommentList();
    // After a comment was written or deleted: marks the cells of the cost centre anew.
    void KommentareGeaendert(std::uint32_t kst);

protected:
    // --- where its content comes from. The core copies and expands what is lent here

    // The definition's, unless the report has its own. Null for none.
    virtual const TKostLayoutSchema* Zeilenquelle() const;
    virtual const TKostLayoutSchema* Stellenquelle() const;
    virtual const TKostSpaltenSchema* Spaltenquelle() const;
    // A report that is about one cost centre has only that. Else `Stellenquelle` says what it shows of it.
    virtual bool NurEineStelle() const { return static_cast<bool>(m_stelle); }
    // What they came to.
    const std::vector<TKostLayoutSchema::sListInfo>& Reihen() const { return m_reihenliste; }
    const std::vector<TKostLayoutSchema::sListInfo>& Stellen() const { return m_stellenliste; }
    // Without the members of folded areas in documents, where nothing can be unfolded.
    std::vector<TKostLayoutSchema::sListInfo> GezeigteStellen() const;
    // Areas stand with their members.
    bool IsGegliedert() const {
        return m_stellenschema && m_stellenschema->ContainsItems(TKostLayoutSchema::Detailed);
    }

    // --- what it consists of

    // What has to be there before it reads its sources.
    virtual Status BereiteVor() { return Status::Done; }
    // The columns are those of the column scheme. Texts that depend on all of this are set here, too.
    virtual Status BaueSpalten() { return Status::Done; }
    // How many steps the lines are built in, and the next of them.
    virtual std::int32_t BeginneZeilen() = 0;
    virtual void BaueWeiter(std::int32_t schritt) = 0;
    // The cells of a line, which asks for each of them unless the report has another way.
    virtual void RechneZellen(Zeile& zeile);
    // The lines depend on their values, so that there is no structure without them.
    virtual bool StrukturBrauchtWerte() const { return false; }

    // A line as a numbered point of a chart: a value for each of the columns that charts show.
    virtual void ZeigeGrafik(TGraphList& liste, std::int32_t punkt, const PtString& name, const Zeile& zeile,
                             const std::vector<const Wertspalte*>& spalten);
    // How a chart draws its series; none leaves it to the chart.
    virtual std::vector<ChartSerie> Serien() const { return {}; }

    // The title of a file, which holds all pages.
    virtual PtString GetDateititel();
    // The group on the page that is read now, as "10 Fertigung"; empty where there is only one.
    virtual void SetSeitentitel(const PtString& gruppe, const PtString& verantwortlicher);

    virtual void ReadEinstellungen(const QZXMLTree&) {}
    virtual void SchreibeEinstellungen(QZXMLItem&) const {}
    Status SpeichereEinstellungen();
    // The definition that was used last, or the one that the host's running task names.
    void ReadAuswertung(const QZXMLTree& einstellungen);
    // The cost centre that was used last, else the one that the report has; null where the user may not see
    // it.
    Ref<TKostStelle> ReadStelle(const QZXMLTree& einstellungen) const;
    // The row scheme that was used last or that the host's running task names, else the first.
    Ref<TKostLayoutSchema> ReadZeilenschema(const QZXMLTree& einstellungen) const;
    // For reports without definition: what a document asks for. Null rows where it names none.
    Status ReadWunsch(const QZXMLItem* wunsch, Ref<TKostLayoutSchema>& zeilen);
    // The host may open the vouchers behind its cells.
    virtual bool HatBelege() const { return true; }
    // The column scheme says whether numbers are shown; else who uses the report does.
    virtual bool NummernNachSchema() const { return !m_zeile && !m_stelle; }
    // Headings are cut to the width of their column.
    virtual bool KuerztUeberschriften() const { return false; }

    // --- what reports are made with

    bool DarfSehen(const TKostStelle& stelle) const;
    // Cost centres that the user may see; null for none: one by number, the first of all, and the unit's
    // total, in place of which the first counts, too.
    Ref<TKostStelle> SichtbareStelle(std::uint32_t nummer) const;
    Ref<TKostStelle> ErsteStelle() const;
    Ref<TKostStelle> Gesamtstelle() const;
    // The same, but a unit that names no total has all cost centres together.
    Ref<TKostStelle> AlleStellen() const;
    // Those of an area that the user may see, among all that the report's sums count.
    std::vector<Ref<TKostStelle>> SichtbareMitglieder(std::uint32_t bereich);
    // Actions in the head of reports that are about one cost centre, see HasActionHead.
    static bool IsStellenaktion(std::int32_t aktion, std::int32_t art, bool gesperrt);
    // The number of a plan alternative that there is, with its name; else 0.
    std::int32_t GetAlternative(std::int32_t nummer, PtString& name) const;
    // The definition that reports of its kind begin with, where the unit has any.
    void NimmStandard();
    bool IsFeingesteuert() const { return !m_feinsteuerung.IsEmpty(); }

    using Spalte = TKostSpaltenCalc::Spalte;
    std::shared_ptr<const Spalte> Bereite(const TKostSpaltenSchema::sSpalte& spalte) const {
        return std::make_shared<const Spalte>(m_calc.Bereite(spalte, m_simulation));
    }
    Wertspalte MakeWertspalte(const TKostSpaltenSchema::sSpalte& spalte) const;
    // Digits before the decimal point, with room for a sign, and for thousands separators, too.
    static std::int32_t Vorkommastellen(const TKostSpaltenSchema::sSpalte& spalte);
    static std::int32_t Breite(const TKostSpaltenSchema::sSpalte& spalte);
    Zeile& AddZeile() { return *m_zeilen.emplace_back(MakeRef<Zeile>(*this)); }
    // Lines of a cost centre or row, without values yet. Rows are members of the range that the next key
    // figure heads; BeginneReihen begins anew.
    Zeile& AddStelle(const TKostLayoutSchema::sListInfo& info);
    void BeginneReihen() { m_offenerBereich = false; }
    Zeile& AddReihe(const TKostLayoutSchema::sListInfo& info);
    // A row over the lines of its cost centres. Those are addressed to their cost centre, and areas fold
    // their members where the scheme lets them.
    Zeile& AddReihenkopf(const TKostLayoutSchema::sListInfo& info);
    Zeile& AddStellenwerte(const TKostLayoutSchema::sListInfo& info);
    // What users wrote about a cost centre, where the unit prints it.
    void AddMemo(std::uint32_t kst);
    // Before a row, which must be the last line: a line for each account that has a part in its cells. They
    // add up to the row. Answers how many there are.
    std::size_t AddSalden(Zeile& reihe);
    // Behind a row that its scheme wants to end the page.
    void AddSeitenwechsel(const TKostLayoutSchema::sListInfo& info);
    // Gives up the lines from an index on.
    void EntferneAb(std::size_t index);
    void CalcLine(Zeile& zeile);
    // Asked once for each row of the report; neighbouring cells mostly have the same.
    const TKostSpaltenCalc::Reihe& ReiheOf(std::uint32_t nummer) {
        if (!m_letzteReihe || m_letzteReihe->nummer != nummer) m_letzteReihe = &FindReihe(nummer);
        return *m_letzteReihe;
    }
    Zeile::Zelle RechneZelle(const Zelladresse& wo) {
        if (!wo.spalte) return {};
        return Zeige(m_calc.CalcSpalte(*wo.spalte, ReiheOf(wo.zeile), wo.kst), *wo.spalte);
    }
    // Before it is rounded, for cells that are computed from others.
    Zellwert RechneGenau(const Zelladresse& wo);
    // How the report shows what was computed.
    Zeile::Zelle Zeige(const Zellwert& wert, const Spalte& spalte) const;
    std::optional<PtString> Vorgabe(const PtString& key) const;
    PtString Uebersetzt(const char* text) const;
    // "März" and "2024", the headings of a month.
    std::pair<PtString, PtString> Monatskopf(const PtDate& datum) const;
    // "Fertigung per 3.2024", as charts are called.
    PtString MitMonat(const PtString& was) const;

    TKostKreis& m_kreis;
    TKostSpaltenCalc m_calc;
    Ref<TKostAuswertung> m_auswertung;
    // Shown in place of those of the sources.
    Ref<TKostZeile> m_zeile;
    Ref<TKostStelle> m_stelle;
    std::int32_t m_simulation;
    std::int32_t m_sprache = -1;
    vxPrintMod m_druck = vxPrintMod::Screen;

    // Made by Init.
    Ref<TKostLayoutSchema> m_zeilenschema, m_stellenschema;
    Ref<TKostSpaltenSchema> m_spaltenschema;
    std::vector<Wertspalte> m_spalten;
    Zeilenliste m_zeilen;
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
    template<class S> static Status GibSchema(const Ref<S>& entfaltet, const S* quelle, S*& out) {
        return Gib(entfaltet || !quelle ? entfaltet : quelle->Kopie(), out);
    }
    const Zeile::Zelle& Grafikzelle(const Zeile& zeile, const Wertspalte& spalte) const;
    PtString Eigenname(const PtString& vorNummer) const;
    PtDate Berichtsdatum() const;
    PtString Dateiname(const PtString& name) const;
    PtString Vorlagenname(bool mitAuswahl);
    PtString Mappenname(const PtString& zusatz);
    Status BenenneMappe(PtString& datei, const PtString& name, bool ersetzen, bool imMandantenordner) const;
    Status Uebertrage(bool schlicht, const PtString& datei);
    Status EntfalteQuellen();
    void Leere();
    bool BaueBis(std::int32_t index);
    bool IsGelesen();
    void SetGruppentitel(std::int32_t index);
    Status Reiche(std::int32_t index, TFlexReportLine*& out);
    const TKostSpaltenCalc::Reihe& FindReihe(std::uint32_t nummer);
    void MarkiereKommentare(Zeile& zeile);
    // `rechne` gets the address of the cell with as many decimals as the line shows.
    template<class F> Zeile::Zelle RechneWieGezeigt(const Zeile& zeile, Zelladresse wo, F rechne);
    bool ZeigtBelegsumme(const TKostSpaltenSchema::sSpalte& spalte) const;
    // `frage` asks for the cell's actual value. -2 where vouchers don't add up to it.
    Status PruefeBelegsumme(const Zelladresse& wo, const TKostSpaltenCalc::Frage& frage) const;

    Key m_waehrung{1};
    PtString m_titel;
    PtString m_feinsteuerung;
    Ref<TKostSpaltenSchema> m_eigeneSpalten;
    bool m_mitNummern = true;
    bool m_mitCent = false;
    std::int32_t m_hostspalte;
    bool m_ohneLeere;
    bool m_mitKommentaren = false;
    std::vector<TKostLayoutSchema::sListInfo> m_reihenliste, m_stellenliste;
    bool m_offenerBereich = false; // rows that the next key figure sums up
    bool m_faltbar = false;        // areas stand behind members that they hide
    bool m_begonnen = false;       // by Init, which found all that it needs
    Status m_lesefehler;
    std::int32_t m_stelleImBericht = -1; // the line that GetNext and GetPrev hand out
    std::int32_t m_grafikAb = 0;
    std::unordered_map<std::uint32_t, TKostSpaltenCalc::Reihe> m_reihen;
    const TKostSpaltenCalc::Reihe* m_letzteReihe = nullptr;
    Berichtskommentare m_kommentare;
    std::optional<Kontensalden> m_salden; // read when a line needs them
    Ref<TChartData> m_chart;
    PtString m_exportdatei;                // made for the next export to Excel
    std::optional<PtBlob> m_ersetzteMappe; // what was there before
};

} // namespace zerna
