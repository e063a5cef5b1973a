/*
 * Knows for each kind of add-on component what to call, with which arguments and what to answer.
 * ExportartOf finds the kind by a word in the request; its beginne then returns an Export, which
 * Zusatzgruppe keeps and calls once for each request. Exports of lists fix their list at the
 * beginning and carry their own position from call to call. The others are plain functions without
 * state, which do the same work on each request.
 */
#include "zusatzexporte.h"

#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "zusatzlisten.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

// Keeps a reference to the request, so it must not outlive it.
Exportauftrag::Exportauftrag(const Dokumentfrage& frage, const PtString& propID)
    : m_frage(frage)
    , m_wunsch(frage.dokument.Eigenschaften(propID)) {
    // An item that is not in the file acts like one without settings: Wunsch() stays usable, and
    // the defaults of Wert and GetInt apply.
    if (!m_wunsch) m_wunsch = &m_leer;
}

TKostKreis* Exportauftrag::Kreis() const {
    return Project().GetKostKreis(m_wunsch->GetInt("kostkreisnr", 0));
}

// Empty without a client; Zusatzgruppe::Beginne then leaves out the call of "Init".
PtString Exportauftrag::Mandant() const {
    TMandant* const mandant = Project().GetMandant();
    return mandant ? PtString(mandant->GetMandantNr()) : PtString();
}

namespace {

// The answer names the file, where the component has written it.
Status Schreibe(Zusatzkomponente& komponente, const char* funktion, std::vector<PtString> argumente,
                const PtString& datei, StrmFmt& antwort) {
    // An empty answer still counts as success, as Rufe returns an optional; only a missing one is
    // a failure.
    if (!komponente.Rufe(funktion, std::move(argumente))) return Status::Failed;
    antwort = datei;
    return Status::Done;
}

// The component takes its arguments by position, so their order is part of the call.
Status Werttreiber(Zusatzkomponente& komponente, const Exportauftrag& auftrag, StrmFmt& antwort) {
    const PtString datei = auftrag.Datei("kbd");
    return Schreibe(komponente, "ExportBericht",
                    {auftrag.Mandant(), auftrag.Wert("keybusinessmode", "0"), auftrag.Wert("simulation", "0"),
                     auftrag.Wert("gesamtbar", "1"), auftrag.Wert("werte", "1"), datei, auftrag.Sprache()},
                    datei, antwort);
}

// Calls a function of the same name as Werttreiber, but in another component and with another
// order: here the file comes fourth. Settings that the item lacks go out as empty texts.
Status Rueckblick(Zusatzkomponente& komponente, const Exportauftrag& auftrag, StrmFmt& antwort) {
    const PtString datei = auftrag.Datei("review");
    return Schreibe(komponente, "ExportBericht",
                    {auftrag.Wert("kostkreisnr"), auftrag.Wert("koa"), auftrag.Wert("kstvon"), datei,
                     auftrag.Wert("mitplanwerten"), auftrag.Wert("mitnegprog"), auftrag.Wert("mitforecast"),
                     auftrag.Wert("isoliert"), auftrag.Sprache(), auftrag.Wert("werteanzeigen")},
                    datei, antwort);
}

// Pictures of the groups and their figures, which the data item "Kuvestra" names.
Status Scorecardbilder(Zusatzkomponente& komponente, const Exportauftrag& auftrag, StrmFmt&) {
    (void)komponente.Rufe("WriteGraphicFiles", {auftrag.Mandant(), auftrag.Wert("variante", "0"),
                                                auftrag.Wert("simulation", "0"), auftrag.Ordner()});
    // There is no single file to name, so the request ends without an answer, whatever became of
    // the call.
    return Status::Failed;
}

Export BeginnePortfolio(const Exportauftrag& beginn) {
    TKostKreis* const kreis = beginn.Kreis();
    std::vector<std::uint32_t> stellen;
    // Without a unit the list stays empty, and the first request already ends as Failed.
    if (kreis) stellen = Portfoliostellen(*kreis, beginn.Wunsch());
    const auto zahl = [&](const char* name, std::int32_t sonst) {
        return PtString(beginn.Wunsch().GetInt(name, sonst));
    };
    // Everything is captured by value, because the function is called in later requests, when
    // beginn is gone. It is mutable for the sake of naechste, the position in the list.
    return [stellen, naechste = std::size_t(0), kreisNr = zahl("kostkreisnr", 0),
            simulation = zahl("simulation", 0), auswahl = zahl("auswahl", 0), sonstige = zahl("sumsonst", 1),
            wertart = zahl("wertart", 0)](Zusatzkomponente& komponente, const Exportauftrag& auftrag,
                                          StrmFmt& antwort) mutable -> Status {
        if (naechste == stellen.size()) return Status::Failed;
        // Moves on before the export, so that a cost centre that fails is not tried again: the
        // next request takes the one behind it. Cost centre 4711 is written to "abc_4711", and the
        // answer is that path with ";1" behind it.
        const PtString stelle = stellen[naechste++];
        const PtString datei = auftrag.Datei("abc_" + stelle);
        return Schreibe(komponente, "ExportGrafik",
                        {datei, kreisNr, simulation, stelle, auswahl, sonstige, wertart, auftrag.Sprache()},
                        datei + ";1", antwort);
    };
}

Export BeginneTrends(const Exportauftrag& beginn) {
    TKostKreis* const kreis = beginn.Kreis();
    Trendreihen trends;
    if (kreis) trends = ReadTrendreihen(*kreis, beginn.Wunsch());
    return
        [trends, naechste = std::size_t(0), kreisNr = PtString(beginn.Wunsch().GetInt("kostkreisnr", 0))](
            Zusatzkomponente& komponente, const Exportauftrag& auftrag, StrmFmt& antwort) mutable -> Status {
            if (naechste == trends.zeilen.size()) return Status::Failed;
            const std::uint32_t zeile = trends.zeilen[naechste++];
            // Zero stands in the list as an entry of its own: it takes its turn and is answered
            // with ";1" without a file, and no component is called.
            if (zeile == 0) {
                antwort = ";1";
                return Status::Done;
            }
            const PtString datei = auftrag.Datei("kpi_" + PtString(zeile));
            return Schreibe(
                komponente, "ExportChartGrid",
                {auftrag.Mandant(), kreisNr, trends.schema, trends.stelle, zeile, datei, auftrag.Sprache()},
                datei + ";1", antwort);
        };
}

// Gives a plain function the form that the table wants, for exports that have nothing to prepare.
template<auto exportiere> Export Beginne(const Exportauftrag&) {
    return exportiere;
}

// Zusatzgruppe compares and keeps pointers to these lines, so they have to stay in place for the
// whole run. The first line whose word occurs in the request counts; a new word must not be part
// of a request for another kind.
constexpr Exportart exportarten[] = {
    {"KPITrends", "MetricCurves", "Classes.MetricCurvesData", false, Exportart::Keine, BeginneTrends},
    {"KeyBusinessDrivers", "ValueLevers", "Classes.ControlInit", false, Exportart::Alle,
     Beginne<Werttreiber>},
    {"ABCPortfolio", "FolioExport", "Classes.BerichtExport", true, Exportart::Keine, BeginnePortfolio},
    {"Review", "AuditPass", "Classes.AuditPassWorker", true, Exportart::Genannte, Beginne<Rueckblick>},
    {"Risikomanagement", "HazardDesk", "ExternalCall", false, Exportart::Keine, Beginne<ExportiereRisiken>},
    {"Kuvestra", "GoalBoard", "ExternalCall", false, Exportart::Alle, Beginne<Scorecardbilder>},
};

} // namespace

const Exportart* hostitems::ExportartOf(const PtString& anfrage) {
    const auto* const found =
        std::ranges::find_if(exportarten, [&](const Exportart& art) { return anfrage.Contains(art.wort); });
    return found == std::end(exportarten) ? nullptr : found;
}

} // namespace zerna
