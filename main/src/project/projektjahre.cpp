// The calendar that both units of a client share. "KOST 1" answers what is asked; what changes a year changes
// it in both units or in none.
#include "project/tkostprojectimp.h"

#include "fwcore/qzmanager.h"
#include "planning/detailplanmngr.h"
#include "planning/risiken.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

// --- what there is

std::int32_t TKostProjectImp::GetWJAnzahl() {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? static_cast<std::int32_t>(kreis->AlleWJ().size()) : 0;
}

Status TKostProjectImp::GetCurrentWJ(std::int32_t&, PtDate& beginn, PtDate& ende, std::int32_t& zustand) {
    TKostKreis* const kreis = GetKostKreis(0);
    Ref<TKostWJ> wj;
    if (!kreis || !kreis->GetKostWJAktuell(wj.Out()).Ok()) return Status::Failed;
    // GetNummer() counts from 1, while positions count from 0.
    return kreis->GetWJ(wj->GetNummer() - 1, beginn, ende, zustand);
}

Status TKostProjectImp::GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende, std::int32_t& zustand) {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->GetWJ(position, beginn, ende, zustand) : Status(Status::Failed);
}

Status TKostProjectImp::GetWJAt(PtDate datum, PtDate& beginn, PtDate& ende, std::int32_t& zustand,
                                std::int32_t naechstes) {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->GetWJAt(datum, beginn, ende, zustand, naechstes != 0) : Status(Status::Failed);
}

Status TKostProjectImp::CreateWJID(PtDate datum, std::int32_t& id) {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->CreateWJID(datum, id) : Status(Status::Failed);
}

Status TKostProjectImp::GetBeginDateFirstWJ(PtDate& out) {
    out = PtDate(0);
    // The count is also 0 without a first unit, so below this line m_kreise[0] and its first year
    // exist.
    if (!GetWJAnzahl()) return Status::Failed;
    out = m_kreise[0]->AlleWJ().front()->GetBeginn();
    return Status::Done;
}

Status TKostProjectImp::GetEndDateLastWJ(PtDate& out) {
    out = PtDate(0);
    if (!GetWJAnzahl()) return Status::Failed;
    out = m_kreise[0]->AlleWJ().back()->GetEnde();
    return Status::Done;
}

// Years can go only at the ends: the first if there is a second that is open, the last if it is
// closed itself. Of open, open, closed, positions 0 and 2 may go and 1 may not. A sole year is
// caught by the test for position 0 and stays.
bool TKostProjectImp::IsWjErasable(std::int32_t position) {
    const std::int32_t anzahl = GetWJAnzahl();
    const auto isGeschlossen = [&](std::int32_t wj) {
        return m_kreise[0]->AlleWJ()[static_cast<std::size_t>(wj)]->IsGeschlossen();
    };
    if (position == 0) return anzahl > 1 && !isGeschlossen(1);
    return position > 0 && position == anzahl - 1 && isGeschlossen(position);
}

// --- changing it

Status TKostProjectImp::CreateWj(PtDate beginn, PtDate ende, const double* monatsanteile, std::int32_t planen,
                                 std::int32_t geschlossen, bool vorn) {
    if (!GetKostKreis(0)) return Status::Failed;
    // An open year takes the posting month along, and with it a forecast that goes by the month before. One
    // that goes by the posting month itself takes all that is posted.
    PtDate prognose(0);
    if (GetPrognoseDatum(prognose) != Prognosemodus::Vormonat) prognose = PtDate(0);
    // Runs after the year was created, so the count is taken inside and its last position is the
    // new year. A year put in front is not planned. The very first year has none before it to
    // compute from and gets its months from TKostDetailPlanMngr.
    const auto plane = [&](TKostKreis& kreis) {
        const std::int32_t neues = GetWJAnzahl() - 1;
        if (!planen || vorn) return Status();
        return neues > 0 ? kreis.BerechnePlanzahlen(neues, 0, monatsanteile, -1, -1, prognose)
                         : TKostDetailPlanMngr(*kreis.AlleWJ().front()).PlaneNeueMonate(0);
    };
    return Allein([&] {
        return AendereJahre([&] { return CreateWjInBeiden(beginn, ende, geschlossen != 0, vorn, plane); });
    });
}

// Each step runs only if those before it went well, and AendereJahre() takes both units back on a
// failure. Planning waits until both units have the year. UebernimmDauerbuchungen() is called only
// for an open year at the end.
Status TKostProjectImp::CreateWjInBeiden(const PtDate& beginn, const PtDate& ende, bool geschlossen,
                                         bool vorn, const std::function<Status(TKostKreis& kreis)>& plane) {
    Status created;
    for (const Ref<TKostKreis>& kreis : m_kreise) {
        if (created.Ok()) created = kreis->CreateWJ(beginn, ende, geschlossen, vorn);
        if (created.Ok() && !geschlossen && !vorn)
            created = kreis->UebernimmDauerbuchungen(GetWJAnzahl() - 1);
    }
    for (const Ref<TKostKreis>& kreis : m_kreise)
        if (created.Ok()) created = plane(*kreis);
    return created.Ok() && !vorn ? SetzeRisikenFort(m_kreise[0]->AlleWJ()) : created;
}

// The units say which year is the current one as soon as their years change, also when a change is taken
// back.
Status TKostProjectImp::AendereJahre(const std::function<Status()>& change) {
    // Kept because AlleWJ() may move m_aktWJ even if the change fails.
    const std::int32_t bisher = m_aktWJ;
    Status changed;
    {
        // The block ends the unit of work before the years are read again below. Without a commit
        // its changes are undone by then, so that reading finds the old years.
        JointUnitOfWork unit = MitModellen(First::Shared); // rows forget detail plans that go
        changed = unit.Begun();
        if (changed.Ok()) changed = change();
        // Called for its effect: the units notice their changed years and set m_aktWJ, which has
        // to be settled before the next line stores it.
        for (const Ref<TKostKreis>& kreis : m_kreise) (void)kreis->AlleWJ();
        m_record->m_lAktWJ = m_aktWJ;
        if (changed.Ok()) changed = m_record->Store();
        if (changed.Ok()) changed = unit.Commit();
    }
    if (changed.Ok()) return changed;
    // This may move m_aktWJ once more, so the old value is put back after it and not before.
    for (const Ref<TKostKreis>& kreis : m_kreise) (void)kreis->AlleWJ();
    m_aktWJ = bisher;
    return changed;
}

Status TKostProjectImp::ChangeWj(std::int32_t position) {
    if (position < 0 || position >= GetWJAnzahl()) return Status::Failed;
    // Going forward, the carry-forwards are updated from the current year on. The result is
    // dropped, so the year changes even if that fails.
    if (m_aktWJ < position) (void)UpdateVortrag(m_aktWJ, 0);
    m_aktWJ = position;
    return Status::Done;
}

// Both units change in one unit of work. The loop stops at the first failure, and returning
// without a commit leaves both as they were stored.
Status TKostProjectImp::OpenPlanWJ(std::int32_t position, std::int32_t schliessen) {
    if (!GetKostKreis(0)) return Status::Failed;
    UnitOfWork unit(m_record->Base());
    Status changed = unit.Begun();
    for (std::int32_t nr = 0; nr < 2 && changed.Ok(); ++nr) {
        changed = m_kreise[nr]->OpenPlanWJ(position, schliessen != 0);
        if (changed.Ok() && !schliessen) changed = m_kreise[nr]->UebernimmDauerbuchungen(position);
        if (changed.Ok()) continue;
        GetMessageQueue().Error() << "Umstellung in Kostkreis " << nr + 1 << " fehlgeschlagen.";
        if (schliessen) GetMessageQueue().Error() << "Vermutlich liegen bereits Buchungen vor.";
    }
    if (changed.Ok()) changed = unit.Commit();
    if (!changed.Ok()) return changed;
    // The current year moves by one and only after the commit, so a failure needs no restoring.
    // With 1 current, opening position 2 makes 2 current; closing it again leads back to 1.
    // Closing position 0 leaves it current.
    if (!schliessen && m_aktWJ < position) ++m_aktWJ;
    if (schliessen && m_aktWJ == position && position > 0) --m_aktWJ;
    return changed;
}

// --- carry-forwards

namespace {

// A year from that one on, other than the last, is not brought forward.
bool HatVeralteten(TKostKreis& kreis, std::int32_t vonJahr) {
    const auto& jahre = kreis.AlleWJ();
    // Starts one year early, because what that year carries forward goes into vonJahr: with four
    // years and vonJahr 2, positions 1 and 2 are checked. Comparing jahr + 1 also copes with an
    // empty list, where size() - 1 would wrap around.
    for (auto jahr = static_cast<std::size_t>(std::max(vonJahr - 1, 0)); jahr + 1 < jahre.size(); ++jahr)
        if (!jahre[jahr]->IsVortragUpToDate()) return true;
    return false;
}

} // namespace

// After a first pass over both units, further rounds follow, since a new opening value in one may
// make years of the other stale. With four years there are at most three rounds; one that finds
// nothing stale does no work, and a failure ends them. The parameter alle counts in the first pass
// only.
Status TKostProjectImp::UpdateVortrag(std::int32_t vonJahr, std::int32_t alle) {
    Status updated = GetMandant() ? GetMandant()->RefreshLoaded() : Status();
    for (const Ref<TKostKreis>& kreis : m_kreise)
        if (kreis) updated |= kreis->UpdateVortrag2(vonJahr, alle != 0, false);
    // What a unit opens a year with may count in formulas of the other one, from that year on.
    for (std::int32_t jahr = 1; updated.Ok() && jahr < GetWJAnzahl(); ++jahr)
        for (const Ref<TKostKreis>& kreis : m_kreise)
            if (kreis && HatVeralteten(*kreis, vonJahr))
                updated |= kreis->UpdateVortrag2(vonJahr, false, false);
    return updated;
}

// Each used unit begins with its first year.
void TKostProjectImp::UpdateVortragIfNeed(bool erzwingen) {
    // The flag makes this a single run unless erzwingen is set. It is stored only after the update
    // went well, so a failed run is repeated at the next call.
    if ((Has(VortragBerechnet) && !erzwingen) || !GetKostKreis(0)) return;
    Status updated;
    for (const Ref<TKostKreis>& kreis : m_kreise)
        if (!kreis->IsNew()) updated |= kreis->SetVortraegeVeraltet();
    if (updated.Ok()) updated = UpdateVortrag(0, 0);
    if (updated.Ok()) (void)SaveFlag(VortragBerechnet, true);
}

// --- what "KOST 1" keeps for both units

Status TKostProjectImp::GetWaehrung(TWaehrung*& out) {
    out = nullptr;
    const TKostKreis* const kreis = GetKostKreis(0);
    QZManager* const manager = GetCurrentQZManager();
    // Failed means that the first unit or the manager is absent; the status of the currency
    // look-up itself is not passed on.
    if (!kreis || !manager) return Status::Failed;
    (void)manager->GetWaehrung(kreis->GetRecord()->m_Waehrung, out);
    return Status::Done;
}

Status TKostProjectImp::GetBuchungsmonat(PtDate& out) {
    const TKostKreis* const kreis = GetKostKreis(0);
    // Without a first unit the date is 0, so out is defined on failure too.
    out = kreis ? kreis->GetRecord()->m_dateBuchungsmonat : PtDate(0);
    return kreis ? Status::Done : Status::Failed;
}

Status TKostProjectImp::GetDateGesperrt(PtDate& out) {
    const TKostKreis* const kreis = GetKostKreis(0);
    out = kreis ? kreis->GetRecord()->m_dateGesperrt : PtDate(0);
    return kreis ? Status::Done : Status::Failed;
}

Status TKostProjectImp::SetBuMonate(const PtDate& buchungsmonat, const PtDate& geschlossenBis) {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->SetBuMonate(buchungsmonat, geschlossenBis) : Status(Status::Failed);
}

std::int32_t TKostProjectImp::GetPrognoseDatum(PtDate& out) {
    out = PtDate(0);
    TKostKreis* const kreis = GetKostKreis(0);
    // Here -1 stands for an absent first unit, and out is then 0.
    return kreis ? kreis->GetPrognoseDatum(out) : -1;
}

Status TKostProjectImp::SetPrognoseDatum(std::int32_t modus, const PtDate& datum) {
    TKostKreis* const kreis = GetKostKreis(0);
    return kreis ? kreis->SetPrognoseDatum(modus, datum) : Status(Status::Failed);
}

} // namespace zerna
