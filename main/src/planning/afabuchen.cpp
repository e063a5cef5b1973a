/*
 * Posts the depreciation of one month from the investment plans of a project year. BucheAfA checks
 * the period and removes the depreciation batches that the month already has, so a repeated run
 * replaces the earlier one. BuchePlaene then loads the plans and hands each to a Buchung, which
 * creates the batch and its vouchers. Deleting and posting share one unit of work, which is
 * committed only after both have succeeded.
 */
#include "planning/afabuchen.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "objectdb/ptquery.h"
#include "planinfo.h"
#include "planning/investitionsplan.h"
#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

inline namespace zerna {

namespace {

// "Presse, ANL-Nr. 4711 - 2"
PtString Buchungstext(const TKostDetailInvest& anlage) {
    PtString text = anlage.GetBezeichnung();
    const auto add = [&](const char* trenner, const PtString& angabe) {
        // The separator is left out while the text is empty, so an asset without a name starts
        // with "ANL-Nr. 4711".
        text += (text.IsEmpty() ? PtString() : PtString(trenner)) + angabe;
    };
    if (!IsNull(anlage.GetANLNummer())) add(", ", "ANL-Nr. " + Fest(anlage.GetANLNummer(), 0));
    if (anlage.GetANLZusNummer() > 0) add(" - ", anlage.GetANLZusNummer());
    return text;
}

// Books the plans of a unit into a batch, which is made for the first voucher.
class Buchung {
public:
    Buchung(TKostWJ& wj, const TPeriode& monat)
        : m_periode(monat)
        , m_monat(monat.Datum())
        , m_lauf(wj) {}

    Status Buche(const TKostDetailInvestPlng& plan, bool jeAnlage) {
        const auto anlagen = plan.Alle<TKostDetailInvest>();
        // A plan with a single asset is posted as a whole even if vouchers for each asset are
        // wanted, and so carries neither asset number nor text.
        if (!jeAnlage || anlagen.size() < 2)
            return Buche(plan.GetOrt(), plan.GetWert(TKostDetailInvestPlng::Afa, m_monat));
        Status booked;
        for (const Ref<TKostDetailInvest>& anlage : anlagen)
            if (booked.Ok())
                booked = Buche(plan.GetOrt(), anlage->GetWert(TKostDetailInvestPlng::Afa, m_monat),
                               anlage->GetNummer(), Buchungstext(*anlage));
        return booked;
    }
    Status Commit() {
        // Places passed over are gathered during the run and told in one warning. They do not keep
        // the rest from being committed.
        if (!m_uebergangene.IsEmpty())
            GetMessageQueue().Warn()
                << "Nicht gebucht wurden Abschreibungen, deren Zeile oder Kostenstelle fehlt oder "
                   "abgerechnet ist: "
                << m_uebergangene;
        return m_lauf.Commit();
    }

private:
    // Nobody can post there any more, which is no reason to leave out the others.
    bool Gibt(const TKostDetailPlan::Ort& ort) const {
        // The row must be a cost type, the cost centre must exist, and it must not be settled as
        // of this month. The order matters, as `stelle` is filled by the second test and used by
        // the third.
        TKostKreis& kreis = *m_lauf.GetWJ().GetKreis();
        Ref<TKostStelle> stelle;
        return FindeKostenart(kreis, ort.zeile) &&
               kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(ort.kst)).Ok() &&
               !stelle->IsAbgerechnetPer(m_monat.Datum());
    }
    void Uebergehe(const TKostDetailPlan::Ort& ort) {
        const PtString wo = "Zeile " + PtString(ort.zeile) + " KSt " + PtString(ort.kst);
        // The assets of a plan share one place and come one after another, so comparing with the
        // end of the list is enough to name it once.
        if (!m_uebergangene.EndsWith(wo)) AddPart(m_uebergangene, wo, ", ");
    }
    Status LegeStapelAn() {
        // The vouchers double as the mark that the batch exists. They are set only after it has
        // been made, and a run with nothing to post leaves no empty batch.
        if (m_belege) return Status::Done;
        Ref<TKostBuchungsstapel> stapel;
        const Status made =
            TKostBuchungsstapelWJ(m_lauf.GetWJ())
                .LegeStapelAn(stapel.Out(), {"Abschreibungen " + StrmFmt(m_monat.Datum(), 10).Text(),
                                             m_periode, TKostBuchungsstapel::Abschreibung, Kostenrechnung});
        if (made.Ok()) m_belege = MakeRef<TKostBuchBelege>(*stapel);
        return made;
    }
    Status Buche(const TKostDetailPlan::Ort& ort, double betrag, const PtString& nummer = {},
                 const PtString& text = {}) {
        // Comes before the check of the place, so that a missing cost centre is not told of where
        // there is nothing to post.
        if (IsNull(betrag)) return Status::Done;
        if (!Gibt(ort)) {
            Uebergehe(ort);
            // Done and not failed, so that the other plans are still posted.
            return Status::Done;
        }
        if (const Status made = LegeStapelAn(); !made.Ok()) return made;
        KostEingabePuffer eingabe;
        eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
        eingabe.BelegDatum.Set(m_monat.Datum(1));
        eingabe.BelegNr.Set(nummer);
        eingabe.KostenArt.Set(ort.zeile);
        eingabe.KostenStelle.Set(ort.kst);
        eingabe.Wertart.Set(Belegwert::Gesamt);
        eingabe.Betrag.Set(betrag);
        eingabe.Text.Set(text);
        Ref<TKostBelegI> beleg;
        // Each step needs the one before: a new voucher, its input, then the posting within the
        // common run. The first failure skips the rest and is returned after the message.
        Status booked = m_belege->GetNew(beleg.Out());
        if (booked.Ok()) booked = beleg->UpdateEingabe(eingabe);
        if (booked.Ok()) booked = beleg->BucheGanz(m_lauf);
        if (!booked.Ok())
            GetMessageQueue().Error() << "Die Abschreibung auf Kostenstelle " << ort.kst << ", Kostenart "
                                      << ort.zeile << " konnte nicht gebucht werden.";
        return booked;
    }

    TPeriode m_periode;
    TMonatJahr m_monat;
    Ref<TKostBuchBelege> m_belege;
    Buchungslauf m_lauf;
    PtString m_uebergangene;
};

Status BuchePlaene(TKostWJ& wj, const TPeriode& monat, bool jeAnlage) {
    PtOnDemandSet<KostDetailplanung> koepfe;
    // Only the heads of investment plans are wanted, which are the records with number 0. The plan
    // itself is loaded from the row and cost centre of its head.
    Status booked =
        PtQuery<KostDetailplanung>()
            .Set(&KostDetailplanung::m_TopfWj, wj.GetKreis()->TopfId())
            .Set(&KostDetailplanung::m_ulType, static_cast<std::uint32_t>(Detailplanart::Investition))
            .Set(&KostDetailplanung::m_ulNummer, 0)
            .Run(*wj.GetKreis()->GetMandantBase(), koepfe);
    // One object for all plans, since the batch, the posting run and the list of places passed
    // over are shared by them.
    Buchung buchung(wj, monat);
    for (const Ref<KostDetailplanung>& kopf : koepfe) {
        const auto plan =
            MakeRef<TKostDetailInvestPlng>(wj, TKostDetailPlan::Ort{kopf->m_ulKoANummer, kopf->m_ulKStNummer},
                                           TKostDetailInvestPlng::Mengen::Ist);
        // After a failure the loop still runs to its end, but loads and posts nothing more.
        if (booked.Ok()) booked = plan->Init(false, TKostDetailPlan::Leser::Lauf);
        if (booked.Ok()) booked = buchung.Buche(*plan, jeAnlage);
    }
    // The posting run is committed only if no plan has failed.
    return booked.Ok() ? buchung.Commit() : booked;
}

} // namespace

Status TKostAfaBuchen::BucheAfA(const PtDate& monat, bool jeAnlage) {
    const TPeriode periode = m_wj.PeriodeOf(monat);
    // Refused before anything is deleted, so a closed period keeps its earlier batches.
    if (!m_wj.IsErlaubteBuchungsPeriode(periode, true)) return Status::Failed;
    UnitOfWork unit(m_wj.GetRecord()->Base(), Join::Savepoint);
    if (!unit.Begun().Ok()) return unit.Begun();
    const std::int32_t fruehere = TKostBuchungsstapelWJ(m_wj).DeleteStapelPerDate(
        monat, Kostenrechnung, TKostBuchungsstapel::Abschreibung, {});
    // A negative count is an error and is returned as the status; 0 only means that the month had
    // no batch yet.
    if (fruehere < 0) return fruehere;
    const Status booked = BuchePlaene(m_wj, periode, jeAnlage);
    return booked.Ok() ? unit.Commit() : booked;
}

} // namespace zerna
