#include "costcentres/kostenstellen.h"

#include "costcentres/stellenverwaltung.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "userguard/userguard.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <map>
#include <unordered_set>

TKostStellen::TKostStellen(TBasisKostKreis& kreis, std::int32_t erlaubt, const PtDate& datum)
    : m_kreis(kreis)
    , m_erlaubt(erlaubt == Einfache ? Abgerechnete | NichtAbgerechnete : erlaubt)
    , m_datum(datum) {}

const std::vector<Ref<TKostStelle>>& TKostStellen::Alle() const {
    return m_kreis.GetStellenVerwaltung()->Alle();
}

// --- what the set holds

bool TKostStellen::IsFilterAllowed(std::int32_t filter) const {
    if (filter == AlleArten) return (m_erlaubt & 3) == 3;
    if (filter == Einfache && (m_erlaubt == Abgerechnete || m_erlaubt == NichtAbgerechnete)) return false;
    return (m_erlaubt & filter) == filter;
}

Status TKostStellen::Filter(std::int32_t filter, const TKostStelle* position) {
    m_filter = (filter & 3) == 3 ? AlleArten : filter;
    m_suchText = {};
    m_suchNummer = 0;
    const Status built = Rebuild();
    Ref<TKostStelle> stelle;
    if (position) (void)Get(stelle.Out(), static_cast<std::int32_t>(position->GetNummer()), true, false);
    return built;
}

bool TKostStellen::IsInSet(const TKostStelle& stelle) const {
    if (m_filter == AlleArten || m_filter == 0) return true;
    if (m_filter == Bereiche) return stelle.IsBereich();
    if (stelle.IsBereich()) return false;
    const bool abgerechnet = m_datum.IsEmpty() ? stelle.IsAbgerechnet() : stelle.IsAbgerechnetPer(m_datum);
    return m_filter == Abgerechnete ? abgerechnet : m_filter == NichtAbgerechnete ? !abgerechnet : true;
}

bool TKostStellen::IsFound(const TKostStelle& stelle) const {
    if (stelle.GetNummer() < m_suchNummer) return false;
    if (m_suchText.IsEmpty()) return true;
    return (m_sucheImNamen ? stelle.GetBezeichnung(-1) : stelle.GetVerantwortlicher()).Matches(m_suchText);
}

Status TKostStellen::Rebuild() {
    std::vector<const TKostStelle*> stellen;
    for (const Ref<TKostStelle>& stelle : Alle()) {
        if (IsInSet(*stelle) && IsFound(*stelle) && (!m_user || stelle->HasUserRight(*m_user)))
            stellen.push_back(stelle.Get());
    }
    const auto text = [&](const TKostStelle& stelle) {
        return m_schluessel == NachName               ? stelle.GetBezeichnung(-1)
               : m_schluessel == NachVerantwortlichem ? stelle.GetVerantwortlicher()
                                                      : PtString();
    };
    if (m_schluessel != NachNummer) {
        std::stable_sort(stellen.begin(), stellen.end(), [&](const TKostStelle* a, const TKostStelle* b) {
            if (m_schluessel == NachArt) return a->GetType() < b->GetType();
            return text(*a) < text(*b);
        });
    }
    if (!m_aufsteigend) std::reverse(stellen.begin(), stellen.end());
    m_nummern.clear();
    for (const TKostStelle* stelle : stellen) m_nummern.push_back(stelle->GetNummer());
    return Status::Done;
}

Status TKostStellen::Sort(std::int32_t schluessel, bool aufsteigend) {
    m_schluessel = schluessel;
    m_aufsteigend = aufsteigend;
    return Rebuild();
}

std::int32_t TKostStellen::SetSuchString(const PtString& text, bool imNamen) {
    PtString muster = text.Trim();
    std::uint32_t nummer = 0;
    if (muster.Contains("*") || muster.Contains("?")) {
        if (!muster.StartsWith("*")) muster = "*" + muster;
    } else if (const auto zahl = ParseNumber32(muster); zahl && muster.Length() <= 8) {
        nummer = *zahl;
        muster = {};
    }
    if (!muster.IsEmpty() && !muster.EndsWith("*")) muster += "*";
    if (muster == m_suchText && nummer == m_suchNummer && imNamen == m_sucheImNamen) return 1;
    m_suchText = muster;
    m_suchNummer = nummer;
    m_sucheImNamen = imNamen;
    return Rebuild();
}

Status TKostStellen::SetUserRestriction(const PtString& user) {
    m_user = user.IsEmpty() ? std::nullopt : std::optional(user);
    return Rebuild();
}

Status TKostStellen::SetCurrentUserRestriction() {
    const PtBase* base = m_kreis.GetStammBase(StammKostenstellen);
    if (!base) return Status::Failed;
    m_user = QrvAskUserName(*base);
    if (!m_user->IsEmpty() && QrvGetAttributRight(*base, "Berechtigung für alle Kostenstellen", "KOST"))
        m_user.reset();
    return Rebuild();
}

void TKostStellen::GetStatistik(std::int32_t& einfache, std::int32_t& bereiche) const {
    einfache = bereiche = 0;
    TKostStellenVerwaltung& verwaltung = *m_kreis.GetStellenVerwaltung();
    for (const std::uint32_t nummer : m_nummern) {
        Ref<TKostStelle> stelle;
        if (verwaltung.Get(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok())
            ++(stelle->IsBereich() ? bereiche : einfache);
    }
}

std::int32_t TKostStellen::GetKStPosition(std::uint32_t nummer) const {
    if (nummer == 0 || m_nummern.empty()) return -1;
    return static_cast<std::int32_t>(std::find(m_nummern.begin(), m_nummern.end(), nummer) -
                                     m_nummern.begin());
}

// --- walking

Status TKostStellen::Get(TKostStelle*& out, std::int32_t nummer, bool positionieren, bool pruefen) {
    Ref<TKostStelle> stelle;
    const Status found = m_kreis.GetStellenVerwaltung()->Get(stelle.Out(), nummer);
    out = nullptr;
    if (!found.Ok()) return found;
    if (pruefen && !(IsInSet(*stelle) && IsFound(*stelle))) return Status::Failed;
    if (positionieren) {
        Ref<TObject> hier;
        const std::int32_t position = GetKStPosition(stelle->GetNummer());
        if (position >= 0 && position < GetCount()) (void)GetAt(hier.Out(), position);
    }
    out = stelle.Release();
    return Status::Done;
}

// Passes over cost centres that are gone or have left the set since it was built.
Status TKostStellen::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    while (position >= 0 && position < GetCount()) {
        const std::uint32_t nummer = m_nummern[static_cast<std::size_t>(position++)];
        TKostStelle* stelle = nullptr;
        if (!Get(stelle, static_cast<std::int32_t>(nummer), false, true).Ok()) continue;
        out = stelle;
        return Status::Done;
    }
    return Status::EndOfSet;
}

Status TKostStellen::GetNext(TObject*& out) {
    const Status next = TStammContent::GetNext(out);
    return next.IsEnd() ? Status(Status::Failed) : next == 1 ? Status(Status::Done) : next;
}

std::vector<StammAenderung> TKostStellen::GetDataChanges(const PtDate& seit, std::int32_t sortierung) const {
    std::vector<const Kostenstelle*> records;
    for (const Ref<TKostStelle>& stelle : Alle()) {
        if (seit.IsEmpty() || stelle->GetKostenstelle()->m_dateChangeDate >= seit)
            records.push_back(stelle->GetKostenstelle());
    }
    SortByAenderung(records, sortierung);
    std::vector<StammAenderung> aenderungen;
    for (const Kostenstelle* record : records)
        aenderungen.push_back(AenderungOf(*record, 2, record->m_ulType ? "B" : "KSt", record->m_ulNummer,
                                          record->m_strBezeichnung));
    return aenderungen;
}

// --- areas

Status TKostStellen::ChangeMembers(TKostStelle* bereich,
                                   const std::function<Status(Kostenstelle& record)>& change) {
    Kostenstelle* record = bereich ? bereich->GetKostenstelle() : nullptr;
    return ChangeRecord(record, [&] {
        const Status changed = change(*record);
        if (changed.Ok()) Stamp(*record, record->Base());
        return changed;
    });
}

Status TKostStellen::ExtendBereich(TKostStelle* bereich, std::uint32_t nummer) {
    Ref<TKostStelle> stelle;
    if (!bereich || !bereich->IsBereich() || bereich->GetNummer() == nummer) return Status::Failed;
    if (!m_kreis.GetStellenVerwaltung()->Get(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok() ||
        !stelle->GetKostenstelle())
        return Status::Failed;
    if (stelle->IsKStInSubRange(m_kreis, bereich->GetNummer())) return Status::Failed;
    return ChangeMembers(bereich, [&](Kostenstelle& record) {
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
            if (mitglied->m_ulNummer == nummer)
                return record.m_setChildKST.Remove(*mitglied) ? Status::Done : Status::Failed;
        }
        return Status::Failed;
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
        return !stelle.GetKostenstelle() ||
               !bereich->GetKostenstelle()->m_setChildKST.Contains(*stelle.GetKostenstelle());
    });
    return bereiche;
}

std::vector<std::uint32_t> TKostStellen::GetKStIntervall(std::uint32_t von, std::uint32_t bis,
                                                         bool mitBereichen) const {
    std::vector<std::uint32_t> nummern;
    for (const Ref<TKostStelle>& stelle : Alle()) {
        const std::uint32_t nummer = stelle->GetNummer();
        if (von <= nummer && nummer <= bis && (mitBereichen || !stelle->IsBereich()))
            nummern.push_back(nummer);
    }
    return nummern;
}

std::vector<TKostStellen::Doppelt> TKostStellen::ValidateBereich(const TKostStelle& bereich) const {
    std::vector<Doppelt> doppelte;
    std::map<std::uint32_t, std::uint32_t> durch; // the area that each cost centre was reached through
    std::vector<Ref<TKostStelle>> open;
    const auto enter = [&](const TKostStelle& eltern) {
        for (const Ref<TKostStelle>& mitglied :
             eltern.IsAutomatisch() ? std::vector<Ref<TKostStelle>>() : eltern.GetKStChilds(m_kreis)) {
            const auto [known, isNew] = durch.try_emplace(mitglied->GetNummer(), eltern.GetNummer());
            if (!isNew)
                doppelte.push_back(
                    {known->first, std::exchange(known->second, eltern.GetNummer()), eltern.GetNummer()});
            else if (mitglied->IsBereich())
                open.push_back(mitglied);
        }
        // An interval takes in cost centres that the area may hold through others already.
        for (const TKostStelle::Intervall& intervall :
             eltern.GetIntervall() ? eltern.GetIntervallList() : std::vector<TKostStelle::Intervall>()) {
            for (auto known = durch.lower_bound(intervall.von);
                 known != durch.end() && known->first <= intervall.bis; ++known) {
                Ref<TKostStelle> stelle;
                (void)m_kreis.GetStellenVerwaltung()->Get(stelle.Out(),
                                                          static_cast<std::int32_t>(known->first));
                if (stelle && !stelle->IsBereich() && known->second != eltern.GetNummer())
                    doppelte.push_back({known->first, known->second, eltern.GetNummer()});
            }
        }
    };
    enter(bereich);
    while (!open.empty()) {
        const Ref<TKostStelle> next = std::move(open.back());
        open.pop_back();
        enter(*next);
    }
    std::stable_sort(doppelte.begin(), doppelte.end(),
                     [](const Doppelt& a, const Doppelt& b) { return a.nummer < b.nummer; });
    return doppelte;
}

std::vector<TKostStellen::Doppelt> TKostStellen::ValidateBereiche() const {
    std::vector<Doppelt> alle;
    for (const std::uint32_t nummer : m_nummern) {
        Ref<TKostStelle> bereich;
        if (!m_kreis.GetStellenVerwaltung()->Get(bereich.Out(), static_cast<std::int32_t>(nummer)).Ok())
            continue;
        const std::vector<Doppelt> doppelte = ValidateBereich(*bereich);
        alle.insert(alle.end(), doppelte.begin(), doppelte.end());
    }
    std::stable_sort(alle.begin(), alle.end(),
                     [](const Doppelt& a, const Doppelt& b) { return a.nummer < b.nummer; });
    return alle;
}
