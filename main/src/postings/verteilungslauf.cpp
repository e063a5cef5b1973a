// The distribution of a month: what the financial accounting and the payroll posted without a cost centre
// goes to those that the distribution keys name. All of it, or nothing.
#include "postings/verteilungslauf.h"

#include "corestore/kontonummer.h"
#include "costcentres/stellenverwaltung.h"
#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "postings/herkunftstext.h"
#include "postings/verteilung.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "rows/kostart.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"
#include "values/wertquelle.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

inline namespace zerna {

using namespace postings;

namespace {

using Eintrag = sProtoVerteilEntry;

constexpr std::int32_t nichtMoeglich = -20;
constexpr std::int32_t schritte = 40;

// Whoever has a batch open is done with it soon.
Status NichtMoeglich(Status grund) {
    return grund == Status::Locked ? grund : Status(nichtMoeglich);
}

// A cost centre of 0 means none. The query is returned open, so that IsVerteilt can narrow it
// further.
PtQuery<KostBeleg> OhneStelle(const KostBuchungsStapel& stapel) {
    return PtQuery<KostBeleg>()
        .Set(&KostBeleg::m_TopfIDWJ, stapel.m_TopfIDWJ) // the index begins with it
        .Set(&KostBeleg::m_KostenStelle, 0);
}
bool IsVerteilbar(const KostBuchungsStapel& stapel) {
    return stapel.m_Herkunft == Fibu || stapel.m_Herkunft == Lohn;
}
// A posting without cost centre. Nobody knows who should get hours.
bool WirdVerteilt(const KostBuchungsStapel& stapel, const KostBeleg& beleg) {
    return IsVerteilbar(stapel) && beleg.m_WerteArt != Belegwert::Menge;
}

// Lies over the values while the run posts, so that a key weighs by what the others before it posted.
class Gebuchte : public Wertauflage {
public:
    using Wertauflage::Wertauflage;

    // Keeps a pointer to the values, not a copy, so later postings of the run to this centre show
    // through it. Lines add up over the calls, while the pointer is simply set again.
    void Add(const TKostWerteKSt& werte, std::uint32_t kst, std::uint32_t zeile) {
        Stelle& stelle = m_stellen[kst];
        stelle.werte = &werte;
        stelle.zeilen.insert(zeile);
        SetGeaendert(kst);
    }

    Werteblock Read(std::uint32_t kst, std::uint32_t zeile, std::int32_t index) const override {
        const auto found = m_stellen.find(kst);
        // Only actual values of lines that the run has posted on come from it. Everything else is
        // read from the layer below.
        if (index != Wertindex::Ist || found == m_stellen.end() || !found->second.zeilen.contains(zeile))
            return Darunter().Read(kst, zeile, index);
        const auto werte = found->second.werte->GetWerte(zeile, index);
        // A line posted on but without values gives null and doesn't fall back to the layer below,
        // which would show the state before the run.
        return werte ? std::make_shared<TKostElementWerte::Block>(*werte) : nullptr;
    }

protected:
    // Lets lines be found that only this run has posted on.
    std::vector<std::uint32_t> EigeneZeilen(std::uint32_t kst) const override {
        const auto found = m_stellen.find(kst);
        if (found == m_stellen.end()) return {};
        return {found->second.zeilen.begin(), found->second.zeilen.end()};
    }

private:
    struct Stelle {
        const TKostWerteKSt* werte = nullptr; // held by the run
        std::set<std::uint32_t> zeilen;
    };
    std::map<std::uint32_t, Stelle> m_stellen;
};

// How many postings without cost centre a batch has that are not distributed.
using Uebrige = std::map<PtObjectId, std::int32_t>;

// Postings without cost centre that go the same way.
struct Gruppe {
    Eintrag eintrag;
    Uebrige buchungen{}; // that it is made of, until they are distributed
    // Empty if no key fits. Sammle counts that as a finding, and the run then ends before anything
    // is distributed.
    Ref<TKostVerteilung> schluessel;
    // What it says of the month. To read it between postings would hold these up.
    Verteilregel regel{};
    std::vector<Empfaenger> empfaenger{};
};

// What a month has to distribute, by source, account and cost type. Units that tell no sub-accounts apart
// have no use for their keys.
class Vorrat {
public:
    Vorrat(TKostKreis& kreis, const PtDate& monat)
        : m_kreis(kreis)
        , m_monat(monat)
        , m_schluessel(kreis)
        , m_mitUnterkonto(kreis.IsKontozuordnungFeinsteuerung()) {}

    // How many postings can't be distributed; the user is told of each. Negative where they can't be read.
    std::int32_t Sammle(PtOnDemandSet<KostBuchungsStapel>& stapel);
    // Those of lower stages first.
    std::vector<Gruppe> Gruppen() const;
    // Quantities, and what neither the financial accounting nor the payroll posted.
    const Uebrige& NieVerteilte() const { return m_nieVerteilte; }

private:
    using Kennung = std::tuple<std::int32_t, double, double, std::uint32_t>;

    std::int32_t Add(const KostBuchungsStapel& stapel, const KostBeleg& beleg);
    Gruppe Neu(const Kennung& kennung) const;

    TKostKreis& m_kreis;
    PtDate m_monat;
    TKostVerteilungen m_schluessel;
    bool m_mitUnterkonto;
    // The order of its keys decides the order of the groups within a stage.
    std::map<Kennung, Gruppe> m_gruppen;
    Uebrige m_nieVerteilte;
};

// Collects the findings instead of stopping at the first, so that the user sees them together.
// Without any key there is one finding for that and one more for each posting: three postings give
// four.
std::int32_t Vorrat::Sammle(PtOnDemandSet<KostBuchungsStapel>& stapel) {
    std::int32_t befunde = 0;
    if (m_schluessel.IsEmpty()) {
        GetMessageQueue().Error() << "Es liegt keine Verteilungsanweisung vor.";
        ++befunde;
    }
    TProgress progress("Prüfung der Buchungsstapel", stapel.Count(), schritte);
    const Status gelesen = Jeden(stapel, [&](const KostBuchungsStapel& each) -> Status {
        // Stopping counts as a failure for Jeden, which ends both loops, and comes back as its
        // code instead of the number of findings.
        if (!progress.Step()) return Status::Stopped;
        PtOnDemandSet<KostBeleg> belege;
        const Status asked = each.m_setKostBelege.Query(OhneStelle(each), belege);
        if (!asked.Ok()) return asked;
        return Jeden(belege, [&](const KostBeleg& beleg) -> Status {
            // Hours in a batch of the financial accounting or the payroll count as never
            // distributed and still go through Add, so that a missing key for their account is
            // noticed as well.
            if (!WirdVerteilt(each, beleg)) ++m_nieVerteilte[each.Id()];
            if (IsVerteilbar(each)) befunde += Add(each, beleg);
            return Status::Done;
        });
    });
    return gelesen.Ok() ? befunde : std::int32_t{gelesen};
}

// Called once for each group, so its message about the cost type comes once, however many postings
// share it.
Gruppe Vorrat::Neu(const Kennung& kennung) const {
    Gruppe gruppe;
    Eintrag& eintrag = gruppe.eintrag;
    // The group starts with what identifies it; amount and postings are added by Add.
    std::tie(eintrag.nQuelle, eintrag.dKonto, eintrag.dUnterkonto, eintrag.ulKostenArt) = kennung;
    (void)m_schluessel.ExternalGet(gruppe.schluessel.Out(), eintrag.nQuelle, eintrag.dKonto,
                                   eintrag.dUnterkonto);
    if (gruppe.schluessel) {
        eintrag.nStufe = gruppe.schluessel->GetStufe();
        // Rule and recipients are taken for the month of the run, not for today.
        gruppe.regel = gruppe.schluessel->GetVerteilProps(m_monat).ImLauf(m_kreis);
        gruppe.empfaenger = gruppe.schluessel->GetKstBezuege(m_monat);
    }
    Ref<TKostZeile> zeile;
    (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(eintrag.ulKostenArt));
    if (zeile && zeile->IsKostenart()) {
        eintrag.strKostenArt = zeile->GetBezeichnung(-1);
        eintrag.dFixProzent = Fixanteil::Of(*zeile).prozent;
    } else {
        GetMessageQueue().Error() << "Zeile mit Nummer " << eintrag.ulKostenArt
                                  << (zeile ? " ist keine Kostenart." : " nicht gefunden.");
        // The 0 marks the group as unusable: Add counts a finding for each of its postings, which
        // keeps the run from distributing them.
        eintrag.ulKostenArt = 0;
    }
    return gruppe;
}

std::int32_t Vorrat::Add(const KostBuchungsStapel& stapel, const KostBeleg& beleg) {
    // In a unit that doesn't tell sub-accounts apart, postings on 4000 with sub-account 1 and with
    // 2 fall into one group with sub-account 0.
    const Kennung kennung{stapel.m_Herkunft == Lohn ? TKostVerteilung::Lohnart : TKostVerteilung::Fibukonto,
                          beleg.m_dKonto, m_mitUnterkonto ? beleg.m_dUnterkonto : 0, beleg.m_KostenArt};
    const auto found = m_gruppen.find(kennung);
    Gruppe& gruppe = found != m_gruppen.end() ? found->second : m_gruppen[kennung] = Neu(kennung);
    // Postings of 100 and 50 in one batch and 30 in another make a group of 180, with a count of 2
    // for the first batch and 1 for the second. Hours are left out of both.
    if (WirdVerteilt(stapel, beleg)) {
        gruppe.eintrag.dBetrag += beleg.m_Betrag;
        ++gruppe.buchungen[stapel.Id()];
    }
    if (!gruppe.schluessel)
        GetMessageQueue().Error() << "In Stapel: " << stapel.m_ObjektBezeichnung
                                  << " liegt für Buchung Nummer " << beleg.m_BuchungsNr << " auf Konto "
                                  << Fest(beleg.m_dKonto, 0) << " keine Verteilungsanweisung vor.";
    // A posting counts once, even if it lacks both the key and a valid cost type.
    return gruppe.schluessel && gruppe.eintrag.ulKostenArt ? 0 : 1;
}

std::vector<Gruppe> Vorrat::Gruppen() const {
    std::vector<Gruppe> gruppen;
    for (const auto& [kennung, gruppe] : m_gruppen) gruppen.push_back(gruppe);
    // Keys of a higher stage may weigh by what lower ones have just posted, so these go first. The
    // sort is stable, so groups of the same stage keep the order of the map and a repeated run
    // takes them in the same order.
    std::ranges::stable_sort(gruppen, {}, [](const Gruppe& gruppe) { return gruppe.eintrag.nStufe; });
    return gruppen;
}

// Spreads the groups into the vouchers of a batch.
class Verteiler {
public:
    Verteiler(TKostKreis& kreis, TKostBuchungsstapel& stapel)
        : m_kreis(kreis)
        , m_datum(stapel.GetRecord().m_Buchungsdatum)
        , m_monat(stapel.GetPeriode().Index())
        , m_werte(*stapel.GetWJ().GetWerteContent())
        , m_belege(MakeRef<TKostBuchBelege>(stapel))
        , m_lauf(stapel.GetWJ())
        , m_gebuchte(std::make_unique<Gebuchte>(m_werte)) {}

    Status Verteile(Gruppe& gruppe);
    // The layer points to values that the run holds, so it goes before the run commits. Verteile
    // must not be called afterwards, as Buche would find no layer to add to.
    Status Commit() {
        m_gebuchte.reset();
        return m_lauf.Commit();
    }

private:
    std::vector<sProtoVerteilKSt> Zeilen(const Gruppe& gruppe);
    std::vector<double> Gewichte(Gruppe& gruppe);
    Status Buche(const Eintrag& eintrag, sProtoVerteilKSt& zeile);

    TKostKreis& m_kreis;
    PtDate m_datum;
    std::int32_t m_monat;
    TKostWerteContent& m_werte;
    Ref<TKostBuchBelege> m_belege;
    Buchungslauf m_lauf;
    // Declared last so that it is destroyed first, while m_lauf, which holds the values it points
    // to, is still there. It also needs m_werte when it is made.
    std::unique_ptr<Gebuchte> m_gebuchte;
};

Status Verteiler::Verteile(Gruppe& gruppe) {
    Eintrag& eintrag = gruppe.eintrag;
    const Verteilregel& regel = gruppe.regel;
    eintrag.ulBezugsZeile = regel.bezugszeile;
    if (regel.bezugszeile)
        eintrag.strBezugsZeile = m_kreis.GetZeilenBezeichnung(regel.bezugszeile, false, -1);
    eintrag.lstKSt = Zeilen(gruppe);
    // Gewichte may remove lines from the entry, so weights and lines match by position only after
    // this call.
    const std::vector<double> gewichte = Gewichte(gruppe);
    // A group that nobody can receive isn't a failure of the run: the others go on. Its status
    // stays in the log, and MakeVerteilung counts its postings as left over.
    if (eintrag.nStatus != Eintrag::Verteilt) {
        eintrag.lstKSt.clear();
        return Status::Done;
    }
    const std::vector<double> betraege = Verteilt(Gerundet(eintrag.dBetrag), gewichte);
    const double summe = std::accumulate(gewichte.begin(), gewichte.end(), 0.0);
    Status posted;
    for (std::size_t i = 0; i < betraege.size() && posted.Ok(); ++i) {
        // Weights of 1, 1 and 2 give shares of 25, 25 and 50 percent. The sum isn't 0 here,
        // because Gewichte would have set another status or replaced the weights.
        eintrag.lstKSt[i].dAnteil = Gerundet(gewichte[i] * 100 / summe);
        eintrag.lstKSt[i].dBetrag = betraege[i];
        // A recipient whose amount comes to 0 keeps its line in the log, but no voucher is made.
        // The first failed posting ends the loop.
        if (betraege[i] != 0) posted = Buche(eintrag, eintrag.lstKSt[i]);
    }
    return posted;
}

// Those that the key names, or all. Who is settled gets nothing.
std::vector<sProtoVerteilKSt> Verteiler::Zeilen(const Gruppe& gruppe) {
    std::vector<sProtoVerteilKSt> zeilen;
    const auto add = [&](const TKostStelle& stelle, double gewicht) {
        if (stelle.IsBereich() || stelle.IsAbgerechnetPer(m_datum)) return false;
        zeilen.push_back({stelle.GetNummer(), stelle.GetBezeichnung(-1), 0, gewicht});
        return true;
    };
    // An automatic key, or one that has a reference line but names nobody, takes in all centres
    // with the same weight, and the reference values make the difference. Without recipients and
    // reference line the list stays empty, which Gewichte reports.
    if (gruppe.regel.automatisch || (gruppe.empfaenger.empty() && gruppe.regel.bezugszeile)) {
        for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle()) (void)add(*stelle, 1);
        return zeilen;
    }
    for (const Empfaenger& einer : gruppe.empfaenger) {
        Ref<TKostStelle> stelle;
        // A named centre that can't be found is passed over without a message.
        if (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(einer.kst)).Ok()) continue;
        // The user hears of a named centre that is settled, but not of an area. In the branch
        // above both are left out silently.
        if (!add(*stelle, einer.gewicht) && !stelle->IsBereich())
            GetMessageQueue().Error()
                << "Kostenstelle " << einer.kst << " ist abgerechnet und wurde aus Verteilung zu Konto "
                << Fest(gruppe.schluessel->GetKonto(), 0) << " herausgenommen.";
    }
    return zeilen;
}

// What each line of the entry weighs; its status tells why nothing can be distributed.
std::vector<double> Verteiler::Gewichte(Gruppe& gruppe) {
    Eintrag& eintrag = gruppe.eintrag;
    const Verteilregel& regel = gruppe.regel;
    std::vector<double> gewichte;
    // Noted before lines are erased. Afterwards an empty list wouldn't tell whether there were no
    // recipients at all or just no reference values for them.
    const bool fehlenBezugswerte = regel.bezugszeile && !eintrag.lstKSt.empty(); // where nobody receives
    if (regel.bezugszeile) {
        std::vector<std::uint32_t> stellen;
        for (const sProtoVerteilKSt& zeile : eintrag.lstKSt) stellen.push_back(zeile.ulKSt);
        // The values come in the order of `stellen`, which is that of the lines, so they have to
        // be assigned before lines without a value are erased.
        const std::vector<double> bezugswerte = regel.Bezugswerte(m_werte, stellen, m_monat, {});
        for (std::size_t i = 0; i < bezugswerte.size(); ++i) eintrag.lstKSt[i].dBezugswert = bezugswerte[i];
        std::erase_if(eintrag.lstKSt, [](const auto& zeile) { return IsNull(zeile.dBezugswert); });
    }
    for (const sProtoVerteilKSt& zeile : eintrag.lstKSt)
        gewichte.push_back(regel.bezugszeile ? regel.Gewicht(zeile.dGewichtung, zeile.dBezugswert)
                                             : zeile.dGewichtung);
    if (regel.bezugszeile) NurUeberwiegende(gewichte);
    // A sum of 0 can't be divided by when the shares are worked out. It has two causes, told apart
    // below: no weight at all, or weights such as 100 and -100 that cancel out.
    if (!IsNull(std::accumulate(gewichte.begin(), gewichte.end(), 0.0))) return gewichte;

    const bool alleNull = std::ranges::all_of(gewichte, [](double gewicht) { return IsNull(gewicht); });
    // Named recipients without weights share evenly: three of them with 0 get 1 each, a third of
    // the amount. With a reference line this isn't done, as there the weights are meant to follow
    // its values.
    if (!gewichte.empty() && alleNull && !regel.bezugszeile) return std::vector<double>(gewichte.size(), 1);
    const PtString konto = Fest(gruppe.schluessel->GetKonto(), 0);
    // An empty list ends here too, because all_of is true for it. The weights returned from here
    // on aren't used, as the status is no longer Verteilt.
    if (alleNull) {
        eintrag.nStatus = Eintrag::OhneEmpfaenger;
        GetMessageQueue().Error()
            << "In Verteilung " << konto
            << (fehlenBezugswerte ? " hat die Bezugszeile " + PtString(regel.bezugszeile) +
                                        " in diesem Monat keine Werte, nach denen jemand etwas bekommt."
                                  : PtString(" gibt es keine Kostenstelle, die empfängt."));
    } else {
        eintrag.nStatus = Eintrag::HebtSichAuf;
        GetMessageQueue().Error() << "In Verteilung " << konto
                                  << " ist das Verhältnis der pos. und neg. festen Bezugswerte nicht "
                                     "plausibel.";
    }
    return gewichte;
}

// Makes and books one voucher, with the day of the run as its date. Each step is taken only if the
// one before succeeded, and the first failure is returned.
Status Verteiler::Buche(const Eintrag& eintrag, sProtoVerteilKSt& zeile) {
    KostEingabePuffer eingabe;
    eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
    eingabe.BelegDatum.Set(PtDate::Today());
    eingabe.BelegNr.Set({});
    eingabe.KostenArt.Set(eintrag.ulKostenArt);
    eingabe.KostenStelle.Set(zeile.ulKSt);
    eingabe.Konto.Aendere(KontoNummer(eintrag.dKonto).Text());
    if (!IsGleich(eintrag.dUnterkonto, 0))
        eingabe.Unterkonto.Aendere(KontoNummer(eintrag.dUnterkonto).Text());
    eingabe.Wertart.Set(Belegwert::Gesamt);
    eingabe.Betrag.Set(zeile.dBetrag);
    // Whatever doesn't come from the payroll counts as from the financial accounting, including
    // amounts that a key by sub-account distributes.
    eingabe.Herkunft = eintrag.nQuelle == TKostVerteilung::Lohnart ? Lohn : Fibu;
    eingabe.Text.Set(Verteilungstext);
    Ref<TKostBelegI> beleg;
    Status posted = m_belege->GetNew(beleg.Out());
    if (posted.Ok()) posted = beleg->UpdateEingabe(eingabe);
    if (posted.Ok()) posted = beleg->BucheGanz(m_lauf);
    if (posted.Ok()) {
        // Only after booking does the run hold the new values of the centre. From here on groups
        // that follow see this amount when they weigh by the line of the cost type.
        m_gebuchte->Add(*m_lauf.Werte(zeile.ulKSt), zeile.ulKSt, eintrag.ulKostenArt);
        return posted;
    }
    // Marks the line in the log, which MakeVerteilung fills even if the run fails, so that one can
    // see where it ended.
    zeile.nFehler = true;
    PtString betrag = Fest(zeile.dBetrag, 2);
    betrag.Replace(".", ",");
    GetMessageQueue().Error() << "Buchung KSt " << zeile.ulKSt << ", Kostenart " << eintrag.ulKostenArt
                              << " mit Betrag " << betrag << " fehlgeschlagen.";
    return posted;
}

// Into a batch of its own, which `out` gets unless it would be empty.
Status VerteileAlle(TKostBuchungsstapelWJ& liste, const TPeriode& periode, std::vector<Gruppe>& gruppen,
                    Ref<TKostBuchungsstapel>& out) {
    TKostBuchungsstapel::Vorgabe vorgabe{Verteilungstext, periode};
    vorgabe.art = TKostBuchungsstapel::Verteilung;
    Ref<TKostBuchungsstapel> stapel;
    if (const Status created = liste.LegeStapelAn(stapel.Out(), vorgabe); !created.Ok()) return created;
    TProgress progress("Verteilung durchführen.", static_cast<std::int32_t>(gruppen.size()), schritte);
    {
        // The block ends the distributor, with its vouchers and its run, before the batch is
        // counted and perhaps deleted.
        Verteiler verteiler(*liste.GetWJ().GetKreis(), *stapel);
        for (Gruppe& gruppe : gruppen) {
            // Leaves the new batch behind half filled. That is the caller's to undo, which returns
            // without committing its unit of work.
            if (!progress.Step()) return Status::Stopped;
            if (const Status spread = verteiler.Verteile(gruppe); !spread.Ok()) return spread;
        }
        if (const Status committed = verteiler.Commit(); !committed.Ok()) return committed;
    }
    // It is empty if no group could be distributed or all amounts came to 0. `out` stays empty
    // then, and the result is that of the deletion.
    if (stapel->GetCountBelege() == 0) return liste.DeleteBuchungsstapel(*stapel);
    out = stapel;
    return Status::Done;
}

// Closes the batches of which nothing is left.
Status JournalisiereVerteilte(TKostWJ& wj, const PtOnDemandSet<KostBuchungsStapel>& uebergaben,
                              const Uebrige& uebrige, std::vector<Ref<TKostBuchungsstapel>>& journalisierte) {
    for (const Ref<KostBuchungsStapel>& record : uebergaben) {
        // `uebrige` names just the batches that still have something left. Such a batch stays out
        // of the journal, and the user is told how many postings are missing.
        if (const auto rest = uebrige.find(record->Id()); rest != uebrige.end()) {
            GetMessageQueue().Error()
                << "Im Buchungsstapel " << record->m_ObjektBezeichnung
                << " wurden nicht alle Buchungen ohne Kostenstelle verteilt. Es fehlen: " << rest->second;
            continue;
        }
        const auto uebergabe = MakeRef<TKostBuchungsstapel>(*record, wj);
        // Those already in the journal and those of this kind are neither closed nor listed for
        // the caller.
        if (uebergabe->IsJournalisiert() || record->m_sArt == TKostBuchungsstapel::Uebergabe) continue;
        if (const Status closed = uebergabe->Journalisiere(); !closed.Ok()) {
            GetMessageQueue().Error() << "Fehler beim Journalisieren der Übergabebuchungsstapel.";
            return NichtMoeglich(closed);
        }
        journalisierte.push_back(uebergabe);
    }
    return Status::Done;
}

} // namespace

// --- what earlier runs made

Status TKostBuchungsstapelWJ::FindVerteilungen(const PtDate& monat,
                                               PtOnDemandSet<KostBuchungsStapel>& out) const {
    // The month is brought into the form in which batches carry it, so any day of it can be given.
    return Find(DesJahres()
                    .Set(&KostBuchungsStapel::m_Buchungsdatum, monat.Monat())
                    .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung),
                out);
}

// A batch without vouchers doesn't count, such as one that only keeps its place in the journal.
bool TKostBuchungsstapelWJ::HasVerteilung(const PtDate& monat) const {
    PtOnDemandSet<KostBuchungsStapel> fruehere;
    (void)FindVerteilungen(monat, fruehere);
    return HabenBelege(fruehere);
}

bool TKostBuchungsstapel::IsVerteilt(const KostBeleg& beleg) const {
    // The conditions on the voucher itself come first, as the search for a distribution has to ask
    // the database.
    return beleg.m_KostenStelle == 0 && WirdVerteilt(*m_record, beleg) &&
           TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine).HasVerteilung(m_record->m_Buchungsdatum);
}

bool TKostBuchungsstapel::IsVerteilt() const {
    if (!IsVerteilbar(*m_record) ||
        !TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine).HasVerteilung(m_record->m_Buchungsdatum))
        return false;
    PtOnDemandSet<KostBeleg> betraege;
    // One posting is enough for the answer, so no more are read. Hours are left out because they
    // are never distributed.
    const Status asked = m_record->m_setKostBelege.Query(
        OhneStelle(*m_record).Set(&KostBeleg::m_WerteArt, Belegwert::Menge, Op::NotEqual).First(1), betraege);
    // If the question fails, the batch counts as distributed, so that nobody takes its postings
    // for untouched because of a read error.
    return !asked.Ok() || !betraege.IsEmpty();
}

// They are taken back with their values.
Status TKostBuchungsstapelWJ::DeleteVerteilungen(const PtDate& monat) {
    PtOnDemandSet<KostBuchungsStapel> fruehere;
    const Status found = FindVerteilungen(monat, fruehere);
    if (!found.Ok()) return found;
    for (const Ref<KostBuchungsStapel>& record : fruehere) {
        // A placeholder has no vouchers to take back, and deleting it would lose the place in the
        // journal that it keeps.
        if (IsPlatzhalter(*record)) continue;
        const Status deleted = DeleteBuchungsstapel(*Stapel(*record));
        if (deleted.Ok()) continue;
        GetMessageQueue().Error() << "Der ursprüngliche Verteilungsstapel konnte nicht gelöscht werden!\n";
        GetMessageQueue().Error() << "Bitte rufen Sie die Verteilung später erneut auf.";
        // Ends at the first batch that can't be deleted. A locked one keeps its status, so that
        // the caller can tell that trying again may help.
        return NichtMoeglich(deleted);
    }
    return Status::Done;
}

// --- the run

Status TKostBuchungsstapelWJ::MakeVerteilung(std::vector<sProtoVerteilEntry>& protokoll, const PtDate& datum,
                                             TKostBuchungsstapel*& verteilung,
                                             std::vector<Ref<TKostBuchungsstapel>>& journalisierte) {
    // The outputs are set or filled at the end, so an early return leaves no batch here.
    verteilung = nullptr;
    SetStatus(Alle, PtDate(0), false);
    const TPeriode periode = m_wj.PeriodeOf(datum);
    if (!m_wj.IsErlaubteBuchungsPeriode(periode, true)) return nichtMoeglich;

    // From here on everything hangs on the one Commit near the end. A return before it also leaves
    // the deletion of the earlier distribution uncommitted.
    UnitOfWork unit(m_wj.GetRecord()->Base(), Join::Savepoint);
    if (!unit.Begun().Ok()) return unit.Begun();
    PtOnDemandSet<KostBuchungsStapel> uebergaben;
    // Two conditions on the source: it has one, and that isn't cost accounting itself. This takes
    // in more than can be distributed; postings of the other sources end up in NieVerteilte.
    const Status found = Find(DesJahres()
                                  .Set(&KostBuchungsStapel::m_Buchungsdatum, datum.Monat())
                                  .Set(&KostBuchungsStapel::m_Herkunft, KeineHerkunft, Op::Greater)
                                  .Set(&KostBuchungsStapel::m_Herkunft, Kostenrechnung, Op::NotEqual),
                              uebergaben);
    if (!found.Ok()) return found;
    // It goes on even so: without findings an earlier distribution of the month is taken back, and
    // no new one replaces it.
    if (uebergaben.IsEmpty()) GetMessageQueue().Error() << "Keine Übergabebuchungsstapel gefunden!";
    Vorrat vorrat(*m_wj.GetKreis(), datum.Monat());
    // Checked before anything is changed. The number goes to the caller as it is, positive for
    // findings and negative if reading failed.
    if (const std::int32_t befunde = vorrat.Sammle(uebergaben); befunde != 0) return befunde;
    // Has to come before the new distribution, or the amounts of the earlier run would still be in
    // the values that keys weigh by.
    if (const Status deleted = DeleteVerteilungen(datum); !deleted.Ok()) return deleted;

    std::vector<Gruppe> gruppen = vorrat.Gruppen();
    Ref<TKostBuchungsstapel> neuer;
    // The status is looked at only after the loop, so that the log gets its entries even if the
    // distribution failed.
    const Status spread = VerteileAlle(*this, periode, gruppen, neuer);
    Uebrige uebrige = vorrat.NieVerteilte();
    for (Gruppe& gruppe : gruppen) {
        // A batch with two hour postings and three in a group that couldn't be distributed comes
        // to 5 left over, and it isn't closed.
        if (gruppe.eintrag.nStatus != Eintrag::Verteilt)
            for (const auto& [stapel, anzahl] : gruppe.buchungen) uebrige[stapel] += anzahl;
        protokoll.push_back(std::move(gruppe.eintrag));
    }
    if (!spread.Ok()) return spread;
    // Kept apart from the caller's list until the commit, so that this never names batches whose
    // closing was undone.
    std::vector<Ref<TKostBuchungsstapel>> neuImJournal;
    if (const Status closed = JournalisiereVerteilte(m_wj, uebergaben, uebrige, neuImJournal); !closed.Ok())
        return closed;
    if (const Status committed = unit.Commit(); !committed.Ok()) return committed;
    journalisierte.insert(journalisierte.end(), neuImJournal.begin(), neuImJournal.end());
    verteilung = neuer.Release();
    // NichtAllesVerteilt comes after the commit: what could be distributed is booked and stays,
    // and just the rest is open.
    return uebrige.empty() ? Status::Done : Status(NichtAllesVerteilt);
}

} // namespace zerna
