/*
 * Collects the single payments of detail plans by kind of line and month, and the remaining debt
 * by month. Lies has to run before the results are asked for: it reads the plans into m_eigene and
 * m_fremde if the Stand differs from the last one, then spreads them over the months of the
 * period. Posten and Restschuld give these monthly results, while Hat looks at the plans
 * themselves. Plans that the user may not see still count with their amounts, but without details.
 */
#include "detailposten.h"

#include "costcentres/kostenstelle.h"
#include "planning/detailplanmngr.h"
#include "planning/finanzplan.h"
#include "planning/projektplan.h"
#include "project/kostwj.h"
#include "project/mandanten.h"

#include <algorithm>

inline namespace zerna {
namespace liquidity {

namespace {

struct Detailzeile {
    Liquiditaetsart art;
    Detailplanart plan;
    std::uint32_t zeile;
};
// Ties each line to the kind of plan that feeds it and to the row inside that plan. Financing and
// loan plans stand here twice, so one such plan fills two lines, the payout and the repayment.
constexpr Detailzeile detailzeilen[] = {
    {Liquiditaetsart::Anzahlungen, Detailplanart::Kundenprojekt, Liquizeile::Anzahlungen},
    {Liquiditaetsart::Investitionen, Detailplanart::Investition, Liquizeile::Investitionen},
    {Liquiditaetsart::Darlehensaufnahme, Detailplanart::Finanzierung, Liquizeile::Darlehensaufnahme},
    {Liquiditaetsart::Tilgung, Detailplanart::Finanzierung, Liquizeile::Tilgung},
    {Liquiditaetsart::GewaehrteDarlehen, Detailplanart::Darlehen, Liquizeile::GewaehrteDarlehen},
    {Liquiditaetsart::ErhalteneTilgung, Detailplanart::Darlehen, Liquizeile::ErhalteneTilgung},
};

// These kinds run on over all fiscal years, so any of them will do. The log names plans that can't be read.
void LiesPlaene(std::vector<Ref<TKostDetailPlan>>& out, TKostKreis& kreis, std::int32_t alternative,
                std::initializer_list<Detailplanart> arten, const Tochter* tochter = nullptr) {
    Ref<TKostWJ> wj;
    // A unit without a fiscal year adds no plans, and that is no error.
    if (!kreis.GetFirstWJ(wj.Out()).Ok()) return;
    std::function<bool(std::uint32_t)> nimm;
    // The filter keeps the cost centres that the subsidiary accepts. Without a subsidiary it stays
    // empty. It holds only the pointer, so the subsidiary must last until GetAlle returns.
    if (tochter) nimm = [tochter](std::uint32_t kst) { return tochter->Nimmt(kst); };
    for (const Detailplanart art : arten) (void)TKostDetailPlanMngr(*wj).GetAlle(out, art, alternative, nimm);
}

// Plans of subsidiaries need the right to their client, too.
bool DarfSehen(const TKostDetailPlan& plan, const TKostKreis& gruppe) {
    TKostKreis& kreis = plan.GetKreis();
    const PtBase& base = *kreis.GetMandantBase();
    Ref<TKostStelle> stelle;
    const bool darfMandant = &base == gruppe.GetMandantBase() || KenntMandant(base.Mandant());
    // The order matters: the cost centre is looked up only if the client may be seen, and it is
    // dereferenced only if the lookup went well.
    return darfMandant && kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(plan.GetOrt().kst)).Ok() &&
           ::DarfSehen(base, *stelle);
}

// What the user may not see is one item, of which only the amounts are known.
void AddVerborgene(std::vector<TKostDetailItemInfo>& out,
                   const std::vector<TKostDetailItemInfo>& verborgene) {
    if (verborgene.empty()) return;
    // Cost centre 0 marks the collective item. Looking for it first lets several hidden plans
    // share one: hidden amounts of 100 and 250 from two plans end up as one item of 350. This
    // relies on a new item starting with kst 0.
    const auto bisher = std::ranges::find(out, 0u, &TKostDetailItemInfo::kst);
    TKostDetailItemInfo& summe = bisher == out.end() ? out.emplace_back() : *bisher;
    for (const TKostDetailItemInfo& posten : verborgene) {
        summe.betrag += posten.betrag;
        summe.vorsteuer += posten.vorsteuer;
        summe.restschuld += posten.restschuld;
        summe.tilgung += posten.tilgung;
    }
}

// These lists stand at namespace scope because copying an initializer_list, as LiesEigene does,
// does not copy its elements; the array behind it has to live on.
constexpr auto vermoegen = {Detailplanart::Investition, Detailplanart::Finanzierung, Detailplanart::Darlehen};
constexpr auto ohneEigeneDarlehen = {Detailplanart::Investition, Detailplanart::Darlehen};
constexpr auto projekte = {Detailplanart::Kundenprojekt};

} // namespace

// Customers may pay for projects of either unit.
void Detailposten::LiesEigene(const Stand& stand) {
    m_eigene.clear();
    const auto arten = stand.mitDarlehen ? vermoegen : ohneEigeneDarlehen;
    LiesPlaene(m_eigene, m_kreis, stand.alternative, arten);
    // A subsidiary kept in the same project is planned in the other of its two units, hence 1 -
    // number: unit 0 looks into 1, unit 1 into 0. Only the cost centres of that subsidiary are
    // taken.
    for (const Tochter& tochter : m_toechter)
        if (tochter.projekt.Get() == m_kreis.GetProject())
            LiesPlaene(m_eigene, *tochter.projekt->GetKostKreis(1 - m_kreis.GetKostKreisNr()),
                       stand.alternative, arten, &tochter);
    for (const std::int32_t nr : {0, 1})
        LiesPlaene(m_eigene, *m_kreis.GetProject()->GetKostKreis(nr), stand.alternative, projekte);
}

void Detailposten::LiesToechter(std::int32_t alternative) {
    m_fremde.clear();
    for (const Tochter& tochter : m_toechter) {
        // Subsidiaries of the same project were read by LiesEigene already and would count twice
        // here.
        if (!tochter.projekt || tochter.projekt.Get() == m_kreis.GetProject()) continue;
        TKostProjectImp& projekt = *tochter.projekt;
        // Assets and loans come from the one unit that the subsidiary's project chooses for its
        // preview, and only from the subsidiary's cost centres. Financing is included here
        // whatever mitDarlehen says, as that concerns the unit's own plans. Customers' projects
        // come from both units, without the filter.
        LiesPlaene(m_fremde, *projekt.GetKostKreis(projekt.IsLiquidVorschauKost2()), alternative, vermoegen,
                   &tochter);
        for (const std::int32_t nr : {0, 1})
            LiesPlaene(m_fremde, *projekt.GetKostKreis(nr), alternative, projekte);
    }
}

Detailposten::Stand Detailposten::Aktueller(std::int32_t alternative) const {
    Stand stand{alternative, !m_kreis.GetProject()->IsTresoVia(),
                m_kreis.GetMandantBase()->Changes<KostDetailplanung>()};
    for (const Tochter& tochter : m_toechter) {
        if (!tochter.projekt) continue;
        const PtBase& base = *tochter.projekt->GetKostKreis(0)->GetMandantBase();
        // One sum stands for the changes at all bases, so a count that goes up in any of them
        // makes the Stand differ and the plans are read again.
        stand.aenderungen += base.Changes<KostDetailplanung>();
    }
    return stand;
}

void Detailposten::Lies(std::int32_t alternative, const Zeitraum& zeitraum) {
    // The counts are taken before reading. A change made meanwhile is then still ahead of the
    // remembered Stand, and the next call reads again.
    const Stand stand = Aktueller(alternative);
    if (m_stand != stand) {
        LiesEigene(stand);
        LiesToechter(alternative);
    }
    m_stand = stand;

    // Items and debt are built anew each time, even from kept plans, because the period is not
    // part of the Stand.
    m_posten.clear();
    m_restschuld = Monatsreihe(zeitraum);
    // The references spare a copy of both lists.
    for (const Plaene& plaene : {std::cref(m_eigene), std::cref(m_fremde)})
        for (const Ref<TKostDetailPlan>& plan : plaene) Addiere(*plan, zeitraum);
}

void Detailposten::Addiere(TKostDetailPlan& plan, const Zeitraum& zeitraum) {
    const bool sichtbar = DarfSehen(plan, m_kreis);
    for (const Detailzeile& zeile : detailzeilen) {
        if (zeile.plan != plan.GetArt()) continue;
        zeitraum.JeMonat([&](TMonatJahr monat) {
            // Visible items go straight into the month's list. Hidden ones go into a list of their
            // own first, of which AddVerborgene passes on nothing but sums.
            std::vector<TKostDetailItemInfo>& posten = m_posten[{zeile.art, monat}];
            std::vector<TKostDetailItemInfo> verborgene;
            (void)plan.GetDetailItems(sichtbar ? posten : verborgene, monat, zeile.zeile);
            AddVerborgene(posten, verborgene);
        });
    }
    // The debt counts whether or not the user may see the plan, since it is only shown as a total.
    // Plans of other classes add nothing to it.
    if (auto* const finanzen = dynamic_cast<TKostDetailFinanzPlng*>(&plan))
        zeitraum.JeMonat([&](TMonatJahr monat) {
            m_restschuld.Addiere(monat, finanzen->GetWert(TKostDetailFinanzPlng::Restschuld, monat));
        });
}

const std::vector<TKostDetailItemInfo>& Detailposten::Posten(Liquiditaetsart art, TMonatJahr monat) const {
    // A lasting empty list, so that the returned reference stays valid where the map has no entry.
    static const std::vector<TKostDetailItemInfo> keine;
    const auto posten = m_posten.find({art, monat});
    return posten == m_posten.end() ? keine : posten->second;
}

bool Detailposten::Hat(Liquiditaetsart art) const {
    const auto* const zeile = std::ranges::find(detailzeilen, art, &Detailzeile::art);
    // A plan without items does not count, nor does a project plan that is kept out of the
    // liquidity. For other kinds of plan projekt is null and that second condition falls away.
    const auto gehoertDazu = [&](const Ref<TKostDetailPlan>& plan) {
        const auto projekt = plan.As<TKostDetailProjektPlng>();
        return plan->GetArt() == zeile->plan && !plan->Items().empty() &&
               (!projekt || projekt->IsInLiquiditaet());
    };
    return std::ranges::any_of(m_eigene, gehoertDazu) || std::ranges::any_of(m_fremde, gehoertDazu);
}

} // namespace liquidity
} // namespace zerna
