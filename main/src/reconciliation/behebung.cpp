/*
 * Writes the corrections that the findings of a fiscal year ask for, in one pass over vouchers,
 * batches and stored values. Run first mends each voucher and puts those without a proper batch
 * into new ones, then clears the lists of the old batches and renews control sums. Only then does
 * it turn to the values: it deletes those of missing cost centres, removes bad entries and sets
 * the months to the amounts given. The steps share one status, and the first failure or a stop by
 * the user skips all that follows. The values of the year are committed last.
 */
#include "behebung.h"

#include "befundtext.h"
#include "fwcore/monatjahr.h"
#include "jahresbelege.h"
#include "objectdb/ptallset.h"
#include "postings/belege.h"
#include "postings/eingabepuffer.h"
#include "postings/herkunftstext.h"
#include "postings/zustand.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "utilbox/clock.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

inline namespace zerna {

using namespace postings;
using namespace reconciliation;

namespace {

// A run replaces what it posted for a month, and finds that by the kind of its batch.
std::int16_t StapelartOf(const KostBeleg& beleg, bool isPaar) {
    // The order of the tests matters: a pair that is no cost type posting counts as an allocation
    // whatever its text says, and only what matches none of the special kinds is taken as entered
    // by hand.
    if (isPaar && !Belegwert::IsKostenart(beleg.m_WerteArt)) return TKostBuchungsstapel::Umlagen;
    if (Tochterstelle::Lies(beleg.m_BuchungsText)) return TKostBuchungsstapel::Konsolidierung;
    const bool isVerteilung = beleg.m_KostenStelle && !IsSelbstErfasst(beleg.m_Herkunft) &&
                              beleg.m_BelegNr.IsEmpty() && beleg.m_BuchungsText == Verteilungstext;
    return isVerteilung ? TKostBuchungsstapel::Verteilung : TKostBuchungsstapel::Erfasst;
}

class Behebung {
public:
    explicit Behebung(TKostWJ& wj)
        : m_wj(wj)
        , m_base(wj.GetRecord()->Base())
        , m_jahre(wj)
        , m_lauf(wj) {}

    Status Run(Befunde& befunde);

private:
    template<class T> Status Finde(std::int32_t nummer, Ref<T>& out) const {
        return PtObject::Find({nummer, m_base.Number()}, out.Out());
    }
    template<class T, class F> Status Aendere(std::int32_t nummer, F change);

    Status BehebeBeleg(Befund& befund);
    Status HaengeEin(Befund& befund);
    struct Sammlung {
        std::uint32_t jahr;
        PtDate monat;
        bool wartet = false;       // its vouchers are not posted
        std::int32_t herkunft = 0; // of those that are still to be distributed
        std::int16_t art = 0;

        // Makes it a key of the map: vouchers that agree in all five fields share one new batch,
        // and a difference in any of them gives another.
        auto operator<=>(const Sammlung&) const = default;
    };
    Ref<TKostBuchungsstapel> Sammelstapel(const Sammlung& welche);
    Status NimmAusListen(const std::vector<Befund*>& befunde);
    Status ErneuereKontrollsummen(const std::vector<Befund*>& befunde);

    PtAllSet<KostWerteKSt> Werte() const { return m_wj.GetWerteContent()->Werte().Records(m_base); }
    Status NimmAusWerten(std::int32_t nummer);
    Status LoescheStelle(std::uint32_t kst);
    Status BehebeWerte(const Befund& befund);
    void NimmWert(KostWerteKSt& werte, const Befund& befund) const;
    Status ErneuereVortrag();
    Status SetzeMonat(const Monatswert& monat);

    TKostWJ& m_wj;
    PtBase& m_base;
    const Jahre m_jahre;
    std::map<Sammlung, Ref<TKostBuchungsstapel>> m_sammelstapel; // for vouchers without a batch
    // Vouchers with a mendable OhneStapel finding. HaengeEin looks up the other one of a pair
    // here.
    std::set<std::int32_t> m_ohneStapel;
    // Holds the changes to the values of m_wj until Run commits them. Other fiscal years need a
    // run of their own.
    Wertelauf m_lauf;
};

// --- vouchers and batches

// Refused while somebody enters something there, which would be stored with it.
template<class T, class F> Status Behebung::Aendere(std::int32_t nummer, F change) {
    Ref<T> record;
    if (const Status found = Finde(nummer, record); !found.Ok()) return found;
    // Held until the function returns, so it covers both the change and the Store.
    const RecordLock lock(record.Get());
    if (!lock.Result().Ok() || record->IsUnsaved()) {
        GetMessageQueue().Error() << "Ein Buchungsstapel oder eine Buchung wird gerade bearbeitet.";
        return Status::Locked;
    }
    change(*record);
    return record->Store();
}

Status Behebung::BehebeBeleg(Befund& befund) {
    const auto setzeMonat = [&](auto& record) {
        record.m_Buchungsdatum = befund.datum;
        record.m_TopfIDWJ = befund.topf;
    };
    switch (befund.art) {
    case Befundart::Stapelmonat:
        return Aendere<KostBuchungsStapel>(befund.stapel, setzeMonat);
    case Befundart::Monat: {
        // The amount must leave the other year first: NimmAusWerten reads the old year and month
        // from the voucher, and setzeMonat overwrites both.
        const Status done = befund.ausWerten ? NimmAusWerten(befund.beleg) : Status();
        return done.Ok() ? Aendere<KostBeleg>(befund.beleg, setzeMonat) : done;
    }
    case Befundart::Gegenmenge:
        // The opposite of what the listed voucher has: if that one says 5 and this one 3, soll is
        // -5.
        return Aendere<KostBeleg>(befund.beleg, [&](KostBeleg& beleg) { beleg.m_Menge = befund.soll; });
    case Befundart::NichtGebucht:
        return Aendere<KostBeleg>(befund.beleg, [&](KostBeleg& beleg) {
            beleg.m_FixProzent = befund.soll;
            beleg.m_Aktualisiert = befund.zustand;
        });
    case Befundart::OhneStapel:
    case Befundart::FalscherStapel:
        return HaengeEin(befund);
    // The other kinds change neither a voucher nor the month of a batch. Run deals with them in
    // its later steps, by list, by cost centre or by month.
    default:
        return Status::Done;
    }
}

// A pair that nobody lists becomes two postings; one that lay in a wrong batch stays a pair.
Status Behebung::HaengeEin(Befund& befund) {
    Ref<KostBeleg> einer, gegen;
    if (const Status found = Finde(befund.beleg, einer); !found.Ok()) return found;
    const bool isPaar =
        befund.art == Befundart::FalscherStapel && einer->m_Umbuchungsbeleg.Get(gegen.Out()).Ok();
    // The origin separates only vouchers without a cost centre, which are still to be distributed.
    // All others get KeineHerkunft and so can share a batch.
    const Ref<TKostBuchungsstapel> stapel =
        Sammelstapel({befund.topf, befund.datum.Monat(), befund.zustand == BelegOffen,
                      einer->m_KostenStelle ? std::int32_t{KeineHerkunft} : einer->m_Herkunft,
                      StapelartOf(*einer, isPaar)});
    if (!stapel) return Status::Failed;
    KostBuchungsStapel& record = stapel->GetRecord();
    const Status changed = Aendere<KostBeleg>(befund.beleg, [&](KostBeleg& beleg) {
        beleg.m_BuchungsNr = record.m_ulLetzteNr + 1;
        beleg.m_Aktualisiert = befund.zustand;
        // The other one gets a batch as a posting of its own, too. Its reference is cleared in the
        // same way when its turn comes, whichever of the two is first.
        if (m_ohneStapel.contains(beleg.m_Umbuchungsbeleg.Id().id)) beleg.m_Umbuchungsbeleg.Clear();
        // This changes the new batch in memory only. Run stores it once all vouchers are in.
        MakeRef<TKostBuchBelege>(*stapel)->AddBuchung(beleg);
    });
    // Replaces the general text that Run has set before the call.
    befund.behebung = "Der Beleg wurde in den Buchungsstapel \"" + record.m_ObjektBezeichnung + "\" gehängt.";
    return changed;
}

// Made here, because the month may be closed.
Ref<TKostBuchungsstapel> Behebung::Sammelstapel(const Sammlung& welche) {
    // A reference to the slot in the map, so that a new batch is remembered for the next voucher.
    // If it can't be stored the slot stays null, HaengeEin fails, and Run doesn't get to the step
    // that uses the batches.
    Ref<TKostBuchungsstapel>& stapel = m_sammelstapel[welche];
    if (stapel) return stapel;
    // The year must be known to m_jahre. The check sees to it: it offers only vouchers for mending
    // whose month lies in a fiscal year.
    TKostWJ& wj = *m_jahre.MitTopf(welche.jahr);
    const auto record = MakeRef<KostBuchungsStapel>(m_base);
    record->m_TopfIDWJ = welche.jahr;
    record->m_Buchungsdatum = welche.monat;
    record->m_Buchungsstatus = welche.wartet ? StapelOffen : StapelAktuell;
    record->m_Herkunft = welche.herkunft;
    record->m_sArt = welche.art;
    record->m_ObjektBezeichnung = TKostBuchungsstapelWJ(wj, TKostBuchungsstapelWJ::Keine)
                                      .FreierName("Abstimmprg. " + StrmFmt(welche.monat, 5).Text() + "/" +
                                                  StrmFmt(Clock::Now()).Text());
    if (record->Store().Ok()) stapel = MakeRef<TKostBuchungsstapel>(*record, wj);
    return stapel;
}

// Entries are named by their places, so the last ones go first, and those that lead nowhere after them.
Status Behebung::NimmAusListen(const std::vector<Befund*>& befunde) {
    // Sorted downwards: of the places 2 and 5, 5 goes first. The other way round, the entry at 5
    // would have moved to 4 by then. The set also drops a place that is named twice.
    std::map<std::int32_t, std::set<std::int32_t, std::greater<>>> listen;
    for (const Befund* befund : befunde) {
        if (befund->art == Befundart::Mehrfach || befund->art == Befundart::FalscherStapel)
            listen[befund->stapel].insert(befund->platz);
        // Only makes sure that the batch is in the map. Without places to remove, it is visited
        // just for DropGone.
        if (befund->art == Befundart::BelegFehlt) listen[befund->stapel];
    }
    Status done;
    for (const auto& [stapel, plaetze] : listen)
        done |= Aendere<KostBuchungsStapel>(stapel, [&](KostBuchungsStapel& record) {
            for (const std::int32_t platz : plaetze) record.m_setKostBelege.RemoveAt(platz);
            (void)record.m_setKostBelege.DropGone();
        });
    return done;
}

// Those of batches that have lost vouchers. In the months of vouchers that were found elsewhere, or that
// people have deleted since, they have fewer than they gave numbers. The others may have a sum that somebody
// entered.
Status Behebung::ErneuereKontrollsummen(const std::vector<Befund*>& befunde) {
    std::set<std::int32_t> unvollstaendige;
    std::set<std::pair<std::uint32_t, PtDate>> monate;
    for (const Befund* befund : befunde) {
        const bool isStapelmonat = befund->art == Befundart::Stapelmonat;
        if (befund->art == Befundart::BelegFehlt || isStapelmonat) unvollstaendige.insert(befund->stapel);
        if (befund->art == Befundart::OhneStapel || befund->art == Befundart::FalscherStapel || isStapelmonat)
            monate.emplace(befund->topf, befund->datum.Monat());
        // The finding counts months from the beginning of the year: with a year from July 2023,
        // monat 8 is March 2024.
        if (befund->art == Befundart::Saldo)
            monate.emplace(m_wj.TopfId(), TMonatJahr::Verschoben(m_wj.GetBeginn(), befund->monat).Monat());
    }
    Status done;
    for (const auto& [topf, monat] : monate) {
        PtOnDemandSet<KostBuchungsStapel> seine;
        done |= PtQuery<KostBuchungsStapel>()
                    .Set(&KostBuchungsStapel::m_TopfIDWJ, topf)
                    .Set(&KostBuchungsStapel::m_Buchungsdatum, monat)
                    .Run(m_base, seine);
        for (const Ref<KostBuchungsStapel>& record : seine)
            if (std::cmp_less(record->m_setKostBelege.Count(), record->m_ulLetzteNr))
                unvollstaendige.insert(record->Id().id);
    }
    for (const std::int32_t stapel : unvollstaendige)
        done |= Aendere<KostBuchungsStapel>(stapel, [&](KostBuchungsStapel& record) {
            // Aendere returns only whether the record could be changed and stored, so the result
            // of the sum itself is gathered here.
            done |= TKostBuchBelege(*MakeRef<TKostBuchungsstapel>(record, m_wj)).ErneuereKontrollSumme();
        });
    return done;
}

// --- values. Also those of cost centres that are gone

// Who wrote what the year opens with stays known, as when something is posted.
void Setze(KostWerteKSt& werte, std::uint32_t zeile, std::uint16_t art, std::int32_t monat, double wert) {
    const auto eintrag = werte.Entries(zeile, art, art);
    // A missing entry counts as 0, so setting 0 creates none. A value that is no number equals
    // nothing, not even itself, and is therefore replaced in any case.
    if ((eintrag.empty() ? 0 : eintrag.front().m_dWerte[monat]) == wert) return;
    werte.SetValue(zeile, art, static_cast<std::uint16_t>(monat), wert, false, {},
                   eintrag.empty() ? std::int16_t{DestBuchung} : eintrag.front().m_sAenderungsart);
}

// The voucher says another fiscal year, which has it in its values.
Status Behebung::NimmAusWerten(std::int32_t nummer) {
    Ref<KostBeleg> beleg;
    if (const Status found = Finde(nummer, beleg); !found.Ok()) return found;
    const Ort ort{beleg->m_TopfIDWJ, beleg->m_Buchungsdatum};
    // There is such a year, because the check sets ausWerten only for a voucher whose own month
    // belongs to one.
    TKostWJ& wj = *m_jahre.Mit(ort);
    Ref<KostWerteKSt> record;
    const Status found =
        wj.GetWerteContent()->Werte().Records(m_base).Search(record.Out(), ort.topf, beleg->m_KostenStelle);
    if (!found.Ok()) return found;
    // m_lauf belongs to the year that is being mended, so this one has its own run, committed
    // right here.
    Wertelauf lauf(wj);
    TKostWerteKSt* const werte = lauf.Werte(record);
    if (!werte) return Status::Locked;
    werte->Buche(Buchungswert::Of(*beleg, *wj.GetKreis(), MonatIn(wj, ort)), true);
    return lauf.Commit();
}

Status Behebung::LoescheStelle(std::uint32_t kst) {
    Ref<KostWerteKSt> record;
    if (const Status found = Werte().Search(record.Out(), m_wj.TopfId(), kst); !found.Ok()) return found;
    const RecordLock lock(record.Get());
    return lock.Result().Ok() ? TKostWerteKSt(m_wj, record).Loesche() : lock.Result();
}

Status Behebung::BehebeWerte(const Befund& befund) {
    const bool betrifftZeile = befund.art == Befundart::KeineZahl || befund.art == Befundart::OhneKostenart ||
                               befund.art == Befundart::ZeileFehlt;
    if (!betrifftZeile) return Status::Done;
    Ref<KostWerteKSt> record;
    const Status found = Werte().Search(record.Out(), m_wj.TopfId(), befund.kst);
    if (found == Status::NotFound) return Status::Done; // they went with their cost centre
    if (!found.Ok()) return found;
    // Enters the record in the run before it is changed. Nothing is stored here, that is left to
    // the Commit at the end of Run.
    if (!m_lauf.Werte(record)) return Status::Locked;
    NimmWert(*record, befund);
    return Status::Done;
}

// Such entries may be of any kind, also of one that there is not.
void Behebung::NimmWert(KostWerteKSt& werte, const Befund& befund) const {
    if (befund.art == Befundart::OhneKostenart) werte.DeleteEntry(0, befund.wertart);
    // Deleting may invalidate the range, so the entries are fetched anew each time until there are
    // none. 0 to 0xFFFF covers every kind that 16 bits can hold.
    if (befund.art == Befundart::ZeileFehlt)
        for (auto alle = werte.Entries(befund.zeile, 0, 0xFFFF); !alle.empty();
             alle = werte.Entries(befund.zeile, 0, 0xFFFF))
            werte.DeleteEntry(befund.zeile, alle.back().m_wArt);
    // For a month that is also in befunde.monate, SetzeMonat puts the proper actual values in
    // afterwards. Otherwise the 0 stays.
    if (befund.art == Befundart::KeineZahl) Setze(werte, befund.zeile, befund.wertart, befund.monat, 0);
}

// What the year opens with may be lost with other values: it is brought forward anew.
Status Behebung::ErneuereVortrag() {
    Ref<TKostWJ> vorjahr;
    // Marks the carry-forward of the previous year as out of date. The first year has no
    // predecessor, which is no failure.
    return m_wj.GetKreis()->GetPrevWJ(&m_wj, vorjahr.Out()).Ok() ? vorjahr->SetAndStoreVortragUpToDate(false)
                                                                 : Status();
}

Status Behebung::SetzeMonat(const Monatswert& monat) {
    Ref<KostWerteKSt> record;
    const Status found = Werte().SearchOrCreate(record.Out(), m_wj.TopfId(), monat.kst);
    if (!found.Ok()) return found;
    if (!m_lauf.Werte(record)) return Status::Locked;
    // The index in werte is also that of the kind: 0 fixed, 1 variable, 2 quantity. Only actual
    // values are written, planned ones are left as they are.
    for (std::int32_t art = 0; art < std::ssize(monat.werte); ++art)
        Setze(*record, monat.zeile, Wertindex::Art(Wertindex::Ist, art), monat.monat,
              monat.werte[static_cast<std::size_t>(art)]);
    return Status::Done;
}

Status Behebung::Run(Befunde& befunde) {
    // Points into befunde.alle, which must not grow or be reordered while this runs.
    std::vector<Befund*> behebbare;
    for (Befund& befund : befunde.alle) {
        if (!befund.behebbar) continue;
        behebbare.push_back(&befund);
        // Has to be complete before the first voucher is mended, as the other one of a pair may
        // come later in the list.
        if (befund.art == Befundart::OhneStapel) m_ohneStapel.insert(befund.beleg);
    }
    Status done = m_lauf.Failure();
    // The mendable findings are gone through three times, the months once: 4 findings and 10
    // months make 22 steps.
    TProgress anzeige(Pruefungstext("Monatssalden der Kostenstellen", m_wj),
                      static_cast<std::int32_t>(3 * behebbare.size() + befunde.monate.size()), 100);
    // Once done is no longer OK, the remaining elements are passed over, here and in every later
    // call.
    const auto jeder = [&](auto&& elemente, auto behebe) {
        for (auto& element : elemente) {
            if (done.Ok()) done = behebe(element);
            if (done.Ok() && !anzeige.Step()) done = Status::Stopped;
        }
    };
    jeder(behebbare, [&](Befund* befund) {
        befund->behebung = "Dieser Fehler wurde korrigiert.";
        return BehebeBeleg(*befund);
    });
    if (done.Ok()) done = NimmAusListen(behebbare);
    // Must come before the control sums: these are renewed through Aendere, which refuses a record
    // with unsaved changes.
    jeder(m_sammelstapel, [](auto& stapel) { return stapel.second->GetRecord().Store(); });
    if (done.Ok()) done = ErneuereKontrollsummen(behebbare);
    // A pass of its own before the other values, so that BehebeWerte finds nothing left of such a
    // cost centre, wherever its findings stand in the list.
    jeder(behebbare, [&](const Befund* befund) {
        return befund->art == Befundart::StelleFehlt ? LoescheStelle(befund->kst) : Status();
    });
    jeder(behebbare, [&](const Befund* befund) { return BehebeWerte(*befund); });
    // After BehebeWerte, which would otherwise take out or zero what is set here.
    jeder(befunde.monate, [&](const Monatswert& monat) { return SetzeMonat(monat); });
    if (done.Ok()) done = ErneuereVortrag();
    return done.Ok() ? m_lauf.Commit() : done;
}

} // namespace

Status reconciliation::Behebe(TKostWJ& wj, Befunde& befunde) {
    return Behebung(wj).Run(befunde);
}

} // namespace zerna
