// Where a voucher of a list leads to: into its batch, to the other unit, to another client, to the paper that
// it was posted from.
#include "costcentres/kostenstelle.h"
#include "fwcore/fibuproject.h"
#include "fwcore/link.h"
#include "fwcore/qzmanager.h"
#include "objectdb/readfailure.h"
#include "postings/belege.h"
#include "postings/herkunftstext.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/mandanten.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "values/belegliste.h"

#include <set>

inline namespace zerna {

using namespace postings;

namespace {

// Without access to the client the user is warned that vouchers are missing, and `out` stays null.
Status FindMandant(std::uint32_t nummer, TMandant*& out) {
    out = nullptr;
    if (KenntMandant(nummer)) return GetCurrentQZManager()->GetMandant(nummer, out);
    GetMessageQueue().Warn() << "Es fehlen Belege eines Mandanten, den Sie nicht sehen dürfen.";
    return Status::Failed;
}

// Where a voucher was posted. A counter voucher lies in the batch of the one that it belongs to.
struct Buchungsort {
    // Members are destroyed in reverse order, so this one has to stay declared before the batch.
    Ref<TKostWJ> wj; // outlives its batch
    Ref<TKostBuchungsstapel> stapel;
    PtObjectId beleg;
};
// Tries the voucher's own id first and then that of the voucher it belongs to. After success
// out.beleg is the id that was found in the batch, which for a counter voucher is not its own.
Status FindBuchungsort(TKostKreis& kreis, const KostBeleg& beleg, Buchungsort& out) {
    if (!kreis.GetKostWJAt(beleg.m_Buchungsdatum, out.wj.Out()).Ok()) return Status::Failed;
    TKostBuchungsstapelWJ stapel(*out.wj, TKostBuchungsstapelWJ::Keine);
    for (const PtObjectId id : {beleg.Id(), beleg.m_Umbuchungsbeleg.Id()}) {
        out.beleg = id;
        // An id of 0 refers to nothing and is skipped.
        if (id.id && stapel.FindStapelWithBeleg(out.stapel.Out(), id).Ok()) return Status::Done;
    }
    return Status::Failed;
}

// Where the same program posted in the other unit; 0 for nowhere that the user may see.
std::uint32_t FindNachbarn(TKostKreis& kreis, const KostBeleg& beleg) {
    Buchungsort ort;
    if (beleg.m_strFibuBeleg.IsEmpty() || !FindBuchungsort(kreis, beleg, ort).Ok()) return 0;
    const VxGUID& guid = ort.stapel->GetRecord().m_GUID;
    TKostWJ* const andere = ort.wj->GetOtherWJ();
    Ref<TKostBuchungsstapel> stapel;
    Ref<TKostBelegI> nachbar;
    // The order matters, as a missing year or an empty GUID has to end the chain before the
    // search; `nachbar` may be read just when `found` is true.
    const bool found = andere && !guid.IsNull() &&
                       TKostBuchungsstapelWJ(*andere, TKostBuchungsstapelWJ::Erzeugte, beleg.m_Buchungsdatum)
                           .FindStapelWithGUID(stapel.Out(), guid)
                           .Ok() &&
                       stapel->GetBelegWithID(nachbar.Out(), beleg.m_strFibuBeleg).Ok();
    const std::uint32_t kst = found ? nachbar->GetRecord().m_KostenStelle : 0;
    Ref<TKostStelle> stelle;
    const bool sichtbar = kst &&
                          andere->GetKreis()->GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() &&
                          DarfSehen(*kreis.GetMandantBase(), *stelle);
    // The right to see the cost centre is checked last, and a hidden one looks to the caller like
    // none.
    return sichtbar ? kst : 0;
}

} // namespace

// --- the subsidiary

Status TKostKreis::FillListSubBelege(TKostBelegInfo& beleg, TKostBelegContainer& liste, bool sortieren) {
    // Looks up the vouchers behind a consolidated one. Its text names client, unit and, if it
    // differs, cost centre of the subsidiary; a text that can't be read that way is a failure.
    const KostBeleg* const record = beleg.GetBeleg();
    if (!record) return Status::Failed;
    liste.von = liste.bis = record->m_Buchungsdatum;
    const std::optional<Tochterstelle> tochter = Tochterstelle::Lies(record->m_BuchungsText);
    if (!tochter) return Status::Failed;
    const auto& [mandantNr, kreisNr] = tochter->kreis;
    // A cost centre of 0 in the text means that the subsidiary uses the same number as this
    // voucher.
    const std::uint32_t kst = tochter->kst ? tochter->kst : record->m_KostenStelle;

    Ref<TMandant> mandant;
    Ref<TKostProjectImp> project;
    Status found = Status::Failed;
    if (mandantNr && kst) found = FindMandant(mandantNr, mandant.Out());
    if (found.Ok()) found = mandant->GetProject(18, project.Out());
    TKostKreis* const kreis = found.Ok() ? project->GetKostKreis(kreisNr) : nullptr;
    if (kreis) {
        // Quantities and amounts are kept apart, so that the balance of the list can be held
        // against the one voucher.
        const bool isMenge = record->m_WerteArt == TKostBelegInfo::Mengenbeleg;
        found = kreis->GetBelege({.stellen = {{kst}},
                                  .zeilen = {{record->m_KostenArt}},
                                  .von = record->m_Buchungsdatum,
                                  .bis = record->m_Buchungsdatum,
                                  .art = isMenge ? Belegfrage::NurMengen : Belegfrage::OhneMengen},
                                 liste);
        // The read may have broken off midway; the vouchers found so far stay in the list, but the
        // status tells of it.
        found |= AnswerFailedReadOf(mandant->GetBase()); // a list that ended early
        if (sortieren) liste.SortBelege(true, TKostBelegContainer::Betrag, true);
        // Marks where the vouchers come from, which GetBelegDokument() needs later to open the
        // right client.
        for (const Ref<TAbstractBeleg>& each : liste.GetList())
            if (const auto info = each.As<TKostBelegInfo>())
                info->mandant = static_cast<std::int32_t>(mandantNr);
    }
    liste.RechneSaldo();
    (void)beleg.GetBetrag(liste.bezugswert);
    // The search may have gone well up to the project and still have met no unit, which counts as
    // a failure.
    return found.Ok() && !kreis ? Status(Status::Failed) : found;
}

Status TKostKreis::ExtendListBelege(const TKostBelegContainer& liste, TKostBelegContainer& ziel) {
    // FillListSubBelege() brings whatever the subsidiary has for a day, cost type, cost centre and
    // kind. Two vouchers alike in these and in their text would bring the same ones twice, so the
    // second is skipped.
    std::set<std::tuple<PtDate, std::uint32_t, std::uint32_t, bool, PtString>> erledigte;
    Status extended;
    // Runs over a copy, so that `ziel` may be the same container as `liste` and grow meanwhile.
    for (const Ref<TAbstractBeleg>& each : std::vector(liste.GetList())) {
        const auto info = each.As<TKostBelegInfo>();
        const KostBeleg* const beleg = info ? info->GetBeleg() : nullptr;
        if (!beleg || !Tochterstelle::Lies(beleg->m_BuchungsText)) continue;
        const bool isMenge = beleg->m_WerteArt == TKostBelegInfo::Mengenbeleg;
        const bool isNeu = erledigte
                               .insert({beleg->m_Buchungsdatum, beleg->m_KostenArt, beleg->m_KostenStelle,
                                        isMenge, beleg->m_BuchungsText})
                               .second;
        if (!isNeu) continue;
        TKostBelegContainer neue;
        extended |= FillListSubBelege(*info, neue, false);
        // What was found is taken over even if the call failed; the failure stays in `extended`.
        std::ranges::move(neue.GetList(), std::back_inserter(ziel.GetList()));
    }
    return extended;
}

// --- the other unit

Status TKostKreis::LoadBelegNeighbourKSt(TKostBelegContainer& liste) {
    // The units are numbered 0 and 1, so each leads to the other.
    const std::int32_t nummer = GetKostKreisNr() == 0 ? 1 : 0;
    TKostKreis* const anderer = m_project->GetKostKreis(nummer);
    if (!anderer || anderer->IsNew()) return Status::Failed;
    TProgress anzeige("Belege ermitteln", liste.GetCount(), 100);
    for (const Ref<TAbstractBeleg>& each : liste.GetList()) {
        // A stop leaves the cost centres entered so far, but the list is not marked as having
        // them.
        if (!anzeige.Step()) return Status::Stopped;
        const auto info = each.As<TKostBelegInfo>();
        if (info && info->GetBeleg())
            if (const std::uint32_t kst = FindNachbarn(*this, *info->GetBeleg())) info->SetNeighbourKSt(kst);
    }
    // Gives 1 or 2, not the unit's number itself, which could be 0.
    liste.SetHasNeighbourKSt(nummer + 1);
    return Status::Done;
}

// --- the host

Status TKostKreis::GetBelegBuchungLink(PtString& link, const TKostBelegInfo& beleg) {
    // Emptied first, so that no old link is left after a failure.
    link = {};
    Buchungsort ort;
    if (!beleg.GetBeleg() || !FindBuchungsort(*this, *beleg.GetBeleg(), ort).Ok()) return Status::Failed;
    const KostBuchungsStapel& stapel = ort.stapel->GetRecord();
    // Batches of a kind beyond Umlagen, journalised ones and standing ones get no link.
    if (stapel.m_sArt > TKostBuchungsstapel::Umlagen || ort.stapel->IsJournalisiert() ||
        ort.stapel->IsDauerstapel())
        return Status::Failed;
    Link ziel;
    if (const TMandant* const mandant = m_project->GetMandant()) ziel.Add("mandant", mandant->GetMandantNr());
    // The id is that of the place found, so for a counter voucher the link opens the posting that
    // it belongs to.
    ziel.Add("kreis", GetKostKreisNr())
        .Add("Action", "Buchen")
        .Add("Datum", StrmFmt(beleg.GetBeleg()->m_Buchungsdatum, 7).Text())
        .Add("BuchungID", PtString(ort.beleg.File()) + "#" + ort.beleg.id);
    link = ziel;
    return Status::Done;
}

Status TKostKreis::GetBelegDokument(const TKostBelegInfo& beleg, const Path& ziel) {
    KostBeleg* const record = beleg.GetBeleg();
    if (!record) return Status::Failed;
    Ref<TMandant> mandant = Ref<TMandant>::Hold(m_project->GetMandant());
    const auto anderer = static_cast<std::uint32_t>(beleg.mandant);
    Status found;
    // The client is searched, and access to it tested, just when the voucher comes from another
    // one than the open project.
    if (anderer && !(mandant && mandant->GetMandantNr() == anderer))
        found = FindMandant(anderer, mandant.Out());
    Ref<TKostProjectImp> project;
    if (found.Ok()) found = mandant ? mandant->GetProject(18, project.Out()) : Status(Status::Failed);
    Buchungsort ort;
    // The voucher doesn't tell its unit, so both are tried until a batch is found; a failure in
    // the first is no error.
    for (std::int32_t nr = 0; found.Ok() && nr < 2 && !ort.stapel; ++nr) {
        TKostKreis* const kreis = project->GetKostKreis(nr);
        if (kreis && !kreis->IsNew()) (void)FindBuchungsort(*kreis, *record, ort);
    }
    Ref<TFibuProject> fibu;
    // A batch is found just with a client at hand, so `mandant` may be used after the first test.
    if (!ort.stapel || !mandant->GetProject(TFibuProject::Art, fibu.Out()).Ok()) return Status::Failed;

    const auto nummer = static_cast<std::uint32_t>(record->m_strFibuBeleg.ToInt64());
    found =
        nummer ? fibu->GetBelegDokument(record->m_Buchungsdatum, ort.stapel->GetRecord().m_GUID, nummer, ziel)
               : Status(Status::NotFound);
    Ref<PtObject> quelle;
    // The second way, by the source object that the voucher refers to, is tried if there is no
    // number or no paper under it.
    if (!found.Ok() && record->m_Quelle.Load(quelle).Ok())
        found = fibu->GetBelegDokument(record->m_Buchungsdatum, *quelle, ziel);
    return found;
}

} // namespace zerna
