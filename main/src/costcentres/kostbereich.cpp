// Areas: whom an automatic one selects, and the cost centres that any area stands for.

#include "costcentres/kostenstelle.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <unordered_set>

inline namespace zerna {

bool MatchAbgerechnetFilter(Abrechnung modus, const PtDate& von, const PtDate& bis, bool abgerechnet,
                            const PtDate& abgerechnetAm) {
    switch (modus) {
    case Abrechnung::NichtAbgerechnet:
        return !abgerechnet;
    case Abrechnung::Abgerechnet:
        return abgerechnet;
    case Abrechnung::NichtAbgerechnetPer:
        // Still open at the end of the span counts as open: closed on 31 December passes for a
        // span up to 30 June, but not for one up to 31 December. Without either date a closed one
        // doesn't pass.
        return !abgerechnet || (!abgerechnetAm.IsEmpty() && !bis.IsEmpty() && bis < abgerechnetAm);
    case Abrechnung::AbgerechnetPer:
        // Closed by the start of the span. One closed within it, say on 15 June for 1 to 30 June,
        // passes neither here nor in the case above. A missing date counts as closed.
        return abgerechnet && (abgerechnetAm.IsEmpty() || von.IsEmpty() || von >= abgerechnetAm);
    default:
        // Alle and Keine both end up here and hold nobody back.
        return true;
    }
}

// "Team Nord" and "teamnord" are the same, and so are two empty names.
bool IsSameNameNoBlanks(const PtString& a, const PtString& b) {
    const auto ohneBlanks = [](PtString name) {
        name.Remove(" ");
        return name.ToLower();
    };
    return ohneBlanks(a) == ohneBlanks(b);
}

namespace {

// Values of BereichAutoFilterIndex. 0 stands for intervals, see SetBereichAutoFilterIndex.
constexpr std::int32_t gleicherVerantwortlicher = 2;
constexpr std::int32_t mehrfachauswahl = 3;

// Numbers as GetTraegerFkt gives them. Those without a case become Keine, which filters nobody. 6
// and 7 are the two that depend on dates; WaehltPerDatum tests for the same numbers and has to
// change with them.
Abrechnung ModusOf(std::int32_t traegerFkt) {
    switch (traegerFkt) {
    case 1:
        return Abrechnung::Alle;
    case 2:
        return Abrechnung::NichtAbgerechnet;
    case 3:
        return Abrechnung::Abgerechnet;
    case 6:
        return Abrechnung::NichtAbgerechnetPer;
    case 7:
        return Abrechnung::AbgerechnetPer;
    default:
        return Abrechnung::Keine;
    }
}

// Whom an automatic area admits. Its description is read once for all candidates.
class Zulassung {
public:
    Zulassung(const TKostStelle& bereich, const PtDate& von, const PtDate& bis)
        : m_modus(ModusOf(bereich.GetTraegerFkt()))
        , m_von(von)
        , m_bis(bis)
        , m_filter(bereich.GetBereichAutoFilterIndex())
        , m_verantwortlicher(bereich.GetVerantwortlicher())
        , m_mitIntervallen(bereich.GetIntervall())
        , m_intervalle(bereich.GetIntervallList()) {
        // m_kategorien stays empty in the other modes. That is allowed because IsInAuswahl, which
        // indexes it, is asked in this mode alone.
        if (m_filter != mehrfachauswahl) return;
        TKostStelle::Mehrfachauswahl auswahl;
        (void)bereich.GetAutoRangeMultipleSelection(auswahl);
        // Where the stored selection can't be read, `auswahl` is still empty, and an empty
        // selection admits nobody.
        m_nurVerantwortlicher = auswahl.verantwortlicher;
        for (const PtString& nummern : auswahl.kategorien) {
            // "3;7" admits category 3 or 7. An empty text becomes an empty list, which stands for
            // any category.
            m_kategorien.push_back(nummern.IsEmpty() ? std::vector<PtString>() : nummern.Split(';'));
            m_mitKategorien |= !nummern.IsEmpty();
        }
    }

    bool operator()(const TKostStelle& stelle) const {
        // Automatic areas therefore have no areas among their members, and a walk through the tree
        // ends at them.
        if (stelle.IsBereich()) return false;
        PtDate abgerechnetAm(0);
        const bool abgerechnet = stelle.GetAbgerechnet(abgerechnetAm);
        if (!MatchAbgerechnetFilter(m_modus, m_von, m_bis, abgerechnet, abgerechnetAm)) return false;
        if (m_filter == gleicherVerantwortlicher &&
            !IsSameNameNoBlanks(stelle.GetVerantwortlicher(), m_verantwortlicher))
            return false;
        if (m_filter == mehrfachauswahl && !IsInAuswahl(stelle)) return false;
        // With intervals switched on but none entered nobody is admitted, as no interval can
        // match.
        return !m_mitIntervallen || IsInIntervall(stelle.GetNummer());
    }

private:
    bool IsInIntervall(std::uint32_t nummer) const {
        return std::any_of(m_intervalle.begin(), m_intervalle.end(),
                           [&](const TKostStelle::Intervall& intervall) {
                               // Both ends belong to it: 100-199 admits 199, but not 200.
                               return intervall.von <= nummer && nummer <= intervall.bis;
                           });
    }

    // A selection that says nothing selects nobody.
    bool IsInAuswahl(const TKostStelle& stelle) const {
        // A wish for the same responsible person says nothing while the area has none itself; then
        // at least one category has to be chosen.
        const bool mitVerantwortlichem = m_nurVerantwortlicher && !m_verantwortlicher.IsEmpty();
        if (!mitVerantwortlichem && !m_mitKategorien) return false;
        for (std::int32_t i = 0; i < TKostStelle::Kategorien; ++i) {
            // All categories with a list have to match, each by one of its numbers. The comparison
            // is one of texts, so an entry "03" wouldn't match category 3.
            const std::vector<PtString>& nummern = m_kategorien[static_cast<std::size_t>(i)];
            if (!nummern.empty() && std::find(nummern.begin(), nummern.end(),
                                              PtString(stelle.GetKostCategory(i))) == nummern.end())
                return false;
        }
        // Where categories are chosen and the area's own name is empty, this admits just those
        // whose name is empty, too.
        return !m_nurVerantwortlicher || IsSameNameNoBlanks(stelle.GetVerantwortlicher(), m_verantwortlicher);
    }

    Abrechnung m_modus;
    PtDate m_von, m_bis;
    std::int32_t m_filter;
    PtString m_verantwortlicher;
    bool m_mitIntervallen;
    std::vector<TKostStelle::Intervall> m_intervalle;
    std::vector<std::vector<PtString>> m_kategorien; // admitted numbers by category, none for any
    bool m_mitKategorien = false;
    bool m_nurVerantwortlicher = false;
};

// Calls `each` for everybody below an area, areas before their members, in the order of the lists and each
// once. `admit` may refuse a member of an area, with all that is below it.
template<class F, class G>
void ForAllBelow(const TKostStelle& bereich, TBasisKostKreis& kreis, const PtDate& von, const PtDate& bis,
                 F each, G admit) {
    std::vector<Ref<TKostStelle>> open;
    const auto enter = [&](const TKostStelle& eltern, std::vector<Ref<TKostStelle>> mitglieder) {
        // Pushed in reverse, as the stack gives back the last one first. For the members A and B,
        // A comes out first, and what is below A is pushed on top of B and so comes before it.
        for (auto mitglied = mitglieder.rbegin(); mitglied != mitglieder.rend(); ++mitglied) {
            if (admit(eltern, **mitglied)) open.push_back(std::move(*mitglied));
        }
    };
    // The area itself counts as seen, so one that contains itself through others is neither
    // reported nor entered again.
    std::unordered_set<std::uint32_t> seen{bereich.GetNummer()};
    enter(bereich, bereich.GetKStChilds(kreis, von, bis));
    while (!open.empty()) {
        const Ref<TKostStelle> stelle = std::move(open.back());
        open.pop_back();
        // Marked when taken from the stack, not when pushed. Somebody listed both in an earlier
        // area and directly behind it is thus reported at the earlier place. One that `admit`
        // refused below one area can still come in through another.
        if (!seen.insert(stelle->GetNummer()).second) continue;
        each(stelle);
        if (stelle->IsBereich()) enter(*stelle, stelle->GetKStChilds(kreis, von, bis));
    }
}

constexpr auto jeden = [](const TKostStelle&, const TKostStelle&) { return true; };

// Sorted by number, since the walk gives them in the order of the tree. The items are allocated
// here and go over to whoever takes the pointers.
template<class Item> std::vector<Item*> SortedItems(std::vector<Ref<TKostStelle>> stellen) {
    std::sort(stellen.begin(), stellen.end(),
              [](const auto& a, const auto& b) { return a->GetNummer() < b->GetNummer(); });
    std::vector<Item*> items;
    for (const auto& stelle : stellen) items.push_back(new Item(*stelle));
    return items;
}

} // namespace

// --- the description of an automatic area

std::int32_t TKostStelle::GetTraegerFkt() const {
    // The number lies in the flags from bit 4 on, so 3 is kept as 0x30. A cost centre that is no
    // area answers 0, whatever its flags say.
    return IsBereich() ? static_cast<std::int32_t>((Get().m_ulFlags & TraegerFkt) >> 4) : 0;
}

void TKostStelle::SetTraegerFkt(std::int32_t funktion) {
    // Negative numbers clear the field. The mask cuts off what doesn't fit, so that neighbouring
    // flags stay as they are.
    if (IsBereich())
        SetFlags(TraegerFkt, funktion > -1 ? static_cast<std::uint32_t>(funktion) << 4 & TraegerFkt : 0);
}

bool TKostStelle::WaehltPerDatum(TBasisKostKreis& kreis) const {
    const auto perDatum = [](const TKostStelle& bereich) {
        return bereich.GetTraegerFkt() == 6 || bereich.GetTraegerFkt() == 7;
    };
    // Areas below count as well, because their members are part of this one's list. One that can't
    // be found is passed over.
    return perDatum(*this) || std::ranges::any_of(GetSubBereiche(), [&](std::uint32_t nummer) {
               Ref<TKostStelle> bereich;
               return kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
                      perDatum(*bereich);
           });
}

void TKostStelle::SetBereichAutoFilterIndex(std::int32_t index) {
    if (!m_record || m_record->BereichAutoFilterIndex == index) return;
    // Index 0 and the interval flag mean the same thing and have to change together: Zulassung
    // tests the flag, not the index.
    SetIntervall(index == 0);
    Change(&Kostenstelle::BereichAutoFilterIndex, index);
}

Status TKostStelle::GetAutoRangeMultipleSelection(Mehrfachauswahl& out) const {
    // A selection that was set but not stored yet goes before the memo. `out` is filled before
    // anything can fail, so callers that ignore the status get an empty selection.
    out = m_auswahl.value_or(Mehrfachauswahl());
    Ref<Notiz> notiz;
    QZXMLTree tree;
    // An area without a memo has nothing selected, which is no failure.
    if (m_auswahl || !Get().m_odNotiz.Get(notiz.Out()).Ok()) return Status::Done;
    const Status read =
        tree.ReadStored(notiz->m_strText, "Die Auswahl des Bereichs " + PtString(GetNummer()));
    if (!read.Ok()) return read;
    for (std::int32_t i = 0; i < Kategorien; ++i) {
        out.kategorien[i] = tree.Get("StoreString" + PtString(i + 1));
        // Such an entity left in an otherwise empty text would make the category look chosen, with
        // a number that nobody has.
        out.kategorien[i].Remove("&nbsp;");
    }
    out.verantwortlicher = tree.Get("Responsible") == "true";
    return Status::Done;
}

void TKostStelle::SetAutoRangeMultipleSelection(const Mehrfachauswahl& auswahl) {
    Mehrfachauswahl bisher;
    // If the stored selection can't be read, the new one isn't taken, so the memo isn't
    // overwritten. An equal one doesn't mark the area as modified.
    if (!m_record || !GetAutoRangeMultipleSelection(bisher).Ok() || bisher == auswahl) return;
    m_auswahl = auswahl;
    m_modified = true;
}

// The selection lies in a memo beside the cost centre, made when first needed.
Status TKostStelle::StoreAuswahl() {
    // Nothing was set, so the memo keeps what it has.
    if (!m_auswahl) return Status::Done;
    QZXMLTree tree("Settings");
    for (std::int32_t i = 0; i < Kategorien; ++i)
        tree.GetRootItem()->AddItem("StoreString" + PtString(i + 1), m_auswahl->kategorien[i]);
    tree.GetRootItem()->AddItem("Responsible", m_auswahl->verantwortlicher ? "true" : "false");
    Ref<Notiz> notiz;
    if (!m_record->m_odNotiz.Get(notiz.Out()).Ok()) {
        notiz = MakeRef<Notiz>(m_record->Base());
        m_record->m_odNotiz.SetReference(notiz.Get());
    }
    // The text has to be complete before the memo is stored; if writing it fails, Store isn't
    // called.
    const Status written = tree.WriteText(notiz->m_strText);
    return written.Ok() ? notiz->Store() : written;
}

// Older programs counted the modes from 0, kept one of them as a flag, and from mode 2 on selected by a
// single value, which the area itself has in one of the first three categories.
Status TKostStelle::KonvertiereAuswahl() {
    constexpr std::uint32_t alsFlag = 0x8;
    // AuswahlKonvertiert makes this happen once. A second pass would count up modes that are
    // already in the new numbering.
    if (!IsAutomatisch() || Get().m_ulFlags & AuswahlKonvertiert) return Status::Done;
    return ChangeRecord(m_record.Get(), [&] {
        Kostenstelle& record = *m_record;
        std::int32_t& modus = record.BereichAutoFilterIndex;
        // The order decides where several apply: intervals go before the old flag, and the flag
        // before the old number, which is read last.
        if (GetIntervall()) {
            modus = 0;
        } else if (record.m_ulFlags & alsFlag) {
            modus = gleicherVerantwortlicher;
        } else if (modus < 2) {
            // 0 becomes 1 and 1 becomes 2.
            ++modus;
        } else {
            m_auswahl.emplace();
            // Modes 2 to 4 select by the first to third category: mode 3 with 7 in the second one
            // becomes the text "7" in kategorien[1]. From 5 on the selection stays empty and
            // admits nobody.
            if (modus < 5) m_auswahl->kategorien[modus - 2] = PtString(record.m_ulKostCategory[modus - 2]);
            // These numbers described whom to select. They are copied above first, as they are
            // lost here.
            std::fill_n(record.m_ulKostCategory, 3, 0);
            modus = mehrfachauswahl;
        }
        record.m_ulFlags = (record.m_ulFlags & ~alsFlag) | AuswahlKonvertiert;
        const Status stored = StoreAuswahl();
        // From now on the memo is read again. For modes without a selection StoreAuswahl has left
        // it alone.
        m_auswahl.reset();
        return stored;
    });
}

// --- intervals

void TKostStelle::SetIntervall(bool an) {
    if (IsBereich()) SetFlag(MitIntervallen, an);
}

// "100-199;500-500"
std::vector<TKostStelle::Intervall> TKostStelle::GetIntervallList() const {
    std::vector<Intervall> intervalle;
    for (const PtString& teil : Get().m_mapPropDataExt.Text(1).Split(';')) {
        const std::int32_t strich = teil.Find("-");
        // Parts without a dash are skipped. That covers the empty text of an area that has no
        // intervals.
        if (strich < 0) continue;
        intervalle.push_back({static_cast<std::uint32_t>(teil.Left(strich).ToInt()),
                              static_cast<std::uint32_t>(teil.Mid(strich + 1).ToInt())});
    }
    return intervalle;
}

void TKostStelle::SetIntervalle(std::vector<Intervall> intervalle) {
    // Kept in order of their starts, equal starts as they were entered. Positions can therefore
    // shift with each change, and an index from before it may mean another interval.
    std::stable_sort(intervalle.begin(), intervalle.end(),
                     [](const Intervall& a, const Intervall& b) { return a.von < b.von; });
    PtString text;
    for (const Intervall& intervall : intervalle)
        AddPart(text, PtString(intervall.von) + "-" + intervall.bis);
    // Without intervals the entry is removed rather than kept as an empty text. The area counts as
    // modified where the map reports a change.
    m_modified |=
        text.IsEmpty() ? m_record->m_mapPropDataExt.Remove(1) : m_record->m_mapPropDataExt.Set(1, text);
}

Status TKostStelle::AddIntervall(const Intervall& intervall) {
    if (!m_record) return Status::Failed;
    std::vector<Intervall> intervalle = GetIntervallList();
    // Overlaps aren't refused here; CheckIntervallForOverlap answers that question for the caller.
    intervalle.push_back(intervall);
    SetIntervalle(std::move(intervalle));
    return SaveDBObj();
}

Status TKostStelle::SetIntervall(std::int32_t index, const Intervall& intervall) {
    std::vector<Intervall> intervalle = GetIntervallList();
    if (index < 0 || index >= std::ssize(intervalle)) return Status::Failed;
    intervalle[static_cast<std::size_t>(index)] = intervall;
    // A new start can move the interval to another place in the list. GetIntervallSortedIndex
    // finds it again.
    SetIntervalle(std::move(intervalle));
    return SaveDBObj();
}

std::int32_t TKostStelle::RemoveIntervall(std::int32_t index) {
    std::vector<Intervall> intervalle = GetIntervallList();
    // 1 stands for an index out of range; otherwise the answer is the status of saving.
    if (index < 0 || index >= std::ssize(intervalle)) return 1;
    intervalle.erase(intervalle.begin() + index);
    SetIntervalle(std::move(intervalle));
    return SaveDBObj();
}

bool TKostStelle::GetIntervallForKSt(std::uint32_t nummer, Intervall& out) const {
    if (!GetIntervall()) return false;
    for (const Intervall& intervall : GetIntervallList()) {
        // Where intervals overlap, the one with the lowest start wins, as the list is stored in
        // that order.
        if (nummer < intervall.von || nummer > intervall.bis) continue;
        out = intervall;
        return true;
    }
    return false;
}

std::int32_t TKostStelle::CheckIntervallForOverlap(std::uint32_t von, std::uint32_t bis,
                                                   std::int32_t ausser) const {
    const std::vector<Intervall> intervalle = GetIntervall() ? GetIntervallList() : std::vector<Intervall>();
    for (std::int32_t i = 0; i < std::ssize(intervalle); ++i) {
        const Intervall& intervall = intervalle[static_cast<std::size_t>(i)];
        // Two intervals overlap where each starts no later than the other ends: 100-199 and
        // 150-250 do, and so do 100-199 and 199-250, but not 100-199 and 200-250. `ausser` leaves
        // out the interval being edited, which would otherwise collide with itself.
        if (i != ausser && intervall.von <= bis && von <= intervall.bis) return i;
    }
    return -1;
}

std::int32_t TKostStelle::GetIntervallSortedIndex(std::uint32_t von, std::uint32_t bis) const {
    const std::vector<Intervall> intervalle = GetIntervall() ? GetIntervallList() : std::vector<Intervall>();
    // Both ends have to be equal; an interval that merely contains these numbers isn't found.
    const auto found = std::find(intervalle.begin(), intervalle.end(), Intervall{von, bis});
    return found == intervalle.end() ? -1 : static_cast<std::int32_t>(found - intervalle.begin());
}

// --- members

std::vector<Ref<TKostStelle>> TKostStelle::GetKStChilds(TBasisKostKreis& kreis, const PtDate& von,
                                                        const PtDate& bis) const {
    std::vector<Ref<TKostStelle>> mitglieder;
    TKostStellenVerwaltung& verwaltung = *kreis.GetStellenVerwaltung();
    // An automatic area goes by its description alone and ignores stored members. The dates matter
    // in this branch and not for a fixed list.
    if (IsAutomatisch()) {
        const Zulassung zugelassen(*this, von, bis);
        for (const Ref<TKostStelle>& stelle : verwaltung.Alle()) {
            if (zugelassen(*stelle)) mitglieder.push_back(stelle);
        }
        return mitglieder;
    }
    for (const Ref<Kostenstelle>& record : Get().m_setChildKST) {
        Ref<TKostStelle> stelle;
        // A stored member that can't be found is left out without a message.
        if (verwaltung.Get(stelle.Out(), static_cast<std::int32_t>(record->m_ulNummer)).Ok())
            mitglieder.push_back(std::move(stelle));
    }
    return mitglieder;
}

std::vector<Ref<TKostStelle>> TKostStelle::GetUnterKSt(TBasisKostKreis& kreis, const PtDate& von,
                                                       const PtDate& bis) const {
    std::vector<Ref<TKostStelle>> stellen;
    const auto collect = [&](const Ref<TKostStelle>& stelle) {
        if (!stelle->IsBereich()) stellen.push_back(stelle);
    };
    // Areas are resolved to what is below them and don't appear themselves. Somebody in several
    // areas comes once.
    ForAllBelow(*this, kreis, von, bis, collect, jeden);
    return stellen;
}

const std::vector<std::uint32_t>& TKostStelle::GetUnterKStListNr(TBasisKostKreis& kreis, const PtDate& von,
                                                                 const PtDate& bis) const {
    // The selection of an automatic area lies in a memo.
    const auto stand = Stammstand::Of<Kostenstelle, Notiz>(kreis.GetStammort(StammKostenstellen));
    // The list holds for one state of the stored data and one pair of dates. It is replaced in
    // place, so a reference from an earlier call shows the new numbers after a call with other
    // dates.
    if (m_nummern && m_nummern->stand == stand && m_nummern->von == von && m_nummern->bis == bis)
        return m_nummern->nummern;
    m_nummern = Nummern{stand, von, bis, {}};
    for (const Ref<TKostStelle>& stelle : GetUnterKSt(kreis, von, bis))
        m_nummern->nummern.push_back(stelle->GetNummer());
    return m_nummern->nummern;
}

Status TKostStelle::GetFullKstList(TPtrList& out, TBasisKostKreis& kreis) const {
    for (TKostStellenItem* item : SortedItems<TKostStellenItem>(GetUnterKSt(kreis))) out.AddTail(item);
    return Status::Done;
}

Status TKostStelle::GetFullKStListExtSorted(TPtrSortList& out, TBasisKostKreis& kreis, const PtDate& von,
                                            const PtDate& bis) const {
    for (TKostStellenItemExt* item : SortedItems<TKostStellenItemExt>(GetUnterKSt(kreis, von, bis)))
        out.AddSorted(item);
    return Status::Done;
}

Status TKostStelle::GetFullKStListExt(TPtrList& out, TBasisKostKreis& kreis, bool abgerechnet) const {
    std::vector<Ref<TKostStelle>> stellen;
    const auto collect = [&](const Ref<TKostStelle>& stelle) {
        if (!stelle->IsBereich()) stellen.push_back(stelle);
    };
    const auto admit = [&](const TKostStelle& eltern, const TKostStelle& mitglied) {
        // Directly below an automatic area `abgerechnet` decides: true gives the closed members,
        // false the open ones.
        if (&eltern == this && IsAutomatisch()) return mitglied.IsAbgerechnet() == abgerechnet;
        // Further down, an automatic area has made its own choice and its members pass. A fixed
        // list passes on just its open ones.
        return eltern.IsAutomatisch() || !mitglied.IsAbgerechnet();
    };
    // A fixed area asked for closed ones gives an empty list.
    if (IsAutomatisch() || !abgerechnet) ForAllBelow(*this, kreis, PtDate(0), PtDate(0), collect, admit);
    for (TKostStellenItemExt* item : SortedItems<TKostStellenItemExt>(std::move(stellen))) out.AddTail(item);
    return Status::Done;
}

std::vector<std::uint32_t> TKostStelle::GetSubBereiche() const {
    std::vector<std::uint32_t> bereiche;
    std::unordered_set<std::uint32_t> seen{GetNummer()};
    // Works on the records, so no unit is needed. Automatic areas admit no areas, so following
    // stored members is enough. The record may be null, which the test in the loop catches.
    std::vector<Ref<Kostenstelle>> open{m_record};
    while (!open.empty()) {
        const Ref<Kostenstelle> bereich = std::move(open.back());
        open.pop_back();
        if (!bereich) continue;
        for (const Ref<Kostenstelle>& record : bereich->m_setChildKST) {
            // A type of 0 is no area. Numbers already seen are passed over, which ends circles
            // between areas.
            if (!record->m_ulType || !seen.insert(record->m_ulNummer).second) continue;
            bereiche.push_back(record->m_ulNummer);
            open.push_back(record);
        }
    }
    return bereiche;
}

bool TKostStelle::IsKStInSubRange(TBasisKostKreis& kreis, std::uint32_t nummer) const {
    bool found = false;
    ForAllBelow(
        *this, kreis, PtDate(0), PtDate(0),
        [&](const Ref<TKostStelle>& stelle) { found |= stelle->GetNummer() == nummer; }, jeden);
    return found;
}

void TKostStelleExt::ClearUnterKStList() {
    m_mitglieder.clear();
    // The stored data doesn't change with this list, so GetUnterKStListNr wouldn't notice that its
    // numbers are out of date.
    m_nummern.reset();
}

Status TKostStelleExt::AddUnterKSt(TKostStelle* stelle) {
    if (!stelle) return Status::Failed;
    m_nummern.reset();
    m_mitglieder.push_back(Ref<TKostStelle>::Hold(stelle));
    return Status::Done;
}

std::vector<Ref<TKostStelle>> TKostStelleExt::GetKStChilds(TBasisKostKreis& kreis, const PtDate&,
                                                           const PtDate&) const {
    // With no members added, the number Gesamt stands for all cost centres that aren't areas,
    // while another number gives an empty list. The dates play no part.
    if (!m_mitglieder.empty() || m_nummer != Gesamt) return m_mitglieder;
    std::vector<Ref<TKostStelle>> stellen = kreis.GetStellenVerwaltung()->Alle();
    std::erase_if(stellen, [](const auto& stelle) { return stelle->IsBereich(); });
    return stellen;
}

} // namespace zerna
