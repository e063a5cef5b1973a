/*
 * Creates the rows of a cost circle and carries out changes that concern many of them at once. A
 * new row starts as a record of the class that suits its kind, is wrapped by Make in the matching
 * row class and is then added. Bulk changes collect the rows concerned first and edit them in one
 * unit of work. Changes to the payment terms of plan alternatives also ask beforehand who shares
 * the rows, and leave shared ones as they are.
 */
#include "rows/zeilenverwaltung.h"

#include "project/change.h"
#include "project/geteilt.h"
#include "rows/kostkennzahl.h"
#include "userguard/userguard.h"
#include "utilbox/messagequeue.h"
#include "values/kostumlage.h"

#include <algorithm>
#include <array>

inline namespace zerna {

namespace {

constexpr std::uint32_t namenKonvertiert = 0x20; // in the unit's flags

// The class chosen here must agree with the table `zeilen`, or Make will refuse the record. Kinds
// other than Ergebnis and Umlage get a Kostenart record.
Ref<KostZeile> RecordOf(PtBase& base, std::int32_t art) {
    if (art == TKostZeile::Ergebnis) return MakeRef<KostKennziffer>(base);
    if (art == TKostZeile::Umlage) return MakeRef<Kostumlage>(base);
    const auto record = MakeRef<Kostenart>(base);
    record->m_ulFlags = 0x8; // the fixed share is a percentage
    return record;
}

// Null for a record of another class than its kind says.
template<class Zeile, class Record> Ref<TKostZeile> Over(KostZeile& record, TBasisKostKreis& kreis) {
    Record* const own = RecordAs<Record>(&record);
    if (!own) return nullptr;
    // Row classes differ in whether they need the cost circle; the constructor they offer decides
    // which call is compiled.
    if constexpr (std::is_constructible_v<Zeile, Record*, TBasisKostKreis&>)
        return MakeRef<Zeile>(own, kreis);
    else
        return MakeRef<Zeile>(own);
}
// Indexed by the record's m_ulType, so the order of the entries is fixed by the stored numbers. A
// new kind has to be appended at its own number; Make rejects types beyond the end.
constexpr Ref<TKostZeile> (*zeilen[])(KostZeile&, TBasisKostKreis&) = {
    Over<TKostArt, Kostenart>, Over<TKostKennZahl, KostKennziffer>, Over<TKostUmlage, Kostumlage>,
    Over<TKostArt, Kostenart>, Over<TKostArt, Kostenart>,
};

// Plan alternatives are each client's own: what shared rows say about one may be meant for that of another.
// Then it stays, and who copies the terms of `kopierter` is told.
Status ChangeZahlungsweisen(TKostZeilenVerwaltung& verwaltung, const TBasisKostKreis& kreis,
                            const std::function<bool(const TKostArt&)>& welche,
                            const std::function<void(TKostArt&)>& change, const PtString& kopierter = {}) {
    // Looks for a matching row first. Without one there is nothing to change, and neither the
    // sharers are looked up nor a warning is given.
    const bool gibtEs = std::ranges::any_of(verwaltung.Alle(), [&](const Ref<TKostZeile>& zeile) {
        const auto art = zeile.As<TKostArt>();
        return art && welche(*art);
    });
    const Modellnutzung nutzung;
    std::vector<PtString> teilhaber;
    const Status asked = gibtEs ? GetTeilhaber(kreis, StammZeilen, teilhaber) : Status();
    if (!gibtEs || !asked.Ok()) return asked;
    // With fewer than two sharers the rows belong to one client alone and may be changed.
    if (teilhaber.size() < 2) return verwaltung.ChangeAll(welche, change);
    if (!kopierter.IsEmpty())
        GetMessageQueue().Warn() << kreis.GetBez() << ": Die Zahlungsweisen " << kopierter
                                 << " wurden nicht kopiert, denn die Zeilen werden geteilt ("
                                 << NenneTeilhaber(teilhaber) << ").";
    return Status::Done;
}

// The payment terms of one row for one alternative, as a value that can be compared and copied.
// The comparison is exact, so the smallest difference in a monthly share counts.
struct Zahlungsweise {
    double sofort = 0;
    std::array<double, 12> monate{};
    std::int32_t feste = 0;

    // The result is ignored: whatever GetLiquidKey does not write keeps its initial zero.
    Zahlungsweise(const TKostArt& art, std::int32_t alternative) {
        (void)art.GetLiquidKey(sofort, monate.data(), feste, alternative, 0);
    }
    bool operator==(const Zahlungsweise&) const = default;
};

} // namespace

Ref<TKostZeile> TKostZeilenVerwaltung::Make(KostZeile& record) {
    // The bounds check comes before the table access. A type past the end and a record whose class
    // does not fit its type both end as null with an error message.
    Ref<TKostZeile> zeile =
        record.m_ulType < std::size(zeilen) ? zeilen[record.m_ulType](record, m_kreis) : nullptr;
    if (!zeile)
        GetMessageQueue().Error("zeilenvw")
            << "Zeile falschen Typs gefunden, bitte wenden Sie sich an den Hersteller!";
    return zeile;
}

// Makes a record but does not add it. Null means that there is no base, or that the number is out
// of range or already taken.
Ref<KostZeile> TKostZeilenVerwaltung::NewRecord(std::uint32_t nummer, std::int32_t art) {
    PtBase* const base = Base();
    if (!base || nummer < 1 || nummer > LetzteNummer || !IsFreeNr(static_cast<std::int32_t>(nummer)))
        return nullptr;
    const Ref<KostZeile> record = RecordOf(*base, art);
    // A kind outside the range above Kostenart up to Text is stored as type 0.
    record->m_ulType =
        art > TKostZeile::Kostenart && art <= TKostZeile::Text ? static_cast<std::uint32_t>(art) : 0;
    record->m_strChangeUser = QrvAskUserName(*base);
    return record;
}

Status TKostZeilenVerwaltung::CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art) {
    out = nullptr;
    // Negative numbers are turned away before the cast, which would make 4,294,967,295 out of -1.
    const Ref<KostZeile> record = nummer > 0 ? NewRecord(static_cast<std::uint32_t>(nummer), art) : nullptr;
    return record ? Add(*record, static_cast<std::uint32_t>(nummer), out) : Status(Status::Failed);
}

Status TKostZeilenVerwaltung::CreateZeile(std::uint32_t nummer, std::int32_t art,
                                          const std::function<Status(TKostZeile&)>& fuelle) {
    const Ref<KostZeile> record = NewRecord(nummer, art);
    if (!record) return Status::Failed;
    // Set before `fuelle` runs, so that it can already see the number of the row it fills.
    record->m_ulNummer = nummer;
    // `fuelle` works on a temporary row over the same record. If it fails, the record is dropped
    // before Add, and the list stays as it was.
    if (const Status filled = fuelle(*Make(*record)); !filled.Ok()) return filled;
    record->m_ulFlags |= TKostZeile::Gespeichert;
    Stamp(*record, record->Base());
    Ref<TKostZeile> neu;
    return Add(*record, nummer, neu.Out());
}

// Unites the value lines that the rows from `von` to `bis` can have. Text rows add nothing,
// statistical rows add Menge, key figures add the lines their formula yields, and other rows add
// all. A range of text and statistical rows alone thus gives Menge, and an empty range gives 0.
std::uint16_t TKostZeilenVerwaltung::GetWertzeilen(std::uint32_t von, std::uint32_t bis) {
    std::uint16_t zeilen = 0;
    for (const Ref<TKostZeile>& zeile : Bereich(von, bis)) {
        if (zeile->IsText()) continue;
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get());
        zeilen |= kennzahl               ? kennzahl->GetRechenTree().ergebnis & AlleZeilen
                  : zeile->IsStatistik() ? std::uint16_t{Menge}
                                         : std::uint16_t{AlleZeilen};
        // Further rows cannot add a bit once all are set.
        if (zeilen == AlleZeilen) break;
    }
    return zeilen;
}

// --- all rows at once

Status TKostZeilenVerwaltung::ChangeAll(const std::function<bool(const TKostArt&)>& welche,
                                        const std::function<void(TKostArt&)>& change) {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    // The rows are chosen before the first edit, so that `change` cannot influence which of the
    // later rows match.
    std::vector<Ref<TKostArt>> arten;
    for (const Ref<TKostZeile>& zeile : Alle())
        if (const auto art = zeile.As<TKostArt>(); art && welche(*art)) arten.push_back(art);
    if (arten.empty()) return Status::Done;
    const Modellnutzung nutzung(m_kreis, StammZeilen);
    UnitOfWork unit(*base);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status refused;
    // A refused row does not stop the others; its status is collected and the rest is still
    // committed.
    for (const Ref<TKostArt>& art : arten) refused |= EditObject(*art, [&] { change(*art); });
    const Status committed = unit.Commit();
    // A failed commit outweighs the refusals, since then none of the edits was stored as a unit.
    return committed.Ok() ? refused : committed;
}

Status TKostZeilenVerwaltung::SetLiqKeyForAllKoA(double sofort, const double* monate, bool erloes,
                                                 std::int32_t alternative) {
    return ChangeAll(
        [&](const TKostArt& art) { return art.IsKostenart() && art.IsLiquid() && art.IsErloes() == erloes; },
        [&](TKostArt& art) { art.SetLiquidKey(sofort, monate, 0, alternative); });
}

Status TKostZeilenVerwaltung::CopySimulation(std::int32_t von, std::int32_t nach) {
    return ChangeZahlungsweisen(
        *this, m_kreis,
        [&](const TKostArt& art) {
            // Rows whose terms agree already are left out. If that holds for all of them, nothing
            // is written and no warning about sharing appears.
            return art.IsLiquid() && Zahlungsweise(art, von) != Zahlungsweise(art, nach);
        },
        [&](TKostArt& art) {
            const Zahlungsweise weise(art, von);
            art.SetLiquidKey(weise.sofort, weise.monate.data(), weise.feste, nach);
        },
        von ? "des Alternativplans " + PtString(von) : PtString("des Originalplans"));
}

Status TKostZeilenVerwaltung::DeleteSimulation(std::int32_t alternative) {
    // Alternative 0 is the original plan and is never deleted. For others, no text is passed for
    // `kopierter`, so shared rows keep their terms without a message.
    if (alternative == 0) return Status::Done;
    return ChangeZahlungsweisen(
        *this, m_kreis, [&](const TKostArt& art) { return art.HasLiquidKey(alternative); },
        [&](TKostArt& art) { (void)art.DeleteSimulation(alternative); });
}

// --- key figures, and plans that follow them

Status TKostZeilenVerwaltung::KonvertiereKennzahlen() {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    if (!unit.Begun().Ok()) return unit.Begun();
    Status result;
    // Runs over a copy, so that the loop stays valid even if a conversion alters the list.
    for (const Ref<TKostZeile>& zeile : std::vector(Alle()))
        if (const auto kennzahl = zeile.As<TKostKennZahl>()) result |= kennzahl->KonvertiereFormel(m_kreis);
    const Status committed = unit.Commit();
    return committed.Ok() ? result : committed;
}

// Collects the cost rows planned from another row, either as Wareneinsatz or as Prozentual. The
// result is meant to be passed to CheckErgZlnForProzPln, which then need not search all rows for
// each key figure.
std::vector<Ref<TKostArt>> TKostZeilenVerwaltung::Abhaengige() {
    std::vector<Ref<TKostArt>> abhaengige;
    for (const Ref<TKostZeile>& zeile : Alle()) {
        std::uint32_t basis = 0;
        std::int32_t planart = 0;
        if (!zeile->IsKostenart()) continue;
        const auto art = zeile.As<TKostArt>();
        (void)art->GetBaseLineDep(basis, planart);
        if (basis && (planart == TKostArt::Wareneinsatz || planart == TKostArt::Prozentual))
            abhaengige.push_back(art);
    }
    return abhaengige;
}

// Stops at the first dependent row that the key figure does not suit and puts its number in
// `zeile`; 0 means that none was found.
Status TKostZeilenVerwaltung::CheckErgZlnForProzPln(const TKostKennZahl& kennzahl, std::uint32_t& zeile,
                                                    const std::vector<Ref<TKostArt>>& abhaengige) {
    zeile = 0;
    for (const Ref<TKostArt>& art : abhaengige) {
        std::uint32_t basis = 0;
        std::int32_t planart = 0;
        (void)art->GetBaseLineDep(basis, planart);
        if (basis != kennzahl.GetNummer() ||
            kennzahl.CheckErgZlnForProzPlan({art->GetNummer()}, m_kreis).Ok())
            continue;
        zeile = art->GetNummer();
        return Status::Failed;
    }
    return Status::Done;
}

// --- the mark of converted names

Status TKostZeilenVerwaltung::SetLangCode() {
    const KostKreis* const record = m_kreis.GetRecord();
    if (record && record->m_ulFlags & namenKonvertiert) return Status::Done;
    (void)SetLangCodeConv();
    return Status::Failed;
}

Status TKostZeilenVerwaltung::SetLangCodeConv() {
    KostKreis* const record = m_kreis.GetRecord();
    return ChangeRecord(record, [&] { record->m_ulFlags |= namenKonvertiert; });
}

} // namespace zerna
