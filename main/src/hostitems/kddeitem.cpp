/*
 * Answers a host's named questions about report documents with text. The constructor registers one
 * handler for each name, and the questions about the grid read the one report in m_bericht, which
 * an init question has to build first. Spaltenzahl and Grafik go through BerichtFor, which builds
 * the report anew if the request doesn't match m_anlass; the other grid questions take whichever
 * report was built last. Analysis questions go on to the groups in m_analysen.
 */
#include "hostitems/kddeitem.h"

#include "analysegruppe.h"
#include "berichtsraster.h"
#include "berichtstexte.h"
#include "dokumentbericht.h"
#include "fwcore/gui.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/numbers.h"

inline namespace zerna {

using namespace hostitems;

namespace {

using Rasterfrage = StrmFmt (Berichtsraster::*)(const PtString&) const;

// The constructor registers each row, so a new grid question needs just a line here. Two names may
// share a method, and the template arguments count from 0: "ControlViewColTitle4" asks for
// Kopfzeile<3>.
constexpr std::pair<const char*, Rasterfrage> rasterfragen[] = {
    {"ControlViewFixeSpalten", &Berichtsraster::FixeSpalten},
    {"ControlViewColBreite", &Berichtsraster::Breite},
    {"ControlViewColTitle", &Berichtsraster::Kopfzeile<0>},
    {"ControlViewColTitle2", &Berichtsraster::Kopfzeile<1>},
    {"ControlViewColTitle3", &Berichtsraster::Kopfzeile<2>},
    {"ControlViewColTitle4", &Berichtsraster::Kopfzeile<3>},
    {"ControlViewColAlign", &Berichtsraster::Ausrichtung},
    {"ControlViewTitleCount", &Berichtsraster::Kopfzeilenzahl},
    {"ControlViewUeberschrift1", &Berichtsraster::Ueberschrift},
    {"ControlViewRowCol", &Berichtsraster::Zelltext},
    {"ControlGrafRowCol", &Berichtsraster::Grafiktext},
    {"ControlViewRowColFormat", &Berichtsraster::Zellmarke},
    {"ControlViewColFormat", &Berichtsraster::Zeilenformat},
    {"CoAnalyseSchwelle", &Berichtsraster::Schwelle<0>},
    {"ControlViewSchwelle", &Berichtsraster::Schwelle<0>},
    {"CoAnalyseSchwelleMax", &Berichtsraster::Schwelle<1>},
    {"ControlViewSchwelleMax", &Berichtsraster::Schwelle<1>},
    {"ControlViewIstPlan", &Berichtsraster::Vergleich},
};

// Beside the report file. The id comes from outside, and only a number can't lead to another place.
Path Bilddatei(const Berichtsdokument& bericht, const PtString& propID) {
    // Id "7" gives "grafik_7.bmp". An id that is no number, or a document without a folder, gives
    // an empty path, on which Grafik stops before it draws.
    const std::optional<std::uint32_t> nummer = ParseNumber32(propID);
    return nummer && !bericht.Ordner().IsEmpty() ? bericht.Ordner() / ("grafik_" + PtString(*nummer) + ".bmp")
                                                 : Path();
}

// A chart needs the lines that nobody has asked for yet, too.
Status RechneAlle(TKostFlexReportDescr& bericht) {
    if (const Status built = bericht.BaueAlle(); !built.Ok()) return built;
    Ref<TKostFlexReportLine> zeile;
    // Lines are fetched only to have them calculated. Their single results are dropped, as
    // GetLesefehler is asked once for the whole run.
    for (std::int32_t i = 0; i < bericht.GetRowCount(); ++i) (void)bericht.GetLineAt(zeile.Out(), i, true);
    return bericht.GetLesefehler();
}

} // namespace

// The handlers capture this, so the item has to stay at its address for as long as they can be
// called.
KDDEItem::KDDEItem(TKostProjectImp& project)
    : m_project(Ref<TKostProjectImp>::Hold(&project))
    , m_analysen(std::make_unique<Analysegruppen>()) {
    for (const char* const name : {"ControlViewInit", "CoAnalyseInit"}) {
        // The result of an init is the report in m_bericht; the unset text leaves the answer as it
        // was.
        AddFrage(name, [this](const PtString& anfrage) {
            CreateReport(Berichtsanfrage::Read(anfrage));
            return StrmFmt();
        });
    }
    AddFrage("ControlViewDirectInit", [this](const PtString& anfrage) { return CreateDirekt(anfrage); });
    AddFrage("ControlViewColCount", [this](const PtString& anfrage) { return Spaltenzahl(anfrage); });
    AddFrage("ControlViewRowCount",
             [this](const PtString&) { return PtString(m_bericht ? m_bericht->GetRowCount() : 0); });
    AddFrage("ControlGrafRowCount", [this](const PtString&) {
        return PtString(m_bericht ? Berichtsraster(*m_bericht, false).Grafikzeilen() : 0);
    });
    for (const auto& [name, frage] : rasterfragen) {
        // The method pointer is copied into the handler, which lives longer than the loop.
        AddFrage(name, [this, frage = frage](const PtString& anfrage) {
            if (!m_bericht) return StrmFmt();
            bool englischeZahlen = false;
            // The project's number format is looked up for language 0 only; other languages keep
            // false.
            if (m_bericht->GetSprache() == 0) m_project->GetSprachProps(0, englischeZahlen);
            return (Berichtsraster(*m_bericht, englischeZahlen).*frage)(anfrage);
        });
    }

    // These texts need no report: they read the document and the project directly, so they can be
    // asked before any init.
    const auto addText = [this](const char* name, auto text) {
        AddFrage(name, [this, text](const PtString& anfrage) {
            return text(*m_project, Berichtsdokument(GetTree()), anfrage, Sprache());
        });
    };
    addText("Auswertung", Berichtsname);
    addText("Alternativplan", Alternativenname);
    // Registered with Add, because the status of the function has to reach the caller; AddFrage
    // would replace it with Failed.
    Add("Plankommentar", [this](const PtString&, const PtString& request, StrmFmt& answer) {
        return Plankommentar(*m_project, request, answer);
    });
    AddFrage("ControlGrafik", [this](const PtString& anfrage) { return Grafik(anfrage); });
    Add("DtPrognose", [this](const PtString&, const PtString&, StrmFmt& answer) {
        answer = Prognosemonat();
        return Status::Done;
    });
    Add("ClearCache", [this](const PtString&, const PtString&, StrmFmt& answer) {
        // A unit that the project lacks is skipped, and the answer is "ok" all the same.
        for (const std::int32_t nr : {0, 1})
            if (TKostKreis* const kreis = m_project->GetKostKreis(nr)) (void)kreis->ClearCacheMap();
        answer = "ok";
        return Status::Done;
    });
    AddFrage("Kontokorrent", [](const PtString&) { return StrmFmt(); }); // known, without answer
    // The handler finds its group by the name it is called with, so one lambda serves all groups.
    // Find is used without a check, which holds as long as it knows every name that Namen lists.
    for (const PtString& analyse : m_analysen->Namen())
        Add(analyse, [this](const PtString& name, const PtString& request, StrmFmt& answer) {
            return m_analysen->Find(name)->Antworte(FrageOf(name, request), answer);
        });
}

KDDEItem::~KDDEItem() {
    if (TGUI* const gui = TGUI::Current()) gui->CleanUp();
}

// Wraps a function that only yields text. The status is Failed even with a text, so the answer
// itself shows whether there was one; an unset text leaves it untouched.
void KDDEItem::AddFrage(const char* name, Antwort antwort) {
    Add(name, [antwort = std::move(antwort)](const PtString&, const PtString& request, StrmFmt& answer) {
        if (const StrmFmt text = antwort(request); text.IsSet()) answer = text;
        return Status::Failed;
    });
}

// Read from the document at the first need and then kept for the life of the item, so a later
// change of the document's language has no effect here.
std::int32_t KDDEItem::Sprache() {
    if (!m_sprache) m_sprache = Berichtsdokument(GetTree()).GetSprache();
    return *m_sprache;
}

Dokumentfrage KDDEItem::FrageOf(const PtString& name, const PtString& text) {
    return {*m_project, Berichtsdokument(GetTree()), name, text, Sprache()};
}

// Like an init question, but marked for the host. The mark is no part of AnlassOf, so a later
// BerichtFor with the same request goes on with this report.
void KDDEItem::MakeBericht(const PtString& text) {
    Berichtsanfrage anfrage = Berichtsanfrage::Read(text);
    anfrage.fuerHost = true;
    CreateReport(anfrage);
}

// Builds the key by which BerichtFor knows whether the report still fits. Unit 1, report 5 and id
// 7 give "1-5-7-" with the item's settings as XML behind it, so that edited settings lead to a new
// report. A direct request is known by its id alone, since its text is stored once and not
// changed.
PtString KDDEItem::AnlassOf(const Berichtsanfrage& anfrage) const {
    if (m_direktanfragen.contains(anfrage.propID)) return anfrage.propID;
    PtString einstellungen;
    // The temporary tree gets a clone, so that the document's own item stays where it is.
    if (const QZXMLItem* const item = Berichtsdokument(GetTree()).Eigenschaften(anfrage.propID))
        (void)QZXMLTree(item->Clone()).WriteText(einstellungen);
    return anfrage.kreis + "-" + anfrage.bericht + "-" + anfrage.propID + "-" + einstellungen;
}

// Builds the report whether or not the present one fits. The key is set before the attempt, so
// after a failure BerichtFor returns null for the same request without trying again; an init
// question does try again.
void KDDEItem::CreateReport(const Berichtsanfrage& anfrage) {
    const Berichtsdokument dokument(GetTree());
    const auto direkt = m_direktanfragen.find(anfrage.propID);
    m_anlass = AnlassOf(anfrage);
    m_bericht.Clear(); // before the next one needs memory
    m_bericht = direkt == m_direktanfragen.end()
                    ? MakeDokumentbericht(*m_project, dokument, anfrage, Sprache())
                    : MakeDirektbericht(*m_project, dokument, Berichtsanfrage::ReadDirekt(direkt->second));
}

// The pointer is lent and holds until the next CreateReport, which clears m_bericht. It can be
// null, so callers check it.
TKostFlexReportDescr* KDDEItem::BerichtFor(const Berichtsanfrage& anfrage) {
    if (AnlassOf(anfrage) != m_anlass) CreateReport(anfrage);
    return m_bericht.Get();
}

// Stores a report request under a new id, which the host then uses like one from the document. The
// search starts behind the number of stored requests: with two of them it tries 3, and 4 if the
// document already has an item 3.
StrmFmt KDDEItem::CreateDirekt(const PtString& text) {
    const Berichtsdokument dokument(GetTree());
    std::size_t nummer = m_direktanfragen.size();
    Berichtsanfrage anfrage;
    do anfrage.propID = ++nummer;
    while (dokument.Eigenschaften(anfrage.propID) || m_direktanfragen.contains(anfrage.propID));
    // Has to be stored before CreateReport, which looks the id up here to tell a direct request
    // from one of the document.
    m_direktanfragen[anfrage.propID] = text;
    CreateReport(anfrage);
    return anfrage.propID;
}

StrmFmt KDDEItem::Spaltenzahl(const PtString& text) {
    TKostFlexReportDescr* const bericht = BerichtFor(Berichtsanfrage::Read(text));
    return PtString(bericht ? Berichtsraster(*bericht, false).Spaltenzahl() : 0);
}

StrmFmt KDDEItem::Grafik(const PtString& text) {
    const Berichtsanfrage anfrage = Berichtsanfrage::Read(text);
    constexpr std::int32_t schmal = 720, breit = 900, hoehe = 480;
    TGUI* const gui = TGUI::Current();
    const Path datei = Bilddatei(Berichtsdokument(GetTree()), anfrage.propID);
    if (!gui || datei.IsEmpty()) return {};
    // Analysis groups come first, and a request that belongs to one never touches m_bericht. Two
    // blanks mean that the group found nothing to draw, an unset answer that drawing failed.
    if (Analysegruppe* const analyse = m_analysen->FindBild(anfrage.bericht)) {
        const Status drawn = analyse->Zeichne(*gui, FrageOf("ControlGrafik", text), datei);
        if (drawn == Status::NotFound) return "  ";
        return drawn.Ok() ? StrmFmt(datei.Text()) : StrmFmt();
    }
    TKostFlexReportDescr* const bericht = BerichtFor(anfrage);
    // All lines have to be calculated before the chart is drawn; a read error in one of them gives
    // no picture rather than an incomplete one.
    if (!bericht || !RechneAlle(*bericht).Ok()) return {};
    const std::int32_t breite = bericht->HatBreitesBild() ? breit : schmal;
    const Status drawn = gui->SaveReportGrafik(m_project->GetMandant(), *bericht, datei, breite, hoehe);
    return drawn.Ok() ? StrmFmt(datei.Text()) : StrmFmt();
}

StrmFmt KDDEItem::Prognosemonat() {
    PtDate datum(0);
    (void)m_project->GetPrognoseDatum(datum);
    return StrmFmt(datum, Sprache() == 0 ? 42 : 11);
}

} // namespace zerna
