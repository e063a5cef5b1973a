// Units that are emptied: they are as new ones, with their fiscal years. "KOST 1" keeps some things for both
// units; these go when neither has any data left.
#include "project/tkostprojectimp.h"

#include "analyses/breakeven.h"
#include "costcentres/kostenstelle.h"
#include "kreisdaten.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostwerte.h"
#include "ledgerstore/risiko.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

// Empties one or both units of a project and leaves their records like those of new units.
// LeereKreise is the frame: it checks, logs, locks, opens one joint unit of work and calls Leere
// for each unit. That method first clears what lies outside the unit's partitions, then the unit
// with its years, and last what both units share, if the other one holds no data. A Status passes
// from step to step, and a failed one keeps the later deletions and the commit from running.
inline namespace zerna {

using namespace project;

namespace {

// Asks for one record at most, so the answer stays cheap for a large partition. The member pointer
// picks the column that names the partition, since record types call it differently.
template<class R> bool HasSatz(PtBase& base, std::uint32_t R::*partition, std::uint32_t topf) {
    PtOnDemandSet<R> records;
    (void)PtQuery<R>().Set(partition, topf).First(1).Run(base, records); // a failed read stops all writing
    return !records.IsEmpty();
}

// Deletes all that a query finds.
template<class R> Status Loesche(PtBase& base, const PtQuery<R>& welche) {
    PtOnDemandSet<R> records;
    Status deleted = welche.Run(base, records);
    // After a failed deletion the loop runs on without deleting, so the first error is what the
    // caller gets.
    for (const Ref<R>& record : records)
        if (deleted.Ok()) deleted = record->Delete();
    return deleted;
}

// What belongs to a unit and doesn't lie in its partitions.
Status LoescheNebendaten(TKostKreis& kreis) {
    const TMandant& mandant = *kreis.GetProject()->GetMandant();
    PtBase& base = mandant.GetBase();
    const std::int32_t nr = kreis.GetKostKreisNr();
    Status deleted = Loesche(base, Vortraege<AuswertSammelVortrag>(mandant, nr));
    if (deleted.Ok()) deleted = Loesche(base, Vortraege<AuswertEinzelVortrag>(mandant, nr));
    // The effects hang on the years of unit 0 even when unit 1 is emptied; m_nKostKreis tells the
    // two units apart. The loop walks a copy of the year list, so changes to the list can't
    // disturb it.
    for (const Ref<TKostWJ>& wj : std::vector(kreis.GetProject()->GetKostKreis(0)->AlleWJ()))
        if (deleted.Ok())
            deleted = Loesche(base, PtQuery<Risikoauswirkung>()
                                        .Set(&Risikoauswirkung::m_ulTopfWj, wj->TopfId())
                                        .Set(&Risikoauswirkung::m_nKostKreis, nr));
    // A missing settings object counts as a failure and stops the emptying, while settings that
    // exist are dropped only if the deletions above went well.
    const Ref<TAuswertProp> breakEven = TKostBreakEvenInfo::GetSettings(kreis);
    if (!breakEven) return Status::Failed;
    return deleted.Ok() ? breakEven->Drop() : deleted;
}

// What "KOST 1" keeps for both units. It may still have report definitions.
Status LeereGemeinsames(TKostProjectImp& project) {
    TKostKreis& erster = *project.GetKostKreis(0);
    PtBase& base = project.GetRecord()->Base();
    // The ids are collected first, so the set of plans isn't being walked while simulations are
    // deleted.
    std::vector<std::int32_t> simulationen;
    for (const Ref<KostAlternativPlan>& plan : project.GetRecord()->m_setAlternativPlaene)
        if (plan->m_bRisikosimulation) simulationen.push_back(plan->m_nID);
    Status emptied;
    for (const std::int32_t id : simulationen)
        if (emptied.Ok()) emptied = project.DeleteSimulation(id);
    if (emptied.Ok()) emptied = base.DeletePartition(erster.TopfId(), Deleted::WithClient);
    for (const Ref<TKostWJ>& wj : std::vector(erster.AlleWJ())) {
        if (emptied.Ok()) emptied = base.DeletePartition(wj->TopfId(), Deleted::WithPartition);
        if (emptied.Ok())
            emptied = ChangeRecord(wj->GetRecord(), [&] { wj->GetRecord()->m_mapKommentar.clear(); });
    }
    // The months of a record just made overwrite those of unit 0, which resets them.
    KostKreis& record = *erster.GetRecord();
    return emptied.Ok() ? ChangeRecord(&record, [&] { CopyMonate(*MakeRef<KostKreis>(base), record); })
                        : emptied;
}

// Takes over each field of a new unit.
struct Feldkopie {
    // A visitor for KostKreis::Fields: plain fields and texts are copied from von to nach, the
    // other kinds fall to the empty methods below. So the emptied record keeps its own references,
    // owned sets and partition.
    const KostKreis& von;
    KostKreis& nach;

    template<class M, class C> void Field(const char*, M C::*feld, const auto&...) {
        // Arrays can't be assigned as a whole in C++, so they are copied element by element.
        if constexpr (std::is_array_v<M>)
            std::ranges::copy(von.*feld, nach.*feld);
        else
            nach.*feld = von.*feld;
    }
    void Texts(const char* name, auto feld) { Field(name, feld); }
    void Created(const char*, auto) {}
    void Ref(const char*, auto, auto) {}
    void Owns(const char*, auto, auto...) {}
    void Index(const char*, auto...) {}
    void Partition(auto) {}
};

} // namespace

// --- a unit

bool TKostKreis::HasDaten() {
    // Rows, cost centres, cost centre values and posting batches are what counts as data here. The
    // search ends at the first hit; the years are asked only if the unit's own partition has
    // neither rows nor cost centres.
    PtBase& base = m_record->Base();
    return HasSatz(base, &KostZeile::m_ulTopfKostKreis, TopfId()) ||
           HasSatz(base, &Kostenstelle::m_ulTopfKostKreis, TopfId()) ||
           std::ranges::any_of(AlleWJ(), [&](const Ref<TKostWJ>& wj) {
               return HasSatz(base, &KostWerteKSt::m_ulTopfWj, wj->TopfId()) ||
                      HasSatz(base, &KostBuchungsStapel::m_TopfIDWJ, wj->TopfId());
           });
}

Ref<KostKreis> TKostKreis::NeuerSatz(PtBase& base, std::int32_t nr) {
    auto record = MakeRef<KostKreis>(base);
    record->m_ulFlags = 0x8;
    record->m_ulFlags2 = 0x80000082;
    record->m_strBezeichnung = Kreisname(nr);
    return record;
}

// With fuerAnderen the closed months survive, because the other unit still relies on them.
Status TKostKreis::Leere(bool fuerAnderen) {
    PtBase& base = m_record->Base();
    Status emptied = base.DeletePartition(TopfId(), Deleted::WithData);
    for (const Ref<TKostWJ>& wj : std::vector(AlleWJ()))
        if (emptied.Ok()) emptied = wj->Leere();
    if (!emptied.Ok()) return emptied;

    const Ref<KostKreis> neuer = NeuerSatz(base, GetKostKreisNr());
    // Currency and months go into the pattern before the copy below, which would otherwise
    // overwrite them with a new unit's values.
    neuer->m_Waehrung = m_record->m_Waehrung;
    if (fuerAnderen) CopyMonate(*m_record, *neuer);
    return ChangeRecord(m_record.Get(), [&] {
        Feldkopie kopie{*neuer, *m_record};
        KostKreis::Fields(kopie);
        // Feldkopie skips what the record owns, so the properties need this step of their own; the
        // empty list leaves none.
        SetzeElemente(*m_record, m_record->m_setProperties, std::vector<int>(), [](auto&, int) {});
        Stamp(*m_record, base);
    });
}

Status TKostWJ::Leere() {
    const Status deleted = m_record->Base().DeletePartition(TopfId(), Deleted::WithData);
    if (!deleted.Ok()) return deleted;
    return ChangeRecord(m_record.Get(), [&] {
        // The mask keeps the Geschlossen bits and clears all other flags. The year itself stays.
        m_record->m_ulFlags &= Geschlossen;
        std::ranges::fill(m_record->m_dVerteilSchluessel, 0);
        m_record->m_mapPropDataExt.clear();
    });
}

// --- the project

Status TKostProjectImp::DeleteKostKreis(std::int32_t nr, std::int32_t berichte) {
    return nr == 0 || nr == 1 ? LeereKreise({nr}, berichte != 0) : Status(Status::Failed);
}

Status TKostProjectImp::DeleteProjectData(std::int32_t berichte) {
    return LeereKreise({0, 1}, berichte != 0);
}

Status TKostProjectImp::LeereKreise(const std::vector<std::int32_t>& kreise, bool mitBerichten) {
    if (!GetKostKreis(0) || !GetMandant()) return Status::Failed;
    PtBase& base = m_record->Base();
    const Status darf = PruefeGesamtsicht(base, "Das Löschen der Daten eines Kostkreises betrifft");
    if (!darf.Ok()) return darf;
    // Logged before the lock is taken, so an attempt that ends at the lock is in the log too.
    for (const std::int32_t nr : kreise) project::Protokolliere(*GetMandant(), Kreisname(nr), "gelöscht");
    if (!LockProject(1).Ok()) return keineSperre;
    // Both units mean {0, 1}: the size is 2 and GetLeser gets -1. For {1} it gets 1.
    const bool alles = kreise.size() == 2;
    std::vector<PtString> leser; // is only told: who can't be asked stops nothing
    (void)GetLeser(alles ? -1 : kreise.front(), leser);
    JointUnitOfWork unit = MitModellen(First::Shared);
    Status emptied = unit.Begun();
    for (const PtString& einer : leser) GetMessageQueue().Warn() << einer << " verliert Werte.";
    // With {0, 1} and data in both, unit 0 goes first and spares the shared things; unit 1 then
    // finds unit 0 empty and clears them.
    for (const std::int32_t nr : kreise)
        if (emptied.Ok()) emptied = Leere(nr);
    if (emptied.Ok()) emptied = DeleteAuftraege(*GetMandant());
    if (emptied.Ok() && alles) // scorecards
        emptied = base.DeletePartition(GetMandant()->GetMandantID(), Deleted::WithClient);
    if (emptied.Ok()) emptied = unit.Commit();
    // Also after a failure, since objects in memory may hold changes that were never committed.
    ClearCaches(*this);
    return emptied.Ok() && mitBerichten ? DeleteVorhandeneBerichte(*this) : emptied;
}

Status TKostProjectImp::Leere(std::int32_t nr) {
    TKostKreis& kreis = *GetKostKreis(nr);
    const bool hatAnderer = GetKostKreis(1 - nr)->HasDaten();
    Status emptied;
    if (IsLiquidVorschau(&kreis)) { // these name its rows and cost centres
        // The |= lets both calls run and still keeps a failure of either.
        emptied = SetUebernahmeZins(0, 0, 0);
        emptied |= SetZeileSteuer(0, 0);
    }
    if (emptied.Ok()) emptied = LoescheNebendaten(kreis);
    if (emptied.Ok()) emptied = kreis.Leere(nr == 0 && hatAnderer);
    if (emptied.Ok() && !hatAnderer) emptied = LeereGemeinsames(*this);
    // Flag 0x8 goes with either unit, flag 0x1 only with unit 1.
    if (emptied.Ok()) emptied = SaveFlag(0x8, false);
    if (emptied.Ok() && nr == 1) emptied = SaveFlag(0x1, false);
    return emptied;
}

} // namespace zerna
