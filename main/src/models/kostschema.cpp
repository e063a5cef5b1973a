/*
 * Writes a model's master data to an XML file and reads them back, with a list of the models in
 * each folder. For the export, Kostkreis2XML builds the tree, ExportSchema writes it and TrageEin
 * then adds it to the list. For the import, ImportHeaderFile reads the list, and an entry of it
 * goes to ImportSchema, which checks it against the file; LegeAn finds or creates the model,
 * empties it and has XML2Kostkreis fill it within one unit of work. BezugFehlt and NichtAlles from
 * ImportSchema mean that the model was saved nevertheless.
 */
#include "models/kostschema.h"

#include "fwcore/progress.h"
#include "gesamtlauf.h"
#include "kreiselemente.h"
#include "modellersatz.h"
#include "project/geteilt.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <optional>

inline namespace zerna {

using namespace models;

namespace {

constexpr const char *wurzel = "Stammdatenmodelle", *modellItem = "Modell", *datenItem = "ModellDaten",
                     *verzeichnisName = "Modellimport.xml";

Status Fehler(Status failure, const PtString& text) {
    GetMessageQueue().Error() << text;
    return failure;
}

// --- the list of a folder

Status VerzeichnisFehlerhaft(const Path& ordner) {
    return Fehler(Status::Failed,
                  "Die Header-Datei " + (ordner / verzeichnisName).Text() + " ist fehlerhaft.");
}

// Empty where there is none.
Status LiesVerzeichnis(const Path& ordner, QZXMLTree& verzeichnis) {
    const Status read = verzeichnis.ReadFile(ordner / verzeichnisName);
    if (read == Status::NotFound) verzeichnis = QZXMLTree(wurzel);
    return read.Ok() || read == Status::NotFound ? Status() : VerzeichnisFehlerhaft(ordner);
}

Status Verzeichne(const TModellKostKreis& modell, const PtString& datei, QZXMLTree& verzeichnis) {
    constexpr const char* nummer = "Nr";
    QZXMLItem& liste = *verzeichnis.GetRootItem();
    liste.SetName(wurzel);
    // The number is the key: a model that is exported again gets its name and file changed in
    // place instead of a second entry.
    QZXMLItem* eintrag = liste.QuerySubItemByParam(modellItem, nummer, modell.GetModellNr());
    if (!eintrag) {
        eintrag = &liste.AddItem(modellItem);
        eintrag->SetParam(nummer, modell.GetModellNr());
    }
    eintrag->NeedSubItem("Name").SetText(modell.GetModellBez());
    eintrag->NeedSubItem("DateiName").SetText(datei);
    return liste.SortByParam(nummer);
}

// The list of a folder, with this model.
Status LiesVerzeichnisMit(const TModellKostKreis& modell, const PtString& datei, const Path& ordner,
                          QZXMLTree& verzeichnis) {
    if (const Status read = LiesVerzeichnis(ordner, verzeichnis); !read.Ok()) return read;
    return Verzeichne(modell, datei, verzeichnis).Ok() ? Status() : VerzeichnisFehlerhaft(ordner);
}

// Other models may be written at the same time, so the list is read again while nobody else changes it.
Status TrageEin(const TModellKostKreis& modell, const PtString& datei, const Path& ordner) {
    PtBase& base = modell.GetRecord()->Base();
    // Used as a lock only: it lasts from before the reading until after the writing, and there is
    // nothing to commit, since the database isn't changed.
    std::optional<UnitOfWork> allein;
    if (!base.IsReadOnly()) allein.emplace(base); // an archive can't keep them out
    if (allein && !allein->Begun().Ok()) return allein->Begun();
    QZXMLTree verzeichnis;
    const Status read = LiesVerzeichnisMit(modell, datei, ordner, verzeichnis);
    return read.Ok() ? verzeichnis.WriteFile(ordner / verzeichnisName) : read;
}

// --- a model's file

std::int32_t Elementzahl(const QZXMLItem& modell) {
    std::int32_t anzahl = 0;
    for (const auto& abschnitt : modell.Items()) {
        if (abschnitt->Name() == datenItem) continue;
        if (abschnitt->Name() != auswertungsstamm.item)
            anzahl += abschnitt->Count();
        else
            for (const auto& liste : abschnitt->Items()) anzahl += liste->Count();
    }
    return anzahl;
}

} // namespace

Status TKostschemaExport::Kostkreis2XML(TBasisKostKreis& kreis, QZXMLItem& modell) {
    const LogGroup zusammen;
    Stammlauf lauf(kreis);
    QZXMLItem& daten = modell.AddItem(datenItem);
    // Made empty beforehand, so the file has every section in this order, though FuerAlle fills
    // the categories first. IsVollstaendig asks for the items even where they have no content.
    for (const Abschnitt* const abschnitt :
         {&stellenstamm, &zeilenstamm, &verteilungsstamm, &auswertungsstamm, &kategorienstamm})
        modell.AddItem(abschnitt->item);
    const Status written = FuerAlle(kreis, "Exportiere", [&](const Abschnitt& abschnitt) {
        return abschnitt.schreibe(lauf, *modell.SearchSubItem(abschnitt.item));
    });
    // Comes after the sections because the number of elements is counted from them. Kreiselemente
    // has to write an element AnzahlElemente, whose text the next line replaces.
    Schreibe(kreis, Kreiselemente(), daten, lauf);
    daten.SearchSubItem(AnzahlElemente)->SetText(Elementzahl(modell));
    return written;
}

Status TKostschemaExport::ExportSchema(const Path& ordner) {
    const LogGroup zusammen;
    const PtString datei = "Modell" + PtString(m_modell->GetModellNr()) + ".xml";
    QZXMLTree verzeichnis, inhalt(wurzel);
    // This tree is thrown away: the call only finds a faulty list before the long export begins.
    // TrageEin reads the list again when it changes it.
    if (const Status read = LiesVerzeichnisMit(*m_modell, datei, ordner, verzeichnis); !read.Ok())
        return read;

    Status written = Kostkreis2XML(*m_modell, inhalt.GetRootItem()->AddItem(modellItem));
    const ProgressScope anzeige("Schreibe Datei " + (ordner / datei).Text());
    if (written.Ok() && !anzeige.Show(50)) written = Status::Stopped;
    if (written.Ok()) written = inhalt.WriteFile(ordner / datei);
    // Comes after the file is written, so a failed or stopped export leaves no new entry in the
    // list.
    if (written.Ok()) written = TrageEin(*m_modell, datei, ordner);
    if (written.Ok() || written == Status::Stopped) return written;
    return Fehler(written,
                  "Es ist ein Fehler aufgetreten.\nDas Stammdatenmodell konnte nicht exportiert werden.");
}

Status TKostschemaImport::ImportHeaderFile(const Path& ordner, std::vector<sModellHeader>& liste) {
    liste.clear();
    QZXMLTree verzeichnis;
    if (const Status read = LiesVerzeichnis(ordner, verzeichnis); !read.Ok()) return read;
    for (const auto& eintrag : verzeichnis.GetRootItem()->Items()) {
        const QZXMLItem *const name = eintrag->SearchSubItem("Name"), *const datei =
                                                                          eintrag->SearchSubItem("DateiName");
        // One incomplete entry ends the reading; those before it remain in `liste`.
        if (!name || !datei) return EintragUnvollstaendig;
        // A number that is absent or can't be read becomes 0, which lets PruefeKopf take number
        // and name from the model's file.
        liste.push_back({ParseNumber32(eintrag->GetParam("Nr")).value_or(0), name->Text(), datei->Text()});
    }
    return Status::Done;
}

// --- reading

namespace {

// Older files have no categories.
bool IsVollstaendig(const QZXMLItem& modell) {
    const auto noetige = {datenItem, stellenstamm.item, zeilenstamm.item, verteilungsstamm.item,
                          auswertungsstamm.item};
    return std::ranges::all_of(noetige, [&](const char* name) { return modell.SearchSubItem(name); });
}

// What the file says must be what the list says.
Status PruefeKopf(const QZXMLItem& modell, TKostschemaImport::sModellHeader& eintrag) {
    const QZXMLItem* const daten = modell.SearchSubItem(datenItem);
    if (!daten) return TKostschemaImport::AbschnittFehlt;
    // What the file leaves out is taken from the entry and so can't differ from it.
    const std::uint32_t nummer = ParseNumber32(daten->Get("Nr", eintrag.nummer).Trim()).value_or(0);
    const PtString name = daten->Get("Name", eintrag.name);
    // An entry 0 with a file that says 12 becomes 12 and passes the comparison below, while an
    // entry 5 with the same file is refused as AndererKopf. If the file has no readable number
    // either, 0 goes on to the range check and fails there.
    if (eintrag.nummer == 0) eintrag = {nummer, name, eintrag.dateiName};
    if (nummer != eintrag.nummer || name != eintrag.name) return TKostschemaImport::AndererKopf;
    const bool isGueltig = nummer >= 1 && nummer <= TKostschemaImport::LetzteNummer;
    return isGueltig ? Status() : Status(TKostschemaImport::NummerUngueltig);
}

// Each text ends with a space, as ImportSchema puts another sentence behind it. A status without a
// text adds nothing.
PtString Ursache(Status result) {
    switch (result) {
    case TKostschemaImport::OhneSuche:
        return "Interner Fehler: Modellkostkreis konnte nicht angelegt werden. ";
    case TKostschemaImport::NummerVergeben:
        return "Unter der angegebenen Nummer existiert bereits ein Modell. ";
    case TKostschemaImport::DateiFehlerhaft:
        return "Die XML-Datei ist fehlerhaft. ";
    case TKostschemaImport::AndererKopf:
        return "Die Nummer oder der Name des Modells stimmt nicht mit den Angaben in der Header-Datei "
               "überein! ";
    case TKostschemaImport::NummerUngueltig:
        return "Die Nummer des Modells muss zwischen 1 und 999 liegen! ";
    case TKostschemaImport::AbschnittFehlt:
        return "Die XML-Datei wurde manuell verändert. ";
    case Status::Locked:
        return "Das vorhandene Modell wird gerade bearbeitet. ";
    default:
        return {};
    }
}

} // namespace

Status TKostschemaImport::XML2Kostkreis(const QZXMLItem& modell, TBasisKostKreis& kreis) {
    if (!IsVollstaendig(modell)) return AbschnittFehlt;
    const QZXMLItem& daten = *modell.SearchSubItem(datenItem);
    // Carried out of the function below, because the Stammlauf that knows it ends with the run.
    bool hatAlleBezuege = true;
    const Status read = AlsGanzes(kreis, [&](Stammlauf& lauf) {
        lauf.wovon = datenItem;
        Status taken = LiesEinstellungen(lauf, {NurInDateien, Einstellung, Zusatz}, daten);
        if (taken.Ok())
            taken = FuerEigene(kreis, "Importiere", [&](const Abschnitt& abschnitt) {
                // Only the categories can be absent here, since IsVollstaendig has asked for the
                // other four sections.
                const QZXMLItem* const item = modell.SearchSubItem(abschnitt.item);
                return item ? abschnitt.lies(lauf, *item) : Status();
            });
        hatAlleBezuege = lauf.HatAlleBezuege();
        // Zeilenbezug and Stellenbezug wait until the rows and cost centres have been read.
        return taken.Ok() ? LiesEinstellungen(lauf, {Zeilenbezug, Stellenbezug}, daten) : taken;
    });
    // Not a failure of the run, whose changes are already committed by AlsGanzes. The status isn't
    // Ok, though, so a caller has to tell it from real failures.
    if (read.Ok() && !hatAlleBezuege) return BezugFehlt;
    // The general Failed gets the more telling status, for which Ursache has a text; others, such
    // as Stopped, pass unchanged.
    return read == Status::Failed ? Status(DateiFehlerhaft) : read;
}

Status TKostschemaImport::ImportSchema(const Path& ordner, const sModellHeader& eintrag, bool ersetzen) {
    const LogGroup zusammen;
    // The name comes from the list and counts only if it leads to a place within the folder.
    // Otherwise `name` shows it as the list has it.
    const std::optional<Path> datei = Path::Within(ordner, eintrag.dateiName);
    const PtString name = (datei ? *datei : Path(eintrag.dateiName)).Text();
    if (!datei)
        return Fehler(DateiFehlt, "Die Datei " + name + " liegt nicht im Ordner " + ordner.Text() + ".");
    QZXMLTree inhalt;
    const ProgressScope anzeige("Lade Datei " + name);
    const Status read = inhalt.ReadFile(*datei);
    if (read == Status::NotFound) return Fehler(DateiFehlt, "Die Datei " + name + " existiert nicht!");
    if (!read.Ok())
        return Fehler(KeinXml, "Die Datei " + name + " beinhaltet kein zulässiges Stammdatenmodell");
    const QZXMLItem* const modell = inhalt.GetRootItem()->SearchSubItem(modellItem);
    if (!modell) return Fehler(KeinModell, "In der Datei " + name + " wurde kein Stammdatenmodell gefunden!");

    // A copy, since PruefeKopf may fill in number and name from the file.
    sModellHeader kopf = eintrag;
    Status made = m_suche ? PruefeKopf(*modell, kopf) : Status(OhneSuche);
    if (made.Ok()) made = LegeAn(*modell, kopf.nummer, ersetzen);
    // For BezugFehlt and NichtAlles the message below would be wrong, because data were imported.
    // Stopping isn't an error, so it is passed on without a message, too.
    if (made.Ok() || made == BezugFehlt || made == NichtAlles || made == Status::Stopped) return made;
    return Fehler(made, "Beim Import des Stammdatenmodells aus der Datei " + name +
                            " ist ein Fehler aufgetreten! " + Ursache(made) +
                            "Es wurden keine Daten importiert.");
}

Status TKostschemaImport::LegeAn(const QZXMLItem& modell, std::uint32_t nummer, bool ersetzen) {
    std::optional<Modellnutzung> nutzung;
    // Set up only where a model of this number is to be replaced, before the unit of work begins.
    // Being declared first, it also ends after the unit.
    if (Ref<TModellKostKreis> bisheriges; ersetzen && m_suche->Get(bisheriges.Out(), nummer).Ok())
        nutzung.emplace(*bisheriges, StammZeilen | StammKostenstellen);
    UnitOfWork unit(m_suche->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    Ref<TModellKostKreis> ziel;
    const Status found = m_suche->Get(ziel.Out(), nummer);
    if (found.Ok() && !ersetzen) return NummerVergeben;
    // Only IsEnd means that the number is free. Any other failure of the search ends the import
    // instead of creating a second model.
    Status made = found.IsEnd() ? m_suche->CreateModell(ziel.Out(), nummer) : found;
    if (!made.Ok()) return made;
    const RecordLock lock(ziel->GetRecord());
    if (!lock.Result().Ok()) return Status::Locked;
    bool fehlenBezuege = false, bleibenAndere = false;
    // Also handed to BehalteGeteilte, so it can run more than once; each run empties the model
    // first and sets `fehlenBezuege` anew. BezugFehlt is kept in that flag and not returned, as it
    // would otherwise prevent saving and committing.
    const auto lies = [&](const QZXMLItem& inhalt) {
        // One object for both steps: it empties the model before the reading and completes it
        // afterwards.
        Modellersatz ersatz(*ziel);
        Status read = ersatz.Leere();
        if (read.Ok()) read = XML2Kostkreis(inhalt, *ziel);
        fehlenBezuege = read == BezugFehlt;
        return read.Ok() || fehlenBezuege ? ersatz.Ergaenze() : read;
    };
    // Whatever BehalteGeteilte does to the items, the caller's tree stays as it was read.
    const std::unique_ptr<QZXMLItem> neues = modell.Clone();
    if (found.Ok()) made = BehalteGeteilte(*ziel, *neues, lies, bleibenAndere);
    if (made.Ok()) made = lies(*neues);
    if (made.Ok()) made = ziel->SaveDBObj();
    if (made.Ok()) made = unit.Commit();
    // Only after the commit, so sharers hear of nothing that could still be undone. A model that
    // was just created has none to tell.
    if (made.Ok() && found.Ok()) MeldeTeilhaber(*ziel, AlleStammdaten);
    // Where both apply, NichtAlles wins over BezugFehlt.
    if (made.Ok() && bleibenAndere) return NichtAlles;
    return made.Ok() && fehlenBezuege ? Status(BezugFehlt) : made;
}

} // namespace zerna
