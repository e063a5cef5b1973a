// What a unit keeps of the plan and the project's alternatives: their values, comments, and payment terms of
// rows.

#include "project/kostkreis.h"

#include "consolidation/beitraege.h"
#include "costcentres/stellenverwaltung.h"
#include "planning/detailplanmngr.h"
#include "project/kostwj.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "values/istmengen.h"
#include "values/kommentare.h"
#include "values/wertecontent.h"

#include <algorithm>

// Carries changes to a plan alternative through the fiscal years of a unit. Jahre turns a position
// into the list of years to visit, and the loops that copy or delete keep one status, so that
// nothing further is done after the first failure. Values belong to each year, while rows and
// detail plans are handled once after the years. The project knows which alternative is current;
// number 0 stands for the plan itself.
inline namespace zerna {

namespace {

// The years of a unit, or the one at a position.
std::vector<Ref<TKostWJ>> Jahre(TKostKreis& kreis, std::int32_t position) {
    // A negative position collects the years from 0 on until GetKostWJ finds no more. Position 2
    // gives that year alone, or an empty list when there is none, which callers have to expect.
    std::vector<Ref<TKostWJ>> jahre;
    Ref<TKostWJ> wj;
    for (std::int32_t i = std::max(position, 0); kreis.GetKostWJ(i, wj.Out()).Ok(); ++i) {
        jahre.push_back(wj);
        if (position >= 0) break;
    }
    return jahre;
}

// A new alternative with the same number has nothing of the members that brought something into this one.
Status VergissBeitraege(const TKostWJ& wj, std::int32_t alternative) {
    // The keys are pairs whose second part is the value index, so only the entries of this
    // alternative go and the others are stored again as they were.
    consolidation::Beitraege beitraege = consolidation::LiesBeitraege(wj);
    std::erase_if(beitraege, [&](const auto& beitrag) {
        return beitrag.first.second == Wertindex::OfAlternative(alternative);
    });
    return consolidation::MerkeBeitraege(wj, beitraege);
}

} // namespace

std::int32_t TKostKreis::GetSimulation() {
    return m_project ? m_project->GetSimulation() : 0;
}
std::int32_t TKostKreis::GetSimulation(PtString& name) {
    return m_project ? m_project->GetSimulation(name) : TBasisKostKreis::GetSimulation(name);
}
void TKostKreis::SetSimulation(std::int32_t id) {
    if (m_project) m_project->SetSimulation(id);
}

bool TKostKreis::IsSimulationAutonom(std::int32_t id, PtDate& von, PtDate& bis) const {
    Alternativplan plan;
    if (m_project) (void)m_project->GetSimulationProp(plan, id);
    von = plan.von;
    bis = plan.bis;
    return !plan.abhaengig;
}

bool TKostKreis::IsSimulationSichtbar(std::int32_t id) const {
    // The plan and negative numbers are open to everyone; the right is asked for only from 1
    // upwards.
    return id <= 0 || HatRecht(*GetMandantBase(), recht::Planalternativen);
}

Status TKostKreis::PruefeSimulation(std::int32_t id) const {
    if (IsSimulationSichtbar(id)) return Status::Done;
    GetMessageQueue().Error() << "Sie dürfen keine Alternativpläne sehen.";
    return Status::Failed;
}

Status TKostKreis::CopySimulation(const PlanKopie& kopie, bool abPrognose, std::int32_t jahr) {
    // The lock lives until the method returns and so covers the years, the rows and the detail
    // plans.
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return -2;
    Ref<TKostWJ> aktuelles;
    (void)GetKostWJAktuell(aktuelles.Out());
    Status copied;
    const std::vector<Ref<TKostWJ>> alle = Jahre(*this, jahr);
    for (const Ref<TKostWJ>& wj : alle) {
        // Each year starts from the caller's order again; otherwise the months or dropped changes
        // of one year would carry over to the next.
        PlanKopie eine = kopie;
        if (abPrognose) {
            const std::int32_t monat = wj->GetWerteContent()->GetPrognoseMonat();
            // The forecast month is translated: -1 becomes the full number of months, 0 becomes
            // -1, and others stay, so 5 remains 5.
            eine.istMonate = monat == -1 ? TKostElementWerte::Monate : monat == 0 ? -1 : monat;
        }
        // With year 3 as the current one, years 1 and 2 are copied without the changes and year 3
        // onwards with them. If no current year is found, each year gets them.
        if (aktuelles && wj->GetNummer() < aktuelles->GetNummer()) eine.aenderungen = nullptr;
        if (copied.Ok()) copied = wj->GetWerteContent()->CopySimulation(eine);
    }
    if (copied.Ok() && kopie.von != kopie.nach)
        copied = GetZeilenVerwaltung()->CopySimulation(kopie.von, kopie.nach);
    // An alternative that depends on the plan goes on showing its detail plans.
    const bool folgtPlan = kopie.abhaengig && kopie.von == 0;
    // The list is empty when the position names no year, and then there is no front year to build
    // the manager from.
    if (copied.Ok() && kopie.mitDetailplaenen && !folgtPlan && !alle.empty())
        copied = TKostDetailPlanMngr(*alle.front()).CopySimulation(kopie.von, kopie.nach, jahr >= 0);
    if (!copied.Ok())
        GetMessageQueue().Error() << "Der Alternativplan konnte nicht vollständig kopiert werden! "
                                     "Bitte prüfen Sie das Ergebnis, löschen Sie gegebenenfalls "
                                     "den Alternativplan und rufen Sie den Kopiervorgang erneut auf.";
    return copied;
}

Status TKostKreis::DeletePlankommentare(std::int32_t id, std::int32_t jahr) {
    Status deleted;
    TKostKommentare kommentare(*this);
    for (const Ref<TKostWJ>& wj : Jahre(*this, jahr)) {
        if (deleted.Ok()) deleted = kommentare.DeleteSimulation(id, nullptr, wj->TopfId());
        if (deleted.Ok() && GetKostKreisNr() == 0) deleted = wj->DeleteKommentarBericht(id);
    }
    return deleted;
}

bool TKostKreis::AreCommentsAvailable(TKostWJ* wj, bool mitPlan, std::int32_t simulation) {
    const auto kommentiert = [&](const Ref<TKostWJ>& jahr) {
        return std::ranges::any_of(GetStellenVerwaltung()->Alle(), [&](const Ref<TKostStelle>& stelle) {
            std::vector<KommentarKoAPeriode> alle;
            TKostKommentare kommentare(*this, stelle->GetNummer(), jahr.Get());
            return kommentare.GetAllKommentare(alle, simulation, true, mitPlan, false).Ok() && !alle.empty();
        });
    };
    // Years are numbered from 1 but positions count from 0, so year 3 is looked up at position 2.
    // Without a year, -1 searches all of them.
    return std::ranges::any_of(Jahre(*this, wj ? wj->GetNummer() - 1 : -1), kommentiert);
}

Status TKostKreis::CopyComments(TKostWJ* wj, std::int32_t von, std::int32_t nach, bool mitPlan,
                                bool ersetzen) {
    if (!HatRecht(*GetMandantBase(), recht::Planung)) {
        GetMessageQueue().Error() << "Es liegt keine Benutzerberechtigung für die Planung vor.";
        return Status::Failed;
    }
    // Two times -1 asks for a copy into the following fiscal year instead of another alternative.
    // This needs a given year that has a successor, and mitPlan plays no part in it.
    if (von == -1 && nach == -1) {
        Ref<TKostWJ> naechstes;
        if (!wj || !GetNextWJ(wj, naechstes.Out()).Ok()) return Status::Failed;
        return TKostKommentare(*this, 0, wj).CopyNachWJ(*naechstes, ersetzen);
    }
    // The unit of work spans all years visited and is committed only if each was copied.
    UnitOfWork unit(*GetMandantBase());
    Status copied;
    for (const Ref<TKostWJ>& jahr : Jahre(*this, wj ? wj->GetNummer() - 1 : -1))
        if (copied.Ok())
            copied = TKostKommentare(*this, 0, jahr.Get()).CopySimulation(von, nach, mitPlan, ersetzen);
    return copied.Ok() ? unit.Commit() : copied;
}

Status TKostKreis::DeleteSimulation(std::int32_t id, std::int32_t jahr) {
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return -2;
    Status deleted;
    for (const Ref<TKostWJ>& wj : Jahre(*this, jahr)) {
        if (deleted.Ok()) deleted = wj->GetWerteContent()->DeleteSimulation(id);
        if (deleted.Ok()) deleted = VergissBeitraege(*wj, id);
    }
    if (deleted.Ok()) deleted = DeletePlankommentare(id, jahr);
    if (deleted.Ok()) deleted = GetZeilenVerwaltung()->DeleteSimulation(id);
    if (deleted.Ok() && !AlleWJ().empty())
        deleted = TKostDetailPlanMngr(*AlleWJ().front()).DeleteSimulation(id);
    if (!deleted.Ok())
        GetMessageQueue().Error()
            << "Der Alternativplan konnte nicht vollständig gelöscht werden! "
               "Bitte rufen Sie den Löschvorgang erneut auf, um Inkonsistenzen auszuschließen.";
    return deleted;
}

// The plan comes before the alternatives that depend on it, which go on following it.
Status TKostWJ::ResetPlanwerte(std::int32_t abMonat) {
    // A month below 0 resets the whole year and one beyond the end resets nothing. With 9 the
    // positions 9, 10 and 11 become zero; the carry-forward lies outside this range and stays.
    const std::int32_t ab = std::clamp(abMonat, 0, TKostElementWerte::Monate);
    return GetWerteContent()->Werte().ChangeAll([&](TKostWerteKSt& werte) {
        Status reset;
        const auto leere = [&](auto& reihe) {
            std::fill(reihe.begin() + ab, reihe.begin() + TKostElementWerte::Monate, 0.0);
        };
        // An index other than Ist loses the months of all its lines. Actual values stay, except
        // that a projected quantity is cleared, and then only in the quantity line.
        for (const auto& [zeile, index] : werte.GetEintraege()) {
            if (index != Wertindex::Ist)
                reset |= werte.Aendere(zeile, index, DestBuchung,
                                       [&](auto& neue) { std::ranges::for_each(neue, leere); });
            else if (std::ranges::any_of(werte.GetRecord()->Entries(zeile, istmengen::Art, istmengen::Art),
                                         istmengen::IsHochgerechnet))
                reset |= werte.Aendere(zeile, index, DestProjektion,
                                       [&](auto& neue) { leere(neue[TKostElementWerte::ZeileMenge]); });
        }
        return reset;
    });
}

} // namespace zerna
