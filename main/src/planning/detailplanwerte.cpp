// How a detail plan becomes the plan of its rows, and how it takes back what it has planned.
#include "planning/detailplan.h"

#include "planeingabe.h"
#include "planinfo.h"
#include "planning/detailplanmngr.h"
#include "plansaetze.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"
#include "values/wertekst.h"
#include "values/wertelauf.h"

#include <algorithm>

inline namespace zerna {

using namespace planning;

// What others changed meanwhile is taken over, too.
Status TKostDetailPlan::Uebernimm(Jahre jahre) {
    TKostProjectImp& project = *GetKreis().GetProject();
    if (!project.NimmtPlanwerte(m_ort.alternative)) return Status::Failed;
    // A plan without items ends here with the status of DeInit: there are no values to write into
    // the years.
    const Status saved = DeInit();
    if (!saved.Ok() || m_items.empty()) return saved;
    // Saving and planning share one unit of work, and Commit is reached only if both succeed. Each
    // step runs only while the status is still good, so the first failure is the one returned.
    JointUnitOfWork unit = project.MitModellen(First::Shared);
    Status taken = unit.Begun();
    if (taken.Ok()) taken = Speichere(true, jahre);
    if (taken.Ok()) taken = PlaneJahre({GetPlanwertTypes()});
    if (taken.Ok()) taken = unit.Commit();
    // A failure at any point since Begun, the commit included, leaves the plan marked as open.
    if (!taken.Ok()) m_offen = true;
    return taken;
}

// Plans each year that ends no earlier than that of the plan and that the plan has planned before.
// Only alternative 0 asks which alternatives have detail plans of their own, for PlaneNeben to
// keep their values. If that query fails, no year is touched; if a year fails, the later ones are
// left alone. The loop runs over a copy of the list, so a change to the list while planning can't
// upset it.
Status TKostDetailPlan::PlaneJahre(const Planung& planung) {
    std::vector<std::int32_t> eigenstaendige;
    Status planned = m_ort.alternative == 0 ? GetEigenstaendige(eigenstaendige) : Status();
    for (const Ref<TKostWJ>& wj : std::vector(GetKreis().AlleWJ())) {
        if (wj->GetEnde() >= m_wj.GetEnde() && HatGeplantIn(*wj) && planned.Ok())
            planned = PlaneNeben(eigenstaendige, *wj, planung);
    }
    return planned;
}

// Finds the alternatives that have a head of their own for the same row and cost centre. On
// failure the list may be incomplete, so callers have to look at the status first.
Status TKostDetailPlan::GetEigenstaendige(std::vector<std::int32_t>& alternativen) const {
    PtQuery<KostDetailplanung> saetze = Plansaetze({Topf()}, m_ort.zeile, m_ort.kst);
    PtOnDemandSet<KostDetailplanung> koepfe;
    const Status found = NurKoepfe(saetze).Run(*GetKreis().GetMandantBase(), koepfe);
    // Heads with number 0 are passed over. For the others the integer division drops the remainder
    // and leaves the number of the alternative.
    for (const Ref<KostDetailplanung>& kopf : koepfe)
        if (kopf->m_ulNummer)
            alternativen.push_back(static_cast<std::int32_t>(kopf->m_ulNummer / JeAlternative));
    return found;
}

// Plans a year without letting the change reach alternatives that have their own detail plan.
// Their values are read first, then the plan is written, then the old values are put back. With no
// such alternative it is plain planning.
Status TKostDetailPlan::PlaneNeben(const std::vector<std::int32_t>& eigenstaendige, TKostWJ& wj,
                                   const Planung& planung) {
    if (eigenstaendige.empty()) return Plane(wj, planung);
    struct Bleibende {
        std::uint32_t zeile;
        std::int32_t index;
        TKostWerteKSt::Block werte;
    };
    std::vector<Bleibende> bleibende;
    Ref<TKostWerteKSt> bisher; // null without any values
    (void)wj.GetWerteContent()->GetQZWerteKSt(m_ort.kst, bisher.Out(), true);
    for (const Wertreihe& reihe : planung.reihen)
        for (const std::int32_t alternative : eigenstaendige) {
            const std::int32_t index = Wertindex::OfAlternative(alternative);
            // An alternative without values is remembered as an empty block rather than skipped,
            // so that anything planning puts there is overwritten as well.
            const auto werte = bisher ? bisher->GetWerte(reihe.zeile, index) : std::nullopt;
            bleibende.push_back({reihe.zeile, index, werte.value_or(TKostWerteKSt::Block{})});
        }
    Status planned = Plane(wj, planung);
    // This run starts after Plane has committed its own, so it works on the planned values. The
    // two commits are separate.
    Wertelauf lauf(wj);
    TKostWerteKSt* const werte = planned.Ok() ? lauf.Werte(m_ort.kst) : nullptr;
    if (!werte) return planned.Ok() ? Status(Status::Locked) : planned;
    // A failed write doesn't stop the loop, but its status is kept and then prevents the commit.
    for (const Bleibende& eine : bleibende)
        planned |= werte->SetWerte(eine.zeile, eine.index, DestProjektion, eine.werte);
    return planned.Ok() ? lauf.Commit() : planned;
}

// Plans all rows of the plan from the given month on. The year is noted as planned only once its
// values are written.
Status TKostDetailPlan::Plane(TKostWJ& wj, std::int32_t abMonat) {
    const Status planned = Plane(wj, {.reihen = GetPlanwertTypes(), .abMonat = abMonat});
    return planned.Ok() ? MerkeGeplantes(wj) : planned;
}

// Writes or takes back the given rows in one year. All rows go through one Wertelauf, and an early
// return skips its Commit.
Status TKostDetailPlan::Plane(TKostWJ& wj, const Planung& planung) {
    Ref<TKostStelle> stelle;
    // Without the cost centre there is nothing to take back, which counts as success, but planning
    // has nowhere to write.
    if (!GetKreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(m_ort.kst)).Ok())
        return planung.zurueck ? Status() : Status(OhneStelle);
    Wertelauf lauf(wj);
    for (const Wertreihe& reihe : planung.reihen) {
        const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), reihe.zeile);
        if (planung.zurueck && (!zeile || zeile->IsProzPlanung())) continue; // nothing of it is there
        if (!zeile || !zeile->NimmtDetailplan().Ok()) return OhneZeile;
        // When taking back, the amounts stay zero. InPlanwaehrung asks for no rate for a zero, so
        // a plan can be taken back even where its rate is missing.
        Monatswerte betraege{};
        if (!planung.zurueck) betraege = GetWerte(reihe.art, wj);
        if (!InPlanwaehrung(betraege, *zeile, wj)) return OhneZeile;
        TKostWerteKSt* const werte = lauf.Werte(m_ort.kst);
        if (!werte) return Status::Locked;
        const Status written = Schreibe(*werte, *zeile, betraege, planung, wj);
        if (!written.Ok()) return written;
    }
    return lauf.Commit();
}

// As the row stores them, in whole cents: rounded apart, their fixed and variable parts may miss them.
bool TKostDetailPlan::InPlanwaehrung(Monatswerte& betraege, const TKostArt& zeile, const TKostWJ& wj) const {
    // The amounts are taken as consecutive months from the beginning of the year. On failure the
    // earlier ones are already converted, so callers must drop the whole array.
    TMonatJahr monat(wj.GetBeginn());
    for (double& betrag : betraege) {
        double kurs = 1;
        if (!IsNull(betrag) && zeile.GetPlaneingabeWaehrung() &&
            !Plankurs(kurs, GetKreis(), zeile, m_ort.alternative, monat).Ok()) {
            GetMessageQueue().Error() << "Für die Währung " << zeile.GetWaehrungISO() << " der Zeile "
                                      << zeile.GetNummer() << " fehlt ein Plankurs.";
            return false;
        }
        // Sign, rate and rounding come in one step: 100 at a rate of 1.085 becomes 108.50, or
        // -108.50 in a row with reversed sign. The size is checked afterwards, on the amount that
        // would be stored.
        betrag = ErgebnisGerundetAuf((zeile.GetVorzUmkehr() ? -kurs : kurs) * betrag, 2);
        if (IsZuGross(betrag)) {
            GetMessageQueue().Error() << "Der Wert ist zu groß.";
            return false;
        }
        monat += 1;
    }
    return true;
}

// Gives the beginning of the first existing year that the head's data name as planned. The date is
// 0 without a head or data, for kinds planned by year, and when none of the years is left.
PtDate TKostDetailPlan::GetGeplantAb() const {
    if (!m_kopf || m_kopf->daten.empty() || MerkmaleOf(m_art).jeJahr) return PtDate(0);
    const std::vector<KostDetailwert> bekannte = OhneMarken(m_kopf->daten);
    for (const Ref<TKostWJ>& wj : GetKreis().AlleWJ()) // the first of them may be gone
        if (planning::HatGeplantIn(*wj, bekannte)) return wj->GetBeginn().Monat();
    return PtDate(0);
}

// Plans of older programs don't say which years they have planned, but these have their values. Who changes
// the plan stores them. Runs do without: for them it has planned all years.
void TKostDetailPlan::ErkenneJahre() {
    if (m_leser == Leser::Lauf || !m_kopf || !m_kopf->daten.empty() || !HatGeplant(m_kopf->flags) ||
        MerkmaleOf(m_art).jeJahr)
        return;
    const std::vector<Ref<TKostWJ>> jahre = GetKreis().AlleWJ();
    // From the first year that matches, all later ones count as planned without being compared.
    // With years 2019 to 2022 and a first match in 2020, entries for 2020, 2021 and 2022 are
    // added; without a match, none.
    const auto erstes = std::ranges::find_if(jahre, [&](const Ref<TKostWJ>& wj) { return HatWerteIn(*wj); });
    std::transform(erstes, jahre.end(), std::back_inserter(m_kopf->daten),
                   [](const Ref<TKostWJ>& wj) { return AlsGeplant(*wj); });
}

// A month of a row has what the plan comes to there, or there is nothing on either side: it may begin later.
bool TKostDetailPlan::HatWerteIn(TKostWJ& wj) {
    Ref<TKostWerteKSt> werte; // null without any values
    (void)wj.GetWerteContent()->GetQZWerteKSt(m_ort.kst, werte.Out(), false);
    bool sindLeer = true;
    for (const Wertreihe& reihe : GetPlanwertTypes()) {
        const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), reihe.zeile);
        const auto bisherige =
            werte ? werte->GetWerte(reihe.zeile, Wertindex::OfAlternative(m_ort.alternative)) : std::nullopt;
        Monatswerte heutige = GetWerte(reihe.art, wj);
        // A row that is gone or can't be converted says nothing for or against the year.
        if (!zeile || !InPlanwaehrung(heutige, *zeile, wj)) continue;
        for (std::size_t monat = 0; monat < heutige.size(); ++monat) {
            const double bisher = bisherige ? Monatsbetrag(*bisherige, monat) : 0;
            // One equal month other than zero is enough. If the plan has 0 and 100 and the row 0
            // and 100, the second month decides. With 100 against 90 nothing matches and the year
            // isn't empty either, so the answer is no.
            if (!IsNull(heutige[monat]) && IsGleich(bisher, heutige[monat])) return true;
            sindLeer &= IsNull(heutige[monat]) && IsNull(bisher);
        }
    }
    return sindLeer;
}

// Looks through the planned years for a row whose stored amounts no longer fit today's rates, and
// stops at the first one.
bool TKostDetailPlan::HatAltenKurs() {
    for (const Ref<TKostWJ>& wj : std::vector(GetKreis().AlleWJ())) {
        if (!HatGeplantIn(*wj)) continue;
        Ref<TKostWerteKSt> werte; // null without any values
        (void)wj->GetWerteContent()->GetQZWerteKSt(m_ort.kst, werte.Out(), false);
        for (const Wertreihe& reihe : GetPlanwertTypes())
            if (werte && HatAltenKurs(*werte, reihe, *wj)) return true;
    }
    return false;
}

// Where others' values took the place of the plan, rates say nothing about it. Closed months stay anyway.
bool TKostDetailPlan::HatAltenKurs(const TKostWerteKSt& werte, const Wertreihe& reihe, const TKostWJ& wj) {
    const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), reihe.zeile);
    const std::int32_t index = Wertindex::OfAlternative(m_ort.alternative);
    const auto geplante =
        werte.GetRecord()->Entries(reihe.zeile, Wertindex::Art(index, TKostElementWerte::ZeileFix),
                                   Wertindex::Art(index, TKostElementWerte::ZeileVariabel));
    // One entry written as DestProjektion, in the fixed or the variable part, is enough for the
    // row to count as planned by a detail plan.
    const bool isDetailplan = std::ranges::any_of(
        geplante, [](const auto& wert) { return wert.m_sAenderungsart == DestProjektion; });
    if (!zeile || !zeile->GetPlaneingabeWaehrung() || !isDetailplan) return false;
    const TKostWerteKSt::Block bisherige =
        werte.GetWerte(reihe.zeile, index).value_or(TKostWerteKSt::Block{});
    Monatswerte heutige = GetWerte(reihe.art, wj);
    if (!InPlanwaehrung(heutige, *zeile, wj)) return false;
    // Only open months in which both sides have an amount are compared. If 100 was stored as
    // 110.00 at 1.10 and the rate is now 1.20, today's 120.00 differs and the rate is old.
    for (std::int32_t monat = wj.GeschlosseneMonate(); monat < wj.GetAnzahlPerioden(); ++monat) {
        const auto each = static_cast<std::size_t>(monat);
        const double bisher = Monatsbetrag(bisherige, each);
        if (!IsNull(bisher) && !IsNull(heutige[each]) && !IsGleich(bisher, heutige[each])) return true;
    }
    return false;
}

// An alternative whose own plan is taken back follows the plan again.
Status TKostDetailPlan::Schreibe(TKostWerteKSt& werte, const TKostArt& zeile, const Monatswerte& betraege,
                                 const Planung& planung, const TKostWJ& wj) const {
    const bool wiePlan = planung.zurueck && m_ort.alternative != 0;
    // The plan's values are copied before Aendere changes the block of the alternative.
    const TKostWerteKSt::Block plan =
        werte.GetWerte(zeile.GetNummer(), Wertindex::Plan).value_or(TKostWerteKSt::Block{});
    const Fixanteil fixanteil = Fixanteil::Of(zeile);
    const std::int32_t index = Wertindex::OfAlternative(m_ort.alternative);
    return werte.Aendere(zeile.GetNummer(), index, DestProjektion, [&](TKostWerteKSt::Block& neue) {
        // Months before the start keep their values. With abMonat 3 and five closed months,
        // writing begins at index 5, the sixth month.
        std::int32_t monat = std::max(planung.abMonat, wj.GeschlosseneMonate());
        for (; monat < wj.GetAnzahlPerioden(); ++monat) {
            const auto each = static_cast<std::size_t>(monat);
            // Teile splits the amount into its fixed and variable parts. For an alternative taken
            // back these are then replaced by both parts of the plan.
            fixanteil.Teile(betraege[each], neue, each);
            for (const std::size_t teil : {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel})
                if (wiePlan) neue[teil][each] = plan[teil][each];
        }
    });
}

// --- a row that follows that of the plan

// All plans of the row have the same one. What they have planned goes with it, and they plan the new one,
// save for those that wait to be taken over.
Status TKostDetailPlan::WechsleFolgezeile(std::uint32_t bisherige, const std::function<Status()>& wechsle) {
    // The order matters: collect the plans, take back their values in the old row, let wechsle
    // change the row, then plan again. Taking back needs the old number, and the new rows are
    // known only after the change.
    const TKostDetailPlanMngr manager(m_wj);
    std::vector<Ref<TKostDetailPlan>> plaene;
    Status changed;
    for (const KostDPlanInfo& info : manager.GetPlaene({.art = m_art, .mitVertraegen = true}))
        for (const std::int32_t alternative : GetKreis().GetProject()->GetPlanAlternativen()) {
            if (info.zeile != m_ort.zeile || !info.Hat(alternative)) continue;
            Ref<TKostDetailPlan> plan;
            const Status found =
                manager.GetDetailPlanFromInfo(plan.Out(), info, alternative, true, Leser::Lauf);
            if (plan && plan->m_kopf && HatGeplant(plan->m_kopf->flags)) plaene.push_back(plan);
            // A plan whose cost centre is gone doesn't stop the change for the others.
            if (found != OhneStelle) changed |= found;
        }
    // Kind 0 is never evaluated, as taking back doesn't call GetWerte. If bisherige is 0 there was
    // no such row and nothing is taken back.
    for (const Ref<TKostDetailPlan>& plan : plaene)
        if (bisherige && changed.Ok()) changed = plan->PlaneJahre({{{0, bisherige}}, true});
    if (changed.Ok()) changed = wechsle();
    for (const Ref<TKostDetailPlan>& plan : plaene) {
        std::vector<Wertreihe> reihen = plan->GetPlanwertTypes();
        // The row of the plan itself hasn't changed, so only the rows that follow it are planned
        // again.
        std::erase_if(reihen, [&](const Wertreihe& reihe) { return reihe.zeile == m_ort.zeile; });
        // Place and Topf together tell whether an entry stands for this very plan. Its old values
        // were taken back above like the others', but it isn't planned again here.
        const bool isDieser = plan->m_ort == m_ort && plan->Topf() == Topf();
        if (changed.Ok() && !plan->IsOffen() && !isDieser) changed = plan->PlaneJahre({reihen});
    }
    return changed;
}

} // namespace zerna
