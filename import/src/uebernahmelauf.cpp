/*
 * Takes a client's cost accounting over from another program, one named step per call of Fuehre.
 * The writing steps turn rows of the source database into files below m_ordner and note each file
 * with its target circle in m_stammdaten or m_buchungen. The reading steps import just the files
 * noted there, so they must run after the writing ones and on the same object. Master data comes
 * before postings, because it creates the fiscal years by which postings are placed. The first
 * failed Status ends a step, whereas records that are merely left out clear m_vollstaendig.
 */
#include "uebernahmelauf.h"

#include "cfgsvc/destinations.h"
#include "costcentres/stellenverwaltung.h"
#include "exportdatei.h"
#include "fwcore/fibuproject.h"
#include "fwcore/periode.h"
#include "fwcore/tmandant.h"
#include "import/buchungimport.h"
#include "models/kostschema.h"
#include "project/change.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <utility>

inline namespace zerna {

using namespace imports;

namespace {

constexpr std::int32_t installation = 21; // key of the destination
// Kept as text because it is compared with the text of "Nr" items.
constexpr const char* gesamtbereich = "1000";

// Models and the import format come from the installation's folder, not from m_ordner, which holds
// what the run itself writes.
Path Mitgeliefert(const char* datei) {
    return CDestinationManager::Get(installation) / "import/kost" / datei;
}

// Other programs fill numbers up with zeros. What is no number stays as it is, and is refused later.
PtString OhneNullen(const PtString& text) {
    // "0042" comes out as "42", while a text that is no number is handed back as it came, blanks
    // included.
    const std::optional<std::uint32_t> nummer = ParseNumber32(text.Trim());
    return nummer ? PtString(*nummer) : text;
}

// Circles are counted from 0 in the code and from 1 in file names and messages: circle 0 with
// ".xml" gives Kost1.xml.
PtString Dateiname(std::int32_t kreis, const char* endung) {
    return "Kost" + PtString(kreis + 1) + endung;
}

} // namespace

Status Uebernahmelauf::Fuehre(const PtString& schritt) {
    if (schritt == "ConvertStammData") return SchreibeStammdaten();
    if (schritt == "Firmenimport") return LiesStammdaten();
    if (schritt == "BewegungsdatenConvert") return SchreibeBuchungen();
    if (schritt == "BewegungsdatenImport") return LiesBuchungen();
    return Status::Done;
}

// --- master data

Status Uebernahmelauf::SchreibeStammdaten() {
    // A fresh Status is Ok, so the first circle runs. After a failure the remaining circles are
    // skipped, but files already written stay noted.
    Status written;
    for (const ControlUebernahmeKK& kreis : m_kreise)
        if (written.Ok()) written = SchreibeStammdaten(kreis);
    return written;
}

// Loads a model into memory, adds the other program's data to that tree and writes it under the
// number of the target circle. The model file itself is not changed.
Status Uebernahmelauf::SchreibeStammdaten(const ControlUebernahmeKK& kreis) {
    QZXMLTree inhalt;
    if (const Status read = LiesModell(kreis, inhalt); !read.Ok()) return read;
    QZXMLItem& modell = inhalt.GetRootItem()->NeedSubItem("Modell");
    QZXMLItem* const daten = modell.SearchSubItem("ModellDaten");
    // The model's number moves to another item name in the written file. A model without
    // ModellDaten or without Nr passes unchanged.
    if (QZXMLItem* const nummer = daten ? daten->SearchSubItem("Nr") : nullptr) nummer->SetName("OriginalNr");
    Status written = ErgaenzeStellen(kreis, modell.NeedSubItem("Kostenstellenstamm"));
    // Only a circle that starts from the empty model gets its lines and evaluations from the
    // take-over. With a standard model those of the model file stay.
    if (written.Ok() && kreis.modell == ControlUebernahmeKK::Leer)
        written = m_uebernahme.UebernahmeZeilen(modell.NeedSubItem("Zeilenstamm"),
                                                modell.NeedSubItem("Auswertungsstamm"), kreis);
    const Path datei = m_ordner / Dateiname(kreis.ziel, ".xml");
    if (written.Ok()) written = inhalt.WriteFile(datei);
    if (!written.Ok()) return written;
    // Noted only after the file was written, so LiesStammdaten is never sent to one whose writing
    // failed.
    m_stammdaten.push_back({datei, kreis.ziel});
    GetMessageQueue().Error() << "Die Stammdatendatei " << datei.Text() << " wurde erstellt.";
    return written;
}

// The standard models are those of the charts of accounts.
Status Uebernahmelauf::LiesModell(const ControlUebernahmeKK& kreis, QZXMLTree& modell) {
    // The empty model does not depend on the chart of accounts, so that is asked for only when a
    // standard model is wanted.
    const char* name = "ModellLeer.xml";
    if (kreis.modell != ControlUebernahmeKK::Leer) {
        std::uint32_t rahmen = 0;
        if (const Status read = m_uebernahme.Kontenrahmen(rahmen); !read.Ok()) return read;
        // Chart 3 selects the first file; every other number, such as 4 or 0, selects the second.
        name = rahmen == 3 ? "Modell733.xml" : "Modell743.xml";
    }
    const Path datei = Mitgeliefert("modelle/uebernahme") / name;
    Status read = modell.ReadFile(datei);
    // A file that parses but has no "Modell" counts as unreadable. The caller then stops before it
    // adds anything to the tree.
    if (read.Ok() && !modell.GetRootItem()->SearchSubItem("Modell")) read = Status::Failed;
    if (!read.Ok())
        GetMessageQueue().Error() << "Das Modell " << datei.Text()
                                  << (read == Status::NotFound ? " fehlt." : " ist nicht lesbar.");
    return read;
}

// Appends the cost centres of the source circle to those the model may already have. A row that
// can't be used is logged and skipped; it makes the run incomplete but does not fail it.
Status Uebernahmelauf::ErgaenzeStellen(const ControlUebernahmeKK& kreis, QZXMLItem& stellenstamm) {
    const Status read = m_quelle.Lies(
        "Die Kostenstellen des Fremdprogramms können nicht gelesen werden.",
        "SELECT KKs_Nr, KKs_Bez, KKs_Projekt, KKs_BisDatum FROM KOSTKKS WHERE KKk_Id = ? ORDER BY KKs_Nr",
        {kreis.quelle}, [&](const SqlSource::Zeile& zeile) {
            // Text that is no number becomes 0 and so fails the range check below, together with a
            // real 0 and numbers above LetzteNummer.
            const std::uint32_t nummer = ParseNumber32(zeile[0].Trim()).value_or(0);
            const std::optional<PtDate> ende = Uebernahmequelle::Datum(zeile[3]);
            if (nummer < 1 || nummer > std::uint32_t{TKostStellenVerwaltung::LetzteNummer} || !ende) {
                GetMessageQueue().Error() << "Die Kostenstelle " << zeile[0] << ", " << zeile[1]
                                          << " kann nicht übernommen werden.";
                m_vollstaendig = false;
                return Status();
            }
            QZXMLItem& stelle = stellenstamm.AddItem("Kostenstelle");
            stelle.AddItem("Nr", nummer);
            stelle.AddItem("Name", zeile[1]);
            // The item has no value; its presence alone is the mark. An empty column and "0" both
            // mean that there is none.
            if (!zeile[2].IsEmpty() && zeile[2] != "0") stelle.AddItem("Vortrag");
            // An empty date is a valid answer and means that the centre has no end. Unreadable
            // dates were refused above.
            if (!ende->IsEmpty()) stelle.AddItem("Abgerechnet", StrmFmt(*ende, 7).Text());
            return Status();
        });
    // Looks at the model's items and the rows just added alike, so that number 1000 is not given
    // out a second time.
    const bool hatGesamt = std::ranges::any_of(
        stellenstamm.Items(), [](const auto& stelle) { return stelle->Get("Nr") == gesamtbereich; });
    if (!read.Ok() || hatGesamt) return read;
    QZXMLItem& gesamt = stellenstamm.AddItem("AutoBereich");
    gesamt.AddItem("Nr", gesamtbereich);
    gesamt.AddItem("Name", "GESAMT");
    return read;
}

// Reads the files from disk again rather than keeping the trees, so changes made to them between
// the two steps are taken in.
Status Uebernahmelauf::LiesStammdaten() {
    for (const auto& [datei, nummer] : m_stammdaten) {
        QZXMLTree inhalt;
        Status read = inhalt.ReadFile(datei);
        if (!read.Ok()) return read;
        TKostKreis& kreis = *m_project.GetKostKreis(nummer);
        // The lambda returns nothing, so the import's result goes out through the captured `read`,
        // while `saved` holds the result of the edit itself.
        const Status saved = EditObject(kreis, [&] {
            read = TKostschemaImport().XML2Kostkreis(inhalt.GetRootItem()->NeedSubItem("Modell"), kreis);
            kreis.SetUsed();
        });
        if (read == TKostschemaImport::BezugFehlt) read = {}; // nor had the other program
        // An import error is reported before one from saving.
        if (!read.Ok() || !saved.Ok()) return read.Ok() ? saved : read;
        GetMessageQueue().Error() << "Kostkreis " << nummer + 1 << " wurde angelegt.";
    }
    // Years are created only in a project that has none, so a project with years of its own keeps
    // them unchanged.
    return m_project.GetWJAnzahl() == 0 ? LegeJahreAn() : Status();
}

// Copies the fiscal years of the client's accounting project. A client without such a project is
// no error: the step is done and no years are made.
Status Uebernahmelauf::LegeJahreAn() {
    Ref<TFibuProject> fibu;
    if (!m_project.GetMandant()->GetProject(TFibuProject::Art, fibu.Out()).Ok()) return Status::Done;
    PtDate beginn(0), ende(0);
    // The number of years is not asked for; the loop ends at the first index for which GetWJ has
    // no year.
    for (std::int32_t i = 0; fibu->GetWJ(i, beginn, ende).Ok(); ++i)
        if (const Status made = m_project.CreateWj(beginn, ende, nullptr, 0, 0, false); !made.Ok())
            return made;
    GetMessageQueue().Error() << "Die Wirtschaftsjahre des Rechnungswesens wurden übernommen.";
    return Status::Done;
}

// --- postings

Status Uebernahmelauf::SchreibeBuchungen() {
    // Writes up to one file per circle and year: two circles and three years give at most six.
    // Years come oldest first, and LiesBuchungen imports each circle's files in that order.
    std::vector<Uebernahmequelle::Jahr> jahre;
    Status written = m_quelle.LiesJahre(jahre);
    for (const ControlUebernahmeKK& kreis : m_kreise)
        for (const Uebernahmequelle::Jahr& jahr : jahre)
            if (written.Ok()) written = SchreibeBuchungen(kreis, jahr);
    return written;
}

namespace {

// The first day of a period of the fiscal year. What was posted to close the year belongs to its last month.
std::optional<PtDate> Buchungsdatum(std::int32_t periode, const Uebernahmequelle::Jahr& jahr) {
    TPeriode letzte;
    // Gives the number of the year's last month: 12 for a full calendar year, 6 for a short one
    // from January to June.
    letzte.SetPeriode(jahr.ende, jahr.beginn);
    // In a calendar year period 14 becomes 12 and yields 1 December. In a short year of six months
    // it becomes 6, while period 7 has no month there and yields no date.
    if (periode >= 13 && periode <= 15) periode = letzte.Nummer();
    if (periode < 1 || periode > letzte.Nummer()) return std::nullopt;
    return TPeriode(periode, jahr.beginn, jahr.ende).Datum();
}

constexpr const char* datumform = "TTMMJJ";

} // namespace

// Amounts are written in hundredths.
Status Uebernahmelauf::SchreibeBuchungen(const ControlUebernahmeKK& kreis,
                                         const Uebernahmequelle::Jahr& jahr) {
    // Each year has a folder named after its first day, because the file name holds only the
    // circle. A year from 1 January 2023 goes to 01012023/Kost1.csv, and the next year can't
    // overwrite it.
    const Path ordner = m_ordner / ConvertDateToString(jahr.beginn, "TTMMJJJJ"),
               datei = ordner / Dateiname(kreis.ziel, ".csv");
    TextWriter text;
    Status written = TFileSystemTool::MakePath(ordner);
    if (written.Ok()) written = text.Open(datei);
    if (!written.Ok()) return written;
    text.Line("Kost;Integration;Kostenart;Kostenstelle;Text;;DatumBuch;DatumBeleg;BelegNummer;Betrag;Menge;"
              "Waehrung;");
    // Set by the first row written, to tell a file with postings from one that has just the
    // heading.
    bool hatBuchungen = false;
    written = m_quelle.Lies(
        "Die Buchungen des Fremdprogramms können nicht gelesen werden.",
        "SELECT Monat, KostenstelleNr, KostenartNr, Betrag, Belegdatum, BelegNr, Buchungstext"
        " FROM V_VELMORA_Applications_ReWe_Kostbuchungen"
        " WHERE WirtschaftsjahrId = ? AND KostenkreisId = ? AND Herkunft = 55",
        {jahr.id, kreis.quelle}, [&](const SqlSource::Zeile& zeile) {
            const std::optional<PtDate> monat = Buchungsdatum(zeile[0].ToInt(), jahr),
                                        beleg = Uebernahmequelle::Datum(zeile[4]);
            // Unlike a cost centre that can't be used, a posting without a valid date is not
            // skipped: its row returns Failed.
            if (!monat || !beleg) {
                GetMessageQueue().Error() << "Die Buchung " << zeile[5] << ", " << zeile[6]
                                          << " hat keinen Monat ihres Wirtschaftsjahrs oder kein Belegdatum.";
                return Status(Status::Failed);
            }
            // The order must match the heading above and the format that LiesBuchungen passes to
            // the import, so change them together. An amount of 12.34 is written as 1234, and
            // circle 0 as 1.
            text.Line(PtString(kreis.ziel + 1) + ";FIBU;" + zeile[2] + ";" + OhneNullen(zeile[1]) + ";" +
                      Textspalte(zeile[6]) + ";;" + ConvertDateToString(*monat, datumform) + ";" +
                      ConvertDateToString(*beleg, datumform) + ";" + Textspalte(zeile[5]) + ";" +
                      Fest(AtofC(zeile[3].Utf8()) * 100, 0) + ";0;EUR;");
            hatBuchungen = true;
            return Status();
        });
    // A year without postings is left uncommitted and is not noted, so the import gets no file for
    // it.
    if (!written.Ok() || !hatBuchungen) return written;
    written = text.Commit();
    if (!written.Ok()) return written;
    m_buchungen.push_back({datei, kreis.ziel});
    GetMessageQueue().Error() << "Buchungsdatei " << datei.Text() << " erstellt.";
    return written;
}

namespace {

// The other program has postings behind the end of cost centres.
template<class F> Status OhneAbrechnung(TKostKreis& kreis, F buche) {
    // Holds the settled cost centres with their dates, since the date is needed again to set the
    // mark after the postings. Centres without a mark are not touched.
    std::vector<std::pair<Ref<TKostStelle>, PtDate>> abgerechnete;
    Status done;
    for (const Ref<TKostStelle>& stelle : kreis.GetStellenVerwaltung()->Alle())
        if (PtDate ab(0); stelle->GetAbgerechnet(ab)) abgerechnete.emplace_back(stelle, ab);
    const auto setze = [&](bool abgerechnet) {
        for (const auto& [stelle, ab] : abgerechnete)
            if (done.Ok()) done = EditObject(*stelle, [&] { stelle->SetAbgerechnet(abgerechnet, ab); });
    };
    setze(false);
    if (done.Ok()) done = buche();
    setze(true);
    return done;
}

} // namespace

// Wraps all files of a circle in one call of OhneAbrechnung, so its cost centres are opened once
// and not for each year.
Status Uebernahmelauf::LiesBuchungen() {
    Status read;
    for (const ControlUebernahmeKK& kreis : m_kreise)
        if (read.Ok())
            read = OhneAbrechnung(*m_project.GetKostKreis(kreis.ziel), [&] {
                Status alle;
                for (const Datei& datei : m_buchungen)
                    if (alle.Ok() && datei.kreis == kreis.ziel) alle = LiesBuchungen(datei);
                return alle;
            });
    return read;
}

// Each posting finds its fiscal year by its date.
Status Uebernahmelauf::LiesBuchungen(const Datei& datei) {
    const auto import = MakeRef<TKostBuchungImport>();
    import->m_mandant = m_project.GetMandant()->GetMandantNr();
    std::int32_t zeilen = 0, saetze = 0;
    const Status read =
        import->ImportBuchungen(datei.datei, "KEM Import", PtDate(0), Mitgeliefert("kostimp.ini"), "Format0",
                                datei.kreis, 0, zeilen, saetze);
    // Faulty records alone don't fail the step: the run goes on with the next file and is marked
    // incomplete. Any other result goes back to the caller as it is.
    if (read != TKostBuchungImport::SatzFehlerhaft) return read;
    m_vollstaendig = false;
    return Status::Done;
}

} // namespace zerna
