/*
 * Runs the check over the fiscal years of a unit and, if asked to, mends what can be mended. DoWJs
 * gives up before it touches a year if the master data can't be read or, when mending, if the file
 * is damaged. Then it looks at the detail plans and hands one year after the other to
 * BearbeiteJahr, which checks, mends and commits it in a unit of work of its own, so that a
 * failure in one year doesn't undo another. Ergebnis gathers what was found and mended over the
 * years, and the change log and the returned status are made from it.
 */
#include "reconciliation/kostabstimm.h"

#include "behebung.h"
#include "costcentres/kostenstelle.h"
#include "fwcore/changelog.h"
#include "fwcore/tmandant.h"
#include "jahrespruefung.h"
#include "objectdb/readfailure.h"
#include "planning/detailplanmngr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textlist.h"

#include <algorithm>

inline namespace zerna {

using namespace reconciliation;

namespace {

// Of all fiscal years of a run.
struct Ergebnis {
    bool behebbar = false, nichtBehebbar = false; // what is left
    std::vector<Befundart> behobene;
};

// One text of the change log, written if at least one of these kinds was mended in some year.
struct Korrektur {
    std::vector<Befundart> arten;
    const char* text;
};
// What the change log tells of a run, in its order.
const std::vector<Korrektur>& Korrekturen() {
    static const std::vector<Korrektur> alle = {
        {{Befundart::KeineZahl, Befundart::OhneKostenart, Befundart::StelleFehlt, Befundart::ZeileFehlt},
         "ungültige Werte entfernt"},
        {{Befundart::BelegFehlt}, "Periodenwerte reo2017"},
        {{Befundart::Saldo}, "Saldenkorrektur"},
        {{Befundart::OhneStapel, Befundart::FalscherStapel}, "Wertebelege nach Buchungsstapel"},
        {{Befundart::NichtGebucht}, "Buchungsstapelbelege nach Werte"}};
    return alle;
}

void Protokolliere(TKostKreis& kreis, const Ergebnis& ergebnis) {
    ChangeLogEntry eintrag;
    if (const TMandant* const mandant = kreis.GetProject()->GetMandant())
        eintrag.mandant = mandant->GetMandantNr();
    eintrag.objektart = "Abstimmprogramm";
    // The number counts from 0, so unit 0 is logged as KOST 1.
    eintrag.objekt = PtString("KOST ") + (kreis.GetKostKreisNr() + 1);
    if (ergebnis.nichtBehebbar)
        eintrag.text = "!!! nicht zu behebender Fehler !!!\nKundenberater informieren\n";
    // Goes through the groups and not through the findings, so a text appears once, however many
    // findings or years led to it.
    for (const Korrektur& korrektur : Korrekturen())
        if (std::ranges::find_first_of(ergebnis.behobene, korrektur.arten) != ergebnis.behobene.end())
            AddPart(eintrag.text, korrektur.text, "\n");
    // An entry is written even if its text stayed empty, so a run that mended nothing leaves a
    // trace too.
    ChangeLog::Write(eintrag);
}

// A check never says that something was taken out.
void Melde(const Befund& befund, bool behoben) {
    const bool wirdEntfernt = befund.art == Befundart::KeineZahl || befund.art == Befundart::OhneKostenart;
    if (behoben && wirdEntfernt) {
        // The texts of these two kinds end in a full stop, which is cut off: "gefunden." becomes
        // "gefunden und entfernt."
        GetMessageQueue().Error() << befund.text.Left(befund.text.Length() - 1) << " und entfernt.";
        return;
    }
    GetMessageQueue().Error() << befund.text;
    if (behoben) GetMessageQueue().Error() << befund.behebung;
}

// Mending takes away what has no master data, so all of them must be there.
Status LiesStammdaten(TKostKreis& kreis, Stammnummern& nummern) {
    if (!kreis.GetStammBase(StammZeilen)) {
        GetMessageQueue().Error() << "Keine Stammdatenbank gefunden.";
        return Status::Failed;
    }
    const Status read = nummern.Lies(kreis);
    if (!read.Ok())
        GetMessageQueue().Error() << "Die Stammdaten können nicht gelesen werden. Es wurde nichts geprüft.";
    return read;
}

// The fiscal years are looked at all the same.
Status PruefeDetailplaene(TKostKreis& kreis, bool korrigieren) {
    Ref<TKostWJ> aktuelles;
    if (!kreis.GetKostWJAktuell(aktuelles.Out()).Ok()) return Status::Done;
    const TKostDetailPlanMngr plaene(*aktuelles);
    const Status read = plaene.PruefeSaetze();
    // The plans are reorganised only if PruefeSaetze succeeded. A failure goes back to DoWJs,
    // which remembers it and goes on with the years.
    return korrigieren && read.Ok() ? plaene.CheckAndReorg(true) : read;
}

// Others write before or behind it, so that no posting is half in what it reads.
Status BearbeiteJahr(TKostWJ& wj, const Stammnummern& nummern, bool zahlen, bool korrigieren,
                     Ergebnis& ergebnis) {
    const PtString name = "Das Wirtschaftsjahr " + PtString(wj.GetBeginn().m_sJahr);
    Befunde befunde;
    UnitOfWork unit(wj.GetRecord()->Base(), korrigieren ? Join::Level : Join::Deferred);
    Status done = unit.Begun();
    if (done.Ok()) done = PruefeJahr(wj, nummern, zahlen, befunde);
    // Leaves without a commit and drops the findings made so far, because a check that broke off
    // may call things missing that it has merely not read. A stop gets no message.
    if (!done.Ok()) {
        if (done != Status::Stopped) GetMessageQueue().Error() << name << " konnte nicht geprüft werden.";
        return done;
    }
    const bool behebbar = std::ranges::any_of(befunde.alle, &Befund::behebbar);
    if (behebbar && korrigieren) done = Behebe(wj, befunde);
    if (done.Ok()) done = unit.Commit();
    const bool behoben = korrigieren && done.Ok();
    // Reported only after the commit, because the wording depends on its success. If mending
    // failed, the findings are still listed, but none as mended and none for the change log.
    for (const Befund& befund : befunde.alle) {
        (befund.behebbar ? ergebnis.behebbar : ergebnis.nichtBehebbar) = true;
        Melde(befund, behoben && befund.behebbar);
        if (behoben && befund.behebbar) ergebnis.behobene.push_back(befund.art);
    }
    if (!done.Ok()) GetMessageQueue().Error() << name << " blieb, wie es war.";
    return done;
}

} // namespace

Status KostAbstimm::DoWJs(bool zahlen, std::int32_t jahr) {
    if (const Status sieht = PruefeGesamtsicht(*m_kreis.GetMandantBase(), "Das Abstimmprogramm zeigt");
        !sieht.Ok())
        return sieht;
    const LogGroup zusammen;
    PtBase& base = *m_kreis.GetMandantBase();
    // What a damaged index leaves out would look lost, and its values would go.
    if (m_korrigieren && !base.CheckFile().Ok()) {
        GetMessageQueue().Error() << "Es wurde nichts geprüft, denn die Datei ist beschädigt.";
        return AnswerFailedReadOf(base);
    }
    Ergebnis ergebnis;
    Status done;
    if (!m_kreis.IsNew()) {
        Stammnummern nummern;
        if (const Status read = LiesStammdaten(m_kreis, nummern); !read.Ok()) return read;
        done = PruefeDetailplaene(m_kreis, m_korrigieren);
        for (const Ref<TKostWJ>& wj : std::vector(m_kreis.AlleWJ())) {
            // `jahr` counts from 0 and the numbers of the years from 1: 0 picks the year with
            // number 1, and a negative value picks all of them.
            if (jahr >= 0 && jahr != wj->GetNummer() - 1) continue;
            const Status bearbeitet = BearbeiteJahr(*wj, nummern, zahlen, m_korrigieren, ergebnis);
            done |= bearbeitet;
            // A year that failed is remembered in `done` and the next one is still tried; only a
            // stop ends the loop.
            if (bearbeitet == Status::Stopped) break;
        }
    }
    done |= AnswerFailedReadOf(base); // the next check reads anew
    // Also after a stop or a failed year, because years before it may have been committed already.
    if (m_korrigieren) Protokolliere(m_kreis, ergebnis);
    if (ergebnis.nichtBehebbar)
        GetMessageQueue().Error()
            << "Beim Abstimmprogramm sind Fehler aufgetreten, die nicht automatisch korrigiert werden "
               "können. Bitte senden Sie dieses Protokoll an Ihren zuständigen Systembetreuer.";
    if (!done.Ok()) return done;
    if (ergebnis.nichtBehebbar) return NichtBehebbar;
    // When mending, a fixable finding was either mended or has made `done` a failure above, so
    // only a check answers Behebbar.
    return ergebnis.behebbar && !m_korrigieren ? Behebbar : Status::Done;
}

} // namespace zerna
