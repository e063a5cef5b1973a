// The care of a car dealer's cost centres: their first five categories become those that the numbers say.
// Whatever may refuse it is found out before anything is changed, or takes all of it back.

#include "costcentres/kostcategories.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "objectdb/readfailure.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "utilbox/clock.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>

// A run of Skr51Pflege reads the values from the files, locks the unit's record and then does all
// its changes inside one unit of work. PflegeAlles keeps the order there: the check or, for a
// reset, the backup; then the cost centres, the categories and last the mark on the unit that the
// care has run. Errors go to the message queue at once, while reports of what was done wait in
// m_meldungen until the commit has succeeded. Where a step fails or the user stops it, its Status
// travels back to Run, which then doesn't commit. CareProgramForSkr51Kfz is the way in.
inline namespace zerna {

namespace {

// A type runs from 0 to kategorien - 1 and indexes m_werte, the categories of a selection and
// those of the management alike.
constexpr std::int32_t kategorien = TKostSKR51Kfz::Teile;
constexpr const char* bearbeitet = " kann nicht geändert werden. Vielleicht wird sie gerade bearbeitet.";

// Meant for one run: m_ohneMarke, m_geaendert and m_meldungen fill up on the way and Run doesn't
// empty them, so a second run needs a new object.
class Skr51Pflege {
public:
    Skr51Pflege(TKostKreis& kreis, bool zuruecksetzen)
        : m_kreis(kreis)
        , m_skr51(kreis)
        , m_zuruecksetzen(zuruecksetzen) {}

    Status Run(bool testStellen);

private:
    Status LiesWerte();
    Status PflegeAlles(bool testStellen);

    Status PruefeKategorien();
    bool IsInGebrauch(std::int32_t type) const;
    Status SchreibeSicherung();

    Status PflegeStellen();
    Status PflegeStelle(TKostStelle& stelle);
    std::vector<std::uint32_t> WerteOf(const TKostStelle& stelle);
    void MeldeAuswahl(const TKostStelle& bereich, const TKostStelle::Mehrfachauswahl& bisher,
                      const TKostStelle::Mehrfachauswahl& neue);

    Status PflegeKategorie(std::int32_t type);
    Status BenenneUm(std::int32_t type, bool& geaendert);
    Status LegeTeststellenAn();

    TKostCategoriesMgmt& Verwaltung() const { return *m_kreis.GetKostCategoriesMgmt(); }
    TKostCategories& Werte(std::int32_t type) const { return *Verwaltung().GetKostCategories(type); }
    std::vector<Ref<TKostStelle>> Stellen() const { return m_kreis.GetStellenVerwaltung()->Alle(); }

    TKostKreis& m_kreis;
    TKostSKR51Kfz m_skr51; // reads the files as they are now
    bool m_zuruecksetzen;
    // By type, pairs of number and name. LiesWerte fills them before the lock is taken; from then
    // on they are just read.
    TKostSKR51Kfz::Werte m_werte[kategorien];
    std::set<std::uint32_t> m_ohneMarke; // brands that cost centres name and nobody defined
    // Set by PflegeStelle as soon as one cost centre differs. PflegeStellen decides by it whether
    // the unit must be told of changed areas.
    bool m_geaendert = false;
    std::vector<PtString> m_meldungen; // of what is done, for when it can't be taken back any more
};

PtString NameOf(const TKostStelle& stelle) {
    return PtString(stelle.GetNummer()) + " (" + stelle.GetBezeichnung(-1) + ")";
}

// What an automatic area selects by; of any other one nothing.
Status LiesAuswahl(const TKostStelle& stelle, TKostStelle::Mehrfachauswahl& out) {
    // For any other cost centre out stays as the caller made it, so in PflegeStelle the old and
    // the new selection compare equal.
    return stelle.IsAutomatisch() ? stelle.GetAutoRangeMultipleSelection(out) : Status(Status::Done);
}

Status Skr51Pflege::Run(bool testStellen) {
    // Both steps come before the lock and the unit of work, so a refusal here leaves nothing to
    // take back.
    Status done = PruefeGesamtsicht(*m_kreis.GetMandantBase(), "Die Pflege nach SKR51 ändert");
    if (done.Ok()) done = LiesWerte();
    if (!done.Ok()) return done;
    // Held until Run returns, and therefore longer than the unit of work below, which ends with
    // its own block.
    const RecordLock lock(m_kreis.GetRecord());
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error() << "Der Kostkreis wird gerade bearbeitet.";
        return lock.Result();
    }
    {
        // The braces matter: the unit of work is over, committed or not, before Initialize reads
        // the management again and before the messages go out.
        JointUnitOfWork unit = m_kreis.GetProject()->MitModellen(First::Shared);
        done = unit.Begun();
        if (done.Ok()) done = PflegeAlles(testStellen);
        if (done.Ok()) done = unit.Commit();
    }
    if (!done.Ok()) Verwaltung().Initialize(); // without the titles that were set
    const LogGroup zusammen;
    for (const PtString& meldung : m_meldungen)
        if (done.Ok()) GetMessageQueue().Warn() << meldung;
    return done;
}

// After the first failed read the others are skipped, and that failure is the answer. A read that
// went well but brought no brand is a failure of its own, since without a brand no number could be
// classified.
Status Skr51Pflege::LiesWerte() {
    Status read = m_skr51.Initialize();
    for (std::int32_t type = 0; type < kategorien; ++type)
        if (read.Ok()) read = m_skr51.GetKostCategoriesBaseData(type, m_werte[type]);
    if (!read.Ok() || !m_werte[TKostSKR51Kfz::Marke].empty()) return read;
    GetMessageQueue().Error() << "Für diesen Kostkreis ist keine Marke definiert.\n\nBitte ergänzen Sie die "
                                 "Marken im Controlling-Firmenstamm auf dem Register 'Sonstiges' über die "
                                 "Schaltfläche 'Assistent'.";
    return TKostSKR51Kfz::KeineMarke;
}

// The cost centres must come before the categories: MeldeAuswahl looks up names in lists that
// PflegeKategorie empties on a reset. Likewise the check has to see titles, values and cost
// centres as they were.
Status Skr51Pflege::PflegeAlles(bool testStellen) {
    // Asked before anything happens: test cost centres are made on request, and just for a unit
    // that had none at the start.
    const bool isLeer = Stellen().empty();
    Status done = m_zuruecksetzen ? SchreibeSicherung() : PruefeKategorien();
    if (done.Ok()) done = PflegeStellen();
    TProgress progress("Kategorien aktualisieren...", kategorien, 0);
    for (std::int32_t type = 0; type < kategorien && done.Ok(); ++type)
        done = progress.Step() ? PflegeKategorie(type) : Status(Status::Stopped);
    if (done.Ok()) done = Verwaltung().WriteXmlSettings();
    if (!done.Ok()) return done;
    (void)m_kreis.SetCareProgramSkr51AlreadyExecuted(true);
    // Saved within the same unit of work as the changes. Once the mark is set, PruefeKategorien
    // lets later runs pass without a check, so it must not outlive changes that were taken back.
    done = m_kreis.SaveDBObj();
    return done.Ok() && testStellen && isLeer ? LegeTeststellenAn() : done;
}

// --- before anything is changed

// A first run must not give another meaning to what somebody has classified already.
Status Skr51Pflege::PruefeKategorien() {
    // The loop doesn't end at the first category in use. Each one gets its message, so the user
    // learns of them in one go.
    Status frei;
    if (m_kreis.IsCareProgramSkr51AlreadyExecuted()) return frei;
    for (std::int32_t type = 0; type < kategorien; ++type) {
        if (!IsInGebrauch(type)) continue;
        GetMessageQueue().Error() << "Die Kategorie '" << Verwaltung().GetTitle(type)
                                  << "' ist schon in Gebrauch. Sie wird nur zu '"
                                  << TKostSKR51Kfz::NameOf(type)
                                  << "', wenn Sie die Kategorien zurücksetzen.";
        frei = Status::Failed;
    }
    return frei;
}

// A category is in use if one of its values has a name other than the files give for that number,
// or if a cost centre or a selection holds a number that the new values would bring back. For
// example, 1 'Nord' in the list against 1 'Süd' in the files refuses the run, while 1 'Nord' in
// both doesn't.
bool Skr51Pflege::IsInGebrauch(std::int32_t type) const {
    const TKostCategories& bisherige = Werte(type);
    // A number the files don't know gives an empty name. That differs from a name that is set, so
    // one value of the user's own is enough to refuse.
    const auto neuerName = [&](std::uint32_t nummer) {
        const auto wert = std::ranges::find(m_werte[type], static_cast<std::int32_t>(nummer),
                                            &TKostSKR51Kfz::Werte::value_type::first);
        return wert == m_werte[type].end() ? PtString() : wert->second;
    };
    if (std::ranges::any_of(bisherige.Werte(), [&](const Ref<TKostCategory>& wert) {
            return !(neuerName(wert->GetNummer()) == wert->GetBezeichnung());
        }))
        return true;
    // The number of a value that is gone would come to life again.
    const auto lebtAuf = [&](std::uint32_t nummer) {
        // Take a cost centre that still holds 7: if the list has no 7 but the files name one, the
        // answer is true. If the list has a 7, the comparison of names above has dealt with it. 0
        // means that no value is set.
        return nummer && !bisherige.Find(nummer) && !neuerName(nummer).IsEmpty();
    };
    return std::ranges::any_of(Stellen(), [&](const Ref<TKostStelle>& stelle) {
        TKostStelle::Mehrfachauswahl auswahl;
        (void)LiesAuswahl(*stelle, auswahl);
        // A selection keeps its numbers in one text, so "3;7" is tested as 3 and as 7.
        return lebtAuf(stelle->GetKostCategory(type)) ||
               std::ranges::any_of(auswahl.kategorien[type].Split(';'), [&](const PtString& nummer) {
                   return lebtAuf(static_cast<std::uint32_t>(nummer.ToInt()));
               });
    });
}

// Takes the place of PruefeKategorien on a reset. PflegeAlles goes on only if this succeeds, so no
// assignment is cleared before the file is complete.
Status Skr51Pflege::SchreibeSicherung() {
    if (m_kreis.IsGlobalStamm(StammKostenstellen | StammKategorien)) {
        GetMessageQueue().Error() << "Die Kategorien werden nicht zurückgesetzt, denn sie oder die "
                                     "Kostenstellen gehören einem Modell, dem auch andere folgen.";
        return Status::Failed;
    }
    // 7 becomes "07", while 12 passes through "012" and becomes "12".
    const auto zweistellig = [](std::int32_t zahl) { return ("0" + PtString(zahl)).Right(2); };
    const auto [datum, zeit] = Clock::Now();
    const Path ordner = m_kreis.GetProject()->GetExportordner();
    const Path datei =
        ordner / ("Backup_KSt_Stamm_" + StrmFmt(datum, 40).Text() + "_" + zweistellig(zeit.m_bStunde) + "-" +
                  zweistellig(zeit.m_bMinute) + "-" + zweistellig(zeit.m_bSekunde) + ".csv");
    PtString kopf = "Kostenstelle;KStBez;KStType;Verantwortlich;KStKurzBez;LeitKSt;Startdatum;Abgerechnet;"
                    "Sperrdatum;Vorjahresvortrag;KStNotiz";
    // Counts from 1 for the reader, up to the number of categories a cost centre has and not up to
    // kategorien. The columns must keep to the order in which GetExportLine writes its fields.
    for (std::int32_t type = 1; type <= TKostStelle::Kategorien; ++type)
        kopf += ";Kategorie" + PtString(type);

    TextWriter text;
    // An earlier one is never given up.
    Status written = ordner.IsEmpty() || TFileSystemTool::ExistFile(datei) ? Status::Failed : Status::Done;
    if (written.Ok()) written = TFileSystemTool::MakePath(ordner);
    if (written.Ok()) written = text.Open(datei);
    if (written.Ok()) {
        text.Line(kopf);
        for (const Ref<TKostStelle>& stelle : Stellen()) text.Line(stelle->GetExportLine(m_kreis));
        // GetExportLine returns no status, so failed reads are asked for once the lines are
        // through. Without this a backup with gaps would be committed and the reset would follow.
        written = AnswerFailedReadOf(*m_kreis.GetMandantBase());
    }
    if (written.Ok()) written = text.Commit();
    if (written.Ok())
        GetMessageQueue().Warn() << "Eine Sicherung der bisherigen Kostenstellen inkl. der dazugehörigen "
                                    "Kategorien-Zuordnungen wurde unter '"
                                 << datei.Text() << "' angelegt.";
    else
        GetMessageQueue().Error() << "Die Sicherung '" << datei.Text()
                                  << "' konnte nicht geschrieben werden. Es wurde nichts geändert.";
    return written;
}

// --- cost centres

Status Skr51Pflege::PflegeStellen() {
    const std::vector<Ref<TKostStelle>> alle = Stellen();
    TProgress progress("Kostenstellen aktualisieren...", static_cast<std::int32_t>(alle.size()), 100);
    Status done;
    for (const Ref<TKostStelle>& stelle : alle) {
        if (!progress.Step()) return Status::Stopped;
        // One that can't be changed doesn't end the loop: the user is told of the others too, and
        // done keeps the failure, so that nothing is committed in the end.
        const Status changed = PflegeStelle(*stelle);
        if (!changed.Ok()) GetMessageQueue().Error() << "Die Kostenstelle " << NameOf(*stelle) << bearbeitet;
        done |= changed;
        if (done == Status::Storage) return done; // the others won't fare better
    }
    // Once for the whole run, after the loop, and not if one of the cost centres was refused.
    if (m_geaendert && done.Ok()) done = m_kreis.SetBereicheChanged();
    // Both reports may be noted even though done has failed; Run drops them in that case.
    if (m_zuruecksetzen && !alle.empty())
        m_meldungen.push_back("Die ersten fünf Kategorien-Zuordnungen aller Kostenstellen, Bereiche und "
                              "Automatikbereiche wurden zurückgesetzt.");
    if (m_geaendert)
        m_meldungen.push_back("Die ersten fünf Kategorien-Zuordnungen aller achtstelligen Kostenstellen "
                              "wurden aktualisiert.");
    return done;
}

// Compares first and edits just where something differs. Where numbers and files have stayed the
// same, a repeated run without a reset therefore touches no cost centre and leaves m_geaendert
// false.
Status Skr51Pflege::PflegeStelle(TKostStelle& stelle) {
    const std::vector<std::uint32_t> werte = WerteOf(stelle);
    bool isNeu = false;
    for (std::int32_t type = 0; type < kategorien; ++type)
        isNeu |= stelle.GetKostCategory(type) != werte[static_cast<std::size_t>(type)];
    TKostStelle::Mehrfachauswahl bisher;
    if (const Status read = LiesAuswahl(stelle, bisher); !read.Ok()) return read;
    TKostStelle::Mehrfachauswahl auswahl = bisher;
    // Clears the first kategorien entries and leaves the rest of the selection, such as the one by
    // responsible person.
    if (m_zuruecksetzen) std::fill_n(auswahl.kategorien, kategorien, PtString());
    if (!isNeu && auswahl == bisher) return Status::Done;
    m_geaendert = true;
    if (!(auswahl == bisher)) MeldeAuswahl(stelle, bisher, auswahl);
    return EditObject(stelle, [&] {
        (void)stelle.SetKostCategories(werte);
        if (!(auswahl == bisher)) stelle.SetAutoRangeMultipleSelection(auswahl);
    });
}

// Those that its number says, or else those that it has; after a reset none.
std::vector<std::uint32_t> Skr51Pflege::WerteOf(const TKostStelle& stelle) {
    // The zeros are what a reset leaves where the number says nothing. The result needs kategorien
    // entries, as PflegeStelle indexes it by type.
    std::vector<std::uint32_t> werte(kategorien), neue;
    if (!m_zuruecksetzen)
        for (std::int32_t type = 0; type < kategorien; ++type)
            werte[static_cast<std::size_t>(type)] = stelle.GetKostCategory(type);
    // The brand is the first of the eight digits: 12345678 / 10,000,000 gives 1.
    const std::uint32_t nummer = stelle.GetNummer(), marke = nummer / 10'000'000;
    // Three cases end without asking the files: a number of another form, an area during a reset,
    // and a brand that has failed before. Remembering the brand spares the user the same message
    // for 12345678 and again for 12999999.
    if (!TKostSKR51Kfz::IsNummer(nummer) || (m_zuruecksetzen && stelle.IsBereich()) ||
        m_ohneMarke.contains(marke))
        return werte;
    if (m_skr51.GetKStKostCategories(nummer, neue).Ok()) return neue;
    m_ohneMarke.insert(marke); // the user has been told
    return werte;
}

// Notes the old selection by titles and names instead of numbers, as the lists that could explain
// those numbers are about to be emptied.
void Skr51Pflege::MeldeAuswahl(const TKostStelle& bereich, const TKostStelle::Mehrfachauswahl& bisher,
                               const TKostStelle::Mehrfachauswahl& neue) {
    constexpr std::int32_t mehrfachauswahl = 3;
    if (bereich.GetBereichAutoFilterIndex() != mehrfachauswahl) return;
    PtString namen;
    for (std::int32_t type = 0; type < kategorien; ++type)
        if (!bisher.kategorien[type].IsEmpty())
            namen +=
                " " + Verwaltung().GetTitle(type) + ": " + Werte(type).NamenOf(bisher.kategorien[type]) + ".";
    // True if no category is left to select by and the responsible person doesn't narrow it
    // either. The flag alone isn't enough: with verantwortlicher set but no name at the area, it
    // still counts as open.
    const bool isOffen = std::ranges::all_of(neue.kategorien, &PtString::IsEmpty) &&
                         !(neue.verantwortlicher && !bereich.GetVerantwortlicher().IsEmpty());
    m_meldungen.push_back("Der Automatikbereich " + NameOf(bereich) +
                          (isOffen ? " hat keine Auswahl mehr und enthält keine Kostenstelle."
                                   : " wählt nur noch nach dem Rest seiner Auswahl.") +
                          " Bisher" + namen);
}

// --- categories

Status Skr51Pflege::PflegeKategorie(std::int32_t type) {
    TKostCategories& liste = Werte(type);
    // Both titles are fetched before SetTitle, because the messages about deletion and failure
    // must call the category by the name the user knows.
    const PtString bisher = Verwaltung().GetTitle(type), titel = TKostSKR51Kfz::NameOf(type);
    Status done;
    if (m_zuruecksetzen && liste.GetNum() > 0) {
        done = liste.DeleteKostCategories();
        m_meldungen.push_back("Die bereits vorhandene Kategorie '" + bisher + "' wurde gelöscht.");
    }
    // Numbers already in the list are left out: with 1 and 2 there and 1, 2 and 3 in the files,
    // neue holds just 3. After a reset the list is empty and all of them are added.
    TKostSKR51Kfz::Werte neue;
    std::ranges::copy_if(m_werte[type], std::back_inserter(neue), [&](const auto& wert) {
        return !liste.Find(static_cast<std::uint32_t>(wert.first));
    });
    // Starts with whether values are added; BenenneUm raises it too when it renames one.
    bool geaendert = !neue.empty();
    if (done.Ok() && geaendert) done = liste.AddKostCategories(neue);
    if (done.Ok()) done = BenenneUm(type, geaendert);
    if (!done.Ok()) GetMessageQueue().Error() << "Die Kategorie '" << bisher << "'" << bearbeitet;
    // Done even after a failure, since Run then has the management read its settings again. After
    // success PflegeAlles writes them once for all types.
    Verwaltung().SetTitle(type, titel);
    Verwaltung().SetVisible(type, true);
    if (m_zuruecksetzen)
        m_meldungen.push_back("Die neue Kategorie '" + titel + "' wurde angelegt und aktiviert.");
    else if (geaendert)
        m_meldungen.push_back("Die Kategorie '" + titel + "' wurde aktualisiert.");
    return done;
}

// Another location or maker may have the number by now. The names in a model are not the unit's own.
Status Skr51Pflege::BenenneUm(std::int32_t type, bool& geaendert) {
    if (m_kreis.IsGlobalStamm(StammKategorien)) return Status::Done;
    Status done;
    for (const auto& [nummer, name] : m_werte[type]) {
        const auto wert = Ref<TKostCategory>::Hold(Werte(type).Find(static_cast<std::uint32_t>(nummer)));
        if (!wert || wert->GetBezeichnung() == name) continue;
        // A refusal doesn't end the loop, but done keeps it and the run fails in the end.
        done |= EditObject(*wert, [&] { (void)wert->SetBezeichnung(name); });
        geaendert = true;
    }
    return done;
}

// The numbers say everything else about them.
Status Skr51Pflege::LegeTeststellenAn() {
    constexpr std::int32_t hoechstens = 1000;
    std::vector<std::uint32_t> nummern;
    Status done = m_skr51.GetBeispielnummern(hoechstens, nummern);
    TProgress progress("Kostenstellen anlegen...", static_cast<std::int32_t>(nummern.size()), 100);
    for (const std::uint32_t nummer : nummern) {
        // A failure at the last number isn't seen here but leaves through the return at the end.
        // The report is noted then as well, and Run drops it.
        if (!done.Ok()) return done;
        Ref<TKostStelle> neue;
        done = progress.Step() ? m_kreis.GetStellenVerwaltung()->CreateKostStelle(
                                     neue.Out(), static_cast<std::int32_t>(nummer))
                               : Status(Status::Stopped);
    }
    m_meldungen.push_back("Es wurden " + PtString(nummern.size()) + " Test-Kostenstellen angelegt.");
    return done;
}

} // namespace

Status TKostStellenVerwaltung::CareProgramForSkr51Kfz(bool testStellen, bool zuruecksetzen, TransKontext*) {
    // Run dereferences the project and its Mandant without asking, so both are made sure of here.
    // A unit that isn't a TKostKreis or lacks one of them gives Failed without a message.
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    const bool hatMandant = kreis && kreis->GetProject() && kreis->GetProject()->GetMandant();
    return hatMandant ? Skr51Pflege(*kreis, zuruecksetzen).Run(testStellen) : Status(Status::Failed);
}

} // namespace zerna
