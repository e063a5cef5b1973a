/*
 * Controls the takeover of cost units from another accounting program. SafeUebernahmeOpts stores
 * which source unit goes to which target, GetKostkreise lays that choice over the proposals, and
 * DoUebernahme carries it out. Uebernimm runs the steps of the client's type in one unit of work,
 * so they are committed together or not at all. HatQuelle comes first in whatever reads the
 * source, because the code behind it uses `m_mandant` unchecked.
 */
#include "import/uebernahme.h"

#include "fwcore/tmandant.h"
#include "objectdb/readfailure.h"
#include "postings/eingabepuffer.h"
#include "projektsuche.h"
#include "tsenitschema.h"
#include "uebernahmelauf.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

using namespace imports;

namespace {

constexpr const char* auswahl = "Control"; // section of the choices

// Targets count from 0, keys from 1: target 0 is stored under "Kost1" and its model under
// "Kost1Option".
PtString Schluessel(std::int32_t ziel) {
    return "Kost" + PtString(ziel + 1);
}
PtString Modellschluessel(std::int32_t ziel) {
    return Schluessel(ziel) + "Option";
}

// What the user chose, in place of what is proposed.
Status SetzeAuswahl(const TUebCFGReader& gewaehlt, std::vector<ControlUebernahmeKK>& kreise) {
    std::optional<std::int32_t> erste;
    Status read = gewaehlt.Read(auswahl, Schluessel(0), erste);
    // The first key tells whether a choice was ever saved. Without it the proposals stay, whereas
    // a stored 0 means that the user chose nothing for this target.
    if (!read.Ok() || !erste) return read;
    // A saved choice replaces the proposals as a whole, so a unit that it does not name goes
    // nowhere.
    for (ControlUebernahmeKK& kreis : kreise) kreis.ziel = ControlUebernahmeKK::Nirgends;
    for (const std::int32_t ziel : {0, 1}) {
        std::optional<std::int32_t> quelle, modell;
        (void)gewaehlt.Read(auswahl, Schluessel(ziel), quelle);
        (void)gewaehlt.Read(auswahl, Modellschluessel(ziel), modell);
        if (quelle.value_or(0) == 0) continue;
        const auto kreis = std::ranges::find(kreise, *quelle, &ControlUebernahmeKK::quelle);
        if (kreis == kreise.end()) {
            GetMessageQueue().Error() << "Den Kostkreis " << *quelle << ", der als KOST " << ziel + 1
                                      << " gewählt ist, gibt es im Fremdprogramm nicht.";
            // The loop goes on, so the other target still gets its unit, and the caller learns of
            // the missing one from the status.
            read = TControlUebernahme::KreisFehlt;
            continue;
        }
        kreis->ziel = ziel;
        kreis->modell = modell.value_or(ControlUebernahmeKK::Standard);
    }
    return read;
}

} // namespace

Status TControlUebernahme::GetKostkreise(std::vector<ControlUebernahmeKK>& kreise) {
    kreise.clear();
    if (const Status has = HatQuelle(); !has.Ok()) return has;
    const Status read = Uebernahmequelle(*m_mandant).LiesKostkreise(kreise);
    return read.Ok() ? SetzeAuswahl(Auswahl(), kreise) : read;
}

Status TControlUebernahme::SafeUebernahmeOpts(const std::vector<ControlUebernahmeKK>& kreise) {
    if (const Status has = HatQuelle(); !has.Ok()) return has;
    TUebCFGReader::Werte werte;
    for (const std::int32_t ziel : {0, 1}) {
        // Counted for both targets before anything is written, so a rejected choice leaves the
        // stored one as it was.
        if (std::ranges::count(kreise, ziel, &ControlUebernahmeKK::ziel) > 1) {
            GetMessageQueue().Error()
                << "Der Kostkreis " << ziel + 1 << " kann nicht mehrfach importiert werden.";
            return Status::Failed;
        }
        const auto kreis = std::ranges::find(kreise, ziel, &ControlUebernahmeKK::ziel);
        // Written even when no unit is chosen, as SetzeAuswahl takes an absent first key for a
        // choice never made.
        werte.emplace_back(Schluessel(ziel), kreis == kreise.end() ? 0 : kreis->quelle);
        if (kreis != kreise.end()) werte.emplace_back(Modellschluessel(ziel), kreis->modell);
    }
    return Auswahl().Write(auswahl, werte);
}

Status TControlUebernahme::HatQuelle() const {
    if (m_mandant && m_mandant->GetType()) return Status::Done;
    GetMessageQueue().Error() << "Es ist kein Mandant eines Fremdprogramms gewählt.";
    return Status::Failed;
}

TUebCFGReader TControlUebernahme::Auswahl() const {
    return {m_mandant->GetMandantSourcePath(), m_mandant->GetSrcMandantNr()};
}

Status TControlUebernahme::Kontenrahmen(std::uint32_t& art) {
    art = 0;
    if (const Status has = HatQuelle(); !has.Ok()) return has;
    std::vector<Uebernahmequelle::Jahr> jahre;
    if (const Status read = Uebernahmequelle(*m_mandant).LiesJahre(jahre); !read.Ok()) return read;
    // The last fiscal year decides: 1 gives 3 and 2 gives 4. Any other value, or no year at all,
    // leaves `art` at 0 and ends in the message.
    const std::int32_t kennzeichen = jahre.empty() ? 0 : jahre.back().kennzeichen;
    if (kennzeichen == 1 || kennzeichen == 2) art = kennzeichen == 1 ? 3 : 4;
    if (art) return Status::Done;
    GetMessageQueue().Error() << "Für den Kontenrahmen des Fremdprogramms gibt es kein Standardmodell.";
    return Status::Failed;
}

Status TControlUebernahme::UebernahmeZeilen(QZXMLItem& zeilenstamm, QZXMLItem& auswertungsstamm,
                                            const ControlUebernahmeKK& kreis) {
    if (const Status has = HatQuelle(); !has.Ok()) return has;
    TTsenitSchema schema(kreis.ziel + 1);
    const Status read = schema.Lies(Uebernahmequelle(*m_mandant));
    // Nothing is written until everything has been read, so a failure leaves both items untouched.
    if (!read.Ok()) return read;
    schema.SchreibeZeilen(zeilenstamm);
    schema.SchreibeSchema(auswertungsstamm);
    return read;
}

Status TControlUebernahme::DoUebernahme(TUebParam&, std::int32_t option) {
    const LogGroup zusammen;
    std::vector<ControlUebernahmeKK> kreise;
    // Any option but 0 stops here: the choice is read and checked, but nothing is taken over.
    if (const Status read = GetKostkreise(kreise); !read.Ok() || option != 0) return read;
    std::erase_if(kreise, [](const auto& kreis) { return kreis.ziel == ControlUebernahmeKK::Nirgends; });
    // They are made when they are first needed, and stay whatever happens.
    for (const std::int32_t ziel : {0, 1})
        if (!FindKreis(*m_project, ziel)) return Status::Failed;
    // Kept because the steps may switch the current year, and the project object would hold on to
    // that after a failure.
    const std::int32_t jahr = m_project->GetAktWJ();
    bool vollstaendig = true;
    const Status done = Uebernimm(kreise, vollstaendig);
    // Incomplete is still a success: the data is committed, and only the status tells the caller
    // that something was left out.
    if (done.Ok()) return vollstaendig ? done : Status(Unvollstaendig);
    (void)AnswerFailedReadOf(m_project->GetMandant()->GetBase());
    m_project->SetAktWJ(jahr);
    GetMessageQueue().Error() << "Die Übernahme wurde beendet. Der Mandant bleibt, wie er war.";
    // Unvollstaendig stands for a committed takeover, so a step that returns it as a failure is
    // reported as Failed, like any status that is not negative.
    return done < 0 && done != Unvollstaendig ? done : Status(Status::Failed);
}

Status TControlUebernahme::Uebernimm(const std::vector<ControlUebernahmeKK>& kreise, bool& vollstaendig) {
    Ref<TUebSourceProject> ordner;
    // Every return before Commit gives up the changes made under this unit, including those of
    // steps that succeeded.
    JointUnitOfWork unit = m_project->MitModellen(First::Own);
    Status done = unit.Begun();
    if (done.Ok()) done = m_mandant->GetSourceProject(Kostenrechnung, ordner.Out());
    if (!done.Ok()) return done;
    const Uebernahmequelle quelle(*m_mandant);
    // One run object serves all steps, so what it gathers in one is there for the next, and
    // IsVollstaendig answers for them together.
    Uebernahmelauf lauf(*this, *m_project, quelle, ordner->GetProjectSourcePath(), kreise);
    // The client's type sets the steps and their order. The first that fails ends the run, and its
    // name is reported.
    for (const PtString& schritt : m_mandant->GetType()->GetSteps("Controlling")) {
        done = lauf.Fuehre(schritt);
        if (done.Ok()) continue;
        GetMessageQueue().Error() << "Der Schritt " << schritt << " konnte nicht ausgeführt werden.";
        return done;
    }
    vollstaendig = lauf.IsVollstaendig();
    return unit.Commit();
}

} // namespace zerna
