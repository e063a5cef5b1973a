#include "import/buchungimport.h"

#include "cfgsvc/settings.h"
#include "costcentres/kostcategories.h"
#include "fwcore/qzmanager.h"
#include "importdatei.h"
#include "istwerte.h"
#include "kontierung.h"
#include "planwerte.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "stammdaten.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <optional>

namespace {

// The project of a client, and the number of the current one for 0.
Status FindeProjekt(std::uint32_t& mandant, Ref<TKostProjectImp>& project) {
    QZManager* const manager = GetCurrentQZManager();
    if (!manager) {
        GetMessageQueue().Error() << "QZ-Manager nicht gefunden!";
        return Status::Failed;
    }
    Ref<TMandant> found;
    const Status asked =
        mandant ? manager->GetMandant(mandant, found.Out()) : manager->GetCurrentMandant(found.Out());
    if (!asked.Ok()) return asked;
    mandant = found->GetMandantNr();
    if (found->GetProject(Kostenrechnung, project.Out()).Ok()) return Status::Done;
    GetMessageQueue().Error() << "Kostprojekt nicht gefunden!";
    return Status::Failed;
}

Ref<TKostWJ> FindeJahr(TKostKreis& kreis, const PtDate& datum, TKostWJ* wj) {
    Ref<TKostWJ> jahr = Ref<TKostWJ>::Hold(datum.IsEmpty() ? wj : nullptr);
    if (!datum.IsEmpty())
        (void)kreis.GetKostWJAt(datum, jahr.Out());
    else if (!jahr)
        (void)kreis.GetKostWJAktuell(jahr.Out());
    if (!jahr) GetMessageQueue().Error() << "Kein Wirtschaftsjahr gefunden.";
    return jahr;
}

// The settings name one column for all months.
void Verzwoelffache(Buchungsformat& format) {
    if (!format.zwoelfBetraege) return;
    const bool mitKommentar = format.zwoelfKommentare;
    auto place = std::ranges::find_if(format.spalten, [&](Importfeld feld) {
        return feld == Importfeld::Kommentar || (feld == Importfeld::Betrag && !mitKommentar);
    });
    if (place == format.spalten.end()) return;
    std::vector<Importfeld> weitere(mitKommentar ? 24 : 11, Importfeld::Betrag);
    for (std::size_t i = 1; mitKommentar && i < weitere.size(); i += 2) weitere[i] = Importfeld::Kommentar;
    format.spalten.insert(place + 1, weitere.begin(), weitere.end());
}

// Nothing is kept of what was computed from the values while many of them change.
class Stapelmodus {
public:
    explicit Stapelmodus(TKostWJ& wj)
        : m_wj(wj) {
        (void)m_wj.SetBatchMode(true);
    }
    ~Stapelmodus() { (void)m_wj.SetBatchMode(false); }
    Stapelmodus(const Stapelmodus&) = delete;
    Stapelmodus& operator=(const Stapelmodus&) = delete;

private:
    TKostWJ& m_wj;
};

// What a run is about, and how many records had which end.
struct Auftrag {
    const Buchungsformat& format;
    TKostKreis& kreis;
    TKostWJ& wj;
    std::optional<Alternativplan> plan; // for a file of plan values
    std::int32_t alternative = 0;
    PtString bezeichnung;
    bool systembuchungen = false;
    Importsatz vorgabe; // for what the file doesn't say

    std::int32_t importierte = 0;
    std::int32_t fehlerhafte = 0;
};

// The steps that a record takes.
class Schritte {
public:
    Schritte(const Auftrag& auftrag, Importlauf& lauf)
        : m_mitWerten(auftrag.format.Enthaelt(Importfeld::Betrag) ||
                      auftrag.format.Enthaelt(Importfeld::Menge))
        , m_stammdaten(lauf)
        , m_kontierung(lauf) {
        if (auftrag.plan)
            m_plan.emplace(lauf, auftrag.alternative, *auftrag.plan);
        else
            m_ist.emplace(lauf, auftrag.bezeichnung, auftrag.systembuchungen);
    }

    void Uebernimm(Importsatz& satz) {
        m_stammdaten.Uebernimm(satz);
        if (!m_mitWerten || satz.verworfen) return;
        m_kontierung.Uebernimm(satz);
        if (satz.verworfen) return;
        m_plan ? m_plan->Uebernimm(satz) : m_ist->Uebernimm(satz);
    }

private:
    bool m_mitWerten;
    Stammdatenimport m_stammdaten;
    Kontierung m_kontierung;
    std::optional<Istwertimport> m_ist;
    std::optional<Planwertimport> m_plan;
};

void Importiere(const Importdatei& datei, Schritte& schritte, Auftrag& auftrag) {
    Importsatz satz = auftrag.vorgabe;
    satz.zeile = datei.Zeile();
    if (datei.IsVollstaendig())
        LiesSatz(datei.Spalten(), auftrag.format, satz);
    else
        satz.Verwirf("Der Datensatz hat " + PtString(datei.Spalten().size()) + " statt " +
                     PtString(auftrag.format.spalten.size()) + " Spalten.");
    const bool andererKreis = satz.kreis && satz.kreis != auftrag.kreis.GetKostKreisNr() + 1;
    if (satz.ausgeschlossen || andererKreis || satz.mandant != auftrag.vorgabe.mandant) return;

    const bool gelesen = !satz.verworfen;
    if (gelesen) schritte.Uebernimm(satz);
    if (satz.fehlerhaft)
        MeldeSatz(satz, auftrag.format, gelesen ? "nicht korrekt importiert." : "nicht importiert.");
    auftrag.importierte += satz.importiert;
    auftrag.fehlerhafte += satz.fehlerhaft;
}

Status Importiere(Importdatei& datei, Auftrag& auftrag) {
    const Stapelmodus modus(auftrag.wj);
    Importlauf lauf(auftrag.kreis, auftrag.wj, auftrag.format);
    Schritte schritte(auftrag, lauf);
    TProgress progress("Import läuft", datei.Geschaetzt(), 0);
    while (lauf.Failure().Ok() && datei.Next()) {
        if (!progress.Step()) return Status::Stopped;
        Importiere(datei, schritte, auftrag);
    }
    if (!datei.IsAbgeschnitten()) return lauf.Commit();
    GetMessageQueue().Error() << "In der Importdatei wird vor Zeile " << datei.Zeile()
                              << " ein Anführungszeichen nicht geschlossen.";
    return Importdatei::NichtLesbar;
}

} // namespace

Status TKostBuchungImport::Initialize(std::uint32_t mandant) {
    m_mandant = mandant;
    Ref<TKostProjectImp> project;
    return FindeProjekt(m_mandant, project);
}

Status TKostBuchungImport::ImportBuchungen(const Path& datei, const PtString& bezeichnung,
                                           const PtDate& datum, const Path& einstellungen,
                                           const PtString& abschnitt, std::int32_t kreisNr,
                                           std::int32_t alternative, std::int32_t& zeilen,
                                           std::int32_t& saetze, TKostWJ* wj) {
    m_fehlerhafte = 0;
    const LogGroup zusammen;
    if (!TFileSystemTool::ExistFile(einstellungen)) return OhneEinstellungen;
    Buchungsformat format;
    (void)ReadFormatDescription(einstellungen, abschnitt, format, false);
    if (!format.sonderformat.IsEmpty()) return AndereSpalten;
    Verzwoelffache(format);

    std::uint32_t mandant = m_mandant;
    Ref<TKostProjectImp> project;
    if (!FindeProjekt(mandant, project).Ok()) return Status::Failed;
    const CurrentMandant aktueller(mandant); // whom the checks of postings ask for accounts
    TKostKreis* const kreis = project->GetKostKreis(kreisNr);
    if (!kreis) {
        GetMessageQueue().Error() << "Kostkreis nicht gefunden!";
        return Status::Failed;
    }
    const Ref<TKostWJ> jahr = FindeJahr(*kreis, datum, wj);
    if (!jahr) return Status::Failed;

    Auftrag auftrag{format, *kreis, *jahr, {}, alternative, bezeichnung, false, {}};
    auftrag.systembuchungen =
        GetIniWert(abschnitt, "Systembuchungen", GetIniWert("Default", "Systembuchungen", 0, einstellungen),
                   einstellungen) >= 1;
    if (format.zwoelfBetraege && !format.istwerte) {
        if (project->GetSimulationProp(auftrag.plan.emplace(), alternative) == OhneAlternative) {
            GetMessageQueue().Error() << "Planwerte können nur in einen vorhandenen Plan importiert werden.";
            return Status::Failed;
        }
    }
    auftrag.vorgabe.kreis = format.kreis;
    auftrag.vorgabe.wertart = format.art;
    auftrag.vorgabe.mandant = static_cast<std::int32_t>(mandant);
    auftrag.vorgabe.buchungsdatum = datum;

    Importdatei quelle(format);
    Status result = quelle.Open(datei);
    if (!result.Ok()) return result;
    result = Importiere(quelle, auftrag);
    zeilen += quelle.Gelesen();
    if (!result.Ok()) {
        kreis->GetKostCategoriesMgmt()->Initialize(); // what was made for the file is gone again
        return result;
    }
    saetze += auftrag.importierte;
    m_fehlerhafte = auftrag.fehlerhafte;
    return m_fehlerhafte ? Status(SatzFehlerhaft) : Status();
}
