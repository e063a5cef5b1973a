/*
 * Keeps the keys that tell who gets the postings without a cost centre: a record has a source, a
 * range of accounts, a stage and rules by date. A key object wraps such a record, passes changes
 * of its rules on and notes in m_changed whether there is something to save, which SaveDBObj then
 * writes while the record is locked. Lookup, creation and alignment work on one list per unit and
 * rely on its order. Changes to several keys run in a unit of work that is committed last, so a
 * failure returns before that.
 */
#include "postings/verteilung.h"

#include "project/basiskostkreis.h"
#include "rows/kostzeile.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <array>
#include <tuple>

inline namespace zerna {

namespace {

// Accounts are doubles, so they are compared with a tolerance far below the step of 1 between
// neighbours: 4000 and 4000.005 are the same, 4000 and 4001 are not.
constexpr double gleichesKonto = 0.01;

bool IsSame(double konto, double anderes) {
    return std::abs(konto - anderes) <= gleichesKonto;
}

// A record for a single account may have no end, and its first account then counts as the last.
double LetztesKonto(const Kostverteilung& record) {
    return IsNull(record.m_dKontoBis) ? record.m_dKonto : record.m_dKontoBis;
}

// The end never lies before the start: a record from 4000 to 3000 gives 4000 to 4000. A
// sub-account that is nearly 0 becomes exactly 0, as it is compared with == later.
Verteilkonten KontenOf(const Kostverteilung& record) {
    return {record.m_nIntegrationsKz, record.m_dKonto, std::max(record.m_dKonto, LetztesKonto(record)),
            IsNull(record.m_dUnterkonto) ? 0 : record.m_dUnterkonto};
}

PtString QuelleText(std::int32_t quelle) {
    constexpr std::array<const char*, 3> texte{"FIBU", "LOHN", "Unterkonto"};
    return quelle >= 0 && quelle < std::ssize(texte) ? texte[static_cast<std::size_t>(quelle)] : "";
}

// Each of these accounts has a key among the others, which are in order.
bool IsGedeckt(const Verteilkonten& konten, const std::vector<Verteilkonten>& andere) {
    // `offen` is the first account not covered so far. For 4000 to 4010 and the others 4000 to
    // 4005 and 4006 to 4010 it goes from 4000 to 4006 to 4011, which lies past the end, so all are
    // covered. Were the second 4007 to 4010, it would begin behind 4006 and `offen` would stop
    // there. Out of order, a later range would come up too early and be passed over.
    double offen = konten.von;
    for (const Verteilkonten& each : andere)
        if (each.Beruehrt(konten) && each.von <= offen + gleichesKonto) offen = std::max(offen, each.bis + 1);
    return offen > konten.bis + gleichesKonto;
}

} // namespace

// --- accounts

bool Verteilkonten::Beruehrt(const Verteilkonten& andere) const {
    // Two ranges meet if each begins no later than the other ends: 4000 to 4010 meets 4010 to
    // 4020, but not 4011 to 4020. Sub-accounts separate keys only for the source that is defined
    // by them.
    return quelle == andere.quelle &&
           (quelle != TKostVerteilung::MitUnterkonto || unterkonto == andere.unterkonto) &&
           von <= andere.bis + gleichesKonto && andere.von <= bis + gleichesKonto;
}

PtString Verteilkonten::GetText() const {
    PtString text = QuelleText(quelle) + " " + von;
    if (bis > von) text += PtString(" - ") + bis;
    if (unterkonto) text += PtString("/") + unterkonto;
    return text;
}

// --- a key

Status TKostVerteilung::SaveDBObj(TransKontext*) {
    // The caller has to hold the lock. Without a change SaveRecord gets no record as its second
    // argument, and after a failure m_changed stays set, so that the next attempt still knows of
    // the change.
    if (!IsLocked(m_record.Get())) return Status::Failed;
    const Status saved = SaveRecord(m_record.Get(), m_changed ? m_record.Get() : nullptr);
    if (saved.Ok()) m_changed = false;
    return saved;
}

double TKostVerteilung::GetBisKonto() const {
    return LetztesKonto(*m_record);
}

double TKostVerteilung::GetUnterKonto() const {
    return GetKonten().unterkonto;
}

Verteilkonten TKostVerteilung::GetKonten() const {
    return KontenOf(*m_record);
}

// Setting the same stage again is no change, and `|=` keeps a change noted earlier.
void TKostVerteilung::SetStufe(std::uint32_t stufe) {
    m_changed |= m_record->m_ulStufe != stufe;
    m_record->m_ulStufe = stufe;
}

Verteilregel TKostVerteilung::GetVerteilProps(const PtDate& datum) const {
    Verteilregel regel = Regeln().Get(datum);
    Ref<TKostZeile> bezug;
    // A rule may name a reference line that can't be found any more. The returned copy then has
    // none, which the distribution takes as weighing by the fixed weights, while the stored rule
    // stays as it is.
    if (!m_kreis.GetZeile(bezug.Out(), static_cast<std::int32_t>(regel.bezugszeile)).Ok())
        regel.bezugszeile = 0;
    return regel;
}

void TKostVerteilung::SetVerteilProps(const PtDate& datum, const Verteilregel& regel) {
    m_changed |= Regeln().Set(datum, regel);
}

void TKostVerteilung::SetKstBezuege(const std::vector<Empfaenger>& empfaenger, const PtDate& datum) {
    m_changed |= Regeln().SetEmpfaenger(datum, empfaenger);
}

// Looks at every date from which a rule holds, not just the present one. Automatic rules are left
// out, since they don't depend on named recipients.
bool TKostVerteilung::BrauchtEmpfaenger(std::uint32_t kst) const {
    return std::ranges::any_of(Regeln().GetStaende(), [&](const PtDate& stand) {
        return !GetVerteilProps(stand).automatisch && IsLetzterEmpfaenger(m_kreis, GetKstBezuege(stand), kst);
    });
}

void TKostVerteilung::CreateNewValidityPerDate(const PtDate& ab, const PtDate* von) {
    Regeln().Beginne(ab, von);
    m_changed = true;
}

Status TKostVerteilung::DeleteValidityPerDate(const PtDate& ab) {
    if (!Regeln().Beende(ab)) return Status::Failed;
    m_changed = true;
    return Status::Done;
}

// --- the keys of a unit

const std::vector<Ref<Kostverteilung>>& TKostVerteilungen::Alle() const {
    // Find searches this order by source and stops at the account, and IsGedeckt needs it too.
    // Whoever changes the sorting has to change the comparison in CreateKostVerteilung along with
    // it.
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    return m_alle.Alle(ort, [&] {
        return PtQuery<Kostverteilung>()
            .Set(&Kostverteilung::m_ulTopfKostKreis, ort.topf)
            .SortBy(&Kostverteilung::m_nIntegrationsKz)
            .SortBy(&Kostverteilung::m_dKonto)
            .SortBy(&Kostverteilung::m_dUnterkonto);
    });
}

std::vector<Ref<Kostverteilung>> TKostVerteilungen::Gezeigte() const {
    std::vector<Ref<Kostverteilung>> gezeigte;
    for (const Ref<Kostverteilung>& record : Alle())
        if (record->m_nIntegrationsKz == m_quelle) gezeigte.push_back(record);
    return gezeigte;
}

// The position counts within the keys of the chosen source, and that selection is made anew at
// each call. It moves on only if there was a key, which the caller then owns.
Status TKostVerteilungen::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const std::vector<Ref<Kostverteilung>> gezeigte = Gezeigte();
    if (position < 0 || position >= std::ssize(gezeigte)) return Status::EndOfSet;
    out = MakeRef<TKostVerteilung>(*gezeigte[static_cast<std::size_t>(position++)], m_kreis).Release();
    return Status::Done;
}

// Looks for a key that begins at the account first, and only then for one whose range includes it.
// A second match in the same pass gives Mehrdeutig, with the first still in `out`, so callers have
// to go by the status.
Status TKostVerteilungen::Find(Ref<Kostverteilung>& out, std::int32_t quelle, double konto,
                               double unterkonto) const {
    const std::vector<Ref<Kostverteilung>>& alle = Alle();
    const auto found = [&](const auto& passt) -> Status {
        out.Clear();
        for (auto each = std::ranges::lower_bound(
                 alle, quelle, {}, [](const auto& record) { return record->m_nIntegrationsKz; });
             each != alle.end() && (*each)->m_nIntegrationsKz == quelle &&
             (*each)->m_dKonto <= konto + gleichesKonto;
             ++each) {
            if (!passt(**each)) continue;
            if (out) return Mehrdeutig;
            out = *each;
        }
        return out ? Status::Done : Status::Failed;
    };
    // Without a sub-account any will do. Two keys on 4000 with the sub-accounts 1 and 2 are
    // therefore ambiguous when just 4000 is asked for.
    const bool mitUnterkonto = !IsGleich(unterkonto, 0);
    const Status genau = found([&](const Kostverteilung& record) {
        return IsSame(record.m_dKonto, konto) && (!mitUnterkonto || record.m_dUnterkonto == unterkonto);
    });
    // An ambiguous result isn't settled by the wider search. Keys by sub-account are found by
    // their first account only, since a range would ignore the sub-account.
    if (genau != Status::Failed || quelle == TKostVerteilung::MitUnterkonto) return genau;
    // The loop in `found` has already made sure that the key begins no later than the account.
    // Sub-accounts don't count here, so a key on 4000 alone is also found for 4000 with
    // sub-account 7.
    return found([&](const Kostverteilung& record) { return LetztesKonto(record) >= konto - gleichesKonto; });
}

Status TKostVerteilungen::DefinitionGet(TKostVerteilung*& out, std::int32_t quelle, double konto,
                                        double unterkonto) const {
    Ref<Kostverteilung> record;
    const Status found = Find(record, quelle, konto, unterkonto);
    out = found.Ok() ? MakeRef<TKostVerteilung>(*record, m_kreis).Release() : nullptr;
    return found;
}

// A key for the very sub-account goes before that of the account. If there is none, or it is
// ambiguous, the key of the account applies.
Status TKostVerteilungen::ExternalGet(TKostVerteilung*& out, std::int32_t quelle, double konto,
                                      double unterkonto) const {
    if (quelle == TKostVerteilung::Fibukonto && !IsGleich(unterkonto, 0) &&
        DefinitionGet(out, TKostVerteilung::MitUnterkonto, konto, unterkonto).Ok())
        return Status::Done;
    return DefinitionGet(out, quelle, konto, unterkonto);
}

// --- changing them

Ref<Kostverteilung> TKostVerteilungen::NewRecord(const Verteilkonten& konten) const {
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    const bool ohneUnterkonto =
        konten.quelle == TKostVerteilung::MitUnterkonto && IsGleich(konten.unterkonto, 0);
    // No record without a place to store it, a known source, a first account and an end that isn't
    // before it. The source that goes by sub-accounts must name one as well. Callers get null and
    // report Status::Failed.
    if (!ort || konten.quelle < 0 || IsGleich(konten.von, 0) || konten.bis < konten.von || ohneUnterkonto)
        return nullptr;
    const auto record = MakeRef<Kostverteilung>(*ort.base);
    record->m_ulTopfKostKreis = ort.topf;
    record->m_nIntegrationsKz = konten.quelle;
    record->m_dKonto = konten.von;
    record->m_dKontoBis = konten.bis;
    record->m_dUnterkonto = konten.unterkonto;
    return record;
}

Status TKostVerteilungen::CreateKostVerteilung(TKostVerteilung*& out, double konto, std::int32_t quelle,
                                               std::uint32_t empfaengerzeile, double unterkonto) {
    out = nullptr;
    const Ref<Kostverteilung> record = NewRecord({quelle, konto, konto, unterkonto});
    if (!record) return Status::Failed;
    Ref<Kostverteilung> vorhandene;
    // Failed is the good case here: no key has the account yet. A key that was found makes the
    // creation fail, and an ambiguous result is handed on as it is.
    const Status found = Find(vorhandene, quelle, konto, unterkonto);
    if (found != Status::Failed) return found.Ok() ? Status(Status::Failed) : found;
    record->m_ulZeile = empfaengerzeile;
    Stamp(*record, record->Base());
    const Status stored = record->Store();
    if (stored.Ok()) out = MakeRef<TKostVerteilung>(*record, m_kreis).Release();
    return stored;
}

// Here the whole range has to be free, where the overload above looks up a single account. Besetzt
// tells the caller that another key is in the way, so that it can go on with the next one.
Status TKostVerteilungen::CreateKostVerteilung(const Verteilkonten& konten,
                                               const std::function<Status(TKostVerteilung&)>& fuelle) {
    const Ref<Kostverteilung> record = NewRecord(konten);
    if (!record) return Status::Failed;
    UnitOfWork unit(record->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    const auto beruehrt = [&](const Ref<Kostverteilung>& each) { return konten.Beruehrt(KontenOf(*each)); };
    if (std::ranges::any_of(Alle(), beruehrt)) return Besetzt;
    TKostVerteilung neue(*record, m_kreis);
    // `fuelle` works on the record before it is stamped and stored. What it sets is written in one
    // go, and if it refuses nothing has been stored.
    if (const Status filled = fuelle(neue); !filled.Ok()) return filled;
    Stamp(*record, record->Base());
    if (const Status stored = record->Store(); !stored.Ok()) return stored;
    // The new record is put into the list at its place in the order of the query, so that searches
    // still work without reading it again.
    m_alle.Add(m_kreis.GetStammort(StammVerteilungen), record, [](const auto& a, const auto& b) {
        return std::tie(a->m_nIntegrationsKz, a->m_dKonto, a->m_dUnterkonto) <
               std::tie(b->m_nIntegrationsKz, b->m_dKonto, b->m_dUnterkonto);
    });
    return unit.Commit();
}

// Moves the end in memory; saving is left to the caller. Growing a key from 4000-4005 to 4010 is
// refused if another of that source begins at 4008. Shrinking can't run into another one and isn't
// checked.
Status TKostVerteilungen::Expand(TKostVerteilung& verteilung, double bisKonto) const {
    const auto reicht = [&](const Ref<Kostverteilung>& record) {
        return record != verteilung.m_record && record->m_nIntegrationsKz == verteilung.GetIKz() &&
               record->m_dKonto >= verteilung.GetKonto() - gleichesKonto &&
               record->m_dKonto <= bisKonto + gleichesKonto;
    };
    if (bisKonto > verteilung.GetBisKonto() && std::ranges::any_of(Alle(), reicht)) return Besetzt;
    if (!verteilung.IsLocked(verteilung.m_record.Get())) return Status::Failed;
    verteilung.m_changed |= verteilung.m_record->m_dKontoBis != bisKonto;
    verteilung.m_record->m_dKontoBis = bisKonto;
    return Status::Done;
}

Status TKostVerteilungen::DeleteAll() {
    return DeleteIf([](Kostverteilung&) { return true; });
}

Status TKostVerteilungen::DeleteIf(const std::function<bool(Kostverteilung&)>& passt) {
    // A copy, because erase_if would otherwise thin out the list that the other methods share.
    // `passt` picks the records before the first is deleted.
    std::vector<Ref<Kostverteilung>> alle = Alle();
    std::erase_if(alle, [&](const Ref<Kostverteilung>& record) { return !passt(*record); });
    if (alle.empty()) return Status::Done;
    UnitOfWork unit(alle.front()->Base());
    Status deleted = unit.Begun();
    // After a failure the remaining records are passed over without being deleted, and the first
    // failure is what the caller gets.
    for (const Ref<Kostverteilung>& record : alle) {
        const RecordLock lock(record.Get());
        if (deleted.Ok()) deleted = lock.Result();
        if (deleted.Ok()) deleted = record->Delete();
    }
    return deleted.Ok() ? unit.Commit() : deleted;
}

std::vector<Ref<TKostVerteilung>> TKostVerteilungen::GetAngewiesene(std::uint32_t kst) const {
    std::vector<Ref<TKostVerteilung>> angewiesene;
    for (const Ref<Kostverteilung>& record : Alle())
        if (const auto verteilung = MakeRef<TKostVerteilung>(*record, m_kreis);
            verteilung->BrauchtEmpfaenger(kst))
            angewiesene.push_back(verteilung);
    return angewiesene;
}

// Refuses before any change if a key would be left without its last recipient; GetAngewiesene
// tells which ones these are.
Status TKostVerteilungen::RemoveKStFromKoeffs(std::uint32_t kst) {
    if (!GetAngewiesene(kst).empty()) return Status::Failed;
    const std::vector<Ref<Kostverteilung>> alle = Alle();
    if (alle.empty()) return Status::Done;
    UnitOfWork unit(alle.front()->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    for (const Ref<Kostverteilung>& record : alle) {
        TKostVerteilung verteilung(*record, m_kreis);
        // Keys that don't name the centre are neither locked nor saved, so somebody editing one of
        // them doesn't hold this up.
        if (!verteilung.Regeln().NenntEmpfaenger(kst)) continue;
        const Status changed = EditObject(
            verteilung, [&] { verteilung.m_changed |= verteilung.Regeln().EntferneEmpfaenger(kst); });
        if (!changed.Ok()) return changed;
    }
    return unit.Commit();
}

// --- from another unit

bool TKostVerteilungen::HatGleiche(const TKostVerteilung& andere) const {
    // The same accounts, stage and rules at all dates; other fields of the record don't count.
    return std::ranges::any_of(Alle(), [&](const Ref<Kostverteilung>& record) {
        return KontenOf(*record) == andere.GetKonten() && record->m_ulStufe == andere.GetStufe() &&
               TKostVerteilung(*record, m_kreis).Regeln() == andere.Regeln();
    });
}

// What both have stays, so that an alignment without differences writes nothing.
Status TKostVerteilungen::CreateCopy(const TKostVerteilungen& quelle) {
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    if (!ort) return Status::Failed;
    UnitOfWork unit(*ort.base);
    if (!unit.Begun().Ok()) return unit.Begun();
    // Runs over a copy of the list, since creating keys changes such a list while the loop is
    // still in it.
    for (const Ref<Kostverteilung>& record : std::vector(quelle.Alle())) {
        const TKostVerteilung andere(*record, quelle.m_kreis);
        if (HatGleiche(andere)) continue;
        const Status created = CreateKostVerteilung(andere.GetKonten(), [&](TKostVerteilung& neue) {
            CopyFields(*record, *neue.m_record);
            // CopyFields also brings the owner of the source record. Without this line the new key
            // would belong to the other unit.
            neue.m_record->m_ulTopfKostKreis = ort.topf;
            return Status();
        });
        // A key that finds its accounts taken is reported and left out while the others are still
        // copied. Other failures end the copying without a commit.
        if (created == Besetzt)
            GetMessageQueue().Error() << "Die Verteilung " << andere.GetKonten().GetText()
                                      << " wurde nicht übernommen, weil für Konten davon schon eine andere "
                                         "gilt.";
        else if (!created.Ok())
            return created;
    }
    return unit.Commit();
}

Status TKostVerteilungen::GleicheAb(const TKostVerteilungen& modell) {
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    if (!ort) return Status::Failed;
    // Both units keep their keys in the same place, so they have the same ones already.
    if (ort == modell.m_kreis.GetStammort(StammVerteilungen)) return Status::Done;
    std::vector<Verteilkonten> neue, bleibende;
    for (const Ref<Kostverteilung>& record : modell.Alle()) neue.push_back(KontenOf(*record));
    const auto stoesstAn = [&](const Verteilkonten& konten) {
        return std::ranges::any_of(bleibende, [&](const auto& each) { return each.Beruehrt(konten); });
    };
    // Say the model has 4000-4010, and this unit has 4000-4004 and 4005-4020. The latter isn't
    // covered and stays, so the new key has to go. In the next round 4000-4004 isn't covered
    // either and stays too. It ends because `neue` only gets shorter, and erasing keeps its order
    // for IsGedeckt.
    do { // Where a new one has to stay away, another key stays that it would have replaced.
        bleibende.clear();
        for (const Ref<Kostverteilung>& record : Alle())
            if (!IsGedeckt(KontenOf(*record), neue)) bleibende.push_back(KontenOf(*record));
    } while (std::erase_if(neue, stoesstAn));

    UnitOfWork unit(*ort.base);
    // Own keys that equal one of the model are kept, and CreateCopy skips them. It goes through
    // all keys of the model again, so those dropped above meet Besetzt there and the user hears of
    // them.
    Status result = DeleteIf([&](Kostverteilung& eigene) {
        return IsGedeckt(KontenOf(eigene), neue) && !modell.HatGleiche(TKostVerteilung(eigene, m_kreis));
    });
    if (result.Ok()) result = CreateCopy(modell);
    return result.Ok() ? unit.Commit() : result;
}

// --- what there is

void TKostVerteilungen::GetStatistik(std::int32_t& fibu, std::int32_t& lohn) const {
    // Keys by sub-account count as those of the financial accounting.
    for (const Ref<Kostverteilung>& record : Alle())
        ++(record->m_nIntegrationsKz == TKostVerteilung::Lohnart ? lohn : fibu);
}

std::vector<StammAenderung> TKostVerteilungen::GetDataChanges(const PtDate& seit,
                                                              std::int32_t sortierung) const {
    constexpr std::int32_t art = 4;
    std::vector<StammAenderung> aenderungen;
    for (const Ref<Kostverteilung>& record : Alle()) {
        if (record->m_dateChangeDate < seit) continue;
        StammAenderung& each = aenderungen.emplace_back(
            AenderungOf(*record, art, QuelleText(record->m_nIntegrationsKz), 0,
                        IsNull(record->m_dKontoBis) ? PtString() : "-  " + ConvertFTOA(record->m_dKontoBis)));
        // The account replaces the 0 given to AenderungOf as a number, in the same text form as
        // the end of the range.
        each.nummer = ConvertFTOA(record->m_dKonto);
    }
    Sortiere(aenderungen, sortierung);
    return aenderungen;
}

} // namespace zerna
