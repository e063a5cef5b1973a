/*
 * Wraps the stored records of the liquidity lines and keeps them in lists that find, create, move
 * and delete them. A list is defined by a record type and a half-open range of numbers; it reads
 * its records sorted by position, and Make turns a record into the object that callers get.
 * Changes to several records run in one unit of work, which counts only once it is committed, so
 * an early return leaves the stored data as it was. The list of the fixed lines adds the ones it
 * lacks when it is constructed.
 */
#include "liquidity/liquiditaetszeilen.h"

#include "project/change.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "project/verwendungen.h"
#include "reportdefs/spaltenworte.h"
#include "utilbox/numbers.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <array>

inline namespace zerna {

Status TKostLiqZeile::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

// --- movements of the balance sheet

Status TKostLiqBilBew::GetBezeichnungExtra(PtString& name) const {
    // Without the flag the name is empty and the status is Failed, even if a name is stored in the
    // record.
    name = Has(EigenerName) ? Read(&KostZeile::m_strBezeichnung) : PtString();
    return Has(EigenerName) ? Status::Done : Status::Failed;
}

// The name is written in both cases; the flag alone decides whether GetBezeichnungExtra returns
// it.
void TKostLiqBilBew::SetBezeichnungExtra(bool an, const PtString& name) {
    SetFlag(EigenerName, an);
    SetBezeichnung(name);
}

// --- lines of the user

TKostLiqSonst::PosTyp TKostLiqSonst::GetPosTyp() const {
    // The kind is not stored but follows from the range of JePosTyp numbers that holds the line.
    // Whatever lies in neither of the two ranges counts as Zahlung.
    const std::uint32_t nummer = Read(&KostZeile::m_ulNummer);
    for (const PosTyp art : {Kreditposten, Finanzposten})
        if (nummer >= ErsteNummer(art) && nummer < ErsteNummer(art) + JePosTyp) return art;
    return Zahlung;
}

void TKostLiqSonst::SetRefZeile(bool an, std::uint32_t nummer, std::int32_t betragsart) {
    SetFlag(MitBezug, an);
    SetProperty(Bezug, an ? PtString(nummer) + ";" + betragsart : PtString());
}

bool TKostLiqSonst::GetRefZeile(std::uint32_t& nummer, std::int32_t& betragsart) const {
    nummer = 0;
    betragsart = BetragGesamt;
    if (!Has(MitBezug)) return false;
    const std::vector<PtString> teile = Property(Bezug).Split(';');
    nummer = ParseNumber32(teile.front()).value_or(0);
    if (teile.size() > 1 && teile[1].ToInt() == BetragMenge) betragsart = BetragMenge;
    return true;
}

std::vector<Nennung> TKostLiqSonst::GetNennungen() const {
    std::uint32_t nummer = 0;
    std::int32_t betragsart = 0;
    if (!GetRefZeile(nummer, betragsart)) return {};
    return {{Nummernart::Zeile, nummer}};
}

PtString TKostLiqStrukturZeile::GetBezeichnung(std::int32_t) const {
    // The name follows from the number; the name stored in the record and the argument are not
    // used.
    PtString name;
    (void)TBasisKostKreis::GetSpezialZeileBezeichnung(name, Read(&KostZeile::m_ulNummer));
    return name;
}

// --- lists

const std::vector<Ref<KostZeile>>& TKostLiqListe::Saetze() {
    const Stammort ort = m_kreis.GetStammort(StammZeilen);
    return m_saetze.Alle(ort, [&] {
        // The upper bound is excluded, so neighbouring ranges may share it. Creating a line relies
        // on the highest position being last, and moving relies on neighbours being next to each
        // other; the number settles equal positions.
        return PtQuery<KostZeile>()
            .Set(&KostZeile::m_ulTopfKostKreis, ort.topf)
            .Set(&KostZeile::m_ulType, static_cast<std::uint32_t>(m_art))
            .Set(&KostZeile::m_ulNummer, m_von, Op::GreaterEqual)
            .Set(&KostZeile::m_ulNummer, m_bis, Op::Less)
            .SortBy(&KostZeile::m_ulVerglZeile)
            .SortBy(&KostZeile::m_ulNummer);
    });
}

// The position is the caller's cursor and moves on only when an object is returned. The caller
// takes over the reference released into out.
Status TKostLiqListe::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const std::vector<Ref<KostZeile>>& saetze = Saetze();
    if (position < 0 || position >= std::ssize(saetze)) return Status::EndOfSet;
    out = Make(*saetze[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

Status TKostLiqListe::Get(TObject*& out, std::uint32_t nummer) {
    out = nullptr;
    const auto& saetze = Saetze();
    const auto found =
        std::ranges::find(saetze, nummer, [](const Ref<KostZeile>& satz) { return satz->m_ulNummer; });
    if (found == saetze.end()) return Status::Failed;
    out = Make(**found).Release();
    return Status::Done;
}

// Does not check whether the number is taken. Callers find a free one first, within a unit of work
// of their own. If storing fails, out stays null.
Status TKostLiqListe::Create(TObject*& out, std::uint32_t nummer, const PtString& name,
                             std::uint32_t position) {
    out = nullptr;
    const Stammort ort = m_kreis.GetStammort(StammZeilen);
    if (!ort) return Status::Failed;
    const auto record = MakeRef<KostZeile>(*ort.base);
    record->m_ulTopfKostKreis = ort.topf;
    record->m_ulType = m_art;
    record->m_ulNummer = nummer;
    record->m_strBezeichnung = name;
    record->m_ulVerglZeile = position;
    const Status stored = record->Store();
    if (stored.Ok()) out = Make(*record).Release();
    return stored;
}

// Removes the values of the line from the fiscal years of the unit, together or not at all. A unit
// without fiscal years gives Failed, and then Loesche does not delete the line either.
Status TKostLiqListe::LoescheWerte(const TKostLiqZeile& zeile) const {
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    if (!kreis || kreis->AlleWJ().empty()) return Status::Failed;
    UnitOfWork unit(*kreis->GetMandantBase());
    for (const Ref<TKostWJ>& wj : kreis->AlleWJ()) {
        const Status deleted = wj->GetWerteContent()->DeleteAllKoAWerte(zeile.GetNummerOrig());
        if (!deleted.Ok()) return deleted;
    }
    return unit.Commit();
}

Status TKostLiqListe::Loesche(TKostLiqZeile& zeile) const {
    const auto* const kreis = dynamic_cast<const TKostKreis*>(&m_kreis);
    if (!kreis) return Status::Failed;
    // The record is locked before anything is asked or deleted, and the lock lasts until the
    // commit is through.
    const RecordLock lock(zeile.GetRecord());
    if (!lock.Result().Ok()) return lock.Result();
    const Modellnutzung nutzung; // who shares it is asked before others have to wait
    if (const Status darf = PruefeGeteilteLoeschung(*zeile.GetRecord()); !darf.Ok()) return darf;
    JointUnitOfWork unit = kreis->GetProject()->MitModellen(First::Own);
    // Values go before the record that carries their number. If one of the two steps fails, the
    // joint unit is left without a commit.
    Status deleted = LoescheWerte(zeile);
    if (deleted.Ok()) deleted = zeile.DeleteDBObj();
    return deleted.Ok() ? unit.Commit() : deleted;
}

// A line that cannot be edited does not stop the others. The refusals are gathered and returned
// after a successful commit; a failed commit takes precedence over them.
Status TKostLiqListe::ResetCashProps() {
    const Stammort ort = m_kreis.GetStammort(StammZeilen);
    if (!ort) return Status::Failed;
    const Modellnutzung nutzung(m_kreis, StammZeilen);
    UnitOfWork unit(*ort.base);
    Status refused;
    for (const Ref<TKostLiqZeile>& zeile : Walk<TKostLiqZeile>(*this)) {
        // Lines that have neither a bank nor a payment key need no edit and so cannot be refused.
        if (!zeile->GetBankId() && zeile->GetZahlschluessel().IsEmpty()) continue;
        refused |= EditObject(*zeile, [&] {
            (void)zeile->SetBankId(0);
            (void)zeile->SetZahlschluessel({});
        });
    }
    const Status committed = unit.Commit();
    return committed.Ok() ? refused : committed;
}

// The range ends where the numbers of the user's payments begin. The cube is optional: without it
// there is no balance sheet to ask, and the lines get an empty position text.
TKostLiqBilBewCont::TKostLiqBilBewCont(TBasisKostKreis& kreis, TWuerfel* wuerfel)
    : TKostLiqListe(kreis, TKostLiqZeile::Bilanzbewegung, TKostLiqBilBew::ErsteNummer,
                    TKostLiqSonst::ErsteNummer(TKostLiqSonst::Zahlung))
    , m_wuerfel(Ref<TWuerfel>::Hold(wuerfel)) {
    if (wuerfel) (void)wuerfel->GetDataInterface(wuerfel->GetFirstBereich(), "Bilanz", m_bilanz.Out());
}

Ref<TKostLiqZeile> TKostLiqBilBewCont::Make(KostZeile& record) const {
    PtString position;
    // The distance from the first number is the second part of the cell, so a line numbered
    // ErsteNummer + 5 asks for cell 1, 5.
    const TIdentifikation zelle{1, record.m_ulNummer - TKostLiqBilBew::ErsteNummer};
    if (m_bilanz)
        (void)m_bilanz->GetTextValue(zelle, position, TDataInterface::TextSpaltenDefinition::Bezeichnung);
    return MakeRef<TKostLiqBilBew>(&record, position);
}

TKostLiqZeilen::TKostLiqZeilen(TBasisKostKreis& kreis, TKostLiqSonst::PosTyp art)
    : TKostLiqListe(kreis, TKostLiqZeile::Sonstige, TKostLiqSonst::ErsteNummer(art),
                    TKostLiqSonst::ErsteNummer(art) + TKostLiqSonst::JePosTyp) {}

Status TKostLiqZeilen::CreateLiqZeile(TObject*& out, const PtString& name) {
    out = nullptr;
    PtBase* const base = m_kreis.GetStammBase(StammZeilen);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base); // nobody else takes the number
    const auto& saetze = Saetze();
    const auto isVergeben = [&](std::uint32_t nummer) {
        return std::ranges::any_of(saetze, [&](const auto& satz) { return satz->m_ulNummer == nummer; });
    };
    // The first number of the range is left out, and gaps are filled again: with 1, 2 and 4 taken
    // behind m_von, the new line gets 3.
    std::uint32_t nummer = m_von + 1;
    while (isVergeben(nummer)) ++nummer;
    // The records are sorted by position, so the last one has the highest and the new line goes
    // behind it.
    const std::uint32_t letzte = saetze.empty() ? 0 : saetze.back()->m_ulVerglZeile;
    // Held here until the commit has succeeded, so that a failure hands out no line and leaves
    // nothing to release.
    Ref<TObject> neue;
    Status created = Create(neue.Out(), nummer, name, letzte + 1);
    if (created.Ok()) created = unit.Commit();
    if (created.Ok()) out = neue.Release();
    return created;
}

// Compares the record object itself and not its number. A line from another list gives -1, which
// DeleteLiqZeile and Move turn into Failed.
std::int32_t TKostLiqZeilen::PositionOf(const TKostLiqSonst& zeile) {
    const auto& saetze = Saetze();
    const auto found =
        std::ranges::find(saetze, zeile.GetRecord(), [](const auto& satz) { return satz.Get(); });
    return found == saetze.end() ? -1 : static_cast<std::int32_t>(found - saetze.begin());
}

Status TKostLiqZeilen::DeleteLiqZeile(TKostLiqSonst& zeile) {
    return PositionOf(zeile) < 0 ? Status(Status::Failed) : Loesche(zeile);
}

Status TKostLiqZeilen::Move(const TKostLiqSonst& zeile, bool hoch) {
    return MovePos(PositionOf(zeile), hoch);
}

Status TKostLiqZeilen::MovePos(std::int32_t position, bool hoch) {
    // A copy, which keeps both records alive whatever the edits do to the list.
    const std::vector<Ref<KostZeile>> saetze = Saetze();
    const std::int32_t andere = hoch ? position - 1 : position + 1;
    // Covers both ends of the list and an unknown line: position -1 makes the minimum negative in
    // either direction.
    if (std::min(position, andere) < 0 || std::max(position, andere) >= std::ssize(saetze))
        return Status::Failed;
    TKostLiqSonst zeile(saetze[static_cast<std::size_t>(position)].Get());
    TKostLiqSonst nachbar(saetze[static_cast<std::size_t>(andere)].Get());
    UnitOfWork unit(zeile.GetRecord()->Base());
    // Kept before the first edit overwrites it. Positions 3 and 5 become 5 and 3, and other lines
    // are not touched.
    const std::uint32_t platz = zeile.GetVerglZeileNr();
    Status moved = EditObject(zeile, [&] { zeile.SetVerglZeile(nachbar.GetVerglZeileNr()); });
    if (moved.Ok()) moved = EditObject(nachbar, [&] { nachbar.SetVerglZeile(platz); });
    return moved.Ok() ? unit.Commit() : moved;
}

// --- the fixed lines

namespace {

// Has to stay in ascending order, since the constructor takes the first and the last entry as the
// bounds of the range. A new entry is created in existing data by Filter, because the count then
// differs.
constexpr std::array<std::uint32_t, 9> strukturzeilen{
    100'000'013, 100'000'014, 100'000'015, 100'000'031, 100'000'032,
    100'000'033, 100'000'034, 100'000'090, 100'000'100,
};

} // namespace

TKostLiqStruktur::TKostLiqStruktur(TBasisKostKreis& kreis)
    : TKostLiqListe(kreis, TKostLiqZeile::Strukturzeile, strukturzeilen.front(), strukturzeilen.back() + 1) {
    (void)Filter();
}

Status TKostLiqStruktur::Filter() {
    // Comparing the count is enough to avoid a unit of work in the usual case.
    if (GetNum() == std::ssize(strukturzeilen)) return Status::Done;
    PtBase* const base = m_kreis.GetStammBase(StammZeilen);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base); // nobody else makes them
    for (const std::uint32_t nummer : strukturzeilen) {
        Ref<TObject> zeile;
        // With seven of the nine present, only the two missing ones are created; existing records
        // keep their names.
        if (Get(zeile.Out(), nummer).Ok()) continue;
        PtString name;
        (void)TBasisKostKreis::GetSpezialZeileBezeichnung(name, nummer);
        if (const Status created = Create(zeile.Out(), nummer, name); !created.Ok()) return created;
    }
    return unit.Commit();
}

} // namespace zerna
