/*
 * Adds up what the members show, in m_summen by cost centre, row and index of values, and then
 * writes it to the group's year or compares it with what is there. Sammle has to run for each
 * participant before Schreibe or Pruefe: both begin with FindeFruehere, which takes whoever isn't
 * in m_teilnehmer for a former member and adds empty sums for cells that nobody fills any more.
 * IsErsetzt says which periods a run is responsible for, IsGeschlossen which of them must stay.
 * Merke notes the periods each member filled, and MerkeAlle stores them with the year, where the
 * next run looks them up.
 */
#include "planuebernahme.h"

#include "fwcore/monatjahr.h"
#include "objectdb/ptallset.h"
#include "rows/kostzeile.h"
#include "rows/wertart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

using namespace consolidation;

namespace {

constexpr std::size_t Vortrag = TKostElementWerte::Vortrag;

bool HasWerte(const TKostElementWerte::Block& werte) {
    return !std::ranges::all_of(werte, [](const auto& reihe) { return std::ranges::all_of(reihe, IsNull); });
}

bool IsStatistik(const TKostWJ& wj, std::uint32_t nummer) {
    Ref<TKostZeile> zeile;
    (void)wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    // A row that isn't found counts as no statistics, so IsErsetzt leaves its actual months alone.
    return zeile && zeile->IsStatistik();
}

double Gesamtbetrag(const TKostElementWerte::Block& werte, std::size_t periode) {
    return werte[TKostElementWerte::ZeileFix][periode] + werte[TKostElementWerte::ZeileVariabel][periode];
}

// The whole amount and the quantity.
bool HasGleiche(const TKostElementWerte::Block& a, const TKostElementWerte::Block& b, std::size_t periode) {
    constexpr std::size_t menge = TKostElementWerte::ZeileMenge;
    // Fixed and variable amounts count as one total: 30 and 70 equal 60 and 40. Another split
    // alone is therefore no difference.
    return IsGleich(Gesamtbetrag(a, periode), Gesamtbetrag(b, periode)) &&
           IsGleich(a[menge][periode], b[menge][periode]);
}

} // namespace

Planuebernahme::Planuebernahme(TKostWJ& wj, const Konsolidierungsauftrag& auftrag)
    : m_wj(wj)
    , m_auftrag(auftrag)
    , m_monate(auftrag, wj) {
    // Without a plan the set stays empty, and that keeps plans out everywhere: IsGefragt matches
    // no plan index and Sammle skips SammlePlan. With one, an alternative needs both to be asked
    // for and to exist in the group.
    if (!auftrag.plan) return;
    for (const std::int32_t alternative : wj.GetKreis()->GetProject()->GetPlanAlternativen())
        if (std::ranges::count(auftrag.alternativen, alternative)) m_alternativen.insert(alternative);
}

// --- what a run replaces

bool Planuebernahme::IsGefragt(std::int32_t index) const {
    // The distance from Wertindex::Plan is the number of the alternative; the plan itself is 0.
    return index == Wertindex::Ist ? m_auftrag.ist : m_alternativen.contains(index - Wertindex::Plan);
}

bool Planuebernahme::IsAbhaengig(std::int32_t index) const {
    PtDate von{0}, bis{0};
    return index > Wertindex::Plan &&
           !m_wj.GetKreis()->IsSimulationAutonom(index - Wertindex::Plan, von, bis);
}

bool Planuebernahme::IsErsetzt(std::int32_t index, bool statistik, std::size_t periode) const {
    if (periode == Vortrag) return m_wj.GetNummer() == 1; // later the group brings forward itself
    const auto monat = static_cast<std::int32_t>(periode);
    // Plans are replaced in each month, whatever span was asked for. Actual figures are replaced
    // for statistical rows within the span: von 2 and bis 5 mean months 2, 3 and 4. Of other
    // actual rows just the opening of the first year comes from here.
    return index != Wertindex::Ist || (statistik && monat >= m_monate.von && monat < m_monate.bis);
}

bool Planuebernahme::HatErsetzte(const KostZeileWert& wert) const {
    // The division drops the kind of figure, so fixed, variable and quantity records of a cell
    // share one index. Closed periods count here as well, because IsGeschlossen isn't asked.
    const std::int32_t index = wert.m_wArt / 16;
    const bool statistik = index == Wertindex::Ist && IsStatistik(m_wj, wert.m_ulZeile);
    for (std::size_t periode = 0; periode < TKostElementWerte::Perioden; ++periode)
        if (!IsNull(wert.m_dWerte[periode]) && IsErsetzt(index, statistik, periode)) return true;
    return false;
}

// With the first month what the year opens with is closed, too.
bool Planuebernahme::IsGeschlossen(std::int32_t index, std::size_t periode) const {
    if (index == Wertindex::Ist && m_wj.IsGeschlossen()) return true;
    // With three closed months, periods 0 to 2 and the opening are closed; with none, the opening
    // is still free. A year closed as a whole matters for actual figures only, plans go by the
    // months.
    const std::int32_t geschlossene = m_wj.GeschlosseneMonate();
    return periode == Vortrag ? geschlossene > 0 : std::cmp_less(periode, geschlossene);
}

// What a year before this one, deleted since, has brought forward stays.
Perioden Planuebernahme::ErsetztePerioden(std::int32_t index) const {
    Perioden perioden;
    // Contributions are kept by member and index, not by row. So it asks as for a statistical row,
    // which is the widest case.
    for (std::size_t periode = 0; IsGefragt(index) && periode < perioden.size(); ++periode)
        perioden[periode] = IsErsetzt(index, true, periode) && !IsGeschlossen(index, periode) &&
                            !(periode == Vortrag && m_wj.HatVorjahreswerte());
    return perioden;
}

// Months that were closed before a member left keep what he brought, and differ from then on.
bool Planuebernahme::IsVonEhemaligen(std::int32_t index, std::size_t periode) const {
    // In open periods the figures of a former member are replaced, so a difference there still
    // counts. FindeFruehere must have filled m_ehemalige before.
    const auto ehemalige = m_ehemalige.find(index);
    return IsGeschlossen(index, periode) && ehemalige != m_ehemalige.end() && ehemalige->second[periode];
}

Beitraege Planuebernahme::Ersetzte() const {
    // Starts from what earlier runs stored and cuts it down to the periods that this run replaces.
    // A member and index with no period left are dropped.
    Beitraege ersetzte = LiesBeitraege(m_wj);
    for (auto& [von, perioden] : ersetzte) perioden &= ErsetztePerioden(von.second);
    std::erase_if(ersetzte, [](const auto& beitrag) { return beitrag.second.none(); });
    return ersetzte;
}

PtString Planuebernahme::Monatstext(std::size_t monat) const {
    return StrmFmt(TMonatJahr::Verschoben(m_wj.GetBeginn(), static_cast<std::int32_t>(monat)), 5).Text();
}

// --- adding up

Status Planuebernahme::Sammle(const Mitglied& mitglied, const Jahrespaar& jahre) {
    Status read;
    m_teilnehmer.insert(mitglied.Herkunft());
    for (const Zeilenpaar& zeile : mitglied.zeilen) {
        // For a row without statistics, IsErsetzt lets nothing but the opening of the first year
        // through, so reading it in later years would bring nothing. The first failed read ends
        // the loop and leaves the sums incomplete; they mustn't be written then.
        if (m_auftrag.ist && (zeile.statistik || jahre.erstes)) read = SammleIst(mitglied, jahre, zeile);
        if (read.Ok() && !m_alternativen.empty() && zeile.plan) read = SammlePlan(mitglied, jahre, zeile);
        if (!read.Ok()) break;
    }
    return read;
}

Status Planuebernahme::SammleIst(const Mitglied& mitglied, const Jahrespaar& jahre, const Zeilenpaar& zeile) {
    std::vector<std::optional<Block>> werte;
    if (const Status read = jahre.Lies(werte, zeile, mitglied.stellen, {}); !read.Ok()) return read;
    for (std::size_t i = 0; i < werte.size(); ++i) {
        if (!werte[i]) continue;
        // Periods that this run doesn't replace are cleared before adding. Otherwise they would
        // get into the sum and, through Merke, into the stored contributions.
        for (auto& reihe : *werte[i])
            for (std::size_t periode = 0; periode < reihe.size(); ++periode)
                if (!IsErsetzt(Wertindex::Ist, zeile.statistik, periode)) reihe[periode] = 0;
        // Nothing left means no cell in m_summen. If the group still has figures there from an
        // earlier run, FindeFruehere adds the cell with an empty sum.
        if (!HasWerte(*werte[i])) continue;
        m_summen[{mitglied.stellen[i].nach, zeile.nummer, Wertindex::Ist}].Addiere(*werte[i]);
        Merke(mitglied, Wertindex::Ist, *werte[i]);
    }
    return Status::Done;
}

// Where the plan has values, none in an alternative are zeros that somebody entered.
Status Planuebernahme::SammlePlan(const Mitglied& mitglied, const Jahrespaar& jahre,
                                  const Zeilenpaar& zeile) {
    std::vector<std::optional<Block>> werte;
    std::vector<bool> geplante(mitglied.stellen.size());
    std::set<std::int32_t> gelesene = m_alternativen;
    // The plan is read even if nobody asked for it, and before the higher numbers, as the set is
    // sorted. Its values decide in geplante whether an empty alternative counts.
    gelesene.insert(0);
    for (const std::int32_t alternative : gelesene) {
        const Wertfrage frage{.alternative = mitglied.Alternative(alternative), .wertart = Wertart::Plan};
        if (const Status read = jahre.Lies(werte, zeile, mitglied.stellen, frage); !read.Ok()) return read;
        for (std::size_t i = 0; i < werte.size(); ++i) {
            const Block ihre = werte[i].value_or(Block{});
            geplante[i] = geplante[i] || HasWerte(ihre);
            // If a member plans 100 and has nothing in alternative 2, zeros are added for 2, so
            // the cell exists in m_summen. If it has planned nothing at all up to here, no cell is
            // made for it.
            if (!geplante[i] || !m_alternativen.contains(alternative)) continue;
            const std::int32_t index = Wertindex::OfAlternative(alternative);
            m_summen[{mitglied.stellen[i].nach, zeile.nummer, index}].Addiere(ihre);
            Merke(mitglied, index, ihre);
        }
    }
    return Status::Done;
}

void Planuebernahme::Merke(const Mitglied& mitglied, std::int32_t index, const Block& werte) {
    // Bits are only ever set, so further rows, cost centres and kinds of figure add to the same
    // entry.
    Perioden& perioden = m_beitraege[{mitglied.Herkunft(), index}];
    for (const auto& reihe : werte)
        for (std::size_t periode = 0; periode < reihe.size(); ++periode)
            if (!IsNull(reihe[periode])) perioden.set(periode);
}

// --- writing

// Those that nobody fills any more. What somebody has planned since is his. An alternative without values of
// its own shows the plan, which may still be that of an earlier run.
Status Planuebernahme::FindeFruehere() {
    // Contributions of whoever doesn't take part now, joined by index. IsVonEhemaligen uses them
    // to excuse differences in closed periods.
    for (const auto& [von, perioden] : LiesBeitraege(m_wj))
        if (!m_teilnehmer.contains(von.first)) m_ehemalige[von.second] |= perioden;
    // Cells with replaceable figures but without a sum. True means that each such record carries
    // DestKonsolidierung.
    std::map<Zelle, bool> nurFruehere;
    std::set<Zelle> vorgetragene;
    const auto add = [&](const KostWerteKSt& werte, const KostZeileWert& wert) {
        const Zelle zelle{werte.m_ulKSt, wert.m_ulZeile, wert.m_wArt / 16};
        // Plan cells are looked at even when just alternatives were asked for, because dependent
        // alternatives may show them.
        const bool betroffen =
            IsGefragt(zelle.index) || (zelle.index == Wertindex::Plan && !m_alternativen.empty());
        if (!betroffen || !HatErsetzte(wert)) return;
        const bool istbetrag = zelle.index == Wertindex::Ist && !IsStatistik(m_wj, zelle.zeile);
        // An opening amount that carries another mark than the consolidation's. Below, its sum is
        // taken out of m_summen, so it is compared but not written.
        if (istbetrag && wert.m_sAenderungsart != DestKonsolidierung) vorgetragene.insert(zelle);
        if (m_summen.contains(zelle)) return;
        bool& nur = nurFruehere.try_emplace(zelle, true).first->second;
        // One record of somebody else's turns the cell false for good, and the cell is left alone.
        nur = nur && wert.m_sAenderungsart == DestKonsolidierung;
    };
    // The fields listed after add are the ones that add and HatErsetzte read from a record; keep
    // them in step.
    Status read =
        m_wj.GetWerteContent()
            ->Werte()
            .Records(m_wj.GetRecord()->Base())
            .Scan(&KostWerteKSt::m_setZeileWert, add, &KostZeileWert::m_ulZeile, &KostZeileWert::m_wArt,
                  &KostZeileWert::m_sAenderungsart, &KostZeileWert::m_dWerte);
    // A year before this one, deleted since, has brought forward what the group had posted itself, too.
    for (const Zelle& zelle : vorgetragene)
        if (const auto summe = m_summen.extract(zelle)) read |= VergleicheBleibenden(zelle, summe.mapped());
    // The plan cell itself isn't touched, since nobody asked for it. Each dependent alternative
    // that has no replaceable records there gets an empty sum, and Geleert picks its target later.
    // Looking a cell up in m_summen creates it if it is absent and keeps a sum that is there.
    const auto erbe = [&](const Zelle& plan) {
        for (const std::int32_t alternative : m_alternativen) {
            const Zelle zelle{plan.kst, plan.zeile, Wertindex::OfAlternative(alternative)};
            if (IsAbhaengig(zelle.index) && !nurFruehere.contains(zelle)) m_summen[zelle];
        }
    };
    for (const auto& [zelle, nur] : nurFruehere)
        if (nur && IsGefragt(zelle.index))
            m_summen[zelle];
        else if (nur)
            erbe(zelle);
    return read;
}

Planuebernahme::Block Planuebernahme::Summe(const TKostElementWerte& summe, const TKostZeile& zeile) const {
    // Rounding happens on the finished sum, in a copy, so m_summen keeps the exact figures.
    TKostElementWerte gerundete = summe;
    gerundete.RundeBetraege();
    Block werte = gerundete.Werte();
    for (double& menge : werte[TKostElementWerte::ZeileMenge]) menge = GerundetAuf(menge, 6);
    if (!m_auftrag.gesamtkosten || !zeile.IsKostenart()) return werte;
    const Fixanteil fixanteil = Fixanteil::Of(zeile);
    // The members' split is given up for that of the group's row. Fixed 50 and variable 100 go in
    // as a total of 150, which Teile divides anew.
    for (std::size_t periode = 0; periode < TKostElementWerte::Perioden; ++periode)
        fixanteil.Teile(Gesamtbetrag(werte, periode), werte, periode);
    return werte;
}

// An alternative that depends on the plan shows that again, unless members planned it before.
Planuebernahme::Block Planuebernahme::Geleert(const TKostWerteKSt& werte, const Zelle& zelle) const {
    const auto plan =
        werte.GetRecord()->Entries(zelle.zeile, Wertindex::Art(Wertindex::Plan, TKostElementWerte::ZeileFix),
                                   Wertindex::Art(Wertindex::Plan, TKostElementWerte::ZeileMenge));
    const bool eigener = std::ranges::any_of(plan, [&](const KostZeileWert& wert) {
        return wert.m_sAenderungsart != DestKonsolidierung && HatErsetzte(wert);
    });
    // When the plan's block is the target and no closed month differs, Schreibe finds the result
    // equal to the plan and deletes the alternative's own values. In the other cases the target is
    // zeros.
    return eigener && IsAbhaengig(zelle.index)
               ? werte.GetWerte(zelle.zeile, Wertindex::Plan).value_or(Block{})
               : Block{};
}

// Closed months keep what they had.
Planuebernahme::Block Planuebernahme::Ersetze(const Zelle& zelle, bool statistik, const Block& bisher,
                                              const Block& ziel) {
    Block neue = bisher;
    for (std::size_t periode = 0; periode < TKostElementWerte::Perioden; ++periode) {
        if (!IsErsetzt(zelle.index, statistik, periode)) continue;
        // With three closed months, a plan keeps periods 0 to 2 and takes 3 to 11 from ziel.
        // Closed periods that differ are collected for the message, unless a former member
        // explains them. The opening is listed as month 0, since the set is turned into month
        // names.
        if (!IsGeschlossen(zelle.index, periode))
            for (std::size_t art = 0; art < neue.size(); ++art) neue[art][periode] = ziel[art][periode];
        else if (!HasGleiche(ziel, bisher, periode) && !IsVonEhemaligen(zelle.index, periode))
            m_bleibende.insert(periode == Vortrag ? 0 : periode);
    }
    return neue;
}

Status Planuebernahme::Schreibe(TKostWerteKSt& werte, const Zelle& zelle, const TKostElementWerte& summe) {
    Ref<TKostZeile> zeile;
    const Status found = m_wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(zelle.zeile));
    // A missing row is a failure if there is something to write. If the cell was merely to be
    // emptied, there is nothing to do.
    if (!found.Ok()) return summe.HasWerte() ? found : Status();
    const Block ziel = summe.HasWerte() ? Summe(summe, *zeile) : Geleert(werte, zelle),
                bisher = werte.GetWerte(zelle.zeile, zelle.index).value_or(Block{}),
                neue = Ersetze(zelle, zeile->IsStatistik(), bisher, ziel);
    const auto detailplaene = m_detailplaene.find(zelle.index);
    // Detail plans are looked up by row first and cost centre second, the other way round than in
    // Zelle.
    if (neue != bisher && detailplaene != m_detailplaene.end() &&
        detailplaene->second.contains({zelle.zeile, zelle.kst}))
        m_verdeckte.emplace(zelle.zeile, zelle.kst);
    // Set even if nothing changed, which passes DestKonsolidierung along. FindeFruehere and
    // Geleert tell by this mark what came from a run.
    if (summe.HasWerte()) return werte.SetWerte(zelle.zeile, zelle.index, DestKonsolidierung, neue);
    // Without values of its own it follows the plan from now on.
    if (IsAbhaengig(zelle.index) && neue == werte.GetWerte(zelle.zeile, Wertindex::Plan).value_or(Block{}))
        return werte.DeleteWerte(zelle.zeile, zelle.index);
    // An empty sum that changes nothing isn't written, so the records keep the mark they had.
    return neue == bisher ? Status() : werte.SetWerte(zelle.zeile, zelle.index, DestKonsolidierung, neue);
}

// What this run doesn't replace stays as it was.
Status Planuebernahme::MerkeAlle() const {
    // Old contributions survive outside the replaced periods, new ones count inside them. If a
    // member had a plan in periods 0 to 4 and three months are closed, 0 to 2 stay from before and
    // 3 onwards come from m_beitraege.
    Beitraege alle = LiesBeitraege(m_wj);
    for (auto& [von, perioden] : alle) perioden &= ~ErsetztePerioden(von.second);
    for (const auto& [von, perioden] : m_beitraege) alle[von] |= perioden & ErsetztePerioden(von.second);
    return MerkeBeitraege(m_wj, alle);
}

Status Planuebernahme::Schreibe(Buchungslauf& lauf) {
    if (const Status read = FindeFruehere(); !read.Ok()) return read;
    // Has to be filled before the cells are written, because Schreibe for a cell looks there for
    // detail plans that its change would hide.
    for (const std::int32_t alternative : m_alternativen)
        m_detailplaene[Wertindex::OfAlternative(alternative)] =
            TKostDetailPlanMngr(m_wj).GetGeplante(alternative);
    for (const auto& [zelle, summe] : m_summen) {
        // No values to write to counts as locked. The first cell that fails ends the run before
        // MerkeAlle, so the stored contributions don't claim what wasn't written.
        TKostWerteKSt* const werte = lauf.Werte(zelle.kst);
        const Status written = werte ? Schreibe(*werte, zelle, summe) : Status(Status::Locked);
        if (!written.Ok()) return written;
    }
    if (const Status remembered = MerkeAlle(); !remembered.Ok()) return remembered;
    TKostDetailPlanMngr::MeldeVerdeckte(m_verdeckte, "der Tochtermandanten");
    // Closed months that differ are reported, but the result is still Done.
    if (m_bleibende.empty()) return Status::Done;
    PtString monate;
    for (const std::size_t monat : m_bleibende) AddPart(monate, Monatstext(monat), ", ");
    GetMessageQueue().Error() << "Geschlossene Monate behalten ihre Planwerte, Statistikmengen und Vorträge, "
                                 "die Tochtermandanten haben andere: "
                              << monate;
    return Status::Done;
}

// --- check

Status Planuebernahme::Pruefe() {
    if (const Status read = FindeFruehere(); !read.Ok()) return read;
    Status gleich;
    // Differences are gathered so that each cell gets its message, while a failed read ends the
    // check at once. Cells with an empty sum are compared with zeros, which brings up figures left
    // by former members.
    for (const auto& [zelle, summe] : m_summen) {
        Block bisher;
        if (const Status read = Lies(zelle, bisher); !read.Ok()) return read;
        gleich |= Vergleiche(zelle, summe, bisher);
    }
    return gleich;
}

Status Planuebernahme::Lies(const Zelle& zelle, Block& out) const {
    Ref<TKostWerteKSt> werte; // null without any
    const Status read = m_wj.GetWerteContent()->GetQZWerteKSt(zelle.kst, werte.Out(), false);
    out = werte ? werte->GetWerte(zelle.zeile, zelle.index).value_or(Block{}) : Block{};
    // A cost centre without values counts as zeros. Results that aren't negative all become a
    // plain success here.
    return read < 0 ? read : Status();
}

Status Planuebernahme::Vergleiche(const Zelle& zelle, const TKostElementWerte& summe,
                                  const Block& bisher) const {
    const bool statistik = IsStatistik(m_wj, zelle.zeile);
    // Summe isn't needed: HasGleiche looks at totals, so a new split would make no difference.
    const Block ihre = summe.HasWerte() ? summe.Werte() : Block{};
    Status gleich;
    for (std::size_t periode = 0; periode < TKostElementWerte::Perioden; ++periode) {
        // Closed periods are checked like open ones, except where a former member accounts for
        // them.
        if (!IsErsetzt(zelle.index, statistik, periode) || HasGleiche(ihre, bisher, periode) ||
            IsVonEhemaligen(zelle.index, periode))
            continue;
        gleich = Status::Failed;
        GetMessageQueue().Error() << Abweichung(zelle, periode, ihre, bisher);
    }
    return gleich;
}

// No run changes it, and what the group has posted itself may be all that differs, so it is no failure. Less
// than one is what its vouchers were rounded by.
Status Planuebernahme::VergleicheBleibenden(const Zelle& zelle, const TKostElementWerte& summe) const {
    Block bisher;
    const Status read = Lies(zelle, bisher);
    const Block& ihre = summe.Werte();
    constexpr std::size_t menge = TKostElementWerte::ZeileMenge;
    // Openings of 1000.00 and 1000.60 pass in silence, 1000.00 and 1001.00 give a warning. The
    // warning doesn't change the result, which tells just whether reading worked.
    const bool anderer = std::abs(Gesamtbetrag(ihre, Vortrag) - Gesamtbetrag(bisher, Vortrag)) >= 1 ||
                         std::abs(ihre[menge][Vortrag] - bisher[menge][Vortrag]) >= 1;
    if (read.Ok() && anderer)
        GetMessageQueue().Warn() << Abweichung(zelle, Vortrag, ihre, bisher)
                                 << " Er bleibt, denn er kommt aus einem gelöschten Wirtschaftsjahr.";
    return read;
}

PtString Planuebernahme::Abweichung(const Zelle& zelle, std::size_t periode, const Block& ihre,
                                    const Block& bisher) const {
    // Amounts are shown unless they agree; then the quantities must be what differs. Equal amounts
    // with quantities 5 and 7 show 5 and 7.
    const bool eroeffnet = periode == Vortrag,
               inMengen = IsGleich(Gesamtbetrag(ihre, periode), Gesamtbetrag(bisher, periode));
    const auto wert = [&](const Block& werte) {
        const double einer =
            inMengen ? werte[TKostElementWerte::ZeileMenge][periode] : Gesamtbetrag(werte, periode);
        return StrmFmt(einer, NumberForm::Screen, 2).Text();
    };
    return PtString(eroeffnet ? "Der Vortrag" : "Die Menge") + " Zeile: " + PtString(zelle.zeile) +
           ", Kostenstelle: " + PtString(zelle.kst) + ", " + Monatstext(eroeffnet ? 0 : periode) + ": " +
           wert(bisher) + " weicht vom aktuellen Saldo der Tochtermandanten: " + wert(ihre) + " ab.";
}

} // namespace zerna
