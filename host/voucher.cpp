/*
 * Shows vouchers as table rows, finds a single one by its Id, decides whether the user may see or
 * change it, and posts it. A change starts in FindVoucher, which goes from the stored record to
 * its fiscal year, its batch and its position there, and throws a Failure with advice at the first
 * obstacle. Visibility is decided by the cost centre of a voucher and, for a transfer, by that of
 * the other side, too. The checks for batches follow the same rules, so that taking back a whole
 * batch and changing one voucher are refused for like reasons.
 */
#include "voucher.h"

#include "report.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reconciliation/verlorenerbeleg.h"
#include "utilbox/strmfmt.h"
#include "values/belegliste.h"

#include <algorithm>

namespace {

// Its number in the client's file. A line that stands for no stored voucher has none.
PtString Id(TAbstractBeleg& line) {
    // The cast gives null for a line of another type, and a voucher line may still lack its
    // record; either way the cell stays empty.
    const auto* const voucher = dynamic_cast<const TKostBelegInfo*>(&line);
    return voucher && voucher->GetBeleg() ? PtString(voucher->GetBeleg()->Id().id) : PtString();
}

// The member of a group that it comes from, else 0.
std::int32_t Member(const Ref<TAbstractBeleg>& line) {
    const auto* const voucher = dynamic_cast<const TKostBelegInfo*>(line.Get());
    return voucher ? voucher->mandant : 0;
}

// Empty where a posting has no cost centre yet.
PtString Number(const KontoNummer& costCentre) {
    return costCentre.IsNone() ? PtString() : costCentre.Text();
}

// The order of the cells has to match the columns in VoucherTable. What a getter can't deliver
// keeps its starting value, so one missing detail doesn't spoil the row.
std::vector<PtString> Cells(TAbstractBeleg& voucher) {
    PtDate date(0);
    PtString number, text;
    KontoNummer costCentre, row;
    double value = 0;
    (void)voucher.GetBelegDatum(date);
    (void)voucher.GetNummer(number);
    (void)voucher.GetText(text);
    (void)voucher.GetKostenstelle(costCentre);
    (void)voucher.GetKostenart(row);
    std::vector<PtString> cells{Id(voucher), StrmFmt(date, 2).Text(), number,
                                text,        Number(costCentre),      row.Text()};
    // A quantity leaves "Amount" empty and moves one column on: an amount of 50 makes seven cells
    // with 50 in the seventh, a quantity of 50 makes eight with 50 in the eighth.
    if (voucher.GetMenge(value).Ok())
        cells.emplace_back();
    else
        (void)voucher.GetHausbetrag(value);
    cells.push_back(AmountText(value));
    return cells;
}

// Null for a voucher whose year isn't one of this unit, which FindVoucher reports as if there were
// no such voucher.
Ref<TKostWJ> YearOf(TKostKreis& unit, const KostBeleg& voucher) {
    const auto& years = unit.AlleWJ();
    const auto year = std::ranges::find(years, voucher.m_TopfIDWJ, &TKostWJ::TopfId);
    return year == years.end() ? nullptr : *year;
}

} // namespace

// No restricted user means that everything is visible. For a restricted one, a voucher whose cost
// centre can't be found counts as hidden.
bool IsVisible(TKostKreis& unit, const KostBeleg& voucher) {
    const std::optional<PtString> user = Sichtbeschraenkung(*unit.GetMandantBase());
    Ref<TKostStelle> costCentre;
    (void)unit.GetStelle(costCentre.Out(), static_cast<std::int32_t>(voucher.m_KostenStelle));
    return !user || (costCentre && costCentre->HasUserRight(*user));
}

namespace {

// A transfer has another side.
bool IsVisibleOnBothSides(TKostKreis& unit, const KostBeleg& voucher) {
    // Where no other side can be loaded, the voucher's own cost centre decides alone.
    Ref<KostBeleg> other;
    return IsVisible(unit, voucher) &&
           (!voucher.m_Umbuchungsbeleg.Get(other.Out()).Ok() || IsVisible(unit, *other));
}

// Null where there is none that the user may see.
Ref<KostBeleg> FindRecord(TKostKreis& unit, const PtString& id) {
    // The key joins the number typed by the user with that of the client's database. A record that
    // is missing and one that is hidden both give null, so callers answer alike and don't reveal
    // that a hidden one exists.
    Ref<KostBeleg> record;
    (void)PtObject::Find({Arguments::ToNumber(id), unit.GetMandantBase()->Number()}, record.Out());
    return record && IsVisible(unit, *record) ? record : nullptr;
}

} // namespace

PtString MonthCommand(const char* command, const TKostBuchungsstapel& batch) {
    return PtString("\"zerna-host ") + command + " --date " + StrmFmt(batch.GetPeriode().Datum(), 5).Text() +
           "\"";
}

// The year has to be known first, for PeriodeOf works out the month within it. A closed month
// throws out of the constructor, so a PostingMonth that exists was open when it was made.
PostingMonth::PostingMonth(TKostKreis& unit, const PtDate& date)
    : year(FindYear(unit, date)) {
    CheckIsMonth(date);
    month = year->PeriodeOf(date);
    CheckIsOpen(*year, month);
}

Table VoucherTable(const std::vector<Ref<TAbstractBeleg>>& vouchers) {
    std::vector<TableColumn> columns{{"Id", TableColumn::Key},
                                     {"Date"},
                                     {"Voucher"},
                                     {"Text"},
                                     {"Cost centre", TableColumn::Key},
                                     {"Row", TableColumn::Key},
                                     {"Amount", TableColumn::Value}};
    double quantity = 0;
    // One quantity among the vouchers is enough for the extra column; `quantity` only receives the
    // values and isn't used.
    if (std::ranges::any_of(vouchers, [&](const auto& each) { return each->GetMenge(quantity).Ok(); }))
        columns.push_back({"Quantity", TableColumn::Value});
    const std::size_t own = columns.size();
    const bool hasMembers = std::ranges::any_of(vouchers, Member);
    if (hasMembers) columns.push_back({"Client", TableColumn::Key});
    Table table(std::move(columns));
    for (const Ref<TAbstractBeleg>& voucher : vouchers) {
        std::vector<PtString> cells = Cells(*voucher);
        if (hasMembers) {
            // Rows of amounts have one cell less than those of quantities. With a "Quantity"
            // column `own` is 8, so a row of seven is filled up and the client's number lands in
            // the ninth column instead of under "Quantity".
            cells.resize(own);
            cells.emplace_back(Member(voucher));
        }
        table.Add(cells);
    }
    return table;
}

void CheckIsOpen(const TKostWJ& year, const TPeriode& month) {
    if (year.IsErlaubteBuchungsPeriode(month, false)) return;
    throw Failure{StrmFmt(month.Datum(), 5).Text() + " is closed for postings; post in an open month" +
                  (year.IsGeschlossen() ? PtString() // it takes a plan only
                                        : ", or open it with " + OpeningCommand(month.Datum()))};
}

void CheckIsOpen(const TKostBuchungsstapel& batch) {
    // The month of a recurring batch isn't checked, but the two checks below hold for it as well.
    // A distribution is recognised before journalising, since its vouchers are corrected through
    // the key and not by hand.
    if (!batch.IsDauerstapel()) CheckIsOpen(batch.GetWJ(), batch.GetPeriode());
    if (batch.GetRecord().m_sArt == TKostBuchungsstapel::Verteilung)
        throw Failure{"a distribution made this voucher; correct the key, and " +
                      MonthCommand("distribute", batch) + " makes the month's vouchers anew"};
    if (batch.IsJournalisiert())
        throw Failure{"the batch \"" + batch.GetRecord().m_ObjektBezeichnung + "\" is journalised; " +
                      MonthCommand("reopen", batch) + " opens its month"};
}

// The caller decides what is asked about: "undo" passes the state of the whole batch, FindVoucher
// that of its single record.
void CheckIsNotDistributed(const TKostBuchungsstapel& batch, bool isDistributed) {
    if (isDistributed)
        throw Failure{"its month is distributed, and this with it; " + MonthCommand("reopen", batch) +
                      " takes that back, and " + MonthCommand("distribute", batch) + " does it again"};
}

bool IsVisible(TKostKreis& unit, const TKostBuchungsstapel& batch) {
    // Spares users without a restriction the scan through the vouchers.
    if (!Sichtbeschraenkung(*unit.GetMandantBase())) return true;
    constexpr std::int32_t hidden = 1;
    return batch.GetRecord()
        .m_setKostBelege
        .ScanBackward(
            [&](const KostBeleg& voucher) {
                // One hidden side is enough: its status isn't Ok, and so neither is the result of
                // the scan. The two members named behind the callback are those that the
                // visibility check reads from a voucher.
                return IsVisibleOnBothSides(unit, voucher) ? Status(Status::Done) : Status(hidden);
            },
            &KostBeleg::m_KostenStelle, &KostBeleg::m_Umbuchungsbeleg)
        .Ok();
}

Ref<KostBeleg> FindLostVoucher(TKostKreis& unit, const PtString& id) {
    const Ref<KostBeleg> record = FindRecord(unit, id);
    return record && IsVerloren(unit, *record) ? record : nullptr;
}

Ref<TKostBelegI> FindVoucher(TKostKreis& unit, const PtString& id) {
    const Ref<KostBeleg> record = FindRecord(unit, id);
    // Comes before the search for year and batch, since a lost voucher is in neither and would get
    // a misleading message there.
    if (record && IsVerloren(unit, *record))
        throw Failure{"voucher " + id + " is in no batch and no month; delete it and post it again"};
    const Ref<TKostWJ> year = record ? YearOf(unit, *record) : nullptr;
    if (!year) throw Failure{"there is no voucher " + id + "; \"zerna-host find\" shows them with their Id"};

    Ref<TKostBuchungsstapel> batch;
    std::int32_t position = 0;
    TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Keine);
    // Of a transfer only one side may be found in a batch. For the other the message names its
    // counterpart, which is the one to choose; a voucher without a counterpart is sent to "check
    // --mend".
    if (!batches.FindStapelWithBeleg(batch.Out(), record->Id(), &position).Ok())
        throw Failure{"voucher " + id +
                      (record->m_Umbuchungsbeleg.IsSet()
                           ? " is the other side of voucher " + PtString(record->m_Umbuchungsbeleg.Id().id) +
                                 "; choose that one"
                           : PtString(" is in no batch; \"zerna-host check --mend\" gives it one"))};
    CheckIsOpen(*batch);
    CheckIsNotDistributed(*batch, batch->IsVerteilt(*record));
    if (!IsVisibleOnBothSides(unit, *record))
        throw Failure{"the other side of voucher " + id + " is on a cost centre that you may not see"};
    // `position` is where FindStapelWithBeleg met the record in this batch, and it leads from the
    // plain record to the voucher that can be edited.
    Ref<TKostBelegI> voucher;
    Require(MakeRef<TKostBuchBelege>(*batch)->GetAt(voucher.OutObject(), position),
            "the voucher can't be read");
    return voucher;
}

void PostVoucher(TKostBelegI& voucher, KostEingabePuffer& entry, const char* failure) {
    TKostKreis& unit = *voucher.GetWJ().GetKreis();
    Ref<TKostStelle> costCentre;
    // Checks the cost centre as entered, before the voucher takes it over. An unknown one isn't
    // refused here but goes on to UpdateEingabe.
    if (unit.GetStelle(costCentre.Out(), entry.KostenStelle.wert.ToInt()).Ok())
        CheckIsVisible(unit, *costCentre);
    Require(voucher.UpdateEingabe(entry), failure);
    // The other side is looked at after UpdateEingabe, which has worked the entry into the
    // voucher, and before BucheGanz, which posts it.
    if (const KostBeleg* const other = voucher.GetGegenbeleg(); other && !IsVisible(unit, *other))
        throw Failure{PtString(failure) + ": cost centre " + other->m_KostenStelle +
                      " is on the other side, and you may not see it"};
    Require(voucher.BucheGanz(), failure);
}

PtDate VoucherDate(const Arguments& arguments) {
    PtDate date = arguments.Has("date") ? arguments.Date("date") : PtDate::Today();
    // Day 0 marks a date that names a month only: "03.2025" becomes 01.03.2025.
    if (date.m_bTag == 0) date.m_bTag = 1;
    return date;
}

PtString VoucherText(TKostBelegI& voucher) {
    // The entry supplies only the names, while numbers and amount come from the record. If it
    // can't be read, the names are missing but the line still tells which voucher is meant.
    KostEingabePuffer entry;
    (void)voucher.GetEingabe(entry, true); // with names
    const KostBeleg& record = voucher.GetRecord();
    const PtString costCentre = record.m_KostenStelle
                                    ? PtString(record.m_KostenStelle) + " " + entry.KostenStelleBez
                                    : PtString("without cost centre");
    return AmountText(record.m_Betrag) + ": " + record.m_KostenArt + " " + entry.KostenArtBez + ", " +
           costCentre + " (Id " + record.Id().id + ")";
}
