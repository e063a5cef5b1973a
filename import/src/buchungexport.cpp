/*
 * Writes the postings of a unit to a file whose columns and head lines come from a format. Each of
 * the three exports first calls Initialize, which leaves project, unit and fiscal year in the
 * members for the rest of the call. Export and ExportBelegListe then read the format from a
 * description with LiesFormat, while ExportUmlageWerte builds its own. The two exports of a given
 * list share SchreibeListe. All of them end in SchreibeDatei, which opens the file, lets a passed
 * function write the records and commits.
 */
#include "import/buchungexport.h"

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "exportdatei.h"
#include "exportlauf.h"
#include "objectdb/readfailure.h"
#include "project/progress.h"
#include "projektsuche.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "values/belegliste.h"

#include <algorithm>
#include <filesystem>

inline namespace zerna {

using namespace imports;

namespace {

// Settings come from anybody, and what they name goes out with the export. So it lies in the data folder, as
// names without folder do, or beside them.
bool IsErlaubt(const Path& datei, const Path& einstellungen) {
    constexpr std::int32_t datenordner = 19;
    // Resolving the path first means that one with ".." in it is judged by the folder it really
    // leads to. The file needn't exist for that. On an error the result is an empty path.
    const auto ganz = [](const Path& path) {
        std::error_code ignored;
        return std::filesystem::weakly_canonical(std::filesystem::absolute(path.Native(), ignored), ignored);
    };
    const auto ordner = ganz(datei).parent_path(), daten = ganz(CDestinationManager::Get(datenordner));
    // The comparison goes by whole path components, so a folder "data2" doesn't count as lying in
    // "data". An empty data folder would match every path and is therefore ruled out first.
    return datei.Folder().IsEmpty() || ordner == ganz(einstellungen).parent_path() ||
           (!daten.empty() && std::ranges::mismatch(daten, ordner).in1 == daten.end());
}

// "What it is;key;file", in the section that the format has, too.
PtString ReadIniWert(PtString verweis, const PtString& abschnitt, std::uint32_t mandant,
                     const Path& einstellungen) {
    constexpr std::int32_t laengster = 499;
    // The number is put in before the split, so the placeholder works in the key as well as in the
    // file name.
    verweis.Replace("{MandantNr}", mandant);
    // Both are the positions behind a semicolon, and 0 means there was none. "No;Key;a.ini" gives
    // 3 and 7, hence a key of 7 - 3 - 1 = 3 characters and the file "a.ini".
    const std::int32_t key = verweis.Find(";") + 1, datei = verweis.Find(";", key) + 1;
    if (key == 0 || datei == 0) return {};
    const Path quelle = verweis.Mid(datei);
    if (IsErlaubt(quelle, einstellungen))
        return GetIniEinstellung(abschnitt, verweis.Mid(key, datei - key - 1), {}, quelle, laengster);
    // A refused file doesn't stop the export; the value just stays empty.
    GetMessageQueue().Warn() << "Werte aus " << quelle.Text()
                             << " werden nicht exportiert, denn die Datei liegt weder im Datenordner noch "
                                "neben der Formatbeschreibung.";
    return {};
}

Status LiesFormat(const Path& einstellungen, const PtString& abschnitt, bool mitMenge, std::uint32_t mandant,
                  Buchungsformat& format) {
    if (!TFileSystemTool::ExistFile(einstellungen)) return TKostBuchungExport::OhneEinstellungen;
    const Status lesbar = ReadFormatDescription(einstellungen, abschnitt, format, mitMenge);
    // The values are filled in even if reading the description failed, because Export may still
    // write head lines then.
    for (std::size_t i = 0; i < std::size(format.iniWerte); ++i)
        format.iniWerte[i] = ReadIniWert(format.iniVerweise[i], abschnitt, mandant, einstellungen);
    return lesbar;
}

// Head lines alone are a file, too.
template<class F>
Status SchreibeDatei(const Path& datei, const Buchungsformat& format, TKostKreis& kreis, std::int32_t& zeilen,
                     F schreibe) {
    Exportdatei ausgabe(format, kreis);
    Status result = ausgabe.Open(datei);
    if (result.Ok()) result = schreibe(ausgabe);
    // With these two results the file is still committed, with what has been written so far. Any
    // other failure leaves before Commit.
    if (!result.Ok() && result != MengeFehlt && result != TKostBuchungExport::NichtsDa) return result;
    const Status written = ausgabe.Commit();
    // A failed commit outweighs the result of the writing and sets the count to 0. Otherwise the
    // caller gets MengeFehlt or NichtsDa although there is a file.
    zeilen = written.Ok() ? ausgabe.Anzahl() : 0;
    return written.Ok() ? result : written;
}

Status SchreibeListe(const Path& datei, const Buchungsformat& format, TKostKreis& kreis, std::int32_t& zeilen,
                     TKostBelegContainer& liste) {
    // The neighbours are loaded only if the format names them and the list doesn't have them yet.
    // Only a stop by the user ends the export here.
    if (format.NenntNachbarn() && !liste.HasNeighbourKSt() &&
        kreis.LoadBelegNeighbourKSt(liste) == Status::Stopped)
        return Status::Stopped;
    return SchreibeDatei(datei, format, kreis, zeilen, [&](Exportdatei& ausgabe) -> Status {
        Exportsatz satz;
        TProgress anzeige("Belege exportieren", liste.GetCount(), 100);
        for (const Ref<TAbstractBeleg>& beleg : liste.GetList()) {
            satz.Lies(*beleg);
            ausgabe.Schreibe(satz);
            if (!anzeige.Step()) return Status::Stopped;
        }
        // Failed reads are asked for once, after the loop but before SchreibeDatei commits, so an
        // incomplete list doesn't pass for a whole one.
        return AnswerFailedReadOf(*kreis.GetMandantBase());
    });
}

} // namespace

TKostBuchungExport::TKostBuchungExport() = default;
TKostBuchungExport::~TKostBuchungExport() = default;

Status TKostBuchungExport::Initialize(std::int32_t kreis, const PtDate& datum) {
    // Clearing first keeps the year and line count of an earlier export from surviving a failed
    // call.
    m_mandant = 0;
    m_zeilen = 0;
    m_wj.Clear();
    if (const Status found = FindProjekt(m_mandant, m_project); !found.Ok()) return found;
    m_kreis = FindKreis(*m_project, kreis);
    if (m_kreis) m_wj = FindJahr(*m_kreis, datum);
    // A year is only looked for in a unit that was found, so after Done the callers may
    // dereference both.
    return m_wj ? Status::Done : Status::Failed;
}

Status TKostBuchungExport::Export(const Path& datei, const PtDate& datum, bool kumuliert,
                                  const Path& einstellungen, const PtString& abschnitt, bool mitMenge,
                                  std::int32_t kreis) {
    if (datum.IsEmpty()) return Status::Failed; // is in no month
    if (const Status found = Initialize(kreis, datum); !found.Ok()) return found;
    Buchungsformat format;
    format.salden = m_salden;
    const Status lesbar = LiesFormat(einstellungen, abschnitt, mitMenge, m_mandant, format);
    if (lesbar == OhneEinstellungen) return lesbar;
    return SchreibeDatei(datei, format, *m_kreis, m_zeilen, [&](Exportdatei& ausgabe) {
        // For a date in March and a year from January, the cumulated run starts in January, the
        // other in March itself.
        Exportlauf lauf(*m_wj, format, kumuliert ? m_wj->GetBeginn() : datum, datum);
        // An unreadable description is reported only from in here, after the file was opened, so
        // that MengeFehlt still yields the head lines. ExportBelegListe returns before it opens
        // anything.
        return lesbar.Ok() ? lauf.Schreibe(ausgabe) : lesbar;
    });
}

Status TKostBuchungExport::ExportBelegListe(const Path& datei, const Path& einstellungen,
                                            const PtString& abschnitt, TKostBelegContainer& liste,
                                            bool mitMenge, std::int32_t kreis, const PtDate& datum) {
    if (const Status found = Initialize(kreis, datum); !found.Ok()) return found;
    Buchungsformat format;
    const Status lesbar = LiesFormat(einstellungen, abschnitt, mitMenge, m_mandant, format);
    return lesbar.Ok() ? SchreibeListe(datei, format, *m_kreis, m_zeilen, liste) : lesbar;
}

Status TKostBuchungExport::ExportUmlageWerte(const Path& datei, TKostBelegContainer& liste,
                                             std::int32_t kreis, const PtDate& datum, bool nachKostenarten) {
    if (const Status found = Initialize(kreis, datum); !found.Ok()) return found;
    using enum Importfeld;
    Buchungsformat format;
    format.kopfzeilen = 1;
    format.datumformat = "dd.mm.YY";
    format.spalten = nachKostenarten
                         ? std::vector{DatumBuch, Kostenart, KoABez, Betrag, Prozent1, Betrag2, Prozent2}
                         : std::vector{DatumBuch, Kostenstelle, KStBez, Betrag, Prozent1, Prozent2, Text};
    return SchreibeListe(datei, format, *m_kreis, m_zeilen, liste);
}

} // namespace zerna
