/*
 * Carries out or checks the consolidation of member units into a group, one fiscal year of the
 * group after the other. Beginne finds the years and opens the members; FindeTeilnahmen then pairs
 * each year with the units that fit it. A consolidating year replaces what earlier runs brought,
 * inside its own unit of work, so one year can fail while others are kept. A check compares the
 * same pairs instead. Messages and gaps gather in m_protokoll, and a gap turns an otherwise good
 * run into a failed one. At the end stand the calls by which TKostKonsolidierung starts a run.
 */
#include "konsolidierungslauf.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "fwcore/progress.h"
#include "fwcore/qzmanager.h"
#include "gruppenstamm.h"
#include "istuebernahme.h"
#include "objectdb/readfailure.h"
#include "planuebernahme.h"
#include "rows/zeilenverwaltung.h"
#include "stammabgleich.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>

inline namespace zerna {
namespace consolidation {

namespace {

PtString Monatstext(const PtDate& datum) {
    return StrmFmt(datum, 5).Text();
}

PtString Jahrestext(const TKostWJ& wj) {
    return "Wirtschaftsjahr " + Monatstext(wj.GetBeginn()) + " bis " + Monatstext(wj.GetEnde());
}

// "03.2024", or "Plan ab 01.2024".
PtString Wertname(const TKostWJ& wj, std::int32_t index, std::int32_t monat) {
    // Indexes from Wertindex::Plan upwards are plans, and the distance is the number of the
    // alternative, 0 being the plain plan. Below that, monat counts from the start of the year:
    // with a year from 01.2024, 2 gives 03.2024.
    const std::int32_t alternative = index - Wertindex::Plan;
    if (alternative >= 0)
        return (alternative ? "Alternativplan " + PtString(alternative) : PtString("Plan")) + " ab " +
               Monatstext(wj.GetBeginn());
    return monat == TKostElementWerte::Vortrag ? PtString("Vortrag")
                                               : Monatstext(TMonatJahr::Verschoben(wj.GetBeginn(), monat));
}

// A check compares what is there.
Konsolidierungsauftrag Bereinigt(Konsolidierungsauftrag auftrag) {
    // Both ends are cut to their month, because FindeJahre compares them with months.
    auftrag.von = auftrag.von.Monat();
    auftrag.bis = auftrag.bis.Monat();
    if (auftrag.pruefen) {
        // A check needs the actual values even if the order didn't ask for them, and must not
        // create cost types or cost centres.
        auftrag.ist = true;
        auftrag.plan = auftrag.anlageKoA = auftrag.anlageKSt = false;
    }
    std::vector<std::int32_t>& alternativen = auftrag.alternativen;
    // Negative ids go, and sorting has to come before unique, which only drops equal neighbours:
    // {3, -1, 0, 3} becomes {0, 3}. An empty list becomes {0}, so there is at least one
    // alternative to work with.
    std::erase_if(alternativen, [](std::int32_t id) { return id < 0; });
    std::ranges::sort(alternativen);
    alternativen.erase(std::ranges::unique(alternativen).begin(), alternativen.end());
    if (alternativen.empty()) alternativen.push_back(0);
    return auftrag;
}

} // namespace

// The order is cleaned once, here, and the methods below rely on that form. One object serves one
// run: Beginne appends to m_jahre and m_toechter without clearing them.
Konsolidierungslauf::Konsolidierungslauf(TKostKreis& kreis,
                                         const std::vector<Ref<TKostKonsMandant>>& mandanten,
                                         const Konsolidierungsauftrag& auftrag)
    : m_kreis(kreis)
    , m_mandanten(mandanten)
    , m_auftrag(Bereinigt(auftrag)) {}

Status Konsolidierungslauf::Laufe() {
    // This and the progress scope are named locals so that they last until the run returns.
    const LogGroup zusammen;
    const ProgressScope anzeige(m_auftrag.pruefen ? "Prüfe Konsolidierung:" : "Konsolidierung:");
    Status done = Beginne();
    // Needs the members that Beginne has opened, and comes before the first year so that a refused
    // plan changes nothing.
    if (done.Ok()) done = PruefeAlternativen();
    if (!done.Ok()) return done;
    MeldeAuftrag();
    for (const Ref<TKostWJ>& wj : m_jahre) {
        const Status jahr = m_auftrag.pruefen ? PruefeJahr(*wj) : KonsolidiereJahr(*wj);
        // A failed year is remembered but doesn't keep the later ones from being tried. Only a
        // stop by the user ends the loop, and years committed before it stay.
        done |= jahr;
        if (jahr == Status::Stopped) break;
    }
    // Should this fail, the years are marked, and the next one who opens the client does it.
    if (!m_auftrag.pruefen) (void)m_kreis.UpdateVortrag2(0, false, false);
    // Years may have been committed and the run still answers Failed, if something was left out of
    // them.
    return done.Ok() && m_protokoll.IsUnvollstaendig() ? Status(Status::Failed) : done;
}

Status Konsolidierungslauf::FindeTeilnehmer(std::vector<Ref<TKostKonsMandant>>& out) {
    // Opens the members just as a full run does, but only asks who would take part.
    if (const Status begun = Beginne(); !begun.Ok()) return begun;
    // A member can take part with several units and in several years; the set keeps its number
    // once, and the result follows the order of m_mandanten.
    std::set<std::uint32_t> teilnehmer;
    for (const Ref<TKostWJ>& wj : m_jahre)
        for (const Teilnahme& teilnahme : FindeTeilnahmen(*wj))
            teilnehmer.insert(teilnahme.mitglied.Mandant());
    std::ranges::copy_if(m_mandanten, std::back_inserter(out), [&](const Ref<TKostKonsMandant>& mandant) {
        return teilnehmer.contains(mandant->GetNummer());
    });
    return Status::Done;
}

// --- before the first year

Status Konsolidierungslauf::Beginne() {
    // The conditions on the group itself come first, so that no member is opened for a run that
    // can't take place.
    Status ready = PruefeGesamtsicht(*m_kreis.GetMandantBase(), "Eine Konsolidierung betrifft");
    if (ready.Ok()) ready = FindeJahre();
    if (!ready.Ok()) return ready;
    if (!HauswaehrungOf(*m_kreis.GetProject())) {
        GetMessageQueue().Error() << "Die Hauswährung der Konsolidierung ist nicht bekannt.";
        return Status::Failed;
    }
    for (const Ref<TKostKonsMandant>& mandant : m_mandanten) { // all that can't be read are named
        m_toechter.push_back(std::make_unique<Tochter>(*mandant));
        Status opened = m_toechter.back()->Oeffne();
        // Units can only be chosen in a member that could be opened.
        if (opened.Ok()) opened = m_toechter.back()->WaehleKreise(m_kreis, m_protokoll);
        ready |= opened;
    }
    // Asked after the units are chosen, so that a list that ended early while choosing them counts
    // as well.
    ready |= Gelesen();
    // Every ordered pair is passed, a member with itself included.
    for (const std::unique_ptr<Tochter>& tochter : m_toechter)
        for (const std::unique_ptr<Tochter>& andere : m_toechter) tochter->MeldeDoppelte(*andere);
    if (!ready.Ok()) GetMessageQueue().Error() << "Die Konsolidierung bleibt, wie sie war.";
    return ready;
}

// Lists that end early don't fail by themselves, so the databases are asked afterwards. A member
// that couldn't be opened has no project and is passed over.
Status Konsolidierungslauf::Gelesen() const {
    Status read = AnswerFailedReadOf(*m_kreis.GetMandantBase());
    for (const std::unique_ptr<Tochter>& tochter : m_toechter)
        if (tochter->Projekt()) read |= AnswerFailedReadOf(tochter->Projekt()->GetMandant()->GetBase());
    return read;
}

// A closing period is no month that members have values in.
Status Konsolidierungslauf::FindeJahre() {
    const auto hatJahr = [&](const PtDate& monat) {
        Ref<TKostWJ> wj;
        return monat.m_bMonat <= 12 && m_kreis.GetKostWJAt(monat, wj.Out()).Ok();
    };
    // At least one end of the period has to lie in a fiscal year. With years 2022 and 2023 only,
    // 01.2021 to 12.2024 finds none, though it spans both.
    if (hatJahr(m_auftrag.von) || hatJahr(m_auftrag.bis))
        std::ranges::copy_if(m_kreis.AlleWJ(), std::back_inserter(m_jahre), [&](const Ref<TKostWJ>& wj) {
            // A year counts if it overlaps the period at all: with calendar years, 11.2023 to
            // 02.2024 takes both 2023 and 2024.
            return wj->GetBeginn().Monat() <= m_auftrag.bis && m_auftrag.von <= wj->GetEnde().Monat();
        });
    if (m_jahre.empty() || m_auftrag.bis < m_auftrag.von) {
        GetMessageQueue().Error() << "Kein Wirtschaftsjahr!";
        return Status::Failed;
    }
    // Relies on the years being in ascending order. If the last ends in 12.2024 and the period in
    // 03.2025, 01.2025 is named as the first month missing, and the run goes on with the years
    // there are.
    const PtDate danach = TMonatJahr::Verschoben(m_jahre.back()->GetEnde().Monat(), 1);
    if (danach <= m_auftrag.bis)
        m_protokoll.Vermisse("Die Konsolidierung hat noch kein Wirtschaftsjahr ab " + Monatstext(danach) +
                             ". Spätere Monate fehlen.");
    return Status::Done;
}

Status Konsolidierungslauf::PruefeAlternativen() const {
    if (!m_auftrag.plan) return Status::Done;
    for (const std::int32_t id : m_auftrag.alternativen) {
        if (!m_kreis.GetProject()->NimmtPlanwerte(id)) return Status::Failed;
        Status sichtbar = m_kreis.PruefeSimulation(id);
        // Every unit is asked about the alternative it would really contribute, which Alternative
        // derives from the group's id. The first refusal is kept and ends the run.
        for (const std::unique_ptr<Tochter>& tochter : m_toechter)
            for (const Mitglied& mitglied : tochter->Kreise())
                if (sichtbar.Ok()) sichtbar = mitglied.kreis.PruefeSimulation(mitglied.Alternative(id));
        if (!sichtbar.Ok()) return sichtbar;
    }
    return Status::Done;
}

void Konsolidierungslauf::MeldeAuftrag() const {
    const auto info = [](const PtString& text) { GetMessageQueue().Info() << text; };
    // Unit numbers count from 0 inside and from 1 in messages, so unit 0 appears as "KOST 1".
    const PtString wann = " für " + Monatstext(m_auftrag.von) + " bis " + Monatstext(m_auftrag.bis),
                   kost = "KOST " + PtString(m_kreis.GetKostKreisNr() + 1);
    if (m_auftrag.pruefen) return info("Konsolidierungsprüfung in " + kost + wann);
    info("Konsolidierung für " + kost + wann);
    if (m_auftrag.ist) info("mit Istdatenübernahme");
    if (m_auftrag.plan) info("mit Plandatenübernahme");
    if (m_auftrag.anlageKoA) info("mit automatischer Anlage der Kostenarten");
    if (m_auftrag.anlageKSt) info("mit automatischer Anlage der Kostenstellen");
    if (m_auftrag.abgleichBez) info("mit Abgleich der Kostenstellen-Bezeichnungen");
    if (!m_auftrag.plan) return;
    for (const std::int32_t id : m_auftrag.alternativen) {
        Alternativplan plan;
        (void)m_kreis.GetProject()->GetSimulationProp(plan, id);
        info("Es wird der Alternativplan: " + plan.name + "(Index " + PtString(id) + ") konsolidiert.");
        info("Beteiligt sind");
        for (const std::unique_ptr<Tochter>& tochter : m_toechter) {
            // Such a member is left out of every year by FindeTeilnahmen, so it isn't named as
            // taking part.
            if (!HasWaehrungVon(*tochter->Projekt(), m_kreis)) continue;
            // An answer other than id means that the member doesn't have this alternative; the
            // second call then overwrites plan with its alternative 0.
            if (tochter->Projekt()->GetSimulationProp(plan, id) != id)
                (void)tochter->Projekt()->GetSimulationProp(plan, 0); // which it counts with
            info("Mandant " + PtString(tochter->Nummer()) + ": " + plan.name);
        }
    }
}

// --- who takes part in a year

namespace {

// Why a unit with these years can't be added up in one of the group; empty where it can.
PtString Ausschlussgrund(const Mitglied& mitglied, const std::vector<Ref<TKostWJ>>& jahre,
                         const TKostWJ& wj) {
    const PtString wer = "Der Tochtermandant " + PtString(mitglied.Mandant());
    // The currency comes first, as it rules the unit out whatever its years look like.
    if (!HasWaehrungVon(*mitglied.kreis.GetProject(), *wj.GetKreis()))
        return wer + " hat eine abweichende Hauswährung und kann deshalb nicht konsolidiert werden.";
    // Exactly one year of the unit may meet the group's, and it has to match. Two short years
    // within one of the group's exclude the unit.
    if (jahre.size() == 1 && PassenZusammen(*jahre.front(), wj)) return {};
    return wer +
           " wird nicht mit konsolidiert. Es wurden abweichende Wirtschaftsjahrdaten gefunden. Das "
           "betrifft das " +
           Jahrestext(wj) + ".";
}

} // namespace

// Pairs every unit that can be added up with its one matching year. The reasons for leaving others
// out are reported on the way, so each call reports them again; a run calls this once per year.
std::vector<Konsolidierungslauf::Teilnahme> Konsolidierungslauf::FindeTeilnahmen(TKostWJ& wj) {
    std::vector<Teilnahme> teilnahmen;
    for (const std::unique_ptr<Tochter>& tochter : m_toechter) {
        for (const Mitglied& mitglied : tochter->Kreise()) {
            const std::vector<Ref<TKostWJ>> jahre = JahreIn(mitglied.kreis, wj);
            if (jahre.empty()) continue; // the company wasn't there yet, or is no more
            if (const PtString grund = Ausschlussgrund(mitglied, jahre, wj); !grund.IsEmpty()) {
                m_protokoll.Melde(grund);
                Vermisse(mitglied, jahre, wj);
                continue;
            }
            TKostWJ& jahr = *jahre.front();
            if (m_auftrag.ist) tochter->MeldeOffeneStapel(jahr, m_auftrag, m_protokoll);
            // The distance in months between the two starts: 0 if both begin in the same month, 6
            // if the unit's year begins half a year later.
            const std::int32_t versatz = TMonatJahr(jahr.GetBeginn()) - TMonatJahr(wj.GetBeginn());
            teilnahmen.push_back({mitglied, {jahre.front(), wj, versatz, wj.GetNummer() == 1}});
        }
    }
    return teilnahmen;
}

// A unit is left out. That matters where it has something.
void Konsolidierungslauf::Vermisse(const Mitglied& mitglied, const std::vector<Ref<TKostWJ>>& jahre,
                                   const TKostWJ& wj) {
    // Only what would have been taken over is looked at: cost types and statistical rows, and cost
    // centres that aren't areas and have a target in the group. ziel just receives the target and
    // isn't used further.
    std::vector<std::uint32_t> zeilen, stellen;
    for (const Ref<TKostZeile>& zeile : mitglied.kreis.GetZeilenVerwaltung()->Alle())
        if (zeile->IsKostenart() || zeile->IsStatistik()) zeilen.push_back(zeile->GetNummer());
    std::uint32_t ziel = 0;
    for (const Ref<TKostStelle>& stelle : mitglied.kreis.GetStellenVerwaltung()->Alle())
        if (!stelle->IsBereich() &&
            mitglied.einstellungen.GetDestKSt(ziel, mitglied.kreisNr, stelle->GetNummer()).Ok())
            stellen.push_back(stelle->GetNummer());
    // The run counts as incomplete only if one of the unit's years has values there; an empty unit
    // is no gap.
    for (const Ref<TKostWJ>& jahr : jahre)
        if (!StellenMitWerten(mitglied, *jahr, m_auftrag, wj.GetNummer() == 1, zeilen, stellen).empty())
            m_protokoll.Vermisse();
}

// --- a year

Status Konsolidierungslauf::Zeige(const Teilnahme& teilnahme) {
    QZManager* const manager = GetCurrentQZManager();
    std::size_t schritte = 0;
    // One step for each unit in each year. With 2 units and 3 years there are 6, and the third
    // call shows 2 * 100 / 6 = 33. Units left out of a year take no step, so the display may end
    // below 100.
    for (const std::unique_ptr<Tochter>& tochter : m_toechter)
        schritte += tochter->Kreise().size() * m_jahre.size();
    const auto prozent = static_cast<std::int32_t>(m_schritt++ * 100 / schritte);
    const PtString text = "Konsolidierung: Mandant " + PtString(teilnahme.mitglied.Mandant());
    // Without a manager nobody can stop the run, so it goes on.
    return !manager || manager->ShowProgress(text, prozent) ? Status::Done : Status::Stopped;
}

Gruppenstamm Konsolidierungslauf::StammFuer(const std::vector<Teilnahme>& teilnahmen) {
    Gruppenstamm stamm(m_kreis, m_auftrag, m_protokoll);
    // All units are noted before the first is matched, so that the report and the matching rest on
    // the whole group.
    for (const Teilnahme& teilnahme : teilnahmen) stamm.MerkeStatistik(teilnahme.mitglied.kreis);
    stamm.MeldeVerbotene();
    return stamm;
}

Konsolidierungslauf::Fruehere Konsolidierungslauf::FindeFruehere(TKostWJ& wj,
                                                                 const Konsolidierungsauftrag& monate,
                                                                 const Planuebernahme& ohneBelege) {
    Fruehere fruehere;
    // Collects what the group already holds of each unit in this year, as pairs of value index and
    // month. Nothing is changed here.
    if (monate.ist)
        for (const auto& [kreis, gebuchte] : Istuebernahme(wj, monate).FruehereMonate())
            for (const std::int32_t monat : gebuchte) fruehere[kreis].emplace(Wertindex::Ist, monat);
    for (const auto& [von, perioden] : ohneBelege.Ersetzte())
        for (std::size_t periode = 0; periode < perioden.size(); ++periode)
            if (perioden[periode])
                fruehere[von.first].emplace(
                    von.second, von.second == Wertindex::Ist ? static_cast<std::int32_t>(periode) : 0);
    return fruehere;
}

// Who has deleted the fiscal year since can't bring again what the group has of it.
std::set<Tochterkreis> Konsolidierungslauf::MeldeGeloeschte(TKostWJ& wj, const Fruehere& fruehere) const {
    std::set<Tochterkreis> geloeschte;
    for (const std::unique_ptr<Tochter>& tochter : m_toechter)
        for (const Mitglied& mitglied : tochter->Kreise()) {
            // Concerns units that still exist in a member and have left values here, but no longer
            // have a year that meets this one. Running on would delete those values with nothing
            // to replace them.
            if (!fruehere.contains(mitglied.Herkunft()) || !JahreIn(mitglied.kreis, wj).empty()) continue;
            GetMessageQueue().Error() << Kreisname(mitglied.Herkunft()) << " hat das " << Jahrestext(wj)
                                      << " nicht mehr, aus dem hier Werte stehen.";
            geloeschte.insert(mitglied.Herkunft());
        }
    return geloeschte;
}

// Those that earlier runs brought something of, and this one doesn't: a sentence for each, with what goes.
std::vector<PtString> Konsolidierungslauf::NenneEhemalige(const TKostWJ& wj,
                                                          const std::vector<Teilnahme>& teilnahmen,
                                                          Fruehere fruehere) {
    // fruehere is a copy, so units that take part again can be struck out; what remains comes from
    // those that don't.
    for (const Teilnahme& teilnahme : teilnahmen) fruehere.erase(teilnahme.mitglied.Herkunft());
    std::vector<PtString> ehemalige;
    for (const auto& [kreis, werte] : fruehere) {
        PtString liste;
        for (const auto& [index, monat] : werte) AddPart(liste, Wertname(wj, index, monat), ", ");
        ehemalige.push_back(Kreisname(kreis) +
                            " wird nicht mehr konsolidiert. Seine Werte sind nicht mehr enthalten: " + liste);
    }
    return ehemalige;
}

Status Konsolidierungslauf::KonsolidiereJahr(TKostWJ& wj) {
    std::vector<Teilnahme> teilnahmen = FindeTeilnahmen(wj);
    // The check for deleted years looks at the whole fiscal year, even if the order covers only
    // some of its months.
    const Konsolidierungsauftrag ganzesJahr{.von = wj.GetBeginn().Monat(), .bis = wj.GetEnde().Monat()};
    JointUnitOfWork arbeit = m_kreis.GetProject()->MitModellen(First::Shared);
    Planuebernahme plan(wj, m_auftrag);
    Status done = arbeit.Begun();
    // Has to be read before Uebernimm, which deletes the earlier values. The sentences are held
    // back until the commit, since they aren't true if the year stays as it was.
    const std::vector<PtString> ehemalige =
        NenneEhemalige(wj, teilnahmen, FindeFruehere(wj, m_auftrag, plan));
    if (done.Ok() && !MeldeGeloeschte(wj, FindeFruehere(wj, ganzesJahr, plan)).empty()) done = Status::Failed;
    if (done.Ok()) done = Uebernimm(wj, teilnahmen, plan);
    // Asked just before the commit, so that figures from a list that ended early are never kept.
    if (done.Ok()) done = Gelesen();
    if (done.Ok()) done = arbeit.Commit();
    // Stays true once any year has been committed, whatever happens to later ones.
    m_geschrieben |= done.Ok();
    if (plan.HatAusgelassen()) m_protokoll.Vermisse();
    if (done.Ok()) {
        for (const PtString& text : ehemalige) m_protokoll.Melde(text);
        if (!ehemalige.empty() && !m_toechter.empty()) m_protokoll.Vermisse(); // who ends it wants it so
    }
    // Told of the outcome in either case, after the last message of the year.
    m_protokoll.Beende(done.Ok());
    if (!done.Ok()) GetMessageQueue().Error() << "Das " << Jahrestext(wj) << " bleibt, wie es war.";
    return done;
}

Status Konsolidierungslauf::Uebernimm(TKostWJ& wj, std::vector<Teilnahme>& teilnahmen, Planuebernahme& plan) {
    Istuebernahme ist(wj, m_auftrag);
    // The earlier values go first, or a repeated run would count them twice.
    Status done = m_auftrag.ist ? ist.LoescheFruehere() : Status();
    if (!done.Ok()) return done;
    Gruppenstamm stamm = StammFuer(teilnahmen);
    Buchungslauf lauf(wj);
    // Each unit's rows and cost centres are brought into line before its values, which need a
    // target in the group. Actual values are taken over unit by unit, whereas plan values are only
    // collected here.
    for (Teilnahme& teilnahme : teilnahmen) {
        if (done.Ok()) done = Zeige(teilnahme);
        if (!done.Ok()) return done;
        Stammabgleich(stamm, teilnahme.mitglied, teilnahme.jahre).Ordne();
        if (m_auftrag.ist) done = ist.Uebernimm(lauf, teilnahme.mitglied, teilnahme.jahre);
        if (done.Ok()) done = plan.Sammle(teilnahme.mitglied, teilnahme.jahre);
    }
    // Plan values are written once, after the last unit, from what all of them contributed. The
    // postings are committed last, so a stop or failure before that returns without them.
    if (done.Ok()) done = plan.Schreibe(lauf);
    return done.Ok() ? lauf.Commit() : done;
}

Status Konsolidierungslauf::PruefeJahr(TKostWJ& wj) {
    std::vector<Teilnahme> teilnahmen = FindeTeilnahmen(wj);
    Istuebernahme ist(wj, m_auftrag);
    Planuebernahme ohneBelege(wj, m_auftrag);
    Gruppenstamm stamm = StammFuer(teilnahmen);
    const std::set<Tochterkreis> geloeschte = MeldeGeloeschte(wj, FindeFruehere(wj, m_auftrag, ohneBelege));
    // Unlike a consolidating year, a check goes on after a deleted year or a difference, so that
    // one run shows them all. Only a stop ends it early.
    Status result = geloeschte.empty() ? Status::Done : Status::Failed;
    for (Teilnahme& teilnahme : teilnahmen) {
        if (const Status shown = Zeige(teilnahme); !shown.Ok()) return shown;
        Stammabgleich(stamm, teilnahme.mitglied, teilnahme.jahre).Ordne();
        result |= ist.Pruefe(teilnahme.mitglied, teilnahme.jahre);
        result |= ohneBelege.Sammle(teilnahme.mitglied, teilnahme.jahre);
    }
    // This and the comparison of the collected values need every unit to have been through the
    // loop. The units already reported for a deleted year are passed along.
    result |= ist.PruefeUebrige(geloeschte);
    result |= ohneBelege.Pruefe();
    return result |= Gelesen();
}

} // namespace consolidation

// --- for the host

Status TKostKonsolidierung::Konsolidiere(const Konsolidierungsauftrag& auftrag) {
    if (!m_gelesen.Ok()) return m_gelesen; // who is missing in the list would lose his figures
    consolidation::Konsolidierungslauf lauf(m_kreis, m_mandanten, auftrag);
    // The cleaned order is kept, and Save2DB later takes its four switches from it.
    m_auftrag = lauf.Auftrag();
    const Status done = lauf.Laufe();
    // Read even after a failure, because earlier years may have been committed.
    m_geschrieben = lauf.HatGeschrieben();
    return done;
}

Status TKostKonsolidierung::FillAktKonsolidMandant(const PtDate& von, const PtDate& bis,
                                                   std::vector<Ref<TKostKonsMandant>>& out) {
    // An incomplete list would give an incomplete answer, so the failed read is returned and out
    // stays untouched.
    if (!m_gelesen.Ok()) return m_gelesen;
    return consolidation::Konsolidierungslauf(m_kreis, m_mandanten, {.von = von, .bis = bis})
        .FindeTeilnehmer(out);
}

} // namespace zerna
