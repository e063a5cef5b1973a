// What changes many cost centres of a unit at once: another responsible person, and what older databases hold
// otherwise.

#include "costcentres/stellenverwaltung.h"

#include "fwcore/multibereich.h"
#include "project/progress.h"

#include <map>
#include <unordered_set>

// ReplaceKStVerantw and FuerAlleBereiche gather their cost centres, change them inside one unit of
// work and commit at the end, so a return on the way leaves the changes uncommitted. The
// conversions of areas pass FuerAlleBereiche what to do with one area. ConvertChildKST writes just
// those areas whose members need it, and SetLangCode first asks the unit whether it has been
// converted.
inline namespace zerna {

// The name is also a right to see the cost centre, so nobody gives it to himself here.
std::int32_t TKostStellenVerwaltung::ReplaceKStVerantw(const PtString& auswahl, const PtString& person,
                                                       TransKontext*) {
    // The result is the number of cost centres changed, or else a Status as a number. Those that
    // the user may not see or that can't be edited are passed over and not counted.
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    // Keyed by number, so that overlapping ranges do no harm: with 10-20 and 15-30, those from 15
    // to 20 are edited and counted once.
    std::map<std::uint32_t, Ref<TKostStelle>> stellen;
    for (const auto& [von, bis] : TMultiBereich::Read(auswahl))
        for (const Ref<TKostStelle>& stelle : Bereich(von, bis)) stellen[stelle->GetNummer()] = stelle;
    TProgress progress("Verantwortlicher neu setzen...", static_cast<std::int32_t>(stellen.size()), 100);
    UnitOfWork unit(*base);
    std::int32_t anzahl = 0;
    for (const auto& [nummer, stelle] : stellen) {
        if (!progress.Step()) return Status::Stopped;
        if (DarfSehen(*m_kreis.GetMandantBase(), *stelle) &&
            EditObject(*stelle, [&] { stelle->SetVerantwortlicher(person); }).Ok())
            ++anzahl;
    }
    const Status committed = unit.Commit();
    return committed.Ok() ? anzahl : static_cast<std::int32_t>(committed);
}

// --- older databases

Status TKostStellenVerwaltung::FuerAlleBereiche(const std::function<Status(TKostStelle&)>& f) {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    // Walks a copy, so that the loop doesn't depend on the list while f changes areas.
    for (const Ref<TKostStelle>& stelle : std::vector(Alle())) {
        const Status done = stelle->IsBereich() ? f(*stelle) : Status();
        if (!done.Ok()) return done;
    }
    return unit.Commit();
}

Status TKostStellenVerwaltung::ConvertAutoRangeProperties() {
    return FuerAlleBereiche([](TKostStelle& bereich) { return bereich.KonvertiereAuswahl(); });
}

Status TKostStellenVerwaltung::ConvertChildKST() {
    return FuerAlleBereiche([&](TKostStelle& bereich) -> Status {
        auto& mitglieder = bereich.GetKostenstelle()->m_setChildKST;
        std::vector<Ref<TKostStelle>> eigene;
        std::unordered_set<std::uint32_t> nummern;
        bool sindEigene = true;
        for (const Ref<Kostenstelle>& mitglied : mitglieder) {
            // A member may belong to another unit and still have a number that exists here. It is
            // then replaced by this unit's cost centre of the same number.
            sindEigene &= mitglied->m_ulTopfKostKreis == Topf();
            Ref<TKostStelle> stelle;
            if (Get(stelle.Out(), static_cast<std::int32_t>(mitglied->m_ulNummer)).Ok() &&
                nummern.insert(mitglied->m_ulNummer).second)
                eigene.push_back(stelle);
        }
        // Equal counts mean that no member was missing or there twice: of 100, 100 and 200 with
        // 200 unknown, eigene holds one against three, and the set is rebuilt.
        if (sindEigene && std::ssize(eigene) == mitglieder.Count()) return Status::Done;
        return ChangeRecord(bereich.GetKostenstelle(), [&] {
            mitglieder.Clear();
            for (const Ref<TKostStelle>& stelle : eigene) mitglieder.Append(*stelle->GetKostenstelle());
        });
    });
}

Status TKostStellenVerwaltung::SetLangCode() {
    return m_kreis.IsKStLangCodeConv() ? Status::Done : SetLangCodeConv();
}

Status TKostStellenVerwaltung::SetLangCodeConv() {
    return m_kreis.SetKStLangCodeConv();
}

} // namespace zerna
