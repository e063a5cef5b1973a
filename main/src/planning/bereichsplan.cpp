// The plan of an area: entered in memory like that of a cost centre, then handed down to those in it.
#include "planning/infoplan.h"

#include "planeingabe.h"
#include "planfigur.h"
#include "planning/planschluessel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <algorithm>
#include <numeric>
#include <set>

inline namespace zerna {

using namespace planning;

namespace {

// The period is no part of the key: one draft holds all months of an area, a row, a year and an
// alternative.
TKostInfoPlan::Plan PlanOf(const Planzelle& zelle) {
    return {zelle.zeile, zelle.kst, static_cast<std::uint32_t>(zelle.jahr),
            static_cast<std::uint32_t>(zelle.alternative)};
}

// An area may have had others in another month. That of a year is its last.
std::vector<Ref<TKostStelle>> Mitglieder(const TKostStelle& bereich, TKostKreis& kreis, const TKostWJ& wj,
                                         std::int32_t periode) {
    const PtDate monat = Zeitpunkt::Of(wj, periode).bis;
    return bereich.GetUnterKSt(kreis, monat, monat);
}

// Who is left out ends up with no plan, so that the area has what was entered for it.
TKostInfoPlan::Stellenliste MitAllen(TKostInfoPlan::Stellenliste stellen, TKostKreis& kreis,
                                     const TKostWJ& wj, const Planzelle& bereich) {
    std::set<std::uint32_t> genannte;
    for (const TKostStellenItemExt& stelle : stellen) genannte.insert(stelle.m_ulNummer);
    Ref<TKostStelle> alle;
    (void)kreis.GetStelle(alle.Out(), static_cast<std::int32_t>(bereich.kst));
    // They are added without an amount, so Gewichte gives them 0 and SaveCurrentPlan writes zeros
    // over what they had.
    for (const Ref<TKostStelle>& mitglied : Mitglieder(*alle, kreis, wj, bereich.periode))
        if (!genannte.contains(mitglied->GetNummer())) stellen.emplace_back(*mitglied);
    return stellen;
}

// The first month that an entry may reach, 0 the first of the year.
std::int32_t ErsterMonat(const TKostWJ& wj, const Planzelle& bereich) {
    // For the year this is the first month that isn't closed: with 3 closed months it is 3. If all
    // 12 are closed, the limit keeps the index on the last month, 11, instead of one past it.
    return bereich.IsMonat() ? bereich.periode
                             : std::min(wj.GeschlosseneMonate(), wj.GetAnzahlPerioden() - 1);
}

// How many months of the year a cost centre takes postings in. From its settlement on it takes none.
std::size_t Buchungsmonate(TKostKreis& kreis, const TKostWJ& wj, std::uint32_t kst) {
    Ref<TKostStelle> stelle;
    std::int32_t monate = wj.GetAnzahlPerioden();
    // Counts back from the end of the year, so a cost centre settled from month 8 on has the 8
    // months 0 to 7. One that can't be read counts with the whole year.
    if (kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok())
        while (monate > 0 && stelle->IsAbgerechnetPer(Zeitpunkt::Of(wj, monate - 1).bis)) --monate;
    return static_cast<std::size_t>(monate);
}

// Only those that go the way of the sum count.
std::vector<double> Gewichte(const TKostInfoPlan::Stellenliste& stellen) {
    double summe = 0;
    for (const TKostStellenItemExt& stelle : stellen) summe += stelle.m_dBetrag;
    std::vector<double> gewichte;
    for (const TKostStellenItemExt& stelle : stellen) {
        // Amounts of -100, 300 and 200 sum up to 400, so the weights are 0, 300 and 200. Settled
        // cost centres stay in the list with 0, because weights and cost centres are matched by
        // position later.
        const bool zaehlt = !stelle.m_bAbgerechnet && (stelle.m_dBetrag < 0) == (summe < 0);
        gewichte.push_back(zaehlt ? std::abs(stelle.m_dBetrag) : 0);
    }
    return gewichte;
}

// All who have a part in the year may be settled by then.
Status PruefeMonat(const TKostWJ& wj, std::size_t monat, const TKostElementWerte::Block& plan,
                   const std::vector<std::vector<double>>& teile) {
    const auto istLeer = [&](const std::vector<double>& teil) { return IsNull(teil[monat]); };
    // An amount that nobody takes would vanish from the area. One that rounds to 0 needs no taker,
    // and Verteile rounds the months in the same way.
    if (Gerundet(Monatsbetrag(plan, monat)) == 0 || !std::ranges::all_of(teile, istLeer)) return Status::Done;
    GetMessageQueue().Error() << "Im "
                              << StrmFmt(Zeitpunkt::Of(wj, static_cast<std::int32_t>(monat)).bis, 5).Text()
                              << " kann keine Kostenstelle, die sich den Plan teilt, noch bebucht werden.";
    return Status::Failed;
}

} // namespace

bool TKostInfoPlan::IsBereich(std::uint32_t kst) const {
    Ref<TKostStelle> stelle;
    return kst && m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() && stelle->IsBereich();
}

// --- entering

Status TKostInfoPlan::SetCacheOnly(bool an) {
    // Switching it off throws away whatever was entered and not saved; switching it on again keeps
    // the drafts that exist.
    if (!an)
        m_entwuerfe.reset();
    else if (!m_entwuerfe)
        m_entwuerfe.emplace();
    return Status::Done;
}

// Over what the cost centres have now. Percentages of another row and foreign currencies are planned for
// single ones.
std::optional<TKostInfoPlan::Block> TKostInfoPlan::GetEntwurf(const Planzelle& zelle) const {
    if (!m_entwuerfe || !IsBereich(zelle.kst)) return {};
    const Planreihe reihe(m_kreis, zelle);
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr);
    if (!wj || !reihe.kostenart || reihe.prozentual || reihe.inWaehrung) return {};
    Wertfrage frage;
    frage.wertart = Wertart::Plan;
    frage.alternative = zelle.alternative;
    frage.von = frage.bis = Zeitpunkt::Of(*wj, zelle.periode).bis;
    Ref<TKostErgebnis> werte;
    if (wj->GetWerteContent()->GetErgebnisWerte(werte.Out(), zelle.zeile, zelle.kst, frage) < 0) return {};
    // Cost centres without values give an empty block, so that a first plan can be entered over
    // it.
    Block plan = werte && werte->HasWerte() ? *werte->Werte() : Block{};
    const auto eingegeben = m_entwuerfe->find(PlanOf(zelle));
    if (eingegeben == m_entwuerfe->end()) return plan;
    // Only the months that were entered are replaced; the others go on following the plans of the
    // cost centres.
    for (const auto& [monat, betrag] : eingegeben->second) Fixanteil().Teile(betrag, plan, monat);
    return plan;
}

Status TKostInfoPlan::Entwerfe(const Planeingabe& eingabe, const Planzelle& zelle) {
    // Only amounts can be drafted. GetEntwurf also gives nothing unless drafts are switched on, so
    // with a plan in hand m_entwuerfe exists.
    std::optional<Block> plan = eingabe.art == Planwert::Betrag ? GetEntwurf(zelle) : std::nullopt;
    const Status entered = plan ? eingabe.Setze(*plan, zelle.periode) : Status(Status::Failed);
    if (!entered.Ok()) return entered;
    const std::size_t von = zelle.IsMonat() ? static_cast<std::size_t>(zelle.periode) : eingabe.von,
                      bis = zelle.IsMonat() ? von + 1 : eingabe.bis;
    Entwurf& entwurf = (*m_entwuerfe)[PlanOf(zelle)];
    // Kept are the totals of the months this entry reached, not the whole block. Otherwise later
    // changes in the cost centres would no longer show in the other months.
    for (std::size_t monat = von; monat < bis; ++monat) entwurf[monat] = Monatsbetrag(*plan, monat);
    return entered;
}

void TKostInfoPlan::RefreshCurrentPlan(const Planzelle& bereich) {
    if (m_entwuerfe) m_entwuerfe->erase(PlanOf(bereich));
}

// --- what it is shared by

TKostInfoPlan::Summen TKostInfoPlan::GetBerSumPosNegAndFillKStVal(Stellenliste& out, const Planzelle& bereich,
                                                                  Planbezug bezug,
                                                                  std::uint32_t bezugszeile) {
    out.clear();
    Summen summen;
    Ref<TKostStelle> stelle;
    const Ref<TKostWJ> wj = FindWJ(bereich.jahr);
    if (!wj || !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(bereich.kst)).Ok()) return summen;
    const PtDate monat = Zeitpunkt::Of(*wj, ErsterMonat(*wj, bereich)).bis;
    // Cost centres that may not be seen are missing from this list. MitAllen brings them back when
    // saving, where PruefeStelle decides about them.
    for (const Ref<TKostStelle>& mitglied : Mitglieder(*stelle, m_kreis, *wj, bereich.periode))
        if (DarfSehen(*m_kreis.GetMandantBase(), *mitglied))
            out.emplace_back(*mitglied).m_bAbgerechnet = mitglied->IsAbgerechnetPer(monat);
    std::ranges::sort(out, {}, &TKostStellenItemExt::m_ulNummer);
    // Settled ones get no share: with 4 open of 5, an equal split gives each of the 4 a 25. The
    // division is reached only for an open one, so the count is at least 1 there.
    const auto offene = std::ranges::count(out, false, &TKostStellenItemExt::m_bAbgerechnet);

    Planzelle quelle = bereich;
    // The reference row has to be in place before Planreihe is built, since that row decides
    // whether quantities are read instead of amounts.
    if (bezugszeile) quelle.zeile = bezugszeile;
    const Planreihe reihe(m_kreis, quelle);
    Figur figur;
    if (bezug == Planbezug::Ist || bezug == Planbezug::IstVorjahr) figur.wertart = Wertart::Ist;
    if (reihe.zeile && reihe.zeile->IsStatistik()) figur.betrag = BetragMenge;
    figur.vorjahr = bezug == Planbezug::IstVorjahr || bezug == Planbezug::PlanVorjahr;
    for (TKostStellenItemExt& eine : out) {
        if (eine.m_bAbgerechnet) continue;
        // Measured over the whole year, even if a single month is planned.
        quelle.kst = eine.m_ulNummer;
        if (bezug == Planbezug::Gleich)
            eine.m_dBetrag = 100.0 / static_cast<double>(offene);
        else
            (void)Figurwert(eine.m_dBetrag, m_kreis, *wj, figur, quelle, Zeitpunkt::Of(*wj, Planzelle::Jahr));
        summen.Add(eine.m_dBetrag);
    }
    return summen;
}

TKostInfoPlan::Summen TKostInfoPlan::GetBerIntVal(const Planzelle& bereich, Planbezug bezug, std::int32_t von,
                                                  std::int32_t bis, std::uint32_t bezugszeile) {
    Stellenliste alle;
    (void)GetBerSumPosNegAndFillKStVal(alle, bereich, bezug, bezugszeile);
    Summen summen;
    // A negative upper bound leaves the interval open. The numbers are unsigned and the bounds
    // signed, so a plain comparison would turn a lower bound of -1 into a huge number and drop
    // everyone.
    for (const TKostStellenItemExt& stelle : alle)
        if (std::cmp_greater_equal(stelle.m_ulNummer, von) &&
            (bis < 0 || std::cmp_less_equal(stelle.m_ulNummer, bis)))
            summen.Add(stelle.m_dBetrag);
    return summen;
}

Status TKostInfoPlan::SetMonthlyAllocationKeys(std::vector<double>& anteile, const Planzelle& stelle,
                                               TKostWJ& wj, Monatsanteil monate) {
    anteile.assign(static_cast<std::size_t>(wj.GetAnzahlPerioden()), 0);
    const auto offene = anteile.begin() + wj.GeschlosseneMonate();
    // The end of the months that can take a share, but not before the first open one, so that the
    // ranges stay valid. With 3 closed months and a settlement from month 8 on, months 3 to 7
    // remain.
    const auto letzte = std::max(
        offene, anteile.begin() + static_cast<std::ptrdiff_t>(Buchungsmonate(m_kreis, wj, stelle.kst)));
    if (monate == Monatsanteil::Gleich) {
        std::fill(offene, letzte, 1);
        return Status::Done;
    }
    if (monate == Monatsanteil::Planschluessel) {
        // Shares that are stored with the year count in a unit that plans by them.
        const Planreihe reihe(m_kreis, stelle);
        const bool gilt = m_kreis.IsPlanVertSchluessel() ||
                          m_kreis.GetPlanschluessel(reihe.zeile.Get())->IsVerteilSchlZeile();
        // Without a key that applies, the shares stay 0 and the sum below leads to Failed.
        const auto schluessel = gilt ? AnteileNachSchluessel(wj, *reihe.zeile, stelle) : std::nullopt;
        if (schluessel) std::copy_n(schluessel->begin(), anteile.size(), anteile.begin());
    } else {
        Figur figur;
        if (monate == Monatsanteil::Ist || monate == Monatsanteil::IstVorjahr) figur.wertart = Wertart::Ist;
        figur.vorjahr = monate == Monatsanteil::IstVorjahr || monate == Monatsanteil::PlanVorjahr;
        for (std::size_t monat = 0; monat < anteile.size(); ++monat)
            (void)Figurwert(anteile[monat], m_kreis, wj, figur, stelle,
                            Zeitpunkt::Of(wj, static_cast<std::int32_t>(monat)));
    }
    // Zeroed before the sum is taken, so that months which can't be planned neither get a share
    // nor decide its sign.
    std::fill(anteile.begin(), offene, 0);
    std::fill(letzte, anteile.end(), 0);
    // A month that goes against its year has no part in it.
    const double summe = std::accumulate(anteile.begin(), anteile.end(), 0.0);
    // Shares of 300, 100 and -50 sum up to 350 and become 300, 100 and 0; with all signs turned
    // round the result is the same. A sum of 0 leaves no shares, and the caller has to choose
    // another way.
    for (double& anteil : anteile) anteil = anteil * summe > 0 ? std::abs(anteil) : 0;
    return IsNull(summe) ? Status::Failed : Status::Done;
}

// --- handing it down

Status TKostInfoPlan::SaveCurrentPlan(const Planzelle& bereich, const Stellenliste& genannte,
                                      Monatsanteil monate, std::int32_t rundung, bool& ersatzweise) {
    ersatzweise = false;
    const Ref<TKostWJ> wj = FindWJ(bereich.jahr);
    const std::optional<Block> entwurf = wj ? GetEntwurf(bereich) : std::nullopt;
    if (!entwurf) return Status::Failed;
    const Stellenliste stellen = MitAllen(genannte, m_kreis, *wj, bereich);
    const std::vector<double> gewichte = Gewichte(stellen);
    if (std::ranges::all_of(gewichte, IsNull)) return Status::Failed;
    if (const Status erlaubt = PruefeAlternative(bereich, {.auchAbgelaufen = true}, *wj); !erlaubt.Ok())
        return erlaubt;

    const std::int32_t perioden = wj->GetAnzahlPerioden();
    // A short year may lack the month, which serves as an index further on.
    if ((bereich.IsMonat() && bereich.periode >= perioden) || !IsOffen(*wj, bereich.periode))
        return Status::Failed;
    const auto von = static_cast<std::size_t>(bereich.IsMonat() ? bereich.periode : wj->GeschlosseneMonate()),
               bis = bereich.IsMonat() ? von + 1 : static_cast<std::size_t>(perioden);
    // A single month has nothing to spread over the year, so it is shared directly.
    if (bereich.IsMonat()) monate = Monatsanteil::WieBereich;
    const std::vector<std::vector<double>> teile =
        Verteile(*entwurf, bereich, stellen, gewichte, monate, Rundungseinheit(rundung), ersatzweise);
    // Checked for all months before the first cost centre is changed. The other ways share the sum
    // of the year and don't keep the months of the area.
    for (std::size_t monat = von; monate == Monatsanteil::WieBereich && monat < bis; ++monat)
        if (const Status verteilt = PruefeMonat(*wj, monat, *entwurf, teile); !verteilt.Ok()) return verteilt;
    const Planreihe reihe(m_kreis, bereich);
    // A fixed amount is that of a single cost centre.
    const Fixanteil fixanteil = reihe.kostenart->IsFixPercent() ? Fixanteil::Of(*reihe.zeile) : Fixanteil();
    const std::int32_t index = Wertindex::OfAlternative(bereich.alternative);
    // Commit comes only after all cost centres have been changed; each return within the loop
    // leaves before it.
    Wertelauf lauf(*wj);
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        if (const Status sichtbar = PruefeStelle(stellen[i].m_ulNummer); !sichtbar.Ok()) return sichtbar;
        TKostWerteKSt* const werte = lauf.Werte(stellen[i].m_ulNummer);
        if (!werte) return Gesperrt;
        const Status written = werte->Aendere(bereich.zeile, index, DestVerteilung, [&](Block& neue) {
            // Months outside the range, closed ones among them, are not touched.
            for (std::size_t monat = von; monat < bis; ++monat) fixanteil.Teile(teile[i][monat], neue, monat);
        });
        if (!written.Ok()) return written;
    }
    const Status saved = lauf.Commit();
    if (!saved.Ok()) return saved;
    // The draft goes only once the cost centres have the amounts; after a failure it is still
    // there. A single month leaves the other drafted months alone.
    if (bereich.IsMonat())
        (*m_entwuerfe)[PlanOf(bereich)].erase(von);
    else
        RefreshCurrentPlan(bereich);
    return saved;
}

// By cost centre and month. As the area has its months, each of them is shared by itself.
std::vector<std::vector<double>> TKostInfoPlan::Verteile(const Block& plan, const Planzelle& bereich,
                                                         const Stellenliste& stellen,
                                                         const std::vector<double>& gewichte,
                                                         Monatsanteil monate, double einheit,
                                                         bool& ersatzweise) {
    const Ref<TKostWJ> wj = FindWJ(bereich.jahr);
    const auto anzahl = static_cast<std::size_t>(wj->GetAnzahlPerioden());
    std::vector<double> gesamt(anzahl);
    for (std::size_t monat = 0; monat < anzahl; ++monat) gesamt[monat] = Gerundet(Monatsbetrag(plan, monat));

    std::vector teile(stellen.size(), std::vector<double>(anzahl));
    if (monate == Monatsanteil::WieBereich) {
        std::vector<std::size_t> buchungsmonate;
        for (const TKostStellenItemExt& stelle : stellen)
            buchungsmonate.push_back(Buchungsmonate(m_kreis, *wj, stelle.m_ulNummer));
        // A copy, as those who are settled drop out month by month. Months only go forward, so a
        // weight set to 0 never has to come back. Of 400 with weights 300 and 100 the first gets
        // 300, and all 400 once the second is settled.
        std::vector<double> offene = gewichte;
        for (std::size_t monat = 0; monat < anzahl; ++monat) {
            for (std::size_t i = 0; i < offene.size(); ++i)
                if (monat >= buchungsmonate[i]) offene[i] = 0;
            const std::vector<double> einer = Verteilt(gesamt[monat], offene, einheit);
            for (std::size_t i = 0; i < teile.size(); ++i) teile[i][monat] = einer[i];
        }
        return teile;
    }
    // Closed months are left out, since SaveCurrentPlan doesn't write them. Each cost centre first
    // gets its part of the year and then spreads it over its own months, so the area keeps its
    // year but not its months.
    const double summe =
        Gerundet(std::accumulate(gesamt.begin() + wj->GeschlosseneMonate(), gesamt.end(), 0.0));
    const std::vector<double> jahre = Verteilt(summe, gewichte, einheit);
    Planzelle stelle = bereich;
    for (std::size_t i = 0; i < teile.size(); ++i) {
        // Its row stays 0 in all months, and no keys are looked up that could set ersatzweise for
        // nothing.
        if (IsNull(jahre[i])) continue;
        stelle.kst = stellen[i].m_ulNummer;
        std::vector<double> anteile;
        if (!SetMonthlyAllocationKeys(anteile, stelle, *wj, monate).Ok()) {
            (void)SetMonthlyAllocationKeys(anteile, stelle, *wj, Monatsanteil::Gleich);
            // Tells the caller that at least one cost centre was spread evenly because its own
            // keys gave nothing.
            ersatzweise = true;
        }
        teile[i] = Verteilt(jahre[i], anteile, einheit);
    }
    return teile;
}

} // namespace zerna
