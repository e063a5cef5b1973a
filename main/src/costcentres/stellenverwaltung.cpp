/*
 * Creates cost centres, builds totals over them, passes the users of areas on to their members and
 * finds or clears the areas that hold a cost centre. Both forms of CreateKostStelle go through
 * Create, which takes a function that fills the new one before it is added. Totals are cost
 * centres with special numbers: GetGesamt finds a selection's place in m_auswahlen, and
 * MakeSpecial builds the total from the number made of that place. Areas hold members as a stored
 * set or as intervals, which is why GetBereicheMit looks in two ways.
 */
#include "costcentres/stellenverwaltung.h"

#include "costcentres/skr51kfz.h"
#include "objectdb/jointunit.h"
#include "project/change.h"
#include "project/progress.h"
#include "userguard/userguard.h"

#include <unordered_map>

inline namespace zerna {

namespace {

Status KlassifiziereNachSkr51(TBasisKostKreis& kreis, TKostStelle& stelle) {
    if (!TKostSKR51Kfz::SagtKategorien(kreis, stelle.GetNummer())) return Status::Done;
    Ref<TKostSKR51Kfz> skr51;
    std::vector<std::uint32_t> werte;
    // The categories are set only once they have been found, so a failure leaves the cost centre
    // with those it had.
    Status found = kreis.Get_SKR51Kfz(skr51.Out());
    if (found.Ok()) found = skr51->GetKStKostCategories(stelle.GetNummer(), werte);
    if (found.Ok()) (void)stelle.SetKostCategories(werte);
    return found;
}

} // namespace

Ref<TKostStelle> TKostStellenVerwaltung::MakeSpecial(std::uint32_t nummer) {
    // Gesamt itself is the total of everything, and Gesamt + n that of the n-th selection: with
    // two of them, Gesamt + 3 gives null. The first comparison keeps the unsigned subtraction from
    // wrapping round.
    if (nummer < TKostStelleExt::Gesamt || nummer - TKostStelleExt::Gesamt > m_auswahlen.size())
        return nullptr;
    auto gesamt = MakeRef<TKostStelleExt>(nummer, "GESAMT");
    if (nummer == TKostStelleExt::Gesamt) return gesamt;
    for (const std::uint32_t kst : m_auswahlen[nummer - TKostStelleExt::Gesamt - 1]) {
        Ref<TKostStelle> stelle;
        // Numbers of a selection that can't be fetched are left out of the total.
        if (Get(stelle.Out(), static_cast<std::int32_t>(kst)).Ok()) (void)gesamt->AddUnterKSt(stelle.Get());
    }
    return gesamt;
}

Ref<TKostStelle> TKostStellenVerwaltung::GetGesamt(const std::vector<std::uint32_t>& stellen) {
    const auto einfache =
        std::ranges::count_if(Alle(), [](const auto& stelle) { return !stelle->IsBereich(); });
    std::size_t platz = 0;
    // Just the counts are compared: a list as long as the number of cost centres that aren't areas
    // is taken for all of them. Callers must therefore pass each number once and no areas.
    if (std::ssize(stellen) != einfache) {
        // With two selections kept, a known one gives 1 or 2 and a new one 3, which push_back
        // makes valid before Get is called. The same numbers in another order count as a new
        // selection. Places are part of the special numbers, so removing an entry would change
        // what later ones mean.
        platz = static_cast<std::size_t>(std::ranges::find(m_auswahlen, stellen) - m_auswahlen.begin()) + 1;
        if (platz > m_auswahlen.size()) m_auswahlen.push_back(stellen);
    }
    Ref<TKostStelle> gesamt;
    (void)Get(gesamt.Out(), static_cast<std::int32_t>(TKostStelleExt::Gesamt + platz));
    return gesamt;
}

Status TKostStellenVerwaltung::Create(TKostStelle*& out, std::uint32_t nummer,
                                      const std::function<Status(TKostStelle&)>& fuelle) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base || nummer < 1 || nummer > std::uint32_t{LetzteNummer} ||
        !IsFreeNr(static_cast<std::int32_t>(nummer)))
        return Status::Failed;
    // From here on a return without Commit gives up the note about changed areas along with the
    // record.
    JointUnitOfWork unit(m_kreis.GetRecord()->Base(), *base, First::Own);
    if (const Status told = m_kreis.SetBereicheChanged(); !told.Ok()) return told;
    const auto record = MakeRef<Kostenstelle>(*base);
    record->m_ulNummer = nummer;
    Stamp(*record, *base);
    Ref<TKostStelle> neue = MakeRef<TKostStelle>(record.Get());
    // Filled before it is added, so a refusal by fuelle keeps the record out of the list.
    Status added = fuelle(*neue);
    if (added.Ok()) added = Add(*record, nummer, neue.Out());
    if (added.Ok()) added = unit.Commit();
    // The caller gets the reference only after the commit; on failure out stays null.
    if (added.Ok()) out = neue.Release();
    return added;
}

Status TKostStellenVerwaltung::CreateKostStelle(TKostStelle*& out, std::int32_t nummer) {
    return Create(out, static_cast<std::uint32_t>(nummer),
                  [&](TKostStelle& neue) { return BenenneNachSkr51(neue); });
}

// The number says all of it; one that isn't made of eight digits says nothing.
Status TKostStellenVerwaltung::BenenneNachSkr51(TKostStelle& stelle) {
    if (!m_kreis.IsSKR51Kfz()) return Status::Done;
    PtString name;
    const Status named = m_kreis.Get_SKR51Kfz_KStBezeichnung(stelle.GetNummer(), name);
    // No failure: such a cost centre is created without a name or categories. Other failures go
    // back through Create and prevent it.
    if (named == TKostSKR51Kfz::KeineNummer) return Status::Done;
    if (!named.Ok()) return named;
    stelle.SetBezeichnung(name);
    return KlassifiziereNachSkr51(m_kreis, stelle);
}

Status TKostStellenVerwaltung::CreateKostStelle(std::uint32_t nummer,
                                                const std::function<Status(TKostStelle&)>& fuelle) {
    Ref<TKostStelle> neue;
    return Create(neue.Out(), nummer, [&](TKostStelle& stelle) {
        // The categories come after fuelle, so those that the number says replace the ones it has
        // set.
        const Status filled = fuelle(stelle);
        if (filled.Ok()) (void)KlassifiziereNachSkr51(m_kreis, stelle); // a brand may come later
        return filled.Ok() ? stelle.Vervollstaendige() : filled;
    });
}

// Who may see an area sees its cost centres, and no others.
Status TKostStellenVerwaltung::SetAllowedUsersFromRangeToKSt(TransKontext*) {
    const auto& alle = Alle();
    const auto anzahl = static_cast<std::int32_t>(alle.size());
    // Gathered from all areas before anything is written, because a cost centre may lie in
    // several: with 100 and 200 in an area of user A and 200 in one of user B, 100 gets A and 200
    // gets both.
    std::unordered_map<std::uint32_t, std::set<PtString>> berechtigte; // by cost centre
    TProgress lesen("Alle Benutzerrechte aus allen Bereichen auslesen...", anzahl, 100);
    for (const Ref<TKostStelle>& bereich : alle) {
        if (!lesen.Step()) return Status::Stopped;
        std::set<PtString> users;
        if (!bereich->IsBereich() || !bereich->GetAllowedUsers(users).Ok() || users.empty()) continue;
        for (const std::uint32_t kst : bereich->GetUnterKStListNr(m_kreis))
            berechtigte[kst].insert(users.begin(), users.end());
    }
    TProgress schreiben("Benutzerrechte der Kostenstellen aktualisieren...", anzahl, 100);
    for (const Ref<TKostStelle>& stelle : std::vector(alle)) {
        if (!schreiben.Step()) return Status::Stopped;
        std::set<PtString> bisher;
        // One that lies in no such area gets an empty set here, which then replaces the users it
        // had.
        const std::set<PtString>& users = berechtigte[stelle->GetNummer()];
        // Equal sets aren't written again. No unit of work surrounds the loop here, so after a
        // stop another run passes over those that are done.
        if (stelle->IsBereich() || (stelle->GetAllowedUsers(bisher).Ok() && bisher == users)) continue;
        if (const Status changed = stelle->SetAllowedUsers(users); !changed.Ok()) return changed;
    }
    return Status::Done;
}

Status TKostStellenVerwaltung::BereicheMitMitglied(const Kostenstelle& record,
                                                   PtOnDemandSet<Kostenstelle>& out) const {
    // Finds areas by their stored set of members; those made of intervals don't show up here.
    return PtQuery<Kostenstelle>().Has(&Kostenstelle::m_setChildKST, record.Id()).Run(record.Base(), out);
}

Status TKostStellenVerwaltung::GetBereicheMit(std::uint32_t nummer, std::vector<Ref<Kostenstelle>>& out) {
    Ref<TKostStelle> stelle;
    PtOnDemandSet<Kostenstelle> bereiche;
    Status found;
    if (Get(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok())
        found = BereicheMitMitglied(*stelle->GetKostenstelle(), bereiche);
    for (const Ref<Kostenstelle>& bereich : bereiche) out.push_back(bereich);
    // Counts an interval that consists of this number alone: for 4711 that is 4711-4711, but not
    // 4700-4800, which covers others as well.
    const auto isAllein = [&](const TKostStelle::Intervall& intervall) {
        return intervall.von == nummer && intervall.bis == nummer;
    };
    for (const Ref<TKostStelle>& bereich : Alle())
        if (bereich->GetIntervall() && std::ranges::any_of(bereich->GetIntervallList(), isAllein))
            out.push_back(Ref<Kostenstelle>::Hold(bereich->GetKostenstelle()));
    return found;
}

Status TKostStellenVerwaltung::DeleteFromBereichen(TKostStelle* stelle, TransKontext*) {
    if (!stelle || !stelle->GetKostenstelle()) return Status::Failed;
    const Kostenstelle& record = *stelle->GetKostenstelle();
    UnitOfWork unit(record.Base());
    PtOnDemandSet<Kostenstelle> bereiche;
    Status result = BereicheMitMitglied(record, bereiche);
    for (const Ref<Kostenstelle>& bereich : bereiche) {
        const RecordLock lock(bereich.Get());
        // Returns without a commit, so the areas already stored in this loop aren't changed for
        // good either.
        if (!lock.Result().Ok()) return lock.Result();
        // Repeated until Remove finds nothing more, in case the set holds the record more than
        // once.
        while (bereich->m_setChildKST.Remove(record)) {
        }
        result |= bereich->Store();
    }
    return result.Ok() ? unit.Commit() : result;
}

} // namespace zerna
