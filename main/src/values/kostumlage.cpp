/*
 * Implements an allocation row: its method and level, what it takes from, and who receives on a
 * given date. The method lies in some bits of the flags, the level may carry an offset of 1000,
 * and the receivers come from dated rules behind Regeln(). GetQuelleKstNr, GetQuelleZeileNr and
 * GetUmlageProps give 0 for a number that doesn't exist, so the record can name more than they
 * return. A manual row is also entered in its source cost centre, and SetQuelleKstNr and
 * DeleteDBObj keep both ends in step.
 */
#include "values/kostumlage.h"

#include "costcentres/stellenverwaltung.h"
#include "ledgerstore/kostenstelle.h"
#include "objectdb/jointunit.h"
#include "objectdb/ptquery.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/kostumlagen.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::uint32_t verfahrenBits = 0xF00; // of the row's flags
constexpr int verfahrenShift = 8;
constexpr std::uint32_t hinterAllen = 1000; // is added to the level of a simultaneous row

// Whether less is handed on without one of the receivers. Of more than 100 % something may go: a new cost
// centre within a range gets what all of them get.
bool FehltProzentsatz(TBasisKostKreis& kreis, const std::vector<Empfaenger>& genannte, std::uint32_t kst) {
    double seiner = 0, andere = 0;
    for (const Empfaenger& einer : genannte)
        if (einer.kst == kst) seiner += einer.gewicht;
    for (const Empfaenger& einer : AndereEmpfaenger(kreis, genannte, kst)) andere += einer.gewicht;
    // Percentages count up to 100. With 60 here and 60 for the others, 100 is more than 60, so
    // something would be missing. With 20 here and 100 for the others both sides are 100, and
    // nothing is.
    return IsGroesser(std::min(seiner + andere, 100.0), andere);
}

// Whether a model has a cost centre, or one of an interval.
bool HatStelle(const Stammort& modell, const Empfaenger& genannte) {
    // For a single cost centre bis is 0, and the maximum turns that into a range of one: 100 to
    // 100. One hit is enough.
    PtOnDemandSet<Kostenstelle> gefundene;
    (void)PtQuery<Kostenstelle>() // a failed read stops all writing
        .Set(&Kostenstelle::m_ulTopfKostKreis, modell.topf)
        .Set(&Kostenstelle::m_ulNummer, genannte.kst, Op::GreaterEqual)
        .Set(&Kostenstelle::m_ulNummer, std::max(genannte.kst, genannte.bis), Op::LessEqual)
        .First(1)
        .Run(*modell.base, gefundene);
    return !gefundene.IsEmpty();
}

} // namespace

// Refuses to save a shared row if the model has no cost centre for a number or range that it
// names. The check comes before the saving, and the first one missing ends it.
Status TKostUmlage::SaveDBObj(TransKontext*) {
    if (!m_kreis.IsGlobalStamm(StammZeilen)) return SaveAlsGespeichert();
    for (const Empfaenger& genannte : GetGenannte())
        if (!HatStelle(m_kreis.GetStammort(StammZeilen), genannte)) {
            GetMessageQueue().Error() << "Die Umlagezeile " << GetNummer() << " gehört zum Modell "
                                      << m_kreis.GetModellNr() << ", und das hat keine Kostenstelle "
                                      << genannte.kst << (genannte.bis ? PtString(" - ") + genannte.bis : "")
                                      << ". Wer das Modell teilt, könnte keinen Monat mehr umlegen.";
            return Status::Failed;
        }
    return SaveAlsGespeichert();
}

// Collects what the row names in all its validity periods, without looking whether it exists.
// SaveDBObj needs it this way, since GetQuelleKstNr would give 0 for just the source that is
// missing.
std::vector<Empfaenger> TKostUmlage::GetGenannte() const {
    std::vector<Empfaenger> alle;
    if (const std::uint32_t quelle = GetGenannteQuelle()) alle.push_back({quelle});
    if (GetUmlVerfahren() == Manuell) return alle;
    for (const PtDate& stand : Regeln().GetStaende()) {
        const Verteilregel regel = GetUmlageProps(stand);
        const std::vector<Empfaenger> empfaenger = GetKstBezuege(stand);
        // An area replaces the list of receivers. An automatic rule without a reference row takes
        // all cost centres, so those listed with it don't matter.
        if (regel.nachBereich)
            alle.push_back({regel.bereich});
        else if (!regel.automatisch || regel.bezugszeile)
            alle.insert(alle.end(), empfaenger.begin(), empfaenger.end());
    }
    return alle;
}

Status TKostUmlage::DeleteDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    // The cost centre first: one that is the source of a missing row could serve no other.
    const First zuerst = m_kreis.IsGlobalStamm(StammKostenstellen) ? First::Shared : First::Own;
    JointUnitOfWork unit(m_kreis.GetRecord()->Base(), *m_kreis.GetStammBase(StammZeilen | StammKostenstellen),
                         zuerst);
    if (!unit.Begun().Ok()) return unit.Begun();
    // The source and the row change within one joint unit, and Commit is reached only if both
    // steps went well.
    if (const Status freed = GibFrei(GetQuelleKstNr()); !freed.Ok()) return freed;
    const Status deleted = DeleteRecord(m_record.Get());
    return deleted.Ok() ? unit.Commit() : deleted;
}

bool IsBebuchbar(const TKostZeile& zeile) {
    const auto* const umlage = dynamic_cast<const TKostUmlage*>(&zeile);
    return zeile.IsKostenart() || (umlage && umlage->GetUmlVerfahren() == TKostUmlage::Manuell);
}

// Flags of 0x305 give method 3: the mask leaves 0x300, and the shift takes off the lower eight
// bits.
std::int32_t TKostUmlage::VerfahrenOf(const KostZeile& umlage) {
    return static_cast<std::int32_t>((umlage.m_ulFlags & verfahrenBits) >> verfahrenShift);
}

void TKostUmlage::SetUmlVerfahren(std::int32_t verfahren) {
    const std::uint32_t wert = verfahren < 0 ? 0 : static_cast<std::uint32_t>(verfahren);
    // The level is read while the old method still holds and written after the flags have changed,
    // because SetStufe looks at the method. A row of level 2 that becomes simultaneous is stored
    // with 1002, and with 2 when it stops being so.
    const std::int32_t stufe = GetStufe();
    const bool wechselt = (verfahren == Simultan) != (GetUmlVerfahren() == Simultan);
    SetFlags(verfahrenBits, wert << verfahrenShift & verfahrenBits);
    if (wechselt)
        SetStufe(static_cast<std::uint32_t>(stufe)); // takes its place behind all others, or gives it up
}

std::int32_t TKostUmlage::GetStufe() const {
    const std::uint32_t stufe = Read(&Kostumlage::m_ulStufe);
    return static_cast<std::int32_t>(stufe > hinterAllen ? stufe - hinterAllen : stufe);
}

void TKostUmlage::SetStufe(std::uint32_t stufe) {
    // A level that has the offset already isn't raised again. The run sorts by the stored value,
    // so 1002 comes after 5.
    const bool hinten = GetUmlVerfahren() == Simultan && stufe < hinterAllen;
    Change(&Kostumlage::m_ulStufe, hinten ? stufe + hinterAllen : stufe);
}

std::uint32_t TKostUmlage::GetQuelleKstNr() const {
    const std::uint32_t nummer = GetGenannteQuelle();
    Ref<TKostStelle> stelle;
    return m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok() ? nummer : 0;
}

// The row may have been manual, or not, when it got the source that it has.
Status TKostUmlage::SetQuelleKstNr(std::uint32_t nummer) {
    const std::uint32_t bisher = GetQuelleKstNr();
    Status bound;
    if (GetUmlVerfahren() == Manuell) {
        Ref<TKostStelle> stelle;
        const bool vorhanden = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok();
        // A cost centre can be the source of one manual row only. If another has it, the message
        // names that row and the method returns before anything has changed.
        const std::uint32_t andere = vorhanden ? TKostUmlagen(m_kreis).FindManuelle(*stelle, GetNummer()) : 0;
        if (andere) {
            GetMessageQueue().Error() << "Die Kostenstelle Nummer " << nummer << " wird in der Umlagezeile "
                                      << andere << " verwendet.";
            return -2;
        }
        // The old source lets go before the new one is bound, and both happen in one unit. A
        // number without a cost centre binds nothing but still goes into the record below.
        UnitOfWork unit(*m_kreis.GetStammBase(StammKostenstellen));
        if (nummer != bisher) bound = GibFrei(bisher);
        if (vorhanden && stelle->GetUmlageZeile() != GetNummer() && bound.Ok())
            bound = stelle->SetUmlageZeile(GetNummer());
        if (bound.Ok()) bound = unit.Commit();
    } else {
        // A row of another method binds no source, but gives up what it may have bound while it
        // was manual, even if the number stays.
        bound = GibFrei(bisher);
    }
    // The record changes last, so it keeps the old source if releasing or binding fails.
    if (bound.Ok()) Change(&Kostumlage::m_ulQuelleKSt, nummer);
    return bound;
}

// A cost centre knows the manual row that it is the source of.
Status TKostUmlage::GibFrei(std::uint32_t kst) const {
    Ref<TKostStelle> stelle;
    const bool vorhanden = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok();
    // A cost centre that is missing or serves another row is left alone, and that counts as
    // success.
    return vorhanden && stelle->GetUmlageZeile() == GetNummer() ? stelle->SetUmlageZeile(0) : Status();
}

std::uint32_t TKostUmlage::GetQuelleZeileNr() const {
    const std::uint32_t nummer = Read(&Kostumlage::m_ulQuelleZeile);
    Ref<TKostZeile> zeile;
    return m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() ? nummer : 0;
}

bool TKostUmlage::GetVorzUmkehr() const {
    Ref<TKostZeile> quelle;
    const bool vorhanden =
        m_kreis.GetZeile(quelle.Out(), static_cast<std::int32_t>(Read(&Kostumlage::m_ulQuelleZeile))).Ok();
    return vorhanden && quelle->IsKostenart() && quelle->GetVorzUmkehr();
}

// --- how it spreads what it takes

Verteilregel TKostUmlage::GetUmlageProps(const PtDate& datum) const {
    Verteilregel regel = Regeln().Get(datum);
    const std::int32_t verfahren = GetUmlVerfahren();
    // A rule can hold settings that don't fit the method, so they are overridden on reading and
    // not in the record.
    if (verfahren == Manuell || verfahren == Verrechnungspreis) regel.automatisch = false;
    if (verfahren == Manuell) regel.inaktiv = false;
    Ref<TKostZeile> bezug;
    // Without its reference row the rule goes by the plain weights, as if none had been set.
    if (!m_kreis.GetZeile(bezug.Out(), static_cast<std::int32_t>(regel.bezugszeile)).Ok())
        regel.bezugszeile = 0;
    return regel;
}

void TKostUmlage::SetUmlageProps(const PtDate& datum, const Verteilregel& regel) {
    // With |= a false from Set doesn't clear the mark that an earlier change has left.
    m_changed |= Regeln().Set(datum, regel);
}

void TKostUmlage::SetKstBezuege(const std::vector<Empfaenger>& empfaenger, const PtDate& datum) {
    m_changed |= Regeln().SetEmpfaenger(datum, empfaenger);
}

// Resolves the receivers to single cost centres. A range of 100 to 199 with weight 10, in which
// 110, 120 and 130 exist and 120 is the source, gives 110 and 130 with 10 each. Those named singly
// are taken over even if they don't exist, and Kandidaten leaves them out later.
std::vector<Empfaenger> TKostUmlage::GetKStBezuegeVerteilung(const PtDate& datum) const {
    std::vector<Empfaenger> alle;
    if (const Verteilregel regel = GetUmlageProps(datum); regel.nachBereich) {
        Ref<TKostStelle> bereich;
        (void)m_kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(regel.bereich));
        if (!bereich || !bereich->IsBereich()) return alle;
        const PtDate monat = datum.Monat();
        for (const std::uint32_t kst : bereich->GetUnterKStListNr(m_kreis, monat, monat))
            alle.push_back({kst});
        return alle;
    }
    const std::uint32_t quelle = GetQuelleKstNr();
    for (const Empfaenger& einer : GetKstBezuege(datum)) {
        if (!einer.bis) {
            alle.push_back(einer);
            continue;
        }
        for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Bereich(einer.kst, einer.bis))
            if (!stelle->IsBereich() && stelle->GetNummer() != quelle)
                alle.push_back({stelle->GetNummer(), 0, einer.gewicht, true});
    }
    return alle;
}

bool TKostUmlage::IsOhneProzente(const PtDate& datum) const {
    const Verteilregel regel = GetUmlageProps(datum);
    if (GetUmlVerfahren() != NachProzent || regel.bezugszeile || regel.inaktiv) return false;
    const std::size_t anzahl = GetKStBezuegeVerteilung(datum).size();
    const auto isVorgabe = [](const Empfaenger& einer) { return einer.gewicht == 1; };
    // Weights of 1 are what nobody has filled in, but 100 receivers with 1 % each do make up the
    // whole. A single receiver with 1 is taken at its word, while five with 1 each count as
    // without percentages.
    return anzahl != 100 &&
           (regel.automatisch || (anzahl != 1 && std::ranges::all_of(GetKstBezuege(datum), isVorgabe)));
}

bool TKostUmlage::BrauchtEmpfaenger(std::uint32_t kst) const {
    if (GetUmlVerfahren() == Manuell) return false;
    // One validity period that would suffer without the cost centre is enough. Plain percentages
    // suffer even if other receivers remain, since less would be handed on.
    return std::ranges::any_of(Regeln().GetStaende(), [&](const PtDate& stand) {
        const Verteilregel regel = GetUmlageProps(stand);
        if (regel.automatisch && !regel.bezugszeile) return false; // all receive, whoever is named
        const std::vector<Empfaenger> genannte = GetKStBezuegeVerteilung(stand);
        return IsLetzterEmpfaenger(m_kreis, genannte, kst) ||
               (GetUmlVerfahren() == NachProzent && !regel.bezugszeile &&
                FehltProzentsatz(m_kreis, genannte, kst));
    });
}

void TKostUmlage::CreateNewValidityPerDate(const PtDate& ab, const PtDate* von) {
    Regeln().Beginne(ab, von);
    m_changed = true;
}

Status TKostUmlage::DeleteValidityPerDate(const PtDate& ab) {
    // If no validity was ended, the row isn't marked as changed.
    if (!Regeln().Beende(ab)) return Status::Failed;
    m_changed = true;
    return Status::Done;
}

} // namespace zerna
