// The data item of a report file. The file asks it to make a report, and then for its columns, headings and
// cells; the report stays until the file asks for another one. The project hands out a new item for each
// file, and `Ask` puts the questions:
//
//     Ref<QZDDEItem> item;
//     project->GetInterface({18, 0, 41}, item.OutObject());
//     item->SetBericht(&file);
//     StrmFmt answer;
//     item->Ask("ControlViewInit", "Kost 1-Kostenstellenliste-PropID=17", answer);
//     item->Ask("ControlViewRowCol", "0-0", answer);
//
//     ControlViewInit          "Kost 1-Kostenstellenliste-PropID=17" makes the report as the file's item 17
//                              describes it; without such an item with the report's own settings
//     ControlViewColCount      the same request; keeps the report while the item says the same
//     ControlViewDirectInit    "Kost 1-Kostenstellenliste-kst=100-199;koa=4000" makes a report without item;
//                              its answer "3" makes "Kost 1-Kostenstellenliste-PropID=3" the request for it
//     ControlViewFixeSpalten, ControlViewRowCount, ControlViewTitleCount, ControlViewUeberschrift1
//     ControlViewColTitle (also ..Title2 to 4), ControlViewColBreite, ControlViewColAlign     "column"
//     ControlViewRowCol, ControlViewRowColFormat, ControlViewColFormat                  "line-column"
//     ControlGrafRowCount, ControlGrafRowCol   the same; the liquidity preview has a line for each series
//     ControlViewSchwelle, ControlViewSchwelleMax     the percentages from which on it warns
//     ControlViewIstPlan       what a deviation analysis shows besides actual values
//
// Lines and columns count from 0. Asking for column 0 of a line computes the line, so ask for it first.
//
//     ControlGrafik            the request of ControlViewColCount; the host draws the report's chart, and the
//                              answer is the picture "grafik_17.bmp" beside the report file
//     Auswertung               "Bezeichnung-PropID=17", the name of an item's report
//     Alternativplan           the same request, the plan alternative that it shows
//     Plankommentar            the comment report of the current year, see hostitems::Plankommentar
//
//     ROI                      the return on investment, see hostitems::ROIGruppe
//     BreakEven                see hostitems::BreakEvenGruppe
//     Saisonkurve              see hostitems::Saisonkurvengruppe
//     BSCInit, Kuvestra        the scorecard of an item, see hostitems::Kuvestragruppe
//     ControlDataInit, ControlDataImport     files of add-on components, see hostitems::Zusatzgruppe
//
//     DtPrognose               the month of the forecast date
//     ClearCache               figures are read anew
#pragma once

#include "fwcore/ddeitem.h"
#include "project/export.h"
#include "utilbox/path.h"

#include <map>
#include <memory>
#include <optional>

inline namespace zerna {

class TKostFlexReportDescr;
class TKostProjectImp;
namespace hostitems {
class Analysegruppen;
struct Berichtsanfrage;
struct Dokumentfrage;
} // namespace hostitems

class ZERNA_API KDDEItem : public QZDDEItem {
public:
    explicit KDDEItem(TKostProjectImp& project);
    ~KDDEItem() override;

    // As ControlViewInit does it, but also of a kind in whose place files get the cost-centre list.
    void MakeBericht(const PtString& anfrage);
    // The report that was made last, for exports of the same; null without.
    TKostFlexReportDescr* GetBericht() const { return m_bericht.Get(); }

private:
    using Antwort = std::function<StrmFmt(const PtString& anfrage)>;

    // Questions about the report answer Failed whatever they answer; report files look at the text only.
    void AddFrage(const char* name, Antwort antwort);

    // All that a request names, and what the file says about its item now.
    PtString AnlassOf(const hostitems::Berichtsanfrage& anfrage) const;
    void CreateReport(const hostitems::Berichtsanfrage& anfrage);
    // Keeps the one that was made last where the same is asked for again. Null for a report that there is
    // not.
    TKostFlexReportDescr* BerichtFor(const hostitems::Berichtsanfrage& anfrage);
    StrmFmt CreateDirekt(const PtString& anfrage);
    StrmFmt Spaltenzahl(const PtString& anfrage);
    StrmFmt Grafik(const PtString& anfrage);
    StrmFmt Prognosemonat();
    // Read once: what the file says when it is first needed counts for all of its reports.
    std::int32_t Sprache();

    hostitems::Dokumentfrage FrageOf(const PtString& name, const PtString& text);

    Ref<TKostProjectImp> m_project;
    std::unique_ptr<hostitems::Analysegruppen> m_analysen;
    Ref<TKostFlexReportDescr> m_bericht;
    PtString m_anlass;                             // of that report
    std::map<PtString, PtString> m_direktanfragen; // by the id that they got
    std::optional<std::int32_t> m_sprache;
};

} // namespace zerna
