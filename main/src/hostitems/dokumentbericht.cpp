/*
 * Builds reports for report files, either from the item's XML in the document or from the request
 * alone. Both ways settle unit, kind and date first, create the report, configure it from XML and
 * then build its structure. The order matters, because the default date comes from the unit and
 * the structure follows the configuration. A null Ref tells the caller that there is no report.
 */
#include "dokumentbericht.h"

#include "dokumentjahre.h"
#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reports/berichte.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textdate.h"

inline namespace zerna {

using namespace hostitems;

namespace {

constexpr std::int32_t deutsch = -1;

// None for a date that can't be read: figures of another month would look as if they were right.
std::optional<PtDate> Stichtag(TKostKreis& kreis, const QZXMLItem* wunsch) {
    PtDate datum(0);
    const PtString text = wunsch ? wunsch->Get("datum") : PtString();
    // A missing item and an empty entry both lead to the unit's own evaluation date; only text
    // that can't be read is an error.
    if (text.IsEmpty()) {
        (void)kreis.GetAuswertungsdatum(datum);
    } else if (!ConvertStringToDate(text, ".", datum).Ok()) {
        GetMessageQueue().Error() << "\"" << text << "\" ist kein gültiges Datum.";
        return std::nullopt;
    }
    return datum;
}

// The month in the file's head, by its number in the fiscal year.
PtDate Kopfmonat(TKostKreis& kreis, const Berichtsdokument& dokument) {
    PtDate datum(0);
    Ref<TKostWJ> wj;
    const std::int32_t periode = dokument.Kopf("periode").ToInt();
    // The date under "jahr" only selects the fiscal year. In a year that begins in July, periode 2
    // is August. If any part is missing or no fiscal year fits, the evaluation date replaces
    // whatever was read.
    if (periode > 0 && ConvertStringToDate(dokument.Kopf("jahr"), ".", datum).Ok() &&
        kreis.GetKostWJAt(datum, wj.Out()).Ok())
        return TPeriode(periode, wj->GetBeginn(), wj->GetEnde()).Datum();
    (void)kreis.GetAuswertungsdatum(datum);
    return datum;
}

// A name that stands for no report shows the cost-centre list.
std::int32_t Dokumentart(const Berichtsanfrage& anfrage) {
    const std::int32_t art = ControlReportConst(anfrage.bericht);
    return MerkmaleOf(art).alsListe && !anfrage.fuerHost ? std::int32_t{Kostenstellenliste} : art;
}

void Konfiguriere(TKostFlexReportDescr& bericht, const QZXMLItem* wunsch, std::int32_t sprache) {
    (void)bericht.SetPrintMod(vxPrintMod::ReportFile);
    (void)bericht.FillReportByXML(wunsch);
    // Set after the XML has been read, so that the caller's language holds.
    bericht.SetSprache(sprache);
}

// Lines are computed when the file asks for them.
void BaueAuf(TKostFlexReportDescr& bericht) {
    (void)bericht.InitStructure();
    bericht.SetShowNumbers(false);
}

} // namespace

TKostKreis* hostitems::Dokumentkreis(TKostProjectImp& project, const Berichtsanfrage& anfrage,
                                     const QZXMLItem* wunsch) {
    if (Dokumentart(anfrage) == Liquiditaetsvorschau)
        return project.GetKostKreis(project.IsLiquidVorschauKost2());
    // Only 0 and 1 are accepted from the item. A missing entry becomes -1 and, like a 5, leaves
    // the choice to the request.
    const std::int32_t eigener = wunsch ? wunsch->GetInt("kostkreisnr", -1) : -1;
    return project.GetKostKreis(eigener == 0 || eigener == 1 ? eigener : anfrage.KreisNr());
}

Ref<TKostFlexReportDescr> hostitems::MakeDokumentbericht(TKostProjectImp& project,
                                                         const Berichtsdokument& dokument,
                                                         const Berichtsanfrage& anfrage,
                                                         std::int32_t sprache) {
    const QZXMLItem* const wunsch = dokument.Eigenschaften(anfrage.propID);
    TKostKreis* const kreis = Dokumentkreis(project, anfrage, wunsch);
    if (!kreis) return {};
    const std::optional<PtDate> stichtag = Stichtag(*kreis, wunsch);
    if (!stichtag) return {};
    const std::int32_t art = Dokumentart(anfrage);
    if (art == Zielerreichung && project.IsCompact()) return {}; // there is nothing to compare
    const std::int32_t alternative = wunsch ? wunsch->GetInt("simulation", 0) : 0;
    const bool ganzeJahre = MerkmaleOf(art).ganzeJahre;
    const Dokumentjahre jahre(*kreis, *stichtag, wunsch);
    // Reports over whole years start at the first of the chosen years, so without any year there
    // is no date to create them with.
    if (ganzeJahre && jahre.IsEmpty()) return {};

    Ref<TKostFlexReportDescr> bericht;
    const PtDate datum = ganzeJahre ? jahre.Beginn() : *stichtag;
    if (!CreateBericht(*kreis, art, nullptr, datum, alternative, bericht.Out()).Ok()) return {};
    Konfiguriere(*bericht, wunsch, sprache);
    // Comes after Konfiguriere, so that the year columns hold, and before BaueAuf, which builds
    // the structure on them.
    if (ganzeJahre) bericht->SetSpaltenSchema(jahre.Spalten(art, alternative, sprache).Get());
    BaueAuf(*bericht);
    return bericht;
}

Ref<TKostFlexReportDescr> hostitems::MakeDirektbericht(TKostProjectImp& project,
                                                       const Berichtsdokument& dokument,
                                                       const Berichtsanfrage& anfrage) {
    TKostKreis* const kreis = Dokumentkreis(project, anfrage, nullptr);
    if (!kreis) return {};
    const std::int32_t gefragt = ControlReportConst(anfrage.bericht);
    // A report that can't be made directly from a request is replaced by the cost-centre list.
    const std::int32_t art = MerkmaleOf(gefragt).direkt ? gefragt : std::int32_t{Kostenstellenliste};
    Ref<TKostFlexReportDescr> bericht;
    if (!CreateBericht(*kreis, art, nullptr, Kopfmonat(*kreis, dokument), 0, bericht.Out()).Ok()) return {};
    // The request's selection is put into the same XML form that an item would have, so that
    // Konfiguriere serves both ways.
    QZXMLItem wunsch;
    (void)BuildAuswahlXML(art, anfrage.auswahl, wunsch);
    Konfiguriere(*bericht, &wunsch, deutsch);
    BaueAuf(*bericht);
    return bericht;
}

} // namespace zerna
