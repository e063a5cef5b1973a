/*
 * Posts single lines into one locked batch per unit and deletes them again by posting number. A
 * caller checks a line with ValidateAndPrepare, which yields the cost type, and posts it with
 * AktualisiereBuchung. With immediate posting StartMultiMode has to come before the check, because
 * the check locks the values of the cost centre. Both units share m_datum, and cost centres are
 * tested against it, not against the date of the voucher. The destructor ends multi mode first and
 * then deletes or unlocks each batch.
 */
#include "direktstapel.h"

#include "postings/buchungslauf.h"
#include "postings/schnittstellen.h"
#include "project/tkostprojectimp.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace postings;

Ref<TKostDirektStapel> NeuerKostDirektStapel(TKostProjectImp& project,
                                             const std::array<Ref<TKostBuchungsstapel>, 2>& stapel) {
    return MakeRef<TKostDirektStapelImp>(project, stapel);
}

TKostDirektStapelImp::TKostDirektStapelImp(TKostProjectImp& project,
                                           const std::array<Ref<TKostBuchungsstapel>, 2>& stapel)
    : m_project(Ref<TKostProjectImp>::Hold(&project)) {
    // The date is taken even from a batch that can't be locked. If both batches are given, the
    // date of the second one stands.
    for (const std::int32_t nr : {0, 1}) {
        if (!stapel[nr]) continue;
        m_datum = stapel[nr]->GetRecord().m_Buchungsdatum;
        if (!stapel[nr]->LockObject().Ok()) continue;
        m_kreise[nr].wj = Ref<TKostWJ>::Hold(&stapel[nr]->GetWJ());
        m_kreise[nr].stapel = stapel[nr];
    }
    // This needs a loop of its own, as m_datum is final only after both batches were read. A unit
    // without a batch gets its Kontierung too, so lines can be checked there though not posted.
    for (const std::int32_t nr : {0, 1})
        if (TKostKreis* const unit = project.GetKostKreis(nr))
            m_kreise[nr].kontierung = std::make_unique<Kontierung>(*unit, m_datum);
}

TKostDirektStapelImp::~TKostDirektStapelImp() {
    if (m_mehrere) (void)EndMultiMode();
    for (Kreis& kreis : m_kreise) {
        if (!kreis.stapel) continue;
        const bool isLeer = kreis.stapel->GetCountBelege() == 0;
        // When LoescheStapel succeeds it has already unlocked the batch and cleared the reference.
        // The order of the tests therefore keeps UnLockObject to batches that hold vouchers or
        // could not be deleted.
        if (!isLeer || !kreis.LoescheStapel().Ok()) (void)kreis.stapel->UnLockObject();
    }
}

Status TKostDirektStapelImp::SetSofortAktualisieren(bool an) {
    m_sofort = an;
    return Status::Done;
}

// --- a line

Status TKostDirektStapelImp::FindKostenart(Kontierung& kontierung, Uebergabeposten& posten) {
    const Status found = kontierung.FindKostenart(posten);
    if (found.Ok()) return found;
    // Done can go back with posten.koa still 0, so callers have to look at koa as well as at the
    // status.
    if (posten.buchungsarten == Feinsteuerung::Anfangsbestand) {
        kontierung.WarneOhneKostenart(posten);
        return Status::Done;
    }
    kontierung.MeldeOhneKostenart(posten);
    return found;
}

Status TKostDirektStapelImp::ValidateAndPrepare(const PtDate&, double konto, double unterkonto,
                                                std::uint32_t kst, std::int32_t nr, std::int32_t buchungsart,
                                                std::uint32_t& koa) {
    if (!IsKreis(nr) || !m_kreise[nr].kontierung) return Status::Failed;
    Kreis& kreis = m_kreise[nr];
    Uebergabeposten posten{.konto = konto, .unterkonto = unterkonto, .buchungsarten = buchungsart};
    const Status found = FindKostenart(*kreis.kontierung, posten);
    koa = posten.koa;
    if (!koa || !kst) return found;
    const Status bebuchbar = kreis.kontierung->PruefeStelle(kst, m_datum);
    if (!bebuchbar.Ok() || !m_sofort || !kreis.stapel) return bebuchbar;
    TKostWerteContent& alle = *kreis.wj->GetWerteContent();
    Ref<TKostWerteKSt> werte;
    // Outside multi mode the check ends in Failed here, even if the cost centre itself may be
    // posted to.
    return alle.IsMultiLock() ? alle.LockQZWerteKSt(kst, werte.Out(), false) : Status(Status::Failed);
}

Status TKostDirektStapelImp::AktualisiereBuchung(std::uint32_t buchung, const PtDate& datum, double konto,
                                                 double unterkonto, const PtString& belegNr,
                                                 std::uint32_t koa, std::uint32_t kst, const PtString& text,
                                                 double wert, std::int32_t buchungsart,
                                                 const PtString& zusatz, TransKontext*, std::int32_t nr,
                                                 std::int32_t wertart) {
    if (!IsKreis(nr) || !m_kreise[nr].stapel) return Status::Failed;
    Kreis& kreis = m_kreise[nr];
    // The key in fibuBeleg joins posting number and value type: posting 4711 with value type 2
    // becomes "4711#2", which keeps its vouchers of different value types apart.
    Uebergabeposten posten{.konto = konto,
                           .unterkonto = unterkonto,
                           .buchungsarten = buchungsart,
                           .koa = koa,
                           .kst = kst,
                           .datum = datum,
                           .nummer = belegNr.Trim(),
                           .text = text,
                           .link = zusatz,
                           .wertart = wertart,
                           .wert = wert,
                           .fibuBeleg = PtString(buchung) + "#" + PtString(wertart)};
    Status result = koa ? Status() : FindKostenart(*kreis.kontierung, posten);
    // Success without a cost type is the opening balance that FindKostenart lets through; no
    // voucher is made for it.
    if (result.Ok() && !posten.koa) return result;
    if (kst) result |= kreis.kontierung->PruefeStelle(kst, m_datum);
    if (!result.Ok()) return result;

    const auto belege = MakeRef<TKostBuchBelege>(*kreis.stapel);
    Ref<TKostBelegI> beleg;
    result = posten.MacheBeleg(*belege, beleg.Out());
    if (result.Ok()) result = m_sofort ? beleg->BucheUndAktualisiere() : beleg->Buche();
    // A voucher that is in the batch but whose values were not updated counts as success for the
    // caller; only the message tells of it.
    if (result != TKostBelegI::NurGebucht) return result;
    GetMessageQueue().Error() << "Fehler beim Aktualisieren der Kost-Buchung. Der Systemstapel muss explizit "
                                 "aktualisiert werden.";
    return Status::Done;
}

Status TKostDirektStapelImp::DeleteBuchung(std::uint32_t buchung, TransKontext*, std::int32_t nr) {
    if (!IsKreis(nr)) return Status::Failed;
    Kreis& kreis = m_kreise[nr];
    if (!kreis.stapel) return Status::Done;
    Buchungslauf lauf(*kreis.wj);
    std::vector<Ref<TKostBelegI>> belege;
    Status deleted = MakeRef<TKostBuchBelege>(*kreis.stapel)->FindBelege(buchung, belege);
    // The first failure stops further deletions, and the run is then left without Commit.
    for (const Ref<TKostBelegI>& beleg : belege)
        if (deleted.Ok()) deleted = beleg->Loesche(lauf);
    return deleted.Ok() ? lauf.Commit() : deleted;
}

// --- the batches

Status TKostDirektStapelImp::Kreis::LoescheStapel() {
    // A failed deletion keeps reference and lock, which the destructor gives up later. Unlocking
    // has to come before Clear, as it needs the reference.
    const Status deleted = TKostBuchungsstapelWJ(*wj).DeleteBuchungsstapel(*stapel);
    if (!deleted.Ok()) return deleted;
    (void)stapel->UnLockObject();
    stapel.Clear();
    return deleted;
}

Status TKostDirektStapelImp::DeleteBuchungsStapel() {
    Status deleted;
    for (Kreis& kreis : m_kreise)
        if (kreis.stapel) deleted |= kreis.LoescheStapel();
    return deleted;
}

Status TKostDirektStapelImp::StartMultiMode() {
    // This goes by the year and not by the batch, so EndMultiMode still reaches the same years
    // after DeleteBuchungsStapel.
    for (const Kreis& kreis : m_kreise)
        if (kreis.wj) kreis.wj->GetWerteContent()->StartMultiLock();
    m_mehrere = true;
    return Status::Done;
}

Status TKostDirektStapelImp::EndMultiMode() {
    for (const Kreis& kreis : m_kreise)
        if (kreis.wj) (void)kreis.wj->GetWerteContent()->EndMultiLock();
    m_mehrere = false;
    return Status::Done;
}

} // namespace zerna
