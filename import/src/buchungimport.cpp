/*
 * Imports master data, actual values or plan values from a text file into one fiscal year of a
 * unit. ImportBuchungen reads the format description, finds project, unit and year and gathers
 * them in an Auftrag, which also collects the counts. Importiere then goes through the file once,
 * or twice if the format calls for master data: these first, the values after them, with a commit
 * at the very end. What happened to a record travels with it as flags, which each step reads and
 * sets. GetStapel and GetMengen serve to find what earlier imports left in a year.
 */
#include "import/buchungimport.h"

#include "cfgsvc/settings.h"
#include "fwcore/qzmanager.h"
#include "importdatei.h"
#include "istwerte.h"
#include "kontozuordnung.h"
#include "objectdb/ptallset.h"
#include "planwerte.h"
#include "project/progress.h"
#include "projektsuche.h"
#include "stammdaten.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <map>
#include <optional>
#include <ranges>
#include <unordered_map>

inline namespace zerna {

using namespace imports;

namespace {

// The settings name one column for all months, or an amount and its comment.
void Verzwoelffache(Buchungsformat& format) {
    if (!format.zwoelfBetraege) return;
    const bool mitKommentar = format.zwoelfKommentare;
    // With comments the new columns have to go behind the first comment, so that its amount stays
    // directly before it. Without comments the first column of either kind will do.
    auto place = std::ranges::find_if(format.spalten, [&](Importfeld feld) {
        return feld == Importfeld::Kommentar || (feld == Importfeld::Betrag && !mitKommentar);
    });
    if (place == format.spalten.end()) return;
    // Eleven months are missing, as the first is already there. With comments that is 11 pairs, or
    // 22 columns, with the comments at the odd places: amount, comment, amount and so on. Three
    // columns with one such pair grow to 25.
    std::vector<Importfeld> weitere(mitKommentar ? 22 : 11, Importfeld::Betrag);
    for (std::size_t i = 1; mitKommentar && i < weitere.size(); i += 2) weitere[i] = Importfeld::Kommentar;
    format.spalten.insert(place + 1, weitere.begin(), weitere.end());
}

// Behind the months and their comments a file may have the carry-forward with that of the year.
Status Open(Importdatei& quelle, const Path& datei, Buchungsformat& format) {
    Status opened = quelle.Open(datei);
    // Whether there are more columns shows only once the file is open. The format then gets a
    // thirteenth pair behind the last comment, and the file is opened again to be read with it.
    if (opened.Ok() && format.zwoelfBetraege && format.zwoelfKommentare && quelle.HatWeitereSpalten()) {
        const auto letzter = std::ranges::find(format.spalten | std::views::reverse, Importfeld::Kommentar);
        format.spalten.insert(letzter.base(), {Importfeld::Betrag, Importfeld::Kommentar});
        opened = quelle.Open(datei);
    }
    return opened.Ok() ? quelle.PruefeSpalten() : opened;
}

void MeldeUngenutzte(const Buchungsformat& format) {
    const PtString namen = Joined(format.Ungenutzte(), ", ");
    if (!namen.IsEmpty())
        GetMessageQueue().Warn() << "Spalten der Formatbeschreibung, die dieser Import nicht verwendet: "
                                 << namen;
}

bool MitSystembuchungen(const Path& einstellungen, const PtString& abschnitt) {
    constexpr const char* key = "Systembuchungen";
    // The section's own value comes first, then that of "Default", then 0.
    return GetIniWert(abschnitt, key, GetIniWert("Default", key, 0, einstellungen), einstellungen) >= 1;
}

// Nothing is kept of what was computed from the values while many of them change.
class Stapelmodus {
public:
    // The mode ends with the scope, so each early return of an import switches it off, too. It
    // doesn't remember an earlier state: batch mode is off afterwards even if it was on before.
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

// The records of months in no fiscal year, which may be the whole file.
struct OhneJahr {
    std::int32_t anzahl = 0;
    std::int32_t ersteZeile = 0;
    PtDate von{0}, bis{0};

    void Zaehle(const Importsatz& satz) {
        const PtDate monat = satz.buchungsdatum.Monat();
        // The first record sets both ends of the range, later ones only widen it. Records of
        // March, January and February give January to March, while ersteZeile stays with the one
        // of March.
        if (anzahl++ == 0) {
            ersteZeile = satz.zeile;
            von = bis = monat;
        }
        von = std::min(von, monat);
        bis = std::max(bis, monat);
    }
    void Melde() const {
        if (anzahl == 0) return;
        // One message stands for all these records, which Importiere therefore doesn't report one
        // by one.
        GetMessageQueue().Error() << "Es wurde kein Wirtschaftsjahr für Buchungsdatum "
                                  << StrmFmt(von, 5).Text()
                                  << (von == bis ? PtString() : " bis " + StrmFmt(bis, 5).Text())
                                  << " gefunden. Deshalb nicht importierte Datensätze: " << anzahl
                                  << ", der erste in Zeile " << ersteZeile << ".";
    }
};

// Those of a ledger that are neither in the section for debits nor in that for credits.
struct SollUndHaben {
    std::int32_t anzahl = 0;
    std::int32_t ersteZeile = 0;

    void Zaehle(const Importsatz& satz) {
        // The count goes up only for records with the flag, because && stops before it otherwise.
        if (satz.sollUndHaben && anzahl++ == 0) ersteZeile = satz.zeile;
    }
    void Melde() const {
        if (anzahl == 0) return;
        GetMessageQueue().Warn() << "Datensätze mit Beträgen in Soll und Haben werden mit keinem der beiden "
                                    "Abschnitte importiert: "
                                 << anzahl << ", der erste in Zeile " << ersteZeile << ".";
    }
};

// What a run is about, and how many records had which end.
struct Auftrag {
    // The format, unit and year are references, so whoever builds this has to keep them alive for
    // the whole run.
    Path datei;
    const Buchungsformat& format;
    TKostKreis& kreis;
    TKostWJ& wj;
    std::optional<Alternativplan> plan; // for a file of plan values
    std::int32_t alternative = 0;
    PtString bezeichnung;
    bool systembuchungen = false;
    Importsatz vorgabe; // for what the file doesn't say

    // A record can count as imported and faulty at once. With 7 that went well, 2 that failed and
    // 1 that did both, these are 8, 3 and 1, and 8 + 3 - 1 gives the 10 records again.
    std::int32_t importierte = 0;
    std::int32_t fehlerhafte = 0;
    std::int32_t teilweise = 0; // both
    std::int32_t geschlossene = 0;
    OhneJahr ohneJahr = {};
    SollUndHaben sollUndHaben = {};
};

// The steps that write the values of a record.
class Werteimport {
public:
    Werteimport(const Auftrag& auftrag, Importlauf& lauf)
        : m_lauf(lauf)
        , m_konten(lauf) {
        const Buchungsformat& format = auftrag.format;
        // At most one of the two importers exists afterwards, and none for a file without values.
        // The other methods choose their way by that.
        if (!format.HatWerte()) return;
        if (auftrag.plan)
            m_plan.emplace(lauf, auftrag.alternative, *auftrag.plan);
        else
            m_ist.emplace(lauf, auftrag.bezeichnung, auftrag.systembuchungen);
    }

    void Uebernimm(Importsatz& satz) {
        if (satz.verworfen || (!m_plan && !m_ist)) return; // or the file has master data only
        // Each step may discard the record, so the flag is asked again before the next one.
        // Nothing is written for a record without its accounts assigned and the check of
        // PruefeSicht passed.
        m_konten.Uebernimm(satz);
        if (!satz.verworfen) m_lauf.PruefeSicht(satz);
        if (satz.verworfen) return;
        m_plan ? m_plan->Uebernimm(satz) : m_ist->Uebernimm(satz);
    }
    // Called once, after the last record and before the commit. Batches that ended up without
    // postings are removed here.
    Status Schliesse() {
        if (m_plan) m_plan->Melde();
        return m_ist ? m_ist->EntferneLeereStapel() : Status();
    }

private:
    const Importlauf& m_lauf;
    Kontozuordnung m_konten;
    std::optional<Istwertimport> m_ist;
    std::optional<Planwertimport> m_plan;
};

Importsatz ReadSatz(const Importdatei& datei, const Auftrag& auftrag) {
    // Every record starts from a fresh copy of the defaults, so nothing of the line before carries
    // over.
    Importsatz satz = auftrag.vorgabe;
    satz.zeile = datei.Zeile();
    // A line with the wrong number of columns isn't read at all, as its values could belong to
    // other fields. It keeps the defaults and goes on as a discarded record, to be counted and
    // reported.
    if (datei.IsVollstaendig())
        ReadSatz(datei.Spalten(), auftrag.format, satz);
    else
        satz.Verwirf("Der Datensatz hat " + PtString(datei.Spalten().size()) + " statt " +
                     PtString(auftrag.format.spalten.size()) + " Spalten.");
    return satz;
}

// Calls `each` for every record that is meant for the unit.
template<class F> Status Durchlaufe(Importdatei& datei, Auftrag& auftrag, TProgress& progress, F each) {
    // The file may be gone through twice. Without this reset the second pass would count the same
    // records again.
    auftrag.sollUndHaben = {};
    // The file counts units from 1, the program from 0.
    const std::int32_t kreis = auftrag.kreis.GetKostKreisNr() + 1;
    while (datei.Next()) {
        if (!progress.Step()) return Status::Stopped;
        Importsatz satz = ReadSatz(datei, auftrag);
        // A record that names no unit or client, and has none by default, is meant for this one.
        const bool fremd =
            (satz.kreis && satz.kreis != kreis) || (satz.mandant && satz.mandant != auftrag.vorgabe.mandant);
        // Counted before the excluded ones are skipped, since a record left out of both sections
        // would otherwise vanish without a word.
        if (!fremd) auftrag.sollUndHaben.Zaehle(satz);
        if (fremd || satz.ausgeschlossen) continue;
        if (const Status done = each(satz); !done.Ok()) return done;
    }
    // An unclosed quotation mark shows only at the end. The import then fails as a whole, although
    // the records before it were passed on.
    if (!datei.IsAbgeschnitten()) return Status::Done;
    GetMessageQueue().Error() << "In der Importdatei wird vor Zeile " << datei.Zeile()
                              << " ein Anführungszeichen nicht geschlossen.";
    return Importdatei::NichtLesbar;
}

// The master data of the whole file come first. Each change of them is a unit of work, which would cost more
// and more while the values of many cost centres wait to be stored.
Status Importiere(Importdatei& datei, Auftrag& auftrag) {
    // Declared first and so destroyed last: batch mode stays on until the importers below are
    // gone.
    const Stapelmodus modus(auftrag.wj);
    Importlauf lauf(auftrag.kreis, auftrag.wj, auftrag.format);
    const bool mitStammdaten = Stammdatenimport::IsNoetig(auftrag.format);
    // Each pass takes a step per record, so two passes need twice the estimate.
    TProgress progress("Import läuft", datei.Geschaetzt() * (mitStammdaten ? 2 : 1), 0);
    std::unordered_map<std::int32_t, Satzausgang> ausgaenge; // of records with news, by line
    if (mitStammdaten) {
        Stammdatenimport stammdaten(lauf);
        Status done = Durchlaufe(datei, auftrag, progress, [&](Importsatz& satz) {
            if (satz.verworfen) return lauf.Failure(); // as it will be again
            stammdaten.Uebernimm(satz);
            // Only the Satzausgang part is kept, not the fields of the record, which the second
            // pass reads again.
            if (satz.importiert || satz.fehlerhaft) ausgaenge[satz.zeile] = satz;
            return lauf.Failure();
        });
        // Back to the start of the file for the second pass.
        if (done.Ok()) done = datei.Open(auftrag.datei);
        if (!done.Ok()) return done;
    }
    Werteimport werte(auftrag, lauf);
    Status done = Durchlaufe(datei, auftrag, progress, [&](Importsatz& satz) {
        // Noted before the result of the first pass is laid over the record. It tells a line that
        // couldn't be read from one that was read and failed later, which get different messages.
        const bool gelesen = !satz.verworfen;
        const auto bisher = ausgaenge.find(satz.zeile);
        // The record takes over its flags from the master data pass. If it was discarded there, no
        // values are written, and it is still counted and reported here, once.
        if (bisher != ausgaenge.end()) static_cast<Satzausgang&>(satz) = bisher->second;
        if (!satz.verworfen) werte.Uebernimm(satz);
        // A failure of the run itself ends the pass before the record is counted or blamed for it.
        if (const Status failure = lauf.Failure(); !failure.Ok()) return failure; // no fault of the record
        if (satz.ohneJahr)
            auftrag.ohneJahr.Zaehle(satz);
        else if (satz.fehlerhaft)
            imports::MeldeSatz(satz, auftrag.format,
                               gelesen ? "nicht korrekt importiert." : "nicht importiert.");
        auftrag.importierte += satz.importiert;
        auftrag.fehlerhafte += satz.fehlerhaft;
        auftrag.teilweise += satz.importiert && satz.fehlerhaft;
        auftrag.geschlossene += satz.istGeschlossen;
        return Status();
    });
    // The summaries come even if the pass was broken off, and cover the records up to there.
    auftrag.ohneJahr.Melde();
    auftrag.sollUndHaben.Melde();
    // Empty batches are cleared and the run is committed only if all went well. Faulty records
    // alone don't prevent the commit.
    if (done.Ok()) done = werte.Schliesse();
    return done.Ok() ? lauf.Commit() : done;
}

} // namespace

Status TKostBuchungImport::Initialize(std::uint32_t mandant) {
    // The number is kept even if no project is found. The project itself is only looked for here
    // and is fetched again by each import.
    m_mandant = mandant;
    Ref<TKostProjectImp> project;
    return FindProjekt(m_mandant, project);
}

Status TKostBuchungImport::ImportBuchungen(const Path& datei, const PtString& bezeichnung,
                                           const PtDate& datum, const Path& einstellungen,
                                           const PtString& abschnitt, std::int32_t kreisNr,
                                           std::int32_t alternative, std::int32_t& zeilen,
                                           std::int32_t& saetze, TKostWJ* wj) {
    // The members start anew with each call, while zeilen and saetze are added to, so a caller can
    // sum up several files and has to set them to a start value.
    m_fehlerhafte = m_teilweise = m_ohneJahr = m_geschlossene = 0;
    const LogGroup zusammen;
    if (!TFileSystemTool::ExistFile(einstellungen)) return OhneEinstellungen;
    Buchungsformat format;
    (void)ReadFormatDescription(einstellungen, abschnitt, format, false);
    if (!format.sonderformat.IsEmpty()) return AndereSpalten;
    // This comes before the columns are multiplied, so it speaks of the description as it was
    // written.
    MeldeUngenutzte(format);
    Verzwoelffache(format);

    // A copy, so that the lookup can't change the number Initialize was given.
    std::uint32_t mandant = m_mandant;
    Ref<TKostProjectImp> project;
    if (!FindProjekt(mandant, project).Ok()) return Status::Failed;
    const CurrentMandant aktueller(mandant); // whom the checks of postings ask for accounts
    TKostKreis* const kreis = FindKreis(*project, kreisNr);
    const Ref<TKostWJ> jahr = kreis ? FindJahr(*kreis, datum, wj) : nullptr;
    if (!jahr) return Status::Failed;

    Auftrag auftrag{datei, format, *kreis, *jahr, {}, alternative, bezeichnung, false, {}};
    auftrag.systembuchungen = MitSystembuchungen(einstellungen, abschnitt);
    if (format.IsPlan()) {
        // emplace also marks the run as one for plan values, which is what Werteimport goes by.
        // Without such an alternative the import ends before the data file is opened.
        if (project->GetSimulationProp(auftrag.plan.emplace(), alternative) == OhneAlternative) {
            GetMessageQueue().Error() << "Planwerte können nur in einen vorhandenen Plan importiert werden.";
            return Status::Failed;
        }
        if (!kreis->PruefeSimulation(alternative).Ok() || !project->NimmtPlanwerte(alternative))
            return Status::Failed;
    }
    // The date given by the caller applies to records that bring none of their own.
    auftrag.vorgabe.kreis = format.kreis;
    auftrag.vorgabe.wertart = format.art;
    auftrag.vorgabe.mandant = static_cast<std::int32_t>(mandant);
    auftrag.vorgabe.buchungsdatum = datum;

    Importdatei quelle(format);
    Status result = Open(quelle, datei, format);
    if (!result.Ok()) return result;
    result = Importiere(quelle, auftrag);
    // The lines read count even if the import failed, the imported records only if it was
    // committed.
    zeilen += quelle.Gelesen();
    if (!result.Ok()) return result;
    saetze += auftrag.importierte;
    m_fehlerhafte = auftrag.fehlerhafte;
    m_teilweise = auftrag.teilweise;
    m_ohneJahr = auftrag.ohneJahr.anzahl;
    m_geschlossene = auftrag.geschlossene;
    // This result doesn't undo anything: the records that went well are stored.
    return m_fehlerhafte ? Status(SatzFehlerhaft) : Status();
}

namespace {

// Its postings were deleted before its month was closed: now it only keeps its place there.
bool IsPlatzhalter(const TKostBuchungsstapel& stapel) {
    // An empty batch in a month that is still open, and that isn't journalised, is no placeholder
    // and is listed.
    const bool isOffen = stapel.GetWJ().IsErlaubteBuchungsPeriode(stapel.GetPeriode(), false);
    return (!isOffen || stapel.IsJournalisiert()) && stapel.GetCountBelege() == 0;
}

} // namespace

std::vector<Ref<TKostBuchungsstapel>> TKostBuchungImport::GetStapel(TKostWJ& wj,
                                                                    const PtString& bezeichnung) {
    std::vector<Ref<TKostBuchungsstapel>> stapel;
    TKostBuchungsstapelWJ alle(wj, TKostBuchungsstapelWJ::Alle);
    // IsStapelOf is the import's own test for its batches.
    for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(alle))
        if (Istwertimport::IsStapelOf(bezeichnung, each->GetRecord()) && !IsPlatzhalter(*each))
            stapel.push_back(each);
    return stapel;
}

std::set<TKostBuchungImport::Monatszeile>
TKostBuchungImport::GetMengen(const std::vector<Ref<TKostBuchungsstapel>>& stapel) {
    // Grouped by year, so that the values of a year are gone through once however many of its
    // batches there are.
    std::map<TKostWJ*, std::set<std::int32_t>> monate;
    for (const Ref<TKostBuchungsstapel>& each : stapel)
        monate[&each->GetWJ()].insert(each->GetPeriode().Index());
    constexpr std::uint16_t istmenge = Wertindex::Art(Wertindex::Ist, TKostElementWerte::ZeileMenge);
    std::set<Monatszeile> mengen;
    for (const auto& [wj, desJahres] : monate) {
        const auto add = [&](const KostWerteKSt&, const KostZeileWert& wert) {
            // Only quantities of actual values count, and only those that an import was the last
            // to mark.
            if (wert.m_wArt != istmenge || wert.m_sAenderungsart != DestImport) return;
            // Only months with one of the given batches are looked at. Their index counts from 0
            // and TPeriode from 1, so index 2 becomes period 3. Several cost centres with a
            // quantity in the same row and month give one entry, as the set holds just date and
            // row.
            for (const std::int32_t monat : desJahres)
                if (wert.m_dWerte[monat] != 0)
                    mengen.emplace(TPeriode(monat + 1, wj->GetBeginn(), wj->GetEnde()).Datum(),
                                   wert.m_ulZeile);
        };
        (void)wj->GetWerteContent()
            ->Werte()
            .Records(wj->GetRecord()->Base())
            .Scan(&KostWerteKSt::m_setZeileWert, add, &KostZeileWert::m_ulZeile, &KostZeileWert::m_wArt,
                  &KostZeileWert::m_sAenderungsart, &KostZeileWert::m_dWerte);
    }
    return mengen;
}

} // namespace zerna
