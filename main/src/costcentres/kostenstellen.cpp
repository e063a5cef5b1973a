/*
 * Keeps the filtered and searched set of cost centres of one Kostkreis and maintains the areas
 * that group them. Filter, search text and user restriction are stored state: their setters change
 * it and then call Rebuild, and IsInSet judges a cost centre by the filter and the search. Edits
 * of an area's members run through ChangeMembers, which saves and commits them; FindKandidat
 * decides beforehand who may be added. ValidateBereich walks an area downwards and reports what it
 * holds more than once.
 */
#include "costcentres/kostenstellen.h"

#include "costcentres/stellenverwaltung.h"
#include "objectdb/jointunit.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "userguard/userguard.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_set>

inline namespace zerna {

// Einfache is split into its two kinds, so that IsFilterAllowed can match either of them alone.
// With an empty datum IsOfKind asks for IsAbgerechnet, otherwise for the state on that day.
TKostStellen::TKostStellen(TBasisKostKreis& kreis, std::int32_t erlaubt, const PtDate& datum)
    : TStammTabelle(kreis)
    , m_erlaubt(erlaubt == Einfache ? Abgerechnete | NichtAbgerechnete : erlaubt)
    , m_datum(datum) {}

TStammVerwaltung<TKostStelle, Kostenstelle>& TKostStellen::Verwaltung() const {
    return *m_kreis.GetStellenVerwaltung();
}

// --- what the set holds

bool TKostStellen::IsFilterAllowed(std::int32_t filter) const {
    if (filter == AlleArten) return (m_erlaubt & 3) == 3;
    // Einfache means both kinds, so a set limited to one of them refuses it, whatever the bit test
    // below would say.
    if (filter == Einfache && (m_erlaubt == Abgerechnete || m_erlaubt == NichtAbgerechnete)) return false;
    return (m_erlaubt & filter) == filter;
}

// Drops the search before rebuilding, so that the new filter shows its whole kind. The status is
// the rebuild's alone; the Get for position has no say in it.
Status TKostStellen::Filter(std::int32_t filter, const TKostStelle* position) {
    m_filter = (filter & 3) == 3 ? AlleArten : filter;
    m_suche = {};
    const Status built = Rebuild();
    Ref<TKostStelle> stelle;
    if (position) (void)Get(stelle.Out(), static_cast<std::int32_t>(position->GetNummer()), true, false);
    return built;
}

bool TKostStellen::IsOfKind(const TKostStelle& stelle) const {
    // 0 filters nothing, like AlleArten. Under every other filter but Bereiche areas are out, even
    // when the last line lets everything else in.
    if (m_filter == AlleArten || m_filter == 0) return true;
    if (m_filter == Bereiche) return stelle.IsBereich();
    if (stelle.IsBereich()) return false;
    const bool abgerechnet = m_datum.IsEmpty() ? stelle.IsAbgerechnet() : stelle.IsAbgerechnetPer(m_datum);
    return m_filter == Abgerechnete ? abgerechnet : m_filter == NichtAbgerechnete ? !abgerechnet : true;
}

bool TKostStellen::IsInSet(const TKostStelle& stelle) const {
    return IsOfKind(stelle) &&
           m_suche.Finds(stelle.GetNummer(),
                         m_sucheImNamen ? stelle.GetBezeichnung(-1) : stelle.GetVerantwortlicher());
}

PtString TKostStellen::Sortiertext(const TKostStelle& stelle) const {
    switch (m_schluessel) {
    case NachName:
        return stelle.GetBezeichnung(-1);
    case NachArt:
        return stelle.GetType();
    case NachVerantwortlichem:
        return stelle.GetVerantwortlicher();
    default:
        return {};
    }
}

// Stars are added only if StammSuche::Of took the trimmed text as the pattern itself: 'Nord*'
// becomes '*Nord*'. This comes before the comparison, because m_suche holds the completed pattern
// and the same entry would otherwise look new. An unchanged search answers 1 and spares the
// rebuild.
std::int32_t TKostStellen::SetSuchString(const PtString& text, bool imNamen) {
    const PtString gesucht = text.Trim();
    StammSuche suche = StammSuche::Of(gesucht);
    // What somebody writes as a pattern may stand anywhere.
    if (const bool istMuster = !gesucht.IsEmpty() && suche.muster == gesucht; istMuster) {
        if (!gesucht.StartsWith("*")) suche.muster = "*" + suche.muster;
        if (!gesucht.EndsWith("*")) suche.muster += "*";
    }
    if (suche == m_suche && imNamen == m_sucheImNamen) return 1;
    m_suche = suche;
    m_sucheImNamen = imNamen;
    return Rebuild();
}

Status TKostStellen::SetUserRestriction(const PtString& user) {
    m_user = user.IsEmpty() ? std::nullopt : std::optional(user);
    return Rebuild();
}

Status TKostStellen::SetCurrentUserRestriction() {
    const PtBase* base = m_kreis.GetMandantBase();
    // Leaves before m_user is touched, so the earlier restriction and set stay in force.
    if (!base) return Status::Failed;
    m_user = Sichtbeschraenkung(*base);
    return Rebuild();
}

// Numbers that the Verwaltung can't fetch count as neither, so the two sums may come to less than
// the size of the set.
void TKostStellen::GetStatistik(std::int32_t& einfache, std::int32_t& bereiche) const {
    einfache = bereiche = 0;
    for (const std::uint32_t nummer : Nummern()) {
        Ref<TKostStelle> stelle;
        if (Verwaltung().Get(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok())
            ++(stelle->IsBereich() ? bereiche : einfache);
    }
}

// -1 stands for number 0 or an empty set. A number that the set lacks gives its size, one past the
// last position.
std::int32_t TKostStellen::GetKStPosition(std::uint32_t nummer) const {
    if (nummer == 0 || Nummern().empty()) return -1;
    return static_cast<std::int32_t>(std::ranges::find(Nummern(), nummer) - Nummern().begin());
}

std::vector<StammAenderung> TKostStellen::GetDataChanges(const PtDate& seit, std::int32_t sortierung) const {
    std::vector<const Kostenstelle*> records;
    for (const Ref<TKostStelle>& stelle : Alle()) records.push_back(stelle->GetKostenstelle());
    return StammProtokoll(records, seit, sortierung, 2,
                          [](const Kostenstelle& record) { return record.m_ulType ? "B" : "KSt"; });
}

Status TKostStellen::CreateKostStelle(TKostStelle*& out, std::int32_t nummer) {
    return m_kreis.GetStellenVerwaltung()->CreateKostStelle(out, nummer);
}

// --- areas

Status TKostStellen::ChangeMembers(TKostStelle* bereich,
                                   const std::function<Status(Kostenstelle& record)>& change) {
    Kostenstelle* const record = bereich ? bereich->GetKostenstelle() : nullptr;
    if (!record) return Status::Failed;
    // With the client's note that the rights on its areas may have changed.
    JointUnitOfWork unit(m_kreis.GetRecord()->Base(), record->Base(), First::Own);
    // The change, the saving and the note on the Kostkreis depend on each other: the first failure
    // skips the rest and leaves the unit uncommitted.
    const Status changed = ChangeRecord(record, [&] {
        Status done = change(*record);
        if (done.Ok()) done = SaveRecord(record, record); // with what its mask has set so far
        return done.Ok() ? m_kreis.SetBereicheChanged() : done;
    });
    return changed.Ok() ? unit.Commit() : changed;
}

// Null for one that can't be a member.
Ref<TKostStelle> TKostStellen::FindKandidat(const TKostStelle& bereich, std::uint32_t nummer) const {
    Ref<TKostStelle> stelle;
    (void)Verwaltung().Get(stelle.Out(), static_cast<std::int32_t>(nummer));
    if (!stelle || !stelle->GetKostenstelle() || bereich.GetNummer() == nummer) return nullptr;
    // Also those that an automatic area has from before, and will have again when it is none any more.
    const std::vector<std::uint32_t> darunter = stelle->GetSubBereiche();
    // Otherwise areas could contain each other: if 900 lists 910 among its GetSubBereiche, 900
    // can't become a member of 910.
    return std::ranges::count(darunter, bereich.GetNummer()) ? nullptr : stelle;
}

Status TKostStellen::ExtendBereich(TKostStelle* bereich, std::uint32_t nummer) {
    const Ref<TKostStelle> stelle =
        bereich && bereich->IsBereich() ? FindKandidat(*bereich, nummer) : nullptr;
    if (!stelle) return Status::Failed;
    return ChangeMembers(bereich, [&](Kostenstelle& record) {
        // place counts the members with smaller numbers, which keeps an ascending list ascending:
        // 300 added to 100, 200, 400 gets place 2, before 400.
        std::int32_t place = 0;
        for (const Ref<Kostenstelle>& mitglied : record.m_setChildKST) {
            if (mitglied->m_ulNummer == nummer) return Status(Status::Done); // once is enough
            place += mitglied->m_ulNummer < nummer;
        }
        record.m_setChildKST.InsertBefore(place, *stelle->GetKostenstelle());
        return Status(Status::Done);
    });
}

Status TKostStellen::KontractBereich(TKostStelle* bereich, std::uint32_t nummer) {
    return ChangeMembers(bereich, [&](Kostenstelle& record) -> Status {
        for (const Ref<Kostenstelle>& mitglied : record.m_setChildKST) {
            // Returning at once matters, since Remove changes the list that the loop runs over.
            if (mitglied->m_ulNummer == nummer)
                return record.m_setChildKST.Remove(*mitglied) ? Status::Done : Status::Failed;
        }
        return Status::Failed;
    });
}

// Checks everything before changing anything: the first entry that can't be met goes into
// hindernis and the area stays as it is. An automatic area without intervals takes no list.
Status TKostStellen::SetMitglieder(TKostStelle& bereich, const std::vector<TKostStelle::Intervall>& liste,
                                   TKostStelle::Intervall& hindernis) {
    hindernis = {};
    if (!bereich.GetKostenstelle() || !bereich.IsBereich()) return Status::Failed;
    if (bereich.IsAutomatisch() && !bereich.GetIntervall()) return Status::Failed;
    std::set<std::uint32_t> nummern;
    for (const TKostStelle::Intervall& eintrag : liste) {
        // A span takes in plain cost centres only, a single number also an area: 100 to 199 passes
        // over area 150, while 150 to 150 takes it. The std::set drops duplicates and sorts.
        const auto darin = GetKStIntervall(eintrag.von, eintrag.bis, eintrag.von == eintrag.bis);
        nummern.insert(darin.begin(), darin.end());
        if (!darin.empty()) continue;
        hindernis = eintrag;
        return StelleFehlt;
    }
    std::vector<Ref<TKostStelle>> neue;
    for (const std::uint32_t nummer : nummern) {
        neue.push_back(FindKandidat(bereich, nummer));
        if (neue.back()) continue;
        hindernis = {nummer, nummer};
        return EnthaeltBereich;
    }
    // Intervals are kept as such only if there is a real span and no area is named; otherwise
    // spans are resolved into single members. 100 to 102 together with area 900 is stored as 100,
    // 101, 102 and 900, as far as they exist.
    const bool mitIntervallen =
        std::ranges::any_of(liste, [](const auto& eintrag) { return eintrag.von != eintrag.bis; }) &&
        std::ranges::none_of(neue, [](const auto& stelle) { return stelle->IsBereich(); });
    // neue is in ascending order, so a stored list with the same members in another order counts
    // as changed.
    const bool sindEs = mitIntervallen ? bereich.GetIntervallList() == liste
                                       : !bereich.GetIntervall() && bereich.GetKStChilds(m_kreis) == neue;
    if (sindEs) return Status::Done;
    return ChangeMembers(&bereich, [&](Kostenstelle& record) {
        constexpr std::int32_t ohneFilter = 0, alle = 1;
        bereich.SetBereichAutoFilterIndex(ohneFilter);
        bereich.SetTraegerFkt(mitIntervallen ? alle : 0);
        bereich.SetIntervall(mitIntervallen);
        bereich.SetIntervalle(mitIntervallen ? liste : std::vector<TKostStelle::Intervall>());
        // With intervals the list stays empty, so that old members don't count beside them.
        record.m_setChildKST.Clear();
        for (const Ref<TKostStelle>& stelle : neue)
            if (!mitIntervallen) record.m_setChildKST.Append(*stelle->GetKostenstelle());
        return Status(Status::Done);
    });
}

// Unlike SetMitglieder, goes on after a number that can't be added and reports it through
// hindernis; the rest is stored. drin holds back both present members and numbers named twice.
Status TKostStellen::AddMitglieder(TKostStelle& bereich, const std::vector<std::uint32_t>& nummern,
                                   const std::function<void(std::uint32_t nummer, Status warum)>& hindernis) {
    return ChangeMembers(&bereich, [&](Kostenstelle& record) {
        std::unordered_set<std::uint32_t> drin;
        for (const Ref<Kostenstelle>& mitglied : record.m_setChildKST) drin.insert(mitglied->m_ulNummer);
        for (const std::uint32_t nummer : nummern) {
            const Ref<TKostStelle> stelle = FindKandidat(bereich, nummer);
            if (!stelle)
                hindernis(nummer, Verwaltung().IsFreeNr(static_cast<std::int32_t>(nummer)) ? StelleFehlt
                                                                                           : EnthaeltBereich);
            else if (drin.insert(nummer).second)
                record.m_setChildKST.Append(*stelle->GetKostenstelle());
        }
        return Status(Status::Done);
    });
}

Status TKostStellen::GetExFromBereich(const TKostStelle* bereich, std::vector<TKostStellenItem>& out) const {
    out.clear();
    if (!bereich || !bereich->IsBereich()) return Status::Failed;
    if (bereich->IsAutomatisch()) return Status::Done;
    std::unordered_set<std::uint32_t> drin{bereich->GetNummer()};
    for (const Ref<TKostStelle>& mitglied : bereich->GetKStChilds(m_kreis))
        drin.insert(mitglied->GetNummer());
    for (const Ref<TKostStelle>& stelle : Alle()) {
        const bool nurAutomatisch = stelle->IsAutomatisch() && !stelle->GetIntervall();
        if (!nurAutomatisch && !drin.contains(stelle->GetNummer())) out.emplace_back(*stelle);
    }
    return Status::Done;
}

std::vector<Ref<TKostStelle>> TKostStellen::GetBereiche() const {
    std::vector<Ref<TKostStelle>> bereiche = Alle();
    std::erase_if(bereiche, [](const auto& stelle) { return !stelle->IsBereich(); });
    return bereiche;
}

std::vector<Ref<TKostStelle>> TKostStellen::FindBereicheWithKst(const TKostStelle& stelle) const {
    std::vector<Ref<TKostStelle>> bereiche = GetBereiche();
    std::erase_if(bereiche, [&](const auto& bereich) {
        // Looks at the stored member list only, so an area that reaches the cost centre just
        // through an interval or a sub-area isn't among them.
        return !stelle.GetKostenstelle() ||
               !bereich->GetKostenstelle()->m_setChildKST.Contains(*stelle.GetKostenstelle());
    });
    return bereiche;
}

std::vector<std::uint32_t> TKostStellen::GetKStIntervall(std::uint32_t von, std::uint32_t bis,
                                                         bool mitBereichen) const {
    // Asks the Verwaltung and not this set, so filter and search don't narrow the result.
    std::vector<std::uint32_t> nummern;
    for (const Ref<TKostStelle>& stelle : Verwaltung().Bereich(von, bis))
        if (mitBereichen || !stelle->IsBereich()) nummern.push_back(stelle->GetNummer());
    return nummern;
}

// Walks down with a stack instead of recursion. An area is pushed only when first reached, so the
// walk ends even where areas contain each other. Intervals are just collected on the way and
// checked afterwards, when durch is complete.
std::vector<TKostStellen::Doppelt> TKostStellen::ValidateBereich(const TKostStelle& bereich) const {
    std::vector<Doppelt> doppelte;
    std::map<std::uint32_t, std::uint32_t> durch; // the area that each cost centre was reached through
    std::vector<Ref<TKostStelle>> open;
    std::vector<std::pair<std::uint32_t, TKostStelle::Intervall>> intervalle; // by their area
    const auto enter = [&](const TKostStelle& eltern) {
        for (const Ref<TKostStelle>& mitglied :
             eltern.IsAutomatisch() ? std::vector<Ref<TKostStelle>>() : eltern.GetKStChilds(m_kreis)) {
            // durch is moved on to the latest parent, so each report links two successive ones. If
            // areas 10, 20 and 30 all hold 100 and are stacked in that order, 30 is taken first,
            // and the reports are 100 in 30 and 20, then 100 in 20 and 10.
            const auto [known, isNew] = durch.try_emplace(mitglied->GetNummer(), eltern.GetNummer());
            if (!isNew)
                doppelte.push_back(
                    {known->first, std::exchange(known->second, eltern.GetNummer()), eltern.GetNummer()});
            else if (mitglied->IsBereich())
                open.push_back(mitglied);
        }
        if (!eltern.GetIntervall()) return;
        for (const TKostStelle::Intervall& intervall : eltern.GetIntervallList())
            intervalle.emplace_back(eltern.GetNummer(), intervall);
    };
    enter(bereich);
    while (!open.empty()) {
        const Ref<TKostStelle> next = std::move(open.back());
        open.pop_back();
        enter(*next);
    }
    // An interval takes in cost centres that the area may hold through others, too.
    for (const auto& [eltern, intervall] : intervalle) {
        for (auto known = durch.lower_bound(intervall.von);
             known != durch.end() && known->first <= intervall.bis; ++known) {
            Ref<TKostStelle> stelle;
            (void)m_kreis.GetStellenVerwaltung()->Get(stelle.Out(), static_cast<std::int32_t>(known->first));
            if (stelle && !stelle->IsBereich() && known->second != eltern)
                doppelte.push_back({known->first, known->second, eltern});
        }
    }
    std::stable_sort(doppelte.begin(), doppelte.end(),
                     [](const Doppelt& a, const Doppelt& b) { return a.nummer < b.nummer; });
    return doppelte;
}

std::vector<TKostStellen::Doppelt> TKostStellen::ValidateBereiche() const {
    std::vector<Doppelt> alle;
    for (const std::uint32_t nummer : Nummern()) {
        Ref<TKostStelle> bereich;
        if (!m_kreis.GetStellenVerwaltung()->Get(bereich.Out(), static_cast<std::int32_t>(nummer)).Ok())
            continue;
        // What is double in a sub-area is reported for that area and again for the area above it,
        // because each one is checked with all that it holds.
        const std::vector<Doppelt> doppelte = ValidateBereich(*bereich);
        alle.insert(alle.end(), doppelte.begin(), doppelte.end());
    }
    std::stable_sort(alle.begin(), alle.end(),
                     [](const Doppelt& a, const Doppelt& b) { return a.nummer < b.nummer; });
    return alle;
}

} // namespace zerna
