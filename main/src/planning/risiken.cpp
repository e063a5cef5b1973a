/*
 * Manages the risks of a year with their impacts and damage scale, works out what an impact
 * amounts to, and carries risks on to a later year. Risks are kept under the shared year that
 * GetGemeinsamesWJ finds, and impacts are further told apart by risk and type. Carrying on starts
 * in SetzeRisikenFort, which goes through the years before the last, uses MaleIn to see in which
 * later year an impact falls, and creates the risk there if it is missing, together with its
 * choice in the simulations.
 */
#include "planning/risiken.h"

#include "fwcore/monatjahr.h"
#include "planning/risikosimulation.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <span>

inline namespace zerna {

namespace {

// All of a class that belong to a risk.
template<class R> Status DeleteAllOf(const Risiko& risiko) {
    PtOnDemandSet<R> records;
    Status deleted = PtQuery<R>()
                         .Set(&R::m_ulTopfWj, risiko.m_ulTopfWj)
                         .Set(&R::m_ulRisiko, risiko.m_ulNummer)
                         .Run(risiko.Base(), records);
    for (const Ref<R>& record : records) {
        // The lock lasts for one turn of the loop and so covers the deletion. A record that cannot
        // be locked does not stop the others, but its status goes into the result and keeps
        // DeleteDBObj from committing.
        const RecordLock lock(record.Get());
        deleted |= lock.Result().Ok() ? record->Delete() : lock.Result();
    }
    return deleted;
}

} // namespace

Risikoablage::Risikoablage(TKostProjectImp& project) {
    const TKostKreis* const kreis = project.GetKostKreis(0);
    if (!kreis) return;
    base = kreis->GetMandantBase();
    topf = kreis->TopfId();
}

// --- categories and risks

TKostRisikoKategorien::TKostRisikoKategorien(TKostProjectImp& project)
    : TRisikoliste(Risikoablage(project), &Risikokategorie::m_ulTopfProject) {}

TKostRisikoContainer::TKostRisikoContainer(const TKostWJ& wj)
    : TRisikoliste(&wj.GetRecord()->Base(), {{&Risiko::m_ulTopfWj, wj.TopfId()}}) {}

void TKostWJ::GetRisikoContainer(TKostRisikoContainer*& out) const {
    const TKostWJ* const wj = GetGemeinsamesWJ();
    out = wj ? MakeRef<TKostRisikoContainer>(*wj).Release() : nullptr;
}

Status TKostRisiko::GetAuswirkungenRisikoEintritt(TKostRisikoAuswirkungContainer*& out) const {
    out = MakeRef<TKostRisikoAuswirkungContainer>(*this, TKostRisikoAuswirkungContainer::Eintritt).Release();
    return Status::Done;
}
Status TKostRisiko::GetAuswirkungenRisikoMassnahmen(TKostRisikoAuswirkungContainer*& out) const {
    out =
        MakeRef<TKostRisikoAuswirkungContainer>(*this, TKostRisikoAuswirkungContainer::Massnahmen).Release();
    return Status::Done;
}

Status TKostRisiko::DeleteDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    UnitOfWork unit(m_record->Base());
    Status deleted = unit.Begun();
    // What belongs to the risk goes first, and the risk itself last. Each step runs only if the
    // one before succeeded, and a failure returns without Commit. The caller must already hold the
    // lock on the risk.
    if (deleted.Ok()) deleted = DeleteAllOf<Risikoauswirkung>(*m_record);
    if (deleted.Ok()) deleted = DeleteAllOf<RisikosimulationElement>(*m_record);
    if (deleted.Ok()) deleted = m_record->Delete();
    return deleted.Ok() ? unit.Commit() : deleted;
}

// --- impacts

std::int32_t TKostRisikoAuswirkung::MonatsOffsetOf(const Risikoauswirkung& record) {
    const PtString& rhythmus = record.m_strPeriodizitaet;
    // Any other text, blank included, gives 0, which MaleIn has to handle before it divides by the
    // interval.
    return rhythmus == "Monatlich"         ? 1
           : rhythmus == "Vierteljährlich" ? 3
           : rhythmus == "Halbjährlich"    ? 6
                                           : 0;
}

std::int32_t TKostRisikoAuswirkung::MaleIn(const Risikoauswirkung& record, const PtDate& monat) {
    const std::int32_t seither = TMonatJahr(monat) - TMonatJahr(record.m_dateErstmals);
    const std::int32_t abstand = MonatsOffsetOf(record);
    // Without an interval all occurrences fall in the first month, so only here can the result be
    // above 1.
    if (abstand == 0) return seither == 0 ? AnzahlOf(record) : 0;
    // A quarterly impact that starts in February with a count of 3 falls in February, May and
    // August; in November seither is 9, and 9 / 3 is no longer below 3. Months before the start
    // need the test for >= 0, since -3 % 3 is 0 as well.
    return seither >= 0 && seither % abstand == 0 && seither / abstand < AnzahlOf(record);
}

bool TKostRisikoAuswirkung::IsIn(const Risikoauswirkung& record, const TKostWJ& wj) {
    for (std::int32_t monat = 0; monat < wj.GetAnzahlPerioden(); ++monat)
        if (MaleIn(record, TMonatJahr::Verschoben(wj.GetBeginn(), monat))) return true;
    return false;
}

double TKostRisikoAuswirkung::BerechneGesamtBetrag(TBasisKostKreis* basiskreis,
                                                   std::int32_t alternative) const {
    auto* const kreis = dynamic_cast<TKostKreis*>(basiskreis);
    if (!kreis || kreis->IsModell() || !kreis->GetProject()) return 0;
    // Here m_dWert is the amount of one occurrence, while below it is a percentage of plan values.
    if (!IsProzentual()) return Gerundet(GetAnzahl() * m_record->m_dWert);

    const Wertfrage plan{kreis->GetProject()->OhneRisiken(alternative), PeriodeWert::Monat, Wertart::Plan};
    double summe = 0;
    for (const Ref<TKostWJ>& wj : kreis->AlleWJ()) {
        Ref<TKostErgebnis> ergebnis;
        (void)wj->GetWerteContent()->GetErgebnisWerte(ergebnis.Out(), m_record->m_ulZeile, m_record->m_ulKSt,
                                                      plan);
        // A year without a result adds nothing, and a month in which the impact does not fall
        // counts zero times. With 10 percent, monthly values of 1000 and three occurrences, the
        // sum is 3000 and the amount 3000 * 10 / 100 = 300.
        for (std::int32_t monat = 0; ergebnis && monat < wj->GetAnzahlPerioden(); ++monat) {
            double fix = 0, variabel = 0;
            (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
            (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
            summe += MaleIn(*m_record, TMonatJahr::Verschoben(wj->GetBeginn(), monat)) * (fix + variabel);
        }
    }
    Ref<TKostZeile> zeile;
    // If the row is not found, the sum keeps its sign; the && keeps zeile from being used in that
    // case.
    const bool umgekehrt =
        kreis->GetZeile(zeile.Out(), static_cast<std::int32_t>(m_record->m_ulZeile)).Ok() &&
        zeile->GetVorzUmkehr();
    return Gerundet((umgekehrt ? -summe : summe) * m_record->m_dWert / 100);
}

TKostRisikoAuswirkungContainer::TKostRisikoAuswirkungContainer(const TKostRisiko& risiko, Typ typ)
    : TRisikoliste(&risiko.GetDBObj()->Base(),
                   {{&Risikoauswirkung::m_ulTopfWj, risiko.GetDBObj()->m_ulTopfWj},
                    {&Risikoauswirkung::m_ulRisiko, risiko.GetDBObj()->m_ulNummer},
                    {&Risikoauswirkung::m_ulTyp, typ}}) {}

Status TKostRisikoAuswirkungContainer::AddKopie(const Risikoauswirkung& vorlage) const {
    Ref<TKostRisikoAuswirkung> kopie;
    std::int32_t nummer = 1;
    const Status created = CreateAuswirkung(kopie.Out(), nummer);
    if (!created.Ok()) return created;
    return ChangeRecord(kopie->GetDBObj(), [&] { CopyFields(vorlage, *kopie->GetDBObj()); });
}

Status TKostRisikoAuswirkungContainer::SwitchWJ(const TKostWJ& wj) {
    UnitOfWork unit(wj.GetRecord()->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    for (const Ref<TKostRisikoAuswirkung>& auswirkung : Walk<TKostRisikoAuswirkung>(*this)) {
        Risikoauswirkung& record = *auswirkung->GetDBObj();
        const Status moved = ChangeRecord(&record, [&] {
            // This switches between two values: 0 becomes 1, and anything else becomes 0.
            record.m_nKostKreis = record.m_nKostKreis == 0;
            record.m_ulTopfWj = wj.TopfId();
        });
        // Returning here skips the Commit for the impacts changed so far.
        if (!moved.Ok()) return moved;
    }
    return unit.Commit();
}

// --- risks that go on

namespace {

Status WaehleWieAnderswo(const TKostWJ& wj, std::uint32_t nummer) {
    TKostProjectImp& project = *wj.GetKreis()->GetProject();
    TKostRisikoSimulationen simulationen(project);
    Status chosen;
    // GetSimulationsItems returns a copy, so SetSimulationsItem may add an element to the same
    // simulation during the loop. If the years differ in their choice, the last one read wins.
    for (const Ref<TKostRisikoSimulation>& simulation : Walk<TKostRisikoSimulation>(simulationen))
        for (const Ref<TKostWJ>& anderes : project.GetKostKreis(0)->AlleWJ())
            for (const Risikowahl& wahl : simulation->GetSimulationsItems(*anderes))
                if (wahl.risiko == nummer) chosen |= simulation->SetSimulationsItem(wj, wahl);
    return chosen;
}

} // namespace

Status TKostRisiko::GetOrCreate(TKostRisiko*& out, const TKostWJ& wj, std::int32_t nummer) {
    out = nullptr;
    Ref<TKostRisikoContainer> risiken;
    wj.GetRisikoContainer(risiken.Out());
    const Status found = risiken ? risiken->Get(out, nummer) : Status(Status::Failed);
    // Only the end of the search means that the risk is missing. Without a container the status is
    // Failed and returns here too, so risiken is set below.
    if (!found.IsEnd()) return found;
    const Status created = risiken->CreateRisiko(out, nummer);
    // A new risk is chosen in the simulations as it is in other years; otherwise a simulation that
    // has the risk would lack it in this year.
    return created.Ok() ? WaehleWieAnderswo(wj, static_cast<std::uint32_t>(nummer)) : created;
}

namespace {

// The last of the years gets what none between has: a short year may lack the months of a risk that goes on.
Status SetzeFort(const TKostRisiko& risiko, TKostRisikoAuswirkungContainer::Typ typ,
                 std::span<const Ref<TKostWJ>> spaetere) {
    TKostRisikoAuswirkungContainer auswirkungen(risiko, typ);
    const Risiko& record = *risiko.GetDBObj();
    const TKostWJ& nach = *spaetere.back();
    Status entered;
    for (const Ref<TKostRisikoAuswirkung>& auswirkung : Walk<TKostRisikoAuswirkung>(auswirkungen)) {
        const auto naechstes = std::ranges::find_if(spaetere, [&](const Ref<TKostWJ>& wj) {
            return TKostRisikoAuswirkung::IsIn(*auswirkung->GetDBObj(), *wj);
        });
        // The impact is copied only if the last year is the first later one in which it falls. If
        // it falls in a year between, that year's own records are looked at in their turn, and
        // copying from here as well could enter the impact twice.
        if (!entered.Ok() || naechstes != spaetere.end() - 1) continue;
        Ref<TKostRisiko> neues;
        // The risk keeps its number in the new year, so a second impact of the same risk finds the
        // one created for the first.
        entered = TKostRisiko::GetOrCreate(neues.Out(), nach, static_cast<std::int32_t>(record.m_ulNummer));
        if (entered.Ok())
            entered = ChangeRecord(neues->GetDBObj(), [&] { CopyFields(record, *neues->GetDBObj()); });
        if (entered.Ok())
            entered = TKostRisikoAuswirkungContainer(*neues, typ).AddKopie(*auswirkung->GetDBObj());
    }
    return entered;
}

} // namespace

Status SetzeRisikenFort(const std::vector<Ref<TKostWJ>>& jahre) {
    Status entered;
    // Adding 1 to von avoids size() - 1, which would wrap round for an empty list. At least one
    // year follows von, which SetzeFort needs for back().
    for (std::size_t von = 0; von + 1 < jahre.size(); ++von) {
        TKostRisikoContainer risiken(*jahre[von]);
        for (const Ref<TKostRisiko>& risiko : Walk<TKostRisiko>(risiken))
            for (const auto typ :
                 {TKostRisikoAuswirkungContainer::Eintritt, TKostRisikoAuswirkungContainer::Massnahmen})
                if (entered.Ok()) entered = SetzeFort(*risiko, typ, std::span(jahre).subspan(von + 1));
    }
    return entered;
}

// --- damage scale

Status TKostWJ::GetRisikoSchadensSkala(TKostRisikoSchadensSkala*& out) const {
    out = nullptr;
    const TKostWJ* const wj = GetGemeinsamesWJ();
    if (!wj) return Status::Failed;
    PtOnDemandSet<Risikoschadensskala> skalen;
    const Status searched = PtQuery<Risikoschadensskala>()
                                .Set(&Risikoschadensskala::m_ulTopfWj, wj->TopfId())
                                .First(1)
                                .Run(wj->m_record->Base(), skalen);
    Ref<Risikoschadensskala> record;
    const Status found = searched.Ok() ? skalen.Get(record.Out(), 0) : searched;
    // The end of the search becomes Failed, which CreateRisikoSchadensSkala takes as the sign to
    // create a scale.
    if (!found.Ok()) return found.IsEnd() ? Status(Status::Failed) : found;
    out = MakeRef<TKostRisikoSchadensSkala>(*record).Release();
    return Status::Done;
}

Status TKostWJ::CreateRisikoSchadensSkala(TKostRisikoSchadensSkala*& out) {
    if (const Status found = GetRisikoSchadensSkala(out); found != Status::Failed) return found;
    const TKostWJ* const wj = GetGemeinsamesWJ();
    // Failed may also have meant that there is no shared year, and then there is nothing to store
    // a scale under.
    if (!wj) return Status::Failed;
    const auto record = MakeRef<Risikoschadensskala>(wj->m_record->Base());
    record->m_ulTopfWj = wj->TopfId();
    const Status stored = record->Store();
    if (stored.Ok()) out = MakeRef<TKostRisikoSchadensSkala>(*record).Release();
    return stored;
}

} // namespace zerna
