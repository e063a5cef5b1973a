/*
 * Finds, loads, copies, deletes and extends the detailed plans of a unit, and keeps what the rows
 * say about them in step with the records. Alle condenses the head records into one entry per row,
 * cost centre and year, with a bit per alternative; the methods for many plans filter that list
 * and load single plans from it through GetDetailPlanFromInfo. Deletions and CopySimulation run in
 * a unit of work that is committed at the end, so an early return gives them up. Rows that have
 * lost their last plan are freed after a deletion, and CheckAndReorg aligns the rows of the whole
 * unit.
 */
#include "planning/detailplanmngr.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "objectdb/readfailure.h"
#include "planinfo.h"
#include "plansaetze.h"
#include "project/geteilt.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <set>
#include <tuple>

inline namespace zerna {

using namespace planning;

namespace {

// Older plans name rows themselves.
std::uint32_t Zeilenangabe(const KostDetailplanung& kopf, const char* key) {
    return static_cast<std::uint32_t>(Detailwerte::Of(kopf).Lies(key).ToInt());
}

// They have a record at the row of their cost of goods, too, which names the row of the revenues.
bool IsVerweis(const KostDetailplanung& kopf) {
    // A head that names its own row is an ordinary plan; a reference names another row, and 0
    // stands for none. Alle leaves references out, GetDetailPlan follows them, and BindeWE deletes
    // them.
    const std::uint32_t erloese = Zeilenangabe(kopf, "Zeile");
    return erloese && erloese != kopf.m_ulKoANummer;
}

} // namespace

TKostKreis& TKostDetailPlanMngr::Kreis() const {
    return *m_wj.GetKreis();
}

// --- which there are

std::vector<KostDPlanInfo> TKostDetailPlanMngr::Alle() const {
    TKostKreis& kreis = Kreis();
    // The pot of the unit itself holds plans that belong to no single year; they get an empty end.
    // The map has to cover the pots that Plantoepfe names, since enden.at throws for one it does
    // not know.
    std::map<std::uint32_t, PtDate> enden{{kreis.TopfId(), PtDate(0)}};
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) enden.emplace(wj->TopfId(), wj->GetEnde());

    using Platz = std::tuple<std::uint32_t, std::uint32_t, PtDate>;
    // The key begins with the row and the map is sorted, so the plans of a row stand together in
    // the result. CheckAndReorg relies on that.
    std::map<Platz, KostDPlanInfo> plaene;
    const auto add = [&](const KostDetailplanung& kopf) {
        if (kopf.m_ulType >= AnzahlDetailplanarten || IsVerweis(kopf)) return;
        const PtDate ende = enden.at(kopf.m_TopfWj);
        KostDPlanInfo& plan = plaene[Platz(kopf.m_ulKoANummer, kopf.m_ulKStNummer, ende)];
        // No bit set means that the entry is new, since a record sets its bit further down. As the
        // records come sorted by number, the one with the lowest alternative decides the kind.
        if (!plan.alternativen) {
            plan = {kopf.m_ulKoANummer, kopf.m_ulKStNummer, static_cast<Detailplanart>(kopf.m_ulType), ende};
            if (plan.art == Detailplanart::Umsatz)
                plan.zeileWE = FolgezeileOf(kreis, plan.art, plan.zeile, Zeilenangabe(kopf, "ZeileWE"));
        }
        // The division binds before the shift: a head numbered 2 * JeAlternative gives 1 << 2 = 4.
        // The alternative has to stay below 32 to fit into the mask.
        const std::uint32_t bit = 1u << kopf.m_ulNummer / JeAlternative;
        plan.alternativen |= bit;
        if (kopf.m_ulFlags & NichtUebernommen) plan.offene |= bit;
        // A plan that is not kept per year counts as planned if it has planned into the year of
        // this manager, so geplante depends on m_wj.
        const bool imJahr = MerkmaleOf(plan.art).jeJahr || HatGeplantIn(m_wj, kopf.m_setDetailwert);
        if (HatGeplant(kopf.m_ulFlags) && imJahr) plan.geplante |= bit;
    };
    PtQuery<KostDetailplanung> saetze = Plansaetze(Plantoepfe(kreis));
    (void)NurKoepfe(saetze)
        .SortBy(&KostDetailplanung::m_ulNummer)
        .Scan(*kreis.GetMandantBase(), add, &KostDetailplanung::m_TopfWj, &KostDetailplanung::m_ulKoANummer,
              &KostDetailplanung::m_ulKStNummer, &KostDetailplanung::m_ulNummer, &KostDetailplanung::m_ulType,
              &KostDetailplanung::m_ulFlags, &KostDetailplanung::m_setBasics,
              &KostDetailplanung::m_setDetailwert);
    std::vector<KostDPlanInfo> alle;
    for (const auto& [platz, plan] : plaene) alle.push_back(plan);
    return alle;
}

std::vector<KostDPlanInfo> TKostDetailPlanMngr::GetPlaene(const Detailplanauswahl& auswahl) const {
    // Financing plans drop out of a TresoVia project unless mitVertraegen asks for them. A plan
    // with an empty end belongs to no single year and passes the test for this year.
    const bool ohneFinanzierung = !auswahl.mitVertraegen && Kreis().GetProject()->IsTresoVia();
    std::vector<KostDPlanInfo> plaene = Alle();
    std::erase_if(plaene, [&](const KostDPlanInfo& plan) {
        return (auswahl.art && plan.art != *auswahl.art) ||
               (plan.art == Detailplanart::Finanzierung && ohneFinanzierung) ||
               (auswahl.nurDiesesJahr && !plan.ende.IsEmpty() && plan.ende != m_wj.GetEnde());
    });
    return plaene;
}

TKostDetailPlanMngr::Geplante TKostDetailPlanMngr::GetGeplante(std::int32_t alternative) const {
    // A sales plan covers its cost of goods, too, so it can add two pairs of row and cost centre.
    Geplante geplante;
    for (const KostDPlanInfo& plan : GetPlaene({.nurDiesesJahr = true})) {
        if (!plan.Hat(alternative)) continue;
        geplante.emplace(plan.zeile, plan.kst);
        if (plan.zeileWE) geplante.emplace(plan.zeileWE, plan.kst);
    }
    return geplante;
}

// wessen goes into the sentence as it stands and has to fit between "Die Werte" and "gelten".
// Without pairs nothing is reported.
void TKostDetailPlanMngr::MeldeVerdeckte(const Geplante& verdeckte, const char* wessen) {
    PtString plaene;
    for (const auto& [zeile, kst] : verdeckte)
        AddPart(plaene, "Zeile " + PtString(zeile) + " KSt " + PtString(kst), ", ");
    if (!plaene.IsEmpty())
        GetMessageQueue().Warn() << "Die Werte " << wessen
                                 << " gelten jetzt anstelle von Detailplanungen: " << plaene;
}

void TKostDetailPlanMngr::MeldeOffene() const {
    const LogGroup zusammen;
    bool isErster = true;
    for (const KostDPlanInfo& plan : Alle())
        for (std::uint32_t alternative = 0; alternative < Alternativen; ++alternative) {
            // The shift binds before the &. With offene = 5 the alternatives 0 and 2 are reported.
            // The exchange below puts the heading before the first of them, and there is no
            // heading if nothing is open.
            if (!(plan.offene >> alternative & 1)) continue;
            if (std::exchange(isErster, false))
                GetMessageQueue().Error() << "Es gibt nicht übernommene Detailplanungen (siehe Klammern in "
                                             "der Übersicht).";
            const PtString welcher = alternative ? " Alternativplan " + PtString(alternative) : PtString();
            GetMessageQueue().Error()
                << " Zeile " << plan.zeile << " KSt " << plan.kst << welcher << " ist noch nicht übernommen.";
        }
}

void TKostDetailPlanMngr::MeldeAlteKurse() const {
    const auto isInWaehrung = [&](std::uint32_t nummer) {
        const Ref<TKostArt> zeile = FindeKostenart(Kreis(), nummer);
        return zeile && zeile->GetPlaneingabeWaehrung();
    };
    PtString alte;
    for (const KostDPlanInfo& info : Alle()) {
        // A currency on the row or on the one that follows it is enough to go on.
        if (!isInWaehrung(info.zeile) && !isInWaehrung(FolgezeileOf(Kreis(), info.art, info.zeile))) continue;
        for (const std::int32_t alternative : Kreis().GetProject()->GetPlanAlternativen()) {
            Ref<TKostDetailPlan> plan;
            // The bits are tested before the plan is loaded, which spares the loading, and plan is
            // used after that has succeeded. Plans not yet taken over are left out, and so are
            // those that cannot be loaded.
            if (!info.Hat(alternative) || info.offene >> alternative & 1 ||
                !GetDetailPlanFromInfo(plan.Out(), info, alternative, true, Leser::Lauf).Ok() ||
                !plan->HatAltenKurs())
                continue;
            const PtString welcher = alternative ? " Alternativplan " + PtString(alternative) : PtString();
            AddPart(alte, "Zeile " + PtString(info.zeile) + " KSt " + PtString(info.kst) + welcher, ", ");
        }
    }
    if (!alte.IsEmpty())
        GetMessageQueue().Warn() << "Der Plankurs wurde geändert, seit diese Detailplanungen übernommen "
                                    "wurden. Bitte übernehmen Sie sie noch einmal: "
                                 << alte;
}

bool TKostDetailPlanMngr::HasDetailPlanung(std::uint32_t kst) const {
    return Gibt(Kreis(), Plansaetze(Plantoepfe(Kreis())).Set(&KostDetailplanung::m_ulKStNummer, kst));
}

bool TKostDetailPlanMngr::HasDetailPlanung(std::uint32_t kst, std::uint32_t zeile,
                                           std::int32_t alternative) const {
    // Looks in the pots of the unit and of this year, so a plan of another year does not count,
    // unlike in the method above.
    auto saetze = Plansaetze({Kreis().TopfId(), m_wj.TopfId()}, zeile, kst);
    return Gibt(Kreis(), InAlternative(saetze, alternative));
}

// --- a single one

namespace {

// By which kind the unit plans a row at other cost centres: what its own row says, and for that of a model
// what its plans are, unless the row follows another one.
std::int32_t DetailartOf(TKostKreis& kreis, const TKostArt& zeile) {
    // For a shared row without a basis, the first record found at it decides, whatever its cost
    // centre. The result may be a type out of range, which the caller has to check.
    const Planinfo info = Planinfo::Of(zeile);
    if (info.basis || !kreis.IsGlobalStamm(StammZeilen))
        return info.planart == TKostArt::Detailplan ? info.detail : Planinfo::OhneDetail;
    PtOnDemandSet<KostDetailplanung> erster;
    (void)Plansaetze(Plantoepfe(kreis))
        .Set(&KostDetailplanung::m_ulKoANummer, zeile.GetNummer())
        .First(1)
        .Run(*kreis.GetMandantBase(), erster);
    for (const Ref<KostDetailplanung>& satz : erster) return static_cast<std::int32_t>(satz->m_ulType);
    return Planinfo::OhneDetail;
}

} // namespace

Status TKostDetailPlanMngr::GetDetailPlan(TKostDetailPlan*& out, TKostWJ& wj, const TKostDetailPlan::Ort& ort,
                                          bool nurEigene) const {
    out = nullptr;
    PtOnDemandSet<KostDetailplanung> vorhandene;
    // The alternative is not part of the query: one record at this row and cost centre tells the
    // kind for the others, too.
    const Status read = Plansaetze(Plantoepfe(Kreis()), ort.zeile, ort.kst)
                            .First(1)
                            .Run(*Kreis().GetMandantBase(), vorhandene);
    if (!read.Ok()) return read;
    std::int32_t art = Planinfo::OhneDetail;
    TKostDetailPlan::Ort gemeinter = ort;
    for (const Ref<KostDetailplanung>& satz : vorhandene) {
        art = static_cast<std::int32_t>(satz->m_ulType);
        // A reference leads to the revenue row, so the plan that comes back can have another row
        // than the one asked for. Einleser::FindePlan compares the places and refuses such a plan.
        if (IsVerweis(*satz)) gemeinter.zeile = Zeilenangabe(*satz, "Zeile");
    }
    // Without a record the row itself is asked. If that names no kind either, the range check
    // answers NotFound, which the import takes as leave to create a plan.
    if (const Ref<TKostArt> zeile = FindeKostenart(Kreis(), ort.zeile); zeile && vorhandene.IsEmpty())
        art = DetailartOf(Kreis(), *zeile);
    if (art < 0 || art >= AnzahlDetailplanarten) return Status::NotFound;
    return CreateDetailPlan(out, static_cast<Detailplanart>(art), wj, gemeinter, nurEigene);
}

Status TKostDetailPlanMngr::GetDetailPlanFromInfo(TKostDetailPlan*& out, const KostDPlanInfo& info,
                                                  std::int32_t alternative, bool nurEigene,
                                                  Leser leser) const {
    // OhneStelle and OhneZeile tell a missing place from other failures: Export has messages of
    // their own for them, and PlaneAlle passes over such plans. An empty end leaves wj at the year
    // of this manager.
    out = nullptr;
    Ref<TKostWJ> wj = Ref<TKostWJ>::Hold(&m_wj);
    if (!info.ende.IsEmpty() && !Kreis().GetKostWJAt(info.ende, wj.Out()).Ok()) return Status::Failed;
    Ref<TKostStelle> stelle;
    if (!Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(info.kst)).Ok() || stelle->IsBereich())
        return TKostDetailPlan::OhneStelle;
    if (!FindeKostenart(Kreis(), info.zeile)) return TKostDetailPlan::OhneZeile;
    return CreateDetailPlan(out, info.art, *wj, {info.zeile, info.kst, alternative}, nurEigene, leser);
}

Status TKostDetailPlanMngr::GetAlle(std::vector<Ref<TKostDetailPlan>>& out, Detailplanart art,
                                    std::int32_t alternative,
                                    const std::function<bool(std::uint32_t)>& nimm) const {
    Status read;
    for (const KostDPlanInfo& info : Alle()) {
        const bool imJahr = info.ende.IsEmpty() || info.ende == m_wj.GetEnde();
        // A plan for alternative 0 is enough, because with nurEigene false an alternative without
        // its own plan is given that one. An empty nimm lets the cost centres pass unfiltered.
        if (info.art != art || !imJahr || !(info.Hat(alternative) || info.Hat(0)) ||
            (nimm && !nimm(info.kst)))
            continue;
        Ref<TKostDetailPlan> plan;
        const Status gelesen = GetDetailPlanFromInfo(plan.Out(), info, alternative, false, Leser::Lauf);
        // A plan that exists although its reading failed is handed out as well; the status and the
        // message tell the failure.
        if (plan) out.push_back(plan);
        if (!gelesen.Ok())
            GetMessageQueue().Error() << "Die " << MerkmaleOf(art).name << " KSt " << info.kst
                                      << " Kostenart " << info.zeile << " kann nicht gelesen werden.";
        read |= gelesen;
    }
    return read;
}

// --- many at once

Status TKostDetailPlanMngr::CopyAll(const Detailplanauswahl& auswahl, TKostWJ& von, TKostWJ& nach,
                                    std::int32_t alternative, const Vorjahresuebernahme& wie) const {
    Status copied;
    // Plans of no single year have an empty end, so they do not match and are not copied. A
    // failure does not stop the loop.
    for (const KostDPlanInfo& plan : GetPlaene(auswahl))
        if (plan.ende == von.GetEnde() && plan.Hat(alternative))
            copied |= CopyEinen(plan, nach, alternative, wie);
    return copied;
}

Status TKostDetailPlanMngr::CopyEinen(const KostDPlanInfo& info, TKostWJ& nach, std::int32_t alternative,
                                      const Vorjahresuebernahme& wie) const {
    Ref<TKostDetailPlan> alter, neuer;
    Status found = GetDetailPlanFromInfo(alter.Out(), info, alternative, true);
    // This also gives back a plan that the target year already has, which shows by its items. Such
    // a plan is left alone and the copy refused with SchonDa.
    if (found.Ok()) found = CreateDetailPlan(neuer.Out(), info.art, nach, alter->GetOrt(), true);
    if (!found.Ok()) return found;
    if (neuer->Items().empty()) {
        neuer.As<TKostDetailJahresplan>()->CopyFromVorjahr(*alter.As<TKostDetailJahresplan>(), wie);
        return neuer->DeInit();
    }
    const char* const name = MerkmaleOf(info.art).name;
    GetMessageQueue().Error() << "Die " << name << " KSt " << info.kst << " Kostenart " << info.zeile
                              << " konnte nicht in das Folgejahr (" << StrmFmt(nach.GetBeginn(), 7).Text()
                              << " - " << StrmFmt(nach.GetEnde(), 7).Text()
                              << ") kopiert werden, da dort bereits eine " << name << " existiert.";
    return TKostDetailPlan::SchonDa;
}

Status TKostDetailPlanMngr::CopySimulation(std::int32_t von, std::int32_t nach, bool nurDiesesJahr) const {
    // With the same number, the records in neue would be in alte as well and be deleted before
    // they are copied.
    if (von == nach) return Status::Done;
    PtBase& base = *Kreis().GetMandantBase();
    UnitOfWork unit(base);
    if (!unit.Begun().Ok()) return unit.Begun();
    const auto toepfe = nurDiesesJahr ? std::vector{m_wj.TopfId()} : Plantoepfe(Kreis());
    // ziel is copied before either query is narrowed, so that the two can ask for different
    // alternatives.
    auto quelle = Plansaetze(toepfe), ziel = quelle;
    PtOnDemandSet<KostDetailplanung> neue, alte;
    Status copied = InAlternative(quelle, von).Run(base, neue);
    copied |= InAlternative(ziel, nach).Run(base, alte);

    const auto platz = [](const KostDetailplanung& satz) {
        return std::tuple(satz.m_TopfWj, satz.m_ulKoANummer, satz.m_ulKStNummer);
    };
    std::set<std::tuple<std::uint32_t, std::uint32_t, std::uint32_t>> eigene;
    for (const Ref<KostDetailplanung>& satz : neue) eigene.insert(platz(*satz));
    // Where the source has records, those of the target at the same pot, row and cost centre make
    // way. Plans of the target at other places stay.
    for (const Ref<KostDetailplanung>& satz : alte)
        if (copied.Ok() && eigene.contains(platz(*satz))) copied = LoeschePlansatz(*satz);
    TProgress fortschritt("Detailpläne kopieren", neue.Count(), 100);
    for (const Ref<KostDetailplanung>& satz : neue) {
        // Leaving here skips Commit, so a stopped run gives up the deletions, too.
        if (!fortschritt.Step()) return Status::Stopped;
        if (!copied.Ok()) return copied;
        const auto kopie = MakeRef<KostDetailplanung>(base);
        satz->CopyStoredFields(*kopie);
        // Set after CopyStoredFields, which would overwrite it with the old number. The remainder
        // keeps the position within the plan: 3 * JeAlternative + 7 copied to alternative 5
        // becomes 5 * JeAlternative + 7.
        kopie->m_ulNummer =
            static_cast<std::uint32_t>(nach) * JeAlternative + satz->m_ulNummer % JeAlternative;
        copied = kopie->Store();
    }
    return copied.Ok() ? unit.Commit() : copied;
}

Status TKostDetailPlanMngr::DeleteSimulation(std::int32_t alternative) const {
    // Alternative 0 is the plan itself; the call leaves it alone and still answers Done.
    if (alternative == 0) return Status::Done;
    auto saetze = Plansaetze(Plantoepfe(Kreis()));
    return Loesche(InAlternative(saetze, alternative));
}

Status TKostDetailPlanMngr::DeletePerKSt(std::uint32_t kst) const {
    const Modellnutzung nutzung;
    JointUnitOfWork unit = Kreis().GetProject()->MitModellen(First::Shared);
    Status deleted = unit.Begun();
    // The plans are first emptied through their own objects, then the records left over are
    // deleted. A plan that cannot be loaded is passed over in this loop, and the second step takes
    // its records.
    for (const KostDPlanInfo& info : Alle())
        for (const std::int32_t alternative : Kreis().GetProject()->GetPlanAlternativen()) {
            Ref<TKostDetailPlan> plan;
            if (info.kst != kst || !info.Hat(alternative) ||
                !GetDetailPlanFromInfo(plan.Out(), info, alternative, true, Leser::Lauf).Ok())
                continue;
            plan->Clear();
            if (deleted.Ok()) deleted = plan->DeInit();
        }
    // And what is no whole plan, or that of an alternative which is gone.
    if (deleted.Ok())
        deleted = Loesche(Plansaetze(Plantoepfe(Kreis())).Set(&KostDetailplanung::m_ulKStNummer, kst));
    return deleted.Ok() ? unit.Commit() : deleted;
}

Status TKostDetailPlanMngr::DeleteJahr() const {
    // Plans in the pot of the unit stay, even if they have planned into this year.
    return Loesche(Plansaetze({m_wj.TopfId()}));
}

Status TKostDetailPlanMngr::Loesche(const PtQuery<KostDetailplanung>& saetze) const {
    const Modellnutzung nutzung;
    JointUnitOfWork unit = Kreis().GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    PtOnDemandSet<KostDetailplanung> alle;
    Status deleted = saetze.Run(*Kreis().GetMandantBase(), alle);
    TProgress fortschritt("Detailpläne löschen", alle.Count(), 100);
    std::set<std::uint32_t> zeilen;
    for (const Ref<KostDetailplanung>& satz : alle) {
        if (!fortschritt.Step()) return Status::Stopped;
        // Noted for GibZeilenFrei, which has to run after the deletions because it reads the
        // remaining plans anew through Alle.
        zeilen.insert(satz->m_ulKoANummer);
        if (deleted.Ok()) deleted = LoeschePlansatz(*satz);
    }
    const auto istVerlassen = [&](std::uint32_t zeile) { return zeilen.contains(zeile); };
    if (deleted.Ok() && !alle.IsEmpty()) deleted = GibZeilenFrei(false, istVerlassen);
    return deleted.Ok() ? unit.Commit() : deleted;
}

// --- months that follow

Status TKostDetailPlanMngr::PlaneAlle(const std::vector<KostDPlanInfo>& plaene,
                                      const std::function<Status(const KostDPlanInfo&)>& plane) {
    PtString ohneOrt;
    for (const KostDPlanInfo& info : plaene) {
        // A missing row or cost centre does not stop the others; such plans are gathered for one
        // warning. Another failure returns at once, and then the warning is not given.
        const Status planned = plane(info);
        if (planned == TKostDetailPlan::OhneStelle || planned == TKostDetailPlan::OhneZeile)
            AddPart(ohneOrt, "Zeile " + PtString(info.zeile) + " KSt " + PtString(info.kst), ", ");
        else if (!planned.Ok())
            return planned;
    }
    if (!ohneOrt.IsEmpty())
        GetMessageQueue().Warn() << "Nicht übernommen wurden Detailplanungen, deren Zeile oder Kostenstelle "
                                    "fehlt oder abgerechnet ist: "
                                 << ohneOrt;
    return Status::Done;
}

Status TKostDetailPlanMngr::PlaneNeueMonate(std::int32_t abMonat) const {
    std::vector<KostDPlanInfo> plaene = GetPlaene({.nurDiesesJahr = true, .mitVertraegen = true});
    // Alle marks a plan without a single year as planned once it has planned into m_wj. In a new
    // year none has, so without this line the running plans would be passed over.
    if (abMonat == 0) // no plan knows the year yet
        for (KostDPlanInfo& info : plaene) info.geplante = info.alternativen;
    return PlaneAlle(plaene, [&](const KostDPlanInfo& info) { return PlaneNeueMonate(info, abMonat); });
}

// An alternative without a plan of its own has that of the plan.
Status TKostDetailPlanMngr::PlaneNeueMonate(const KostDPlanInfo& info, std::int32_t abMonat) const {
    // A year that begins in July and abMonat 3 give October. A cost centre accounted by then
    // answers OhneStelle, so PlaneAlle names it in its warning and goes on.
    const PtDate erster = TMonatJahr::Verschoben(m_wj.GetBeginn(), abMonat);
    Ref<TKostStelle> stelle;
    (void)Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(info.kst));
    if (!stelle || stelle->IsAbgerechnetPer(erster)) return TKostDetailPlan::OhneStelle;
    Status planned;
    for (const std::int32_t alternative : Kreis().GetProject()->GetPlanAlternativen()) {
        // With a plan for alternative 0 alone and geplante = 1, alternative 2 gets quelle 0; bit 0
        // is set, so it is planned as well. SetzeFort runs where the alternative has its own plan,
        // so a borrowed one is not extended on its behalf.
        const std::int32_t quelle = info.Hat(alternative) ? alternative : 0;
        if (!planned.Ok() || !(info.geplante >> quelle & 1)) continue;
        Ref<TKostDetailPlan> plan;
        planned = GetDetailPlanFromInfo(plan.Out(), info, alternative, false, Leser::Lauf);
        if (planned.Ok() && quelle == alternative) planned = plan->SetzeFort(abMonat);
        if (planned.Ok()) planned = plan->Plane(m_wj, abMonat);
    }
    return planned;
}

// --- what rows say about it

namespace {

// Tells that it was done, or why not.
Status Setze(TKostArt& art, const Planinfo& info, const PtString& getan, const PtString& offen, bool melden) {
    // Comparing first keeps an unchanged row from being stored and reported again.
    if (Planinfo::Of(art) == info) return Status::Done;
    const Status saved = info.Speichere(art);
    if (!melden) return saved;
    if (saved.Ok())
        GetMessageQueue().Warn() << getan;
    else
        GetMessageQueue().Error() << "Kostenart " << art.GetNummer() << " konnte nicht gesperrt werden. "
                                  << offen;
    return saved;
}

// All sales plans of a row have the same cost of goods.
std::uint32_t CheckWE(std::span<const KostDPlanInfo> plaene) {
    // The first number other than 0 wins. With 500 and then 600 the second differs, so the message
    // is given and 500 is returned for both. plaene must not be empty, as the message reads
    // front().
    std::uint32_t zeileWE = 0;
    bool isEinheitlich = true;
    for (const KostDPlanInfo& plan : plaene) {
        if (plan.art != Detailplanart::Umsatz) continue;
        if (!zeileWE) zeileWE = plan.zeileWE;
        isEinheitlich = isEinheitlich && plan.zeileWE == zeileWE;
    }
    if (!isEinheitlich)
        GetMessageQueue().Error() << "Für die Umsatzdetailplanungen auf Kostenart " << plaene.front().zeile
                                  << " wurde die Wareneinsatzzeile einheitlich auf Kostenart " << zeileWE
                                  << " festgelegt.";
    return zeileWE;
}

} // namespace

Status TKostDetailPlanMngr::PruefeSaetze() const {
    PtBase& base = *Kreis().GetMandantBase();
    // The callback does nothing, because the scan is made for its status: it reads the stored sets
    // of the records, and failures met on the way are added to the answer.
    const auto each = [](const KostDetailplanung&) {};
    Status read = Plansaetze(Plantoepfe(Kreis()))
                      .Scan(base, each, &KostDetailplanung::m_setBasics, &KostDetailplanung::m_setDetailwert,
                            &KostDetailplanung::m_setDetailwertX);
    return read |= AnswerFailedReadOf(base);
}

// Rows that others share say what holds for the plans of all, and stay as they are.
Status TKostDetailPlanMngr::CheckAndReorg(bool melden) const {
    if (melden) MeldeOffene();
    const Modellnutzung nutzung(Kreis(), StammZeilen);
    JointUnitOfWork unit = Kreis().GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status ordered;
    const std::vector<KostDPlanInfo> plaene = Alle();
    for (auto erster = plaene.begin(), ende = erster; erster != plaene.end(); erster = ende) {
        // Takes the plans row by row. For rows 4000, 4000, 5000 the first group is the first two
        // entries. erster itself cannot match, so a group has at least one plan and the loop moves
        // on.
        ende = std::find_if(erster, plaene.end(),
                            [&](const KostDPlanInfo& plan) { return plan.zeile != erster->zeile; });
        // Mixed kinds are reported but not resolved; the row still gets the kind of its first
        // plan.
        if (melden && std::any_of(erster, ende, [&](const auto& plan) { return plan.art != erster->art; }))
            GetMessageQueue().Error()
                << "Für die Kostenart " << erster->zeile
                << " wurden verschiedene Detailplanungen erstellt. Diese Inkonsistenz kann nicht automatisch "
                   "behoben werden. Bitte löschen Sie die Planungen des Types, der inhaltlich nicht zu "
                   "dieser "
                   "Kostenart gehört. Setzen Sie sich gegebenenfalls mit Ihrem Betreuer in Verbindung.";
        ordered |= WennUngeteilt(Kreis(), StammZeilen, [&] {
            return DetailPlanTypeToKoA({erster, ende}, melden);
        });
    }
    // Has to follow the loop, as it reads from the rows' Planinfo which dependent rows are in use,
    // and the loop has just brought that up to date.
    ordered |= GibZeilenFrei(melden, [](std::uint32_t) { return true; });
    // The commit is tried even if a row failed, so that the other rows keep their changes. The
    // caller still gets the failure.
    const Status committed = unit.Commit();
    return ordered.Ok() ? committed : ordered;
}

// The first of them says which kind it is.
Status TKostDetailPlanMngr::DetailPlanTypeToKoA(Zeilenplaene plaene, bool melden) const {
    const auto [nummer, art] = std::pair(plaene.front().zeile, plaene.front().art);
    const Ref<TKostArt> zeile = FindeKostenart(Kreis(), nummer);
    if (!zeile) return Status::Done;
    Planinfo info{TKostArt::Detailplan, static_cast<std::int32_t>(art), 0, 0};
    Status ordered;
    if (art == Detailplanart::Umsatz) {
        // The two rows point at one another: abhaengige names the cost of goods here, and BindeWE
        // stores this row as the basis there.
        info.abhaengige = CheckWE(plaene);
        ordered = BindeWE(info.abhaengige, nummer, melden);
    } else if (const Planinfo bisher = Planinfo::Of(*zeile);
               art == Detailplanart::Kundenprojekt && bisher.IsDetail(art)) {
        // info starts with 0, so without this Setze would wipe out the dependent row that the
        // project kind already has.
        info.abhaengige = bisher.abhaengige;
    }
    if (Kreis().IsGlobalStamm(StammZeilen) && !info.abhaengige) return ordered; // how he plans is his own
    const PtString name = MerkmaleOf(art).name;
    return ordered |=
           Setze(*zeile, info,
                 "In Kostenart " + PtString(nummer) + " wurde der Typ für Detailplanungen auf " + name +
                     " festgelegt.",
                 "Der Typ für die Detailplanungen wurde nicht auf " + name + " aktualisiert.", melden);
}

// In place of the references that older plans have.
Status TKostDetailPlanMngr::BindeWE(std::uint32_t nummer, std::uint32_t erloese, bool melden) const {
    const Ref<TKostArt> zeile = FindeKostenart(Kreis(), nummer);
    if (!zeile) return Status::Done;
    PtOnDemandSet<KostDetailplanung> koepfe;
    // Of the heads numbered 0, those that refer to another row are deleted, while ordinary plans
    // at this row stay. Setze then stores the link in the row, even if a deletion failed; bound
    // gathers both answers.
    Status bound = Plansaetze(Plantoepfe(Kreis()))
                       .Set(&KostDetailplanung::m_ulKoANummer, nummer)
                       .Set(&KostDetailplanung::m_ulNummer, 0)
                       .Run(*Kreis().GetMandantBase(), koepfe);
    for (const Ref<KostDetailplanung>& kopf : koepfe)
        if (bound.Ok() && IsVerweis(*kopf)) bound = LoeschePlansatz(*kopf);
    const PtString auf = " als Wareneinsatz für Umsatzdetailplanungen auf Kostenart " + PtString(erloese);
    return bound |=
           Setze(*zeile, {TKostArt::Detailplan, static_cast<std::int32_t>(Detailplanart::Umsatz), erloese, 0},
                 "Kostenart " + PtString(nummer) + " wurde" + auf + " festgelegt.",
                 "Sie konnte nicht sicher" + auf + " festgelegt werden.", melden);
}

// Those that have no plan, and follow none.
Status TKostDetailPlanMngr::GibZeilenFrei(bool melden, const std::function<bool(std::uint32_t)>& nimm) const {
    // A plan keeps two rows in use: its own and the one that its row names as dependent.
    std::set<std::uint32_t> geplante;
    for (const KostDPlanInfo& plan : Alle())
        if (const Ref<TKostArt> zeile = FindeKostenart(Kreis(), plan.zeile))
            geplante.insert({plan.zeile, Planinfo::Of(*zeile).abhaengige});
    Status freed;
    // Goes over a copy, so that a change to the list of rows during storing cannot disturb the
    // loop.
    for (const Ref<TKostZeile>& zeile : std::vector(Kreis().GetZeilenVerwaltung()->Alle())) {
        if (!zeile->IsKostenart() || geplante.contains(zeile->GetNummer())) continue;
        const Ref<TKostArt> art = zeile.As<TKostArt>();
        const Planinfo info = Planinfo::Of(*art);
        if (info.detail < 0 || info.detail >= AnzahlDetailplanarten) continue;
        // A row is also taken if nimm accepts its basis. When the plans of revenue row 4000 are
        // deleted, its cost of goods at 5000 has basis 4000 and is freed along with it, although
        // no record at 5000 was deleted.
        if (!nimm(art->GetNummer()) && !nimm(info.basis)) continue;
        const PtString name = MerkmaleOf(static_cast<Detailplanart>(info.detail)).name;
        freed |= WennUngeteilt(Kreis(), StammZeilen, [&] {
            return Setze(*art, info.OhneDetailplan(),
                         "In Kostenart " + PtString(art->GetNummer()) + " wurde der Typ " + name +
                             " für Detailplanungen gelöscht.",
                         "Der Typ " + name + " für die Detailplanungen wurde nicht gelöscht.", melden);
        });
    }
    return freed;
}

} // namespace zerna
