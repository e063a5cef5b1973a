// How vouchers get into their batch and the values, and out again. What the values hold of one is always
// taken back as a whole before anything new is posted, so both agree after every step.
#include "costcentres/kostenstelle.h"
#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/kostumlage.h"

#include <cmath>

inline namespace zerna {

using namespace postings;

// Visits the own voucher first and then the other one, if there is one. Single vouchers and pairs
// thus take the same path through all steps below.
template<class F> void TKostBelegI::Paar(F each) const {
    each(*m_record);
    if (m_gegen) each(*m_gegen);
}

// One step as a run of its own. What fails leaves everything as it was, also in memory.
template<class F> Status TKostBelegI::Allein(F step) {
    Buchungslauf lauf(GetWJ());
    const Status result = step(lauf);
    // NurGebucht is not Ok, and yet the voucher has reached its batch. It must be committed, and
    // the caller still gets to know that the values lack it.
    if (!result.Ok() && result != NurGebucht) return result;
    const Status committed = lauf.Commit();
    return committed.Ok() ? result : committed;
}

// Holds both vouchers for as long as the object lives. A single voucher stands in for its missing
// partner, so that both members have a record.
TKostBelegI::Sperren::Sperren(const TKostBelegI& paar)
    : beleg(paar.m_record.Get())
    , gegenbeleg(paar.m_gegen ? paar.m_gegen.Get() : paar.m_record.Get())
    , result(beleg.Result()) {
    result |= gegenbeleg.Result();
    // In change mode unsaved fields are expected. Outside it they mean that somebody is still
    // editing, and the voucher counts as locked.
    if (paar.IsAendern()) return;
    paar.Paar([&](const KostBeleg& each) {
        if (each.IsUnsaved()) result |= Status(Status::Locked);
    });
}

// --- what the values hold of a voucher

namespace {

// As its batch and the values know it, whatever is being entered. Null for one that they don't know yet.
Ref<KostBeleg> Gespeichert(const KostBeleg& beleg) {
    if (!beleg.IsStored()) return nullptr;
    // The stored fields go into a separate record, so what has been entered in the voucher itself
    // is not overwritten.
    auto gespeichert = MakeRef<KostBeleg>(beleg.Base());
    beleg.CopyStoredFields(*gespeichert);
    return gespeichert;
}

// With 100 stored and 130 entered this gives 100, the amount that the control sum contains. A
// voucher not stored yet gives 0.
double GespeicherterBetrag(const KostBeleg& beleg) {
    const Ref<KostBeleg> gespeichert = Gespeichert(beleg);
    return gespeichert ? gespeichert->m_Betrag : 0;
}

// Asks the stored state, because UpdateEingabe has already marked the voucher in memory as open.
bool IsInWerten(const KostBeleg& beleg) {
    const Ref<KostBeleg> gespeichert = Gespeichert(beleg);
    return gespeichert && IsGebucht(*gespeichert);
}

} // namespace

// Tells whether a voucher can't belong in the values: its amount is not finite, its cost centre is
// missing or an area, or its cost type takes no postings. Allocation lines are exempt from the
// last test. InWerten leaves out such vouchers.
bool postings::IsFalschBenannt(TKostKreis& kreis, const KostBeleg& beleg) {
    if (!std::isfinite(beleg.m_Betrag)) return true;
    Ref<TKostStelle> stelle;
    const Status gefunden = kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(beleg.m_KostenStelle));
    // Any other status, such as a lock, doesn't prove that the cost centre is missing and so
    // doesn't make the voucher wrong.
    if (gefunden == Status::Failed || gefunden.IsEnd() || (gefunden.Ok() && stelle->IsBereich())) return true;
    Ref<TKostZeile> zeile;
    // A cost type that can't be loaded is not counted as wrong here; LegeAnteilFest reports it
    // when posting.
    return kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(beleg.m_KostenArt)).Ok() &&
           !zeile->IsUmlagezeile() && !IsBebuchbar(*zeile);
}

// The fixed percentage that it is posted with, so that it is taken back as it came.
Status TKostBelegI::LegeAnteilFest(KostBeleg& beleg) const {
    // Other kinds of value keep whatever percentage the voucher has.
    if (!Belegwert::IsKostenart(beleg.m_WerteArt)) return Status::Done;
    Ref<TKostZeile> zeile;
    if (!GetWJ().GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(beleg.m_KostenArt)).Ok()) {
        GetMessageQueue().Error() << "Kann Kostenart " << beleg.m_KostenArt << " nicht laden.";
        return Status::Failed;
    }
    beleg.m_FixProzent = Fixanteil::Of(*zeile).prozent;
    return Status::Done;
}

// The month is that of the batch, not the one of the voucher date.
Buchungswert TKostBelegI::Wert(const KostBeleg& beleg) const {
    return Buchungswert::Of(beleg, *GetWJ().GetKreis(), GetBuchungsstapel().GetPeriode().Index());
}

// Works out what has to be taken back, from the stored fields alone. Each voucher of the pair is
// judged for itself, so one of them may be in the result without the other.
std::vector<Buchungswert> TKostBelegI::InWerten() const {
    std::vector<Buchungswert> werte;
    Paar([&](const KostBeleg& beleg) {
        const Ref<KostBeleg> gespeichert = Gespeichert(beleg);
        if (gespeichert && IsGebucht(*gespeichert) && gespeichert->m_KostenStelle &&
            !IsFalschBenannt(*GetWJ().GetKreis(), *gespeichert))
            werte.push_back(Wert(*gespeichert));
    });
    return werte;
}

// All of them or none.
Status TKostBelegI::AendereWerte(Buchungslauf& lauf, const std::vector<Buchungswert>& werte,
                                 bool zurueck) const {
    // Comes before the test of the month, so a voucher that has nothing in the values can still be
    // changed when the month is closed.
    if (werte.empty()) return Status::Done;
    if (!GetWJ().IsErlaubteBuchungsPeriode(GetBuchungsstapel().GetPeriode(), true)) return MonatGeschlossen;
    // All cost centres are obtained before the first amount is posted. A lock on the second one
    // would otherwise leave the first one changed.
    for (const Buchungswert& wert : werte)
        if (!lauf.Werte(wert.kst)) return Status::Locked;
    for (const Buchungswert& wert : werte) (void)lauf.Buche(wert, zurueck);
    return Status::Done;
}

// Who calls it stores the vouchers, too, or gives the run up.
Status TKostBelegI::AusWerten(Buchungslauf& lauf) {
    const Status aus = AendereWerte(lauf, InWerten(), true);
    // The vouchers are marked open even if there was nothing to take back.
    if (aus.Ok()) Paar([](KostBeleg& beleg) { beleg.m_Aktualisiert = BelegOffen; });
    return aus;
}

// Both vouchers of a pair, or none.
Status TKostBelegI::InWerte(Buchungslauf& lauf) {
    // A voucher needs a cost centre or an account. With an account alone it adds no value of its
    // own and is still marked as posted.
    if (!m_record->m_KostenStelle && IsGleich(m_record->m_dKonto, 0)) return Status::Failed;
    Status in;
    std::vector<Buchungswert> werte;
    Paar([&](KostBeleg& beleg) {
        if (!beleg.m_KostenStelle) return;
        in |= LegeAnteilFest(beleg);
        werte.push_back(Wert(beleg));
    });
    // If the percentage of one voucher could not be fixed, neither is posted.
    if (in.Ok()) in = AendereWerte(lauf, werte, false);
    if (in.Ok()) Paar([](KostBeleg& beleg) { beleg.m_Aktualisiert = BelegGebucht; });
    return in;
}

Status TKostBelegI::SpeicherePaar(Buchungslauf& lauf) const {
    Status stored;
    // Both are tried, and a failure of either one reaches the run.
    Paar([&](KostBeleg& beleg) { stored |= beleg.Store(); });
    return lauf.Scheitere(stored);
}

// --- the batch

// Whatever the values hold of it is taken back first.
Status TKostBelegI::BeginneBuchung(Buchungslauf& lauf) {
    // A voucher that exists already has to go through Aendere first, which locks it and notes the
    // state of its batch.
    if (!IsAendern() && !m_record->IsNew()) {
        GetMessageQueue().Error() << "Buchen auf aktualisierte Buchung ohne Änderungsmodus";
        return Status::Failed;
    }
    if (IsGleich(m_record->m_Betrag, 0)) return Status::Failed;
    // The batch is made changeable before the values are touched.
    const Status changeable = lauf.Aendere(GetBuchungsstapel().GetRecord());
    return changeable.Ok() ? AusWerten(lauf) : changeable;
}

Status TKostBelegI::InStapel(Buchungslauf& lauf) {
    // Both have to be read before Store, which makes the record an old one and replaces the stored
    // amount.
    const bool neu = m_record->IsNew();
    const double bisher = GespeicherterBetrag(*m_record);
    // The number from GetNew was provisional. Two vouchers prepared after number 41 both carry 42;
    // the one posted second gets 43 here.
    if (neu) m_record->m_BuchungsNr = GetBuchungsstapel().GetRecord().m_ulLetzteNr + 1;
    Status stored = m_record->Store();
    // Only the own voucher goes into the list of the batch; the other one is reached through the
    // references.
    if (stored.Ok() && m_gegen) {
        m_gegen->m_Umbuchungsbeleg.SetReference(m_record.Get());
        stored = m_gegen->Store();
    }
    if (!stored.Ok()) return lauf.Scheitere(stored);
    // A new voucher counts with its full amount, a changed one with the difference: 100 changed to
    // 130 adds 30.
    if (neu)
        m_belege->AddBuchung(*m_record);
    else
        m_belege->RecalcKontrollSumme(*m_record, m_record->m_Betrag - bisher);
    if (auto* const dauer = RecordAs<KostDauerBuchungsStapel>(&GetBuchungsstapel().GetRecord()))
        dauer->m_LetzteAenderung = PtDate::Today();
    return Status::Done;
}

void TKostBelegI::SetStapelOffen() {
    KostBuchungsStapel& stapel = GetBuchungsstapel().GetRecord();
    // A standing batch keeps its status, as its vouchers don't go into the values.
    if (stapel.m_Buchungsstatus != StapelDauer) stapel.m_Buchungsstatus = StapelOffen;
}

// A changed voucher leaves its batch up to date if it was, unless others wait in it by now.
void TKostBelegI::SetStapelAktuell(Buchungslauf& lauf) const {
    KostBuchungsStapel& stapel = GetBuchungsstapel().GetRecord();
    if (!m_stapelWarAktuell || stapel.m_Buchungsstatus != StapelOffen) return;
    PtOnDemandSet<KostBeleg> offene;
    // One open voucher is enough to decide.
    const auto offen = PtQuery<KostBeleg>().Set(&KostBeleg::m_Aktualisiert, BelegOffen).First(1);
    // The batch is stored first so that the query sees its present list. If storing or asking
    // fails, it stays open.
    if (lauf.Speichere(stapel).Ok() && stapel.m_setKostBelege.Query(offen, offene).Ok() && offene.IsEmpty())
        stapel.m_Buchungsstatus = StapelAktuell;
}

// --- operations

Status TKostBelegI::Aendere() {
    if (IsAendern()) return Status::Failed;
    // The locks stay in m_sperren after this call, and a failed attempt gives them up at once.
    m_sperren.emplace(*this);
    const Status locked = m_sperren->result;
    if (!locked.Ok()) {
        m_sperren.reset();
        return locked;
    }
    // Noted now, since later steps may set the batch to open and SetStapelAktuell needs the
    // earlier state.
    m_stapelWarAktuell = GetBuchungsstapel().GetRecord().m_Buchungsstatus == StapelAktuell;
    return Status::Done;
}

// Posts into the batch alone. If the values held the voucher, it is taken out of them and waits as
// open.
Status TKostBelegI::Buche(Buchungslauf& lauf) {
    if (const Status begun = BeginneBuchung(lauf); !begun.Ok()) return begun;
    SetStapelOffen();
    return InStapel(lauf);
}

Status TKostBelegI::BucheUndAktualisiere(Buchungslauf& lauf) {
    if (GetBuchungsstapel().IsDauerstapel()) return Buche(lauf);
    // Decides below whether a failed posting may fall back to the batch.
    const bool warInWerten = IsInWerten(*m_record);
    if (const Status begun = BeginneBuchung(lauf); !begun.Ok()) return begun;
    // Runs before InStapel, so that the new state and the fixed percentage are stored along with
    // the voucher.
    const Status gebucht = InWerte(lauf);
    // A closed month ends the whole step; the voucher isn't left waiting in the batch either.
    if (gebucht == MonatGeschlossen) return gebucht;
    // What is in the values stays there as it was; anything else waits in the batch.
    if (!gebucht.Ok() && warInWerten) return lauf.Scheitere(gebucht);
    if (const Status booked = InStapel(lauf); !booked.Ok()) return booked;
    if (gebucht.Ok()) {
        SetStapelAktuell(lauf);
        return Status::Done;
    }
    // The values could not take a voucher that wasn't in them before, for example because a cost
    // centre is locked. It stays in the batch as open.
    SetStapelOffen();
    return NurGebucht;
}

Status TKostBelegI::BucheGanz(Buchungslauf& lauf) {
    const Status gebucht = BucheUndAktualisiere(lauf);
    // Turning NurGebucht into an error makes Allein drop the run, so the voucher doesn't stay in
    // the batch alone.
    return gebucht == NurGebucht ? Status(Status::Locked) : gebucht;
}

Status TKostBelegI::Aktualisiere(Buchungslauf& lauf) {
    if (GetBuchungsstapel().IsDauerstapel()) return Status::Done;
    if (IsGebucht(*m_record)) {
        GetMessageQueue().Error() << "Erneutes Aktualisieren einer Buchung.";
        return Status::Failed;
    }
    // In change mode the fields may have been edited, so the old value must come out and the batch
    // must follow, too.
    if (IsAendern()) {
        const Status gebucht = BucheUndAktualisiere(lauf);
        return gebucht == NurGebucht ? Status(Status::Failed) : gebucht;
    }
    const Sperren sperren(*this);
    if (!sperren.result.Ok()) return sperren.result;
    // The vouchers are stored after posting, because InWerte sets their state and percentage.
    if (const Status gebucht = InWerte(lauf); !gebucht.Ok()) return gebucht;
    return SpeicherePaar(lauf);
}

Status TKostBelegI::DeAktualisiere(Buchungslauf& lauf) {
    if (GetBuchungsstapel().IsDauerstapel()) return Status::Done;
    if (!IsGebucht(*m_record)) {
        GetMessageQueue().Error() << "Deaktualisieren einer aktualisierten Buchung.";
        return Status::Failed;
    }
    const Sperren sperren(*this);
    if (!sperren.result.Ok()) return sperren.result;
    // Asked before anything is taken back, as SetStapelOffen writes to the batch.
    if (const Status changeable = lauf.Aendere(GetBuchungsstapel().GetRecord()); !changeable.Ok())
        return changeable;
    if (const Status aus = AusWerten(lauf); !aus.Ok()) return aus;
    SetStapelOffen();
    return SpeicherePaar(lauf);
}

Status TKostBelegI::Loesche(Buchungslauf& lauf) {
    const Sperren sperren(*this);
    if (!sperren.result.Ok()) return sperren.result;
    KostBuchungsStapel& stapel = GetBuchungsstapel().GetRecord();
    if (const Status changeable = lauf.Aendere(stapel); !changeable.Ok()) return changeable;
    // The value goes first, since it is worked out from the stored fields, which are gone after
    // Delete.
    if (const Status aus = AusWerten(lauf); !aus.Ok()) return aus;
    // The control sum entered before this one is looked up in the stored list.
    if (m_record->m_BuchungsNr == stapel.m_ulLetzteEingabe) (void)lauf.Speichere(stapel);
    // The stored amount is taken off the control sum, not one that was entered since.
    m_belege->RemoveBuchung(*m_record, GespeicherterBetrag(*m_record));
    return lauf.Scheitere(m_record->Delete());
}

Status TKostBelegI::SetKostenStelle(Buchungslauf& lauf, std::uint32_t kst) {
    const Sperren sperren(*this);
    if (!sperren.result.Ok()) return sperren.result;
    // Kept because AusWerten marks the voucher as open.
    const std::int32_t zustand = m_record->m_Aktualisiert;
    const bool gebucht = IsGebucht(*m_record);
    if (const Status aus = AusWerten(lauf); !aus.Ok()) return aus;
    // Assigned after the old value is out. The other voucher of a pair keeps its cost centre,
    // though both are taken back and posted again.
    m_record->m_KostenStelle = kst;
    if (gebucht) {
        if (const Status in = InWerte(lauf); !in.Ok()) return lauf.Scheitere(in);
    }
    // Puts back the exact earlier state, so an open voucher stays open and the batch needs no new
    // status.
    m_record->m_Aktualisiert = zustand;
    return SpeicherePaar(lauf);
}

// These overloads commit on their own. Those that take a run leave the commit to the caller, so
// that several steps can succeed or fail together.
Status TKostBelegI::Buche() {
    return Allein([this](Buchungslauf& lauf) { return Buche(lauf); });
}
Status TKostBelegI::Aktualisiere() {
    return Allein([this](Buchungslauf& lauf) { return Aktualisiere(lauf); });
}
Status TKostBelegI::DeAktualisiere() {
    return Allein([this](Buchungslauf& lauf) { return DeAktualisiere(lauf); });
}
Status TKostBelegI::BucheGanz() {
    return Allein([this](Buchungslauf& lauf) { return BucheGanz(lauf); });
}
Status TKostBelegI::BucheUndAktualisiere() {
    return Allein([this](Buchungslauf& lauf) { return BucheUndAktualisiere(lauf); });
}
Status TKostBelegI::Loesche() {
    return Allein([this](Buchungslauf& lauf) { return Loesche(lauf); });
}

} // namespace zerna
